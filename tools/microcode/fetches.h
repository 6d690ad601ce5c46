// The options of fetch instructions: where each lies in the instruction's words, and what its text means.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "tools/microcode/instructions.h"

namespace microcode {

// `text` is what follows the operands: "Offset=3, Stride=6". Gives the reason when it is refused.
std::optional<std::string> EncodeVertexFetchOptions(std::string_view text, InstructionWords* words);
std::optional<std::string> EncodeTextureFetchOptions(std::string_view text, InstructionWords* words);

constexpr InstructionWords kDefaultTextureFetch = {1u << 19, (0x3Fu << 12) | (7u << 18) | (0xFu << 24) | (1u << 28), 0};

}  // namespace microcode
