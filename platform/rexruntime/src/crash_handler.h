// A crash is written to the log with its stack and ends the program with a code that is not 0. Nothing may hide it.
#pragma once

#include <string_view>

namespace rex {

void InstallCrashHandler();
[[noreturn]] void EndProgramAfterFault(std::string_view what);

// Of a program that ends before it has a log file: writes its lines to one of their own.
void KeepEarlyLines();

// Of a program that can't log any more: needs neither the heap nor the log's locks.
void WriteLastLine(std::string_view line);

}  // namespace rex
