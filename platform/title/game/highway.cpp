/*
 * Builds the note highway's configuration in guest memory and has the guest functions turn it into
 * a camera and speeds. SetUpHighway links owner, entry and track by address, writes each setting
 * as a key node followed by a value node, then makes three calls whose order matters. The first
 * reads the nodes into the owner and sets the track's length, the second divides that length by
 * the view time to get a speed, and the third replaces this speed with the one for rolling in.
 */
#include "platform/title/game/highway.h"

#include <string_view>

#include "platform/title/game/game.h"

using namespace title;

namespace {

constexpr float kViewTime = 1.35f;
constexpr float kShortestViewTime = 0.05f;
constexpr float kRollInSpeed = 60;

// What the configuration says; y_pos is a whole number, as the console's own data have it.
struct Setting {
  uint32_t key;
  bool whole;
  float value;
  F32 GemTrackOwner::*field;
};
// Used both ways: SetUpHighway writes the nodes from it, and 82604810 finds the field for a key in
// it. Its seven rows fill the 14 nodes of Highway, so another row needs a larger array there.
const Setting kSettings[] = {
    {TextAddress("y_pos"), true, -54, &GemTrackOwner::y},
    {TextAddress("z_pos"), false, 16, &GemTrackOwner::z},
    {TextAddress("fov"), false, 28, &GemTrackOwner::fov},
    {TextAddress("pitch"), false, -44, &GemTrackOwner::pitch},
    {TextAddress("fade_start"), false, 90, &GemTrackOwner::fade_start},
    {TextAddress("fade_length"), false, 30, &GemTrackOwner::fade_length},
    {TextAddress("track_speed"), false, 1, &GemTrackOwner::track_speed},
};

constexpr uint32_t kInteger = 0, kFloat = 1, kSymbol = 5;

float ValueOf(const ConfigurationNode& node) {
  const uint32_t bits = node.value;
  if (node.type == kInteger) return static_cast<float>(static_cast<int32_t>(bits));
  float value;
  std::memcpy(&value, &bits, sizeof value);
  return value;
}

}  // namespace

GUEST_FUNCTION(82604810) {
  GemTrackOwner& owner = At<GemTrackOwner>(base, context.r3.u32);
  const ConfigurationArray& array = At<ConfigurationArray>(base, At<TrackConfiguration>(base, context.r4.u32).array);
  const ConfigurationNode* nodes = &At<ConfigurationNode>(base, array.nodes);
  // A last key without a value is skipped, and a key that comes twice keeps its later value.
  for (int i = 0; i + 1 < array.count; i += 2) {
    for (const Setting& setting : kSettings) {
      if (nodes[i].type == kSymbol && nodes[i].value == setting.key) owner.*setting.field = ValueOf(nodes[i + 1]);
    }
  }
  // Notes appear where the fade ends: 90 + 30 gives 120.
  for (uint32_t entry = owner.first; entry < owner.end; entry += sizeof(GemTrackEntry)) {
    At<GemTrack>(base, At<GemTrackEntry>(base, entry).track).length = owner.fade_start + owner.fade_length;
  }
  Counters& counters = CountersOf(base);
  counters.camera_y = owner.y;
  counters.camera_z = owner.z;
  counters.camera_fov = owner.fov;
}

GUEST_FUNCTION(826048F0) {
  const GemTrackOwner& owner = At<GemTrackOwner>(base, context.r3.u32);
  Frame frame(context, base);
  for (uint32_t entry = owner.first; entry < owner.end; entry += sizeof(GemTrackEntry)) {
    frame.Call(sub_824DDE48, At<GemTrackEntry>(base, entry).track, static_cast<double>(owner.view_time));
  }
}

GUEST_FUNCTION(824DDE48) {
  GemTrack& track = At<GemTrack>(base, context.r3.u32);
  // So short a time, or 0, would give a huge or infinite speed, so the track keeps the one it has.
  if (context.f[1] <= kShortestViewTime) return;
  // With a length of 120 and a view time of 1.35 s this is about 88.9 units a second.
  track.speed = static_cast<float>(track.length / context.f[1]);
}

GUEST_FUNCTION(824DE068) { At<GemTrack>(base, context.r3.u32).speed = static_cast<float>(context.f[1]); }

GUEST_FUNCTION(822F6AE0) {
  const uint32_t track = context.r3.u32;
  Frame frame(context, base);
  frame.Call(sub_824DE068, track, static_cast<double>(kRollInSpeed));
}

void title::SetUpHighway(Frame& frame, Highway& highway) {
  uint8_t* const base = frame.base;
  // This also zeroes array.count, which the loop below uses as its write position.
  std::memset(&highway, 0, sizeof highway);
  highway.entry.track = AddressOf(base, &highway.track);
  highway.owner.first = AddressOf(base, &highway.entry);
  highway.owner.end = highway.owner.first + sizeof(GemTrackEntry);
  highway.owner.view_time = kViewTime;
  highway.configuration.kind = kTrackConfigurationClass;
  highway.configuration.array = AddressOf(base, &highway.array);
  highway.array.nodes = AddressOf(base, highway.nodes);
  for (const Setting& setting : kSettings) {
    ConfigurationNode& key = highway.nodes[highway.array.count];
    ConfigurationNode& value = highway.nodes[highway.array.count + 1];
    key.value = setting.key;
    key.type = kSymbol;
    value.type = setting.whole ? kInteger : kFloat;
    // Going through int32_t keeps the sign: -54 becomes 0xFFFFFFCA, which ValueOf reads back as
    // -54.
    uint32_t bits = static_cast<uint32_t>(static_cast<int32_t>(setting.value));
    if (!setting.whole) std::memcpy(&bits, &setting.value, sizeof bits);
    value.value = bits;
    highway.array.count += 2;
  }
  frame.Call(sub_82604810, AddressOf(base, &highway.owner), AddressOf(base, &highway.configuration));
  frame.Call(sub_826048F0, AddressOf(base, &highway.owner));
  // Has to be copied before the next call, which sets track.speed to 60.
  highway.note_speed = highway.track.speed;
  frame.Call(sub_822F6AE0, highway.entry.track);
}
