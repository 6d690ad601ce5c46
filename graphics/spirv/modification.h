// The 64-bit word that chooses one host form of a guest shader.
#pragma once

#include <bit>
#include <cstdint>

#include "graphics/primitives/host_vertex_shader_kind.h"

namespace rex::graphics {

struct VertexModification {
  uint64_t interpolator_mask : 16 = 0;      // what the next stage reads
  uint64_t output_point_size : 1 = 0;       // the coordinates within the point, where points are expanded
  uint64_t dynamic_register_count : 8 = 0;  // registers that can be addressed by a changing index
  uint64_t user_clip_plane_count : 3 = 0;
  uint64_t user_clip_plane_cull : 1 = 0;  // they give cull instead of clip distances
  uint64_t vertex_kill_cull : 1 = 0;      // killed vertices by a cull distance instead of a position that is NaN
  uint64_t point_clip_mode : 2 = 0;       // clip expanded points at their corners
  HostVertexShaderKind host_vertex_shader_type : 4 = HostVertexShaderKind::kPlainVertex;
  uint64_t tessellation_spacing : 2 = 0;  // 0: equal, else fractional even
  uint64_t unused : 26 = 0;

  static VertexModification From(uint64_t word) { return std::bit_cast<VertexModification>(word); }
  uint64_t Word() const { return std::bit_cast<uint64_t>(*this); }
};

enum class DepthStencilMode : uint64_t {
  kPlain = 0,
  kEarlyTests = 1,
  kFloat24Truncating = 2,
  kFloat24Rounding = 3,
};

struct PixelModification {
  uint64_t interpolator_mask : 16 = 0;
  uint64_t centroid_mask : 16 = 0;  // interpolators that are sampled at the centroid
  uint64_t dynamic_register_count : 8 = 0;
  uint64_t param_gen_enable : 1 = 0;  // a register receives position and facing
  uint64_t param_gen_register : 4 = 0;
  uint64_t param_gen_point : 1 = 0;  // the coordinates within a point as well
  DepthStencilMode depth_stencil_mode : 3 = DepthStencilMode::kPlain;
  uint64_t unused : 15 = 0;

  static PixelModification From(uint64_t word) { return std::bit_cast<PixelModification>(word); }
  uint64_t Word() const { return std::bit_cast<uint64_t>(*this); }
};

}  // namespace rex::graphics
