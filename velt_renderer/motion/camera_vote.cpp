/*
 * Finds a projection among a shader's constants, reads it as a matrix, and works out from pairs of
 * such matrices which camera movement gets the most votes. Vote combines a draw's two matrices
 * into one movement and adds it to the first candidate that is close enough, or to a new one.
 * Winner gives the mean of the candidate with the most votes, and votes pile up until Clear.
 * MotionWithin and MaxPixelMotion judge two matrices by where they put sample points of the
 * screen.
 */
#include "velt_renderer/motion/camera_vote.h"

#include <algorithm>
#include <cmath>

namespace velt_renderer {
namespace {

// Once there are this many, a movement that is like none of them only raises the total, which
// makes a clear result harder to reach.
constexpr size_t kMaxCandidates = 16;

struct Vector3 {
  float x, y, z;
};
float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

// Whether these are the rows of a perspective projection: depth goes along with w.
bool IsProjection(Vector3 x, Vector3 y, Vector3 z, Vector3 w) {
  constexpr float kSmallest = 1e-8f;
  const float w_squared = Dot(w, w);
  // Written as a negated condition so that constants that are no numbers fail it too.
  if (!(w_squared > kSmallest && Dot(x, x) > kSmallest && Dot(y, y) > kSmallest)) return false;
  // Splits z into a multiple of w and a rest at right angles to it. For z = (0, 0, 1.001) and w =
  // (0, 0, 1), the multiple is 1.001 and the rest is zero. The rest may be up to 5% as long as w,
  // as 0.05 squared is 0.0025.
  const float along = Dot(z, w) / w_squared;
  const Vector3 rest{z.x - along * w.x, z.y - along * w.y, z.z - along * w.z};
  return along > 0.8f && along < 1.25f && Dot(rest, rest) <= 0.0025f * w_squared;
}

double LargestElement(const Matrix4& matrix) {
  double largest = 0;
  for (const double element : matrix) largest = std::max(largest, std::abs(element));
  return largest;
}

// The squared distance in pixels between what the two make of a point; none when it is behind one of the cameras.
std::optional<double> SquaredMotion(const Matrix4& a, const Matrix4& b, const double (&point)[3], uint32_t width,
                                    uint32_t height) {
  constexpr double kNearestW = 1e-9;
  const auto row = [&](const Matrix4& matrix, int i) {
    const double* const r = &matrix[4 * i];
    return r[0] * point[0] + r[1] * point[1] + r[2] * point[2] + r[3];
  };
  const double w_a = row(a, 3), w_b = row(b, 3);
  if (!(w_a > kNearestW && w_b > kNearestW)) return std::nullopt;
  // After the division by w the screen reaches from -1 to 1, two units for the whole width, hence
  // the half.
  const double dx = (row(a, 0) / w_a - row(b, 0) / w_b) * 0.5 * width;
  const double dy = (row(a, 1) / w_a - row(b, 1) / w_b) * 0.5 * height;
  return dx * dx + dy * dy;
}

}  // namespace

std::optional<ProjectionPlace> FindProjectionConstants(const float (*constants)[4], const uint8_t* registers,
                                                       uint32_t count) {
  for (uint32_t i = 0; i + 3 < count; ++i) {
    // The numbers have to ascend, as VertexConstants::Read lists them; then a difference of 3
    // means four registers in a row. 4, 5, 6, 7 pass, while 4, 5, 7, 8 don't.
    if (registers[i] + 3 != registers[i + 3]) continue;
    const float(*const r)[4] = constants + i;
    const auto row = [&](int k) { return Vector3{r[k][0], r[k][1], r[k][2]}; };
    const auto column = [&](int k) { return Vector3{r[0][k], r[1][k], r[2][k]}; };
    if (IsProjection(row(0), row(1), row(2), row(3))) return ProjectionPlace{i, false};
    if (IsProjection(column(0), column(1), column(2), column(3))) return ProjectionPlace{i, true};
  }
  return std::nullopt;
}

Matrix4 ReadConstantMatrix(const float (*constants)[4], ProjectionPlace place) {
  Matrix4 matrix;
  for (int i = 0; i < 4; ++i) {
    // Constant i becomes column i or row i, so the result is row-major in both cases.
    for (int k = 0; k < 4; ++k) matrix[place.columns ? 4 * k + i : 4 * i + k] = constants[place.position + i][k];
  }
  return matrix;
}

std::optional<Matrix4> InvertMatrix4(const Matrix4& matrix) {
  const double largest = LargestElement(matrix);
  if (!(largest > 0)) return std::nullopt;
  double rows[4][8] = {};  // the matrix, and the identity beside it
  for (int row = 0; row < 4; ++row) {
    std::copy_n(&matrix[4 * row], 4, rows[row]);
    rows[row][4 + row] = 1;
  }
  for (int column = 0; column < 4; ++column) {
    int pivot = column;
    for (int row = column + 1; row < 4; ++row) {
      if (std::abs(rows[row][column]) > std::abs(rows[pivot][column])) pivot = row;
    }
    // The limit is relative to the largest element, so scaling the whole matrix doesn't change
    // whether it counts as invertible.
    if (!(std::abs(rows[pivot][column]) > largest * 1e-12)) return std::nullopt;
    if (pivot != column) std::swap_ranges(rows[column], rows[column] + 8, rows[pivot]);
    const double divisor = rows[column][column];
    for (double& element : rows[column]) element /= divisor;
    // Clears the column above the pivot as well as below it, so the left half ends as the identity
    // and the right half as the inverse, with no back substitution.
    for (int row = 0; row < 4; ++row) {
      if (row == column) continue;
      const double factor = rows[row][column];
      for (int k = 0; k < 8; ++k) rows[row][k] -= factor * rows[column][k];
    }
  }
  Matrix4 inverse;
  for (int row = 0; row < 4; ++row) std::copy_n(rows[row] + 4, 4, &inverse[4 * row]);
  return inverse;
}

Matrix4 Multiply(const Matrix4& a, const Matrix4& b) {
  Matrix4 product{};
  for (int row = 0; row < 4; ++row) {
    for (int k = 0; k < 4; ++k) {
      for (int column = 0; column < 4; ++column) product[4 * row + column] += a[4 * row + k] * b[4 * k + column];
    }
  }
  return product;
}

const Matrix4* CameraVote::Vote(const Matrix4& now, const Matrix4& before) {
  // The same pair again skips the inversion and the search, but still votes below.
  if (!has_last_ || now != last_now_ || before != last_before_) {
    has_last_ = true;
    last_now_ = now;
    last_before_ = before;
    // Both are reset before anything can fail: when the same unusable pair comes again, it gets
    // null further down instead of an older draw's movement.
    last_camera_.reset();
    last_candidate_ = kNone;
    const std::optional<Matrix4> inverse = InvertMatrix4(now);
    if (!inverse) return nullptr;
    // The inverse takes a point from this frame's clip space back to where the draw's vertices
    // start, and `before` takes it on to the last frame's clip space.
    Matrix4 camera = Multiply(before, *inverse);
    // Its sign stays, and with it that of w: what lies before the camera has a positive one.
    if (const double scale = std::abs(camera[15]); scale > 1e-9) {
      // Matrices that differ only by a positive factor move points alike. Dividing by the size of
      // the last element makes them comparable, and lets their sums be averaged.
      for (double& element : camera) element /= scale;
    }
    // A draw without sense would take a candidate's place at every vote: it is like no other, not even like itself.
    if (!std::ranges::all_of(camera, [](double element) { return std::isfinite(element); })) return nullptr;
    last_camera_ = camera;
    last_candidate_ = FindCandidate(camera);
    if (last_candidate_ == kNone && candidates_.size() < kMaxCandidates) {
      last_candidate_ = candidates_.size();
      candidates_.push_back({camera, Matrix4{}, 0});
    }
  }
  if (!last_camera_) return nullptr;
  // Counts usable movements only, including those that found no candidate.
  ++total_;
  if (last_candidate_ != kNone) {
    Candidate& candidate = candidates_[last_candidate_];
    ++candidate.votes;
    for (size_t i = 0; i < 16; ++i) candidate.sum[i] += (*last_camera_)[i];
  }
  return &*last_camera_;
}

size_t CameraVote::FindCandidate(const Matrix4& camera) const {
  const double largest = LargestElement(camera);
  for (size_t i = 0; i < candidates_.size(); ++i) {
    // Compares with the candidate's first matrix, not with its mean, so a candidate can't drift as
    // votes come in. With a largest element of 5, each element may differ by 0.01.
    const Matrix4& reference = candidates_[i].reference;
    const double tolerance = 0.002 * std::max(largest, LargestElement(reference));
    const auto is_near = [&](double a, double b) { return std::abs(a - b) <= tolerance; };
    if (std::equal(camera.begin(), camera.end(), reference.begin(), is_near)) return i;
  }
  return kNone;
}

CameraVote::Result CameraVote::Winner() const {
  const auto best = std::ranges::max_element(candidates_, {}, &Candidate::votes);  // the first of equals
  if (best == candidates_.end()) return {.total = total_};
  Result result{best->sum, best->votes, total_};
  // Never divides by zero: Vote counts the first vote of a candidate in the same call that adds
  // it.
  for (double& element : result.matrix) element /= best->votes;
  return result;
}

void CameraVote::Clear() {
  candidates_.clear();
  total_ = 0;
  // Without this, a repeat of the last pair would skip the search and use last_candidate_ as an
  // index into the emptied list.
  has_last_ = false;
}

bool MotionWithin(const Matrix4& a, const Matrix4& b, uint32_t width, uint32_t height, double limit) {
  constexpr double kPoints[][2] = {{-0.75, -0.75}, {0.75, -0.75}, {0, 0}, {-0.75, 0.75}, {0.75, 0.75}};
  for (const double z : {0.5, 0.99, 0.9999}) {
    for (const auto& [x, y] : kPoints) {
      // Compares squares to save the root. A point behind either camera counts as not having
      // moved.
      if (SquaredMotion(a, b, {x, y, z}, width, height).value_or(0) > limit * limit) return false;
    }
  }
  return true;
}

double MaxPixelMotion(const Matrix4& now, const Matrix4& before, uint32_t width, uint32_t height) {
  double largest = 0;
  // Clip depths at w = 1, crowded towards 1. With 9 places on the screen for each, this makes 45
  // points.
  for (const double z : {0.5, 0.9, 0.99, 0.999, 0.9999}) {
    for (const double y : {-0.75, 0.0, 0.75}) {
      for (const double x : {-0.75, 0.0, 0.75}) {
        largest = std::max(largest, SquaredMotion(now, before, {x, y, z}, width, height).value_or(0));
      }
    }
  }
  return std::sqrt(largest);
}

}  // namespace velt_renderer
