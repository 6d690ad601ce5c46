/*
 * Tests moving an installation's saves, settings and achievements into a profile, and finding the
 * profile the game should start with afterwards. The fixture builds a small installation beside
 * the store; each test scans and migrates it, then looks at the files left behind. A finished
 * migration leaves a marker in the installation, and FindStartupProfile names no profile before
 * that. Much of the rest is about failures: locked files, broken TOML and runs cut off halfway
 * must not cost a save or bring up the wrong profile.
 */
#include "profile_store/migration.h"

#include <algorithm>

#include "profile_store/history.h"
#include "tests/profile_store/store_fixture.h"
#include "tests/support/linked_folder.h"

using namespace profile_store;

namespace {

constexpr char kSave[] = "B13EBABEBABEBABE/5C2E7A19/save.dat";

class MigrationTest : public StoreTest {
 protected:
  void SetUp() override {
    // Has to come first: it points the store at the temporary folder in which MakeProfile then
    // creates the profile.
    StoreTest::SetUp();
    profile = MakeProfile("A");
    WriteBytes(user_data / kSave, "installation");
    WriteBytes(user_data / "B13EBABEBABEBABE/not a title/save.dat", "");
    WriteBytes(user_data / "5C2E7A19/profile/User/settings", "settings");
    WriteBytes(user_data / "achievements/5C2E7A19.toml",
               "[unlocked]\n1 = {filetime = 5}\n2 = {filetime = 5}\n"
               "3 = {filetime = 3}\n4 = {filetime = 0}\n5 = {}\n");
    WriteBytes(user_data / "achievements/5C2E7A19.info.toml", "");
  }

  // Scans the installation and loads the store anew on each call, so a test can change files
  // between two runs.
  MigrationResult Migrate(Conflict conflict = Conflict::KeepInstallation) {
    return MigrateInstallation(user_data, ScanInstallation(user_data), profile, conflict, Load(), "moved");
  }

  // One path for each backup folder, whether or not the save is in it. The order of a directory
  // listing is not fixed, so the tests take the first path only when there is just one.
  std::vector<std::filesystem::path> BackedUpSaves() {
    std::vector<std::filesystem::path> saves;
    if (!std::filesystem::exists(root / "backups")) return saves;
    for (const auto& entry : std::filesystem::directory_iterator(root / "backups"))
      saves.push_back(entry.path() / kSave);
    return saves;
  }

  const Path user_data = folder / "userdata";
  Profile profile;
};

}  // namespace

TEST_F(MigrationTest, CopiesMergesAndMarksLast) {
  // Together with the installation's file, this covers the cases of a merge. The earlier time wins
  // (2 and 3 both get 3), but a time of 0 or none loses to a real one (1 gets 5, 4 gets 4). What
  // only one side has is kept, as 5 and 6 show.
  WriteBytes(profile.folder / "achievements/5C2E7A19.toml",
             "[unlocked]\n1 = {}\n2 = {filetime = 3}\n3 = {filetime = 5}\n4 = {filetime = 4}\n6 = {filetime = 9}\n");
  EXPECT_FALSE(FindStartupProfile(user_data));
  EXPECT_FALSE(ProfileHasInstallationData(profile, ScanInstallation(user_data)));
  const MigrationResult result = Migrate();
  EXPECT_TRUE(result.ok) << result.error;
  EXPECT_EQ(result.files, 3);
  EXPECT_EQ(ReadBytes(profile.folder / kSave), "installation");
  // The User folder of the installation's path is left out in the profile.
  EXPECT_EQ(ReadBytes(profile.folder / "5C2E7A19/profile/settings"), "settings");
  EXPECT_EQ(ReadUnlocked(profile.folder / "achievements/5C2E7A19.toml"),
            (Unlocked{{1, 5}, {2, 3}, {3, 3}, {4, 4}, {5, 0}, {6, 9}}));
  // The installation keeps its save: it is copied, not moved.
  EXPECT_EQ(ReadBytes(user_data / kSave), "installation");
  EXPECT_EQ(ReadBytes(user_data / "SAVES MOVED.txt"), "\xEF\xBB\xBFmoved");
  EXPECT_TRUE(BackedUpSaves().empty());
  // From now on the game follows whichever profile is current.
  const Profile other = MakeProfile("B");
  const auto startup = FindStartupProfile(user_data);
  ASSERT_TRUE(startup);
  EXPECT_EQ(startup->folder, other.folder);
  EXPECT_EQ(startup->name, "B");
}

