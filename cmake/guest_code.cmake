# The recompiler's output, where there is some. Without it the programs play the built-in title.
file(GLOB TRANSLATED_GAME CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/generated/default/*.cpp)

# quor_link_guest_code(TARGET LIBRARY [OVERRIDES libraries...]): links a static library of guest functions (see
# src/guest_functions.h) into a program, whole, with a table of them. A call of `sub_<ADDRESS>` reaches the override of
# that name in the program's own files or in those libraries where there is one, else the library's
# `__imp__sub_<ADDRESS>`: before the program is linked, an object file of jumps is made for all that have none.
function(quor_link_guest_code target library)
  cmake_parse_arguments(GUEST "" "" "OVERRIDES" ${ARGN})
  set(stem ${CMAKE_CURRENT_BINARY_DIR}/${target}.guest_functions)
  set(program $<TARGET_OBJECTS:${target}>)
  foreach(name ${GUEST_OVERRIDES})
    get_target_property(type ${name} TYPE)
    if(type STREQUAL OBJECT_LIBRARY)
      list(APPEND program $<TARGET_OBJECTS:${name}>)
    else()
      list(APPEND program $<TARGET_FILE:${name}>)
    endif()
  endforeach()
  add_custom_command(
    TARGET ${target} PRE_LINK
    COMMAND ${CMAKE_COMMAND} -DNM=${CMAKE_NM} -DLIBRARY=$<TARGET_FILE:${library}> "-DPROGRAM=${program}" -DSTEM=${stem}
            -P ${CMAKE_SOURCE_DIR}/cmake/write_guest_functions.cmake
    COMMAND ${CMAKE_CXX_COMPILER} -c ${stem}.s -o ${stem}.o
    VERBATIM)
  set_property(TARGET ${target} APPEND PROPERTY LINK_DEPENDS ${CMAKE_SOURCE_DIR}/cmake/write_guest_functions.cmake)
  target_link_options(${target} PRIVATE ${stem}.o)
  target_link_libraries(${target} PRIVATE $<LINK_LIBRARY:WHOLE_ARCHIVE,${library}>)
endfunction()
