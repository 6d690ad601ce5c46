// The title's Direct3D functions by name. The arguments are those that the console's library takes; a floating-point
// argument goes to f1 and still takes up its place among the others.
#pragma once

#include "src/guest_functions.h"

// clang-format off
#define TITLE_DIRECT3D_FUNCTIONS(FUNCTION)                                                                    \
  FUNCTION(8266C3D8, DrawIndexedVertices)      /* device, type, base vertex, first index, index count */      \
  FUNCTION(8266BFE8, DrawVertices)             /* device, type, first vertex, vertex count */                 \
  FUNCTION(8266BA88, DrawVerticesUP)           /* device, type, vertex count, data, stride */                 \
  FUNCTION(8266B5F0, BeginVertices)            /* device, type, vertex count, stride; gives the data */       \
  FUNCTION(8266BAD0, BeginIndexedVertices)     /* device, type, base vertex, vertex count, index count, index format, stride */ \
  FUNCTION(82669C18, SetRenderTarget)          /* device, number, surface */                                  \
  FUNCTION(82669F68, SetDepthStencilSurface)   /* device, surface */                                          \
  FUNCTION(8266B520, Clear)                    /* device, count, rectangles, flags, colour (ARGB), z, stencil */ \
  FUNCTION(8266B3F8, ClearF)                   /* device, flags, rectangle, colour (4 floats), z, stencil */  \
  FUNCTION(82678D40, Resolve)                  /* device, flags, source rectangle, texture, point, level, slice, clear colour, z */ \
  FUNCTION(82677D48, BeginTiling)              /* device, flags, count, rectangles, clear colour, z, stencil */ \
  FUNCTION(826780B8, EndTiling)                /* device, resolve flags, rectangles, texture, clear colour, z, stencil, parameters */ \
  FUNCTION(82677BD8, SetPredication)           /* device, mask */                                             \
  FUNCTION(82669AE8, SetViewport)              /* device, {u32 x, y, width, height, f32 near, far} */         \
  FUNCTION(826692B8, SetScissorRect)           /* device, {i32 left, top, right, bottom} */                   \
  FUNCTION(8266E6B0, SetVertexShader)          /* device, shader */                                           \
  FUNCTION(8266E4F0, SetPixelShader)           /* device, shader or 0 */                                      \
  FUNCTION(8266E880, SetVertexDeclaration)     /* device, declaration */                                      \
  FUNCTION(826693B0, SetStreamSource)          /* device, stream, buffer or 0, offset, stride */              \
  FUNCTION(826694D0, SetIndices)               /* device, buffer or 0 */                                      \
  FUNCTION(82676AF8, SetTexture)               /* device, sampler, texture or 0 */                            \
  FUNCTION(8266E158, SetVertexShaderConstantF) /* device, first, data, count of four floats */                \
  FUNCTION(8266E230, SetPixelShaderConstantF)  /* device, first, data, count of four floats */                \
  FUNCTION(826749B8, VertexBufferLock)         /* buffer, offset, size, -> data, flags; gives the data */     \
  FUNCTION(826739C8, VertexBufferUnlock)       /* buffer */                                                   \
  FUNCTION(82674A08, IndexBufferLock)          /* buffer, offset, size, -> data, flags; gives the data */     \
  FUNCTION(82673A88, IndexBufferUnlock)        /* buffer */                                                   \
  FUNCTION(82674B88, TextureUnlock)            /* texture */                                                  \
  FUNCTION(82675D78, TextureLock)              /* texture, 0, slice, level, flags; gives the data */          \
  FUNCTION(8267BB58, FlushCpuRange)            /* start, end */                                               \
  FUNCTION(8267B1D8, KickSegment)              /* device */                                                   \
  FUNCTION(8267A710, NewSegment)               /* device, words */                                            \
  FUNCTION(8266EA08, SetShaderGPRAllocation)   /* device, flags, vertex registers, pixel registers */         \
  FUNCTION(826646A0, QueryIssue)               /* query, 2 begins or 1 ends */                                \
  FUNCTION(82664928, QueryGetData)             /* query, data, size, flags; gives 0, or 1 while it is not ready */ \
  FUNCTION(82677058, Swap)                     /* device, front buffer, parameters */                         \
  FUNCTION(82677488, Present)                  /* device, front buffer */                                     \
  FUNCTION(82664C00, SetGamma)                 /* gamma */                                                    \
  FUNCTION(826665D8, PollGpu)                  /* device; gives the last fence that has passed */             \
  FUNCTION(82666700, GraphicsInterrupt)        /* source, device */                                           \
  FUNCTION(82666900, CreateDevice)             /* device */
// clang-format on

#define TITLE_DECLARE_DIRECT3D(ADDRESS, NAME) \
  DECLARE_GUEST_FUNCTION(ADDRESS);            \
  namespace title::d3d {                      \
  inline PPCFunc& NAME = sub_##ADDRESS;       \
  }
TITLE_DIRECT3D_FUNCTIONS(TITLE_DECLARE_DIRECT3D)
#undef TITLE_DECLARE_DIRECT3D
