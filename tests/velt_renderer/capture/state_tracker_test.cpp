/*
 * Checks that StateTracker rebuilds the GPU's registers from a game's calls, its device memory and
 * the packets it writes. The fixture's Call runs a pretended library function between OnCall and
 * EndCall, then replays the write list into registers, which tests compare with what the GPU must
 * hold. Many tests begin with an empty call, because the first one brings the device's state and
 * would blur what follows. RandomLibrary keeps a second register file, gpu, and updates it by its
 * own rules as it writes; other tests pin down single rules on segments, inline draws and shader
 * programs.
 */
#include "velt_renderer/capture/state_tracker.h"

#include <gtest/gtest.h>

#include <random>

#include "tests/velt_renderer/capture/guest_device.h"
#include "velt_renderer/call_table.h"

namespace velt_renderer {
namespace {

using namespace rex::graphics;

constexpr uint8_t kSetConstants = 24;  // a call that draws nothing

class StateTrackerTest : public testing::Test {
 protected:
  // Makes the call as the hooks do. `function` stands for the game's own.
  template <typename Function>
  const StateTracker::Snapshot* Call(uint8_t id, Function function) {
    // Comes before OnCall, since an earlier inline draw is handed out when the next call arrives.
    committed = tracker.TakeCommittedInlineDraw(guest.base());
    tracker.OnCall(id, GuestDevice::kDevice, guest.base(), false);
    function();
    const StateTracker::Snapshot* const snapshot = tracker.EndCall(id, guest.base(), false);
    Replay();
    return snapshot;
  }
  void Replay() {
    WriteList writes;
    tracker.TakeWrites(writes);
    // registers carries over from call to call, so a list needs to hold only what changed.
    writes.Apply(registers);
  }
  void MarkFloatsDirty(int32_t offset, uint32_t group) {
    // One bit stands for 16 words, counted from the top bit of the first byte: group 9 is 0x40 in
    // byte 1.
    guest.base()[Device(offset) + group / 8] |= 0x80 >> group % 8;
  }
  void MarkFetchDirty(uint32_t constant) {
    // Counts downwards from the bit of constant 0: with 47 there, constant 1 is bit 46 and
    // constant 31 is bit 16.
    const uint64_t mask = guest::Load<uint64_t>(guest.base(), Device(layout.fetch_constants_dirty));
    guest::Store<uint64_t>(guest.base(), Device(layout.fetch_constants_dirty),
                           mask | 1ull << (layout.fetch_dirty_slot0_bit - constant));
  }
  void ClearDirty() {
    for (const int32_t offset : {layout.vs_constants_dirty, layout.ps_constants_dirty, layout.fetch_constants_dirty}) {
      guest::Store<uint64_t>(guest.base(), Device(offset), 0);
    }
  }
  static uint32_t Device(int32_t offset) { return GuestDevice::kDevice + offset; }

  // Has to be declared first: layout and tracker are initialized from it.
  GuestDevice guest;
  const Profile::DeviceLayout& layout = guest.layout();
  // Packets that name guest addresses, such as kData, refer to the same memory that the tests
  // store to.
  StateTracker tracker{guest.profile,
                       {.keeps_writes = true, .skips_unchanged_calls = true, .physical_memory = guest.base()}};
  // The inline draw that the latest Call was handed, or null.
  const StateTracker::Snapshot* committed = nullptr;
  GuestRegisters registers;  // what the write lists make of them
};

// Plays a graphics library at random, beside a GPU that is told directly what it must have come to.
class RandomLibrary : public StateTrackerTest {
 protected:
  // Gives 0 to end - 1; end must not be 0, for which the bound would wrap round.
  uint32_t Random(uint32_t end) { return std::uniform_int_distribution<uint32_t>(0, end - 1)(random); }
  // Three times in four a number below 8, so that many stores repeat the value already there;
  // otherwise all 32 bits.
  uint32_t Value() { return Random(4) ? Random(8) : static_cast<uint32_t>(random()); }

