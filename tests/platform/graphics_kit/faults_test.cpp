// What is refused, and what goes wrong outside.
#include <cstring>
#include <random>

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

// The other tests rely on being told. Objects go by their names.
TEST_F(FaultsTest, ValidationMessagesArrive) {
  const auto vulkan = QueryInterface<IRenderDeviceVk>(device);
  const auto texture = Target(1, 1);
  VkImageViewCreateInfo beyond_its_levels{VK_STRUCTURE_TYPE_IMAGE_VIEW_CREATE_INFO};
  beyond_its_levels.image = QueryInterface<ITextureVk>(texture)->GetVkImage();
  beyond_its_levels.viewType = VK_IMAGE_VIEW_TYPE_2D;
  beyond_its_levels.format = VK_FORMAT_R8G8B8A8_UNORM;
  beyond_its_levels.subresourceRange = {VK_IMAGE_ASPECT_COLOR_BIT, 5, 1, 0, 1};
  VkImageView view = VK_NULL_HANDLE;
  const auto& api = static_cast<RenderDeviceVkImpl*>(device.Get())->Api();
  api.vkCreateImageView(vulkan->GetVkDevice(), &beyond_its_levels, nullptr, &view);
  api.vkDestroyImageView(vulkan->GetVkDevice(), view, nullptr);
  const std::vector<std::string> messages = TakeMessages(DEBUG_MESSAGE_SEVERITY_ERROR);
  ASSERT_FALSE(messages.empty()) << "run with VK_INSTANCE_LAYERS=VK_LAYER_KHRONOS_validation";
  EXPECT_NE(messages[0].find("test target"), std::string::npos) << messages[0];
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

// Whatever words a module holds, it is made or refused.
TEST_F(FaultsTest, DamagedShadersDoNoHarm) {
  const std::vector<uint32_t> sound = CompileGlsl(SHADER_TYPE_COMPUTE, R"(#version 450
    layout(local_size_x = 1) in;
    struct Inner { mat3x2 m; float list[3]; };
    layout(push_constant) uniform Constants { uint count; Inner inner[2]; };
    layout(std140) uniform Values { vec4 values[8]; };
    layout(std430) buffer Result { vec4 result[]; };
    uniform sampler2D pictures[2]; uniform writeonly image2D target;
    float Sum(int i) { return texture(pictures[i], values[i].xy).r + inner[i].list[count]; }
    void main() { result[count] = vec4(Sum(0) + Sum(1)); imageStore(target, ivec2(0), values[count]); })");
  std::mt19937 random(1);
  int made = 0, refused = 0;
  for (int i = 0; i < 3000; ++i) {
    std::vector<uint32_t> words = sound;
    for (int change = i % 4; change >= 0; --change) {
      uint32_t& word = words[random() % words.size()];
      word = change % 2 ? word ^ 1u << random() % 32 : random() % (change == 0 ? 100 : ~0u);
    }
    ShaderCreateInfo info;
    info.ByteCode = words.data();
    info.ByteCodeSize = words.size() * 4;
    info.Desc.ShaderType = SHADER_TYPE_COMPUTE;
    ++(device->CreateShader(info) ? made : refused);
  }
  EXPECT_GT(made, 100);
  EXPECT_GT(refused, 100);
  EXPECT_EQ(TakeMessages(DEBUG_MESSAGE_SEVERITY_ERROR).size(), size_t(refused));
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
  struct TextureCase {
    const char* what;
    void (*change)(TextureDesc&);
  };
  const TextureCase textures[] = {
      {"10 levels of 4x4", [](TextureDesc& d) { d.MipLevels = 10; }},
      {"3 samples", [](TextureDesc& d) { d.SampleCount = 3; }},
      {"samples with levels", [](TextureDesc& d) { d.SampleCount = 4, d.MipLevels = 2; }},
      {"a cube of 5 faces", [](TextureDesc& d) { d.Type = RESOURCE_DIM_TEX_CUBE, d.ArraySizeOrDepth = 5; }},
      {"no such dimension", [](TextureDesc& d) { d.Type = RESOURCE_DIMENSION(200); }}};
  for (const TextureCase& test : textures) {
    TextureDesc desc;
    desc.Width = desc.Height = 4;
    desc.Format = TEX_FORMAT_RGBA8_UNORM;
    desc.BindFlags = BIND_SHADER_RESOURCE;
    test.change(desc);
    ExpectRefused(device->CreateTexture(desc), test.what);
  }
  TextureViewDesc view;
  view.ViewType = TEXTURE_VIEW_SHADER_RESOURCE;
  view.TextureDim = RESOURCE_DIM_TEX_CUBE;
  ExpectRefused(Target(4, 4)->CreateView(view), "a cube view of a 2D texture");
  struct PipelineCase {
    const char* what;
    void (*change)(GraphicsPipelineDesc&);
  };
  const PipelineCase pipelines[] = {
      {"200 samples", [](GraphicsPipelineDesc& d) { d.SampleCount = 200; }},
      {"3 samples", [](GraphicsPipelineDesc& d) { d.SampleCount = 3; }},
      {"200 viewports", [](GraphicsPipelineDesc& d) { d.NumViewports = 200; }},
      {"200 targets", [](GraphicsPipelineDesc& d) { d.NumRenderTargets = 200; }},
      {"comparison 200", [](GraphicsPipelineDesc& d) { d.DepthStencilDesc.DepthFunc = COMPARISON_FUNCTION(200); }},
      {"operation 200", [](GraphicsPipelineDesc& d) { d.DepthStencilDesc.BackFace.StencilPassOp = STENCIL_OP(200); }},
      {"factor 200", [](GraphicsPipelineDesc& d) { d.BlendDesc.RenderTargets[0].SrcBlend = BLEND_FACTOR(200); }},
      {"topology 200", [](GraphicsPipelineDesc& d) { d.PrimitiveTopology = PRIMITIVE_TOPOLOGY(200); }},
      {"location 200", [](GraphicsPipelineDesc& d) {
         static constexpr LayoutElement element{200, 0, 4, VT_FLOAT32, false};
         d.InputLayout = {&element, 1};
       }}};
  for (const PipelineCase& test : pipelines) {
    info = PipelineInfo(vertex, nullptr);
    test.change(info.GraphicsPipeline);
    ExpectRefused(device->CreateGraphicsPipelineState(info), test.what);
  }
  const auto many = [&](uint32_t samples) {
    TextureDesc desc = Target(4, 4)->GetDesc();
    desc.SampleCount = samples;
    return device->CreateTexture(desc);
  };
  struct CopyCase {
    const char* what;
    RefPtr<ITexture> source, target;
  };
  const CopyCase copies[] = {{"of other texels", Target(4, 4, TEX_FORMAT_R8_UNORM), Target(4, 4)},
                             {"of a depth into a colour", Target(4, 4, TEX_FORMAT_D32_FLOAT, BIND_DEPTH_STENCIL),
                              Target(4, 4, TEX_FORMAT_R32_FLOAT)},
                             {"of four samples into one", many(4), Target(4, 4)}};
  for (const CopyCase& test : copies) {
    context->CopyTexture(test.source, 0, 0, test.target, 0, 0, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    EXPECT_EQ(TakeMessages(DEBUG_MESSAGE_SEVERITY_ERROR).size(), 1u) << "a copy " << test.what;
  }
  // A pipeline draws only to targets of its own kind.
  const auto fitting = device->CreateGraphicsPipelineState(PipelineInfo(vertex, nullptr));
  for (const auto& target : {Target(4, 4, TEX_FORMAT_RGBA16_FLOAT), many(4)}) {
    SetTarget(target);
    context->SetPipelineState(fitting);
    context->Draw({3});
    EXPECT_EQ(TakeMessages(DEBUG_MESSAGE_SEVERITY_ERROR).size(), 1u);
  }
  BufferDesc buffer;
  buffer.Size = 0;
  ExpectRefused(device->CreateBuffer(buffer), "an empty buffer");
}

// A driver that is short of memory from the first on.
TEST_F(FaultsTest, ADeviceThatLacksAPartIsNone) {
  static const char* refused;
  static const PFN_vkGetInstanceProcAddr get_instance_function = vkGetInstanceProcAddr;
  static PFN_vkGetDeviceProcAddr get_device_function;
  vkGetInstanceProcAddr = [](VkInstance instance, const char* name) -> PFN_vkVoidFunction {
    const PFN_vkVoidFunction function = get_instance_function(instance, name);
    if (std::strcmp(name, "vkGetDeviceProcAddr") != 0) return function;
    get_device_function = reinterpret_cast<PFN_vkGetDeviceProcAddr>(function);
    const PFN_vkGetDeviceProcAddr get = [](VkDevice handle, const char* wanted) -> PFN_vkVoidFunction {
      static constexpr auto kRefuse = [] { return VK_ERROR_OUT_OF_HOST_MEMORY; };
      if (std::strcmp(wanted, refused) != 0) return get_device_function(handle, wanted);
      return reinterpret_cast<PFN_vkVoidFunction>(+kRefuse);
    };
    return reinterpret_cast<PFN_vkVoidFunction>(get);
  };
  for (const char* name : {"vkCreateSemaphore", "vkCreateBuffer", "vkCreateQueryPool"}) {
    refused = name;
    RefPtr<IRenderDevice> made;
    RefPtr<IDeviceContext> its_context;
    GetEngineFactoryVk()->CreateDeviceAndContextsVk(DefaultInfo(), &made, &its_context);
    ExpectRefused(made, name);
  }
  vkGetInstanceProcAddr = get_instance_function;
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

// The device is lost at a submission, or has no memory for it, which comes to the same: everything that waits returns.
class SubmissionTest : public FaultsTest, public testing::WithParamInterface<VkResult> {};
VkResult submission_result = VK_SUCCESS;

TEST_P(SubmissionTest, WaitsReturnWhenTheDeviceIsLost) {
  const auto fence = device->CreateFence({.Name = "test fence"});
  const auto target = Target(4, 4);
  SetTarget(target);
  auto& api = const_cast<VolkDeviceTable&>(static_cast<RenderDeviceVkImpl*>(device.Get())->Api());
  const auto submit = api.vkQueueSubmit2;
  submission_result = GetParam();
  api.vkQueueSubmit2 = [](VkQueue, uint32_t, const VkSubmitInfo2*, VkFence) { return submission_result; };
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

INSTANTIATE_TEST_SUITE_P(, SubmissionTest, testing::Values(VK_ERROR_DEVICE_LOST, VK_ERROR_OUT_OF_DEVICE_MEMORY),
                         [](const auto& info) { return info.param == VK_ERROR_DEVICE_LOST ? "Lost" : "OutOfMemory"; });

}  // namespace
