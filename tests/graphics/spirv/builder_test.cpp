// The selections and switches that the builder writes.
#include "graphics/spirv/spirv_builder.h"
#include "validated_module.h"

using rex::graphics::SpirvBuilder;

namespace {

// A side that goes on in other blocks, one that kills, two literals for a case, and code behind a return.
TEST(SpirvBuilder, WritesStructuredControlFlow) {
  SpirvBuilder builder(0x10300, 0);
  builder.addCapability(spv::CapabilityShader);
  builder.setMemoryModel(spv::AddressingModelLogical, spv::MemoryModelGLSL450);
  spv::Block* entry = nullptr;
  spv::Function* const main =
      builder.makeFunctionEntry(spv::NoPrecision, builder.makeVoidType(), "main", spv::LinkageTypeMax, {}, {}, &entry);
  builder.addExecutionMode(main, spv::ExecutionModeOriginUpperLeft);
  builder.addEntryPoint(spv::ExecutionModelFragment, main, "main");
  const spv::Id variable =
      builder.createVariable(spv::NoPrecision, spv::StorageClassFunction, builder.makeUintType(32), "variable");
  const spv::Id value = builder.Load(variable);
  const spv::Id condition = builder.IsNonZero(value);

  // The last two numbers are the branch weights, seen as "2 1" at the end of the conditional
  // branch.
  SpirvBuilder::IfRegion outer(condition, spv::SelectionControlDontFlattenMask, builder, 2, 1);
  SpirvBuilder::SwitchRegion cases(value, spv::SelectionControlMaskNone, builder);
  cases.beginCase(1);
  // Literals 1 and 3 share the block %15. Starting the next case ends this one with a branch to
  // the merge block, so there is no fall-through.
  cases.addCaseLiteral(3);
  builder.Store(variable, value);
  cases.beginCase(2);
  cases.end();
  // Loaded after the switch, in its merge block %14. The phi must therefore name %14 as the
  // predecessor, not %12, where the side began.
  const spv::Id then_value = builder.Load(variable);
  outer.beginElse();
  SpirvBuilder::IfRegion killed(condition, spv::SelectionControlMaskNone, builder);
  builder.createNoResultOp(spv::OpKill);
  // OpKill has already ended the block, and a block can't have a second terminator, so false
  // leaves out the branch to the merge block.
  killed.end(false);
  outer.end();
  // The else side ends in %20, the merge block of the inner selection, which is thus the second
  // predecessor.
  builder.Store(variable, outer.createMergePhi(then_value, value));
  builder.makeReturn(false);
  builder.Store(variable, builder.FNegate(builder.makeFloatConstant(1)));  // never reached, so not in the module

  const std::string text = DisassembleValid(builder.Serialize());
  // Compares from the condition on; the declarations before it are left out.
  EXPECT_EQ(text.substr(text.find("%11 = ")), R"(%11 = OpINotEqual %10 %8 %9
OpSelectionMerge %13 DontFlatten
OpBranchConditional %11 %12 %18 2 1
%12 = OpLabel
OpSelectionMerge %14 None
OpSwitch %8 %14 1 %15 3 %15 2 %16
%15 = OpLabel
OpStore %7 %8
OpBranch %14
%16 = OpLabel
OpBranch %14
%14 = OpLabel
%17 = OpLoad %5 %7
OpBranch %13
%18 = OpLabel
OpSelectionMerge %20 None
OpBranchConditional %11 %19 %20
%19 = OpLabel
OpKill
%20 = OpLabel
OpBranch %13
%13 = OpLabel
%21 = OpPhi %5 %17 %14 %8 %20
OpStore %7 %21
OpReturn
OpFunctionEnd
)");
}

}  // namespace
