// The renderer's own passes, compiled from GLSL.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "graphics_kit/render_device.h"

namespace velt_renderer {

enum class GlslStage : uint32_t { kVertex = 0, kPixel = 1, kCompute = 2 };

// SPIR-V words; none when the text is refused: the log says why, under the name. Any thread.
std::vector<uint32_t> CompileGlsl(GlslStage stage, std::string_view source, const char* name);

// A shader of the kit, whose textures and samplers are one variable each; null when the text or the kit refuses it.
Diligent::RefPtr<Diligent::IShader> MakeShader(Diligent::IRenderDevice* device, Diligent::SHADER_TYPE type,
                                               std::string_view source, const char* name);

// One triangle that covers the viewport; v_uv (location 0) is (0, 0) at its top left and (1, 1) at its bottom right.
extern const std::string_view kFullScreenVertexShader;

}  // namespace velt_renderer
