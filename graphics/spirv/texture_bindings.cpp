// The textures and samplers that a shader's fetches ask for. Draws bind them by name.
#include <algorithm>
#include <string>

#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {
namespace {

// Gives a shader one texture variable for each distinct view it fetches and one sampler variable
// for each distinct filter setup, in lists that start to finish only grow. Callers keep the
// returned list index, and a repeated request gets the earlier one back. Both kinds share one
// descriptor set, chosen by shader stage, with the textures first. A texture can therefore take
// its binding number at once, while a sampler's depends on the final texture count.
constexpr const char* kDimensionNames[] = {"2d", "2d", "3d", "cube"};
constexpr char kFilterLetters[] = "plbf";
constexpr spv::Dim kHostDimensions[] = {spv::Dim2D, spv::Dim2D, spv::Dim3D, spv::DimCube};

// Fetch constant 3 with filters 1, 1, 0 and aniso_filter 3 gives xe_sampler3_llp_a4:
// magnification, minification, mip, then the largest ratio as 1 << (3 - 1). Filter values must
// stay below 4, the number of letters.
std::string SamplerName(const SamplerBinding& sampler) {
  std::string name = "xe_sampler" + std::to_string(sampler.fetch_constant) + '_';
  for (const uint32_t filter : {sampler.mag_filter, sampler.min_filter, sampler.mip_filter}) {
    name += kFilterLetters[filter];
  }
  if (sampler.aniso_filter == TextureFetchInfo::kKeepAniso) return name;
  return name + "_a" + std::to_string(sampler.aniso_filter ? 1 << (sampler.aniso_filter - 1) : 0);
}

}  // namespace

// 1D textures and the layers of volumes are arrays of 2D textures.
uint32_t SpirvShaderTranslator::FindOrAddTextureBinding(uint32_t fetch_constant, uint32_t dimension, bool is_signed) {
  // Raised before the search, so that a 1D and a 2D fetch of the same constant share a binding.
  dimension = std::max<uint32_t>(dimension, TextureFetchInfo::k2D);
  for (uint32_t i = 0; i < texture_bindings.size(); ++i) {
    const TextureBinding& binding = texture_bindings[i];
    if (binding.fetch_constant == fetch_constant && binding.dimension == dimension && binding.is_signed == is_signed) {
      return i;
    }
  }
  const auto index = static_cast<uint32_t>(texture_bindings.size());
  // Only the 2D kind is arrayed; volumes and cubes are not.
  const Id type = builder->makeImageType(type_float, kHostDimensions[dimension], false,
                                         dimension == TextureFetchInfo::k2D, false, 1, spv::ImageFormatUnknown);
  const std::string name =
      "xe_texture" + std::to_string(fetch_constant) + '_' + kDimensionNames[dimension] + (is_signed ? "_s" : "_u");
  const Id variable = DeclareTextureResource(type, name);
  // The binding number is the list index, so entries must not be reordered or removed.
  builder->addDecoration(variable, spv::DecorationBinding, static_cast<int>(index));
  texture_bindings.push_back({fetch_constant, dimension, is_signed, variable});
  return index;
}

uint32_t SpirvShaderTranslator::FindOrAddSamplerBinding(uint32_t fetch_constant, uint32_t mag_filter,
                                                        uint32_t min_filter, uint32_t mip_filter,
                                                        uint32_t aniso_filter) {
  constexpr uint32_t kLargestAniso = 5;
  // Limited before the search: 5 and anything larger share one sampler, named _a16. The keep value
  // bypasses the limit, as it is no ratio.
  if (aniso_filter != TextureFetchInfo::kKeepAniso) aniso_filter = std::min(aniso_filter, kLargestAniso);
  for (uint32_t i = 0; i < sampler_bindings.size(); ++i) {
    const SamplerBinding& binding = sampler_bindings[i];
    if (binding.fetch_constant == fetch_constant && binding.mag_filter == mag_filter &&
        binding.min_filter == min_filter && binding.mip_filter == mip_filter && binding.aniso_filter == aniso_filter) {
      return i;
    }
  }
  SamplerBinding& added =
      sampler_bindings.emplace_back(fetch_constant, mag_filter, min_filter, mip_filter, aniso_filter);
  added.variable = DeclareTextureResource(builder->makeSamplerType(), SamplerName(added));
  return static_cast<uint32_t>(sampler_bindings.size()) - 1;  // its place in the set follows the last texture
}

spv::Id SpirvShaderTranslator::DeclareTextureResource(Id type, const std::string& name) {
  constexpr int kVertexSet = 2, kPixelSet = 3;
  const Id variable = builder->createVariable(spv::NoPrecision, spv::StorageClassUniformConstant, type, name.c_str());
  builder->addDecoration(variable, spv::DecorationDescriptorSet, IsPixelShader() ? kPixelSet : kVertexSet);
  // From SPIR-V 1.4 on, the entry point's interface lists the global variables it uses of every
  // storage class, not just inputs and outputs.
  if (device_caps.spirv_version >= spv::Spv_1_4) main_interface.push_back(variable);
  return variable;
}

}  // namespace rex::graphics
