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
extern "C" {
// 0x8298F928, before the last strum's time + f12 is compared with this strum's.
void StrumLimitHook(double& f12);
// 0x8299B1B0, the hammer-on attempt: before f12 limits how early; before f12 is taken off the lateness; before the
// note's index is stored as the locked one (skipped).
void EarlyWindowHook(double& f12);
void HopoLeniencyHook(double& f12);
bool AntiGhostingHook();
// 0x8299B168, before f0 is added to the hit window.
void HopoLeniencyHook2(double& f0);
// 0x8299ABA0, before f0 is added to the song time.
void StrumLeniencyHook(double& f0);
// 0x82993938, an overstrum: before the held sustain of r31 ends (skipped).
bool OverstrumSustainHook(PPCRegister& r31);
// 0x8298DC88, after r3 has got the game's own answer whether chords can be hammered on.
void ChordHopoHook(PPCRegister& r3);
// 0x8299B0D8 and 0x8299B038, a fret released or pressed: before the sustain of note r11 or r4 ends (skipped).
bool SustainLeniencyRecordHook(PPCRegister& r31, PPCRegister& r11);
bool SustainLeniencyCheckHook(PPCRegister& r31, PPCRegister& r30, PPCRegister& r4);
// 0x829978C8, after f13 has got the whammy of controller state r3.
void WhammyFromStickHook(PPCRegister& r3, double& f13);
// 0x8225C6B8, with the controller port just found, or -1, in r4.
void ControllerPortHook(PPCRegister& r4);
// 0x8255ABC0: f29 the blend factor, f30 the time step.
void FrameBlendFactorHook(double& f29);
void FrameTimeStepHook(double& f30);
// 0x826665D8, on entry: the game is about to wait for the GPU.
void GpuWaitHook();
// 0x826693B0 and 0x826694D0: before fence r11 is stored in the buffer at r28 or r30 (skipped).
bool VertexBufferFenceStampHook(PPCRegister& r11, PPCRegister& r28);
bool IndexBufferFenceStampHook(PPCRegister& r11, PPCRegister& r30);
// 0x8241BFC0, after f0 has got the look's film rate.
void LowFpsFxHook(double& f0);
// 0x823FBD38: r31 the view, f31 its opening angle's factor.
void WidescreenViewHook(PPCRegister& r31, double& f31);
// 0x82274EC8, before step f0 is taken off; 0x82611118, before factor f12 or f13 keeps a share of the distance.
void DecayPerFrameHook(double& f0);
void PowerPerFrameHook(double& factor);
}
