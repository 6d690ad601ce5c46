// Many frames and many pipelines: nothing grows, and a steady frame allocates nothing.
#include <cstdlib>
#include <new>

#include "kit_test.h"

namespace {
// Runs thousands of frames and a thousand pipelines, and checks that neither memory nor the number
// of live allocations climbs. On Windows the global new and delete are replaced to count into
// these two atomics, which all threads share; the tests compare differences between two moments
// and never the totals. In the other build the counters stay at zero, so the check on objects
// holds by itself and the device's memory statistics are what tells. The test for steady frames
// exists on Windows alone, as it has nothing else to go by.
std::atomic<int64_t> allocations_made = 0;
std::atomic<int64_t> allocations_freed = 0;
}  // namespace

#ifdef _WIN32
constexpr int kFrames = 20000;

// This serves the whole program, including the array form, which calls it by default. The memory
// comes from malloc because the delete below gives it back with free.
void* operator new(size_t size) {
  ++allocations_made;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
  // Deleting null is allowed and was never counted as made, so it must not count as freed.
  if (memory) ++allocations_freed;
  std::free(memory);
}
// The sized form goes through the plain one, so that a release is counted once whichever form is
// called.
void operator delete(void* memory, size_t) noexcept { operator delete(memory); }
#else
// Natively the driver and the layers would be counted with us. What leaks there, the sanitizer finds.
constexpr int kFrames = 4000;
#endif

namespace {

class StressTest : public KitTest {
 protected:
  static constexpr const char* kTinted = R"(#version 450
    layout(location = 0) in vec2 uv; layout(location = 0) out vec4 color;
    uniform sampler2D picture;
    layout(std140) uniform Tint { vec4 factor; };
    void main() { color = texture(picture, uv) * factor; })";

  // Asks for the first figure only and passes null for the others.
  uint64_t MemoryInUse() {
    uint64_t used = 0;
    QueryInterface<IRenderDeviceVk>(device)->GetMemoryStatistics(&used, nullptr, nullptr, nullptr, nullptr);
    return used;
  }
};

#ifdef _WIN32
TEST_F(StressTest, SteadyFramesAllocateNothing) {
  const auto pipeline = device->CreateGraphicsPipelineState(
      PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, kTinted)));
  const auto binding = pipeline->CreateShaderResourceBinding();
  const auto tint = Constants(16);
  binding->GetVariableByName(SHADER_TYPE_PIXEL, "Tint")->Set(tint);
  const RefPtr<ITexture> textures[] = {Texture(1, 1, {{1, 2, 3, 4}}), Texture(1, 1, {{5, 6, 7, 8}})};
  const auto targets = {Target(4, 4), Target(4, 4)};
  const auto samples = device->CreateQuery({.Name = "samples", .Type = QUERY_TYPE_OCCLUSION});
  const auto fence = device->CreateFence({.Name = "frames"});
  uint64_t frame = 0;
  const auto draw_frame = [&] {
    for (ITexture* target : targets) {
      SetTarget(target);
      context->BeginQuery(samples);
      context->SetPipelineState(pipeline);
      for (int i = 0; i < 50; ++i) {
        const float factor[4] = {float(i)};
        Write(tint, factor, sizeof factor);
        // The two textures take turns, so the binding really changes before each of the 50
        // commits.
        binding->GetVariableByName(SHADER_TYPE_PIXEL, "picture")
            ->Set(textures[i % 2]->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
        context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
        context->Draw({3});
      }
      context->EndQuery(samples);
    }
    context->EnqueueSignal(fence, ++frame);
    context->Flush();
    context->FinishFrame();
    // Frame 5, for example, waits for frame 3. This keeps the CPU at most two frames ahead, so
    // what older frames used can be used again instead of allocated anew.
    if (frame > 2) fence->Wait(frame - 2);
  };
  // The device's threads still prepare memory in the background, on a busy machine for many frames. What allocates in
  // each frame never comes to an end.
  const auto allocations_of_some_frames = [&] {
    const int64_t before = allocations_made;
    for (int i = 0; i < 100; ++i) draw_frame();
    return allocations_made - before;
  };
  // Any value but zero lets the loop start. It ends with the first 100 frames that allocate
  // nothing, and the test fails if 100 such rounds bring none.
  int64_t allocations = 1;
  for (int round = 0; round < 100 && allocations != 0; ++round) allocations = allocations_of_some_frames();
  EXPECT_EQ(allocations, 0);
}
#endif

