/*
 * Checks that CompileGlsl gives SPIR-V for each of the three stages, and that a failure gives no
 * words and one line in the log.
 */
#include "velt_renderer/device/glsl.h"

#include <gtest/gtest.h>

#include "tests/support/log_lines.h"

using namespace velt_renderer;

TEST(Glsl, CompilesTheRenderersOwnShaders) {
  const struct {
    GlslStage stage;
    const char* source;
  } cases[] = {
      {GlslStage::kVertex, "void main() { gl_Position = vec4(gl_VertexIndex); }"},
      {GlslStage::kPixel, "layout(location = 0) out vec4 color; void main() { color = gl_FragCoord; }"},
      {GlslStage::kCompute, "#version 450\nlayout(local_size_x = 8) in; void main() {}"},
  };
  for (const auto& row : cases) {
    const std::vector<uint32_t> words = CompileGlsl(row.stage, row.source, "test");
    // A SPIR-V module opens with five header words, the second being its version, here 1.3. The
    // assertion also keeps `words[1]` from being read in an empty list.
    ASSERT_GT(words.size(), 5u) << row.source;
    EXPECT_EQ(words[1], 0x00010300u);
  }
}

TEST(Glsl, SaysWhatIsWrong) {
  const LogLines log;
  EXPECT_TRUE(CompileGlsl(GlslStage::kPixel, "#include \"other\"\nvoid main() {}", "includes").empty());
  EXPECT_EQ(log.Matching("[velt_renderer] GLSL includes: ERROR").size(), 1u);
  // This compiles, but has no main, so it fails at linking.
  EXPECT_TRUE(CompileGlsl(GlslStage::kPixel, "void other() {}", "endless").empty());
  EXPECT_EQ(log.Matching("[velt_renderer] GLSL endless (link): ").size(), 1u);
}
