/*
 * Analyses shaders on the caller's thread, and translates and compiles them on worker threads. A
 * request looks up a HostShader, creates and queues it the first time, and reports its state; a
 * worker fills it in and publishes it through the atomic state. The motion and specialized
 * variants are built from a finished translation, so they can be requested only once that is
 * ready. The maps belong to the calling thread, while workers reach their targets through pointers
 * carried in the jobs.
 */
#include "velt_renderer/pipelines/shader_cache.h"

#define XXH_INLINE_ALL
#include <fmt/format.h>
#include <xxhash.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <exception>
#include <utility>

#include "rex/logging.h"
#include "rex/thread.h"
#include "velt_renderer/device/device.h"
#include "velt_renderer/device/elapsed_time.h"
#include "velt_renderer/flags.h"
#include "velt_renderer/pipelines/motion_outputs.h"
#include "velt_renderer/pipelines/resource_signature.h"
#include "velt_renderer/pipelines/spirv_names.h"

namespace velt_renderer {
namespace {

using namespace Diligent;
using rex::graphics::ShaderType;
using rex::graphics::SpirvShaderTranslator;

// Both the search for specializable words and the specialization itself find the block by this
// name.
constexpr std::string_view kSystemConstants = "xe_uniform_system_constants";

using Clock = std::chrono::steady_clock;

const char* KindName(ShaderType type) { return type == ShaderType::kPixel ? "pixel" : "vertex"; }

// Copies, because a vector of bytes isn't an array of words. Bytes beyond the last whole word are
// dropped.
std::vector<uint32_t> WordsOf(const ShaderCache::Translation& translation) {
  const std::vector<uint8_t>& bytes = translation.translated_binary;
  std::vector<uint32_t> words(bytes.size() / sizeof(uint32_t));
  std::memcpy(words.data(), bytes.data(), words.size() * sizeof(uint32_t));
  return words;
}

std::string NameOf(const char* kind, const ShaderCache::Translation& translation) {
  return fmt::format("{} {} mod {}", kind, translation.shader.ucode_hash, translation.modification);
}

SpirvShaderTranslator::DeviceCaps CapsOf(IRenderDevice* device) {
  SpirvShaderTranslator::DeviceCaps caps(false);
  const Version version = device->GetDeviceInfo().APIVersion;
  // Device API 1.2 and later get SPIR-V 1.5, 1.1 gets 1.3, and 1.0 keeps the default of the caps.
  if (version.Major > 1 || version.Minor >= 2) {
    caps.spirv_version = 0x10500;
  } else if (version.Minor == 1) {
    caps.spirv_version = 0x10300;
  }
  caps.max_storage_buffer_range = 0xFFFFFFFF;
  caps.full_draw_index_uint32 = true;
  caps.image_view_format_swizzle = false;
  caps.sample_rate_shading = Device::SampleRateShadingSupported(device);
  return caps;
}

}  // namespace

// The block's flags, its bits of scaled textures, and the textures' signs and swizzles.
const std::array<SpecializationRange, 4> ShaderCache::kSpecializationRanges{
    {{0, 4}, {172, 176}, {176, 208}, {208, 272}}};

ShaderCache::~ShaderCache() {
  {
    std::lock_guard lock(jobs_mutex_);
    // Set under the mutex, so that a worker between testing its condition and falling asleep can't
    // miss the wake-up.
    stop_ = true;
  }
  has_job_.notify_all();
  for (std::thread& thread : threads_) thread.join();
}

bool ShaderCache::Initialize(IRenderDevice* device, float scale_x, float scale_y, bool scale_in_constants,
                             uint32_t thread_count) {
  device_ = device;
  scale_x_ = scale_x;
  scale_y_ = scale_y;
  scale_in_constants_ = scale_in_constants;
  caps_ = CapsOf(device);
  rex::log::Info("[velt_renderer] sample rate shading {}: alpha to coverage on 1x targets {}",
                 caps_.sample_rate_shading ? "on" : "off",
                 caps_.sample_rate_shading ? "dithers in 2x2 as on the console (D138)" : "is off");
  translator_ = MakeTranslator();
  // Specialized shaders are made only together with the shared signature.
  specialize_ = flags::specialize && flags::resource_signature;
  rex::log::Info(
      "[velt_renderer] pixel shaders specialized to each draw's texture signs, swizzles and flags (D146): {}",
      specialize_ ? "on" : "off");
  // A count of 0 from the system means unknown and gives one thread, as do 1 to 3; from 4 on there
  // are two.
  if (thread_count == 0) thread_count = std::thread::hardware_concurrency() < 4 ? 1 : 2;
  // Started last: the workers read the device, caps, scale and flags without a lock, so these must
  // not change from here on.
  for (uint32_t i = 0; i < thread_count; ++i) threads_.emplace_back([this] { RunJobs(); });
  return true;
}

std::unique_ptr<SpirvShaderTranslator> ShaderCache::MakeTranslator() const {
  auto translator = std::make_unique<SpirvShaderTranslator>(caps_);
  translator->resolution_scale_in_constants = scale_in_constants_;
  if (!scale_in_constants_) {
    // A scale below 1 is raised to it: 0.5 gives 1.
    translator->static_resolution_scale_x = std::max(scale_x_, 1.0f);
    translator->static_resolution_scale_y = std::max(scale_y_, 1.0f);
  }
  return translator;
}

ShaderCache::Shader* ShaderCache::GetByMicrocode(ShaderType kind, const uint32_t* ucode, uint32_t word_count,
                                                 bool* failed) {
  return Get(kind, ucode, word_count, XXH3_64bits(ucode, word_count * sizeof(uint32_t)), failed);
}

ShaderCache::Shader* ShaderCache::Get(ShaderType kind, const uint32_t* ucode, uint32_t word_count, uint64_t hash,
                                      bool* failed) {
  if (failed) *failed = false;
  // The null entry made here stays if the analysis fails. Later calls then return null at once,
  // with `failed` false, so a bad shader is analysed and logged once.
  const auto [entry, is_new] = shaders_.try_emplace({hash, kind});
  if (!is_new) return entry->second.get();
  const Clock::time_point start = Clock::now();
  auto shader = std::make_unique<Shader>(kind, hash, ucode, word_count, true);
  std::string reason;
  bool analyzed = false;
  try {
    analyzed = shader->AnalyzeUcode(listing_, reason);
  } catch (const std::exception& exception) {
    reason = exception.what();
  }
  // The buffer is shared by all analyses and is emptied after a throw too. It has no lock, which
  // is one reason why only one thread at a time may call this.
  listing_.Reset();
  const double ms = MillisecondsSince(start);
  {
    std::lock_guard lock(stats_mutex_);
    ++stats_.analyses;
    stats_.analysis_time += ms;
    stats_.longest_analysis = std::max(stats_.longest_analysis, ms);
  }
  if (!analyzed) {
    rex::log::Error("[velt_renderer] {} shader {:016X} ({} dwords): analysis failed: {}", KindName(kind), hash,
                    word_count, reason);
    if (failed) *failed = true;
    return nullptr;
  }
  // Recorded only after a successful analysis, so the file gets no shader known to be of no use.
  if (storage_) storage_->AppendShader(uint8_t(kind), hash, ucode, word_count);
  entry->second = std::move(shader);
  return entry->second.get();
}

ShaderCache::Shader* ShaderCache::Find(ShaderType kind, uint64_t hash) const {
  const auto found = shaders_.find({hash, kind});
  return found != shaders_.end() ? found->second.get() : nullptr;
}

IShader* ShaderCache::Report(const HostShader& shader, bool& pending) {
  // Acquire pairs with the workers' release store: whoever sees kReady also sees the shader and
  // its words, which are plain fields.
  const int32_t state = shader.state.load(std::memory_order_acquire);
  pending = state == kPending;
  return state == kReady ? shader.shader.Get() : nullptr;
}

IShader* ShaderCache::RequestTranslation(Shader& shader, uint64_t modification, bool& pending) {
  Translation* translation = shader.TranslationFor(modification);
  // The map owns the HostShader through a pointer, so its address, which the job keeps, stays
  // valid when the map grows.
  std::unique_ptr<HostShader>& target = translations_[translation];
  if (!target) {
    target = std::make_unique<HostShader>();
    if (storage_) storage_->AppendTranslation(uint8_t(shader.type), shader.ucode_hash, modification);
    Enqueue({JobKind::kTranslate, translation, target.get()});
  }
  return Report(*target, pending);
}

// Sets `translation` even when it returns null. It starts nothing: only RequestTranslation queues
// a translation.
ShaderCache::HostShader* ShaderCache::FindReady(Shader& shader, uint64_t modification, Translation*& translation) {
  translation = shader.TranslationFor(modification);
  const auto found = translations_.find(translation);
  const bool ready = found != translations_.end() && found->second->state.load(std::memory_order_acquire) == kReady;
  return ready ? found->second.get() : nullptr;
}

IShader* ShaderCache::RequestMotionShader(Shader& shader, uint64_t modification, bool& pending) {
  // Stays false when the translation isn't ready, so null without `pending` may mean "not yet"
  // here as well as "failed".
  pending = false;
  Translation* translation;
  if (!FindReady(shader, modification, translation)) return nullptr;
  std::unique_ptr<HostShader>& target = motion_shaders_[translation];
  if (!target) {
    target = std::make_unique<HostShader>();
    Enqueue({JobKind::kMotion, translation, target.get()});
  }
  return Report(*target, pending);
}

const std::vector<uint32_t>* ShaderCache::SpecializableWords(Shader& shader, uint64_t modification) {
  Translation* translation;
  const HostShader* generic = FindReady(shader, modification, translation);
  // The list may be empty, as for a vertex shader or with specialization off. The pointer stays
  // valid as long as the cache, and the words don't change once the shader is ready.
  return generic ? &generic->specializable_words : nullptr;
}

IShader* ShaderCache::RequestSpecialized(Shader& shader, uint64_t modification, uint64_t key, const uint32_t* values,
                                         bool& pending) {
  pending = false;
  Translation* translation;
  const HostShader* generic = FindReady(shader, modification, translation);
  if (!generic || generic->specializable_words.empty()) return nullptr;
  // Only the key is compared. If two sets of values came with one key, the second would get the
  // shader made for the first.
  std::unique_ptr<HostShader>& target = specialized_[translation][key];
  if (!target) {
    target = std::make_unique<HostShader>();
    Enqueue({JobKind::kSpecialize, translation, target.get(), generic,
             std::vector<uint32_t>(values, values + generic->specializable_words.size()), key});
    ++specialized_count_;
  }
  return Report(*target, pending);
}

void ShaderCache::Enqueue(Job job) {
  {
    std::lock_guard lock(jobs_mutex_);
    jobs_.push_back(std::move(job));
  }
  // Notified after the unlocking, so the woken worker doesn't run into a mutex that is still held.
  has_job_.notify_one();
}

void ShaderCache::RunJobs() {
  rex::thread::set_current_thread_name("VeltRenderer shaders");
  // Each worker has a translator of its own, so translations can run side by side without a lock.
  const std::unique_ptr<SpirvShaderTranslator> translator = MakeTranslator();
  for (;;) {
    std::unique_lock lock(jobs_mutex_);
    has_job_.wait(lock, [this] { return stop_ || !jobs_.empty(); });
    // Tested before the queue, so jobs still waiting at shutdown are dropped.
    if (stop_) return;
    const Job job = std::move(jobs_.front());
    jobs_.pop_front();
    // Unlocked before the job runs; otherwise the other workers and the requesting thread would
    // wait for it.
    lock.unlock();

    {
      std::lock_guard stats_lock(stats_mutex_);
      ++stats_.jobs;  // first: who sees the shader finds it counted
    }
    const Clock::time_point start = Clock::now();
    Run(job, *translator);
    const double ms = MillisecondsSince(start);
    std::lock_guard stats_lock(stats_mutex_);
    stats_.job_time += ms;
    stats_.longest_job = std::max(stats_.longest_job, ms);
  }
}

void ShaderCache::Run(const Job& job, SpirvShaderTranslator& translator) {
  switch (job.kind) {
    case JobKind::kTranslate:
      return Translate(job, translator);
    case JobKind::kMotion:
      return MakeMotionShader(job);
    case JobKind::kSpecialize:
      return MakeSpecializedShader(job);
  }
}

// The textures and samplers get the names of the signature that all pipelines share, where they fit it.
std::vector<uint32_t> ShaderCache::PrepareModule(const Translation& translation) const {
  std::vector<uint32_t> module = NameSpirvResources(WordsOf(translation), {});
  if (flags::resource_signature) {
    // The comparison is the index: 0 for vertex, 1 for pixel. The table must keep that order.
    const SignatureStage& stage = kSignatureStages[translation.shader.type == ShaderType::kPixel];
    PrefixSpirvResources(module, stage.descriptor_set, stage.prefix, stage.texture_count, stage.sampler_count);
  }
  return module;
}

void ShaderCache::Translate(const Job& job, SpirvShaderTranslator& translator) {
  const rex::graphics::Shader& shader = job.translation->shader;
  bool translated = false;
  try {
    translated = translator.TranslateAnalyzedShader(*job.translation);
  } catch (const std::exception& exception) {
    rex::log::Error("[velt_renderer] translation threw: {}", exception.what());
  }
  if (!translated) {
    rex::log::Error("[velt_renderer] {} shader {:016X} (modification {:016X}): translation failed",
                    KindName(shader.type), shader.ucode_hash, job.translation->modification);
    // Without this, the shader would be reported as pending for ever.
    job.target->state.store(kFailed, std::memory_order_release);
    return;
  }
  const std::vector<uint32_t> module = PrepareModule(*job.translation);
  const bool is_pixel = shader.type == ShaderType::kPixel;
  if (is_pixel && specialize_) {
    // Must come before CreateShader, whose store of the state publishes the list to the other
    // threads. The words are searched in the module from PrepareModule, which
    // MakeSpecializedShader starts from too.
    job.target->specializable_words = FindSpecializableWords(module, kSystemConstants, kSpecializationRanges);
  }
  CreateShader(job, module, NameOf(is_pixel ? "PS" : "VS", *job.translation));
}

void ShaderCache::MakeMotionShader(const Job& job) {
  constexpr uint32_t kPreviousLocation = 30, kCurrentLocation = 31;
  // Starts again from the translated binary, which the translation still holds. The two locations
  // are those of the added outputs; an empty module means that they couldn't be added.
  const std::vector<uint32_t> module = AddMotionOutputs(WordsOf(*job.translation), kPreviousLocation, kCurrentLocation);
  if (module.empty()) {
    rex::log::Debug("[velt_renderer] VS {:016X} (modification {:016X}): no motion vertex shader",
                    job.translation->shader.ucode_hash, job.translation->modification);
    job.target->state.store(kFailed, std::memory_order_release);
    return;
  }
  CreateShader(job, NameSpirvResources(module, {}), NameOf("Motion VS", *job.translation));
}

void ShaderCache::MakeSpecializedShader(const Job& job) {
  // The job's values belong to the generic shader's words by position: values[0] is for
  // specializable_words[0], and so on.
  const std::vector<uint32_t> module =
      SpecializeSystemConstants(PrepareModule(*job.translation), kSystemConstants, kSpecializationRanges,
                                job.generic->specializable_words, job.values);
  const std::string name = fmt::format("{} specialized {}", NameOf("PS", *job.translation), job.key);
  if (module.empty()) {
    rex::log::Warn("[velt_renderer] {}: could not be specialized (D146)", name);
    job.target->state.store(kFailed, std::memory_order_release);
    return;
  }
  CreateShader(job, module, name);
}

void ShaderCache::CreateShader(const Job& job, const std::vector<uint32_t>& module, const std::string& name) {
  ShaderCreateInfo info;
  info.ByteCode = module.data();
  info.ByteCodeSize = module.size() * sizeof(uint32_t);
  info.Desc.Name = name.c_str();
  info.Desc.ShaderType = job.translation->shader.type == ShaderType::kPixel ? SHADER_TYPE_PIXEL : SHADER_TYPE_VERTEX;
  job.target->shader = device_->CreateShader(info);
  if (!job.target->shader) {
    rex::log::Error("[velt_renderer] {}: DiligentCore did not accept the SPIR-V ({} bytes)", name, info.ByteCodeSize);
  }
  // The last write to the target: from here on the requesting thread may read it.
  job.target->state.store(job.target->shader ? kReady : kFailed, std::memory_order_release);
}

ShaderCache::Stats ShaderCache::TakeStats() {
  std::lock_guard lock(stats_mutex_);
  // Hands out the numbers and clears them, so each call covers the time since the one before, the
  // longest times included. A job still running may be counted already without its time.
  return std::exchange(stats_, {});
}

}  // namespace velt_renderer
