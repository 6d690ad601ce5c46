#include "graphics/textures/texture_cache.h"

#include <gtest/gtest.h>

#include <functional>

#include "graphics/registers/cached_flag.h"
#include "rex/flag.h"
#include "rex/ppc_context.h"

using namespace rex::graphics;

namespace {

// Far enough apart that a write can touch the base level or the mips without the other.
constexpr uint32_t kBaseAddress = 0x100000, kMipAddress = 0x200000;

class Mirror : public SharedMemory {
 public:
  using SharedMemory::SharedMemory;

 private:
  bool UploadRanges(const std::vector<PageRun>& runs) override {
    // Pages have 4096 bytes, hence the shifts. Nothing is copied; the ranges only count as
    // uploaded, so that loading can go on.
    for (const PageRun run : runs) MakeRangeValid(run.first << 12, run.count << 12, false);
    return true;
  }
};

class Cache : public TextureCache {
 public:
  using TextureCache::TextureCache;
  // Textures go while the members and overrides of this class still exist, which is no longer so
  // in the base class's destructor.
  ~Cache() override { DestroyAllTextures(); }

  // Empties the log, so each request reports only its own loads.
  std::string TakeLoads() { return std::exchange(loads, {}); }

  std::string loads;  // "base", "mips" or "base+mips", with a space behind each
  std::function<void()> during_load = [] {};
  bool is_resolved = false;
  uint32_t largest = 16384;
  uint32_t forgotten = 0;
  uint64_t texture_size = 1 << 20;

 private:
  uint32_t HostSwizzleFor(const TextureKey&) const override { return kSwizzleRGBA; }
  uint32_t MaxTextureSize(TextureDimension) const override { return largest; }
  uint32_t MaxArrayLayers(TextureDimension) const override { return 2048; }
  std::unique_ptr<Texture> CreateTexture(const TextureKey& key) override {
    auto texture = std::make_unique<Texture>(*this, key);
    // One megabyte by default, whatever the real size, so that usage in megabytes is the number of
    // textures.
    texture->SetHostMemoryUsage(texture_size);
    return texture;
  }
  bool HasResolvedData(const Texture&, Parts parts) override { return parts.base && is_resolved; }
  bool LoadTextureDataFromResidentMemoryImpl(Texture&, Parts parts) override {
    loads += parts.base && parts.mips ? "base+mips " : parts.base ? "base " : "mips ";
    // Lets a test act in the middle of a load, as a game would that writes while its texture is
    // read.
    during_load();
    return true;
  }
  void ForgetLoad(Texture&, Texture::Part) override { ++forgotten; }
};

std::atomic<int32_t> soft_limit{384}, hard_limit{768}, lifetime{30};

struct TextureCacheTest : testing::Test {
  TextureCacheTest() {
    // Static, because the constructor runs for each test but the flags are registered once. Their
    // values outlive a test, so the limits are set anew below.
    static const rex::cvar::FlagRegistrar registrars[] = {
        rex::cvar::FlagRegistrar(rex::cvar::Describe("texture_cache_memory_limit_soft", "Tests", "", soft_limit)),
        rex::cvar::FlagRegistrar(rex::cvar::Describe("texture_cache_memory_limit_hard", "Tests", "", hard_limit)),
        rex::cvar::FlagRegistrar(
            rex::cvar::Describe("texture_cache_memory_limit_soft_lifetime", "Tests", "", lifetime)),
    };
    SetLimits(384, 768, 30);
    mirror.InitializeWatches();
  }
  static void SetLimits(int soft, int hard, int seconds) {
    rex::cvar::SetFlagByName("texture_cache_memory_limit_soft", std::to_string(soft));
    rex::cvar::SetFlagByName("texture_cache_memory_limit_hard", std::to_string(hard));
    rex::cvar::SetFlagByName("texture_cache_memory_limit_soft_lifetime", std::to_string(seconds));
    // The cache reads its limits through cached flags, which would otherwise keep the old values.
    InvalidateCvarCache();
  }

  // Textures of 64 x 64 texels with all levels.
  void SetTexture(uint32_t slot, uint32_t base = kBaseAddress) {
    // The base address shares its word with other fields, so its low bits must be clear. Width and
    // height are stored less one.
    const uint32_t words[6] = {2 | 2 << 22 | 1u << 31, 6 | base, 63 | 63 << 13, 0, 6 << 6, 1 << 9 | kMipAddress};
    for (uint32_t word = 0; word < 6; ++word) registers[SHADER_CONSTANT_FETCH_00_0 + slot * 6 + word] = words[word];
  }
  void Write(uint32_t physical) {
    asm volatile("" ::: "memory");
    // A real store through the guest's address space, so that the watches notice it. The barriers
    // keep the compiler from moving other memory accesses across it.
    guest::Store<uint8_t>(memory->virtual_membase(), 0xA0000000 + physical, 1);
    asm volatile("" ::: "memory");
  }
  // Bit n of slots asks for the texture of fetch constant n.
  std::string Request(uint32_t slots = 1) {
    cache.RequestTextures(slots);
    return cache.TakeLoads();
  }

  // The order matters: each member is built from the ones above it and destroyed before them.
  std::unique_ptr<rex::memory::Memory> memory = rex::memory::Memory::Create();
  GuestRegisters registers;
  Mirror mirror{*memory};
  Cache cache{registers, mirror};
};

}  // namespace

