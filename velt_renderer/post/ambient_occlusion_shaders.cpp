/*
 * Builds the GLSL text for each pass of an ambient occlusion effect. Most of the texts are
 * fragments that compile only when joined in the right order: shared constants and helpers first,
 * then the switches, then the pass itself. Depth becomes a chain of distances, the occlusion pass
 * turns that into visibility in red and packed edges in green, denoising blurs the red guided by
 * the green, and a composite draws the result. All passes but the composite are compute shaders
 * that work on working pixels, each covering one pixel of the view or, with HALF_RES, a square of
 * two by two.
 */
#include "velt_renderer/post/ambient_occlusion_shaders.h"

#include <fmt/format.h>

#include <string_view>

namespace velt_renderer {
namespace {

// The block has to match GtaoConstants field for field; seven members of 16 bytes leave std140 no
// padding to add. IsSky works for both directions of depth: with a sky depth of 1 and a sign of 1
// it takes raw >= 1, with 0 and -1 raw <= 0. The negated test in ViewDistance also catches NaN,
// which would pass a plain "less than zero". FalloffWeight for a radius of 1 gives 1 up to a
// distance of 0.385, 0.5 at 0.6925 and 0 from 1 on.
constexpr std::string_view kHeader = R"(
#version 450
layout(set = 0, binding = 0, std140) uniform GtaoConstants {
  vec4 viewport;
  vec4 depth_unpack;
  vec4 ndc_to_view;
  vec4 params0;
  vec4 params1;
  ivec4 params2;
  vec4 params3;
};
#define XE_GTAO_PI 3.1415926535897932384626433832795
#define XE_GTAO_PI_HALF 1.5707963267948966192313216916398
#define XE_GTAO_RADIUS_MULTIPLIER 1.457
#define XE_GTAO_FALLOFF_RANGE 0.615
#define XE_GTAO_SAMPLE_DISTRIBUTION_POWER 2.0
#define XE_GTAO_OCCLUSION_TERM_SCALE 1.5

// Of what lies at the far plane or behind it. Squares of it are still numbers.
const float kSkyDistance = 1e18;

bool IsSky(float raw_depth) { return (raw_depth - params1.w) * params3.z >= 0.0; }

float ViewDistance(float raw_depth) {
  float depth = (raw_depth - depth_unpack.z) * depth_unpack.w;
  float view_distance = depth_unpack.x / (depth_unpack.y - depth);
  // Close to the far plane, rounding may put a point behind infinity.
  return IsSky(raw_depth) || !(view_distance >= 0.0) ? kSkyDistance : min(view_distance, kSkyDistance);
}

// Falls from 1 to 0 over the outer part of a radius.
float FalloffWeight(float distance_from_center, float radius) {
  float range = XE_GTAO_FALLOFF_RANGE * radius;
  float from = radius * (1.0 - XE_GTAO_FALLOFF_RANGE);
  return clamp(distance_from_center * (-1.0 / range) + from / range + 1.0, 0.0, 1.0);
}
)";

// Reads the full-resolution pixels that lie under a working pixel.
constexpr std::string_view kFullPixels = R"(
ivec2 FullPixel(ivec2 p) { return clamp(p, ivec2(0), params2.yz - 1); }
#if HALF_RES
vec4 SceneDepths(sampler2D depths, ivec2 p) {
  return vec4(texelFetch(depths, FullPixel(2 * p), 0).r, texelFetch(depths, FullPixel(2 * p + ivec2(1, 0)), 0).r,
              texelFetch(depths, FullPixel(2 * p + ivec2(0, 1)), 0).r, texelFetch(depths, FullPixel(2 * p + 1), 0).r);
}
// Tells whether a surface is still the one that it was.
float SurfaceDepth(sampler2D depths, ivec2 p) { return dot(SceneDepths(depths, p), vec4(1.0)); }
vec3 SceneColor(sampler2D colors, ivec2 p) {
  return 0.25 * (texelFetch(colors, FullPixel(2 * p), 0).rgb + texelFetch(colors, FullPixel(2 * p + ivec2(1, 0)), 0).rgb +
                 texelFetch(colors, FullPixel(2 * p + ivec2(0, 1)), 0).rgb +
                 texelFetch(colors, FullPixel(2 * p + 1), 0).rgb);
}
#else
float SurfaceDepth(sampler2D depths, ivec2 p) { return texelFetch(depths, FullPixel(p), 0).r; }
vec3 SceneColor(sampler2D colors, ivec2 p) { return texelFetch(colors, FullPixel(p), 0).rgb; }
#endif
)";

