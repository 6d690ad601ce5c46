// A device for tests of the graphics kit, with Vulkan's validation layers watching: any message of theirs fails the
// test.
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "graphics_kit/vulkan.h"
#include "kit_shaders.h"

using namespace Diligent;

struct Pixel {
  uint8_t r = 0, g = 0, b = 0, a = 0;
  bool operator==(const Pixel&) const = default;
};
std::ostream& operator<<(std::ostream& out, const Pixel& pixel);

class KitTest : public testing::Test {
 protected:
  KitTest();
  ~KitTest() override;  // lets everything go, and looks at the messages

  void Open(const EngineVkCreateInfo& info);
  static EngineVkCreateInfo DefaultInfo();
  // With linking from parts, as the renderer asks for it.
  static EngineVkCreateInfo LinkingInfo();

  // Kept for the whole test: create infos hold bare pointers.
  IShader* Shader(SHADER_TYPE stage, const std::string& source, bool combined = true);
  RefPtr<ITexture> Target(uint32_t width, uint32_t height, TEXTURE_FORMAT format = TEX_FORMAT_RGBA8_UNORM,
                          BIND_FLAGS bind = BIND_RENDER_TARGET | BIND_SHADER_RESOURCE);
  RefPtr<ITexture> Texture(uint32_t width, uint32_t height, const std::vector<Pixel>& pixels);
  RefPtr<IBuffer> Constants(uint32_t size);
  void Write(IBuffer* buffer, const void* data, size_t size);  // a discarded map
  // A pipeline that draws to one RGBA8 target, with triangles, without culling and without depth.
  static GraphicsPipelineStateCreateInfo PipelineInfo(IShader* vertex, IShader* pixel);
  void SetTarget(ITexture* target, const float (&clear)[4] = {0, 0, 0, 0}, ITexture* depth = nullptr);
  std::vector<uint8_t> ReadBytes(ITexture* texture, uint32_t mip_level = 0, uint32_t slice = 0);
  std::vector<Pixel> Read(ITexture* texture);  // of an RGBA8 texture

  RefPtr<IRenderDevice> device;
  RefPtr<IDeviceContext> context;

 private:
  std::vector<RefPtr<IShader>> shaders_;
};

// What the kit and the validation layers said since the last call.
std::vector<std::string> TakeMessages(DEBUG_MESSAGE_SEVERITY least = DEBUG_MESSAGE_SEVERITY_WARNING);

// Positions of one triangle over the whole target, with texture coordinates from its top left corner.
inline const char* const kFullScreen = R"(#version 450
layout(location = 0) out vec2 uv;
void main() {
  vec2 p = vec2((gl_VertexIndex << 1) & 2, gl_VertexIndex & 2);
  gl_Position = vec4(p * 2 - 1, 0, 1);
  uv = vec2(p.x, 1 - p.y);
})";
