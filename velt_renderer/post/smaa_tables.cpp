/*
 * Uploads the precomputed byte tables from the SMAA headers as textures that shaders can sample;
 * both go through CreateTable and differ in size, format and name.
 */
#include "velt_renderer/post/smaa_tables.h"

#include <smaa/AreaTex.h>
#include <smaa/SearchTex.h>

namespace velt_renderer {
namespace {

using namespace Diligent;

RefPtr<ITexture> CreateTable(IRenderDevice* device, const char* name, uint32_t width, uint32_t height,
                             TEXTURE_FORMAT format, const void* data, uint32_t pitch) {
  TextureDesc desc;
  desc.Name = name;
  desc.Width = width;
  desc.Height = height;
  desc.Format = format;
  desc.BindFlags = BIND_SHADER_RESOURCE;
  // Contents of an immutable texture must be given at creation and can't be updated later.
  desc.Usage = USAGE_IMMUTABLE;
  TextureSubResData level;
  level.pData = data;
  // Bytes from one row to the next: for the two-channel area table, twice its width.
  level.Stride = pitch;
  const TextureData all{&level, 1};
  return device->CreateTexture(desc, &all);
}

}  // namespace

RefPtr<ITexture> CreateSmaaAreaTexture(IRenderDevice* device) {
  return CreateTable(device, "VeltRenderer SMAA area", AREATEX_WIDTH, AREATEX_HEIGHT, TEX_FORMAT_RG8_UNORM,
                     areaTexBytes, AREATEX_PITCH);
}

RefPtr<ITexture> CreateSmaaSearchTexture(IRenderDevice* device) {
  return CreateTable(device, "VeltRenderer SMAA search", SEARCHTEX_WIDTH, SEARCHTEX_HEIGHT, TEX_FORMAT_R8_UNORM,
                     searchTexBytes, SEARCHTEX_PITCH);
}

}  // namespace velt_renderer
