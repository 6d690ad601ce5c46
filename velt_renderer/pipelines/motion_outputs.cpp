/*
 * Rewrites a SPIR-V vertex shader so that one invocation runs it twice, with last frame's float
 * constants and with the current ones, and puts out both positions. PartFinder first reads the
 * module for the ids the rewrite builds on and gives nothing if one is missing. MotionVariant then
 * copies the module section by section, doubling the reads of the float constants, and adds
 * declarations and a new entry function that calls the old one twice. A private flag, set by the
 * new entry function and read at each doubled load, picks the constants.
 */
#include "velt_renderer/pipelines/motion_outputs.h"

#include <algorithm>
#include <optional>
#include <string_view>
#include <unordered_map>

#include "velt_renderer/pipelines/spirv_module.h"

namespace velt_renderer {
namespace {

// The major number is in the third byte from the bottom, the minor one in the second. From 1.4 on,
// an entry point lists its uniform and private variables too, and OpSelect takes one bool for a
// whole vector; the variant relies on both.
constexpr uint32_t kVersion1_4 = 0x00010400;
constexpr std::string_view kFloatConstants = "xe_uniform_float_constants";

// What the variant is built on. 0: not found.
struct ShaderParts {
  uint32_t float_constants = 0;  // the variable
  uint32_t constants_type = 0;   // of the only member of its block
  uint32_t constants_set = 0;
  uint32_t previous_binding = 0;  // the first free one behind the set's others
  uint32_t entry_function = 0;
  uint32_t entry_function_type = 0;
  uint32_t void_type = 0, bool_type = 0, int_type = 0, vec4_type = 0;
  uint32_t per_vertex = 0;       // the variable with the position
  uint32_t position_member = 0;  // in its block
};

// Gathers ids in one pass and links them afterwards, since a variable, its pointer type and its
// decorations stand in different parts of a module.
class PartFinder {
 public:
  std::optional<ShaderParts> Find(std::span<const uint32_t> module, uint32_t previous_location,
                                  uint32_t current_location) {
    const bool is_whole = ForEachInstruction(module, [this](const SpirvInstruction& next) { Read(next); });
    const bool has_all = is_whole && FindConstantsBlock() && FindPerVertex() && parts_.entry_function_type &&
                         parts_.void_type && parts_.bool_type && parts_.int_type && parts_.vec4_type;
    // A location can hold one output, so the shader must not use either of the two yet.
    if (!has_all || HasOutputAt(previous_location) || HasOutputAt(current_location)) return std::nullopt;
    return parts_;
  }

 private:
  struct Pointer {
    uint32_t storage_class = 0;
    uint32_t content_type = 0;
  };
  struct Variable {
    uint32_t id = 0;
    uint32_t pointer_type = 0;
  };

  void Read(const SpirvInstruction& next) {
    const size_t length = next.words.size();
    switch (next.opcode()) {
      case spv::OpName:
        if (length >= 3 && next.Text(2) == kFloatConstants) parts_.float_constants = next[1];
        return;
      case spv::OpEntryPoint:
        if (length >= 3) parts_.entry_function = next[2];
        return;
      case spv::OpFunction:
        // Entry points are declared before functions, so the id can be compared here. Word 4 is
        // the function's type, which the new entry function shares.
        if (length >= 5 && next[2] == parts_.entry_function) parts_.entry_function_type = next[4];
        return;
      case spv::OpVariable:
        if (length >= 4) variables_.push_back({next[2], next[1]});
        return;
      case spv::OpDecorate:
        places_[next[1]].Read(next);
        if (length >= 4 && next[2] == spv::DecorationLocation) locations_[next[1]] = next[3];
        return;
      case spv::OpMemberDecorate:
        // The built-in sits on a member of a structure type; FindPerVertex later looks for the
        // output variable of that type.
        if (length >= 5 && next[3] == spv::DecorationBuiltIn && next[4] == spv::BuiltInPosition) {
          per_vertex_type_ = next[1];
          parts_.position_member = next[2];
        }
        return;
      default:
        return ReadType(next);
    }
  }

