// The entry of every Windows test program. It ends its process itself, after the program's own static objects are gone:
// otherwise Wine stops a thread that is just ending while this holds a lock, and the system's libraries, which say
// goodbye last, wait for that lock for ever. It removes the file that says it runs (see run_program.sh).
#include <gtest/gtest.h>
#include <windows.h>

#include <cstdio>
#include <cstdlib>

namespace {

int exit_code = 1;

void EndProcess() {
  std::fflush(nullptr);
  if (const wchar_t* running = _wgetenv(L"QUOR_RUNNING")) DeleteFileW(running);
  TerminateProcess(GetCurrentProcess(), static_cast<UINT>(exit_code));
}

// Registered before any other static object is made, so it comes after the last of them.
struct EndLast {
  EndLast() { std::atexit(EndProcess); }
};
__attribute__((init_priority(102))) EndLast end_last;

}  // namespace

int main(int count, char** arguments) {
  testing::InitGoogleTest(&count, arguments);
  return exit_code = RUN_ALL_TESTS();
}
