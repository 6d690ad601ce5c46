/*
 * Runs guest shaders, given as assembly text, on the host device and reads back what they leave.
 * Draw is the centre: it assembles and analyses both stages, derives their modifications from what
 * they use of each other, translates them, builds a pipeline, binds the data and renders. Results
 * come back as colours or in the fixture's members depth, memory_parts and edram. RunPixelProgram
 * wraps Draw for a pixel program on its own and feeds it inputs by pixel position. SpreadSamples
 * and ReadWords each render once more, to bring multisampled textures and buffers into a form that
 * can be read.
 */
#include "guest_draw.h"

#include <bit>
#include <cstring>

#include "tools/microcode/assembler.h"

using namespace rex::graphics;

namespace {

// FetchConstantWord puts 95 in words 0 and 1, and 94 in words 2 and 3. The shader texts name them
// as vf95 and vf94, so text and number have to change together.
constexpr uint32_t kFullScreenNumber = 95;
constexpr uint32_t kInputNumber = 94;

// Where the two words of a vertex fetch constant lie. Texts count them from the end.
constexpr uint32_t FetchConstantWord(uint32_t number) { return (95 - number) * 2; }

// Copies a SPIR-V module without the instructions that belong to the pixel interlock. Nothing
// orders overlapping fragments afterwards, so results are defined only as long as no two of them
// reach the same EDRAM word.
std::vector<uint32_t> WithoutInterlock(const std::vector<uint32_t>& words) {
  std::vector<uint32_t> kept(words.begin(), words.begin() + 5);
  // An instruction's first word has its length in the upper half and the opcode in the lower. The
  // length includes that word, so adding it leads to the next instruction. The five words before
  // are the header.
  for (size_t at = 5; at < words.size(); at += words[at] >> 16) {
    const auto op = static_cast<spv::Op>(words[at] & 0xFFFF);
    // OpExtension goes whatever it names, so the rest of the module mustn't depend on another
    // extension. In OpExecutionMode the mode comes after the entry point, hence the index 2.
    const bool is_dropped =
        op == spv::OpBeginInvocationInterlockEXT || op == spv::OpEndInvocationInterlockEXT ||
        (op == spv::OpCapability && words[at + 1] == spv::CapabilityFragmentShaderPixelInterlockEXT) ||
        (op == spv::OpExecutionMode && words[at + 2] == spv::ExecutionModePixelInterlockOrderedEXT) ||
        op == spv::OpExtension;
    if (!is_dropped) kept.insert(kept.end(), &words[at], &words[at] + (words[at] >> 16));
  }
  return kept;
}

}  // namespace

// The text stops after the position export, so that a caller can append further exports or just
// the final exece. The fetch takes two floats and fills in z = 0 and w = 1.
const char* const kFullScreenVertices = R"(
exec
   vfetch_full r0.xy01, r0.x, vf95, DataFormat=FMT_32_32_FLOAT, Stride=2
alloc position
exec
   max oPos, r0, r0
)";

// Scales of 1 leave positions and colours as the shader computes them; zeros would wipe them out.
GuestDraw::GuestDraw() {
  constants.flags = system_flags::kPositionHasW | 7u << system_flags::kAlphaTestShift;
  constants.vertex_index_max = 0xFFFFFF;
  std::ranges::fill(constants.ndc_scale, 1.0f);
  std::ranges::fill(constants.color_exp_bias, 1.0f);
}

uint32_t GuestDraw::AddWords(std::span<const uint32_t> values) {
  const auto address = static_cast<uint32_t>(memory.size() * 4);
  // The guest is big-endian, so 1.0f, which is 0x3F800000, is stored as 0x0000803F.
  for (const uint32_t value : values) memory.push_back(__builtin_bswap32(value));
  return address;
}

