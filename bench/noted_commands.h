// Notes what a program hands to the GPU, with all that the calls point to, and records the same again: what is left
// when nobody has to find out what to draw.
//
//   noted_commands::Start(device);
//   ...  // record and submit
//   const noted_commands::List list = noted_commands::Stop(device);
//   for (const noted_commands::Call& call : list) call(command_buffer);
#pragma once

#include <functional>
#include <map>
#include <tuple>
#include <utility>
#include <vector>

#include "device.h"  // the graphics kit's own

namespace noted_commands {

using Call = std::function<void(VkCommandBuffer)>;
using List = std::vector<Call>;

namespace internal {

// Kept by command buffer, as several can be recorded in turns before one is submitted. There is no
// lock, so recording and submitting must not happen on two threads at once.
inline std::map<VkCommandBuffer, List> recorded;  // and not submitted yet
inline List submitted, clears;

// An argument, kept as long as the call. A pointer is one to as many values as the last number before it says.
template <class T>
struct Kept {
  // The count is shared by all arguments of a call, and each uint32_t overwrites it. For vertex
  // buffers with first binding 0 and count 2, the pointers that follow see 2.
  Kept(T value, uint32_t& count) : value(value) {
    if constexpr (std::is_same_v<T, uint32_t>) count = value;
  }
  T Get() const { return value; }
  T value;
};
template <class T>
struct Kept<const T*> {
  // Copies the values, since the caller's array may be gone when the call is repeated. A null
  // pointer gives an empty list whatever the count says.
  Kept(const T* first, uint32_t count) : values(first, first + (first ? count : 0)) {}
  const T* Get() const { return values.data(); }
  std::vector<T> values;
};
template <>
struct Kept<const void*> : Kept<const uint8_t*> {
  // Untyped data is kept as bytes, so the number before it has to be a size in bytes, as it is for
  // push constants.
  Kept(const void* first, uint32_t count) : Kept<const uint8_t*>(static_cast<const uint8_t*>(first), count) {}
};
template <>
struct Kept<const float*> {  // blend constants
  // No number precedes this pointer in the Vulkan call, so the four values are copied without
  // regard to the count.
  Kept(const float* first, uint32_t) { std::copy_n(first, 4, values); }
  const float* Get() const { return values; }
  float values[4];
};
template <>
struct Kept<const VkRenderingInfo*> {
  // The structure points to further arrays, which are copied too. Depth and stencil are single
  // attachments and may be null.
  Kept(const VkRenderingInfo* info, uint32_t)
      : info(*info),
        colors(info->pColorAttachments, info->colorAttachmentCount),
        depth(info->pDepthAttachment, 1),
        stencil(info->pStencilAttachment, 1) {}
  // The pointers are set at each use and not once when copied: a Kept moves about inside its
  // std::function, and pointers set earlier would still lead to the lists of the object it was
  // copied from. That is why info is mutable.
  const VkRenderingInfo* Get() const {
    info.pColorAttachments = colors.Get();
    info.pDepthAttachment = depth.Get();
    info.pStencilAttachment = stencil.Get();
    return &info;
  }
  // The same pass on a copy, with its color, depth and stencil attachments cleared to zero at the
  // start instead of loaded. The noted pass itself stays unchanged.
  Kept Cleared() const {
    Kept cleared = *this;
    for (auto* attachments : {&cleared.colors, &cleared.depth, &cleared.stencil}) {
      for (VkRenderingAttachmentInfo& attachment : attachments->values) {
        attachment.loadOp = VK_ATTACHMENT_LOAD_OP_CLEAR;
        attachment.clearValue = {};
      }
    }
    return cleared;
  }
  mutable VkRenderingInfo info;
  Kept<const VkRenderingAttachmentInfo*> colors, depth, stencil;
};
template <>
struct Kept<const VkDependencyInfo*> {
  Kept(const VkDependencyInfo* info, uint32_t)
      : info(*info),
        memory(info->pMemoryBarriers, info->memoryBarrierCount),
        buffers(info->pBufferMemoryBarriers, info->bufferMemoryBarrierCount),
        images(info->pImageMemoryBarriers, info->imageMemoryBarrierCount) {}
  const VkDependencyInfo* Get() const {
    info.pMemoryBarriers = memory.Get();
    info.pBufferMemoryBarriers = buffers.Get();
    info.pImageMemoryBarriers = images.Get();
    return &info;
  }
  mutable VkDependencyInfo info;
  Kept<const VkMemoryBarrier2*> memory;
  Kept<const VkBufferMemoryBarrier2*> buffers;
  Kept<const VkImageMemoryBarrier2*> images;
};

inline VolkDeviceTable& Api(Diligent::IRenderDevice* device) {
  // This is the table that the device itself calls through, so an entry changed here takes effect
  // for the kit's own calls.
  return const_cast<VolkDeviceTable&>(static_cast<Diligent::RenderDeviceVkImpl*>(device)->Api());
}

template <auto kFunction>
struct Hook;
// Fits the functions that take a command buffer first and return nothing. Each gets its own
// `original`, because the function's place in the table is the template's argument.
template <class... Arguments, void (VKAPI_PTR* VolkDeviceTable::*kFunction)(VkCommandBuffer, Arguments...)>
struct Hook<kFunction> {
  static inline void(VKAPI_PTR* original)(VkCommandBuffer, Arguments...);
  static void VKAPI_PTR Note(VkCommandBuffer commands, Arguments... arguments) {
    // The real call comes first, so the program's own recording goes on as before while notes are
    // taken.
    original(commands, arguments...);
    // Starts at 1 for pointers with no number before them, such as the dependency info of a
    // barrier.
    [[maybe_unused]] uint32_t count = 1;
    recorded[commands].push_back(
        [kept = std::tuple<Kept<Arguments>...>{Kept<Arguments>(arguments, count)...}](VkCommandBuffer again) {
          // Repeats through `original`, so a repeated call isn't noted again even while the hooks
          // are in place.
          std::apply([&](const auto&... values) { original(again, values.Get()...); }, kept);
        });
  }
};
template <>
struct Hook<&VolkDeviceTable::vkCmdBeginRendering> {
  static inline PFN_vkCmdBeginRendering original;
  static void VKAPI_PTR Note(VkCommandBuffer commands, const VkRenderingInfo* info) {
    original(commands, info);
    const Kept<const VkRenderingInfo*> kept(info, 1);
    recorded[commands].push_back([kept](VkCommandBuffer again) { original(again, kept.Get()); });
    // The cleared copy is a temporary, but it lives until the call has returned, and so do the
    // lists that its pointers lead to.
    clears.push_back([kept](VkCommandBuffer again) { original(again, kept.Cleared().Get()); });
  }
};
template <>
struct Hook<&VolkDeviceTable::vkQueueSubmit2> {
  static inline PFN_vkQueueSubmit2 original;
  static VkResult VKAPI_PTR Note(VkQueue queue, uint32_t count, const VkSubmitInfo2* submissions, VkFence fence) {
    for (const VkSubmitInfo2& submission : std::span(submissions, count)) {
      for (uint32_t i = 0; i < submission.commandBufferInfoCount; ++i) {
        // Takes the notes and leaves an empty list, so a command buffer that is recorded anew
        // doesn't bring its old calls along. If B was recorded before A but A is submitted first,
        // A's calls come first here.
        List calls = std::exchange(recorded[submission.pCommandBufferInfos[i].commandBuffer], {});
        std::ranges::move(calls, std::back_inserter(submitted));
      }
    }
    return original(queue, count, submissions, fence);
  }
};

template <auto... kFunctions>
struct Hooks {
  // Saves each entry and replaces it in one step. Installing twice without a removal would save
  // Note as its own original, and it would then call itself without end.
  static void Install(VolkDeviceTable& api) {
    ((Hook<kFunctions>::original = std::exchange(api.*kFunctions, &Hook<kFunctions>::Note)), ...);
  }
  static void Remove(VolkDeviceTable& api) { ((api.*kFunctions = Hook<kFunctions>::original), ...); }
};
using T = VolkDeviceTable;
// All that draws, and what it needs.
using AllHooks =
    Hooks<&T::vkQueueSubmit2, &T::vkCmdBeginRendering, &T::vkCmdBindDescriptorSets, &T::vkCmdBindIndexBuffer,
          &T::vkCmdBindPipeline, &T::vkCmdBindVertexBuffers, &T::vkCmdClearAttachments, &T::vkCmdClearColorImage,
          &T::vkCmdClearDepthStencilImage, &T::vkCmdCopyBuffer, &T::vkCmdCopyBufferToImage, &T::vkCmdCopyImage,
          &T::vkCmdCopyImageToBuffer, &T::vkCmdDispatch, &T::vkCmdDraw, &T::vkCmdDrawIndexed, &T::vkCmdEndRendering,
          &T::vkCmdPipelineBarrier2, &T::vkCmdPushConstants, &T::vkCmdSetBlendConstants, &T::vkCmdSetCullMode,
          &T::vkCmdSetDepthBias, &T::vkCmdSetDepthBiasEnable, &T::vkCmdSetDepthCompareOp, &T::vkCmdSetDepthTestEnable,
          &T::vkCmdSetDepthWriteEnable, &T::vkCmdSetFrontFace, &T::vkCmdSetScissor, &T::vkCmdSetStencilCompareMask,
          &T::vkCmdSetStencilOp, &T::vkCmdSetStencilReference, &T::vkCmdSetStencilTestEnable,
          &T::vkCmdSetStencilWriteMask, &T::vkCmdSetViewport>;

}  // namespace internal

// What was recorded before this isn't noted, so it should come before the command buffers that are
// to be repeated are begun.
inline void Start(Diligent::IRenderDevice* device) { internal::AllHooks::Install(internal::Api(device)); }

// What has been recorded since, submitted or not.
inline size_t Count() {
  size_t count = internal::submitted.size();
  for (const auto& [buffer, calls] : internal::recorded) count += calls.size();
  return count;
}

// To empty whatever is drawn to, each followed by the end of its pass.
inline List TakeClears() { return std::exchange(internal::clears, {}); }

// What was submitted since.
inline List Stop(Diligent::IRenderDevice* device) {
  // The hooks go first, then notes that were never submitted are dropped. The clears stay until
  // TakeClears fetches them. The list holds bare Vulkan handles, so it can be repeated only as
  // long as the objects behind them exist.
  internal::AllHooks::Remove(internal::Api(device));
  internal::recorded.clear();
  return std::exchange(internal::submitted, {});
}

}  // namespace noted_commands
