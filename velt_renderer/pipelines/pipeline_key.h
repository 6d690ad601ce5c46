// What makes one pipeline of the game differ from another: its shaders and the fixed state of the draw.
//
// Its bytes are compared, hashed and written into files, so their places never change. Make it zero before filling it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "graphics_kit/pipeline.h"

namespace velt_renderer {

struct PipelineKey {
  struct StencilFace {
    uint8_t fail_op, depth_fail_op, pass_op, func;
  };
  struct Blend {  // of one colour target; all zero but the mask where it doesn't blend
    uint8_t enable, src, dest, op, src_alpha, dest_alpha, op_alpha, write_mask;
  };
  static constexpr size_t kMaxTargets = 4;

  // Of this process; zero in files.
  Diligent::IShader* vertex_shader;
  Diligent::IShader* pixel_shader;  // null: none

  uint16_t rtv_formats[kMaxTargets];
  uint16_t dsv_format;  // 0: neither depth nor stencil
  uint8_t render_target_count;
  uint8_t sample_count;
  uint8_t topology;
  uint8_t cull_mode;
  uint8_t front_counter_clockwise;
  uint8_t wireframe;
  uint8_t depth_clip;
  uint8_t depth_enable;
  uint8_t depth_write;
  uint8_t depth_func;
  uint8_t stencil_enable;
  uint8_t stencil_read_mask;
  uint8_t stencil_write_mask;
  StencilFace stencil_front;
  StencilFace stencil_back;
  uint8_t reserved_0[5];
  int32_t depth_bias;
  float slope_scaled_depth_bias;
  Blend blend[kMaxTargets];
  uint8_t reserved_1[4];
};
static_assert(std::is_trivially_copyable_v<PipelineKey> && sizeof(PipelineKey) == 96);
static_assert(offsetof(PipelineKey, pixel_shader) == 8 && offsetof(PipelineKey, rtv_formats) == 16);
static_assert(offsetof(PipelineKey, dsv_format) == 24 && offsetof(PipelineKey, render_target_count) == 26);
static_assert(offsetof(PipelineKey, sample_count) == 27 && offsetof(PipelineKey, topology) == 28);
static_assert(offsetof(PipelineKey, cull_mode) == 29 && offsetof(PipelineKey, front_counter_clockwise) == 30);
static_assert(offsetof(PipelineKey, wireframe) == 31 && offsetof(PipelineKey, depth_clip) == 32);
static_assert(offsetof(PipelineKey, depth_enable) == 33 && offsetof(PipelineKey, depth_write) == 34);
static_assert(offsetof(PipelineKey, depth_func) == 35 && offsetof(PipelineKey, stencil_enable) == 36);
static_assert(offsetof(PipelineKey, stencil_read_mask) == 37 && offsetof(PipelineKey, stencil_write_mask) == 38);
static_assert(offsetof(PipelineKey, stencil_front) == 39 && offsetof(PipelineKey, stencil_back) == 43);
static_assert(offsetof(PipelineKey, depth_bias) == 52 && offsetof(PipelineKey, slope_scaled_depth_bias) == 56);
static_assert(offsetof(PipelineKey, blend) == 60);

// Whether a key from a file is one that a draw could have made. The graphics kit and the driver trust it.
bool IsPossible(const PipelineKey& key);

}  // namespace velt_renderer
