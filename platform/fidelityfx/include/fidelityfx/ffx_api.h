// What AMD's FidelityFX runtime, amd_fidelityfx_vk.dll, is asked with: five functions, found by name, that take records
// of many kinds. Each record begins with its kind and may lead to another one.
//
// A frame that is upscaled, in the order of the calls:
//
//   ffxCreateContext(&context, &upscale.header, nullptr);  // once for each size; upscale.header.pNext: the device
//   ffxDispatch(&context, &dispatch.header);               // records into dispatch.commandList
//
// The functions answer 0 when all went well.
#pragma once

#ifndef VK_NO_PROTOTYPES
#define VK_NO_PROTOTYPES
#endif
#include <vulkan/vulkan_core.h>

#include <cstddef>
#include <cstdint>

using ffxContext = void*;

// The runtime is a separate binary, so the order, types and sizes of all fields below are fixed by
// it. The header stands first in each record, so its address is also the record's, and `type`
// tells the runtime what to read there. A null pNext ends the chain. The links own nothing: a
// chained record must live at least until the call returns.
struct ffxApiHeader {
  uint64_t type = 0;
  ffxApiHeader* pNext = nullptr;
};

struct FfxApiDimensions2D {
  uint32_t width = 0, height = 0;
  bool operator==(const FfxApiDimensions2D&) const = default;
};
struct FfxApiFloatCoords2D {
  float x = 0, y = 0;
};
struct FfxApiRect2D {
  int32_t left = 0, top = 0, width = 0, height = 0;
  bool operator==(const FfxApiRect2D&) const = default;
};

// The runtime's own numbering, not Vulkan's: R8G8B8A8_UNORM is 10 here but 37 as a VkFormat.
// Formats have to be translated, never cast.
enum FfxApiSurfaceFormat : uint32_t {
  FFX_API_SURFACE_FORMAT_UNKNOWN = 0,
  FFX_API_SURFACE_FORMAT_R32G32B32A32_FLOAT = 3,
  FFX_API_SURFACE_FORMAT_R16G16B16A16_FLOAT = 4,
  FFX_API_SURFACE_FORMAT_R8G8B8A8_UNORM = 10,
  FFX_API_SURFACE_FORMAT_R8G8B8A8_SRGB = 12,
  FFX_API_SURFACE_FORMAT_B8G8R8A8_UNORM = 14,
  FFX_API_SURFACE_FORMAT_B8G8R8A8_SRGB = 15,
  FFX_API_SURFACE_FORMAT_R11G11B10_FLOAT = 16,
  FFX_API_SURFACE_FORMAT_R10G10B10A2_UNORM = 17,
  FFX_API_SURFACE_FORMAT_R16G16_FLOAT = 18,
  FFX_API_SURFACE_FORMAT_R32_FLOAT = 28
};
enum FfxApiResourceType : uint32_t { FFX_API_RESOURCE_TYPE_TEXTURE2D = 2 };
enum FfxApiResourceUsage : uint32_t { FFX_API_RESOURCE_USAGE_READ_ONLY = 0, FFX_API_RESOURCE_USAGE_UAV = 2 };
// Not VkImageLayout values either: 2 means a colour attachment there. The image's real layout has
// to agree with the state that is named.
enum FfxApiResourceState : uint32_t {
  FFX_API_RESOURCE_STATE_UNORDERED_ACCESS = 2,
  FFX_API_RESOURCE_STATE_COMPUTE_READ = 4
};

// The fields are plain uint32_t, and the enumerators above convert to them without a cast. A
// record left at its defaults has a null image, which is how an optional input is left out.
struct FfxApiResource {
  void* resource = nullptr;  // a VkImage; null: there is none
  struct {
    uint32_t type = 0, format = 0;
    uint32_t width = 0, height = 0, depth = 0, mipCount = 0;
    uint32_t flags = 0, usage = 0;
  } description;
  uint32_t state = 0;  // in which the runtime finds it, and leaves it
};
// 8 bytes for the pointer, 8 * 4 = 32 for the description and 4 for the state make 44, padded to
// 48 for the pointer's alignment. The larger records hold these by value, so an error here would
// shift everything behind them.
static_assert(sizeof(FfxApiResource) == 48);

using ffxApiMessage = void (*)(uint32_t type, const wchar_t* message);
enum : uint32_t { FFX_API_MESSAGE_TYPE_ERROR = 0, FFX_API_MESSAGE_TYPE_WARNING = 1 };

// Contexts.

