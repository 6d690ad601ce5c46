/*
 * Sorts the packages of the library and the installed copies into the groups that the content list
 * shows. GroupDlc walks the packages first and the copies second; Grouping collects their rows by
 * key, and its Finish counts, names and orders the groups. Row titles are views, so the text
 * behind them has to outlive the result.
 */
#include "launcher/pages/dlc_groups.h"

#include <algorithm>
#include <set>

#include "launcher/content/disc_image.h"
#include "launcher/texts/fill.h"

namespace launcher {
namespace {

std::string LabelOf(const DlcGroup& group, const char* installed_label) {
  if (group.installed) return installed_label;
  if (group.key == kTitleId) return kGameTitle;
  // The name that the most packages use wins, and a tie goes to the first in the map's order.
  // Without any name the key is shown in hexadecimal, 0x1234ABCD as 1234ABCD.
  const auto most = std::ranges::max_element(group.title_names, {}, [](const auto& name) { return name.second; });
  return most != group.title_names.end() ? std::string(most->first) : Fill("%08X", static_cast<uint32_t>(group.key));
}

int Rank(const DlcGroup& group) {
  if (group.key == kTitleId) return 0;
  return group.installed ? 1 : group.any_for_this_game ? 2 : 3;
}

class Grouping {
 public:
  DlcGroup& GroupOf(uint64_t key) {
    // Keeps places instead of pointers, because a growing vector moves its groups. For the same
    // reason a returned reference holds only until the next call.
    const auto [place, added] = places_.try_emplace(key, groups_.size());
    if (added) groups_.push_back({.key = key, .installed = key == kInstalledGroup});
    return groups_[place->second];
  }

  std::vector<DlcGroup> Finish(const char* installed_label) {
    for (DlcGroup& group : groups_) {
      std::ranges::stable_sort(group.rows, {}, &DlcRow::title);
      group.on_count = std::ranges::count(group.rows, true, &DlcRow::on);
      group.any_for_this_game = std::ranges::count(group.rows, true, &DlcRow::for_this_game) > 0;
      // Has to precede the sort below, which compares labels within a rank.
      group.label = LabelOf(group, installed_label);
    }
    std::ranges::stable_sort(groups_, [](const DlcGroup& a, const DlcGroup& b) {
      return std::pair(Rank(a), std::string_view(a.label)) < std::pair(Rank(b), std::string_view(b.label));
    });
    return std::move(groups_);
  }

 private:
  std::vector<DlcGroup> groups_;
  std::map<uint64_t, size_t> places_;
};

}  // namespace

std::vector<DlcGroup> GroupDlc(const DlcState& dlc, const char* installed_label) {
  Grouping grouping;
  // Filled by the first loop and read by the second, to mark copies whose package is in the
  // folder.
  std::set<std::string_view> copies;
  const size_t package_count = dlc.library ? dlc.library->packages.size() : 0;
  for (size_t index = 0; index < package_count; ++index) {
    const LibraryPackage& package = dlc.library->packages[index];
    if (!package.copy.empty()) {  // its copy stands for it
      copies.insert(package.copy);
      continue;
    }
    DlcGroup& group = grouping.GroupOf(package.for_this_game ? kTitleId : package.title_id);
    group.rows.push_back({true, index, package.title, package.size, package.on, package.for_this_game});
    if (!package.title_name.empty()) ++group.title_names[package.title_name];
  }
  const size_t copy_count = dlc.installed ? dlc.installed->size() : 0;
  for (size_t index = 0; index < copy_count; ++index) {
    const InstalledDlc& copy = (*dlc.installed)[index];
    grouping.GroupOf(kInstalledGroup)
        .rows.push_back({false, index, copy.title, copy.size, copy.on, copy.for_this_game, copies.contains(copy.name)});
  }
  return grouping.Finish(installed_label);
}

}  // namespace launcher
