// What a translator keeps while it builds one module: ids of types, constants, resources and variables, and the blocks
// that control flow returns to. An id of 0 means that the module doesn't have the thing.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "graphics/spirv/spirv_builder.h"

namespace rex::graphics {

struct TextureBinding {
  uint32_t fetch_constant = 0;
  uint32_t dimension = 0;  // TextureFetchInfo::Dimension, never k1D
  bool is_signed = false;
  spv::Id variable = 0;
};

struct SamplerBinding {
  uint32_t fetch_constant = 0;
  uint32_t mag_filter = 0;
  uint32_t min_filter = 0;
  uint32_t mip_filter = 0;
  uint32_t aniso_filter = 0;
  spv::Id variable = 0;
};

// The members of the shaders' block of system constants by their number there, which doesn't follow their offsets.
enum class SystemConstant : uint32_t {
  kFlags,
  kVertexIndexLoadAddress,
  kVertexIndexEndian,
  kLineLoopClosingIndex,
  kVertexBaseIndex,
  kVertexIndexReset,
  kComputeMemexportVertexCount,
  kUserClipPlanes,
  kVertexIndexMin,
  kVertexIndexMax,
  kNdcScale,
  kPointVertexDiameterMin,
  kNdcOffset,
  kPointVertexDiameterMax,
  kPointConstantDiameter,
  kPointScreenDiameterToNdcRadius,
  kTexturesResolutionScaled,
  kTextureSwizzledSigns,
  kTextureSwizzles,
  kAlphaTestReference,
  kAlphaToMask,
  kEdram32bppTilePitchDwordsScaled,
  kEdramDepthBaseDwordsScaled,
  kColorExpBias,
  kEdramPolyOffsetFrontScale,
  kEdramPolyOffsetBackScale,
  kEdramPolyOffsetFrontOffset,
  kEdramPolyOffsetBackOffset,
  kEdramStencilFront,
  kEdramStencilBack,
  kEdramRtBaseDwordsScaled,
  kEdramRtFormatFlags,
  kEdramRtBlendFactorsOps,
  kEdramRtKeepMask,
  kEdramRtClamp,
  kEdramBlendConstant,
  // Only with the resolution scale in the constants:
  kTextureResolutionScale,
  kPixelPositionScaleReciprocal,
  kCount
};

struct ModuleState {
  std::unique_ptr<SpirvBuilder> builder;
  spv::Id ext_inst_glsl_std_450 = 0;

  // Types. FloatType(3) is type_float3.
  spv::Id type_void = 0;
  spv::Id type_bool = 0, type_bool2 = 0, type_bool3 = 0, type_bool4 = 0;
  spv::Id type_int = 0, type_int2 = 0, type_int3 = 0, type_int4 = 0;
  spv::Id type_uint = 0, type_uint2 = 0, type_uint3 = 0, type_uint4 = 0;
  spv::Id type_float = 0, type_float2 = 0, type_float3 = 0, type_float4 = 0;
  spv::Id FloatType(uint32_t components) const {
    return std::array{type_float, type_float2, type_float3, type_float4}[components - 1];
  }

  // Constants.
  spv::Id const_int_0 = 0, const_int4_0 = 0;
  spv::Id const_uint_0 = 0, const_uint4_0 = 0;
  spv::Id const_float_0 = 0, const_float2_0 = 0, const_float3_0 = 0, const_float4_0 = 0;
  spv::Id const_float_1 = 0, const_float2_1 = 0, const_float3_1 = 0, const_float4_1 = 0;
  spv::Id const_float2_0_1 = 0;  // (0, 1)
  spv::Id FloatZero(uint32_t components) const {
    return std::array{const_float_0, const_float2_0, const_float3_0, const_float4_0}[components - 1];
  }
  spv::Id FloatOne(uint32_t components) const {
    return std::array{const_float_1, const_float2_1, const_float3_1, const_float4_1}[components - 1];
  }

  // Resources.
  spv::Id uniform_system_constants = 0;
  spv::Id uniform_float_constants = 0;
  spv::Id uniform_bool_loop_constants = 0;
  spv::Id uniform_fetch_constants = 0;
  spv::Id buffers_shared_memory = 0;
  spv::Id buffer_edram = 0;
  std::vector<TextureBinding> texture_bindings;  // by their binding in the module; the samplers follow them
  std::vector<SamplerBinding> sampler_bindings;

