/*
 * Reports a broken invariant on stderr and aborts, flushing first because abort need not write out
 * buffered output.
 */
#include "graphics/primitives/fail_assertion.h"

#include <cstdio>
#include <cstdlib>

namespace rex::graphics {

void FailAssertion(const char* file, int line, const char* expression, const char* message) {
  std::fprintf(stderr, "Assertion failed: %s\n  Expression: %s\n  Location: %s:%d\n", message, expression, file, line);
  std::fflush(stderr);
  std::abort();
}

}  // namespace rex::graphics
