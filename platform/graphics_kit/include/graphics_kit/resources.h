// Buffers, textures, their views, and samplers.
#pragma once

#include <cfloat>

#include "graphics_kit/object.h"
#include "graphics_kit/texture_format.h"

namespace Diligent {

enum BIND_FLAGS : uint32_t {
  BIND_NONE = 0,
  BIND_VERTEX_BUFFER = 0x1,
  BIND_INDEX_BUFFER = 0x2,
  BIND_UNIFORM_BUFFER = 0x4,
  BIND_SHADER_RESOURCE = 0x8,
  BIND_RENDER_TARGET = 0x20,
  BIND_DEPTH_STENCIL = 0x40,
  BIND_UNORDERED_ACCESS = 0x80,
};
constexpr BIND_FLAGS operator|(BIND_FLAGS a, BIND_FLAGS b) { return BIND_FLAGS(uint32_t(a) | uint32_t(b)); }
constexpr BIND_FLAGS operator&(BIND_FLAGS a, BIND_FLAGS b) { return BIND_FLAGS(uint32_t(a) & uint32_t(b)); }

enum USAGE : uint8_t {
  USAGE_IMMUTABLE,  // filled when made, never written again
  USAGE_DEFAULT,    // written by the GPU
  USAGE_DYNAMIC,    // buffers that the processor maps anew, many times in a frame
  USAGE_STAGING     // textures that the processor reads
};

enum CPU_ACCESS_FLAGS : uint8_t { CPU_ACCESS_NONE = 0, CPU_ACCESS_READ = 1, CPU_ACCESS_WRITE = 2 };

// What a resource is ready for. The kit records the state of each resource.
enum RESOURCE_STATE : uint32_t {
  RESOURCE_STATE_UNKNOWN = 0,  // in a transition: take the recorded one
  RESOURCE_STATE_UNDEFINED = 0x1,
  RESOURCE_STATE_VERTEX_BUFFER = 0x2,
  RESOURCE_STATE_CONSTANT_BUFFER = 0x4,
  RESOURCE_STATE_INDEX_BUFFER = 0x8,
  RESOURCE_STATE_RENDER_TARGET = 0x10,
  RESOURCE_STATE_UNORDERED_ACCESS = 0x20,
  RESOURCE_STATE_DEPTH_WRITE = 0x40,
  RESOURCE_STATE_DEPTH_READ = 0x80,  // a depth texture that shaders read, while draws may test against it
  RESOURCE_STATE_SHADER_RESOURCE = 0x100,
  RESOURCE_STATE_COPY_DEST = 0x800,
  RESOURCE_STATE_COPY_SOURCE = 0x1000,
  RESOURCE_STATE_PRESENT = 0x10000,
};
constexpr RESOURCE_STATE operator|(RESOURCE_STATE a, RESOURCE_STATE b) {
  return RESOURCE_STATE(uint32_t(a) | uint32_t(b));
}
constexpr RESOURCE_STATE operator&(RESOURCE_STATE a, RESOURCE_STATE b) {
  return RESOURCE_STATE(uint32_t(a) & uint32_t(b));
}

// Everything that a device makes: it has a name, and can be set to a shader resource variable when it is a view, a
// sampler or a uniform buffer.
class IDeviceObject : public IObject {
 public:
  virtual const char* GetName() const = 0;

