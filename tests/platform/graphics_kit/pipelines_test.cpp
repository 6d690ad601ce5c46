// Asynchronous pipelines, and pipelines linked from cached parts.
#include <future>

#include "kit_test.h"

namespace {

// Holds what the linking tests share: shaders, a signature and a create info that fit together.
// The signature names its constant buffer as the vertex shader names its block, Depth, and the two
// must stay the same for the block to find its resource.
class PipelinesTest : public KitTest {
 protected:
  // A triangle over the left half at depth 0.5, and one turned the other way over the right half.
  static constexpr const char* kTwoFaces = R"(#version 450
    layout(std140) uniform Depth { vec4 slope; };
    void main() {
      int corner = gl_VertexIndex % 3;
      bool turned = gl_VertexIndex >= 3;
      vec2 p = vec2((corner << 1) & 2, corner & 2);
      if (turned) p = p.yx;
      gl_Position = vec4(turned ? p.x : p.x - 1, p.y * 2 - 1, 0.5 + slope.x * (p.y - 0.5), 1);
    })";
  static constexpr const char* kWhite = R"(#version 450
    layout(location = 0) out vec4 color;
    void main() { color = vec4(1); })";

  // The counts run on while the device lives, so tests compare running totals or the difference
  // between two calls.
  PipelineLibraryStatistics Statistics() {
    PipelineLibraryStatistics statistics;
    QueryInterface<IRenderDeviceVk>(device)->GetPipelineLibraryStatistics(statistics);
    return statistics;
  }

  RefPtr<IPipelineResourceSignature> Signature() {
    PipelineResourceDesc resource{SHADER_TYPE_VERTEX, "Depth", SHADER_RESOURCE_TYPE_CONSTANT_BUFFER, 1,
                                  SHADER_RESOURCE_VARIABLE_TYPE_STATIC};
    PipelineResourceSignatureDesc desc;
    desc.Name = "test signature";
    desc.Resources = &resource;
    desc.NumResources = 1;
    return device->CreatePipelineResourceSignature(desc);
  }

  // The info keeps the address of the caller's pointer as an array of one, so that variable must
  // outlive the info. This is why the tests name a raw_signature: a RefPtr given here would be
  // converted to a temporary that is gone after the call.
  static GraphicsPipelineStateCreateInfo LinkedInfo(IShader* vertex, IShader* pixel,
                                                    IPipelineResourceSignature* const& signature) {
    GraphicsPipelineStateCreateInfo info = PipelineInfo(vertex, pixel);
    info.Flags = PSO_CREATE_FLAG_ASYNCHRONOUS | PSO_CREATE_FLAG_LINK_FROM_PARTS;
    info.ppResourceSignatures = &signature;
    info.ResourceSignaturesCount = 1;
    // Needed for linking: the test below turns it off and gets a pipeline that is made whole.
    info.GraphicsPipeline.RasterizerDesc.ScissorEnable = true;
    return info;
  }
};

