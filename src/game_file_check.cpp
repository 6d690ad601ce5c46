/*
 * Decides whether the game may start by comparing the CRC32 of default.xex in the game folder with
 * a value fixed at build time. A missing file ends the start with a message, a matching one lets
 * it go on silently, and a different one leaves the choice to the player. Both message boxes block
 * until they are answered, so the caller waits for the result.
 */
#include "src/game_file_check.h"

#include <windows.h>

#include <cstdio>
#include <string>

#include "default_xex_crc32.h"
#include "files/crc32.h"
#include "files/file_handle.h"
#include "rex/filesystem.h"
#include "rex/logging.h"

namespace quor {
namespace {

constexpr const wchar_t* kTitle = L"Velloran: Corvenna";

void ShowMissing(const std::filesystem::path& game_data, const std::filesystem::path& executable) {
  rex::log::Error("[startup] Game files not found: {} does not exist", rex::path_to_utf8(executable));
  const std::wstring text =
      L"Game files not found.\n\nCopy the files of your Velloran: Corvenna (Xbox 360) disc into:\n" +
      std::filesystem::path(game_data).make_preferred().wstring() + L"\n\nso that this file exists:\n" +
      std::filesystem::path(executable).make_preferred().wstring();
  MessageBoxW(nullptr, text.c_str(), kTitle, MB_OK | MB_ICONERROR);
}

bool AskWhetherToStart(const std::string& executable, uint32_t crc) {
  rex::log::Warn("[startup] {}: CRC32 {:08X}, expected {:08X}: a different version of the game", executable, crc,
                 kDefaultXexCrc32);
  // Both numbers are always eight digits, so the length of the text is fixed and fits the buffer.
  wchar_t text[256];
  std::swprintf(text, std::size(text),
                L"default.xex is not the version this build was recompiled from (CRC32 %08X, expected %08X).\n"
                L"The game will most likely crash.\n\nStart anyway?",
                crc, kDefaultXexCrc32);
  // No is the default button, so pressing Enter by habit does not start the game. A box that could
  // not be shown gives 0, which also counts as no.
  return MessageBoxW(nullptr, text, kTitle, MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2) == IDYES;
}

}  // namespace

bool CheckGameFiles(const std::filesystem::path& game_data) {
  const std::filesystem::path executable = game_data / "default.xex";
  const files::FileHandle file = files::FileHandle::ForReading(executable);
  if (!file) {
    ShowMissing(game_data, executable);
    return false;
  }
  uint32_t crc = 0;  // of fewer bytes than it holds where the disk is damaged: another one then
  // The file is read in blocks of 64 KiB, and the checksum so far goes into the next block's, so
  // the executable never has to be in memory as a whole. An empty file is compared as 0.
  uint8_t block[65536];
  while (const size_t size = file.Read(block, sizeof block)) crc = files::Crc32(block, size, crc);
  if (crc != kDefaultXexCrc32) return AskWhetherToStart(rex::path_to_utf8(executable), crc);
  rex::log::Info("[startup] {}: CRC32 {:08X} (expected version)", rex::path_to_utf8(executable), crc);
  return true;
}

}  // namespace quor
