/*
 * Finds the resources that one entry point of a SPIR-V module uses, and rewrites modules so that
 * variables sit at chosen bindings. Reading first goes over the whole module and notes names,
 * decorations, global variables and definitions by id. It then follows the calls from the entry
 * function to learn which variables are touched, and describes each of those from its chain of
 * types. Instructions are views into the caller's words, which must stay in place and unchanged
 * meanwhile. Rebind needs none of these notes: it copies the words and swaps decorations on the
 * way.
 */
#include "spirv_module.h"

#include <glslang/SPIRV/spirv.hpp>

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

namespace Diligent {
namespace {

// Magic number, version, generator, id bound and schema; the instructions follow.
constexpr size_t kHeaderWords = 5;
constexpr uint32_t kMostIds = 0x400000;  // what the standard allows

// A view of one instruction, which owns no words. The first word has the length in its upper half
// and the opcode in its lower: 0x00040047 is four words of opcode 71, OpDecorate.
struct Instruction {
  const uint32_t* Words = nullptr;
  uint32_t Length = 0;
  uint32_t Opcode() const { return Words[0] & 0xFFFF; }
  // 0, which is no id, beyond its end.
  uint32_t operator[](uint32_t index) const { return index < Length ? Words[index] : 0; }
};

// Calls the function with each instruction until it returns false. False when an instruction runs over the end.
template <class Function>
bool ForEachInstruction(const std::vector<uint32_t>& words, Function&& function) {
  if (words.size() < kHeaderWords || words[0] != spv::MagicNumber) return false;
  for (size_t at = kHeaderWords; at < words.size();) {
    const uint32_t length = words[at] >> 16;
    // A length of zero would keep the loop in place forever. The subtraction can't wrap, as the
    // position is below the size here.
    if (length == 0 || length > words.size() - at) return false;
    // Stopping early is no damage to the module, so a caller that stops because of a fault must
    // remember that itself, as Read does.
    if (!function(Instruction{&words[at], length})) return true;
    at += length;
  }
  return true;
}

// SPIR-V packs text four letters to a word, lowest byte first: byte 9 is in word 2, shifted by 8.
// Text without a closing zero ends with its instruction.
std::string ReadText(const Instruction& instruction, uint32_t first_word) {
  std::string text;
  for (uint32_t i = first_word * 4; i < instruction.Length * 4; ++i) {
    const char letter = char(instruction.Words[i / 4] >> i % 4 * 8);
    if (letter == 0) break;
    text += letter;
  }
  return text;
}

// Any other stage gives a value that matches no entry point, so that Read reports none found.
spv::ExecutionModel ToExecutionModel(SHADER_TYPE stage) {
  return stage == SHADER_TYPE_VERTEX    ? spv::ExecutionModelVertex
         : stage == SHADER_TYPE_PIXEL   ? spv::ExecutionModelFragment
         : stage == SHADER_TYPE_COMPUTE ? spv::ExecutionModelGLCompute
                                        : spv::ExecutionModelMax;
}

// Calls the function with each operand that may name a variable.
template <class Function>
void ForEachPointer(const Instruction& instruction, Function&& function) {
  const uint32_t opcode = instruction.Opcode();
  // Both ends are included, and the instruction's length cuts the range short, so passing the
  // length as the last means all the rest.
  const auto pass = [&](uint32_t first, uint32_t last, uint32_t step = 1) {
    for (uint32_t i = first; i <= last && i < instruction.Length; i += step) function(instruction.Words[i]);
  };
  // Instructions without a result have their operands from word 1 on. Those with one hold its type
  // in word 1 and its id in word 2, so theirs start at word 3.
  if (opcode == spv::OpStore || opcode == spv::OpAtomicStore) return pass(1, 1);
  if (opcode == spv::OpCopyMemory || opcode == spv::OpCopyMemorySized) return pass(1, 2);
  // Word 3 is the function called; the arguments follow it.
  if (opcode == spv::OpFunctionCall) return pass(4, instruction.Length);
  // Word 3 is the condition, which is no pointer.
  if (opcode == spv::OpSelect) return pass(4, 5);
  // Values alternate with the blocks they come from, so only words 3, 5, 7 and so on count.
  if (opcode == spv::OpPhi) return pass(3, instruction.Length, 2);
  // The ranges go by opcode number. The first takes in OpArrayLength, whose word 3 is a pointer as
  // well; the second takes in OpAtomicStore, which has already returned above.
  const bool reads_third = opcode == spv::OpImageTexelPointer || opcode == spv::OpLoad || opcode == spv::OpCopyObject ||
                           (opcode >= spv::OpAccessChain && opcode <= spv::OpInBoundsPtrAccessChain) ||
                           (opcode >= spv::OpAtomicLoad && opcode <= spv::OpAtomicXor) ||
                           opcode == spv::OpAtomicFAddEXT;
  if (reads_third) pass(3, 3);
}

// Serves a single Read: what it notes is never cleared, and it only refers to the words, which
// must outlive it.
class ModuleReader {
 public:
  explicit ModuleReader(const std::vector<uint32_t>& words) : m_Words(words) {}

