// The Direct3D functions of the game's own graphics library whose calls the renderer hears of: name and guest address.
// The names are those of the renderer's table (velt_renderer/call_table.h). A floating-point argument goes to f1 and
// still takes up its place among the others. A translated game must have a function at each address.
#pragma once

// clang-format off
#define DIRECT3D_CALLS(CALL) \
  CALL(DrawIndexedVertices, 8266C3D8)      /* device, type, base vertex, first index, index count */ \
  CALL(DrawVertices, 8266BFE8)             /* device, type, first vertex, vertex count */ \
  CALL(DrawVerticesUP, 8266BA88)           /* device, type, vertex count, data, stride */ \
  CALL(BeginVertices, 8266B5F0)            /* device, type, vertex count, stride; gives the data */ \
  CALL(BeginIndexedVertices, 8266BAD0)     /* device, type, base vertex, vertex count, index count, index format, stride */ \
  CALL(SetRenderTarget, 82669C18)          /* device, number, surface */ \
  CALL(SetDepthStencilSurface, 82669F68)   /* device, surface */ \
  CALL(Clear, 8266B520)                    /* device, count, rectangles, flags, colour (ARGB), z, stencil */ \
  CALL(ClearF, 8266B3F8)                   /* device, flags, rectangle, colour (4 floats), z, stencil */ \
  CALL(Resolve, 82678D40)                  /* device, flags, source rectangle, texture, point, level, slice, clear colour, z */ \
  CALL(BeginTiling, 82677D48)              /* device, flags, count, rectangles, clear colour, z, stencil */ \
  CALL(EndTiling, 826780B8)                /* device, resolve flags, rectangles, texture, clear colour, z, stencil, parameters */ \
  CALL(SetPredication, 82677BD8)           /* device, mask */ \
  CALL(SetViewport, 82669AE8)              /* device, {u32 x, y, width, height, f32 near, far} */ \
  CALL(SetScissorRect, 826692B8)           /* device, {i32 left, top, right, bottom} */ \
  CALL(SetVertexShader, 8266E6B0)          /* device, shader */ \
  CALL(SetPixelShader, 8266E4F0)           /* device, shader or 0 */ \
  CALL(SetVertexDeclaration, 8266E880)     /* device, declaration */ \
  CALL(SetStreamSource, 826693B0)          /* device, stream, buffer or 0, offset, stride */ \
  CALL(SetIndices, 826694D0)               /* device, buffer or 0 */ \
  CALL(SetTexture, 82676AF8)               /* device, sampler, texture or 0 */ \
  CALL(SetVertexShaderConstantF, 8266E158) /* device, first, data, count of four floats */ \
  CALL(SetPixelShaderConstantF, 8266E230)  /* device, first, data, count of four floats */ \
  CALL(VertexBufferLock, 826749B8)         /* buffer, offset, size, -> data, flags; gives the data */ \
  CALL(VertexBufferUnlock, 826739C8)       /* buffer */ \
  CALL(IndexBufferLock, 82674A08)          /* buffer, offset, size, -> data, flags; gives the data */ \
  CALL(IndexBufferUnlock, 82673A88)        /* buffer */ \
  CALL(TextureUnlock, 82674B88)            /* texture */ \
  CALL(TextureLock, 82675D78)              /* texture, 0, slice, level, flags; gives the data */ \
  CALL(FlushCpuRange, 8267BB58)            /* start, end */ \
  CALL(KickSegment, 8267B1D8)              /* device */ \
  CALL(NewSegment, 8267A710)               /* device, words */ \
  CALL(SetShaderGPRAllocation, 8266EA08)   /* device, flags, vertex registers, pixel registers */ \
  CALL(QueryIssue, 826646A0)               /* query, 2 begins or 1 ends */ \
  CALL(QueryGetData, 82664928)             /* query, data, size, flags; gives 0, or 1 while it is not ready */ \
  CALL(Swap, 82677058)                     /* device, front buffer, parameters */ \
  CALL(Present, 82677488)                  /* device, front buffer */
// clang-format on
