// A new folder for files with links among them, removed with all that lies in it. Wine can't make links, but those of
// the machine underneath look like links to folders.
#pragma once

#include <filesystem>

class LinkedFolder {
 public:
  LinkedFolder();
  ~LinkedFolder();
  LinkedFolder(const LinkedFolder&) = delete;
  LinkedFolder& operator=(const LinkedFolder&) = delete;

  std::filesystem::path operator/(const std::filesystem::path& name) const { return path_ / name; }
  bool Link(const std::filesystem::path& link, const std::filesystem::path& to) const;

 private:
  std::filesystem::path path_;
};
