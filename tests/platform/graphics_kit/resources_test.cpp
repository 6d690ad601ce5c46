// Buffers, textures and queries over time: what was recorded keeps what it saw.
#include <cstring>

#include "kit_test.h"

namespace {

// Draws, dispatches, copies and counts through the device and context of KitTest, then reads
// textures or query answers back to see what each recorded command worked with. Most tests draw a
// full-screen triangle through a viewport one pixel wide, so each column of the target keeps the
// state that its own draw saw. Resources go through a binding: variables are set, the binding is
// committed, and only then is there a draw or a dispatch. Between those steps the tests overwrite,
// replace or release resources. Tests that need a small ring or a small query pool call Open with
// their own settings before they create anything.
class ResourcesTest : public KitTest {
 protected:
  // The block is 4096 vectors of 16 bytes, 65536 bytes in all, and must match the size of the
  // buffer that is set for it. Only the first vector shows; the rest makes each map large.
  static constexpr const char* kConstant = R"(#version 450
    layout(location = 0) out vec4 color;
    layout(std140) uniform Color { vec4 value; vec4 rest[4095]; };
    void main() { color = value; })";

  // Makes a raw buffer that can be read and written by shaders and also read as indices, which the
  // guest memory test needs. When data is given it must hold size bytes.
  RefPtr<IBuffer> StorageBuffer(uint64_t size, const void* data = nullptr) {
    BufferDesc desc;
    desc.Name = "test storage";
    desc.Size = size;
    desc.BindFlags = BIND_SHADER_RESOURCE | BIND_UNORDERED_ACCESS | BIND_INDEX_BUFFER;
    desc.Mode = BUFFER_MODE_RAW;
    const BufferData initial{data, size};
    // Without data the whole description of the contents is left out, not just its pointer, so the
    // buffer starts with nothing uploaded.
    return device->CreateBuffer(desc, data ? &initial : nullptr);
  }
  // The variables are dynamic, because the tests set them again between dispatches on the same
  // binding.
  RefPtr<IPipelineState> Compute(const std::string& source) {
    const auto shader = Shader(SHADER_TYPE_COMPUTE, source, false);
    ComputePipelineStateCreateInfo info;
    info.Name = "test compute";
    info.pCS = shader;
    info.ResourceLayout.DefaultVariableType = SHADER_RESOURCE_VARIABLE_TYPE_DYNAMIC;
    return device->CreateComputePipelineState(info);
  }
  static IShaderResourceVariable* Find(IShaderResourceBinding* binding, const char* name) {
    return binding->GetVariableByName(SHADER_TYPE_COMPUTE, name);
  }
};

// More constants than the ring holds at once: the context makes room, and each draw keeps what was mapped for it. What
// was mapped for an earlier frame is still there.
TEST_F(ResourcesTest, DiscardedMapsOutliveTheRing) {
  EngineVkCreateInfo info = DefaultInfo();
  // The ring of 1 MiB has room for 16 blocks of 65536 bytes, while the loop below maps 100. It has
  // to be reused about six times within one run of draws.
  info.DynamicHeapSize = 1 << 20;
  Open(info);
  const auto pipeline = device->CreateGraphicsPipelineState(
      PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, kConstant)));
  const auto binding = pipeline->CreateShaderResourceBinding();
  const auto constants = Constants(65536);
  binding->GetVariableByName(SHADER_TYPE_PIXEL, "Color")->Set(constants);
  constexpr uint32_t kWidth = 100;
  const auto target = Target(kWidth, 2);
  SetTarget(target);
  context->SetPipelineState(pipeline);
  context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  std::vector<Pixel> expected(kWidth * 2);
  for (uint32_t i = 0; i < kWidth; ++i) {
    const float color[4] = {float(i) / 255, 0, 1, 1};
    Write(constants, color, sizeof color);
    // The viewport cuts the full-screen triangle down to the pixel in column i of the upper row,
    // so no later draw covers what this one left.
    const Viewport viewport{float(i), 0, 1, 1};
    context->SetViewports(1, &viewport);
    context->Draw({3});
    expected[i] = {uint8_t(i), 0, 255, 255};
    // The lower row is filled by one draw after the loop, so all of it shows the last value that
    // was mapped, red 99.
    expected[kWidth + i] = {kWidth - 1, 0, 255, 255};
  }
  // Nothing is mapped or committed again after this flush. The next draw can only be right if the
  // last map and the commit both outlive it.
  context->Flush();
  const Viewport viewport{0, 1, kWidth, 1};
  context->SetViewports(1, &viewport);
  context->Draw({3});
  EXPECT_EQ(Read(target), expected);
}

