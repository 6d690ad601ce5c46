// What a button, a key or a stick is called where it is shown: words, a drawing, or both.
#pragma once

#include <cstdint>
#include <string>

#include "launcher/ui/colours.h"
#include "launcher/ui/icons.h"

namespace launcher {

struct ButtonCaption {
  std::string text;                      // may be empty where the drawing is enough
  int32_t icon = ui::kIconNone;          // behind the text
  uint32_t colour = ui::colours::kText;  // of a face button's letter or shape
};

// A button of SDL's gamepads, or 32 and 33 for the left and right trigger, in the words of the gamepad's family.
ButtonCaption CaptionForButton(int32_t button, int32_t gamepad_type);

}  // namespace launcher
