// A store of the test's own.
#pragma once

#include <gtest/gtest.h>
#include <windows.h>

#include "profile_store/files.h"
#include "profile_store/store.h"
#include "tests/support/temporary_folder.h"

class StoreTest : public testing::Test {
 protected:
  // Load finds the store through this variable. It belongs to the process, so it is set again
  // before each test.
  void SetUp() override { SetEnvironmentVariableW(L"WEXMOTH_RECOMPS_DIR", root.c_str()); }

  profile_store::Profile MakeProfile(const std::string& name) {
    profile_store::Store store = profile_store::Load();
    const profile_store::Profile* profile = store.CreateProfile(name, "fox", 0, "1.0");
    // Not an ASSERT, which can't be used in a function that returns a value. The profile is
    // returned as a copy, since the store it came from ends here.
    EXPECT_NE(profile, nullptr);
    return profile ? *profile : profile_store::Profile();
  }

  TemporaryFolder folder;
  const std::filesystem::path root = folder / "store";
};

// Holds a file as a backup program does: nobody else can open it.
class LockedFile {
 public:
  // The file must exist already. A share mode of 0 makes other attempts to open it fail until the
  // destructor closes the handle.
  explicit LockedFile(const std::filesystem::path& file)
      : handle_(CreateFileW(file.c_str(), GENERIC_READ, 0, nullptr, OPEN_EXISTING, 0, nullptr)) {
    EXPECT_NE(handle_, INVALID_HANDLE_VALUE);
  }
  ~LockedFile() { CloseHandle(handle_); }

 private:
  HANDLE handle_;
};
