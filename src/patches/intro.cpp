// The way to the title screen without logos and cinematic.
#include "rex/flag.h"
#include "rex/logging.h"
#include "src/guest_functions.h"
#include "src/patches/guest_access.h"

using namespace quor;

namespace {

std::atomic<bool> skip_intro{false};
const rex::cvar::FlagRegistrar skip_intro_flag(
    rex::cvar::Describe("quor_skip_intro", "QUOR",
                        "Skip the intro: the logos end as soon as the game has loaded and the intro cinematic is not "
                        "played, so the title screen comes right away; false = as on the console",
                        skip_intro));

constexpr uint32_t kLogosKeepRunning = 12;  // u8
constexpr uint32_t kPanelMember = 104;      // whose cinematic the game starts

// Set by the first cinematic that is skipped and not cleared again, so a later showing of the
// panel plays as usual.
std::atomic<bool> skipped{false};
// The address whose cinematic must not start, 0 for none. It holds a value only while the panel
// function below runs on this thread, so other starts pass through.
thread_local uint32_t member_to_skip = 0;

// Says no unless the interface is at rest. The second word of the panel's table is an offset from
// the panel to the part whose name pointer lies at 28; a zero on the way ends the search with no
// name.
bool IsIntroPanel(uint8_t* base, uint32_t panel) {
  const uint32_t interface = guest::Load<uint32_t>(base, kUserInterface);
  if (!interface || guest::Load<uint32_t>(base, interface + kInterfaceBusyOffset) != 0) return false;
  const uint32_t table = guest::Load<uint32_t>(base, panel + 4);
  const uint32_t offset = table ? guest::Load<uint32_t>(base, table + 4) : 0;
  const uint32_t name = offset ? guest::Load<uint32_t>(base, panel + offset + 28) : 0;
  return name && TextEquals(base, name, "intro_movie_panel");
}

}  // namespace

// Constructs the object that shows the logos.
GUEST_OVERRIDE(823F6848) {
  // Read before the call, since the original may leave something else in r3.
  const uint32_t logos = context.r3.u32;
  __imp__sub_823F6848(context, base);
  if (!skip_intro) return;
  guest::Store<uint8_t>(base, logos + kLogosKeepRunning, 0);
  rex::log::Info("[intro] the logos end once the game has loaded (quor_skip_intro)");
}

// Brings up a panel.
GUEST_OVERRIDE(823298A8) {
  const uint32_t panel = context.r3.u32;
  const bool skips = !skipped && skip_intro && IsIntroPanel(base, panel);
  member_to_skip = skips ? panel + kPanelMember : 0;
  __imp__sub_823298A8(context, base);
  // Cleared even if no cinematic was started, or the address could match a later, unrelated start.
  member_to_skip = 0;
}

// Starts a cinematic.
GUEST_OVERRIDE(82385E30) {
  if (!member_to_skip || member_to_skip != context.r3.u32) return __imp__sub_82385E30(context, base);
  member_to_skip = 0;
  skipped = true;
  // The original is not called, so its caller gets 0 as the result.
  context.r3.u64 = 0;
  rex::log::Info("[intro] the intro cinematic skipped (quor_skip_intro)");
}
