/*
 * Computes ambient occlusion for a view in compute passes and puts it on the image with one
 * full-screen draw. Initialize makes the compute passes, while the composite is made when a target
 * format first turns up. Apply goes from the scene's depth to view depth in five levels, to the
 * occlusion term, through the denoiser to the result, and on to the color target. CopySurfaces
 * runs before it and fills the surface textures that the last denoise pass reads. Both write the
 * same constant buffer ahead of their own dispatches, and both do nothing unless ready_ is set.
 */
#include "velt_renderer/post/ambient_occlusion.h"

#include <fmt/format.h>

#include <algorithm>
#include <string>

#include "graphics/registers/repeated_lines.h"
#include "rex/logging.h"
#include "velt_renderer/device/glsl.h"
#include "velt_renderer/post/ambient_occlusion_shaders.h"

namespace velt_renderer {
namespace {

using namespace Diligent;

struct QualityLevel {
  const char* name;
  uint32_t slices, steps_per_slice;
};
// Indexed by the number of a Quality, so the order must stay that of the enum.
constexpr QualityLevel kLevels[] = {{"off", 0, 0}, {"low", 1, 2}, {"medium", 2, 2}, {"high", 3, 3}, {"ultra", 9, 3}};

constexpr char kConstantsName[] = "GtaoConstants";
constexpr float kVisibilityPower = 2.2f;  // the passes compute with it, and the last takes it back

// The depth from which on a pixel shows the sky. Distances can't tell it: far from the camera they are coarse, and what
// is cleared beyond the viewport's range has none.
struct SkyDepth {
  // In the units of the depth buffer, with the viewport's depth range applied.
  float depth;
  float direction;  // 1: greater depths are sky, too; -1: lesser ones
};

// Gives the depth of a point at 0.999 of the far plane's distance. For a perspective projection,
// such a point lies near * (1 / 0.999 - 1) / (far - near) short of the far plane's depth. With
// near 1 and far 1001 that is about 0.000001, so the sky starts at 0.999999, or at 0.000001 with
// reversed depth. So small a difference is why this is worked out in double.
SkyDepth FindSky(const ViewCamera& camera, float depth_min, float depth_max) {
  constexpr double kFromFar = 0.999;  // of the far plane's distance
  const double near_plane = camera.near_plane, far_plane = camera.far_plane;
  const double before_far = near_plane * (1 / kFromFar - 1) / (far_plane - near_plane);
  const double depth = camera.reversed ? before_far : 1 - before_far;
  // An empty range counts as 1, as in WriteConstants, so that both place depths alike.
  const double range = depth_max == depth_min ? 1 : double(depth_max) - depth_min;
  // Reversed depth and a viewport range that runs downwards each turn the direction round;
  // together they cancel out.
  return {float(depth_min + depth * range), (range > 0) != camera.reversed ? 1.0f : -1.0f};
}

// Words for the log only. The choice it describes is made in Apply, and the two have to be changed
// together.
std::string DescribeDenoising(const AmbientOcclusion::Settings& settings) {
  const std::string passes = settings.denoise_passes > 0 ? fmt::format("{} passes (D187)", settings.denoise_passes)
                                                         : "1 pass with a temporal upscaler, 2 without";
  return fmt::format("{}, blur {:.2f}{}", passes, settings.denoise_blur,
                     settings.noise_moves ? ", the noise changed every frame" : "");
}

// Rounds up, so that a partly filled group at the edge is dispatched too: 1080 pixels in groups of
// 16 give 1095 / 16 = 68, where plain division would give 67 and leave out the last 8 rows.
uint32_t Groups(uint32_t pixels, uint32_t per_group) { return (pixels + per_group - 1) / per_group; }

ITextureView* ForShaders(ITexture* texture) { return texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE); }
ITextureView* ForWriting(ITexture* texture) { return texture->GetDefaultView(TEXTURE_VIEW_UNORDERED_ACCESS); }

}  // namespace

AmbientOcclusion::Quality AmbientOcclusion::ParseQuality(std::string_view text) {
  // No text at all is off without a warning; an unknown name gives one. Names must match exactly,
  // in lower case.
  if (text.empty()) return Quality::kOff;
  for (size_t i = 0; i < std::size(kLevels); ++i) {
    if (text == kLevels[i].name) return Quality(i);
  }
  rex::log::Warn("[velt_renderer] ambient occlusion \"{}\" unknown: off", text);
  return Quality::kOff;
}

