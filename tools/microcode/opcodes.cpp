/*
 * Holds the tables that link the names in the assembly text to numbers in the instruction words.
 * For the vector and scalar opcodes the number is the row's position, while the other tables spell
 * it out. The encoder also takes the operand form of a scalar opcode from here, and the fetch
 * options look up their named values with Find.
 */
#include "tools/microcode/opcodes.h"

namespace microcode {

// The order is part of the encoding: "max" is row 2, the value of kMax in instructions.cpp. The
// number is the count of operands; with three, as for "mad", no place is left for a scalar
// operand.
const std::array<VectorOpcode, 30> kVectorOpcodes = {{
    {"add", 2},     {"mul", 2},     {"max", 2},          {"min", 2},          {"seq", 2},          {"sgt", 2},
    {"sge", 2},     {"sne", 2},     {"frc", 1},          {"trunc", 1},        {"floor", 1},        {"mad", 3},
    {"cndeq", 3},   {"cndge", 3},   {"cndgt", 3},        {"dp4", 2},          {"dp3", 2},          {"dp2add", 3},
    {"cube", 2},    {"max4", 1},    {"setp_eq_push", 2}, {"setp_ne_push", 2}, {"setp_gt_push", 2}, {"setp_ge_push", 2},
    {"kill_eq", 2}, {"kill_gt", 2}, {"kill_ge", 2},      {"kill_ne", 2},      {"dst", 2},          {"maxa", 2},
}};

namespace {
constexpr auto kNone = ScalarForm::kNoOperand;
constexpr auto kOne = ScalarForm::kOneComponent;
constexpr auto kTwo = ScalarForm::kTwoComponents;
constexpr auto kMixed = ScalarForm::kConstantAndRegister;
}  // namespace

// EncodeScalar indexes this table with the opcode, so inserting or removing a row changes every
// opcode after it. The kMixed rows come in pairs, 42 and 43 up to 46 and 47, because the opcode's
// lowest bit carries the lowest bit of the register's number: "mulsc" with an odd register is
// stored as 43.
const std::array<ScalarOpcode, 51> kScalarOpcodes = {{
    {"adds", kTwo},         {"adds_prev", kOne}, {"muls", kTwo},     {"muls_prev", kOne}, {"muls_prev2", kTwo},
    {"maxs", kTwo},         {"mins", kTwo},      {"seqs", kOne},     {"sgts", kOne},      {"sges", kOne},
    {"snes", kOne},         {"frcs", kOne},      {"truncs", kOne},   {"floors", kOne},    {"exp", kOne},
    {"logc", kOne},         {"log", kOne},       {"rcpc", kOne},     {"rcpf", kOne},      {"rcp", kOne},
    {"rsqc", kOne},         {"rsqf", kOne},      {"rsq", kOne},      {"maxas", kTwo},     {"maxasf", kTwo},
    {"subs", kTwo},         {"subs_prev", kOne}, {"setp_eq", kOne},  {"setp_ne", kOne},   {"setp_gt", kOne},
    {"setp_ge", kOne},      {"setp_inv", kOne},  {"setp_pop", kOne}, {"setp_clr", kNone}, {"setp_rstr", kOne},
    {"kills_eq", kOne},     {"kills_gt", kOne},  {"kills_ge", kOne}, {"kills_ne", kOne},  {"kills_one", kOne},
    {"sqrt", kOne},         {"", kNone},         {"mulsc", kMixed},  {"", kMixed},        {"addsc", kMixed},
    {"", kMixed},           {"subsc", kMixed},   {"", kMixed},       {"sin", kOne},       {"cos", kOne},
    {"retain_prev", kNone},
}};

// The numbers have gaps, so they can't come from the position. They go into the six bits of
// DataFormat and must stay below 64.
const std::array<NamedValue, 15> kVertexFormats = {{
    {"FMT_8_8_8_8", 6},
    {"FMT_2_10_10_10", 7},
    {"FMT_10_11_11", 16},
    {"FMT_11_11_10", 17},
    {"FMT_16_16", 25},
    {"FMT_16_16_16_16", 26},
    {"FMT_16_16_FLOAT", 31},
    {"FMT_16_16_16_16_FLOAT", 32},
    {"FMT_32", 33},
    {"FMT_32_32", 34},
    {"FMT_32_32_32_32", 35},
    {"FMT_32_FLOAT", 36},
    {"FMT_32_32_FLOAT", 37},
    {"FMT_32_32_32_32_FLOAT", 38},
    {"FMT_32_32_32_FLOAT", 57},
}};

// Each filter option that uses this table has two bits, which these four values fill.
const std::array<NamedValue, 4> kFilters = {{{"point", 0}, {"linear", 1}, {"basemap", 2}, {"keep", 3}}};

const std::array<NamedValue, 7> kAnisotropicFilters = {
    {{"disabled", 0}, {"max1to1", 1}, {"max2to1", 2}, {"max4to1", 3}, {"max8to1", 4}, {"max16to1", 5}, {"keep", 6}}};

const std::array<TextureOpcode, 8> kTextureOpcodes = {{
    {"tfetch", 1, true, true, 0},
    {"getBCF", 16, true, true, 0},
    {"getCompTexLOD", 17, true, true, 0},
    {"getGradients", 18, false, true, 2},
    {"getWeights", 19, true, true, 0},
    {"setTexLOD", 24, false, false, 1},
    {"setGradientH", 25, false, false, 3},
    {"setGradientV", 26, false, false, 3},
}};

// Compares the exact spelling, including case, and gives the first match. An unknown name yields
// no value, which differs from a row whose value is 0.
std::optional<uint32_t> Find(std::span<const NamedValue> table, std::string_view name) {
  for (const NamedValue& row : table) {
    if (row.name == name) return row.value;
  }
  return std::nullopt;
}

}  // namespace microcode
