/*
 * Checks the names at the edges of the register ranges, and that numbers without a name come out
 * as bare hex.
 */
#include "graphics/registers/register_name.h"

#include <gtest/gtest.h>

namespace rex::graphics {
namespace {

TEST(RegisterName, NamesRegistersAndShaderConstants) {
  // Fetch constants have six words: 0x48BF - 0x4800 = 191 = 31 * 6 + 5. Float constants have four:
  // 0x7FF = 511 * 4 + 3, hence W.
  const std::pair<uint32_t, const char*> cases[] = {
      {0x2205, "PA_SU_SC_MODE_CNTL(2205)"},
      {0x2290, "UNKNOWN_2290(2290)"},
      {0x0003, "0003"},
      {0x21F8, "21F8"},
      {0x12345, "12345"},
      {0x4000, "SHADER_CONSTANT_000_X(4000)"},
      {0x47FF, "SHADER_CONSTANT_511_W(47FF)"},
      {0x48BF, "SHADER_CONSTANT_FETCH_31_5(48BF)"},
      {0x48C0, "48C0"},
      {0x4907, "SHADER_CONSTANT_BOOL_224_255(4907)"},
      {0x4927, "SHADER_CONSTANT_LOOP_31(4927)"},
      {0x5002, "SHADER_CONSTANT_FLUSH_FETCH_2(5002)"},
  };
  for (const auto& [number, name] : cases) EXPECT_EQ(RegisterName(number), name);
}

}  // namespace
}  // namespace rex::graphics