  std::string Read(const std::string& entry_point, SHADER_TYPE stage, std::vector<ShaderResource>& resources) {
    if (m_Words.size() < kHeaderWords || m_Words[0] != spv::MagicNumber) return "it is no SPIR-V";
    // The bound sizes the table of definitions, so a damaged header could ask for four billion
    // entries without this check.
    if (m_Words[3] > kMostIds) return "it has more ids than there can be";
    m_Definitions.resize(m_Words[3]);
    bool is_sound = true;
    const bool is_whole = ForEachInstruction(m_Words, [&](const Instruction& instruction) {
      is_sound = Note(instruction, entry_point, stage);
      return is_sound;
    });
    // A function still open at the end lacks its OpFunctionEnd.
    if (!is_whole || !is_sound || m_OpenFunction != 0) return "it is damaged";
    if (m_EntryFunction == 0) return "it has no entry point \"" + entry_point + "\" of the stage asked for";
    const Instruction function = Find(m_EntryFunction);
    if (!function.Words || function.Opcode() != spv::OpFunction) return "its entry point has no function";
    const std::unordered_set<uint32_t> used = FindUsedVariables();
    // Going through the list, not the set, keeps the order of the module, so that resource indices
    // come out the same each time.
    for (uint32_t id : m_Variables) {
      if (!used.contains(id)) continue;
      ShaderResource resource;
      // On a fault, the resources found before it stay in the caller's list.
      if (std::string fault = Describe(id, resource); !fault.empty()) return fault;
      // Shader inputs, outputs and other variables that take no binding stay unknown and are
      // dropped here.
      if (resource.Type != SHADER_RESOURCE_TYPE_UNKNOWN) resources.push_back(std::move(resource));
    }
    return {};
  }

 private:
  // What the decorations of one id or one member say together. Flags add up, while a number that
  // is given twice keeps the last value.
  struct Decorations {
    bool IsBlock = false, IsBufferBlock = false, IsNonWritable = false, IsRowMajor = false;
    uint32_t Offset = 0, ArrayStride = 0, MatrixStride = 0;
    void Add(uint32_t decoration, uint32_t value) {
      IsBlock |= decoration == spv::DecorationBlock;
      IsBufferBlock |= decoration == spv::DecorationBufferBlock;
      IsNonWritable |= decoration == spv::DecorationNonWritable;
      IsRowMajor |= decoration == spv::DecorationRowMajor;
      if (decoration == spv::DecorationOffset) Offset = value;
      if (decoration == spv::DecorationArrayStride) ArrayStride = value;
      if (decoration == spv::DecorationMatrixStride) MatrixStride = value;
    }
  };

  // Takes in what is looked up later. False when it defines an id that can't be, or one again.
  bool Note(const Instruction& instruction, const std::string& entry_point, SHADER_TYPE stage) {
    const uint32_t opcode = instruction.Opcode();
    switch (opcode) {
      case spv::OpName:
        m_Names.emplace(instruction[1], ReadText(instruction, 2));  // the first one stays
        return true;
      case spv::OpEntryPoint:
        // The name alone isn't enough, as entry points of different stages may share one.
        if (instruction[1] == ToExecutionModel(stage) && ReadText(instruction, 3) == entry_point) {
          m_EntryFunction = instruction[2];
        }
        return true;
      case spv::OpDecorate:
        // Decorations stand ahead of what they decorate, so they are filed under an id that has no
        // definition yet.
        m_Decorations[instruction[1]].Add(instruction[2], instruction[3]);
        return true;
      case spv::OpMemberDecorate:
        // The structure is in the upper half of the key and the member in the lower: member 2 of
        // structure 7 is 0x700000002.
        m_MemberDecorations[uint64_t(instruction[1]) << 32 | instruction[2]].Add(instruction[3], instruction[4]);
        return true;
      case spv::OpVariable:
        // A variable inside a function is a local one and can't be a resource.
        if (m_OpenFunction != 0) return true;
        m_Variables.push_back(instruction[2]);
        return Define(instruction[2], instruction);
      case spv::OpFunction:
        m_OpenFunction = instruction[2];
        return Define(instruction[2], instruction);
      case spv::OpFunctionEnd:
        m_OpenFunction = 0;
        return true;
      case spv::OpConstant:
      case spv::OpSpecConstant:
        return Define(instruction[2], instruction);
      default:
        break;
    }
    // Types have their id in word 1, where other instructions with a result have its type. The
    // forward pointer is left out, because it names an id that OpTypePointer defines later, which
    // would then count as defined twice.
    return opcode < spv::OpTypeVoid || opcode >= spv::OpTypeForwardPointer || Define(instruction[1], instruction);
  }

