/*
 * Builds a ZIP archive in memory: for each item a local header, its name and its data, then the
 * directory that repeats the headers with their offsets, then the end record. Items can carry a
 * wrong method, flags or size, which are written as they are given.
 */
#include "tests/launcher/zip_writer.h"

#include <cstdlib>

#include "launcher/content/disc_volume.h"

#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#define STBI_WRITE_NO_STDIO
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb/stb_image_write.h>
#pragma GCC diagnostic pop

namespace {

// Writes the lowest byte first, so 0x04034B50 becomes 50 4B 03 04. A count above 4 goes on with
// zeros, as the value is shifted out by then.
void Append(std::string& bytes, uint32_t value, int count) {
  for (; count > 0; --count, value >>= 8) bytes += static_cast<char>(value & 0xFF);
}

std::string Deflated(const std::string& bytes) {
  // An empty final block. The length is given because the second byte is a zero, which would end a
  // plain C string.
  if (bytes.empty()) return {"\x03\x00", 2};
  int size = 0;
  const auto input = reinterpret_cast<unsigned char*>(const_cast<char*>(bytes.data()));
  unsigned char* const output = stbi_zlib_compress(input, static_cast<int>(bytes.size()), &size, 8);
  // The zlib head takes 2 bytes and the checksum 4, which makes the 6; ZIP wants the bare deflate
  // stream.
  const std::string deflated(reinterpret_cast<char*>(output) + 2, size - 6);  // without the head and the checksum
  std::free(output);
  return deflated;
}

}  // namespace

std::string WriteZip(const std::vector<ZipItem>& items, std::string_view comment) {
  std::string data, directory;
  for (const ZipItem& item : items) {
    const std::string packed = item.deflate ? Deflated(item.bytes) : item.bytes;
    const uint16_t method = item.method != 0xFFFF ? item.method : item.deflate ? 8 : 0;
    const uint32_t crc = launcher::Crc32(reinterpret_cast<const uint8_t*>(item.bytes.data()), item.bytes.size(), 0);
    const auto append_common = [&](std::string& bytes) {
      for (const uint16_t value : {uint16_t{20}, item.flags, method, uint16_t{0}, uint16_t{0}}) Append(bytes, value, 2);
      Append(bytes, crc, 4);
      Append(bytes, static_cast<uint32_t>(packed.size()), 4);
      // Only the claimed size is changed; checksum and data stay those of the real bytes.
      Append(bytes, static_cast<uint32_t>(item.bytes.size()) + item.more_size, 4);
      Append(bytes, static_cast<uint32_t>(item.name.size()), 2);
      Append(bytes, 0, 2);
    };
    const auto offset = static_cast<uint32_t>(data.size());
    Append(data, 0x04034B50, 4);
    append_common(data);
    data += item.name + packed;

    Append(directory, 0x02014B50, 4);
    Append(directory, 20, 2);
    append_common(directory);
    // Comment length, disk number and attributes, all zero.
    Append(directory, 0, 10);
    Append(directory, offset, 4);
    directory += item.name;
  }
  const auto start = static_cast<uint32_t>(data.size());
  data += directory;
  Append(data, 0x06054B50, 4);
  Append(data, 0, 4);
  for (int i = 0; i < 2; ++i) Append(data, static_cast<uint32_t>(items.size()), 2);
  Append(data, static_cast<uint32_t>(directory.size()), 4);
  Append(data, start, 4);
  Append(data, static_cast<uint32_t>(comment.size()), 2);
  return data += comment;
}
