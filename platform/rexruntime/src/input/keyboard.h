// Keyboard and mouse as a controller.
#pragma once

#include <functional>
#include <mutex>
#include <string_view>

#include "rex/ui/window.h"
#include "rules/key_list.h"
#include "rules/pad_mapping.h"

namespace rex::input {

// Whether the player has put this key on a control: it then does nothing else. Any thread.
bool IsPlayKey(std::string_view key);

class Keyboard final : public ui::WindowInputListener, public ui::WindowListener {
 public:
  // `changed` is called on the UI thread after every key and mouse button.
  explicit Keyboard(std::function<void()> changed) : changed_(std::move(changed)) {}

  ~Keyboard() override { Attach(nullptr); }
  void Attach(ui::Window* window);  // UI thread; null: none

  PadSample Sample();  // any thread
  static SongControls KeySongBinds();

  bool OnKeyEvent(const ui::KeyEvent& event) override;
  void OnMouseDown(int x, int y, int button) override {
    Press(MouseKey(button), true);
    (void)x, (void)y;
  }
  void OnMouseUp(int x, int y, int button) override {
    Press(MouseKey(button), false);
    (void)x, (void)y;
  }
  void OnMouseMovedBy(float x, float y) override;
  void OnFocusGained() override;
  void OnFocusLost() override;
  void OnDestroyed() override { window_ = nullptr; }

 private:
  static int MouseKey(int button);
  void Press(int key, bool pressed);

  const std::function<void()> changed_;
  ui::Window* window_ = nullptr;
  std::mutex mutex_;  // guards what follows
  HeldKeys held_;
  KeyBindings bindings_;
  uint64_t bindings_generation_ = 0;
  float stick_x_ = 0, stick_y_ = 0;  // moved by the mouse, back to the centre as it rests
  uint64_t stick_time_ = 0;
};

}  // namespace rex::input
