/*
 * Starts the program on Windows and returns RunLauncher's result as the exit code.
 */
#include <windows.h>

#include "launcher/shell/entry.h"

int WINAPI wWinMain(HINSTANCE, HINSTANCE, PWSTR, int) { return launcher::RunLauncher(); }
