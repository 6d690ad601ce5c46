/*
 * Turns the kit's texture descriptions into Vulkan images and views, or into plain buffers for
 * staging textures. A new texture is checked against rules that hold on any device, then against
 * the device's limits, and then gets its image, memory, default views and first contents, in that
 * order. An image that belongs to someone else, such as a swap chain's, skips all but the default
 * views. Default views belong to the texture, while views made on request keep the texture alive.
 * Both kinds go through CompleteViewDesc, which fills in and checks the description, and then
 * CreateVkView.
 */
#include "texture.h"

#include <algorithm>
#include <bit>
#include <cstdio>

#include "formats.h"
#include "initial_uploads.h"

namespace Diligent {
namespace {

// Ties a kind of view to the bind flag that allows it and the Vulkan usage that it needs.
// CreateImage, CreateDefaultViews and GetViewUsage all read the table below, so a new kind of view
// needs a row there.
struct ViewKind {
  TEXTURE_VIEW_TYPE Type;
  BIND_FLAGS Bind;
  VkImageUsageFlags Usage;
};
constexpr ViewKind kViewKinds[] = {
    {TEXTURE_VIEW_SHADER_RESOURCE, BIND_SHADER_RESOURCE, VK_IMAGE_USAGE_SAMPLED_BIT},
    {TEXTURE_VIEW_RENDER_TARGET, BIND_RENDER_TARGET, VK_IMAGE_USAGE_COLOR_ATTACHMENT_BIT},
    {TEXTURE_VIEW_DEPTH_STENCIL, BIND_DEPTH_STENCIL, VK_IMAGE_USAGE_DEPTH_STENCIL_ATTACHMENT_BIT},
    {TEXTURE_VIEW_UNORDERED_ACCESS, BIND_UNORDERED_ACCESS, VK_IMAGE_USAGE_STORAGE_BIT},
};

VkImageUsageFlags GetViewUsage(TEXTURE_VIEW_TYPE type) {
  for (const ViewKind& kind : kViewKinds) {
    if (kind.Type == type) return kind.Usage;
  }
  return 0;
}

// The default stands for plain 2D. Other dimensions don't get this far, since CompleteViewDesc
// refuses them first.
VkImageViewType ToVkViewType(RESOURCE_DIMENSION dimension) {
  switch (dimension) {
    case RESOURCE_DIM_TEX_2D_ARRAY:
      return VK_IMAGE_VIEW_TYPE_2D_ARRAY;
    case RESOURCE_DIM_TEX_3D:
      return VK_IMAGE_VIEW_TYPE_3D;
    case RESOURCE_DIM_TEX_CUBE:
      return VK_IMAGE_VIEW_TYPE_CUBE;
    case RESOURCE_DIM_TEX_CUBE_ARRAY:
      return VK_IMAGE_VIEW_TYPE_CUBE_ARRAY;
    default:
      return VK_IMAGE_VIEW_TYPE_2D;
  }
}

constexpr bool IsCube(RESOURCE_DIMENSION dimension) {
  return dimension == RESOURCE_DIM_TEX_CUBE || dimension == RESOURCE_DIM_TEX_CUBE_ARRAY;
}

// The length of a full chain down to 1 x 1, which is the number of bits in the longest side: 1024
// x 512 gives 11 levels, 1000 x 600 gives 10. Depth shrinks from level to level and so counts for
// 3D textures, while the slices of an array don't.
uint32_t CountMipLevels(const TextureDesc& desc) {
  const uint32_t depth = desc.Type == RESOURCE_DIM_TEX_3D ? desc.ArraySizeOrDepth : 1;
  return uint32_t(std::bit_width(std::max({desc.Width, desc.Height, depth, 1u})));
}

// Why there can be no such texture on any device, or null.
const char* FindFault(const TextureDesc& desc) {
  constexpr uint32_t kLongestSide = 1 << 16;
  const bool is_flat = desc.Type == RESOURCE_DIM_TEX_2D || desc.Type == RESOURCE_DIM_TEX_2D_ARRAY;
  if (ToVkFormat(desc.Format) == VK_FORMAT_UNDEFINED) return "no format";
  if (GetWholeFormat(desc.Format) != desc.Format) return "the format of one plane, which only views have";
  // Relies on the enum listing the supported dimensions in one run, from 2D to cube array.
  if (desc.Type < RESOURCE_DIM_TEX_2D || desc.Type > RESOURCE_DIM_TEX_CUBE_ARRAY) return "no dimension";
  if (desc.Width == 0 || desc.Height == 0 || desc.ArraySizeOrDepth == 0) return "no size";
  if (std::max({desc.Width, desc.Height, desc.ArraySizeOrDepth}) > kLongestSide) return "too large";
  // The constructor has already turned 0 levels into the full number, so this only meets real
  // counts.
  if (desc.MipLevels > CountMipLevels(desc)) return "more mip levels than it has sizes";
  // Sample counts are powers of two, so 0 and 3 both fail here.
  if (!std::has_single_bit(desc.SampleCount)) return "no such number of samples";
  if (desc.SampleCount != 1 && (!is_flat || desc.MipLevels != 1)) return "samples only go with one flat level";
  if (desc.SampleCount != 1 && (desc.BindFlags & BIND_UNORDERED_ACCESS)) return "shaders can't write samples";
  // Six faces make a cube, so a cube array of 12 slices holds two.
  if (IsCube(desc.Type) && (desc.Width != desc.Height || desc.ArraySizeOrDepth % 6 != 0)) return "no cube of squares";
  if (desc.Usage == USAGE_STAGING && (desc.SampleCount != 1 || desc.BindFlags != BIND_NONE)) {
    return "a staging texture has one sample and can't be bound";
  }
  return nullptr;
}

// Whether a texture of the one dimension can be seen as so many slices of the other.
bool CanBeSeenAs(RESOURCE_DIMENSION texture, RESOURCE_DIMENSION view, TEXTURE_VIEW_TYPE type, uint32_t slice_count) {
  switch (view) {
    case RESOURCE_DIM_TEX_2D:
      return texture != RESOURCE_DIM_TEX_3D && slice_count == 1;
    case RESOURCE_DIM_TEX_2D_ARRAY:
      return texture != RESOURCE_DIM_TEX_3D;
    case RESOURCE_DIM_TEX_3D:
      return texture == RESOURCE_DIM_TEX_3D;
    case RESOURCE_DIM_TEX_CUBE:
      return IsCube(texture) && type == TEXTURE_VIEW_SHADER_RESOURCE && slice_count == 6;
    case RESOURCE_DIM_TEX_CUBE_ARRAY:
      // Zero slices would pass here, but CompleteViewDesc has ruled them out before it asks.
      return IsCube(texture) && type == TEXTURE_VIEW_SHADER_RESOURCE && slice_count % 6 == 0;
    default:
      return false;
  }
}

}  // namespace

// For default views. The texture owns them, so they hold a plain reference to it: a counted one
// would make a circle that never gets freed.
TextureViewVkImpl::TextureViewVkImpl(RenderDeviceVkImpl& device, TextureVkImpl& texture, const TextureViewDesc& desc,
                                     VkImageView handle)
    : DeviceObject(device, texture, texture.GetName()), m_Texture(texture), m_Desc(desc), m_Handle(handle) {}

// For views made on request, which may outlive every other reference to the texture. The parameter
// is read for the name and for m_Texture before it is moved from, which depends on m_Texture being
// declared before m_KeptTexture.
TextureViewVkImpl::TextureViewVkImpl(RenderDeviceVkImpl& device, RefPtr<TextureVkImpl> texture,
                                     const TextureViewDesc& desc, VkImageView handle)
    : DeviceObject(device, texture->GetName()),
      m_Texture(*texture),
      m_KeptTexture(std::move(texture)),
      m_Desc(desc),
      m_Handle(handle) {}

TextureViewVkImpl::~TextureViewVkImpl() {
  m_Device.Api().vkDestroyImageView(m_Device.GetVkDevice(), m_Handle, nullptr);
}

ITexture* TextureViewVkImpl::GetTexture() const { return &m_Texture; }

// The size of the view's first level, not of the texture: level 3 of 1000 x 600 is 125 x 75. A
// side never drops below 1, so level 4 of 256 x 4 is 16 x 1.
VkExtent2D TextureViewVkImpl::Extent() const {
  const TextureDesc& texture = m_Texture.GetDesc();
  return {std::max(texture.Width >> m_Desc.MostDetailedMip, 1u),
          std::max(texture.Height >> m_Desc.MostDetailedMip, 1u)};
}

TextureVkImpl::TextureVkImpl(RenderDeviceVkImpl& device, const TextureDesc& desc)
    : DeviceObject(device, desc.Name), m_Desc(desc), m_Aspects(GetAspects(desc.Format)) {
  m_Desc.Name = GetName();
  // Has to happen before anything else uses the description, since the checks, the image and the
  // staging layout all count on the real number of levels.
  if (m_Desc.MipLevels == 0) m_Desc.MipLevels = CountMipLevels(desc);
}

RefPtr<TextureVkImpl> TextureVkImpl::Create(RenderDeviceVkImpl& device, const TextureDesc& desc,
                                            const TextureData* data) {
  RefPtr<TextureVkImpl> texture = new TextureVkImpl(device, desc);
  // If a step fails the only reference is dropped here, and the destructor frees what the earlier
  // steps had made.
  return texture->Initialize(data) ? texture : nullptr;
}

// The caller keeps ownership of the image. m_IsWrapped stops the destructor from destroying it,
// and neither the checks nor the memory allocation are run for it.
RefPtr<TextureVkImpl> TextureVkImpl::Wrap(RenderDeviceVkImpl& device, const TextureDesc& desc, VkImage image) {
  RefPtr<TextureVkImpl> texture = new TextureVkImpl(device, desc);
  texture->m_Image = image;
  texture->m_IsWrapped = true;
  return texture->CreateDefaultViews() ? texture : nullptr;
}

bool TextureVkImpl::Initialize(const TextureData* data) {
  if (const char* fault = FindFault(m_Desc)) {
    KIT_ERROR("%s: %s", Describe().c_str(), fault);
    return false;
  }
  // Staging textures have neither image nor views, so they leave before both.
  if (m_Desc.Usage == USAGE_STAGING) return InitializeStaging();
  if (!CreateImage() || !CreateDefaultViews()) return false;
  // No data, or data without subresources, is fine and leaves the contents undefined. Otherwise
  // the texture only counts as made if the upload is accepted.
  return !data || data->NumSubresources == 0 || m_Device.Uploads().Add(*this, *data);
}

std::string TextureVkImpl::Describe() const {
  // A long name cuts the text short at 255 characters instead of running over the end.
  char text[256];
  std::snprintf(text, sizeof text, "texture \"%s\" (%ux%ux%u, %u mip levels, %u samples, %s, bind flags %#x)",
                GetName(), m_Desc.Width, m_Desc.Height, m_Desc.ArraySizeOrDepth, m_Desc.MipLevels, m_Desc.SampleCount,
                GetTextureFormatAttribs(m_Desc.Format).Name, m_Desc.BindFlags);
  return text;
}

// Asks the device whether it can do this combination before creating anything, so that an
// unsupported texture ends in a message.
bool TextureVkImpl::CreateImage() {
  VulkanDevice& vulkan = m_Device.Vulkan();
  VkImageCreateInfo info{VK_STRUCTURE_TYPE_IMAGE_CREATE_INFO};
  info.imageType = m_Desc.Type == RESOURCE_DIM_TEX_3D ? VK_IMAGE_TYPE_3D : VK_IMAGE_TYPE_2D;
  info.format = ToVkFormat(m_Desc.Format);
  // ArraySizeOrDepth means depth for 3D textures only. A 2D array with 32 slices has depth 1 and
  // gets its slices as layers.
  info.extent = {m_Desc.Width, m_Desc.Height, m_Desc.Type == RESOURCE_DIM_TEX_3D ? m_Desc.ArraySizeOrDepth : 1};
  info.mipLevels = m_Desc.MipLevels;
  info.arrayLayers = ArraySize();
  // The cast works because each Vulkan sample bit has the value of its count, 4 samples being bit
  // 4. The limits below are a mask of the same bits.
  info.samples = VkSampleCountFlagBits(m_Desc.SampleCount);
  // Copies need no bind flag in the kit, so each image allows them.
  info.usage = VK_IMAGE_USAGE_TRANSFER_SRC_BIT | VK_IMAGE_USAGE_TRANSFER_DST_BIT;
  for (const ViewKind& kind : kViewKinds) {
    if (m_Desc.BindFlags & kind.Bind) info.usage |= kind.Usage;
  }
  // Vulkan only allows views in another format than the image's with this flag. CreateView accepts
  // such formats for typeless textures alone, so the two must stay in step.
  if (GetTextureFormatAttribs(m_Desc.Format).IsTypeless) info.flags |= VK_IMAGE_CREATE_MUTABLE_FORMAT_BIT;
  if (IsCube(m_Desc.Type)) info.flags |= VK_IMAGE_CREATE_CUBE_COMPATIBLE_BIT;
  m_Flags = info.flags;

  VkImageFormatProperties limits;
  const VkResult supported = vulkan.Instance->Api.vkGetPhysicalDeviceImageFormatProperties(
      vulkan.Physical, info.format, info.imageType, info.tiling, info.usage, info.flags, &limits);
  // The limits are only read if the query succeeded, as they mean nothing otherwise.
  if (supported != VK_SUCCESS || info.extent.width > limits.maxExtent.width ||
      info.extent.height > limits.maxExtent.height || info.extent.depth > limits.maxExtent.depth ||
      info.mipLevels > limits.maxMipLevels || info.arrayLayers > limits.maxArrayLayers ||
      !(info.samples & limits.sampleCounts)) {
    KIT_ERROR("%s: the device has none such", Describe().c_str());
    return false;
  }
  if (!vulkan.Check(vulkan.Api.vkCreateImage(vulkan.Handle, &info, nullptr, &m_Image), "creating %s",
                    Describe().c_str())) {
    return false;
  }
  vulkan.Name(VK_OBJECT_TYPE_IMAGE, m_Image, GetName());
  // The size and alignment are known only once the image exists, and the memory must be bound
  // before a view can be made.
  VkMemoryRequirements requirements;
  vulkan.Api.vkGetImageMemoryRequirements(vulkan.Handle, m_Image, &requirements);
  m_Memory = m_Device.Memory().Allocate(requirements, MemoryUse::kDevice, true, GetName());
  return m_Memory &&
         vulkan.Check(vulkan.Api.vkBindImageMemory(vulkan.Handle, m_Image, m_Memory.Memory, m_Memory.Offset),
                      "binding the memory of %s", Describe().c_str());
}

bool TextureVkImpl::InitializeStaging() {
  // The place of level 0 in the slice after the last one is where the data ends, so its offset is
  // the size of the whole buffer.
  m_StagingBuffer = m_Device.Memory().CreateBuffer(GetStagingPlace(0, ArraySize()).Offset,
                                                   VK_BUFFER_USAGE_TRANSFER_DST_BIT | VK_BUFFER_USAGE_TRANSFER_SRC_BIT,
                                                   MemoryUse::kReadBack, GetName());
  return m_StagingBuffer.Handle != VK_NULL_HANDLE;
}

// Slices lie one after another, each with all its levels from largest to smallest. The loop adds
// up every level of the earlier slices and then the larger levels of the wanted one.
TextureVkImpl::Place TextureVkImpl::GetStagingPlace(uint32_t mip_level, uint32_t slice) const {
  const TextureFormatAttribs& format = GetTextureFormatAttribs(m_Desc.Format);
  Place place;
  for (uint32_t s = 0; s <= slice; ++s) {
    const uint32_t last = s == slice ? mip_level : m_Desc.MipLevels;
    // Each level starts at a multiple of 16 bytes, so one of 100 bytes takes up 112.
    for (uint32_t mip = 0; mip < last; ++mip) place.Offset += (GetMipLevelSize(m_Desc, mip) + 15) & ~15ull;
  }
  const uint64_t width = std::max(m_Desc.Width >> mip_level, 1u), height = std::max(m_Desc.Height >> mip_level, 1u);
  // Rows are counted in blocks and rounded up. With blocks of 4 x 4 pixels and 16 bytes, a level
  // of 10 x 10 has 3 blocks to a row, which makes a stride of 48 and a depth stride of 144.
  place.Stride = (width + format.BlockSize - 1) / format.BlockSize * format.BlockBytes;
  place.DepthStride = (height + format.BlockSize - 1) / format.BlockSize * place.Stride;
  return place;
}

TextureVkImpl::~TextureVkImpl() {
  // Views have to go before the image they look at, and the image before its memory.
  for (auto& view : m_DefaultViews) view.reset();
  const VolkDeviceTable& api = m_Device.Api();
  if (m_Image && !m_IsWrapped) api.vkDestroyImage(m_Device.GetVkDevice(), m_Image, nullptr);
  m_Device.Memory().Destroy(m_StagingBuffer);
  m_Device.Memory().Free(m_Memory);
}

// One view for each bind flag that is set. The other entries stay empty, which is how CreateView
// tells what the texture can be bound as.
bool TextureVkImpl::CreateDefaultViews() {
  for (const ViewKind& kind : kViewKinds) {
    if (!(m_Desc.BindFlags & kind.Bind)) continue;
    TextureViewDesc desc;
    desc.ViewType = kind.Type;
    if (!CompleteViewDesc(desc)) return false;
    const VkImageView view = CreateVkView(desc);
    if (!view) return false;
    m_DefaultViews[kind.Type] = std::make_unique<TextureViewVkImpl>(m_Device, *this, desc, view);
  }
  return true;
}

// Fills in what the caller left to the kit. False when the texture has no such view.
bool TextureVkImpl::CompleteViewDesc(TextureViewDesc& desc) const {
  const bool is_shader_view = desc.ViewType == TEXTURE_VIEW_SHADER_RESOURCE;
  if (desc.TextureDim == RESOURCE_DIM_UNDEFINED) {
    desc.TextureDim = m_Desc.Type;
    // Targets and images that shaders write see a cube as its faces.
    if (IsCube(m_Desc.Type) && !is_shader_view) desc.TextureDim = RESOURCE_DIM_TEX_2D_ARRAY;
  }
  if (desc.Format == TEX_FORMAT_UNKNOWN) desc.Format = m_Desc.Format;
  // Zero if the first level or slice is out of range, where a plain subtraction would wrap round
  // to a huge number.
  const uint32_t mips_left = desc.MostDetailedMip < m_Desc.MipLevels ? m_Desc.MipLevels - desc.MostDetailedMip : 0;
  const uint32_t slices_left = desc.FirstArraySlice < ArraySize() ? ArraySize() - desc.FirstArraySlice : 0;
  // Both 0 and 0xFFFFFFFF leave the number open. A shader view then gets all that remain, so from
  // level 3 of 10 it sees 7, while other views get one level, as they can't have more in Vulkan.
  if (desc.NumMipLevels == 0 || desc.NumMipLevels == 0xFFFFFFFF) desc.NumMipLevels = is_shader_view ? mips_left : 1;
  if (desc.NumArraySlices == 0 || desc.NumArraySlices == 0xFFFFFFFF) {
    desc.NumArraySlices = desc.TextureDim == RESOURCE_DIM_TEX_2D     ? 1
                          : desc.TextureDim == RESOURCE_DIM_TEX_CUBE ? 6
                                                                     : slices_left;
  }
  // Comparing with what is left, rather than adding first and count, can't overflow.
  return desc.NumMipLevels != 0 && desc.NumMipLevels <= mips_left && desc.NumArraySlices != 0 &&
         desc.NumArraySlices <= slices_left &&
         CanBeSeenAs(m_Desc.Type, desc.TextureDim, desc.ViewType, desc.NumArraySlices);
}

VkImageView TextureVkImpl::CreateVkView(const TextureViewDesc& desc) const {
  VulkanDevice& vulkan = m_Device.Vulkan();
  VkImageViewUsageCreateInfo usage{VK_STRUCTURE_TYPE_IMAGE_VIEW_USAGE_CREATE_INFO};
  // Without this the view would take on all usages of the image, and its format may not support
  // some of them, such as storage for an sRGB view of a typeless texture.
  usage.usage = GetViewUsage(desc.ViewType);
  VkImageViewCreateInfo info{VK_STRUCTURE_TYPE_IMAGE_VIEW_CREATE_INFO, &usage};
  info.image = m_Image;
  info.viewType = ToVkViewType(desc.TextureDim);
  info.format = ToVkFormat(desc.Format);
  info.subresourceRange = {GetAspects(desc.Format), desc.MostDetailedMip, desc.NumMipLevels, desc.FirstArraySlice,
                           desc.NumArraySlices};
  // A depth-stencil texture is sampled for its depth unless the stencil plane is asked for.
  constexpr VkImageAspectFlags kBoth = VK_IMAGE_ASPECT_DEPTH_BIT | VK_IMAGE_ASPECT_STENCIL_BIT;
  // A sampled view may have only one aspect, whereas a depth-stencil target keeps both.
  if (desc.ViewType == TEXTURE_VIEW_SHADER_RESOURCE && info.subresourceRange.aspectMask == kBoth) {
    info.subresourceRange.aspectMask = VK_IMAGE_ASPECT_DEPTH_BIT;
  }
  VkImageView view = VK_NULL_HANDLE;
  if (vulkan.Check(vulkan.Api.vkCreateImageView(vulkan.Handle, &info, nullptr, &view), "creating a view of %s",
                   Describe().c_str())) {
    vulkan.Name(VK_OBJECT_TYPE_IMAGE_VIEW, view, GetName());
  }
  return view;
}

RefPtr<ITextureView> TextureVkImpl::CreateView(const TextureViewDesc& desc) {
  // A copy, so that the caller's description stays as it was and the message below can show the
  // completed one.
  TextureViewDesc whole = desc;
  const TextureFormatAttribs& format = GetTextureFormatAttribs(m_Desc.Format);
  // The type is tested against the last kind before it is used as an index.
  const bool is_bindable = desc.ViewType <= TEXTURE_VIEW_UNORDERED_ACCESS && m_DefaultViews[desc.ViewType];
  const bool fits = is_bindable && CompleteViewDesc(whole);
  const TextureFormatAttribs& view_format = GetTextureFormatAttribs(whole.Format);
  // A view may use the texture's own format or that of one of its planes. A typeless texture also
  // takes any format with the same block size and bytes, so one with 4 bytes a pixel can't be read
  // as 8.
  const bool is_readable =
      GetWholeFormat(whole.Format) == m_Desc.Format ||
      (format.IsTypeless && view_format.BlockBytes == format.BlockBytes && view_format.BlockSize == format.BlockSize);
  if (!fits || !is_readable) {
    KIT_ERROR("%s: no view of type %u, dimension %u and format %s from level %u, slice %u", Describe().c_str(),
              whole.ViewType, whole.TextureDim, view_format.Name, whole.MostDetailedMip, whole.FirstArraySlice);
    return nullptr;
  }
  const VkImageView view = CreateVkView(whole);
  if (!view) return nullptr;
  return new TextureViewVkImpl(m_Device, RefPtr<TextureVkImpl>(this), whole, view);
}

}  // namespace Diligent