// An assumption: of all numbers here, this one alone was never seen confirmed. Where it is wrong, the runtime refuses
// every context, and the log says "the context could not be created".
constexpr uint64_t FFX_API_CREATE_CONTEXT_DESC_TYPE_BACKEND_VK = 0x3;
// VK_NO_PROTOTYPES leaves no vkGetDeviceProcAddr to link with, so the caller passes the pointer
// that it loaded itself. All three fields start as null and have to be filled in.
struct ffxCreateBackendVKDesc {
  ffxApiHeader header{FFX_API_CREATE_CONTEXT_DESC_TYPE_BACKEND_VK};
  VkDevice vkDevice = nullptr;
  VkPhysicalDevice vkPhysicalDevice = nullptr;
  PFN_vkGetDeviceProcAddr vkDeviceProcAddr = nullptr;
};

// Single bits for the flags of ffxCreateContextDescUpscale, joined with "|": high dynamic range
// with automatic exposure is 0x21. They hold for the context's whole life, unlike
// FFX_UPSCALE_FLAG_NON_LINEAR_COLOR_SRGB, which goes with each dispatch.
enum : uint32_t {
  FFX_UPSCALE_ENABLE_HIGH_DYNAMIC_RANGE = 0x1,
  FFX_UPSCALE_ENABLE_AUTO_EXPOSURE = 0x20,
  FFX_UPSCALE_ENABLE_NON_LINEAR_COLORSPACE = 0x100
};
// The upper 16 bits of a kind group the records: 1 for upscaling, 2 for frame generation, 0 for
// the general ones.
constexpr uint64_t FFX_API_CREATE_CONTEXT_DESC_TYPE_UPSCALE = 0x00010000;
// The sizes are upper limits. A dispatch may render smaller, but a larger size needs a new
// context.
struct ffxCreateContextDescUpscale {
  ffxApiHeader header{FFX_API_CREATE_CONTEXT_DESC_TYPE_UPSCALE};
  uint32_t flags = 0;
  FfxApiDimensions2D maxRenderSize, maxUpscaleSize;
  ffxApiMessage fpMessage = nullptr;
};

constexpr uint64_t FFX_API_CREATE_CONTEXT_DESC_TYPE_FRAMEGENERATION = 0x00020001;
// backBufferFormat takes an FfxApiSurfaceFormat value, and its default of 0 is the unknown format,
// so it has to be set.
struct ffxCreateContextDescFrameGeneration {
  ffxApiHeader header{FFX_API_CREATE_CONTEXT_DESC_TYPE_FRAMEGENERATION};
  uint32_t flags = 0;
  FfxApiDimensions2D displaySize, maxRenderSize;
  uint32_t backBufferFormat = 0;
};

// What a context is told and asked.

constexpr uint64_t FFX_API_CONFIGURE_DESC_TYPE_GLOBALDEBUG1 = 0x1;
enum : uint32_t { FFX_API_CONFIGURE_GLOBALDEBUG_LEVEL_WARNINGS = 2 };
struct ffxConfigureDescGlobalDebug1 {
  ffxApiHeader header{FFX_API_CONFIGURE_DESC_TYPE_GLOBALDEBUG1};
  ffxApiMessage fpMessage = nullptr;
  uint32_t debugLevel = 0;
};

constexpr uint64_t FFX_API_QUERY_DESC_TYPE_GET_PROVIDER_VERSION = 0x6;
// The runtime writes its answer into this record, which is why the query function takes a header
// that isn't const while configuring and dispatching take a const one. The name is a pointer that
// the runtime puts here, not a buffer of the caller's, so it must not be freed.
struct ffxQueryGetProviderVersion {
  ffxApiHeader header{FFX_API_QUERY_DESC_TYPE_GET_PROVIDER_VERSION};
  uint64_t versionId = 0;
  const char* versionName = nullptr;
};

enum : uint32_t { FFX_FRAMEGENERATION_FLAG_NO_SWAPCHAIN_CONTEXT_NOTIFY = 0x8 };
constexpr uint64_t FFX_API_CONFIGURE_DESC_TYPE_FRAMEGENERATION = 0x00020002;
// Configured anew for each frame, as frameID changes. The two bools before HUDLessColor lie at 56
// and 57, and the resource follows at 64 because of its alignment; making them wider or moving
// them would shift what the runtime reads.
struct ffxConfigureDescFrameGeneration {
  ffxApiHeader header{FFX_API_CONFIGURE_DESC_TYPE_FRAMEGENERATION};
  void* swapChain = nullptr;
  void* presentCallback = nullptr;
  void* presentCallbackUserContext = nullptr;
  void* frameGenerationCallback = nullptr;
  void* frameGenerationCallbackUserContext = nullptr;
  bool frameGenerationEnabled = false;
  bool allowAsyncWorkloads = false;
  FfxApiResource HUDLessColor;
  uint32_t flags = 0;
  bool onlyPresentGenerated = false;
  FfxApiRect2D generationRect;
  uint64_t frameID = 0;
};

