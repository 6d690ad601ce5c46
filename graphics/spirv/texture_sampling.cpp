// Samples textures at prepared coordinates, and turns what the host finds into what the console's texture unit gives.
#include "graphics/spirv/spirv_shader_translator.h"
#include "graphics/textures/fetch_constant.h"

namespace rex::graphics {
namespace {

// The signs of a fetch's result, two bits for each component.
constexpr uint32_t kAllSigned = 0b01'01'01'01;

}  // namespace

// The host has one view of a texture for each signedness.
struct SpirvShaderTranslator::TextureViews {
  Id as_unsigned = 0;
  Id as_signed = 0;
  // Set by TranslateSample from the signs of the needed components. LoadTextureViews leaves both
  // at 0, and such views must not reach SampleTexturePair, which branches on them.
  Id needs_unsigned = 0;  // bools; only for samples
  Id needs_signed = 0;
};

// A float4 from each view, before swizzle and signs are applied. A view that was skipped holds
// zeros, so a component may be taken only from the view that its sign asks for.
struct SpirvShaderTranslator::TextureSamples {
  Id as_unsigned = 0;
  Id as_signed = 0;
};

// Either an explicit level, or the gradients that lead to one.
struct SpirvShaderTranslator::TextureLevel {
  // If this is set, the gradients are 0, and the other way round. SampleTexturePair passes on
  // whichever is there.
  Id lod = 0;
  std::array<Id, 2> gradients = {};  // along the screen's x and y
  // Stays 0 with an explicit level, and BlendsLayers then goes by the magnification filter alone.
  Id layer_gradient = 0;             // of 3D fetches: how many layers a pixel covers
};

// The dimension is an argument because it can differ from the fetch's: 1D fetches use the 2D view,
// and 3D fetches load both the 2D and the 3D one, as the kind of texture is known only at run
// time.
SpirvShaderTranslator::TextureViews SpirvShaderTranslator::LoadTextureViews(const TextureAccess& access,
                                                                            uint32_t dimension) {
  const auto load = [&](bool is_signed) {
    return builder->Load(
        texture_bindings[FindOrAddTextureBinding(access.fetch_constant, dimension, is_signed)].variable);
  };
  const Id as_unsigned = load(false);
  return {.as_unsigned = as_unsigned, .as_signed = load(true)};
}

// The last two filters don't come from the fetch by themselves, because callers replace them: the
// level query asks for a linear mip filter, and a sample with an explicit level passes 0 for the
// anisotropic one.
spv::Id SpirvShaderTranslator::LoadTextureSampler(const TextureAccess& access, uint32_t mip_filter,
                                                  uint32_t aniso_filter) {
  const uint32_t index = FindOrAddSamplerBinding(access.fetch_constant, access.fetch.mag_filter,
                                                 access.fetch.min_filter, mip_filter, aniso_filter);
  return builder->Load(sampler_bindings[index].variable);
}

// Eight bits.
spv::Id SpirvShaderTranslator::LoadTextureSigns(const TextureAccess& access) const {
  const uint32_t f = access.fetch_constant;
  // Four constants share a word and sixteen a vector. Constant 22 is in vector 1, component 1,
  // from bit 16 on.
  const Id word =
      builder->LoadElement(uniform_system_constants, {SystemConstantIndex(SystemConstant::kTextureSwizzledSigns),
                                                      builder->makeIntConstant(static_cast<int>(f >> 4)),
                                                      builder->makeIntConstant(static_cast<int>(f >> 2 & 3))});
  return builder->BitFieldUExtract(word, 8 * (f & 3), 8);
}

// The level follows from how the coordinates change between pixels. Vertices have no neighbours, but may say it.
bool SpirvShaderTranslator::ComputesLod(const TextureFetchInfo& fetch) const {
  return fetch.use_computed_lod && (IsPixelShader() || fetch.use_register_gradients);
}

// The level alone.

void SpirvShaderTranslator::TranslateComputedLod(TextureAccess access, TextureResult& result) {
  const TextureFetchInfo& fetch = access.fetch;
  // The query derives the level from neighbouring pixels, so it can't stand for a level or
  // gradients that the shader gives itself. The result then stays 0.
  if (!IsPixelShader() || !fetch.use_computed_lod || fetch.use_register_gradients) {
    return EmitTranslationError("getCompTexLOD used with explicit LOD or gradients - contradicts MSDN", false);
  }
  const bool is_cube = fetch.dimension == TextureFetchInfo::kCube;
  const Id sampler = LoadTextureSampler(access, TextureFetchInfo::kLinear, fetch.aniso_filter);
  const TextureViews views = LoadTextureViews(access, is_cube ? TextureFetchInfo::kCube : TextureFetchInfo::k2D);
  const TextureViews volumes =
      fetch.dimension == TextureFetchInfo::k3D ? LoadTextureViews(access, TextureFetchInfo::k3D) : TextureViews();
  PrepareTextureCoordinates(access, false);

  // The signed view is asked only if all four components are signed. One other sign, as in
  // 0b01'01'01'00, leads to the unsigned view.
  const Id is_signed = builder->Compare(spv::OpIEqual, LoadTextureSigns(access), builder->makeUintConstant(kAllSigned));
  const auto& [x, y, z] = access.coordinates;
  const auto query = [&](const TextureViews& of, std::vector<Id> coordinates) {
    return QueryTextureLodSignedOrUnsigned(of, sampler, JoinComponents(coordinates), is_signed);
  };
  // This asks whether the Id exists, which it does for 3D fetches, whatever texture is bound. What
  // the bool says is decided by the region below, when the shader runs.
  if (!access.is_volume) {
    // OpImageQueryLod takes no array layer, so the 2D view gets x and y alone. For a 1D fetch y is
    // the 0 that LoadTextureCoordinates filled in.
    result[0] = is_cube ? query(views, {x, y, z}) : query(views, {x, y});
    return;
  }
  SpirvBuilder::IfRegion volume(access.is_volume, spv::SelectionControlDontFlattenMask, *builder);
  const Id in_volume = query(volumes, {x, y, z});
  volume.beginElse();
  const Id in_layer = query(views, {x, y});
  volume.end();
  result[0] = volume.createMergePhi(in_volume, in_layer);
}

spv::Id SpirvShaderTranslator::QueryTextureLodSignedOrUnsigned(const TextureViews& views, Id sampler, Id coordinates,
                                                               Id is_signed) {
  builder->addCapability(spv::CapabilityImageQuery);
  const auto query = [&](Id texture) {
    const Id type = builder->makeSampledImageType(builder->getTypeId(texture));
    // SPIR-V wants an OpSampledImage used in the block that makes it, so it is made inside the
    // branch and not shared between the two.
    const Id sampled = builder->createBinOp(spv::OpSampledImage, type, texture, sampler);
    // The second component is the computed level relative to the base; the first would be the mip
    // level that is accessed.
    return builder->CompositeExtract(builder->createBinOp(spv::OpImageQueryLod, type_float2, sampled, coordinates), 1);
  };
  SpirvBuilder::IfRegion region(is_signed, spv::SelectionControlDontFlattenMask, *builder);
  const Id of_signed = query(views.as_signed);
  region.beginElse();
  const Id of_unsigned = query(views.as_unsigned);
  region.end();
  return region.createMergePhi(of_signed, of_unsigned);
}

// Texels.

void SpirvShaderTranslator::TranslateSample(TextureAccess access, TextureResult& result) {
  SpirvBuilder& b = *builder;
  const TextureFetchInfo& fetch = access.fetch;
  const bool is_cube = fetch.dimension == TextureFetchInfo::kCube;
  const Id sampler = LoadTextureSampler(access, fetch.mip_filter, ComputesLod(fetch) ? fetch.aniso_filter : 0);
  TextureViews views = LoadTextureViews(access, is_cube ? TextureFetchInfo::kCube : TextureFetchInfo::k2D);

  const Id all_signs = LoadTextureSigns(access);
  std::array<Id, 4> signs = {}, is_signed = {};
  Id all_are_signed = 0;
  // Which views to sample follows from the needed components alone. If x is signed and y is not,
  // both are sampled; if only x is needed, the signed one is enough.
  for (uint32_t i = 0; i < 4; ++i) {
    if (!(access.needed >> i & 1)) continue;
    signs[i] = b.BitFieldUExtract(all_signs, 2 * i, 2);
    is_signed[i] = b.Compare(spv::OpIEqual, signs[i], b.makeUintConstant(kSigned));
    views.needs_signed = views.needs_signed ? b.LogicalOr(views.needs_signed, is_signed[i]) : is_signed[i];
    all_are_signed = all_are_signed ? b.LogicalAnd(all_are_signed, is_signed[i]) : is_signed[i];
  }
  // all_are_signed is an Id only if some component is needed, which TranslateTextureFetch checks
  // before the call.
  views.needs_unsigned = b.LogicalNot(all_are_signed);

  // Has to come before the level is chosen: it loads the sizes and is_volume, and the derivatives
  // are taken of the coordinates that it leaves behind.
  PrepareTextureCoordinates(access, true);
  const TextureLevel level = ChooseTextureLevel(access);
  const auto& [x, y, z] = access.coordinates;
  // As in the level query, is_volume is nonzero for any 3D fetch, and SampleVolume tells volumes
  // from stacks. 1D and 2D fetches read layer 0 of the 2D view.
  const TextureSamples samples =
      access.is_volume ? SampleVolume(access, views, sampler, level)
                       : SampleTexturePair(views, sampler, JoinComponents({x, y, is_cube ? z : const_float_0}), level);

  // A signed exponent of six bits, from -32 to 31. Stored as 0b111110 it is -2, and the result is
  // multiplied by 0.25.
  const Id exponent = b.BitFieldSExtract(b.Bitcast(type_int, LoadTextureWord(access, 3)), 13, 6);
  const Id factor = CallGlsl(GLSLstd450Ldexp, const_float_1, exponent);
  for (uint32_t i = 0; i < 4; ++i) {
    if (!(access.needed >> i & 1)) continue;
    // The sign belongs to the component of the result, not to the texel's component that the
    // swizzle picks for it. The exponent is applied last, to the converted value.
    const Id value = SwizzleSample(access, samples, i, is_signed[i]);
    result[i] = b.FMul(ConvertSample(value, signs[i]), factor);
  }
}

SpirvShaderTranslator::TextureLevel SpirvShaderTranslator::ChooseTextureLevel(const TextureAccess& access) {
  SpirvBuilder& b = *builder;
  const TextureFetchInfo& fetch = access.fetch;
  // Ten bits, signed, in steps of 1/32: from -16 to just below 16. A stored 48 is a bias of 1.5.
  const Id stored_bias = b.BitFieldSExtract(b.Bitcast(type_int, LoadTextureWord(access, 4)), 12, 10);
  Id bias = b.FMul(b.createUnaryOp(spv::OpConvertSToF, type_float, stored_bias), b.makeFloatConstant(1.0f / 32));
  if (fetch.use_register_lod) bias = b.FAdd(bias, b.Load(var_tfetch_lod));
  if (fetch.lod_bias != 0) bias = b.FAdd(bias, b.makeFloatConstant(fetch.lod_bias));
  TextureLevel level;
  if (!ComputesLod(fetch)) {
    // With no computed level to add it to, the sum of the biases is the level itself.
    level.lod = bias;
    return level;
  }

  // Multiplying the gradients by 2^bias adds the bias to the level, which is the logarithm of
  // their length: a bias of 1 doubles them. The limits keep the power finite and above 0, and a
  // NaN becomes -32.
  const Id limited = CallGlsl(GLSLstd450NClamp, bias, b.makeFloatConstant(-32.0f), b.makeFloatConstant(32.0f));
  const Id scale = CallGlsl(GLSLstd450Exp2, limited);
  // Also fills level.layer_gradient for 3D fetches, so it must run before that is scaled below.
  level.gradients = LoadTextureGradients(access, level);
  for (Id& gradient : level.gradients) gradient = b.FMul(gradient, scale);
  // The bias thus takes part in the choice between the filters for magnification and minification
  // as well.
  if (level.layer_gradient) level.layer_gradient = b.FMul(level.layer_gradient, scale);
  if (fetch.dimension == TextureFetchInfo::k1D) {
    // 1D textures are sampled through a 2D view, whose gradients need a second component.
    for (Id& gradient : level.gradients) gradient = JoinComponents({gradient, const_float_0});
  } else if (fetch.dimension == TextureFetchInfo::kCube) {
    const auto length = [&](Id gradient) {
      return b.createExtInstCall1(type_float, ext_inst_glsl_std_450, GLSLstd450Length, gradient);
    };
    const Id longer = CallGlsl(GLSLstd450NMax, length(level.gradients[0]), length(level.gradients[1]));
    // Along a face the direction runs from -1 to 1, so a length of 2 spans all its texels. A
    // gradient of 1/64 on a face of 256 texels covers 256 / 64 / 2 = 2 texels, which is level 1.
    // The level returned is a new one without gradients, so cube maps are sampled with an explicit
    // lod.
    const Id texels = b.FMul(b.FMul(longer, access.size[0]), b.makeFloatConstant(0.5f));
    return {.lod = CallGlsl(GLSLstd450Log2, texels)};
  }
  return level;
}

// Of normalized coordinates. The third one of a stack counts layers, which has no part in the level but chooses the
// filter between them.
std::array<spv::Id, 2> SpirvShaderTranslator::LoadTextureGradients(const TextureAccess& access, TextureLevel& level) {
  SpirvBuilder& b = *builder;
  const TextureFetchInfo& fetch = access.fetch;
  const bool is_3d = fetch.dimension == TextureFetchInfo::k3D;
  // Cube maps take three as well, since their prepared coordinates are a direction.
  const uint32_t count = fetch.dimension == TextureFetchInfo::k1D   ? 1
                         : fetch.dimension == TextureFetchInfo::k2D ? 2
                                                                    : 3;
  const auto first_components = [&](const std::array<Id, 3>& all) {
    return JoinComponents(std::vector<Id>(all.begin(), all.begin() + count));
  };
  std::array<Id, 2> gradients, layers;
  if (fetch.use_register_gradients) {
    constexpr uint32_t kOrder[] = {0, 1, 2};
    const std::array<Id, 2> registers = {var_tfetch_gradients_h, var_tfetch_gradients_v};
    for (uint32_t i = 0; i < 2; ++i) {
      const Id all = b.Load(registers[i]);
      gradients[i] = count == 3 ? all : b.VectorShuffle(all, all, std::span(kOrder, count));
      const bool in_texels = fetch.unnormalized_coordinates && fetch.dimension != TextureFetchInfo::kCube;
      // The registers count in the same units as the fetch's coordinates. Four texels on a width
      // of 256 become 1/64. The sizes were loaded by PrepareTextureCoordinates.
      if (in_texels) gradients[i] = b.FDiv(gradients[i], first_components(access.size));
      if (is_3d) layers[i] = b.CompositeExtract(all, 2);
      // The third register component is either in layers already or a part of the whole depth:
      // 0.25 of 8 layers is 2.
      if (is_3d && !in_texels) layers[i] = b.FMul(layers[i], access.size[2]);
    }
  } else {
    b.addCapability(spv::CapabilityDerivativeControl);
    const Id coordinates = first_components(access.coordinates);
    gradients = {b.createUnaryOp(spv::OpDPdxCoarse, b.getTypeId(coordinates), coordinates),
                 b.createUnaryOp(spv::OpDPdyCoarse, b.getTypeId(coordinates), coordinates)};
    // For a stack, PrepareLayerOrDepth left a third coordinate that counts layers, so its
    // derivative needs no scaling. For a volume it is normalized, but there nothing reads the
    // layer gradient.
    for (uint32_t i = 0; i < 2 && is_3d; ++i) layers[i] = b.CompositeExtract(gradients[i], 2);
  }
  if (is_3d) {
    // The faster change of the two screen directions counts, whichever way it runs.
    level.layer_gradient =
        CallGlsl(GLSLstd450NMax, CallGlsl(GLSLstd450FAbs, layers[0]), CallGlsl(GLSLstd450FAbs, layers[1]));
  }
  return gradients;
}

// Zeros from a view that nobody needs.
SpirvShaderTranslator::TextureSamples SpirvShaderTranslator::SampleTexturePair(const TextureViews& views, Id sampler,
                                                                               Id coordinates,
                                                                               const TextureLevel& level) {
  const auto sample = [&](Id texture, Id is_needed) {
    // Without an else part, the value for the skipped case has to exist before the region, as the
    // constant zero does.
    SpirvBuilder::IfRegion needed(is_needed, spv::SelectionControlDontFlattenMask, *builder);
    spv::Builder::TextureParameters parameters = {};
    parameters.sampler = builder->createBinOp(
        spv::OpSampledImage, builder->makeSampledImageType(builder->getTypeId(texture)), texture, sampler);
    parameters.coords = coordinates;
    // The call is made without an implicit level, so either this or both gradients must be set.
    parameters.lod = level.lod;
    parameters.gradX = level.gradients[0];
    parameters.gradY = level.gradients[1];
    const Id found = builder->createTextureCall(spv::NoPrecision, type_float4, false, false, false, false, true,
                                                parameters, spv::ImageOperandsMaskNone);
    needed.end();
    return needed.createMergePhi(found, const_float4_0);
  };
  const Id as_unsigned = sample(views.as_unsigned, views.needs_unsigned);
  return {as_unsigned, sample(views.as_signed, views.needs_signed)};
}

// A volume, or the layers that stand for one.
SpirvShaderTranslator::TextureSamples SpirvShaderTranslator::SampleVolume(const TextureAccess& access,
                                                                          TextureViews views, Id sampler,
                                                                          const TextureLevel& level) {
  TextureViews volumes = LoadTextureViews(access, TextureFetchInfo::k3D);
  // The signs belong to the fetch constant and not to the kind of texture, so both pairs of views
  // are needed under the same conditions.
  volumes.needs_unsigned = views.needs_unsigned;
  volumes.needs_signed = views.needs_signed;
  SpirvBuilder::IfRegion volume(access.is_volume, spv::SelectionControlDontFlattenMask, *builder);
  const auto& [x, y, z] = access.coordinates;
  const TextureSamples in_volume = SampleTexturePair(volumes, sampler, JoinComponents({x, y, z}), level);
  volume.beginElse();
  // A copy, because the volume's branch uses gradients of three components while a 2D view takes
  // two. The layer gradient stays in it for BlendsLayers.
  TextureLevel layer_level = level;
  for (Id& gradient : layer_level.gradients) {
    // With an explicit level there is no gradient to shorten.
    if (gradient) gradient = builder->VectorShuffle(gradient, gradient, {0, 1});
  }
  const TextureSamples in_layers = SampleLayers(access, views, sampler, layer_level);
  volume.end();
  return {volume.createMergePhi(in_volume.as_unsigned, in_layers.as_unsigned),
          volume.createMergePhi(in_volume.as_signed, in_layers.as_signed)};
}

// The host's filters work inside a layer. Between two, the shader blends.
SpirvShaderTranslator::TextureSamples SpirvShaderTranslator::SampleLayers(const TextureAccess& access,
                                                                          const TextureViews& views, Id sampler,
                                                                          const TextureLevel& level) {
  SpirvBuilder& b = *builder;
  const Id blends = BlendsLayers(access, level);
  Id place = access.coordinates[2];
  // A layer's center lies at its number plus a half. Blending at 2.75 starts from 2.25: layers 2
  // and 3, with a weight of 0.25 for layer 3. Without blending, 2.75 is simply in layer 2.
  if (blends) place = b.Select(blends, b.FSub(place, b.makeFloatConstant(0.5f)), place);
  // The host rounds a layer index to the nearest one, so without the floor 2.75 would read layer
  // 3.
  const Id layer = CallGlsl(GLSLstd450Floor, place);
  const auto sample = [&](Id number) {
    return SampleTexturePair(views, sampler, JoinComponents({access.coordinates[0], access.coordinates[1], number}),
                             level);
  };
  // Sampled outside the region below, because it is the result without blending and one end of the
  // blend with it.
  const TextureSamples first = sample(layer);
  // No Id means that blending was ruled out during translation, and the shader gets no branch for
  // it.
  if (!blends) return first;

  SpirvBuilder::IfRegion blending(blends, spv::SelectionControlDontFlattenMask, b);
  const TextureSamples second = sample(b.FAdd(layer, const_float_1));
  // The fraction of the same shifted place whose floor chose the first layer; the two have to stay
  // in step.
  const Id weight = CallGlsl(GLSLstd450Fract, place);
  const auto blend = [&](Id from, Id to) { return b.FAdd(from, b.FMul(b.FSub(to, from), weight)); };
  const TextureSamples blended = {blend(first.as_unsigned, second.as_unsigned),
                                  blend(first.as_signed, second.as_signed)};
  blending.end();
  return {blending.createMergePhi(blended.as_unsigned, first.as_unsigned),
          blending.createMergePhi(blended.as_signed, first.as_signed)};
}

// A bool; 0: never. The fetch names the filters between layers, or leaves them to the fetch constant.
spv::Id SpirvShaderTranslator::BlendsLayers(const TextureAccess& access, const TextureLevel& level) {
  SpirvBuilder& b = *builder;
  const uint32_t mag = access.fetch.vol_mag_filter, min = access.fetch.vol_min_filter;
  // constant_bit is a mask for the fetch constant's fifth word: 1 for the magnification filter, 2
  // for the minification filter.
  const auto is_linear = [&](uint32_t filter, uint32_t constant_bit) {
    return filter == TextureFetchInfo::kKeepFilter ? b.TestBits(LoadTextureWord(access, 4), constant_bit)
                                                   : b.makeBoolConstant(filter == TextureFetchInfo::kLinear);
  };
  // If the fetch names both filters and they agree on being linear or not, the gradient can't
  // change the answer.
  const bool is_fixed = mag != TextureFetchInfo::kKeepFilter && min != TextureFetchInfo::kKeepFilter &&
                        (mag == TextureFetchInfo::kLinear) == (min == TextureFetchInfo::kLinear);
  // In both cases the magnification filter decides alone: either the other one equals it, or
  // nothing tells how fast the layers change.
  if (is_fixed || !level.layer_gradient) {
    const bool is_never = mag != TextureFetchInfo::kKeepFilter && mag != TextureFetchInfo::kLinear;
    return is_never ? 0 : is_linear(mag, 1);
  }
  // Less than one layer for each pixel is magnification. A NaN fails the comparison and gets the
  // minification filter.
  const Id is_magnified = b.Compare(spv::OpFOrdLessThan, level.layer_gradient, const_float_1);
  return b.Select(is_magnified, is_linear(mag, 1), is_linear(min, 2));
}

// Component i of the result, out of what the two views gave.
spv::Id SpirvShaderTranslator::SwizzleSample(const TextureAccess& access, const TextureSamples& samples,
                                             uint32_t component, Id is_signed) {
  SpirvBuilder& b = *builder;
  const Id sample = b.Select(is_signed, samples.as_signed, samples.as_unsigned);
  // Where the host's views can swizzle, the components are taken as they come, and the swizzles in
  // the system constants are not read.
  if (device_caps.image_view_format_swizzle) return b.CompositeExtract(sample, component);
  const uint32_t f = access.fetch_constant;
  const Id swizzles = b.LoadElement(uniform_system_constants, {SystemConstantIndex(SystemConstant::kTextureSwizzles),
                                                               b.makeIntConstant(static_cast<int>(f >> 3)),
                                                               b.makeIntConstant(static_cast<int>(f >> 1 & 3))});
  // Three bits for each component, twelve for each fetch constant, two constants to a word.
  // Component 2 of constant 13 starts at bit 12 + 6 = 18 of the word in vector 1, component 2.
  const uint32_t first_bit = 12 * (f & 1) + 3 * component;
  const auto has_bit = [&](uint32_t bit) { return b.TestBits(swizzles, 1u << (first_bit + bit)); };
  const Id is_odd = has_bit(0);
  const auto pick = [&](uint32_t even) {
    return b.Select(is_odd, b.CompositeExtract(sample, even + 1), b.CompositeExtract(sample, even));
  };
  // The codes 0 to 3 name x to w: bit 1 chooses the pair and bit 0 the one within it, so that 2 is
  // z. Bit 2 replaces the texel by a constant, 0 for code 4 and 1 for code 5.
  const Id texel = b.Select(has_bit(1), pick(2), pick(0));
  return b.Select(has_bit(2), b.Select(is_odd, const_float_1, const_float_0), texel);
}

spv::Id SpirvShaderTranslator::ConvertSample(Id value, Id sign) {
  SpirvBuilder& b = *builder;
  const Id is_biased = b.Compare(spv::OpIEqual, sign, b.makeUintConstant(kUnsignedBiased));
  // Stretches 0 to 1 over -1 to 1: 0.75 becomes 0.5.
  const Id from_biased = b.FAdd(b.FMul(value, b.makeFloatConstant(2.0f)), b.makeFloatConstant(-1.0f));
  value = b.Select(is_biased, from_biased, value);
  // The conversion stands in a branch, so that other signs skip its work. Signed values need
  // nothing here, since their view has already given them a sign.
  SpirvBuilder::IfRegion gamma(b.Compare(spv::OpIEqual, sign, b.makeUintConstant(kGamma)),
                               spv::SelectionControlDontFlattenMask, b);
  const Id linear = PwlGammaToLinear(value, false);
  gamma.end();
  return gamma.createMergePhi(linear, value);
}

}  // namespace rex::graphics
