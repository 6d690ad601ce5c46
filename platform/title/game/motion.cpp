/*
 * Moves sparks, clapping hands and a light on by one step per UpdateMotion call and copies results
 * into the shared counters. CreateMotion has to run first, because the update reaches its records
 * through the guest addresses stored there. UpdateMotion then runs the spark object's frame
 * function, walks the list of claps, and last blends and moves the follower, whose wanted light
 * depends on the clap steps just counted. Spark functions hand r3 on either as the object or as
 * the system 8 bytes before it, so a caller must adjust the address.
 */
#include "platform/title/game/motion.h"

#include <cmath>

#include "platform/title/game/game.h"
#include "platform/title/game/screen_effects.h"

using namespace title;

namespace {

// Taken from the upward speed in each step: a spark that starts at 0.14 rises for about 35 steps.
constexpr float kFall = 0.004f;
constexpr float kLightBlend = 0.12f;

SparkSystem& SystemOf(PPCContext& context, uint8_t* base) { return At<SparkSystem>(base, context.r3.u32); }

// Both ranges exclude their end. The order is the same on every walk, so a running count gives a
// spark the same number in each function.
template <typename Visitor>
void VisitSparks(uint8_t* base, const SparkObject& object, Visitor visit) {
  for (uint32_t entry = object.first; entry < object.end; entry += sizeof(SparkEntry)) {
    const SparkEntry& sparks = At<SparkEntry>(base, entry);
    if (!sparks.active) continue;
    for (uint32_t record = sparks.first; record < sparks.end; record += sizeof(SparkRecord)) {
      visit(At<SparkRecord>(base, record));
    }
  }
}

void Emit(SparkRecord& spark, uint32_t number) {  // a fountain
  // Successive sparks are turned by about 137.5 degrees, the golden angle, so they spread around
  // the circle without lining up. Everything derives from the number, so a spark repeats its own
  // path: number 10 gets width 0.026.
  const float turn = 2.39996f * static_cast<float>(number), width = 0.02f + 0.0006f * static_cast<float>(number);
  spark.x = 0;
  spark.y = 0.2f;
  spark.z = 6;
  spark.speed_x = width * std::cos(turn);
  spark.speed_y = 0.14f + 0.0013f * static_cast<float>(number % 29);
  spark.speed_z = width * std::sin(turn);
}

}  // namespace

GUEST_FUNCTION(8221EC60) {
  const uint32_t address = context.r3.u32;
  SparkObject& object = At<SparkObject>(base, address);
  Frame frame(context, base);
  if (object.owner) {
    const SparkOwner& owner = At<SparkOwner>(base, object.owner);
    // A restart comes before the step, so the new positions are moved and drawn in this same
    // frame.
    if (owner.restarts == 1) frame.Call(sub_8221E718, address);
    if (owner.emits) object.state = 1;
  }
  if (object.state > 0) frame.Call(sub_8221C9F0, address - 8);
  frame.Call(sub_823B2758, kGameClock);
  // While the time step equals the frozen value the sparks keep their places and only the picture
  // is prepared. The other path prepares it too, through 8221B640.
  if (frame.FloatResult() != At<F32>(base, kFrozenClockDelta)) {
    frame.Call(sub_8221AB88, address - 8);
    frame.Call(sub_8221B640, address - 8);
  } else {
    frame.Call(sub_8221BFC0, address - 8);
  }
}

GUEST_FUNCTION(8221E718) {
  SparkObject& object = At<SparkObject>(base, context.r3.u32);
  uint32_t number = 0;
  VisitSparks(base, object, [&](SparkRecord& spark) { Emit(spark, number++); });
  // Clearing the request makes the restart happen once. The owner is not checked here; 8221EC60
  // calls this only when there is one.
  At<SparkOwner>(base, object.owner).restarts = 0;
}

GUEST_FUNCTION(8221C9F0) { SystemOf(context, base).object.state = 0; }

GUEST_FUNCTION(8221AB88) {
  CountersOf(base).spark_steps += 1;
  uint32_t number = 0;
  VisitSparks(base, SystemOf(context, base).object, [&](SparkRecord& spark) {
    spark.x += spark.speed_x;
    spark.y += spark.speed_y;
    spark.z += spark.speed_z;
    spark.speed_y -= kFall;
    if (spark.y < 0) Emit(spark, number);
    // Counted for every spark, emitted again or not, so that the number stays its place in the
    // walk.
    ++number;
  });
}

GUEST_FUNCTION(8221B640) {
  const uint32_t address = context.r3.u32;
  CountersOf(base).spark_x = SystemOf(context, base).records[0].x;
  Frame frame(context, base);
  frame.Call(sub_8221BFC0, address);
}

