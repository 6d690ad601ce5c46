// Keeps the latest log lines for the in-game console. The console, which lives in the runtime's library, reads the ring
// itself, holding `lock`.
#pragma once

#include <spdlog/sinks/base_sink.h>

#include <array>
#include <cstdint>
#include <mutex>
#include <string>

namespace rex {

class LogCaptureSink final : public spdlog::sinks::base_sink<std::mutex> {
 public:
  struct Entry {
    spdlog::level::level_enum level = spdlog::level::info;
    std::string logger;
    std::string line;  // as the sink's pattern gives it, without line breaks at its end
  };
  static constexpr uint64_t kCapacity = 2048;

  std::array<Entry, kCapacity> ring;
  uint64_t next = 0;   // where the next line goes: the newest lies before it, the oldest `count` before it
  uint64_t count = 0;  // lines in the ring
  uint64_t total = 0;  // lines ever captured
  std::mutex lock;     // guards the four above

 protected:
  void sink_it_(const spdlog::details::log_msg& message) override {
    spdlog::memory_buf_t formatted;
    formatter_->format(message, formatted);
    std::string logger(message.logger_name.data(), message.logger_name.size());
    std::string line(formatted.data(), formatted.size());
    line.erase(line.find_last_not_of("\r\n") + 1);

    std::lock_guard guard(lock);
    ring[next] = {message.level, std::move(logger), std::move(line)};
    next = (next + 1) % kCapacity;
    if (count < kCapacity) ++count;
    ++total;
  }
  void flush_() override {}
};

}  // namespace rex
