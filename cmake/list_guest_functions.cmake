# Writes STEM.cpp, the table of the guest functions in ARCHIVE, and STEM.ld, which gives the linker what stands in for
# overrides and hooks that the program does not have. PROVIDE defines a symbol only where no object file does; weak
# symbols can't do this, because they end at the border of their object file on Windows.
execute_process(COMMAND ${NM} ${ARCHIVE} OUTPUT_VARIABLE symbols COMMAND_ERROR_IS_FATAL ANY)

string(REGEX MATCHALL "T __imp__sub_[0-9A-F]+" functions "${symbols}")
list(TRANSFORM functions REPLACE "T __imp__sub_" "")
list(SORT functions)
string(REGEX MATCHALL "U [A-Za-z0-9]+Hook2?" hooks "${symbols}")
list(TRANSFORM hooks REPLACE "U " "")
list(REMOVE_DUPLICATES hooks)

list(JOIN functions "\n" functions)
list(JOIN hooks "\n" hooks)

string(REGEX REPLACE "([0-9A-F]+)" "extern \"C\" PPCFunc sub_\\1;" declarations "${functions}")
string(REGEX REPLACE "([0-9A-F]+)" "    {0x\\1, reinterpret_cast<uint64_t>(&sub_\\1)}," rows "${functions}")
file(WRITE ${STEM}.cpp "// Made by the build from the guest functions that are linked.
#include \"rex/ppc_context.h\"
${declarations}
extern \"C\" bool guest_hook_not_linked() { return false; }
extern \"C\" const PPCFuncMapping kGuestFunctionTable[];
const PPCFuncMapping kGuestFunctionTable[] = {
${rows}
    {0, 0},
};
")

string(REGEX REPLACE "([0-9A-F]+)" "PROVIDE(sub_\\1 = __imp__sub_\\1);" functions "${functions}")
string(REGEX REPLACE "([A-Za-z0-9]+)" "PROVIDE(\\1 = guest_hook_not_linked);" hooks "${hooks}")
file(WRITE ${STEM}.ld "${functions}\n${hooks}\n")
