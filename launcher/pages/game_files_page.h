// The first start: what its four steps keep.
#pragma once

#include <chrono>
#include <cstdint>
#include <future>
#include <optional>
#include <string>

#include "launcher/content/disc_image.h"
#include "launcher/parts/file_dialog.h"

namespace launcher {

enum class SetupStep : int32_t { kWelcome = 0, kDiscImage = 1, kInstallation = 2, kReady = 3 };

struct ExtractionRate {
  std::chrono::steady_clock::time_point sampled{};  // when `bytes` were done; none before the first sample
  uint64_t bytes = 0;
  double bytes_per_second = 0;  // smoothed; 0: not known yet
};

struct GameFilesState {
  SetupStep step = SetupStep::kWelcome;
  bool focus_pending = true;  // the step's default button takes the focus
  std::string image_name;     // of the image being checked
  std::future<IsoCheck> check;
  std::optional<IsoCheck> last_check;
  std::string install_error;
  ExtractionRate rate;
  FileDialog dialog;
};

}  // namespace launcher
