// The shaders of ambient occlusion, in the order in which they run.
//
// Of the depth they make distances, in a chain of ever smaller images. For each pixel then, some planes through the
// line of sight are searched for the horizon on both sides: what part of the sky above the surface is left is what
// reaches it. Few planes and steps, turned differently for each pixel, leave a grain that the denoising blurs away,
// though not across edges.
#pragma once

#include <cstdint>
#include <string>

namespace velt_renderer {

enum class OcclusionPass : uint8_t {
  kDepth,        // the distances
  kOcclusion,    // how much each pixel sees of the sky above it, and where edges are
  kDenoise,      // may run several times
  kLastDenoise,  // and makes of it what the view is multiplied by
  kSurfaces,     // copies the view's colours and depth, before translucent draws
  kComposite,    // the picture's pass, which puts the result onto the view
};

struct OcclusionShaderOptions {
  bool half_resolution = false;
  uint32_t slices = 0;  // planes
  uint32_t steps_per_slice = 0;
};

std::string OcclusionPassSource(OcclusionPass pass, const OcclusionShaderOptions& options);

struct GtaoConstants {    // as the shaders' block
  float viewport[4];      // working width and height, and 1 / both
  float depth_unpack[4];  // the camera's a and b, the viewport's least depth, 1 / its range
  float ndc_to_view[4];   // from a place in the picture, 0 to 1, to the view's slopes: factors, then offsets
  float params0[4];       // radius, -, power of the visibility, weight of a pixel against its neighbours'
  float params1[4];       // offset of the mip level, exponent of the result, luminance where it fades, depth of the sky
  int32_t params2[4];     // turn of the noise, full width and height, -
  float params3[4];       // 1: spare translucent light; 1: copy all; 1 or -1: depth grows towards the sky or falls; -
};

}  // namespace velt_renderer
