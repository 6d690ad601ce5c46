// What stands in for the console's EDRAM and for the textures that are resolved from it.
#include <cstring>

#include "kit_test.h"
#include "velt_renderer/device/occlusion_queries.h"
#include "velt_renderer/device/render_targets.h"
#include "velt_renderer/device/resolved_textures.h"

namespace velt_renderer {
namespace {

// The pitch lies in the low bits with the sample setting from bit 16 up, and the format lies from
// bit 16 up above a base of 10. Surface(2) therefore gives 80 and 0x2000A. The height is 32
// throughout.
GuestSurface Surface(uint32_t format, uint32_t width = 64, uint32_t pitch = 80, uint32_t multisample = 0,
                     bool depth = false) {
  return {0x1000, pitch | multisample << 16, 10 | format << 16, width, 32, depth};
}

TEST_F(KitTest, SurfacesShareTargetsWhereTheyAreStoredAlike) {
  RenderTargets targets;
  targets.Initialize(device, {1.5f, 1.5f});
  const auto get = [&](const GuestSurface& surface, TargetKind kind = TargetKind::kScaled) {
    return targets.Get(surface, kind);
  };
  HostTarget* target = get(Surface(2));
  ASSERT_TRUE(target);
  // The width of 64 times the scale of 1.5.
  EXPECT_EQ(target->host_width, 96u);
  // Formats 2 and 10 are stored alike and share one target, while format 0 gets one of its own.
  EXPECT_EQ(get(Surface(10)), target);
  EXPECT_NE(get(Surface(0)), target);
  // A native target leaves the scale out, so it cannot be the scaled one of the same surface.
  EXPECT_EQ(get(Surface(2), TargetKind::kNative)->host_width, 64u);
  // Neither a format without a host counterpart nor an empty surface gets a target; callers have
  // to expect null.
  EXPECT_EQ(get(Surface(9)), nullptr);
  EXPECT_EQ(get(GuestSurface{}), nullptr);
  EXPECT_EQ(get(Surface(1, 64, 80, 0, true))->host_format, TEX_FORMAT_D32_FLOAT_S8X24_UINT);

  // The pixels of a surface with four samples lie in the target of twice the pitch that was drawn last.
  HostTarget* plain = get(Surface(0, 128, 160));
  plain->last_write = 5;
  uint32_t x = 0, y = 0;
  // Four samples double both directions: 64 wide at a pitch of 80 is looked for as 128 at 160,
  // which is the plain target. The two numbers that come back say how many of its pixels make one
  // of the surface.
  EXPECT_EQ(targets.FindResolveSource(Surface(0, 64, 80, 2), x, y), plain);
  EXPECT_EQ(std::pair(x, y), std::pair(2u, 2u));
  // A target for this surface was made above, but no last_write was set on it, so it is no source.
  EXPECT_EQ(targets.FindResolveSource(Surface(0), x, y), nullptr);

  // A depth surface finds the colour target at its base. The last argument is exclusive: a write
  // at 5 is newer than 4 but not newer than 5.
  EXPECT_EQ(targets.FindNewestAtBase(Surface(0, 128, 160, 0, true), TargetKind::kScaled, 4), plain);
  EXPECT_EQ(targets.FindNewestAtBase(Surface(0, 128, 160, 0, true), TargetKind::kScaled, 5), nullptr);

  for (int frame = 1; frame < 600; ++frame) EXPECT_EQ(targets.ReleaseUnused(10).count, 0u);
  get(Surface(2));  // used again just now
  // Five targets were made. The 600th call releases the four that were not asked for again.
  EXPECT_EQ(targets.ReleaseUnused(10).count, 4u);
  EXPECT_EQ(get(Surface(2))->host_width, 96u);
}

class ResolvedTexturesTest : public KitTest {
 protected:
  // 64 by 32 pixels of four bytes each, 8192 bytes in all.
  static constexpr uint32_t kSize = 64 * 32 * 4;

  ResolvedTexturesTest() {
    textures.Initialize(device);
    GuestMemoryAccess access;
    access.memory = memory.get();
    // As the GPU's copy of guest memory does: from now on a write is told.
    access.mark_resolved = [this](uint32_t start, uint32_t size) {
      memory->EnablePhysicalMemoryAccessCallbacks(start, size, true, false);
    };
    access.unmark_resolved = [this](uint32_t start, uint32_t) { unmarked.push_back(start); };
    textures.SetGuestMemory(access);
    address = memory->GetPhysicalAddress(guest_address);
  }
  // Takes back the pointer to the memory and the callbacks that capture this while the fixture is
  // still whole.
  ~ResolvedTexturesTest() override { textures.SetGuestMemory({}); }
  ResolvedTexture* Resolve(uint32_t format = 6) {
    ResolveKey key;
    key.address = address;
    key.format = format;
    key.width = 64;
    key.height = 32;
    ResolvedTexture* texture = textures.GetOrCreate(key);
    // A resolve is noted only for a texture that exists; GetOrCreate gives null for a format it
    // cannot hold.
    if (texture) textures.NoteResolve(*texture, kSize);
    return texture;
  }
  uint8_t* Guest() { return memory->virtual_membase() + guest_address; }

