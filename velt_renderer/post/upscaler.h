// Smooths the main 3D view over several frames and, when it was drawn smaller, enlarges it: through the graphics card's
// own runtime (DLSS) or AMD's (FSR 3.1). It makes what both need of the view: how far each pixel has moved, and a plain
// depth.
//
//   upscaler.Initialize(device, width, height, mode);  // then the view is drawn at render_width() x render_height()
//   upscaler.NextJitter();                             // at each frame's start: moves the view by jitter()
//   upscaler.Apply(context, inputs);                   // at the view's end
//   upscaler.FlushLateEvaluation(context);             // behind each present
//
// On the thread that records the renderer's work.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "graphics_kit/super_resolution.h"
#include "velt_renderer/post/fsr.h"
#include "velt_renderer/post/full_screen_pass.h"
#include "velt_renderer/post/view_inputs.h"

namespace velt_renderer {

class Upscaler {
 public:
  enum class Kind : uint8_t { kDlss = 0, kFsr = 1 };
  struct Mode {
    Kind kind = Kind::kDlss;
    uint32_t quality = 0;  // 0: as large as the output; 1 to 4: ever smaller
  };
  static std::optional<Mode> ParseMode(std::string_view text);  // none for what is no upscaler
  static const char* ModeName(Mode mode);

  // Before Initialize. DLSS's model is a name or the letter of a preset.
  void SetDlssModel(std::string_view text, bool logs_runtime);
  void KeepForFrameGeneration() { keeps_view_ = true; }
  // False: the mode isn't available, and the log says why.
  bool Initialize(Diligent::IRenderDevice* device, uint32_t width, uint32_t height, Mode mode);
  // DLSS works first thing in the next frame, which is then a lighter one: the picture shows the view a frame late.
  void EvaluateLate() { is_late_ = true; }

  Mode mode() const { return mode_; }
  const char* name() const { return ModeName(mode_); }
  uint32_t render_width() const { return render_.width; }
  uint32_t render_height() const { return render_.height; }
  uint32_t output_width() const { return output_.width; }
  uint32_t output_height() const { return output_.height; }
  bool enlarges() const { return !(render_ == output_); }

  void NextJitter();
  std::pair<float, float> jitter() const {
    return {jitter_x_, jitter_y_};
  }  // x to the right, y down, within half a pixel
  void RestartHistory() { reset_requested_ = true; }

  struct Inputs {
    Diligent::ITexture* color = nullptr;
    Diligent::ITexture* depth = nullptr;
    Diligent::ITextureView* depth_view = nullptr;  // for shaders
    Diligent::ITexture* output = nullptr;
    float depth_near = 0, depth_far = 1;  // as stored
    bool is_jittered = true;              // it was drawn off its place
    CameraPlanes camera;
    // One of these two tells how the camera moved; without both, history starts again.
    std::optional<Matrix4> projection;     // of the view, from the world's space
    std::optional<Matrix4> camera_motion;  // from this frame's clip space to the last one's: holds where both are given
    // Draws what has moved by itself over the camera's motion.
    std::function<void(Diligent::ITextureView* motion)> draw_objects;
  };
  // True when the output holds the view. After a failure, which the log tells, it does nothing any more.
  bool Apply(Diligent::IDeviceContext* context, const Inputs& inputs);
  bool FlushLateEvaluation(Diligent::IDeviceContext* context);  // true when one was due

  // Of the last application; empty unless it is kept.
  const TemporalView& frame_generation_view() const { return kept_view_; }
  // By how many pixels at most the projection and the camera's motion disagreed; none when there was nothing to
  // compare.
  std::optional<double> camera_difference() const { return camera_difference_; }

  struct Counts {
    uint32_t applications = 0;
    uint32_t restarts = 0;  // of history
    uint32_t requested_restarts = 0;
    uint32_t late = 0;
    uint32_t at_once = 0;  // though late ones are wanted: the frame before had no view
  };
  Counts TakeCounts() { return std::exchange(counts_, {}); }

 private:
  struct Size {
    uint32_t width = 0, height = 0;
    bool operator==(const Size&) const = default;
  };
  struct Evaluation {  // of DLSS
    Diligent::RefPtr<Diligent::ITexture> color;
    Diligent::RefPtr<Diligent::ITextureView> depth;
    float jitter_x = 0, jitter_y = 0;
    bool reset = false;
    bool reversed_depth = false;
  };

  bool InitializeDlss();
  bool InitializeFsr();
  bool CreatePasses();
  bool EnsureResources(const Inputs& inputs);
  bool DlssFits(const Inputs& inputs) const;
  bool CreateDlss(const Inputs& inputs);
  std::string DescribeModel() const;
  bool FindReprojection(const Inputs& inputs, Matrix4& reprojection);
  std::pair<float, float> JitterOf(const Inputs& inputs) const {
    return inputs.is_jittered ? jitter() : std::pair(0.0f, 0.0f);
  }
  bool WriteConstants(Diligent::IDeviceContext* context, const Inputs& inputs, const Matrix4& reprojection);
  void DrawPass(Diligent::IDeviceContext* context, FullScreenPass& pass, const PassImage& image,
                Diligent::ITextureView* depth);
  void ApplyDlss(Diligent::IDeviceContext* context, const Inputs& inputs, const TemporalView& view, bool follows_last);
  void Evaluate(Diligent::IDeviceContext* context, const Evaluation& evaluation);
  bool Fail(const char* what);

  Diligent::RefPtr<Diligent::IRenderDevice> device_;
  Mode mode_;
  Size render_, output_;
  bool is_ready_ = false;
  bool has_failed_ = false;
  bool keeps_view_ = false;

  Diligent::RefPtr<Diligent::ISuperResolutionFactory> factory_;
  Diligent::RefPtr<Diligent::ISuperResolution> dlss_;
  Diligent::INTERFACE_ID variant_{};
  uint8_t preset_ = 0;
  std::string model_ = "Transformer";
  bool logs_runtime_ = false;
  Fsr fsr_;

  PassConstants constants_;
  FullScreenPass motion_pass_, depth_pass_;
  PassImage motion_, depth_, upscaled_;

  uint32_t frame_ = 0;
  uint32_t phases_ = 64;  // of the jitter
  float jitter_x_ = 0, jitter_y_ = 0;
  std::optional<uint32_t> last_applied_;  // the frame
  std::optional<Matrix4> last_projection_;
  bool reset_requested_ = false;
  std::optional<double> camera_difference_;
  TemporalView kept_view_;

  bool is_late_ = false;
  bool has_evaluated_ = false;  // the upscaled image is one of this DLSS
  std::optional<Evaluation> pending_;
  Counts counts_;
};

}  // namespace velt_renderer
