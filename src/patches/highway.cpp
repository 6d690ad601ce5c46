// The note highway's size, length and perspective.
//
// The game sets a highway up from a track configuration, which says where its camera stands and where the highway
// fades. While it does, the configuration holds other values. What follows from them for the notes' time and speed is
// kept for the functions that the game calls later.
#include <algorithm>
#include <array>
#include <cmath>
#include <mutex>
#include <optional>
#include <string_view>

#include "rex/flag.h"
#include "rex/logging.h"
#include "src/guest_functions.h"
#include "src/patches/guest_access.h"

DECLARE_GUEST_FUNCTION(82604810);  // (owner, configuration) sets the gem tracks up

using namespace quor;

namespace {

using rex::cvar::Describe;
using rex::cvar::FlagRegistrar;

std::atomic<int32_t> highway_scale{100};
std::atomic<int32_t> highway_length{100};
std::atomic<int32_t> highway_perspective{100};
std::atomic<bool> keep_speed{false};

const FlagRegistrar flags[] = {
    FlagRegistrar(
        Describe("quor_highway_scale", "QUOR",
                 "The note highway's size with one player, in percent (80-120 in the launcher; it shrinks and grows "
                 "from the strike line); 100 = as on the console",
                 highway_scale)),
    FlagRegistrar(
        Describe("quor_highway_length", "QUOR",
                 "The note highway's length in time, in percent (100, 125 or 150): the notes seen that much earlier, "
                 "the console's highway continued in its own perspective, at the same speed at the strike line (at "
                 "most where the highway's lanes end: 1.5 times with one player, 1.31 with two, 1.09 with three); 100 "
                 "= as on the console",
                 highway_length)),
    FlagRegistrar(
        Describe("quor_highway_perspective", "QUOR",
                 "The note highway's perspective, in percent of the console's (25-150 in the launcher): below 100 "
                 "flatter, as seen from farther, above 100 steeper; 100 = as on the console",
                 highway_perspective)),
    FlagRegistrar(
        Describe("quor_highway_keep_speed", "QUOR",
                 "With a highway perspective other than 100, the notes reach the strike line at the console's speed on "
                 "the screen: the time on the highway multiplied by the perspective's speed there (shorter below 100, "
                 "longer above); false = the console's times",
                 keep_speed)),
};

constexpr double kDegree = 0.017453292519943295;
constexpr double kCos6 = 0.9945218953682733, kSin6 = 0.10452846326765347;
constexpr double kFarthestFoot = -50;
constexpr double kLanesEnd = 180;      // where the game's lanes end: nothing lies behind
constexpr double kClosestCamera = 10;  // to the strike line
constexpr double kConsolePitch = -44;  // where a configuration has none

struct Camera {
  double y, z, fov, pitch;  // as a track configuration says
};

// What a camera sees of the highway. Distances along it are measured from the strike line, negative towards the player.
class View {
 public:
  explicit View(const Camera& camera) : tangent_(std::tan(camera.fov * kDegree / 2)) {
    const double angle = (camera.pitch + 40) * kDegree, cosine = std::cos(angle), sine = std::sin(angle);
    along_ = camera.y * cosine - camera.z * sine;
    above_ = camera.y * sine + camera.z * cosine;
    direction_along_ = cosine * kCos6 + sine * kSin6;
    direction_above_ = sine * kCos6 - cosine * kSin6;
  }

  double tangent() const { return tangent_; }
  double Depth(double distance) const { return (distance - along_) * direction_along_ - above_ * direction_above_; }
  double ScreenHeight(double distance) const {  // 1 at the top, -1 at the bottom
    const double height = -(distance - along_) * direction_above_ - above_ * direction_along_;
    return height / (Depth(distance) * tangent_);
  }
  double Foot() const {  // the closest distance that is on the screen
    if (Depth(kFarthestFoot) <= 1 || ScreenHeight(kFarthestFoot) >= -1) return kFarthestFoot;
    double low = kFarthestFoot, high = 0;
    for (int i = 0; i < 60; ++i) {
      const double middle = (low + high) / 2;
      (ScreenHeight(middle) < -1 ? low : high) = middle;
    }
    return (low + high) / 2;
  }
  double SpeedAtStrikeLine() const {
    constexpr double kStep = 0.01;
    return Depth(0) * tangent_ * std::abs(ScreenHeight(kStep) - ScreenHeight(0)) / kStep;
  }
  double StrikeLinePercent() const { return (1 - ScreenHeight(0)) * 50; }  // of the screen's height

