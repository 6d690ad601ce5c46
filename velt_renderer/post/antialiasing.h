// Smooth edges in a finished picture, where no temporal upscaler sees to them. On the thread that records the
// renderer's work.
#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <string_view>
#include <utility>

#include "velt_renderer/post/full_screen_pass.h"

namespace velt_renderer {

class Antialiasing {
 public:
  enum class Mode : uint32_t { kOff = 0, kFxaa = 1, kSmaa = 2 };
  static Mode ParseMode(std::string_view text);  // SMAA for what is none
  static const char* ModeName(Mode mode);

  bool Initialize(Diligent::IRenderDevice* device, Mode mode);  // false: off from now on
  // Draws the smoothed picture through the view, which may be one of the picture itself.
  void Apply(Diligent::IDeviceContext* context, Diligent::ITexture* picture, Diligent::ITextureView* output);

  Mode mode() const { return mode_; }
  uint32_t TakeApplications() { return applications_.exchange(0); }

 private:
  bool CreateSmaaPasses();
  FullScreenPass* FinalPass(Diligent::TEXTURE_FORMAT format);  // null: it can't be made
  bool PrepareImages(const Diligent::TextureDesc& picture);
  void FindWeights(Diligent::IDeviceContext* context, const BlitRect& whole);

  Diligent::RefPtr<Diligent::IRenderDevice> device_;
  Mode mode_ = Mode::kOff;
  PassConstants constants_;
  FullScreenPass edges_pass_;
  FullScreenPass weights_pass_;
  std::map<Diligent::TEXTURE_FORMAT, FullScreenPass> final_passes_;
  PassImage input_;  // a copy of the picture
  PassImage edges_;
  PassImage weights_;
  std::atomic<uint32_t> applications_{0};
};

}  // namespace velt_renderer