TEST_F(StressTest, TexturesComeAndGoOverManyFrames) {
  const auto pipeline = device->CreateGraphicsPipelineState(
      PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, kTinted)));
  const auto tint = Constants(16);
  const auto target = Target(8, 8);
  // Enough pixels for the largest size, 64 x 64; smaller textures need just a part of them.
  const std::vector<Pixel> pixels(64 * 64, {9, 9, 9, 255});
  const float factor[4] = {1, 1, 1, 1};
  RefPtr<ITexture> kept[16];
  uint64_t memory_before = 0;
  int64_t objects_before = 0;
  for (int frame = 0; frame <= kFrames; ++frame) {
    // Sizes change with a period that both looks at the memory fall into alike.
    const uint32_t size = 1 + frame % 64;
    RefPtr<ITexture>& texture = kept[frame % 16];
    // This drops the texture of sixteen frames ago, with no wait for the GPU in most frames.
    texture = Texture(size, size, pixels);
    const auto binding = pipeline->CreateShaderResourceBinding();
    binding->GetVariableByName(SHADER_TYPE_PIXEL, "picture")
        ->Set(texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
    binding->GetVariableByName(SHADER_TYPE_PIXEL, "Tint")->Set(tint);
    Write(tint, factor, sizeof factor);
    SetTarget(target);
    context->SetPipelineState(pipeline);
    context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->Draw({3});
    context->Flush();
    if (frame % 64 != 0) continue;
    context->WaitForIdle();
    // The first look comes after 1280 frames, when things have settled. The last is at the highest
    // multiple of 64 up to kFrames: 19968 of 20000, or 3968 of 4000.
    if (frame == 64 * 20) {
      memory_before = MemoryInUse();
      objects_before = allocations_made - allocations_freed;
    } else if (frame > kFrames - 64) {
      // How many pages and command buffers stand ready depends on how far the device fell behind; what leaks with
      // every frame would be far more.
      EXPECT_NEAR(double(MemoryInUse()), double(memory_before), 1 << 20);
      // With 20000 frames 1000 objects may differ. One object lost in each of the 18688 frames
      // between the looks would go far beyond that.
      EXPECT_NEAR(double(allocations_made - allocations_freed), double(objects_before), kFrames / 20);
    }
  }
  EXPECT_EQ(Read(target)[0], (Pixel{9, 9, 9, 255}));
}

TEST_F(StressTest, PipelinesAreDroppedWhileTheThreadsAreBusy) {
  Open(LinkingInfo());
  PipelineResourceDesc resource{SHADER_TYPE_PIXEL, "Tint", SHADER_RESOURCE_TYPE_CONSTANT_BUFFER};
  PipelineResourceSignatureDesc desc;
  desc.Name = "test signature";
  desc.Resources = &resource;
  desc.NumResources = 1;
  // The create info wants an array of plain pointers, so the reference is taken out of its RefPtr.
  // The test now owns it and releases it at the end.
  IPipelineResourceSignature* signature = device->CreatePipelineResourceSignature(desc).Detach();
  GraphicsPipelineStateCreateInfo info =
      PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, R"(#version 450
    layout(location = 0) out vec4 color;
    layout(std140) uniform Tint { vec4 factor; };
    void main() { color = factor; })"));
  info.Flags = PSO_CREATE_FLAG_ASYNCHRONOUS | PSO_CREATE_FLAG_LINK_FROM_PARTS;
  info.ppResourceSignatures = &signature;
  info.ResourceSignaturesCount = 1;
  info.GraphicsPipeline.RasterizerDesc.ScissorEnable = true;
  const auto target = Target(4, 4);
  SetTarget(target);
  for (int i = 0; i < 1000; ++i) {
    // A different bias each time makes every description unique, so no pipeline can stand in for
    // an earlier one.
    info.GraphicsPipeline.RasterizerDesc.DepthBias = i;
    const auto pipeline = device->CreateGraphicsPipelineState(info);
    ASSERT_TRUE(pipeline);
    // Here 49 of 50 pipelines are dropped without anyone asking whether they are finished. The
    // other 20 are waited for and drawn with.
    if (i % 50 != 0) continue;
    ASSERT_EQ(pipeline->GetStatus(true), PIPELINE_STATE_STATUS_READY);
    context->SetPipelineState(pipeline);
    context->CommitShaderResources(pipeline->CreateShaderResourceBinding(), RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->Draw({3});
    context->Flush();
  }
  signature->Release();
  // The device goes while its threads still work.
}

}  // namespace
