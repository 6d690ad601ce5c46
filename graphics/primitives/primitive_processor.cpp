/*
 * Turns a draw that the registers describe into one that the host can make. Process reads the
 * registers into a Draw, picks the host's primitive type and vertex shader kind, and hands over to
 * one of three methods: for expanded points and rectangles, for draws without indices, or for the
 * game's index buffers. These fill a local result, which reaches the caller only if each step
 * succeeds. Conversions go through Decide, so that a repeated draw can find its result in the
 * cache. InitializeCommon must run first, since it settles what the host supports and where the
 * built-in indices lie.
 */
#include "graphics/primitives/primitive_processor.h"

#include <algorithm>
#include <utility>

#include "graphics/registers/gpu_log.h"
#include "graphics/registers/rasterizer_registers.h"
#include "rex/cvar.h"

namespace rex::graphics {
namespace {

// Their indices may hold a reset index.
constexpr PrimitiveTypes kTypesWithReset = {kLineStrip, kTriangleFan, kTriangleStrip, kLineLoop, kQuadStrip, kPolygon};

// The built-in lists number their vertices from 0 to 65,534 at most, so 16 bits hold them and
// 0xFFFF doesn't occur among them.
constexpr uint32_t kLargestCount = 65535;
constexpr uint32_t kCornersPerStrip = 4;

// Strips of four vertices, with the all-ones index between them.
void WriteStrips(uint32_t* target, uint32_t strip_count) {
  // Two strips are written as 0 1 2 3, all ones, 4 5 6 7, which makes the 9 indices that
  // StripIndexCount returns for 2.
  for (uint32_t strip = 0; strip < strip_count; ++strip) {
    if (strip) *target++ = ~0u;
    for (uint32_t corner = 0; corner < kCornersPerStrip; ++corner) *target++ = strip * kCornersPerStrip + corner;
  }
}
constexpr uint32_t StripIndexCount(uint32_t strip_count) {
  return strip_count ? strip_count * (kCornersPerStrip + 1) - 1 : 0;
}

// The list of triangles that a fan or a list of quads of so many vertices becomes.
void WriteList(uint16_t* target, PrimitiveType primitive_type, uint32_t vertex_count) {
  // Numbering the vertices in order lets TypeConversion do the work, so the built-in lists have
  // the same corner order as converted buffers. The target needs room for ConvertedCount indices
  // of 16 bits.
  std::vector<uint16_t> vertices(vertex_count);
  for (uint32_t vertex = 0; vertex < vertex_count; ++vertex) vertices[vertex] = static_cast<uint16_t>(vertex);
  TypeConversion conversion;
  conversion.Plan(primitive_type, {.data = vertices.data(), .count = vertex_count});
  conversion.Write(target);
}

bool IsExpanded(HostVertexShaderKind kind) {
  return kind == HostVertexShaderKind::kPointExpansion || kind == HostVertexShaderKind::kRectangleExpansion;
}

bool RefuseIndexSource(VertexSource source) {
  gpu_log::Error(
      "Primitive processor: The vertex index source {} is not supported; please report the game that uses it",
      uint32_t{source});
  return false;
}

}  // namespace

// The draw as the registers describe it.
struct PrimitiveProcessor::Draw {
  explicit Draw(const GuestRegisters& registers) {
    const auto initiator = registers.Get<DrawInitiator>();
    type = initiator.primitive_type();
    source = initiator.vertex_source();
    is_32bit = initiator.has_32bit_indices();
    count = initiator.count();
    // Patch types need no major mode, the others need one that isn't 0, and both depend on
    // OutputPathControl.
    is_tessellated =
        (initiator.major_mode() != 0 || type >= kLinePatch) && registers.Get<OutputPathControl>().tessellates();
    tessellation_mode = registers.Get<TessellationControl>().mode();
    needs_edge_factors = is_tessellated && tessellation_mode == kAdaptiveTessellation;

    const auto size = registers.Get<IndexBufferSize>();
    // Rounds down to a multiple of the index size: with 4 bytes, 0x1003 becomes 0x1000.
    index_base = registers[VGT_DMA_BASE] & ~(initiator.index_size() - 1);
    buffer_count = size.count();
    endianness = size.endianness();
    reset = registers.Get<FaceControl>().has_reset_index() && kTypesWithReset.contains(type);
    reset_index = registers.Get<ResetIndex>().index();
  }

