#include "launcher/art/icon_drawings.h"

namespace launcher::art {

// clang-format off
const std::array<const char*, 44> kIconDrawings = {
    "",
    // play
    "<path d='M7 5.9c0-1.4 1.5-2.2 2.7-1.5l9.3 6.1c1.1.7 1.1 2.3 0 3l-9.3 6.1c-1.2.7-2.7-.1-2.7-1.5z'/>",
    // trophy
    "<path d='M7.5 3.5h9v6a4.5 4.5 0 0 1-9 0z'/><path d='M7.5 5.5H4v1.4c0 2.1 1.5 3.7 3.6 3.9'/>"
    "<path d='M16.5 5.5H20v1.4c0 2.1-1.5 3.7-3.6 3.9'/><path d='M12 14v3'/><path d='M8.5 20.5c0-2 1.5-3.5 3.5-3.5s3.5 1.5 3.5 3.5z'/>",
    // game controller
    "<path d='M7.5 5.5h9a4.6 4.6 0 0 1 4.5 3.7l1.1 6a2.7 2.7 0 0 1-4.8 2.1L15.5 15h-7l-1.8 2.3a2.7 2.7 0 0 1-4.8-2.1l1.1-6a4.6 4.6 0 0 1 4.5-3.7z'/>"
    "<path d='M8.4 8.4v3.6M6.6 10.2h3.6'/><circle cx='14.2' cy='11.4' r='1.1' fill='#FFFFFF' stroke='none'/><circle cx='17' cy='9' r='1.1' fill='#FFFFFF' stroke='none'/>",
    // sliders
    "<path d='M3.5 6h8.8M16.7 6h3.8M3.5 12h2.8M10.7 12h9.8M3.5 18h8.8M16.7 18h3.8'/>"
    "<circle cx='14.5' cy='6' r='2.2'/><circle cx='8.5' cy='12' r='2.2'/><circle cx='14.5' cy='18' r='2.2'/>",
    // refresh
    "<path d='M20 14a8.25 8.25 0 1 1-.7-5.5'/><path d='M19.8 3.8v4.9h-4.9'/>",
    // reset
    "<path d='M4 14a8.25 8.25 0 1 0 .7-5.5'/><path d='M4.2 3.8v4.9h4.9'/>",
    // heart
    "<path d='M12 20.3S3.5 15.2 3.5 9.1A4.6 4.6 0 0 1 12 6.7a4.6 4.6 0 0 1 8.5 2.4c0 6.1-8.5 11.2-8.5 11.2z'/>",
    // emblem: a ring with four arms
    "<circle cx='12' cy='12' r='5'/><path d='M8.5 8.5L5 5M15.5 8.5L19 5M8.5 15.5L4 20M15.5 15.5L20 20'/>"
    "<circle cx='5' cy='5' r='2' fill='#FFFFFF' stroke='none'/><circle cx='19' cy='5' r='2' fill='#FFFFFF' stroke='none'/>",
    // check mark
    "<path d='M5 12l5 5 9-10'/>",
    // arrows: right, left, up, down
    "<path d='M4 12h16M13.5 5.5L20 12l-6.5 6.5'/>",
    "<path d='M20 12H4M10.5 5.5L4 12l6.5 6.5'/>",
    "<path d='M12 20V4M5.5 10.5L12 4l6.5 6.5'/>",
    "<path d='M12 4v16M5.5 13.5L12 20l6.5-6.5'/>",
    // chevron down
    "<path d='M6 9l6 6 6-6'/>",
    // padlock
    "<rect x='4.5' y='10.5' width='15' height='10' rx='2.5'/><path d='M8 10.5V7.5a4 4 0 0 1 8 0v3'/><path d='M12 14.5v2'/>",
    // door with an arrow out
    "<path d='M13 4H6.5a2 2 0 0 0-2 2v12a2 2 0 0 0 2 2H13'/><path d='M10 12h10.5M16.5 8l4 4-4 4'/>",
    // disc
    "<circle cx='12' cy='12' r='8.5'/><circle cx='12' cy='12' r='2.25'/><path d='M6.8 11.2a5.3 5.3 0 0 1 4.4-4.4'/>",
    // folder
    "<path d='M3.5 17.5v-11a2 2 0 0 1 2-2h3.7a2 2 0 0 1 1.5.7l1.6 1.8h6.2a2 2 0 0 1 2 2v8.5a2 2 0 0 1-2 2h-13a2 2 0 0 1-2-2z'/>",
    // drive
    "<rect x='3' y='13' width='18' height='7' rx='2'/><path d='M3.4 13.8l2.3-7.9A2 2 0 0 1 7.6 4.5h8.8a2 2 0 0 1 1.9 1.4l2.3 7.9'/>"
    "<path d='M7 16.5h4'/><circle cx='17' cy='16.5' r='1.1' fill='#FFFFFF' stroke='none'/>",
    // tray with an arrow up
    "<path d='M4 15v3a2 2 0 0 0 2 2h12a2 2 0 0 0 2-2v-3'/><path d='M12 15.5V4M7.5 8.5L12 4l4.5 4.5'/>",
    // circle with an exclamation mark
    "<circle cx='12' cy='12' r='8.75'/><path d='M12 7.5v5'/><circle cx='12' cy='16.2' r='1.1' fill='#FFFFFF' stroke='none'/>",
    // mouse
    "<rect x='6.5' y='3' width='11' height='18' rx='5.5'/><path d='M12 7v3.5'/>",
    // keyboard
    "<rect x='2.5' y='5.5' width='19' height='13' rx='2.5'/><path d='M8.5 14.8h7'/>"
    "<circle cx='6.6' cy='10' r='1.1' fill='#FFFFFF' stroke='none'/><circle cx='10.2' cy='10' r='1.1' fill='#FFFFFF' stroke='none'/>"
    "<circle cx='13.8' cy='10' r='1.1' fill='#FFFFFF' stroke='none'/><circle cx='17.4' cy='10' r='1.1' fill='#FFFFFF' stroke='none'/>",
    // the symbols of face buttons: cross, circle, square, triangle
    "<path d='M6 6l12 12M18 6L6 18'/>",
    "<circle cx='12' cy='12' r='6.5'/>",
    "<rect x='6' y='6' width='12' height='12' rx='.5'/>",
    "<path d='M12 4.8l7 12H5z'/>",
    // cube
    "<path d='M12 3l7.8 4.5v9L12 21l-7.8-4.5v-9z'/><path d='M4.5 7.7L12 12l7.5-4.3M12 12v8.7'/>",
    // waste bin
    "<path d='M4 6.5h16M9 6.5V5a1.5 1.5 0 0 1 1.5-1.5h3A1.5 1.5 0 0 1 15 5v1.5'/>"
    "<path d='M6 6.5l.8 12.1a2 2 0 0 0 2 1.9h6.4a2 2 0 0 0 2-1.9L18 6.5M10 10.5v6M14 10.5v6'/>",
    // guitar
    "<g transform='rotate(40 12 12)'><path d='M12 9.8c-1.9 0-3.4 1-3.4 2.8 0 1.1.5 1.6.2 2.5-.3.8-1.4 1.5-1.4 3.4 0 2.5 2 4 4.6 4s4.6-1.5 4.6-4c0-1.9-1.1-2.6-1.4-3.4-.3-.9.2-1.4.2-2.5 0-1.8-1.5-2.8-3.4-2.8z'/>"
    "<path d='M12 9.8V1.8M10.3 1.5h3.4'/><circle cx='12' cy='16' r='1.5'/></g>",
    // drum with two sticks
    "<ellipse cx='12' cy='12' rx='8.5' ry='3.2'/><path d='M3.5 12v5c0 1.8 3.8 3.5 8.5 3.5s8.5-1.7 8.5-3.5v-5'/>"
    "<path d='M4 3l5.5 6M20 3l-5.5 6'/>",
    // camera
    "<path d='M5 7.5h2.6l1.2-2a2 2 0 0 1 1.7-1h3a2 2 0 0 1 1.7 1l1.2 2H19a2 2 0 0 1 2 2v8a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-8a2 2 0 0 1 2-2z'/>"
    "<circle cx='12' cy='13.2' r='3.5'/>",
    // close
    "<path d='M6.5 6.5l11 11M17.5 6.5l-11 11'/>",
    // chevron up
    "<path d='M6 15l6-6 6 6'/>",
    // pencil
    "<path d='M4 20l1-4.6L15.9 4.5a2 2 0 0 1 2.8 0l.8.8a2 2 0 0 1 0 2.8L8.6 19z'/><path d='M13.7 6.7l3.6 3.6'/>",
    // pin
    "<path d='M8.5 3.5h7M9.5 3.5v5.7L6.5 13v2h11v-2l-3-3.8V3.5M12 15v6'/>",
    // circle with a small i
    "<circle cx='12' cy='12' r='8.75'/><path d='M12 11.5v5'/><circle cx='12' cy='7.8' r='1.1' fill='#FFFFFF' stroke='none'/>",
    // plus
    "<path d='M12 5v14'/><path d='M5 12h14'/>",
    // clock
    "<circle cx='12' cy='12' r='8.75'/><path d='M12 7v5l3.3 2'/>",
    // flame
    "<path d='M12.2 3c.4 3.6 5.8 5.6 5.8 11.3a6 6 0 0 1-12 0c0-2.3.9-3.9 2.1-5.2.3 1.5 1 2.4 2 2.8-.5-3.3.3-6.6 2.1-8.900z'/>",
    // chevrons: right, left
    "<path d='M9 6l6 6-6 6'/>",
    "<path d='M15 6l-6 6 6 6'/>",
    // microphone
    "<rect x='9' y='3' width='6' height='11.5' rx='3'/><path d='M5.5 11.500a6.5 6.5 0 0 0 13 0M12 18v3'/>",
};
// clang-format on

}  // namespace launcher::art
