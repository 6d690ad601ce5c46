// Records 10,000 draws a frame, each with another binding and other constants, through the graphics kit and with plain
// Vulkan calls, and prints the nanoseconds that a draw costs the processor. The draws are empty: only their recording
// is looked at, from the reset of the command buffer to the last draw. Run it without the validation layers:
//   wine build/windows/bench/bench_graphics_kit_draws.exe [frames]
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>

#include "device.h"
#include "graphics_kit/vulkan.h"
#include "kit_shaders.h"

using namespace Diligent;

namespace {

constexpr int kDraws = 10000;
constexpr int kBindings = 64;
constexpr uint32_t kConstantsSize = 256;

double Nanoseconds(std::chrono::steady_clock::time_point start) {
  return std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start).count();
}

// What both ways draw with: made by the kit.
struct Scene {
  RefPtr<IRenderDevice> device;
  RefPtr<IDeviceContext> context;
  RefPtr<ITexture> target;
  RefPtr<ITexture> textures[kBindings];
  RefPtr<IShader> vertex, pixel;

  Scene() {
    EngineVkCreateInfo info;
    info.DynamicHeapSize = 64 << 20;
    info.FeaturesVk.DynamicRendering = DEVICE_FEATURE_STATE_OPTIONAL;
    IEngineFactoryVk* factory = GetEngineFactoryVk();
    factory->SetMessageCallback(
        [](DEBUG_MESSAGE_SEVERITY severity, const char* message, const char*, const char*, int) {
          if (severity >= DEBUG_MESSAGE_SEVERITY_WARNING) std::printf("%s\n", message);
        });
    factory->CreateDeviceAndContextsVk(info, &device, &context);
    if (!device) std::exit(1);
    TextureDesc desc;
    desc.Name = "target";
    desc.Width = desc.Height = 1;
    desc.Format = TEX_FORMAT_RGBA8_UNORM;
    desc.BindFlags = BIND_RENDER_TARGET | BIND_SHADER_RESOURCE;
    target = device->CreateTexture(desc);
    desc.BindFlags = BIND_SHADER_RESOURCE;
    for (RefPtr<ITexture>& texture : textures) {
      const uint32_t texel = 0xFFFFFFFF;
      const TextureSubResData level{.pData = &texel, .Stride = 4};
      const TextureData data{&level, 1};
      texture = device->CreateTexture(desc, &data);
    }
    context->WaitForIdle();
    vertex = CompileShader(device, SHADER_TYPE_VERTEX, "#version 450\nvoid main() { gl_Position = vec4(2, 2, 0, 1); }");
    pixel = CompileShader(device, SHADER_TYPE_PIXEL, R"(#version 450
      layout(location = 0) out vec4 color;
      uniform sampler2D picture;
      layout(std140) uniform Tint { vec4 factor; };
      void main() { color = texture(picture, vec2(0)) * factor; })");
  }
};

