/*
 * Antialiases a frame over time, and enlarges it, with DLSS or FSR. Initialize chooses the render
 * size and the number of jitter phases; NextJitter then numbers each frame and Apply draws motion
 * vectors from depth, runs the upscaler and copies its picture to the output. Whether history can
 * be used hangs on frame_ and last_applied_, which must be one apart. SetDlssModel has to come
 * before Initialize for its log setting to count. A DLSS evaluation may be left pending and run
 * later by FlushLateEvaluation. After a failure the object stays off.
 */
#include "velt_renderer/post/upscaler.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>

#include "files/texts.h"
#include "rex/logging.h"
#include "velt_renderer/device/glsl.h"

namespace velt_renderer {

using namespace Diligent;

namespace {

// Quality 0 renders at the output's own size; the higher ones render smaller pictures.
constexpr uint32_t kQualities = 5;
struct ModeRow {
  const char* value;  // of the flag
  const char* name;
};
// Indexed by Kind and then by quality, so the rows must follow the values of both.
constexpr ModeRow kModes[2][kQualities] = {
    {{"dlaa", "DLAA"},
     {"dlss_quality", "DLSS Quality"},
     {"dlss_balanced", "DLSS Balanced"},
     {"dlss_performance", "DLSS Performance"},
     {"dlss_ultra_performance", "DLSS Ultra Performance"}},
    {{"fsr_native", "FSR 3.1 Native AA"},
     {"fsr_quality", "FSR 3.1 Quality"},
     {"fsr_balanced", "FSR 3.1 Balanced"},
     {"fsr_performance", "FSR 3.1 Performance"},
     {"fsr_ultra_performance", "FSR 3.1 Ultra Performance"}},
};
constexpr const char* kQualityNames[kQualities] = {"native AA", "quality", "balanced", "performance",
                                                   "ultra performance"};

// Must be the same as the name of the uniform block in kHeader, as the passes bind their buffer by
// it.
constexpr char kMotionConstants[] = "MotionConstants";
// Depth maps the stored value to 0 at the near plane and 1 at the far one, whichever way it is
// stored. With near at 1 and far at 0, a stored 0.25 becomes (0.25 - 1) / (0 - 1) = 0.75.
constexpr std::string_view kHeader = R"(#version 450
layout(set = 0, binding = 0, std140) uniform MotionConstants {
  mat4 reprojection;  // from this frame's clip space to the last one's
  vec4 size;          // and 1 / size
  vec4 jitter;
  vec4 depth_range;   // as stored, of the near and the far plane
};
layout(set = 0, binding = 1) uniform sampler2D depthTex;
float Depth(ivec2 pixel) {
  return (texelFetch(depthTex, pixel, 0).x - depth_range.x) / (depth_range.y - depth_range.x);
}
)";
// Takes the jitter out of the pixel's position, carries it into the last frame and writes the way
// there in pixels. An x that was 0.01 further right gives 19.2 at a width of 1920. With the
// identity matrix the result is 0, so jitter alone never counts as motion. Y is flipped because
// clip space points up and texture rows go down.
constexpr std::string_view kMotionShader = R"(
layout(location = 0) out vec2 out_motion;
void main() {
  ivec2 pixel = ivec2(gl_FragCoord.xy);
  vec2 uv = (vec2(pixel) + 0.5 - jitter.xy) * size.zw;
  vec4 last = reprojection * vec4(2.0 * uv.x - 1.0, 1.0 - 2.0 * uv.y, Depth(pixel), 1.0);
  vec2 last_uv = vec2(last.x / last.w * 0.5 + 0.5, 0.5 - last.y / last.w * 0.5);
  out_motion = (last_uv - uv) * size.xy;
}
)";
// Copies depth into a plain float target, already turned to 0 near and 1 far.
constexpr std::string_view kDepthShader = R"(
layout(location = 0) out float out_depth;
void main() { out_depth = Depth(ivec2(gl_FragCoord.xy)); }
)";

