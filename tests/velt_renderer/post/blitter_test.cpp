// The blitter against the same arithmetic on the processor, with an asymmetric picture, a source corner and a target
// rectangle away from (0, 0), so that nothing flipped or shifted passes.
#include "velt_renderer/post/blitter.h"

#include <cmath>
#include <cstring>
#include <functional>

#include "kit_test.h"

namespace velt_renderer {
namespace {

using Color = std::array<float, 4>;

struct Picture {
  uint32_t width, height;
  std::vector<Color> pixels;
  // Clamps to the picture's edge, as samplers do in clamp mode, so that Bilinear may ask for
  // neighbours outside.
  const Color& At(int x, int y) const {
    x = std::clamp(x, 0, int(width) - 1), y = std::clamp(y, 0, int(height) - 1);
    return pixels[size_t(y) * width + size_t(x)];
  }
  Color Bilinear(double x, double y) const {  // in texels, as the GPU samples
    // Texel centres lie at halves. At x = 2.5 the left texel is 2 with nothing of the next; at x =
    // 2 it is 1, mixed half and half with 2.
    const double left = std::floor(x - 0.5), top = std::floor(y - 0.5);
    const double across = x - 0.5 - left, down = y - 0.5 - top;
    Color result;
    for (size_t c = 0; c < 4; ++c) {
      const auto at = [&](int dx, int dy) { return double(At(int(left) + dx, int(top) + dy)[c]); };
      result[c] = float((at(0, 0) * (1 - across) + at(1, 0) * across) * (1 - down) +
                        (at(0, 1) * (1 - across) + at(1, 1) * across) * down);
    }
    return result;
  }
};

Picture MakePicture(uint32_t width, uint32_t height) {
  Picture picture{width, height, {}};
  for (uint32_t y = 0; y < height; ++y) {
    for (uint32_t x = 0; x < width; ++x) {
      // Red alone tells the column and green the row, so a flip, a shift or exchanged axes change
      // the result. Blue and alpha follow other patterns, which shows channels that were mixed up.
      picture.pixels.push_back({float(x) / 32, float(y) / 32, float(x * y % 7) / 8, float((x + 2 * y) % 11) / 10});
    }
  }
  return picture;
}

class BlitterTest : public KitTest {
 protected:
  BlitterTest() { EXPECT_TRUE(blitter.Initialize(device)); }
  ~BlitterTest() override { blitter = {}; }

  // The rows of data must follow one another without gaps, and texel is the size of one in bytes,
  // matching the format.
  RefPtr<ITexture> Upload(uint32_t width, uint32_t height, TEXTURE_FORMAT format, const void* data, uint32_t texel) {
    TextureDesc desc;
    desc.Name = "source";
    desc.Width = width;
    desc.Height = height;
    desc.Format = format;
    desc.BindFlags = BIND_SHADER_RESOURCE;
    TextureSubResData level;
    level.pData = data;
    level.Stride = uint64_t(width) * texel;
    const TextureData all{&level, 1};
    return device->CreateTexture(desc, &all);
  }
  RefPtr<ITexture> Upload(const Picture& picture) {
    return Upload(picture.width, picture.height, TEX_FORMAT_RGBA32_FLOAT, picture.pixels.data(), sizeof(Color));
  }
  RefPtr<ITexture> UploadDepth(uint32_t width, uint32_t height, const std::vector<float>& depth) {
    return Upload(width, height, TEX_FORMAT_R32_FLOAT, depth.data(), sizeof(float));
  }
  // Only for textures of four floats a pixel. Copying the bytes avoids reading them through a
  // pointer of another type.
  std::vector<Color> ReadColors(ITexture* texture) {
    const std::vector<uint8_t> bytes = ReadBytes(texture);
    std::vector<Color> colors(bytes.size() / sizeof(Color));
    std::memcpy(colors.data(), bytes.data(), bytes.size());
    return colors;
  }

