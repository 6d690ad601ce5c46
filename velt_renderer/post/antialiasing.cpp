/*
 * Smooths jagged edges in a finished picture, with SMAA in three passes or FXAA in one. Initialize
 * fixes the mode and builds what doesn't depend on the picture; Apply then makes the final pass
 * for the picture's format and the images for its size when they are needed. Apply copies the
 * picture first and the shaders read only that copy, so the output may be a view of the picture
 * itself. All passes share one constant buffer with the picture's size. A failed setup switches
 * the mode to off, after which Apply does nothing.
 */
#include "velt_renderer/post/antialiasing.h"

#include <string>

#include "rex/logging.h"
#include "velt_renderer/device/glsl.h"
#include "velt_renderer/post/published_shaders.h"
#include "velt_renderer/post/smaa_tables.h"

namespace velt_renderer {
namespace {

using namespace Diligent;

// The order is the one that SMAA expects of its metrics, and Apply fills it the same way: 1920 x
// 1080 gives about (0.00052, 0.00093, 1920, 1080).
constexpr std::string_view kConstants = R"(
layout(set = 0, binding = 0, std140) uniform AAConstants { vec4 rt_metrics; };  // 1 / size, size
)";

// Makes one triangle without a vertex buffer: vertices 0, 1 and 2 land at (-1, -1), (3, -1) and
// (-1, 3), which covers the whole target with no diagonal seam. The texture's v runs against clip
// space y: 1 at y = -1 and 0 at y = 1.
constexpr std::string_view kFullScreen = R"(
layout(location = 0) out vec2 v_texcoord;
void FullScreen() {
  vec2 p = vec2(float((gl_VertexIndex << 1) & 2), float(gl_VertexIndex & 2));
  v_texcoord = vec2(p.x, 1.0 - p.y);
  gl_Position = vec4(p * 2.0 - 1.0, 0.0, 1.0);
}
)";

// The defines have to precede the SMAA text, which is configured by them, and the constants have
// to precede it because its functions use rt_metrics. The caller's main comes last, as it calls
// both SMAA and FullScreen.
std::string SmaaSource(bool vertex, std::string_view text) {
  std::string source =
      "#version 450\n#define SMAA_GLSL_4\n#define SMAA_PRESET_HIGH\n#define SMAA_RT_METRICS rt_metrics\n";
  // Leaves out the other stage's functions; the pixel ones use discard, which a vertex shader
  // can't compile.
  source += vertex ? "#define SMAA_INCLUDE_PS 0\n" : "#define SMAA_INCLUDE_VS 0\n";
  source.append(kConstants).append(published_shaders::Smaa()).append("\n");
  if (vertex) source.append(kFullScreen);
  return source.append(text);
}

