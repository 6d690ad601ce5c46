# quor_link_guest_code(TARGET LIBRARY): links a static library of guest functions (see src/guest_functions.h) into a
# program, whole, with a table of them. A call of `sub_<ADDRESS>` reaches the program's own function of that name where
# it has one, else the library's `__imp__sub_<ADDRESS>`.
function(quor_link_guest_code target library)
  set(stem ${CMAKE_CURRENT_BINARY_DIR}/${target}.guest_functions)
  add_custom_command(
    OUTPUT ${stem}.cpp ${stem}.ld
    COMMAND ${CMAKE_COMMAND} -DNM=${CMAKE_NM} -DARCHIVE=$<TARGET_FILE:${library}> -DSTEM=${stem}
            -P ${CMAKE_SOURCE_DIR}/cmake/list_guest_functions.cmake
    DEPENDS ${library} ${CMAKE_SOURCE_DIR}/cmake/list_guest_functions.cmake
    VERBATIM)
  target_sources(${target} PRIVATE ${stem}.cpp ${stem}.ld)
  set_source_files_properties(${stem}.ld PROPERTIES GENERATED ON)
  set_property(TARGET ${target} APPEND PROPERTY LINK_DEPENDS ${stem}.ld)
  target_link_options(${target} PRIVATE ${stem}.ld)
  target_link_libraries(${target} PRIVATE $<LINK_LIBRARY:WHOLE_ARCHIVE,${library}>)
endfunction()