 protected:
  using IObject::IObject;
};

enum BUFFER_MODE : uint8_t { BUFFER_MODE_UNDEFINED, BUFFER_MODE_RAW };

struct BufferDesc {
  const char* Name = nullptr;
  uint64_t Size = 0;
  BIND_FLAGS BindFlags = BIND_NONE;
  USAGE Usage = USAGE_DEFAULT;
  CPU_ACCESS_FLAGS CPUAccessFlags = CPU_ACCESS_NONE;
  BUFFER_MODE Mode = BUFFER_MODE_UNDEFINED;
  uint32_t ElementByteStride = 0;
  uint64_t ImmediateContextMask = 1;
};

struct BufferData {
  const void* pData = nullptr;
  uint64_t DataSize = 0;
};

enum BUFFER_VIEW_TYPE : uint8_t { BUFFER_VIEW_SHADER_RESOURCE, BUFFER_VIEW_UNORDERED_ACCESS };

struct BufferViewDesc {
  BUFFER_VIEW_TYPE ViewType = BUFFER_VIEW_SHADER_RESOURCE;
  uint64_t ByteOffset = 0;
  uint64_t ByteWidth = 0;  // 0: to the end
};

class IBuffer;

class IBufferView : public IDeviceObject {
 public:
  virtual const BufferViewDesc& GetDesc() const = 0;
  virtual IBuffer* GetBuffer() const = 0;

 protected:
  using IDeviceObject::IDeviceObject;
};

class IBuffer : public IDeviceObject {
 public:
  virtual const BufferDesc& GetDesc() const = 0;
  virtual RESOURCE_STATE GetState() const = 0;
  // Owned by the buffer; null when its bind flags don't allow such a view.
  virtual IBufferView* GetDefaultView(BUFFER_VIEW_TYPE type) = 0;
  // Null when the range does not lie in the buffer.
  virtual RefPtr<IBufferView> CreateView(const BufferViewDesc& desc) = 0;
};

enum RESOURCE_DIMENSION : uint8_t {
  RESOURCE_DIM_UNDEFINED,
  RESOURCE_DIM_TEX_2D,
  RESOURCE_DIM_TEX_2D_ARRAY,
  RESOURCE_DIM_TEX_3D,
  RESOURCE_DIM_TEX_CUBE,
  RESOURCE_DIM_TEX_CUBE_ARRAY
};

struct OptimizedClearValue {
  float Color[4] = {};
  float Depth = 1.0f;
  uint8_t Stencil = 0;
};

struct TextureDesc {
  const char* Name = nullptr;
  RESOURCE_DIMENSION Type = RESOURCE_DIM_TEX_2D;
  uint32_t Width = 0;
  uint32_t Height = 0;
  uint32_t ArraySizeOrDepth = 1;  // slices of an array, faces of a cube, depth of a 3D texture
  TEXTURE_FORMAT Format = TEX_FORMAT_UNKNOWN;
  uint32_t MipLevels = 1;  // 0: down to 1x1
  uint32_t SampleCount = 1;
  BIND_FLAGS BindFlags = BIND_NONE;
  USAGE Usage = USAGE_DEFAULT;
  CPU_ACCESS_FLAGS CPUAccessFlags = CPU_ACCESS_NONE;
  OptimizedClearValue ClearValue;
  uint64_t ImmediateContextMask = 1;
};

// The bytes of one mip level of one slice: from memory, or from a buffer at SrcOffset.
struct TextureSubResData {
  const void* pData = nullptr;
  class IBuffer* pSrcBuffer = nullptr;
  uint64_t SrcOffset = 0;
  uint64_t Stride = 0;       // from one row (of blocks) to the next
  uint64_t DepthStride = 0;  // from one z slice to the next
};

// One TextureSubResData for each level of the first slice, then of the next.
struct TextureData {
  const TextureSubResData* pSubResources = nullptr;
  uint32_t NumSubresources = 0;
};

struct Box {
  uint32_t MinX = 0, MaxX = 0, MinY = 0, MaxY = 0, MinZ = 0, MaxZ = 1;
};

enum TEXTURE_VIEW_TYPE : uint8_t {
  TEXTURE_VIEW_UNDEFINED,
  TEXTURE_VIEW_SHADER_RESOURCE,
  TEXTURE_VIEW_RENDER_TARGET,
  TEXTURE_VIEW_DEPTH_STENCIL,
  TEXTURE_VIEW_UNORDERED_ACCESS
};

struct TextureViewDesc {
  TEXTURE_VIEW_TYPE ViewType = TEXTURE_VIEW_UNDEFINED;
  RESOURCE_DIMENSION TextureDim = RESOURCE_DIM_UNDEFINED;  // undefined: the texture's
  TEXTURE_FORMAT Format = TEX_FORMAT_UNKNOWN;              // unknown: the texture's, UNORM for a typeless one
  uint32_t MostDetailedMip = 0;
  uint32_t NumMipLevels = 0;  // 0: all that follow (one, for a target)
  uint32_t FirstArraySlice = 0;
  uint32_t NumArraySlices = 0;  // 0: all that follow
};

class ITexture;

class ITextureView : public IDeviceObject {
 public:
  virtual const TextureViewDesc& GetDesc() const = 0;
  virtual ITexture* GetTexture() const = 0;

