// The built-in title's song, played through the renderer without a window: what several measurements share.
//
// A bench defines OnDirect3DCall, and plays:
//
//   if (!song::Play({.pictures = 4000, .execute = &Execute})) return 1;
#pragma once

#include <filesystem>

#include "rex/ppc_context.h"
#include "velt_renderer/execution/command_execution.h"
#include "velt_renderer/execution/renderer_objects.h"

// On the game's thread, in place of each Direct3D call of the title. See song::Call.
void OnDirect3DCall(uint8_t id, PPCFunc& function, PPCContext& context, uint8_t* base);

namespace song {

constexpr uint32_t kBegin = 1450;  // the first picture with the song in it

struct Settings {
  uint32_t pictures;                                 // the title ends after them
  void (*execute)(velt_renderer::Command& command);  // on the renderer's thread
  std::filesystem::path cache_folder = {};           // for the pipelines of this run and the last; empty: for none
  bool leaves_out_recording = false;                 // Vulkan's recording functions do nothing
};
bool Play(const Settings& settings);  // false: it couldn't begin

// The title's own function, between the renderer's hooks.
void Call(uint8_t id, PPCFunc& function, PPCContext& context, uint8_t* base);
// Executes the command, and ends the frame behind its last one.
void Execute(velt_renderer::Command& command);

uint32_t pictures();     // that the title has shown
bool Waits(uint8_t id);  // the title's own function would wait for a display

}  // namespace song