// Each thread writes four pixels of level 0 and one of level 1, so a group covers 16 x 16 working
// pixels, and the loop reduces its 8 x 8 values to 4 x 4, 2 x 2 and 1. The barrier at the top of a
// round lets all threads finish writing group_depths before others read it. In Filter the farthest
// value has weight 1, so the divisor is at least 1; a single sky sample among near ones pushes
// their weights to 0 and the result is sky. HALF_RES takes the nearest of four depths instead, at
// level 0.
constexpr std::string_view kDepth = R"(
layout(local_size_x = 8, local_size_y = 8) in;
layout(set = 0, binding = 1) uniform sampler2D src_depth;
layout(set = 0, binding = 2, r32f) writeonly uniform image2D out_depth0;
layout(set = 0, binding = 3, r32f) writeonly uniform image2D out_depth1;
layout(set = 0, binding = 4, r32f) writeonly uniform image2D out_depth2;
layout(set = 0, binding = 5, r32f) writeonly uniform image2D out_depth3;
layout(set = 0, binding = 6, r32f) writeonly uniform image2D out_depth4;
shared float group_depths[8][8];

float WorkingDistance(ivec2 p) {
#if HALF_RES
  vec4 raw = SceneDepths(src_depth, p);
  return min(min(ViewDistance(raw.x), ViewDistance(raw.y)), min(ViewDistance(raw.z), ViewDistance(raw.w)));
#else
  return ViewDistance(SurfaceDepth(src_depth, p));
#endif
}

// The mean of four, with little of what lies far before the farthest.
float Filter(float a, float b, float c, float d) {
  float farthest = max(max(a, b), max(c, d));
  float radius = 0.75 * params0.x * XE_GTAO_RADIUS_MULTIPLIER;
  vec4 depths = vec4(a, b, c, d);
  vec4 weights = vec4(FalloffWeight(farthest - a, radius), FalloffWeight(farthest - b, radius),
                      FalloffWeight(farthest - c, radius), FalloffWeight(farthest - d, radius));
  return dot(depths, weights) / dot(weights, vec4(1.0));
}

bool IsInside(ivec2 p, int level) { return all(lessThan(p, max(ivec2(viewport.xy) >> level, ivec2(1)))); }

