// What the program carries inside itself: the fonts and the background picture, used in place.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace launcher::ui {

inline constexpr int32_t kFirstFaceResource = 201;  // the seven faces in the order of Face
inline constexpr int32_t kBackgroundResource = 213;

std::span<const std::byte> FindResourceData(int32_t id);  // empty when it is missing

}  // namespace launcher::ui
