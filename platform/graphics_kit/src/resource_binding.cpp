#include "resource_binding.h"

#include <cstring>

#include "dynamic_heap.h"
#include "resource_signature.h"

namespace Diligent {

void ShaderResourceVariableVkImpl::Set(IDeviceObject* object, uint32_t array_index) {
  m_Owner.Set(m_Resource, array_index, object);
}

void ShaderResourceVariableVkImpl::SetInlineConstants(const void* constants, uint32_t first_word, uint32_t word_count) {
  if (m_Resource.Type == SHADER_RESOURCE_TYPE_INLINE_CONSTANTS &&
      uint64_t(first_word) + word_count <= m_Resource.InlineWords) {
    m_Owner.SetInlineConstants(constants, first_word, word_count);
  } else {
    KIT_ERROR("\"%s\" has no %u words of inline constants at %u", m_Resource.Name.c_str(), word_count, first_word);
  }
}

IDeviceObject* ShaderResourceVariableVkImpl::Get(uint32_t array_index) const {
  if (array_index >= m_Resource.ArraySize || m_Resource.Type == SHADER_RESOURCE_TYPE_INLINE_CONSTANTS) return nullptr;
  return m_Owner.Entries[m_Resource.FirstDescriptor + array_index].Object;
}

ShaderResourceDesc ShaderResourceVariableVkImpl::GetResourceDesc() const {
  return {m_Resource.Name.c_str(), m_Resource.Type, m_Resource.ArraySize};
}

BoundResources::BoundResources(RenderDeviceVkImpl& device, const PipelineResourceSignatureVkImpl& signature,
                               Variables variables)
    : Entries(signature.DescriptorCount()),
      Descriptors(signature.DescriptorCount()),
      InlineConstants(signature.InlineWordCount()),
      m_Device(device),
      m_Signature(signature) {
  m_Variables.reserve(signature.Resources().size());
  uint32_t counts[3] = {};  // of the variables of each stage
  const auto next_index = [&](SHADER_TYPE stages) {
    uint32_t index = 0;
    constexpr SHADER_TYPE kStages[] = {SHADER_TYPE_COMPUTE, SHADER_TYPE_PIXEL, SHADER_TYPE_VERTEX};
    for (size_t i = 0; i < std::size(kStages); ++i) {
      if (stages & kStages[i]) index = counts[i]++;
    }
    return index;
  };
  for (const SignatureResource& resource : signature.Resources()) {
    if (resource.Type != SHADER_RESOURCE_TYPE_INLINE_CONSTANTS) {
      for (uint32_t i = 0; i < resource.ArraySize; ++i) Clear(resource, resource.FirstDescriptor + i);
    }
    const bool is_static = resource.VarType == SHADER_RESOURCE_VARIABLE_TYPE_STATIC &&
                           resource.Type != SHADER_RESOURCE_TYPE_INLINE_CONSTANTS;
    const bool is_sampler = resource.Type == SHADER_RESOURCE_TYPE_SAMPLER;
    if (is_static != (variables == Variables::kStatic) || (is_sampler && resource.ImmutableSampler)) continue;
    m_Variables.emplace_back(*this, resource, next_index(resource.Stages));
  }
}

IShaderResourceVariable* BoundResources::GetVariableByName(SHADER_TYPE stage, const char* name) {
  if (!name) return nullptr;
  for (ShaderResourceVariableVkImpl& variable : m_Variables) {
    if ((variable.Resource().Stages & stage) && variable.Resource().Name == name) return &variable;
  }
  return nullptr;
}

IShaderResourceVariable* BoundResources::GetVariableByIndex(SHADER_TYPE stage, uint32_t index) {
  for (ShaderResourceVariableVkImpl& variable : m_Variables) {
    if (!(variable.Resource().Stages & stage)) continue;
    if (index-- == 0) return &variable;
  }
  return nullptr;
}

uint32_t BoundResources::GetVariableCount(SHADER_TYPE stage) const {
  uint32_t count = 0;
  for (const ShaderResourceVariableVkImpl& variable : m_Variables) count += (variable.Resource().Stages & stage) != 0;
  return count;
}

void BoundResources::CopyStaticResources(const BoundResources& statics) {
  for (const ShaderResourceVariableVkImpl& variable : statics.m_Variables) {
    const SignatureResource& resource = variable.Resource();
    for (uint32_t i = resource.FirstDescriptor; i < resource.FirstDescriptor + resource.ArraySize; ++i) {
      Entries[i] = statics.Entries[i];
      Descriptors[i] = statics.Descriptors[i];
    }
  }
  IsChanged = HasNewObject = true;
}

// What a shader sees where nothing is set: zeros, or a texel of nothing.
void BoundResources::Clear(const SignatureResource& resource, uint32_t descriptor) {
  const RenderDeviceVkImpl::Placeholders& placeholders = m_Device.GetPlaceholders();
  const bool has_null = m_Device.Vulkan().HasNullDescriptor;
  Entries[descriptor] = {};
  DescriptorData& data = Descriptors[descriptor];
  std::memset(&data, 0, sizeof data);
  switch (resource.Type) {
    case SHADER_RESOURCE_TYPE_CONSTANT_BUFFER:
    case SHADER_RESOURCE_TYPE_BUFFER_SRV:
    case SHADER_RESOURCE_TYPE_BUFFER_UAV:
      data.Buffer.buffer = has_null ? VK_NULL_HANDLE : placeholders.Buffer;
      data.Buffer.range = VK_WHOLE_SIZE;
      break;
    case SHADER_RESOURCE_TYPE_TEXTURE_UAV:
      data.Image = {VK_NULL_HANDLE, has_null ? VK_NULL_HANDLE : placeholders.StorageView, VK_IMAGE_LAYOUT_GENERAL};
      break;
    default:
      data.Image = {placeholders.Sampler, has_null ? VK_NULL_HANDLE : placeholders.SampledView,
                    VK_IMAGE_LAYOUT_GENERAL};
      break;
  }
}

// Points the descriptor at the object. False when it can't hold such an object.
bool BoundResources::Fill(const SignatureResource& resource, IDeviceObject& object, Entry& entry,
                          DescriptorData& data) {
  switch (resource.Type) {
    case SHADER_RESOURCE_TYPE_CONSTANT_BUFFER: {
      auto* buffer = As<BufferVkImpl>(&object);
      if (!buffer || !(buffer->GetDesc().BindFlags & BIND_UNIFORM_BUFFER)) return false;
      const uint64_t most = m_Device.Vulkan().Properties.limits.maxUniformBufferRange;
      entry.Buffer = buffer;
      entry.State = RESOURCE_STATE_CONSTANT_BUFFER;
      data.Buffer = {buffer->IsDynamic() ? m_Device.Heap().Handle() : buffer->Handle(), 0,
                     std::min(buffer->GetDesc().Size, most)};
      return true;
    }
    case SHADER_RESOURCE_TYPE_BUFFER_SRV:
    case SHADER_RESOURCE_TYPE_BUFFER_UAV: {
      auto* view = As<BufferViewVkImpl>(&object);
      if (!view) return false;
      entry.Buffer = &view->Buffer();
      entry.State = view->GetDesc().ViewType == BUFFER_VIEW_UNORDERED_ACCESS ? RESOURCE_STATE_UNORDERED_ACCESS
                                                                             : RESOURCE_STATE_SHADER_RESOURCE;
      data.Buffer = {view->Buffer().Handle(), view->GetDesc().ByteOffset, view->GetDesc().ByteWidth};
      return true;
    }
    case SHADER_RESOURCE_TYPE_TEXTURE_SRV:
    case SHADER_RESOURCE_TYPE_TEXTURE_UAV: {
      auto* view = As<TextureViewVkImpl>(&object);
      const bool is_read = resource.Type == SHADER_RESOURCE_TYPE_TEXTURE_SRV;
      if (!view ||
          view->GetDesc().ViewType != (is_read ? TEXTURE_VIEW_SHADER_RESOURCE : TEXTURE_VIEW_UNORDERED_ACCESS)) {
        return false;
      }
      entry.Texture = &view->Texture();
      entry.State = is_read ? RESOURCE_STATE_SHADER_RESOURCE : RESOURCE_STATE_UNORDERED_ACCESS;
      data.Image.imageView = view->Handle();
      data.Image.imageLayout = is_read ? VK_IMAGE_LAYOUT_SHADER_READ_ONLY_OPTIMAL : VK_IMAGE_LAYOUT_GENERAL;
      return true;
    }
    case SHADER_RESOURCE_TYPE_SAMPLER: {
      auto* sampler = As<SamplerVkImpl>(&object);
      if (!sampler) return false;
      data.Image.sampler = sampler->Handle();
      return true;
    }
    default:
      return false;
  }
}

void BoundResources::Set(const SignatureResource& resource, uint32_t array_index, IDeviceObject* object) {
  if (array_index >= resource.ArraySize || resource.Type == SHADER_RESOURCE_TYPE_INLINE_CONSTANTS) {
    KIT_ERROR("\"%s\" has no element %u to set", resource.Name.c_str(), array_index);
    return;
  }
  const uint32_t index = resource.FirstDescriptor + array_index;
  Entry& entry = Entries[index];
  DescriptorData& data = Descriptors[index];
  if (entry.Object == object && object) return;
  const DescriptorData before = data;
  if (!object) {
    const VkSampler sampler = data.Image.sampler;
    RefPtr<IDeviceObject> kept_sampler = std::move(entry.Sampler);
    Clear(resource, index);
    if (kept_sampler) data.Image.sampler = sampler;
    entry.Sampler = std::move(kept_sampler);
  } else if (auto* sampler = resource.IsCombined ? As<SamplerVkImpl>(object) : nullptr) {
    entry.Sampler = sampler;
    data.Image.sampler = sampler->Handle();
  } else {
    Entry filled;
    if (!Fill(resource, *object, filled, data)) {
      KIT_ERROR("\"%s\" can't hold \"%s\"", resource.Name.c_str(), object->GetName());
      return;
    }
    filled.Object = object;
    filled.Sampler = std::move(entry.Sampler);
    entry = std::move(filled);
  }
  HasNewObject = true;
  // Dynamic buffers differ in their offsets only.
  IsChanged |= std::memcmp(&before, &data, sizeof data) != 0;
}

void BoundResources::SetInlineConstants(const void* constants, uint32_t first_word, uint32_t word_count) {
  std::memcpy(InlineConstants.data() + first_word, constants, word_count * 4);
}

ShaderResourceBindingVkImpl::ShaderResourceBindingVkImpl(RenderDeviceVkImpl& device,
                                                         PipelineResourceSignatureVkImpl& signature)
    : DeviceObject(device, signature.GetName()),
      Resources(device, signature, BoundResources::Variables::kOfBinding),
      m_Signature(&signature) {}

ShaderResourceBindingVkImpl::~ShaderResourceBindingVkImpl() {
  if (m_Set) m_Signature->Sets().Give(m_Set, m_SetUsedBy);
}

void ShaderResourceBindingVkImpl::WriteSet() {
  DescriptorSetPool& sets = m_Signature->Sets();
  // Draws that are recorded or on their way keep the set that they were given.
  if (m_Set && !m_Device.Queue().IsDone(m_SetUsedBy)) {
    sets.Give(m_Set, m_SetUsedBy);
    m_Set = VK_NULL_HANDLE;
  }
  if (!m_Set) m_Set = sets.Take();
  if (!m_Set) return;
  if (m_Signature->UpdateTemplate()) {
    m_Device.Api().vkUpdateDescriptorSetWithTemplate(m_Device.GetVkDevice(), m_Set, m_Signature->UpdateTemplate(),
                                                     Resources.Descriptors.data());
  }
  Resources.IsChanged = false;
}

}  // namespace Diligent
