// Where a texture fetch samples: from the guest's coordinates, in texels or not, to the host's.
#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {
namespace {

// The console's filter rounds coordinates, so that those on the border of two texels fall into the upper one.
constexpr float kRounding = 3.0f / 2048;

constexpr uint32_t kX = 1, kXY = 3, kXYZ = 7;
constexpr uint32_t kAxes[] = {kX, kXY, kXYZ, kXY};  // that have a size, by dimension

struct BitField {
  uint32_t first, width;
};
// The size's fields in the third word of the fetch constant, each one less than the size.
constexpr BitField kWidth1D = {0, 24};
constexpr BitField kLayeredSize[] = {{0, 13}, {13, 13}, {26, 6}};
constexpr BitField kVolumeSize[] = {{0, 11}, {11, 11}, {22, 10}};

}  // namespace

// Textures that are drawn at a higher resolution have more texels than their guest coordinates count.
struct SpirvShaderTranslator::TextureScale {
  Id is_scaled = 0;               // a bool; 0: no texture is
  std::array<Id, 3> factor = {};  // 0: the axis is as it was
  std::array<Id, 3> reciprocal = {};

  Id ScaleIf(SpirvBuilder& b, uint32_t axis, Id value) const {
    return factor[axis] ? b.Select(is_scaled, b.FMul(value, factor[axis]), value) : value;
  }
  Id ShrinkIf(SpirvBuilder& b, uint32_t axis, Id value) const {
    return factor[axis] ? b.Select(is_scaled, b.FMul(value, reciprocal[axis]), value) : value;
  }
};

SpirvShaderTranslator::TextureScale SpirvShaderTranslator::LoadTextureScale(const TextureAccess& access) {
  TextureScale scale;
  const std::array<float, 2> fixed = {static_resolution_scale_x, static_resolution_scale_y};
  for (uint32_t axis = 0; axis < 2; ++axis) {
    if (resolution_scale_in_constants) {
      scale.factor[axis] = LoadSystemConstant(SystemConstant::kTextureResolutionScale, axis);
      scale.reciprocal[axis] = LoadSystemConstant(SystemConstant::kTextureResolutionScale, axis + 2);
    } else if (fixed[axis] > 1) {
      scale.factor[axis] = builder->makeFloatConstant(fixed[axis]);
      scale.reciprocal[axis] = builder->makeFloatConstant(1 / fixed[axis]);
    }
  }
  if (scale.factor[0] || scale.factor[1]) {
    scale.is_scaled =
        builder->TestBits(LoadSystemConstant(SystemConstant::kTexturesResolutionScaled), 1u << access.fetch_constant);
  }
  return scale;
}

// A 3D fetch also learns whether its texture is a volume.
void SpirvShaderTranslator::LoadTextureSize(TextureAccess& access, uint32_t axes) {
  if (!axes) return;
  SpirvBuilder& b = *builder;
  if (access.fetch.dimension == TextureFetchInfo::k3D) {
    constexpr uint32_t kVolume = 2;
    const Id dimension = b.BitFieldUExtract(LoadTextureWord(access, 5), 9, 2);
    access.is_volume = b.Compare(spv::OpIEqual, dimension, b.makeUintConstant(kVolume));
  }
  const Id word = LoadTextureWord(access, 2);
  const auto extract = [&](const BitField& field) { return b.BitFieldUExtract(word, field.first, field.width); };
  for (uint32_t axis = 0; axis < 3; ++axis) {
    if (!(axes >> axis & 1)) continue;
    const bool is_1d = access.fetch.dimension == TextureFetchInfo::k1D;
    Id last = extract(is_1d ? kWidth1D : kLayeredSize[axis]);
    if (access.is_volume) last = b.Select(access.is_volume, extract(kVolumeSize[axis]), last);
    access.size[axis] = b.createUnaryOp(spv::OpConvertUToF, type_float, b.IAdd(last, b.makeUintConstant(1)));
  }
}

void SpirvShaderTranslator::LoadTextureCoordinates(TextureAccess& access, uint32_t axes) {
  const OperandInfo& operand = access.fetch.operands[0];
  access.coordinates.fill(const_float_0);
  if (!axes) return;
  const Id storage = LoadOperandStorage(operand);
  for (uint32_t axis = 0; axis < 3; ++axis) {
    if (axes >> axis & 1) access.coordinates[axis] = LoadOperandComponents(storage, operand, 1u << axis);
  }
}

