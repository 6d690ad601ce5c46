// The title's Direct3D functions, by name.
//
//   frame.Call(d3d::SetIndices, kDevice, buffer);   // a call, as translated code makes it
//   DIRECT3D_FUNCTION(SetIndices) { ... }           // the function itself
#pragma once

#include "src/direct3d_functions.h"
#include "src/guest_functions.h"

// What nobody but the title calls.
#define TITLE_DIRECT3D_FUNCTIONS(FUNCTION)                                                 \
  FUNCTION(SetGamma, 82664C00)          /* gamma */                                        \
  FUNCTION(PollGpu, 826665D8)           /* device; gives the last fence that has passed */ \
  FUNCTION(GraphicsInterrupt, 82666700) /* source, device */                               \
  FUNCTION(CreateDevice, 82666900)      /* device */

#define TITLE_DECLARE_DIRECT3D(NAME, ADDRESS)     \
  DECLARE_GUEST_FUNCTION(ADDRESS);                \
  namespace title::d3d {                          \
  inline PPCFunc& NAME = sub_##ADDRESS;           \
  constexpr uint32_t NAME##Address = 0x##ADDRESS; \
  PPCFunc NAME##Code;                             \
  }
DIRECT3D_CALLS(TITLE_DECLARE_DIRECT3D)
TITLE_DIRECT3D_FUNCTIONS(TITLE_DECLARE_DIRECT3D)
#undef TITLE_DECLARE_DIRECT3D

#define DIRECT3D_FUNCTION(NAME) \
  void title::d3d::NAME##Code([[maybe_unused]] PPCContext& context, [[maybe_unused]] uint8_t* base)
