// Draws land in what their surfaces mean at that moment, whatever stands between two draws into the same ones.
#define XXH_INLINE_ALL
#include <xxhash.h>

#include "kit_test.h"
#include "rex/runtime.h"
#include "tests/support/eventually.h"
#include "tests/support/log_lines.h"
#include "tests/support/temporary_folder.h"
#include "tests/velt_renderer/draws/guest_square.h"
#include "velt_renderer/execution/command_execution.h"
#include "velt_renderer/execution/renderer_objects.h"
#include "velt_renderer/execution/view_end.h"

namespace velt_renderer::renderer {
namespace {

// Plays short sequences of clears, draws, resolves and frame ends through ExecuteCommand and looks
// at which target holds which colour. A draw fills the left or the right half of the picture, so
// two pixels tell the result: Read takes one from the middle of each half. Play repeats a sequence
// until its draws have their pipelines, and so a sequence has to set up what it depends on.
// Registers and startup settings belong to the renderer and last for the whole test, while colour
// and matrix go along with each draw.
constexpr uint32_t kWidth = 96, kHeight = 64;  // the game's picture
constexpr uint32_t kSceneIsDone = 0x82001000;  // where the game resolves the finished view from
constexpr Pixel kBlack{0, 0, 0, 255}, kRed{255, 0, 0, 255}, kGreen{0, 255, 0, 255}, kBlue{0, 0, 255, 255};

// Whole picture and tile differ in height alone. They share address and pitch, which makes it a
// question of the moment which target a draw means.
GuestSurface Surface(uint32_t height) { return {0x1000, 160, 10, kWidth, height, false}; }
const GuestSurface kWhole = Surface(kHeight), kTile = Surface(kHeight / 2);
const GuestSurface kDepth{0x3000, 160, 100, kWidth, kHeight, true};

std::array<uint32_t, 4> Bits(const Pixel& color) {
  std::array<uint32_t, 4> bits;
  const uint8_t parts[] = {color.r, color.g, color.b, color.a};
  for (size_t i = 0; i < 4; ++i) bits[i] = std::bit_cast<uint32_t>(static_cast<float>(parts[i]) / 255);
  return bits;
}

// Draw packs these into the command, one behind the other.
struct InlineData {  // of a draw: what its memory held when the game drew
  uint32_t address;
  std::vector<uint8_t> bytes;
};

enum class Half { kLeft, kRight };
using Halves = std::pair<Pixel, Pixel>;

// Unlike a test of single copies, this one needs the runtime, since draws fetch their vertices
// from its memory.
class DrawTargetsTest : public KitTest {
 protected:
  void SetUp() override {
    rex::RuntimeConfig config;
    config.kernel_initializer = rex::kernel::InitializeKernel;
    config.one_shot = true;
    ASSERT_EQ(runtime.Setup(std::move(config)), 0u);
    profile.output_width = kWidth;
    profile.output_height = kHeight;
    profile.upscale_resolve_caller = kSceneIsDone;
    renderer.startup.profile = &profile;
    // The renderer makes a device of its own here. The fixture's members are emptied first and
    // then point to that one, so that the inherited helpers read the right textures.
    device = nullptr;
    context = nullptr;
    ASSERT_TRUE(renderer.device.Create(nullptr, false, 0));
    device = renderer.device.render_device;
    context = renderer.device.context;
    ASSERT_TRUE(renderer.blitter.Initialize(device));
    renderer.targets.Initialize(device, {});
    // Both the targets and the startup state need the scale of reduced views: 48 by 32 pixels
    // here.
    renderer.targets.reduced_scale = renderer.startup.reduced_view_scale = {0.5f, 0.5f};
    renderer.resolved_textures.Initialize(device);
    SetUpSquare(renderer.registers, *runtime.memory(), kWidth, kHeight);
  }
  // Stops the draw path while the runtime and the renderer's other members still exist.
  void TearDown() override { renderer.draws.Stop(); }

