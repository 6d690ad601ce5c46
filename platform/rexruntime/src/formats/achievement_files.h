// The files about a title's achievements: their list, written for launchers, and which of them are unlocked.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "rex/system/image_format.h"

namespace rex::formats {

// The list with its texts; icons are named as `icon_folder`/<id>.png.
std::string WriteAchievementList(const system::TitleImage& image, std::string_view icon_folder);

using Unlocks = std::map<uint32_t, int64_t>;                // FILETIME by id; 0: not known when
std::optional<Unlocks> ReadUnlocks(std::string_view toml);  // none when the text is no TOML
std::string WriteUnlocks(const Unlocks& unlocks);

}  // namespace rex::formats
