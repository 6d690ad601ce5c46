// The cameras. Every picture on the screen is seen through one, the flat ones too: a wide screen shows more at the
// sides.
#pragma once

#include <cstddef>

#include "platform/title/game/matrix.h"
#include "platform/title/guest/frame.h"
#include "src/guest_functions.h"

namespace title {

struct View {
  U8 reserved_000[0x2B4];
  F32 near_z, far_z;
  F32 fov;  // 0 in views that are no picture of the stage
  U8 reserved_2C0[0x20];
  U32 special;  // not 0 where the picture's shape is fixed
  F32 projection[4][4];
};
static_assert(offsetof(View, near_z) == 692 && offsetof(View, fov) == 700 && offsetof(View, special) == 736);

struct StagePanel {  // what shows a song's stage
  U8 reserved[45];
  U8 visible;
};

// Sets the view up; `fov` is the vertical opening angle in degrees.
Matrix Projection(Frame& frame, View& view, float fov, float near_z, float far_z);

}  // namespace title

DECLARE_GUEST_FUNCTION(823FBD38);  // (view) sets its projection up
DECLARE_GUEST_FUNCTION(822AD318);  // (view, near, far, fov, width factor)
DECLARE_GUEST_FUNCTION(8260D008);  // (stage panel) once a frame
