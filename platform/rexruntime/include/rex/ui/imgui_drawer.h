// Draws the in-game dialogs with Dear ImGui. The library lives in the runtime: programs call it through this import, so
// that all of them share one context. UI thread.
#pragma once

#include <imgui.h>

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "rex/ui/presenter.h"
#include "rex/ui/window.h"

namespace rex::ui {

class ImGuiDialog;

struct Style {  // what the runtime's own dialogs add to ImGui's style
  ImVec4 accent{1.0f, 0.76f, 0.18f, 1.0f};
  ImVec4 notice_background{0.08f, 0.08f, 0.10f, 1.0f};
};

class ImGuiDrawer final : public UIDrawer, public WindowInputListener {
 public:
  ImGuiDrawer(Window* window, int order, std::function<void(ImFontAtlas*)> add_fonts,
              std::function<void(ImGuiStyle&, Style&)> set_style);
  ~ImGuiDrawer() override;

  void Draw(UIDrawContext& context) override;
  void SetPresenter(Presenter* presenter);           // null: somebody else calls Draw
  void SetImmediateDrawer(ImmediateDrawer* drawer);  // the font texture is made anew with it
  ImGuiIO& GetIO();
  const Style& style() const;
  float scale() const;  // of all lengths: 1 in a window of 1280x720
  ImFont* heading_font() const;
  // A picture file for ImGui's image functions, whichever immediate drawer draws them; null when it can't be read.
  std::shared_ptr<ImTextureData> LoadPicture(const std::filesystem::path& file);
  bool CanDraw() const;                              // there is an immediate drawer
  void RequestDraw();                                // any thread: a dialog has something new to show
  const std::vector<ImGuiDialog*>& dialogs() const;  // open ones

  bool OnKeyEvent(const KeyEvent& event) override;
  void OnKeyChar(const std::string& text) override;
  void OnMouseDown(int x, int y, int button) override;
  void OnMouseMove(int x, int y) override;
  void OnMouseUp(int x, int y, int button) override;
  void OnMouseWheel(int x, int y, float steps) override;

 private:
  friend class ImGuiDialog;
  ImGuiIO* InputTarget();
  struct State;
  std::unique_ptr<State> state_;
};

// Open from its construction to its destruction.
class ImGuiDialog {
 public:
  explicit ImGuiDialog(ImGuiDrawer* drawer);
  virtual ~ImGuiDialog();
  virtual bool TakesInput() const { return false; }  // of keyboard and mouse
  virtual void Draw(ImGuiIO& io) = 0;                // every frame

 protected:
  ImGuiDrawer* const drawer_;
};

}  // namespace rex::ui
