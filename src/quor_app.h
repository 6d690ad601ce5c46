// The game program's application.
#pragma once

#include "app/rex_app.h"

namespace quor {

class QuorApp final : public rex::ReXApp {
 public:
  explicit QuorApp(rex::ui::WindowedAppContext& context);

 protected:
  bool SetupEnvironment() override;
  void ConfigurePaths(rex::PathConfig& paths) override;
  bool RunToolMode() override;
  void ConfigureRuntime(rex::RuntimeConfig& config) override;
  void OnRuntimeConstructed() override;
  void OnGuestThreadExit(rex::system::XThread* main_thread) override;
};

}  // namespace quor
