/*
 * Writes small pictures with known pixels into a temporary folder, reads them back and compares
 * what comes out. The helpers build RGBA images in memory, four bytes to a pixel and row after
 * row, and the tests use the same layout to find single pixels in the results. Covered are the
 * exact round trip, the refusal of unfit input, the crop and smoothing of scaled photos, and the
 * turning of photos by their orientation tag.
 */
#include "launcher/content/pictures.h"

#include <gtest/gtest.h>

#include "tests/support/temporary_folder.h"

using namespace launcher;
using namespace std::string_literals;

namespace {

// The colour must have four bytes, as the places of pixels are computed with that size.
Image Filled(int32_t width, int32_t height, std::vector<uint8_t> rgba) {
  Image image{{}, width, height};
  for (int32_t pixel = 0; pixel < width * height; ++pixel)
    image.pixels.insert(image.pixels.end(), rgba.begin(), rgba.end());
  return image;
}

// Both columns are included: 2 to 3 paints two columns in each row.
void Paint(Image& image, int32_t first_column, int32_t last_column, std::vector<uint8_t> rgba) {
  for (int32_t y = 0; y < image.height; ++y) {
    for (int32_t x = first_column; x <= last_column; ++x) {
      // Rows follow each other without padding. In an image 5 wide, the pixel at x 2, y 1 begins
      // at byte 4 * (1 * 5 + 2) = 28.
      std::copy(rgba.begin(), rgba.end(), image.pixels.begin() + 4 * (y * image.width + x));
    }
  }
}

}  // namespace

TEST(Pictures, AreReadAsWritten) {
  TemporaryFolder folder;
  const std::wstring file = (folder / "avatar.png").wstring();
  Image image = Filled(5, 3, {10, 20, 30, 200});
  // Fully transparent pixels with a colour: the colour has to survive although it can't be seen.
  Paint(image, 2, 3, {250, 0, 5, 0});
  ASSERT_TRUE(WritePng(file, image));
  const auto read = DecodeImageFile(file);
  ASSERT_TRUE(read);
  EXPECT_EQ(read->width, 5);
  EXPECT_EQ(read->pixels, image.pixels);
  const std::string bytes = ReadBytes(file);
  EXPECT_EQ(DecodeImage({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()})->pixels, image.pixels);
  EXPECT_FALSE(WritePng((folder / "missing" / "a.png").wstring(), image));
}

TEST(Pictures, RefuseWhatIsTooLargeOrNoPicture) {
  TemporaryFolder folder;
  // Writing has no such limit as reading: both files are written, but the one 1025 wide is refused
  // and the one 1024 wide is read.
  ASSERT_TRUE(WritePng((folder / "wide.png").wstring(), Filled(1025, 16, {1, 2, 3, 255})));
  ASSERT_TRUE(WritePng((folder / "fits.png").wstring(), Filled(1024, 16, {1, 2, 3, 255})));
  WriteBytes(folder / "text.png", "no picture");
  EXPECT_FALSE(DecodeImageFile((folder / "wide.png").wstring()));
  EXPECT_TRUE(DecodeImageFile((folder / "fits.png").wstring()));
  EXPECT_FALSE(DecodeImageFile((folder / "text.png").wstring()));
  EXPECT_FALSE(LoadImageScaled((folder / "text.png").wstring(), 256));
  EXPECT_FALSE(DecodeImage({}));
}

TEST(Pictures, PhotosKeepTheirMiddleAndAreScaledSmoothly) {
  TemporaryFolder folder;
  const std::wstring file = (folder / "photo.png").wstring();
  // What lies outside columns 50 to 149 is red, and must not show.
  Image photo = Filled(201, 100, {255, 0, 0, 255});
  // The middle square is as wide as the photo is high, 100 columns. (201 - 100) / 2 rounds down to
  // 50, which makes it columns 50 to 149, half black and half white.
  Paint(photo, 50, 99, {0, 0, 0, 255});
  Paint(photo, 100, 149, {255, 255, 255, 255});
  ASSERT_TRUE(WritePng(file, photo));
  // One size enlarges the square of 100 pixels, the other shrinks it, to an odd size.
  for (const int32_t size : {256, 41}) {
    const auto scaled = LoadImageScaled(file, size);
    ASSERT_TRUE(scaled);
    ASSERT_EQ(scaled->pixels.size(), 4u * size * size);
    int greys = 0;
    for (int32_t x = 0; x < size; ++x) {
      // A pixel of the middle row: for size 41 that is row 20. Red would show as a first channel
      // that differs from the second.
      const uint8_t* pixel = &scaled->pixels[4 * (size * (size / 2) + x)];
      EXPECT_EQ(pixel[0], pixel[1]) << "red shows at " << x;
      greys += pixel[0] > 20 && pixel[0] < 235;
    }
    // Greys arise only where black and white are mixed; picking the nearest pixel would give none.
    EXPECT_GT(greys, 0) << size;
    EXPECT_LT(scaled->pixels[4 * (size * (size / 2))], 5);
    EXPECT_GT(scaled->pixels[4 * (size * (size / 2) + size - 1)], 250);
  }
}

