// For tests of the launcher's pages: an App in a window of its own, frame by frame, driven as a player drives it.
#pragma once

#include <SDL3/SDL.h>
#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <utility>

#include "launcher/app.h"
#include "launcher/texts/language.h"
#include "tests/launcher/kit_window.h"
#include "tests/support/temporary_folder.h"

class AppTest : public testing::Test {
 protected:
  static constexpr ImVec2 kSize{1280.0f, 760.0f};

  static void SetUpTestSuite() { window_ = std::make_unique<KitWindow>(1280, 760, 1.0f); }
  static void TearDownTestSuite() { window_.reset(); }

  void SetUp() override {
    ASSERT_TRUE(window_->IsReady());
    launcher::Options options;
    options.path = (folder_ / "quor_options.toml").wstring();
    // Without game files it starts nothing by itself.
    app_ = std::make_unique<launcher::App>(std::move(options), launcher::kEnglish);
    app_->setup_page = false;
    app_->profiles_loaded = true;
    SendMouse({-1000, -1000});
    Frames(2);
  }

  void Frames(int count) {
    for (int i = 0; i < count; ++i) window_->Frame([&] { app_->Draw(kSize); });
  }

  void Press(ImGuiKey key) {
    for (const bool down : {true, false}) SendKey(key, down), Frames(2);
  }

  void Click(ImVec2 position) {
    SendMouse(position);
    Frames(1);
    for (const bool down : {true, false}) SendLeftButton(down), Frames(2);
  }

  // A file or folder, anywhere onto the window.
  void Drop(const std::string& path) {
    SDL_Event event{};
    event.type = SDL_EVENT_DROP_FILE;
    event.drop.data = path.c_str();
    app_->HandleEvent(event);
  }

  static inline std::unique_ptr<KitWindow> window_;
  TemporaryFolder folder_;
  std::unique_ptr<launcher::App> app_;
};
