/*
 * Checks that planes, angles and depth direction can be read back from a projection matrix.
 * Projection builds matrices from known Planes, and the tests compare what the two readers find
 * with what went in. A matrix that is no plausible perspective must give an empty optional.
 */
#include "velt_renderer/motion/view_camera.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace velt_renderer {
namespace {

constexpr double kInfinity = std::numeric_limits<double>::infinity();

struct Planes {
  double near_plane, far_plane;
  double tan_y = 1, aspect = 16.0 / 9;
  bool reversed = false;
};

Matrix4 Projection(const Planes& planes) {
  // Depth is ratio + offset / z: 0 at the near plane and 1 at the far one. Infinity over infinity
  // is not a number, so an infinite far plane takes the limit 1. Reversing gives 1 - depth.
  double ratio = std::isinf(planes.far_plane) ? 1 : planes.far_plane / (planes.far_plane - planes.near_plane);
  double offset = -planes.near_plane * ratio;
  if (planes.reversed) {
    ratio = 1 - ratio;
    offset = -offset;
  }
  return {1 / planes.tan_y / planes.aspect, 0, 0, 0, 0, 1 / planes.tan_y, 0, 0, 0, 0, ratio, offset, 0, 0, 1, 0};
}

TEST(ViewCamera, IsReadFromAProjection) {
  for (const Planes& planes : {Planes{0.1, 1000}, Planes{0.1, 1000, 0.5, 4.0 / 3, true}, Planes{0.1, kInfinity},
                               Planes{0.1, kInfinity, 1, 1, true}}) {
    const std::optional<ViewCamera> camera = ViewFromProjection(Projection(planes));
    ASSERT_TRUE(camera);
    EXPECT_NEAR(camera->near_plane, planes.near_plane, 1e-6);
    EXPECT_FLOAT_EQ(camera->far_plane, std::min<double>(planes.far_plane, std::numeric_limits<float>::max()));
    EXPECT_NEAR(camera->tan_half_fov_y, planes.tan_y, 1e-6);
    EXPECT_NEAR(camera->tan_half_fov_x, planes.tan_y * planes.aspect, 1e-6);
    EXPECT_EQ(camera->reversed, planes.reversed);
    // The distance at depth d is depth_a / (depth_b - d), and the near plane has depth 0, or 1
    // when reversed.
    EXPECT_NEAR(camera->depth_a / (camera->depth_b - (planes.reversed ? 1 : 0)), planes.near_plane, 1e-6);
  }
}

TEST(ViewCamera, RefusesWhatNoGameLooksThrough) {
  Matrix4 orthographic = Projection({0.1, 1000});
  orthographic[14] = 0;
  orthographic[15] = 1;
  EXPECT_FALSE(ViewFromProjection(orthographic));
  // In turn: a far plane at three times the near one, a far plane closer than 1, a field of view
  // of about 170 degrees, and a picture nine times as wide as high.
  for (const Planes& planes : {Planes{1, 3}, Planes{0.1, 0.9}, Planes{0.1, 1000, 12}, Planes{0.1, 1000, 1, 9}}) {
    EXPECT_FALSE(ViewFromProjection(Projection(planes)));
  }
}

TEST(ViewCamera, GivesTemporalPassesTheirPlanes) {
  Matrix4 matrix = Projection({0.1, 1000});
  const std::optional<CameraPlanes> camera = CameraFromProjection(matrix);
  ASSERT_TRUE(camera);
  EXPECT_NEAR(camera->near_plane, 0.1, 1e-6);
  EXPECT_NEAR(camera->far_plane, 1000, 0.01);
  EXPECT_NEAR(camera->vertical_fov, std::acos(0.0), 1e-6);

  // As the game's view hook gives it.
  std::array<float, 16> rows;
  // Transposed, so the offset moves from place 11 to place 14.
  for (int i = 0; i < 16; ++i) rows[i] = static_cast<float>(matrix[i % 4 * 4 + i / 4]);
  // As a float, 1.0001 can be off by 6e-8. The far plane comes from its distance to 1, about 1e-4,
  // so the error may reach 0.6 in 1000.
  EXPECT_NEAR(CameraFromProjection(MatrixFromRowVectors(rows)).value_or(CameraPlanes{}).far_plane, 1000, 1);

  matrix[14] = 0;  // no perspective
  EXPECT_FALSE(CameraFromProjection(matrix));
}

}  // namespace
}  // namespace velt_renderer
