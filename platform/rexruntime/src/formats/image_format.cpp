/*
 * Writes a title image to bytes and reads it back. The file is the fixed-size head of a console
 * executable, the magic, then little-endian numbers, and texts, icons and lists with their length
 * or count in front. WriteTitleImage and ReadTitleImage must go through the fields in the same
 * order, since nothing in the file names them. Reading gathers the fields first and then lets
 * FaultOf check the values, so a caller gets a whole image or a reason.
 */
#include "rex/system/image_format.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "files/byte_reader.h"

namespace rex::system {
namespace {

constexpr std::string_view kMagic = "QUORIMG1";
constexpr uint32_t kMaxSectionSize = 0x10000000;

// The head of a console executable, as far as programs that only ask for its title id read it: one optional header,
// which leads to the execution information, whose last word is the title id. All big-endian.
constexpr size_t kHeadSize = 0x30;
// put writes the highest byte first: title id 0x12345678 becomes 12 34 56 78 at 0x2C, the last
// four of the head's 0x30 bytes. The 0x20 at 0x1C is where the execution information starts. Bytes
// that aren't set stay zero.
std::array<uint8_t, kHeadSize> ConsoleHead(uint32_t title_id) {
  std::array<uint8_t, kHeadSize> head{'X', 'E', 'X', '2'};
  const auto put = [&head](size_t at, uint32_t value) {
    for (int shift = 24; shift >= 0; shift -= 8) head[at++] = static_cast<uint8_t>(value >> shift);
  };
  put(0x14, 1);
  put(0x18, 0x00040006);
  put(0x1C, 0x20);
  put(0x2C, title_id);
  return head;
}

class Writer {
 public:
  // Lowest byte first, unlike the head: 0x12345678 becomes 78 56 34 12.
  void Number(uint32_t value) {
    for (int shift = 0; shift < 32; shift += 8) file_.push_back(static_cast<uint8_t>(value >> shift));
  }
  template <typename Bytes>
  void Append(const Bytes& bytes) {
    Number(static_cast<uint32_t>(bytes.size()));
    file_.insert(file_.end(), bytes.begin(), bytes.end());
  }
  // Preferred to the template for a LocalizedText, whose entries are pairs and not bytes. The
  // number in front counts languages.
  void Append(const LocalizedText& texts) {
    Number(static_cast<uint32_t>(texts.size()));
    for (const auto& [language, text] : texts) Append(language), Append(text);
  }
  std::vector<uint8_t> file_;
};

class Reader : public files::ByteReader {
 public:
  using ByteReader::ByteReader;
  std::vector<uint8_t> Data() {
    const std::span<const uint8_t> bytes = Bytes(Little32());
    return {bytes.begin(), bytes.end()};
  }
  std::string Text() {
    const std::span<const uint8_t> bytes = Bytes(Little32());
    return {bytes.begin(), bytes.end()};
  }
  LocalizedText Texts() {
    LocalizedText texts;
    // A damaged count can be as high as 4 billion; testing ok() ends the loop once the reader has
    // failed.
    for (uint32_t count = Little32(); count > 0 && ok(); --count) {
      // Read in a statement of its own: the right side of an assignment is evaluated first, so a
      // single statement would take the text for the language. If a language comes twice, its
      // later text stays.
      std::string language = Text();
      texts[std::move(language)] = Text();
    }
    return texts;
  }
};

// Language codes and achievement ids become parts of files that others read.
bool IsLanguageCode(std::string_view code) {
  return !code.empty() && code.size() <= 16 && std::ranges::all_of(code, [](char letter) {
    return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') || letter == '-';
  });
}

bool HasLanguageCodes(const LocalizedText& texts) {
  return std::ranges::all_of(texts, [](const auto& entry) { return IsLanguageCode(entry.first); });
}

// Gives the first fault found, or null if there is none.
const char* FaultOf(const TitleImage& image) {
  if (image.title_id == 0) return "it has no title id";
  if (!IsLanguageCode(image.default_language)) return "its language is no language code";
  std::vector<uint32_t> ids;
  for (const ImageAchievement& achievement : image.achievements) {
    ids.push_back(achievement.id);
    if (achievement.id == 0) return "an achievement has the id 0";
    if (!HasLanguageCodes(achievement.label) || !HasLanguageCodes(achievement.description) ||
        !HasLanguageCodes(achievement.unachieved_description)) {
      return "an achievement's text has no language code";
    }
  }
  // Sorting brings equal ids next to each other, where adjacent_find can see them.
  std::ranges::sort(ids);
  if (std::ranges::adjacent_find(ids) != ids.end()) return "two achievements have the same id";
  for (const ImageSection& section : image.sections) {
    // A subtraction, because address + size could wrap in 32 bits: 0xF0000000 + 0x10000000 would
    // be 0. Here the limit is 0xFFFFFFFF - 0x10000000 = 0xEFFFFFFF, so that section is refused. A
    // section may bring fewer bytes than its size, but not more.
    if (section.size > kMaxSectionSize || section.bytes.size() > section.size ||
        section.address > 0xFFFFFFFFu - section.size) {
      return "a section does not fit into guest memory";
    }
  }
  return nullptr;
}

}  // namespace

std::vector<uint8_t> WriteTitleImage(const TitleImage& image) {
  Writer writer;
  const auto head = ConsoleHead(image.title_id);
  writer.file_.assign(head.begin(), head.end());
  writer.file_.insert(writer.file_.end(), kMagic.begin(), kMagic.end());
  writer.Number(image.title_id);
  writer.Number(image.entry_point);
  writer.Append(image.name);
  writer.Append(image.default_language);
  writer.Append(image.icon);
  writer.Number(static_cast<uint32_t>(image.achievements.size()));
  for (const ImageAchievement& achievement : image.achievements) {
    writer.Number(achievement.id);
    writer.Number(achievement.gamerscore);
    writer.Number(achievement.flags);
    writer.Append(achievement.label);
    writer.Append(achievement.description);
    writer.Append(achievement.unachieved_description);
    writer.Append(achievement.icon);
  }
  writer.Number(static_cast<uint32_t>(image.sections.size()));
  for (const ImageSection& section : image.sections) {
    writer.Number(section.address);
    writer.Number(section.size);
    writer.Append(section.bytes);
  }
  // A member of a local object isn't moved by itself; without std::move the whole file would be
  // copied.
  return std::move(writer.file_);
}

std::optional<TitleImage> ReadTitleImage(std::span<const uint8_t> file, std::string* error) {
  Reader reader(file);
  // The head is skipped; the title id is taken from its second place, after the magic.
  reader.Bytes(kHeadSize);
  if (!std::ranges::equal(reader.Bytes(kMagic.size()), kMagic)) {
    *error = "it is no title image";
    return std::nullopt;
  }
  TitleImage image;
  image.title_id = reader.Little32();
  image.entry_point = reader.Little32();
  image.name = reader.Text();
  image.default_language = reader.Text();
  image.icon = reader.Data();
  for (uint32_t count = reader.Little32(); count > 0 && reader.ok(); --count) {
    ImageAchievement& achievement = image.achievements.emplace_back();
    achievement.id = reader.Little32();
    achievement.gamerscore = reader.Little32();
    achievement.flags = reader.Little32();
    achievement.label = reader.Texts();
    achievement.description = reader.Texts();
    achievement.unachieved_description = reader.Texts();
    achievement.icon = reader.Data();
  }
  for (uint32_t count = reader.Little32(); count > 0 && reader.ok(); --count) {
    ImageSection& section = image.sections.emplace_back();
    section.address = reader.Little32();
    section.size = reader.Little32();
    section.bytes = reader.Data();
  }
  // The order matters: once a read has failed the values mean nothing, so FaultOf gets only an
  // image that was read whole, up to the last byte.
  const char* fault = !reader.ok() ? "it is cut short" : reader.left() > 0 ? "it has a tail" : FaultOf(image);
  if (!fault) return image;
  *error = fault;
  return std::nullopt;
}

}  // namespace rex::system
