// Controllers, sound and pictures.
#include <algorithm>
#include <bit>

#include "kernel/call.h"
#include "rex/audio/audio_system.h"
#include "rex/audio/microphone.h"
#include "rex/cvar.h"
#include "rex/input/input_system.h"
#include "rex/system/graphics_system.h"

using rex::input::Gamepad;
using rex::kernel::Call;

namespace {

// Writes the 12 bytes of the guest's gamepad record: buttons at 0, triggers at 2 and 3, then four
// 16-bit axes from 4 to 11. Callers check the address, because Store skips only address 0 and not
// the offsets from it.
void StoreGamepad(const Call& call, uint32_t address, const Gamepad& gamepad) {
  call.Store<uint16_t>(address, gamepad.buttons);
  call.Store<uint8_t>(address + 2, gamepad.left_trigger);
  call.Store<uint8_t>(address + 3, gamepad.right_trigger);
  call.Store<int16_t>(address + 4, gamepad.left_x);
  call.Store<int16_t>(address + 6, gamepad.left_y);
  call.Store<int16_t>(address + 8, gamepad.right_x);
  call.Store<int16_t>(address + 10, gamepad.right_y);
}

// These three return null when the runtime has no such system, so each export below tests the
// pointer before using it.
rex::input::InputSystem* Input(const Call& call) { return call.kernel.runtime().input_system(); }
rex::audio::AudioSystem* Audio(const Call& call) { return call.kernel.runtime().audio_system(); }
rex::system::IGraphicsSystem* Graphics(const Call& call) { return call.kernel.runtime().graphics_system(); }

// What a voice handle stands for: it remembers which microphone to read, so later calls need only
// the handle.
struct Voice final : rex::system::XObject {
  explicit Voice(uint32_t microphone) : microphone(microphone) {}
  const uint32_t microphone;
};

}  // namespace

KERNEL_EXPORT(XamInputGetState) {
  rex::input::GamepadState state;
  const uint32_t result = Input(call) ? Input(call)->GetState(call[0], &state) : rex::input::kNotConnected;
  // The state is written only on success, so on failure the game's record stays as it was. The
  // packet number takes the first 4 bytes and the gamepad follows.
  if (result == 0 && call[2]) {
    call.Store<uint32_t>(call[2], state.packet);
    StoreGamepad(call, call[2] + 4, state.gamepad);
  }
  return result;
}

KERNEL_EXPORT(XamInputGetCapabilities) {
  rex::input::Capabilities capabilities;
  const uint32_t result =
      Input(call) ? Input(call)->GetCapabilities(call[0], &capabilities) : rex::input::kNotConnected;
  if (result == 0 && call[2]) {
    call.Store<uint8_t>(call[2], capabilities.type);
    call.Store<uint8_t>(call[2] + 1, capabilities.subtype);
    call.Store<uint16_t>(call[2] + 2, 0);
    StoreGamepad(call, call[2] + 4, capabilities.gamepad);
    // Follows the 4-byte head and the 12-byte gamepad, which makes the record 20 bytes long.
    call.Store<uint32_t>(call[2] + 16, 0xFFFFFFFF);  // both motors
  }
  return result;
}

KERNEL_EXPORT(XamInputSetState) {
  if (!Input(call)) return rex::input::kNotConnected;
  return Input(call)->SetVibration(call[0], call.Load<uint16_t>(call[2]), call.Load<uint16_t>(call[2] + 2));
}

KERNEL_EXPORT(XAudioRegisterRenderDriverClient) {
  // The first argument points to two words, which are both passed on. Having no audio system
  // counts as a failed registration through -1, whereas the two exports below quietly succeed
  // without one.
  const int32_t client =
      Audio(call) ? Audio(call)->RegisterClient(call.Load<uint32_t>(call[0]), call.Load<uint32_t>(call[0] + 4)) : -1;
  if (client < 0) return rex::system::kUnsuccessful;
  call.Store<uint32_t>(call[1], static_cast<uint32_t>(client));
  return 0;
}

