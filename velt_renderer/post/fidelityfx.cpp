/*
 * Loads AMD's FidelityFX library at run time and drives one of its contexts through five function
 * pointers, recording the runtime's work into the renderer's own Vulkan command buffer. Load must
 * succeed before CreateContext, and a context must exist before Configure, TakeVersion or
 * Dispatch, because those call the pointers and use the handle without a check. The free functions
 * turn the kit's textures, formats and sizes into the records that a dispatch takes. FrameInterval
 * measures the frame time that goes with them.
 */
#include "velt_renderer/post/fidelityfx.h"

#include <windows.h>

#include <algorithm>
#include <string_view>

#include "graphics_kit/vulkan.h"
#include "rex/filesystem.h"
#include "rex/logging.h"
#include "velt_renderer/device/vulkan_loader.h"

namespace velt_renderer {
namespace {

using namespace Diligent;

constexpr uint32_t kMessagesLogged = 32;

// The runtime also asks for functions by the names that they had as extensions.
PFN_vkVoidFunction VKAPI_PTR GetDeviceProcAddrFallback(VkDevice device, const char* name) {
  // Looked up once and kept for the whole process. Load refuses the library when the Vulkan loader
  // has no such function, so the pointer is there before a context can be made with this callback.
  static const auto get = reinterpret_cast<PFN_vkGetDeviceProcAddr>(FindVulkanFunction("vkGetDeviceProcAddr"));
  if (const PFN_vkVoidFunction found = get(device, name)) return found;
  const std::string_view whole = name;
  // A device may know a function only by its core name, so the suffix is cut and the lookup
  // repeated: "vkCmdPipelineBarrier2KHR" is tried again as "vkCmdPipelineBarrier2". The size check
  // keeps out names that are nothing but a suffix.
  if (whole.size() < 4 || !(whole.ends_with("KHR") || whole.ends_with("EXT"))) return nullptr;
  return get(device, std::string(whole.substr(0, whole.size() - 3)).c_str());
}

template <class Function>
bool Find(HMODULE library, const char* name, Function& function) {
  function = reinterpret_cast<Function>(reinterpret_cast<void*>(GetProcAddress(library, name)));
  return function != nullptr;
}

// The shared part of FfxInput and FfxOutput. The two states must name the same thing, one for the
// kit and one for the runtime, since the runtime is told the state rather than finding it out.
FfxApiResource Describe(IDeviceContext* context, ITexture* texture, RESOURCE_STATE state, FfxApiResourceUsage ffx_usage,
                        FfxApiResourceState ffx_state) {
  FfxApiResource resource;
  if (!texture) return resource;
  StateTransitionDesc transition;
  transition.pResource = texture;
  transition.NewState = state;
  // Has to be asked for here, as the runtime uses the raw Vulkan image and the kit doesn't see
  // that use.
  context->TransitionResourceStates(1, &transition);
  const RefPtr<ITextureVk> vulkan = QueryInterface<ITextureVk>(texture);
  resource.resource = vulkan ? vulkan->GetVkImage() : nullptr;
  const TextureDesc& desc = texture->GetDesc();
  resource.description = {.type = FFX_API_RESOURCE_TYPE_TEXTURE2D,
                          .format = FfxSurfaceFormat(desc.Format),
                          .width = desc.Width,
                          .height = desc.Height,
                          .depth = 1,
                          .mipCount = 1,
                          .usage = ffx_usage};
  resource.state = ffx_state;
  return resource;
}

}  // namespace

// The atomic counter belongs to the feature, so upscaling and frame generation each have their own
// allowance of messages. Being atomic, it also holds if messages come from several threads.
void LogFidelityFxMessage(FidelityFxFeature& feature, uint32_t type, const wchar_t* text) {
  if (feature.messages.fetch_add(1) >= kMessagesLogged) return;
  std::string narrow;
  // Narrows to ASCII: a character above 127 becomes a question mark, so the log gets no broken
  // encoding.
  for (; *text; ++text) narrow += *text > 127 ? '?' : char(*text);
  if (type == FFX_API_MESSAGE_TYPE_ERROR) {
    rex::log::Error("[velt_renderer] {}: {}", feature.name, narrow);
  } else {
    rex::log::Warn("[velt_renderer] {}: {}", feature.name, narrow);
  }
}

bool FidelityFx::Load(IRenderDevice* device) {
  // Taken even when the library is already loaded, so a later context is made on the device passed
  // last.
  device_ = device;
  if (loaded()) return true;
  const HMODULE library = LoadLibraryW((rex::filesystem::GetExecutableFolder() / L"amd_fidelityfx_vk.dll").c_str());
  if (!library) {
    rex::log::Warn("[velt_renderer] {}: amd_fidelityfx_vk.dll is not next to the game's executable", feature_.name);
    return false;
  }
  // ffxDispatch is looked up last because loaded() tests only that pointer: it can't be set while
  // an earlier needed one is missing. ffxConfigure may be absent for a feature that doesn't
  // configure its contexts.
  if (FindVulkanFunction("vkGetDeviceProcAddr") && Find(library, "ffxCreateContext", create_context_) &&
      Find(library, "ffxDestroyContext", destroy_context_) &&
      (Find(library, "ffxConfigure", configure_) || !feature_.configures) && Find(library, "ffxQuery", query_) &&
      Find(library, "ffxDispatch", dispatch_)) {
    return true;
  }
  rex::log::Warn("[velt_renderer] {}: amd_fidelityfx_vk.dll or the Vulkan loader lacks an entry point", feature_.name);
  dispatch_ = nullptr;
  FreeLibrary(library);
  return false;
}

bool FidelityFx::CreateContext(IDeviceContext* context, ffxApiHeader& desc) {
  if (context_) {
    context->WaitForIdle();  // earlier frames may still use it
    destroy_context_(&context_, nullptr);
    context_ = nullptr;
  }
  const RefPtr<IRenderDeviceVk> device = QueryInterface<IRenderDeviceVk>(device_);
  if (!device) return false;
  ffxCreateBackendVKDesc backend;
  backend.vkDevice = device->GetVkDevice();
  backend.vkPhysicalDevice = device->GetVkPhysicalDevice();
  backend.vkDeviceProcAddr = GetDeviceProcAddrFallback;
  // The backend record is a local, linked to the caller's desc for this one call and unlinked
  // again below, so that desc keeps no pointer to a dead object. A chain that the caller had put
  // in pNext is replaced.
  desc.pNext = &backend.header;
  const uint32_t error = create_context_(&context_, &desc, nullptr);
  desc.pNext = nullptr;
  if (error == 0 && context_) return true;
  rex::log::Error("[velt_renderer] {}: the context could not be created (FidelityFX error {})", feature_.name, error);
  // Keeps has_context() false after a failure, also when the runtime reported an error but left a
  // handle behind.
  context_ = nullptr;
  return false;
}

std::optional<std::string> FidelityFx::TakeVersion() {
  // The flag is set by the first call whatever the query gives, so later contexts don't log the
  // version again. A failed query gives "?" rather than no value.
  if (std::exchange(version_taken_, true)) return std::nullopt;
  ffxQueryGetProviderVersion version;
  const uint32_t error = query_(&context_, &version.header);
  return error == 0 && version.versionName ? version.versionName : "?";
}

// Only for a feature whose configures is true: for others Load accepts a library without this
// function, and the pointer may be null.
void FidelityFx::Configure(const ffxApiHeader& desc) { configure_(&context_, &desc); }

// Null for a context that isn't Vulkan; Dispatch then returns kNotVulkan and records nothing.
void* FidelityFx::CommandBuffer(IDeviceContext* context) {
  const RefPtr<IDeviceContextVk> vulkan = QueryInterface<IDeviceContextVk>(context);
  return vulkan ? vulkan->GetVkCommandBuffer() : nullptr;
}

uint32_t FidelityFx::Submit(IDeviceContext* context, const ffxApiHeader& desc) {
  const uint32_t error = dispatch_(&context_, &desc);
  // The runtime has bound its own pipelines and resources in the command buffer behind the kit's
  // back. Without this the kit would take its remembered state as still bound and leave out calls
  // that later draws need.
  context->InvalidateState();
  return error;
}

uint32_t FfxSurfaceFormat(TEXTURE_FORMAT format) {
  static constexpr std::pair<TEXTURE_FORMAT, FfxApiSurfaceFormat> kFormats[] = {
      {TEX_FORMAT_RGBA32_FLOAT, FFX_API_SURFACE_FORMAT_R32G32B32A32_FLOAT},
      {TEX_FORMAT_RGBA16_FLOAT, FFX_API_SURFACE_FORMAT_R16G16B16A16_FLOAT},
      {TEX_FORMAT_RGB10A2_UNORM, FFX_API_SURFACE_FORMAT_R10G10B10A2_UNORM},
      {TEX_FORMAT_R11G11B10_FLOAT, FFX_API_SURFACE_FORMAT_R11G11B10_FLOAT},
      {TEX_FORMAT_RGBA8_UNORM, FFX_API_SURFACE_FORMAT_R8G8B8A8_UNORM},
      {TEX_FORMAT_RGBA8_UNORM_SRGB, FFX_API_SURFACE_FORMAT_R8G8B8A8_SRGB},
      {TEX_FORMAT_RG16_FLOAT, FFX_API_SURFACE_FORMAT_R16G16_FLOAT},
      {TEX_FORMAT_R32_FLOAT, FFX_API_SURFACE_FORMAT_R32_FLOAT},
      {TEX_FORMAT_BGRA8_UNORM, FFX_API_SURFACE_FORMAT_B8G8R8A8_UNORM},
      {TEX_FORMAT_BGRA8_UNORM_SRGB, FFX_API_SURFACE_FORMAT_B8G8R8A8_SRGB},
  };
  for (const auto& [kit, ffx] : kFormats) {
    if (kit == format) return ffx;
  }
  return FFX_API_SURFACE_FORMAT_UNKNOWN;
}

FfxApiResource FfxInput(IDeviceContext* context, ITexture* texture) {
  return Describe(context, texture, RESOURCE_STATE_SHADER_RESOURCE, FFX_API_RESOURCE_USAGE_READ_ONLY,
                  FFX_API_RESOURCE_STATE_COMPUTE_READ);
}

FfxApiResource FfxOutput(IDeviceContext* context, ITexture* texture) {
  return Describe(context, texture, RESOURCE_STATE_UNORDERED_ACCESS, FFX_API_RESOURCE_USAGE_UAV,
                  FFX_API_RESOURCE_STATE_UNORDERED_ACCESS);
}

FfxApiDimensions2D FfxSize(ITexture* texture) { return {texture->GetDesc().Width, texture->GetDesc().Height}; }

float FrameInterval::Next() {
  const auto now = std::chrono::steady_clock::now();
  // The first call, and the first after Restart, has nothing to measure from and gives 16.7 ms, a
  // frame at 60 Hz. The limits keep a pause out of the runtime's reckoning: a gap of 250 ms is
  // given as 100.
  const float milliseconds = last_ ? std::chrono::duration<float, std::milli>(now - *last_).count() : 16.7f;
  last_ = now;
  return std::clamp(milliseconds, 1.0f, 100.0f);
}

}  // namespace velt_renderer