// Work.

enum : uint32_t { FFX_UPSCALE_FLAG_NON_LINEAR_COLOR_SRGB = 0x2 };
constexpr uint64_t FFX_API_DISPATCH_DESC_TYPE_UPSCALE = 0x00010001;
// commandList takes a VkCommandBuffer. The zeros are only a start and not neutral values:
// motionVectorScale is a factor, so leaving it at 0 would erase all motion.
struct ffxDispatchDescUpscale {
  ffxApiHeader header{FFX_API_DISPATCH_DESC_TYPE_UPSCALE};
  void* commandList = nullptr;
  FfxApiResource color, depth, motionVectors, exposure, reactive, transparencyAndComposition, output;
  FfxApiFloatCoords2D jitterOffset, motionVectorScale;
  FfxApiDimensions2D renderSize, upscaleSize;
  bool enableSharpening = false;
  float sharpness = 0;
  float frameTimeDelta = 0;  // in milliseconds
  float preExposure = 0;
  // True for a frame that doesn't continue the last one, such as after a cut, so that the old
  // history isn't blended into it.
  bool reset = false;
  float cameraNear = 0, cameraFar = 0, cameraFovAngleVertical = 0;
  float viewSpaceToMetersFactor = 0;
  uint32_t flags = 0;
};
// The header's 16 bytes, the command list's 8 and seven resources of 48 make 360. The remaining
// fields take 72 more, where each bool fills 4 bytes because a float follows it.
static_assert(offsetof(ffxDispatchDescUpscale, jitterOffset) == 360 && sizeof(ffxDispatchDescUpscale) == 432);

constexpr uint64_t FFX_API_DISPATCH_DESC_TYPE_FRAMEGENERATION_PREPARE = 0x00020004;
// Comes before the frame generation dispatch of the same frame, though its number is the higher
// one, and hands over the depth and motion that it needs. The order of the fields differs from the
// upscaling record: here the resources stand last.
struct ffxDispatchDescFrameGenerationPrepare {
  ffxApiHeader header{FFX_API_DISPATCH_DESC_TYPE_FRAMEGENERATION_PREPARE};
  uint64_t frameID = 0;
  uint32_t flags = 0;
  void* commandList = nullptr;
  FfxApiDimensions2D renderSize;
  FfxApiFloatCoords2D jitterOffset, motionVectorScale;
  float frameTimeDelta = 0;  // in milliseconds
  bool reset = false;        // not looked at
  float cameraNear = 0, cameraFar = 0, cameraFovAngleVertical = 0;
  float viewSpaceToMetersFactor = 0;
  FfxApiResource depth, motionVectors;
};

constexpr uint64_t FFX_API_DISPATCH_DESC_TYPE_FRAMEGENERATION = 0x00020003;
// frameID has to be the one given to the configure and prepare records, as it ties the three
// together.
struct ffxDispatchDescFrameGeneration {
  ffxApiHeader header{FFX_API_DISPATCH_DESC_TYPE_FRAMEGENERATION};
  void* commandList = nullptr;
  FfxApiResource presentColor;
  // numGeneratedFrames tells how many of these are filled, counted from the first, so it can't
  // exceed 4. The others keep their null image.
  FfxApiResource outputs[4];
  uint32_t numGeneratedFrames = 0;
  bool reset = false;
  uint32_t backbufferTransferFunction = 0;  // 0: sRGB
  float minMaxLuminance[2] = {};
  FfxApiRect2D generationRect;
  uint64_t frameID = 0;
};

using PfnFfxCreateContext = uint32_t (*)(ffxContext* context, ffxApiHeader* desc, const void* allocation_callbacks);
using PfnFfxDestroyContext = uint32_t (*)(ffxContext* context, const void* allocation_callbacks);
using PfnFfxConfigure = uint32_t (*)(ffxContext* context, const ffxApiHeader* desc);
using PfnFfxQuery = uint32_t (*)(ffxContext* context, ffxApiHeader* desc);
using PfnFfxDispatch = uint32_t (*)(ffxContext* context, const ffxApiHeader* desc);
