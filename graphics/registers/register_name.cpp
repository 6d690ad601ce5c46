/*
 * Turns a register's number into text for reports. RegisterName looks in a table built from
 * register_table.inc first, and only a number without a row goes to ConstantName, which works the
 * name out from the offset within its range. An empty result there leaves the bare number.
 */
#include "graphics/registers/register_name.h"

#include <fmt/format.h>

#include <algorithm>
#include <iterator>

namespace rex::graphics {
namespace {

struct Row {
  uint32_t number;
  const char* name;
};
constexpr Row kRows[] = {
#define REGISTER(number, name) {number, #name},
#include "graphics/registers/register_table.inc"
#undef REGISTER
};
// The binary search in RegisterName finds rows only while they ascend by number.
static_assert(std::size(kRows) == 1151 && std::ranges::is_sorted(kRows, {}, &Row::number));

std::string ConstantName(uint32_t number) {
  if (number < 0x4000) return {};
  // 0x4005 gives 001_Y: 5 / 4 is 1, and 0x4005 % 4 is 1.
  if (number < 0x4800) return fmt::format("{:03}_{}", (number - 0x4000) / 4, "XYZW"[number % 4]);
  // 0x4807 gives FETCH_01_1, as each has six words.
  if (number < 0x48C0) return fmt::format("FETCH_{:02}_{}", (number - 0x4800) / 6, (number - 0x4800) % 6);
  if (number < 0x4900) return {};
  if (number < 0x4908) return fmt::format("BOOL_{:03}_{:03}", 32 * (number - 0x4900), 32 * (number - 0x4900) + 31);
  if (number < 0x4928) return fmt::format("LOOP_{:02}", number - 0x4908);
  if (number >= 0x5000 && number < 0x5003) return fmt::format("FLUSH_FETCH_{}", number - 0x5000);
  return {};
}

}  // namespace

std::string RegisterName(uint32_t number) {
  const Row* const row = std::ranges::lower_bound(kRows, number, {}, &Row::number);
  if (row != std::end(kRows) && row->number == number) return fmt::format("{}({:04X})", row->name, number);
  const std::string constant = ConstantName(number);
  return constant.empty() ? fmt::format("{:04X}", number) : fmt::format("SHADER_CONSTANT_{}({:04X})", constant, number);
}

}  // namespace rex::graphics
