#include "src/game_file_check.h"

#include <windows.h>

#include <array>
#include <cstdio>
#include <string>

#include "default_xex_crc32.h"
#include "files/file_handle.h"
#include "rex/filesystem.h"
#include "rex/logging.h"

namespace quor {
namespace {

constexpr const wchar_t* kTitle = L"Velloran: Corvenna";

constexpr std::array<uint32_t, 256> kCrcTable = [] {
  std::array<uint32_t, 256> table{};
  for (uint32_t byte = 0; byte < 256; ++byte) {
    uint32_t value = byte;
    for (int bit = 0; bit < 8; ++bit) value = value & 1 ? value >> 1 ^ 0xEDB88320u : value >> 1;
    table[byte] = value;
  }
  return table;
}();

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
  wchar_t text[256];
  std::swprintf(text, std::size(text),
                L"default.xex is not the version this build was recompiled from (CRC32 %08X, expected %08X).\n"
                L"The game will most likely crash.\n\nStart anyway?",
                crc, kDefaultXexCrc32);
  return MessageBoxW(nullptr, text, kTitle, MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2) == IDYES;
}

}  // namespace

uint32_t Crc32(std::string_view bytes) {
  uint32_t value = ~0u;
  for (char byte : bytes) value = value >> 8 ^ kCrcTable[(value ^ static_cast<uint8_t>(byte)) & 0xFF];
  return ~value;
}

bool CheckGameFiles(const std::filesystem::path& game_data) {
  const std::filesystem::path executable = game_data / "default.xex";
  const files::FileHandle file = files::FileHandle::ForReading(executable);
  if (!file) {
    ShowMissing(game_data, executable);
    return false;
  }
  std::string bytes;  // fewer than it holds where the disk is damaged: the checksum tells
  char block[65536];
  while (const size_t size = file.Read(block, sizeof block)) bytes.append(block, size);
  const uint32_t crc = Crc32(bytes);
  if (crc != kDefaultXexCrc32) return AskWhetherToStart(rex::path_to_utf8(executable), crc);
  rex::log::Info("[startup] {}: CRC32 {:08X} (expected version)", rex::path_to_utf8(executable), crc);
  return true;
}

}  // namespace quor
