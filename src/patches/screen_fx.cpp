/*
 * Overrides the functions with which the game draws its screen effects and changes what they read,
 * as the flags ask. Settings of effects that are off are replaced in the game's memory just before
 * the original function runs, and a TemporaryValues object puts them back when the override
 * returns, so the change lasts only for that call. The blur's strength is scaled in the argument
 * registers instead, where nothing needs restoring. The flags are read anew at each call, so a
 * change takes effect at the next one.
 */
#include "src/patches/screen_fx.h"

#include <string>

#include "rex/flag.h"
#include "rex/logging.h"
#include "src/guest_functions.h"
#include "src/patches/frame_pacing.h"
#include "src/patches/guest_access.h"
#include "src/patches/widescreen.h"

using namespace quor;

namespace {

using rex::cvar::Describe;
using rex::cvar::FlagRegistrar;

std::atomic<bool> bloom{true};
std::atomic<bool> depth_of_field{true};
std::atomic<bool> color{true};
std::atomic<bool> grain{true};
std::atomic<bool> trails{true};
std::atomic<bool> low_fps{false};
std::atomic<int32_t> depth_of_field_strength{100};

const FlagRegistrar flags[] = {
    FlagRegistrar(Describe("quor_fx_bloom", "QUOR",
                           "Screen effects: the bloom, the glow around lights and bright surfaces; false = off",
                           bloom)),
    FlagRegistrar(
        Describe("quor_fx_depth_of_field", "QUOR",
                 "Screen effects: the depth of field, the background blurred in some camera shots; false = off",
                 depth_of_field)),
    FlagRegistrar(
        Describe("quor_fx_color", "QUOR",
                 "Screen effects: the venues' color looks (black and white, sepia, negative, photocopy, posterize, "
                 "gradient maps, tints and contrast), the exposure flicker of some film looks and the fades to black "
                 "or white at a song's end; false = off",
                 color)),
    FlagRegistrar(
        Describe("quor_fx_grain", "QUOR", "Screen effects: the film grain over the image; false = off", grain)),
    FlagRegistrar(
        Describe("quor_fx_trails", "QUOR",
                 "Screen effects: the trails, ghost images left behind what moves (the previous frame blended in, the "
                 "light trails and the video feedback rings of some looks); false = off",
                 trails)),
    FlagRegistrar(
        Describe("quor_fx_low_fps", "QUOR",
                 "Screen effects: the emulated film frame rate of the venues' looks (the stage's picture updated 30 "
                 "times a second, as on the console); false (the default) = the full frame rate, the stage drawn in "
                 "every frame as the note highway",
                 low_fps)),
    FlagRegistrar(
        Describe("quor_fx_depth_of_field_strength", "QUOR",
                 "Screen effects: the depth of field's strength in percent (100, 75, 50 or 25 in the launcher): how "
                 "much the camera shots blur what is out of focus; 100 = as on the console",
                 depth_of_field_strength)),
};

// Fields of a look's effect settings, and what they hold while their effect is off.
constexpr uint32_t kOne = 0x3F800000;  // 1.0f
// Refers to the flag itself instead of copying it, so the table follows changes made while the
// game runs.
struct Field {
  const std::atomic<bool>& effect;
  uint32_t offset;
  uint32_t off_value;
};
// Values are written as raw 32-bit words: 0 is also 0.0f, and the fields that rest at one take the
// bits of 1.0f.
const Field kFields[] = {
    {bloom, 0x18, 0},    {bloom, 0x10, 0},                         //
    {grain, 0x104, 0},                                             //
    {trails, 0x140, 0},  {trails, 0x168, 0},  {trails, 0x11C, 0},  //
    {color, 0x2C, 0},    {color, 0x30, 0},    {color, 0x34, 0},    {color, 0x38, 0},    {color, 0x3C, 0},
    {color, 0x40, 0},    {color, 0x50, kOne}, {color, 0x60, 0},    {color, 0x70, kOne}, {color, 0x44, 0},
    {color, 0x54, kOne}, {color, 0x64, 0},    {color, 0x74, kOne}, {color, 0x48, 0},    {color, 0x58, kOne},
    {color, 0x68, 0},    {color, 0x78, kOne}, {color, 0xE0, 0},    {color, 0xC0, 0},    {color, 0x24, 0},
    {color, 0x178, 0},
};

constexpr uint32_t kBlurred = 4;                // of the depth-of-field object: u8, whether it is drawn
constexpr uint32_t kBlurDistance = 0x829FFACC;  // f32

// With the default flags this gives "off: low frame rate", since that is the one flag that starts
// out false.
void LogSettings() {
  std::string off;
  const auto add = [&](bool on, const char* name) {
    if (on) return;
    if (!off.empty()) off += ", ";
    off += name;
  };
  add(bloom, "bloom");
  add(depth_of_field, "depth of field");
  add(color, "color looks");
  add(grain, "grain");
  add(trails, "trails");
  add(low_fps, "low frame rate");
  rex::log::Info("[screen fx] {}", off.empty() ? "every effect on" : "off: " + off);
}

}  // namespace

