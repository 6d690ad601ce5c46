#pragma once

namespace rex::graphics {

// Ends the process: its own records contradict each other.
[[noreturn]] void FailAssertion(const char* file, int line, const char* expression, const char* message);

}  // namespace rex::graphics
