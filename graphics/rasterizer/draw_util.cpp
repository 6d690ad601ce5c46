/*
 * Turns the guest's registers into settings for the host's rasterizer: whether a draw can write at
 * all, which depth test, polygon offset and colour mask it has, and where its viewport and scissor
 * lie. The functions keep no state of their own and read the registers anew on each call.
 * PixelShaderNeeded relies on NormalizedColorMask, while the viewport expects a depth control that
 * is already normalized. The viewport and the scissor each add the window offset themselves, but
 * the first is in host pixels and the second in guest pixels.
 */
#include "graphics/rasterizer/draw_util.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "graphics/registers/cached_flag.h"
#include "graphics/registers/rasterizer_registers.h"
#include "graphics/registers/scissor_registers.h"
#include "graphics/registers/shader_registers.h"
#include "graphics/textures/target_format.h"

namespace rex::graphics::draw_util {

namespace {

struct Point {
  int32_t x, y;
};

// By colour format; 0: there is none.
constexpr uint8_t kColorFormatComponents[16] = {4, 4, 4, 4, 2, 4, 2, 4, 0, 0, 4, 0, 4, 0, 1, 2};

// The mask bits that a target's format can take.
uint32_t ColorMaskOf(const GuestRegisters& registers, uint32_t target, uint32_t components) {
  // Two components leave the bits 0b11. With none the mask is empty, so such a target is never
  // written.
  return registers.Get<ColorMask>().channels(target) & ((1u << components) - 1);
}
uint32_t ComponentsOf(const GuestRegisters& registers, uint32_t target) {
  return kColorFormatComponents[registers.ColorInfoOf(target).format()];
}

// One axis of the viewport. The guest's positions times its scale, plus its offset, are guest pixels.
struct Axis {
  // Scale is half the viewport's extent and may be negative, which mirrors the axis; offset is its
  // centre.
  float scale, offset;
  uint32_t host_offset = 0, host_size = 0;
  float ndc_scale = 1, ndc_offset = 0;

  // The host draws everywhere that it can.
  void Open(uint32_t max, uint32_t resolution_scale) {
    // In guest pixels. A max of 2560 at resolution scale 2 gives 1280: with scale 1 and offset 0,
    // position 0 lands at -1 and 1280 at 1. max must be at least resolution_scale, or the division
    // below is by zero.
    const uint32_t size = std::min(max / resolution_scale, 8192u);
    const float to_ndc = 2.0f / static_cast<float>(size);
    host_offset = 0;
    host_size = size * resolution_scale;
    ndc_scale = to_ndc * scale;
    ndc_offset = to_ndc * (offset - static_cast<float>(size) / 2);
  }

