// A list of the shaders and pipelines of earlier runs that can be given away: in place of the game's programs it names
// them in the player's own game files, with what the game changes in them.
#pragma once

#include <filesystem>
#include <span>
#include <vector>

#include "velt_renderer/pipelines/stored_records.h"
#include "velt_renderer/preparation/game_shaders.h"
#include "velt_renderer/preparation/shader_patches.h"

namespace velt_renderer {

struct ListedShader {
  uint8_t kind = 0;
  uint32_t word_count = 0;
  uint64_t hash = 0;       // of the shader that the game uses
  uint64_t base_hash = 0;  // of the program in its files that the patches are made on
  std::vector<ShaderPatch> patches;
};

struct PipelineList {
  uint32_t title_id = 0;
  std::vector<ListedShader> shaders;
  std::vector<StoredTranslation> translations;
  std::vector<StoredPipeline> pipelines;

  bool Write(const std::filesystem::path& path) const;
};

// False: the file is no list that can be used, and `status` says why. A list that is cut short ends with its last whole
// record.
bool ReadPipelineList(PipelineList& list, const std::filesystem::path& path, const char*& status);

struct PipelineListStats {
  uint32_t storages = 0;
  uint32_t shaders = 0;  // different ones
  uint32_t pixel_shaders = 0, vertex_shaders = 0;
  uint32_t linked_vertex_shaders = 0;  // of those: with patched exports
  uint32_t shaders_left_out = 0;
  uint32_t patched_beyond = 0;  // of those: vertex shaders that come close to a program
  uint32_t translations = 0, pipelines = 0;
  uint32_t translations_left_out = 0, pipelines_left_out = 0;
};
bool MakePipelineList(GameShaders& game, uint32_t title_id, std::span<const std::filesystem::path> storages,
                      PipelineList& list, PipelineListStats& stats);

struct RebuildStats {
  uint32_t shaders = 0;
  uint32_t not_found = 0;  // in the game's files
  uint32_t other_hash = 0;
  uint32_t translations = 0, pipelines = 0;
};
StoredRecords RebuildFromPipelineList(const PipelineList& list, GameShaders& game, RebuildStats& stats);

}  // namespace velt_renderer