// Mirrors the std140 block in kHeader member by member; change both together.
struct MotionConstants {
  float reprojection[16];  // column by column
  float size[4];
  float jitter[4];
  float depth_range[4];
};
// 64 bytes of matrix and three vectors of 16.
static_assert(sizeof(MotionConstants) == 112);

// The digits of the index behind the point, in their reverse order.
float Halton(uint32_t index, uint32_t base) {
  // Index 6 in base 2 is 110: read backwards behind the point that is 0/2 + 1/4 + 1/8 = 0.375.
  // Index 0 gives 0, and results stay below 1.
  float result = 0, digit = 1;
  for (; index != 0; index /= base) {
    digit /= static_cast<float>(base);
    result += digit * static_cast<float>(index % base);
  }
  return result;
}

constexpr Matrix4 kIdentity = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

const char* FormatName(TEXTURE_FORMAT format) { return GetTextureFormatAttribs(format).Name; }

// The format is passed apart from the size because the motion vectors take the colour's size but
// not its format. An image that has no texture yet doesn't fit.
bool Fits(const PassImage& image, const TextureDesc& other, TEXTURE_FORMAT format) {
  if (!image.texture()) return false;
  const TextureDesc& desc = image.texture()->GetDesc();
  return desc.Width == other.Width && desc.Height == other.Height && desc.Format == format;
}

// The image must have its texture by now; this and TargetView don't check.
ITextureView* ShaderView(const PassImage& image) {
  return image.texture()->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
}
ITextureView* TargetView(const PassImage& image) { return image.texture()->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET); }

}  // namespace

// The comparison is by content and exact, so a different case or an unknown word gives nothing.
std::optional<Upscaler::Mode> Upscaler::ParseMode(std::string_view text) {
  for (const Kind kind : {Kind::kDlss, Kind::kFsr}) {
    for (uint32_t quality = 0; quality < kQualities; ++quality) {
      if (kModes[static_cast<size_t>(kind)][quality].value == text) return Mode{kind, quality};
    }
  }
  return std::nullopt;
}

// A quality out of range gives just the family's name instead of reading past the table.
const char* Upscaler::ModeName(Mode mode) {
  if (mode.quality >= kQualities) return mode.kind == Kind::kFsr ? "FSR 3.1" : "DLSS";
  return kModes[static_cast<size_t>(mode.kind)][mode.quality].name;
}

// Falls back to the default model and preset first, so text that isn't understood leaves those in
// place. The preset is read when the DLSS object is created, so a change doesn't reach an existing
// one.
void Upscaler::SetDlssModel(std::string_view text, bool logs_runtime) {
  // Letter F, counting from A as 1.
  constexpr uint8_t kCnnPreset = 6;
  logs_runtime_ = logs_runtime;
  model_ = "Transformer";
  preset_ = 0;
  const std::string lower = files::ToLower(text);
  if (lower.empty() || lower == "transformer") return;
  if (lower == "cnn") {
    model_ = "CNN";
    preset_ = kCnnPreset;
  } else if (lower.size() == 1 && lower[0] >= 'a' && lower[0] <= 'z') {
    // A letter names a preset and no model: "k" becomes 11, and DescribeModel turns it back into
    // K.
    model_.clear();
    preset_ = static_cast<uint8_t>(lower[0] - 'a' + 1);
  } else {
    rex::log::Warn("[velt_renderer] velt_renderer_dlss_model \"{}\" is not one: Transformer, NVIDIA's default", text);
  }
}

bool Upscaler::Initialize(IRenderDevice* device, uint32_t width, uint32_t height, Mode mode) {
  device_ = device;
  mode_ = mode;
  // Both start at the output's size; the set-up below lowers render_ if the mode asks for it.
  render_ = output_ = {width, height};
  if (!(mode.kind == Kind::kFsr ? InitializeFsr() : InitializeDlss()) || !CreatePasses()) return false;
  is_ready_ = true;
  // Needs phases_, which the set-up above has worked out, as it divides by it.
  NextJitter();
  return true;
}

