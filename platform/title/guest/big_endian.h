// Records in guest memory. A field of type U32 reads and writes as a number of the host.
#pragma once

#include "rex/ppc_context.h"

namespace title {

template <typename T>
class Big {
 public:
  operator T() const {
    T value;
    std::memcpy(&value, bytes_, sizeof value);
    return guest::SwapBytes(value);
  }
  Big& operator=(T value) {
    value = guest::SwapBytes(value);
    std::memcpy(bytes_, &value, sizeof value);
    return *this;
  }
  Big& operator+=(T value) { return *this = static_cast<T>(*this + value); }
  Big& operator-=(T value) { return *this = static_cast<T>(*this - value); }
  Big& operator|=(T value) { return *this = static_cast<T>(*this | value); }
  Big& operator&=(T value) { return *this = static_cast<T>(*this & value); }

 private:
  uint8_t bytes_[sizeof(T)];
};

using U8 = uint8_t;
using U16 = Big<uint16_t>;
using I16 = Big<int16_t>;
using U32 = Big<uint32_t>;
using I32 = Big<int32_t>;
using U64 = Big<uint64_t>;
using F32 = Big<float>;

template <typename Record>
Record& At(uint8_t* base, uint32_t address) {
  return *reinterpret_cast<Record*>(guest::At(base, address));
}

// The guest address of something that lies in guest memory, below 0xE0000000.
inline uint32_t AddressOf(uint8_t* base, const void* object) {
  return static_cast<uint32_t>(static_cast<const uint8_t*>(object) - base);
}

}  // namespace title
