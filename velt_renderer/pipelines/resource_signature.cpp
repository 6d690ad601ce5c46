/*
 * Builds the one resource signature that the game's pipelines share, from the table of stages, and
 * checks whether a shader's resource names agree with it. The names must match those that
 * ShaderCache writes into the translated modules, which come from the same table.
 */
#include "velt_renderer/pipelines/resource_signature.h"

#include <string>
#include <string_view>
#include <vector>

namespace velt_renderer {

using namespace Diligent;

RefPtr<IPipelineResourceSignature> CreateGameSignature(IRenderDevice* device, bool binding_cache) {
  // Two stages with 5 buffers each, and 8 + 8 + 32 + 16 textures and samplers: 10 + 64 = 74. It
  // has to grow with the table or the list below. Past the reserved size the vector would move its
  // strings, and pointers to short names, which lie inside the string objects, would dangle.
  constexpr size_t kResources = 74;
  const SHADER_RESOURCE_VARIABLE_TYPE texture_type =
      binding_cache ? SHADER_RESOURCE_VARIABLE_TYPE_MUTABLE : SHADER_RESOURCE_VARIABLE_TYPE_DYNAMIC;
  std::vector<std::string> names;
  names.reserve(kResources);  // the descriptions point into it
  std::vector<PipelineResourceDesc> resources;
  const auto add = [&](SHADER_TYPE stage, std::string name, SHADER_RESOURCE_TYPE type,
                       SHADER_RESOURCE_VARIABLE_TYPE variable) {
    names.push_back(std::move(name));
    resources.push_back({stage, names.back().c_str(), type, 1, variable});
  };
  for (const SignatureStage& stage : kSignatureStages) {
    constexpr auto kStatic = SHADER_RESOURCE_VARIABLE_TYPE_STATIC;
    add(stage.stage, "XeSharedMemory", SHADER_RESOURCE_TYPE_BUFFER_SRV, kStatic);
    add(stage.stage, "XeSystemConstants", SHADER_RESOURCE_TYPE_CONSTANT_BUFFER, kStatic);
    // Mutable, unlike the other buffers: it is set in each resource binding object, while static
    // ones are set once for all of them.
    add(stage.stage, "XeFloatConstants", SHADER_RESOURCE_TYPE_CONSTANT_BUFFER, SHADER_RESOURCE_VARIABLE_TYPE_MUTABLE);
    add(stage.stage, "XeBoolLoopConstants", SHADER_RESOURCE_TYPE_CONSTANT_BUFFER, kStatic);
    add(stage.stage, "XeFetchConstants", SHADER_RESOURCE_TYPE_CONSTANT_BUFFER, kStatic);
    for (uint32_t i = 0; i < stage.texture_count; ++i) {
      add(stage.stage, stage.prefix + ("t" + std::to_string(i)), SHADER_RESOURCE_TYPE_TEXTURE_SRV, texture_type);
    }
    for (uint32_t i = 0; i < stage.sampler_count; ++i) {
      add(stage.stage, stage.prefix + ("s" + std::to_string(i)), SHADER_RESOURCE_TYPE_SAMPLER, texture_type);
    }
  }
  PipelineResourceSignatureDesc desc;
  desc.Name = "VeltRenderer game pipelines";
  desc.Resources = resources.data();
  desc.NumResources = uint32_t(resources.size());
  return device->CreatePipelineResourceSignature(desc);
}

bool FitsResourceSignature(IShader* shader) {
  for (uint32_t i = 0; shader && i < shader->GetResourceCount(); ++i) {
    const std::string_view name = shader->GetResourceDesc(i).Name;
    // These are the names from before the renaming to xe_vs_ and xe_ps_, so one of them left over
    // means that the module didn't fit. A null shader has nothing that conflicts and passes.
    if (name.starts_with("xe_texture") || name.starts_with("xe_sampler")) return false;
  }
  return true;
}

}  // namespace velt_renderer
