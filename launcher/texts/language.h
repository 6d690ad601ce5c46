// The launcher's languages and how one of them is chosen.
#pragma once

#include <cstdint>

namespace launcher {

// Numbered as on the console. Any other number stands for English.
enum Language : int32_t { kEnglish = 1, kGerman = 3, kFrench = 4, kSpanish = 5, kItalian = 6 };

// The language's own name for itself.
const char* LanguageName(int32_t language);

// The launcher's language for a language id of Windows (LANGID), whatever its region.
int32_t LanguageOfWindowsId(uint16_t windows_id);

// The language that Windows shows its own texts in.
int32_t WindowsLanguage();

// The language for the option: one of ours as it is, anything else (0: automatic) follows Windows.
int32_t ResolveLanguage(int32_t option, int32_t windows_language = WindowsLanguage());

}  // namespace launcher
