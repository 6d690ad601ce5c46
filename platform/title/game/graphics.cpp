#include "platform/title/game/graphics.h"

#include <algorithm>

#include "platform/title/counters.h"
#include "platform/title/guest/kernel.h"

namespace title {
namespace {

constexpr uint32_t kDepthBase = 720;  // in tiles of the GPU's memory: behind the colours
constexpr uint32_t kFormat8888 = 6;

// Words of a texture's fetch constant for a picture that the GPU has resolved.
void CreateTarget(Frame& frame, d3d::Texture& texture) {
  constexpr uint32_t kTexture = 2, kClampToEdge = 2u << 10 | 2u << 13, kTiled = 1u << 31;
  constexpr uint32_t kReverseWords = 2u << 6, kBgra = (2u | 1u << 3 | 0u << 6 | 3u << 9) << 1;
  constexpr uint32_t kLinear = 1u << 19 | 1u << 21, kTwoDimensions = 1u << 9;
  texture.size = kScreenWidth * (kScreenHeight + 16) * 4;  // whole tiles
  const uint32_t address = AllocatePhysical(frame, texture.size);
  const uint32_t words[] = {kTexture | kClampToEdge | kScreenWidth / 32 << 22 | kTiled,
                            d3d::Physical(address) | kFormat8888 | kReverseWords,
                            (kScreenWidth - 1) | (kScreenHeight - 1) << 13,
                            kBgra | kLinear,
                            0,
                            kTwoDimensions};
  std::copy(std::begin(words), std::end(words), texture.fetch.words);
}

void CreateSurface(d3d::Surface& surface, uint32_t base_tile) {
  surface.info = kScreenWidth;
  surface.target_info = base_tile;
  surface.size = (kScreenWidth - 1) << 18 | (kScreenHeight - 1) << 3;
}

void LoadTextures(Frame& frame) {
  const TextureRecord* records = &At<TextureRecord>(frame.base, kTextures);
  for (size_t i = 0; i < static_cast<size_t>(TextureId::kCount); ++i) {
    d3d::Texture& texture = GraphicsOf(frame.base).textures[i];
    texture.size = records[i].size;
    std::copy(std::begin(records[i].fetch), std::end(records[i].fetch), texture.fetch.words);
    const uint32_t address = AllocatePhysical(frame, texture.size);
    std::memcpy(guest::At(frame.base, address), guest::At(frame.base, kTextures + records[i].offset), texture.size);
    texture.fetch.words[1] |= d3d::Physical(address);
    if (records[i].mips) texture.fetch.words[5] |= d3d::Physical(address + records[i].mips);
  }
}

// Finds each shader in the archive and puts its microcode where the GPU reads it, with room for linked copies.
void LoadShaders(Frame& frame) {
  for (uint32_t address = kShaders; address + sizeof(ShaderContainer) <= kShadersEnd; address += 16) {
    const ShaderContainer& container = At<ShaderContainer>(frame.base, address);
    if (container.kind != kVertexShaderContainer && container.kind != kPixelShaderContainer) continue;
    for (size_t i = 0; i < std::size(kShaderNames); ++i) {
      if (kShaderNames[i] != container.name) continue;
      d3d::Shader& shader = GraphicsOf(frame.base).shaders[i];
      shader.is_pixel = container.kind == kPixelShaderContainer;
      shader.size = container.length / 4;
      shader.registers = std::max<uint32_t>(container.registers, 1);
      const uint32_t copies = shader.is_pixel ? 1 : 1 + d3d::kShaderVariants;
      shader.microcode = AllocatePhysical(frame, container.length * copies);
      std::memcpy(guest::At(frame.base, shader.microcode), guest::At(frame.base, address + container.offset),
                  container.length);
    }
  }
}

void Declare(d3d::VertexDeclaration& declaration, std::initializer_list<uint32_t> formats) {
  constexpr uint32_t kTwoFloats = 37, kThreeFloats = 57;
  uint32_t offset = 0;
  for (const uint32_t format : formats) {
    d3d::VertexElement& element = declaration.elements[declaration.count];
    element.offset = offset;
    element.format = format;
    offset += format == kThreeFloats ? 3 : format == kTwoFloats ? 2 : 1;
    declaration.count += 1;
  }
}

void SetInitialRegisters(d3d::Device& device) {
  constexpr uint32_t kOne = 0x3F800000;
  const std::pair<uint32_t, uint32_t> registers[] = {
      {0x200F, 8192 | 8192 << 16},  // the screen's scissor
      {0x2100, 0xFFFFFF},
      {0x2103, 0xFFFF},         // indices: the largest one, the one that restarts
      {0x2104, 0xF},            // colours written
      {0x2202, 7},              // alpha test: always passes
      {0x2204, 1u << 19},       // depth from 0 to 1
      {0x2206, 0x43F},          // the viewport counts, positions have their w
      {0x2280, 48 | 48 << 16},  // points: 6 pixels, in eighths
      {0x2281, 0xFFFFu << 16},  // their smallest and largest size
      {0x2302, 1},              // pixels have their centres in the middle
      {0x2303, kOne},
      {0x2304, kOne},
      {0x2305, kOne},
      {0x2306, kOne},  // no guard band
      {0x2307, 0xFF000},
      {0x2308, 0xFF100},     // float constants of the two kinds of shaders
      {0x2312, 0xFFFFFFFF},  // samples written
  };
  for (const auto& [number, value] : registers) d3d::SetRegister(device, number, value);
}

}  // namespace

uint32_t AllocatePhysical(Frame& frame, uint32_t size) {
  return frame.Call(kernel::MmAllocatePhysicalMemoryEx, 0, size, 0x404, 0, 0xFFFFFFFF, 0x1000);
}

void CreateBuffer(Frame& frame, d3d::Buffer& buffer, uint32_t size, uint32_t index_size) {
  buffer.address = AllocatePhysical(frame, size);
  buffer.size = size;
  buffer.index_size = index_size;
}

void CreateGraphics(Frame& frame) {
  Graphics& graphics = GraphicsOf(frame.base);
  frame.Call(d3d::CreateDevice, kDevice);
  SetInitialRegisters(At<d3d::Device>(frame.base, kDevice));
  CreateSurface(graphics.colour, 0);
  CreateSurface(graphics.depth, kDepthBase);
  for (d3d::Texture* target : {&graphics.scene, &graphics.previous, &graphics.front_buffers[0],
                               &graphics.front_buffers[1], &graphics.depth_as_colour}) {
    CreateTarget(frame, *target);
  }
  constexpr uint32_t kDepthFormat = 22;
  graphics.depth_copy = graphics.depth_as_colour;
  graphics.depth_copy.fetch.words[1] = (graphics.depth_copy.fetch.words[1] & ~0x3Fu) | kDepthFormat;
  LoadTextures(frame);
  LoadShaders(frame);
  constexpr uint32_t kTwoFloats = 37, kThreeFloats = 57, kBytes = 6;
  Declare(graphics.sprite_vertices, {kTwoFloats, kTwoFloats, kBytes});
  Declare(graphics.mesh_vertices, {kThreeFloats, kTwoFloats, kBytes});
  frame.Call(d3d::SetShaderGPRAllocation, kDevice, 0, 64, 64);
}

void SetStates(Frame& frame, Blend blend, Depth depth) {
  constexpr uint32_t kOne = 1, kSourceAlpha = 6, kInverseSourceAlpha = 7;
  const auto equation = [](uint32_t source, uint32_t destination) {
    return source | destination << 8 | source << 16 | destination << 24;
  };
  d3d::Device& device = At<d3d::Device>(frame.base, kDevice);
  d3d::SetRegister(device, 0x2201,
                   blend == Blend::kAlpha ? equation(kSourceAlpha, kInverseSourceAlpha)
                   : blend == Blend::kAdd ? equation(kSourceAlpha, kOne)
                                          : equation(kOne, 0));
  constexpr uint32_t kTest = 2, kWrite = 4, kLessOrEqual = 3u << 4;
  d3d::SetRegister(device, 0x2200,
                   depth == Depth::kOff    ? 0
                   : depth == Depth::kTest ? kTest | kLessOrEqual
                                           : kTest | kWrite | kLessOrEqual);
}

void SetShaders(Frame& frame, ShaderId vertex, ShaderId pixel) {
  Graphics& graphics = GraphicsOf(frame.base);
  const auto address = [&](ShaderId id) { return AddressOf(frame.base, &graphics.shaders[static_cast<size_t>(id)]); };
  frame.Call(d3d::SetVertexShader, kDevice, address(vertex));
  frame.Call(d3d::SetPixelShader, kDevice, address(pixel));
  const auto& declaration = vertex == ShaderId::kMeshVertex ? graphics.mesh_vertices : graphics.sprite_vertices;
  frame.Call(d3d::SetVertexDeclaration, kDevice, AddressOf(frame.base, &declaration));
}

void SetTextureOf(Frame& frame, uint32_t sampler, const d3d::Texture& texture) {
  frame.Call(d3d::SetTexture, kDevice, sampler, AddressOf(frame.base, &texture));
}

namespace {
void SetConstants(Frame& frame, PPCFunc& setter, uint32_t first, std::initializer_list<std::array<float, 4>> rows) {
  auto& constants = GraphicsOf(frame.base).constants;
  size_t count = 0;
  for (const auto& row : rows) std::copy(row.begin(), row.end(), constants[count++]);
  frame.Call(setter, kDevice, first, AddressOf(frame.base, constants), static_cast<uint32_t>(count));
}
}  // namespace

void SetVertexConstant(Frame& frame, uint32_t first, std::initializer_list<std::array<float, 4>> rows) {
  SetConstants(frame, d3d::SetVertexShaderConstantF, first, rows);
}

void SetPixelConstant(Frame& frame, uint32_t first, std::initializer_list<std::array<float, 4>> rows) {
  SetConstants(frame, d3d::SetPixelShaderConstantF, first, rows);
}

void SetMatrix(Frame& frame, const Matrix& matrix) {
  SetVertexConstant(frame, 0, {matrix.rows[0], matrix.rows[1], matrix.rows[2], matrix.rows[3]});
}

void ClearScreen(Frame& frame, Colour colour) {
  constexpr uint32_t kColour = 1, kDepthAndStencil = 0x30;
  frame.Call(d3d::Clear, kDevice, 0, 0, kColour | kDepthAndStencil, colour.Packed(), 1.0, 0);
}

void BeginPicture(Frame& frame) {
  const Graphics& graphics = GraphicsOf(frame.base);
  frame.Call(d3d::SetRenderTarget, kDevice, 0, AddressOf(frame.base, &graphics.colour));
  frame.Call(d3d::SetDepthStencilSurface, kDevice, AddressOf(frame.base, &graphics.depth));
  struct Areas {
    U32 x, y, width, height;
    F32 near_z, far_z;
    I32 left, top, right, bottom;
  };
  Frame inner(frame.context, frame.base, sizeof(Areas));
  Areas& areas = inner.LocalAs<Areas>();
  areas.x = areas.y = 0;
  areas.near_z = 0;
  areas.far_z = 1;
  areas.left = areas.top = 0;
  areas.width = kScreenWidth;
  areas.height = kScreenHeight;
  areas.right = kScreenWidth;
  areas.bottom = kScreenHeight;
  inner.Call(d3d::SetViewport, kDevice, AddressOf(frame.base, &areas));
  inner.Call(d3d::SetScissorRect, kDevice, AddressOf(frame.base, &areas.left));
}

void ShowPicture(Frame& frame) {
  Graphics& graphics = GraphicsOf(frame.base);
  const uint32_t front_buffer = AddressOf(frame.base, &graphics.front_buffers[graphics.picture & 1]);
  graphics.picture += 1;
  frame.Call(d3d::Resolve, kDevice, 0, 0, front_buffer, 0, 0, 0, 0, 0.0);
  frame.Call(d3d::Present, kDevice, front_buffer);
  CountersOf(frame.base).frames += 1;
}

}  // namespace title
