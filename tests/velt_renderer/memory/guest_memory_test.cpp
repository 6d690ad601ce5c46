/*
 * Checks that the GPU's copy of guest memory follows what the CPU writes. The tests write through
 * the game's view, where page watches notice it, ask for a range with PrepareRange, and then read
 * the statistics or compare the GPU's bytes with physical memory. Taking statistics starts them
 * anew, so each test takes them right after the step it measures, and sometimes once before it to
 * drop what came earlier.
 */
#include "velt_renderer/memory/guest_memory.h"

#include <atomic>
#include <random>
#include <thread>

#include "tests/velt_renderer/memory/draws_test.h"

namespace velt_renderer {
namespace {

constexpr uint32_t kPage = 0x1000;

using GuestMemoryTest = DrawsTest;

// Writers never rest while their pages are brought over. Whatever a copy catches half way must come again.
TEST_F(GuestMemoryTest, MissesNoWriteOfManyThreads) {
  constexpr uint32_t kStart = 0x100000, kPages = 512;
  for (const bool on_record_thread : {false, true}) {
    queue.SetThread(on_record_thread);
    std::atomic<bool> done = false;
    std::vector<std::jthread> writers;
    for (uint32_t seed = 0; seed < 4; ++seed) {
      writers.emplace_back([&, seed] {
        // Seed 0 would start this generator as seed 1 does and give two writers the same sequence,
        // hence the + 1.
        std::minstd_rand random(seed + 1);
        while (!done) {
          // Some pages all the time, the others now and then.
          const uint32_t page = random() % 8 ? random() % 16 : random() % kPages;
          volatile uint8_t* place = Place(kStart + page * kPage + random() % kPage);
          for (int i = 0; i < 16; ++i) *place = static_cast<uint8_t>(random());
        }
      });
    }
    for (int frame = 0; frame < 300; ++frame) {
      // 37 and 512 have no common factor, so 300 frames give 300 different pages: frame 14 gives
      // 518 % 512 = 6.
      const uint32_t page = frame * 37 % kPages;
      if (frame % 3 == 0) {
        GuestMemory::Batch batch(guest);
        guest.PrepareRange(kStart, kPages * kPage);
      } else if (frame % 3 == 1) {
        GuestMemory::TextureRequest request(guest);
        guest.PrepareRange(kStart + page * kPage, (kPages - page) * kPage);
      } else {
        guest.PrepareRange(kStart + page * kPage, kPage);
      }
      guest.TransitionForDraws();
      guest.BeginFrame();
      queue.OnCommand();
      if (frame % 50 == 0) queue.Call([](IDeviceContext* on) { on->Flush(); });
    }
    // Clearing the vector joins the threads. Memory must stand still before the last PrepareRange,
    // or the comparison would meet newer bytes.
    done = true;
    writers.clear();
    EXPECT_TRUE(guest.PrepareRange(kStart, kPages * kPage));
    EXPECT_TRUE(IsCurrent(kStart, kPages * kPage));
  }
  queue.SetThread(false);
}

TEST_F(GuestMemoryTest, BringsOverWhatChangedOnly) {
  WriteByte(0x5000, 1);
  guest.PrepareRange(0x5000, 2 * kPage);
  // Both pages count, though only one was written: neither had been brought over yet.
  EXPECT_EQ(guest.TakeDrawStatistics().uploaded_bytes, 2 * kPage);
  guest.PrepareRange(0x5000, 2 * kPage);
  EXPECT_EQ(guest.TakeDrawStatistics().uploaded_bytes, 0u);

  WriteByte(0x5000, 1);  // the same again
  guest.PrepareRange(0x5000, kPage);
  GuestMemory::DrawStatistics statistics = guest.TakeDrawStatistics();
  EXPECT_EQ(statistics.uploaded_bytes, 0u);
  EXPECT_EQ(statistics.unchanged_bytes, kPage);

  WriteByte(0x5000, 2);
  guest.PrepareRange(0x5000, kPage);
  EXPECT_EQ(guest.TakeDrawStatistics().uploaded_bytes, kPage);
  EXPECT_TRUE(IsCurrent(0x5000, kPage));

  // The same after the page has changed again and again.
  for (uint8_t value = 3; value < 8; ++value) {
    WriteByte(0x5000, value);
    guest.PrepareRange(0x5000, kPage);
  }
  guest.TakeDrawStatistics();
  for (int i = 0; i < 3; ++i) {
    WriteByte(0x5000, 7);
    guest.PrepareRange(0x5000, kPage);
    EXPECT_EQ(guest.TakeDrawStatistics().uploaded_bytes, 0u);
  }
}

TEST_F(GuestMemoryTest, StopsWatchingAPageThatIsWrittenEveryFrame) {
  uint8_t value = 0;
  for (int frame = 1; frame <= 20; ++frame) {
    WriteByte(0x5000, ++value);
    guest.PrepareRange(0x5000, kPage);
    // The number of unwatched pages is compared with a truth value, 0 or 1: the page drops out in
    // its eighth frame of writes. From then on its changes are found by comparing, not by a watch.
    EXPECT_EQ(guest.unwatched_pages(), frame >= 8) << frame;
    EXPECT_TRUE(IsCurrent(0x5000, kPage));
    guest.BeginFrame();
    if (frame == 8) guest.TakeMirrorStatistics();
  }
  EXPECT_EQ(guest.TakeMirrorStatistics().cpu_invalidations, 0u);
  {
    GuestMemory::Batch batch(guest);
    guest.TakeDrawStatistics();
    guest.PrepareRange(0x5000, kPage);
    guest.PrepareRange(0x5000, kPage);
    EXPECT_EQ(guest.TakeDrawStatistics().compared_bytes, kPage);  // once
  }

  int frames = 0;
  // Left unwritten, the page is watched again after a while; the limit ends the loop if that
  // doesn't happen.
  for (; guest.unwatched_pages() && frames < 5000; ++frames) {
    guest.BeginFrame();
    guest.PrepareRange(0x5000, kPage);
  }
  EXPECT_GE(frames, 120);
  EXPECT_LT(frames, 5000);
  guest.PrepareRange(0x5000, kPage);
  WriteByte(0x5000, ++value);
  EXPECT_GT(guest.TakeMirrorStatistics().cpu_invalidations, 0u);
}

TEST_F(GuestMemoryTest, WaitsForCopiesIntoOnePageOnly) {
  uint32_t upload_count = 0;
  // upload_count makes each byte new, as an unchanged page would not be uploaded: page 300 gets
  // 301 first and 303 later, cut to 45 and 47.
  const auto upload = [&](uint32_t page) {
    WriteByte(page * kPage, static_cast<uint8_t>(page + upload_count++));
    guest.PrepareRange(page * kPage, kPage);
    return guest.TakeDrawStatistics().unbarriered_uploads;
  };
  EXPECT_EQ(upload(200), 0u);  // the first changes the buffer's state
  EXPECT_EQ(upload(300), 1u);
  EXPECT_EQ(upload(400), 1u);
  // Page 300 has had a copy since the last barrier, so this one waits. That barrier covers page
  // 200's earlier copy as well, so the next upload needs none.
  EXPECT_EQ(upload(300), 0u);
  EXPECT_EQ(upload(200), 1u);
  guest.TransitionForDraws();
  EXPECT_EQ(upload(500), 0u);
}

TEST_F(GuestMemoryTest, ShowsADrawWhatMemoryHeldWhenTheGameMadeIt) {
  WriteByte(0x5010, 7);
  guest.PrepareRange(0x5000, kPage);
  const uint8_t captured[4] = {1, 2, 3, 4};
  EXPECT_TRUE(guest.WriteBack(0x5010, captured, 4));
  EXPECT_EQ(std::memcmp(&ReadGpu(0x5000, kPage)[0x10], captured, 4), 0);
  EXPECT_EQ(physical()[0x5010], 7);
  // Nothing was written since, yet the page must come over again, as WriteBack left the GPU with
  // bytes that memory does not hold.
  guest.PrepareRange(0x5000, kPage);
  EXPECT_TRUE(IsCurrent(0x5000, kPage));
  EXPECT_FALSE(guest.WriteBack(0x5010, physical() + 0x5010, 4));
  // Four bytes from here would end at 0x20000002, beyond 0x20000000, and are refused.
  EXPECT_FALSE(guest.WriteBack(0x1FFFFFFE, captured, 4));

  WriteByte(0x5010, 8);  // memory holds the draw's data by now, but the GPU does not
  EXPECT_TRUE(guest.WriteBack(0x5010, physical() + 0x5010, 4));
  EXPECT_TRUE(IsCurrent(0x5000, kPage));
}

TEST_F(GuestMemoryTest, LeavesResolvedPagesAlone) {
  guest.MarkResolved(0x5000, kPage);
  guest.PrepareRange(0x5000, kPage);
  EXPECT_EQ(guest.TakeDrawStatistics().uploads, 0u);
  // A write by the CPU makes memory count again for a resolved page.
  WriteByte(0x5000, 1);
  guest.PrepareRange(0x5000, kPage);
  EXPECT_TRUE(IsCurrent(0x5000, kPage));

  // When the resolved texture has gone, all of its memory comes over, also what was written where nobody heard it.
  guest.MarkResolved(0x5000, 2 * kPage);
  physical()[0x6000] ^= 1;
  guest.UnmarkResolved(0x5000, 2 * kPage);
  guest.PrepareRange(0x5000, 2 * kPage);
  EXPECT_TRUE(IsCurrent(0x5000, 2 * kPage));
}

}  // namespace
}  // namespace velt_renderer
