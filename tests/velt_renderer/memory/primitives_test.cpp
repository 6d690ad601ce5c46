// What the renderer makes of the console's primitives and indices covers the same pixels as a plain list of them.
#include "velt_renderer/memory/primitives.h"

#include <algorithm>
#include <map>

#include "tests/velt_renderer/memory/draws_test.h"

namespace velt_renderer {
namespace {

using namespace rex::graphics;
using Vertices = std::vector<uint32_t>;

// A vertex's number tells its place; bits 20 and up the corner of what it is expanded to. Does what translated shaders
// do with the indices they get.
const char* const kVertexShader = R"(#version 450
layout(push_constant) uniform Draw {
  uint endian; uint closing; uint expansion;  // 9: points, 10: rectangles
  uint index_address; uint has_indices; uint index_32bit;
};
layout(std430) readonly buffer GuestMemory { uint memory[]; };
uint Swap(uint index) {
  if (endian == 1) index = (index & 0x00FF00FF) << 8 | (index >> 8 & 0x00FF00FF);
  if (endian == 2) index = index << 24 | (index & 0xFF00) << 8 | (index >> 8 & 0xFF00) | index >> 24;
  if (endian == 3) index = index << 16 | index >> 16;
  return index & 0xFFFFFF;
}
uint Number(uint place) {  // of the vertex that the game draws at that place
  if (has_indices == 0) return place;
  if (index_32bit == 1) return Swap(memory[index_address / 4 + place]);
  const uint address = index_address + place * 2;
  return Swap(memory[address / 4] >> (address & 2) * 8 & 0xFFFF);
}
vec2 Place(uint vertex) { return vec2(vertex * 37 % 61, vertex * 23 % 53); }
void main() {
  uint vertex = uint(gl_VertexIndex);
  vec2 place;
  if (expansion == 9) {
    place = Place(Number(vertex / 4)) + vec2(vertex & 1, vertex >> 1 & 1) * 5;
  } else if (expansion == 10) {
    const uint first = vertex / 4 * 3, corner = vertex & 3;
    place = corner < 3 ? Place(Number(first + corner))
                       : Place(Number(first + 1)) + Place(Number(first + 2)) - Place(Number(first));
  } else {
    vertex = Swap(vertex);
    if (closing != 0 && vertex == closing) vertex = 0;
    const uint corner = vertex >> 20;
    vertex &= 0xFFFFF;
    place = Place(vertex) + vec2(corner & 1, corner >> 1 & 1) * 5;
    if (corner == 8) place = Place(vertex + 1) + Place(vertex + 2) - Place(vertex);
  }
  gl_Position = vec4((place + 0.5) / 32 - 1, 0, 1);
})";

// Has the layout of the shader's Draw block, member by member, as Draw hands it over as six raw
// words. A change of order here needs the same one there.
struct DrawConstants {
  uint32_t endian = 0, closing = 0, expansion = 0, index_address = 0, has_indices = 0, index_32bit = 0;
};

class PrimitivesTest : public DrawsTest {
 protected:
  static constexpr uint32_t kIndices = 0x10000;

  PrimitivesTest() {
    EXPECT_TRUE(primitives.Initialize());
    const auto vertex = Shader(SHADER_TYPE_VERTEX, kVertexShader);
    // Each primitive adds 8 to the pixels it covers, so two on top of each other give 16, and one
    // too many or too few shows. Beyond 31 layers, at 248, a channel would reach its limit of 255
    // and stop counting.
    const auto pixel = Shader(SHADER_TYPE_PIXEL,
                              "#version 450\nlayout(location = 0) out vec4 c; void main() { c = vec4(8 / 255.0); }");
    GraphicsPipelineStateCreateInfo info = PipelineInfo(vertex, pixel);
    info.GraphicsPipeline.BlendDesc.RenderTargets[0].BlendEnable = true;  // each primitive counts
    info.GraphicsPipeline.BlendDesc.RenderTargets[0].DestBlend = BLEND_FACTOR_ONE;
    info.GraphicsPipeline.BlendDesc.RenderTargets[0].DestBlendAlpha = BLEND_FACTOR_ONE;
    // Keyed by the host's type. Draw looks them up with at, which throws for a type that is not
    // among these, so Process must turn the console's others into one of them.
    for (const auto& [type, topology] : {std::pair(2u, PRIMITIVE_TOPOLOGY_LINE_LIST),
                                         {3u, PRIMITIVE_TOPOLOGY_LINE_STRIP},
                                         {4u, PRIMITIVE_TOPOLOGY_TRIANGLE_LIST},
                                         {6u, PRIMITIVE_TOPOLOGY_TRIANGLE_STRIP}}) {
      info.GraphicsPipeline.PrimitiveTopology = topology;
      pipelines[type] = device->CreateGraphicsPipelineState(info);
    }
  }

