/*
 * Turns Markdown into a flat list of blocks, and strips inline marks from text. NotesReader goes
 * through the lines once and gathers them in one open block, which Begin closes, strips and
 * stores. As stripping waits until a block's lines are joined, a link or tag may run over a line's
 * end. InlineStripper goes through the characters once, with a stack of the brackets still open.
 * Both move their result out at the end, so an object serves for one text only.
 */
#include "launcher/updates/release_notes.h"

#include <algorithm>
#include <utility>

#include "files/texts.h"

namespace launcher {
namespace {

bool IsDigit(char letter) { return letter >= '0' && letter <= '9'; }
// `| 0x20` turns capitals into small letters: 'A' is 0x41 and becomes 0x61. Bytes outside ASCII
// don't fall into the range, whether char is signed or not.
bool IsLetter(char letter) { return (letter | 0x20) >= 'a' && (letter | 0x20) <= 'z'; }

// Where a letter comes next. Asked for growing places, it reads the text only once.
class Finder {
 public:
  Finder(std::string_view text, char letter) : text_(text), letter_(letter), found_(text.find(letter)) {}
  // A place smaller than an earlier one may get a wrong answer, as nearer finds are forgotten.
  // Once nothing is left, `found_` is npos, which no place exceeds, so the text isn't searched
  // again.
  size_t From(size_t place) {
    if (found_ < place) found_ = text_.find(letter_, place);
    return found_;
  }

 private:
  const std::string_view text_;
  const char letter_;
  size_t found_;
};

class InlineStripper {
 public:
  explicit InlineStripper(std::string_view text) : text_(text), round_close_(text, ')'), tag_close_(text, '>') {}

  std::string Strip() {
    while (place_ < text_.size()) Take();
    // Marks of links were only overwritten, which spares moving the text behind each one; here
    // they all go in one pass.
    std::erase(words_, kNothing);
    return std::move(words_);
  }

 private:
  static constexpr char kNothing = '\0';

  struct Bracket {
    bool picture;
    size_t begin;               // of the words, its own mark included
    std::string picture_words;  // of a picture inside
  };

  // Each call moves `place_` forward, which ends the loop in Strip and gives the Finders the
  // growing places they need.
  void Take() {
    const char letter = text_[place_], next = place_ + 1 < text_.size() ? text_[place_ + 1] : '\0';
    if (letter == '*' || letter == '`') {
      ++place_;
    } else if (letter == '_' && next == '_') {
      // A single "_" stays, as in file_name.
      place_ += 2;
    } else if (letter == '[' || (letter == '!' && next == '[')) {
      // The mark is kept for now, because only the closing bracket shows whether an address
      // follows.
      open_.push_back({letter == '!', words_.size(), {}});
      Keep(letter == '!' ? 2 : 1);
    } else if (letter == ']' && !open_.empty()) {
      Close(next);
    } else if (letter == '<' && (IsLetter(next) || next == '/' || next == '!') &&
               tag_close_.From(place_) != text_.npos) {
      // "a < b" stays as it is, for a blank follows the "<"; so does a "<" that no ">" comes
      // after.
      place_ = tag_close_.From(place_) + 1;
    } else {
      Keep(1);
    }
  }

  void Keep(size_t count) {
    words_ += text_.substr(place_, count);
    place_ += count;
  }

  // A bracket that no address follows stays as it is written.
  void Close(char next) {
    Bracket bracket = std::move(open_.back());
    // Taken off the stack in either case, so that a later "]" pairs with the bracket around this
    // one.
    open_.pop_back();
    const size_t end = next == '(' ? round_close_.From(place_) : text_.npos;
    if (end == text_.npos) return Keep(1);
    place_ = end + 1;
    if (bracket.picture) {
      // Kept for a link that holds nothing but a picture: "[![logo](a)](b)" becomes "logo". The 2
      // skips "![".
      if (!open_.empty()) open_.back().picture_words = words_.substr(bracket.begin + 2);
      words_.resize(bracket.begin);
    } else {
      words_[bracket.begin] = kNothing;
      // Only the overwritten mark is left, so the link would have no words of its own.
      if (words_.size() == bracket.begin + 1) words_ += bracket.picture_words;
    }
  }

