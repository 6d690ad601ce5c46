/*
 * Sets up SDL, a Direct3D 11 device and a Dear ImGui context, draws the kit frame by frame and
 * reads the finished pixels back from the render target. InWindow wraps its callback in a bare
 * window that fills the screen and hands it to Frame, which renders without presenting; Show does
 * that. The Send functions put input into the current context's queue, so a KitWindow has to be
 * ready before they are called. Device and context are shared by the whole process, so one
 * KitWindow has to be gone before the next is made.
 */
#include "tests/launcher/kit_window.h"

#include <d3d11.h>
#include <wrl/client.h>

#include <SDL3/SDL.h>

#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STBI_WRITE_NO_STDIO_DEPRECATION
#include <stb/stb_image_write.h>

#include "imgui_impl_dx11.h"
#include "imgui_impl_sdl3.h"
#include "launcher/controls/controllers.h"
#include "launcher/shell/device.h"
#include "launcher/ui/colours.h"
#include "launcher/ui/fonts.h"
#include "launcher/ui/images.h"
#include "launcher/ui/scale.h"

using namespace launcher;
using Microsoft::WRL::ComPtr;

namespace {

// Other tests' windows take the focus. Dear ImGui would let all keys go then, and take a button that is still held for
// pressed once more.
bool IsNoLostFocus(void*, SDL_Event* event) { return event->type != SDL_EVENT_WINDOW_FOCUS_LOST; }

}  // namespace

KitWindow::KitWindow(int32_t width, int32_t height, float scale, Input input)
    : width_(width), height_(height), input_(input) {
  // Hints go in before SDL_Init, so that gamepads are heard while another window is in front.
  SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
  SDL_SetEventFilter(IsNoLostFocus, nullptr);
  // Each early return leaves ready_ false, and the destructor checks how far the construction
  // came.
  if (!SDL_Init(SDL_INIT_VIDEO | (input == Input::kPlayer ? SDL_INIT_GAMEPAD : 0))) return;
  if (input == Input::kPlayer) launcher::KeepControllerLibrary();
  window_ = SDL_CreateWindow("Gallery", width, height, input == Input::kPlayer ? 0 : SDL_WINDOW_HIDDEN);
  if (!window_) return;
  void* const handle =
      SDL_GetPointerProperty(SDL_GetWindowProperties(window_), SDL_PROP_WINDOW_WIN32_HWND_POINTER, nullptr);
  if (!ui::CreateDevice(static_cast<HWND>(handle))) return;

  ImGui::CreateContext();
  ImGuiIO& io = ImGui::GetIO();
  // Without a settings file, no window state carries over from one run to the next.
  io.IniFilename = nullptr;
  io.ConfigFlags |= ImGuiConfigFlags_NavEnableKeyboard | ImGuiConfigFlags_NavEnableGamepad;
  // Dear ImGui ignores the gamepad for navigation unless this is set, and without the SDL backend
  // nothing else here sets it.
  io.BackendFlags |= ImGuiBackendFlags_HasGamepad;
  // Hides Dear ImGui's own focus frame, as the kit draws its ring itself.
  ImGui::GetStyle().Colors[ImGuiCol_NavCursor] = {0, 0, 0, 0};
  if (input == Input::kPlayer) ImGui_ImplSDL3_InitForD3D(window_);
  ImGui_ImplDX11_Init(ui::Device(), ui::DeviceContext());
  ui::SetScale(scale);
  ready_ = ui::LoadFonts();
}

KitWindow::~KitWindow() {
  // The context exists only if the device was made. Textures and backends have to go before the
  // context and device they depend on.
  if (ImGui::GetCurrentContext()) {
    ui::ClearCaches();
    ImGui_ImplDX11_Shutdown();
    if (input_ == Input::kPlayer) ImGui_ImplSDL3_Shutdown();
    ImGui::DestroyContext();
  }
  ui::DestroyDevice();
  if (window_) SDL_DestroyWindow(window_);
  SDL_Quit();
}

