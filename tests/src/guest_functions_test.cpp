/*
 * Checks how calls inside the game find their target: an override where there is one, otherwise
 * the game's own function. A tiny game of four functions is linked in; the first test calls it
 * through the function table, the second runs its endless function on a guest thread and ends it
 * by force.
 */
#include "src/guest_functions.h"

#include <gtest/gtest.h>

#include "rex/runtime.h"
#include "tests/support/eventually.h"
#include "tests/support/log_lines.h"

// Wraps the game's own function, which stays reachable under its __imp__ name, and adds 1000 to
// make the detour visible in r3.
GUEST_OVERRIDE(82000010) {
  __imp__sub_82000010(context, base);
  context.r3.u32 += 1000;
}
void StrumLimitHook(double& f12) { f12 = -1; }

TEST(GuestFunctions, CallsAndTableReachOverridesAndOtherwiseTheGame) {
  // The table is sorted by address, though the game defines 82000010 before 82000008, and a zero
  // entry closes it.
  const PPCFuncMapping* entry = kGuestFunctionTable;
  EXPECT_EQ(entry[0].guest, 0x82000008u);
  EXPECT_EQ(entry[1].guest, 0x82000010u);
  EXPECT_EQ(entry[1].host, reinterpret_cast<uint64_t>(&sub_82000010));
  EXPECT_EQ(entry[2].guest, 0x82000020u);
  EXPECT_EQ(entry[3].guest, 0x82000030u);
  EXPECT_EQ(entry[4].guest | entry[4].host, 0u);

  PPCContext context{};
  reinterpret_cast<PPCFunc*>(entry[2].host)(context, nullptr);
  EXPECT_EQ(context.r3.u32, 10u + 1 + 1000 + 100);  // AntiGhostingHook is not linked: the game's own step runs
  EXPECT_EQ(context.f[12], -1);
}

// Elsewhere it could die with a lock that the program needs to end.
TEST(GuestFunctions, AThreadThatComputesWithoutEndIsStoppedInsideTheGame) {
  const LogLines log;
  rex::GetLoggerRaw(rex::RegisterLogCategory("core"))->set_level(spdlog::level::debug);
  constexpr uint32_t kStarted = 0x82008000;
  const rex::PPCImageInfo image = {0x82000000, 0x1000, 0x82000000, 0x10000, kGuestFunctionTable, 0, nullptr, 0, 1};
  rex::Runtime runtime("", "", "", "", "");
  ASSERT_EQ(runtime.Setup(image, {}), 0u);
  const auto thread = runtime.kernel_state()->CreateThread(0x82000030, kStarted, 0, 0, "busy");
  thread->Resume();
  // The thread gets this address as its argument and stores 1 there before it loops. Without the
  // wait it could be ended before it ever ran.
  EXPECT_TRUE(Eventually([&] { return guest::Load<uint32_t>(runtime.memory()->virtual_membase(), kStarted) == 1; }));
  runtime.kernel_state()->TerminateTitle();
  EXPECT_EQ(log.Matching("thread"), (std::vector<std::string>{"the game's thread 1 \"busy\" is ended by force"}));
}