// Makes the motion pass, and the depth pass where something reads the copy. keeps_view_ must be
// settled before this, as Apply goes by whether the depth pass exists.
bool Upscaler::CreatePasses() {
  constexpr PassTexture kDepth[] = {{"depthTex", FILTER_TYPE_POINT}};
  constants_.Create(device_, "VeltRenderer motion vector constants", sizeof(MotionConstants));
  const auto create = [&](FullScreenPass& pass, const char* name, std::string_view shader, TEXTURE_FORMAT format) {
    const std::string source = std::string(kHeader).append(shader);
    // Without the constant buffer no pass is tried, and that counts as the pass failing.
    return constants_.buffer() && pass.Create(device_, {name, kFullScreenVertexShader, source, kDepth, format,
                                                        kMotionConstants, constants_.buffer()});
  };
  if (!create(motion_pass_, "VeltRenderer motion vectors", kMotionShader, TEX_FORMAT_RG16_FLOAT)) {
    rex::log::Error("[velt_renderer] {}: the motion vector pass could not be set up", name());
    return false;
  }
  // DLSS reads the given depth view directly, so it needs the copy just when the view is kept.
  if (mode_.kind == Kind::kDlss && !keeps_view_) return true;
  if (!create(depth_pass_, "VeltRenderer FSR depth copy", kDepthShader, TEX_FORMAT_R32_FLOAT)) {
    rex::log::Error("[velt_renderer] {}: the depth copy pass could not be set up", name());
    return false;
  }
  return true;
}

// Finds the DLSS variant and asks it for the input size. False means it can't be used here, which
// isn't logged as an error.
bool Upscaler::InitializeDlss() {
  factory_ = CreateSuperResolutionFactory(device_, logs_runtime_);
  if (!factory_) {
    rex::log::Warn("[velt_renderer] DLSS: DiligentCore's super resolution factory could not be created");
    return false;
  }
  if (logs_runtime_) {
    rex::log::Info(
        "[velt_renderer] DLSS: NGX's log at its verbose level, in this log as \"DiligentCore: NGX: \" "
        "(velt_renderer_dlss_log, D156)");
  }
  const std::vector<SuperResolutionInfo> variants = factory_->EnumerateVariants();
  // Searched from the end, so the last fitting variant wins if there are several.
  const auto found = std::find_if(variants.rbegin(), variants.rend(), [](const SuperResolutionInfo& info) {
    return info.Type == SUPER_RESOLUTION_TYPE_TEMPORAL && std::string_view(info.Name).find("DLSS") != std::string::npos;
  });
  if (found == variants.rend()) {
    rex::log::Info("[velt_renderer] DLSS: not available on this GPU or driver ({} other upscalers)", variants.size());
    return false;
  }
  variant_ = found->VariantId;
  std::string sizes;
  // Starts at 1 as native quality needs no lookup. The sizes of the other qualities are asked for
  // as well, for the log.
  for (uint32_t quality = 1; quality < kQualities; ++quality) {
    uint32_t width = 0, height = 0;
    factory_->GetSourceSettings(variant_, output_.width, output_.height, static_cast<uint8_t>(quality), width, height);
    sizes += fmt::format("{}{} {}x{}", sizes.empty() ? "" : ", ", kQualityNames[quality], width, height);
    // A size of 0 leaves render_ as large as the output, which the fallback to native below relies
    // on.
    if (quality != mode_.quality || width == 0 || height == 0) continue;
    render_ = {std::min(output_.width, width), std::min(output_.height, height)};
  }
  const bool has_native = found->CapFlags & SUPER_RESOLUTION_CAP_FLAG_NATIVE;
  rex::log::Info("[velt_renderer] DLSS available ({}{}); for a {}x{} output: {}", found->Name,
                 has_native ? ", native resolution (DLAA)" : "", output_.width, output_.height, sizes);
  // The warning comes before the quality is changed, so that name() still gives the mode that was
  // asked for.
  if (mode_.quality != 0 && !enlarges()) {
    rex::log::Warn("[velt_renderer] DLSS: no input resolution for {}; DLAA instead", name());
    mode_.quality = 0;
  }
  if (mode_.quality == 0 && !has_native) return false;
  constexpr double kPhasesPerPixel = 8;
  // Eight phases for each output pixel that an input pixel covers, and at least 64. From 1280x720
  // to 3840x2160 the ratio is 9, giving 72; at half width and height it is 4, and 32 is raised to
  // 64.
  const double ratio = double(output_.width) * output_.height / (double(render_.width) * render_.height);
  phases_ = std::max(64u, static_cast<uint32_t>(std::ceil(kPhasesPerPixel * ratio)));
  return true;
}

