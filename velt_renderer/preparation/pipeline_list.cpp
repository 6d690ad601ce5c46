/*
 * Lists pipelines without carrying their shaders' microcode: a shader is named by the hash of a
 * program in the game's files, with the patches that turn it into the stored one. MakePipelineList
 * matches the shaders of pipeline storages against GameShaders, Write and ReadPipelineList take
 * the list to a file and back, and RebuildFromPipelineList makes full records of it again. Making
 * and rebuilding both go through the shaders first, since translations and pipelines are kept only
 * where the shaders they name came through.
 */
#include "velt_renderer/preparation/pipeline_list.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <optional>
#include <unordered_set>

#include "files/files.h"
#include "rex/filesystem.h"
#include "rex/logging.h"
#include "velt_renderer/pipelines/pipeline_storage.h"

namespace velt_renderer {

namespace {

namespace fs = std::filesystem;

// The defaults serve twice: Write puts them down, and ReadPipelineList compares a file's header
// with them.
struct Header {
  char magic[4] = {'V', 'R', 'P', 'L'};
  uint32_t version = 2;
  uint32_t storage_version = 2;
  uint32_t key_size = sizeof(PipelineKey);
  uint32_t title_id = 0;
  uint32_t reserved[3] = {};
};
// 4 + 4 * 4 + 3 * 4 bytes, so there is no padding; another size would move the place where the
// records begin.
static_assert(sizeof(Header) == 32);

constexpr uint16_t kAluBit = 0x8000;  // of a patch's instruction, from version 2 on

uint64_t HashOf(std::span<const uint32_t> ucode) { return XXH3_64bits(ucode.data(), ucode.size_bytes()); }

// Order and widths must match TakeShader and TakePatch, which read the fields back one by one.
void Append(std::string& bytes, const ListedShader& shader) {
  bytes += 'S';
  AppendValue(bytes, shader.kind);
  AppendValue(bytes, shader.word_count);
  AppendValue(bytes, shader.hash);
  AppendValue(bytes, shader.base_hash);
  AppendValue(bytes, static_cast<uint16_t>(shader.patches.size()));
  for (const ShaderPatch& patch : shader.patches) {
    // Instruction 5 is written as 5 for a vertex fetch and as 0x8005 for an ALU instruction, so an
    // index must stay below 0x8000.
    const uint16_t kind_bit = patch.kind == ShaderPatch::kAlu ? kAluBit : 0;
    AppendValue(bytes, static_cast<uint16_t>(patch.instruction | kind_bit));
    AppendValue(bytes, patch.mask);
    // Their number isn't written: the reader counts the mask's bits, so there must be one value
    // for each bit set.
    for (const uint32_t value : patch.values) AppendValue(bytes, value);
  }
}

// False: cut short.
bool TakePatch(RecordReader& reader, uint32_t version, ShaderPatch& patch) {
  // The instruction takes 2 bytes; the mask takes 2 in version 1, which has no kind bit, and 4 in
  // version 2.
  if (!reader.Has(version == 1 ? 4 : 6)) return false;
  patch.instruction = reader.Take<uint16_t>();
  if (version == 1) {
    patch.mask = reader.Take<uint16_t>();
  } else {
    // The kind has to be taken before the next line clears its bit.
    patch.kind = patch.instruction & kAluBit ? ShaderPatch::kAlu : ShaderPatch::kVertexFetch;
    patch.instruction &= ~kAluBit;
    patch.mask = reader.Take<uint32_t>();
  }
  // Bits beyond the kind's fields claim no values. With 3 fields, a mask of 0b1101 is cut to
  // 0b101, which makes two values, or 8 bytes.
  const uint32_t fields = patch.mask & ((1u << FieldCount(patch.kind)) - 1);
  const auto count = static_cast<size_t>(__builtin_popcount(fields));
  if (!reader.Has(count * sizeof(uint32_t))) return false;
  patch.values = reader.TakeWords(count);
  return true;
}

bool TakeShader(RecordReader& reader, uint32_t version, std::vector<ListedShader>& shaders) {
  // 1 byte for the tag, 1 + 4 + 8 + 8 for kind, word count and the two hashes, and 2 for the
  // number of patches.
  constexpr size_t kHead = 24;
  if (!reader.Has(kHead)) return false;
  reader.Skip(1);
  ListedShader shader;
  shader.kind = reader.Take<uint8_t>();
  shader.word_count = reader.Take<uint32_t>();
  shader.hash = reader.Take<uint64_t>();
  shader.base_hash = reader.Take<uint64_t>();
  for (uint32_t left = reader.Take<uint16_t>(); left > 0; --left) {
    if (!TakePatch(reader, version, shader.patches.emplace_back())) return false;
  }
  // Only a whole shader gets into the list; one cut short is dropped with the patches it had.
  shaders.push_back(std::move(shader));
  return true;
}

// The program that needs the fewest changes. Nothing when none will do.
std::optional<ListedShader> FindVertexShader(GameShaders& game, const StoredShader& stored, bool& patched_beyond) {
  const std::span<const uint32_t> wanted(stored.ucode);
  const ReachedInstructions instructions = FindFetchAndAluInstructions(wanted);
  std::optional<ListedShader> best;
  size_t best_cost = 0;
  for (const GameProgram& program : game.programs()) {
    if (program.kind != 0 || program.ucode.size() < wanted.size()) continue;
    // Programs are compared by their last words, so one that is longer than the stored shader can
    // still serve as its base.
    const std::span<const uint32_t> ending = std::span(program.ucode).last(wanted.size());
    std::optional<std::vector<ShaderPatch>> patches = FindPatches(wanted, ending, instructions, patched_beyond);
    if (!patches) continue;
    std::vector<uint32_t> patched(ending.begin(), ending.end());
    ApplyPatches(patched, *patches);
    // Patches count only if they give exactly the stored hash, the same test that
    // RebuildFromPipelineList makes later.
    if (HashOf(patched) != stored.hash) continue;
    size_t cost = 0;
    for (const ShaderPatch& patch : *patches) cost += patch.values.size();
    // The cost is the number of words the patches store. At equal cost the earlier program stays,
    // and a cost of 0 can't be beaten, so it ends the search.
    if (best && cost >= best_cost) continue;
    best_cost = cost;
    // The base hash is that of the ending before its patches, over as many words as are wanted:
    // just what GameShaders::Find looks up.
    best = ListedShader{0, static_cast<uint32_t>(wanted.size()), stored.hash, HashOf(ending), std::move(*patches)};
    if (cost == 0) break;
  }
  return best;
}

std::optional<ListedShader> FindShader(GameShaders& game, const StoredShader& stored, PipelineListStats& stats) {
  const auto word_count = static_cast<uint32_t>(stored.ucode.size());
  // A pixel shader must occur unchanged in the game's files, so it is its own base and has no
  // patches.
  if (stored.kind == 1) {
    if (game.Find(1, word_count, stored.hash).empty()) return std::nullopt;
    ++stats.pixel_shaders;
    return ListedShader{1, word_count, stored.hash, stored.hash, {}};
  }
  bool patched_beyond = false;
  std::optional<ListedShader> found = FindVertexShader(game, stored, patched_beyond);
  if (!found) {
    // Counted only when no program would do; a flag raised by one program means nothing once
    // another has matched.
    stats.patched_beyond += patched_beyond;
    return std::nullopt;
  }
  const auto is_alu = [](const ShaderPatch& patch) { return patch.kind == ShaderPatch::kAlu; };
  ++stats.vertex_shaders;
  stats.linked_vertex_shaders += std::ranges::any_of(found->patches, is_alu);
  return found;
}

using Keys = std::unordered_set<uint64_t>;

bool HasShadersOf(const Keys& shaders, const StoredPipeline& pipeline) {
  // A pixel hash of 0 stands for a pipeline without a pixel shader, which needs its vertex shader
  // alone.
  return shaders.contains(KeyOf(0, pipeline.vertex_hash)) &&
         (pipeline.pixel_hash == 0 || shaders.contains(KeyOf(1, pipeline.pixel_hash)));
}

}  // namespace

bool PipelineList::Write(const fs::path& path) const {
  Header header;
  header.title_id = title_id;
  std::string bytes;
  AppendValue(bytes, header);
  // No group's length is written. The reader tells records apart by their tags and goes on to the
  // end of the bytes.
  for (const ListedShader& shader : shaders) Append(bytes, shader);
  for (const StoredTranslation& translation : translations) AppendRecord(bytes, translation);
  for (const StoredPipeline& pipeline : pipelines) AppendRecord(bytes, pipeline);
  return files::ReplaceWhole(path, bytes);
}

// The list should come in empty, as shaders are added to those it has. On false, status holds the
// reason, and the list may be partly filled; on true, status is left as it was.
bool ReadPipelineList(PipelineList& list, const fs::path& path, const char*& status) {
  const auto refuse = [&](const char* reason) {
    status = reason;
    return false;
  };
  std::string bytes;
  if (files::ReadWhole(path, bytes) != files::ReadResult::kRead) return refuse("missing");
  constexpr Header kExpected;
  if (bytes.size() < sizeof(Header) || std::memcmp(bytes.data(), kExpected.magic, sizeof kExpected.magic) != 0) {
    return refuse("not a pipeline list");
  }
  RecordReader reader(bytes);
  const Header header = reader.Take<Header>();
  if (header.version < 1 || header.version > 2 || header.storage_version != kExpected.storage_version ||
      header.key_size != kExpected.key_size) {
    return refuse("made for another VeltRenderer version");
  }
  list.title_id = header.title_id;
  StoredRecords records;
  while (reader.Has(1)) {
    const char tag = reader.Peek();
    // An unknown tag refuses the whole list, since nothing tells where the next record would
    // begin.
    if (tag != 'S' && tag != 'T' && tag != 'P') return refuse("damaged");
    // A record that can't be taken ends the reading but doesn't refuse the list: after three whole
    // shaders and half of a fourth, the three are kept.
    if (!(tag == 'S' ? TakeShader(reader, header.version, list.shaders) : ReadRecord(reader, records))) break;
  }
  list.translations = std::move(records.translations);
  list.pipelines = std::move(records.pipelines);
  return true;
}

bool MakePipelineList(GameShaders& game, uint32_t title_id, std::span<const fs::path> storages, PipelineList& list,
                      PipelineListStats& stats) {
  // The list starts afresh, but most of the counts are added to what stats already holds. One
  // unreadable storage gives up the whole list, while shaders that aren't found only shorten it.
  list = {};
  list.title_id = title_id;
  StoredRecords records;
  for (const fs::path& storage : storages) {
    if (!ReadPipelineStorage(storage, records)) {
      rex::log::Error("[velt_renderer] pipeline list: {} is missing or of another version", rex::path_to_utf8(storage));
      return false;
    }
    ++stats.storages;
  }
  Keys met, listed;
  for (const StoredShader& shader : records.shaders) {
    const uint64_t key = KeyOf(shader.kind, shader.hash);
    // Several storages may hold the same shader; the first is taken. `met` has those seen,
    // `listed` those that were found in the game too.
    if (!met.insert(key).second) continue;
    ++stats.shaders;
    if (std::optional<ListedShader> found = FindShader(game, shader, stats)) {
      list.shaders.push_back(std::move(*found));
      listed.insert(key);
      continue;
    }
    ++stats.shaders_left_out;
    rex::log::Warn("[velt_renderer] pipeline list: {} shader {:016X} ({} dwords) left out: {}",
                   shader.kind == 1 ? "pixel" : "vertex", shader.hash, shader.ucode.size(),
                   "not in the game's shader files");
  }
  // The set now takes keys of another sort, and a shader's key left in it could pass for a
  // translation's.
  met.clear();
  for (const StoredTranslation& translation : records.translations) {
    if (!met.insert(KeyOf(translation)).second) continue;
    const bool is_listed = listed.contains(KeyOf(translation.kind, translation.shader_hash));
    if (is_listed) list.translations.push_back(translation);
    stats.translations_left_out += !is_listed;
  }
  met.clear();
  for (const StoredPipeline& pipeline : records.pipelines) {
    if (!met.insert(KeyOf(pipeline)).second) continue;
    // One shader left out is enough to leave out the pipeline, even if the other is listed.
    const bool is_listed = HasShadersOf(listed, pipeline);
    if (is_listed) list.pipelines.push_back(pipeline);
    stats.pipelines_left_out += !is_listed;
  }
  stats.translations = static_cast<uint32_t>(list.translations.size());
  stats.pipelines = static_cast<uint32_t>(list.pipelines.size());
  return true;
}

StoredRecords RebuildFromPipelineList(const PipelineList& list, GameShaders& game, RebuildStats& stats) {
  StoredRecords records;
  Keys rebuilt;
  for (const ListedShader& shader : list.shaders) {
    const std::span<const uint32_t> program = game.Find(shader.kind, shader.word_count, shader.base_hash);
    if (program.empty()) {
      ++stats.not_found;
      continue;
    }
    // A copy, because the patches change words and the game's program may be the base of further
    // shaders.
    std::vector<uint32_t> ucode(program.begin(), program.end());
    ApplyPatches(ucode, shader.patches);
    // Tells when patches and base don't belong together; such a shader is counted and dropped
    // rather than handed on under a wrong hash.
    if (HashOf(ucode) != shader.hash) {
      ++stats.other_hash;
      continue;
    }
    rebuilt.insert(KeyOf(shader.kind, shader.hash));
    records.shaders.push_back({shader.kind, shader.hash, std::move(ucode)});
  }
  for (const StoredTranslation& translation : list.translations) {
    if (rebuilt.contains(KeyOf(translation.kind, translation.shader_hash))) records.translations.push_back(translation);
  }
  for (const StoredPipeline& pipeline : list.pipelines) {
    // Goes by what was really rebuilt, not by what the list names, so no pipeline comes out
    // without its shaders.
    if (HasShadersOf(rebuilt, pipeline)) records.pipelines.push_back(pipeline);
  }
  stats.shaders = static_cast<uint32_t>(records.shaders.size());
  stats.translations = static_cast<uint32_t>(records.translations.size());
  stats.pipelines = static_cast<uint32_t>(records.pipelines.size());
  return records;
}

}  // namespace velt_renderer