  void ReadType(const SpirvInstruction& next) {
    switch (next.opcode()) {
      case spv::OpTypeVoid:
        parts_.void_type = next[1];
        return;
      case spv::OpTypeBool:
        parts_.bool_type = next[1];
        return;
      case spv::OpTypeInt:
        // Signed or not: it only types the constant that picks the position's member.
        if (parts_.int_type == 0 && next[2] == 32) parts_.int_type = next[1];
        return;
      case spv::OpTypeFloat:
        if (next[2] == 32) float_type_ = next[1];
        return;
      case spv::OpTypeVector:
        if (next[2] == float_type_ && next[3] == 4) parts_.vec4_type = next[1];
        return;
      case spv::OpTypeStruct:
        members_[next[1]].assign(next.words.begin() + 2, next.words.end());
        return;
      case spv::OpTypePointer:
        if (next.words.size() >= 4) pointers_[next[1]] = {next[2], next[3]};
        return;
      default:
        return;
    }
  }

  bool FindConstantsBlock() {
    const auto variable = std::ranges::find(variables_, parts_.float_constants, &Variable::id);
    if (parts_.float_constants == 0 || variable == variables_.end()) return false;
    const Pointer pointer = pointers_[variable->pointer_type];
    const auto members = members_.find(pointer.content_type);
    const uint32_t set = places_[parts_.float_constants].set;
    // The copy of the block is built with a single member at offset 0, so the original must have
    // just one as well.
    if (pointer.storage_class != spv::StorageClassUniform || members == members_.end() || members->second.size() != 1 ||
        set == SpirvPlace::kNone) {
      return false;
    }
    parts_.constants_type = members->second[0];
    parts_.constants_set = set;
    // With bindings 0, 1 and 4 taken in the set, the new block gets 5. Gaps are not filled.
    for (const auto& [id, place] : places_) {
      if (place.IsComplete() && place.set == set) {
        parts_.previous_binding = std::max(parts_.previous_binding, place.binding + 1);
      }
    }
    return true;
  }

  bool FindPerVertex() {
    for (const Variable& variable : variables_) {
      const Pointer pointer = pointers_[variable.pointer_type];
      if (per_vertex_type_ != 0 && pointer.storage_class == spv::StorageClassOutput &&
          pointer.content_type == per_vertex_type_) {
        parts_.per_vertex = variable.id;
      }
    }
    return parts_.per_vertex != 0;
  }

  bool HasOutputAt(uint32_t location) {
    return std::ranges::any_of(variables_, [&](const Variable& variable) {
      const auto found = locations_.find(variable.id);
      return found != locations_.end() && found->second == location &&
             pointers_[variable.pointer_type].storage_class == spv::StorageClassOutput;
    });
  }

  ShaderParts parts_;
  uint32_t float_type_ = 0;
  uint32_t per_vertex_type_ = 0;
  std::vector<Variable> variables_;
  std::unordered_map<uint32_t, Pointer> pointers_;
  std::unordered_map<uint32_t, std::vector<uint32_t>> members_;  // of structures
  std::unordered_map<uint32_t, SpirvPlace> places_;
  std::unordered_map<uint32_t, uint32_t> locations_;
};

// Words of instructions inside functions that are numbers, not ids, and may equal an id by chance.
bool IsNumber(spv::Op opcode, size_t word) {
  // Word 0 holds the opcode. An OpSwitch has its selector in word 1 and its default label in word
  // 2, then pairs of value and label, so words 3, 5 and 7 are numbers as long as a value takes one
  // word.
  switch (opcode) {
    case spv::OpExtInst:
      return word == 4;
    case spv::OpCompositeExtract:
      return word >= 4;
    case spv::OpCompositeInsert:
    case spv::OpVectorShuffle:
      return word >= 5;
    case spv::OpSwitch:
      return word >= 3 && word % 2 == 1;
    default:
      return false;
  }
}

// Ids of what the variant adds, from the module's bound on.
struct NewIds {
  // The bound lies above every id in use, so ids from there on are free. With a bound of 200,
  // block is 200, entry_function is 211, and next starts at 212 for the ids handed out during
  // copying.
  explicit NewIds(uint32_t bound)
      : block(bound),
        block_pointer(bound + 1),
        previous_constants(bound + 2),
        flag_pointer(bound + 3),
        true_value(bound + 4),
        false_value(bound + 5),
        is_previous(bound + 6),
        output_pointer(bound + 7),
        previous_position(bound + 8),
        current_position(bound + 9),
        position_member(bound + 10),
        entry_function(bound + 11),
        next(bound + 12) {}

