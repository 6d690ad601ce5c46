// Reads release archives: ZIP files below 4 GiB whose entries are stored or deflated. The file may be damaged or made
// to do harm: every range is compared with what is there before a byte of it is read. Failures are English texts.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace launcher {

struct ZipEntry {
  std::string name;  // with "/" between components; a folder's ends in one
  uint16_t method = 0;
  uint32_t crc32 = 0;
  uint64_t compressed_size = 0;
  uint64_t size = 0;
  uint64_t local_offset = 0;
};

struct ZipArchive {
  std::vector<uint8_t> data;  // the whole file
  std::vector<ZipEntry> entries;
};

bool OpenZip(ZipArchive& archive, const std::filesystem::path& file, std::string& error);
bool ReadZipEntries(ZipArchive& archive, std::string& error);  // of the data that it holds

// The bytes have the checksum that the archive gives for them.
bool ExtractZipEntry(const ZipArchive& archive, const ZipEntry& entry, std::vector<uint8_t>& bytes, std::string& error);

}  // namespace launcher
