/*
 * Turns a list of shader resources into what Vulkan needs to bind them: a descriptor set layout, a
 * pipeline layout and an update template, with the lists by which variables are found. The list
 * comes either from a description or from the resources of a pipeline's shaders. Both ways fill
 * m_Resources, attach the immutable samplers and then call Initialize, which numbers the
 * descriptors, checks the limits and makes the Vulkan objects. From then on m_Resources must not
 * grow or be reordered, since binding numbers are positions in it and the variable lists point
 * into it.
 */
#include "resource_signature.h"

#include <algorithm>

namespace Diligent {
namespace {

// Counting starts at 1, so 0 is free to mean no signature. It is atomic so that signatures made on
// different threads still get different ids.
std::atomic<uint64_t> next_unique_id = 1;

// Constant buffers are dynamic, so their offset is given when the set is bound and can change
// without writing the set again. Inline constants don't come here: PlaceResources skips them, as
// they are push constants and have no descriptor.
VkDescriptorType ToVkDescriptorType(const SignatureResource& resource) {
  switch (resource.Type) {
    case SHADER_RESOURCE_TYPE_CONSTANT_BUFFER:
      return VK_DESCRIPTOR_TYPE_UNIFORM_BUFFER_DYNAMIC;
    case SHADER_RESOURCE_TYPE_BUFFER_SRV:
    case SHADER_RESOURCE_TYPE_BUFFER_UAV:
      return VK_DESCRIPTOR_TYPE_STORAGE_BUFFER;
    case SHADER_RESOURCE_TYPE_TEXTURE_UAV:
      return VK_DESCRIPTOR_TYPE_STORAGE_IMAGE;
    case SHADER_RESOURCE_TYPE_SAMPLER:
      return VK_DESCRIPTOR_TYPE_SAMPLER;
    default:
      return resource.IsCombined ? VK_DESCRIPTOR_TYPE_COMBINED_IMAGE_SAMPLER : VK_DESCRIPTOR_TYPE_SAMPLED_IMAGE;
  }
}

// A storage buffer is one to Vulkan whether shaders write it or not.
bool Fits(SHADER_RESOURCE_TYPE place, SHADER_RESOURCE_TYPE resource) {
  // Both kinds become VK_DESCRIPTOR_TYPE_STORAGE_BUFFER above, so one descriptor serves either.
  // Other types must match exactly.
  const auto is_storage_buffer = [](SHADER_RESOURCE_TYPE type) {
    return type == SHADER_RESOURCE_TYPE_BUFFER_SRV || type == SHADER_RESOURCE_TYPE_BUFFER_UAV;
  };
  return place == resource || (is_storage_buffer(place) && is_storage_buffer(resource));
}

}  // namespace

// Stages other than these three are dropped. A result of 0 thus means that no usable stage was
// named, which Create refuses.
VkShaderStageFlags ToVkStages(SHADER_TYPE stages) {
  VkShaderStageFlags flags = 0;
  if (stages & SHADER_TYPE_VERTEX) flags |= VK_SHADER_STAGE_VERTEX_BIT;
  if (stages & SHADER_TYPE_PIXEL) flags |= VK_SHADER_STAGE_FRAGMENT_BIT;
  if (stages & SHADER_TYPE_COMPUTE) flags |= VK_SHADER_STAGE_COMPUTE_BIT;
  return flags;
}

PipelineResourceSignatureVkImpl::PipelineResourceSignatureVkImpl(RenderDeviceVkImpl& device, const char* name)
    : DeviceObject(device, name), m_UniqueId(next_unique_id++), m_Sets(device) {}

RefPtr<PipelineResourceSignatureVkImpl> PipelineResourceSignatureVkImpl::Create(
    RenderDeviceVkImpl& device, const PipelineResourceSignatureDesc& desc) {
  // When a later step fails, returning null lets go of this half-made signature. Its destructor
  // copes, since handles not yet made are still null.
  RefPtr<PipelineResourceSignatureVkImpl> signature = new PipelineResourceSignatureVkImpl(device, desc.Name);
  for (uint32_t i = 0; i < desc.NumResources; ++i) {
    const PipelineResourceDesc& wanted = desc.Resources[i];
    SignatureResource& resource = signature->m_Resources.emplace_back();
    resource.Name = wanted.Name ? wanted.Name : "";
    resource.Stages = wanted.ShaderStages;
    resource.Type = wanted.ResourceType;
    resource.VarType = wanted.VarType;
    resource.ArraySize = wanted.ArraySize;
    resource.IsCombined = desc.UseCombinedTextureSamplers && wanted.ResourceType == SHADER_RESOURCE_TYPE_TEXTURE_SRV;
    if (wanted.ResourceType == SHADER_RESOURCE_TYPE_INLINE_CONSTANTS) {
      // For inline constants the array size counts words: 16 becomes InlineWords = 16 and
      // ArraySize = 1, a single variable.
      resource.InlineWords = std::exchange(resource.ArraySize, 1);  // an array of words
    }
    if (resource.Name.empty() || resource.ArraySize == 0 || ToVkStages(resource.Stages) == 0 ||
        resource.Type == SHADER_RESOURCE_TYPE_UNKNOWN) {
      KIT_ERROR("signature \"%s\": resource %u has no name, type, stage or size", signature->GetName(), i);
      return nullptr;
    }
  }
  signature->SetImmutableSamplers({desc.ImmutableSamplers, desc.NumImmutableSamplers}, "_sampler");
  if (!signature->Initialize()) return nullptr;
  // Many pipelines share it. A picture that needs more sets than any before would wait for them: 2 ms were seen for 16.
  constexpr uint32_t kSetsAhead = 64;
  // A signature with nothing but inline constants has no descriptors, so its pipeline layout takes
  // no set and none are made ahead.
  if (signature->DescriptorCount() != 0) signature->m_Sets.Add(kSetsAhead);
  return signature;
}

RefPtr<PipelineResourceSignatureVkImpl> PipelineResourceSignatureVkImpl::CreateForShaders(
    RenderDeviceVkImpl& device, const PipelineStateCreateInfo& info, std::span<ShaderVkImpl* const> shaders) {
  RefPtr<PipelineResourceSignatureVkImpl> signature = new PipelineResourceSignatureVkImpl(device, info.Name);
  const PipelineResourceLayoutDesc& layout = info.ResourceLayout;
  const char* suffix = "_sampler";
  for (ShaderVkImpl* shader : shaders) {
    suffix = shader->GetDesc().CombinedSamplerSuffix;
    for (const ShaderResource& found : shader->Resources()) {
      // Resources are not merged between shaders: a texture that both the vertex and the pixel
      // shader use gets two entries, each with its own binding and variable.
      SignatureResource& resource = signature->m_Resources.emplace_back();
      resource.Name = found.Name;
      resource.Stages = shader->GetDesc().ShaderType;
      resource.Type = found.Type;
      resource.ArraySize = found.ArraySize;
      resource.IsCombined = found.IsCombined;
      resource.InlineWords = found.InlineWords;
      resource.VarType = layout.DefaultVariableType;
      // There is no break, so of several layout entries that match, the last decides.
      for (uint32_t i = 0; i < layout.NumVariables; ++i) {
        const ShaderResourceVariableDesc& variable = layout.Variables[i];
        if ((variable.ShaderStages & resource.Stages) && resource.Name == variable.Name) {
          resource.VarType = variable.Type;
        }
      }
    }
  }
  // The flag stands in the loop's condition and so turns off the whole check. A name that no
  // shader has only brings a warning, and the pipeline is still made.
  for (uint32_t i = 0; i < layout.NumVariables && !(info.Flags & PSO_CREATE_FLAG_IGNORE_MISSING_VARIABLES); ++i) {
    const auto is_it = [&](const SignatureResource& resource) {
      return (resource.Stages & layout.Variables[i].ShaderStages) && resource.Name == layout.Variables[i].Name;
    };
    if (std::none_of(signature->m_Resources.begin(), signature->m_Resources.end(), is_it)) {
      KIT_WARNING("pipeline \"%s\": its shaders have no \"%s\"", signature->GetName(), layout.Variables[i].Name);
    }
  }
  signature->SetImmutableSamplers({layout.ImmutableSamplers, layout.NumImmutableSamplers}, suffix);
  return signature->Initialize() ? signature : nullptr;
}

// A sampler is given by its own name or by that of its texture.
void PipelineResourceSignatureVkImpl::SetImmutableSamplers(std::span<const ImmutableSamplerDesc> samplers,
                                                           const char* suffix) {
  // With the name "g_Tex" and the suffix "_sampler", this finds a combined texture "g_Tex" and
  // separate samplers called "g_Tex" or "g_Tex_sampler". The search goes on after a match, because
  // each stage may have its own entry. The sampler is made at the first match and shared by the
  // rest, so a description that matches nothing makes none.
  for (const ImmutableSamplerDesc& wanted : samplers) {
    RefPtr<SamplerVkImpl> sampler;
    const std::string name = wanted.SamplerOrTextureName ? wanted.SamplerOrTextureName : "";
    for (SignatureResource& resource : m_Resources) {
      const bool is_sampler = resource.Type == SHADER_RESOURCE_TYPE_SAMPLER;
      const bool is_it = (resource.Name == name && (is_sampler || resource.IsCombined)) ||
                         (is_sampler && resource.Name == name + suffix);
      if (!is_it || !(resource.Stages & wanted.ShaderStages)) continue;
      if (!sampler) sampler = SamplerVkImpl::Create(m_Device, wanted.Desc);
      resource.ImmutableSampler = sampler;
    }
  }
}

// The order matters: the limits are checked on counts from PlaceResources, and the layouts and the
// template use its binding numbers and offsets. The template also needs the set layout.
bool PipelineResourceSignatureVkImpl::Initialize() {
  PlaceResources();
  const VkPhysicalDeviceLimits& limits = m_Device.Vulkan().Properties.limits;
  // The last test keeps every place of a combined sampler below 0xFFFF, which means "none" in its
  // 16 bits: at most 65534 places are accepted, so the last is 65533. The product m_InlineWords *
  // 4 can wrap around for a huge count, but the comparison with kMaxInlineWords still refuses it.
  if (m_DynamicDescriptors.size() > limits.maxDescriptorSetUniformBuffersDynamic ||
      m_DynamicDescriptors.size() > kMaxDynamicOffsets || m_InlineWords * 4 > limits.maxPushConstantsSize ||
      m_InlineWords > kMaxInlineWords || m_Descriptors.size() + m_CombinedCount >= kNoCombinedSampler) {
    KIT_ERROR("\"%s\": %zu descriptors, %zu of them uniform buffers, and %u bytes of inline constants are too much",
              GetName(), m_Descriptors.size(), m_DynamicDescriptors.size(), m_InlineWords * 4);
    return false;
  }
  ListVariables();
  if (!CreateLayouts() || !CreateUpdateTemplate()) return false;
  // Comes last, when the signature that it refers to is complete.
  m_StaticResources = std::make_unique<BoundResources>(m_Device, *this, BoundResources::kStatic);
  return true;
}

// Numbers descriptors in the order of the resources, one for each array element. A constant
// buffer, three combined textures and a storage buffer get FirstDescriptor 0, 1 and 4, five
// descriptors in all. The textures' samplers then take places 5, 6 and 7, and m_DynamicDescriptors
// holds just 0.
void PipelineResourceSignatureVkImpl::PlaceResources() {
  for (SignatureResource& resource : m_Resources) {
    m_Stages = m_Stages | resource.Stages;
    if (resource.Type == SHADER_RESOURCE_TYPE_INLINE_CONSTANTS) {
      // All inline constants share one range that starts at byte 0, so the largest block sets its
      // size, not the sum. Blocks of 4 and 16 words need 16.
      m_InlineWords = std::max(m_InlineWords, resource.InlineWords);
      m_InlineStages |= ToVkStages(resource.Stages);
      continue;
    }
    resource.DescriptorType = ToVkDescriptorType(resource);
    // The position in m_Resources, so inline constants leave a gap in the binding numbers.
    // CreateLayouts relies on this to index its sampler lists.
    resource.Binding = uint32_t(&resource - m_Resources.data());
    resource.FirstDescriptor = DescriptorCount();
    resource.FirstDynamic = uint32_t(m_DynamicDescriptors.size());
    // Bounds the loop below, which would otherwise add a descriptor for each element of an absurd
    // size. The clamped 65535 alone is enough for Initialize to refuse.
    resource.ArraySize = std::min<uint32_t>(resource.ArraySize, kNoCombinedSampler);  // and is refused as too much
    for (uint32_t i = 0; i < resource.ArraySize; ++i) {
      if (resource.Type == SHADER_RESOURCE_TYPE_CONSTANT_BUFFER) m_DynamicDescriptors.push_back(DescriptorCount());
      m_Descriptors.push_back({resource.Type, kNoCombinedSampler});
      m_CombinedCount += resource.IsCombined;
    }
  }
  // Has no room for the samplers of combined textures, because a VkDescriptorImageInfo carries the
  // view and its sampler together.
  m_DescriptorsToWrite.resize(DescriptorCount());
  // The samplers of combined textures lie behind all descriptors.
  uint32_t next_sampler = DescriptorCount();
  // Needs a second pass, since the first sampler's place is known only when all descriptors are
  // counted.
  for (const SignatureResource& resource : m_Resources) {
    for (uint32_t i = 0; resource.IsCombined && i < resource.ArraySize; ++i) {
      m_Descriptors[resource.FirstDescriptor + i].CombinedSampler = uint16_t(next_sampler++);
    }
  }
}

void PipelineResourceSignatureVkImpl::ListVariables() {
  for (const SignatureResource& resource : m_Resources) {
    // An immutable sampler of its own leaves nothing to set, so it gets no variable. A combined
    // texture with one keeps its variable, for the texture.
    if (resource.Type == SHADER_RESOURCE_TYPE_SAMPLER && resource.ImmutableSampler) continue;
    // Inline constants belong to each binding even when they are declared static.
    const bool is_static = resource.VarType == SHADER_RESOURCE_VARIABLE_TYPE_STATIC &&
                           resource.Type != SHADER_RESOURCE_TYPE_INLINE_CONSTANTS;
    SignatureVariables& variables = m_Variables[is_static ? BoundResources::kStatic : BoundResources::kOfBinding];
    const uint16_t variable = uint16_t(variables.Resources.size());
    variables.Resources.push_back(&resource);
    uint16_t& index = variables.Indices.emplace_back();
    // A stage's list holds positions in variables.Resources. The index is overwritten by each
    // stage that has the resource, so the order of the calls below makes vertex win over pixel and
    // pixel over compute: at 2 in Pixel and 0 in Vertex, it ends as 0.
    const auto add = [&](SHADER_TYPE stage, std::vector<uint16_t>& of_stage) {
      if (!(resource.Stages & stage)) return;
      index = uint16_t(of_stage.size());
      of_stage.push_back(variable);
    };
    add(SHADER_TYPE_COMPUTE, variables.Compute);
    add(SHADER_TYPE_PIXEL, variables.Pixel);
    add(SHADER_TYPE_VERTEX, variables.Vertex);
  }
}

bool PipelineResourceSignatureVkImpl::CreateLayouts() {
  VulkanDevice& vulkan = m_Device.Vulkan();
  std::vector<VkDescriptorSetLayoutBinding> bindings;
  std::vector<VkDescriptorPoolSize> sizes;
  // Sized at once and kept until the layout is made, because the bindings point into these lists.
  std::vector<std::vector<VkSampler>> samplers(m_Resources.size());
  for (const SignatureResource& resource : m_Resources) {
    if (resource.Type == SHADER_RESOURCE_TYPE_INLINE_CONSTANTS) continue;
    VkDescriptorSetLayoutBinding& binding = bindings.emplace_back();
    binding.binding = resource.Binding;
    binding.descriptorType = resource.DescriptorType;
    binding.descriptorCount = resource.ArraySize;
    binding.stageFlags = ToVkStages(resource.Stages);
    if (resource.ImmutableSampler) {
      // Vulkan reads one handle for each array element, so the same sampler is repeated.
      samplers[resource.Binding].assign(resource.ArraySize, resource.ImmutableSampler->Handle());
      binding.pImmutableSamplers = samplers[resource.Binding].data();
    }
    sizes.push_back({resource.DescriptorType, resource.ArraySize});
  }
  VkDescriptorSetLayoutCreateInfo set_info{VK_STRUCTURE_TYPE_DESCRIPTOR_SET_LAYOUT_CREATE_INFO};
  set_info.bindingCount = uint32_t(bindings.size());
  set_info.pBindings = bindings.data();
  if (!vulkan.Check(vulkan.Api.vkCreateDescriptorSetLayout(vulkan.Handle, &set_info, nullptr, &m_SetLayout),
                    "laying out the %u resources of \"%s\"", DescriptorCount(), GetName())) {
    return false;
  }
  vulkan.Name(VK_OBJECT_TYPE_DESCRIPTOR_SET_LAYOUT, m_SetLayout, GetName());
  const VkPushConstantRange range{m_InlineStages, 0, m_InlineWords * 4};
  VkPipelineLayoutCreateInfo info{VK_STRUCTURE_TYPE_PIPELINE_LAYOUT_CREATE_INFO};
  // Vulkan allows no push constant range of size 0, so without inline words the range is left out.
  // The set is likewise left out when there are no descriptors, though an empty set layout is
  // still made.
  info.setLayoutCount = !m_Descriptors.empty() ? 1 : 0;
  info.pSetLayouts = &m_SetLayout;
  info.pushConstantRangeCount = m_InlineWords != 0 ? 1 : 0;
  info.pPushConstantRanges = &range;
  m_Sets.Initialize(m_SetLayout, std::move(sizes), GetName());
  if (!vulkan.Check(vulkan.Api.vkCreatePipelineLayout(vulkan.Handle, &info, nullptr, &m_PipelineLayout),
                    "making the pipeline layout of \"%s\"", GetName())) {
    return false;
  }
  vulkan.Name(VK_OBJECT_TYPE_PIPELINE_LAYOUT, m_PipelineLayout, GetName());
  return true;
}

bool PipelineResourceSignatureVkImpl::CreateUpdateTemplate() {
  VulkanDevice& vulkan = m_Device.Vulkan();
  std::vector<VkDescriptorUpdateTemplateEntry> entries;
  for (const SignatureResource& resource : m_Resources) {
    // Such a sampler is part of the set layout and is never written. A combined texture stays in
    // even when its sampler is immutable, for its view must be written.
    const bool is_fixed = resource.Type == SHADER_RESOURCE_TYPE_SAMPLER && resource.ImmutableSampler;
    if (resource.Type == SHADER_RESOURCE_TYPE_INLINE_CONSTANTS || is_fixed) continue;
    VkDescriptorUpdateTemplateEntry& entry = entries.emplace_back();
    entry.dstBinding = resource.Binding;
    entry.descriptorCount = resource.ArraySize;
    entry.descriptorType = resource.DescriptorType;
    // Matches an array of DescriptorData indexed by descriptor. On a 64-bit platform an element
    // has 24 bytes, so a resource with FirstDescriptor 4 is read from byte 96.
    entry.offset = resource.FirstDescriptor * sizeof(DescriptorData);
    entry.stride = sizeof(DescriptorData);
  }
  // A template must have at least one entry. Without any, m_UpdateTemplate stays null and this
  // still counts as success.
  if (entries.empty()) return true;
  VkDescriptorUpdateTemplateCreateInfo info{VK_STRUCTURE_TYPE_DESCRIPTOR_UPDATE_TEMPLATE_CREATE_INFO};
  info.descriptorUpdateEntryCount = uint32_t(entries.size());
  info.pDescriptorUpdateEntries = entries.data();
  info.templateType = VK_DESCRIPTOR_UPDATE_TEMPLATE_TYPE_DESCRIPTOR_SET;
  info.descriptorSetLayout = m_SetLayout;
  if (!vulkan.Check(vulkan.Api.vkCreateDescriptorUpdateTemplate(vulkan.Handle, &info, nullptr, &m_UpdateTemplate),
                    "making the update template of \"%s\"", GetName())) {
    return false;
  }
  vulkan.Name(VK_OBJECT_TYPE_DESCRIPTOR_UPDATE_TEMPLATE, m_UpdateTemplate, GetName());
  return true;
}

// Also runs for a signature whose Initialize failed midway, hence the checks for null.
PipelineResourceSignatureVkImpl::~PipelineResourceSignatureVkImpl() {
  const VolkDeviceTable& api = m_Device.Api();
  const VkDevice device = m_Device.GetVkDevice();
  if (m_UpdateTemplate) api.vkDestroyDescriptorUpdateTemplate(device, m_UpdateTemplate, nullptr);
  if (m_PipelineLayout) api.vkDestroyPipelineLayout(device, m_PipelineLayout, nullptr);
  if (m_SetLayout) api.vkDestroyDescriptorSetLayout(device, m_SetLayout, nullptr);
}

RefPtr<IShaderResourceBinding> PipelineResourceSignatureVkImpl::CreateShaderResourceBinding(
    bool init_static_resources) {
  RefPtr<ShaderResourceBindingVkImpl> binding = new ShaderResourceBindingVkImpl(m_Device, *this);
  // The static resources are copied at this moment; nothing here passes on what is set to the
  // signature's static variables later.
  if (init_static_resources) binding->Resources.CopyStaticResources(*m_StaticResources);
  return binding;
}

// Returns the first match, as a pointer that is good while the signature lives. The signature's
// array may be larger than the shader's: a place for 8 textures serves a shader that declares 4,
// but not one that declares 16. IsCombined must be equal, because it decides the descriptor type
// of a texture.
const SignatureResource* PipelineResourceSignatureVkImpl::Find(SHADER_TYPE stage,
                                                               const ShaderResource& resource) const {
  for (const SignatureResource& place : m_Resources) {
    if ((place.Stages & stage) && place.Name == resource.Name && Fits(place.Type, resource.Type) &&
        place.IsCombined == resource.IsCombined && place.ArraySize >= resource.ArraySize) {
      return &place;
    }
  }
  return nullptr;
}

}  // namespace Diligent
