// What the launcher keeps of new versions: what the last check found, and the update to one of them.
#pragma once

#include <atomic>
#include <future>
#include <optional>
#include <string>

#include "launcher/updates/releases.h"
#include "launcher/updates/update.h"

namespace launcher {

struct UpdatesState {
  std::string update_url;             // of the release list
  std::string updated_from;           // the version that installed this one, or empty
  std::atomic<bool> closing = false;  // ends the check
  std::future<UpdateCheck> update_check;
  std::optional<UpdateCheck> last_check;
  Update update;
};

}  // namespace launcher
