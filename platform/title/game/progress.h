// Achievements, the saved game, and what the player has on of downloadable content.
#pragma once

#include "platform/title/achievements.h"
#include "platform/title/guest/frame.h"

namespace title {

void Unlock(Frame& frame, AchievementId id);
void NoteProgress(Frame& frame);  // in every frame of a song
void FinishSong(Frame& frame);
void LoadProgress(Frame& frame);
void FindContent(Frame& frame);

}  // namespace title
