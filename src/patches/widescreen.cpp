/*
 * Reduces the output's shape to one factor, by how much the picture is shown wider than 16:9, and
 * lets the camera hook and the side bars work from it. SetOutputSize computes the factor and
 * stores it in an atomic; WidescreenViewHook divides a view's f31 by it, and the dialog derives
 * the bars' width from it. The override at the end stamps the time at which a stage was last on
 * the screen, and the dialog draws nothing while that stamp is under a quarter of a second old.
 */
#include "src/patches/widescreen.h"

#include <algorithm>
#include <cmath>

#include "rex/flag.h"
#include "rex/logging.h"
#include "rex/ui/imgui_drawer.h"
#include "src/guest_functions.h"
#include "src/patches/guest_access.h"
#include "src/steady_clock.h"
#include "velt_renderer/velt_renderer.h"

namespace quor {
namespace {

std::atomic<bool> ultrawide{false};
std::atomic<bool> menu_bars{true};

const rex::cvar::FlagRegistrar flags[] = {
    rex::cvar::FlagRegistrar(rex::cvar::Describe(
        "quor_ultrawide", "QUOR",
        "Ultrawide on the Xenos path: the game's 3D cameras see as much more at the sides as the window is wider than "
        "16:9 (the presenter stretches the 1280x720 image: needs present_letterbox = false, which src/options sets). "
        "With VeltRenderer, velt_renderer_fill_screen does this instead",
        ultrawide)),
    rex::cvar::FlagRegistrar(rex::cvar::Describe("quor_menu_bars", "QUOR",
                                                 "With ultrawide: black bars at the sides outside a song (the menus, "
                                                 "the loading screens and the videos were made for 16:9); from the "
                                                 "song's intro the stage fills the screen",
                                                 menu_bars)),
};

constexpr double kGameAspect = 16.0 / 9.0;
constexpr int64_t kStageNanoseconds = 250'000'000;  // a stage that was not shown for longer is gone

// Starts at 1, which leaves views alone and draws no bars until SetOutputSize has run.
std::atomic<double> aspect_factor{1.0};
std::atomic<int64_t> stage_shown{0};  // when last, by the steady clock; 0: never

double ChooseAspectFactor(uint32_t width, uint32_t height) {
  if (!velt_renderer::IsRendererOn()) {
    // 2560 by 1080 is 2.3704, and divided by 1.7778 that gives 1.3333. A zero side counts as
    // aspect 0 and so ends as 1, without a division by a zero height.
    const double aspect = width && height ? static_cast<double>(width) / height : 0;
    return ultrawide && aspect > kGameAspect ? aspect / kGameAspect : 1;
  }
  const double widening = velt_renderer::CameraWidening();
  static std::atomic<bool> warned{false};
  // The comparison comes first, so that a normal widening does not use up the one warning.
  if (widening < 1 && !warned.exchange(true)) {
    rex::log::Warn(
        "[ultrawide] VeltRenderer fills an output taller than 16:9 ({:.4f}); the game's hooks only widen views, so the "
        "image is stretched vertically (velt_renderer_fill_screen = false keeps 16:9 with bars)",
        widening);
  }
  return std::max(widening, 1.0);
}

class MenuBarsDialog final : public rex::ui::ImGuiDialog {
 public:
  using ImGuiDialog::ImGuiDialog;
  void Draw(ImGuiIO& io) override {
    const double factor = AspectFactor();
    if (factor <= 1 || !menu_bars) return;
    // Read once, so that both tests of the next line see the same stamp even if another thread
    // writes a new one.
    const int64_t shown = stage_shown;
    if (shown && SteadyNanoseconds() - shown < kStageNanoseconds) return;

    const double width = io.DisplaySize.x, height = io.DisplaySize.y;
    // The minimum is the height of the 16:9 picture. For 2560 by 1080 and a factor of 1.3333 it is
    // 1080, so the picture is 1920 wide and a bar 320. For 1600 by 1000 the width limits it to
    // 675: 1200 wide, bars of 200.
    const double picture_width = std::min(width / (factor * kGameAspect), height) * kGameAspect;
    const float bar = std::floor(static_cast<float>((width - picture_width) * 0.5));
    if (bar <= 0) return;
    ImDrawList* const list = ImGui::GetBackgroundDrawList();
    list->AddRectFilled({0, 0}, {bar, io.DisplaySize.y}, IM_COL32_BLACK);
    list->AddRectFilled({io.DisplaySize.x - bar, 0}, io.DisplaySize, IM_COL32_BLACK);
  }
};

}  // namespace

void SetOutputSize(uint32_t width, uint32_t height) {
  const double factor = ChooseAspectFactor(width, height);
  if (aspect_factor.exchange(factor) != factor) {
    rex::log::Info("[ultrawide] output {}x{}: aspect factor {:.4f}", width, height, factor);
  }
}

double AspectFactor() { return aspect_factor; }

std::unique_ptr<rex::ui::ImGuiDialog> CreateMenuBarsDialog(rex::ui::ImGuiDrawer* drawer) {
  return drawer ? std::make_unique<MenuBarsDialog>(drawer) : nullptr;
}

}  // namespace quor

// A view's width comes from f31. Views of the interface stay as they are.
void WidescreenViewHook(PPCRegister& r31, double& f31) {
  constexpr uint32_t kInterfaceView = 736;  // u32
  constexpr uint32_t kOpeningAngle = 700;   // f32
  const double factor = quor::AspectFactor();
  uint8_t* const base = factor > 1 ? quor::GuestBase() : nullptr;
  if (!base || guest::Load<uint32_t>(base, r31.u32 + kInterfaceView) != 0) return;
  // Without its sign bit, -0.0 (0x80000000) counts as zero just as 0.0 does, and such a view keeps
  // its f31. With a factor of 1.3333 an f31 of 1 becomes 0.75.
  if ((guest::Load<uint32_t>(base, r31.u32 + kOpeningAngle) & 0x7FFFFFFF) != 0) f31 /= factor;
}

// Runs for a song's stage, with a byte that tells whether it is on the screen.
GUEST_OVERRIDE(8260D008) {
  constexpr uint32_t kShown = 45;
  // Read before the game's own function runs, since r3 may hold something else afterwards.
  if (guest::Load<uint8_t>(base, context.r3.u32 + kShown)) quor::stage_shown = quor::SteadyNanoseconds();
  __imp__sub_8260D008(context, base);
}
