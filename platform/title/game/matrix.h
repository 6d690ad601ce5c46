// Points and matrices of the 3D views. A matrix is four rows, each of which gives one component of the result.
#pragma once

#include <array>
#include <cmath>

namespace title {

struct Vector {
  float x = 0, y = 0, z = 0;
  friend Vector operator+(Vector a, Vector b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
  friend Vector operator-(Vector a, Vector b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
  friend Vector operator*(Vector a, float f) { return {a.x * f, a.y * f, a.z * f}; }
};
inline float Dot(Vector a, Vector b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline Vector Cross(Vector a, Vector b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline Vector Normalized(Vector a) { return a * (1 / std::sqrt(Dot(a, a))); }

struct Matrix {
  std::array<std::array<float, 4>, 4> rows{};

  friend Matrix operator*(const Matrix& a, const Matrix& b) {
    Matrix product;
    for (size_t i = 0; i < 4; ++i) {
      for (size_t j = 0; j < 4; ++j) {
        for (size_t k = 0; k < 4; ++k) product.rows[i][j] += a.rows[i][k] * b.rows[k][j];
      }
    }
    return product;
  }
};

inline Matrix LookFrom(Vector eye, Vector forward, Vector up) {  // depth grows forward
  const Vector z = Normalized(forward), x = Normalized(Cross(up, z)), y = Cross(z, x);
  return {
      {{{x.x, x.y, x.z, -Dot(x, eye)}, {y.x, y.y, y.z, -Dot(y, eye)}, {z.x, z.y, z.z, -Dot(z, eye)}, {0, 0, 0, 1}}}};
}

// `fov` is the vertical one in degrees, `width` the factor from vertical to horizontal zoom.
inline Matrix Perspective(float fov, float width, float near_z, float far_z) {
  const float zoom = 1 / std::tan(fov * 0.00872664626f), depth = far_z / (far_z - near_z);
  return {{{{zoom * width, 0, 0, 0}, {0, zoom, 0, 0}, {0, 0, depth, -near_z * depth}, {0, 0, 1, 0}}}};
}

inline Matrix Placed(Vector position, Vector size, float turn) {  // turned around the upright axis
  const float c = std::cos(turn), s = std::sin(turn);
  return {{{{size.x * c, 0, size.z * s, position.x},
            {0, size.y, 0, position.y},
            {-size.x * s, 0, size.z * c, position.z},
            {0, 0, 0, 1}}}};
}

}  // namespace title
