/*
 * Chooses how a guest texture is made on the host, from constant tables. HostFormatFor searches
 * the main table first and turns to the decompressing programs only when the row it finds is
 * compressed and can't be used as it is. A format without a row gives a default HostFormat, whose
 * unknown format tells the caller that the host can't show it. TypelessFormat works on the host
 * format chosen there, while IsResolvableFormat asks only the guest's format description. Nothing
 * here keeps state, so the calls may come in any order.
 */
#include "velt_renderer/textures/host_format.h"

#include <algorithm>

#include "graphics/textures/texture_format.h"

namespace velt_renderer {

using namespace Diligent;
using namespace rex::graphics;

namespace {

using enum LoadProgram;
using enum TextureFormat;

// Three bits for each component, the lowest for the first: 0x488 holds 0, 1, 2, 2, so the fourth
// component repeats blue.
constexpr uint32_t kSwizzleRGBB = 0x488;

// A row that leaves out the last value of its host format keeps signed_format unknown, and so asks
// for no second view.
struct Row {
  TextureFormat guest_format;
  HostFormat host;
};

// Formats that are read as others are have no rows (see graphics/textures/texture_key.cpp); those that the game's
// resolves write are in device/resolved_textures.cpp too.
constexpr Row kFormats[] = {
    {k_8, {TEX_FORMAT_R8_UNORM, texture_load_8bpb_cs, kSwizzleRRRR, TEX_FORMAT_R8_SNORM}},
    {k_1_5_5_5, {TEX_FORMAT_B5G5R5A1_UNORM, texture_load_r5g5b5a1_b5g5r5a1_cs, kSwizzleRGBA}},
    {k_5_6_5, {TEX_FORMAT_RGBA8_UNORM, texture_load_r5g6b5_rgba8_cs, kSwizzleRGBB}},
    {k_6_5_5, {TEX_FORMAT_B5G6R5_UNORM, texture_load_r5g5b6_b5g6r5_swizzle_rbga_cs, 0x242}},
    {k_8_8_8_8, {TEX_FORMAT_RGBA8_UNORM, texture_load_32bpb_cs, kSwizzleRGBA, TEX_FORMAT_RGBA8_SNORM}},
    {k_2_10_10_10, {TEX_FORMAT_RGB10A2_UNORM, texture_load_32bpb_cs, kSwizzleRGBA}},
    {k_8_A, {TEX_FORMAT_R8_UNORM, texture_load_8bpb_cs, kSwizzleRRRR, TEX_FORMAT_R8_SNORM}},
    {k_8_8, {TEX_FORMAT_RG8_UNORM, texture_load_16bpb_cs, kSwizzleRGGG, TEX_FORMAT_RG8_SNORM}},
    {k_Cr_Y1_Cb_Y0_REP, {TEX_FORMAT_RGBA8_UNORM, texture_load_gbgr8_rgb8_cs, kSwizzleRGBB}},
    {k_Y1_Cr_Y0_Cb_REP, {TEX_FORMAT_RGBA8_UNORM, texture_load_bgrg8_rgb8_cs, kSwizzleRGBB}},
    {k_4_4_4_4, {TEX_FORMAT_RGBA8_UNORM, texture_load_r4g4b4a4_rgba8_cs, kSwizzleRGBA}},
    {k_10_11_11, {TEX_FORMAT_RGBA16_UNORM, texture_load_r11g11b10_rgba16_cs, kSwizzleRGBB}},
    {k_11_11_10, {TEX_FORMAT_RGBA16_UNORM, texture_load_r10g11b11_rgba16_cs, kSwizzleRGBB}},
    {k_DXT1, {TEX_FORMAT_BC1_UNORM, texture_load_64bpb_cs, kSwizzleRGBA}},
    {k_DXT2_3, {TEX_FORMAT_BC2_UNORM, texture_load_128bpb_cs, kSwizzleRGBA}},
    {k_DXT4_5, {TEX_FORMAT_BC3_UNORM, texture_load_128bpb_cs, kSwizzleRGBA}},
    {k_24_8, {TEX_FORMAT_R32_FLOAT, texture_load_depth_unorm_cs, kSwizzleRRRR}},
    {k_24_8_FLOAT, {TEX_FORMAT_R32_FLOAT, texture_load_depth_float_cs, kSwizzleRRRR}},
    {k_16, {TEX_FORMAT_R16_UNORM, texture_load_16bpb_cs, kSwizzleRRRR, TEX_FORMAT_R16_SNORM}},
    {k_16_16, {TEX_FORMAT_RG16_UNORM, texture_load_32bpb_cs, kSwizzleRGGG, TEX_FORMAT_RG16_SNORM}},
    {k_16_16_16_16, {TEX_FORMAT_RGBA16_UNORM, texture_load_64bpb_cs, kSwizzleRGBA, TEX_FORMAT_RGBA16_SNORM}},
    {k_16_FLOAT, {TEX_FORMAT_R16_FLOAT, texture_load_16bpb_cs, kSwizzleRRRR}},
    {k_16_16_FLOAT, {TEX_FORMAT_RG16_FLOAT, texture_load_32bpb_cs, kSwizzleRGGG}},
    {k_16_16_16_16_FLOAT, {TEX_FORMAT_RGBA16_FLOAT, texture_load_64bpb_cs, kSwizzleRGBA}},
    {k_32_FLOAT, {TEX_FORMAT_R32_FLOAT, texture_load_32bpb_cs, kSwizzleRRRR}},
    {k_32_32_FLOAT, {TEX_FORMAT_RG32_FLOAT, texture_load_64bpb_cs, kSwizzleRGGG}},
    {k_32_32_32_32_FLOAT, {TEX_FORMAT_RGBA32_FLOAT, texture_load_128bpb_cs, kSwizzleRGBA}},
    {k_DXN, {TEX_FORMAT_BC5_UNORM, texture_load_128bpb_cs, kSwizzleRGGG}},
    {k_DXT3A, {TEX_FORMAT_R8_UNORM, texture_load_dxt3a_cs, kSwizzleRRRR}},
    {k_DXT5A, {TEX_FORMAT_BC4_UNORM, texture_load_64bpb_cs, kSwizzleRRRR}},
    {k_CTX1, {TEX_FORMAT_RG8_UNORM, texture_load_ctx1_cs, kSwizzleRGGG}},
};

// Needs a row for each guest format whose host format in kFormats is compressed; without one, such
// a texture couldn't be shown on a device that lacks the format. k_DXT3A and k_CTX1 aren't here
// because kFormats already decompresses them.
constexpr Row kDecompressed[] = {
    {k_DXT1, {TEX_FORMAT_RGBA8_UNORM, texture_load_dxt1_rgba8_cs, kSwizzleRGBA}},
    {k_DXT2_3, {TEX_FORMAT_RGBA8_UNORM, texture_load_dxt3_rgba8_cs, kSwizzleRGBA}},
    {k_DXT4_5, {TEX_FORMAT_RGBA8_UNORM, texture_load_dxt5_rgba8_cs, kSwizzleRGBA}},
    {k_DXN, {TEX_FORMAT_RG8_UNORM, texture_load_dxn_rg8_cs, kSwizzleRGGG}},
    {k_DXT5A, {TEX_FORMAT_R8_UNORM, texture_load_dxt5a_r8_cs, kSwizzleRRRR}},
};

// Holds the unsigned format of each row of kFormats that has a signed one. A new signed format
// there needs its pair here too, or its texture would be made typed.
constexpr TEXTURE_FORMAT kTypeless[][2] = {
    {TEX_FORMAT_RGBA16_UNORM, TEX_FORMAT_RGBA16_TYPELESS}, {TEX_FORMAT_RGBA8_UNORM, TEX_FORMAT_RGBA8_TYPELESS},
    {TEX_FORMAT_RG16_UNORM, TEX_FORMAT_RG16_TYPELESS},     {TEX_FORMAT_RG8_UNORM, TEX_FORMAT_RG8_TYPELESS},
    {TEX_FORMAT_R16_UNORM, TEX_FORMAT_R16_TYPELESS},       {TEX_FORMAT_R8_UNORM, TEX_FORMAT_R8_TYPELESS},
};

// The size of the table is deduced, so both tables share this. The first row that matches wins.
template <size_t N>
HostFormat Find(const Row (&rows)[N], uint32_t guest_format) {
  const Row* row = std::ranges::find(rows, guest_format, &Row::guest_format);
  return row == std::end(rows) ? HostFormat{} : row->host;
}

}  // namespace

HostFormat HostFormatFor(const TextureKey& key, bool device_has_bc) {
  const HostFormat host = Find(kFormats, key.format);
  // Formats without a row leave here too, since the unknown format doesn't count as compressed.
  if (!host.is_compressed()) return host;
  const TextureFormatInfo& guest = *LookupTextureFormat(key.format);
  // Direct3D wants the largest level of a block-compressed texture to be whole blocks each way.
  // With blocks of 4 x 4, 256 x 64 passes, but 250 x 64 doesn't, as 250 % 4 is 2, and is
  // decompressed.
  const bool has_whole_blocks = key.width() % guest.block_width == 0 && key.height() % guest.block_height == 0;
  return device_has_bc && has_whole_blocks ? host : Find(kDecompressed, key.format);
}

// Goes by the host format alone, so k_5_6_5 becomes typeless as k_8_8_8_8 does. One without a
// pair, such as R32_FLOAT, comes back unchanged.
TEXTURE_FORMAT TypelessFormat(TEXTURE_FORMAT format) {
  for (const auto& [typed, typeless] : kTypeless) {
    if (typed == format) return typeless;
  }
  return format;
}

// Block-compressed formats are ruled out by the height of their blocks. The format must be one
// that LookupTextureFormat describes, since the answer is read at once.
bool IsResolvableFormat(uint32_t guest_format) { return LookupTextureFormat(guest_format)->block_height == 1; }

}  // namespace velt_renderer
