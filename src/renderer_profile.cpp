/*
 * Describes this game to the renderer in one constant table: where the game's graphics device and
 * objects keep their state, which callers mark certain resolves, and which features apply. The
 * table also carries a function through which the renderer gets the game's shaders out of its
 * archive. Nothing here changes at run time, so the one table serves the tool mode and the normal
 * start alike.
 */
#include "src/renderer_profile.h"

#include "src/ark.h"

namespace quor {
namespace {

// The consumer gets a pointer into a local vector, so the bytes are valid only during its call. If
// the archive file cannot be read, the consumer is not called.
void ReadXboxShaders(const std::filesystem::path& game_data, const velt_renderer::Profile::ShaderConsumer& consumer,
                     const velt_renderer::Profile&) {
  std::vector<uint8_t> bytes;
  if (ReadArkFile(game_data, "./xbox_shaders", bytes)) consumer(bytes.data(), bytes.size());
}

// Serves as the caller of both the scene resolve and the upscale resolve, so a change here moves
// the two together.
constexpr uint32_t kSceneResolveCaller = 0x823EA944;

// Offsets are in bytes and many areas adjoin, which helps to check a change: vs_float_constants at
// 1920 plus 256 * 16 gives 6016, where ps_float_constants begin. A row of shadowed_registers is
// offset, first register and count of four-byte values: 10444 + 21 * 4 = 10528, the next row's
// offset. The height takes bits 3 to 17 of the surface's size and the width bits 18 to 31. The
// named fields must keep the order of their declaration, or the initializer does not compile.
constexpr velt_renderer::Profile kRendererProfile{
    .name = "Velloran: Corvenna (5C2E7A19)",
    .xdk_version = "2.0.8276",
    .device = {.vs_constants_dirty = 0,
               .ps_constants_dirty = 8,
               .fetch_constants_dirty = 24,
               .fetch_dirty_slot0_bit = 31,
               .command_buffer_write = 48,
               .fetch_constants = 1152,
               .vs_float_constants = 1920,
               .ps_float_constants = 6016,
               .bool_loop_constants = 10112,
               .shadowed_registers = {{10368, 0x2000, 16},
                                      {10444, 0x2100, 21},
                                      {10528, 0x2180, 5},
                                      {10548, 0x2200, 12},
                                      {10596, 0x2280, 21},
                                      {10680, 0x2300, 38},
                                      {10832, 0x2380, 8},
                                      {0, 0, 0}},
               .unread_0 = {10908, 10896},
               .flags = 10940,
               .vertex_declaration = 11824,
               .index_buffer = 12444,
               .render_targets = 12448,
               .depth_stencil = 12464,
               .vertex_buffers = 12468,
               .textures = 12552,
               .unread_1 = 12656,
               .pixel_shader = 12700,
               .vertex_shader = 12704,
               .predication = 12716,
               .unread_2 = {12756, 12760},
               .inline_draw_end = 13444},
    .objects = {.texture_fetch_constant = 28,
                .surface_info = 24,
                .surface_target_info = 28,
                .surface_size = 36,
                .width_shift = 18,
                .width_bits = 14,
                .height_shift = 3,
                .height_bits = 15},
    .buffers = {.base_address = 24, .size = 28},
    .output_width = 1280,
    .output_height = 720,
    .scene_resolve_caller = kSceneResolveCaller,
    .scene_resolve_outer_caller = 0,
    .antialias_once_a_frame = false,
    .middle_resolve_callers = {},
    .views_by_hooks = false,
    .upscale_resolve_caller = kSceneResolveCaller,
    .upscale_resolve_outer_caller = 0,
    .view_pause_caller = 0,
    .interface_motion = false,
    .interface_motion_parameter = 0,
    .cameras_widen = true,
    .reduced_copies_unscaled = false,
    .jitter_after_upscale_point = false,
    .ambient_occlusion_radius = 18.0f,
    .precise_2_10_10_10_float_alpha = false,
    .queries_per_use = true,
    .texture_size_constants = nullptr,
    .texture_size_constant_count = 0,
    .sample_offset_constants = nullptr,
    .sample_offset_constant_count = 0,
    .title_id = 0x5C2E7A19,
    .shader_files = nullptr,
    .shader_file_count = 0,
    .read_shader_archive = ReadXboxShaders,
};

}  // namespace

// The table has static storage, so the reference stays valid for as long as the program runs.
const velt_renderer::Profile& GetRendererProfile() { return kRendererProfile; }

}  // namespace quor
