/*
 * Hands out places in two Vulkan query pools and turns the raw results into answers. A query takes
 * places with AddPlace and is marked by SetEnded, and GetData answers once the submission in
 * m_UsedBy is done. Invalidate gives the places back with that fence value, and Take reuses a
 * place after its fence has passed. Timestamps and durations share one pool.
 */
#include "query.h"

#include <cstring>

namespace Diligent {
namespace {
constexpr const char* kNames[] = {"occlusion queries", "timestamps"};  // by kind
}

// A count of 0 leaves that pool null and its queue empty, so Take finds nothing there. Every place
// starts in the queue with fence value 0, as no submission has used it.
bool QueryPools::Initialize(uint32_t occlusion_count, uint32_t timestamp_count) {
  VulkanDevice& vulkan = m_Device.Vulkan();
  const uint32_t counts[] = {occlusion_count, timestamp_count};
  constexpr VkQueryType kTypes[] = {VK_QUERY_TYPE_OCCLUSION, VK_QUERY_TYPE_TIMESTAMP};
  for (int kind = 0; kind < kKindCount; ++kind) {
    if (counts[kind] == 0) continue;
    VkQueryPoolCreateInfo info{VK_STRUCTURE_TYPE_QUERY_POOL_CREATE_INFO};
    info.queryType = kTypes[kind];
    info.queryCount = counts[kind];
    if (!vulkan.Check(vulkan.Api.vkCreateQueryPool(vulkan.Handle, &info, nullptr, &m_Pools[kind].Handle),
                      "making %u %s", counts[kind], kNames[kind])) {
      return false;
    }
    vulkan.Name(VK_OBJECT_TYPE_QUERY_POOL, m_Pools[kind].Handle, kNames[kind]);
    for (uint32_t i = 0; i < counts[kind]; ++i) m_Pools[kind].Used.Push({i, 0});
  }
  return true;
}

QueryPools::~QueryPools() {
  for (const Pool& pool : m_Pools) {
    if (pool.Handle) m_Device.Api().vkDestroyQueryPool(m_Device.GetVkDevice(), pool.Handle, nullptr);
  }
}

std::optional<uint32_t> QueryPools::Take(Kind kind) {
  Pool& pool = m_Pools[kind];
  // Places queue in the order of their return, and the front alone is looked at. Its fence has to
  // be done because the reset below is made by the CPU, at once, and Vulkan forbids that while
  // submitted commands still use the query.
  if (pool.Used.IsEmpty() || !m_Device.Queue().IsDone(pool.Used.Front().AfterFence)) {
    KIT_WARNING("all places for %s are in use", kNames[kind]);
    return std::nullopt;
  }
  const uint32_t place = pool.Used.Front().Place;
  pool.Used.Pop();
  m_Device.Api().vkResetQueryPool(m_Device.GetVkDevice(), pool.Handle, place, 1);
  return place;
}

// No wait flag is passed, so a result that isn't there yet makes Vulkan return VK_NOT_READY, and
// this function false.
bool QueryPools::Read(Kind kind, uint32_t place, uint64_t& value) const {
  return m_Device.Api().vkGetQueryPoolResults(m_Device.GetVkDevice(), m_Pools[kind].Handle, place, 1, sizeof value,
                                              &value, sizeof value, VK_QUERY_RESULT_64_BIT) == VK_SUCCESS;
}

QueryVkImpl::QueryVkImpl(RenderDeviceVkImpl& device, const QueryDesc& desc)
    : DeviceObject(device, desc.Name), m_Desc(desc) {
  m_Desc.Name = GetName();
}

RefPtr<QueryVkImpl> QueryVkImpl::Create(RenderDeviceVkImpl& device, const QueryDesc& desc) {
  const DeviceFeatures& features = device.GetDeviceInfo().Features;
  const DEVICE_FEATURE_STATE feature = desc.Type == QUERY_TYPE_OCCLUSION   ? features.OcclusionQueries
                                       : desc.Type == QUERY_TYPE_TIMESTAMP ? features.TimestampQueries
                                       : desc.Type == QUERY_TYPE_DURATION  ? features.DurationQueries
                                                                           : DEVICE_FEATURE_STATE_DISABLED;
  if (feature != DEVICE_FEATURE_STATE_ENABLED) {
    KIT_ERROR("query \"%s\": the device was made without queries of type %u", desc.Name ? desc.Name : "", desc.Type);
    return nullptr;
  }
  return new QueryVkImpl(device, desc);
}

std::optional<uint32_t> QueryVkImpl::AddPlace() {
  const std::optional<uint32_t> place = m_Device.Queries().Take(Kind());
  if (place) m_Places.push_back(*place);
  // Moved on even when no place was left, so GetData holds back its answer until this submission
  // is done. A query in several pieces keeps the value of the last one.
  m_UsedBy = m_Device.Queue().GetNextFenceValue();
  return place;
}

void QueryVkImpl::Invalidate() {
  for (uint32_t place : m_Places) m_Device.Queries().Give(Kind(), place, m_UsedBy);
  m_Places.clear();
  m_IsEnded = false;
}

bool QueryVkImpl::GetData(void* data, uint32_t data_size, bool auto_invalidate) {
  if (!m_IsEnded || !m_Device.Queue().IsDone(m_UsedBy)) return false;
  // Without a place, as on a lost device, the answer is 0: whoever reads queries in their order must get on.
  uint64_t first = 0, last = 0, sum = 0;
  for (size_t i = 0; i < m_Places.size() && !m_Device.Vulkan().IsLost(); ++i) {
    if (!m_Device.Queries().Read(Kind(), m_Places[i], last)) return false;
    if (i == 0) first = last;
    sum += last;
  }
  // timestampPeriod is in nanoseconds per tick: at 10, the frequency is 100,000,000 ticks a
  // second. A duration whose places hold 1000 and 1500 is then 500 ticks, or 5 microseconds. An
  // occlusion query with pieces of 40 and 2 answers 42.
  const uint64_t frequency = uint64_t(1e9 / m_Device.Vulkan().Properties.limits.timestampPeriod);
  // Null data just asks whether the answer is there. A size that is too small returns false and
  // keeps the places, so the call can be repeated.
  const auto answer = [&](const auto& record) {
    if (!data) return true;
    if (data_size < sizeof record) return false;
    std::memcpy(data, &record, sizeof record);
    return true;
  };
  const bool is_answered = m_Desc.Type == QUERY_TYPE_OCCLUSION ? answer(QueryDataOcclusion{.NumSamples = sum})
                           : m_Desc.Type == QUERY_TYPE_TIMESTAMP
                               ? answer(QueryDataTimestamp{.Counter = last, .Frequency = frequency})
                               : answer(QueryDataDuration{.Duration = last - first, .Frequency = frequency});
  if (is_answered && auto_invalidate) Invalidate();
  return is_answered;
}

}  // namespace Diligent
