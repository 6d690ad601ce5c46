/*
 * Copies a file to the first free name beside it, from ".old" and ".old2" up to ".old999"; a name
 * that can't be looked up doesn't count as free.
 */
#include "files/files.h"

namespace files {

bool KeepCopy(const Path& file) {
  std::error_code error;
  if (!std::filesystem::exists(file, error) && !error) return true;
  for (int number = 1; number < 1000; ++number) {
    Path copy = file;
    copy += number == 1 ? ".old" : ".old" + std::to_string(number);
    if (!std::filesystem::exists(copy, error) && !error) return Copy(file, copy) && Flush(copy);
  }
  return false;
}

}  // namespace files