  const std::string_view text_;
  size_t place_ = 0;
  Finder round_close_, tag_close_;
  std::string words_;
  std::vector<Bracket> open_;
};

// How long the mark of a list item is, its blank included; 0: it is none.
size_t ItemMark(std::string_view line) {
  // Keeps a line that begins with a year from being an item: "12. Fix" gives 4, "2024. Fix" gives
  // 0.
  constexpr size_t kMostDigits = 3;
  size_t mark = 0;
  while (mark < line.size() && mark <= kMostDigits && IsDigit(line[mark])) ++mark;
  const std::string_view ends = mark == 0 ? "*+-" : ".)";
  // `mark + 2 < size` asks for text after the blank and keeps `line[mark + 1]` within the line.
  const bool marked = mark <= kMostDigits && mark + 2 < line.size() && ends.find(line[mark]) != ends.npos;
  return marked && line[mark + 1] == ' ' ? mark + 2 : 0;
}

std::string_view WithoutLeft(std::string_view text, std::string_view letters) {
  // With nothing but such letters the search gives npos, and substr would throw without the min.
  return text.substr(std::min(text.find_first_not_of(letters), text.size()));
}

class NotesReader {
 public:
  std::vector<NotesBlock> Read(std::string_view markdown) {
    while (!markdown.empty()) {
      const size_t end = std::min(markdown.find('\n'), markdown.size());
      TakeLine(markdown.substr(0, end));
      markdown.remove_prefix(std::min(end + 1, markdown.size()));
    }
    // Nothing follows the last block to close it, so this does.
    Begin(NotesBlock::kParagraph);
    return std::move(blocks_);
  }

 private:
  void TakeLine(std::string_view line) {
    const std::string_view indented = WithoutLeft(line, " \t");
    const std::string_view content = files::Trim(indented);
    // A line of tags alone, such as "<br>", parts blocks as an empty line does.
    const bool only_tags = content.starts_with('<') && files::Trim(StripInlineMarkdown(content)).empty();
    if (content.empty() || only_tags) {
      Begin(NotesBlock::kParagraph);
    } else if (content[0] == '>') {
      TakeQuote(WithoutLeft(content.substr(1), " \t"));
    } else if (content[0] == '#') {
      TakeHeading(WithoutLeft(WithoutLeft(content, "#"), " \t"));
    } else if (const size_t mark = ItemMark(content); mark != 0) {
      // Two leading characters make a level, and a tab counts as one character: 5 blanks give
      // level 2, and 8 would give 4 but are held at 3.
      Begin(NotesBlock::kItem, static_cast<int32_t>(std::min<size_t>((line.size() - indented.size()) / 2, 3)));
      Append(content.substr(mark));
    } else {
      // A plain line goes on with the paragraph or item above it, but ends a quote.
      if (current_.kind == NotesBlock::kQuote) Begin(NotesBlock::kParagraph);
      Append(content);
    }
  }

  void TakeQuote(std::string_view text) {
    if (text.starts_with("[!")) return;  // the kind of the quote: "[!NOTE]"
    if (current_.kind != NotesBlock::kQuote) Begin(NotesBlock::kQuote);
    Append(text);
  }

  void TakeHeading(std::string_view text) {
    // Must come before the count grows, or the block that ends here would count this heading as
    // one above it.
    Begin(NotesBlock::kParagraph);
    blocks_.push_back({NotesBlock::kHeading, 0, headings_++, StripInlineMarkdown(text)});
  }

  void Append(std::string_view text) {
    if (!current_.text.empty()) current_.text += ' ';
    current_.text += text;
  }

  // Ends the current block.
  void Begin(NotesBlock::Kind kind, int32_t level = 0) {
    current_.text = StripInlineMarkdown(current_.text);
    current_.headings = headings_;
    // Blocks without words are dropped, so Begin may be called any number of times in a row.
    if (!current_.text.empty()) blocks_.push_back(std::move(current_));
    current_ = {kind, level, 0, {}};
  }

  std::vector<NotesBlock> blocks_;
  NotesBlock current_;
  int32_t headings_ = 0;
};

}  // namespace

std::vector<NotesBlock> ReadReleaseNotes(std::string_view markdown) { return NotesReader().Read(markdown); }

std::string StripInlineMarkdown(std::string_view text) { return InlineStripper(text).Strip(); }

}  // namespace launcher
