// The console's kernel as the program sees it: objects, threads, the running title, its achievements and content.
#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "rex/memory.h"
#include "rex/ppc_context.h"

namespace rex::runtime {
class FunctionDispatcher;
}
namespace rex::ui {
class ImGuiDrawer;
}

namespace rex::system {

// Ends a guest thread: thrown by what the game calls, caught where the thread began. Host functions that the game calls
// must let it pass, and must hold their locks by objects.
struct GuestThreadExit {
  uint32_t code = 0;
};

// A kernel object, alive as long as somebody holds a reference.
class XObject {
 public:
  enum class Reset { kByHand, kByWaiting };  // whether the end of one wait takes the signal back

  void Retain();
  void Release();
  // Until the object is signalled; false when the time limit passed first. The numbers are the console's wait reason,
  // processor mode and alertable flag. On a guest thread the end of the title ends the wait and the thread.
  bool Wait(uint32_t reason, uint32_t mode, uint32_t alertable,
            std::optional<std::chrono::milliseconds> time_limit = std::nullopt);
  bool SetSignalled(bool signalled);  // gives what it was before

 protected:
  explicit XObject(Reset reset = Reset::kByHand, bool signalled = false);
  virtual ~XObject();

 private:
  struct State;
  std::unique_ptr<State> state_;
};

template <typename T>
class object_ref {
 public:
  object_ref() = default;
  object_ref(std::nullptr_t) {}
  explicit object_ref(T* taken) : object_(taken) {}  // takes over one reference
  object_ref(const object_ref& other) : object_(other.object_) {
    if (object_) object_->Retain();
  }
  template <typename Derived>
  requires std::is_convertible_v<Derived*, T*> object_ref(const object_ref<Derived>& other) : object_(other.get()) {
    if (object_) object_->Retain();
  }
  object_ref(object_ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  object_ref& operator=(object_ref other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }
  ~object_ref() {
    if (object_) object_->Release();
  }
  T* get() const { return object_; }
  T* operator->() const { return object_; }
  explicit operator bool() const { return object_ != nullptr; }

 private:
  T* object_ = nullptr;
};

// A guest thread: a host thread with a guest context, a guest stack and one of the console's six hardware threads.
class XThread : public XObject {
 public:
  static XThread* GetCurrentThread();  // null on a host thread
  // Host code that keeps the game waiting calls this now and then, holding no lock: once the title ends, it throws
  // GuestThreadExit on the title's threads.
  static void ExitIfTitleEnds();

  PPCContext& context();
  uint32_t thread_id() const;
  uint32_t Resume(uint32_t* previous_suspend_count = nullptr);

 protected:
  friend class GuestThreads;
  struct ThreadState;
  explicit XThread(std::unique_ptr<ThreadState> state);
  ~XThread() override;
  std::unique_ptr<ThreadState> thread_state_;
};

// A system module of the console, such as "xam.xex".
class UserModule : public XObject {
 public:
  std::string launch_path;
  uint32_t launch_flags = 0;
  std::vector<uint8_t> launch_data;
};

struct Achievement {
  uint32_t id = 0;
  uint32_t gamerscore = 0;
  uint32_t flags = 0;  // 8: shown while it is locked
  std::string label;   // in the player's language
  std::string description;
  std::string unachieved_description;
  std::filesystem::path icon;
  bool unlocked = false;
  int64_t unlock_time = 0;  // FILETIME; 0: not known
};

class AchievementManager {
 public:
  using NotificationCallback = std::function<void(const Achievement& unlocked)>;

  virtual ~AchievementManager() = default;
  virtual std::vector<Achievement> GetTitleAchievements() = 0;
  virtual bool Unlock(uint32_t id) = 0;  // false: unknown, unlocked before, or not stored yet
  virtual uint64_t RegisterNotificationCallback(NotificationCallback callback) = 0;  // never 0; called on any thread
  virtual void UnregisterCallback(uint64_t handle) = 0;                              // waits for a running call
};

class ContentManager {
 public:
  virtual ~ContentManager() = default;
  // Extracts a content package (CON, LIVE, PIRS) as the title's downloadable content. 0: installed.
  virtual uint32_t InstallContent(const std::filesystem::path& package) = 0;
};

class KernelState {
 public:
  virtual ~KernelState() = default;
  virtual memory::Memory* memory() = 0;  // may be null
  virtual uint32_t title_id() = 0;       // 0: no title is loaded
  virtual void TerminateTitle() = 0;     // ends the guest threads where they stand
  virtual AchievementManager* achievement_manager() = 0;
  virtual ContentManager* content_manager() = 0;
  virtual object_ref<UserModule> GetKernelModule(std::string_view name) = 0;

  // A new guest thread, suspended. `start` is a guest function address; its r3 is `argument`.
  virtual object_ref<XThread> CreateThread(uint32_t start, uint32_t argument, uint32_t stack_size,
                                           uint32_t hardware_thread, std::string_view name) = 0;
  virtual runtime::FunctionDispatcher* function_dispatcher() = 0;
  virtual ui::ImGuiDrawer* imgui_drawer() = 0;  // of the in-game dialogs; null without them
};

KernelState* kernel_state();  // null before the runtime is set up and after it is gone; any thread

namespace online {
class SessionService {
 public:
  using InvitePrompt = std::function<void(std::string_view text, std::function<void(bool accepted)> reply)>;
  static void SetInvitePrompt(InvitePrompt prompt);
};
}  // namespace online

}  // namespace rex::system