TEST_F(PipelinesTest, PartsAreMadeOnceAndReused) {
  Open(LinkingInfo());
  const auto signature = Signature();
  IPipelineResourceSignature* const raw_signature = signature;
  const auto vertex = Shader(SHADER_TYPE_VERTEX, kTwoFaces);
  const auto white = Shader(SHADER_TYPE_PIXEL, kWhite);
  const auto grey =
      Shader(SHADER_TYPE_PIXEL, "#version 450\nlayout(location = 0) out vec4 c; void main() { c = vec4(0.5); }");
  const auto make = [&](const GraphicsPipelineStateCreateInfo& info) {
    const auto pipeline = device->CreateGraphicsPipelineState(info);
    // Passing true waits for the asynchronous creation to end.
    EXPECT_EQ(pipeline->GetStatus(true), PIPELINE_STATE_STATUS_READY);
    return pipeline;
  };
  // All five counts are compared at once, so a failure prints them together. The extra parentheses
  // keep the macro from splitting its arguments at the commas in the braces.
  const auto expect = [&](uint32_t made, uint32_t reused, uint32_t linked, uint32_t replaced, uint32_t whole) {
    const PipelineLibraryStatistics s = Statistics();
    EXPECT_EQ((std::vector{s.PartsMade, s.PartsReused, s.PipelinesLinked, s.PipelinesReplaced, s.PipelinesMadeWhole}),
              (std::vector{made, reused, linked, replaced, whole}));
  };
  GraphicsPipelineStateCreateInfo info = LinkedInfo(vertex, white, raw_signature);
  const auto first = make(info);
  info.pPS = grey;
  const auto second = make(info);
  // Vulkan splits a graphics pipeline into four parts: vertex input, the stages before
  // rasterization, fragment shader and fragment output. The first pipeline makes 4; the second
  // differs in its pixel shader, so it makes 1 and reuses 3. That gives 5 made, 3 reused and 2
  // linked.
  expect(5, 3, 2, 0, 0);

  // None of these states belongs to a part, so all four parts are found again: reused goes from 3
  // to 7, and made stays at 5.
  info.GraphicsPipeline.RasterizerDesc.CullMode = CULL_MODE_BACK;
  info.GraphicsPipeline.RasterizerDesc.DepthBias = 4;
  info.GraphicsPipeline.DepthStencilDesc.DepthEnable = true;
  make(info);
  expect(5, 7, 3, 0, 0);
  info.GraphicsPipeline.RasterizerDesc.ScissorEnable = false;  // not to be linked
  make(info);
  expect(5, 7, 3, 0, 1);

  // A bound pipeline stays the linked one; bound again after another, it is the whole one, once.
  device->GetShaderCompilationThreadPool()->WaitForAllTasks();
  // The wait above lets the work in the background end, so the counts do not hang on the speed of
  // the threads. Two binds of the first pipeline come to one replacement, and a bind of each
  // pipeline after that adds just one more.
  context->SetPipelineState(first);
  context->SetPipelineState(first);
  expect(5, 7, 3, 1, 1);
  context->SetPipelineState(second);
  context->SetPipelineState(first);
  expect(5, 7, 3, 2, 1);
}

