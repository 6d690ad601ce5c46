// Render targets, clears and render passes. A pass begins with the first draw into its targets and ends only when
// something must happen outside of it.
#include <algorithm>

#include "device_context.h"
#include "formats.h"

namespace Diligent {
namespace {

// The states that the targets of a pass are in.
constexpr RESOURCE_STATE kColorState = RESOURCE_STATE_RENDER_TARGET;
constexpr RESOURCE_STATE kDepthState = RESOURCE_STATE_DEPTH_WRITE;

// Zero stands for no target seen so far. Each view's count is swapped in and compared with the one
// before: 4 and 4 pass, a depth target of 1 and a colour of 4 fail. Null slots are skipped, and no
// targets at all count as equal.
bool HaveSameSamples(std::span<ITextureView* const> colors, ITextureView* depth) {
  uint32_t samples = depth ? depth->GetTexture()->GetDesc().SampleCount : 0;
  for (ITextureView* view : colors) {
    if (!view) continue;
    const uint32_t others = std::exchange(samples, view->GetTexture()->GetDesc().SampleCount);
    if (others != 0 && others != samples) return false;
  }
  return true;
}

}  // namespace

void DeviceContextVkImpl::SetRenderTargets(uint32_t count, ITextureView* const* render_targets,
                                           ITextureView* depth_stencil, RESOURCE_STATE_TRANSITION_MODE mode) {
  count = std::min(count, MAX_RENDER_TARGETS);
  bool is_same = count == m_TargetCount && m_DepthTarget == depth_stencil;
  for (uint32_t i = 0; i < count && is_same; ++i) is_same = m_Targets[i] == render_targets[i];
  // Binding the same targets again leaves the open pass and the pending clears alone. It also
  // skips the transitions that mode may ask for.
  if (is_same) return;
  if (!HaveSameSamples({render_targets, count}, depth_stencil)) {
    KIT_ERROR("targets of different numbers of samples can't be bound together");
    return SetRenderTargets(0, nullptr, nullptr, mode);
  }

  // The pass and the pending clears refer to targets by slot, so both must be dealt with before
  // the slots change. Clears can be pending beside an open pass when that pass did not include
  // their target.
  if (m_IsInPass) EndRenderPass();
  if (m_PendingClears) RecordPendingClears();
  for (uint32_t i = 0; i < MAX_RENDER_TARGETS; ++i) {
    m_Targets[i] = i < count ? As<TextureViewVkImpl>(render_targets[i]) : nullptr;
  }
  m_TargetCount = count;
  m_DepthTarget = As<TextureViewVkImpl>(depth_stencil);
  // Starts at the largest value so that the minimum over all targets remains: 1920x1080 with
  // 1024x1024 gives 1024x1024.
  m_TargetSize = {~0u, ~0u};
  m_TargetMask = 0;
  m_TargetKinds = {};
  const auto add = [&](uint32_t bit, const RefPtr<TextureViewVkImpl>& view, RESOURCE_STATE state) {
    if (!view) return;
    m_TargetMask |= bit;
    m_TargetKinds.Samples = view->Texture().GetDesc().SampleCount;
    const VkExtent2D size = view->Extent();
    m_TargetSize = {std::min(m_TargetSize.width, size.width), std::min(m_TargetSize.height, size.height)};
    if (mode == RESOURCE_STATE_TRANSITION_MODE_TRANSITION) TransitionTexture(view->Texture(), state);
  };
  for (uint32_t i = 0; i < count; ++i) {
    add(1u << i, m_Targets[i], kColorState);
    if (m_Targets[i]) m_TargetKinds.SetColor(i, ToVkFormat(m_Targets[i]->GetDesc().Format));
  }
  // A depth texture that shaders read may stay so: the next draw tells whether it writes it.
  const bool is_read = m_DepthTarget && m_DepthTarget->Texture().GetState() == RESOURCE_STATE_DEPTH_READ;
  add(kDepthBit, m_DepthTarget, is_read ? RESOURCE_STATE_DEPTH_READ : kDepthState);
  if (m_DepthTarget) m_TargetKinds.Depth = ToVkFormat(m_DepthTarget->GetDesc().Format);
  m_Changed |= kTargetsChanged | kViewportsChanged | kScissorsChanged;
}

// Unbinds all targets when the texture is one of them, which first records the clears that still
// wait for them.
void DeviceContextVkImpl::UnbindTarget(const TextureVkImpl& texture) {
  const auto is_it = [&](const RefPtr<TextureViewVkImpl>& view) { return view && &view->Texture() == &texture; };
  if (!is_it(m_DepthTarget) && std::none_of(m_Targets.begin(), m_Targets.end(), is_it)) return;
  SetRenderTargets(0, nullptr, nullptr, RESOURCE_STATE_TRANSITION_MODE_NONE);
}

bool DeviceContextVkImpl::HasPendingClear(const TextureVkImpl& texture) const {
  const auto has = [&](uint32_t bits, const RefPtr<TextureViewVkImpl>& view) {
    return (m_PendingClears & bits) && view && &view->Texture() == &texture;
  };
  bool is_pending = has(kDepthBit | kStencilBit, m_DepthTarget);
  for (uint32_t i = 0; i < m_TargetCount; ++i) is_pending |= has(1u << i, m_Targets[i]);
  return is_pending;
}

bool DeviceContextVkImpl::HasTargets(const PipelineStateVkImpl& pipeline) const {
  const TargetKinds& wanted = pipeline.Targets();
  const uint32_t mask = pipeline.TargetMask();
  uint64_t colors = m_TargetKinds.Colors;
  // Colors holds 8 bits for each slot, and slots that the pipeline does not write are zeroed
  // before the comparison. With mask 1 and two targets, 0x2C25 becomes 0x25, so a pipeline may use
  // fewer targets than are bound, but not more.
  for (uint32_t i = 0; i < m_TargetCount; ++i) colors &= mask & 1u << i ? ~0ull : ~(0xFFull << i * 8);
  return m_TargetMask != 0 && (m_TargetMask & mask) == mask && colors == wanted.Colors &&
         (!(mask & kDepthBit) || m_TargetKinds.Depth == wanted.Depth) && m_TargetKinds.Samples == wanted.Samples;
}

// Begins a pass over the targets in mask and takes over their pending clears as load operations.
// No pass may be open, and m_PassColorCount must be set before. When it returns false no pass is
// open, so EndRenderPass must not follow.
bool DeviceContextVkImpl::BeginRenderPass(uint32_t mask, bool writes_depth) {
  // Stencil has no bit of its own in mask but shares the depth attachment. With slots 0 and 1 and
  // stencil pending and a mask of slot 0 and depth, slot 0 and stencil are cleared while slot 1
  // stays pending.
  const uint32_t clear_mask = m_PendingClears & (mask & kDepthBit ? mask | kStencilBit : mask);
  m_PendingClears &= ~clear_mask;
  uint32_t layers = ~0u;
  // Read-only depth needs a pass that neither writes nor clears it and a texture that is already
  // in the read state. A texture in the write state stays there, even if this draw only tests
  // against it.
  m_IsDepthReadOnly = (mask & kDepthBit) && !writes_depth && !(clear_mask & (kDepthBit | kStencilBit)) &&
                      m_DepthTarget->Texture().GetState() == RESOURCE_STATE_DEPTH_READ;
  // A pass before this one may have drawn to the same targets.
  const StateAccess color = GetStateAccess(kColorState), depth = GetStateAccess(kDepthState);
  AddMemoryBarrier(color, color);
  if ((mask & kDepthBit) && !m_IsDepthReadOnly) AddMemoryBarrier(depth, depth);
  for (uint32_t i = 0; i < m_TargetCount; ++i) {
    if (!(mask & 1u << i)) continue;
    TransitionTexture(m_Targets[i]->Texture(), kColorState);
    layers = std::min(layers, m_Targets[i]->GetDesc().NumArraySlices);
  }
  if (mask & kDepthBit) {
    if (!m_IsDepthReadOnly) TransitionTexture(m_DepthTarget->Texture(), kDepthState);
    layers = std::min(layers, m_DepthTarget->GetDesc().NumArraySlices);
  }
  // The barriers gathered above have to be recorded before the pass begins, as layouts of images
  // can't be changed by barriers within it.
  FlushBarriers();
  Commands();
  if (m_Device->ImplicitRenderPasses()) {
    if (!BeginRenderPassObject(mask, clear_mask, m_TargetSize, layers)) return false;
  } else {
    BeginRendering(mask, clear_mask, m_TargetSize, layers);
  }
  m_IsInPass = true;
  m_PassMask = mask;
  return true;
}

void DeviceContextVkImpl::BeginRendering(uint32_t mask, uint32_t clear_mask, VkExtent2D size, uint32_t layers) {
  const auto describe = [&](const TextureViewVkImpl& view, VkImageLayout layout, bool is_cleared) {
    VkRenderingAttachmentInfo attachment{VK_STRUCTURE_TYPE_RENDERING_ATTACHMENT_INFO};
    attachment.imageView = view.Handle();
    attachment.imageLayout = layout;
    // Whatever is not cleared is loaded, because a pass can be interrupted and begun again on the
    // same targets.
    attachment.loadOp = is_cleared ? VK_ATTACHMENT_LOAD_OP_CLEAR : VK_ATTACHMENT_LOAD_OP_LOAD;
    attachment.storeOp = VK_ATTACHMENT_STORE_OP_STORE;
    return attachment;
  };
  VkRenderingAttachmentInfo colors[MAX_RENDER_TARGETS];
  for (uint32_t i = 0; i < m_PassColorCount; ++i) {
    // A slot outside mask keeps a null image view, which Vulkan takes as unused, so later targets
    // keep their index.
    colors[i] = {VK_STRUCTURE_TYPE_RENDERING_ATTACHMENT_INFO};
    if (!(mask & 1u << i)) continue;
    colors[i] = describe(*m_Targets[i], VK_IMAGE_LAYOUT_COLOR_ATTACHMENT_OPTIMAL, clear_mask & 1u << i);
    colors[i].clearValue = m_ClearColors[i];
  }
  VkRenderingAttachmentInfo depth, stencil;
  VkRenderingInfo info{VK_STRUCTURE_TYPE_RENDERING_INFO};
  info.renderArea.extent = size;
  info.layerCount = layers;
  info.colorAttachmentCount = m_PassColorCount;
  info.pColorAttachments = colors;
  if (mask & kDepthBit) {
    const VkImageLayout layout = GetStateAccess(m_DepthTarget->Texture().GetState()).Layout;
    const VkImageAspectFlags aspects = m_DepthTarget->Texture().Aspects();
    depth = describe(*m_DepthTarget, layout, clear_mask & kDepthBit);
    stencil = describe(*m_DepthTarget, layout, clear_mask & kStencilBit);
    // A store counts as a write, which would conflict with shaders that read the same texture
    // during the pass.
    if (m_IsDepthReadOnly) depth.storeOp = stencil.storeOp = VK_ATTACHMENT_STORE_OP_NONE;
    depth.clearValue.depthStencil = stencil.clearValue.depthStencil = m_ClearDepth;
    // Only aspects that the format has are attached; for a depth-only format pStencilAttachment
    // stays null.
    if (aspects & VK_IMAGE_ASPECT_DEPTH_BIT) info.pDepthAttachment = &depth;
    if (aspects & VK_IMAGE_ASPECT_STENCIL_BIT) info.pStencilAttachment = &stencil;
  }
  m_Api.vkCmdBeginRendering(m_Commands, &info);
}

// The same pass with render pass and framebuffer objects from a cache. The framebuffer is made
// without image views, which are handed over only at the begin, so one can serve all views with
// equal descriptions. Attachments are packed: slots 0 and 2 with depth become attachments 0, 1 and
// 2, while the key keeps the formats by slot.
bool DeviceContextVkImpl::BeginRenderPassObject(uint32_t mask, uint32_t clear_mask, VkExtent2D size, uint32_t layers) {
  RenderPassKey key;
  key.ColorCount = m_PassColorCount;
  key.ClearMask = clear_mask;
  key.IsDepthReadOnly = m_IsDepthReadOnly;
  VkImageView views[MAX_RENDER_TARGETS + 1];
  FramebufferAttachment attachments[MAX_RENDER_TARGETS + 1];
  VkClearValue clears[MAX_RENDER_TARGETS + 1];
  uint32_t count = 0;
  const auto add = [&](const TextureViewVkImpl& view, const VkClearValue& clear) {
    const TextureVkImpl& texture = view.Texture();
    const VkExtent2D extent = view.Extent();
    const VkFormat format = ToVkFormat(view.GetDesc().Format);
    const VkImageUsageFlags usage = view.GetDesc().ViewType == TEXTURE_VIEW_DEPTH_STENCIL
                                        ? VK_IMAGE_USAGE_DEPTH_STENCIL_ATTACHMENT_BIT
                                        : VK_IMAGE_USAGE_COLOR_ATTACHMENT_BIT;
    attachments[count] = {format, usage, texture.Flags(), extent.width, extent.height, view.GetDesc().NumArraySlices};
    clears[count] = clear;
    // count moves on only after all three arrays are filled, so description, clear value and view
    // share an index.
    views[count++] = view.Handle();
    key.Samples = texture.GetDesc().SampleCount;
    return format;
  };
  for (uint32_t i = 0; i < m_PassColorCount; ++i) {
    if (mask & 1u << i) key.ColorFormats[i] = add(*m_Targets[i], m_ClearColors[i]);
  }
  if (mask & kDepthBit) {
    VkClearValue clear;
    clear.depthStencil = m_ClearDepth;
    key.DepthFormat = add(*m_DepthTarget, clear);
  }
  RenderPassCache& passes = *m_Device->ImplicitRenderPasses();
  const VkRenderPass pass = passes.GetRenderPass(key);
  const VkFramebuffer buffer =
      pass ? passes.GetFramebuffer(pass, std::span(attachments, count), size, layers) : VK_NULL_HANDLE;
  if (!buffer) return false;
  VkRenderPassAttachmentBeginInfo attached{VK_STRUCTURE_TYPE_RENDER_PASS_ATTACHMENT_BEGIN_INFO};
  attached.attachmentCount = count;
  attached.pAttachments = views;
  VkRenderPassBeginInfo info{VK_STRUCTURE_TYPE_RENDER_PASS_BEGIN_INFO, &attached};
  info.renderPass = pass;
  info.framebuffer = buffer;
  info.renderArea.extent = size;
  info.clearValueCount = count;
  info.pClearValues = clears;
  m_Api.vkCmdBeginRenderPass(m_Commands, &info, VK_SUBPASS_CONTENTS_INLINE);
  return true;
}

// An occlusion piece that began in this pass has to end before it does, and the count goes on in a
// new piece outside. m_IsInPass must be false by then, since BeginOcclusionPiece notes it.
void DeviceContextVkImpl::EndRenderPass() {
  const bool goes_on = m_OcclusionPlace && m_IsOcclusionInPass;
  if (goes_on) EndOcclusionPiece();
  if (m_Device->ImplicitRenderPasses()) {
    m_Api.vkCmdEndRenderPass(m_Commands);
  } else {
    m_Api.vkCmdEndRendering(m_Commands);
  }
  m_IsInPass = false;
  m_Changed |= kTargetsChanged;
  if (goes_on) BeginOcclusionPiece();
}

// Clears that no draw followed: a pass of nothing else.
void DeviceContextVkImpl::RecordPendingClears() {
  uint32_t mask = m_PendingClears;
  // The stencil bit is turned into the depth bit, as both are one attachment. BeginRenderPass
  // finds the stencil clear itself in m_PendingClears, which must therefore still hold it.
  if (mask & kStencilBit) mask = (mask | kDepthBit) & ~kStencilBit;
  m_PassColorCount = m_TargetCount;
  if (BeginRenderPass(mask, true)) EndRenderPass();
  m_PendingClears = 0;
}

// Clears the targets of those bits: with the next pass, or at once within one.
void DeviceContextVkImpl::ClearTarget(uint32_t bits, const VkClearValue& value, VkImageAspectFlags aspects) {
  const uint32_t target = bits & kStencilBit ? kDepthBit : bits;
  // An open pass can take the clear only if the target is attached and writable. Otherwise it ends
  // and the clear becomes pending, as when slot 1 is cleared during a pass of slot 0.
  if (m_IsInPass && (!(m_PassMask & target) || (target == kDepthBit && m_IsDepthReadOnly))) EndRenderPass();
  if (!m_IsInPass) {
    m_PendingClears |= bits;
    m_Changed |= kTargetsChanged;
    return;
  }
  VkClearAttachment clear{aspects, 0, value};
  while (!(bits & 1u << clear.colorAttachment) && clear.colorAttachment < MAX_RENDER_TARGETS) ++clear.colorAttachment;
  if (!(aspects & VK_IMAGE_ASPECT_COLOR_BIT)) clear.colorAttachment = 0;
  const VkClearRect rect{{{0, 0}, m_TargetSize}, 0, 1};
  m_Api.vkCmdClearAttachments(m_Commands, 1, &clear, 1, &rect);
}

void DeviceContextVkImpl::ClearRenderTarget(ITextureView* cleared, const float rgba[4],
                                            RESOURCE_STATE_TRANSITION_MODE mode) {
  auto* view = As<TextureViewVkImpl>(cleared);
  if (!view || view->GetDesc().ViewType != TEXTURE_VIEW_RENDER_TARGET) {
    KIT_ERROR("only a render target view can be cleared to a colour");
    return;
  }
  VkClearValue value;
  const COMPONENT_TYPE type = GetTextureFormatAttribs(view->GetDesc().Format).ComponentType;
  for (int i = 0; i < 4; ++i) {
    // The member of the union must fit the format's type. For integer formats 1.0 is stored as the
    // integer 1, and fractions are cut off.
    if (type == COMPONENT_TYPE_UINT) {
      value.color.uint32[i] = uint32_t(rgba[i]);
    } else if (type == COMPONENT_TYPE_SINT) {
      value.color.int32[i] = int32_t(rgba[i]);
    } else {
      value.color.float32[i] = rgba[i];
    }
  }
  for (uint32_t i = 0; i < m_TargetCount; ++i) {
    if (m_Targets[i] != view) continue;
    // Whoever wants the texture next sees that it will have been a target by then.
    TransitionTexture(view->Texture(), kColorState);
    // Kept by slot for a pass that begins later; ClearTarget uses the value itself only within an
    // open pass.
    m_ClearColors[i] = value;
    return ClearTarget(1u << i, value, VK_IMAGE_ASPECT_COLOR_BIT);
  }
  ClearImage(*view, value, VK_IMAGE_ASPECT_COLOR_BIT, mode);
}

void DeviceContextVkImpl::ClearDepthStencil(ITextureView* cleared, CLEAR_DEPTH_STENCIL_FLAGS flags, float depth,
                                            uint8_t stencil, RESOURCE_STATE_TRANSITION_MODE mode) {
  auto* view = As<TextureViewVkImpl>(cleared);
  if (!view || view->GetDesc().ViewType != TEXTURE_VIEW_DEPTH_STENCIL) {
    KIT_ERROR("only a depth-stencil view can be cleared to a depth");
    return;
  }
  VkImageAspectFlags aspects = 0;
  if (flags & CLEAR_DEPTH_FLAG) aspects |= VK_IMAGE_ASPECT_DEPTH_BIT;
  if (flags & CLEAR_STENCIL_FLAG) aspects |= VK_IMAGE_ASPECT_STENCIL_BIT;
  aspects &= view->Texture().Aspects();
  if (aspects == 0) return;
  VkClearValue value;
  value.depthStencil = {depth, stencil};
  if (m_DepthTarget != view) return ClearImage(*view, value, aspects, mode);
  // Shaders that read it ask for it again with their next commit.
  TransitionTexture(view->Texture(), kDepthState);
  // Each part is stored alone so that separate clears add up: depth 1.0 and then stencil 5, both
  // before a pass, leave {1.0, 5} with both bits pending.
  if (aspects & VK_IMAGE_ASPECT_DEPTH_BIT) m_ClearDepth.depth = depth;
  if (aspects & VK_IMAGE_ASPECT_STENCIL_BIT) m_ClearDepth.stencil = stencil;
  const uint32_t bits =
      (aspects & VK_IMAGE_ASPECT_DEPTH_BIT ? kDepthBit : 0) | (aspects & VK_IMAGE_ASPECT_STENCIL_BIT ? kStencilBit : 0);
  ClearTarget(bits, value, aspects);
}

// A view that is no target now.
void DeviceContextVkImpl::ClearImage(TextureViewVkImpl& view, const VkClearValue& value, VkImageAspectFlags aspects,
                                     RESOURCE_STATE_TRANSITION_MODE mode) {
  TextureVkImpl& texture = view.Texture();
  // Without this transition the caller must have brought the texture into the copy destination
  // state, since the commands below name that layout.
  if (mode == RESOURCE_STATE_TRANSITION_MODE_TRANSITION) TransitionTexture(texture, RESOURCE_STATE_COPY_DEST);
  const VkCommandBuffer commands = BeginTransfer();
  const TextureViewDesc& desc = view.GetDesc();
  // Limited to the mips and slices of the view, not the whole texture.
  const VkImageSubresourceRange range{aspects, desc.MostDetailedMip, desc.NumMipLevels, desc.FirstArraySlice,
                                      desc.NumArraySlices};
  if (aspects & VK_IMAGE_ASPECT_COLOR_BIT) {
    m_Api.vkCmdClearColorImage(commands, texture.GetVkImage(), VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL, &value.color, 1,
                               &range);
  } else {
    m_Api.vkCmdClearDepthStencilImage(commands, texture.GetVkImage(), VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL,
                                      &value.depthStencil, 1, &range);
  }
}

}  // namespace Diligent
