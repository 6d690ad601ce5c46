// Decides how the host draws what the console's GPU was told to draw: with which primitive type, which form of the
// vertex shader, and which indices. What the host can't draw in place is converted.
#pragma once

#include <functional>
#include <optional>

#include "graphics/memory/shared_memory.h"
#include "graphics/primitives/converted_index_cache.h"
#include "graphics/primitives/host_vertex_shader_kind.h"
#include "graphics/primitives/index_conversion.h"
#include "graphics/registers/guest_registers.h"

namespace rex::graphics {

class PrimitiveProcessor {
 public:
  struct ProcessOutput {
    uint32_t guest_type = 0;
    uint32_t host_type = 0;  // numbered as the guest's
    HostVertexShaderKind vertex_shader_kind = HostVertexShaderKind::kPlainVertex;
    uint32_t tessellation_mode = 0;
    uint32_t guest_count = 0;
    uint32_t host_count = 0;          // vertices or indices
    uint32_t loop_closing_index = 0;  // this host vertex stands for the game's first one; 0: none does
    IndexSource index_source = IndexSource::kNoIndices;
    uint32_t guest_index_base = 0;
    bool index_32bit = false;
    uint32_t index_endian = 0;  // what the vertex shader still has to swap
    bool restart = false;
    uint64_t index_handle = kNoIndexHandle;
  };

  PrimitiveProcessor(const GuestRegisters& registers, memory::Memory& memory, SharedMemory& shared_memory);
  virtual ~PrimitiveProcessor() = default;
  PrimitiveProcessor(const PrimitiveProcessor&) = delete;

  // Once for each draw. False: it can't be drawn, and the output is untouched. `own_indices` are those of a draw that
  // came with its data: by now, their memory may hold something else. Null: guest memory has them.
  bool Process(ProcessOutput& output, const void* own_indices = nullptr);
  void EndFrame() { cache_.EndFrame(); }

  // The draw's ranges are in the GPU's copy already. Counts for the next call of Process only.
  bool index_range_prepared = false;

 protected:
  struct HostSupport {
    bool full_32bit_indices = false;  // the vertex shader swaps and masks them
    bool triangle_fans = false;
    bool line_loops = false;
    bool quad_lists = false;
    bool point_sprites = false;
    bool rectangle_lists = false;
  };
  bool InitializeCommon(const HostSupport& host);

  // An immutable index buffer. `fill` writes its contents to zeroed memory.
  using Fill = std::function<void(void* contents)>;
  virtual bool InitializeBuiltinIndexBuffer(uint64_t size, const Fill& fill) = 0;

  // Room for indices until the frame ends; null when there is none. With `alignment_address` the memory agrees with it
  // in the low four bits, as far as indices of that size may.
  struct IndexArea {
    void* memory = nullptr;
    uint64_t handle = kNoIndexHandle;
  };
  virtual IndexArea RequestHostConvertedIndexBufferForCurrentFrame(bool is_32bit, uint32_t count,
                                                                   std::optional<uint32_t> alignment_address) = 0;

 private:
  struct Draw;
  struct BuiltinBlocks {
    std::optional<uint64_t> strips, fan, quads;  // offsets
  };

  bool ChooseHostType(const Draw& draw, ProcessOutput& output) const;
  bool ExpandVertices(const Draw& draw, ProcessOutput& output) const;
  bool DrawWithoutIndices(const Draw& draw, ProcessOutput& output) const;
  bool DrawGuestIndices(const Draw& draw, const void* own_indices, ProcessOutput& output);

  // Looks a decision up, or makes it.
  template <typename Make>
  bool Decide(const IndexBufferKey& key, HostIndices& result, Make make);
  bool ConvertType(uint32_t primitive_type, const GuestIndexBuffer& indices, HostIndices& result);
  bool ReplaceReset(uint32_t base, const GuestIndexBuffer& indices, HostIndices& result);
  bool MaskIndices(uint32_t base, const GuestIndexBuffer& indices, HostIndices& result);

  const GuestRegisters& registers_;
  memory::Memory& memory_;
  SharedMemory& shared_memory_;

  HostSupport host_;
  BuiltinBlocks builtin_;
  TypeConversion type_conversion_;
  ConvertedIndexCache cache_;
};

}  // namespace rex::graphics