const char* AmbientOcclusion::QualityName(Quality quality) {
  // A number beyond the table is called "off" and doesn't read past its end.
  return kLevels[size_t(quality) < std::size(kLevels) ? size_t(quality) : 0].name;
}

bool AmbientOcclusion::Initialize(IRenderDevice* device, const Settings& settings) {
  device_ = device;
  settings_ = settings;
  // Cleared before the early returns, so that nothing of earlier settings lives on. The composites
  // depend on half_resolution and debug, the textures on half_resolution and denoise_passes.
  // Whoever still holds the old targets keeps them alive.
  ready_ = false;
  composite_passes_.clear();
  targets_ = nullptr;
  // Off is no failure, but ready_ stays false and the later calls return at once.
  if (settings.quality == Quality::kOff) return true;
  // Written this way round, the test catches NaN as well as 0 and negative values.
  if (!(settings.radius > 0)) {
    rex::log::Warn(
        "[velt_renderer] ambient occlusion: no radius (the game's profile gives none, and velt_renderer_ao_radius is "
        "0): off");
    return false;
  }
  ready_ = CreatePasses();
  if (!ready_) {
    rex::log::Error("[velt_renderer] ambient occlusion could not be set up: off");
    return false;
  }
  const QualityLevel& level = kLevels[size_t(settings.quality)];
  rex::log::Info(
      "[velt_renderer] ambient occlusion (D178): XeGTAO {} ({} slices of {} steps){}, radius {:.3g} world units, "
      "strength {:.2f}, fading out from luminance {:.2f}; denoise {}{}{}",
      level.name, level.slices, level.steps_per_slice,
      settings.half_resolution ? " at half the view's width and height, enlarged by depth (D184)" : "", settings.radius,
      settings.strength, settings.fade_luminance, DescribeDenoising(settings),
      settings.debug ? "; debug: the multiplier in place of the image" : "",
      settings.spare_translucent ? "; the light of translucent draws spared (D188)" : "");
  return true;
}

bool AmbientOcclusion::CreatePasses() {
  // Comes first, because each pass below is given this buffer when it is created.
  if (!constants_.Create(device_, "VeltRenderer ambient occlusion constants", sizeof(GtaoConstants))) return false;
  const QualityLevel& level = kLevels[size_t(settings_.quality)];
  // The slices and steps go into the shader source, so another quality needs new passes and not
  // just new constants.
  const OcclusionShaderOptions options{settings_.half_resolution, level.slices, level.steps_per_slice};
  const auto create = [&](ComputePass& made, OcclusionPass pass, const char* name,
                          std::initializer_list<PassTexture> textures, std::initializer_list<const char*> images) {
    const std::string source = OcclusionPassSource(pass, options);
    return made.Create(device_, {name,
                                 source,
                                 {textures.begin(), textures.size()},
                                 {images.begin(), images.size()},
                                 kConstantsName,
                                 constants_.buffer()});
  };
  constexpr FILTER_TYPE kPoint = FILTER_TYPE_POINT;
  // The names here are the ones that Apply, Denoise and CopySurfaces hand to Set; a change has to
  // be made in both places. The chain stops at the first pass that can't be made, and Initialize
  // then leaves the effect off.
  return create(depth_pass_, OcclusionPass::kDepth, "VeltRenderer ambient occlusion depth", {{"src_depth", kPoint}},
                {"out_depth0", "out_depth1", "out_depth2", "out_depth3", "out_depth4"}) &&
         create(occlusion_pass_, OcclusionPass::kOcclusion, "VeltRenderer ambient occlusion",
                {{"src_view_depth", kPoint}}, {"out_term"}) &&
         create(denoise_pass_, OcclusionPass::kDenoise, "VeltRenderer ambient occlusion denoise",
                {{"src_edges", kPoint}, {"src_ao", kPoint}}, {"out_ao"}) &&
         create(last_denoise_pass_, OcclusionPass::kLastDenoise, "VeltRenderer ambient occlusion denoise (last)",
                {{"src_edges", kPoint},
                 {"src_ao", kPoint},
                 {"scene_color", kPoint},
                 {"view_depth", kPoint},
                 {"surface_color", kPoint},
                 {"surface_depth", kPoint},
                 {"scene_depth", kPoint}},
                {"out_ao"}) &&
         create(surfaces_pass_, OcclusionPass::kSurfaces, "VeltRenderer ambient occlusion surfaces",
                {{"scene_color", kPoint}, {"scene_depth", kPoint}}, {"out_color", "out_depth"});
}

