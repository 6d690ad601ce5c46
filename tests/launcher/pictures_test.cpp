#include "launcher/content/pictures.h"

#include <gtest/gtest.h>

#include "tests/support/temporary_folder.h"

using namespace launcher;

namespace {

Image Filled(int32_t width, int32_t height, std::vector<uint8_t> rgba) {
  Image image{{}, width, height};
  for (int32_t pixel = 0; pixel < width * height; ++pixel)
    image.pixels.insert(image.pixels.end(), rgba.begin(), rgba.end());
  return image;
}

void Paint(Image& image, int32_t first_column, int32_t last_column, std::vector<uint8_t> rgba) {
  for (int32_t y = 0; y < image.height; ++y) {
    for (int32_t x = first_column; x <= last_column; ++x) {
      std::copy(rgba.begin(), rgba.end(), image.pixels.begin() + 4 * (y * image.width + x));
    }
  }
}

}  // namespace

TEST(Pictures, AreReadAsWritten) {
  TemporaryFolder folder;
  const std::wstring file = (folder / "avatar.png").wstring();
  Image image = Filled(5, 3, {10, 20, 30, 200});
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
  Paint(photo, 50, 99, {0, 0, 0, 255});
  Paint(photo, 100, 149, {255, 255, 255, 255});
  ASSERT_TRUE(WritePng(file, photo));
  for (const int32_t size : {256, 41}) {
    const auto scaled = LoadImageScaled(file, size);
    ASSERT_TRUE(scaled);
    ASSERT_EQ(scaled->pixels.size(), 4u * size * size);
    int greys = 0;
    for (int32_t x = 0; x < size; ++x) {
      const uint8_t* pixel = &scaled->pixels[4 * (size * (size / 2) + x)];
      EXPECT_EQ(pixel[0], pixel[1]) << "red shows at " << x;
      greys += pixel[0] > 20 && pixel[0] < 235;
    }
    EXPECT_GT(greys, 0) << size;
    EXPECT_LT(scaled->pixels[4 * (size * (size / 2))], 5);
    EXPECT_GT(scaled->pixels[4 * (size * (size / 2) + size - 1)], 250);
  }
}
