// Achievements and the saved game.
#pragma once

#include "platform/title/achievements.h"
#include "platform/title/guest/frame.h"

namespace title {

void Unlock(Frame& frame, AchievementId id);
void NoteProgress(Frame& frame);  // in every frame of a song
void FinishSong(Frame& frame);
void LoadProgress(Frame& frame);

}  // namespace title
