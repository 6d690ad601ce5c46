/*
 * Opens the Vulkan device and settles what the renderer may use on it. Create describes the
 * engine, picks the graphics card, asks that card about optional extensions and only then makes
 * the device with them. Afterwards it reads back what was really enabled, because a feature asked
 * for as optional can be missing, and keeps the answers in the members that later code reads. The
 * record queue, the frame fence and the swap chain all need the finished device or context, so
 * they come last. A failure at any of the required steps is logged and ends Create with false.
 */
#include "velt_renderer/device/device.h"

#include "graphics/registers/repeated_lines.h"
#include "rex/flag.h"
#include "rex/logging.h"
#include "velt_renderer/device/machine.h"
#include "velt_renderer/flags.h"

namespace velt_renderer {
namespace {

using namespace Diligent;
using rex::cvar::Describe;
using rex::cvar::FlagRegistrar;

flags::Bool use_dynamic_rendering{true};
flags::Text pipeline_library("auto");

const FlagRegistrar registrars[] = {
    FlagRegistrar(Describe(
        "velt_renderer_dynamic_rendering", flags::kCategory,
        "Draw with Vulkan's dynamic rendering (VK_KHR_dynamic_rendering, core in 1.3) where the device has it, without "
        "render pass objects (D130): a pipeline names its targets' formats only, the first step to pipelines linked "
        "from parts. False: DiligentCore's render passes, as before. Read at startup",
        use_dynamic_rendering)),
    FlagRegistrar(
        Describe("velt_renderer_pipeline_library", flags::kCategory,
                 "Game pipelines linked from parts (Vulkan's graphics pipeline libraries, D132): a draw whose "
                 "pipeline is new gets one linked from parts in microseconds, and the whole pipeline, compiled "
                 "behind it, replaces it. auto = on an NVIDIA GPU (an AMD one lost its device with it in "
                 "Thornhollow Recompiled), on, off. Needs dynamic rendering (D130) and the resource signature "
                 "(D131). Read at startup",
                 pipeline_library))
        .allowed({"auto", "on", "off"}),
};

// Information goes straight to the log. For warnings and errors RepeatedLineEnd decides: null
// drops the message, and any other result is appended to the line. The texts may come as null
// pointers, which the formatter can't print, so they become empty strings first.
void OnDiligentMessage(DEBUG_MESSAGE_SEVERITY severity, const char* message, const char* function, const char*, int) {
  const char* text = message ? message : "";
  const char* where = function ? function : "";
  if (severity == DEBUG_MESSAGE_SEVERITY_INFO) {
    rex::log::Info("[velt_renderer] DiligentCore: {}", text);
    return;
  }
  const char* const end = rex::graphics::RepeatedLineEnd(text);
  if (!end) return;
  if (severity == DEBUG_MESSAGE_SEVERITY_WARNING) {
    rex::log::Warn("[velt_renderer] DiligentCore: {} ({}){}", text, where, end);
  } else {
    rex::log::Error("[velt_renderer] DiligentCore: {} ({}){}", text, where, end);
  }
}

// The settings are looked at before the card, so the probe runs only when its answer can matter.
// "auto" limits it to NVIDIA cards, while "on" lets it judge whichever card it is given.
LinkingProbe DecidePipelineLinking(AdapterIds adapter) {
  const std::string wanted = pipeline_library.value();
  if (wanted == "off") return {false, "velt_renderer_pipeline_library off"};
  if (!use_dynamic_rendering) return {false, "dynamic rendering off (D130)"};
  return ProbePipelineLinking(adapter, wanted == "auto");
}

// The extensions that the device is made with beside the kit's own, and the features that switch them on.
struct Extensions {
  // The feature chain is built from its end: faults first, then libraries in front, pointing to
  // whatever is there already. With both asked for, features leads to libraries, then faults, then
  // null; with neither, it stays null and names stays empty. The pointers lead into this very
  // object, so a copy would still point into the one it was copied from.
  Extensions(bool linking, bool fault_reports) {
    libraries.sType = VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_GRAPHICS_PIPELINE_LIBRARY_FEATURES_EXT;
    libraries.graphicsPipelineLibrary = VK_TRUE;
    faults.sType = VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_FAULT_FEATURES_EXT;
    faults.deviceFault = VK_TRUE;
    if (fault_reports) {
      names = {VK_EXT_DEVICE_FAULT_EXTENSION_NAME};
      features = &faults;
    }
    if (linking) {
      // Vulkan lets the second of these extensions be enabled only together with the first, so the
      // two are added as a pair.
      names.insert(names.begin(),
                   {VK_KHR_PIPELINE_LIBRARY_EXTENSION_NAME, VK_EXT_GRAPHICS_PIPELINE_LIBRARY_EXTENSION_NAME});
      libraries.pNext = features;
      features = &libraries;
    }
  }
  VkPhysicalDeviceGraphicsPipelineLibraryFeaturesEXT libraries{};
  VkPhysicalDeviceFaultFeaturesEXT faults{};
  std::vector<const char*> names;
  void* features = nullptr;
};

}  // namespace

bool Device::Create(void* window_handle, bool float16_for_fsr, uint32_t compile_threads) {
  window = window_handle;
  IEngineFactoryVk* factory = GetEngineFactoryVk();
  if (!factory) {
    rex::log::Error("[velt_renderer] no DiligentCore Vulkan factory");
    return false;
  }
  // Set before the device is made, so that what goes wrong during its making reaches the log too.
  factory->SetMessageCallback(OnDiligentMessage);
  EngineVkCreateInfo info = DescribeEngine(float16_for_fsr, compile_threads);
  // Writes the card's index into info and returns the ids of the same card, so that the two probes
  // below ask the card on which the device will be made.
  const AdapterIds adapter = ChooseAdapter(*factory, info);
  LinkingProbe linking = DecidePipelineLinking(adapter);
  device_fault_reports = ProbeDeviceFaultReports(adapter);
  // Must live until the device is made, as info only points to the feature structures inside it.
  Extensions extensions(linking.available, device_fault_reports);
  info.DeviceExtensionNames = extensions.names;
  info.DeviceExtensionFeatures = extensions.features;

  factory->CreateDeviceAndContextsVk(info, &render_device, &context);
  if (!render_device || !context) {
    rex::log::Error("[velt_renderer] could not create the Vulkan device");
    return false;
  }
  record_queue = std::make_unique<RecordQueue>(context);
  frame_fence = render_device->CreateFence({"VeltRenderer frames", FENCE_TYPE_CPU_WAIT_ONLY});
  if (!frame_fence) {
    rex::log::Error("[velt_renderer] could not create the frame fence");
    return false;
  }

  const RefPtr<IRenderDeviceVk> vulkan = QueryInterface<IRenderDeviceVk>(render_device);
  // Dynamic rendering was asked for as optional, so the creation succeeds without it and only the
  // enabled features tell whether it is there.
  dynamic_rendering = vulkan && vulkan->GetEnabledFeaturesVk().DynamicRendering == DEVICE_FEATURE_STATE_ENABLED;
  pipeline_libraries = dynamic_rendering && linking.available;
  // Here the probe had said yes, so the log needs another reason for linking being off after all.
  if (linking.available && !dynamic_rendering) linking.reason = "the device has no dynamic rendering (D130)";
  LogChoices(linking);
  ReadViewportLimits();
  LogMachineAndGpu();
  // Without a window the device is complete at this point and swap_chain stays null.
  if (window) return CreateSwapChain(*factory);
  rex::log::Info("[velt_renderer] Vulkan device on {}, without a window", render_device->GetAdapterInfo().Description);
  return true;
}

// Optional features are taken where the card has them and the device is made without them
// elsewhere, so their users have to check. Independent blending is the one feature set to enabled
// here: without it the creation fails.
EngineVkCreateInfo Device::DescribeEngine(bool float16_for_fsr, uint32_t compile_threads) const {
  EngineVkCreateInfo info;
  DeviceFeatures& features = info.Features;
  features.WireframeFill = DEVICE_FEATURE_STATE_OPTIONAL;
  features.OcclusionQueries = DEVICE_FEATURE_STATE_OPTIONAL;
  features.DurationQueries = DEVICE_FEATURE_STATE_OPTIONAL;
  features.DepthBiasClamp = DEVICE_FEATURE_STATE_OPTIONAL;
  features.DepthClamp = DEVICE_FEATURE_STATE_OPTIONAL;
  features.TextureCompressionBC = DEVICE_FEATURE_STATE_OPTIONAL;
  features.AsyncShaderCompilation = DEVICE_FEATURE_STATE_OPTIONAL;
  features.IndependentBlend = DEVICE_FEATURE_STATE_ENABLED;
  if (float16_for_fsr) features.ShaderFloat16 = DEVICE_FEATURE_STATE_OPTIONAL;
  constexpr uint32_t kQueries = 4096;
  info.OcclusionQueryPoolSize = kQueries;
  // Timestamps and their query pool are requested only when passes are to be timed on the GPU.
  if (flags::gpu_passes) {
    features.TimestampQueries = DEVICE_FEATURE_STATE_OPTIONAL;
    info.TimestampQueryPoolSize = kQueries;
  }
  info.NumAsyncShaderCompilationThreads = compile_threads != 0 ? compile_threads : 4;
  info.FeaturesVk.DynamicRendering =
      use_dynamic_rendering ? DEVICE_FEATURE_STATE_OPTIONAL : DEVICE_FEATURE_STATE_DISABLED;
  // 256 << 20 is 256 MiB for the data of dynamic buffers, such as those of MakeConstantBuffer,
  // handed out in pages of 1 MiB, which makes 256 pages.
  info.DynamicHeapSize = 256 << 20;
  info.DynamicHeapPageSize = 1 << 20;
  return info;
}

// Without a choice info stays as it was and the ids are zero, which the probes take as no card
// chosen. Vendor and device must both match; of two equal cards the first in the list is taken.
AdapterIds Device::ChooseAdapter(IEngineFactoryVk& factory, EngineVkCreateInfo& info) const {
  const AdapterIds wanted = ParseAdapter(rex::cvar::Query<std::string>("gpu_adapter"));
  if (wanted.vendor == 0) return {};
  const std::vector<GraphicsAdapterInfo> adapters = factory.EnumerateAdapters();
  for (uint32_t index = 0; index < adapters.size(); ++index) {
    if (adapters[index].VendorId != wanted.vendor || adapters[index].DeviceId != wanted.device) continue;
    info.AdapterId = index;
    rex::log::Info("[velt_renderer] gpu_adapter {:04X}:{:04X}: {}", wanted.vendor, wanted.device,
                   adapters[index].Description);
    return wanted;
  }
  rex::log::Warn("[velt_renderer] gpu_adapter {:04X}:{:04X} not found among the Vulkan devices: the default one",
                 wanted.vendor, wanted.device);
  return {};  // the device will be the default one, so that is the one to ask
}

// Expects the members to be settled and, where linking is off, a reason in linking. The last line
// tells a missing feature from one that was switched off by its flag.
void Device::LogChoices(const LinkingProbe& linking) const {
  rex::log::Info("[velt_renderer] game pipelines linked from parts (graphics pipeline libraries, D132): {}",
                 pipeline_libraries ? "on" : "off: " + linking.reason);
  rex::log::Info("[velt_renderer] reports of a lost device (VK_EXT_device_fault, D190): {}",
                 device_fault_reports ? "on" : "off (the GPU or driver lacks it)");
  rex::log::Info("[velt_renderer] drawing with {} (D130)", dynamic_rendering ? "dynamic rendering"
                                                           : use_dynamic_rendering
                                                               ? "render passes: the device has no dynamic rendering"
                                                               : "render passes (velt_renderer_dynamic_rendering off)");
}

// Each side is judged alone and keeps its default of 16384 when the card can't be asked or reports
// less than 4096. A card that reported 32768 by 0 would thus give 32768 by 16384.
void Device::ReadViewportLimits() {
  constexpr uint32_t kLeastCredible = 4096;
  PFN_vkGetPhysicalDeviceProperties describe;
  const VkPhysicalDevice device = PhysicalDevice();
  if (device && FindVulkan(describe, "vkGetPhysicalDeviceProperties")) {
    VkPhysicalDeviceProperties properties{};
    describe(device, &properties);
    const uint32_t* limits = properties.limits.maxViewportDimensions;
    if (limits[0] >= kLeastCredible) max_viewport_width = limits[0];
    if (limits[1] >= kLeastCredible) max_viewport_height = limits[1];
  }
  rex::log::Info("[velt_renderer] viewports up to {}x{} host pixels (D134)", max_viewport_width, max_viewport_height);
}

void Device::LogMachineAndGpu() const {
  const VkPhysicalDevice device = PhysicalDevice();
  if (!device) return;
  rex::log::Info("[velt_renderer] machine (D181): {}", LogMachine());
  // An empty description means that there is nothing to tell, so no line is written.
  if (const std::string gpu = DescribeGpu(device); !gpu.empty()) rex::log::Info("[velt_renderer] GPU (D181): {}", gpu);
}

bool Device::CreateSwapChain(IEngineFactoryVk& factory) {
  swap_chain = factory.CreateSwapChainVk(render_device, context, SwapChainDesc{}, window);
  if (!swap_chain) {
    rex::log::Error("[velt_renderer] could not create the swap chain on the game window");
    return false;
  }
  // The chain was asked for with a default description, so its real size has to be read from the
  // chain itself.
  const SwapChainDesc& made = swap_chain->GetDesc();
  rex::log::Info("[velt_renderer] Vulkan device on {}; swap chain {}x{}", render_device->GetAdapterInfo().Description,
                 made.Width, made.Height);
  return true;
}

// Null when the device doesn't offer the Vulkan interface. The callers check for it before they
// ask Vulkan anything.
VkPhysicalDevice Device::PhysicalDevice() const {
  const RefPtr<IRenderDeviceVk> vulkan = QueryInterface<IRenderDeviceVk>(render_device);
  return vulkan ? vulkan->GetVkPhysicalDevice() : nullptr;
}

}  // namespace velt_renderer
