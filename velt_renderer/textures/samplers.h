// The host's samplers for the game's texture fetches: one object for each state that differs.
#pragma once

#include <array>
#include <cstdint>
#include <unordered_map>

#include "graphics/microcode/binding_words.h"
#include "graphics/textures/fetch_constant.h"
#include "graphics_kit/render_device.h"

namespace velt_renderer {

class Samplers {
 public:
  void Initialize(Diligent::IRenderDevice* device, uint32_t max_anisotropy) {
    device_ = device;
    max_anisotropy_ = max_anisotropy;
  }

  // Null when the device refuses it. `anisotropy_override` is the player's setting: 0 to 5, or the game's own.
  // `reads_words`: the texture's texels are no colours, and must not be mixed.
  Diligent::ISampler* Find(const rex::graphics::TextureFetchConstant& fetch, rex::graphics::SamplerBindingWord binding,
                           float lod_bias, int32_t anisotropy_override, bool reads_words);

 private:
  struct Question {
    rex::graphics::TextureFetchConstant fetch;
    uint32_t binding = 0;
    float lod_bias = 0;
    int32_t anisotropy_override = 0;
    bool reads_words = false;
    bool operator==(const Question&) const = default;
  };
  struct Answer {
    Question question;
    Diligent::ISampler* sampler = nullptr;
  };
  Diligent::ISampler* Make(const Question& question);

  Diligent::IRenderDevice* device_ = nullptr;
  uint32_t max_anisotropy_ = 1;
  std::unordered_map<uint64_t, Diligent::RefPtr<Diligent::ISampler>> samplers_;  // by description
  std::array<Answer, 128> recent_;                                               // draws mostly ask the same again
};

}  // namespace velt_renderer
