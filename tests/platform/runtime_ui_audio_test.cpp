// Sound and microphones on the devices that the machine has, with a game that hands in its blocks.
#include <SDL3/SDL.h>
#include <gtest/gtest.h>
#include <spdlog/sinks/callback_sink.h>

#include <atomic>
#include <chrono>
#include <thread>

#include "rex/audio/audio_system.h"
#include "rex/audio/microphone.h"
#include "rex/cvar.h"
#include "rex/kernel/exports.h"
#include "rex/logging.h"
#include "rex/memory.h"
#include "rex/runtime.h"
#include "tests/support/eventually.h"
#include "tests/support/log_lines.h"
#include "tests/support/temporary_folder.h"

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

namespace {

constexpr uint32_t kCallback = 0x821D0000;
// A block is 256 samples at 48000 a second: 256'000'000 / 48000 is cut to 5333 microseconds.
constexpr std::chrono::microseconds kBlockLength{256 * 1'000'000 / 48000};

rex::audio::AudioSystem* audio;
std::atomic<int32_t> client{-1};
// The game's callback is a plain function that cannot carry a test's state, so what it counts
// lives out here. It runs while the test sleeps or waits, hence the atomics.
std::atomic<int> blocks, wrong_arguments, early_blocks;
std::chrono::microseconds least_distance;
Clock::time_point start;

// The call's own moment may be late, but never early: call n comes when n distances have passed.
void AskForSound(PPCContext& context, uint8_t*) {
  if (context.r3.u32 != 77) ++wrong_arguments;
  // The count is read before it goes up, so the first call is number 0. With 20 ms between calls,
  // number 3 is early if it comes less than 60 ms after the start; with a distance of zero nothing
  // is early.
  if (Clock::now() - start < blocks.load() * least_distance) ++early_blocks;
  ++blocks;
  audio->SubmitFrame(client, 0);
}

const PPCFuncMapping kFunctions[] = {{kCallback, reinterpret_cast<uint64_t>(&AskForSound)}, {0, 0}};
const rex::PPCImageInfo kImage = {kCallback, 0x816778, 0x82000000, 0xB90000, kFunctions, 0, nullptr, 0, 1};

class RuntimeUiAudio : public testing::Test {
 protected:
  void SetUp() override {
    rex::RuntimeConfig config;
    config.audio_system_factory = rex::audio::sdl::SDLAudioSystem::Create;
    config.kernel_initializer = rex::kernel::InitializeKernel;
    runtime = std::make_unique<rex::Runtime>(folder.path(), folder.path(), "", folder.path(), "");
    ASSERT_EQ(runtime->Setup(kImage, std::move(config)), 0u);
    audio = runtime->audio_system();
    ASSERT_TRUE(audio);
    blocks = wrong_arguments = early_blocks = 0;
    least_distance = {};
  }
  void Register() {
    start = Clock::now();
    // Stored before the registration, because the first call may come before RegisterClient
    // returns and already hands in its block under this number.
    client = 0;  // the first one that is free
    EXPECT_EQ(audio->RegisterClient(kCallback, 77), 0);
  }
  void Unregister() {
    audio->UnregisterClient(0);
    const int after = blocks;
    // About nine blocks long, at 5333 microseconds each, so a callback that still runs would show
    // in the count.
    std::this_thread::sleep_for(50ms);
    EXPECT_EQ(blocks, after) << "called after it was taken back";
    EXPECT_EQ(wrong_arguments, 0);
  }
  // Never faster than the device plays, but for the blocks that it keeps. A busy machine may be slower for a while.
  void ExpectTheDevicesPace() {
    constexpr int kBlocks = 50, kKept = 16;
    Register();
    // Wants 50 blocks within the time of 100, about 533 ms. Half the pace is enough, and a window
    // that a busy machine spoils is followed by a fresh one.
    const auto keeps_pace = [&] {
      const int before = blocks;
      const auto from = Clock::now();
      while (blocks < before + kBlocks && Clock::now() - from < 2 * kBlocks * kBlockLength)
        std::this_thread::sleep_for(1ms);
      return blocks >= before + kBlocks;
    };
    EXPECT_TRUE(Eventually(keeps_pace));
    const int asked = blocks;  // before the clock is read
    // After 100 block lengths the limit is 1.1 * 100 + 16 = 126 calls. With the count taken first,
    // a pause before the clock is read can only raise the limit.
    EXPECT_LT(asked, 1.1 * ((Clock::now() - start) / kBlockLength) + kKept);
    Unregister();
  }

