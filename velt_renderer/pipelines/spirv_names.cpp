/*
 * Rewrites SPIR-V modules so that their resources carry chosen names. NameSpirvResources adds
 * names to variables picked by set and binding or as push constants; PrefixSpirvResources gives
 * the images and samplers of one set numbered names instead of their old ones. Both first walk the
 * whole module to collect decorations, pointer types and variables in Variables, and write only
 * afterwards, since SPIR-V puts names ahead of the variables they belong to.
 */
#include "velt_renderer/pipelines/spirv_names.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "velt_renderer/pipelines/spirv_module.h"

namespace velt_renderer {
namespace {

struct Variable {
  uint32_t id = 0;
  uint32_t pointer_type = 0;
  uint32_t storage_class = 0;
};

// The variables of a module, and what tells where each is bound.
struct Variables {
  std::vector<Variable> all;  // in the module's order
  std::unordered_map<uint32_t, SpirvPlace> places;
  std::unordered_map<uint32_t, uint32_t> pointees;  // by pointer type

  void Read(const SpirvInstruction& instruction) {
    // The three kinds read below need four words to hold what is used; an OpDecorate with fewer
    // carries no set or binding.
    if (instruction.words.size() < 4) return;
    switch (instruction.opcode()) {
      case spv::OpDecorate:
        // Set and binding come in separate decorations, so one place is filled over two calls.
        return places[instruction[1]].Read(instruction);
      case spv::OpTypePointer:
        pointees[instruction[1]] = instruction[3];
        return;
      case spv::OpVariable:
        // In the instruction, the pointer type stands before the result id, and the storage class
        // behind it.
        all.push_back({instruction[2], instruction[1], instruction[3]});
        return;
      default:
        return;
    }
  }

