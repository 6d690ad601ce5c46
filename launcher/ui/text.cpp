/*
 * Measures and draws UTF-8 text in Dear ImGui's fonts, placing lines by fixed measures of each
 * font family. PixelSize, LineHeight and BaselineOf turn a style into pixels at the current scale,
 * and the other functions build on them. DrawText does the drawing for the centred, on-line and
 * wrapped variants, which work out positions with MeasureText. ToUpper and Ellipsize return new
 * strings and draw nothing.
 */
#include "launcher/ui/text.h"

#include <windows.h>

#include <algorithm>
#include <cmath>

#include "imgui_internal.h"
#include "launcher/shell/log.h"
#include "launcher/ui/scale.h"

namespace launcher::ui {
namespace {

// A face's own measures, in units of the text size.
struct FamilyMetrics {
  float pixel_size;  // what the rasteriser calls the size: from the highest ascender to the lowest descender
  float line_height;
  float baseline;  // below the top of the line
};

constexpr FamilyMetrics kTextFamily = {1.424f, 1.424f, 1.024f};
constexpr FamilyMetrics kDisplayFamily = {1.482f, 1.482f, 1.193f};

constexpr std::string_view kEllipsis = "\xE2\x80\xA6";

const FamilyMetrics& MetricsOf(const TextStyle& style) {
  // Relies on the order of Face, in which the text faces come before the display ones.
  return style.font < kDisplayMedium ? kTextFamily : kDisplayFamily;
}

// One character further, also through damaged text.
const char* NextCharacter(const char* text, const char* end) {
  // The step of at least one byte keeps loops over the text from standing still.
  unsigned int character = 0;
  return text + std::max(ImTextCharFromUtf8(&character, text, end), 1);
}

float WidthOf(const TextStyle& style, const char* text, const char* end) {
  return FontOf(style.font)->CalcTextSizeA(PixelSize(style), FLT_MAX, 0.0f, text, end).x;
}

bool IsContinuation(char byte) { return (byte & 0xC0) == 0x80; }

std::string_view WithoutTrailingBlanks(std::string_view text) {
  const size_t last = text.find_last_not_of(' ');
  return text.substr(0, last == text.npos ? 0 : last + 1);
}

}  // namespace

// Rounded to whole pixels, unlike the line height: size 16 in a text face at scale 1 gives 22.784,
// so 23 here and 22.784 there.
float PixelSize(const TextStyle& style) { return Snap(MetricsOf(style).pixel_size * Scaled(style.size)); }

float LineHeight(const TextStyle& style) { return MetricsOf(style).line_height * Scaled(style.size); }

float BaselineOf(const TextStyle& style) { return MetricsOf(style).baseline * Scaled(style.size); }

ImVec2 MeasureText(const TextStyle& style, std::string_view text) {
  // An empty text still has a line's height, so layouts don't collapse.
  if (text.empty()) return {0.0f, LineHeight(style)};
  const char* const end = text.data() + text.size();
  float width = WidthOf(style, text.data(), end);
  if (style.tracking != 0.0f) {
    int32_t characters = 0;
    for (const char* next = text.data(); next < end; next = NextCharacter(next, end)) ++characters;
    // Tracking of 0.05 at size 20 adds one pixel for each character at scale 1.
    width += style.tracking * static_cast<float>(characters) * Scaled(style.size);
  }
  return {width, LineHeight(style)};
}

void DrawText(const TextStyle& style, ImVec2 position, uint32_t colour, std::string_view text, float box_height) {
  if (text.empty()) return;
  ImFont* const font = FontOf(style.font);
  const float pixel_size = PixelSize(style);
  const float line_height = LineHeight(style);
  const float line_top = position.y + ((box_height > 0.0f ? box_height : line_height) - line_height) * 0.5f;
  const float baseline = line_top + BaselineOf(style);
  // AddText takes the top of the font's box, and the baseline lies Ascent below that. Subtracting
  // it puts the glyphs on the baseline worked out from the family's measures.
  ImVec2 pen(position.x, baseline - font->GetFontBaked(pixel_size)->Ascent);

  ImDrawList* const draw_list = ImGui::GetWindowDrawList();
  const char* const end = text.data() + text.size();
  if (style.tracking == 0.0f) {
    draw_list->AddText(font, pixel_size, Snap(pen), colour, text.data(), end);
    return;
  }
  for (const char* character = text.data(); character < end;) {
    const char* const next = NextCharacter(character, end);
    draw_list->AddText(font, pixel_size, Snap(pen), colour, character, next);
    // The pen keeps its fraction and only the drawn position is snapped, so rounding errors don't
    // add up along the line.
    pen.x += WidthOf(style, character, next) + style.tracking * Scaled(style.size);
    character = next;
  }
}

void DrawCentredText(const TextStyle& style, ImVec2 top_middle, uint32_t colour, std::string_view text,
                     float box_height) {
  DrawText(style, {top_middle.x - MeasureText(style, text).x * 0.5f, top_middle.y}, colour, text, box_height);
}

float DrawTextOnLine(const TextStyle& style, float x, float middle, uint32_t colour, std::string_view text) {
  DrawText(style, {x, middle - LineHeight(style) * 0.5f}, colour, text);
  return x + MeasureText(style, text).x;
}

// Each pass takes one line, up to a newline or the wrap position. Without drawing it takes the
// same steps, so the measured height equals the drawn one.
float DrawWrappedText(const TextStyle& style, ImVec2 position, float wrap_width, float line_spacing, uint32_t colour,
                      std::string_view text, bool draw, float alignment) {
  const float advance = line_spacing * Scaled(style.size);
  const char* const end = text.data() + text.size();
  float height = 0.0f;
  for (const char* start = text.data(); start < end;) {
    const char* wrap = FontOf(style.font)->CalcWordWrapPosition(PixelSize(style), start, end, wrap_width);
    // When not even one character has room, one is taken all the same, or the loop would never
    // end. The loop after it completes a character of several bytes.
    if (wrap <= start) wrap = start + 1;
    while (wrap < end && IsContinuation(*wrap)) ++wrap;
    const char* const line_end = std::find(start, wrap, '\n');

    if (draw) {
      const std::string_view line = WithoutTrailingBlanks({start, static_cast<size_t>(line_end - start)});
      // Trailing blanks are gone by now, so the visible text is aligned: a line of 150 in a width
      // of 200 moves by 25 at 0.5.
      const float shift = alignment > 0.0f ? (wrap_width - MeasureText(style, line).x) * alignment : 0.0f;
      DrawText(style, {position.x + shift, position.y + height}, colour, line, advance);
    }
    height += advance;

    start = line_end;
    // A newline is stepped over and the next line keeps its leading blanks; after a wrap the
    // blanks at the break are dropped.
    if (line_end < end && *line_end == '\n')
      ++start;
    else
      while (start < end && *start == ' ') ++start;
  }
  return height;
}

std::string ToUpper(std::string_view text) {
  std::wstring wide = FromUtf8(text);
  // Converts in place, one UTF-16 unit for another, so the length stays the same.
  CharUpperBuffW(wide.data(), static_cast<DWORD>(wide.size()));
  return ToUtf8(wide);
}

// Halves the range in which the last character that has room lies: measuring is slow.
std::string Ellipsize(const TextStyle& style, std::string_view text, float maximum_width) {
  if (MeasureText(style, text).x <= maximum_width) return std::string(text);
  const auto shortened = [&](size_t characters) {
    return std::string(WithoutTrailingBlanks(files::Utf8Prefix(text, characters))).append(kEllipsis);
  };
  // The text with this many characters is taken to fit, and with too_long not, until the two are
  // neighbours. If 5 of 8 have room, the middles are 4, 6 and 5, and 5 remains. At 0 the ellipsis
  // alone is returned, even if it is wider than the maximum.
  size_t fitting = 0;
  for (size_t too_long = files::Utf8Length(text); fitting + 1 < too_long;) {
    const size_t middle = (fitting + too_long) / 2;
    (MeasureText(style, shortened(middle)).x <= maximum_width ? fitting : too_long) = middle;
  }
  return shortened(fitting);
}

}  // namespace launcher::ui
