/*
 * Embeds three shader texts in the program through the assembler and hands them out as string
 * views, which stay valid as long as the program runs.
 */
#include "velt_renderer/post/published_shaders.h"

// The assembler takes in the files as they are.
#define EMBED(NAME, FILE)                                                                     \
  asm(".section .rdata\n" #NAME ":\n.incbin \"" FILE "\"\n" #NAME "_end:\n.byte 0\n.text\n"); \
  extern const char NAME[] asm(#NAME);                                                        \
  extern const char NAME##_end[] asm(#NAME "_end")

EMBED(smaa_text, PUBLISHED_SHADERS "/smaa/smaa.h");
EMBED(ffx_a_text, PUBLISHED_SHADERS "/fsr1/ffx_a.h");
EMBED(ffx_fsr1_text, PUBLISHED_SHADERS "/fsr1/ffx_fsr1.h");

namespace velt_renderer::published_shaders {

// The length is the distance between the two labels, so the zero byte that EMBED puts after the
// end label isn't counted.
std::string_view Smaa() { return {smaa_text, size_t(smaa_text_end - smaa_text)}; }
std::string_view FfxA() { return {ffx_a_text, size_t(ffx_a_text_end - ffx_a_text)}; }
std::string_view FfxFsr1() { return {ffx_fsr1_text, size_t(ffx_fsr1_text_end - ffx_fsr1_text)}; }

}  // namespace velt_renderer::published_shaders
