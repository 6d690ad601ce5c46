// What gives draws their shaders and pipelines, from the game's microcode to the picture.
#include <algorithm>
#include <array>

#define XXH_INLINE_ALL
#include <xxhash.h>

#include "graphics/spirv/system_constants.h"
#include "kit_test.h"
#include "tests/support/eventually.h"
#include "tests/support/log_lines.h"
#include "tests/support/temporary_folder.h"
#include "tools/microcode/assembler.h"
#include "velt_renderer/pipelines/pipeline_cache.h"
#include "velt_renderer/pipelines/shader_cache.h"

namespace velt_renderer {
namespace {

using rex::graphics::ShaderType;
using Views = std::vector<PipelineCache::View*>;

// Holds what a draw needs: the two caches, the guest's constant buffers and a key that fits a
// plain color target. A test makes guest shaders from text with Guest, Triangle or Textured.
// Pipeline has them translated, puts them into the key and waits for the pipeline, and Draw binds
// the textures and draws. The key is shared state: what a test changes in it stays for its later
// pipelines.
class CachesTest : public KitTest {
 protected:
  CachesTest() {
    shaders.Initialize(device, 1, 1, true, 1);
    rex::graphics::SystemConstantBlock constants = {};
    constants.flags = rex::graphics::system_flags::kPositionHasW | 7u << rex::graphics::system_flags::kAlphaTestShift;
    constants.vertex_index_max = 0xFFFFFF;
    std::ranges::fill(constants.ndc_scale, 1.0f);
    // The colors are multiplied by these, so the zeros from the initialization would turn every
    // picture black.
    std::ranges::fill(constants.color_exp_bias, 1.0f);
    for (auto& swizzles : constants.texture_swizzles) std::ranges::fill(swizzles, 0x688u << 12 | 0x688);
    // One triangle that covers the whole target: its long edge runs from (3, 1) to (-1, -3) and
    // passes through the corner (1, -1).
    const std::array corners = {-1.f, 1.f, 3.f, 1.f, -1.f, -3.f};
    std::array<uint32_t, 6> memory;
    std::memcpy(memory.data(), corners.data(), sizeof memory);
    // Guest memory is big-endian, so the words are swapped here and the shader's fetch swaps them
    // back.
    for (uint32_t& word : memory) word = __builtin_bswap32(word);
    const std::array<uint32_t, 192> fetches = {3, sizeof memory | 2};  // vf95: the corners, from address 0
    PipelineCache::GlobalBuffers buffers;
    buffers.shared_memory = Fixed(memory, BIND_SHADER_RESOURCE)->GetDefaultView(BUFFER_VIEW_SHADER_RESOURCE);
    buffers.system_constants = Fixed(std::array{constants}, BIND_UNIFORM_BUFFER);
    buffers.fetch_constants = Fixed(fetches, BIND_UNIFORM_BUFFER);
    buffers.bool_loop_constants = Fixed(std::array<uint32_t, 40>{}, BIND_UNIFORM_BUFFER);
    pipelines.Initialize(device, queue, buffers, false);
    key.rtv_formats[0] = TEX_FORMAT_RGBA8_UNORM;
    key.render_target_count = key.sample_count = 1;
    key.topology = PRIMITIVE_TOPOLOGY_TRIANGLE_LIST;
    key.cull_mode = CULL_MODE_NONE;
    key.depth_func = COMPARISON_FUNC_ALWAYS;
    key.blend[0].write_mask = COLOR_MASK_ALL;
  }

  // Uploads the object's own bytes by sizeof, so it takes arrays that hold their values in place.
  // A std::vector would upload its pointers instead of its elements.
  template <typename Values>
  RefPtr<IBuffer> Fixed(const Values& values, BIND_FLAGS bind) {
    BufferDesc desc;
    desc.Name = "guest data";
    desc.Size = sizeof values;
    desc.BindFlags = bind;
    desc.Usage = USAGE_IMMUTABLE;
    if (bind == BIND_SHADER_RESOURCE) desc.Mode = BUFFER_MODE_RAW;
    const BufferData initial{&values, sizeof values};
    return device->CreateBuffer(desc, &initial);
  }

