// The game's calls as they arrive at the renderer: through the hooks, the state tracker and the capture into commands.
#include "velt_renderer/call_hooks.h"

#include <gtest/gtest.h>

#include <functional>
#include <thread>

#include "rex/cvar.h"
#include "tests/velt_renderer/capture/guest_device.h"

namespace velt_renderer {
namespace {

constexpr uint8_t kClear = 8, kSwap = 38;
// Addresses in the guest's memory. kValues is room for rectangles, colours and query results: the
// longest use, 33 tiles of 16 bytes, ends at 0x80410, well below kVertices.
constexpr uint32_t kObjects = 0x80000, kSurface = kObjects, kDepth = kObjects + 0x40, kTexture = kObjects + 0x80,
                   kValues = kObjects + 0x200, kVertices = 0x90000;

// The commands that the ring executes, at once, on the thread that makes the calls.
std::vector<Command> commands;
void Execute(Command& command) { commands.push_back(command); }

class CallHooksTest : public testing::Test {
 protected:
  using Function = std::function<void()>;

  CallHooksTest() {
    // The list is global, because Execute is a plain function, so what the test before left has to
    // go.
    commands.clear();
    for (const uint32_t surface : {kSurface, kDepth}) {
      // The low bits are the width, and the 2 from bit 16 up is the multisampling that the first
      // test finds again. The depth surface has none.
      guest.Store(surface + 4, surface == kDepth ? 1280 : 1280 | 2 << 16);
      guest.Store(surface + 8, surface == kDepth ? 0x400 : 0);
      // Width and height are stored less one, the height from bit 13 up: 1280 by 720.
      guest.Store(surface + 12, 1279 | 719 << 13);
    }
    guest.Store(Device(guest.layout().render_targets), kSurface);
    guest.Store(Device(guest.layout().depth_stencil), kDepth);
    // The six words are 0x1000 to 0x6000. The second, 0x2000, is what tests find later as
    // texture[1] and as the texture's page.
    for (uint32_t i = 0; i < 6; ++i) guest.Store(kTexture + 0x10 + 4 * i, 0x1000 * (i + 1));
    ring.Start(false, Execute, nullptr);
    Hook({.measures_queries = true, .query_answers = &answers});
    // It makes no command, so a test can count from the first call of its own.
    Call(kSwap, {GuestDevice::kDevice});  // the first call brings the device's state
  }
  // The hooks hold pointers to members of this object, so they are taken out before those are
  // destroyed.
  ~CallHooksTest() override { HookCalls({}); }

  // A test can call it again for other options. The old capture is gone before the hooks learn of
  // the new one, so no guest call may run in between.
  void Hook(const CallCapture::Options& options) {
    capture = std::make_unique<CallCapture>(guest.profile, ring, options);
    HookCalls({.tracker = &tracker, .capture = capture.get(), .query_answers = options.query_answers});
  }

  static uint32_t Device(int32_t offset) { return GuestDevice::kDevice + offset; }

  // Gives r3 as it is after the call. `function` is what the game's library does: without one, it writes a word.
  uint32_t Call(uint8_t id, const std::vector<uint32_t>& arguments, const Function& function = nullptr) {
    PPCRegister* const registers[] = {&context.r3, &context.r4, &context.r5, &context.r6,
                                      &context.r7, &context.r8, &context.r9, &context.r10};
    // Arguments go into r3 to r10 in order, and registers without one are zeroed, so that nothing
    // is left over from the call before. A Call inside `function` overwrites the context too: the
    // outer one has to save it and put it back.
    for (size_t i = 0; i < 8; ++i) registers[i]->u64 = i < arguments.size() ? arguments[i] : 0;
    OnCallBegin(id, context, guest.base());
    // Kept to show that the library's function still finds its first argument after the hook has
    // done its work.
    r3_inside = context.r3.u32;
    function ? function() : guest.Write({2u << 30});
    OnCallEnd(id, context, guest.base());
    return context.r3.u32;
  }
  void Present() { Call(call::kPresent, {GuestDevice::kDevice, kTexture}); }

