// Draws with the game's shaders on the device, from their microcode as text, and reads back what they put out.
//
//   class MyTest : public GuestDrawTest {};
//   TEST_F(MyTest, ...) {
//     GuestDraw draw;
//     draw.vertex = kFullScreenVertices;
//     draw.pixel = "alloc colors\nexece\n   max oC0, c0, c0";
//     draw.pixel_constants[0] = {1, 2, 3, 4};
//     EXPECT_EQ(Draw(draw)[0].at(0), (Float4{1, 2, 3, 4}));
//   }
//
// To compute something for many inputs at once, RunPixelProgram is shorter.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "graphics/spirv/spirv_shader_translator.h"
#include "tests/platform/graphics_kit/kit_test.h"

using Float4 = std::array<float, 4>;

struct GuestDraw {
  GuestDraw();

  std::string vertex;
  std::string pixel;
  // What the stages hand over, and the generated parameters, follow from the shaders.
  rex::graphics::VertexModification vertex_modification;
  rex::graphics::PixelModification pixel_modification;

  rex::graphics::SystemConstantBlock constants = {};  // from the start: positions as they are, no alpha test
  std::array<Float4, 256> vertex_constants = {};
  std::array<Float4, 256> pixel_constants = {};
  std::array<uint32_t, 8> bool_constants = {};
  std::array<uint32_t, 32> loop_constants = {};
  std::array<uint32_t, 192> fetch_constants = {};
  std::vector<uint32_t> memory;  // the guest's, from address 0, in its byte order

  // Put the values into memory behind what is there, and give their address in bytes. Vertices are what the shader
  // finds at vf0 to vf95.
  uint32_t AddWords(std::span<const uint32_t> values);
  uint32_t AddVertices(uint32_t number, std::span<const float> values);

  std::map<std::string, RefPtr<IDeviceObject>> resources;  // texture views and samplers, by their names in the shader

  PRIMITIVE_TOPOLOGY topology = PRIMITIVE_TOPOLOGY_TRIANGLE_LIST;
  uint32_t vertex_count = 3;
  std::vector<uint32_t> indices;  // the host's, in place of the vertex count
  uint32_t width = 1;
  uint32_t height = 1;
  uint32_t sample_count = 1;  // more: each pixel's samples come one after the other
  Float4 background = {};
  bool has_depth = false;  // a depth target, which every pixel writes; see GuestDrawTest::depth
};

// A loop constant.
constexpr uint32_t Loop(uint32_t count, uint32_t start = 0, int32_t step = 0) {
  return count | start << 8 | (static_cast<uint32_t>(step) & 0xFF) << 16;
}

// Execs with the positions of three vertices that cover the whole target. They read vf95, which the draw fills when it
// is empty.
extern const char* const kFullScreenVertices;

class GuestDrawTest : public KitTest {
 protected:
  // The pixels of the shader's colour targets, by row; those that it doesn't write stay empty. A shader or pipeline
  // that can't be made fails the test.
  std::array<std::vector<Float4>, 4> Draw(GuestDraw draw);

  // Runs a pixel shader once for each input, which it finds in r0, r1 and so on, bit for bit. `body` are the execs of a
  // pixel shader; r15, c254 and c255 are not its own. Gives its four colours.
  static constexpr size_t kInputs = 4;
  using ProgramInput = std::array<Float4, kInputs>;
  using ProgramOutput = std::array<Float4, 4>;
  std::vector<ProgramOutput> RunPixelProgram(const std::string& body, std::span<const ProgramInput> inputs,
                                             GuestDraw draw = {});

  static rex::graphics::SpirvShaderTranslator::DeviceCaps DeviceCaps();  // as the renderer sets them
  rex::graphics::SpirvShaderTranslator translator{DeviceCaps()};
  rex::graphics::SpirvShaderTranslator* used_translator = &translator;  // a test may bring its own
  // What the device gets in place of a translated module.
  std::function<std::vector<uint32_t>(rex::graphics::ShaderType type, std::vector<uint32_t> words)> patch_module;
  // The console's render target memory, from its start, for pixel shaders that write it themselves. The software device
  // has no interlock: the shaders go without, so that no two triangles of a draw may overlap.
  std::vector<uint32_t> edram;
  std::vector<float> depth;  // the pixels of the last draw's depth target
  // What a pixel shader that exports to memory has left there, by the parts in which the memory is bound. Each begins
  // as the draw's memory.
  std::vector<std::vector<uint32_t>> memory_parts;

 private:
  static std::unique_ptr<rex::graphics::SpirvShader> Analyze(rex::graphics::ShaderType type, const std::string& text);
  RefPtr<IShader> Translate(rex::graphics::SpirvShader& shader, uint64_t modification);
  void Bind(IShaderResourceBinding* binding, const GuestDraw& draw, SHADER_TYPE stage,
            const rex::graphics::SpirvShader& shader);
  RefPtr<IBuffer> Buffer(const void* data, size_t size, BIND_FLAGS bind);
  RefPtr<ITexture> SpreadSamples(ITexture* texture);
  std::vector<uint32_t> ReadWords(IBuffer* buffer);
};
