// Shows the scene in a window, and answers keys: R another size, I and V the present modes IMMEDIATE and FIFO, F full
// screen and back, Q the end.
#include <windows.h>

#include <cstdio>

#include "graphics_kit/vulkan.h"
#include "kit_shaders.h"
#include "scene.h"

using namespace Diligent;

namespace {

// Opens a window and draws the rectangles of the scene into it until Q is pressed. The loop in
// main takes the messages, turns a key into a new window size or present mode, and passes the
// client size to Show, which resizes the swap chain, clears, draws and presents. The rectangles go
// through one vertex buffer that is rewritten before each draw, and through one of two pipelines,
// with or without a depth test. The vertex here must stay in step with the layout elements in
// MakePipeline: three floats, four normalised bytes, two floats.
struct Vertex {
  float x, y, z;
  uint8_t colour[4];
  float u, v;
};

// Set by the window procedure and taken by the loop in main. Both run on the same thread, as
// dispatching a message calls the procedure. Of several keys between two frames the last one wins.
int pressed_key = 0;

LRESULT CALLBACK OnWindowMessage(HWND window, UINT message, WPARAM word, LPARAM extra) {
  // For letters the virtual key code equals the capital letter, so main can compare it with 'R' or
  // 'Q'.
  if (message == WM_KEYDOWN) pressed_key = int(word);
  return DefWindowProcW(window, message, word, extra);
}

void OnMessage(DEBUG_MESSAGE_SEVERITY severity, const char* message, const char*, const char*, int) {
  std::printf("%s%s\n", severity >= DEBUG_MESSAGE_SEVERITY_WARNING ? "PROBLEM: " : "", message);
  // Written out at once, so that a reader at the other end of a pipe sees each message when it
  // happens.
  std::fflush(stdout);
}

class Scene {
 public:
  explicit Scene(HWND window) {
    EngineVkCreateInfo info;
    info.EnableValidation = true;
    info.FeaturesVk.DynamicRendering = DEVICE_FEATURE_STATE_OPTIONAL;
    IEngineFactoryVk* factory = GetEngineFactoryVk();
    factory->SetMessageCallback(OnMessage);
    factory->CreateDeviceAndContextsVk(info, &device_, &context_);
    SwapChainDesc desc;
    desc.DepthBufferFormat = TEX_FORMAT_D32_FLOAT;
    // The swap chain has to exist before the pipelines, which take their colour format from it.
    swap_chain_ = factory->CreateSwapChainVk(device_, context_, desc, window);
    with_depth_ = MakePipeline(true);
    over_all_ = MakePipeline(false);
    MakeBuffers();
  }

  void SetPresentMode(VkPresentModeKHR mode) {
    QueryInterface<ISwapChainVk>(swap_chain_)->SetPresentModePreference(&mode, 1);
  }

