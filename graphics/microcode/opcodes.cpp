/*
 * Describes the arithmetic unit's opcodes in two constant tables, which InfoOf reads by position.
 * The opcode's number is the row number, so the rows must keep the order of VectorOpcode and
 * ScalarOpcode, with placeholder rows for numbers that have no enumerator. Operand counts aren't
 * stored: VectorOpcodeInfo derives its count from the masks and ScalarOpcodeInfo from the form. A
 * wrong mask or form therefore also changes how many operands are reported.
 */
#include "graphics/microcode/opcodes.h"

#include <array>

namespace rex::graphics {
namespace {

// Bit 0 stands for x, bit 1 for y, bit 2 for z and bit 3 for w; kXW is 1 + 8 = 9 and kYW is 2 + 8
// = 10.
constexpr uint32_t kX = 1, kXY = 3, kXYZ = 7, kXYZW = 15, kXW = 9, kYZ = 6, kYW = 10;

// The last mask that isn't zero sets the operand count: "mad" gives 3, "frc" 1 and "opcode_30" 0.
// A row left out would still compile, but would shift those after it and leave a null name at the
// end.
constexpr std::array<VectorOpcodeInfo, 32> kVectorOpcodes = {{
    {"add", {kXYZW, kXYZW, 0}, 0},
    {"mul", {kXYZW, kXYZW, 0}, 0},
    {"max", {kXYZW, kXYZW, 0}, 0},
    {"min", {kXYZW, kXYZW, 0}, 0},
    {"seq", {kXYZW, kXYZW, 0}, 0},
    {"sgt", {kXYZW, kXYZW, 0}, 0},
    {"sge", {kXYZW, kXYZW, 0}, 0},
    {"sne", {kXYZW, kXYZW, 0}, 0},
    {"frc", {kXYZW, 0, 0}, 0},
    {"trunc", {kXYZW, 0, 0}, 0},
    {"floor", {kXYZW, 0, 0}, 0},
    {"mad", {kXYZW, kXYZW, kXYZW}, 0},
    {"cndeq", {kXYZW, kXYZW, kXYZW}, 0},
    {"cndge", {kXYZW, kXYZW, kXYZW}, 0},
    {"cndgt", {kXYZW, kXYZW, kXYZW}, 0},
    {"dp4", {kXYZW, kXYZW, 0}, 0},
    {"dp3", {kXYZ, kXYZ, 0}, 0},
    {"dp2add", {kXY, kXY, kX}, 0},
    {"cube", {kXYZW, kXYZW, 0}, 0},
    {"max4", {kXYZW, 0, 0}, 0},
    {"setp_eq_push", {kXW, kXW, 0}, kSetsPredicate},
    {"setp_ne_push", {kXW, kXW, 0}, kSetsPredicate},
    {"setp_gt_push", {kXW, kXW, 0}, kSetsPredicate},
    {"setp_ge_push", {kXW, kXW, 0}, kSetsPredicate},
    {"kill_eq", {kXYZW, kXYZW, 0}, kKillsPixel},
    {"kill_gt", {kXYZW, kXYZW, 0}, kKillsPixel},
    {"kill_ge", {kXYZW, kXYZW, 0}, kKillsPixel},
    {"kill_ne", {kXYZW, kXYZW, 0}, kKillsPixel},
    {"dst", {kYZ, kYW, 0}, 0},
    {"maxa", {kXYZW, kXYZW, 0}, kSetsAddress},
    {"opcode_30", {0, 0, 0}, 0},
    {"opcode_31", {0, 0, 0}, 0},
}};

constexpr ScalarForm kNone = ScalarForm::kNoOperand;
constexpr ScalarForm kThird = ScalarForm::kThirdOperand;
constexpr ScalarForm kBoth = ScalarForm::kConstantAndRegister;

// The number after the form counts components of src3, not operands: "muls" takes two components
// out of one operand. Rows with kBoth hold 0 there because they don't read src3 in the usual way,
// yet their OperandCount is 2. The names "mulsc", "addsc" and "subsc" stand twice since the
// opcode's low bit is part of a register index, so both numbers mean the same operation.
constexpr std::array<ScalarOpcodeInfo, 64> kScalarOpcodes = {{
    {"adds", kThird, 2, 0},
    {"adds_prev", kThird, 1, 0},
    {"muls", kThird, 2, 0},
    {"muls_prev", kThird, 1, 0},
    {"muls_prev2", kThird, 2, 0},
    {"maxs", kThird, 2, 0},
    {"mins", kThird, 2, 0},
    {"seqs", kThird, 1, 0},
    {"sgts", kThird, 1, 0},
    {"sges", kThird, 1, 0},
    {"snes", kThird, 1, 0},
    {"frcs", kThird, 1, 0},
    {"truncs", kThird, 1, 0},
    {"floors", kThird, 1, 0},
    {"exp", kThird, 1, 0},
    {"logc", kThird, 1, 0},
    {"log", kThird, 1, 0},
    {"rcpc", kThird, 1, 0},
    {"rcpf", kThird, 1, 0},
    {"rcp", kThird, 1, 0},
    {"rsqc", kThird, 1, 0},
    {"rsqf", kThird, 1, 0},
    {"rsq", kThird, 1, 0},
    {"maxas", kThird, 2, kSetsAddress},
    {"maxasf", kThird, 2, kSetsAddress},
    {"subs", kThird, 2, 0},
    {"subs_prev", kThird, 1, 0},
    {"setp_eq", kThird, 1, kSetsPredicate},
    {"setp_ne", kThird, 1, kSetsPredicate},
    {"setp_gt", kThird, 1, kSetsPredicate},
    {"setp_ge", kThird, 1, kSetsPredicate},
    {"setp_inv", kThird, 1, kSetsPredicate},
    {"setp_pop", kThird, 1, kSetsPredicate},
    {"setp_clr", kNone, 0, kSetsPredicate},
    {"setp_rstr", kThird, 1, kSetsPredicate},
    {"kills_eq", kThird, 1, kKillsPixel},
    {"kills_gt", kThird, 1, kKillsPixel},
    {"kills_ge", kThird, 1, kKillsPixel},
    {"kills_ne", kThird, 1, kKillsPixel},
    {"kills_one", kThird, 1, kKillsPixel},
    {"sqrt", kThird, 1, 0},
    {"opcode_41", kNone, 0, 0},
    {"mulsc", kBoth, 0, 0},
    {"mulsc", kBoth, 0, 0},
    {"addsc", kBoth, 0, 0},
    {"addsc", kBoth, 0, 0},
    {"subsc", kBoth, 0, 0},
    {"subsc", kBoth, 0, 0},
    {"sin", kThird, 1, 0},
    {"cos", kThird, 1, 0},
    {"retain_prev", kNone, 0, 0},
    {"opcode_51", kNone, 0, 0},
    {"opcode_52", kNone, 0, 0},
    {"opcode_53", kNone, 0, 0},
    {"opcode_54", kNone, 0, 0},
    {"opcode_55", kNone, 0, 0},
    {"opcode_56", kNone, 0, 0},
    {"opcode_57", kNone, 0, 0},
    {"opcode_58", kNone, 0, 0},
    {"opcode_59", kNone, 0, 0},
    {"opcode_60", kNone, 0, 0},
    {"opcode_61", kNone, 0, 0},
    {"opcode_62", kNone, 0, 0},
    {"opcode_63", kNone, 0, 0},
}};

}  // namespace

// The remainder keeps any value inside the table, so 35 would give row 3, "min". The reference
// stays valid for the whole run.
const VectorOpcodeInfo& InfoOf(VectorOpcode opcode) { return kVectorOpcodes[static_cast<uint32_t>(opcode) % 32]; }
const ScalarOpcodeInfo& InfoOf(ScalarOpcode opcode) { return kScalarOpcodes[static_cast<uint32_t>(opcode) % 64]; }

}  // namespace rex::graphics
