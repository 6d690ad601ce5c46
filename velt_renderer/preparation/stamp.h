// What the launcher compares, to know whether the pipelines have to be prepared again.
#pragma once

#include <filesystem>
#include <string>

namespace velt_renderer {

// Notes the programs beside the executable, the pipeline list if there is one, and the driver.
void WriteStamp(const std::filesystem::path& stamp, const std::filesystem::path& list, const std::string& driver);

}  // namespace velt_renderer
