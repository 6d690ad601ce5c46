// What the launcher says about releases: their notes, their dates, and the history in the information sheet.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "imgui.h"

namespace launcher {

struct App;
struct Release;

// Returns the height; without `draw` it only measures.
float DrawReleaseNotes(std::string_view notes, ImVec2 position, float width, bool draw);

std::string PublicationDate(const Release& release, int32_t language);
std::string LastUpdateCheckText(const App& app);  // date and time

}  // namespace launcher