  uint32_t block, block_pointer, previous_constants;
  uint32_t flag_pointer, true_value, false_value, is_previous;
  uint32_t output_pointer, previous_position, current_position;
  uint32_t position_member, entry_function;
  uint32_t next;
};

// Copies the module into one list of words per section, so that additions can go to the end of a
// section while the copy is under way. Build works once per object, since the lists and ids aren't
// reset.
class MotionVariant {
 public:
  MotionVariant(const ShaderParts& parts, uint32_t bound) : parts_(parts), ids_(bound) {}

  std::vector<uint32_t> Build(std::span<const uint32_t> module, uint32_t previous_location, uint32_t current_location) {
    ForEachInstruction(module, [this](const SpirvInstruction& next) {
      if (next.opcode() == spv::OpFunction) is_in_functions_ = true;
      is_in_functions_ ? CopyFunctionPart(next) : CopyDeclaration(next);
    });
    // Without a partner the shader has no read of the float constants that could differ between
    // the runs.
    if (!is_possible_ || partners_.empty()) return {};
    AddDeclarations(previous_location, current_location);
    AddEntryFunction();
    std::vector<uint32_t> result(module.begin(), module.begin() + kSpirvHeaderWords);
    // ids_.next has moved past every id handed out, those of AddEntryFunction included, so it is
    // the new bound and must be read after both additions.
    result[kSpirvBoundWord] = ids_.next;
    // The order is the one that SPIR-V prescribes; a section out of turn makes the module invalid.
    for (const std::vector<uint32_t>* section :
         {&preamble_, &debug_, &processed_, &annotations_, &types_, &functions_}) {
      result.insert(result.end(), section->begin(), section->end());
    }
    return result;
  }

 private:
  using Words = std::vector<uint32_t>;

  void CopyDeclaration(const SpirvInstruction& next) {
    Words operands(next.words.begin() + 1, next.words.end());
    switch (next.opcode()) {
      case spv::OpEntryPoint:
        // operands leaves out the opcode word, so its indexes are one less than those of next:
        // here 0 is the execution model and 1 the function. SPIR-V forbids calling an entry point,
        // so the old function has to lose that role before the new one can call it.
        operands[1] = ids_.entry_function;
        for (const uint32_t id :
             {ids_.previous_constants, ids_.is_previous, ids_.previous_position, ids_.current_position}) {
          // The interface list ends the instruction, so more ids can simply follow.
          operands.push_back(id);
        }
        return AppendSpirvInstruction(preamble_, next.opcode(), operands);
      case spv::OpExecutionMode:
      case spv::OpExecutionModeId:
        if (operands[0] == parts_.entry_function) operands[0] = ids_.entry_function;
        return AppendSpirvInstruction(preamble_, next.opcode(), operands);
      default:
        return AppendSpirvInstruction(SectionOf(next.opcode()), next);
    }
  }

  Words& SectionOf(spv::Op opcode) {
    switch (opcode) {
      case spv::OpCapability:
      case spv::OpExtension:
      case spv::OpExtInstImport:
      case spv::OpMemoryModel:
        return preamble_;
      case spv::OpSourceContinued:
      case spv::OpSource:
      case spv::OpSourceExtension:
      case spv::OpName:
      case spv::OpMemberName:
      case spv::OpString:
        return debug_;
      case spv::OpModuleProcessed:
        return processed_;
      case spv::OpDecorate:
      case spv::OpMemberDecorate:
      case spv::OpDecorationGroup:
      case spv::OpGroupDecorate:
      case spv::OpGroupMemberDecorate:
      case spv::OpDecorateId:
      case spv::OpDecorateString:
      case spv::OpMemberDecorateString:
        return annotations_;
      default:
        return types_;
    }
  }

