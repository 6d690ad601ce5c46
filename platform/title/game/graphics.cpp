/*
 * Creates what the game draws with and wraps the calls that draws are made of. CreateGraphics runs
 * first: it makes the device, then fills the Graphics record in guest memory with surfaces,
 * targets, textures and shaders. The other functions hand addresses from that record to the
 * guest's graphics library, or write registers in its device directly. A picture goes from
 * BeginPicture through states, shaders, constants and draws to ShowPicture, which copies it into
 * one of two front buffers and presents that. States stay until something sets them again.
 */
#include "platform/title/game/graphics.h"

#include <algorithm>

#include "platform/title/counters.h"
#include "platform/title/guest/kernel.h"

namespace title {
namespace {

constexpr uint32_t kDepthBase = 720;  // in tiles of the GPU's memory: behind the colours

// The formats that pictures are resolved into, with their texels' size, byte order and components.
struct TargetFormat {
  // In the swizzle 0 to 3 name a component, 4 is zero and 5 is one. A format with one component
  // repeats it as red, green and blue and reads alpha as one.
  uint32_t number, bytes, byte_order, swizzle[4];
};
constexpr TargetFormat kTargetFormats[] = {
    {kBytes, 4, 2, {2, 1, 0, 3}},  // blue first
    {kBytesRedFirst, 4, 2, {0, 1, 2, 3}}, {kDepthTexels, 4, 2, {0, 0, 0, 5}}, {kTwoHalves, 4, 1, {0, 1, 4, 5}},
    {kFourHalves, 8, 1, {0, 1, 2, 3}},    {kOneFloat, 4, 2, {0, 0, 0, 5}},
};

// Works for any unit above zero, not just powers of two: 200 in units of 80 becomes 240, and 240
// stays.
uint32_t RoundUp(uint32_t value, uint32_t unit) { return (value + unit - 1) / unit * unit; }

// Record i belongs to the TextureId with value i, so the records and the enumeration must keep the
// same order.
void LoadTextures(Frame& frame) {
  const TextureRecord* records = &At<TextureRecord>(frame.base, kTextures);
  for (size_t i = 0; i < static_cast<size_t>(TextureId::kCount); ++i) {
    d3d::Texture& texture = GraphicsOf(frame.base).textures[i];
    texture.size = records[i].size;
    std::copy(std::begin(records[i].fetch), std::end(records[i].fetch), texture.fetch.words);
    const uint32_t address = AllocatePhysical(frame, texture.size);
    std::memcpy(guest::At(frame.base, address), guest::At(frame.base, kTextures + records[i].offset), texture.size);
    // The address is joined to bits that the record's word already holds. This needs a
    // page-aligned address, whose low bits are zero; word 5 gets the smaller levels' address in
    // the same way, if there are any.
    texture.fetch.words[1] |= d3d::Physical(address);
    if (records[i].mips) texture.fetch.words[5] |= d3d::Physical(address + records[i].mips);
  }
}

// Finds each shader in the archive and puts its microcode where the GPU reads it, with room for linked copies.
void LoadShaders(Frame& frame) {
  // Looks at each 16th byte for something shaped like a container, so it also passes over
  // microcode and other data. The bound keeps a whole header within the archive.
  for (uint32_t address = kShaders; address + sizeof(ShaderContainer) <= kShadersEnd; address += 16) {
    const ShaderContainer& container = At<ShaderContainer>(frame.base, address);
    if (container.kind != kVertexShaderContainer && container.kind != kPixelShaderContainer) continue;
    for (size_t i = 0; i < std::size(kShaderNames); ++i) {
      // The kind alone proves little; a known name settles it, and its index is the place of the
      // shader in the record.
      if (kShaderNames[i] != container.name) continue;
      d3d::Shader& shader = GraphicsOf(frame.base).shaders[i];
      shader.is_pixel = container.kind == kPixelShaderContainer;
      // Counted in words of four bytes, while the copy below takes bytes.
      shader.size = container.length / 4;
      shader.registers = std::max<uint32_t>(container.registers, 1);
      // A vertex shader gets room for itself and kShaderVariants more of the same length; only the
      // first is filled here.
      const uint32_t copies = shader.is_pixel ? 1 : 1 + d3d::kShaderVariants;
      shader.microcode = AllocatePhysical(frame, container.length * copies);
      std::memcpy(guest::At(frame.base, shader.microcode), guest::At(frame.base, address + container.offset),
                  container.length);
    }
  }
}

// Appends elements one after another. Offsets count words of four bytes: two floats, two floats
// and packed bytes lie at 0, 2 and 4. It expects a declaration whose count is still 0.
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
  // The bits of 1.0 as a float.
  constexpr uint32_t kOne = 0x3F800000;
  const std::pair<uint32_t, uint32_t> registers[] = {
      {d3d::kScreenScissor, 8192 | 8192 << 16},
      {d3d::kLargestIndex, 0xFFFFFF},
      {d3d::kRestartIndex, 0xFFFF},
      {d3d::kColourMask, 0xF},
      {d3d::kAlphaControl, 7},           // always passes
      {d3d::kClipControl, 1u << 19},     // depth from 0 to 1
      {d3d::kFaceControl, 1u << 16},     // the window's offset moves vertices
      {d3d::kVertexControl, 0x43F},      // the viewport counts, positions have their w
      {d3d::kPointSize, 48 | 48 << 16},  // points: 6 pixels, in eighths
      {d3d::kPointLimits, 0xFFFFu << 16},
      {d3d::kPixelCentre, 1},  // in the middle
      {d3d::kGuardBand, kOne},
      {d3d::kGuardBand + 1, kOne},
      {d3d::kGuardBand + 2, kOne},
      {d3d::kGuardBand + 3, kOne},
      {d3d::kVertexConstantRange, 0xFF000},
      {d3d::kPixelConstantRange, 0xFF100},
      {d3d::kSamplesWritten, 0xFFFFFFFF},
  };
  for (const auto& [number, value] : registers) d3d::SetRegister(device, number, value);
}

}  // namespace

