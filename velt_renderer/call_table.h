// The Direct3D calls of the console's graphics library that the renderer knows, by id.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace velt_renderer {

// Bits that can be combined: EndVertices has kDraw | kEndInlineDraw, 0x11. A call that fits none
// has 0. Some names also stand in the namespace call with another meaning: kPresent is the bit
// 0x02, call::kPresent the id 39.
enum CallKind : uint32_t {
  kDraw = 0x01,
  kPresent = 0x02,
  kQueryIssue = 0x04,
  kBeginInlineDraw = 0x08,
  kEndInlineDraw = 0x10,
  kSetState = 0x20,  // nothing is captured of a call that has written no packets
};

// The ids that the renderer knows by name.
namespace call {
// Each value is the row of its call in kCallTable. Rows without a name here, such as 4
// (BeginIndexedVertices) and 8 (Clear), are still reported by their number. CallCapture starts
// with 0xFF for no call, so a row must not reach that id.
enum Id : uint8_t {
  kDrawIndexedVertices = 0,
  kDrawVertices = 1,
  kDrawVerticesUP = 2,
  kBeginVertices = 3,
  kEndVertices = 5,
  kSetRenderTarget = 6,
  kSetDepthStencilSurface = 7,
  kClearF = 9,
  kResolve = 10,
  kBeginTiling = 11,
  kEndTiling = 12,
  kSetTexture = 23,
  kVertexBufferLock = 26,
  kVertexBufferUnlock = 27,
  kIndexBufferLock = 28,
  kIndexBufferUnlock = 29,
  kTextureUnlock = 30,
  kTextureLock = 31,
  kKickSegment = 33,
  kNewSegment = 34,
  kQueryIssue = 36,
  kQueryGetData = 37,
  kPresent = 39,
};
}  // namespace call

// One row of kCallTable. A row's position is its id, so rows can't be reordered without changing
// call::Id too.
struct CallInfo {
  const char* name;
  // For ClearF, r3 is dev, r4 flags, r5 rect and r6 color, and CaptureClear reads them in that
  // order.
  const char* arguments;  // r3 first; ".z" comes in f1
  // CallKind bits. OnCallBegin tests kSetState for the short path of setters and kQueryIssue for
  // tracking.
  uint32_t kind;
  // 0 or 1. With 1, an outermost call is tracked, and OnCallBegin hands its r3 to the tracker.
  uint32_t takes_device;  // r3 is the Direct3D device
};

// A new call goes to the end: call::Id counts the rows.
inline constexpr std::array<CallInfo, 40> kCallTable{{
    {"DrawIndexedVertices", "dev prim baseVertex startIndex indexCount", kDraw, 1},
    {"DrawVertices", "dev prim startVertex vertexCount", kDraw, 1},
    {"DrawVerticesUP", "dev prim vertexCount data stride", kDraw, 1},
    {"BeginVertices", "dev prim vertexCount stride", kBeginInlineDraw, 1},
    {"BeginIndexedVertices", "dev prim baseVertex numVertices indexCount indexFormat stride", kBeginInlineDraw, 1},
    {"EndVertices", "dev", kDraw | kEndInlineDraw, 1},
    {"SetRenderTarget", "dev index surface", kSetState, 1},
    {"SetDepthStencilSurface", "dev surface", kSetState, 1},
    {"Clear", "dev count rects flags color .z stencil", 0, 1},
    {"ClearF", "dev flags rect color .z stencil", 0, 1},
    {"Resolve", "dev flags srcRect destTexture destPoint level slice clearColor .z", 0, 1},
    {"BeginTiling", "dev flags count tileRects clearColor .z stencil", 0, 1},
    {"EndTiling", "dev resolveFlags resolveRects destTexture clearColor .z stencil params", 0, 1},
    {"BeginZPass", "dev flags", 0, 1},
    {"EndZPass", "dev", 0, 1},
    {"SetPredication", "dev mask", 0, 1},
    {"SetViewport", "dev viewport", kSetState, 1},
    {"SetScissorRect", "dev rect", kSetState, 1},
    {"SetVertexShader", "dev shader", kSetState, 1},
    {"SetPixelShader", "dev shader", kSetState, 1},
    {"SetVertexDeclaration", "dev declaration", kSetState, 1},
    {"SetStreamSource", "dev stream buffer offset stride", kSetState, 1},
    {"SetIndices", "dev buffer", kSetState, 1},
    {"SetTexture", "dev sampler texture", kSetState, 1},
    {"SetVertexShaderConstantF", "dev start data count", kSetState, 1},
    {"SetPixelShaderConstantF", "dev start data count", kSetState, 1},
    {"VertexBufferLock", "buffer offset size data flags", 0, 0},
    {"VertexBufferUnlock", "buffer", 0, 0},
    {"IndexBufferLock", "buffer offset size data flags", 0, 0},
    {"IndexBufferUnlock", "buffer", 0, 0},
    {"TextureUnlock", "texture", 0, 0},
    {"TextureLock", "texture zero slice level flags", 0, 0},
    {"FlushCpuRange", "start end", 0, 0},
    {"KickSegment", "dev", 0, 1},
    {"NewSegment", "dev dwords", 0, 1},
    {"SetShaderGPRAllocation", "dev flags vertexGprs pixelGprs", 0, 1},
    {"QueryIssue", "query flags", kQueryIssue, 0},
    {"QueryGetData", "query data size flags", 0, 0},
    {"Swap", "dev frontBuffer params", 0, 1},
    {"Present", "dev params", kPresent, 1},
}};
// If the array grew to 41 and a row were put in before Present, row 39 would be Swap and the build
// would stop here. Rows added after Present leave this true. The string_view compares the text,
// where two plain pointers would compare addresses.
static_assert(std::string_view(kCallTable[call::kPresent].name) == "Present", "a row stands before its end");

}  // namespace velt_renderer
