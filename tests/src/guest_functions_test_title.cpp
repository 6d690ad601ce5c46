// A game of four functions: the third calls the first two and asks two hooks, the last computes without end.
#include <immintrin.h>

#include "src/guest_functions.h"

GUEST_FUNCTION(82000010) { context.r3.u32 += 1; }
GUEST_FUNCTION(82000008) { context.r3.u32 += 10; }
GUEST_FUNCTION(82000020) {
  sub_82000008(context, base);
  sub_82000010(context, base);
  StrumLimitHook(context.f[12]);
  if (!AntiGhostingHook()) context.r3.u32 += 100;
}
GUEST_FUNCTION(82000030) {
  guest::Store<uint32_t>(base, context.r3.u32, 1);
  for (;;) _mm_pause();
}
