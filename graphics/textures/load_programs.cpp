/*
 * Keeps one table entry for each row of programs.inc and finds it by number; LoadProgram is made
 * from the same rows, so enumerator and entry stay in step.
 */
#include "graphics/textures/load_programs.h"

namespace rex::graphics {
namespace {

#include "texture_load_spirv.inc"

constexpr LoadProgramInfo kPrograms[] = {
#define LOAD_PROGRAM(name, source_bytes, blocks_per_thread, target_bytes, rows, conversion) \
  {#name, name, source_bytes, blocks_per_thread, target_bytes, rows},
#include "graphics/textures/load_programs/programs.inc"
#undef LOAD_PROGRAM
};

}  // namespace

const LoadProgramInfo& GetLoadProgram(LoadProgram program) { return kPrograms[static_cast<uint32_t>(program)]; }

}  // namespace rex::graphics
