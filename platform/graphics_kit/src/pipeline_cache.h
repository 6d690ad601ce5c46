#pragma once

#include "device_object.h"

namespace Diligent {

class PipelineStateCacheVkImpl final : public DeviceObject<IPipelineStateCache> {
 public:
  // Null, with a message, only when the driver refuses: unfit bytes are dropped.
  static RefPtr<PipelineStateCacheVkImpl> Create(RenderDeviceVkImpl& device, const PipelineStateCacheCreateInfo& info);
  ~PipelineStateCacheVkImpl() override;

  RefPtr<IDataBlob> GetData() override;
  VkPipelineCache Handle() const { return m_Handle; }

 private:
  PipelineStateCacheVkImpl(RenderDeviceVkImpl& device, const PipelineStateCacheDesc& desc)
      : DeviceObject(device, desc.Name), m_Mode(desc.Mode) {}

  const PIPELINE_STATE_CACHE_MODE m_Mode;
  VkPipelineCache m_Handle = VK_NULL_HANDLE;
};

}  // namespace Diligent
