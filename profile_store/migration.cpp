/*
 * Copies an installation's saves, settings and achievements into a profile and leaves the
 * originals where they are. ScanInstallation lists what there is, MigrateInstallation brings it
 * over item by item, and a marker file in the installation, written after the last item, records
 * which profile has the data. Each folder is copied beside its place, checked, and moved in, with
 * the profile's differing files backed up before. A move that was cut short is settled first, both
 * before a migration and before a profile is handed out at startup.
 */
#include "profile_store/migration.h"

#include <windows.h>

#include <algorithm>
#include <ctime>

#include "files/toml_edit.h"
#include "profile_store/files.h"
#include "profile_store/history.h"

namespace profile_store {

namespace {

constexpr wchar_t kSavesFolder[] = L"B13EBABEBABEBABE";
constexpr wchar_t kMarkerFile[] = L"profile_migration.toml";
// Names for items on their way in and out. They lie beside the target, so the last step is a move
// within one folder, and neither passes IsTitleIdName.
constexpr wchar_t kImporting[] = L".importing ";
constexpr wchar_t kReplaced[] = L".replaced ";

// No other migration has this folder, not even one of the same second.
Path NewBackupFolder(const Path& backups, const Profile& profile) {
  const std::time_t now = std::time(nullptr);
  wchar_t stamp[32] = L"";
  if (const std::tm* local = std::localtime(&now)) std::wcsftime(stamp, std::size(stamp), L"%Y%m%d-%H%M%S", local);
  const Path name = backups / (stamp + (L" " + FromUtf8(profile.id)));
  std::error_code error;
  std::filesystem::create_directories(backups, error);
  Path folder = name;
  // create_directory gives false without an error when the folder exists, and only then is the
  // next number tried: "name", "name (2)", "name (3)". A real error ends the loop, and the copy
  // into the folder tries to make it again.
  for (int number = 2; !std::filesystem::create_directory(folder, error) && !error; ++number) {
    folder = name;
    folder += L" (" + std::to_wstring(number) + L")";
  }
  return folder;
}

Path SettingsPlace(const Path& installation_settings) {  // <title id>\profile\User goes to <title id>\profile
  return installation_settings.parent_path().parent_path().filename() / L"profile";
}

Path SavesPlace(const Path& installation_saves) { return Path(kSavesFolder) / installation_saves.filename(); }

Path Sibling(const Path& item, const wchar_t* prefix) {
  return item.parent_path() / (prefix + item.filename().native());
}

// An item is put in place by two moves, and the old one is removed behind them. When the program ended between the
// moves, the old item comes back, whole; when it ended later, the rest of it goes. False: it can't come back now.
bool SettleInterruptedMove(const Path& item) {
  const Path replaced = Sibling(item, kReplaced);
  if (!Exists(replaced)) return true;
  if (!Exists(item)) return files::Move(replaced, item);
  RemoveTree(replaced);
  return true;
}

// Looks in the two places where MigrateItem puts folders: the saves, whose names are title ids,
// and the "profile" folder within each title's folder. One item that can't be settled doesn't keep
// the others from it.
bool SettleInterruptedMoves(const Path& profile_folder) {
  bool settled = true;
  std::vector<FolderEntry> entries;
  ListFolder(profile_folder / kSavesFolder, entries);
  for (const FolderEntry& entry : entries) {
    const std::wstring name = entry.path.filename().native();
    if (name.starts_with(kReplaced)) {
      // The array's size counts the terminator, hence the 1: ten characters are cut, and
      // ".replaced 0000001F" gives "0000001F".
      settled &= SettleInterruptedMove(entry.path.parent_path() / name.substr(std::size(kReplaced) - 1));
    }
  }
  entries.clear();
  ListFolder(profile_folder, entries);
  for (const FolderEntry& entry : entries) {
    if (IsTitleIdName(entry.path.filename().native())) settled &= SettleInterruptedMove(entry.path / L"profile");
  }
  return settled;
}

// One migration into one profile.
class Migration {
 public:
  // The profile and the result are held by reference and must outlive this object.
  Migration(const Profile& profile, Conflict conflict, const Store& store, MigrationResult& result)
      : profile_(profile), conflict_(conflict), backups_(store.root / L"backups"), result_(result) {}

  // The copy is made and checked beside its place, so that the profile never holds half an item.
  bool MigrateItem(const Path& source, const Path& relative) {
    const Path target = profile_.folder / relative;
    const bool replaces = MayHaveFiles(target);
    // Keeping the profile's files counts as success, so the migration goes on to the next item and
    // can still write its marker.
    if (replaces && conflict_ == Conflict::KeepProfile) return true;
    const Path incoming = Sibling(target, kImporting);
    // What an attempt that was cut short has left would otherwise mix with the new copy.
    RemoveTree(incoming);
    const bool copied =
        CopyTree(source, incoming, result_.files, result_.error) && VerifyCopy(source, incoming, result_.error);
    // The order matters: the profile's item is touched only once the new copy is checked and the
    // old files are backed up.
    if (copied && (!replaces || BackUp(target, incoming, relative)) && PutInPlace(incoming, target)) return true;
    RemoveTree(incoming);
    return false;
  }

