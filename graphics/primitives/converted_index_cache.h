// What was decided and converted for the index buffers of this frame: games draw the same buffer in several passes.
// A write into a buffer's memory drops what was made from it, and so does the end of the frame, since converted copies
// lie in memory that is used anew then.
#pragma once

#include <array>
#include <cstdint>
#include <mutex>
#include <utility>
#include <vector>

#include "graphics/primitives/index_source.h"
#include "rex/memory.h"

namespace rex::graphics {

struct IndexBufferKey {
  static constexpr uint32_t kNoReset = 0xFFFFFFFF;
  uint32_t base = 0;   // physical address
  uint32_t count = 0;  // at most 65,535 indices; 0: the result isn't kept
  bool is_32bit = false;
  uint32_t endianness = 0;
  uint32_t reset_index = kNoReset;
  uint32_t primitive_type = 0;  // of a conversion to another type
  bool is_masked_copy = false;

  uint32_t size() const { return count * (is_32bit ? 4 : 2); }
  bool operator==(const IndexBufferKey&) const = default;
};

class ConvertedIndexCache {
 public:
  explicit ConvertedIndexCache(memory::Memory& memory);
  ~ConvertedIndexCache();
  ConvertedIndexCache(const ConvertedIndexCache&) = delete;

  // One decision. The drawing thread makes one at a time.
  class Lookup {
   public:
    Lookup(ConvertedIndexCache& cache, const IndexBufferKey& key);
    ~Lookup();  // keeps the result, unless the buffer was written to in the meantime
    Lookup(const Lookup&) = delete;

    const HostIndices* hit() const { return is_hit_ ? &result_ : nullptr; }
    void Keep(const HostIndices& result);

   private:
    ConvertedIndexCache& cache_;
    const IndexBufferKey key_;
    HostIndices result_;
    bool is_hit_ = false;
    bool is_kept_ = false;
  };

  void EndFrame();

 private:
  // Lists are linked by index.
  static constexpr uint32_t kNone = 0xFFFFFFFF;
  // Physical memory in pieces that are longer than any index buffer, so that a buffer touches two at most.
  static constexpr uint32_t kBucketSizeLog2 = 18;
  static constexpr uint32_t kBucketCount = memory::kPhysicalSize >> kBucketSizeLog2;
  static constexpr uint32_t kHashSize = 1024;

  struct Link {
    uint32_t previous = kNone;
    uint32_t next = kNone;
  };
  struct Entry {
    IndexBufferKey key;
    HostIndices result;
    Link in_bucket[2];              // of the buffer's first and last bucket
    uint32_t next_of_hash = kNone;  // or the next free entry
  };

  static std::pair<uint32_t, uint32_t> OnPhysicalMemoryInvalidated(void* context, uint32_t start, uint32_t length,
                                                                   bool exact);
  static uint32_t HashOf(const IndexBufferKey& key);
  const Entry* Find(const IndexBufferKey& key) const;
  void Watch(const IndexBufferKey& key);
  void Store(const IndexBufferKey& key, const HostIndices& result);
  bool DropOverlapping(uint32_t bucket, uint32_t start, uint32_t end);
  void Remove(uint32_t index);
  Link& LinkIn(uint32_t bucket, uint32_t index);
  void Clear();

  memory::Memory& memory_;
  void* invalidation_callback_ = nullptr;

  std::mutex mutex_;        // guards what follows; not held while the memory is called
  IndexBufferKey pending_;  // looked up and not yet stored
  bool pending_is_stale_ = false;
  std::vector<Entry> entries_;
  uint32_t free_ = kNone;
  std::array<uint32_t, kHashSize> hashes_;
  std::array<uint32_t, kBucketCount> buckets_;
  std::array<uint64_t, kBucketCount / 64> occupied_buckets_;
};

}  // namespace rex::graphics
