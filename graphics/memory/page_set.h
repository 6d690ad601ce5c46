// A set of pages of guest physical memory. One thread changes it at a time; others may look into it meanwhile, and then
// see the old or the new state of each page.
#pragma once

#include <atomic>
#include <bit>
#include <cstdint>
#include <memory>

namespace rex::graphics {

struct PageRun {
  uint32_t first;
  uint32_t count;
  bool operator==(const PageRun&) const = default;
};

class PageSet {
 public:
  static constexpr uint32_t kPagesPerWord = 64;

  explicit PageSet(uint32_t page_count)
      : word_count_((page_count + kPagesPerWord - 1) / kPagesPerWord),
        words_(std::make_unique<std::atomic<uint64_t>[]>(word_count_)) {}

  uint64_t Word(uint32_t index) const { return words_[index].load(std::memory_order_relaxed); }

  void Insert(uint32_t first, uint32_t last) {
    ForWords(first, last, [&](uint32_t index, uint64_t pages) { Store(index, Word(index) | pages); });
  }
  void Erase(uint32_t first, uint32_t last) {
    ForWords(first, last, [&](uint32_t index, uint64_t pages) { Store(index, Word(index) & ~pages); });
  }
  void Assign(const PageSet& other) {
    for (uint32_t index = 0; index < word_count_; ++index) Store(index, other.Word(index));
  }

  bool Contains(uint32_t page) const { return Word(page / kPagesPerWord) >> page % kPagesPerWord & 1; }
  bool ContainsAll(uint32_t first, uint32_t last) const {
    for (uint32_t index = first / kPagesPerWord; index <= last / kPagesPerWord; ++index) {
      if (PagesOfWord(index, first, last) & ~Word(index)) return false;
    }
    return true;
  }

  // Calls visit(first, count) for each run of pages within the range that are not in the set. A run that crosses words
  // comes in pieces, each beginning where the last one ended.
  template <typename Visit>
  void ForMissing(uint32_t first, uint32_t last, Visit visit) const {
    for (uint32_t index = first / kPagesPerWord; index <= last / kPagesPerWord; ++index) {
      uint64_t missing = PagesOfWord(index, first, last) & ~Word(index);
      while (missing) {
        const uint32_t start = static_cast<uint32_t>(std::countr_zero(missing));
        const uint32_t count = static_cast<uint32_t>(std::countr_one(missing >> start));
        visit(index * kPagesPerWord + start, count);
        missing &= ~(count == kPagesPerWord ? ~uint64_t{0} : ((uint64_t{1} << count) - 1) << start);
      }
    }
  }

 private:
  void Store(uint32_t index, uint64_t word) { words_[index].store(word, std::memory_order_relaxed); }

  static uint64_t PagesOfWord(uint32_t index, uint32_t first, uint32_t last) {
    uint64_t pages = ~uint64_t{0};
    if (index == first / kPagesPerWord) pages &= ~uint64_t{0} << first % kPagesPerWord;
    if (index == last / kPagesPerWord) pages &= ~uint64_t{0} >> (kPagesPerWord - 1 - last % kPagesPerWord);
    return pages;
  }
  template <typename Change>
  static void ForWords(uint32_t first, uint32_t last, Change change) {
    for (uint32_t index = first / kPagesPerWord; index <= last / kPagesPerWord; ++index) {
      change(index, PagesOfWord(index, first, last));
    }
  }

  uint32_t word_count_;
  std::unique_ptr<std::atomic<uint64_t>[]> words_;
};

}  // namespace rex::graphics
