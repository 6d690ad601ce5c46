// The shaders of the scaling filters.
#pragma once

#include <string>

namespace velt_renderer {

enum class ScalingPass : uint8_t { kEasu = 0, kRcas = 1, kCas = 2, kNisScaler = 3, kNisSharpen = 4 };

const char* ScalingPassName(ScalingPass pass);  // with the renderer's name before it
std::string ScalingPassSource(ScalingPass pass, uint32_t nis_threads);

// Of Image Scaling: what a thread group covers.
constexpr uint32_t kNisBlockWidth = 32;
constexpr uint32_t NisBlockHeight(ScalingPass pass) { return pass == ScalingPass::kNisScaler ? 24 : 32; }

}  // namespace velt_renderer
