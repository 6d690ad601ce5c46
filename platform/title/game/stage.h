// The stage in 3D: a floor, speakers, a trophy that turns, beams of light and sparks, seen by a camera that wanders.
#pragma once

#include "platform/title/direct3d/device.h"
#include "platform/title/game/motion.h"
#include "platform/title/game/screen_effects.h"
#include "platform/title/game/views.h"
#include "platform/title/game/vocals.h"
#include "platform/title/guest/memory_map.h"

namespace title {

struct Stage {
  d3d::Buffer vertices, indices;
  d3d::Buffer spark_vertices[2];  // by turns: the GPU still reads the last picture's
  d3d::Query query;               // how much of the trophy is seen
  U32 query_runs;
  StagePanel panel;
  View view;
  Motion motion;
  ScreenEffects effects;
  Vocals vocals;
  U32 drawn_once;
};

inline Stage& StageOf(uint8_t* base) { return At<Stage>(base, kStage); }

void CreateStage(Frame& frame);
// The stage's picture, with the effects of its look. `time` in milliseconds moves camera and lights.
void DrawStage(Frame& frame, float time, float light);

}  // namespace title

DECLARE_GUEST_FUNCTION(823EA900);  // the stage's picture is finished: keeps it for the effects