// Allocates the texels and writes the six words by which the GPU finds and reads them. The format
// has to be one of kTargetFormats, as the search has no answer for others.
void CreateTarget(Frame& frame, d3d::Texture& texture, const TargetShape& shape) {
  constexpr uint32_t kTexture = 2, kClampToEdge = 2u << 10 | 2u << 13, kTiled = 1u << 31, kStacked = 1u << 10;
  constexpr uint32_t kLinear = 1u << 19 | 1u << 21, kTwoDimensions = 1u << 9;
  const TargetFormat& format = *std::ranges::find(kTargetFormats, shape.format, &TargetFormat::number);
  // Rows are stored in blocks of 32 texels: a width of 200 takes 224, which goes into its word as
  // 7.
  const uint32_t pitch = RoundUp(shape.width, 32);
  // Each slice fills whole pages. At 200 by 128 with four bytes a texel, a slice takes 224 * 128 *
  // 4 bytes, or 0x1C000.
  texture.size = RoundUp(pitch * RoundUp(shape.height, 32) * format.bytes, 0x1000) * shape.slices;
  uint32_t swizzle = 0;
  // Three bits for each component, red lowest: {2, 1, 0, 3} becomes 0x60A.
  for (uint32_t i = 0; i < 4; ++i) swizzle |= format.swizzle[i] << (3 * i);
  // Sizes are stored less one. The format and byte order share a word with the address, whose low
  // bits are free because it is aligned to 0x1000.
  const uint32_t words[] = {kTexture | kClampToEdge | pitch / 32 << 22 | kTiled,
                            d3d::Physical(AllocatePhysical(frame, texture.size)) | (format.number & 0x3F) |
                                format.byte_order << 6 | (shape.slices > 1 ? kStacked : 0),
                            (shape.width - 1) | (shape.height - 1) << 13 | (shape.slices - 1) << 26,
                            swizzle << 1 | kLinear,
                            0,
                            kTwoDimensions};
  std::copy(std::begin(words), std::end(words), texture.fetch.words);
}

