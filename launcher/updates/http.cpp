/*
 * Fetches a URL into memory or into a file, in both cases by opening an HttpRequest and reading
 * pieces until an empty one marks the end. HttpGet passes on whatever status the server gave,
 * while HttpDownload accepts only 200 and deletes what it wrote when the transfer fails or is
 * cancelled.
 */
#include "launcher/updates/http.h"

#include <windows.h>

#include "files/file_handle.h"
#include "launcher/shell/error_text.h"
#include "launcher/updates/http_request.h"

namespace launcher {
namespace {

constexpr uint64_t kMebibyte = 1 << 20;

std::string EndedEarly(uint64_t received, uint64_t announced) {
  return "the download ended early (" + std::to_string(received) + " of " + std::to_string(announced) + " bytes)";
}

// Reads the whole body into the file; an error text, or "" when it is there.
std::string Receive(HttpRequest& request, const files::FileHandle& file, const HttpProgress& progress, uint64_t limit) {
  constexpr const char* kTooLong = "the download is too large";
  if (request.content_length > limit) return kTooLong;
  uint64_t received = 0, timed = 0;
  for (std::span<const char> piece; request.Read(piece);) {
    if (piece.empty()) {
      // Without an announced length there is nothing to compare, and the end of the body is taken
      // as it comes.
      const bool early = request.content_length != 0 && received != request.content_length;
      return early ? EndedEarly(received, request.content_length) : std::string();
    }
    // Checked for each piece as well, since the announced length may be absent or wrong.
    if (received + piece.size() > limit) return kTooLong;
    if (file.Write(piece.data(), piece.size()) != piece.size()) return ErrorText(GetLastError());
    received += piece.size();
    if (received - timed >= kMebibyte) {
      timed = received;
      request.RenewTime();
    }
    progress(received, request.content_length);
  }
  return request.error;
}

}  // namespace

HttpResult HttpGet(const std::string& url, const char* accept, const std::atomic<bool>* cancel, HttpLimits limits) {
  HttpResult result;
  HttpRequest request(limits.time, cancel);
  const auto fail = [&](std::string error) {
    // A body cut short must not pass for an answer, though the head had already set the status.
    result.status = 0;
    result.error = std::move(error);
    return result;
  };
  if (!request.Open(url, accept)) return fail(request.error);
  result.status = request.status;
  result.rate_limited = request.rate_limited;
  for (std::span<const char> piece; request.Read(piece);) {
    if (piece.empty()) return result;
    if (result.body.size() + piece.size() > limits.bytes) return fail("the answer is too long");
    result.body.append(piece.data(), piece.size());
  }
  return fail(request.error);
}

bool HttpDownload(const std::string& url, const std::filesystem::path& path, const HttpProgress& progress,
                  const std::atomic<bool>& cancel, std::string& error, HttpLimits limits) {
  HttpRequest request(limits.time, &cancel);
  const auto fail = [&](std::string text) {
    if (!cancel) error = std::move(text);
    return false;
  };
  if (!request.Open(url, "application/octet-stream")) return fail(request.error);
  // Comes before the file is created: CREATE_ALWAYS would empty an existing file even if the
  // server only had an error to report.
  if (request.status != 200) return fail("HTTP " + std::to_string(request.status));
  files::FileHandle file(path, GENERIC_WRITE, 0, CREATE_ALWAYS);
  if (!file) return fail(ErrorText(GetLastError()));
  const std::string failure = Receive(request, file, progress, limits.bytes);
  // Closed first, as an open handle can keep DeleteFileW from removing the file.
  file.Close();
  if (failure.empty() && !cancel) return true;
  DeleteFileW(path.c_str());
  return fail(failure);
}

// The whole host has to match, apart from the port: localhost on port 8080 passes, while another
// machine in the same network needs HTTPS. A URL that can't be split doesn't pass.
bool IsPrivateAddress(const std::string& url) {
  WebAddress address;
  if (!SplitUrl(url, address)) return false;
  return address.secure || address.host == L"localhost" || address.host == L"127.0.0.1" || address.host == L"[::1]";
}

}  // namespace launcher