  static Command Make(CommandKind kind, const GuestSurface& surface = {}) {
    Command command;
    command.kind = kind;
    command.arguments = {};
    command.surfaces = {surface};
    return command;
  }
  void Clear(const GuestSurface& surface, const Pixel& color) {
    Command clear = Make(CommandKind::kClear, surface);
    clear.arguments = {0, 1};
    clear.has_color = true;
    clear.color = Bits(color);
    ExecuteCommand(renderer, clear);
  }
  void ClearDepth(std::optional<Half> half = {}) {
    Command clear = Make(CommandKind::kClear);
    clear.has_rect = half.has_value();
    // Without a half, the rectangle is filled in all the same but has_rect is false, and the whole
    // surface is cleared.
    clear.rect = half == Half::kLeft ? std::array<uint32_t, 4>{0, 0, kWidth / 2, kHeight}
                                     : std::array<uint32_t, 4>{kWidth / 2, 0, kWidth, kHeight};
    clear.surfaces[Command::kDepthStencil] = kDepth;
    clear.arguments = {0, kClearsDepth | kClearsStencil};
    clear.z = 1;
    ExecuteCommand(renderer, clear);
  }
  // The registers are taken as they stand at the call, so a test sets depth, culling or primitive
  // type before it. An empty depth surface means that none is bound.
  void Draw(const GuestSurface& surface, Half half, const Pixel& color, const std::vector<InlineData>& inline_data = {},
            const GuestSurface& depth = {}) {
    Command draw = Make(CommandKind::kDraw, surface);
    draw.surfaces[Command::kDepthStencil] = depth;
    for (const auto& [address, bytes] : inline_data) {
      // The offset is the size of the data before these bytes are added. The square's 72 bytes
      // start at 0, and indices after them start at 72.
      draw.data_copies[draw.data_copy_count++] = {address, static_cast<uint32_t>(draw.data.size()),
                                                  static_cast<uint32_t>(bytes.size())};
      draw.data.insert(draw.data.end(), bytes.begin(), bytes.end());
    }
    draw.vertex_program = &vertex_program;
    draw.pixel_program = &pixel_program;
    // Through a camera that sees the square two units away.
    const float matrix[] = {1, 0, 0, half == Half::kLeft ? -1.0f : 1.0f, 0, 2, 0, 0, 0, 0, 1.001f, 1.9f, 0, 0, 1, 2};
    // For the left half x runs from -2 to 0 and w is 2, so it covers -1 to 0 in clip space. Depth
    // is 1.9 / 2 = 0.95, in front of a buffer cleared to 1 and behind one cleared to 0.
    for (uint32_t i = 0; i < 16; ++i) {
      draw.writes.Add(rex::graphics::SHADER_CONSTANT_000_X + i, std::bit_cast<uint32_t>(matrix[i]));
    }
    const std::array<uint32_t, 4> bits = Bits(color);
    for (uint32_t i = 0; i < 4; ++i) draw.writes.Add(rex::graphics::SHADER_CONSTANT_256_X + i, bits[i]);
    ExecuteCommand(renderer, draw);
  }
  Halves Read(const GuestSurface& surface, TargetKind kind = TargetKind::kScaled) {
    const HostTarget* const target = renderer.targets.Find(surface, kind);
    // Two default pixels, not a failure, are what a test sees where the surface has no target of
    // that kind.
    if (!target) return {};
    renderer.device.record_queue->Flush();
    const std::vector<Pixel> pixels = KitTest::Read(target->texture);
    // Start of the middle row. With 96 columns the pixels read are 24 and 72, well away from the
    // edge between the halves.
    const Pixel* const middle = &pixels[target->host_height / 2 * target->host_width];
    return {middle[target->host_width / 4], middle[target->host_width * 3 / 4]};
  }

  // Again, until all pipelines are there.
  template <typename Commands>
  void Play(const Commands& commands) {
    // A draw whose pipeline isn't ready is left out, so the whole sequence runs again. Commands
    // are therefore carried out several times, and counters or flags that they change must be set
    // back inside them.
    ASSERT_TRUE(Eventually([&] {
      commands();
      const DrawStatistics drawn = renderer.draws.path()->TakeFrameStatistics();
      return drawn.drawn == drawn.draws;
    }));
  }

