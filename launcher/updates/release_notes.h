// Release notes, written in Markdown, as the few things that the launcher draws.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace launcher {

struct NotesBlock {
  enum Kind : int32_t { kParagraph, kItem, kQuote, kHeading };
  Kind kind = kParagraph;
  int32_t level = 0;     // of an item, 0 to 3
  int32_t headings = 0;  // how many stand above it
  std::string text;
};

std::vector<NotesBlock> ReadReleaseNotes(std::string_view markdown);

// The words alone: without emphasis, tags and pictures; of links their text.
std::string StripInlineMarkdown(std::string_view text);

}  // namespace launcher
