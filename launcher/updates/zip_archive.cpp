/*
 * Reads a ZIP file whole into memory, lists its entries and unpacks them one at a time. OpenZip
 * loads the bytes and hands them to ReadZipEntries, which finds the end record and walks the
 * central directory from there. ExtractZipEntry then locates an entry's bytes through its local
 * header, copies or inflates them and compares the CRC. Entries hold offsets into the archive's
 * data, so that must stay unchanged as long as they are used. Record checks no bounds itself; its
 * callers do so before they make one.
 */
#include "launcher/updates/zip_archive.h"

#include <algorithm>
#include <fstream>
#include <span>

#include "launcher/content/disc_volume.h"

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG  // which brings the inflater
#define STBI_NO_STDIO
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb/stb_image.h>
#pragma GCC diagnostic pop

namespace launcher {
namespace {

constexpr uint32_t kEndSignature = 0x06054B50, kCentralSignature = 0x02014B50, kLocalSignature = 0x04034B50;
constexpr uint64_t kEndSize = 22, kCentralSize = 46, kLocalSize = 30;
// The comment's length is a 16-bit field, which limits how far back the end record can lie.
constexpr uint64_t kLongestComment = 65535;
constexpr uint32_t kElsewhere = 0xFFFFFFFF;  // the value is in a ZIP64 record
// The inflater takes its lengths as int, and this is the largest that fits.
constexpr uint64_t kLargestEntry = (uint64_t{1} << 31) - 1;
constexpr uint16_t kStored = 0, kDeflated = 8;

bool Fail(std::string& error, std::string text) {
  error = std::move(text);
  return false;
}

// Little-endian numbers of a record whose size has been checked.
class Record {
 public:
  explicit Record(const uint8_t* bytes) : bytes_(bytes) {}
  uint16_t U16(size_t offset) const { return static_cast<uint16_t>(bytes_[offset] | bytes_[offset + 1] << 8); }
  // The upper half becomes unsigned before the shift, as a set top bit would otherwise land in an
  // int's sign. The bytes 50 4B 05 06 give 0x06054B50, the end signature.
  uint32_t U32(size_t offset) const { return U16(offset) | static_cast<uint32_t>(U16(offset + 2)) << 16; }

