// A copy on the CPU of what the GPU holds of pages that aren't watched: comparing with it costs half of a hash.
#pragma once

#include <cstdint>
#include <vector>

namespace velt_renderer {

class PageCopies {
 public:
  PageCopies() = default;
  ~PageCopies() { Release(); }
  PageCopies(const PageCopies&) = delete;

  // Takes as much address space as the game has physical memory; memory follows where pages need it.
  bool Reserve();
  // False when there is no memory left: then everything is given back, for good.
  bool Commit(uint32_t address);
  void Release();

  bool is_reserved() const { return base_ != nullptr; }
  uint8_t* At(uint32_t address) const { return base_ + address; }  // where Commit has been
  uint64_t committed_bytes() const { return committed_bytes_; }

 private:
  uint8_t* base_ = nullptr;
  std::vector<bool> committed_chunks_;
  uint64_t committed_bytes_ = 0;
};

}  // namespace velt_renderer
