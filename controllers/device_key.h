// What a controller is called in the options file, where the launcher sets it up and the game looks it up.
#pragma once

#include <string>
#include <string_view>

namespace controllers {

// Its serial number, so that it keeps its settings wherever it is plugged in and two of one model differ. Its GUID
// where it has none, or one that would end the entries that it is written into.
std::string DeviceKey(std::string_view serial, std::string_view guid);

}  // namespace controllers