void main() {
  ivec2 thread = ivec2(gl_LocalInvocationID.xy), p = ivec2(gl_GlobalInvocationID.xy), p0 = 2 * p;
  float a = WorkingDistance(p0), b = WorkingDistance(p0 + ivec2(1, 0));
  float c = WorkingDistance(p0 + ivec2(0, 1)), d = WorkingDistance(p0 + 1);
  if (IsInside(p0, 0)) imageStore(out_depth0, p0, vec4(a));
  if (IsInside(p0 + ivec2(1, 0), 0)) imageStore(out_depth0, p0 + ivec2(1, 0), vec4(b));
  if (IsInside(p0 + ivec2(0, 1), 0)) imageStore(out_depth0, p0 + ivec2(0, 1), vec4(c));
  if (IsInside(p0 + 1, 0)) imageStore(out_depth0, p0 + 1, vec4(d));

  float filtered = Filter(a, b, c, d);
  if (IsInside(p, 1)) imageStore(out_depth1, p, vec4(filtered));
  group_depths[thread.y][thread.x] = filtered;

  for (int level = 2; level <= 4; ++level) {
    barrier();
    int apart = 1 << (level - 2), next = 2 * apart;  // threads between the depths to take, and to leave
    bool computes = thread.x % next == 0 && thread.y % next == 0;
    if (computes) {
      filtered = Filter(group_depths[thread.y][thread.x], group_depths[thread.y][thread.x + apart],
                        group_depths[thread.y + apart][thread.x], group_depths[thread.y + apart][thread.x + apart]);
      ivec2 q = p / next;
      if (IsInside(q, level)) {
        if (level == 2) imageStore(out_depth2, q, vec4(filtered));
        if (level == 3) imageStore(out_depth3, q, vec4(filtered));
        if (level == 4) imageStore(out_depth4, q, vec4(filtered));
      }
    }
    barrier();
    if (computes) group_depths[thread.y][thread.x] = filtered;
  }
}
)";

// A gather at a pixel's upper left corner returns left, itself and top in x, y and z; one at the
// lower right corner returns bottom and right in x and z. At a border the missing neighbour is
// extrapolated: with a distance of 5 here and 5.2 to the right, the left one becomes 4.8.
// Visibility is stored divided by 1.5, so values up to 1.5 survive the 8 bits until the last
// denoise multiplies them back; sky stores 1 / 1.5 for the same reason. Edges take two bits each:
// none crossed gives 255, an edge only on the left gives 63.
constexpr std::string_view kOcclusion = R"(
layout(local_size_x = 8, local_size_y = 8) in;
layout(set = 0, binding = 1) uniform sampler2D src_view_depth;
layout(set = 0, binding = 2, rgba8) writeonly uniform image2D out_term;

// x to the right, y up, z away from the camera.
vec3 ViewPosition(vec2 position, float view_distance) {
  return vec3((ndc_to_view.xy * position + ndc_to_view.zw) * view_distance, view_distance);
}

float FastSqrt(float x) { return uintBitsToFloat(0x1fbd1df5u + (floatBitsToUint(x) >> 1)); }
float FastAcos(float x) {
  float angle = (-0.156583 * abs(x) + XE_GTAO_PI_HALF) * FastSqrt(1.0 - min(abs(x), 1.0));
  return x >= 0.0 ? angle : XE_GTAO_PI - angle;
}

// Left, right, top, bottom: 1 where the neighbour lies on the same surface, 0 across an edge.
vec4 FindEdges(float center, vec4 neighbors) {
  vec4 differences = neighbors - center;
  vec2 slopes = 0.5 * (differences.yw - differences.xz);
  vec4 from_slope = differences + vec4(slopes.x, -slopes.x, slopes.y, -slopes.y);
  return clamp(1.25 - min(abs(differences), abs(from_slope)) / (center * 0.011), 0.0, 1.0);
}
float PackEdges(vec4 edges) {
  return dot(round(clamp(edges, 0.0, 1.0) * 2.9), vec4(64.0, 16.0, 4.0, 1.0) / 255.0);
}

vec3 FindNormal(vec3 center, vec3 left, vec3 right, vec3 top, vec3 bottom, vec4 edges) {
  vec4 weights = clamp(vec4(edges.x * edges.z, edges.z * edges.y, edges.y * edges.w, edges.w * edges.x) + 0.01, 0.0, 1.0);
  left = normalize(left - center);
  right = normalize(right - center);
  top = normalize(top - center);
  bottom = normalize(bottom - center);
  return normalize(weights.x * cross(left, top) + weights.y * cross(top, right) + weights.z * cross(right, bottom) +
                   weights.w * cross(bottom, left));
}