uint32_t GuestDraw::AddVertices(uint32_t number, std::span<const float> values) {
  std::vector<uint32_t> words(values.size());
  std::memcpy(words.data(), values.data(), values.size_bytes());
  const uint32_t address = AddWords(words);
  // Addresses are multiples of 4, which leaves the two low bits free. Setting them also makes the
  // word nonzero for address 0, and Draw relies on that to see whether full-screen vertices were
  // supplied.
  fetch_constants[FetchConstantWord(number)] = address | 3;
  fetch_constants[FetchConstantWord(number) + 1] =
      static_cast<uint32_t>(values.size()) << 2 | 2;  // its size; bytes reversed
  return address;
}

SpirvShaderTranslator::DeviceCaps GuestDrawTest::DeviceCaps() {
  SpirvShaderTranslator::DeviceCaps caps;
  caps.spirv_version = 0x10500;
  caps.max_storage_buffer_range = 0xFFFFFFFF;
  caps.full_draw_index_uint32 = true;
  caps.sample_rate_shading = true;
  return caps;
}

std::unique_ptr<SpirvShader> GuestDrawTest::Analyze(ShaderType type, const std::string& text) {
  const microcode::Program program = microcode::Assemble(static_cast<microcode::ShaderType>(type), text);
  EXPECT_EQ(program.error, "") << text;
  auto shader = std::make_unique<SpirvShader>(type, 0, program.words.data(), program.words.size(), false);
  rex::string::StringBuffer disassembly;
  std::string reason;
  // Draw and Bind depend on facts about the shader, such as the constants and interpolators in
  // use, so analysis comes before both. A failed expectation is reported but doesn't stop the test
  // here.
  EXPECT_TRUE(shader->AnalyzeUcode(disassembly, reason)) << reason;
  return shader;
}

RefPtr<IShader> GuestDrawTest::Translate(SpirvShader& shader, uint64_t modification) {
  Shader::Translation& translation = *shader.TranslationFor(modification);
  EXPECT_TRUE(used_translator->TranslateAnalyzedShader(translation)) << shader.ucode_disassembly;
  std::vector<uint32_t> words(translation.translated_binary.size() / 4);
  std::memcpy(words.data(), translation.translated_binary.data(), words.size() * 4);
  // The interlock is removed first, so patch_module sees the module without it, and what it
  // returns goes to the device.
  if (translator.edram_fragment_interlock) words = WithoutInterlock(words);
  if (patch_module) words = patch_module(shader.type, std::move(words));
  ShaderCreateInfo info;
  info.ByteCode = words.data();
  info.ByteCodeSize = words.size() * 4;
  info.Desc.Name = "translated shader";
  info.Desc.ShaderType = shader.type == ShaderType::kPixel ? SHADER_TYPE_PIXEL : SHADER_TYPE_VERTEX;
  return device->CreateShader(info);
}

RefPtr<IBuffer> GuestDrawTest::Buffer(const void* data, size_t size, BIND_FLAGS bind) {
  BufferDesc desc;
  desc.Name = "guest data";
  desc.Size = size;
  desc.BindFlags = bind;
  // A buffer that a shader writes can't be immutable.
  desc.Usage = bind & BIND_UNORDERED_ACCESS ? USAGE_DEFAULT : USAGE_IMMUTABLE;
  if (bind & BIND_SHADER_RESOURCE) desc.Mode = BUFFER_MODE_RAW;
  const BufferData initial{data, size};
  return device->CreateBuffer(desc, &initial);
}

