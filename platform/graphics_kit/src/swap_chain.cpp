/*
 * Shows what a device context draws in a window, through a Vulkan swap chain that is made late and
 * made anew when it stops fitting. Asking for the back buffer acquires an image the first time in
 * a frame and gives the same one until Present hands it over. Present, SetPresentModePreference
 * and a stale chain set m_MustRecreate, which the next Acquire acts on, while Resize rebuilds at
 * once. Two sets of semaphores order the work: drawing waits for one, showing waits for the other.
 * While the window has no size, drawing goes to a hidden buffer instead.
 */
#include "swap_chain.h"

#include <algorithm>

#include "formats.h"
#include "window_surface.h"

namespace Diligent {
namespace {

const char* GetPresentModeName(VkPresentModeKHR mode) {
  switch (mode) {
    case VK_PRESENT_MODE_IMMEDIATE_KHR:
      return "IMMEDIATE";
    case VK_PRESENT_MODE_MAILBOX_KHR:
      return "MAILBOX";
    case VK_PRESENT_MODE_FIFO_KHR:
      return "FIFO";
    case VK_PRESENT_MODE_FIFO_RELAXED_KHR:
      return "FIFO_RELAXED";
    default:
      return "unknown";
  }
}

// Gives a null handle when creation fails, so whoever needs the semaphore has to test for that.
VkSemaphore CreateBinarySemaphore(VulkanDevice& vulkan, const char* name) {
  const VkSemaphoreCreateInfo info{VK_STRUCTURE_TYPE_SEMAPHORE_CREATE_INFO, nullptr, 0};
  VkSemaphore semaphore = VK_NULL_HANDLE;
  if (vulkan.Check(vulkan.Api.vkCreateSemaphore(vulkan.Handle, &info, nullptr, &semaphore), "creating semaphore \"%s\"",
                   name)) {
    vulkan.Name(VK_OBJECT_TYPE_SEMAPHORE, semaphore, name);
  }
  return semaphore;
}

}  // namespace

SwapChainVkImpl::SwapChainVkImpl(DeviceContextVkImpl& context, RenderDeviceVkImpl& device, const SwapChainDesc& desc)
    : m_Context(&context), m_Device(&device), m_Vulkan(device.Vulkan()), m_Desc(desc) {}

// Settles the surface and the format but makes no swap chain; the first Acquire does that. On
// failure the reference is dropped and the destructor clears up what was already made.
RefPtr<SwapChainVkImpl> SwapChainVkImpl::Create(DeviceContextVkImpl& context, RenderDeviceVkImpl& device,
                                                const SwapChainDesc& desc, void* window) {
  RefPtr<SwapChainVkImpl> chain = new SwapChainVkImpl(context, device, desc);
  if (!chain->CreateSurface(window) || !chain->ChooseFormat()) return nullptr;
  const VkExtent2D size = chain->GetWindowSize();
  // A window that starts minimised reports 0 x 0, and the description must still give a size that
  // textures can have.
  chain->m_Desc.Width = std::max(size.width, 1u);
  chain->m_Desc.Height = std::max(size.height, 1u);
  return chain;
}

// The order matters: ReleaseImages first waits until the queue is idle, so no semaphore is
// destroyed while in use, and Vulkan wants the swap chain gone before its surface.
SwapChainVkImpl::~SwapChainVkImpl() {
  ReleaseImages();
  for (const Acquisition& acquisition : m_Acquisitions) {
    m_Vulkan.Api.vkDestroySemaphore(m_Vulkan.Handle, acquisition.Ready, nullptr);
  }
  if (m_SwapChain) m_Vulkan.Api.vkDestroySwapchainKHR(m_Vulkan.Handle, m_SwapChain, nullptr);
  if (m_Surface) m_Vulkan.Instance->Api.vkDestroySurfaceKHR(m_Vulkan.Instance->Handle, m_Surface, nullptr);
}

bool SwapChainVkImpl::CreateSurface(void* window) {
  const InstanceApi& api = m_Vulkan.Instance->Api;
  // Kept in the member before anything is tested, so that the destructor frees the surface even if
  // the device turns out not to support it.
  m_Surface = CreateWindowSurface(*m_Vulkan.Instance, window);
  if (!m_Surface) return false;
  VkBool32 is_supported = VK_FALSE;
  api.vkGetPhysicalDeviceSurfaceSupportKHR(m_Vulkan.Physical, m_Vulkan.QueueFamily, m_Surface, &is_supported);
  if (is_supported && m_Vulkan.HasSwapChain) return true;
  KIT_ERROR("%s can't show pictures in this window", m_Vulkan.Properties.deviceName);
  return false;
}

// The format that is asked for, else the other order of its components, else the first that the kit knows.
bool SwapChainVkImpl::ChooseFormat() {
  const InstanceApi& api = m_Vulkan.Instance->Api;
  uint32_t count = 0;
  api.vkGetPhysicalDeviceSurfaceFormatsKHR(m_Vulkan.Physical, m_Surface, &count, nullptr);
  std::vector<VkSurfaceFormatKHR> offered(count);
  api.vkGetPhysicalDeviceSurfaceFormatsKHR(m_Vulkan.Physical, m_Surface, &count, offered.data());
  // The fallbacks keep to the kind of format that was asked for. Swapping an sRGB format for a
  // plain one would change how colours are encoded on writing.
  const bool is_srgb = GetTextureFormatAttribs(m_Desc.ColorBufferFormat).ComponentType == COMPONENT_TYPE_UNORM_SRGB;
  const VkFormat wanted[] = {ToVkFormat(m_Desc.ColorBufferFormat),
                             is_srgb ? VK_FORMAT_B8G8R8A8_SRGB : VK_FORMAT_B8G8R8A8_UNORM,
                             is_srgb ? VK_FORMAT_R8G8B8A8_SRGB : VK_FORMAT_R8G8B8A8_UNORM};
  const auto take = [&](const VkSurfaceFormatKHR& format) {
    m_Format = format;
    // The description takes over the format that was really found, because the back buffers, the
    // hidden buffer and callers of GetDesc all go by it. If RGBA is asked for and only BGRA is
    // offered, it says BGRA from here on.
    m_Desc.ColorBufferFormat = FromVkFormat(format.format);
    return true;
  };
  for (VkFormat format : wanted) {
    for (const VkSurfaceFormatKHR& offer : offered) {
      if (offer.format == format && offer.colorSpace == VK_COLOR_SPACE_SRGB_NONLINEAR_KHR) return take(offer);
    }
  }
  // The last resort takes the window's own order and accepts any colour space.
  for (const VkSurfaceFormatKHR& offer : offered) {
    if (FromVkFormat(offer.format) != TEX_FORMAT_UNKNOWN) return take(offer);
  }
  KIT_ERROR("the window has no format that the kit can draw to");
  return false;
}

// A list of preferred modes replaces the choice by sync interval altogether: if none of them is
// offered the result is FIFO, not the modes for the interval. Without a list, interval 0 tries
// MAILBOX and then IMMEDIATE, and any other interval tries FIFO_RELAXED.
VkPresentModeKHR SwapChainVkImpl::ChoosePresentMode() {
  const InstanceApi& api = m_Vulkan.Instance->Api;
  uint32_t count = 0;
  api.vkGetPhysicalDeviceSurfacePresentModesKHR(m_Vulkan.Physical, m_Surface, &count, nullptr);
  std::vector<VkPresentModeKHR> offered(count);
  api.vkGetPhysicalDeviceSurfacePresentModesKHR(m_Vulkan.Physical, m_Surface, &count, offered.data());
  static constexpr VkPresentModeKHR kAtOnce[] = {VK_PRESENT_MODE_MAILBOX_KHR, VK_PRESENT_MODE_IMMEDIATE_KHR};
  static constexpr VkPresentModeKHR kSynchronized[] = {VK_PRESENT_MODE_FIFO_RELAXED_KHR};
  const std::span<const VkPresentModeKHR> wanted =
      !m_PreferredModes.empty() ? std::span(m_PreferredModes.data(), m_PreferredModes.size())
      : m_SyncInterval == 0     ? std::span<const VkPresentModeKHR>(kAtOnce)
                                : std::span<const VkPresentModeKHR>(kSynchronized);
  for (VkPresentModeKHR mode : wanted) {
    if (std::find(offered.begin(), offered.end(), mode) != offered.end()) return mode;
  }
  return VK_PRESENT_MODE_FIFO_KHR;  // which every surface has
}

// Lets go of all that hangs on the current images. The flush comes first, because recorded
// commands may still draw to them and a wait for an acquired image may still be pending. Only when
// the queue is idle can the semaphores go.
void SwapChainVkImpl::ReleaseImages() {
  m_Context->Flush();
  for (const Image& image : m_Images) {
    // An image can lack its texture if CreateSwapChain gave up halfway.
    if (image.Texture) m_Context->UnbindTarget(*image.Texture);
  }
  {
    std::lock_guard lock(m_Vulkan.QueueMutex);
    if (!m_Vulkan.IsLost()) m_Vulkan.Api.vkQueueWaitIdle(m_Vulkan.Queue);
  }
  for (const Image& image : m_Images) m_Vulkan.Api.vkDestroySemaphore(m_Vulkan.Handle, image.Drawn, nullptr);
  m_Images.clear();
  m_Current.reset();
  m_Device->ReleaseStaleResources(false);
}

// 0 x 0 while the window shows nothing.
VkExtent2D SwapChainVkImpl::GetWindowSize(VkSurfaceCapabilitiesKHR* capabilities) {
  VkSurfaceCapabilitiesKHR surface{};
  const InstanceApi& api = m_Vulkan.Instance->Api;
  if (!m_Vulkan.Check(api.vkGetPhysicalDeviceSurfaceCapabilitiesKHR(m_Vulkan.Physical, m_Surface, &surface),
                      "asking for the window's size")) {
    return {0, 0};
  }
  if (capabilities) *capabilities = surface;
  // Some windows take the size of what they are shown.
  if (surface.currentExtent.width != 0xFFFFFFFF) return surface.currentExtent;
  // Here the size last given to Resize counts. It is at least 1 x 1, so that a zero from this
  // method means a hidden window or a failed query.
  return {std::max(m_Desc.Width, 1u), std::max(m_Desc.Height, 1u)};
}

// Each early return leaves m_MustRecreate set, so the next Acquire tries again, and ReleaseImages
// then removes what a failed attempt left in m_Images.
bool SwapChainVkImpl::CreateSwapChain() {
  ReleaseImages();
  m_MustRecreate = true;  // until it is done
  VkSurfaceCapabilitiesKHR surface{};
  const VkExtent2D size = GetWindowSize(&surface);
  if (size.width == 0 || size.height == 0) return false;

  VkSwapchainCreateInfoKHR info{VK_STRUCTURE_TYPE_SWAPCHAIN_CREATE_INFO_KHR};
  info.surface = m_Surface;
  // At least what the surface needs and at most what it allows, where a maximum of 0 means no
  // limit. With 2 buffers wanted, a minimum of 3 and a maximum of 0, this asks for 3; with 5
  // wanted and a maximum of 4, it asks for 4.
  info.minImageCount = std::max(m_Desc.BufferCount, surface.minImageCount);
  if (surface.maxImageCount != 0) info.minImageCount = std::min(info.minImageCount, surface.maxImageCount);
  info.imageFormat = m_Format.format;
  info.imageColorSpace = m_Format.colorSpace;
  info.imageExtent = size;
  info.imageArrayLayers = 1;
  constexpr VkImageUsageFlags kCopies = VK_IMAGE_USAGE_TRANSFER_SRC_BIT | VK_IMAGE_USAGE_TRANSFER_DST_BIT;
  // Surfaces must support colour attachments, but copies are optional, so only the copy bits on
  // offer are asked for.
  info.imageUsage = VK_IMAGE_USAGE_COLOR_ATTACHMENT_BIT | (surface.supportedUsageFlags & kCopies);
  info.preTransform = surface.currentTransform;
  // Opaque keeps the alpha that was drawn from letting the desktop show through.
  info.compositeAlpha = surface.supportedCompositeAlpha & VK_COMPOSITE_ALPHA_OPAQUE_BIT_KHR
                            ? VK_COMPOSITE_ALPHA_OPAQUE_BIT_KHR
                            : VK_COMPOSITE_ALPHA_INHERIT_BIT_KHR;
  info.presentMode = ChoosePresentMode();
  info.clipped = VK_TRUE;
  info.oldSwapchain = m_SwapChain;
  VkSwapchainKHR chain = VK_NULL_HANDLE;
  const VkResult result = m_Vulkan.Api.vkCreateSwapchainKHR(m_Vulkan.Handle, &info, nullptr, &chain);
  // The old chain goes even if the new one could not be made: handing it over as oldSwapchain
  // retires it either way, and no more images can be acquired from it.
  if (m_SwapChain)
    m_Vulkan.Api.vkDestroySwapchainKHR(m_Vulkan.Handle, std::exchange(m_SwapChain, VK_NULL_HANDLE), nullptr);
  if (!m_Vulkan.Check(result, "making a swap chain of %u %ux%u pictures, %s", info.minImageCount, size.width,
                      size.height, GetTextureFormatAttribs(m_Desc.ColorBufferFormat).Name)) {
    return false;
  }
  m_SwapChain = chain;
  m_Vulkan.Name(VK_OBJECT_TYPE_SWAPCHAIN_KHR, m_SwapChain, "swap chain");
  m_Desc.Width = size.width;
  m_Desc.Height = size.height;
  // The mode starts as a value that is never chosen, so the first chain logs its mode and later
  // ones only log a change.
  if (std::exchange(m_PresentMode, info.presentMode) != info.presentMode) {
    KIT_INFO("Using %s swap chain present mode", GetPresentModeName(m_PresentMode));
  }

  // The driver may make more images than were asked for, so the count is read back.
  uint32_t count = 0;
  m_Vulkan.Api.vkGetSwapchainImagesKHR(m_Vulkan.Handle, m_SwapChain, &count, nullptr);
  std::vector<VkImage> images(count);
  m_Vulkan.Api.vkGetSwapchainImagesKHR(m_Vulkan.Handle, m_SwapChain, &count, images.data());
  TextureDesc desc;
  desc.Name = "back buffer";
  desc.Width = size.width;
  desc.Height = size.height;
  desc.Format = m_Desc.ColorBufferFormat;
  desc.BindFlags = BIND_RENDER_TARGET;
  for (VkImage handle : images) {
    Image& image = m_Images.emplace_back();
    image.Texture = TextureVkImpl::Wrap(*m_Device, desc, handle);
    image.Drawn = CreateBinarySemaphore(m_Vulkan, "picture drawn");
    if (!image.Texture || !image.Drawn) return false;
  }
  // One more than there are images: one of them is always free.
  while (m_Acquisitions.size() <= count) m_Acquisitions.push_back({CreateBinarySemaphore(m_Vulkan, "picture free"), 0});
  m_HiddenBuffer = nullptr;
  m_MustRecreate = false;
  return CreateDepthBuffer();
}

// Takes its size from m_Desc, which both callers bring up to date first, so that it matches the
// colour buffer. Wanting no depth buffer counts as success.
bool SwapChainVkImpl::CreateDepthBuffer() {
  if (m_Desc.DepthBufferFormat == TEX_FORMAT_UNKNOWN) return true;
  TextureDesc desc;
  desc.Name = "depth buffer";
  desc.Width = m_Desc.Width;
  desc.Height = m_Desc.Height;
  desc.Format = m_Desc.DepthBufferFormat;
  desc.BindFlags = BIND_DEPTH_STENCIL;
  desc.ClearValue.Depth = m_Desc.DefaultDepthValue;
  desc.ClearValue.Stencil = m_Desc.DefaultStencilValue;
  m_DepthBuffer = TextureVkImpl::Create(*m_Device, desc, nullptr);
  return m_DepthBuffer != nullptr;
}

// What is drawn while the window is minimised goes nowhere, but must go somewhere.
bool SwapChainVkImpl::CreateHiddenBuffer() {
  TextureDesc desc;
  desc.Name = "hidden back buffer";
  desc.Width = m_Desc.Width = std::max(m_Desc.Width, 1u);
  desc.Height = m_Desc.Height = std::max(m_Desc.Height, 1u);
  desc.Format = m_Desc.ColorBufferFormat;
  desc.BindFlags = BIND_RENDER_TARGET;
  m_HiddenBuffer = TextureVkImpl::Create(*m_Device, desc, nullptr);
  return m_HiddenBuffer && (m_DepthBuffer || CreateDepthBuffer());
}

// Makes sure that there is an image to draw to, and does nothing if this frame already has one.
// The second attempt is for a chain that proves out of date: the first finds that out, the second
// rebuilds and asks again.
bool SwapChainVkImpl::Acquire() {
  if (m_Current) return true;
  for (int attempt = 0; attempt < 2 && !m_Vulkan.IsLost(); ++attempt) {
    if (m_MustRecreate && !CreateSwapChain()) return false;
    Acquisition& acquisition = m_Acquisitions[m_NextAcquisition];
    // The semaphore can't be signalled again before the submission that last waited for it has
    // finished.
    m_Device->Queue().Wait(acquisition.UsedBy);
    uint32_t index = 0;
    const VkResult result = m_Vulkan.Api.vkAcquireNextImageKHR(m_Vulkan.Handle, m_SwapChain, UINT64_MAX,
                                                               acquisition.Ready, VK_NULL_HANDLE, &index);
    // Nothing was acquired, so the semaphore was not signalled and the same entry serves the next
    // attempt.
    if (result == VK_ERROR_OUT_OF_DATE_KHR) {
      m_MustRecreate = true;
      continue;
    }
    if (!m_Vulkan.Check(result, "getting the next back buffer")) return false;
    // Notes the submission that will wait for this semaphore. It is the next one, which is why
    // WaitInNextFlush has to follow before anything is flushed.
    acquisition.UsedBy = m_Device->Queue().GetNextFenceValue();
    m_NextAcquisition = (m_NextAcquisition + 1) % m_Acquisitions.size();
    m_Context->WaitInNextFlush(acquisition.Ready);
    m_Images[index].Texture->State = RESOURCE_STATE_UNDEFINED;  // what it showed is gone
    m_Current = index;
    return true;
  }
  return false;
}

ITextureView* SwapChainVkImpl::GetDepthBufferDSV() {
  if (m_Desc.DepthBufferFormat == TEX_FORMAT_UNKNOWN) return nullptr;
  // Acquire makes the depth buffer along with the swap chain. If there can be no chain now, the
  // hidden buffer brings a depth buffer with it.
  if (!m_DepthBuffer && !Acquire()) CreateHiddenBuffer();
  return m_DepthBuffer ? m_DepthBuffer->GetDefaultView(TEXTURE_VIEW_DEPTH_STENCIL) : nullptr;
}

ITextureView* SwapChainVkImpl::GetCurrentBackBufferRTV() {
  if (Acquire()) return m_Images[*m_Current].Texture->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET);
  if (!m_HiddenBuffer && !CreateHiddenBuffer()) return nullptr;
  return m_HiddenBuffer->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET);
}

