// Compares what the state tracker rebuilt for a draw with what the GPU plugin drew with, and counts what differs.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include <fmt/format.h>

#include "rex/system/graphics_system.h"
#include "velt_renderer/capture/state_tracker.h"

namespace velt_renderer {

struct RecordedDraw {  // as the state tracker rebuilt it
  struct Program {
    uint64_t hash = 0;  // 0: none
    bool immediate = false;
  };

  uint32_t number = 0;
  uint8_t call_id = 0;
  uint32_t frame = 0;
  uint32_t start = 0, end = 0;            // of the call's packets
  bool complete = true;                   // all of them could be read
  std::vector<uint32_t> state;            // of the registers that the device has copies of, block by block
  std::array<uint32_t, 0x928> constants;  // from 0x4000 on
  Program programs[2];                    // vertex, pixel

  uint32_t executions = 0;  // by the GPU plugin: more than one where a draw is repeated for each tile
  std::vector<uint32_t> first_execution;
};

class DrawComparison {
 public:
  explicit DrawComparison(const Profile::DeviceLayout& layout) : layout_(layout) {}

  // What the tracker has rebuilt by now.
  std::unique_ptr<RecordedDraw> Record(const StateTracker::Snapshot& snapshot, const StateTracker& tracker) const;
  void Compare(RecordedDraw& draw, const rex::system::DrawEvent& event);
  void Clear();

  uint64_t full_matches() const { return found_.full_matches; }
  uint64_t without_analysis() const { return found_.without_analysis; }
  std::vector<std::string> Report() const;  // the rest, line by line

 private:
  struct Mismatch {
    uint32_t count = 0;
    uint32_t cpu = 0, gpu = 0, draw = 0;  // the first time
  };
  struct MismatchTable {
    std::map<uint32_t, Mismatch> rows;
    void Add(uint32_t key, uint32_t cpu, uint32_t gpu, uint32_t draw);
    std::string Format(size_t limit, const std::function<std::string(uint32_t key)>& name) const;
  };
  struct ProgramMismatches {
    uint32_t count = 0, immediate = 0;
    std::set<std::pair<uint64_t, uint64_t>> hashes;  // the tracker's and the plugin's; the first few
  };
  struct Findings {
    MismatchTable render_state, vertex_fetch, fetch_slots, floats[2], bools, loops, tiles;
    uint64_t floats_compared[2] = {};
    ProgramMismatches programs[2];
    std::set<uint64_t> exporting_shaders;
    std::set<std::pair<uint32_t, uint32_t>> constant_bases;
    std::vector<std::string> examples;
    uint64_t full_matches = 0, without_analysis = 0;
  };

  void CompareRenderState(const RecordedDraw& draw, const rex::system::DrawEvent& event);
  void CompareFetchConstants(const RecordedDraw& draw, const rex::system::DrawEvent& event);
  void CompareFloats(int stage, const RecordedDraw& draw, const rex::system::DrawEvent& event);
  void CompareBoolsAndLoops(int stage, const RecordedDraw& draw, const rex::system::DrawEvent& event);
  void ComparePrograms(const RecordedDraw& draw, const rex::system::DrawEvent& event);
  void CompareExecutions(RecordedDraw& draw, const rex::system::DrawEvent& event);
  template <typename... Arguments>
  void Note(fmt::format_string<Arguments...> format, Arguments&&... arguments) {
    if (first_difference_.empty()) first_difference_ = fmt::format(format, std::forward<Arguments>(arguments)...);
  }

  const Profile::DeviceLayout& layout_;
  Findings found_;
  std::string first_difference_;  // of the draw being compared
};

}  // namespace velt_renderer
