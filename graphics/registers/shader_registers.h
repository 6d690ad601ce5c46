// What the shaders of a draw are given.
#pragma once

#include "graphics/registers/register_value.h"

namespace rex::graphics {

enum VertexExportMode : uint32_t { kExportsNothing = 7 };

struct ProgramControl : RegisterValue<SQ_PROGRAM_CNTL> {
  using RegisterValue::RegisterValue;
  // The registers' highest number.
  constexpr uint32_t last_vertex_register() const { return Bits(0, 6); }
  constexpr uint32_t last_pixel_register() const { return Bits(8, 6); }
  constexpr bool generates_parameters() const { return Bit(18); }  // see ContextMisc
  constexpr VertexExportMode vertex_exports() const { return static_cast<VertexExportMode>(Bits(24, 3)); }
};

struct ContextMisc : RegisterValue<SQ_CONTEXT_MISC> {
  using RegisterValue::RegisterValue;
  // The pixel shader's, for the position and point coordinates that the rasterizer generates.
  constexpr uint32_t parameter_register() const { return Bits(8, 8); }
};

// Where a stage's float constants begin. The register for the pixel shader's is alike.
struct ConstantRange : RegisterValue<SQ_VS_CONST> {
  using RegisterValue::RegisterValue;
  constexpr uint32_t first() const { return Bits(0, 9); }
};

}  // namespace rex::graphics
