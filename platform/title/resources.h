// The title's shaders and textures by name, and how their files lie in the image. A new shader is a file in shaders/
// and a row here; a new texture is a name here and a row in image/textures.cpp.
#pragma once

#include <cstdint>
#include <string_view>

#include "platform/title/guest/big_endian.h"

namespace title {

enum class ShaderId : uint32_t {
  kSpriteVertex,
  kSpritePixel,
  kMeshVertex,
  kMeshPixel,
  kFloorPixel,
  kScenePixel,
  kBeamPixel,
  // The gallery's.
  kLoopsPixel,
  kPredicatePixel,
  kRelativeVertex,
  kPointsVertex,
  kDepthPixel,
  kExportPixel,
  kCubePixel,
  kVolumePixel,
  kShadowPixel,
  kFormatVertex,
  kStreamsVertex,
  kBonesVertex,
  kCount,
};
constexpr std::string_view kShaderNames[] = {
    "sprite.vertex", "sprite.pixel",  "mesh.vertex",    "mesh.pixel",      "floor.pixel",
    "scene.pixel",   "beam.pixel",    "loops.pixel",    "predicate.pixel", "relative.vertex",
    "points.vertex", "depth.pixel",   "export.pixel",   "cube.pixel",      "volume.pixel",
    "shadow.pixel",  "format.vertex", "streams.vertex", "bones.vertex",
};
static_assert(std::size(kShaderNames) == static_cast<size_t>(ShaderId::kCount));

// A shader in the archive. The game's own loader reads what follows the first three words.
struct ShaderContainer {
  U32 kind;    // 0x102A1101: a vertex shader, 0x102A1100: a pixel shader
  U32 offset;  // of the microcode, from here
  U32 length;
  U32 registers;
  char name[32];
};
constexpr uint32_t kVertexShaderContainer = 0x102A1101, kPixelShaderContainer = 0x102A1100;

enum class TextureId : uint32_t {
  kWhite,
  kFont,
  kFloor,
  kGlow,
  kGem,
  kNoise,
  kScope,  // the band's sound, drawn by the mixer while the game runs
  // The gallery's.
  kLevels,
  k565,
  k1555,
  k4444,
  k8,
  k88,
  kDxt1,
  kDxt23,
  kDxt45,
  kCube,
  kStack,
  kVolume,
  kCount,
};

struct TextureRecord {  // in the order of TextureId
  U32 fetch[6];         // without the address
  U32 offset;           // of its data, from the first record
  U32 size;
  U32 mips;  // where the smaller levels begin in the data; 0: there are none
};

constexpr uint32_t kScopeWidth = 64, kScopeHeight = 32;

// The font: 6 x 8 texels for a character from ' ' on, 16 to a row.
constexpr uint32_t kGlyphWidth = 6, kGlyphHeight = 8, kGlyphsInRow = 16;
constexpr uint32_t kFontWidth = 128, kFontHeight = 64;

}  // namespace title
