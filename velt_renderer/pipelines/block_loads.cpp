// Finds the loads from a uniform block whose place is known beforehand.
#include <optional>
#include <unordered_map>
#include <utility>

#include "velt_renderer/pipelines/specialization.h"
#include "velt_renderer/pipelines/spirv_module.h"

namespace velt_renderer {
namespace {

struct NumberType {
  uint32_t width = 0;
  bool is_unsigned = false;
  bool is_integer = false;
};

struct VectorType {
  uint32_t component = 0;
  uint32_t count = 0;
};

// A pointer into the block.
struct Place {
  uint32_t offset = 0;  // in bytes
  uint32_t type = 0;    // of what lies there
};

// Reads the module once, front to back. SPIR-V puts names before decorations, decorations before
// types, and types, constants and global variables before functions, so each table is filled
// before an access chain or a load looks into it. Scan moves the result out, so a scanner serves
// one module.
class Scanner {
 public:
  explicit Scanner(std::string_view block_name) : block_name_(block_name) {}

  BlockLoadScan Scan(std::span<const uint32_t> module) {
    const bool is_whole = ForEachInstruction(module, [this](const SpirvInstruction& next) { Read(next); });
    if (!is_whole) return {};
    // A module without a block of that name, or without a function, gives a scan that isn't ok.
    scan_.ok = block_ != 0 && scan_.first_function != 0;
    return std::move(scan_);
  }

 private:
  void Read(const SpirvInstruction& next) {
    const size_t length = next.words.size();
    switch (next.opcode()) {
      case spv::OpName:
        if (length >= 3 && next.Text(2) == block_name_) block_ = next[1];
        return;
      case spv::OpTypeInt:
      case spv::OpTypeFloat:
        if (length >= 3) ReadNumberType(next);
        return;
      case spv::OpTypeVector:
        if (length >= 4) ReadVectorType(next);
        return;
      case spv::OpTypeArray:
        if (length >= 4) elements_[next[1]] = next[2];
        return;
      case spv::OpTypeStruct:
        members_[next[1]].assign(next.words.begin() + 2, next.words.end());
        return;
      case spv::OpTypePointer:
        if (length >= 4) pointees_[next[1]] = next[3];
        return;
      case spv::OpDecorate:
        if (length >= 4 && next[2] == spv::DecorationArrayStride) strides_[next[1]] = next[3];
        return;
      case spv::OpMemberDecorate:
        if (length >= 5 && next[3] == spv::DecorationOffset) offsets_[{next[1], next[2]}] = next[4];
        return;
      case spv::OpConstant:
        // Only 32-bit integers, whose value is the single word after the id, can serve as indexes
        // in Step.
        if (length >= 4 && IsWordInteger(next[1])) constants_[next[2]] = next[3];
        return;
      case spv::OpFunction:
        if (scan_.first_function == 0) scan_.first_function = next.position;
        return;
      case spv::OpVariable:
        // The variable itself points at byte 0 of the block. While the block isn't found, block_
        // is 0, which is no variable's id.
        if (length >= 4 && next[2] == block_) places_[next[2]] = {0, pointees_[next[1]]};
        return;
      case spv::OpAccessChain:
      case spv::OpInBoundsAccessChain:
        if (length >= 4) ReadAccessChain(next);
        return;
      case spv::OpLoad:
        if (length >= 4) ReadLoad(next);
        return;
      default:
        return;
    }
  }

  void ReadNumberType(const SpirvInstruction& next) {
    const bool is_integer = next.opcode() == spv::OpTypeInt;
    // A float type has no signedness word, so next[3] is read for integers alone.
    const NumberType type = {next[2], is_integer && next[3] == 0, is_integer};
    numbers_[next[1]] = type;
    if (type.is_unsigned && type.width == 32 && scan_.uint_type == 0) scan_.uint_type = next[1];
  }

  void ReadVectorType(const SpirvInstruction& next) {
    vectors_[next[1]] = {next[2], next[3]};
    // SPIR-V declares a component type before its vectors, so uint_type is known by now if it is
    // to match. The first vector type of each length is kept.
    if (scan_.uint_type != 0 && next[2] == scan_.uint_type) scan_.uint_vectors.try_emplace(next[3], next[1]);
  }

