#pragma once

#include "device_object.h"
#include "dynamic_heap.h"

namespace Diligent {

class BufferVkImpl;

class BufferViewVkImpl final : public DeviceObject<IBufferView> {
 public:
  BufferViewVkImpl(RenderDeviceVkImpl& device, BufferVkImpl& buffer, const BufferViewDesc& desc);  // the buffer's own
  BufferViewVkImpl(RenderDeviceVkImpl& device, RefPtr<BufferVkImpl> buffer, const BufferViewDesc& desc);

  const BufferViewDesc& GetDesc() const override { return m_Desc; }
  IBuffer* GetBuffer() const override;
  BufferVkImpl& Buffer() const { return m_Buffer; }

 private:
  BufferVkImpl& m_Buffer;
  const RefPtr<BufferVkImpl> m_KeptBuffer;  // by a view that the buffer doesn't own
  const BufferViewDesc m_Desc;
};

// A dynamic buffer has no memory of its own: each map takes a new place in the dynamic heap.
class BufferVkImpl final : public DeviceObject<IBuffer> {
 public:
  // Null, with a message, when refused.
  static RefPtr<BufferVkImpl> Create(RenderDeviceVkImpl& device, const BufferDesc& desc, const BufferData* data);
  ~BufferVkImpl() override;

  const BufferDesc& GetDesc() const override { return m_Desc; }
  RESOURCE_STATE GetState() const override { return State.load(std::memory_order_relaxed); }
  IBufferView* GetDefaultView(BUFFER_VIEW_TYPE type) override { return m_DefaultViews[type].get(); }
  RefPtr<IBufferView> CreateView(const BufferViewDesc& desc) override;

  bool IsDynamic() const { return m_Desc.Usage == USAGE_DYNAMIC; }
  VkBuffer Handle() const { return m_Buffer.Handle; }

  std::atomic<RESOURCE_STATE> State = RESOURCE_STATE_UNDEFINED;

  DynamicHeap::Place HeapPlace;  // the last map of a dynamic buffer, of the context's thread

 private:
  BufferVkImpl(RenderDeviceVkImpl& device, const BufferDesc& desc);
  bool Initialize(const BufferData* data);

  BufferDesc m_Desc;
  GpuMemory::Buffer m_Buffer;
  std::unique_ptr<BufferViewVkImpl> m_DefaultViews[2];
};

}  // namespace Diligent
