// How host code meets the translated game (or the built-in title, which is written as translated code is).
//
// Every guest function is a host function `__imp__sub_<ADDRESS>`, named by its guest address in eight upper-case
// digits. Calls never use that name: they go to `sub_<ADDRESS>`, which is the host override of that name where one is
// linked, and leads to the translated function itself where none is. The function table names the same functions. The
// linker settles it (cmake/guest_code.cmake): an override is in place as soon as its file is part of the program, and
// nothing has to be registered.
//
//   GUEST_FUNCTION(822939F0) { ... sub_8228AFA0(context, base); ... }       // translated code
//   GUEST_OVERRIDE(822939F0) { ... __imp__sub_822939F0(context, base); }    // a patch that takes its place
//
// Kernel exports are `__imp__<Name>` and reach the game through thunks: GUEST_IMPORT(829D53D4, KeEnterCriticalRegion).
// The runtime must mark each with __declspec(dllexport): the linker leaves names that begin with "__imp_" out of what
// it exports by itself.
#pragma once

#include "rex/ppc_context.h"

// Declares both names of a guest function, for calling it. Global namespace.
#define DECLARE_GUEST_FUNCTION(ADDRESS) extern "C" PPCFunc sub_##ADDRESS, __imp__sub_##ADDRESS

#define GUEST_FUNCTION(ADDRESS)    \
  DECLARE_GUEST_FUNCTION(ADDRESS); \
  void __imp__sub_##ADDRESS([[maybe_unused]] PPCContext& context, [[maybe_unused]] uint8_t* base)

#define GUEST_OVERRIDE(ADDRESS)    \
  DECLARE_GUEST_FUNCTION(ADDRESS); \
  void sub_##ADDRESS([[maybe_unused]] PPCContext& context, [[maybe_unused]] uint8_t* base)

#define GUEST_IMPORT(ADDRESS, NAME) \
  extern "C" PPCFunc __imp__##NAME; \
  GUEST_FUNCTION(ADDRESS) { __imp__##NAME(context, base); }

// All guest functions with the host functions that calls reach, ascending, ended by {0, 0}. Made by the build.
extern "C" const PPCFuncMapping kGuestFunctionTable[];

// Mid-function hooks: translated code calls them at one place inside a function, with the registers that it holds
// there. A true result leaves out the game's own step. A hook that is not part of the program does nothing and gives
// false.
//
// Whoever translates the game tells the recompiler these places: the function, and behind the colon the instruction
// that the hook runs before, by its address or by what it does. A hook that is never called is no link error: its patch
// is silently missing.
extern "C" {
// 8298F928: 8298F9E8, which adds f12 to the last strum's time. This strum counts if it comes later.
void StrumLimitHook(double& f12);
// 8299B1B0, the hammer-on attempt: 8299B238, where f12 limits how early it may come.
void EarlyWindowHook(double& f12);
// 8299B1B0: 8299B244, which takes f12 off the lateness.
void HopoLeniencyHook(double& f12);
// 8299B1B0: the store of r30, the note's index, as the locked one at +0x9C of r31. True: go on behind it.
bool AntiGhostingHook();
// 8299B168: 8299B18C, which adds f0 to the hit window.
void HopoLeniencyHook2(double& f0);
// 8299ABA0: the addition of f0, loaded from +0xB8 of r31, to the song time in f31.
void StrumLeniencyHook(double& f0);
// 82993938, an overstrum: 8299399C, where the held sustain of r31 begins to end. True: go on at 829939A4.
bool OverstrumSustainHook(PPCRegister& r31);
// 8298DC88: 8298DD14, when r3 has got the game's own answer whether chords can be hammered on.
void ChordHopoHook(PPCRegister& r3);
// 8299B0D8, a fret released: 8299B12C, where the sustain of note r11 begins to end. True: go on at 8299B134.
bool SustainLeniencyRecordHook(PPCRegister& r31, PPCRegister& r11);
// 8299B038, a fret pressed: 8299B094, where the sustain of note r4 begins to end. True: go on at 8299B09C.
bool SustainLeniencyCheckHook(PPCRegister& r31, PPCRegister& r30, PPCRegister& r4);
// 829978C8: 8299793C, when f13 has got the whammy of controller state r3.
void WhammyFromStickHook(PPCRegister& r3, double& f13);
// 8225C6B8: 8225C7AC, with the controller port just found, or -1, in r4.
void ControllerPortHook(PPCRegister& r4);
// 8255ABC0: 8255AC2C, behind a call whose result is then compared with f29, the blend factor.
void FrameBlendFactorHook(double& f29);
// 8255ABC0: what follows once f30, the time step, is computed.
void FrameTimeStepHook(double& f30);
// 826665D8: its first instruction. The game is about to wait for the GPU.
void GpuWaitHook();
// 826693B0 and 826694D0: the store of fence r11 at +8 of the buffer at r28 or r30. True: go on behind it.
bool VertexBufferFenceStampHook(PPCRegister& r11, PPCRegister& r28);
bool IndexBufferFenceStampHook(PPCRegister& r11, PPCRegister& r30);
// 8241BFC0: what follows once f0 has got the look's film rate.
void LowFpsFxHook(double& f0);
// 823FBD38: the first of the instructions that pass r31, the view, and f31, what its width comes from, on to 822AD318.
// At the call itself a changed f31 has no effect.
void WidescreenViewHook(PPCRegister& r31, double& f31);
// 82274EC8: what follows once f0 has got the step that is then taken off.
void DecayPerFrameHook(double& f0);
// 82611118, at two places: what follows once f12 or f13 has got the share of the distance that is kept.
void PowerPerFrameHook(double& factor);
}
