/*
 * Keeps a shader's microcode in the host's byte order, hands out its translations and writes the
 * microcode to disk. Translations are made on demand and stay in the shader's map, one for each
 * modification. PixelInputMask and the text half of DumpUcode work from what the analysis has
 * filled in, so the analysis has to come first for them.
 */
#include "graphics/microcode/shader.h"

#include <fmt/format.h>

#include <algorithm>
#include <fstream>

namespace rex::graphics {
namespace {

bool WriteFile(const std::filesystem::path& path, std::ios::openmode mode, std::string_view content) {
  std::ofstream file(path, mode | std::ios::out);
  file.write(content.data(), static_cast<std::streamsize>(content.size()));
  // Buffered bytes may reach the disk only here, so a failure such as a full disk shows up after
  // the close.
  file.close();
  return !file.fail();
}

}  // namespace

Shader::Shader(ShaderType type, uint64_t ucode_hash, const uint32_t* words, size_t word_count, bool swap_bytes)
    : type(type), ucode(words, words + word_count), ucode_hash(ucode_hash) {
  if (!swap_bytes) return;
  for (uint32_t& word : ucode) word = __builtin_bswap32(word);
}

std::unique_ptr<Shader::Translation> Shader::CreateTranslation(uint64_t modification) {
  return std::make_unique<Translation>(*this, modification);
}

Shader::Translation* Shader::TranslationFor(uint64_t modification, bool* created) {
  std::unique_ptr<Translation>& translation = translations[modification];
  // Must be read before the next line fills the entry; the lookup above has already inserted an
  // empty one for a new modification.
  if (created) *created = !translation;
  if (!translation) translation = CreateTranslation(modification);
  return translation.get();
}

uint32_t Shader::PixelInputMask(ProgramControl control, ContextMisc misc, uint32_t& generated_slot) const {
  constexpr uint32_t kInterpolators = 16;
  uint32_t count = register_count;
  if (uses_dynamic_registers) count = std::max(count, control.last_pixel_register() + 1);
  // The cap also keeps the shift below within 32 bits.
  count = std::min(count, kInterpolators);
  const uint32_t mask = (1u << count) - 1;
  const uint32_t slot = misc.parameter_register();
  if (!control.generates_parameters() || slot >= count) {
    generated_slot = 0xFFFFFFFF;
    return mask;
  }
  generated_slot = slot;
  // With 4 registers and slot 2, the mask 0xF becomes 0xB.
  return mask & ~(1u << slot);
}

std::pair<std::filesystem::path, std::filesystem::path> Shader::DumpUcode(const std::filesystem::path& folder) const {
  const char* stage = type == ShaderType::kVertex ? "vert" : "frag";
  std::filesystem::path binary = folder / fmt::format("shader_{:016X}.ucode.bin.{}", ucode_hash, stage);
  std::filesystem::path text = folder / fmt::format("shader_{:016X}.ucode.{}", ucode_hash, stage);
  const std::string_view words(reinterpret_cast<const char*>(ucode.data()), 4 * ucode.size());
  if (!WriteFile(binary, std::ios::binary, words)) binary.clear();
  if (!is_ucode_analyzed || !WriteFile(text, {}, ucode_disassembly)) text.clear();
  return {binary, text};
}

}  // namespace rex::graphics
