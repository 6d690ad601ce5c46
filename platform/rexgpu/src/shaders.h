// The plugin's own shaders, compiled when it starts.
#pragma once

#include <cstdint>
#include <vector>

namespace rexgpu {

std::vector<uint32_t> VertexShader();  // SPIR-V; empty on failure
std::vector<uint32_t> PixelShader();
std::vector<uint32_t> TestingPixelShader();  // slower: with a PixelTest

}  // namespace rexgpu
