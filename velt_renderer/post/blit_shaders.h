// The blitter's pixel shaders.
#pragma once

#include <string_view>

#include "velt_renderer/post/blitter.h"

namespace velt_renderer {

struct BlitShader {
  BlitKind kind;
  const char* name;
  std::string_view text;  // behind kBlitHeader
};

extern const std::string_view kBlitHeader;
extern const BlitShader kBlitShaders[13];

}  // namespace velt_renderer
