// Texture fetches on the device, against what the console's texture unit gives.
#include <cmath>
#include <functional>
#include <random>

#include "guest_draw.h"

using namespace rex::graphics;

namespace {

// Three is a useful index because it lands in none of the packed fields' first places: its swizzle
// sits in the upper half of a word, its signs in the top byte of one, and its six fetch words
// start at 18.
constexpr uint32_t kTexture = 3;  // the fetch constant that the shaders use
// About 0.00146, which the expected blend fractions carry on top of the exact value. It is far
// above the default tolerance of ExpectNear, so the weight tests would notice if the offset went
// missing.
constexpr float kRounding = 3.0f / 2048;

using Texel = std::function<Float4(uint32_t x, uint32_t y, uint32_t slice, uint32_t level)>;

class TextureFetchTest : public GuestDrawTest {
 protected:
  // Asks texel for each color and uploads the result at creation. Slices are array layers or cube
  // faces, except in a volume, where they are the depth of a single subresource. The number of
  // levels must not take size >> level down to zero; 16 allows five, from 16 to 1.
  RefPtr<ITexture> MakeTexture(RESOURCE_DIMENSION type, uint32_t size, uint32_t slices, uint32_t levels,
                               const Texel& texel) {
    const bool is_3d = type == RESOURCE_DIM_TEX_3D;
    std::vector<std::vector<Float4>> contents;
    // Subresources are listed slice by slice, with all levels of one slice before the next slice.
    // The computation of the strides below relies on this order.
    for (uint32_t slice = 0; slice < (is_3d ? 1 : slices); ++slice) {
      for (uint32_t level = 0; level < levels; ++level) {
        std::vector<Float4>& content = contents.emplace_back();
        for (uint32_t z = 0; z < (is_3d ? slices : 1); ++z) {
          for (uint32_t i = 0; i < (size >> level) * (size >> level); ++i) {
            // Either slice or z is zero here, so the sum is the layer number in an array and the
            // depth in a volume.
            content.push_back(texel(i % (size >> level), i / (size >> level), slice + z, level));
          }
        }
      }
    }
    std::vector<TextureSubResData> parts;
    for (size_t i = 0; i < contents.size(); ++i) {
      // The remainder binds tighter than the shift, so this is size >> (i % levels). With size 16
      // and 5 levels, part 7 is level 2 of slice 1: a side of 4, a stride of 64 bytes and 256
      // bytes in all, at 16 bytes for a texel of four floats.
      const uint64_t side = size >> i % levels;
      parts.push_back({.pData = contents[i].data(), .Stride = side * 16, .DepthStride = side * side * 16});
    }
    TextureDesc desc;
    desc.Name = "fetched texture";
    desc.Type = type;
    desc.Width = desc.Height = size;
    desc.ArraySizeOrDepth = slices;
    desc.MipLevels = levels;
    desc.Format = TEX_FORMAT_RGBA32_FLOAT;
    desc.BindFlags = BIND_SHADER_RESOURCE;
    desc.Usage = USAGE_IMMUTABLE;
    // Holds only pointers into parts, and those point into contents, so both must live until
    // CreateTexture has returned.
    const TextureData data{parts.data(), static_cast<uint32_t>(parts.size())};
    return device->CreateTexture(desc, &data);
  }

  RefPtr<ISampler> MakeSampler(FILTER_TYPE filter) {
    SamplerDesc desc;
    desc.MinFilter = desc.MagFilter = desc.MipFilter = filter;
    return device->CreateSampler(desc);
  }