  // The tracker and the capture are built from the guest and the ring, so those have to stay
  // declared before them.
  GuestDevice guest;
  StateTracker tracker{guest.profile,
                       {.keeps_writes = true, .skips_unchanged_calls = true, .physical_memory = guest.base()}};
  CommandRing ring;
  QueryAnswers answers{{.look_up = [this](uint64_t use, uint64_t& count) { return LookUp(use, count); },
                        .wait_for = [this](uint64_t use, double, uint64_t& count) { return LookUp(use, count); },
                        .note_answer = [](QueryCounts::Answer, double) {}}};
  // Answers in place of the renderer and notes which use was asked for. The count needs more than
  // 32 bits, so that results of eight and of four bytes come out differently.
  QueryCounts::State LookUp(uint64_t use, uint64_t& count) {
    asked_use = use;
    count = 0x100000007;
    return count_state;
  }
  QueryCounts::State count_state = QueryCounts::State::kArrived;
  uint64_t asked_use = 0;
  std::unique_ptr<CallCapture> capture;
  PPCContext context{};
  uint32_t r3_inside = 0;
  uint32_t vertices = 0;
};

TEST_F(CallHooksTest, ADrawCarriesItsStateSurfacesAndData) {
  // The packets name a vertex buffer at kVertices: in 8 | 2 the low two bits aren't size, which
  // leaves two words, the eight bytes expected in draw.data.
  Call(call::kDrawVerticesUP, {GuestDevice::kDevice, 4, 3, kVertices, 8}, [this] {
    guest.Store(kVertices, 0x01020304);
    guest.Write({Type0(0x48BE, 2), kVertices | 3, 8 | 2, Type0(0x2102, 1), 9, Type3(0x36, 1), 4 | 2 << 6 | 3 << 16});
  });
  // The command must hold a copy made during the call; otherwise the last check would find zeros.
  guest.Store(kVertices, 0);  // the game writes something else there at once
  ASSERT_EQ(commands.size(), 1u);
  const Command& draw = commands[0];
  EXPECT_EQ(draw.kind, CommandKind::kDraw);
  rex::graphics::GuestRegisters registers;
  draw.writes.Apply(registers);
  EXPECT_EQ(registers[0x2102], 9u);
  EXPECT_EQ(draw.surfaces[0].address, kSurface);
  EXPECT_EQ(draw.surfaces[0].width, 1280u);
  EXPECT_EQ(draw.surfaces[0].multisample(), 2u);
  // The constructor sets only the first render target, so the second slot stays empty.
  EXPECT_EQ(draw.surfaces[1].address, 0u);
  EXPECT_EQ(draw.surfaces[Command::kDepthStencil].edram_base(), 0x400u);
  EXPECT_TRUE(draw.surfaces[Command::kDepthStencil].depth);
  ASSERT_EQ(draw.data_copy_count, 1u);
  EXPECT_EQ(draw.data_copies[0].address, kVertices);
  EXPECT_EQ(draw.data, (std::vector<uint8_t>{1, 2, 3, 4, 0, 0, 0, 0}));
}

// Between BeginVertices and the end of the vertices the game makes no call that could be hooked.
// The draw can therefore be captured only when the next call for the device begins, and it must
// come before that call's own effects.
TEST_F(CallHooksTest, AnInlineDrawComesBeforeTheCallThatFollowsIt) {
  Call(call::kBeginVertices, {GuestDevice::kDevice, 4, 1, 4}, [this] {
    // The fifth word written, the 0, is the place for the one vertex. The game fills it only after
    // the call has returned.
    const uint32_t begin = guest.write_pointer(), data = begin + 4 * 5;
    guest.Write({Type0(0x48BE, 2), data | 3, 4 | 2, Type3(0x10, 1), 0, Type3(0x36, 1), 4 | 2 << 6 | 1 << 16});
    guest.Store(Device(guest.layout().inline_draw_end), guest.write_pointer());
    // The end goes into the device, and the write pointer back to where the packets began; the
    // test moves it on below, when the vertex is there.
    guest.set_write_pointer(begin);
    vertices = data;
  });
  guest.Store(vertices, 0x0A0B0C0D);
  guest.set_write_pointer(guest.Load(Device(guest.layout().inline_draw_end)));
  Call(call::kVertexBufferLock, {kObjects});  // no device call
  EXPECT_TRUE(commands.empty());
  Call(call::kSetTexture, {GuestDevice::kDevice, 0, kTexture});
  ASSERT_EQ(commands.size(), 1u);
  // No kEndVertices call was made, but the draw is marked as though it had ended there.
  EXPECT_EQ(commands[0].draw_call, call::kEndVertices);
  EXPECT_EQ(commands[0].data, (std::vector<uint8_t>{0xA, 0xB, 0xC, 0xD}));
  // Capturing the waiting draw must not spoil the registers of the call that set it off.
  EXPECT_EQ(r3_inside, GuestDevice::kDevice);

  Call(call::kQueryIssue, {0x1234, 2});
  // This call's first argument is a query and no device; it has to arrive unchanged as well.
  EXPECT_EQ(r3_inside, 0x1234u);
}

TEST_F(CallHooksTest, AClearInsideBeginTilingSaysSo) {
  guest.Store(kValues, 5);
  for (uint32_t i = 0; i < 4; ++i) guest.Store(kValues + 0x10 + 4 * i, i);
  const auto clear = [&](uint32_t flags) { Call(call::kClearF, {GuestDevice::kDevice, flags, 0, kValues}); };
  Call(call::kBeginTiling, {GuestDevice::kDevice, 0, 40, kValues + 0x100}, [&] {
    // The clear inside overwrites the registers, and the end of BeginTiling must see its own
    // again.
    const PPCContext outer = context;
    clear(0x10);
    context = outer;
  });
  Call(kClear, {GuestDevice::kDevice}, [&] { clear(1); });
  // The clear made inside kClear gives one command, not two. The one with 0x10 names only the
  // depth surface, the one with 1 the colour surface.
  ASSERT_EQ(commands.size(), 3u);
  EXPECT_EQ(commands[0].kind, CommandKind::kBeginTiling);
  EXPECT_EQ(commands[0].tile_count, 40u);
  EXPECT_TRUE(commands[1].is_tiling);
  EXPECT_EQ(commands[1].surfaces[0].address, 0u);
  EXPECT_EQ(commands[1].surfaces[Command::kDepthStencil].address, kDepth);
  EXPECT_EQ(commands[1].color[0], 5u);
  EXPECT_FALSE(commands[2].is_tiling);
  EXPECT_EQ(commands[2].surfaces[0].address, kSurface);
  EXPECT_FALSE(commands[2].has_rect);
}

TEST_F(CallHooksTest, BeginTilingMeasuresTheFirst32Tiles) {
  // Left, top, right and bottom. The third goes to place 32, which is the 33rd tile: its 99999
  // must not reach the extent. The largest right and bottom edges among the others are 1280 and
  // 720.
  const int32_t tiles[][4] = {{0, 0, 1280, 360}, {-5, 360, 640, 720}, {0, 0, 99999, 10}};
  for (uint32_t i = 0; i < 2; ++i) {
    for (uint32_t edge = 0; edge < 4; ++edge) guest.Store(kValues + 16 * i + 4 * edge, tiles[i][edge]);
  }
  for (uint32_t edge = 0; edge < 4; ++edge) guest.Store(kValues + 16 * 32 + 4 * edge, tiles[2][edge]);
  Call(call::kBeginTiling, {GuestDevice::kDevice, 0, 33, kValues});
  ASSERT_EQ(commands.size(), 1u);
  EXPECT_EQ(commands[0].tile_extent, (std::array<uint32_t, 2>{1280, 720}));
  EXPECT_EQ(commands[0].arguments[arguments::kTileWidth], 1280u);
  EXPECT_EQ(commands[0].arguments[arguments::kTileHeight], 360u);
}

TEST_F(CallHooksTest, AResolveNamesItsSourceAndDestination) {
  // The same four words serve as the source rectangle, the destination point, which takes only the
  // first two, and the clear colour.
  for (uint32_t i = 0; i < 4; ++i) guest.Store(kValues + 4 * i, i + 1);
  // The return address and the depth to clear to aren't among the arguments in r3 to r10: they
  // come from the link register and the floating-point register f1.
  context.lr = 0x82001000;
  context.f[1] = 0.5;
  Call(call::kResolve, {GuestDevice::kDevice, 0x304, kValues, kTexture, kValues, 0, 0, kValues}, [this] {
    // Only the lowest byte of the second register is the stencil value: 0xFFFFFF42 gives 0x42.
    guest.Write({Type0(0x231B, 1), 0x700, Type0(0x231D, 1), 0xFFFFFF42});
  });
  ASSERT_EQ(commands.size(), 1u);
  const Command& resolve = commands[0];
  // With these flags the depth surface is the source, so it stands in the first slot as well as in
  // its own.
  EXPECT_EQ(resolve.surfaces[0].address, kDepth);
  EXPECT_EQ(resolve.surfaces[Command::kDepthStencil].address, kDepth);
  EXPECT_EQ(resolve.texture[1], 0x2000u);
  EXPECT_EQ(resolve.rect, (std::array<uint32_t, 4>{1, 2, 3, 4}));
  EXPECT_EQ(resolve.destination_point, (std::array<uint32_t, 2>{1, 2}));
  EXPECT_EQ(resolve.copy_destination_info, 0x700u);
  EXPECT_EQ(resolve.stencil_clear, 0x42);
  EXPECT_TRUE(resolve.has_color);
  EXPECT_EQ(resolve.z, 0.5);
  EXPECT_EQ(resolve.return_address, 0x82001000u);
  EXPECT_FALSE(resolve.is_scene_resolve);
}

TEST_F(CallHooksTest, ALockOfAResolvedTextureWaitsForItsPixelsOnce) {
  // Nothing has been resolved into the texture yet, so this lock has nothing to wait for.
  Call(call::kTextureLock, {kTexture});
  Call(call::kResolve, {GuestDevice::kDevice, 0, 0, kTexture});
  Call(call::kTextureLock, {kTexture});  // before the first Present nobody knows the render thread
  Present();
  commands.clear();
  // With 1 as its fourth argument a lock asks for nothing, and the texture's pixels remain due for
  // the next lock.
  Call(call::kTextureLock, {kTexture, 0, 0, 1});
  EXPECT_TRUE(commands.empty());
  Call(call::kTextureLock, {kTexture});
  // The first of these two locks brings the pixels back; the second finds nothing newer to fetch.
  Call(call::kTextureLock, {kTexture});
  ASSERT_EQ(commands.size(), 1u);
  EXPECT_EQ(commands[0].kind, CommandKind::kReadBack);
  EXPECT_EQ(commands[0].texture_page, 0x2000u);
}

TEST_F(CallHooksTest, AFrameEndsBehindItsPresent) {
  Call(call::kDrawVertices, {GuestDevice::kDevice});
  Present();
  Present();
  // A draw, then a Present and a frame end, twice. frame_commands counts the frame end too: 3 with
  // the draw, 2 without.
  ASSERT_EQ(commands.size(), 5u);
  EXPECT_EQ(commands[1].kind, CommandKind::kPresent);
  EXPECT_TRUE(commands[1].has_texture);
  EXPECT_EQ(commands[2].kind, CommandKind::kFrameEnd);
  EXPECT_EQ(commands[2].frame_commands, 3u);
  EXPECT_EQ(commands[4].frame_commands, 2u);
  EXPECT_EQ(commands[4].frame_number, commands[2].frame_number + 1);
}

TEST_F(CallHooksTest, WhatTheViewHooksTellComesBeforeTheNextDraw) {
  ViewEvents events;
  Hook({.view_events = &events});
  // The events come from another thread than the draws. The join makes sure that they are there
  // before the first draw.
  std::thread([&events] {
    events.Add({.kind = CommandKind::kBeginView, .camera_is_widened = true});
    events.Add({.kind = CommandKind::kViewMatrix, .matrix = std::array<float, 16>{1, 2}});
    events.Add({.kind = CommandKind::kViewMatrix});
    // Two requests before one draw must become a single restart, on the first draw only.
    for (int i = 0; i < 2; ++i) events.RestartUpscaler();
  }).join();
  for (int i = 0; i < 2; ++i) Call(call::kDrawVertices, {GuestDevice::kDevice});
  ASSERT_EQ(commands.size(), 5u);
  EXPECT_EQ(commands[0].kind, CommandKind::kBeginView);
  EXPECT_TRUE(commands[0].camera_is_widened);
  EXPECT_TRUE(commands[1].has_matrix);
  EXPECT_EQ(commands[1].matrix[1], 2);
  EXPECT_EQ(commands[2].kind, CommandKind::kViewMatrix);
  EXPECT_FALSE(commands[2].has_matrix);
  EXPECT_EQ(commands[3].kind, CommandKind::kDraw);
  EXPECT_TRUE(commands[3].restart_upscaler);
  EXPECT_FALSE(commands[4].restart_upscaler);
}

TEST_F(CallHooksTest, EachUseOfAQueryGetsItsOwnCount) {
  constexpr uint32_t kQuery = 0x5000;
  const auto issue = [&](uint32_t flags) {
    // The packet gives the address that the count would go to; a call without it makes no command,
    // as the first one below shows.
    Call(call::kQueryIssue, {kQuery, flags}, [&] { guest.Write({Type0(0x2325, 1), 0x7000}); });
  };
  const auto get_data = [&](uint32_t size) {
    // 77 coming back means that the hook left the game's own answer alone.
    return Call(call::kQueryGetData, {kQuery, kValues, size}, [this] { context.r3.u64 = 77; });  // the game's answer
  };
  Present();
  commands.clear();
  Call(call::kQueryIssue, {kQuery, 1});  // without an address to count to
  EXPECT_TRUE(commands.empty());
  issue(2);
  issue(1);
  ASSERT_EQ(commands.size(), 2u);
  // Flag 2 begins the count and carries no use; flag 1 ends it and carries the number that the
  // later question must ask for.
  EXPECT_EQ(commands[0].query_use, 0u);
  EXPECT_NE(commands[1].query_use, 0u);
  const uint64_t use = commands[1].query_use;

  EXPECT_EQ(get_data(8), 77u);  // in the same frame
  Present();
  EXPECT_EQ(get_data(8), 0u);
  EXPECT_EQ(asked_use, use);
  EXPECT_EQ(guest::Load<uint64_t>(guest.base(), kValues), 0x100000007u);
  // 0x100000007 doesn't fit into four bytes. The result is the largest value and not the low half,
  // 7, which would look like a small count.
  EXPECT_EQ(get_data(4), 0u);
  EXPECT_EQ(guest.Load(kValues), 0xFFFFFFFFu);
  count_state = QueryCounts::State::kNotArrived;
  // 1 tells the game that the count isn't there yet and that it should ask again.
  EXPECT_EQ(get_data(8), 1u);
  count_state = QueryCounts::State::kNone;  // the game must not ask for ever
  EXPECT_EQ(get_data(8), 77u);
}

// A setter goes the short way, until something is called inside it.
TEST_F(CallHooksTest, ASetterThatSwitchesTheSegmentLosesNoPacket) {
  Call(call::kSetRenderTarget, {GuestDevice::kDevice}, [this] {
    guest.Write({Type0(0x2080, 1), 1});
    const PPCContext outer = context;
    Call(call::kNewSegment, {GuestDevice::kDevice}, [this] {
      guest.Write({Type0(0x2081, 1), 2});
      // From here the words go to another place, so the setter's packets don't lie in one piece
      // between its begin and its end.
      guest.set_write_pointer(GuestDevice::kCommands + 0x8000);
    });
    context = outer;
    guest.Write({Type0(0x2082, 1), 3});
  });
  // A setter with nothing called inside it, after one that had: the short way has to work again.
  Call(call::kSetRenderTarget, {GuestDevice::kDevice}, [this] { guest.Write({Type0(0x2083, 1), 4}); });
  // Setters make no command of their own; their registers arrive with this draw.
  Call(call::kDrawVertices, {GuestDevice::kDevice});
  ASSERT_EQ(commands.size(), 1u);
  rex::graphics::GuestRegisters registers;
  commands[0].writes.Apply(registers);
  EXPECT_EQ(registers[0x2080], 1u);
  EXPECT_EQ(registers[0x2081], 0u);  // the switch's own
  EXPECT_EQ(registers[0x2082], 3u);
  EXPECT_EQ(registers[0x2083], 4u);
}

}  // namespace
}  // namespace velt_renderer
