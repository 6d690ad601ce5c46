// A shader knows its resources by name, and gives a pipeline its module with the bindings of the pipeline's layout.
#pragma once

#include "device_object.h"
#include "spirv_module.h"

namespace Diligent {

class PipelineResourceSignatureVkImpl;

// A module whose resources are bound as one signature lays them out.
struct BoundModule {
  std::vector<uint32_t> Words;
  VulkanUtilities::ObjectWrapper<VkShaderModule> Module;
};

class ShaderVkImpl final : public DeviceObject<IShader> {
 public:
  // Null, with a message, when refused: a damaged module, or one of another stage.
  static RefPtr<ShaderVkImpl> Create(RenderDeviceVkImpl& device, const ShaderCreateInfo& info);

  const ShaderDesc& GetDesc() const override { return m_Desc; }
  uint32_t GetResourceCount() const override { return uint32_t(m_Resources.size()); }
  ShaderResourceDesc GetResourceDesc(uint32_t index) const override;

  const std::vector<ShaderResource>& Resources() const { return m_Resources; }
  const std::string& EntryPoint() const { return m_EntryPoint; }
  // Null, with a message, when the signature lacks a resource of the shader or the driver refuses. Any thread.
  std::shared_ptr<const BoundModule> Bind(const PipelineResourceSignatureVkImpl& signature);

 private:
  ShaderVkImpl(RenderDeviceVkImpl& device, const ShaderCreateInfo& info);

  ShaderDesc m_Desc;
  const std::string m_SamplerSuffix;
  const std::string m_EntryPoint;
  std::vector<uint32_t> m_Words;
  std::vector<ShaderResource> m_Resources;

  std::mutex m_Mutex;                                                            // guards the modules
  std::vector<std::pair<uint64_t, std::weak_ptr<const BoundModule>>> m_Modules;  // by signature
};

}  // namespace Diligent
