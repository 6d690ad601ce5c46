// The immediate device context records work for the GPU. One thread at a time may use it, not always the same one.
//
// A frame, in the order of its calls:
//
//   ITextureView* back_buffer = swap_chain->GetCurrentBackBufferRTV();
//   context->SetRenderTargets(1, &back_buffer, nullptr, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
//   context->ClearRenderTarget(back_buffer, black, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
//   std::memcpy(context->MapBuffer(constants, MAP_WRITE, MAP_FLAG_DISCARD), &values, sizeof values);
//   context->UnmapBuffer(constants, MAP_WRITE);
//   context->SetPipelineState(pipeline);
//   context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
//   context->Draw({.NumVertices = 3});
//   swap_chain->Present();
//
// Without a window, Flush hands the work to the GPU and FinishFrame ends the frame.
//
// The transition mode. With TRANSITION a call brings its resources into the state that it needs and records it: what
// was recorded before is done with them, two copies into one place included. With NONE it places no barrier: the
// resources are in that state already, and two copies in a row may run in either order.
//
// A mapped buffer keeps its contents until it is mapped again or its frame ends, whatever is flushed in between. Each
// draw sees what was mapped last before it. In the next frame the buffer holds zeros until it is mapped.
#pragma once

#include "graphics_kit/pipeline.h"

namespace Diligent {

enum FENCE_TYPE : uint8_t { FENCE_TYPE_CPU_WAIT_ONLY };

struct FenceDesc {
  const char* Name = nullptr;
  FENCE_TYPE Type = FENCE_TYPE_CPU_WAIT_ONLY;
};

class IFence : public IDeviceObject {
 public:
  virtual uint64_t GetCompletedValue() = 0;
  // Blocks until the value is signalled or the device is lost.
  virtual void Wait(uint64_t value) = 0;
};

enum QUERY_TYPE : uint32_t { QUERY_TYPE_UNDEFINED, QUERY_TYPE_OCCLUSION, QUERY_TYPE_TIMESTAMP, QUERY_TYPE_DURATION };

struct QueryDesc {
  const char* Name = nullptr;
  QUERY_TYPE Type = QUERY_TYPE_UNDEFINED;
};

struct QueryDataOcclusion {
  QUERY_TYPE Type = QUERY_TYPE_OCCLUSION;
  uint64_t NumSamples = 0;
};
struct QueryDataTimestamp {
  QUERY_TYPE Type = QUERY_TYPE_TIMESTAMP;
  uint64_t Counter = 0;
  uint64_t Frequency = 0;  // ticks per second
};
struct QueryDataDuration {
  QUERY_TYPE Type = QUERY_TYPE_DURATION;
  uint64_t Duration = 0;
  uint64_t Frequency = 0;
};

class IQuery : public IDeviceObject {
 public:
  virtual const QueryDesc& GetDesc() const = 0;
  // Fills the record of the query's type. False, without waiting, when the GPU has not got there.
  virtual bool GetData(void* data, uint32_t data_size, bool auto_invalidate = true) = 0;
  virtual void Invalidate() = 0;
};

enum RESOURCE_STATE_TRANSITION_MODE : uint8_t {
  RESOURCE_STATE_TRANSITION_MODE_NONE,
  RESOURCE_STATE_TRANSITION_MODE_TRANSITION
};

constexpr uint32_t REMAINING_MIP_LEVELS = 0xFFFFFFFF;
constexpr uint32_t REMAINING_ARRAY_SLICES = 0xFFFFFFFF;

struct StateTransitionDesc {
  IDeviceObject* pResourceBefore = nullptr;
  IDeviceObject* pResource = nullptr;  // a buffer or a texture
  uint32_t FirstMipLevel = 0;
  uint32_t MipLevelsCount = REMAINING_MIP_LEVELS;
  uint32_t FirstArraySlice = 0;
  uint32_t ArraySliceCount = REMAINING_ARRAY_SLICES;
  RESOURCE_STATE OldState = RESOURCE_STATE_UNKNOWN;  // unknown: the recorded one
  RESOURCE_STATE NewState = RESOURCE_STATE_UNKNOWN;
  bool UpdateResourceState = true;
};

struct Viewport {
  float TopLeftX = 0, TopLeftY = 0, Width = 0, Height = 0, MinDepth = 0, MaxDepth = 1;
  bool operator==(const Viewport&) const = default;
};

struct Rect {
  int32_t left = 0, top = 0, right = 0, bottom = 0;
  bool operator==(const Rect&) const = default;
};

enum CLEAR_DEPTH_STENCIL_FLAGS : uint32_t { CLEAR_DEPTH_FLAG = 1, CLEAR_STENCIL_FLAG = 2 };
constexpr CLEAR_DEPTH_STENCIL_FLAGS operator|(CLEAR_DEPTH_STENCIL_FLAGS a, CLEAR_DEPTH_STENCIL_FLAGS b) {
  return CLEAR_DEPTH_STENCIL_FLAGS(uint32_t(a) | uint32_t(b));
}

enum MAP_TYPE : uint8_t { MAP_READ = 1, MAP_WRITE = 2 };
enum MAP_FLAGS : uint8_t {
  MAP_FLAG_NONE = 0,
  MAP_FLAG_DISCARD = 1  // new memory: draws recorded before keep what they saw
};

struct MappedTextureSubresource {
  const void* pData = nullptr;
  uint64_t Stride = 0;
  uint64_t DepthStride = 0;
};

struct DrawAttribs {
  uint32_t NumVertices = 0;
  uint32_t NumInstances = 1;
  uint32_t StartVertexLocation = 0;
  uint32_t FirstInstanceLocation = 0;
};

struct DrawIndexedAttribs {
  uint32_t NumIndices = 0;
  VALUE_TYPE IndexType = VT_UINT32;  // or VT_UINT16
  uint32_t NumInstances = 1;
  uint32_t FirstIndexLocation = 0;
  int32_t BaseVertex = 0;
  uint32_t FirstInstanceLocation = 0;
};

// The queue that the context submits to, as LockCommandQueue gives it.
class ICommandQueue {
 public:
  virtual uint64_t GetNextFenceValue() const = 0;
  virtual uint64_t GetCompletedFenceValue() = 0;

