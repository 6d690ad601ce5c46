// Every way to write a place, after every other: the second wins. The layers tell when the GPU might exchange the two.
#include <cstring>
#include <functional>

#include "kit_test.h"

namespace {

// Lets the library move a resource into the state that a call needs. The tests place no barriers
// themselves, so the order of two writes depends on the ones the library places.
constexpr auto kTransition = RESOURCE_STATE_TRANSITION_MODE_TRANSITION;

// One way to write. It has to leave the four bytes of the pixel in the one place that the test
// reads back, whatever was bound or written before.
struct Writer {
  const char* what;
  std::function<void(const Pixel&)> write;
};

class WritesTest : public KitTest {
 protected:
  // A pipeline whose shader takes a colour, with its one binding.
  struct Program {
    // Kept because a binding looks up its variables by stage and name.
    SHADER_TYPE stage;
    RefPtr<IPipelineState> pipeline;
    RefPtr<IShaderResourceBinding> binding;
  };
  static constexpr const char* kWhite = "#version 450\nlayout(location = 0) out vec4 c; void main() { c = vec4(1); }";

  // Puts the shader together from the push constants, the declarations and the body, in this
  // order, so both texts can use "value". A pixel shader is paired with the full-screen vertex
  // shader, and a vertex shader with one that paints white.
  Program MakeProgram(SHADER_TYPE stage, const std::string& declarations, const std::string& body) {
    const std::string source = "#version 450\nlayout(push_constant) uniform Value { vec4 value; };" + declarations +
                               "void main() { " + body + " }";
    IShader* const shader = Shader(stage, source, false);
    Program program{stage, nullptr, nullptr};
    if (stage == SHADER_TYPE_COMPUTE) {
      ComputePipelineStateCreateInfo info;
      info.Name = "test compute";
      info.pCS = shader;
      // Variables are static by default, and those are set on the pipeline. Dynamic ones are found
      // through the binding, where Run and the tests look for them.
      info.ResourceLayout.DefaultVariableType = SHADER_RESOURCE_VARIABLE_TYPE_DYNAMIC;
      program.pipeline = device->CreateComputePipelineState(info);
    } else {
      const bool is_vertex = stage == SHADER_TYPE_VERTEX;
      IShader* const vertex = is_vertex ? shader : Shader(SHADER_TYPE_VERTEX, kFullScreen);
      IShader* const pixel = is_vertex ? Shader(SHADER_TYPE_PIXEL, kWhite) : shader;
      program.pipeline = device->CreateGraphicsPipelineState(PipelineInfo(vertex, pixel));
    }
    program.binding = program.pipeline->CreateShaderResourceBinding();
    return program;
  }

  // Without a target the program is dispatched as a compute shader, with one it is drawn. The
  // target has to fit the program's stage, which isn't checked here.
  void Run(const Program& program, const Pixel& pixel, ITexture* target) {
    // An 8-bit normalized format stores value * 255 rounded, so a byte n passed as n / 255 comes
    // back as n.
    const float value[4] = {pixel.r / 255.f, pixel.g / 255.f, pixel.b / 255.f, pixel.a / 255.f};
    context->SetPipelineState(program.pipeline);
    program.binding->GetVariableByName(program.stage, "Value")->SetInlineConstants(value, 0, 4);
    if (target) BindTarget(target);
    context->CommitShaderResources(program.binding, kTransition);
    if (target) {
      // Three vertices make one triangle. A vertex shader that stores therefore runs for each of
      // them and writes the same value again.
      context->Draw({3});
    } else {
      context->DispatchCompute(1, 1, 1);
    }
  }

  void BindTarget(ITexture* target) {
    ITextureView* view = target->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET);
    context->SetRenderTargets(1, &view, nullptr, kTransition);
  }

  void Update(ITexture* texture, const Pixel& pixel) {
    context->UpdateTexture(texture, 0, 0, {0, 1, 0, 1}, {.pData = &pixel, .Stride = 4}, kTransition, kTransition);
  }

  // Tries each pair of writers in both orders, and each writer after itself. The red byte counts
  // the writes: the first pair writes 1 and then 2, the next round 3 and then 4. Seven writers
  // make 7 * 7 * 2 * 2 = 196 writes, which a byte can still count, so an old value can't pass for
  // the last one. Green tells a first write (1) from a second (4).
  void ExpectOrder(std::span<const Writer> writers, const std::function<Pixel()>& read) {
    uint8_t number = 0;
    for (const Writer& first : writers) {
      for (const Writer& second : writers) {
        // Without the flush the two writes can be recorded together; with it the first is handed
        // over before the second is recorded.
        for (const bool is_flushed : {false, true}) {
          first.write({++number, 1, 2, 3});
          if (is_flushed) context->Flush();
          const Pixel last{++number, 4, 5, 6};
          second.write(last);
          EXPECT_EQ(read(), last) << first.what << ", then " << second.what;
          // Taken after the read, so that complaints about either write or the read itself are put
          // down to this pair.
          EXPECT_EQ(TakeMessages(), std::vector<std::string>()) << first.what << ", then " << second.what;
        }
      }
    }
  }
};

