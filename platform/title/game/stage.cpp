/*
 * Builds the stage's geometry once and then draws pictures from it. CreateStage fills the vertex
 * and index buffers and sets up the motion, vocals and effects that live in the same Stage record
 * in guest memory, so it has to run before DrawStage. DrawStage asks the effects whether a new
 * picture is due. If so, DrawScene draws the solid things first and the added lights after them,
 * and the result is resolved into the graphics' scene texture. The effects at the end of DrawStage
 * run whether or not the picture is new.
 */
#include "platform/title/game/stage.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "platform/title/game/game.h"
#include "platform/title/game/graphics.h"

using namespace title;

namespace {

constexpr uint32_t kTriangles = 4, kQuads = 13;

// Meshes share one vertex and one index buffer.
struct Mesh {
  uint32_t first_vertex, first_index, index_count;
};
// Each mesh begins where the one before it ends: the box's 24 vertices from 4 on end at 28, where
// the gem begins, and its 36 indices from 6 on end at 42. The numbers have to follow the order and
// counts in WriteVertices and WriteIndices. The totals, 34 + 4 and 66 + 6, give the buffers their
// sizes.
constexpr Mesh kFloor = {0, 0, 6}, kBox = {4, 6, 36}, kGemBody = {28, 42, 24}, kBeam = {34, 66, 6};
constexpr uint32_t kVertexCount = 38, kIndexCount = 72;

// Moves the caller's pointer on by one vertex, so the order of the calls decides each vertex's
// number.
void WriteVertex(MeshVertex*& vertex, Vector place, float u, float v, float light, float alpha = 1) {
  vertex->x = place.x;
  vertex->y = place.y;
  vertex->z = place.z;
  vertex->u = u;
  vertex->v = v;
  vertex->colour = Colour{light, light, light, alpha}.Packed();
  ++vertex;
}

void WriteVertices(MeshVertex* vertex) {
  for (const int corner : {0, 1, 2, 3}) {  // the floor, 24 by 24
    // Bit 0 of a corner picks the side in x and bit 1 the side in z, the numbering that the quads
    // of WriteIndices rely on.
    const float x = corner & 1 ? 12.0f : -12.0f, z = corner & 2 ? 16.0f : -8.0f;
    WriteVertex(vertex, {x, 0, z}, x / 8, z / 8, 1);
  }
  constexpr float kFaceLight[] = {0.55f, 0.75f, 0.5f, 1.0f, 0.85f, 0.65f};
  for (int face = 0; face < 6; ++face) {  // a box of one unit, standing on the floor
    // Faces 0 and 1 lie across x, 2 and 3 across y, 4 and 5 across z, the odd one on the positive
    // side. Face 3 is thus the top: its y of 0.5 is lifted to 1 below, and it gets the full light
    // of 1.0.
    const int axis = face / 2;
    for (const int corner : {0, 1, 2, 3}) {
      float place[3];
      place[axis] = face & 1 ? 0.5f : -0.5f;
      place[(axis + 1) % 3] = corner & 1 ? 0.5f : -0.5f;
      place[(axis + 2) % 3] = corner & 2 ? 0.5f : -0.5f;
      WriteVertex(vertex, {place[0], place[1] + 0.5f, place[2]}, corner & 1 ? 1.0f : 0.0f, corner & 2 ? 1.0f : 0.0f,
                  kFaceLight[face]);
    }
  }
  // The two tips come first, then the four points of the ring in their order around it;
  // WriteIndices joins neighbours by that order.
  const Vector points[] = {{0, 1, 0}, {0, -1, 0}, {0.6f, 0, 0}, {0, 0, 0.6f}, {-0.6f, 0, 0}, {0, 0, -0.6f}};
  for (size_t i = 0; i < std::size(points); ++i) {  // a gem with eight faces
    WriteVertex(vertex, points[i], 0.5f, 0.5f, 0.45f + 0.11f * static_cast<float>(i));
  }
  for (const int corner : {0, 1, 2, 3}) {  // a beam that widens downwards
    // Corners 2 and 3 are the narrow upper end, 0.3 wide at height 9 with alpha 0.6; corners 0 and
    // 1 are 3.2 wide on the floor with alpha 0.15.
    const float x = (corner & 1 ? 1.0f : -1.0f) * (corner & 2 ? 0.15f : 1.6f);
    WriteVertex(vertex, {x, corner & 2 ? 9.0f : 0.0f, 0}, corner & 1 ? 1.0f : 0.0f, 0.5f, 1, corner & 2 ? 0.6f : 0.15f);
  }
}

void WriteIndices(U16* index) {
  const auto quad = [&](uint16_t first) {
    // Two triangles share the diagonal from corner 1 to corner 2. The numbers count from the
    // mesh's own first vertex, so the box's second face, with first at 4, gives 4 6 5 and 5 6 7.
    for (const int corner : {0, 2, 1, 1, 2, 3}) *index++ = static_cast<uint16_t>(first + corner);
  };
  quad(0);
  for (uint16_t face = 0; face < 6; ++face) quad(static_cast<uint16_t>(4 * face));
  for (uint16_t side = 0; side < 4; ++side) {
    // The last side wraps round: side 3 joins points 5 and 2. The lower triangle takes the two in
    // reverse, which keeps its winding the same as the upper one's when seen from outside.
    const uint16_t a = static_cast<uint16_t>(2 + side), b = static_cast<uint16_t>(2 + (side + 1) % 4);
    for (const uint16_t corner : {uint16_t{0}, a, b, uint16_t{1}, b, a}) *index++ = corner;
  }
  quad(0);
}

void DrawMesh(Frame& frame, const Mesh& mesh, const Matrix& camera, const Matrix& place, Colour colour) {
  // The mesh is placed on the stage first and then seen by the camera; swapping the factors would
  // change the picture.
  SetMatrix(frame, camera * place);
  SetVertexConstant(frame, 4, {{colour.red, colour.green, colour.blue, colour.alpha}});
  frame.Call(d3d::DrawIndexedVertices, kDevice, kTriangles, mesh.first_vertex, mesh.first_index, mesh.index_count);
}

// The stage is built in units of its own. In those of the game's world, by which renderers measure their effects, each
// is so long.
constexpr float kUnit = 24;

Matrix Camera(Frame& frame, float time) {
  const float turn = 0.45f * std::sin(time * 0.00035f);
  // The eye swings on a circle of radius 13 around the point it looks at, at x 0 and z 5, by up to
  // 0.45 radians to each side. With no turn it stands at z -8.
  const Vector eye = {13 * std::sin(turn), 3.4f + 0.8f * std::sin(time * 0.0005f), 5 - 13 * std::cos(turn)};
  // The rightmost matrix applies first and scales stage units to world units, so the eye, the
  // direction and both clipping distances must be in world units too: near is 12 and far is 2400.
  return Projection(frame, StageOf(frame.base).view, 50, 0.5f * kUnit, 100 * kUnit) *
         LookFrom(eye * kUnit, (Vector{0, 2.2f, 5} - eye) * kUnit, {0, 1, 0}) * Placed({}, {kUnit, kUnit, kUnit}, 0);
}

void DrawSparks(Frame& frame, const Matrix& camera) {
  uint8_t* const base = frame.base;
  Stage& stage = StageOf(base);
  // The counter goes up after a picture is drawn, so its lowest bit picks the other buffer for the
  // next one.
  const uint32_t buffer = AddressOf(base, &stage.spark_vertices[CountersOf(base).stage_pictures & 1]);
  MeshVertex* vertex = &At<MeshVertex>(base, frame.Call(d3d::VertexBufferLock, buffer, 0, 0, 0, 0));
  for (const auto& spark : stage.motion.sparks.drawn) {
    // Quads take their corners in order around the edge, hence 3 before 2, unlike the triangle
    // meshes.
    for (const int corner : {0, 1, 3, 2}) {
      const float x = spark[0] + (corner & 1 ? 0.10f : -0.10f), y = spark[1] + (corner & 2 ? 0.10f : -0.10f);
      WriteVertex(vertex, {x, y, spark[2]}, corner & 1 ? 1.0f : 0.0f, corner & 2 ? 1.0f : 0.0f, 1);
    }
  }
  frame.Call(d3d::VertexBufferUnlock, buffer);
  SetTexture(frame, 0, TextureId::kGlow);
  SetMatrix(frame, camera);
  SetVertexConstant(frame, 4, {{1, 0.7f, 0.25f, 1}});
  frame.Call(d3d::SetStreamSource, kDevice, 0, buffer, 0, sizeof(MeshVertex));
  frame.Call(d3d::DrawVertices, kDevice, kQuads, 0, 4 * kSparks);
  frame.Call(d3d::SetStreamSource, kDevice, 0, 0, 0, 0);
}

// How much of the trophy was seen, some frames later.
void ReadQuery(Frame& frame) {
  Stage& stage = StageOf(frame.base);
  Frame inner(frame.context, frame.base, 16);
  // A result other than 0 means that there is no count to read yet. The query then stays marked as
  // running and is asked again with the next picture.
  if (!stage.query_runs || inner.Call(d3d::QueryGetData, AddressOf(frame.base, &stage.query), inner.Local(), 4, 0) != 0)
    return;
  CountersOf(frame.base).samples_seen = static_cast<uint32_t>(inner.LocalAs<U32>());
  stage.query_runs = 0;
}

void DrawScene(Frame& frame, float time, float light) {
  uint8_t* const base = frame.base;
  Stage& stage = StageOf(base);
  const Matrix camera = Camera(frame, time);
  ClearScreen(frame, {0.03f * light, 0.02f * light, 0.07f * light});
  frame.Call(d3d::SetStreamSource, kDevice, 0, AddressOf(base, &stage.vertices), 0, sizeof(MeshVertex));
  frame.Call(d3d::SetIndices, kDevice, AddressOf(base, &stage.indices));

  SetShaders(frame, ShaderId::kMeshVertex, ShaderId::kFloorPixel);
  SetStates(frame, Blend::kNone, Depth::kTestAndWrite);
  SetTexture(frame, 0, TextureId::kFloor);
  const Follower& follower = stage.motion.follower;
  SetPixelConstant(frame, 0,
                   {{follower.place[0] / 8, 0.55f, 9, 0},
                    {0, 0, 0, 0},
                    {0.9f * follower.light, 0.75f * follower.light, 0.5f * follower.light, 0}});
  DrawMesh(frame, kFloor, camera, Placed({}, {1, 1, 1}, 0), {light, light, light});

  SetShaders(frame, ShaderId::kMeshVertex, ShaderId::kMeshPixel);
  // Falls from 1 to 0 in the first half of each 500 milliseconds and rests in the second: 0.5 at
  // 125, 0 from 250 on. The boxes stand on the floor, so the speakers grow upwards only.
  const float beat = std::max(0.0f, 1 - std::fmod(time, 500.0f) / 250);
  for (const float side : {-1.0f, 1.0f}) {  // speakers that move with the beat
    DrawMesh(frame, kBox, camera, Placed({side * 6, 0, 8}, {2.4f, 4 + 0.12f * beat, 2}, side * 0.4f),
             {0.5f * light, 0.45f * light, 0.6f * light});
    DrawMesh(frame, kBox, camera, Placed({side * 8.6f, 0, 9.5f}, {2, 2.6f + 0.2f * beat, 2}, side * 0.6f),
             {0.6f * light, 0.35f * light, 0.4f * light});
  }
  SetTexture(frame, 0, TextureId::kWhite);
  ReadQuery(frame);
  // A query still waiting for its answer must not be issued again, so this picture's trophy then
  // goes uncounted. Otherwise 2 begins the count and 1 ends it, with just the trophy drawn between
  // them.
  const bool asks = !stage.query_runs;
  if (asks) frame.Call(d3d::QueryIssue, AddressOf(base, &stage.query), 2);
  DrawMesh(frame, kGemBody, camera,
           Placed({0, 2.6f + 0.3f * std::sin(time * 0.002f), 6}, {1.5f, 1.5f, 1.5f}, time * 0.0012f),
           {1.0f * light, 0.72f * light, 0.22f * light});
  if (asks) frame.Call(d3d::QueryIssue, AddressOf(base, &stage.query), 1);
  stage.query_runs = 1;

  SetShaders(frame, ShaderId::kMeshVertex, ShaderId::kBeamPixel);
  // The lights test depth without writing it: solid things in front hide them, but they don't hide
  // one another. This needs the floor, speakers and trophy to be in the depth buffer already.
  SetStates(frame, Blend::kAdd, Depth::kTest);
  SetTexture(frame, 0, TextureId::kGlow);
  constexpr Colour kBeamColours[] = {{0.3f, 0.4f, 1}, {1, 0.3f, 0.4f}, {0.4f, 1, 0.5f}};
  for (size_t i = 0; i < std::size(kBeamColours); ++i) {
    // The beams hang around x -4, 0 and 4 and sway by 1.5, each 2 radians ahead of the one before,
    // so they don't move in step.
    const float x = 4 * (static_cast<float>(i) - 1) + 1.5f * std::sin(time * 0.0009f + static_cast<float>(2 * i));
    const Colour& colour = kBeamColours[i];
    DrawMesh(frame, kBeam, camera, Placed({x, 0, 9}, {1, 1, 1}, 0),
             {colour.red * light, colour.green * light, colour.blue * light});
  }
  DrawSparks(frame, camera);
  frame.Call(d3d::SetIndices, kDevice, 0);
}

}  // namespace

