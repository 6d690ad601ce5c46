// Turns the game's shaders into the host's, on threads of its own.
//
// One thread at a time asks; nobody waits: while a shader is being made there is none, and the caller decides what that
// means for its draw. Nothing is forgotten or tried again.
#pragma once

#include <array>
#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <thread>
#include <unordered_map>
#include <vector>

#include "graphics/microcode/spirv_shader.h"
#include "graphics/spirv/spirv_shader_translator.h"
#include "graphics_kit/render_device.h"
#include "velt_renderer/pipelines/pipeline_storage.h"
#include "velt_renderer/pipelines/specialization.h"

namespace velt_renderer {

class ShaderCache {
 public:
  using Shader = rex::graphics::SpirvShader;
  using Translation = rex::graphics::Shader::Translation;

  struct Stats {  // in ms
    uint32_t analyses = 0;
    double analysis_time = 0, longest_analysis = 0;
    uint32_t jobs = 0;
    double job_time = 0, longest_job = 0;
  };

  // The words of the system constants whose values a pixel shader can be made for.
  static const std::array<SpecializationRange, 4> kSpecializationRanges;

  ~ShaderCache();  // waits for the jobs that run; the others are dropped
  // Without threads asked for, one or two. With the scale in the constants, the shaders don't depend on it.
  bool Initialize(Diligent::IRenderDevice* device, float scale_x, float scale_y, bool scale_in_constants,
                  uint32_t thread_count);
  // What is met from now on is recorded there; null: nowhere.
  void SetStorage(PipelineStorage* storage) { storage_ = storage; }

  // The analysed shader; null when it can't be used. `failed` is set by the call that finds that out. The microcode is
  // in the guest's byte order, and the hash its XXH3.
  Shader* Get(rex::graphics::ShaderType kind, const uint32_t* ucode, uint32_t word_count, uint64_t hash,
              bool* failed = nullptr);
  Shader* GetByMicrocode(rex::graphics::ShaderType kind, const uint32_t* ucode, uint32_t word_count,
                         bool* failed = nullptr);
  Shader* Find(rex::graphics::ShaderType kind, uint64_t hash) const;  // makes none

  // Null while `pending`, and when it can't be made.
  Diligent::IShader* RequestTranslation(Shader& shader, uint64_t modification, bool& pending);
  // The shader that also writes how far its vertices have moved.
  Diligent::IShader* RequestMotionShader(Shader& shader, uint64_t modification, bool& pending);
  // The words whose values RequestSpecialized takes, in their order; null while the translation isn't there.
  const std::vector<uint32_t>* SpecializableWords(Shader& shader, uint64_t modification);
  // The pixel shader for these values, which the key stands for.
  Diligent::IShader* RequestSpecialized(Shader& shader, uint64_t modification, uint64_t key, const uint32_t* values,
                                        bool& pending);

  Stats TakeStats();                                                           // any thread
  rex::graphics::SpirvShaderTranslator& translator() { return *translator_; }  // for the default modifications
  bool specialization_enabled() const { return specialize_; }
  size_t shader_count() const { return shaders_.size(); }
  uint64_t specialized_count() const { return specialized_count_; }

 private:
  enum State : int32_t { kPending, kReady, kFailed };
  struct HostShader {
    std::atomic<int32_t> state{kPending};  // written last
    Diligent::RefPtr<Diligent::IShader> shader;
    std::vector<uint32_t> specializable_words;
  };
  enum class JobKind : uint8_t { kTranslate, kMotion, kSpecialize };
  struct Job {
    JobKind kind;
    Translation* translation;
    HostShader* target;
    const HostShader* generic = nullptr;
    std::vector<uint32_t> values;
    uint64_t key = 0;
  };
  using HostShaders = std::unordered_map<const Translation*, std::unique_ptr<HostShader>>;

  std::unique_ptr<rex::graphics::SpirvShaderTranslator> MakeTranslator() const;
  HostShader* FindReady(Shader& shader, uint64_t modification, Translation*& translation);
  void Enqueue(Job job);
  void RunJobs();
  void Run(const Job& job, rex::graphics::SpirvShaderTranslator& translator);
  void Translate(const Job& job, rex::graphics::SpirvShaderTranslator& translator);
  void MakeMotionShader(const Job& job);
  void MakeSpecializedShader(const Job& job);
  std::vector<uint32_t> PrepareModule(const Translation& translation) const;
  void CreateShader(const Job& job, const std::vector<uint32_t>& module, const std::string& name);
  static Diligent::IShader* Report(const HostShader& shader, bool& pending);

  Diligent::RefPtr<Diligent::IRenderDevice> device_;
  rex::graphics::SpirvShaderTranslator::DeviceCaps caps_;
  float scale_x_ = 1, scale_y_ = 1;
  bool scale_in_constants_ = true;
  bool specialize_ = false;
  PipelineStorage* storage_ = nullptr;
  std::unique_ptr<rex::graphics::SpirvShaderTranslator> translator_;
  rex::string::StringBuffer listing_;
  std::map<std::pair<uint64_t, rex::graphics::ShaderType>, std::unique_ptr<Shader>> shaders_;  // null: of no use
  HostShaders translations_;
  HostShaders motion_shaders_;
  std::unordered_map<const Translation*, std::unordered_map<uint64_t, std::unique_ptr<HostShader>>> specialized_;
  uint64_t specialized_count_ = 0;

  std::mutex stats_mutex_;  // guards stats_
  Stats stats_;

  std::mutex jobs_mutex_;  // guards jobs_ and stop_
  std::condition_variable has_job_;
  std::deque<Job> jobs_;
  bool stop_ = false;
  std::vector<std::thread> threads_;
};

}  // namespace velt_renderer
