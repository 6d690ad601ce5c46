// A screen of one test's own, with a keyboard, a mouse and a camera.
#pragma once

#include <chrono>
#include <string>

#include "tests/support/eventually.h"
#include "tests/support/picture.h"
#include "tests/support/temporary_folder.h"

class VirtualDisplay {
 public:
  explicit VirtualDisplay(int width = 1280, int height = 800);
  ~VirtualDisplay();
  VirtualDisplay(const VirtualDisplay&) = delete;
  VirtualDisplay& operator=(const VirtualDisplay&) = delete;

  const std::string& name() const { return name_; }  // what DISPLAY must say

  // Waits for a visible window whose title matches the regular expression, and gives it the keyboard. Its X id, or ""
  // when none comes in time.
  std::string WaitForWindow(const std::string& title, std::chrono::seconds time_limit = kVeryLong) const;
  std::string WindowTitle(const std::string& id) const;
  // X, Y, width, height as xdotool prints them with --shell.
  std::string WindowGeometry(const std::string& id) const;

  void Key(const std::string& key) const;  // xdotool's names: "F3", "Return", "ctrl+a"
  // Whether a text's caret blinks, in a picture that otherwise stands still: now it takes keys.
  bool WaitForCaret() const;
  // A key that changes the picture of a program that otherwise stands still: gives it back when it stands still again.
  void KeyAndSee(const std::string& key) const;
  void KeyDown(const std::string& key) const;
  void KeyUp(const std::string& key) const;
  void Type(const std::string& text) const;
  void MoveMouse(int x, int y) const;
  void Click(int x, int y, int button = 1) const;
  void Wheel(int steps) const;  // up when positive

  Picture Screenshot() const;
  void KeepScreenshot(const std::string& png_file) const;  // to be looked at

  // Any xdotool words; gives its output.
  std::string Xdotool(const std::string& words) const;

 private:
  int process_ = 0;
  std::string name_;
  TemporaryFolder screen_folder_;
};
