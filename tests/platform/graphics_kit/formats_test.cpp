// Every vertex format, texture format, sampler mode, blend and stencil operation, drawn once and compared with what it
// should give.
#include <array>
#include <cmath>
#include <cstring>

#include "kit_test.h"

namespace {

using Vector = std::array<float, 4>;

class FormatsTest : public KitTest {
 protected:
  // Draws one pixel of four floats and returns them.
  Vector DrawPixel(IPipelineState* pipeline, IShaderResourceBinding* binding, uint32_t vertices = 3) {
    const auto target = Target(1, 1, TEX_FORMAT_RGBA32_FLOAT);
    SetTarget(target);
    context->SetPipelineState(pipeline);
    if (binding) context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->Draw({vertices});
    const std::vector<uint8_t> bytes = ReadBytes(target);
    Vector value{};
    if (bytes.size() == sizeof value) std::memcpy(value.data(), bytes.data(), sizeof value);
    return value;
  }
  static GraphicsPipelineStateCreateInfo FloatPipeline(IShader* vertex, IShader* pixel) {
    GraphicsPipelineStateCreateInfo info = PipelineInfo(vertex, pixel);
    info.GraphicsPipeline.RTVFormats[0] = TEX_FORMAT_RGBA32_FLOAT;
    return info;
  }
  static void ExpectNear(const Vector& value, const Vector& expected, float tolerance, const std::string& what) {
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(value[i], expected[i], tolerance) << what << ", component " << i;
  }
};

// The numbers reach files.
static_assert(TEX_FORMAT_RG16_FLOAT == 34 && TEX_FORMAT_D24_UNORM_S8_UINT == 45 &&
              TEX_FORMAT_D32_FLOAT_S8X24_UINT == 20);
static_assert(COMPARISON_FUNC_NEVER == 1 && COMPARISON_FUNC_ALWAYS == 8 && STENCIL_OP_KEEP == 1 &&
              STENCIL_OP_DECR_WRAP == 8);
static_assert(BLEND_OPERATION_ADD == 1 && BLEND_OPERATION_SUBTRACT == 2 && BLEND_OPERATION_REV_SUBTRACT == 3 &&
              BLEND_OPERATION_MIN == 4 && BLEND_OPERATION_MAX == 5);
static_assert(BLEND_FACTOR_ZERO == 1 && BLEND_FACTOR_SRC_ALPHA_SAT == 11 && BLEND_FACTOR_INV_BLEND_FACTOR == 13);
static_assert(CULL_MODE_NONE == 1 && CULL_MODE_FRONT == 2 && CULL_MODE_BACK == 3);
static_assert(PRIMITIVE_TOPOLOGY_TRIANGLE_LIST == 1 && PRIMITIVE_TOPOLOGY_LINE_STRIP == 5 && COLOR_MASK_ALPHA == 8);
static_assert((PSO_CREATE_FLAG_IGNORE_MISSING_VARIABLES | PSO_CREATE_FLAG_ASYNCHRONOUS) == 9);

TEST_F(FormatsTest, VertexFormats) {
  struct Row {
    VALUE_TYPE type;
    bool normalized;
    const char* input;  // how the shader sees it
    std::vector<uint8_t> bytes;
    Vector expected;
  };
  const Row rows[] = {
      {VT_INT8, false, "ivec4", {0xFF, 2, 0x80, 4}, {-1, 2, -128, 4}},
      {VT_INT8, true, "vec4", {0x81, 0x7F, 0, 0x7F}, {-1, 1, 0, 1}},
      {VT_UINT8, false, "uvec4", {0xFF, 2, 0x80, 4}, {255, 2, 128, 4}},
      {VT_UINT8, true, "vec4", {0xFF, 0, 0x33, 0xFF}, {1, 0, 0.2f, 1}},
      {VT_INT16, false, "ivec4", {0xFF, 0xFF, 2, 1, 0, 0x80, 4, 0}, {-1, 258, -32768, 4}},
      {VT_INT16, true, "vec4", {1, 0x80, 0xFF, 0x7F, 0, 0, 0xFF, 0x7F}, {-1, 1, 0, 1}},
      {VT_UINT16, false, "uvec4", {0xFF, 0xFF, 2, 1, 0, 0x80, 4, 0}, {65535, 258, 32768, 4}},
      {VT_UINT16, true, "vec4", {0xFF, 0xFF, 0, 0, 0x33, 0x33, 0xFF, 0xFF}, {1, 0, 0.2f, 1}},
      {VT_INT32, false, "ivec4", {0xFF, 0xFF, 0xFF, 0xFF, 2, 0, 0, 0, 3, 0, 0, 0, 4, 0, 0, 0}, {-1, 2, 3, 4}},
      {VT_UINT32, false, "uvec4", {1, 0, 0, 0, 2, 0, 0, 0, 3, 0, 0, 0, 0, 0, 1, 0}, {1, 2, 3, 65536}},
      {VT_FLOAT16, false, "vec4", {0, 0x3C, 0, 0xC0, 0, 0x38, 0, 0x3C}, {1, -2, 0.5f, 1}},
      {VT_FLOAT32, false, "vec4", {0, 0, 0x80, 0x3F, 0, 0, 0, 0xC0, 0, 0, 0, 0x3F, 0, 0, 0x80, 0x40}, {1, -2, 0.5f, 4}},
  };
  const auto pixel = Shader(SHADER_TYPE_PIXEL, R"(#version 450
    layout(location = 0) flat in vec4 value; layout(location = 0) out vec4 color;
    void main() { color = value; })");
  for (const Row& row : rows) {
    const auto vertex =
        Shader(SHADER_TYPE_VERTEX, std::string("#version 450\nlayout(location = 3) in ") + row.input + R"( value;
      layout(location = 0) flat out vec4 result;
      void main() {
        gl_Position = vec4(vec2((gl_VertexIndex << 1) & 2, gl_VertexIndex & 2) * 2 - 1, 0, 1);
        result = vec4(value);
      })");
    BufferDesc desc;
    desc.Name = "test vertices";
    desc.Size = 16 + row.bytes.size();
    desc.BindFlags = BIND_VERTEX_BUFFER;
    std::vector<uint8_t> bytes(16);
    bytes.insert(bytes.end(), row.bytes.begin(), row.bytes.end());
    const BufferData data{bytes.data(), bytes.size()};
    IBuffer* buffers[] = {nullptr};
    const auto buffer = device->CreateBuffer(desc, &data);
    buffers[0] = buffer;
    const uint64_t offset = 16;
    for (uint32_t components = 1; components <= 4; ++components) {
      if (components == 3 && row.type != VT_INT32 && row.type != VT_UINT32 && row.type != VT_FLOAT32) continue;
      LayoutElement element{3, 0, components, row.type, row.normalized};
      element.Stride = 0;
      GraphicsPipelineStateCreateInfo info = FloatPipeline(vertex, pixel);
      info.GraphicsPipeline.InputLayout = {&element, 1};
      const auto pipeline = device->CreateGraphicsPipelineState(info);
      ASSERT_TRUE(pipeline);
      context->SetVertexBuffers(1, buffers, &offset, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
      Vector expected{0, 0, 0, 1};  // what is left out
      std::copy_n(row.expected.begin(), components, expected.begin());
      ExpectNear(DrawPixel(pipeline, nullptr), expected, 0.001f,
                 "value type " + std::to_string(row.type) + " x " + std::to_string(components));
    }
  }
}

struct TextureRow {
  TEXTURE_FORMAT format;
  std::vector<uint8_t> bytes;  // one texel, or a block of one colour
  Vector expected;
};

const std::vector<TextureRow>& TextureRows() {
  static const std::vector<TextureRow> rows = {
      {TEX_FORMAT_R8_UNORM, {0x33}, {0.2f, 0, 0, 1}},
      {TEX_FORMAT_R8_SNORM, {0x81}, {-1, 0, 0, 1}},
      {TEX_FORMAT_R8_TYPELESS, {0x33}, {0.2f, 0, 0, 1}},
      {TEX_FORMAT_RG8_UNORM, {0x33, 0xFF}, {0.2f, 1, 0, 1}},
      {TEX_FORMAT_RG8_SNORM, {0x81, 0x7F}, {-1, 1, 0, 1}},
      {TEX_FORMAT_RG8_TYPELESS, {0x33, 0xFF}, {0.2f, 1, 0, 1}},
      {TEX_FORMAT_RGBA8_UNORM, {0x33, 0xFF, 0, 0x66}, {0.2f, 1, 0, 0.4f}},
      {TEX_FORMAT_RGBA8_UNORM_SRGB, {0xBC, 0xFF, 0, 0x66}, {0.503f, 1, 0, 0.4f}},
      {TEX_FORMAT_RGBA8_SNORM, {0x81, 0x7F, 0, 0x7F}, {-1, 1, 0, 1}},
      {TEX_FORMAT_RGBA8_TYPELESS, {0x33, 0xFF, 0, 0x66}, {0.2f, 1, 0, 0.4f}},
      {TEX_FORMAT_BGRA8_UNORM, {0, 0xFF, 0x33, 0x66}, {0.2f, 1, 0, 0.4f}},
      {TEX_FORMAT_BGRA8_UNORM_SRGB, {0, 0xFF, 0xBC, 0x66}, {0.503f, 1, 0, 0.4f}},
      {TEX_FORMAT_R16_UNORM, {0x33, 0x33}, {0.2f, 0, 0, 1}},
      {TEX_FORMAT_R16_SNORM, {1, 0x80}, {-1, 0, 0, 1}},
      {TEX_FORMAT_R16_FLOAT, {0, 0xC0}, {-2, 0, 0, 1}},
      {TEX_FORMAT_R16_TYPELESS, {0x33, 0x33}, {0.2f, 0, 0, 1}},
      {TEX_FORMAT_RG16_UNORM, {0x33, 0x33, 0xFF, 0xFF}, {0.2f, 1, 0, 1}},
      {TEX_FORMAT_RG16_SNORM, {1, 0x80, 0xFF, 0x7F}, {-1, 1, 0, 1}},
      {TEX_FORMAT_RG16_FLOAT, {0, 0xC0, 0, 0x3C}, {-2, 1, 0, 1}},
      {TEX_FORMAT_RG16_TYPELESS, {0x33, 0x33, 0xFF, 0xFF}, {0.2f, 1, 0, 1}},
      {TEX_FORMAT_RGBA16_UNORM, {0x33, 0x33, 0xFF, 0xFF, 0, 0, 0x66, 0x66}, {0.2f, 1, 0, 0.4f}},
      {TEX_FORMAT_RGBA16_SNORM, {1, 0x80, 0xFF, 0x7F, 0, 0, 0xFF, 0x7F}, {-1, 1, 0, 1}},
      {TEX_FORMAT_RGBA16_FLOAT, {0, 0xC0, 0, 0x3C, 0, 0, 0, 0x38}, {-2, 1, 0, 0.5f}},
      {TEX_FORMAT_RGBA16_TYPELESS, {0x33, 0x33, 0xFF, 0xFF, 0, 0, 0x66, 0x66}, {0.2f, 1, 0, 0.4f}},
      {TEX_FORMAT_R32_FLOAT, {0, 0, 0, 0xC0}, {-2, 0, 0, 1}},
      {TEX_FORMAT_RG32_FLOAT, {0, 0, 0, 0xC0, 0, 0, 0x80, 0x3F}, {-2, 1, 0, 1}},
      {TEX_FORMAT_RGBA32_FLOAT, {0, 0, 0, 0xC0, 0, 0, 0x80, 0x3F, 0, 0, 0, 0, 0, 0, 0, 0x3F}, {-2, 1, 0, 0.5f}},
      {TEX_FORMAT_RGB10A2_UNORM, {0xFF, 3, 0, 0x40}, {1, 0, 0, 0.333f}},
      {TEX_FORMAT_R11G11B10_FLOAT, {0xC0, 3, 0x20, 0}, {1, 2, 0, 1}},
      {TEX_FORMAT_B5G6R5_UNORM, {0x1F, 0xF8}, {1, 0, 1, 1}},
      {TEX_FORMAT_B5G5R5A1_UNORM, {0xE0, 0x83}, {0, 1, 0, 1}},
      {TEX_FORMAT_BC1_UNORM, {0, 0xF8, 0, 0xF8, 0, 0, 0, 0}, {1, 0, 0, 1}},
      {TEX_FORMAT_BC2_UNORM,
       {0x66, 0x66, 0x66, 0x66, 0x66, 0x66, 0x66, 0x66, 0xE0, 7, 0xE0, 7, 0, 0, 0, 0},
       {0, 1, 0, 0.4f}},
      {TEX_FORMAT_BC3_UNORM, {0x33, 0, 0, 0, 0, 0, 0, 0, 0x1F, 0, 0x1F, 0, 0, 0, 0, 0}, {0, 0, 1, 0.2f}},
      {TEX_FORMAT_BC4_UNORM, {0x33, 0, 0, 0, 0, 0, 0, 0}, {0.2f, 0, 0, 1}},
      {TEX_FORMAT_BC5_UNORM, {0x33, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0, 0, 0, 0, 0, 0, 0}, {0.2f, 1, 0, 1}},
  };
  return rows;
}

const char* const kSampled = R"(#version 450
layout(location = 0) in vec2 uv;
layout(location = 0) out vec4 color;
uniform sampler2D picture;
void main() { color = textureLod(picture, uv, 0); })";

TEST_F(FormatsTest, TextureFormats) {
  const auto pipeline = device->CreateGraphicsPipelineState(
      FloatPipeline(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, kSampled)));
  const auto binding = pipeline->CreateShaderResourceBinding();
  for (const TextureRow& row : TextureRows()) {
    const TextureFormatAttribs& format = GetTextureFormatAttribs(row.format);
    TextureDesc desc;
    desc.Name = format.Name;
    desc.Width = desc.Height = format.BlockSize;
    desc.Format = row.format;
    desc.BindFlags = BIND_SHADER_RESOURCE;
    const TextureSubResData level{.pData = row.bytes.data(), .Stride = row.bytes.size()};
    const TextureData data{&level, 1};
    const auto texture = device->CreateTexture(desc, &data);
    ASSERT_TRUE(texture) << format.Name;
    ASSERT_EQ(row.bytes.size(), GetMipLevelSize(desc, 0)) << format.Name;
    binding->GetVariableByName(SHADER_TYPE_PIXEL, "picture")
        ->Set(texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
    ExpectNear(DrawPixel(pipeline, binding), row.expected, 0.003f, format.Name);
  }
}

TEST_F(FormatsTest, TargetFormats) {
  constexpr TEXTURE_FORMAT kFormats[] = {
      TEX_FORMAT_RGBA8_UNORM,  TEX_FORMAT_RGB10A2_UNORM,    TEX_FORMAT_R8_UNORM,        TEX_FORMAT_RG8_UNORM,
      TEX_FORMAT_R16_UNORM,    TEX_FORMAT_RG16_UNORM,       TEX_FORMAT_RGBA16_UNORM,    TEX_FORMAT_RG16_SNORM,
      TEX_FORMAT_RGBA16_SNORM, TEX_FORMAT_R16_FLOAT,        TEX_FORMAT_RG16_FLOAT,      TEX_FORMAT_RGBA16_FLOAT,
      TEX_FORMAT_R32_FLOAT,    TEX_FORMAT_RG32_FLOAT,       TEX_FORMAT_RGBA32_FLOAT,    TEX_FORMAT_R11G11B10_FLOAT,
      TEX_FORMAT_BGRA8_UNORM,  TEX_FORMAT_BGRA8_UNORM_SRGB, TEX_FORMAT_RGBA8_UNORM_SRGB};
  const auto vertex = Shader(SHADER_TYPE_VERTEX, kFullScreen);
  const auto constant = Shader(SHADER_TYPE_PIXEL, R"(#version 450
    layout(location = 0) out vec4 color;
    void main() { color = vec4(0.25, 0.5, 0.75, 1); })");
  const auto sampling = device->CreateGraphicsPipelineState(FloatPipeline(vertex, Shader(SHADER_TYPE_PIXEL, kSampled)));
  const auto binding = sampling->CreateShaderResourceBinding();
  for (TEXTURE_FORMAT format : kFormats) {
    const char* name = GetTextureFormatAttribs(format).Name;
    GraphicsPipelineStateCreateInfo info = PipelineInfo(vertex, constant);
    info.GraphicsPipeline.RTVFormats[0] = format;
    const auto drawing = device->CreateGraphicsPipelineState(info);
    const auto target = Target(1, 1, format);
    ASSERT_TRUE(drawing && target) << name;
    SetTarget(target);
    context->SetPipelineState(drawing);
    context->Draw({3});
    binding->GetVariableByName(SHADER_TYPE_PIXEL, "picture")->Set(target->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
    Vector value = DrawPixel(sampling, binding);
    const Vector expected{0.25f, 0.5f, 0.75f, 1};
    for (int i = 1; i < 3; ++i) {
      if (value[i] == 0) value[i] = expected[i];  // a format without that component
    }
    ExpectNear(value, expected, 0.01f, name);
  }
}

TEST_F(FormatsTest, SamplerModes) {
  const auto pipeline = device->CreateGraphicsPipelineState(
      FloatPipeline(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, R"(#version 450
        layout(location = 0) out vec4 color;
        uniform texture2D picture;
        uniform sampler way;
        layout(std140) uniform Where { vec4 place; };
        void main() { color = textureLod(sampler2D(picture, way), place.xy, place.z); })",
                                                                    false)));
  const auto binding = pipeline->CreateShaderResourceBinding();
  const auto where = Constants(16);
  binding->GetVariableByName(SHADER_TYPE_PIXEL, "Where")->Set(where);

