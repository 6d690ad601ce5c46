/*
 * Runs one asynchronous WinHTTP request behind calls that wait. Open sends it and waits for the
 * head; after that, Read is called until it yields an empty piece. Each step starts an operation,
 * whose end WinHTTP reports to Exchange::OnStatus. That stores the outcome and sets an event, on
 * which Await wakes unless cancel or the deadline comes first. An operation given up in this way
 * may still be running, so the request must not be used again after a failure.
 */
#include "launcher/updates/http_request.h"

#include <windows.h>
#include <winhttp.h>

#include <algorithm>
#include <vector>

#include "files/texts.h"
#include "launcher/app.h"
#include "launcher/shell/error_text.h"

namespace launcher {
namespace {

constexpr size_t kPiece = 1 << 20;
constexpr DWORD kCancelCheck = 50;  // ms
constexpr DWORD kForbidden = 403, kTooManyRequests = 429;

std::wstring UserAgent() {
  std::string name = std::string(kLauncherName) + "/" + kProductVersion;
  // A space would separate two products in a User-Agent header.
  std::ranges::replace(name, ' ', '-');
  return files::FromUtf8(name);
}

HINTERNET OpenSession() {
  const std::wstring agent = UserAgent();
  // The automatic proxy setting exists since Windows 8.1; where it is refused, the older one is
  // tried.
  for (const DWORD proxy : {WINHTTP_ACCESS_TYPE_AUTOMATIC_PROXY, WINHTTP_ACCESS_TYPE_DEFAULT_PROXY}) {
    if (const HINTERNET session = WinHttpOpen(agent.c_str(), proxy, nullptr, nullptr, WINHTTP_FLAG_ASYNC))
      return session;
  }
  return nullptr;
}

std::wstring Headers(const char* accept) {
  std::wstring headers = L"X-GitHub-Api-Version: 2022-11-28\r\n";
  if (accept) headers += L"Accept: " + files::FromUtf8(accept) + L"\r\n";
  return headers;
}

}  // namespace

// What WinHTTP's threads write to. They may still do so when the request is closed: it lives until they have let go.
struct HttpRequest::Exchange {
  ~Exchange() { CloseHandle(done); }

  // The event comes last, because Await reads the outcome as soon as it is set.
  void Complete(DWORD code, DWORD size) {
    error = code;
    received = size;
    SetEvent(done);
  }

  static void CALLBACK OnStatus(HINTERNET, DWORD_PTR context, DWORD status, void* information, DWORD length) {
    auto* const exchange = reinterpret_cast<Exchange*>(context);
    if (!exchange) return;
    switch (status) {
      case WINHTTP_CALLBACK_STATUS_SENDREQUEST_COMPLETE:
      case WINHTTP_CALLBACK_STATUS_HEADERS_AVAILABLE:
        return exchange->Complete(0, 0);
      case WINHTTP_CALLBACK_STATUS_DATA_AVAILABLE:
        return exchange->Complete(0, *static_cast<DWORD*>(information));
      case WINHTTP_CALLBACK_STATUS_READ_COMPLETE:
        return exchange->Complete(0, length);
      case WINHTTP_CALLBACK_STATUS_REQUEST_ERROR:
        return exchange->Complete(static_cast<WINHTTP_ASYNC_RESULT*>(information)->dwError, 0);
      case WINHTTP_CALLBACK_STATUS_HANDLE_CLOSING: {
        // This is the last callback for the handle. The reference moves into a local, so that an
        // Exchange nobody else holds is destroyed on return, not while its own member is being
        // changed.
        const std::shared_ptr<Exchange> last = std::move(exchange->until_closed);
        return;
      }
      default:
        return;
    }
  }