constexpr std::string_view kEdgesVertex = R"(
layout(location = 1) out vec4 v_offset[3];
void main() { FullScreen(); SMAAEdgeDetectionVS(v_texcoord, v_offset); }
)";
// SMAA discards pixels without an edge, so they keep what the target held. FindWeights clears it
// for that reason.
constexpr std::string_view kEdgesPixel = R"(
layout(set = 0, binding = 1) uniform sampler2D colorTex;
layout(location = 0) in vec2 v_texcoord;
layout(location = 1) in vec4 v_offset[3];
layout(location = 0) out vec4 out_edges;
void main() { out_edges = vec4(SMAALumaEdgeDetectionPS(v_texcoord, v_offset, colorTex), 0.0, 0.0); }
)";
// The array of three takes locations 1 to 3, so v_pixcoord has to go to 4, here and in the pixel
// shader.
constexpr std::string_view kWeightsVertex = R"(
layout(location = 1) out vec4 v_offset[3];
layout(location = 4) out vec2 v_pixcoord;
void main() { FullScreen(); SMAABlendingWeightCalculationVS(v_texcoord, v_pixcoord, v_offset); }
)";
// The zero vector is SMAA's subsample indices, which matter only for its temporal and multisampled
// variants.
constexpr std::string_view kWeightsPixel = R"(
layout(set = 0, binding = 1) uniform sampler2D edgesTex;
layout(set = 0, binding = 2) uniform sampler2D areaTex;
layout(set = 0, binding = 3) uniform sampler2D searchTex;
layout(location = 0) in vec2 v_texcoord;
layout(location = 1) in vec4 v_offset[3];
layout(location = 4) in vec2 v_pixcoord;
layout(location = 0) out vec4 out_weights;
void main() {
  out_weights = SMAABlendingWeightCalculationPS(v_texcoord, v_pixcoord, v_offset, edgesTex, areaTex, searchTex, vec4(0.0));
}
)";
constexpr std::string_view kBlendingVertex = R"(
layout(location = 1) out vec4 v_offset;
void main() { FullScreen(); SMAANeighborhoodBlendingVS(v_texcoord, v_offset); }
)";
constexpr std::string_view kBlendingPixel = R"(
layout(set = 0, binding = 1) uniform sampler2D colorTex;
layout(set = 0, binding = 2) uniform sampler2D blendTex;
layout(location = 0) in vec2 v_texcoord;
layout(location = 1) in vec4 v_offset;
layout(location = 0) out vec4 out_color;
void main() { out_color = SMAANeighborhoodBlendingPS(v_texcoord, v_offset, colorTex, blendTex); }
)";

// Returns the pixel unchanged where contrast is low: with a brightest luma of 1 the limit is
// 0.166, with 0.4 it is the minimum, 0.0833. Otherwise it blurs along the edge. For dark left and
// bright right corners (0 and 1), dir is (0, -2), divided by 0.0625 and clamped to 8 texels,
// straight along the edge. The wide blend b reaches 4 texels to each side; if its luma leaves the
// range of the neighbourhood, it has crossed into something else and the narrow blend a is taken.
// Alpha stays the centre's.
constexpr std::string_view kFxaaPixel = R"(
layout(set = 0, binding = 1) uniform sampler2D colorTex;
layout(location = 0) in vec2 v_texcoord;
layout(location = 0) out vec4 out_color;

const vec3 kLumaWeights = vec3(0.299, 0.587, 0.114);
const float kEdgeThresholdMin = 0.0833;
const float kEdgeThreshold = 0.166;
const float kDirReduceMul = 0.125;
const float kDirReduceMin = 1.0 / 128.0;
const float kSpanMax = 8.0;

vec3 Color(vec2 uv) { return textureLod(colorTex, uv, 0.0).rgb; }
float Luma(vec3 c) { return dot(c, kLumaWeights); }

void main() {
  vec2 texel = rt_metrics.xy;
  vec4 center = textureLod(colorTex, v_texcoord, 0.0);
  out_color = center;
  float m = Luma(center.rgb);
  float nw = Luma(Color(v_texcoord + vec2(-texel.x, -texel.y)));
  float ne = Luma(Color(v_texcoord + vec2(texel.x, -texel.y)));
  float sw = Luma(Color(v_texcoord + vec2(-texel.x, texel.y)));
  float se = Luma(Color(v_texcoord + vec2(texel.x, texel.y)));
  float darkest = min(m, min(min(nw, ne), min(sw, se)));
  float brightest = max(m, max(max(nw, ne), max(sw, se)));
  if (brightest - darkest < max(kEdgeThresholdMin, brightest * kEdgeThreshold)) return;

  vec2 dir = vec2(-((nw + ne) - (sw + se)), (nw + sw) - (ne + se));
  float reduce = max((nw + ne + sw + se) * 0.25 * kDirReduceMul, kDirReduceMin);
  dir = clamp(dir / (min(abs(dir.x), abs(dir.y)) + reduce), -kSpanMax, kSpanMax) * texel;
  vec3 a = 0.5 * (Color(v_texcoord + dir * (1.0 / 3.0 - 0.5)) + Color(v_texcoord + dir * (2.0 / 3.0 - 0.5)));
  vec3 b = a * 0.5 + 0.25 * (Color(v_texcoord - dir * 0.5) + Color(v_texcoord + dir * 0.5));
  float luma = Luma(b);
  out_color.rgb = luma < darkest || luma > brightest ? a : b;
}
)";

