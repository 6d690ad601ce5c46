/*
 * Builds the game's graphics pipelines and hands out the resource bindings for their draws.
 * Initialize has to come first; then Get makes an entry per key, whose compiling may go on in the
 * background. Ready is polled until that is done and then sets up the entry's binding and
 * variables, which GetBinding relies on. Views are passed as one flat list, vertex stage first,
 * and are either looked up among cached binding sets or written into the entry's own binding
 * through the record queue. DropIdleBindings and ReleaseTextures let go of what has lain idle.
 */
#include "velt_renderer/pipelines/pipeline_cache.h"

#define XXH_INLINE_ALL
#include <fmt/format.h>
#include <xxhash.h>

#include <algorithm>
#include <chrono>
#include <utility>

#include "rex/logging.h"
#include "velt_renderer/device/elapsed_time.h"
#include "velt_renderer/device/render_targets.h"
#include "velt_renderer/flags.h"
#include "velt_renderer/pipelines/resource_signature.h"

namespace velt_renderer {
namespace {

using namespace Diligent;

// Stands in indices for a texture or sampler that the pipeline has no variable for, so that the
// slots after it keep their numbers.
constexpr uint32_t kMissing = 0xFFFFFFFF;
// Indexed by Stage, so the order has to match kVertex and kPixel.
constexpr SHADER_TYPE kStageTypes[] = {SHADER_TYPE_VERTEX, SHADER_TYPE_PIXEL};
constexpr const char* kConstantNames[] = {"XeSharedMemory", "XeSystemConstants", "XeFloatConstants",
                                          "XeBoolLoopConstants", "XeFetchConstants"};

uint64_t HashOf(const PipelineCache::Shader* shader) { return shader ? shader->ucode_hash : 0; }

std::string FailureNames(const PipelineCache::Entry& entry) {
  return fmt::format("(VS {:016X}, PS {:016X})", HashOf(entry.stages[PipelineCache::kVertex].shader),
                     HashOf(entry.stages[PipelineCache::kPixel].shader));
}

BlendStateDesc DescribeBlend(const PipelineKey& key) {
  BlendStateDesc desc;
  // Otherwise the first target's blending would apply to all of them.
  desc.IndependentBlendEnable = true;
  for (size_t i = 0; i < PipelineKey::kMaxTargets; ++i) {
    const PipelineKey::Blend& blend = key.blend[i];
    RenderTargetBlendDesc& target = desc.RenderTargets[i];
    // The mask counts without blending too, so it is set before the rest is skipped.
    target.RenderTargetWriteMask = COLOR_MASK(blend.write_mask);
    target.BlendEnable = blend.enable;
    if (!blend.enable) continue;
    target.SrcBlend = BLEND_FACTOR(blend.src);
    target.DestBlend = BLEND_FACTOR(blend.dest);
    target.BlendOp = BLEND_OPERATION(blend.op);
    target.SrcBlendAlpha = BLEND_FACTOR(blend.src_alpha);
    target.DestBlendAlpha = BLEND_FACTOR(blend.dest_alpha);
    target.BlendOpAlpha = BLEND_OPERATION(blend.op_alpha);
  }
  return desc;
}

DepthStencilStateDesc DescribeDepthStencil(const PipelineKey& key) {
  const auto face = [](const PipelineKey::StencilFace& face) {
    return StencilOpDesc{STENCIL_OP(face.fail_op), STENCIL_OP(face.depth_fail_op), STENCIL_OP(face.pass_op),
                         COMPARISON_FUNCTION(face.func)};
  };
  DepthStencilStateDesc desc;
  desc.DepthEnable = key.depth_enable;
  desc.DepthWriteEnable = key.depth_write;
  desc.DepthFunc = COMPARISON_FUNCTION(key.depth_func);
  desc.StencilEnable = key.stencil_enable;
  desc.StencilReadMask = key.stencil_read_mask;
  desc.StencilWriteMask = key.stencil_write_mask;
  // With stencil off the key's faces are not read, and the description keeps its defaults.
  if (key.stencil_enable) {
    desc.FrontFace = face(key.stencil_front);
    desc.BackFace = face(key.stencil_back);
  }
  return desc;
}

GraphicsPipelineDesc DescribePipeline(const PipelineKey& key) {
  GraphicsPipelineDesc desc;
  desc.NumRenderTargets = key.render_target_count;
  for (size_t i = 0; i < PipelineKey::kMaxTargets; ++i) desc.RTVFormats[i] = TEXTURE_FORMAT(key.rtv_formats[i]);
  desc.DSVFormat = TEXTURE_FORMAT(key.dsv_format);
  desc.SampleCount = key.sample_count;
  desc.PrimitiveTopology = PRIMITIVE_TOPOLOGY(key.topology);
  RasterizerStateDesc& rasterizer = desc.RasterizerDesc;
  rasterizer.FillMode = key.wireframe ? FILL_MODE_WIREFRAME : FILL_MODE_SOLID;
  rasterizer.CullMode = CULL_MODE(key.cull_mode);
  rasterizer.FrontCounterClockwise = key.front_counter_clockwise;
  rasterizer.DepthClipEnable = key.depth_clip;
  rasterizer.ScissorEnable = true;
  rasterizer.DepthBias = key.depth_bias;
  rasterizer.SlopeScaledDepthBias = key.slope_scaled_depth_bias;
  desc.DepthStencilDesc = DescribeDepthStencil(key);
  desc.BlendDesc = DescribeBlend(key);
  return desc;
}

// Null for a null view and for objects that are no texture view.
ITexture* TextureOf(IDeviceObject* view) {
  const auto* texture_view = dynamic_cast<ITextureView*>(view);  // or a sampler
  return texture_view ? texture_view->GetTexture() : nullptr;
}

std::vector<ITexture*> TexturesOf(std::span<IDeviceObject* const> views) {
  std::vector<ITexture*> textures;
  for (IDeviceObject* view : views) {
    if (ITexture* texture = TextureOf(view)) textures.push_back(texture);
  }
  return textures;
}

// Compares length, order and addresses, so the same views in other slots are a different set.
bool HasViews(const PipelineCache::BindingSet& set, std::span<IDeviceObject* const> views) {
  return std::equal(set.views.begin(), set.views.end(), views.begin(), views.end(),
                    [](const RefPtr<IDeviceObject>& a, const IDeviceObject* b) { return a.Get() == b; });
}

}  // namespace

// Adds the time from its making to the end of the scope, early returns included, to the
// CreationTime it was given. That covers the call that starts a pipeline, not compiling that goes
// on in the background.
class PipelineCache::CreationTimer {
 public:
  explicit CreationTimer(CreationTime& time) : time_(time) {}
  ~CreationTimer() {
    const double ms = MillisecondsSince(start_);
    ++time_.count;
    time_.total += ms;
    time_.longest = std::max(time_.longest, ms);
  }

