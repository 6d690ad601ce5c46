// The game's own objects: players, screens, the clock, and the screens' functions.
#pragma once

#include "platform/title/counters.h"
#include "platform/title/guest/frame.h"
#include "platform/title/guest/memory_map.h"
#include "platform/title/guest/texts.h"

namespace title {

struct ClockRecord {
  U8 reserved[0x10];
  F32 time, previous;  // of this frame and the last one, in milliseconds; equal while the game is paused
};
struct GameClock {
  U8 reserved[0x28];
  U32 record;
};
static_assert(kGameClock + offsetof(GameClock, record) == 0x82A47B88);

struct Screen {
  U8 reserved[0x18];
  U32 name;
};
struct UserInterface {
  U8 reserved_00[0x10];
  U32 busy;
  U8 reserved_14[4];
  U32 shown, wanted;  // equal when no screen is on its way
  U8 reserved_20[0x0C];
  U32 screen;
};
static_assert(offsetof(UserInterface, shown) == 24 && offsetof(UserInterface, screen) == 44);

struct Player {
  U8 reserved[0x128];
  U8 plays_by_itself;
};
struct PlayerList {
  U8 reserved[0x28];
  U32 first, end;  // of the players' addresses
};
struct Part {  // what a player plays: an instrument or the vocals
  U8 reserved[0xC4];
  U32 player;
  U8 plays_by_itself;
};

enum Button : uint32_t {
  kButtonUp = 0x0001,
  kButtonDown = 0x0002,
  kButtonLeft = 0x0004,
  kButtonRight = 0x0008,
  kButtonStart = 0x0010,
  kButtonBack = 0x0020,
  kButtonA = 0x1000,
};

constexpr uint32_t kPlayers = 3;  // guitar, bass, vocals

struct Game {
  UserInterface interface;
  Screen current_screen;
  ClockRecord clock;
  PlayerList player_list;
  U32 player_addresses[kPlayers];
  Player players[kPlayers];
  Part parts[kPlayers];
  U32 screen;         // ScreenId
  U32 screen_frames;  // since it came up
  F32 screen_time;    // likewise, in milliseconds
  U32 menu_choice;
  U32 port;     // of the controller that the guitar's player holds: the last one that pressed something
  U32 buttons;  // of all controllers
  U32 pressed;  // buttons that went down in this frame
  U32 released;
  I32 whammy_x, whammy_y;
  U32 quits;
  U32 debug_panel;
  I32 chosen_page;  // of the gallery, by the game's files; -1: none
};

inline Game& GameOf(uint8_t* base) { return At<Game>(base, kGame); }

// A screen: what it does in a frame, and what it draws. All of them stand in one table (screens.cpp).
struct ScreenFunctions {
  ScreenId id;
  uint32_t name;                // guest text
  void (*enter)(Frame& frame);  // may be null
  void (*update)(Frame& frame, float milliseconds);
  void (*draw)(Frame& frame);
};
extern const ScreenFunctions kLogosScreen, kIntroScreen, kTitleScreen, kSongScreen, kPauseScreen, kResultsScreen,
    kGalleryScreen;

void ShowScreen(Frame& frame, ScreenId id);
bool ShowChosenPage(Frame& frame);  // of the gallery, where the game's files name one
const ScreenFunctions& CurrentScreen(uint8_t* base);

}  // namespace title
