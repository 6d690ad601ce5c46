/*
 * Checks a buffer's description, then gives it memory, default views and its first data. Create is
 * the way in: it constructs the object and lets Initialize decide, and a refusal drops the
 * half-made buffer and returns null. A dynamic buffer leaves Initialize early with neither a
 * Vulkan buffer nor views. CreateView later makes further views, which keep their buffer alive.
 */
#include "buffer.h"

#include "initial_uploads.h"

namespace Diligent {

// The buffer owns this view, so the view holds a plain reference: a counted one would form a cycle
// and neither would be freed.
BufferViewVkImpl::BufferViewVkImpl(RenderDeviceVkImpl& device, BufferVkImpl& buffer, const BufferViewDesc& desc)
    : DeviceObject(device, buffer, buffer.GetName()), m_Buffer(buffer), m_Desc(desc) {}

// m_Buffer must stay declared before m_KeptBuffer: members are initialised in that order, and the
// move empties the pointer that m_Buffer is read from.
BufferViewVkImpl::BufferViewVkImpl(RenderDeviceVkImpl& device, RefPtr<BufferVkImpl> buffer, const BufferViewDesc& desc)
    : DeviceObject(device, buffer->GetName()), m_Buffer(*buffer), m_KeptBuffer(std::move(buffer)), m_Desc(desc) {}

IBuffer* BufferViewVkImpl::GetBuffer() const { return &m_Buffer; }

BufferVkImpl::BufferVkImpl(RenderDeviceVkImpl& device, const BufferDesc& desc)
    : DeviceObject(device, desc.Name), m_Desc(desc) {
  m_Desc.Name = GetName();
  HeapPlace.Buffer = this;
  HeapPlace.Name = GetName();
  HeapPlace.Size = desc.Size;
}

RefPtr<BufferVkImpl> BufferVkImpl::Create(RenderDeviceVkImpl& device, const BufferDesc& desc, const BufferData* data) {
  RefPtr<BufferVkImpl> buffer = new BufferVkImpl(device, desc);
  return buffer->Initialize(data) ? buffer : nullptr;
}

bool BufferVkImpl::Initialize(const BufferData* data) {
  // Data with a null pointer or a size of 0 counts as none, so even a dynamic buffer may come with
  // it.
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

  VkBufferUsageFlags usage = VK_BUFFER_USAGE_TRANSFER_SRC_BIT | VK_BUFFER_USAGE_TRANSFER_DST_BIT;
  if (m_Desc.BindFlags & BIND_VERTEX_BUFFER) usage |= VK_BUFFER_USAGE_VERTEX_BUFFER_BIT;
  if (m_Desc.BindFlags & BIND_INDEX_BUFFER) usage |= VK_BUFFER_USAGE_INDEX_BUFFER_BIT;
  if (m_Desc.BindFlags & BIND_UNIFORM_BUFFER) usage |= VK_BUFFER_USAGE_UNIFORM_BUFFER_BIT;
  // Both kinds of shader view are storage buffers in Vulkan, hence the storage offset alignment
  // that CreateView asks for.
  if (m_Desc.BindFlags & (BIND_SHADER_RESOURCE | BIND_UNORDERED_ACCESS)) usage |= VK_BUFFER_USAGE_STORAGE_BUFFER_BIT;
  m_Buffer = m_Device.Memory().CreateBuffer(m_Desc.Size, usage, MemoryUse::kDevice, GetName());
  if (!m_Buffer.Handle) return false;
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

// Runs for refused buffers too, which may have got no memory.
BufferVkImpl::~BufferVkImpl() {
  m_Device.Heap().Forget(HeapPlace);
  m_Device.Memory().Destroy(m_Buffer);
}

RefPtr<IBufferView> BufferVkImpl::CreateView(const BufferViewDesc& desc) {
  BufferViewDesc whole = desc;
  // An offset at or past the end leaves 0 bytes; a bare subtraction would wrap to a huge number.
  const uint64_t left = desc.ByteOffset < m_Desc.Size ? m_Desc.Size - desc.ByteOffset : 0;
  if (whole.ByteWidth == 0) whole.ByteWidth = left;
  const uint32_t alignment = uint32_t(m_Device.Vulkan().Properties.limits.minStorageBufferOffsetAlignment);
  // A default view exists only where the bind flags allow its type, so it stands for that check.
  // In 1024 bytes, offset 768 leaves 256: a width of 0 becomes 256, while 512 is refused.
  if (!m_DefaultViews[desc.ViewType] || whole.ByteWidth == 0 || whole.ByteWidth > left ||
      desc.ByteOffset % alignment != 0) {
    KIT_ERROR("buffer \"%s\": no view of %llu bytes at %llu", GetName(), (unsigned long long)desc.ByteWidth,
              (unsigned long long)desc.ByteOffset);
    return nullptr;
  }
  return new BufferViewVkImpl(m_Device, RefPtr<BufferVkImpl>(this), whole);
}

}  // namespace Diligent
