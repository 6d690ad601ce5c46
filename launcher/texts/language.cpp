#include "launcher/texts/language.h"

#include <algorithm>
#include <iterator>

#ifdef _WIN32
#include <windows.h>
#endif

namespace launcher {
namespace {

struct LanguageInfo {
  int32_t language;
  int windows_id;  // the primary language of a LANGID
  const char* name;
};

constexpr LanguageInfo kLanguages[] = {
    {kEnglish, 9, "English"},  {kGerman, 7, "Deutsch"},    {kFrench, 12, "Français"},
    {kSpanish, 10, "Español"}, {kItalian, 16, "Italiano"},
};

template <typename Value>
const LanguageInfo* Find(Value LanguageInfo::*field, Value value) {
  const auto found = std::ranges::find(kLanguages, value, field);
  return found == std::end(kLanguages) ? nullptr : found;
}

}  // namespace

const char* LanguageName(int32_t language) {
  const LanguageInfo* info = Find(&LanguageInfo::language, language);
  return info ? info->name : "English";
}

int32_t LanguageOfWindowsId(uint16_t windows_id) {
  const LanguageInfo* info = Find(&LanguageInfo::windows_id, windows_id & 0x3FF);
  return info ? info->language : kEnglish;
}

int32_t WindowsLanguage() {
#ifdef _WIN32
  return LanguageOfWindowsId(GetUserDefaultUILanguage());
#else
  return kEnglish;
#endif
}

int32_t ResolveLanguage(int32_t option, int32_t windows_language) {
  return Find(&LanguageInfo::language, option) ? option : windows_language;
}

}  // namespace launcher
