// The shader programs in the game's own files.
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <span>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "velt_renderer/velt_renderer.h"

namespace velt_renderer {

struct GameProgram {
  uint8_t kind = 0;             // 0: vertex, 1: pixel
  std::vector<uint32_t> ucode;  // as it stands in guest memory
};

// One thread at a time.
class GameShaders {
 public:
  bool Load(const std::filesystem::path& game_data, const Profile& profile);  // false: there are none
  uint32_t AddPrograms(const uint8_t* bytes, size_t size);  // gives how many it has found, known or not

  // The last `word_count` words of a program, by their XXH3; empty when no program ends so.
  std::span<const uint32_t> Find(uint8_t kind, uint32_t word_count, uint64_t hash);
  const std::vector<GameProgram>& programs() const { return programs_; }

 private:
  using Endings = std::unordered_map<uint64_t, std::span<const uint32_t>>;

  std::vector<GameProgram> programs_;
  std::unordered_set<uint64_t> known_;
  std::map<std::pair<uint8_t, uint32_t>, Endings> endings_;  // by kind and length, made when asked for
};

}  // namespace velt_renderer
