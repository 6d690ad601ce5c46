// Work in the background. A task works on copies and returns a plain record; the page that started it asks for the
// record in its later frames and never waits.
#pragma once

#include <chrono>
#include <exception>
#include <future>
#include <type_traits>

#include "launcher/shell/log.h"

namespace launcher {

// Its result can be taken without waiting.
template <typename Result>
bool IsReady(const std::future<Result>& task) {
  return task.valid() && task.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

// Runs the work on a thread of its own. When the work throws, `otherwise` makes the result from the exception.
template <typename Work, typename Otherwise>
auto StartTask(Work work, Otherwise otherwise) -> std::future<std::invoke_result_t<Work>> {
  return std::async(std::launch::async, [work = std::move(work), otherwise = std::move(otherwise)]() mutable {
    try {
      return work();
    } catch (const std::exception& error) {
      return otherwise(error);
    }
  });
}

// The same with an empty result, and a line in the log: "the achievements could not be read".
template <typename Work>
auto StartTask(const char* failure, Work work) -> std::future<std::invoke_result_t<Work>> {
  return StartTask(std::move(work), [failure](const std::exception& error) {
    Log("%s: %s", failure, error.what());
    return std::invoke_result_t<Work>();
  });
}

}  // namespace launcher
