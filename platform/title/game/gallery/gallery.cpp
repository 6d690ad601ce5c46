// The gallery: pages that show one ability of the GPU beside the other.
//
// A file gallery.txt among the game's files, with the name of a page, leads there right after the start; written anew
// while the gallery shows, it turns the page.
#include <algorithm>
#include <cmath>

#include "platform/title/game/gallery/pages.h"
#include "platform/title/game/game.h"
#include "platform/title/game/sound.h"
#include "platform/title/guest/files.h"

namespace title {
namespace {

using gallery::Page;

constexpr const Page* kPages[] = {&gallery::kCopiesPage,   &gallery::kDepthsPage,   &gallery::kSamplesPage,
                                  &gallery::kTestsPage,    &gallery::kBlendingPage, &gallery::kTilesPage,
                                  &gallery::kResolvesPage, &gallery::kFormatsPage,  &gallery::kMeshesPage,
                                  &gallery::kPacketsPage,  &gallery::kQueriesPage,  &gallery::kTexturesPage,
                                  &gallery::kSlicesPage,   &gallery::kShapesPage,   &gallery::kShadersPage,
                                  &gallery::kRefusedPage,  &gallery::kStagePage};

// The page that the game's files name, or -1.
int32_t ReadChosenPage(Frame& frame) {
  constexpr uint32_t kMostLetters = 32;
  Frame inner(frame.context, frame.base, kMostLetters);
  const uint32_t size = File(inner, TextAddress("game:\\gallery.txt"), File::kRead).Read(inner.Local(), kMostLetters);
  const std::string_view line(&inner.LocalAs<char>(), size);
  const auto* const page = std::ranges::find(kPages, line.substr(0, line.find_first_of("\r\n")), &Page::name);
  return page == std::end(kPages) ? -1 : static_cast<int32_t>(page - kPages);
}

// True when the files name another page than before.
bool TurnToChosenPage(Frame& frame) {
  Game& game = GameOf(frame.base);
  const int32_t page = ReadChosenPage(frame);
  if (page < 0 || page == game.chosen_page) return false;
  game.chosen_page = page;
  game.menu_choice = static_cast<uint32_t>(page);
  return true;
}

void UpdateGallery(Frame& frame, float milliseconds) {
  Game& game = GameOf(frame.base);
  constexpr float kLookTime = 500;
  if (std::fmod(game.screen_time, kLookTime) < milliseconds && TurnToChosenPage(frame)) return;
  PlayMusic(frame.base, Music::kTitle, game.screen_time);
  constexpr uint32_t kCount = std::size(kPages);
  if (game.pressed & kButtonStart) return ShowScreen(frame, ScreenId::kTitle);
  if (game.pressed & (kButtonA | kButtonRight)) game.menu_choice = (game.menu_choice + 1) % kCount;
  if (game.pressed & kButtonLeft) game.menu_choice = (game.menu_choice + kCount - 1) % kCount;
}

void DrawGallery(Frame& frame) {
  const Page& page = *kPages[GameOf(frame.base).menu_choice];
  if (page.prepare) {
    page.prepare(frame);
    BeginPicture(frame);
  }
  ClearScreen(frame, {0.04f, 0.04f, 0.08f});
  page.draw(frame);
  Canvas canvas(frame);
  canvas.Text(page.name, 70, 60, 5, {1, 0.85f, 0.35f});
  canvas.Text("A: NEXT   START: BACK", 1220, 72, 2, {0.5f, 0.5f, 0.6f}, Canvas::kRight);
}

}  // namespace

const ScreenFunctions kGalleryScreen = {ScreenId::kGallery, TextAddress("gallery_screen"), nullptr, UpdateGallery,
                                        DrawGallery};

bool ShowChosenPage(Frame& frame) {
  GameOf(frame.base).chosen_page = -1;
  if (ReadChosenPage(frame) < 0) return false;
  ShowScreen(frame, ScreenId::kGallery);
  return TurnToChosenPage(frame);
}

}  // namespace title
