// What is shown before the title screen.
#pragma once

#include "platform/title/guest/frame.h"
#include "src/guest_functions.h"

namespace title {

struct Logos {
  U8 reserved[12];
  U8 keep_running;  // until their time is over; else they end once the game has loaded
  U8 reserved_0D[3];
};
struct PanelTable {
  U32 reserved;
  U32 name_offset;  // the panel's name lies 28 bytes behind it
};
struct Panel {
  U32 reserved;
  U32 table;
  U8 members[0x100];  // the one at 104 plays the cinematic
};
struct IntroObjects {
  Logos logos;
  PanelTable panel_table;
  Panel panel;
  U32 cinematic;  // 0: none is running
};

}  // namespace title

DECLARE_GUEST_FUNCTION(823F6848);
DECLARE_GUEST_FUNCTION(823298A8);
DECLARE_GUEST_FUNCTION(82385E30);
