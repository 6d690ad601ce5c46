// Reports the game's Direct3D calls to the renderer, while it wants to hear of them.
#include "src/guest_functions.h"
#include "velt_renderer/velt_renderer.h"

#define REPORTED_CALL(ID, ADDRESS)                   \
  GUEST_OVERRIDE(ADDRESS) {                          \
    if (!velt_renderer::hooks_active) {              \
      __imp__sub_##ADDRESS(context, base);           \
      return;                                        \
    }                                                \
    velt_renderer::OnCallBegin(ID, context, base);   \
    __imp__sub_##ADDRESS(context, base);             \
    velt_renderer::OnCallEnd(ID, context, base);     \
  }

REPORTED_CALL(0, 8266C3D8)   // DrawIndexedVertices
REPORTED_CALL(1, 8266BFE8)   // DrawVertices
REPORTED_CALL(2, 8266BA88)   // DrawVerticesUP
REPORTED_CALL(3, 8266B5F0)   // BeginVertices
REPORTED_CALL(4, 8266BAD0)   // BeginIndexedVertices
REPORTED_CALL(6, 82669C18)   // SetRenderTarget
REPORTED_CALL(7, 82669F68)   // SetDepthStencilSurface
REPORTED_CALL(8, 8266B520)   // Clear
REPORTED_CALL(9, 8266B3F8)   // ClearF
REPORTED_CALL(10, 82678D40)  // Resolve
REPORTED_CALL(11, 82677D48)  // BeginTiling
REPORTED_CALL(12, 826780B8)  // EndTiling
REPORTED_CALL(15, 82677BD8)  // SetPredication
REPORTED_CALL(16, 82669AE8)  // SetViewport
REPORTED_CALL(17, 826692B8)  // SetScissorRect
REPORTED_CALL(18, 8266E6B0)  // SetVertexShader
REPORTED_CALL(19, 8266E4F0)  // SetPixelShader
REPORTED_CALL(20, 8266E880)  // SetVertexDeclaration
REPORTED_CALL(21, 826693B0)  // SetStreamSource
REPORTED_CALL(22, 826694D0)  // SetIndices
REPORTED_CALL(23, 82676AF8)  // SetTexture
REPORTED_CALL(24, 8266E158)  // SetVertexShaderConstantF
REPORTED_CALL(25, 8266E230)  // SetPixelShaderConstantF
REPORTED_CALL(26, 826749B8)  // VertexBufferLock
REPORTED_CALL(27, 826739C8)  // VertexBufferUnlock
REPORTED_CALL(28, 82674A08)  // IndexBufferLock
REPORTED_CALL(29, 82673A88)  // IndexBufferUnlock
REPORTED_CALL(30, 82674B88)  // TextureUnlock
REPORTED_CALL(31, 82675D78)  // TextureLock
REPORTED_CALL(32, 8267BB58)  // FlushCpuRange
REPORTED_CALL(33, 8267B1D8)  // KickSegment
REPORTED_CALL(34, 8267A710)  // NewSegment
REPORTED_CALL(35, 8266EA08)  // SetShaderGPRAllocation
REPORTED_CALL(36, 826646A0)  // QueryIssue
REPORTED_CALL(37, 82664928)  // QueryGetData
REPORTED_CALL(38, 82677058)  // Swap
REPORTED_CALL(39, 82677488)  // Present
