/*
 * Reads text back out of ImGui's finished draw data. A table from texture coordinates to baked
 * glyphs lets the quads in the vertex buffers be recognised as letters, and the distance from one
 * letter to the next decides where spaces and line breaks go. Shows then looks for its texts in
 * the result, in order. A frame must have been rendered first, since ImGui has no draw data before
 * that.
 */
#include "tests/launcher/drawn_text.h"

#include <array>
#include <cmath>
#include <map>

#include "imgui.h"
#include "imgui_internal.h"

namespace {

struct Letter {
  ImFontBaked* font;
  // Leads into a vector that may move when more glyphs are baked, so the table is built anew for
  // each call.
  const ImFontGlyph* glyph;
};
using PlaceInTexture = std::array<float, 4>;

std::map<PlaceInTexture, Letter> KnownLetters() {
  std::map<PlaceInTexture, Letter> letters;
  auto& fonts = ImGui::GetIO().Fonts->Builder->BakedPool;
  for (int i = 0; i < fonts.Size; ++i) {
    for (const ImFontGlyph& glyph : fonts[i].Glyphs) {
      if (glyph.Visible) letters[{glyph.U0, glyph.V0, glyph.U1, glyph.V1}] = {&fonts[i], &glyph};
    }
  }
  return letters;
}

void Append(std::string& text, unsigned character) {
  char bytes[5];
  text.append(bytes, ImTextCharToUtf8(bytes, character));
}

}  // namespace

std::string DrawnText() {
  const std::map<PlaceInTexture, Letter> letters = KnownLetters();
  std::string text;
  ImVec2 next(-1e6f, -1e6f);  // where the text would go on
  for (const ImDrawList* const list : ImGui::GetDrawData()->CmdLists) {
    const ImVector<ImDrawVert>& corners = list->VtxBuffer;
    for (int i = 0; i + 4 <= corners.Size;) {
      const ImVec2 first = corners[i].uv, last = corners[i + 2].uv;
      const auto letter = letters.find({first.x, first.y, last.x, last.y});
      if (letter == letters.end()) {
        // Other shapes lie between the letters with varying numbers of vertices, so the scan goes
        // on by a single vertex until four fit a letter again.
        ++i;
        continue;
      }
      const auto& [font, glyph] = letter->second;
      const ImVec2 pen(corners[i].pos.x - glyph->X0, corners[i].pos.y - glyph->Y0);
      const float gap = pen.x - next.x, space = font->GetCharAdvance(' ');
      // With a space of 4 pixels, a gap of 2 joins the letters, 3.5 gives a space and 9 a new
      // line. The far-off start value of next makes the text begin with a line break.
      if (std::abs(pen.y - next.y) > 0.5f || gap < -1.0f || gap > 2.0f * space)
        text += '\n';
      else if (gap > 0.75f * space)
        text += ' ';
      Append(text, glyph->Codepoint);
      next = {pen.x + glyph->AdvanceX, pen.y};
      i += 4;
    }
  }
  return text + '\n';
}

testing::AssertionResult Shows(std::initializer_list<std::string> texts) {
  const std::string drawn = DrawnText();
  size_t position = 0;
  for (const std::string& text : texts) {
    // The search goes on from the start of the last find, so the order is kept while neighbouring
    // texts may overlap.
    position = drawn.find(text, position);
    if (position == drawn.npos) return testing::AssertionFailure() << "no \"" << text << "\" in\n" << drawn;
  }
  return testing::AssertionSuccess();
}