KERNEL_EXPORT(XAudioUnregisterRenderDriverClient) {
  if (Audio(call)) Audio(call)->UnregisterClient(static_cast<int32_t>(call[0]));
  return 0;
}

KERNEL_EXPORT(XAudioSubmitRenderDriverFrame) {
  if (Audio(call)) Audio(call)->SubmitFrame(static_cast<int32_t>(call[0]), call[1]);
  return 0;
}

KERNEL_EXPORT(XamVoiceCreate) {
  if (!rex::audio::IsMicrophoneConnected(call[0])) return rex::input::kNotConnected;
  call.Store<uint32_t>(call[2],
                       call.kernel.handles().Add(rex::system::object_ref<rex::system::XObject>(new Voice(call[0]))));
  return 0;
}

KERNEL_EXPORT(XamVoiceSubmitPacket) {
  const auto voice = call.kernel.handles().Get<Voice>(call[0]);
  if (!voice) return rex::system::kErrorInvalidParameter;
  if (!rex::audio::IsMicrophoneConnected(voice->microphone)) return rex::input::kNotConnected;
  int16_t samples[rex::audio::kMicrophoneRate / 10];
  // The packet holds the buffer's address at 0, its size in bytes at 4 and the bytes delivered at
  // 8. The size is turned into samples and capped at what the local array holds: 640 bytes ask for
  // 320 samples, and if 100 are ready, 200 is stored at 8.
  const size_t wanted = std::min<size_t>(call.Load<uint32_t>(call[2] + 4) / sizeof *samples, std::size(samples));
  const auto count = static_cast<uint32_t>(rex::audio::ReadMicrophone(voice->microphone, samples, wanted));
  const uint32_t buffer = call.Load<uint32_t>(call[2]);
  for (uint32_t i = 0; i < count; ++i) call.Store<int16_t>(buffer + 2 * i, samples[i]);
  call.Store<uint32_t>(call[2] + 8, 2 * count);
  return 0;
}

KERNEL_EXPORT(XamVoiceClose) { return call.kernel.handles().Close(call[0]) ? 0 : rex::system::kErrorInvalidParameter; }

KERNEL_EXPORT(VdInitializeRingBuffer) {
  // The size comes as a power of two in units of 8 bytes: 12 gives 8 << 12, or 32768 bytes. The
  // cap of 20 limits it to 8 MiB and keeps the shift below the width of the type, past which it
  // would be undefined.
  if (Graphics(call)) Graphics(call)->InitializeRingBuffer(call[0], 8u << std::min(call[1], 20u));
  return 0;
}

KERNEL_EXPORT(VdEnableRingBufferRPtrWriteBack) {
  if (Graphics(call)) Graphics(call)->EnableReadPointerWriteBack(call[0]);
  return 0;
}

KERNEL_EXPORT(VdSetGraphicsInterruptCallback) {
  if (Graphics(call)) Graphics(call)->SetInterruptCallback(call[0], call[1]);
  return 0;
}

KERNEL_EXPORT(VdQueryVideoMode) {
  const uint32_t width = rex::cvar::Query<uint32_t>("video_mode_width");
  const uint32_t height = rex::cvar::Query<uint32_t>("video_mode_height");
  // Wider than 4:3, compared without division: 1280x720 gives 3840 > 2880, so 1, while 640x480
  // gives 1920 > 1920, so 0.
  const bool widescreen = width * 3 > height * 4;
  const auto rate = static_cast<float>(rex::cvar::Query<double>("video_mode_refresh_rate"));
  // The guest reads six words in this order. The rate is a float among integers, so its bits are
  // stored unchanged: 60.0 goes out as 0x42700000.
  const uint32_t values[] = {width, height, 0, widescreen, height >= 720, std::bit_cast<uint32_t>(rate)};
  for (uint32_t i = 0; i < std::size(values); ++i) call.Store<uint32_t>(call[0] + 4 * i, values[i]);
  return 0;
}
