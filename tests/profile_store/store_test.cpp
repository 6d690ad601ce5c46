/*
 * Tests a store that keeps player profiles, the list naming the current one, and registered games
 * as TOML files under one root folder. Most tests put raw text on disk, load the store, change it,
 * then compare the files as well as the fields in memory, because a refused change must leave both
 * as they were. LockedFile plays another program that holds a file open. Loading again from the
 * same root shows what another launcher would see.
 */
#include <memory>
#include <thread>

#include "tests/profile_store/store_fixture.h"

using namespace profile_store;

// Covers trimming, cutting and escaping at once. The name loses its leading spaces and ends after
// 16 bytes, which are 15 characters because é takes two.
TEST_F(StoreTest, WritesItsFilesByteForByte) {
  Store store = Load();
  EXPECT_FALSE(store.loaded);
  Profile* profile = store.CreateProfile("  A \"quoted\\ \xC3\xA9 name\x01 that is long", "owl", -1, "2.5");
  ASSERT_TRUE(profile);
  EXPECT_EQ(profile->id.size(), 16u);
  EXPECT_EQ(profile->name, "A \"quoted\\ \xC3\xA9 na");
  profile->motto = "tab\there";
  profile->created = 1000;
  profile->last_used = 2000;
  // Four entries go in and the expected file ends with three: the fourth is dropped when writing.
  profile->showcase = {"a", "b", "c", "d"};
  ASSERT_TRUE(store.SaveProfile(*profile));
  EXPECT_EQ(ReadBytes(root / "store.toml"),
            "# The players' profiles of the recompilations' launchers (Halvenor's profile_store.h).\n"
            "schema = 1\ncurrent = \"" +
                profile->id + "\"\nwriter = \"2.5\"\n");
  // Quotes, backslashes and the tab are written as escapes, while the two bytes of é stay as they
  // are.
  EXPECT_EQ(ReadBytes(profile->folder / "profile.toml"),
            "name = \"A \\\"quoted\\\\ \xC3\xA9 na\"\nmotto = \"tab\\there\"\navatar = \"owl\"\ncolor = -1\n"
            "created = 1000\nlast_used = 2000\nshowcase = [\"a\", \"b\", \"c\"]\n");
}

TEST_F(StoreTest, AFailedWriteChangesNothing) {
  const Profile one = MakeProfile("one");
  Store store = Load();
  const std::string text = ReadBytes(one.folder / "profile.toml");
  Profile cut = one;
  cut.name = "K\xC3";  // amid a character: nobody could read the profile any more
  EXPECT_FALSE(store.SaveProfile(cut));
  EXPECT_EQ(ReadBytes(one.folder / "profile.toml"), text);

  // Creating a profile checks the name as saving does, so half a character is refused here too.
  EXPECT_FALSE(store.CreateProfile(cut.name, "fox", 0, "x"));
  {
    // The list cannot be rewritten while it is locked, so creating a profile has to fail as a
    // whole.
    LockedFile lock(root / "store.toml");
    EXPECT_FALSE(store.CreateProfile("two", "fox", 0, "x"));
  }
  EXPECT_EQ(store.current, one.id);
  EXPECT_EQ(store.profiles.size(), 1u);
  // The fresh load reads the disk again: a half-made profile folder left by either refused call
  // could show up here as a second profile.
  EXPECT_EQ(Load().profiles.size(), 1u);
}

// Two launchers are open: what the other one has done since stays.
TEST_F(StoreTest, PlayingNotesTheTimeAlone) {
  Profile here = MakeProfile("one");
  Store store = Load();
  // The disk is now ahead of the object in memory, with another name, a comment and a key that the
  // store doesn't know.
  WriteBytes(here.folder / "profile.toml", "name = \"renamed\"\nlast_used = 5 # theirs\nnew_key = 1\n");
  EXPECT_TRUE(store.MarkUsed(here));
  // Only the number behind last_used is replaced in the text. Writing the whole profile would
  // bring back the name "one" and lose the comment and the new key.
  EXPECT_EQ(ReadBytes(here.folder / "profile.toml"),
            "name = \"renamed\"\nlast_used = " + std::to_string(here.last_used) + " # theirs\nnew_key = 1\n");
  // A profile deleted by the other launcher must stay deleted, so neither call may create its
  // folder again.
  std::filesystem::remove_all(here.folder);
  EXPECT_FALSE(store.MarkUsed(here));
  EXPECT_FALSE(store.SaveProfile(here));
  EXPECT_FALSE(std::filesystem::exists(here.folder));
}