  // Needs neither the conflict choice nor a backup, because merging keeps the unlocks of both
  // sides.
  bool MergeAchievements(const Path& source) {
    const Path target = profile_.folder / L"achievements" / source.filename();
    if (!MergeUnlocked(target, source)) return Fail(target);
    ++result_.files;
    return true;
  }

 private:
  bool BackUp(const Path& target, const Path& incoming, const Path& relative) {
    // A difference is no failure here, so its text must not reach result_.error.
    std::string difference;
    // VerifyCopy asks only whether each of the profile's files is in the new copy unchanged. If
    // so, replacing loses nothing, even when the new copy has more files.
    if (VerifyCopy(target, incoming, difference)) return true;  // an earlier attempt has brought the same
    // Made at the first need and then shared by all items of this migration, each at its relative
    // path.
    if (backup_.empty()) backup_ = NewBackupFolder(backups_, profile_);
    const Path backup = backup_ / relative;
    int32_t backup_files = 0;
    if (CopyTree(target, backup, backup_files, result_.error) && VerifyCopy(target, backup, result_.error)) return true;
    RemoveTree(backup);  // the next attempt on a full disk would find it fuller
    return false;
  }

  bool PutInPlace(const Path& incoming, const Path& target) {
    const Path replaced = Sibling(target, kReplaced);
    // The name must be free for the move below. MigrateInstallation has settled interrupted moves
    // before, so what is still here is a remnant and not the only copy of an item.
    RemoveTree(replaced);
    // Asks for the folder itself, not for files in it: an empty folder needs no backup but still
    // has to make way.
    const bool had_target = Exists(target);
    if (had_target && !files::Move(target, replaced)) return Fail(target);
    if (!files::Move(incoming, target)) {
      Fail(target);
      // Should this move fail too, the old item stays under its .replaced name, and
      // SettleInterruptedMove brings it back next time.
      if (had_target) files::Move(replaced, target);
      return false;
    }
    if (had_target) RemoveTree(replaced);
    return true;
  }

  bool Fail(const Path& target) {
    result_.error = "write " + PathText(target);
    return false;
  }

