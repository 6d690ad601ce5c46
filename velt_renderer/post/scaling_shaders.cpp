/*
 * Builds the GLSL text of the scaling passes out of string pieces and gives it back as source;
 * nothing is compiled here. ScalingPassSource chooses by pass: the two FSR passes put a wrapper,
 * callbacks and a main function around the published code, CAS is written out as a pixel shader,
 * and the two NIS passes share a compute wrapper into which NisSource writes the block size and
 * thread count. The pieces are joined in the order in which they use each other's names, so they
 * can't be swapped. The bindings and constant blocks in the text must match what the caller fills
 * in. No state is kept between calls.
 */
#include "velt_renderer/post/scaling_shaders.h"

#include <fmt/format.h>

#include "velt_renderer/post/published_shaders.h"

namespace velt_renderer {
namespace {

// The source lies at the top left of its texture, which may be larger.
constexpr std::string_view kPixelWrapper = R"(
layout(set = 0, binding = 0, std140) uniform ScalingConstants {
  ivec4 origin;  // xy: of the output rectangle
  vec4 size;     // xy: of the source, zw: of the output rectangle
  vec4 param;    // x: sharpness
};
layout(set = 0, binding = 1) uniform sampler2D source;
layout(location = 0) out vec4 out_color;
ivec2 OutputPixel() { return ivec2(gl_FragCoord.xy) - origin.xy; }
vec4 LoadClamped(ivec2 p) { return texelFetch(source, clamp(p, ivec2(0), ivec2(size.xy) - 1), 0); }
)";

// Goes before the published code, which compiles its EASU function when FSR_EASU_F is defined and
// then calls these three by name. Each gathers one channel of four texels at once; p is already a
// coordinate from 0 to 1 across the whole texture, so it goes to the sampler unchanged.
constexpr std::string_view kEasuBefore = R"(
#define FSR_EASU_F 1
AF4 FsrEasuRF(AF2 p) { return textureGather(source, p, 0); }
AF4 FsrEasuGF(AF2 p) { return textureGather(source, p, 1); }
AF4 FsrEasuBF(AF2 p) { return textureGather(source, p, 2); }
)";
// The constants need both the picture's size and the texture's, as the first gives the scale and
// the second turns texels into coordinates. A 1280x720 picture in a 1920x1080 texture, drawn at
// 2560x1440, moves half a texel per output pixel, while coordinates are divided by 1920 and 1080.
// Alpha is written as 1.
constexpr std::string_view kEasuMain = R"(
void main() {
  AU4 con0, con1, con2, con3;
  vec2 texture_size = vec2(textureSize(source, 0));
  FsrEasuCon(con0, con1, con2, con3, size.x, size.y, texture_size.x, texture_size.y, size.z, size.w);
  AF3 color;
  FsrEasuF(color, AU2(OutputPixel()), con0, con1, con2, con3);
  out_color = vec4(color, 1.0);
}
)";
// RCAS reads by whole texels, so a neighbour beyond the picture's edge is clamped to the border
// texel instead of being read from the unused rest of the texture. The input hook is required by
// the published code and is empty because the colours are taken as they are.
constexpr std::string_view kRcasBefore = R"(
#define FSR_RCAS_F 1
AF4 FsrRcasLoadF(ASU2 p) { return LoadClamped(p); }
void FsrRcasInputF(inout AF1 r, inout AF1 g, inout AF1 b) {}
)";
// The output pixel serves directly as the source texel, so this pass doesn't scale: source and
// rectangle must have the same size. param.x counts stops, each halving the strength: 0 gives 1, 1
// gives 0.5, 2 gives 0.25.
constexpr std::string_view kRcasMain = R"(
void main() {
  AU4 con;
  FsrRcasCon(con, param.x);
  AF1 r, g, b;
  FsrRcasF(r, g, b, AU2(OutputPixel()), con);
  out_color = vec4(r, g, b, 1.0);
}
)";