  PrimitiveType type;
  VertexSource source;
  bool is_32bit;
  uint32_t count;
  bool is_tessellated;
  TessellationMode tessellation_mode;
  bool needs_edge_factors;

  uint32_t index_base;
  uint32_t buffer_count;
  Endianness endianness;
  bool reset;
  uint32_t reset_index;

  uint32_t index_size() const { return count * (is_32bit ? 4 : 2); }

  // Two corrections that the console's GPU makes silently.
  void Normalize() {
    if (source != kIndexBuffer) return;
    if (count > buffer_count) {
      gpu_log::Warn(
          "Primitive processor: {} vertices are to be drawn from an index buffer that holds {}: the overflow is not "
          "handled; please report the game that does this",
          count, buffer_count);
      count = buffer_count;
    }
    if (!is_32bit && (endianness == kSwapsIn32 || endianness == kSwapsHalves)) {
      gpu_log::Warn(
          "Primitive processor: The 32-bit endian mode {} is used with 16-bit indices: the swap of 16-bit halves is "
          "turned off, and the reversal of four bytes becomes the swap within 16 bits; please report the game that "
          "does this",
          uint32_t{endianness});
      endianness = endianness == kSwapsIn32 ? kSwapsIn16 : kNotSwapped;
    }
  }
};

PrimitiveProcessor::PrimitiveProcessor(const GuestRegisters& registers, memory::Memory& memory,
                                       SharedMemory& shared_memory)
    : registers_(registers), memory_(memory), shared_memory_(shared_memory), cache_(memory) {}

bool PrimitiveProcessor::InitializeCommon(const HostSupport& host) {
  const auto draws = [](bool supported, const char* conversion_flag) {
    return supported && !cvar::Query<bool>(conversion_flag);
  };
  host_ = host;
  host_.triangle_fans = draws(host.triangle_fans, "force_convert_triangle_fans_to_lists");
  host_.line_loops = draws(host.line_loops, "force_convert_line_loops_to_strips");
  host_.quad_lists = draws(host.quad_lists, "force_convert_quad_lists_to_triangle_lists");

  uint64_t size = 0;
  // Hands out offsets in order: each part starts where the ones before it end, and a part that
  // isn't needed takes no bytes and has no offset.
  const auto place = [&](bool is_needed, uint64_t bytes) -> std::optional<uint64_t> {
    return is_needed ? std::optional(std::exchange(size, size + bytes)) : std::nullopt;
  };
  // A host with point sprites needs strips for rectangles only, which take three vertices each:
  // 65,535 / 3 = 21,845 strips.
  const uint32_t strip_count = host_.point_sprites ? kLargestCount / 3 : kLargestCount;
  constexpr uint32_t kQuadVertices = kLargestCount / 4 * 4;
  // The strips come first because their 32-bit indices need an offset that is a multiple of 4,
  // which the 16-bit lists wouldn't leave behind them: the fan's takes 393,198 bytes.
  builtin_.strips = place(!host_.point_sprites || !host_.rectangle_lists, StripIndexCount(strip_count) * 4);
  builtin_.fan = place(!host_.triangle_fans, ConvertedCount(kTriangleFan, kLargestCount) * 2);
  builtin_.quads = place(!host_.quad_lists, ConvertedCount(kQuadList, kQuadVertices) * 2);
  if (size == 0) return true;

  // This refers to locals of InitializeCommon, so InitializeBuiltinIndexBuffer must be done with
  // it when it returns.
  const auto fill = [&](void* contents) {
    uint8_t* bytes = static_cast<uint8_t*>(contents);
    if (builtin_.strips) WriteStrips(reinterpret_cast<uint32_t*>(bytes + *builtin_.strips), strip_count);
    if (builtin_.fan) WriteList(reinterpret_cast<uint16_t*>(bytes + *builtin_.fan), kTriangleFan, kLargestCount);
    if (builtin_.quads) WriteList(reinterpret_cast<uint16_t*>(bytes + *builtin_.quads), kQuadList, kQuadVertices);
  };
  return InitializeBuiltinIndexBuffer(size, fill);
}

bool PrimitiveProcessor::ChooseHostType(const Draw& draw, ProcessOutput& output) const {
  using enum HostVertexShaderKind;
  output.guest_type = output.host_type = draw.type;
  output.vertex_shader_kind = kPlainVertex;
  output.tessellation_mode = draw.tessellation_mode;

  if (draw.is_tessellated) {
    static constexpr struct {
      PrimitiveType type;
      HostVertexShaderKind kind;
      bool takes_edge_factors;
    } kPatches[] = {
        {kTriangleList, kTriangleDomainFromList, false},
        {kQuadList, kQuadDomainFromList, false},
        {kTrianglePatch, kTriangleDomainFromType17, true},
        {kQuadPatch, kQuadDomainFromType18, true},
    };
    for (const auto& patch : kPatches) {
      // With adaptive tessellation the two list types are passed over, since only the two patch
      // types take edge factors.
      if (patch.type != draw.type || (draw.needs_edge_factors && !patch.takes_edge_factors)) continue;
      output.vertex_shader_kind = patch.kind;
      return true;
    }
    gpu_log::Error(
        "Primitive processor: The tessellation mode {} is not supported for the primitive type {}; please report the "
        "game that uses it",
        uint32_t{draw.tessellation_mode}, uint32_t{draw.type});
    return false;
  }

  switch (draw.type) {
    case kLineList:
    case kLineStrip:
    case kTriangleList:
    case kTriangleStrip:
      return true;
    case kPointList:
      if (host_.point_sprites) return true;
      output.host_type = kTriangleStrip;
      output.vertex_shader_kind = kPointExpansion;
      return true;
    case kRectangleList:
      if (host_.rectangle_lists) return true;
      output.host_type = kTriangleStrip;
      output.vertex_shader_kind = kRectangleExpansion;
      return true;
    case kTriangleFan:
      if (!host_.triangle_fans) output.host_type = kTriangleList;
      return true;
    case kLineLoop:
      if (!host_.line_loops) output.host_type = kLineStrip;
      return true;
    case kQuadList:
      if (!host_.quad_lists) output.host_type = kTriangleList;
      return true;
    default:
      gpu_log::Error("Primitive processor: The primitive type {} is not supported; please report the game that uses it",
                     uint32_t{draw.type});
      return false;
  }
}

bool PrimitiveProcessor::ExpandVertices(const Draw& draw, ProcessOutput& output) const {
  if (draw.source != kIndexBuffer && draw.source != kVertexCounter) return RefuseIndexSource(draw.source);
  const bool is_point = output.vertex_shader_kind == HostVertexShaderKind::kPointExpansion;
  // Three points take 3 * 5 - 1 = 14 indices; 7 rectangle vertices give 2 strips and 9 indices,
  // and the last vertex is left out.
  output.host_count = StripIndexCount(is_point ? draw.count : draw.count / 3);
  output.index_32bit = true;
  output.restart = true;
  // The strips exist whenever this runs: ChooseHostType picks an expansion only for a host without
  // point sprites or without rectangle lists, and InitializeCommon makes them in just these cases.
  output.index_handle = *builtin_.strips;
  output.index_source = IndexSource::kHostBuiltinAuto;
  if (draw.source == kIndexBuffer) {
    output.index_source = IndexSource::kHostBuiltinForDma;
    output.index_endian = draw.endianness;
  }
  return true;
}

bool PrimitiveProcessor::DrawWithoutIndices(const Draw& draw, ProcessOutput& output) const {
  if (draw.needs_edge_factors) {
    gpu_log::Error(
        "Primitive processor: Adaptive tessellation requires 32-bit floating-point edge tessellation factors in the "
        "index buffer, but no index buffer is provided by the guest.");
    return false;
  }
  output.host_count = draw.count;
  if (output.host_type == output.guest_type) return true;
  output.host_count = ConvertedCount(draw.type, draw.count);
  if (draw.type == kLineLoop) {
    // A loop of 4 becomes a strip of 5 without an index buffer, and 4 is the number of the extra
    // vertex that closes it. A loop of fewer than 2 draws nothing.
    output.loop_closing_index = output.host_count ? draw.count : 0;
    return true;
  }
  output.index_source = IndexSource::kHostBuiltinAuto;
  // The built-in lists are written from the first vertex up, so a shorter draw uses the start of
  // one: a fan of 5 takes the first 9 indices.
  output.index_handle = draw.type == kTriangleFan ? *builtin_.fan : *builtin_.quads;
  return true;
}

// On a miss, make writes its decision into result, and Keep copies it into the lookup, which
// stores it as it goes out of scope. Even the decision to draw the game's own buffer is kept,
// which saves another scan. If make fails, nothing is kept and a later draw tries again.
template <typename Make>
bool PrimitiveProcessor::Decide(const IndexBufferKey& key, HostIndices& result, Make make) {
  ConvertedIndexCache::Lookup lookup(cache_, key);
  if (lookup.hit()) {
    result = *lookup.hit();
    return true;
  }
  if (!make()) return false;
  lookup.Keep(result);
  return true;
}

bool PrimitiveProcessor::ConvertType(uint32_t primitive_type, const GuestIndexBuffer& indices, HostIndices& result) {
  type_conversion_.Plan(primitive_type, indices);
  const bool is_32bit = type_conversion_.is_32bit();
  const IndexArea area =
      RequestHostConvertedIndexBufferForCurrentFrame(is_32bit, type_conversion_.host_count(), std::nullopt);
  if (!area.memory) return false;
  type_conversion_.Write(area.memory);
  // When swap_32bit is set, Write has already swapped the indices, so the shader must not do it
  // again.
  result = {.host_count = type_conversion_.host_count(),
            .source = IndexSource::kHostConverted,
            .is_32bit = is_32bit,
            .endianness = indices.swap_32bit ? 0 : indices.endianness,
            .restart = type_conversion_.restart(),
            .handle = area.handle};
  return true;
}

bool PrimitiveProcessor::ReplaceReset(uint32_t base, const GuestIndexBuffer& indices, HostIndices& result) {
  const ResetScan scan = ScanForReset(indices);
  if (!scan.has_reset && !scan.has_all_ones) return true;
  // An index 0xFFFF that isn't the reset index would cut the strip, so it is widened to
  // 0x0000FFFF, which differs from the 32-bit separator 0xFFFFFFFF.
  const bool is_32bit = indices.is_32bit || scan.has_all_ones;
  const IndexArea area = RequestHostConvertedIndexBufferForCurrentFrame(is_32bit, indices.count, base);
  if (!area.memory) return false;
  RewriteReset(indices, is_32bit && !indices.is_32bit, area.memory);
  result.source = IndexSource::kHostConverted;
  result.is_32bit = is_32bit;
  if (indices.swap_32bit) result.endianness = 0;
  result.handle = area.handle;
  return true;
}

bool PrimitiveProcessor::MaskIndices(uint32_t base, const GuestIndexBuffer& indices, HostIndices& result) {
  const IndexArea area = RequestHostConvertedIndexBufferForCurrentFrame(true, indices.count, base);
  if (!area.memory) return false;
  CopyMasked(indices, area.memory);
  result.source = IndexSource::kHostConverted;
  result.endianness = 0;
  result.handle = area.handle;
  return true;
}

bool PrimitiveProcessor::DrawGuestIndices(const Draw& draw, const void* own_indices, ProcessOutput& output) {
  if (draw.needs_edge_factors && !draw.is_32bit) {
    gpu_log::Error(
        "Primitive processor: Adaptive tessellation requires 32-bit floating-point edge tessellation factors in the "
        "index buffer, but 16-bit index buffer is provided by the guest.");
    return false;
  }
  // Process has checked the range, so the mask matters only for an empty buffer at the very end of
  // memory, whose base becomes 0.
  const void* const memory = memory_.physical_membase() + (draw.index_base & (memory::kPhysicalSize - 1));
  // Edge factors are floating-point numbers, so none of them counts as a reset index. SwapIndex
  // puts the reset index into the stored order, in which the scans compare.
  GuestIndexBuffer indices{.data = own_indices ? own_indices : memory,
                           .count = draw.count,
                           .is_32bit = draw.is_32bit,
                           .endianness = draw.endianness,
                           .reset = draw.reset && !draw.needs_edge_factors,
                           .reset_index = SwapIndex(draw.reset_index, draw.endianness),
                           .swap_32bit = draw.is_32bit && !host_.full_32bit_indices};
  // A 16-bit index can't equal such a number, but the conversions cut it to 16 bits, where 0x12345
  // would match 0x2345.
  if (!draw.is_32bit && indices.reset_index > 0xFFFF) indices.reset = false;

  HostIndices result{.host_count = draw.count,
                     .source = IndexSource::kGuestDma,
                     .is_32bit = draw.is_32bit,
                     .endianness = draw.endianness,
                     .restart = indices.reset};
  IndexBufferKey key{.base = draw.index_base,
                     .count = own_indices ? 0 : draw.count,  // the cache knows memory alone
                     .is_32bit = draw.is_32bit,
                     .endianness = draw.endianness,
                     .reset_index = indices.reset ? indices.reset_index : IndexBufferKey::kNoReset};
  if (output.host_type != output.guest_type) {
    // Keeps a type conversion apart from a reset replacement for the same buffer, whose key has
    // type 0.
    key.primitive_type = draw.type;
    if (!Decide(key, result, [&] { return ConvertType(draw.type, indices, result); })) return false;
  } else if (indices.reset && (draw.is_32bit || indices.reset_index != 0xFFFF)) {
    // A 16-bit buffer with 0xFFFF as its reset index doesn't come here and is drawn as it is. A
    // 32-bit one does, since only 24 bits of its indices are compared and the host's reset index
    // has 32.
    if (!Decide(key, result, [&] { return ReplaceReset(draw.index_base, indices, result); })) return false;
  }
  if (result.source == IndexSource::kGuestDma && indices.swap_32bit &&
      output.vertex_shader_kind != HostVertexShaderKind::kPlainVertex) {
    // The key must change: ReplaceReset may just have kept its decision not to copy under the old
    // one, and the lookup would return that.
    key.is_masked_copy = true;
    if (!Decide(key, result, [&] { return MaskIndices(draw.index_base, indices, result); })) return false;
  }

  output.host_count = result.host_count;
  output.index_source = result.source;
  output.index_32bit = result.is_32bit;
  output.index_endian = result.endianness;
  output.restart = result.restart;
  output.index_handle = result.handle;
  return true;
}

bool PrimitiveProcessor::Process(ProcessOutput& output, const void* own_indices) {
  // Taken and cleared before anything can fail, so that the flag holds for one call and doesn't
  // pass to the next draw.
  const bool is_prepared = std::exchange(index_range_prepared, false);
  Draw draw(registers_);
  ProcessOutput result;
  if (!ChooseHostType(draw, result)) return false;
  // Comes after the choice of type, so that a draw refused there logs no corrections, and before
  // the counts and sizes are read.
  draw.Normalize();
  result.guest_count = draw.count;

  const uint32_t index_size = draw.index_size();
  if (draw.source == kIndexBuffer) {
    result.guest_index_base = draw.index_base;
    // Subtracting avoids the sum of base and size, which could wrap past 32 bits, and the first
    // test keeps the subtraction itself from wrapping.
    if (draw.index_base > memory::kPhysicalSize || index_size > memory::kPhysicalSize - draw.index_base) {
      gpu_log::Error(
          "Primitive processor: Index buffer at 0x{:08X}, 0x{:X} bytes required, is out of the physical memory bounds",
          draw.index_base, index_size);
      return false;
    }
  }

  if (IsExpanded(result.vertex_shader_kind)) {
    if (!ExpandVertices(draw, result)) return false;
  } else if (draw.source == kVertexCounter) {
    if (!DrawWithoutIndices(draw, result)) return false;
  } else if (draw.source == kIndexBuffer) {
    if (!DrawGuestIndices(draw, own_indices, result)) return false;
  } else {
    return RefuseIndexSource(draw.source);
  }

  const bool reads_guest_indices =
      result.index_source == IndexSource::kGuestDma || result.index_source == IndexSource::kHostBuiltinForDma;
  // Converted copies and draws without the game's indices skip this, as the GPU doesn't read the
  // buffer then.
  if (reads_guest_indices && !is_prepared && !shared_memory_.PrepareRange(draw.index_base, index_size)) {
    gpu_log::Error(
        "PrimitiveProcessor: Failed to request index buffer 0x{:08X}, 0x{:X} bytes needed, in the shared memory",
        draw.index_base, index_size);
    return false;
  }
  output = result;
  return true;
}

}  // namespace rex::graphics
