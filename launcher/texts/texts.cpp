#include "launcher/texts/texts.h"

#include "launcher/texts/text_tables.h"

namespace launcher {
namespace {

template <typename Table>
Table Filled(Table table, std::span<const Text> texts) {
  for (const Text& text : texts) table[text.id] = text.text;
  return table;
}

Strings EmptyStrings() {
  Strings strings;
  strings.fill("");
  return strings;
}

// A text that a language lacks is shown in English; the game's slots stay as the language has them.
struct Tables {
  explicit Tables(const LanguageTables& texts)
      : strings(Filled(Filled(EmptyStrings(), kEnglishTexts.strings), texts.strings)),
        game(Filled(game::Texts{}, texts.game)) {}

  Strings strings;
  game::Texts game;
};

const Tables& TablesFor(int32_t language) {
  static const Tables tables[kLanguageCount] = {Tables(kEnglishTexts), Tables(kGermanTexts), Tables(kFrenchTexts),
                                                Tables(kSpanishTexts), Tables(kItalianTexts)};
  return tables[LanguagePosition(language)];
}

}  // namespace

const Strings& StringsFor(int32_t language) { return TablesFor(language).strings; }

const game::Texts& game::TextsFor(int32_t language) { return TablesFor(language).game; }

}  // namespace launcher