  void Draw(uint32_t type, const DrawConstants& constants, IBuffer* indices, uint64_t offset, bool is_32bit,
            uint32_t count) {
    IPipelineState* pipeline = pipelines.at(type);
    context->SetPipelineState(pipeline);
    const auto binding = pipeline->CreateShaderResourceBinding();
    binding->GetVariableByName(SHADER_TYPE_VERTEX, "Draw")->SetInlineConstants(&constants, 0, sizeof constants / 4);
    binding->GetVariableByName(SHADER_TYPE_VERTEX, "GuestMemory")->Set(guest.buffer().shader_view());
    context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    if (count == 0) return;
    // Without an index buffer the shader counts from 0 and, if has_indices is set, fetches the
    // guest's indices from memory itself.
    if (!indices) return context->Draw({.NumVertices = count});
    context->SetIndexBuffer(indices, offset, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->DrawIndexed({.NumIndices = count, .IndexType = is_32bit ? VT_UINT32 : VT_UINT16});
  }

  // As the registers tell it.
  void DrawGuest(uint32_t type, uint32_t count, bool has_indices, bool is_32bit = false, uint32_t endian = 0,
                 uint32_t address = kIndices) {
    // Type in the low bits, the index source from bit 6 (0 for memory, 2 for none), the index size
    // at bit 11 and the count from bit 16: a type 6 draw with seven 16-bit indices is 0x70006.
    registers[VGT_DRAW_INITIATOR] = type | (has_indices ? 0 : 2) << 6 | uint32_t{is_32bit} << 11 | count << 16;
    registers[VGT_DMA_BASE] = address;
    registers[VGT_DMA_SIZE] = count | endian << 30;
    Primitives::ProcessOutput output;
    ASSERT_TRUE(primitives.Process(output));
    primitives.UploadConverted();
    guest.TransitionForDraws();
    const auto [buffer, offset] = primitives.BufferOf(output);
    // Indices that the host can use as they are stay in guest memory and are bound at their own
    // address; converted ones lie at an offset in the buffer that BufferOf names.
    const bool is_in_place = output.index_source == IndexSource::kGuestDma;
    last_offset = offset;
    Draw(output.host_type,
         {.endian = output.index_endian,
          .closing = output.loop_closing_index,
          .expansion = static_cast<uint32_t>(output.vertex_shader_kind),
          .index_address = output.guest_index_base,
          .has_indices = has_indices,
          .index_32bit = is_32bit},
         is_in_place ? guest.buffer().buffer() : buffer, is_in_place ? output.guest_index_base : offset,
         output.index_32bit, output.host_count);
  }
  std::vector<Pixel> Picture(const std::function<void()>& draw) {
    const auto target = Target(64, 64);
    SetTarget(target);
    draw();
    return Read(target);
  }
  // Draws a list with plain 32-bit indices and zeroed constants, so the shader swaps and closes
  // nothing and only the corner bits move a vertex.
  std::vector<Pixel> PictureOfList(uint32_t type, const Vertices& vertices) {
    BufferDesc desc;
    desc.Name = "expected vertices";
    desc.Size = vertices.size() * 4;
    desc.BindFlags = BIND_INDEX_BUFFER;
    desc.Usage = USAGE_IMMUTABLE;
    const BufferData data{vertices.data(), desc.Size};
    const auto buffer = device->CreateBuffer(desc, &data);
    const std::vector<Pixel> picture =
        Picture([&] { Draw(type, {}, buffer, 0, true, static_cast<uint32_t>(vertices.size())); });
    // Two blank pictures would be equal too. More than 50 pixels covered exactly once rule that
    // out.
    EXPECT_GT(std::ranges::count(picture, Pixel{8, 8, 8, 8}), 50);
    return picture;
  }
  template <typename Index>
  void StoreIndices(const Vertices& vertices, uint32_t endian, uint32_t address = kIndices) {
    std::vector<Index> stored;
    for (const uint32_t vertex : vertices) {
      // Swapping twice gives the number back, so what is stored swapped here is read right later.
      // For 16 bits any endian but 0 swaps the two bytes: vertex 20, 0x0014, is stored as 0x1400.
      stored.push_back(static_cast<Index>(sizeof(Index) == 4 ? SwapIndex(vertex, endian)
                                          : endian           ? __builtin_bswap16(static_cast<uint16_t>(vertex))
                                                             : vertex));
    }
    Write(address, stored.data(), stored.size() * sizeof(Index));
  }

  GuestRegisters registers;
  Primitives primitives{registers, *memory, guest, device, queue};
  std::map<uint32_t, RefPtr<IPipelineState>> pipelines;
  uint64_t last_offset = 0;
};

// The triangles or lines of a guest primitive, corner by corner.
Vertices List(uint32_t type, const Vertices& v) {
  Vertices list;
  const uint32_t count = static_cast<uint32_t>(v.size());
  const auto add = [&](std::initializer_list<uint32_t> corners) { list.insert(list.end(), corners); };
  for (uint32_t i = 0; i < count; ++i) {
    // Added to a vertex's number, this sets the bits that the shader reads as its corner: vertex
    // 20 with corner 2 is 0x200014, which is drawn 5 further along y.
    const uint32_t corner = 1 << 20;
    switch (type) {
      case 1:
        add({v[i], v[i] + corner, v[i] + 2 * corner, v[i] + corner, v[i] + 2 * corner, v[i] + 3 * corner});
        break;
      case 2:
      case 4:
        add({v[i]});
        break;
      case 3:
        if (i > 0) add({v[i - 1], v[i]});
        break;
      case 5:
        if (i > 1) add({v[0], v[i - 1], v[i]});
        break;
      case 6:
        // The corners keep the strip's order in odd triangles too, where a strip turns the
        // winding; only coverage is compared.
        if (i > 1) add({v[i - 2], v[i - 1], v[i]});
        break;
      case 8:  // the vertices' numbers follow one another here
        // Corner 8 is the rectangle's fourth, which the shader works out as the places of v + 1
        // and v + 2 added, less that of v. It gets just the one number, so the other two must come
        // right after it.
        if (i % 3 == 2) add({v[i - 2], v[i - 1], v[i], v[i - 1], v[i], v[i - 2] + 8 * corner});
        break;
      case 12:
        // The remainder joins the last vertex to the first: of twelve, 11 goes with 0.
        add({v[i], v[(i + 1) % count]});
        break;
      case 13:
        if (i % 4 == 3) add({v[i - 3], v[i - 2], v[i - 1], v[i - 3], v[i - 1], v[i]});
        break;
    }
  }
  return list;
}
uint32_t ListType(uint32_t type) { return type == 2 || type == 3 || type == 12 ? 2 : 4; }

TEST_F(PrimitivesTest, CoverThePixelsOfAPlainList) {
  // The chosen numbers come in runs of three in a row, as List needs for rectangles, but the runs
  // are out of order, so a draw that ignored its indices would show another picture.
  const Vertices counted = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}, chosen = {20, 21, 22, 5, 6, 7, 33, 34, 35, 1, 2, 3};
  for (const uint32_t type : {1, 2, 3, 4, 5, 6, 8, 12, 13}) {
    SCOPED_TRACE(testing::Message() << "type " << type);
    EXPECT_EQ(Picture([&] { DrawGuest(type, 12, false); }), PictureOfList(ListType(type), List(type, counted)));
    const std::vector<Pixel> expected = PictureOfList(ListType(type), List(type, chosen));
    for (uint32_t endian = 0; endian < 4; ++endian) {
      StoreIndices<uint32_t>(chosen, endian);
      EXPECT_EQ(Picture([&] { DrawGuest(type, 12, true, true, endian); }), expected) << endian;
      // StoreIndices knows just two forms of 16-bit indices, plain and with swapped bytes.
      if (endian > 1) continue;
      StoreIndices<uint16_t>(chosen, endian);
      EXPECT_EQ(Picture([&] { DrawGuest(type, 12, true, false, endian); }), expected) << endian << ", 16 bits";
    }
  }
}

TEST_F(PrimitivesTest, BeginAnewAtTheGamesResetIndex) {
  // Bit 21 turns the reset index on.
  registers[PA_SU_SC_MODE_CNTL] = 1 << 21;
  registers[VGT_MULTI_PRIM_IB_RESET_INDX] = 0x1234;
  const Vertices first = {0, 1, 2, 3}, second = {9, 5, 7}, both = {0, 1, 2, 3, 0x1234, 9, 5, 7};
  for (const uint32_t type : {3, 5, 6, 12}) {
    // The parts are listed one by one, so that a loop closes within its own part: 0 1 2 3 and back
    // to 0, then 9 5 7 and back to 9.
    Vertices list = List(type, first);
    for (const uint32_t vertex : List(type, second)) list.push_back(vertex);
    const std::vector<Pixel> expected = PictureOfList(ListType(type), list);
    StoreIndices<uint16_t>(both, 1);
    EXPECT_EQ(Picture([&] { DrawGuest(type, 8, true, false, 1); }), expected) << type;
    StoreIndices<uint32_t>(both, 2);
    EXPECT_EQ(Picture([&] { DrawGuest(type, 8, true, true, 2); }), expected) << type;
  }
  // Widened to 32 bits, for a vertex that looks like the host's reset index: wherever the game has its own.
  const Vertices with_all_ones = {0, 1, 2, 0x1234, 5, 6, 0xFFFF};
  // 0xFFFF is a real vertex here, but also the value at which the host would restart 16-bit
  // indices. The start, two bytes past a multiple of four, must not carry over to the offset of
  // the 32-bit ones.
  StoreIndices<uint16_t>(with_all_ones, 0, kIndices + 2);
  EXPECT_EQ(Picture([&] { DrawGuest(6, 7, true, false, 0, kIndices + 2); }), PictureOfList(4, {0, 1, 2, 5, 6, 0xFFFF}));
  EXPECT_EQ(last_offset % 4, 0u);
}

TEST_F(PrimitivesTest, ShowIndicesThatChangeWithinAFrame) {
  const Vertices before = {0, 1, 2, 3}, after = {7, 8, 9, 10};
  for (const uint32_t type : {6, 13}) {  // in place, and converted
    StoreIndices<uint16_t>(before, 0);
    const std::vector<Pixel> shown = Picture([&] {
      DrawGuest(type, 4, true);
      // Same address and same frame, between two draws: the first must keep the old indices, so
      // both lists add up in the expected picture.
      StoreIndices<uint16_t>(after, 0);
      DrawGuest(type, 4, true);
    });
    Vertices list = List(type, before);
    for (const uint32_t vertex : List(type, after)) list.push_back(vertex);
    EXPECT_EQ(shown, PictureOfList(4, list)) << type;
  }
}

TEST_F(PrimitivesTest, HaveRoomForSoManyIndices) {
  Picture([&] { DrawGuest(1, 65535, false); });
  const auto convert = [&](uint32_t type, uint32_t count) {
    registers[VGT_DRAW_INITIATOR] = type | count << 16;
    // Each call reads a range of its own: 65532 indices of two bytes are 131064 bytes, just under
    // the step of 0x20000.
    registers[VGT_DMA_BASE] += 0x20000;
    registers[VGT_DMA_SIZE] = count;
    Primitives::ProcessOutput output;
    return primitives.Process(output);
  };
  constexpr uint32_t kQuads = 13, kLoop = 12;
  registers[VGT_DMA_BASE] = 0;
  // Quads take three times their indices' bytes, a loop one index more. These are 32 MiB to the byte.
  for (int i = 0; i < 170; ++i) ASSERT_TRUE(convert(kQuads, 65532));
  // A quad's four two-byte indices become six, which makes three bytes for each index given. 170 *
  // 65532 * 3 + 4000 * 3 is 33433320, and that leaves 121112 of 33554432 bytes.
  ASSERT_TRUE(convert(kQuads, 4000));
  // With its closing index this loop would take 60557 * 2 = 121114 bytes, two too many. One vertex
  // fewer takes the 121112 exactly, after which not even one quad fits.
  EXPECT_FALSE(convert(kLoop, 60556));
  EXPECT_TRUE(convert(kLoop, 60555));
  EXPECT_FALSE(convert(kQuads, 4));
  EXPECT_TRUE(primitives.UploadConverted());
  primitives.EndFrame();
  // EndFrame gives the room back, so the loop that was refused now fits.
  EXPECT_TRUE(convert(kLoop, 60556));
}

}  // namespace
}  // namespace velt_renderer