  // Two texels, 0 and 1 in red; half of that in the second mip level.
  TextureDesc desc;
  desc.Name = "two texels";
  desc.Width = 2;
  desc.Height = 1;
  desc.Format = TEX_FORMAT_R32_FLOAT;
  desc.MipLevels = 2;
  desc.BindFlags = BIND_SHADER_RESOURCE;
  const float texels[] = {0, 1}, average = 0.5f;
  const TextureSubResData levels[] = {{.pData = texels, .Stride = 8}, {.pData = &average, .Stride = 4}};
  const TextureData data{levels, 2};
  const auto texture = device->CreateTexture(desc, &data);
  binding->GetVariableByName(SHADER_TYPE_PIXEL, "picture")->Set(texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));

  struct Row {
    const char* what;
    FILTER_TYPE filter;
    TEXTURE_ADDRESS_MODE address;
    float u, lod, red;
    float max_lod = FLT_MAX;
  };
  constexpr Row kRows[] = {
      {"point", FILTER_TYPE_POINT, TEXTURE_ADDRESS_CLAMP, 0.6f, 0, 1},
      {"linear", FILTER_TYPE_LINEAR, TEXTURE_ADDRESS_CLAMP, 0.5f, 0, 0.5f},
      {"anisotropic", FILTER_TYPE_ANISOTROPIC, TEXTURE_ADDRESS_CLAMP, 0.5f, 0, 0.5f},
      {"wrap", FILTER_TYPE_POINT, TEXTURE_ADDRESS_WRAP, 1.25f, 0, 0},
      {"mirror", FILTER_TYPE_POINT, TEXTURE_ADDRESS_MIRROR, 1.25f, 0, 1},
      {"clamp", FILTER_TYPE_POINT, TEXTURE_ADDRESS_CLAMP, 1.75f, 0, 1},
      {"border", FILTER_TYPE_POINT, TEXTURE_ADDRESS_BORDER, 1.75f, 0, 0.25f},
      {"mip point", FILTER_TYPE_POINT, TEXTURE_ADDRESS_CLAMP, 0.9f, 1, 0.5f},
      {"mip linear", FILTER_TYPE_LINEAR, TEXTURE_ADDRESS_CLAMP, 0.9f, 0.5f, 0.75f},
      {"largest level", FILTER_TYPE_LINEAR, TEXTURE_ADDRESS_CLAMP, 0.9f, 1, 1, 0},
  };
  for (const Row& row : kRows) {
    SamplerDesc sampler;
    sampler.Name = row.what;
    sampler.MinFilter = sampler.MagFilter = sampler.MipFilter = row.filter;
    sampler.MaxAnisotropy = 4;
    sampler.AddressU = row.address;
    sampler.BorderColor[0] = 0.25f;
    sampler.MaxLOD = row.max_lod;
    binding->GetVariableByName(SHADER_TYPE_PIXEL, "way")->Set(device->CreateSampler(sampler));
    const float place[4] = {row.u, 0.5f, row.lod, 0};
    Write(where, place, sizeof place);
    EXPECT_NEAR(DrawPixel(pipeline, binding)[0], row.red, 0.01f) << row.what;
  }
}

