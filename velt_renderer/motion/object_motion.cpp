/*
 * Records the vertex constants of each draw and looks up the draws with the same key in the frame
 * before, to tell whether the draw has changed and what its constants were. Two frames take turns:
 * one is filled while the other, sorted by EndFrame, is searched. Meanwhile Tally gathers which
 * registers hold one value throughout the frame; EndFrame turns that into the set that the next
 * frame's comparisons leave out.
 */
#include "velt_renderer/motion/object_motion.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstring>
#include <string>

#include "rex/logging.h"

namespace velt_renderer {
namespace {

// Keeps the sum in Distance finite: 256 constants of 4 components give at most about 1.0e33, well
// within a float.
constexpr float kFarthest = 1.0e30f;  // what a component counts at most, and where it is no number
constexpr int kMaxMessages = 8;

// Compares bits, not numbers: a NaN equals the same NaN, while 0 and -0 differ.
bool Same(const ObjectMotion::Constant* a, const ObjectMotion::Constant* b, uint32_t count) {
  return std::memcmp(a, b, sizeof(ObjectMotion::Constant) * count) == 0;
}

}  // namespace

void ObjectMotion::Tally(const Constant* constants, const uint8_t* registers, uint32_t count) {
  ++draw_count_;
  for (uint32_t i = 0; i < count; ++i) {
    const uint8_t number = registers[i];
    // A count of zero marks the first use in this frame, so first_values_ needs no clearing
    // between frames.
    if (use_counts_[number]++ == 0) {
      first_values_[number] = constants[i];
    } else if (!differs_[number] && !Same(&constants[i], &first_values_[number], 1)) {
      differs_.set(number);
    }
  }
}

// Runs hold positions in the draw's list of constants, not register numbers. With registers 0, 1,
// 4, 5, 8 and 4 shared, they are 0 to 2 and 3 to 5, ends excluded.
void ObjectMotion::FindRuns(const uint8_t* registers, uint32_t count) {
  runs_.clear();
  for (uint32_t i = 0; i < count; ++i) {
    if (shared_[registers[i]]) continue;
    if (!runs_.empty() && runs_.back().end == i) {
      ++runs_.back().end;
    } else {
      runs_.push_back({i, i + 1});
    }
  }
}

const ObjectMotion::Constant* ObjectMotion::Record(uint64_t key, const Constant* constants, const uint8_t* registers,
                                                   uint32_t count, const Constant** previous) {
  if (previous) *previous = nullptr;
  Tally(constants, registers, count);
  Frame& frame = frames_[current_];
  frame.entries.push_back({key, static_cast<uint32_t>(frame.constants.size()), count});
  frame.constants.insert(frame.constants.end(), constants, constants + count);

  const Frame& last = frames_[current_ ^ 1];
  const auto first = std::ranges::lower_bound(last.index, key, {}, &std::pair<uint64_t, uint32_t>::first);
  if (first == last.index.end() || first->first != key) return nullptr;
  // With a single draw of that key there is nothing to choose between, and the distance needn't be
  // computed.
  const bool is_only_one = std::next(first) == last.index.end() || std::next(first)->first != key;
  ++counts_.matched;
  FindRuns(registers, count);

  const Constant* nearest = nullptr;
  float least = 0;
  for (auto candidate = first; candidate != last.index.end() && candidate->first == key; ++candidate) {
    const Entry& entry = last.entries[candidate->second];
    // The runs were made for this draw's count and could reach past the end of a shorter list.
    if (entry.count != count) continue;
    const Constant* const its = last.constants.data() + entry.first;
    // Any draw of the same key with equal constants settles it: the object stood still, even if
    // the order of the draws has changed.
    if (SameConstants(its, constants, 0, 0)) {
      if (previous) *previous = its;
      return nullptr;
    }
    const float distance = is_only_one ? 0 : Distance(its, constants);
    if (!nearest || distance < least) nearest = its, least = distance;
  }
  if (!nearest) return nullptr;
  ++counts_.found;
  if (previous) *previous = nearest;
  return nearest;
}

bool ObjectMotion::SameConstants(const Constant* a, const Constant* b, uint32_t skip_begin, uint32_t skip_end) const {
  const auto same = [&](uint32_t begin, uint32_t end) {
    return begin >= end || Same(a + begin, b + begin, end - begin);
  };
  return std::ranges::all_of(runs_, [&](const Run& run) {
    // Compares what a run has before and after the skipped part. A run from 2 to 10 with 4 to 8
    // skipped leaves 2 to 4 and 8 to 10; a skip from 0 to 0 leaves the whole run.
    return same(run.begin, std::min(skip_begin, run.end)) && same(std::max(skip_end, run.begin), run.end);
  });
}

float ObjectMotion::Distance(const Constant* a, const Constant* b) const {
  float distance = 0;
  for (const Run& run : runs_) {
    for (uint32_t i = run.begin; i < run.end; ++i) {
      for (int component = 0; component < 4; ++component) {
        const float difference = std::abs(a[i].values[component] - b[i].values[component]);
        // The comparison is false for a NaN as well, which then counts as kFarthest.
        distance += difference < kFarthest ? difference : kFarthest;
      }
    }
  }
  return distance;
}

void ObjectMotion::DecideShared() {
  Registers shared;
  for (size_t number = 0; number < shared.size(); ++number) {
    const int32_t uses = use_counts_[number];
    // Of 100 draws, at least 50 must use the register, all with the same value. The minimum of two
    // keeps a lone draw from making all its registers shared.
    shared.set(number, !differs_[number] && uses >= 2 && 2 * uses >= draw_count_);
  }
  if (shared == shared_) return;
  shared_ = shared;
  static std::atomic<int> messages{0};
  if (messages++ >= kMaxMessages) return;
  std::string names;
  for (size_t number = 0; number < shared.size(); ++number) {
    if (shared[number]) names += " c" + std::to_string(number);
  }
  rex::log::Info("[velt_renderer] object motion: the registers the main view shares:{}", names);
}

void ObjectMotion::EndFrame() {
  // A frame without draws keeps the shared registers found before.
  if (draw_count_ > 0) DecideShared();
  use_counts_.fill(0);
  differs_.reset();
  draw_count_ = 0;

  Frame& ended = frames_[current_];
  for (uint32_t i = 0; i < ended.entries.size(); ++i) ended.index.push_back({ended.entries[i].key, i});
  // Pairs sort by key, then by entry, so draws with the same key stay in the order they were
  // recorded.
  std::ranges::sort(ended.index);
  current_ ^= 1;
  Frame& next = frames_[current_];
  // This is the frame that was searched until now, so the pointers that Record gave out end here.
  next.entries.clear();
  next.constants.clear();
  next.index.clear();
}

}  // namespace velt_renderer