  // Assembles the text and swaps the words to the guest's byte order, in which the cache expects
  // microcode. The size is passed in words, not bytes. An error in the text fails the test with
  // the assembler's message.
  ShaderCache::Shader& Guest(ShaderType type, const std::string& text) {
    microcode::Program program = microcode::Assemble(static_cast<microcode::ShaderType>(type), text);
    EXPECT_EQ(program.error, "");
    for (uint32_t& word : program.words) word = __builtin_bswap32(word);
    return *shaders.GetByMicrocode(type, program.words.data(), static_cast<uint32_t>(program.words.size()));
  }
  // r1: the first texels of so many textures, added up.
  static std::string AddTexels(uint32_t textures) {
    // A register minus itself: the sum has to start from zero.
    std::string text = "add r1, r0, -r0\n";
    for (uint32_t i = 0; i < textures; ++i) {
      // Without a computed level of detail the same text works in vertex shaders, which have no
      // derivatives.
      text += "tfetch2D r2, r0.xy, tf" + std::to_string(i) + ", UseComputedLOD=false\nadd r1, r1, r2\n";
    }
    return text;
  }
  // Over the whole target; with textures, not at all when they read as zeros.
  ShaderCache::Shader& Triangle(uint32_t textures = 0) {
    return Guest(ShaderType::kVertex,
                 "exec\nvfetch_full r0.xy01, r0.x, vf95, DataFormat=FMT_32_32_FLOAT, Stride=2\n" +
                     (textures == 0 ? "alloc position\nexece\nmax oPos, r0, r0"
                                    : AddTexels(textures) + "alloc position\nexece\nmul oPos, r0, r1.w"));
  }
  // Adds up the first texels of so many textures, times c0.
  ShaderCache::Shader& Textured(uint32_t textures) {
    return Guest(ShaderType::kPixel, "exec\n" + AddTexels(textures) + "alloc colors\nexece\nmul oC0, r1, c0");
  }
  // Asks again until the translation is no longer pending. The result can still be null, when the
  // translation has failed. The comma makes the lambda store the shader first and then answer
  // whether the wait is over.
  IShader* Host(ShaderCache::Shader& shader) {
    IShader* host = nullptr;
    bool pending = true;
    EXPECT_TRUE(Eventually([&] { return host = shaders.RequestTranslation(shader, 0, pending), !pending; }));
    return host;
  }
  // Returns null when the cache gives no entry, as for a key that the device refuses. Otherwise it
  // waits until the pipeline is ready or has failed, so callers still have to check which of the
  // two it was.
  PipelineCache::Entry* Pipeline(ShaderCache::Shader& vertex, ShaderCache::Shader& pixel) {
    key.vertex_shader = Host(vertex);
    key.pixel_shader = Host(pixel);
    PipelineCache::Entry* entry = pipelines.Get(key, &vertex, &pixel);
    EXPECT_TRUE(!entry || Eventually([&] { return pipelines.Ready(*entry) || entry->failed; }));
    return entry;
  }

