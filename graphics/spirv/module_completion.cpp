// The end of every module: the main loop closes, the stage puts out its results, the entry point is told.
#include <cstring>

#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {

// Closes what is still open, in an order that later steps depend on. Pending conditionals end
// first, then the program, and only then does the collected switch go into its block, because no
// case can be added after that. The loop's back edge comes next, since it looks for reachable
// blocks and needs the branches to be in place. Stage results are written after the loop, and the
// entry point follows once the interface variables have been declared. The samplers get their
// bindings last, when the number of textures is final.
std::vector<uint8_t> SpirvShaderTranslator::FinishModule() {
  CloseExecConditionals();
  EndProgram();
  if (HasMainSwitch()) {
    main_switch_header_block->addInstruction(std::move(main_switch_instruction));
    builder->BeginBlock(main_switch_merge_block);
    builder->Branch(main_loop_after_block);
  }
  builder->BeginBlock(main_loop_after_block);
  // A rectangle's after block still lies inside the loop, so it needs a separate step out to the
  // merge block. For the other forms both names mean the same block, which is already open here.
  if (IsRectangleForm()) {
    FinishRectangle();
    builder->BranchUnlessTerminated(main_loop_merge_block);
    builder->BeginBlock(main_loop_merge_block);
  }
  // FinishMainLoop moves the build point to the continue block. Without this restore, the stage's
  // results would land behind the back edge instead of after the loop.
  spv::Block* const last_block = builder->getBuildPoint();
  FinishMainLoop();
  builder->setBuildPoint(last_block);

  ExportToMemory(shader().memexport_end_mask);
  if (IsPixelShader()) {
    FinishFragmentMain();
  } else if (!IsRectangleForm() && !IsComputeForm()) {
    FinishVertexMain();
  }
  builder->leaveFunction();

  AddEntryPoint();
  // Sampler numbers continue where the textures stop: with 3 textures, samplers 0 and 1 get
  // bindings 3 and 4.
  for (uint32_t i = 0; i < sampler_bindings.size(); ++i) {
    builder->addDecoration(sampler_bindings[i].variable, spv::DecorationBinding,
                           static_cast<int>(texture_bindings.size() + i));
  }
  const std::vector<uint32_t> words = builder->Serialize();
  std::vector<uint8_t> bytes(words.size() * sizeof(uint32_t));
  std::memcpy(bytes.data(), words.data(), bytes.size());
  return bytes;
}

// All jumps meet here, on their way back to the switch. Those that are never reached don't count.
void SpirvShaderTranslator::FinishMainLoop() {
  builder->BeginBlock(main_loop_continue_block);
  if (HasMainSwitch()) {
    // A phi must name exactly the predecessors of its block, so a jump from dead code must not
    // contribute a pair.
    const std::vector<bool> reachable = builder->FindReachableBlocks(*function_main);
    auto next = std::make_unique<spv::Instruction>(main_loop_pc_next, type_int, spv::OpPhi);
    for (const auto& [address, block] : main_switch_next_pc_operands) {
      if (!reachable[block->getId()]) continue;
      next->addIdOperand(address);
      next->addIdOperand(block->getId());
    }
    // A phi without pairs would be invalid, yet the header's phi still refers to this id, so a
    // plain copy of -1 defines it.
    if (!next->getNumOperands()) {
      next = std::make_unique<spv::Instruction>(main_loop_pc_next, type_int, spv::OpCopyObject);
      next->addIdOperand(builder->makeIntConstant(-1));
    }
    builder->addInstruction(std::move(next));
  }
  builder->Branch(main_loop_header_block);
}

void SpirvShaderTranslator::AddEntryPoint() {
  // The two Add...Modes calls do double work: they attach the execution modes to main and return
  // the model.
  const spv::ExecutionModel model = IsPixelShader()   ? AddFragmentModes()
                                    : IsComputeForm() ? spv::ExecutionModelGLCompute
                                    : IsDomainForm()  ? AddDomainModes()
                                                      : spv::ExecutionModelVertex;
  if (IsComputeForm()) builder->addExecutionMode(function_main, spv::ExecutionModeLocalSize, 1, 1, 1);

  // The literal 32 limits each mode to 32-bit floats; a mode the device lacks is left out together
  // with its capability.
  const auto add_float_control = [this](bool supported, spv::Capability capability, spv::ExecutionMode mode) {
    if (!supported) return;
    builder->addCapability(capability);
    builder->addExecutionMode(function_main, mode, 32);
  };
  add_float_control(device_caps.denorm_flush_to_zero_float32, spv::CapabilityDenormFlushToZero,
                    spv::ExecutionModeDenormFlushToZero);
  add_float_control(device_caps.signed_zero_inf_nan_preserve_float32, spv::CapabilitySignedZeroInfNanPreserve,
                    spv::ExecutionModeSignedZeroInfNanPreserve);
  add_float_control(device_caps.rounding_mode_rte_float32, spv::CapabilityRoundingModeRTE,
                    spv::ExecutionModeRoundingModeRTE);

  spv::Instruction* const entry_point = builder->addEntryPoint(model, function_main, "main");
  for (const Id variable : main_interface) entry_point->addIdOperand(variable);
}

