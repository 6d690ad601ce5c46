/*
 * Tests when the cache of converted index buffers finds an entry again and when it must not. The
 * fixture wraps the cache's Lookup in IsKnown and Store, and Write changes guest memory in the way
 * the cache has to notice. Single tests cover the end of a frame, writes, changes during a
 * conversion and the minimum length. The last one runs many random steps against a simple list.
 */
#include "graphics/primitives/converted_index_cache.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "graphics/registers/cached_flag.h"
#include "rex/flag.h"
#include "rex/ppc_context.h"

using namespace rex::graphics;

namespace {

std::atomic<int32_t> minimum_indices{0};

struct IndexCache : testing::Test {
  // Runs after the members are made and takes back what an earlier test set, since the flag
  // outlives the fixture.
  IndexCache() { SetMinimum(0); }

  static void SetMinimum(int32_t minimum) {
    // A local static, because the flag may be registered once per process while SetMinimum runs
    // many times.
    static const rex::cvar::FlagRegistrar registrar(
        rex::cvar::Describe("primitive_processor_cache_min_indices", "Tests", "", minimum_indices));
    rex::cvar::SetFlagByName("primitive_processor_cache_min_indices", std::to_string(minimum));
    // Drops cached flag values, so that the new minimum counts at once.
    InvalidateCvarCache();
  }
  bool IsKnown(const IndexBufferKey& key) { return ConvertedIndexCache::Lookup(cache, key).hit(); }
  void Store(const IndexBufferKey& key) { ConvertedIndexCache::Lookup(cache, key).Keep({.host_count = key.count}); }
  void Write(uint32_t physical) {
    // The compiler can't see that a store into guest memory affects the cache. The two barriers
    // keep it from moving the store past the lookups around it.
    asm volatile("" ::: "memory");
    guest::Store<uint8_t>(memory->virtual_membase(), 0xA0000000 + physical, 1);
    asm volatile("" ::: "memory");
  }

  std::unique_ptr<rex::memory::Memory> memory = rex::memory::Memory::Create();
  ConvertedIndexCache cache{*memory};
};

}  // namespace

TEST_F(IndexCache, KeepsWhatWasDecidedUntilTheFrameEnds) {
  const IndexBufferKey key{.base = 0x1000, .count = 100};
  EXPECT_FALSE(IsKnown(key));
  Store(key);
  IndexBufferKey other = key;
  other.reset_index = 5;
  // Differs from the first key in the reset index alone, so both must be kept side by side.
  Store(other);
  const ConvertedIndexCache::Lookup lookup(cache, key);
  ASSERT_TRUE(lookup.hit());
  EXPECT_EQ(lookup.hit()->host_count, 100u);
  cache.EndFrame();
  EXPECT_FALSE(IsKnown(key));
  EXPECT_FALSE(IsKnown(other));
}

TEST_F(IndexCache, DropsBuffersThatTheGameWritesTo) {
  // 256 bytes over the end of a stretch of 256 KiB, whose writes are heard together.
  const IndexBufferKey across{.base = 0x3FF80, .count = 64, .is_32bit = true};
  const IndexBufferKey apart{.base = 0x90000, .count = 64};
  // One address lies before the border at 0x40000 and one behind it, and either must drop the
  // buffer. The other buffer lies in the third stretch and is stored again while still known.
  for (const uint32_t place : {0x3FFF0u, 0x40000u}) {
    Store(across);
    Store(apart);
    Write(place);
    EXPECT_FALSE(IsKnown(across)) << place;
    EXPECT_TRUE(IsKnown(apart));
  }
}

TEST_F(IndexCache, KeepsNothingThatChangedWhileItWasConverted) {
  const IndexBufferKey key{.base = 0x5000, .count = 10};
  {
    ConvertedIndexCache::Lookup lookup(cache, key);
    // The write falls between the lookup and Keep, within the 20 bytes from 0x5000 on, so what
    // Keep gets is already out of date.
    Write(0x5004);
    lookup.Keep({});
  }
  EXPECT_FALSE(IsKnown(key));
}

TEST_F(IndexCache, LeavesShortBuffersOut) {
  SetMinimum(100);
  Store({.base = 0x1000, .count = 99});
  Store({.base = 0x1000, .count = 100});
  EXPECT_FALSE(IsKnown({.base = 0x1000, .count = 99}));
  EXPECT_TRUE(IsKnown({.base = 0x1000, .count = 100}));
  // A negative minimum turns the cache off, even for an entry that was stored before.
  SetMinimum(-1);
  EXPECT_FALSE(IsKnown({.base = 0x1000, .count = 100}));
}

// Against a plain list, with buffers that share stretches, writes and the entries' reuse.
TEST_F(IndexCache, AgreesWithAPlainList) {
  uint32_t random = 1;
  // A fixed start makes each run the same. The division takes the upper bits, because the low bits
  // of such a generator repeat after few steps.
  const auto next = [&](uint32_t limit) { return (random = random * 1664525 + 1013904223) / 65536 % limit; };
  std::vector<IndexBufferKey> known;
  for (int step = 0; step < 20000; ++step) {
    // Bases lie 16 KiB apart within 1 MiB, and buffers take up to 80000 bytes, so many overlap or
    // cross a border of 256 KiB.
    const IndexBufferKey key{.base = next(64) << 14, .count = 1 + next(20000), .is_32bit = next(2) == 0};
    if (step % 5000 == 0) {
      cache.EndFrame();
      known.clear();
    } else if (step % 10 == 0) {
      Write(key.base);
      // The page's stretch of 256 KiB is dropped whole.
      const uint32_t start = key.base & ~0x3FFFFu, end = start + 0x40000;
      std::erase_if(known, [&](const auto& k) { return k.base < end && k.base + k.size() > start; });
    } else if (const bool is_known = std::ranges::find(known, key) != known.end(); is_known) {
      // An assertion, since after the first disagreement list and cache would drift apart.
      ASSERT_TRUE(IsKnown(key));
    } else {
      ASSERT_FALSE(IsKnown(key));
      Store(key);
      known.push_back(key);
    }
  }
  for (const IndexBufferKey& key : known) EXPECT_TRUE(IsKnown(key));
}
