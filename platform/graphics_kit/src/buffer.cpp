#include "buffer.h"

#include "initial_uploads.h"

namespace Diligent {

BufferViewVkImpl::BufferViewVkImpl(RenderDeviceVkImpl& device, BufferVkImpl& buffer, const BufferViewDesc& desc)
    : DeviceObject(device, buffer, buffer.GetName()), m_Buffer(buffer), m_Desc(desc) {}

BufferViewVkImpl::BufferViewVkImpl(RenderDeviceVkImpl& device, RefPtr<BufferVkImpl> buffer, const BufferViewDesc& desc)
    : DeviceObject(device, buffer->GetName()), m_Buffer(*buffer), m_KeptBuffer(std::move(buffer)), m_Desc(desc) {}

IBuffer* BufferViewVkImpl::GetBuffer() const { return &m_Buffer; }

BufferVkImpl::BufferVkImpl(RenderDeviceVkImpl& device, const BufferDesc& desc)
    : DeviceObject(device, desc.Name), m_Desc(desc) {
  m_Desc.Name = GetName();
}

RefPtr<BufferVkImpl> BufferVkImpl::Create(RenderDeviceVkImpl& device, const BufferDesc& desc, const BufferData* data) {
  RefPtr<BufferVkImpl> buffer = new BufferVkImpl(device, desc);
  return buffer->Initialize(data) ? buffer : nullptr;
}

bool BufferVkImpl::Initialize(const BufferData* data) {
  const bool has_data = data && data->pData && data->DataSize != 0;
  if (m_Desc.Size == 0 || (has_data && data->DataSize > m_Desc.Size)) {
    KIT_ERROR("buffer \"%s\": a size of %llu bytes", GetName(), (unsigned long long)m_Desc.Size);
    return false;
  }
  if (m_Desc.Usage == USAGE_STAGING) {
    KIT_ERROR("buffer \"%s\": only textures can be staging ones", GetName());
    return false;
  }
  if (IsDynamic()) {
    constexpr uint32_t kAllowed = BIND_UNIFORM_BUFFER | BIND_VERTEX_BUFFER | BIND_INDEX_BUFFER;
    if (has_data || (m_Desc.BindFlags & ~kAllowed) != 0) {
      KIT_ERROR("buffer \"%s\": a dynamic buffer holds constants, vertices or indices, and no initial data", GetName());
      return false;
    }
    State = RESOURCE_STATE_VERTEX_BUFFER | RESOURCE_STATE_INDEX_BUFFER | RESOURCE_STATE_CONSTANT_BUFFER;
    return true;
  }

  VulkanDevice& vulkan = m_Device.Vulkan();
  VkBufferCreateInfo info{VK_STRUCTURE_TYPE_BUFFER_CREATE_INFO};
  info.size = m_Desc.Size;
  info.usage = VK_BUFFER_USAGE_TRANSFER_SRC_BIT | VK_BUFFER_USAGE_TRANSFER_DST_BIT;
  if (m_Desc.BindFlags & BIND_VERTEX_BUFFER) info.usage |= VK_BUFFER_USAGE_VERTEX_BUFFER_BIT;
  if (m_Desc.BindFlags & BIND_INDEX_BUFFER) info.usage |= VK_BUFFER_USAGE_INDEX_BUFFER_BIT;
  if (m_Desc.BindFlags & BIND_UNIFORM_BUFFER) info.usage |= VK_BUFFER_USAGE_UNIFORM_BUFFER_BIT;
  if (m_Desc.BindFlags & (BIND_SHADER_RESOURCE | BIND_UNORDERED_ACCESS)) {
    info.usage |= VK_BUFFER_USAGE_STORAGE_BUFFER_BIT;
  }
  if (!vulkan.Check(vulkan.Api.vkCreateBuffer(vulkan.Handle, &info, nullptr, &m_Handle), "creating a buffer")) {
    return false;
  }
  VkMemoryRequirements requirements;
  vulkan.Api.vkGetBufferMemoryRequirements(vulkan.Handle, m_Handle, &requirements);
  m_Memory = m_Device.Memory().Allocate(requirements, MemoryUse::kDevice, false);
  if (!m_Memory ||
      !vulkan.Check(vulkan.Api.vkBindBufferMemory(vulkan.Handle, m_Handle, m_Memory.Memory, m_Memory.Offset),
                    "binding a buffer's memory")) {
    KIT_ERROR("buffer \"%s\": no memory for %llu bytes", GetName(), (unsigned long long)m_Desc.Size);
    return false;
  }
  if (m_Desc.BindFlags & BIND_SHADER_RESOURCE) {
    m_DefaultViews[BUFFER_VIEW_SHADER_RESOURCE] = std::make_unique<BufferViewVkImpl>(
        m_Device, *this, BufferViewDesc{BUFFER_VIEW_SHADER_RESOURCE, 0, m_Desc.Size});
  }
  if (m_Desc.BindFlags & BIND_UNORDERED_ACCESS) {
    m_DefaultViews[BUFFER_VIEW_UNORDERED_ACCESS] = std::make_unique<BufferViewVkImpl>(
        m_Device, *this, BufferViewDesc{BUFFER_VIEW_UNORDERED_ACCESS, 0, m_Desc.Size});
  }
  return !has_data || m_Device.Uploads().Add(*this, *data);
}

BufferVkImpl::~BufferVkImpl() {
  if (m_Handle) m_Device.Api().vkDestroyBuffer(m_Device.GetVkDevice(), m_Handle, nullptr);
  m_Device.Memory().Free(m_Memory);
}

RefPtr<IBufferView> BufferVkImpl::CreateView(const BufferViewDesc& desc) {
  BufferViewDesc whole = desc;
  const uint64_t left = desc.ByteOffset < m_Desc.Size ? m_Desc.Size - desc.ByteOffset : 0;
  if (whole.ByteWidth == 0) whole.ByteWidth = left;
  const uint32_t alignment = uint32_t(m_Device.Vulkan().Properties.limits.minStorageBufferOffsetAlignment);
  if (!m_DefaultViews[desc.ViewType] || whole.ByteWidth == 0 || whole.ByteWidth > left ||
      desc.ByteOffset % alignment != 0) {
    KIT_ERROR("buffer \"%s\": no view of %llu bytes at %llu", GetName(), (unsigned long long)desc.ByteWidth,
              (unsigned long long)desc.ByteOffset);
    return nullptr;
  }
  return new BufferViewVkImpl(m_Device, RefPtr<BufferVkImpl>(this), whole);
}

}  // namespace Diligent
