// The renderer as the game program sees it: started once, told of every Direct3D call, and told all it needs to know of
// the game by one constant profile.
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <functional>

#include "rex/ppc_context.h"

namespace rex::system {
class IGraphicsSystem;
}
namespace rex::ui {
class Window;
}

namespace velt_renderer {

// What the renderer must know of a game. Offsets are byte offsets into guest objects, -1 where the game has no such
// field; call sites are guest return addresses, 0 for none.
struct Profile {
  struct RegisterBlock {
    int32_t device_offset;
    uint16_t first_register;
    uint16_t register_count;  // 0: no block
  };
  struct DeviceLayout {
    int32_t vs_constants_dirty;
    int32_t ps_constants_dirty;
    int32_t fetch_constants_dirty;
    int32_t fetch_dirty_slot0_bit;  // a bit number: fetch constant k is this bit - k
    int32_t command_buffer_write;
    int32_t fetch_constants;
    int32_t vs_float_constants;
    int32_t ps_float_constants;
    int32_t bool_loop_constants;
    RegisterBlock shadowed_registers[8];
    int32_t unread_0[2];
    int32_t flags;
    int32_t vertex_declaration;
    int32_t index_buffer;
    int32_t render_targets;  // four words
    int32_t depth_stencil;
    int32_t vertex_buffers;  // one word per stream
    int32_t textures;        // one word per sampler
    int32_t unread_1;
    int32_t pixel_shader;
    int32_t vertex_shader;
    int32_t predication;
    int32_t unread_2[2];
    int32_t inline_draw_end;
  };
  struct ObjectLayout {
    int32_t texture_fetch_constant;
    int32_t surface_info;
    int32_t surface_target_info;
    int32_t surface_size;  // width - 1 and height - 1 as two bit fields
    uint8_t width_shift, width_bits;
    uint8_t height_shift, height_bits;
  };
  struct BufferLayout {
    int32_t base_address;
    int32_t size;
  };
  struct TextureSizeConstant {  // a constant that holds a texture's size
    uint8_t stage;              // 0 vertex, 1 pixel
    uint32_t constant_register;
    uint32_t fetch_constant;
  };
  struct SampleOffsetConstants {  // constants that hold offsets in a texture's texels
    uint8_t stage;
    uint32_t first_register;
    uint32_t register_count;  // 1 to 8
    uint32_t fetch_constant;
  };
  using ShaderConsumer = std::function<void(const uint8_t* bytes, size_t size)>;
  // Hands the game's shader archive to the consumer, which copies what it keeps.
  using ArchiveReader = void (*)(const std::filesystem::path& game_data, const ShaderConsumer& consumer,
                                 const Profile& profile);

  const char* name;
  const char* xdk_version;
  DeviceLayout device;
  ObjectLayout objects;
  BufferLayout buffers;
  uint32_t output_width;
  uint32_t output_height;
  bool HasOutputSize(uint32_t width, uint32_t height) const { return width == output_width && height == output_height; }

  uint32_t scene_resolve_caller;  // the resolve that holds the finished scene before the HUD
  uint32_t scene_resolve_outer_caller;
  bool antialias_once_a_frame;
  uint32_t middle_resolve_callers[4];
  bool views_by_hooks;              // the main 3D view is told by the game's own view hooks
  uint32_t upscale_resolve_caller;  // the resolve that ends the main 3D view
  uint32_t upscale_resolve_outer_caller;
  uint32_t view_pause_caller;  // the copy that pauses a view drawn over two frames
  bool interface_motion;       // motion vectors for the 2D layer, with this parameter
  uint64_t interface_motion_parameter;

  bool cameras_widen;
  bool reduced_copies_unscaled;
  bool jitter_after_upscale_point;
  float ambient_occlusion_radius;  // in the game's world units
  bool precise_2_10_10_10_float_alpha;
  bool queries_per_use;

  const TextureSizeConstant* texture_size_constants;
  uint32_t texture_size_constant_count;
  const SampleOffsetConstants* sample_offset_constants;
  uint32_t sample_offset_constant_count;

  uint32_t title_id;
  const char* const* shader_files;  // under the game data folder
  uint32_t shader_file_count;
  ArchiveReader read_shader_archive;
};

// Once, before the game's main thread starts. The graphics system and the window may be null, the cache folder empty;
// what can't start then stays off.
void Initialize(const Profile& profile, rex::system::IGraphicsSystem* graphics_system, rex::ui::Window* window,
                const std::filesystem::path& cache);

// First when the program ends, on the thread of Initialize. The game's threads may still run and are kept waiting no
// longer; the renderer's end, and from here on nothing reaches for the window, the graphics system or guest memory.
// False: one of the renderer's threads is inside a command and still does, so all of that must stay until the process
// ends.
[[nodiscard]] bool Shutdown();

// Whether the game's Direct3D calls are to be reported.
extern std::atomic<bool> hooks_active;
// Before and after the call with this id (0 to 39), on the thread that makes it.
void OnCallBegin(uint8_t id, PPCContext& context, uint8_t* base);
void OnCallEnd(uint8_t id, PPCContext& context, uint8_t* base);

const char* Version();
const char* CallName(uint32_t id);  // "?" where there is none
bool IsRendererOn();
double CameraWidening();  // by how much the renderer widens the game's cameras; 1 when it is off

// A game's own word on its main 3D view, for profiles whose views are told by hooks. Any thread; nothing happens while
// the renderer is off.
void BeginView(int32_t camera_is_widened);  // by the game itself, when not 0
void ViewMatrix(const float* matrix);       // the projection, 16 floats for row vectors; null: the view is over
void EndViewGeometry();                     // effects and the HUD follow
void RestartUpscalerHistory();              // what comes has nothing to do with what was
void SetMainActivity(int32_t on);           // frames from now on are those that the player plays, for the log

// The renderer's jobs that run in place of the game: compiling the stored pipelines, and listing them.
bool ToolModeRequested();
bool RunTool(const Profile& profile, const std::filesystem::path& game_data,
             const std::filesystem::path& cache);  // true when it failed

}  // namespace velt_renderer
