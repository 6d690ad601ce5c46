// Temporal upscalers that a graphics card's own runtime offers.
#pragma once

#include <vector>

#include "graphics_kit/render_device.h"

namespace Diligent {

enum SUPER_RESOLUTION_TYPE : uint8_t { SUPER_RESOLUTION_TYPE_SPATIAL = 0, SUPER_RESOLUTION_TYPE_TEMPORAL = 1 };
enum SUPER_RESOLUTION_CAP_FLAGS : uint32_t { SUPER_RESOLUTION_CAP_FLAG_NATIVE = 0x1 };
enum SUPER_RESOLUTION_FLAGS : uint32_t { SUPER_RESOLUTION_FLAG_NONE = 0, SUPER_RESOLUTION_FLAG_AUTO_EXPOSURE = 0x1 };

struct SuperResolutionInfo {
  char Name[128] = {};
  INTERFACE_ID VariantId = {};
  SUPER_RESOLUTION_TYPE Type = SUPER_RESOLUTION_TYPE_SPATIAL;
  SUPER_RESOLUTION_CAP_FLAGS CapFlags = {};
};

struct SuperResolutionDesc {
  const char* Name = nullptr;
  INTERFACE_ID VariantId = {};
  uint32_t InputWidth = 0, InputHeight = 0;
  uint32_t OutputWidth = 0, OutputHeight = 0;
  TEXTURE_FORMAT OutputFormat = TEX_FORMAT_UNKNOWN;
  TEXTURE_FORMAT ColorFormat = TEX_FORMAT_UNKNOWN;
  TEXTURE_FORMAT DepthFormat = TEX_FORMAT_UNKNOWN;
  TEXTURE_FORMAT MotionFormat = TEX_FORMAT_UNKNOWN;
  TEXTURE_FORMAT ReactiveMaskFormat = TEX_FORMAT_UNKNOWN;
  TEXTURE_FORMAT ExposureFormat = TEX_FORMAT_UNKNOWN;
  SUPER_RESOLUTION_FLAGS Flags = SUPER_RESOLUTION_FLAG_NONE;
  uint8_t OptimizationType = 0;  // 0 to 4, from the finest picture to the fastest
  uint8_t RenderPreset = 0;      // 0 to 26; 0: the runtime's own choice
};

struct ExecuteSuperResolutionAttribs {
  IDeviceContext* pContext = nullptr;
  ITextureView* pColorTextureSRV = nullptr;
  ITextureView* pDepthTextureSRV = nullptr;
  ITextureView* pMotionVectorsSRV = nullptr;
  ITextureView* pOutputTextureUAV = nullptr;
  ITextureView* pExposureTextureSRV = nullptr;
  ITextureView* pReactiveMaskTextureSRV = nullptr;
  ITextureView* pBiasColorMaskTextureSRV = nullptr;
  bool TransitionResources = true;
  float JitterX = 0, JitterY = 0;
  float PreExposure = 1;
  float MotionVectorScaleX = 1, MotionVectorScaleY = 1;
  float ExposureScale = 1;
  float Sharpness = 0;
  float CameraNear = 0, CameraFar = 0;  // near > far: inverted depth
  bool ResetHistory = false;
};

class ISuperResolution : public IObject {
 public:
  virtual const SuperResolutionDesc& GetDesc() const = 0;
  virtual void Execute(const ExecuteSuperResolutionAttribs& attribs) = 0;
};

class ISuperResolutionFactory : public IObject {
 public:
  virtual std::vector<SuperResolutionInfo> EnumerateVariants() = 0;
  // The best input size for an output size (optimisation type 1 to 4). False when the variant has none.
  virtual bool GetSourceSettings(const INTERFACE_ID& variant, uint32_t output_width, uint32_t output_height,
                                 uint8_t optimization_type, uint32_t& input_width, uint32_t& input_height) = 0;
  virtual RefPtr<ISuperResolution> CreateSuperResolution(const SuperResolutionDesc& desc) = 0;
};

// Who makes factories that have variants: a graphics card's runtime, or a stand-in for it. Null, as at first: nobody,
// and the factory lists no variant.
using SuperResolutionRuntime = RefPtr<ISuperResolutionFactory> (*)(IRenderDevice* device, bool log_ngx);
void SetSuperResolutionRuntime(SuperResolutionRuntime runtime);

// Null on a device that is no Vulkan device. `log_ngx` routes the runtime's own log to the message callback.
RefPtr<ISuperResolutionFactory> CreateSuperResolutionFactory(IRenderDevice* device, bool log_ngx);

}  // namespace Diligent
