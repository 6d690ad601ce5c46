// Which of the configuration files has the last word.
#pragma once

#include <filesystem>
#include <string_view>

namespace rex::cvar {

// The file read after this one that sets the flag too, and so wins at the next start. Empty where none does.
std::filesystem::path LaterConfigFile(const std::filesystem::path& file, std::string_view flag);

}  // namespace rex::cvar
