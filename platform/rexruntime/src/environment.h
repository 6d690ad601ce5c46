#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace rex {

std::optional<std::string> EnvironmentText(std::string_view name);  // none: there is no such variable

}  // namespace rex
