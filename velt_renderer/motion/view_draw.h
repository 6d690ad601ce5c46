// What a draw has to do with the main 3D view. Only draws into targets of the game's output size do.
#pragma once

#include <cstdint>

namespace velt_renderer {

struct ViewDraw {
  enum class Phase : uint8_t {
    kNone,
    kOpen,
    kOver,  // what still tests the view's depth must lie where the view does
  };
  Phase phase = Phase::kNone;
  bool is_jittered = false;  // the view is drawn off its place, by parts of a host pixel
  float jitter_x = 0, jitter_y = 0;
  bool wants_camera = false;  // for ambient occlusion
  bool wants_motion = false;  // of objects that move on their own
  bool wants_vote = false;    // on the camera's motion
};

// What tells the view's first draw: the game marks it nowhere.
enum class ViewSign : uint8_t {
  kNone,
  kProjection,  // it looks through a perspective
  kTestsDepth,  // and tests depth
  kWritesDepth,
};

}  // namespace velt_renderer
