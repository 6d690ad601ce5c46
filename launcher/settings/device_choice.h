// Rows that choose among the machine's devices: graphics cards, sound outputs.
#pragma once

#include <string>
#include <vector>

#include "launcher/settings/rows.h"

namespace launcher {

struct DeviceChoice {
  std::string name;
  std::string stored;  // what the options keep of it; empty: no device in particular
};

// Gives the row the devices to choose from. A chosen one that isn't among them stays chosen, as not connected.
void OfferDevices(SettingRow& row, const App& app, std::vector<DeviceChoice> devices, std::string& chosen);

}  // namespace launcher
