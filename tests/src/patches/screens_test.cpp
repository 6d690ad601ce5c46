// What the player sees around the notes: intro, title screen, effects, wide outputs.
#include "rex/ui/imgui_drawer.h"
#include "src/patches/quit_prompt.h"
#include "src/patches/widescreen.h"
#include "tests/platform/software_drawer.h"
#include "tests/src/patches/guest_machine.h"

// The tests put lambdas into game[address] in place of the game's own functions, call the patched
// entry sub_..., and compare what the lambda saw in guest memory with what is left there
// afterwards. That tells a change made while the game's code runs from a lasting one. Other tests
// call the hooks and the quor functions directly. Within a test, later steps build on the flags,
// guest memory and output size that earlier ones left, so their order counts.
DECLARE_GUEST_FUNCTION(823F6848);
DECLARE_GUEST_FUNCTION(823298A8);
DECLARE_GUEST_FUNCTION(82385E30);
DECLARE_GUEST_FUNCTION(82444588);
DECLARE_GUEST_FUNCTION(82496E38);
DECLARE_GUEST_FUNCTION(82496CE0);
DECLARE_GUEST_FUNCTION(82496768);
DECLARE_GUEST_FUNCTION(8260D008);

namespace {

using Lines = std::vector<std::string>;

// The guest word here holds the address of the interface object; the offsets 16, 24, 28 and 44 in
// the tests count from that object.
constexpr uint32_t kInterface = 0x829FA1CC;

class Screens : public GuestMachine {
 protected:
  Screens() { LogLines(""); }
};

TEST_F(Screens, SkipsTheIntroOnce) {
  const uint32_t interface = kObject + 0x1000, table = kObject + 0x1100, member = kObject + 104;
  Store<uint32_t>(kInterface, interface);
  Store<uint32_t>(kObject + 4, table);
  Store<uint32_t>(table + 4, 0x40);
  int cinematics = 0;
  uint32_t started = member;
  game[0x823F6848] = [&](PPCContext&, uint8_t*) { Store<uint8_t>(kObject + 12, 1); };
  game[0x823298A8] = [&](PPCContext& at, uint8_t* memory) {
    at.r3.u64 = started;
    // Goes through the patched entry, not game[0x82385E30], because the skip has to catch this
    // inner call.
    sub_82385E30(at, memory);
  };
  game[0x82385E30] = [&](PPCContext& at, uint8_t*) {
    ++cinematics;
    at.r3.u64 = 7;
  };
  const auto show_panel = [&](const std::string& name) {
    // The table reached through kObject + 4 holds the displacement 0x40, and the name's pointer
    // lies 28 bytes beyond it, at kObject + 0x5C.
    Store<uint32_t>(kObject + 0x40 + 28, Text(name));
    return Call(sub_823298A8, {kObject});
  };

  Call(sub_823F6848, {kObject});
  EXPECT_EQ(Load<uint8_t>(kObject + 12), 1);
  EXPECT_EQ(show_panel("intro_movie_panel"), 7u);

  SetFlag("quor_skip_intro", "true");
  Call(sub_823F6848, {kObject});
  EXPECT_EQ(Load<uint8_t>(kObject + 12), 0);
  EXPECT_EQ(show_panel("intro_movie_panel2"), 7u);
  EXPECT_EQ(show_panel("intro_movie"), 7u);
  started = member + 4;  // another member of the right panel
  EXPECT_EQ(show_panel("intro_movie_panel"), 7u);
  started = member;
  // A word that is not zero here stands for a change of screens, and the skip has to wait until it
  // is over.
  Store<uint32_t>(interface + 16, 1);
  EXPECT_EQ(show_panel("intro_movie_panel"), 7u);
  Store<uint32_t>(interface + 16, 0);
  // One start with the flag off and four with one condition missing each; none of them may use up
  // the single skip.
  EXPECT_EQ(cinematics, 5);
  EXPECT_EQ(show_panel("intro_movie_panel"), 0u);
  EXPECT_EQ(cinematics, 5);
  EXPECT_EQ(show_panel("intro_movie_panel"), 7u);  // later it plays
  EXPECT_EQ(LogLines("[intro]"), (Lines{"[intro] the logos end once the game has loaded (quor_skip_intro)",
                                        "[intro] the intro cinematic skipped (quor_skip_intro)"}));
}

TEST_F(Screens, AskWhetherToQuitOnTheTitleScreenOnly) {
  const uint32_t interface = kObject, screen = kObject + 0x100;
  EXPECT_FALSE(quor::IsOnTitleScreen());
  Store<uint32_t>(kInterface, interface);
  EXPECT_FALSE(quor::IsOnTitleScreen());
  Store<uint32_t>(interface + 44, screen);
  const auto is_title = [&](const std::string& name) {
    Store<uint32_t>(screen + 24, Text(name));
    return quor::IsOnTitleScreen();
  };
  EXPECT_TRUE(is_title("splash_screen"));
  for (const uint32_t word : {16, 24, 28}) {  // a change of screens
    Store<uint32_t>(interface + word, 1);
    EXPECT_FALSE(quor::IsOnTitleScreen());
    Store<uint32_t>(interface + word, 0);
  }
  EXPECT_FALSE(is_title("splash_screen_2"));
  EXPECT_FALSE(is_title("splash"));
}

TEST_F(Screens, SwitchEffectsOffForTheGamesDrawingOnly) {
  constexpr uint32_t kFields = 0x180 / 4;
  const auto read = [&] {
    std::vector<uint32_t> words;
    for (uint32_t i = 0; i < kFields; ++i) words.push_back(Load<uint32_t>(kObject + 4 * i));
    return words;
  };
  // Each word gets a value of its own, 0x1000 to 0x105F, so that no word starts as 0 or as 1.0 and
  // each change shows.
  for (uint32_t i = 0; i < kFields; ++i) Store<uint32_t>(kObject + 4 * i, 0x1000 + i);
  const std::vector<uint32_t> original = read();
  std::vector<uint32_t> changed;
  game[0x82444588] = [&](PPCContext&, uint8_t*) {
    changed.clear();
    for (uint32_t i = 0; i < kFields; ++i) {
      const uint32_t word = Load<uint32_t>(kObject + 4 * i);
      // One number tells offset and value: 0x1050 is 1.0 (0x3F800000) at offset 0x50, a bare 0x10
      // is 0 at offset 0x10.
      if (word != original[i]) changed.push_back(4 * i | (word == 0x3F800000 ? 0x1000 : word));
    }
  };
  const auto draw = [&] {
    Call(sub_82444588, {kObject});
    EXPECT_EQ(read(), original);
    return changed;
  };
  const std::vector<std::string> flags = {"bloom", "depth_of_field", "color", "grain", "trails"};
  SetFlag("quor_fx_depth_of_field", "false");
  // Depth of field changes none of these words; the next test has the functions where its flags
  // count.
  EXPECT_EQ(draw(), std::vector<uint32_t>{});
  for (const std::string& flag : flags) SetFlag("quor_fx_" + flag, "false");
  EXPECT_EQ(draw(), (std::vector<uint32_t>{0x10,   0x18,   0x24,   0x2C,   0x30,   0x34,  0x38,  0x3C,  0x40,
                                           0x44,   0x48,   0x1050, 0x1054, 0x1058, 0x60,  0x64,  0x68,  0x1070,
                                           0x1074, 0x1078, 0xC0,   0xE0,   0x104,  0x11C, 0x140, 0x168, 0x178}));
  SetFlag("quor_fx_color", "true");
  SetFlag("quor_fx_trails", "true");
  // With color and trails on again, 24 of the 27 changes are gone; bloom and grain account for the
  // three that stay.
  EXPECT_EQ(draw(), (std::vector<uint32_t>{0x10, 0x18, 0x104}));
  // Three draws with different flags leave one line, which tells the state at the first draw.
  EXPECT_EQ(LogLines("[screen fx]"), Lines{"[screen fx] off: depth of field, low frame rate"});
}

TEST_F(Screens, WeakenTheDepthOfField) {
  uint8_t drawn = 9;
  game[0x82496E38] = [&](PPCContext&, uint8_t*) { drawn = Load<uint8_t>(kObject + 4); };
  Store<uint8_t>(kObject + 4, 3);
  Call(sub_82496E38, {kObject});
  EXPECT_EQ(drawn, 3);
  SetFlag("quor_fx_depth_of_field", "false");
  Call(sub_82496E38, {kObject});
  EXPECT_EQ(drawn, 0);
  EXPECT_EQ(Load<uint8_t>(kObject + 4), 3);

  // Percentages of 8, held between 0 and 100: 25 gives 2, -5 gives 0 and 150 gives 8.
  const std::pair<const char*, double> strengths[] = {{"25", 2}, {"0", 0}, {"-5", 0}, {"150", 8}, {"100", 8}};
  for (const auto& [strength, expected] : strengths) {
    SetFlag("quor_fx_depth_of_field_strength", strength);
    context.f[3] = context.f[4] = 8;
    Call(sub_82496CE0);
    EXPECT_EQ(context.f[3], expected) << strength;
    EXPECT_EQ(context.f[4], expected) << strength;
  }
}

TEST_F(Screens, DrawTheStageInEveryPictureUnlessTheFilmRateIsKept) {
  const auto rate = [](double film_rate) {
    LowFpsFxHook(film_rate);
    return film_rate;
  };
  Present("120");
  EXPECT_EQ(rate(30), 0);
  SetFlag("quor_fx_low_fps", "true");
  // A film rate that is kept is scaled by 60 / refresh rate: 30 * 60 / 120 = 15, and 30 again at
  // 60.
  EXPECT_EQ(rate(30), 15);
  EXPECT_EQ(rate(0), 0);
  Present("60");
  EXPECT_EQ(rate(30), 30);
}

TEST_F(Screens, WidenViewsOnWideOutputs) {
  constexpr uint32_t kBlurDistance = 0x829FFACC;
  const auto view_width = [&] {
    PPCRegister view{.u64 = kObject};
    double width = 1;
    WidescreenViewHook(view, width);
    return width;
  };
  Store<float>(kObject + 700, 50);
  quor::SetOutputSize(2560, 1080);  // the flag is off
  EXPECT_EQ(quor::AspectFactor(), 1);
  SetFlag("quor_ultrawide", "true");
  // 16:9 and narrower outputs give 1, and so does a size with a zero in it, where a plain division
  // would fail.
  for (const auto& [width, height] : {std::pair(1920, 1080), {1920, 1200}, {0, 0}, {2560, 0}}) {
    quor::SetOutputSize(width, height);
    EXPECT_EQ(quor::AspectFactor(), 1) << width << " x " << height;
  }
  EXPECT_EQ(view_width(), 1);
  quor::SetOutputSize(2560, 1080);
  quor::SetOutputSize(2560, 1080);
  // (2560 / 1080) / (16 / 9) = 2.3704 / 1.7778 = 1.3333. Setting the same size twice must not log
  // twice.
  EXPECT_NEAR(quor::AspectFactor(), 4 / 3.0, 1e-12);
  EXPECT_EQ(LogLines("[ultrawide]"), Lines{"[ultrawide] output 2560x1080: aspect factor 1.3333"});

  EXPECT_NEAR(view_width(), 0.75, 1e-12);
  Store<uint32_t>(kObject + 736, 1);
  EXPECT_EQ(view_width(), 1);
  Store<uint32_t>(kObject + 736, 0);
  // Negative zero has a bit set but equals zero, so the field has to be compared as a float, not
  // as a word.
  Store<float>(kObject + 700, -0.0f);
  EXPECT_EQ(view_width(), 1);

  Store<float>(kBlurDistance, 4);
  float distance = 0;
  game[0x82496768] = [&](PPCContext&, uint8_t*) { distance = Load<float>(kBlurDistance); };
  // Called with 0x100, the game reads 4 * 0.75 = 3, and 4 is back afterwards; with 1 the distance
  // stays as it is.
  Call(sub_82496768, {0x100});
  EXPECT_FLOAT_EQ(distance, 3);
  EXPECT_EQ(Load<float>(kBlurDistance), 4);
  Call(sub_82496768, {1});
  EXPECT_EQ(distance, 4);

  renderer_on = true;  // it decides by itself
  for (const auto& [widening, factor] : {std::pair(1.3125, 1.3125), {0.9, 1.0}, {0.9, 1.0}}) {
    camera_widening = widening;
    // An output of exactly 16:9 would give 1 by itself, so 1.3125 can only come from
    // camera_widening; 0.9 is raised to 1. The second 0.9 shows that the log line comes once.
    quor::SetOutputSize(1280, 720);
    EXPECT_EQ(quor::AspectFactor(), factor);
  }
  EXPECT_EQ(LogLines("[ultrawide] VeltRenderer fills an output taller than 16:9 (0.9000)").size(), 1u);
  renderer_on = false;
}

TEST_F(Screens, CoverTheSidesWhileNoStageShows) {
  SoftwareDrawer picture(2560, 1080);
  rex::ui::ImGuiDrawer drawer(nullptr, 64, {}, {});
  drawer.SetImmediateDrawer(&picture);
  const auto black_columns = [&] {  // at the left and at the right
    rex::ui::UIDrawContext draw(nullptr, picture.width, picture.height);
    picture.Clear();
    drawer.Draw(draw);
    const auto is_black = [&](int x) { return picture.pixels[3 * (size_t(540) * 2560 + x) + 2] == 0; };
    int left = 0, right = 0;
    while (left < 2560 && is_black(left)) ++left;
    while (right < 2560 && is_black(2559 - right)) ++right;
    return std::pair(left, right);
  };
  // A 16:9 picture 1080 high is 1920 wide, which leaves (2560 - 1920) / 2 = 320 columns on each
  // side.
  const std::pair none(0, 0), bars(320, 320);
  EXPECT_EQ(quor::CreateMenuBarsDialog(nullptr), nullptr);
  auto dialog = quor::CreateMenuBarsDialog(&drawer);
  EXPECT_EQ(black_columns(), none);
  SetFlag("quor_ultrawide", "true");
  quor::SetOutputSize(2560, 1080);
  EXPECT_EQ(black_columns(), bars);

  Call(sub_8260D008, {kObject});
  EXPECT_EQ(black_columns(), bars);  // a stage that is not shown
  Store<uint8_t>(kObject + 45, 1);
  Call(sub_8260D008, {kObject});
  // In nanoseconds: 249 ms after a shown stage was drawn the sides are still open, at 250 ms the
  // bars are back.
  clock += 249'000'000;
  EXPECT_EQ(black_columns(), none);
  clock += 1'000'000;
  EXPECT_EQ(black_columns(), bars);
  SetFlag("quor_menu_bars", "false");
  EXPECT_EQ(black_columns(), none);
  dialog.reset();
  drawer.SetImmediateDrawer(nullptr);
}

}  // namespace
