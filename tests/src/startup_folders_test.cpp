/*
 * Checks how startup picks the folders for user data and cache, how paths are made comparable, and
 * which profile is set. The tests steer the code through global flags and read the outcome from
 * the paths they passed in or from the flags themselves. The first test works beside the test
 * program itself, so it has to leave that place as it found it.
 */
#include "src/startup_folders.h"

#include "rex/filesystem.h"
#include "rex/flag.h"
#include "tests/profile_store/store_fixture.h"

namespace {

const std::filesystem::path kProgramFolder = rex::filesystem::GetExecutableFolder();

}  // namespace

TEST(StartupFolders, LieBesideTheProgramUnlessAFlagNamesOthers) {
  using Paths = std::pair<std::filesystem::path, std::filesystem::path>;
  // Sets both flags on every call, so no case inherits the one before it. The paths start with
  // recognizable values: one that comes back as "documents" was left alone.
  const auto apply = [](const std::string& user_data_flag, const std::string& cache_flag) {
    FLAGS_user_data_root_storage_() = user_data_flag;
    FLAGS_cache_root_storage_() = cache_flag;
    Paths paths{"documents", "documents/cache"};
    quor::ApplyPortableUserData(paths.first, paths.second);
    return paths;
  };
  EXPECT_EQ(apply("D:\\x", ""), (Paths{"documents", "documents/cache"}));
  // Must come before the first call with both flags empty, as that one makes the folder.
  EXPECT_FALSE(std::filesystem::exists(kProgramFolder / "userdata"));
  EXPECT_EQ(apply("", ""), (Paths{kProgramFolder / "userdata", kProgramFolder / "userdata/cache"}));
  EXPECT_EQ(apply("", "D:\\cache"), (Paths{kProgramFolder / "userdata", "documents/cache"}));
  EXPECT_TRUE(std::filesystem::is_empty(kProgramFolder / "userdata"));
  // Removes an empty folder only, and lets the check for its absence hold in the next run.
  std::filesystem::remove(kProgramFolder / "userdata");
}

TEST(StartupFolders, AreComparedWithoutTheirWriting) {
  std::error_code error;
  const std::wstring root = quor::ComparablePath("C:\\Source Tree", error);
  EXPECT_TRUE(quor::ComparablePath("c:/source tree/Build\\..\\BIN", error).starts_with(root));
  // This name begins with all the letters of the root, so the root's comparable form has to end in
  // something more, such as a separator, for the two to differ.
  EXPECT_FALSE(quor::ComparablePath("C:\\Source Tree 2", error).starts_with(root));
}

class StartupProfile : public StoreTest {};

TEST_F(StartupProfile, IsTheCurrentOneUnlessTheCommandLineNamesAnother) {
  const profile_store::Profile profile = MakeProfile("Kim");
  FLAGS_profile_root_storage_() = "D:\\mine";
  quor::ApplyProfileRoot(folder / "userdata");
  EXPECT_EQ(FLAGS_profile_root_storage_(), "D:\\mine");
  EXPECT_EQ(FLAGS_profile_name_storage_(), "");

  FLAGS_profile_root_storage_() = "";
  quor::ApplyProfileRoot(folder / "userdata");
  // The file holds an empty root and another name, yet the values set before it is loaded must
  // remain.
  WriteBytes(folder / "quor.toml", "profile_root = ''\nprofile_name = 'Lee'\n");  // read when the log has named Kim
  rex::cvar::LoadConfig(folder / "quor.toml");
  EXPECT_EQ(FLAGS_profile_root_storage_(), rex::path_to_utf8(profile.folder));
  EXPECT_EQ(FLAGS_profile_name_storage_(), "Kim");
}