// Contrast adaptive sharpening. An output pixel lies between the texels f, g, j and k: each of them is sharpened by its
// neighbours as far as their contrast allows, and they are blended by distance, less across edges. Without scaling the
// pixel is f alone.
//   . b c .
//   e f g h
//   i j k l
//   . n o .
constexpr std::string_view kCasMain = R"(
vec3 Load(ivec2 p) { return LoadClamped(p).rgb; }
struct Limits { vec3 least; vec3 most; };
Limits FindLimits(vec3 middle, vec3 above, vec3 left, vec3 right, vec3 below) {
  return Limits(min(min(min(above, left), min(middle, right)), below), max(max(max(above, left), max(middle, right)), below));
}
// Of a neighbour, in the sharpened sum.
vec3 Weight(Limits limits) {
  vec3 room = clamp(min(limits.least, 1.0 - limits.most) / max(limits.most, vec3(1e-6)), 0.0, 1.0);
  return sqrt(room) * (-1.0 / mix(8.0, 5.0, clamp(param.x, 0.0, 1.0)));
}
void main() {
  bool scales = size.xy != size.zw;
  vec2 position = (vec2(OutputPixel()) + 0.5) * size.xy / size.zw - 0.5;
  ivec2 p = scales ? ivec2(floor(position)) : OutputPixel();
  vec3 b = Load(p + ivec2(0, -1)), e = Load(p + ivec2(-1, 0)), f = Load(p), g = Load(p + ivec2(1, 0));
  vec3 j = Load(p + ivec2(0, 1));
  Limits at_f = FindLimits(f, b, e, g, j);
  vec3 wf = Weight(at_f);
  if (!scales) {
    out_color = vec4(clamp((f + wf * (b + e + g + j)) / (1.0 + 4.0 * wf), 0.0, 1.0), 1.0);
    return;
  }
  vec3 c = Load(p + ivec2(1, -1)), h = Load(p + ivec2(2, 0)), i = Load(p + ivec2(-1, 1)), k = Load(p + ivec2(1, 1));
  vec3 l = Load(p + ivec2(2, 1)), n = Load(p + ivec2(0, 2)), o = Load(p + ivec2(1, 2));
  Limits at_g = FindLimits(g, c, f, h, k), at_j = FindLimits(j, f, i, k, n), at_k = FindLimits(k, g, j, l, o);
  vec3 wg = Weight(at_g), wj = Weight(at_j), wk = Weight(at_k);

  const float kThinEdge = 1.0 / 32.0;
  vec2 t = position - vec2(p);
  vec3 sf = (1.0 - t.x) * (1.0 - t.y) / (kThinEdge + at_f.most - at_f.least);
  vec3 sg = t.x * (1.0 - t.y) / (kThinEdge + at_g.most - at_g.least);
  vec3 sj = (1.0 - t.x) * t.y / (kThinEdge + at_j.most - at_j.least);
  vec3 sk = t.x * t.y / (kThinEdge + at_k.most - at_k.least);
  vec3 qf = sf + wg * sg + wj * sj, qg = sg + wf * sf + wk * sk, qj = sj + wf * sf + wk * sk, qk = sk + wg * sg + wj * sj;
  vec3 sum = f * qf + g * qg + j * qj + k * qk + (b + e) * wf * sf + (c + h) * wg * sg + (i + n) * wj * sj +
             (l + o) * wk * sk;
  vec3 weights = qf + qg + qj + qk + 2.0 * (wf * sf + wg * sg + wj * sj + wk * sk);
  out_color = vec4(clamp(sum / weights, 0.0, 1.0), 1.0);
}
)";

// Shared by both compute shaders; the piece appended after it supplies Compute. The block is made
// of four-byte scalars, so the order of its members is the layout that the constants must be
// written in. EdgeWeights gives weights that add up to 1 at an edge and 0 elsewhere: a straight
// strength of 0.3 beside a diagonal one of 0.1 gives 0.75 and 0.25. Guard falls towards 0 as the
// contrast on the two sides differs more, and Sharpened limits the change in proportion to the
// luma.
constexpr std::string_view kNisWrapper = R"(
layout(set = 0, binding = 0, std140) uniform const_buffer {
  float kDetectRatio, kDetectThres, kMinContrastRatio, kRatioNorm;
  float kContrastBoost, kEps, kSharpStartY, kSharpScaleY;
  float kSharpStrengthMin, kSharpStrengthScale, kSharpLimitMin, kSharpLimitScale;
  float kScaleX, kScaleY, kDstNormX, kDstNormY, kSrcNormX, kSrcNormY;
  uint kInputViewportOriginX, kInputViewportOriginY, kInputViewportWidth, kInputViewportHeight;
  uint kOutputViewportOriginX, kOutputViewportOriginY, kOutputViewportWidth, kOutputViewportHeight;
};
layout(set = 0, binding = 1) uniform sampler2D in_texture;
layout(set = 0, binding = 2, rgba16f) uniform writeonly image2D out_texture;