  static constexpr uint32_t kWidth = 40, kHeight = 30;
  // No colour that the tests expect inside a rectangle has this value, so a pixel left out shows
  // up as clearly as one drawn outside.
  static constexpr float kUntouched = 9;

  // Blits into a target of 40x30 and compares all of it.
  void Check(const char* what, ITextureView* source, BlitKind kind, const BlitRect& from, const BlitRect& to,
             const BlitOptions& options, const std::function<Color(int x, int y)>& expected, float tolerance = 1e-5f) {
    SCOPED_TRACE(what);
    const RefPtr<ITexture> target = Target(kWidth, kHeight, TEX_FORMAT_RGBA32_FLOAT);
    SetTarget(target, {kUntouched, kUntouched, kUntouched, kUntouched});
    blitter.Blit(context, source, kind, from, target->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET), to, options);
    const std::vector<Color> drawn = ReadColors(target);
    for (int y = 0; y < int(kHeight); ++y) {
      for (int x = 0; x < int(kWidth); ++x) {
        // Signed, because pixels left of or above the rectangle give negative numbers, which have
        // to count as outside.
        const int column = x - to.x, row = y - to.y;
        const bool inside = column >= 0 && row >= 0 && column < int(to.width) && row < int(to.height);
        const Color want = inside ? expected(column, row) : Color{kUntouched, kUntouched, kUntouched, kUntouched};
        for (size_t c = 0; c < 4; ++c) {
          ASSERT_NEAR(drawn[size_t(y) * kWidth + size_t(x)][c], want[c], tolerance) << x << ',' << y << " c" << c;
        }
      }
    }
  }

