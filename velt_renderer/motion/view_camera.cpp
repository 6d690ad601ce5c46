/*
 * Derives near and far planes, field of view and the depth formula from a projection, even one
 * with the view's rotation and translation multiplied in. That works because depth is a multiple
 * of w plus a constant, and because rotation leaves the lengths of the rows alone.
 * ViewFromProjection checks more strictly but accepts a far plane at infinity, while
 * CameraFromProjection needs a finite one. MatrixFromRowVectors brings matrices of the other
 * convention into the form that both expect.
 */
#include "velt_renderer/motion/view_camera.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace velt_renderer {
namespace {

constexpr double kTiny = 1e-12;

double Dot(const double* a, const double* b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }

// What depth and distance have to do with each other: depth = ratio + offset / distance.
struct DepthMapping {
  double ratio, offset;
};
DepthMapping MappingOf(const double* depth, const double* w) {
  // For planes at 1 and 5, depth is (0, 0, 1.25, -1.25) and w is (0, 0, 1, 0): the ratio is 1.25
  // and the offset -1.25. Depth is then 0 at distance 1 and 1 at distance 5.
  const double ratio = Dot(depth, w) / Dot(w, w);
  return {ratio, depth[3] - w[3] * ratio};
}

}  // namespace

std::optional<ViewCamera> ViewFromProjection(const Matrix4& projection) {
  const double *const x = &projection[0], *const y = &projection[4], *const depth = &projection[8],
                      *const w = &projection[12];
  const double w_squared = Dot(w, w);
  if (!(w_squared > kTiny && Dot(x, x) > kTiny && Dot(y, y) > kTiny)) return std::nullopt;
  const auto [ratio, offset] = MappingOf(depth, w);
  if (!std::isfinite(ratio) || !std::isfinite(offset) || std::abs(offset) < kTiny) return std::nullopt;
  // What is left of depth after taking out its share of w has to vanish, or depth would not depend
  // on distance alone.
  const double rest[] = {depth[0] - ratio * w[0], depth[1] - ratio * w[1], depth[2] - ratio * w[2]};
  if (!(Dot(rest, rest) <= 1e-6 * std::max(kTiny, Dot(depth, depth)))) return std::nullopt;

  const auto distance = [](double numerator, double divisor) {
    return std::abs(divisor) < kTiny ? std::numeric_limits<double>::infinity() : numerator / divisor;
  };
  // Solves the mapping for depths 0 and 1. With ratio 1.25 and offset -1.25 that gives 1.25 / 1.25
  // = 1 and -1.25 / -0.25 = 5. A divisor near zero means that this depth is only reached at
  // infinity.
  const double at_0 = distance(-offset, ratio), at_1 = distance(offset, 1 - ratio);
  const double near_plane = std::min(at_0, at_1), far_plane = std::max(at_0, at_1);
  const double tan_x = std::sqrt(w_squared / Dot(x, x)), tan_y = std::sqrt(w_squared / Dot(y, y));
  // The limits on tan_y allow vertical fields of view from about 5 to 170 degrees.
  const bool is_plausible = near_plane >= 1e-4 && far_plane >= 1 && far_plane >= 4 * near_plane && tan_y >= 0.04 &&
                            tan_y <= 11.4 && tan_x >= 0.25 * tan_y && tan_x <= 8 * tan_y;
  if (!is_plausible) return std::nullopt;

  // Infinity is stored as the largest float, which ViewCamera takes to mean that there is no far
  // plane.
  constexpr double kFarthest = std::numeric_limits<float>::max();
  return ViewCamera{.depth_a = static_cast<float>(-offset),
                    .depth_b = static_cast<float>(ratio),
                    .tan_half_fov_x = static_cast<float>(tan_x),
                    .tan_half_fov_y = static_cast<float>(tan_y),
                    .near_plane = static_cast<float>(near_plane),
                    .far_plane = static_cast<float>(std::min(far_plane, kFarthest)),
                    .reversed = at_1 < at_0};
}

std::optional<CameraPlanes> CameraFromProjection(const Matrix4& projection) {
  constexpr double kSmallestDivisor = 1e-9;
  const double *const y = &projection[4], *const depth = &projection[8], *const w = &projection[12];
  const double w_squared = Dot(w, w), y_squared = Dot(y, y);
  if (!(w_squared >= kTiny && y_squared >= kTiny)) return std::nullopt;
  const auto [ratio, offset] = MappingOf(depth, w);
  // A ratio of 0 or 1 puts one of the planes at infinity, which CameraPlanes has no value for.
  if (!(std::abs(ratio) >= kSmallestDivisor && std::abs(1 - ratio) >= kSmallestDivisor)) return std::nullopt;
  const auto [near_plane, far_plane] = std::minmax({offset / (1 - ratio), -offset / ratio});
  if (!(near_plane > 0 && near_plane < far_plane && std::isfinite(far_plane))) return std::nullopt;
  // The root is the tangent of half the angle: rows of equal length give 1, and so 90 degrees,
  // about 1.57 radians.
  return CameraPlanes{static_cast<float>(near_plane), static_cast<float>(far_plane),
                      static_cast<float>(2 * std::atan(std::sqrt(w_squared / y_squared)))};
}

Matrix4 MatrixFromRowVectors(const std::array<float, 16>& matrix) {
  Matrix4 result;
  for (int row = 0; row < 4; ++row) {
    // Transposes, since a row vector times a matrix equals the transposed matrix times the column
    // vector.
    for (int column = 0; column < 4; ++column) result[4 * column + row] = matrix[4 * row + column];
  }
  return result;
}

}  // namespace velt_renderer