  TemporaryFolder folder;
  std::unique_ptr<rex::Runtime> runtime;
};

TEST_F(RuntimeUiAudio, AsksForSoundAtTheDevicesPace) { ExpectTheDevicesPace(); }

TEST_F(RuntimeUiAudio, KeepsItsCallsApart) {
  least_distance = 20ms;  // longer than a block: the device never makes it wait
  rex::cvar::SetFlagByName("audio_callback_min_interval_us", "20000");
  Register();
  EXPECT_TRUE(Eventually([] { return blocks >= 40; }));
  Unregister();
  EXPECT_EQ(early_blocks, 0);
}

// Or falls back to the usual output, where the device refuses.
TEST_F(RuntimeUiAudio, TakesTheDeviceAlone) {
  rex::cvar::SetFlagByName("audio_wasapi_exclusive", "true");
  ExpectTheDevicesPace();
}

TEST_F(RuntimeUiAudio, AMissingDeviceLeavesTheDefaultOne) {
  rex::cvar::SetFlagByName("audio_output_device", "No such device");
  ExpectTheDevicesPace();
}

// SDL lists it all the same, for its stream's sake.
TEST_F(RuntimeUiAudio, ADeviceThatIsGoneLeavesTheDefaultOne) {
  SDL_AudioDeviceID* const devices = SDL_GetAudioPlaybackDevices(nullptr);
  if (!devices || !devices[0]) GTEST_SKIP() << "this machine has no sound device";
  rex::cvar::SetFlagByName("audio_output_device", SDL_GetAudioDeviceName(devices[0]));
  const LogLines log;
  Register();
  EXPECT_TRUE(Eventually([] { return blocks > 0; }));
  SDL_Event removal{.adevice = {.type = SDL_EVENT_AUDIO_DEVICE_REMOVED, .which = devices[0]}};
  SDL_PushEvent(&removal);
  SDL_free(devices);
  EXPECT_TRUE(Eventually([&] { return !log.Matching("The sound has a device again").empty(); }));
  Unregister();
}

TEST_F(RuntimeUiAudio, ADeviceThatComesLaterIsUsed) {
  // Static, as the sink is never taken out of the logger here and may still be called after the
  // test has returned.
  static std::atomic<bool> found = false;
  rex::InitLoggingEarly();
  rex::AddSink(std::make_shared<spdlog::sinks::callback_sink_mt>([](const spdlog::details::log_msg& line) {
    found = found || std::string_view(line.payload.data(), line.payload.size()) == "The sound has a device again";
  }));
  // Without SDL's audio there is no device to open, yet the game must go on being asked for
  // blocks.
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
  Register();
  EXPECT_TRUE(Eventually([] { return blocks > 0; }));
  EXPECT_FALSE(found);
  // SDL picks its driver while it initialises, so the hint has to come first. The dummy driver
  // needs no hardware.
  SDL_SetHint(SDL_HINT_AUDIO_DRIVER, "dummy");
  SDL_InitSubSystem(SDL_INIT_AUDIO);
  EXPECT_TRUE(Eventually([] { return found.load(); }));
  Unregister();
}

TEST_F(RuntimeUiAudio, TheGameHearsMicrophones) {
  uint8_t* const base = runtime->memory()->virtual_membase();
  // Calls an export as the game would: arguments go into r3 and up, the result comes back in r3.
  // Six registers are listed, so no more than six arguments fit.
  const auto call = [&](PPCFunc& function, std::initializer_list<uint32_t> arguments) {
    PPCContext context{};
    PPCRegister* const registers[] = {&context.r3, &context.r4, &context.r5, &context.r6, &context.r7, &context.r8};
    for (size_t i = 0; const uint32_t argument : arguments) registers[i++]->u64 = argument;
    function(context, base);
    return context.r3.u32;
  };
  constexpr uint32_t kNotConnected = 0x48F, kBufferSize = 1000;
  const uint32_t packet = call(__imp__MmAllocatePhysicalMemoryEx, {0, 0x1000, 4, 0, 0xFFFFFFFF, 0});
  // One allocation holds all three: the packet at its start, the voice's handle at 0x10 and 1000
  // bytes of sound from 0x100 to 0x4E8.
  const uint32_t buffer = packet + 0x100, handle_address = packet + 0x10;
  EXPECT_EQ(call(__imp__XamVoiceCreate, {0, 0, handle_address}), kNotConnected);
  rex::cvar::SetFlagByName("usb_microphone_1", "default");
  if (!rex::audio::IsMicrophoneConnected(0)) GTEST_SKIP() << "this machine has no recording device";
  EXPECT_EQ(call(__imp__XamVoiceCreate, {1, 0, handle_address}), kNotConnected);
  ASSERT_EQ(call(__imp__XamVoiceCreate, {0, 0, handle_address}), 0u);
  const uint32_t voice = guest::Load<uint32_t>(base, handle_address);

  // The packet carries the buffer's address at 0 and its size at 4; the number of bytes recorded
  // is read back from 8.
  guest::Store<uint32_t>(base, packet, buffer);
  guest::Store<uint32_t>(base, packet + 4, kBufferSize);
  uint32_t recorded = 0;
  EXPECT_TRUE(Eventually([&] {
    EXPECT_EQ(call(__imp__XamVoiceSubmitPacket, {voice, 0, packet}), 0u);
    const uint32_t size = guest::Load<uint32_t>(base, packet + 8);
    EXPECT_LE(size, kBufferSize);
    // Two bytes count as one sample, so a full packet adds 500 and at least 49 of them are needed
    // to pass 24'000.
    recorded += size / 2;
    return recorded > 24'000;
  }));
  rex::cvar::SetFlagByName("usb_microphone_1", "");
  // The voice outlives its microphone: submitting now reports the lost connection, closing still
  // works, and a closed voice is refused.
  EXPECT_EQ(call(__imp__XamVoiceSubmitPacket, {voice, 0, packet}), kNotConnected);
  EXPECT_EQ(call(__imp__XamVoiceClose, {voice}), 0u);
  EXPECT_NE(call(__imp__XamVoiceSubmitPacket, {voice, 0, packet}), 0u);
}

}  // namespace
