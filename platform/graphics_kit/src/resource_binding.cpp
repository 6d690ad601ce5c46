/*
 * Keeps what is bound to a signature's variables and writes it into descriptor sets. A variable
 * finds its resource by its own position and passes calls on to its BoundResources. Set checks an
 * object, stores it in m_Objects and raises HasNewObject, and also IsChanged when the descriptors
 * would differ. WriteSet fills a set from those objects, with placeholders where nothing is set,
 * and lowers IsChanged. Constant buffers also have pointers to heap places, so a change of offset
 * alone needs no new set.
 */
#include "resource_binding.h"

#include <algorithm>

#include "resource_signature.h"
#include "resource_state.h"

namespace Diligent {

// The variable stores no index: its position in the owner's m_Variables is the index into the
// signature's list, so the third variable gives 2. A copy of a variable outside that vector would
// give a meaningless position.
const SignatureResource& ShaderResourceVariableVkImpl::Resource() const {
  const size_t position = this - Owner->m_Variables.data();
  return Owner->m_Signature.Variables(Owner->m_Kind).GetResource(position);
}

void ShaderResourceVariableVkImpl::Set(IDeviceObject* object, uint32_t array_index) {
  Owner->Set(Resource(), array_index, object);
}

void ShaderResourceVariableVkImpl::SetInlineConstants(const void* constants, uint32_t first_word, uint32_t word_count) {
  const SignatureResource& resource = Resource();
  // Added in 64 bits: in 32, a first_word of 4294967295 and a count of 2 would wrap to 1 and pass.
  // The owner's SetInlineConstants copies without a check and relies on this one.
  if (resource.Type == SHADER_RESOURCE_TYPE_INLINE_CONSTANTS &&
      uint64_t(first_word) + word_count <= resource.InlineWords) {
    Owner->SetInlineConstants(constants, first_word, word_count);
  } else {
    KIT_ERROR("\"%s\" has no %u words of inline constants at %u", resource.Name.c_str(), word_count, first_word);
  }
}

IDeviceObject* ShaderResourceVariableVkImpl::Get(uint32_t array_index) const {
  const SignatureResource& resource = Resource();
  if (array_index >= resource.ArraySize || resource.Type == SHADER_RESOURCE_TYPE_INLINE_CONSTANTS) return nullptr;
  return Owner->GetObject(resource.FirstDescriptor + array_index);
}

uint32_t ShaderResourceVariableVkImpl::GetIndex() const {
  return Owner->m_Signature.Variables(Owner->m_Kind).Indices[this - Owner->m_Variables.data()];
}

ShaderResourceDesc ShaderResourceVariableVkImpl::GetResourceDesc() const {
  const SignatureResource& resource = Resource();
  return {resource.Name.c_str(), resource.Type, resource.ArraySize};
}

// m_Objects has a slot for each descriptor, then one for each combined sampler: 3 descriptors and
// 1 combined sampler make slots 0 to 2 and slot 3. m_Variables must keep its size from here on,
// for callers get pointers into it.
BoundResources::BoundResources(RenderDeviceVkImpl& device, const PipelineResourceSignatureVkImpl& signature,
                               Variables variables)
    : m_Device(device),
      m_Signature(signature),
      m_Kind(variables),
      m_Variables(signature.Variables(variables).Resources.size()),
      m_Objects(signature.DescriptorCount() + signature.CombinedCount()) {
  for (ShaderResourceVariableVkImpl& variable : m_Variables) variable.Owner = this;
  if (signature.InlineWordCount() != 0) m_InlineConstants.reset(new uint32_t[signature.InlineWordCount()]());
  const size_t constant_count = signature.DynamicDescriptors().size();
  if (constant_count > m_FirstPlaces.size()) {
    m_MorePlaces.reset(new DynamicHeap::Place*[constant_count - m_FirstPlaces.size()]);
  }
  // Built-in places that the signature doesn't need are filled too, so a place can be followed
  // without a null check.
  for (size_t i = 0; i < std::max(constant_count, m_FirstPlaces.size()); ++i) {
    ConstantPlace(i) = &device.Heap().FixedPlace();
  }
}

// Adds what lies outside m_FirstPlaces. The extra places are written from index
// m_FirstPlaces.size() on, so the target needs room for the whole list, not just for the extras.
void BoundResources::CopyMoreConstants(DynamicHeap::Place** places, uint32_t* inline_constants) const {
  const size_t first = m_FirstPlaces.size(), constant_count = m_Signature.DynamicDescriptors().size();
  if (m_MorePlaces) std::copy_n(m_MorePlaces.get(), constant_count - first, places + first);
  if (m_InlineConstants) std::copy_n(m_InlineConstants.get(), m_Signature.InlineWordCount(), inline_constants);
}

IShaderResourceVariable* BoundResources::GetVariableByName(SHADER_TYPE stage, const char* name) {
  if (!name) return nullptr;
  const SignatureVariables& variables = m_Signature.Variables(m_Kind);
  for (size_t i = 0; i < m_Variables.size(); ++i) {
    const SignatureResource& resource = variables.GetResource(i);
    if ((resource.Stages & stage) && resource.Name == name) return &m_Variables[i];
  }
  return nullptr;
}

IShaderResourceVariable* BoundResources::GetVariableByIndex(SHADER_TYPE stage, uint32_t index) {
  const std::vector<uint16_t>& variables = m_Signature.Variables(m_Kind).OfStage(stage);
  return index < variables.size() ? &m_Variables[variables[index]] : nullptr;
}

uint32_t BoundResources::GetVariableCount(SHADER_TYPE stage) const {
  return uint32_t(m_Signature.Variables(m_Kind).OfStage(stage).size());
}

// Both sides must have the same signature, as slots are matched by index. Empty slots in statics
// leave what is here alone. A copied place is a pointer, so both sides then look at the same place
// in the heap.
void BoundResources::CopyStaticResources(BoundResources& statics) {
  for (size_t i = 0; i < m_Objects.size(); ++i) {
    if (statics.m_Objects[i]) m_Objects[i] = statics.m_Objects[i];
  }
  for (size_t i = 0; i < m_Signature.DynamicDescriptors().size(); ++i) {
    if (statics.ConstantPlace(i)->Buffer) ConstantPlace(i) = statics.ConstantPlace(i);
  }
  IsChanged = HasNewObject = true;
}

// Set admits an object by this answer, and the static casts in FillDescriptors and GetUse rest on
// it: a type let through wrongly here would be cast to the wrong class there.
bool BoundResources::CanHold(const SignatureResource& resource, IDeviceObject& object) {
  const auto is_texture_view = [&](TEXTURE_VIEW_TYPE type) {
    auto* view = As<TextureViewVkImpl>(&object);
    return view && view->GetDesc().ViewType == type;
  };
  switch (resource.Type) {
    case SHADER_RESOURCE_TYPE_CONSTANT_BUFFER: {
      auto* buffer = As<BufferVkImpl>(&object);
      return buffer && (buffer->GetDesc().BindFlags & BIND_UNIFORM_BUFFER);
    }
    case SHADER_RESOURCE_TYPE_BUFFER_SRV:
    case SHADER_RESOURCE_TYPE_BUFFER_UAV:
      return As<BufferViewVkImpl>(&object) != nullptr;
    case SHADER_RESOURCE_TYPE_TEXTURE_SRV:
      return is_texture_view(TEXTURE_VIEW_SHADER_RESOURCE);
    case SHADER_RESOURCE_TYPE_TEXTURE_UAV:
      return is_texture_view(TEXTURE_VIEW_UNORDERED_ACCESS);
    case SHADER_RESOURCE_TYPE_SAMPLER:
      return As<SamplerVkImpl>(&object) != nullptr;
    default:
      return false;
  }
}

// What a shader sees where nothing is set: zeros, or a texel of nothing.
void BoundResources::FillDescriptors(DescriptorData* descriptors) const {
  const RenderDeviceVkImpl::Placeholders& nothing = m_Device.GetPlaceholders();
  const uint32_t most_constants = m_Device.Vulkan().Properties.limits.maxUniformBufferRange;
  for (uint32_t i = 0; i < m_Signature.DescriptorCount(); ++i) {
    DescriptorData& data = descriptors[i];
    IDeviceObject* const object = m_Objects[i];
    const SignatureDescriptor& descriptor = m_Signature.Descriptors()[i];
    switch (descriptor.Type) {
      case SHADER_RESOURCE_TYPE_CONSTANT_BUFFER:
        data.Buffer = {nothing.Buffer, 0, VK_WHOLE_SIZE};
        if (auto* buffer = static_cast<BufferVkImpl*>(object)) {
          // A dynamic buffer is described as the start of the shared heap, with its offset left to
          // its heap place, so equal sizes give equal descriptors. The range is capped at what
          // Vulkan accepts: 100,000 bytes under a limit of 65,536 become 65,536.
          data.Buffer = {buffer->IsDynamic() ? m_Device.Heap().Handle() : buffer->Handle(), 0,
                         std::min<uint64_t>(buffer->GetDesc().Size, most_constants)};
        }
        break;
      case SHADER_RESOURCE_TYPE_BUFFER_SRV:
      case SHADER_RESOURCE_TYPE_BUFFER_UAV:
        data.Buffer = {nothing.Buffer, 0, VK_WHOLE_SIZE};
        if (auto* view = static_cast<BufferViewVkImpl*>(object)) {
          data.Buffer = {view->Buffer().Handle(), view->GetDesc().ByteOffset, view->GetDesc().ByteWidth};
        }
        break;
      case SHADER_RESOURCE_TYPE_TEXTURE_SRV:
      case SHADER_RESOURCE_TYPE_TEXTURE_UAV: {
        const bool is_read = descriptor.Type == SHADER_RESOURCE_TYPE_TEXTURE_SRV;
        data.Image = {nothing.Sampler, is_read ? nothing.SampledView : nothing.StorageView, VK_IMAGE_LAYOUT_GENERAL};
        if (auto* view = static_cast<TextureViewVkImpl*>(object)) {
          data.Image.imageView = view->Handle();
          // The layout written here must be the one that the image is in when the shader reads it.
          // GetUse asks for the same SampledState, and the two have to agree.
          if (is_read) data.Image.imageLayout = GetStateAccess(view->Texture().SampledState()).Layout;
        }
        // The sampler has its own slot, so it can be set before the view and is kept when another
        // view is set.
        if (descriptor.CombinedSampler != kNoCombinedSampler && m_Objects[descriptor.CombinedSampler]) {
          data.Image.sampler = static_cast<SamplerVkImpl*>(m_Objects[descriptor.CombinedSampler].Get())->Handle();
        }
        break;
      }
      default:
        data.Image = {object ? static_cast<SamplerVkImpl*>(object)->Handle() : nothing.Sampler, VK_NULL_HANDLE,
                      VK_IMAGE_LAYOUT_UNDEFINED};
        break;
    }
  }
}

// Finds the texture or buffer behind a descriptor and the state that it is needed in. Views are
// dereferenced unchecked, so a caller must skip empty slots. Samplers have no state to track and
// give an empty Use.
BoundResources::Use BoundResources::GetUse(uint32_t descriptor) const {
  IDeviceObject* const object = m_Objects[descriptor];
  switch (m_Signature.Descriptors()[descriptor].Type) {
    case SHADER_RESOURCE_TYPE_CONSTANT_BUFFER:
      return {nullptr, static_cast<BufferVkImpl*>(object), RESOURCE_STATE_CONSTANT_BUFFER};
    case SHADER_RESOURCE_TYPE_BUFFER_SRV:
    case SHADER_RESOURCE_TYPE_BUFFER_UAV: {
      auto* view = static_cast<BufferViewVkImpl*>(object);
      return {nullptr, &view->Buffer(),
              view->GetDesc().ViewType == BUFFER_VIEW_UNORDERED_ACCESS ? RESOURCE_STATE_UNORDERED_ACCESS
                                                                       : RESOURCE_STATE_SHADER_RESOURCE};
    }
    case SHADER_RESOURCE_TYPE_TEXTURE_SRV: {
      TextureVkImpl& texture = static_cast<TextureViewVkImpl*>(object)->Texture();
      return {&texture, nullptr, texture.SampledState()};
    }
    case SHADER_RESOURCE_TYPE_TEXTURE_UAV:
      return {&static_cast<TextureViewVkImpl*>(object)->Texture(), nullptr, RESOURCE_STATE_UNORDERED_ACCESS};
    default:
      return {};
  }
}

void BoundResources::Set(const SignatureResource& resource, uint32_t array_index, IDeviceObject* object) {
  if (array_index >= resource.ArraySize || resource.Type == SHADER_RESOURCE_TYPE_INLINE_CONSTANTS) {
    KIT_ERROR("\"%s\" has no element %u to set", resource.Name.c_str(), array_index);
    return;
  }
  const uint32_t index = resource.FirstDescriptor + array_index;
  const uint32_t sampler_index = m_Signature.Descriptors()[index].CombinedSampler;
  // A sampler set on a texture that has a combined sampler goes to the sampler's slot and leaves
  // the view in place. CanHold is passed over here, as it would refuse a sampler for a texture.
  const bool is_combined_sampler = sampler_index != kNoCombinedSampler && As<SamplerVkImpl>(object);
  if (object && !is_combined_sampler && !CanHold(resource, *object)) {
    KIT_ERROR("\"%s\" can't hold \"%s\"", resource.Name.c_str(), object->GetName());
    return;
  }
  RefPtr<IDeviceObject>& place = m_Objects[is_combined_sampler ? sampler_index : index];
  if (place == object) return;
  bool is_same_memory = false;
  if (resource.Type == SHADER_RESOURCE_TYPE_CONSTANT_BUFFER) {
    // Dynamic buffers of one size differ in their offsets only.
    auto* buffer = static_cast<BufferVkImpl*>(object);
    DynamicHeap::Place& after = buffer && buffer->IsDynamic() ? buffer->HeapPlace : m_Device.Heap().FixedPlace();
    // The old place may lie inside the old buffer, so it is read before the assignment to place,
    // which can release that buffer.
    const DynamicHeap::Place& before = *std::exchange(ConstantPlace(resource.FirstDynamic + array_index), &after);
    // Two dynamic buffers of 256 bytes have the same descriptor, so swapping them leaves IsChanged
    // as it was. Going from 256 to 512 bytes, or between the heap and a buffer of its own, means
    // writing the set again.
    is_same_memory = before.Buffer && after.Buffer && before.Size == after.Size;
  }
  place = object;
  HasNewObject = true;
  IsChanged |= !is_same_memory;
}

void BoundResources::SetInlineConstants(const void* constants, uint32_t first_word, uint32_t word_count) {
  // The pointer counts in words and memcpy in bytes: 3 words at word 2 fill bytes 8 to 19.
  std::memcpy(m_InlineConstants.get() + first_word, constants, word_count * 4);
}

ShaderResourceBindingVkImpl::ShaderResourceBindingVkImpl(RenderDeviceVkImpl& device,
                                                         PipelineResourceSignatureVkImpl& signature)
    : DeviceObject(device, nullptr),
      m_Signature(&signature),
      m_IsForCompute(signature.IsForCompute()),
      Resources(device, signature, BoundResources::kOfBinding) {}

ShaderResourceBindingVkImpl::~ShaderResourceBindingVkImpl() {
  // Goes back with the fence value of its last use, as submitted draws may still read it.
  if (m_Set) m_Signature->Sets().Give(m_Set, m_SetUsedBy);
}

const char* ShaderResourceBindingVkImpl::GetName() const { return m_Signature->GetName(); }

// A set whose last use is done is rewritten in place. One still in use is exchanged for another,
// because updating it under pending commands would break Vulkan's rules.
void ShaderResourceBindingVkImpl::WriteSet() {
  DescriptorSetPool& sets = m_Signature->Sets();
  // Draws that are recorded or on their way keep the set that they were given.
  if (m_Set && !m_Device.Queue().IsDone(m_SetUsedBy)) {
    sets.Give(m_Set, m_SetUsedBy);
    m_Set = VK_NULL_HANDLE;
  }
  if (!m_Set && m_Signature->DescriptorCount() != 0) m_Set = sets.Take();
  if (m_Set && m_Signature->UpdateTemplate()) {
    DescriptorData* descriptors = m_Signature->DescriptorsToWrite();
    Resources.FillDescriptors(descriptors);
    m_Device.Api().vkUpdateDescriptorSetWithTemplate(m_Device.GetVkDevice(), m_Set, m_Signature->UpdateTemplate(),
                                                     descriptors);
  }
  // Stays true when the pool gave no set although the signature has descriptors, so that the write
  // is still owed. A signature without descriptors needs no set and counts as written.
  Resources.IsChanged = !m_Set && m_Signature->DescriptorCount() != 0;
}

}  // namespace Diligent
