// The main 3D view, drawn by the draw path: how its camera and its objects have moved since the last frame.
#define XXH_INLINE_ALL
#include <xxhash.h>

#include <cmath>
#include <cstring>

#include "kit_test.h"
#include "tests/support/eventually.h"
#include "tests/velt_renderer/draws/guest_square.h"
#include "velt_renderer/draws/draw_path.h"

namespace velt_renderer {
namespace {

using namespace rex::graphics;

constexpr uint32_t kWidth = 256, kHeight = 128;  // the game's picture
constexpr float kUntouched = 100;

Matrix4 Projection() {
  constexpr double kNear = 0.1, kFar = 100;
  return {1, 0, 0, 0, 0, 2, 0, 0, 0, 0, kFar / (kFar - kNear), -kNear * kFar / (kFar - kNear), 0, 0, 1, 0};
}
Matrix4 Placed(double x, double y, double z) { return {1, 0, 0, x, 0, 1, 0, y, 0, 0, 1, z, 0, 0, 0, 1}; }

struct Object {
  double x, y, z;
  double step = 0;  // to the right, in each frame
  double bend = 0;  // of its vertices in themselves, in each frame
};

class ViewMotionTest : public KitTest {
 protected:
  ViewMotionTest() {
    device = nullptr;
    context = nullptr;
    EXPECT_TRUE(gpu.Create(nullptr, false, 0));
    device = gpu.render_device;
    context = gpu.context;
    targets.Initialize(device, {});
    resolved.Initialize(device);
    path = std::make_unique<DrawPath>(gpu, *registers, *memory, resolved, Scale());
    EXPECT_TRUE(path->Initialize({}));
    const GuestSurface color{1, kWidth, 0, kWidth, kHeight, false}, depth{2, kWidth, 720, kWidth, kHeight, true};
    color_target = targets.Get(color, TargetKind::kScaled);
    depth_target = targets.Get(depth, TargetKind::kScaled);
    SetUpSquare(*registers, *memory, kWidth, kHeight);
  }
  ~ViewMotionTest() override { path.reset(); }

  // Where an object's middle is drawn in a frame, whose camera moves to the right as well.
  Matrix4 Transform(const Object& object, int frame) const {
    return Multiply(Projection(), Placed(object.x + frame * (object.step - camera_step), object.y, object.z));
  }
  double PixelX(const Object& object, int frame) const {
    const Matrix4 matrix = Transform(object, frame);
    return (matrix[3] + frame * object.bend) / matrix[15] * kWidth / 2 + kWidth / 2;
  }
  int PixelY(const Object& object) const { return int(kHeight / 2 - object.y / object.z * kHeight); }

  void DrawObject(const Object& object, int frame) {
    const Matrix4 matrix = Transform(object, frame);
    float constants[9][4] = {};
    for (int i = 0; i < 16; ++i) constants[i / 4][i % 4] = float(matrix[i]);
    constants[8][0] = float(frame * object.bend);
    std::memcpy(&(*registers)[SHADER_CONSTANT_000_X], constants, sizeof constants);
    GuestDraw draw;
    draw.vertex_program = &vertex_program;
    draw.pixel_program = &pixel_program;
    draw.targets = {color_target, nullptr, nullptr, nullptr, depth_target};
    draw.output_width = kWidth;
    draw.output_height = kHeight;
    draw.waits_for_pipeline = true;
    draw.view = {.phase = ViewDraw::Phase::kOpen,
                 .is_jittered = is_jittered,
                 .jitter_x = 0.25f,
                 .jitter_y = -0.25f,
                 .wants_motion = true,
                 .wants_vote = true};
    EXPECT_TRUE(Eventually([&] { return path->Draw(draw); }));  // its pipeline may take longer than a draw waits
  }

