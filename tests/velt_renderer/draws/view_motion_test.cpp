// The main 3D view, drawn by the draw path: how its camera and its objects have moved since the last frame.
#define XXH_INLINE_ALL
#include <xxhash.h>

#include <cmath>
#include <cstring>

#include "kit_test.h"
#include "tests/support/eventually.h"
#include "tools/microcode/assembler.h"
#include "velt_renderer/draws/draw_path.h"

namespace velt_renderer {
namespace {

using namespace rex::graphics;

constexpr uint32_t kWidth = 256, kHeight = 128;                   // the game's picture
constexpr uint32_t kVertices = 0x10000;                           // a square around the middle
constexpr uint32_t kFetch = SHADER_CONSTANT_FETCH_00_0 + 95 * 2;  // stream 0 has the last constant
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

ShaderProgram Program(microcode::ShaderType type, const char* text) {
  const microcode::Program program = microcode::Assemble(type, text);
  EXPECT_EQ(program.error, "");
  ShaderProgram result{};
  for (const uint32_t word : program.words) result.microcode.push_back(__builtin_bswap32(word));
  result.hash = XXH3_64bits(result.microcode.data(), result.microcode.size() * 4);
  return result;
}

class ViewMotionTest : public KitTest {
 protected:
  ViewMotionTest() {
    device = nullptr;
    context = nullptr;
    EXPECT_TRUE(gpu.Create(nullptr, false, 0));
    device = gpu.render_device;
    context = gpu.context;
    targets.Initialize(device, {});
    resolved.Initialize(device, {});
    path = std::make_unique<DrawPath>(gpu, *registers, *memory, resolved, Scale());
    EXPECT_TRUE(path->Initialize({}));
    const GuestSurface color{1, kWidth, 0, kWidth, kHeight, false}, depth{2, kWidth, 720, kWidth, kHeight, true};
    color_target = targets.Get(color, TargetKind::kScaled);
    depth_target = targets.Get(depth, TargetKind::kScaled);
    WriteSquare();
    SetRegisters();
  }
  ~ViewMotionTest() override { path.reset(); }

  void WriteSquare() {
    constexpr float kCorners[6][3] = {{-1, -1, 0}, {1, -1, 0}, {-1, 1, 0}, {-1, 1, 0}, {1, -1, 0}, {1, 1, 0}};
    uint32_t words[18];
    std::memcpy(words, kCorners, sizeof words);
    for (uint32_t& word : words) word = __builtin_bswap32(word);
    std::memcpy(memory->physical_membase() + kVertices, words, sizeof words);
    (*registers)[kFetch] = kVertices | 3;
    (*registers)[kFetch + 1] = sizeof words | 2;
  }

  void SetRegisters() {
    const auto set = [this](uint32_t number, float value) { std::memcpy(&(*registers)[number], &value, 4); };
    constexpr uint32_t kTriangles = 4, kNoIndices = 2 << 6, kLessEqual = 3 << 4;
    (*registers)[VGT_DRAW_INITIATOR] = kTriangles | kNoIndices | 6 << 16;
    (*registers)[VGT_MAX_VTX_INDX] = 0xFFFFFF;
    (*registers)[RB_SURFACE_INFO] = kWidth;
    (*registers)[RB_MODECONTROL] = 4;
    (*registers)[RB_COLOR_MASK] = 0xF;
    (*registers)[RB_BLENDCONTROL0] = 0x00010001;
    (*registers)[RB_DEPTHCONTROL] = draw_util::kDepthTest | draw_util::kDepthWrite | kLessEqual;
    (*registers)[SQ_PROGRAM_CNTL] = 3 << 16;
    (*registers)[PA_CL_VTE_CNTL] = 0x43F;
    (*registers)[PA_CL_CLIP_CNTL] = 1 << 19;
    (*registers)[PA_SU_VTX_CNTL] = 1;
    (*registers)[PA_SC_SCREEN_SCISSOR_BR] = (*registers)[PA_SC_WINDOW_SCISSOR_BR] = kHeight << 16 | kWidth;
    set(PA_CL_VPORT_XSCALE, kWidth / 2);
    set(PA_CL_VPORT_XOFFSET, kWidth / 2);
    set(PA_CL_VPORT_YSCALE, -float(kHeight / 2));
    set(PA_CL_VPORT_YOFFSET, kHeight / 2);
    set(PA_CL_VPORT_ZSCALE, 1);
    for (uint32_t i = 0; i < 4; ++i) set(SHADER_CONSTANT_256_X + i, 1);  // white
  }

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
                 .is_jittered = true,
                 .jitter_x = 0.25f,
                 .jitter_y = -0.25f,
                 .wants_motion = true,
                 .wants_vote = true};
    EXPECT_TRUE(path->Draw(draw));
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
  CameraVote::Result vote;
  MotionDraws::Counts counts;

  ShaderProgram vertex_program = Program(microcode::ShaderType::kVertex, R"(
exec
   vfetch_full r1.xyz1, r0.x, vf0, DataFormat=FMT_32_32_32_FLOAT, Stride=3
exec
   add r1.xyz, r1, c8
alloc position
exec
   dp4 oPos.x, r1, c0
   dp4 oPos.y, r1, c1
   dp4 oPos.z, r1, c2
exece
   dp4 oPos.w, r1, c3
)");
  ShaderProgram pixel_program = Program(microcode::ShaderType::kPixel, "alloc colors\nexece\nmax oC0, c0, c0\n");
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

}  // namespace
}  // namespace velt_renderer