  // One texel, as the shaders read guest textures.
  RefPtr<ITextureView> Color(Pixel pixel) {
    TextureViewDesc desc;
    desc.ViewType = TEXTURE_VIEW_SHADER_RESOURCE;
    desc.TextureDim = RESOURCE_DIM_TEX_2D_ARRAY;
    return Texture(1, 1, {pixel})->CreateView(desc);
  }
  // The order that GetBinding needs within a stage: first a view for each texture binding, then a
  // sampler for each sampler binding. The same view goes into every texture place, signed or
  // unsigned.
  Views Bound(const ShaderCache::Shader& pixel, ITextureView* view) {
    Views views(pixel.texture_binding_words.size(), view);
    views.resize(views.size() + pixel.sampler_binding_words.size(), sampler);
    return views;
  }
  // The factor goes into c0, the only constant that the pixel shaders here read. Its alpha stays
  // 1, so that the factor changes the color alone. The constants belong to the entry and not to
  // the binding set, so a new factor needs no new set.
  void Draw(PipelineCache::Entry& entry, const Views& views, float factor) {
    bool rewritten;
    PipelineCache::BindingSet* const set = pipelines.GetBinding(entry, views, frame, rewritten);
    const std::array factors = {factor, factor, factor, 1.f};
    Write(entry.stages[PipelineCache::kPixel].float_constants, factors.data(), sizeof factors);
    context->SetPipelineState(entry.pipeline);
    context->CommitShaderResources(set->binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->Draw({3});
  }

  // The members are destroyed in reverse, so the queue outlives the pipeline cache that was given
  // it.
  RecordQueue queue{context};
  ShaderCache shaders;
  PipelineCache pipelines;
  PipelineKey key{};
  // The frame in which the bindings are used; tests add to it to let them grow old.
  uint64_t frame = 1000;
  const RefPtr<ISampler> sampler = device->CreateSampler({});
};

TEST_F(CachesTest, MakeEachTranslationOnceWhileNobodyWaits) {
  const TemporaryFolder folder;
  StoredRecords records;
  PipelineStorage storage;
  ASSERT_TRUE(storage.Open(folder / "storage", records));
  shaders.SetStorage(&storage);
  ShaderCache::Shader& vertex = Triangle();
  ShaderCache::Shader& pixel = Textured(1);
  bool pending;
  // Null means not translated yet; an empty list, as below, means translated with nothing to
  // specialize.
  EXPECT_EQ(shaders.SpecializableWords(vertex, 0), nullptr);
  // These two requests and the ones that Host makes while it waits must all lead to a single job.
  // With the pixel shader's, that makes the two jobs counted below.
  for (int i = 0; i < 2; ++i) shaders.RequestTranslation(vertex, 0, pending);
  IShader* const host = Host(vertex);
  ASSERT_NE(host, nullptr);
  EXPECT_EQ(std::string(host->GetDesc().Name), "VS " + std::to_string(vertex.ucode_hash) + " mod 0");
  ASSERT_NE(Host(pixel), nullptr);
  EXPECT_TRUE(shaders.SpecializableWords(vertex, 0)->empty());
  EXPECT_FALSE(shaders.SpecializableWords(pixel, 0)->empty());
  // The vertex shader has no words to specialize, so there is nothing to make and nothing to wait
  // for.
  EXPECT_EQ(shaders.RequestSpecialized(vertex, 0, 1, nullptr, pending), nullptr);
  EXPECT_FALSE(pending);
  EXPECT_EQ(shaders.TakeStats().jobs, 2u);
  storage.Flush();
  ASSERT_TRUE(ReadPipelineStorage(folder / "storage", records));
  EXPECT_EQ(records.shaders.size(), 2u);
  EXPECT_EQ(records.translations.size(), 2u);
}

TEST_F(CachesTest, DrawWithEachSetOfTexturesAndConstants) {
  ShaderCache::Shader& pixel = Textured(1);
  PipelineCache::Entry* const entry = Pipeline(Triangle(), pixel);
  ASSERT_TRUE(entry && entry->ready);
  const RefPtr<ITexture> target = Target(2, 1);
  const RefPtr<ITextureView> red = Color({200, 0, 0, 255}), green = Color({0, 200, 0, 255});
  SetTarget(target);
  // The triangle covers the whole target, and the scissor keeps each draw to its own pixel, so one
  // picture shows two draws.
  const auto draw = [&](int x, ITextureView* view, float factor) {
    const Rect scissor = {x, 0, x + 1, 1};
    context->SetScissorRects(1, &scissor);
    Draw(*entry, Bound(pixel, view), factor);
  };
  draw(0, red, 1);
  draw(1, green, 0.5f);
  // Green is halved by its factor: 200 * 0.5 = 100.
  EXPECT_EQ(Read(target), (std::vector<Pixel>{{200, 0, 0, 255}, {0, 100, 0, 255}}));
  EXPECT_GT(pipelines.TakeVariableWrites(), 0u);
  SetTarget(target);
  draw(0, green, 1);
  draw(1, red, 1);
  EXPECT_EQ(Read(target), (std::vector<Pixel>{{0, 200, 0, 255}, {200, 0, 0, 255}}));
  // Both views were bound in the first picture, so their sets are found again and nothing is
  // written, although the pixels and one factor have changed.
  EXPECT_EQ(pipelines.TakeVariableWrites(), 0u);
  EXPECT_EQ(pipelines.binding_set_count(), 2u);
}

TEST_F(CachesTest, ForgetTheTexturesThatNobodyDraws) {
  ShaderCache::Shader& pixel = Textured(1);
  PipelineCache::Entry* const entry = Pipeline(Triangle(), pixel);
  ASSERT_TRUE(entry && entry->ready);
  const RefPtr<ITextureView> held = Color({1, 2, 3, 4});
  bool rewritten;
  // The view is a temporary, so after this line only the binding set keeps its texture alive.
  pipelines.GetBinding(*entry, Bound(pixel, Color({})), frame, rewritten);
  pipelines.GetBinding(*entry, Bound(pixel, held), frame, rewritten);
  // Age is the given frame minus the frame of the last use, and a set goes once it reaches the
  // limit: 7 is too young for 8, 599 is too young for 600, and 600 is old enough.
  EXPECT_EQ(pipelines.DropIdleBindings(frame + 7, 8), 0u);
  EXPECT_EQ(pipelines.ReleaseTextures(frame + 599, 600).binding_sets, 0u);
  EXPECT_EQ(pipelines.ReleaseTextures(frame + 600, 600).binding_sets, 2u);
  // The device may hold on to a texture until its work is done, so the count is taken only after
  // waiting.
  context->WaitForIdle();
  EXPECT_EQ(pipelines.CountFreedTextures().count, 1u);  // the other one is held
  pipelines.GetBinding(*entry, Bound(pixel, held), frame, rewritten);
  EXPECT_EQ(pipelines.DropIdleBindings(frame + 8, 8), 1u);
  // Only one set was dropped just now, so a count of zero shows that the two released before it
  // are gone as well.
  EXPECT_EQ(pipelines.binding_set_count(), 0u);
}

TEST_F(CachesTest, GiveAShaderWithManyTexturesALayoutOfItsOwn) {
  const LogLines log;
  const RefPtr<ITexture> target = Target(1, 1);
  const RefPtr<ITextureView> view = Color({10, 5, 0, 15});
  // Every texture takes two places: 17 in the pixel shader need 34, more than 32, and 5 in the
  // vertex shader need 10, more than 8.
  const std::pair<uint32_t, uint32_t> counts[] = {{0, 17}, {0, 18}, {1, 17}, {5, 1}};  // of each stage
  for (const auto& [vertex_textures, pixel_textures] : counts) {
    ShaderCache::Shader& vertex = Triangle(vertex_textures);
    ShaderCache::Shader& pixel = Textured(pixel_textures);
    PipelineCache::Entry* const entry = Pipeline(vertex, pixel);
    ASSERT_TRUE(entry && entry->ready);
    // Each of them is bound as signed and as unsigned.
    EXPECT_TRUE(vertex.texture_binding_words.size() > 8 || pixel.texture_binding_words.size() > 32);
    // The vertex shader's bindings come first, then the pixel shader's.
    Views views = Bound(vertex, view);
    std::ranges::copy(Bound(pixel, view), std::back_inserter(views));
    SetTarget(target);
    Draw(*entry, views, 1);
    // Every texture adds a red of 10, so 17 of them give 170. A binding left empty in the pixel
    // shader would lower the sum, and empty ones in the vertex shader would leave no triangle at
    // all.
    EXPECT_EQ(Read(target)[0].r, 10 * pixel_textures) << vertex_textures << " textures in the vertex shader";
  }
  EXPECT_EQ(pipelines.own_layout_pipelines(), std::size(counts));
  // Four pipelines get such a layout, but the log says so once.
  EXPECT_EQ(log.Matching("has a layout of its own").size(), 1u);
}

TEST_F(CachesTest, RememberWhatTheDeviceRefuses) {
  const LogLines log;
  ShaderCache::Shader& vertex = Triangle();
  ShaderCache::Shader& pixel = Textured(1);
  // Sample counts are powers of two, so no device creates a pipeline with three.
  key.sample_count = 3;
  for (int i = 0; i < 2; ++i) EXPECT_EQ(Pipeline(vertex, pixel), nullptr);
  EXPECT_FALSE(TakeMessages().empty());
  // Both rounds give null but only the first one reaches the device, as the single line shows. The
  // space after the number keeps 1 from matching 10.
  EXPECT_EQ(log.Matching("could not create VeltRenderer draw pipeline 1 ").size(), 1u);
  key.sample_count = 1;
  PipelineCache::Entry* const entry = Pipeline(vertex, pixel);
  ASSERT_NE(entry, nullptr);
  // The refused attempt used up number 1, and its repetition used none.
  EXPECT_STREQ(entry->pipeline->GetName(), "VeltRenderer draw pipeline 2");
}

}  // namespace
}  // namespace velt_renderer
