// Reading and changing SPIR-V words, with every length checked.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Diligent {

// The execution model of the entry point of that name, or -1 without one or when the words are no whole module.
int FindEntryPoint(const std::vector<uint32_t>& words, const std::string& name);

struct ResourceBindingNumber {
  uint32_t Id = 0;
  uint32_t Binding = 0;
};
// The module with these variables at their bindings in descriptor set 0.
std::vector<uint32_t> Rebind(const std::vector<uint32_t>& words, const std::vector<ResourceBindingNumber>& bindings);

}  // namespace Diligent