// How far the place lies between the centers of two texels, along each axis. The weight between two levels stays 0.
void SpirvShaderTranslator::TranslateWeights(TextureAccess& access, TextureResult& result) {
  SpirvBuilder& b = *builder;
  const TextureFetchInfo& fetch = access.fetch;
  const uint32_t axes = access.needed & kAxes[fetch.dimension];
  if (!axes) return;
  if (!fetch.unnormalized_coordinates) LoadTextureSize(access, axes);
  LoadTextureCoordinates(access, axes);
  const TextureScale scale = LoadTextureScale(access);
  const float offsets[] = {fetch.offset_x, fetch.offset_y, fetch.offset_z};
  for (uint32_t axis = 0; axis < 3; ++axis) {
    if (!(axes >> axis & 1)) continue;
    Id place = access.coordinates[axis];
    if (fetch.unnormalized_coordinates) {
      place = scale.ScaleIf(b, axis, place);
    } else {
      place = b.FMul(place, scale.ScaleIf(b, axis, access.size[axis]));
    }
    const float offset = offsets[axis] + kRounding - 0.5f;
    result[axis] = CallGlsl(GLSLstd450Fract, b.FAdd(place, b.makeFloatConstant(offset)));
  }
}

// `is_sampled`: the fetch reads texels; else it only asks for their level, which offsets don't change.
void SpirvShaderTranslator::PrepareTextureCoordinates(TextureAccess& access, bool is_sampled) {
  SpirvBuilder& b = *builder;
  const TextureFetchInfo& fetch = access.fetch;
  const bool is_cube = fetch.dimension == TextureFetchInfo::kCube;
  const bool is_3d = fetch.dimension == TextureFetchInfo::k3D;
  const uint32_t axes = kAxes[fetch.dimension] & kXY;
  const bool needs_size = fetch.unnormalized_coordinates || is_sampled;
  LoadTextureSize(access, (needs_size ? axes : 0) | (is_3d ? 0b100 : 0));
  LoadTextureCoordinates(access, is_cube ? kXYZ : kAxes[fetch.dimension]);

  const TextureScale scale = needs_size ? LoadTextureScale(access) : TextureScale();
  const float offsets[] = {fetch.offset_x, fetch.offset_y};
  for (uint32_t axis = 0; axis < 2 && needs_size; ++axis) {
    if (!(axes >> axis & 1)) continue;
    Id& coordinate = access.coordinates[axis];
    const Id offset =
        is_sampled ? scale.ShrinkIf(b, axis, b.makeFloatConstant(offsets[axis] + kRounding)) : const_float_0;
    if (fetch.unnormalized_coordinates) {
      coordinate = b.FDiv(is_sampled ? b.FAdd(coordinate, offset) : coordinate, access.size[axis]);
    } else {
      coordinate = b.FAdd(coordinate, b.FDiv(offset, access.size[axis]));
    }
  }
  if (is_3d) PrepareLayerOrDepth(access, is_sampled ? fetch.offset_z + kRounding : 0);
  if (is_cube) PrepareCubeDirection(access, is_sampled ? fetch.offset_z : 0);
}

// A volume's depth is normalized; layers are counted.
void SpirvShaderTranslator::PrepareLayerOrDepth(TextureAccess& access, float offset) {
  SpirvBuilder& b = *builder;
  const Id depth = access.size[2];
  const Id offset_id = b.makeFloatConstant(offset);
  const Id z = access.coordinates[2];
  Id in_volume, layer;
  if (access.fetch.unnormalized_coordinates) {
    layer = b.FAdd(z, offset_id);
    in_volume = b.FDiv(layer, depth);
  } else {
    layer = b.FAdd(b.FMul(z, depth), offset_id);
    in_volume = b.FAdd(z, b.FDiv(offset_id, depth));
  }
  access.coordinates[2] = b.Select(access.is_volume, in_volume, layer);
}

// The guest gives the place on a face, from 1 to 2 along both sides, and the face's number: two for each axis, the
// positive one first.
void SpirvShaderTranslator::PrepareCubeDirection(TextureAccess& access, float offset) {
  SpirvBuilder& b = *builder;
  const auto from_center = [&](Id place) {
    return b.FSub(b.FMul(place, b.makeFloatConstant(2.0f)), b.makeFloatConstant(3.0f));
  };
  const Id x = from_center(access.coordinates[0]);
  const Id y = from_center(access.coordinates[1]);
  const Id number = CallGlsl(GLSLstd450NClamp, b.FAdd(access.coordinates[2], b.makeFloatConstant(offset)),
                             const_float_0, b.makeFloatConstant(5.0f));
  const Id face = b.createUnaryOp(spv::OpConvertFToU, type_uint, number);
  const Id axis = b.ShiftRight(face, b.makeUintConstant(1));
  const Id is_x = b.Compare(spv::OpIEqual, axis, const_uint_0);
  const Id is_y = b.Compare(spv::OpIEqual, axis, b.makeUintConstant(1));
  const Id is_negative = b.TestBits(face, 1);
  const Id major = b.Select(is_negative, b.makeFloatConstant(-1.0f), const_float_1);
  const Id minus_x = b.FNegate(x), minus_y = b.FNegate(y);
  const auto by_axis = [&](Id if_x, Id if_y, Id if_z) { return b.Select(is_x, if_x, b.Select(is_y, if_y, if_z)); };
  access.coordinates = {by_axis(major, x, b.Select(is_negative, minus_x, x)), by_axis(minus_y, major, minus_y),
                        by_axis(b.Select(is_negative, x, minus_x), b.Select(is_negative, minus_y, y), major)};
}

}  // namespace rex::graphics