  bool Define(uint32_t id, const Instruction& instruction) {
    // An instruction too short to have its id gives 0, and so is refused here too.
    if (id == 0 || id >= m_Definitions.size() || m_Definitions[id].Words) return false;
    m_Definitions[id] = instruction;
    return true;
  }

  // The instruction that defines the id, or one without words. What a type is made of stands ahead of it, so that no
  // type can hold itself.
  Instruction Find(uint32_t id, const Instruction* user = nullptr) const {
    // Both point into the same words, so the addresses tell which comes first. Loops over nested
    // types thus move strictly backwards and must end.
    if (id >= m_Definitions.size() || (user && m_Definitions[id].Words >= user->Words)) return {};
    return m_Definitions[id];
  }

  // All that the entry point's function and those that it calls name.
  std::unordered_set<uint32_t> FindUsedVariables() const {
    // A function is queued only when first seen, so that functions which call each other don't
    // keep this going.
    std::unordered_set<uint32_t> used, seen{m_EntryFunction};
    std::vector<uint32_t> functions{m_EntryFunction};
    const uint32_t* const end = m_Words.data() + m_Words.size();
    while (!functions.empty()) {
      const Instruction function = Find(functions.back());
      functions.pop_back();
      if (!function.Words || function.Opcode() != spv::OpFunction) continue;
      // Read has been over the whole module by now, so no length is zero and none runs past the
      // end.
      for (const uint32_t* at = function.Words; at < end; at += *at >> 16) {
        const Instruction instruction{at, *at >> 16};
        if (instruction.Opcode() == spv::OpFunctionEnd) break;
        // This collects ids of other things as well, which does no harm: Read only asks for those
        // in its list of variables.
        ForEachPointer(instruction, [&](uint32_t id) { used.insert(id); });
        if (instruction.Opcode() == spv::OpFunctionCall && seen.insert(instruction[3]).second) {
          functions.push_back(instruction[3]);
        }
      }
    }
    return used;
  }

  // Fills in the resource that the variable is; its type stays unknown when it is none. Returns why it can't be bound.
  std::string Describe(uint32_t id, ShaderResource& resource) const {
    const Instruction variable = Find(id);
    // A variable's type is a pointer, and what it points to is in the pointer's word 3.
    const Instruction pointer = Find(variable[1], &variable);
    if (!pointer.Words || pointer.Opcode() != spv::OpTypePointer) return "a variable has no type";
    const uint32_t storage = variable[3];
    uint32_t type_id = pointer[3];
    Instruction type = Find(type_id, &pointer);
    resource.Id = id;
    // Arrays of arrays count as one: [2][3] gives 6. A length of 0, for an array without an end,
    // keeps the product at 0 whatever the other lengths are.
    while (type.Words && (type.Opcode() == spv::OpTypeArray || type.Opcode() == spv::OpTypeRuntimeArray)) {
      resource.ArraySize = Multiply(resource.ArraySize, GetArrayLength(type));
      type_id = type[2];
      type = Find(type_id, &type);
    }
    if (!type.Words) return "a variable has no type";
    const bool is_block = type.Opcode() == spv::OpTypeStruct;
    resource.Name = GetName(is_block ? type_id : id);
    // Either name may be missing, and the other then serves. With neither, the name stays empty.
    if (resource.Name.empty()) resource.Name = GetName(is_block ? id : type_id);

    if (is_block) {
      DescribeBlock(type_id, type, storage, resource);
    } else if (storage == spv::StorageClassUniformConstant) {
      // A sampled image wraps its image type, which is looked up to get at the dimension.
      const Instruction image = type.Opcode() == spv::OpTypeSampledImage ? Find(type[2], &type) : type;
      if (type.Opcode() == spv::OpTypeSampler) {
        resource.Type = SHADER_RESOURCE_TYPE_SAMPLER;
      } else if (image.Words && image.Opcode() == spv::OpTypeImage && image[3] != spv::DimSubpassData) {
        if (image[3] == spv::DimBuffer) return "\"" + resource.Name + "\" is a texel buffer, which can't be bound";
        resource.IsCombined = type.Opcode() == spv::OpTypeSampledImage;
        // Word 7 of an image type is 2 when the image is read and written without a sampler.
        resource.Type = image[7] == 2 ? SHADER_RESOURCE_TYPE_TEXTURE_UAV : SHADER_RESOURCE_TYPE_TEXTURE_SRV;
      }
    }
    if (resource.Type != SHADER_RESOURCE_TYPE_UNKNOWN && resource.ArraySize == 0) {
      return "\"" + resource.Name + "\" is an array without an end, which can't be bound";
    }
    return {};
  }

