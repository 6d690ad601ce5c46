/*
 * Holds vector pictures as strings of bare SVG elements with no svg root, so whoever draws them
 * has to supply the root and a view box of 100 by 100. Each string starts with a rect that fills
 * the whole square, and later elements are painted over earlier ones, so their order matters. The
 * include is needed for linking: a const at namespace scope is private to its source file unless
 * an extern declaration comes first.
 */
#include "launcher/art/avatar_drawings.h"

namespace launcher::art {

// The ears come before the head, whose path covers their lower ends. The halves mirror each other
// about x = 50: an ear corner at 21 has its twin at 79.
const char* const kFox =
    "<rect width='100' height='100' fill='#2E3B4E'/>"
    "<path fill='#F08A3C' d='M21 17L47 33L24 57zM79 17L53 33L76 57z'/>"
    "<path fill='#5A2A12' d='M26 26L40 35L28 47zM74 26L60 35L72 47z'/>"
    "<path fill='#F08A3C' d='M20 51C24 36 37 30 50 30S76 36 80 51C75 65 62 75 50 87C38 75 25 65 20 51z'/>"
    "<path fill='#F4EDE4' d='M50 87C40 77 30 70 24 60C35 56 46 60 50 69C54 60 65 56 76 60C70 70 60 77 50 87z'/>"
    "<circle cx='38' cy='51' r='3.8' fill='#1A1A1A'/><circle cx='62' cy='51' r='3.8' fill='#1A1A1A'/>"
    "<ellipse cx='50' cy='82' rx='5.5' ry='4.2' fill='#1A1A1A'/>";

// The whites of the eyes meet in the middle (38 + 12.5 = 50.5 against 62 - 12.5 = 49.5), and the
// beak, drawn last, lies over their lower edges.
const char* const kOwl =
    "<rect width='100' height='100' fill='#3B2F5C'/>"
    "<path fill='#8E7BD6' d='M25 15L46 29L26 43zM75 15L54 29L74 43z'/>"
    "<ellipse cx='50' cy='56' rx='30' ry='33' fill='#8E7BD6'/>"
    "<ellipse cx='50' cy='71' rx='18' ry='17' fill='#B8AAEB'/>"
    "<circle cx='38' cy='45' r='12.5' fill='#F4EDE4'/><circle cx='62' cy='45' r='12.5' fill='#F4EDE4'/>"
    "<circle cx='39.5' cy='46' r='5.5' fill='#1A1A1A'/><circle cx='60.5' cy='46' r='5.5' fill='#1A1A1A'/>"
    "<path fill='#F2C14E' d='M44 54H56L50 65z'/>";

// The side pieces and the antenna run under the head, so they must stay before it: the left piece
// ends at 27, the head begins at 23.
const char* const kRobot =
    "<rect width='100' height='100' fill='#1F4A47'/>"
    "<path d='M50 31V20' fill='none' stroke='#6FBFB2' stroke-width='4'/><circle cx='50' cy='17' r='5.5' "
    "fill='#F2894B'/>"
    "<rect x='15' y='46' width='12' height='18' rx='4' fill='#6FBFB2'/>"
    "<rect x='73' y='46' width='12' height='18' rx='4' fill='#6FBFB2'/>"
    "<rect x='23' y='30' width='54' height='50' rx='12' fill='#9FE3D6'/>"
    "<rect x='33' y='42' width='12' height='13' rx='3.5' fill='#13302E'/>"
    "<rect x='55' y='42' width='12' height='13' rx='3.5' fill='#13302E'/>"
    "<rect x='36' y='65' width='28' height='5.5' rx='2.7' fill='#13302E'/>";

const char* const kCat =
    "<rect width='100' height='100' fill='#4A2A3A'/>"
    "<path fill='#F28AB2' d='M23 16L48 32L22 56zM77 16L52 32L78 56z'/>"
    "<path fill='#B8507A' d='M28 26L40 34L28 45zM72 26L60 34L72 45z'/>"
    "<circle cx='50' cy='56' r='29' fill='#F28AB2'/>"
    "<ellipse cx='39' cy='51' rx='3.8' ry='5.8' fill='#1A1A1A'/><ellipse cx='61' cy='51' rx='3.8' ry='5.8' "
    "fill='#1A1A1A'/>"
    "<path fill='#7A2B4A' d='M45 62H55L50 68.5z'/>"
    "<path fill='none' stroke='#F4EDE4' stroke-width='2' stroke-linecap='round' "
    "d='M36 65L17 61M36 70L18 73M64 65L83 61M64 70L82 73'/>";

// Eyes, nose and teeth repeat the background colour to look like holes, so a new background colour
// has to be changed in all of them.
const char* const kSkull =
    "<rect width='100' height='100' fill='#2A2A2E'/>"
    "<circle cx='50' cy='44' r='29' fill='#EDE6D6'/><rect x='34' y='60' width='32' height='25' rx='5' fill='#EDE6D6'/>"
    "<circle cx='38.5' cy='46' r='8.5' fill='#2A2A2E'/><circle cx='61.5' cy='46' r='8.5' fill='#2A2A2E'/>"
    "<path fill='#2A2A2E' d='M50 55L55 65H45z'/>"
    "<path fill='none' stroke='#2A2A2E' stroke-width='2.5' d='M42 73V85M50 73V85M58 73V85'/>";

const char* const kNobody =
    "<rect width='100' height='100' fill='#3A4150'/><circle cx='50' cy='39' r='17' fill='#9AA3B2'/>"
    "<path fill='#9AA3B2' d='M17 100C17 74 31 63 50 63S83 74 83 100z'/>";

}  // namespace launcher::art