GUEST_FUNCTION(823EA900) {
  Frame frame(context, base);
  frame.CallFrom(0x823EA944, d3d::Resolve, kDevice, 0, 0, AddressOf(base, &GraphicsOf(base).scene), 0, 0, 0, 0, 0.0);
}

void title::CreateStage(Frame& frame) {
  uint8_t* const base = frame.base;
  Stage& stage = StageOf(base);
  CreateBuffer(frame, stage.vertices, kVertexCount * sizeof(MeshVertex), 0);
  CreateBuffer(frame, stage.indices, kIndexCount * 2, 2);
  for (d3d::Buffer& buffer : stage.spark_vertices) CreateBuffer(frame, buffer, 4 * kSparks * sizeof(MeshVertex), 0);
  const uint32_t vertices = AddressOf(base, &stage.vertices), indices = AddressOf(base, &stage.indices);
  WriteVertices(&At<MeshVertex>(base, frame.Call(d3d::VertexBufferLock, vertices, 0, 0, 0, 0)));
  WriteIndices(&At<U16>(base, frame.Call(d3d::IndexBufferLock, indices, 0, 0, 0, 0)));
  frame.Call(d3d::VertexBufferUnlock, vertices);
  frame.Call(d3d::IndexBufferUnlock, indices);
  stage.query.device = kDevice;
  stage.query.result = d3d::Physical(AllocatePhysical(frame, 0x1000));
  CreateMotion(frame, stage.motion);
  CreateVocals(frame, stage.vocals);
  ChooseLook(base, stage.effects, 0);
}

void title::DrawStage(Frame& frame, float time, float light) {
  uint8_t* const base = frame.base;
  Stage& stage = StageOf(base);
  frame.Call(sub_8260D008, AddressOf(base, &stage.panel));
  // The call stands first so that it is made on every frame, even before the first picture.
  // Without drawn_once, the effects could start on a scene texture that was never filled.
  if (frame.Call(sub_8241BFC0, AddressOf(base, &stage.effects)) || !stage.drawn_once) {
    DrawScene(frame, time, light);
    frame.Call(sub_823EA900);
    stage.drawn_once = 1;
    CountersOf(base).stage_pictures += 1;
  }
  frame.Call(sub_82496E38, AddressOf(base, &stage.effects.depth_of_field));
  frame.Call(sub_82444588, AddressOf(base, &stage.effects.look.settings));
}
