// Package files on the player's disk.
#pragma once

#include "files/files.h"
#include "files/package_blocks.h"

namespace launcher {

// Empty when the file can't be opened now.
files::ReadBytes OpenPackageFile(const files::Path& file);

// Whether a package lies somewhere in the folder, be it what the player keeps nowhere else. Links lead elsewhere.
bool HoldsPackages(const files::Path& folder);

// Whether every file of an extracted copy lies in the package too, where the game can read it. Otherwise `reason` says
// what speaks against it.
bool PackageHoldsCopy(const files::Path& package, const files::Path& copy, std::string& reason);

}  // namespace launcher
