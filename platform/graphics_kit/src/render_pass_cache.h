// Render pass objects and frame buffers, for devices that draw without dynamic rendering.
#pragma once

#include "device.h"

namespace Diligent {

struct RenderPassKey {
  VkFormat ColorFormats[MAX_RENDER_TARGETS] = {};  // undefined for a target left out
  VkFormat DepthFormat = VK_FORMAT_UNDEFINED;      // with its stencil
  uint32_t ColorCount = 0;
  uint32_t Samples = 1;
  uint32_t ClearMask = 0;  // a bit for each colour target, then depth, then stencil
  bool IsDepthReadOnly = false;
  bool operator==(const RenderPassKey&) const = default;
};
constexpr uint32_t kDepthBit = 1u << MAX_RENDER_TARGETS;
constexpr uint32_t kStencilBit = kDepthBit << 1;

// What a frame buffer must know of an attachment ahead of its views.
struct FramebufferAttachment {
  VkFormat Format = VK_FORMAT_UNDEFINED;
  VkImageUsageFlags Usage = 0;  // of the view
  VkImageCreateFlags Flags = 0;
  uint32_t Width = 0, Height = 0, Layers = 0;
  bool operator==(const FramebufferAttachment&) const = default;
};

// Any thread may ask: pipelines need render passes too.
class RenderPassCache {
 public:
  explicit RenderPassCache(RenderDeviceVkImpl& device) : m_Device(device) {}
  ~RenderPassCache();

  // Null, with a message, when the driver refuses. Attachments are those colour targets that are there, then depth.
  VkRenderPass GetRenderPass(const RenderPassKey& key);
  VkFramebuffer GetFramebuffer(VkRenderPass pass, std::span<const FramebufferAttachment> attachments, VkExtent2D size,
                               uint32_t layers);

 private:
  VkRenderPass CreateRenderPass(const RenderPassKey& key);

  struct Framebuffer {
    VkRenderPass Pass;
    VkExtent2D Size;
    uint32_t Layers;
    std::vector<FramebufferAttachment> Attachments;
    VkFramebuffer Handle;
  };
  RenderDeviceVkImpl& m_Device;
  std::mutex m_Mutex;  // guards both lists
  std::vector<std::pair<RenderPassKey, VkRenderPass>> m_Passes;
  std::vector<Framebuffer> m_Framebuffers;
};

}  // namespace Diligent
