// The names of the functions in a program or library for Windows, as the linker leaves them in its file. Debuggers want
// far more, which is not shipped; for a crash's stack the names are enough.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace files {

// The function that an address lies in, counted from the module's beginning in memory. Empty where the file has none.
std::string FunctionAt(std::string_view module_file, uint64_t address);

}  // namespace files