// Neighbours get numbers far apart: each pixel's index on a curve that fills a square of 64 x 64.
vec2 Noise(uvec2 p) {
  p %= 64u;
  uint index = 0u;
  for (uint level = 32u; level > 0u; level /= 2u) {
    uint rx = uint((p.x & level) != 0u), ry = uint((p.y & level) != 0u);
    index += level * level * ((3u * rx) ^ ry);
    if (ry == 0u) {
      if (rx == 1u) p = 63u - p;
      p = p.yx;
    }
  }
  index += 288u * (uint(params2.x) % 64u);
  return fract(0.5 + float(index) * vec2(0.75487766624669276005, 0.5698402909980532659114));
}

// The share of the sky between the line of sight and the horizon at angle h, for a normal at angle n.
float Arc(float h, float n) { return (cos(n) + 2.0 * h * sin(n) - cos(2.0 * h - n)) / 4.0; }

void main() {
  ivec2 p = ivec2(gl_GlobalInvocationID.xy);
  if (any(greaterThanEqual(p, ivec2(viewport.xy)))) return;
  vec2 position = (vec2(p) + 0.5) * viewport.zw;
  vec4 upper_left = textureGather(src_view_depth, vec2(p) * viewport.zw);
  vec4 lower_right = textureGather(src_view_depth, vec2(p + 1) * viewport.zw);
  float z = upper_left.y;
  vec4 neighbors = vec4(upper_left.x, lower_right.z, upper_left.z, lower_right.x);
  // Beyond the picture's borders a surface goes on as it comes.
  bvec4 outside = equal(p.xxyy, ivec4(0, viewport.x - 1.0, 0, viewport.y - 1.0));
  neighbors = mix(neighbors, 2.0 * z - neighbors.yxwz, outside);
  vec4 edges = FindEdges(z, neighbors);
  if (z >= kSkyDistance) {
    imageStore(out_term, p, vec4(1.0 / XE_GTAO_OCCLUSION_TERM_SCALE, PackEdges(edges), 0.0, 0.0));
    return;
  }
  vec3 normal = FindNormal(ViewPosition(position, z), ViewPosition(position - vec2(viewport.z, 0.0), neighbors.x),
                           ViewPosition(position + vec2(viewport.z, 0.0), neighbors.y),
                           ViewPosition(position - vec2(0.0, viewport.w), neighbors.z),
                           ViewPosition(position + vec2(0.0, viewport.w), neighbors.w), edges);
  vec3 center = ViewPosition(position, z * 0.99999);  // a little before the surface, so that it doesn't hide itself
  vec3 to_camera = normalize(-center);

  float radius = params0.x * XE_GTAO_RADIUS_MULTIPLIER;
  float screen_radius = radius / (center.z * ndc_to_view.x * viewport.z);
  float min_step = 1.3 / screen_radius;  // so that no sample is the pixel itself
  vec2 noise = Noise(uvec2(p));
  // What is small on the screen can't be sampled well: it keeps some light.
  float visibility = clamp((10.0 - screen_radius) / 100.0, 0.0, 1.0) * 0.5;
  for (int slice = 0; slice < SLICE_COUNT; ++slice) {
    float phi = (float(slice) + noise.x) / float(SLICE_COUNT) * XE_GTAO_PI;
    vec3 direction = vec3(cos(phi), sin(phi), 0.0);
    vec2 omega = vec2(direction.x, -direction.y) * screen_radius;

    vec3 across = direction - dot(direction, to_camera) * to_camera;  // in the slice, at a right angle to the line of sight
    vec3 axis = normalize(cross(across, to_camera));
    vec3 projected_normal = normal - axis * dot(normal, axis);
    float projected_length = length(projected_normal);
    float cos_n = clamp(dot(projected_normal, to_camera) / max(projected_length, 1e-6), 0.0, 1.0);
    float n = sign(dot(across, projected_normal)) * FastAcos(cos_n);

    vec2 lowest = vec2(cos(n + XE_GTAO_PI_HALF), cos(n - XE_GTAO_PI_HALF));
    vec2 horizon = lowest;
    for (int j = 0; j < STEPS_PER_SLICE; ++j) {
      float step_noise = fract(noise.y + float(slice + j * STEPS_PER_SLICE) * 0.6180339887498948482);
      float s = pow((float(j) + step_noise) / float(STEPS_PER_SLICE), XE_GTAO_SAMPLE_DISTRIBUTION_POWER) + min_step;
      vec2 offset = s * omega;
      float level = clamp(log2(length(offset)) - params1.x, 0.0, 5.0);
      offset = round(offset) * viewport.zw;
      for (int side = 0; side < 2; ++side) {
        vec2 at = side == 0 ? position + offset : position - offset;
        vec3 to_sample = ViewPosition(at, textureLod(src_view_depth, at, level).r) - center;
        float sample_distance = length(to_sample);
        float cosine = dot(to_sample / sample_distance, to_camera);
        // What lies beyond the picture's borders is not known.
        float weight = at == clamp(at, 0.0, 1.0) ? FalloffWeight(sample_distance, radius) : 0.0;
        horizon[side] = max(horizon[side], mix(lowest[side], cosine, weight));
      }
    }
    visibility += mix(projected_length, 1.0, 0.05) * (Arc(-FastAcos(horizon.y), n) + Arc(FastAcos(horizon.x), n));
  }
  visibility = max(pow(max(visibility / float(SLICE_COUNT), 0.0), params0.z), 0.03);
  imageStore(out_term, p, vec4(clamp(visibility / XE_GTAO_OCCLUSION_TERM_SCALE, 0.0, 1.0), PackEdges(edges), 0.0, 0.0));
}
)";

