#include "shader.h"

#include <cstring>
#include <exception>
#include <spirv_cross.hpp>

#include "resource_signature.h"
#include "spirv_module.h"

namespace Diligent {
namespace {

int ToExecutionModel(SHADER_TYPE type) {
  switch (type) {
    case SHADER_TYPE_VERTEX:
      return spv::ExecutionModelVertex;
    case SHADER_TYPE_PIXEL:
      return spv::ExecutionModelFragment;
    case SHADER_TYPE_COMPUTE:
      return spv::ExecutionModelGLCompute;
    default:
      return -2;
  }
}

// Blocks go by the name of their type, all else by that of the variable.
std::string GetResourceName(const spirv_cross::Compiler& compiler, const spirv_cross::Resource& resource,
                            bool is_block) {
  const std::string& type = compiler.get_name(resource.base_type_id);
  const std::string& variable = compiler.get_name(resource.id);
  const std::string& first = is_block ? type : variable;
  return first.empty() ? (is_block ? variable : type) : first;
}

}  // namespace

ShaderVkImpl::ShaderVkImpl(RenderDeviceVkImpl& device, const ShaderCreateInfo& info)
    : DeviceObject(device, info.Desc.Name),
      m_Desc(info.Desc),
      m_SamplerSuffix(info.Desc.CombinedSamplerSuffix ? info.Desc.CombinedSamplerSuffix : ""),
      m_EntryPoint(info.EntryPoint ? info.EntryPoint : "main"),
      m_Words(info.ByteCodeSize / 4) {
  m_Desc.Name = GetName();
  m_Desc.CombinedSamplerSuffix = m_SamplerSuffix.c_str();
  if (!m_Words.empty()) std::memcpy(m_Words.data(), info.ByteCode, m_Words.size() * 4);
}

RefPtr<ShaderVkImpl> ShaderVkImpl::Create(RenderDeviceVkImpl& device, const ShaderCreateInfo& info) {
  const char* name = info.Desc.Name ? info.Desc.Name : "";
  if (!info.ByteCode || info.ByteCodeSize == 0 || info.ByteCodeSize % 4 != 0) {
    KIT_ERROR("shader \"%s\": no SPIR-V (%zu bytes)", name, info.ByteCodeSize);
    return nullptr;
  }
  RefPtr<ShaderVkImpl> shader = new ShaderVkImpl(device, info);
  const int model = FindEntryPoint(shader->m_Words, shader->m_EntryPoint);
  if (model != ToExecutionModel(info.Desc.ShaderType)) {
    KIT_ERROR("shader \"%s\": its module has no entry point \"%s\" of the stage asked for (%#x; execution model %d)",
              name, shader->m_EntryPoint.c_str(), info.Desc.ShaderType, model);
    return nullptr;
  }
  return shader->Reflect() ? shader : nullptr;
}

bool ShaderVkImpl::Reflect() try {
  spirv_cross::Compiler compiler(m_Words.data(), m_Words.size());
  compiler.set_entry_point(m_EntryPoint, spv::ExecutionModel(ToExecutionModel(m_Desc.ShaderType)));
  const spirv_cross::ShaderResources found = compiler.get_shader_resources(compiler.get_active_interface_variables());

  bool is_bindable = true;
  const auto add = [&](const auto& resources, SHADER_RESOURCE_TYPE type, bool is_block, bool is_combined) {
    for (const spirv_cross::Resource& found_resource : resources) {
      ShaderResource& resource = m_Resources.emplace_back();
      resource.Name = GetResourceName(compiler, found_resource, is_block);
      resource.Type = type;
      resource.Id = found_resource.id;
      resource.IsCombined = is_combined;
      const spirv_cross::SPIRType& shape = compiler.get_type(found_resource.type_id);
      for (uint32_t size : shape.array) resource.ArraySize *= size;
      const bool is_texel_buffer =
          !is_block && shape.basetype != spirv_cross::SPIRType::Sampler && shape.image.dim == spv::DimBuffer;
      if (resource.ArraySize != 0 && !is_texel_buffer) continue;
      KIT_ERROR("shader \"%s\": \"%s\" is a %s, which can't be bound", GetName(), resource.Name.c_str(),
                is_texel_buffer ? "texel buffer" : "array without an end");
      is_bindable = false;
    }
  };
  add(found.uniform_buffers, SHADER_RESOURCE_TYPE_CONSTANT_BUFFER, true, false);
  for (const spirv_cross::Resource& buffer : found.storage_buffers) {
    const bool is_read_only = compiler.get_buffer_block_flags(buffer.id).get(spv::DecorationNonWritable);
    add(std::initializer_list<spirv_cross::Resource>{buffer},
        is_read_only ? SHADER_RESOURCE_TYPE_BUFFER_SRV : SHADER_RESOURCE_TYPE_BUFFER_UAV, true, false);
  }
  add(found.sampled_images, SHADER_RESOURCE_TYPE_TEXTURE_SRV, false, true);
  add(found.separate_images, SHADER_RESOURCE_TYPE_TEXTURE_SRV, false, false);
  add(found.storage_images, SHADER_RESOURCE_TYPE_TEXTURE_UAV, false, false);
  add(found.separate_samplers, SHADER_RESOURCE_TYPE_SAMPLER, false, false);
  for (const spirv_cross::Resource& block : found.push_constant_buffers) {
    add(std::initializer_list<spirv_cross::Resource>{block}, SHADER_RESOURCE_TYPE_INLINE_CONSTANTS, true, false);
    m_Resources.back().InlineWords =
        uint32_t(compiler.get_declared_struct_size(compiler.get_type(block.base_type_id)) + 3) / 4;
  }
  return is_bindable;
} catch (const std::exception& error) {
  KIT_ERROR("shader \"%s\": %s", GetName(), error.what());
  return false;
}

ShaderResourceDesc ShaderVkImpl::GetResourceDesc(uint32_t index) const {
  if (index >= m_Resources.size()) return {};
  const ShaderResource& resource = m_Resources[index];
  return {resource.Name.c_str(), resource.Type, resource.ArraySize};
}

std::shared_ptr<const BoundModule> ShaderVkImpl::Bind(const PipelineResourceSignatureVkImpl& signature) {
  std::lock_guard lock(m_Mutex);
  std::erase_if(m_Modules, [](const auto& entry) { return entry.second.expired(); });
  for (const auto& [id, module] : m_Modules) {
    if (id != signature.UniqueId()) continue;
    if (std::shared_ptr<const BoundModule> alive = module.lock()) return alive;
  }

  std::vector<ResourceBindingNumber> bindings;
  for (const ShaderResource& resource : m_Resources) {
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
                    "creating a shader module")) {
    return nullptr;
  }
  bound->Module = {vulkan.Handle, module, vulkan.Api.vkDestroyShaderModule};
  m_Modules.emplace_back(signature.UniqueId(), bound);
  return bound;
}

}  // namespace Diligent
