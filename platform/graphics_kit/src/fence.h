/*
 * Declares a fence that owns one timeline semaphore and remembers how far it was last seen to be.
 */
#pragma once

#include "device_object.h"

namespace Diligent {

class FenceVkImpl final : public DeviceObject<IFence> {
 public:
  static RefPtr<FenceVkImpl> Create(RenderDeviceVkImpl& device, const FenceDesc& desc);
  ~FenceVkImpl() override;

  uint64_t GetCompletedValue() override;
  void Wait(uint64_t value) override;
  VkSemaphore Handle() const { return m_Semaphore; }

 private:
  using DeviceObject::DeviceObject;

  VkSemaphore m_Semaphore = VK_NULL_HANDLE;
  // May lag behind the semaphore, which moves on without telling.
  std::atomic<uint64_t> m_CompletedValue = 0;
};

}  // namespace Diligent
