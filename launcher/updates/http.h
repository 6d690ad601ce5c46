// The launcher's requests to web servers. Each call opens its own connection and blocks, never without end: on a thread
// in the background. Failures are one-line texts for the player.
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>

namespace launcher {

// Servers may answer for ever, or a byte now and then.
struct HttpLimits {
  uint64_t bytes;
  std::chrono::milliseconds time;  // for the whole answer; a download has it for each MiB
};

struct HttpResult {
  int32_t status = 0;  // whatever the server says; 0: no answer, or not the whole of it
  std::string body;
  std::string error;
  bool rate_limited = false;  // the server has had enough of this machine's requests for now
};

// Becoming true, `cancel` ends the call at once.
HttpResult HttpGet(const std::string& url, const char* accept = nullptr, const std::atomic<bool>* cancel = nullptr,
                   HttpLimits limits = {16 << 20, std::chrono::minutes(2)});

// Bytes so far, and in all or 0.
using HttpProgress = std::function<void(uint64_t received, uint64_t total)>;

// Leaves the whole file or none. A cancelled download has no error.
bool HttpDownload(const std::string& url, const std::filesystem::path& file, const HttpProgress& progress,
                  const std::atomic<bool>& cancel, std::string& error,
                  HttpLimits limits = {uint64_t{4} << 30, std::chrono::minutes(5)});

// Nobody on the way can change what comes from there: HTTPS, or this machine itself.
bool IsPrivateAddress(const std::string& url);

}  // namespace launcher
