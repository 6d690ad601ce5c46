// What is set to the resources of a signature: by a binding, or for all bindings by the signature's static variables.
#pragma once

#include "buffer.h"
#include "device_object.h"
#include "sampler.h"
#include "texture.h"

namespace Diligent {

class BoundResources;
class PipelineResourceSignatureVkImpl;
struct SignatureResource;

union DescriptorData {
  VkDescriptorImageInfo Image;
  VkDescriptorBufferInfo Buffer;
};

class ShaderResourceVariableVkImpl final : public IShaderResourceVariable {
 public:
  ShaderResourceVariableVkImpl(BoundResources& owner, const SignatureResource& resource, uint32_t index)
      : m_Owner(owner), m_Resource(resource), m_Index(index) {}

  void Set(IDeviceObject* object, uint32_t array_index) override;
  void SetInlineConstants(const void* constants, uint32_t first_word, uint32_t word_count) override;
  IDeviceObject* Get(uint32_t array_index) const override;
  uint32_t GetIndex() const override { return m_Index; }
  ShaderResourceDesc GetResourceDesc() const override;

  const SignatureResource& Resource() const { return m_Resource; }

 private:
  BoundResources& m_Owner;
  const SignatureResource& m_Resource;
  const uint32_t m_Index;
};

class BoundResources {
 public:
  enum class Variables { kStatic, kOfBinding };
  BoundResources(RenderDeviceVkImpl& device, const PipelineResourceSignatureVkImpl& signature, Variables variables);

  IShaderResourceVariable* GetVariableByName(SHADER_TYPE stage, const char* name);
  IShaderResourceVariable* GetVariableByIndex(SHADER_TYPE stage, uint32_t index);
  uint32_t GetVariableCount(SHADER_TYPE stage) const;
  void CopyStaticResources(const BoundResources& statics);

  void Set(const SignatureResource& resource, uint32_t array_index, IDeviceObject* object);
  void SetInlineConstants(const void* constants, uint32_t first_word, uint32_t word_count);

  // A resource with the state that a draw needs it in.
  struct Entry {
    RefPtr<IDeviceObject> Object;
    RefPtr<IDeviceObject> Sampler;  // of a combined texture
    TextureVkImpl* Texture = nullptr;
    BufferVkImpl* Buffer = nullptr;
    RESOURCE_STATE State = RESOURCE_STATE_UNKNOWN;
  };
  std::vector<Entry> Entries;               // one for each descriptor
  std::vector<DescriptorData> Descriptors;  // as the update template takes them
  std::vector<uint32_t> InlineConstants;
  bool IsChanged = true;     // the descriptors, since they were last written
  bool HasNewObject = true;  // since their states were last looked at

 private:
  void Clear(const SignatureResource& resource, uint32_t descriptor);
  bool Fill(const SignatureResource& resource, IDeviceObject& object, Entry& entry, DescriptorData& data);

  RenderDeviceVkImpl& m_Device;
  const PipelineResourceSignatureVkImpl& m_Signature;
  std::vector<ShaderResourceVariableVkImpl> m_Variables;
};

class ShaderResourceBindingVkImpl final : public DeviceObject<IShaderResourceBinding> {
 public:
  ShaderResourceBindingVkImpl(RenderDeviceVkImpl& device, PipelineResourceSignatureVkImpl& signature);
  ~ShaderResourceBindingVkImpl() override;

  IShaderResourceVariable* GetVariableByName(SHADER_TYPE stage, const char* name) override {
    return Resources.GetVariableByName(stage, name);
  }
  IShaderResourceVariable* GetVariableByIndex(SHADER_TYPE stage, uint32_t index) override {
    return Resources.GetVariableByIndex(stage, index);
  }
  uint32_t GetVariableCount(SHADER_TYPE stage) const override { return Resources.GetVariableCount(stage); }

  PipelineResourceSignatureVkImpl& Signature() const { return *m_Signature; }
  // The descriptor set of what is set now, for the submission of that fence value. On the context's thread.
  VkDescriptorSet GetSet(uint64_t fence_value) {
    if (Resources.IsChanged) WriteSet();
    m_SetUsedBy = fence_value;
    return m_Set;
  }

  // The set that was given serves a further submission.
  void KeepSet(uint64_t fence_value) { m_SetUsedBy = fence_value; }

  BoundResources Resources;
  uint64_t StatesSeen = 0;  // the context's count of state changes when all states were right

 private:
  void WriteSet();

  const RefPtr<PipelineResourceSignatureVkImpl> m_Signature;
  VkDescriptorSet m_Set = VK_NULL_HANDLE;
  uint64_t m_SetUsedBy = 0;
};

}  // namespace Diligent
