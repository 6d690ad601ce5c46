// The player's settings of sound and microphones.
#pragma once

#include "rex/flag.h"

namespace rex::audio {

// The array index is one less than the number in the flag's name: microphones[0] belongs to
// usb_microphone_1.
struct MicrophoneFlags {
  cvar::TextFlag device;
  std::atomic<int32_t> channel{0};
  std::atomic<int32_t> gain{0};  // dB
};

// The atomic fields can be read while another thread changes them, but two fields read in turn may
// not belong together.
struct AudioFlags {
  cvar::TextFlag output_device;
  cvar::TextFlag channels{"auto"};
  std::atomic<int32_t> volume{100};
  std::atomic<bool> mute_unfocused{false};
  std::atomic<int32_t> callback_min_interval_us{0};
  std::atomic<int32_t> maxqframes{8};
  std::atomic<bool> wasapi_exclusive{false};
  std::atomic<int32_t> wasapi_exclusive_buffer_ms{10};
  std::atomic<int32_t> wasapi_exclusive_queue{2};
  MicrophoneFlags microphones[2];
};
AudioFlags& Flags();

}  // namespace rex::audio