  // Resets itself, so that one completion lets one Await through.
  const HANDLE done = CreateEventW(nullptr, FALSE, FALSE, nullptr);
  std::atomic<DWORD> error = 0;
  std::atomic<DWORD> received = 0;  // or there to be read
  std::vector<char> piece = std::vector<char>(kPiece);
  std::shared_ptr<Exchange> until_closed;
};

HttpRequest::HttpRequest(std::chrono::milliseconds time, const std::atomic<bool>* cancel)
    : time_(time), cancel_(cancel), exchange_(std::make_shared<Exchange>()) {
  RenewTime();
}

HttpRequest::~HttpRequest() {
  // From the inside out. Begin may have stopped halfway and left some of them null.
  for (void* const handle : {request_, connection_, session_})
    if (handle) WinHttpCloseHandle(handle);
}

bool HttpRequest::Fail(uint32_t code) {
  error = ErrorText(code);
  return false;
}

// `started` is what the call that began the work returned.
bool HttpRequest::Await(int started) {
  if (!started) return Fail(GetLastError());
  do {  // at least once: a server that always has something ready would never be left
    if (cancel_ && *cancel_) return Fail(ERROR_WINHTTP_OPERATION_CANCELLED);
    if (std::chrono::steady_clock::now() > end_) return Fail(ERROR_WINHTTP_TIMEOUT);
  } while (WaitForSingleObject(exchange_->done, kCancelCheck) != WAIT_OBJECT_0);
  return exchange_->error == 0 || Fail(exchange_->error);
}

// False leaves the reason in GetLastError, which Await reads at once. True means only that sending
// has begun.
bool HttpRequest::Begin(const std::string& url, const char* accept) {
  WebAddress address;
  if (!SplitUrl(url, address)) return false;
  session_ = OpenSession();
  if (!session_) return false;
  WinHttpSetTimeouts(session_, 15000, 15000, 30000, 60000);
  connection_ = WinHttpConnect(session_, address.host.c_str(), address.port, 0);
  if (!connection_) return false;
  request_ = WinHttpOpenRequest(connection_, L"GET", address.object.c_str(), nullptr, WINHTTP_NO_REFERER,
                                WINHTTP_DEFAULT_ACCEPT_TYPES, address.secure ? WINHTTP_FLAG_SECURE : 0);
  if (!request_) return false;

  DWORD_PTR context = reinterpret_cast<DWORD_PTR>(exchange_.get());
  if (!WinHttpSetOption(request_, WINHTTP_OPTION_CONTEXT_VALUE, &context, sizeof context)) return false;
  constexpr DWORD kEvents = WINHTTP_CALLBACK_FLAG_ALL_COMPLETIONS | WINHTTP_CALLBACK_FLAG_HANDLES;
  if (WinHttpSetStatusCallback(request_, &Exchange::OnStatus, kEvents, 0) == WINHTTP_INVALID_STATUS_CALLBACK)
    return false;
  // From here the Exchange holds itself. Any earlier, a failed step above would leave no callback
  // to end this, and the memory would never be freed; any later, WinHTTP's threads could already
  // be writing to it.
  exchange_->until_closed = exchange_;
  return WinHttpSendRequest(request_, Headers(accept).c_str(), static_cast<DWORD>(-1), WINHTTP_NO_REQUEST_DATA, 0, 0,
                            context);
}

bool HttpRequest::Open(const std::string& url, const char* accept) {
  // WinHTTP accepts WinHttpReceiveResponse only once sending is complete, hence two waits in this
  // order.
  if (!Await(Begin(url, accept)) || !Await(WinHttpReceiveResponse(request_, nullptr))) return false;
  ReadHead();
  return true;
}

std::wstring HttpRequest::Header(uint32_t which, const wchar_t* name) const {
  wchar_t value[64];
  // Counted in bytes both ways, on return without the terminator: "200" gives 6, hence 3
  // characters. A header that is absent or doesn't fit gives an empty text.
  DWORD size = sizeof value;
  const bool found = WinHttpQueryHeaders(request_, which, name, value, &size, WINHTTP_NO_HEADER_INDEX);
  return found ? std::wstring(value, size / sizeof(wchar_t)) : std::wstring();
}

void HttpRequest::ReadHead() {
  status = static_cast<int32_t>(std::wcstol(Header(WINHTTP_QUERY_STATUS_CODE).c_str(), nullptr, 10));
  content_length = std::wcstoull(Header(WINHTTP_QUERY_CONTENT_LENGTH).c_str(), nullptr, 10);
  if (status != kForbidden && status != kTooManyRequests) return;
  const std::wstring left = Header(WINHTTP_QUERY_CUSTOM, L"x-ratelimit-remaining");
  // An empty text would be read as 0 too, so a 403 without this header has to be told from one
  // that says 0.
  rate_limited = !left.empty() && std::wcstoull(left.c_str(), nullptr, 10) == 0;
}

// Only what is there already: Wine waits within the call for the rest of what is asked for.
bool HttpRequest::Read(std::span<const char>& piece) {
  if (!Await(WinHttpQueryDataAvailable(request_, nullptr))) return false;
  const DWORD size = std::min<DWORD>(exchange_->received, kPiece);
  if (size != 0 && !Await(WinHttpReadData(request_, exchange_->piece.data(), size, nullptr))) return false;
  // `received` now holds what was read, no longer what was available; at the end of the body it is
  // 0 and the piece empty. With 3 MiB waiting, one call takes at most 1 and leaves the rest to the
  // next.
  piece = std::span(exchange_->piece).first(exchange_->received);
  return true;
}

bool SplitUrl(const std::string& url, WebAddress& address) {
  const std::wstring wide = files::FromUtf8(url);
  wchar_t host[256], path[2048];
  URL_COMPONENTS parts{};
  parts.dwStructSize = sizeof parts;
  parts.lpszHostName = host;
  parts.dwHostNameLength = std::size(host);
  parts.lpszUrlPath = path;
  parts.dwUrlPathLength = std::size(path);
  // Asks for a pointer into `wide` instead of a copy, so `wide` must live until the query is
  // appended below: "/a" and "?x=1" become "/a?x=1".
  parts.dwExtraInfoLength = static_cast<DWORD>(-1);
  if (!WinHttpCrackUrl(wide.c_str(), 0, 0, &parts)) return false;
  address = {host, parts.nPort, path, parts.nScheme == INTERNET_SCHEME_HTTPS};
  if (parts.lpszExtraInfo) address.object.append(parts.lpszExtraInfo, parts.dwExtraInfoLength);
  return true;
}

}  // namespace launcher
