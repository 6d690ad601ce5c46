/*
 * Turns the shared profiles folder into a Store snapshot and writes changes back to it. Load
 * repeats LoadAtOnce, which reads store.toml first, then the profile.toml of each folder under
 * profiles, and last settles whose turn it is. Files that another program has open are collected
 * in `held` on the way; they decide whether Load waits and whether the snapshot becomes `locked`.
 * The operations that write here refuse while `newer` or `locked` is set, so that a file that was
 * not understood or not read is not replaced from an incomplete snapshot.
 */
#include "profile_store/store.h"

#include <windows.h>

#include <knownfolders.h>
#include <shellapi.h>
#include <shlobj.h>

#include <algorithm>
#include <ctime>
#include <random>
#include <stdexcept>

#include "files/toml_edit.h"
#include "profile_store/files.h"

namespace profile_store {

namespace {

constexpr int64_t kSchema = 1;
constexpr size_t kMostShowcase = 3;
constexpr size_t kMostNameCharacters = 15;

// Reads one file and adds it to `held` when the reason for a failure is one that passes by itself.
ReadResult ReadAtOnce(const Path& file, std::string& text, std::vector<Path>& held) {
  const ReadResult read = IsHeld(file) ? ReadResult::kUnreadable : files::ReadWhole(file, text);
  // Taken before another call can overwrite it. It counts only together with kUnreadable, since a
  // read that worked may leave an old code behind.
  const DWORD why = GetLastError();
  // These two end when the other program closes the file. Other reasons, such as denied access,
  // stay out of `held`, so Load does not wait for them.
  const bool will_be_readable = why == ERROR_SHARING_VIOLATION || why == ERROR_LOCK_VIOLATION;
  if (read == ReadResult::kUnreadable && will_be_readable) held.push_back(file);
  return read;
}

// The folder is left out when it holds no readable profile, or has a name that no id can be made of. No reason: it is
// no profile at all.
std::optional<Profile> ReadProfile(const Path& folder, std::string& reason, std::vector<Path>& held) {
  const Path file = folder / L"profile.toml";
  std::string text;
  const ReadResult read = ReadAtOnce(file, text, held);
  // `reason` stays empty here, which keeps a folder without a profile.toml out of `left_out`.
  if (read == ReadResult::kMissing) return std::nullopt;
  // `held` is shared by the files of one load, so only its last entry tells whether this read has
  // just added one.
  const bool is_held = !held.empty() && held.back() == file;
  files::TomlError error{0, is_held ? "another program holds it" : "it can't be read"};
  const auto table = read == ReadResult::kRead ? files::ParseToml(text, &error) : std::nullopt;
  if (!table) {
    reason = PathText(file) + (error.line ? ", line " + std::to_string(error.line) : "") + ": " + error.what;
    return std::nullopt;
  }
  Profile profile;
  try {
    profile.id = ToUtf8(folder.filename().native());
  } catch (const std::range_error&) {
    // ToUtf8 throws for a name that is not valid UTF-16. An id made from it anyway would not lead
    // back to the folder.
    return std::nullopt;
  }
  profile.name = ReadText(*table, "name");
  profile.motto = ReadText(*table, "motto");
  profile.avatar = ReadText(*table, "avatar", "fox");
  profile.color = static_cast<int32_t>(ReadInteger(*table, "color"));
  profile.created = ReadInteger(*table, "created");
  profile.last_used = ReadInteger(*table, "last_used");
  if (const toml::array* showcase = (*table)["showcase"].as_array()) {
    for (const toml::node& entry : *showcase) {
      // Entries of another type take no place: ["a", 5, "b", "c", "d"] gives a, b and c.
      if (entry.is_string() && profile.showcase.size() < kMostShowcase) {
        profile.showcase.push_back(entry.as_string()->get());
      }
    }
  }
  profile.folder = folder;
  return profile;
}

// The id becomes a folder name of 16 upper-case hexadecimal digits, so the buffer needs 17
// characters. A name that is taken is drawn again.
std::string NewProfileId(const Path& profiles) {
  std::random_device random;
  // random_device gives 32 bits a call, so two calls fill the 64-bit seed. The time is mixed in on
  // top.
  const uint64_t seed = (static_cast<uint64_t>(random()) << 32 | random()) ^ static_cast<uint64_t>(std::time(nullptr));
  std::mt19937_64 generator(seed);
  char id[17];
  do {
    std::snprintf(id, sizeof id, "%016llX", static_cast<unsigned long long>(generator()));
  } while (Exists(profiles / id));
  return id;
}

// Where there is no bin to take the folder, Windows asks before it deletes for good.
bool MoveToRecycleBin(const Path& folder) {
  std::wstring from = std::filesystem::absolute(folder).native();
  // pFrom is a list of paths that ends with an empty one: this null ends the path, and the one
  // behind c_str() ends the list.
  from.push_back(L'\0');
  SHFILEOPSTRUCTW operation{};
  operation.wFunc = FO_DELETE;
  operation.pFrom = from.c_str();
  operation.fFlags = FOF_SILENT | FOF_NOCONFIRMATION | FOF_ALLOWUNDO | FOF_NOERRORUI | FOF_WANTNUKEWARNING;
  // The call can return 0 although the player answered no, so the abort flag is checked too.
  return SHFileOperationW(&operation) == 0 && !operation.fAnyOperationsAborted;
}

}  // namespace

Path RootFolder() {
  const DWORD size = GetEnvironmentVariableW(L"WEXMOTH_RECOMPS_DIR", nullptr, 0);
  // The size includes the terminating null: 0 means not set, 1 means set but empty, and both fall
  // through to the roaming folder.
  if (size > 1) {
    std::wstring value(size, L'\0');
    // The second call returns the length without the null, so the resize drops it: for D:\P the
    // size is 5 and the length 4.
    value.resize(GetEnvironmentVariableW(L"WEXMOTH_RECOMPS_DIR", value.data(), size));
    return value;
  }
  wchar_t* roaming = nullptr;
  const HRESULT result = SHGetKnownFolderPath(FOLDERID_RoamingAppData, KF_FLAG_DONT_VERIFY, nullptr, &roaming);
  Path root = SUCCEEDED(result) ? Path(roaming) / L"Wexmoth Recomps" : Path();
  // Needed after a failure too; a null pointer does no harm here.
  CoTaskMemFree(roaming);
  return root;
}

namespace {

// One pass without waiting. Without a root it returns an empty store, which Writable() refuses to
// write.
Store LoadAtOnce() {
  Store store;
  store.root = RootFolder();
  if (store.root.empty()) return store;
  std::string text;
  const ReadResult read = ReadAtOnce(store.root / L"store.toml", text, store.held);
  if (const auto table = read == ReadResult::kRead ? files::ParseToml(text) : std::nullopt) {
    store.loaded = true;
    // A file without a schema counts as the present one, so it stays writable.
    store.newer = ReadInteger(*table, "schema", kSchema) > kSchema;
    store.current = ReadText(*table, "current");
    store.writer = ReadText(*table, "writer");
  }

  std::vector<FolderEntry> entries;
  ListFolder(store.root / L"profiles", entries);
  for (const FolderEntry& entry : entries) {
    if (entry.kind != FolderEntry::Kind::kFolder) continue;
    std::string reason;
    if (auto profile = ReadProfile(entry.path, reason, store.held)) {
      store.profiles.push_back(std::move(*profile));
    } else if (!reason.empty()) {
      store.left_out.push_back({PathText(entry.path.filename()), std::move(reason)});
    }
  }
  std::ranges::sort(store.profiles, {}, &Profile::created);
  // Must come before `current` is replaced below, because then Current() would find a profile. A
  // held file does not lock the store while the current profile could be read.
  store.locked = !store.held.empty() && !store.Current();
  if (!store.profiles.empty() && !store.Current()) {
    // If store.toml names A and A's folder is gone, the turn is known: `gone` becomes A and the
    // oldest profile takes over. If A is there but its file can't be used, A is not gone: with B
    // readable, 1 + 1 > 1 makes it a guess, and Current() gives null. With a single profile and an
    // unreadable store.toml, 1 > 1 is false, so that profile simply plays.
    const bool left_out = std::ranges::find(store.left_out, store.current, &LeftOut::id) != store.left_out.end();
    const bool turn_is_known = store.loaded ? !left_out : read == ReadResult::kMissing;
    store.guessed = !turn_is_known && store.profiles.size() + store.left_out.size() > 1;
    if (turn_is_known) store.gone = store.current;
    store.current = store.profiles.front().id;
  }
  return store;
}

}  // namespace

Store Load(const std::vector<Path>& held) {
  constexpr DWORD kPatience = 2000, kPause = 20;  // ms
  const ULONGLONG start = GetTickCount64();
  const auto was_held = [&](const Path& file) { return std::ranges::find(held, file) != held.end(); };
  Store store = LoadAtOnce();
  // An empty `held` ends the loop at once. After two seconds the last snapshot is returned as it
  // is, and its `held` can be passed to the next Load so that this one does not wait for the same
  // files again.
  while (!std::ranges::all_of(store.held, was_held) && GetTickCount64() - start < kPatience) {
    Sleep(kPause);
    // Everything is read anew, because one file that becomes readable can change `current`,
    // `locked` and `guessed`.
    store = LoadAtOnce();
  }
  return store;
}

Profile* Store::Find(std::string_view id) {
  const auto found = std::ranges::find(profiles, id, &Profile::id);
  return found == profiles.end() ? nullptr : &*found;
}

// Writes the whole file anew from `current` and `writer_text`; the member `writer` is not used.
// The check for `newer` keeps schema 1 from replacing a later one.
bool Store::Save(std::string_view writer_text) const {
  if (!Writable()) return false;
  return WriteTomlFile(root / L"store.toml",
                       "# The players' profiles of the recompilations' launchers (Halvenor's profile_store.h).\n"
                       "schema = " +
                           std::to_string(kSchema) + "\ncurrent = " + TomlString(current) +
                           "\nwriter = " + TomlString(writer_text) + "\n");
}

bool Store::SaveProfile(const Profile& profile) const {
  // The folder is not created here, otherwise saving an old snapshot would bring a deleted profile
  // back.
  if (newer || locked || profile.folder.empty() || !Exists(profile.folder)) return false;
  std::string showcase;
  for (size_t index = 0; index < std::min(profile.showcase.size(), kMostShowcase); ++index) {
    showcase += (index ? ", " : "") + TomlString(profile.showcase[index]);
  }
  return WriteTomlFile(profile.folder / L"profile.toml",
                       "name = " + TomlString(profile.name) + "\nmotto = " + TomlString(profile.motto) +
                           "\navatar = " + TomlString(profile.avatar) + "\ncolor = " + std::to_string(profile.color) +
                           "\ncreated = " + std::to_string(profile.created) +
                           "\nlast_used = " + std::to_string(profile.last_used) + "\nshowcase = [" + showcase + "]\n");
}

// Changes one key in the file as it is now. SaveProfile would write this snapshot's name, motto
// and showcase over what another launcher has saved since. `last_used` in memory changes even when
// the file can't be written.
bool Store::MarkUsed(Profile& profile) const {
  if (newer || locked || profile.folder.empty()) return false;
  profile.last_used = std::time(nullptr);
  const Path file = profile.folder / L"profile.toml";
  std::string text;
  // A file that is gone or does not parse is left as it is.
  if (files::ReadWhole(file, text) != ReadResult::kRead || !files::ParseToml(text)) return false;
  return WriteTomlFile(file, files::SetTomlValue(text, "last_used", std::to_string(profile.last_used)));
}

Profile* Store::CreateProfile(std::string_view name, std::string_view avatar, int32_t color,
                              std::string_view writer_text) {
  if (!Writable()) return nullptr;
  Profile profile;
  profile.id = NewProfileId(root / L"profiles");
  // Trimmed first, so that spaces in front do not use up the 15 characters.
  profile.name = Utf8Prefix(Trim(name), kMostNameCharacters);
  profile.avatar = avatar;
  profile.color = color;
  profile.created = profile.last_used = std::time(nullptr);
  profile.folder = root / L"profiles" / FromUtf8(profile.id);
  // The error needs no check of its own: without the folder, SaveProfile fails below.
  std::error_code ignored;
  std::filesystem::create_directories(profile.folder, ignored);
  // Save writes the member `current`, so it has to change first and is put back on failure. The
  // profile is written before store.toml, which therefore does not name a profile without a file.
  const std::string earlier = std::exchange(current, profile.id);
  if (!SaveProfile(profile) || !Save(writer_text)) {
    RemoveTree(profile.folder);
    current = earlier;
    return nullptr;
  }
  loaded = true;
  // store.toml now names the current profile. Were the flag still set, Current() would go on
  // returning null.
  guessed = false;
  // The newest goes last, which keeps the list oldest first. Growing the list can move it, so
  // pointers from Find and Current end here.
  profiles.push_back(std::move(profile));
  return &profiles.back();
}

bool Store::DeleteProfile(std::string_view id, std::string_view writer_text) {
  const Profile* profile = Find(id);
  // The bin comes last, so nothing is moved when one of the other conditions fails.
  if (!Writable() || profiles.size() < 2 || !profile || !MoveToRecycleBin(profile->folder)) return false;
  // Asked before the erase, after which `profile` points at another element or past the end.
  const bool was_current = profile->id == current;
  profiles.erase(profiles.begin() + (profile - profiles.data()));
  // The turn goes to the one who played last among those who stay; the check for two profiles
  // guarantees that there is one.
  if (was_current) current = std::ranges::max_element(profiles, {}, &Profile::last_used)->id;
  // False can also mean that the folder is already in the bin and only store.toml was not written.
  return Save(writer_text);
}

}  // namespace profile_store
