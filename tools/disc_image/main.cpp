// write_disc_image FOLDER IMAGE: writes a folder's files as a game disc's image.
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "tools/disc_image/disc_image_writer.h"

// Reads each regular file below the folder into memory, builds the volume from them and writes it
// out. Returns 2 for wrong arguments and 1 when no file was found or the image couldn't be
// written.
int main(int argument_count, char** arguments) {
  if (argument_count != 3) {
    std::fputs("write_disc_image FOLDER IMAGE\n", stderr);
    return 2;
  }
  std::vector<tools::DiscFile> files;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(arguments[1])) {
    if (!entry.is_regular_file()) continue;
    std::ifstream stream(entry.path(), std::ios::binary);
    files.push_back({std::filesystem::relative(entry.path(), arguments[1]).generic_string(),
                     std::vector<uint8_t>(std::istreambuf_iterator<char>(stream), {})});
  }
  const std::vector<uint8_t> volume = tools::WriteDiscVolume(files);
  std::ofstream image(arguments[2], std::ios::binary);
  image.write(reinterpret_cast<const char*>(volume.data()), static_cast<std::streamsize>(volume.size()));
  // Closing flushes the last bytes, so the check below sees their failure too.
  image.close();
  return files.empty() || !image ? 1 : 0;
}
