// Says a word once Wine's desktop is there, and keeps it until the end.
//
// Wine closes the desktop one second after its last program. One that starts at that very moment finds no display: its
// windows stay unseen, and Vulkan can't be started.
#include <windows.h>

#include <cstdio>

int main() {
  GetDesktopWindow();
  std::puts("ready");
  std::fflush(stdout);
  Sleep(INFINITE);
}
