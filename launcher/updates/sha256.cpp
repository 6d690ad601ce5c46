/*
 * Turns the contents of a file into the text of its SHA-256. The file goes in pieces of 1 MiB
 * through one hash object of the Windows CNG library, so a large archive needs little memory. A
 * failed read or hash step ends in an empty string.
 */
#include "launcher/updates/sha256.h"

#include <windows.h>

#include <bcrypt.h>  // needs the former

#include <array>
#include <vector>

#include "files/file_handle.h"

namespace launcher {
namespace {

// Windows' own hashing. A step that failed makes the whole hash fail.
class Sha256 {
 public:
  Sha256() : ok_(BCryptOpenAlgorithmProvider(&algorithm_, BCRYPT_SHA256_ALGORITHM, nullptr, 0) == 0) {
    ok_ = ok_ && BCryptCreateHash(algorithm_, &hash_, nullptr, 0, nullptr, 0, 0) == 0;
  }
  ~Sha256() {
    if (hash_) BCryptDestroyHash(hash_);
    if (algorithm_) BCryptCloseAlgorithmProvider(algorithm_, 0);
  }
  Sha256(const Sha256&) = delete;
  Sha256& operator=(const Sha256&) = delete;

  void Add(std::vector<UCHAR>& bytes, size_t count) {
    ok_ = ok_ && BCryptHashData(hash_, bytes.data(), static_cast<ULONG>(count), 0) == 0;
  }
  bool Finish(std::array<UCHAR, 32>& digest) {
    return ok_ && BCryptFinishHash(hash_, digest.data(), static_cast<ULONG>(digest.size()), 0) == 0;
  }

 private:
  // The handles stand before ok_ because members start in this order. Were ok_ first, these nulls
  // would overwrite the algorithm handle that its initializer had just opened.
  BCRYPT_ALG_HANDLE algorithm_ = nullptr;
  BCRYPT_HASH_HANDLE hash_ = nullptr;
  bool ok_;
};

}  // namespace

std::string Sha256OfFile(const std::filesystem::path& path) {
  const auto file = files::FileHandle::ForReading(path, FILE_FLAG_SEQUENTIAL_SCAN);
  if (!file) return {};
  Sha256 hash;
  std::vector<UCHAR> piece(1 << 20);
  uint64_t left = file.Size();
  while (const size_t size = file.Read(piece.data(), piece.size())) {
    hash.Add(piece, size);
    left -= size;
  }
  std::array<UCHAR, 32> digest;
  // The loop ends at the first read that gives nothing, so only a remainder of exactly 0 shows
  // that the whole file was hashed. A file that grew meanwhile wraps `left` around, which is
  // refused as well.
  if (left != 0 || !hash.Finish(digest)) return {};
  std::string text;
  for (const UCHAR byte : digest) {
    text += "0123456789abcdef"[byte >> 4];
    text += "0123456789abcdef"[byte & 15];
  }
  return text;
}

}  // namespace launcher
