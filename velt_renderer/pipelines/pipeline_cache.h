// The pipelines with which the game is drawn, and the bindings of their textures.
//
//   PipelineCache::Entry* entry = cache.Get(key, vertex_shader, pixel_shader);  // made on first use, in the background
//   if (!entry || !cache.Ready(*entry)) ...                                     // no draw yet
//   bool rewritten;
//   PipelineCache::BindingSet* binding = cache.GetBinding(*entry, views, frame, rewritten);
//   context->SetPipelineState(entry->pipeline);
//   context->CommitShaderResources(binding->binding, ...);
//
// One thread at a time. Entries stay where they are for as long as the cache lives.
#pragma once

#include <array>
#include <cstdint>
#include <cstring>
#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "graphics/microcode/spirv_shader.h"
#include "graphics_kit/render_device.h"
#include "velt_renderer/device/record_queue.h"
#include "velt_renderer/pipelines/pipeline_key.h"

namespace velt_renderer {

class PipelineCache {
 public:
  using Shader = rex::graphics::SpirvShader;
  using View = Diligent::IDeviceObject;  // of a texture, or a sampler
  enum Stage : size_t { kVertex, kPixel, kStages };
  enum class Kind : uint8_t { kDraw = 0, kMotion = 1 };

  struct GlobalBuffers {  // each may be null
    Diligent::RefPtr<Diligent::IBufferView> shared_memory;
    Diligent::RefPtr<Diligent::IBuffer> system_constants;
    Diligent::RefPtr<Diligent::IBuffer> bool_loop_constants;
    Diligent::RefPtr<Diligent::IBuffer> fetch_constants;
    Diligent::RefPtr<Diligent::IBuffer> motion_constants;
  };

  // One set of textures and samplers that a pipeline draws with.
  struct BindingSet {
    Diligent::RefPtr<Diligent::IShaderResourceBinding> binding;
    std::vector<Diligent::RefPtr<View>> views;
    std::vector<Diligent::ITexture*> textures;  // of the views; empty in a binding that is written anew
    bool is_rewritable = false;
    uint64_t last_used_frame = 0;
  };

  // The pipeline with a pixel shader made for one draw's values.
  struct Variant {
    Diligent::RefPtr<Diligent::IPipelineState> pipeline;  // null until it is made
    bool ready = false;
    bool failed = false;
  };

  struct StageBindings {
    Shader* shader = nullptr;  // null: none
    Diligent::RefPtr<Diligent::IBuffer> float_constants;
    // By the shader's lists, textures first. Of the entry's own binding; null and kMissing where it has no such
    // variable.
    std::vector<Diligent::IShaderResourceVariable*> variables;
    std::vector<uint32_t> indices;
    uint32_t texture_slots = 0;  // a bit for each fetch constant that it samples
  };

  struct Entry {
    Diligent::RefPtr<Diligent::IPipelineState> pipeline;
    bool ready = false;
    bool failed = false;  // for good
    std::array<StageBindings, kStages> stages;
    BindingSet own_binding;  // written anew for other textures, without the binding cache
    bool uses_signature = false;
    bool motion = false;
    Diligent::RefPtr<Diligent::IBuffer> float_constants_previous;  // of a motion pipeline
    bool binding_cache = false;  // each set of textures has a binding that is written once
    std::unordered_multimap<uint64_t, std::unique_ptr<BindingSet>> binding_sets;
    BindingSet* last_binding_set = nullptr;

    // Of whoever chooses the variants.
    enum class Specialization : int8_t { kUnknown = 0, kWords = 1, kNone = -1 } specialization{};
    const std::vector<uint32_t>* specializable_words = nullptr;
    std::vector<uint32_t> word_masks;  // the bits that the shader's own textures need
    std::unordered_map<uint64_t, Variant> variants;
  };

  struct Released {
    uint32_t pipelines = 0;
    uint32_t binding_sets = 0;
  };
  struct FreedTextures {
    uint32_t count = 0;
    uint64_t bytes = 0;
  };

  struct CreationTime {  // in ms
    uint64_t count = 0;
    double total = 0;
    double longest = 0;
  };

  void Initialize(Diligent::IRenderDevice* device, RecordQueue& queue, const GlobalBuffers& buffers,
                  bool pipeline_libraries);
  void SetStateCache(Diligent::IPipelineStateCache* cache) { state_cache_ = cache; }

