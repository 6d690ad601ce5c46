/*
 * Reads a surface's description from the game's object in guest memory; address 0 gives a default
 * surface and reads nothing.
 */
#include "velt_renderer/capture/guest_surface.h"

namespace velt_renderer {

GuestSurface ReadGuestSurface(uint8_t* base, uint32_t address, bool depth, const Profile::ObjectLayout& layout) {
  GuestSurface surface;
  if (address == 0) return surface;
  const uint32_t size = guest::Load<uint32_t>(base, address + layout.surface_size);
  surface.address = address;
  surface.surface_info = guest::Load<uint32_t>(base, address + layout.surface_info);
  surface.target_info = guest::Load<uint32_t>(base, address + layout.surface_target_info);
  // The packed fields hold the size less one: a field of 1279 is a width of 1280.
  surface.width = (size >> layout.width_shift & ((1u << layout.width_bits) - 1)) + 1;
  surface.height = (size >> layout.height_shift & ((1u << layout.height_bits) - 1)) + 1;
  surface.depth = depth;
  return surface;
}

}  // namespace velt_renderer
