/*
 * Feeds hand-made command words to ParsePackets and checks what it collects: register writes,
 * loaded constants, shaders, nested buffers and whether the stream was whole. The fixture keeps a
 * small guest memory, with commands at kStart and the data they point at from kData on. Such data
 * has to be stored before Parse runs, because the parser reads it on the way.
 */
#include "graphics/registers/command_packets.h"

#include <gtest/gtest.h>

#include <string>

#include "graphics/registers/registers.h"
#include "tests/graphics/registers/packet_words.h"

namespace rex::graphics {

// This and PrintTo stand outside the unnamed namespace, so that the vector comparison and Google
// Test find them by argument-dependent lookup.
bool operator==(const RegisterWrite& a, const RegisterWrite& b) { return a.number == b.number && a.value == b.value; }
void PrintTo(const RegisterWrite& write, std::ostream* stream) {
  *stream << std::hex << write.number << " = " << write.value;
}

namespace {

using Writes = std::vector<RegisterWrite>;

class CommandPacketsTest : public testing::Test {
 protected:
  static constexpr uint32_t kStart = 0x1000, kData = 0x4000;

  void Put(uint32_t address, const std::vector<uint32_t>& words) {
    for (const uint32_t word : words) {
      guest::Store<uint32_t>(bytes.data(), address, word);
      address += 4;
    }
  }
  CallPackets Parse(const std::vector<uint32_t>& words, PacketOptions options = {}) {
    Put(kStart, words);
    CallPackets packets;
    // The end is a byte address just behind the last word. Words of an earlier, longer call may
    // remain after it.
    const auto end = static_cast<uint32_t>(kStart + 4 * words.size());
    ParsePackets({bytes.data(), bytes.data()}, kStart, end, options, packets);
    return packets;
  }

