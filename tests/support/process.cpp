/*
 * Runs a program to its end or its time limit and collects what it prints through a pipe. A second
 * thread empties the pipe while this one waits for the process. The result is complete only once
 * both are done.
 */
#include "tests/support/process.h"

#include <windows.h>

#include <thread>

ProcessResult RunProcess(const std::filesystem::path& program, const std::wstring& arguments,
                         const std::filesystem::path& working_folder, std::chrono::milliseconds time_limit) {
  SECURITY_ATTRIBUTES inherit{sizeof inherit, nullptr, TRUE};
  HANDLE read_end = nullptr;
  HANDLE write_end = nullptr;
  if (!CreatePipe(&read_end, &write_end, &inherit, 0)) return {};
  // Both ends were made inheritable, but the program should get only the one it writes to.
  SetHandleInformation(read_end, HANDLE_FLAG_INHERIT, 0);

  STARTUPINFOW start{};
  start.cb = sizeof start;
  start.dwFlags = STARTF_USESTDHANDLES;
  start.hStdOutput = start.hStdError = write_end;
  // CreateProcessW may write to the command line, so it needs a string of its own.
  std::wstring command = L"\"" + program.wstring() + L"\" " + arguments;
  PROCESS_INFORMATION process{};
  const bool started =
      CreateProcessW(program.c_str(), command.data(), nullptr, nullptr, TRUE, CREATE_NO_WINDOW, nullptr,
                     working_folder.empty() ? nullptr : working_folder.c_str(), &start, &process);
  // While this copy is open, the reader would never see the end of the output.
  CloseHandle(write_end);
  ProcessResult result;
  if (started) {
    // Without it, a program that prints more than the pipe holds would block until the time limit.
    std::thread reader([&] {
      char block[4096];
      DWORD size = 0;
      while (ReadFile(read_end, block, sizeof block, &size, nullptr) && size) result.output.append(block, size);
    });
    if (WaitForSingleObject(process.hProcess, static_cast<DWORD>(time_limit.count())) == WAIT_OBJECT_0) {
      DWORD code = 0;
      GetExitCodeProcess(process.hProcess, &code);
      result.exit_code = code;
    } else {
      TerminateProcess(process.hProcess, 1);
    }
    // The reader ends when the last holder of the write end is gone, which includes children that
    // inherited it.
    reader.join();
    CloseHandle(process.hThread);
    CloseHandle(process.hProcess);
  }
  CloseHandle(read_end);
  return result;
}
