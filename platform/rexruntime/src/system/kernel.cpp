/*
 * Registers the one running kernel, starts the title's threads and hands a loaded title's data to
 * the parts that need it. The constructor publishes the object for kernel_state() and kernel(),
 * and the destructor withdraws it. In between, a guest function runs as the body of a thread from
 * GuestThreads.
 */
#include "system/kernel.h"

#include "formats/guest_path.h"

namespace rex::system {
namespace {

std::atomic<Kernel*> running_kernel = nullptr;

}  // namespace

KernelState* kernel_state() { return running_kernel; }
Kernel* kernel() { return running_kernel; }

Kernel::Kernel(Runtime& runtime, std::unique_ptr<memory::Memory> memory)
    : runtime_(runtime),
      memory_(std::move(memory)),
      xam_(new UserModule),
      threads_(*memory_),
      functions_(threads_, memory_->virtual_membase()) {
  running_kernel = this;
}

Kernel::~Kernel() {
  // The title ends while kernel() still answers, as its threads may ask for it until then.
  threads_.EndTitle();
  running_kernel = nullptr;
}

object_ref<UserModule> Kernel::GetKernelModule(std::string_view name) {
  return formats::ToLower(name) == "xam.xex" ? xam_ : nullptr;
}

object_ref<XThread> Kernel::CreateThread(uint32_t start, uint32_t argument, uint32_t stack_size,
                                         uint32_t hardware_thread, std::string_view name) {
  PPCFunc* function = runtime::ResolveIndirectFunction(start);
  uint8_t* base = memory_->virtual_membase();
  // The body runs after this call has returned, so it holds copies. Register r3 brings the
  // argument in and takes the exit code out, cut to 32 bits.
  return threads_.Create(GuestThreads::Kind::kTitle, name, stack_size, hardware_thread, [=](XThread& thread) {
    thread.context().r3.u64 = argument;
    function(thread.context(), base);
    return thread.context().r3.u32;
  });
}

void Kernel::SetTitle(const TitleImage& image, DataFolders folders) {
  folders_ = std::move(folders);
  entry_point_ = image.entry_point;
  content_.SetTitle(image.title_id, folders_);
  achievements_.SetTitle(image, folders_);
  title_id_ = image.title_id;
}

// No online service answers here, so nobody is ever invited.
void online::SessionService::SetInvitePrompt(InvitePrompt) {}

}  // namespace rex::system
