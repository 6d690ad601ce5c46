#pragma once

#include <cstdint>

namespace rex::graphics {

// What a vertex shader becomes on the host. The numbers are part of a shader's modification, which files keep.
enum class HostVertexShaderKind : uint64_t {
  kPlainVertex = 0,
  kIsolineDomain1 = 1,  // 1 to 6: tessellation evaluation shaders
  kIsolineDomain2 = 2,
  kTriangleDomainFromList = 3,
  kTriangleDomainFromType17 = 4,
  kQuadDomainFromList = 5,
  kQuadDomainFromType18 = 6,
  kCompute = 8,              // one invocation for each vertex
  kPointExpansion = 9,       // four vertices for each of the game's points
  kRectangleExpansion = 10,  // four for each three
};

}  // namespace rex::graphics
