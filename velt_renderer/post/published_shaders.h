// Shader texts that others have published, as the program carries them. Their licences lie in the folder "licenses"
// beside it.
#pragma once

#include <string_view>

namespace velt_renderer::published_shaders {

std::string_view Smaa();  // SMAA: HLSL and GLSL in one
std::string_view FfxA();  // FidelityFX: the header that the others are written for
std::string_view FfxFsr1();

}  // namespace velt_renderer::published_shaders
