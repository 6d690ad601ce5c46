#include "launcher/app.h"

namespace launcher {

// The build gives them, to the resources too.
const char* const kProductVersion = QUOR_PRODUCT_VERSION;
const char* const kLauncherVersion = QUOR_LAUNCHER_VERSION;

}  // namespace launcher
