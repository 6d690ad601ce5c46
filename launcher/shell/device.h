// The Direct3D 11 device and swap chain that the launcher's window is drawn with, and the textures made on it. UI
// thread only.
#pragma once

#include <cstdint>

struct HWND__;
struct ID3D11Device;
struct ID3D11DeviceContext;
struct ID3D11ShaderResourceView;

namespace launcher::ui {

using Texture = ID3D11ShaderResourceView;

bool CreateDevice(HWND__* window);  // false has logged why and left nothing behind
void DestroyDevice();
ID3D11Device* Device();  // null before creation and after destruction
ID3D11DeviceContext* DeviceContext();

void ResizeSwapChain(int32_t width, int32_t height);  // does nothing when it has this size
void RecreateSwapChain(const char* reason);
void ClearTarget(uint32_t colour);  // 0xAABBGGRR
void Present();                     // waits for the screen's refresh

// Moves on when the same drawing may look different: other buffers or textures.
uint64_t DrawingGeneration();

// Null when it can't be made. The caller releases it before the device goes.
Texture* CreateTexture(const void* rgba, int32_t width, int32_t height);
void ReleaseTexture(Texture* texture);  // null is allowed

}  // namespace launcher::ui