// Each thread computes two pixels side by side, so a group covers 16 x 8. Four gathers fill the
// window from one column left of the first pixel to one right of the second; the middle row is
// written twice with the same values. The leak gives a pixel cut off on all sides 1 / 1.5 * 0.5,
// about 0.33, towards each neighbour, and nothing once its edges sum to 1.5. Edges must come from
// the occlusion pass's image even in repeated runs: the output here has 0 in green, which would
// unpack as an edge on every side.
constexpr std::string_view kDenoise = R"(
layout(local_size_x = 8, local_size_y = 8) in;
layout(set = 0, binding = 1) uniform sampler2D src_edges;
layout(set = 0, binding = 2) uniform sampler2D src_ao;
layout(set = 0, binding = 3, rgba8) writeonly uniform image2D out_ao;
#if FINAL_APPLY
layout(set = 0, binding = 4) uniform sampler2D scene_color;
layout(set = 0, binding = 5) uniform sampler2D view_depth;
layout(set = 0, binding = 6) uniform sampler2D surface_color;
layout(set = 0, binding = 7) uniform sampler2D surface_depth;
layout(set = 0, binding = 8) uniform sampler2D scene_depth;

// What the view's colour is multiplied by.
float Multiplier(ivec2 p, float result) {
  if (texelFetch(view_depth, p, 0).r >= kSkyDistance) return 1.0;
  float multiplier = pow(clamp(result * XE_GTAO_OCCLUSION_TERM_SCALE, 0.0, 1.0), params1.y);
  const vec3 kLuminance = vec3(0.299, 0.587, 0.114);
  float luminance = dot(SceneColor(scene_color, p), kLuminance);
  if (params3.x != 0.0 &&
      abs(SurfaceDepth(scene_depth, p) - texelFetch(surface_depth, p, 0).r) <= 1e-6) {
    // Light in front of the surface is not the surface's to lose.
    float surface_luminance = dot(texelFetch(surface_color, p, 0).rgb, kLuminance);
    float share = luminance <= 1.0 / 255.0 ? 1.0 : clamp(surface_luminance / luminance, 0.0, 1.0);
    multiplier = 1.0 - share * (1.0 - multiplier);
  }
  if (params1.z < 1.0) multiplier = mix(multiplier, 1.0, smoothstep(params1.z, 1.0, luminance));
  return multiplier;
}
#endif