  // Gives the motion that the frame's objects were drawn with.
  std::vector<_Float16> DrawFrame(const std::vector<Object>& objects, int frame) {
    constexpr float kBlack[4] = {}, kMark[4] = {kUntouched, kUntouched};
    SetTarget(color_target->texture, kBlack, depth_target->texture);
    context->ClearDepthStencil(depth_target->target_view, CLEAR_DEPTH_FLAG, 1, 0,
                               RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    path->ForgetBoundState();
    for (const Object& object : objects) DrawObject(object, frame);
    vote = path->TakeCameraVote();
    const RefPtr<ITexture> motion = Target(kWidth, kHeight, TEX_FORMAT_RG16_FLOAT);
    SetTarget(motion, kMark);
    path->ReplayMotionDraws(motion->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET), depth_target->target_view);
    const std::vector<uint8_t> bytes = ReadBytes(motion);
    std::vector<_Float16> values(bytes.size() / 2);
    std::memcpy(values.data(), bytes.data(), bytes.size());
    counts = path->TakeFrameStatistics().motion;
    path->EndFrame(false);
    ++gpu.frames_recorded;
    return values;
  }

  double camera_step = 0;
  bool is_jittered = true;
  CameraVote::Result vote;
  MotionDraws::Counts counts;

  ShaderProgram vertex_program = SquareVertexProgram(), pixel_program = SquarePixelProgram();
  Device gpu;
  std::unique_ptr<rex::memory::Memory> memory = rex::memory::Memory::Create();
  std::unique_ptr<GuestRegisters> registers = std::make_unique<GuestRegisters>();
  RenderTargets targets;
  ResolvedTextures resolved;
  HostTarget *color_target, *depth_target;
  std::unique_ptr<DrawPath> path;
};

TEST_F(ViewMotionTest, OnlyWhatMovesByItselfIsDrawnAgain) {
  camera_step = 0.1;
  std::vector<Object> objects;
  for (int i = 0; i < 12; ++i) objects.push_back({3.0 * i - 16, i % 2 * 6.0 - 3, 20});  // the scenery
  const Object walker{-1.5, 0, 6, 0.3}, dancer{2.5, 0, 6, 0, 0.2};  // one moves, one stands and moves its limbs
  objects.push_back(walker);
  objects.push_back(dancer);

  // The shaders that tell of motion are made in the background.
  int frame = 0;
  std::vector<_Float16> motion;
  ASSERT_TRUE(Eventually([&] {
    motion = DrawFrame(objects, ++frame % 3);
    return frame % 3 == 2 && counts.replayed == 2;
  })) << counts.replayed;
  EXPECT_EQ(vote.votes, 13u);  // the dancer's place is scenery, too
  EXPECT_EQ(vote.total, 14u);
  EXPECT_GE(counts.left_to_camera, 12u);

  const auto motion_at = [&](const Object& object, int axis) {
    return float(motion[2 * (PixelY(object) * kWidth + int(PixelX(object, 2))) + axis]);
  };
  const std::vector<Pixel> picture = Read(color_target->texture);
  for (const Object& object : {walker, dancer}) {
    EXPECT_EQ(picture[PixelY(object) * kWidth + int(PixelX(object, 2))].r, 255);
    EXPECT_NEAR(motion_at(object, 0), PixelX(object, 1) - PixelX(object, 2), 0.02);
    EXPECT_NEAR(motion_at(object, 1), 0, 0.01);
  }
  EXPECT_EQ(motion_at(objects[1], 0), kUntouched);

  // The vote tells where the scenery was.
  const Matrix4 before = Transform(objects[5], 1), expected = Multiply(vote.matrix, Transform(objects[5], 2));
  for (const int row : {0, 1})
    EXPECT_NEAR(expected[4 * row + 3] / expected[15], before[4 * row + 3] / before[15], 1e-5);
}

// The first frame of a view comes unexpected, and so without jitter.
TEST_F(ViewMotionTest, TheSecondFrameKnowsTheFirst) {
  const std::vector<Object> scenery = {{-3, 0, 20}, {3, 0, 20}};
  is_jittered = false;
  DrawFrame(scenery, 0);
  is_jittered = true;
  DrawFrame(scenery, 1);
  EXPECT_EQ(vote.votes, 2u);
}

}  // namespace
}  // namespace velt_renderer
