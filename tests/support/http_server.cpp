/*
 * Listens on the loopback address and gives each request's head to the test's handler, along with
 * a function that sends bytes back. The constructor has the port before it starts the accepting
 * thread, so Url works as soon as the object exists. Each connection gets its own thread. Waits
 * for a socket last 50 ms at most, so that the loops around them soon notice stop_. The destructor
 * sets it, joins the accepting thread, which in turn joins the connections, and closes the
 * listener last.
 */
#include "tests/support/http_server.h"

#ifdef _WIN32
#include <winsock2.h>
#include <ws2tcpip.h>
#else
#include <netinet/in.h>
#include <sys/select.h>
#include <sys/socket.h>
#include <unistd.h>
#endif

#include <algorithm>
#include <stdexcept>
#include <vector>

namespace {

#ifdef _WIN32
using Socket = SOCKET;
constexpr int kSendFlags = 0;
void Close(Socket socket) { closesocket(socket); }
// Winsock has to be started before the first socket call.
[[maybe_unused]] const bool started = [] {
  WSADATA data;
  return WSAStartup(MAKEWORD(2, 2), &data) == 0;
}();
#else
using Socket = int;
// Sending to a side that has gone then returns an error instead of raising SIGPIPE, which would
// end the test program.
constexpr int kSendFlags = MSG_NOSIGNAL;
void Close(Socket socket) { close(socket); }
#endif

// Waits for a moment.
bool IsReady(Socket socket, bool to_write = false) {
  fd_set sockets;
  FD_ZERO(&sockets);
  FD_SET(socket, &sockets);
  timeval time{0, 50000};
  return select(static_cast<int>(socket) + 1, to_write ? nullptr : &sockets, to_write ? &sockets : nullptr, nullptr,
                &time) > 0;
}

// Gives what has come so far if the other side closes or the server stops, so the head can be
// incomplete. The last block is kept whole and may bring the start of a body.
std::string ReadHead(Socket client, const std::atomic<bool>& stop) {
  std::string head;
  char block[4096];
  while (!stop && head.find("\r\n\r\n") == head.npos) {
    if (!IsReady(client)) continue;
    const auto size = recv(client, block, sizeof block, 0);
    if (size <= 0) break;
    head.append(block, static_cast<size_t>(size));
  }
  return head;
}

}  // namespace

HttpServer::HttpServer(Handler handler) : handler_(std::move(handler)) {
  const Socket listener = socket(AF_INET, SOCK_STREAM, 0);
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof address;
  // The port in the address is 0, which lets the system pick a free one; getsockname then tells
  // which.
  if (bind(listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(listener, 8) != 0 ||
      getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size) != 0) {
    throw std::runtime_error("no port for the test's web server");
  }
  listener_ = static_cast<uintptr_t>(listener);
  port_ = ntohs(address.sin_port);
  thread_ = std::thread([this] { Serve(); });
}

HttpServer::~HttpServer() {
  stop_ = true;
  thread_.join();
  Close(static_cast<Socket>(listener_));
}

void HttpServer::Serve() {
  const auto listener = static_cast<Socket>(listener_);
  // Threads of finished connections stay here until Serve returns, where the vector's end joins
  // them all.
  std::vector<std::jthread> connections;
  while (!stop_) {
    if (!IsReady(listener)) continue;
    // The capture calls accept on this thread, before the new one starts. Done inside the new
    // thread, the loop could find the same connection still waiting and start another thread for
    // it.
    connections.emplace_back([this, client = accept(listener, nullptr, nullptr)] {
      const Send send_bytes = [&](std::string_view bytes) {
        while (!bytes.empty() && !stop_) {
          if (!IsReady(client, true)) continue;
          const auto sent =
              send(client, bytes.data(), static_cast<int>(std::min<size_t>(bytes.size(), 16384)), kSendFlags);
          if (sent <= 0) return false;
          bytes.remove_prefix(static_cast<size_t>(sent));
        }
        return !stop_;
      };
      handler_(ReadHead(client, stop_), send_bytes);
      Close(client);
    });
  }
}

// Each line in headers must bring its own line break, because the blank line that ends the head
// follows directly.
std::string HttpAnswer(std::string_view body, const std::string& status, const std::string& headers) {
  return "HTTP/1.1 " + status + "\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" +
         headers + "\r\n" + std::string(body);
}
