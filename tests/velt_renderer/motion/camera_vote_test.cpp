/*
 * Checks how objects vote on the camera's motion between two frames, and how a projection matrix
 * is found among shader constants. Vote gets an object's whole transform now and before, and
 * points to the matrix that leads from now to before. For an object that stood still its own place
 * cancels out, which leaves the camera's motion alone, so such votes agree and Winner returns
 * their matrix.
 */
#include "velt_renderer/motion/camera_vote.h"

#include <gtest/gtest.h>

#include <cmath>

namespace velt_renderer {
namespace {

Matrix4 Projection() {
  constexpr double kNear = 0.1, kFar = 1000;
  // Depth runs from 0 at a z of 0.1 to 1 at 1000, and w is z itself.
  return {1, 0, 0, 0, 0, 1.7, 0, 0, 0, 0, kFar / (kFar - kNear), -kNear * kFar / (kFar - kNear), 0, 0, 1, 0};
}

Matrix4 Place(double angle, double x, double y, double z) {  // turned around y, then moved
  return {std::cos(angle), 0, std::sin(angle), x, 0, 1, 0, y, -std::sin(angle), 0, std::cos(angle), z, 0, 0, 0, 1};
}

double Difference(const Matrix4& a, const Matrix4& b) {
  double largest = 0;
  for (int i = 0; i < 16; ++i) largest = std::max(largest, std::abs(a[i] - b[i]));
  return largest;
}

TEST(CameraVote, TheStandingObjectsFindTheCamera) {
  const Matrix4 camera_before = Multiply(Projection(), Place(0.10, 0, -1, 5)),
                camera_now = Multiply(Projection(), Place(0.11, 0.02, -1, 4.9));
  Matrix4 expected = Multiply(camera_before, *InvertMatrix4(camera_now));  // to where things were
  // A projective matrix means the same at any scale; with its last element at 1 it can be compared
  // with the winner's.
  const double scale = expected[15];
  for (double& element : expected) element /= scale;

  CameraVote vote;
  std::vector<Matrix4> standing, moving;
  for (int i = 0; i < 80; ++i) {
    const bool moves = i % 4 == 3;  // 20 of them
    const Matrix4 before = Place(0.3 * i, i % 7 - 3, i % 3, 10 + i),
                  now = Place(0.3 * i + (moves ? 0.05 * i : 0), i % 7 - 3 + (moves ? 0.1 : 0), i % 3, 10 + i);
    const Matrix4* const camera = vote.Vote(Multiply(camera_now, now), Multiply(camera_before, before));
    ASSERT_TRUE(camera);
    (moves ? moving : standing).push_back(*camera);
  }
  const CameraVote::Result winner = vote.Winner();
  EXPECT_TRUE(winner.IsClear());
  EXPECT_EQ(winner.votes, 60u);
  EXPECT_EQ(winner.total, 80u);
  EXPECT_LT(Difference(winner.matrix, expected), 1e-6);
  for (const Matrix4& camera : standing) EXPECT_TRUE(MotionWithin(winner.matrix, camera, 1280, 720, 0.1));
  for (const Matrix4& camera : moving) EXPECT_FALSE(MotionWithin(winner.matrix, camera, 1280, 720, 0.1));
  EXPECT_GT(MaxPixelMotion(winner.matrix, Place(0, 0, 0, 0), 1280, 720), 1);
}

// By more than the near plane's distance in a frame.
TEST(CameraVote, SeesObjectsComeAndGoFast) {
  const Matrix4 still = Place(0, 0, 0, 0);
  // A step of 1 is ten times the near distance of 0.1, and its vote must still differ from a
  // camera at rest.
  for (const double step : {-1.0, 1.0}) {
    CameraVote vote;
    const Matrix4* const camera =
        vote.Vote(Multiply(Projection(), Place(0, 0, 0, 5)), Multiply(Projection(), Place(0, 0, 0, 5 + step)));
    ASSERT_TRUE(camera);
    EXPECT_FALSE(MotionWithin(still, *camera, 1280, 720, 0.1)) << step;
  }
}

TEST(CameraVote, CountsWhatFindsNoPlaceOnlyInTheTotal) {
  CameraVote vote;
  EXPECT_EQ(vote.Winner().votes, 0u);
  const Matrix4 identity = Place(0, 0, 0, 0);
  for (int i = 0; i < 17; ++i) EXPECT_TRUE(vote.Vote(identity, Place(0, i, 0, 0)));
  // This matrix is that of i = 16, yet no group reaches two votes: neither of the two found a free
  // place, and they count in the total alone, 17 + 1 = 18.
  EXPECT_TRUE(vote.Vote(identity, Place(0, 16, 0, 0)));  // the same again
  EXPECT_EQ(vote.Winner().votes, 1u);
  EXPECT_EQ(vote.Winner().total, 18u);
  for (int i = 0; i < 2; ++i) EXPECT_FALSE(vote.Vote(Matrix4{}, identity));  // can't be inverted
  EXPECT_FALSE(vote.Vote(identity, Place(0, std::nan(""), 0, 0)));
  EXPECT_EQ(vote.Winner().total, 18u);
  vote.Clear();
  EXPECT_EQ(vote.Winner().total, 0u);
}

TEST(ProjectionConstants, AreFoundAsRowsAndAsColumns) {
  const Matrix4 matrix = Multiply(Projection(), Place(0.5, 1, 2, 3));
  float constants[9][4] = {{1, 2, 3, 4}, {1, 0, 0, 0}};
  uint8_t registers[9] = {0, 1, 7, 8, 9, 10, 20, 21, 22};
  for (const bool columns : {false, true}) {
    for (int i = 0; i < 16; ++i) {
      // Element 3, first row and last column, goes to constants[2][3] as rows and to
      // constants[5][0] as columns.
      constants[2 + (columns ? i % 4 : i / 4)][columns ? i / 4 : i % 4] = static_cast<float>(matrix[i]);
    }
    const std::optional<ProjectionPlace> place = FindProjectionConstants(constants, registers, 9);
    ASSERT_TRUE(place);
    // The position counts entries of the arrays, not registers: entry 2 is register 7.
    EXPECT_EQ(place->position, 2u);
    EXPECT_EQ(place->columns, columns);
    EXPECT_LT(Difference(ReadConstantMatrix(constants, *place), matrix), 1e-5);
  }
  registers[5] = 11;  // not neighbours
  EXPECT_FALSE(FindProjectionConstants(constants, registers, 9));
}

}  // namespace
}  // namespace velt_renderer
