// The log lines of category "core" while it lives, for tests of programs with the runtime library.
#pragma once

#include <spdlog/sinks/base_sink.h>

#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "rex/logging.h"

// Every object adds a sink of its own that stays with the logger for good. The destructor can only
// silence it, and shared ownership keeps it valid for log calls that come later.
class LogLines {
 public:
  LogLines() : sink_(std::make_shared<Sink>()) {
    // A static local, so logging is set up once however many objects a program makes.
    static const bool initialized = (rex::InitLogging(rex::BuildLogConfig("info", {})), true);
    (void)initialized;
    rex::AddSink(sink_);
  }
  ~LogLines() { sink_->set_level(spdlog::level::off); }  // the logger keeps it

  // Returns copies in the order they were logged, which stay valid after Clear.
  std::vector<std::string> Matching(std::string_view text) const {
    std::lock_guard lock(sink_->lines_mutex);
    std::vector<std::string> matching;
    for (const std::string& line : sink_->lines) {
      if (line.find(text) != line.npos) matching.push_back(line);
    }
    return matching;
  }
  void Clear() {
    std::lock_guard lock(sink_->lines_mutex);
    sink_->lines.clear();
  }

 private:
  struct Sink final : spdlog::sinks::base_sink<std::mutex> {
    void sink_it_(const spdlog::details::log_msg& message) override {
      // The base class holds its own mutex here, but Matching and Clear don't take that one.
      std::lock_guard lock(lines_mutex);
      // The payload only points to the logger's text, so it has to be copied.
      lines.emplace_back(message.payload.data(), message.payload.size());
    }
    void flush_() override {}
    std::mutex lines_mutex;  // guards lines
    std::vector<std::string> lines;
  };
  const std::shared_ptr<Sink> sink_;
};
