/*
 * Builds the emulated console around a translated game and brings the game to its first thread.
 * Setup creates guest memory, the kernel that takes it over, and the input and audio systems.
 * LoadXexImage then reads the title through the kernel's files, copies its sections into guest
 * memory and tells the kernel about it, after which PrepareModuleLaunch can create the main
 * thread. Setup must have succeeded before LoadXexImage, which uses the kernel without a test.
 * What these steps share lies in one State, whose order of members decides the order of the
 * shutdown.
 */
#include "rex/runtime.h"

#include <algorithm>

#include "rex/audio/audio_system.h"
#include "rex/flag.h"
#include "rex/input/input_system.h"
#include "rex/logging.h"
#include "system/kernel.h"
#include "system/status.h"

namespace rex {
namespace {

constexpr uint32_t kMainThreadStack = 0x100000;

}  // namespace

struct Runtime::State {
  std::filesystem::path game_data, user_data, update_data, cache, metadata;
  ui::WindowedAppContext* app_context = nullptr;
  ui::ImGuiDrawer* imgui_drawer = nullptr;
  std::optional<PPCImageInfo> image;  // none in one-shot runs
  std::unique_ptr<system::Kernel> kernel;
  // Their threads call into the game, so they end before the kernel.
  std::unique_ptr<input::InputSystem> input_system;
  std::unique_ptr<system::IGraphicsSystem> graphics_system;
  std::unique_ptr<audio::AudioSystem> audio_system;

