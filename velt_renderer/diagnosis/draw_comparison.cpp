/*
 * Checks a draw in two steps that lie apart in time. Record copies the tracker's registers,
 * constants and shader hashes while they still belong to that draw; Compare later sets the copy
 * against the registers and hashes that the GPU side reports. The comparing methods add to tables
 * in found_, which grow until Clear, and Note keeps the text of a draw's first difference for the
 * examples. Report turns the tables into lines without changing them. The class takes no lock, so
 * its callers have to keep these calls apart.
 */
#include "velt_renderer/diagnosis/draw_comparison.h"

#include <algorithm>

#include "graphics/registers/register_name.h"
#include "graphics/registers/shader_registers.h"

namespace velt_renderer {

using namespace rex::graphics;
using rex::system::ConstantUsage;
using rex::system::DrawEvent;

namespace {

// The end is exclusive: 0x2928 registers, or 10536 words, are kept for each executed draw. It is
// also where the recorded constants end, 0x4000 + 0x928.
constexpr uint32_t kFirstCompared = 0x2000, kEndCompared = 0x4928;  // between executions of one draw
// These limit what is kept as samples; the counts go on past them.
constexpr size_t kMaxExamples = 24, kMaxHashPairs = 8;
constexpr const char* kStages[] = {"vertex", "pixel"};

const ConstantUsage* UsageOf(const DrawEvent& event, int stage) {
  return stage == 0 ? event.vertex_constants : event.pixel_constants;
}

// Resolves write these, not draws.
bool BelongsToCopies(uint32_t number) {
  return (number >= RB_COPY_CONTROL && number <= RB_COPY_SURFACE_SLICE) || number == RB_SAMPLE_COUNT_ADDR;
}

// With 32-bit words, bit 37 is bit 5 of word 1. The index is not checked against kWords, so the
// caller has to stay within the array.
template <typename Word, size_t kWords>
bool Bit(const Word (&words)[kWords], uint32_t bit) {
  return words[bit / (8 * sizeof(Word))] >> (bit % (8 * sizeof(Word))) & 1;
}

}  // namespace

// Has to run before the tracker moves on to the next call. The number and the frame are left for
// the caller to fill in.
std::unique_ptr<RecordedDraw> DrawComparison::Record(const StateTracker::Snapshot& snapshot,
                                                     const StateTracker& tracker) const {
  auto draw = std::make_unique<RecordedDraw>();
  draw->call_id = snapshot.call_id;
  draw->start = snapshot.start;
  draw->end = snapshot.end;
  draw->complete = snapshot.packets->complete;
  const GuestRegisters& registers = tracker.registers();
  // The values are stored without their register numbers, so CompareRenderState must walk the same
  // blocks in the same order.
  for (const Profile::RegisterBlock& block : layout_.shadowed_registers) {
    const uint32_t* const first = &registers[block.first_register];
    draw->state.insert(draw->state.end(), first, first + block.register_count);
  }
  std::copy_n(&registers[SHADER_CONSTANT_000_X], draw->constants.size(), draw->constants.begin());
  const ShaderProgram* const programs[] = {tracker.vertex_program(), tracker.pixel_program()};
  for (int stage = 0; stage < 2; ++stage) {
    // The hash stays 0 here, which ComparePrograms counts as a mismatch if the GPU did use a
    // program.
    if (!programs[stage] || programs[stage]->microcode.empty()) continue;
    draw->programs[stage] = {programs[stage]->hash, programs[stage]->immediate};
  }
  return draw;
}

// The order matters. The text of the last draw is cleared first, the earliest check to find
// something supplies the new one, and CompareExecutions comes last because it reads that text. A
// draw repeated for three tiles passes through here three times, so one wrong register adds 3 to
// its row.
void DrawComparison::Compare(RecordedDraw& draw, const DrawEvent& event) {
  first_difference_.clear();
  CompareRenderState(draw, event);
  CompareFetchConstants(draw, event);
  found_.constant_bases.insert({event.registers[SQ_VS_CONST], event.registers[SQ_PS_CONST]});
  for (const int stage : {0, 1}) CompareFloats(stage, draw, event);
  for (const int stage : {0, 1}) CompareBoolsAndLoops(stage, draw, event);
  ComparePrograms(draw, event);
  if (event.vertex_exports_memory) found_.exporting_shaders.insert(event.vertex_hash);
  if (event.pixel_exports_memory) found_.exporting_shaders.insert(event.pixel_hash);
  CompareExecutions(draw, event);
}

void DrawComparison::CompareRenderState(const RecordedDraw& draw, const DrawEvent& event) {
  size_t at = 0;
  for (const Profile::RegisterBlock& block : layout_.shadowed_registers) {
    for (uint32_t number = block.first_register; number < uint32_t{block.first_register} + block.register_count;
         ++number) {
      // The index moves on before the skip below; otherwise a skipped register would shift all
      // later ones.
      const uint32_t cpu = draw.state[at++], gpu = event.registers[number];
      if (cpu == gpu || BelongsToCopies(number)) continue;
      found_.render_state.Add(number, cpu, gpu, draw.number);
      Note("{} cpu={:#x} gpu={:#x}", RegisterName(number), cpu, gpu);
    }
  }
}

// The same 192 words are read in two ways: as 96 vertex fetches of 2 words and as 32 slots of 6.
// Vertex fetch 7 is words 14 and 15, which lie in slot 2.
void DrawComparison::CompareFetchConstants(const RecordedDraw& draw, const DrawEvent& event) {
  const uint32_t* const cpu = draw.constants.data() + (SHADER_CONSTANT_FETCH_00_0 - SHADER_CONSTANT_000_X);
  const uint32_t* const gpu = event.registers + SHADER_CONSTANT_FETCH_00_0;
  // Without the shader's analysis nobody knows which vertex fetches it reads, so these are skipped
  // and the draw is counted; the slots below are still compared.
  if (!event.vertex_constants) ++found_.without_analysis;
  for (uint32_t fetch = 0; event.vertex_constants && fetch < 96; ++fetch) {
    if (!Bit(event.vertex_constants->vertex_fetches, fetch)) continue;
    for (uint32_t word = 0; word < 2; ++word) {
      const uint32_t at = 2 * fetch + word;
      if (cpu[at] == gpu[at]) continue;
      found_.vertex_fetch.Add(fetch, cpu[at], gpu[at], draw.number);
      Note("vertex fetch {} dword {} cpu={:#x} gpu={:#x}", fetch, word, cpu[at], gpu[at]);
    }
  }
  for (uint32_t slot = 0; slot < 32; ++slot) {
    const auto [cpu_word, gpu_word] = std::mismatch(cpu + 6 * slot, cpu + 6 * slot + 6, gpu + 6 * slot);
    // There is no Note here, as the shader may not read the slot: a draw that differs in nothing
    // else still counts as a full match.
    if (cpu_word != cpu + 6 * slot + 6) found_.fetch_slots.Add(slot, *cpu_word, *gpu_word, draw.number);
  }
}

void DrawComparison::CompareFloats(int stage, const RecordedDraw& draw, const DrawEvent& event) {
  const ConstantUsage* const usage = UsageOf(event, stage);
  if (!usage) return;
  const uint32_t base = ConstantRange(event.registers[stage == 0 ? SQ_VS_CONST : SQ_PS_CONST]).first();
  for (uint32_t constant = 0; constant < 256; ++constant) {
    // With dynamic addressing the bits can't tell which constants are read, so all 256 are
    // compared.
    if (!usage->dynamic_float_addressing && !Bit(usage->float_constants, constant)) continue;
    ++found_.floats_compared[stage];
    // The file has 512 constants of 4 words, and the index wraps at its end: base 500 and constant
    // 20 give 2080 % 2048 = 32, which is constant 8.
    const uint32_t first = (base + constant) * 4 % 2048;
    const uint32_t* const cpu = draw.constants.data() + first;
    const uint32_t* const gpu = event.registers + SHADER_CONSTANT_000_X + first;
    // The bits are compared, not the values: 0.0 and -0.0 differ, while equal NaN patterns match.
    // 4 means that all components agree; otherwise the first that differs stands for the constant.
    const auto component = static_cast<uint32_t>(std::mismatch(cpu, cpu + 4, gpu).first - cpu);
    if (component == 4) continue;
    found_.floats[stage].Add(constant, cpu[component], gpu[component], draw.number);
    Note("{} c{}.{} cpu={:#x} gpu={:#x}", stage == 0 ? "VS" : "PS", constant, "xyzw"[component], cpu[component],
         gpu[component]);
  }
}

void DrawComparison::CompareBoolsAndLoops(int stage, const RecordedDraw& draw, const DrawEvent& event) {
  const ConstantUsage* const usage = UsageOf(event, stage);
  if (!usage) return;
  // Words 0 to 7 hold the 256 bools, words 8 to 39 the 32 loop constants. Both stages share one
  // table for each kind, so a constant that both read can count twice.
  const uint32_t* const cpu = draw.constants.data() + (SHADER_CONSTANT_BOOL_000_031 - SHADER_CONSTANT_000_X);
  const uint32_t* const gpu = event.registers + SHADER_CONSTANT_BOOL_000_031;
  for (uint32_t constant = 0; constant < 256; ++constant) {
    const uint32_t cpu_bit = cpu[constant / 32] >> constant % 32 & 1, gpu_bit = gpu[constant / 32] >> constant % 32 & 1;
    if (cpu_bit == gpu_bit || !Bit(usage->bool_constants, constant)) continue;
    found_.bools.Add(constant, cpu_bit, gpu_bit, draw.number);
    Note("bool {} cpu={} gpu={}", constant, cpu_bit, gpu_bit);
  }
  for (uint32_t constant = 0; constant < 32; ++constant) {
    const uint32_t cpu_loop = cpu[8 + constant], gpu_loop = gpu[8 + constant];
    if (cpu_loop == gpu_loop || !(usage->loop_constants >> constant & 1)) continue;
    found_.loops.Add(constant, cpu_loop, gpu_loop, draw.number);
    Note("loop {} cpu={:#x} gpu={:#x}", constant, cpu_loop, gpu_loop);
  }
}

void DrawComparison::ComparePrograms(const RecordedDraw& draw, const DrawEvent& event) {
  for (int stage = 0; stage < 2; ++stage) {
    const uint64_t gpu = stage == 0 ? event.vertex_hash : event.pixel_hash;
    const RecordedDraw::Program& cpu = draw.programs[stage];
    if (gpu == 0 || gpu == cpu.hash) continue;
    ProgramMismatches& mismatches = found_.programs[stage];
    ++mismatches.count;
    mismatches.immediate += cpu.immediate;
    // Once there are eight different pairs no more are added, while the count above keeps rising.
    if (mismatches.hashes.size() < kMaxHashPairs) mismatches.hashes.insert({cpu.hash, gpu});
    Note("{} program cpu={:016x}{} gpu={:016x}", kStages[stage], cpu.hash, cpu.immediate ? " (inline)" : "", gpu);
  }
}

void DrawComparison::CompareExecutions(RecordedDraw& draw, const DrawEvent& event) {
  // Later executions are compared with the first one, not with the one before. They return early,
  // so that a draw adds at most one full match or example however often it is repeated.
  if (draw.executions++ > 0) {
    for (uint32_t number = kFirstCompared; number < kEndCompared; ++number) {
      const uint32_t first = draw.first_execution[number - kFirstCompared], now = event.registers[number];
      if (first != now) found_.tiles.Add(number, first, now, draw.number);
    }
    return;
  }
  draw.first_execution.assign(event.registers + kFirstCompared, event.registers + kEndCompared);
  // An empty text means that no check that calls Note found anything.
  if (first_difference_.empty()) {
    ++found_.full_matches;
  } else if (found_.examples.size() < kMaxExamples) {
    found_.examples.push_back(fmt::format(
        "#{} {} (frame {}{}) vs={:016x} ps={:016x}: {}", draw.number, CallName(draw.call_id), draw.frame,
        draw.complete ? "" : ", packets not fully read", event.vertex_hash, event.pixel_hash, first_difference_));
  }
}

void DrawComparison::Clear() { found_ = {}; }

void DrawComparison::MismatchTable::Add(uint32_t key, uint32_t cpu, uint32_t gpu, uint32_t draw) {
  Mismatch& row = rows[key];
  // The first mismatch fills the row with its values and a count of 1; later ones raise the count
  // and leave those values alone.
  if (row.count++ == 0) row = {1, cpu, gpu, draw};
}

std::string DrawComparison::MismatchTable::Format(size_t limit,
                                                  const std::function<std::string(uint32_t key)>& name) const {
  if (rows.empty()) return " none";
  std::vector<std::pair<uint32_t, Mismatch>> sorted(rows.begin(), rows.end());
  // Sorted by falling count. The map hands the rows over by key and the sort is stable, so equal
  // counts stay in key order.
  std::ranges::stable_sort(sorted, std::greater(), [](const auto& row) { return row.second.count; });
  std::string text;
  for (size_t i = 0; i < std::min(limit, sorted.size()); ++i) {
    const auto& [key, row] = sorted[i];
    text +=
        fmt::format("\n    {} x{} (e.g. #{} cpu={:#x} gpu={:#x})", name(key), row.count, row.draw, row.cpu, row.gpu);
  }
  // With 30 rows and a limit of 24 this says 6 more.
  if (sorted.size() > limit) text += fmt::format("\n    ... {} more", sorted.size() - limit);
  return text;
}

std::vector<std::string> DrawComparison::Report() const {
  const auto numbered = [](const char* prefix) {
    return [prefix](uint32_t key) { return prefix + std::to_string(key); };
  };
  std::vector<std::string> lines;
  lines.push_back("render state mismatches:" + found_.render_state.Format(24, RegisterName));
  lines.push_back("vertex fetch mismatches (constants the VS reads):" +
                  found_.vertex_fetch.Format(12, numbered("vfetch")));
  lines.push_back("texture fetch slot differences (all slots, read or not):" +
                  found_.fetch_slots.Format(12, numbered("tfetch")));
  for (const int stage : {0, 1}) {
    lines.push_back(fmt::format("{} float constant mismatches ({} compared):{}", stage == 0 ? "VS" : "PS",
                                found_.floats_compared[stage], found_.floats[stage].Format(16, numbered("c"))));
  }
  for (const int stage : {0, 1}) {
    const ProgramMismatches& programs = found_.programs[stage];
    std::string hashes;
    for (const auto& [cpu, gpu] : programs.hashes) hashes += fmt::format(" {:016x}/{:016x}", cpu, gpu);
    lines.push_back(
        fmt::format("{} program mismatches (tracker's microcode vs the command processor's): {} draws, {} "
                    "with an inline program; tracker/CP hashes:{}",
                    kStages[stage], programs.count, programs.immediate, hashes.empty() ? " none" : hashes));
  }
  lines.push_back("bool constant mismatches:" + found_.bools.Format(8, numbered("b")));
  lines.push_back("loop constant mismatches:" + found_.loops.Format(8, numbered("i")));

  std::string bases, exporting;
  for (const auto& [vertex, pixel] : found_.constant_bases)
    bases += fmt::format(" (VS {:#x}, PS {:#x})", vertex, pixel);
  for (const uint64_t hash : found_.exporting_shaders) exporting += fmt::format(" {:016x}", hash);
  lines.push_back("SQ_VS_CONST / SQ_PS_CONST seen:" + bases);
  lines.push_back("registers that differ between executions of the same packet (tiles):" +
                  found_.tiles.Format(32, RegisterName));
  lines.push_back("shaders with memexport:" + (exporting.empty() ? " none" : exporting));
  for (const std::string& example : found_.examples) lines.push_back("  first mismatch of " + example);
  return lines;
}

}  // namespace velt_renderer
