// A launcher's folder with downloadable content in it: packages in the player's folder, and extracted copies.
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "files/texts.h"
#include "launcher/content/content_folders.h"
#include "launcher/content/dlc_copies.h"
#include "launcher/content/dlc_library.h"
#include "tests/support/package_builder.h"
#include "tests/support/temporary_folder.h"

// A package and a copy made from the same value agree in title and contents, which lets a scan
// pair them.
struct DlcPackage {
  static inline const std::string kOurs = "(song (game_origin velloran))", kForeign = "(song (game_origin another))";

  std::string title = "Pack";
  std::string songs = kOurs;
  std::string sound = "la la la";  // another file in it
  // Goes into a package's header as given, whatever its files add up to; AddCopy ignores it.
  uint64_t content_size = 0;
};

struct DlcFolders {
  using Path = std::filesystem::path;

  explicit DlcFolders(const Path& exe_folder) : exe(exe_folder.wstring()), packages(exe_folder / "packages") {}

  const std::wstring exe;
  const Path packages;
  // Both are worked out from exe, which has to be declared before them.
  const Path content = launcher::DlcContentFolder(exe), disabled = launcher::DisabledDlcFolder(exe);

  // Returns its bytes too.
  std::string AddPackage(const Path& name, const DlcPackage& package = {}) const {
    PackageBuilder builder(false);
    std::string title;
    // Two bytes a letter, the high one first: P becomes 00 50.
    for (const char letter : package.title) title += {'\0', letter};
    builder.Put(0x411, title + std::string(16, '\0'));
    builder.PutBig(0x34C, package.content_size, 8);
    const std::string bytes =
        builder.Build({{"songs", "", 0xFFFF, true}, {"songs.dta", package.songs, 0}, {"sound.mogg", package.sound, 0}});
    WriteBytes(packages / name, bytes);
    return bytes;
  }
  // As the game extracts a package.
  void AddCopy(const Path& name, bool on, const DlcPackage& package = {}) const {
    // The header's path doesn't depend on this folder, so a second AddCopy of the same name, on or
    // off, overwrites the first one's title.
    const Path folder = (on ? content : disabled) / name / "songs";
    WriteBytes(folder / "songs.dta", package.songs);
    WriteBytes(folder / "sound.mogg", package.sound);
    std::string header(308, '\0');
    // The last byte of letter i is at 8 + 2 * i + 1, so 150 letters fit into the 308 bytes.
    for (size_t i = 0; i < package.title.size(); ++i) header[8 + 2 * i + 1] = package.title[i];
    WriteBytes(launcher::DlcHeaderFile(exe, name.wstring()), header);
  }
  std::string LibraryFile() const { return ReadBytes(launcher::DlcLibraryFilePath(exe)); }
  std::string GameList() const { return ReadBytes(launcher::ContentPackagesFilePath(exe)); }
};
