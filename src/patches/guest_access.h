// What the patches share to read and write the game's memory.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <type_traits>

#include "rex/ppc_context.h"

namespace quor {

// The guest memory base for code that is not given it; null while there is no runtime.
uint8_t* GuestBase();

// Whether the zero-terminated text at an address is exactly this one.
template <size_t size>
bool TextEquals(uint8_t* base, uint32_t address, const char (&text)[size]) {
  return std::strncmp(reinterpret_cast<const char*>(guest::At(base, address)), text, size) == 0;
}

// Other values in places of the guest's memory for as long as this object lives. Each place then gets back what it
// held, the last one first.
template <size_t capacity>
class TemporaryValues {
 public:
  explicit TemporaryValues(uint8_t* base) : base_(base) {}
  TemporaryValues(const TemporaryValues&) = delete;
  ~TemporaryValues() {
    while (count_ > 0) {
      const Place& place = places_[--count_];
      std::memcpy(guest::At(base_, place.address), place.bytes, place.size);
    }
  }

  // Does nothing once the capacity is reached.
  template <typename T>
  void Set(uint32_t address, std::type_identity_t<T> value) {
    static_assert(sizeof(T) <= sizeof(Place::bytes));
    if (count_ == capacity) return;
    Place& place = places_[count_++];
    place.address = address;
    place.size = sizeof(T);
    std::memcpy(place.bytes, guest::At(base_, address), sizeof(T));
    guest::Store<T>(base_, address, value);
  }

 private:
  struct Place {
    uint32_t address;
    uint32_t size;
    uint8_t bytes[4];
  };
  uint8_t* const base_;
  size_t count_ = 0;
  Place places_[capacity];
};

// The game's user interface.
constexpr uint32_t kUserInterface = 0x829FA1CC;  // -> the object below, 0 before there is one
constexpr uint32_t kInterfaceBusyOffset = 16;    // u32: 0 at rest

// The look of a venue, which may ask for a film's frame rate.
constexpr uint32_t kCurrentLook = 0x82ACC198;  // -> the look, or 0
constexpr uint32_t kFilmRateOffset = 0x158;    // f32: 0 or less for none

}  // namespace quor
