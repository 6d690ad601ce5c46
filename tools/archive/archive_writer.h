// Writes the game's archives: one scrambled header that names the files, and parts that hold their bytes.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace archive {

struct File {
  std::string folder;  // "." for the archive's own
  std::string name;
  std::vector<uint8_t> bytes;
};

struct Archive {
  int32_t seed = 0x5C2E7A19;  // of the header's scrambling
  std::vector<File> files;
  // The files go into parts of at least this size, each file whole.
  uint64_t part_size = 64u << 20;
};

// "gen/main_xbox.hdr" and "gen/main_xbox_0.ark" and on, below the game's folder. False when a file can't be written.
bool Write(const Archive& archive, const std::filesystem::path& game_folder);

}  // namespace archive
