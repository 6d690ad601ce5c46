// Constants for shaders that are written anew whenever they change.
#pragma once

#include "graphics_kit/render_device.h"

namespace velt_renderer {

inline Diligent::RefPtr<Diligent::IBuffer> MakeConstantBuffer(Diligent::IRenderDevice* device, const char* name,
                                                              uint32_t size) {
  Diligent::BufferDesc desc;
  desc.Name = name;
  desc.Size = size;
  desc.BindFlags = Diligent::BIND_UNIFORM_BUFFER;
  desc.Usage = Diligent::USAGE_DYNAMIC;
  desc.CPUAccessFlags = Diligent::CPU_ACCESS_WRITE;
  return device->CreateBuffer(desc);
}

}  // namespace velt_renderer