GUEST_FUNCTION(8221BFC0) {
  SparkSystem& system = SystemOf(context, base);
  uint32_t number = 0;
  VisitSparks(base, system.object, [&](const SparkRecord& spark) {
    // The remainder keeps the index inside the drawn array whatever number of records the entries
    // hold.
    F32* const drawn = system.drawn[number++ % kSparks];
    drawn[0] = spark.x;
    drawn[1] = spark.y;
    drawn[2] = spark.z;
  });
  CountersOf(base).drawn_spark_x = system.drawn[0][0];
  CountersOf(base).spark_pictures += 1;
}

GUEST_FUNCTION(823B2758) {
  const ClockRecord& clock = At<ClockRecord>(base, At<GameClock>(base, context.r3.u32).record);
  context.f[1] = clock.time - clock.previous;
}

GUEST_FUNCTION(82304238) {
  At<Clap>(base, context.r3.u32).steps += 1;
  CountersOf(base).clap_steps += 1;
}

GUEST_FUNCTION(8255ABC0) {
  const uint32_t address = context.r3.u32, place = context.r6.u32;
  Frame frame(context, base);
  double f29 = context.f[1];
  Follower& follower = At<Follower>(base, address);
  frame.Call(sub_8255AB40, address);
  const double distance = frame.FloatResult();
  FrameBlendFactorHook(f29);
  // Closes a fraction of the gap: with 0.12 and a gap of 0.8 the light rises by 0.096. Very small
  // gaps are left alone.
  if (std::abs(distance) > f29 * 0.001) follower.light += static_cast<float>(distance * f29);

  const uint32_t look = At<U32>(base, kCurrentLook);
  const float film_rate = look ? At<F32>(base, look + kFilmRateOffset) : F32();
  // Sixtieths of a second per film frame: a rate of 30 gives 2, so a speed of 0.05 moves 0.1.
  // Without a look the rate is 0, and the step stays 1 instead of dividing by it.
  double f30 = film_rate > 0 ? 60 / film_rate : 1;
  FrameTimeStepHook(f30);
  if (!follower.moves) return;
  F32* const coordinates = &At<F32>(base, place);
  for (size_t i = 0; i < 3; ++i) coordinates[i] += static_cast<float>(follower.speed[i] * f30);
}

GUEST_FUNCTION(8255AB40) {
  const Follower& follower = At<Follower>(base, context.r3.u32);
  context.f[1] = follower.wanted_light - follower.light;
}

void title::CreateMotion(Frame& frame, Motion& motion) {
  uint8_t* const base = frame.base;
  SparkSystem& sparks = motion.sparks;
  sparks.object.first = AddressOf(base, &sparks.entries[0]);
  sparks.object.end = AddressOf(base, &sparks.entries[2]);  // the second one is not active
  sparks.object.follows_film = 1;
  sparks.object.owner = AddressOf(base, &sparks.owner);
  sparks.owner.restarts = 1;
  sparks.entries[0].active = 1;
  sparks.entries[0].first = AddressOf(base, &sparks.records[0]);
  sparks.entries[0].end = AddressOf(base, &sparks.records[kSparks]);
  // The list is linked backwards: node 0 gets next 0, which ends the walk, and the last node
  // becomes the first.
  uint32_t next = 0;
  for (size_t i = 0; i < std::size(motion.crowd.nodes); ++i) {
    motion.crowd.nodes[i].next = next;
    motion.crowd.nodes[i].clap = AddressOf(base, &motion.crowd.claps[i]);
    next = AddressOf(base, &motion.crowd.nodes[i]);
  }
  motion.crowd.first = next;
  motion.follower.moves = 1;
  motion.follower.speed[0] = 0.05f;
}

void title::UpdateMotion(Frame& frame, Motion& motion) {
  uint8_t* const base = frame.base;
  frame.Call(sub_8221EC60, AddressOf(base, &motion.sparks.object));
  for (uint32_t node = motion.crowd.first; node; node = At<ClapNode>(base, node).next) {
    frame.Call(sub_82304238, At<ClapNode>(base, node).clap);
  }
  Follower& follower = motion.follower;
  // Changes every 30 steps: steps 0 to 29 want 0.2, steps 30 to 59 want 1.0.
  follower.wanted_light = motion.crowd.claps[0].steps / 30 % 2 ? 1.0f : 0.2f;
  frame.Call(sub_8255ABC0, AddressOf(base, &follower), static_cast<double>(kLightBlend), 0,
             AddressOf(base, follower.place));
  // The sign is taken from the place, not flipped, so a follower still beyond 7 in the next frame
  // keeps heading back.
  if (std::abs(follower.place[0]) > 7) follower.speed[0] = std::copysign(0.05f, -follower.place[0]);
  CountersOf(base).follower_x = follower.place[0];
}