  void DescribeBlock(uint32_t type_id, const Instruction& type, uint32_t storage, ShaderResource& resource) const {
    const Decorations decorations = GetDecorations(type_id);
    if (storage == spv::StorageClassPushConstant) {
      resource.Type = SHADER_RESOURCE_TYPE_INLINE_CONSTANTS;
      // Rounded up to whole words: 13 bytes take 4.
      resource.InlineWords = (GetSize(type_id, type) + 3) / 4;
    } else if (storage == spv::StorageClassStorageBuffer ||
               (storage == spv::StorageClassUniform && decorations.IsBufferBlock)) {
      // A buffer is read-only when each member is marked so, or the variable itself. A block
      // without members starts as writable.
      bool is_read_only = type.Length > 2;
      // The members of a structure start at word 2, so word i belongs to member i - 2.
      for (uint32_t i = 2; i < type.Length; ++i) is_read_only &= GetDecorations(type_id, i - 2).IsNonWritable;
      is_read_only |= GetDecorations(resource.Id).IsNonWritable;
      resource.Type = is_read_only ? SHADER_RESOURCE_TYPE_BUFFER_SRV : SHADER_RESOURCE_TYPE_BUFFER_UAV;
    } else if (storage == spv::StorageClassUniform) {
      resource.Type = SHADER_RESOURCE_TYPE_CONSTANT_BUFFER;
    }
  }

  // Bytes from the start of a block to the end of what lies last in it, however deep.
  uint32_t GetSize(uint32_t id, Instruction type) const {
    uint32_t offset = 0;
    Decorations member;
    // Each turn goes into the member with the greatest offset, as members needn't be declared in
    // the order of their offsets. With a float at 0 and a structure at 16 whose last member is a
    // float at 8, the size is 16 + 8 + 4 = 28.
    while (type.Words && type.Opcode() == spv::OpTypeStruct) {
      uint32_t last = 0;
      for (uint32_t i = 2; i < type.Length; ++i) {
        const Decorations decorations = GetDecorations(id, i - 2);
        if (last != 0 && decorations.Offset < member.Offset) continue;
        last = i;
        member = decorations;
      }
      offset = Add(offset, member.Offset);
      id = type[last];
      type = Find(id, &type);
    }
    return type.Words ? Add(offset, GetPlainSize(id, type, member)) : offset;
  }

  // Of what is no structure. The member's decorations tell a matrix its stride.
  uint32_t GetPlainSize(uint32_t id, const Instruction& type, const Decorations& member) const {
    // For a number, word 2 is its width in bits and not an id; what is found here then goes
    // unused.
    const Instruction element = Find(type[2], &type);
    switch (type.Opcode()) {
      case spv::OpTypeInt:
      case spv::OpTypeFloat:
        return type[2] / 8;
      case spv::OpTypeVector:
        return element.Words ? Multiply(element[2] / 8, type[3]) : 0;
      case spv::OpTypeMatrix:
        // The stride is the distance between columns, or between rows in a row-major matrix. Four
        // columns of three rows with a stride of 16 take 64 bytes, or 48 when row-major.
        return element.Words ? Multiply(member.MatrixStride, member.IsRowMajor ? element[3] : type[3]) : 0;
      case spv::OpTypeArray:
        // The stride includes padding, also after the last element: three floats with a stride of
        // 16 count as 48 bytes.
        return Multiply(GetDecorations(id).ArrayStride, GetArrayLength(type));
      default:
        return 8;  // a pointer
    }
  }

