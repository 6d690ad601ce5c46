// The block of constants that every draw hands to the translated shaders, of both stages.
//
// Shaders read the members at these offsets, vectors and arrays without padding (scalar block layout).
#pragma once

#include <cstddef>
#include <cstdint>

namespace rex::graphics {

struct SystemConstantBlock {
  uint32_t flags;  // system_flags
  uint32_t vertex_index_load_address;
  uint32_t vertex_index_endian;
  uint32_t line_loop_closing_index;
  int32_t vertex_base_index;
  uint32_t vertex_index_reset;
  uint32_t compute_memexport_vertex_count;
  float user_clip_planes[6][4];
  float ndc_scale[3];
  float point_vertex_diameter_min;
  float ndc_offset[3];
  float point_vertex_diameter_max;
  float point_constant_diameter[2];
  float point_screen_diameter_to_ndc_radius[2];
  uint32_t textures_resolution_scaled;    // a bit for each fetch constant
  uint32_t texture_swizzled_signs[2][4];  // a byte for each fetch constant
  uint32_t texture_swizzles[4][4];        // 12 bits for each fetch constant, two to a word
  float alpha_test_reference;
  uint32_t alpha_to_mask;  // zero: off
  uint32_t edram_32bpp_tile_pitch_dwords_scaled;
  uint32_t edram_depth_base_dwords_scaled;
  float color_exp_bias[4];  // factors, by colour target
  float edram_poly_offset_front_scale;
  float edram_poly_offset_back_scale;
  float edram_poly_offset_front_offset;
  float edram_poly_offset_back_offset;
  uint32_t edram_stencil_front[2];
  uint32_t edram_stencil_back[2];
  uint32_t edram_rt_base_dwords_scaled[4];
  uint32_t edram_rt_format_flags[4];
  uint32_t edram_rt_blend_factors_ops[4];
  uint32_t edram_rt_keep_mask[2][4];
  float edram_rt_clamp[4][4];
  float edram_blend_constant[4];
  uint32_t vertex_index_min;
  uint32_t vertex_index_max;
  float tessellation_level_max;  // these two: not read by shaders
  float tessellation_level_min;
  float texture_resolution_scale[4];  // x, y and their reciprocals
  float pixel_position_scale_reciprocal[2];
};
static_assert(sizeof(SystemConstantBlock) == 536);
static_assert(offsetof(SystemConstantBlock, texture_swizzled_signs) == 176);

// The bits of `flags`.
namespace system_flags {
// Vertex shaders.
constexpr uint32_t kIndexLoad = 1u << 0;           // the shader finds its index in a 32-bit index buffer of the guest
constexpr uint32_t kGuestIndexLoad = 1u << 1;      // the same for expanded primitives and the compute form
constexpr uint32_t kGuestIndex32Bit = 1u << 2;     // with the one before; else 16 bits
constexpr uint32_t kComputeIndexReset = 1u << 3;   // an index equal to vertex_index_reset exports nothing
constexpr uint32_t kComputeNoIndexLoad = 1u << 4;  // overrules kGuestIndexLoad
constexpr uint32_t kComputeIndexInRegister1 = 1u << 5;  // instead of register 0
constexpr uint32_t kComputeTriangleList = 1u << 6;      // an invocation sees the indices of its whole triangle
constexpr uint32_t kComputeQuadList = 1u << 7;          // or quad
constexpr uint32_t kPositionXYTimesW = 1u << 8;         // multiplied by the w factor
constexpr uint32_t kPositionZTimesW = 1u << 9;
constexpr uint32_t kPositionHasW = 1u << 10;  // the w factor is position w; else 1 / w
// Pixel shaders.
constexpr uint32_t kPrimitivePolygonal = 1u << 11;  // generated parameters tell the facing
constexpr uint32_t kPrimitiveLine = 1u << 12;
constexpr uint32_t kMsaaSamplesShift = 13;  // 2 bits: the binary logarithm of the sample count
constexpr uint32_t kDepthFloat24 = 1u << 15;
constexpr uint32_t kAlphaTestShift = 16;              // 3 bits: pass when less, equal, greater
constexpr uint32_t kConvertColor0ToGamma = 1u << 19;  // the next three bits: the other colour targets
// Pixel shaders that write into xe_edram themselves.
constexpr uint32_t kEdramDepthStencil = 1u << 23;     // the tests below
constexpr uint32_t kEdramDepthPassIfLess = 1u << 24;  // the next two bits: if equal, if greater
constexpr uint32_t kEdramDepthWrite = 1u << 27;
constexpr uint32_t kEdramStencilTest = 1u << 28;
constexpr uint32_t kEdramEarlyWrite = 1u << 29;  // nothing drops samples between the test and the end of the shader
}  // namespace system_flags

}  // namespace rex::graphics
