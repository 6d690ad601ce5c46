/*
 * Reads a JSON list of releases into an UpdateCheck, newest version first, and answers questions
 * about it. Odd input doesn't throw: a member of the wrong kind becomes an empty or zero value, an
 * entry without a valid version is left out, and only an answer that is neither a list nor an
 * object is an error. NewestRelease relies on the order that ReadReleaseList sorts into.
 */
#include "launcher/updates/releases.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <utility>

#include "files/texts.h"

namespace launcher {
namespace {

using Json = nlohmann::json;

// Members of an unexpected kind count as absent.
std::string TextOf(const Json& object, const char* member) {
  const auto found = object.find(member);
  return found != object.end() && found->is_string() ? found->get<std::string>() : std::string();
}

bool IsSet(const Json& object, const char* member) {
  const auto found = object.find(member);
  return found != object.end() && found->is_boolean() && found->get<bool>();
}

// A negative or fractional size is not an unsigned number and gives 0, as a missing one does.
uint64_t SizeOf(const Json& object) {
  const auto found = object.find("size");
  return found != object.end() && found->is_number_unsigned() ? found->get<uint64_t>() : 0;
}

// The last archive that says it is for Windows, else the first one.
const Json* ChooseArchive(const Json& assets) {
  const Json* chosen = nullptr;
  for (const Json& asset : assets) {
    if (!asset.is_object()) continue;
    const std::string name = TextOf(asset, "name");
    if (!files::ToLower(name).ends_with(".zip")) continue;
    // The first archive is taken whatever its name, later ones only with "windows" in it: a.zip,
    // b-windows.zip, c.zip gives b-windows.zip.
    if (!chosen || name.find("windows") != name.npos) chosen = &asset;
  }
  return chosen;
}

void TakeArchive(const Json& assets, Release& release) {
  const Json* const archive = ChooseArchive(assets);
  // Without an archive the release is still listed, with its archive members left at their
  // defaults.
  if (!archive) return;
  release.archive_name = TextOf(*archive, "name");
  release.archive_url = TextOf(*archive, "browser_download_url");
  release.archive_size = SizeOf(*archive);
  constexpr std::string_view kScheme = "sha256:";
  const std::string digest = TextOf(*archive, "digest");
  // A digest of another scheme is passed over, and a malformed one gives an empty text.
  if (digest.starts_with(kScheme)) release.sha256 = AsSha256(std::string_view(digest).substr(kScheme.size()));
  for (const Json& asset : assets) {
    // For game.zip this is the asset called exactly game.zip.sha256.
    if (asset.is_object() && TextOf(asset, "name") == release.archive_name + ".sha256")
      release.checksum_url = TextOf(asset, "browser_download_url");
  }
}

Release ReadRelease(const Json& entry) {
  Release release;
  release.tag = TextOf(entry, "tag_name");
  release.version = ParseVersion(release.tag);
  release.name = TextOf(entry, "name");
  release.notes = TextOf(entry, "body");
  release.published = TextOf(entry, "published_at");
  release.page_url = TextOf(entry, "html_url");
  release.is_prerelease = IsSet(entry, "prerelease");
  if (const auto assets = entry.find("assets"); assets != entry.end() && assets->is_array())
    TakeArchive(*assets, release);
  return release;
}

}  // namespace

std::string VersionName(const Release& release) {
  // "v1.2" becomes "1.2"; a lone "v" stays, so the name isn't empty.
  const bool has_letter = release.tag.size() >= 2 && (release.tag[0] == 'v' || release.tag[0] == 'V');
  return release.tag.substr(has_letter ? 1 : 0);
}

std::string AsSha256(std::string_view text) {
  constexpr size_t kDigits = 64;
  const bool valid = text.size() == kDigits && text.find_first_not_of("0123456789abcdefABCDEF") == text.npos;
  // Small letters give equal hashes one spelling; empty means that the text is no SHA-256.
  return valid ? files::ToLower(text) : std::string();
}

UpdateCheck ReadReleaseList(std::string_view json) {
  UpdateCheck check;
  // `false` turns exceptions off: broken JSON gives a discarded value, which is neither object nor
  // array and so ends as the error below.
  Json list = Json::parse(json, nullptr, false);
  // A single release comes as a bare object and is read as a list of one.
  if (list.is_object()) list = Json::array({std::move(list)});
  if (!list.is_array()) {
    check.error = "unexpected answer";
    return check;
  }
  for (const Json& entry : list) {
    if (!entry.is_object() || IsSet(entry, "draft")) continue;
    Release release = ReadRelease(entry);
    if (release.version.valid) check.releases.push_back(std::move(release));
  }
  // The arguments are swapped to sort downwards. Equal versions keep the order of the answer.
  std::ranges::stable_sort(check.releases,
                           [](const Release& a, const Release& b) { return VersionLess(b.version, a.version); });
  // Also true when no entry was usable: the answer was read, it just has no releases.
  check.ok = true;
  return check;
}

// The first release that is allowed is the newest one, thanks to the order. The result points into
// `releases` and is null when that one isn't newer than `running`.
const Release* UpdateCheck::NewestRelease(const Version& running, bool prereleases) const {
  const auto newest =
      std::ranges::find_if(releases, [&](const Release& release) { return prereleases || !release.is_prerelease; });
  return newest != releases.end() && VersionLess(running, newest->version) ? &*newest : nullptr;
}

const Release* UpdateCheck::FindRelease(const Version& version) const {
  const auto found = std::ranges::find(releases, version, &Release::version);
  return found != releases.end() ? &*found : nullptr;
}

}  // namespace launcher
