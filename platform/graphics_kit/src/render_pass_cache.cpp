/*
 * Makes render passes and imageless frame buffers on demand and keeps them until the cache is
 * destroyed. Both getters search their list under one mutex and create what is missing before
 * letting go of it, so two threads that ask for the same thing get one object. Failures aren't
 * stored, which leaves the next call free to try again. Frame buffers are matched by the pass's
 * handle among other things, and that handle lives as long as the cache.
 */
#include "render_pass_cache.h"

#include <algorithm>

#include "formats.h"

namespace Diligent {

RenderPassCache::~RenderPassCache() {
  // Vulkan requires that no submitted commands still use these objects, so the device must have
  // finished with them by now.
  const VolkDeviceTable& api = m_Device.Api();
  for (const Framebuffer& buffer : m_Framebuffers) {
    api.vkDestroyFramebuffer(m_Device.GetVkDevice(), buffer.Handle, nullptr);
  }
  for (const auto& [key, pass] : m_Passes) api.vkDestroyRenderPass(m_Device.GetVkDevice(), pass, nullptr);
}

VkRenderPass RenderPassCache::GetRenderPass(const RenderPassKey& key) {
  std::lock_guard lock(m_Mutex);
  // The whole key is compared, entries of ColorFormats past ColorCount too: leftovers there would
  // give a second pass for the same targets.
  for (const auto& [known, pass] : m_Passes) {
    if (known == key) return pass;
  }
  const VkRenderPass pass = CreateRenderPass(key);
  if (pass) m_Passes.emplace_back(key, pass);
  return pass;
}

VkRenderPass RenderPassCache::CreateRenderPass(const RenderPassKey& key) {
  std::vector<VkAttachmentDescription> attachments;
  VkAttachmentReference colors[MAX_RENDER_TARGETS];
  // An undefined format takes no attachment but keeps its slot: formats A, undefined and B with a
  // depth format give references 0, unused, 1 and 2, so a matching frame buffer has three
  // attachments.
  const auto add = [&](VkFormat format, VkImageLayout layout, uint32_t clear_bit) -> VkAttachmentReference {
    if (format == VK_FORMAT_UNDEFINED) return {VK_ATTACHMENT_UNUSED, VK_IMAGE_LAYOUT_UNDEFINED};
    VkAttachmentDescription& attachment = attachments.emplace_back();
    attachment.format = format;
    attachment.samples = VkSampleCountFlagBits(key.Samples);
    attachment.loadOp = key.ClearMask & clear_bit ? VK_ATTACHMENT_LOAD_OP_CLEAR : VK_ATTACHMENT_LOAD_OP_LOAD;
    attachment.storeOp = VK_ATTACHMENT_STORE_OP_STORE;
    attachment.stencilLoadOp = key.ClearMask & kStencilBit ? VK_ATTACHMENT_LOAD_OP_CLEAR : VK_ATTACHMENT_LOAD_OP_LOAD;
    attachment.stencilStoreOp = VK_ATTACHMENT_STORE_OP_STORE;
    // Equal layouts mean that the pass changes none: an image must already be in this layout when
    // the pass begins.
    attachment.initialLayout = attachment.finalLayout = layout;
    return {uint32_t(attachments.size() - 1), layout};
  };
  for (uint32_t i = 0; i < key.ColorCount; ++i) {
    colors[i] = add(key.ColorFormats[i], VK_IMAGE_LAYOUT_COLOR_ATTACHMENT_OPTIMAL, 1u << i);
  }
  const VkAttachmentReference depth = add(key.DepthFormat,
                                          key.IsDepthReadOnly ? VK_IMAGE_LAYOUT_DEPTH_STENCIL_READ_ONLY_OPTIMAL
                                                              : VK_IMAGE_LAYOUT_DEPTH_STENCIL_ATTACHMENT_OPTIMAL,
                                          kDepthBit);
  // Depth was added last, so back() is its attachment. STORE would count as a write to the image,
  // which a read-only use has to avoid.
  if (key.IsDepthReadOnly && key.DepthFormat != VK_FORMAT_UNDEFINED) {
    attachments.back().storeOp = attachments.back().stencilStoreOp = VK_ATTACHMENT_STORE_OP_NONE;
  }

  VkSubpassDescription subpass{};
  subpass.pipelineBindPoint = VK_PIPELINE_BIND_POINT_GRAPHICS;
  subpass.colorAttachmentCount = key.ColorCount;
  subpass.pColorAttachments = colors;
  subpass.pDepthStencilAttachment = &depth;
  VkRenderPassCreateInfo info{VK_STRUCTURE_TYPE_RENDER_PASS_CREATE_INFO};
  info.attachmentCount = uint32_t(attachments.size());
  info.pAttachments = attachments.data();
  info.subpassCount = 1;
  info.pSubpasses = &subpass;
  VkRenderPass pass = VK_NULL_HANDLE;
  m_Device.Vulkan().Check(m_Device.Api().vkCreateRenderPass(m_Device.GetVkDevice(), &info, nullptr, &pass),
                          "making a render pass of %u colour targets", key.ColorCount);
  return pass;
}

VkFramebuffer RenderPassCache::GetFramebuffer(VkRenderPass pass, std::span<const FramebufferAttachment> attachments,
                                              VkExtent2D size, uint32_t layers) {
  std::lock_guard lock(m_Mutex);
  for (const Framebuffer& buffer : m_Framebuffers) {
    if (buffer.Pass == pass && buffer.Layers == layers && buffer.Size.width == size.width &&
        buffer.Size.height == size.height && std::ranges::equal(buffer.Attachments, attachments)) {
      return buffer.Handle;
    }
  }
  // An imageless frame buffer is made from formats, usage and sizes, and its views are given when
  // the pass begins. One object can therefore serve different images of the same description, and
  // destroying a view leaves nothing stale in the list.
  std::vector<VkFramebufferAttachmentImageInfo> images;
  for (const FramebufferAttachment& attachment : attachments) {
    VkFramebufferAttachmentImageInfo& image = images.emplace_back();
    image = {VK_STRUCTURE_TYPE_FRAMEBUFFER_ATTACHMENT_IMAGE_INFO};
    image.flags = attachment.Flags;
    image.usage = attachment.Usage;
    image.width = attachment.Width;
    image.height = attachment.Height;
    image.layerCount = attachment.Layers;
    image.viewFormatCount = 1;
    // Points into the caller's span, not into images, so it stays valid while images grows and
    // until vkCreateFramebuffer has read it.
    image.pViewFormats = &attachment.Format;
  }
  VkFramebufferAttachmentsCreateInfo imageless{VK_STRUCTURE_TYPE_FRAMEBUFFER_ATTACHMENTS_CREATE_INFO};
  imageless.attachmentImageInfoCount = uint32_t(images.size());
  imageless.pAttachmentImageInfos = images.data();
  VkFramebufferCreateInfo info{VK_STRUCTURE_TYPE_FRAMEBUFFER_CREATE_INFO, &imageless};
  info.flags = VK_FRAMEBUFFER_CREATE_IMAGELESS_BIT;
  info.renderPass = pass;
  info.attachmentCount = uint32_t(images.size());
  info.width = size.width;
  info.height = size.height;
  info.layers = layers;
  VkFramebuffer handle = VK_NULL_HANDLE;
  if (!m_Device.Vulkan().Check(m_Device.Api().vkCreateFramebuffer(m_Device.GetVkDevice(), &info, nullptr, &handle),
                               "making a frame buffer of %ux%u", size.width, size.height)) {
    return VK_NULL_HANDLE;
  }
  m_Framebuffers.push_back({pass, size, layers, {attachments.begin(), attachments.end()}, handle});
  return handle;
}

}  // namespace Diligent