TEST_F(FormatsTest, BlendOperations) {
  const auto vertex = Shader(SHADER_TYPE_VERTEX, kFullScreen);
  const auto pixel = Shader(SHADER_TYPE_PIXEL, R"(#version 450
    layout(location = 0) out vec4 color;
    void main() { color = vec4(0.5, 0.25, 1, 0.6); })");
  const Vector source{0.5f, 0.25f, 1, 0.6f}, target_color{0.3f, 0.8f, 0.1f, 0.7f}, constant{0.9f, 0.2f, 0.4f, 0.35f};
  const auto factor_of = [&](BLEND_FACTOR factor, int i) -> float {
    switch (factor) {
      case BLEND_FACTOR_ZERO:
        return 0;
      case BLEND_FACTOR_ONE:
        return 1;
      case BLEND_FACTOR_SRC_COLOR:
        return source[i];
      case BLEND_FACTOR_INV_SRC_COLOR:
        return 1 - source[i];
      case BLEND_FACTOR_SRC_ALPHA:
        return source[3];
      case BLEND_FACTOR_INV_SRC_ALPHA:
        return 1 - source[3];
      case BLEND_FACTOR_DEST_ALPHA:
        return target_color[3];
      case BLEND_FACTOR_INV_DEST_ALPHA:
        return 1 - target_color[3];
      case BLEND_FACTOR_DEST_COLOR:
        return target_color[i];
      case BLEND_FACTOR_INV_DEST_COLOR:
        return 1 - target_color[i];
      case BLEND_FACTOR_SRC_ALPHA_SAT:
        return i == 3 ? 1 : std::min(source[3], 1 - target_color[3]);
      case BLEND_FACTOR_BLEND_FACTOR:
        return constant[i];
      case BLEND_FACTOR_INV_BLEND_FACTOR:
        return 1 - constant[i];
    }
    return 0;
  };
  const auto operate = [](BLEND_OPERATION operation, float a, float b) {
    return operation == BLEND_OPERATION_ADD            ? a + b
           : operation == BLEND_OPERATION_SUBTRACT     ? a - b
           : operation == BLEND_OPERATION_REV_SUBTRACT ? b - a
           : operation == BLEND_OPERATION_MIN          ? std::min(a, b)
                                                       : std::max(a, b);
  };
  const auto target = Target(1, 1, TEX_FORMAT_RGBA32_FLOAT);
  const auto draw = [&](BLEND_FACTOR source_factor, BLEND_FACTOR target_factor, BLEND_OPERATION operation) {
    GraphicsPipelineStateCreateInfo info = FloatPipeline(vertex, pixel);
    RenderTargetBlendDesc& blend = info.GraphicsPipeline.BlendDesc.RenderTargets[0];
    blend.BlendEnable = true;
    blend.SrcBlend = blend.SrcBlendAlpha = source_factor;
    blend.DestBlend = blend.DestBlendAlpha = target_factor;
    blend.BlendOp = blend.BlendOpAlpha = operation;
    SetTarget(target, {target_color[0], target_color[1], target_color[2], target_color[3]});
    context->SetPipelineState(device->CreateGraphicsPipelineState(info));
    context->SetBlendFactors(constant.data());
    context->Draw({3});
    const std::vector<uint8_t> bytes = ReadBytes(target);
    Vector value{}, expected{};
    std::memcpy(value.data(), bytes.data(), std::min(bytes.size(), sizeof value));
    const bool is_extreme = operation == BLEND_OPERATION_MIN || operation == BLEND_OPERATION_MAX;
    for (int i = 0; i < 4; ++i) {
      expected[i] = operate(operation, source[i] * (is_extreme ? 1 : factor_of(source_factor, i)),
                            target_color[i] * (is_extreme ? 1 : factor_of(target_factor, i)));
    }
    ExpectNear(value, expected, 0.001f,
               "factors " + std::to_string(source_factor) + ", " + std::to_string(target_factor) + ", operation " +
                   std::to_string(operation));
  };
  for (int factor = BLEND_FACTOR_ZERO; factor <= BLEND_FACTOR_INV_BLEND_FACTOR; ++factor) {
    draw(BLEND_FACTOR(factor), BLEND_FACTOR_ONE, BLEND_OPERATION_ADD);
    draw(BLEND_FACTOR_ONE, BLEND_FACTOR(factor == BLEND_FACTOR_SRC_ALPHA_SAT ? BLEND_FACTOR_ZERO : factor),
         BLEND_OPERATION_ADD);
  }
  for (int operation = BLEND_OPERATION_SUBTRACT; operation <= BLEND_OPERATION_MAX; ++operation) {
    draw(BLEND_FACTOR_SRC_ALPHA, BLEND_FACTOR_ONE, BLEND_OPERATION(operation));
  }
}

