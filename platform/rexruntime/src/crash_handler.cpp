#include "crash_handler.h"

#include <windows.h>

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

void LogLine(std::string_view line) {
  spdlog::logger* logger = GetLoggerRaw(RegisterLogCategory("core"));
  if (logger) logger->critical("{}", line);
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
    LogLine(fmt::format("#{} {}", index, DescribeFrame(context.Rip, index > 0 || has_called_null, last_file)));
    ReturnToCaller(context);
  }
}

const char* NameAccess(ULONG_PTR kind) {
  constexpr ULONG_PTR kWrite = 1, kExecute = 8;
  return kind == kExecute ? "executing" : kind == kWrite ? "writing" : "reading";
}

[[noreturn]] void End(std::string_view what, const CONTEXT& context) {
  static std::atomic<DWORD> ending_thread = 0;
  DWORD first = 0;
  if (ending_thread.compare_exchange_strong(first, GetCurrentThreadId())) {
    LogLine(what);
    input::mnk::ReleaseSystemShortcuts();  // or Windows lacks them until the player signs in again
    KeepEarlyLines();
    if (system::XThread* thread = system::XThread::GetCurrentThread()) {
      LogLine(
          fmt::format("on the game's thread {}, last called from {:08X}", thread->thread_id(), thread->context().lr));
    }
    LogStack(context);
    FlushLogging();
  } else if (first != GetCurrentThreadId()) {
    Sleep(20000);  // the first fault is still being written
  }
  TerminateProcess(GetCurrentProcess(), kExitCode);
  for (;;) Sleep(INFINITE);
}

LONG WINAPI OnUnhandledException(EXCEPTION_POINTERS* exception) {
  const EXCEPTION_RECORD& record = *exception->ExceptionRecord;
  std::string what = fmt::format("crash {:08X}", record.ExceptionCode);
  if (record.ExceptionCode == EXCEPTION_ACCESS_VIOLATION) {
    what += fmt::format(": {} {:#x}", NameAccess(record.ExceptionInformation[0]), record.ExceptionInformation[1]);
  }
  End(what, *exception->ContextRecord);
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
  SetUnhandledExceptionFilter(OnUnhandledException);
  std::set_terminate(OnTerminate);
  std::signal(SIGABRT, [](int) { EndProgramAfterFault("abort() was called"); });
}

void EndProgramAfterFault(std::string_view what) {
  CONTEXT context;
  RtlCaptureContext(&context);
  End(what, context);
}

}  // namespace rex
