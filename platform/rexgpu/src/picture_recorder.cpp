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

float AsFloat(uint32_t bits) {
  float value;
  std::memcpy(&value, &bits, sizeof value);
  return value;
}

// Corners of the triangles that a primitive's vertices make, as places among the vertices.
std::vector<uint32_t> Triangles(uint32_t primitive, uint32_t count) {
  std::vector<uint32_t> corners;
  const auto add = [&](std::initializer_list<uint32_t> triangle) { corners.insert(corners.end(), triangle); };
  switch (primitive) {
    case kTriangleList:
      for (uint32_t i = 0; i + 2 < count; i += 3) add({i, i + 1, i + 2});
      break;
    case kTriangleFan:
      for (uint32_t i = 1; i + 1 < count; ++i) add({0, i, i + 1});
      break;
    case kTriangleStrip:
      for (uint32_t i = 0; i + 2 < count; ++i) add({i, i + 1 + i % 2, i + 2 - i % 2});
      break;
    case kRectangleList:  // the fourth corner lies behind the vertices, see below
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
  const size_t count = vertices.size() / 3;
  for (size_t i = 0; i < count; ++i) {
    const PaintVertex &a = vertices[3 * i], &b = vertices[3 * i + 1], &c = vertices[3 * i + 2];
    PaintVertex fourth = c;
    fourth.x = a.x + c.x - b.x;
    fourth.y = a.y + c.y - b.y;
    fourth.u = a.u + c.u - b.u;
    fourth.v = a.v + c.v - b.v;
    vertices.push_back(fourth);
  }
}

PaintBlend BlendOf(uint32_t control) {
  constexpr uint32_t kZero = 0, kOne = 1, kInverseSourceAlpha = 7;
  const uint32_t source = control & 31, destination = control >> 8 & 31;
  if (source == kOne && destination == kZero) return PaintBlend::kNone;
  return destination == kInverseSourceAlpha ? PaintBlend::kAlpha : PaintBlend::kAdd;
}

uint8_t Byte(float value) { return static_cast<uint8_t>(std::fmin(std::fmax(value, 0.0f), 1.0f) * 255 + 0.5f); }

}  // namespace

void PictureRecorder::SetShader(ShaderStage stage, std::vector<uint32_t> microcode) {
  if (stage == ShaderStage::kPixel) {
    pixel_textures_ = TexturesOf(microcode);
  } else {
    vertex_program_ = VertexProgram(std::move(microcode));
  }
}

PaintOperation PictureRecorder::Begin(PaintOperation::Kind kind, const RegisterFile& registers) const {
  PaintOperation operation;
  operation.kind = kind;
  operation.colour_target = registers[kModeControl] == kDepthOnly ? kNoTarget : registers[kColourInfo] & 0xFFF;
  operation.depth_target = registers[kDepthInfo] & 0xFFF;
  operation.width = registers[kSurfaceInfo] & 0x3FFF;
  const uint32_t top_left = registers[kWindowScissorTopLeft], bottom_right = registers[kWindowScissorBottomRight];
  operation.area = {static_cast<int32_t>(top_left & 0x3FFF), static_cast<int32_t>(top_left >> 16 & 0x3FFF),
                    static_cast<int32_t>(bottom_right & 0x3FFF), static_cast<int32_t>(bottom_right >> 16 & 0x3FFF)};
  // A surface has no height of its own here: what is drawn ends where the viewport does.
  operation.height =
      static_cast<uint32_t>(AsFloat(registers[kViewport + 3]) + std::fabs(AsFloat(registers[kViewport + 2])));
  return operation;
}

void PictureRecorder::Draw(const RegisterFile& registers) {
  const uint32_t mode = registers[kModeControl] & 7;
  if (mode == kCopy) return Copy(registers);
  if (mode != kColourAndDepth && mode != kDepthOnly) return;
  PaintOperation operation = Begin(PaintOperation::kDraw, registers);
  constexpr uint32_t kTest = 2, kWrite = 4;
  operation.depth_test = registers[kDepthControl] & kTest;
  operation.depth_write = operation.depth_test && (registers[kDepthControl] & kWrite);
  operation.blend = BlendOf(registers[kBlendControl]);
  const float half_width = std::fabs(AsFloat(registers[kViewport])),
              half_height = std::fabs(AsFloat(registers[kViewport + 2]));
  operation.viewport = {AsFloat(registers[kViewport + 1]) - half_width,
                        AsFloat(registers[kViewport + 3]) - half_height,
                        2 * half_width,
                        2 * half_height,
                        AsFloat(registers[kViewport + 5]),
                        AsFloat(registers[kViewport + 5]) + AsFloat(registers[kViewport + 4])};
  ChooseTexture(registers, operation);
  if (AddTriangles(registers, operation)) {
    picture_.operations.push_back(std::move(operation));
  } else {
    picture_.incomplete = true;
  }
}

