// One draw of the game, as its command hands it to the draw path.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "velt_renderer/device/render_targets.h"
#include "velt_renderer/device/shader_program.h"
#include "velt_renderer/motion/view_draw.h"

namespace velt_renderer {

struct GuestDraw {
  static constexpr size_t kDepth = 4;  // among the targets; 0 to 3 are the colour targets
  struct Copy {                        // what guest memory held when the game drew
    uint32_t address;
    uint32_t size;
    const uint8_t* data;
  };

  const ShaderProgram* vertex_program = nullptr;  // null: none
  const ShaderProgram* pixel_program = nullptr;
  std::span<const Copy> copies;
  std::array<HostTarget*, 5> targets{};  // null: the game has bound none
  bool full_window = false;              // the tiles of a pass at once: no tile's window applies

  // What the renderer knows of the view.
  bool camera_is_widened = false;    // by the game: the picture is neither stretched nor widened again
  bool waits_for_pipeline = false;   // rather than be left out
  bool is_in_steady_pass = false;    // counted when it is left out
  bool ranges_are_uploaded = false;  // its guest memory came over with an earlier draw
  float mip_bias = 0;                // into targets of the game's output size
  uint32_t output_width = 0, output_height = 0;
  ViewDraw view;

  bool HasOutputSize(const HostTarget& target) const {
    return target.guest_width == output_width && target.guest_height == output_height;
  }
};

}  // namespace velt_renderer
