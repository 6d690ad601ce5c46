/*
 * Decides which view, swizzle and sampler a draw's fetch gets. Callers ask by slot; views,
 * swizzles and the two yes-or-no answers are kept in tables and worked out anew when the fetch
 * constant or the generation differs from the kept one. FindTexture and FindSwizzle prefer what
 * the game has drawn itself, then guest memory; where neither has a view, a texture of one texel
 * stands in. TextureFor also counts what it gave, for the draw and in running totals: BeginDraw
 * starts the first anew, the Take methods the second.
 */
#include "velt_renderer/textures/texture_bindings.h"

#include <utility>

#include "graphics/registers/cached_flag.h"

namespace velt_renderer {

using namespace Diligent;
using namespace rex::graphics;

namespace {

const CachedFlag<int32_t> kAnisotropicOverride("anisotropic_override");

bool IsDepth(const ResolvedTexture& resolved) {
  return resolved.key.format == TextureFormat::k_24_8 || resolved.key.format == TextureFormat::k_24_8_FLOAT;
}

// Depth lies in memory as 24 bits and 8 of stencil, and games read them as a colour.
bool IsPackedRead(const TextureFetchConstant& fetch, const ResolvedTexture& resolved) {
  return fetch.format() == TextureFormat::k_8_8_8_8 && IsDepth(resolved);
}

// For formats with fewer than four components the last one present is repeated: a two-component
// texel answers with its green for blue and alpha as well. Other formats pass through in order.
uint32_t ComponentsOf(TEXTURE_FORMAT format) {
  switch (format) {
    case TEX_FORMAT_RG32_FLOAT:
    case TEX_FORMAT_RG16_FLOAT:
    case TEX_FORMAT_RG16_UNORM:
    case TEX_FORMAT_RG8_UNORM:
      return kSwizzleRGGG;
    case TEX_FORMAT_R32_FLOAT:
    case TEX_FORMAT_R16_FLOAT:
    case TEX_FORMAT_R16_UNORM:
    case TEX_FORMAT_R8_UNORM:
      return kSwizzleRRRR;
    default:
      return kSwizzleRGBA;
  }
}

// A texture of a single RGBA8 texel. A cube needs six layers, and all its entries point at the
// same texel; for a 3D texture the 1 is its depth.
RefPtr<ITexture> MakePlaceholder(IRenderDevice* device, const char* name, RESOURCE_DIMENSION dimension,
                                 uint32_t texel) {
  const uint32_t layers = dimension == RESOURCE_DIM_TEX_CUBE ? 6 : 1;
  TextureDesc desc;
  desc.Name = name;
  desc.Type = dimension;
  desc.Width = desc.Height = 1;
  desc.ArraySizeOrDepth = layers;
  desc.Format = TEX_FORMAT_RGBA8_UNORM;
  desc.BindFlags = BIND_SHADER_RESOURCE;
  desc.Usage = USAGE_IMMUTABLE;
  TextureSubResData levels[6];
  for (TextureSubResData& level : levels) level = {.pData = &texel, .Stride = 4, .DepthStride = 4};
  const TextureData data{levels, layers};
  return device->CreateTexture(desc, &data);
}

}  // namespace

bool TextureBindings::Initialize(IRenderDevice* device, ResolvedTextures* resolved_textures,
                                 GuestTextures* guest_textures) {
  resolved_textures_ = resolved_textures;
  guest_textures_ = guest_textures;
  samplers_.Initialize(device, device->GetAdapterInfo().MaxAnisotropy);
  placeholders_ = {
      MakePlaceholder(device, "VeltRenderer placeholder 2D", RESOURCE_DIM_TEX_2D_ARRAY, 0xFFFFFFFF),
      MakePlaceholder(device, "VeltRenderer placeholder 3D", RESOURCE_DIM_TEX_3D, 0xFFFFFFFF),
      MakePlaceholder(device, "VeltRenderer placeholder cube", RESOURCE_DIM_TEX_CUBE, 0xFFFFFFFF),
      MakePlaceholder(device, "VeltRenderer placeholder packed", RESOURCE_DIM_TEX_2D_ARRAY, 0),
  };
  // All four have to exist, since Placeholder and FindTexture take views from them without a
  // check.
  return placeholders_.flat && placeholders_.volume && placeholders_.cube && placeholders_.packed;
}

ITextureView* TextureBindings::Placeholder(TextureDimension dimension) const {
  const RefPtr<ITexture>& texture = dimension == TextureDimension::k3D     ? placeholders_.volume
                                    : dimension == TextureDimension::kCube ? placeholders_.cube
                                                                           : placeholders_.flat;
  return texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
}

// Invalidations are applied before the two counters are read, so that a generation they raise is
// noticed in this call and not the next. When either counter has moved, raising generation_
// outdates all kept answers at once without touching the tables.
void TextureBindings::SyncGeneration() {
  resolved_textures_->ApplyInvalidations();
  const uint64_t resolved = resolved_textures_->generation(), guest = guest_textures_->generation();
  if (resolved == resolved_generation_ && guest == guest_generation_) return;
  resolved_generation_ = resolved;
  guest_generation_ = guest;
  ++generation_;
}

// generation_ starts at 1 and an untouched answer has 0, so an empty entry never passes for a kept
// one. The reference returned points into the table and holds its value only until that entry is
// answered again.
template <typename Value, typename Find>
const Value& TextureBindings::Ask(Answer<Value>& answer, const TextureFetchConstant& fetch, Find find) {
  if (answer.generation != generation_ || answer.fetch != fetch) answer = {fetch, generation_, find()};
  return answer.value;
}

// Null for a constant that describes no texture, for a format that can't be resolved to, and when
// nothing is found at the address, so callers have to check.
ResolvedTexture* TextureBindings::Resolved(const TextureFetchConstant& fetch, bool is_cube) const {
  if (fetch.type() != TextureFetchConstant::kTypeTexture || !IsResolvableFormat(fetch.format())) return nullptr;
  return resolved_textures_->FindNewest(fetch.physical_base_address(), is_cube);
}

ITextureView* TextureBindings::TextureFor(uint32_t slot, const TextureFetchConstant& fetch, TextureDimension dimension,
                                          bool is_signed) {
  SyncGeneration();
  // Six answers for a slot: three groups of dimensions, each unsigned and signed. A signed cube in
  // slot 2 lies at (2 * 3 + 2) * 2 + 1 = 17.
  const uint32_t group = dimension == TextureDimension::k3D ? 1 : dimension == TextureDimension::kCube ? 2 : 0;
  const Texture& texture = Ask(textures_[(slot * 3 + group) * 2 + is_signed], fetch,
                               [&] { return FindTexture(slot, fetch, dimension, is_signed); });
  // From here on kept answers are treated like new ones, because reads are counted and not
  // lookups.
  if (texture.is_guest_read) {
    resolved_textures_->NoteGuestRead(fetch.physical_base_address());
    draw_counts_.guest_reads.push_back(fetch.physical_base_address());
  }
  // Set only when there is an address, so that a later fetch of the draw doesn't wipe out what an
  // earlier one found.
  if (texture.packed_read) draw_counts_.packed_read = packed_read_ = texture.packed_read;
  ++draw_counts_.kinds[static_cast<size_t>(texture.kind)];
  ++totals_[static_cast<size_t>(texture.kind)];
  return texture.view;
}

TextureBindings::Texture TextureBindings::FindTexture(uint32_t slot, const TextureFetchConstant& fetch,
                                                      TextureDimension dimension, bool is_signed) {
  const bool is_cube = dimension == TextureDimension::kCube;
  Texture texture;
  if (dimension != TextureDimension::k3D && fetch.type() == TextureFetchConstant::kTypeTexture &&
      IsResolvableFormat(fetch.format())) {
    ResolvedTexture* resolved = Resolved(fetch, is_cube);
    if (!resolved) {
      // The format could have been drawn to, but nothing was found at the address: the read is
      // noted by TextureFor, and guest memory answers below.
      texture.is_guest_read = true;
    } else if (!is_cube && IsPackedRead(fetch, *resolved)) {
      // Marks the packed form as wanted. Until it is ready the fetch reads zeros, not guest
      // memory, and packed_read stays 0; afterwards the address goes along with the view.
      resolved->packed_wanted = true;
      resolved->last_used_frame = resolved_textures_->frame();
      if (resolved->packed_ready) return {resolved->packed_shader_view, Kind::kResolved, false, resolved->key.address};
      return {placeholders_.packed->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE), Kind::kPlaceholder};
    } else if (resolved->shader_view) {
      resolved->last_used_frame = resolved_textures_->frame();
      return {resolved->shader_view, Kind::kResolved};
    }
  }
  // Also reached by a resolved texture that has no shader view. The sign picks a view only here; a
  // resolved texture gives the same one for both.
  const GuestTextures::View guest = guest_textures_->TextureViewFor(slot, dimension, is_signed);
  texture.view = guest.view ? guest.view : Placeholder(dimension);
  texture.kind = guest.view ? Kind::kGuest : guest.has_other_dimension ? Kind::kOtherDimension : Kind::kPlaceholder;
  return texture;
}

