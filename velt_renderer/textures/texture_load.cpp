/*
 * Works out, without touching a device, how a guest texture's levels go through a buffer into a
 * host texture. For each stored level Store reserves space at the buffer's end and adds one
 * dispatch for each layer; Copy then adds the copies from that space into the host's levels. Small
 * levels may share one stored level, the packed tail, which is stored once and copied from several
 * times. A Planner serves for one plan, since Plan moves the result out.
 */
#include "velt_renderer/textures/texture_load.h"

#include <algorithm>

#include "graphics/textures/texture_format.h"

namespace velt_renderer {

using namespace rex::graphics;
using texture_layout::GuestLayout;
using texture_layout::LevelLayout;
using texture_layout::PackedMipPosition;
using texture_layout::TailPosition;

namespace {

// Both round up, but to different things: with 10 and 4 RoundUp gives 12, the next multiple, and
// Divide gives 3, the number of units.
uint32_t RoundUp(uint32_t value, uint32_t unit) { return (value + unit - 1) / unit * unit; }
uint32_t Divide(uint32_t value, uint32_t unit) { return (value + unit - 1) / unit; }

class Planner {
 public:
  Planner(const TextureKey& key, const GuestLayout& layout, LoadProgram program)
      : key_(key), layout_(layout), guest_(*LookupTextureFormat(key.format)), program_(GetLoadProgram(program)) {}

  TextureLoadPlan Plan(bool base, bool mips) {
    if (base) {
      // A base that lies in the packed tail is stored whole as well; Copy finds its place within.
      const Stored stored = Store(layout_.base, 0, 0);
      Copy(stored, 0);
    }
    if (mips && key_.last_level > 0) PlanMips();
    return std::move(plan_);
  }

 private:
  // A stored level, one of its own or the packed tail, as it comes to lie in the buffer.
  struct Stored {
    uint64_t offset;
    uint32_t pitch;  // bytes
    uint32_t rows;
    uint64_t layer_size;
  };

  // The levels from the packed tail's first on share one record; when that is the base's, the mips have the first.
  void PlanMips() {
    // With the tail from level 5 and a last level of 8, levels 1 to 5 are stored and the fifth
    // serves the copies of 5 to 8. With the tail from level 0, a single pass stores record 0 as
    // level 1, so that it is read from the mips' memory and not the base's.
    const uint32_t first_packed = layout_.packed_level;
    const uint32_t last_stored = first_packed == 0 ? 1 : std::min(key_.last_level, first_packed);
    for (uint32_t level = 1; level <= last_stored; ++level) {
      const uint32_t record = first_packed == 0 ? 0 : level;
      const Stored stored = Store(layout_.mips[record], level, layout_.mip_offsets[record]);
      const bool is_tail = layout_.has_packed_tail() && level >= first_packed;
      for (uint32_t copied = level; copied <= (is_tail ? key_.last_level : level); ++copied) Copy(stored, copied);
    }
  }

  Stored Store(const LevelLayout& guest, uint32_t level, uint32_t guest_offset) {
    const bool is_tail = layout_.has_packed_tail() && level >= layout_.packed_level;
    // A tail holds several levels, so its rows come from the stored height and not from the size
    // of one level.
    const uint32_t texel_rows = is_tail ? guest.height * guest_.block_height : std::max(key_.height() >> level, 1u);
    Stored stored;
    stored.offset = plan_.size;
    // A thread writes whole groups of blocks, so a row needs room for the last one: 10 blocks at 4
    // to a thread and 8 bytes each take 12 * 8 = 96 bytes.
    stored.pitch = RoundUp(guest.width, program_.blocks_per_thread) * program_.target_bytes;
    stored.rows = program_.rows == 1 ? guest.height : texel_rows;
    stored.layer_size = uint64_t{stored.pitch} * stored.rows * guest.depth;
    plan_.size += stored.layer_size * key_.layers();

    LoadConstants constants;
    constants.flags = key_.tiled * kLoadTiled | key_.is_3d() * kLoad3D | key_.endianness << kLoadEndiannessShift;
    // Counted in blocks when tiled, in bytes when linear.
    constants.source_pitch = key_.tiled ? guest.row_pitch / program_.source_bytes : guest.row_pitch;
    constants.source_rows = guest.slice_rows;
    constants.width = guest.width;
    constants.height = guest.height;
    constants.depth = guest.depth;
    constants.target_pitch = stored.pitch;
    constants.texel_rows = texel_rows;
    const uint32_t blocks_per_group = kLoadGroupWidth * program_.blocks_per_thread;
    for (uint32_t layer = 0; layer < key_.layers(); ++layer) {
      // Only the two offsets differ between layers. The target's has 32 bits, so a plan's buffer
      // has to stay below 4 GiB.
      constants.source_offset = guest_offset + layer * guest.array_slice_stride;
      constants.target_offset = static_cast<uint32_t>(stored.offset + layer * stored.layer_size);
      plan_.dispatches.push_back(
          {level == 0,
           constants,
           {Divide(guest.width, blocks_per_group), Divide(guest.height, kLoadGroupHeight), guest.depth}});
    }
    return stored;
  }

  void Copy(const Stored& stored, uint32_t level) {
    TailPosition position;
    if (layout_.has_packed_tail() && level >= layout_.packed_level) {
      position = PackedMipPosition(key_.width(), key_.height(), key_.depth(), key_.format, level);
    }
    TextureLoadPlan::Copy copy;
    copy.level = level;
    // Each side halves until it is 1: level 7 of 256x64 is 2x1.
    copy.box.MaxX = std::max(key_.width() >> level, 1u);
    copy.box.MaxY = std::max(key_.height() >> level, 1u);
    copy.box.MaxZ = std::max(key_.depth() >> level, 1u);
    copy.row_stride = stored.pitch;
    copy.depth_stride = uint64_t{stored.pitch} * stored.rows;
    // Where the level starts inside the tail. The position is in blocks, and a row of blocks takes
    // program_.rows rows of the buffer.
    const uint64_t within_layer = uint64_t{position.x} * program_.target_bytes +
                                  uint64_t{position.y} * program_.rows * stored.pitch + position.z * copy.depth_stride;
    for (copy.layer = 0; copy.layer < key_.layers(); ++copy.layer) {
      copy.offset = stored.offset + copy.layer * stored.layer_size + within_layer;
      plan_.copies.push_back(copy);
    }
  }

  const TextureKey key_;
  const GuestLayout& layout_;
  const TextureFormatInfo& guest_;
  const LoadProgramInfo& program_;
  TextureLoadPlan plan_;
};

}  // namespace

// The plan is empty, with size 0, when no base is asked for and the mips are not wanted or there
// are none.
TextureLoadPlan PlanTextureLoad(const TextureKey& key, const GuestLayout& layout, LoadProgram program, bool base,
                                bool mips) {
  return Planner(key, layout, program).Plan(base, mips);
}

}  // namespace velt_renderer
