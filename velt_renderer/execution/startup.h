// Decides whether the renderer draws the game, and makes all that it needs to.
#pragma once

#include <filesystem>

#include "rex/system/graphics_system.h"
#include "rex/ui/window.h"
#include "velt_renderer/execution/renderer_objects.h"
#include "velt_renderer/velt_renderer.h"

namespace velt_renderer::renderer {

// Once, before the game's first thread runs, on the UI thread. From a true return on, `objects` is there, and the GPU
// plugin only delivers the game's signals. Otherwise the log says why, and the plugin draws.
bool Start(const Profile& profile, rex::system::IGraphicsSystem* graphics_system, rex::ui::Window* window,
           const std::filesystem::path& cache_folder);

// A part of it: what would otherwise be made in the time of the game's first pictures.
void PrepareFirstPictures(RendererObjects& renderer);

// On the same thread, when the program ends: the renderer's thread, its callbacks, and its hold on the window and on
// guest memory. Whoever still waits for a command goes on. False: the thread has not ended, and holds on to them.
[[nodiscard]] bool Stop();

}  // namespace velt_renderer::renderer
