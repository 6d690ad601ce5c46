// The launcher's languages and how one of them is chosen.
#pragma once

#include <cstdint>

namespace launcher {

// Numbered as on the console. Any other number stands for English.
enum Language : int32_t { kEnglish = 1, kGerman = 3, kFrench = 4, kSpanish = 5, kItalian = 6 };

// Where a language stands in every table that has a value for each: in the enumeration's order.
inline constexpr int32_t kLanguageCount = 5;
int32_t LanguagePosition(int32_t language);

// The language's own name for itself.
const char* LanguageName(int32_t language);

// The launcher's language for a language id of Windows (LANGID), whatever its region.
Language LanguageOfWindowsId(uint16_t windows_id);

// The language that Windows shows its own texts in.
Language WindowsLanguage();

// The language for the option: one of ours as it is, anything else (0: automatic) follows Windows.
Language ResolveLanguage(int32_t option, Language windows_language = WindowsLanguage());

}  // namespace launcher
