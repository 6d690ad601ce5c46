// run_program PROGRAM ARGUMENTS...: waits for a Windows program, takes it along when it is ended itself, and gives its
// exit code.
//
// On a busy machine graphics drivers need more than a second to let a program go. Wine then ends its Linux process by
// force, and whoever waits for that one never hears the exit code. This program is gone at once. It is started by
// run_program.sh. Who wants to know when it has begun names a file in QUOR_WAITING, which it removes.
#include <windows.h>

#include <cstdio>
#include <string>

int main() {
  if (const wchar_t* waiting = _wgetenv(L"QUOR_WAITING")) DeleteFileW(waiting);
  std::wstring command = GetCommandLineW();
  const size_t own_name = command.starts_with(L'"') ? command.find(L'"', 1) + 1 : command.find(L' ');
  command.erase(0, command.find_first_not_of(L' ', own_name));

  const HANDLE job = CreateJobObjectW(nullptr, nullptr);
  JOBOBJECT_EXTENDED_LIMIT_INFORMATION limits{};
  limits.BasicLimitInformation.LimitFlags = JOB_OBJECT_LIMIT_KILL_ON_JOB_CLOSE | JOB_OBJECT_LIMIT_SILENT_BREAKAWAY_OK;
  SetInformationJobObject(job, JobObjectExtendedLimitInformation, &limits, sizeof limits);

  STARTUPINFOW startup{};
  startup.cb = sizeof startup;
  startup.dwFlags = STARTF_USESTDHANDLES;
  startup.hStdInput = GetStdHandle(STD_INPUT_HANDLE);
  startup.hStdOutput = GetStdHandle(STD_OUTPUT_HANDLE);
  startup.hStdError = GetStdHandle(STD_ERROR_HANDLE);
  PROCESS_INFORMATION process{};
  if (!CreateProcessW(nullptr, command.data(), nullptr, nullptr, TRUE, CREATE_SUSPENDED | DETACHED_PROCESS, nullptr,
                      nullptr, &startup, &process)) {
    std::fprintf(stderr, "%ls can't be started: error %lu\n", command.c_str(), GetLastError());
    return 127;
  }
  AssignProcessToJobObject(job, process.hProcess);
  ResumeThread(process.hThread);
  WaitForSingleObject(process.hProcess, INFINITE);
  DWORD code = 1;
  GetExitCodeProcess(process.hProcess, &code);
  TerminateProcess(GetCurrentProcess(), code);
}
