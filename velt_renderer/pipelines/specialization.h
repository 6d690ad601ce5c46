// Pixel shaders with a draw's own system constants built in.
//
// Most draws of a shader share the values that choose its way: flags, texture signs and swizzles. With constants in the
// place of their loads, the driver drops all other ways.
//
//   const std::vector<uint32_t> words = FindSpecializableWords(module, "xe_uniform_system_constants", ranges);
//   values = the block's words at these indices for one draw;
//   SpecializeSystemConstants(module, "xe_uniform_system_constants", ranges, words, values);
#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <span>
#include <string_view>
#include <vector>

namespace velt_renderer {

// Bytes of a uniform block.
struct SpecializationRange {
  uint32_t begin = 0;
  uint32_t end = 0;  // exclusive
};

// A load from a place in the block that is known beforehand.
struct BlockLoad {
  size_t position = 0;  // of the OpLoad in the module
  uint32_t result_type = 0;
  uint32_t result_id = 0;
  uint32_t word = 0;     // the first one read, counted from the block's start
  uint32_t count = 0;    // of words
  bool bitcast = false;  // the values are not unsigned integers
};

struct BlockLoadScan {
  bool ok = false;  // the module is whole and has the block
  std::vector<BlockLoad> loads;
  uint32_t uint_type = 0;                     // 0: the module has none
  std::map<uint32_t, uint32_t> uint_vectors;  // types, by their number of components
  size_t first_function = 0;
};

BlockLoadScan ScanBlockLoads(std::span<const uint32_t> module, std::string_view block_name);

// The indices of the words inside the ranges that the module reads, in ascending order.
std::vector<uint32_t> FindSpecializableWords(std::span<const uint32_t> module, std::string_view block_name,
                                             std::span<const SpecializationRange> ranges);

// `words` as above, with a value for each. Empty: there is nothing to replace.
std::vector<uint32_t> SpecializeSystemConstants(std::span<const uint32_t> module, std::string_view block_name,
                                                std::span<const SpecializationRange> ranges,
                                                std::span<const uint32_t> words, std::span<const uint32_t> values);

}  // namespace velt_renderer
