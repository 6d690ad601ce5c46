// Messages to whoever installed the factory's message callback.
#pragma once

#include "graphics_kit/vulkan.h"

namespace Diligent {

void SetMessageCallback(DebugMessageCallback callback);
[[gnu::format(gnu_printf, 5, 6)]] void Report(DEBUG_MESSAGE_SEVERITY severity, const char* function, const char* file,
                                              int line, const char* format, ...);
const char* GetResultName(VkResult result);  // as Vulkan's own headers write it

}  // namespace Diligent

#define KIT_INFO(...) Report(DEBUG_MESSAGE_SEVERITY_INFO, __func__, __FILE__, __LINE__, __VA_ARGS__)
#define KIT_WARNING(...) Report(DEBUG_MESSAGE_SEVERITY_WARNING, __func__, __FILE__, __LINE__, __VA_ARGS__)
#define KIT_ERROR(...) Report(DEBUG_MESSAGE_SEVERITY_ERROR, __func__, __FILE__, __LINE__, __VA_ARGS__)