  // Every read of the float constants becomes one of both blocks, and a choice between them.
  void CopyFunctionPart(const SpirvInstruction& next) {
    const bool is_chain = next.opcode() == spv::OpAccessChain || next.opcode() == spv::OpInBoundsAccessChain;
    if (is_chain && next.words.size() >= 4 && next[3] == parts_.float_constants) return CopyAccessChain(next);
    if (next.opcode() == spv::OpLoad && next.words.size() >= 4) {
      const auto partner = partners_.find(next[3]);
      if (partner != partners_.end()) return CopyLoad(next, partner->second);
    }
    // Any other use can't be given two meanings.
    for (size_t word = 1; word < next.words.size(); ++word) {
      // A chain built on a chain, or a pointer handed to a function, is such a use. Copying goes
      // on, but Build then gives nothing.
      const bool is_use = next[word] == parts_.float_constants || partners_.contains(next[word]);
      is_possible_ &= !is_use || IsNumber(next.opcode(), word);
    }
    AppendSpirvInstruction(functions_, next);
  }

  void CopyAccessChain(const SpirvInstruction& next) {
    AppendSpirvInstruction(functions_, next);
    Words operands(next.words.begin() + 1, next.words.end());
    // The same indexes into the other block: the chain gets a new id, noted as the partner of the
    // original, and a new base. The result type fits both, as the blocks share their member's
    // type.
    partners_[next[2]] = operands[1] = ids_.next++;
    operands[2] = ids_.previous_constants;
    AppendSpirvInstruction(functions_, next.opcode(), operands);
  }

  void CopyLoad(const SpirvInstruction& next, uint32_t partner) {
    Words operands(next.words.begin() + 1, next.words.end());
    // The original's result id, next[2], goes to OpSelect, so later code that uses the value needs
    // no change. The two loads and the flag take new ids: with next at 213, current is 213,
    // previous 214 and is_previous 215.
    const uint32_t current = operands[1] = ids_.next++;
    AppendSpirvInstruction(functions_, spv::OpLoad, operands);
    const uint32_t previous = operands[1] = ids_.next++;
    operands[2] = partner;
    AppendSpirvInstruction(functions_, spv::OpLoad, operands);
    const uint32_t is_previous = ids_.next++;
    AppendSpirvInstruction(functions_, spv::OpLoad, {parts_.bool_type, is_previous, ids_.is_previous});
    // OpSelect takes its first value where the flag is true, so previous has to stand before
    // current.
    AppendSpirvInstruction(functions_, spv::OpSelect, {next[1], next[2], is_previous, previous, current});
  }

