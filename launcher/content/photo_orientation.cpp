/*
 * Finds how a JPEG photo was held and turns its pixels to match. PhotoOrientation reads the start
 * of the file, walks the segments up to the Exif one and has OrientationInExif search its first
 * table. Whatever is missing or cut off ends in kUpright or in a number that TurnedUpright leaves
 * alone.
 */
#include "launcher/content/photo_orientation.h"

#include <algorithm>

#include "files/file_handle.h"

namespace launcher {
namespace {

using Bytes = std::span<const uint8_t>;

constexpr int32_t kUpright = 1;

// The 0 beyond the end is what stops the walks below on a file that is cut off. The size is
// compared with what is left, so that a huge `at` can't overflow. The bytes 12 01 give 0x112 when
// little-endian.
uint32_t Number(Bytes bytes, size_t at, size_t size, bool big_endian) {  // 0 beyond the end
  if (at > bytes.size() || size > bytes.size() - at) return 0;
  uint32_t value = 0;
  for (size_t index = 0; index < size; ++index)
    value = value << 8 | bytes[at + (big_endian ? index : size - 1 - index)];
  return value;
}

// Its first table holds the orientation, in entries of 12 bytes: what it is, the type, the count, the value.
int32_t OrientationInExif(Bytes exif) {
  constexpr uint32_t kOrientation = 0x112;
  // "MM" opens big-endian data, "II" little-endian.
  const bool big_endian = Number(exif, 0, 1, true) == 'M';
  const size_t table = Number(exif, 4, 4, big_endian);
  // Two bytes, so a damaged count costs at most 65535 rounds.
  const size_t count = Number(exif, table, 2, big_endian);
  for (size_t entry = table + 2; entry < table + 2 + 12 * count; entry += 12) {
    // A 16-bit value fills the first two bytes of the value field in either byte order.
    if (Number(exif, entry, 2, big_endian) == kOrientation)
      return static_cast<int32_t>(Number(exif, entry + 8, 2, big_endian));
  }
  return kUpright;
}

}  // namespace

int32_t PhotoOrientation(const std::wstring& file) {
  std::vector<uint8_t> start(1 << 17);  // room for two of a JPEG's segments
  const files::FileHandle handle(file, GENERIC_READ, files::FileHandle::kShareAll, OPEN_EXISTING);
  start.resize(handle.Read(start.data(), start.size()));
  if (Number(start, 0, 2, true) != 0xFFD8) return kUpright;
  // A segment's length counts its own two bytes but not the marker: one of length 16 at 2 is
  // followed by the next at 20. The step is at least 2, so the walk ends.
  for (size_t segment = 2; Number(start, segment, 1, true) == 0xFF;
       segment += 2 + Number(start, segment + 2, 2, true)) {
    // The Exif data begins after the marker (2), the length (2) and "Exif" with two zeros (6). The
    // file may end within these, hence the min.
    if (Number(start, segment, 2, true) == 0xFFE1 && Number(start, segment + 4, 4, true) == 0x45786966)  // "Exif"
      return OrientationInExif(Bytes(start).subspan(std::min(segment + 10, start.size())));
  }
  return kUpright;
}

// The width serves as the height too, so the picture has to be square.
Image TurnedUpright(const Image& square, int32_t orientation) {
  struct Turn {
    bool swaps_sides, from_right, from_below;
  };
  constexpr Turn kTurns[] = {{false, false, false}, {false, true, false}, {false, true, true}, {false, false, true},
                             {true, false, false},  {true, false, true},  {true, true, true},  {true, true, false}};
  if (orientation <= kUpright || orientation > static_cast<int32_t>(std::size(kTurns))) return square;
  const Turn turn = kTurns[orientation - 1];
  Image upright = square;
  const int32_t last = square.width - 1;
  for (int32_t y = 0; y <= last; ++y) {
    for (int32_t x = 0; x <= last; ++x) {
      // Goes from each place in the result back to its source. With orientation 6 and a width of
      // 4, the top left pixel has column 0 and row 0, counted from below: 3 * 4 + 0 = 12, the
      // bottom left one of the source.
      const int32_t column = turn.swaps_sides ? y : x, row = turn.swaps_sides ? x : y;
      const int32_t from =
          (turn.from_below ? last - row : row) * square.width + (turn.from_right ? last - column : column);
      std::copy_n(&square.pixels[4 * from], 4, &upright.pixels[4 * (y * square.width + x)]);
    }
  }
  return upright;
}

}  // namespace launcher
