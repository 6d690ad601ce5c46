// What the footer says that the buttons do: a button with a word or two.
#pragma once

#include <initializer_list>
#include <vector>

#include "launcher/app.h"
#include "launcher/texts/text_ids.h"

namespace launcher {

using Hints = std::vector<App::Hint>;

struct TextHint {
  HintGlyph glyph;
  text::Id label;
};

// In the launcher's language.
Hints MakeHints(const App& app, std::initializer_list<TextHint> list);
Hints EditingHints(const App& app);  // while left and right change a row's value

}  // namespace launcher
