// The float constants that a draw's vertex shader uses, with their registers. Its matrices are among them.
#pragma once

#include <optional>
#include <vector>

#include "graphics/microcode/shader.h"
#include "graphics/registers/guest_registers.h"
#include "velt_renderer/motion/camera_vote.h"
#include "velt_renderer/motion/object_motion.h"

namespace velt_renderer {

// As the registers have them: four floats for each constant that the shader uses, in their order.
void CopyFloatConstants(const rex::graphics::Shader& shader, const rex::graphics::GuestRegisters& registers,
                        float* values);

struct VertexConstants {
  using Constant = ObjectMotion::Constant;

  std::vector<Constant> values;
  std::vector<uint8_t> registers;

  void Read(const rex::graphics::Shader& shader, const rex::graphics::GuestRegisters& guest_registers);

  uint32_t count() const { return static_cast<uint32_t>(values.size()); }
  std::optional<ProjectionPlace> FindProjection() const;
  // Of these constants in another frame, too.
  static Matrix4 ReadMatrix(const Constant* values, ProjectionPlace place) {
    return ReadConstantMatrix(&values->values, place);
  }
};

}  // namespace velt_renderer
