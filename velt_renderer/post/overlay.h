// Draws the in-game dialogs over the renderer's pictures.
//
// The dialogs are drawn on the UI thread, through the runtime's ImGuiDrawer, into lists of triangles; the presenting
// thread draws the latest finished list over every picture that it shows.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "graphics_kit/render_device.h"
#include "rex/ui/imgui_drawer.h"
#include "rex/ui/presenter.h"
#include "rex/ui/window.h"
#include "velt_renderer/post/pass_constants.h"

namespace velt_renderer {

class Overlay final : public rex::ui::ImmediateDrawer {
 public:
  bool Initialize(Diligent::IRenderDevice* device, Diligent::TEXTURE_FORMAT target_format);

  // On the presenting thread, after the picture is in the target.
  void Present(Diligent::IDeviceContext* context, Diligent::ITextureView* target, uint32_t width, uint32_t height,
               rex::ui::Window* window);
  // On the UI thread, before the window and the dialogs' drawer go. Nothing is drawn any more.
  void Detach();

  std::unique_ptr<rex::ui::ImmediateTexture> MakeTexture(uint32_t width, uint32_t height,
                                                         rex::ui::ImmediateTextureFilter filter, bool repeat,
                                                         const uint8_t* rgba) override;
  void Begin(rex::ui::UIDrawContext& context, float width, float height) override;
  void UploadBatch(const rex::ui::ImmediateBatch& batch) override;
  void DrawElement(const rex::ui::ImmediateDraw& draw) override;
  void FinishBatch() override {}
  void End() override;

 private:
  // Made on the UI thread; the GPU's side of it is made, and the pixels let go, on the presenting thread.
  struct TextureEntry {
    uint32_t width = 0;
    uint32_t height = 0;
    std::vector<uint8_t> pixels;
    Diligent::RefPtr<Diligent::ITexture> texture;
    Diligent::RefPtr<Diligent::IShaderResourceBinding> binding;
  };
  struct Texture;
  struct DrawCommand {
    uint32_t first_index = 0;  // in the list
    uint32_t index_count = 0;
    int32_t base_vertex = 0;                // in the list
    std::shared_ptr<TextureEntry> texture;  // null: white
    bool scissor = false;
    float left = 0, top = 0, right = 0, bottom = 0;
  };
  struct DrawList {
    float width = 0;  // of the coordinate space
    float height = 0;
    std::vector<rex::ui::ImmediateVertex> vertices;
    std::vector<uint16_t> indices;
    std::vector<DrawCommand> draws;
  };
  struct StreamBuffer {
    Diligent::RefPtr<Diligent::IBuffer> buffer;
    uint32_t capacity = 0;
  };

  bool CreatePipeline(Diligent::TEXTURE_FORMAT target_format);
  bool Attach(rex::ui::Window* window);
  void DrawDialogs(rex::ui::Window* window);
  void DrawPresented(Diligent::IDeviceContext* context, Diligent::ITextureView* target, uint32_t width,
                     uint32_t height);
  bool Fill(Diligent::IDeviceContext* context, StreamBuffer& stream, const char* name, Diligent::BIND_FLAGS bind,
            const void* data, size_t size);
  bool PrepareTexture(TextureEntry& entry);

  Diligent::RefPtr<Diligent::IRenderDevice> device_;
  Diligent::RefPtr<Diligent::IPipelineState> pipeline_;
  PassConstants constants_;
  StreamBuffer vertices_;
  StreamBuffer indices_;
  std::shared_ptr<TextureEntry> white_;
  std::atomic<rex::ui::ImGuiDrawer*> drawer_{nullptr};
  std::atomic<bool> detached_{false};
  std::atomic<bool> queued_{false};       // the UI thread has been asked for a new list
  std::atomic<bool> has_dialogs_{false};  // at the last such list
  DrawList presented_;                    // of the presenting thread
  DrawList building_;                     // of the UI thread
  size_t first_vertex_ = 0;               // of the batch, in building_
  size_t first_index_ = 0;

  std::mutex mutex_;  // guards what follows
  DrawList finished_;
  bool is_newer_ = false;  // finished_ than presented_
};

// A scissor rectangle of the dialogs, in pixels of the target. Empty when nothing is left of it.
Diligent::Rect ScissorInPixels(float left, float top, float right, float bottom, float scale_x, float scale_y,
                               uint32_t width, uint32_t height);

}  // namespace velt_renderer
