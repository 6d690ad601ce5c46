#include "platform/title/game/gallery/page.h"

namespace title::gallery {
namespace {

constexpr uint32_t kVertices = 0x82B80000;  // of a single draw
constexpr uint32_t kQuads = 13;

Target& TargetOf(uint8_t* base, TargetId id) {
  return (&At<Target>(base, kGalleryTargets))[static_cast<size_t>(id)];
}

}  // namespace

void NameCells(Frame& frame, std::initializer_list<std::string_view> names) {
  Canvas canvas(frame);
  size_t cell = 0;
  for (const std::string_view name : names) {
    const Area area = PictureArea(cell++);
    canvas.Text(name, area.x, area.y + 158, 2, {0.7f, 0.7f, 0.8f});
  }
}

void ExpectColours(Frame& frame, size_t cell, std::initializer_list<Colour> colours) {
  const Area strip = StripArea(cell), mark = MarkArea(cell);
  const float width = strip.width / static_cast<float>(colours.size());
  Canvas canvas(frame, Blend::kNone);
  canvas.Rectangle(mark.x, mark.y, mark.width, mark.height, {1, 1, 1});
  float x = strip.x;
  for (const Colour& colour : colours) {
    canvas.Rectangle(x, strip.y, width, strip.height, colour);
    x += width;
  }
}

Pen::Pen(Frame& frame) : frame_(frame) {
  SetShaders(frame, ShaderId::kMeshVertex, ShaderId::kMeshPixel);
  SetMatrix(frame, ScreenMatrix(frame));
  SetBrightness(1);
  Use(TextureId::kWhite);
}

Pen::Pen(Frame& frame, const d3d::Surface& surface) : Pen(frame) {
  const float across = 2 / static_cast<float>(surface.width()), down = -2 / static_cast<float>(surface.height());
  SetMatrix(frame, {{{{across, 0, 0, -1}, {0, down, 0, 1}, {0, 0, 1, 0}, {0, 0, 0, 1}}}});
}

void Pen::SetBrightness(float factor) { SetVertexConstant(frame_, 4, {{factor, factor, factor, 1}}); }

void Pen::Rectangle(const Area& area, Colour colour, float depth) {
  MeshVertex* vertex = &At<MeshVertex>(frame_.base, kVertices);
  for (const int corner : {0, 1, 3, 2}) {
    vertex->x = corner & 1 ? area.x + area.width : area.x;
    vertex->y = corner & 2 ? area.y + area.height : area.y;
    vertex->z = depth;
    vertex->u = corner & 1 ? 1.0f : 0.0f;
    vertex->v = corner & 2 ? 1.0f : 0.0f;
    vertex->colour = colour.Packed();
    ++vertex;
  }
  frame_.Call(d3d::DrawVerticesUP, kDevice, kQuads, 4, kVertices, sizeof(MeshVertex));
}

void Pen::Columns(const Area& area, std::initializer_list<Colour> colours, float depth) {
  Area column = {area.x, area.y, area.width / static_cast<float>(colours.size()), area.height};
  for (const Colour& colour : colours) {
    Rectangle(column, colour, depth);
    column.x += column.width;
  }
}

Registers::Registers(Frame& frame, std::initializer_list<std::pair<uint32_t, uint32_t>> values) : base_(frame.base) {
  d3d::Device& device = At<d3d::Device>(base_, kDevice);
  for (const auto& [number, value] : values) {
    earlier_.emplace_back(number, d3d::GetRegister(device, number));
    d3d::SetRegister(device, number, value);
  }
}

Registers::~Registers() {
  for (; !earlier_.empty(); earlier_.pop_back()) {
    d3d::SetRegister(At<d3d::Device>(base_, kDevice), earlier_.back().first, earlier_.back().second);
  }
}

Target& UseTarget(Frame& frame, TargetId id, const SurfaceShape& surface, TexelFormat texels) {
  Target& target = TargetOf(frame.base, id);
  SetUpSurface(target.surface, surface);
  if (!target.texture.size) CreateTarget(frame, target.texture, {surface.width, surface.height, texels});
  return target;
}

const d3d::Texture& TextureOf(uint8_t* base, TargetId id) { return TargetOf(base, id).texture; }

void ResolveTo(Frame& frame, d3d::Texture& texture, uint32_t flags) {
  frame.Call(d3d::Resolve, kDevice, flags, 0, AddressOf(frame.base, &texture), 0, 0, 0, 0, 0.0);
}

}  // namespace title::gallery
