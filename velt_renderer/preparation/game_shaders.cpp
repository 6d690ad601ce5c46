/*
 * Searches the buffers of the game's archives for shader containers and keeps one copy of each
 * distinct program's microcode. Load hands each buffer to AddPrograms, which collects the
 * programs; Find then looks one up by the hash of its last words, in a table made once for each
 * kind and length.
 */
#include "velt_renderer/preparation/game_shaders.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <cstring>
#include <optional>

#include "rex/logging.h"

namespace velt_renderer {

namespace {

constexpr size_t kHeadSize = 12;

uint32_t BigEndianWord(const uint8_t* bytes) {
  return uint32_t{bytes[0]} << 24 | uint32_t{bytes[1]} << 16 | uint32_t{bytes[2]} << 8 | bytes[3];
}

struct Container {
  uint8_t kind;
  uint32_t offset, length;  // of the microcode
};

// A shader container begins there, and its microcode lies within the bytes.
std::optional<Container> ContainerAt(const uint8_t* bytes, size_t size) {
  constexpr uint32_t kLargestOffset = 65536;
  // The flag is the reverse of the kind: 0 gives kind 1, a pixel shader, and 1 gives kind 0. The
  // caller makes sure that kHeadSize bytes can be read.
  if (bytes[0] != 0x10 || bytes[1] != 0x2A || bytes[3] > 1) return std::nullopt;
  const Container found = {uint8_t(bytes[3] == 0), BigEndianWord(bytes + 4), BigEndianWord(bytes + 8)};
  // The offset is held against the size first, so that the subtraction can't wrap: of 100 bytes,
  // offset 40 leaves 60, and a length of 64 is refused.
  const bool fits = found.offset >= kHeadSize && found.offset <= kLargestOffset && found.offset % 4 == 0 &&
                    found.length != 0 && found.length % 4 == 0 && found.offset <= size &&
                    found.length <= size - found.offset;
  return fits ? std::optional(found) : std::nullopt;
}

}  // namespace

bool GameShaders::Load(const std::filesystem::path& game_data, const Profile& profile) {
  if (profile.read_shader_archive) {
    uint32_t buffers = 0, containers = 0;
    uint64_t bytes = 0;
    profile.read_shader_archive(
        game_data,
        [&](const uint8_t* data, size_t size) {
          ++buffers;
          bytes += size;
          containers += AddPrograms(data, size);
        },
        profile);
    rex::log::Info(
        "[velt_renderer] pipeline list: {} shader containers in {} buffers ({} MB) from the game's archives, {} "
        "programs not found before",
        containers, buffers, bytes >> 20, programs_.size());
  }
  return !programs_.empty();
}

uint32_t GameShaders::AddPrograms(const uint8_t* bytes, size_t size) {
  uint32_t count = 0;
  // Goes on byte by byte, as a container may start at any offset.
  for (size_t i = 0; i + kHeadSize <= size; ++i) {
    const std::optional<Container> container = ContainerAt(bytes + i, size - i);
    if (!container) continue;
    ++count;
    const uint8_t* ucode = bytes + i + container->offset;
    // The kind is mixed in, so that the same words can stand once as a vertex and once as a pixel
    // program.
    if (!known_.insert(container->kind ^ XXH3_64bits(ucode, container->length)).second) continue;
    GameProgram& program = programs_.emplace_back();
    program.kind = container->kind;
    program.ucode.resize(container->length / sizeof(uint32_t));
    std::memcpy(program.ucode.data(), ucode, container->length);
    // Tables made before lack this program, so Find has to make them anew.
    endings_.clear();
  }
  return count;
}

std::span<const uint32_t> GameShaders::Find(uint8_t kind, uint32_t word_count, uint64_t hash) {
  const auto [entry, is_new] = endings_.try_emplace({kind, word_count});
  if (is_new) {
    for (const GameProgram& program : programs_) {
      if (program.kind != kind || program.ucode.size() < word_count) continue;
      const std::span<const uint32_t> ending = std::span(program.ucode).last(word_count);
      entry->second.try_emplace(XXH3_64bits(ending.data(), ending.size_bytes()), ending);
    }
  }
  const auto found = entry->second.find(hash);
  return found == entry->second.end() ? std::span<const uint32_t>() : found->second;
}

}  // namespace velt_renderer
