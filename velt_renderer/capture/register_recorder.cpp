/*
 * Turns the device state and packets of a call into the register writes that the renderer still
 * lacks. `known_` mirrors, in guest byte order, what has been recorded, and what equals it needs
 * no write; a recorded write that got lost would therefore not be repeated. The first Record
 * compares the device's state at large; after that, draws read what is dirty or shadowed, and
 * other calls only their packets. Fetch words in which packets differ from the device are kept as
 * overrides and noted last.
 */
#include "velt_renderer/capture/register_recorder.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <string>

#include "rex/logging.h"
#include "velt_renderer/device/words.h"

namespace velt_renderer {

using namespace rex::graphics;

namespace {

// One changed word records its whole chunk.
constexpr uint32_t kChunk = 16;  // words compared at once

// Calls `read(first, count)` for every run of set bits, bit 63 being number 0.
template <typename Read>
void ForEachRun(uint64_t mask, Read read) {
  while (mask != 0) {
    // With bits 62 and 61 set, `first` is 1 and `count` 2; the mask then loses its top three bits.
    const int first = std::countl_zero(mask), count = std::countl_one(mask << first);
    read(static_cast<uint32_t>(first), static_cast<uint32_t>(count));
    // A shift by 64 would be undefined.
    if (first + count == 64) return;
    mask &= UINT64_MAX >> (first + count);
  }
}

}  // namespace

bool DeviceLayoutComplete(const Profile::DeviceLayout& layout, const char* who) {
  // The 32 constants take the bits from slot 0's downwards, so that bit must be 31 or higher in
  // the 64-bit mask.
  const bool has_fetch_bit = layout.fetch_dirty_slot0_bit >= 31 && layout.fetch_dirty_slot0_bit <= 63;
  const std::pair<const char*, bool> fields[] = {
      {"command_buffer_write", layout.command_buffer_write != -1},
      {"vs_constants_dirty", layout.vs_constants_dirty != -1},
      {"ps_constants_dirty", layout.ps_constants_dirty != -1},
      {"fetch_constants_dirty", layout.fetch_constants_dirty != -1},
      {"fetch_dirty_slot0_bit", has_fetch_bit},
      {"fetch_constants", layout.fetch_constants != -1},
      {"vs_float_constants", layout.vs_float_constants != -1},
      {"ps_float_constants", layout.ps_float_constants != -1},
      {"bool_loop_constants", layout.bool_loop_constants != -1},
  };
  std::string lacking;
  for (const auto& [name, there] : fields) {
    if (!there) lacking += (lacking.empty() ? "" : ", ") + std::string(name);
  }
  if (lacking.empty()) return true;
  rex::log::Warn("[velt_renderer] {}: the profile's device layout lacks {}; off", who, lacking);
  return false;
}

RegisterRecorder::RegisterRecorder(const Profile::DeviceLayout& layout) : layout_(layout), shadowed_(layout) {
  // RecordDraw takes shadowed registers from the device, so their writes in a draw's packets
  // needn't be noted.
  for (uint32_t number = 0; number < GuestRegisters::kCount; ++number) {
    if (shadowed_.Has(number)) draw_filter_.Ignore(number);
  }
}

void RegisterRecorder::Record(const uint8_t* device, const DirtyConstants& dirty, const CallPackets& packets,
                              bool draws) {
  if (!has_baseline_) TakeBaseline(device);
  if (draws) return RecordDraw(device, dirty, packets);
  // Without a draw the packets count as they are. Their fetch words also become overrides, which
  // draws put back until the constant is dirty or a draw's packet agrees with the device.
  for (const RegisterWrite& write : packets.writes) {
    // Unsigned: a number below the fetch constants wraps to a huge value and fails the one
    // comparison.
    const uint32_t fetch_word = write.number - SHADER_CONSTANT_FETCH_00_0;
    if (fetch_word < overrides_.size()) Override(fetch_word, write.value);
    Note(write.number, write.value);
  }
  for (const RegisterWrite& write : packets.loaded_constants) Note(write.number, write.value);
}

void RegisterRecorder::TakeBaseline(const uint8_t* device) {
  for (const Profile::RegisterBlock& block : layout_.shadowed_registers) {
    for (uint32_t i = 0; i < block.register_count; ++i) {
      if (shadowed_.Has(block.first_register + i)) continue;
      NoteDeviceRange(block.first_register + i, device + block.device_offset + 4 * i, 1);
    }
  }
  shadowed_.WriteChanges(device, writes);
  NoteDeviceRange(SHADER_CONSTANT_FETCH_00_0, device + layout_.fetch_constants, kFetchConstants * kFetchWords);
  NoteDeviceRange(SHADER_CONSTANT_000_X, device + layout_.vs_float_constants, 1024);
  NoteDeviceRange(SHADER_CONSTANT_256_X, device + layout_.ps_float_constants, 1024);
  has_baseline_ = true;
}

void RegisterRecorder::RecordDraw(const uint8_t* device, const DirtyConstants& dirty, const CallPackets& packets) {
  const uint8_t* const fetch_constants = device + layout_.fetch_constants;
  // Brings constant 0 to bit 31: from bit 63 the shift is 32.
  const auto dirty_fetch = static_cast<uint32_t>(dirty.fetch >> (layout_.fetch_dirty_slot0_bit - 31));
  // These constants have been set anew, so older overrides give way before this call's packets can
  // add others.
  overridden_ &= ~dirty_fetch;
  ReadDirtyFloats(dirty.vertex, SHADER_CONSTANT_000_X, device + layout_.vs_float_constants);
  ReadDirtyFloats(dirty.pixel, SHADER_CONSTANT_256_X, device + layout_.ps_float_constants);
  for (const RegisterWrite& write : packets.writes) ReadDrawsWrite(write, fetch_constants, dirty_fetch);
  for (const RegisterWrite& write : packets.loaded_constants) Note(write.number, write.value);
  shadowed_.WriteChanges(device, writes);
  ForEachRun(uint64_t{dirty_fetch} << 32, [&](uint32_t constant, uint32_t count) {
    NoteDeviceRange(SHADER_CONSTANT_FETCH_00_0 + kFetchWords * constant, fetch_constants + 4 * kFetchWords * constant,
                    kFetchWords * count);
  });
  // Last, since the ranges above may have put the device's words over those of the packets.
  if (overridden_ != 0) WriteOverrides();
}

void RegisterRecorder::ReadDirtyFloats(uint64_t dirty, uint32_t first, const uint8_t* values) {
  // Each bit stands for 16 registers of 4 bytes: group 2 begins 32 registers and 128 bytes in.
  ForEachRun(dirty, [&](uint32_t group, uint32_t groups) {
    NoteDeviceRange(first + 16 * group, values + 64 * group, 16 * groups);
  });
}

// The packets may be older than what the device holds: its own copies are read instead.
void RegisterRecorder::ReadDrawsWrite(const RegisterWrite& write, const uint8_t* fetch_constants,
                                      uint32_t dirty_fetch) {
  const uint32_t number = write.number, fetch_word = number - SHADER_CONSTANT_FETCH_00_0;
  if (fetch_word < overrides_.size()) {
    uint32_t own;
    std::memcpy(&own, fetch_constants + 4 * fetch_word, 4);
    const uint32_t constant = fetch_word / kFetchWords;
    if (guest::SwapBytes(own) != write.value) {
      Override(fetch_word, write.value);
    } else {
      // The packet agrees with the device, so this word's override ends. While nothing is
      // overridden the word masks are not read, and Override clears them before use.
      if (overridden_ != 0) overridden_words_[constant] &= static_cast<uint8_t>(~(1u << fetch_word % kFetchWords));
      // Constant 5 is bit 26: shifted left by 5 and right by 31 it gives 0 or 1.
      if (dirty_fetch << constant >> 31) return;  // it is read from the device at once
    }
  } else if (number >= SHADER_CONSTANT_000_X && number < SHADER_CONSTANT_FETCH_00_0) {
    return;
  } else if (number < known_.size() && shadowed_.Has(number)) {
    return;
  }
  Note(number, write.value);
}

void RegisterRecorder::Override(uint32_t fetch_word, uint32_t value) {
  const uint32_t constant = fetch_word / kFetchWords, bit = 1u << (31 - constant);
  // RecordDraw drops overrides by clearing only the constant's bit, so words from an earlier
  // override may still be set.
  if (!(overridden_ & bit)) overridden_words_[constant] = 0;
  overridden_ |= bit;
  overridden_words_[constant] |= static_cast<uint8_t>(1u << fetch_word % kFetchWords);
  overrides_[fetch_word] = value;
}

void RegisterRecorder::WriteOverrides() {
  for (uint32_t constants = overridden_; constants != 0; constants &= constants - 1) {
    // Undoes the bit order of Override: bit 26 is constant 5.
    const uint32_t constant = 31 - std::countr_zero(constants);
    for (uint32_t words = overridden_words_[constant]; words != 0; words &= words - 1) {
      const uint32_t fetch_word = kFetchWords * constant + std::countr_zero(words);
      Note(SHADER_CONSTANT_FETCH_00_0 + fetch_word, overrides_[fetch_word]);
    }
  }
}

void RegisterRecorder::NoteDeviceRange(uint32_t first, const uint8_t* values, uint32_t count) {
  uint32_t* known = known_.data() + first;
  for (uint32_t at = 0; at < count; at += kChunk, known += kChunk, values += 4 * kChunk) {
    const uint32_t words = std::min(kChunk, count - at);
    // Device memory is compared as it lies, because `known_` is in guest order too.
    if (EqualWords(known, values, words)) continue;
    CopyWords(known, values, words);
    writes.AddGuestWords(first + at, values, words);
  }
}

void RegisterRecorder::Note(uint32_t number, uint32_t value) {
  if (number >= known_.size()) return;
  uint32_t& known = shadowed_.Has(number) ? shadowed_.Known(number) : known_[number];
  const uint32_t guest_value = guest::SwapBytes(value);
  if (known == guest_value) return;
  known = guest_value;
  writes.Add(number, value);
}

}  // namespace velt_renderer
