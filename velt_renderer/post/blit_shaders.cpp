/*
 * Holds the GLSL for the blitter's draws: a header with the constants and shared helpers, and one
 * pixel shader per BlitKind to go behind it. The header has to come first, as it carries the
 * #version line and the constants at binding 1. A shader then declares its source at binding 0
 * and, for the ramp or the stencil, a second texture at binding 2. Blitter::Initialize joins
 * header and text and compiles the result. The 1:1 kinds find their texel from gl_FragCoord, the
 * scaled ones from the ratio of the two rectangles or through v_uv.
 */
#include "velt_renderer/post/blit_shaders.h"

namespace velt_renderer {

// The block must keep the layout of Blitter::Constants. gl_FragCoord counts from the whole
// target's corner, so target_origin is taken off first. ScaledTexel from 4 texels to 2 pixels
// gives (1 * 4) / 4 = 1 and (3 * 4) / 4 = 3. Float32To20e4 changes the exponent's bias from 127 to
// 15 and drops three mantissa bits, with ties to even: 1.0 is 0x3F800000, then 0x07800000, then
// 0xF00000, which Float20e4To32 turns back with 15 + 112 = 127. Below 2^-14 the result is a
// denormal; zero, negatives and NaN give 0, and large values stop at 0xFFFFFF.
const std::string_view kBlitHeader = R"(#version 450
layout(set = 0, binding = 1, std140) uniform BlitConstants {
  ivec4 source_origin;  // zw: the source rectangle's size
  ivec4 target_origin;  // zw: the target rectangle's size
  ivec4 options;        // swap red and blue, samples, sample, swizzle
  vec4 scale;           // colour factor, guest range, tile scale
  ivec4 gamma;          // ramp kind, round to half
  ivec4 depth;          // float24
  vec4 fill;
};
layout(location = 0) in vec2 v_uv;

// 1:1
ivec2 SourceTexel() { return ivec2(gl_FragCoord.xy) - target_origin.xy + source_origin.xy; }
// The texel under the middle of the target's pixel. In integers, since reads may fall between two texels.
ivec2 ScaledTexel() {
  ivec2 pixel = ivec2(gl_FragCoord.xy) - target_origin.xy;
  return source_origin.xy + ((2 * pixel + 1) * source_origin.zw) / (2 * target_origin.zw);
}
vec2 ScaledPosition() { return vec2(source_origin.xy) + v_uv * vec2(source_origin.zw); }

vec4 GuestRange(vec4 c) {
  if (scale.y == 0.0) return c;
  float a = clamp(c.a, 0.0, 1.0);
  return vec4(clamp(c.rgb, 0.0, 31.875), scale.y == 1.0 ? round(a * 3.0) / 3.0 : a);
}
vec4 Swap(vec4 c) { return options.x != 0 ? c.bgra : c; }
float Select(vec4 c, int selector) { return selector < 4 ? c[selector] : float(selector & 1); }
vec4 Swizzle(vec4 c) {
  return vec4(Select(c, options.w & 7), Select(c, options.w >> 3 & 7), Select(c, options.w >> 6 & 7),
              Select(c, options.w >> 9 & 7));
}

uint Float32To20e4(float f) {
  if (!(f > 0.0)) return 0u;
  uint u = floatBitsToUint(f);
  if (u >= 0x3FFFFFF8u) return 0xFFFFFFu;
  if (u < 0x38800000u) {
    u = (0x800000u | (u & 0x7FFFFFu)) >> min(113u - (u >> 23), 24u);
  } else {
    u += 0xC8000000u;
  }
  u += 3u + ((u >> 3) & 1u);
  return (u >> 3) & 0xFFFFFFu;
}
float Float20e4To32(uint f) {
  if (f == 0u) return 0.0;
  int exponent = int(f >> 20);
  uint mantissa = f & 0xFFFFFu;
  if (exponent == 0) {
    int shift = 20 - findMSB(mantissa);
    exponent = 1 - shift;
    mantissa = (mantissa << uint(shift)) & 0xFFFFFu;
  }
  return uintBitsToFloat(uint(exponent + 112) << 23 | mantissa << 3);
}
)";