void GuestDrawTest::Bind(IShaderResourceBinding* binding, const GuestDraw& draw, SHADER_TYPE stage,
                         const SpirvShader& shader) {
  const auto set = [&](const std::string& name, IDeviceObject* object) {
    // A variable is missing when the stage doesn't use it, so one list of names serves both
    // stages.
    if (IShaderResourceVariable* const variable = binding->GetVariableByName(stage, name.c_str()))
      variable->Set(object);
  };
  const auto set_constants = [&](const char* name, const void* data, size_t size) {
    set(name, Buffer(data, size, BIND_UNIFORM_BUFFER));
  };
  set("XeSharedMemory", Buffer(draw.memory.data(), draw.memory.size() * 4, BIND_SHADER_RESOURCE)
                            ->GetDefaultView(BUFFER_VIEW_SHADER_RESOURCE));
  set_constants("XeSystemConstants", &draw.constants, sizeof draw.constants);
  set_constants("XeFetchConstants", &draw.fetch_constants, sizeof draw.fetch_constants);
  std::array<uint32_t, 40> bool_loop_constants;
  // The inner copy runs first and returns where it stopped, so the loop constants follow the bool
  // constants directly. Together they mustn't exceed the 40 words.
  std::ranges::copy(draw.loop_constants, std::ranges::copy(draw.bool_constants, bool_loop_constants.begin()).out);
  set_constants("XeBoolLoopConstants", &bool_loop_constants, sizeof bool_loop_constants);

  // Only those that the shader uses, one after the other.
  std::vector<Float4> packed;
  const auto& constants = stage == SHADER_TYPE_PIXEL ? draw.pixel_constants : draw.vertex_constants;
  for (size_t i = 0; i < constants.size(); ++i) {
    // float_constants_used is a bitmap with 64 constants to a word: c255 is bit 63 of word 3. A
    // shader that uses c0, c254 and c255 gets them as elements 0, 1 and 2.
    if (shader.float_constants_used[i / 64] >> i % 64 & 1) packed.push_back(constants[i]);
  }
  if (!packed.empty()) set_constants("XeFloatConstants", packed.data(), packed.size() * sizeof(Float4));
  for (const auto& [name, object] : draw.resources) set(name, object);
}