// The linked pipeline takes cull mode, front face, bias, depth and stencil from its create info when it is bound: its
// picture is that of the whole pipeline.
TEST_F(PipelinesTest, LinkedAndWholePipelinesDrawTheSame) {
  Open(LinkingInfo());
  const auto signature = Signature();
  IPipelineResourceSignature* const raw_signature = signature;
  const auto slope = Constants(16);
  // A static variable is set on the signature and not on the binding, so once is enough; draw only
  // writes new contents to the buffer.
  signature->GetStaticVariableByName(SHADER_TYPE_VERTEX, "Depth")->Set(slope);
  const auto binding = signature->CreateShaderResourceBinding();
  const auto vertex = Shader(SHADER_TYPE_VERTEX, kTwoFaces);
  const auto white = Shader(SHADER_TYPE_PIXEL, kWhite);

  const auto target = Target(8, 8);
  const auto depth = Target(8, 8, TEX_FORMAT_D32_FLOAT_S8X24_UINT, BIND_DEPTH_STENCIL);
  GraphicsPipelineStateCreateInfo plain = LinkedInfo(vertex, white, raw_signature);
  plain.GraphicsPipeline.DSVFormat = TEX_FORMAT_D32_FLOAT_S8X24_UINT;
  plain.GraphicsPipeline.DepthStencilDesc.DepthEnable = true;
  plain.GraphicsPipeline.DepthStencilDesc.DepthFunc = COMPARISON_FUNC_LESS_EQUAL;

  struct Case {
    const char* what;
    void (*change)(GraphicsPipelineDesc&);
  };
  // Each case changes the plain state in a way that must show in the picture. Depth here lies
  // between 0.5 and 1 at its largest in each triangle, where one step of a float is 2^-24, so a
  // bias of 1 << 19 adds 0.03125. The slope bias adds 0.0125, the change of depth from one pixel
  // row to the next: 0.1 over 8 rows.
  const Case cases[] = {
      {"cull back", [](GraphicsPipelineDesc& d) { d.RasterizerDesc.CullMode = CULL_MODE_BACK; }},
      {"cull front", [](GraphicsPipelineDesc& d) { d.RasterizerDesc.CullMode = CULL_MODE_FRONT; }},
      {"front face",
       [](GraphicsPipelineDesc& d) {
         d.RasterizerDesc.CullMode = CULL_MODE_BACK;
         d.RasterizerDesc.FrontCounterClockwise = true;
         // Turning the front face while culling the back removes the same triangle as culling the
         // front does. Without the depth test the picture differs from that case, as the check at
         // the end of the loop demands.
         d.DepthStencilDesc.DepthEnable = false;
       }},
      {"bias", [](GraphicsPipelineDesc& d) { d.RasterizerDesc.DepthBias = 1 << 19; }},
      {"slope bias", [](GraphicsPipelineDesc& d) { d.RasterizerDesc.SlopeScaledDepthBias = 1; }},
      {"depth off", [](GraphicsPipelineDesc& d) { d.DepthStencilDesc.DepthEnable = false; }},
      {"depth greater", [](GraphicsPipelineDesc& d) { d.DepthStencilDesc.DepthFunc = COMPARISON_FUNC_GREATER; }},
      {"no depth writes", [](GraphicsPipelineDesc& d) { d.DepthStencilDesc.DepthWriteEnable = false; }},
      {"stencil of two faces", [](GraphicsPipelineDesc& d) {
         d.DepthStencilDesc.StencilEnable = true;
         d.DepthStencilDesc.FrontFace = {STENCIL_OP_KEEP, STENCIL_OP_KEEP, STENCIL_OP_REPLACE, COMPARISON_FUNC_ALWAYS};
         // Passes only where the low four bits are already 7, which is where the front face has
         // put the reference. Inverting 0x07 gives 0xF8, of which the write mask 0x3F lets 0x38
         // through.
         d.DepthStencilDesc.BackFace = {STENCIL_OP_KEEP, STENCIL_OP_KEEP, STENCIL_OP_INVERT, COMPARISON_FUNC_EQUAL};
         d.DepthStencilDesc.StencilReadMask = 0x0F;
         d.DepthStencilDesc.StencilWriteMask = 0x3F;
       }}};
  // What the pipeline draws is red. Then green shows where it wrote its depth, blue where it wrote a stencil, and alpha
  // where that is the reference.
  plain.GraphicsPipeline.BlendDesc.RenderTargets[0].RenderTargetWriteMask = COLOR_MASK_RED;
  // Made whole and at once, so that what shows the result does not depend on the linking under
  // test.
  GraphicsPipelineStateCreateInfo after = plain;
  after.Flags = PSO_CREATE_FLAG_NONE;
  const auto show = [&](COLOR_MASK mask, bool is_depth, COMPARISON_FUNCTION stencil) {
    after.GraphicsPipeline.BlendDesc.RenderTargets[0].RenderTargetWriteMask = mask;
    DepthStencilStateDesc& state = after.GraphicsPipeline.DepthStencilDesc;
    state.DepthEnable = is_depth;
    // The same vertices give the same depth again, so equality holds where the pipeline stored it
    // unbiased. The cleared 0.5 never matches: the pixel rows nearest to it have 0.49375 and
    // 0.50625.
    state.DepthFunc = COMPARISON_FUNC_EQUAL;
    state.StencilEnable = !is_depth;
    // Under 0x38 the reference 7 reads as 0, so blue marks an inverted 0x38, while 0 and 7 stay
    // dark. Alpha compares all bits and marks a 7.
    state.StencilReadMask = mask == COLOR_MASK_BLUE ? 0x38 : 0xFF;
    state.FrontFace.StencilFunc = state.BackFace.StencilFunc = stencil;
    return device->CreateGraphicsPipelineState(after);
  };
  const RefPtr<IPipelineState> showing[] = {show(COLOR_MASK_GREEN, true, COMPARISON_FUNC_ALWAYS),
                                            show(COLOR_MASK_BLUE, false, COMPARISON_FUNC_NOT_EQUAL),
                                            show(COLOR_MASK_ALPHA, false, COMPARISON_FUNC_EQUAL)};

  const auto draw = [&](IPipelineState* pipeline) {
    SetTarget(target, {0, 0, 0, 0}, depth);
    context->ClearDepthStencil(depth->GetDefaultView(TEXTURE_VIEW_DEPTH_STENCIL), CLEAR_DEPTH_FLAG | CLEAR_STENCIL_FLAG,
                               0.5f, 0, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    // Depth runs from 0.45 to 0.55 across the target and crosses the cleared 0.5 in the middle, so
    // the depth test passes on one half and fails on the other.
    const float value[4] = {0.1f};
    Write(slope, value, sizeof value);
    context->SetStencilRef(7);
    context->SetPipelineState(pipeline);
    context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    // Vertices 0 to 2 give (-1, -1), (1, -1), (-1, 3), and 3 to 5 give (0, -1), (0, 3), (2, -1),
    // which winds the other way. The first triangle reaches into the right half, so the two
    // overlap there, and the second stencil face can meet what the first wrote.
    context->Draw({6});
    // Nothing is cleared between these draws: each adds its own channel, so one read tells four
    // things about a pixel.
    for (IPipelineState* next : showing) {
      context->SetPipelineState(next);
      context->Draw({6});
    }
    return Read(target);
  };
  std::vector<std::vector<Pixel>> pictures;
  for (const Case& test : cases) {
    GraphicsPipelineStateCreateInfo info = plain;
    test.change(info.GraphicsPipeline);
    info.Flags = PSO_CREATE_FLAG_NONE;
    const auto whole = device->CreateGraphicsPipelineState(info);
    info.Flags = PSO_CREATE_FLAG_LINK_FROM_PARTS;
    const uint32_t linked_before = Statistics().PipelinesLinked;
    const auto linked = device->CreateGraphicsPipelineState(info);
    ASSERT_TRUE(whole && linked) << test.what;
    // Without this, a pipeline made whole after all would pass the comparison and prove nothing
    // about linking.
    EXPECT_EQ(Statistics().PipelinesLinked, linked_before + 1) << test.what;
    const std::vector<Pixel> expected = draw(whole);
    EXPECT_EQ(draw(linked), expected) << test.what;
    // Two cases with the same picture could hide a state that the linked pipeline ignores.
    for (const auto& other : pictures) EXPECT_NE(other, expected) << test.what << " shows nothing of its own";
    pictures.push_back(expected);
  }
}

// Who renames a resource puts the new name ahead of the old one.
TEST_F(PipelinesTest, ResourcesGoByTheirFirstName) {
  std::vector<uint32_t> words = CompileGlsl(SHADER_TYPE_VERTEX, R"(#version 450
    layout(std140) uniform Old { vec4 value; };
    void main() { gl_Position = value; })");
  // Three letters and the closing zero fill one word, the first letter lowest: Old is 0x00646C4F.
  constexpr uint32_t kOpName = 5, kOld = 'O' | 'l' << 8 | 'd' << 16, kNew = 'N' | 'e' << 8 | 'w' << 16;
  // A SPIR-V module opens with five header words. The first word of each instruction holds its
  // length in words in the upper half and its opcode in the lower, hence the step and the mask.
  for (size_t i = 5; i < words.size(); i += words[i] >> 16) {
    if ((words[i] & 0xFFFF) != kOpName || words[i + 2] != kOld) continue;
    // The new instruction has three words: length with opcode, the id that the old name also
    // points to, and the new name.
    words.insert(words.begin() + i, {3 << 16 | kOpName, words[i + 1], kNew});
    // The old name has moved three words on; without the break the loop would meet it again and
    // insert without end.
    break;
  }
  ShaderCreateInfo info;
  info.ByteCode = words.data();
  info.ByteCodeSize = words.size() * 4;
  info.Desc.ShaderType = SHADER_TYPE_VERTEX;
  const auto shader = device->CreateShader(info);
  ASSERT_TRUE(shader && shader->GetResourceCount() == 1);
  EXPECT_STREQ(shader->GetResourceDesc(0).Name, "New");
}

TEST_F(PipelinesTest, AsynchronousPipelinesReportTheirStatus) {
  GraphicsPipelineStateCreateInfo info =
      PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, kWhite));
  info.Flags = PSO_CREATE_FLAG_ASYNCHRONOUS;
  // The threads are kept busy, so that the pipeline must wait.
  std::promise<void> go_on;
  // Shared, so that each task can hold its own copy and one promise releases them all.
  const std::shared_future<void> wait = go_on.get_future().share();
  IThreadPool* threads = device->GetShaderCompilationThreadPool();
  // There must be at least as many tasks as threads in the pool, or a free thread could finish the
  // pipeline before its status is read.
  for (int i = 0; i < 4; ++i) {
    threads->EnqueueTask(CreateAsyncTask(1, [wait](IAsyncTask&, uint32_t) {
      wait.wait();
      return ASYNC_TASK_STATUS_COMPLETE;
    }));
  }
  const auto pipeline = device->CreateGraphicsPipelineState(info);
  // Asked without waiting, and before the promise is kept; waiting here would block for good.
  EXPECT_EQ(pipeline->GetStatus(), PIPELINE_STATE_STATUS_COMPILING);
  go_on.set_value();
  EXPECT_EQ(pipeline->GetStatus(true), PIPELINE_STATE_STATUS_READY);
}

