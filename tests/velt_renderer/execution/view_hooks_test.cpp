// A game that marks its main 3D view itself: what its calls make of the draws between them.
#define XXH_INLINE_ALL
#include <xxhash.h>

#include <map>

#include "kit_test.h"
#include "rex/cvar.h"
#include "rex/runtime.h"
#include "rex/ui/app_context.h"
#include "tests/support/eventually.h"
#include "tests/support/temporary_folder.h"
#include "tests/velt_renderer/capture/guest_device.h"
#include "tests/velt_renderer/draws/guest_square.h"
#include "tests/velt_renderer/execution/graphics_system.h"
#include "velt_renderer/call_table.h"
#include "velt_renderer/execution/command_execution.h"
#include "velt_renderer/execution/renderer_objects.h"
#include "velt_renderer/execution/view_end.h"

namespace velt_renderer {
namespace {

constexpr uint32_t kWidth = 96, kHeight = 64;  // the game's picture
constexpr uint32_t kSurface = 0x80000, kBlack = 0x80100;
constexpr GuestSurface kPicture{kSurface, 160, 10, kWidth, kHeight, false};

class ViewHooksTest : public KitTest {
 protected:
  // A picture that is twice as wide as the game's, and a view with half its rows and columns.
  std::map<std::string, std::string> settings = {
      {"velt_renderer", "true"},     {"velt_renderer_thread", "false"},       {"velt_renderer_views", "hooks"},
      {"velt_renderer_aspect", "3"}, {"velt_renderer_resolution_scale", "1"}, {"velt_renderer_scene_scale", "0.5"}};
  // Swaps each setting with its flag, so a second call undoes the first: SetUp puts the test's
  // values in, and TearDown gets the old ones back out of the same map.
  void ExchangeSettings() {
    for (auto& [name, value] : settings) {
      const std::string old = rex::cvar::GetFlagByName(name);
      rex::cvar::SetFlagByName(name, std::exchange(value, old));
    }
  }

  void SetUp() override {
    rex::RuntimeConfig config;
    config.kernel_initializer = rex::kernel::InitializeKernel;
    config.one_shot = true;
    ASSERT_EQ(runtime.Setup(std::move(config)), 0u);
    ASSERT_TRUE(app.Initialize());
    window = rex::ui::Window::Create(app, "view hooks test");
    ASSERT_TRUE(window && window->Open());
    profile.output_width = kWidth;
    profile.output_height = kHeight;
    profile.cameras_widen = true;
    ExchangeSettings();
    Initialize(profile, &graphics, window.get(), {});
    ASSERT_TRUE(IsRendererOn());
    device = renderer::objects->device.render_device;
    context = renderer::objects->device.context;
    SetUpSquare(renderer::objects->registers, *runtime.memory(), kWidth, kHeight);
    guest.Store(kSurface + 4, kPicture.surface_info.word);
    guest.Store(kSurface + 8, kPicture.target_info.word);
    // Width and height are stored less one, the height from bit 13 up: 95 | 63 << 13 is 0x7E05F.
    guest.Store(kSurface + 12, (kWidth - 1) | (kHeight - 1) << 13);
    guest.Store(GuestDevice::kDevice + guest.layout().render_targets, kSurface);
    guest.Store(kBlack + 12, 0x3F800000);
  }
  void TearDown() override {
    Shutdown();
    renderer::objects = nullptr;
    ExchangeSettings();
  }

