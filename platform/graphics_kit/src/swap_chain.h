#pragma once

#include "device_context.h"

namespace Diligent {

class SwapChainVkImpl final : public ISwapChainVk {
 public:
  // Null, with a message, when the window can't be drawn to.
  static RefPtr<SwapChainVkImpl> Create(DeviceContextVkImpl& context, RenderDeviceVkImpl& device,
                                        const SwapChainDesc& desc, void* window);
  ~SwapChainVkImpl() override;

  bool HasInterface(const INTERFACE_ID& id) const noexcept override { return id == ISwapChainVk::Id; }
  const SwapChainDesc& GetDesc() const override { return m_Desc; }
  ITextureView* GetCurrentBackBufferRTV() override;
  ITextureView* GetDepthBufferDSV() override;
  void Present(uint32_t sync_interval) override;
  void Resize(uint32_t width, uint32_t height, SURFACE_TRANSFORM transform) override;
  void SetPresentModePreference(const VkPresentModeKHR* modes, uint32_t count) override;

 private:
  SwapChainVkImpl(DeviceContextVkImpl& context, RenderDeviceVkImpl& device, const SwapChainDesc& desc);
  bool CreateSurface(void* window);
  bool ChooseFormat();
  VkPresentModeKHR ChoosePresentMode();
  VkExtent2D GetWindowSize(VkSurfaceCapabilitiesKHR* capabilities = nullptr);
  // Makes the swap chain anew in the window's size. False while the window has none.
  bool CreateSwapChain();
  bool CreateDepthBuffer();
  bool CreateHiddenBuffer();
  void ReleaseImages();
  bool Acquire();

  const RefPtr<DeviceContextVkImpl> m_Context;
  const RefPtr<RenderDeviceVkImpl> m_Device;
  VulkanDevice& m_Vulkan;
  SwapChainDesc m_Desc;
  VkSurfaceKHR m_Surface = VK_NULL_HANDLE;
  VkSurfaceFormatKHR m_Format = {};
  VkSwapchainKHR m_SwapChain = VK_NULL_HANDLE;
  bool m_MustRecreate = true;  // first for the first frame, when the present mode is known
  std::vector<VkPresentModeKHR> m_PreferredModes;
  VkPresentModeKHR m_PresentMode = VK_PRESENT_MODE_MAX_ENUM_KHR;
  uint32_t m_SyncInterval = 0;

  struct Image {
    RefPtr<TextureVkImpl> Texture;
    VkSemaphore Drawn = VK_NULL_HANDLE;  // by the GPU, so that it can be shown
  };
  std::vector<Image> m_Images;
  struct Acquisition {
    VkSemaphore Ready = VK_NULL_HANDLE;
    uint64_t UsedBy = 0;
  };
  std::vector<Acquisition> m_Acquisitions;  // used in turn
  size_t m_NextAcquisition = 0;
  std::optional<uint32_t> m_Current;     // the image that is drawn to now
  RefPtr<TextureVkImpl> m_HiddenBuffer;  // drawn to while the window shows nothing
  RefPtr<TextureVkImpl> m_DepthBuffer;
};

}  // namespace Diligent
