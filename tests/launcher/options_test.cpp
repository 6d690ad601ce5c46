/*
 * Checks how the launcher's options turn into the text of its file and back, then the rules for
 * devices and displays on which the options rest. Text goes through ReadKeyValues into a map of
 * keys, ParseOptions makes StoredOptions of it, and FormatOptions writes the text again, adding
 * values derived from the monitor. Most file tests therefore go round this circle, from text or
 * from options, and compare what comes out. Saving is tried on real files in a temporary folder,
 * with a write that fails among the cases. The last tests call the device and display functions
 * directly with numbers worked out by hand.
 */
#include <gtest/gtest.h>

#include <random>

#include "files/toml.h"
#include "launcher/options/options_file.h"
#include "tests/launcher/changed_options.h"
#include "tests/support/temporary_folder.h"

namespace launcher {
namespace {

// The dpi matters because the file's window size is scaled by it; 96 stands for 100 %.
StoredOptions Parse(std::string_view file, int32_t dpi = 96) {
  KeyValueMap values;
  ReadKeyValues(file, values);
  return ParseOptions(values, dpi);
}

// What FormatOptions needs beyond the file is one monitor, because several of the written values
// depend on its size. Parse fills the stored part only, so the monitor is added afterwards.
Options Record(std::string_view file = "", Size monitor = {1920, 1080}) {
  Options options;
  static_cast<StoredOptions&>(options) = Parse(file);
  options.monitors.resize(1);
  options.monitors[0].size = monitor;
  return options;
}

// The value that the options file gives to a key.
std::string Written(const Options& options, std::string_view key) {
  KeyValueMap values;
  ReadKeyValues(FormatOptions(options), values);
  const auto found = values.find(key);
  // A word of its own for an absent key, so that it can't be mistaken for an empty value.
  return found == values.end() ? "missing" : found->second;
}

// Compared byte for byte: a new key, another default or another order of lines needs the fixture
// changed with it.
TEST(OptionsFile, WritesTheDefaults) {
  EXPECT_EQ(FormatOptions(Record()), ReadBytes(QUOR_FIXTURES "/default_options.toml"));
}

Options AllChanged() {
  Options options = Record();
  ChangeAll(options);
  return options;
}

TEST(OptionsFile, ReadsBackWhatItWrote) {
  Options options = AllChanged();
  // Takes the options by reference, so each call formats them as they are at that moment,
  // including the changes made further down.
  const auto read = [&] { return Parse(FormatOptions(options)); };
  EXPECT_EQ(read(), static_cast<const StoredOptions&>(options));
  // Makes sure that ChangeAll reaches every key. One that it forgot would keep its default, and
  // the comparison above would pass without having tested it.
  KeyValueMap defaults, changed;
  ReadKeyValues(FormatOptions(Record()), defaults);
  ReadKeyValues(FormatOptions(options), changed);
  for (const char* key : {"fullscreen_exclusive", "resolution_scale", "quor_ultrawide", "present_letterbox",
                          "velt_renderer_fill_screen", "velt_renderer_scaling"}) {
    defaults.erase(key);  // derived ones, and what comes next
  }
  for (const auto& [key, value] : defaults) EXPECT_NE(changed[key], value) << key;

  // The display settings whose keys were left out above get values of their own here and go round
  // once more.
  options.display_mode = DisplayMode::kExclusive;
  options.scaling = Scaling::kNis;
  options.resolution_lines = 0;  // with it the quality decides
  EXPECT_EQ(read(), static_cast<const StoredOptions&>(options));
  EXPECT_EQ(Written(options, "keybind_a"), options.pad_keybinds[10]);  // the game gets the pad's keys
}

// The file holds the size as it would be at 96 dpi. At 175 % a width of 1440 becomes 822.86 there,
// no whole number, so the way out and the way back must round such that 1440 returns.
TEST(OptionsFile, KeepsTheWindowsSizeUnderWindowsScaling) {
  for (const int32_t percent : {100, 125, 150, 175, 200, 225, 250, 300}) {
    Options options = Record();
    // Comes out whole for each of these percentages, such as 168 for 175.
    options.dpi = 96 * percent / 100;
    for (const Size size : {Size{1280, 720}, Size{1440, 900}, Size{1600, 900}, Size{1680, 1050}, Size{2560, 1440}}) {
      options.window_width = size.width;
      options.window_height = size.height;
      const StoredOptions read = Parse(FormatOptions(options), options.dpi);
      EXPECT_EQ((Size{read.window_width, read.window_height}), size) << "at " << percent << " %";
    }
  }
}

// By a player, or by a program that knows other settings: saving would lose them.
TEST(OptionsFile, TellsWhatItWouldLose) {
  const std::string own = FormatOptions(AllChanged());
  EXPECT_FALSE(LosesSettings(""));
  EXPECT_FALSE(LosesSettings(own));
  // A comment is no setting, and the key is one that the parser knows, so nothing counts as lost.
  EXPECT_FALSE(LosesSettings(FormatOptions(Record()) + "\n# mine\nfullscreen_borderless_window = true"));
  EXPECT_TRUE(LosesSettings(own + "my_key = 1\n"));
  // Without an equals sign the line gives no value, though the key is known.
  EXPECT_TRUE(LosesSettings(own + "audio_volume 50\n"));
  // Unlike the empty file above, this one has contents, and none of them can be read.
  EXPECT_TRUE(LosesSettings(std::string(own.size(), '\0')));
  EXPECT_TRUE(LosesSettings("# my settings\raudio_volume = 50\r"));  // line ends that nobody here knows
  EXPECT_TRUE(LosesSettings("audio_volume = " + std::string(512, '\0') + "\n"));
  EXPECT_FALSE(LosesSettings("audio_volume\t=\t50\r\n"));
  // The same settings as UTF-16, with its mark in front and a zero byte after each letter: an
  // editor may save them so, and they can't be read as keys then.
  std::string utf16 = "\xFF\xFE";
  for (const char letter : own) utf16 += {letter, '\0'};
  EXPECT_TRUE(LosesSettings(utf16));
}

// The mark at the start must not stick to the first key. A section's name goes before its keys, as
// in Video_scale, until the empty section ends that. Of two lines for a, the later one wins, and
// the line without a value is dropped. A hash within quotes belongs to the value, and a quote that
// isn't closed stays as it is. The one backslash within single quotes comes out as two in the map.
TEST(OptionsFile, ReadsLinesAsTheGameWritesThem) {
  KeyValueMap values;
  ReadKeyValues(
      "\xEF\xBB\xBF"
      "a = 1 # one\r\n[ Video ]\nscale=\"2 # x\" # y\n[ ]\nb = \"\nc = \"\"\nd = x=y\nno value\na = 3\n'e' = 'F\\' # "
      "\"",
      values);
  const KeyValueMap expected{{"a", "3"},    {"Video_scale", "2 # x"}, {"b", "\""}, {"c", ""}, {"d", "x=y"},
                             {"e", "F\\\\"}};
  EXPECT_EQ(values, expected);
}

TEST(OptionsFile, TakesOddValuesForTheNearestSensibleOnes) {
  // Compares one field only; keys that the text lacks take their defaults.
  const auto check = [](const char* file, auto field, auto expected) {
    EXPECT_EQ(Parse(file).*field, expected) << file;
  };
  using O = StoredOptions;
  // Digits count up to the first letter.
  check("monitor = 12abc", &O::monitor, 12);
  check("monitor = -3", &O::monitor, 1);
  check("fullscreen = yes\nfullscreen_borderless_window = false", &O::display_mode, DisplayMode::kExclusive);
  check("quor_frame_rate = 144.4", &O::frame_rate, 144);
  check("quor_frame_rate = 75", &O::frame_rate, 60);
  // Far beyond any integer, so it must not be converted as it stands; it ends at 60, not at the
  // highest rate.
  check("quor_frame_rate = 1e300", &O::frame_rate, 60);
  check("anisotropic_override = -1", &O::anisotropic_override, 3);
  check("anisotropic_override = 1", &O::anisotropic_override, 0);
  check("anisotropic_override = 16", &O::anisotropic_override, 5);
  // The launcher's own 0 gives way to the game's scale, but only if both directions agree: 2 and 2
  // give 2, while 2 and 3 give 0 in the next check.
  check("launcher_render_scale = 0\ndraw_resolution_scale_x = 2\ndraw_resolution_scale_y = 2", &O::render_scale, 2);
  check("draw_resolution_scale_x = 2\ndraw_resolution_scale_y = 3", &O::render_scale, 0);
  // Without filling the screen the image is 16:9, whatever aspect the file names.
  check("velt_renderer_fill_screen = false\nvelt_renderer_aspect = 2", &O::aspect, 16.0 / 9.0);
  // 2 times 720 is 1440. With an upscaler, as in the next check, the quality decides the size, so
  // no lines are taken from the scale.
  check("velt_renderer_resolution_scale = 2", &O::resolution_lines, 1440);
  check("velt_renderer_resolution_scale = 2\nvelt_renderer_scaling = \"fsr\"", &O::resolution_lines, 0);
  check("velt_renderer_scaling = \"nis\"", &O::sharpness_index, 2);
  check("velt_renderer_scaling = \"nis\"\nvelt_renderer_sharpness = 0.4", &O::sharpness_index, 2);
  // The smallest value that is let through; 0 would stop the mouse altogether.
  check("mnk_sensitivity = 0", &O::mnk_sensitivity, 0.01f);
  check("launcher_language = 2", &O::launcher_language, 0);
  check("user_language = 5", &O::game_language, 2);
  // A width without its height is no size, so the default one is used.
  check("window_width = 1000", &O::window_width, 1280);
  // 1000 at 96 dpi are 1000 * 144 / 96 = 1500 at 144 dpi.
  EXPECT_EQ(Parse("launcher_window_width = 1000\nlauncher_window_height = 600", 144).window_width, 1500);
  // The limit for reading is -40, lower than the -24 at which the microphone panel's steps end.
  EXPECT_EQ(Parse("usb_microphone_2_gain = -100").usb_microphone_gain[1], -40);
  EXPECT_EQ(Parse("quor_highway_scale = 90.0").game_choices[0], 2);
  EXPECT_EQ(Parse("quor_hit_window = \"Wide\"").game_choices[3], 0);
  // An empty key of the launcher's own means that no key was wanted. It wins over the game's key,
  // which is used only where the launcher's is absent.
  EXPECT_EQ(Parse("keybind_a = \"X\"\nlauncher_guitar_keybind_a = \"\"").keybinds[10], "");
}

TEST(OptionsFile, DerivesWhatTheGameNeeds) {
  const char* kFsr = "velt_renderer_scaling = \"fsr\"";
  // The default quality draws 2160 / 1.5 = 1440 lines, which is 2 times 720.
  EXPECT_EQ(Written(Record(kFsr, {3840, 2160}), "velt_renderer_resolution_scale"), "2");
  // On so small a monitor only the highest quality is offered, so the default one is replaced by
  // it.
  EXPECT_EQ(Written(Record(kFsr, {1280, 720}), "launcher_upscaling_quality"), "ultra_quality");
  // 2560 is twice 1280, though 1080 is only one and a half times 720.
  EXPECT_EQ(Written(Record("velt_renderer = false", {2560, 1080}), "draw_resolution_scale_x"), "2");
  // More lines than the monitor has were chosen for another one.
  EXPECT_EQ(Written(Record("velt_renderer_resolution_scale = 2.5", {3840, 2160}), "velt_renderer_resolution_scale"),
            "2.5");
  // 2.5 times 720 is 1800 lines, more than the 1080 of this monitor, so the game is told 0. The
  // file must still keep the 1800 under another key, or the next check couldn't get 2.5 back on
  // the larger monitor.
  const Options smaller = Record("velt_renderer_resolution_scale = 2.5");
  EXPECT_EQ(Written(smaller, "velt_renderer_resolution_scale"), "0");
  EXPECT_EQ(Written(Record(FormatOptions(smaller), {3840, 2160}), "velt_renderer_resolution_scale"), "2.5")
      << "lost while the monitor was away";
  Options window = Record("fullscreen = false\nwindow_width = 1000\nwindow_height = 700");
  EXPECT_EQ(Written(window, "window_width"), "1000");
  EXPECT_EQ(Written(window, "video_mode_height"), "1080");
  // For 1000 by 700 the mode's height was written; for 1600 by 900 the key is left out altogether.
  window.window_width = 1600;
  window.window_height = 900;
  EXPECT_EQ(Written(window, "video_mode_height"), "missing");
}

// A controller names itself, with whatever bytes it likes.
TEST(OptionsFile, KeepsForeignTextsWithinTheirValue) {
  Options options = Record();
  // If the line end were written as it is, the rest would be a line of its own and set the monitor
  // to 7. Line ends and other control characters are dropped, quotes and backslashes escaped.
  options.gamepad_device_subtypes = "A\\1\"=8\r\nmonitor = 7";
  options.gamepad_remap = "x\n\x01y\x7f";
  EXPECT_NE(FormatOptions(options).find(R"(gamepad_device_subtypes = "A\\1\"=8monitor = 7")"), std::string::npos);
  const Options read = Record(FormatOptions(options));
  EXPECT_EQ(read.monitor, 1);
  EXPECT_EQ(read.gamepad_device_subtypes, "A\\1\"=8monitor = 7");
  EXPECT_EQ(read.gamepad_remap, "xy");
}

// Whatever has happened to the old file, the game can read the new one.
TEST(OptionsFile, IsSoundAgainOnceSaved) {
  // The environment can ask for a longer run.
  const int rounds = std::getenv("QUOR_ROUNDS") ? std::atoi(std::getenv("QUOR_ROUNDS")) : 100;
  const std::string sound = FormatOptions(AllChanged());
  // The length is given because the literal holds a zero byte, at which a view made from the
  // pointer alone would end.
  constexpr std::string_view kBytes("\"'\\#=\n\r[].{\0\xC3\xFF", 15);
  // A fixed seed, so a round that fails does so again in the next run.
  std::mt19937 random(1);
  for (int round = 0; round < rounds; ++round) {
    std::string damaged = sound;
    for (int i = 0; i < 20; ++i) damaged[random() % damaged.size()] = kBytes[random() % kBytes.size()];
    // The damaged text is read as well as it can be and written anew. That result has to be valid
    // TOML, and reading and saving it once more must not change it.
    const std::string saved = FormatOptions(Record(damaged));
    files::TomlError error;
    ASSERT_TRUE(files::ParseToml(saved, &error)) << "round " << round << ", line " << error.line << ": " << error.what;
    EXPECT_EQ(FormatOptions(Record(saved)), saved);
  }
}

// Save writes to a temporary file beside the old one and puts it in the old one's place at the
// end. One left over from an earlier run must not get in the way, and none may remain.
TEST(OptionsFile, SavingKeepsTheOldFileUntilTheNewOneIsWhole) {
  const TemporaryFolder folder;
  Options options = Record();
  options.path = (folder / "quor_options.toml").wstring();
  const std::filesystem::path temporary = folder / "quor_options.toml.tmp";
  WriteBytes(options.path, "old");
  WriteBytes(temporary, "left by a run that was ended while it saved");
  EXPECT_TRUE(options.Save());
  EXPECT_EQ(ReadBytes(options.path), FormatOptions(options));
  EXPECT_FALSE(std::filesystem::exists(temporary));

  WriteBytes(options.path, "old");
#ifdef _WIN32
  std::filesystem::create_directory(temporary);  // can't be written
#else
  // Writing to this device fails for lack of space. Buffered bytes may meet that error only when
  // they are flushed, so Save has to look at the result of that too.
  std::filesystem::create_symlink("/dev/full", temporary);  // the disk is full when the last bytes are written
#endif
  EXPECT_FALSE(options.Save());
  EXPECT_EQ(ReadBytes(options.path), "old");
  WriteBytes(options.path, FormatOptions(options));
  // The temporary file still can't be written, so success here shows that Save compared the
  // contents first and left the file alone.
  EXPECT_TRUE(options.Save());  // there is nothing to write
}

TEST(OptionsFile, KeepsACopyOfAFileThatItCouldNotRead) {
  const TemporaryFolder folder;
  Options options = Record();
  options.path = (folder / "quor_options.toml").wstring();
  // Each file holds the name that its copy should get. In the second round the first name is
  // taken, so the copy needs the next one and the earlier copy stays.
  for (const char* copy : {"quor_options.toml.old", "quor_options.toml.old2"}) {
    WriteBytes(options.path, copy);
    options.file_unread = true;
    EXPECT_TRUE(options.Save());
    // A second copy in the first round would take the name old2, and the check of the second round
    // would find the wrong text there.
    EXPECT_TRUE(options.Save());  // copies once
    EXPECT_EQ(ReadBytes(folder / copy), copy);
  }
}

TEST(Options, ResetsTheGroupsOfACategoryOnly) {
  Options options;  // every toggle off
  options.ResetGame();
  // Of all toggles only the menu bars are on by default among those that ResetGame touches; the
  // others stay off as they were.
  for (int32_t i = 0; i < game::kToggleCount; ++i) {
    EXPECT_EQ(options.game_toggles[i], std::string_view(game::kToggles[i].key) == "quor_menu_bars");
  }
  options = Record();
  options.game_toggles[game::ToggleIndex("quor_skip_intro")] = true;
  options.game_toggles[game::ToggleIndex("quor_fx_grain")] = false;
  options.launcher_language = 4;
  options.render_scale = 2;
  // The intro and the launcher's language are reset by these two calls. The grain and the render
  // scale belong to neither and keep what was set above.
  options.ResetGame();
  options.ResetDisplay();
  EXPECT_FALSE(options.game_toggles[game::ToggleIndex("quor_skip_intro")]);
  EXPECT_FALSE(options.game_toggles[game::ToggleIndex("quor_fx_grain")]);
  EXPECT_EQ(options.launcher_language, 0);
  EXPECT_EQ(options.render_scale, 2);
  EXPECT_FALSE(game::AnyInGroups(std::array{game::ToggleGroup::kStage, game::ToggleGroup::kStageExtras}));
}

TEST(Keyboard, KnowsWhatEachDevicePlays) {
  // What follows the colon doesn't count for the kind.
  EXPECT_EQ(LookUpDeviceSubtype("keyboard=8:1", "keyboard"), DeviceKind::kDrumKit);
  EXPECT_EQ(LookUpDeviceSubtype("pad=1, Keyboard = 1 ", "keyboard"), DeviceKind::kGamepad);
  // Of two entries for a device the last one holds. One without a number, as in the next check,
  // makes it a guitar.
  EXPECT_EQ(LookUpDeviceSubtype("keyboard=8,keyboard=1", "keyboard"), DeviceKind::kGamepad);
  EXPECT_EQ(LookUpDeviceSubtype("keyboard,pad=8", "keyboard"), DeviceKind::kGuitar);
  // The old entry goes, whatever its case, along with the empty one and the one without a value;
  // the new one is put at the end. A guitar is what a device is without an entry, so choosing it
  // below just removes the old one.
  EXPECT_EQ(SetDeviceEntry("keyboard=8, pad2 = 1,,x", "KEYBOARD", DeviceKind::kGamepad), "pad2 = 1,KEYBOARD=1");
  EXPECT_EQ(SetDeviceEntry("keyboard=8", "keyboard", DeviceKind::kGuitar), "");

  Options options;
  for (int32_t preset = 0; preset < 5; ++preset) {
    options.ApplyKeyboardPreset(preset);
    // Holds only as long as no two presets are alike, for then one of them would be taken for the
    // other.
    EXPECT_EQ(options.MatchingKeyboardPreset(), preset);
  }
}

TEST(Displays, OffersTheWindowSizesThatFit) {
  MonitorEntry monitor;
  monitor.modes = {{800, 600}, {1280, 720}, {1600, 900}, {1920, 1080}};
  // With a frame of 16 by 32 there is room for 1904 by 1008, so 1600 by 900 fits and 1920 by 1080
  // doesn't. 800 by 600 is too small to be offered, and the extra size is sorted in.
  monitor.work_area = {0, 0, 1920, 1040};
  const std::vector<Size> expected{{1000, 700}, {1280, 720}, {1600, 900}};
  EXPECT_EQ(DisplayModesWithin(monitor, {16, 32}, {1000, 700}), expected);
  monitor.modes = {{800, 600}};
  // With no mode that suits and no extra size, 1280 by 720 is offered, so the list isn't empty.
  EXPECT_EQ(DisplayModesWithin(monitor, {16, 32}, {}), (std::vector<Size>{{1280, 720}}));
}

TEST(Displays, SizesTheImage) {
  constexpr Size k720{1280, 720}, k1080{1920, 1080}, k4K{3840, 2160};
  using Numbers = std::vector<int32_t>;
  using enum UpscalingQuality;
  using Qualities = std::vector<UpscalingQuality>;
  EXPECT_EQ(QualityChoices(Scaling::kFsr1, k4K, 0),
            (Qualities{kUltraQuality, kQuality, kBalanced, kPerformance, kUltraPerformance}));
  // The fewer lines the monitor has, the fewer qualities are left: five at 2160, two at 1080, one
  // at 720.
  EXPECT_EQ(QualityChoices(Scaling::kFsr1, k1080, 0), (Qualities{kUltraQuality, kQuality}));
  EXPECT_EQ(QualityChoices(Scaling::kNis, k720, 0), Qualities{kUltraQuality});
  // 0 stands for the monitor's own size and comes first. 900 is there because it was passed in as
  // the third argument, and it is sorted among the others.
  EXPECT_EQ(OfferedInternalLines(k4K, 0, 900), (Numbers{0, 1800, 1440, 1080, 900, 720}));
  EXPECT_EQ(OfferedInternalLines(k720, 0, 0), (Numbers{0}));
  // 0.58 of 3840 by 2160 is 2227 by 1253 after rounding, while FSR 1 divides by 1.7, which gives
  // 2259 by 1271.
  EXPECT_EQ(UpscaledRenderSize(Scaling::kTemporalOfTheCard, k4K, 0, kBalanced), (Size{2227, 1253}));
  EXPECT_EQ(UpscaledRenderSize(Scaling::kFsr1, k4K, 0, kBalanced), (Size{2259, 1271}));
  // The width follows from the lines and the aspect: 1080 * 2.3889 = 2580, a little more than the
  // monitor has.
  EXPECT_EQ(InternalSize({2560, 1080}, 2.3889, 1080), (Size{2580, 1080}));
  EXPECT_EQ(InternalSize(k1080, 0, 0), k1080);

  EXPECT_EQ(AutoXenosScale({1366, 768}), std::pair(1, 1));
  EXPECT_EQ(AutoXenosScale({2560, 1440}), std::pair(2, 2));
  EXPECT_EQ(AutoXenosScale(k4K), std::pair(3, 3));

  // 1.75 lies 0.03 from 16:9 and gets its name; 1.7 lies 0.08 away and is written as a number.
  EXPECT_EQ(AspectName(1.75), "16:9");
  EXPECT_EQ(AspectName(2.4), "21:9");
  EXPECT_EQ(AspectName(1.7), "1.70:1");
  // 1366 / 768 is 1.7786 and not exactly 16:9, yet such monitors have to count as that.
  EXPECT_TRUE(IsSixteenByNine({1366, 768}));
  EXPECT_FALSE(IsSixteenByNine({2560, 1080}));
  EXPECT_TRUE(RatiosEqual(16.0 / 9.0, 1.79));
  EXPECT_FALSE(RatiosEqual(16.0 / 9.0, 0));
  // A stored rate that isn't offered goes down to one that is, even when it lies above them all,
  // like 300.
  for (const auto& [stored, offered] : {std::pair(100, 60), {150, 144}, {300, 240}})
    EXPECT_EQ(NearestFrameRate(stored), offered);
}

}  // namespace
}  // namespace launcher
