/*
 * Expands the flag table twice: first into the variables with their values, then into registrars
 * that take those variables and so come after them.
 */
#include "velt_renderer/flags.h"

namespace velt_renderer::flags {

#define FLAG(type, variable, name, value, help) type variable{value};
#include "velt_renderer/flag_table.inc"
#undef FLAG

namespace {

#define FLAG(type, variable, name, value, help) \
  rex::cvar::FlagRegistrar(rex::cvar::Describe(name, kCategory, help, variable)),
const rex::cvar::FlagRegistrar registrars[] = {
#include "velt_renderer/flag_table.inc"
};
#undef FLAG

}  // namespace
}  // namespace velt_renderer::flags
