// A web server on this machine for one test. What it answers is up to the test, byte by byte.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <thread>

class HttpServer {
 public:
  // False once the other side has gone.
  using Send = std::function<bool(std::string_view bytes)>;
  // Called with each request's head, on a thread of its own; the connection closes when it returns.
  using Handler = std::function<void(const std::string& head, const Send& send)>;

  explicit HttpServer(Handler handler);
  ~HttpServer();
  HttpServer(const HttpServer&) = delete;
  HttpServer& operator=(const HttpServer&) = delete;

  std::string Url(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(port_) + path; }

 private:
  void Serve();

  const Handler handler_;
  uintptr_t listener_ = 0;
  uint16_t port_ = 0;
  std::atomic<bool> stop_ = false;
  std::thread thread_;
};

// A whole answer with its length.
std::string HttpAnswer(std::string_view body, const std::string& status = "200 OK", const std::string& headers = {});