  // Cuts the viewport to what the host has and stretches the positions to make up for it. Scale
  // 640 and offset 600 span -40 to 1240; the host gets 0 to 1240, an ndc_scale of 1280 / 1240 and
  // an ndc_offset of -40 / 1240, so that 1 still falls on pixel 1240.
  void Clip(uint32_t max, uint32_t resolution_scale) {
    const auto clamped = [limit = static_cast<float>(max / resolution_scale)](float position) {
      // Also for what isn't a number.
      return static_cast<uint32_t>(position > 0 ? std::min(position, limit) : 0);
    };
    // The rectangle needs the extent without its sign; ndc_scale below keeps the sign, and with it
    // the mirroring.
    const uint32_t start = clamped(offset - std::abs(scale));
    const uint32_t size = std::max(clamped(offset + std::abs(scale)), start) - start;
    host_offset = start * resolution_scale;
    host_size = size * resolution_scale;
    // Nothing is visible, and the divisions below would be by zero.
    if (size == 0) return;
    const float extent = static_cast<float>(size);
    ndc_scale = 2 * scale / extent;
    // From the unrounded offset, so the fractions cut off the rectangle's edges don't shift the
    // picture.
    ndc_offset = 2 * (offset - (static_cast<float>(start) + extent / 2)) / extent;
  }
};

// A NaN fails the comparison and becomes 0.
float Clamp01(float value) { return value > 0 ? std::min(value, 1.0f) : 0; }

}  // namespace

// False is certain, true is not: scissor and write masks aren't looked at. Culling both faces
// counts for polygons only, as points and lines have no faces.
bool RasterizationMayWrite(const GuestRegisters& registers, bool polygonal) {
  if (!registers.Get<ModeControl>().draws()) return false;
  if (registers.Get<ProgramControl>().vertex_exports() == kExportsNothing) return false;
  if (registers.Get<SurfaceInfo>().pitch() == 0) return false;
  const auto faces = registers.Get<FaceControl>();
  return !polygonal || !(faces.culls_front() && faces.culls_back());
}

DepthControl NormalizedDepthControl(const GuestRegisters& registers) {
  if (!registers.Get<ModeControl>().draws()) return {};
  const auto control = registers.Get<DepthControl>();
  // With depth writes on, a test that always passes still has to store depth, so it stays.
  const bool does_nothing =
      control.tests_depth() && !control.writes_depth() && control.function() == Comparison::kAlways;
  return does_nothing ? control.WithoutDepth() : control;
}

PolygonOffset PolygonOffsetFor(const GuestRegisters& registers, bool polygonal) {
  const auto faces = registers.Get<FaceControl>();
  const PolygonOffset front = {registers.Float(PA_SU_POLY_OFFSET_FRONT_SCALE),
                               registers.Float(PA_SU_POLY_OFFSET_FRONT_OFFSET)};
  if (!polygonal) return faces.offsets_points_and_lines() ? front : PolygonOffset{};
  PolygonOffset result;
  if (faces.offsets_front() && !faces.culls_front()) result = front;
  // One offset has to serve both faces. The front's wins unless it is zero or its face is culled;
  // only then is the back's taken.
  if (faces.offsets_back() && !faces.culls_back() && result.scale == 0 && result.offset == 0) {
    result = {registers.Float(PA_SU_POLY_OFFSET_BACK_SCALE), registers.Float(PA_SU_POLY_OFFSET_BACK_OFFSET)};
  }
  return result;
}

bool PixelShaderNeeded(const Shader& shader, const GuestRegisters& registers, bool count_memory_export) {
  if (registers.Get<ModeControl>().mode() != kColorAndDepth) return false;
  if (shader.kills_pixels || shader.writes_depth || (count_memory_export && shader.memexport_written_mask != 0)) {
    return true;
  }
  const auto alpha = registers.Get<AlphaControl>();
  // The alpha of target 0 can drop samples, which also shows in the depth buffer, so the shader is
  // needed even if the colour mask is empty.
  if ((shader.color_targets_written & 1) && (alpha.chooses_samples() || alpha.tests())) return true;
  return NormalizedColorMask(registers, shader.color_targets_written) != 0;
}

uint32_t NormalizedColorMask(const GuestRegisters& registers, uint32_t written_targets) {
  if (registers.Get<ModeControl>().mode() != kColorAndDepth) return 0;
  uint32_t result = 0;
  for (uint32_t target = 0; target < kColorTargets; ++target) {
    if (!(written_targets >> target & 1)) continue;
    const uint32_t components = ComponentsOf(registers, target);
    // Two components with only the first enabled give 0b0001, which becomes 0b1101. An empty mask
    // stays empty, or a disabled target would be written.
    uint32_t mask = ColorMaskOf(registers, target, components);
    // What the format lacks is written on the host, whose formats have all four.
    if (mask != 0) mask |= 0xF << components & 0xF;
    result |= mask << 4 * target;
  }
  return result;
}

// Scale and offset are first completed in guest pixels, then turned into a host rectangle and the
// NDC correction that goes with it. Flipping y comes last, as it concerns only the correction.
HostViewport HostViewportFor(const GuestRegisters& registers, const ViewportOptions& options) {
  const auto control = registers.Get<ViewportControl>();
  // A part that is switched off leaves the position as it is: times 1, plus 0.
  const auto scale = [&](bool applies, Register number) { return applies ? registers.Float(number) : 1; };
  const auto offset = [&](bool applies, Register number) { return applies ? registers.Float(number) : 0; };
  Axis x = {.scale = scale(control.scales_x(), PA_CL_VPORT_XSCALE),
            .offset = offset(control.offsets_x(), PA_CL_VPORT_XOFFSET)};
  Axis y = {.scale = scale(control.scales_y(), PA_CL_VPORT_YSCALE),
            .offset = offset(control.offsets_y(), PA_CL_VPORT_YOFFSET)};
  const float z_scale = scale(control.scales_z(), PA_CL_VPORT_ZSCALE);
  const float z_offset = offset(control.offsets_z(), PA_CL_VPORT_ZOFFSET);
  if (registers.Get<FaceControl>().moves_vertices_with_window()) {
    const auto window = registers.Get<WindowOffset>();
    x.offset += static_cast<float>(window.x());
    y.offset += static_cast<float>(window.y());
  }
  // Host pixel centres lie at halves, so a guest position of 10 has to become 10.5 to hit the same
  // pixel's centre.
  if (!registers.Get<VertexControl>().has_pixel_centers() && kHalfPixelOffset.value()) {
    x.offset += 0.5f;
    y.offset += 0.5f;
  }

  HostViewport result;
  const auto clipping = registers.Get<ClipControl>();
  // Without clipping, depth keeps the range 0 to 1, and the guest's z scale and offset go into the
  // positions instead.
  if (clipping.clipping_off()) {
    x.Open(options.x_max, options.scale_x);
    y.Open(options.y_max, options.scale_y);
    result.ndc_scale[2] = z_scale;
    result.ndc_offset[2] = z_offset;
  } else {
    x.Clip(options.x_max, options.scale_x);
    y.Clip(options.y_max, options.scale_y);
    // A guest depth from -1 to 1 is halved and moved to the host's 0 to 1. Its near end is then
    // offset - scale and its far end lies 2 * scale further: 0.5 and 0.5 give 0 to 1.
    const bool z_from_zero = clipping.depth_from_zero();
    result.ndc_scale[2] = z_from_zero ? 1 : 0.5f;
    result.ndc_offset[2] = z_from_zero ? 0 : 0.5f;
    // Otherwise the range stays 0 to 1, since the host would clamp the shader's own depth to a
    // narrower one.
    if (!options.shader_writes_depth) {
      const float near = z_from_zero ? z_offset : z_offset - z_scale;
      result.z_min = Clamp01(near);
      result.z_max = Clamp01(near + (z_from_zero ? z_scale : 2 * z_scale));
      // Swapping the ends alone would mirror the depth, so z is mirrored too. For a range from 1
      // to 0, z 0.25 becomes 0.75, and the depth is 0.75 as before.
      if (!options.allow_reverse_depth && result.z_min > result.z_max) {
        std::swap(result.z_min, result.z_max);
        result.ndc_scale[2] = -result.ndc_scale[2];
        result.ndc_offset[2] = 1 - result.ndc_offset[2];
      }
    }
  }
  if (options.depth_control.tests_depth() && registers.Get<DepthInfo>().is_float()) {
    // Converting comes before halving, because the 20e4 encoding works on the guest's unhalved
    // values.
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

// Intersects the window's scissor with the screen's. An empty intersection gives a width or height
// of 0, not a negative number.
Scissor ScissorFor(const GuestRegisters& registers, bool clamp_to_surface_pitch) {
  const auto screen_start = registers.Get<ScreenScissorStart>();
  const auto screen_end = registers.Get<ScreenScissorEnd>();
  const auto window_start = registers.Get<WindowScissorStart>();
  const auto window_end = registers.Get<WindowScissorEnd>();
  Point start = {window_start.x(), window_start.y()}, end = {window_end.x(), window_end.y()};
  if (!window_start.is_on_screen()) {
    const auto offset = registers.Get<WindowOffset>();
    for (Point* corner : {&start, &end}) {
      corner->x += offset.x();
      corner->y += offset.y();
    }
  }
  // Never below 0, as the results are cast to unsigned.
  start = {std::max({start.x, screen_start.x(), 0}), std::max({start.y, screen_start.y(), 0})};
  end = {std::min(end.x, screen_end.x()), std::min(end.y, screen_end.y())};
  if (clamp_to_surface_pitch) {
    const int32_t pitch = static_cast<int32_t>(registers.Get<SurfaceInfo>().pitch());
    // The start is clamped too: with a pitch of 640, a scissor from 700 to 800 becomes left 640
    // and width 0.
    start.x = std::min(start.x, pitch);
    end.x = std::min(end.x, pitch);
  }
  return {static_cast<uint32_t>(start.x), static_cast<uint32_t>(start.y),
          static_cast<uint32_t>(std::max(end.x - start.x, 0)), static_cast<uint32_t>(std::max(end.y - start.y, 0))};
}

}  // namespace rex::graphics::draw_util
