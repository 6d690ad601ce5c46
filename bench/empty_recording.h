// Leaves Vulkan's driver out of a measurement: the functions that a frame of draws records with are replaced by empty
// ones.
#pragma once

#include "device.h"  // the graphics kit's own

inline void LeaveOutRecording(Diligent::IRenderDevice* device) {
  auto& api = const_cast<VolkDeviceTable&>(static_cast<Diligent::RenderDeviceVkImpl*>(device)->Api());
  const auto leave_out = []<typename... Arguments>(void(VKAPI_PTR * &function)(Arguments...)) {
    function = [](Arguments...) {};
  };
  leave_out(api.vkCmdBindDescriptorSets);
  leave_out(api.vkCmdBindIndexBuffer);
  leave_out(api.vkCmdBindPipeline);
  leave_out(api.vkCmdBindVertexBuffers);
  leave_out(api.vkCmdDispatch);
  leave_out(api.vkCmdDraw);
  leave_out(api.vkCmdDrawIndexed);
  leave_out(api.vkCmdPushConstants);
  leave_out(api.vkCmdSetBlendConstants);
  leave_out(api.vkCmdSetScissor);
  leave_out(api.vkCmdSetStencilReference);
  leave_out(api.vkCmdSetViewport);
}
