/*
 * Chooses the folders of the game's files, user data and cache, and the player's profile, from the
 * flags and from what lies on the disk. A folder named by a flag wins over what is found here.
 * File system errors in the helpers are taken as "not there" or "not writable" instead of being
 * thrown.
 */
#include "src/startup_folders.h"

#include <algorithm>
#include <cstdio>
#include <cwctype>

#include "profile_store/migration.h"
#include "rex/filesystem.h"
#include "rex/flag.h"

namespace quor {
namespace {

bool HoldsGame(const std::filesystem::path& folder) {
  std::error_code error;
  return std::filesystem::exists(folder / "default.xex", error);
}

bool CanWriteIn(const std::filesystem::path& folder) {
  std::error_code error;
  // The result is not looked at, since opening the probe file decides. The folder stays behind
  // even if that fails.
  std::filesystem::create_directories(folder, error);
  const std::filesystem::path probe = folder / ".write_test";
  FILE* file = rex::filesystem::OpenFile(probe, "wb");
  if (!file) return false;
  std::fclose(file);
  std::filesystem::remove(probe, error);
  return true;
}

}  // namespace

std::wstring ComparablePath(const std::filesystem::path& path, std::error_code& error) {
  // An error yields an empty path, which ends as "/" alone.
  std::wstring text = std::filesystem::weakly_canonical(path, error).wstring();
  for (wchar_t& letter : text) letter = letter == L'\\' ? L'/' : static_cast<wchar_t>(std::towlower(letter));
  // The closing slash keeps "c:/quor2/" from passing as a folder inside "c:/quor/".
  if (!text.ends_with(L'/')) text += L'/';
  return text;
}

std::filesystem::path DefaultGameDataRoot() {
  const std::filesystem::path program = rex::filesystem::GetExecutableFolder();
  const std::filesystem::path beside_program = program / "assets";
  if (HoldsGame(beside_program)) return beside_program;
#ifdef QUOR_SOURCE_ROOT
  const std::filesystem::path source_root = rex::to_path(QUOR_SOURCE_ROOT);
  std::error_code error;
  const std::wstring root = ComparablePath(source_root, error);
  // A root of one character is the "/" of a failed or empty path and says nothing about where the
  // program lies.
  if (root.size() >= 2 && ComparablePath(program, error).starts_with(root) && HoldsGame(source_root / "assets")) {
    return source_root / "assets";
  }
#endif
  // Returned although no game was found there, so that the caller still has a folder to check and
  // to name.
  return beside_program;
}

void ApplyPortableUserData(std::filesystem::path& user_data, std::filesystem::path& cache) {
  // A user data folder given by flag leaves the cache where it is, too.
  if (!rex::cvar::Query<std::string>("user_data_root").empty()) return;
  const std::filesystem::path folder = rex::filesystem::GetExecutableFolder() / "userdata";
  if (!CanWriteIn(folder)) return;
  user_data = folder;
  if (rex::cvar::Query<std::string>("cache_root").empty()) cache = folder / "cache";
}

std::string ApplyProfileRoot(const std::filesystem::path& user_data) {
  if (!FLAGS_profile_root_storage_().empty()) return "as the command line says, " + FLAGS_profile_root_storage_();
  std::string why_none;
  const auto profile = profile_store::FindStartupProfile(user_data, &why_none);
  if (!profile) return "no profile (" + why_none + ")";
  // The configuration files are read later and must not replace these.
  rex::cvar::SetFlagByName("profile_root", rex::path_to_utf8(profile->folder));
  // A name given by flag is kept, even though the folder comes from the profile that was found.
  if (FLAGS_profile_name_storage_().empty()) rex::cvar::SetFlagByName("profile_name", profile->name);
  const std::string gone =
      profile->instead_of.empty() ? "" : " (" + profile->instead_of + ", whose turn it was, is gone)";
  return profile->name + ", " + rex::path_to_utf8(profile->folder) + gone;
}

}  // namespace quor
