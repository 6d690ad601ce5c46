// The launcher from its start to its exit code.
#pragma once

namespace launcher {

int RunLauncher();

}  // namespace launcher
