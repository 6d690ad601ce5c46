// Log lines of category "gpu": what the code that knows the console's GPU has to say.
#pragma once

#include <utility>

#include "graphics/registers/repeated_lines.h"
#include "rex/logging.h"

namespace rex::graphics::gpu_log {

template <typename... Arguments>
void Write(spdlog::level::level_enum level, fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  static const uint32_t category = RegisterLogCategory("gpu");
  spdlog::logger* logger = GetLoggerRaw(category);
  if (logger && logger->should_log(level)) logger->log(level, text, std::forward<Arguments>(arguments)...);
}
template <typename... Arguments>
void Trace(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  Write(spdlog::level::trace, text, std::forward<Arguments>(arguments)...);
}
template <typename... Arguments>
void Debug(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  Write(spdlog::level::debug, text, std::forward<Arguments>(arguments)...);
}

// A draw or a texture with a fault has it in every frame, which a few lines tell as well.
template <typename... Arguments>
void WriteSome(spdlog::level::level_enum level, fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  const fmt::string_view kind = text;  // whatever its arguments are
  if (const char* end = RepeatedLineEnd({kind.data(), kind.size()})) {
    Write(level, "{}{}", fmt::format(text, std::forward<Arguments>(arguments)...), end);
  }
}
template <typename... Arguments>
void Warn(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  WriteSome(spdlog::level::warn, text, std::forward<Arguments>(arguments)...);
}
template <typename... Arguments>
void Error(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  WriteSome(spdlog::level::err, text, std::forward<Arguments>(arguments)...);
}

}  // namespace rex::graphics::gpu_log
