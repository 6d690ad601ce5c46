/*
 * Fills a row with devices, marks the chosen one and lets the row write a new choice back to the
 * caller's string.
 */
#include "launcher/settings/device_choice.h"

#include <algorithm>
#include <ranges>

#include "files/texts.h"
#include "launcher/texts/fill.h"

namespace launcher {

void OfferDevices(SettingRow& row, const App& app, std::vector<DeviceChoice> devices, std::string& chosen) {
  if (std::ranges::find(devices, chosen, &DeviceChoice::stored) == devices.end()) {
    constexpr size_t kMostBytes = 319;
    const std::string name = Fill(app.strings[text::kOutputNotConnected], chosen.c_str());
    // Only the shown name is shortened; the stored value stays whole, so that it still matches.
    devices.push_back({std::string(files::Utf8Within(name, kMostBytes)), chosen});
  }
  const auto last_match = std::ranges::find(devices | std::views::reverse, chosen, &DeviceChoice::stored);
  // Counts from the back, so the last of several equal entries is marked. With three devices and a
  // match on the last, 3 - 1 gives index 2.
  row.index = static_cast<int32_t>(devices.rend() - last_match) - 1;
  for (const DeviceChoice& device : devices) row.choices.push_back({.text = device.name});
  // The row keeps a reference to chosen, which must outlive it, and its own copy of the devices.
  // They are moved only after the loop has read their names.
  row.apply = [&chosen, devices = std::move(devices)](int32_t index) { chosen = devices[index].stored; };
}

}  // namespace launcher
