// What is set to the resources of a signature: by a binding, or for all bindings by the signature's static variables.
// There are thousands of bindings: what is the same for all lies in their signature.
#pragma once

#include <array>
#include <cstring>

#include "buffer.h"
#include "device_object.h"
#include "object_slab.h"
#include "sampler.h"
#include "texture.h"

namespace Diligent {

class BoundResources;
class PipelineResourceSignatureVkImpl;
struct SignatureResource;

// As the update template takes them.
union DescriptorData {
  VkDescriptorImageInfo Image;
  VkDescriptorBufferInfo Buffer;
};

class ShaderResourceVariableVkImpl final : public IShaderResourceVariable {
 public:
  void Set(IDeviceObject* object, uint32_t array_index) override;
  void SetInlineConstants(const void* constants, uint32_t first_word, uint32_t word_count) override;
  IDeviceObject* Get(uint32_t array_index) const override;
  uint32_t GetIndex() const override;
  ShaderResourceDesc GetResourceDesc() const override;

  BoundResources* Owner = nullptr;  // which has its variables in the order of the signature's

 private:
  const SignatureResource& Resource() const;
};

class BoundResources {
 public:
  enum Variables { kStatic, kOfBinding, kKindCount };
  BoundResources(RenderDeviceVkImpl& device, const PipelineResourceSignatureVkImpl& signature, Variables variables);

  IShaderResourceVariable* GetVariableByName(SHADER_TYPE stage, const char* name);
  IShaderResourceVariable* GetVariableByIndex(SHADER_TYPE stage, uint32_t index);
  uint32_t GetVariableCount(SHADER_TYPE stage) const;
  void CopyStaticResources(BoundResources& statics);

  void Set(const SignatureResource& resource, uint32_t array_index, IDeviceObject* object);
  void SetInlineConstants(const void* constants, uint32_t first_word, uint32_t word_count);
  IDeviceObject* GetObject(uint32_t descriptor) const { return m_Objects[descriptor]; }

  // Writes the descriptors of all that is set.
  void FillDescriptors(DescriptorData* descriptors) const;
  // The texture or buffer behind a descriptor, and the state that a draw needs it in.
  struct Use {
    TextureVkImpl* Texture = nullptr;
    BufferVkImpl* Buffer = nullptr;
    RESOURCE_STATE State = RESOURCE_STATE_UNKNOWN;
  };
  Use GetUse(uint32_t descriptor) const;

  // Where the constant buffers lie, in the order of their dynamic offsets, and the inline constants.
  void CopyConstants(DynamicHeap::Place** places, uint32_t* inline_constants) const {
    std::memcpy(places, m_FirstPlaces.data(), sizeof m_FirstPlaces);
    if (m_MorePlaces || m_InlineConstants) CopyMoreConstants(places, inline_constants);
  }

  bool IsChanged = true;     // the descriptors, since they were last written
  bool HasNewObject = true;  // since their states were last looked at
  bool IsWritten = false;    // a shader may write one of them: their states are looked at each time

 private:
  friend class ShaderResourceVariableVkImpl;
  static bool CanHold(const SignatureResource& resource, IDeviceObject& object);
  DynamicHeap::Place*& ConstantPlace(size_t i) {
    return i < m_FirstPlaces.size() ? m_FirstPlaces[i] : m_MorePlaces[i - m_FirstPlaces.size()];
  }
  void CopyMoreConstants(DynamicHeap::Place** places, uint32_t* inline_constants) const;

  // As many as a game's pipeline has lie here, where a commit finds them with the rest that it reads.
  std::unique_ptr<uint32_t[]> m_InlineConstants;
  std::unique_ptr<DynamicHeap::Place*[]> m_MorePlaces;
  std::array<DynamicHeap::Place*, 8> m_FirstPlaces;

  RenderDeviceVkImpl& m_Device;
  const PipelineResourceSignatureVkImpl& m_Signature;
  const Variables m_Kind;
  std::vector<ShaderResourceVariableVkImpl> m_Variables;
  // One for each descriptor, then the samplers of combined textures.
  std::vector<RefPtr<IDeviceObject>> m_Objects;
};

class ShaderResourceBindingVkImpl final : public DeviceObject<IShaderResourceBinding> {
 public:
  ShaderResourceBindingVkImpl(RenderDeviceVkImpl& device, PipelineResourceSignatureVkImpl& signature);
  ~ShaderResourceBindingVkImpl() override;
  static void* operator new(size_t) { return ObjectSlab<ShaderResourceBindingVkImpl>::Take(); }
  static void operator delete(void* binding) { ObjectSlab<ShaderResourceBindingVkImpl>::Give(binding); }

  const char* GetName() const override;
  IShaderResourceVariable* GetVariableByName(SHADER_TYPE stage, const char* name) override {
    return Resources.GetVariableByName(stage, name);
  }
  IShaderResourceVariable* GetVariableByIndex(SHADER_TYPE stage, uint32_t index) override {
    return Resources.GetVariableByIndex(stage, index);
  }
  uint32_t GetVariableCount(SHADER_TYPE stage) const override { return Resources.GetVariableCount(stage); }

  PipelineResourceSignatureVkImpl& Signature() const { return *m_Signature; }
  bool IsForCompute() const { return m_IsForCompute; }
  // The descriptor set of what is set now, for the submission of that fence value. On the context's thread.
  VkDescriptorSet GetSet(uint64_t fence_value) {
    if (Resources.IsChanged) [[unlikely]]
      WriteSet();
    m_SetUsedBy = fence_value;
    return m_Set;
  }

  // The set that was given serves a further submission.
  void KeepSet(uint64_t fence_value) { m_SetUsedBy = fence_value; }

  // A frame has thousands of bindings, of which the processor's cache holds few: what a commit reads of each fills two
  // lines, up to the resources' constants.
  alignas(64) uint64_t StatesSeen = 0;  // the context's count of state changes when all states were right

 private:
  void WriteSet();

  const RefPtr<PipelineResourceSignatureVkImpl> m_Signature;
  VkDescriptorSet m_Set = VK_NULL_HANDLE;
  uint64_t m_SetUsedBy = 0;
  const bool m_IsForCompute;

 public:
  BoundResources Resources;
};

}  // namespace Diligent
