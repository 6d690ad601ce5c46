#include <gtest/gtest.h>

#include <set>
#include <vector>

#include "src/guest_functions.h"
#include "velt_renderer/velt_renderer.h"

namespace {

struct Event {
  char kind;  // begin, run, end
  uint32_t value;  // the id, or the function's address
  bool operator==(const Event&) const = default;
};
std::vector<Event> events;

struct Call {
  uint32_t address;
  PPCFunc* function;
};
std::vector<Call>& Calls() {
  static std::vector<Call> calls;
  return calls;
}

}  // namespace

bool velt_renderer::hooks_active = false;
void velt_renderer::OnCallBegin(uint8_t id, PPCContext&, uint8_t*) { events.push_back({'b', id}); }
void velt_renderer::OnCallEnd(uint8_t id, PPCContext&, uint8_t*) { events.push_back({'e', id}); }

#define CALL(ADDRESS)                                            \
  GUEST_FUNCTION(ADDRESS) { events.push_back({'r', 0x##ADDRESS}); } \
  const bool listed_##ADDRESS = (Calls().push_back({0x##ADDRESS, sub_##ADDRESS}), true);
CALL(8266C3D8) CALL(8266BFE8) CALL(8266BA88) CALL(8266B5F0) CALL(8266BAD0) CALL(82669C18) CALL(82669F68) CALL(8266B520)
CALL(8266B3F8) CALL(82678D40) CALL(82677D48) CALL(826780B8) CALL(82677BD8) CALL(82669AE8) CALL(826692B8) CALL(8266E6B0)
CALL(8266E4F0) CALL(8266E880) CALL(826693B0) CALL(826694D0) CALL(82676AF8) CALL(8266E158) CALL(8266E230) CALL(826749B8)
CALL(826739C8) CALL(82674A08) CALL(82673A88) CALL(82674B88) CALL(8267BB58) CALL(82675D78) CALL(8267B1D8) CALL(8267A710)
CALL(8266EA08) CALL(826646A0) CALL(82664928) CALL(82677058) CALL(82677488)

TEST(Direct3DCalls, AreReportedWithIdsOfTheirOwnWhileTheRendererListens) {
  PPCContext context{};
  std::set<uint32_t> ids;
  for (const Call& call : Calls()) {
    events.clear();
    velt_renderer::hooks_active = false;
    call.function(context, nullptr);
    EXPECT_EQ(events, (std::vector<Event>{{'r', call.address}}));

    events.clear();
    velt_renderer::hooks_active = true;
    call.function(context, nullptr);
    ASSERT_EQ(events.size(), 3u);
    const uint32_t id = events[0].value;
    EXPECT_EQ(events, (std::vector<Event>{{'b', id}, {'r', call.address}, {'e', id}}));
    ids.insert(id);
    if (call.address == 0x82675D78) EXPECT_EQ(id, 31u);
    if (call.address == 0x8267BB58) EXPECT_EQ(id, 32u);
  }
  EXPECT_EQ(ids.size(), 37u);
  EXPECT_EQ(*ids.rbegin(), 39u);
  for (uint32_t without_wrapper : {5, 13, 14}) EXPECT_FALSE(ids.contains(without_wrapper));
}
