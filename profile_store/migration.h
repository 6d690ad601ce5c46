// Moves an installation's own saves into a profile, once, and finds the profile that the game starts with. The
// installation's files stay where they are.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "profile_store/store.h"

namespace profile_store {

struct InstallationData {
  std::vector<Path> saves;         // <user data>\B13EBABEBABEBABE\<title id>
  std::vector<Path> settings;      // <user data>\<title id>\profile\User
  std::vector<Path> achievements;  // <user data>\achievements\<title id>.toml
  bool empty() const { return saves.empty() && settings.empty() && achievements.empty(); }
};

enum class Conflict : int32_t {  // which side to keep where both have a folder
  KeepInstallation = 0,          // the profile's goes to the store's backups
  KeepProfile = 1,
};

struct MigrationResult {
  bool ok = false;
  int32_t files = 0;
  std::string error;  // of the first failure
};

InstallationData ScanInstallation(const Path& user_data);
bool IsMigrated(const Path& user_data, const Store& store);
// That were not moved into a profile: the game uses them, and nobody's profile.
bool HasOwnSaves(const Path& user_data, const Store& store);
bool ProfileHasInstallationData(const Profile& profile, const InstallationData& data);
// `note`: a text for the player, left beside the old saves; empty: none.
MigrationResult MigrateInstallation(const Path& user_data, const InstallationData& data, const Profile& profile,
                                    Conflict conflict, const Store& store, std::string_view note);

// Before a profile is deleted: an installation that was moved into it counts as moved into another one. Otherwise the
// players who stay would find themselves with its old saves.
bool HandMigrationOn(const Path& user_data, const Store& store, std::string_view leaving_profile);

struct StartupProfile {
  Path folder;
  std::string name;
  std::string instead_of;  // a profile that no longer exists, by its id
};

// The current profile, unless the installation holds saves of its own that were not moved yet. This also writes: it
// finishes a migration that ended while it put a folder in its place, so that the game finds whole saves. `why_none` is
// for the log.
std::optional<StartupProfile> FindStartupProfile(const Path& user_data, std::string* why_none = nullptr);

}  // namespace profile_store
