// Linked into every test program: a crash prints a readable stack and ends with a non-zero exit code. Without a
// filter of its own, a crashed program can end with 0 under Wine.
#include <windows.h>

#include <cstdio>
#include <cwchar>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "files/function_names.h"

namespace {

constexpr int kMostFrames = 60;

// Finds the module that holds the address and looks the function up in that module's file, by the
// offset from where the module is loaded. An address outside all modules is printed with "?" and
// its full value as the offset.
void PrintFrame(int index, DWORD64 address) {
  HMODULE module = nullptr;
  wchar_t file[MAX_PATH] = L"?";
  // The second flag leaves the module's reference count as it is, so there is nothing to release.
  GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS | GET_MODULE_HANDLE_EX_FLAG_UNCHANGED_REFCOUNT,
                     reinterpret_cast<LPCWSTR>(address), &module);
  if (module) GetModuleFileNameW(module, file, MAX_PATH);
  const DWORD64 offset = address - reinterpret_cast<DWORD64>(module);
  std::ifstream stream(std::filesystem::path(file), std::ios::binary);
  const std::string bytes(std::istreambuf_iterator<char>(stream), {});
  // Frame 0 is the very instruction that was running. For later frames one byte less is looked up:
  // if a call ends its function at 0x1050, then 0x1050 already belongs to the next function, but
  // 0x104F doesn't.
  const std::string function = files::FunctionAt(bytes, offset - (index > 0));  // a return address lies behind its call
  const wchar_t* name = std::wcsrchr(file, L'\\');
  std::fprintf(stderr, "#%d %ls+0x%llx %s\n", index, name ? name + 1 : file, offset, function.c_str());
}

// Takes a copy of the registers, since each step overwrites them with those of the caller. The
// limit on frames ends the walk on a damaged stack that never reaches address 0.
void PrintStack(CONTEXT context) {
  for (int index = 0; index < kMostFrames && context.Rip; ++index) {
    PrintFrame(index, context.Rip);
    DWORD64 base = 0;
    if (auto* function = RtlLookupFunctionEntry(context.Rip, &base, nullptr)) {
      void* handler_data = nullptr;
      DWORD64 frame = 0;
      RtlVirtualUnwind(UNW_FLAG_NHANDLER, base, context.Rip, function, &context, &handler_data, &frame, nullptr);
    } else {  // a leaf function, or a call of address 0
      // Nothing was pushed here, so the return address is on top of the stack, and these two lines
      // do what a return would.
      context.Rip = *reinterpret_cast<DWORD64*>(context.Rsp);
      context.Rsp += 8;
    }
  }
  std::fflush(stderr);
}

LONG WINAPI OnCrash(EXCEPTION_POINTERS* exception) {
  std::fprintf(stderr, "CRASH %lx at %p\n", exception->ExceptionRecord->ExceptionCode,
               exception->ExceptionRecord->ExceptionAddress);
  PrintStack(*exception->ContextRecord);
  // Ends the process without running destructors or exit handlers. 99 stands for a crash, 98 for a
  // call of terminate.
  TerminateProcess(GetCurrentProcess(), 99);
  return EXCEPTION_EXECUTE_HANDLER;
}

[[noreturn]] void OnTerminate() {
  std::fputs("TERMINATE ", stderr);
  // Empty when terminate was called with no exception in flight. Throwing it again is the way to
  // reach its text; one of a foreign type adds nothing to the line.
  if (auto current = std::current_exception()) {
    try {
      std::rethrow_exception(current);
    } catch (const std::exception& error) {
      std::fputs(error.what(), stderr);
    } catch (...) {
    }
  }
  std::fputs("\n", stderr);
  CONTEXT context;
  RtlCaptureContext(&context);
  PrintStack(context);
  TerminateProcess(GetCurrentProcess(), 98);
  std::abort();
}

// Runs while static objects are being made, so the handlers are in place before main.
[[maybe_unused]] const bool installed = [] {
  SetUnhandledExceptionFilter(OnCrash);
  std::set_terminate(OnTerminate);
  return true;
}();

}  // namespace
