// A picture file as a texture.
#pragma once

#include <filesystem>
#include <memory>

#include "rex/ui/presenter.h"

namespace rex::ui {

std::unique_ptr<ImmediateTexture> LoadTexture(ImmediateDrawer* drawer, const std::filesystem::path& file);  // null on failure

}  // namespace rex::ui
