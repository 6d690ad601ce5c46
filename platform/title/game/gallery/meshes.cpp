// Meshes that keep their vertices: in two streams, behind indices, on bones.
#include <array>
#include <cmath>

#include "platform/title/game/gallery/objects.h"
#include "platform/title/game/gallery/pages.h"

namespace title::gallery {
namespace {

constexpr uint32_t kTriangles = 4, kQuads = 13;
// Four corners for each of four columns, and two triangles of three indices for each: 4 * 2 * 3 =
// 24.
constexpr uint32_t kColumnVertices = 16, kColumnIndices = 24;
constexpr std::array<Colour, 4> kColours = {kRed, kGreen, kBlue, kSand}, kReversed = {kSand, kBlue, kGreen, kRed};

// Four columns, and the same the other way round behind them.
void WriteColumns(uint8_t* memory) {
  auto* vertex = reinterpret_cast<MeshVertex*>(memory);
  // The reversed set starts at vertex 16, so the buffer needs room for 2 * kColumnVertices.
  for (const auto& colours : {kColours, kReversed}) {
    float x = 0;
    for (const Colour& colour : colours) {
      // Bit 0 of a corner means the right edge, bit 1 the lower one. WriteIndices counts on this
      // order.
      for (const int corner : {0, 1, 2, 3}) {
        vertex->x = x + (corner & 1 ? kPictureWidth / 4 : 0);
        vertex->y = corner & 2 ? kPictureHeight : 0;
        vertex->z = vertex->u = vertex->v = 0;
        vertex->colour = colour.Packed();
        ++vertex;
      }
      x += kPictureWidth / 4;
    }
  }
}

// Indices of 32 bits.
void WriteIndices(uint8_t* memory) {
  auto* index = reinterpret_cast<U32*>(memory);
  for (uint32_t column = 0; column < 4; ++column) {
    // Two triangles that share the diagonal from corner 1 to corner 2; column 1 gets 4, 6, 5 and
    // 5, 6, 7. The indices name the first 16 vertices only, and a base vertex leads to the others.
    for (const uint32_t corner : {0, 2, 1, 1, 2, 3}) *index++ = 4 * column + corner;
  }
}

// Colours alone, one for each vertex.
void WriteColours(uint8_t* memory) {
  auto* colour = reinterpret_cast<U32*>(memory);
  // Vertices 0 to 3 are sand, 4 to 7 blue. The first set of WriteColumns starts with red instead,
  // so the picture tells which stream its colours came from.
  for (uint32_t i = 0; i < kColumnVertices; ++i) *colour++ = kReversed[i / 4].Packed();
}

// A figure of quads. Every vertex hangs on two bones: its texture place names them, z says how much on the second one.
struct Limb {
  Area area;
  float first_bone, second_bone;  // at its upper and at its lower end
  Colour colour;
};
// The order counts: SetBone derives a bone's constants from its value, and WriteFigure the texture
// place.
enum Bone { kBody, kLeftArm, kRightArm, kLeftHand, kRightHand, kGround, kBones };
constexpr Colour kSkin = {0.9f, 0.7f, 0.55f}, kCloth = {0.35f, 0.4f, 0.8f};
// Areas are relative to the bone. An arm's lower edge hangs wholly on the hand's bone at y = 24,
// where the hand's quad begins on the same bone, so the two stay joined however the bones turn.
constexpr Limb kLimbs[] = {
    {{-14, -38, 28, 42}, kBody, kBody, kCloth},     {{-8, -58, 16, 16}, kBody, kBody, kSkin},
    {{-13, 4, 10, 28}, kBody, kBody, kSand},        {{3, 4, 10, 28}, kBody, kBody, kSand},
    {{-4, 0, 8, 24}, kLeftArm, kLeftHand, kSkin},   {{-4, 24, 8, 14}, kLeftHand, kLeftHand, kSkin},
    {{-4, 0, 8, 24}, kRightArm, kRightHand, kSkin}, {{-4, 24, 8, 14}, kRightHand, kRightHand, kSkin},
    {{-100, 0, 50, 20}, kGround, kGround, kRed},    {{-50, 0, 50, 20}, kGround, kGround, kGreen},
    {{0, 0, 50, 20}, kGround, kGround, kBlue},      {{50, 0, 50, 20}, kGround, kGround, kSand}};

void WriteFigure(uint8_t* memory) {
  auto* vertex = reinterpret_cast<MeshVertex*>(memory);
  constexpr float kRows = 2;  // constants for each bone
  for (const Limb& limb : kLimbs) {
    // Quads take their corners round the outline, hence 3 before 2.
    for (const int corner : {0, 1, 3, 2}) {
      vertex->x = limb.area.x + (corner & 1 ? limb.area.width : 0);
      vertex->y = limb.area.y + (corner & 2 ? limb.area.height : 0);
      vertex->z = corner & 2 ? 1.0f : 0.0f;
      // Counted from the first bone's row: kLeftHand is 3, which gives 6, and SetBone fills
      // constants 14 and 15 for it.
      vertex->u = kRows * limb.first_bone;
      vertex->v = kRows * limb.second_bone;
      vertex->colour = limb.colour.Packed();
      ++vertex;
    }
  }
}

void SetBone(Frame& frame, Bone bone, float x, float y, float turn) {
  const float c = std::cos(turn), s = std::sin(turn);
  // Two rows of a turn with a shift: the new x is c * x - s * y plus the bone's x, the new y is s
  // * x + c * y plus the bone's y.
  SetVertexConstant(frame, 8 + 2 * static_cast<uint32_t>(bone), {{c, -s, 0, x}, {s, c, 0, y}});
}

// Meshes are as large as a picture.
void PlaceInCell(Frame& frame, size_t cell) {
  const Area area = PictureArea(cell);
  // The shift to the cell applies before the screen's matrix, so meshes can start at 0, 0. It has
  // to follow any Pen, which sets a matrix of its own.
  SetMatrix(frame, ScreenMatrix(frame) * Placed({area.x, area.y, 0}, {1, 1, 1}, 0));
}

void DrawFigure(Frame& frame, size_t cell) {
  const d3d::Buffer& vertices =
      UseBuffer(frame, BufferId::kFigure, 4 * std::size(kLimbs) * sizeof(MeshVertex), 0, WriteFigure);
  PlaceInCell(frame, cell);
  SetShaders(frame, ShaderId::kBonesVertex, ShaderId::kMeshPixel);
  SetBone(frame, kBody, 100, 76, 0);
  SetBone(frame, kLeftArm, 86, 42, 1.0f);
  SetBone(frame, kLeftHand, 80, 46, 1.9f);
  SetBone(frame, kRightArm, 114, 42, -1.2f);
  SetBone(frame, kRightHand, 118, 40, -2.4f);
  // The ground's -100 to 100 become 0 to 200. Its top at 108 is where the legs end: 76 + 4 + 28.
  SetBone(frame, kGround, 100, 108, 0);
  frame.Call(d3d::SetStreamSource, kDevice, 0, AddressOf(frame.base, &vertices), 0, sizeof(MeshVertex));
  frame.Call(d3d::DrawVertices, kDevice, kQuads, 0, static_cast<uint32_t>(4 * std::size(kLimbs)));
}

void DrawColumns(Frame& frame, size_t cell, uint32_t base_vertex, uint32_t first_index) {
  PlaceInCell(frame, cell);
  // Draws up to the last index: from 12 on, 12 are left, which are columns 2 and 3.
  frame.Call(d3d::DrawIndexedVertices, kDevice, kTriangles, base_vertex, first_index, kColumnIndices - first_index);
}

void Draw(Frame& frame) {
  NameCells(frame, {"32-BIT INDICES", "BASE VERTEX", "FIRST INDEX", "TWO STREAMS", "BONES"});
  SetStates(frame, Blend::kNone, Depth::kOff);
  // Fills the half of cell 2 that its mesh leaves open. The Pen also sets the shaders, the
  // brightness and the white texture that the first three meshes are drawn with.
  Pen(frame).Rectangle(PictureArea(2), kBlue);
  const d3d::Buffer& vertices =
      UseBuffer(frame, BufferId::kColumns, 2 * kColumnVertices * sizeof(MeshVertex), 0, WriteColumns);
  const d3d::Buffer& indices = UseBuffer(frame, BufferId::kIndices, kColumnIndices * 4, 4, WriteIndices);
  const d3d::Buffer& colours = UseBuffer(frame, BufferId::kColours, kColumnVertices * 4, 0, WriteColours);
  const auto set_stream = [&](uint32_t stream, const d3d::Buffer* buffer, uint32_t stride) {
    frame.Call(d3d::SetStreamSource, kDevice, stream, buffer ? AddressOf(frame.base, buffer) : 0, 0, stride);
  };
  set_stream(0, &vertices, sizeof(MeshVertex));
  frame.Call(d3d::SetIndices, kDevice, AddressOf(frame.base, &indices));
  DrawColumns(frame, 0, 0, 0);
  DrawColumns(frame, 1, kColumnVertices, 0);
  DrawColumns(frame, 2, 0, kColumnIndices / 2);

  constexpr uint32_t kThreeFloats = 57, kTwoFloats = 37, kFourBytes = 6;
  // Offsets count in words, so 3 lies behind the three floats of the position. The colour comes
  // from stream 1; the one inside MeshVertex is stepped over by the stride.
  const d3d::VertexDeclaration& declaration =
      UseDeclaration(frame, 0, {{0, 0, kThreeFloats}, {0, 3, kTwoFloats}, {1, 0, kFourBytes}});
  SetShaders(frame, ShaderId::kStreamsVertex, ShaderId::kMeshPixel);
  frame.Call(d3d::SetVertexDeclaration, kDevice, AddressOf(frame.base, &declaration));
  set_stream(1, &colours, 4);
  DrawColumns(frame, 3, 0, 0);
  set_stream(1, nullptr, 0);
  frame.Call(d3d::SetIndices, kDevice, 0);

  DrawFigure(frame, 4);
  set_stream(0, nullptr, 0);

  ExpectColours(frame, 0, {kRed, kGreen, kBlue, kSand});
  ExpectColours(frame, 1, {kSand, kBlue, kGreen, kRed});
  // Two quarters of the blue rectangle, then columns 2 and 3 of the mesh.
  ExpectColours(frame, 2, {kBlue, kBlue, kBlue, kSand});
  ExpectColours(frame, 3, {kSand, kBlue, kGreen, kRed});
  ExpectColours(frame, 4, {kRed, kGreen, kBlue, kSand});
}

}  // namespace

const Page kMeshesPage = {"MESHES", Draw};

}  // namespace title::gallery
