/*
 * Fetches the system's message for an error code, for 12000 to 12999 also from WinHTTP's module if
 * that is loaded, and trims its end.
 */
#include "files/windows_error.h"

#include <windows.h>

#include "files/texts.h"

namespace files {

std::string WindowsErrorText(uint32_t code) {
  const bool is_http = code >= 12000 && code <= 12999;
  const HMODULE http = is_http ? GetModuleHandleW(L"winhttp.dll") : nullptr;
  const DWORD source = FORMAT_MESSAGE_FROM_SYSTEM | (http ? FORMAT_MESSAGE_FROM_HMODULE : 0);
  wchar_t* text = nullptr;
  const DWORD length = FormatMessageW(FORMAT_MESSAGE_ALLOCATE_BUFFER | FORMAT_MESSAGE_IGNORE_INSERTS | source, http,
                                      code, 0, reinterpret_cast<wchar_t*>(&text), 0, nullptr);
  std::wstring message(text, length);
  LocalFree(text);
  // Without a message nothing is found: npos + 1 is 0, and the text stays empty.
  message.resize(message.find_last_not_of(L"\r\n ") + 1);
  return ToUtf8(message);
}

}  // namespace files
