/*
 * Turns a sampler description into a Vulkan sampler. Create refuses enum values past the known
 * ones, translates the rest into one VkSamplerCreateInfo and fits the numbers to the device's
 * limits before it asks the driver. Border colours are matched with a table of fixed ones first;
 * the custom border colour extension steps in when an axis uses the border, no fixed colour fits
 * and the device has it. The object owns the handle and gives it back in its destructor.
 */
#include "sampler.h"

#include <algorithm>

namespace Diligent {
namespace {

// Everything but point becomes linear, anisotropic included: Create switches anisotropy on through
// a field of its own.
VkFilter ToVkFilter(FILTER_TYPE filter) { return filter == FILTER_TYPE_POINT ? VK_FILTER_NEAREST : VK_FILTER_LINEAR; }

VkSamplerAddressMode ToVkAddressMode(TEXTURE_ADDRESS_MODE mode) {
  switch (mode) {
    case TEXTURE_ADDRESS_MIRROR:
      return VK_SAMPLER_ADDRESS_MODE_MIRRORED_REPEAT;
    case TEXTURE_ADDRESS_CLAMP:
      return VK_SAMPLER_ADDRESS_MODE_CLAMP_TO_EDGE;
    case TEXTURE_ADDRESS_BORDER:
      return VK_SAMPLER_ADDRESS_MODE_CLAMP_TO_BORDER;
    // Any other mode that got past Create's check repeats.
    default:
      return VK_SAMPLER_ADDRESS_MODE_REPEAT;
  }
}

// The border colours that every device has; any other is met where it can be, else by the nearest.
VkBorderColor ToVkBorderColor(const float (&color)[4], bool& is_exact) {
  struct Row {
    float Color[4];
    VkBorderColor Value;
  };
  constexpr Row kColors[] = {{{0, 0, 0, 0}, VK_BORDER_COLOR_FLOAT_TRANSPARENT_BLACK},
                             {{0, 0, 0, 1}, VK_BORDER_COLOR_FLOAT_OPAQUE_BLACK},
                             {{1, 1, 1, 1}, VK_BORDER_COLOR_FLOAT_OPAQUE_WHITE}};
  const Row* nearest = nullptr;
  float nearest_distance = 0;
  // Nearest by squared distance over all four components. On a tie the earlier row stays: {0.5,
  // 0.5, 0.5, 1} is 0.75 away from both opaque black and opaque white, and gets black.
  for (const Row& row : kColors) {
    float distance = 0;
    for (int i = 0; i < 4; ++i) distance += (row.Color[i] - color[i]) * (row.Color[i] - color[i]);
    if (nearest && distance >= nearest_distance) continue;
    nearest = &row;
    nearest_distance = distance;
  }
  is_exact = nearest_distance == 0;
  return nearest->Value;
}

}  // namespace

SamplerVkImpl::SamplerVkImpl(RenderDeviceVkImpl& device, const SamplerDesc& desc)
    : DeviceObject(device, desc.Name), m_Desc(desc) {
  // The copied description still holds the caller's pointer, which may not live as long as the
  // sampler.
  m_Desc.Name = GetName();
}

RefPtr<SamplerVkImpl> SamplerVkImpl::Create(RenderDeviceVkImpl& device, const SamplerDesc& desc) {
  // The largest of three fields is past the end when one of them is, so a single comparison covers
  // all three.
  if (std::max({desc.MinFilter, desc.MagFilter, desc.MipFilter}) > FILTER_TYPE_ANISOTROPIC ||
      std::max({desc.AddressU, desc.AddressV, desc.AddressW}) > TEXTURE_ADDRESS_BORDER ||
      desc.ComparisonFunc > COMPARISON_FUNC_ALWAYS) {
    KIT_ERROR("sampler \"%s\" is refused: no such filter, address mode or comparison", desc.Name ? desc.Name : "");
    return nullptr;
  }
  VulkanDevice& vulkan = device.Vulkan();
  VkSamplerCreateInfo info{VK_STRUCTURE_TYPE_SAMPLER_CREATE_INFO};
  info.magFilter = ToVkFilter(desc.MagFilter);
  info.minFilter = ToVkFilter(desc.MinFilter);
  info.mipmapMode =
      desc.MipFilter == FILTER_TYPE_POINT ? VK_SAMPLER_MIPMAP_MODE_NEAREST : VK_SAMPLER_MIPMAP_MODE_LINEAR;
  info.addressModeU = ToVkAddressMode(desc.AddressU);
  info.addressModeV = ToVkAddressMode(desc.AddressV);
  info.addressModeW = ToVkAddressMode(desc.AddressW);
  const float max_bias = vulkan.Properties.limits.maxSamplerLodBias;
  // Vulkan allows no bias beyond this limit in either direction.
  info.mipLodBias = std::clamp(desc.MipLODBias, -max_bias, max_bias);
  // Vulkan has one anisotropy switch for the whole sampler, so either filter turns it on. On a
  // device without the feature the filters stay linear.
  const bool is_anisotropic = desc.MinFilter == FILTER_TYPE_ANISOTROPIC || desc.MagFilter == FILTER_TYPE_ANISOTROPIC;
  info.anisotropyEnable = is_anisotropic && vulkan.CoreFeatures.samplerAnisotropy;
  // Vulkan wants at least 1 here when anisotropy is on: 0 becomes 1, and 32 becomes 16 on a device
  // whose limit is 16.
  info.maxAnisotropy = std::clamp(float(desc.MaxAnisotropy), 1.0f, vulkan.Properties.limits.maxSamplerAnisotropy);
  info.compareEnable = desc.ComparisonFunc > COMPARISON_FUNC_NEVER;
  // The engine numbers its comparisons one above Vulkan's, in the same order: less is 2 there and
  // 1 here.
  info.compareOp = info.compareEnable ? VkCompareOp(desc.ComparisonFunc - 1) : VK_COMPARE_OP_NEVER;
  info.minLod = desc.MinLOD;
  // Vulkan refuses a range whose end lies below its start. A minimum of 4 with a maximum of 2
  // becomes 4 to 4.
  info.maxLod = std::max(desc.MaxLOD, desc.MinLOD);

  bool is_exact = false;
  info.borderColor = ToVkBorderColor(desc.BorderColor, is_exact);
  VkSamplerCustomBorderColorCreateInfoEXT border{VK_STRUCTURE_TYPE_SAMPLER_CUSTOM_BORDER_COLOR_CREATE_INFO_EXT};
  const bool has_border = desc.AddressU == TEXTURE_ADDRESS_BORDER || desc.AddressV == TEXTURE_ADDRESS_BORDER ||
                          desc.AddressW == TEXTURE_ADDRESS_BORDER;
  // When this is skipped, the nearest fixed colour stays. The chained structure is declared
  // outside of this block because the driver reads it later, during creation.
  if (has_border && !is_exact && vulkan.HasCustomBorderColor) {
    std::copy_n(desc.BorderColor, 4, border.customBorderColor.float32);
    info.borderColor = VK_BORDER_COLOR_FLOAT_CUSTOM_EXT;
    info.pNext = &border;
  }
  RefPtr<SamplerVkImpl> sampler = new SamplerVkImpl(device, desc);
  if (!vulkan.Check(vulkan.Api.vkCreateSampler(vulkan.Handle, &info, nullptr, &sampler->m_Handle),
                    "creating sampler \"%s\"", sampler->GetName())) {
    return nullptr;
  }
  vulkan.Name(VK_OBJECT_TYPE_SAMPLER, sampler->m_Handle, sampler->GetName());
  return sampler;
}

SamplerVkImpl::~SamplerVkImpl() {
  if (m_Handle) m_Device.Api().vkDestroySampler(m_Device.GetVkDevice(), m_Handle, nullptr);
}

}  // namespace Diligent
