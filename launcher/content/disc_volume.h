// The file system of a console game disc: finds its volume in an image and lists the files. Image data is never
// trusted: every range is compared with the image's size, and the work for one image is bounded.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "files/crc32.h"

namespace launcher {

struct DiscEntry {
  std::string path;     // relative to the volume's root, with "/" between components
  uint64_t offset = 0;  // in the image
  uint64_t size = 0;
};

struct DiscListing {
  uint64_t base = 0;                 // where the volume starts in the image
  std::vector<std::string> folders;  // each before anything inside it
  std::vector<DiscEntry> files;
  uint64_t total_bytes = 0;
};

struct DiscSource {
  uint64_t size = 0;
  // False when not all of the bytes could be read.
  std::function<bool(uint64_t offset, void* bytes, size_t count)> read;
};

enum DiscResult : int32_t { kDiscListed = 0, kDiscUnreadable = 1, kDiscNoVolume = 2, kDiscBadListing = 3 };

DiscResult ListDiscVolume(const DiscSource& source, DiscListing& listing);

using files::Crc32;
// Of a console executable; 0 when the bytes are none, or do not tell.
uint32_t XexTitleId(const std::vector<uint8_t>& executable);

}  // namespace launcher
