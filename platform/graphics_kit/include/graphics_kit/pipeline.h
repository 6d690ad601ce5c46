// Shaders, the resources that they bind by name, and pipelines.
#pragma once

#include <span>

#include "graphics_kit/resources.h"

namespace Diligent {

enum SHADER_TYPE : uint32_t {
  SHADER_TYPE_UNKNOWN = 0,
  SHADER_TYPE_VERTEX = 0x1,
  SHADER_TYPE_PIXEL = 0x2,
  SHADER_TYPE_COMPUTE = 0x20
};
constexpr SHADER_TYPE operator|(SHADER_TYPE a, SHADER_TYPE b) { return SHADER_TYPE(uint32_t(a) | uint32_t(b)); }

enum SHADER_RESOURCE_TYPE : uint8_t {
  SHADER_RESOURCE_TYPE_UNKNOWN,
  SHADER_RESOURCE_TYPE_CONSTANT_BUFFER,
  SHADER_RESOURCE_TYPE_TEXTURE_SRV,
  SHADER_RESOURCE_TYPE_BUFFER_SRV,
  SHADER_RESOURCE_TYPE_TEXTURE_UAV,
  SHADER_RESOURCE_TYPE_BUFFER_UAV,
  SHADER_RESOURCE_TYPE_SAMPLER,
  SHADER_RESOURCE_TYPE_INLINE_CONSTANTS  // the push-constant block
};

struct ShaderResourceDesc {
  const char* Name = "";
  SHADER_RESOURCE_TYPE Type = SHADER_RESOURCE_TYPE_UNKNOWN;
  uint32_t ArraySize = 1;
};

struct ShaderDesc {
  const char* Name = nullptr;
  SHADER_TYPE ShaderType = SHADER_TYPE_UNKNOWN;
  bool UseCombinedTextureSamplers = false;  // textures and their samplers are one variable
  const char* CombinedSamplerSuffix = "_sampler";
};

struct ShaderCreateInfo {
  const void* ByteCode = nullptr;  // SPIR-V 1.0 to 1.6
  size_t ByteCodeSize = 0;         // in bytes
  const char* EntryPoint = "main";
  ShaderDesc Desc;
};

class IShader : public IDeviceObject {
 public:
  virtual const ShaderDesc& GetDesc() const = 0;
  virtual uint32_t GetResourceCount() const = 0;
  virtual ShaderResourceDesc GetResourceDesc(uint32_t index) const = 0;
};

enum SHADER_RESOURCE_VARIABLE_TYPE : uint8_t {
  SHADER_RESOURCE_VARIABLE_TYPE_STATIC,   // set on the pipeline or signature, copied into each binding
  SHADER_RESOURCE_VARIABLE_TYPE_MUTABLE,  // set on a binding, seldom
  SHADER_RESOURCE_VARIABLE_TYPE_DYNAMIC   // set on a binding, as often as between two draws
};

// A resource of a binding, or a static one of a pipeline or signature. It lives as long as its owner, which keeps
// what is set.
class IShaderResourceVariable {
 public:
  // A buffer (uniform), a buffer or texture view, or a sampler; null unbinds. A combined texture and sampler takes
  // both. What the variable can't hold is refused with a message.
  virtual void Set(IDeviceObject* object, uint32_t array_index = 0) = 0;
  // The inline constants from the given word on.
  virtual void SetInlineConstants(const void* constants, uint32_t first_word, uint32_t word_count) = 0;
  virtual IDeviceObject* Get(uint32_t array_index = 0) const = 0;
  virtual uint32_t GetIndex() const = 0;  // within its stage
  virtual ShaderResourceDesc GetResourceDesc() const = 0;

