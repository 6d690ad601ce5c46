// Draws a picture larger or sharper into a rectangle: the game's frame into the window, or its 3D view into the frame.
// On the thread that records the renderer's work.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "velt_renderer/post/blitter.h"
#include "velt_renderer/post/compute_pass.h"
#include "velt_renderer/post/full_screen_pass.h"
#include "velt_renderer/post/scaling_shaders.h"

namespace velt_renderer {

// The sizes on the way from one to another that is no smaller, each at most twice the one before.
std::vector<std::pair<uint32_t, uint32_t>> UpscaleSteps(uint32_t width, uint32_t height, uint32_t to_width,
                                                        uint32_t to_height);

class Scaling {
 public:
  enum class Filter : uint32_t { kBilinear = 0, kFsr1 = 1, kNis = 2 };
  static Filter ParseFilter(std::string_view text);  // bilinear for what is none
  static const char* FilterName(Filter filter);

  // Sharpness from 0 to 1, negative for the filter's own. False: the filter can't be set up, and Apply does nothing.
  bool Initialize(Diligent::IRenderDevice* device, Filter filter, double sharpness, std::string label);

  // The picture lies at the top left of its texture. False: it was not drawn, and the caller draws it plainly.
  bool Apply(Diligent::IDeviceContext* context, Blitter& blitter, Diligent::ITextureView* source, uint32_t width,
             uint32_t height, Diligent::ITextureView* target, const BlitRect& rect);

  bool active() const { return active_; }
  uint32_t TakeApplications() { return applications_.exchange(0); }

 private:
  struct Image {  // of a step
    Diligent::ITextureView* view;
    uint32_t width, height;
  };

  void SetSharpness(double sharpness);
  bool CreateFilter();
  bool CreateNis();
  std::string DescribeFilter() const;
  // These give what they did, for the log; nothing when the picture was not drawn.
  std::string ApplyNis(Diligent::IDeviceContext* context, Blitter& blitter, Image source,
                       Diligent::ITextureView* target, const BlitRect& rect);
  std::string ApplyFsr1(Diligent::IDeviceContext* context, Image source, Diligent::ITextureView* target,
                        const BlitRect& rect);
  std::string ApplyCas(Diligent::IDeviceContext* context, Blitter& blitter, Image source,
                       Diligent::ITextureView* target, const BlitRect& rect);

  FullScreenPass* GetPass(ScalingPass pass, Diligent::TEXTURE_FORMAT format);  // null: it can't be made
  bool DrawPass(Diligent::IDeviceContext* context, ScalingPass pass, const Image& source,
                Diligent::ITextureView* target, const BlitRect& rect, float sharpness);
  bool DispatchNis(Diligent::IDeviceContext* context, const Image& source, Diligent::ITexture* target, float sharpness);
  Diligent::ITexture* Intermediate(size_t slot, uint32_t width, uint32_t height);
  void LogSizes(const Image& source, const BlitRect& rect, const std::string& description);

  Diligent::RefPtr<Diligent::IRenderDevice> device_;
  Filter filter_ = Filter::kBilinear;
  bool active_ = false;
  std::string label_;
  float rcas_stops_ = -1;  // 0 is the sharpest; negative: none
  float nis_sharpness_ = 0;
  float cas_sharpness_ = -1;  // negative: none
  uint32_t nis_threads_ = 128;
  PassConstants constants_;
  PassConstants nis_constants_;
  std::array<Diligent::RefPtr<Diligent::ITexture>, 2> nis_taps_;
  std::map<std::pair<Diligent::TEXTURE_FORMAT, ScalingPass>, FullScreenPass> passes_;
  std::array<ComputePass, 2> nis_passes_;  // scaler and sharpener
  std::array<PassImage, 3> intermediates_;
  std::atomic<uint32_t> applications_{0};
  std::array<uint32_t, 4> logged_sizes_{};
};

}  // namespace velt_renderer