  // 0: there is none.
  uint32_t ContentType(const Variable& variable) const {
    const auto pointee = pointees.find(variable.pointer_type);
    return pointee == pointees.end() ? 0 : pointee->second;
  }
  SpirvPlace PlaceOf(const Variable& variable) const {
    const auto place = places.find(variable.id);
    // An undecorated variable gets an incomplete place, which matches no set and binding.
    return place == places.end() ? SpirvPlace() : place->second;
  }
};

bool IsPreamble(spv::Op opcode) {
  switch (opcode) {
    case spv::OpCapability:
    case spv::OpExtension:
    case spv::OpExtInstImport:
    case spv::OpMemoryModel:
    case spv::OpEntryPoint:
    case spv::OpExecutionMode:
    case spv::OpExecutionModeId:
      return true;
    default:
      return false;
  }
}

// Where the module comes from: stands between the preamble and the names.
bool IsSource(spv::Op opcode) {
  return opcode == spv::OpString || opcode == spv::OpSource || opcode == spv::OpSourceContinued ||
         opcode == spv::OpSourceExtension;
}

bool Matches(const SpirvResourceName& name, const Variable& variable, const SpirvPlace& place) {
  // The name's own set and binding are ignored in this case.
  if (name.push_constant) return variable.storage_class == spv::StorageClassPushConstant;
  return place.IsComplete() && place.set == name.set && place.binding == name.binding;
}

std::vector<uint32_t> MakeNames(std::span<const SpirvResourceName> names, const Variables& variables) {
  std::vector<uint32_t> words;
  for (const SpirvResourceName& name : names) {
    for (const Variable& variable : variables.all) {
      if (!Matches(name, variable, variables.PlaceOf(variable))) continue;
      AppendSpirvName(words, variable.id, name.name);
      if (const uint32_t type = variables.ContentType(variable)) AppendSpirvName(words, type, name.name);
    }
  }
  return words;
}

struct Resource {
  uint32_t id = 0;
  uint32_t binding = 0;
  bool is_image = false;
};

// None of the set's: an empty list. False: something in the set is neither an image nor a sampler.
bool FindResources(const Variables& variables, const std::unordered_map<uint32_t, spv::Op>& types, uint32_t set,
                   std::vector<Resource>& resources) {
  for (const Variable& variable : variables.all) {
    const SpirvPlace place = variables.PlaceOf(variable);
    const uint32_t type = variables.ContentType(variable);
    // Variables without a full place, such as push constants, are passed over and don't count as a
    // failure.
    if (!place.IsComplete() || place.set != set || type == 0) continue;
    const auto found = types.find(type);
    // `types` holds only plain images and samplers, so a buffer, an array or a combined image
    // sampler ends the search here.
    if (found == types.end()) return false;
    resources.push_back({variable.id, place.binding, found->second == spv::OpTypeImage});
  }
  return true;
}

// Images come first in the set, then samplers.
bool HaveTheirPlaces(const std::vector<Resource>& resources, size_t image_count) {
  // With two images and one sampler, the images must be at 0 or 1 and the sampler at 2.
  return std::ranges::all_of(resources, [&](const Resource& resource) {
    return resource.is_image ? resource.binding < image_count
                             : resource.binding >= image_count && resource.binding < resources.size();
  });
}

}  // namespace

std::vector<uint32_t> NameSpirvResources(std::span<const uint32_t> module, std::span<const SpirvResourceName> names) {
  std::vector<uint32_t> result(module.begin(), module.end());
  if (module.size() < kSpirvHeaderWords) return result;
  Variables variables;
  bool has_source = false;
  size_t preamble_end = kSpirvHeaderWords;
  size_t source_end = kSpirvHeaderWords;  // where names may begin
  ForEachInstruction(module, [&](const SpirvInstruction& instruction) {
    variables.Read(instruction);
    const size_t end = instruction.position + instruction.words.size();
    // Both ends move only while the instructions follow each other without a gap. OpCapability (2
    // words) and OpMemoryModel (3 words) behind the header take both from 5 to 10; an OpSource of
    // 3 words then moves only source_end, to 13.
    if (preamble_end == instruction.position && IsPreamble(instruction.opcode())) preamble_end = source_end = end;
    if (source_end == instruction.position && IsSource(instruction.opcode())) source_end = end;
    has_source |= instruction.opcode() == spv::OpSource;
  });
  const std::vector<uint32_t> made_names = MakeNames(names, variables);
  // The names go in first because they stand at or behind preamble_end. The other way round, the
  // added OpSource would shift their place by three words.
  result.insert(result.begin() + static_cast<ptrdiff_t>(source_end), made_names.begin(), made_names.end());
  if (!has_source) {
    std::vector<uint32_t> source;
    AppendSpirvInstruction(source, spv::OpSource, {spv::SourceLanguageUnknown, 0});
    result.insert(result.begin() + static_cast<ptrdiff_t>(preamble_end), source.begin(), source.end());
  }
  return result;
}

bool PrefixSpirvResources(std::vector<uint32_t>& module, uint32_t set, std::string_view prefix, uint32_t image_limit,
                          uint32_t sampler_limit) {
  if (module.size() < kSpirvHeaderWords) return false;
  Variables variables;
  std::unordered_map<uint32_t, spv::Op> types;     // images and samplers
  std::unordered_map<uint32_t, size_t> old_names;  // by target: where the last one stands
  size_t first_name = 0;
  const bool is_whole = ForEachInstruction(module, [&](const SpirvInstruction& instruction) {
    variables.Read(instruction);
    const spv::Op opcode = instruction.opcode();
    if ((opcode == spv::OpTypeImage || opcode == spv::OpTypeSampler) && instruction.words.size() > 1) {
      types[instruction[1]] = opcode;
    } else if (opcode == spv::OpName && instruction.words.size() >= 3) {
      // No instruction begins before word 5, so 0 can mean that there is no name yet.
      if (first_name == 0) first_name = instruction.position;
      old_names[instruction[1]] = instruction.position;
    }
  });
  std::vector<Resource> resources;
  // New names go in front of the first one there is, so a module without any is refused.
  if (!is_whole || first_name == 0 || !FindResources(variables, types, set, resources)) return false;
  const size_t image_count = static_cast<size_t>(std::ranges::count(resources, true, &Resource::is_image));
  if (image_count > image_limit || resources.size() - image_count > sampler_limit) return false;
  // This also keeps the subtraction below from wrapping: no sampler has a binding under
  // image_count.
  if (!HaveTheirPlaces(resources, image_count)) return false;

  std::unordered_map<size_t, std::vector<uint32_t>> replacements;  // by the position of the old name
  std::vector<uint32_t> added;
  for (const Resource& resource : resources) {
    // With two images, the sampler at binding 2 gets number 0, and so the name PREFIXs0.
    const size_t number = resource.is_image ? resource.binding : resource.binding - image_count;
    const std::string name = std::string(prefix) + (resource.is_image ? 't' : 's') + std::to_string(number);
    const auto old_name = old_names.find(resource.id);
    // An old name is replaced where it stands; names for resources without one are gathered in
    // `added`.
    AppendSpirvName(old_name == old_names.end() ? added : replacements[old_name->second], resource.id, name);
  }
  std::vector<uint32_t> result(module.begin(), module.begin() + kSpirvHeaderWords);
  // Positions are those of the old module, so they hold however much `result` grows.
  ForEachInstruction(module, [&](const SpirvInstruction& instruction) {
    if (instruction.position == first_name) result.insert(result.end(), added.begin(), added.end());
    const auto replacement = replacements.find(instruction.position);
    if (replacement == replacements.end()) return AppendSpirvInstruction(result, instruction);
    result.insert(result.end(), replacement->second.begin(), replacement->second.end());
  });
  // `module` changes only here: the spans of the walk point into it, and each failure above has to
  // leave it as it was.
  module = std::move(result);
  return true;
}

}  // namespace velt_renderer
