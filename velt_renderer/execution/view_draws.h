// What each of the game's draws has to do with the main 3D view.
#pragma once

#include "velt_renderer/capture/command.h"
#include "velt_renderer/draws/draw_path.h"

namespace velt_renderer::renderer {

struct RendererObjects;

// Before a draw's targets are chosen: the view may start with it.
void LookForView(RendererObjects& renderer, DrawPath& path, const Command& command);
// With its targets: says in `draw` what the view makes of it.
void FollowView(RendererObjects& renderer, const Command& command, GuestDraw& draw);
// The game's own view hooks.
void ExecuteViewEvent(RendererObjects& renderer, const Command& event);

}  // namespace velt_renderer::renderer
