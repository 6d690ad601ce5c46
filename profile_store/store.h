// The players' profiles, in one folder that several games and their launchers share.
//
// A Store is a snapshot of that folder, used by one thread at a time: Load makes it, its owner changes it in place and
// writes it with the operations below.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace profile_store {

using Path = std::filesystem::path;

struct Profile {
  std::string id;  // the folder's name
  std::string name;
  std::string motto;
  std::string avatar;
  int32_t color = 0;
  int64_t created = 0;  // seconds since 1970 UTC
  int64_t last_used = 0;
  std::vector<std::string> showcase;  // three at most
  Path folder;
};

struct RegisteredGame {
  uint32_t title_id = 0;
  std::string name;
  uint32_t accent = 0;
  std::string icon;  // SVG elements
  Path icon_file;    // read only: the picture, when there is one
  Path launcher;
  std::string version;
  int64_t seen = 0;  // seconds since 1970 UTC
  Path folder;       // read only
};

struct LeftOut {
  std::string id;
  std::string reason;  // with the file's path, for the log
};

struct Store {
  Path root;  // empty: there is none, and nothing can be written
  bool loaded = false;
  bool newer = false;    // written by a newer version: read only
  bool locked = false;   // who plays is in a file that can't be read now: read only, since it would be written anew
  bool guessed = false;  // Load could not read whose turn it is: `current` is the oldest profile of several
  std::string current;
  std::string gone;  // whose turn it was, when that profile no longer exists: `current` is the oldest
  std::string writer;
  std::vector<Profile> profiles;  // oldest first
  std::vector<LeftOut> left_out;  // profiles whose file can't be used now
  std::vector<Path> held;         // files that another program held: another Load may read them

  bool Writable() const { return !newer && !locked && !root.empty(); }

  // References into `profiles`, valid until the list changes.
  Profile* Current() { return guessed ? nullptr : Find(current); }  // null too while it isn't known whose turn it is
  Profile* Find(std::string_view id);

  bool Save(std::string_view writer_text) const;
  bool SaveProfile(const Profile& profile) const;  // not when another launcher has deleted it
  // Notes that the profile plays now. What another launcher has changed stays, also that the profile is gone.
  bool MarkUsed(Profile& profile) const;
  // The new profile becomes the current one. Null when it could not be written.
  Profile* CreateProfile(std::string_view name, std::string_view avatar, int32_t color, std::string_view writer_text);
  // Into the Recycle Bin; the last profile stays.
  bool DeleteProfile(std::string_view id, std::string_view writer_text);

  bool RegisterGame(const RegisteredGame& game) const;
  bool SaveGameIcon(uint32_t title_id, std::string_view png) const;
  // Copies the achievements list and icons that the game has written into `source`, when they are newer.
  bool PublishAchievementsInfo(uint32_t title_id, const Path& source) const;
};

Path RootFolder();
// Waits two seconds for files that another program holds, but not for those that were `held` before.
Store Load(const std::vector<Path>& held = {});

std::vector<RegisteredGame> ReadGames(const Path& root);
Path GameAchievementsFolder(const Path& root, uint32_t title_id);
std::wstring TitleIdName(uint32_t title_id);  // eight upper-case hexadecimal digits
bool IsTitleIdName(std::wstring_view name);   // in either case

}  // namespace profile_store