std::string FxaaSource(bool vertex) {
  std::string source = std::string("#version 450\n").append(kConstants);
  return vertex ? source.append(kFullScreen).append("void main() { FullScreen(); }\n") : source.append(kFxaaPixel);
}

}  // namespace

// The match is exact, so "FXAA" in capitals also ends up as SMAA, with a warning.
Antialiasing::Mode Antialiasing::ParseMode(std::string_view text) {
  if (text == "off") return Mode::kOff;
  if (text == "fxaa") return Mode::kFxaa;
  if (text != "smaa") rex::log::Warn("[velt_renderer] antialiasing \"{}\" unknown: SMAA", text);
  return Mode::kSmaa;
}

const char* Antialiasing::ModeName(Mode mode) {
  return mode == Mode::kFxaa ? "FXAA" : mode == Mode::kSmaa ? "SMAA" : "off";
}

// For FXAA only the constants are made here, since its single pass depends on the picture's
// format. The constants must exist before CreateSmaaPasses, which hands their buffer to the
// passes.
bool Antialiasing::Initialize(IRenderDevice* device, Mode mode) {
  device_ = device;
  mode_ = mode;
  if (mode == Mode::kOff) return true;
  if (constants_.Create(device, "VeltRenderer antialiasing constants", 4 * sizeof(float)) &&
      (mode != Mode::kSmaa || CreateSmaaPasses())) {
    rex::log::Info("[velt_renderer] antialiasing: {}", ModeName(mode));
    return true;
  }
  rex::log::Error("[velt_renderer] antialiasing ({}) could not be set up: the image is not antialiased",
                  ModeName(mode));
  // Keeps Apply from using passes that are only partly set up.
  mode_ = Mode::kOff;
  return false;
}

