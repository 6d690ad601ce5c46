// What happens to the main 3D view at its end, before the game copies it out of EDRAM and draws its HUD: it gets
// ambient occlusion, is smoothed, and is enlarged when it was drawn smaller than the rest of the frame.
#pragma once

#include "velt_renderer/execution/renderer_objects.h"

namespace velt_renderer::renderer {

void UpscaleScene(RendererObjects& renderer);  // does nothing when the frame has drawn no view

// A surface's first use in a smaller view takes what the frame has drawn there so far, and behind the view the frame
// goes on with what the view has left.
void EnterView(RendererObjects& renderer, const GuestSurface& surface, HostTarget& reduced);
void LeaveView(RendererObjects& renderer, const HostTarget* written = nullptr);  // that one is enlarged already

// The game goes on with the view in the next frame.
void PauseView(RendererObjects& renderer);
// In that frame, when the copy comes without a draw of the view before it.
void TakeUpPausedView(RendererObjects& renderer, const GuestSurface& source);

void EndFrameOfView(RendererObjects& renderer);  // at each present

}  // namespace velt_renderer::renderer
