/*
 * Shows captured log lines over the upper half of the window, with a text filter, a lowest level
 * and a button that copies what is shown. On each draw, Update first copies the sink's ring if
 * something was logged, then rebuilds the list of line indices that pass the filter. Drawing then
 * works from these copies without holding the sink's lock.
 */
#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <vector>

#include "app/log_capture_sink.h"
#include "rex/ui/dialogs.h"
#include "widgets.h"

namespace rex::ui {
namespace {

// The position in this list is compared directly with spdlog's level numbers, so the order must
// match: 0 is trace, 3 is warn, and 4 is err, which lets critical (5) through too.
constexpr std::array<const char*, 5> kLevels = {"Everything", "Debug and up", "Info and up", "Warnings and errors",
                                                "Errors"};

ImVec4 ColourOf(spdlog::level::level_enum level) {
  switch (level) {
    case spdlog::level::trace:
    case spdlog::level::debug:
      return ImGui::GetStyleColorVec4(ImGuiCol_TextDisabled);
    case spdlog::level::warn:
      return {0.98f, 0.78f, 0.30f, 1};
    case spdlog::level::err:
    case spdlog::level::critical:
      return {0.97f, 0.45f, 0.42f, 1};
    default:
      return ImGui::GetStyleColorVec4(ImGuiCol_Text);
  }
}

}  // namespace

struct ConsoleDialog::State {
  std::shared_ptr<LogCaptureSink> sink;
  ImGuiTextFilter filter;
  int level = 0;
  uint64_t seen_total = 0;
  std::vector<LogCaptureSink::Entry> lines;  // a copy, so that nobody who logs waits for the picture
  // Indices into lines, so it must be rebuilt whenever lines is replaced.
  std::vector<size_t> shown;
  bool filter_changed = true;
  bool just_opened = true;

  void Update();
};

void ConsoleDialog::State::Update() {
  if (!sink) return;
  {
    std::lock_guard lock(sink->lock);
    // With neither new lines nor a new filter, the lists of the last frame still hold.
    if (sink->total == seen_total && !filter_changed) return;
    if (sink->total != seen_total) {
      lines.clear();
      // Adding the capacity keeps the unsigned difference from wrapping below zero. With a
      // capacity of 100, next 3 and count 3 give 100, which is slot 0; a full ring with next 3
      // gives 3, the slot to be overwritten next.
      const uint64_t oldest = sink->next + LogCaptureSink::kCapacity - sink->count;
      for (uint64_t i = 0; i < sink->count; ++i) lines.push_back(sink->ring[(oldest + i) % LogCaptureSink::kCapacity]);
      seen_total = sink->total;
    }
  }
  filter_changed = false;
  shown.clear();
  for (size_t i = 0; i < lines.size(); ++i) {
    if (lines[i].level >= level && filter.PassFilter(lines[i].line.c_str())) shown.push_back(i);
  }
}

ConsoleDialog::ConsoleDialog(ImGuiDrawer* drawer, std::shared_ptr<LogCaptureSink> lines)
    : ImGuiDialog(drawer), state_(std::make_unique<State>()) {
  state_->sink = std::move(lines);
}

ConsoleDialog::~ConsoleDialog() = default;

void ConsoleDialog::Draw(ImGuiIO& io) {
  State& state = *state_;
  state.Update();
  const float scale = drawer_->scale();
  ImGui::SetNextWindowPos({0, 0});
  ImGui::SetNextWindowSize({io.DisplaySize.x, io.DisplaySize.y * 0.5f});
  ImGui::PushStyleVar(ImGuiStyleVar_WindowRounding, 0.0f);
  ImGui::Begin("##console", nullptr, ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove);
  ImGui::PopStyleVar();

  Heading(*drawer_, "Console", 22);
  ImGui::SameLine(0, 24 * scale);
  ImGui::SetNextItemWidth(300 * scale);
  if (std::exchange(state.just_opened, false)) ImGui::SetKeyboardFocusHere();
  if (ImGui::InputTextWithHint("##filter", "Show lines with ...", state.filter.InputBuf,
                               sizeof(state.filter.InputBuf))) {
    state.filter.Build();
    // Update has already run for this frame, so the new filter shows its effect in the next one.
    state.filter_changed = true;
  }
  ImGui::SameLine();
  ImGui::SetNextItemWidth(200 * scale);
  // The |= keeps a change which the text box reported in this same frame.
  state.filter_changed |= ImGui::Combo("##level", &state.level, kLevels.data(), static_cast<int>(kLevels.size()));
  ImGui::SameLine();
  if (ImGui::Button("Copy")) {
    std::string text;
    for (const size_t line : state.shown) text += state.lines[line].line + "\n";
    ImGui::SetClipboardText(text.c_str());
  }
  TextAtRight(fmt::format("{} of {} lines", state.shown.size(), state.seen_total),
              ImGui::GetStyleColorVec4(ImGuiCol_TextDisabled));

  ImGui::BeginChild("lines", {0, 0}, ImGuiChildFlags_AlwaysUseWindowPadding, ImGuiWindowFlags_HorizontalScrollbar);
  ImGui::PushFont(nullptr, 16);
  ImGui::PushStyleVar(ImGuiStyleVar_ItemSpacing, ImVec2(0, 1 * scale));
  // Read before the lines are added, so it tells whether the player was at the bottom. New lines
  // then scroll into view only in that case, and someone reading further up isn't pulled away.
  const bool at_end = ImGui::GetScrollY() >= ImGui::GetScrollMaxY();
  ImGuiListClipper clipper;
  clipper.Begin(static_cast<int>(state.shown.size()));
  while (clipper.Step()) {
    for (int i = clipper.DisplayStart; i < clipper.DisplayEnd; ++i) {
      const LogCaptureSink::Entry& entry = state.lines[state.shown[i]];
      ImGui::PushStyleColor(ImGuiCol_Text, ColourOf(entry.level));
      // Log text goes out unformatted, so a percent sign in it does no harm.
      ImGui::TextUnformatted(entry.line.data(), entry.line.data() + entry.line.size());
      ImGui::PopStyleColor();
    }
  }
  if (at_end) ImGui::SetScrollHereY(1.0f);
  ImGui::PopStyleVar();
  ImGui::PopFont();
  ImGui::EndChild();
  ImGui::End();
}

}  // namespace rex::ui