 private:
  CreationTime& time_;
  const std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};

// Dimensions 0 and 1 both read as 2d. Slot 3 with dimension 3 and a signed binding gives
// xe_texture3_cube_s.
std::string TextureName(uint32_t word) {
  static constexpr const char* kDimensions[] = {"2d", "2d", "3d", "cube"};
  const rex::graphics::TextureBindingWord binding{word};
  return fmt::format("xe_texture{}_{}_{}", binding.slot(), kDimensions[binding.dimension()],
                     binding.is_signed() ? 's' : 'u');
}

std::string SamplerName(uint32_t word) {
  constexpr char kFilters[] = "plbf";
  const rex::graphics::SamplerBindingWord binding{word};
  std::string name = fmt::format("xe_sampler{}_{}{}{}", binding.slot(), kFilters[binding.magnification_filter()],
                                 kFilters[binding.minification_filter()], kFilters[binding.mip_filter()]);
  const uint32_t anisotropy = binding.anisotropic_filter();
  if (anisotropy == 0) return name + "_a0";
  // The setting is a power of two counted from 1: 1 gives _a1, 3 gives _a4 and 6 gives _a32. 0 is
  // _a0, and 7 adds no suffix.
  return anisotropy < 7 ? name + fmt::format("_a{}", 1 << (anisotropy - 1)) : name;
}

// Hashes raw bytes, so equal keys must agree in every byte, any padding included, or an existing
// pipeline isn't found.
size_t PipelineCache::KeyHash::operator()(const PipelineKey& key) const { return XXH3_64bits(&key, sizeof key); }

void PipelineCache::Initialize(IRenderDevice* device, RecordQueue& queue, const GlobalBuffers& buffers,
                               bool pipeline_libraries) {
  device_ = device;
  queue_ = &queue;
  buffers_ = buffers;
  binding_cache_ = flags::binding_cache;
  pipeline_libraries_ = pipeline_libraries;
  if (!flags::resource_signature) return;
  signature_ = CreateGameSignature(device, binding_cache_);
  if (!signature_) {
    rex::log::Error(
        "[velt_renderer] could not create the game pipelines' resource signature (D131); each pipeline gets "
        "its own layout");
    return;
  }
  // FillCreateInfo hands out this member's address, as the create info wants an array of plain
  // pointers.
  bare_signature_ = signature_;
  for (const SHADER_TYPE stage : kStageTypes) {
    // Static variables are copied into a binding when it is created, so they are set here, before
    // the first one. The float constants are left out because their buffers differ from pipeline
    // to pipeline; CreateBinding sets those.
    const auto set = [&](const char* name, IDeviceObject* object) {
      IShaderResourceVariable* variable = object ? signature_->GetStaticVariableByName(stage, name) : nullptr;
      if (variable) variable->Set(object);
    };
    set("XeSharedMemory", buffers_.shared_memory);
    set("XeSystemConstants", buffers_.system_constants);
    set("XeBoolLoopConstants", buffers_.bool_loop_constants);
    set("XeFetchConstants", buffers_.fetch_constants);
  }
  const SignatureStage &vertex = kSignatureStages[kVertex], &pixel = kSignatureStages[kPixel];
  rex::log::Info(
      "[velt_renderer] game pipelines: one resource signature, {} textures and {} samplers per pixel shader, "
      "{} and {} per vertex shader (D131)",
      pixel.texture_count, pixel.sampler_count, vertex.texture_count, vertex.sampler_count);
}

// True when the pipeline gets the shared signature, false when it gets a layout of its own. The
// tables are static since info goes on pointing to them after the return.
bool PipelineCache::FillCreateInfo(GraphicsPipelineStateCreateInfo& info, const PipelineKey& key, IShader* pixel_shader,
                                   Kind kind) const {
  static constexpr auto kConstants = [] {
    std::array<ShaderResourceVariableDesc, 2 * std::size(kConstantNames)> constants{};
    for (size_t i = 0; i < constants.size(); ++i) {
      // Vertex entries come first, then the pixel ones: with five names, entry 7 has 7 / 5 = 1,
      // the pixel stage, and 7 % 5 = 2, XeFloatConstants.
      constants[i] = {kStageTypes[i / std::size(kConstantNames)], kConstantNames[i % std::size(kConstantNames)],
                      SHADER_RESOURCE_VARIABLE_TYPE_STATIC};
    }
    return constants;
  }();
  static constexpr auto kMotionConstants = [] {
    std::array<ShaderResourceVariableDesc, std::size(kConstantNames) + 2> constants{};
    std::copy_n(kConstants.begin(), std::size(kConstantNames), constants.begin());
    constants[constants.size() - 2] = {SHADER_TYPE_VERTEX, "XeFloatConstantsPrevious",
                                       SHADER_RESOURCE_VARIABLE_TYPE_STATIC};
    constants[constants.size() - 1] = {SHADER_TYPE_PIXEL, "XeMotionConstants", SHADER_RESOURCE_VARIABLE_TYPE_STATIC};
    return constants;
  }();

  // The tables name constants that a given shader may not declare, which must not count as an
  // error. Asynchronous creation can return before compiling is done, hence the polling in Ready.
  info.Flags = PSO_CREATE_FLAG_IGNORE_MISSING_VARIABLES | PSO_CREATE_FLAG_ASYNCHRONOUS;
  info.pPSOCache = state_cache_;
  info.pVS = key.vertex_shader;
  info.pPS = pixel_shader;
  info.GraphicsPipeline = DescribePipeline(key);
  if (kind == Kind::kDraw && signature_ && FitsResourceSignature(info.pVS) && FitsResourceSignature(info.pPS)) {
    info.ppResourceSignatures = &bare_signature_;
    info.ResourceSignaturesCount = 1;
    if (pipeline_libraries_) info.Flags = info.Flags | PSO_CREATE_FLAG_LINK_FROM_PARTS;
    return true;
  }
  PipelineResourceLayoutDesc& layout = info.ResourceLayout;
  // A cached binding gets its views once, when MakeBindingSet creates it, which mutable variables
  // allow. An own binding is rewritten between draws, and that takes dynamic ones.
  layout.DefaultVariableType = kind == Kind::kDraw && binding_cache_ ? SHADER_RESOURCE_VARIABLE_TYPE_MUTABLE
                                                                     : SHADER_RESOURCE_VARIABLE_TYPE_DYNAMIC;
  if (kind == Kind::kMotion) {
    layout.Variables = kMotionConstants.data();
    layout.NumVariables = uint32_t(kMotionConstants.size());
  } else {
    layout.Variables = kConstants.data();
    layout.NumVariables = uint32_t(pixel_shader ? kConstants.size() : std::size(kConstantNames));
  }
  return false;
}

PipelineCache::Entry* PipelineCache::Get(const PipelineKey& key, Shader* vertex_shader, Shader* pixel_shader,
                                         bool* created, Kind kind) {
  if (created) *created = false;
  // A failed creation leaves a null entry behind, so the same key gives null from then on and
  // isn't tried again. Entries sit behind unique_ptr, so their addresses survive the map's growth.
  // The kind counts only for a new key.
  const auto [found, is_new] = entries_.try_emplace(key);
  if (!is_new) return found->second.get();
  const CreationTimer timer(creation_time_);
  found->second = CreateEntry(key, vertex_shader, pixel_shader, kind);
  if (created) *created = found->second != nullptr;
  return found->second.get();
}

std::unique_ptr<PipelineCache::Entry> PipelineCache::CreateEntry(const PipelineKey& key, Shader* vertex_shader,
                                                                 Shader* pixel_shader, Kind kind) {
  const bool motion = kind == Kind::kMotion;
  // Get has already put the empty entry into the map, so the first pipeline is number 1.
  const std::string name = fmt::format("VeltRenderer {} pipeline {}", motion ? "motion" : "draw", entries_.size());
  auto entry = std::make_unique<Entry>();
  entry->stages[kVertex].shader = vertex_shader;
  entry->stages[kPixel].shader = pixel_shader;
  GraphicsPipelineStateCreateInfo info;
  info.Name = name.c_str();
  entry->uses_signature = FillCreateInfo(info, key, key.pixel_shader, kind);
  entry->pipeline = device_->CreateGraphicsPipelineState(info);
  if (!entry->pipeline) {
    rex::log::Error("[velt_renderer] could not create {} {}", name, FailureNames(*entry));
    return nullptr;
  }
  entry->motion = motion;
  entry->binding_cache = binding_cache_ && !motion;
  entry->stages[kVertex].float_constants = CreateFloatConstants("VeltRenderer VS float constants", vertex_shader);
  entry->stages[kPixel].float_constants = CreateFloatConstants("VeltRenderer PS float constants", pixel_shader);
  // Motion entries leave early: they never get the shared signature, so neither the count nor the
  // warning below concerns them.
  if (motion) {
    entry->float_constants_previous =
        CreateFloatConstants("VeltRenderer VS float constants, last frame", vertex_shader);
    return entry;
  }
  if (entry->uses_signature) {
    ++signature_pipelines_;
  } else if (signature_ && own_layout_pipelines_++ == 0) {
    // Logged for the first such pipeline alone; the others are just counted.
    rex::log::Warn(
        "[velt_renderer] {} has a layout of its own: VS {:016X} or PS {:016X} has more textures or samplers "
        "than the game pipelines' resource signature (D131)",
        name, HashOf(vertex_shader), HashOf(pixel_shader));
  }
  return entry;
}

RefPtr<IBuffer> PipelineCache::CreateFloatConstants(const char* name, const Shader* shader) const {
  constexpr uint32_t kRegisterSize = 16;
  BufferDesc desc;
  desc.Name = name;
  // 20 constants take 320 bytes. With none, or no shader, one register of 16 bytes remains, since
  // a buffer can't be empty.
  desc.Size = kRegisterSize * std::max(1u, shader ? shader->float_constant_count : 0);
  desc.BindFlags = BIND_UNIFORM_BUFFER;
  if (shader && shader->float_constant_count != 0) {  // else nobody writes it
    desc.Usage = USAGE_DYNAMIC;
    desc.CPUAccessFlags = CPU_ACCESS_WRITE;
  }
  return device_->CreateBuffer(desc);
}

bool PipelineCache::Ready(Entry& entry) {
  // Both outcomes are final, so a settled entry costs no status query.
  if (entry.ready || entry.failed) return entry.ready;
  const PIPELINE_STATE_STATUS status = entry.pipeline->GetStatus();
  if (status == PIPELINE_STATE_STATUS_COMPILING) return false;
  if (status != PIPELINE_STATE_STATUS_READY) {
    entry.failed = true;
    rex::log::Error("[velt_renderer] {} failed to compile {}", entry.pipeline->GetName(), FailureNames(entry));
    return false;
  }
  // Has to come before CreateBinding, since a binding takes over the static variables when it is
  // made.
  SetStaticVariables(entry);
  entry.own_binding.binding = CreateBinding(entry);
  entry.own_binding.is_rewritable = true;
  if (!entry.own_binding.binding) {
    entry.failed = true;
    rex::log::Error("[velt_renderer] {}: no shader resource binding", entry.pipeline->GetName());
    return false;
  }
  // Vertex before pixel: each call adds its slots to the end of views.
  for (const Stage stage : {kVertex, kPixel}) FindVariables(entry, stage);
  return entry.ready = true;
}

void PipelineCache::SetStaticVariables(Entry& entry) const {
  const auto set = [&](Stage stage, const char* name, IDeviceObject* object) {
    IShaderResourceVariable* variable =
        object ? entry.pipeline->GetStaticVariableByName(kStageTypes[stage], name) : nullptr;
    if (variable) variable->Set(object);
  };
  // With the shared signature these sit in its static variables, set by Initialize, and the float
  // constants in each binding.
  if (!entry.uses_signature) {
    for (const Stage stage : {kVertex, kPixel}) {
      if (!entry.stages[stage].shader) continue;
      set(stage, "XeSharedMemory", buffers_.shared_memory);
      set(stage, "XeSystemConstants", buffers_.system_constants);
      set(stage, "XeFloatConstants", entry.stages[stage].float_constants);
      set(stage, "XeBoolLoopConstants", buffers_.bool_loop_constants);
      set(stage, "XeFetchConstants", buffers_.fetch_constants);
    }
  }
  if (entry.motion) {
    set(kVertex, "XeFloatConstantsPrevious", entry.float_constants_previous);
    set(kPixel, "XeMotionConstants", buffers_.motion_constants);
  }
}

RefPtr<IShaderResourceBinding> PipelineCache::CreateBinding(const Entry& entry) const {
  if (!entry.uses_signature) return entry.pipeline->CreateShaderResourceBinding(true);
  RefPtr<IShaderResourceBinding> binding = signature_->CreateShaderResourceBinding(true);
  for (const Stage stage : {kVertex, kPixel}) {
    if (!binding || !entry.stages[stage].shader) continue;
    // The buffer belongs to the entry, while the signature is shared between entries, so it is set
    // on each binding.
    binding->GetVariableByName(kStageTypes[stage], "XeFloatConstants")->Set(entry.stages[stage].float_constants);
  }
  return binding;
}

void PipelineCache::FindVariables(Entry& entry, Stage stage) const {
  StageBindings& bindings = entry.stages[stage];
  if (!bindings.shader) return;
  IShaderResourceBinding& binding = *entry.own_binding.binding;
  // A stage that fits the shared signature has its names, also where the other one doesn't.
  const auto find_all = [&](const std::vector<uint32_t>& words, char letter, std::string (*own_name)(uint32_t)) {
    for (size_t i = 0; i < words.size(); ++i) {
      const std::string shared_name = fmt::format("{}{}{}", kSignatureStages[stage].prefix, letter, i);
      IShaderResourceVariable* variable = binding.GetVariableByName(kStageTypes[stage], shared_name.c_str());
      if (!variable) variable = binding.GetVariableByName(kStageTypes[stage], own_name(words[i]).c_str());
      // Added even when null, so that place i of the stage keeps belonging to word i.
      bindings.variables.push_back(variable);
      bindings.indices.push_back(variable ? variable->GetIndex() : kMissing);
    }
  };
  find_all(bindings.shader->texture_binding_words, 't', &TextureName);
  find_all(bindings.shader->sampler_binding_words, 's', &SamplerName);
  bindings.texture_slots = bindings.shader->used_texture_mask;
  // With 2 variables in the vertex stage and 5 in the pixel stage, views ends with 7 places and
  // the pixel stage starts at 2.
  entry.own_binding.views.resize(entry.own_binding.views.size() + bindings.variables.size());
}

RefPtr<IPipelineState> PipelineCache::CreateSpecializedPipeline(const PipelineKey& key, IShader* pixel_shader) {
  const CreationTimer timer(creation_time_);
  const std::string name = fmt::format("VeltRenderer specialized pipeline {}", specialized_pipelines_ + 1);
  GraphicsPipelineStateCreateInfo info;
  info.Name = name.c_str();
  // Only pipelines with the shared signature are specialized: bindings made for the generic
  // pipeline then fit the specialized one as well.
  if (!FillCreateInfo(info, key, pixel_shader, Kind::kDraw)) return nullptr;
  RefPtr<IPipelineState> pipeline = device_->CreateGraphicsPipelineState(info);
  if (pipeline) ++specialized_pipelines_;
  return pipeline;
}

bool PipelineCache::VariantReady(Variant& variant) {
  if (variant.ready || variant.failed || !variant.pipeline) return variant.ready;
  const PIPELINE_STATE_STATUS status = variant.pipeline->GetStatus();
  if (status == PIPELINE_STATE_STATUS_COMPILING) return false;
  if (status == PIPELINE_STATE_STATUS_READY) return variant.ready = true;
  variant.failed = true;
  // exchange gives the old value, so only the first failure in the cache gets through.
  if (!std::exchange(variant_failure_logged_, true)) {
    rex::log::Warn("[velt_renderer] {} failed to compile; its draws keep the generic pipeline (D146; not logged again)",
                   variant.pipeline->GetName());
  }
  return false;
}

// Tries the set of the last draw first, then the own binding or the cache, and makes a new set
// last. rewritten is true when views of the own binding changed, and null comes back when no new
// binding could be made.
PipelineCache::BindingSet* PipelineCache::GetBinding(Entry& entry, std::span<View* const> views, uint64_t frame,
                                                     bool& rewritten) {
  rewritten = false;
  const auto use = [&](BindingSet* set) {
    set->last_used_frame = frame;
    return entry.last_binding_set = set;
  };
  if (entry.last_binding_set && HasViews(*entry.last_binding_set, views)) return use(entry.last_binding_set);
  if (!entry.binding_cache) {
    rewritten = RewriteOwnBinding(entry, views);
    return use(&entry.own_binding);
  }
  // The hash is over addresses. Different lists may share one, so sets with the same hash are
  // still compared view by view.
  const uint64_t hash = XXH3_64bits(views.data(), views.size_bytes());
  const auto [first, last] = entry.binding_sets.equal_range(hash);
  for (auto found = first; found != last; ++found) {
    if (HasViews(*found->second, views)) return use(found->second.get());
  }
  std::unique_ptr<BindingSet> set = MakeBindingSet(entry, views);
  if (!set) return nullptr;
  ++binding_set_count_;
  ++new_binding_sets_;
  return use(entry.binding_sets.emplace(hash, std::move(set))->second.get());
}

// Fills the new binding at once, outside the record queue: no recorded draw can use it yet.
std::unique_ptr<PipelineCache::BindingSet> PipelineCache::MakeBindingSet(const Entry& entry,
                                                                         std::span<View* const> views) {
  auto set = std::make_unique<BindingSet>();
  set->binding = CreateBinding(entry);
  if (!set->binding) return nullptr;
  set->views.assign(views.begin(), views.end());
  set->textures = TexturesOf(views);
  size_t slot = 0;
  for (const Stage stage : {kVertex, kPixel}) {
    for (const uint32_t index : entry.stages[stage].indices) {
      View* view = slot < views.size() ? views[slot] : nullptr;
      // Counts on for missing variables too, and from the vertex stage into the pixel stage, to
      // stay in step with views. Slots past the end of views stay unset.
      ++slot;
      if (!view || index == kMissing) continue;
      if (IShaderResourceVariable* variable = set->binding->GetVariableByIndex(kStageTypes[stage], index)) {
        variable->Set(view);
        ++variable_writes_;
      }
    }
  }
  return set;
}

// In the order of the recorded draws: those before read the old views.
bool PipelineCache::RewriteOwnBinding(Entry& entry, std::span<View* const> views) {
  BindingSet& own = entry.own_binding;
  bool changed = false;
  size_t slot = 0;
  for (const StageBindings& stage : entry.stages) {
    for (IShaderResourceVariable* variable : stage.variables) {
      // Slots past the end of the list get null, so an empty list clears the binding.
      const RefPtr<View> view(slot < views.size() ? views[slot] : nullptr);
      RefPtr<View>& bound = own.views[slot++];
      if (!variable || bound == view) continue;
      bound = view;
      // The lambda holds its own reference, which keeps the view alive until the queue gets to it.
      queue_->Call([variable, view](IDeviceContext*) { variable->Set(view); });
      ++variable_writes_;
      changed = true;
    }
  }
  return changed;
}

uint32_t PipelineCache::DropIdleBindings(uint64_t frame, uint64_t age) {
  uint32_t dropped = 0;
  for (auto& [key, entry] : entries_) {
    if (!entry) continue;
    dropped += uint32_t(std::erase_if(entry->binding_sets, [&, entry = entry.get()](const auto& item) {
      // With an age of 60, a set last used in frame 100 stays through frame 159 and goes in frame
      // 160.
      if (item.second->last_used_frame + age > frame) return false;
      // Otherwise GetBinding would look into a set that has been destroyed.
      if (entry->last_binding_set == item.second.get()) entry->last_binding_set = nullptr;
      return true;
    }));
  }
  binding_set_count_ -= dropped;
  return dropped;
}

PipelineCache::Released PipelineCache::ReleaseTextures(uint64_t frame, uint64_t age) {
  Released released;
  released_textures_.clear();
  for (auto& [key, entry] : entries_) {
    if (!entry) continue;
    for (const auto& [hash, set] : entry->binding_sets) {
      // The same test as in DropIdleBindings, so what is noted here is what goes there.
      if (set->last_used_frame + age > frame) continue;
      NoteReleased(set->views);
    }
    BindingSet& own = entry->own_binding;
    if (entry->binding_cache || own.last_used_frame + age > frame) continue;
    NoteReleased(own.views);
    // False means that there was no view to clear, so the pipeline isn't counted.
    if (!RewriteOwnBinding(*entry, {})) continue;
    ++released.pipelines;
  }
  // Comes after the loop, which still reads the views of these sets.
  released.binding_sets = DropIdleBindings(frame, age);
  return released;
}

void PipelineCache::NoteReleased(std::span<const RefPtr<View>> views) {
  for (View* view : views) {
    ITexture* texture = TextureOf(view);
    // Several views may belong to one texture; the map keeps it once, so its size isn't counted
    // double.
    if (texture) released_textures_.try_emplace(texture, ReleasedTexture{texture, TextureMemorySize(texture)});
  }
}

PipelineCache::FreedTextures PipelineCache::CountFreedTextures() const {
  FreedTextures freed;
  for (const auto& [address, released] : released_textures_) {
    // Still valid means that something else holds the texture. A cleared own binding lets go only
    // when the queue has run its call, so a count made before that may come out lower.
    if (released.texture.IsValid()) continue;
    ++freed.count;
    freed.bytes += released.size;
  }
  return freed;
}

}  // namespace velt_renderer