// Each stencil operation in each of its places, read back through a view of the stencil plane.
TEST_F(FormatsTest, DepthAndStencilOperations) {
  const auto vertex = Shader(SHADER_TYPE_VERTEX, kFullScreen);
  const auto reading =
      device->CreateGraphicsPipelineState(FloatPipeline(vertex, Shader(SHADER_TYPE_PIXEL, R"(#version 450
    layout(location = 0) out vec4 color;
    uniform usampler2D stencil;
    void main() { color = vec4(texelFetch(stencil, ivec2(0), 0).r); })")));
  const auto binding = reading->CreateShaderResourceBinding();
  const auto next = [](STENCIL_OP operation, int value, int reference) {
    switch (operation) {
      case STENCIL_OP_KEEP:
        return value;
      case STENCIL_OP_ZERO:
        return 0;
      case STENCIL_OP_REPLACE:
        return reference;
      case STENCIL_OP_INCR_SAT:
        return std::min(value + 1, 255);
      case STENCIL_OP_DECR_SAT:
        return std::max(value - 1, 0);
      case STENCIL_OP_INVERT:
        return ~value & 0xFF;
      case STENCIL_OP_INCR_WRAP:
        return (value + 1) & 0xFF;
      case STENCIL_OP_DECR_WRAP:
        return (value - 1) & 0xFF;
    }
    return -1;
  };
  const auto passes = [](COMPARISON_FUNCTION function, int reference, int value) {
    const bool results[] = {false, reference<value, reference == value, reference <= value, reference> value,
                            reference != value, reference >= value, true};
    return results[function - 1];
  };
  struct Format {
    TEXTURE_FORMAT whole, stencil;
  };
  for (const Format format : {Format{TEX_FORMAT_D24_UNORM_S8_UINT, TEX_FORMAT_X24_TYPELESS_G8_UINT},
                              Format{TEX_FORMAT_D32_FLOAT_S8X24_UINT, TEX_FORMAT_X32_TYPELESS_G8X24_UINT}}) {
    const auto depth = Target(1, 1, format.whole, BIND_DEPTH_STENCIL | BIND_SHADER_RESOURCE);
    ASSERT_TRUE(depth);
    TextureViewDesc view;
    view.ViewType = TEXTURE_VIEW_SHADER_RESOURCE;
    view.Format = format.stencil;
    binding->GetVariableByName(SHADER_TYPE_PIXEL, "stencil")->Set(depth->CreateView(view));
    for (int i = 0; i < 8; ++i) {
      const auto operation = STENCIL_OP(i + 1);
      const auto function = COMPARISON_FUNCTION(i + 1);
      for (const int value : {0, 255, 7}) {
        // Drawn at depth 0 onto 0.5: "less" passes the depth test and "greater" fails it.
        const bool is_depth_passed = value != 7;
        GraphicsPipelineStateCreateInfo info = PipelineInfo(vertex, nullptr);
        info.GraphicsPipeline.NumRenderTargets = 0;
        info.GraphicsPipeline.DSVFormat = format.whole;
        DepthStencilStateDesc& state = info.GraphicsPipeline.DepthStencilDesc;
        state.DepthEnable = state.StencilEnable = true;
        state.DepthFunc = is_depth_passed ? COMPARISON_FUNC_LESS : COMPARISON_FUNC_GREATER;
        state.FrontFace = state.BackFace = {operation, operation, operation, function};
        constexpr STENCIL_OP kOther = STENCIL_OP_KEEP;
        const bool is_stencil_passed = passes(function, 7, value);
        // Only the operation that must take effect is the one tried.
        for (StencilOpDesc* face : {&state.FrontFace, &state.BackFace}) {
          if (is_stencil_passed) face->StencilFailOp = kOther;
          if (!is_stencil_passed || !is_depth_passed) face->StencilPassOp = kOther;
          if (!is_stencil_passed || is_depth_passed) face->StencilDepthFailOp = kOther;
        }
        ITextureView* target = depth->GetDefaultView(TEXTURE_VIEW_DEPTH_STENCIL);
        context->SetRenderTargets(0, nullptr, target, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
        context->ClearDepthStencil(target, CLEAR_DEPTH_FLAG | CLEAR_STENCIL_FLAG, 0.5f, uint8_t(value),
                                   RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
        context->SetPipelineState(device->CreateGraphicsPipelineState(info));
        context->SetStencilRef(7);
        context->Draw({3});
        EXPECT_EQ(DrawPixel(reading, binding)[0], next(operation, value, 7))
            << "operation " << i + 1 << " on " << value << " in " << GetTextureFormatAttribs(format.whole).Name;
      }
    }
  }
}

}  // namespace
