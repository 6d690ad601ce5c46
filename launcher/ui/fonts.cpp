/*
 * Loads the interface's faces from the program's resources and merges into each the Windows fonts
 * that the languages' own names need. LoadFonts has to succeed before FontOf is of use. The
 * fallback fonts are looked up once, with the first face, and shared by all. The atlas gets
 * pointers and no ownership, so the font data has to stay in memory as long as the atlas does.
 */
#include "launcher/ui/fonts.h"

#include <windows.h>

#include <array>
#include <cstdio>
#include <string>
#include <string_view>

#include "imgui.h"
#include "imgui_internal.h"
#include "launcher/ui/resources.h"

namespace launcher::ui {
namespace {

// Indexed by face, in the same order as the resources from kFirstFaceResource on.
constexpr std::array<const char*, kFaceCount> kFaceNames = {
    "Source Sans 3 Regular", "Source Sans 3 Medium", "Source Sans 3 SemiBold", "Source Sans 3 Bold", "Oswald Medium",
    "Oswald SemiBold",       "Oswald Bold",
};

// How the languages call themselves: a player who reads only one of them must be able to find it.
constexpr std::string_view kLanguageNames = "Deutsch English Español Français Italiano";

struct CodeRange {
  uint32_t first;
  uint32_t last;
};

// Characters that call for a system font, and the files to try for them in the Windows fonts
// folder.
struct Script {
  std::array<CodeRange, 3> ranges;
  const wchar_t* first_choice;
  const wchar_t* second_choice;
};

constexpr std::array<Script, 3> kScripts = {{
    {{{{0x3040, 0x30FF}, {0x4E00, 0x9FFF}}}, L"YuGothM.ttc", L"msgothic.ttc"},
    {{{{0xAC00, 0xD7AF}, {0x1100, 0x11FF}, {0x3130, 0x318F}}}, L"malgun.ttf", L"gulim.ttc"},
    {{{{0x0400, 0x04FF}}}, L"segoeui.ttf", L"arial.ttf"},
}};

std::array<ImFont*, kFaceCount> faces{};

bool Uses(std::string_view text, const Script& script) {
  const char* const end = text.data() + text.size();
  for (const char* next = text.data(); next < end;) {
    unsigned int character = 0;
    next += ImTextCharFromUtf8(&character, next, end);
    // Slots left out in the table are 0 to 0 and would match character 0, which is why that one
    // never counts.
    for (const CodeRange& range : script.ranges)
      if (character != 0 && character >= range.first && character <= range.last) return true;
  }
  return false;
}

ImFont* AddFace(std::span<const std::byte> data, const ImFontConfig& config, float size) {
  // The atlas only reads it: it isn't the owner.
  void* const font = const_cast<std::byte*>(data.data());
  return ImGui::GetIO().Fonts->AddFontFromMemoryTTF(font, static_cast<int>(data.size()), size, &config);
}

ImFont* LoadFace(int32_t face) {
  const std::span<const std::byte> data = FindResourceData(kFirstFaceResource + face);
  if (data.empty()) return nullptr;

  ImFontConfig config;
  // Otherwise the atlas would free memory that belongs to the resource.
  config.FontDataOwnedByAtlas = false;
  std::snprintf(config.Name, sizeof(config.Name), "%s", kFaceNames[face]);
  ImFont* const font = AddFace(data, config, 16.0f);
  if (!font) return nullptr;

  // Merged after the face itself, these only fill in characters that it lacks.
  for (const std::span<const std::byte> fallback : FallbackFonts()) {
    ImFontConfig merged;
    merged.FontDataOwnedByAtlas = false;
    merged.MergeMode = true;
    merged.DstFont = font;
    AddFace(fallback, merged, 0.0f);
  }
  return font;
}

}  // namespace

std::span<const std::byte> MapSystemFont(const wchar_t* file_name) {
  wchar_t windows[MAX_PATH];
  const UINT length = GetWindowsDirectoryW(windows, MAX_PATH);
  const std::wstring_view name = file_name;
  // The 8 are the seven characters of the folder part and the terminator. A buffer too small makes
  // the call return the length needed, which fails here too, before the buffer is read.
  if (length == 0 || length + 8 + name.size() >= MAX_PATH) return {};

  const std::wstring path = std::wstring(windows, length) + L"\\Fonts\\" + std::wstring(name);
  const HANDLE file = CreateFileW(path.c_str(), GENERIC_READ, FILE_SHARE_READ, nullptr, OPEN_EXISTING, 0, nullptr);
  if (file == INVALID_HANDLE_VALUE) return {};
  LARGE_INTEGER size{};
  const HANDLE mapping =
      GetFileSizeEx(file, &size) ? CreateFileMappingW(file, nullptr, PAGE_READONLY, 0, 0, nullptr) : nullptr;
  // The mapping keeps the file open, and later the view keeps the mapping: neither handle is
  // needed further.
  CloseHandle(file);
  if (!mapping) return {};
  const void* const view = MapViewOfFile(mapping, FILE_MAP_READ, 0, 0, 0);
  CloseHandle(mapping);
  if (!view) return {};
  // The view is never unmapped, so the span stays valid until the program ends.
  return {static_cast<const std::byte*>(view), static_cast<size_t>(size.QuadPart)};
}

const std::vector<std::span<const std::byte>>& FallbackFonts() {
  static const std::vector<std::span<const std::byte>> fonts = [] {
    std::vector<std::span<const std::byte>> found;
    for (const Script& script : kScripts) {
      // The letter ñ is 0xF1 and lies below all the ranges, so the present names need none of
      // these fonts. One Cyrillic letter among them would bring in the third script.
      if (!Uses(kLanguageNames, script)) continue;
      std::span<const std::byte> font = MapSystemFont(script.first_choice);
      if (font.empty()) font = MapSystemFont(script.second_choice);
      // With neither file there the script is left out, and loading goes on.
      if (!font.empty()) found.push_back(font);
    }
    return found;
  }();
  return fonts;
}

bool LoadFonts() {
  for (int32_t face = 0; face < kFaceCount; ++face) {
    faces[face] = LoadFace(face);
    // One missing face fails the whole loading; the faces before it stay set.
    if (!faces[face]) return false;
  }
  return true;
}

// Null until the face is loaded. The index isn't checked: it must be from 0 to kFaceCount - 1.
ImFont* FontOf(int32_t face) { return faces[face]; }

}  // namespace launcher::ui
