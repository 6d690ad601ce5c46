// The stage as the game shows it, but for a moment that stands still.
#include "platform/title/game/stage.h"

#include "platform/title/game/gallery/pages.h"

namespace title::gallery {
namespace {

void Draw(Frame& frame) {
  constexpr float kMoment = 4000;  // milliseconds
  ChooseLook(frame.base, StageOf(frame.base).effects, 0);
  DrawStage(frame, kMoment, 1);
}

}  // namespace

const Page kStagePage = {"STAGE", Draw};

}  // namespace title::gallery
