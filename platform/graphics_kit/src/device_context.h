// The immediate context over Vulkan. A draw costs what has changed since the last one: no lock, no allocation.
#pragma once

#include <array>

#include "dynamic_heap.h"
#include "fence.h"
#include "initial_uploads.h"
#include "pipeline_state.h"
#include "query.h"
#include "render_pass_cache.h"
#include "resource_state.h"
#include "texture.h"

namespace Diligent {

class DeviceContextVkImpl final : public IDeviceContextVk {
 public:
  explicit DeviceContextVkImpl(RenderDeviceVkImpl& device);
  ~DeviceContextVkImpl() override;

  bool HasInterface(const INTERFACE_ID& id) const noexcept override { return id == IDeviceContextVk::Id; }

  void SetRenderTargets(uint32_t count, ITextureView* const* render_targets, ITextureView* depth_stencil,
                        RESOURCE_STATE_TRANSITION_MODE mode) override;
  void ClearRenderTarget(ITextureView* view, const float rgba[4], RESOURCE_STATE_TRANSITION_MODE mode) override;
  void ClearDepthStencil(ITextureView* view, CLEAR_DEPTH_STENCIL_FLAGS flags, float depth, uint8_t stencil,
                         RESOURCE_STATE_TRANSITION_MODE mode) override;

  void SetPipelineState(IPipelineState* pipeline) override;
  void CommitShaderResources(IShaderResourceBinding* binding, RESOURCE_STATE_TRANSITION_MODE mode) override;
  void SetViewports(uint32_t count, const Viewport* viewports) override;
  void SetScissorRects(uint32_t count, const Rect* rects) override;
  void SetStencilRef(uint32_t reference) override;
  void SetBlendFactors(const float factors[4]) override;
  void SetVertexBuffers(uint32_t count, IBuffer* const* buffers, const uint64_t* offsets,
                        RESOURCE_STATE_TRANSITION_MODE mode) override;
  void SetIndexBuffer(IBuffer* buffer, uint64_t byte_offset, RESOURCE_STATE_TRANSITION_MODE mode) override;
  void Draw(const DrawAttribs& draw) override;
  void DrawIndexed(const DrawIndexedAttribs& draw) override;
  void DispatchCompute(uint32_t groups_x, uint32_t groups_y, uint32_t groups_z) override;

  void* MapBuffer(IBuffer* buffer, MAP_TYPE type, MAP_FLAGS flags) override;
  void UnmapBuffer(IBuffer*, MAP_TYPE) override {}
  void UpdateBuffer(IBuffer* buffer, uint64_t offset, uint64_t size, const void* data,
                    RESOURCE_STATE_TRANSITION_MODE mode) override;
  void CopyBuffer(IBuffer* source, uint64_t source_offset, IBuffer* target, uint64_t target_offset, uint64_t size,
                  RESOURCE_STATE_TRANSITION_MODE mode) override;
  void UpdateTexture(ITexture* texture, uint32_t mip_level, uint32_t slice, const Box& box,
                     const TextureSubResData& data, RESOURCE_STATE_TRANSITION_MODE source_buffer_mode,
                     RESOURCE_STATE_TRANSITION_MODE texture_mode) override;
  void CopyTexture(ITexture* source, uint32_t source_mip, uint32_t source_slice, ITexture* target, uint32_t target_mip,
                   uint32_t target_slice, RESOURCE_STATE_TRANSITION_MODE mode) override;
  bool MapTextureSubresource(ITexture* texture, uint32_t mip_level, uint32_t slice, MAP_TYPE type,
                             MappedTextureSubresource& mapped) override;
  void UnmapTextureSubresource(ITexture*, uint32_t, uint32_t) override {}

  void BeginQuery(IQuery* query) override;
  void EndQuery(IQuery* query) override;
  void TransitionResourceStates(uint32_t count, const StateTransitionDesc* transitions) override;

  void EnqueueSignal(IFence* fence, uint64_t value) override;
  void Flush() override;
  void FinishFrame() override;
  void WaitForIdle() override;
  ICommandQueue* LockCommandQueue() override { return &m_Device->Queue(); }
  void UnlockCommandQueue() override {}
  void InvalidateState() override;
  VkCommandBuffer GetVkCommandBuffer() override;

