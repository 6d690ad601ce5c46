// Reads values from bytes that come from outside. The first read past the end makes the reader fail for good; what a
// failed reader gives is empty, so that only the end of a record has to be checked.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace files {

class ByteReader {
 public:
  explicit ByteReader(std::span<const uint8_t> bytes) : bytes_(bytes) {}

  bool ok() const { return ok_; }
  size_t left() const { return bytes_.size(); }

  std::span<const uint8_t> Bytes(uint64_t count) {
    if (!ok_ || count > bytes_.size()) {
      ok_ = false;
      bytes_ = {};
      return {};
    }
    const std::span<const uint8_t> taken = bytes_.first(static_cast<size_t>(count));
    bytes_ = bytes_.subspan(static_cast<size_t>(count));
    return taken;
  }
  uint32_t Little32() {
    uint32_t value = 0;
    int shift = 0;
    for (const uint8_t byte : Bytes(4)) value |= static_cast<uint32_t>(byte) << shift, shift += 8;
    return value;
  }
  uint64_t Big(int bytes) {
    uint64_t value = 0;
    for (const uint8_t byte : Bytes(static_cast<uint64_t>(bytes))) value = value << 8 | byte;
    return value;
  }

 private:
  std::span<const uint8_t> bytes_;
  bool ok_ = true;
};

}  // namespace files
