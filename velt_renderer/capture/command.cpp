/*
 * Readies a used record for its next command: `data` is emptied but keeps its capacity, and the
 * large arrays keep their old contents.
 */
#include "velt_renderer/capture/command.h"

namespace velt_renderer {

void Command::Reset() {
  kind = CommandKind::kNone;
  restart_upscaler = false;
  has_color = has_rect = has_texture = has_destination_point = is_scene_resolve = is_tiling = false;
  stencil_clear = 0;
  data_copy_count = 0;
  writes.Clear();
  vertex_program = pixel_program = nullptr;
  data.clear();
  return_address = outer_return_address = 0;
  query_use = swap_number = 0;
}

}  // namespace velt_renderer
