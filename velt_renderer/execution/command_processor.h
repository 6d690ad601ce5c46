// Between the renderer and the GPU plugin, which executes the game's command buffer only to deliver fences, signals and
// swaps: a signal waits until the renderer has done what the game handed over before it.
#pragma once

#include "velt_renderer/capture/query_answers.h"
#include "velt_renderer/execution/renderer_objects.h"

namespace velt_renderer::renderer {

// With the renderer's own thread. Gives what the log says of it.
const char* InstallSignalGate(RendererObjects& renderer);
// Frames are shown when the plugin executes their swaps.
void InstallSwapCallback(RendererObjects& renderer);
bool InstallQueryCallback(RendererObjects& renderer);
void RemoveCallbacks(RendererObjects& renderer);

uint64_t IssuedSwaps();  // how many the game has asked for

// On the renderer's thread, whenever it has found nothing to do.
void OnRendererIdle();
// The counts that the game asks for, for each use of a query.
QueryCounts MakeQueryCounts(RendererObjects& renderer);

}  // namespace velt_renderer::renderer
