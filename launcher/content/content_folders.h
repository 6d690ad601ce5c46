// Where the player's data and the game's downloadable content lie, seen from the launcher's folder.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace launcher {

// "userdata" beside the launcher when that can be written, else "quor" in the user's documents. Any thread.
std::wstring UserDataFolder(const std::wstring& exe_folder);
std::wstring DlcContentFolder(const std::wstring& exe_folder);                         // extracted content that is on
std::wstring DisabledDlcFolder(const std::wstring& exe_folder);                        // and that is off
std::wstring DlcHeaderFile(const std::wstring& exe_folder, const std::wstring& name);  // of extracted content
std::wstring DlcLibraryFilePath(const std::wstring& exe_folder);
std::wstring ContentPackagesFilePath(const std::wstring& exe_folder);
std::wstring TurnedOnFilePath(const std::wstring& exe_folder);

// The PNG picture in the head of a console content package; empty when it holds none.
std::vector<uint8_t> ReadPackageThumbnail(const std::wstring& package);
// What the song lists of this game's content call it.
inline constexpr std::string_view kGameOrigin = "velloran";
// Whether a song list names `origin` as the game that its songs are from.
bool HasGameOrigin(std::string_view song_list, std::string_view origin);

}  // namespace launcher