  // Whatever the game does next brings its word on the view along.
  void Clear(uint32_t targets) {
    // The arguments lie where a PowerPC call has them: the device in r3, the targets in r4, the
    // colour in r6. Begin and end follow each other directly, with no guest function run in
    // between.
    PPCContext registers{};
    registers.r3.u64 = GuestDevice::kDevice;
    registers.r4.u64 = targets;
    registers.r6.u64 = kBlack;
    OnCallBegin(call::kClearF, registers, guest.base());
    OnCallEnd(call::kClearF, registers, guest.base());
  }
  // The left half of the picture, in white.
  void Draw() {
    Command draw;
    draw.kind = CommandKind::kDraw;
    draw.arguments = {};
    draw.surfaces = {kPicture};
    draw.vertex_program = &vertex_program;
    draw.pixel_program = &pixel_program;
    // Taken as rows, this gives a point at z = 0 a w of 2: x from -1 to 1 lands at (x - 1) / 2, so
    // between -1 and 0, and y at 2y / 2, over the full height.
    constexpr float kMatrix[] = {1, 0, 0, -1, 0, 2, 0, 0, 0, 0, 1.001f, 1.9f, 0, 0, 1, 2};
    for (uint32_t i = 0; i < 16; ++i) {
      draw.writes.Add(rex::graphics::SHADER_CONSTANT_000_X + i, std::bit_cast<uint32_t>(kMatrix[i]));
    }
    renderer::ExecuteCommand(*renderer::objects, draw);
  }
  // Its middle row in eight parts: 'x' where it is white.
  std::string Read(TargetKind kind) {
    const HostTarget* const target = renderer::objects->targets.Find(kPicture, kind);
    if (!target) return "none";
    // Draws may still be waiting in the record queue; without the flush the texture would be read
    // too early.
    renderer::objects->device.record_queue->Flush();
    const std::vector<Pixel> pixels = KitTest::Read(target->texture);
    std::string parts;
    for (uint32_t i = 1; i < 16; i += 2) {
      // Odd sixteenths are the middles of the eight parts: in a row of 192 pixels they are columns
      // 12, 36, 60 and so on.
      parts += pixels[target->host_height / 2 * target->host_width + target->host_width * i / 16].r > 128 ? 'x' : '-';
    }
    return parts;
  }

  TemporaryFolder folder;
  // Built from folder's path, so folder must be declared before it; likewise app before the window
  // that is made from it.
  rex::Runtime runtime{folder.path(), folder.path(), "", folder.path(), ""};
  rex::ui::SDLWindowedAppContext app;
  std::unique_ptr<rex::ui::Window> window;
  GraphicsSystem graphics;
  GuestDevice guest;
  Profile profile = GuestDevice::MakeProfile();
  const ShaderProgram vertex_program = SquareVertexProgram(), pixel_program = SquarePixelProgram();
};

TEST_F(ViewHooksTest, TheGameSaysWhereItsViewBeginsAndEnds) {
  constexpr float kProjection[16] = {1, 0, 0, 0, 0, 2, 0, 0, 0, 0, 1.001f, 1, 0, 0, -0.1f, 0};
  for (const bool is_widened : {true, false}) {  // its camera, by the game itself: that keeps the picture's shape
    std::string open, before_end, ended;
    // The whole frame is repeated until its statistics show as many draws done as asked for, as a
    // picture with a skipped draw proves nothing.
    ASSERT_TRUE(Eventually([&] {
      Clear(1);
      BeginView(is_widened);
      ViewMatrix(kProjection);
      Clear(1);
      Draw();
      open = Read(TargetKind::kReduced);
      // The draw went into the reduced target. The scaled one gets the view only once it has
      // ended, which takes EndViewGeometry and the call after it.
      before_end = Read(TargetKind::kScaled);
      EndViewGeometry();
      Clear(0);
      ended = Read(TargetKind::kScaled);
      renderer::EndFrameOfView(*renderer::objects);
      const DrawStatistics drawn = renderer::objects->draws.path()->TakeFrameStatistics();
      return drawn.drawn == drawn.draws;
    }));
    // With true, x from -1 to 0 shows up at -0.5 to 0, the third and fourth of eight parts: half
    // the share of a picture that is twice as wide. With false it keeps the left half.
    const std::string picture = is_widened ? "--xx----" : "xxxx----";
    EXPECT_EQ(open, picture);
    EXPECT_EQ(before_end, "--------");
    EXPECT_EQ(ended, picture);
  }
  EXPECT_NE(renderer::objects->view.counts.scaled_up, 0u);

  // Without a matrix the view is over, and its end has nothing left to do.
  ViewMatrix(kProjection);
  // With the matrix withdrawn, the draw goes straight to the scaled target and can be read there
  // without ending a view first.
  ViewMatrix(nullptr);
  Clear(1);
  Draw();
  EXPECT_EQ(Read(TargetKind::kScaled), "xxxx----");
}

}  // namespace
}  // namespace velt_renderer