void SwapChainVkImpl::Present(uint32_t sync_interval) {
  // Only a change between zero and non-zero matters: going from 0 to 1 calls for another present
  // mode, going from 1 to 2 does not. With preferred modes set, the interval has no say.
  const bool changes_order = m_PreferredModes.empty() && (sync_interval == 0) != (m_SyncInterval == 0);
  m_SyncInterval = sync_interval;
  // With nothing to show, the recorded work is still submitted and the frame still ends, so that a
  // minimised window doesn't pile up commands.
  if (!Acquire()) {
    m_Context->Flush();
    if (m_Desc.IsPrimary) m_Context->FinishFrame();
    return;
  }
  Image& image = m_Images[*m_Current];
  m_Context->UnbindTarget(*image.Texture);
  // The image must be in the present state, and its semaphore must be queued for signalling,
  // before the flush that submits the drawing. The presentation then waits for that semaphore.
  m_Context->TransitionTexture(*image.Texture, RESOURCE_STATE_PRESENT);
  m_Context->SignalInNextFlush(image.Drawn);
  m_Context->Flush();

  VkPresentInfoKHR info{VK_STRUCTURE_TYPE_PRESENT_INFO_KHR};
  info.waitSemaphoreCount = 1;
  info.pWaitSemaphores = &image.Drawn;
  info.swapchainCount = 1;
  info.pSwapchains = &m_SwapChain;
  info.pImageIndices = &*m_Current;
  VkResult result = VK_ERROR_DEVICE_LOST;
  if (!m_Vulkan.IsLost()) {
    // Vulkan wants one thread at a time on a queue, and ReleaseImages takes the same lock.
    std::lock_guard lock(m_Vulkan.QueueMutex);
    result = m_Vulkan.Api.vkQueuePresentKHR(m_Vulkan.Queue, &info);
  }
  // Only now, since the present info points into m_Current.
  m_Current.reset();
  if (result == VK_ERROR_OUT_OF_DATE_KHR || result == VK_SUBOPTIMAL_KHR || changes_order) {
    m_MustRecreate = true;
  } else {
    m_Vulkan.Check(result, "showing a frame");
  }
  if (m_Desc.IsPrimary) m_Context->FinishFrame();
}

// A zero size is ignored, as is the present size unless a rebuild is due. Before there is a swap
// chain only the size is noted. Otherwise the images are replaced at once, so views of the back
// buffer must be fetched again.
void SwapChainVkImpl::Resize(uint32_t width, uint32_t height, SURFACE_TRANSFORM) {
  if (width == 0 || height == 0 || (width == m_Desc.Width && height == m_Desc.Height && !m_MustRecreate)) return;
  m_Desc.Width = width;
  m_Desc.Height = height;
  if (m_SwapChain) CreateSwapChain();
}

void SwapChainVkImpl::SetPresentModePreference(const VkPresentModeKHR* modes, uint32_t count) {
  // A null list counts as empty and brings back the choice by sync interval.
  const std::span list(modes, modes ? count : 0);
  if (std::ranges::equal(list, m_PreferredModes)) return;
  m_PreferredModes.assign(list.begin(), list.end());
  // A new list that leads to the same mode costs no rebuild, and a rebuild that was already due
  // stays due.
  m_MustRecreate |= ChoosePresentMode() != m_PresentMode;
}

}  // namespace Diligent
