/*
 * Turns register contents into paint operations that need no guest memory any more. Each draw
 * reads its state, window and texture from the registers, runs the vertex shader on the CPU and
 * stores finished triangles; a draw in copy mode becomes a resolve, clears or both. Shaders have
 * to be set before the draws that use them, and they stay until replaced. Addresses that were
 * resolved are remembered beyond the picture, so that later draws take those textures from the
 * painter instead of decoding memory. Finish hands the collected operations over and begins an
 * empty picture.
 */
#include "picture_recorder.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

namespace rexgpu {
namespace {

enum Primitive : uint32_t {
  kTriangleList = 4,
  kTriangleFan = 5,
  kTriangleStrip = 6,
  kRectangleList = 8,
  kQuadList = 13
};
enum Mode : uint32_t { kColourAndDepth = 4, kDepthOnly = 5, kCopy = 6 };

// Copies the bits, since reading an integer through a float pointer would break the aliasing
// rules.
float AsFloat(uint32_t bits) {
  float value;
  std::memcpy(&value, &bits, sizeof value);
  return value;
}

// Corners of the triangles that a primitive's vertices make, as places among the vertices.
std::vector<uint32_t> Triangles(uint32_t primitive, uint32_t count) {
  // Stays empty for an unknown primitive or too few vertices, which AddTriangles takes as a
  // failure. The loops add to i instead of subtracting from count, which would wrap around below
  // 2. Left-over vertices are ignored: a list of 7 gives two triangles.
  std::vector<uint32_t> corners;
  const auto add = [&](std::initializer_list<uint32_t> triangle) { corners.insert(corners.end(), triangle); };
  switch (primitive) {
    case kTriangleList:
      for (uint32_t i = 0; i + 2 < count; i += 3) add({i, i + 1, i + 2});
      break;
    case kTriangleFan:
      // All triangles share vertex 0: five vertices give (0, 1, 2), (0, 2, 3) and (0, 3, 4).
      for (uint32_t i = 1; i + 1 < count; ++i) add({0, i, i + 1});
      break;
    case kTriangleStrip:
      // Every second triangle swaps its last two corners, (0, 1, 2) and then (1, 3, 2), so that
      // all wind the same way and face culling treats them alike.
      for (uint32_t i = 0; i + 2 < count; ++i) add({i, i + 1 + i % 2, i + 2 - i % 2});
      break;
    case kRectangleList:  // the fourth corner lies behind the vertices, see below
      // Six vertices make two rectangles, whose fourth corners are at 6 and 7. AddFourthCorners
      // has to append them in this order.
      for (uint32_t i = 0; i + 2 < count; i += 3) add({i, i + 1, i + 2, i, i + 2, count + i / 3});
      break;
    case kQuadList:
      for (uint32_t i = 0; i + 3 < count; i += 4) add({i, i + 1, i + 2, i, i + 2, i + 3});
      break;
    default:
      break;
  }
  return corners;
}

// A rectangle is given by three of its corners.
void AddFourthCorners(std::vector<PaintVertex>& vertices) {
  // Counted before the loop, because the vector grows in it.
  const size_t count = vertices.size() / 3;
  for (size_t i = 0; i < count; ++i) {
    const PaintVertex &a = vertices[3 * i], &b = vertices[3 * i + 1], &c = vertices[3 * i + 2];
    // A copy, as push_back may move the vertices that a, b and c refer to. Depth, w and colour
    // stay those of the third corner.
    PaintVertex fourth = c;
    // The second corner is opposite the missing one: (0, 0), (10, 0) and (10, 5) give (0, 5).
    fourth.x = a.x + c.x - b.x;
    fourth.y = a.y + c.y - b.y;
    fourth.u = a.u + c.u - b.u;
    fourth.v = a.v + c.v - b.v;
    vertices.push_back(fourth);
  }
}

// Moves the field to the top of the word, then shifts it back with its sign: 15 bits of 0x7FFF
// become -1. The width must be at least 1, and the field must end within the 32 bits.
int32_t SignedBits(uint32_t word, uint32_t first, uint32_t width) {
  return static_cast<int32_t>(word << (32 - first - width)) >> (32 - width);
}

}  // namespace

void PictureRecorder::SetShader(ShaderStage stage, std::vector<uint32_t> microcode) {
  if (stage == ShaderStage::kPixel) {
    pixel_textures_ = TexturesOf(microcode);
    // Both facts are taken from the microcode now, as draws look only at them and not at the
    // shader.
    plain_pixels_ = IsPlain(microcode);
  } else {
    vertex_program_ = VertexProgram(std::move(microcode));
  }
}

// Fills in both surfaces, which share pitch and samples. The callers empty the one that an
// operation doesn't use.
PaintOperation PictureRecorder::Begin(PaintOperation::Kind kind, const RegisterFile& registers) const {
  PaintOperation operation;
  operation.kind = kind;
  const uint32_t info = registers[kSurfaceInfo], colour = registers[kColourInfo], depth = registers[kDepthInfo];
  const uint32_t pitch = info & 0x3FFF, samples = info >> 16 & 3;
  operation.colour_target = {colour & 0xFFF, pitch, samples, colour >> 16 & 15};
  operation.depth_target = {depth & 0xFFF, pitch, samples, depth >> 16 & 1};
  return operation;
}

void PictureRecorder::ReadState(const RegisterFile& registers, PaintOperation& operation) const {
  PaintState& state = operation.state;
  state.blend = registers[kBlendControl];
  state.colours_written = registers[kColourMask] & 15;
  state.depth_stencil = registers[kDepthControl];
  const uint32_t stencil = registers[kStencilReference], faces = registers[kRasterizerControl];
  state.stencil_masks = stencil >> 8 & 0xFFFF;
  state.faces = faces & 7;
  operation.stencil_reference = stencil & 0xFF;
  for (size_t i = 0; i < 4; ++i) operation.blend_factors[i] = AsFloat(registers[kBlendFactors + i]);
  constexpr uint32_t kTestsAlpha = 8;
  const uint32_t alpha = registers[kAlphaControl];
  // A test that is switched off becomes one that always passes, so the painter needs no separate
  // flag.
  operation.test.alpha_function = alpha & kTestsAlpha ? alpha & 7 : PixelTest::kAlways;
  operation.test.alpha_reference = AsFloat(registers[kAlphaReference]);
  constexpr uint32_t kCoversByAlpha = 0x10;  // so many samples of a pixel as alpha says: that is their mean
  // Looks at the colour target, so Draw has to empty that of a depth-only draw before this.
  if ((alpha & kCoversByAlpha) && operation.colour_target.samples) state.blend = kBlendColours;

  // Offsets of the front, or of the back where the front has none.
  constexpr uint32_t kFrontOffset = 1u << 11, kBackOffset = 1u << 12;
  // The registers hold a slope and an offset for the front, then the same pair for the back, while
  // the state has room for one pair.
  const uint32_t side = faces & kFrontOffset ? 0 : 2;
  if (faces & (kFrontOffset | kBackOffset)) {
    constexpr float kSteps = 1 << 24, kSlopeUnit = 1 / 16.0f;
    state.slope_bias = AsFloat(registers[kPolygonOffset + side]) * kSlopeUnit;
    // The register's offset is a part of the whole depth range, the state's a number of steps: 2
    // to the power of -24 becomes 1.
    state.depth_bias = AsFloat(registers[kPolygonOffset + side + 1]) * kSteps;
  }
}

void PictureRecorder::ReadWindow(const RegisterFile& registers, PaintOperation& operation) const {
  const uint32_t offset = registers[kWindowOffset];
  const int32_t x = SignedBits(offset, 0, 15), y = SignedBits(offset, 16, 15);
  const uint32_t top_left = registers[kWindowScissorTopLeft], bottom_right = registers[kWindowScissorBottomRight];
  constexpr uint32_t kInTheSurface = 1u << 31;  // the scissor is not moved
  const int32_t scissor_x = top_left & kInTheSurface ? 0 : x, scissor_y = top_left & kInTheSurface ? 0 : y;
  const auto place = [](uint32_t corner, uint32_t shift) { return static_cast<int32_t>(corner >> shift & 0x3FFF); };
  // Only the left, the top and the right are held within the surface. With a window offset of
  // -640, a scissor from 0 to 1280 becomes 0 to 640. The result can be empty, which Draw checks.
  operation.area = {
      std::max(place(top_left, 0) + scissor_x, 0), std::max(place(top_left, 16) + scissor_y, 0),
      std::min(place(bottom_right, 0) + scissor_x, static_cast<int32_t>(registers[kSurfaceInfo] & 0x3FFF)),
      place(bottom_right, 16) + scissor_y};
  const auto viewport = [&](uint32_t number) { return AsFloat(registers[kViewport + number]); };
  constexpr uint32_t kMovesVertices = 1u << 16;
  const bool moves = registers[kRasterizerControl] & kMovesVertices;
  // The registers give half the size and the middle: a scale of 640 around 640 becomes x = 0 and a
  // width of 1280. The vertical scale may be negative, while a size may not.
  const float half_width = std::fabs(viewport(0)), half_height = std::fabs(viewport(2));
  operation.viewport = {viewport(1) - half_width + static_cast<float>(moves ? x : 0),
                        viewport(3) - half_height + static_cast<float>(moves ? y : 0),
                        2 * half_width,
                        2 * half_height,
                        viewport(5),
                        viewport(5) + viewport(4)};
}

void PictureRecorder::Draw(const RegisterFile& registers) {
  const uint32_t mode = registers[kModeControl] & 7;
  if (mode == kCopy) return Copy(registers);
  if (mode != kColourAndDepth && mode != kDepthOnly) return;
  PaintOperation operation = Begin(PaintOperation::kDraw, registers);
  // Has to precede ReadState and ChooseTexture, which both depend on whether there is a colour
  // target.
  if (mode == kDepthOnly) operation.colour_target = {};
  ReadState(registers, operation);
  ReadWindow(registers, operation);
  if (operation.area.left >= operation.area.right || operation.area.top >= operation.area.bottom) return;
  // Comes before AddTriangles, which multiplies the texture coordinates by the width found here.
  ChooseTexture(registers, operation);
  if (AddTriangles(registers, operation)) picture_.operations.push_back(std::move(operation));
}

void PictureRecorder::ChooseTexture(const RegisterFile& registers, PaintOperation& operation) {
  // Reset first, so that no early return leaves the width of an earlier draw's texture.
  texture_width_ = 1;
  if (operation.colour_target.place == kNoTarget) return;
  if (!plain_pixels_) NoteMissing("the effects of pixel shaders");  // the first texture has to do
  if (pixel_textures_.empty()) return;
  std::array<uint32_t, 6> fetch;
  // Only the first texture of the pixel shader is used; each one's constants take six words.
  std::copy_n(&registers[kFetchConstants + 6 * pixel_textures_.front()], 6, fetch.begin());
  constexpr uint32_t kClampToEdge = 2;
  operation.wraps = (fetch[0] >> 10 & 7) != kClampToEdge;
  operation.linear = fetch[3] >> 19 & 3;
  const uint32_t address = fetch[1] & 0x1FFFF000;
  // What was resolved lies in the painter's texture and was not written to guest memory, so this
  // lookup goes before decoding.
  if (const auto resolved = resolved_.find(address); resolved != resolved_.end()) {
    operation.resolved_texture = address;
    uint32_t components = 0;
    for (uint32_t i = 0; i < 4; ++i) {
      const uint32_t component = fetch[3] >> (1 + 3 * i) & 7;
      // Where the resolve swapped red and blue, 0 and 2 change places here: the order 2, 1, 0, 3
      // becomes 0, 1, 2, 3. Other selectors stay as they are.
      const bool swapped = resolved->second && (component == 0 || component == 2);
      components |= (swapped ? 2 - component : component) << (3 * i);
    }
    operation.test.components = components;
    // The resolved texture is as wide as the memory's pitch, the game's texture perhaps narrower:
    // 960 of 1280 gives 0.75, so u = 1 ends at the last real column.
    texture_width_ = static_cast<float>((fetch[2] & 0x1FFF) + 1) / static_cast<float>((fetch[0] >> 22 & 0x1FF) * 32);
  } else if (!(operation.texture = textures_.Decode(fetch))) {
    NoteMissing("packed textures and those of few bits");
  }
}

std::vector<uint32_t> PictureRecorder::VertexNumbers(const RegisterFile& registers) const {
  const uint32_t initiator = registers[kDrawInitiator];
  std::vector<uint32_t> numbers(initiator >> 16);
  const bool indexed = (initiator >> 6 & 3) == 0, wide = initiator >> 11 & 1;
  const uint32_t base = registers[kIndexBase] & kPhysicalMask, offset = registers[kIndexOffset];
  // Checks for four bytes an index even if they have two, and in 64 bits, so that the sum can't
  // wrap. An empty result makes AddTriangles give up the draw.
  if (indexed && base + 4ull * numbers.size() > kPhysicalSize) return {};
  for (uint32_t i = 0; i < numbers.size(); ++i) {
    uint32_t index = i;
    if (indexed && wide) {
      std::memcpy(&index, memory_ + base + 4 * i, 4);
      index = __builtin_bswap32(index);
    } else if (indexed) {
      // Guest memory is big-endian: the bytes 01 02 are index 258.
      index = static_cast<uint32_t>(memory_[base + 2 * i] << 8 | memory_[base + 2 * i + 1]);
    }
    // The sum wraps within 24 bits, so an offset of 0xFFFFFFFF turns index 5 into 4.
    numbers[i] = (index + offset) & 0xFFFFFF;
  }
  return numbers;
}

// Fills the operation with a plain list of triangles. On false, Draw drops the whole operation and
// the picture notes what is missing.
bool PictureRecorder::AddTriangles(const RegisterFile& registers, PaintOperation& operation) {
  constexpr uint32_t kRestarts = 1u << 21;  // indices that begin a new strip
  if (registers[kRasterizerControl] & kRestarts) return NoteMissing("strips that begin anew"), false;
  const std::vector<uint32_t> numbers = VertexNumbers(registers);
  const std::vector<uint32_t> corners =
      Triangles(registers[kDrawInitiator] & 63, static_cast<uint32_t>(numbers.size()));
  if (corners.empty()) return NoteMissing("shapes that are not triangles"), false;
  std::vector<PaintVertex> vertices;
  // The shader runs once for each different number in a draw. Repeated numbers still get an entry
  // in vertices, since corners count places and not numbers.
  std::map<uint32_t, PaintVertex> known;  // vertices that several triangles share
  for (const uint32_t number : numbers) {
    const auto found = known.find(number);
    if (found != known.end()) {
      vertices.push_back(found->second);
      continue;
    }
    const std::optional<VertexResult> result = vertex_program_.Run(number, registers, memory_);
    if (!result) return NoteMissing("the branches of vertex shaders"), false;
    const Float4& position = result->position;
    const Float4& colour = result->interpolators[0];
    const Float4& place = result->interpolators[1];
    const PaintVertex vertex{position[0], position[1], position[2], position[3], place[0] * texture_width_,
                             place[1],    colour};
    known.emplace(number, vertex);
    vertices.push_back(vertex);
  }
  // Must follow the loop: the corners from Triangles expect these vertices behind all the others.
  if ((registers[kDrawInitiator] & 63) == kRectangleList) AddFourthCorners(vertices);
  for (const uint32_t corner : corners) operation.vertices.push_back(vertices[corner]);
  return true;
}

// A resolve out of the GPU's own memory, with or without clearing it. The rectangle's corners are those in the texture.
void PictureRecorder::Copy(const RegisterFile& registers) {
  constexpr uint32_t kStream = 95, kDepthSource = 4, kNothing = 3, kClearColourBit = 0x100, kClearDepthBit = 0x200;
  const uint32_t control = registers[kCopyControl],
                 corners = registers[kFetchConstants + 2 * kStream] & kPhysicalMask & ~3u;
  // Three corners of two floats each take 24 bytes.
  if (corners + 24 > kPhysicalSize) return;
  std::array<int32_t, 6> places;  // three corners of a rectangle
  for (size_t i = 0; i < places.size(); ++i) {
    uint32_t word;
    std::memcpy(&word, memory_ + corners + 4 * i, sizeof word);
    places[i] = static_cast<int32_t>(AsFloat(__builtin_bswap32(word)));
  }
  // The first and the third corner are opposite each other and span the rectangle.
  const Area written = {places[0], places[1], places[4], places[5]};
  const int32_t x = SignedBits(registers[kWindowOffset], 0, 15), y = SignedBits(registers[kWindowOffset], 16, 15);
  // The window offset leads from the texture back to the surface: with y = -512, rows from 512 of
  // the texture are read from row 0 on.
  const Area read = {written.left + x, written.top + y, written.right + x, written.bottom + y};
  const auto add = [&](PaintOperation::Kind kind) -> PaintOperation& {
    // The reference holds only until the next operation is added, so each block below finishes
    // with its own first.
    PaintOperation& operation = picture_.operations.emplace_back(Begin(kind, registers));
    operation.area = read;
    return operation;
  };
  // The resolve is recorded ahead of the clears, which would otherwise wipe out what it reads.
  if ((control >> 20 & 3) != kNothing) {
    PaintOperation& operation = add(PaintOperation::kResolve);
    const uint32_t info = registers[kCopyInfo], size = registers[kCopyPitch];
    // Without a colour target the painter resolves depth.
    if ((control & 7) == kDepthSource) operation.colour_target = {};
    operation.area = written;
    operation.source_x = read.left, operation.source_y = read.top;
    // The slices of a texture lie behind one another; this plugin reads the first one only.
    operation.destination = (registers[kCopyDestination] & 0x1FFFF000) | (info >> 4 & 7);
    operation.destination_format = info >> 7 & 63;
    operation.width = size & 0x3FFF, operation.height = size >> 16 & 0x3FFF;
    // The exponent is signed: -1 halves the values, 1 doubles them.
    operation.factor = std::exp2(static_cast<float>(SignedBits(info, 16, 6)));
    resolved_[operation.destination] = info >> 24 & 1;
  }
  if (control & kClearColourBit) {
    const uint32_t colour = registers[kColourClear];
    // The register holds alpha, red, green and blue from the top down: 0x80FF0000 is full red with
    // an alpha of about 0.5.
    const auto channel = [&](uint32_t shift) { return static_cast<float>(colour >> shift & 0xFF) / 255; };
    add(PaintOperation::kClearColour).colour = {channel(16), channel(8), channel(0), channel(24)};
  }
  if (control & kClearDepthBit) {
    PaintOperation& operation = add(PaintOperation::kClearDepth);
    // Depth takes the upper 24 bits and the stencil the lower 8, so 0xFFFFFF00 means a depth of 1
    // and a stencil of 0.
    operation.depth = static_cast<float>(registers[kDepthClear] >> 8) / 0xFFFFFF;
    operation.stencil_reference = registers[kDepthClear] & 0xFF;
  }
}

Picture PictureRecorder::Finish(std::span<const uint32_t, 6> front_buffer) {
  Picture picture = std::exchange(picture_, {});
  // Masked like the destinations of resolves, so that the address finds the resolved texture.
  picture.front_buffer = front_buffer[1] & 0x1FFFF000;
  return picture;
}

}  // namespace rexgpu
