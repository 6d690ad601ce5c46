// The game program's application.
#pragma once

#include <memory>
#include <string>

#include "app/rex_app.h"

namespace quor {

class QuorApp final : public rex::ReXApp {
 public:
  explicit QuorApp(rex::ui::WindowedAppContext& context);
  void OnDestroy() override;

 protected:
  bool SetupEnvironment() override;
  void ConfigurePaths(rex::PathConfig& paths) override;
  bool RunToolMode() override;
  void ConfigureRuntime(rex::RuntimeConfig& config) override;
  void CreateDialogs(rex::ui::ImGuiDrawer* drawer) override;
  void OnRuntimeConstructed() override;
  void OnGuestThreadExit(rex::system::XThread* main_thread) override;
  void DestroyDialogs() override;
  void OnOutputSizeChanged(uint32_t width, uint32_t height) override;

 private:
  std::string player_;  // for the log, which is opened after the folders are known
  std::unique_ptr<rex::ui::ImGuiDialog> menu_bars_;
};

}  // namespace quor
