/*
 * Has the assembler place two font files in the library's read-only data, and returns each as a
 * span from its start label to its end label. The bytes last as long as the library is loaded, and
 * nobody may free or change them.
 */
#include "fonts.h"

// FONT_FOLDER is given by the build.
#define EMBED(name, file)                    \
  asm(".section .rdata,\"dr\"\n.balign 16\n" \
      ".globl " name "\n.globl " name "_end\n" name ":\n.incbin \"" FONT_FOLDER "/" file "\"\n" name "_end:\n.text\n")

EMBED("regular_font", "SourceSans3_400Regular.ttf");
EMBED("semibold_font", "SourceSans3_600SemiBold.ttf");

extern "C" const uint8_t regular_font[], regular_font_end[], semibold_font[], semibold_font_end[];

namespace rex::ui {

std::span<const uint8_t> RegularFont() { return {regular_font, regular_font_end}; }
std::span<const uint8_t> SemiBoldFont() { return {semibold_font, semibold_font_end}; }

}  // namespace rex::ui
