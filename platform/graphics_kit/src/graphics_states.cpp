/*
 * Translates a pipeline description into the Vulkan structures for creating a graphics pipeline.
 * Convert first checks the values that later serve as table indices or must keep to device limits,
 * then fills one structure after another. The input layout and the target formats are checked
 * against the device on the way, and a refusal is logged with the pipeline's name. Several
 * structures point to arrays that belong to the same object, so those must stay in place and
 * unchanged until the pipeline is made.
 */
#include "graphics_states.h"

#include <algorithm>
#include <bit>

#include "formats.h"

namespace Diligent {
namespace {

// By value type, then one to four components; integers read as they are, or as parts of one.
struct VertexFormatRow {
  VALUE_TYPE Type;
  // Of a single component; the input layout uses it to place elements that have no offset of their
  // own.
  uint32_t ComponentBytes;
  VkFormat Plain[4];
  // Same as Plain where there is nothing to normalize: floats, and 32-bit integers, for which
  // Vulkan has no such formats.
  VkFormat Normalized[4];
};
// Builds the four entries for one to four components, so bits 8 and kind UNORM give R8, R8G8,
// R8G8B8 and R8G8B8A8.
#define KIT_VERTEX_FORMATS(bits, kind)                                                                             \
  {                                                                                                                \
    VK_FORMAT_R##bits##_##kind, VK_FORMAT_R##bits##G##bits##_##kind, VK_FORMAT_R##bits##G##bits##B##bits##_##kind, \
        VK_FORMAT_R##bits##G##bits##B##bits##A##bits##_##kind                                                      \
  }
// Searched by type, so the order of rows is free, unlike in the tables below.
constexpr VertexFormatRow kVertexFormats[] = {
    {VT_INT8, 1, KIT_VERTEX_FORMATS(8, SINT), KIT_VERTEX_FORMATS(8, SNORM)},
    {VT_INT16, 2, KIT_VERTEX_FORMATS(16, SINT), KIT_VERTEX_FORMATS(16, SNORM)},
    {VT_INT32, 4, KIT_VERTEX_FORMATS(32, SINT), KIT_VERTEX_FORMATS(32, SINT)},
    {VT_UINT8, 1, KIT_VERTEX_FORMATS(8, UINT), KIT_VERTEX_FORMATS(8, UNORM)},
    {VT_UINT16, 2, KIT_VERTEX_FORMATS(16, UINT), KIT_VERTEX_FORMATS(16, UNORM)},
    {VT_UINT32, 4, KIT_VERTEX_FORMATS(32, UINT), KIT_VERTEX_FORMATS(32, UINT)},
    {VT_FLOAT16, 2, KIT_VERTEX_FORMATS(16, SFLOAT), KIT_VERTEX_FORMATS(16, SFLOAT)},
    {VT_FLOAT32, 4, KIT_VERTEX_FORMATS(32, SFLOAT), KIT_VERTEX_FORMATS(32, SFLOAT)},
};
#undef KIT_VERTEX_FORMATS

// Indexed by the kit's numbers.
constexpr VkPrimitiveTopology kTopologies[] = {
    VK_PRIMITIVE_TOPOLOGY_MAX_ENUM,   VK_PRIMITIVE_TOPOLOGY_TRIANGLE_LIST, VK_PRIMITIVE_TOPOLOGY_TRIANGLE_STRIP,
    VK_PRIMITIVE_TOPOLOGY_POINT_LIST, VK_PRIMITIVE_TOPOLOGY_LINE_LIST,     VK_PRIMITIVE_TOPOLOGY_LINE_STRIP,
};
// Entry 0 stands for a value never set, and keeps the stencil. The order must follow the kit's
// enumeration, and FindFault must refuse whatever lies beyond the end.
constexpr VkStencilOp kStencilOps[] = {
    VK_STENCIL_OP_KEEP,
    VK_STENCIL_OP_KEEP,
    VK_STENCIL_OP_ZERO,
    VK_STENCIL_OP_REPLACE,
    VK_STENCIL_OP_INCREMENT_AND_CLAMP,
    VK_STENCIL_OP_DECREMENT_AND_CLAMP,
    VK_STENCIL_OP_INVERT,
    VK_STENCIL_OP_INCREMENT_AND_WRAP,
    VK_STENCIL_OP_DECREMENT_AND_WRAP,
};
// One factor of the kit can have two names in Vulkan, depending on whether it scales color or
// alpha.
struct BlendFactorPair {
  VkBlendFactor Color, Alpha;
};
// Indexed by the kit's number too; an unset factor counts as zero. The last two rows, for the
// blend constant, are where the two columns differ.
constexpr BlendFactorPair kBlendFactors[] = {
    {VK_BLEND_FACTOR_ZERO, VK_BLEND_FACTOR_ZERO},
    {VK_BLEND_FACTOR_ZERO, VK_BLEND_FACTOR_ZERO},
    {VK_BLEND_FACTOR_ONE, VK_BLEND_FACTOR_ONE},
    {VK_BLEND_FACTOR_SRC_COLOR, VK_BLEND_FACTOR_SRC_COLOR},
    {VK_BLEND_FACTOR_ONE_MINUS_SRC_COLOR, VK_BLEND_FACTOR_ONE_MINUS_SRC_COLOR},
    {VK_BLEND_FACTOR_SRC_ALPHA, VK_BLEND_FACTOR_SRC_ALPHA},
    {VK_BLEND_FACTOR_ONE_MINUS_SRC_ALPHA, VK_BLEND_FACTOR_ONE_MINUS_SRC_ALPHA},
    {VK_BLEND_FACTOR_DST_ALPHA, VK_BLEND_FACTOR_DST_ALPHA},
    {VK_BLEND_FACTOR_ONE_MINUS_DST_ALPHA, VK_BLEND_FACTOR_ONE_MINUS_DST_ALPHA},
    {VK_BLEND_FACTOR_DST_COLOR, VK_BLEND_FACTOR_DST_COLOR},
    {VK_BLEND_FACTOR_ONE_MINUS_DST_COLOR, VK_BLEND_FACTOR_ONE_MINUS_DST_COLOR},
    {VK_BLEND_FACTOR_SRC_ALPHA_SATURATE, VK_BLEND_FACTOR_SRC_ALPHA_SATURATE},
    {VK_BLEND_FACTOR_CONSTANT_COLOR, VK_BLEND_FACTOR_CONSTANT_ALPHA},
    {VK_BLEND_FACTOR_ONE_MINUS_CONSTANT_COLOR, VK_BLEND_FACTOR_ONE_MINUS_CONSTANT_ALPHA},
};
// An unset operation adds.
constexpr VkBlendOp kBlendOps[] = {VK_BLEND_OP_ADD, VK_BLEND_OP_ADD, VK_BLEND_OP_SUBTRACT, VK_BLEND_OP_REVERSE_SUBTRACT,
                                   VK_BLEND_OP_MIN, VK_BLEND_OP_MAX};

// The kit's comparisons stand in Vulkan's order but start at 1, as 0 means unset. So 1 becomes 0,
// which is VK_COMPARE_OP_NEVER, and an unset one lets everything pass.
VkCompareOp ToVkCompareOp(COMPARISON_FUNCTION function) {
  return function == COMPARISON_FUNC_UNKNOWN ? VK_COMPARE_OP_ALWAYS : VkCompareOp(function - 1);
}

// The masks are shared by both faces, as the description has one pair of them. The last value, the
// reference, is 0.
VkStencilOpState ToVkStencil(const StencilOpDesc& face, const DepthStencilStateDesc& desc) {
  return {kStencilOps[face.StencilFailOp],
          kStencilOps[face.StencilPassOp],
          kStencilOps[face.StencilDepthFailOp],
          ToVkCompareOp(face.StencilFunc),
          desc.StencilReadMask,
          desc.StencilWriteMask,
          0};
}

// Why no device has such a pipeline, or this one not, or null. Values that are 0 were never set.
const char* FindFault(const VulkanDevice& device, const GraphicsPipelineDesc& desc) {
  const VkPhysicalDeviceLimits& limits = device.Properties.limits;
  const RasterizerStateDesc& raster = desc.RasterizerDesc;
  const DepthStencilStateDesc& depth = desc.DepthStencilDesc;
  // Has to be refused here, as entry 0 of the topology table is no valid topology.
  if (desc.PrimitiveTopology == PRIMITIVE_TOPOLOGY_UNDEFINED ||
      desc.PrimitiveTopology > PRIMITIVE_TOPOLOGY_LINE_STRIP) {
    return "no such topology";
  }
  if (desc.NumRenderTargets > std::min(limits.maxColorAttachments, MAX_RENDER_TARGETS)) return "too many targets";
  // Without the multiViewport feature Vulkan allows just one.
  const uint32_t most_viewports = device.CoreFeatures.multiViewport ? std::min(limits.maxViewports, kMaxViewports) : 1;
  if (desc.NumViewports > most_viewports) return "too many viewports";
  // Starts from all counts, and each sort of attachment then strikes out those it lacks. A
  // pipeline without attachments has a limit of its own.
  VkSampleCountFlags samples = desc.NumRenderTargets == 0 && desc.DSVFormat == TEX_FORMAT_UNKNOWN
                                   ? limits.framebufferNoAttachmentsSampleCounts
                                   : ~0u;
  if (desc.NumRenderTargets != 0) samples &= limits.framebufferColorSampleCounts;
  if (desc.DSVFormat != TEX_FORMAT_UNKNOWN) samples &= limits.framebufferDepthSampleCounts;
  // Vulkan's bit for a sample count has the count as its value, so 4 samples are tested with the
  // bit 4. A count of 3 would match two bits, hence the test for a single one. 0 and 1 pass, as
  // both mean no multisampling.
  if (desc.SampleCount > 1 && !(std::has_single_bit(desc.SampleCount) && (samples & desc.SampleCount))) {
    return "no such number of samples";
  }
  if (raster.FillMode > FILL_MODE_SOLID || raster.CullMode > CULL_MODE_BACK) return "no such fill or cull mode";
  if (depth.DepthFunc > COMPARISON_FUNC_ALWAYS) return "no such depth comparison";
  for (const StencilOpDesc& face : {depth.FrontFace, depth.BackFace}) {
    // Checks the largest of the three, which is enough to keep all of them within the table.
    if (std::max({face.StencilFailOp, face.StencilDepthFailOp, face.StencilPassOp}) > STENCIL_OP_DECR_WRAP ||
        face.StencilFunc > COMPARISON_FUNC_ALWAYS) {
      return "no such stencil operation or comparison";
    }
  }
  for (uint32_t i = 0; i < desc.NumRenderTargets; ++i) {
    const RenderTargetBlendDesc& blend = desc.BlendDesc.RenderTargets[i];
    // The kit has factors beyond this one that the table doesn't cover.
    if (std::max({blend.SrcBlend, blend.DestBlend, blend.SrcBlendAlpha, blend.DestBlendAlpha}) >
            BLEND_FACTOR_INV_BLEND_FACTOR ||
        std::max(blend.BlendOp, blend.BlendOpAlpha) > BLEND_OPERATION_MAX) {
      return "no such blend factor or operation";
    }
  }
  return nullptr;
}

}  // namespace

// To be called once on a fresh object, since the vertex attributes and bindings are appended to.
// After false the object is half filled and not to be used.
bool GraphicsStates::Convert(const VulkanDevice& device, const GraphicsPipelineDesc& desc, const char* name) {
  if (const char* fault = FindFault(device, desc)) {
    KIT_ERROR("pipeline \"%s\" is refused: %s", name, fault);
    return false;
  }
  InputAssembly.topology = kTopologies[desc.PrimitiveTopology];
  // Strips can be cut by a special index. For lists Vulkan wants this off unless a further feature
  // is enabled.
  InputAssembly.primitiveRestartEnable = desc.PrimitiveTopology == PRIMITIVE_TOPOLOGY_TRIANGLE_STRIP ||
                                         desc.PrimitiveTopology == PRIMITIVE_TOPOLOGY_LINE_STRIP;
  if (!ConvertInputLayout(device, desc.InputLayout)) {
    KIT_ERROR("pipeline \"%s\" is refused: the device can't read an element of its input layout", name);
    return false;
  }
  // Vulkan wants both counts equal, and at least 1; an unset number becomes that.
  Viewport.viewportCount = Viewport.scissorCount = std::max<uint32_t>(desc.NumViewports, 1);
  ConvertRasterizer(device, desc.RasterizerDesc);
  SampleMask[0] = desc.SampleMask;
  // The number is its own flag bit, as in FindFault; 0 turns into one sample.
  Multisample.rasterizationSamples = VkSampleCountFlagBits(std::max<uint32_t>(desc.SampleCount, 1));
  Multisample.pSampleMask = SampleMask;
  Multisample.alphaToCoverageEnable = desc.BlendDesc.AlphaToCoverageEnable;
  ConvertDepthStencil(desc.DepthStencilDesc);
  ConvertBlend(desc.BlendDesc, desc.NumRenderTargets);
  // Comes last because it reads the sample count and the blend switches set above.
  return ConvertTargets(device, desc, name);
}

// Turns elements into attributes, and the slots they use into bindings. Returns false without a
// message, which Convert writes. An example: three floats and then two floats in slot 0, all left
// automatic, get offsets 0 and 12 and a stride of 20.
bool GraphicsStates::ConvertInputLayout(const VulkanDevice& device, const InputLayoutDesc& layout) {
  std::vector<uint32_t> ends;  // of each slot's elements so far
  for (uint32_t i = 0; i < layout.NumElements; ++i) {
    const LayoutElement& element = layout.LayoutElements[i];
    const auto row = std::find_if(std::begin(kVertexFormats), std::end(kVertexFormats),
                                  [&](const VertexFormatRow& format) { return format.Type == element.ValueType; });
    const VkPhysicalDeviceLimits& limits = device.Properties.limits;
    // Two elements may not share a location. As locations also stay below the device's limit, the
    // number of attributes does too.
    const auto has_location = [&](const auto& other) { return other.location == element.InputIndex; };
    if (row == std::end(kVertexFormats) || element.NumComponents < 1 || element.NumComponents > 4 ||
        element.BufferSlot >= std::min(limits.maxVertexInputBindings, kMaxVertexBuffers) ||
        element.InputIndex >= limits.maxVertexInputAttributes ||
        std::any_of(VertexAttributes.begin(), VertexAttributes.end(), has_location)) {
      return false;
    }
    if (ends.size() <= element.BufferSlot) ends.resize(element.BufferSlot + 1);
    uint32_t& end = ends[element.BufferSlot];
    // An automatic offset puts the element right behind the furthest end so far in its slot,
    // without padding.
    const uint32_t offset = element.RelativeOffset == LAYOUT_ELEMENT_AUTO ? end : element.RelativeOffset;
    if (offset > limits.maxVertexInputAttributeOffset) return false;
    // The maximum matters when an element is placed by hand before others: it must not pull the
    // end back.
    end = std::max(end, offset + element.NumComponents * row->ComponentBytes);
    const VkFormat(&formats)[4] = element.IsNormalized ? row->Normalized : row->Plain;
    // Safe to index because the count was checked to be 1 to 4.
    const VkFormat format = formats[element.NumComponents - 1];
    VkFormatProperties properties;
    device.Instance->Api.vkGetPhysicalDeviceFormatProperties(device.Physical, format, &properties);
    // Devices needn't support every format for vertices; those with three small components are
    // often missing.
    if (!(properties.bufferFeatures & VK_FORMAT_FEATURE_VERTEX_BUFFER_BIT)) return false;
    VertexAttributes.push_back({element.InputIndex, element.BufferSlot, format, offset});

    auto binding = std::find_if(VertexBindings.begin(), VertexBindings.end(),
                                [&](const auto& other) { return other.binding == element.BufferSlot; });
    if (binding == VertexBindings.end()) {
      const VkVertexInputRate rate = element.PerInstance ? VK_VERTEX_INPUT_RATE_INSTANCE : VK_VERTEX_INPUT_RATE_VERTEX;
      // The slot's first element decides whether it advances by vertex or by instance. The stride
      // stays marked as automatic until an element states one.
      binding = VertexBindings.insert(binding, {element.BufferSlot, LAYOUT_ELEMENT_AUTO, rate});
    }
    // If several elements of a slot state a stride, the last one counts.
    if (element.Stride != LAYOUT_ELEMENT_AUTO) binding->stride = element.Stride;
  }
  for (VkVertexInputBindingDescription& binding : VertexBindings) {
    // Has to wait until all elements are placed, as a later one can still move the end.
    if (binding.stride == LAYOUT_ELEMENT_AUTO) binding.stride = ends[binding.binding];
    if (binding.stride > device.Properties.limits.maxVertexInputBindingStride) return false;
  }
  VertexInput.vertexBindingDescriptionCount = uint32_t(VertexBindings.size());
  // Taken after the last insertion, because a growing vector would move its data and leave the
  // pointer dangling.
  VertexInput.pVertexBindingDescriptions = VertexBindings.data();
  VertexInput.vertexAttributeDescriptionCount = uint32_t(VertexAttributes.size());
  VertexInput.pVertexAttributeDescriptions = VertexAttributes.data();
  return true;
}

void GraphicsStates::ConvertRasterizer(const VulkanDevice& device, const RasterizerStateDesc& desc) {
  // Falls back to filled triangles where the device can't draw lines, instead of refusing the
  // pipeline.
  const bool is_wireframe = desc.FillMode == FILL_MODE_WIREFRAME && device.CoreFeatures.fillModeNonSolid;
  // In Vulkan, clamping depth takes the place of clipping by it, so the switch is inverted.
  // Without the feature, clipping stays on.
  Rasterization.depthClampEnable = !desc.DepthClipEnable && device.CoreFeatures.depthClamp;
  Rasterization.polygonMode = is_wireframe ? VK_POLYGON_MODE_LINE : VK_POLYGON_MODE_FILL;
  Rasterization.cullMode = desc.CullMode == CULL_MODE_FRONT  ? VK_CULL_MODE_FRONT_BIT
                           : desc.CullMode == CULL_MODE_BACK ? VK_CULL_MODE_BACK_BIT
                                                             : VK_CULL_MODE_NONE;
  Rasterization.frontFace = desc.FrontCounterClockwise ? VK_FRONT_FACE_COUNTER_CLOCKWISE : VK_FRONT_FACE_CLOCKWISE;
  // The clamp alone doesn't switch the bias on, as it has nothing to limit then.
  Rasterization.depthBiasEnable = desc.DepthBias != 0 || desc.SlopeScaledDepthBias != 0;
  Rasterization.depthBiasConstantFactor = float(desc.DepthBias);
  // Must be 0 when the feature is missing.
  Rasterization.depthBiasClamp = device.CoreFeatures.depthBiasClamp ? desc.DepthBiasClamp : 0;
  Rasterization.depthBiasSlopeFactor = desc.SlopeScaledDepthBias;
  // Other widths need a feature of their own, and 0 would not be valid.
  Rasterization.lineWidth = 1;
}

// Also works out WritesDepth, which covers stencil writes as well as depth.
void GraphicsStates::ConvertDepthStencil(const DepthStencilStateDesc& desc) {
  DepthStencil.depthTestEnable = desc.DepthEnable;
  // Vulkan writes no depth while the test is off, so both are needed; WritesDepth relies on that.
  DepthStencil.depthWriteEnable = desc.DepthEnable && desc.DepthWriteEnable;
  DepthStencil.depthCompareOp = ToVkCompareOp(desc.DepthFunc);
  DepthStencil.stencilTestEnable = desc.StencilEnable;
  DepthStencil.front = ToVkStencil(desc.FrontFace, desc);
  DepthStencil.back = ToVkStencil(desc.BackFace, desc);
  DepthStencil.maxDepthBounds = 1;
  // A face that keeps the stencil in all three outcomes can't change it, whatever its comparison
  // says.
  const auto keeps = [](const VkStencilOpState& face) {
    return face.failOp == VK_STENCIL_OP_KEEP && face.passOp == VK_STENCIL_OP_KEEP &&
           face.depthFailOp == VK_STENCIL_OP_KEEP;
  };
  // Read-only use needs any one of these: no stencil test, an empty write mask, or both faces
  // keeping.
  const bool writes_stencil =
      desc.StencilEnable && desc.StencilWriteMask != 0 && !(keeps(DepthStencil.front) && keeps(DepthStencil.back));
  // With depth writes off, a front face that replaces the stencil through a mask of 0xFF still
  // makes this true.
  WritesDepth = DepthStencil.depthWriteEnable || writes_stencil;
}

// Needs the checks of FindFault first: the count must fit BlendAttachments, and the factors and
// operations must fit their tables.
void GraphicsStates::ConvertBlend(const BlendStateDesc& desc, uint32_t target_count) {
  for (uint32_t i = 0; i < target_count; ++i) {
    // Without independent blending, the settings of target 0 go for all targets, including its
    // write mask.
    const RenderTargetBlendDesc& target = desc.RenderTargets[desc.IndependentBlendEnable ? i : 0];
    VkPipelineColorBlendAttachmentState& attachment = BlendAttachments[i];
    attachment.blendEnable = target.BlendEnable;
    attachment.srcColorBlendFactor = kBlendFactors[target.SrcBlend].Color;
    attachment.dstColorBlendFactor = kBlendFactors[target.DestBlend].Color;
    attachment.colorBlendOp = kBlendOps[target.BlendOp];
    // Alpha takes the second column, so a constant factor reads the constant's alpha here and its
    // color above.
    attachment.srcAlphaBlendFactor = kBlendFactors[target.SrcBlendAlpha].Alpha;
    attachment.dstAlphaBlendFactor = kBlendFactors[target.DestBlendAlpha].Alpha;
    attachment.alphaBlendOp = kBlendOps[target.BlendOpAlpha];
    attachment.colorWriteMask = target.RenderTargetWriteMask & COLOR_MASK_ALL;  // the same bits
  }
  Blend.logicOp = VK_LOGIC_OP_COPY;
  Blend.attachmentCount = target_count;
  Blend.pAttachments = BlendAttachments;
}

// Fills in the formats for rendering without a render pass object, and the same in Targets.
// Formats are tested for optimal tiling.
bool GraphicsStates::ConvertTargets(const VulkanDevice& device, const GraphicsPipelineDesc& desc, const char* name) {
  // Returns false itself, so that a caller can log and leave in one statement.
  const auto refuse = [&](TEXTURE_FORMAT format) {
    KIT_ERROR("pipeline \"%s\" is refused: the device can't draw so to %s", name, GetTextureFormatAttribs(format).Name);
    return false;
  };
  const auto can = [&](VkFormat format, VkFormatFeatureFlags use) {
    VkFormatProperties properties;
    device.Instance->Api.vkGetPhysicalDeviceFormatProperties(device.Physical, format, &properties);
    // All requested uses must be there, not just one of them.
    return (properties.optimalTilingFeatures & use) == use;
  };
  for (uint32_t i = 0; i < desc.NumRenderTargets; ++i) {
    // An unknown format leaves a hole: the target still counts, and those after it keep their
    // numbers.
    if (desc.RTVFormats[i] == TEX_FORMAT_UNKNOWN) continue;
    ColorFormats[i] = ToVkFormat(desc.RTVFormats[i]);
    VkFormatFeatureFlags use = VK_FORMAT_FEATURE_COLOR_ATTACHMENT_BIT;
    // Asked for just when this target blends, since some formats can be drawn to but not blended,
    // such as integer ones.
    if (BlendAttachments[i].blendEnable) use |= VK_FORMAT_FEATURE_COLOR_ATTACHMENT_BLEND_BIT;
    if (ColorFormats[i] == VK_FORMAT_UNDEFINED || IsDepthFormat(desc.RTVFormats[i]) || !can(ColorFormats[i], use)) {
      return refuse(desc.RTVFormats[i]);
    }
  }
  // Runs over the holes too, so Targets gets an entry for every target.
  for (uint32_t i = 0; i < desc.NumRenderTargets; ++i) Targets.SetColor(i, ColorFormats[i]);
  Targets.Samples = Multisample.rasterizationSamples;
  Rendering.colorAttachmentCount = desc.NumRenderTargets;
  Rendering.pColorAttachmentFormats = ColorFormats;
  // A pipeline without depth is complete here, and its depth and stencil formats stay as they
  // were.
  if (desc.DSVFormat == TEX_FORMAT_UNKNOWN) return true;
  const VkFormat format = Targets.Depth = ToVkFormat(desc.DSVFormat);
  const VkImageAspectFlags aspects = GetAspects(desc.DSVFormat);
  // A combined format goes into both fields, as Vulkan wants them equal when both are set. A pure
  // depth format sets this one alone.
  if (aspects & VK_IMAGE_ASPECT_DEPTH_BIT) Rendering.depthAttachmentFormat = format;
  if (aspects & VK_IMAGE_ASPECT_STENCIL_BIT) Rendering.stencilAttachmentFormat = format;
  const bool is_fit = IsDepthFormat(desc.DSVFormat) && can(format, VK_FORMAT_FEATURE_DEPTH_STENCIL_ATTACHMENT_BIT);
  // The message is written just when the format is unfit, since the right side isn't evaluated
  // otherwise.
  return is_fit || refuse(desc.DSVFormat);
}

}  // namespace Diligent
