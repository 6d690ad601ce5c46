/*
 * Translates between scancodes and key names through one table that is built at the first lookup
 * and never changes afterwards. Letters, digits and function keys are computed, as their scancodes
 * run on without gaps, and the other names come from a list. KeyName indexes the table, while
 * FindScancode searches it from the start.
 */
#include "controllers/key_names.h"

#include <array>
#include <string>

namespace controllers {
namespace {

struct NamedKey {
  int scancode;
  const char* name;
};

constexpr NamedKey kNamedKeys[] = {
    {40, "Return"},      {41, "Escape"},      {42, "Backspace"},   {43, "Tab"},         {44, "Space"},
    {45, "Minus"},       {46, "Plus"},        {47, "LBracket"},    {48, "RBracket"},    {49, "Backslash"},
    {51, "Semicolon"},   {52, "Quote"},       {53, "Backtick"},    {54, "Comma"},       {55, "Period"},
    {56, "Slash"},       {57, "CapsLock"},    {70, "PrintScreen"}, {71, "ScrollLock"},  {72, "Pause"},
    {73, "Insert"},      {74, "Home"},        {75, "PageUp"},      {76, "Delete"},      {77, "End"},
    {78, "PageDown"},    {79, "Right"},       {80, "Left"},        {81, "Down"},        {82, "Up"},
    {83, "NumLock"},     {84, "NumpadSlash"}, {85, "NumpadStar"},  {86, "NumpadMinus"}, {87, "NumpadPlus"},
    {88, "NumpadEnter"}, {224, "LCtrl"},      {225, "LShift"},     {226, "LAlt"},       {228, "RCtrl"},
    {229, "RShift"},     {230, "RAlt"},
};

// Scancodes that nothing below fills keep an empty string, which means that the key has no name.
std::array<std::string, kScancodeCount> BuildNames() {
  std::array<std::string, kScancodeCount> names;
  for (int i = 0; i < 26; ++i) names[4 + i] = std::string(1, static_cast<char>('A' + i));
  for (int i = 0; i < 10; ++i) {
    // The digit keys run from 1 to 9 and end with 0: i = 0 gives "1" at 30, i = 9 gives "0" at 39.
    // The numpad has the same order.
    const std::string digit(1, static_cast<char>('0' + (i + 1) % 10));
    names[30 + i] = digit;
    names[89 + i] = "Numpad" + digit;
  }
  for (int i = 0; i < 12; ++i) {
    // F1 to F12 are 58 to 69, F13 to F24 are 104 to 115.
    names[58 + i] = "F" + std::to_string(1 + i);
    names[104 + i] = "F" + std::to_string(13 + i);
  }
  for (const NamedKey& key : kNamedKeys) names[key.scancode] = key.name;
  return names;
}

// Built once, even when threads ask at the same time. KeyName's views point into it.
const std::array<std::string, kScancodeCount>& Names() {
  static const std::array<std::string, kScancodeCount> names = BuildNames();
  return names;
}

}  // namespace

std::string_view KeyName(int scancode) {
  return scancode >= 0 && scancode < kScancodeCount ? std::string_view(Names()[scancode]) : std::string_view();
}

std::optional<int> FindScancode(std::string_view name) {
  // Otherwise "" would match the first scancode without a name.
  if (name.empty()) return std::nullopt;
  for (int scancode = 0; scancode < kScancodeCount; ++scancode) {
    if (Names()[scancode] == name) return scancode;
  }
  return std::nullopt;
}

}  // namespace controllers
