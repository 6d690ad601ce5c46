// What will soon be needed, made by the device's threads while nothing more urgent waits for them, or by whoever needs
// it first. Nobody waits for anything but the thing itself.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <utility>

#include "graphics_kit/render_device.h"

namespace velt_renderer {

template <class T>
class MadeAhead {
 public:
  MadeAhead() = default;
  // The function is called once, by any thread.
  explicit MadeAhead(std::function<T()> make) : state_(std::make_shared<State>(std::move(make))) {}
  MadeAhead(MadeAhead&&) = default;
  MadeAhead& operator=(MadeAhead other) {
    std::swap(state_, other.state_);
    return *this;
  }
  // Waits for the thread that is making it: nothing is left that works with the device.
  ~MadeAhead() {
    if (state_) state_->Drop();
  }

  void Start(Diligent::IRenderDevice* device) const {
    using namespace Diligent;
    constexpr float kBehindEverything = -2;
    IThreadPool* const threads = device->GetShaderCompilationThreadPool();
    if (!threads) return;
    threads->EnqueueTask(
        CreateAsyncTask(kBehindEverything, [wanted = std::weak_ptr<State>(state_)](IAsyncTask&, uint32_t) {
          if (const std::shared_ptr<State> state = wanted.lock()) state->Make();
          return ASYNC_TASK_STATUS_COMPLETE;
        }));
  }

  const T& Get() const { return state_->Make(); }

 private:
  class State {
   public:
    explicit State(std::function<T()> make) : make_(std::move(make)) {}
    const T& Make() {
      std::lock_guard lock(mutex_);
      if (make_) made_ = std::exchange(make_, nullptr)();
      return made_;
    }
    void Drop() {
      std::lock_guard lock(mutex_);
      make_ = nullptr;
      made_ = {};
    }

   private:
    std::mutex mutex_;  // guards the rest
    std::function<T()> make_;
    T made_ = {};
  };
  std::shared_ptr<State> state_;
};

}  // namespace velt_renderer
