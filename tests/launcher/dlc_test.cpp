/*
 * Checks the work on downloadable content at the level of files, without the page. DlcFolders lays
 * out packages and copies, SetDlcFolderChoice records where the packages lie, and ReadDlcLibrary
 * scans that folder, pairs packages with copies and writes the list that the game reads. Switching
 * a package rewrites both the player's choices and that list, so many tests compare the two files.
 * The later tests move and delete copies and check above all what has to be left alone.
 */
#include <algorithm>
#include <array>
#include <future>

#include "files/file_handle.h"
#include "tests/launcher/dlc_fixture.h"
#include "tests/support/linked_folder.h"

using namespace launcher;

namespace {

using Path = std::filesystem::path;

class Dlc : public testing::Test {
 protected:
  DlcLibrary Scan() { return ReadDlcLibrary(dlc.exe); }
  // Returns a reference into the library, which therefore has to outlive it. A missing key fails
  // the test but still gives an empty package, so that the checks behind it can run.
  const LibraryPackage& Find(const DlcLibrary& library, std::string_view key) {
    const auto package = std::ranges::find(library.packages, key, &LibraryPackage::key);
    EXPECT_NE(package, library.packages.end()) << key;
    static const LibraryPackage none;
    return package != library.packages.end() ? *package : none;
  }
  // Listing does more than look: it also turns off copies of other games that the player hasn't
  // turned on. An unknown name gives an empty entry.
  InstalledDlc Listed(const std::string& name) {
    for (const InstalledDlc& copy : ListInstalledDlc(dlc.exe)) {
      if (copy.name == name) return copy;
    }
    return {};
  }