// The draw is taken by value because it is completed here: vertices, modifications and the EDRAM
// view are added without touching the caller's copy.
std::array<std::vector<Float4>, 4> GuestDrawTest::Draw(GuestDraw draw) {
  if (!draw.fetch_constants[FetchConstantWord(kFullScreenNumber)])
    draw.AddVertices(kFullScreenNumber, std::array{-1.f, 1.f, 3.f, 1.f, -1.f, -3.f});
  // Both stages are analysed before either is translated, because the masks below need facts about
  // both.
  const auto vertex = Analyze(ShaderType::kVertex, draw.vertex);
  const auto pixel = Analyze(ShaderType::kPixel, draw.pixel);

  // What one stage reads of the other, as draws find it out.
  const uint32_t generated = draw.pixel_modification.param_gen_register;
  const bool generates = draw.pixel_modification.param_gen_enable;
  uint32_t generated_slot;
  const uint32_t read = pixel->PixelInputMask(generates ? 1u << 18 : 0, generated << 8, generated_slot);
  // The stages must agree on their interface, so they get the same mask. If the pixel shader reads
  // interpolators 0 and 1 but the vertex shader writes only 0, the mask is 1.
  draw.vertex_modification.interpolator_mask = draw.pixel_modification.interpolator_mask =
      read & vertex->interpolators_written;
  constexpr uint32_t kAllRegisters = 64;
  // Registers addressed through an index can't be counted beforehand, so such a shader gets the
  // full set.
  draw.vertex_modification.dynamic_register_count = vertex->uses_dynamic_registers ? kAllRegisters : 0;
  draw.pixel_modification.dynamic_register_count = pixel->uses_dynamic_registers ? kAllRegisters : 0;

  const RefPtr<IShader> host_vertex = Translate(*vertex, draw.vertex_modification.Word());
  const RefPtr<IShader> host_pixel = Translate(*pixel, draw.pixel_modification.Word());
  GraphicsPipelineStateCreateInfo info = PipelineInfo(host_vertex, host_pixel);
  info.GraphicsPipeline.PrimitiveTopology = draw.topology;
  info.GraphicsPipeline.SampleCount = static_cast<uint8_t>(draw.sample_count);
  info.GraphicsPipeline.NumRenderTargets = 4;
  info.GraphicsPipeline.BlendDesc.IndependentBlendEnable = true;
  std::array<RefPtr<ITexture>, 4> targets;
  std::array<ITextureView*, 4> views = {};
  for (size_t i = 0; i < targets.size(); ++i) {
    // An unwritten target keeps its slot, without format, texture or view, so the others stay at
    // the index that the shader writes.
    if (!(pixel->color_targets_written >> i & 1)) {
      info.GraphicsPipeline.BlendDesc.RenderTargets[i].RenderTargetWriteMask = COLOR_MASK_NONE;
      info.GraphicsPipeline.RTVFormats[i] = TEX_FORMAT_UNKNOWN;
      continue;
    }
    info.GraphicsPipeline.RTVFormats[i] = TEX_FORMAT_RGBA32_FLOAT;
    // The shader writes its colours to the EDRAM buffer instead. The host targets stay attached
    // with their writes masked off, and still give the pass its size and sample count.
    if (translator.edram_fragment_interlock) {
      info.GraphicsPipeline.BlendDesc.RenderTargets[i].RenderTargetWriteMask = COLOR_MASK_NONE;
    }
    TextureDesc desc;
    desc.Name = "colour target";
    desc.Width = draw.width;
    desc.Height = draw.height;
    desc.SampleCount = draw.sample_count;
    desc.Format = TEX_FORMAT_RGBA32_FLOAT;
    desc.BindFlags = BIND_RENDER_TARGET | BIND_SHADER_RESOURCE;
    targets[i] = device->CreateTexture(desc);
    views[i] = targets[i]->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET);
  }
  RefPtr<ITexture> depth_target;
  if (draw.has_depth) {
    info.GraphicsPipeline.DSVFormat = TEX_FORMAT_D32_FLOAT;
    info.GraphicsPipeline.DepthStencilDesc.DepthEnable = true;
    info.GraphicsPipeline.DepthStencilDesc.DepthFunc = COMPARISON_FUNC_ALWAYS;
    depth_target = Target(draw.width, draw.height, TEX_FORMAT_D32_FLOAT, BIND_DEPTH_STENCIL);
  }
  ITextureView* const depth_view = depth_target ? depth_target->GetDefaultView(TEXTURE_VIEW_DEPTH_STENCIL) : nullptr;
  const RefPtr<IPipelineState> pipeline = device->CreateGraphicsPipelineState(info);
  std::array<std::vector<Float4>, 4> results;
  // The caller gets four empty vectors, and RunPixelProgram then leaves its outputs at their
  // initial values.
  if (!pipeline) {
    ADD_FAILURE() << "no pipeline";
    return results;
  }

  const RefPtr<IShaderResourceBinding> binding = pipeline->CreateShaderResourceBinding();
  RefPtr<IBuffer> edram_buffer;
  if (translator.edram_fragment_interlock) {
    // Writable for the shader, and also a shader resource because ReadWords reads it as one. The
    // view has to be in the resources before Bind hands them out.
    edram_buffer = Buffer(edram.data(), edram.size() * 4, BIND_UNORDERED_ACCESS | BIND_SHADER_RESOURCE);
    draw.resources["XeEdram"] = edram_buffer->GetDefaultView(BUFFER_VIEW_UNORDERED_ACCESS);
  }
  Bind(binding, draw, SHADER_TYPE_VERTEX, *vertex);
  Bind(binding, draw, SHADER_TYPE_PIXEL, *pixel);
  std::vector<RefPtr<IBuffer>> written_memory;
  // A shader that exports memory sees it as an array of writable buffers. Each element starts as
  // its own copy of the memory, so memory_parts shows which element a write went to.
  if (pixel->memexport_written_mask) {
    IShaderResourceVariable* const parts = binding->GetVariableByName(SHADER_TYPE_PIXEL, "XeSharedMemory");
    for (uint32_t i = 0; i < parts->GetResourceDesc().ArraySize; ++i) {
      written_memory.push_back(
          Buffer(draw.memory.data(), draw.memory.size() * 4, BIND_UNORDERED_ACCESS | BIND_SHADER_RESOURCE));
      parts->Set(written_memory[i]->GetDefaultView(BUFFER_VIEW_UNORDERED_ACCESS), i);
    }
  }
  context->SetRenderTargets(4, views.data(), depth_view, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  for (ITextureView* const view : views) {
    if (view) context->ClearRenderTarget(view, draw.background.data(), RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  }
  context->SetPipelineState(pipeline);
  context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  if (draw.indices.empty()) {
    context->Draw({draw.vertex_count});
  } else {
    const RefPtr<IBuffer> indices = Buffer(draw.indices.data(), draw.indices.size() * 4, BIND_INDEX_BUFFER);
    context->SetIndexBuffer(indices, 0, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->DrawIndexed({static_cast<uint32_t>(draw.indices.size())});
  }
  if (depth_target) {
    const std::vector<uint8_t> bytes = ReadBytes(depth_target);
    depth.resize(bytes.size() / sizeof(float));
    std::memcpy(depth.data(), bytes.data(), bytes.size());
  }
  // Cleared even when nothing was exported, so parts from an earlier draw don't remain.
  memory_parts.clear();
  for (IBuffer* const part : written_memory) memory_parts.push_back(ReadWords(part));
  if (edram_buffer) {
    // The next draw starts from these contents unless the test resets them. The vectors returned
    // are empty, as the host targets were masked.
    edram = ReadWords(edram_buffer);
    return results;
  }
  for (size_t i = 0; i < targets.size(); ++i) {
    if (!targets[i]) continue;
    // With several samples the rows are wider: sample s of pixel (x, y) is element (y * width + x)
    // * sample_count + s.
    const std::vector<uint8_t> bytes = ReadBytes(draw.sample_count > 1 ? SpreadSamples(targets[i]) : targets[i]);
    results[i].resize(bytes.size() / sizeof(Float4));
    std::memcpy(results[i].data(), bytes.data(), bytes.size());
  }
  return results;
}

// A plain texture with the samples of each pixel side by side.
RefPtr<ITexture> GuestDrawTest::SpreadSamples(ITexture* texture) {
  const TextureDesc& desc = texture->GetDesc();
  // Written into the shader text as a number, to divide columns into pixel and sample: with 4
  // samples, column 166 shows sample 166 % 4 = 2 of pixel 166 / 4 = 41.
  const std::string count = std::to_string(desc.SampleCount);
  GraphicsPipelineStateCreateInfo info = PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL,
                                                                                                      R"(#version 450
        layout(location = 0) out vec4 color;
        uniform sampler2DMS samples;
        void main() {
          ivec2 place = ivec2(gl_FragCoord.xy);
          color = texelFetch(samples, ivec2(place.x / )" + count + ", place.y), place.x % " + count + "); }"));
  info.GraphicsPipeline.RTVFormats[0] = desc.Format;
  const RefPtr<IPipelineState> pipeline = device->CreateGraphicsPipelineState(info);
  const RefPtr<IShaderResourceBinding> binding = pipeline->CreateShaderResourceBinding();
  binding->GetVariableByName(SHADER_TYPE_PIXEL, "samples")->Set(texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
  const RefPtr<ITexture> spread = Target(desc.Width * desc.SampleCount, desc.Height, desc.Format);
  SetTarget(spread);
  context->SetPipelineState(pipeline);
  context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  context->Draw({3});
  return spread;
}

// Draws the buffer into an integer texture, one word to a pixel and row by row, which keeps the
// bits as they are. The buffer needs BIND_SHADER_RESOURCE for this.
std::vector<uint32_t> GuestDrawTest::ReadWords(IBuffer* buffer) {
  // The shader text repeats this width as 1024, so both have to change together.
  constexpr uint32_t kWidth = 1024;
  const auto count = static_cast<uint32_t>(buffer->GetDesc().Size / 4);
  GraphicsPipelineStateCreateInfo info =
      PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, R"(#version 450
        layout(location = 0) out uint word;
        readonly buffer Words { uint words[]; };
        void main() { word = words[uint(gl_FragCoord.x) + uint(gl_FragCoord.y) * 1024]; })"));
  info.GraphicsPipeline.RTVFormats[0] = TEX_FORMAT_R32_UINT;
  const RefPtr<IPipelineState> pipeline = device->CreateGraphicsPipelineState(info);
  const RefPtr<IShaderResourceBinding> binding = pipeline->CreateShaderResourceBinding();
  binding->GetVariableByName(SHADER_TYPE_PIXEL, "Words")->Set(buffer->GetDefaultView(BUFFER_VIEW_SHADER_RESOURCE));
  // Rounded up to whole rows: 1500 words take 2 rows of 1024. The pixels past the end are drawn
  // too, but are cut off below.
  const RefPtr<ITexture> target = Target(kWidth, (count + kWidth - 1) / kWidth, TEX_FORMAT_R32_UINT);
  SetTarget(target);
  context->SetPipelineState(pipeline);
  context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  context->Draw({3});
  const std::vector<uint8_t> bytes = ReadBytes(target);
  std::vector<uint32_t> words(count);
  std::memcpy(words.data(), bytes.data(), words.size() * 4);
  return words;
}

std::vector<GuestDrawTest::ProgramOutput> GuestDrawTest::RunPixelProgram(const std::string& body,
                                                                         std::span<const ProgramInput> inputs,
                                                                         GuestDraw draw) {
  // The pixel's position chooses its input: r15 is the number, from x + y * width.
  constexpr uint32_t kWidth = 64;
  // Built once, as it doesn't depend on the call. With c255 = {1, 64, 0, 0} and c254 = 0, pixel
  // (5, 2) gets 5 + 2 * 64 = 133. Every fetch reads r15.x, so the register is cleared only after
  // the last one.
  static const std::string kPrologue = [] {
    std::string text = "exec\n   dp2add r15.x, r15, c255, c254\n";
    // Stride and offset count words: an input is kInputs vectors of 4 floats, and register i takes
    // vector i.
    for (size_t i = 0; i < kInputs; ++i) {
      text += "   vfetch_full r" + std::to_string(i) +
              ", r15.x, vf94, DataFormat=FMT_32_32_32_32_FLOAT, Stride=" + std::to_string(kInputs * 4) +
              ", Offset=" + std::to_string(i * 4) + "\n";
    }
    return text + "   max r15, c254, c254\n";
  }();
  draw.vertex = std::string(kFullScreenVertices) + "exece\n";
  draw.pixel = kPrologue + body;
  draw.pixel_modification.param_gen_enable = 1;
  draw.pixel_modification.param_gen_register = 15;
  // These two constants belong to the prologue and replace whatever a test stored there.
  draw.pixel_constants[255] = {1, kWidth, 0, 0};
  draw.pixel_constants[254] = {};
  draw.width = kWidth;
  // Rounded up, so 65 inputs take two rows; the pixels after the last input are drawn but not
  // reported.
  draw.height = static_cast<uint32_t>((inputs.size() + kWidth - 1) / kWidth);
  // The inputs are passed as one run of floats, so ProgramInput has to be an array without
  // padding. There must be at least one input, as inputs[0] is read.
  draw.AddVertices(kInputNumber, std::span(inputs[0][0].data(), inputs.size() * kInputs * 4));
  const auto targets = Draw(draw);
  std::vector<ProgramOutput> outputs(inputs.size());
  for (size_t i = 0; i < inputs.size(); ++i) {
    for (size_t target = 0; target < 4; ++target) {
      // Empty for targets that the program doesn't write and for EDRAM draws; those outputs keep
      // their initial value. Otherwise i fits both sides, since pixels and inputs count row by row
      // over the same width.
      if (!targets[target].empty()) outputs[i][target] = targets[target][i];
    }
  }
  return outputs;
}
