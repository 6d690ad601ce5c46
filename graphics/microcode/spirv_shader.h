// A shader whose translations are SPIR-V modules, with the textures and samplers that they bind.
#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "graphics/microcode/binding_words.h"
#include "graphics/microcode/shader.h"

namespace rex::graphics {

class SpirvShader : public Shader {
 public:
  class SpirvTranslation : public Translation {
   public:
    using Translation::Translation;
  };

  using Shader::Shader;

  std::unique_ptr<Translation> CreateTranslation(uint64_t modification) override {
    return std::make_unique<SpirvTranslation>(*this, modification);
  }

  // Written by the first valid translation, and the same for all others. Every translation takes the lock before it
  // returns, so that whoever has one reads complete lists.
  std::mutex binding_words_mutex;  // guards the writing of what follows
  bool binding_words_set = false;
  std::vector<uint32_t> texture_binding_words;  // TextureBindingWord
  std::vector<uint32_t> sampler_binding_words;  // SamplerBindingWord
  uint32_t used_texture_mask = 0;               // a bit for each fetch constant
};

}  // namespace rex::graphics
