/*
 * Runs actions on key presses, where each key is a setting that can be changed. RegisterBind
 * stores the action and registers a flag for its key; ProcessKeyEvent compares a pressed key with
 * the flags' present values, so a new setting works at once. Developer binds count only while
 * debug_hotkeys is on.
 */
#include "key_binds.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "input/keyboard.h"
#include "rex/flag.h"
#include "rex/ui/dialogs.h"

namespace rex::ui {
namespace {

std::atomic<bool> debug_hotkeys{false};
const cvar::FlagRegistrar debug_hotkeys_flag(
    cvar::Describe("debug_hotkeys", "UI", "The developer keys: F3 debug overlay, F4 settings window, Backtick console",
                   debug_hotkeys));

struct Bind {
  std::string name;
  cvar::TextFlag key;
  std::function<void()> action;
  bool developer;
};

// Held by pointer so that a bind, whose key the flag registry is given, stays at its address when
// the vector grows.
std::vector<std::unique_ptr<Bind>>& Binds() {  // UI thread only
  static std::vector<std::unique_ptr<Bind>> binds;
  return binds;
}

Bind* FindBind(const KeyEvent& event) {
  // Keys used for play come first, even if a bind has the same key.
  if (input::IsPlayKey(event.key)) return nullptr;
  for (const std::unique_ptr<Bind>& bind : Binds()) {
    if ((!bind->developer || debug_hotkeys) && bind->key.value() == event.key) return bind.get();
  }
  return nullptr;
}

}  // namespace

void RegisterBind(std::string name, std::string default_key, std::string description, std::function<void()> action,
                  bool developer) {
  // A second bind of the same name replaces the first.
  UnregisterBind(name);
  std::unique_ptr<Bind> bind(new Bind{name, cvar::TextFlag(std::move(default_key)), std::move(action), developer});
  cvar::RegisterFlag(cvar::Describe(std::move(name), "Key binds", std::move(description), bind->key));
  Binds().push_back(std::move(bind));
}

void UnregisterBind(std::string_view name) {
  const auto bind = std::find_if(Binds().begin(), Binds().end(), [&](const auto& bind) { return bind->name == name; });
  if (bind == Binds().end()) return;
  // The flag goes before the bind, since erasing the bind destroys the key the flag was made with.
  cvar::UnregisterFlag(name);
  Binds().erase(bind);
}

bool IsBindKey(const KeyEvent& event) { return FindBind(event) != nullptr; }

bool ProcessKeyEvent(const KeyEvent& event) {
  // A held key runs its action once, and its release does nothing.
  if (!event.pressed || event.repeated) return false;
  const Bind* bind = FindBind(event);
  if (!bind) return false;
  const std::function<void()> action = bind->action;  // which may take its own bind back
  action();
  return true;
}

}  // namespace rex::ui