TextureBindings::Swizzle TextureBindings::SwizzleFor(uint32_t slot, const TextureFetchConstant& fetch) {
  SyncGeneration();
  return Ask(swizzles_[slot], fetch, [&] { return FindSwizzle(slot, fetch); });
}

TextureBindings::Swizzle TextureBindings::FindSwizzle(uint32_t slot, const TextureFetchConstant& fetch) const {
  const TextureDimension dimension = fetch.dimension();
  if (dimension != TextureDimension::k3D) {
    const bool is_cube = dimension == TextureDimension::kCube;
    const ResolvedTexture* resolved = Resolved(fetch, is_cube);
    // Has to choose as FindTexture does, or a view would be read with another texture's component
    // order. A packed read counts even before it is ready, since its placeholder has four
    // components too.
    const bool is_packed = resolved && !is_cube && IsPackedRead(fetch, *resolved);
    if (resolved && (is_packed || resolved->shader_view)) {
      const uint32_t host = is_packed ? kSwizzleRGBA : ComponentsOf(resolved->host_format);
      return {ComposeFetchSwizzle(fetch.swizzle(), host), texture_layout::FetchSwizzleSigns(fetch)};
    }
  }
  // Without a valid binding the default goes out: kSwizzleZero and no signs.
  const TextureCache::TextureBinding& binding = guest_textures_->binding(slot);
  return binding.key.is_valid ? Swizzle{binding.host_swizzle, binding.swizzled_signs} : Swizzle{};
}

