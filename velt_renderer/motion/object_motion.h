// Finds, for a draw of this frame, the same draw in the last one, and gives the vertex shader's float constants that it
// had: with them its vertices can be placed where they were.
//
// A moving camera changes constants of every draw. Those that the whole main view shares are left out when two draws
// are compared, so that only what moves by itself counts as moved.
#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <utility>
#include <vector>

namespace velt_renderer {

class ObjectMotion {
 public:
  struct Constant {  // of a vertex shader: four floats
    float values[4];
  };

  // `registers` are the constants' numbers. Gives the constants of the draw's last frame when it has moved; null when
  // it hasn't, or was not there. `previous` gets them in both cases where it was there. Valid until the frame's end.
  const Constant* Record(uint64_t key, const Constant* constants, const uint8_t* registers, uint32_t count,
                         const Constant** previous = nullptr);

  // Of the draw recorded last: whether the constants that the view doesn't share are the same, but for those from
  // `skip_begin` to before `skip_end`.
  bool SameConstants(const Constant* a, const Constant* b, uint32_t skip_begin, uint32_t skip_end) const;

  void EndFrame();

  struct Counts {
    int32_t matched = 0;  // draws that were there in the frame before
    int32_t found = 0;    // and of those, had other constants
  };
  Counts TakeCounts() { return std::exchange(counts_, {}); }

 private:
  using Registers = std::bitset<256>;
  struct Entry {
    uint64_t key;
    uint32_t first;  // in the frame's constants
    uint32_t count;
  };
  struct Frame {
    std::vector<Entry> entries;
    std::vector<Constant> constants;
    std::vector<std::pair<uint64_t, uint32_t>> index;  // key and entry, sorted, once the frame has ended
  };
  struct Run {  // of neighbouring constants that are compared
    uint32_t begin, end;
  };

  void Tally(const Constant* constants, const uint8_t* registers, uint32_t count);
  void FindRuns(const uint8_t* registers, uint32_t count);
  float Distance(const Constant* a, const Constant* b) const;
  void DecideShared();

  Frame frames_[2];
  uint32_t current_ = 0;  // the other one is the frame before
  std::vector<Run> runs_;
  Registers shared_;

  // Of this frame.
  std::array<Constant, 256> first_values_;
  std::array<int32_t, 256> use_counts_{};
  Registers differs_;
  int32_t draw_count_ = 0;

  Counts counts_;
};

}  // namespace velt_renderer