  TemporaryFolder folder;
  const DlcFolders dlc{folder.path()};
};

TEST_F(Dlc, TheListsHoldTheFolderAndTheExceptions) {
  EXPECT_TRUE(ReadDlcFolderChoice(dlc.exe).empty());
  // The set sorts by bytes, and the file keeps that order: Z is 5A, a is 61, and the umlaut begins
  // with C3.
  const DlcLibraryFile file{L"D:\\M\u00FCsik", {"a", "Z", "\u00E4"}, {"Packs\\Pack01"}};
  WriteDlcLibraryFile(dlc.exe, file);
  const std::string text = dlc.LibraryFile();
  EXPECT_EQ(text,
            "# The DLC page's folder and the player's choices (paths in the folder).\r\n"
            "folder=D:\\M\u00FCsik\r\non=Z\r\non=a\r\non=\u00E4\r\noff=Packs\\Pack01\r\n");
  for (const std::string_view line_end : {"\n", "\r\r\n", "\r\n\n\r\n"}) {
    // None of these may count: the later folder line wins over the first, and the others have the
    // wrong case, a leading space or a comment sign.
    std::string changed = "folder=elsewhere\nON=x\n on=x\n#on=x\n";
    for (const std::string_view line : files::Lines(text)) (changed += line) += line_end;
    WriteBytes(DlcLibraryFilePath(dlc.exe), changed);
    const DlcLibraryFile read = ReadDlcLibraryFile(dlc.exe);
    EXPECT_EQ(read.folder, file.folder);
    EXPECT_EQ(read.on, file.on);
    EXPECT_EQ(read.off, file.off);
  }

  // By default a is on, being for this game, and b is off. The file holds departures from that
  // alone: a turned off gives off=a, b turned on gives on=b, and going back to the default takes
  // the line out again.
  DlcLibrary library{.folder = "D:\\M",
                     .packages = {{.path = "D:\\M\\a", .key = "a", .for_this_game = true, .on = true},
                                  {.path = "D:\\M\\b", .key = "b"}}};
  WriteDlcLibraryFile(dlc.exe, {});
  const std::string none = dlc.LibraryFile();
  const std::string head =
      "# Written by the launcher's DLC page: the packages of D:\\M turned on for this game, read where "
      "they are.\r\n";
  SetDlcPackageOn(dlc.exe, library, 0, false);
  EXPECT_EQ(dlc.LibraryFile(), none + "off=a\r\n");
  EXPECT_EQ(dlc.GameList(), head);
  SetDlcPackageOn(dlc.exe, library, 1, true);
  // Another folder keeps the choices, and the game's list stays as it is until something writes it
  // anew.
  SetDlcFolderChoice(dlc.exe, "E:\\");
  EXPECT_EQ(ReadDlcLibraryFile(dlc.exe).on, std::set<std::string>{"b"});
  EXPECT_EQ(dlc.GameList(), head + "D:\\M\\b\r\n");
  SetDlcFolderChoice(dlc.exe, {});
  SetDlcPackagesOn(dlc.exe, library, std::array<size_t, 1>{0}, true);
  SetDlcPackageOn(dlc.exe, library, 1, false);
  // There are two packages, so index 2 is past the end and must change nothing.
  SetDlcPackageOn(dlc.exe, library, 2, false);
  EXPECT_EQ(dlc.LibraryFile(), none);
  EXPECT_EQ(dlc.GameList(), head + "D:\\M\\a\r\n");
}

TEST_F(Dlc, TheScanFindsPackagesSixFoldersDeep) {
  dlc.AddPackage("top", {.title = "Z"});
  // Six folders down is the deepest place that is searched; the package in the seventh stays
  // unfound. The title A puts this one first in the library, ahead of Z.
  dlc.AddPackage("1/2/3/4/5/6/deep", {.title = "A", .songs = DlcPackage::kForeign});
  dlc.AddPackage("1/2/3/4/5/6/7/deeper");
  WriteBytes(dlc.packages / "notes.txt", std::string(6000, 'x'));
  SetDlcFolderChoice(dlc.exe, dlc.packages);
  const DlcLibrary library = Scan();
  ASSERT_EQ(library.packages.size(), 2u);
  EXPECT_TRUE(library.folder_available);
  EXPECT_EQ(library.packages[0].key, "1\\2\\3\\4\\5\\6\\deep");
  EXPECT_FALSE(library.packages[0].for_this_game || library.packages[0].on);
  EXPECT_TRUE(library.packages[1].for_this_game && library.packages[1].on);
  EXPECT_EQ(library.packages[1].size, std::filesystem::file_size(dlc.packages / "top"));
  const std::string list = dlc.GameList();
  EXPECT_TRUE(list.ends_with("\r\n" + files::ToUtf8((dlc.packages / "top").wstring()) + "\r\n")) << list;

  // A drive that isn't connected takes nothing from the game's list, nor does a file in the folder's place.
  for (const Path& other : {dlc.packages / "missing", dlc.packages / "top"}) {
    // The scan can't read this folder, so it must leave the list alone instead of writing an empty
    // one.
    SetDlcFolderChoice(dlc.exe, other);
    EXPECT_FALSE(Scan().folder_available);
    EXPECT_EQ(dlc.GameList(), list);
  }
  // With no folder chosen at all, the list goes, unlike with a folder that is out of reach.
  SetDlcFolderChoice(dlc.exe, {});
  EXPECT_FALSE(Scan().folder_available);
  EXPECT_FALSE(std::filesystem::exists(ContentPackagesFilePath(dlc.exe)));
}

TEST_F(Dlc, PackagesArePairedWithTheirCopies) {
  SetDlcFolderChoice(dlc.exe, dlc.packages);
  dlc.AddPackage("Pack01");
  // The same name pairs them, whatever its case and although the copy is off.
  dlc.AddCopy("PACK01", false);
  // With equal titles, a copy is paired from 95 % of the package's content size up to the full
  // size: of 10,000 bytes, 9,500 and 10,000 will do, 9,499 and 10,001 won't.
  const struct {
    const char* title;
    size_t copy_size;
    bool paired;
  } by_title[] = {{"P94", 9499, false}, {"P95", 9500, true}, {"P100", 10000, true}, {"P101", 10001, false}};
  for (const auto& [title, size, paired] : by_title) {
    dlc.AddPackage(std::string("file of ") + title, {.title = title, .content_size = 10000});
    // The sound fills up what the 29 bytes of songs.dta leave, so that the copy has exactly the
    // size in question.
    dlc.AddCopy(std::string("copy of ") + title, true,
                {.title = title, .sound = std::string(size - DlcPackage::kOurs.size(), 's')});
  }
  // Both packages fit the one copy, as case doesn't count in titles. With no way to tell them
  // apart, neither gets it.
  dlc.AddPackage("twin 1", {.title = "Twins", .content_size = 100});
  dlc.AddPackage("twin 2", {.title = "twins", .content_size = 100});
  dlc.AddCopy("twin", true, {.title = "Twins", .sound = std::string(100 - DlcPackage::kOurs.size(), 's')});
  // Here the file names are the same, so the title has to decide, and the copy goes to the second.
  dlc.AddPackage("1/same name", {.title = "First"});
  dlc.AddPackage("2/same name", {.title = "Second"});
  dlc.AddCopy("same name", true, {.title = "Second"});
  const DlcLibrary library = Scan();
  EXPECT_EQ(Find(library, "Pack01").copy, "PACK01");
  EXPECT_EQ(Find(library, "1\\same name").copy, "");
  EXPECT_EQ(Find(library, "2\\same name").copy, "same name");
  EXPECT_EQ(Find(library, "Pack01").copy_size, DlcPackage::kOurs.size() + 8);
  for (const auto& [title, size, paired] : by_title) {
    EXPECT_EQ(Find(library, std::string("file of ") + title).copy, paired ? std::string("copy of ") + title : "");
  }
  EXPECT_EQ(Find(library, "twin 1").copy + Find(library, "twin 2").copy, "");
  const std::string list = dlc.GameList();
  EXPECT_EQ(list.find("Pack01"), list.npos) << "it is on, but its copy stands for it";
  EXPECT_NE(list.find("twin 2"), list.npos);
}

TEST_F(Dlc, WhatIsSwitchedDuringAScanStaysSwitched) {
  dlc.AddPackage("Pack");
  dlc.AddCopy("copy", true);
  SetDlcFolderChoice(dlc.exe, dlc.packages);
  DlcLibrary library = Scan();
  files::FileHandle scanner(DlcHeaderFile(dlc.exe, L"copy"), GENERIC_READ, 0, OPEN_EXISTING);  // keeps the scan waiting
  std::future<DlcLibrary> scan = std::async(std::launch::async, [this] { return Scan(); });
  // Gives the scan time to get as far as the held header. Otherwise the switch could fall before
  // the scan instead of into it.
  std::this_thread::sleep_for(std::chrono::milliseconds(500));
  SetDlcPackageOn(dlc.exe, library, 0, false);
  scanner.Close();
  // The library in hand was older than the switch, so the scan has to go by the choices as they
  // are when it ends, in its result and in the game's list.
  EXPECT_FALSE(scan.get().packages[0].on);
  EXPECT_EQ(dlc.GameList().find("Pack\r\n"), std::string::npos) << dlc.GameList();
}

TEST_F(Dlc, CopiesOfOtherGamesStayOnOnlyWhenThePlayerWants) {
  EXPECT_TRUE(ListInstalledDlc(dlc.exe).empty());
  dlc.AddCopy("ours", true, {.title = "B"});
  dlc.AddCopy("ours, off", false, {.title = " "});
  dlc.AddCopy("foreign", true, {.title = "A", .songs = DlcPackage::kForeign});
  // Listing moves the foreign copy into the disabled folder, although it was put among those that
  // are on.
  const std::vector<InstalledDlc> list = ListInstalledDlc(dlc.exe);
  ASSERT_EQ(list.size(), 3u);
  EXPECT_EQ(list[0].title, "A");
  EXPECT_EQ(list[2].title, "ours, off") << "it has no name of its own";
  EXPECT_FALSE(list[0].on || list[0].for_this_game || list[2].on);
  EXPECT_TRUE(list[1].on && list[1].for_this_game && list[2].for_this_game);
  EXPECT_EQ(list[1].size, DlcPackage::kOurs.size() + 8);
  EXPECT_TRUE(std::filesystem::exists(dlc.disabled / "foreign/songs/songs.dta"));

  // Turned on by the player, the copy is noted in a file of its own, and later listings leave it
  // on. Turning it off removes the note, and with the last note the file.
  ASSERT_TRUE(MoveDlcCopy(dlc.exe, "foreign", true));
  EXPECT_EQ(ReadBytes(TurnedOnFilePath(dlc.exe)), "foreign\r\n");
  EXPECT_TRUE(Listed("foreign").on);
  ASSERT_TRUE(MoveDlcCopy(dlc.exe, "foreign", false));
  EXPECT_FALSE(std::filesystem::exists(TurnedOnFilePath(dlc.exe)));
  EXPECT_FALSE(Listed("foreign").on);

  // Where something lies already, nothing goes: be it only a file.
  WriteBytes(dlc.content / "foreign", "precious");
  EXPECT_FALSE(MoveDlcCopy(dlc.exe, "foreign", true));
  EXPECT_EQ(ReadBytes(dlc.content / "foreign"), "precious");
  // Names that don't stand for a folder directly in the content folder. Windows drops final dots
  // and spaces, so "ours." and "ours " would otherwise lead to the copy "ours".
  for (const char* name : {"", ".", "..", "...", " ", "ours.", "ours ", "a\\b", "a/b", "C:"}) {
    EXPECT_FALSE(MoveDlcCopy(dlc.exe, name, true) || MoveDlcCopy(dlc.exe, name, false)) << name;
    EXPECT_FALSE(DeleteDlcCopy(dlc.exe, name)) << name;
  }
  EXPECT_TRUE(std::filesystem::exists(dlc.content / "ours/songs/songs.dta"));

  // The player's own packages stay where they were put.
  WriteBytes(dlc.content / "kept/own", dlc.AddPackage("own"));
  EXPECT_TRUE(Listed("kept").on);
  EXPECT_FALSE(DeleteDlcCopy(dlc.exe, "kept"));
  EXPECT_TRUE(std::filesystem::exists(dlc.content / "kept/own"));
}

TEST_F(Dlc, ADeletedCopyTakesNothingElseWithIt) {
  const LinkedFolder place;
  const DlcFolders linked(place / "");
  const Path precious = place / "outside/precious";
  WriteBytes(precious, "bytes");
  std::filesystem::create_directories(place / "empty");
  linked.AddCopy("copy", true);
  // The same name both on and off: a single deletion has to take both, with the header and the
  // note that it was turned on.
  linked.AddCopy("copy", false);
  // The links themselves have to go with the copy, but what they lead to must stay. The empty
  // folder is a case of its own, as nothing in it would keep it from being removed.
  ASSERT_TRUE(place.Link(linked.content / "copy/inner/link", place / "outside"));
  ASSERT_TRUE(place.Link(linked.content / "copy/inner/file", precious));
  ASSERT_TRUE(place.Link(linked.content / "copy/inner/empty", place / "empty"));
  ASSERT_TRUE(place.Link(linked.content / "link", place / "outside"));
  WritePlayerTurnedOn(linked.exe, {"copy", "other"});
  const Path left_over = linked.content.parent_path() / ".removing 0 earlier";  // the launcher was ended amid it
  WriteBytes(left_over / "songs/songs.dta", "half");
  EXPECT_TRUE(DeleteDlcCopy(linked.exe, "copy"));
  EXPECT_FALSE(std::filesystem::exists(linked.content / "copy") || std::filesystem::exists(linked.disabled / "copy"));
  EXPECT_FALSE(std::filesystem::exists(DlcHeaderFile(linked.exe, L"copy")));
  EXPECT_EQ(ReadPlayerTurnedOn(linked.exe), std::set<std::string>{"other"});
  // A copy that is a link itself, to where the player keeps it.
  MoveDlcCopy(linked.exe, "link", false);
  DeleteDlcCopy(linked.exe, "link");
  ListInstalledDlc(linked.exe);
  EXPECT_EQ(ReadBytes(precious), "bytes");
  EXPECT_TRUE(std::filesystem::exists(place / "empty"));
  EXPECT_FALSE(std::filesystem::exists(left_over));
}

TEST_F(Dlc, OnlyCopiesThatTheirPackageHoldsAreFreed) {
  SetDlcFolderChoice(dlc.exe, dlc.packages);
  const std::string large(3 << 20, 's');
  for (const char* name : {"spare", "gone", "changed", "damaged", "modded", "more", "other"}) {
    dlc.AddPackage(name, {.title = name, .sound = large});
    dlc.AddCopy(name, true, {.title = name, .sound = large});
  }
  // Read before the files are changed, so the deletion can't rely on it and has to look at
  // packages and copies again.
  DlcLibrary library = Scan();
  std::filesystem::remove(dlc.packages / "gone");
  WriteBytes(dlc.packages / "changed", dlc.AddPackage("changed", {.sound = large}) + "more");
  const std::string sound = ReadBytes(dlc.packages / "damaged");  // a download that was never finished
  // The size stays the same and the second half is zeros, so the contents have to be compared to
  // notice it.
  WriteBytes(dlc.packages / "damaged",
             sound.substr(0, sound.size() / 2) + std::string(sound.size() - sound.size() / 2, '\0'));
  // Differs from the package in a single letter, with the same length.
  WriteBytes(dlc.content / "modded/songs/songs.dta", "(song (game_origin Velloran))");
  WriteBytes(dlc.content / "more/songs/own.mogg", "the player's");
  // Now "other" exists both on and off, and the package holds just one of the two.
  dlc.AddCopy("other", false, {.songs = DlcPackage::kForeign});  // of the same name
  const FreedDlc freed = DeleteDlcCopies(dlc.exe, library);
  EXPECT_EQ(freed.count, 1u);
  // 3 MiB and 29 bytes, the two files of "spare".
  EXPECT_EQ(freed.bytes, large.size() + DlcPackage::kOurs.size());
  EXPECT_FALSE(std::filesystem::exists(dlc.content / "spare"));
  for (const char* name : {"gone", "changed", "damaged", "modded", "more", "other"}) {
    EXPECT_TRUE(std::filesystem::exists(dlc.content / name / "songs/sound.mogg")) << name;
  }
}

// The player's folder is one of the copies: its packages are the only ones there are.
TEST_F(Dlc, ACopyThatHoldsPackagesIsKept) {
  dlc.AddCopy("Pack", true);
  // Wanted for its bytes; the folder it lies in is not the one that is scanned.
  const std::string bytes = dlc.AddPackage("elsewhere");
  WriteBytes(dlc.content / "Pack/Pack", bytes);
  SetDlcFolderChoice(dlc.exe, dlc.content / "Pack");
  const DlcLibrary library = Scan();
  // The package is paired with the very copy it lies in. Deleting that copy would take the package
  // along, so nothing may be freed.
  ASSERT_EQ(Find(library, "Pack").copy, "Pack");
  EXPECT_EQ(DeleteDlcCopies(dlc.exe, library).count, 0u);
  EXPECT_EQ(ReadBytes(dlc.content / "Pack/Pack"), bytes);
}

}  // namespace