  // Inputs and outputs of the stage.
  spv::Id input_vertex_index = 0;
  spv::Id input_primitive_id = 0;
  spv::Id input_tess_coord = 0;
  spv::Id input_patch_control_point_indices = 0;
  spv::Id input_point_coordinates = 0;
  spv::Id input_fragment_coord = 0;
  spv::Id input_front_facing = 0;
  spv::Id input_sample_id = 0;
  spv::Id input_sample_mask = 0;
  std::array<spv::Id, 16> interpolators = {};  // outputs of a vertex shader, inputs of a pixel shader
  spv::Id output_point_coordinates = 0;
  spv::Id output_point_size = 0;
  int32_t per_vertex_clip_distance_member = -1;
  int32_t per_vertex_cull_distance_member = -1;
  spv::Id type_per_vertex = 0;
  spv::Id output_per_vertex = 0;
  std::array<spv::Id, 4> output_fragment_data = {};
  spv::Id output_fragment_depth = 0;
  spv::Id output_sample_mask = 0;
  std::vector<spv::Id> main_interface;  // what the entry point lists

  spv::Function* function_main = nullptr;
  spv::Id main_system_constant_flags = 0;  // loaded once

  // Variables of main.
  spv::Id var_predicate = 0;
  spv::Id var_loop_count = 0;    // the counters of four nested loops, the innermost first
  spv::Id var_loop_address = 0;  // aL of the same loops
  spv::Id var_address_register = 0;
  spv::Id var_previous_scalar = 0;
  spv::Id var_vfetch_address = 0;
  spv::Id var_tfetch_lod = 0;
  spv::Id var_tfetch_gradients_h = 0;
  spv::Id var_tfetch_gradients_v = 0;
  spv::Id var_registers = 0;
  spv::Id var_memexport_address = 0;
  std::array<spv::Id, 5> var_memexport_data = {};
  spv::Id var_memexport_data_written = 0;
  spv::Id memexport_allowed = 0;  // a bool; 0: always. For ExportToMemory, which makes no exports and doesn't ask
  spv::Id var_rectangle_guest_vertex_index = 0;
  spv::Id var_rectangle_per_vertex = 0;
  std::array<spv::Id, 8> var_rectangle_clip_distances = {};
  std::array<spv::Id, 8> var_rectangle_cull_distances = {};
  std::array<spv::Id, 16> var_rectangle_interpolators = {};
  spv::Id var_point_size_edge_flag_kill_vertex = 0;
  spv::Id var_kill_pixel = 0;
  spv::Id var_fsi_depth = 0;
  spv::Id var_fsi_color_written = 0;

  // Where pixel shaders write the console's render targets themselves, in xe_edram.
  spv::Id main_fsi_sample_mask = 0;  // bits 0-3: samples that are covered; 4-7: those with a depth to write at the end
  spv::Id main_fsi_address_depth = 0;  // of the first sample
  spv::Id main_fsi_address_32bpp = 0;  // the same from the start of a colour target
  spv::Id main_fsi_address_64bpp = 0;
  std::array<spv::Id, 4> main_fsi_late_write_depth_stencil = {};
  spv::Block* main_fsi_coverage_merge_block = nullptr;

  // The loop around the whole program, and in it the switch by control-flow address, if the shader needs one.
  spv::Block* main_loop_header_block = nullptr;
  spv::Block* main_loop_continue_block = nullptr;
  spv::Block* main_loop_after_block = nullptr;
  spv::Block* main_loop_merge_block = nullptr;
  spv::Id main_loop_pc_next = 0;
  spv::Block* main_switch_header_block = nullptr;
  std::unique_ptr<spv::Instruction> main_switch_instruction;  // joins its block when all cases are known
  spv::Block* main_switch_merge_block = nullptr;
  std::vector<std::pair<spv::Id, spv::Block*>> main_switch_next_pc_operands;  // an address, and the block it comes from

  // The selections that are open at the build point.
  spv::Block* exec_condition_merge_block = nullptr;
  uint32_t exec_condition_source = 0;  // a bool constant, or kPredicateSource
  bool exec_condition_value = false;
  bool exec_predicate_written = false;  // since the exec's selection was opened
  spv::Block* instruction_predicate_merge_block = nullptr;
  bool instruction_predicate_value = false;
  static constexpr uint32_t kPredicateSource = 0xFFFFFFFF;
};

}  // namespace rex::graphics