// Four columns and three rows of a channel, of which the middle ones are the two pixels to compute.
struct Window { float at[3][4]; };
void Take(inout Window window, int row, int column, vec4 gathered) {
  window.at[row][column] = gathered.w;
  window.at[row][column + 1] = gathered.z;
  window.at[row + 1][column] = gathered.x;
  window.at[row + 1][column + 1] = gathered.y;
}
#define GATHER(window, source, channel, p)                                                     \
  Take(window, 0, 0, textureGather(source, vec2(p) * viewport.zw, channel));                   \
  Take(window, 0, 2, textureGather(source, vec2(p + ivec2(2, 0)) * viewport.zw, channel));     \
  Take(window, 1, 0, textureGather(source, vec2(p + ivec2(0, 1)) * viewport.zw, channel));     \
  Take(window, 1, 2, textureGather(source, vec2(p + ivec2(2, 1)) * viewport.zw, channel))

vec4 UnpackEdges(float packed_edges) {
  uint bits = uint(packed_edges * 255.5);
  return vec4(bits >> 6 & 3u, bits >> 4 & 3u, bits >> 2 & 3u, bits & 3u) / 3.0;
}

float Blur(Window visibility, Window packed_edges, int column) {
  vec4 left = UnpackEdges(packed_edges.at[1][column - 1]), right = UnpackEdges(packed_edges.at[1][column + 1]);
  vec4 top = UnpackEdges(packed_edges.at[0][column]), bottom = UnpackEdges(packed_edges.at[2][column]);
  // An edge counts when both pixels see it.
  vec4 edges = UnpackEdges(packed_edges.at[1][column]) * vec4(left.y, right.x, top.w, bottom.z);
  // A pixel with edges nearly all around would keep its grain.
  const float kLeakFrom = 2.5, kLeak = 0.5;
  edges = clamp(edges + clamp(4.0 - kLeakFrom - dot(edges, vec4(1.0)), 0.0, 1.0) / (4.0 - kLeakFrom) * kLeak, 0.0, 1.0);
  // Top left, top right, bottom left, bottom right: by way of both neighbours.
  vec4 corners = 0.85 * 0.5 * vec4(edges.x * left.z + edges.z * top.x, edges.z * top.y + edges.y * right.z,
                                   edges.w * bottom.x + edges.x * left.w, edges.y * right.w + edges.w * bottom.y);
  float center_weight = FINAL_APPLY != 0 ? params0.w : params0.w / 5.0;
  float sum = center_weight * visibility.at[1][column] +
              dot(edges, vec4(visibility.at[1][column - 1], visibility.at[1][column + 1], visibility.at[0][column],
                              visibility.at[2][column])) +
              dot(corners, vec4(visibility.at[0][column - 1], visibility.at[0][column + 1],
                                visibility.at[2][column - 1], visibility.at[2][column + 1]));
  return sum / (center_weight + dot(edges, vec4(1.0)) + dot(corners, vec4(1.0)));
}

void main() {
  ivec2 first = ivec2(gl_GlobalInvocationID.xy) * ivec2(2, 1);
  Window visibility, packed_edges;
  GATHER(visibility, src_ao, 0, first);
  GATHER(packed_edges, src_edges, 1, first);
  for (int i = 0; i < 2; ++i) {
    ivec2 p = first + ivec2(i, 0);
    if (any(greaterThanEqual(p, ivec2(viewport.xy)))) continue;
    float result = Blur(visibility, packed_edges, i + 1);
#if FINAL_APPLY
    result = Multiplier(p, result);
#endif
    imageStore(out_ao, p, vec4(result, 0.0, 0.0, 1.0));
  }
}
)";