// A second buffer's map fills the ring: what was mapped for the same draw before it stays.
TEST_F(ResourcesTest, MapsOfOneDrawSurviveAFullRing) {
  EngineVkCreateInfo info = DefaultInfo();
  // Each pass of the loop maps 16 + 16016 bytes, so 250 of them need about 4 MB from a ring of 1
  // MiB. The room runs out several times on the way.
  info.DynamicHeapSize = 1 << 20;
  info.DynamicHeapPageSize = 1 << 16;
  Open(info);
  const auto pipeline = device->CreateGraphicsPipelineState(
      PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, R"(#version 450
        layout(location = 0) out vec4 color;
        layout(std140) uniform Once { vec4 once; };
        layout(std140) uniform First { vec4 first; };
        layout(std140) uniform Second { vec4 second; vec4 rest[1000]; };
        void main() { color = vec4(once.r, first.r, second.r, 1); })")));
  const auto binding = pipeline->CreateShaderResourceBinding();
  // The second block is 1001 vectors of 16 bytes, hence 16016. The other two hold a single vector.
  const auto once = Constants(16), first = Constants(16), second = Constants(16016);
  binding->GetVariableByName(SHADER_TYPE_PIXEL, "Once")->Set(once);
  binding->GetVariableByName(SHADER_TYPE_PIXEL, "First")->Set(first);
  binding->GetVariableByName(SHADER_TYPE_PIXEL, "Second")->Set(second);
  constexpr uint32_t kWidth = 250;
  const auto target = Target(kWidth, 1);
  SetTarget(target);
  context->SetPipelineState(pipeline);
  context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  const float one[4] = {1};
  // This buffer is mapped once, ahead of the loop, and never again. Red must stay 255 in all
  // columns however often the ring makes room.
  Write(once, one, sizeof one);
  std::vector<Pixel> expected;
  for (uint32_t i = 0; i < kWidth; ++i) {
    const float value[4] = {float(i) / 255};
    // Both buffers get the same value, the small one first. If the larger map took the place of
    // the smaller, green would differ from blue in that column.
    Write(first, value, sizeof value);
    Write(second, value, sizeof value);
    const Viewport viewport{float(i), 0, 1, 1};
    context->SetViewports(1, &viewport);
    context->Draw({3});
    expected.push_back({255, uint8_t(i), uint8_t(i), 255});
  }
  EXPECT_EQ(Read(target), expected);
}

// The commit takes the constant buffers: one that is set later shows with the next commit.
TEST_F(ResourcesTest, CommittedConstantBuffersStay) {
  const auto pipeline = device->CreateGraphicsPipelineState(
      PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, R"(#version 450
        layout(location = 0) out vec4 color;
        layout(std140) uniform Color { vec4 value; };
        void main() { color = value; })")));
  const auto binding = pipeline->CreateShaderResourceBinding();
  IShaderResourceVariable* variable = binding->GetVariableByName(SHADER_TYPE_PIXEL, "Color");
  const float red[4] = {1, 0, 0, 1}, green[4] = {0, 1, 0, 1};
  const auto target = Target(3, 1);
  SetTarget(target);
  context->SetPipelineState(pipeline);
  // Draws into one column without committing, so the column shows what the latest commit took and
  // not what the variable holds by now.
  const auto draw = [&](int column) {
    const Viewport viewport{float(column), 0, 1, 1};
    context->SetViewports(1, &viewport);
    context->Draw({3});
  };
  auto first = Constants(16);
  const auto second = Constants(16);
  Write(first, red, sizeof red);
  variable->Set(first);
  context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  // With the test's own reference gone and the variable about to be given another buffer, just the
  // commit is left to keep the first buffer usable.
  first = nullptr;
  variable->Set(second);
  // The second buffer is green before anything is drawn. A draw that looked at the variable
  // instead of the commit would come out green in column 0.
  Write(second, green, sizeof green);
  draw(0);
  context->Flush();  // though nobody holds the first any more
  draw(1);
  // Only now does the second buffer take effect: columns 0 and 1 are red from the first commit,
  // column 2 is green.
  context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  draw(2);
  EXPECT_EQ(Read(target), (std::vector<Pixel>{{255, 0, 0, 255}, {255, 0, 0, 255}, {0, 255, 0, 255}}));
}