void SetUpSurface(d3d::Surface& surface, const SurfaceShape& shape) {
  constexpr uint32_t kTileWidth = 80;
  const uint32_t across = shape.samples == Samples::kFour ? 2 : 1;
  // The pitch is in pixels, but whole tiles of 80 samples must fill a row. A width of 200 gives
  // 240 with one sample; with four it is 400 samples, which fit exactly, and the pitch stays 200.
  surface.info = RoundUp(shape.width * across, kTileWidth) / across | static_cast<uint32_t>(shape.samples) << 16;
  surface.target_info = shape.first_tile | shape.format << 16;
  surface.size = (shape.width - 1) << 18 | (shape.height - 1) << 3;
}

// The last argument aligns the memory to 0x1000, which the texture words depend on.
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
  // Must follow CreateDevice, as the registers live in the device, and come before the first draw.
  SetInitialRegisters(At<d3d::Device>(frame.base, kDevice));
  SetUpSurface(graphics.colour, {kScreenWidth, kScreenHeight, 0});
  SetUpSurface(graphics.depth, {kScreenWidth, kScreenHeight, kDepthBase});
  for (d3d::Texture* target : {&graphics.scene, &graphics.previous, &graphics.front_buffers[0],
                               &graphics.front_buffers[1], &graphics.depth_as_colour}) {
    CreateTarget(frame, *target, {kScreenWidth, kScreenHeight});
  }
  // The same texels under a second name: the copy keeps the address and replaces only the format
  // in the low six bits. It has to be taken after the loop has created the original.
  graphics.depth_copy = graphics.depth_as_colour;
  graphics.depth_copy.fetch.words[1] = (graphics.depth_copy.fetch.words[1] & ~0x3Fu) | kDepthTexels;
  LoadTextures(frame);
  LoadShaders(frame);
  constexpr uint32_t kTwoFloats = 37, kThreeFloats = 57;
  Declare(graphics.sprite_vertices, {kTwoFloats, kTwoFloats, kBytes});
  Declare(graphics.mesh_vertices, {kThreeFloats, kTwoFloats, kBytes});
  // Splits the GPU's 128 registers evenly between vertex and pixel shaders.
  frame.Call(d3d::SetShaderGPRAllocation, kDevice, 0, 64, 64);
}

// Replaces both registers whole, so a stencil test that shared the depth register is off
// afterwards.
void SetStates(Frame& frame, Blend blend, Depth depth) {
  constexpr uint32_t kOne = 1, kSourceAlpha = 6, kInverseSourceAlpha = 7;
  // Puts the same factors into the low half for colour and the high half for alpha; kAlpha gives
  // 0x07060706.
  const auto equation = [](uint32_t source, uint32_t destination) {
    return source | destination << 8 | source << 16 | destination << 24;
  };
  d3d::Device& device = At<d3d::Device>(frame.base, kDevice);
  d3d::SetRegister(device, d3d::kBlendControl,
                   blend == Blend::kAlpha ? equation(kSourceAlpha, kInverseSourceAlpha)
                   : blend == Blend::kAdd ? equation(kSourceAlpha, kOne)
                                          : equation(kOne, 0));
  constexpr uint32_t kTest = 2, kWrite = 4, kLessOrEqual = 3u << 4;
  d3d::SetRegister(device, d3d::kDepthControl,
                   depth == Depth::kOff    ? 0
                   : depth == Depth::kTest ? kTest | kLessOrEqual
                                           : kTest | kWrite | kLessOrEqual);
}