// Keeps the colour and depth of surfaces for Multiplier in the last denoise, which compares the
// same SurfaceDepth value against out_depth. With HALF_RES that value is the sum of four raw
// depths, so a change in one of them is enough to copy the pixel anew, and out_depth is no depth
// to unpack. out_depth is read before it is written, so it has to keep its content from one run to
// the next. With params3.y other than 0 the old content doesn't matter, as the comparison is
// skipped.
constexpr std::string_view kSurfaces = R"(
layout(local_size_x = 8, local_size_y = 8) in;
layout(set = 0, binding = 1) uniform sampler2D scene_color;
layout(set = 0, binding = 2) uniform sampler2D scene_depth;
layout(set = 0, binding = 3, rgba8) writeonly uniform image2D out_color;
layout(set = 0, binding = 4, r32f) uniform image2D out_depth;

void main() {
  ivec2 p = ivec2(gl_GlobalInvocationID.xy);
  if (any(greaterThanEqual(p, ivec2(viewport.xy)))) return;
  float depth = SurfaceDepth(scene_depth, p);
  // The colour of a surface that was there before has translucent draws over it by now.
  if (params3.y == 0.0 && abs(imageLoad(out_depth, p).r - depth) <= 1e-6) return;
  imageStore(out_color, p, vec4(SceneColor(scene_color, p), 1.0));
  imageStore(out_depth, p, vec4(depth));
}
)";

// Stands alone, with its own version line and no constants: binding 0 is the result image here,
// not the uniform block. The clamp repeats the last row and column where the target is larger than
// the image, since a fetch outside the image would be undefined.
constexpr std::string_view kFullComposite = R"(#version 450
layout(set = 0, binding = 0) uniform sampler2D ao_result;
layout(location = 0) out vec4 out_color;
void main() {
  ivec2 p = min(ivec2(gl_FragCoord.xy), textureSize(ao_result, 0) - 1);
  out_color = vec4(texelFetch(ao_result, p, 0).rrr, 1.0);
}
)";

// Needs the header for its constants and ViewDistance. Enlarge blends the four working pixels
// around: pixel 5 lies at 5.5 * 0.5 - 0.5 = 2.25, so columns 2 and 3 get shares of 0.75 and 0.25.
// Each weight shrinks with the relative difference in distance, to about 0.67 at 1 % and 0.02 at
// 10 %, which keeps occlusion from bleeding across silhouettes. When the weights sum to 0.02 or
// less, none of the four fits and dividing would magnify noise, so NearestInDepth picks one from 4
// x 4 pixels. Sky gets 1 and stays unchanged under a multiplying blend.
constexpr std::string_view kHalfComposite = R"(
layout(set = 0, binding = 1) uniform sampler2D ao_result;
layout(set = 0, binding = 2) uniform sampler2D work_depth;
layout(set = 0, binding = 3) uniform sampler2D scene_depth;
layout(location = 0) out vec4 out_color;

ivec2 WorkingPixel(ivec2 p) { return clamp(p, ivec2(0), ivec2(viewport.xy) - 1); }

// Of the working pixels around, the one at the distance most like this one's.
float NearestInDepth(ivec2 base, float z) {
  float nearest = 3e38, result = 1.0;
  for (int y = -1; y <= 2; ++y) {
    for (int x = -1; x <= 2; ++x) {
      ivec2 p = WorkingPixel(base + ivec2(x, y));
      float difference = abs(texelFetch(work_depth, p, 0).r - z);
      if (difference >= nearest) continue;
      nearest = difference;
      result = texelFetch(ao_result, p, 0).r;
    }
  }
  return result;
}

