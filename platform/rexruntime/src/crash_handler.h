// A crash is written to the log with its stack and ends the program with a code that is not 0. Nothing may hide it.
#pragma once

#include <string_view>

namespace rex {

void InstallCrashHandler();
[[noreturn]] void EndProgramAfterFault(std::string_view what);

// Of a program that ends before it has a log file: writes its lines to one of their own.
void KeepEarlyLines();

}  // namespace rex