// Makes one pass for each target format and keeps it. A failed one stays in the map as an empty
// pass, so it is neither tried nor logged again until Initialize clears the map. The pointer stays
// good when other formats are added, since a std::map doesn't move its elements.
FullScreenPass* AmbientOcclusion::CompositePass(TEXTURE_FORMAT format) {
  const auto [entry, is_new] = composite_passes_.try_emplace(format);
  if (is_new) {
    constexpr PassTexture kTextures[] = {
        {"ao_result", FILTER_TYPE_POINT}, {"work_depth", FILTER_TYPE_POINT}, {"scene_depth", FILTER_TYPE_POINT}};
    const bool half = settings_.half_resolution;
    const std::string source = OcclusionPassSource(OcclusionPass::kComposite, {.half_resolution = half});
    // At full resolution only ao_result is bound and no constants are named; enlarging from half
    // takes both depths and the constants. In debug the pass doesn't multiply, so the multiplier
    // itself is what gets drawn.
    const bool made = entry->second.Create(device_, {.name = "VeltRenderer ambient occlusion composite",
                                                     .vertex_source = kFullScreenVertexShader,
                                                     .pixel_source = source,
                                                     .textures = std::span(kTextures).first(half ? 3 : 1),
                                                     .target_format = format,
                                                     .constants_name = half ? kConstantsName : nullptr,
                                                     .constants = constants_.buffer(),
                                                     .multiplies = !settings_.debug});
    if (!made) {
      rex::log::Error("[velt_renderer] ambient occlusion composite: no pipeline for format {}", int(format));
    }
  }
  return entry->second ? &entry->second : nullptr;
}

// Remembers the textures of one size only: asking for another size replaces them, and views that
// alternate between two sizes would make them anew each time. After a failure targets_ is null, so
// the next call tries again.
std::shared_ptr<AmbientOcclusion::Targets> AmbientOcclusion::TargetsFor(uint32_t width, uint32_t height) {
  if (targets_ && targets_->full_width == width && targets_->full_height == height) return targets_;
  auto made = std::make_shared<Targets>();
  made->full_width = width;
  made->full_height = height;
  // Rounded up, so an odd size keeps its last column or row: 1921 becomes 961.
  made->width = settings_.half_resolution ? (width + 1) / 2 : width;
  made->height = settings_.half_resolution ? (height + 1) / 2 : height;
  const uint32_t levels = uint32_t(made->view_depth_levels.size());
  // Each row names the member of Targets to fill, so that one loop can create the lot. Only the
  // view depth has more than one level.
  const struct {
    RefPtr<ITexture> Targets::*texture;
    const char* name;
    TEXTURE_FORMAT format;
    uint32_t levels = 1;
  } textures[] = {
      {&Targets::view_depth, "VeltRenderer ambient occlusion view depth", TEX_FORMAT_R32_FLOAT, levels},
      {&Targets::term, "VeltRenderer ambient occlusion term", TEX_FORMAT_RGBA8_UNORM},
      {&Targets::blur, "VeltRenderer ambient occlusion blur", TEX_FORMAT_RGBA8_UNORM},
      {&Targets::result, "VeltRenderer ambient occlusion result", TEX_FORMAT_RGBA8_UNORM},
      {&Targets::surface_color, "VeltRenderer ambient occlusion surfaces' color", TEX_FORMAT_RGBA8_UNORM},
      {&Targets::surface_depth, "VeltRenderer ambient occlusion surfaces' depth", TEX_FORMAT_R32_FLOAT},
      {&Targets::blur_2, "VeltRenderer ambient occlusion blur 2", TEX_FORMAT_RGBA8_UNORM},
  };
  bool complete = true;
  for (const auto& wanted : textures) {
    // Two passes need just blur, as the last one writes to result. From three on, a second texture
    // is needed to read from while the other is written.
    if (wanted.texture == &Targets::blur_2 && settings_.denoise_passes <= 2) continue;
    TextureDesc desc;
    desc.Name = wanted.name;
    desc.Width = made->width;
    desc.Height = made->height;
    desc.Format = wanted.format;
    desc.MipLevels = wanted.levels;
    desc.BindFlags = BIND_SHADER_RESOURCE | BIND_UNORDERED_ACCESS;
    // After the first failure no further texture is asked for.
    complete = complete && ((*made).*wanted.texture = device_->CreateTexture(desc));
  }
  // One view for each level, as the depth pass writes the five of them in a single dispatch and
  // each is bound under its own name.
  for (uint32_t level = 0; complete && level < levels; ++level) {
    made->view_depth_levels[level] = made->view_depth->CreateView(
        {.ViewType = TEXTURE_VIEW_UNORDERED_ACCESS, .MostDetailedMip = level, .NumMipLevels = 1});
    complete = made->view_depth_levels[level] != nullptr;
  }
  if (!complete) {
    // A failure can come back with each call, so it is logged only when RepeatedLineEnd gives an
    // ending for the line.
    if (const char* end = rex::graphics::RepeatedLineEnd("ambient occlusion")) {
      rex::log::Error("[velt_renderer] ambient occlusion: no working textures for {}x{}{}", width, height, end);
    }
    made = nullptr;
  }
  return targets_ = std::move(made);
}