bool Antialiasing::CreateSmaaPasses() {
  const RefPtr<ITexture> area = CreateSmaaAreaTexture(device_), search = CreateSmaaSearchTexture(device_);
  if (!area || !search) return false;
  constexpr PassTexture kEdgesTextures[] = {{"colorTex"}};
  // The search texture is a table of codes, and filtering would mix neighbouring entries into
  // wrong ones.
  constexpr PassTexture kWeightsTextures[] = {{"edgesTex"}, {"areaTex"}, {"searchTex", FILTER_TYPE_POINT}};
  const bool created = edges_pass_.Create(device_, {"VeltRenderer SMAA edges", SmaaSource(true, kEdgesVertex),
                                                    SmaaSource(false, kEdgesPixel), kEdgesTextures,
                                                    TEX_FORMAT_RG8_UNORM, "AAConstants", constants_.buffer()}) &&
                       weights_pass_.Create(device_, {"VeltRenderer SMAA weights", SmaaSource(true, kWeightsVertex),
                                                      SmaaSource(false, kWeightsPixel), kWeightsTextures,
                                                      TEX_FORMAT_RGBA8_UNORM, "AAConstants", constants_.buffer()});
  if (!created) return false;
  // The two tables stay the same for every picture, so they are bound once here, while edgesTex is
  // set at each run.
  weights_pass_.SetTexture("areaTex", area->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
  weights_pass_.SetTexture("searchTex", search->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
  return true;
}

// Keeps one pass per target format, since a pipeline is tied to the format that it draws to.
FullScreenPass* Antialiasing::FinalPass(TEXTURE_FORMAT format) {
  const auto [entry, is_new] = final_passes_.try_emplace(format);
  if (is_new) {
    constexpr PassTexture kTextures[] = {{"colorTex"}, {"blendTex"}};
    const bool smaa = mode_ == Mode::kSmaa;
    // The texture list has to match the shader: FXAA declares no blendTex, so it gets only the
    // first entry. The result isn't tested here but below, through the pass itself.
    entry->second.Create(device_,
                         {smaa ? "VeltRenderer SMAA blending" : "VeltRenderer FXAA",
                          smaa ? SmaaSource(true, kBlendingVertex) : FxaaSource(true),
                          smaa ? SmaaSource(false, kBlendingPixel) : FxaaSource(false),
                          std::span(kTextures).first(smaa ? 2 : 1), format, "AAConstants", constants_.buffer()});
  }
  // A pass that failed keeps its entry, so later calls return null without trying to build it
  // again.
  return entry->second ? &entry->second : nullptr;
}

bool Antialiasing::PrepareImages(const TextureDesc& picture) {
  constexpr BIND_FLAGS kTarget = BIND_RENDER_TARGET | BIND_SHADER_RESOURCE;
  const uint32_t width = picture.Width, height = picture.Height;
  // Takes the picture's own format because CopyTexture converts nothing. It is filled by copying
  // alone and needs no render target flag.
  if (!input_.Get(device_, "VeltRenderer antialiasing input", width, height, picture.Format, BIND_SHADER_RESOURCE)) {
    return false;
  }
  return mode_ != Mode::kSmaa ||
         (edges_.Get(device_, "VeltRenderer SMAA edges", width, height, TEX_FORMAT_RG8_UNORM, kTarget) &&
          weights_.Get(device_, "VeltRenderer SMAA weights", width, height, TEX_FORMAT_RGBA8_UNORM, kTarget));
}

// The order matters: the weights are computed from the edges just drawn.
void Antialiasing::FindWeights(IDeviceContext* context, const BlitRect& whole) {
  const auto run = [&](FullScreenPass& pass, const char* name, ITexture* from, ITexture* to) {
    constexpr float kZero[4] = {};
    ITextureView* target = to->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET);
    pass.SetTexture(name, from->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
    context->SetRenderTargets(1, &target, nullptr, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    // Zero means no edge in the first image and no blending in the second, which is what discarded
    // pixels have to hold. Leftovers of the previous picture would otherwise show up as false
    // edges.
    context->ClearRenderTarget(target, kZero, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    pass.Draw(context, target, whole);
  };
  run(edges_pass_, "colorTex", input_.texture(), edges_.texture());
  run(weights_pass_, "edgesTex", edges_.texture(), weights_.texture());
}

void Antialiasing::Apply(IDeviceContext* context, ITexture* picture, ITextureView* output) {
  if (!picture || !output || mode_ == Mode::kOff) return;
  const TextureDesc& desc = picture->GetDesc();
  // Everything that can fail comes before the first copy or draw, so a failure leaves the picture
  // as it was.
  FullScreenPass* final_pass = FinalPass(desc.Format);
  if (!final_pass || !PrepareImages(desc)) return;
  const float metrics[4] = {1.0f / float(desc.Width), 1.0f / float(desc.Height), float(desc.Width), float(desc.Height)};
  if (!constants_.Write(context, metrics, sizeof metrics)) return;

  // The picture may still be bound as a render target, and it has to be released before it can
  // become the source of a copy.
  context->SetRenderTargets(0, nullptr, nullptr, RESOURCE_STATE_TRANSITION_MODE_NONE);
  context->CopyTexture(picture, 0, 0, input_.texture(), 0, 0, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  const BlitRect whole{0, 0, desc.Width, desc.Height};
  if (mode_ == Mode::kSmaa) {
    FindWeights(context, whole);
    final_pass->SetTexture("blendTex", weights_.texture()->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
  }
  final_pass->SetTexture("colorTex", input_.texture()->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
  final_pass->Draw(context, output, whole);
  // Unbinds the output, so that whoever comes next can read it as a texture.
  context->SetRenderTargets(0, nullptr, nullptr, RESOURCE_STATE_TRANSITION_MODE_NONE);
  ++applications_;
}

}  // namespace velt_renderer
