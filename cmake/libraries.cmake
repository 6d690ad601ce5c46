# The libraries of dependencies.txt as targets: fmt, spdlog, imgui, imgui_backends, SDL3::SDL3, spirv_builder,
# GTest::gtest_main. The header-only ones (toml++, xxHash, stb, nanosvg, nlohmann-json, Vulkan, volk)
# are found by every target. Natively there are fmt, spdlog, spirv_builder, spirv_validator and GTest.
# The published shader texts lie in QUOR_LIBRARIES/shaders.
if(NOT QUOR_LIBRARIES) # configured by hand or by an editor
  file(REAL_PATH build/libraries libraries BASE_DIRECTORY ${CMAKE_SOURCE_DIR})
  set(QUOR_LIBRARIES ${libraries} CACHE PATH "Where ./test and ./run have put the libraries" FORCE)
endif()
if(NOT EXISTS ${QUOR_LIBRARIES}/include)
  message(FATAL_ERROR "The libraries are not built yet: ./run does it, once")
endif()
# Named by the link that is the same for every set of libraries: the compiler's cache goes by its command lines.
if(EXISTS ${CMAKE_SOURCE_DIR}/build/libraries/include)
  set(QUOR_LIBRARIES ${CMAKE_SOURCE_DIR}/build/libraries)
endif()

add_library(headers INTERFACE)
target_include_directories(headers SYSTEM INTERFACE ${QUOR_LIBRARIES}/include)
link_libraries(headers)

function(quor_import name)
  add_library(${name} INTERFACE IMPORTED GLOBAL)
  list(TRANSFORM ARGN PREPEND ${QUOR_LIBRARIES}/${native}lib/)
  target_link_libraries(${name} INTERFACE ${ARGN})
endfunction()

if(NOT WIN32)
  find_package(GTest REQUIRED)
  add_library(spdlog STATIC ${CMAKE_SOURCE_DIR}/cmake/native_logging.cpp)
  target_compile_definitions(spdlog PUBLIC SPDLOG_COMPILED_LIB SPDLOG_FMT_EXTERNAL)
  add_library(fmt INTERFACE)
  target_link_libraries(fmt INTERFACE spdlog)
  set(native native/)
  quor_import(spirv_builder libglslang.a libglslang-default-resource-limits.a)
  # The library is built without type information, which that check asks for.
  target_compile_options(spirv_builder INTERFACE -fno-sanitize=vptr)
  add_library(spirv_validator INTERFACE) # spirv-tools/libspirv.hpp, a package of this machine
  target_link_libraries(spirv_validator INTERFACE SPIRV-Tools)
  return()
endif()

list(APPEND CMAKE_PREFIX_PATH ${QUOR_LIBRARIES} ${QUOR_LIBRARIES}/googletest)
list(APPEND CMAKE_FIND_ROOT_PATH ${QUOR_LIBRARIES} ${QUOR_LIBRARIES}/googletest)
find_package(GTest REQUIRED CONFIG)
find_package(SDL3 REQUIRED CONFIG)

quor_import(fmt libfmt.a)
quor_import(spdlog libspdlog.dll.a)
target_link_libraries(spdlog INTERFACE fmt)
target_compile_definitions(spdlog INTERFACE SPDLOG_COMPILED_LIB SPDLOG_SHARED_LIB SPDLOG_FMT_EXTERNAL SPDLOG_WCHAR_FILENAMES)
# The game program reaches ImGui through the runtime library, the launcher links it.
add_library(imgui_headers INTERFACE)
target_include_directories(imgui_headers SYSTEM INTERFACE ${QUOR_LIBRARIES}/include/imgui)
add_library(imgui_archive STATIC IMPORTED GLOBAL)
set_target_properties(imgui_archive PROPERTIES IMPORTED_LOCATION ${QUOR_LIBRARIES}/lib/libimgui.a)
add_library(imgui INTERFACE)
target_link_libraries(imgui INTERFACE imgui_headers imgui_archive imm32)
quor_import(imgui_backends libimgui_backends.a)
target_link_libraries(imgui_backends INTERFACE imgui SDL3::SDL3 d3d11 dxgi d3dcompiler)
quor_import(spirv_builder libglslang.a libglslang-default-resource-limits.a)

# The notices of all that is linked or shipped go with the programs.
file(COPY ${QUOR_LIBRARIES}/licenses DESTINATION ${CMAKE_SOURCE_DIR}/build/bin)

# What the programs load beside them, laid out as they are (see build_options.cmake) and without debug data.
file(GLOB QUOR_DLLS ${QUOR_LIBRARIES}/bin/*.dll)
file(MAKE_DIRECTORY ${CMAKE_SOURCE_DIR}/build/bin)
foreach(dll ${QUOR_DLLS})
  get_filename_component(name ${dll} NAME)
  set(copy ${CMAKE_SOURCE_DIR}/build/bin/${name})
  if(${dll} IS_NEWER_THAN ${copy})
    execute_process(COMMAND ${CMAKE_OBJCOPY} --strip-debug --file-alignment=4096 ${dll} ${copy} COMMAND_ERROR_IS_FATAL ANY)
  endif()
endforeach()