 protected:
  ~IShaderResourceVariable() = default;
};

// The resources that a draw or dispatch uses. CommitShaderResources takes what is set at that moment.
class IShaderResourceBinding : public IDeviceObject {
 public:
  virtual IShaderResourceVariable* GetVariableByName(SHADER_TYPE stage, const char* name) = 0;
  virtual IShaderResourceVariable* GetVariableByIndex(SHADER_TYPE stage, uint32_t index) = 0;
  virtual uint32_t GetVariableCount(SHADER_TYPE stage) const = 0;
};

struct PipelineResourceDesc {
  SHADER_TYPE ShaderStages = SHADER_TYPE_UNKNOWN;
  const char* Name = nullptr;
  SHADER_RESOURCE_TYPE ResourceType = SHADER_RESOURCE_TYPE_UNKNOWN;
  uint32_t ArraySize = 1;
  SHADER_RESOURCE_VARIABLE_TYPE VarType = SHADER_RESOURCE_VARIABLE_TYPE_MUTABLE;
};

struct ImmutableSamplerDesc {
  SHADER_TYPE ShaderStages = SHADER_TYPE_UNKNOWN;
  const char* SamplerOrTextureName = nullptr;
  SamplerDesc Desc;
};

struct PipelineResourceSignatureDesc {
  const char* Name = nullptr;
  const PipelineResourceDesc* Resources = nullptr;
  uint32_t NumResources = 0;
  const ImmutableSamplerDesc* ImmutableSamplers = nullptr;
  uint32_t NumImmutableSamplers = 0;
  uint8_t BindingIndex = 0;
  bool UseCombinedTextureSamplers = false;
  uint32_t SRBAllocationGranularity = 1;
};

// Resources that several pipelines share, so that one binding serves them all.
class IPipelineResourceSignature : public IDeviceObject {
 public:
  virtual IShaderResourceVariable* GetStaticVariableByName(SHADER_TYPE stage, const char* name) = 0;
  virtual RefPtr<IShaderResourceBinding> CreateShaderResourceBinding(bool init_static_resources = true) = 0;
};

enum PSO_CREATE_FLAGS : uint32_t {
  PSO_CREATE_FLAG_NONE = 0,
  PSO_CREATE_FLAG_IGNORE_MISSING_VARIABLES = 0x1,  // variables and samplers listed for resources the shaders lack
  PSO_CREATE_FLAG_ASYNCHRONOUS = 0x8,              // compile on the device's threads
  PSO_CREATE_FLAG_LINK_FROM_PARTS = 0x10           // draw with a pipeline linked from cached parts until it is whole
};
constexpr PSO_CREATE_FLAGS operator|(PSO_CREATE_FLAGS a, PSO_CREATE_FLAGS b) {
  return PSO_CREATE_FLAGS(uint32_t(a) | uint32_t(b));
}

struct ShaderResourceVariableDesc {
  SHADER_TYPE ShaderStages = SHADER_TYPE_UNKNOWN;
  const char* Name = nullptr;
  SHADER_RESOURCE_VARIABLE_TYPE Type = SHADER_RESOURCE_VARIABLE_TYPE_STATIC;
};

struct PipelineResourceLayoutDesc {
  SHADER_RESOURCE_VARIABLE_TYPE DefaultVariableType = SHADER_RESOURCE_VARIABLE_TYPE_STATIC;
  const ShaderResourceVariableDesc* Variables = nullptr;
  uint32_t NumVariables = 0;
  const ImmutableSamplerDesc* ImmutableSamplers = nullptr;
  uint32_t NumImmutableSamplers = 0;
};

// The numbers of the following enumerations reach files and must never change.
enum PRIMITIVE_TOPOLOGY : uint8_t {
  PRIMITIVE_TOPOLOGY_UNDEFINED = 0,
  PRIMITIVE_TOPOLOGY_TRIANGLE_LIST = 1,
  PRIMITIVE_TOPOLOGY_TRIANGLE_STRIP = 2,
  PRIMITIVE_TOPOLOGY_POINT_LIST = 3,
  PRIMITIVE_TOPOLOGY_LINE_LIST = 4,
  PRIMITIVE_TOPOLOGY_LINE_STRIP = 5
};

enum FILL_MODE : uint8_t { FILL_MODE_WIREFRAME = 1, FILL_MODE_SOLID = 2 };
enum CULL_MODE : uint8_t { CULL_MODE_NONE = 1, CULL_MODE_FRONT = 2, CULL_MODE_BACK = 3 };

// The console's stencil operation + 1.
enum STENCIL_OP : uint8_t {
  STENCIL_OP_KEEP = 1,
  STENCIL_OP_ZERO = 2,
  STENCIL_OP_REPLACE = 3,
  STENCIL_OP_INCR_SAT = 4,
  STENCIL_OP_DECR_SAT = 5,
  STENCIL_OP_INVERT = 6,
  STENCIL_OP_INCR_WRAP = 7,
  STENCIL_OP_DECR_WRAP = 8
};

enum BLEND_FACTOR : uint8_t {
  BLEND_FACTOR_ZERO = 1,
  BLEND_FACTOR_ONE = 2,
  BLEND_FACTOR_SRC_COLOR = 3,
  BLEND_FACTOR_INV_SRC_COLOR = 4,
  BLEND_FACTOR_SRC_ALPHA = 5,
  BLEND_FACTOR_INV_SRC_ALPHA = 6,
  BLEND_FACTOR_DEST_ALPHA = 7,
  BLEND_FACTOR_INV_DEST_ALPHA = 8,
  BLEND_FACTOR_DEST_COLOR = 9,
  BLEND_FACTOR_INV_DEST_COLOR = 10,
  BLEND_FACTOR_SRC_ALPHA_SAT = 11,
  BLEND_FACTOR_BLEND_FACTOR = 12,
  BLEND_FACTOR_INV_BLEND_FACTOR = 13
};

enum BLEND_OPERATION : uint8_t {
  BLEND_OPERATION_ADD = 1,
  BLEND_OPERATION_SUBTRACT = 2,
  BLEND_OPERATION_REV_SUBTRACT = 3,
  BLEND_OPERATION_MIN = 4,
  BLEND_OPERATION_MAX = 5
};

enum COLOR_MASK : uint8_t {
  COLOR_MASK_NONE = 0,
  COLOR_MASK_RED = 1,
  COLOR_MASK_GREEN = 2,
  COLOR_MASK_BLUE = 4,
  COLOR_MASK_ALPHA = 8,
  COLOR_MASK_ALL = 15
};

constexpr uint32_t MAX_RENDER_TARGETS = 8;

struct RenderTargetBlendDesc {
  bool BlendEnable = false;
  BLEND_FACTOR SrcBlend = BLEND_FACTOR_ONE;
  BLEND_FACTOR DestBlend = BLEND_FACTOR_ZERO;
  BLEND_OPERATION BlendOp = BLEND_OPERATION_ADD;
  BLEND_FACTOR SrcBlendAlpha = BLEND_FACTOR_ONE;
  BLEND_FACTOR DestBlendAlpha = BLEND_FACTOR_ZERO;
  BLEND_OPERATION BlendOpAlpha = BLEND_OPERATION_ADD;
  COLOR_MASK RenderTargetWriteMask = COLOR_MASK_ALL;
};

struct BlendStateDesc {
  bool AlphaToCoverageEnable = false;
  bool IndependentBlendEnable = false;  // false: all targets blend as the first
  RenderTargetBlendDesc RenderTargets[MAX_RENDER_TARGETS];
};

struct RasterizerStateDesc {
  FILL_MODE FillMode = FILL_MODE_SOLID;
  CULL_MODE CullMode = CULL_MODE_BACK;
  bool FrontCounterClockwise = false;
  bool DepthClipEnable = true;
  bool ScissorEnable = false;
  int32_t DepthBias = 0;
  float DepthBiasClamp = 0;
  float SlopeScaledDepthBias = 0;
};

struct StencilOpDesc {
  STENCIL_OP StencilFailOp = STENCIL_OP_KEEP;
  STENCIL_OP StencilDepthFailOp = STENCIL_OP_KEEP;
  STENCIL_OP StencilPassOp = STENCIL_OP_KEEP;
  COMPARISON_FUNCTION StencilFunc = COMPARISON_FUNC_ALWAYS;
};

struct DepthStencilStateDesc {
  bool DepthEnable = true;
  bool DepthWriteEnable = true;
  COMPARISON_FUNCTION DepthFunc = COMPARISON_FUNC_LESS;
  bool StencilEnable = false;
  uint8_t StencilReadMask = 0xFF;
  uint8_t StencilWriteMask = 0xFF;
  StencilOpDesc FrontFace;
  StencilOpDesc BackFace;
};

enum VALUE_TYPE : uint8_t {
  VT_UNDEFINED,
  VT_INT8,
  VT_INT16,
  VT_INT32,
  VT_UINT8,
  VT_UINT16,
  VT_UINT32,
  VT_FLOAT16,
  VT_FLOAT32
};

constexpr uint32_t LAYOUT_ELEMENT_AUTO = 0xFFFFFFFF;

struct LayoutElement {
  uint32_t InputIndex = 0;  // the shader's location
  uint32_t BufferSlot = 0;
  uint32_t NumComponents = 0;
  VALUE_TYPE ValueType = VT_FLOAT32;
  bool IsNormalized = true;                       // integers only
  uint32_t RelativeOffset = LAYOUT_ELEMENT_AUTO;  // auto: behind the element before it
  uint32_t Stride = LAYOUT_ELEMENT_AUTO;          // auto: the sum of the slot's elements
  bool PerInstance = false;
};

struct InputLayoutDesc {
  const LayoutElement* LayoutElements = nullptr;
  uint32_t NumElements = 0;
};

enum SHADING_RATE_FLAGS : uint8_t { SHADING_RATE_FLAG_NONE = 0 };

struct GraphicsPipelineDesc {
  BlendStateDesc BlendDesc;
  uint32_t SampleMask = 0xFFFFFFFF;
  RasterizerStateDesc RasterizerDesc;
  DepthStencilStateDesc DepthStencilDesc;
  InputLayoutDesc InputLayout;
  PRIMITIVE_TOPOLOGY PrimitiveTopology = PRIMITIVE_TOPOLOGY_TRIANGLE_LIST;
  uint8_t NumViewports = 1;
  uint8_t NumRenderTargets = 0;
  SHADING_RATE_FLAGS ShadingRateFlags = SHADING_RATE_FLAG_NONE;
  TEXTURE_FORMAT RTVFormats[MAX_RENDER_TARGETS] = {};
  TEXTURE_FORMAT DSVFormat = TEX_FORMAT_UNKNOWN;
  uint8_t SampleCount = 1;
};

enum PIPELINE_STATE_CACHE_MODE : uint8_t {
  PIPELINE_STATE_CACHE_MODE_LOAD = 1,
  PIPELINE_STATE_CACHE_MODE_STORE = 2,
  PIPELINE_STATE_CACHE_MODE_LOAD_STORE = 3
};

struct PipelineStateCacheDesc {
  const char* Name = nullptr;
  PIPELINE_STATE_CACHE_MODE Mode = PIPELINE_STATE_CACHE_MODE_LOAD_STORE;
};

struct PipelineStateCacheCreateInfo {
  PipelineStateCacheDesc Desc;
  const void* pCacheData = nullptr;  // what GetData gave; damaged bytes are dropped
  size_t CacheDataSize = 0;
};

class IDataBlob : public IObject {
 public:
  virtual size_t GetSize() const = 0;
  virtual const void* GetConstDataPtr() const = 0;
};

// The driver's cache of compiled pipelines. Any thread may ask for its data while pipelines are made.
class IPipelineStateCache : public IDeviceObject {
 public:
  virtual RefPtr<IDataBlob> GetData() = 0;
};

struct PipelineStateCreateInfo {
  const char* Name = nullptr;
  PSO_CREATE_FLAGS Flags = PSO_CREATE_FLAG_NONE;
  IPipelineStateCache* pPSOCache = nullptr;
  PipelineResourceLayoutDesc ResourceLayout;  // without a signature: how the shaders' own resources are bound
  IPipelineResourceSignature* const* ppResourceSignatures = nullptr;
  uint32_t ResourceSignaturesCount = 0;  // 0 or 1
};

struct GraphicsPipelineStateCreateInfo : PipelineStateCreateInfo {
  GraphicsPipelineDesc GraphicsPipeline;
  IShader* pVS = nullptr;
  IShader* pPS = nullptr;  // may be null
};

struct ComputePipelineStateCreateInfo : PipelineStateCreateInfo {
  IShader* pCS = nullptr;
};

enum PIPELINE_STATE_STATUS : uint8_t {
  PIPELINE_STATE_STATUS_UNINITIALIZED,
  PIPELINE_STATE_STATUS_COMPILING,
  PIPELINE_STATE_STATUS_READY,
  PIPELINE_STATE_STATUS_FAILED
};

class IPipelineState : public IDeviceObject {
 public:
  virtual PIPELINE_STATE_STATUS GetStatus(bool wait_for_completion = false) = 0;
  virtual uint64_t GetUniqueID() const = 0;
  virtual const GraphicsPipelineDesc* GetGraphicsPipelineDesc() const = 0;  // null for a compute pipeline
  // Null when the pipeline has no static variable of that name.
  virtual IShaderResourceVariable* GetStaticVariableByName(SHADER_TYPE stage, const char* name) = 0;
  virtual RefPtr<IShaderResourceBinding> CreateShaderResourceBinding(bool init_static_resources = true) = 0;
};

}  // namespace Diligent
