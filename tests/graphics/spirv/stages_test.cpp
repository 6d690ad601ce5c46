// Vertex and pixel shaders together: what reaches the screen, and where.
#include <cmath>

#include "guest_draw.h"

using namespace rex::graphics;

namespace {

class StagesTest : public GuestDrawTest {};

TEST_F(StagesTest, InterpolatorsArriveInTheirRegisters) {
  GuestDraw draw;
  draw.vertex = std::string(kFullScreenVertices) + R"(
alloc interpolators
exece
   max o1, c3, c3
   max o3, c10, c10
)";
  draw.pixel = R"(
alloc colors
exece
   max oC0, r1, r1
   max oC1, r3, r3
   max oC3, r2, r2
)";
  draw.vertex_constants[3] = {1, -2, 3.5, 4};
  draw.vertex_constants[10] = {5, 6, -7, 0.125};
  const auto targets = Draw(draw);
  EXPECT_EQ(targets[0].at(0), draw.vertex_constants[3]);
  EXPECT_EQ(targets[1].at(0), draw.vertex_constants[10]);
  EXPECT_EQ(targets[3].at(0), Float4{});  // nobody writes it
}

// The game gives positions in pixels, or with x, y and z already divided by w; a w, or its reciprocal.
struct PositionForm {
  uint32_t flags;
  float w;          // as the host needs it
  bool is_divided;  // x and y
  bool gives_w;     // else 1 / w
};

TEST_F(StagesTest, PositionsLandOnTheirPixel) {
  const PositionForm forms[] = {
      {system_flags::kPositionHasW, 1, false, true},
      {system_flags::kPositionHasW, 4, false, true},
      {system_flags::kPositionHasW | system_flags::kPositionXYTimesW, 4, true, true},
      {system_flags::kPositionXYTimesW, 4, true, false},
      {0, 0.5f, false, false},
  };
  for (const PositionForm& form : forms) {
    GuestDraw draw;
    draw.vertex = R"(
exec
   vfetch_full r0, r0.x, vf0, DataFormat=FMT_32_32_32_32_FLOAT, Stride=4
alloc position
exece
   max oPos, r0, r0
)";
    draw.pixel = "alloc colors\nexece\n   max oC0, c0, c0";
    draw.pixel_constants[0] = {1, 1, 1, 1};
    draw.width = draw.height = 8;
    draw.constants.flags = form.flags | 7u << system_flags::kAlphaTestShift;
    // From pixels, with y downward, to the host's -1..1.
    const float scale[] = {2 / 8.f, -2 / 8.f, 1}, offset[] = {-1, 1, 0};
    std::ranges::copy(scale, draw.constants.ndc_scale);
    std::ranges::copy(offset, draw.constants.ndc_offset);
    const float factor = form.is_divided ? 1 : form.w, w = form.gives_w ? form.w : 1 / form.w;
    std::vector<float> vertices;
    for (const auto& [x, y] : {std::pair(5, 2), std::pair(7, 2), std::pair(5, 4)}) {  // half of 2 x 2 pixels
      vertices.insert(vertices.end(), {(x + 0.1f) * factor, (y + 0.1f) * factor, 0, w});
    }
    draw.AddVertices(0, vertices);
    const std::vector<Float4> pixels = Draw(draw)[0];
    for (size_t i = 0; i < pixels.size(); ++i) {
      const bool is_covered = i == 2 * 8 + 5 || i == 2 * 8 + 6 || i == 3 * 8 + 5;
      EXPECT_EQ(pixels[i][0], is_covered)
          << "pixel " << i % 8 << ' ' << i / 8 << ", w " << form.w << ", flags " << form.flags;
    }
  }
}

// Two triangles for each four vertices, as draws expand points and rectangles.
std::vector<uint32_t> QuadIndices(uint32_t count) {
  std::vector<uint32_t> indices;
  for (uint32_t first = 0; first < count * 4; first += 4) {
    for (const uint32_t corner : {0, 1, 2, 2, 1, 3}) indices.push_back(first + corner);
  }
  return indices;
}

const char* const kColoredVertices = R"(
exec
   vfetch_full r1.xyz1, r0.x, vf0, Stride=4, DataFormat=FMT_32_32_32_FLOAT
   vfetch_mini r2.xxxx, Offset=3, DataFormat=FMT_32_FLOAT
alloc position
exec
   max oPos, r1, r1
)";

TEST_F(StagesTest, RectanglesGetTheirFourthCorner) {
  // Corners of a rectangle over the columns 1 to 4 and the rows 2 and 3, the colour growing with x and y.
  const Float4 corners[] = {{1, 2, 0, 10}, {5, 2, 0, 50}, {1, 4, 0, 30}};
  for (const auto& order : {std::array{0, 1, 2}, std::array{1, 0, 2}, std::array{2, 1, 0}, std::array{1, 2, 0}}) {
    GuestDraw draw;
    draw.vertex = std::string(kColoredVertices) + "alloc interpolators\nexece\n   max o0, r2, r2\n";
    draw.pixel = "alloc colors\nexece\n   max oC0, r0, r0";
    draw.vertex_modification.host_vertex_shader_type = HostVertexShaderKind::kRectangleExpansion;
    draw.width = draw.height = 8;
    draw.indices = QuadIndices(2);
    std::vector<float> vertices(12, 100);  // the first one lies outside
    for (const int corner : order) {
      const auto& [x, y, z, color] = corners[corner];
      vertices.insert(vertices.end(), {x / 4 - 1, 1 - y / 4, z, color});
    }
    draw.AddVertices(0, vertices);
    const std::vector<Float4> pixels = Draw(draw)[0];
    for (int i = 0; i < 64; ++i) {
      const int x = i % 8, y = i / 8;
      const bool is_covered = x >= 1 && x < 5 && y >= 2 && y < 4;
      const float color = 10 + 10 * (static_cast<float>(x) + 0.5f - 1) + 10 * (static_cast<float>(y) + 0.5f - 2);
      EXPECT_NEAR(pixels[static_cast<size_t>(i)][0], is_covered ? color : 0, 1e-4) << x << ' ' << y;
    }
  }
}

