// Textures that are made when they are first needed. A drawing that can't be made is not tried again before Clear.
#pragma once

#include <map>

#include "launcher/shell/device.h"

namespace launcher::ui {

template <typename Key>
class TextureCache {
 public:
  template <typename Make>
  Texture* Get(const Key& key, Make make) {
    const auto [entry, is_new] = textures_.try_emplace(key, nullptr);
    if (is_new) entry->second = make();
    return entry->second;
  }

  void Clear() {
    for (const auto& [key, texture] : textures_) ReleaseTexture(texture);
    textures_.clear();
  }

 private:
  std::map<Key, Texture*> textures_;
};

}  // namespace launcher::ui
