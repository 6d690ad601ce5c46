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

// SDL calls what it reads through XInput by its place, "XInput Guitar #2", and puts this name's checksum into the GUID.
// The place depends on what was switched on before.
std::string WithoutPlace(std::string_view guid) {
  constexpr size_t kDigits = 32, kNameChecksum = 4, kDriver = 28;
  std::string text(guid);
  if (text.size() == kDigits && guid.substr(kDriver, 2) == "78") text.replace(kNameChecksum, 4, "0000");  // an 'x'
  return text;
}

}  // namespace

std::string DeviceKey(std::string_view serial, std::string_view guid) {
  return CanBeKey(serial) ? std::string(serial) : WithoutPlace(guid);
}

bool IsSameDevice(std::string_view key, std::string_view other) {
  return files::EqualsIgnoringCase(WithoutPlace(key), WithoutPlace(other));
}

}  // namespace controllers
