// Which texture and which sampler each fetch of a draw reads: what the game has drawn itself, the texture in its
// memory, the player's image in its place, or a placeholder.
#pragma once

#include <array>
#include <vector>

#include "velt_renderer/device/resolved_textures.h"
#include "velt_renderer/textures/guest_textures.h"
#include "velt_renderer/textures/samplers.h"

namespace velt_renderer {

// Answers are kept by slot, as long as its fetch constant stays the same and nothing changes about textures.
class TextureBindings {
 public:
  enum class Kind : uint8_t { kResolved, kGuest, kPlaceholder, kOtherDimension };
  static constexpr size_t kKindCount = 4;
  using KindCounts = std::array<uint32_t, kKindCount>;

  // What a draw's textures have to say about it: whoever keeps a draw's bindings for the next one keeps this with them.
  struct DrawCounts {
    KindCounts kinds{};
    std::vector<uint32_t> guest_reads;  // addresses at which the game could have drawn, but hasn't
    uint32_t packed_read = 0;           // address of depth that is read as colour; 0: none
  };

  // False when the placeholders can't be made.
  bool Initialize(Diligent::IRenderDevice* device, ResolvedTextures* resolved_textures, GuestTextures* guest_textures);

  // Notices what has changed about textures; every question does so first.
  void SyncGeneration();
  uint64_t generation() const { return generation_; }
  void DropAnswers() { ++generation_; }

  Diligent::ITextureView* TextureFor(uint32_t slot, const rex::graphics::TextureFetchConstant& fetch,
                                     rex::graphics::TextureDimension dimension, bool is_signed);
  struct Swizzle {
    uint32_t components = rex::graphics::kSwizzleZero;
    uint8_t signs = 0;
  };
  Swizzle SwizzleFor(uint32_t slot, const rex::graphics::TextureFetchConstant& fetch);
  Diligent::ISampler* SamplerFor(const rex::graphics::TextureFetchConstant& fetch,
                                 rex::graphics::SamplerBindingWord binding, float lod_bias);
  int32_t AnisotropyOverride() const;  // the player's setting

  // The slot reads what was drawn at the renderer's scale.
  bool ResolvedKeyFlag(uint32_t slot, const rex::graphics::TextureFetchConstant& fetch);
  ResolvedTexture* ResolvedTextureFor(const rex::graphics::TextureFetchConstant& fetch);  // null: no resolve

  void BeginDraw();  // counts anew
  const DrawCounts& draw_counts() const { return draw_counts_; }
  void AddDrawCounts(const DrawCounts& counts);  // of a draw whose bindings are used again
  KindCounts TakeTotals();
  uint32_t TakePackedRead();  // the last address of depth that was read as colour; 0: none since

 private:
  template <typename Value>
  struct Answer {
    rex::graphics::TextureFetchConstant fetch;
    uint64_t generation = 0;
    Value value{};
  };
  struct Texture {
    Diligent::ITextureView* view = nullptr;
    Kind kind = Kind::kPlaceholder;
    bool is_guest_read = false;
    uint32_t packed_read = 0;
  };

  // The kept answer, or a new one.
  template <typename Value, typename Find>
  const Value& Ask(Answer<Value>& answer, const rex::graphics::TextureFetchConstant& fetch, Find find);

  ResolvedTexture* Resolved(const rex::graphics::TextureFetchConstant& fetch, bool is_cube) const;
  Texture FindTexture(uint32_t slot, const rex::graphics::TextureFetchConstant& fetch,
                      rex::graphics::TextureDimension dimension, bool is_signed);
  Swizzle FindSwizzle(uint32_t slot, const rex::graphics::TextureFetchConstant& fetch) const;
  Diligent::ITextureView* Placeholder(rex::graphics::TextureDimension dimension) const;

  ResolvedTextures* resolved_textures_ = nullptr;
  GuestTextures* guest_textures_ = nullptr;
  Samplers samplers_;
  struct Placeholders {
    Diligent::RefPtr<Diligent::ITexture> flat, volume, cube, packed;
  } placeholders_;

  uint64_t generation_ = 1;
  uint64_t resolved_generation_ = 0;
  uint64_t guest_generation_ = 0;
  static constexpr uint32_t kSlots = rex::graphics::TextureCache::kSlotCount;
  std::array<Answer<Texture>, kSlots * 6> textures_;  // by slot, dimension and sign
  std::array<Answer<Swizzle>, kSlots> swizzles_;
  std::array<Answer<bool>, kSlots> scaled_resolves_;
  std::array<Answer<bool>, kSlots> depth_as_color_;

  DrawCounts draw_counts_;
  KindCounts totals_{};
  uint32_t packed_read_ = 0;
};

}  // namespace velt_renderer
