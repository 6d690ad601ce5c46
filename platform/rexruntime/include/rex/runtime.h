// The runtime: loads the translated game and runs its threads.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>

#include "rex/ppc_context.h"
#include "rex/system/graphics_system.h"
#include "rex/system/image_format.h"
#include "rex/system/kernel_state.h"

namespace rex::audio {
class AudioSystem;
}
namespace rex::input {
class InputSystem;
}
namespace rex::ui {
class ImGuiDrawer;
class Window;
class WindowedAppContext;
}  // namespace rex::ui

namespace rex {

using Status = uint32_t;
constexpr bool Failed(Status status) { return status >= 0x40000000u; }

class Runtime;

namespace runtime {
// Runs functions of the translated game for the systems that call back into it (sound, the GPU's interrupts).
class FunctionDispatcher {
 public:
  virtual ~FunctionDispatcher() = default;
  // A guest thread that runs host code, suspended. Its owner makes `body` return and waits for the thread's end.
  virtual system::object_ref<system::XThread> CreateHostThread(std::string_view name, std::function<void()> body) = 0;
  // Calls a guest function with r3, r4... on the calling thread, which must be a guest thread, and gives its r3. When
  // the title is terminated meanwhile, the call doesn't return: the thread's stack is unwound.
  virtual uint64_t Call(uint32_t guest_function, std::initializer_list<uint64_t> arguments) = 0;
};

// Never null: a call of what is no function ends the program, with a log line.
PPCFunc* ResolveIndirectFunction(uint32_t guest_address);

// The console's device registers, at guest 0x7F000000 to 0x7FFFFFFF.
class MMIOHandler {
 public:
  static MMIOHandler* global_handler();
  virtual ~MMIOHandler() = default;
  virtual bool CheckLoad(uint32_t address, uint32_t* value) = 0;  // in guest byte order
  virtual bool CheckStore(uint32_t address, uint32_t value) = 0;
};
}  // namespace runtime

struct RuntimeConfig {
  std::unique_ptr<system::IGraphicsSystem> graphics_system;
  std::string gpu_plugin_name;
  std::function<std::unique_ptr<audio::AudioSystem>(runtime::FunctionDispatcher*)> audio_system_factory;
  std::function<std::unique_ptr<input::InputSystem>(bool)> input_system_factory;
  std::function<void(Runtime*, system::KernelState*)> kernel_initializer;
  bool one_shot = false;  // does one job without running the game
};

class Runtime {
 public:
  Runtime(std::filesystem::path game_data, std::filesystem::path user_data, std::filesystem::path update_data,
          std::filesystem::path cache, std::filesystem::path metadata);
  ~Runtime();
  Runtime(const Runtime&) = delete;
  Runtime& operator=(const Runtime&) = delete;

  void set_app_context(ui::WindowedAppContext* context);
  void set_display_window(ui::Window* window);     // null takes it back; nothing here draws into it
  void set_imgui_drawer(ui::ImGuiDrawer* drawer);  // null takes it back

  Status Setup(const PPCImageInfo& image, RuntimeConfig config);
  Status Setup(RuntimeConfig config);  // without a translated image, for one-shot runs
  Status LoadXexImage(std::string_view guest_path);
  system::object_ref<system::XThread> PrepareModuleLaunch();  // the suspended main thread; null on failure

  system::KernelState* kernel_state() const;
  system::IGraphicsSystem* graphics_system() const;
  input::InputSystem* input_system() const;
  audio::AudioSystem* audio_system() const;
  memory::Memory* memory() const;
  ui::ImGuiDrawer* imgui_drawer() const;
  const std::filesystem::path& game_data_root() const;
  const std::filesystem::path& user_data_root() const;
  const std::filesystem::path& cache_root() const;

 private:
  bool LoadSections(const system::TitleImage& title);
  struct State;
  std::unique_ptr<State> state_;
};

namespace kernel {
void InitializeKernel(Runtime* runtime, system::KernelState* kernel_state);
namespace crt {
bool InitHeap(int32_t size_in_mebibytes, memory::Memory* memory);
}
}  // namespace kernel

}  // namespace rex
