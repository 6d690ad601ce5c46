// Reading and changing SPIR-V words. Modules come from caches too: every length, id and type is checked.
#pragma once

#include <string>
#include <vector>

#include "graphics_kit/pipeline.h"

namespace Diligent {

// A buffer, texture or sampler that a shader uses.
struct ShaderResource {
  std::string Name;  // of a block's type, else of the variable; the first one where an id has several
  SHADER_RESOURCE_TYPE Type = SHADER_RESOURCE_TYPE_UNKNOWN;
  uint32_t ArraySize = 1;
  uint32_t Id = 0;           // of its variable in the module
  bool IsCombined = false;   // a texture with its sampler
  uint32_t InlineWords = 0;  // of inline constants
};

// What the entry point of that name and stage uses, its functions included. Returns why the module can't serve, or an
// empty text.
std::string ReadResources(const std::vector<uint32_t>& words, const std::string& entry_point, SHADER_TYPE stage,
                          std::vector<ShaderResource>& resources);

struct ResourceBindingNumber {
  uint32_t Id = 0;
  uint32_t Binding = 0;
};
// The module with these variables at their bindings in descriptor set 0.
std::vector<uint32_t> Rebind(const std::vector<uint32_t>& words, const std::vector<ResourceBindingNumber>& bindings);

}  // namespace Diligent
