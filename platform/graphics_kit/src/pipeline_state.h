// Pipelines, compiled at once or on the device's threads. A linked one is drawn with until its whole pipeline is ready.
#pragma once

#include "graphics_states.h"
#include "pipeline_cache.h"
#include "resource_signature.h"

namespace Diligent {

class PipelineStateVkImpl final : public DeviceObject<IPipelineState> {
 public:
  // Null, with a message, when refused. An asynchronous one that fails later says so in its status.
  static RefPtr<PipelineStateVkImpl> Create(RenderDeviceVkImpl& device, const GraphicsPipelineStateCreateInfo& info);
  static RefPtr<PipelineStateVkImpl> Create(RenderDeviceVkImpl& device, const ComputePipelineStateCreateInfo& info);
  ~PipelineStateVkImpl() override;

  PIPELINE_STATE_STATUS GetStatus(bool wait_for_completion) override;
  uint64_t GetUniqueID() const override { return m_UniqueId; }
  const GraphicsPipelineDesc* GetGraphicsPipelineDesc() const override { return m_IsGraphics ? &m_Desc : nullptr; }
  IShaderResourceVariable* GetStaticVariableByName(SHADER_TYPE stage, const char* name) override {
    return m_Signature->GetStaticVariableByName(stage, name);
  }
  RefPtr<IShaderResourceBinding> CreateShaderResourceBinding(bool init_static_resources) override {
    return m_Signature->CreateShaderResourceBinding(init_static_resources);
  }

  // Of the context that binds it.
  VkPipeline Handle() const { return m_Pipeline; }
  bool IsGraphics() const { return m_IsGraphics; }
  PipelineResourceSignatureVkImpl& Signature() const { return *m_Signature; }
  // A bit for each target that it draws to, then for depth.
  uint32_t TargetMask() const { return m_TargetMask; }
  const TargetKinds& Targets() const { return m_States.Targets; }
  bool WritesDepth() const { return m_States.WritesDepth; }  // or the stencil
  void ReplaceLinkedPipeline();
  void SetLinkedStates(const VolkDeviceTable& api, VkCommandBuffer commands) const;  // what the link left dynamic
  bool IsLinked() const { return m_IsLinked; }

 private:
  // What the whole compile needs once the pipeline is linked. The stages point into the rest.
  struct WholePipelineData {
    std::vector<VkPipelineShaderStageCreateInfo> Stages;
    std::vector<std::shared_ptr<const BoundModule>> Modules;
    std::vector<std::string> EntryPoints;
    RefPtr<PipelineStateCacheVkImpl> Cache;
    VkPipelineCache CacheHandle = VK_NULL_HANDLE;
  };

  PipelineStateVkImpl(RenderDeviceVkImpl& device, const PipelineStateCreateInfo& info, bool is_graphics);
  bool ChooseSignature(const PipelineStateCreateInfo& info);
  bool Start();  // compiles, or has it done by the device's threads
  bool InitializePipeline();
  bool PrepareStages(WholePipelineData& data);
  std::string GetPartKey(PIPELINE_PART part, const WholePipelineData& data) const;
  PipelineWrapper CreatePart(PIPELINE_PART part, const WholePipelineData& data);
  bool LinkGraphicsPipeline(const WholePipelineData& data);
  void StartWholePipeline(std::shared_ptr<WholePipelineData> data);
  PipelineWrapper CompileWhole(const WholePipelineData& data);

  const uint64_t m_UniqueId;
  const bool m_IsGraphics;
  const PSO_CREATE_FLAGS m_Flags;
  GraphicsPipelineDesc m_Desc;
  GraphicsStates m_States;
  uint32_t m_TargetMask = 0;
  std::vector<RefPtr<ShaderVkImpl>> m_Shaders;
  RefPtr<PipelineStateCacheVkImpl> m_Cache;
  RefPtr<PipelineResourceSignatureVkImpl> m_Signature;
  std::atomic<PIPELINE_STATE_STATUS> m_Status = PIPELINE_STATE_STATUS_UNINITIALIZED;
  RefPtr<IAsyncTask> m_CompileTask;
  PipelineWrapper m_Pipeline;

  bool m_IsLinked = false;
  VkPipelineRasterizationStateCreateInfo m_LinkedRasterizerState = {};
  VkPipelineDepthStencilStateCreateInfo m_LinkedDepthStencilState = {};
  std::atomic<bool> m_WholePipelineReady = false;  // m_WholePipeline is stored
  PipelineWrapper m_WholePipeline;
  RefPtr<IAsyncTask> m_WholePipelineTask;
};

}  // namespace Diligent
