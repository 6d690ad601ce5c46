#include "velt_renderer/capture/register_recorder.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <string>

#include "rex/logging.h"
#include "velt_renderer/capture/equal_words.h"

namespace velt_renderer {

using namespace rex::graphics;

namespace {

constexpr uint32_t kChunk = 16;       // words compared at once
constexpr uint32_t kLargestGap = 64;  // bytes between two runs of one block

// Calls `read(first, count)` for every run of set bits, bit 63 being number 0.
template <typename Read>
void ForEachRun(uint64_t mask, Read read) {
  while (mask != 0) {
    const int first = std::countl_zero(mask), count = std::countl_one(mask << first);
    read(static_cast<uint32_t>(first), static_cast<uint32_t>(count));
    if (first + count == 64) return;
    mask &= UINT64_MAX >> (first + count);
  }
}

// Brings the copy up to date; false when it was.
template <typename Bytes>
bool Refresh(Bytes& copy, const uint8_t* current) {
  if (EqualWords(copy.data(), current, copy.size() / 4)) return false;
  std::memcpy(copy.data(), current, copy.size());
  return true;
}

}  // namespace

bool DeviceLayoutComplete(const Profile::DeviceLayout& layout, const char* who) {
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

RegisterRecorder::RegisterRecorder(const Profile::DeviceLayout& layout) : layout_(layout) {
  for (const Profile::RegisterBlock& block : layout.shadowed_registers) {
    uint32_t first = block.first_register;
    const uint32_t end = first + block.register_count;
    for (uint32_t number = first; number <= end; ++number) {
      if (number != end && std::ranges::find(kFromPacketsOnly, number) == std::end(kFromPacketsOnly)) continue;
      if (number != first) AddRun({first, block.device_offset + 4 * (first - block.first_register), number - first});
      first = number + 1;
    }
  }
}

void RegisterRecorder::AddRun(const Run& run) {
  for (uint32_t number = run.first; number < run.first + run.count; ++number) {
    in_blocks_.set(number);
    draw_filter_.Ignore(number);
  }
  const uint32_t end = run.offset + 4 * run.count;
  const uint32_t last_end =
      blocks_.empty() ? 0 : blocks_.back().offset + static_cast<uint32_t>(blocks_.back().copy.size());
  if (blocks_.empty() || run.offset < last_end || run.offset > last_end + kLargestGap) {
    blocks_.push_back({run.offset, {}, {}});
  }
  blocks_.back().copy.resize(end - blocks_.back().offset);
  blocks_.back().runs.push_back(run);
}

template <typename Use>
void RegisterRecorder::ForEachOverride(Use use) {
  for (size_t word = overridden_._Find_first(); word < kFetchWords; word = overridden_._Find_next(word)) {
    use(static_cast<uint32_t>(word));
  }
}

void RegisterRecorder::Record(const uint8_t* device, const DirtyConstants& dirty, const CallPackets& packets,
                              bool draws) {
  if (!has_baseline_) TakeBaseline(device);
  const auto dirty_fetch = static_cast<uint32_t>(dirty.fetch >> (layout_.fetch_dirty_slot0_bit - 31));
  if (draws) {
    ReadDirtyFloats(dirty.vertex, SHADER_CONSTANT_000_X, device + layout_.vs_float_constants);
    ReadDirtyFloats(dirty.pixel, SHADER_CONSTANT_256_X, device + layout_.ps_float_constants);
    ForEachOverride([&](uint32_t word) {
      if (dirty_fetch >> (31 - word / 6) & 1) overridden_.reset(word);
    });
  }
  for (const RegisterWrite& write : packets.writes) ReadPacketWrite(write, device, draws ? &dirty_fetch : nullptr);
  for (const RegisterWrite& write : packets.loaded_constants) Note(write.number, write.value);
  if (draws) ReadDevice(device, dirty_fetch);
}

void RegisterRecorder::TakeBaseline(const uint8_t* device) {
  for (const Profile::RegisterBlock& block : layout_.shadowed_registers) {
    NoteDeviceRange(block.first_register, device + block.device_offset, block.register_count);
  }
  NoteDeviceRange(SHADER_CONSTANT_FETCH_00_0, device + layout_.fetch_constants, kFetchWords);
  NoteDeviceRange(SHADER_CONSTANT_000_X, device + layout_.vs_float_constants, 1024);
  NoteDeviceRange(SHADER_CONSTANT_256_X, device + layout_.ps_float_constants, 1024);
  NoteDeviceRange(SHADER_CONSTANT_BOOL_000_031, device + layout_.bool_loop_constants, kBoolAndLoopWords);
  has_baseline_ = true;
}

void RegisterRecorder::ReadDirtyFloats(uint64_t dirty, uint32_t first, const uint8_t* values) {
  ForEachRun(dirty, [&](uint32_t group, uint32_t groups) {
    NoteDeviceRange(first + 16 * group, values + 64 * group, 16 * groups);
  });
}

void RegisterRecorder::ReadPacketWrite(const RegisterWrite& write, const uint8_t* device, const uint32_t* dirty_fetch) {
  const bool draws = dirty_fetch != nullptr;
  const uint32_t number = write.number;
  const uint32_t fetch_word = number - SHADER_CONSTANT_FETCH_00_0;
  if (fetch_word < kFetchWords) {
    const uint32_t value = guest::SwapBytes(write.value);
    const bool is_own = draws && EqualWords(device + layout_.fetch_constants + 4 * fetch_word, &value, 1);
    overridden_.set(fetch_word, !is_own);
    overrides_[fetch_word] = value;
    if (is_own && (*dirty_fetch >> (31 - fetch_word / 6) & 1)) return;  // it is read from the device at once
  } else if (draws) {
    // The packets may be older than what the device holds: its own copies are read instead.
    if (number >= SHADER_CONSTANT_000_X && number < SHADER_CONSTANT_FETCH_00_0) return;
    if (number < in_blocks_.size() && in_blocks_[number]) return;
  }
  Note(number, write.value);
}

void RegisterRecorder::ReadDevice(const uint8_t* device, uint32_t dirty_fetch) {
  for (Block& block : blocks_) {
    if (!Refresh(block.copy, device + block.offset) && !reread_blocks_) continue;
    for (const Run& run : block.runs) NoteDeviceRange(run.first, device + run.offset, run.count);
  }
  reread_blocks_ = false;

  ForEachRun(uint64_t{dirty_fetch} << 32, [&](uint32_t constant, uint32_t count) {
    NoteDeviceRange(SHADER_CONSTANT_FETCH_00_0 + 6 * constant, device + layout_.fetch_constants + 24 * constant,
                    6 * count);
  });
  ForEachOverride([&](uint32_t word) { Note(SHADER_CONSTANT_FETCH_00_0 + word, guest::SwapBytes(overrides_[word])); });

  const uint8_t* const bool_and_loop = device + layout_.bool_loop_constants;
  if (Refresh(bool_and_loop_copy_, bool_and_loop) || reread_bool_and_loop_) {
    NoteDeviceRange(SHADER_CONSTANT_BOOL_000_031, bool_and_loop, kBoolAndLoopWords);
  }
  reread_bool_and_loop_ = false;
}

void RegisterRecorder::NoteDeviceRange(uint32_t first, const uint8_t* values, uint32_t count) {
  uint32_t* const written = written_.data() + first;
  const auto differs = [&](uint32_t at) {
    return !EqualWords(written + at, values + 4 * at, std::min(kChunk, count - at));
  };
  for (uint32_t begin = 0; begin < count; begin += kChunk) {
    if (!differs(begin)) continue;
    uint32_t end = std::min(begin + kChunk, count);
    while (end < count && differs(end)) end = std::min(end + kChunk, count);
    std::memcpy(written + begin, values + 4 * begin, 4 * size_t{end - begin});
    writes.AddGuestRun(first + begin, written + begin, end - begin);
    begin = end;  // the chunk behind it is equal
  }
}

void RegisterRecorder::Note(uint32_t number, uint32_t value) {
  const uint32_t guest_value = guest::SwapBytes(value);
  if (number >= written_.size() || written_[number] == guest_value) return;
  written_[number] = guest_value;
  writes.Add(number, value);
  if (in_blocks_[number]) reread_blocks_ = true;
  if (number - SHADER_CONSTANT_BOOL_000_031 < kBoolAndLoopWords) reread_bool_and_loop_ = true;
}

}  // namespace velt_renderer
