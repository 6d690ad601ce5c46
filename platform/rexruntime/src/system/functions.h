// The translated image's functions, as guest code and host systems reach them.
#pragma once

#include "rex/runtime.h"
#include "system/guest_threads.h"

namespace rex::runtime {

class Functions final : public FunctionDispatcher {
 public:
  explicit Functions(system::GuestThreads& threads, uint8_t* base) : threads_(threads), base_(base) {}
  ~Functions() override;

  // Takes over the image's table and fills the slots through which guest code makes its indirect calls. Their memory
  // must be usable. False when the table is not in order.
  bool SetImage(const PPCImageInfo& image);

  system::object_ref<system::XThread> CreateHostThread(std::string_view name, std::function<void()> body) override;
  uint64_t Call(uint32_t guest_function, std::initializer_list<uint64_t> arguments) override;

 private:
  system::GuestThreads& threads_;
  uint8_t* const base_;
};

bool IsTranslatedFunction(uint64_t host_address);  // whether one begins there, or what the program has put in its place

// Behind the image: one host pointer for each word of code, and room for what the calls' test lets through.
constexpr uint32_t SlotRegionStart(const PPCImageInfo& image) { return image.image_base + image.image_size; }
constexpr uint32_t SlotRegionSize(const PPCImageInfo& image) { return 2 * (image.code_size + 0x10000); }

}  // namespace rex::runtime
