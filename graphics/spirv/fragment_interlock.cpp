// The frame of pixel shaders that write the console's render targets themselves: no two run for the same pixel at once.
#include <string>

#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {

// With a late test this only declares the variables, and the interlock begins in
// FinishFragmentInterlock. With an early one it is held from here through the guest's program.
void SpirvShaderTranslator::BeginFragmentInterlock() {
  SpirvBuilder& b = *builder;
  if (shader().writes_depth) var_fsi_depth = DeclareVariable(type_float, "xe_var_fragment_depth", const_float_0);
  for (uint32_t i = 0; i < output_fragment_data.size(); ++i) {
    if (!(shader().color_targets_written >> i & 1)) continue;
    output_fragment_data[i] = DeclareVariable(type_float4, "xe_var_fragment_data_" + std::to_string(i), const_float4_0);
  }
  if (shader().color_targets_written) {
    var_fsi_color_written = DeclareVariable(type_uint, "xe_var_fsi_color_written", const_uint_0);
  }
  if (!TestsDepthEarly()) return;

  const Id samples_log2 = ExtractMsaaSamples();
  LoadFsiSampleMask(samples_log2);
  ComputeEdramAddresses(samples_log2);
  b.createNoResultOp(spv::OpBeginInvocationInterlockEXT);
  EmitFsiDepthStencil(samples_log2, false);

  // The shader can be left out where nothing of the pixel is left. But its neighbours may need it for derivatives.
  b.addCapability(spv::CapabilityDerivativeControl);
  // Waiting bits count as well: a sample that failed may still have a new stencil value to store
  // at the end.
  Id is_needed = b.IsNonZero(main_fsi_sample_mask);
  // The second step builds on the first, so the pixel diagonally across counts too. If only the
  // upper left of four is needed, the first step adds the rest of its row, the second the other
  // row.
  for (const spv::Op derivative : {spv::OpDPdxFine, spv::OpDPdyCoarse}) {
    const Id as_float = b.Select(is_needed, const_float_1, const_float_0);
    const Id difference = b.createUnaryOp(derivative, type_float, as_float);
    is_needed = b.LogicalOr(is_needed, b.Compare(spv::OpFUnordNotEqual, difference, const_float_0));
  }
  // Stays open over the whole of the guest's program, until FinishFragmentInterlock closes it.
  main_fsi_coverage_merge_block = OpenSelection(is_needed, true, spv::SelectionControlDontFlattenMask);
}

void SpirvShaderTranslator::FinishFragmentInterlock() {
  SpirvBuilder& b = *builder;
  const bool tests_early = TestsDepthEarly();
  const bool writes_color_0 = shader().color_targets_written & 1;
  const Id samples_log2 = ExtractMsaaSamples();
  if (!tests_early) LoadFsiSampleMask(samples_log2);
  if (shader().kills_pixels) {
    const Id is_killed = var_kill_pixel ? b.Load(var_kill_pixel)
                                        : b.createOp(spv::OpIsHelperInvocationEXT, type_bool, std::vector<Id>{});
    // Clears the waiting bits too, so a killed pixel's late depth and stencil aren't stored.
    main_fsi_sample_mask = b.Select(is_killed, const_uint_0, main_fsi_sample_mask);
  }
  // Must precede both kinds of depth write below, so that dropped samples leave neither.
  if (writes_color_0) DropSamplesByAlpha();
  if (tests_early) {
    WriteLateDepthStencil();
  } else {
    ComputeEdramAddresses(samples_log2);
    b.createNoResultOp(spv::OpBeginInvocationInterlockEXT);
    EmitFsiDepthStencil(samples_log2, shader().kills_pixels || writes_color_0);
  }
  if (shader().color_targets_written) {
    // The waiting bits are left out: a sample that failed gets no colour.
    SpirvBuilder::IfRegion covered(b.TestBits(main_fsi_sample_mask, 0xF), spv::SelectionControlDontFlattenMask, b);
    WriteEdramColors();
    covered.end();
  }
  // Comes before the interlock ends: pixels that skipped the body began it as well and must end
  // it.
  CloseSelection(main_fsi_coverage_merge_block);
  b.createNoResultOp(spv::OpEndInvocationInterlockEXT);
}

void SpirvShaderTranslator::DropSamplesByAlpha() {
  SpirvBuilder& b = *builder;
  const Id coverage = main_fsi_sample_mask;
  // Bit 0 of var_fsi_color_written decides at run time whether the alpha counts; without it the
  // mask stays as it is.
  SpirvBuilder::IfRegion has_alpha(b.TestBits(b.Load(var_fsi_color_written), 1), spv::SelectionControlDontFlattenMask,
                                   b, 2, 1);
  const Id remaining = b.Select(PassesAlphaTest(), coverage, const_uint_0);

  const Id offsets = LoadSystemConstant(SystemConstant::kAlphaToMask);
  SpirvBuilder::IfRegion converted(b.IsNonZero(offsets), spv::SelectionControlDontFlattenMask, b);
  const Id covered = CoverSamplesByAlpha(remaining, offsets);
  converted.end();
  const Id narrowed = converted.createMergePhi(covered, remaining);
  has_alpha.end();
  main_fsi_sample_mask = has_alpha.createMergePhi(narrowed, coverage);
}

void SpirvShaderTranslator::WriteLateDepthStencil() {
  SpirvBuilder& b = *builder;
  for (uint32_t i = 0; i < main_fsi_late_write_depth_stencil.size(); ++i) {
    SpirvBuilder::IfRegion waits(b.TestBits(main_fsi_sample_mask, 0x10u << i), spv::SelectionControlDontFlattenMask, b);
    // The old word needn't be read again: the interlock has been held since TestSample computed
    // this one.
    b.Store(EdramWord(OffsetEdramSampleAddress(main_fsi_address_depth, i, 0)), main_fsi_late_write_depth_stencil[i]);
    waits.end();
  }
}

}  // namespace rex::graphics
