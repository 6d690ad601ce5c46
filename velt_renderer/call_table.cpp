/*
 * Gives a call's name by id, or "?" beyond the table.
 */
#include "velt_renderer/call_table.h"

#include "velt_renderer/velt_renderer.h"

namespace velt_renderer {

const char* CallName(uint32_t id) { return id < kCallTable.size() ? kCallTable[id].name : "?"; }

}  // namespace velt_renderer