  // Null when the pipeline can't be made. `created` tells that this call made it.
  Entry* Get(const PipelineKey& key, Shader* vertex_shader, Shader* pixel_shader, bool* created = nullptr,
             Kind kind = Kind::kDraw);
  bool Ready(Entry& entry);  // never waits
  // Null when the pixel shader doesn't fit the bindings of the generic pipeline.
  Diligent::RefPtr<Diligent::IPipelineState> CreateSpecializedPipeline(const PipelineKey& key,
                                                                       Diligent::IShader* pixel_shader);
  bool VariantReady(Variant& variant);

  // A view for each texture and then each sampler of the vertex shader, and the same of the pixel shader. Null views
  // stay unbound. Null when no binding can be made now. `rewritten`: it has other views than the last time.
  BindingSet* GetBinding(Entry& entry, std::span<View* const> views, uint64_t frame, bool& rewritten);
  uint32_t DropIdleBindings(uint64_t frame, uint64_t age);
  Released ReleaseTextures(uint64_t frame, uint64_t age);
  // Those of the last release that nobody else held. The kit keeps them until the GPU has done its frames.
  FreedTextures CountFreedTextures() const;

  size_t size() const { return entries_.size(); }
  uint32_t binding_set_count() const { return binding_set_count_; }
  uint32_t signature_pipelines() const { return signature_pipelines_; }
  uint32_t own_layout_pipelines() const { return own_layout_pipelines_; }
  uint32_t specialized_pipelines() const { return specialized_pipelines_; }
  uint32_t TakeNewBindingSets() { return std::exchange(new_binding_sets_, 0); }
  uint32_t TakeVariableWrites() { return std::exchange(variable_writes_, 0); }
  CreationTime TakeCreationTime() { return std::exchange(creation_time_, {}); }

 private:
  struct KeyHash {
    size_t operator()(const PipelineKey& key) const;
  };
  struct KeyEqual {
    bool operator()(const PipelineKey& a, const PipelineKey& b) const { return std::memcmp(&a, &b, sizeof a) == 0; }
  };
  class CreationTimer;

  // Gives whether the pipeline is on the shared signature.
  bool FillCreateInfo(Diligent::GraphicsPipelineStateCreateInfo& info, const PipelineKey& key,
                      Diligent::IShader* pixel_shader, Kind kind) const;
  std::unique_ptr<Entry> CreateEntry(const PipelineKey& key, Shader* vertex_shader, Shader* pixel_shader, Kind kind);
  Diligent::RefPtr<Diligent::IBuffer> CreateFloatConstants(const char* name, const Shader* shader) const;
  void SetStaticVariables(Entry& entry) const;
  Diligent::RefPtr<Diligent::IShaderResourceBinding> CreateBinding(const Entry& entry) const;
  void FindVariables(Entry& entry, Stage stage) const;
  bool RewriteOwnBinding(Entry& entry, std::span<View* const> views);
  std::unique_ptr<BindingSet> MakeBindingSet(const Entry& entry, std::span<View* const> views);

  struct ReleasedTexture {
    Diligent::WeakPtr<Diligent::ITexture> texture;
    uint64_t size = 0;
  };
  void NoteReleased(std::span<const Diligent::RefPtr<View>> views);

  Diligent::RefPtr<Diligent::IRenderDevice> device_;
  RecordQueue* queue_ = nullptr;
  Diligent::RefPtr<Diligent::IPipelineStateCache> state_cache_;
  GlobalBuffers buffers_;
  Diligent::RefPtr<Diligent::IPipelineResourceSignature> signature_;  // null: each pipeline has a layout of its own
  Diligent::IPipelineResourceSignature* bare_signature_ = nullptr;    // the same, as create infos take it
  bool binding_cache_ = false;
  bool pipeline_libraries_ = false;
  uint32_t binding_set_count_ = 0;
  uint32_t new_binding_sets_ = 0;
  uint32_t variable_writes_ = 0;
  uint32_t signature_pipelines_ = 0;
  uint32_t own_layout_pipelines_ = 0;
  uint32_t specialized_pipelines_ = 0;
  bool variant_failure_logged_ = false;
  CreationTime creation_time_;
  std::unordered_map<const Diligent::ITexture*, ReleasedTexture> released_textures_;
  std::unordered_map<PipelineKey, std::unique_ptr<Entry>, KeyHash, KeyEqual> entries_;  // null: it can't be made
};

// The names of a translated shader's own textures and samplers, from its binding lists.
std::string TextureName(uint32_t binding_word);
std::string SamplerName(uint32_t binding_word);

}  // namespace velt_renderer
