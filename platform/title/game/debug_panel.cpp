/*
 * Draws a table of counters in three columns on a dark, see-through ground. Each row pairs a name
 * with a pointer to a member of Counters, so one loop can read whole numbers and floats from the
 * same table. Everything goes through one Canvas, the ground first so that the text lies over it,
 * and the last batch is drawn when that canvas goes out of scope.
 */
#include "platform/title/game/debug_panel.h"

#include <cmath>
#include <string_view>
#include <variant>

#include "platform/title/counters.h"
#include "platform/title/game/canvas.h"

namespace title {
namespace {

struct Row {
  std::string_view name;
  // The alternative held decides both how the value is read and how it is printed.
  std::variant<U32 Counters::*, F32 Counters::*> value;
};
const Row kRows[] = {
    {"FRAMES", &Counters::frames},
    {"SONG TIME", &Counters::song_time},
    {"NOTES HIT", &Counters::notes_hit},
    {"NOTES MISSED", &Counters::notes_missed},
    {"STRUMS TAKEN", &Counters::strums_taken},
    {"STRUMS DROPPED", &Counters::strums_dropped},
    {"STRUMS WAITING", &Counters::strums_waiting},
    {"OVERSTRUMS", &Counters::overstrums},
    {"HAMMERED ON", &Counters::hammer_ons},
    {"HAMMERS REFUSED", &Counters::hammer_ons_refused},
    {"HAMMERS LOCKED", &Counters::hammer_ons_locked},
    {"SUSTAINS HELD", &Counters::sustains_held},
    {"SUSTAINS DROPPED", &Counters::sustains_dropped},
    {"WHAMMY", &Counters::whammy},
    {"HIGHWAY SPEED", &Counters::highway_speed},
    {"HIGHWAY LENGTH", &Counters::highway_distance},
    {"CAMERA Y", &Counters::camera_y},
    {"CAMERA Z", &Counters::camera_z},
    {"CAMERA FOV", &Counters::camera_fov},
    {"VIEW WIDTH", &Counters::view_width_factor},
    {"STAGE PICTURES", &Counters::stage_pictures},
    {"BLOOM", &Counters::bloom},
    {"GRAIN", &Counters::grain},
    {"TRAILS", &Counters::trails},
    {"COLOUR LOSS", &Counters::saturation_loss},
    {"FAR BLUR", &Counters::blur_far},
    {"SPARK STEPS", &Counters::spark_steps},
    {"SPARK PICTURES", &Counters::spark_pictures},
    {"CLAP STEPS", &Counters::clap_steps},
    {"FOLLOWER", &Counters::follower_x},
    {"SAMPLES SEEN", &Counters::samples_seen},
    {"GPU POLLS", &Counters::gpu_polls},
    {"MIXING PASSES", &Counters::mixing_passes},
    {"VOICE ENERGY", &Counters::voice_energy},
    {"VOICE HISS", &Counters::voice_high_energy},
    {"VOICE POINTS", &Counters::voice_points},
    {"VOICE LEVEL", &Counters::voice_level},
    {"VOICE METER", &Counters::voice_meter},
    {"PACKAGES", &Counters::packages},
};

}  // namespace

void DrawDebugPanel(Frame& frame) {
  const Counters& counters = CountersOf(frame.base);
  constexpr float kLeft = 250, kTop = 190, kColumn = 270, kLine = 20;
  // Rounded up so that a last, shorter column still fits: 39 rows give 13 lines.
  constexpr size_t kLines = (std::size(kRows) + 2) / 3;
  Canvas canvas(frame);
  canvas.Rectangle(kLeft - 12, kTop - 10, 3 * kColumn, kLines * kLine + 16, {0, 0, 0, 0.7f});
  for (size_t i = 0; i < std::size(kRows); ++i) {
    const float x = kLeft + kColumn * static_cast<float>(i / kLines), y = kTop + kLine * static_cast<float>(i % kLines);
    canvas.Text(kRows[i].name, x, y, 1.7f, {0.65f, 0.65f, 0.75f});
    // Null when the row holds a float; otherwise it points at the member pointer, hence the two
    // stars below.
    if (const auto* whole = std::get_if<U32 Counters::*>(&kRows[i].value)) {
      // The text lives inside the temporary Number, which lasts until Text has returned; a view
      // kept longer would dangle.
      canvas.Text(Number(counters.**whole), x + kColumn - 28, y, 1.7f, {1, 1, 0.7f}, Canvas::kRight);
    } else {
      const float value = counters.*std::get<F32 Counters::*>(kRows[i].value);
      canvas.Text(Number::WithDecimals(value), x + kColumn - 28, y, 1.7f, {0.7f, 1, 0.8f}, Canvas::kRight);
    }
  }
}

}  // namespace title
