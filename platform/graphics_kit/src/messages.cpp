/*
 * Formats messages for one callback that the whole process shares, and names Vulkan's result codes
 * for use in them.
 */
#include "messages.h"

#include <cstdarg>
#include <cstdio>

namespace Diligent {
namespace {
// Atomic, as one thread may install a callback while others report. It is null until then, and
// messages are dropped.
std::atomic<DebugMessageCallback> message_callback;
}

void SetMessageCallback(DebugMessageCallback callback) { message_callback = callback; }

void Report(DEBUG_MESSAGE_SEVERITY severity, const char* function, const char* file, int line, const char* format,
            ...) {
  // Read once, so that a callback removed between the test and the call can't leave a null to be
  // called. The old one may still get a message just after it was replaced.
  const DebugMessageCallback callback = message_callback;
  if (!callback) return;
  va_list arguments;
  va_start(arguments, format);
  std::string text(4096, '\0');
  const int length = std::vsnprintf(text.data(), text.size(), format, arguments);
  va_end(arguments);
  // Only a negative length is a failure. Longer text is cut to 4095 characters and its closing
  // null, and is still delivered.
  if (length < 0) return;
  callback(severity, text.c_str(), function, file, line);
}

// Returns literals, which last as long as the program. Codes that aren't listed share one name.
const char* GetResultName(VkResult result) {
#define KIT_RESULT(name) \
  case name:             \
    return #name;
  switch (result) {
    KIT_RESULT(VK_SUCCESS)
    KIT_RESULT(VK_NOT_READY)
    KIT_RESULT(VK_TIMEOUT)
    KIT_RESULT(VK_INCOMPLETE)
    KIT_RESULT(VK_SUBOPTIMAL_KHR)
    KIT_RESULT(VK_ERROR_OUT_OF_HOST_MEMORY)
    KIT_RESULT(VK_ERROR_OUT_OF_DEVICE_MEMORY)
    KIT_RESULT(VK_ERROR_INITIALIZATION_FAILED)
    KIT_RESULT(VK_ERROR_DEVICE_LOST)
    KIT_RESULT(VK_ERROR_MEMORY_MAP_FAILED)
    KIT_RESULT(VK_ERROR_LAYER_NOT_PRESENT)
    KIT_RESULT(VK_ERROR_EXTENSION_NOT_PRESENT)
    KIT_RESULT(VK_ERROR_FEATURE_NOT_PRESENT)
    KIT_RESULT(VK_ERROR_INCOMPATIBLE_DRIVER)
    KIT_RESULT(VK_ERROR_TOO_MANY_OBJECTS)
    KIT_RESULT(VK_ERROR_FORMAT_NOT_SUPPORTED)
    KIT_RESULT(VK_ERROR_FRAGMENTED_POOL)
    KIT_RESULT(VK_ERROR_OUT_OF_POOL_MEMORY)
    KIT_RESULT(VK_ERROR_FRAGMENTATION)
    KIT_RESULT(VK_ERROR_SURFACE_LOST_KHR)
    KIT_RESULT(VK_ERROR_NATIVE_WINDOW_IN_USE_KHR)
    KIT_RESULT(VK_ERROR_OUT_OF_DATE_KHR)
    KIT_RESULT(VK_ERROR_INVALID_SHADER_NV)
    KIT_RESULT(VK_ERROR_FULL_SCREEN_EXCLUSIVE_MODE_LOST_EXT)
    default:
      return "VK_ERROR_UNKNOWN";
  }
#undef KIT_RESULT
}

}  // namespace Diligent