 protected:
  ~ICommandQueue() = default;
};

class IDeviceContext : public IObject {
 public:
  // Colour views, null among them for targets left out, and the depth view or null. No views at all unbind.
  virtual void SetRenderTargets(uint32_t count, ITextureView* const* render_targets, ITextureView* depth_stencil,
                                RESOURCE_STATE_TRANSITION_MODE mode) = 0;
  virtual void ClearRenderTarget(ITextureView* view, const float rgba[4], RESOURCE_STATE_TRANSITION_MODE mode) = 0;
  virtual void ClearDepthStencil(ITextureView* view, CLEAR_DEPTH_STENCIL_FLAGS flags, float depth, uint8_t stencil,
                                 RESOURCE_STATE_TRANSITION_MODE mode) = 0;

  // The pipeline must be ready. Clip space y = +1 is the top edge of the viewport.
  virtual void SetPipelineState(IPipelineState* pipeline) = 0;
  // Takes what is set to the binding now, for all draws until the next commit. A depth texture that shaders read gets
  // into RESOURCE_STATE_DEPTH_READ: draws that don't write it may be tested against it.
  virtual void CommitShaderResources(IShaderResourceBinding* binding, RESOURCE_STATE_TRANSITION_MODE mode) = 0;
  virtual void SetViewports(uint32_t count, const Viewport* viewports) = 0;  // none: the whole render target
  virtual void SetScissorRects(uint32_t count, const Rect* rects) = 0;
  virtual void SetStencilRef(uint32_t reference) = 0;
  virtual void SetBlendFactors(const float factors[4]) = 0;
  // Slots beyond those given are reset.
  virtual void SetVertexBuffers(uint32_t count, IBuffer* const* buffers, const uint64_t* offsets,
                                RESOURCE_STATE_TRANSITION_MODE mode) = 0;
  virtual void SetIndexBuffer(IBuffer* buffer, uint64_t byte_offset, RESOURCE_STATE_TRANSITION_MODE mode) = 0;
  virtual void Draw(const DrawAttribs& draw) = 0;
  virtual void DrawIndexed(const DrawIndexedAttribs& draw) = 0;
  virtual void DispatchCompute(uint32_t groups_x, uint32_t groups_y, uint32_t groups_z) = 0;

  // For dynamic buffers: MAP_WRITE with MAP_FLAG_DISCARD. Null when the memory can't be had.
  virtual void* MapBuffer(IBuffer* buffer, MAP_TYPE type, MAP_FLAGS flags) = 0;
  virtual void UnmapBuffer(IBuffer* buffer, MAP_TYPE type) = 0;
  // The data is taken before the call returns.
  virtual void UpdateBuffer(IBuffer* buffer, uint64_t offset, uint64_t size, const void* data,
                            RESOURCE_STATE_TRANSITION_MODE mode) = 0;
  virtual void CopyBuffer(IBuffer* source, uint64_t source_offset, IBuffer* target, uint64_t target_offset,
                          uint64_t size, RESOURCE_STATE_TRANSITION_MODE mode) = 0;

  virtual void UpdateTexture(ITexture* texture, uint32_t mip_level, uint32_t slice, const Box& box,
                             const TextureSubResData& data, RESOURCE_STATE_TRANSITION_MODE source_buffer_mode,
                             RESOURCE_STATE_TRANSITION_MODE texture_mode) = 0;
  // One subresource, whole.
  virtual void CopyTexture(ITexture* source, uint32_t source_mip, uint32_t source_slice, ITexture* target,
                           uint32_t target_mip, uint32_t target_slice, RESOURCE_STATE_TRANSITION_MODE mode) = 0;
  // A staging texture, for reading, after the copy into it was flushed: waits for the copy. False when it can't.
  virtual bool MapTextureSubresource(ITexture* texture, uint32_t mip_level, uint32_t slice, MAP_TYPE type,
                                     MappedTextureSubresource& mapped) = 0;
  virtual void UnmapTextureSubresource(ITexture* texture, uint32_t mip_level, uint32_t slice) = 0;

  virtual void BeginQuery(IQuery* query) = 0;
  virtual void EndQuery(IQuery* query) = 0;  // alone, it writes a timestamp

  // Ends the current render pass.
  virtual void TransitionResourceStates(uint32_t count, const StateTransitionDesc* transitions) = 0;

  virtual void EnqueueSignal(IFence* fence, uint64_t value) = 0;  // signalled with the next flush
  virtual void Flush() = 0;                                       // hands the recorded work to the GPU
  virtual void FinishFrame() = 0;
  virtual void WaitForIdle() = 0;  // flushes and waits
  virtual ICommandQueue* LockCommandQueue() = 0;
  virtual void UnlockCommandQueue() = 0;
  // Forgets what is bound: after others recorded into the command buffer.
  virtual void InvalidateState() = 0;
};

}  // namespace Diligent
