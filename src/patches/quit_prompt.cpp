#include "src/patches/quit_prompt.h"

#include <mutex>

#include "rex/logging.h"
#include "rex/ui/dialogs.h"
#include "src/patches/guest_access.h"

namespace quor {
namespace {

// Two words of the interface that are equal while no change of screens is under way.
constexpr uint32_t kScreenShown = 24, kScreenWanted = 28;
constexpr uint32_t kCurrentScreen = 44;  // -> the screen, or 0
constexpr uint32_t kScreenName = 24;     // of a screen

}  // namespace

void RegisterQuitPrompt() {
  static std::once_flag once;
  std::call_once(once, [] {
    rex::ui::SetQuitPromptCondition(IsOnTitleScreen);
    rex::log::Info("[quit_prompt] B on the title screen (splash_screen) asks whether to quit");
  });
}

bool IsOnTitleScreen() {
  uint8_t* const base = GuestBase();
  const uint32_t interface = base ? guest::Load<uint32_t>(base, kUserInterface) : 0;
  if (!interface || guest::Load<uint32_t>(base, interface + kInterfaceBusyOffset) != 0) return false;
  if (guest::Load<uint32_t>(base, interface + kScreenShown) != guest::Load<uint32_t>(base, interface + kScreenWanted)) {
    return false;
  }
  const uint32_t screen = guest::Load<uint32_t>(base, interface + kCurrentScreen);
  const uint32_t name = screen ? guest::Load<uint32_t>(base, screen + kScreenName) : 0;
  return name && TextEquals(base, name, "splash_screen");
}

}  // namespace quor
