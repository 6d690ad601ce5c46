// The sound devices that are connected, as SDL names them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace controllers {

struct SoundDevice {
  uint32_t id;  // SDL's: another one when the device comes back
  std::string name;
};

std::vector<SoundDevice> ListPlaybackDevices();
std::vector<SoundDevice> ListRecordingDevices();
uint32_t FindRecordingDevice(const std::string& name);  // "default": the system's choice; 0: there is none such

}  // namespace controllers
