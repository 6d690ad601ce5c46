// The host's textures in place of the guest memory that the game's resolves write.
//
// A resolve's pixels stay on the GPU: the guest's memory is only marked, so that a draw that reads it there finds the
// texture. A write by the game's processor ends that; a change by the memory manager does when the data differs.
//
// The memory manager's callback may come on any thread. All else is the renderer thread's.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <vector>

#include "graphics_kit/render_device.h"
#include "rex/memory.h"
#include "velt_renderer/device/render_targets.h"

namespace velt_renderer {

struct ResolveKey {
  uint32_t address = 0;  // first: all textures at one address are neighbours
  uint32_t format = 0;   // the guest's texture format
  uint32_t width = 0;    // guest pixels
  uint32_t height = 0;
  uint32_t layers = 1;  // 6 for a cube
  bool cube = false;
  TargetKind kind = TargetKind::kScaled;  // of the target that it was resolved from
  auto operator<=>(const ResolveKey&) const = default;
};

struct ResolvedTexture {
  ResolveKey key;
  Diligent::RefPtr<Diligent::ITexture> texture;      // null: it could not be made
  Diligent::RefPtr<Diligent::ITextureView> view_2d;  // of the first layer; not of a cube
  Diligent::ITextureView* shader_view = nullptr;     // of all layers
  uint32_t host_width = 0;
  uint32_t host_height = 0;
  Diligent::TEXTURE_FORMAT host_format = Diligent::TEX_FORMAT_UNKNOWN;
  Scale scale;

  uint32_t guest_size = 0;        // bytes of guest memory that the last resolve covers; 0 before the first
  bool invalidated = false;       // guest memory holds something else now
  bool marked = false;            // its memory counts as resolved
  uint64_t guest_hash = 0;        // of the memory when it was marked
  uint64_t resolve_sequence = 0;  // larger is newer
  uint64_t last_used_frame = 0;
  uint64_t last_resolve_frame = 0;

  // Depth and stencil as the guest sees them in an 8_8_8_8 texture.
  Diligent::RefPtr<Diligent::ITexture> packed_texture;
  Diligent::ITextureView* packed_shader_view = nullptr;
  bool packed_wanted = false;  // a draw has read it so
  bool packed_ready = false;   // the last resolve has written it

  Diligent::ITextureView* LevelView(uint32_t slice);  // to draw into; null where there is none
  Diligent::ITextureView* PackedTexture(Diligent::IRenderDevice* device, uint32_t slice);  // the same, made when asked

 private:
  std::vector<Diligent::RefPtr<Diligent::ITextureView>> slice_views_;
  std::vector<Diligent::RefPtr<Diligent::ITextureView>> packed_slice_views_;
};

// What is asked of the GPU's copy of guest memory.
struct GuestMemoryAccess {
  rex::memory::Memory* memory = nullptr;  // null: not attached
  std::function<void(uint32_t address, uint32_t size)> mark_resolved;
  std::function<void(uint32_t address, uint32_t size)> unmark_resolved;
};

// Unknown where a resolve can't write that format.
Diligent::TEXTURE_FORMAT ResolveHostFormat(uint32_t guest_texture_format);

class ResolvedTextures {
 public:
  struct Events {
    uint32_t invalidated = 0;
    uint32_t kept = 0;
    uint32_t guest_reads = 0;  // draws that read memory where a resolved texture was
  };

  ResolvedTextures() = default;
  ~ResolvedTextures();
  void Initialize(Diligent::IRenderDevice* device) { device_ = device; }
  void SetGuestMemory(GuestMemoryAccess access);  // an empty one detaches

  // Drops what the game has written over since the last call; every look-up does so first.
  void ApplyInvalidations();
  ResolvedTexture* GetOrCreate(ResolveKey key, Scale scale = {});   // null when it can't be made
  void NoteResolve(ResolvedTexture& texture, uint32_t guest_size);  // after it was drawn into
  // The newest at the address, or null when guest memory has changed since, whatever older ones there are.
  ResolvedTexture* FindNewest(uint32_t address);
  ResolvedTexture* FindNewest(uint32_t address, bool cube);
  void NoteGuestRead(uint32_t address);  // a draw reads guest memory there

  uint8_t* HostPointer(uint32_t address) const;  // null without guest memory
  uint64_t HashGuestData(const ResolvedTexture& texture) const;

  // Moves on whenever the answers of the look-ups may change.
  uint64_t generation() const { return generation_; }
  uint64_t frame() const { return frame_; }
  size_t count() const { return textures_.size(); }
  uint64_t MemorySize() const;
  // Once a frame. Now and then releases what was not used for that many frames: invalidated ones, and others while all
  // take more than the budget.
  ReleaseStats ReleaseUnused(uint64_t frames, uint64_t budget);
  Events TakeEvents();

 private:
  struct Range {
    uint32_t first;
    uint32_t last;
    bool written;  // by the game's processor; otherwise the memory was allocated, released or read into
  };
  struct Gone {
    ResolveKey key;
    uint64_t last_resolve_frame;
    uint64_t gone_frame;
    bool freed;
    bool reported = false;
  };

  static std::pair<uint32_t, uint32_t> OnGuestMemoryInvalidated(void* context, uint32_t start, uint32_t length,
                                                                bool exact);
  void Check(ResolvedTexture& texture, const std::vector<Range>& ranges);
  void Keep(const ResolvedTexture& texture, const Range& range);
  void Invalidate(ResolvedTexture& texture, const Range& range, const char* reason);
  void ReleaseMarks(uint32_t start, uint32_t length);
  ResolvedTexture* Newest(uint32_t address, const bool* cube);
  bool Create(ResolvedTexture& texture);

  Diligent::IRenderDevice* device_ = nullptr;
  std::map<ResolveKey, ResolvedTexture> textures_;  // also those that could not be made
  std::map<uint32_t, Gone> gone_;                   // by address
  uint64_t resolves_ = 0;
  uint64_t generation_ = 1;
  uint64_t frame_ = 0;
  GuestMemoryAccess access_;
  void* callback_ = nullptr;
  Events events_;
  uint32_t invalidated_lines_ = 0;
  uint32_t kept_lines_ = 0;
  uint32_t guest_read_lines_ = 0;

  std::atomic<bool> has_pending_{false};
  std::mutex mutex_;  // guards pending_
  std::vector<Range> pending_;
};

}  // namespace velt_renderer
