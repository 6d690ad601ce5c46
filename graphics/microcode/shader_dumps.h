// Where the game's shaders are written for whoever wants to read them.
#pragma once

#include <filesystem>

namespace rex::graphics {

// The folder of the setting `dump_shaders`, made when it isn't there. Empty: shaders are not written. A folder that
// can't be used is reported once and left alone.
std::filesystem::path ShaderDumpFolder();

}  // namespace rex::graphics
