// Bringing changed pages of guest memory over to the GPU, beside a plain copy of the same bytes; and what a draw costs
// whose memory hasn't changed. The GPU's own share of the work is left out.
#include <windows.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <random>

#include "graphics_kit/vulkan.h"
#include "velt_renderer/flags.h"
#include "velt_renderer/memory/guest_memory.h"

using namespace Diligent;
using velt_renderer::GuestMemory;

namespace {

constexpr uint32_t kPage = 0x1000;
constexpr int kRounds = 100;

template <typename Work>
double Milliseconds(Work work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// The fastest tenth: other programs disturb the rest.
double Fast(std::vector<double> times) {
  std::ranges::nth_element(times, times.begin() + times.size() / 10);
  return times[times.size() / 10];
}

}  // namespace

int main(int count, char** words) {
  if (count > 1) velt_renderer::flags::memory_check_threads = std::atoi(words[1]);
  // A software device copies on another core, which would take the upload memory out of this one's cache. A graphics
  // card doesn't.
  SetProcessAffinityMask(GetCurrentProcess(), 1);
  velt_renderer::flags::map_guest_memory = false;  // the thread that reads all of it at the start would be in the way
  EngineVkCreateInfo info;                         // as the renderer asks for it
  info.DynamicHeapSize = 256 << 20;
  info.DynamicHeapPageSize = 1 << 20;
  RefPtr<IRenderDevice> device;
  RefPtr<IDeviceContext> context;
  IEngineFactoryVk* factory = GetEngineFactoryVk();
  factory->SetMessageCallback([](DEBUG_MESSAGE_SEVERITY severity, const char* message, const char*, const char*, int) {
    if (severity >= DEBUG_MESSAGE_SEVERITY_WARNING) std::printf("%s\n", message);
  });
  factory->CreateDeviceAndContextsVk(info, &device, &context);
  const auto memory = rex::memory::Memory::Create();
  if (!device || !memory) return 1;
  velt_renderer::RecordQueue queue(context);
  GuestMemory guest(*memory, device, queue);
  if (!guest.Initialize()) return 1;

  for (const auto& [megabytes, always] : {std::pair(1u, true), {8u, true}, {64u, true}, {1u, false}, {64u, false}}) {
    // Pages that are written all the time are compared with a copy, the others by hash.
    velt_renderer::flags::unwatch_rewritten = always;
    guest.BeginFrame();
    const uint32_t start = 0x1000000, size = megabytes << 20;
    std::vector<uint8_t> plain_target(size);
    std::vector<double> times, plain_times;
    for (int round = 0; round < kRounds; ++round) {
      for (uint32_t offset = 0; offset < size; offset += 64) ++memory->physical_membase()[start + offset];
      guest.InvalidateRange(start, size, true);
      // Whoever comes second finds the bytes nearer.
      const auto bring = [&] { times.push_back(Milliseconds([&] { guest.PrepareRange(start, size); })); };
      const auto copy = [&] {
        plain_times.push_back(
            Milliseconds([&] { std::memcpy(plain_target.data(), memory->physical_membase() + start, size); }));
      };
      if (round % 2) {
        bring();
        copy();
      } else {
        copy();
        bring();
      }
      guest.TransitionForDraws();
      context->Flush();
      context->FinishFrame();
      context->WaitForIdle();
      guest.BeginFrame();
    }
    const double time = Fast(times), plain = Fast(plain_times);
    std::printf("%2u MiB changed%s: %.2f ms, a plain copy %.2f ms: %.2f times its speed\n", megabytes,
                always ? " as always" : "", time, plain, plain / time);
  }

  // Watched pages, as most are: those that were rewritten all the time are compared.
  velt_renderer::flags::unwatch_rewritten = false;
  guest.BeginFrame();
  std::minstd_rand random;
  std::vector<GuestMemory::ByteRange> ranges(1000);
  for (auto& range : ranges) range = {0x1000000 + random() % (60 << 20), 1 + random() % (16 * kPage)};
  guest.PrepareRange(0x1000000, 64 << 20);
  guest.TakeDrawStatistics();
  constexpr int kFrames = 1000;
  const double unchanged = Milliseconds([&] {
    for (int frame = 0; frame < kFrames; ++frame) {
      for (const auto range : ranges) guest.PrepareRange(range.start, range.length);
    }
  });
  std::printf("nothing changed: %.0f ns for the range of a draw, %llu bytes brought over\n",
              unchanged * 1e6 / kFrames / static_cast<double>(ranges.size()),
              static_cast<unsigned long long>(guest.TakeDrawStatistics().uploaded_bytes));
}
