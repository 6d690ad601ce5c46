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

}  // namespace Diligent
