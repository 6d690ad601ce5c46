// The texts that the title's code and data name by guest address. The image tool writes them into the image.
#pragma once

#include <cstdint>
#include <string_view>

namespace title {

struct GuestText {
  uint32_t address;
  std::string_view text;
};

constexpr GuestText kTexts[] = {
    // Types of controllers.
    {0x8214DE90, "joypad_guitar"},
    {0x8214DEA0, "joypad"},
    {0x8214DEA8, "guitar"},
    {0x8214DEB0, "drums"},
    {0x8214DEB8, "ro_guitar_xbox"},
    // Screens and panels.
    {0x8214DF00, "splash_screen"},
    {0x8214DF10, "song_screen"},
    {0x8214DF20, "results_screen"},
    {0x8214DF30, "intro_screen"},
    {0x8214DF40, "intro_movie_panel"},
    {0x8214DF58, "pause_screen"},
    {0x8214DF68, "gallery_screen"},
    // Keys of a track configuration.
    {0x8214DF80, "y_pos"},
    {0x8214DF88, "z_pos"},
    {0x8214DF90, "fov"},
    {0x8214DF98, "pitch"},
    {0x8214DFA0, "fade_start"},
    {0x8214DFB0, "fade_length"},
    {0x8214DFC0, "track_speed"},
    {0x8214DFD0, "track"},
    // Files.
    {0x8214E000, "save"},
    {0x8214E008, "save:\\progress"},
    {0x8214E018, "game:\\gallery.txt"},
};

// The guest address of one of the texts above.
consteval uint32_t TextAddress(std::string_view text) {
  for (const GuestText& row : kTexts) {
    if (row.text == text) return row.address;
  }
  throw "not in the table";
}

}  // namespace title
