// The variant of a vertex shader that tells how far each vertex has moved.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace velt_renderer {

// The variant runs the shader twice: with the float constants of the previous frame, which it reads from a block of
// their own, "XeFloatConstantsPrevious", and with the current ones. It writes the clip-space positions of both runs to
// outputs at the two locations; all other outputs are those of the current run.
// Empty: the shader has no such variant. It needs a module of version 1.4 at least.
std::vector<uint32_t> AddMotionOutputs(std::span<const uint32_t> module, uint32_t previous_location,
                                       uint32_t current_location);

}  // namespace velt_renderer