  // Both views of one texture, in the fetch constant's place, as it is: unsigned, in its own order.
  void Bind(GuestDraw& draw, const std::string& dimension, const RefPtr<ITexture>& as_unsigned,
            const RefPtr<ITexture>& as_signed) {
    // Gives names such as "xe_texture3_2d_u", by which the translated shader's resources are
    // looked up. One draw can hold several dimensions at once, as the names differ.
    const std::string name = "xe_texture" + std::to_string(kTexture) + "_" + dimension;
    draw.resources[name + "_u"] = as_unsigned->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
    draw.resources[name + "_s"] = as_signed->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
    // 0x688 is 3, 2, 1, 0 in groups of three bits from the top, so x, y, z and w each read
    // themselves. A test that wants another swizzle has to set it after Bind.
    SetSwizzle(draw, 0x688);
  }
  static void SetSwizzle(GuestDraw& draw, uint32_t swizzle) {
    // Two swizzles of 12 bits share a word and four words a vector, so constant 3 has bits 12 to
    // 23 of element [0][1]. The assignment clears the neighbor's swizzle in the same word.
    draw.constants.texture_swizzles[kTexture / 8][kTexture / 2 % 4] = swizzle << 12 * (kTexture % 2);
  }
  static void SetSigns(GuestDraw& draw, uint32_t signs) {
    // Four constants share a word, with one byte each and two bits for each component. Constant 3
    // has the top byte of element [0][0].
    draw.constants.texture_swizzled_signs[kTexture / 16][kTexture / 4 % 4] = signs << 8 * (kTexture % 4);
  }
  static uint32_t& Word(GuestDraw& draw, uint32_t word) { return draw.fetch_constants[6 * kTexture + word]; }
  static void SetSize(GuestDraw& draw, uint32_t width, uint32_t height, uint32_t layers = 1) {
    // Sizes are stored less one: width from bit 0, height from bit 13, layers from bit 26. 4 by 8
    // texels become 3 | 7 << 13. This is the layout of a 2D or cube texture; a volume packs the
    // same word differently.
    Word(draw, 2) = (width - 1) | (height - 1) << 13 | (layers - 1) << 26;
  }

