/*
 * Watches the main loop from a second thread and logs when it stands still. The main loop leaves
 * the time of each pass in `heartbeat` and its permission to stand still in `modal`; both are
 * atomics outside the Watchdog, so they can be set whether or not one exists. The thread wakes
 * every half second and checks for a stall and a hung window, or, once MarkClosing was called,
 * only how long closing takes. Each kind of dump is written at most once per Watchdog. The pointer
 * to the Watchdog has no lock, so starting, marking and stopping must not overlap.
 */
#include "launcher/shell/watchdog.h"

#include <windows.h>

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>

#include "launcher/shell/log.h"

namespace launcher {
namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

// Also the precision of the checks: a stall of 3 s is noticed up to about half a second late.
constexpr auto kRound = 500ms;
constexpr auto kStall = 3s;
constexpr auto kHang = 5s;  // beyond the 5 s after which Windows calls a window hung
// The log lines below spell out 3 and 10 seconds as plain numbers; they have to be changed
// together with these constants.
constexpr auto kSlowClosing = 10s;

std::atomic<Clock::time_point> heartbeat{};  // of the last pass, none yet at first
std::atomic<bool> modal = false;

double Seconds(Clock::duration time) { return std::chrono::duration<double>(time).count(); }

class Watchdog {
 public:
  explicit Watchdog(HWND window) : window_(window), thread_([this] { Watch(); }) {}

  // The flag is set under the mutex, so the change cannot fall between the thread's test of it and
  // its going to sleep, where the notification would be lost. join() then waits for a check in
  // progress, including a dump being written.
  ~Watchdog() {
    {
      std::lock_guard lock(mutex_);
      stop_ = true;
    }
    wake_.notify_one();
    thread_.join();
  }

  // Runs on the caller's thread while Watch reads the value, hence the atomic. Another call would
  // start the time anew.
  void MarkClosing() { closing_since_ = Clock::now(); }

 private:
  void Watch() {
    // wait_for returns the predicate's value: true ends the loop, false means a full round went by
    // without a stop. A spurious wake-up tests the predicate again and does not cause an early
    // round.
    for (std::unique_lock lock(mutex_); !wake_.wait_for(lock, kRound, [this] { return stop_; });) {
      // The checks can take long when they write a dump. Without the lock the destructor can set
      // stop_ meanwhile, and the predicate sees it before the next sleep.
      lock.unlock();
      const Clock::time_point now = Clock::now();
      // Once closing has begun the heartbeat and the window are no longer judged, since a loop
      // that has ended would look like a stall.
      if (const Clock::time_point closing = closing_since_; closing != Clock::time_point()) {
        CheckClosing(now - closing);
      } else {
        CheckStall(now);
        if (window_) CheckHang(now);
      }
      lock.lock();
    }
  }

  void CheckClosing(Clock::duration time) {
    if (closing_dumped_ || time < kSlowClosing) return;
    // Set before writing, so a dump that fails is not tried again every half second.
    closing_dumped_ = true;
    Log("watchdog: still closing after %d s; writing launcher_%03u_closing.dmp", 10, LogNumber());
    LogDump(WriteDump("closing"));
  }

  // Reports a stall once when it begins and once when it ends. The beat at which it began is kept,
  // and any other beat means that the loop has moved again.
  void CheckStall(Clock::time_point now) {
    const bool may_stall = !modal;  // read first: the end of a message box is told after the pass that follows it
    const Clock::time_point beat = heartbeat;
    if (stalled_ && beat != stalled_beat_) {
      // Measured from the last pass before the stall to the newest one seen: passes at 10.0 s and
      // 17.2 s give 7.2 s.
      Log("watchdog: the main loop came round again, after %.1f s", Seconds(beat - stalled_beat_));
      stalled_ = false;
    }
    // No beat yet means the main loop has not started, which is no stall. A beat stored after
    // `now` was taken gives a negative time and passes as well.
    if (stalled_ || beat == Clock::time_point() || !may_stall || now - beat <= kStall) return;
    stalled_ = true;
    stalled_beat_ = beat;
    Log("watchdog: the main loop has not come round for %d s%s", 3, stall_dumped_ ? "" : "; writing a dump");
    // A later stall is still logged, with its end, but leaves no second dump.
    if (stall_dumped_) return;
    stall_dumped_ = true;
    Log(WriteDump("stall") ? "watchdog: launcher_%03u_stall.dmp written"
                           : "watchdog: the dump (launcher_%03u_stall.dmp) could not be written",
        LogNumber());
  }

  // Follows the window through three steps: it stops answering, it still does not answer after
  // kHang, it answers again. Windows reports it hung only after about 5 s, so the dump comes at
  // about 5 + 5 = 10 s.
  void CheckHang(Clock::time_point now) {
    const bool hung = IsHungAppWindow(window_);
    if (hung && !hung_) {
      Log("watchdog: the window stopped answering Windows (5 s without taking its messages)");
      hung_since_ = now;
    } else if (hung && !hang_dumped_ && now - hung_since_ >= kHang) {
      hang_dumped_ = true;
      Log("watchdog: not answering for %d s; writing launcher_%03u_hang.dmp", 10, LogNumber());
      LogDump(WriteDump("hang"));
    } else if (!hung && hung_) {
      // The 5 s that passed before Windows reported it are added: 7 s since hung_since_ are logged
      // as about 12.
      Log("watchdog: the window answers again, after about %.1f s", Seconds(now - hung_since_) + 5);
    }
    // Updated last, because the branches above compare the new state with the one of the round
    // before.
    hung_ = hung;
  }

  static void LogDump(bool written) {
    Log(written ? "watchdog: dump written" : "watchdog: the dump could not be written");
  }

  const HWND window_;
  // The clock's zero point means that closing has not begun.
  std::atomic<Clock::time_point> closing_since_{};
  std::mutex mutex_;  // guards stop_
  std::condition_variable wake_;
  bool stop_ = false;

  // The thread's own.
  bool stalled_ = false;
  // Has a meaning only while stalled_ is true.
  Clock::time_point stalled_beat_;
  bool stall_dumped_ = false;
  bool hung_ = false;
  Clock::time_point hung_since_;
  bool hang_dumped_ = false;
  bool closing_dumped_ = false;

  // Declared last, so it starts after all other members have their first values; Watch reads them
  // from its first round on.
  std::thread thread_;
};

std::unique_ptr<Watchdog> watchdog;

}  // namespace

void MainLoopHeartbeat() { heartbeat = Clock::now(); }
void SetModalShown(bool shown) { modal = shown; }

// A second call changes nothing, even with another window: the first Watchdog stays until
// StopWatchdog.
void StartWatchdog(HWND__* window) {
  if (!watchdog) watchdog = std::make_unique<Watchdog>(window);
}

// Does nothing before StartWatchdog or after StopWatchdog.
void MarkClosing() {
  if (watchdog) watchdog->MarkClosing();
}

// Returns only when the thread has ended, so it can take as long as a dump that is being written.
void StopWatchdog() { watchdog.reset(); }

}  // namespace launcher
