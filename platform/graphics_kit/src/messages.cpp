#include "messages.h"

#include <cstdarg>
#include <cstdio>

namespace Diligent {
namespace {
std::atomic<DebugMessageCallback> message_callback;
}

void SetMessageCallback(DebugMessageCallback callback) { message_callback = callback; }

void Report(DEBUG_MESSAGE_SEVERITY severity, const char* function, const char* file, int line, const char* format,
            ...) {
  const DebugMessageCallback callback = message_callback;
  if (!callback) return;
  va_list arguments;
  va_start(arguments, format);
  std::string text(4096, '\0');
  const int length = std::vsnprintf(text.data(), text.size(), format, arguments);
  va_end(arguments);
  if (length < 0) return;
  callback(severity, text.c_str(), function, file, line);
}

}  // namespace Diligent