TEST_F(MigrationTest, ReplacesOnlyWithABackupAndOnlyWhenAsked) {
  WriteBytes(profile.folder / kSave, "profile");
  EXPECT_TRUE(ProfileHasInstallationData(profile, ScanInstallation(user_data)));
  // Keeping the profile's save is a success too, and as nothing is replaced, no backup is made.
  EXPECT_TRUE(Migrate(Conflict::KeepProfile).ok);
  EXPECT_EQ(ReadBytes(profile.folder / kSave), "profile");
  EXPECT_TRUE(BackedUpSaves().empty());
  EXPECT_TRUE(Migrate(Conflict::KeepInstallation).ok);
  EXPECT_EQ(ReadBytes(profile.folder / kSave), "installation");
  ASSERT_EQ(BackedUpSaves().size(), 1u);
  EXPECT_EQ(ReadBytes(BackedUpSaves()[0]), "profile");
  for (const char* save : {"older", "newer", "newest"}) {  // within a second, or nearly
    WriteBytes(profile.folder / kSave, save);
    // The first run replaces the save and backs it up, the second finds the installation's save
    // already there and adds nothing. Three rounds and the backup from before make 4; backups made
    // in quick succession must not share a folder.
    for (int attempt = 0; attempt < 2; ++attempt) EXPECT_TRUE(Migrate().ok);
  }
  EXPECT_EQ(BackedUpSaves().size(), 4u) << "what has come already needs none";
}

TEST_F(MigrationTest, AFailureLeavesTheProfilesOwnSaveWhole) {
  WriteBytes(profile.folder / kSave, "profile");
  {
    LockedFile lock(root / "store.toml");  // it may be a newer version's
    EXPECT_TRUE(Migrate().error.ends_with("store.toml"));
  }
  {
    // The copy can't read its source. The profile's save must still be in place afterwards, with
    // no marker written and no half-made folder beside it.
    LockedFile lock(user_data / kSave);
    const MigrationResult result = Migrate();
    EXPECT_FALSE(result.ok);
    EXPECT_TRUE(result.error.starts_with("copy ")) << result.error;
  }
  EXPECT_EQ(ReadBytes(profile.folder / kSave), "profile");
  EXPECT_FALSE(std::filesystem::exists(user_data / "profile_migration.toml"));
  size_t items = 0;
  for ([[maybe_unused]] const auto& entry : std::filesystem::directory_iterator(profile.folder / "B13EBABEBABEBABE"))
    ++items;
  // Just the title's own folder: a leftover of the failed copy would be a second item.
  EXPECT_EQ(items, 1u);
  {
    // Now it is the achievements that can't be written. The file has to keep its single entry,
    // with nothing merged in.
    std::filesystem::remove_all(profile.folder / "B13EBABEBABEBABE");
    WriteBytes(profile.folder / "achievements/5C2E7A19.toml", "[unlocked]\n1 = {filetime = 1}\n");
    LockedFile lock(profile.folder / "achievements/5C2E7A19.toml");
    EXPECT_TRUE(Migrate().error.starts_with("write "));
  }
  EXPECT_EQ(ReadUnlocked(profile.folder / "achievements/5C2E7A19.toml"), (Unlocked{{1, 1}}));
}

