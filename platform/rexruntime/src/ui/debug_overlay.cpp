/*
 * Draws a small overlay with the frame rate, the frame time and a graph of recent frame times. The
 * numbers come from the given function if there is one, else from ImGui's frame rate and the time
 * between two draws. The window takes no input, so clicks pass through it.
 */
#include <fmt/format.h>

#include <algorithm>
#include <vector>

#include "rex/ui/dialogs.h"
#include "widgets.h"

namespace rex::ui {
namespace {

constexpr size_t kShownFrames = 180;

}  // namespace

DebugOverlayDialog::DebugOverlayDialog(ImGuiDrawer* drawer, std::function<FrameStats()> statistics)
    : ImGuiDialog(drawer), statistics_(std::move(statistics)), last_draw_(std::chrono::steady_clock::now()) {}

void DebugOverlayDialog::Draw(ImGuiIO& io) {
  const auto time = std::chrono::steady_clock::now();
  const double seconds = std::chrono::duration<double>(time - std::exchange(last_draw_, time)).count();
  FrameStats now{.frames_per_second = io.Framerate, .frame_milliseconds = 1000 * seconds};
  if (statistics_) now = statistics_();
  frames_.push_back(static_cast<float>(now.frame_milliseconds));
  if (frames_.size() > kShownFrames) frames_.pop_front();
  // PlotLines needs the values in one block, which a deque doesn't give. At least one value was
  // just added, so the longest exists.
  const std::vector<float> times(frames_.begin(), frames_.end());
  const float longest = *std::ranges::max_element(times);

  const float scale = drawer_->scale();
  ImGui::SetNextWindowPos({14 * scale, 14 * scale});
  ImGui::SetNextWindowBgAlpha(0.72f);
  ImGui::Begin("##debug", nullptr,
               ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoInputs | ImGuiWindowFlags_AlwaysAutoResize |
                   ImGuiWindowFlags_NoNav);
  Heading(*drawer_, fmt::format("{:.0f} fps", now.frames_per_second).c_str(), 24);
  ImGui::SameLine();
  DimmedText(fmt::format("{:.1f} ms, longest {:.1f} ms", now.frame_milliseconds, longest));
  // The graph's top is at least 40 ms, so small changes don't look like spikes: a 20 ms frame
  // reaches half the height, while a longest frame of 100 ms raises the top to 100.
  ImGui::PlotLines("##times", times.data(), static_cast<int>(times.size()), 0, nullptr, 0.0f, std::max(40.0f, longest),
                   {280 * scale, 60 * scale});
  DimmedText(fmt::format("{:.0f} x {:.0f}", io.DisplaySize.x, io.DisplaySize.y));
  ImGui::End();
}

}  // namespace rex::ui
