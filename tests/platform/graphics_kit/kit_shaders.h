// Shaders for tests and measurements of the graphics kit, from GLSL.
#pragma once

#include <string>
#include <vector>

#include "graphics_kit/render_device.h"

// Empty, with the compiler's words on the standard error output, when the source has a fault.
std::vector<uint32_t> CompileGlsl(Diligent::SHADER_TYPE stage, const std::string& source);
Diligent::RefPtr<Diligent::IShader> CompileShader(Diligent::IRenderDevice* device, Diligent::SHADER_TYPE stage,
                                                  const std::string& source, bool combined_samplers = true);
