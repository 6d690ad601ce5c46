// The functions of the game and the renderer that patches replace or call: the tests say what they do.
#include "tests/src/patches/guest_machine.h"
#include "velt_renderer/velt_renderer.h"

bool GuestMachine::renderer_on = false;
double GuestMachine::camera_widening = 1;
bool velt_renderer::IsRendererOn() { return GuestMachine::renderer_on; }
double velt_renderer::CameraWidening() { return GuestMachine::camera_widening; }

namespace {

// An address without an entry leaves the context as it was, so r3 still holds the first argument
// when the caller reads it as the result.
void Run(uint32_t address, PPCContext& context, uint8_t* base) {
  const auto found = GuestMachine::game.find(address);
  if (found != GuestMachine::game.end()) found->second(context, base);
}

}  // namespace

// The address is written without 0x, because it is pasted both into the function's name and after
// 0x for the lookup. An entry in game for the same address then decides what the function does,
// and it can be changed in the middle of a test.
#define REPLACED(ADDRESS) \
  GUEST_FUNCTION(ADDRESS) { Run(0x##ADDRESS, context, base); }
#define CALLED(ADDRESS) \
  GUEST_OVERRIDE(ADDRESS) { Run(0x##ADDRESS, context, base); }

// clang-format off
REPLACED(82994CC0) REPLACED(829936B8) REPLACED(8299AB58) REPLACED(822939F0) REPLACED(8228AFA0)
REPLACED(8225C6B8) REPLACED(82604810) REPLACED(826048F0) REPLACED(824DDE48) REPLACED(824DE068)
REPLACED(823F6848) REPLACED(823298A8) REPLACED(82385E30) REPLACED(82444588) REPLACED(82496E38)
REPLACED(82496CE0) REPLACED(82496768) REPLACED(8260D008) REPLACED(8221EC60) REPLACED(82304238)
REPLACED(82646F68) REPLACED(8299B698) REPLACED(824CCEA8) REPLACED(824CB388) REPLACED(8299CB60)
CALLED(829940C0) CALLED(82994720) CALLED(8299B1B0) CALLED(82512998) CALLED(8221BFC0) CALLED(824D2400)