  struct Place {
    uint32_t offset, first, count;
  };
  std::vector<Place> Blocks() {
    std::vector<Place> blocks;
    for (const auto& block : layout.shadowed_registers) {
      if (block.register_count) {
        blocks.push_back({static_cast<uint32_t>(block.device_offset), block.first_register, block.register_count});
      }
    }
    return blocks;
  }
  // A draw does not bring these from the device, although they lie in shadowed blocks; they keep
  // what packets last gave them.
  static bool FromPacketsOnly(uint32_t number) {
    return number >= 0x2180 && number <= 0x2182 ? true : number == 0x2102;
  }

  void CopyFromDevice(const Place& place, bool all) {
    for (uint32_t i = 0; i < place.count; ++i) {
      if (all || !FromPacketsOnly(place.first + i)) gpu[place.first + i] = guest.Load(Device(place.offset + 4 * i));
    }
  }

  // The inline functions of the library: they store into the device.
  void SetSomething() {
    switch (Random(4)) {
      case 0: {
        const bool pixel = Random(2);
        const uint32_t number = Random(1024);
        guest.Store(Device((pixel ? layout.ps_float_constants : layout.vs_float_constants) + 4 * number), Value());
        return MarkFloatsDirty(pixel ? layout.ps_constants_dirty : layout.vs_constants_dirty, number / 16);
      }
      case 1: {
        const uint32_t word = Random(192);
        guest.Store(Device(layout.fetch_constants + 4 * word), Value());
        // A fetch constant has six words: word 13 marks constant 2.
        return MarkFetchDirty(word / 6);
      }
      case 2:
        // Needs no mark, and neither do the shadowed registers below: WriteDraw copies both
        // without looking for one.
        return guest.Store(Device(layout.bool_loop_constants + 4 * Random(40)), Value());
      case 3: {
        const Place place = Blocks()[Random(6)];
        return guest.Store(Device(place.offset + 4 * Random(place.count)), Value());
      }
    }
  }

  // Calls that write registers without drawing.
  void WritePackets() {
    // Outside a draw a packet's value counts at once, while what the library has stored in the
    // device does not show until the next draw.
    const uint32_t value = Value();
    switch (Random(4)) {
      case 0: {
        const uint32_t number = Random(0x800);
        guest.Write({Type3(0x2D, 2), number, value});
        gpu[0x4000 + number] = value;
        return;
      }
      case 1: {
        const uint32_t number = 0x2000 + Random(0x330);
        guest.Write({Type0(number, 1), value});
        gpu[number] = value;
        return;
      }
      case 2: {
        // Runs from the first fetch constant, across the gap at 0x48C0, to the last of the 40
        // words at 0x4900.
        const uint32_t number = 0x4800 + Random(0x128);
        guest.Write({Type0(number, 1), value});
        gpu[number] = value;
        return;
      }
      case 3:
        return LoadConstants();
    }
  }
  void LoadConstants() {
    // Starts at 0x7EF at most, so the four words stay within the 0x800 words of float constants.
    const uint32_t first = Random(0x7F0), count = 4;
    for (uint32_t i = 0; i < count; ++i) {
      // The same memory is filled anew each time, so reading it later than in this call would find
      // other values.
      guest.Store(GuestDevice::kData + 4 * i, Value());
      gpu[0x4000 + first + i] = guest.Load(GuestDevice::kData + 4 * i);
    }
    guest.Write({Type3(0x2F, 3), GuestDevice::kData, first, count});
  }

