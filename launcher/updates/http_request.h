// One GET request to a web server, from opening it to reading its answer piece by piece. WinHTTP works in the
// background while each call waits: for it, for the time to be over, or for whoever cancels.
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace launcher {

class HttpRequest {
 public:
  HttpRequest(std::chrono::milliseconds time, const std::atomic<bool>* cancel);
  ~HttpRequest();
  HttpRequest(const HttpRequest&) = delete;
  HttpRequest& operator=(const HttpRequest&) = delete;

  // Until the answer's head is there.
  bool Open(const std::string& url, const char* accept);
  // The next piece of the body, valid until the next call; empty at its end. False: it broke off.
  bool Read(std::span<const char>& piece);
  void RenewTime() { end_ = std::chrono::steady_clock::now() + time_; }

  int32_t status = 0;
  uint64_t content_length = 0;  // 0: not announced
  bool rate_limited = false;
  std::string error;

 private:
  struct Exchange;

  bool Begin(const std::string& url, const char* accept);
  bool Await(int started);
  bool Fail(uint32_t code);
  std::wstring Header(uint32_t which, const wchar_t* name = nullptr) const;
  void ReadHead();

  const std::chrono::milliseconds time_;
  const std::atomic<bool>* const cancel_;
  std::chrono::steady_clock::time_point end_;
  void* session_ = nullptr;
  void* connection_ = nullptr;
  void* request_ = nullptr;
  std::shared_ptr<Exchange> exchange_;
};

struct WebAddress {
  std::wstring host;
  uint16_t port = 0;
  std::wstring object;  // path and query
  bool secure = false;
};
bool SplitUrl(const std::string& url, WebAddress& address);  // GetLastError tells why not

}  // namespace launcher
