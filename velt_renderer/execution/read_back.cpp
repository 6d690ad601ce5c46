/*
 * Copies a resolved texture back from the GPU into the game's memory, in the size, tiling and byte
 * order that the fetch constant gives. ExecuteReadBack finds the newest texture of the page,
 * checks that it still is what the fetch constant describes, and sums up the memory as a
 * GuestImage. CopyTextureToGuest brings the pixels to the CPU through a staging texture, and
 * WriteTexels picks one host texel for each guest texel. The hash of the guest data is taken last,
 * since it has to cover the bytes just written.
 */
#include "velt_renderer/execution/read_back.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <utility>

#include "graphics/registers/physical_address.h"
#include "graphics/textures/texture_format.h"
#include "graphics/textures/texture_layout.h"
#include "rex/logging.h"
#include "velt_renderer/device/elapsed_time.h"

namespace velt_renderer::renderer {
namespace {

using namespace Diligent;
using namespace rex::graphics;

constexpr uint32_t kTexelSize = 4;

// For 0x11223344, kSwapsIn16 gives 0x22114433, kSwapsIn32 gives 0x44332211 and kSwapsHalves gives
// 0x33441122. Each swap is its own inverse, so the same function would serve for reading.
uint32_t SwapTexel(uint32_t value, uint32_t endianness) {
  switch (endianness) {
    case kSwapsIn16:
      return (value & 0x00FF00FF) << 8 | (value >> 8 & 0x00FF00FF);
    case kSwapsIn32:
      return __builtin_bswap32(value);
    case kSwapsHalves:
      return value << 16 | value >> 16;
    default:
      return value;
  }
}

// Where and how the texels go into the game's memory. It doesn't own the memory, and `size` is the
// bound that WriteTexels holds each write to.
struct GuestImage {
  uint8_t* memory;
  uint32_t size;  // bytes
  uint32_t row_pitch;
  uint32_t pitch;  // texels
  uint32_t width, height;
  uint32_t endianness;
  bool tiled;
};

// The texel under the middle of each of the guest's.
void WriteTexels(const MappedTextureSubresource& mapped, const ResolvedTexture& texture, const GuestImage& guest) {
  constexpr uint32_t kLog2TexelSize = 2;
  // With 4 guest texels over 8 host texels, i = 0 to 3 give 1, 3, 5 and 7; at equal sizes the
  // result is i itself. The 2ull makes the products 64 bits wide.
  const auto nearest = [](uint32_t i, uint32_t count, uint32_t host_size) {
    return std::min<uint64_t>(host_size - 1, (2ull * i + 1) * host_size / (2ull * count));
  };
  for (uint32_t y = 0; y < guest.height; ++y) {
    const auto* row =
        static_cast<const uint8_t*>(mapped.pData) + nearest(y, guest.height, texture.host_height) * mapped.Stride;
    for (uint32_t x = 0; x < guest.width; ++x) {
      uint32_t value;
      std::memcpy(&value, row + nearest(x, guest.width, texture.host_width) * kTexelSize, sizeof value);
      value = SwapTexel(value, guest.endianness);
      // The tiled offset needs the pitch in texels, the linear one the row pitch in bytes:
      // GuestImage carries both.
      const uint64_t offset = guest.tiled ? texture_layout::TiledOffset2D(x, y, guest.pitch, kLog2TexelSize)
                                          : uint64_t(y) * guest.row_pitch + x * kTexelSize;
      // A texel that would end past the size is left out, so a layout cut off at the end of
      // physical memory loses texels and overwrites nothing.
      if (offset + kTexelSize <= guest.size) std::memcpy(guest.memory + offset, &value, sizeof value);
    }
  }
}

// The staging texture has the host's size and format, so scaling down is left to WriteTexels on
// the CPU. False means that nothing was written to the game's memory, and the caller then leaves
// the hash alone.
bool CopyTextureToGuest(RendererObjects& renderer, const ResolvedTexture& texture, const GuestImage& guest) {
  TextureDesc desc;
  desc.Name = "VeltRenderer read-back";
  desc.Width = texture.host_width;
  desc.Height = texture.host_height;
  desc.Format = texture.host_format;
  desc.Usage = USAGE_STAGING;
  desc.CPUAccessFlags = CPU_ACCESS_READ;
  const RefPtr<ITexture> staging = renderer.device.render_device->CreateTexture(desc);
  if (!staging) return false;
  const RecordQueue::Direct context(*renderer.device.record_queue);
  context->SetRenderTargets(0, nullptr, nullptr, RESOURCE_STATE_TRANSITION_MODE_NONE);
  context->CopyTexture(texture.texture, 0, 0, staging, 0, 0, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  context->Flush();
  MappedTextureSubresource mapped;
  if (!context->MapTextureSubresource(staging, 0, 0, MAP_READ, mapped)) return false;
  WriteTexels(mapped, texture, guest);
  context->UnmapTextureSubresource(staging, 0, 0);
  return true;
}

// The count goes up inside the log call's arguments: the sixteenth line carries the closing note,
// and later calls return at once.
void LogReadBack(const ResolvedTexture& texture, bool tiled, double ms) {
  constexpr uint32_t kMostLines = 16;
  static uint32_t lines = 0;
  if (lines == kMostLines) return;
  rex::log::Info("[velt_renderer] read back for the game's lock (D171): {:#x} {}x{} guest format {} ({}), {:.2f} ms{}",
                 texture.key.address, texture.key.width, texture.key.height, texture.key.format,
                 tiled ? "tiled" : "linear", ms, ++lines == kMostLines ? " (not logged again)" : "");
}

}  // namespace

void ExecuteReadBack(RendererObjects& renderer, const Command& read_back) {
  const TextureFetchConstant fetch{read_back.texture};
  if (fetch.dimension() != TextureDimension::k2D) return;
  const texture_layout::FetchExtent extent = texture_layout::DecodeFetchExtent(fetch);
  ResolvedTextures& textures = renderer.resolved_textures;
  ResolvedTexture* texture = textures.FindNewest(read_back.texture_page);
  // The layout comes from the fetch constant but the pixels from the texture. If format or size
  // differ, the texels would land in the wrong places, so the memory stays as it is.
  if (!texture || texture->key.format != fetch.format() || texture->key.width != extent.width_minus_1 + 1 ||
      texture->key.height != extent.height_minus_1 + 1) {
    return;
  }
  // The host has RGBA8 for smaller texels too: the game's memory has no room for that.
  if (texture->host_format != TEX_FORMAT_RGBA8_UNORM ||
      LookupTextureFormat(fetch.format())->bytes_per_block() != kTexelSize) {
    static bool logged = false;
    if (!std::exchange(logged, true)) {
      rex::log::Warn(
          "[velt_renderer] a resolved texture of guest format {} locked by the game: not read back (RGBA8 "
          "only, D171)",
          uint32_t{fetch.format()});
    }
    return;
  }
  uint8_t* memory = textures.HostPointer(texture->key.address);
  if (!memory) return;

  const auto start = std::chrono::steady_clock::now();
  const texture_layout::LevelLayout layout = texture_layout::ComputeBaseLayout(fetch);
  const uint64_t offset = PhysicalOfGpu(texture->key.address);
  // The size is cut to what is left of physical memory behind the texture's address. The fetch
  // constant's pitch counts in units of 32 texels: 40 means 1280.
  const GuestImage guest{memory,
                         uint32_t(std::min<uint64_t>(layout.size, rex::memory::kPhysicalSize - offset)),
                         layout.row_pitch,
                         fetch.pitch() * 32,
                         texture->key.width,
                         texture->key.height,
                         fetch.endianness(),
                         fetch.tiled()};
  if (!CopyTextureToGuest(renderer, *texture, guest)) return;
  // Written through the physical view, which nobody watches: the texture stays valid, with this data.
  texture->guest_hash = textures.HashGuestData(*texture);
  LogReadBack(*texture, fetch.tiled(), MillisecondsSince(start));
}

}  // namespace velt_renderer::renderer
