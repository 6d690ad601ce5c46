// The shaders of the draws before, found again without asking the shader cache.
#pragma once

#include <array>
#include <cstdint>

#include "velt_renderer/device/shader_program.h"
#include "velt_renderer/pipelines/shader_cache.h"

namespace velt_renderer {

class ShaderLookup {
 public:
  using Shader = ShaderCache::Shader;

  explicit ShaderLookup(ShaderCache& shaders) : shaders_(shaders) {}

  // Null when the program can't be used; the first time, the log tells where it came from.
  Shader* Get(rex::graphics::ShaderType kind, const ShaderProgram& program);
  Shader* Find(rex::graphics::ShaderType kind, const ShaderProgram& program) const;  // makes none
  // Null while `pending`, and when it can't be made.
  Diligent::IShader* HostShader(Shader& shader, uint64_t modification, bool& pending);

 private:
  struct GuestEntry {
    uint64_t hash = 0;
    rex::graphics::ShaderType kind{};
    Shader* shader = nullptr;
  };
  struct HostEntry {
    const Shader* shader = nullptr;
    uint64_t modification = 0;
    Diligent::IShader* host_shader = nullptr;
  };
  static size_t IndexOf(rex::graphics::ShaderType kind, uint64_t hash) {
    return (hash + static_cast<uint32_t>(kind)) & 0xFF;
  }

  ShaderCache& shaders_;
  std::array<GuestEntry, 256> guest_shaders_;
  std::array<HostEntry, 1024> host_shaders_;
};

}  // namespace velt_renderer
