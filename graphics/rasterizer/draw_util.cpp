#include "graphics/rasterizer/draw_util.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "graphics/registers/cached_flag.h"
#include "graphics/textures/target_format.h"

namespace rex::graphics::draw_util {

namespace {

constexpr uint32_t kAlways = 7;  // of the comparison functions

bool DrawsIntoEdram(const GuestRegisters& registers) {
  const uint32_t mode = EdramMode(registers);
  return mode == kColorAndDepth || mode == kDepthOnly;
}

// A signed number of `bits` bits.
int32_t Signed(uint32_t value, uint32_t shift, uint32_t bits) {
  return static_cast<int32_t>(value << (32 - shift - bits)) >> (32 - bits);
}

struct Point {
  int32_t x, y;
};
Point SignedCorner(uint32_t value) { return {Signed(value, 0, 15), Signed(value, 16, 15)}; }
Point WindowCorner(uint32_t value) {
  return {static_cast<int32_t>(value & 0x3FFF), static_cast<int32_t>(value >> 16 & 0x3FFF)};
}

// The mask bits that a target's format can take.
uint32_t ColorMaskOf(const GuestRegisters& registers, uint32_t target, uint32_t components) {
  return registers[RB_COLOR_MASK] >> 4 * target & ((1u << components) - 1);
}
uint32_t ComponentsOf(const GuestRegisters& registers, uint32_t target) {
  return kColorFormatComponents[registers[kColorInfo[target]] >> 16 & 0xF];
}

// One axis of the viewport. The guest's positions times its scale, plus its offset, are guest pixels.
struct Axis {
  float scale, offset;
  uint32_t host_offset = 0, host_size = 0;
  float ndc_scale = 1, ndc_offset = 0;

  // The host draws everywhere that it can.
  void Open(uint32_t max, uint32_t resolution_scale) {
    const uint32_t size = std::min(max / resolution_scale, 8192u);
    const float to_ndc = 2.0f / static_cast<float>(size);
    host_offset = 0;
    host_size = size * resolution_scale;
    ndc_scale = to_ndc * scale;
    ndc_offset = to_ndc * (offset - static_cast<float>(size) / 2);
  }

