// Names that packages, discs and saves bring along.
#pragma once

#include <string_view>

namespace files {

// Whether a name from outside may become the name of one file or folder of this machine.
bool IsFileName(std::string_view name);

}  // namespace files
