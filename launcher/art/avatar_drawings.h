// The players' built-in pictures, as SVG elements on a square of 100 units. They are shown in a circle.
#pragma once

namespace launcher::art {

extern const char* const kFox;
extern const char* const kOwl;
extern const char* const kRobot;
extern const char* const kCat;
extern const char* const kSkull;
extern const char* const kNobody;  // stands in for a photo

}  // namespace launcher::art
