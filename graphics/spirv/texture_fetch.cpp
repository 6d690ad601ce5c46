// Texture fetches.
#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {

void SpirvShaderTranslator::OnTextureFetch(const TextureFetchInfo& /*fetch*/) {
  EmitTranslationError("Texture fetches are not translated yet");
}

}  // namespace rex::graphics
