#pragma once

#include <filesystem>
#include <string>

namespace launcher {

// In lower-case hexadecimal digits; "" when the file can't be read.
std::string Sha256OfFile(const std::filesystem::path& file);

}  // namespace launcher
