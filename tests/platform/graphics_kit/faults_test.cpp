// What is refused, and what goes wrong outside.
#include <cstring>

#include "kit_test.h"

#include "device_context.h"

namespace {

class FaultsTest : public KitTest {
 protected:
  // One message at least tells why.
  template <class Object>
  void ExpectRefused(const RefPtr<Object>& object, const char* what) {
    EXPECT_FALSE(object) << what;
    EXPECT_FALSE(TakeMessages(DEBUG_MESSAGE_SEVERITY_ERROR).empty()) << what;
  }
};

const char* const kNothing = "#version 450\nvoid main() { gl_Position = vec4(0); }";

// The other tests rely on being told.
TEST_F(FaultsTest, ValidationMessagesArrive) {
  const auto vulkan = QueryInterface<IRenderDeviceVk>(device);
  const VkBufferCreateInfo nothing{VK_STRUCTURE_TYPE_BUFFER_CREATE_INFO};
  VkBuffer buffer = VK_NULL_HANDLE;
  const auto& api = static_cast<RenderDeviceVkImpl*>(device.Get())->Api();
  api.vkCreateBuffer(vulkan->GetVkDevice(), &nothing, nullptr, &buffer);
  api.vkDestroyBuffer(vulkan->GetVkDevice(), buffer, nullptr);
  EXPECT_FALSE(TakeMessages(DEBUG_MESSAGE_SEVERITY_ERROR).empty())
      << "run with VK_INSTANCE_LAYERS=VK_LAYER_KHRONOS_validation";
}

TEST_F(FaultsTest, UnfitShadersAreRefused) {
  std::vector<uint32_t> words = CompileGlsl(SHADER_TYPE_VERTEX, kNothing);
  const auto create = [&](SHADER_TYPE type, size_t size) {
    ShaderCreateInfo info;
    info.ByteCode = words.data();
    info.ByteCodeSize = size;
    info.Desc.Name = "unfit shader";
    info.Desc.ShaderType = type;
    return device->CreateShader(info);
  };
  ExpectRefused(create(SHADER_TYPE_PIXEL, words.size() * 4), "another stage");
  ExpectRefused(create(SHADER_TYPE_VERTEX, words.size() * 2 / 4 * 4), "half a module");
  ExpectRefused(create(SHADER_TYPE_VERTEX, 0), "no module");
  // An evaluation stage of tessellation in place of a vertex stage: execution model 2.
  for (size_t i = 5; i < words.size(); i += words[i] >> 16) {
    if ((words[i] & 0xFFFF) == 15) words[i + 1] = 2;
  }
  ExpectRefused(create(SHADER_TYPE_VERTEX, words.size() * 4), "a tessellation stage");
}

TEST_F(FaultsTest, UnfitResourcesAndPipelinesAreRefused) {
  const auto vertex = Shader(SHADER_TYPE_VERTEX, kNothing);
  GraphicsPipelineStateCreateInfo info = PipelineInfo(vertex, nullptr);
  info.GraphicsPipeline.RTVFormats[0] = TEX_FORMAT_BC1_UNORM;
  ExpectRefused(device->CreateGraphicsPipelineState(info), "a target that can't be drawn to");
  info = PipelineInfo(nullptr, nullptr);
  ExpectRefused(device->CreateGraphicsPipelineState(info), "no vertex shader");
  info = PipelineInfo(vertex, vertex);
  ExpectRefused(device->CreateGraphicsPipelineState(info), "a vertex shader as pixel shader");
  ExpectRefused(Target(1, 1, TEX_FORMAT_BC1_UNORM), "a compressed target");
  ExpectRefused(Target(1 << 20, 1), "too wide a texture");
  ExpectRefused(Target(0, 1), "no texture");
  BufferDesc buffer;
  buffer.Size = 0;
  ExpectRefused(device->CreateBuffer(buffer), "an empty buffer");
}

TEST_F(FaultsTest, DamagedPipelineCacheIsBegunAnew) {
  PipelineStateCacheCreateInfo info;
  info.Desc.Name = "test cache";
  const auto made = device->CreatePipelineStateCache(info);
  GraphicsPipelineStateCreateInfo pipeline = PipelineInfo(Shader(SHADER_TYPE_VERTEX, kNothing), nullptr);
  pipeline.pPSOCache = made;
  EXPECT_TRUE(device->CreateGraphicsPipelineState(pipeline));
  const auto blob = made->GetData();
  ASSERT_TRUE(blob && blob->GetSize() != 0);
  std::vector<uint8_t> bytes(blob->GetSize());
  std::memcpy(bytes.data(), blob->GetConstDataPtr(), bytes.size());
  const auto load = [&](size_t size) {
    info.pCacheData = bytes.data();
    info.CacheDataSize = size;
    const auto cache = device->CreatePipelineStateCache(info);
    EXPECT_TRUE(cache && cache->GetData());
    return TakeMessages().size();
  };
  EXPECT_EQ(load(bytes.size()), 0u);
  EXPECT_EQ(load(bytes.size() - 1), 1u);
  bytes.back() ^= 1;
  EXPECT_EQ(load(bytes.size()), 1u);
  EXPECT_EQ(load(7), 1u);
}

// The device is lost at a submission: everything that waits for it returns.
TEST_F(FaultsTest, WaitsReturnWhenTheDeviceIsLost) {
  const auto fence = device->CreateFence({.Name = "test fence"});
  const auto target = Target(4, 4);
  SetTarget(target);
  auto& api = const_cast<VolkDeviceTable&>(static_cast<RenderDeviceVkImpl*>(device.Get())->Api());
  const auto submit = api.vkQueueSubmit2;
  api.vkQueueSubmit2 = [](VkQueue, uint32_t, const VkSubmitInfo2*, VkFence) { return VK_ERROR_DEVICE_LOST; };
  context->EnqueueSignal(fence, 1);
  context->Flush();
  EXPECT_EQ(TakeMessages(DEBUG_MESSAGE_SEVERITY_ERROR).size(), 1u);
  fence->Wait(1);
  EXPECT_EQ(fence->GetCompletedValue(), 0u);
  context->WaitForIdle();
  EXPECT_TRUE(ReadBytes(target).empty());
  for (int i = 0; i < 100; ++i) {
    SetTarget(target);
    context->Flush();
  }
  ICommandQueue* queue = context->LockCommandQueue();
  EXPECT_GT(queue->GetNextFenceValue(), queue->GetCompletedFenceValue() + 64);
  context->UnlockCommandQueue();
  EXPECT_EQ(TakeMessages(DEBUG_MESSAGE_SEVERITY_ERROR).size(), 0u);
  api.vkQueueSubmit2 = submit;
}

}  // namespace
