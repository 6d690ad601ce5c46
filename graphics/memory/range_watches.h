// Who waits for the next change of which pages. A watch is called once and is then gone.
//
// Guarded by the global critical region, which everyone here holds already.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

namespace rex::graphics {

// The caller's lock on the global critical region.
using GlobalLock = std::unique_lock<std::recursive_mutex>;

// Records in blocks that are used again and again.
template <typename Record>
class RecordPool {
 public:
  Record* Take() {
    if (Record* record = free_) {
      free_ = record->next_free;
      return record;
    }
    if (used_ == kBlockSize) {
      blocks_.push_back(std::make_unique<Record[]>(kBlockSize));
      used_ = 0;
    }
    return &blocks_.back()[used_++];
  }
  void Give(Record* record) {
    record->next_free = free_;
    free_ = record;
  }

 private:
  static constexpr size_t kBlockSize = 8192;
  std::vector<std::unique_ptr<Record[]>> blocks_;
  size_t used_ = kBlockSize;  // of the last block
  Record* free_ = nullptr;
};

class RangeWatches {
 public:
  // May add watches, but not remove any.
  using Callback = void (*)(const GlobalLock&, void* context, void* data, uint64_t argument, bool invalidated_by_gpu);

  struct Node;
  struct Watch {
    Callback callback;
    void* context;
    void* data;
    uint64_t argument;
    Node* first_node;
    uint32_t first_page;
    uint32_t last_page;
    Watch* next_free;
  };
  // A watch has one in each bucket that it touches, in ascending order.
  struct Node {
    Watch* watch;
    Node* next_in_watch;
    Node* previous_in_bucket;
    Node* next_in_bucket;
    Node* next_free;
  };

  explicit RangeWatches(uint32_t page_size_log2) : pages_per_bucket_log2_(kBucketSizeLog2 - page_size_log2) {}

  Watch* Add(uint32_t first_page, uint32_t last_page, Callback callback, void* context, void* data, uint64_t argument);
  void Remove(Watch* watch);
  void Fire(const GlobalLock& lock, uint32_t first_page, uint32_t last_page, bool invalidated_by_gpu);

 private:
  // Physical memory in pieces of 4 MiB, each with a list of the watches that touch it.
  static constexpr uint32_t kBucketSizeLog2 = 22;
  static constexpr uint32_t kBucketCount = 128;

  RecordPool<Watch> watches_;
  RecordPool<Node> nodes_;
  std::array<Node*, kBucketCount> buckets_{};
  uint32_t pages_per_bucket_log2_;
};

}  // namespace rex::graphics
