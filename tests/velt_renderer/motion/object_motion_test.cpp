/*
 * Checks how ObjectMotion matches draws with those of the frame before. Record files a draw's
 * constants under a key, EndFrame turns the frame into the past, and a later Record with that key
 * gets the nearest earlier constants. Null can mean that no past is known or that nothing moved;
 * the optional last argument tells the two apart.
 */
#include "velt_renderer/motion/object_motion.h"

#include <gtest/gtest.h>

namespace velt_renderer {
namespace {

using Constant = ObjectMotion::Constant;

// A draw with the view's constant in register 5, and one of its own in register 9.
const Constant* Record(ObjectMotion& motion, uint64_t key, float view, float own, const Constant** previous = nullptr) {
  const Constant constants[] = {{{view, 0, 0, 0}}, {{own, 0, 0, 0}}};
  const uint8_t registers[] = {5, 9};
  return motion.Record(key, constants, registers, 2, previous);
}

TEST(ObjectMotion, LeavesOutWhatTheWholeViewShares) {
  constexpr uint8_t kOther[] = {6}, kShared[] = {5};
  for (const auto& [users, is_shared] : {std::pair{6, true}, {4, false}}) {
    ObjectMotion motion;
    for (const float camera : {1.0f, 2.0f}) {
      for (int draw = 0; draw < 10; ++draw) {
        const Constant constant{{draw < users ? camera : static_cast<float>(draw), 0, 0, 0}};
        const Constant* previous = nullptr;
        // Six of ten draws following the camera count as the whole view, so their motion is left
        // out; four of ten do not. The other draws keep their own number in register 6.
        const Constant* const moved = motion.Record(draw, &constant, draw < users ? kShared : kOther, 1, &previous);
        if (camera == 1 || draw >= users) continue;
        ASSERT_TRUE(previous);
        EXPECT_EQ(moved != nullptr, !is_shared) << users;
        EXPECT_EQ(previous->values[0], 1);
      }
      motion.EndFrame();
    }
  }
}

TEST(ObjectMotion, GivesTheNearestOfAlikeDraws) {
  ObjectMotion motion;
  EXPECT_FALSE(Record(motion, 1, 0, 10));
  Record(motion, 1, 0, 16);
  Record(motion, 2, 0, 50);
  motion.EndFrame();
  // 13 is 3 away from both 10 and 16. The view's constant is 0, so the sum is the 10 alone.
  EXPECT_EQ(Record(motion, 1, 0, 13)->values[0] + Record(motion, 1, 0, 13)[1].values[0], 10);  // the first of equals
  EXPECT_EQ(Record(motion, 1, 0, 14)[1].values[0], 16);
  EXPECT_EQ(Record(motion, 2, 0, 90)[1].values[0], 50);
  const Constant* previous = nullptr;
  EXPECT_FALSE(Record(motion, 1, 0, 16, &previous));  // it stands still
  EXPECT_TRUE(previous);
  EXPECT_FALSE(Record(motion, 3, 0, 0, &previous));
  EXPECT_FALSE(previous);
  // The two records of 13, then 14, 90 and 16 had a past; 16 stood still, which leaves four found.
  const ObjectMotion::Counts counts = motion.TakeCounts();
  EXPECT_EQ(counts.matched, 5);
  EXPECT_EQ(counts.found, 4);
}

TEST(ObjectMotion, ComparesAroundATransform) {
  ObjectMotion motion;
  const Constant a[6] = {{{1}}, {{2}}, {{3}}, {{4}}, {{5}}, {{6}}};
  Constant b[6];
  std::copy_n(a, 6, b);
  const uint8_t registers[] = {0, 1, 2, 3, 4, 5};
  motion.Record(1, a, registers, 6);
  motion.EndFrame();
  b[1].values[3] = b[4].values[0] = 9;
  motion.Record(1, b, registers, 6);
  // Registers 1 and 4 differ. The bounds leave out 1 to 4, with the end not included, so narrowing
  // either side uncovers a difference.
  EXPECT_TRUE(motion.SameConstants(a, b, 1, 5));
  EXPECT_FALSE(motion.SameConstants(a, b, 2, 5));
  EXPECT_FALSE(motion.SameConstants(a, b, 1, 4));
}

}  // namespace
}  // namespace velt_renderer