// Fills the whole buffer, also what CopySurfaces left at 0. The order of the rows has to match
// GtaoConstants.
bool AmbientOcclusion::WriteConstants(IDeviceContext* context, const Targets& targets, const ViewSurfaces& view,
                                      const Moment& moment) {
  const ViewCamera& camera = view.camera;
  const float width = float(targets.width), height = float(targets.height);
  // Never 0, as 1 / range is passed on below.
  const float range = view.depth_max == view.depth_min ? 1 : view.depth_max - view.depth_min;
  const SkyDepth sky = FindSky(camera, view.depth_min, view.depth_max);
  // With moving noise the frame number goes round after 64 frames; otherwise it stays 0 and each
  // frame gets the same noise.
  const bool noise_moves = moment.temporal_upscaler || settings_.noise_moves;
  // The third row holds two scales and two offsets: 0 to 1 across the image becomes -tan to tan,
  // and 0 to 1 down it becomes tan to -tan. The strength is divided by the visibility power to
  // take that back: 1 becomes 1 / 2.2, about 0.45, and a negative strength counts as 0.
  const GtaoConstants constants{
      {width, height, 1 / width, 1 / height},
      {camera.depth_a, camera.depth_b, view.depth_min, 1 / range},
      {2 * camera.tan_half_fov_x, -2 * camera.tan_half_fov_y, -camera.tan_half_fov_x, camera.tan_half_fov_y},
      {settings_.radius, 0, kVisibilityPower, settings_.denoise_blur},
      {3.3f, std::max(settings_.strength, 0.0f) / kVisibilityPower, settings_.fade_luminance, sky.depth},
      {noise_moves ? int32_t(moment.frame % 64) : 0, int32_t(targets.full_width), int32_t(targets.full_height), 0},
      {float(moment.surfaces_copied), 0, sky.direction, 0},
  };
  return constants_.Write(context, &constants, sizeof constants);
}

// Runs passes - 1 plain rounds and then the last one, which writes to result. One pass goes from
// term straight to result, two go by way of blur, three by way of blur and then blur_2, and four
// return to blur before the end.
void AmbientOcclusion::Denoise(IDeviceContext* context, Targets& targets, const ViewSurfaces& view, uint32_t passes) {
  const uint32_t groups_x = Groups(targets.width, 16), groups_y = Groups(targets.height, 8);
  ITexture* input = targets.term;
  for (uint32_t i = 0; i + 1 < passes; ++i) {
    ITexture* output = i % 2 == 1 && targets.blur_2 ? targets.blur_2 : targets.blur;
    // Without blur_2 the second round would write to the texture it reads. The loop ends there,
    // and the last pass takes what blur holds.
    if (output == input) break;
    // The edges are read from term in each round; only the occlusion moves on from texture to
    // texture.
    denoise_pass_.Set("src_edges", ForShaders(targets.term));
    denoise_pass_.Set("src_ao", ForShaders(input));
    denoise_pass_.Set("out_ao", ForWriting(output));
    denoise_pass_.Dispatch(context, groups_x, groups_y);
    input = output;
  }
  last_denoise_pass_.Set("src_edges", ForShaders(targets.term));
  last_denoise_pass_.Set("src_ao", ForShaders(input));
  last_denoise_pass_.Set("scene_color", view.color);
  last_denoise_pass_.Set("view_depth", ForShaders(targets.view_depth));
  last_denoise_pass_.Set("surface_color", ForShaders(targets.surface_color));
  last_denoise_pass_.Set("surface_depth", ForShaders(targets.surface_depth));
  last_denoise_pass_.Set("scene_depth", view.depth);
  last_denoise_pass_.Set("out_ao", ForWriting(targets.result));
  last_denoise_pass_.Dispatch(context, groups_x, groups_y);
}

