// The PS3's guitar, which SDL doesn't know well enough.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "controllers/controller_options.h"

namespace controllers {

constexpr bool IsPs3Guitar(uint16_t vendor, uint16_t product) { return vendor == 0x12BA && product == 0x0100; }

inline constexpr AnalogueRange kPs3GuitarWhammy{AnalogueInput::kRx, 128, 32767};  // until it is calibrated

// SDL's mapping has the yellow and the blue fret in each other's place, or there is none (""). Gives the right one, or
// nothing when the mapping is right already.
std::optional<std::string> CorrectPs3GuitarMapping(std::string_view mapping, std::string_view guid);

}  // namespace controllers
