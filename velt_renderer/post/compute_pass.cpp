/*
 * Builds a compute pipeline from a description and runs it. Create comes first and must have
 * succeeded; then Set puts a view under each name that the shader declares, and Dispatch commits
 * them and starts the groups. The views stay in the one binding between dispatches, so only those
 * that change need setting again.
 */
#include "velt_renderer/post/compute_pass.h"

#include <vector>

#include "rex/logging.h"
#include "velt_renderer/device/glsl.h"

namespace velt_renderer {

using namespace Diligent;

bool ComputePass::Create(IRenderDevice* device, const ComputePassDesc& desc) {
  const RefPtr<IShader> shader = MakeShader(device, SHADER_TYPE_COMPUTE, desc.source, desc.name);
  if (!shader) return false;
  std::vector<ShaderResourceVariableDesc> variables;
  std::vector<ImmutableSamplerDesc> samplers;
  for (const PassTexture& texture : desc.textures) {
    variables.push_back({SHADER_TYPE_COMPUTE, texture.name, SHADER_RESOURCE_VARIABLE_TYPE_DYNAMIC});
    // Textures are sampled and get a clamped sampler of their own; the images below are accessed
    // by texel and need none.
    samplers.push_back({SHADER_TYPE_COMPUTE, texture.name, ClampedSampler(texture.filter)});
  }
  for (const char* image : desc.images) {
    variables.push_back({SHADER_TYPE_COMPUTE, image, SHADER_RESOURCE_VARIABLE_TYPE_DYNAMIC});
  }
  ComputePipelineStateCreateInfo info;
  info.Name = desc.name;
  info.pCS = shader;
  info.ResourceLayout.Variables = variables.data();
  info.ResourceLayout.NumVariables = uint32_t(variables.size());
  info.ResourceLayout.ImmutableSamplers = samplers.data();
  info.ResourceLayout.NumImmutableSamplers = uint32_t(samplers.size());
  pipeline_ = device->CreateComputePipelineState(info);
  if (!pipeline_) {
    rex::log::Error("[velt_renderer] {}: no pipeline", desc.name);
    return false;
  }
  pipeline_->GetStaticVariableByName(SHADER_TYPE_COMPUTE, desc.constants_name)->Set(desc.constants);
  // Made after the constants are set, as true copies the static variables into the new binding.
  binding_ = pipeline_->CreateShaderResourceBinding(true);
  return binding_ != nullptr;
}

void ComputePass::Set(const char* name, ITextureView* view) {
  binding_->GetVariableByName(SHADER_TYPE_COMPUTE, name)->Set(view);
}

void ComputePass::Dispatch(IDeviceContext* context, uint32_t groups_x, uint32_t groups_y) {
  // An earlier pass may have left one of these textures bound as its target, which would bar its
  // use here.
  context->SetRenderTargets(0, nullptr, nullptr, RESOURCE_STATE_TRANSITION_MODE_NONE);
  context->SetPipelineState(pipeline_);
  context->CommitShaderResources(binding_, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  // Counts of work groups, not pixels: with groups of 8 by 8, a width of 1920 takes 240.
  context->DispatchCompute(groups_x, groups_y, 1);
}

}  // namespace velt_renderer
