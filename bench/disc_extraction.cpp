// Extracting a disc image beside a plain copy of the same bytes.
#include <windows.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "launcher/content/disc_image.h"
#include "launcher/content/iso_extraction.h"
#include "tools/disc_image/disc_image_writer.h"

namespace {

constexpr size_t kFiles = 40;
constexpr size_t kFileSize = 24 << 20;
constexpr int kRounds = 5;

// Runs the work once and takes the time until it returns. Work that goes on in another thread has
// to wait for that thread itself, as the extraction below does.
template <typename Work>
double Seconds(const Work& work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

}  // namespace

int main() {
  const std::filesystem::path folder = std::filesystem::temp_directory_path() / "quorvane_bench_extraction";
  std::filesystem::create_directories(folder);
  const std::wstring image = folder / "image.iso";
  {
    // The block ends before anything is timed, which frees the files' 960 MiB and the volume built
    // from them.
    std::vector<tools::DiscFile> files;
    for (size_t index = 0; index < kFiles; ++index) {
      files.push_back(
          {"folder/" + std::to_string(index), std::vector<uint8_t>(kFileSize, static_cast<uint8_t>(index))});
    }
    const std::vector<uint8_t> volume = tools::WriteDiscVolume(files);
    // The stream is a temporary: it is flushed and closed at the end of this statement, before the
    // image is opened for its listing.
    std::ofstream(std::filesystem::path(image), std::ios::binary)
        .write(reinterpret_cast<const char*>(volume.data()), static_cast<std::streamsize>(volume.size()));
  }
  launcher::DiscListing listing;
  if (launcher::OpenDiscImage(image, listing) != launcher::kDiscListed) return 1;

  // Larger than a round can be expected to take, so that the first round replaces it and the
  // fastest of the five remains.
  double copy = 1e9;
  double extraction = 1e9;
  for (int round = 0; round < kRounds; ++round) {
    copy = std::min(copy, Seconds([&] { CopyFileW(image.c_str(), (folder / "copy").c_str(), FALSE); }));
    std::filesystem::remove(folder / "copy");
    extraction = std::min(extraction, Seconds([&] {
                            launcher::IsoExtraction worker;
                            // The extraction runs on after Start returns, so its state is polled
                            // about once a millisecond. The listing was read beforehand and isn't
                            // part of the time.
                            worker.Start(image, listing, folder / "assets");
                            while (worker.Snapshot().state == launcher::IsoExtraction::kRunning) Sleep(1);
                          }));
    std::filesystem::remove_all(folder / "assets");
  }
  // The product comes before the shift: 40 files of 24 MiB give 960.
  std::printf("%zu MiB: plain copy %.2f s, extraction %.2f s, ratio %.2f\n", kFiles * kFileSize >> 20, copy, extraction,
              extraction / copy);
  std::filesystem::remove_all(folder);
}
