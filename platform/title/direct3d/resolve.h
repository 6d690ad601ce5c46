// Copies out of the GPU's own memory into textures.
#pragma once

#include <optional>

#include "platform/title/direct3d/commands.h"

namespace title::d3d {

struct Box {
  int32_t left = 0, top = 0, right = 0, bottom = 0;
};

struct ResolveRequest {
  uint32_t flags;             // source, samples, clears, exponent
  std::optional<Box> source;  // of the surface; none: all of it
  uint32_t texture;
  int32_t x = 0, y = 0;  // where the source goes
  uint32_t slice = 0;
  uint32_t colour = 0;  // that the surface is cleared to: four floats
  double z = 0;
  uint32_t stencil = 0;
};
void WriteResolve(Frame& frame, uint32_t device, const ResolveRequest& request);

}  // namespace title::d3d
