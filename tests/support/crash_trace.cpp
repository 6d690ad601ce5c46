// Linked into every test program: a crash prints a readable stack and ends with a non-zero exit code. Without a
// filter of its own, a crashed program can end with 0 under Wine.
#include <windows.h>

#include <dbghelp.h>

#include <cstdio>
#include <cstring>
#include <exception>

namespace {

constexpr int kMostFrames = 60;

void PrintFrame(int index, DWORD64 address) {
  const HANDLE process = GetCurrentProcess();
  HMODULE module = nullptr;
  char file[MAX_PATH] = "?";
  GetModuleHandleExA(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS | GET_MODULE_HANDLE_EX_FLAG_UNCHANGED_REFCOUNT,
                     reinterpret_cast<LPCSTR>(address), &module);
  if (module) GetModuleFileNameA(module, file, MAX_PATH);
  // Symbols of our own modules only: reading those of the system takes seconds.
  if (module && _strnicmp(file, "C:\\windows", 10) != 0) {
    SymLoadModuleEx(process, nullptr, file, nullptr, reinterpret_cast<DWORD64>(module), 0, nullptr, 0);
  }
  struct {
    SYMBOL_INFO info;
    char room[512];
  } symbol{};
  symbol.info.SizeOfStruct = sizeof(SYMBOL_INFO);
  symbol.info.MaxNameLen = sizeof symbol.room - 1;
  IMAGEHLP_LINE64 line{};
  line.SizeOfStruct = sizeof line;
  DWORD64 symbol_offset = 0;
  DWORD line_offset = 0;
  const DWORD64 call = address - (index > 0);  // a return address lies behind its call
  const bool has_symbol = SymFromAddr(process, call, &symbol_offset, &symbol.info);
  const bool has_line = SymGetLineFromAddr64(process, call, &line_offset, &line);
  const char* name = std::strrchr(file, '\\');
  std::fprintf(stderr, "#%d %s+0x%llx %s %s:%lu\n", index, name ? name + 1 : file,
               address - reinterpret_cast<DWORD64>(module), has_symbol ? symbol.info.Name : "",
               has_line ? line.FileName : "", has_line ? line.LineNumber : 0);
}

void PrintStack(CONTEXT context) {
  SymSetOptions(SYMOPT_LOAD_LINES | SYMOPT_UNDNAME);
  SymInitialize(GetCurrentProcess(), nullptr, FALSE);
  for (int index = 0; index < kMostFrames && context.Rip; ++index) {
    PrintFrame(index, context.Rip);
    DWORD64 base = 0;
    if (auto* function = RtlLookupFunctionEntry(context.Rip, &base, nullptr)) {
      void* handler_data = nullptr;
      DWORD64 frame = 0;
      RtlVirtualUnwind(UNW_FLAG_NHANDLER, base, context.Rip, function, &context, &handler_data, &frame, nullptr);
    } else {  // a leaf function, or a call of address 0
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
  TerminateProcess(GetCurrentProcess(), 99);
  return EXCEPTION_EXECUTE_HANDLER;
}

[[noreturn]] void OnTerminate() {
  std::fputs("TERMINATE ", stderr);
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

[[maybe_unused]] const bool installed = [] {
  SetUnhandledExceptionFilter(OnCrash);
  std::set_terminate(OnTerminate);
  return true;
}();

}  // namespace
