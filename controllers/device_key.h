// What a controller is called in the options file, where the launcher sets it up and the game looks it up.
#pragma once

#include <string>
#include <string_view>

namespace controllers {

// Its serial number, so that it keeps its settings wherever it is plugged in and two of one model differ. Its GUID
// where it has none, or one that would end the entries that it is written into: without the place that XInput gave it.
std::string DeviceKey(std::string_view serial, std::string_view guid);

// Whether both name one controller. Letter case doesn't matter, nor does the place that earlier versions left in.
bool IsSameDevice(std::string_view key, std::string_view other);

}  // namespace controllers