  void AddDeclarations(uint32_t previous_location, uint32_t current_location) {
    AppendSpirvName(debug_, ids_.block, "XeFloatConstantsPrevious");
    AppendSpirvName(debug_, ids_.previous_constants, "xe_uniform_float_constants_previous");
    AppendSpirvName(debug_, ids_.previous_position, "xe_out_motion_previous");
    AppendSpirvName(debug_, ids_.current_position, "xe_out_motion_current");

    const auto decorate = [this](uint32_t id, spv::Decoration decoration, uint32_t value) {
      AppendSpirvInstruction(annotations_, spv::OpDecorate, {id, decoration, value});
    };
    AppendSpirvInstruction(annotations_, spv::OpDecorate, {ids_.block, spv::DecorationBlock});
    AppendSpirvInstruction(annotations_, spv::OpMemberDecorate, {ids_.block, 0, spv::DecorationOffset, 0});
    decorate(ids_.previous_constants, spv::DecorationDescriptorSet, parts_.constants_set);
    decorate(ids_.previous_constants, spv::DecorationBinding, parts_.previous_binding);
    decorate(ids_.previous_position, spv::DecorationLocation, previous_location);
    decorate(ids_.current_position, spv::DecorationLocation, current_location);

    const auto pointer = [this](uint32_t id, spv::StorageClass storage, uint32_t type) {
      AppendSpirvInstruction(types_, spv::OpTypePointer, {id, storage, type});
    };
    const auto variable = [this](uint32_t id, spv::StorageClass storage, uint32_t type) {
      // OpVariable has its type before its id, while OpTypePointer has the id first.
      AppendSpirvInstruction(types_, spv::OpVariable, {type, id, storage});
    };
    // The member reuses the original's type id, and with it the array stride decorated there, so
    // the same indexes reach the same constants.
    AppendSpirvInstruction(types_, spv::OpTypeStruct, {ids_.block, parts_.constants_type});
    pointer(ids_.block_pointer, spv::StorageClassUniform, ids_.block);
    variable(ids_.previous_constants, spv::StorageClassUniform, ids_.block_pointer);
    pointer(ids_.flag_pointer, spv::StorageClassPrivate, parts_.bool_type);
    AppendSpirvInstruction(types_, spv::OpConstantTrue, {parts_.bool_type, ids_.true_value});
    AppendSpirvInstruction(types_, spv::OpConstantFalse, {parts_.bool_type, ids_.false_value});
    // Written out for the initial value, which the variable helper doesn't take.
    AppendSpirvInstruction(types_, spv::OpVariable,
                           {ids_.flag_pointer, ids_.is_previous, spv::StorageClassPrivate, ids_.false_value});
    pointer(ids_.output_pointer, spv::StorageClassOutput, parts_.vec4_type);
    variable(ids_.previous_position, spv::StorageClassOutput, ids_.output_pointer);
    variable(ids_.current_position, spv::StorageClassOutput, ids_.output_pointer);
    // An access chain takes a structure's member as the id of a constant, not as a plain number.
    AppendSpirvInstruction(types_, spv::OpConstant, {parts_.int_type, ids_.position_member, parts_.position_member});
  }

  // The run with the previous constants comes first, so that the second run overwrites the outputs
  // and leaves the current values. The previous position is copied out in between, before it is
  // lost.
  void AddEntryFunction() {
    const uint32_t label = ids_.next++, first_call = ids_.next++, second_call = ids_.next++;
    const uint32_t position = ids_.next++, previous = ids_.next++, current = ids_.next++;
    const auto add = [this](spv::Op opcode, std::initializer_list<uint32_t> operands) {
      AppendSpirvInstruction(functions_, opcode, operands);
    };
    add(spv::OpFunction,
        {parts_.void_type, ids_.entry_function, spv::FunctionControlMaskNone, parts_.entry_function_type});
    add(spv::OpLabel, {label});
    add(spv::OpStore, {ids_.is_previous, ids_.true_value});
    add(spv::OpFunctionCall, {parts_.void_type, first_call, parts_.entry_function});
    add(spv::OpAccessChain, {ids_.output_pointer, position, parts_.per_vertex, ids_.position_member});
    add(spv::OpLoad, {parts_.vec4_type, previous, position});
    add(spv::OpStore, {ids_.previous_position, previous});
    add(spv::OpStore, {ids_.is_previous, ids_.false_value});
    add(spv::OpFunctionCall, {parts_.void_type, second_call, parts_.entry_function});
    add(spv::OpLoad, {parts_.vec4_type, current, position});
    add(spv::OpStore, {ids_.current_position, current});
    add(spv::OpReturn, {});
    add(spv::OpFunctionEnd, {});
  }

  // Not a copy: the parts have to outlive the variant.
  const ShaderParts& parts_;
  NewIds ids_;
  bool is_in_functions_ = false;
  bool is_possible_ = true;
  std::unordered_map<uint32_t, uint32_t> partners_;  // access chains: the same place in the previous constants
  Words preamble_, debug_, processed_, annotations_, types_, functions_;
};

}  // namespace

std::vector<uint32_t> AddMotionOutputs(std::span<const uint32_t> module, uint32_t previous_location,
                                       uint32_t current_location) {
  // The length is checked first, as the version word lies in the header.
  if (module.size() < kSpirvHeaderWords || module[kSpirvVersionWord] < kVersion1_4) return {};
  const std::optional<ShaderParts> parts = PartFinder().Find(module, previous_location, current_location);
  if (!parts) return {};
  return MotionVariant(*parts, module[kSpirvBoundWord]).Build(module, previous_location, current_location);
}

}  // namespace velt_renderer