class KitDraws {
 public:
  explicit KitDraws(Scene& scene) : scene_(scene) {
    GraphicsPipelineStateCreateInfo info;
    info.Name = "draws";
    info.pVS = scene.vertex;
    info.pPS = scene.pixel;
    info.ResourceLayout.DefaultVariableType = SHADER_RESOURCE_VARIABLE_TYPE_MUTABLE;
    info.GraphicsPipeline.NumRenderTargets = 1;
    info.GraphicsPipeline.RTVFormats[0] = TEX_FORMAT_RGBA8_UNORM;
    info.GraphicsPipeline.DepthStencilDesc.DepthEnable = false;
    pipeline_ = scene.device->CreateGraphicsPipelineState(info);
    BufferDesc desc;
    desc.Name = "tint";
    desc.Size = kConstantsSize;
    desc.BindFlags = BIND_UNIFORM_BUFFER;
    desc.Usage = USAGE_DYNAMIC;
    constants_ = scene.device->CreateBuffer(desc);
    for (int i = 0; i < kBindings; ++i) {
      bindings_[i] = pipeline_->CreateShaderResourceBinding();
      bindings_[i]->GetVariableByName(SHADER_TYPE_PIXEL, "Tint")->Set(constants_);
      bindings_[i]
          ->GetVariableByName(SHADER_TYPE_PIXEL, "picture")
          ->Set(scene.textures[i]->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
    }
  }

  double Frame() {
    IDeviceContext& context = *scene_.context;
    const auto start = std::chrono::steady_clock::now();
    ITextureView* view = scene_.target->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET);
    context.SetRenderTargets(1, &view, nullptr, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context.SetPipelineState(pipeline_);
    for (int i = 0; i < kDraws; ++i) {
      std::memset(context.MapBuffer(constants_, MAP_WRITE, MAP_FLAG_DISCARD), i, kConstantsSize);
      context.UnmapBuffer(constants_, MAP_WRITE);
      context.CommitShaderResources(bindings_[i % kBindings], RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
      context.Draw({0});
    }
    const double time = Nanoseconds(start);
    context.WaitForIdle();
    return time / kDraws;
  }

 private:
  Scene& scene_;
  RefPtr<IPipelineState> pipeline_;
  RefPtr<IBuffer> constants_;
  RefPtr<IShaderResourceBinding> bindings_[kBindings];
};

// The same draws as a program would record them that knows nothing but these: sets written ahead, constants copied into
// one mapped buffer, a dynamic offset for each draw.
class PlainDraws {
 public:
  explicit PlainDraws(Scene& scene)
      : scene_(scene),
        vulkan_(static_cast<RenderDeviceVkImpl&>(*scene.device).Vulkan()),
        api_(vulkan_.Api),
        device_(vulkan_.Handle) {
    CreateBuffer();
    CreateSets();
    CreatePipeline();
    VkCommandPoolCreateInfo pool_info{VK_STRUCTURE_TYPE_COMMAND_POOL_CREATE_INFO};
    pool_info.queueFamilyIndex = vulkan_.QueueFamily;
    api_.vkCreateCommandPool(device_, &pool_info, nullptr, &command_pool_);
    VkCommandBufferAllocateInfo allocate{VK_STRUCTURE_TYPE_COMMAND_BUFFER_ALLOCATE_INFO, nullptr, command_pool_,
                                         VK_COMMAND_BUFFER_LEVEL_PRIMARY, 1};
    api_.vkAllocateCommandBuffers(device_, &allocate, &commands_);
  }

  double Frame() {
    const auto start = std::chrono::steady_clock::now();
    api_.vkResetCommandPool(device_, command_pool_, 0);
    VkCommandBufferBeginInfo begin{VK_STRUCTURE_TYPE_COMMAND_BUFFER_BEGIN_INFO};
    api_.vkBeginCommandBuffer(commands_, &begin);
    VkRenderingAttachmentInfo color{VK_STRUCTURE_TYPE_RENDERING_ATTACHMENT_INFO};
    color.imageView = target_view_;
    color.imageLayout = VK_IMAGE_LAYOUT_COLOR_ATTACHMENT_OPTIMAL;
    color.loadOp = VK_ATTACHMENT_LOAD_OP_LOAD;
    VkRenderingInfo rendering{VK_STRUCTURE_TYPE_RENDERING_INFO};
    rendering.renderArea.extent = {1, 1};
    rendering.layerCount = rendering.colorAttachmentCount = 1;
    rendering.pColorAttachments = &color;
    api_.vkCmdBeginRendering(commands_, &rendering);
    api_.vkCmdBindPipeline(commands_, VK_PIPELINE_BIND_POINT_GRAPHICS, pipeline_);
    for (int i = 0; i < kDraws; ++i) {
      const uint32_t offset = i * kConstantsSize;
      std::memset(mapped_ + offset, i, kConstantsSize);
      api_.vkCmdBindDescriptorSets(commands_, VK_PIPELINE_BIND_POINT_GRAPHICS, layout_, 0, 1, &sets_[i % kBindings], 1,
                                   &offset);
      api_.vkCmdDraw(commands_, 0, 1, 0, 0);
    }
    const double time = Nanoseconds(start);
    api_.vkCmdEndRendering(commands_);
    api_.vkEndCommandBuffer(commands_);
    // Submitted and waited for as the kit does: how the thread sleeps tells on how warm it finds its memory.
    CommandQueue& queue = static_cast<RenderDeviceVkImpl&>(*scene_.device).Queue();
    queue.Submit(std::span(&commands_, 1), {}, {});
    queue.WaitForSubmitted();
    return time / kDraws;
  }

 private:
  void CreateBuffer() {
    VkBufferCreateInfo info{VK_STRUCTURE_TYPE_BUFFER_CREATE_INFO};
    info.size = uint64_t(kDraws) * kConstantsSize;
    info.usage = VK_BUFFER_USAGE_UNIFORM_BUFFER_BIT;
    api_.vkCreateBuffer(device_, &info, nullptr, &buffer_);
    VkMemoryRequirements need;
    api_.vkGetBufferMemoryRequirements(device_, buffer_, &need);
    const MemoryBlock memory =
        static_cast<RenderDeviceVkImpl&>(*scene_.device).Memory().Allocate(need, MemoryUse::kUpload, false);
    api_.vkBindBufferMemory(device_, buffer_, memory.Memory, memory.Offset);
    mapped_ = memory.Mapped;
  }

  VkImageView CreateView(ITexture* texture) {
    VkImageViewCreateInfo info{VK_STRUCTURE_TYPE_IMAGE_VIEW_CREATE_INFO};
    info.image = QueryInterface<ITextureVk>(texture)->GetVkImage();
    info.viewType = VK_IMAGE_VIEW_TYPE_2D;
    info.format = VK_FORMAT_R8G8B8A8_UNORM;
    info.subresourceRange = {VK_IMAGE_ASPECT_COLOR_BIT, 0, 1, 0, 1};
    VkImageView view = VK_NULL_HANDLE;
    api_.vkCreateImageView(device_, &info, nullptr, &view);
    return view;
  }

  void CreateSets() {
    target_view_ = CreateView(scene_.target);
    const VkDescriptorSetLayoutBinding bindings[] = {
        {0, VK_DESCRIPTOR_TYPE_UNIFORM_BUFFER_DYNAMIC, 1, VK_SHADER_STAGE_FRAGMENT_BIT, nullptr},
        {1, VK_DESCRIPTOR_TYPE_COMBINED_IMAGE_SAMPLER, 1, VK_SHADER_STAGE_FRAGMENT_BIT, nullptr}};
    const VkDescriptorSetLayoutCreateInfo set_info{VK_STRUCTURE_TYPE_DESCRIPTOR_SET_LAYOUT_CREATE_INFO, nullptr, 0, 2,
                                                   bindings};
    VkDescriptorSetLayout set_layout;
    api_.vkCreateDescriptorSetLayout(device_, &set_info, nullptr, &set_layout);
    VkPipelineLayoutCreateInfo layout_info{VK_STRUCTURE_TYPE_PIPELINE_LAYOUT_CREATE_INFO};
    layout_info.setLayoutCount = 1;
    layout_info.pSetLayouts = &set_layout;
    api_.vkCreatePipelineLayout(device_, &layout_info, nullptr, &layout_);
    const VkDescriptorPoolSize sizes[] = {{VK_DESCRIPTOR_TYPE_UNIFORM_BUFFER_DYNAMIC, kBindings},
                                          {VK_DESCRIPTOR_TYPE_COMBINED_IMAGE_SAMPLER, kBindings}};
    const VkDescriptorPoolCreateInfo pool_info{
        VK_STRUCTURE_TYPE_DESCRIPTOR_POOL_CREATE_INFO, nullptr, 0, kBindings, 2, sizes};
    VkDescriptorPool pool;
    api_.vkCreateDescriptorPool(device_, &pool_info, nullptr, &pool);
    VkSamplerCreateInfo sampler_info{VK_STRUCTURE_TYPE_SAMPLER_CREATE_INFO};
    VkSampler sampler;
    api_.vkCreateSampler(device_, &sampler_info, nullptr, &sampler);
    for (int i = 0; i < kBindings; ++i) {
      const VkDescriptorSetAllocateInfo allocate{VK_STRUCTURE_TYPE_DESCRIPTOR_SET_ALLOCATE_INFO, nullptr, pool, 1,
                                                 &set_layout};
      api_.vkAllocateDescriptorSets(device_, &allocate, &sets_[i]);
      const VkDescriptorBufferInfo buffer{buffer_, 0, kConstantsSize};
      const VkDescriptorImageInfo image{sampler, CreateView(scene_.textures[i]),
                                        VK_IMAGE_LAYOUT_SHADER_READ_ONLY_OPTIMAL};
      VkWriteDescriptorSet writes[2] = {{VK_STRUCTURE_TYPE_WRITE_DESCRIPTOR_SET},
                                        {VK_STRUCTURE_TYPE_WRITE_DESCRIPTOR_SET}};
      for (int binding = 0; binding < 2; ++binding) {
        writes[binding].dstSet = sets_[i];
        writes[binding].dstBinding = binding;
        writes[binding].descriptorCount = 1;
        writes[binding].descriptorType = bindings[binding].descriptorType;
      }
      writes[0].pBufferInfo = &buffer;
      writes[1].pImageInfo = &image;
      api_.vkUpdateDescriptorSets(device_, 2, writes, 0, nullptr);
    }
  }

  VkPipelineShaderStageCreateInfo Stage(SHADER_TYPE stage, const char* source) {
    const std::vector<uint32_t> words = CompileGlsl(stage, source);
    VkShaderModuleCreateInfo info{VK_STRUCTURE_TYPE_SHADER_MODULE_CREATE_INFO};
    info.codeSize = words.size() * 4;
    info.pCode = words.data();
    VkPipelineShaderStageCreateInfo result{VK_STRUCTURE_TYPE_PIPELINE_SHADER_STAGE_CREATE_INFO};
    api_.vkCreateShaderModule(device_, &info, nullptr, &result.module);
    result.stage = stage == SHADER_TYPE_VERTEX ? VK_SHADER_STAGE_VERTEX_BIT : VK_SHADER_STAGE_FRAGMENT_BIT;
    result.pName = "main";
    return result;
  }

  void CreatePipeline() {
    const VkPipelineShaderStageCreateInfo stages[] = {
        Stage(SHADER_TYPE_VERTEX, "#version 450\nvoid main() { gl_Position = vec4(2, 2, 0, 1); }"),
        Stage(SHADER_TYPE_PIXEL, R"(#version 450
          layout(location = 0) out vec4 color;
          layout(binding = 1) uniform sampler2D picture;
          layout(std140, binding = 0) uniform Tint { vec4 factor; };
          void main() { color = texture(picture, vec2(0)) * factor; })")};
    const VkPipelineVertexInputStateCreateInfo input{VK_STRUCTURE_TYPE_PIPELINE_VERTEX_INPUT_STATE_CREATE_INFO};
    VkPipelineInputAssemblyStateCreateInfo assembly{VK_STRUCTURE_TYPE_PIPELINE_INPUT_ASSEMBLY_STATE_CREATE_INFO};
    assembly.topology = VK_PRIMITIVE_TOPOLOGY_TRIANGLE_LIST;
    const VkViewport viewport{0, 0, 1, 1, 0, 1};
    const VkRect2D scissor{{0, 0}, {1, 1}};
    const VkPipelineViewportStateCreateInfo area{
        VK_STRUCTURE_TYPE_PIPELINE_VIEWPORT_STATE_CREATE_INFO, nullptr, 0, 1, &viewport, 1, &scissor};
    VkPipelineRasterizationStateCreateInfo raster{VK_STRUCTURE_TYPE_PIPELINE_RASTERIZATION_STATE_CREATE_INFO};
    raster.lineWidth = 1;
    VkPipelineMultisampleStateCreateInfo samples{VK_STRUCTURE_TYPE_PIPELINE_MULTISAMPLE_STATE_CREATE_INFO};
    samples.rasterizationSamples = VK_SAMPLE_COUNT_1_BIT;
    VkPipelineColorBlendAttachmentState attachment{};
    attachment.colorWriteMask = 15;
    VkPipelineColorBlendStateCreateInfo blend{VK_STRUCTURE_TYPE_PIPELINE_COLOR_BLEND_STATE_CREATE_INFO};
    blend.attachmentCount = 1;
    blend.pAttachments = &attachment;
    const VkFormat format = VK_FORMAT_R8G8B8A8_UNORM;
    VkPipelineRenderingCreateInfo rendering{VK_STRUCTURE_TYPE_PIPELINE_RENDERING_CREATE_INFO};
    rendering.colorAttachmentCount = 1;
    rendering.pColorAttachmentFormats = &format;
    VkGraphicsPipelineCreateInfo info{VK_STRUCTURE_TYPE_GRAPHICS_PIPELINE_CREATE_INFO, &rendering};
    info.stageCount = 2;
    info.pStages = stages;
    info.pVertexInputState = &input;
    info.pInputAssemblyState = &assembly;
    info.pViewportState = &area;
    info.pRasterizationState = &raster;
    info.pMultisampleState = &samples;
    info.pColorBlendState = &blend;
    info.layout = layout_;
    api_.vkCreateGraphicsPipelines(device_, VK_NULL_HANDLE, 1, &info, nullptr, &pipeline_);
  }

  Scene& scene_;
  VulkanDevice& vulkan_;
  const VolkDeviceTable& api_;
  const VkDevice device_;
  VkBuffer buffer_ = VK_NULL_HANDLE;
  uint8_t* mapped_ = nullptr;
  VkImageView target_view_ = VK_NULL_HANDLE;
  VkPipelineLayout layout_ = VK_NULL_HANDLE;
  VkDescriptorSet sets_[kBindings] = {};
  VkPipeline pipeline_ = VK_NULL_HANDLE;
  VkCommandPool command_pool_ = VK_NULL_HANDLE;
  VkCommandBuffer commands_ = VK_NULL_HANDLE;
};

}  // namespace

int main(int count, char** words) {
  const int frames = count > 1 ? std::atoi(words[1]) : 60;
  Scene scene;
  // One after the other: what the driver keeps of the one's commands would lie in the other's way.
  const auto measure = [&](auto&& draws) {
    std::vector<double> times;
    for (int i = 0; i < frames; ++i) times.push_back(draws.Frame());
    std::sort(times.begin(), times.end());
    return times[times.size() / 10];  // a frame that nothing else on the machine came into
  };
  const double kit_time = measure(KitDraws(scene)), plain_time = measure(PlainDraws(scene));
  std::printf("%d draws, each with another binding and other constants, fastest tenth of %d frames\n", kDraws, frames);
  std::printf("graphics kit %.0f ns a draw, plain Vulkan %.0f ns: %.2f times\n", kit_time, plain_time,
              kit_time / plain_time);
  std::fflush(stdout);
  std::_Exit(0);  // the plain objects go with the process
}
