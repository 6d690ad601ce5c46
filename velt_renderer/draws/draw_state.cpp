/*
 * Keeps what was worked out for a draw's state, so that a later draw with equal inputs can take it
 * over. A Source gathers the registers that count, the pointers to shaders and targets and a few
 * flags into one block of words, the key of a hash map. Find tries the last state, then the one
 * that followed it before, and only then hashes. Whoever fills a new state can get the key's
 * registers back through CopyTo. References from Find last until Forget, which Find itself calls
 * when the map is full.
 */
#include "velt_renderer/draws/draw_state.h"

#define XXH_INLINE_ALL
#include <emmintrin.h>
#include <xxhash.h>

#include <algorithm>
#include <type_traits>

#include "graphics/registers/cached_flag.h"
#include "graphics/registers/primitive_registers.h"
#include "velt_renderer/device/words.h"

namespace velt_renderer {

using namespace rex::graphics;

namespace {

// Those that the steps from the shaders to the scissor read, and the constants that follow from the state.
constexpr Register kRegisters[] = {
    RB_BLENDCONTROL0,
    RB_DEPTHCONTROL,
    PA_CL_VPORT_XOFFSET,
    PA_CL_VPORT_YOFFSET,
    RB_MODECONTROL,
    RB_SURFACE_INFO,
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

// The same, as whole vectors of registers that lie side by side.
struct Quad {
  uint32_t first = 0;
  std::array<uint32_t, 4> mask{};  // all ones for those that are read
};
// Worked out by the compiler: a register goes to the quad that starts at its number rounded down
// to a multiple of four. Numbers 9 and 10 share the quad whose first is 8 and set mask[1] and
// mask[2].
constexpr auto kQuads = [] {
  std::array<Quad, std::tuple_size_v<decltype(DrawStates::Source::registers)> / 4> quads;
  size_t count = 0;
  for (const uint32_t number : kRegisters) {
    size_t place = 0;
    while (place < count && quads[place].first != number / 4 * 4) ++place;
    if (place == count) quads[count++].first = number / 4 * 4;  // doesn't compile when there is no room
    quads[place].mask[number % 4] = ~0u;
  }
  if (count != quads.size()) throw "room for more registers than there are";
  return quads;
}();

// What counts of it for all draws with the same state: not the vertices.
uint32_t PrimitiveOf(DrawInitiator initiator) { return initiator.primitive_type() | initiator.major_mode() << 8; }

constexpr size_t kMostStates = 4096;  // more come from values that change all the time

}  // namespace

// The hash and the comparison read the object's whole memory, so the unused bits and words are set
// to zero as well; left alone, they could make equal draws differ.
DrawStates::Source::Source(const GuestDraw& draw, const GuestRegisters& from)
    : objects{draw.vertex_program, draw.pixel_program, draw.targets[0], draw.targets[1],
              draw.targets[2],     draw.targets[3],    draw.targets[4]},
      primitive(PrimitiveOf(from.Get<DrawInitiator>())),
      generation(cached_flags::generation.load(std::memory_order_relaxed)),
      is_full_window(draw.full_window),
      camera_is_widened(draw.camera_is_widened),
      unused(0),
      unused_end{} {
  const auto load = [](const uint32_t* words) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(words)); };
  const auto take = [&](size_t i) {
    const __m128i read = _mm_and_si128(load(&from[kQuads[i].first]), load(kQuads[i].mask.data()));
    // An aligned store, which needs the alignas(16) of registers; the loads above take any
    // address.
    _mm_store_si128(reinterpret_cast<__m128i*>(&registers[4 * i]), read);
  };
  [&]<size_t... I>(std::index_sequence<I...>) { (take(I), ...); }
  (std::make_index_sequence<kQuads.size()>());
}

void DrawStates::Source::CopyTo(GuestRegisters& target) const {
  for (const Register number : kRegisters) {
    const auto quad = std::ranges::find(kQuads, number / 4 * 4, &Quad::first);
    // A register whose quad stands at place 3, and whose number is two past a multiple of four,
    // comes from word 3 * 4 + 2 = 14.
    target[number] = registers[static_cast<size_t>(quad - kQuads.begin()) * 4 + number % 4];
  }
  target[VGT_DRAW_INITIATOR] = primitive;
}

bool DrawStates::Source::operator==(const Source& other) const {
  return EqualWords(this, &other, sizeof *this / sizeof(uint32_t));
}

size_t DrawStates::Hash::operator()(const Source& source) const {
  static_assert(std::has_unique_object_representations_v<Source>);
  return XXH3_64bits(&source, sizeof source);
}

std::unique_ptr<GuestRegisters> DrawStates::MakeRegisters() {
  constexpr uint32_t kNonsense = 0xDEADBEEF;
  auto registers = std::make_unique<GuestRegisters>();
  for (uint32_t number = 0; number < GuestRegisters::kCount; ++number) (*registers)[number] = kNonsense;
  return registers;
}

// Games make the same draws in the same order, picture after picture.
DrawState& DrawStates::Find(const Source& source) {
  const auto is_known = [&](const States::value_type* state) {
    return state && state->first.objects[1] == source.objects[1] && state->first == source;  // the pixel shaders first
  };
  if (is_known(last_)) return last_->second.state;
  // Once B has followed A, the next B after A is found by comparison alone, without a hash.
  if (last_ && is_known(last_->second.next)) return (last_ = last_->second.next)->second.state;
  // Before the insertion, since it empties the map and last_ with it; the new state then has no
  // predecessor to link.
  if (states_.size() >= kMostStates) Forget();
  // An unordered_map leaves its elements where they are when it grows, so last_ and the next
  // pointers stay valid.
  States::value_type* const found = &*states_.try_emplace(source).first;
  if (last_) last_->second.next = found;
  last_ = found;
  return found->second.state;
}

void DrawStates::Forget() {
  states_.clear();
  last_ = nullptr;
}

}  // namespace velt_renderer
