// The resources that all of the game's pipelines bind alike: their textures and samplers are named by their place.
#pragma once

#include <cstdint>

#include "graphics_kit/render_device.h"

namespace velt_renderer {

struct SignatureStage {
  Diligent::SHADER_TYPE stage;
  uint32_t descriptor_set;  // of textures and samplers in translated modules
  const char* prefix;       // of their names: xe_ps_t0, xe_ps_s0
  uint32_t texture_count;
  uint32_t sampler_count;
};
inline constexpr SignatureStage kSignatureStages[2] = {
    {Diligent::SHADER_TYPE_VERTEX, 2, "xe_vs_", 8, 8},
    {Diligent::SHADER_TYPE_PIXEL, 3, "xe_ps_", 32, 16},
};

// Null when the device refuses it.
Diligent::RefPtr<Diligent::IPipelineResourceSignature> CreateGameSignature(Diligent::IRenderDevice* device,
                                                                           bool binding_cache);
// Whether the shader's textures and samplers have the signature's names.
bool FitsResourceSignature(Diligent::IShader* shader);

}  // namespace velt_renderer
