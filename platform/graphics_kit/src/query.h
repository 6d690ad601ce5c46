// Queries, and the pools that their results lie in. All of the context's thread, but for making and dropping queries.
#pragma once

#include "device_object.h"
#include "ring_queue.h"

namespace Diligent {

class QueryPools {
 public:
  enum Kind { kOcclusion, kTimestamp, kKindCount };
  explicit QueryPools(RenderDeviceVkImpl& device) : m_Device(device) {}
  ~QueryPools();
  bool Initialize(uint32_t occlusion_count, uint32_t timestamp_count);  // 0 for those that the device lacks

  // A cleared place, or nothing, with a message, when all are in use.
  std::optional<uint32_t> Take(Kind kind);
  void Give(Kind kind, uint32_t place, uint64_t after_fence) { m_Pools[kind].Used.Push({place, after_fence}); }
  bool Read(Kind kind, uint32_t place, uint64_t& value) const;
  VkQueryPool Handle(Kind kind) const { return m_Pools[kind].Handle; }

 private:
  struct UsedPlace {
    uint32_t Place = 0;
    uint64_t AfterFence = 0;
  };
  struct Pool {
    VkQueryPool Handle = VK_NULL_HANDLE;
    RingQueue<UsedPlace> Used;  // oldest first
  };
  RenderDeviceVkImpl& m_Device;
  Pool m_Pools[kKindCount];
};

class QueryVkImpl final : public DeviceObject<IQuery> {
 public:
  // Null, with a message, when the device was made without such queries.
  static RefPtr<QueryVkImpl> Create(RenderDeviceVkImpl& device, const QueryDesc& desc);
  ~QueryVkImpl() override { Invalidate(); }

  const QueryDesc& GetDesc() const override { return m_Desc; }
  bool GetData(void* data, uint32_t data_size, bool auto_invalidate) override;
  void Invalidate() override;

  QueryPools::Kind Kind() const {
    return m_Desc.Type == QUERY_TYPE_OCCLUSION ? QueryPools::kOcclusion : QueryPools::kTimestamp;
  }
  // A new place for a result: an occlusion count may be made in pieces.
  std::optional<uint32_t> AddPlace();
  void SetEnded() { m_IsEnded = true; }

 private:
  QueryVkImpl(RenderDeviceVkImpl& device, const QueryDesc& desc);

  QueryDesc m_Desc;
  std::vector<uint32_t> m_Places;
  uint64_t m_UsedBy = 0;  // the submission that holds the last place
  bool m_IsEnded = false;
};

}  // namespace Diligent
