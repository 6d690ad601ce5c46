/*
 * Switches off the hotkeys of Sticky Keys, Toggle Keys and Filter Keys while held, and puts back
 * the user's settings on release. One mutex covers all three, so holding and releasing from
 * different threads can't interleave.
 */
#include "system_shortcuts.h"

#include <windows.h>

#include <mutex>
#include <optional>

#include "rex/input/input_system.h"

namespace rex::input {
namespace {

template <typename Record>
class Shortcut {
 public:
  Shortcut(UINT get, UINT set, DWORD hotkey) : get_(get), set_(set), hotkey_(hotkey) {}

  void Hold() {
    Record record{};
    record.cbSize = sizeof(record);
    if (held_ || !SystemParametersInfoW(get_, sizeof(record), &record, 0) || !(record.dwFlags & hotkey_)) return;
    // The copy is taken before the hotkey bit is cleared, since Release writes it back whole. A
    // second Hold returns above and so can't overwrite it with the changed settings; a hotkey that
    // was already off leaves nothing to give back.
    held_ = record;
    record.dwFlags &= ~hotkey_;
    SystemParametersInfoW(set_, sizeof(record), &record, 0);
  }
  void Release() {
    if (held_) SystemParametersInfoW(set_, sizeof(Record), &*held_, 0);
    held_.reset();
  }

 private:
  const UINT get_, set_;
  const DWORD hotkey_;
  std::optional<Record> held_;  // as Windows had it
};

struct Shortcuts {
  std::mutex mutex;  // guards the three
  Shortcut<STICKYKEYS> sticky{SPI_GETSTICKYKEYS, SPI_SETSTICKYKEYS, SKF_HOTKEYACTIVE};
  Shortcut<TOGGLEKEYS> toggle{SPI_GETTOGGLEKEYS, SPI_SETTOGGLEKEYS, TKF_HOTKEYACTIVE};
  Shortcut<FILTERKEYS> filter{SPI_GETFILTERKEYS, SPI_SETFILTERKEYS, FKF_HOTKEYACTIVE};
};
Shortcuts shortcuts;

}  // namespace

void HoldSystemShortcuts() {
  std::lock_guard lock(shortcuts.mutex);
  shortcuts.sticky.Hold();
  shortcuts.toggle.Hold();
  shortcuts.filter.Hold();
}

void ReleaseSystemShortcuts() {
  std::lock_guard lock(shortcuts.mutex);
  shortcuts.sticky.Release();
  shortcuts.toggle.Release();
  shortcuts.filter.Release();
}

// The qualified name matters: a plain call would find this function itself and recurse.
void mnk::ReleaseSystemShortcuts() { input::ReleaseSystemShortcuts(); }

}  // namespace rex::input
