// A uniform buffer that is written anew for every pass.
#pragma once

#include "graphics_kit/render_device.h"

namespace velt_renderer {

class PassConstants {
 public:
  bool Create(Diligent::IRenderDevice* device, const char* name, uint32_t size);
  bool Write(Diligent::IDeviceContext* context, const void* data, size_t size);  // false: there is no memory
  Diligent::IBuffer* buffer() const { return buffer_; }

 private:
  Diligent::RefPtr<Diligent::IBuffer> buffer_;
};

}  // namespace velt_renderer
