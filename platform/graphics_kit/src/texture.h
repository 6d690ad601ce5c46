#pragma once

#include "device_object.h"

namespace Diligent {

class TextureVkImpl;

class TextureViewVkImpl final : public DeviceObject<ITextureView> {
 public:
  TextureViewVkImpl(RenderDeviceVkImpl& device, TextureVkImpl& texture, const TextureViewDesc& desc,
                    VkImageView handle);  // the texture's own
  TextureViewVkImpl(RenderDeviceVkImpl& device, RefPtr<TextureVkImpl> texture, const TextureViewDesc& desc,
                    VkImageView handle);
  ~TextureViewVkImpl() override;

  const TextureViewDesc& GetDesc() const override { return m_Desc; }
  ITexture* GetTexture() const override;
  TextureVkImpl& Texture() const { return m_Texture; }
  VkImageView Handle() const { return m_Handle; }
  VkExtent2D Extent() const;  // of its first mip level

 private:
  TextureVkImpl& m_Texture;
  const RefPtr<TextureVkImpl> m_KeptTexture;  // by a view that the texture doesn't own
  const TextureViewDesc m_Desc;
  const VkImageView m_Handle;
};

// A staging texture is a buffer that the processor reads, laid out as UpdateTexture and CopyTexture would have it.
class TextureVkImpl final : public DeviceObject<ITextureVk> {
 public:
  // Null, with a message, when refused.
  static RefPtr<TextureVkImpl> Create(RenderDeviceVkImpl& device, const TextureDesc& desc, const TextureData* data);
  // An image of the swap chain, which owns it.
  static RefPtr<TextureVkImpl> Wrap(RenderDeviceVkImpl& device, const TextureDesc& desc, VkImage image);
  ~TextureVkImpl() override;

  bool HasInterface(const INTERFACE_ID& id) const noexcept override { return id == ITextureVk::Id; }
  const TextureDesc& GetDesc() const override { return m_Desc; }
  RESOURCE_STATE GetState() const override { return State.load(std::memory_order_relaxed); }
  ITextureView* GetDefaultView(TEXTURE_VIEW_TYPE type) override { return m_DefaultViews[type].get(); }
  RefPtr<ITextureView> CreateView(const TextureViewDesc& desc) override;
  VkImage GetVkImage() override { return m_Image; }

  VkImageAspectFlags Aspects() const { return m_Aspects; }
  VkImageCreateFlags Flags() const { return m_Flags; }
  uint32_t ArraySize() const { return m_Desc.Type == RESOURCE_DIM_TEX_3D ? 1 : m_Desc.ArraySizeOrDepth; }

  // What it is in while shaders sample it.
  RESOURCE_STATE SampledState() const {
    return m_Aspects == VK_IMAGE_ASPECT_COLOR_BIT ? RESOURCE_STATE_SHADER_RESOURCE : RESOURCE_STATE_DEPTH_READ;
  }

  std::atomic<RESOURCE_STATE> State = RESOURCE_STATE_UNDEFINED;
  // Where its barrier stands among those that the context has not recorded yet.
  uint64_t BarrierBatch = 0;
  uint32_t BarrierIndex = 0;

  // A staging texture's subresources.
  struct Place {
    uint64_t Offset = 0;
    uint64_t Stride = 0;
    uint64_t DepthStride = 0;
  };
  Place GetStagingPlace(uint32_t mip_level, uint32_t slice) const;
  VkBuffer StagingBuffer() const { return m_StagingBuffer.Handle; }
  const uint8_t* StagingMemory() const { return m_StagingBuffer.Memory.Mapped; }
  uint64_t WrittenBy = 0;  // the submission that last copied into it

 private:
  TextureVkImpl(RenderDeviceVkImpl& device, const TextureDesc& desc);
  bool Initialize(const TextureData* data);
  std::string Describe() const;  // for messages
  bool InitializeStaging();
  bool CreateImage();
  bool CreateDefaultViews();
  bool CompleteViewDesc(TextureViewDesc& desc) const;
  VkImageView CreateVkView(const TextureViewDesc& desc) const;  // null, with a message, when refused

  TextureDesc m_Desc;
  VkImage m_Image = VK_NULL_HANDLE;
  bool m_IsWrapped = false;
  VkImageAspectFlags m_Aspects = 0;
  VkImageCreateFlags m_Flags = 0;
  GpuMemory::Buffer m_StagingBuffer;
  MemoryBlock m_Memory;
  std::unique_ptr<TextureViewVkImpl> m_DefaultViews[TEXTURE_VIEW_UNORDERED_ACCESS + 1];
};

}  // namespace Diligent
