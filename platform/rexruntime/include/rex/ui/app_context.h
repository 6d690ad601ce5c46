// The UI thread, its queue and the application that runs on it.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <thread>
#include <vector>

namespace rex::ui {

class WindowedAppContext {
 public:
  WindowedAppContext();  // the constructing thread becomes the UI thread
  virtual ~WindowedAppContext();

  bool IsInUIThread() const;
  void CallInUIThread(std::function<void()> function);          // at once on the UI thread, queued from any other
  void CallInUIThreadDeferred(std::function<void()> function);  // always queued; runs once the message loop runs
  void ExecutePendingFunctionsFromUIThread(bool until_empty);
  void QuitFromUIThread();
  void RequestDeferredQuit();

 protected:
  virtual void WakeUIThread() = 0;
  bool quit_requested() const;

 private:
  struct State;
  std::unique_ptr<State> state_;
};

class SDLWindowedAppContext final : public WindowedAppContext {
 public:
  SDLWindowedAppContext();
  ~SDLWindowedAppContext() override;
  bool Initialize();
  int RunMainMessageLoop();  // the process's exit code

 protected:
  void WakeUIThread() override;

 private:
  bool initialized_ = false;
};

class WindowedApp {
 public:
  WindowedApp(WindowedAppContext& app_context, std::string name, std::string usage)
      : app_context_(app_context), name_(std::move(name)), usage_(std::move(usage)) {}
  virtual ~WindowedApp() = default;
  virtual bool OnInitialize() = 0;
  virtual void OnDestroy() {}

  WindowedAppContext& app_context() const { return app_context_; }
  const std::string& name() const { return name_; }
  const std::vector<std::string>& positional_options() const { return positional_options_; }
  void set_positional_values(std::map<std::string, std::string> values) { positional_values_ = std::move(values); }

 protected:
  std::vector<std::string> positional_options_;
  std::map<std::string, std::string> positional_values_;

 private:
  WindowedAppContext& app_context_;
  std::string name_;
  std::string usage_;
};

using AppCreator = std::unique_ptr<WindowedApp> (*)(WindowedAppContext& context);
AppCreator GetAppCreator();  // defined by the program

}  // namespace rex::ui
