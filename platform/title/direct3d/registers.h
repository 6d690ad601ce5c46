// The GPU's registers that the title sets, by name. Render states compile to stores into the device's copies of them.
#pragma once

#include <cstdint>

namespace title::d3d {

enum Register : uint32_t {
  kBinMask = 0x0454,  // a predicated packet runs when it has a bit in common with the selection
  kBinSelect = 0x0456,
  kSurfaceInfo = 0x2000,  // pitch, samples from bit 16
  kColourInfo = 0x2001,   // place in the GPU's memory, format from bit 16
  kDepthInfo = 0x2002,
  kScreenScissor = 0x200F,
  kWindowOffset = 0x2080,
  kWindowScissor = 0x2081,
  kLargestIndex = 0x2100,
  kFirstVertex = 0x2102,
  kRestartIndex = 0x2103,
  kColourMask = 0x2104,   // four bits a target
  kBlendFactor = 0x2105,  // red, green, blue, alpha
  kBackStencil = 0x210C,  // reference, mask, write mask
  kStencil = 0x210D,
  kAlphaReference = 0x210E,
  kViewport = 0x210F,
  kProgramControl = 0x2180,
  kDepthControl = 0x2200,
  kBlendControl = 0x2201,
  kAlphaControl = 0x2202,
  kClipControl = 0x2204,
  kFaceControl = 0x2205,
  kVertexControl = 0x2206,
  kMode = 0x2208,
  kPointSize = 0x2280,
  kPointLimits = 0x2281,
  kPixelCentre = 0x2302,
  kGuardBand = 0x2303,
  kVertexConstantRange = 0x2307,
  kPixelConstantRange = 0x2308,
  kSamplesWritten = 0x2312,
  kCopyControl = 0x2318,
  kSampleCountAddress = 0x2325,
  kPolygonOffset = 0x2380,  // scale and offset of the front, then of the back
};

}  // namespace title::d3d
