// The built-in title's gallery: whoever draws it must draw what the strips under its pictures say.
#include <gtest/gtest.h>

#include <optional>
#include <set>
#include <thread>

#include "platform/title/game/gallery/cells.h"
#include "tests/support/eventually.h"
#include "tests/support/windows_program.h"

namespace {

using namespace std::chrono_literals;
using title::gallery::Area;

struct Page {
  const char* name;
  std::set<size_t> not_drawn;  // cells whose picture is more than the GPU plugin draws
  bool has_strips = true;
};
const Page kPages[] = {
    {"COPIES", {}},
    {"DEPTHS", {1, 2}},
    {"SAMPLES", {}},
    {"TESTS", {}},
    {"BLENDING", {}},
    {"TILES", {}},
    {"RESOLVES", {6, 7}},
    {"VERTEX FORMATS", {}},
    {"MESHES", {}},
    {"PACKETS", {}},
    {"QUERIES", {0, 1, 2}},
    {"TEXTURES", {}, false},
    {"SLICES, VIEWS", {}, false},
    {"SHAPES", {}, false},
    {"SHADERS", {}, false},
    {"REFUSED", {}, false},
};

bool Alike(const uint8_t* a, const uint8_t* b) {
  constexpr int kTolerance = 4;
  for (int i = 0; i < 3; ++i) {
    if (std::abs(a[i] - b[i]) > kTolerance) return false;
  }
  return true;
}

// The cells of a page whose picture does not end in the colours of the strip below it. Nothing when there is no strip.
std::optional<std::set<size_t>> WrongCells(const Picture& page) {
  const auto at = [&](float x, float y) { return page.At(static_cast<int>(x), static_cast<int>(y)); };
  std::set<size_t> wrong;
  bool has_strips = false;
  for (size_t cell = 0; cell < title::gallery::kCells; ++cell) {
    const Area mark = title::gallery::MarkArea(cell), strip = title::gallery::StripArea(cell),
               picture = title::gallery::PictureArea(cell);
    constexpr uint8_t kWhite[] = {255, 255, 255};
    if (!Alike(at(mark.x + mark.width / 2, mark.y + mark.height / 2), kWhite)) continue;
    has_strips = true;
    constexpr int kSamples = 40;  // in the middle of every column, whatever their number
    for (int i = 0; i < kSamples; ++i) {
      const float x = strip.x + strip.width * (static_cast<float>(i) + 0.5f) / kSamples;
      const uint8_t* const expected = at(x, strip.y + strip.height / 2);
      const bool border = !Alike(expected, at(x - 3, strip.y + strip.height / 2)) ||
                          !Alike(expected, at(x + 3, strip.y + strip.height / 2));
      if (!border && !Alike(expected, at(x, picture.y + picture.height - 4))) wrong.insert(cell);
    }
  }
  return has_strips ? std::optional(wrong) : std::nullopt;
}

struct Drawer {
  const char* name;
  bool is_renderer;  // or the GPU plugin
  std::vector<std::string> switches;
  const char* logged = "";  // when it goes the way that is meant
};
const Drawer kDrawers[] = {
    {"Plugin", false, {"--velt_renderer=false"}},
    {"Renderer", true, {"--velt_renderer=true"}},
    // Its other ways to the same pictures.
    {"RecordThread",
     true,
     {"--velt_renderer=true", "--velt_renderer_record_thread=true", "--velt_renderer_upload_ahead=0",
      "--velt_renderer_pipeline_library=on"},
     "game pipelines linked from parts (graphics pipeline libraries, D132): on"},
    {"PlainPipelines",
     true,
     {"--velt_renderer=true", "--velt_renderer_record_delay=3", "--velt_renderer_specialize=false",
      "--velt_renderer_binding_cache=false", "--velt_renderer_resource_signature=false"}},
    {"HalfScale", true, {"--velt_renderer=true", "--velt_renderer_resolution_scale=0.5"}},
};

class Gallery : public testing::TestWithParam<Drawer> {
 protected:
  // A picture that stands still, and is another than the last one.
  Picture NextPicture(const Picture& last) {
    Picture picture = display_.Screenshot();
    for (const auto end = std::chrono::steady_clock::now() + kVeryLong; std::chrono::steady_clock::now() < end;) {
      std::this_thread::sleep_for(200ms);
      Picture next = display_.Screenshot();
      if (next.pixels == picture.pixels && CountColours(next) > 3 && Difference(next, last, 0) > 0) return next;
      picture = std::move(next);
    }
    ADD_FAILURE() << "no page comes up, or it does not stand still: "
                  << (Difference(picture, last, 0) > 0 ? "it moves" : "it is the last one");
    return picture;
  }

  VirtualDisplay display_{1280, 720};
  Installation installation_{display_};
};

}  // namespace

TEST_P(Gallery, ShowsWhatItsStripsSay) {
  const std::filesystem::path chosen_page = installation_.folder() / "assets/gallery.txt";
  WriteBytes(chosen_page, kPages[0].name);
  std::vector<std::string> arguments = GetParam().switches;
  arguments.insert(arguments.end(), {"--window_width=1280", "--window_height=720"});
  arguments.push_back("--video_mode_refresh_rate=24");  // nothing moves: other tests need the processor
  const WindowsProgram game(installation_, "Quorvane.exe", arguments);
  ASSERT_NE(display_.WaitForWindow("^Velloran: Corvenna$"), "") << game.Output();
  Picture picture;
  for (const Page& page : kPages) {
    // The first one is there already: written anew, it could be empty at the one moment when the title looks for it.
    if (&page != kPages) WriteBytes(chosen_page, page.name);
    const Picture last = std::move(picture);
    std::optional<std::set<size_t>> expected;
    if (page.has_strips) expected = GetParam().is_renderer ? std::set<size_t>() : page.not_drawn;
    std::optional<std::set<size_t>> wrong;
    // On a busy machine the first pictures can lack what is still being made.
    Eventually([&] { return (wrong = WrongCells(picture = NextPicture(last))) == expected; });
    EXPECT_EQ(wrong, expected) << page.name;
  }
  EXPECT_NE(game.Output().find(GetParam().logged), std::string::npos);
}

INSTANTIATE_TEST_SUITE_P(Drawers, Gallery, testing::ValuesIn(kDrawers),
                         [](const auto& drawer) { return drawer.param.name; });
