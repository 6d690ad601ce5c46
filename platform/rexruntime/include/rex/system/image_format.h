// The file of a title of our own ("default.xex"): what the runtime must know and load to run a game whose code is
// already translated. Its name, achievements and icons, and the data that the code expects in guest memory.
//
// The file begins with the head of a console executable, so that its title id is found where it is for a disc's file.
// Behind it everything is little-endian: "QUORIMG1"; then come, in the order of the records below, numbers of 32 bits,
// and texts and bytes with their length in front. Lists begin with their count.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace rex::system {

using LocalizedText = std::map<std::string, std::string>;  // by language code, as in "en", "de" or "pt"

struct ImageAchievement {
  uint32_t id = 0;  // not 0
  uint32_t gamerscore = 0;
  uint32_t flags = 0;  // 8: shown while it is locked
  LocalizedText label;
  LocalizedText description;
  LocalizedText unachieved_description;
  std::vector<uint8_t> icon;  // PNG
};

struct ImageSection {
  uint32_t address = 0;
  uint32_t size = 0;           // what the bytes don't fill is zero
  std::vector<uint8_t> bytes;  // as they stand in guest memory
};

struct TitleImage {
  uint32_t title_id = 0;
  uint32_t entry_point = 0;  // the guest function that the main thread runs
  std::string name;
  std::string default_language = "en";
  std::vector<uint8_t> icon;  // PNG
  std::vector<ImageAchievement> achievements;
  std::vector<ImageSection> sections;
};

std::vector<uint8_t> WriteTitleImage(const TitleImage& image);
// None, with the reason, when the file is not such an image or is damaged.
std::optional<TitleImage> ReadTitleImage(std::span<const uint8_t> file, std::string* error);

}  // namespace rex::system
