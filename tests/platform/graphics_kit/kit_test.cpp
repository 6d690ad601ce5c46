/*
 * Opens a Vulkan device for each test and gathers what it reports. The constructor sets the
 * message callback before it opens the first device, so that messages from the creation are caught
 * too. The callback drops the allowed ones and stores the rest in one list for the whole process,
 * under a mutex. In between, helpers make resources and pipeline infos, and copy pictures back to
 * the CPU. The destructor lets the device go, then takes the list and expects it to be empty.
 */
#include "kit_test.h"

#include <algorithm>
#include <cstring>
#include <iostream>
#include <mutex>

namespace {

std::mutex messages_mutex;  // guards the messages
std::vector<std::pair<DEBUG_MESSAGE_SEVERITY, std::string>> messages;

// A search for parts of the text: one hit anywhere drops the message, so an entry must be long
// enough to match nothing else.
bool IsAllowed(const std::string& message) {
  constexpr const char* kAllowed[] = {
      // The software device states a limit of 128 MiB for a storage buffer, and reads one of 512 MiB right.
      "maxStorageBufferRange",
      // The layers are older than the extension by which a pipeline may leave out targets, and hold it to the old rule.
      "1000499000", "VK_EXT_dynamic_rendering_unused_attachments", "VUID-vkCmdDraw-pDepthAttachment-06181"};
  return std::any_of(std::begin(kAllowed), std::end(kAllowed),
                     [&](const char* text) { return message.find(text) != std::string::npos; });
}

// Lesser messages are stored without being printed. The lock covers the print as well, so lines
// from several threads do not mix.
void OnMessage(DEBUG_MESSAGE_SEVERITY severity, const char* message, const char*, const char*, int) {
  if (!message || IsAllowed(message)) return;
  std::lock_guard lock(messages_mutex);
  messages.emplace_back(severity, message);
  if (severity >= DEBUG_MESSAGE_SEVERITY_WARNING) std::clog << message << std::endl;  // in case of a crash
}

}  // namespace

// Empties the whole list, also of messages below the asked severity. With one info and one warning
// stored, the default call returns the warning, and the next call returns nothing.
std::vector<std::string> TakeMessages(DEBUG_MESSAGE_SEVERITY least) {
  std::lock_guard lock(messages_mutex);
  std::vector<std::string> taken;
  for (auto& [severity, text] : messages) {
    if (severity >= least) taken.push_back(std::move(text));
  }
  messages.clear();
  return taken;
}

std::ostream& operator<<(std::ostream& out, const Pixel& pixel) {
  // The plus makes an int of each uint8_t, which the stream would otherwise write as a character.
  return out << '(' << +pixel.r << ' ' << +pixel.g << ' ' << +pixel.b << ' ' << +pixel.a << ')';
}

KitTest::KitTest() {
  GetEngineFactoryVk()->SetMessageCallback(OnMessage);
  Open(DefaultInfo());
}

// The messages are read last, so that those from the teardown count against this test and not the
// next one.
KitTest::~KitTest() {
  shaders_.clear();
  context = nullptr;
  device = nullptr;
  EXPECT_EQ(TakeMessages(), std::vector<std::string>());
}

EngineVkCreateInfo KitTest::DefaultInfo() {
  EngineVkCreateInfo info;
  info.EnableValidation = true;
  DeviceFeatures& features = info.Features;
  features.WireframeFill = features.OcclusionQueries = features.DurationQueries = features.TimestampQueries =
      features.DepthBiasClamp = features.DepthClamp = features.TextureCompressionBC = features.IndependentBlend =
          features.AsyncShaderCompilation = DEVICE_FEATURE_STATE_OPTIONAL;
  info.FeaturesVk.DynamicRendering = DEVICE_FEATURE_STATE_OPTIONAL;
  return info;
}

EngineVkCreateInfo KitTest::LinkingInfo() {
  // Static, because the returned info holds only a pointer to it, which is followed after this
  // function has returned.
  static VkPhysicalDeviceGraphicsPipelineLibraryFeaturesEXT libraries{
      VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_GRAPHICS_PIPELINE_LIBRARY_FEATURES_EXT, nullptr, VK_TRUE};
  // The structure is shared by all calls, so a link that an earlier use may have left in it is
  // cut.
  libraries.pNext = nullptr;
  EngineVkCreateInfo info = DefaultInfo();
  info.DeviceExtensionNames = {"VK_KHR_pipeline_library", "VK_EXT_graphics_pipeline_library"};
  info.DeviceExtensionFeatures = &libraries;
  return info;
}

// May be called again within a test to replace the device from the constructor. Shaders handed out
// before are no longer held then.
void KitTest::Open(const EngineVkCreateInfo& info) {
  shaders_.clear();
  context = nullptr;
  device = nullptr;
  GetEngineFactoryVk()->CreateDeviceAndContextsVk(info, &device, &context);
  // An exception also works from the constructor, where the ASSERT macros of GoogleTest cannot be
  // used.
  if (!device || !context) throw std::runtime_error("no Vulkan device");
}

IShader* KitTest::Shader(SHADER_TYPE stage, const std::string& source, bool combined) {
  return shaders_.emplace_back(CompileShader(device, stage, source, combined));
}

