// Draws textured triangles with the graphics kit. UI thread only.
#pragma once

#include <graphics_kit/vulkan.h>

#include <compare>
#include <map>
#include <memory>
#include <span>

#include "picture.h"

namespace rexgpu {

class Painter {
 public:
  static std::unique_ptr<Painter> Create();  // null when there is no usable GPU

  struct State {
    Diligent::TEXTURE_FORMAT colour = Diligent::TEX_FORMAT_UNKNOWN;
    Diligent::TEXTURE_FORMAT depth = Diligent::TEX_FORMAT_UNKNOWN;
    PaintState paint{};
    bool tests_pixels = false;  // set by Draw
    auto operator<=>(const State&) const = default;
  };
  struct Texture {
    Diligent::ITextureView* view = nullptr;
    bool linear = true, wraps = false;
  };
  // Into the targets that are set. A list of triangles.
  void Draw(State state, std::span<const PaintVertex> vertices, const Texture& texture, const PixelTest& test = {});

  Diligent::RefPtr<Diligent::ITexture> MakeTexture(const char* name, uint32_t width, uint32_t height,
                                                   const uint8_t* rgba);
  Diligent::ITextureView* white() { return white_->GetDefaultView(Diligent::TEXTURE_VIEW_SHADER_RESOURCE); }
  Diligent::IRenderDevice* device() { return device_; }
  Diligent::IDeviceContext* context() { return context_; }

 private:
  struct Pipeline {
    Diligent::RefPtr<Diligent::IPipelineState> state;
    Diligent::RefPtr<Diligent::IShaderResourceBinding> binding;
    Diligent::IShaderResourceVariable *picture = nullptr, *test = nullptr;
  };
  bool Initialize();
  Pipeline& PipelineFor(const State& state);

  Diligent::RefPtr<Diligent::IRenderDevice> device_;
  Diligent::RefPtr<Diligent::IDeviceContext> context_;
  Diligent::RefPtr<Diligent::IShader> vertex_shader_, pixel_shader_, testing_pixel_shader_;
  // Small draws get a small buffer: every one of them maps its buffer anew.
  Diligent::RefPtr<Diligent::IBuffer> vertices_[3];
  Diligent::RefPtr<Diligent::ISampler> samplers_[2][2];  // linear, wraps
  Diligent::RefPtr<Diligent::ITexture> white_;
  std::map<State, Pipeline> pipelines_;
};

}  // namespace rexgpu
