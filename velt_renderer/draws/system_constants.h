// Fills the constants that the translated shaders take from the console's registers.
#pragma once

#include <array>

#include "graphics/primitives/primitive_processor.h"
#include "graphics/rasterizer/draw_util.h"
#include "graphics/registers/guest_registers.h"
#include "graphics/spirv/system_constants.h"
#include "velt_renderer/device/render_targets.h"
#include "velt_renderer/textures/texture_bindings.h"

namespace velt_renderer {

// How the shaders leave out what the console's multisampling would.
enum class AlphaToCoverage : uint8_t {
  kNone,
  kDither,  // pixels, in a pattern of 2 x 2
  kBlend,   // nothing: the colour is mixed by its alpha, and depth is written from one half on
};

struct SystemConstantInputs {
  const rex::graphics::GuestRegisters& registers;
  uint32_t primitive_type;                                 // the guest's
  const rex::graphics::draw_util::HostViewport& viewport;  // in guest pixels
  bool polygonal;
  bool tessellated;
  rex::graphics::DepthControl depth_control;  // normalized
  AlphaToCoverage alpha_to_coverage;
  Scale render_scale;  // of the renderer
  Scale target_scale;
};

// Those that follow from a draw's state.
void WriteStateConstants(rex::graphics::SystemConstantBlock& block, const SystemConstantInputs& inputs);

// Those that follow from its vertices. Gives whether the flags are others.
bool WriteVertexConstants(rex::graphics::SystemConstantBlock& block, const rex::graphics::GuestRegisters& registers,
                          const rex::graphics::PrimitiveProcessor::ProcessOutput& primitives);

rex::graphics::TextureFetchConstant TextureFetchOf(const rex::graphics::GuestRegisters& registers, uint32_t slot);

// Those that follow from its textures: from textures_resolution_scaled to texture_swizzles. Of the fetch constants in
// `slots`; the others' are zero. `tells_scale`: whether textures may have another scale.
constexpr size_t kTextureConstantWords = 25;
std::array<uint32_t, kTextureConstantWords> TextureConstantsOf(const rex::graphics::GuestRegisters& registers,
                                                               uint32_t slots, TextureBindings& textures,
                                                               bool tells_scale);
inline uint32_t* TextureConstantsIn(rex::graphics::SystemConstantBlock& block) {
  return &block.textures_resolution_scaled;
}

}  // namespace velt_renderer