TEST_F(MigrationTest, AnInterruptedReplacementIsSettled) {
  ASSERT_TRUE(Migrate().ok);
  const Path saves = profile.folder / "B13EBABEBABEBABE";
  // The state of a run cut off between setting the old save aside and putting the new one in its
  // place. With no save under the real name, FindStartupProfile brings the old one back and
  // ignores the half copy.
  std::filesystem::rename(saves / "5C2E7A19", saves / ".replaced 5C2E7A19");
  WriteBytes(saves / ".importing 5C2E7A19/save.dat", "half");
  ASSERT_TRUE(FindStartupProfile(user_data));
  EXPECT_EQ(ReadBytes(profile.folder / kSave), "installation");

  // Half of the old save would come back once the new one is deleted.
  WriteBytes(saves / ".replaced 5C2E7A19/half", "");
  ASSERT_TRUE(FindStartupProfile(user_data));
  EXPECT_FALSE(std::filesystem::exists(saves / ".replaced 5C2E7A19"));
  EXPECT_EQ(ReadBytes(profile.folder / kSave), "installation");
}

TEST_F(MigrationTest, TheGameNeverPlaysAsSomebodyElse) {
  ASSERT_TRUE(Migrate().ok);
  const Profile current = MakeProfile("B");
  const auto plays_as = [&] {
    const auto startup = FindStartupProfile(user_data);
    return startup ? startup->name : "nobody";
  };
  // While either file can't be read, it is unknown who is current. The answer must then be nobody,
  // not the other profile.
  for (const Path& file : {root / "store.toml", current.folder / "profile.toml"}) {
    LockedFile lock(file);
    EXPECT_EQ(plays_as(), "nobody") << file;
  }
  EXPECT_EQ(plays_as(), "B");
  const std::string text = ReadBytes(current.folder / "profile.toml");
  // Not valid TOML. The reason given has to contain the id, so that the damaged profile can be
  // found.
  WriteBytes(current.folder / "profile.toml", "name = ");
  std::string why;
  EXPECT_FALSE(FindStartupProfile(user_data, &why));
  EXPECT_NE(why.find(current.id), why.npos) << why;
  WriteBytes(current.folder / "profile.toml", text);
  // Damage to a profile that is not the current one changes nothing.
  WriteBytes(profile.folder / "profile.toml", "name = ");  // whose saves were this installation's
  EXPECT_EQ(plays_as(), "B");
  WriteBytes(profile.folder / "profile.toml", "name = \"A\"");

  // A marker that can't be read is one, all the same.
  const Path marker = user_data / "profile_migration.toml";
  {
    // Taking a locked marker for a missing one would make it look as if the saves had never been
    // moved.
    LockedFile lock(marker);
    EXPECT_EQ(plays_as(), "B");
  }
  WriteBytes(marker, "[=");
  EXPECT_EQ(plays_as(), "B");
  std::filesystem::remove_all(current.folder);  // deleted: it is the oldest one's turn
  EXPECT_EQ(plays_as(), "A");
}

TEST_F(MigrationTest, LinkedFoldersAreNeitherEnteredNorEmptied) {
  const LinkedFolder place;
  const Path outside = place / "outside";
  WriteBytes(outside / "precious", "bytes");
  Profile linked = profile;
  // Only the folder is changed, so the migration works on a profile within the place where links
  // can be made.
  linked.folder = place / "profile";
  WriteBytes(linked.folder / kSave, "profile");
  const Path save = (linked.folder / kSave).parent_path();
  // The link lies inside the save that is about to be replaced. Neither the backup nor the
  // deletion may follow it: the file outside stays, and the backup has no copy of it.
  ASSERT_TRUE(place.Link(save / "link", outside));

  const MigrationResult result =
      MigrateInstallation(user_data, ScanInstallation(user_data), linked, Conflict::KeepInstallation, Load(), "");
  EXPECT_TRUE(result.ok) << result.error;
  EXPECT_EQ(ReadBytes(linked.folder / kSave), "installation");
  EXPECT_EQ(ReadBytes(outside / "precious"), "bytes");
  ASSERT_EQ(BackedUpSaves().size(), 1u);
  EXPECT_FALSE(std::filesystem::exists(BackedUpSaves()[0].parent_path() / "link" / "precious"));

  // A save may be a link itself, to where the player keeps it.
  ASSERT_TRUE(place.Link(place / "linked_save", outside));
  // Given a link, it must not empty the folder the link leads to.
  RemoveTree(place / "linked_save");
  EXPECT_EQ(ReadBytes(outside / "precious"), "bytes");
}
