// How resources are laid out for shaders: one descriptor set and the inline constants. Pipelines that share a signature
// share their bindings.
#pragma once

#include "descriptor_sets.h"
#include "device_object.h"
#include "resource_binding.h"
#include "sampler.h"
#include "shader.h"

namespace Diligent {

// What a context keeps room for.
constexpr uint32_t kMaxDynamicOffsets = 32;
constexpr uint32_t kMaxInlineWords = 64;

struct SignatureResource {
  std::string Name;
  SHADER_TYPE Stages = SHADER_TYPE_UNKNOWN;
  SHADER_RESOURCE_TYPE Type = SHADER_RESOURCE_TYPE_UNKNOWN;
  SHADER_RESOURCE_VARIABLE_TYPE VarType = SHADER_RESOURCE_VARIABLE_TYPE_STATIC;
  uint32_t ArraySize = 1;
  bool IsCombined = false;
  uint32_t InlineWords = 0;

  VkDescriptorType DescriptorType = VK_DESCRIPTOR_TYPE_MAX_ENUM;
  uint32_t Binding = 0;
  uint32_t FirstDescriptor = 0;  // in a binding's array
  RefPtr<SamplerVkImpl> ImmutableSampler;
};

class PipelineResourceSignatureVkImpl final : public DeviceObject<IPipelineResourceSignature> {
 public:
  // Null, with a message, when refused.
  static RefPtr<PipelineResourceSignatureVkImpl> Create(RenderDeviceVkImpl& device,
                                                        const PipelineResourceSignatureDesc& desc);
  // The signature of a pipeline that has none given: its shaders' own resources.
  static RefPtr<PipelineResourceSignatureVkImpl> CreateForShaders(RenderDeviceVkImpl& device,
                                                                  const PipelineStateCreateInfo& info,
                                                                  std::span<ShaderVkImpl* const> shaders);
  ~PipelineResourceSignatureVkImpl() override;

  IShaderResourceVariable* GetStaticVariableByName(SHADER_TYPE stage, const char* name) override {
    return m_StaticResources->GetVariableByName(stage, name);
  }
  RefPtr<IShaderResourceBinding> CreateShaderResourceBinding(bool init_static_resources) override;

  // Lasts, unlike an address.
  uint64_t UniqueId() const { return m_UniqueId; }
  bool IsForCompute() const { return m_Stages == SHADER_TYPE_COMPUTE; }
  VkPipelineLayout PipelineLayout() const { return m_PipelineLayout; }
  const std::vector<SignatureResource>& Resources() const { return m_Resources; }
  uint32_t DescriptorCount() const { return m_DescriptorCount; }
  uint32_t InlineWordCount() const { return m_InlineWords; }
  VkShaderStageFlags InlineStages() const { return m_InlineStages; }
  VkDescriptorUpdateTemplate UpdateTemplate() const { return m_UpdateTemplate; }
  // The dynamic uniform buffers' descriptors, in the order of their offsets.
  const std::vector<uint32_t>& DynamicDescriptors() const { return m_DynamicDescriptors; }
  DescriptorSetPool& Sets() { return m_Sets; }
  // What binds that resource of a shader, or null.
  const SignatureResource* Find(SHADER_TYPE stage, const ShaderResource& resource) const;

 private:
  PipelineResourceSignatureVkImpl(RenderDeviceVkImpl& device, const char* name);
  void SetImmutableSamplers(std::span<const ImmutableSamplerDesc> samplers, const char* suffix);
  bool Initialize();
  bool CreateLayouts();
  bool CreateUpdateTemplate();

  const uint64_t m_UniqueId;
  std::vector<SignatureResource> m_Resources;
  SHADER_TYPE m_Stages = SHADER_TYPE_UNKNOWN;
  uint32_t m_DescriptorCount = 0;
  uint32_t m_InlineWords = 0;
  VkShaderStageFlags m_InlineStages = 0;
  std::vector<uint32_t> m_DynamicDescriptors;
  VkDescriptorSetLayout m_SetLayout = VK_NULL_HANDLE;
  VkPipelineLayout m_PipelineLayout = VK_NULL_HANDLE;
  VkDescriptorUpdateTemplate m_UpdateTemplate = VK_NULL_HANDLE;
  DescriptorSetPool m_Sets;
  std::unique_ptr<BoundResources> m_StaticResources;
};

VkShaderStageFlags ToVkStages(SHADER_TYPE stages);

}  // namespace Diligent
