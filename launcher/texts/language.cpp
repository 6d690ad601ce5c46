/*
 * Looks up languages in one constant table, by the launcher's own number or by the Windows id, and
 * answers with a position, a name or a language. Each lookup goes through Find, which gives null
 * for an unknown value, and each caller then chooses its own fallback: English for positions,
 * names and Windows ids, the language of Windows for the option. A launch with the automatic
 * option therefore runs from ResolveLanguage to WindowsLanguage and on to LanguageOfWindowsId.
 * Nothing here changes after start-up, so the functions can be called in any order.
 */
#include "launcher/texts/language.h"

#include <algorithm>
#include <iterator>

#ifdef _WIN32
#include <windows.h>
#endif

namespace launcher {
namespace {

// One row of the table. Find searches it by a pointer to one of the first two fields, so those
// fields also serve as keys and need a different value in each row: with a duplicate, the first
// row would win.
struct LanguageInfo {
  Language language;
  // An int although a LANGID has 16 bits: masking a uint16_t gives an int, and Find takes both its
  // field and its value as the same type.
  int windows_id;  // the primary language of a LANGID
  const char* name;
};

// The row order is what LanguagePosition returns, so it has to match the order of the values in
// every table indexed by language, and English has to stay first because position 0 is also the
// fallback. A new language needs kLanguageCount raised with it: too many rows do not compile,
// while too few leave a zeroed row, which would match option 0 and has a null name.
constexpr LanguageInfo kLanguages[kLanguageCount] = {
    {kEnglish, 9, "English"},  {kGerman, 7, "Deutsch"},    {kFrench, 12, "Français"},
    {kSpanish, 10, "Español"}, {kItalian, 16, "Italiano"},
};

// Returns the first row whose given field equals the value, or null if there is none. The result
// points into kLanguages, so it stays valid for the whole run, and subtracting the start of the
// table from it gives the row's position.
template <typename Value>
const LanguageInfo* Find(Value LanguageInfo::*field, Value value) {
  // The field is the projection of the search: each row is compared by that member alone, so one
  // function serves both kinds of id.
  const auto found = std::ranges::find(kLanguages, value, field);
  return found == std::end(kLanguages) ? nullptr : found;
}

}  // namespace

int32_t LanguagePosition(int32_t language) {
  // The cast is valid for any number, because the enumeration has int32_t as its fixed underlying
  // type. An unknown number simply matches no row.
  const LanguageInfo* info = Find(&LanguageInfo::language, Language(language));
  // The pointer difference counts rows: kGerman is 3 but stands in the second row, so it gives 1.
  // The number 2 belongs to no row and gives 0, the position of English.
  return info ? static_cast<int32_t>(info - kLanguages) : 0;
}

// The index is in range for any argument, since LanguagePosition falls back to 0. An unknown
// number such as 99 thus gives "English" and not null.
const char* LanguageName(int32_t language) { return kLanguages[LanguagePosition(language)].name; }

Language LanguageOfWindowsId(uint16_t windows_id) {
  // The low 10 bits of a LANGID are the primary language and the upper 6 the sublanguage. Austrian
  // German, 0x0C07, becomes 7 and finds kGerman; Mexican Spanish, 0x080A, becomes 10 and finds
  // kSpanish. Without the mask, neither would match a row.
  const LanguageInfo* info = Find(&LanguageInfo::windows_id, windows_id & 0x3FF);
  // A Windows language that the launcher has no texts for, such as Dutch (0x0413, masked to 19),
  // gives English.
  return info ? info->language : kEnglish;
}

// Asks Windows anew on each call and keeps no result. As the default argument of ResolveLanguage,
// it runs only when the caller passes no language for Windows.
Language WindowsLanguage() {
#ifdef _WIN32
  return LanguageOfWindowsId(GetUserDefaultUILanguage());
#else
  // Elsewhere there is no Windows language to ask for, so the automatic option ends in English.
  return kEnglish;
#endif
}

// Differs from LanguagePosition in its fallback: option 2 gives windows_language here, while
// LanguagePosition(2) gives the position of English. An option has to be resolved here before it
// is used as a language, or automatic would show English on a Spanish Windows. With kSpanish for
// Windows, option 0 gives kSpanish and option 3 still gives kGerman.
Language ResolveLanguage(int32_t option, Language windows_language) {
  const LanguageInfo* info = Find(&LanguageInfo::language, Language(option));
  return info ? info->language : windows_language;
}

}  // namespace launcher
