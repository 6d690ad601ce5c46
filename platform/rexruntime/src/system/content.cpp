/*
 * Keeps saved games and downloadable content as one folder per item, with a header file for each
 * in a parallel Headers tree. The paths come from the folders given to SetTitle, so that call has
 * to come before the others, and the list of packages used in place is read from those folders
 * only once. InstallContent builds a new folder under a working name and moves it into place at
 * the end. List gathers folders and listed packages, and Open finds them again by their full name
 * or by the shortened one from GameName.
 */
#include "system/content.h"

#include <windows.h>

#include <algorithm>
#include <fstream>
#include <set>

#include "files/files.h"
#include "files/folders.h"
#include "files/texts.h"
#include "formats/guest_path.h"
#include "rex/filesystem.h"
#include "rex/logging.h"
#include "system/save_folder.h"
#include "system/status.h"

namespace rex::system {
namespace {

// A header file: what the game gets to see of its content.
constexpr size_t kHeaderSize = 308;  // {u32 device, u32 type, u16 display name[128], char file name[42], 2 unused}
// The offsets follow from the layout: the name starts after two u32 at 8, 128 units of 2 bytes end
// at 264, and 264 + 42 + 2 gives the 308 bytes of the whole header.
constexpr size_t kDisplayName = 8;
constexpr size_t kDisplayNameUnits = 128;
constexpr size_t kFileName = 264;
constexpr size_t kFileNameSize = 42;

// Gives an empty name when the header is missing or ends before byte 264. List takes that as the
// sign to show the folder's name instead.
std::u16string ReadDisplayName(const std::filesystem::path& header_file) {
  const std::optional<std::string> header = ReadWholeFile(header_file);
  std::u16string name;
  if (!header || header->size() < kFileName) return name;
  for (size_t place = kDisplayName; place < kFileName; place += 2) {
    // Units are stored high byte first, so the bytes 00 41 give 0x0041, the letter A.
    const auto unit =
        static_cast<char16_t>(static_cast<uint8_t>((*header)[place]) << 8 | static_cast<uint8_t>((*header)[place + 1]));
    if (unit == 0) break;
    name += unit;
  }
  return name;
}

bool ExtractFile(const files::ContentPackage& package, const files::PackageFile& file,
                 const std::filesystem::path& to) {
  FILE* stream = filesystem::OpenFile(to, "wb");
  if (!stream) return false;
  std::vector<uint8_t> buffer(1 << 20);
  bool complete = true;
  // Read may deliver less than the buffer holds, so the offset moves on by what came. A count of
  // zero before the file's end is a failure, as the loop would otherwise never finish. An empty
  // file skips the loop and is still created.
  for (uint64_t offset = 0; complete && offset < file.size;) {
    const std::optional<size_t> count = package.Read(file, offset, buffer);
    complete = count && *count > 0 && std::fwrite(buffer.data(), 1, *count, stream) == *count;
    offset += count.value_or(0);
  }
  // The order matters: fclose runs even after a failed copy, so the stream is not leaked, and it
  // can itself fail while writing out buffered bytes. The flush is reached only for a complete
  // file.
  return std::fclose(stream) == 0 && complete && files::Flush(to);
}

bool Extract(const files::ContentPackage& package, const std::filesystem::path& folder) {
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  // Stops at the first entry that fails and leaves what was extracted so far; InstallContent
  // removes it. Below the top folder, directories are made only for folder entries.
  return std::ranges::all_of(package.files(), [&](const files::PackageFile& file) {
    std::filesystem::path to = folder;
    for (const std::string& name : file.path) to /= to_path(name);
    if (!file.is_folder) return ExtractFile(package, file, to);
    std::filesystem::create_directories(to, error);
    return !error;
  });
}

// Puts a folder in the place of another, which stays where that fails.
bool ReplaceFolder(const std::filesystem::path& folder, const std::filesystem::path& with,
                   const std::filesystem::path& aside) {
  std::error_code error;
  // Clears what an earlier run may have left under this name before the old folder is moved there.
  files::RemoveTree(aside);
  std::filesystem::create_directories(folder.parent_path(), error);
  const bool had_one = std::filesystem::exists(folder, error);
  // When this first move fails nothing has changed yet, so there is nothing to undo.
  if (had_one && !files::Move(folder, aside)) return false;
  const bool moved = files::Move(with, folder);
  // The old folder goes back to its place if the new one can't take it. It is deleted only after
  // the new one has arrived.
  if (!moved && had_one) files::Move(aside, folder);
  if (moved) files::RemoveTree(aside);
  return moved;
}

// The beginning of a name, and a number that tells it from others.
std::string NumberedName(const std::string& name, std::string_view number_of) {
  // This is 32-bit FNV-1a. It depends on the bytes alone, so the same input gives the same number
  // in each run, and a name that the game has kept still matches.
  uint32_t hash = 2166136261;
  for (const char letter : number_of) hash = (hash ^ static_cast<uint8_t>(letter)) * 16777619;
  // Nine bytes are kept free for "~" and eight hexadecimal digits, so a name has at most 33 + 9 =
  // 42 bytes. If byte 33 continues a UTF-8 letter, the cut moves back to where that letter begins.
  // For a shorter name the index is its size, where the string yields a zero byte and the loop
  // ends at once.
  size_t length = std::min(name.size(), kFileNameSize - 9);
  while ((name[length] & 0xC0) == 0x80) --length;  // not within a letter
  return fmt::format("{}~{:08X}", name.substr(0, length), hash);
}

}  // namespace

// A name of 42 bytes stays as it is, and one of 43 is cut and numbered. A shortened name fits, so
// passing it through again doesn't change it.
std::string GameName(const std::string& name) { return name.size() <= kFileNameSize ? name : NumberedName(name, name); }

void ContentStore::SetTitle(uint32_t title_id, DataFolders folders) {
  title_id_ = title_id;
  folders_ = std::move(folders);
}

std::filesystem::path ContentStore::TypeFolder(ContentType type) const {
  return type == ContentType::kSavedGame ? folders_.Saves() / "00000001" : folders_.Title() / "00000002";
}

// For downloaded content, the folder 00000002/name has its header at Headers/00000002/name.header.
// The full name is used here; only the field inside the header is shortened.
std::filesystem::path ContentStore::HeaderFile(const Content& content) const {
  const std::filesystem::path folder = TypeFolder(content.type);
  return folder.parent_path() / "Headers" / folder.filename() / to_path(content.name + ".header");
}

bool ContentStore::WriteHeader(const Content& content) const {
  std::string header(kHeaderSize, '\0');
  // The numbers are big-endian, so a small value sits in the last of its four bytes: index 3 for
  // the device and 7 for the type.
  header[3] = 1;  // the hard disk
  header[7] = static_cast<char>(content.type);
  // At most 127 units are copied. The last one fills bytes 260 and 261, and 262 and 263 stay zero
  // to end the name.
  for (size_t i = 0; i < std::min(content.display_name.size(), kDisplayNameUnits - 1); ++i) {
    header[kDisplayName + 2 * i] = static_cast<char>(content.display_name[i] >> 8);
    header[kDisplayName + 2 * i + 1] = static_cast<char>(content.display_name[i]);
  }
  // A name of 42 bytes fills the field without a zero of its own; the two unused bytes behind it
  // are zero.
  GameName(content.name).copy(&header[kFileName], kFileNameSize);
  return files::ReplaceWhole(HeaderFile(content), header);
}

// The result tells the cases apart: kFileCorrupt for a package that can't be read or has an
// unusable name, kInvalidParameter for another type of content, and kUnsuccessful when extracting,
// writing the header or replacing the folder fails.
uint32_t ContentStore::InstallContent(const std::filesystem::path& package_file) {
  std::string fault;
  const std::optional<files::ContentPackage> package = ReadPackage(package_file, &fault);
  const Content content{ContentType::kDownloaded, path_to_utf8(package_file.filename()),
                        package ? package->display_name() : std::u16string()};
  if (!package || !formats::IsFileName(content.name)) {
    log::Error("{} can't be installed: {}", path_to_utf8(package_file), package ? "its name can't be used" : fault);
    return kFileCorrupt;
  }
  if (package->content_type() != static_cast<uint32_t>(ContentType::kDownloaded)) {
    log::Error("{} can't be installed: it holds no downloadable content", path_to_utf8(package_file));
    return kInvalidParameter;
  }
  const std::filesystem::path folder = TypeFolder(content.type) / to_path(content.name);
  // Made beside the content, where nobody reads it before it is complete.
  const std::filesystem::path unfinished = folders_.Title() / to_path("Installing " + content.name);
  files::RemoveTree(unfinished);
  // Each step runs only if the one before it succeeded. Content that was installed before keeps
  // its folder until the new files and the header are written.
  if (Extract(*package, unfinished) && WriteHeader(content) &&
      ReplaceFolder(folder, unfinished, folders_.Title() / to_path("Replacing " + content.name))) {
    return kSuccess;
  }
  log::Error("{} can't be extracted to {}", path_to_utf8(package_file), path_to_utf8(folder));
  files::RemoveTree(unfinished);
  return kUnsuccessful;
}

// The list is read at the first call, and other threads wait until it is done. The vector doesn't
// change afterwards, so the returned reference can be used without a lock. Without a list file it
// is empty.
const std::vector<ContentStore::ListedPackage>& ContentStore::ListedPackages() {
  std::call_once(list_read_, [this] {
    std::set<std::string> names;
    const std::string list = ReadWholeFile(folders_.Title() / "content_packages.txt").value_or("");
    for (const std::string_view line : files::Lines(list)) {
      if (line.starts_with('#')) continue;
      ListedPackage package{to_path(line)};
      package.name = path_to_utf8(package.file.filename());
      // Packages in several folders may have one name, by which the game would find the first of them each time.
      const bool taken = !names.insert(files::ToLower(package.name)).second;
      // The number is made from the whole line, not the file name, so equal names in different
      // folders get different numbers. Of a/song and b/song, the first keeps "song" if no such
      // content is installed, and the second becomes "song~" with the hash of "b/song".
      if (taken || Exists({ContentType::kDownloaded, package.name, {}}))
        package.name = NumberedName(package.name, line);
      listed_.push_back(std::move(package));
    }
  });
  return listed_;
}

std::vector<Content> ContentStore::List(ContentType type) {
  std::vector<Content> list;
  std::error_code error;
  // Errors go to the error code instead of an exception, so a type folder that doesn't exist yet
  // gives an empty list.
  for (std::filesystem::directory_iterator entry(TypeFolder(type), error), end; !error && entry != end;
       entry.increment(error)) {
    if (!entry->is_directory(error)) continue;
    Content content{type, path_to_utf8(entry->path().filename()), {}};
    content.display_name = ReadDisplayName(HeaderFile(content));
    if (content.display_name.empty()) content.display_name = entry->path().filename().u16string();
    list.push_back(std::move(content));
  }
  if (type != ContentType::kDownloaded) return list;
  // Each call opens the listed packages anew for their display names. One that can't be read is
  // left out of the result but keeps its entry and its name in the list.
  for (const auto& [file, name] : ListedPackages()) {
    std::string fault;
    const std::optional<files::ContentPackage> package = ReadPackage(file, &fault);
    if (package) {
      list.push_back({type, name, package->display_name()});
    } else {
      log::Warn("the package {} is not used: {}", path_to_utf8(file), fault);
    }
  }
  std::string names;
  for (const Content& content : list) names += (names.empty() ? "" : ", ") + content.name;
  log::Info("downloadable content: {}", names.empty() ? "none" : names);
  return list;
}

bool ContentStore::Exists(const Content& content) const {
  std::error_code error;
  // The name becomes part of a path, so it is checked before it touches the file system.
  if (!formats::IsFileName(content.name)) return false;
  return std::filesystem::is_directory(TypeFolder(content.type) / to_path(content.name), error);
}

// Tries a folder of exactly this name first. For downloads it then compares shortened names, since
// the game knows long names only in that form and no folder may bear it.
std::shared_ptr<Volume> ContentStore::Open(const Content& content) {
  if (Exists(content)) {
    std::filesystem::path folder = TypeFolder(content.type) / to_path(content.name);
    if (content.type == ContentType::kSavedGame) return OpenSave(std::move(folder), false);
    return OpenFolder(std::move(folder));
  }
  if (content.type != ContentType::kDownloaded) return nullptr;
  std::error_code error;
  for (const auto& [file, name] : ListedPackages()) {
    if (GameName(name) == content.name) return OpenPackage(file);
  }
  // Reached when neither an exact folder nor a listed package fits. The short name of each entry
  // is computed again, so a folder with a 50-byte name is found by its 42-byte form.
  for (std::filesystem::directory_iterator entry(TypeFolder(content.type), error), end; !error && entry != end;
       entry.increment(error)) {
    if (GameName(path_to_utf8(entry->path().filename())) == content.name) return OpenFolder(entry->path());
  }
  return nullptr;
}

std::shared_ptr<Volume> ContentStore::CreateSave(const Content& content) {
  if (content.type != ContentType::kSavedGame || !formats::IsFileName(content.name)) return nullptr;
  std::filesystem::path folder = TypeFolder(content.type) / to_path(content.name);
  std::error_code error;
  // create_directories returns false for a folder that is already there, so success is judged by
  // the error code and by Exists, not by its result.
  if (WriteHeader(content)) std::filesystem::create_directories(folder, error);
  if (error || !Exists(content)) {
    log::Error("the saved game {} can't be written", path_to_utf8(folder));
    return nullptr;
  }
  return OpenSave(std::move(folder), true);
}

}  // namespace rex::system
