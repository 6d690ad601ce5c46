// The report of a draw verification.
#include <algorithm>

#include "rex/logging.h"
#include "velt_renderer/diagnosis/draw_verification.h"

namespace velt_renderer {
namespace {

constexpr size_t kMaxAddresses = 16;

void Log(const std::string& line) { rex::log::Info("[velt_renderer] verify: {}", line); }

// Each group starts with its own line break, so an empty map gives an empty string and the
// caller's line stays whole. The map keeps the groups in the order of their text.
std::string FormatGroups(const std::map<std::string, uint32_t>& groups) {
  std::string text;
  for (const auto& [group, count] : groups) text += fmt::format("\n    {} x{}", group, count);
  return text;
}

}  // namespace

void DrawVerification::Report() {
  // CallAt does a binary search by start address, so the sort must come before ReportUnmatched and
  // ReportOutside. Calls with the same start keep the order in which they were recorded.
  std::ranges::stable_sort(recorded_.calls, {}, &CallStretch::start);
  ReportMatches();
  Log(fmt::format("packets read: {} calls ({} not fully), {} indirect buffers, {} literal vec4 loads",
                  recorded_.calls.size(), recorded_.incomplete_calls, recorded_.indirect_buffer_count,
                  recorded_.loaded_vectors));
  ReportUnmatched();
  ReportOutside();
  for (const std::string& line : comparison_.Report()) Log(line);
}

void DrawVerification::ReportMatches() {
  std::map<uint8_t, uint32_t> by_call;
  std::map<uint32_t, uint32_t> by_executions;
  for (const auto& [end, draw] : recorded_.draws) {
    ++by_call[draw->call_id];
    // One recorded draw may be executed several times. An entry printed as "2x:7" means that seven
    // draws were executed twice each.
    ++by_executions[draw->executions];
  }
  std::string calls, executions;
  for (const auto& [id, count] : by_call) calls += fmt::format(" {}={}", CallName(id), count);
  for (const auto& [times, count] : by_executions) executions += fmt::format(" {}x:{}", times, count);
  Log(fmt::format("frames {}..{}: CPU draw calls {}:{}; executions per call:{}", first_frame_, last_frame_,
                  recorded_.draws.size(), calls, executions));

  // Draws that were not executed have nothing to be compared with and are taken out of the base of
  // the percentage. With 200 draws, 5 of them at 0 executions, `executed` is 195, and 156 full
  // matches give 80.0 %. The lookup may add an empty entry for 0, which no longer shows since the
  // text was made above.
  const uint64_t executed = recorded_.draws.size() - by_executions[0], full = comparison_.full_matches();
  Log(fmt::format(
      "GPU draw packets of the verified frames {} (the GPU {} them; before: {}, after: {}): {} matched to a "
      "D3D draw call; {} of {} draw calls fully match the rebuilt state ({:.1f} %); {} packets not matched; "
      "shaders without analysis: {}",
      recorded_.gpu_inside, recorded_.phase == GpuPhase::kAfter ? "finished" : "did NOT finish", recorded_.gpu_before,
      recorded_.gpu_after, recorded_.matched, full, executed,
      executed ? static_cast<double>(full) * 100.0 / static_cast<double>(executed) : 0.0, recorded_.unmatched.size(),
      comparison_.without_analysis()));
}

const DrawVerification::CallStretch* DrawVerification::CallAt(uint32_t address) const {
  // Finds the first call that starts above the address; the one before it is the only candidate.
  // With calls at 0x100 and 0x200, address 0x180 leads to the call at 0x100 and belongs to it if
  // that call ends above 0x180. An address below the first start, or an empty list, gives null.
  const auto behind = std::ranges::upper_bound(recorded_.calls, address, {}, &CallStretch::start);
  if (behind == recorded_.calls.begin()) return nullptr;
  const CallStretch& call = *std::prev(behind);
  return address < call.end ? &call : nullptr;
}

void DrawVerification::ReportUnmatched() {
  std::map<std::string, uint32_t> groups;
  std::string addresses;
  size_t address_count = 0;
  for (const GpuDraw& draw : recorded_.unmatched) {
    const CallStretch* const call = CallAt(draw.address);
    if (!call) {
      ++groups["written outside any hooked call"];
      // The group counts all such packets, while the text lists no more than the first 16
      // addresses.
      if (address_count++ < kMaxAddresses) addresses += fmt::format(" {:#x}", draw.address);
      continue;
    }
    ++groups[fmt::format("{} (prim {} count {} surface {:#x} color {:#x} depth {:#x} mode {})", CallName(call->call_id),
                         draw.primitive(), draw.count(), draw.surface_info, draw.color_info, draw.depth_info,
                         draw.mode)];
  }
  Log("unmatched draw packets by the call that wrote them:" + (groups.empty() ? " none" : FormatGroups(groups)));
  if (!addresses.empty()) Log("  draw packets written outside any hooked call, first addresses:" + addresses);
}

void DrawVerification::ReportOutside() {
  std::map<std::string, uint32_t> groups;
  for (const GpuDraw& draw : recorded_.outside) {
    // These draws lie in no recorded call, so the last matched draw before them serves as the
    // landmark. The address is cut to its 4 KiB page, 0x12345 to 0x12000, so that like draws from
    // one page fall into one group.
    const CallStretch* const call = CallAt(draw.last_matched);
    ++groups[fmt::format(
        "after {}: at {:#x}.. prim {} count {} surface {:#x} color {:#x} depth {:#x} mode {} vs {:016x} "
        "ps {:016x}",
        call ? CallName(call->call_id) : "?", draw.address & ~0xFFFu, draw.primitive(), draw.count(), draw.surface_info,
        draw.color_info, draw.depth_info, draw.mode, draw.vertex_hash, draw.pixel_hash)];
  }
  Log(fmt::format("draw packets from buffers outside the command buffer ring: {}{}", recorded_.outside.size(),
                  FormatGroups(groups)));
}

}  // namespace velt_renderer