// Worked out on each call, not kept. Gives null for 3D and cube constants, and for a resolve that
// has no shader view yet.
ResolvedTexture* TextureBindings::ResolvedTextureFor(const TextureFetchConstant& fetch) {
  SyncGeneration();
  const TextureDimension dimension = fetch.dimension();
  if (dimension == TextureDimension::k3D || dimension == TextureDimension::kCube) return nullptr;
  ResolvedTexture* resolved = Resolved(fetch, false);
  return resolved && resolved->shader_view ? resolved : nullptr;
}

bool TextureBindings::ResolvedKeyFlag(uint32_t slot, const TextureFetchConstant& fetch) {
  SyncGeneration();
  return Ask(scaled_resolves_[slot], fetch, [&] {
    const ResolvedTexture* resolved = ResolvedTextureFor(fetch);
    return resolved && resolved->key.kind != TargetKind::kNative;
  });
}

int32_t TextureBindings::AnisotropyOverride() const { return kAnisotropicOverride.value(); }

ISampler* TextureBindings::SamplerFor(const TextureFetchConstant& fetch, SamplerBindingWord binding, float lod_bias) {
  SyncGeneration();
  // Kept under the binding word's slot. The anisotropy setting is no part of this answer but is
  // handed on at each call, so a change to it needs no new generation.
  const bool reads_words = Ask(depth_as_color_[binding.slot()], fetch, [&] {
    const ResolvedTexture* resolved = fetch.dimension() == TextureDimension::k2D ? Resolved(fetch, false) : nullptr;
    return resolved && IsPackedRead(fetch, *resolved);
  });
  return samplers_.Find(fetch, binding, lod_bias, AnisotropyOverride(), reads_words);
}

// totals_ and packed_read_ are left alone, as they run on across draws until they are taken.
void TextureBindings::BeginDraw() {
  draw_counts_.kinds = {};
  draw_counts_.guest_reads.clear();  // keeps its memory
  draw_counts_.packed_read = 0;
}

// Repeats what TextureFor did for the totals and for ResolvedTextures, without looking up a
// texture. draw_counts_ stays as it is.
void TextureBindings::AddDrawCounts(const DrawCounts& counts) {
  for (size_t kind = 0; kind < kKindCount; ++kind) totals_[kind] += counts.kinds[kind];
  for (const uint32_t address : counts.guest_reads) resolved_textures_->NoteGuestRead(address);
  if (counts.packed_read) packed_read_ = counts.packed_read;
}

// Hands over the sums and leaves zeros, so that a read is never in two totals.
TextureBindings::KindCounts TextureBindings::TakeTotals() { return std::exchange(totals_, {}); }
uint32_t TextureBindings::TakePackedRead() { return std::exchange(packed_read_, 0); }

}  // namespace velt_renderer
