// The players and their controllers.
#pragma once

#include "platform/title/guest/frame.h"
#include "src/guest_functions.h"

namespace title {

struct ControllerState {
  U8 reserved[0x0C];
  F32 first_x, first_y, second_x, second_y;  // sticks, -1 to 1
};
static_assert(offsetof(ControllerState, second_y) == 0x18);

void CreatePlayers(Frame& frame);
void ReadController(Frame& frame);  // the first player's, into the game's record

}  // namespace title

DECLARE_GUEST_FUNCTION(822939F0);  // (part) an instrument learns whether it plays by itself
DECLARE_GUEST_FUNCTION(8228AFA0);  // (part) the vocals likewise
DECLARE_GUEST_FUNCTION(8225C6B8);  // (-> type symbol) of the first player's controller
DECLARE_GUEST_FUNCTION(82512998);  // (-> symbol, text) gives the text's one symbol
DECLARE_GUEST_FUNCTION(829978C8);  // (controller state) gives the whammy's position
