/*
 * Wraps a Vulkan timeline semaphore as a fence, and keeps the last value read from it, so that a
 * wait for a value already seen needs no call of the driver.
 */
#include "fence.h"

namespace Diligent {

RefPtr<FenceVkImpl> FenceVkImpl::Create(RenderDeviceVkImpl& device, const FenceDesc& desc) {
  RefPtr<FenceVkImpl> fence = new FenceVkImpl(device, desc.Name);
  fence->m_Semaphore = CreateTimelineSemaphore(device.Vulkan(), fence->GetName());
  return fence->m_Semaphore ? fence : nullptr;
}

FenceVkImpl::~FenceVkImpl() {
  if (m_Semaphore) m_Device.Api().vkDestroySemaphore(m_Device.GetVkDevice(), m_Semaphore, nullptr);
}

uint64_t FenceVkImpl::GetCompletedValue() {
  VulkanDevice& vulkan = m_Device.Vulkan();
  uint64_t value = 0;
  if (!vulkan.IsLost() && vulkan.Check(vulkan.Api.vkGetSemaphoreCounterValue(vulkan.Handle, m_Semaphore, &value),
                                       "asking fence \"%s\"", GetName())) {
    m_CompletedValue = value;
  }
  // When the device is lost or the query fails, this is the last value read, or 0 before the
  // first.
  return m_CompletedValue;
}

void FenceVkImpl::Wait(uint64_t value) {
  if (m_CompletedValue < value && WaitForSemaphore(m_Device.Vulkan(), m_Semaphore, value)) GetCompletedValue();
}

}  // namespace Diligent