// Lists the sizes of all qualities in the log and keeps the one of the chosen mode, never larger
// than the output.
bool Upscaler::InitializeFsr() {
  if (!fsr_.Load(device_)) return false;
  std::string sizes;
  for (uint32_t quality = 0; quality < kQualities; ++quality) {
    const auto [width, height] = Fsr::RenderSize(output_.width, output_.height, static_cast<int32_t>(quality));
    sizes += fmt::format("{}{} {}x{}", sizes.empty() ? "" : ", ", kQualityNames[quality], width, height);
    if (quality == mode_.quality) render_ = {std::min(output_.width, width), std::min(output_.height, height)};
  }
  rex::log::Info("[velt_renderer] FSR 3.1 available; for a {}x{} output: {}", output_.width, output_.height, sizes);
  phases_ = Fsr::JitterPhaseCount(render_.width, output_.width);
  return true;
}

void Upscaler::NextJitter() {
  // The index runs from 1 to phases_ and then repeats. It skips 0, where both sequences are 0 and
  // the jitter would sit in the corner at -0.5. Index 1 gives 0 across and 1/3 - 0.5, about -0.17,
  // down.
  const uint32_t index = ++frame_ % phases_ + 1;
  // Nobody takes it out of the picture after a failure.
  jitter_x_ = has_failed_ ? 0 : Halton(index, 2) - 0.5f;
  // Base 3 here and 2 above, so that the two axes don't move in step.
  jitter_y_ = has_failed_ ? 0 : Halton(index, 3) - 0.5f;
}

// Makes the textures, and for DLSS its object, again when sizes or formats have changed; otherwise
// it costs a few comparisons.
bool Upscaler::EnsureResources(const Inputs& inputs) {
  const TextureDesc &color = inputs.color->GetDesc(), &output = inputs.output->GetDesc();
  const bool is_dlss = mode_.kind == Kind::kDlss;
  // The depth copy isn't tested itself: it is made together with the motion vectors and at their
  // size.
  if (Fits(motion_, color, TEX_FORMAT_RG16_FLOAT) && Fits(upscaled_, output, output.Format) &&
      (!is_dlss || DlssFits(inputs))) {
    return true;
  }
  // What was gathered belongs to the old textures. Without a last applied frame FindReprojection
  // reports no history, and the upscaler is told to start over.
  last_applied_.reset();
  if (is_dlss && !CreateDlss(inputs)) return false;
  // FSR takes its depth from the copy in either case.
  const bool keeps_depth = !is_dlss || keeps_view_;
  const bool has_all =
      motion_.Get(device_, "VeltRenderer motion vectors", color.Width, color.Height, TEX_FORMAT_RG16_FLOAT,
                  BIND_SHADER_RESOURCE | BIND_RENDER_TARGET) &&
      upscaled_.Get(device_, is_dlss ? "VeltRenderer DLSS output" : "VeltRenderer FSR output", output.Width,
                    output.Height, output.Format, BIND_SHADER_RESOURCE | BIND_UNORDERED_ACCESS) &&
      (!keeps_depth || depth_.Get(device_, is_dlss ? "VeltRenderer depth copy" : "VeltRenderer FSR depth", color.Width,
                                  color.Height, TEX_FORMAT_R32_FLOAT, BIND_SHADER_RESOURCE | BIND_RENDER_TARGET));
  if (!has_all) return false;
  rex::log::Info("[velt_renderer] {}: {}x{} to {}x{}, color {}, depth {}{}", name(), color.Width, color.Height,
                 output.Width, output.Height, FormatName(color.Format), FormatName(inputs.depth->GetDesc().Format),
                 is_dlss ? "; " + DescribeModel() : "");
  return true;
}