// One binding, changed after it was committed: recorded draws keep their textures. And a texture that nobody holds any
// more is seen to be gone while the GPU still has it.
TEST_F(ResourcesTest, MutableVariablesMayChangeBehindRecordedDraws) {
  GraphicsPipelineStateCreateInfo info =
      PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, R"(#version 450
    layout(location = 0) in vec2 uv; layout(location = 0) out vec4 color;
    uniform sampler2D picture;
    void main() { color = texture(picture, uv); })"));
  info.ResourceLayout.DefaultVariableType = SHADER_RESOURCE_VARIABLE_TYPE_MUTABLE;
  const auto pipeline = device->CreateGraphicsPipelineState(info);
  const auto binding = pipeline->CreateShaderResourceBinding();
  IShaderResourceVariable* picture = binding->GetVariableByName(SHADER_TYPE_PIXEL, "picture");
  // Looking a variable up by its index must give the same object as by name, and a stage that does
  // not declare the name gives null.
  EXPECT_EQ(binding->GetVariableByIndex(SHADER_TYPE_PIXEL, picture->GetIndex()), picture);
  EXPECT_EQ(binding->GetVariableByName(SHADER_TYPE_VERTEX, "picture"), nullptr);
  const auto target = Target(3, 1);
  RefPtr<ITexture> textures[3];
  // Each texture is one texel with its own red, 100, 101 or 102, so the coordinates do not matter
  // and a mixed-up texture shows at once.
  for (int i = 0; i < 3; ++i) textures[i] = Texture(1, 1, {{uint8_t(100 + i), 0, 0, 255}});
  context->Flush();  // which fills them
  SetTarget(target);
  context->SetPipelineState(pipeline);
  for (int i = 0; i < 3; ++i) {
    // Moving out of the array leaves this local pointer as the test's only strong reference. A
    // copy would keep the texture alive through the checks below.
    RefPtr<ITexture> texture = std::move(textures[i]);
    const WeakPtr<ITexture> weak = texture;
    picture->Set(texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
    // From here the variable of the binding holds the texture through its view, so the weak
    // pointer must still be valid.
    texture = nullptr;
    EXPECT_TRUE(weak.IsValid());
    const Viewport viewport{float(i), 0, 1, 1};
    context->SetViewports(1, &viewport);
    // The commit has to follow the change of the variable and come before the draw, as it is what
    // hands the new texture to the draw.
    context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->Draw({3});
    // This drops the last reference while the draw is merely recorded. The weak pointer must
    // expire at once, yet the column must still show the texture in the end.
    picture->Set(nullptr);
    EXPECT_FALSE(weak.IsValid());
    EXPECT_FALSE(weak.Lock());
  }
  EXPECT_EQ(Read(target), (std::vector<Pixel>{{100, 0, 0, 255}, {101, 0, 0, 255}, {102, 0, 0, 255}}));
}

