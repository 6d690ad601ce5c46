/*
 * Holds one uniform buffer for a pass and replaces its contents on every write.
 */
#include "velt_renderer/post/pass_constants.h"

#include <cstring>

#include "velt_renderer/device/constant_buffer.h"

namespace velt_renderer {

using namespace Diligent;

bool PassConstants::Create(IRenderDevice* device, const char* name, uint32_t size) {
  buffer_ = MakeConstantBuffer(device, name, size);
  return buffer_ != nullptr;
}

bool PassConstants::Write(IDeviceContext* context, const void* data, size_t size) {
  // The discard gives fresh memory, so draws recorded earlier keep the constants they were given.
  void* mapped = context->MapBuffer(buffer_, MAP_WRITE, MAP_FLAG_DISCARD);
  if (!mapped) return false;
  std::memcpy(mapped, data, size);
  context->UnmapBuffer(buffer_, MAP_WRITE);
  return true;
}

}  // namespace velt_renderer