float LumaOf(vec3 c) { return dot(c, vec3(0.2126, 0.7152, 0.0722)); }
float L(ivec2 p) { return LumaOf(texelFetch(in_texture, clamp(p, ivec2(0), textureSize(in_texture, 0) - 1), 0).rgb); }

// How much of an edge runs through a texel vertically, horizontally, and along either diagonal.
vec4 EdgeWeights(ivec2 p) {
  float a = L(p + ivec2(-1, -1)), b = L(p + ivec2(0, -1)), c = L(p + ivec2(1, -1)), d = L(p + ivec2(-1, 0));
  float f = L(p + ivec2(1, 0)), g = L(p + ivec2(-1, 1)), h = L(p + ivec2(0, 1)), i = L(p + ivec2(1, 1));
  float vertical = abs(a + b + c - g - h - i), horizontal = abs(a + d + g - c - f - i);
  float falling = abs(d + a + b - h - i - f), rising = abs(d + g + h - b - c - f);
  float straight = max(vertical, horizontal), diagonal = max(falling, rising);
  // A little more than the limit, so that the last bit decides nothing.
  const float kTie = 0.00001;
  bool is_straight = straight > min(vertical, horizontal) * kDetectRatio + kTie && straight > kDetectThres + kTie &&
                     straight > min(falling, rising) + kTie;
  bool is_diagonal = diagonal > min(falling, rising) * kDetectRatio + kTie && diagonal > kDetectThres + kTie &&
                     diagonal > min(vertical, horizontal) + kTie;
  vec4 weights = vec4(0.0);
  float share = is_straight && is_diagonal ? straight / (straight + diagonal) : float(is_straight);
  if (is_straight) weights[vertical == straight ? 0 : 1] = share;
  if (is_diagonal) weights[falling == diagonal ? 2 : 3] = 1.0 - share;
  return weights;
}

// Less where sharpening would ring.
float Guard(float q0, float q1, float q2, float q3, float q4) {
  float before = max(q0, max(q1, q2)) - min(q0, min(q1, q2)), behind = max(q2, max(q3, q4)) - min(q2, min(q3, q4));
  float ratio = max(before, behind) / (min(before, behind) + kEps);
  return kContrastBoost * (1.0 - clamp((ratio - kMinContrastRatio) * kRatioNorm, 0.0, 1.0));
}
float Sharpened(float luma, float difference) {
  float dark = 1.0 - clamp((luma - kSharpStartY) * kSharpScaleY, 0.0, 1.0);
  float limit = luma * (kSharpLimitMin + dark * kSharpLimitScale);
  return min(limit, max(-limit, difference * (kSharpStrengthMin + dark * kSharpStrengthScale)));
}
)";

// Each table row is a phase of 1/64 texel, its six weights spread over two texels. At a scale of
// 0.5, output pixel 3 lies at 3.5 * 0.5 - 0.5 = 1.25: texel 1, phase 16. A plain 6x6 filter gets
// whatever share the edge weights leave, and lines along the edge directions get the rest. Past
// phase 32 the guard moves one tap on, to stay centred on the nearer texel. Just the luma is
// filtered this way: the colour is sampled bilinearly and shifted by the difference, the same for
// red, green and blue.
constexpr std::string_view kNisScaler = R"(
layout(set = 0, binding = 3) uniform sampler2D coef_scaler;
layout(set = 0, binding = 4) uniform sampler2D coef_usm;

struct Taps { float t[6]; };
Taps LoadTaps(sampler2D table, int phase) {
  vec4 first = texelFetch(table, ivec2(0, phase), 0);
  vec2 last = texelFetch(table, ivec2(1, phase), 0).xy;
  return Taps(float[6](first.x, first.y, first.z, first.w, last.x, last.y));
}
float Apply(Taps weights, Taps taps) {
  float sum = 0.0;
  for (int i = 0; i < 6; ++i) sum += weights.t[i] * taps.t[i];
  return sum;
}
float FilterLine(Taps taps, int phase) {
  float luma = Apply(LoadTaps(coef_scaler, phase), taps);
  float difference = Apply(LoadTaps(coef_usm, phase), taps);
  int first = phase <= 32 ? 0 : 1;
  float guard = Guard(taps.t[first], taps.t[first + 1], taps.t[first + 2], taps.t[first + 3], taps.t[first + 4]);
  return luma + guard * Sharpened(luma, difference);
}
// Six of seven samples along a diagonal; z says where among them the pixel lies.
float FilterDiagonal(float samples[7], float z) {
  int first = z >= 1.0 ? 1 : 0;
  Taps taps;
  for (int i = 0; i < 6; ++i) taps.t[i] = samples[first + i];
  return FilterLine(taps, int(floor(64.0 * (z - float(first)))));
}

