// SPIR-V modules as text, for tests. What SPIRV-Tools finds invalid fails the test.
#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <spirv-tools/libspirv.hpp>
#include <string>
#include <vector>

inline std::string DisassembleValid(const std::vector<uint32_t>& words, uint32_t options = 0) {
  // The second word of a module holds its version, major above minor: 0x10300 is 1.3, the first
  // that is checked by the rules of Vulkan 1.1.
  const uint32_t version = words.at(1);
  spvtools::SpirvTools tools(version < 0x10300   ? SPV_ENV_VULKAN_1_0
                             : version < 0x10500 ? SPV_ENV_VULKAN_1_1
                                                 : SPV_ENV_VULKAN_1_2);
  std::string text, messages;
  // Must be set before Validate, whose complaints it collects.
  tools.SetMessageConsumer([&](spv_message_level_t, const char*, const spv_position_t& position, const char* message) {
    messages += "word " + std::to_string(position.index) + ": " + message + "\n";
  });
  spvtools::ValidatorOptions validator;
  validator.SetScalarBlockLayout(true);
  const bool is_valid = tools.Validate(words.data(), words.size(), validator);
  // Runs for an invalid module too, so that the failure shows the text beside the messages.
  tools.Disassemble(words, &text, SPV_BINARY_TO_TEXT_OPTION_NO_HEADER | options);
  EXPECT_TRUE(is_valid) << messages << text;
  return text;
}
