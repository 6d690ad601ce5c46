// Where primitives come to lie, and which of their faces and pixels are drawn.
#pragma once

#include "graphics/registers/register_value.h"

namespace rex::graphics {

// What a face is drawn as.
enum PolygonFill : uint32_t { kFillsPoints = 0, kFillsLines = 1, kFillsTriangles = 2 };

struct FaceControl : RegisterValue<PA_SU_SC_MODE_CNTL> {
  using RegisterValue::RegisterValue;
  constexpr bool culls_front() const { return Bit(0); }
  constexpr bool culls_back() const { return Bit(1); }
  constexpr bool front_is_clockwise() const { return Bit(2); }
  constexpr bool has_fills() const { return Bits(3, 2) == 1; }  // else all are triangles
  constexpr PolygonFill front_fill() const { return static_cast<PolygonFill>(Bits(5, 3)); }
  constexpr PolygonFill back_fill() const { return static_cast<PolygonFill>(Bits(8, 3)); }
  constexpr bool offsets_front() const { return Bit(11); }
  constexpr bool offsets_back() const { return Bit(12); }
  constexpr bool offsets_points_and_lines() const { return Bit(13); }
  constexpr bool moves_vertices_with_window() const { return Bit(16); }
  constexpr bool has_reset_index() const { return Bit(21); }
};

struct ClipControl : RegisterValue<PA_CL_CLIP_CNTL> {
  using RegisterValue::RegisterValue;
  constexpr uint32_t point_clip_mode() const { return Bits(14, 2); }
  constexpr bool clipping_off() const { return Bit(16); }
  constexpr bool depth_from_zero() const { return Bit(19); }  // else from -1
};

// Which parts of the viewport's transform apply, and what the vertex shader's positions already are.
struct ViewportControl : RegisterValue<PA_CL_VTE_CNTL> {
  using RegisterValue::RegisterValue;
  constexpr bool scales_x() const { return Bit(0); }
  constexpr bool offsets_x() const { return Bit(1); }
  constexpr bool scales_y() const { return Bit(2); }
  constexpr bool offsets_y() const { return Bit(3); }
  constexpr bool scales_z() const { return Bit(4); }
  constexpr bool offsets_z() const { return Bit(5); }
  constexpr bool has_xy_times_w() const { return Bit(8); }
  constexpr bool has_z_times_w() const { return Bit(9); }
  constexpr bool has_w() const { return Bit(10); }  // else 1 / w
};

struct VertexControl : RegisterValue<PA_SU_VTX_CNTL> {
  using RegisterValue::RegisterValue;
  constexpr bool has_pixel_centers() const { return Bit(0); }  // at whole numbers and a half, as the host
};

// Half the size in units of 1/16 pixel, so a diameter in units of 1/8.
struct PointSize : RegisterValue<PA_SU_POINT_SIZE> {
  using RegisterValue::RegisterValue;
  constexpr float height() const { return static_cast<float>(Bits(0, 16)) / 8; }
  constexpr float width() const { return static_cast<float>(Bits(16, 16)) / 8; }
};
struct PointSizeLimits : RegisterValue<PA_SU_POINT_MINMAX> {
  using RegisterValue::RegisterValue;
  constexpr float smallest() const { return static_cast<float>(Bits(0, 16)) / 8; }
  constexpr float largest() const { return static_cast<float>(Bits(16, 16)) / 8; }
};

}  // namespace rex::graphics