  void Clip(uint32_t max, uint32_t resolution_scale) {
    const auto clamped = [limit = static_cast<float>(max / resolution_scale)](float position) {
      // Also for what isn't a number.
      return static_cast<uint32_t>(position > 0 ? std::min(position, limit) : 0);
    };
    const uint32_t start = clamped(offset - std::abs(scale));
    const uint32_t size = std::max(clamped(offset + std::abs(scale)), start) - start;
    host_offset = start * resolution_scale;
    host_size = size * resolution_scale;
    if (size == 0) return;
    const float extent = static_cast<float>(size);
    ndc_scale = 2 * scale / extent;
    ndc_offset = 2 * (offset - (static_cast<float>(start) + extent / 2)) / extent;
  }
};

float Clamp01(float value) { return value > 0 ? std::min(value, 1.0f) : 0; }

}  // namespace

bool RasterizationMayWrite(const GuestRegisters& registers, bool polygonal) {
  constexpr uint32_t kNothingExported = 7;
  if (!DrawsIntoEdram(registers) || (registers[SQ_PROGRAM_CNTL] >> 24 & 7) == kNothingExported) return false;
  if ((registers[RB_SURFACE_INFO] & 0x3FFF) == 0) return false;
  constexpr uint32_t kCullAll = kCullFront | kCullBack;
  return !polygonal || (registers[PA_SU_SC_MODE_CNTL] & kCullAll) != kCullAll;
}

uint32_t NormalizedDepthControl(const GuestRegisters& registers) {
  if (!DrawsIntoEdram(registers)) return 0;
  const uint32_t control = registers[RB_DEPTHCONTROL];
  const bool does_nothing = (control & (kDepthTest | kDepthWrite)) == kDepthTest && (control >> 4 & 7) == kAlways;
  return does_nothing ? control & ~(kDepthTest | kDepthWrite) : control;
}

PolygonOffset PolygonOffsetFor(const GuestRegisters& registers, bool polygonal) {
  const uint32_t mode = registers[PA_SU_SC_MODE_CNTL];
  const PolygonOffset front = {registers.Float(PA_SU_POLY_OFFSET_FRONT_SCALE),
                               registers.Float(PA_SU_POLY_OFFSET_FRONT_OFFSET)};
  if (!polygonal) return mode >> 13 & 1 ? front : PolygonOffset{};
  PolygonOffset result;
  if ((mode >> 11 & 1) && !(mode & kCullFront)) result = front;
  if ((mode >> 12 & 1) && !(mode & kCullBack) && result.scale == 0 && result.offset == 0) {
    result = {registers.Float(PA_SU_POLY_OFFSET_BACK_SCALE), registers.Float(PA_SU_POLY_OFFSET_BACK_OFFSET)};
  }
  return result;
}

bool PixelShaderNeeded(const Shader& shader, const GuestRegisters& registers, bool count_memory_export) {
  if (EdramMode(registers) != kColorAndDepth) return false;
  if (shader.kills_pixels || shader.writes_depth || (count_memory_export && shader.memexport_written_mask != 0)) {
    return true;
  }
  const uint32_t control = registers[RB_COLORCONTROL];
  const bool alpha_decides = (control >> 4 & 1) || ((control >> 3 & 1) && (control & 7) != kAlways);
  if ((shader.color_targets_written & 1) && alpha_decides) return true;
  return NormalizedColorMask(registers, shader.color_targets_written) != 0;
}

uint32_t NormalizedColorMask(const GuestRegisters& registers, uint32_t written_targets) {
  if (EdramMode(registers) != kColorAndDepth) return 0;
  uint32_t result = 0;
  for (uint32_t target = 0; target < kColorTargets; ++target) {
    if (!(written_targets >> target & 1)) continue;
    const uint32_t components = ComponentsOf(registers, target);
    uint32_t mask = ColorMaskOf(registers, target, components);
    // What the format lacks is written on the host, whose formats have all four.
    if (mask != 0) mask |= 0xF << components & 0xF;
    result |= mask << 4 * target;
  }
  return result;
}

HostViewport HostViewportFor(const GuestRegisters& registers, const ViewportOptions& options) {
  const uint32_t enabled = registers[PA_CL_VTE_CNTL];
  const auto value = [&](uint32_t bit, Register number, float otherwise) {
    return enabled >> bit & 1 ? registers.Float(number) : otherwise;
  };
  Axis x = {.scale = value(0, PA_CL_VPORT_XSCALE, 1), .offset = value(1, PA_CL_VPORT_XOFFSET, 0)};
  Axis y = {.scale = value(2, PA_CL_VPORT_YSCALE, 1), .offset = value(3, PA_CL_VPORT_YOFFSET, 0)};
  const float z_scale = value(4, PA_CL_VPORT_ZSCALE, 1);
  const float z_offset = value(5, PA_CL_VPORT_ZOFFSET, 0);
  if (registers[PA_SU_SC_MODE_CNTL] >> 16 & 1) {
    const Point window = SignedCorner(registers[PA_SC_WINDOW_OFFSET]);
    x.offset += static_cast<float>(window.x);
    y.offset += static_cast<float>(window.y);
  }
  if (!(registers[PA_SU_VTX_CNTL] & 1) && kHalfPixelOffset.value()) {
    x.offset += 0.5f;
    y.offset += 0.5f;
  }

  HostViewport result;
  const uint32_t clipping = registers[PA_CL_CLIP_CNTL];
  if (clipping >> 16 & 1) {  // off
    x.Open(options.x_max, options.scale_x);
    y.Open(options.y_max, options.scale_y);
    result.ndc_scale[2] = z_scale;
    result.ndc_offset[2] = z_offset;
  } else {
    x.Clip(options.x_max, options.scale_x);
    y.Clip(options.y_max, options.scale_y);
    const bool z_from_zero = clipping >> 19 & 1;
    result.ndc_scale[2] = z_from_zero ? 1 : 0.5f;
    result.ndc_offset[2] = z_from_zero ? 0 : 0.5f;
    if (!options.shader_writes_depth) {
      const float near = z_from_zero ? z_offset : z_offset - z_scale;
      result.z_min = Clamp01(near);
      result.z_max = Clamp01(near + (z_from_zero ? z_scale : 2 * z_scale));
      if (!options.allow_reverse_depth && result.z_min > result.z_max) {
        std::swap(result.z_min, result.z_max);
        result.ndc_scale[2] = -result.ndc_scale[2];
        result.ndc_offset[2] = 1 - result.ndc_offset[2];
      }
    }
  }
  if ((options.depth_control & kDepthTest) && (registers[RB_DEPTH_INFO] >> 16 & 1)) {
    for (float* z : {&result.z_min, &result.z_max}) {
      if (options.convert_depth_to_float24) *z = xenos::DecodeFloat20e4(xenos::EncodeFloat20e4(*z, true));
      if (options.float24_in_half_range) *z /= 2;
    }
  }
  const float y_direction = options.origin_bottom_left ? -1 : 1;
  result.x = x.host_offset;
  result.y = y.host_offset;
  result.width = x.host_size;
  result.height = y.host_size;
  result.ndc_scale[0] = x.ndc_scale;
  result.ndc_scale[1] = y.ndc_scale * y_direction;
  result.ndc_offset[0] = x.ndc_offset;
  result.ndc_offset[1] = y.ndc_offset * y_direction;
  return result;
}

Scissor ScissorFor(const GuestRegisters& registers, bool clamp_to_surface_pitch) {
  const Point screen_start = SignedCorner(registers[PA_SC_SCREEN_SCISSOR_TL]);
  const Point screen_end = SignedCorner(registers[PA_SC_SCREEN_SCISSOR_BR]);
  Point start = WindowCorner(registers[PA_SC_WINDOW_SCISSOR_TL]);
  Point end = WindowCorner(registers[PA_SC_WINDOW_SCISSOR_BR]);
  if (!(registers[PA_SC_WINDOW_SCISSOR_TL] >> 31)) {
    const Point offset = SignedCorner(registers[PA_SC_WINDOW_OFFSET]);
    for (Point* corner : {&start, &end}) {
      corner->x += offset.x;
      corner->y += offset.y;
    }
  }
  start = {std::max({start.x, screen_start.x, 0}), std::max({start.y, screen_start.y, 0})};
  end = {std::min(end.x, screen_end.x), std::min(end.y, screen_end.y)};
  if (clamp_to_surface_pitch) {
    const int32_t pitch = static_cast<int32_t>(registers[RB_SURFACE_INFO] & 0x3FFF);
    start.x = std::min(start.x, pitch);
    end.x = std::min(end.x, pitch);
  }
  return {static_cast<uint32_t>(start.x), static_cast<uint32_t>(start.y),
          static_cast<uint32_t>(std::max(end.x - start.x, 0)), static_cast<uint32_t>(std::max(end.y - start.y, 0))};
}

}  // namespace rex::graphics::draw_util
