/*
 * Draws the parts that the gallery's pages share: names, strips of expected colours, flat shapes,
 * and clears. A Pen sets up shaders, matrix, brightness and texture when it is made, gathers quads
 * in scratch memory through Add, and hands them to the GPU in one call through Flush. All Pens
 * write to the same scratch memory, so each public shape ends with a Flush and leaves nothing
 * pending. Registers changes device registers for a scope and puts them back at its end.
 */
#include "platform/title/game/gallery/page.h"

#include "platform/title/game/gallery/objects.h"

namespace title::gallery {
namespace {

constexpr uint32_t kQuads = 13;
constexpr Area kWholeTexture = {0, 0, 1, 1};

}  // namespace

void NameCell(Frame& frame, size_t cell, std::string_view name) {
  const Area area = PictureArea(cell);
  Canvas(frame).Text(name, area.x, area.y + 158, 2, {0.7f, 0.7f, 0.8f});
}

void NameCells(Frame& frame, std::initializer_list<std::string_view> names) {
  size_t cell = 0;
  for (const std::string_view name : names) NameCell(frame, cell++, name);
}

void ExpectColours(Frame& frame, size_t cell, std::initializer_list<Colour> colours) {
  const Area strip = StripArea(cell), mark = MarkArea(cell);
  // The strip is shared out evenly, so the colours have to stand for equal parts of the picture:
  // two colours mean its halves, four its quarters.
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
  // Shapes without a texture of their own show their plain colour this way.
  Use(TextureId::kWhite);
}

Pen::Pen(Frame& frame, uint32_t width, uint32_t height) : Pen(frame) {
  const float across = 2 / static_cast<float>(width), down = -2 / static_cast<float>(height);
  // Replaces the page's matrix that the other constructor has set. Pixels go to the range from -1
  // to 1 with y turned over: at a width of 160, x = 0 gives -1 and x = 160 gives 160 * 0.0125 - 1
  // = 1.
  SetMatrix(frame, {{{{across, 0, 0, -1}, {0, down, 0, 1}, {0, 0, 1, 0}, {0, 0, 0, 1}}}});
}

// The constant outlives this Pen, but the next one sets it back to 1.
void Pen::SetBrightness(float factor) { SetVertexConstant(frame_, 4, {{factor, factor, factor, 1}}); }

void Pen::Add(const Area& area, const Area& part, Colour colour, float depth) {
  // Goes behind the quads that are still waiting for Flush.
  MeshVertex* vertex = &At<MeshVertex>(frame_.base, kVertexScratch) + vertices_;
  for (const int corner : {0, 1, 3, 2}) {
    vertex->x = corner & 1 ? area.x + area.width : area.x;
    vertex->y = corner & 2 ? area.y + area.height : area.y;
    vertex->z = depth;
    vertex->u = corner & 1 ? part.x + part.width : part.x;
    vertex->v = corner & 2 ? part.y + part.height : part.y;
    vertex->colour = colour.Packed();
    ++vertex;
  }
  vertices_ += 4;
}

void Pen::Flush() {
  frame_.Call(d3d::DrawVerticesUP, kDevice, kQuads, vertices_, kVertexScratch, sizeof(MeshVertex));
  // The next shape overwrites the same memory, which relies on DrawVerticesUP having taken the
  // vertices by the time it returns.
  vertices_ = 0;
}

void Pen::Rectangle(const Area& area, Colour colour, float depth) {
  Add(area, kWholeTexture, colour, depth);
  Flush();
}

void Pen::Columns(const Area& area, std::initializer_list<Colour> colours, float depth) {
  Area column = {area.x, area.y, area.width / static_cast<float>(colours.size()), area.height};
  for (const Colour& colour : colours) {
    Add(column, kWholeTexture, colour, depth);
    column.x += column.width;
  }
  Flush();
}

void Pen::Stripes(const Area& area, bool upright, Colour first, Colour second) {
  // A fraction of a pixel is dropped. Each stripe is a quad of its own, yet all go out in one
  // draw.
  const int count = static_cast<int>(upright ? area.width : area.height);
  for (int i = 0; i < count; ++i) {
    const float place = static_cast<float>(i);
    Add(upright ? Area{area.x + place, area.y, 1, area.height} : Area{area.x, area.y + place, area.width, 1},
        kWholeTexture, i % 2 ? second : first, 0);
  }
  Flush();
}

void Pen::Picture(const Area& area, const Area& part) {
  Add(area, part, {}, 0);
  Flush();
}

void DrawAll(Frame& frame, std::initializer_list<Drawing> drawings) {
  size_t cell = 0;
  for (const Drawing& drawing : drawings) {
    {
      // A new Pen for each drawing undoes what the last one did to shaders, brightness or texture.
      // The states are set again too, since the name and the strip are drawn in between.
      Pen pen(frame);
      SetStates(frame, Blend::kNone, Depth::kOff);
      drawing.draw(frame, pen, PictureArea(cell));
    }
    NameCell(frame, cell, drawing.name);
    ExpectColours(frame, cell++, drawing.colours);
  }
}

Registers::Registers(Frame& frame, std::initializer_list<std::pair<uint32_t, uint32_t>> values) : base_(frame.base) {
  d3d::Device& device = At<d3d::Device>(base_, kDevice);
  for (const auto& [number, value] : values) {
    // The old value has to be read before the new one is written.
    earlier_.emplace_back(number, d3d::GetRegister(device, number));
    d3d::SetRegister(device, number, value);
  }
}

Registers::~Registers() {
  // Backwards, so that a register listed twice ends at its first value: with 5 before and then 1
  // and 2, it goes back to 1 and then to 5.
  for (; !earlier_.empty(); earlier_.pop_back()) {
    d3d::SetRegister(At<d3d::Device>(base_, kDevice), earlier_.back().first, earlier_.back().second);
  }
}

PixelArea PixelsOf(Frame& frame, const Area& area) {
  const Matrix matrix = ScreenMatrix(frame);
  const auto across = [&](float x) {
    // From the matrix's range of -1 to 1 to pixels, rounded to the nearest by adding a half. Only
    // x is scaled; y and height are taken as they are.
    return static_cast<uint32_t>((matrix.rows[0][0] * x + matrix.rows[0][3] + 1) * kScreenWidth / 2 + 0.5f);
  };
  const uint32_t left = across(area.x);
  // The width is the distance between two rounded edges, so areas that touch on the page also
  // touch in pixels.
  return {left, static_cast<uint32_t>(area.y), across(area.x + area.width) - left, static_cast<uint32_t>(area.height)};
}

namespace {
void Clear(Frame& frame, uint32_t flags, Colour colour, float depth, const PixelArea& area) {
  struct Arguments {
    U32 left, top, right, bottom;
    F32 colour[4];
  };
  Frame inner(frame.context, frame.base, sizeof(Arguments));
  Arguments& arguments = inner.LocalAs<Arguments>();
  arguments.left = area.x, arguments.top = area.y;
  arguments.right = area.x + area.width, arguments.bottom = area.y + area.height;
  const float parts[] = {colour.red, colour.green, colour.blue, colour.alpha};
  std::copy(std::begin(parts), std::end(parts), arguments.colour);
  // Local() is the start of Arguments, so the rectangle must stay its first member. A width of 0
  // passes none and clears everything.
  inner.Call(d3d::ClearF, kDevice, flags, area.width ? inner.Local() : 0, AddressOf(frame.base, arguments.colour),
             static_cast<double>(depth), 0);
}
}  // namespace

void ClearColour(Frame& frame, Colour colour, const PixelArea& area) { Clear(frame, 1, colour, 0, area); }
void ClearDepth(Frame& frame, float depth, const PixelArea& area) { Clear(frame, 0x30, {}, depth, area); }

}  // namespace title::gallery
