// Makes indices that the host can draw from those of the console: lists of triangles from fans and quads, strips from
// line loops, and the host's own reset index in place of the game's.
//
// Indices stay in the byte order in which the game stored them, for the vertex shader to swap, unless told otherwise.
#pragma once

#include <cstdint>
#include <vector>

#include "graphics/registers/primitive_registers.h"

namespace rex::graphics {

struct GuestIndexBuffer {
  const void* data = nullptr;
  uint32_t count = 0;
  bool is_32bit = false;  // of which 24 bits count
  uint32_t endianness = 0;
  bool reset = false;
  uint32_t reset_index = 0;  // in the stored byte order
  // The host can't read 32-bit indices as they are: conversions swap and mask them, and leave nothing to the shader.
  bool swap_32bit = false;

  uint32_t size() const { return count * (is_32bit ? 4 : 2); }
};

// The 24 bits of a 32-bit index that count, in the stored byte order.
constexpr uint32_t kIndexMasks[4] = {0x00FFFFFF, 0xFF00FFFF, 0xFFFFFF00, 0xFFFF00FF};
uint32_t SwapIndex(uint32_t index, uint32_t endianness);

// How many indices a fan, loop or list of quads of that many becomes.
uint32_t ConvertedCount(uint32_t primitive_type, uint32_t count);

// Used again from draw to draw.
class TypeConversion {
 public:
  void Plan(uint32_t primitive_type, const GuestIndexBuffer& indices);
  void Write(void* destination) const;

  uint32_t host_count() const { return host_count_; }
  bool is_32bit() const { return is_32bit_; }
  // Several loops become as many strips, with the all-ones index between them.
  bool restart() const { return restart_; }

 private:
  struct Run {
    uint32_t start;
    uint32_t count;
  };
  template <typename Source>
  void FindRuns();
  template <typename Source, typename Target, typename Transform>
  void WriteRuns(Target* target, Transform transform) const;

  uint32_t primitive_type_ = 0;
  GuestIndexBuffer indices_;
  std::vector<Run> runs_;  // between the reset indices
  uint32_t host_count_ = 0;
  bool is_32bit_ = false;
  bool restart_ = false;
};

struct ResetScan {
  bool has_reset = false;
  bool has_all_ones = false;  // as a vertex's own index; of 16 bits only
};
ResetScan ScanForReset(const GuestIndexBuffer& indices);
// Copies, with the all-ones index for the game's reset index. `widen` makes 32 bits of 16.
void RewriteReset(const GuestIndexBuffer& indices, bool widen, void* destination);
// Copies 32-bit indices, swapped and cut to the 24 bits that count.
void CopyMasked(const GuestIndexBuffer& indices, void* destination);

}  // namespace rex::graphics
