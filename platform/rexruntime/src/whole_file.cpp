/*
 * Reads a whole file into a string, giving nothing unless the read reports success.
 */
#include "files/files.h"
#include "rex/filesystem.h"

namespace rex {

std::optional<std::string> ReadWholeFile(const std::filesystem::path& file) {
  std::string content;
  if (files::ReadWhole(file, content) != files::ReadResult::kRead) return std::nullopt;
  return content;
}

}  // namespace rex
