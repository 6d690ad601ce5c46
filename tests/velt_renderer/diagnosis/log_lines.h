// What is written to the log, for tests that read it.
#pragma once

#include <spdlog/sinks/base_sink.h>

#include <memory>
#include <mutex>
#include <string>

#include "rex/logging.h"

class LogLines {
 public:
  // Everything since the last time, a line each, without time and thread.
  static std::string Take() { return std::exchange(sink().text, {}); }

 private:
  struct Sink final : spdlog::sinks::base_sink<std::mutex> {
    std::string text;
    void sink_it_(const spdlog::details::log_msg& line) override {
      text.append(line.payload.data(), line.payload.size());
      text += '\n';
    }
    void flush_() override {}
  };
  static Sink& sink() {
    static const std::shared_ptr<Sink> sink = [] {
      auto made = std::make_shared<Sink>();
      rex::AddSink(made);
      return made;
    }();
    return *sink;
  }
};