void Compute(ivec2 pixel) {
  vec2 s = (vec2(pixel) + 0.5) * vec2(kScaleX, kScaleY) - 0.5;
  ivec2 p = ivec2(floor(s));
  float u = s.x - float(p.x), v = s.y - float(p.y);
  int m = int(floor(64.0 * u)), n = int(floor(64.0 * v));

  Taps across = LoadTaps(coef_scaler, m), down = LoadTaps(coef_scaler, n);
  float plain = 0.0;
  for (int j = 0; j < 6; ++j) {
    Taps row;
    for (int i = 0; i < 6; ++i) row.t[i] = L(p + ivec2(i - 2, j - 2));
    plain += down.t[j] * Apply(across, row);
  }
  vec4 weights = mix(mix(EdgeWeights(p), EdgeWeights(p + ivec2(1, 0)), u),
                     mix(EdgeWeights(p + ivec2(0, 1)), EdgeWeights(p + ivec2(1, 1)), u), v);
  float luma = plain * (1.0 - weights.x - weights.y - weights.z - weights.w);
  if (weights.x > 0.0) {
    Taps taps;
    for (int i = 0; i < 6; ++i) taps.t[i] = mix(L(p + ivec2(0, i - 2)), L(p + ivec2(1, i - 2)), u);
    luma += weights.x * FilterLine(taps, n);
  }
  if (weights.y > 0.0) {
    Taps taps;
    for (int i = 0; i < 6; ++i) taps.t[i] = mix(L(p + ivec2(i - 2, 0)), L(p + ivec2(i - 2, 1)), v);
    luma += weights.y * FilterLine(taps, m);
  }
  if (weights.z > 0.0) {  // from the upper left
    float e = (u - v) * 0.5, samples[7];
    for (int i = 0; i < 4; ++i) {
      int c = i - 1;
      ivec2 beside = e >= 0.0 ? ivec2(c + 1, c - 1) : ivec2(c - 1, c + 1);
      samples[2 * i] = mix(L(p + ivec2(c, c)), L(p + beside), abs(e));
      if (i > 0) samples[2 * i - 1] = mix(L(p + ivec2(c - 1, c)), L(p + ivec2(c, c - 1)), e + 0.5);
    }
    luma += weights.z * FilterDiagonal(samples, u + v);
  }
  if (weights.w > 0.0) {  // from the lower left
    float e = (u + v) * 0.5 - 0.5, samples[7];
    for (int i = 0; i < 4; ++i) {
      int c = i - 1;
      ivec2 beside = e >= 0.0 ? ivec2(c + 1, 2 - c) : ivec2(c - 1, -c);
      samples[2 * i] = mix(L(p + ivec2(c, 1 - c)), L(p + beside), abs(e));
      if (i < 3) samples[2 * i + 1] = mix(L(p + ivec2(c, -c)), L(p + ivec2(c + 1, 1 - c)), e + 0.5);
    }
    luma += weights.w * FilterDiagonal(samples, 1.0 + (u - v));
  }
  vec4 color = textureLod(in_texture, (s + 0.5) * vec2(kSrcNormX, kSrcNormY), 0.0);
  color.rgb += luma - LumaOf(color.rgb);
  imageStore(out_texture, pixel, color);
}
)";