std::string Upscaler::DescribeModel() const {
  const std::string preset = preset_ == 0 ? "render preset 0: NVIDIA's default for the mode"
                                          : fmt::format("render preset {}", static_cast<char>('A' + preset_ - 1));
  return model_.empty() ? preset : fmt::format("model {} ({})", model_, preset);
}

// The object is made for exact sizes and formats, so a difference in one of them calls for a new
// one.
bool Upscaler::DlssFits(const Inputs& inputs) const {
  if (!dlss_) return false;
  const SuperResolutionDesc& desc = dlss_->GetDesc();
  const TextureDesc &color = inputs.color->GetDesc(), &output = inputs.output->GetDesc();
  return desc.InputWidth == color.Width && desc.InputHeight == color.Height && desc.OutputWidth == output.Width &&
         desc.OutputHeight == output.Height && desc.ColorFormat == color.Format && desc.OutputFormat == output.Format &&
         desc.DepthFormat == inputs.depth->GetDesc().Format;
}

bool Upscaler::CreateDlss(const Inputs& inputs) {
  const TextureDesc &color = inputs.color->GetDesc(), &output = inputs.output->GetDesc();
  // A waiting evaluation was meant for the old object and its sizes, so it is dropped, not run.
  pending_.reset();
  // Makes the first evaluation of the new object run at once, as there is no earlier picture to
  // show meanwhile.
  has_evaluated_ = false;
  // Lets go of the old object before the new one is asked for, so a failure leaves none behind.
  dlss_ = nullptr;
  SuperResolutionDesc desc;
  desc.Name = "VeltRenderer DLSS";
  desc.VariantId = variant_;
  desc.InputWidth = color.Width;
  desc.InputHeight = color.Height;
  desc.OutputWidth = output.Width;
  desc.OutputHeight = output.Height;
  desc.OutputFormat = output.Format;
  desc.ColorFormat = color.Format;
  desc.DepthFormat = inputs.depth->GetDesc().Format;
  desc.MotionFormat = TEX_FORMAT_RG16_FLOAT;
  // No exposure texture is passed in Evaluate, so the upscaler has to find the exposure itself.
  desc.Flags = SUPER_RESOLUTION_FLAG_AUTO_EXPOSURE;
  desc.OptimizationType = static_cast<uint8_t>(mode_.quality);
  desc.RenderPreset = preset_;
  dlss_ = factory_->CreateSuperResolution(desc);
  return dlss_ != nullptr;
}