void SetShaders(Frame& frame, ShaderId vertex, ShaderId pixel) {
  Graphics& graphics = GraphicsOf(frame.base);
  const auto address = [&](ShaderId id) { return AddressOf(frame.base, &graphics.shaders[static_cast<size_t>(id)]); };
  frame.Call(d3d::SetVertexShader, kDevice, address(vertex));
  frame.Call(d3d::SetPixelShader, kDevice, address(pixel));
  // These two take vertices with three floats for the position. The others, those for points
  // included, take the sprites' layout.
  const bool mesh = vertex == ShaderId::kMeshVertex || vertex == ShaderId::kBonesVertex;
  const auto& declaration = mesh ? graphics.mesh_vertices : graphics.sprite_vertices;
  frame.Call(d3d::SetVertexDeclaration, kDevice, AddressOf(frame.base, &declaration));
}

void SetTextureOf(Frame& frame, uint32_t sampler, const d3d::Texture& texture) {
  frame.Call(d3d::SetTexture, kDevice, sampler, AddressOf(frame.base, &texture));
}

namespace {
// Both setters share one buffer in guest memory and refill it from its start, so its content
// counts just for the length of the call. The rows given must fit into it.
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

// Depth becomes 1, the farthest for SetStates' comparison, and the stencil 0.
void ClearScreen(Frame& frame, Colour colour) {
  constexpr uint32_t kColour = 1, kDepthAndStencil = 0x30;
  frame.Call(d3d::Clear, kDevice, 0, 0, kColour | kDepthAndStencil, colour.Packed(), 1.0, 0);
}

// Either surface may be null, but not both, as the size comes from colour or else from depth.
// Viewport and scissor are reset to the whole surface, so callers that want others must set them
// afterwards.
void DrawInto(Frame& frame, const d3d::Surface* colour, const d3d::Surface* depth, const DepthRange& range) {
  const auto address = [&](const d3d::Surface* surface) { return surface ? AddressOf(frame.base, surface) : 0; };
  frame.Call(d3d::SetRenderTarget, kDevice, 0, address(colour));
  frame.Call(d3d::SetDepthStencilSurface, kDevice, address(depth));
  const d3d::Surface& surface = colour ? *colour : *depth;
  SetViewport(frame, {0, 0, surface.width(), surface.height()}, range);
  SetScissor(frame, {0, 0, surface.width(), surface.height()});
}

void SetViewport(Frame& frame, const PixelArea& area, const DepthRange& range) {
  struct Viewport {
    U32 x, y, width, height;
    F32 near_z, far_z;
  };
  // The library reads the values by guest address, so they are put on the guest's stack and not in
  // a host variable.
  Frame inner(frame.context, frame.base, sizeof(Viewport));
  Viewport& viewport = inner.LocalAs<Viewport>();
  viewport.x = area.x, viewport.y = area.y, viewport.width = area.width, viewport.height = area.height;
  viewport.near_z = range.nearest, viewport.far_z = range.farthest;
  inner.Call(d3d::SetViewport, kDevice, inner.Local());
}

void SetScissor(Frame& frame, const PixelArea& area) {
  Frame inner(frame.context, frame.base, 16);
  U32* const corners = &inner.LocalAs<U32>();
  // The library takes edges, not sizes: x 50 and width 100 become 50 and 150.
  corners[0] = area.x, corners[1] = area.y, corners[2] = area.x + area.width, corners[3] = area.y + area.height;
  inner.Call(d3d::SetScissorRect, kDevice, inner.Local());
}

void BeginPicture(Frame& frame) {
  const Graphics& graphics = GraphicsOf(frame.base);
  DrawInto(frame, &graphics.colour, &graphics.depth);
}

void ShowPicture(Frame& frame) {
  Graphics& graphics = GraphicsOf(frame.base);
  // The lowest bit of the count alternates between the two buffers, so the picture shown last is
  // not overwritten by the next.
  const uint32_t front_buffer = AddressOf(frame.base, &graphics.front_buffers[graphics.picture & 1]);
  graphics.picture += 1;
  // Copies the drawn surface into the buffer; presenting it before this would show an older
  // picture.
  frame.Call(d3d::Resolve, kDevice, 0, 0, front_buffer, 0, 0, 0, 0, 0.0);
  frame.Call(d3d::Present, kDevice, front_buffer);
  CountersOf(frame.base).frames += 1;
}

}  // namespace title
