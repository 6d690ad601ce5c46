/*
 * Keeps the gallery's Direct3D objects in one struct at a fixed place in guest memory, where each
 * function finds its slot by an id or a number. A zero field marks a slot whose memory has not
 * been allocated yet, so the struct has to read as zeros before its first use. Textures, buffers
 * and query results are then made once and kept, while surfaces and declarations are written again
 * on every call. ResolveTo stands apart: it packs its options into guest memory for a single
 * library call.
 */
#include "platform/title/game/gallery/objects.h"

namespace title::gallery {
namespace {

constexpr size_t kDeclarations = 16, kQuestions = 4;

struct Objects {  // at kGalleryObjects
  Target targets[static_cast<size_t>(TargetId::kCount)];
  d3d::VertexDeclaration declarations[kDeclarations];
  d3d::Buffer buffers[static_cast<size_t>(BufferId::kCount)];
  Question questions[kQuestions];
};
Objects& ObjectsOf(uint8_t* base) { return At<Objects>(base, kGalleryObjects); }

}  // namespace

Target& UseTarget(Frame& frame, TargetId id, const SurfaceShape& surface, TexelFormat texels) {
  return UseTarget(frame, id, surface, {surface.width, surface.height, texels});
}

Target& UseTarget(Frame& frame, TargetId id, const SurfaceShape& surface, const TargetShape& texture) {
  Target& target = ObjectsOf(frame.base).targets[static_cast<size_t>(id)];
  SetUpSurface(target.surface, surface);
  // The texture keeps the shape of the first call; a later call with another shape changes the
  // surface alone.
  if (!target.texture.size) CreateTarget(frame, target.texture, texture);
  return target;
}

const d3d::Texture& TextureOf(uint8_t* base, TargetId id) {
  return ObjectsOf(base).targets[static_cast<size_t>(id)].texture;
}

void ResolveTo(Frame& frame, d3d::Texture& texture, const ResolveOptions& options) {
  struct Arguments {
    U32 left, top, right, bottom;
    U32 x, y;
    F32 clear[4];
  };
  // The library reads the rectangle, the point and the colour through guest addresses, so they
  // live in a guest stack frame that must last until the call.
  Frame inner(frame.context, frame.base, sizeof(Arguments));
  Arguments& arguments = inner.LocalAs<Arguments>();
  const PixelArea& source = options.source;
  arguments.left = source.x, arguments.top = source.y;
  arguments.right = source.x + source.width, arguments.bottom = source.y + source.height;
  arguments.x = options.x, arguments.y = options.y;
  const float clear[] = {options.clear.red, options.clear.green, options.clear.blue, options.clear.alpha};
  std::copy(std::begin(clear), std::end(clear), arguments.clear);
  // The exponent is signed and sits in the top six bits: -1 becomes 0xFC000000. The cast comes
  // first, so that the shift works on an unsigned value.
  const uint32_t flags = options.flags | static_cast<uint32_t>(options.exponent) << 26;
  const auto address = [&](const auto& field) { return AddressOf(frame.base, &field); };
  // A width of 0 passes no rectangle and no point, which means the whole surface.
  inner.Call(d3d::Resolve, kDevice, flags, source.width ? address(arguments.left) : 0, address(texture),
             source.width ? address(arguments.x) : 0, 0, options.slice, address(arguments.clear), 0.0);
}

d3d::VertexDeclaration& UseDeclaration(Frame& frame, size_t number,
                                       std::initializer_list<std::array<uint32_t, 3>> elements) {
  d3d::VertexDeclaration& declaration = ObjectsOf(frame.base).declarations[number];
  declaration.count = static_cast<uint32_t>(elements.size());
  d3d::VertexElement* element = declaration.elements;
  for (const auto& [stream, offset, format] : elements) {
    element->stream = stream, element->offset = offset, element->format = format;
    ++element;
  }
  return declaration;
}

const d3d::Buffer& UseBuffer(Frame& frame, BufferId id, uint32_t size, uint32_t index_size, void (*write)(uint8_t*)) {
  d3d::Buffer& buffer = ObjectsOf(frame.base).buffers[static_cast<size_t>(id)];
  // Once the buffer has memory, size, index_size and write are ignored.
  if (buffer.address) return buffer;
  CreateBuffer(frame, buffer, size, index_size);
  const uint32_t address = AddressOf(frame.base, &buffer);
  // An index_size of 0 means a vertex buffer. Lock gives a guest address, which `write` needs as a
  // host pointer.
  write(guest::At(frame.base,
                  frame.Call(index_size ? d3d::IndexBufferLock : d3d::VertexBufferLock, address, 0, 0, 0, 0)));
  frame.Call(index_size ? d3d::IndexBufferUnlock : d3d::VertexBufferUnlock, address);
  return buffer;
}

Question& UseQuestion(Frame& frame, size_t number) {
  Question& question = ObjectsOf(frame.base).questions[number];
  if (!question.query.result) {
    question.query.device = kDevice;
    question.query.result = d3d::Physical(AllocatePhysical(frame, 0x1000));
  }
  return question;
}

}  // namespace title::gallery