spv::ExecutionModel SpirvShaderTranslator::AddFragmentModes() {
  const auto add = [this](spv::ExecutionMode mode) { builder->addExecutionMode(function_main, mode); };
  const DepthStencilMode mode = pixel_modification().depth_stencil_mode;
  add(spv::ExecutionModeOriginUpperLeft);
  if (output_fragment_depth) {
    add(spv::ExecutionModeDepthReplacing);
    // Truncating can only lower a depth or keep it, so the shader may promise "less" and early
    // rejection stays possible. Rounding can raise it, and a depth from the guest shader can be
    // anything, so neither gets the promise.
    if (!shader().writes_depth && mode == DepthStencilMode::kFloat24Truncating) add(spv::ExecutionModeDepthLess);
  }
  // Early tests also write depth and stencil before the shader body runs, so nothing the body
  // decides later could take that back.
  if (mode == DepthStencilMode::kEarlyTests && !edram_fragment_interlock && !HasLateResults()) {
    add(spv::ExecutionModeEarlyFragmentTests);
  }
  if (edram_fragment_interlock) {
    const bool by_sample = device_caps.fragment_shader_sample_interlock;
    builder->addCapability(by_sample ? spv::CapabilityFragmentShaderSampleInterlockEXT
                                     : spv::CapabilityFragmentShaderPixelInterlockEXT);
    add(by_sample ? spv::ExecutionModeSampleInterlockOrderedEXT : spv::ExecutionModePixelInterlockOrderedEXT);
  }
  return spv::ExecutionModelFragment;
}

spv::ExecutionModel SpirvShaderTranslator::AddDomainModes() {
  const HostVertexShaderKind type = host_vertex_shader_type();
  // The comparisons rely on the order of the enumeration: isoline kinds first, then triangles,
  // then quads. A new kind has to be inserted within its own group.
  builder->addExecutionMode(function_main, type <= HostVertexShaderKind::kIsolineDomain2 ? spv::ExecutionModeIsolines
                                           : type <= HostVertexShaderKind::kTriangleDomainFromType17
                                               ? spv::ExecutionModeTriangles
                                               : spv::ExecutionModeQuads);
  builder->addExecutionMode(function_main, vertex_modification().tessellation_spacing
                                               ? spv::ExecutionModeSpacingFractionalEven
                                               : spv::ExecutionModeSpacingEqual);
  builder->addExecutionMode(function_main, spv::ExecutionModeVertexOrderCw);
  return spv::ExecutionModelTessellationEvaluation;
}

// Memory exports are never made: the draw path skips every draw whose shaders have some.
void SpirvShaderTranslator::ExportToMemory(uint8_t /*registers*/) {}

// Runs for every translation, but only the first valid one fills the lists of the shader. The
// mutex covers both the test of the flag and the filling, so parallel translations can't append
// the words twice.
void SpirvShaderTranslator::AfterModule() {
  auto* const spirv_shader = dynamic_cast<SpirvShader*>(&shader());
  if (!current_translation->is_valid || !spirv_shader) return;
  const std::lock_guard lock(spirv_shader->binding_words_mutex);
  if (spirv_shader->binding_words_set) return;
  for (const TextureBinding& binding : texture_bindings) {
    const auto word = TextureBindingWord::Of(binding.fetch_constant, binding.dimension, binding.is_signed);
    spirv_shader->texture_binding_words.push_back(word.word);
    // Two bindings of one fetch constant, such as signed and unsigned, add two words but set the
    // same bit.
    spirv_shader->used_texture_mask |= 1u << binding.fetch_constant;
  }
  for (const SamplerBinding& binding : sampler_bindings) {
    const auto word = SamplerBindingWord::Of(binding.fetch_constant, binding.mag_filter, binding.min_filter,
                                             binding.mip_filter, binding.aniso_filter);
    spirv_shader->sampler_binding_words.push_back(word.word);
  }
  spirv_shader->binding_words_set = true;
}

}  // namespace rex::graphics