  Blitter blitter;
};

TEST_F(BlitterTest, CopiesColors) {
  const Picture picture = MakePicture(24, 16);
  const RefPtr<ITexture> source = Upload(picture);
  ITextureView* view = source->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
  const BlitRect from{3, 2, 12, 9};

  Check("as it is", view, BlitKind::kColor, from, {5, 4, 12, 9}, {},
        [&](int x, int y) { return picture.At(x + 3, y + 2); });
  BlitOptions options;
  options.swap_red_blue = true;
  options.color_factor = 0.5f;
  Check("red and blue exchanged, halved", view, BlitKind::kColor, from, {5, 4, 12, 9}, options, [&](int x, int y) {
    const Color c = picture.At(x + 3, y + 2);
    // The factor applies to alpha as well, and the exchange leaves green and alpha in their
    // places.
    return Color{c[2] / 2, c[1] / 2, c[0] / 2, c[3] / 2};
  });

  // Maps the centre of a target pixel to source texels. For the first pixel of the larger
  // rectangle this is 3 + 0.5 * 12 / 30 = 3.2 across, which takes 0.7 of texel 3 and 0.3 of texel
  // 2. Filtering thus reaches one texel beyond the source rectangle, and the expected colours
  // include that.
  const auto position = [&](int x, int y, const BlitRect& to) {
    return std::pair(3 + (x + 0.5) * 12 / to.width, 2 + (y + 0.5) * 9 / to.height);
  };
  options = {};
  // Three bits for each channel, with red lowest: 0 and 1 choose x and y of the source, 4 is zero
  // and 5 is one.
  options.swizzle = 5 << 9 | 0 << 6 | 4 << 3 | 1;  // y, zero, x, one
  const BlitRect larger{2, 3, 30, 20};
  Check(
      "scaled up", view, BlitKind::kScaled, from, larger, options,
      [&](int x, int y) {
        const auto [u, v] = position(x, y, larger);
        const Color c = picture.Bilinear(u, v);
        return Color{c[1], 0, c[0], 1};
      },
      5e-3f);
  // 3:1 across and 1.5:1 down: two taps an axis and one.
  const BlitRect smaller{7, 8, 4, 6};
  Check(
      "scaled down without losing a texel", view, BlitKind::kBox, from, smaller, {},
      [&](int x, int y) {
        const auto [u, v] = position(x, y, smaller);
        // The first pixel's centre is at 4.5, with taps at 3.75 and 5.25. They take 3/4 of texel 3
        // with 1/4 of texel 4, and 1/4 of texel 4 with 3/4 of texel 5. Their mean holds all three
        // texels, where a single tap at 4.5 would see only texel 4.
        const Color a = picture.Bilinear(u - 0.75, v), b = picture.Bilinear(u + 0.75, v);
        return Color{(a[0] + b[0]) / 2, (a[1] + b[1]) / 2, (a[2] + b[2]) / 2, (a[3] + b[3]) / 2};
      },
      5e-3f);
}

TEST_F(BlitterTest, HoldsColorsInTheGuestsRange) {
  // Holds values above and below the range, one just over its upper end (31.9 against 31.875), and
  // alphas both between the steps and above one.
  const Picture picture{2, 1, {{40, -1, 3, 0.4f}, {1, 2, 31.9f, 1.5f}}};
  const RefPtr<ITexture> source = Upload(picture);
  ITextureView* view = source->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
  BlitOptions options;
  options.guest_range = true;
  // Two bits leave alpha the steps 0, 1/3, 2/3 and 1: 0.4 * 3 is 1.2, which rounds to 1 and gives
  // 1/3.
  const Color with_2bit_alpha[] = {{31.875f, 0, 3, 1 / 3.0f}, {1, 2, 31.875f, 1}};
  Check("two bits of alpha", view, BlitKind::kColor, {0, 0, 2, 1}, {1, 1, 2, 1}, options,
        [&](int x, int) { return with_2bit_alpha[x]; });
  // Alpha keeps its fraction now but is still held to one, so 1.5 becomes 1 in both cases.
  options.alpha_2bit = false;
  Check("all of alpha", view, BlitKind::kColor, {0, 0, 2, 1}, {1, 1, 2, 1}, options, [&](int x, int) {
    return x == 0 ? Color{31.875f, 0, 3, 0.4f} : with_2bit_alpha[1];
  });
}

TEST_F(BlitterTest, CopiesDepth) {
  std::vector<float> depth;
  // Each texel has a depth of its own, 0.0025 from the next, far more than the tolerance; taking a
  // neighbour or blending two would fail.
  for (int i = 0; i < 24 * 16; ++i) depth.push_back(float(i) / 400);
  const RefPtr<ITexture> source = UploadDepth(24, 16, depth);
  ITextureView* view = source->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
  const auto at = [&](int x, int y) {
    const float d = depth[size_t(y) * 24 + size_t(x)];
    return Color{d, d, d, d};
  };
  const BlitRect from{4, 2, 12, 8};
  Check("as it is", view, BlitKind::kDepth, from, {5, 4, 12, 8}, {}, [&](int x, int y) { return at(x + 4, y + 2); });
  // At 2:1 every target pixel lies between two texels: always the same one of them, or edges fray.
  Check("2:1", view, BlitKind::kDepthScaled, from, {5, 4, 6, 4}, {},
        [&](int x, int y) { return at(4 + 2 * x + 1, 2 + 2 * y + 1); });
  // The division drops the fraction and so picks the texel holding the centre. Columns 0, 1, 2 and
  // 3 read texels 4, 5, 5 and 6; the centre of column 1 lies exactly on a border and again takes
  // the later texel.
  Check("1:1.5", view, BlitKind::kDepthScaled, from, {5, 4, 18, 12}, {},
        [&](int x, int y) { return at(4 + (2 * x + 1) * 12 / 36, 2 + (2 * y + 1) * 8 / 24); });

  const RefPtr<ITexture> target =
      Target(kWidth, kHeight, TEX_FORMAT_D32_FLOAT, BIND_DEPTH_STENCIL | BIND_SHADER_RESOURCE);
  // Filling everything first gives the pixels outside the blit a known depth, which must still be
  // there afterwards.
  blitter.FillDepthStencil(context, target->GetDefaultView(TEXTURE_VIEW_DEPTH_STENCIL), {0, 0, kWidth, kHeight}, true,
                           0.25f, true, 7);
  blitter.Blit(context, view, BlitKind::kDepthToDepth, from, target->GetDefaultView(TEXTURE_VIEW_DEPTH_STENCIL),
               {5, 4, 12, 8});
  Check("into depth and back", target->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE), BlitKind::kDepth,
        {0, 0, kWidth, kHeight}, {0, 0, kWidth, kHeight}, {}, [&](int x, int y) {
          const bool inside = x >= 5 && x < 17 && y >= 4 && y < 12;
          // The target corner (5, 4) shows the source corner (4, 2), hence the shifts by 1 and 2.
          return inside ? at(x - 1, y - 2) : Color{0.25f, 0.25f, 0.25f, 0.25f};
        });
}