 protected:
  using IDeviceObject::IDeviceObject;
};

class ITexture : public IDeviceObject {
 public:
  virtual const TextureDesc& GetDesc() const = 0;
  virtual RESOURCE_STATE GetState() const = 0;
  // Owned by the texture; null when its bind flags don't allow such a view.
  virtual ITextureView* GetDefaultView(TEXTURE_VIEW_TYPE type) = 0;
  virtual RefPtr<ITextureView> CreateView(const TextureViewDesc& desc) = 0;
};

// Bytes of one mip level of one slice, with no padding; 0 for a level that the texture doesn't have.
uint64_t GetMipLevelSize(const TextureDesc& desc, uint32_t mip_level);

enum FILTER_TYPE : uint8_t { FILTER_TYPE_POINT, FILTER_TYPE_LINEAR, FILTER_TYPE_ANISOTROPIC };

enum TEXTURE_ADDRESS_MODE : uint8_t {
  TEXTURE_ADDRESS_WRAP = 1,
  TEXTURE_ADDRESS_MIRROR = 2,
  TEXTURE_ADDRESS_CLAMP = 3,
  TEXTURE_ADDRESS_BORDER = 4
};

// The console's comparison function + 1: the numbers reach files.
enum COMPARISON_FUNCTION : uint8_t {
  COMPARISON_FUNC_UNKNOWN = 0,
  COMPARISON_FUNC_NEVER = 1,
  COMPARISON_FUNC_LESS = 2,
  COMPARISON_FUNC_EQUAL = 3,
  COMPARISON_FUNC_LESS_EQUAL = 4,
  COMPARISON_FUNC_GREATER = 5,
  COMPARISON_FUNC_NOT_EQUAL = 6,
  COMPARISON_FUNC_GREATER_EQUAL = 7,
  COMPARISON_FUNC_ALWAYS = 8
};

struct SamplerDesc {
  const char* Name = nullptr;
  FILTER_TYPE MinFilter = FILTER_TYPE_LINEAR;
  FILTER_TYPE MagFilter = FILTER_TYPE_LINEAR;
  FILTER_TYPE MipFilter = FILTER_TYPE_LINEAR;
  TEXTURE_ADDRESS_MODE AddressU = TEXTURE_ADDRESS_CLAMP;
  TEXTURE_ADDRESS_MODE AddressV = TEXTURE_ADDRESS_CLAMP;
  TEXTURE_ADDRESS_MODE AddressW = TEXTURE_ADDRESS_CLAMP;
  float MipLODBias = 0;
  uint32_t MaxAnisotropy = 1;                                  // with an anisotropic filter
  COMPARISON_FUNCTION ComparisonFunc = COMPARISON_FUNC_NEVER;  // never: no comparison
  float BorderColor[4] = {};  // transparent black, opaque black or opaque white; others are met where the device can
  float MinLOD = 0;
  float MaxLOD = FLT_MAX;
};

class ISampler : public IDeviceObject {
 public:
  virtual const SamplerDesc& GetDesc() const = 0;
};

}  // namespace Diligent
