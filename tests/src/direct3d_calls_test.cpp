/*
 * Checks that each Direct3D call of the game is reported to the renderer under its own id, and
 * only while the renderer listens. The game's functions and the renderer's two callbacks are
 * replaced by ones that append to one list of events, so the order of entries shows what ran
 * around what.
 */
#include <gtest/gtest.h>

#include <map>
#include <string>
#include <vector>

#include "src/direct3d_functions.h"
#include "src/guest_functions.h"
#include "velt_renderer/call_table.h"
#include "velt_renderer/velt_renderer.h"

namespace {
std::vector<std::string> events;
}

std::atomic<bool> velt_renderer::hooks_active{false};
void velt_renderer::OnCallBegin(uint8_t id, PPCContext&, uint8_t*) { events.push_back("begin " + std::to_string(id)); }
void velt_renderer::OnCallEnd(uint8_t id, PPCContext&, uint8_t*) { events.push_back("end " + std::to_string(id)); }

// The game's own functions.
#define GAME_FUNCTION(NAME, ADDRESS) \
  GUEST_FUNCTION(ADDRESS) { events.push_back(#NAME); }
DIRECT3D_CALLS(GAME_FUNCTION)

TEST(Direct3DCalls, AreReportedWithIdsOfTheirOwnWhileTheRendererListens) {
#define LIST_CALL(NAME, ADDRESS) {#NAME, sub_##ADDRESS},
  const std::map<std::string, PPCFunc*> calls = {DIRECT3D_CALLS(LIST_CALL)};
  PPCContext context{};
  for (uint32_t id = 0; id < velt_renderer::kCallTable.size(); ++id) {
    const std::string name = velt_renderer::kCallTable[id].name;
    const auto call = calls.find(name);
    // The renderer's table has these three names, but the list of game functions doesn't.
    const bool not_reported = name == "EndVertices" || name == "BeginZPass" || name == "EndZPass";
    ASSERT_EQ(call == calls.end(), not_reported) << name;
    if (not_reported) continue;

    events.clear();
    velt_renderer::hooks_active = false;
    call->second(context, nullptr);
    velt_renderer::hooks_active = true;
    call->second(context, nullptr);
    const std::string number = std::to_string(id);
    // The first call ran with the hooks off and left only its name. The second is framed by begin
    // and end.
    EXPECT_EQ(events, (std::vector<std::string>{name, "begin " + number, name, "end " + number}));
  }
  // The loop walks the renderer's table and would miss a call that only the game's list has.
  EXPECT_EQ(calls.size(), 37u);
  events.clear();
  sub_82675D78(context, nullptr);  // the ids do not follow the addresses
  sub_8267BB58(context, nullptr);
  // The hooks are still on from the loop, so the first event is the first call's begin and the
  // last one the second call's end.
  EXPECT_EQ(events.front() + ", " + events.back(), "begin 31, end 32");
}