RefPtr<ITexture> KitTest::Target(uint32_t width, uint32_t height, TEXTURE_FORMAT format, BIND_FLAGS bind) {
  TextureDesc desc;
  desc.Name = "test target";
  desc.Width = width;
  desc.Height = height;
  desc.Format = format;
  desc.BindFlags = bind;
  return device->CreateTexture(desc);
}

RefPtr<ITexture> KitTest::Texture(uint32_t width, uint32_t height, const std::vector<Pixel>& pixels) {
  TextureDesc desc;
  desc.Name = "test texture";
  desc.Width = width;
  desc.Height = height;
  desc.Format = TEX_FORMAT_RGBA8_UNORM;
  desc.BindFlags = BIND_SHADER_RESOURCE;
  desc.Usage = USAGE_IMMUTABLE;
  // Rows lie close together at four bytes a pixel, so pixels must hold at least width * height
  // entries.
  const TextureSubResData level{.pData = pixels.data(), .Stride = width * 4};
  const TextureData data{&level, 1};
  return device->CreateTexture(desc, &data);
}

RefPtr<IBuffer> KitTest::Constants(uint32_t size) {
  BufferDesc desc;
  desc.Name = "test constants";
  desc.Size = size;
  desc.BindFlags = BIND_UNIFORM_BUFFER;
  desc.Usage = USAGE_DYNAMIC;
  desc.CPUAccessFlags = CPU_ACCESS_WRITE;
  return device->CreateBuffer(desc);
}

// Discarding gives up the old contents, so each write must fill whatever the shader will read. A
// failed map ends only this function, and the test goes on.
void KitTest::Write(IBuffer* buffer, const void* data, size_t size) {
  void* memory = context->MapBuffer(buffer, MAP_WRITE, MAP_FLAG_DISCARD);
  ASSERT_NE(memory, nullptr);
  std::memcpy(memory, data, size);
  context->UnmapBuffer(buffer, MAP_WRITE);
}

GraphicsPipelineStateCreateInfo KitTest::PipelineInfo(IShader* vertex, IShader* pixel) {
  GraphicsPipelineStateCreateInfo info;
  info.Name = "test pipeline";
  info.pVS = vertex;
  info.pPS = pixel;
  info.ResourceLayout.DefaultVariableType = SHADER_RESOURCE_VARIABLE_TYPE_DYNAMIC;
  info.GraphicsPipeline.NumRenderTargets = 1;
  info.GraphicsPipeline.RTVFormats[0] = TEX_FORMAT_RGBA8_UNORM;
  info.GraphicsPipeline.RasterizerDesc.CullMode = CULL_MODE_NONE;
  info.GraphicsPipeline.DepthStencilDesc.DepthEnable = false;
  return info;
}

// Clears the colour alone; a caller who wants fresh depth or stencil clears them after this.
void KitTest::SetTarget(ITexture* target, const float (&clear)[4], ITexture* depth) {
  ITextureView* view = target->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET);
  ITextureView* depth_view = depth ? depth->GetDefaultView(TEXTURE_VIEW_DEPTH_STENCIL) : nullptr;
  context->SetRenderTargets(1, &view, depth_view, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  context->ClearRenderTarget(view, clear, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
}

// Copies one level of one slice to a staging texture of that level's size. Level 3 of a 16 by 4
// texture is 2 by 1, since 4 >> 3 is 0 and is raised to 1. A failed creation or map gives no
// bytes.
std::vector<uint8_t> KitTest::ReadBytes(ITexture* texture, uint32_t mip_level, uint32_t slice) {
  TextureDesc desc = texture->GetDesc();
  desc.Name = "read back";
  desc.Width = std::max(desc.Width >> mip_level, 1u);
  desc.Height = std::max(desc.Height >> mip_level, 1u);
  // An array or a cube gives a single 2D slice, while a 3D texture keeps its type and depth.
  if (desc.Type != RESOURCE_DIM_TEX_3D) {
    desc.Type = RESOURCE_DIM_TEX_2D;
    desc.ArraySizeOrDepth = 1;
  }
  desc.MipLevels = 1;
  desc.BindFlags = BIND_NONE;
  desc.Usage = USAGE_STAGING;
  desc.CPUAccessFlags = CPU_ACCESS_READ;
  const RefPtr<ITexture> staging = device->CreateTexture(desc);
  if (!staging) return {};
  context->CopyTexture(texture, mip_level, slice, staging, 0, 0, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  // The copy must be on its way to the GPU before the staging texture is mapped for reading.
  context->Flush();
  MappedTextureSubresource mapped;
  if (!context->MapTextureSubresource(staging, 0, 0, MAP_READ, mapped)) return {};
  const auto* bytes = static_cast<const uint8_t*>(mapped.pData);
  return {bytes, bytes + GetMipLevelSize(desc, 0)};
}

// Pixel is four single bytes in the order of the format, so the bytes are copied as they stand.
// The check for empty keeps null pointers from memcpy.
std::vector<Pixel> KitTest::Read(ITexture* texture) {
  const std::vector<uint8_t> bytes = ReadBytes(texture);
  std::vector<Pixel> pixels(bytes.size() / 4);
  if (!pixels.empty()) std::memcpy(pixels.data(), bytes.data(), bytes.size());
  return pixels;
}