void PictureRecorder::ChooseTexture(const RegisterFile& registers, PaintOperation& operation) {
  if (pixel_textures_.size() > 1) picture_.incomplete = true;  // an effect: its first texture has to do
  if (pixel_textures_.empty()) return;
  std::array<uint32_t, 6> fetch;
  std::copy_n(&registers[kFetchConstants + 6 * pixel_textures_.front()], 6, fetch.begin());
  constexpr uint32_t kClampToEdge = 2;
  operation.wraps = (fetch[0] >> 10 & 7) != kClampToEdge;
  operation.linear = fetch[3] >> 19 & 3;
  const uint32_t address = fetch[1] & 0x1FFFF000;
  if (resolved_.contains(address)) {
    operation.resolved_texture = address;
  } else if (!(operation.texture = textures_.Decode(fetch))) {
    picture_.incomplete = true;
  }
}

std::vector<uint32_t> PictureRecorder::VertexNumbers(const RegisterFile& registers) const {
  const uint32_t initiator = registers[kDrawInitiator];
  std::vector<uint32_t> numbers(initiator >> 16);
  const bool indexed = (initiator >> 6 & 3) == 0, wide = initiator >> 11 & 1;
  const uint32_t base = registers[kIndexBase] & 0x1FFFFFFF, offset = registers[kIndexOffset];
  if (indexed && base + 4ull * numbers.size() > 0x20000000) return {};
  for (uint32_t i = 0; i < numbers.size(); ++i) {
    uint32_t index = i;
    if (indexed && wide) {
      std::memcpy(&index, memory_ + base + 4 * i, 4);
      index = __builtin_bswap32(index);
    } else if (indexed) {
      index = static_cast<uint32_t>(memory_[base + 2 * i] << 8 | memory_[base + 2 * i + 1]);
    }
    numbers[i] = (index + offset) & 0xFFFFFF;
  }
  return numbers;
}

bool PictureRecorder::AddTriangles(const RegisterFile& registers, PaintOperation& operation) {
  constexpr uint32_t kRestarts = 1u << 21;  // indices that begin a new strip
  if (registers[kRasterizerControl] & kRestarts) return false;
  const std::vector<uint32_t> numbers = VertexNumbers(registers);
  const std::vector<uint32_t> corners =
      Triangles(registers[kDrawInitiator] & 63, static_cast<uint32_t>(numbers.size()));
  if (corners.empty()) return false;
  std::vector<PaintVertex> vertices;
  std::map<uint32_t, PaintVertex> known;  // vertices that several triangles share
  for (const uint32_t number : numbers) {
    const auto found = known.find(number);
    if (found != known.end()) {
      vertices.push_back(found->second);
      continue;
    }
    const std::optional<VertexResult> result = vertex_program_.Run(number, registers, memory_);
    if (!result) return false;
    const Float4& position = result->position;
    const Float4& colour = result->interpolators[0];
    const Float4& place = result->interpolators[1];
    const PaintVertex vertex{position[0],
                             position[1],
                             position[2],
                             position[3],
                             place[0],
                             place[1],
                             {Byte(colour[0]), Byte(colour[1]), Byte(colour[2]), Byte(colour[3])}};
    known.emplace(number, vertex);
    vertices.push_back(vertex);
  }
  if ((registers[kDrawInitiator] & 63) == kRectangleList) AddFourthCorners(vertices);
  for (const uint32_t corner : corners) operation.vertices.push_back(vertices[corner]);
  return true;
}

// A resolve out of the GPU's own memory, with or without clearing it.
void PictureRecorder::Copy(const RegisterFile& registers) {
  constexpr uint32_t kStream = 95, kDepthSource = 4, kNothing = 3, kClearColourBit = 0x100, kClearDepthBit = 0x200;
  const uint32_t control = registers[kCopyControl], corners = registers[kFetchConstants + 2 * kStream] & 0x1FFFFFFC;
  if (corners + 24 > 0x20000000) return;
  float places[6];  // three corners of a rectangle
  for (size_t i = 0; i < 6; ++i) {
    uint32_t word;
    std::memcpy(&word, memory_ + corners + 4 * i, sizeof word);
    places[i] = AsFloat(__builtin_bswap32(word));
  }
  const Area area = {static_cast<int32_t>(places[0]), static_cast<int32_t>(places[1]), static_cast<int32_t>(places[4]),
                     static_cast<int32_t>(places[5])};
  const auto add = [&](PaintOperation::Kind kind) -> PaintOperation& {
    PaintOperation& operation = picture_.operations.emplace_back(Begin(kind, registers));
    operation.colour_target = registers[kColourInfo] & 0xFFF;
    operation.area = area;
    return operation;
  };
  if ((control >> 20 & 3) != kNothing && (control & 7) < kDepthSource) {
    const uint32_t destination = registers[kCopyDestination] & 0x1FFFF000;
    add(PaintOperation::kResolve).destination = destination;
    resolved_.insert(destination);
  }
  if (control & kClearColourBit) {
    const uint32_t colour = registers[kColourClear];
    const auto channel = [&](uint32_t shift) { return static_cast<float>(colour >> shift & 0xFF) / 255; };
    add(PaintOperation::kClearColour).colour = {channel(16), channel(8), channel(0), channel(24)};
  }
  if (control & kClearDepthBit)
    add(PaintOperation::kClearDepth).depth = static_cast<float>(registers[kDepthClear] >> 8) / 0xFFFFFF;
}

Picture PictureRecorder::Finish(std::span<const uint32_t, 6> front_buffer) {
  Picture picture = std::exchange(picture_, {});
  picture.front_buffer = front_buffer[1] & 0x1FFFF000;
  return picture;
}

}  // namespace rexgpu