// Its quarters are white, light grey, dark grey and black.
TEST(Pictures, PhotosAreUprightHoweverTheCameraWasHeld) {
  constexpr uint8_t kJpeg[] = {
      0xFF, 0xD8, 0xFF, 0xDB, 0x00, 0x43, 0x00, 0x0D, 0x09, 0x0A, 0x0B, 0x0A, 0x08, 0x0D, 0x0B, 0x0A, 0x0B, 0x0E, 0x0E,
      0x0D, 0x0F, 0x13, 0x20, 0x15, 0x13, 0x12, 0x12, 0x13, 0x27, 0x1C, 0x1E, 0x17, 0x20, 0x2E, 0x29, 0x31, 0x30, 0x2E,
      0x29, 0x2D, 0x2C, 0x33, 0x3A, 0x4A, 0x3E, 0x33, 0x36, 0x46, 0x37, 0x2C, 0x2D, 0x40, 0x57, 0x41, 0x46, 0x4C, 0x4E,
      0x52, 0x53, 0x52, 0x32, 0x3E, 0x5A, 0x61, 0x5A, 0x50, 0x60, 0x4A, 0x51, 0x52, 0x4F, 0xFF, 0xC0, 0x00, 0x0B, 0x08,
      0x00, 0x10, 0x00, 0x10, 0x01, 0x01, 0x11, 0x00, 0xFF, 0xC4, 0x00, 0x15, 0x00, 0x01, 0x01, 0x00, 0x00, 0x00, 0x00,
      0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x06, 0x07, 0xFF, 0xC4, 0x00, 0x14, 0x10, 0x01, 0x00,
      0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0xFF, 0xDA, 0x00, 0x08,
      0x01, 0x01, 0x00, 0x00, 0x3F, 0x00, 0xA7, 0x05, 0x85, 0x85, 0x3F, 0xFF, 0xD9};
  const std::string jpeg(reinterpret_cast<const char*>(kJpeg), sizeof kJpeg);
  constexpr int kSize = 8, kLast = kSize - 1;
  // Indexed by the orientation, which begins at 1, so the first entry is unused. The corners are
  // top left, top right, bottom left and bottom right, from white (W) through light (+) and dark
  // grey (-) to black (B).
  const char* const expected[] = {"", "W+-B", "+WB-", "B-+W", "-BW+", "W-+B", "-WB+", "B+-W", "+BW-"};
  TemporaryFolder folder;
  const std::wstring file = (folder / "photo.jpg").wstring();
  for (char orientation = 1; orientation <= 8; ++orientation) {
    for (const bool big_endian : {true, false}) {
      // The suffix s keeps the zero bytes, at which a plain C string would end. The segment's
      // length, 0x22, counts itself but not the two marker bytes before it, hence the resize to 2
      // + 0x22 below.
      std::string exif = "\xFF\xE1\0\x22"s + "Exif\0\0"s;
      exif += big_endian ? "MM\0\x2A\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0"s
                         : "II\x2A\0\x08\0\0\0\x01\0\x12\x01\x03\0\x01\0\0\0"s;
      // The value has two bytes. In big endian the zero byte has just been written and this is the
      // low byte; in little endian this comes first and the resize adds the zero after it.
      exif += orientation;
      exif.resize(2 + 0x22);
      // The segment goes right behind the two bytes that start a JPEG.
      WriteBytes(file, jpeg.substr(0, 2) + exif + jpeg.substr(2));
      const auto photo = LoadImageScaled(file, kSize);
      ASSERT_TRUE(photo);
      std::string corners;
      // Pixels 0, 7, 56 and 63 of the 8 by 8 result. Dividing by 64 sorts a brightness into four
      // steps, so 200 gives 3, a W, and small losses of the compression don't matter.
      for (const int pixel : {0, kLast, kLast * kSize, kLast * kSize + kLast})
        corners += "B-+W"[photo->pixels[4 * pixel] / 64];
      EXPECT_EQ(corners, expected[static_cast<int>(orientation)]) << int(orientation);
    }
  }
}