void AmbientOcclusion::Apply(IDeviceContext* context, Targets& targets, const ViewSurfaces& view,
                             const Moment& moment) {
  if (!ready_ || !view.color_target || !view.color || !view.depth) return;
  // Fetched before any dispatch, so that a format without a pipeline costs no compute work.
  FullScreenPass* composite = CompositePass(view.color_target->GetDesc().Format);
  if (!composite || !WriteConstants(context, targets, view, moment)) return;

  depth_pass_.Set("src_depth", view.depth);
  constexpr const char* kLevelNames[] = {"out_depth0", "out_depth1", "out_depth2", "out_depth3", "out_depth4"};
  // The groups below are counted for the largest level; the smaller ones are written by the same
  // dispatch.
  for (size_t level = 0; level < std::size(kLevelNames); ++level) {
    depth_pass_.Set(kLevelNames[level], targets.view_depth_levels[level]);
  }
  depth_pass_.Dispatch(context, Groups(targets.width, 16), Groups(targets.height, 16));

  occlusion_pass_.Set("src_view_depth", ForShaders(targets.view_depth));
  occlusion_pass_.Set("out_term", ForWriting(targets.term));
  occlusion_pass_.Dispatch(context, Groups(targets.width, 8), Groups(targets.height, 8));

  const int32_t passes = settings_.denoise_passes;
  // A positive setting wins. Otherwise one pass is enough with a temporal upscaler, and two are
  // used without.
  Denoise(context, targets, view, passes > 0 ? uint32_t(passes) : moment.temporal_upscaler ? 1 : 2);

  composite->SetTexture("ao_result", ForShaders(targets.result));
  // CompositePass declares these two textures only at half resolution.
  if (settings_.half_resolution) {
    composite->SetTexture("work_depth", ForShaders(targets.view_depth));
    composite->SetTexture("scene_depth", view.depth);
  }
  const TextureDesc& target = view.color_target->GetTexture()->GetDesc();
  composite->Draw(context, view.color_target, {0, 0, target.Width, target.Height});
  // Unbinds the color target, so it isn't still bound for output when later work reads it.
  context->SetRenderTargets(0, nullptr, nullptr, RESOURCE_STATE_TRANSITION_MODE_NONE);
  // Counts only the views that got as far as the draw. TakeApplications reads the number and sets
  // it back to 0.
  ++applications_;
}

void AmbientOcclusion::CopySurfaces(IDeviceContext* context, Targets& targets, ITextureView* color, ITextureView* depth,
                                    bool force) {
  if (!ready_ || !color || !depth) return;
  // Sets only the working size, the full size and the force flag; the rest stays 0. Apply writes
  // the buffer anew before its own passes, so these zeros don't reach them.
  GtaoConstants constants{};
  constants.viewport[0] = float(targets.width);
  constants.viewport[1] = float(targets.height);
  constants.params2[1] = int32_t(targets.full_width);
  constants.params2[2] = int32_t(targets.full_height);
  constants.params3[1] = force;
  if (!constants_.Write(context, &constants, sizeof constants)) return;
  // The color and depth written here stay in the targets, and pixels that the pass skips when not
  // forced keep what an earlier copy left. A view's first copy must therefore be forced.
  surfaces_pass_.Set("scene_color", color);
  surfaces_pass_.Set("scene_depth", depth);
  surfaces_pass_.Set("out_color", ForWriting(targets.surface_color));
  surfaces_pass_.Set("out_depth", ForWriting(targets.surface_depth));
  surfaces_pass_.Dispatch(context, Groups(targets.width, 8), Groups(targets.height, 8));
}

}  // namespace velt_renderer
