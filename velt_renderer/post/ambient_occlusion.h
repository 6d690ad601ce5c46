// Darkens creases and places where things touch in the main 3D view, as far as the view's depth tells of them. On the
// thread that records the renderer's work.
//
// A view, in the order of its calls:
//
//   const auto targets = ambient_occlusion.TargetsFor(width, height);
//   ambient_occlusion.CopySurfaces(context, *targets, color, depth, is_first);  // before translucent draws
//   ambient_occlusion.Apply(context, *targets, surfaces, {.surfaces_copied = true});
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <string_view>

#include "velt_renderer/post/compute_pass.h"
#include "velt_renderer/post/full_screen_pass.h"
#include "velt_renderer/post/view_inputs.h"

namespace velt_renderer {

class AmbientOcclusion {
 public:
  enum class Quality : uint8_t { kOff = 0, kLow = 1, kMedium = 2, kHigh = 3, kUltra = 4 };
  static Quality ParseQuality(std::string_view text);  // off for what is none
  static const char* QualityName(Quality quality);

  struct Settings {
    Quality quality = Quality::kOff;
    float radius = 0;               // in the game's world units
    float strength = 1;             // an exponent: 0 leaves the picture as it is
    float fade_luminance = 0.85f;   // from here to white, ever less is darkened; 1: all is
    bool debug = false;             // draws what the view would be multiplied by
    bool half_resolution = false;   // a quarter of the work, enlarged by depth
    int32_t denoise_passes = 0;     // 0: one with a temporal upscaler, two without
    float denoise_blur = 1.2f;      // weight of a pixel against its neighbours': less blurs more
    bool noise_moves = false;       // in each frame, also without a temporal upscaler
    bool spare_translucent = true;  // the light of translucent draws before a surface
  };

  // The working textures for a view of one size. What the last copy of surfaces left stays there for the next.
  struct Targets {
    uint32_t full_width, full_height;
    uint32_t width, height;  // half of it, where that is asked for
    Diligent::RefPtr<Diligent::ITexture> view_depth, term, blur, blur_2, result, surface_color, surface_depth;
    std::array<Diligent::RefPtr<Diligent::ITextureView>, 5> view_depth_levels;
  };

  struct Moment {
    uint32_t frame = 0;  // counts the applications
    bool temporal_upscaler = false;
    bool surfaces_copied = false;  // before this view's translucent draws
  };

  bool Initialize(Diligent::IRenderDevice* device, const Settings& settings);  // false: off from now on
  const Settings& settings() const { return settings_; }

  std::shared_ptr<Targets> TargetsFor(uint32_t width, uint32_t height);  // null when there is no memory
  void Apply(Diligent::IDeviceContext* context, Targets& targets, const ViewSurfaces& view, const Moment& moment);
  // Keeps what is solid, whose light later draws may add to. Forced, for a view's first copy, it takes every pixel;
  // else only those where the depth has changed.
  void CopySurfaces(Diligent::IDeviceContext* context, Targets& targets, Diligent::ITextureView* color,
                    Diligent::ITextureView* depth, bool force);

  uint64_t TakeApplications() { return applications_.exchange(0); }

 private:
  bool CreatePasses();
  FullScreenPass* CompositePass(Diligent::TEXTURE_FORMAT format);  // null: it can't be made
  bool WriteConstants(Diligent::IDeviceContext* context, const Targets& targets, const ViewSurfaces& view,
                      const Moment& moment);
  void Denoise(Diligent::IDeviceContext* context, Targets& targets, const ViewSurfaces& view, uint32_t passes);

  Diligent::RefPtr<Diligent::IRenderDevice> device_;
  Settings settings_;
  bool ready_ = false;
  PassConstants constants_;
  ComputePass depth_pass_, occlusion_pass_, denoise_pass_, last_denoise_pass_, surfaces_pass_;
  std::map<Diligent::TEXTURE_FORMAT, FullScreenPass> composite_passes_;
  std::shared_ptr<Targets> targets_;
  std::atomic<uint64_t> applications_{0};
};

}  // namespace velt_renderer
