// The kernel state behind the public interface, with what the kernel functions need.
#pragma once

#include <atomic>

#include "rex/runtime.h"
#include "system/achievements.h"
#include "system/content.h"
#include "system/functions.h"
#include "system/guest_files.h"
#include "system/guest_threads.h"
#include "system/handles.h"

namespace rex::system {

// Owns the parts of the kernel and offers them both through the public interface and, more fully,
// to the system code. The accessors give references and plain pointers into this object, so none
// of them may be used after it is gone.
class Kernel final : public KernelState {
 public:
  Kernel(Runtime& runtime, std::unique_ptr<memory::Memory> memory);
  ~Kernel() override;

  memory::Memory* memory() override { return memory_.get(); }
  uint32_t title_id() override { return title_id_; }
  void TerminateTitle() override {
    // The title is ended first: what it reached between the two calls would otherwise be missing
    // from what is stored.
    threads_.EndTitle();
    achievements_.StoreReached();
  }
  AchievementManager* achievement_manager() override { return &achievements_; }
  ContentManager* content_manager() override { return &content_; }
  object_ref<UserModule> GetKernelModule(std::string_view name) override;
  object_ref<XThread> CreateThread(uint32_t start, uint32_t argument, uint32_t stack_size, uint32_t hardware_thread,
                                   std::string_view name) override;
  runtime::FunctionDispatcher* function_dispatcher() override { return &functions_; }
  ui::ImGuiDrawer* imgui_drawer() override { return runtime_.imgui_drawer(); }

  void SetTitle(const TitleImage& image, DataFolders folders);

  Runtime& runtime() { return runtime_; }
  runtime::Functions& functions() { return functions_; }
  GuestFiles& files() { return files_; }
  Handles& handles() { return handles_; }
  ContentStore& content() { return content_; }
  const DataFolders& folders() const { return folders_; }
  uint32_t entry_point() const { return entry_point_; }

 private:
  Runtime& runtime_;
  // Declared before threads_ and functions_, which are built from it and must be destroyed before
  // it.
  std::unique_ptr<memory::Memory> memory_;
  GuestFiles files_;
  Handles handles_;
  Achievements achievements_;
  ContentStore content_;
  DataFolders folders_;
  object_ref<UserModule> xam_;
  // SetTitle writes this last, after the folders, the content and the achievements; it is 0 until
  // then.
  std::atomic<uint32_t> title_id_ = 0;
  uint32_t entry_point_ = 0;
  // Declared after the files, handles and achievements, so it is destroyed before them: its
  // destructor waits for every thread while they still exist.
  GuestThreads threads_;
  runtime::Functions functions_;
};

// The same object as kernel_state() gives, but with the accessors that the public interface lacks.
Kernel* kernel();  // the running one; null without a runtime

}  // namespace rex::system
