// Which constants a shader reads, for whoever compares them.
#pragma once

#include <span>

#include "rex/system/graphics_system.h"

namespace rexgpu {

struct ShaderUsage {
  rex::system::ConstantUsage constants{};
  bool exports_memory = false;
};

ShaderUsage UsageOf(std::span<const uint32_t> microcode);  // host byte order

}  // namespace rexgpu
