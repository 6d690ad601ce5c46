// What the keyboard's bindings are called while it plays an instrument, in the groups that the Controls page shows.
#pragma once

#include <cstdint>
#include <vector>

namespace launcher {

struct BindingSlot {
  int32_t binding;            // 0 to 23; its ordinary name is the text kKeyMoveForward + binding
  const char* glyph;          // empty: a plain pad or fret in glyph_color
  uint32_t glyph_color;       // 0xRRGGBB
  uint32_t glyph_text_color;  // 0xRRGGBB
  const char* label;
  const char* second_label;  // the controller's control that the binding also stands for; may be null
};

struct BindingGroup {
  const char* title;
  std::vector<BindingSlot> slots;
};

// One table serves every kind of drum kit.
const std::vector<BindingGroup>& DrumBindingGroups(int32_t language, bool drum_variant);
const std::vector<BindingGroup>& GuitarBindingGroups(int32_t language);

}  // namespace launcher
