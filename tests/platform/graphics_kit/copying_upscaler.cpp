/*
 * Stands in for an upscaler with a compute shader that samples the colour texture across the whole
 * output. The factory lists one variant, suggests input sizes for it, and builds the pipeline that
 * the upscaler then keeps. Each execution binds its own textures, so one upscaler can serve
 * changing inputs.
 */
#include "copying_upscaler.h"

#include <cstring>

#include "kit_shaders.h"

using namespace Diligent;

namespace {

// The one id that the factory lists; the other two methods turn down any that differs.
constexpr INTERFACE_ID kVariant{0x51C0FFEE, 1, 2, {3, 4, 5, 6, 7, 8, 9, 10}};

class CopyingUpscaler final : public ISuperResolution {
 public:
  CopyingUpscaler(const SuperResolutionDesc& desc, RefPtr<IPipelineState> pipeline)
      : desc_(desc), pipeline_(std::move(pipeline)), binding_(pipeline_->CreateShaderResourceBinding()) {}

  const SuperResolutionDesc& GetDesc() const override { return desc_; }
  void Execute(const ExecuteSuperResolutionAttribs& attribs) override {
    const auto set = [&](const char* name, IDeviceObject* object) {
      binding_->GetVariableByName(SHADER_TYPE_COMPUTE, name)->Set(object);
    };
    set("color", attribs.pColorTextureSRV);
    set("result", attribs.pOutputTextureUAV);
    attribs.pContext->SetPipelineState(pipeline_);
    attribs.pContext->CommitShaderResources(binding_, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    // Groups are 8 by 8 pixels, rounded up so that the edge is covered: a width of 1921 needs 241
    // groups. The shader skips the pixels beyond the output.
    attribs.pContext->DispatchCompute((desc_.OutputWidth + 7) / 8, (desc_.OutputHeight + 7) / 8, 1);
  }

 private:
  const SuperResolutionDesc desc_;
  const RefPtr<IPipelineState> pipeline_;
  const RefPtr<IShaderResourceBinding> binding_;
};

class CopyingUpscalers final : public ISuperResolutionFactory {
 public:
  explicit CopyingUpscalers(IRenderDevice* device) : device_(device) {}

  std::vector<SuperResolutionInfo> EnumerateVariants() override {
    SuperResolutionInfo info;
    std::strcpy(info.Name, "DLSS (copying)");
    info.VariantId = kVariant;
    info.Type = SUPER_RESOLUTION_TYPE_TEMPORAL;
    info.CapFlags = SUPER_RESOLUTION_CAP_FLAG_NATIVE;
    return {info};
  }

  bool GetSourceSettings(const INTERFACE_ID& variant, uint32_t output_width, uint32_t output_height,
                         uint8_t optimization_type, uint32_t& input_width, uint32_t& input_height) override {
    // On false the input sizes are left as they were.
    if (variant != kVariant || optimization_type < 1 || optimization_type > 4) return false;
    constexpr uint32_t kPercent[] = {67, 58, 50, 33};
    // The types count from 1, and the division rounds down: type 3 turns 4 into 2, and type 1
    // turns 1080 into 723.
    input_width = output_width * kPercent[optimization_type - 1] / 100;
    input_height = output_height * kPercent[optimization_type - 1] / 100;
    return true;
  }

  RefPtr<ISuperResolution> CreateSuperResolution(const SuperResolutionDesc& desc) override {
    if (desc.VariantId != kVariant) return nullptr;
    // The half pixel aims at pixel centres, and dividing by the output's size gives coordinates
    // from 0 to 1, which fit an input of any size.
    const RefPtr<IShader> shader = CompileShader(device_, SHADER_TYPE_COMPUTE, R"(#version 450
      layout(local_size_x = 8, local_size_y = 8) in;
      uniform sampler2D color;
      uniform writeonly image2D result;
      void main() {
        vec2 size = vec2(imageSize(result));
        if (all(lessThan(gl_GlobalInvocationID.xy, uvec2(size)))) {
          imageStore(result, ivec2(gl_GlobalInvocationID.xy), textureLod(color, (gl_GlobalInvocationID.xy + 0.5) / size, 0));
        }
      })");
    ComputePipelineStateCreateInfo info;
    info.Name = "copying upscaler";
    info.pCS = shader;
    // Lets Execute set other textures each time.
    info.ResourceLayout.DefaultVariableType = SHADER_RESOURCE_VARIABLE_TYPE_DYNAMIC;
    RefPtr<IPipelineState> pipeline = device_->CreateComputePipelineState(info);
    // A pipeline that could not be made gives null, not an upscaler that fails later.
    return pipeline ? RefPtr<ISuperResolution>(new CopyingUpscaler(desc, std::move(pipeline))) : nullptr;
  }

 private:
  const RefPtr<IRenderDevice> device_;
};

}  // namespace

RefPtr<ISuperResolutionFactory> CreateCopyingUpscalers(IRenderDevice* device, bool) {
  return new CopyingUpscalers(device);
}