// The order is free, since Initialize files the shaders by kind. kBox lets one linear tap cover
// about two texels per axis: a footprint of 4 takes 2 taps, one texel either side of the middle,
// and the 0.001 keeps a rounding error from adding a third. In kGamma's segments, v = 514 reads
// entry 64 and adds two eighths of its upper half to its lower half. kDepthStencilPacked puts
// stencil in red and depth, low byte first, in green, blue and alpha. kPackedToDepth reads that
// depth back with the tile's halves exchanged: guest column 10 comes from column 50.
const BlitShader kBlitShaders[13] = {
    {BlitKind::kColor, "VeltRenderer blit color PS", R"(
layout(set = 0, binding = 0) uniform sampler2D source;
layout(location = 0) out vec4 color;
void main() { color = Swap(GuestRange(texelFetch(source, SourceTexel(), 0))) * scale.x; }
)"},
    {BlitKind::kColorMsaa, "VeltRenderer blit color MSAA PS", R"(
layout(set = 0, binding = 0) uniform sampler2DMS source;
layout(location = 0) out vec4 color;
void main() {
  vec4 c = vec4(0.0);
  if (options.z >= 0) {
    c = GuestRange(texelFetch(source, SourceTexel(), options.z));
  } else {
    for (int i = 0; i < options.y; ++i) c += GuestRange(texelFetch(source, SourceTexel(), i));
    c /= float(options.y);
  }
  color = Swap(c) * scale.x;
}
)"},
    {BlitKind::kDepth, "VeltRenderer blit depth PS", R"(
layout(set = 0, binding = 0) uniform sampler2D source;
layout(location = 0) out vec4 color;
void main() { color = vec4(texelFetch(source, SourceTexel(), 0).r); }
)"},
    {BlitKind::kDepthMsaa, "VeltRenderer blit depth MSAA PS", R"(
layout(set = 0, binding = 0) uniform sampler2DMS source;
layout(location = 0) out vec4 color;
void main() { color = vec4(texelFetch(source, SourceTexel(), max(options.z, 0)).r); }
)"},
    {BlitKind::kScaled, "VeltRenderer blit scaled PS", R"(
layout(set = 0, binding = 0) uniform sampler2D source;
layout(location = 0) out vec4 color;
void main() {
  vec4 c = textureLod(source, ScaledPosition() / vec2(textureSize(source, 0)), 0.0);
  color = Swizzle(GuestRange(Swap(c))) * scale.x;
}
)"},
    {BlitKind::kBox, "VeltRenderer blit box PS", R"(
layout(set = 0, binding = 0) uniform sampler2D source;
layout(location = 0) out vec4 color;
void main() {
  vec2 size = vec2(textureSize(source, 0));
  vec2 footprint = vec2(source_origin.zw) / vec2(max(target_origin.zw, ivec2(1)));
  ivec2 taps = max(ivec2(ceil(footprint * 0.5 - 0.001)), ivec2(1));
  vec2 spacing = footprint / vec2(taps);
  vec2 first = ScaledPosition() - 0.5 * footprint + 0.5 * spacing;
  vec4 c = vec4(0.0);
  for (int y = 0; y < taps.y; ++y) {
    for (int x = 0; x < taps.x; ++x) c += textureLod(source, (first + vec2(x, y) * spacing) / size, 0.0);
  }
  color = Swizzle(GuestRange(Swap(c / float(taps.x * taps.y)))) * scale.x;
}
)"},
    {BlitKind::kGamma, "VeltRenderer blit gamma PS", R"(
layout(set = 0, binding = 0) uniform sampler2D source;
layout(set = 0, binding = 2) uniform usampler2D ramp;
layout(location = 0) out vec4 color;
float ApplyRamp(float value, int channel) {
  value = clamp(value, 0.0, 1.0);
  if (gamma.x == 0) {
    uint entry = texelFetch(ramp, ivec2(int(value * 255.0 + 0.5), 0), 0).r;
    return float((entry >> uint(20 - 10 * channel)) & 1023u) / 1023.0;
  }
  uint v = uint(value * 1023.0 + 0.5);
  uint segment = texelFetch(ramp, ivec2(int(v >> 3), 1 + channel), 0).r;
  float level = float(segment & 0xFFFFu) + float(v & 7u) * float(segment >> 16) * 0.125;
  return clamp(level * 1.52737048e-05, 0.0, 1.0);
}
// Through an integer that the compiler can't see through: it would leave the rounding out.
vec2 RoundToHalf(vec2 v) { return unpackHalf2x16(packHalf2x16(v) | uint(gamma.w)); }
void main() {
  vec4 c = Swizzle(texelFetch(source, SourceTexel(), 0));
  vec3 result = vec3(ApplyRamp(c.r, 0), ApplyRamp(c.g, 1), ApplyRamp(c.b, 2));
  if (gamma.y != 0) result = vec3(RoundToHalf(result.rg), RoundToHalf(vec2(result.b, 0.0)).x);
  color = vec4(result, 1.0);
}
)"},
    {BlitKind::kDepthScaled, "VeltRenderer blit depth scaled PS", R"(
layout(set = 0, binding = 0) uniform sampler2D source;
layout(location = 0) out vec4 color;
void main() { color = vec4(texelFetch(source, ScaledTexel(), 0).r); }
)"},
    {BlitKind::kDepthToDepth, "VeltRenderer blit depth to depth PS", R"(
layout(set = 0, binding = 0) uniform sampler2D source;
void main() { gl_FragDepth = texelFetch(source, ScaledTexel(), 0).r; }
)"},
    {BlitKind::kDepthStencilPacked, "VeltRenderer blit depth stencil packed PS", R"(
layout(set = 0, binding = 0) uniform sampler2D source;
layout(set = 0, binding = 2) uniform usampler2D stencil;
layout(location = 0) out vec4 color;
void main() {
  float d = texelFetch(source, SourceTexel(), 0).r;
  uint s = texelFetch(stencil, SourceTexel(), 0).r & 0xFFu;
  // Rounded as a whole: adding a half first would carry 1.0 beyond the 24 bits.
  uint d24 = depth.x != 0 ? Float32To20e4(d) : uint(roundEven(clamp(d, 0.0, 1.0) * 16777215.0));
  color = vec4(float(s), float(d24 & 0xFFu), float((d24 >> 8) & 0xFFu), float(d24 >> 16)) / 255.0;
}
)"},
    {BlitKind::kPackedToDepth, "VeltRenderer blit packed to depth PS", R"(
layout(set = 0, binding = 0) uniform sampler2D source;
void main() {
  // Colour and depth lie in a tile of the EDRAM with its two halves, of 40 guest pixels each, exchanged.
  ivec2 texel = ScaledTexel();
  float x = (float(texel.x) + 0.5) / scale.z;
  float tile = floor(x / 80.0) * 80.0;
  texel.x = int((tile + mod(x - tile + 40.0, 80.0)) * scale.z);
  uvec4 b = uvec4(round(texelFetch(source, texel, 0) * 255.0));
  uint d24 = b.g | b.b << 8 | b.a << 16;
  gl_FragDepth = depth.x != 0 ? Float20e4To32(d24) : float(d24) / 16777215.0;
}
)"},
    {BlitKind::kFillColor, "VeltRenderer fill color PS", R"(
layout(location = 0) out vec4 color;
void main() { color = fill; }
)"},
    {BlitKind::kFillDepthStencil, "VeltRenderer fill depth stencil PS", R"(
void main() { gl_FragDepth = fill.x; }
)"},
};

}  // namespace velt_renderer
