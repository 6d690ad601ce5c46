/*
 * Makes a folder with links by running the ln and rm of the machine underneath through drive Z:.
 * Their effect can come after RunProcess has returned, so Link and the destructor both wait until
 * the file system shows it.
 */
#include "tests/support/linked_folder.h"

#include <algorithm>

#include "tests/support/eventually.h"
#include "tests/support/process.h"
#include "tests/support/temporary_folder.h"

namespace {

// Cuts off the drive, so Z:\home\a becomes "/home/a". This fits only paths on the drive that shows
// the machine's root.
std::wstring UnixPath(const std::filesystem::path& path) {
  std::wstring text = path.native().substr(2);
  std::ranges::replace(text, L'\\', L'/');
  return L'"' + text + L'"';
}

}  // namespace

// The temporary folder only lends its unique name and is gone again after this line.
LinkedFolder::LinkedFolder() : path_(std::filesystem::current_path() / TemporaryFolder().path().filename()) {
  std::filesystem::create_directories(path_);
}

// A program of the machine underneath goes on after its start has returned.
LinkedFolder::~LinkedFolder() {
  RunProcess(L"Z:\\bin\\rm", L"-rf " + UnixPath(path_));
  Eventually([&] { return !std::filesystem::exists(path_); });
}

bool LinkedFolder::Link(const std::filesystem::path& link, const std::filesystem::path& to) const {
  std::filesystem::create_directories(link.parent_path());
  RunProcess(L"Z:\\bin\\ln", L"-s " + UnixPath(to) + L" " + UnixPath(link));
  return Eventually([&] { return std::filesystem::exists(link); });
}