  // This body runs before any member is destroyed, so the title ends while the kernel and the
  // three systems still exist. Without a successful memory allocation in Setup there is no kernel
  // to ask.
  ~State() {
    if (kernel) kernel->TerminateTitle();
  }
};

Runtime::Runtime(std::filesystem::path game_data, std::filesystem::path user_data, std::filesystem::path update_data,
                 std::filesystem::path cache, std::filesystem::path metadata)
    : state_(std::make_unique<State>()) {
  state_->game_data = std::move(game_data);
  state_->user_data = std::move(user_data);
  state_->update_data = std::move(update_data);
  state_->cache = std::move(cache);
  state_->metadata = std::move(metadata);
}
Runtime::~Runtime() = default;

void Runtime::set_app_context(ui::WindowedAppContext* context) { state_->app_context = context; }
void Runtime::set_display_window(ui::Window*) {}  // the input system gets it from the program
void Runtime::set_imgui_drawer(ui::ImGuiDrawer* drawer) { state_->imgui_drawer = drawer; }

Status Runtime::Setup(const PPCImageInfo& image, RuntimeConfig config) {
  // Stored before the other overload runs, which commits memory and sets functions only if it
  // finds an image here.
  state_->image = image;
  return Setup(std::move(config));
}

Status Runtime::Setup(RuntimeConfig config) {
  // First, since a failure must not destroy it: the window and the dialogs use it until they are gone.
  state_->graphics_system = std::move(config.graphics_system);
  std::unique_ptr<memory::Memory> memory = memory::Memory::Create();
  if (!memory) return system::kNoMemory;
  state_->kernel = std::make_unique<system::Kernel>(*this, std::move(memory));
  if (state_->image) {
    const PPCImageInfo& image = *state_->image;
    // One range covers the image and the slot region behind it. LoadSections later writes into the
    // image's part, so it has to be committed by then.
    if (!state_->kernel->memory()->Commit(image.image_base, image.image_size + runtime::SlotRegionSize(image))) {
      return system::kNoMemory;
    }
    if (!state_->kernel->functions().SetImage(image)) return system::kInvalidImage;
  }
  // The initializer may use the kernel's memory and functions, but finds no input or audio system
  // yet. Each of the three hooks may be empty; without its factory a system stays null, and so
  // does what its getter returns.
  if (config.kernel_initializer) config.kernel_initializer(this, state_->kernel.get());
  if (config.input_system_factory) state_->input_system = config.input_system_factory(config.one_shot);
  if (config.audio_system_factory) state_->audio_system = config.audio_system_factory(&state_->kernel->functions());
  return system::kSuccess;
}

Status Runtime::LoadXexImage(std::string_view guest_path) {
  Status status;
  const auto file = state_->kernel->files().Open(guest_path, system::Disposition::kOpen, false, &status);
  if (!file) return status;
  std::vector<uint8_t> bytes(file->size());
  // A short read counts as a failure, so the parser never sees a partly filled buffer.
  if (file->Read(0, bytes) != bytes.size()) return system::kUnsuccessful;
  std::string fault;
  const std::optional<system::TitleImage> image = system::ReadTitleImage(bytes, &fault);
  if (!image) {
    log::Error("{} can't be loaded: {}", guest_path, fault);
    return system::kInvalidImage;
  }
  // A run without an image skips the copying, but its title is still read and made known to the
  // kernel.
  if (state_->image && !LoadSections(*image)) {
    log::Error("{} can't be loaded: a section lies outside the image", guest_path);
    return system::kInvalidImage;
  }
  // The last entry names the title's folder with eight hexadecimal digits: 0x1A2B gives
  // "00001A2B".
  state_->kernel->SetTitle(
      *image, {state_->game_data, state_->user_data,
               FLAGS_profile_root_storage_().empty() ? std::filesystem::path() : to_path(FLAGS_profile_root_storage_()),
               fmt::format("{:08X}", image->title_id)});
  state_->kernel->GetKernelModule("xam.xex")->launch_path = guest_path;
  return system::kSuccess;
}

bool Runtime::LoadSections(const system::TitleImage& title) {
  const PPCImageInfo& image = *state_->image;
  for (const system::ImageSection& section : title.sections) {
    // Computed in 64 bits so that the sum below can't wrap. With a base of 0x82000000 and an image
    // size of 0x10000, a section at 0x8200F000 of size 0x2000 ends at offset 0x11000 and is
    // refused. An address below the base would wrap the offset, but the first test catches it.
    const uint64_t offset = uint64_t{section.address} - image.image_base;
    if (section.address < image.image_base || offset + section.size > image.image_size) return false;
    uint8_t* place = guest::At(memory()->virtual_membase(), section.address);
    // A section may have fewer bytes in the file than its size in memory; the rest must read as
    // zero.
    std::memset(place, 0, section.size);
    std::ranges::copy(section.bytes, place);
  }
  return true;
}

system::object_ref<system::XThread> Runtime::PrepareModuleLaunch() {
  // The entry point is 0 until a title has been set, so a call too early returns null instead of
  // starting a thread at address 0.
  const uint32_t entry_point = state_->kernel ? state_->kernel->entry_point() : 0;
  if (!entry_point) return nullptr;
  return state_->kernel->CreateThread(entry_point, 0, kMainThreadStack, 0, "Game main thread");
}

system::KernelState* Runtime::kernel_state() const { return state_->kernel.get(); }
system::IGraphicsSystem* Runtime::graphics_system() const { return state_->graphics_system.get(); }
input::InputSystem* Runtime::input_system() const { return state_->input_system.get(); }
audio::AudioSystem* Runtime::audio_system() const { return state_->audio_system.get(); }
// Setup moves the memory into the kernel, so it is reached through that.
memory::Memory* Runtime::memory() const { return state_->kernel ? state_->kernel->memory() : nullptr; }
ui::ImGuiDrawer* Runtime::imgui_drawer() const { return state_->imgui_drawer; }
const std::filesystem::path& Runtime::game_data_root() const { return state_->game_data; }
const std::filesystem::path& Runtime::user_data_root() const { return state_->user_data; }
const std::filesystem::path& Runtime::cache_root() const { return state_->cache; }

namespace kernel {

void InitializeKernel(Runtime* runtime, system::KernelState*) {
  for (const char* root : {"game", "d"}) {
    // Both roots lead to the same folder. They are mounted in the global kernel, not in the one
    // passed in, so that must be set already.
    system::kernel()->files().Mount(root, system::OpenFolder(runtime->game_data_root()));
  }
}

bool crt::InitHeap(int32_t size_in_mebibytes, memory::Memory* memory) {
  // The limits are tested before the cast and the shift: a negative size can't turn into a huge
  // one, and 1023 MiB, the largest accepted, is 0x3FF00000 bytes and fits 32 bits.
  return size_in_mebibytes > 0 && size_in_mebibytes < 1024 &&
         memory->AllocateVirtual(static_cast<uint32_t>(size_in_mebibytes) << 20, 0x10000) != 0;
}

}  // namespace kernel

}  // namespace rex
