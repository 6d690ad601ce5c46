/*
 * Sets up a view's projection in guest memory and hands it back as a host matrix. Projection
 * stores the distances and the angle, then calls 823FBD38, which lets the widescreen hook change
 * the width factor and passes everything to 822AD318 to compute and store the matrix.
 */
#include "platform/title/game/views.h"

#include <algorithm>

#include "platform/title/counters.h"

using namespace title;

namespace {
constexpr double kWidthFactor = 9.0 / 16.0;
}

GUEST_FUNCTION(823FBD38) {
  Frame frame(context, base);
  context.r31.u64 = context.r3.u32;
  const View& view = At<View>(base, context.r31.u32);
  double f31 = kWidthFactor;
  WidescreenViewHook(context.r31, f31);
  frame.Call(sub_822AD318, context.r31.u32, static_cast<double>(view.near_z), static_cast<double>(view.far_z),
             static_cast<double>(view.fov), f31);
  // Recorded relative to a 16:9 picture: 1 when the hook leaves the factor alone, 0.8 when it
  // makes it 0.45.
  CountersOf(base).view_width_factor = static_cast<float>(f31 / kWidthFactor);
}

GUEST_FUNCTION(822AD318) {
  View& view = At<View>(base, context.r3.u32);
  // The floating-point arguments arrive as near, far, angle and width factor in f1 to f4, while
  // Perspective wants the last two first.
  const Matrix projection = Perspective(static_cast<float>(context.f[3]), static_cast<float>(context.f[4]),
                                        static_cast<float>(context.f[1]), static_cast<float>(context.f[2]));
  for (size_t i = 0; i < 4; ++i) std::copy(projection.rows[i].begin(), projection.rows[i].end(), view.projection[i]);
}

GUEST_FUNCTION(8260D008) {
  if (At<StagePanel>(base, context.r3.u32).visible) CountersOf(base).song_frames += 1;
}

Matrix title::Projection(Frame& frame, View& view, float fov, float near_z, float far_z) {
  view.near_z = near_z;
  view.far_z = far_z;
  view.fov = fov;
  frame.Call(sub_823FBD38, AddressOf(frame.base, &view));
  Matrix projection;
  for (size_t i = 0; i < 4; ++i)
    std::copy(std::begin(view.projection[i]), std::end(view.projection[i]), projection.rows[i].begin());
  return projection;
}
