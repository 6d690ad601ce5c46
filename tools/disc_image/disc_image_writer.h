// Writes files as the volume of a console game disc.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace tools {

struct DiscFile {
  std::string path;  // with "/" between folders; names are Latin-1. A path that ends in "/" is an empty folder.
  std::vector<uint8_t> bytes;
};

// The volume's bytes from its first sector on. Directories are balanced trees in the order of their names.
std::vector<uint8_t> WriteDiscVolume(const std::vector<DiscFile>& files);

}  // namespace tools
