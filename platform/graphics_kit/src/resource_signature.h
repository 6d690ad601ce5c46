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

constexpr uint16_t kNoCombinedSampler = 0xFFFF;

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
  uint32_t FirstDescriptor = 0;  // among a binding's objects
  uint32_t FirstDynamic = 0;     // a constant buffer's, among the dynamic offsets
  RefPtr<SamplerVkImpl> ImmutableSampler;
};

struct SignatureDescriptor {
  SHADER_RESOURCE_TYPE Type = SHADER_RESOURCE_TYPE_UNKNOWN;
  uint16_t CombinedSampler = kNoCombinedSampler;  // its place among a binding's objects
};

// The variables that each binding has, or the signature itself.
struct SignatureVariables {
  std::vector<const SignatureResource*> Resources;
  std::vector<uint16_t> Indices;  // of each within its stage
  std::vector<uint16_t> Vertex, Pixel, Compute;

  const SignatureResource& GetResource(size_t variable) const { return *Resources[variable]; }
  const std::vector<uint16_t>& OfStage(SHADER_TYPE stage) const {
    return stage == SHADER_TYPE_VERTEX ? Vertex : stage == SHADER_TYPE_PIXEL ? Pixel : Compute;
  }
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
  const SignatureVariables& Variables(BoundResources::Variables kind) const { return m_Variables[kind]; }
  uint32_t DescriptorCount() const { return uint32_t(m_Descriptors.size()); }
  uint32_t CombinedCount() const { return m_CombinedCount; }  // of textures with their samplers
  const std::vector<SignatureDescriptor>& Descriptors() const { return m_Descriptors; }
  // Room for the descriptors of one binding. On the context's thread.
  DescriptorData* DescriptorsToWrite() { return m_DescriptorsToWrite.data(); }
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
  void PlaceResources();
  void ListVariables();
  bool CreateLayouts();
  bool CreateUpdateTemplate();

  const uint64_t m_UniqueId;
  std::vector<SignatureResource> m_Resources;
  SHADER_TYPE m_Stages = SHADER_TYPE_UNKNOWN;
  SignatureVariables m_Variables[BoundResources::kKindCount];
  std::vector<SignatureDescriptor> m_Descriptors;
  uint32_t m_CombinedCount = 0;
  std::vector<DescriptorData> m_DescriptorsToWrite;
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