// False: history says nothing of this frame.
bool Upscaler::FindReprojection(const Inputs& inputs, Matrix4& reprojection) {
  // Stays in place whenever there is no history, so that the motion vectors come out as 0.
  reprojection = kIdentity;
  camera_difference_.reset();
  // Takes the request as it reads it, so one request restarts once.
  if (std::exchange(reset_requested_, false)) {
    ++counts_.requested_restarts;
    return false;
  }
  // A frame that was numbered but not applied leaves a gap, and history is then too old. An empty
  // last_applied_ differs as well.
  if (last_applied_ != frame_ - 1) return false;
  std::optional<Matrix4> by_projection;
  if (inputs.projection && last_projection_) {
    // From this frame's clip space back to the scene and on into the last frame's. A matrix
    // without an inverse leaves this way unused.
    if (const std::optional<Matrix4> inverse = InvertMatrix4(*inputs.projection)) {
      by_projection = Multiply(*last_projection_, *inverse);
    }
  }
  // Just a measurement of how far the two ways disagree; it doesn't affect which is taken.
  if (by_projection && inputs.camera_motion) {
    camera_difference_ = MaxPixelMotion(*by_projection, *inputs.camera_motion, output_.width, output_.height);
  }
  // The motion given by the caller goes before the one worked out from the projections. With
  // neither, the upscaler restarts.
  const std::optional<Matrix4>& motion = inputs.camera_motion ? inputs.camera_motion : by_projection;
  if (motion) reprojection = *motion;
  return motion.has_value();
}

bool Upscaler::WriteConstants(IDeviceContext* context, const Inputs& inputs, const Matrix4& reprojection) {
  const TextureDesc& view = inputs.color->GetDesc();
  const float width = static_cast<float>(view.Width), height = static_cast<float>(view.Height);
  // The shader divides by the distance between the two, so equal values are moved apart by 1.
  const float far_depth = inputs.depth_near == inputs.depth_far ? inputs.depth_near + 1 : inputs.depth_far;
  const auto [jitter_x, jitter_y] = JitterOf(inputs);
  MotionConstants constants = {
      {}, {width, height, 1 / width, 1 / height}, {jitter_x, jitter_y}, {inputs.depth_near, far_depth}};
  // Turns rows into columns for GLSL: element 1, in row 0 and column 1, goes to place 4.
  for (int i = 0; i < 16; ++i) constants.reprojection[i % 4 * 4 + i / 4] = static_cast<float>(reprojection[i]);
  return constants_.Write(context, &constants, sizeof constants);
}

void Upscaler::DrawPass(IDeviceContext* context, FullScreenPass& pass, const PassImage& image, ITextureView* depth) {
  const TextureDesc& desc = image.texture()->GetDesc();
  // Set for each draw, as the caller may bring another depth view every frame.
  pass.SetTexture("depthTex", depth);
  pass.Draw(context, TargetView(image), {0, 0, desc.Width, desc.Height});
}

// Returns false so that callers can return it directly. The flag stops later calls of Apply and
// makes NextJitter give 0.
bool Upscaler::Fail(const char* what) {
  rex::log::Error("[velt_renderer] {}: {}; the scene is not antialiased", name(), what);
  has_failed_ = true;
  return false;
}

