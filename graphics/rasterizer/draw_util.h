// What the console's registers mean for the host's rasterizer.
#pragma once

#include <array>
#include <cstdint>

#include "graphics/microcode/shader.h"
#include "graphics/registers/guest_registers.h"

namespace rex::graphics::draw_util {

bool RasterizationMayWrite(const GuestRegisters& registers, bool polygonal);

// Without a depth test that does nothing.
DepthControl NormalizedDepthControl(const GuestRegisters& registers);

struct PolygonOffset {
  float scale = 0;
  float offset = 0;
};
PolygonOffset PolygonOffsetFor(const GuestRegisters& registers, bool polygonal);

bool PixelShaderNeeded(const Shader& shader, const GuestRegisters& registers, bool count_memory_export);

// Four bits for each colour target: the host's channels that the draw writes.
uint32_t NormalizedColorMask(const GuestRegisters& registers, uint32_t written_targets);

// Host pixels.
struct HostViewport {
  uint32_t x = 0, y = 0, width = 0, height = 0;
  float z_min = 0, z_max = 1;
  // Applied to positions that the guest's vertex shader gives.
  std::array<float, 3> ndc_scale{}, ndc_offset{};
};
struct ViewportOptions {
  uint32_t scale_x = 1, scale_y = 1;  // host pixels in one of the guest's
  bool origin_bottom_left = false;
  uint32_t x_max = 0, y_max = 0;  // host pixels
  bool allow_reverse_depth = false;
  DepthControl depth_control;             // normalized
  bool convert_depth_to_float24 = false;  // the range's ends become numbers that a 20e4 depth buffer can hold
  bool float24_in_half_range = false;     // a 20e4 depth buffer's values from 0 to 2 are kept as 0 to 1
  bool shader_writes_depth = false;
};
HostViewport HostViewportFor(const GuestRegisters& registers, const ViewportOptions& options);

// Guest pixels.
struct Scissor {
  uint32_t left, top, width, height;
};
Scissor ScissorFor(const GuestRegisters& registers, bool clamp_to_surface_pitch);

}  // namespace rex::graphics::draw_util
