// The machine as the log tells it, and how much of it the process may use.
#pragma once

#include <cstdint>
#include <string>

#include "velt_renderer/device/vulkan_loader.h"

namespace velt_renderer {

std::string LogMachine();  // processor, cores and memory, in one line
// Graphics card and driver, in one line; empty when Vulkan can't be asked.
std::string DescribeGpu(VkPhysicalDevice device);

// The logical processors that the process may use: their number, and a mask of them.
uint32_t CountProcessorsInAffinity(uint64_t& mask);
int32_t CountParkedProcessors(uint64_t mask);  // how many of these are parked now; -1: not known

}  // namespace velt_renderer
