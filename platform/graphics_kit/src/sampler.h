/*
 * Holds one Vulkan sampler together with the description it was made from; Create is the way to
 * get one, since the constructor alone makes no handle.
 */
#pragma once

#include "device_object.h"

namespace Diligent {

class SamplerVkImpl final : public DeviceObject<ISampler> {
 public:
  // Null, with a message, when refused.
  static RefPtr<SamplerVkImpl> Create(RenderDeviceVkImpl& device, const SamplerDesc& desc);
  ~SamplerVkImpl() override;

  const SamplerDesc& GetDesc() const override { return m_Desc; }
  VkSampler Handle() const { return m_Handle; }

 private:
  SamplerVkImpl(RenderDeviceVkImpl& device, const SamplerDesc& desc);

  SamplerDesc m_Desc;
  VkSampler m_Handle = VK_NULL_HANDLE;
};

}  // namespace Diligent
