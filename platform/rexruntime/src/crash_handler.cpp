#include "crash_handler.h"

#include <windows.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <exception>
#include <string>

#include "files/files.h"
#include "files/function_names.h"
#include "rex/filesystem.h"
#include "rex/input/input_system.h"
#include "rex/logging.h"
#include "rex/system/kernel_state.h"

namespace rex {
namespace {

constexpr UINT kExitCode = 99;
constexpr int kMostFrames = 60;
constexpr DWORD kLongestWriting = 20000;  // milliseconds

struct Fault {
  const EXCEPTION_RECORD* exception = nullptr;  // none: `what` tells it
  std::string_view what;
  const CONTEXT* context = nullptr;
};

template <typename... Arguments>
void LogLine(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  log::Write(spdlog::level::critical, text, std::forward<Arguments>(arguments)...);
}

// Most of a stack lies in one module, and a translated game's file takes seconds to read.
struct ModuleFile {
  HMODULE module = nullptr;
  std::string bytes;
};

std::string DescribeFrame(uint64_t address, bool is_return_address, ModuleFile& last_file) {
  HMODULE module = nullptr;
  wchar_t file[MAX_PATH] = L"?";
  GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS | GET_MODULE_HANDLE_EX_FLAG_UNCHANGED_REFCOUNT,
                     reinterpret_cast<LPCWSTR>(address), &module);
  if (module) GetModuleFileNameW(module, file, MAX_PATH);
  const std::filesystem::path path(file);
  const uint64_t base = reinterpret_cast<uint64_t>(module);
  std::string text = fmt::format("{}+0x{:x}", path_to_utf8(path.filename()), address - base);
  if (!module) return text;
  if (last_file.module != module) {
    last_file.module = module;
    files::ReadWhole(path, last_file.bytes);
  }
  const std::string function = files::FunctionAt(last_file.bytes, address - base - is_return_address);
  if (!function.empty()) text += " " + function;
  return text;
}

void ReturnToCaller(CONTEXT& context) {
  DWORD64 base = 0;
  if (auto* function = RtlLookupFunctionEntry(context.Rip, &base, nullptr)) {
    void* handler_data = nullptr;
    DWORD64 frame = 0;
    RtlVirtualUnwind(UNW_FLAG_NHANDLER, base, context.Rip, function, &context, &handler_data, &frame, nullptr);
  } else {  // a leaf function, or a call of nothing
    context.Rip = *reinterpret_cast<DWORD64*>(context.Rsp);
    context.Rsp += 8;
  }
}

void LogStack(CONTEXT context) {
  // Elsewhere an address of zero ends the stack; at its start, a null pointer was called.
  const bool has_called_null = context.Rip == 0;
  if (has_called_null) ReturnToCaller(context);
  ModuleFile last_file;
  for (int index = 0; index < kMostFrames && context.Rip; ++index) {
    LogLine("#{} {}", index, DescribeFrame(context.Rip, index > 0 || has_called_null, last_file));
    ReturnToCaller(context);
  }
}

const char* NameAccess(ULONG_PTR kind) {
  constexpr ULONG_PTR kWrite = 1, kExecute = 8;
  return kind == kExecute ? "executing" : kind == kWrite ? "writing" : "reading";
}

void LogWhatHappened(const Fault& fault) {
  if (!fault.exception) {
    LogLine("{}", fault.what);
  } else if (fault.exception->ExceptionCode == EXCEPTION_ACCESS_VIOLATION) {
    const ULONG_PTR* const access = fault.exception->ExceptionInformation;
    LogLine("crash {:08X}: {} {:#x}", fault.exception->ExceptionCode, NameAccess(access[0]), access[1]);
  } else {
    LogLine("crash {:08X}", fault.exception->ExceptionCode);
  }
}

// Not inlined: a thread that has no stack left leaves it to another, and must not make room for it.
[[gnu::noinline]] void LogFault(const Fault& fault) {
  LogWhatHappened(fault);
  input::mnk::ReleaseSystemShortcuts();  // or Windows lacks them until the player signs in again
  KeepEarlyLines();
  if (system::XThread* thread = system::XThread::GetCurrentThread()) {
    LogLine("on the game's thread {}, last called from {:08X}", thread->thread_id(), thread->context().lr);
  }
  LogStack(*fault.context);
  FlushLogging();
}

[[noreturn]] void EndProcess() {
  TerminateProcess(GetCurrentProcess(), kExitCode);
  for (;;) Sleep(INFINITE);
}

std::atomic<DWORD> writing_thread = 0;  // that writes the first fault
Fault first_fault;                      // on a stack that stays
HANDLE fault_is_met = nullptr;
DWORD crash_thread = 0;

// The heap may be damaged, and the log's lock held for ever: this needs neither.
[[noreturn]] void EndUnwritten() {
  static std::atomic<bool> has_begun = false;
  if (!has_begun.exchange(true)) {
    char line[200];
    const auto& [exception, what, context] = first_fault;
    const auto written =
        fmt::format_to_n(line, sizeof line, "{}, code {:08X}, at {:#x}: its stack could not be written\n",
                         exception ? "crash" : what, exception ? exception->ExceptionCode : 0, context->Rip);
    WriteLastLine({line, std::min(written.size, sizeof line)});
  }
  EndProcess();
}

// Writes the fault of a thread that has no stack left for it. Of any other it sees to it that the writing ends, which
// may wait for a lock that the fault has left behind.
DWORD WINAPI RunCrashThread(void*) {
  WaitForSingleObject(fault_is_met, INFINITE);
  if (writing_thread == GetCurrentThreadId()) {
    LogFault(first_fault);
    EndProcess();
  }
  Sleep(kLongestWriting);
  EndUnwritten();
}

[[noreturn]] void End(const Fault& fault, DWORD writer = GetCurrentThreadId()) {
  DWORD first = 0;
  if (writing_thread.compare_exchange_strong(first, writer)) {
    first_fault = fault;
    SetEvent(fault_is_met);
    if (writer == GetCurrentThreadId()) {
      LogFault(fault);
      EndProcess();
    }
  }
  if (first == GetCurrentThreadId()) EndUnwritten();  // a second fault, met while writing the first
  for (;;) Sleep(INFINITE);                           // the crash thread ends the program
}

// The usual handler would need more stack than is left.
LONG WINAPI OnException(EXCEPTION_POINTERS* exception) {
  if (exception->ExceptionRecord->ExceptionCode != EXCEPTION_STACK_OVERFLOW) return EXCEPTION_CONTINUE_SEARCH;
  End({exception->ExceptionRecord, {}, exception->ContextRecord}, crash_thread);
}

LONG WINAPI OnUnhandledException(EXCEPTION_POINTERS* exception) {
  End({exception->ExceptionRecord, {}, exception->ContextRecord});
}

[[noreturn]] void OnTerminate() {
  std::string what = "an exception that nobody caught";
  if (const std::exception_ptr current = std::current_exception()) {
    try {
      std::rethrow_exception(current);
    } catch (const std::exception& error) {
      what += std::string(": ") + error.what();
    } catch (...) {
    }
  }
  EndProgramAfterFault(what);
}

}  // namespace

void InstallCrashHandler() {
  fault_is_met = CreateEventW(nullptr, TRUE, FALSE, nullptr);
  CloseHandle(CreateThread(nullptr, 0, RunCrashThread, nullptr, 0, &crash_thread));
  AddVectoredExceptionHandler(TRUE, OnException);
  SetUnhandledExceptionFilter(OnUnhandledException);
  std::set_terminate(OnTerminate);
  std::signal(SIGABRT, [](int) { EndProgramAfterFault("abort() was called"); });
}

void EndProgramAfterFault(std::string_view what) {
  CONTEXT context;
  RtlCaptureContext(&context);
  End({nullptr, what, &context});
}

}  // namespace rex
