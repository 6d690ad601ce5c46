// Names of the resources in SPIR-V modules. The graphics kit binds resources by them.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace velt_renderer {

struct SpirvResourceName {
  uint32_t set = 0;
  uint32_t binding = 0;
  bool push_constant = false;  // names the push-constant block instead
  std::string name;
};

// A copy of the module in which the variables, and the types of their contents, have the given names. It also gets an
// OpSource when it has none: the kit asks for one.
std::vector<uint32_t> NameSpirvResources(std::span<const uint32_t> module, std::span<const SpirvResourceName> names);

// Names the images and samplers of one set by their place: PREFIXt0, PREFIXt1, ..., PREFIXs0. So all shaders can share
// one layout. False: the set holds something else or too much, and the module stays as it is.
bool PrefixSpirvResources(std::vector<uint32_t>& module, uint32_t set, std::string_view prefix, uint32_t image_limit,
                          uint32_t sampler_limit);

}  // namespace velt_renderer
