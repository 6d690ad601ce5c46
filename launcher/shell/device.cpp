/*
 * Keeps one Direct3D 11 device, its swap chain and the view drawn into, all in a single `graphics`
 * object that the functions here share. CreateDevice has to come first; a frame then goes through
 * ClearTarget, the caller's drawing and Present. Present times itself and passes the result to
 * WatchPresent, which may replace the swap chain, and to WatchResult, which logs changes. Whatever
 * exchanges the buffers or adds a texture raises the generation, so that callers can tell when an
 * unchanged drawing has to be drawn again.
 */
#include "launcher/shell/device.h"

#include <windows.h>

#include <d3d11.h>
#include <dxgi1_2.h>
#include <wrl/client.h>

#include <algorithm>
#include <cstdio>
#include <utility>

#include "launcher/shell/log.h"

namespace launcher::ui {
namespace {

using Microsoft::WRL::ComPtr;

// The log line in WatchPresent spells out 100 ms in its text, so the two have to change together.
constexpr double kSlowPresent = 100;     // ms
constexpr double kStalledPresent = 500;  // ms
constexpr double kRecreationPause = 5;   // s

// Empty pointers are a normal state: after a failed recreation the device and window remain while
// the swap chain and target are null, and the drawing functions then return early.
struct Graphics {
  HWND window = nullptr;
  ComPtr<ID3D11Device> device;
  ComPtr<ID3D11DeviceContext> context;
  ComPtr<IDXGISwapChain1> swap_chain;
  ComPtr<ID3D11RenderTargetView> target;
  std::pair<int32_t, int32_t> asked_size;  // width and height of the last resizing
  HRESULT last_present = S_OK;
  uint32_t slow_presents = 0;  // since the last line about them
  double slowest_present = 0;
  int64_t last_slow_line = 0;  // ticks of the performance counter
  int64_t last_recreation = 0;
  uint64_t generation = 1;
};

Graphics graphics;

int64_t Ticks() {
  LARGE_INTEGER now;
  QueryPerformanceCounter(&now);
  return now.QuadPart;
}

// The frequency is fixed while Windows runs, so it is asked for once.
int64_t TicksPerSecond() {
  static const int64_t frequency = [] {
    LARGE_INTEGER value;
    QueryPerformanceFrequency(&value);
    return value.QuadPart;
  }();
  return frequency;
}

// Empty when the device can't name its adapter. CreateSwapChain goes this way to the factory
// because a swap chain has to come from the factory that the device belongs to.
ComPtr<IDXGIAdapter> Adapter() {
  ComPtr<IDXGIDevice> device;
  ComPtr<IDXGIAdapter> adapter;
  if (SUCCEEDED(graphics.device.As(&device))) device->GetAdapter(&adapter);
  return adapter;
}

// Expects a swap chain. The generation rises even if the view can't be made, as the old buffers
// are out of use either way; the target is then null and ClearTarget does nothing.
void MakeTarget() {
  ++graphics.generation;
  ComPtr<ID3D11Texture2D> buffer;
  if (FAILED(graphics.swap_chain->GetBuffer(0, IID_PPV_ARGS(&buffer)))) return;
  graphics.device->CreateRenderTargetView(buffer.Get(), nullptr, &graphics.target);
}

bool CreateSwapChain() {
  // Forgets the last request, so that ResizeSwapChain compares the next one with the new buffers
  // even if the size is the same.
  graphics.asked_size = {};
  ComPtr<IDXGIFactory2> factory;
  HRESULT result = E_FAIL;
  if (const auto adapter = Adapter(); adapter && SUCCEEDED(adapter->GetParent(IID_PPV_ARGS(&factory)))) {
    // Width and height stay 0, which makes DXGI take the size of the window. The flip model
    // demands at least two buffers and no multisampling.
    DXGI_SWAP_CHAIN_DESC1 description{};
    description.Format = DXGI_FORMAT_R8G8B8A8_UNORM;
    description.SampleDesc.Count = 1;
    description.BufferUsage = DXGI_USAGE_RENDER_TARGET_OUTPUT;
    description.BufferCount = 2;
    description.Scaling = DXGI_SCALING_NONE;
    description.SwapEffect = DXGI_SWAP_EFFECT_FLIP_DISCARD;
    const auto create = [&] {
      return factory->CreateSwapChainForHwnd(graphics.device.Get(), graphics.window, &description, nullptr, nullptr,
                                             &graphics.swap_chain);
    };
    result = create();
    if (FAILED(result)) {
      // Older Windows versions know neither flip-discard nor, before Windows 8, unscaled
      // presentation, so the second attempt asks for less.
      description.Scaling = DXGI_SCALING_STRETCH;
      description.SwapEffect = DXGI_SWAP_EFFECT_FLIP_SEQUENTIAL;
      result = create();
    }
    factory->MakeWindowAssociation(graphics.window, DXGI_MWA_NO_ALT_ENTER);
  }
  if (!graphics.swap_chain) {
    Log("Direct3D 11: no swap chain (0x%08lX)", result);
    return false;
  }
  MakeTarget();
  return true;
}

// Presenting a frame late means that the driver or the compositor hangs on to the old swap chain.
void WatchPresent(double milliseconds, int64_t now) {
  const auto seconds_since = [&](int64_t then) { return double(now - then) / TicksPerSecond(); };
  // The pause keeps a lastingly slow driver from causing a new swap chain with every frame. Only
  // recreations begun here count towards it.
  if (milliseconds >= kStalledPresent && seconds_since(graphics.last_recreation) > kRecreationPause) {
    char reason[64];
    snprintf(reason, sizeof reason, "a Present took %.0f ms", milliseconds);
    graphics.last_recreation = now;
    RecreateSwapChain(reason);
  }
  if (milliseconds <= kSlowPresent) return;
  ++graphics.slow_presents;
  graphics.slowest_present = std::max(graphics.slowest_present, milliseconds);
  // At most one line a second. Until then the count and the maximum go on growing: presents of
  // 120, 300 and 150 ms within that second are told of later, together with the one that gets the
  // line.
  if (seconds_since(graphics.last_slow_line) <= 1) return;
  Log("Direct3D 11: Present took %.0f ms (%u over 100 ms since the last line, the longest %.0f ms)", milliseconds,
      graphics.slow_presents, graphics.slowest_present);
  graphics.last_slow_line = now;
  graphics.slow_presents = 0;
  graphics.slowest_present = 0;
}

// Logs a result only when it differs from the one before, since the same state may last for
// thousands of frames. Success is the initial value, so a good first frame writes nothing.
void WatchResult(HRESULT result) {
  if (result == graphics.last_present) return;
  graphics.last_present = result;
  if (result == DXGI_ERROR_DEVICE_REMOVED || result == DXGI_ERROR_DEVICE_RESET) {
    Log("Direct3D 11: Present 0x%08lX, the device is lost (reason 0x%08lX)", result,
        graphics.device->GetDeviceRemovedReason());
  } else {
    Log("Direct3D 11: Present 0x%08lX", result);
  }
}

}  // namespace

bool CreateDevice(HWND__* window) {
  constexpr D3D_FEATURE_LEVEL kLevels[] = {D3D_FEATURE_LEVEL_11_0, D3D_FEATURE_LEVEL_10_1, D3D_FEATURE_LEVEL_10_0};
  HRESULT result = E_FAIL;
  // WARP, the software renderer, steps in where no hardware driver gives a device.
  for (const auto driver : {D3D_DRIVER_TYPE_HARDWARE, D3D_DRIVER_TYPE_WARP}) {
    result = D3D11CreateDevice(nullptr, driver, nullptr, 0, kLevels, std::size(kLevels), D3D11_SDK_VERSION,
                               &graphics.device, nullptr, &graphics.context);
    if (SUCCEEDED(result)) break;
  }
  if (FAILED(result)) {
    Log("Direct3D 11: no device (0x%08lX)", result);
    return false;
  }
  DXGI_ADAPTER_DESC description;
  if (const auto adapter = Adapter(); adapter && SUCCEEDED(adapter->GetDesc(&description))) {
    Log("Direct3D 11: %s, feature level %X", ToUtf8(description.Description).c_str(),
        graphics.device->GetFeatureLevel());
  }
  // CreateSwapChain reads the window from here, and so does each later recreation.
  graphics.window = window;
  if (CreateSwapChain()) return true;
  DestroyDevice();
  return false;
}

// Also clears up a half-built state, as for CreateDevice when the swap chain fails: resetting an
// empty pointer does nothing.
void DestroyDevice() {
  graphics.target.Reset();
  graphics.swap_chain.Reset();
  graphics.context.Reset();
  graphics.device.Reset();
}

ID3D11Device* Device() { return graphics.device.Get(); }
ID3D11DeviceContext* DeviceContext() { return graphics.context.Get(); }

void ResizeSwapChain(int32_t width, int32_t height) {
  if (width < 1 || height < 1 || !graphics.swap_chain) return;
  const std::pair size(width, height);
  if (std::exchange(graphics.asked_size, size) == size) return;  // what failed isn't tried again with every picture
  DXGI_SWAP_CHAIN_DESC1 description{};
  graphics.swap_chain->GetDesc1(&description);
  if (description.Width == static_cast<UINT>(width) && description.Height == static_cast<UINT>(height)) return;
  // ResizeBuffers fails while anything still refers to a back buffer, so the view has to go first.
  graphics.target.Reset();
  // A count of 0 and the unknown format keep what the swap chain has.
  const HRESULT result = graphics.swap_chain->ResizeBuffers(0, width, height, DXGI_FORMAT_UNKNOWN, 0);
  if (FAILED(result)) Log("Direct3D 11: resizing to %dx%d failed (0x%08lX)", width, height, result);
  // Needed after a failure too: the old buffers are still there, but their view has been released.
  MakeTarget();
}

void RecreateSwapChain(const char* reason) {
  if (!graphics.device || !graphics.window) return;
  graphics.target.Reset();
  graphics.swap_chain.Reset();
  // The context may still have the old target bound, and that reference would keep the buffers
  // alive.
  graphics.context->ClearState();
  graphics.context->Flush();  // a flip-model window takes a new swap chain only once the old one is really gone
  Log(CreateSwapChain() ? "Direct3D 11: the swap chain made again (%s)"
                        : "Direct3D 11: the swap chain could not be made again (%s)",
      reason);
}

void ClearTarget(uint32_t colour) {
  if (!graphics.target) return;
  float channels[4];
  // Red is in the lowest byte: 0xFF0000FF gives 1, 0, 0, 1, which is opaque red.
  for (int channel = 0; channel < 4; ++channel) channels[channel] = (colour >> 8 * channel & 0xff) / 255.0f;
  // Bound anew each time because presenting with the flip model unbinds the back buffer.
  graphics.context->OMSetRenderTargets(1, graphics.target.GetAddressOf(), nullptr);
  graphics.context->ClearRenderTargetView(graphics.target.Get(), channels);
}

void Present() {
  if (!graphics.swap_chain) return;
  const int64_t start = Ticks();
  // The interval of 1 waits for the refresh, so an ordinary wait is part of the time measured; the
  // limits in WatchPresent lie well above it.
  const HRESULT result = graphics.swap_chain->Present(1, 0);
  const int64_t end = Ticks();
  WatchPresent(1000.0 * (end - start) / TicksPerSecond(), end);
  WatchResult(result);
}

uint64_t DrawingGeneration() { return graphics.generation; }

Texture* CreateTexture(const void* rgba, int32_t width, int32_t height) {
  if (width <= 0 || height <= 0 || !graphics.device) return nullptr;
  D3D11_TEXTURE2D_DESC description{};
  description.Width = width;
  description.Height = height;
  description.MipLevels = 1;
  description.ArraySize = 1;
  description.Format = DXGI_FORMAT_R8G8B8A8_UNORM;
  description.SampleDesc.Count = 1;
  description.Usage = D3D11_USAGE_IMMUTABLE;
  description.BindFlags = D3D11_BIND_SHADER_RESOURCE;
  // An immutable texture has to get its pixels on creation. Rows follow each other without
  // padding, four bytes a pixel: a width of 256 makes a pitch of 1024.
  const D3D11_SUBRESOURCE_DATA data{rgba, static_cast<UINT>(width) * 4, 0};
  ComPtr<ID3D11Texture2D> texture;
  ID3D11ShaderResourceView* view = nullptr;
  ++graphics.generation;  // it may lie where a released one lay
  if (FAILED(graphics.device->CreateTexture2D(&description, &data, &texture))) return nullptr;
  // The view holds its own reference to the texture, so the local pointer may go, and releasing
  // the view frees both. If it can't be made, null is returned.
  graphics.device->CreateShaderResourceView(texture.Get(), nullptr, &view);
  return view;
}

void ReleaseTexture(Texture* texture) {
  if (texture) texture->Release();
}

}  // namespace launcher::ui