constexpr std::string_view kNisSharpen = R"(
float Term(float luma, float q0, float q1, float q2, float q3, float q4) {
  return Guard(q0, q1, q2, q3, q4) * Sharpened(luma, 1.2002 * q2 - 0.6001 * q1 - 0.6001 * q3);
}
void Compute(ivec2 p) {
  float y = L(p), up = L(p + ivec2(0, -1)), down = L(p + ivec2(0, 1)), left = L(p + ivec2(-1, 0));
  float right = L(p + ivec2(1, 0));
  vec4 terms = vec4(Term(y, L(p + ivec2(0, -2)), up, y, down, L(p + ivec2(0, 2))),
                    Term(y, L(p + ivec2(-2, 0)), left, y, right, L(p + ivec2(2, 0))),
                    Term(y, L(p + ivec2(-1, -1)), 0.5 * (left + up), y, 0.5 * (down + right), L(p + ivec2(1, 1))),
                    Term(y, L(p + ivec2(-1, 1)), 0.5 * (down + left), y, 0.5 * (right + up), L(p + ivec2(1, -1))));
  vec4 color = texelFetch(in_texture, p, 0);
  color.rgb += dot(EdgeWeights(p), terms);
  imageStore(out_texture, p, color);
}
)";

// Writes the thread count and block size into the text as numbers, so a different count needs a
// newly compiled shader.
std::string NisSource(ScalingPass pass, uint32_t threads) {
  // The caller must size its dispatch by this same height, or blocks would overlap or leave gaps.
  const uint32_t height = NisBlockHeight(pass);
  std::string source = "#version 450\n";
  // The wrapper comes first because both versions of Compute call its L, Guard, Sharpened and
  // EdgeWeights.
  source.append(kNisWrapper).append(pass == ScalingPass::kNisScaler ? kNisScaler : kNisSharpen);
  // Each thread starts at its own index and steps by the thread count, so the threads share a
  // block without overlap. With 128 threads and 32x24 = 768 pixels each does six; thread 5 takes
  // 5, 133 and so on, 133 being x 5, y 4. Blocks at the right and bottom may reach past the
  // output, hence the test before Compute. Doubled braces are single ones in the shader.
  return source + fmt::format(R"(
layout(local_size_x = {}) in;
void main() {{
  ivec2 origin = ivec2(gl_WorkGroupID.xy) * ivec2({}, {});
  ivec2 size = ivec2(kOutputViewportWidth, kOutputViewportHeight);
  for (uint i = gl_LocalInvocationIndex; i < {}u; i += {}u) {{
    ivec2 pixel = origin + ivec2(i % {}u, i / {}u);
    if (pixel.x < size.x && pixel.y < size.y) Compute(pixel);
  }}
}}
)",
                              threads, kNisBlockWidth, height, kNisBlockWidth * height, threads, kNisBlockWidth,
                              kNisBlockWidth);
}

// Joins a whole pixel shader around the published FSR code; before and main must belong to the
// same pass.
std::string FidelityFxSource(std::string_view before, std::string_view main) {
  // The version must be the first line, and the two defines must precede the published code, which
  // chooses its language by them.
  std::string source = "#version 450\n#define A_GPU 1\n#define A_GLSL 1\n";
  // FfxA declares the AF and AU types that the callbacks use, the wrapper declares the source
  // texture and LoadClamped, and the callbacks and their switch must be there before FfxFsr1 is
  // read.
  source.append(published_shaders::FfxA()).append(kPixelWrapper).append(before);
  return source.append(published_shaders::FfxFsr1()).append(main);
}

}  // namespace

// The names stand in the order of the enumerators' values. A pass added to ScalingPass needs its
// name at the same place, as the index isn't checked.
const char* ScalingPassName(ScalingPass pass) {
  static constexpr const char* kNames[] = {"VeltRenderer FSR 1 EASU", "VeltRenderer FSR 1 RCAS", "VeltRenderer CAS",
                                           "VeltRenderer NIS scaler", "VeltRenderer NIS sharpen"};
  return kNames[size_t(pass)];
}

// nis_threads matters to the two NIS passes alone; the others ignore it.
std::string ScalingPassSource(ScalingPass pass, uint32_t nis_threads) {
  switch (pass) {
    case ScalingPass::kEasu:
      return FidelityFxSource(kEasuBefore, kEasuMain);
    case ScalingPass::kRcas:
      return FidelityFxSource(kRcasBefore, kRcasMain);
    case ScalingPass::kCas:
      return std::string("#version 450\n").append(kPixelWrapper).append(kCasMain);
    // Both go on to the shared return, where NisSource tells them apart.
    case ScalingPass::kNisScaler:
    case ScalingPass::kNisSharpen:
      break;
  }
  return NisSource(pass, nis_threads);
}

}  // namespace velt_renderer
