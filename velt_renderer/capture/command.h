// What the game's Direct3D calls become: records that the game's render thread writes into the command ring and the
// renderer executes in their order.
//
// A record is a slot of the ring, used again and again. Each field belongs to the kinds named beside it; for every
// other kind it holds what an earlier command left there. Values are in host byte order.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "velt_renderer/capture/write_list.h"
#include "velt_renderer/device/guest_surface.h"
#include "velt_renderer/device/shader_program.h"

namespace velt_renderer {

enum class CommandKind : uint8_t {
  kNone = 0,
  kDraw = 1,
  kClear = 2,  // ClearF
  kResolve = 3,
  kBeginTiling = 4,
  kEndTiling = 5,
  kQuery = 6,  // a begin or an end
  kPresent = 7,
  kFrameEnd = 8,  // behind each Present
  // The game's view hooks.
  kViewMatrix = 9,
  kEndViewGeometry = 10,
  kBeginView = 11,
  kReadBack = 12,  // the game locks a texture that a resolve wrote, and waits for its pixels
};

// The arguments of the Direct3D calls that are captured with theirs, by position: r3 is 0. The floating-point argument
// is in Command::z.
namespace arguments {
enum ClearF { kClearFlags = 1, kClearRect = 2, kClearColor = 3, kClearStencil = 5 };
enum Resolve {
  kResolveFlags = 1,
  kResolveRect = 2,
  kResolveTexture = 3,
  kResolvePoint = 4,
  kResolveLevel = 5,
  kResolveSlice = 6,
  kResolveColor = 7,
};
enum QueryIssue { kQueryAddress = 0, kQueryFlags = 1 };
enum Tiling { kTileWidth = 0, kTileHeight = 1 };  // BeginTiling: the largest tile
}  // namespace arguments

constexpr uint32_t kQueryEnds = 1, kQueryBegins = 2;            // flags of QueryIssue
constexpr uint32_t kClearsDepth = 0x10, kClearsStencil = 0x20;  // flags of ClearF; bits 0 to 3: the colour targets
constexpr uint32_t kResolveClearsColor = 0x100, kResolveClearsDepth = 0x200;  // flags of Resolve and EndTiling

struct alignas(64) Command {
  static constexpr size_t kDepthStencil = 4;  // among the surfaces; 0 to 3 are the colour targets

  // Guest memory as it was when the game drew from it: the game may write it again at once.
  struct DataCopy {
    uint32_t address;  // physical, or as the game's packet gives it
    uint32_t offset;   // in `data`
    uint32_t size;
  };

  CommandKind kind = CommandKind::kNone;
  uint8_t draw_call = 0;               // Draw: the call's id
  bool restart_upscaler = false;       // all: the game asked for the upscaler's history to start again before this
  bool has_color = false;              // Clear, Resolve, EndTiling
  bool has_rect = false;               // Clear, Resolve
  bool has_texture = false;            // Resolve, EndTiling: the destination; Present: the picture
  bool has_destination_point = false;  // Resolve
  bool is_scene_resolve = false;       // Resolve: the finished scene before the HUD
  bool is_tiling = false;              // Clear: made by BeginTiling; EndTiling: has a destination texture
  uint8_t stencil_clear = 0;           // Resolve, EndTiling
  uint8_t camera_is_widened = 0;       // BeginView
  bool has_matrix = false;             // ViewMatrix

  uint32_t data_copy_count = 0;       // Draw
  uint32_t return_address = 0;        // Resolve, EndTiling: where the game called from
  uint32_t outer_return_address = 0;  // Resolve: where that function was called from; 0: not asked for
  uint64_t query_use = 0;             // Query: the number of this end, when each is answered by itself
  uint64_t swap_number = 0;           // Present: of the command processor's swap that shows it; 0: shown at once

  WriteList writes;  // Draw, Present: to the GPU's registers, since the command that took them last
  const ShaderProgram* vertex_program = nullptr;  // Draw; null: none
  const ShaderProgram* pixel_program = nullptr;
  std::vector<uint8_t> data;  // Draw: of the copies, one after the other
  std::array<DataCopy, 2> data_copies;
  std::array<GuestSurface, 5> surfaces;  // Draw; Clear: those it clears; Resolve, EndTiling: 0 the source, 4 if cleared

  // Draws have nothing from here on.
  std::array<uint32_t, 8> arguments;  // Clear, Resolve, BeginTiling, EndTiling, Query
  double z;                           // Clear, Resolve, EndTiling

  std::array<uint32_t, 4> color;              // Clear, Resolve, EndTiling: the bits of four floats
  std::array<uint32_t, 4> rect;               // Clear, Resolve (source): left, top, right, bottom
  std::array<uint32_t, 2> destination_point;  // Resolve
  std::array<uint32_t, 6> texture;            // Resolve, EndTiling, Present, ReadBack: the fetch constant
  uint32_t copy_destination_info;             // Resolve, EndTiling: RB_COPY_DEST_INFO

  uint32_t tile_count;                  // BeginTiling
  std::array<uint32_t, 2> tile_extent;  // BeginTiling: the tiles' largest right and bottom edge

  uint32_t sample_address;  // Query: where the console's GPU would write the count
  uint32_t texture_page;    // ReadBack: the texture's key among the resolved ones
  uint32_t frame_number;    // FrameEnd
  uint32_t frame_commands;  // FrameEnd: made since the last one, with this one

  std::array<float, 16> matrix;  // ViewMatrix: the projection as the game gave it

  // Before the slot takes another command. Storage is kept.
  void Reset();
};

}  // namespace velt_renderer
