// The fixed-function state of a graphics pipeline in Vulkan's terms.
#pragma once

#include "graphics_kit/vulkan.h"
#include "vulkan_device.h"

namespace Diligent {

// What a context keeps room for.
constexpr uint32_t kMaxViewports = 8;
constexpr uint32_t kMaxVertexBuffers = 16;

// The targets that are bound, or that a pipeline draws to.
struct TargetKinds {
  uint64_t Colors = 0;  // a byte for each: its format, all of which lie below 256, or 0
  VkFormat Depth = VK_FORMAT_UNDEFINED;
  uint32_t Samples = 1;
  void SetColor(uint32_t target, VkFormat format) { Colors |= uint64_t(format) << target * 8; }
};

// The structures point at one another: it stays where it was made.
class GraphicsStates {
 public:
  GraphicsStates() = default;
  GraphicsStates(const GraphicsStates&) = delete;
  GraphicsStates& operator=(const GraphicsStates&) = delete;

  // False, with a message that names the pipeline, when the device can't draw so.
  bool Convert(const VulkanDevice& device, const GraphicsPipelineDesc& desc, const char* name);

  std::vector<VkVertexInputBindingDescription> VertexBindings;
  std::vector<VkVertexInputAttributeDescription> VertexAttributes;
  VkPipelineVertexInputStateCreateInfo VertexInput{VK_STRUCTURE_TYPE_PIPELINE_VERTEX_INPUT_STATE_CREATE_INFO};
  VkPipelineInputAssemblyStateCreateInfo InputAssembly{VK_STRUCTURE_TYPE_PIPELINE_INPUT_ASSEMBLY_STATE_CREATE_INFO};
  VkPipelineViewportStateCreateInfo Viewport{VK_STRUCTURE_TYPE_PIPELINE_VIEWPORT_STATE_CREATE_INFO};
  VkPipelineRasterizationStateCreateInfo Rasterization{VK_STRUCTURE_TYPE_PIPELINE_RASTERIZATION_STATE_CREATE_INFO};
  VkSampleMask SampleMask[2] = {};
  VkPipelineMultisampleStateCreateInfo Multisample{VK_STRUCTURE_TYPE_PIPELINE_MULTISAMPLE_STATE_CREATE_INFO};
  VkPipelineDepthStencilStateCreateInfo DepthStencil{VK_STRUCTURE_TYPE_PIPELINE_DEPTH_STENCIL_STATE_CREATE_INFO};
  bool WritesDepth = false;  // or the stencil
  VkPipelineColorBlendAttachmentState BlendAttachments[MAX_RENDER_TARGETS] = {};
  VkPipelineColorBlendStateCreateInfo Blend{VK_STRUCTURE_TYPE_PIPELINE_COLOR_BLEND_STATE_CREATE_INFO};
  VkFormat ColorFormats[MAX_RENDER_TARGETS] = {};
  VkPipelineRenderingCreateInfo Rendering{VK_STRUCTURE_TYPE_PIPELINE_RENDERING_CREATE_INFO};
  TargetKinds Targets;

 private:
  bool ConvertInputLayout(const VulkanDevice& device, const InputLayoutDesc& layout);
  void ConvertRasterizer(const VulkanDevice& device, const RasterizerStateDesc& desc);
  void ConvertDepthStencil(const DepthStencilStateDesc& desc);
  void ConvertBlend(const BlendStateDesc& desc, uint32_t target_count);
  bool ConvertTargets(const VulkanDevice& device, const GraphicsPipelineDesc& desc, const char* name);
};

}  // namespace Diligent
