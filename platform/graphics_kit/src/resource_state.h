// Resource states in Vulkan's terms.
#pragma once

#include "graphics_kit/vulkan.h"

namespace Diligent {

struct StateAccess {
  VkPipelineStageFlags2 Stages = 0;
  VkAccessFlags2 Access = 0;
  VkImageLayout Layout = VK_IMAGE_LAYOUT_UNDEFINED;
};

StateAccess GetStateAccess(RESOURCE_STATE state);

// Whether the GPU only reads in that state, so that two such states can hold at once.
constexpr bool IsReadOnly(RESOURCE_STATE state) {
  constexpr uint32_t kReads = RESOURCE_STATE_VERTEX_BUFFER | RESOURCE_STATE_CONSTANT_BUFFER |
                              RESOURCE_STATE_INDEX_BUFFER | RESOURCE_STATE_SHADER_RESOURCE | RESOURCE_STATE_COPY_SOURCE;
  return state != RESOURCE_STATE_UNKNOWN && (state & ~kReads) == 0;
}

// Whether work in that state must wait for what was recorded before, though the state stays the same. Readers need not.
// A second copy or shader that writes does: the GPU may run it ahead of the first. Render passes see to themselves.
constexpr bool IsOrdered(RESOURCE_STATE state) {
  return (state & (RESOURCE_STATE_COPY_DEST | RESOURCE_STATE_UNORDERED_ACCESS)) != 0;
}

}  // namespace Diligent