  // What the code leaves in r0, for each input in r0.
  std::vector<Float4> Fetch(const std::string& code, const std::vector<Float4>& inputs, const GuestDraw& draw) {
    std::vector<ProgramInput> all;
    for (const Float4& input : inputs) all.push_back({input});
    std::vector<Float4> results;
    for (const ProgramOutput& output :
         RunPixelProgram("exec\n" + code + "\nalloc colors\nexece\nmax oC0, r0, r0", all, draw)) {
      results.push_back(output[0]);
    }
    return results;
  }
};

void ExpectNear(const Float4& value, const Float4& expected, const std::string& what, float error = 1e-5f) {
  for (size_t k = 0; k < 4; ++k) EXPECT_NEAR(value[k], expected[k], error) << what << ", component " << k;
}

// The console's gamma curve: straight pieces, each half as steep as the next.
float FromGamma(float value) {
  const float code = std::min(std::max(value, 0.0f), 1.0f) * 255;
  const int shift = code < 64 ? 0 : code < 96 ? 1 : code < 192 ? 2 : 3;
  // Chosen so that neighboring pieces meet: at code 64 both give 64, at 96 both give 128 and at
  // 192 both give 512, before the whole steps are added below.
  const float starts[] = {0, 64, 256, 1024};
  const float linear = code * static_cast<float>(1 << shift) - starts[shift];
  // For 0.5 the code is 127.5 and the shift 2, so linear is 510 - 256 = 254, no step is added and
  // the result is 254 / 1023. For 1 it is 2040 - 1024 = 1016, plus 7 whole steps of 128, which
  // makes exactly 1.
  return (linear + std::trunc(linear / static_cast<float>(1024 >> shift))) / 1023;
}

TEST_F(TextureFetchTest, ConvertsEveryComponentByItself) {
  // The first texel is seen through the unsigned view and the second through the signed one. Their
  // components differ, so a result tells which view and which component it came from.
  const Float4 texels[] = {{0.125f, 0.3f, 0.75f, 0.6f}, {-0.5f, 0.25f, -1, 0.5f}};
  GuestDraw draw;
  std::array<RefPtr<ITexture>, 2> views;
  for (size_t i = 0; i < 2; ++i) {
    views[i] = MakeTexture(RESOURCE_DIM_TEX_2D_ARRAY, 1, 1, 1, [&](auto...) { return texels[i]; });
  }
  Bind(draw, "2d", views[0], views[1]);
  draw.resources["xe_sampler3_fff"] = MakeSampler(FILTER_TYPE_POINT);
  // A fixed seed, so each run tries the same twelve combinations.
  std::mt19937 random(1);
  for (int round = 0; round < 12; ++round) {
    const auto signs = static_cast<uint32_t>(random() % 256);
    const int exponent = static_cast<int>(random() % 5) - 2;
    uint32_t swizzle = 0;
    Float4 expected;
    for (uint32_t k = 0; k < 4; ++k) {
      // Sources 0 to 3 are the texel's components, 4 is the constant zero and 5 the constant one.
      // The sign belongs to the component of the result, not to the source it is read from.
      const uint32_t source = random() % 6, sign = signs >> 2 * k & 3;
      swizzle |= source << 3 * k;
      // Only sign 1 reads the signed view. Constants go through the same conversions as texels: a
      // zero under sign 2 becomes -1. A source of 0 with sign 2 and exponent 1 gives 0.125 * 2 - 1
      // = -0.75, scaled to -1.5.
      float value = source < 4 ? texels[sign == 1][source] : static_cast<float>(source == 5);
      if (sign == 2) value = value * 2 - 1;
      if (sign == 3) value = FromGamma(value);
      expected[k] = std::ldexp(value, exponent);
    }
    SetSwizzle(draw, swizzle);
    SetSigns(draw, signs);
    // The exponent is a six-bit two's complement number, so -2 is stored as 62.
    Word(draw, 3) = (static_cast<uint32_t>(exponent) & 63) << 13;
    const std::string what = "signs " + std::to_string(signs) + ", swizzle " + std::to_string(swizzle);
    ExpectNear(Fetch("tfetch2D r0, r0.xy, tf3", {{0.5f, 0.5f}}, draw)[0], expected, what, 2e-3f);
  }
  // Components that nobody fetches are still written.
  SetSwizzle(draw, 0x688);
  SetSigns(draw, 0);
  Word(draw, 3) = 0;
  const Float4 input = {0.5f, 0.5f, 7, 8};
  // Here y is masked out and keeps the input's 0.5, while z is the only component that comes from
  // the texel. The next fetch takes nothing from the texture at all.
  ExpectNear(Fetch("tfetch2D r0.1_z0, r0.xy, tf3", {input}, draw)[0], {1, 0.5f, 0.75f, 0}, "constants");
  ExpectNear(Fetch("tfetch2D r0.10__, r0.xy, tf3", {input}, draw)[0], {1, 0, 7, 8}, "constants alone");
}

TEST_F(TextureFetchTest, FindsTheSameTexelsOfACube) {
  // The color tells the face and the quadrant.
  const RefPtr<ITexture> cube =
      MakeTexture(RESOURCE_DIM_TEX_CUBE, 2, 6, 1, [](uint32_t x, uint32_t y, uint32_t face, uint32_t) {
        return Float4{float(face), float(x), float(y), 1};
      });
  GuestDraw draw;
  Bind(draw, "cube", cube, cube);
  SetSize(draw, 2, 2);
  draw.resources["xe_sampler3_fff"] = MakeSampler(FILTER_TYPE_POINT);
  draw.resources["xe_sampler3_fff_a0"] = draw.resources["xe_sampler3_fff"];
  // Moves the face coordinates from around 0 to around 1.5, so that a face spans 1 to 2.
  draw.pixel_constants[0] = {1.5f};

  // Faces in the host's order, each with the directions in which its columns and rows run.
  const struct {
    Float4 major, column, row;
  } faces[] = {{{1, 0, 0}, {0, 0, -1}, {0, -1, 0}}, {{-1, 0, 0}, {0, 0, 1}, {0, -1, 0}},
               {{0, 1, 0}, {1, 0, 0}, {0, 0, 1}},   {{0, -1, 0}, {1, 0, 0}, {0, 0, -1}},
               {{0, 0, 1}, {1, 0, 0}, {0, -1, 0}},  {{0, 0, -1}, {-1, 0, 0}, {0, -1, 0}}};
  std::vector<Float4> directions, expected;
  for (uint32_t i = 0; i < 24; ++i) {
    const auto& face = faces[i / 4];
    const float column = i % 2 ? 0.5f : -0.5f, row = i / 2 % 2 ? 0.5f : -0.5f;
    Float4& direction = directions.emplace_back();
    // The factor 3 makes sure that the length of a direction does not matter. Half a unit along
    // column and row hits the middle of one of the four texels. For i = 6 the direction is (-3,
    // -1.5, -1.5), which must find face 1, column 0, row 1.
    for (size_t k = 0; k < 3; ++k) direction[k] = 3 * (face.major[k] + column * face.column[k] + row * face.row[k]);
    expected.push_back({static_cast<float>(i / 4), static_cast<float>(i % 2), static_cast<float>(i / 2 % 2), 1});
  }
  // Does what a guest program does before a cube fetch: the face coordinates are divided by the
  // size of the major axis and shifted by c0. For a column of 0.5 this is 1.5 / 6 + 1.5 = 1.75,
  // the middle of the second texel.
  const std::vector<Float4> found = Fetch(R"(
cube r1, r0.zzxy, r0.yxzz
max r2, r1, r1
+ rcp r2.x, r_abs[1].z
mad r1.xy, r1, r2.xxxx, c0.xxxx
tfetchCube r0, r1.yxw, tf3, UseComputedLOD=false)",
                                          directions, draw);
  for (size_t i = 0; i < found.size(); ++i) ExpectNear(found[i], expected[i], "direction " + std::to_string(i));
}