struct PointSize {
  float written;  // by the shader; below 0: the draw's own size counts
  float minimum;
  int expected;
};

TEST_F(StagesTest, PointsBecomeSprites) {
  for (const PointSize& size : {PointSize{-1, 0, 2}, PointSize{4, 0, 4}, PointSize{100, 0, 6}, PointSize{1, 4, 4}}) {
    GuestDraw draw;
    draw.vertex = kColoredVertices;
    if (size.written >= 0) draw.vertex += "   max oPts.x, c0, c0\n";
    draw.vertex += "exece\n";
    draw.pixel = "alloc colors\nexece\n   max oC0, r0, r0";
    draw.vertex_constants[0][0] = size.written;
    draw.vertex_modification.host_vertex_shader_type = HostVertexShaderKind::kPointExpansion;
    draw.vertex_modification.output_point_size = 1;
    draw.pixel_modification.param_gen_enable = draw.pixel_modification.param_gen_point = 1;
    draw.width = draw.height = 8;
    draw.constants.point_vertex_diameter_min = size.minimum;
    draw.constants.point_vertex_diameter_max = 6;
    std::ranges::fill(draw.constants.point_constant_diameter, 2.f);
    std::ranges::fill(draw.constants.point_screen_diameter_to_ndc_radius, 1 / 8.f);
    // The second point's index lies in the upper half of a word. The first one is off the screen.
    draw.AddVertices(0, std::array{9.f, 9.f, 0.f, 0.f, 0.f, 0.f, 0.f, 0.f});
    draw.constants.flags |= system_flags::kGuestIndexLoad;
    draw.constants.vertex_index_endian = 1;
    draw.constants.vertex_index_load_address = draw.AddWords(std::array{0x00000001u});
    draw.indices = QuadIndices(2);

    const std::vector<Float4> pixels = Draw(draw)[0];
    const int first = 4 - size.expected / 2;
    for (int i = 0; i < 64; ++i) {
      const int x = i % 8, y = i / 8;
      const auto is_covered = [&](int place) { return place >= first && place < first + size.expected; };
      Float4 expected = {};  // the pixel, y negative for a point, then the place in the sprite from its top left
      if (is_covered(x) && is_covered(y)) {
        const auto place = [&](int at) {
          return (static_cast<float>(at - first) + 0.5f) / static_cast<float>(size.expected);
        };
        expected = {static_cast<float>(x), -static_cast<float>(y), place(x), place(y)};
      }
      for (size_t k = 0; k < 4; ++k) {
        EXPECT_NEAR(pixels[static_cast<size_t>(i)][k], expected[k], 1e-5) << x << ' ' << y << ", size " << size.written;
      }
    }
  }
}

TEST_F(StagesTest, PlanesClipAndVerticesAreKilled) {
  struct Case {
    const char* name;
    bool culls;      // the planes and the kill by cull distances
    float plane[4];  // keeps what lies on its positive side
    float kill;      // any but 0 kills
    const char* drawn;
  };
  const Case cases[] = {
      {"right half", false, {1, 0, 0, 0}, 0, "--xx"},     {"all", true, {0, 0, 0, 1}, -0.0f, "xxxx"},
      {"left quarter", false, {-2, 0, 0, -1}, 0, "x---"}, {"culled by a plane", true, {0, 0, 0, -1}, 0, "----"},
      {"killed by NaN", false, {0, 0, 0, 1}, 1, "----"},  {"killed by distance", true, {0, 0, 0, 1}, NAN, "----"},
  };
  for (const Case& row : cases) {
    GuestDraw draw;
    draw.vertex = std::string(kFullScreenVertices) + "exece\n   max oPts.z, c0, c0\n";
    draw.vertex_constants[0].fill(row.kill);
    draw.pixel = "alloc colors\nexece\n   max oC0, c0, c0";
    draw.pixel_constants[0].fill(1);
    draw.width = 4;
    draw.vertex_modification.user_clip_plane_count = 1;
    draw.vertex_modification.user_clip_plane_cull = draw.vertex_modification.vertex_kill_cull = row.culls;
    std::ranges::copy(row.plane, draw.constants.user_clip_planes[0]);
    std::string drawn;
    const std::vector<Float4> pixels = Draw(draw)[0];
    for (const Float4& pixel : pixels) drawn += pixel[0] == 1 ? 'x' : '-';
    EXPECT_EQ(drawn, row.drawn) << row.name;
  }
}

}  // namespace
