/*
 * Looks the base up anew at each call, through the running kernel state's memory object.
 */
#include "src/patches/guest_access.h"

#include "rex/system/kernel_state.h"

uint8_t* quor::GuestBase() {
  rex::system::KernelState* const kernel_state = rex::system::kernel_state();
  rex::memory::Memory* const memory = kernel_state ? kernel_state->memory() : nullptr;
  return memory ? memory->virtual_membase() : nullptr;
}
