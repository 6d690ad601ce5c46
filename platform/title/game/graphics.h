// What the title draws with: its targets, textures, shaders and states, made once at the start.
#pragma once

#include "platform/title/direct3d/commands.h"
#include "platform/title/game/views.h"
#include "platform/title/guest/memory_map.h"
#include "platform/title/resources.h"

namespace title {

constexpr uint32_t kScreenWidth = 1280, kScreenHeight = 720;

struct Colour {
  float red = 1, green = 1, blue = 1, alpha = 1;
  uint32_t Packed() const {
    const auto byte = [](float value) {
      return static_cast<uint32_t>((value < 0 ? 0 : value > 1 ? 1 : value) * 255 + 0.5f);
    };
    return byte(alpha) << 24 | byte(red) << 16 | byte(green) << 8 | byte(blue);
  }
};

struct SpriteVertex {
  F32 x, y, u, v;
  U32 colour;
};
struct MeshVertex {
  F32 x, y, z, u, v;
  U32 colour;
};

struct Graphics {
  d3d::Surface colour, depth;
  d3d::Texture scene;     // the finished 3D picture, before what lies over it
  d3d::Texture previous;  // the one before it
  d3d::Texture front_buffers[2];
  d3d::Texture depth_copy, depth_as_colour;  // the same memory, seen in two ways
  d3d::Texture textures[static_cast<size_t>(TextureId::kCount)];
  d3d::Shader shaders[static_cast<size_t>(ShaderId::kCount)];
  d3d::Texture views[5];     // the gallery's, of one texture
  d3d::Buffer lost_indices;  // the gallery's, of a draw that can't be done
  d3d::VertexDeclaration sprite_vertices, mesh_vertices;
  View screen_view;      // of flat pictures
  F32 constants[16][4];  // on their way to the device
  U32 picture;           // which front buffer comes next
};

inline Graphics& GraphicsOf(uint8_t* base) { return At<Graphics>(base, kGraphics); }

void CreateGraphics(Frame& frame);
// A buffer of `size` bytes in physical memory. `index_size` is 0 for vertices.
void CreateBuffer(Frame& frame, d3d::Buffer& buffer, uint32_t size, uint32_t index_size);
uint32_t AllocatePhysical(Frame& frame, uint32_t size);

// A surface in the GPU's own memory.
enum class Samples : uint32_t { kOne, kTwo, kFour };
struct SurfaceShape {
  uint32_t width, height;
  uint32_t first_tile;  // of 2048; a tile has 80 x 16 samples of 32 bits
  uint32_t format = 0;  // of colours or depths
  Samples samples = Samples::kOne;
};
void SetUpSurface(d3d::Surface& surface, const SurfaceShape& shape);

// A texture to resolve surfaces into.
enum TexelFormat : uint32_t {
  kBytes = 6,
  kBytesRedFirst = kBytes | 0x100,
  kDepthTexels = 22,
  kTwoHalves = 31,
  kFourHalves = 32,
  kOneFloat = 36
};
struct TargetShape {
  uint32_t width, height;
  TexelFormat format = kBytes;
  uint32_t slices = 1;
};
void CreateTarget(Frame& frame, d3d::Texture& texture, const TargetShape& shape);

struct PixelArea {
  uint32_t x, y, width, height;
};
struct DepthRange {
  float nearest = 0, farthest = 1;
};
// All of the surfaces. One of them may be null.
void DrawInto(Frame& frame, const d3d::Surface* colour, const d3d::Surface* depth, const DepthRange& range = {});
void SetViewport(Frame& frame, const PixelArea& area, const DepthRange& range = {});
void SetScissor(Frame& frame, const PixelArea& area);

enum class Blend { kNone, kAlpha, kAdd };
enum class Depth { kOff, kTest, kTestAndWrite };
void SetStates(Frame& frame, Blend blend, Depth depth);
void SetShaders(Frame& frame, ShaderId vertex, ShaderId pixel);
void SetTextureOf(Frame& frame, uint32_t sampler, const d3d::Texture& texture);
inline void SetTexture(Frame& frame, uint32_t sampler, TextureId id) {
  SetTextureOf(frame, sampler, GraphicsOf(frame.base).textures[static_cast<size_t>(id)]);
}
void SetVertexConstant(Frame& frame, uint32_t first, std::initializer_list<std::array<float, 4>> rows);
void SetPixelConstant(Frame& frame, uint32_t first, std::initializer_list<std::array<float, 4>> rows);
void SetMatrix(Frame& frame, const Matrix& matrix);  // constants 0 to 3 of the vertex shader
void ClearScreen(Frame& frame, Colour colour);

void BeginPicture(Frame& frame);
void ShowPicture(Frame& frame);

}  // namespace title
