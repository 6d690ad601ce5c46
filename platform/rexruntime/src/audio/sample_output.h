// Where mixed sound goes: 48,000 frames a second of interleaved floats.
#pragma once

#include <cstddef>
#include <memory>
#include <span>
#include <string>

#include "rules/mixing.h"

namespace rex::audio {

class SampleOutput {
 public:
  virtual ~SampleOutput() = default;
  virtual SpeakerLayout layout() const = 0;
  virtual size_t most_queued_blocks() const = 0;  // how far the game may run ahead
  virtual void Queue(std::span<const float> interleaved) = 0;
  virtual size_t QueuedSamples() = 0;  // of one channel
  virtual bool has_device() const { return true; }
  virtual bool IsLost() = 0;  // the device is gone; without one: it is time to look for one again
};

// Both null when the device is missing, busy or refuses.
std::unique_ptr<SampleOutput> OpenSharedOutput(
    const std::string& device);  // "": the system's default, also when it changes
std::unique_ptr<SampleOutput> OpenExclusiveOutput(const std::string& device);
std::unique_ptr<SampleOutput> OpenSilentOutput();  // keeps the time without a device

}  // namespace rex::audio
