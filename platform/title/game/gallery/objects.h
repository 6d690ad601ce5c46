// The Direct3D objects of the gallery's pages. Each has its place in guest memory and is made when a page first needs
// it.
#pragma once

#include "platform/title/game/gallery/page.h"

namespace title::gallery {

constexpr uint32_t kVertexScratch = 0x82B80000;  // vertices of a single draw

// A surface beside the screen and the texture that it is resolved into.
struct Target {
  d3d::Surface surface;
  d3d::Surface other_surface;  // over the same memory, or its depth
  d3d::Texture texture;
};
enum class TargetId : uint32_t {
  // copies.cpp
  kHalf,
  kQuarter,
  kEighth,
  kFourHalves,
  kPackedHalves,
  kTwoHalves,
  kOneFloat,
  kSum,
  // depths.cpp
  kShadowMap,
  kKeptDepth,
  kDepthReturned,
  // samples.cpp
  kTwoSamples,
  kFourSamples,
  kFirstSample,
  kLastSample,
  kCoverage,
  kSeenAsFour,
  kSeenAsTwo,
  // resolves.cpp
  kPart,
  kMoved,
  kCleared,
  kExponent,
  kRedFirst,
  kPartlyCleared,
  kSlices,
  kPaintedOver,
  // tiles.cpp
  kTiles,
  kCount,
};
// Tiles of the GPU's memory behind the screen's.
constexpr uint32_t kSpareTiles = 1440, kSpareDepthTiles = 1760;

Target& UseTarget(Frame& frame, TargetId id, const SurfaceShape& surface, TexelFormat texels = kBytes);
Target& UseTarget(Frame& frame, TargetId id, const SurfaceShape& surface, const TargetShape& texture);
const d3d::Texture& TextureOf(uint8_t* base, TargetId id);

struct ResolveOptions {
  uint32_t flags = 0;  // source, samples, clears
  PixelArea source = {};
  uint32_t x = 0, y = 0;  // where the source goes; with a source that has an area
  uint32_t slice = 0;
  int32_t exponent = 0;
  Colour clear = {};
};
void ResolveTo(Frame& frame, d3d::Texture& texture, const ResolveOptions& options = {});

d3d::VertexDeclaration& UseDeclaration(Frame& frame, size_t number,
                                       std::initializer_list<std::array<uint32_t, 3>> elements);

enum class BufferId : uint32_t { kColumns, kIndices, kColours, kFigure, kCount };
// Filled once by `write`, which gets its memory.
const d3d::Buffer& UseBuffer(Frame& frame, BufferId id, uint32_t size, uint32_t index_size, void (*write)(uint8_t*));

struct Question {  // an occlusion query and its last answer
  d3d::Query query;
  U32 runs, samples;
};
Question& UseQuestion(Frame& frame, size_t number);

}  // namespace title::gallery
