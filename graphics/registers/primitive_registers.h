// What a draw is made of: its primitives and their indices.
#pragma once

#include <initializer_list>

#include "graphics/registers/endianness.h"
#include "graphics/registers/register_value.h"

namespace rex::graphics {

// The host's primitives are counted alike. Types without a name of their own keep their number.
enum PrimitiveType : uint32_t {
  kPointList = 1,
  kLineList = 2,
  kLineStrip = 3,
  kTriangleList = 4,
  kTriangleFan = 5,
  kTriangleStrip = 6,
  kTriangleType7 = 7,
  kRectangleList = 8,  // three corners each
  kLineLoop = 12,
  kQuadList = 13,
  kQuadStrip = 14,
  kPolygon = 15,
  // From here on only the tessellator knows them.
  kLinePatch = 16,
  kTrianglePatch = 17,
  kQuadPatch = 18,
  kLineType21 = 21,
};

class PrimitiveTypes {
 public:
  constexpr PrimitiveTypes(std::initializer_list<PrimitiveType> types) {
    for (const PrimitiveType type : types) set_ |= uint64_t{1} << type;
  }
  constexpr bool contains(PrimitiveType type) const { return set_ >> type & 1; }

 private:
  uint64_t set_ = 0;  // a bit for each number
};

enum VertexSource : uint32_t {
  kIndexBuffer = 0,
  kVertexCounter = 2,  // no indices: 0, 1, 2, ...
};

struct DrawInitiator : RegisterValue<VGT_DRAW_INITIATOR> {
  using RegisterValue::RegisterValue;
  constexpr PrimitiveType primitive_type() const { return static_cast<PrimitiveType>(Bits(0, 6)); }
  constexpr VertexSource vertex_source() const { return static_cast<VertexSource>(Bits(6, 2)); }
  constexpr bool has_indices() const { return vertex_source() == kIndexBuffer; }
  constexpr uint32_t major_mode() const { return Bits(8, 2); }  // not 0: the output path counts for all types
  constexpr bool has_32bit_indices() const { return Bit(11); }
  constexpr uint32_t index_size() const { return has_32bit_indices() ? 4 : 2; }
  constexpr uint32_t count() const { return word >> 16; }  // of the vertices
};

struct IndexBufferSize : RegisterValue<VGT_DMA_SIZE> {
  using RegisterValue::RegisterValue;
  constexpr uint32_t count() const { return Bits(0, 24); }
  constexpr Endianness endianness() const { return static_cast<Endianness>(Bits(30, 2)); }
};

struct ResetIndex : RegisterValue<VGT_MULTI_PRIM_IB_RESET_INDX> {
  using RegisterValue::RegisterValue;
  constexpr uint32_t index() const { return Bits(0, 24); }
};

struct OutputPathControl : RegisterValue<VGT_OUTPUT_PATH_CNTL> {
  using RegisterValue::RegisterValue;
  constexpr bool tessellates() const { return Bits(0, 2) == 1; }
};

enum TessellationMode : uint32_t { kAdaptiveTessellation = 2 };  // with factors for the edges in place of indices

struct TessellationControl : RegisterValue<VGT_HOS_CNTL> {
  using RegisterValue::RegisterValue;
  constexpr TessellationMode mode() const { return static_cast<TessellationMode>(Bits(0, 2)); }
};

}  // namespace rex::graphics
