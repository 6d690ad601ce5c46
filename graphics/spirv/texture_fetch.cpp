// Texture fetches: which instruction does what. Those that set registers for later fetches, and the derivatives, are
// done here.
#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {

// Turns one texture fetch instruction into SPIR-V. Predication is set up first, so that everything
// emitted afterwards stands under the instruction's condition. Instructions that set a register
// store their operand in a variable and end there; ChooseTextureLevel and LoadTextureGradients
// load it again for later fetches. The others start from four zeros, and TranslateTextureFetch
// picks the method that overwrites the needed ones, so a component that no method fills is stored
// as 0. At the end the used components are packed in order for StoreResult.
void SpirvShaderTranslator::OnTextureFetch(const TextureFetchInfo& fetch) {
  UpdateInstructionPredication(fetch.is_predicated, fetch.predicate_condition);
  EnsureBuildPointAvailable();
  if (SetTextureRegister(fetch)) return;

  TextureResult result;
  result.fill(const_float_0);
  TranslateTextureFetch(fetch, result);
  std::vector<Id> parts;
  const uint32_t used = fetch.result.UsedResultComponents();
  for (uint32_t i = 0; i < 4; ++i) {
    if (used >> i & 1) parts.push_back(result[i]);
  }
  StoreResult(fetch.result, parts.empty() ? 0 : JoinComponents(parts));
}

// For the fetches behind it.
bool SpirvShaderTranslator::SetTextureRegister(const TextureFetchInfo& fetch) {
  const OperandInfo& operand = fetch.operands[0];
  const auto store = [&](Id variable, uint32_t components) {
    builder->Store(variable, LoadOperandComponents(LoadOperandStorage(operand), operand, components));
    return true;
  };
  switch (fetch.opcode) {
    case TextureFetchInfo::kSetLod:
      return store(var_tfetch_lod, 0b001);
    case TextureFetchInfo::kSetGradientH:
      return store(var_tfetch_gradients_h, 0b111);
    case TextureFetchInfo::kSetGradientV:
      return store(var_tfetch_gradients_v, 0b111);
    default:
      return false;
  }
}

void SpirvShaderTranslator::TranslateTextureFetch(const TextureFetchInfo& fetch, TextureResult& result) {
  // The coordinates, sizes and is_volume are filled in later by the methods that prepare a fetch.
  TextureAccess access{
      .fetch = fetch, .fetch_constant = fetch.operands[1].index, .needed = fetch.UsedFetchComponents()};
  switch (fetch.opcode) {
    case TextureFetchInfo::kFetch:
      // TranslateSample can't do without a needed component: it combines the signs of the needed
      // ones into conditions.
      if (access.needed) TranslateSample(access, result);
      return;
    case TextureFetchInfo::kGetComputedLod:
      if (access.needed) TranslateComputedLod(access, result);
      return;
    case TextureFetchInfo::kGetGradients:
      return TranslateGradients(access, result);
    case TextureFetchInfo::kGetWeights:
      return TranslateWeights(access, result);
    case TextureFetchInfo::kGetBorderColorFraction:
      return EmitTranslationError("getBCF is unimplemented", false);
    default:
      return EmitTranslationError("Unknown texture fetch operation");
  }
}

// (dx/dX, dx/dY, dy/dX, dy/dY), where X and Y are the screen's. Vertices have no neighbours there: theirs stay 0.
void SpirvShaderTranslator::TranslateGradients(const TextureAccess& access, TextureResult& result) {
  if (!access.needed || !IsPixelShader()) return;
  const OperandInfo& operand = access.fetch.operands[0];
  const Id storage = LoadOperandStorage(operand);
  builder->addCapability(spv::CapabilityDerivativeControl);
  for (uint32_t i = 0; i < 4; ++i) {
    if (!(access.needed >> i & 1)) continue;
    // Components 0 and 1 of the result come from the operand's x, 2 and 3 from its y; i = 3 gives
    // 1 << 1, the y.
    const Id coordinate = LoadOperandComponents(storage, operand, 1u << i / 2);
    result[i] = builder->createUnaryOp(i % 2 ? spv::OpDPdyCoarse : spv::OpDPdxCoarse, type_float, coordinate);
  }
}

spv::Id SpirvShaderTranslator::LoadTextureWord(const TextureAccess& access, uint32_t word) const {
  // A texture's fetch constant is six words long: word 2 of constant 3 is word 20.
  return LoadFetchConstantWord(6 * access.fetch_constant + word);
}

}  // namespace rex::graphics
