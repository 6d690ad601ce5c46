// How kernel functions are written: KERNEL_EXPORT(NtClose) { return ...; } defines __imp__NtClose. The body reads its
// arguments from `call`; what it returns goes to r3.
#pragma once

#include <string>

#include "rex/kernel/exports.h"
#include "system/kernel.h"
#include "system/status.h"

namespace rex::kernel {

struct Call {
  PPCContext& context;
  uint8_t* base;
  system::Kernel& kernel;

  uint32_t operator[](int argument) const {
    const PPCRegister* const registers[] = {&context.r3, &context.r4, &context.r5, &context.r6,
                                            &context.r7, &context.r8, &context.r9, &context.r10};
    return registers[argument]->u32;
  }
  template <typename T>
  T Load(uint32_t address) const {
    return guest::Load<T>(base, address);
  }
  template <typename T>
  void Store(uint32_t address, std::type_identity_t<T> value) const {  // address 0: the game doesn't want it
    if (address) guest::Store<T>(base, address, value);
  }
  std::string Text(uint32_t address, size_t most = 1024) const {
    std::string text;
    while (address && text.size() < most && Load<char>(address) != '\0') text += Load<char>(address++);
    return text;
  }
  // For host code that fills guest memory as a whole.
  uint8_t* Buffer(uint32_t address, uint32_t size) const {
    kernel.memory()->NotifyHostWrite(address, size);
    return guest::At(base, address);
  }
  // Ends a job that the game may want to hear of later: fills the overlapped record, if there is one.
  uint32_t Complete(uint32_t overlapped, uint32_t result, uint32_t length = 0) const {
    if (!overlapped) return result;
    Store<uint32_t>(overlapped + 4, length);
    Store<uint32_t>(overlapped + 24, result);
    Store<uint32_t>(overlapped, result);
    if (const auto event = kernel.handles().Get(Load<uint32_t>(overlapped + 12))) event->SetSignalled(true);
    return system::kErrorIoPending;
  }
};

template <typename Function>
void Run(Function function, PPCContext& context, uint8_t* base) {
  system::GuestThreads::ExitIfTitleEnds();
  context.r3.u64 = function(Call{context, base, *system::kernel()});
}

}  // namespace rex::kernel

#define KERNEL_EXPORT(name)                                                                                \
  static uint32_t name##_body(const rex::kernel::Call& call);                                              \
  void __imp__##name(PPCContext& context, uint8_t* base) { rex::kernel::Run(name##_body, context, base); } \
  static uint32_t name##_body([[maybe_unused]] const rex::kernel::Call& call)