TEST_F(WritesTest, TexturesKeepTheLast) {
  // One texture has to allow all these uses, since the writers reach it as a target and as a
  // storage image.
  constexpr auto kAll = BIND_RENDER_TARGET | BIND_SHADER_RESOURCE | BIND_UNORDERED_ACCESS;
  const auto texture = Target(1, 1, TEX_FORMAT_RGBA8_UNORM, kAll), other = Target(1, 1);
  const char* const kImage = "layout(rgba8) uniform writeonly image2D image;";
  const Program drawing = MakeProgram(SHADER_TYPE_PIXEL, "layout(location = 0) out vec4 color;", "color = value;");
  // Has no colour output: it changes the texture through imageStore alone, while a different
  // texture is bound as the target.
  const Program storing = MakeProgram(SHADER_TYPE_PIXEL, kImage, "imageStore(image, ivec2(0), value);");
  const Program computing = MakeProgram(SHADER_TYPE_COMPUTE, kImage, "imageStore(image, ivec2(0), value);");
  // The image is bound once and stays so for all later runs. The drawing program has no such
  // variable, as it reaches the texture as its target.
  for (const Program* program : {&storing, &computing}) {
    program->binding->GetVariableByName(program->stage, "image")
        ->Set(texture->GetDefaultView(TEXTURE_VIEW_UNORDERED_ACCESS));
  }
  const auto clear = [&](const Pixel& pixel) {
    const float value[4] = {pixel.r / 255.f, pixel.g / 255.f, pixel.b / 255.f, pixel.a / 255.f};
    context->ClearRenderTarget(texture->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET), value, kTransition);
  };
  // The two clears differ in what is bound: one clears the texture while another is the target,
  // the other while it is the target itself. The copy fills its source anew each time, so the
  // source changes its state as well.
  const Writer writers[] = {{"update", [&](const Pixel& pixel) { Update(texture, pixel); }},
                            {"copy",
                             [&](const Pixel& pixel) {
                               Update(other, pixel);
                               context->CopyTexture(other, 0, 0, texture, 0, 0, kTransition);
                             }},
                            {"clear",
                             [&](const Pixel& pixel) {
                               BindTarget(other);
                               clear(pixel);
                             }},
                            {"clear as the target",
                             [&](const Pixel& pixel) {
                               BindTarget(texture);
                               clear(pixel);
                             }},
                            {"draw", [&](const Pixel& pixel) { Run(drawing, pixel, texture); }},
                            {"store in a draw", [&](const Pixel& pixel) { Run(storing, pixel, other); }},
                            {"dispatch", [&](const Pixel& pixel) { Run(computing, pixel, nullptr); }}};
  ExpectOrder(writers, [&] { return Read(texture)[0]; });
}

TEST_F(WritesTest, BuffersKeepTheLast) {
  BufferDesc desc;
  desc.Name = "test buffer";
  desc.Size = 64;
  desc.BindFlags = BIND_SHADER_RESOURCE | BIND_UNORDERED_ACCESS;
  desc.Mode = BUFFER_MODE_RAW;
  const auto buffer = device->CreateBuffer(desc), other = device->CreateBuffer(desc);
  const auto target = Target(1, 1), result = Target(1, 1);
  const char* const kWords = "layout(std430) buffer Words { uint words[]; };";
  // packUnorm4x8 puts x into the lowest byte. In memory the word then has the bytes r, g, b, a,
  // the same as a Pixel that is copied in.
  const char* const kStore = "words[1] = packUnorm4x8(value);";
  const Program computing = MakeProgram(SHADER_TYPE_COMPUTE, kWords, kStore);
  const Program shading = MakeProgram(SHADER_TYPE_PIXEL, kWords, kStore);
  // The three vertices fall on one point, so the triangle covers nothing and the store is what
  // remains of the draw.
  const Program placing = MakeProgram(SHADER_TYPE_VERTEX, kWords, std::string("gl_Position = vec4(0); ") + kStore);
  for (const Program* program : {&computing, &shading, &placing}) {
    program->binding->GetVariableByName(program->stage, "Words")
        ->Set(buffer->GetDefaultView(BUFFER_VIEW_UNORDERED_ACCESS));
  }
  // These write bytes 4 to 7 of the buffer, which are words[1]. The copy takes them from offset 8
  // of the other buffer, so a mix-up of source and destination offsets would show.
  const Writer writers[] = {
      {"update", [&](const Pixel& pixel) { context->UpdateBuffer(buffer, 4, sizeof pixel, &pixel, kTransition); }},
      {"copy",
       [&](const Pixel& pixel) {
         context->UpdateBuffer(other, 8, sizeof pixel, &pixel, kTransition);
         context->CopyBuffer(other, 8, buffer, 4, sizeof pixel, kTransition);
       }},
      {"dispatch", [&](const Pixel& pixel) { Run(computing, pixel, nullptr); }},
      {"pixel shader", [&](const Pixel& pixel) { Run(shading, pixel, target); }},
      {"vertex shader", [&](const Pixel& pixel) { Run(placing, pixel, target); }}};
  ExpectOrder(writers, [&] {
    // The word goes through a texture of one pixel, so that Read can return it as a Pixel like in
    // the test above.
    context->UpdateTexture(result, 0, 0, {0, 1, 0, 1}, {.pSrcBuffer = buffer, .SrcOffset = 4, .Stride = 4}, kTransition,
                           kTransition);
    return Read(result)[0];
  });
}

}  // namespace
