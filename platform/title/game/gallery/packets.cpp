// The same picture through the ways in which the library can hand state to the GPU.
#include "platform/title/game/gallery/pages.h"

namespace title::gallery {
namespace {

using d3d::PacketStyle;

struct Row {
  std::string_view name;
  uint32_t styles;
};
// The first row is the plain case to compare with; the last one combines the four styles, so it
// also shows whether they work together.
constexpr Row kRows[] = {{"AS ALWAYS", 0},
                         {"SHADERS IN PLACE", PacketStyle::kShadersInPlace},
                         {"CONSTANTS LOADED", PacketStyle::kConstantsFromMemory},
                         {"BY INDEX", PacketStyle::kRegistersByIndex},
                         {"IN A BUFFER", PacketStyle::kStateInBuffer},
                         {"ALL OF IT", PacketStyle::kShadersInPlace | PacketStyle::kConstantsFromMemory |
                                           PacketStyle::kRegistersByIndex | PacketStyle::kStateInBuffer}};

void Draw(Frame& frame) {
  d3d::Device& device = At<d3d::Device>(frame.base, kDevice);
  size_t cell = 0;
  for (const Row& row : kRows) {
    NameCell(frame, cell, row.name);
    ExpectColours(frame, cell, {kRed, kGreen, kBlue, kSand});
    SetStates(frame, Blend::kNone, Depth::kOff);
    // Set before the Pen is made, because its constructor already sets shaders, constants and a
    // texture, and these should go out in this style too.
    device.packet_styles = row.styles;
    {
      Pen pen(frame);
      pen.Columns(PictureArea(cell++), {kRed, kGreen, kBlue, kSand});
    }
    // The style stays on the device until it is changed. Without this, the next row's name and
    // expected colours, and whatever is drawn after this page, would use it as well.
    device.packet_styles = 0;
  }
}

}  // namespace

const Page kPacketsPage = {"PACKETS", Draw};

}  // namespace title::gallery
