/*
 * Checks the records of time played and of unlocked achievements as they lie on disk. The tests
 * add periods or merge files, then read the result back, as parsed values or byte by byte. What is
 * already recorded must survive a locked or damaged file.
 */
#include "profile_store/history.h"

#include <ctime>

#include "tests/profile_store/store_fixture.h"

using namespace profile_store;

namespace {

constexpr uint32_t kTitle = 0x5C2E7A19;

// Local time, because the days in the file are local ones. With tm_isdst at -1, mktime itself
// finds out whether summer time applies.
int64_t Local(int year, int month, int day, int hour, int minute) {
  std::tm time{};
  time.tm_year = year - 1900;
  time.tm_mon = month - 1;
  time.tm_mday = day;
  time.tm_hour = hour;
  time.tm_min = minute;
  time.tm_isdst = -1;
  return std::mktime(&time);
}

}  // namespace

TEST_F(StoreTest, TimePlayedIsSplitByDay) {
  const Path profile = folder / "profile";
  const int64_t evening = Local(2026, 12, 31, 23, 30);
  // An hour from 23:30 is cut at midnight: 1800 seconds for each of the two days.
  ASSERT_TRUE(AddTimePlayed(profile, kTitle, evening, evening + 3600, true));
  EXPECT_EQ(ReadBytes(TimePlayedFile(profile, kTitle)),
            "# The time played in this game with this profile, counted by its launcher.\nseconds = 3600\nfirst = " +
                std::to_string(evening) + "\nlast = " + std::to_string(evening + 3600) +
                "\nsessions = 1\n\n[days]\n\"2026-12-31\" = 1800\n\"2027-01-01\" = 1800\n");
  EXPECT_FALSE(AddTimePlayed(profile, kTitle, 5, 5, true));
  // With false, the 60 seconds join the totals (3600 + 60, and 1800 + 60 for the day), but no
  // session is counted, and the earlier start does not move first.
  ASSERT_TRUE(AddTimePlayed(profile, kTitle, evening - 100, evening - 40, false));
  const TimePlayed played = ReadTimePlayed(TimePlayedFile(profile, kTitle));
  EXPECT_EQ(played.seconds, 3660);
  EXPECT_EQ(played.first, evening);
  EXPECT_EQ(played.last, evening + 3600);
  EXPECT_EQ(played.sessions, 1);
  EXPECT_EQ(played.days.at("2026-12-31"), 1860);
}

// From noon on 1 October to noon on 1 December touches 31 + 30 + 1 = 62 days. The clock goes back
// once in between, so exactly one of them has 25 hours.
TEST_F(StoreTest, TimePlayedCountsRealSecondsOverAClockChange) {
  _putenv_s("TZ", "CET-1CEST");
  _tzset();
  const int64_t before = Local(2026, 10, 1, 12, 0);
  const int64_t after = Local(2026, 12, 1, 12, 0);
  ASSERT_TRUE(AddTimePlayed(folder / "profile", kTitle, before, after, true));
  int64_t total = 0;
  size_t long_days = 0;
  const TimePlayed played = ReadTimePlayed(TimePlayedFile(folder / "profile", kTitle));
  for (const auto& [day, seconds] : played.days) {
    total += seconds;
    long_days += seconds == 25 * 3600;
  }
  EXPECT_EQ(total, after - before);
  EXPECT_EQ(played.days.size(), 62u);
  EXPECT_EQ(long_days, 1u);
  // The time zone belongs to the whole process, so it must not stay set for the tests that follow.
  _putenv_s("TZ", "");
  _tzset();
}

TEST_F(StoreTest, ALockedFileIsNotTakenForAnEmptyOne) {
  const Path profile = folder / "profile";
  ASSERT_TRUE(AddTimePlayed(profile, kTitle, 1000, 2000, true));
  {
    // Were the unreadable file taken for an empty one, its 1000 seconds would be overwritten. The
    // call has to fail, and the next one arrives at 1000 + 60.
    LockedFile lock(TimePlayedFile(profile, kTitle));
    EXPECT_FALSE(AddTimePlayed(profile, kTitle, 2000, 2060, false));
  }
  ASSERT_TRUE(AddTimePlayed(profile, kTitle, 2000, 2060, false));
  EXPECT_EQ(ReadTimePlayed(TimePlayedFile(profile, kTitle)).seconds, 1060);
}

TEST_F(StoreTest, ADamagedFileIsKeptAside) {
  const Path file = TimePlayedFile(folder / "profile", kTitle);
  // The bare control character is not valid TOML. Counting starts anew at 60, and the old bytes
  // stay beside it unchanged.
  WriteBytes(file, "seconds = 7200\nsessions = \x01");
  ASSERT_TRUE(AddTimePlayed(folder / "profile", kTitle, 1000, 1060, true));
  EXPECT_EQ(ReadTimePlayed(file).seconds, 60);
  EXPECT_EQ(ReadBytes(file.wstring() + L".old"), "seconds = 7200\nsessions = \x01");
}

TEST_F(StoreTest, ReadsUnlockStateInEveryForm) {
  // Keys of 0 or of letters are skipped, 007 is read as 7. A value without a usable time still
  // counts as unlocked, at time 0, and a key too big for 32 bits ends up at the largest one.
  WriteBytes(folder / "a.toml",
             "[unlocked]\n0 = {}\nletters = {}\n007 = {filetime = 1000.0}\n9 = true\n12 = {filetime = \"x\"}\n"
             "99999999999 = {filetime = 3}\n");
  EXPECT_EQ(ReadUnlocked(folder / "a.toml"), (Unlocked{{7, 1000}, {9, 0}, {12, 0}, {4294967295u, 3}}));
  WriteBytes(folder / "b.toml", "[unlocked]\n9 = {filetime = 5}\n1 = {}\n");
  // The target does not exist yet. The merge creates it, sorted by number and with an explicit
  // time of 0 for the empty entry.
  ASSERT_TRUE(MergeUnlocked(folder / "c.toml", folder / "b.toml"));
  EXPECT_EQ(ReadBytes(folder / "c.toml"),
            "# Achievement unlock state - managed by the runtime\n\n[unlocked.1]\nfiletime = 0\n\n"
            "[unlocked.9]\nfiletime = 5\n\n");
}
