// Says a word once Wine's desktop is there, and keeps it until the end.
//
// Otherwise Wine closes the desktop one second after its last program, and the next one waits until it is there again.
#include <windows.h>

#include <cstdio>

int main() {
  GetDesktopWindow();
  std::puts("ready");
  std::fflush(stdout);
  Sleep(INFINITE);
}