void KitWindow::Frame(const std::function<void()>& draw) {
  ImGui_ImplDX11_NewFrame();
  if (input_ == Input::kPlayer) ImGui_ImplSDL3_NewFrame();
  ImGuiIO& io = ImGui::GetIO();
  io.DisplaySize = {static_cast<float>(width_), static_cast<float>(height_)};
  // A fixed step makes anything timed come out the same however fast the machine is. With a
  // player, the SDL backend measures the real time.
  if (input_ == Input::kNone) io.DeltaTime = 0.016f;
  // Queued after the backend's own new frame, so that this position is the last one and wins over
  // the real pointer.
  if (mouse_) io.AddMousePosEvent(mouse_->x, mouse_->y);
  ImGui::NewFrame();
  draw();
  ImGui::Render();
  ui::ClearTarget(ui::colours::kPage);
  ImGui_ImplDX11_RenderDrawData(ImGui::GetDrawData());
}

void KitWindow::HoldMouseAt(ImVec2 position) { mouse_ = position; }

void KitWindow::InWindow(const std::function<void()>& draw) {
  Frame([&] {
    ImGui::SetNextWindowPos({0, 0});
    ImGui::SetNextWindowSize(ImGui::GetIO().DisplaySize);
    // Without padding and border, window coordinates are screen pixels.
    ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, ImVec2(0, 0));
    ImGui::PushStyleVar(ImGuiStyleVar_WindowBorderSize, 0.0f);
    ImGui::Begin("##kit", nullptr,
                 ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove | ImGuiWindowFlags_NoBackground |
                     ImGuiWindowFlags_NoSavedSettings | ImGuiWindowFlags_NoScrollWithMouse);
    draw();
    ImGui::End();
    ImGui::PopStyleVar(2);
  });
}

void KitWindow::Show() { ui::Present(); }

bool KitWindow::TakeEvents() {
  for (SDL_Event event; SDL_PollEvent(&event);) {
    if (event.type == SDL_EVENT_QUIT || event.type == SDL_EVENT_WINDOW_CLOSE_REQUESTED) return false;
    ImGui_ImplSDL3_ProcessEvent(&event);
  }
  return true;
}

uint32_t KitWindow::PixelAt(ImVec2 position) const {
  // Copies the whole picture for each call, so Pixels is better for many points. The position has
  // to lie inside the window.
  return Pixels()[static_cast<size_t>(position.y) * width_ + static_cast<size_t>(position.x)];
}

bool KitWindow::SavePicture(const std::string& path) const {
  std::vector<uint32_t> pixels = Pixels();
  // Makes the picture opaque, whatever alpha the drawing has left in the target.
  for (uint32_t& pixel : pixels) pixel |= 0xFF000000;
  return stbi_write_png(path.c_str(), width_, height_, 4, pixels.data(), width_ * 4) != 0;
}

std::vector<uint32_t> KitWindow::Pixels() const {
  std::vector<uint32_t> pixels(static_cast<size_t>(width_) * height_);
  ComPtr<ID3D11RenderTargetView> target;
  // Reads whichever target is bound, so a frame has to be drawn first.
  ui::DeviceContext()->OMGetRenderTargets(1, &target, nullptr);
  ComPtr<ID3D11Resource> resource;
  target->GetResource(&resource);
  ComPtr<ID3D11Texture2D> texture, copy;
  resource.As(&texture);
  D3D11_TEXTURE2D_DESC description;
  texture->GetDesc(&description);
  // The CPU cannot map a render target, so it is copied into a staging texture, which may have no
  // bind flags.
  description.Usage = D3D11_USAGE_STAGING;
  description.BindFlags = 0;
  description.CPUAccessFlags = D3D11_CPU_ACCESS_READ;
  ui::Device()->CreateTexture2D(&description, nullptr, &copy);
  ui::DeviceContext()->CopyResource(copy.Get(), texture.Get());
  D3D11_MAPPED_SUBRESOURCE mapped{};
  // On failure the pixels are all zero.
  if (FAILED(ui::DeviceContext()->Map(copy.Get(), 0, D3D11_MAP_READ, 0, &mapped))) return pixels;
  // Rows are copied one by one, since the driver may pad each to more than four bytes per pixel.
  for (int32_t y = 0; y < height_; ++y)
    memcpy(&pixels[static_cast<size_t>(y) * width_], static_cast<const char*>(mapped.pData) + mapped.RowPitch * y,
           size_t{4} * width_);
  ui::DeviceContext()->Unmap(copy.Get(), 0);
  return pixels;
}

void SendKey(ImGuiKey key, bool down) { ImGui::GetIO().AddKeyEvent(key, down); }

void SendMouse(ImVec2 position) { ImGui::GetIO().AddMousePosEvent(position.x, position.y); }

void SendLeftButton(bool down) { ImGui::GetIO().AddMouseButtonEvent(ImGuiMouseButton_Left, down); }
