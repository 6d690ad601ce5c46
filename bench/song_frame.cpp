// What a picture of the song takes on this machine's device, from the game's calls to the last pixel, beside a plain
// program that has the GPU do just the same, without a game or a renderer to say what. In turns: some pictures by the
// renderer, then the last one's commands again and again.
//   wine build/windows/bench/bench_song_frame.exe [rounds]
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <numeric>

#include "graphics/textures/fetch_constant.h"
#include "noted_commands.h"
#include "song.h"

using namespace Diligent;

namespace {

constexpr uint32_t kPictures = 30;  // of a turn
// 1450 + 100 = 1550, the picture that opens the first turn.
constexpr uint32_t kFirst = song::kBegin + 100;

using Clock = std::chrono::steady_clock;
double MillisecondsSince(Clock::time_point start) {
  return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

velt_renderer::Device& Device() { return velt_renderer::renderer::objects->device; }
VulkanDevice& Vulkan() { return static_cast<RenderDeviceVkImpl*>(Device().render_device.Get())->Vulkan(); }
const VolkDeviceTable& Api() { return Vulkan().Api; }

// Records and submits, with as many pictures on their way as the renderer has.
class PlainProgram {
 public:
  PlainProgram() {
    VkCommandPoolCreateInfo pool{VK_STRUCTURE_TYPE_COMMAND_POOL_CREATE_INFO};
    pool.queueFamilyIndex = Vulkan().QueueFamily;
    // Signaled from the start, or the first Draw with each picture would wait forever for a
    // submission that never was.
    const VkFenceCreateInfo fence{VK_STRUCTURE_TYPE_FENCE_CREATE_INFO, nullptr, VK_FENCE_CREATE_SIGNALED_BIT};
    for (Picture& picture : pictures_) {
      Api().vkCreateCommandPool(Vulkan().Handle, &pool, nullptr, &picture.pool);
      VkCommandBufferAllocateInfo buffer{VK_STRUCTURE_TYPE_COMMAND_BUFFER_ALLOCATE_INFO, nullptr, picture.pool};
      buffer.commandBufferCount = 1;
      Api().vkAllocateCommandBuffers(Vulkan().Handle, &buffer, &picture.commands);
      Api().vkCreateFence(Vulkan().Handle, &fence, nullptr, &picture.done);
    }
  }

  // Records the list anew each time, so that the processor's work of recording counts as it does
  // for the renderer.
  void Draw(const noted_commands::List& list) {
    Picture& picture = pictures_[next_++ % std::size(pictures_)];
    // The pictures are used in the order 0, 1, 2, 0: the fourth Draw waits here until the GPU is
    // done with the first. Resetting a pool whose commands are still being executed isn't allowed.
    Api().vkWaitForFences(Vulkan().Handle, 1, &picture.done, true, UINT64_MAX);
    Api().vkResetFences(Vulkan().Handle, 1, &picture.done);
    Api().vkResetCommandPool(Vulkan().Handle, picture.pool, 0);
    const VkCommandBufferBeginInfo begin{VK_STRUCTURE_TYPE_COMMAND_BUFFER_BEGIN_INFO, nullptr,
                                         VK_COMMAND_BUFFER_USAGE_ONE_TIME_SUBMIT_BIT};
    Api().vkBeginCommandBuffer(picture.commands, &begin);
    for (const noted_commands::Call& call : list) call(picture.commands);
    Api().vkEndCommandBuffer(picture.commands);
    const VkCommandBufferSubmitInfo buffer{VK_STRUCTURE_TYPE_COMMAND_BUFFER_SUBMIT_INFO, nullptr, picture.commands};
    VkSubmitInfo2 submit{VK_STRUCTURE_TYPE_SUBMIT_INFO_2};
    submit.commandBufferInfoCount = 1;
    submit.pCommandBufferInfos = &buffer;
    Api().vkQueueSubmit2(Vulkan().Queue, 1, &submit, picture.done);
  }
  // Waits for the whole queue and not just for this program's submissions. DrawPlainly needs that
  // after flushing the renderer's context.
  void Finish() { Api().vkQueueWaitIdle(Vulkan().Queue); }

 private:
  struct Picture {
    VkCommandPool pool;
    VkCommandBuffer commands;
    VkFence done;
  };
  Picture pictures_[3];
  size_t next_ = 0;
};

// The picture that the game shows, where the processor can read it.
class ShownPicture {
 public:
  bool Copy(const std::array<uint32_t, 6>& texture) {
    const rex::graphics::TextureFetchConstant fetch{texture};
    auto& textures = velt_renderer::renderer::objects->resolved_textures;
    const velt_renderer::ResolvedTexture* shown = textures.FindNewest(fetch.physical_base_address());
    if (!shown) return false;
    TextureDesc desc = shown->texture->GetDesc();
    desc.Name = "shown picture";
    // A staging texture can't be bound to the pipeline, so the flags taken over from the shown
    // texture have to go.
    desc.BindFlags = BIND_NONE;
    desc.Usage = USAGE_STAGING;
    desc.CPUAccessFlags = CPU_ACCESS_READ;
    copy_ = Device().render_device->CreateTexture(desc);
    Device().context->CopyTexture(shown->texture, 0, 0, copy_, 0, 0, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    return true;
  }
  // Doesn't wait for the copy: the queue has to be finished before. The bytes include the padding
  // of the rows, which is fine for comparing reads of one texture with each other. Empty when
  // mapping fails.
  std::vector<uint8_t> Read() {
    MappedTextureSubresource mapped;
    if (!Device().context->MapTextureSubresource(copy_, 0, 0, MAP_READ, mapped)) return {};
    const auto* bytes = static_cast<const uint8_t*>(mapped.pData);
    return {bytes, bytes + mapped.Stride * copy_->GetDesc().Height};
  }

 private:
  RefPtr<ITexture> copy_;
};

// Both times are for one picture, the mean over a turn.
struct Turn {
  double renderer_ms, plain_ms;
  size_t calls;
};
// These are written on the renderer's thread. The main thread reads them after Play has returned,
// and Play drains the ring first.
std::vector<Turn> turns;
uint32_t pictures = 0;
Clock::time_point start;
// Once false it stays so, and one wrong turn decides the exit code.
bool is_same = true;
decltype(velt_renderer::Command::texture) last_resolve;  // which the game shows

double MeanDifference(const std::vector<uint8_t>& a, const std::vector<uint8_t>& b) {
  // A failed read counts as the greatest distance there is. Otherwise {10, 20} and {13, 20} are
  // 1.5 apart.
  if (a.empty() || a.size() != b.size()) return 255;
  return std::transform_reduce(a.begin(), a.end(), b.begin(), 0.0, std::plus<>(),
                               [](uint8_t x, uint8_t y) { return std::abs(x - y); }) /
         double(a.size());
}

// Whether the plain program draws what the renderer has drawn, beginning with emptied targets. The song's pictures keep
// a trace of those before them, so that the bytes are not quite the same.
bool DrawsTheSame(PlainProgram& program, ShownPicture& shown, const noted_commands::List& list,
                  const noted_commands::List& copy) {
  constexpr int kForgotten = 12;  // pictures until the emptied targets leave no trace
  // The renderer's own picture, kept aside before the copies below overwrite the staging texture.
  const std::vector<uint8_t> picture = shown.Read();
  for (const noted_commands::Call& clear : noted_commands::TakeClears()) {
    // The noted clear leaves its rendering open, so it is ended before the command buffer is.
    program.Draw({clear, [](VkCommandBuffer commands) { Api().vkCmdEndRendering(commands); }});
  }
  // Copies without drawing, to learn how far an empty picture is from the right one: the yardstick
  // for the result below.
  program.Draw(copy);
  program.Finish();
  const double emptied = MeanDifference(shown.Read(), picture);
  for (int i = 0; i < kForgotten; ++i) program.Draw(list);
  program.Draw(copy);
  program.Finish();
  const double drawn = MeanDifference(shown.Read(), picture);
  // If the empty picture is 40 away, the drawn one has to be less than 4 away. If the empty one is
  // no different at all, nothing can pass, as the test would prove nothing.
  if (drawn < emptied / 10) return true;
  std::printf("another picture: %.2f of 255 away, where an empty one is %.2f\n", drawn, emptied);
  return false;
}

// Called at the end of the noted picture, before its frame is ended. The order matters: the
// picture's calls must all be noted before they are counted, and the copy must be noted after that
// and finished before it is read.
void DrawPlainly(double renderer_ms) {
  static PlainProgram program;
  Device().record_queue->Flush();
  QueryInterface<IDeviceContextVk>(Device().context)->GetVkCommandBuffer();  // which ends the pass
  // Splits the notes: with 900 calls here and 912 at the stop, the first 900 draw the picture and
  // the last 12 copy it.
  const size_t count = noted_commands::Count();
  ShownPicture shown;
  is_same &= shown.Copy(last_resolve);
  Device().context->Flush();
  program.Finish();
  noted_commands::List list = noted_commands::Stop(Device().render_device);
  const noted_commands::List copy(list.begin() + count, list.end());
  list.resize(count);
  // This also draws the list a dozen times before the clock starts, so the timed pictures aren't
  // the program's first.
  is_same &= DrawsTheSame(program, shown, list, copy);

  const Clock::time_point begin = Clock::now();
  for (uint32_t i = 0; i < kPictures; ++i) program.Draw(list);
  // Belongs to the time, just as the renderer's turn ends with waiting for the GPU.
  program.Finish();
  turns.push_back({renderer_ms, MillisecondsSince(begin) / kPictures, count});
}

// A turn has 32 pictures. The end of picture 0 starts the clock, pictures 1 to 30 are timed, and
// picture 31 is noted and then drawn plainly.
void Execute(velt_renderer::Command& command) {
  static double renderer_ms;
  if (command.kind == velt_renderer::CommandKind::kResolve) last_resolve = command.texture;
  if (command.kind != velt_renderer::CommandKind::kFrameEnd) return song::Execute(command);
  const uint32_t picture = pictures++;
  // Before the first turn this is a number that none of the cases below matches.
  const uint32_t of_turn = picture < kFirst ? UINT32_MAX : (picture - kFirst) % (kPictures + 2);
  if (of_turn == kPictures + 1) DrawPlainly(renderer_ms);
  song::Execute(command);
  if (of_turn == 0) {
    // Work left from earlier pictures would otherwise be counted in this turn.
    Device().context->WaitForIdle();
    start = Clock::now();
  } else if (of_turn == kPictures) {
    Device().context->WaitForIdle();
    renderer_ms = MillisecondsSince(start) / kPictures;
    // Begins only after the time is taken, so that noting doesn't slow the renderer's pictures.
    noted_commands::Start(Device().render_device);
  }
}

}  // namespace

void OnDirect3DCall(uint8_t id, PPCFunc& function, PPCContext& context, uint8_t* base) {
  song::Call(id, function, context, base);
}

int main(int count, char** words) {
  const uint32_t rounds = count > 1 ? std::atoi(words[1]) : 20;
  // 20 rounds make 1550 + 20 * 32 + 2 = 2192 pictures, two more than the last turn needs.
  if (!song::Play({.pictures = kFirst + rounds * (kPictures + 2) + 2, .execute = &Execute})) return 1;
  // Sorted by the ratio, so that the median is one turn's pair of times, taken close together, and
  // not two medians from different moments.
  std::ranges::sort(turns, {}, [](const Turn& turn) { return turn.renderer_ms / turn.plain_ms; });
  for (const Turn& turn : turns) {
    std::printf("renderer %.2f ms, plain program %.2f ms (%zu calls): %.3f\n", turn.renderer_ms, turn.plain_ms,
                turn.calls, turn.renderer_ms / turn.plain_ms);
  }
  const Turn& median = turns[turns.size() / 2];
  std::printf("%s picture; median of %zu turns: %.3f times the plain program's time\n",
              is_same ? "the same" : "ANOTHER", turns.size(), median.renderer_ms / median.plain_ms);
  // The exit code tells only whether the pictures agreed, not how fast they were.
  return is_same ? 0 : 1;
}
