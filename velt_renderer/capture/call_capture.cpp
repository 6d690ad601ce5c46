/*
 * Writes the game's calls into the command ring, in two steps for most. CaptureCall runs before
 * the call and keeps its arguments in call_, with whatever must be read before the call changes
 * it. CaptureDraw runs after it and fills a command from these and from the packets in the
 * tracker's snapshot, provided that the ids match. Clears and the begin of tiling are committed
 * before the call instead. NewCommand claims a command and Commit hands it on, so one must be
 * committed before the next is claimed. No lock guards the members.
 */
#include "velt_renderer/capture/call_capture.h"

#include <algorithm>
#include <cstring>

#include "graphics/registers/physical_address.h"
#include "graphics/registers/primitive_registers.h"
#include "graphics/registers/vertex_fetch_constant.h"
#include "rex/memory.h"
#include "velt_renderer/call_table.h"

namespace velt_renderer {

using namespace rex::graphics;

namespace {

// Limits on numbers that come from the game's memory: how many rectangles are read, and how far
// their edges can reach.
constexpr uint32_t kMaxTiles = 32;
constexpr int32_t kLargestTileEdge = 8192;
// 1 MiB. Larger vertex data is left out altogether, not cut short.
constexpr uint32_t kMaxVertexBytes = 1 << 20;

template <size_t kCount>
std::array<uint32_t, kCount> LoadWords(uint8_t* base, uint32_t address) {
  std::array<uint32_t, kCount> words;
  for (uint32_t i = 0; i < kCount; ++i) words[i] = guest::Load<uint32_t>(base, address + 4 * i);
  return words;
}

// Appends a range of the console's physical memory to the command. Nothing is copied that isn't there.
void CopyData(Command& command, const PacketMemory& memory, uint32_t listed_address, uint32_t physical, uint32_t size) {
  // The sum is taken in 64 bits, since 0xFFFFFFF0 + 0x20 would wrap to 0x10 in 32 and pass. The
  // two places for copies suffice for a draw's vertices and its indices.
  if (uint64_t{physical} + size > rex::memory::kPhysicalSize || command.data_copy_count == 2) return;
  // An offset stays right when the vector moves its contents on growing, as a pointer would not.
  const auto offset = static_cast<uint32_t>(command.data.size());
  const uint8_t* const source = memory.Data(kPhysicalView | physical);
  command.data.insert(command.data.end(), source, source + size);
  // Listed under the address that the packets give, which can differ from the physical one that
  // was read.
  command.data_copies[command.data_copy_count++] = {listed_address, offset, size};
}

// The data of a draw that came with its call. The game may write something else there right after it.
void CopyInlineData(Command& command, const CallPackets& packets, const PacketMemory& memory) {
  // 31 * 6 + 4 is word 190 of the fetch constants. At two words for a vertex buffer, that is
  // number 95.
  constexpr uint32_t kVertexFetch = SHADER_CONSTANT_FETCH_00_0 + 31 * 6 + 4;  // that the library uses for such data
  VertexFetchConstant vertices;
  // Both words must have been written by this very call. If one is missing, or the size is 0 or
  // too large, the vertices are skipped and the indices are still looked for.
  if (packets.FindWrite(kVertexFetch, vertices.place) && packets.FindWrite(kVertexFetch + 1, vertices.extent) &&
      vertices.is_set() && vertices.size() != 0 && vertices.size() <= kMaxVertexBytes) {
    CopyData(command, memory, vertices.address(), PhysicalOfGpu(vertices.address()), vertices.size());
  }
  DrawInitiator initiator;
  uint32_t indices;
  // A draw that wrote no index address has no indices in memory to copy.
  if (!packets.FindWrite(VGT_DRAW_INITIATOR, initiator.word) || !packets.FindWrite(VGT_DMA_BASE, indices)) return;
  if (!initiator.has_indices() || initiator.count() == 0) return;
  // 300 indices of 2 bytes make 600 bytes.
  CopyData(command, memory, indices, PhysicalOfGpu(indices), initiator.count() * initiator.index_size());
}

}  // namespace

Command& CallCapture::NewCommand(CommandKind kind) {
  // Waiting view events become commands of their own ahead of this one. This must come before the
  // Claim below, because AddEvent claims and commits too.
  if (options_.view_events) options_.view_events->Deliver([this](const ViewEvents::Event& event) { AddEvent(event); });
  Command& command = ring_.Claim();
  command.kind = kind;
  command.restart_upscaler = options_.view_events && options_.view_events->TakeRestart();
  ++frame_commands_;
  return command;
}

// Claims from the ring directly: NewCommand would start another delivery from within the one that
// calls this.
void CallCapture::AddEvent(const ViewEvents::Event& event) {
  Command& command = ring_.Claim();
  command.kind = event.kind;
  command.camera_is_widened = event.camera_is_widened;
  command.has_matrix = event.matrix.has_value();
  if (event.matrix) command.matrix = *event.matrix;
  ++frame_commands_;
  ring_.Commit(CommandRing::kWake);
}

void CallCapture::ReadSurface(GuestSurface& surface, uint8_t* base, uint32_t device, uint32_t target) const {
  const bool is_depth = target == Command::kDepthStencil;
  // The device holds a pointer to each surface. Colour target 2 is found 8 bytes after
  // render_targets, the depth surface in a field of its own.
  const uint32_t pointer =
      device + (is_depth ? profile_.device.depth_stencil : profile_.device.render_targets + 4 * target);
  ReadGuestSurface(surface, base, guest::Load<uint32_t>(base, pointer), is_depth, profile_.objects);
}

// Where the function that called the call's caller goes on: the word before the frame that the stack's back chain leads
// to. Asked for only when the profile tells call sites apart by it.
uint32_t CallCapture::OuterReturnAddress(const PPCContext& context, uint8_t* base) const {
  const bool wanted = profile_.scene_resolve_outer_caller || profile_.middle_resolve_callers[0] ||
                      profile_.upscale_resolve_outer_caller || profile_.view_pause_caller;
  // r1 is the stack pointer, and the word it points to is the address of the caller's frame.
  const uint32_t frame = wanted ? guest::Load<uint32_t>(base, context.r1.u32) : 0;
  // Below 8 the subtraction would wrap round. The 0 returned then stands for no known caller.
  return frame >= 8 ? guest::Load<uint32_t>(base, frame - 8) : 0;
}

// The call is free to overwrite these registers, so they are kept before it runs.
void CallCapture::RememberArguments(const PPCContext& context) {
  call_.arguments = {context.r3.u32, context.r4.u32, context.r5.u32, context.r6.u32,
                     context.r7.u32, context.r8.u32, context.r9.u32, context.r10.u32};
  call_.z = context.f[1];
  call_.return_address = static_cast<uint32_t>(context.lr);
  // Cleared so that the address of an earlier Resolve doesn't stay. CaptureCall fills it in for a
  // Resolve.
  call_.outer_return_address = 0;
}

void CallCapture::CaptureCall(uint8_t id, const PPCContext& context, uint8_t* base, bool nested) {
  // A ClearF is captured at any depth. It leaves call_ alone, so the call around it still matches
  // its snapshot at the end.
  if (id == call::kClearF) return CaptureClear(context, base);
  // call_ belongs to the outermost call. A nested one would replace the arguments that CaptureDraw
  // is going to need.
  if (nested) return;
  switch (id) {
    case call::kDrawIndexedVertices:
    case call::kDrawVertices:
    case call::kDrawVerticesUP:
    case call::kEndVertices:
      call_.id = id;  // a draw is captured from its packets alone
      return;
    case call::kResolve:
      RememberArguments(context);
      call_.outer_return_address = OuterReturnAddress(context, base);
      break;
    case call::kBeginTiling:
      RememberArguments(context);
      CaptureBeginTiling(base);
      break;
    case call::kEndTiling:
      RememberArguments(context);
      // CaptureEndTiling runs after the call, when the device may have another colour surface set,
      // so it is read now.
      tiling_source_ = {};
      if (call_.arguments[arguments::kResolveTexture]) ReadSurface(tiling_source_, base, call_.arguments[0], 0);
      break;
    case call::kQueryIssue:
    case call::kPresent:
      RememberArguments(context);
      break;
    default:
      // The id stays that of an earlier call, so CaptureDraw drops a snapshot with this call's id.
      return;
  }
  call_.id = id;
}

void CallCapture::CaptureClear(const PPCContext& context, uint8_t* base) {
  const uint32_t device = context.r3.u32, flags = context.r4.u32, rect = context.r5.u32, color = context.r6.u32;
  Command& command = NewCommand(CommandKind::kClear);
  command.arguments = {device, flags, rect, color, context.r7.u32, context.r8.u32, context.r9.u32, context.r10.u32};
  command.z = context.f[1];
  // Set for a clear that comes while BeginTiling is under way.
  command.is_tiling = begins_tiling_;
  command.surfaces = {};
  for (uint32_t target = 0; target < 4; ++target) {
    // The low four bits choose the colour targets: with flags ending in 0101, targets 0 and 2 are
    // read.
    if (flags >> target & 1) ReadSurface(command.surfaces[target], base, device, target);
  }
  // Depth and stencil share a surface, so either flag is enough to need it.
  if (flags & (kClearsDepth | kClearsStencil)) {
    ReadSurface(command.surfaces[Command::kDepthStencil], base, device, Command::kDepthStencil);
  }
  // The assignment in the condition is meant: the flag is written in both cases, the words are
  // loaded just for a pointer that isn't null.
  if ((command.has_rect = rect != 0)) command.rect = LoadWords<4>(base, rect);
  if ((command.has_color = color != 0)) command.color = LoadWords<4>(base, color);
  ring_.Commit(CommandRing::kWake);
}

// Committed before the call runs, so that the clears made inside it follow it in the ring.
void CallCapture::CaptureBeginTiling(uint8_t* base) {
  const uint32_t count = call_.arguments[2], rects = call_.arguments[3];
  Command& command = NewCommand(CommandKind::kBeginTiling);
  command.tile_count = count;
  command.tile_extent = {};
  command.arguments = {};
  uint32_t& width = command.arguments[arguments::kTileWidth];
  uint32_t& height = command.arguments[arguments::kTileHeight];
  // Without rectangles the sizes stay 0. tile_count keeps the game's number even where fewer
  // rectangles are read.
  for (uint32_t i = 0; rects != 0 && i < std::min(count, kMaxTiles); ++i) {
    int32_t edges[4];  // left, top, right, bottom
    for (uint32_t edge = 0; edge < 4; ++edge) {
      // Within 0 to 8192 the differences below can't overflow, and no negative edge turns into a
      // huge unsigned one.
      edges[edge] = std::clamp(guest::Load<int32_t>(base, rects + 16 * i + 4 * edge), 0, kLargestTileEdge);
    }
    command.tile_extent[0] = std::max<uint32_t>(command.tile_extent[0], edges[2]);
    command.tile_extent[1] = std::max<uint32_t>(command.tile_extent[1], edges[3]);
    // The largest tile, while tile_extent is the far corner of them all. Tiles (0, 0, 1280, 256)
    // and (0, 256, 1280, 720) give 1280 by 464 and an extent of 1280 by 720. A rectangle with its
    // edges reversed counts as 0.
    width = std::max<uint32_t>(width, std::max(edges[2] - edges[0], 0));
    height = std::max<uint32_t>(height, std::max(edges[3] - edges[1], 0));
  }
  ring_.Commit(CommandRing::kWake);
  begins_tiling_ = true;
}

void CallCapture::CaptureDraw(const StateTracker::Snapshot& snapshot, StateTracker& tracker, uint8_t* base) {
  // Drops snapshots of calls that CaptureCall has not noted, whose arguments in call_ would be
  // another call's.
  if (snapshot.call_id != call_.id) return;
  if (snapshot.draws) return CaptureGuestDraw(snapshot, tracker, base);
  switch (snapshot.call_id) {
    case call::kResolve:
      return CaptureResolve(snapshot, base);
    case call::kBeginTiling:
      // The command is already in the ring. What is left is to stop marking clears as part of the
      // tiling.
      begins_tiling_ = false;
      return;
    case call::kEndTiling:
      return CaptureEndTiling(snapshot, base);
    case call::kQueryIssue:
      return CaptureQuery(snapshot);
    case call::kPresent:
      return CapturePresent(tracker, base);
  }
}

void CallCapture::CaptureGuestDraw(const StateTracker::Snapshot& snapshot, StateTracker& tracker, uint8_t* base) {
  Command& command = NewCommand(CommandKind::kDraw);
  command.draw_call = snapshot.call_id;
  tracker.TakeWrites(command.writes);
  for (uint32_t target = 0; target < command.surfaces.size(); ++target) {
    ReadSurface(command.surfaces[target], base, snapshot.device, target);
  }
  command.vertex_program = tracker.vertex_program();
  command.pixel_program = tracker.pixel_program();
  // These two calls bring their vertices along, in memory that the game may reuse at once.
  if (snapshot.call_id == call::kDrawVerticesUP || snapshot.call_id == call::kEndVertices) {
    CopyInlineData(command, *snapshot.packets, tracker.memory());
  }
  ring_.Commit(CommandRing::kLetSleep);
}

// What Resolve and EndTiling share.
void CallCapture::FillResolve(Command& command, const StateTracker::Snapshot& snapshot, uint32_t color, uint8_t* base) {
  const uint32_t flags = call_.arguments[arguments::kResolveFlags];
  command.z = call_.z;
  command.return_address = call_.return_address;
  // The loop below sets this just for a value other than 0, so it has to start from a known one.
  command.copy_destination_info = 0;
  for (const RegisterWrite& write : snapshot.packets->writes) {
    // Of several writes the last that isn't 0 counts; a later 0 doesn't undo it.
    if (write.number == RB_COPY_DEST_INFO && write.value != 0) command.copy_destination_info = write.value;
    // The stencil value is the low byte: 0xFFFFFF80 gives 0x80.
    if (write.number == RB_DEPTH_CLEAR) command.stencil_clear = static_cast<uint8_t>(write.value);
  }
  if ((flags & kResolveClearsColor) && color != 0) {
    command.has_color = true;
    command.color = LoadWords<4>(base, color);
  }
  if (flags & kResolveClearsDepth) {
    ReadSurface(command.surfaces[Command::kDepthStencil], base, snapshot.device, Command::kDepthStencil);
  }
}

void CallCapture::CaptureResolve(const StateTracker::Snapshot& snapshot, uint8_t* base) {
  const std::array<uint32_t, 8>& given = call_.arguments;
  const uint32_t source = given[arguments::kResolveFlags] & 7, rect = given[arguments::kResolveRect],
                 texture = given[arguments::kResolveTexture], point = given[arguments::kResolvePoint];
  Command& command = NewCommand(CommandKind::kResolve);
  command.arguments = given;
  command.surfaces = {};
  // The source's three bits reach 7. Anything from kDepthStencil up reads the depth surface, which
  // keeps the index in range. Whatever the source, it is put in surfaces[0].
  ReadSurface(command.surfaces[0], base, snapshot.device, std::min<uint32_t>(source, Command::kDepthStencil));
  if (texture != 0) {
    command.has_texture = true;
    command.texture = ReadFetchConstant(base, texture, profile_.objects);
    // Noted for CaptureTextureLock, which reads back just the pages in this set.
    resolved_pages_.insert(TexturePage(command.texture));
  }
  if ((command.has_rect = rect != 0)) command.rect = LoadWords<4>(base, rect);
  if ((command.has_destination_point = point != 0)) command.destination_point = LoadWords<2>(base, point);
  FillResolve(command, snapshot, given[arguments::kResolveColor], base);
  command.outer_return_address = call_.outer_return_address;
  // With no outer caller in the profile, the return address decides alone.
  command.is_scene_resolve =
      call_.return_address == profile_.scene_resolve_caller &&
      (profile_.scene_resolve_outer_caller == 0 || profile_.scene_resolve_outer_caller == call_.outer_return_address);
  ring_.Commit(CommandRing::kWake);
}

void CallCapture::CaptureEndTiling(const StateTracker::Snapshot& snapshot, uint8_t* base) {
  const uint32_t texture = call_.arguments[arguments::kResolveTexture], color = call_.arguments[4];
  Command& command = NewCommand(CommandKind::kEndTiling);
  // Without a destination texture there is nothing to resolve, and the command merely marks the
  // end of the tiling.
  if ((command.is_tiling = texture != 0)) {
    // The arguments are laid out as a Resolve's. EndTiling has its clear colour in argument 4,
    // where a Resolve has the destination point, so copying them all would pass off a colour as a
    // point.
    command.arguments = {};
    command.arguments[0] = call_.arguments[0];
    command.arguments[arguments::kResolveFlags] = call_.arguments[arguments::kResolveFlags];
    command.arguments[arguments::kResolveTexture] = texture;
    command.arguments[arguments::kResolveColor] = color;
    command.surfaces = {};
    command.surfaces[0] = tiling_source_;
    command.has_texture = true;
    command.texture = ReadFetchConstant(base, texture, profile_.objects);
    FillResolve(command, snapshot, color, base);
  }
  ring_.Commit(CommandRing::kWake);
}

void CallCapture::CaptureQuery(const StateTracker::Snapshot& snapshot) {
  if (!options_.measures_queries) return;
  uint32_t sample_address = 0;
  // The address can be in either list. If both have it, the predicated constants are read last and
  // win.
  for (const auto* writes : {&snapshot.packets->writes, &snapshot.packets->predicated_constants}) {
    for (const RegisterWrite& write : *writes) {
      if (write.number == RB_SAMPLE_COUNT_ADDR) sample_address = write.value;
    }
  }
  // The call wrote no address for the counts, so there is nothing to measure.
  if (sample_address == 0) return;
  Command& command = NewCommand(CommandKind::kQuery);
  command.arguments = call_.arguments;
  command.sample_address = sample_address;
  if (options_.query_answers && (call_.arguments[arguments::kQueryFlags] & 3) == kQueryEnds) {
    command.query_use = options_.query_answers->OnQueryEnd(call_.arguments[arguments::kQueryAddress], frame_);
  }
  ring_.Commit(CommandRing::kWake);
}

void CallCapture::CapturePresent(StateTracker& tracker, uint8_t* base) {
  const uint32_t texture = call_.arguments[1];
  Command& command = NewCommand(CommandKind::kPresent);
  if (options_.issued_swaps) {
    // Grows by at least 1 at each Present: after 7, an issued count of 7 gives 8, and one of 10
    // gives 10.
    swap_number_ = std::max(swap_number_ + 1, options_.issued_swaps());
    command.swap_number = swap_number_;
  }
  // Register writes pending in the tracker go with the Present, as no draw of this frame will
  // carry them.
  tracker.TakeWrites(command.writes);
  if (texture != 0) {
    command.has_texture = true;
    command.texture = ReadFetchConstant(base, texture, profile_.objects);
  }
  ring_.Commit(CommandRing::kWake);
}

void CallCapture::OnFrameEnd(uint32_t frame) {
  frame_ = frame;
  Command& command = NewCommand(CommandKind::kFrameEnd);
  command.frame_number = frame;
  // Taken after NewCommand, so the count includes this command and the view events delivered just
  // before it.
  command.frame_commands = std::exchange(frame_commands_, 0);
  ring_.Commit(CommandRing::kWake);
}

void CallCapture::CaptureTextureLock(const PPCContext& context, uint8_t* base) {
  const uint32_t address = context.r3.u32, level = context.r6.u32;
  if (address == 0 || level != 0) return;
  const FetchConstant texture = ReadFetchConstant(base, address, profile_.objects);
  const uint32_t page = TexturePage(texture);
  // Erasing tells whether a resolve has written the page since the last read-back. A second lock
  // without a new resolve ends here and costs no wait.
  if (resolved_pages_.erase(page) == 0) return;
  Command& command = NewCommand(CommandKind::kReadBack);
  command.texture = texture;
  command.texture_page = page;
  ring_.Commit(CommandRing::kWake);
  // Holds up the game's thread until the ring is worked off, so that the lock finds the pixels in
  // guest memory.
  ring_.Drain();
}

}  // namespace velt_renderer