float Enlarge(ivec2 pixel, float z) {
  vec2 position = (vec2(pixel) + 0.5) * 0.5 - 0.5;
  ivec2 base = ivec2(floor(position));
  vec2 part = position - vec2(base);
  float sum = 0.0, weights = 0.0;
  for (int i = 0; i < 4; ++i) {
    ivec2 corner = ivec2(i & 1, i >> 1), p = WorkingPixel(base + corner);
    vec2 shares = mix(1.0 - part, part, vec2(corner));
    float weight = (shares.x * shares.y + 0.01) * exp(-40.0 * abs(texelFetch(work_depth, p, 0).r - z) / max(z, 1e-6));
    sum += weight * texelFetch(ao_result, p, 0).r;
    weights += weight;
  }
  return weights > 0.02 ? sum / weights : NearestInDepth(base, z);
}

void main() {
  ivec2 pixel = min(ivec2(gl_FragCoord.xy), params2.yz - 1);
  float z = ViewDistance(texelFetch(scene_depth, pixel, 0).r);
  out_color = vec4(vec3(z >= kSkyDistance ? 1.0 : Enlarge(pixel, z)), 1.0);
}
)";

}  // namespace

// Returns complete source, ready to compile, for one pass. The options become preprocessor
// constants, so a change of resolution, slices or steps needs new shaders, while everything in
// GtaoConstants can change without. All passes of one effect have to be built with the same
// half_resolution, or their working pixels would not cover the same part of the view.
std::string OcclusionPassSource(OcclusionPass pass, const OcclusionShaderOptions& options) {
  // The header goes in as an argument, not as the format string, because fmt would take the braces
  // of the GLSL for placeholders. The cast to int writes 0 or 1; a bool would be printed as a
  // word, which #if can't evaluate. The define comes after the header since nothing may precede
  // the version line but blanks and comments.
  std::string source = fmt::format("{}#define HALF_RES {}\n", kHeader, int(options.half_resolution));
  switch (pass) {
    case OcclusionPass::kDepth:
      // kFullPixels tests HALF_RES and defines what kDepth calls, so it has to stand between the
      // two.
      return source.append(kFullPixels).append(kDepth);
    case OcclusionPass::kOcclusion:
      // Both numbers default to 0 and must be set for this pass: the visibility is divided by the
      // slices at the end, and without steps no horizon would rise above the surface's own plane.
      // The cost grows with their product, at two depth samples for each step.
      source +=
          fmt::format("#define SLICE_COUNT {}\n#define STEPS_PER_SLICE {}\n", options.slices, options.steps_per_slice);
      // kFullPixels isn't needed, as this pass reads only the finished distances. Each slice adds
      // two arcs: for a surface that faces the camera with nothing in the way, n is 0 and both
      // horizons lie at a right angle, so Arc gives (1 + 0 + 1) / 4 = 0.5 for each side, together
      // 1.
      return source.append(kOcclusion);
    case OcclusionPass::kDenoise:
      // FINAL_APPLY needs a value even here, since Blur uses it in an ordinary expression too.
      // With 0 the centre counts for a fifth of params0.w, so that the earlier runs blur more
      // strongly than the last one.
      return source.append("#define FINAL_APPLY 0\n").append(kDenoise);
    case OcclusionPass::kLastDenoise:
      // Only this variant reads the view itself, so only it needs kFullPixels. Where translucent
      // light lies over a surface, just the surface's share is darkened: with a luminance of 0.2
      // before and 0.8 now the share is 0.25, and a multiplier of 0.4 becomes 1 - 0.25 * 0.6 =
      // 0.85.
      return source.append("#define FINAL_APPLY 1\n").append(kFullPixels).append(kDenoise);
    case OcclusionPass::kSurfaces:
      // Uses the same SurfaceDepth as the last denoise; if the two differed, the stored depths
      // would never match there.
      return source.append(kFullPixels).append(kSurfaces);
    case OcclusionPass::kComposite:
      // The composite is chosen below, which also gives the function a return value after the
      // switch.
      break;
  }
  // At full resolution the result has a pixel for each one of the view and the text built so far
  // is dropped, because kFullComposite brings its own version line and a different binding 0.
  return options.half_resolution ? source.append(kHalfComposite) : std::string(kFullComposite);
}

}  // namespace velt_renderer
