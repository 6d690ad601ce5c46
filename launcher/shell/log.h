// The launcher's log file, one numbered file for each run, and the text conversions that its callers need.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "files/texts.h"

namespace launcher {

// Opens this run's log, beside the launcher or else in the user's documents, removes the oldest ones, and leaves a dump
// beside it when the program crashes. Nothing is logged before; nothing at all when neither folder can be written.
void StartLogging(const std::wstring& exe_folder);

// One line, with time and thread; UTF-8, from any thread. It is on disk when the call returns.
[[gnu::format(gnu_printf, 1, 2)]] void Log(const char* format, ...);

uint32_t LogNumber();
// A minidump of this process beside the log, "launcher_032_stall.dmp" for the kind "stall".
bool WriteDump(const char* kind);

using files::FromUtf8;
using files::ToUtf8;

}  // namespace launcher
