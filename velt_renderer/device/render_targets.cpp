/*
 * Keeps the host textures that stand for the guest's render targets, one for each key of surface
 * properties and kind. Get finds or creates a target, asking the short list recent_ before the map
 * targets_, while Find, FindResolveSource and FindNewestAtBase create nothing. Initialize has to
 * come first, as it supplies the device, the scales and the choice of depth format. ReleaseUnused
 * advances the frame number that marks targets as used, and from time to time drops those left
 * idle.
 */
#include "velt_renderer/device/render_targets.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "rex/logging.h"

namespace velt_renderer {
namespace {

using namespace Diligent;

constexpr uint64_t kReleaseInterval = 600;  // frames

// Formats that are stored alike and differ only in how a resolve reads them count as one.
uint32_t NormalizeColorFormat(uint32_t format) {
  using enum rex::graphics::ColorFormat;
  // KeyFor sends colour formats through here, so a surface named either way reaches the same
  // texture.
  if (format == k_2_10_10_10_AS_10_10_10_10) return k_2_10_10_10;
  if (format == k_2_10_10_10_FLOAT_AS_16_16_16_16) return k_2_10_10_10_FLOAT;
  return format;
}

}  // namespace

const char* KindSuffix(TargetKind kind) {
  // Indexed by the value of the kind, so the order must follow the enum.
  static constexpr const char* kSuffixes[] = {"", " reduced", " shadow", " native"};
  return kSuffixes[size_t(kind)];
}

HostSize ScaledSize(Scale scale, uint32_t guest_width, uint32_t guest_height) {
  const auto scaled = [](float factor, uint32_t size) {
    // Rounds to the nearest pixel and never to nothing: 720 at 1.5 gives 1080, and 1 at 0.25 gives
    // 0, raised to 1.
    return uint32_t(std::max(1.0, std::floor(double(factor) * size + 0.5)));
  };
  return {scaled(scale.x, guest_width), scaled(scale.y, guest_height)};
}

// Several guest formats share a host format: the 2_10_10_10 ones are stored with 8 bits a channel,
// their float relatives widened to 16-bit floats. TEX_FORMAT_UNKNOWN makes Create give up.
TEXTURE_FORMAT HostColorFormat(uint32_t guest_format) {
  using enum rex::graphics::ColorFormat;
  switch (guest_format) {
    case k_8_8_8_8:
    case k_8_8_8_8_GAMMA:
    case k_2_10_10_10:
    case k_2_10_10_10_AS_10_10_10_10:
      return TEX_FORMAT_RGBA8_UNORM;
    case k_16_16:
      return TEX_FORMAT_RG16_SNORM;
    case k_16_16_16_16:
      return TEX_FORMAT_RGBA16_SNORM;
    case k_16_16_FLOAT:
      return TEX_FORMAT_RG16_FLOAT;
    case k_2_10_10_10_FLOAT:
    case k_2_10_10_10_FLOAT_AS_16_16_16_16:
    case k_16_16_16_16_FLOAT:
      return TEX_FORMAT_RGBA16_FLOAT;
    case k_32_FLOAT:
      return TEX_FORMAT_R32_FLOAT;
    case k_32_32_FLOAT:
      return TEX_FORMAT_RG32_FLOAT;
    default:
      return TEX_FORMAT_UNKNOWN;
  }
}

bool HasD24S8DepthTargets(IRenderDevice* device) {
  constexpr BIND_FLAGS kNeeded = BIND_DEPTH_STENCIL | BIND_SHADER_RESOURCE;
  // Compared with the whole mask, because one of the two uses alone is not enough.
  return (device->GetTextureFormatInfoExt(TEX_FORMAT_D24_UNORM_S8_UINT).BindFlags & kNeeded) == kNeeded;
}

uint64_t TextureMemorySize(ITexture* texture) {
  const TextureDesc& desc = texture->GetDesc();
  uint64_t size = 0;
  for (uint32_t level = 0; level < desc.MipLevels; ++level) size += GetMipLevelSize(desc, level);
  // Only for these types is ArraySizeOrDepth a number of slices; for a volume it is the depth, so
  // the factor stays 1.
  const bool has_slices = desc.Type == RESOURCE_DIM_TEX_2D_ARRAY || desc.Type == RESOURCE_DIM_TEX_CUBE ||
                          desc.Type == RESOURCE_DIM_TEX_CUBE_ARRAY;
  return size * (has_slices ? desc.ArraySizeOrDepth : 1) * std::max(1u, desc.SampleCount);
}

void RenderTargets::Initialize(IRenderDevice* device, Scale scale) {
  device_ = device;
  render_scale = reduced_scale = shadow_scale = scale;
  has_d24s8_ = HasD24S8DepthTargets(device);
  if (!has_d24s8_) {
    rex::log::Info(
        "[velt_renderer] the device has no D24_UNORM_S8_UINT depth targets: the guest's D24S8 depth is "
        "D32_FLOAT_S8X24_UINT (D103)");
  }
}

// Leaves the kind at its default; Get and Find set it afterwards. Width and height are part of the
// key, so surfaces of different size at one EDRAM base get targets of their own.
TargetKey RenderTargets::KeyFor(const GuestSurface& surface) {
  TargetKey key;
  key.depth = surface.depth;
  key.edram_base = surface.edram_base();
  key.pitch = surface.pitch();
  key.multisample = surface.multisample();
  key.format = surface.depth ? surface.format() : NormalizeColorFormat(surface.format());
  key.width = surface.width;
  key.height = surface.height;
  return key;
}

HostTarget* RenderTargets::Get(const GuestSurface& surface, TargetKind kind) {
  if (surface.address == 0) return nullptr;
  TargetKey key = KeyFor(surface);
  key.kind = kind;
  // These are plain pointers into targets_, good only while their entries exist: ReleaseUnused
  // clears them whenever it erases.
  for (const Recent& recent : recent_) {
    if (recent.target && recent.key == key) {
      recent.target->last_used_frame = frame_;
      return recent.target;
    }
  }
  const auto [entry, is_new] = targets_.try_emplace(key);
  HostTarget& target = entry->second;
  target.last_used_frame = frame_;
  // When Create fails the entry stays without a texture. Later calls then return null at the check
  // below, instead of trying and logging again each time.
  if (is_new) return Create(key, target) ? &target : nullptr;
  if (!target.texture) return nullptr;
  // Overwrites the slots by turns. A new target gets in at its second Get.
  recent_[next_recent_] = {key, &target};
  next_recent_ = (next_recent_ + 1) % recent_.size();
  return &target;
}

// Does not mark the target as used, so looking it up this way does not keep it from being
// released.
HostTarget* RenderTargets::Find(const GuestSurface& surface, TargetKind kind) {
  if (surface.address == 0) return nullptr;
  TargetKey key = KeyFor(surface);
  key.kind = kind;
  const auto entry = targets_.find(key);
  return entry != targets_.end() && entry->second.texture ? &entry->second : nullptr;
}

bool RenderTargets::Create(const TargetKey& key, HostTarget& target) {
  const TEXTURE_FORMAT format = key.depth ? HostDepthFormat(key.format) : HostColorFormat(key.format);
  if (format == TEX_FORMAT_UNKNOWN) {
    rex::log::Warn("[velt_renderer] render target format {} not supported", key.format);
    return false;
  }
  const Scale scale = ScaleOf(key.kind);
  const HostSize size = ScaledSize(scale, key.width, key.height);
  const std::string name = fmt::format("VeltRenderer {} {}x{} base {}{}", key.depth ? "depth" : "color", key.width,
                                       key.height, key.edram_base, KindSuffix(key.kind));
  TextureDesc desc;
  desc.Name = name.c_str();
  desc.Width = size.width;
  desc.Height = size.height;
  desc.Format = format;
  desc.BindFlags = BIND_SHADER_RESOURCE | (key.depth ? BIND_DEPTH_STENCIL : BIND_RENDER_TARGET);
  target.texture = device_->CreateTexture(desc);
  if (!target.texture) {
    rex::log::Error("[velt_renderer] could not create the render target {}", name);
    return false;
  }
  target.target_view =
      target.texture->GetDefaultView(key.depth ? TEXTURE_VIEW_DEPTH_STENCIL : TEXTURE_VIEW_RENDER_TARGET);
  target.shader_view = target.texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
  if (key.depth) {
    // The stencil part is read through a view of its own, whose format has to match the depth
    // format chosen above.
    TextureViewDesc stencil;
    stencil.ViewType = TEXTURE_VIEW_SHADER_RESOURCE;
    stencil.Format = format == TEX_FORMAT_D32_FLOAT_S8X24_UINT ? TEX_FORMAT_X32_TYPELESS_G8X24_UINT
                                                               : TEX_FORMAT_X24_TYPELESS_G8_UINT;
    target.stencil_view = target.texture->CreateView(stencil);
  }
  target.host_width = size.width;
  target.host_height = size.height;
  target.guest_width = key.width;
  target.guest_height = key.height;
  target.host_format = format;
  target.depth = key.depth;
  // Tells the guest's format, not the host's: D24S8 that landed in D32_FLOAT_S8X24_UINT is still
  // false here.
  target.float_depth = key.depth && key.format == rex::graphics::kD24FS8;
  target.kind = key.kind;
  target.scale = scale;
  rex::log::Info(
      "[velt_renderer] new render target: {} (pitch {}, {}x MSAA in the guest, guest format {}; {}x{} on the host)",
      name, key.pitch, 1 << key.multisample, key.format, size.width, size.height);
  return true;
}

// Looks for a single-sampled target over the same EDRAM that holds a multisampled surface's
// samples as pixels. At 4x (multisample 2) both factors are 2, so a pitch of 640 is sought as
// 1280; at 2x only y doubles and the pitch stays. The factors are left unset for a null or
// single-sampled surface, but are set even if no target is found.
HostTarget* RenderTargets::FindResolveSource(const GuestSurface& surface, uint32_t& x_factor, uint32_t& y_factor) {
  if (surface.address == 0 || surface.multisample() == 0) return nullptr;
  x_factor = surface.multisample() == 1 ? 1 : 2;
  y_factor = 2;
  const TargetKey wanted = KeyFor(surface);
  HostTarget* newest = nullptr;
  // Several sizes and kinds may match, so the whole map is walked and the latest write wins.
  for (auto& [key, target] : targets_) {
    const bool holds_it = target.texture && key.kind != TargetKind::kShadow && key.depth == wanted.depth &&
                          key.edram_base == wanted.edram_base && key.format == wanted.format && key.multisample == 0 &&
                          key.pitch == wanted.pitch * x_factor;
    if (holds_it && (!newest || target.last_write > newest->last_write)) newest = &target;
  }
  if (newest) newest->last_used_frame = frame_;
  return newest;
}

HostTarget* RenderTargets::FindNewestAtBase(const GuestSurface& depth_surface, TargetKind kind, uint64_t after) {
  if (depth_surface.address == 0 || !depth_surface.depth || depth_surface.multisample() != 0) return nullptr;
  TargetKey first;  // the least key of a colour target there, single-sampled and of format k_8_8_8_8
  first.edram_base = depth_surface.edram_base();
  first.pitch = depth_surface.pitch();
  HostTarget* newest = nullptr;
  // Relies on the key order: targets that agree in depth, base, pitch, multisample and format lie
  // side by side, differing only in size and kind. The walk can then stop at the first key outside
  // the group. If TargetKey sorted by size or kind earlier, targets would be missed.
  for (auto entry = targets_.lower_bound(first); entry != targets_.end(); ++entry) {
    const TargetKey& key = entry->first;
    if (key.depth || key.edram_base != first.edram_base || key.pitch != first.pitch || key.multisample != 0 ||
        key.format != 0) {
      break;
    }
    HostTarget& target = entry->second;
    // Other kinds are mixed into the group, so they are skipped and do not end the walk. `after`
    // is exclusive: a write at exactly that value does not count.
    if (key.kind != kind || !target.texture || target.last_write <= after) continue;
    if (!newest || target.last_write > newest->last_write) newest = &target;
  }
  return newest;
}

uint64_t RenderTargets::MemorySize() const {
  uint64_t size = 0;
  for (const auto& [key, target] : targets_) {
    if (target.texture) size += TextureMemorySize(target.texture);
  }
  return size;
}

ReleaseStats RenderTargets::ReleaseUnused(uint64_t frames) {
  ReleaseStats released;
  // Has to be called once a frame, since this is what moves frame_ on; only every 600th call goes
  // on to release.
  if (++frame_ % kReleaseInterval != 0) return released;
  std::erase_if(targets_, [&](const auto& entry) {
    const HostTarget& target = entry.second;
    // With `frames` 300 at frame 1200, a target last used at 899 goes and one used at 900 stays.
    // Entries without a texture stay too, as the mark of a failed creation.
    if (!target.texture || target.last_used_frame + frames >= frame_) return false;
    ++released.count;
    released.bytes += TextureMemorySize(target.texture);
    return true;
  });
  if (released.count != 0) recent_ = {};
  return released;
}

TEXTURE_FORMAT RenderTargets::HostDepthFormat(uint32_t guest_format) const {
  // The guest's float depth takes the 32-bit float format even where D24S8 is available, since
  // D24_UNORM is not a float format.
  return has_d24s8_ && guest_format != rex::graphics::kD24FS8 ? TEX_FORMAT_D24_UNORM_S8_UINT
                                                              : TEX_FORMAT_D32_FLOAT_S8X24_UINT;
}

// Asked only on creation: Get does not compare scales, so a target that exists keeps its size when
// one of them changes. kNative takes the default Scale, whatever the three settings are.
Scale RenderTargets::ScaleOf(TargetKind kind) const {
  switch (kind) {
    case TargetKind::kReduced:
      return reduced_scale;
    case TargetKind::kShadow:
      return shadow_scale;
    case TargetKind::kNative:
      return {};
    case TargetKind::kScaled:
      break;
  }
  return render_scale;
}

}  // namespace velt_renderer