// Colour over depth in EDRAM: the words are the same, with the halves of every 80 pixels exchanged.
TEST_F(BlitterTest, PacksDepthAsTheGuestSeesIt) {
  std::vector<float> depth(160);
  std::vector<uint8_t> stencil(160);
  for (size_t x = 0; x < depth.size(); ++x) {
    // The first depth is exactly 1, the top of the range, where a rounding error could spill over
    // into another value.
    depth[x] = x == 0 ? 1.0f : float(x) / 160;
    // Wraps around past column 85, so the whole range of a byte occurs.
    stencil[x] = uint8_t(3 * x);
  }
  const RefPtr<ITexture> depth_texture = UploadDepth(160, 1, depth);
  const RefPtr<ITexture> stencil_texture = Upload(160, 1, TEX_FORMAT_R8_UINT, stencil.data(), 1);
  for (const bool float24 : {false, true}) {
    SCOPED_TRACE(float24 ? "20e4" : "24 bits");
    const RefPtr<ITexture> packed = Target(160, 1);
    BlitOptions options;
    options.float24_depth = float24;
    options.stencil = stencil_texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
    const BlitRect all{0, 0, 160, 1};
    blitter.Blit(context, depth_texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE), BlitKind::kDepthStencilPacked,
                 all, packed->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET), all, options);
    const std::vector<Pixel> words = Read(packed);
    // Red holds the stencil, which is 0 here, and the other channels the depth from its lowest
    // byte to its highest. One is 0xFFFFFF in 24 bits; as 20e4 it is 0xF00000, the highest
    // exponent with an empty mantissa.
    const Pixel one = float24 ? Pixel{0, 0, 0, 0xF0} : Pixel{0, 0xFF, 0xFF, 0xFF};
    EXPECT_EQ(words[0], one);
    // Column 50 still has its own stencil, 3 * 50, so packing does not move anything; the halves
    // change places on the way back to depth.
    EXPECT_EQ(words[50].r, 150);

    const RefPtr<ITexture> back = Target(160, 1, TEX_FORMAT_D32_FLOAT, BIND_DEPTH_STENCIL | BIND_SHADER_RESOURCE);
    blitter.Blit(context, packed->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE), BlitKind::kPackedToDepth, all,
                 back->GetDefaultView(TEXTURE_VIEW_DEPTH_STENCIL), all, options);
    // The depth goes through a colour target of one float so that ReadBytes gives plain values.
    const RefPtr<ITexture> result = Target(160, 1, TEX_FORMAT_R32_FLOAT);
    blitter.Blit(context, back->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE), BlitKind::kDepth, all,
                 result->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET), all);
    const std::vector<uint8_t> bytes = ReadBytes(result);
    for (size_t x = 0; x < 160; ++x) {
      float value;
      std::memcpy(&value, bytes.data() + 4 * x, sizeof value);
      // Moves a column by 40 within its group of 80: 0 reads 40, 40 reads 0, and 130 reads 80 +
      // (50 + 40) % 80 = 90.
      const size_t from = x / 80 * 80 + (x % 80 + 40) % 80;
      ASSERT_NEAR(value, depth[from], 1e-6) << x;
    }
    // Column 40 received the depth of column 0. Here nothing but exactly 1 will do, which the
    // tolerance above would not tell.
    EXPECT_EQ(*reinterpret_cast<const float*>(bytes.data() + 4 * 40), 1.0f);
  }
}