  // The device's state goes into gpu first and the packets that count go over it; the other way
  // round the device would undo them.
  void WriteDraw() {
    for (const Place& place : Blocks()) CopyFromDevice(place, false);
    CopyFromDevice({static_cast<uint32_t>(layout.bool_loop_constants), 0x4900, 40}, true);
    CopyDirtyFloats(layout.vs_constants_dirty, layout.vs_float_constants, 0x4000);
    CopyDirtyFloats(layout.ps_constants_dirty, layout.ps_float_constants, 0x4400);
    const uint64_t fetch = guest::Load<uint64_t>(guest.base(), Device(layout.fetch_constants_dirty));
    for (uint32_t k = 0; k < 32; ++k) {
      if (fetch >> (layout.fetch_dirty_slot0_bit - k) & 1) {
        CopyFromDevice({layout.fetch_constants + 24 * k, 0x4800 + 6 * k, 6}, true);
      }
    }
    // Packets that say otherwise than the device, as those of an earlier moment do.
    if (Random(4) == 0) guest.Write({Type0(0x4000 + Random(0x700), 3), Value(), Value(), Value()});
    // Like the float constants above, not entered in gpu: within a draw the device has the last
    // word on these.
    if (Random(4) == 0) guest.Write({Type0(0x2200 + Random(12), 1), Value()});
    if (Random(8) == 0) {  // the last float constant, and the first fetch constant behind it
      const uint32_t value = Value();
      // One packet across a border: the word at 0x47FF does not count, the one at 0x4800 does.
      guest.Write({Type0(0x47FF, 2), Value(), value});
      gpu[0x4800] = value;
    }
    if (Random(3) == 0) {  // vertices that come with the call
      const uint32_t word = Random(192), value = Value();
      guest.Write({Type3(0x2D, 2), 1u << 16 | word, value});
      gpu[0x4800 + word] = value;
    }
    if (Random(3) == 0) {
      const uint32_t value = Value();
      guest.Write({Type0(SQ_PROGRAM_CNTL, 2), value, value + 1, Type0(VGT_INDX_OFFSET, 1), value + 2});
      gpu[SQ_PROGRAM_CNTL] = value, gpu[SQ_CONTEXT_MISC] = value + 1, gpu[VGT_INDX_OFFSET] = value + 2;
    }
    // Unlike the float constants written directly above, those loaded from memory count within a
    // draw as well.
    if (Random(8) == 0) LoadConstants();
    gpu[VGT_DRAW_INITIATOR] = 4 | 2u << 6 | Random(0x8000) << 16;
    guest.Write({Type3(0x36, 1), gpu[VGT_DRAW_INITIATOR]});
    // Runs inside the call, so the marks are gone before EndCall; the tracker has to have seen
    // them by then.
    ClearDirty();
  }
  void CopyDirtyFloats(int32_t dirty, int32_t values, uint32_t first) {
    for (uint32_t group = 0; group < 64; ++group) {
      if (guest.base()[Device(dirty) + group / 8] >> (7 - group % 8) & 1) {
        CopyFromDevice({values + 64 * group, first + 16 * group, 16}, true);
      }
    }
  }

