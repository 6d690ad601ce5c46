// What the projection of the main 3D view says of its camera.
#pragma once

#include <optional>

#include "velt_renderer/motion/camera_vote.h"

namespace velt_renderer {

// As ambient occlusion needs it: to turn the view's depth into positions before the camera.
struct ViewCamera {
  // A depth d from 0 to 1, over the viewport's depth range, lies depth_a / (depth_b - d) before the camera.
  float depth_a = 0, depth_b = 0;
  float tan_half_fov_x = 0, tan_half_fov_y = 0;
  float near_plane = 0, far_plane = 0;  // the largest float: there is none
  bool reversed = false;                // depth 0 is the far plane
};
// None for a matrix that is no plausible camera of a game: an orthographic one, for instance.
std::optional<ViewCamera> ViewFromProjection(const Matrix4& projection);

// As temporal upscaling and frame generation need it.
struct CameraPlanes {
  float near_plane = 0.1f, far_plane = 1000.0f;
  float vertical_fov = 1.0f;  // radians
};
std::optional<CameraPlanes> CameraFromProjection(const Matrix4& projection);

// The game's view hook gives its matrix for row vectors; here all are for column vectors.
Matrix4 MatrixFromRowVectors(const std::array<float, 16>& matrix);

}  // namespace velt_renderer
