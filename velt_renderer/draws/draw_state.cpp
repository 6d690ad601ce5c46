#include "velt_renderer/draws/draw_state.h"

#include <bit>
#include <cstring>

#include "graphics/registers/cached_flag.h"
#include "velt_renderer/capture/words.h"

namespace velt_renderer {

using namespace rex::graphics;

namespace {

// Those that the steps from the shaders to the scissor read, and the constants that follow from the state.
constexpr Register kRegisters[] = {
    RB_BLENDCONTROL0,  // the first four tell states apart at a glance
    RB_DEPTHCONTROL,
    PA_CL_VPORT_XOFFSET,
    PA_CL_VPORT_YOFFSET,
    RB_MODECONTROL,
    RB_COLOR_INFO,
    RB_COLOR1_INFO,
    RB_COLOR2_INFO,
    RB_COLOR3_INFO,
    RB_COLOR_MASK,
    RB_COLORCONTROL,
    RB_ALPHA_REF,
    RB_BLENDCONTROL1,
    RB_BLENDCONTROL2,
    RB_BLENDCONTROL3,
    RB_DEPTH_INFO,
    RB_STENCILREFMASK,
    RB_STENCILREFMASK_BF,
    SQ_PROGRAM_CNTL,
    SQ_CONTEXT_MISC,
    VGT_OUTPUT_PATH_CNTL,
    VGT_HOS_CNTL,
    VGT_HOS_MAX_TESS_LEVEL,
    VGT_HOS_MIN_TESS_LEVEL,
    PA_CL_CLIP_CNTL,
    PA_CL_VTE_CNTL,
    PA_CL_VPORT_XSCALE,
    PA_CL_VPORT_YSCALE,
    PA_CL_VPORT_ZSCALE,
    PA_CL_VPORT_ZOFFSET,
    PA_SU_SC_MODE_CNTL,
    PA_SU_VTX_CNTL,
    PA_SU_POINT_SIZE,
    PA_SU_POINT_MINMAX,
    PA_SU_POLY_OFFSET_FRONT_SCALE,
    PA_SU_POLY_OFFSET_FRONT_OFFSET,
    PA_SU_POLY_OFFSET_BACK_SCALE,
    PA_SU_POLY_OFFSET_BACK_OFFSET,
    PA_SC_SCREEN_SCISSOR_TL,
    PA_SC_SCREEN_SCISSOR_BR,
    PA_SC_WINDOW_OFFSET,
    PA_SC_WINDOW_SCISSOR_TL,
    PA_SC_WINDOW_SCISSOR_BR,
};

constexpr size_t kMostStates = 4096;  // more come from values that change all the time

}  // namespace

DrawStates::Source::Source(const GuestDraw& draw, const GuestRegisters& registers, uint32_t game_surface_info) {
  constexpr size_t kCount = std::size(kRegisters);
  static_assert(kCount + 5 == std::tuple_size_v<decltype(words)>);
  [&]<size_t... I>(std::index_sequence<I...>) { ((words[I] = registers[kRegisters[I]]), ...); }
  (std::make_index_sequence<kCount>());
  constexpr uint32_t kPrimitive = 0x33F;  // without the indices
  words[kCount] = registers[VGT_DRAW_INITIATOR] & kPrimitive;
  words[kCount + 1] = game_surface_info;
  words[kCount + 2] = draw.full_window;
  words[kCount + 3] = draw.camera_is_widened;
  words[kCount + 4] = cached_flags::generation.load(std::memory_order_relaxed);
  objects = {draw.vertex_program, draw.pixel_program, draw.targets[0], draw.targets[1],
             draw.targets[2],     draw.targets[3],    draw.targets[4]};
}

bool DrawStates::Source::operator==(const Source& other) const {
  return EqualWords(this, &other, sizeof *this / sizeof(uint32_t));
}

// Four chains, which the processor works on at once.
size_t DrawStates::Hash::operator()(const Source& source) const {
  constexpr uint64_t kFactors[] = {0x9E3779B97F4A7C15, 0xC2B2AE3D27D4EB4F, 0x165667B19E3779F9, 0xD6E8FEB86659FD93};
  std::array<uint64_t, sizeof source / sizeof(uint64_t)> values;
  static_assert(values.size() % std::size(kFactors) == 0 && sizeof values == sizeof source);
  std::memcpy(values.data(), &source, sizeof values);
  uint64_t chains[std::size(kFactors)] = {1, 2, 3, 4};
  for (size_t i = 0; i < values.size(); i += std::size(kFactors)) {
    for (size_t chain = 0; chain < std::size(kFactors); ++chain) {
      const uint64_t mixed = (chains[chain] ^ values[i + chain]) * kFactors[chain];
      chains[chain] = mixed ^ mixed >> 32;
    }
  }
  return (chains[0] ^ chains[1] * 3) + (chains[2] ^ chains[3] * 5);
}

// By what mostly tells states apart.
size_t DrawStates::Source::Glance() const {
  const auto number = [](const void* object) { return std::bit_cast<uintptr_t>(object); };
  const auto pair = [&](size_t first) { return uint64_t{words[first]} << 32 | words[first + 1]; };
  const uint64_t programs = number(objects[0]) * 0x9E3779B97F4A7C15 ^ number(objects[1]) * 0xC2B2AE3D27D4EB4F;
  const uint64_t targets = (number(objects[2]) ^ number(objects[6]) >> 4) * 0x165667B19E3779F9;
  return (programs ^ targets ^ (pair(0) ^ pair(2) * 3) * 0xD6E8FEB86659FD93) >> 32;
}

DrawState& DrawStates::Find(const Source& source) {
  States::value_type*& recent = recent_[source.Glance() % recent_.size()];
  if (recent && recent->first == source) return recent->second;
  if (states_.size() >= kMostStates) Forget();
  recent = &*states_.try_emplace(source).first;
  return recent->second;
}

void DrawStates::Forget() {
  states_.clear();
  recent_ = {};
}

}  // namespace velt_renderer
