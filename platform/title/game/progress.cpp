/*
 * Stores the best score, reports achievements to the system and counts downloaded packages.
 * LoadProgress should run before a song ends, because FinishSong saves only a score above the best
 * one known in the counters. NoteProgress and FinishSong test conditions and leave it to Unlock to
 * report each achievement once. Structures handed to the kernel lie in the locals of an inner
 * frame, where they have guest addresses.
 */
#include "platform/title/game/progress.h"

#include <algorithm>

#include "platform/title/game/game.h"
#include "platform/title/game/song.h"
#include "platform/title/guest/files.h"
#include "platform/title/guest/kernel.h"

namespace title {
namespace {

// Written to the file as it stands. If it grows, files of the former size read short and count as
// no saved game.
struct SavedGame {
  U32 best_score;
  U32 reserved;
};
// The platform sets this layout of 308 bytes; its size is also passed to XamEnumerate as the
// buffer's size.
struct Content {
  U32 device, type;
  U16 display_name[128];
  char file_name[42];
  U8 reserved[2];
};
struct Search {
  U32 handle, size, count;
  Content content;
};
struct Request {  // what one access to the saved game needs in memory
  Content content;
  SavedGame game;
};

// Opens the saved game, reads or writes its file, and closes both. False when there is none.
bool UseSavedGame(Frame& frame, File::Use use, SavedGame& game) {
  constexpr uint32_t kOpenExisting = 3, kOpenAlways = 4;
  Frame inner(frame.context, frame.base, sizeof(Request));
  Request& request = inner.LocalAs<Request>();
  // The names are copied without an ending zero, so the cleared memory has to supply it.
  std::memset(&request, 0, sizeof request);
  request.content.type = 1;
  constexpr std::string_view kDisplayName = "Progress", kFileName = "progress";
  std::copy(kDisplayName.begin(), kDisplayName.end(), request.content.display_name);
  kFileName.copy(request.content.file_name, kFileName.size());
  // Reading opens only what exists, so a first start fails here and leaves nothing behind, while
  // writing creates the content. Success makes the root "save" available for the path below.
  if (inner.Call(kernel::XamContentCreate, 0, TextAddress("save"), AddressOf(frame.base, &request.content),
                 use == File::kWrite ? kOpenAlways : kOpenExisting, 0, 0, 0) != 0) {
    return false;
  }
  request.game = game;
  bool done;
  {
    File file(inner, TextAddress("save:\\progress"), use);
    const uint32_t data = AddressOf(frame.base, &request.game);
    done = (use == File::kWrite ? file.Write(data, sizeof game) : file.Read(data, sizeof game)) == sizeof game;
  }
  // Copied back even after a short read, so callers must look at the result first.
  game = request.game;
  inner.Call(kernel::XamContentClose, TextAddress("save"), 0);
  return done;
}

}  // namespace

void Unlock(Frame& frame, AchievementId id) {
  // Ids start at 1, so id 1 takes bit 0 and id 32 would take the last.
  const uint32_t bit = 1u << (static_cast<uint32_t>(id) - 1);
  Counters& counters = CountersOf(frame.base);
  if (counters.achievements & bit) return;
  counters.achievements |= bit;
  Frame inner(frame.context, frame.base, 16);
  U32* const record = &inner.LocalAs<U32>();
  record[0] = 0;  // the first player
  record[1] = static_cast<uint32_t>(id);
  inner.Call(kernel::XamUserWriteAchievements, 1, inner.Local(), 0);
}

void NoteProgress(Frame& frame) {
  const Counters& counters = CountersOf(frame.base);
  const NoteMatcher& guitar = SongOf(frame.base).guitar;
  // Looks at the note just before next_note; the first test keeps the index from becoming -1.
  // Clearing the lowest bit leaves something only with two or more frets: 0b0110 & 0b0101 is
  // 0b0100.
  const bool chord = guitar.next_note > 0 && counters.streak > 0 &&
                     (NoteAt(frame.base, guitar, guitar.next_note - 1).frets &
                      (NoteAt(frame.base, guitar, guitar.next_note - 1).frets - 1));
  const std::pair<AchievementId, bool> conditions[] = {{AchievementId::kFirstNote, counters.notes_hit > 0},
                                                       {AchievementId::kStreak10, counters.streak >= 10},
                                                       {AchievementId::kStreak50, counters.streak >= 50},
                                                       {AchievementId::kHammerOns, counters.hammer_ons >= 10},
                                                       {AchievementId::kLongSustain, counters.sustains_held > 0},
                                                       {AchievementId::kChord, chord},
                                                       {AchievementId::kAutoplayer, counters.plays_by_itself[0] != 0},
                                                       {AchievementId::kSinger, counters.voice_points >= 1000}};
  // Conditions once met often stay met, so this may run again and again; Unlock returns early on
  // repeats.
  for (const auto& [id, met] : conditions) {
    if (met) Unlock(frame, id);
  }
}

void FinishSong(Frame& frame) {
  Counters& counters = CountersOf(frame.base);
  Unlock(frame, AchievementId::kFirstSong);
  if (counters.notes_missed == 0) Unlock(frame, AchievementId::kNoMiss);
  // An equal score is not saved again.
  if (counters.score <= counters.best_score) return;
  counters.best_score = static_cast<uint32_t>(counters.score);
  SavedGame game{};
  game.best_score = static_cast<uint32_t>(counters.best_score);
  UseSavedGame(frame, File::kWrite, game);
}

void LoadProgress(Frame& frame) {
  SavedGame game{};
  // Without a readable file the best score keeps its value.
  if (UseSavedGame(frame, File::kRead, game))
    CountersOf(frame.base).best_score = static_cast<uint32_t>(game.best_score);
}

void FindContent(Frame& frame) {
  constexpr uint32_t kDownloaded = 2;
  Frame inner(frame.context, frame.base, sizeof(Search));
  Search& search = inner.LocalAs<Search>();
  const auto address = [&](const auto& value) { return AddressOf(frame.base, &value); };
  // Asks for one item at a time, so each successful XamEnumerate below stands for one package.
  if (inner.Call(kernel::XamContentCreateEnumerator, 0, 0, kDownloaded, 0, 1, address(search.size),
                 address(search.handle)) != 0) {
    return;
  }
  // Any result but 0 ends the loop, whether the list is finished or the call failed, and the
  // handle is then closed.
  while (inner.Call(kernel::XamEnumerate, search.handle, 0, address(search.content), sizeof(Content),
                    address(search.count), 0) == 0) {
    CountersOf(frame.base).packages += 1;
  }
  inner.Call(kernel::NtClose, search.handle);
}

}  // namespace title
