// The logos and the intro's cinematic, before the title screen.
#include "platform/title/game/intro.h"

#include <algorithm>

#include "platform/title/game/canvas.h"
#include "platform/title/game/game.h"

using namespace title;

namespace {

constexpr float kLogoTime = 3000, kLoadTime = 250, kCinematicTime = 4000;

// The objects lie 0x1000 bytes below kStage and must fit in that space, or they would run into
// what is there.
IntroObjects& Intro(uint8_t* base) { return At<IntroObjects>(base, kStage - 0x1000); }

void EnterLogos(Frame& frame) { frame.Call(sub_823F6848, AddressOf(frame.base, &Intro(frame.base).logos)); }

void UpdateLogos(Frame& frame, float) {
  const Game& game = GameOf(frame.base);
  CountersOf(frame.base).logo_frames += 1;
  const bool loaded = game.screen_time > kLoadTime;
  // A cleared keep_running counts only after kLoadTime; if it stays set, the logos end after 3000
  // ms.
  if (loaded && (!Intro(frame.base).logos.keep_running || game.screen_time > kLogoTime))
    ShowScreen(frame, ScreenId::kIntro);
}

void DrawLogos(Frame& frame) {
  Canvas canvas(frame);
  const float time = GameOf(frame.base).screen_time;
  // Fades in and out over 500 ms each: the light is 0.5 at 250 ms and again at 2750 ms.
  const float light = std::min(1.0f, std::min(time, kLogoTime - time) / 500);
  canvas.Text("BUILT-IN TITLE", 640, 320, 6, Colour(light, light, light), Canvas::kCentred);
  canvas.Text("A SMALL GAME TO PLAY WITHOUT A DISC", 640, 400, 2, Colour(light * 0.6f, light * 0.6f, light * 0.7f),
              Canvas::kCentred);
}

void EnterIntro(Frame& frame) {
  uint8_t* const base = frame.base;
  IntroObjects& intro = Intro(base);
  constexpr uint32_t kNameOffset = 0x10;
  intro.panel_table.name_offset = kNameOffset;
  intro.panel.table = AddressOf(base, &intro.panel_table);
  // The name's address goes to where the table's offset leads: 0x10 + 28 is 44 bytes into the
  // panel.
  At<U32>(base, AddressOf(base, &intro.panel) + kNameOffset + 28) = TextAddress("intro_movie_panel");
  intro.cinematic = frame.Call(sub_823298A8, AddressOf(base, &intro.panel));
}

void UpdateIntro(Frame& frame, float) {
  const Game& game = GameOf(frame.base);
  // Without a cinematic the title screen comes at once; otherwise after 4000 ms or on a press of A
  // or Start.
  const bool over =
      !Intro(frame.base).cinematic || game.screen_time > kCinematicTime || (game.pressed & (kButtonA | kButtonStart));
  if (over) return ShowScreen(frame, ScreenId::kTitle);
  CountersOf(frame.base).cinematic_frames += 1;
}

void DrawIntro(Frame& frame) {
  if (!Intro(frame.base).cinematic) return;
  Canvas canvas(frame);
  const float time = GameOf(frame.base).screen_time / kCinematicTime;
  for (int i = 0; i < 24; ++i) {  // beams that open like a curtain
    // Index 11.5 is the middle, so the beams spread evenly to both sides of x = 640. Their spacing
    // grows from 20 to 110; being 28 wide, they overlap at first and then part.
    const float x = 640 + (static_cast<float>(i) - 11.5f) * (20 + 90 * time);
    canvas.Rectangle(x - 14, 90, 28, 540, Colour(0.5f + 0.5f * time, 0.25f * time, 0.35f - 0.3f * time, 0.75f));
  }
  canvas.Text("THE STAGE IS YOURS", 640, 330, 3 + 3 * time, Colour(1, 1, 1), Canvas::kCentred);
}

}  // namespace

const ScreenFunctions title::kLogosScreen = {ScreenId::kLogos, TextAddress("intro_screen"), EnterLogos, UpdateLogos,
                                             DrawLogos};
const ScreenFunctions title::kIntroScreen = {ScreenId::kIntro, TextAddress("intro_screen"), EnterIntro, UpdateIntro,
                                             DrawIntro};

// The logos' object.
GUEST_FUNCTION(823F6848) {
  Logos& logos = At<Logos>(base, context.r3.u32);
  logos.keep_running = 1;
}

// A panel comes up. The intro's starts the cinematic of its member.
GUEST_FUNCTION(823298A8) {
  const uint32_t panel = context.r3.u32;
  Frame frame(context, base);
  // No result is set here after the call, so the handle that 82385E30 leaves in r3 is what
  // EnterIntro relies on.
  frame.Call(sub_82385E30, panel + 104);
}

// Starts a cinematic and gives its handle.
GUEST_FUNCTION(82385E30) {
  Counters& counters = CountersOf(base);
  // Counting up before the handle is given makes the first one 1, as 0 means that no cinematic is
  // running.
  counters.cinematics_started += 1;
  context.r3.u64 = counters.cinematics_started;
}
