// A guest function's stack frame, and calls out of it.
#pragma once

#include <cstring>
#include <type_traits>

#include "platform/title/guest/big_endian.h"

namespace title {

// A guest function that calls others, or uses r14 to r31, holds one. It keeps the stack's back chain and the return
// address as translated code does, and gives the caller its registers back at its end.
class Frame {
 public:
  Frame(PPCContext& context, uint8_t* base, uint32_t locals = 0)
      : context(context), base(base), stack_pointer_(context.r1.u32), return_address_(context.lr) {
    At<U32>(base, stack_pointer_ - 8) = static_cast<uint32_t>(return_address_);
    std::memcpy(saved_, &context.r14, sizeof saved_);
    context.r1.u64 = stack_pointer_ - kLinkage - ((locals + 15) & ~15u);
    At<U32>(base, context.r1.u32) = stack_pointer_;
  }
  ~Frame() {
    std::memcpy(static_cast<void*>(&context.r14), saved_, sizeof saved_);
    context.r1.u64 = stack_pointer_;
    context.lr = return_address_;
  }
  Frame(const Frame&) = delete;
  Frame& operator=(const Frame&) = delete;

  // Arguments go to r3 on; a floating-point one goes to f1 on and still takes up its place. Gives r3.
  template <typename... Arguments>
  uint32_t Call(PPCFunc& function, Arguments... arguments) {
    [[maybe_unused]] int position = 0, float_position = 1;
    (Pass(arguments, position++, float_position), ...);
    function(context, base);
    return context.r3.u32;
  }
  // The same with the return address that the callee sees, where somebody knows the call by it.
  template <typename... Arguments>
  uint32_t CallFrom(uint32_t return_address, PPCFunc& function, Arguments... arguments) {
    context.lr = return_address;
    return Call(function, arguments...);
  }
  double FloatResult() const { return context.f[1]; }

  uint32_t Local(uint32_t offset = 0) const { return context.r1.u32 + kLinkage / 2 + offset; }
  template <typename Record>
  Record& LocalAs(uint32_t offset = 0) const {
    return At<Record>(base, Local(offset));
  }

  PPCContext& context;
  uint8_t* const base;

 private:
  static constexpr uint32_t kLinkage = 0x60;  // back chain, saved return address, and room between

  template <typename T>
  void Pass(T value, int position, int& float_position) {
    if constexpr (std::is_floating_point_v<T>) {
      context.f[float_position++] = value;
    } else {
      PPCRegister* const registers[] = {&context.r3, &context.r4, &context.r5, &context.r6,
                                        &context.r7, &context.r8, &context.r9, &context.r10};
      registers[position]->u64 = static_cast<uint32_t>(value);
    }
  }

  const uint32_t stack_pointer_;
  const uint64_t return_address_;
  PPCRegister saved_[18];  // r14 to r31
};

}  // namespace title
