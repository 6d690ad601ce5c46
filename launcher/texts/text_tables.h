// What each language's file gives; texts.h puts the tables together.
#pragma once

#include <span>

#include "launcher/texts/text_ids.h"

namespace launcher {

struct Text {
  int id;
  const char* text;
};

struct LanguageTables {
  std::span<const Text> strings;
  std::span<const Text> game;
};

extern const LanguageTables kEnglishTexts;
extern const LanguageTables kGermanTexts;
extern const LanguageTables kFrenchTexts;
extern const LanguageTables kSpanishTexts;
extern const LanguageTables kItalianTexts;

}  // namespace launcher