TEST_F(PipelinesTest, TasksRunByPriority) {
  EngineVkCreateInfo info = DefaultInfo();
  // With a single thread the tasks run one after another, so their order is fixed and the vector
  // needs no lock.
  info.NumAsyncShaderCompilationThreads = 1;
  Open(info);
  IThreadPool* threads = device->GetShaderCompilationThreadPool();
  std::promise<void> go_on;
  std::vector<int> order;
  // Holds the only thread until all the others are queued. Its priority is above theirs, so it
  // goes first even if the thread wakes late.
  threads->EnqueueTask(CreateAsyncTask(2, [&](IAsyncTask&, uint32_t) {
    go_on.get_future().wait();
    return ASYNC_TASK_STATUS_COMPLETE;
  }));
  const auto add = [&](float priority, int number) {
    // The number is copied, as add has returned by the time the task runs; order is shared by
    // reference and must outlive the tasks.
    const auto task = CreateAsyncTask(priority, [&, number](IAsyncTask&, uint32_t) {
      order.push_back(number);
      return ASYNC_TASK_STATUS_COMPLETE;
    });
    threads->EnqueueTask(task);
    return task;
  };
  // Queued as 4, 2, 3, 9, 1. Priority 1 runs first, then the two of priority 0 in the order they
  // came, then -1: 1, 2, 3, 4.
  add(-1, 4);
  add(0, 2);
  add(0, 3);
  const auto dropped = add(0, 9);
  add(1, 1);
  // The task still waits in the queue, so the first removal succeeds; the second finds nothing.
  EXPECT_TRUE(threads->RemoveTask(dropped));
  EXPECT_FALSE(threads->RemoveTask(dropped));
  go_on.set_value();
  // The vector may be read only after this, when no task can write to it.
  threads->WaitForAllTasks();
  EXPECT_EQ(order, (std::vector<int>{1, 2, 3, 4}));
}

}  // namespace
