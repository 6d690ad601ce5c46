// Writes release archives for tests, and damaged ones.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct ZipItem {
  std::string name;
  std::string bytes;
  bool deflate = false;
  uint16_t method = 0xFFFF;  // in place of the right one
  uint16_t flags = 0;
  int32_t more_size = 0;  // that the archive claims
};

std::string WriteZip(const std::vector<ZipItem>& items, std::string_view comment = {});
