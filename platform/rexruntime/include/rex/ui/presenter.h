// Who puts pictures into the window: the GPU plugin's presenter, or the renderer through a drawer of its own.
#pragma once

#include <cstdint>
#include <memory>

namespace rex::ui {

class Presenter;
class Window;

class UIDrawContext {
 public:
  UIDrawContext(Presenter* presenter, uint32_t width, uint32_t height)
      : presenter_(presenter), width_(width), height_(height) {}
  virtual ~UIDrawContext() = default;
  Presenter* presenter() const { return presenter_; }  // null: drawn outside a presenter
  uint32_t width() const { return width_; }
  uint32_t height() const { return height_; }

 private:
  Presenter* presenter_;
  uint32_t width_;
  uint32_t height_;
};

using AppUIDrawContext = UIDrawContext;

class UIDrawer {  // something drawn over the game's picture, on the UI thread
 public:
  virtual ~UIDrawer() = default;
  virtual void Draw(UIDrawContext& context) = 0;
};

class Presenter {
 public:
  virtual ~Presenter() = default;
  virtual void AttachWindow(Window* window) = 0;              // null detaches; called by the window
  virtual void PaintFromUIThread() = 0;                       // called by the window when it is time for a picture
  virtual void AddUIDrawer(UIDrawer* drawer, int order) = 0;  // higher orders are drawn later
  virtual void RemoveUIDrawer(UIDrawer* drawer) = 0;
};

struct ImmediateVertex {
  float x, y;  // from the top left
  float u, v;
  uint8_t colour[4];  // red, green, blue, alpha
};
static_assert(sizeof(ImmediateVertex) == 20);

class ImmediateTexture {
 public:
  ImmediateTexture(uint32_t width, uint32_t height) : width(width), height(height) {}
  virtual ~ImmediateTexture() = default;
  const uint32_t width;
  const uint32_t height;
};

enum class ImmediateTextureFilter : uint32_t { kNearest = 0, kLinear = 1 };

struct ImmediateBatch {
  const ImmediateVertex* vertices = nullptr;  // may be null
  int32_t vertex_count = 0;
  const uint16_t* indices = nullptr;  // may be null
  int32_t index_count = 0;
};

struct ImmediateDraw {
  uint32_t primitive_type = 1;  // triangles
  int32_t index_count = 0;
  int32_t index_offset = 0;             // in the batch
  int32_t base_vertex = 0;              // in the batch
  ImmediateTexture* texture = nullptr;  // null: plain colours
  bool scissor = false;
  float scissor_left = 0, scissor_top = 0, scissor_right = 0, scissor_bottom = 0;
};

// Draws triangles in one pass: Begin, then batches (UploadBatch, DrawElement..., FinishBatch), End. UI thread.
class ImmediateDrawer {
 public:
  virtual ~ImmediateDrawer() = default;
  virtual std::unique_ptr<ImmediateTexture> MakeTexture(uint32_t width, uint32_t height, ImmediateTextureFilter filter,
                                                        bool repeat, const uint8_t* rgba) = 0;
  virtual void Begin(UIDrawContext& context, float width, float height) {
    context_ = &context;
    width_ = width;
    height_ = height;
  }
  virtual void UploadBatch(const ImmediateBatch& batch) = 0;
  virtual void DrawElement(const ImmediateDraw& draw) = 0;
  virtual void FinishBatch() = 0;
  virtual void End() { context_ = nullptr; }
  virtual void OnPresenterSet() {}
  virtual void OnPresenterCleared() {}

  void SetPresenter(Presenter* presenter) {
    if (presenter_) OnPresenterCleared();
    presenter_ = presenter;
    if (presenter_) OnPresenterSet();
  }

 protected:
  Presenter* presenter_ = nullptr;
  UIDrawContext* context_ = nullptr;  // between Begin and End
  float width_ = 0;                   // of the coordinate space
  float height_ = 0;
};

}  // namespace rex::ui
