// The console GPU's registers, by number.
#pragma once

#include <array>
#include <cstdint>

namespace rexgpu {

using RegisterFile = std::array<uint32_t, 0x5003>;

// Of the console's memory. Registers and packets point into it; the bits above don't count.
constexpr uint32_t kPhysicalSize = 0x20000000, kPhysicalMask = kPhysicalSize - 1;

enum Register : uint32_t {
  kRingWriteIndex = 0x01C5,
  kBinMask = 0x0454,  // 64 bits: a predicated packet runs when it has one in common with the selection
  kBinSelect = 0x0456,
  // The display's gamma ramp: a table of 256 colours, and one of 128 segments for each channel.
  kGammaIndex = 0x1922,
  kGammaSegment = 0x1924,
  kGammaColour = 0x1925,

  kSurfaceInfo = 0x2000,
  kColourInfo = 0x2001,
  kDepthInfo = 0x2002,
  kWindowOffset = 0x2080,
  kWindowScissorTopLeft = 0x2081,
  kWindowScissorBottomRight = 0x2082,
  kIndexOffset = 0x2102,
  kColourMask = 0x2104,
  kBlendFactors = 0x2105,
  kStencilReference = 0x210D,  // then masks for reading and writing
  kAlphaReference = 0x210E,
  kViewport = 0x210F,  // scale and offset of x, y and z by turns
  kIndexBase = 0x21FA,
  kIndexSize = 0x21FB,
  kDrawInitiator = 0x21FC,
  kDepthControl = 0x2200,
  kBlendControl = 0x2201,
  kAlphaControl = 0x2202,
  kRasterizerControl = 0x2205,
  kModeControl = 0x2208,
  kCopyControl = 0x2318,
  kCopyDestination = 0x2319,
  kCopyPitch = 0x231A,
  kCopyInfo = 0x231B,
  kDepthClear = 0x231D,
  kColourClear = 0x231E,
  kSampleCountAddress = 0x2325,
  kPolygonOffset = 0x2380,  // scale and offset, of the front and of the back

  kVertexConstants = 0x4000,
  kPixelConstants = 0x4400,
  kFetchConstants = 0x4800,
  kBoolConstants = 0x4900,
  kLoopConstants = 0x4908,
};

}  // namespace rexgpu
