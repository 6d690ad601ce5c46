// The renderer's configuration flags. Each may be read on any thread; most are read once, when the renderer starts.
#pragma once

#include "rex/flag.h"

namespace velt_renderer::flags {

using Bool = std::atomic<bool>;
using Int = std::atomic<int32_t>;
using Double = std::atomic<double>;
using Text = rex::cvar::TextFlag;

#define FLAG(type, variable, name, value, help) extern type variable;
#include "velt_renderer/flag_table.inc"
#undef FLAG

inline constexpr const char* kCategory = "VeltRenderer";

}  // namespace velt_renderer::flags
