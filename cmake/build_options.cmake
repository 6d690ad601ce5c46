# What holds for every target.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_CXX_FLAGS_RELWITHDEBINFO "-O2 -g1 -gdwarf-4")
set(CMAKE_C_FLAGS_RELWITHDEBINFO "-O2 -g1 -gdwarf-4")
add_compile_options(-Wall -Wextra)
# Our libraries name their object files instead of holding copies: a tree takes a fifth less room.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcT <TARGET> <LINK_FLAGS> <OBJECTS>")

if(WIN32)
  # The programs and everything that they load lie together, so that the folder can be copied to a PC.
  set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_SOURCE_DIR}/build/bin)
  # Sections that begin on a page of their file are mapped; Wine reads all others at every start, debug data too.
  add_link_options(-Wl,--file-alignment=4096)
  add_compile_definitions(UNICODE _UNICODE NOMINMAX WIN32_LEAN_AND_MEAN _WIN32_WINNT=0x0A00 WINVER=0x0A00)
else()
  # Half of a sanitized file's compilation is optimising it, and the tests of this build are over in seconds.
  set(CMAKE_CXX_FLAGS_RELWITHDEBINFO "-Og -g1 -gdwarf-4")
  add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=all -fno-omit-frame-pointer)
  add_link_options(-fsanitize=address,undefined)
endif()

# Our own headers are named from the root ("launcher/app.h"): a folder on the include path would hide the system's
# headers of the same name. The layers under platform/ have include folders of their own instead.
include_directories(${CMAKE_SOURCE_DIR})
