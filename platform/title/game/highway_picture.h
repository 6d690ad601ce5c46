// Draws the note highway over the stage.
#pragma once

#include "platform/title/game/song.h"

namespace title {

void DrawHighway(Frame& frame, Song& song);

}  // namespace title