  void Show(uint32_t width, uint32_t height) {
    // Called for each frame, and before the views are fetched, since a new size brings new
    // buffers.
    swap_chain_->Resize(width, height);
    ITextureView* target = swap_chain_->GetCurrentBackBufferRTV();
    ITextureView* depth = swap_chain_->GetDepthBufferDSV();
    context_->SetRenderTargets(1, &target, depth, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    const auto& back = scene::kBackground;
    const float colour[4] = {back[0] / 255.0f, back[1] / 255.0f, back[2] / 255.0f, 1};
    context_->ClearRenderTarget(target, colour, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    // Cleared to 1, the far end, which is also the depth that scene::Colour starts from.
    context_->ClearDepthStencil(depth, CLEAR_DEPTH_FLAG, 1, 0, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    IBuffer* const vertices = vertices_;
    context_->SetVertexBuffers(1, &vertices, nullptr, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context_->SetIndexBuffer(indices_, 0, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    // The order of the list matters: panes are blended over what is already there, and the dialog,
    // which has no depth test, has to come last.
    for (const scene::Rectangle& rectangle : scene::kRectangles) {
      // All rectangles use the same buffer. Each write discards the old contents, so draws
      // recorded before keep their own corners.
      WriteVertices(rectangle);
      context_->SetPipelineState(rectangle.over_all ? over_all_ : with_depth_);
      // Plain rectangles get a single white texel, so the same shader multiplies their colour by
      // 1.
      IDeviceObject* picture = (rectangle.textured ? checkers_ : white_)->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
      IShaderResourceBinding* binding = rectangle.over_all ? over_all_binding_ : with_depth_binding_;
      binding->GetVariableByName(SHADER_TYPE_PIXEL, "picture")->Set(picture);
      context_->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
      context_->DrawIndexed({6, VT_UINT16});
    }
    swap_chain_->Present(0);
  }

 private:
  // Returns the pipeline and also stores a binding for it in the member that goes with with_depth,
  // so Show must pair them the same way.
  RefPtr<IPipelineState> MakePipeline(bool with_depth) {
    const RefPtr<IShader> vertex = CompileShader(device_, SHADER_TYPE_VERTEX, R"(#version 450
      layout(location = 0) in vec3 position; layout(location = 1) in vec4 colour; layout(location = 2) in vec2 uv;
      layout(location = 0) out vec4 out_colour; layout(location = 1) out vec2 out_uv;
      void main() { gl_Position = vec4(position, 1); out_colour = colour; out_uv = uv; })");
    const RefPtr<IShader> pixel = CompileShader(device_, SHADER_TYPE_PIXEL, R"(#version 450
      layout(location = 0) in vec4 colour; layout(location = 1) in vec2 uv; layout(location = 0) out vec4 result;
      uniform sampler2D picture;
      void main() { result = colour * texture(picture, uv); })");
    // The colour bytes are normalised, so an opacity of 128 reaches the shader as about 0.5.
    const LayoutElement elements[] = {
        {0, 0, 3, VT_FLOAT32, false}, {1, 0, 4, VT_UINT8, true}, {2, 0, 2, VT_FLOAT32, false}};
    ImmutableSamplerDesc sampler{SHADER_TYPE_PIXEL, "picture", {}};
    // Without filtering the checkerboard changes sharply at the middle of a rectangle, just as
    // scene::Colour computes it.
    sampler.Desc.MinFilter = sampler.Desc.MagFilter = sampler.Desc.MipFilter = FILTER_TYPE_POINT;
    GraphicsPipelineStateCreateInfo info;
    info.Name = "scene";
    info.pVS = vertex;
    info.pPS = pixel;
    info.ResourceLayout.DefaultVariableType = SHADER_RESOURCE_VARIABLE_TYPE_DYNAMIC;
    info.ResourceLayout.ImmutableSamplers = &sampler;
    info.ResourceLayout.NumImmutableSamplers = 1;
    GraphicsPipelineDesc& desc = info.GraphicsPipeline;
    desc.InputLayout = {elements, 3};
    desc.NumRenderTargets = 1;
    desc.RTVFormats[0] = swap_chain_->GetDesc().ColorBufferFormat;
    desc.DSVFormat = with_depth ? TEX_FORMAT_D32_FLOAT : TEX_FORMAT_UNKNOWN;
    // Both triangles are drawn whichever way they wind.
    desc.RasterizerDesc.CullMode = CULL_MODE_NONE;
    desc.DepthStencilDesc.DepthEnable = with_depth;
    RenderTargetBlendDesc& blend = desc.BlendDesc.RenderTargets[0];
    blend.BlendEnable = true;
    // The same mix as in scene::Colour: with opacity 128 about half of the new colour goes over
    // half of the old, and with 255 the old one is replaced.
    blend.SrcBlend = BLEND_FACTOR_SRC_ALPHA;
    blend.DestBlend = BLEND_FACTOR_INV_SRC_ALPHA;
    const RefPtr<IPipelineState> pipeline = device_->CreateGraphicsPipelineState(info);
    (with_depth ? with_depth_binding_ : over_all_binding_) = pipeline->CreateShaderResourceBinding();
    return pipeline;
  }

  // Expects size times size texels of four bytes, in rows without gaps.
  RefPtr<ITexture> MakeTexture(uint32_t size, const uint32_t* texels) {
    TextureDesc desc;
    desc.Name = "scene";
    desc.Width = desc.Height = size;
    desc.Format = TEX_FORMAT_RGBA8_UNORM;
    desc.BindFlags = BIND_SHADER_RESOURCE;
    const TextureSubResData level{.pData = texels, .Stride = size * 4};
    const TextureData data{&level, 1};
    return device_->CreateTexture(desc, &data);
  }

  void MakeBuffers() {
    // The dark texel is 0x80, 128 of 255, in each colour with full opacity, which is the factor
    // that scene::Colour uses.
    constexpr uint32_t kBright = 0xFFFFFFFF, kDark = 0xFF808080;
    // Bright is at the upper left and lower right, dark where exactly one of right and low holds.
    const uint32_t checkers[] = {kBright, kDark, kDark, kBright};
    checkers_ = MakeTexture(2, checkers);
    white_ = MakeTexture(1, &kBright);
    BufferDesc desc;
    desc.Name = "scene";
    desc.Size = 4 * sizeof(Vertex);
    desc.BindFlags = BIND_VERTEX_BUFFER;
    desc.Usage = USAGE_DYNAMIC;
    vertices_ = device_->CreateBuffer(desc);
    // The corners are numbered upper left, upper right, lower left, lower right, and the two
    // triangles share the edge from 1 to 2.
    const uint16_t indices[] = {0, 1, 2, 2, 1, 3};
    desc = {.Name = "scene", .Size = sizeof indices, .BindFlags = BIND_INDEX_BUFFER, .Usage = USAGE_IMMUTABLE};
    const BufferData data{indices, sizeof indices};
    indices_ = device_->CreateBuffer(desc, &data);
  }

  void WriteVertices(const scene::Rectangle& r) {
    auto* vertices = static_cast<Vertex*>(context_->MapBuffer(vertices_, MAP_WRITE, MAP_FLAG_DISCARD));
    for (int i = 0; i < 4; ++i) {
      const bool right = i % 2, low = i / 2;
      // Eighths of the window become clip coordinates from -1 to 1, with y turned upwards. The
      // first rectangle, from 1 to 5 across and 1 to 6 down, spans x from -0.75 to 0.25 and y from
      // 0.75 down to -0.5.
      Vertex vertex{(right ? r.right : r.left) / 4.0f - 1,
                    1 - (low ? r.bottom : r.top) / 4.0f,
                    r.depth,
                    {},
                    float(right),
                    float(low)};
      std::copy(r.colour.begin(), r.colour.end(), vertex.colour);
      vertices[i] = vertex;
    }
    context_->UnmapBuffer(vertices_, MAP_WRITE);
  }

  // Members are destroyed in reverse order, so the device, declared first, is let go after
  // everything that was made from it.
  RefPtr<IRenderDevice> device_;
  RefPtr<IDeviceContext> context_;
  RefPtr<ISwapChain> swap_chain_;
  RefPtr<IPipelineState> with_depth_, over_all_;
  RefPtr<IShaderResourceBinding> with_depth_binding_, over_all_binding_;
  RefPtr<ITexture> checkers_, white_;
  RefPtr<IBuffer> vertices_, indices_;
};

}  // namespace

int main() {
  WNDCLASSW window_class{};
  window_class.lpfnWndProc = OnWindowMessage;
  window_class.hInstance = GetModuleHandleW(nullptr);
  window_class.lpszClassName = L"scene";
  RegisterClassW(&window_class);
  RECT place{40, 24, 40 + 640, 24 + 480};
  // A popup window has no frame, so its client area is the full 640 x 480, both multiples of eight
  // as the scene wants.
  const HWND window = CreateWindowExW(0, L"scene", L"Scene", WS_POPUP | WS_VISIBLE, place.left, place.top, 640, 480,
                                      nullptr, nullptr, window_class.hInstance, nullptr);
  Scene scene(window);
  bool is_full_screen = false;
  while (pressed_key != 'Q') {
    // Takes whatever messages are waiting and does not block, so frames go on without input.
    for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) DispatchMessageW(&message);
    // A key is cleared as it is taken and acts once. Q is put back, so that the condition of the
    // loop still sees it after this last frame.
    switch (std::exchange(pressed_key, pressed_key == 'Q' ? 'Q' : 0)) {
      case 'R':
        SetWindowPos(window, nullptr, 40, 24, 400, 560, SWP_NOZORDER);
        break;
      case 'I':
        scene.SetPresentMode(VK_PRESENT_MODE_IMMEDIATE_KHR);
        break;
      case 'V':
        scene.SetPresentMode(VK_PRESENT_MODE_FIFO_KHR);
        break;
      case 'F': {
        is_full_screen = !is_full_screen;
        // The place is remembered only on the way in. On the way back it is what the window
        // returns to.
        if (is_full_screen) GetWindowRect(window, &place);
        const RECT screen{0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
        const RECT& now = is_full_screen ? screen : place;
        SetWindowPos(window, nullptr, now.left, now.top, now.right - now.left, now.bottom - now.top, SWP_NOZORDER);
        break;
      }
      default:
        break;
    }
    RECT client;
    // A client rectangle starts at 0, 0, so right and bottom are its width and height.
    GetClientRect(window, &client);
    scene.Show(client.right, client.bottom);
    Sleep(15);
  }
  std::puts("ended");
  return 0;
}
