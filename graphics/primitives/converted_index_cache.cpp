/*
 * Remembers what was decided for an index buffer, in a pool of entries that are linked by index.
 * Each entry is in one hash chain, by which a Lookup finds it, and in the list of each piece of
 * memory that its buffer touches, by which an invalidation finds it. A Lookup that misses marks
 * its key as pending and watches the memory before the caller converts; its destructor stores the
 * result if no write came in between.
 */
#include "graphics/primitives/converted_index_cache.h"

#include <algorithm>
#include <bit>

#include "graphics/primitives/fail_assertion.h"
#include "graphics/registers/cached_flag.h"

namespace rex::graphics {
namespace {

const CachedFlag<int32_t> kMinimumIndices("primitive_processor_cache_min_indices");

constexpr std::pair<uint32_t, uint32_t> kNothingDropped{0, 0xFFFFFFFF};

// A negative minimum turns the cache off, while 0 and 1 both admit every buffer that isn't empty.
// A count of 0 is refused because it marks a lookup that does nothing.
bool IsWorthKeeping(const IndexBufferKey& key) {
  const int32_t minimum = kMinimumIndices.value();
  return minimum >= 0 && key.count > 0 && key.count >= static_cast<uint32_t>(minimum);
}

}  // namespace

ConvertedIndexCache::ConvertedIndexCache(memory::Memory& memory) : memory_(memory) { Clear(); }

ConvertedIndexCache::~ConvertedIndexCache() {
  if (invalidation_callback_) memory_.UnregisterPhysicalMemoryInvalidationCallback(invalidation_callback_);
}

ConvertedIndexCache::Lookup::Lookup(ConvertedIndexCache& cache, const IndexBufferKey& key)
    : cache_(cache), key_(IsWorthKeeping(key) ? key : IndexBufferKey{}) {
  if (key_.count == 0) return;
  {
    std::lock_guard lock(cache_.mutex_);
    if (const Entry* entry = cache_.Find(key_)) {
      result_ = entry->result;
      is_hit_ = true;
      return;
    }
    // Pending is set before the watch and before the caller reads an index, so that a write during
    // the conversion marks it as stale instead of going unnoticed.
    cache_.pending_ = key_;
    cache_.pending_is_stale_ = false;
  }
  // The lock is released by now: the callback takes the same mutex, which one thread can't lock
  // twice.
  cache_.Watch(key_);
}

void ConvertedIndexCache::Lookup::Keep(const HostIndices& result) {
  result_ = result;
  is_kept_ = true;
}

ConvertedIndexCache::Lookup::~Lookup() {
  if (key_.count == 0 || is_hit_) return;
  std::lock_guard lock(cache_.mutex_);
  if (is_kept_ && !cache_.pending_is_stale_) cache_.Store(key_, result_);
  cache_.pending_ = {};
}

// From now on a write into the buffer is heard.
void ConvertedIndexCache::Watch(const IndexBufferKey& key) {
  if (!invalidation_callback_) {
    invalidation_callback_ = memory_.RegisterPhysicalMemoryInvalidationCallback(OnPhysicalMemoryInvalidated, this);
  }
  memory_.EnablePhysicalMemoryAccessCallbacks(key.base, key.size(), true, false);
}

uint32_t ConvertedIndexCache::HashOf(const IndexBufferKey& key) {
  const uint32_t kind =
      key.primitive_type << 4 | key.endianness << 2 | key.is_32bit << 1 | uint32_t{key.is_masked_copy};
  return ((key.base ^ key.count << 8 ^ kind << 22 ^ key.reset_index) * 0x9E3779B1u) >>
         (32 - std::countr_zero(kHashSize));
}

const ConvertedIndexCache::Entry* ConvertedIndexCache::Find(const IndexBufferKey& key) const {
  for (uint32_t index = hashes_[HashOf(key)]; index != kNone; index = entries_[index].next_of_hash) {
    if (entries_[index].key == key) return &entries_[index];
  }
  return nullptr;
}

// A buffer of 32 bytes at 0x3FFF0 lies in buckets 0 and 1, and its links for them are in places 0
// and 1. A bucket below the first wraps to a huge place and fails as well.
ConvertedIndexCache::Link& ConvertedIndexCache::LinkIn(uint32_t bucket, uint32_t index) {
  Entry& entry = entries_[index];
  const uint32_t place = bucket - (entry.key.base >> kBucketSizeLog2);
  if (place > 1) FailAssertion(__FILE__, __LINE__, "place <= 1", "An index buffer touches two buckets at most");
  return entry.in_bucket[place];
}

void ConvertedIndexCache::Store(const IndexBufferKey& key, const HostIndices& result) {
  uint32_t index = free_;
  if (index == kNone) {
    index = static_cast<uint32_t>(entries_.size());
    entries_.emplace_back();
  } else {
    free_ = entries_[index].next_of_hash;
  }
  uint32_t& hash = hashes_[HashOf(key)];
  entries_[index] = {key, result, {}, hash};
  hash = index;

  // The last byte decides, so a buffer that ends exactly on a bucket's border stays out of the
  // next one.
  const uint32_t last_bucket = (key.base + key.size() - 1) >> kBucketSizeLog2;
  for (uint32_t bucket = key.base >> kBucketSizeLog2; bucket <= last_bucket; ++bucket) {
    uint32_t& head = buckets_[bucket];
    LinkIn(bucket, index) = {kNone, head};
    if (head != kNone) LinkIn(bucket, head).previous = index;
    head = index;
    occupied_buckets_[bucket / 64] |= uint64_t{1} << bucket % 64;
  }
}

void ConvertedIndexCache::Remove(uint32_t index) {
  Entry& entry = entries_[index];
  const uint32_t last_bucket = (entry.key.base + entry.key.size() - 1) >> kBucketSizeLog2;
  for (uint32_t bucket = entry.key.base >> kBucketSizeLog2; bucket <= last_bucket; ++bucket) {
    const Link link = LinkIn(bucket, index);
    (link.previous == kNone ? buckets_[bucket] : LinkIn(bucket, link.previous).next) = link.next;
    if (link.next != kNone) LinkIn(bucket, link.next).previous = link.previous;
    if (buckets_[bucket] == kNone) occupied_buckets_[bucket / 64] &= ~(uint64_t{1} << bucket % 64);
  }
  uint32_t* reference = &hashes_[HashOf(entry.key)];
  while (*reference != index) reference = &entries_[*reference].next_of_hash;
  *reference = entry.next_of_hash;
  // Only now, out of its chain, can the entry lend next_of_hash to the free list.
  entry.next_of_hash = free_;
  free_ = index;
}

bool ConvertedIndexCache::DropOverlapping(uint32_t bucket, uint32_t start, uint32_t end) {
  bool any = false;
  for (uint32_t index = buckets_[bucket]; index != kNone;) {
    const IndexBufferKey& key = entries_[index].key;
    const uint32_t next = LinkIn(bucket, index).next;
    // Both ranges are half-open: a buffer from 0x1000 to 0x1200 survives a write that starts at
    // 0x1200.
    if (key.base < end && key.base + key.size() > start) {
      Remove(index);
      any = true;
    }
    index = next;
  }
  return any;
}

std::pair<uint32_t, uint32_t> ConvertedIndexCache::OnPhysicalMemoryInvalidated(void* context, uint32_t start,
                                                                               uint32_t length, bool exact) {
  if (length == 0 || start >= memory::kPhysicalSize) return kNothingDropped;
  uint32_t end = start + std::min(length, memory::kPhysicalSize - start);
  // An inexact range grows to whole buckets: 0x41234 to 0x41244 becomes 0x40000 to 0x80000, and if
  // an entry is dropped, the returned pair reports the larger range.
  if (!exact) {
    constexpr uint32_t kInBucket = (1u << kBucketSizeLog2) - 1;
    start &= ~kInBucket;
    end = (end + kInBucket) & ~kInBucket;
  }
  auto& self = *static_cast<ConvertedIndexCache*>(context);
  std::lock_guard lock(self.mutex_);
  const IndexBufferKey& pending = self.pending_;
  if (pending.count && pending.base < end && pending.base + pending.size() > start) self.pending_is_stale_ = true;

  bool any = false;
  const uint32_t last_bucket = (end - 1) >> kBucketSizeLog2;
  for (uint32_t word = (start >> kBucketSizeLog2) / 64; word <= last_bucket / 64; ++word) {
    // The loop walks a copy of the word, since dropping an entry may clear bits in the original.
    // Bit 3 of word 1 is bucket 67.
    for (uint64_t occupied = self.occupied_buckets_[word]; occupied; occupied &= occupied - 1) {
      const uint32_t bucket = word * 64 + static_cast<uint32_t>(std::countr_zero(occupied));
      if (bucket >= start >> kBucketSizeLog2 && bucket <= last_bucket) any |= self.DropOverlapping(bucket, start, end);
    }
  }
  return any ? std::pair(start, end - start) : kNothingDropped;
}

void ConvertedIndexCache::Clear() {
  hashes_.fill(kNone);
  buckets_.fill(kNone);
  occupied_buckets_.fill(0);
  entries_.clear();  // keeps its memory
  free_ = kNone;
}

void ConvertedIndexCache::EndFrame() {
  std::lock_guard lock(mutex_);
  // Removed entries still count in entries_, so an empty vector means that nothing was stored
  // since the last Clear and the tables are still empty.
  if (!entries_.empty()) Clear();
}

}  // namespace rex::graphics
