// Keeps the GPU's copy of guest memory as the game sees its memory, at the price of what changed.
//
// A frame, in the order of its calls:
//
//   memory.PrepareRange(address, length);   // whatever a draw reads; a texture load asks within a TextureRequest
//   memory.TransitionForDraws();            // before the draw that reads it
//   memory.BeginFrame();
//
// Pages that the game writes all the time aren't watched but compared, see PageHistory. Every page that is brought over
// is compared by hash as well: games write the same bytes again more often than one would think. What changed is copied
// once, straight into the memory that the GPU reads.
#pragma once

#include <memory>
#include <optional>

#include "graphics/memory/check_threads.h"
#include "graphics/memory/page_history.h"
#include "graphics/memory/shared_memory.h"
#include "velt_renderer/memory/guest_memory_buffer.h"
#include "velt_renderer/memory/map_ahead.h"
#include "velt_renderer/memory/page_copies.h"

namespace velt_renderer {

// All calls come from the renderer's thread, but for the base's InvalidateRange.
class GuestMemory final : public rex::graphics::SharedMemory {
 public:
  GuestMemory(rex::memory::Memory& memory, Diligent::IRenderDevice* device, RecordQueue& queue);
  ~GuestMemory() override;

  bool Initialize();  // false: the GPU has no room for the copy
  void BeginFrame();
  void TransitionForDraws() { buffer_.TransitionForDraws(); }
  const GuestMemoryBuffer& buffer() const { return buffer_; }

  // The pages hold what a resolve made, on the GPU only: the game's writes into them stay heard.
  void MarkResolved(uint32_t address, uint32_t size);
  void UnmarkResolved(uint32_t address, uint32_t size);
  // Gives the GPU what a draw's memory held when the game made the draw. Guest memory stays as it is, and comes over
  // again at the next preparation. False when it still holds the same.
  bool WriteBack(uint32_t address, const void* data, uint32_t size);

  // While one lives, ranges are prepared for textures: their pages are watched, whatever was known of them.
  class TextureRequest {
   public:
    explicit TextureRequest(GuestMemory& memory) : memory_(memory) { ++memory_.texture_request_depth_; }
    ~TextureRequest() { --memory_.texture_request_depth_; }
    TextureRequest(const TextureRequest&) = delete;

   private:
    GuestMemory& memory_;
  };
  // While one lives, an unwatched page is compared once and then taken as current: for the draws of one batch.
  class Batch {
   public:
    explicit Batch(GuestMemory& memory) : memory_(memory) {
      ++memory_.batch_number_;
      memory_.in_batch_ = true;
    }
    ~Batch() { memory_.in_batch_ = false; }
    Batch(const Batch&) = delete;

   private:
    GuestMemory& memory_;
  };

  struct DrawStatistics {
    uint64_t compared_bytes = 0;   // of unwatched pages
    uint64_t unchanged_bytes = 0;  // compared and not brought over
    uint64_t uploaded_bytes = 0;
    uint32_t uploads = 0;
    uint64_t unbarriered_uploads = 0;  // without waiting for the one before
  };
  DrawStatistics TakeDrawStatistics();  // since the last time
  struct MirrorStatistics {
    uint64_t cpu_invalidations = 0;  // writes by the game that were heard
    uint64_t cpu_invalidated_pages = 0;
    uint64_t validated_runs = 0;
    uint64_t validated_pages = 0;
    uint64_t used_bytes = 0;  // up to the highest page since the beginning
  };
  MirrorStatistics TakeMirrorStatistics();
  uint64_t upload_count() const { return upload_count_; }  // since the beginning
  int32_t unwatched_pages() const { return history_.unwatched_pages(); }
  uint64_t copy_committed_bytes() const { return copies_.committed_bytes(); }

 protected:
  bool UploadRanges(const std::vector<rex::graphics::PageRun>& runs) override;

 private:
  enum class CheckKind : uint8_t { kNone, kCopy, kHash };
  struct CheckItem {
    uint32_t page;
    CheckKind kind;
    bool is_unchanged = false;
    uint32_t place = 0;  // in bytes, of a changed page among those that are copied
  };

  void MakePagesValid(rex::graphics::PageRun run);
  void AddChecks(rex::graphics::PageRun run);
  bool MayBeUnchanged(const CheckItem& item) const;
  void Check(CheckItem& item);
  void CheckPages();
  void CopyPages();
  void UploadChangedPages();
  void UploadRun(const CheckItem* first, const CheckItem* end);
  void CountUpload(uint32_t size);
  void GiveUpCopies();
  bool GpuHoldsPages(uint32_t address, uint32_t size);  // as guest memory has them now
  template <typename Change>
  void ForPages(uint32_t address, uint32_t size, Change change);

  const uint8_t* GuestPage(uint32_t page) const { return memory().physical_membase() + Address(page); }
  uint32_t Address(uint32_t page) const { return page << page_size_log2(); }
  uint32_t page_size() const { return 1u << page_size_log2(); }

  Diligent::IRenderDevice* const device_;
  GuestMemoryBuffer buffer_;
  rex::graphics::PageHistory history_;
  int32_t texture_request_depth_ = 0;

  // What the GPU's copy holds of each page: its hash, and a copy on the CPU where that is of use.
  std::vector<uint64_t> page_hashes_;  // 0: not known
  std::vector<uint8_t> copy_valid_;
  PageCopies copies_;
  std::vector<uint8_t> changes_in_a_row_;  // that checks found in each page
  bool compare_by_copy_ = false;

  std::vector<uint32_t> batch_stamps_;  // by page: the batch that has compared it
  uint32_t batch_number_ = 0;
  bool in_batch_ = false;

  std::vector<CheckItem> check_items_;  // of the upload under way
  std::unique_ptr<rex::graphics::CheckThreads> check_threads_;
  std::optional<MapAhead> map_ahead_;

  GlobalWatch* watch_ = nullptr;
  std::atomic<uint64_t> cpu_invalidations_{0};
  std::atomic<uint64_t> cpu_invalidated_pages_{0};
  DrawStatistics draw_statistics_;
  MirrorStatistics mirror_statistics_;
  uint64_t upload_count_ = 0;
};

}  // namespace velt_renderer
