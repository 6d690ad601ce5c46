// Where the samples of a pixel lie in the console's render target memory, and which of them the pixel covers, in the
// console's own order.
//
// Surfaces consist of tiles of 80 x 16 samples with 32 bits each, or of 40 x 16 with 64. Two and four samples of a
// pixel lie below and beside each other. All of it grows with the resolution scale.
#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {
namespace {

constexpr uint32_t kTileWidth = 80;
constexpr uint32_t kTileHeight = 16;
constexpr uint32_t kTileCount = 2048;

}  // namespace

uint32_t SpirvShaderTranslator::EdramWordCount() const {
  return kTileWidth * kTileHeight * kTileCount * draw_resolution_scale_x * draw_resolution_scale_y;
}

// The host numbers its samples by other places than the console.
void SpirvShaderTranslator::LoadFsiSampleMask(Id samples_log2) {
  SpirvBuilder& b = *builder;
  const Id host = b.Bitcast(type_uint, b.LoadElement(input_sample_mask, {const_int_0}));
  const Id header = b.getBuildPoint()->getId();
  const auto reversed = [&](uint32_t last_bit) {  // the low bits from the given one down
    return b.ShiftRight(b.createUnaryOp(spv::OpBitReverse, type_uint, host), b.makeUintConstant(31 - last_bit));
  };
  SpirvBuilder::SwitchRegion by_samples(samples_log2, spv::SelectionControlDontFlattenMask, b);
  by_samples.beginCase(1);
  const Id two_samples = msaa_2x_native_without_targets ? reversed(1)
                                                        : b.BitFieldInsert(host, b.BitFieldUExtract(host, 3, 1), 1,
                                                                           31);  // samples 0 and 3 of four
  const Id two_samples_block = b.getBuildPoint()->getId();
  by_samples.beginCase(2);
  const Id four_samples = b.BitFieldInsert(host, reversed(2), 1, 2);
  const Id four_samples_block = b.getBuildPoint()->getId();
  by_samples.end();
  main_fsi_sample_mask =
      b.createOp(spv::OpPhi, type_uint,
                 std::vector<Id>{host, header, two_samples, two_samples_block, four_samples, four_samples_block});
}

void SpirvShaderTranslator::ComputeEdramAddresses(Id samples_log2) {
  SpirvBuilder& b = *builder;
  const uint32_t half_tile_width = kTileWidth / 2 * draw_resolution_scale_x;
  const uint32_t tile_width = kTileWidth * draw_resolution_scale_x;
  const uint32_t tile_height = kTileHeight * draw_resolution_scale_y;
  const uint32_t tile_words = tile_width * tile_height;
  const auto constant = [&b](uint32_t number) { return b.makeUintConstant(number); };
  const auto sample = [&](uint32_t axis, uint32_t doubled_from) {
    const Id is_doubled = b.Compare(spv::OpUGreaterThanEqual, samples_log2, constant(doubled_from));
    return b.ShiftLeft(b.createUnaryOp(spv::OpConvertFToU, type_uint, LoadFragmentCoord(axis)),
                       b.Select(is_doubled, constant(1), const_uint_0));
  };
  const Id x = sample(0, 2);
  const Id y = sample(1, 1);
  const Id half_tile = b.UDiv(x, constant(half_tile_width));
  const Id column = b.UMod(x, constant(half_tile_width));
  const Id tile_row = b.UDiv(y, constant(tile_height));
  const Id row_words = b.IMul(b.UMod(y, constant(tile_height)), constant(tile_width));
  const Id tile_row_words = b.IMul(LoadSystemConstant(SystemConstant::kEdram32bppTilePitchDwordsScaled), tile_row);

  const Id tile = b.ShiftRight(half_tile, constant(1));
  const Id in_left_half = b.IAdd(b.IAdd(tile_row_words, b.IAdd(b.IMul(constant(tile_words), tile), row_words)), column);
  const Id is_right = b.TestBits(half_tile, 1);
  // Depth has the halves of its tiles exchanged.
  const Id depth = b.IAdd(in_left_half, b.Select(is_right, const_uint_0, constant(half_tile_width)));
  main_fsi_address_depth = b.UMod(b.IAdd(LoadSystemConstant(SystemConstant::kEdramDepthBaseDwordsScaled), depth),
                                  constant(EdramWordCount()));
  if (!shader().color_targets_written) return;
  main_fsi_address_32bpp = b.IAdd(in_left_half, b.Select(is_right, constant(half_tile_width), const_uint_0));
  main_fsi_address_64bpp = b.IAdd(
      b.IAdd(b.ShiftLeft(tile_row_words, constant(1)), b.IAdd(b.IMul(constant(tile_words), half_tile), row_words)),
      b.ShiftLeft(column, constant(1)));
}

// Sample 1 lies below sample 0, 2 and 3 beside the two. `is_64bpp` 0: samples of 32 bits.
spv::Id SpirvShaderTranslator::OffsetEdramSampleAddress(Id first_sample, uint32_t sample, Id is_64bpp) {
  SpirvBuilder& b = *builder;
  const Id address = b.Bitcast(type_int, first_sample);
  if (!sample) return address;
  const int32_t below = sample & 1 ? static_cast<int32_t>(kTileWidth * draw_resolution_scale_x) : 0;
  const int32_t beside = sample >> 1;
  Id offset = b.makeIntConstant(below + beside);
  if (is_64bpp && beside) offset = b.Select(is_64bpp, b.makeIntConstant(below + 2), offset);
  return b.IAdd(address, offset);
}

spv::Id SpirvShaderTranslator::EdramWord(Id address) {
  return builder->AccessChain(buffer_edram, {const_int_0, address});
}

}  // namespace rex::graphics