TEST_F(TextureFetchTest, BlendsLayersAsAVolumeDoes) {
  constexpr uint32_t kLayers = 4;
  // The color is the number of the layer, so a result directly shows the position between layers
  // that was sampled.
  const Texel layer_number = [](uint32_t, uint32_t, uint32_t slice, uint32_t) {
    return Float4{float(slice), float(slice), float(slice), 1};
  };
  const RefPtr<ITexture> layers = MakeTexture(RESOURCE_DIM_TEX_2D_ARRAY, 2, kLayers, 1, layer_number);
  const RefPtr<ITexture> volume = MakeTexture(RESOURCE_DIM_TEX_3D, 2, kLayers, 1, layer_number);
  GuestDraw draw;
  Bind(draw, "2d", layers, layers);
  Bind(draw, "3d", volume, volume);
  const RefPtr<ISampler> linear = MakeSampler(FILTER_TYPE_LINEAR);
  for (const char* const name : {"xe_sampler3_fff", "xe_sampler3_fff_a0"}) draw.resources[name] = linear;

  // 2.75 layers lie 0.25 beyond the middle of layer 2, so a quarter of layer 3 is mixed in.
  // Without blending the fetch takes layer 2 whole.
  const float blended = 2.25f + kRounding;
  const struct {
    const char* options;
    float z;         // the coordinate
    // In normalized coordinates it counts whole stacks: 0.1 is 0.4 layers a pixel and magnifies,
    // -0.5 is two layers and minifies. Unnormalized, -0.5 is half a layer and magnifies, while 1.5
    // minifies.
    float gradient;  // of it, along the screen's y
    // The volume blends in each row, even where the options ask for points, as it is read through
    // the linear sampler. Only the stacked layers follow the options.
    float in_layers, in_volume;
  } cases[] = {
      {"VolMagFilter=linear, VolMinFilter=linear, UseComputedLOD=false", 2.75f / kLayers, 0, blended, blended},
      {"VolMagFilter=linear, VolMinFilter=linear, UseComputedLOD=false, UnnormalizedTextureCoords=true", 2.75f, 0,
       blended, blended},
      {"VolMagFilter=point, VolMinFilter=linear, UseComputedLOD=false", 2.75f / kLayers, 0, 2, blended},
      // Less than one layer a pixel is magnification, whichever way the layers run.
      {"VolMagFilter=linear, VolMinFilter=point, UseRegisterGradients=true", 2.75f / kLayers, 0.1f, blended, blended},
      {"VolMagFilter=linear, VolMinFilter=point, UseRegisterGradients=true", 2.75f / kLayers, -0.5f, 2, blended},
      {"VolMagFilter=point, VolMinFilter=linear, UseRegisterGradients=true", 2.75f / kLayers, -0.5f, blended, blended},
      {"VolMagFilter=linear, VolMinFilter=point, UseRegisterGradients=true, UnnormalizedTextureCoords=true", 2.75f,
       -0.5f, blended, blended},
      {"VolMagFilter=linear, VolMinFilter=point, UseRegisterGradients=true, UnnormalizedTextureCoords=true", 2.75f,
       1.5f, 2, blended},
  };
  for (const auto& row : cases) {
    const std::string code = "setGradientV r0.yyw\ntfetch3D r0, r0.xyz, tf3, " + std::string(row.options);
    const Float4 input = {0.5f, 0, row.z, row.gradient};
    // Has to be repeated for each row, because the volume's half of the loop overwrites this word
    // with its own layout.
    SetSize(draw, 2, 2, kLayers);
    Word(draw, 5) = 1 << 9;
    ExpectNear(Fetch(code, {input}, draw)[0], {row.in_layers, row.in_layers, row.in_layers, 1}, row.options);
    Word(draw, 2) = 1 | 1 << 11 | (kLayers - 1) << 22;
    Word(draw, 5) = 2 << 9;
    // The device's filter has eight bits.
    ExpectNear(Fetch(code, {input}, draw)[0], {row.in_volume, row.in_volume, row.in_volume, 1}, row.options, 0.005f);
  }
}

