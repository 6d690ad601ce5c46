// The built-in title, its draws verified while it plays: what the state tracker rebuilds is what the GPU plugin draws
// with.
#include <gtest/gtest.h>

#include "tests/support/eventually.h"
#include "tests/support/windows_program.h"

TEST(DrawVerificationProgram, FindsNoDifferenceInTheBuiltInTitle) {
  const VirtualDisplay display;
  const Installation installation(display);
  WindowsProgram game(installation, "Quorvane.exe",
                      {"--velt_renderer_verify=true", "--velt_renderer_verify_at=700",
                       "--velt_renderer_verify_frames=3", "--velt_renderer_trace=true"});
  std::string log;
  Eventually([&] {
    log = game.Output();
    return !game.Running() || log.find("shaders with memexport") != log.npos;
  });
  EXPECT_NE(log.find("DrawIndexedVertices="), log.npos);  // a frame of all kinds of draws
  EXPECT_NE(log.find("draw calls fully match the rebuilt state (100.0 %)"), log.npos)
      << log.substr(log.find("verify: "));
  EXPECT_NE(log.find("render state mismatches: none"), log.npos);

  display.WaitForWindow("^Velloran: Corvenna$");
  for (const auto& [key, answer] : {std::pair("F9", "trace: end of dumped frame "), {"F10", "verify: capturing "}}) {
    const size_t now = game.Output().size();
    display.Key(key);
    const bool answered =
        Eventually([&, answer = answer] { return !game.Running() || game.Output().find(answer, now) != log.npos; });
    EXPECT_TRUE(answered && game.Running()) << key;
  }
}
