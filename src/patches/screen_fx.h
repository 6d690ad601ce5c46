// Which of the venues' screen effects the game draws.
#pragma once

namespace quor {

// Whether the looks of old films keep their frame rate.
bool KeepsFilmRate();

}  // namespace quor
