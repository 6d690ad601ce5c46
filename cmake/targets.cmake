include(GoogleTest)

# Part of every program and of the runtime's library: see the file.
if(WIN32)
  add_library(thread_exit OBJECT ${CMAKE_SOURCE_DIR}/cmake/thread_exit.cpp)
endif()

if(WIN32)
  set(CMAKE_CROSSCOMPILING_EMULATOR ${CMAKE_SOURCE_DIR}/tests/support/run_program.sh
                                    ${CMAKE_BINARY_DIR}/tests/support/run_program.exe)
endif()
# Only reached by a test that hangs: a busy machine takes its time.
set(QUOR_TEST_TIMEOUT 900)

# quor_test(NAME [PURE] [DRAWS] [VULKAN] [ENVIRONMENT name=value...] SOURCES files... [LIBRARIES targets...])
# A test program. Each of its cases is a test of its own. PURE: plain C++ that is also built natively and run there under
# the sanitizers. DRAWS: to open a graphics device takes longer than most cases do, so they all run in one process, as one
# test. VULKAN: draws with the graphics kit, under Vulkan's validation layers; natively they look for missing barriers too.
function(quor_test name)
  cmake_parse_arguments(TEST "PURE;DRAWS;VULKAN" "" "SOURCES;LIBRARIES;ENVIRONMENT" ${ARGN})
  if(NOT WIN32 AND NOT TEST_PURE)
    return()
  endif()
  if(TEST_VULKAN)
    set(TEST_DRAWS TRUE)
    list(APPEND TEST_ENVIRONMENT VK_INSTANCE_LAYERS=VK_LAYER_KHRONOS_validation)
    if(NOT WIN32)
      list(APPEND TEST_SOURCES $<TARGET_OBJECTS:vulkan_leaks>)
      list(APPEND TEST_ENVIRONMENT VK_LAYER_ENABLES=VK_VALIDATION_FEATURE_ENABLE_SYNCHRONIZATION_VALIDATION_EXT)
    endif()
  endif()
  add_executable(${name} ${TEST_SOURCES})
  target_link_libraries(${name} PRIVATE ${TEST_LIBRARIES} test_support GTest::gtest)
  set(prefix "")
  if(WIN32)
    target_sources(${name} PRIVATE $<TARGET_OBJECTS:test_main>)
    target_link_options(${name} PRIVATE -Wl,--strip-debug)  # crashes still name functions; the rest is 100 MB a program
  else()
    target_link_libraries(${name} PRIVATE GTest::gtest_main)
    set(prefix "native.")
  endif()
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_CURRENT_BINARY_DIR})
  if(TEST_DRAWS)
    # The software device draws on the thread that asks: small pictures are done before others wake up.
    list(APPEND TEST_ENVIRONMENT LP_NUM_THREADS=0)
    add_test(NAME ${prefix}${name} COMMAND ${name})
    set_tests_properties(${prefix}${name} PROPERTIES TIMEOUT ${QUOR_TEST_TIMEOUT} COST 50 ENVIRONMENT "${TEST_ENVIRONMENT}")
    return()
  endif()
  string(REPLACE ";" "\\;" TEST_ENVIRONMENT "${TEST_ENVIRONMENT}")
  gtest_discover_tests(${name} TEST_PREFIX "${prefix}${name}." DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT ${QUOR_TEST_TIMEOUT}
                       PROPERTIES TIMEOUT ${QUOR_TEST_TIMEOUT} ENVIRONMENT "${TEST_ENVIRONMENT}")
endfunction()

# quor_program_test(NAME [APART] SOURCES files... [LIBRARIES libraries...])
# A test that starts the Windows programs as a player does, on a display of its own, and looks at them from outside.
# It is a program of this machine and one single test. APART: each of its cases is one, since together they take long.
function(quor_program_test name)
  cmake_parse_arguments(TEST "APART" "" "SOURCES;LIBRARIES" ${ARGN})
  if(WIN32)
    return()
  endif()
  add_executable(${name} ${TEST_SOURCES})
  target_link_libraries(${name} PRIVATE ${TEST_LIBRARIES} program_driver GTest::gtest GTest::gtest_main)
  # The longest begin first. The software device keeps more than one core busy.
  set(properties TIMEOUT ${QUOR_TEST_TIMEOUT} COST 100 PROCESSORS 2)
  if(TEST_APART)
    gtest_discover_tests(${name} NO_PRETTY_VALUES TEST_PREFIX ${name}. DISCOVERY_MODE PRE_TEST
                         DISCOVERY_TIMEOUT ${QUOR_TEST_TIMEOUT} PROPERTIES ${properties})
  else()
    add_test(NAME ${name} COMMAND ${name})
    set_tests_properties(${name} PROPERTIES ${properties})
  endif()
endfunction()

# quor_keep_debug_data_apart(TARGET): what players get keeps the names of its functions, for a crash's stack. All else that
# a debugger reads lies in build/debug/, for addr2line and gdb: it is ten times the programs' size.
function(quor_keep_debug_data_apart target)
  set(folder ${CMAKE_SOURCE_DIR}/build/debug)
  file(MAKE_DIRECTORY ${folder})
  add_custom_command(
    TARGET ${target} POST_BUILD
    COMMAND ${CMAKE_OBJCOPY} --only-keep-debug $<TARGET_FILE:${target}> ${folder}/$<TARGET_FILE_NAME:${target}>.debug
    COMMAND ${CMAKE_OBJCOPY} --strip-debug --file-alignment=4096 $<TARGET_FILE:${target}>
    VERBATIM)
endfunction()

# quor_program(NAME "File name" VERSION files...): a Windows program without a console, with wWinMain as its entry.
function(quor_program name file_name version)
  add_executable(${name} WIN32 ${ARGN} $<TARGET_OBJECTS:thread_exit>)
  quor_keep_debug_data_apart(${name})
  string(REPLACE . , numbers ${version}.0)
  string(REPLACE . , product_numbers ${PROJECT_VERSION}.0)
  set(resources ${ARGN})
  list(FILTER resources INCLUDE REGEX "\\.rc$")
  set_source_files_properties(${resources} PROPERTIES COMPILE_DEFINITIONS
    "FILE_VERSION=${version};FILE_VERSION_NUMBERS=${numbers};PRODUCT_VERSION=${PROJECT_VERSION};PRODUCT_VERSION_NUMBERS=${product_numbers}")
  set_target_properties(${name} PROPERTIES OUTPUT_NAME "${file_name}")
  target_link_options(${name} PRIVATE -municode)
endfunction()