// False means that nothing was written to the output. Missing inputs just skip the frame, while a
// failed step turns the upscaler off for good.
bool Upscaler::Apply(IDeviceContext* context, const Inputs& inputs) {
  if (!is_ready_ || has_failed_ || !inputs.color || !inputs.depth || !inputs.depth_view || !inputs.output) return false;
  if (!EnsureResources(inputs)) return Fail("could not be set up");
  // An evaluation still waiting reads the last frame's motion vectors, so it must run before they
  // are drawn over.
  FlushLateEvaluation(context);

  // Read after EnsureResources, which may clear last_applied_, and before it is set to this frame
  // below.
  const bool follows_last = last_applied_ == frame_ - 1;
  Matrix4 reprojection;
  const bool has_history = FindReprojection(inputs, reprojection);
  if (!WriteConstants(context, inputs, reprojection)) return Fail("the upscale failed");
  DrawPass(context, motion_pass_, motion_, inputs.depth_view);
  // Objects that move by themselves are drawn over the camera's motion. Without history there is
  // no earlier place to measure from.
  if (has_history && inputs.draw_objects) inputs.draw_objects(TargetView(motion_));
  // Unbinds the motion target, since it is read as a texture later on.
  context->SetRenderTargets(0, nullptr, nullptr, RESOURCE_STATE_TRANSITION_MODE_NONE);
  if (depth_pass_) DrawPass(context, depth_pass_, depth_, inputs.depth_view);
  context->SetRenderTargets(0, nullptr, nullptr, RESOURCE_STATE_TRANSITION_MODE_NONE);

  const auto [jitter_x, jitter_y] = JitterOf(inputs);
  const TemporalView view = {RefPtr<ITexture>(depth_.texture()),
                             RefPtr<ITexture>(motion_.texture()),
                             jitter_x,
                             jitter_y,
                             inputs.camera,
                             !has_history};
  // Holds references to the textures while views are kept, and otherwise releases those of an
  // earlier frame.
  kept_view_ = keeps_view_ ? view : TemporalView();
  if (mode_.kind == Kind::kDlss) {
    ApplyDlss(context, inputs, view, follows_last);
  } else if (!fsr_.Dispatch(context, inputs.color, view, upscaled_.texture())) {
    return Fail("the upscale failed");
  }
  // If DLSS was put off, this still holds the picture of the evaluation before, so the output runs
  // one frame behind.
  context->CopyTexture(upscaled_.texture(), 0, 0, inputs.output, 0, 0, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  // Stored after success alone, so a frame that failed never serves as history.
  last_projection_ = inputs.projection;
  last_applied_ = frame_;
  ++counts_.applications;
  counts_.restarts += !has_history;
  return true;
}

void Upscaler::ApplyDlss(IDeviceContext* context, const Inputs& inputs, const TemporalView& view, bool follows_last) {
  // The references keep the textures alive while it waits, but not their contents: those must stay
  // as they are until the flush.
  Evaluation evaluation = {RefPtr<ITexture>(inputs.color),
                           RefPtr<ITextureView>(inputs.depth_view),
                           view.jitter_x,
                           view.jitter_y,
                           view.reset,
                           inputs.depth_near > inputs.depth_far};
  // Waiting needs an earlier picture to show, and a kept view must belong to the picture on
  // screen.
  const bool may_wait = is_late_ && has_evaluated_ && !keeps_view_;
  // After a gap the earlier picture would be stale, so the evaluation runs at once and is counted
  // as such.
  if (may_wait && follows_last) {
    pending_ = std::move(evaluation);
    ++counts_.late;
    return;
  }
  counts_.at_once += may_wait;
  Evaluate(context, evaluation);
}

void Upscaler::Evaluate(IDeviceContext* context, const Evaluation& evaluation) {
  ExecuteSuperResolutionAttribs attribs;
  attribs.pContext = context;
  attribs.pColorTextureSRV = evaluation.color->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
  attribs.pDepthTextureSRV = evaluation.depth;
  // Taken when the evaluation runs, not when it was stored, which is why Apply flushes before
  // drawing new ones.
  attribs.pMotionVectorsSRV = ShaderView(motion_);
  attribs.pOutputTextureUAV = upscaled_.texture()->GetDefaultView(TEXTURE_VIEW_UNORDERED_ACCESS);
  attribs.JitterX = evaluation.jitter_x;
  attribs.JitterY = evaluation.jitter_y;
  attribs.CameraNear = evaluation.reversed_depth ? 1 : 0;  // that is how the kit is told of reversed depth
  attribs.ResetHistory = evaluation.reset;
  dlss_->Execute(attribs);
  // The upscaler records its own commands, so the context's notion of what is bound no longer
  // holds and must be dropped.
  context->InvalidateState();
  has_evaluated_ = true;
}

// True if an evaluation was waiting and has now run.
bool Upscaler::FlushLateEvaluation(IDeviceContext* context) {
  if (!pending_) return false;
  // Emptied as it is taken, so that it can't run twice.
  Evaluate(context, *std::exchange(pending_, std::nullopt));
  return true;
}

}  // namespace velt_renderer