  // For the swap chain: the next flush waits for the one semaphore and signals the other.
  void WaitInNextFlush(VkSemaphore semaphore) { m_Waits.push_back(MakeSemaphoreInfo(semaphore, 0)); }
  void SignalInNextFlush(VkSemaphore semaphore) { m_Signals.push_back(MakeSemaphoreInfo(semaphore, 0)); }
  void TransitionTexture(TextureVkImpl& texture, RESOURCE_STATE state);
  // Lets go of the texture's views when they are the targets.
  void UnbindTarget(const TextureVkImpl& texture);

 private:
  static VkSemaphoreSubmitInfo MakeSemaphoreInfo(VkSemaphore semaphore, uint64_t value);

  // Command buffers.
  VkCommandBuffer Commands() {
    if (!m_Commands) OpenCommands();
    return m_Commands;
  }
  void OpenCommands();
  struct CommandMemory {
    VkCommandPool Pool = VK_NULL_HANDLE;
    VkCommandBuffer Uploads = VK_NULL_HANDLE;
    VkCommandBuffer Buffer = VK_NULL_HANDLE;
    uint64_t FenceValue = 0;
  };
  std::optional<CommandMemory> MakeCommandMemory();
  // Pipelines and bindings change with every draw, and are bound without being counted: what is released while a
  // command buffer is open lasts until the GPU has done that. Each flush has those that stay bound last for the next as
  // well.
  void KeepBoundObjects();
  void RecordInitialUploads();

  // Barriers are gathered and recorded together when work follows that needs them.
  void TransitionBuffer(BufferVkImpl& buffer, RESOURCE_STATE state);
  void AddTextureBarrier(TextureVkImpl& texture, RESOURCE_STATE old_state, RESOURCE_STATE new_state);
  void AddMemoryBarrier(const StateAccess& before, const StateAccess& after);
  void FlushBarriers();
  void TransitionBoundResources(ShaderResourceBindingVkImpl& binding);
  // Outside a render pass, with all clears and barriers recorded.
  VkCommandBuffer BeginTransfer();

  // Render passes.
  bool BeginRenderPass(uint32_t mask, bool writes_depth);
  void BeginRendering(uint32_t mask, uint32_t clear_mask, VkExtent2D size, uint32_t layers);
  bool BeginRenderPassObject(uint32_t mask, uint32_t clear_mask, VkExtent2D size, uint32_t layers);
  void EndRenderPass();
  void RecordPendingClears();
  bool HasPendingClear(const TextureVkImpl& texture) const;
  bool HasTargets(const PipelineStateVkImpl& pipeline) const;
  void ClearImage(TextureViewVkImpl& view, const VkClearValue& value, VkImageAspectFlags aspects,
                  RESOURCE_STATE_TRANSITION_MODE mode);
  void ClearTarget(uint32_t bits, const VkClearValue& value, VkImageAspectFlags aspects);

  // Drawing.
  enum : uint32_t {
    kPipelineChanged = 1,
    kTargetsChanged = 2,
    kViewportsChanged = 4,
    kScissorsChanged = 8,
    kStencilRefChanged = 0x10,
    kBlendFactorsChanged = 0x20,
    kVertexBuffersChanged = 0x40,
    kIndexBufferChanged = 0x80,
    kAllChanged = 0xFF
  };
  struct Committed {
    ShaderResourceBindingVkImpl* Binding = nullptr;  // see KeepBoundObjects
    VkDescriptorSet Set = VK_NULL_HANDLE;
    const PipelineResourceSignatureVkImpl* Signature = nullptr;
    std::array<DynamicHeap::Place*, kMaxDynamicOffsets> ConstantPlaces;  // as the binding had them
    uint64_t MapsSeen = 0;                                               // by the offsets that are bound
    bool IsChanged = false;
    std::array<uint32_t, kMaxInlineWords> InlineConstants;
  };
  bool PrepareDraw();
  bool ApplyChanges();
  void ApplyViewports();
  void ApplyScissors();
  void ApplyVertexBuffers();
  bool ApplyIndexBuffer(VALUE_TYPE type);
  bool ApplyResources(PipelineStateVkImpl& pipeline, Committed& committed, VkPipelineBindPoint bind_point);
  bool IsFit(PipelineStateVkImpl& pipeline, const Committed& committed);
  void* MapNewPlace(BufferVkImpl* buffer, MAP_TYPE type, MAP_FLAGS flags);
  void BindPipeline();
  uint64_t GetHeapOffset(BufferVkImpl& buffer) {
    if (buffer.HeapPlace.Frame != m_Heap.Frame()) m_Heap.MapZeros(buffer.HeapPlace);
    return buffer.HeapPlace.Offset;
  }
  std::pair<VkBuffer, uint64_t> GetBufferPlace(BufferVkImpl& buffer, uint64_t offset);
  // Memory that the processor has filled for one copy: in the heap, or a buffer of its own.
  struct Upload {
    VkBuffer Source = VK_NULL_HANDLE;  // null, with a message, when there is no memory
    uint64_t Offset = 0;
    uint8_t* Data = nullptr;
    std::unique_ptr<StagingBuffer> Staging;
  };
  Upload StartUpload(uint64_t size, const char* name);
  void MakeRoomInHeap();

