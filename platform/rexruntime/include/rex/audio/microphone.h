// The players' microphones: recording devices that the game hears as the console's USB microphones. Any thread.
#pragma once

#include <cstddef>
#include <cstdint>

namespace rex::audio {

inline constexpr uint32_t kMicrophones = 2;
inline constexpr uint32_t kMicrophoneRate = 48'000;  // samples a second, one channel, host byte order

bool IsMicrophoneConnected(uint32_t microphone);  // the player has chosen a device, and it is there
// Gives the number of samples copied: the oldest first, none when nothing new has come. Recording begins with the first
// call; what nobody reads for half a second is dropped.
size_t ReadMicrophone(uint32_t microphone, int16_t* samples, size_t capacity);
void CloseMicrophones();

}  // namespace rex::audio