  std::vector<uint8_t> bytes = std::vector<uint8_t>(0x8000);
};

TEST_F(CommandPacketsTest, GivesTheRegistersThatEachPacketWrites) {
  // A zero word counts as one word of padding, although it has the form of a Type0 header for
  // register 0. In constant packets the upper half of the first word picks a base: kind 1 starts
  // at 0x4800, so index 6 is 0x4806, and for an unknown kind the index is the register itself.
  // Register indices lose their upper half, so 0x52200 means 0x2200. A predicated draw is
  // reported, but a predicated register write is not.
  const struct {
    const char* what;
    std::vector<uint32_t> words;
    Writes writes;
  } cases[] = {
      {"neighbouring registers", {Type0(0x2000, 2), 1, 2}, {{0x2000, 1}, {0x2001, 2}}},
      {"one register again and again", {Type0(0x2000, 3, true), 1, 2, 3}, {{0x2000, 1}, {0x2000, 2}, {0x2000, 3}}},
      {"two registers", {1u << 30 | 0x123 << 11 | 0x456, 1, 2}, {{0x456, 1}, {0x123, 2}}},
      {"padding", {0, 2u << 30, Type0(0x2000, 1), 7}, {{0x2000, 7}}},
      {"fetch constants", {Type3(0x2D, 4), 1u << 16 | 6, 1, 2, 3}, {{0x4806, 1}, {0x4807, 2}, {0x4808, 3}}},
      {"an unknown kind of constants", {Type3(0x2D, 2), 7u << 16 | 5, 1}, {{5, 1}}},
      {"registers by index", {Type3(0x55, 2), 0x52200, 1, Type3(0x56, 2), 0x2201, 2}, {{0x2200, 1}, {0x2201, 2}}},
      {"a draw with indices in memory",
       {Type3(0x22, 4), 0, 0x30004, 0x100, 3},
       {{VGT_DRAW_INITIATOR, 0x30004}, {VGT_DMA_BASE, 0x100}, {VGT_DMA_SIZE, 3}}},
      {"a draw without", {Type3(0x36, 3), 0x30084, 1, 2}, {{VGT_DRAW_INITIATOR, 0x30084}}},
      {"a predicated draw", {Type3(0x36, 1, true), 0x30084}, {{VGT_DRAW_INITIATOR, 0x30084}}},
      {"others", {Type3(0x46, 1), 1, Type3(0x55, 2, true), 0x2200, 1}, {}},
  };
  for (const auto& test : cases) {
    const CallPackets packets = Parse(test.words);
    EXPECT_EQ(packets.writes, test.writes) << test.what;
    EXPECT_TRUE(packets.complete) << test.what;
  }
}

TEST_F(CommandPacketsTest, StopsAtAPacketThatIsCutOff) {
  // These headers promise two words where one is left. That one must not be reported as a partial
  // write.
  for (const uint32_t header : {Type0(0x2001, 2), 1u << 30, Type3(0x22, 2)}) {
    const CallPackets packets = Parse({Type0(0x2000, 1), 1, header, 5});
    EXPECT_EQ(packets.writes, (Writes{{0x2000, 1}}));
    EXPECT_FALSE(packets.complete);
  }
}

TEST_F(CommandPacketsTest, LeavesOutConstantsThatTheDeviceHoldsToo) {
  // Returns how many writes remain of one packet that sets the given range to zeros.
  const auto count = [&](uint32_t first, uint32_t registers) {
    std::vector<uint32_t> words(1 + registers);
    words[0] = Type0(first, registers);
    return Parse(words, {.skip_constants = true}).writes.size();
  };
  EXPECT_EQ(count(0x4000, 16), 0u);
  EXPECT_EQ(count(0x4900, 40), 0u);
  // The range ends at 0x480F, and fetch constants start at 0x4800. The packet is kept whole, with
  // the 16 registers before them.
  EXPECT_EQ(count(0x47F0, 32), 32u);  // reaches into the fetch constants
  EXPECT_EQ(count(0x4800, 6), 6u);
  // One register more than the block that ends at 0x4927, which again keeps the whole packet.
  EXPECT_EQ(count(0x4900, 41), 41u);
}

TEST_F(CommandPacketsTest, ReadsWhatPacketsPointAt) {
  Put(kData, {1, 2, 3});
  CallPackets packets = Parse({Type3(0x2F, 3), kData, 3u << 16 | 1, 2, Type3(0x2F, 3), kData, 0, 0});
  // Kind 3 starts at 0x4908, so index 1 is 0x4909. Two of the three words are asked for, and the
  // second packet, with a count of 0, adds nothing.
  EXPECT_EQ(packets.loaded_constants, (Writes{{0x4909, 1}, {0x490A, 2}}));

  // A shader in memory, and one in the packet that claims to be longer than it is.
  packets = Parse({Type3(0x27, 2), kData, 3, Type3(0x2B, 4), 1, 100, 8, 9}, {.copy_microcode = true});
  ASSERT_EQ(packets.shaders.size(), 2u);
  EXPECT_EQ(packets.shaders[0].address, 0xA0000000 | kData);
  EXPECT_EQ(packets.shaders[0].packet, kStart);
  EXPECT_EQ(packets.shaders[1].type, 1u);
  // The packet claims 100 words, but its payload of 4 has 2 left after type and size.
  EXPECT_EQ(packets.shaders[1].size, 2u);
  EXPECT_TRUE(packets.shaders[1].immediate);
  // An index into microcode, behind the three words copied for the first shader.
  EXPECT_EQ(packets.shaders[1].copy, 3u);
  ASSERT_EQ(packets.microcode.size(), 5u);
  // The copy keeps the guest's byte order.
  EXPECT_EQ(guest::SwapBytes(packets.microcode[3]), 8u);
}

TEST_F(CommandPacketsTest, FollowsABufferButNoneInsideIt) {
  // The buffer calls itself, so following the inner call would not end. Its last packet is cut
  // off.
  Put(kData, {Type0(0x2001, 1), 5, Type3(0x3F, 2), kData, 2, Type0(0x2002, 9)});
  const CallPackets packets = Parse({Type3(0x3F, 2), kData, 0x100006, Type0(0x2000, 1), 7});
  EXPECT_EQ(packets.writes, (Writes{{0x2001, 5}, {0x2000, 7}}));
  ASSERT_EQ(packets.indirect_buffers.size(), 2u);
  // The length word 0x100006 counts as 6 words, or 24 bytes.
  EXPECT_EQ(packets.indirect_buffers[0].end, kData + 24);
  // The cut inside the buffer marks the whole result, although parsing went on behind the call and
  // found 0x2000.
  EXPECT_FALSE(packets.complete);
  uint32_t value = 0;
  EXPECT_TRUE(packets.FindWrite(0x2001, value));
  EXPECT_EQ(value, 5u);
  EXPECT_FALSE(packets.FindWrite(0x2002, value));
}

TEST_F(CommandPacketsTest, CountsPredicatedConstantsApart) {
  // Whether a predicated packet takes effect is not known while parsing, so its value is kept out
  // of the plain writes.
  const CallPackets packets = Parse({Type3(0x2D, 2, true), 4u << 16 | 0x325, 5}, {.skip_constants = true});
  EXPECT_TRUE(packets.writes.empty());
  EXPECT_EQ(packets.predicated_constants, (Writes{{RB_SAMPLE_COUNT_ADDR, 5}}));
  EXPECT_EQ(packets.predicated_count, 1u);
}

}  // namespace
}  // namespace rex::graphics