  const Profile& profile_;
  const Conflict conflict_;
  const Path backups_;
  Path backup_;  // of this migration; empty until something needs one
  MigrationResult& result_;
};

}  // namespace

InstallationData ScanInstallation(const Path& user_data) {
  InstallationData data;
  if (user_data.empty()) return data;
  const auto titles = [](const Path& folder) {
    std::vector<FolderEntry> entries;
    ListFolder(folder, entries);
    // The stem is compared so that both folders and "<title id>.toml" pass; the loops below sort
    // out the extensions. The saves folder's own name has 16 characters and so is no title here.
    std::erase_if(entries, [](const FolderEntry& entry) { return !IsTitleIdName(entry.path.stem().native()); });
    return entries;
  };
  for (const FolderEntry& entry : titles(user_data / kSavesFolder)) {
    if (!entry.path.has_extension() && HasFiles(entry.path)) data.saves.push_back(entry.path);
  }
  for (const FolderEntry& entry : titles(user_data)) {
    const Path settings = entry.path / L"profile" / L"User";
    if (!entry.path.has_extension() && HasFiles(settings)) data.settings.push_back(settings);
  }
  for (const FolderEntry& entry : titles(user_data / L"achievements")) {
    if (entry.kind == FolderEntry::Kind::kFile && entry.path.extension() == L".toml") {
      data.achievements.push_back(entry.path);
    }
  }
  return data;
}

bool IsMigrated(const Path& user_data, const Store& store) {
  ReadResult read;
  const auto marker = ParseFile(user_data / kMarkerFile, read);
  if (!marker) return read != ReadResult::kMissing;  // or the game went back to saves that were left behind long ago
  // A marker that names a profile in neither list doesn't count: the installation's data is then
  // treated as not migrated and can be brought over again.
  const std::string id = ReadText(*marker, "profile");
  return std::ranges::find(store.profiles, id, &Profile::id) != store.profiles.end() ||
         std::ranges::find(store.left_out, id, &LeftOut::id) != store.left_out.end();  // there, and not readable now
}

bool HasOwnSaves(const Path& user_data, const Store& store) {
  // The marker is asked first, which saves the search through the folders once the data has been
  // moved.
  return !IsMigrated(user_data, store) && !ScanInstallation(user_data).empty();
}

// Tells whether a migration would meet files that the profile already has. The projections map
// each source to the place that MigrateInstallation would give it. Achievements are left out, as
// they are merged and not replaced.
bool ProfileHasInstallationData(const Profile& profile, const InstallationData& data) {
  const auto present = [&profile](const Path& relative) { return MayHaveFiles(profile.folder / relative); };
  return std::ranges::any_of(data.saves, present, SavesPlace) ||
         std::ranges::any_of(data.settings, present, SettingsPlace);
}

MigrationResult MigrateInstallation(const Path& user_data, const InstallationData& data, const Profile& profile,
                                    Conflict conflict, const Store& store, std::string_view note) {
  MigrationResult result;
  if (store.newer) {
    result.error = "the profiles were saved by a newer launcher";
    return result;
  }
  if (store.locked) {
    result.error = "write " + PathText(store.root / L"store.toml");
    return result;
  }
  // Has to come before the first item, since PutInPlace deletes what it finds under a .replaced
  // name.
  if (!SettleInterruptedMoves(profile.folder)) {
    result.error = "write " + PathText(profile.folder);
    return result;
  }
  Migration migration(profile, conflict, store, result);
  // Stops at the first item that fails, with its reason in result.error. Items already in place
  // stay there; when a later attempt replaces them, BackUp finds them the same and makes no second
  // backup.
  const bool moved =
      std::ranges::all_of(data.saves,
                          [&](const Path& item) { return migration.MigrateItem(item, SavesPlace(item)); }) &&
      std::ranges::all_of(data.settings,
                          [&](const Path& item) { return migration.MigrateItem(item, SettingsPlace(item)); }) &&
      std::ranges::all_of(data.achievements, [&](const Path& item) { return migration.MergeAchievements(item); });
  if (!moved) return result;

  const Path marker = user_data / kMarkerFile;
  // Written only after every item has succeeded. Until then IsMigrated finds no new marker, and
  // the whole migration can be repeated from the untouched originals.
  if (!WriteTomlFile(
          marker,
          "# This installation's saves, settings and achievements were copied into a profile of the launchers\n"
          "# (Halvenor's profile_store.h); the game uses that profile's now. They stay here as they were.\n"
          "profile = " +
              TomlString(profile.id) + "\nfolder = " + TomlString(PathText(profile.folder)) +
              "\ndate = " + std::to_string(std::time(nullptr)) + "\nfiles = " + std::to_string(result.files) + "\n")) {
    result.error = "write " + PathText(marker);
    return result;
  }
  // The first three bytes mark the text as UTF-8 for editors. The note is a courtesy: if it can't
  // be written, the migration has still succeeded.
  if (!note.empty()) WriteFileAtomically(user_data / L"SAVES MOVED.txt", "\xEF\xBB\xBF" + std::string(note));
  result.ok = true;
  return result;
}

// Points the marker at another profile when the one it names is leaving. True also when there is
// nothing to hand on, because the marker is missing, damaged or names another profile. False when
// it can't be read now, no other profile exists, or the new text can't be written.
bool HandMigrationOn(const Path& user_data, const Store& store, std::string_view leaving_profile) {
  const Path marker = user_data / kMarkerFile;
  std::string text;
  const ReadResult read = files::ReadWhole(marker, text);
  const auto table = files::ParseToml(text);
  if (read != ReadResult::kRead || !table || ReadText(*table, "profile") != leaving_profile) {
    return read != ReadResult::kUnreadable;
  }
  const auto stays =
      std::ranges::find_if(store.profiles, [&](const Profile& profile) { return profile.id != leaving_profile; });
  if (stays == store.profiles.end()) return false;
  // Both values are changed in memory and written at once, so the marker can't name one profile
  // and the folder of another.
  text = files::SetTomlValue(text, "profile", TomlString(stays->id));
  return WriteTomlFile(marker, files::SetTomlValue(text, "folder", TomlString(PathText(stays->folder))));
}

std::optional<StartupProfile> FindStartupProfile(const Path& user_data, std::string* why_none) {
  Store store = Load();
  const Profile* current = store.Current();
  // Adds the reasons of the profiles that were left out, since one of them may be the profile that
  // the player misses.
  const auto none = [&](std::string why) {
    for (const LeftOut& profile : store.left_out) why += "; a profile is not used: " + profile.reason;
    if (why_none) *why_none = std::move(why);
    return std::nullopt;
  };
  // Comes before the other tests: a guessed profile could be the wrong one, and the game would
  // then save into it.
  if (store.guessed) return none("it can't be read whose turn it is");
  if (!current) return none("no profiles in " + PathText(store.root));
  if (HasOwnSaves(user_data, store)) return none("this installation has saves that were not moved into a profile");
  // Stands last because it is the only test that may move or remove files, and it should do so
  // only for a profile that is otherwise ready for use.
  if (!SettleInterruptedMoves(current->folder)) return none("the profile's saves can't be put back now");
  return StartupProfile{current->folder, current->name, store.gone};
}

}  // namespace profile_store
