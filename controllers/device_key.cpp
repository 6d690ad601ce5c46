#include "controllers/device_key.h"

#include <algorithm>

#include "files/texts.h"

namespace controllers {
namespace {

// The options keep lists such as A1=8,B2=1 and A1:a=east,b=south;B2:a=west in quotes.
bool CanBeKey(std::string_view serial) {
  const auto ends_entry = [](unsigned char c) {
    return c < 0x20 || c == 0x7F || std::string_view(",;=\"\\").find(c) != std::string_view::npos;
  };
  return !serial.empty() && files::Trim(serial) == serial && std::ranges::none_of(serial, ends_entry);
}

}  // namespace

std::string DeviceKey(std::string_view serial, std::string_view guid) {
  return std::string(CanBeKey(serial) ? serial : guid);
}

}  // namespace controllers
