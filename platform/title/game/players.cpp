/*
 * Links players to their parts, reads the controllers and answers questions about them.
 * CreatePlayers stores the guest addresses that the part functions follow later. ReadController
 * polls the ports and turns button states into presses and releases; it also picks the port that
 * FindController tries first when the controller's type is asked for.
 */
#include "platform/title/game/players.h"

#include <algorithm>

#include "platform/title/game/game.h"
#include "platform/title/guest/kernel.h"

using namespace title;

namespace {

constexpr uint32_t kUsers = 4;
constexpr uint8_t kGuitarSubtype = 6, kOtherGuitarSubtype = 7, kDrumSubtype = 8;

// The block XamInputGetState fills: the packet number, then the gamepad, 16 bytes in all.
struct GuestGamepad {
  U32 packet;
  U16 buttons;
  U8 left_trigger, right_trigger;
  I16 left_x, left_y, right_x, right_y;
};
struct GuestCapabilities {
  U8 type, subtype;
  U8 reserved[18];
};

void PassOn(PPCContext& context, uint8_t* base) {
  Part& part = At<Part>(base, context.r3.u32);
  // A part without a player gets 0 and so does not play by itself.
  part.plays_by_itself = part.player ? At<Player>(base, part.player).plays_by_itself : U8{};
}

// The port of the player's controller, else the first one with any, or -1. Its capabilities lie in the frame's locals.
int32_t FindController(Frame& frame) {
  const uint32_t players = GameOf(frame.base).port;
  for (const uint32_t port : {players, 0u, 1u, 2u, 3u}) {
    if (frame.Call(kernel::XamInputGetCapabilities, port, 0, frame.Local()) == 0) return static_cast<int32_t>(port);
  }
  return -1;
}

}  // namespace

// An instrument, and the vocals: the player's byte goes to the part in every frame.
GUEST_FUNCTION(822939F0) { PassOn(context, base); }
GUEST_FUNCTION(8228AFA0) { PassOn(context, base); }

GUEST_FUNCTION(8225C6B8) {
  const uint32_t symbol = context.r3.u32;
  Frame frame(context, base, 64);
  context.r4.s64 = FindController(frame);
  // Copied before the hook gets r4, so the type below follows the port found here.
  const int32_t port = context.r4.s32;
  ControllerPortHook(context.r4);
  uint32_t type = 0;
  // Without a controller the locals hold no capabilities, and the symbol becomes 0.
  if (port >= 0) {
    const uint8_t subtype = frame.LocalAs<GuestCapabilities>().subtype;
    type = subtype == kGuitarSubtype || subtype == kOtherGuitarSubtype ? TextAddress("guitar")
           : subtype == kDrumSubtype                                   ? TextAddress("drums")
                                                                       : TextAddress("joypad");
  }
  At<U32>(base, symbol) = type;
}

// Symbols are the texts of the title's own table.
GUEST_FUNCTION(82512998) {
  const char* text = reinterpret_cast<const char*>(guest::At(base, context.r4.u32));
  // Stays 0 for a text that is not in the table.
  uint32_t symbol = 0;
  for (const GuestText& row : kTexts) {
    if (row.text == text) symbol = row.address;
  }
  At<U32>(base, context.r3.u32) = symbol;
}

GUEST_FUNCTION(829978C8) {
  double f13 = At<ControllerState>(base, context.r3.u32).first_y;
  WhammyFromStickHook(context.r3, f13);
  // Limits the upper end only; negative values pass unchanged.
  context.f[1] = std::min(f13, 1.0);
}

void title::CreatePlayers(Frame& frame) {
  uint8_t* const base = frame.base;
  Game& game = GameOf(base);
  for (uint32_t i = 0; i < kPlayers; ++i) {
    game.player_addresses[i] = AddressOf(base, &game.players[i]);
    game.parts[i].player = game.player_addresses[i];
  }
  game.player_list.first = AddressOf(base, &game.player_addresses[0]);
  // One past the last address, as the list's end is exclusive.
  game.player_list.end = AddressOf(base, &game.player_addresses[kPlayers]);
  At<U32>(base, kPlayerList) = AddressOf(base, &game.player_list);
}

void title::ReadController(Frame& frame) {
  Game& game = GameOf(frame.base);
  Frame inner(frame.context, frame.base, 64);
  const GuestGamepad& pad = inner.LocalAs<GuestGamepad>();
  uint32_t buttons = 0;
  game.whammy_x = game.whammy_y = 0;
  for (uint32_t port = 0; port < kUsers; ++port) {
    if (inner.Call(kernel::XamInputGetState, port, 0, inner.Local()) != 0) continue;
    buttons |= pad.buttons;
    // A controller with a button down becomes the player's. Buttons are merged from all ports, but
    // the whammy is read from this one alone.
    if (pad.buttons) game.port = port;
    if (port != game.port) continue;
    game.whammy_x = pad.right_x;
    game.whammy_y = pad.right_y;
  }
  // Needs the old buttons, so they are replaced last: from 0b0011 to 0b0110, 0b0100 is pressed and
  // 0b0001 released.
  game.pressed = buttons & ~game.buttons;
  game.released = game.buttons & ~buttons;
  game.buttons = buttons;
}
