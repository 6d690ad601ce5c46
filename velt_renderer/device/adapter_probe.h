// What the graphics cards of this machine offer, asked before the device is made.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace velt_renderer {

// A graphics card as the player has chosen it. Vendor 0: none.
struct AdapterIds {
  uint32_t vendor = 0;
  uint32_t device = 0;
};

AdapterIds ParseAdapter(std::string_view text);  // "10DE:2684"; all else is no choice

struct LinkingProbe {
  bool available = false;
  std::string reason;  // why not
};
// Whether pipelines can be linked from parts at once on the chosen card, or on the card that is the only or a separate
// one when none is chosen.
LinkingProbe ProbePipelineLinking(AdapterIds chosen, bool nvidia_only);

bool ProbeDeviceFaultReports(AdapterIds chosen);

}  // namespace velt_renderer
