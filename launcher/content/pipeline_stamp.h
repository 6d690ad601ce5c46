// Whether the game's graphics pipelines must be compiled before it starts, judged by the stamp that the game leaves
// when it has compiled them. UI thread.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace launcher {

std::filesystem::path PipelineCacheFolder(const std::wstring& exe_folder);
std::filesystem::path PipelineListPath(const std::wstring& exe_folder);

// One text for each graphics device, made of its ids and driver version. Asked for once: the answer stays.
const std::vector<std::string>& VulkanDeviceIdentities();

bool NeedsPipelinePreparation(const std::wstring& exe_folder,
                              const std::vector<std::string>& (*devices)() = VulkanDeviceIdentities);

}  // namespace launcher
