/*
 * Computes the music and clicks sample by sample and shares each block between two threads.
 * 82647100, registered with XAudio, moves the time on, wakes 82647200, mixes half 0 while the
 * other mixes half 1, meets it in 82646F68 and submits the sum. The game speaks to the mixer
 * through music, music_time and clicks; AdvanceTime takes these over into the heard values, which
 * then stay fixed until both halves are done. StartSound must come before the first block, and
 * StopSound ends the second thread.
 */
#include "platform/title/game/sound.h"

#include <immintrin.h>

#include <algorithm>
#include <atomic>
#include <cmath>

#include "platform/title/game/game.h"
#include "platform/title/game/graphics.h"
#include "platform/title/game/song.h"
#include "platform/title/game/stage.h"
#include "platform/title/guest/kernel.h"

using namespace title;

namespace {

// Mind the units: kSampleTime is in seconds, kBlockTime in milliseconds.
constexpr float kSampleTime = 1.0f / 48000, kBlockTime = 1000.0f * kBlock / 48000;
constexpr float kLargestDrift = 60;  // milliseconds between game and mixer
constexpr float kTurn = 6.2831853f, kBeat = 0.5f;

Mixer& MixerOf(uint8_t* base) { return At<Mixer>(base, kMixer); }
uint8_t HardwareThread(const PPCContext& context, uint8_t* base) { return At<U8>(base, context.r13.u32 + 0x10C); }

// The factor lifts the flanks and leaves the top: a sine of 0.5 becomes 0.8, while 1 stays 1.
// Taking the whole turns off first keeps the sine's argument small, where a float is still fine
// enough.
float Wave(float frequency, float time) {  // between a sine and a square
  const float sine = std::sin(kTurn * std::fmod(frequency * time, 1.0f));
  return sine * (1.8f - 0.8f * sine * sine);
}
// Depends on the time alone and keeps no state; the result lies from -1 to below 1.
float Noise(float time) {
  const float value = std::sin(time * 91745.3f) * 43758.5453f;
  return 2 * (value - std::floor(value)) - 1;
}

// The band without the guitar; times in seconds.
float Drums(float time) {
  const float beat = std::fmod(time, kBeat), half = std::fmod(time, kBeat / 2);
  const int number = static_cast<int>(time / kBeat);
  // The phase grows with the square root of the time, so the pitch falls as 27.5 / sqrt(beat): 275
  // Hz after 0.01 s, 55 Hz after 0.25 s.
  float sample = 0.5f * std::sin(kTurn * 55 * std::sqrt(beat)) * std::exp(-9 * beat);  // a kick that falls
  if (number % 2 == 1) sample += 0.25f * Noise(time) * std::exp(-16 * beat);
  return sample + 0.07f * Noise(time) * std::exp(-60 * half);
}
float Bass(float time) {
  constexpr float kRoots[] = {55.0f, 55.0f, 43.65f, 49.0f};
  // A root lasts four beats, 2 s, which is a bar of the song; at 5 s it is the third, 43.65 Hz.
  // The note is struck anew every quarter of a second.
  const float root = kRoots[static_cast<int>(time / (4 * kBeat)) % 4], note = std::fmod(time, kBeat / 2);
  return 0.22f * Wave(root, time) * std::exp(-4 * note);
}

// The guitar: the last note that has begun, unless it was missed.
float Guitar(uint8_t* base, float time) {
  const SongNote note = GuitarNoteAt(base, time * 1000);
  if (!note.sounds) return 0;
  const float since = time - note.start / 1000;
  // The faster fall applies to the whole time since the start, so the sound drops at once when the
  // length is over: at 180 ms from about 0.64 to 0.08.
  const float end = std::exp((since * 1000 > note.length ? -14.0f : -2.5f) * since);
  return 0.16f * (Wave(note.pitch, since) + 0.4f * Wave(note.pitch * 2.003f, since)) * end;
}

float TitleMusic(float time) {
  constexpr float kNotes[] = {220, 261.63f, 329.63f, 440, 329.63f, 261.63f, 246.94f, 329.63f};
  const float note = std::fmod(time, kBeat);
  return 0.12f * Wave(kNotes[static_cast<int>(time / kBeat) % 8], time) * std::exp(-3 * note);
}

// Both threads run this at the same time, each writing its own half. Guitar, title music and click
// belong to half 0; drums, bass and voice to half 1.
void MixHalf(uint8_t* base, uint32_t half) {
  Mixer& mixer = MixerOf(base);
  const Music music = static_cast<Music>(static_cast<uint32_t>(mixer.heard_music));
  const float start = mixer.heard_time / 1000, click_start = mixer.click_time;
  const float voice = StageOf(base).vocals.playback.level * 0.05f, pitch = SingerPitch(base, mixer.heard_time);
  for (uint32_t i = 0; i < kBlock; ++i) {
    const float offset = static_cast<float>(i) * kSampleTime, time = start + offset;
    float sample = 0;
    if (half == 0) {
      const float click = click_start + offset;
      if (click < 0.1f) sample += 0.25f * Noise(click) * std::exp(-50 * click);
      // Only times above 0 sound, so the lead-in is silent but for clicks.
      if (music == Music::kSong && time > 0) sample += Guitar(base, time);
      if (music == Music::kTitle) sample += TitleMusic(time);
    } else if (music == Music::kSong && time > 0) {
      sample = Drums(time) + Bass(time) + voice * std::sin(kTurn * std::fmod(pitch * time, 1.0f));
    }
    mixer.halves[half][i] = sample;
  }
}

// The second thread shows what it has mixed.
void DrawScope(uint8_t* base, const F32* samples) {
  const d3d::Texture& texture = GraphicsOf(base).textures[static_cast<size_t>(TextureId::kScope)];
  U32* const texels = &At<U32>(base, 0xA0000000 | (texture.fetch.words[1] & 0x1FFFF000));
  for (uint32_t x = 0; x < kScopeWidth; ++x) {
    const float level = std::clamp<float>(samples[x * kBlock / kScopeWidth], -1, 1);
    // 0.49 and not 0.5, so that a level of -1 gives 0.99 of the height and the line still falls
    // inside the picture.
    const auto line = static_cast<uint32_t>((0.5f - 0.49f * level) * kScopeHeight);
    for (uint32_t y = 0; y < kScopeHeight; ++y) texels[y * kScopeWidth + x] = y == line ? 0xFF70FFA0 : 0x40102020;
  }
}

void AdvanceTime(Mixer& mixer) {
  mixer.heard_time += kBlockTime;
  mixer.click_time += kBlockTime / 1000;
  const auto music = static_cast<uint32_t>(mixer.music);
  const bool begins = music != mixer.heard_music;  // as after a pause
  mixer.heard_music = music;
  // The mixer runs on its own clock, since the game's moves in steps of a frame. With 1000 heard,
  // a game time of 1050 is left alone, while 1070 exceeds the 60 ms and is taken over. A change of
  // music takes it over in any case.
  if (begins || std::abs(mixer.heard_time - mixer.music_time) > kLargestDrift)
    mixer.heard_time = static_cast<float>(mixer.music_time);
  // Several clicks since the last block make one sound, which starts from its beginning.
  if (mixer.clicks != mixer.clicks_heard) {
    mixer.clicks_heard = static_cast<uint32_t>(mixer.clicks);
    mixer.click_time = 0;
  }
}

void StartSecondThread(Frame& frame, Mixer& mixer) {
  // Runs inside the XAudio callback, so first is the hardware thread the callback is on; after 5
  // comes 0.
  const uint32_t first = HardwareThread(frame.context, frame.base) % 6, second = (first + 1) % 6;
  mixer.takes_part[first] = mixer.takes_part[second] = 1;
  mixer.running = 1;
  mixer.in_use = 1;
  // The bit in the top byte puts the new thread on the hardware thread marked in takes_part.
  // Elsewhere it would set the wrong byte in 82646F68, and both would wait for ever.
  frame.Call(kernel::ExCreateThread, 0, 0x10000, 0, 0, 0x82647200, kMixer, 1u << (24 + second));
}

}  // namespace

