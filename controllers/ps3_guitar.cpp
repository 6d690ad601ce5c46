/*
 * Supplies a whole mapping where there is none, and otherwise swaps the buttons of x and y in a
 * copy of the given one.
 */
#include "controllers/ps3_guitar.h"

namespace controllers {

std::optional<std::string> CorrectPs3GuitarMapping(std::string_view mapping, std::string_view guid) {
  if (mapping.empty()) {
    return std::string(guid) +
           ",PS3 Zarnith guitar,a:b1,b:b2,back:b8,dpdown:h0.4,dpleft:h0.8,dpright:h0.2,dpup:h0.1,guide:b12,"
           "leftshoulder:b4,leftstick:b10,leftx:a0,lefty:a1,rightshoulder:b5,rightstick:b11,rightx:a2,righty:a3,"
           "start:b9,x:b3,y:b0,";
  }
  std::string corrected(mapping);
  const size_t x = corrected.find(",x:b2,"), y = corrected.find(",y:b3,");
  // Both must stand in the wrong place; any other mapping is left alone.
  if (x == std::string::npos || y == std::string::npos) return std::nullopt;
  // In ",x:b2," the digit is four characters on. One digit replaces another, so `y` stays valid.
  corrected[x + 4] = '3';
  corrected[y + 4] = '2';
  return corrected;
}

}  // namespace controllers
