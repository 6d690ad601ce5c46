#include "tests/support/picture.h"

#include <cstdio>
#include <cstdlib>
#include <set>
#include <string>

Picture ReadPicture(const std::filesystem::path& file) {
  Picture picture;
  FILE* pipe = popen(("convert '" + file.string() + "' -depth 8 -alpha off ppm:-").c_str(), "r");
  if (!pipe) return picture;
  int most = 0;
  if (std::fscanf(pipe, "P6 %d %d %d", &picture.width, &picture.height, &most) == 3 && most == 255) {
    std::fgetc(pipe);
    picture.pixels.resize(3 * static_cast<size_t>(picture.width) * picture.height);
    if (std::fread(picture.pixels.data(), 1, picture.pixels.size(), pipe) != picture.pixels.size()) picture = {};
  }
  pclose(pipe);
  return picture;
}

namespace {
bool Near(const uint8_t* a, const uint8_t* b, int tolerance) {
  for (int channel = 0; channel < 3; ++channel) {
    if (std::abs(a[channel] - b[channel]) > tolerance) return false;
  }
  return true;
}
}  // namespace

double Difference(const Picture& a, const Picture& b, int tolerance) {
  if (a.width != b.width || a.height != b.height || a.pixels.empty()) return 1;
  size_t different = 0;
  for (size_t at = 0; at < a.pixels.size(); at += 3) different += !Near(&a.pixels[at], &b.pixels[at], tolerance);
  return static_cast<double>(different) / (a.pixels.size() / 3);
}

double ShareOfColour(const Picture& picture, uint32_t colour, int tolerance) {
  if (picture.pixels.empty()) return 0;
  const uint8_t wanted[3] = {static_cast<uint8_t>(colour >> 16), static_cast<uint8_t>(colour >> 8),
                             static_cast<uint8_t>(colour)};
  size_t found = 0;
  for (size_t at = 0; at < picture.pixels.size(); at += 3) found += Near(&picture.pixels[at], wanted, tolerance);
  return static_cast<double>(found) / (picture.pixels.size() / 3);
}

size_t CountColours(const Picture& picture) {
  std::set<uint32_t> colours;
  for (size_t at = 0; at < picture.pixels.size(); at += 3) {
    colours.insert(picture.pixels[at] << 16 | picture.pixels[at + 1] << 8 | picture.pixels[at + 2]);
  }
  return colours.size();
}