// Everybody sets a byte of their own; whoever sees all of them clears them, and with that lets the others go.
GUEST_FUNCTION(82646F68) {
  const Mixer& mixer = At<Mixer>(base, context.r3.u32);
  if (!mixer.in_use) return;
  uint64_t everybody = 0;
  // One byte for each that takes part: hardware threads 2 and 3 give 0x01010000.
  for (int i = 0; i < 6; ++i) everybody |= mixer.takes_part[i] ? 1ull << (8 * i) : 0;
  auto* const arrivals = reinterpret_cast<uint64_t*>(guest::At(base, context.r4.u32));  // byte i: hardware thread i
  std::atomic_ref<uint64_t> arrived(*arrivals);
  arrived |= 1ull << (8 * HardwareThread(context, base));
  for (;;) {
    uint64_t seen = arrived;
    if (seen == 0) return;
    // If another thread clears the word first, the exchange fails and the next turn reads 0 and
    // leaves.
    if (seen == everybody && arrived.compare_exchange_strong(seen, 0)) return;
    _mm_pause();
  }
}

GUEST_FUNCTION(82647100) {
  Mixer& mixer = At<Mixer>(base, context.r3.u32);
  Frame frame(context, base);
  if (!mixer.running) StartSecondThread(frame, mixer);
  AdvanceTime(mixer);
  frame.Call(kernel::NtSetEvent, mixer.work_event, 0);
  MixHalf(base, 0);
  // Two words take turns by pass. With a single one, a quick thread could arrive for the next pass
  // before a slow one had seen the 0 of this pass. The halves may be added only after this
  // meeting.
  frame.Call(sub_82646F68, kMixer, AddressOf(base, mixer.arrivals[mixer.passes & 1]));
  for (uint32_t i = 0; i < kBlock; ++i) {
    const float sample = mixer.halves[0][i] + mixer.halves[1][i];
    mixer.output[0][i] = mixer.output[1][i] = sample;
  }
  mixer.passes += 1;
  CountersOf(base).mixing_passes = static_cast<uint32_t>(mixer.passes);
  frame.Call(kernel::XAudioSubmitRenderDriverFrame, mixer.client, AddressOf(base, mixer.output));
}

