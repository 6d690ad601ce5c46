// The float constants of a draw, as its translated shaders take them: those that the shader uses, one after the other.
//
// Some tell a shader the size of a texture that the renderer draws larger than the game does: they follow its size.
#pragma once

#include <span>
#include <vector>

#include "graphics/microcode/shader.h"
#include "graphics/registers/guest_registers.h"
#include "velt_renderer/textures/texture_bindings.h"
#include "velt_renderer/velt_renderer.h"

namespace velt_renderer {

class FloatConstants {
 public:
  // The lists of the game's profile, which outlives this.
  std::span<const Profile::TextureSizeConstant> texture_sizes;
  std::span<const Profile::SampleOffsetConstants> sample_offsets;

  // Four floats for each constant that the shader uses, into memory that may be the GPU's own.
  void Write(float* values, const rex::graphics::Shader& shader, const rex::graphics::GuestRegisters& registers,
             TextureBindings& textures);

 private:
  struct Draw {
    const rex::graphics::Shader& shader;
    const rex::graphics::GuestRegisters& registers;
    TextureBindings& textures;
  };
  bool Uses(const rex::graphics::Shader& shader, uint32_t constant, uint32_t count) const;
  float* Find(const rex::graphics::Shader& shader, uint32_t constant);
  void FollowTextureSize(const Draw& draw);
  void FollowTexels(const Draw& draw);

  std::vector<float> values_;  // that follow textures
};

}  // namespace velt_renderer
