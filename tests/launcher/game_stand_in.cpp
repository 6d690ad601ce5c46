// Takes the place of the game program, and of a newer launcher, in tests of the launcher: it writes down how it was
// started and does what its arguments say.
//   --window=real|tool|owned|none  --window_after=MS  --run_for=MS (once the window shows)  --exit_code=N  --grandchild
#include <windows.h>

#include <cstdio>
#include <cwchar>
#include <string>

namespace {

std::wstring Argument(const wchar_t* name, const wchar_t* otherwise) {
  const wchar_t* found = wcsstr(GetCommandLineW(), name);
  if (!found) return otherwise;
  found += wcslen(name);
  return std::wstring(found, wcscspn(found, L" "));
}

DWORD Number(const wchar_t* name) { return wcstoul(Argument(name, L"0").c_str(), nullptr, 0); }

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
  const HWND owner = kind == L"owned" ? CreateWindowExW(0, L"Static", L"hidden", WS_POPUP, 0, 0, 1, 1, nullptr, nullptr, nullptr, nullptr)
                                      : nullptr;
  CreateWindowExW(kind == L"tool" ? WS_EX_TOOLWINDOW : 0, L"Static", L"Stand-in game", WS_POPUP | WS_VISIBLE, 0, 0, 400, 300, owner,
                  nullptr, nullptr, nullptr);
}

void RunFor(DWORD time) {
  const ULONGLONG end = GetTickCount64() + time;
  for (ULONGLONG now; (now = GetTickCount64()) < end;) {
    MsgWaitForMultipleObjects(0, nullptr, FALSE, static_cast<DWORD>(end - now), QS_ALLINPUT);
    for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) DispatchMessageW(&message);
  }
}

// Writes a file after three seconds, unless somebody sees to its end before.
void StartGrandchild() {
  wchar_t program[MAX_PATH];
  GetModuleFileNameW(nullptr, program, MAX_PATH);
  wchar_t command[] = L"stand_in --outlive";
  STARTUPINFOW startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION process;
  CreateProcessW(program, command, nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup, &process);
}

}  // namespace

int WINAPI wWinMain(HINSTANCE, HINSTANCE, PWSTR, int) {
  if (wcsstr(GetCommandLineW(), L"--outlive")) {
    RunFor(3000);
    return fclose(_wfopen(L"outlived.txt", L"wb"));
  }
  WriteDown();
  if (wcsstr(GetCommandLineW(), L"--grandchild")) StartGrandchild();
  RunFor(Number(L"--window_after="));
  ShowWindowOfKind(Argument(L"--window=", L"none"));
  RunFor(Number(L"--run_for="));
  TerminateProcess(GetCurrentProcess(), Number(L"--exit_code="));
}