TEST_F(BlitterTest, ReadsSamplesOneByOneOrTheirMean) {
  TextureDesc desc;
  desc.Name = "four samples";
  desc.Width = desc.Height = 8;
  desc.Format = TEX_FORMAT_RGBA32_FLOAT;
  desc.SampleCount = 4;
  desc.BindFlags = BIND_RENDER_TARGET | BIND_SHADER_RESOURCE;
  const RefPtr<ITexture> source = device->CreateTexture(desc);
  if (!source) GTEST_SKIP() << "no multisampled floats here";
  // Each sample stores its own number in red. Reading gl_SampleID makes the shader run once for
  // every sample; run once a pixel, it would give all four the same value.
  auto info = PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, R"(#version 450
    layout(location = 0) out vec4 color;
    void main() { color = vec4(gl_SampleID, gl_FragCoord.x, gl_FragCoord.y, 1); })"));
  // Format and sample count have to agree with the target that the pipeline draws into.
  info.GraphicsPipeline.RTVFormats[0] = desc.Format;
  info.GraphicsPipeline.SampleCount = 4;
  const RefPtr<IPipelineState> pipeline = device->CreateGraphicsPipelineState(info);
  ASSERT_TRUE(pipeline);
  SetTarget(source);
  context->SetPipelineState(pipeline);
  context->Draw({.NumVertices = 3});
  BlitOptions options;
  options.samples = 4;
  ITextureView* view = source->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
  // Sets the sample in the shared options, where -1 asks for the mean, and returns the red of the
  // pixel in column 1 of row 1, the tenth of a target eight wide.
  const auto red = [&](BlitKind kind, int32_t sample) {
    options.sample = sample;
    const RefPtr<ITexture> target = Target(8, 8, TEX_FORMAT_RGBA32_FLOAT);
    blitter.Blit(context, view, kind, {0, 0, 8, 8}, target->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET), {0, 0, 8, 8},
                 options);
    return ReadColors(target)[9][0];
  };
  // The mean of 0, 1, 2 and 3.
  EXPECT_EQ(red(BlitKind::kColorMsaa, -1), 1.5f);
  EXPECT_EQ(red(BlitKind::kColorMsaa, 2), 2.0f);
  EXPECT_EQ(red(BlitKind::kDepthMsaa, 3), 3.0f);
}

TEST_F(BlitterTest, FillsRectangles) {
  const RefPtr<ITexture> target = Target(8, 8, TEX_FORMAT_RGBA32_FLOAT);
  SetTarget(target);
  ITextureView* view = target->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET);
  blitter.FillColor(context, view, {2, 3, 4, 2}, {1, 2, 3, 4});
  // A rectangle without width must leave the target alone; any nine in the result would show that
  // it did not.
  blitter.FillColor(context, view, {2, 3, 0, 2}, {9, 9, 9, 9});  // nothing
  blitter.FillColor(context, view, {7, 7, 1, 1}, {5, 6, 7, 8});  // with its own values in the same command buffer
  const std::vector<Color> drawn = ReadColors(target);
  for (size_t y = 0; y < 8; ++y) {
    for (size_t x = 0; x < 8; ++x) {
      const bool filled = x >= 2 && x < 6 && y >= 3 && y < 5;
      // Pixels outside both rectangles keep the zeros to which SetTarget cleared them.
      const Color want = filled ? Color{1, 2, 3, 4} : x == 7 && y == 7 ? Color{5, 6, 7, 8} : Color{};
      EXPECT_EQ(drawn[y * 8 + x], want) << x << ',' << y;
    }
  }
}

}  // namespace
}  // namespace velt_renderer
