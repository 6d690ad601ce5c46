// The render device makes every object. Any thread may call it. A creation that is refused returns null and tells
// the reason through the message callback.
#pragma once

#include "graphics_kit/device_context.h"
#include "graphics_kit/thread_pool.h"

namespace Diligent {

enum DEVICE_FEATURE_STATE : uint8_t {
  DEVICE_FEATURE_STATE_DISABLED,
  DEVICE_FEATURE_STATE_ENABLED,  // asked of a device: creation fails without it
  DEVICE_FEATURE_STATE_OPTIONAL
};

struct DeviceFeatures {
  DEVICE_FEATURE_STATE WireframeFill = DEVICE_FEATURE_STATE_DISABLED;
  DEVICE_FEATURE_STATE OcclusionQueries = DEVICE_FEATURE_STATE_DISABLED;
  DEVICE_FEATURE_STATE DurationQueries = DEVICE_FEATURE_STATE_DISABLED;
  DEVICE_FEATURE_STATE TimestampQueries = DEVICE_FEATURE_STATE_DISABLED;
  DEVICE_FEATURE_STATE DepthBiasClamp = DEVICE_FEATURE_STATE_DISABLED;
  DEVICE_FEATURE_STATE DepthClamp = DEVICE_FEATURE_STATE_DISABLED;
  DEVICE_FEATURE_STATE TextureCompressionBC = DEVICE_FEATURE_STATE_DISABLED;
  DEVICE_FEATURE_STATE AsyncShaderCompilation = DEVICE_FEATURE_STATE_DISABLED;
  DEVICE_FEATURE_STATE IndependentBlend = DEVICE_FEATURE_STATE_DISABLED;
  DEVICE_FEATURE_STATE ShaderFloat16 = DEVICE_FEATURE_STATE_DISABLED;
};

struct Version {
  uint32_t Major = 0;
  uint32_t Minor = 0;
};

struct RenderDeviceInfo {
  Version APIVersion;
  DeviceFeatures Features;  // as granted
};

enum ADAPTER_VENDOR : uint8_t {
  ADAPTER_VENDOR_UNKNOWN,
  ADAPTER_VENDOR_NVIDIA,
  ADAPTER_VENDOR_AMD,
  ADAPTER_VENDOR_INTEL
};

struct GraphicsAdapterInfo {
  char Description[256] = {};
  ADAPTER_VENDOR Vendor = ADAPTER_VENDOR_UNKNOWN;
  uint32_t VendorId = 0;
  uint32_t DeviceId = 0;
  uint32_t MaxTexture2DDimension = 0;
  uint32_t MaxAnisotropy = 1;
};

struct TextureFormatInfoExt {
  bool Supported = false;
  BIND_FLAGS BindFlags = BIND_NONE;  // what a texture of this format can be bound for
  uint32_t SampleCounts = 1;         // a bit for each, as a target
};

class IRenderDevice : public IObject {
 public:
  virtual RefPtr<IBuffer> CreateBuffer(const BufferDesc& desc, const BufferData* data = nullptr) = 0;
  virtual RefPtr<ITexture> CreateTexture(const TextureDesc& desc, const TextureData* data = nullptr) = 0;
  virtual RefPtr<ISampler> CreateSampler(const SamplerDesc& desc) = 0;
  virtual RefPtr<IShader> CreateShader(const ShaderCreateInfo& info) = 0;
  virtual RefPtr<IPipelineResourceSignature> CreatePipelineResourceSignature(
      const PipelineResourceSignatureDesc& desc) = 0;
  virtual RefPtr<IPipelineState> CreateGraphicsPipelineState(const GraphicsPipelineStateCreateInfo& info) = 0;
  virtual RefPtr<IPipelineState> CreateComputePipelineState(const ComputePipelineStateCreateInfo& info) = 0;
  virtual RefPtr<IPipelineStateCache> CreatePipelineStateCache(const PipelineStateCacheCreateInfo& info) = 0;
  virtual RefPtr<IFence> CreateFence(const FenceDesc& desc) = 0;
  virtual RefPtr<IQuery> CreateQuery(const QueryDesc& desc) = 0;

  virtual const RenderDeviceInfo& GetDeviceInfo() const = 0;
  virtual const GraphicsAdapterInfo& GetAdapterInfo() const = 0;
  virtual TextureFormatInfoExt GetTextureFormatInfoExt(TEXTURE_FORMAT format) = 0;
  virtual IThreadPool* GetShaderCompilationThreadPool() = 0;  // null without asynchronous compilation

  // Frees what the GPU is done with; forced, it waits for the GPU first. On the context's thread.
  virtual void ReleaseStaleResources(bool force = false) = 0;
  virtual void IdleGPU() = 0;  // waits until the GPU has done all that was flushed
};

}  // namespace Diligent
