// The host's textures in place of the surfaces that the game draws into in the console's EDRAM.
//
// Every distinct surface has a texture of its own: surfaces at the same place in EDRAM that differ in size, format,
// pitch or samples don't share theirs. All but ReadGuestSurface belongs to the thread that executes commands.
#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <map>
#include <vector>

#include "graphics_kit/render_device.h"
#include "velt_renderer/device/guest_surface.h"

namespace velt_renderer {

struct Scale {  // host pixels per guest pixel
  float x = 1.0f;
  float y = 1.0f;
  bool operator==(const Scale&) const = default;
};
struct HostSize {
  uint32_t width = 0;
  uint32_t height = 0;
};
HostSize ScaledSize(Scale scale, uint32_t guest_width, uint32_t guest_height);  // never below 1 x 1

enum class TargetKind : uint8_t {
  kScaled = 0,
  kReduced = 1,
  kShadow = 2,
  kNative = 3,  // the guest's own size
};
const char* KindSuffix(TargetKind kind);  // of a texture's name

struct TargetKey {
  // In the order that makes all targets of one place in EDRAM neighbours, the plainest first.
  uint8_t depth = 0;
  uint32_t edram_base = 0;
  uint32_t pitch = 0;
  uint32_t multisample = 0;
  uint32_t format = 0;  // of formats that only differ in how they are resolved, the first
  uint32_t width = 0;
  uint32_t height = 0;
  TargetKind kind = TargetKind::kScaled;
  auto operator<=>(const TargetKey&) const = default;
};

struct GuestRect {
  uint32_t x = 0, y = 0, width = 0, height = 0;
};

struct HostTarget {
  Diligent::RefPtr<Diligent::ITexture> texture;  // null: it could not be made
  Diligent::ITextureView* target_view = nullptr;
  Diligent::ITextureView* shader_view = nullptr;
  Diligent::RefPtr<Diligent::ITextureView> stencil_view;  // of the stencil alone, for shaders
  uint32_t host_width = 0;
  uint32_t host_height = 0;
  uint32_t samples = 1;  // the guest's multisampling is drawn with one sample
  uint32_t guest_width = 0;
  uint32_t guest_height = 0;
  Diligent::TEXTURE_FORMAT host_format = Diligent::TEX_FORMAT_UNKNOWN;
  bool depth = false;
  bool float_depth = false;  // the guest's depth is a floating-point one
  TargetKind kind = TargetKind::kScaled;
  Scale scale;
  uint64_t last_used_frame = 0;
  uint64_t last_write = 0;  // by the renderer's write sequence: larger is newer
  struct Clear {            // of the whole target
    uint64_t write = 0;     // equal to the last write: it holds nothing else
    std::array<float, 4> color{};
    float depth = 0;
    uint8_t stencil = 0;
  } last_clear;
  struct StencilClear {
    uint64_t write;
    GuestRect rect;
    uint8_t value;
  };
  std::vector<StencilClear> stencil_clears;  // the last ones, oldest first, whatever was drawn since
  // Of command execution.
  uint32_t run_frame = 0;
  uint32_t run_count = 0;
  uint32_t read_resolve_address = 0;  // the resolved texture that the last draw into this target read; 0: none
  uint64_t read_resolve_sequence = 0;
};

struct ReleaseStats {
  uint32_t count = 0;
  uint64_t bytes = 0;
};

Diligent::TEXTURE_FORMAT HostColorFormat(uint32_t guest_format);  // unknown: not supported
bool HasD24S8DepthTargets(Diligent::IRenderDevice* device);
uint64_t TextureMemorySize(Diligent::ITexture* texture);

class RenderTargets {
 public:
  void Initialize(Diligent::IRenderDevice* device, Scale render_scale);

  static TargetKey KeyFor(const GuestSurface& surface);
  // The surface's target, made when there is none; null when there is no surface, or its target can't be made.
  HostTarget* Get(const GuestSurface& surface, TargetKind kind);
  HostTarget* Find(const GuestSurface& surface, TargetKind kind);  // makes none

  // The single-sampled target, drawn last, that holds a multisampled surface's pixels: wider and higher by the factors.
  HostTarget* FindResolveSource(const GuestSurface& surface, uint32_t& x_factor, uint32_t& y_factor);
  // The colour target over the same EDRAM as a depth surface that was drawn last, and after that write.
  HostTarget* FindNewestAtBase(const GuestSurface& depth_surface, TargetKind kind, uint64_t after);

  size_t count() const { return targets_.size(); }
  uint64_t MemorySize() const;
  // Once a frame. Now and then releases what was not used for that many frames: pointers to targets end here.
  ReleaseStats ReleaseUnused(uint64_t frames);

  Diligent::TEXTURE_FORMAT HostDepthFormat(uint32_t guest_format) const;
  Scale ScaleOf(TargetKind kind) const;  // also of the textures resolved from such targets

  // By kind; set at start.
  Scale render_scale;
  Scale reduced_scale;
  Scale shadow_scale;

 private:
  struct Recent {
    TargetKey key;
    HostTarget* target = nullptr;
  };
  bool Create(const TargetKey& key, HostTarget& target);

  Diligent::IRenderDevice* device_ = nullptr;
  bool has_d24s8_ = true;
  std::map<TargetKey, HostTarget> targets_;  // also those that could not be made: they are not tried again
  std::array<Recent, 4> recent_;
  uint32_t next_recent_ = 0;
  uint64_t frame_ = 0;
};

}  // namespace velt_renderer