// As guest textures are loaded: dispatches with inline constants fill a buffer one after the other, and its parts are
// copied into mip levels smaller than a block, and into slices of depth.
TEST_F(ResourcesTest, ComputedTexelsFillTextures) {
  // All words of one dispatch get the same value: the last word of the block before it plus the
  // constant, or the source word plus the constant for the first block. So each dispatch depends
  // on the one before having finished its writes, and a missing barrier would show as a wrong
  // value.
  const auto pipeline = Compute(R"(#version 450
    layout(local_size_x = 1) in;
    layout(std430) buffer Texels { uint texels[]; };
    layout(std430) readonly buffer Source { uint source[]; };
    layout(push_constant) uniform Constants { uint first; uint count; uint add; };
    void main() { for (uint i = 0; i < count; ++i) texels[first + i] = (first > 0 ? texels[first - 1] : source[0]) + add; })");
  ASSERT_TRUE(pipeline);
  const auto binding = pipeline->CreateShaderResourceBinding();
  const uint32_t source_value = 0x10101010;
  const auto texels = StorageBuffer(4096), source = StorageBuffer(4, &source_value);
  Find(binding, "Texels")->Set(texels->GetDefaultView(BUFFER_VIEW_UNORDERED_ACCESS));
  Find(binding, "Source")->Set(source->GetDefaultView(BUFFER_VIEW_SHADER_RESOURCE));
  context->SetPipelineState(pipeline);
  for (uint32_t i = 0; i < 4; ++i) {
    // The three words are first, count and add. Dispatch 2, for example, writes words 128 to 191
    // and reads word 127, which dispatch 1 wrote.
    const uint32_t constants[] = {i * 64, 64, 0x01010101};
    // The constants change for each dispatch in the same binding, so the earlier dispatches must
    // keep the values they were recorded with.
    Find(binding, "Constants")->SetInlineConstants(constants, 0, 3);
    context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->DispatchCompute(1, 1, 1);
  }
  // The values: 64 words each of 0x11.., 0x12.., 0x13.. and 0x14...
  TextureDesc desc;
  desc.Name = "compressed";
  // The levels have sides of 8, 4, 2 and 1. BC4 stores 4 x 4 texels in 8 bytes, so level 0 takes
  // four blocks and each of the others takes one, even where it is smaller than a block.
  desc.Width = desc.Height = 8;
  desc.Format = TEX_FORMAT_BC4_UNORM;
  desc.MipLevels = 4;
  desc.BindFlags = BIND_SHADER_RESOURCE;
  const auto compressed = device->CreateTexture(desc);
  const auto update = [&](ITexture* texture, uint32_t mip_level, const Box& box, uint32_t part, uint64_t stride) {
    // A part is what one dispatch wrote: 64 words, 256 bytes. The stride may be larger than a row
    // needs, since the whole part holds one repeated byte.
    const TextureSubResData data{.pSrcBuffer = texels, .SrcOffset = part * 256, .Stride = stride};
    context->UpdateTexture(texture, mip_level, 0, box, data, RESOURCE_STATE_TRANSITION_MODE_TRANSITION,
                           RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  };
  // The box gives the real size of the level, also for sides 2 and 1, which are no multiple of the
  // block size.
  for (uint32_t mip = 0; mip < 4; ++mip) update(compressed, mip, {0, 8u >> mip, 0, 8u >> mip}, mip, 32);
  for (uint32_t mip = 0; mip < 4; ++mip) {
    // Level 0 reads back as 32 bytes of 0x11, the others as 8 bytes each of 0x12, 0x13 and 0x14.
    const std::vector<uint8_t> expected(mip == 0 ? 32 : 8, uint8_t(0x11 + mip));
    EXPECT_EQ(ReadBytes(compressed, mip), expected) << mip;
  }
  // The description is used again for a volume of 2 x 2 x 2 single-byte texels, so everything that
  // differs from the compressed texture has to be set here.
  desc.Type = RESOURCE_DIM_TEX_3D;
  desc.Format = TEX_FORMAT_R8_UNORM;
  desc.Width = desc.Height = desc.ArraySizeOrDepth = 2;
  desc.MipLevels = 1;
  const auto volume = device->CreateTexture(desc);
  // Slice z is filled alone from part z. The rows are 2 bytes wide and lie 16 bytes apart in the
  // buffer.
  for (uint32_t z = 0; z < 2; ++z) update(volume, 0, {0, 2, 0, 2, z, z + 1}, z, 16);
  EXPECT_EQ(ReadBytes(volume), (std::vector<uint8_t>{0x11, 0x11, 0x11, 0x11, 0x12, 0x12, 0x12, 0x12}));
  // The last use of the buffer was as the source of a copy, and the update was asked to do the
  // transition, so the tracked state must say so.
  EXPECT_EQ(texels->GetState(), RESOURCE_STATE_COPY_SOURCE);
}

// Each mip level is written as an image of its own, then all are read together.
TEST_F(ResourcesTest, MipLevelsAreWrittenOneByOne) {
  TextureDesc desc;
  desc.Name = "mip levels";
  desc.Width = desc.Height = 4;
  // Zero asks for the full chain. For sides of 4 that is 4, 2 and 1, three levels, which is
  // checked before the loops below rely on it.
  desc.MipLevels = 0;
  desc.Format = TEX_FORMAT_R32_FLOAT;
  desc.BindFlags = BIND_SHADER_RESOURCE | BIND_UNORDERED_ACCESS;
  const auto texture = device->CreateTexture(desc);
  ASSERT_EQ(texture->GetDesc().MipLevels, 3u);
  // The group is 4 x 4 for every level. In the smaller levels the stores outside of the image have
  // no effect.
  const auto writing = Compute(R"(#version 450
    layout(local_size_x = 4, local_size_y = 4) in;
    layout(r32f) uniform writeonly image2D level;
    layout(push_constant) uniform Value { float value; };
    void main() { imageStore(level, ivec2(gl_LocalInvocationID.xy), vec4(value)); })");
  const auto binding = writing->CreateShaderResourceBinding();
  context->SetPipelineState(writing);
  for (uint32_t mip = 0; mip < 3; ++mip) {
    TextureViewDesc view;
    view.ViewType = TEXTURE_VIEW_UNORDERED_ACCESS;
    // The view begins at this level, so the shader's image is that level alone and the others stay
    // as they are.
    view.MostDetailedMip = mip;
    Find(binding, "level")->Set(texture->CreateView(view));
    // The levels get 1, 2 and 4. Their sum is 7 only when each is written and read once; a level
    // read twice or left out gives another number.
    const float value = float(1 << mip);
    Find(binding, "Value")->SetInlineConstants(&value, 0, 1);
    context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->DispatchCompute(1, 1, 1);
  }
  const auto summing = Compute(R"(#version 450
    layout(local_size_x = 1) in;
    uniform texture2D picture; uniform sampler way;
    layout(std430) buffer Sum { float sum; };
    void main() { for (int i = 0; i < 3; ++i) sum += textureLod(sampler2D(picture, way), vec2(0.9), i).r; })");
  const auto sum_binding = summing->CreateShaderResourceBinding();
  const float zero = 0;
  // The shader adds to what is there, so the sum has to start from a known zero.
  const auto sum = StorageBuffer(4, &zero);
  // The default view covers the whole chain, whose levels were last written through separate
  // views. The commit has to make all of them readable together.
  Find(sum_binding, "picture")->Set(texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
  Find(sum_binding, "way")->Set(device->CreateSampler({.Name = "default"}));
  Find(sum_binding, "Sum")->Set(sum->GetDefaultView(BUFFER_VIEW_UNORDERED_ACCESS));
  context->SetPipelineState(summing);
  context->CommitShaderResources(sum_binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  context->DispatchCompute(1, 1, 1);
  // ReadBytes takes a texture, so the sum is copied into one texel of the same 32-bit float format
  // and its bytes are turned back into a float.
  desc.Width = desc.Height = 1;
  desc.MipLevels = 1;
  const auto result = device->CreateTexture(desc);
  context->UpdateTexture(result, 0, 0, {0, 1, 0, 1}, {.pSrcBuffer = sum, .Stride = 4},
                         RESOURCE_STATE_TRANSITION_MODE_TRANSITION, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  const std::vector<uint8_t> bytes = ReadBytes(result);
  float value = 0;
  ASSERT_EQ(bytes.size(), 4u);
  std::memcpy(&value, bytes.data(), 4);
  EXPECT_EQ(value, 7);
}

// Guest memory: one buffer of 512 MiB, read whole, in parts and as indices, and written between draws.
TEST_F(ResourcesTest, GuestMemoryIsOneBuffer) {
  // 0x20000000 bytes are 0x8000000 words, so index 0x7FFFFFF in the shader is the very last word,
  // at byte kSize - 4.
  constexpr uint64_t kSize = 0x20000000;
  const auto memory = StorageBuffer(kSize);
  ASSERT_TRUE(memory);
  GraphicsPipelineStateCreateInfo info =
      PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, R"(#version 450
    layout(location = 0) out vec4 color;
    layout(std430) readonly buffer Memory { uint words[]; };
    layout(std430) readonly buffer Part { uint part[]; };
    void main() { color = vec4(words[0x7FFFFFF], part[0], 0, 255) / 255; })"));
  // Static variables are set on the pipeline itself. That happens before the binding is created,
  // and the binding sets none of its own.
  info.ResourceLayout.DefaultVariableType = SHADER_RESOURCE_VARIABLE_TYPE_STATIC;
  const auto pipeline = device->CreateGraphicsPipelineState(info);
  pipeline->GetStaticVariableByName(SHADER_TYPE_PIXEL, "Memory")
      ->Set(memory->GetDefaultView(BUFFER_VIEW_SHADER_RESOURCE));
  // This view starts 4096 bytes before the end, so part[0] is the word at kSize - 4096. A view
  // that ignored its offset would read the start of the buffer.
  pipeline->GetStaticVariableByName(SHADER_TYPE_PIXEL, "Part")
      ->Set(memory->CreateView({BUFFER_VIEW_SHADER_RESOURCE, kSize - 4096, 4096}));
  const auto binding = pipeline->CreateShaderResourceBinding();
  const auto target = Target(2, 1);
  // The indices are written at byte 1000 but bound from 1002, which skips the 9. With the offset
  // lost the draw would not use vertices 0, 1 and 2.
  const uint16_t indices[] = {9, 0, 1, 2};
  context->UpdateBuffer(memory, 1000, sizeof indices, indices, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  SetTarget(target);
  context->SetPipelineState(pipeline);
  std::vector<Pixel> expected;
  for (uint32_t i = 0; i < 2; ++i) {
    const uint32_t words[] = {10 + i, 20 + i};
    context->UpdateBuffer(memory, kSize - 4, 4, &words[0], RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    EXPECT_EQ(memory->GetState(), RESOURCE_STATE_COPY_DEST);
    // No transition is asked for here. It relies on the update before it having left the buffer as
    // a copy destination, which was just checked.
    context->UpdateBuffer(memory, kSize - 4096, 4, &words[1], RESOURCE_STATE_TRANSITION_MODE_NONE);
    // The draw uses one buffer for indices and for shader reads, so both states are asked for in a
    // single transition. Binding the indices and committing afterwards must not narrow it to one
    // of them.
    const StateTransitionDesc readable{.pResource = memory,
                                       .NewState = RESOURCE_STATE_INDEX_BUFFER | RESOURCE_STATE_SHADER_RESOURCE};
    context->TransitionResourceStates(1, &readable);
    const Viewport viewport{float(i), 0, 1, 1};
    context->SetViewports(1, &viewport);
    context->SetIndexBuffer(memory, 1002, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    EXPECT_EQ(memory->GetState(), 0x108u);
    context->DrawIndexed({3, VT_UINT16});
    // The second round overwrites the same two words, so column 0 must keep 10 and 20 while column
    // 1 shows 11 and 21.
    expected.push_back({uint8_t(10 + i), uint8_t(20 + i), 0, 255});
  }
  EXPECT_EQ(Read(target), expected);
}

// More queries than there are places: each that was ended has an answer.
TEST_F(ResourcesTest, QueriesWithoutAPlaceAnswerZero) {
  EngineVkCreateInfo info = DefaultInfo();
  // Two places for the three queries below, which are all ended before any answer is read, so the
  // third finds none.
  info.OcclusionQueryPoolSize = 2;
  Open(info);
  const auto pipeline = device->CreateGraphicsPipelineState(PipelineInfo(
      Shader(SHADER_TYPE_VERTEX, kFullScreen),
      Shader(SHADER_TYPE_PIXEL, "#version 450\nlayout(location = 0) out vec4 c; void main() { c = vec4(1); }")));
  SetTarget(Target(2, 2));
  context->SetPipelineState(pipeline);
  RefPtr<IQuery> queries[3];
  for (RefPtr<IQuery>& query : queries) {
    query = device->CreateQuery({.Name = "samples", .Type = QUERY_TYPE_OCCLUSION});
    context->Draw({3});
    context->Flush();  // each begins outside of a render pass
    context->BeginQuery(query);
    context->Draw({3});
    context->EndQuery(query);
  }
  // The query that got no place must be reported, though it still answers below.
  EXPECT_FALSE(TakeMessages().empty());
  context->WaitForIdle();
  for (int i = 0; i < 3; ++i) {
    QueryDataOcclusion samples;
    ASSERT_TRUE(queries[i]->GetData(&samples, sizeof samples)) << i;
    // The target has 4 pixels, and just the draw between begin and end counts. Had the draw before
    // the query been counted too, there would be 8.
    EXPECT_EQ(samples.NumSamples, i < 2 ? 4u : 0u) << i;
  }
  // This query answered 4 before. Ending it without a begin must be reported and leaves it with an
  // answer of zero, not the old one.
  context->EndQuery(queries[0]);  // never begun
  EXPECT_FALSE(TakeMessages().empty());
  QueryDataOcclusion samples;
  EXPECT_TRUE(queries[0]->GetData(&samples, sizeof samples) && samples.NumSamples == 0);
}

// An occlusion count begun in a render pass goes on over everything that ends the pass.
TEST_F(ResourcesTest, Queries) {
  const auto pipeline = device->CreateGraphicsPipelineState(PipelineInfo(
      Shader(SHADER_TYPE_VERTEX, kFullScreen),
      Shader(SHADER_TYPE_PIXEL, "#version 450\nlayout(location = 0) out vec4 c; void main() { c = vec4(1); }")));
  const auto query = device->CreateQuery({.Name = "samples", .Type = QUERY_TYPE_OCCLUSION});
  const auto start = device->CreateQuery({.Name = "start", .Type = QUERY_TYPE_TIMESTAMP});
  const auto whole = device->CreateQuery({.Name = "whole", .Type = QUERY_TYPE_DURATION});
  const auto breaker = StorageBuffer(16);
  const auto target = Target(8, 4);
  QueryDataOcclusion samples;
  // A query that was never begun has no answer, and asking for it must say so.
  EXPECT_FALSE(query->GetData(&samples, sizeof samples));
  for (int round = 0; round < 300; ++round) {  // more than there are places
    context->EndQuery(start);
    context->BeginQuery(whole);
    SetTarget(target);
    context->SetPipelineState(pipeline);
    context->Draw({3});
    // There was already a draw, so the count begins inside of a render pass.
    context->BeginQuery(query);
    context->Draw({3});
    // A copy cannot be recorded inside of a render pass, so this ends the pass in the middle of
    // the count, and the next draw needs a new one.
    context->UpdateBuffer(breaker, 0, 4, &round, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->Draw({3});
    // In every second round the count also has to go on over a submission.
    if (round % 2) context->Flush();
    context->Draw({3});
    context->EndQuery(query);
    context->Draw({3});
    context->EndQuery(whole);
    context->Flush();
    // One round in eight neither waits nor reads, so the next round begins the same queries again
    // while their old answers are still open.
    if (round % 8 == 0) continue;  // begun again without having been read
    context->WaitForIdle();
    ASSERT_TRUE(query->GetData(&samples, sizeof samples));
    // The target has 8 x 4 = 32 pixels and three draws lie between begin and end, so 96. The draws
    // before and after must not add to it.
    ASSERT_EQ(samples.NumSamples, 96u) << round;
    QueryDataTimestamp time;
    QueryDataDuration duration;
    ASSERT_TRUE(start->GetData(&time, sizeof time) && whole->GetData(&duration, sizeof duration));
    ASSERT_TRUE(time.Counter != 0 && time.Frequency != 0 && duration.Duration != 0);
  }
  static_assert(sizeof(QueryDataOcclusion) == 16);
}

}  // namespace