TEST_F(TextureFetchTest, ChoosesTheLevelOfDetail) {
  constexpr uint32_t kSize = 16;
  // The color is the number of the level, and the linear sampler mixes neighboring levels, so the
  // red component is the level of detail itself, with its fraction.
  const Texel level_number = [](uint32_t, uint32_t, uint32_t, uint32_t level) { return Float4{float(level), 0, 0, 1}; };
  const RefPtr<ITexture> texture = MakeTexture(RESOURCE_DIM_TEX_2D_ARRAY, kSize, 1, 5, level_number);
  const RefPtr<ITexture> cube = MakeTexture(RESOURCE_DIM_TEX_CUBE, kSize, 6, 5, level_number);
  GuestDraw draw;
  Bind(draw, "2d", texture, texture);
  Bind(draw, "cube", cube, cube);
  SetSize(draw, kSize, kSize);
  const RefPtr<ISampler> linear = MakeSampler(FILTER_TYPE_LINEAR);
  for (const char* const name : {"xe_sampler3_fff", "xe_sampler3_fff_a0", "xe_sampler3_ffl"}) {
    draw.resources[name] = linear;
  }

  // Two rows of pixels, whose x grows by four texels from one to the next.
  std::vector<Float4> inputs;
  // A step of 4 / 16 in x is four texels, which makes level 2. The z and w of 1.5 and 0.5 serve
  // the programs as levels or gradients.
  for (uint32_t i = 0; i < 128; ++i) inputs.push_back({static_cast<float>(i % 64) * 4 / kSize, 0.5f, 1.5f, 0.5f});
  const struct {
    const char* code;
    // Adds to the bias in the instruction: 16 is half a level, so the second row expects 2 - 0.75
    // + 0.5 = 1.75.
    int stored_bias;  // in the fetch constant, by 1/32
    // Gradients count by their length: (8, 8) texels are about 11.3 long, which is level 3.5. In
    // the unnormalized row (0.5, 0.5) is already in texels, giving -0.5, and the bias of 3 lifts
    // it to 2.5.
    float level;
  } cases[] = {
      {"tfetch2D r0, r0.xy, tf3", 0, 2},
      {"tfetch2D r0, r0.xy, tf3, LODBias=-0.75", 16, 1.75f},
      {"setTexLOD r0.w\ntfetch2D r0, r0.xy, tf3, UseRegisterLOD=true", 0, 2.5f},
      {"setTexLOD r0.z\ntfetch2D r0, r0.xy, tf3, UseRegisterLOD=true, UseComputedLOD=false, LODBias=1", 0, 2.5f},
      {"tfetch1D r0, r0.x, tf3", 0, 2},
      {"setGradientH r0.www\ntfetch2D r0, r0.xy, tf3, UseRegisterGradients=true", 0, 3.5f},  // (8, 8) texels
      {"setGradientV r0.www\nmul r0, r0, c0\ntfetch2D r0, r0.xy, tf3, UseRegisterGradients=true, "
       "UnnormalizedTextureCoords=true, LODBias=3",
       0, 2.5f},
      {"getCompTexLOD2D r0.x000, r0.xy, tf3", 0, 2},
      // Half a face is one unit of the direction.
      {"max r1, c2, c2\nsetGradientH r1.xyz\nmax r0, c1, c1\ntfetchCube r0, r0.xyz, tf3, UseRegisterGradients=true", 0,
       2},
  };
  draw.pixel_constants[0] = {16, 16, 16, 16};
  draw.pixel_constants[1] = {1.5f, 1.5f, 0, 0};
  draw.pixel_constants[2] = {0.5f, 0, 0, 0};
  for (const auto& row : cases) {
    // A signed field of ten bits that starts at bit 12.
    Word(draw, 4) = (static_cast<uint32_t>(row.stored_bias) & 0x3FF) << 12;
    // Pixel 10 has neighbors on both sides and in the second row, so the differences between
    // pixels are the ones set up above.
    EXPECT_NEAR(Fetch(row.code, inputs, draw)[10][0], row.level, 0.01f) << row.code;
  }
}

