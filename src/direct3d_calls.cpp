// Reports the game's Direct3D calls to the renderer, while it wants to hear of them.
#include <string_view>

#include "src/direct3d_functions.h"
#include "src/guest_functions.h"
#include "velt_renderer/call_table.h"
#include "velt_renderer/velt_renderer.h"

namespace {

// Finds a name's index in the renderer's table during compilation, so no strings are compared
// while the game runs. A name that the table lacks reaches the throw, which a constant expression
// cannot evaluate, and the build stops there.
consteval uint8_t CallId(std::string_view name) {
  for (uint8_t id = 0; id < velt_renderer::kCallTable.size(); ++id) {
    if (velt_renderer::kCallTable[id].name == name) return id;
  }
  throw "the renderer's table has no call of this name";
}

}  // namespace

// The flag is read once per call: a begin that was reported gets its end even if the flag changes
// while the game's function runs.
#define REPORT_CALL(NAME, ADDRESS)                  \
  GUEST_OVERRIDE(ADDRESS) {                         \
    if (!velt_renderer::hooks_active) {             \
      __imp__sub_##ADDRESS(context, base);          \
      return;                                       \
    }                                               \
    constexpr uint8_t kId = CallId(#NAME);          \
    velt_renderer::OnCallBegin(kId, context, base); \
    __imp__sub_##ADDRESS(context, base);            \
    velt_renderer::OnCallEnd(kId, context, base);   \
  }
DIRECT3D_CALLS(REPORT_CALL)
