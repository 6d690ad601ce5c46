// The clock that the patches measure with. It has a file of its own, so that a test can bring another one.
#pragma once

#include <cstdint>

namespace quor {

int64_t SteadyNanoseconds();  // never goes back

}  // namespace quor