 private:
  double tangent_;
  double along_, above_;  // the camera's place
  double direction_along_, direction_above_;
};

struct Wishes {  // factors; 1 is the console's
  double length, perspective, scale;
};

struct Reshaped {
  Camera camera;
  double length;   // what the lanes allow
  double lowered;  // the camera, to keep the highway's foot where the console shows it
  double foot;
  double speed;  // at the strike line, of the console's
  View console_view, view;
};

Reshaped Reshape(const Camera& console, double fade_end, const Wishes& wishes) {
  const double longest = fade_end > 0 ? kLanesEnd / fade_end : 1;
  const double length = wishes.length < longest ? wishes.length : std::max(1.0, longest);
  const View console_view(console);
  const double ratio = std::pow(console_view.Depth(fade_end) / console_view.Depth(0), wishes.perspective);

  Camera camera = {console.y / wishes.scale, console.z / wishes.scale, console.fov, console.pitch};
  const View scaled(camera);
  const double depth = scaled.Depth(0);
  const double wanted = ratio > 1.0001 ? (scaled.Depth(fade_end) - ratio * depth) / (ratio - 1) : 0;
  // Back along the view axis, with a narrower view: the strike line keeps its size.
  const double back = std::max(kClosestCamera - depth, wanted);
  camera.y -= back * kCos6;
  camera.z += back * kSin6;
  camera.fov = 2 * std::atan(console_view.tangent() * depth / (depth + back)) / kDegree;

  View view(camera);
  const double foot = console_view.Foot();
  double lowered = 0;
  const bool in_front = view.Depth(foot) > 1 && console_view.Depth(foot) > 1;  // else the highway leaves the screen
  if (in_front && console_view.ScreenHeight(foot) > view.ScreenHeight(foot)) {
    lowered = view.tangent() * view.Depth(foot) * (console_view.ScreenHeight(foot) - view.ScreenHeight(foot));
    camera.y -= lowered * kSin6;
    camera.z -= lowered * kCos6;
    view = View(camera);
  }
  const double speed = view.SpeedAtStrikeLine() / console_view.SpeedAtStrikeLine();
  return {camera, length, lowered, foot, speed, console_view, view};
}

// What the set-up of the highways left for the notes' time and speed.
class Factors {
 public:
  void Set(uint32_t owner, double view_time, double speed) {
    std::lock_guard lock(mutex_);
    auto* entry = std::ranges::find(entries_, owner, &Entry::owner);
    if (entry == std::end(entries_)) entry = std::ranges::find(entries_, 0u, &Entry::owner);
    if (entry == std::end(entries_)) entry = entries_;
    *entry = {owner, view_time};
    speed_ = speed;
  }
  double ViewTime(uint32_t owner) {
    std::lock_guard lock(mutex_);
    const auto* const entry = std::ranges::find(entries_, owner, &Entry::owner);
    return entry == std::end(entries_) ? 1 : entry->view_time;
  }
  double Speed() {
    std::lock_guard lock(mutex_);
    return speed_;
  }

 private:
  struct Entry {
    uint32_t owner = 0;  // 0: free
    double view_time = 1;
  };
  std::mutex mutex_;  // guards all of it
  Entry entries_[8];
  double speed_ = 1;  // of the highway that was set up last
};

Factors factors;
thread_local double view_time_factor = 1;  // while the game gives a highway its view time

// A track configuration: pairs of nodes, a key and its value.
constexpr uint32_t kConfigurationClass = 0x8203591C;
constexpr uint32_t kInteger = 0, kFloat = 1, kSymbol = 5;
constexpr int32_t kMostNodes = 512;

// The last two may be missing.
enum Key { kYPos, kZPos, kFov, kFadeStart, kFadeLength, kPitch, kTrackSpeed, kKeyCount };

struct Node {
  uint32_t address = 0;  // 0: not found
  double value = 0;
};
using Nodes = std::array<Node, kKeyCount>;

std::optional<Key> KeyOf(uint8_t* base, uint32_t name) {
  if (TextEquals(base, name, "y_pos")) return kYPos;
  if (TextEquals(base, name, "z_pos")) return kZPos;
  if (TextEquals(base, name, "fov")) return kFov;
  if (TextEquals(base, name, "fade_start")) return kFadeStart;
  if (TextEquals(base, name, "fade_length")) return kFadeLength;
  if (TextEquals(base, name, "pitch")) return kPitch;
  if (TextEquals(base, name, "track_speed")) return kTrackSpeed;
  return std::nullopt;
}

// Gives what is wrong with the configuration, or null.
const char* ReadConfiguration(uint8_t* base, uint32_t configuration, Nodes& nodes) {
  constexpr const char* kShape = "not laid out as expected";
  constexpr const char* kValues = "a value missing or zero";
  if (guest::Load<uint32_t>(base, configuration + 4) != kConfigurationClass) return kShape;
  const uint32_t array = guest::Load<uint32_t>(base, configuration + 8);
  const uint32_t first = array ? guest::Load<uint32_t>(base, array) : 0;
  const int32_t count = first ? guest::Load<int16_t>(base, array + 8) : 0;
  if (count < 1 || count > kMostNodes) return kShape;

  for (int32_t i = 0; i + 1 < count; i += 2) {
    const uint32_t key_node = first + 8 * static_cast<uint32_t>(i), value_node = key_node + 8;
    const uint32_t name = guest::Load<uint32_t>(base, key_node);
    if (guest::Load<uint32_t>(base, key_node + 4) != kSymbol || !name) continue;
    const std::optional<Key> key = KeyOf(base, name);
    const uint32_t type = guest::Load<uint32_t>(base, value_node + 4);
    if (!key || nodes[*key].address || (type != kInteger && type != kFloat)) continue;
    const double value =
        type == kFloat ? double{guest::Load<float>(base, value_node)} : guest::Load<int32_t>(base, value_node);
    nodes[*key] = {value_node, value};
  }
  const bool complete =
      std::all_of(nodes.begin(), nodes.begin() + kPitch, [](const Node& node) { return node.address != 0; });
  return complete && nodes[kYPos].value != 0 ? nullptr : kValues;
}

void SetUpAsOnTheConsole(PPCContext& context, uint8_t* base) {
  factors.Set(context.r3.u32, 1, 1);
  __imp__sub_82604810(context, base);
}

void LogHighway(uint32_t tracks, const Camera& console, const Reshaped& highway, const Wishes& wishes,
                double view_time) {
  const Camera& camera = highway.camera;
  rex::log::Info(
      "[highway] {} gem track(s): camera ({:.2f}, {:.2f}) fov {:.2f} -> ({:.2f}, {:.2f}) fov {:.2f}; length {:.2f} "
      "(asked {:.2f}), size {:.2f}, perspective {:.2f}; the strike line at {:.1f} % of the screen's height (console "
      "{:.1f} %, the camera lowered {:.2f} to keep the foot at y = {:.1f} in view); the notes' speed at the strike "
      "line x{:.3f}, view time x{:.3f}",
      tracks, console.y, console.z, console.fov, camera.y, camera.z, camera.fov, highway.length, wishes.length,
      wishes.scale, wishes.perspective, highway.view.StrikeLinePercent(), highway.console_view.StrikeLinePercent(),
      highway.lowered, highway.foot, highway.speed, view_time);
}

}  // namespace

