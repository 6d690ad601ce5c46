/*
 * Finds the analogue input that a player moves, and its two end values, from readings passed in
 * with every frame. Start stores the readings at rest; Update then filters out small movements,
 * waits for one input to be held away from rest, and waits again until it has come back. The range
 * is returned once, in the frame that enters kDone, so the caller must take it then.
 * SetDeviceString edits the comma-separated text in which one value for each device is kept.
 */
#include "launcher/controls/calibration.h"

#include <algorithm>
#include <cstdlib>

#include "controllers/device_key.h"
#include "files/texts.h"

namespace launcher {
namespace {

using namespace std::chrono_literals;
using controllers::AnalogueInput;

constexpr int32_t kInputs = std::tuple_size_v<ControllerInputs>;
// The full travel of each input in the order of AnalogueInput, by which Travel divides. A stick's
// axis runs from -32768 to 32767, hence 65535; a trigger only from 0 to 32767.
constexpr ControllerInputs kRanges = {65535, 65535, 65535, 65535, 32767, 32767, 20000, 20000, 20000, 255};

constexpr std::chrono::milliseconds kHeld = 800ms, kReleased = 600ms, kPatience = 10s, kResultShown = 2500ms;

bool IsAcceleration(int32_t input) {
  return input >= static_cast<int32_t>(AnalogueInput::kAx) && input <= static_cast<int32_t>(AnalogueInput::kAz);
}

// For acceleration the limit grows with the distance from rest: 9000 away, a change must exceed
// 900 to count. Nearer than 6000 the limit stays at 600.
bool HasMoved(int32_t input, int32_t from, int32_t to, int32_t rest) {
  const int32_t distance = std::abs(to - from);
  if (IsAcceleration(input)) return distance > std::max(600, std::abs(to - rest) / 10);
  return distance >= (input == static_cast<int32_t>(AnalogueInput::kGip) ? 5 : 1025);
}

double Travel(int32_t input, int32_t from, int32_t to) { return std::abs(to - from) / double(kRanges[input]); }

double LeastTravel(CalibrationKind kind) { return kind == CalibrationKind::kWhammy ? 0.4 : 0.15; }

// Which input is the likelier one when several have moved.
int32_t Preference(int32_t input, CalibrationKind kind, bool game_input) {
  const AnalogueInput usual = kind == CalibrationKind::kWhammy ? AnalogueInput::kRx
                              : game_input                     ? AnalogueInput::kGip
                                                               : AnalogueInput::kRy;
  // A whole point between the ranks outweighs travel, which adds 1 at most: the usual input at 0.5
  // scores 2.5 and beats another axis at full travel with 2.0.
  if (input == static_cast<int32_t>(usual)) return 2;
  return input < static_cast<int32_t>(AnalogueInput::kAx) ? 1 : 0;
}

}  // namespace

void Calibration::Enter(CalibrationStep step, Clock::time_point now) {
  state = step;
  since = now;
}

void Calibration::Start(const ControllerInputs& inputs, Clock::time_point now) {
  rest = settled = inputs;
  changed_at.fill(now);
  input = -1;
  peak = 0;
  Enter(CalibrationStep::kHold, now);
}

void Calibration::Settle(const ControllerInputs& inputs, Clock::time_point now) {
  for (int32_t i = 0; i < kInputs; ++i) {
    // Compared with the last settled value, not the last frame, so trembling doesn't restart the
    // hold time while a slow drift still adds up. A stick settled at 10000 keeps that value at
    // 11000 and takes a new one at 11025.
    if (!HasMoved(i, settled[i], inputs[i], rest[i])) continue;
    settled[i] = inputs[i];
    changed_at[i] = now;
  }
}

int32_t Calibration::FindHeldInput(Clock::time_point now) const {
  int32_t found = -1;
  double best = 0;
  for (int32_t i = 0; i < kInputs; ++i) {
    const double travel = Travel(i, rest[i], settled[i]);
    const double score = Preference(i, kind, game_input) + std::min(travel, 1.0);
    // An input qualifies only after it has kept still for kHeld. With equal scores the earlier
    // input stays.
    if (travel < LeastTravel(kind) || now - changed_at[i] < kHeld || score <= best) continue;
    found = i;
    best = score;
  }
  return found;
}

std::optional<controllers::AnalogueRange> Calibration::Update(const ControllerInputs& inputs, Clock::time_point now) {
  if (!Listening()) {
    // Only the results kDone and kFailed need this time on screen; kIdle just stays kIdle.
    if (now - since >= kResultShown) state = CalibrationStep::kIdle;
    return std::nullopt;
  }
  Settle(inputs, now);
  if (state == CalibrationStep::kHold) {
    if (input = FindHeldInput(now); input >= 0) {
      peak = settled[input];
      Enter(CalibrationStep::kRelease, now);
    }
  } else if (Travel(input, peak, settled[input]) >= LeastTravel(kind) && now - changed_at[input] >= kReleased) {
    Enter(CalibrationStep::kDone, now);
    // The rest value is where the input settled after its release, which may differ from the
    // reading at the start.
    return controllers::AnalogueRange{static_cast<AnalogueInput>(input), settled[input], peak};
  }
  // Enter resets since, so holding and releasing have kPatience each.
  if (now - since >= kPatience) Enter(CalibrationStep::kFailed, now);
  return std::nullopt;
}

std::string SetDeviceString(std::string_view list, std::string_view device_key, std::string_view value) {
  std::string result;
  const auto append = [&](std::string_view entry) { (result += result.empty() ? "" : ",") += entry; };
  files::ForEachPiece(list, ',', [&](std::string_view entry) {
    // The last equals sign divides the entry, so a device key may contain one itself. An entry
    // without any is kept.
    const size_t equals = entry.rfind('=');
    const bool replaced =
        equals != entry.npos && controllers::IsSameDevice(files::Trim(entry.substr(0, equals)), device_key);
    if (!replaced) append(entry);
  });
  // The new entry goes to the end: "a=1,b=2" with 3 for a becomes "b=2,a=3".
  if (!value.empty()) ((append(device_key), result) += '=') += value;
  return result;
}

}  // namespace launcher
