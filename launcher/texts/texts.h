// Every text that the launcher shows, in each of its languages.
#pragma once

#include <array>
#include <cstdint>

#include "launcher/texts/language.h"
#include "launcher/texts/text_ids.h"

namespace launcher {

// UTF-8, by text id; never null, empty where an id is not in use. Some texts hold printf placeholders.
using Strings = std::array<const char*, text::kCount>;
const Strings& StringsFor(int32_t language);

namespace game {

// The texts about the game, by slot. Every slot with a name has one in each language.
using Texts = std::array<const char*, slot::kCount>;
const Texts& TextsFor(int32_t language);

}  // namespace game
}  // namespace launcher
