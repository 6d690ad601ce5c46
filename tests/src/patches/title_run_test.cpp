// Whole songs on the built-in title, with and without the patches.
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <sstream>

#include "rex/filesystem.h"
#include "tests/support/process.h"
#include "tests/support/temporary_folder.h"

namespace {

// Runs the title program as a process of its own for each set of flags and turns its output into
// the hashes of the pictures, in order, and the counters by name. One test wants two runs to be
// equal picture by picture; the other compares counters with those of a run set up as on the
// console. Each run gets its own temporary folder, so that nothing is carried over from one to the
// next.
struct SongRun {
  std::vector<std::string> pictures;  // a hash of the title's memory for each
  std::map<std::string, double> counters;
};

SongRun Play(const std::string& program, const std::string& flags) {
  const TemporaryFolder folder;
  const std::filesystem::path file = rex::filesystem::GetExecutableFolder() / (program + ".exe");
  const std::string arguments = "\"" + rex::path_to_utf8(folder.path()) + "\" " + flags;
  const ProcessResult result = RunProcess(file, std::wstring(arguments.begin(), arguments.end()));
  EXPECT_EQ(result.exit_code, 0u) << result.output.substr(0, 2000);
  SongRun run;
  std::istringstream lines(result.output);
  for (std::string line; std::getline(lines, line);) {
    if (line.starts_with("[")) continue;  // the log
    if (line.ends_with('\r')) line.pop_back();
    const size_t space = line.find(' ');
    // A hash has no space in it; a counter has one before its value, which std::stod skips.
    if (space == line.npos) {
      run.pictures.push_back(line);
    } else {
      run.counters[line.substr(0, space)] = std::stod(line.substr(space));
    }
  }
  return run;
}

// Ends in a space, so that a test can add flags. Some of these flags are then set a second time,
// and the tests rely on the later value.
const std::string kAsOnTheConsole =
    "--quor_fx_low_fps=true --quor_mic_prefilter=false --quor_audio_barrier_rounds=false --quor_gpu_wait_sleep_us=0 "
    "--quor_fence_stamps_unwatched=false ";

TEST(TitleRun, IsTheSameWithPatchesThatLeaveItAsOnTheConsole) {
  const SongRun plain = Play("title_run_plain", ""), patched = Play("title_run_patched", kAsOnTheConsole);
  // Two runs that end early could be equal as well; 3000 pictures are 50 seconds at 60 a second.
  EXPECT_GT(plain.pictures.size(), 3000u);
  // Stops at the first difference or at the shorter end. If only the patched run went on longer,
  // this would pass, and the comparison of the counters has to show it.
  const auto difference = std::ranges::mismatch(plain.pictures, patched.pictures);
  EXPECT_EQ(difference.in1, plain.pictures.end()) << "from picture " << difference.in1 - plain.pictures.begin();
  EXPECT_EQ(plain.counters, patched.counters);
  EXPECT_EQ(plain.counters.at("frets_astray"), 0);  // a pause's menu takes buttons, too
  EXPECT_EQ(plain.counters.at("is_guitar"), 1);     // beside a gamepad
}

TEST(TitleRun, ChangesAsTheFlagsSay) {
  using Counters = std::map<std::string, double>;
  const Counters console = Play("title_run_patched", kAsOnTheConsole).counters;
  const auto play = [&](const std::string& flags) {
    SCOPED_TRACE(flags);
    return Play("title_run_patched", kAsOnTheConsole + flags).counters;
  };
  const struct {
    const char* flag;
    const char* counter;
    bool grows;
  } rules[] = {
      {"--quor_no_strum_limit=true", "strums_dropped", false},
      {"--quor_hit_window=nimbrell", "notes_hit", true},
      {"--quor_strum_leniency_ms=150", "overstrums", false},
      {"--quor_sustain_leniency_ms=100", "sustains_dropped", false},
      {"--quor_overstrum_keeps_sustain=true", "sustains_dropped", false},
      {"--quor_infinite_front_end=true", "hammer_ons", true},
      {"--quor_anti_ghosting=false", "hammer_ons", true},
      {"--quor_chord_hopos=true", "hopos", true},
  };
  // Each flag gets a run of its own, with the rest as on the console, so that a change can be put
  // down to that flag.
  for (const auto& [flag, counter, grows] : rules) {
    const double before = console.at(counter), now = play(flag)[counter];
    EXPECT_TRUE(grows ? now > before : now < before) << flag << ": " << counter << " " << before << " -> " << now;
  }

  Counters now = play(
      "--quor_autoplay=all --quor_skip_intro=true --quor_highway_length=150 --quor_fx_bloom=false "
      "--quor_fx_trails=false --quor_mic_prefilter=true --quor_mic_monitor=false");
  EXPECT_EQ(now["notes_missed"], 0);
  EXPECT_GT(now["bass_notes_hit"], 0);
  EXPECT_LT(now["logo_frames"], console.at("logo_frames") / 5);
  EXPECT_EQ(now["cinematic_frames"], 0);
  EXPECT_NEAR(now["highway_speed"], console.at("highway_speed"), 2);  // the notes come from farther, not faster
  EXPECT_GT(now["highway_distance"], 1.5 * console.at("highway_distance"));
  // Both have to be above zero on the console, or a sum of 0 with the effects off would prove
  // nothing.
  EXPECT_GT(console.at("bloom") * console.at("trails"), 0);
  EXPECT_EQ(now["bloom"] + now["trails"], 0);
  EXPECT_LT(now["voice_high_energy"], 0.6 * console.at("voice_high_energy"));
  EXPECT_EQ(now["voice_level"], 0);

  const double score = play("--quor_autoplay=all")["score"];
  now = play("--quor_autoplay=all --video_mode_refresh_rate=240");
  // The score has to be exactly equal, while the points for the voice may differ by 2 percent, and
  // by 5 without vsync.
  EXPECT_EQ(now["score"], score);
  EXPECT_NEAR(now["voice_points"], console.at("voice_points"), 0.02 * console.at("voice_points"));
  now = play("--quor_autoplay=all --video_mode_refresh_rate=240 --vsync=false");
  EXPECT_EQ(now["score"], score);
  EXPECT_NEAR(now["voice_points"], console.at("voice_points"), 0.05 * console.at("voice_points"));

  now = play("--video_mode_refresh_rate=144 --quor_fx_low_fps=false");  // more pictures, the same game
  // 144 / 60 = 2.4. The stage's pictures grow by more than that, because the film rate no longer
  // holds them back.
  EXPECT_NEAR(now["frames"], 2.4 * console.at("frames"), 100);
  EXPECT_GT(now["stage_pictures"], 2.4 * console.at("stage_pictures"));
  // These counts follow time, not pictures: with 2.4 times the pictures they may move by 4 percent
  // at most.
  for (const char* counter : {"spark_steps", "clap_steps", "voice_points"}) {
    EXPECT_NEAR(now[counter], console.at(counter), 0.04 * console.at(counter)) << counter;
  }
}

}  // namespace
