// The instructions of the console GPU's arithmetic unit: what each is called and which operands it reads.
//
// Every instruction has a vector part, which works on four components, and a scalar part, which works on one.
#pragma once

#include <cstdint>

namespace rex::graphics {

enum class VectorOpcode : uint32_t {
  kAdd,
  kMul,
  kMax,
  kMin,
  kSeq,
  kSgt,
  kSge,
  kSne,
  kFrc,
  kTrunc,
  kFloor,
  kMad,
  kCndEq,
  kCndGe,
  kCndGt,
  kDp4,
  kDp3,
  kDp2Add,
  kCube,
  kMax4,
  kSetpEqPush,
  kSetpNePush,
  kSetpGtPush,
  kSetpGePush,
  kKillEq,
  kKillGt,
  kKillGe,
  kKillNe,
  kDst,
  kMaxA,
};

enum class ScalarOpcode : uint32_t {
  kAdds,
  kAddsPrev,
  kMuls,
  kMulsPrev,
  kMulsPrev2,
  kMaxs,
  kMins,
  kSeqs,
  kSgts,
  kSges,
  kSnes,
  kFrcs,
  kTruncs,
  kFloors,
  kExp,
  kLogc,
  kLog,
  kRcpc,
  kRcpf,
  kRcp,
  kRsqc,
  kRsqf,
  kRsq,
  kMaxAs,
  kMaxAsf,
  kSubs,
  kSubsPrev,
  kSetpEq,
  kSetpNe,
  kSetpGt,
  kSetpGe,
  kSetpInv,
  kSetpPop,
  kSetpClr,
  kSetpRstr,
  kKillsEq,
  kKillsGt,
  kKillsGe,
  kKillsNe,
  kKillsOne,
  kSqrt,
  // The low bit of these six belongs to the register operand's index.
  kMulsc0 = 42,
  kMulsc1,
  kAddsc0,
  kAddsc1,
  kSubsc0,
  kSubsc1,
  kSin,
  kCos,
  kRetainPrev,  // does nothing
};

// What an opcode does besides giving a result.
enum OpcodeEffect : uint32_t {
  kSetsAddress = 1,
  kSetsPredicate = 2,
  kKillsPixel = 4,
};

struct VectorOpcodeInfo {
  const char* name;
  uint32_t components_read[3];  // masks, by operand
  uint32_t effects;             // OpcodeEffect

  uint32_t OperandCount() const { return components_read[2] ? 3 : components_read[1] ? 2 : components_read[0] ? 1 : 0; }
};

enum class ScalarForm : uint32_t {
  kNoOperand = 0,
  kThirdOperand = 1,         // reads the instruction's src3
  kConstantAndRegister = 2,  // a float constant and a register, in src3's place
};

struct ScalarOpcodeInfo {
  const char* name;
  ScalarForm form;
  uint32_t components_read;  // of src3: 1 or 2
  uint32_t effects;          // OpcodeEffect

  uint32_t OperandCount() const { return static_cast<uint32_t>(form); }
};

// For any 5-bit or 6-bit opcode, also for those without a meaning.
const VectorOpcodeInfo& InfoOf(VectorOpcode opcode);
const ScalarOpcodeInfo& InfoOf(ScalarOpcode opcode);

}  // namespace rex::graphics