TEST_F(TextureFetchTest, TellsWeightsAndGradients) {
  GuestDraw draw;
  // No texture is bound, as these instructions need only the coordinates and the size in the fetch
  // constant.
  SetSize(draw, 4, 8);
  std::vector<Float4> inputs;
  for (uint32_t i = 0; i < 128; ++i) {
    const auto x = static_cast<float>(i % 64), y = static_cast<float>(i / 64);
    inputs.push_back({0.25f + x * 0.5f, 0.125f + y * 0.75f, 0, 0});
  }
  // The first pixel is at (0.25, 0.125), which is one texel from the edge in both directions. Less
  // the half texel to the middle, 0.5 remains.
  ExpectNear(Fetch("getWeights2D r0, r0.xy, tf3", inputs, draw)[0], {0.5f + kRounding, 0.5f + kRounding, 0, 0},
             "weights");
  // Now the coordinates are texels already: x is 0.25 + 0.5 - 0.5 = 0.25, and y is 0.125 - 0.5 =
  // -0.375, whose fraction is 0.625.
  ExpectNear(Fetch("getWeights2D r0, r0.xy, tf3, UnnormalizedTextureCoords=true, OffsetX=0.5", inputs, draw)[0],
             {0.25f + kRounding, 0.625f + kRounding, 0, 0}, "weights between texels");
  ExpectNear(Fetch("getGradients r0, r0.xy, tf3", inputs, draw)[0], {0.5f, 0, 0, 0.75f}, "gradients");

  // A texture drawn at twice the resolution has twice the texels.
  translator.static_resolution_scale_x = 2;
  draw.constants.textures_resolution_scaled = 1 << kTexture;
  // Both coordinates are 0.125. Doubling the width from 4 to 8 makes x one texel, like y, and so
  // 0.5; unscaled it would be half a texel and a weight of 0.
  ExpectNear(Fetch("getWeights2D r0, r0.yy, tf3", inputs, draw)[0], {0.5f + kRounding, 0.5f + kRounding, 0, 0},
             "weights of a scaled texture");
}

}  // namespace
