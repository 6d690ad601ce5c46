/*
 * Defines the runtime's interface without a console behind it, so that a program can be linked and
 * started, but no game can run. Setup and loading return 0xC0000002, and the getters for the
 * kernel, memory, graphics and input return null. Only the folders and the drawer are really kept.
 * It defines the same members of Runtime as runtime.cpp, so just one of the two can go into a
 * binary.
 */
#include "rex/memory.h"
#include "rex/runtime.h"
#include "rex/audio/audio_system.h"
#include "rex/input/input_system.h"

namespace rex {

namespace system {
struct XThread::ThreadState {
  PPCContext context{};
};
XThread::XThread(std::unique_ptr<ThreadState> state) : thread_state_(std::move(state)) {}
// Defaulted here and not in the class, since deleting the state needs its complete type.
XThread::~XThread() = default;
XThread* XThread::GetCurrentThread() { return nullptr; }
PPCContext& XThread::context() { return thread_state_->context; }
uint32_t XThread::thread_id() const { return 0; }
uint32_t XThread::Resume(uint32_t*) { return 0; }
KernelState* kernel_state() { return nullptr; }
void online::SessionService::SetInvitePrompt(InvitePrompt) {}
}  // namespace system

namespace runtime {
// There is no function to return for any address, so the process ends here and not in a call
// through a bad pointer.
PPCFunc* ResolveIndirectFunction(uint32_t) { std::abort(); }
MMIOHandler* MMIOHandler::global_handler() { return nullptr; }
}  // namespace runtime

// Holds what the getters below hand out by reference, which must live as long as the Runtime.
struct Runtime::State {
  std::filesystem::path game, user, update, cache, metadata;
  ui::ImGuiDrawer* drawer = nullptr;
};
Runtime::Runtime(std::filesystem::path g, std::filesystem::path u, std::filesystem::path up, std::filesystem::path c,
                 std::filesystem::path m)
    : state_(new State{g, u, up, c, m}) {}
Runtime::~Runtime() = default;
void Runtime::set_app_context(ui::WindowedAppContext*) {}
void Runtime::set_display_window(ui::Window*) {}
void Runtime::set_imgui_drawer(ui::ImGuiDrawer* drawer) { state_->drawer = drawer; }
// The image and the configuration are dropped; the systems in the configuration are never created.
Status Runtime::Setup(const PPCImageInfo&, RuntimeConfig) { return 0xC0000002; }
Status Runtime::Setup(RuntimeConfig) { return 0xC0000002; }
Status Runtime::LoadXexImage(std::string_view) { return 0xC0000002; }
system::object_ref<system::XThread> Runtime::PrepareModuleLaunch() { return nullptr; }
system::KernelState* Runtime::kernel_state() const { return nullptr; }
system::IGraphicsSystem* Runtime::graphics_system() const { return nullptr; }
input::InputSystem* Runtime::input_system() const { return nullptr; }
memory::Memory* Runtime::memory() const { return nullptr; }
ui::ImGuiDrawer* Runtime::imgui_drawer() const { return state_->drawer; }
const std::filesystem::path& Runtime::game_data_root() const { return state_->game; }
const std::filesystem::path& Runtime::user_data_root() const { return state_->user; }
const std::filesystem::path& Runtime::cache_root() const { return state_->cache; }
namespace kernel {
void InitializeKernel(Runtime*, system::KernelState*) {}
namespace crt {
// Reports failure without touching the memory pointer, which is null if it comes from
// Runtime::memory() here.
bool InitHeap(int32_t, memory::Memory*) { return false; }
}  // namespace crt
}  // namespace kernel
}  // namespace rex