  // Queries.
  void BeginOcclusionPiece();
  void EndOcclusionPiece();
  void WriteTimestamp(QueryVkImpl& query);

  const RefPtr<RenderDeviceVkImpl> m_Device;
  const VolkDeviceTable& m_Api;
  DynamicHeap& m_Heap;

  VkCommandBuffer m_Commands = VK_NULL_HANDLE;  // null until something is recorded
  uint64_t m_Recording = 1;                     // the fence value of what is recorded now
  CommandMemory m_CommandMemory;
  RingQueue<CommandMemory> m_UsedCommandMemory;  // oldest first
  std::vector<VkSemaphoreSubmitInfo> m_Waits;
  std::vector<VkSemaphoreSubmitInfo> m_Signals;

  std::vector<VkImageMemoryBarrier2> m_TextureBarriers;
  VkMemoryBarrier2 m_MemoryBarrier{VK_STRUCTURE_TYPE_MEMORY_BARRIER_2};
  uint64_t m_BarrierBatch = 1;
  uint64_t m_StateChanges = 1;
  bool m_HasShaderWrites = false;  // since the last barrier

  uint32_t m_TargetCount = 0;
  std::array<RefPtr<TextureViewVkImpl>, MAX_RENDER_TARGETS> m_Targets;
  RefPtr<TextureViewVkImpl> m_DepthTarget;
  VkExtent2D m_TargetSize = {};
  uint32_t m_TargetMask = 0;
  TargetKinds m_TargetKinds;
  bool m_IsInPass = false;
  bool m_IsDepthReadOnly = false;  // in the pass, so that shaders may read it too
  uint32_t m_PassMask = 0;
  uint32_t m_PassColorCount = 0;
  uint32_t m_PendingClears = 0;
  std::array<VkClearValue, MAX_RENDER_TARGETS> m_ClearColors = {};
  VkClearDepthStencilValue m_ClearDepth = {};

  uint32_t m_Changed = kAllChanged;
  PipelineStateVkImpl* m_Pipeline = nullptr;  // see KeepBoundObjects
  PipelineStateVkImpl* m_ComputePipeline = nullptr;
  bool m_IsComputeBound = false;
  Committed m_GraphicsResources;
  Committed m_ComputeResources;
  uint64_t m_Maps = 0;  // of dynamic buffers, ever
  uint32_t m_ViewportCount = 0;
  std::array<Viewport, kMaxViewports> m_Viewports;
  uint32_t m_ScissorCount = 0;
  std::array<Rect, kMaxViewports> m_Scissors;
  uint32_t m_StencilRef = 0;
  std::array<float, 4> m_BlendFactors = {};

  struct BoundBuffer {
    RefPtr<BufferVkImpl> Buffer;
    uint64_t Offset = 0;
  };
  uint32_t m_VertexBufferCount = 0;
  std::array<BoundBuffer, kMaxVertexBuffers> m_VertexBuffers;
  BoundBuffer m_IndexBuffer;
  VALUE_TYPE m_IndexType = VT_UNDEFINED;
  uint64_t m_BufferMapsSeen = 0;     // by the vertex and index buffers that are bound
  bool m_HasDynamicBuffers = false;  // among them

  RefPtr<QueryVkImpl> m_OcclusionQuery;  // begun and not ended
  std::optional<uint32_t> m_OcclusionPlace;
  bool m_IsOcclusionInPass = false;
};

}  // namespace Diligent
