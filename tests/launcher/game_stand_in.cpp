// Takes the place of the game program, and of a newer launcher, in tests of the launcher: it writes down how it was
// started and does what its arguments say.
//   --window=real|tool|owned|none  --window_waits (until there is a file "show")  --exit_code=N  --grandchild
//   --runs (until there is a file "end")  --compiles (its pipelines, until there is a file "compiled")
#include <windows.h>

#include <io.h>

#include <cstdio>
#include <cwchar>
#include <string>

namespace {

std::wstring Argument(const wchar_t* name, const wchar_t* otherwise) {
  const wchar_t* found = wcsstr(GetCommandLineW(), name);
  if (!found) return otherwise;
  found += wcslen(name);
  return std::wstring(found, wcscspn(found, L" \""));
}

DWORD Number(const wchar_t* name) { return wcstoul(Argument(name, L"0").c_str(), nullptr, 0); }

// What the game's tool mode reports when it has compiled everything.
void ReportPipelines(const std::wstring& progress) {
  if (FILE* file = _wfopen(progress.c_str(), L"wb")) {
    fputs("done 10 10\n", file);
    fclose(file);
  }
}

// One line for each start, in the working folder.
void WriteDown() {
  wchar_t folder[MAX_PATH];
  GetCurrentDirectoryW(MAX_PATH, folder);
  if (FILE* file = _wfopen(L"starts.txt", L"ab")) {
    fprintf(file, "%ls | %ls\n", GetCommandLineW(), folder);
    fclose(file);
  }
}

void ShowWindowOfKind(const std::wstring& kind) {
  if (kind == L"none") return;
  const HWND owner = kind == L"owned" ? CreateWindowExW(0, L"Static", L"hidden", WS_POPUP, 0, 0, 1, 1, nullptr, nullptr,
                                                        nullptr, nullptr)
                                      : nullptr;
  CreateWindowExW(kind == L"tool" ? WS_EX_TOOLWINDOW : 0, L"Static", L"Stand-in game", WS_POPUP | WS_VISIBLE, 0, 0, 400,
                  300, owner, nullptr, nullptr, nullptr);
}

void RunUntilThereIs(const wchar_t* file) {
  while (_waccess(file, 0) != 0) {
    MsgWaitForMultipleObjects(0, nullptr, FALSE, 50, QS_ALLINPUT);
    for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) DispatchMessageW(&message);
  }
}

// Lets a file grow for as long as it lives: until it is ended, or there is a file "die".
void StartGrandchild() {
  wchar_t program[MAX_PATH];
  GetModuleFileNameW(nullptr, program, MAX_PATH);
  wchar_t command[] = L"stand_in --live";
  STARTUPINFOW startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION process;
  CreateProcessW(program, command, nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup, &process);
}

[[noreturn]] void LiveOn() {
  FILE* file = _wfopen(L"life.txt", L"ab");
  while (_waccess(L"die", 0) != 0) {
    fputc('.', file);
    fflush(file);
    Sleep(50);
  }
  ExitProcess(0);
}

}  // namespace

int WINAPI wWinMain(HINSTANCE, HINSTANCE, PWSTR, int) {
  if (wcsstr(GetCommandLineW(), L"--achievements_cache_only=true")) return 0;
  if (const std::wstring progress = Argument(L"--velt_renderer_prepare_pipelines=", L""); !progress.empty()) {
    if (wcsstr(GetCommandLineW(), L"--compiles")) RunUntilThereIs(L"compiled");
    ReportPipelines(progress);
    return 0;
  }
  if (wcsstr(GetCommandLineW(), L"--live")) LiveOn();
  WriteDown();
  if (wcsstr(GetCommandLineW(), L"--window_waits")) RunUntilThereIs(L"show");
  if (wcsstr(GetCommandLineW(), L"--grandchild")) StartGrandchild();
  ShowWindowOfKind(Argument(L"--window=", L"none"));
  if (wcsstr(GetCommandLineW(), L"--runs")) RunUntilThereIs(L"end");
  TerminateProcess(GetCurrentProcess(), Number(L"--exit_code="));
}
