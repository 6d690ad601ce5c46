/*
 * Keeps a shader's SPIR-V words with the resources read from them, and makes Vulkan modules of
 * them on demand. Create copies and checks the words once; Bind then rewrites them for a
 * signature, with the bindings that it chose. Bound modules are held weakly, so that one is shared
 * while somebody uses it and made anew after that.
 */
#include "shader.h"

#include <cstring>

#include "resource_signature.h"

namespace Diligent {
ShaderVkImpl::ShaderVkImpl(RenderDeviceVkImpl& device, const ShaderCreateInfo& info)
    : DeviceObject(device, info.Desc.Name),
      m_Desc(info.Desc),
      m_SamplerSuffix(info.Desc.CombinedSamplerSuffix ? info.Desc.CombinedSamplerSuffix : ""),
      m_EntryPoint(info.EntryPoint ? info.EntryPoint : "main"),
      m_Words(info.ByteCodeSize / 4) {
  m_Desc.Name = GetName();
  // Points at the shader's own copy, since the caller's text may be gone later. A missing suffix
  // becomes an empty text, not null.
  m_Desc.CombinedSamplerSuffix = m_SamplerSuffix.c_str();
  if (!m_Words.empty()) std::memcpy(m_Words.data(), info.ByteCode, m_Words.size() * 4);
}

RefPtr<ShaderVkImpl> ShaderVkImpl::Create(RenderDeviceVkImpl& device, const ShaderCreateInfo& info) {
  const char* name = info.Desc.Name ? info.Desc.Name : "";
  // The constructor divides the size by four, so 10 bytes would lose their last two without a
  // word.
  if (!info.ByteCode || info.ByteCodeSize == 0 || info.ByteCodeSize % 4 != 0) {
    KIT_ERROR("shader \"%s\": no SPIR-V (%zu bytes)", name, info.ByteCodeSize);
    return nullptr;
  }
  RefPtr<ShaderVkImpl> shader = new ShaderVkImpl(device, info);
  const std::string fault =
      ReadResources(shader->m_Words, shader->m_EntryPoint, info.Desc.ShaderType, shader->m_Resources);
  if (!fault.empty()) {
    KIT_ERROR("shader \"%s\" is refused: %s", name, fault.c_str());
    return nullptr;
  }
  return shader;
}

ShaderResourceDesc ShaderVkImpl::GetResourceDesc(uint32_t index) const {
  if (index >= m_Resources.size()) return {};
  const ShaderResource& resource = m_Resources[index];
  return {resource.Name.c_str(), resource.Type, resource.ArraySize};
}

std::shared_ptr<const BoundModule> ShaderVkImpl::Bind(const PipelineResourceSignatureVkImpl& signature) {
  // Held until the new module is listed, so that two threads with the same signature don't both
  // make one.
  std::lock_guard lock(m_Mutex);
  std::erase_if(m_Modules, [](const auto& entry) { return entry.second.expired(); });
  for (const auto& [id, module] : m_Modules) {
    // Matched by id, not by address, which a later signature may take over from one that is gone.
    if (id != signature.UniqueId()) continue;
    // Can still fail after the sweep above: the last owner may let go at any moment, without this
    // lock.
    if (std::shared_ptr<const BoundModule> alive = module.lock()) return alive;
  }

  std::vector<ResourceBindingNumber> bindings;
  for (const ShaderResource& resource : m_Resources) {
    // These are push constants, which have no descriptor binding.
    if (resource.Type == SHADER_RESOURCE_TYPE_INLINE_CONSTANTS) continue;
    const SignatureResource* place = signature.Find(m_Desc.ShaderType, resource);
    if (!place) {
      KIT_ERROR("shader \"%s\": signature \"%s\" has no fitting resource \"%s\"", GetName(), signature.GetName(),
                resource.Name.c_str());
      return nullptr;
    }
    bindings.push_back({resource.Id, place->Binding});
  }
  auto bound = std::make_shared<BoundModule>();
  bound->Words = Rebind(m_Words, bindings);
  VulkanDevice& vulkan = m_Device.Vulkan();
  VkShaderModuleCreateInfo info{VK_STRUCTURE_TYPE_SHADER_MODULE_CREATE_INFO};
  info.codeSize = bound->Words.size() * 4;
  info.pCode = bound->Words.data();
  VkShaderModule module = VK_NULL_HANDLE;
  if (!vulkan.Check(vulkan.Api.vkCreateShaderModule(vulkan.Handle, &info, nullptr, &module),
                    "creating the module of shader \"%s\"", GetName())) {
    return nullptr;
  }
  vulkan.Name(VK_OBJECT_TYPE_SHADER_MODULE, module, GetName());
  bound->Module = {vulkan.Handle, module, vulkan.Api.vkDestroyShaderModule};
  m_Modules.emplace_back(signature.UniqueId(), bound);
  return bound;
}

}  // namespace Diligent
