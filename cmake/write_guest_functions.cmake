# Writes STEM.s: the table of the guest functions in LIBRARY, a jump to each of them under the name that calls use, and
# what stands in for hooks. What the object files and libraries of PROGRAM define themselves is left out, so that a
# function that is missing, or there twice, stops the linker. (Weak symbols can't do this: they end at the border of
# their object file on Windows. And a linker script of as many lines as a game has functions takes minutes.)
foreach(files LIBRARY PROGRAM)
  execute_process(COMMAND ${NM} ${${files}} OUTPUT_VARIABLE symbols_of_${files} COMMAND_ERROR_IS_FATAL ANY)
endforeach()

function(find_symbols result pattern prefix text)
  string(REGEX MATCHALL "${pattern}" found "${text}")
  list(TRANSFORM found REPLACE "^${prefix}" "")
  list(REMOVE_DUPLICATES found)
  list(SORT found)
  set(${result} ${found} PARENT_SCOPE)
endfunction()
find_symbols(functions "T __imp__sub_[0-9A-F]+" "T __imp__sub_" "${symbols_of_LIBRARY}")
find_symbols(overrides "T sub_[0-9A-F]+" "T sub_" "${symbols_of_PROGRAM}")
find_symbols(hooks "U [A-Za-z0-9]+Hook2?" "U " "${symbols_of_LIBRARY}")
find_symbols(linked_hooks "T [A-Za-z0-9]+Hook2?" "T " "${symbols_of_PROGRAM}")

set(jumps ${functions})
list(REMOVE_ITEM jumps ${overrides} "")
list(REMOVE_ITEM hooks ${linked_hooks} "")
list(TRANSFORM functions REPLACE "(.+)" "  .quad 0x\\1, __imp__sub_\\1")
list(TRANSFORM jumps REPLACE "(.+)" "  .globl sub_\\1\nsub_\\1:\n  jmp __imp__sub_\\1")
list(TRANSFORM hooks REPLACE "(.+)" "  .globl \\1\n\\1:")
list(JOIN functions "\n" functions)
list(JOIN jumps "\n" jumps)
list(JOIN hooks "\n" hooks)
# The table names the functions themselves, not the jumps: by it the runtime knows where a thread is.
foreach(address ${overrides})
  string(REPLACE "__imp__sub_${address}" "sub_${address}" functions "${functions}")
endforeach()
file(WRITE ${STEM}.s "# Made by the build from the guest functions that are linked.
  .text
${jumps}
${hooks}
  xorl %eax, %eax
  ret
  .section .rdata,\"dr\"
  .balign 16
  .globl kGuestFunctionTable
kGuestFunctionTable:
${functions}
  .quad 0, 0
")
