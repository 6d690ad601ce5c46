// A crash is written to the log with its stack and ends the program with a code that is not 0. Nothing may hide it.
#pragma once

#include <string_view>

namespace rex {

void InstallCrashHandler();
[[noreturn]] void EndProgramAfterFault(std::string_view what);

}  // namespace rex