  bool IsWordInteger(uint32_t type) const {
    const auto number = numbers_.find(type);
    return number != numbers_.end() && number->second.is_integer && number->second.width == 32;
  }

  // One step into a structure, an array or a vector.
  std::optional<Place> Step(const Place& place, uint32_t index) const {
    // From byte 0, a member at offset 64, then element 3 of an array with stride 16, then
    // component 2 of its vector give 64 + 48 + 8 = 120. A type in none of the tables, such as a
    // matrix, ends the walk with nothing.
    if (const auto members = members_.find(place.type); members != members_.end()) {
      const auto offset = offsets_.find({place.type, index});
      if (index >= members->second.size() || offset == offsets_.end()) return std::nullopt;
      return Place{place.offset + offset->second, members->second[index]};
    }
    if (const auto element = elements_.find(place.type); element != elements_.end()) {
      const auto stride = strides_.find(place.type);
      if (stride == strides_.end()) return std::nullopt;
      return Place{place.offset + index * stride->second, element->second};
    }
    const auto vector = vectors_.find(place.type);
    if (vector == vectors_.end()) return std::nullopt;
    return Place{place.offset + index * 4, vector->second.component};
  }

  void ReadAccessChain(const SpirvInstruction& next) {
    const auto base = places_.find(next[3]);
    if (base == places_.end()) return;
    std::optional<Place> place = base->second;
    // The indexes start at word 4. One that is no known constant leaves the chain without a place,
    // and loads through it are then passed over.
    for (const uint32_t index : next.words.subspan(4)) {
      const auto constant = constants_.find(index);
      if (constant == constants_.end() || !(place = Step(*place, constant->second))) return;
    }
    // Kept like the variable's own place, so that a further chain can start from this one.
    places_[next[2]] = *place;
  }

  void ReadLoad(const SpirvInstruction& next) {
    const auto place = places_.find(next[3]);
    // Places are given out in words, so byte 120 becomes word 30, and an offset inside a word is
    // passed over.
    if (place == places_.end() || place->second.offset % 4 != 0) return;
    const auto vector = vectors_.find(next[1]);
    // A scalar counts as a vector of one component. A load of a whole structure or array finds no
    // number type below and is left out.
    const VectorType type = vector != vectors_.end() ? vector->second : VectorType{next[1], 1};
    const auto number = numbers_.find(type.component);
    if (number == numbers_.end() || number->second.width != 32 || type.count > 4) return;
    // The last value is true for signed integers and for floats, as is_unsigned is set for
    // unsigned integers alone.
    scan_.loads.push_back(
        {next.position, next[1], next[2], place->second.offset / 4, type.count, !number->second.is_unsigned});
  }

  struct HashPair {
    size_t operator()(const std::pair<uint32_t, uint32_t>& pair) const {
      return std::hash<uint64_t>()(uint64_t{pair.first} << 32 | pair.second);
    }
  };

  const std::string_view block_name_;
  uint32_t block_ = 0;
  BlockLoadScan scan_;
  std::unordered_map<uint32_t, NumberType> numbers_;
  std::unordered_map<uint32_t, VectorType> vectors_;
  std::unordered_map<uint32_t, uint32_t> elements_;  // of arrays
  std::unordered_map<uint32_t, uint32_t> strides_;
  std::unordered_map<uint32_t, std::vector<uint32_t>> members_;
  std::unordered_map<std::pair<uint32_t, uint32_t>, uint32_t, HashPair> offsets_;
  std::unordered_map<uint32_t, uint32_t> pointees_;
  std::unordered_map<uint32_t, uint32_t> constants_;
  std::unordered_map<uint32_t, Place> places_;
};

}  // namespace

BlockLoadScan ScanBlockLoads(std::span<const uint32_t> module, std::string_view block_name) {
  return Scanner(block_name).Scan(module);
}

}  // namespace velt_renderer