TEST_F(TextureCacheTest, LoadsWhatIsNewOrRewritten) {
  SetTexture(0);
  SetTexture(3);
  // Both slots hold the same constant, so they share one texture and one load.
  EXPECT_EQ(Request(0b1001), "base+mips ");
  EXPECT_EQ(cache.binding(0).texture, cache.binding(3).texture);
  EXPECT_EQ(Request(0b1001), "");
  Write(kMipAddress + 100);
  EXPECT_EQ(Request(), "mips ");
  Write(kBaseAddress);
  EXPECT_EQ(Request(), "base ");
  cache.BeginFrame(2, 1);
  EXPECT_EQ(Request(), "");

  const uint64_t generation = cache.generation();
  registers[SHADER_CONSTANT_FETCH_00_0 + 3] = 1 << 1;  // another swizzle
  EXPECT_EQ(Request(), "");
  EXPECT_EQ(cache.generation(), generation);  // what other constants name is the same
  registers[SHADER_CONSTANT_FETCH_00_0] = 1;  // no texture any more
  Request();
  EXPECT_EQ(cache.binding(0).texture, nullptr);
  EXPECT_EQ(cache.binding(0).host_swizzle, kSwizzleZero);
  // No slot names the texture any more, but a write to it still has to raise the generation.
  Write(kBaseAddress);
  cache.ApplyInvalidations();
  EXPECT_GT(cache.generation(), generation);
}

TEST_F(TextureCacheTest, LoadsAgainWhatTheGameWritesMeanwhile) {
  SetTexture(0);
  cache.during_load = [&] { Write(kMipAddress); };
  EXPECT_EQ(Request(), "base+mips ");
  // Only the mips were overwritten during the load, so only that part is forgotten and loaded
  // again.
  EXPECT_EQ(cache.forgotten, 1u);
  cache.during_load = [] {};
  EXPECT_EQ(Request(), "mips ");
  EXPECT_EQ(Request(), "");
}

TEST_F(TextureCacheTest, ReadsMemoryOnceAResolveIsGone) {
  SetTexture(0);
  cache.is_resolved = true;
  EXPECT_EQ(Request(), "");
  cache.BeginFrame(2, 1);
  EXPECT_EQ(Request(), "");
  cache.is_resolved = false;
  cache.BeginFrame(3, 2);
  EXPECT_EQ(Request(), "base+mips ");
}

TEST_F(TextureCacheTest, DropsTexturesBeyondItsLimits) {
  const auto count = [&] { return cache.host_memory_usage() >> 20; };
  const auto fill = [&](uint64_t frame) {
    cache.ClearCache();
    // Limits left over from the step before cannot touch the new textures, as these are requested
    // only after the frame has begun.
    cache.BeginFrame(frame, 0);
    for (uint32_t slot = 0; slot < 8; ++slot) SetTexture(slot, kBaseAddress + slot * 0x10000);
    Request(0xFF);
    EXPECT_EQ(count(), 8u);
  };
  fill(5);
  SetLimits(4, 100, 1000);
  cache.BeginFrame(6, 5);
  EXPECT_EQ(count(), 8u);  // used not long ago
  // Beyond the hard limit, age no longer protects a texture. With the lifetime at zero, further
  // down, the soft limit alone brings the number to four.
  SetLimits(4, 6, 1000);
  cache.BeginFrame(7, 5);
  EXPECT_EQ(count(), 6u);
  SetLimits(4, 6, 0);
  cache.BeginFrame(8, 5);
  EXPECT_EQ(count(), 4u);
  EXPECT_EQ(cache.binding(0).texture, nullptr);

  fill(9);
  SetLimits(0, 0, 0);
  cache.BeginFrame(10, 8);
  EXPECT_EQ(count(), 8u);  // the GPU may still read them

  // The longest unused goes first.
  fill(11);
  cache.BeginFrame(12, 0);
  Request(1);
  TextureCache::Texture* const used = cache.binding(0).texture;
  // Makes it the most recently used of the eight, so it must be the one that survives a limit of
  // one megabyte.
  used->MarkAsUsed();
  SetLimits(1, 1, 0);
  cache.BeginFrame(13, 12);
  EXPECT_EQ(count(), 1u);
  Request(1);
  EXPECT_EQ(cache.binding(0).texture, used);
}

TEST_F(TextureCacheTest, TakesASmallerLevelWhereTheHostIsLimited) {
  cache.largest = 32;
  SetTexture(0);
  Request();
  ASSERT_NE(cache.binding(0).texture, nullptr);
  EXPECT_EQ(cache.binding(0).texture->key().width(), 32u);
  // The 64 texels of the base exceed the limit of 32, so level 1 takes its place, and that is
  // stored at the mip address.
  EXPECT_EQ(cache.binding(0).texture->key().base_address(), kMipAddress);
  cache.largest = 16;
  // The base moves as well, so the constant differs from the one already bound. At a limit of 16
  // even level 1 is too large, and the slot stays empty.
  SetTexture(0, kBaseAddress + 0x1000);
  Request();
  EXPECT_EQ(cache.binding(0).texture, nullptr);
}

TEST_F(TextureCacheTest, LoadsTheOthersWhenOneLiesBeyondMemory) {
  // Only one page lies between this address and the end of the 512 MB, too little for the texture.
  // The single load expected below is that of slot 1.
  SetTexture(0, 0x1FFFF000);
  SetTexture(1);
  EXPECT_EQ(Request(0b11), "base+mips ");
}
