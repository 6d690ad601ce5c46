// The widget kit on a window of its own, frame by frame: for its tests, which send input and look at what was drawn,
// and for the gallery.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "imgui.h"

struct SDL_Window;

class KitWindow {
 public:
  enum class Input { kNone, kPlayer };  // from the test alone, or from the window's events

  KitWindow(int32_t width, int32_t height, float scale, Input input = Input::kNone);
  ~KitWindow();

  bool IsReady() const { return ready_; }
  void Frame(const std::function<void()>& draw);     // one frame, 16 ms after the last one
  void HoldMouseAt(ImVec2 position);                 // wherever the real one is, which other programs share
  void InWindow(const std::function<void()>& draw);  // a frame, in a Dear ImGui window that fills the screen
  void Show();                                       // what the last frame drew
  bool TakeEvents();                                 // false once the player has closed the window

  std::vector<uint32_t> Pixels() const;  // 0xAABBGGRR, row by row, of the last frame
  uint32_t PixelAt(ImVec2 position) const;
  bool SavePicture(const std::string& path) const;

 private:
  int32_t width_;
  int32_t height_;
  Input input_;
  std::optional<ImVec2> mouse_;
  SDL_Window* window_ = nullptr;
  bool ready_ = false;
};

// One press or release, seen by the next frame.
void SendKey(ImGuiKey key, bool down);
void SendMouse(ImVec2 position);
void SendLeftButton(bool down);
