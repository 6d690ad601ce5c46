/*
 * Answers repeated shader requests from two direct-mapped tables before it turns to the shader
 * cache. Get and Find share one, indexed by program hash and kind; HostShader has its own, indexed
 * by shader address and modification. A new result overwrites whatever held its slot, so a hit
 * needs the full key to match. Null results are not stored.
 */
#include "velt_renderer/pipelines/shader_lookup.h"

#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <iterator>

#include "rex/logging.h"
#include "velt_renderer/velt_renderer.h"

namespace velt_renderer {

using rex::graphics::ShaderType;

namespace {

void LogOrigin(const char* kind, const ShaderProgram& program) {
  // A longer program is cut here, so its text stays within 512 * 9 = 4608 characters.
  constexpr size_t kMostWords = 512;
  std::string words;
  const size_t count = std::min(program.microcode.size(), kMostWords);
  for (size_t i = 0; i < count; ++i) {
    fmt::format_to(std::back_inserter(words), " {:08X}", __builtin_bswap32(program.microcode[i]));
  }
  rex::log::Error("[velt_renderer] the {} program came from {} at {:#x} (packet {:#x}) in {}:{}", kind,
                  program.immediate ? "IM_LOAD_IMMEDIATE" : "IM_LOAD", program.microcode_address,
                  program.packet_address, CallName(program.call_id), words);
}

}  // namespace

ShaderLookup::Shader* ShaderLookup::Find(ShaderType kind, const ShaderProgram& program) const {
  const GuestEntry& entry = guest_shaders_[IndexOf(kind, program.hash)];
  // An unused slot has hash 0 too; the null check keeps a program with that hash from matching it.
  if (entry.shader && entry.hash == program.hash && entry.kind == kind) return entry.shader;
  return shaders_.Find(kind, program.hash);
}

ShaderLookup::Shader* ShaderLookup::Get(ShaderType kind, const ShaderProgram& program) {
  GuestEntry& entry = guest_shaders_[IndexOf(kind, program.hash)];
  if (entry.shader && entry.hash == program.hash && entry.kind == kind) return entry.shader;
  bool failed;
  Shader* shader = shaders_.Get(kind, program.microcode.data(), static_cast<uint32_t>(program.microcode.size()),
                                program.hash, &failed);
  if (shader) {
    entry = {program.hash, kind, shader};
  } else if (failed) {
    LogOrigin(kind == ShaderType::kPixel ? "pixel" : "vertex", program);
  }
  return shader;
}

Diligent::IShader* ShaderLookup::HostShader(Shader& shader, uint64_t modification, bool& pending) {
  const uint64_t hash = std::bit_cast<uintptr_t>(&shader) ^ modification * 0x9E3779B97F4A7C15;
  // Bits 29 to 38 are folded onto bits 0 to 9, and the mask keeps the index below the table's 1024
  // entries.
  HostEntry& entry = host_shaders_[(hash >> 29 ^ hash) & 0x3FF];
  pending = false;
  if (entry.shader == &shader && entry.modification == modification) return entry.host_shader;
  Diligent::IShader* host_shader = shaders_.RequestTranslation(shader, modification, pending);
  // Nothing is stored while the translation is pending, so the next call asks the cache again.
  if (host_shader) entry = {&shader, modification, host_shader};
  return host_shader;
}

}  // namespace velt_renderer