bool quor::KeepsFilmRate() { return low_fps; }

// Draws a look's effects from the settings in r3.
GUEST_OVERRIDE(82444588) {
  // Only the first draw logs, with the flags as they are then; later changes do not appear in the
  // log.
  static std::atomic<bool> logged{false};
  if (!logged.exchange(true)) LogSettings();
  const uint32_t settings = context.r3.u32;
  // Must hold at least as many places as kFields has entries, 27 now, because Set silently drops
  // what exceeds the capacity.
  TemporaryValues<40> values(base);
  for (const Field& field : kFields) {
    if (!field.effect) values.Set<uint32_t>(settings + field.offset, field.off_value);
  }
  __imp__sub_82444588(context, base);
}

// Draws the depth of field.
GUEST_OVERRIDE(82496E38) {
  const uint32_t blurred = context.r3.u32 + kBlurred;
  TemporaryValues<1> values(base);
  // The byte is cleared only for the call below and gets its old value back afterwards.
  if (!depth_of_field && guest::Load<uint8_t>(base, blurred)) values.Set<uint8_t>(blurred, 0);
  __imp__sub_82496E38(context, base);
}

// Takes the blur before and behind what is in focus, in f3 and f4.
GUEST_OVERRIDE(82496CE0) {
  // At 50 both blurs are halved, at 0 or below they vanish, and from 100 up the registers stay as
  // the game set them.
  const int32_t strength = depth_of_field_strength;
  if (strength < 100) {
    const double factor = std::max(strength, 0) / 100.0;
    context.f[3] *= factor;
    context.f[4] *= factor;
  }
  __imp__sub_82496CE0(context, base);
}

// Reads the depth of field's distance, which belongs to a picture of 16:9.
GUEST_OVERRIDE(82496768) {
  const double widening = AspectFactor();
  TemporaryValues<1> values(base);
  // Only a picture wider than 16:9 needs this, and only calls with 0 in the low byte of r3 get it.
  // With a factor of 1.25, a distance of 10 is read as 8.
  if (widening > 1 && context.r3.u8 == 0) {
    values.Set<float>(kBlurDistance, static_cast<float>(guest::Load<float>(base, kBlurDistance) / widening));
  }
  __imp__sub_82496768(context, base);
}

// Zero stands for no film rate, so the flag being off wins over whatever the look asks for.
// Otherwise the value shrinks as the presentation rate rises above 60: at 120, 30 becomes 15.
// Values of 0 or less stay as they are.
void LowFpsFxHook(double& f0) {
  if (!low_fps) {
    f0 = 0;
    return;
  }
  const double rate = PresentationRate();
  if (rate > 60 && f0 > 0) f0 *= 60 / rate;
}
