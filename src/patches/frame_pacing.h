// How often the game shows a picture, for everything that it counts in pictures.
#pragma once

namespace quor {

// In Hz. Follows the runtime's settings within a second. Any thread.
double PresentationRate();

// Rates up to this one are the console's 60.
constexpr double kConsoleRateLimit = 60.5;

}  // namespace quor
