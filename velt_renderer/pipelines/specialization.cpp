/*
 * Replaces loads from a uniform block with constants in a SPIR-V module. FindSpecializableWords
 * lists the words that such loads read; the caller pairs this list with one draw's values and
 * passes both to SpecializeSystemConstants. That scans the module again, lets Constants declare
 * the values under new ids, and copies the module with the declarations added and the loads
 * swapped. A load stays as it is when one of its words is not in the list.
 */
#include "velt_renderer/pipelines/specialization.h"

#include <algorithm>
#include <unordered_map>

#include "velt_renderer/pipelines/spirv_module.h"

namespace velt_renderer {
namespace {

// The load has to lie wholly in a single range. With a range of bytes 16 to 32, four words from
// word 4 on fit (16 to 32), but four from word 6 on (24 to 40) don't.
bool IsInOneRange(const BlockLoad& load, std::span<const SpecializationRange> ranges) {
  return std::ranges::any_of(ranges, [&](const SpecializationRange& range) {
    return range.begin <= load.word * 4 && (load.word + load.count) * 4 <= range.end;
  });
}

// Declares the constants that take the place of loads. New ids follow those of the module.
class Constants {
 public:
  Constants(BlockLoadScan& scan, uint32_t first_id) : scan_(scan), next_id_(first_id) {
    if (scan_.uint_type == 0) scan_.uint_type = Declare(spv::OpTypeInt, {}, {32, 0});
  }

  uint32_t Make(std::span<const uint32_t> values) {
    std::vector<uint32_t> components;
    for (const uint32_t value : values) components.push_back(Declare(spv::OpConstant, {scan_.uint_type}, {value}));
    if (components.size() == 1) return components[0];
    const uint32_t count = static_cast<uint32_t>(components.size());
    // SPIR-V allows no second declaration of the same vector type, so one that the module has is
    // reused, and a new one is remembered in the scan for later loads.
    uint32_t& vector_type = scan_.uint_vectors[count];
    if (vector_type == 0) vector_type = Declare(spv::OpTypeVector, {}, {scan_.uint_type, count});
    return Declare(spv::OpConstantComposite, {vector_type}, components);
  }

  uint32_t next_id() const { return next_id_; }
  const std::vector<uint32_t>& declarations() const { return declarations_; }

 private:
  // A result id stands behind the type, where there is one, and before all else.
  uint32_t Declare(spv::Op opcode, std::vector<uint32_t> operands, const std::vector<uint32_t>& more) {
    // With next id 100 and uint type 6, the value 7 becomes OpConstant 6 100 7, and the next id is
    // 101.
    operands.push_back(next_id_);
    operands.insert(operands.end(), more.begin(), more.end());
    AppendSpirvInstruction(declarations_, opcode, operands);
    return next_id_++;
  }

  BlockLoadScan& scan_;
  uint32_t next_id_;
  std::vector<uint32_t> declarations_;
};

// The values of the words that the load reads. None: one of them isn't in the list.
std::vector<uint32_t> ValuesOf(const BlockLoad& load, std::span<const uint32_t> words,
                               std::span<const uint32_t> values) {
  std::vector<uint32_t> found;
  for (uint32_t word = load.word; word < load.word + load.count; ++word) {
    // The binary search needs `words` in ascending order; `values` runs parallel to it.
    const auto place = std::ranges::lower_bound(words, word);
    if (place == words.end() || *place != word) return {};
    found.push_back(values[static_cast<size_t>(place - words.begin())]);
  }
  return found;
}

}  // namespace

std::vector<uint32_t> FindSpecializableWords(std::span<const uint32_t> module, std::string_view block_name,
                                             std::span<const SpecializationRange> ranges) {
  const BlockLoadScan scan = ScanBlockLoads(module, block_name);
  std::vector<uint32_t> words;
  for (const BlockLoad& load : scan.loads) {
    if (!scan.ok || !IsInOneRange(load, ranges)) continue;
    for (uint32_t i = 0; i < load.count; ++i) words.push_back(load.word + i);
  }
  // Several loads may read the same word, and ValuesOf relies on the order.
  std::ranges::sort(words);
  words.erase(std::unique(words.begin(), words.end()), words.end());
  return words;
}

std::vector<uint32_t> SpecializeSystemConstants(std::span<const uint32_t> module, std::string_view block_name,
                                                std::span<const SpecializationRange> ranges,
                                                std::span<const uint32_t> words, std::span<const uint32_t> values) {
  BlockLoadScan scan = ScanBlockLoads(module, block_name);
  if (!scan.ok) return {};
  Constants constants(scan, module[kSpirvBoundWord]);
  std::unordered_map<size_t, std::vector<uint32_t>> replacements;  // by the position of the load
  for (const BlockLoad& load : scan.loads) {
    if (!IsInOneRange(load, ranges)) continue;
    const std::vector<uint32_t> load_values = ValuesOf(load, words, values);
    if (load_values.empty()) continue;
    // The replacement keeps the load's result id and type, so the instructions that use the result
    // stay as they are.
    AppendSpirvInstruction(replacements[load.position], load.bitcast ? spv::OpBitcast : spv::OpCopyObject,
                           {load.result_type, load.result_id, constants.Make(load_values)});
  }
  if (replacements.empty()) return {};

  std::vector<uint32_t> result(module.begin(), module.begin() + kSpirvHeaderWords);
  // Read only after all constants are made, so that the bound lies above every new id.
  result[kSpirvBoundWord] = constants.next_id();
  ForEachInstruction(module, [&](const SpirvInstruction& instruction) {
    // Constants and types must precede the first function; here they also follow the module's own
    // types that they refer to.
    if (instruction.position == scan.first_function) {
      result.insert(result.end(), constants.declarations().begin(), constants.declarations().end());
    }
    const auto replacement = replacements.find(instruction.position);
    if (replacement == replacements.end()) return AppendSpirvInstruction(result, instruction);
    result.insert(result.end(), replacement->second.begin(), replacement->second.end());
  });
  return result;
}

}  // namespace velt_renderer