TEST_F(StoreTest, ReadsWhatItCanUse) {
  // 4294967295 is 0xFFFFFFFF, which is -1 as a signed 32-bit color. In the showcase the number is
  // skipped first and then three texts are kept, so "w" falls away rather than "z".
  WriteBytes(root / "profiles/old/profile.toml",
             "name = \"Old\"\ncolor = 4294967295\ncreated = 5.0\nshowcase = [1, \"x\", \"y\", \"z\", \"w\"]\n");
  // Each value of a wrong type costs only itself: the name becomes empty, 1.5 gives color 0 and
  // not 1, and true counts as 1. The missing avatar becomes "fox".
  WriteBytes(root / "profiles/new/profile.toml", "name = 7\ncolor = 1.5\ncreated = 9\nlast_used = true\n");
  // This text doesn't parse and the next entry is no folder. Neither may count as a profile or
  // stop the others from loading.
  WriteBytes(root / "profiles/broken/profile.toml", "name = ");
  WriteBytes(root / "profiles/a file", "");
  WriteBytes(root / "store.toml", "current = \"gone\"\n");
  Store store = Load();
  ASSERT_EQ(store.profiles.size(), 2u);
  // The list names a profile that doesn't exist, so the first one becomes current and the missing
  // id is kept in gone. The expected order agrees with the created times, 5 before 9, and not with
  // the folder names.
  EXPECT_EQ(store.current, "old");
  EXPECT_EQ(store.gone, "gone");
  EXPECT_EQ(store.profiles[0].color, -1);
  EXPECT_EQ(store.profiles[0].showcase, (std::vector<std::string>{"x", "y", "z"}));
  EXPECT_EQ(store.profiles[1].name, "");
  EXPECT_EQ(store.profiles[1].avatar, "fox");
  EXPECT_EQ(store.profiles[1].color, 0);
  EXPECT_EQ(store.profiles[1].last_used, 1);

  // The text ends inside a string, so the list can't tell who is current and the store marks its
  // choice as a guess. Creating a profile writes a proper list and ends that state.
  WriteBytes(root / "store.toml", "current = \"ol");
  store = Load();
  EXPECT_TRUE(store.guessed);
  ASSERT_TRUE(store.CreateProfile("third", "fox", 0, "1"));
  EXPECT_FALSE(store.guessed);
}

TEST_F(StoreTest, RefusesToWriteWhatANewerVersionOrALockProtects) {
  MakeProfile("one");
  MakeProfile("two");
  const std::string text = ReadBytes(root / "store.toml");
  // Takes its store by value, so both rounds work on a copy of their own. The profiles must still
  // load: only writing is refused.
  const auto refuses_everything = [&](Store store) {
    ASSERT_EQ(store.profiles.size(), 2u);
    EXPECT_FALSE(store.Save("x"));
    EXPECT_FALSE(store.SaveProfile(store.profiles[0]));
    EXPECT_FALSE(store.CreateProfile("three", "fox", 0, "x"));
    EXPECT_FALSE(store.DeleteProfile(store.profiles[0].id, "x"));
    EXPECT_FALSE(store.RegisterGame({.title_id = 1}));
  };
  {
    // The lock is held during the load and all the calls after it.
    LockedFile lock(root / "store.toml");
    refuses_everything(Load());
  }
  EXPECT_EQ(ReadBytes(root / "store.toml"), text);
  // The store itself writes schema 1, so 2 stands for a later format whose content it must not
  // overwrite.
  WriteBytes(root / "store.toml", "schema = 2\n");
  refuses_everything(Load());
  EXPECT_EQ(ReadBytes(root / "store.toml"), "schema = 2\n");
}

TEST_F(StoreTest, WaitsForAProfileThatIsHeldForAMoment) {
  MakeProfile("one");
  const Profile two = MakeProfile("two");
  // Held by pointer so that the other thread can let the file go while this one is inside Load.
  auto lock = std::make_unique<LockedFile>(two.folder / "profile.toml");
  std::thread scanner([&] {
    Sleep(200);
    lock.reset();
  });
  // The profile made last is the current one, and its file is the locked one. Load can only name
  // it by waiting out the 200 ms.
  EXPECT_EQ(Load().current, two.id);
  // The thread uses locals of this test by reference, and destroying a std::thread that wasn't
  // joined ends the program.
  scanner.join();
}

// The launcher stands still meanwhile: it waits for all of them together, and for none when one is let go.
TEST_F(StoreTest, WaitsOnceForProfilesThatAreHeldForLong) {
  for (const char* name : {"one", "two", "three", "four"}) MakeProfile(name);
  std::vector<std::unique_ptr<LockedFile>> locks;
  for (const Profile& profile : Load().profiles)
    locks.push_back(std::make_unique<LockedFile>(profile.folder / "profile.toml"));
  // Loads with the list of files already known to be held, and returns the new list with the
  // milliseconds the load took.
  const auto load = [](const std::vector<Path>& held, size_t expected) {
    const ULONGLONG start = GetTickCount64();
    const Store store = Load(held);
    EXPECT_EQ(store.held.size(), expected);
    return std::pair(store.held, GetTickCount64() - start);
  };
  // Nothing is known to be held yet, so this load waits in full, but once for all four files.
  const auto [held, first_wait] = load({}, 4);
  EXPECT_LT(first_wait, 6000u);
  locks.pop_back();
  // The three files still locked are in the list from the first load and are not waited for again,
  // so this takes less than half the time.
  EXPECT_LT(load(held, 3).second, first_wait / 2);
}