  // The fixed seed makes a failure come back at the same call.
  std::mt19937 random{7};
  GuestRegisters gpu;
};

TEST_F(RandomLibrary, TheWriteListsGiveWhatTheGpuHoldsAfterEveryCall) {
  // Fills the device before the tracker has seen any call. The first call must bring all of it,
  // marked or not, hence the copies with all set below.
  for (int i = 0; i < 3000; ++i) SetSomething();
  Call(kSetConstants, [] {});
  for (const Place& place : Blocks()) CopyFromDevice(place, true);
  CopyFromDevice({static_cast<uint32_t>(layout.vs_float_constants), 0x4000, 1024}, true);
  CopyFromDevice({static_cast<uint32_t>(layout.ps_float_constants), 0x4400, 1024}, true);
  CopyFromDevice({static_cast<uint32_t>(layout.fetch_constants), 0x4800, 192}, true);
  CopyFromDevice({static_cast<uint32_t>(layout.bool_loop_constants), 0x4900, 40}, true);

  for (int i = 0; i < 10000; ++i) {
    for (uint32_t count = Random(12); count > 0; --count) SetSomething();
    if (Random(3)) {
      Call(call::kDrawVertices, [this] { WriteDraw(); });
    } else {
      Call(kSetConstants, [this] { WritePackets(); });
    }
    // Keeps the commands inside guest memory. The pointer moves between two calls here, which must
    // not disturb the tracker.
    if (i % 1000 == 999) guest.Rewind();
    for (uint32_t number = 0; number < GuestRegisters::kCount; ++number) {
      ASSERT_EQ(registers[number], gpu[number]) << std::hex << number << " after call " << std::dec << i;
    }
  }
}

TEST_F(StateTrackerTest, ReadsTheConstantsThatTheDeviceMarks) {
  Call(kSetConstants, [] {});
  // First, second and last group; group 63 starts at 0x4000 + 16 * 63 = 0x43F0.
  for (const uint32_t group : {0u, 1u, 63u}) {
    guest.Store(Device(layout.vs_float_constants + 64 * group), group + 1);
    MarkFloatsDirty(layout.vs_constants_dirty, group);
  }
  guest.Store(Device(layout.ps_float_constants + 4), 9);  // changed, but not marked
  // Both ends of the mask; constant 31 starts at 0x4800 + 6 * 31 = 0x48BA.
  for (const uint32_t constant : {0u, 31u}) {
    guest.Store(Device(layout.fetch_constants + 24 * constant), constant + 1);
    MarkFetchDirty(constant);
  }
  Call(call::kDrawVertices, [this] { guest.Write({Type0(0x4000, 1), 77}); });
  EXPECT_EQ(registers[0x4000], 1u);  // the device's, not the packet's
  EXPECT_EQ(registers[0x4010], 2u);
  EXPECT_EQ(registers[0x43F0], 64u);
  EXPECT_EQ(registers[0x4401], 0u);
  EXPECT_EQ(registers[0x4800], 1u);
  EXPECT_EQ(registers[0x48BA], 32u);

  // The same packet counts outside a draw, even though group 0 is still marked.
  Call(kSetConstants, [this] { guest.Write({Type0(0x4000, 1), 77}); });
  EXPECT_EQ(registers[0x4000], 77u);
}

TEST_F(StateTrackerTest, AFetchConstantSetByAPacketLastsUntilTheDeviceMarksIt) {
  Call(kSetConstants, [] {});
  // 0x4806 is the first word of fetch constant 1. Unlike a float constant, it takes a packet's
  // value within a draw.
  Call(call::kDrawVertices, [this] { guest.Write({Type0(0x4806, 2), 5, 6}); });
  Call(call::kDrawVertices, [] {});
  EXPECT_EQ(registers[0x4806], 5u);
  EXPECT_EQ(registers[0x4807], 6u);
  // The device still holds 0 there, and the mark makes that win over the packet's 5.
  MarkFetchDirty(1);
  Call(call::kDrawVertices, [] {});
  EXPECT_EQ(registers[0x4806], 0u);
}

TEST_F(StateTrackerTest, TellsNothingOfCallsThatWriteNothing) {
  const StateTracker::Snapshot* const first = Call(kSetConstants, [] {});
  ASSERT_TRUE(first);  // it brings the device's state
  EXPECT_TRUE(first->packets->writes.empty());
  EXPECT_FALSE(Call(kSetConstants, [] {}));
  EXPECT_TRUE(Call(call::kDrawVertices, [] {}));
  EXPECT_FALSE(Call(call::kVertexBufferLock, [this] { guest.Write({Type0(0x2000, 1), 1}); }));
}

TEST_F(StateTrackerTest, DoesNotReadWhenTheWritePointerJumps) {
  Call(kSetConstants, [] {});
  const StateTracker::Snapshot* const snapshot = Call(call::kDrawVertices, [this] {
    guest.Write({Type0(0x2080, 1), 1});
    // Ends below the place where the call began, so there is no run of words to read as its
    // packets. The draw is still reported, but without writes.
    guest.set_write_pointer(GuestDevice::kCommands - 0x100);
  });
  ASSERT_TRUE(snapshot);
  EXPECT_FALSE(snapshot->packets->complete);
  EXPECT_TRUE(snapshot->packets->writes.empty());
}

// The library goes on in another segment in the middle of a call. What the switch itself writes is not the call's.
TEST_F(StateTrackerTest, ReadsTheCallsOwnPacketsOnceThroughANestedSegmentSwitch) {
  Call(kSetConstants, [] {});
  // Both ways into the switch: from a full call, and from a lean setter that has to be finished
  // like one.
  for (const bool lean : {false, true}) {
    const auto function = [&] {
      guest.Write({Type0(0x2090, 1), 1});
      guest.Write({Type3(0x27, 2), GuestDevice::kData, 2});
      // The call's packets so far have to be read by now, before the shader's memory is used again
      // and the pointer moves away.
      tracker.OnCall(call::kNewSegment, GuestDevice::kDevice, guest.base(), true);
      guest.Write({Type0(0x2091, 1), 2});
      tracker.OnCall(call::kKickSegment, GuestDevice::kDevice, guest.base(), true);
      EXPECT_FALSE(tracker.EndCall(call::kKickSegment, guest.base(), true));
      guest.Store(GuestDevice::kData, 99);  // the shader's memory is used again
      // 0x2092 is written in the new segment and still belongs to the outer call; 0x2091, written
      // during the switch, does not.
      guest.set_write_pointer(GuestDevice::kCommands + 0x10000);
      EXPECT_FALSE(tracker.EndCall(call::kNewSegment, guest.base(), true));
      guest.Write({Type0(0x2092, 1), 3});
    };
    guest.Store(GuestDevice::kData, 11);
    const StateTracker::Snapshot* snapshot;
    if (lean) {
      const uint32_t position = tracker.BeginLeanSetter(GuestDevice::kDevice, guest.base());
      // Comes before the nested OnCall, with the position where the setter began. After it the
      // setter ends with EndCall instead of EndLeanSetter.
      tracker.ReadLeanSetterSoFar(GuestDevice::kDevice, position);
      function();
      snapshot = tracker.EndCall(kSetConstants, guest.base(), false);
    } else {
      snapshot = Call(kSetConstants, function);
    }
    ASSERT_TRUE(snapshot);
    ASSERT_EQ(snapshot->packets->writes.size(), 2u);
    EXPECT_EQ(snapshot->packets->writes[0].number, 0x2090u);
    EXPECT_EQ(snapshot->packets->writes[1].number, 0x2092u);
    ASSERT_TRUE(tracker.vertex_program());
    // Microcode stays in guest byte order, hence the swap. 11 and not 99 shows that it was copied
    // before the memory changed.
    EXPECT_EQ(guest::SwapBytes(tracker.vertex_program()->microcode[0]), 11u);
    guest.Rewind();
  }
}

TEST_F(StateTrackerTest, ALeanSetterIsReadOnlyWhenItHasWrittenPackets) {
  Call(kSetConstants, [] {});
  const auto set = [&](bool writes) {
    const uint32_t position = tracker.BeginLeanSetter(GuestDevice::kDevice, guest.base());
    if (writes) guest.Write({Type0(0x2080, 1), 5});
    const auto* snapshot = tracker.EndLeanSetter(kSetConstants, GuestDevice::kDevice, position, guest.base());
    Replay();
    return snapshot;
  };
  EXPECT_FALSE(set(false));
  EXPECT_TRUE(set(true));
  EXPECT_EQ(registers[0x2080], 5u);
}

TEST_F(StateTrackerTest, HandsOutAnInlineDrawWhenTheGameHasWrittenItsVertices) {
  const uint32_t fetch = 0x48BE;
  struct Case {
    uint32_t moved_on;  // bytes behind the draw's end when the next call comes
    bool drawn;
  };
  Call(kSetConstants, [] {});
  // A pointer at the draw's end or a little past it hands the draw out. 0x10000 bytes on is too
  // far, and uint32_t(-8) wraps round to two words before the end, where the draw is not yet
  // complete.
  for (const Case& test : {Case{0, true}, Case{0x20, true}, Case{0x10000, false}, Case{uint32_t(-8), false}}) {
    guest.Rewind();
    uint32_t end = 0;
    const auto* const at_begin = Call(call::kBeginVertices, [&] {
      const uint32_t begin = guest.write_pointer();
      guest.Write({Type0(fetch, 2), 0x123, 0x10, Type3(0x10, 2), 0, 0, Type3(0x36, 1), 4 | 2u << 6 | 3u << 16});
      end = guest.write_pointer();
      guest.Store(Device(layout.inline_draw_end), end);
      // Puts the pointer back to where the call began, so the draw lies ahead of it and EndCall
      // has nothing to hand out yet.
      guest.set_write_pointer(begin);
    });
    EXPECT_FALSE(at_begin);
    guest.set_write_pointer(end + test.moved_on);
    Call(kSetConstants, [] {});
    ASSERT_EQ(committed != nullptr, test.drawn) << test.moved_on;
    if (!committed) continue;
    // Reported under kEndVertices, though the test makes no such call.
    EXPECT_EQ(committed->call_id, call::kEndVertices);
    EXPECT_TRUE(committed->draws);
    EXPECT_EQ(committed->device, GuestDevice::kDevice);
  }
  EXPECT_EQ(registers[fetch], 0x123u);
}

TEST_F(StateTrackerTest, KeepsEachProgramOnceAndForGood) {
  const auto load = [&](uint32_t address, uint32_t first_word) {
    guest.Store(address, first_word);
    // Bit 0 of the address chooses the pixel program; with an even address the same packet loads a
    // vertex program.
    Call(kSetConstants, [&] { guest.Write({Type3(0x27, 2), address | 1, 4}); });
    return tracker.pixel_program();
  };
  const ShaderProgram* const program = load(GuestDevice::kData, 1);
  EXPECT_EQ(load(GuestDevice::kData, 1), program);
  // Contents decide, not the address: equal words elsewhere give the same object, and other words
  // at the old address give a new one.
  EXPECT_EQ(load(GuestDevice::kData + 0x1000, 1), program);
  const ShaderProgram* const other = load(GuestDevice::kData, 2);
  EXPECT_NE(other, program);
  // Carries the same four words inside the packet: the hash is equal, and immediate is set.
  Call(kSetConstants, [&] { guest.Write({Type3(0x2B, 6), 1, 4, 1, 0, 0, 0}); });
  EXPECT_TRUE(tracker.pixel_program()->immediate);
  EXPECT_EQ(tracker.pixel_program()->hash, program->hash);
  EXPECT_EQ(program->microcode.size(), 4u);  // commands may still hold it
  EXPECT_FALSE(tracker.vertex_program());
}

TEST(StateTracker, KeepsARegisterFileOfItsOwnWhileTheWritesAreTakenOrNot) {
  for (const bool keeps_writes : {false, true}) {
    GuestDevice guest;
    StateTracker tracker(guest.profile, {.keeps_registers = true, .keeps_writes = keeps_writes});
    for (uint32_t i = 0; i < 4; ++i) {  // neighbouring registers in calls of their own
      tracker.OnCall(kSetConstants, GuestDevice::kDevice, guest.base(), false);
      guest.Write({Type0(0x2090 + i, 1), i + 1});
      ASSERT_TRUE(tracker.EndCall(kSetConstants, guest.base(), false));
    }
    // Nothing has taken the write lists, and still each call has added to the registers of those
    // before it.
    for (uint32_t i = 0; i < 4; ++i) EXPECT_EQ(tracker.registers()[0x2090 + i], i + 1);
  }
}

TEST(DeviceLayout, IsCompleteOnlyWithAFetchBitInRange) {
  Profile::DeviceLayout layout = GuestDevice::MakeProfile().device;
  // The 32 fetch constants count down from this bit: 31 leaves bit 0 for the last one, 30 would
  // need bit -1, and 64 lies outside the 64-bit mask.
  for (const auto& [bit, complete] : {std::pair{30, false}, {31, true}, {63, true}, {64, false}}) {
    layout.fetch_dirty_slot0_bit = bit;
    EXPECT_EQ(DeviceLayoutComplete(layout, "test"), complete) << bit;
  }
}

}  // namespace
}  // namespace velt_renderer
