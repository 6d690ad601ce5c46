// Processor time as the statistics count it: in cycles, 0 where the system doesn't tell.
#pragma once

#include <cstdint>

namespace velt_renderer {

uint64_t ProcessCycleTime();
uint64_t ThreadCycleTime();  // of the calling thread

}  // namespace velt_renderer
