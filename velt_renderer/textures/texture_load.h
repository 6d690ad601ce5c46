// Plans how a guest texture comes into a host texture: which levels a load program reads from guest memory into a
// buffer, and what is copied from there.
#pragma once

#include <vector>

#include "graphics/textures/load_programs.h"
#include "graphics/textures/texture_key.h"
#include "graphics_kit/resources.h"

namespace velt_renderer {

struct TextureLoadPlan {
  struct Dispatch {
    bool reads_base = false;  // the base level's memory, or that of the mips
    rex::graphics::LoadConstants constants;
    uint32_t groups[3] = {};
  };
  struct Copy {
    uint32_t level = 0;
    uint32_t layer = 0;
    Diligent::Box box;
    uint64_t offset = 0;  // in the buffer
    uint64_t row_stride = 0;
    uint64_t depth_stride = 0;
  };
  std::vector<Dispatch> dispatches;
  std::vector<Copy> copies;
  uint64_t size = 0;  // of the buffer
};

TextureLoadPlan PlanTextureLoad(const rex::graphics::TextureKey& key,
                                const rex::graphics::texture_layout::GuestLayout& layout,
                                rex::graphics::LoadProgram program, bool base, bool mips);

}  // namespace velt_renderer
