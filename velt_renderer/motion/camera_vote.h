// Finds how the camera of the main 3D view moved since the last frame. The game never says it: it leaves a projection
// among the float constants of each draw's vertex shader. From a draw's projections of this frame and the last follows
// the matrix that carries points of this frame's clip space to where they were in the last one's. The draws of what
// stands still agree on it, those of moving objects don't: the draws of a view vote.
//
// Matrices are row-major and applied to column vectors.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

namespace velt_renderer {

using Matrix4 = std::array<double, 16>;

// Where a perspective projection lies among a vertex shader's constants.
struct ProjectionPlace {
  uint32_t position;  // of its first constant
  bool columns;       // the constants are its columns, not its rows
};

// `constants` are four floats each, `registers` their numbers.
std::optional<ProjectionPlace> FindProjectionConstants(const float (*constants)[4], const uint8_t* registers,
                                                       uint32_t count);
Matrix4 ReadConstantMatrix(const float (*constants)[4], ProjectionPlace place);
std::optional<Matrix4> InvertMatrix4(const Matrix4& matrix);
Matrix4 Multiply(const Matrix4& a, const Matrix4& b);

class CameraVote {
 public:
  struct Result {
    Matrix4 matrix{};
    uint32_t votes = 0;
    uint32_t total = 0;
    // Whether enough draws agree.
    bool IsClear() const { return votes >= 8 && 2 * votes >= total; }
  };

  // A draw's projection of this frame and of the last one. Gives what the camera would have done; null when the first
  // can't be inverted, or an element is no number. Valid until the next vote.
  const Matrix4* Vote(const Matrix4& now, const Matrix4& before);
  Result Winner() const;  // 0 votes: there is none
  void Clear();

 private:
  struct Candidate {
    Matrix4 reference;
    Matrix4 sum;
    uint32_t votes;
  };
  static constexpr size_t kNone = SIZE_MAX;

  size_t FindCandidate(const Matrix4& camera) const;

  std::vector<Candidate> candidates_;
  uint32_t total_ = 0;
  // Of the last vote: draws of one object vote alike, one after the other.
  bool has_last_ = false;
  Matrix4 last_now_, last_before_;
  std::optional<Matrix4> last_camera_;
  size_t last_candidate_ = kNone;
};

// How far points of the screen lie apart that the two matrices make of the same one, in pixels. Points behind the
// camera don't count.
bool MotionWithin(const Matrix4& a, const Matrix4& b, uint32_t width, uint32_t height, double limit);
double MaxPixelMotion(const Matrix4& now, const Matrix4& before, uint32_t width, uint32_t height);

}  // namespace velt_renderer