  // The order matters: the runtime uses the folder and the renderer the runtime's memory, and
  // members are destroyed from the last to the first.
  TemporaryFolder folder;
  rex::Runtime runtime{folder.path(), folder.path(), "", folder.path(), ""};
  Profile profile{};
  RendererObjects renderer;
  const ShaderProgram vertex_program = SquareVertexProgram(), pixel_program = SquarePixelProgram();
};

TEST_F(DrawTargetsTest, WhatStandsBetweenTwoDrawsCounts) {
  Play([&] {
    Clear(kWhole, kBlack);
    Draw(kWhole, Half::kLeft, kRed);
    Draw(kWhole, Half::kRight, kGreen);
  });
  EXPECT_EQ(Read(kWhole), Halves(kRed, kGreen));

  // Played once without waiting, as the pipelines exist by now. The clear comes between two draws
  // of the same state, and the left half must not keep its old red.
  Clear(kWhole, kBlue);
  Draw(kWhole, Half::kRight, kRed);
  EXPECT_EQ(Read(kWhole), Halves(kBlue, kRed));

  Command resolve = Make(CommandKind::kResolve, kWhole);
  // This resolve has no texture and only clears, to green. The draw after it has to land on top,
  // with the right half left green.
  resolve.arguments[arguments::kResolveFlags] = kResolveClearsColor;
  resolve.has_color = true;
  resolve.color = Bits(kGreen);
  ExecuteCommand(renderer, resolve);
  Draw(kWhole, Half::kLeft, kRed);
  EXPECT_EQ(Read(kWhole), Halves(kRed, kGreen));
}

TEST_F(DrawTargetsTest, ACopyClearsDepthAfterwards) {
  // Copies from the colour or the depth surface and then clears depth to the value given.
  const auto copy = [&](const GuestSurface& source, uint32_t flags, double depth) {
    Command resolve = Make(CommandKind::kResolve, source);
    resolve.surfaces[Command::kDepthStencil] = kDepth;
    resolve.arguments[arguments::kResolveFlags] = flags | kResolveClearsDepth;
    resolve.z = depth;
    resolve.has_texture = true;
    // The pitch is stored in units of 32 pixels, here 3, and the size as one less than width and
    // height: 95 and 63.
    resolve.texture = {2 | kWidth / 32 << 22, 0x100000 | 6, (kWidth - 1) | (kHeight - 1) << 13, 0, 0, 1 << 9};
    ExecuteCommand(renderer, resolve);
  };
  constexpr uint32_t kOfDepth = 4;
  for (const auto& [source, flags] : {std::pair(kWhole, 0u), {kDepth, kOfDepth}}) {
    Play([&] {
      Clear(kWhole, kBlack);
      ClearDepth();
      copy(source, flags, 0);
      // Depth is 0 now, so the square at 0.95 fails its test and the left half stays black. The
      // next copy sets depth to 1, and the right half shows.
      Draw(kWhole, Half::kLeft, kRed, {}, kDepth);  // behind everything
      copy(source, flags, 1);
      Draw(kWhole, Half::kRight, kGreen, {}, kDepth);
    });
    EXPECT_EQ(Read(kWhole), Halves(kBlack, kGreen)) << flags;
  }
  EXPECT_EQ(renderer.statistics.frame.resolves_skipped, 0u);
}

TEST_F(DrawTargetsTest, ATiledPassDrawsIntoTheWholePicture) {
  Play([&] {
    Clear(kWhole, kBlack);
    Clear(kTile, kBlack);
    // Outside the tiling the tile is a target of its own, so the whole picture doesn't get this
    // red.
    Draw(kTile, Half::kLeft, kRed);
    Command tiling = Make(CommandKind::kBeginTiling);
    tiling.arguments = {kWidth, kHeight / 2};
    tiling.tile_count = 2;
    tiling.tile_extent = {kWidth, kHeight};
    ExecuteCommand(renderer, tiling);
    // Within the tiling the same surface means the whole picture, where this green arrives and the
    // tile's does not change.
    Draw(kTile, Half::kRight, kGreen);
    tiling = Make(CommandKind::kEndTiling);
    ExecuteCommand(renderer, tiling);
    // After the end the tile is itself again and still has its red on the left.
    Draw(kTile, Half::kRight, kBlue);
  });
  EXPECT_EQ(Read(kTile), Halves(kRed, kBlue));
  EXPECT_EQ(Read(kWhole), Halves(kBlack, kGreen));
}

// Games leave the tessellator on for what it doesn't take.
TEST_F(DrawTargetsTest, TrianglesAreCulledWithTheTessellatorOn) {
  using namespace rex::graphics;
  constexpr uint32_t kCullBack = 1 << 1, kFrontIsClockwise = 1 << 2;
  for (const uint32_t output_path : {0, 1}) {
    Play([&] {
      Clear(kWhole, kBlack);
      renderer.registers[VGT_OUTPUT_PATH_CNTL] = output_path;
      renderer.registers[PA_SU_SC_MODE_CNTL] = kCullBack;
      Draw(kWhole, Half::kLeft, kRed);
      // The square runs counterclockwise. Once clockwise counts as the front, it shows its back
      // and is culled, so the right half stays black.
      renderer.registers[PA_SU_SC_MODE_CNTL] = kCullBack | kFrontIsClockwise;
      Draw(kWhole, Half::kRight, kGreen);
    });
    EXPECT_EQ(Read(kWhole), Halves(kRed, kBlack)) << output_path;
  }
}

TEST_F(DrawTargetsTest, ADrawOfEdgesOnlyLeavesItsInsideOut) {
  using namespace rex::graphics;
  constexpr uint32_t kCullFront = 1, kFrontIsClockwise = 1 << 2, kHasFills = 1 << 3;
  constexpr uint32_t kFrontLines = 1 << 5, kFrontFilled = 2 << 5, kBackLines = 1 << 8, kBackFilled = 2 << 8;
  // The square faces the front unless clockwise is the front. The third case turns it round, so
  // culling the front spares it and the lines of the back apply. In the last, lines are set
  // without the bit that makes them count, and it is filled.
  const struct {
    uint32_t faces;
    bool has_inside;
  } cases[] = {{kHasFills | kFrontLines | kBackFilled, false},
               {kHasFills | kFrontFilled | kBackLines, true},
               {kHasFills | kFrontFilled | kBackLines | kCullFront | kFrontIsClockwise, false},
               {kFrontLines | kBackLines, true}};
  for (const auto& [faces, has_inside] : cases) {
    renderer.registers[PA_SU_SC_MODE_CNTL] = faces;
    Play([&] {
      Clear(kWhole, kBlack);
      Draw(kWhole, Half::kLeft, kRed);
    });
    renderer.device.record_queue->Flush();
    const auto drawn =
        std::ranges::count(KitTest::Read(renderer.targets.Find(kWhole, TargetKind::kScaled)->texture), kRed);
    // Half the picture is 48 * 64 = 3072 pixels. A filled square must have exactly that many; one
    // of edges has more than 64 but fewer than 768.
    constexpr uint32_t kAll = kWidth / 2 * kHeight;
    EXPECT_GT(drawn, has_inside ? kAll - 1 : kHeight) << faces;
    EXPECT_LT(drawn, has_inside ? kAll + 1 : kAll / 4) << faces;
  }
}

// The game has written over it, and the draws behind it bring that over.
TEST_F(DrawTargetsTest, ADrawKeepsItsInlineData) {
  using namespace rex::graphics;
  constexpr uint32_t kQuads = 13, kCount = 4, kIndices = 0x20000, kSwapsIn16Bits = 1u << 30;
  uint8_t* const vertices = runtime.memory()->physical_membase() + kSquareVertices;
  // Copied out before the memory is overwritten with zeros, so the square is then known only from
  // the data that travels with the draws.
  const InlineData square{kSquareVertices, {vertices, vertices + kSquareVerticesSize}};
  // Big-endian 16-bit indices 0, 1, 5 and 2, which go around the square's four corners.
  const InlineData corners{kIndices, {0, 0, 0, 1, 0, 5, 0, 2}};
  std::fill_n(vertices, kSquareVerticesSize, 0);
  const uint32_t triangles = renderer.registers[VGT_DRAW_INITIATOR];
  // Makes the draw path before the first draw, because the hook below has to be in place by then.
  renderer.draws.SetUp();
  DrawPath& path = *renderer.draws.path();
  path.upload_ahead = [&] { path.PrepareGuestRanges({{kSquareVertices, kSquareVerticesSize}}, 1); };
  Play([&] {
    Clear(kWhole, kBlack);
    // The second draw changes this register, so each repetition has to bring the triangles back.
    renderer.registers[VGT_DRAW_INITIATOR] = triangles;
    Draw(kWhole, Half::kLeft, kRed, {square});
    renderer.registers[VGT_DRAW_INITIATOR] = kQuads | kCount << 16;
    renderer.registers[VGT_DMA_BASE] = kIndices;
    renderer.registers[VGT_DMA_SIZE] = kCount | kSwapsIn16Bits;
    Draw(kWhole, Half::kRight, kGreen, {square, corners});
  });
  EXPECT_EQ(Read(kWhole), Halves(kRed, kGreen));
}

// It begins with a draw, without a command of its own.
TEST_F(DrawTargetsTest, AViewOfItsOwnScaleTakesThePictureOverAndGivesItBack) {
  renderer.startup.auto_views = renderer.startup.reduced_view = true;
  const uint32_t depth_control = renderer.registers[rex::graphics::RB_DEPTHCONTROL];
  Halves taken_over, given_back;
  Play([&] {
    renderer.view.is_expected = true;
    // Without depth the first draw doesn't open the view and goes to the target of full scale. The
    // draw with depth below opens it.
    renderer.registers[rex::graphics::RB_DEPTHCONTROL] = 0;
    Clear(kWhole, kBlack);
    Draw(kWhole, Half::kLeft, kRed);
    renderer.registers[rex::graphics::RB_DEPTHCONTROL] = depth_control;
    Draw(kWhole, Half::kRight, kGreen);
    // Red was drawn before the view began, so it is here only if the picture was carried over into
    // the reduced target.
    taken_over = Read(kWhole, TargetKind::kReduced);
    Draw(kWhole, Half::kLeft, kBlue);
    Command resolve = Make(CommandKind::kResolve, kWhole);
    // The profile names this caller as the one that finishes the scene. Its resolve ends the view
    // and brings the picture back to full scale, where the last draw then lands.
    resolve.return_address = kSceneIsDone;
    ExecuteCommand(renderer, resolve);
    given_back = Read(kWhole);
    Draw(kWhole, Half::kRight, kRed);
    EndFrameOfView(renderer);
  });
  EXPECT_EQ(taken_over, Halves(kRed, kGreen));
  EXPECT_EQ(given_back, Halves(kBlue, kGreen));
  EXPECT_EQ(Read(kWhole), Halves(kBlue, kRed));
}

// Where a view goes on from the frame before, the log tells of what is drawn in 3D before it.
TEST_F(DrawTargetsTest, A3DDrawBeforeASecondFramesViewIsTold) {
  const LogLines log;
  renderer.startup.auto_views = true;
  renderer.view.paused_pair = true;
  renderer.registers[rex::graphics::RB_DEPTHCONTROL] = 0;
  // Three lines in the log but five in the count: the log stops early, the counter goes on. Play
  // isn't needed, as no pixel is looked at.
  for (int i = 0; i < 5; ++i) Draw(kWhole, Half::kLeft, kRed);
  EXPECT_EQ(log.Matching("before its view (D159, not jittered): primitive 0x4, 6 vertices, depth test false, depth "
                         "write false")
                .size(),
            3u);
  EXPECT_EQ(renderer.view.counts.early_draws, 5u);
}

// The first frame's copy pauses it. The next one's takes it up, though that frame has drawn nothing of it.
TEST_F(DrawTargetsTest, AViewOverTwoFramesEndsInTheSecond) {
  constexpr uint32_t kFrameIsDone = 0x82002000;
  profile.view_pause_caller = kFrameIsDone;
  StartupState& startup = renderer.startup;
  startup.auto_views = startup.reduced_view = startup.pause_view = startup.scene_scaling = true;
  Halves paused;
  Play([&] {
    // Set back in each repetition, so that the counts below speak of the last one alone.
    renderer.view.counts = {};
    renderer.view.is_expected = true;
    Clear(kWhole, kBlack);
    ClearDepth();
    Draw(kWhole, Half::kLeft, kRed, {}, kDepth);
    Command copy = Make(CommandKind::kResolve, kWhole);
    copy.return_address = kSceneIsDone;
    // Both addresses matter: the inner one marks the end of the scene, the outer one matches the
    // caller at which the profile pauses a view.
    copy.outer_return_address = kFrameIsDone;
    ExecuteCommand(renderer, copy);
    paused = Read(kWhole);
    EndFrameOfView(renderer);
    // With the outer address gone, the same copy no longer pauses but finishes the view, in a
    // frame without draws.
    copy.outer_return_address = 0;
    ExecuteCommand(renderer, copy);
    EndFrameOfView(renderer);
  });
  EXPECT_EQ(paused, Halves(kRed, kBlack));
  EXPECT_EQ(Read(kWhole), Halves(kRed, kBlack));
  const ViewState::Counts& counts = renderer.view.counts;
  EXPECT_EQ(counts.pauses, 1u);
  EXPECT_EQ(counts.taken_up_at_copy, 1u);
  EXPECT_EQ(counts.scaled_up, 1u);
  EXPECT_EQ(counts.in_second_frame, 1u);
}

// It brings along what was drawn there, between two draws that share all else.
TEST_F(DrawTargetsTest, ASurfaceJoinsAnOpenView) {
  using namespace rex::graphics;
  renderer.startup.auto_views = renderer.startup.reduced_view = true;
  const GuestSurface other{0x2000, 160, 200, kWidth, kHeight, false};
  const uint32_t depth_control = renderer.registers[RB_DEPTHCONTROL];
  // Narrows the viewport in x only; its height stays that of the picture.
  const auto set_viewport = [&](uint32_t width) {
    renderer.registers[PA_CL_VPORT_XSCALE] = renderer.registers[PA_CL_VPORT_XOFFSET] =
        std::bit_cast<uint32_t>(static_cast<float>(width) / 2);
  };
  Halves joined;
  Play([&] {
    renderer.view.is_expected = true;
    renderer.registers[RB_DEPTHCONTROL] = 0;
    set_viewport(kWidth);
    Clear(other, kBlack);
    Draw(other, Half::kLeft, kRed);
    renderer.registers[RB_DEPTHCONTROL] = depth_control;
    set_viewport(kWidth / 2);
    // Opens the view with the first surface. The next draw differs in its colour target and
    // constants, and that target has to join.
    Draw(kWhole, Half::kRight, kGreen);
    Draw(other, Half::kRight, kBlue);
    joined = Read(other, TargetKind::kReduced);
    EndFrameOfView(renderer);
  });
  // In a viewport of 48 the square's right half covers columns 24 to 47, so blue reaches the left
  // pixel that Read takes. The black on the right comes from the clear at full scale and shows
  // that the old picture was brought along.
  EXPECT_EQ(joined, Halves(kBlue, kBlack));
}

// A flat picture stands behind it, and each frame's view counts up from the frame's clear.
TEST_F(DrawTargetsTest, AViewOfItsOwnScaleBeginsWithTheFramesStencil) {
  using namespace rex::graphics;
  constexpr uint32_t kStencil = 1, kEqual = 2 << 8, kCountWherePassed = 3 << 14;
  renderer.startup.auto_views = renderer.startup.reduced_view = true;
  // A pixel passes only while its stencil equals the reference of 0, and then counts up to 1. If
  // the next frame's view began without the frame's clear, the square would fail the test and
  // green would be missing.
  const uint32_t solid = renderer.registers[RB_DEPTHCONTROL] | kStencil | kEqual | kCountWherePassed;
  const auto play_frame = [&](bool clears_in_parts) {
    renderer.view.is_expected = true;
    Clear(kWhole, kBlack);
    if (clears_in_parts) {
      ClearDepth(Half::kLeft);
      ClearDepth(Half::kRight);
    } else {
      ClearDepth();
    }
    renderer.registers[RB_STENCILREFMASK] = 0xFFFF00;
    renderer.registers[RB_DEPTHCONTROL] = 0;
    Draw(kWhole, Half::kLeft, kRed, {}, kDepth);
    renderer.registers[RB_DEPTHCONTROL] = solid;
    Draw(kWhole, Half::kRight, kGreen, {}, kDepth);
    Command resolve = Make(CommandKind::kResolve, kWhole);
    resolve.return_address = kSceneIsDone;
    ExecuteCommand(renderer, resolve);
    EndFrameOfView(renderer);
  };
  Play([&] { play_frame(false); });
  // Frames 0 to 2 clear depth and stencil in one go, frames 3 to 5 in two halves, which together
  // must count as a full clear.
  for (int frame = 0; frame < 6; ++frame) {
    play_frame(frame >= 3);
    EXPECT_EQ(Read(kWhole), Halves(kRed, kGreen)) << frame;
  }
}

TEST_F(DrawTargetsTest, OnlyTheDrawsOfAViewVoteOnItsCamera) {
  renderer.startup.auto_views = renderer.startup.camera_vote = true;
  renderer.startup.mip_bias = -1;
  const auto play_frame = [&](bool ends) {
    Clear(kWhole, kBlack);
    Draw(kWhole, Half::kLeft, kRed, {}, kDepth);
    if (ends) EndFrameOfView(renderer);
    // Taken before the frame end is carried out, so it holds the votes of this frame.
    const uint32_t votes = renderer.draws.path()->TakeCameraVote().total;
    Command end = Make(CommandKind::kFrameEnd);
    ExecuteCommand(renderer, end);
    return votes;
  };
  Play([&] { Draw(kWhole, Half::kLeft, kRed, {}, kDepth); });
  // Its result isn't looked at: it gives the next frame a draw to compare with.
  play_frame(false);
  EXPECT_EQ(play_frame(false), 1u);
  EXPECT_EQ(play_frame(true), 0u) << "the frame ended without coming to the view's end";
}

TEST_F(DrawTargetsTest, ATargetThatWasFreedIsMadeAnew) {
  constexpr int kOverAMinute = 4800;  // frames
  for (const Pixel& color : {kRed, kBlue}) {
    Play([&] {
      Clear(kWhole, kBlack);
      Draw(kWhole, Half::kLeft, color);
    });
    EXPECT_EQ(Read(kWhole), Halves(color, kBlack));
    // At 60 frames a second this would be 80 seconds without use, after which no target is left.
    // The second colour then has to draw into a new one.
    for (int i = 0; i < kOverAMinute; ++i) {
      Command end = Make(CommandKind::kFrameEnd);
      ExecuteCommand(renderer, end);
    }
    EXPECT_EQ(renderer.targets.count(), 0u);
  }
}

TEST_F(DrawTargetsTest, TheLogSumsUpTheFramesIntervals) {
  const LogLines log;
  renderer.statistics.is_main_activity = true;
  for (int i = 0; i < 3000; ++i) {
    renderer.statistics.NotePresent(0);
    Command end = Make(CommandKind::kFrameEnd);
    ExecuteCommand(renderer, end);
  }
  // 3000 presents have 2999 intervals between them.
  for (const char* part : {"the game's main activity: 2999 frames", "all frames: 2999 frames"}) {
    EXPECT_EQ(log.Matching(std::string("summary so far (D181), ") + part).size(), 1u);
  }
}

// A frame that is generated before each of the game's is counted as well.
TEST_F(DrawTargetsTest, IdleBindingsAreLetGoWithGeneratedFramesToo) {
  renderer.device.frames_recorded = 1;
  Play([&] { Draw(kWhole, Half::kLeft, kRed); });
  EXPECT_EQ(renderer.draws.path()->pipelines().binding_set_count(), 1u);
  for (int i = 0; i < 600; ++i) {
    // Adding two for each of the game's frames lets the count step over values, so upkeep must not
    // depend on meeting each number.
    renderer.device.frames_recorded += 2;
    Command end = Make(CommandKind::kFrameEnd);
    ExecuteCommand(renderer, end);
  }
  EXPECT_EQ(renderer.draws.path()->pipelines().binding_set_count(), 0u);
}

}  // namespace
}  // namespace velt_renderer::renderer
