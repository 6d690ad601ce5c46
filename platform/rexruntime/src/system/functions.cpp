/*
 * Leads from guest addresses to translated host functions. SetImage checks the image's table,
 * writes a host pointer for each function into slots in guest memory, and keeps a view of the
 * table for searches. The table is not copied, so it must outlive the Functions object, whose
 * destructor drops the view. Host code enters guest functions through Call, on a guest thread.
 */
#include "system/functions.h"

#include <xmmintrin.h>

#include <algorithm>
#include <atomic>
#include <span>

#include "crash_handler.h"
#include "rex/logging.h"

namespace rex::runtime {
namespace {

std::span<const PPCFuncMapping> functions;  // ascending; set before the first guest thread runs

// The binary search needs the ascending order that SetImage checks. An address inside a function
// finds the next entry, whose address differs, and so gives null.
PPCFunc* Find(uint32_t guest_address) {
  const auto found = std::ranges::lower_bound(functions, guest_address, {}, &PPCFuncMapping::guest);
  if (found == functions.end() || found->guest != guest_address) return nullptr;
  return reinterpret_cast<PPCFunc*>(found->host);
}

}  // namespace

PPCFunc* ResolveIndirectFunction(uint32_t guest_address) {
  if (PPCFunc* function = Find(guest_address)) return function;
  EndProgramAfterFault(fmt::format("the game calls {:08X}, where no function begins", guest_address));
}

// Searches from end to end, since the table is ordered by guest address and not by host address.
bool IsTranslatedFunction(uint64_t host_address) {
  return std::ranges::find(functions, host_address, &PPCFuncMapping::host) != functions.end();
}

Functions::~Functions() { functions = {}; }

bool Functions::SetImage(const PPCImageInfo& image) {
  size_t count = 0;
  // An entry with both addresses zero ends the table. An entry with only one of them zero is still
  // examined.
  for (const PPCFuncMapping* entry = image.functions; entry->guest || entry->host; ++entry, ++count) {
    const bool ascending = count == 0 || entry[-1].guest < entry->guest;
    const bool in_code = entry->guest >= image.code_base && entry->guest - image.code_base < image.code_size;
    if (!ascending || !in_code || entry->guest % 4 != 0 || !entry->host) {
      log::Error("the game's table of functions is out of order at {:08X}", entry->guest);
      return false;
    }
    // Each code word of 4 bytes has a slot of 8, hence the factor 2: a function at code_base +
    // 0x10 has its pointer at 0x20 from the region's start.
    const uint32_t slot = SlotRegionStart(image) + 2 * static_cast<uint32_t>(entry->guest - image.code_base);
    std::memcpy(guest::At(base_, slot), &entry->host, sizeof entry->host);
  }
  // Set only after the whole table has passed. After a failure searches still use the former view.
  functions = {image.functions, count};
  return true;
}

system::object_ref<system::XThread> Functions::CreateHostThread(std::string_view name, std::function<void()> body) {
  // Hardware thread 6 is out of range on purpose for Create, which then picks one by the thread's
  // id. A kHost thread is not ended by force in EndTitle; it has to return by itself.
  return threads_.Create(system::GuestThreads::Kind::kHost, name, 0x10000, 6,
                         [body = std::move(body)](system::XThread&) { return body(), 0; });
}

// Runs on the current guest thread's context and stack, so it can't be used from other threads. At
// most eight arguments fit, in r3 to r10. The whole context is put back afterwards, so the guest
// code that was under way finds its registers unchanged; the result must be taken from r3 before
// that.
uint64_t Functions::Call(uint32_t guest_function, std::initializer_list<uint64_t> arguments) {
  system::GuestThreads::ExitIfTitleEnds();
  PPCContext& context = system::XThread::GetCurrentThread()->context();
  const PPCContext before = context;
  PPCRegister* const registers[] = {&context.r3, &context.r4, &context.r5, &context.r6,
                                    &context.r7, &context.r8, &context.r9, &context.r10};
  size_t index = 0;
  for (const uint64_t argument : arguments) registers[index++]->u64 = argument;
  ResolveIndirectFunction(guest_function)(context, base_);
  const uint64_t result = context.r3.u64;
  context = before;
  // The function may have changed the processor's floating-point mode, which has to match the
  // restored context again.
  _mm_setcsr(context.fpscr);
  return result;
}

}  // namespace rex::runtime