TEST_F(StoreTest, DeletesAllButTheLastProfile) {
  const Profile one = MakeProfile("one");
  const Profile two = MakeProfile("two");
  Store store = Load();
  EXPECT_FALSE(store.DeleteProfile("unknown", "x"));
  // Whether this machine has a bin or not: the folder is gone only together with the profile.
  if (store.DeleteProfile(two.id, "x")) {
    EXPECT_FALSE(std::filesystem::exists(two.folder));
    EXPECT_EQ(store.current, one.id);
    // One profile is left, and the last one can't be deleted.
    EXPECT_FALSE(store.DeleteProfile(one.id, "x"));
    EXPECT_TRUE(std::filesystem::exists(one.folder));
  } else {
    // Where the delete fails, the folder and the entry in memory both have to remain.
    EXPECT_TRUE(std::filesystem::exists(two.folder));
    EXPECT_EQ(store.profiles.size(), 2u);
  }
}

TEST_F(StoreTest, KeepsRegisteredGamesAndTheirPictures) {
  const Store store = Load();
  EXPECT_FALSE(store.RegisterGame({}));
  // The id names the folder as eight hexadecimal digits, and the accent is written in decimal:
  // 0xFF000000 is 4278190080.
  RegisteredGame game{.title_id = 0x5C2E7A19,
                      .name = "Game",
                      .accent = 0xFF000000,
                      .icon = "<path/>",
                      .launcher = L"C:\\Spiele\\\u00e4.exe",
                      .version = "1.2",
                      .seen = 77};
  ASSERT_TRUE(store.RegisterGame(game));
  EXPECT_EQ(ReadBytes(root / "games/5C2E7A19/game.toml"),
            "# A game whose launcher ran: what the other launchers show of it.\nname = \"Game\"\naccent = 4278190080\n"
            "icon = \"<path/>\"\nlauncher = \"C:\\\\Spiele\\\\\xC3\xA4.exe\"\nversion = \"1.2\"\nseen = 77\n");
  // Seven digits are no title id, so ReadGames has to skip this folder and still find exactly one
  // game.
  WriteBytes(root / "games/5C2E7A1/game.toml", "name = \"short id\"");
  ASSERT_TRUE(store.SaveGameIcon(game.title_id, "png"));
  // Saving the same picture again must not touch the file, which the unchanged write time shows.
  const auto written = std::filesystem::last_write_time(root / "games/5C2E7A19/icon.png");
  ASSERT_TRUE(store.SaveGameIcon(game.title_id, "png"));
  EXPECT_EQ(std::filesystem::last_write_time(root / "games/5C2E7A19/icon.png"), written);
  EXPECT_FALSE(store.SaveGameIcon(game.title_id, ""));

  const auto games = ReadGames(root);
  ASSERT_EQ(games.size(), 1u);
  EXPECT_EQ(games[0].title_id, game.title_id);
  EXPECT_EQ(games[0].accent, game.accent);
  EXPECT_EQ(games[0].launcher, game.launcher);
  EXPECT_EQ(games[0].icon_file, root / "games/5C2E7A19/icon.png");
  // The first half of a UTF-16 pair has no valid UTF-8 form. The game must be registered all the
  // same.
  game.launcher = L"C:\\half a pair \xD83D\\a.exe";
  EXPECT_TRUE(store.RegisterGame(game));
}

TEST_F(StoreTest, PublishesAchievementsWhenTheyAreNewer) {
  const Store store = Load();
  const auto source = folder / "achievements";
  // The source list doesn't exist yet, so there is nothing to publish.
  EXPECT_FALSE(store.PublishAchievementsInfo(0x5C2E7A19, source));
  WriteBytes(source / "5C2E7A19.info.toml", "first");
  WriteBytes(source / "5C2E7A19/1.png", "icon");
  ASSERT_TRUE(store.PublishAchievementsInfo(0x5C2E7A19, source));
  const auto published = GameAchievementsFolder(root, 0x5C2E7A19);
  EXPECT_EQ(ReadBytes(published / "5C2E7A19/1.png"), "icon");
  // The same time: nothing to do. A later one: everything again, the list last.
  WriteBytes(published / "5C2E7A19.info.toml", "changed");
  ASSERT_TRUE(store.PublishAchievementsInfo(0x5C2E7A19, source));
  EXPECT_EQ(ReadBytes(published / "5C2E7A19.info.toml"), "changed");
  std::filesystem::last_write_time(source / "5C2E7A19.info.toml",
                                   std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));
  {
    LockedFile lock(source / "5C2E7A19/1.png");
    // The picture can't be read, so the call stops before it replaces the list. The published list
    // keeps its older time, and therefore the next call tries again.
    EXPECT_FALSE(store.PublishAchievementsInfo(0x5C2E7A19, source));
    EXPECT_EQ(ReadBytes(published / "5C2E7A19.info.toml"), "changed");
  }
  EXPECT_TRUE(store.PublishAchievementsInfo(0x5C2E7A19, source));
  EXPECT_EQ(ReadBytes(published / "5C2E7A19.info.toml"), "first");
}
