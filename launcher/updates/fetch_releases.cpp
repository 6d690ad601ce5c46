/*
 * Asks an address for its list of releases and turns the answer, or whatever went wrong, into an
 * UpdateCheck, including anything thrown as a std::exception.
 */
#include <exception>

#include "launcher/updates/http.h"
#include "launcher/updates/releases.h"

namespace launcher {
namespace {

// What proves an archive must not have been changed on its way.
void DropOpenChecksums(const std::string& address, UpdateCheck& check) {
  for (Release& release : check.releases) {
    if (!IsPrivateAddress(address)) release.sha256.clear();
    // A checksum's URL stays only if both the list that names it and the URL itself are private;
    // the checksum within the list depends on the list alone.
    if (!IsPrivateAddress(address) || !IsPrivateAddress(release.checksum_url)) release.checksum_url.clear();
  }
}

UpdateCheck Fetch(const std::string& address, const std::atomic<bool>* cancel) {
  const HttpResult result = HttpGet(address, "application/vnd.github+json", cancel);
  if (result.status == 200) {
    UpdateCheck check = ReadReleaseList(result.body);
    DropOpenChecksums(address, check);
    return check;
  }
  UpdateCheck failed;
  failed.rate_limited = result.rate_limited;
  // HttpGet leaves the error empty when the server did answer, so a 404 becomes "HTTP 404".
  failed.error = result.error.empty() ? "HTTP " + std::to_string(result.status) : result.error;
  return failed;
}

}  // namespace

UpdateCheck FetchReleases(const std::string& address, const std::atomic<bool>* cancel) {
  try {
    return Fetch(address, cancel);
  } catch (const std::exception& error) {  // memory, at worst
    UpdateCheck failed;
    failed.error = error.what();
    return failed;
  }
}

}  // namespace launcher