GUEST_FUNCTION(82647200) {
  Mixer& mixer = At<Mixer>(base, context.r3.u32);
  Frame frame(context, base);
  // Counts along with mixer.passes to pick the same word. The starting value agrees, because the
  // callback cannot raise passes before this thread has come to the first meeting.
  for (uint32_t pass = mixer.passes;; ++pass) {
    frame.Call(kernel::NtWaitForSingleObjectEx, mixer.work_event, 1, 0, 0);
    // Tested after the wait, because StopSound clears running and then sets the event to wake this
    // thread.
    if (!mixer.running) return;
    MixHalf(base, 1);
    if (pass % 4 == 0) DrawScope(base, mixer.halves[1]);
    frame.Call(sub_82646F68, kMixer, AddressOf(base, mixer.arrivals[pass & 1]));
  }
}

void title::StartSound(Frame& frame) {
  Mixer& mixer = MixerOf(frame.base);
  Frame inner(frame.context, frame.base, 16);
  inner.Call(kernel::NtCreateEvent, inner.Local(), 0, 1, 0);
  // Must be copied out here, as the same local bytes are used again for the client's record below.
  mixer.work_event = static_cast<uint32_t>(inner.LocalAs<U32>());
  // One second is past the 0.1 s a click lasts, so none is heard at the start.
  mixer.click_time = 1;
  U32* const client = &inner.LocalAs<U32>();
  client[0] = 0x82647100;
  client[1] = kMixer;
  // Comes last: the callback can run from here on and needs the event.
  inner.Call(kernel::XAudioRegisterRenderDriverClient, inner.Local(), AddressOf(frame.base, &mixer.client));
}

void title::StopSound(Frame& frame) {
  Mixer& mixer = MixerOf(frame.base);
  // Goes before running is cleared, because a callback that finds running at 0 would start another
  // second thread.
  frame.Call(kernel::XAudioUnregisterRenderDriverClient, mixer.client);
  mixer.running = 0;
  frame.Call(kernel::NtSetEvent, mixer.work_event, 0);
}

void title::PlayMusic(uint8_t* base, Music music, float milliseconds) {
  MixerOf(base).music_time = milliseconds;
  MixerOf(base).music = static_cast<uint32_t>(music);  // last: with it the mixer takes the time
}

// Counts up and sets no flag to be cleared, so the mixer compares with its own clicks_heard and
// never writes to this field.
void title::PlayClick(uint8_t* base) { MixerOf(base).clicks += 1; }