 private:
  const uint8_t* bytes_;
};

// The record that ends the archive: its last one, as a comment may follow. The data's size when there is none.
uint64_t FindEnd(const std::vector<uint8_t>& data) {
  if (data.size() < kEndSize) return data.size();
  // In a file of 100 bytes the search runs from 78 down to 0. The loop compares with `first`
  // before it steps down, because an unsigned offset would wrap below 0.
  const uint64_t last = data.size() - kEndSize, first = last - std::min(last, kLongestComment);
  for (uint64_t offset = last;; --offset) {
    if (Record(&data[offset]).U32(0) == kEndSignature) return offset;
    if (offset == first) return data.size();
  }
}

// Deflate makes nothing smaller than by this.
bool CanInflateTo(uint64_t compressed_size, uint64_t size) { return size <= compressed_size * 1032 + 1024; }

bool Inflate(std::span<const uint8_t> compressed, std::vector<uint8_t>& bytes) {
  char none = 0;
  // The data() of an empty vector may be null, so an empty entry gets the address of a real byte
  // with a length of 0.
  char* const output = bytes.empty() ? &none : reinterpret_cast<char*>(bytes.data());
  const int produced = stbi_zlib_decode_noheader_buffer(output, static_cast<int>(bytes.size()),
                                                        reinterpret_cast<const char*>(compressed.data()),
                                                        static_cast<int>(compressed.size()));
  // Too little output is a failure too, or the rest of the buffer would pass as zeros from the
  // file.
  return produced >= 0 && static_cast<size_t>(produced) == bytes.size();
}

// Where the entry's bytes lie; false when that isn't within the archive.
bool FindData(const ZipArchive& archive, const ZipEntry& entry, std::span<const uint8_t>& data) {
  const uint64_t total = archive.data.size();
  // The sums can't overflow: offsets and sizes come from 32-bit fields and are added in 64 bits.
  if (entry.local_offset + kLocalSize > total) return false;
  const Record header(&archive.data[entry.local_offset]);
  if (header.U32(0) != kLocalSignature) return false;
  // The lengths of the name and the extra field are taken from the local header, as they may
  // differ from those in the central directory.
  const uint64_t begin = entry.local_offset + kLocalSize + header.U16(26) + header.U16(28);
  if (begin + entry.compressed_size > total) return false;
  if (entry.compressed_size > kLargestEntry || entry.size > kLargestEntry) return false;
  // ExtractZipEntry relies on this when it copies stored bytes into a buffer of entry.size.
  if (entry.method == kStored && entry.compressed_size != entry.size) return false;
  if (entry.method == kDeflated && !CanInflateTo(entry.compressed_size, entry.size)) return false;
  data = std::span(archive.data).subspan(begin, entry.compressed_size);
  return true;
}

}  // namespace

bool ReadZipEntries(ZipArchive& archive, std::string& error) {
  archive.entries.clear();
  const std::vector<uint8_t>& data = archive.data;
  const uint64_t end = FindEnd(data);
  if (end == data.size()) return Fail(error, "not a zip archive");
  const Record last(&data[end]);
  const uint16_t count = last.U16(10);
  const uint64_t directory_size = last.U32(12), directory = last.U32(16);
  // The directory has to end before the end record. These limits also keep every later offset
  // within 64-bit range.
  if (count == 0xFFFF || directory == kElsewhere || directory + directory_size > end)
    return Fail(error, "unsupported zip archive (ZIP64)");

  uint64_t offset = directory;
  for (uint16_t i = 0; i < count; ++i) {
    // Checked anew for each entry, since the offset comes from lengths that the file itself gives
    // and the count may promise more entries than there are.
    if (offset + kCentralSize > end) return Fail(error, "damaged zip archive");
    const Record header(&data[offset]);
    const uint16_t name_length = header.U16(28);
    if (header.U32(0) != kCentralSignature || offset + kCentralSize + name_length > end)
      return Fail(error, "damaged zip archive");
    ZipEntry entry{.name = {reinterpret_cast<const char*>(&data[offset]) + kCentralSize, name_length},
                   .method = header.U16(10),
                   .crc32 = header.U32(16),
                   .compressed_size = header.U32(20),
                   .size = header.U32(24),
                   .local_offset = header.U32(42)};
    std::ranges::replace(entry.name, '\\', '/');
    const bool encrypted = header.U16(8) & 1;
    if (encrypted || entry.compressed_size == kElsewhere || entry.size == kElsewhere ||
        entry.local_offset == kElsewhere)
      return Fail(error, "unsupported zip entry (encrypted or ZIP64): " + entry.name);
    archive.entries.push_back(std::move(entry));
    // The next header follows the name, the extra field and the comment. With a name of 9 bytes
    // and neither of the others, it is 46 + 9 = 55 bytes on.
    offset += kCentralSize + name_length + header.U16(30) + header.U16(32);
  }
  return true;
}

bool OpenZip(ZipArchive& archive, const std::filesystem::path& file, std::string& error) {
  archive = {};
  std::error_code failed;
  std::ifstream stream(file, std::ios::binary);
  const uint64_t size = stream ? std::filesystem::file_size(file, failed) : 0;
  if (!stream || failed) return Fail(error, "cannot open the archive");
  // Tested before the memory is reserved. Plain ZIP offsets have 32 bits and reach no further.
  if (size >> 32 != 0) return Fail(error, "unsupported zip archive (over 4 GB, ZIP64)");
  archive.data.resize(size);
  // A file that became shorter since its size was asked fails here, and the partly filled data is
  // dropped. An empty file passes and is then refused as no ZIP archive.
  if (!stream.read(reinterpret_cast<char*>(archive.data.data()), static_cast<std::streamsize>(size))) {
    archive.data.clear();
    return Fail(error, "cannot read the archive");
  }
  return ReadZipEntries(archive, error);
}

bool ExtractZipEntry(const ZipArchive& archive, const ZipEntry& entry, std::vector<uint8_t>& bytes,
                     std::string& error) {
  std::span<const uint8_t> data;
  if (!FindData(archive, entry, data)) return Fail(error, "damaged zip archive: " + entry.name);
  if (entry.method != kStored && entry.method != kDeflated)
    return Fail(error, "unsupported compression in " + entry.name);
  // FindData has limited the size by now, so the reservation is bounded. The buffer is the
  // caller's and can be used again for the next entry; after a failure its contents mean nothing.
  bytes.resize(entry.size);
  if (entry.method == kStored)
    std::ranges::copy(data, bytes.begin());
  else if (!Inflate(data, bytes))
    return Fail(error, "damaged zip archive: " + entry.name);
  // Catches bytes that were damaged without breaking the structure, in stored entries too, where
  // nothing else would notice.
  if (Crc32(bytes.data(), bytes.size(), 0) != entry.crc32)
    return Fail(error, "damaged zip archive (CRC): " + entry.name);
  return true;
}

}  // namespace launcher
