// Translates the built-in title's shaders, has the device compile the modules, and prints what either takes. The device
// is timed from the pipeline's creation to the end of a first draw: some compile no earlier. Run it without the
// validation layers:
//   wine build/windows/bench/bench_shader_translation.exe platform/title/shaders
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "graphics/spirv/spirv_shader_translator.h"
#include "graphics_kit/vulkan.h"
#include "kit_shaders.h"
#include "tools/microcode/assembler.h"

using namespace Diligent;
using namespace rex::graphics;

namespace {

constexpr int kRounds = 100;  // of the translation, which is too short to time alone

using Clock = std::chrono::steady_clock;
double Microseconds(Clock::time_point start) {
  return std::chrono::duration<double, std::micro>(Clock::now() - start).count();
}

// What stays the same between the measurements. A translated shader is one stage only, so Compile
// completes the pipeline with the plain shader of the other stage.
struct Scene {
  RefPtr<IRenderDevice> device;
  RefPtr<IDeviceContext> context;
  RefPtr<ITexture> target;
  RefPtr<IShader> vertex, pixel;  // for the other stage

  Scene() {
    EngineVkCreateInfo info;
    // Optional, so that a device without the feature is still created.
    info.FeaturesVk.DynamicRendering = DEVICE_FEATURE_STATE_OPTIONAL;
    GetEngineFactoryVk()->CreateDeviceAndContextsVk(info, &device, &context);
    if (!device) std::exit(1);
    TextureDesc desc;
    desc.Name = "target";
    // With a single pixel to fill, drawing adds next to nothing to the time that Compile takes.
    desc.Width = desc.Height = 1;
    desc.Format = TEX_FORMAT_RGBA8_UNORM;
    desc.BindFlags = BIND_RENDER_TARGET;
    target = device->CreateTexture(desc);
    // Vertices 0, 1 and 2 land at (-1, -1), (1, 3) and (3, -1). The triangle leaves a corner of
    // the target out but covers (0, 0), the centre of its one pixel, so that a pixel shader does
    // run.
    vertex = CompileShader(device, SHADER_TYPE_VERTEX, R"(#version 450
      void main() { gl_Position = vec4(gl_VertexIndex * 2 - 1, gl_VertexIndex % 2 * 4 - 1, 0, 1); })");
    pixel = CompileShader(device, SHADER_TYPE_PIXEL,
                          "#version 450\nlayout(location = 0) out vec4 color; void main() { color = vec4(1); }");
  }

  // Takes the module through shader, pipeline, binding and a first draw, and gives the
  // microseconds for all of it. Only the type of the shader is read: it decides which stage is the
  // translated one.
  double Compile(const Shader& shader, const std::vector<uint8_t>& module) {
    const bool is_pixel = shader.type == ShaderType::kPixel;
    const Clock::time_point start = Clock::now();
    ShaderCreateInfo shader_info;
    shader_info.ByteCode = module.data();
    shader_info.ByteCodeSize = module.size();
    shader_info.Desc.Name = "translated";
    shader_info.Desc.ShaderType = is_pixel ? SHADER_TYPE_PIXEL : SHADER_TYPE_VERTEX;
    const RefPtr<IShader> translated = device->CreateShader(shader_info);
    GraphicsPipelineStateCreateInfo info;
    info.Name = "translated";
    info.pVS = is_pixel ? vertex : translated;
    info.pPS = is_pixel ? translated : pixel;
    // Mutable variables belong to the binding, not to the pipeline, so the binding can be made
    // without setting static resources first.
    info.ResourceLayout.DefaultVariableType = SHADER_RESOURCE_VARIABLE_TYPE_MUTABLE;
    info.GraphicsPipeline.NumRenderTargets = 1;
    info.GraphicsPipeline.RTVFormats[0] = TEX_FORMAT_RGBA8_UNORM;
    // The winding of a translated vertex shader's triangles isn't known here, and culling would
    // drop half of the cases before the pixel stage.
    info.GraphicsPipeline.RasterizerDesc.CullMode = CULL_MODE_NONE;
    info.GraphicsPipeline.DepthStencilDesc.DepthEnable = false;
    const RefPtr<IPipelineState> pipeline = device->CreateGraphicsPipelineState(info);
    const RefPtr<IShaderResourceBinding> binding = pipeline->CreateShaderResourceBinding();
    ITextureView* view = target->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET);
    context->SetRenderTargets(1, &view, nullptr, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->SetPipelineState(pipeline);
    context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->Draw({3});
    // Draw only records. Submitting and waiting is what brings a compilation put off until the
    // first draw into the measured time.
    context->WaitForIdle();
    return Microseconds(start);
  }
};

}  // namespace

int main(int argc, char** argv) {
  // The comma expression prints the usage and then yields 1 as the exit code.
  if (argc < 2) return std::puts("usage: bench_shader_translation FOLDER"), 1;
  Scene scene;
  SpirvShaderTranslator::DeviceCaps caps;
  caps.spirv_version = 0x10500;
  caps.max_storage_buffer_range = 0xFFFFFFFF;
  caps.full_draw_index_uint32 = caps.sample_rate_shading = true;
  SpirvShaderTranslator translator(caps);
  double all_translation = 0, all_compilation = 0;
  std::printf("%-20s %10s %14s %12s\n", "shader", "words", "translated us", "compiled us");
  for (const auto& entry : std::filesystem::directory_iterator(argv[1])) {
    std::ifstream file(entry.path());
    const std::string text(std::istreambuf_iterator<char>(file), {});
    // Any other extension counts as a vertex shader, so the folder may hold nothing but shader
    // sources.
    const ShaderType type = entry.path().extension() == ".pixel" ? ShaderType::kPixel : ShaderType::kVertex;
    // The cast maps nothing: both enums have to give the two stages the same values. Assembling is
    // done before the clock starts and isn't part of the translation's time.
    const microcode::Program program = microcode::Assemble(static_cast<microcode::ShaderType>(type), text);

    std::vector<uint8_t> module;
    const Clock::time_point start = Clock::now();
    // Each round builds its shader anew, so that the analysis is repeated as well and no finished
    // translation is found. The module of the last round is the one compiled below.
    for (int i = 0; i < kRounds; ++i) {
      SpirvShader shader(type, 0, program.words.data(), program.words.size(), false);
      rex::string::StringBuffer disassembly;
      std::string reason;
      shader.AnalyzeUcode(disassembly, reason);
      Shader::Translation& translation = *shader.TranslationFor(0);
      translator.TranslateAnalyzedShader(translation);
      module = translation.translated_binary;
    }
    const double translation = Microseconds(start) / kRounds;
    // This shader without any words only carries the type. The device compiles once and not in
    // rounds, since a driver may keep its results and answer later rounds from them.
    const double compilation = scene.Compile(Shader(type, 0, nullptr, 0, false), module);
    std::printf("%-20s %10zu %14.0f %12.0f\n", entry.path().filename().string().c_str(), program.words.size(),
                translation, compilation);
    all_translation += translation;
    all_compilation += compilation;
  }
  // A ratio of sums, in which long shaders weigh more: 100 and 300 us of translation beside 1000
  // and 9000 us of compilation give 4 %, not the mean of 10 % and 3.3 %.
  std::printf("translating takes %.1f %% of what the device takes to compile\n",
              100 * all_translation / all_compilation);
}