// Sets the gem tracks of an owner (r3) up from a track configuration (r4).
GUEST_OVERRIDE(82604810) {
  const int32_t scale = highway_scale, length = highway_length, perspective = highway_perspective;
  const uint32_t owner = context.r3.u32, configuration = context.r4.u32;
  const bool as_on_the_console = scale == 100 && perspective == 100 && length < 101;
  if (!configuration || as_on_the_console) return SetUpAsOnTheConsole(context, base);
  Nodes nodes;
  if (const char* reason = ReadConfiguration(base, configuration, nodes)) {
    static std::atomic<bool> warned{false};
    if (!warned.exchange(true)) {
      rex::log::Warn("[highway] a track configuration without its camera's values ({}): the highway as on the console",
                     reason);
    }
    return SetUpAsOnTheConsole(context, base);
  }

  const uint32_t tracks =
      (guest::Load<uint32_t>(base, owner + 0x268) - guest::Load<uint32_t>(base, owner + 0x264)) / 12;
  const Wishes wishes = {std::clamp(length, 100, 300) / 100.0, std::clamp(perspective, 10, 200) / 100.0,
                         tracks == 1 ? std::clamp(scale, 50, 150) / 100.0 : 1.0};
  const Camera console = {nodes[kYPos].value, nodes[kZPos].value, nodes[kFov].value,
                          nodes[kPitch].address ? nodes[kPitch].value : kConsolePitch};
  const double fade_start = nodes[kFadeStart].value, fade_length = nodes[kFadeLength].value;
  const Reshaped highway = Reshape(console, fade_start + fade_length, wishes);
  const double speed = keep_speed && perspective != 100 ? highway.speed : 1;
  const double view_time = highway.length * speed;

  TemporaryValues<2 * kKeyCount> values(base);
  const auto set = [&](Key key, double value) {
    if (!nodes[key].address) return;
    values.Set<float>(nodes[key].address, static_cast<float>(value));
    values.Set<uint32_t>(nodes[key].address + 4, kFloat);
  };
  set(kYPos, highway.camera.y);
  set(kZPos, highway.camera.z);
  set(kFov, highway.camera.fov);
  set(kFadeStart, fade_start * highway.length);
  set(kFadeLength, fade_length * highway.length + 5 * (highway.length - 1));
  set(kTrackSpeed, nodes[kTrackSpeed].value / speed);
  factors.Set(owner, view_time, speed);
  LogHighway(tracks, console, highway, wishes, view_time);
  __imp__sub_82604810(context, base);
}

// Gives the gem tracks of an owner their view time, through the next function.
GUEST_OVERRIDE(826048F0) {
  const double outer = std::exchange(view_time_factor, factors.ViewTime(context.r3.u32));
  __imp__sub_826048F0(context, base);
  view_time_factor = outer;
}

GUEST_OVERRIDE(824DDE48) {
  if (view_time_factor != 1) context.f[1] *= view_time_factor;
  __imp__sub_824DDE48(context, base);
}

// Gives a gem track a speed.
GUEST_OVERRIDE(824DE068) {
  const double speed = factors.Speed();
  if (speed != 1) context.f[1] /= speed;
  __imp__sub_824DE068(context, base);
}