  std::unique_ptr<rex::memory::Memory> memory = rex::memory::Memory::Create();
  // Initialized from memory, so it has to stay declared after it. The textures are looked up by
  // the physical address that the constructor derives from it.
  const uint32_t guest_address = memory->AllocatePhysical(0x10000);
  uint32_t address;
  std::vector<uint32_t> unmarked;
  ResolvedTextures textures;
};

TEST_F(ResolvedTexturesTest, StandInUntilTheGameWritesThere) {
  ResolvedTexture* texture = Resolve();
  ASSERT_TRUE(texture);
  EXPECT_EQ(textures.FindNewest(address), texture);
  const uint64_t generation = textures.generation();
  // Goes through the virtual address that the callbacks watch, so the write itself is what
  // invalidates the texture.
  Guest()[100] = 1;
  EXPECT_EQ(textures.FindNewest(address), nullptr);
  EXPECT_GT(textures.generation(), generation);
  EXPECT_EQ(unmarked.size(), 2u);
  // The texture is not made again: a new resolve to the same key makes the old object valid once
  // more.
  EXPECT_EQ(Resolve(), texture);
  EXPECT_EQ(textures.FindNewest(address, false), texture);
  EXPECT_EQ(textures.FindNewest(address, true), nullptr);

  // An older texture is no answer where the newest one is gone.
  ResolvedTexture* newer = Resolve(7);
  EXPECT_EQ(textures.FindNewest(address), newer);
  // Set by hand and without a write, so the older texture of format 6 stays valid and yet must not
  // be found.
  newer->invalidated = true;
  EXPECT_EQ(textures.FindNewest(address), nullptr);
  EXPECT_EQ(Resolve(20), nullptr);  // a format that no resolve writes
}

TEST_F(ResolvedTexturesTest, StayWhereMemoryChangesHandsWithItsData) {
  ResolvedTexture* texture = Resolve();
  memory->NotifyHostWrite(guest_address, kSize);  // something was read into it: the same bytes
  EXPECT_EQ(textures.FindNewest(address), texture);
  memory->NotifyHostWrite(guest_address, kSize);
  // The byte changes after the notification and is still noticed, because the data is compared at
  // the look-up. The exclusive or makes it differ whatever it held.
  memory->physical_membase()[address + 7] ^= 1;
  EXPECT_EQ(textures.FindNewest(address), nullptr);
  const ResolvedTextures::Events events = textures.TakeEvents();
  EXPECT_EQ(events.kept, 1u);
  EXPECT_EQ(events.invalidated, 1u);
}

TEST_F(ResolvedTexturesTest, GoWhenUnusedAndOverTheBudget) {
  Resolve();
  Resolve(7);
  for (int frame = 1; frame < 600; ++frame) textures.ReleaseUnused(100, 0);
  // Uses one of the two again just before the 600th call, which then releases the other alone.
  Resolve(7);
  EXPECT_EQ(textures.ReleaseUnused(100, 0).count, 1u);
  EXPECT_EQ(textures.count(), 1u);
  // Age is not enough: below the budget even 600 unused frames release nothing.
  for (int frame = 0; frame < 600; ++frame) EXPECT_EQ(textures.ReleaseUnused(100, 1 << 30).count, 0u);
}

class OcclusionQueriesTest : public KitTest {
 protected:
  // The count for a rectangle of so many host pixels, as the game asks for it.
  uint64_t Count(int32_t width, int32_t height, double sample_scale, uint64_t use) {
    queries.SetSampleScale(sample_scale);
    queries.Begin(context);
    const RefPtr<ITexture> target = Target(256, 256);
    SetTarget(target);
    auto info = PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, R"(#version 450
      layout(location = 0) out vec4 color;
      void main() { color = vec4(1); })"));
    // Without it the triangle would count all 256 by 256 pixels.
    info.GraphicsPipeline.RasterizerDesc.ScissorEnable = true;
    const RefPtr<IPipelineState> pipeline = device->CreateGraphicsPipelineState(info);
    const Rect scissor{10, 10, 10 + width, 10 + height};
    context->SetScissorRects(1, &scissor);
    context->SetPipelineState(pipeline);
    context->Draw({.NumVertices = 3});
    queries.End(context, 0x4000, use);
    context->WaitForIdle();
    queries.CollectResults();
    // A value no test expects, so that a count that was never written cannot pass for a result of
    // 0.
    uint64_t count = 12345;
    EXPECT_EQ(queries.LookUpUse(use, count), UseAnswer::kArrived);
    return count;
  }
  // The member is destroyed once more after this body, so an empty object is built in place of the
  // one ended here.
  ~OcclusionQueriesTest() override { queries.~OcclusionQueries(), new (&queries) OcclusionQueries; }
  OcclusionQueries queries;
};

TEST_F(OcclusionQueriesTest, AnswerInTheGuestsSamples) {
  ASSERT_TRUE(queries.Initialize(device));
  // 200 by 200 host pixels at 4 for each guest sample: 40000 / 4.
  EXPECT_EQ(Count(200, 200, 4, 1), 10000u);
  // A quarter of a sample would round to 0, which the game would take for hidden.
  EXPECT_EQ(Count(1, 1, 4, 2), 1u);  // seen is never hidden
  EXPECT_EQ(Count(0, 0, 4, 3), 0u);
  uint64_t count = 0;
  // The command processor asks by address and gets the count of the last of the three uses.
  EXPECT_TRUE(queries.AnswerCommandProcessor(0x4000, count));
  EXPECT_EQ(count, 0u);
  EXPECT_EQ(queries.LookUpUse(4, count), UseAnswer::kNotArrived);
  queries.End(context, 0x4000, 5);  // with no begin there will be no count
  EXPECT_EQ(queries.LookUpUse(5, count), UseAnswer::kNoCount);
}

}  // namespace
}  // namespace velt_renderer
