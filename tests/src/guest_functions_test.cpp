#include "src/guest_functions.h"

#include <gtest/gtest.h>

GUEST_OVERRIDE(82000010) {
  __imp__sub_82000010(context, base);
  context.r3.u32 += 1000;
}
void StrumLimitHook(double& f12) { f12 = -1; }

TEST(GuestFunctions, CallsAndTableReachOverridesAndOtherwiseTheGame) {
  const PPCFuncMapping* entry = kGuestFunctionTable;
  EXPECT_EQ(entry[0].guest, 0x82000008u);
  EXPECT_EQ(entry[1].guest, 0x82000010u);
  EXPECT_EQ(entry[1].host, reinterpret_cast<uint64_t>(&sub_82000010));
  EXPECT_EQ(entry[2].guest, 0x82000020u);
  EXPECT_EQ(entry[3].guest | entry[3].host, 0u);

  PPCContext context{};
  reinterpret_cast<PPCFunc*>(entry[2].host)(context, nullptr);
  EXPECT_EQ(context.r3.u32, 10u + 1 + 1000 + 100);  // AntiGhostingHook is not linked: the game's own step runs
  EXPECT_EQ(context.f[12], -1);
}
