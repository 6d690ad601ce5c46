/*
 * Turns the differences between two microcode programs of the same length into patches of single
 * fields, and writes such patches into a program again. FindFetchAndAluInstructions walks the
 * control flow to learn where the vertex fetches and ALU instructions are. FindPatches takes those
 * places and gives up when a difference lies outside the fields it may replace. ApplyPatches goes
 * the other way. Both directions read the same field tables, so a mask bit and the order of the
 * values mean the same in each.
 */
#include "velt_renderer/preparation/shader_patches.h"

#include <algorithm>
#include <array>

namespace velt_renderer {

namespace {

constexpr uint32_t kWords = 3;  // of an instruction

// Bits `first` to `first + width - 1` of one of an instruction's three words, counted after the
// swap to host order. {0, 20, 5} has the mask 0x1F << 20, which is 0x01F00000.
struct Field {
  uint8_t word, first, width;
  constexpr uint32_t mask() const { return ((1u << width) - 1) << first; }
};
// A field's index here is its bit in ShaderPatch::mask, and the values follow the same order.
// Moving an entry changes what existing patches mean, which also holds for the ALU table. Neither
// table may outgrow the 32 bits of the mask.
constexpr Field kFetchPatchFields[] = {
    {0, 20, 5}, {0, 25, 2}, {0, 27, 3}, {1, 0, 12}, {1, 12, 1}, {1, 13, 1}, {1, 14, 1},
    {1, 15, 1}, {1, 16, 6}, {1, 24, 6}, {1, 30, 1}, {2, 0, 8},  {2, 8, 23}, {0, 12, 6},
};
// Together these cover all 96 bits of an instruction, so unlike a vertex fetch an ALU instruction
// has no fixed bits to compare.
constexpr Field kAluPatchFields[] = {
    {0, 0, 6},  {0, 6, 1},  {0, 7, 1},  {0, 8, 6},  {0, 14, 1}, {0, 15, 1}, {0, 16, 4}, {0, 20, 4},
    {0, 24, 1}, {0, 25, 1}, {0, 26, 6}, {1, 0, 8},  {1, 8, 8},  {1, 16, 8}, {1, 24, 1}, {1, 25, 1},
    {1, 26, 1}, {1, 27, 1}, {1, 28, 1}, {1, 29, 1}, {1, 30, 1}, {1, 31, 1}, {2, 0, 8},  {2, 8, 8},
    {2, 16, 8}, {2, 24, 5}, {2, 29, 1}, {2, 30, 1}, {2, 31, 1},
};

std::span<const Field> FieldsOf(uint8_t kind) {
  return kind == ShaderPatch::kAlu ? std::span<const Field>(kAluPatchFields)
                                   : std::span<const Field>(kFetchPatchFields);
}

// Host order from the guest's, and back.
uint32_t Swap(uint32_t word) { return __builtin_bswap32(word); }

// Instruction 2 takes the words 6 to 8, so it needs a word count of at least 9.
bool LiesWithin(uint32_t instruction, size_t word_count) { return size_t{instruction} * kWords + kWords <= word_count; }

// The instruction must lie within the program; that isn't checked here.
bool IsExport(std::span<const uint32_t> ucode, uint32_t instruction) {
  return Swap(ucode[instruction * kWords]) >> 15 & 1;
}

// The bits that no patch replaces are the same.
bool HaveSameFixedFields(std::span<const uint32_t> a, std::span<const uint32_t> b, uint32_t fetch) {
  // The union of the fetch fields for each word, made at compile time. Its complement leaves the
  // fixed bits, such as the lowest 12 of the first word.
  static constexpr std::array<uint32_t, kWords> kFree = [] {
    std::array<uint32_t, kWords> free{};
    for (const Field& field : kFetchPatchFields) free[field.word] |= field.mask();
    return free;
  }();
  for (uint32_t word = 0; word < kWords; ++word) {
    if ((Swap(a[fetch * kWords + word]) ^ Swap(b[fetch * kWords + word])) & ~kFree[word]) return false;
  }
  return true;
}

// Adds nothing when all fields agree. Values are stored shifted down to bit 0: if the first fetch
// field is 3 in `wanted` and 1 in `program`, the patch has mask 1 and the values {3}.
void AddPatch(std::vector<ShaderPatch>& patches, uint8_t kind, uint32_t instruction, std::span<const uint32_t> wanted,
              std::span<const uint32_t> program) {
  ShaderPatch patch;
  patch.kind = kind;
  patch.instruction = static_cast<uint16_t>(instruction);
  const std::span<const Field> fields = FieldsOf(kind);
  for (size_t i = 0; i < fields.size(); ++i) {
    const uint32_t place = instruction * kWords + fields[i].word;
    const uint32_t value = Swap(wanted[place]) & fields[i].mask();
    if (value == (Swap(program[place]) & fields[i].mask())) continue;
    patch.mask |= 1u << i;
    patch.values.push_back(value >> fields[i].first);
  }
  if (patch.mask != 0) patches.push_back(std::move(patch));
}

}  // namespace

uint32_t FieldCount(uint8_t kind) { return static_cast<uint32_t>(FieldsOf(kind).size()); }

// Control flow has no length of its own here: the lowest address that an exec names ends it. An
// exec at instruction 4 lowers the limit to word 12, so that pairs are read at the words 0, 3, 6
// and 9.
ReachedInstructions FindFetchAndAluInstructions(std::span<const uint32_t> ucode) {
  ReachedInstructions found;
  constexpr uint32_t kExecOpcodes = 0b0110'0000'0111'1110;  // 1 to 6, 13 and 14
  size_t limit = ucode.size();                              // control flow ends where the instructions begin
  for (size_t pair = 0; pair + kWords <= limit; pair += kWords) {
    const uint64_t words[kWords] = {Swap(ucode[pair]), Swap(ucode[pair + 1]), Swap(ucode[pair + 2])};
    // Two control flow instructions of 48 bits share three words: the first ends in the low half
    // of the middle word, where the second begins in the high half.
    for (const uint64_t flow : {words[0] | (words[1] & 0xFFFF) << 32, words[1] >> 16 | words[2] << 16}) {
      const uint32_t count = flow >> 12 & 7;
      if (!(kExecOpcodes >> (flow >> 44 & 0xF) & 1) || count == 0) continue;
      const uint32_t address = flow & 0xFFF, sequence = flow >> 16 & 0xFFF;
      limit = std::min<size_t>(limit, size_t{address} * kWords);
      for (uint32_t i = 0; i < count; ++i) {
        const uint32_t instruction = address + i;
        if (!LiesWithin(instruction, ucode.size())) continue;
        // The sequence has two bits for an instruction, and the lower one tells a fetch from an
        // ALU instruction. Fetches with an opcode other than 0 go into neither list, so
        // FindPatches lets nothing differ in them.
        if (!(sequence >> 2 * i & 1)) {
          found.alu.push_back(instruction);
        } else if ((Swap(ucode[instruction * kWords]) & 0x1F) == 0) {
          found.vertex_fetches.push_back(instruction);
        }
      }
    }
  }
  // Several execs may name the same instruction; without this it would get more than one patch.
  for (std::vector<uint32_t>* list : {&found.vertex_fetches, &found.alu}) {
    std::ranges::sort(*list);
    list->erase(std::unique(list->begin(), list->end()), list->end());
  }
  return found;
}

void ApplyPatches(std::span<uint32_t> ucode, std::span<const ShaderPatch> patches) {
  for (const ShaderPatch& patch : patches) {
    const std::span<const Field> fields = FieldsOf(patch.kind);
    size_t next = 0;
    for (size_t i = 0; i < fields.size() && next < patch.values.size(); ++i) {
      const size_t place = size_t{patch.instruction} * kWords + fields[i].word;
      // `next` moves on only when a field is written, so a field beyond the program's end takes no
      // value.
      if (!(patch.mask >> i & 1) || place >= ucode.size()) continue;
      const uint32_t mask = fields[i].mask();
      // The mask cuts off a value that is too wide for its field before it can reach the
      // neighbouring bits.
      ucode[place] = Swap((Swap(ucode[place]) & ~mask) | (patch.values[next++] << fields[i].first & mask));
    }
  }
}

std::optional<std::vector<ShaderPatch>> FindPatches(std::span<const uint32_t> wanted, std::span<const uint32_t> program,
                                                    const ReachedInstructions& instructions,
                                                    bool& fixed_field_differs) {
  std::vector<bool> is_free(wanted.size());
  const auto set_free = [&](uint32_t instruction) {
    std::fill_n(is_free.begin() + instruction * kWords, kWords, true);
  };
  std::vector<uint32_t> exports;
  for (const uint32_t fetch : instructions.vertex_fetches) set_free(fetch);
  for (const uint32_t alu : instructions.alu) {
    // Being an export is itself a field that a patch can change, so either program's bit is
    // enough. ALU instructions that export in neither have to be equal.
    if (!IsExport(wanted, alu) && !IsExport(program, alu)) continue;
    exports.push_back(alu);
    set_free(alu);
  }
  for (size_t i = 0; i < wanted.size(); ++i) {
    if (!is_free[i] && wanted[i] != program[i]) return std::nullopt;
  }
  std::vector<ShaderPatch> patches;
  for (const uint32_t fetch : instructions.vertex_fetches) {
    if (!HaveSameFixedFields(wanted, program, fetch)) {
      // Reached after all words outside the patchable instructions were found equal. The flag is
      // not cleared here, so the caller sets it to false first.
      fixed_field_differs = true;
      return std::nullopt;
    }
    AddPatch(patches, ShaderPatch::kVertexFetch, fetch, wanted, program);
  }
  for (const uint32_t alu : exports) AddPatch(patches, ShaderPatch::kAlu, alu, wanted, program);
  return patches;
}

}  // namespace velt_renderer
