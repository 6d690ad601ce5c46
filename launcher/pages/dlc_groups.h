// What the content page's list shows: the packages of the player's folder by the game that they were made for, and the
// installed copies. Made anew in every frame.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "launcher/content/dlc.h"

namespace launcher {

struct DlcRow {
  bool package = false;  // else an installed copy
  size_t index = 0;      // in the library's packages, or among the installed copies
  std::string_view title;
  uint64_t size = 0;
  bool on = false;
  bool for_this_game = false;
  bool in_folder = false;  // a copy that is also a package of the player's folder
};

struct DlcGroup {
  uint64_t key = 0;  // a title id, or kInstalledGroup
  bool installed = false;
  std::string label;
  std::map<std::string_view, int> title_names;  // what its packages call their game, with how many do
  std::vector<DlcRow> rows;
  size_t on_count = 0;
  bool any_for_this_game = false;

  bool IsAllOn() const { return on_count == rows.size(); }
};

inline constexpr uint64_t kInstalledGroup = uint64_t{1} << 32;

std::vector<DlcGroup> GroupDlc(const DlcState& dlc, const char* installed_label);

}  // namespace launcher
