// The program's entry: turns the command line into flags, runs the application that the program creates, and takes
// everything down in order.
#include <objbase.h>
#include <shellapi.h>
#include <windows.h>

#include <algorithm>
#include <string>
#include <vector>

#include "rex/cvar.h"
#include "rex/filesystem.h"
#include "rex/logging.h"
#include "rex/ui/app_context.h"

namespace {

std::vector<std::string> CommandLine() {
  int count = 0;
  wchar_t** words = CommandLineToArgvW(GetCommandLineW(), &count);
  std::vector<std::string> arguments;
  for (int index = 0; index < count; ++index) arguments.push_back(rex::path_to_utf8(words[index]));
  // The array and its strings are one block from CommandLineToArgvW, so a single LocalFree
  // releases them, after the words have been copied.
  LocalFree(words);
  return arguments;
}

std::map<std::string, std::string> NamePositionalValues(const std::vector<std::string>& names,
                                                        const std::vector<std::string>& values) {
  std::map<std::string, std::string> named;
  // Values are paired with names by position, up to the shorter list. Names {a, b} with the single
  // value {x} give only a = x, and surplus values are dropped.
  for (size_t index = 0; index < std::min(names.size(), values.size()); ++index) named[names[index]] = values[index];
  return named;
}

int RunApplication(rex::ui::WindowedAppContext& context, const std::vector<std::string>& positional,
                   const std::function<int()>& message_loop) {
  const std::unique_ptr<rex::ui::WindowedApp> app = rex::ui::GetAppCreator()(context);
  app->set_positional_values(NamePositionalValues(app->positional_options(), positional));
  // A failed start skips the message loop and gives exit code 1, but the clean-up below still
  // runs.
  const int exit_code = app->OnInitialize() ? message_loop() : 1;
  // Calls still queued for the UI thread may use the application, so they run before OnDestroy
  // takes its parts away.
  context.ExecutePendingFunctionsFromUIThread(false);
  app->OnDestroy();
  return exit_code;
}

}  // namespace

int WINAPI wWinMain(HINSTANCE, HINSTANCE, wchar_t*, int) {
  std::vector<std::string> arguments = CommandLine();
  std::vector<char*> pointers;
  // The pointers lead into the strings of `arguments`, which must not be changed or moved while
  // they are in use.
  for (std::string& argument : arguments) pointers.push_back(argument.data());
  const std::vector<std::string> positional = rex::cvar::Init(static_cast<int>(pointers.size()), pointers.data());
  rex::cvar::ApplyEnvironment();
  rex::InitLoggingEarly();

  int exit_code = 1;
  {
    // The inner block destroys the context before CoUninitialize is called.
    rex::ui::SDLWindowedAppContext context;
    if (!context.Initialize() || FAILED(CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED))) return 1;
    exit_code = RunApplication(context, positional, [&] { return context.RunMainMessageLoop(); });
  }
  CoUninitialize();
  return exit_code;
}