  // 0 for one without an end.
  uint32_t GetArrayLength(const Instruction& array) const {
    // The length is given as the id of a constant whose value is in word 3. A specialization
    // constant counts with its default, while a length that is computed gives 0, as if there were
    // no end.
    const Instruction length = array.Opcode() == spv::OpTypeArray ? Find(array[3], &array) : Instruction{};
    const bool is_constant =
        length.Words && (length.Opcode() == spv::OpConstant || length.Opcode() == spv::OpSpecConstant);
    return is_constant ? length[3] : 0;
  }

  // No real size comes near the most that these give.
  static uint32_t Multiply(uint32_t a, uint32_t b) { return uint32_t(std::min<uint64_t>(uint64_t(a) * b, 1 << 24)); }
  // Added in 64 bits ahead of the cap, so that 0xFFFFFFFF and 1 give 16777216, not 0.
  static uint32_t Add(uint32_t a, uint32_t b) { return uint32_t(std::min<uint64_t>(uint64_t(a) + b, 1 << 24)); }

  std::string GetName(uint32_t id) const {
    const auto name = m_Names.find(id);
    return name != m_Names.end() ? name->second : std::string();
  }
  Decorations GetDecorations(uint32_t id) const {
    const auto found = m_Decorations.find(id);
    return found != m_Decorations.end() ? found->second : Decorations();
  }
  Decorations GetDecorations(uint32_t structure, uint32_t member) const {
    const auto found = m_MemberDecorations.find(uint64_t(structure) << 32 | member);
    return found != m_MemberDecorations.end() ? found->second : Decorations();
  }

  const std::vector<uint32_t>& m_Words;
  std::vector<Instruction> m_Definitions;  // by id: types, constants, functions and variables outside of these
  std::vector<uint32_t> m_Variables;
  std::unordered_map<uint32_t, std::string> m_Names;
  std::unordered_map<uint32_t, Decorations> m_Decorations;
  std::unordered_map<uint64_t, Decorations> m_MemberDecorations;  // by structure and member
  // 0 stands for none here and below, as it is never a valid id.
  uint32_t m_EntryFunction = 0;
  // Set between OpFunction and OpFunctionEnd, which tells local variables from global ones.
  uint32_t m_OpenFunction = 0;
};

}  // namespace

std::string ReadResources(const std::vector<uint32_t>& words, const std::string& entry_point, SHADER_TYPE stage,
                          std::vector<ShaderResource>& resources) {
  return ModuleReader(words).Read(entry_point, stage, resources);
}

std::vector<uint32_t> Rebind(const std::vector<uint32_t>& words, const std::vector<ResourceBindingNumber>& bindings) {
  // Copied without a check, so the words must already have passed ReadResources. The id bound in
  // it still holds, because no new id is made.
  std::vector<uint32_t> result(words.begin(), words.begin() + kHeaderWords);
  // Each binding adds two decorations of four words.
  result.reserve(words.size() + bindings.size() * 8);
  const auto is_ours = [&](uint32_t id) {
    return std::any_of(bindings.begin(), bindings.end(), [&](const auto& binding) { return binding.Id == id; });
  };
  bool is_placed = false;
  ForEachInstruction(words, [&](const Instruction& instruction) {
    const uint32_t opcode = instruction.Opcode();
    // The first type ends the annotations.
    if (!is_placed && (opcode == spv::OpLine || (opcode >= spv::OpTypeVoid && opcode <= spv::OpTypeForwardPointer))) {
      // An OpLine may stand before the first type but not among the annotations, so it ends them
      // as well. The flag keeps later types from adding the decorations again.
      is_placed = true;
      for (const ResourceBindingNumber& binding : bindings) {
        result.insert(result.end(), {4u << 16 | spv::OpDecorate, binding.Id, spv::DecorationDescriptorSet, 0u});
        result.insert(result.end(), {4u << 16 | spv::OpDecorate, binding.Id, spv::DecorationBinding, binding.Binding});
      }
    }
    // Left in, the old decorations would give a variable two bindings or two sets. Variables that
    // aren't in the list keep theirs.
    const bool is_old_place =
        opcode == spv::OpDecorate && instruction.Length == 4 &&
        (instruction[2] == spv::DecorationBinding || instruction[2] == spv::DecorationDescriptorSet) &&
        is_ours(instruction[1]);
    if (!is_old_place) {
      result.insert(result.end(), instruction.Words, instruction.Words + instruction.Length);
    }
    return true;
  });
  return result;
}

}  // namespace Diligent
