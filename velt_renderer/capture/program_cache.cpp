/*
 * Finds a load packet's program first in a small table by address, where the whole microcode is
 * compared, then by hash, and makes it if neither has it.
 */
#include "velt_renderer/capture/program_cache.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <cstring>

#include "velt_renderer/device/words.h"

namespace velt_renderer {
const ShaderProgram* ProgramCache::Find(const rex::graphics::ShaderLoad& load, const void* microcode, uint8_t call_id) {
  // Address 0x1230 gives place 0x22. Addresses that share a place replace each other there, which
  // costs a hash and no program.
  Place& place = places_[(load.address >> 12 ^ load.address >> 4) & 0xFF];
  if (!load.immediate && place.program && place.address == load.address && place.size == load.size &&
      EqualWords(place.microcode, microcode, load.size)) {
    return place.program;
  }

  const uint64_t hash = XXH3_64bits(microcode, 4 * size_t{load.size});
  std::unique_ptr<ShaderProgram>& program = by_hash_[hash];
  if (!program || program->microcode.size() != load.size || program->immediate != load.immediate) {
    // The same hash with another size or kind: the old program stays alive, as places may still
    // point to it too.
    if (program) retired_.push_back(std::move(program));
    program = std::make_unique<ShaderProgram>(ShaderProgram{.microcode_address = load.address,
                                                            .microcode = std::vector<uint32_t>(load.size),
                                                            .hash = hash,
                                                            .call_id = call_id,
                                                            .packet_address = load.packet,
                                                            .immediate = load.immediate});
    if (load.size != 0) std::memcpy(program->microcode.data(), microcode, 4 * size_t{load.size});
  }
  // The pointers stay valid because programs are retired, not freed.
  if (!load.immediate) place = {load.address, load.size, program->microcode.data(), program.get()};
  return program.get();
}

}  // namespace velt_renderer
