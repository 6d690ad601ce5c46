// What a test tells its own gameinput.dll, through the library's function "Stage".
#pragma once

#include <cstddef>
#include <cstdint>

struct StagedDevice {
  uint16_t vendor;
  uint16_t product;
  const char* name;  // may be null
  bool raw_reports;
  uint8_t id;  // every byte of the device's id
  uint8_t report[40];
  size_t report_size;
};

struct GameInputStage {
  StagedDevice devices[4];
  int32_t device_count;
  int32_t objects;        // given out and not released yet
  int32_t callbacks;      // registered and not unregistered yet
  uint32_t focus_policy;  // as it was set
};

using StageFunction = GameInputStage* (*)();
