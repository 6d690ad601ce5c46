/*
 * Records each call in two halves: BeforeCall counts it and pushes its registers on a stack of the
 * calling thread, and AfterCall pops that record and, during a dump, turns it into a line of text.
 * The two must therefore pair up and nest on one thread. The counters are atomics and the finished
 * lines share a list under a mutex, since several threads report calls. OnFrameEnd prints and
 * resets the counters, writes out a dumped frame and starts the next dump, so dumps begin at a
 * frame boundary.
 */
#include "velt_renderer/diagnosis/call_trace.h"

#include <spdlog/details/os.h>

#include <algorithm>
#include <string_view>
#include <utility>

#include "rex/logging.h"
#include "velt_renderer/flags.h"

namespace velt_renderer {
namespace {

uint32_t Word(uint8_t* base, uint32_t address) { return guest::Load<uint32_t>(base, address); }
// A field of a guest object; 0 where the game's layout has none.
uint32_t Field(uint8_t* base, uint32_t object, int32_t offset) {
  return offset == -1 ? 0 : Word(base, object + offset);
}

// Value has to be four bytes wide, as the stride is fixed. A null address is not read and gives an
// empty string.
template <typename Value>
std::string DescribeFour(const char* what, uint8_t* base, uint32_t address) {
  const auto value = [&](uint32_t i) { return guest::Load<Value>(base, address + 4 * i); };
  return address ? fmt::format(" [{} {} {} {} {}]", what, value(0), value(1), value(2), value(3)) : std::string();
}
std::string DescribeRect(uint8_t* base, uint32_t address) { return DescribeFour<uint32_t>("rect", base, address); }

// The word before the frame that the stack's back chain leads to.
uint32_t OuterReturnAddress(const PPCContext& context, uint8_t* base) {
  // r1 is the stack pointer, and the word there leads to the next frame out; the return address of
  // the function making the call is saved 8 bytes below that. A frame at 0x70001000 is read at
  // 0x70000FF8. The test keeps an ended chain, 0, from wrapping round.
  const uint32_t frame = Word(base, context.r1.u32);
  return frame >= 8 ? Word(base, frame - 8) : 0;
}

}  // namespace

std::vector<CallTrace::Call>& CallTrace::OpenCalls() {
  thread_local std::vector<Call> calls;
  return calls;
}

// The push has to happen whether or not a dump runs, because AfterCall pops without asking. The
// early returns come after it and leave the state empty.
void CallTrace::BeforeCall(uint8_t id, const PPCContext& context, uint8_t* base, bool nested, bool other_thread) {
  // The thread is asked first, so a nested call on another thread counts as kOtherThreads.
  ++counts_[other_thread ? kOtherThreads : nested ? kInternal : kEngine][id];
  Call& call = OpenCalls().emplace_back();
  // Copied now because the callee may overwrite these registers, and r3 comes back with the
  // result.
  call.arguments = {context.r3.u32, context.r4.u32, context.r5.u32, context.r6.u32,
                    context.r7.u32, context.r8.u32, context.r9.u32, context.r10.u32};
  call.z = context.f[1];
  call.write_pointer = 0;
  call.return_address = static_cast<uint32_t>(context.lr);
  call.outer_return_address = OuterReturnAddress(context, base);
  call.other_thread = other_thread;

  const CallInfo& info = kCallTable[id];
  if (!info.takes_device) return;
  // The first device replaces 0 and is no change; 0x2000 after 0x1000 is one, and OnFrameEnd
  // reports it.
  const uint32_t device = context.r3.u32, previous = device_.exchange(device);
  if (previous != 0 && previous != device) device_changed_ = true;
  if (frames_to_dump_ <= 0) return;
  call.write_pointer = Field(base, device, profile_.device.command_buffer_write);
  if (info.kind & kDraw) call.state = DescribeState(device, base);
}

// Read on entry, so the line shows the state that the draw started with. The first six values are
// 0x0 where the layout lacks the field; predication and flags are left out instead.
std::string CallTrace::DescribeState(uint32_t device, uint8_t* base) const {
  const Profile::DeviceLayout& layout = profile_.device;
  const auto field = [&](int32_t offset) { return Field(base, device, offset); };
  std::string text =
      fmt::format("vs={:#x} ps={:#x} decl={:#x} ib={:#x} rt0={:#x} ds={:#x}", field(layout.vertex_shader),
                  field(layout.pixel_shader), field(layout.vertex_declaration), field(layout.index_buffer),
                  field(layout.render_targets), field(layout.depth_stencil));
  for (const Profile::RegisterBlock& block : layout.shadowed_registers) {
    if (block.first_register != 0x2000 || block.register_count < 3) continue;
    const auto copy = [&](uint32_t i) { return Word(base, device + block.device_offset + 4 * i); };
    text += fmt::format(" surface={:#x} color={:#x} depth={:#x}", copy(0), copy(1), copy(2));
  }
  if (layout.predication != -1) text += fmt::format(" pred={:#x}", field(layout.predication));
  if (layout.flags != -1) text += fmt::format(" flags={:#010x}", field(layout.flags));
  return text;
}

void CallTrace::AfterCall(uint8_t id, const PPCContext& context, uint8_t* base) {
  std::vector<Call>& open = OpenCalls();
  // Popped before the dump test, so that the stack stays balanced outside dumps. A call that began
  // before the dump and returns within it still gets a line, without state or write pointers.
  const Call call = std::move(open.back());
  open.pop_back();
  if (frames_to_dump_ <= 0) return;

  // After the pop the stack holds just the enclosing calls, so a call two levels down is indented
  // by four spaces. Lines are added on return, which puts inner calls above the call that made
  // them.
  std::string line =
      fmt::format("{}{} {}", std::string(2 * open.size(), ' '), kCallTable[id].name, DescribeArguments(id, call));
  line += DescribeTargets(id, call, base);
  if (!call.state.empty()) line += " | " + call.state;
  line += fmt::format(" -> {:#x} from {:#x} < {:#x}", context.r3.u32, call.return_address, call.outer_return_address);
  if (call.write_pointer != 0) {
    line += fmt::format(" cb {:#x}..{:#x}", call.write_pointer,
                        Field(base, call.arguments[0], profile_.device.command_buffer_write));
  }
  if (call.other_thread) line += fmt::format(" thread={}", spdlog::details::os::thread_id());
  // Numbering and appending under one lock keeps the numbers in list order when threads return
  // together.
  std::lock_guard lock(mutex_);
  lines_.push_back(fmt::format("#{} {}", next_line_++, line));
}

// The call table names the arguments; one that begins with a dot came as a floating-point number, in its own register.
std::string CallTrace::DescribeArguments(uint8_t id, const Call& call) const {
  // Names and arguments advance together, and a dotted name uses up its integer register too. With
  // the names "dev a .b c", r3 is skipped, a is r4, b is the saved floating-point value, r5 is
  // passed over and c is r6.
  std::string text;
  std::string_view names = kCallTable[id].arguments;
  for (const uint32_t argument : call.arguments) {
    const std::string_view name = names.substr(0, names.find(' '));
    if (name.empty()) break;
    names.remove_prefix(std::min(names.size(), name.size() + 1));
    if (name == "dev") continue;
    if (!text.empty()) text += ' ';
    text += name[0] == '.' ? fmt::format("{}={}", name.substr(1), call.z) : fmt::format("{}={:#x}", name, argument);
  }
  return text;
}

std::string CallTrace::DescribeTargets(uint8_t id, const Call& call, uint8_t* base) const {
  const std::array<uint32_t, 8>& given = call.arguments;
  switch (id) {
    case call::kSetRenderTarget:
      return DescribeSurface(given[2], base);
    case call::kSetDepthStencilSurface:
      return DescribeSurface(given[1], base);
    case call::kClearF:
      return DescribeRect(base, given[2]) + DescribeFour<float>("color", base, given[3]);
    case call::kResolve:
      return DescribeRect(base, given[2]) + DescribeTexture(given[3], base);
    case call::kBeginTiling: {
      std::string text;
      // A rectangle takes 16 bytes, so the third is read at +32. The cap of 8 bounds the line
      // whatever count the game passes.
      for (uint32_t i = 0; given[3] && i < std::min(given[2], 8u); ++i) text += DescribeRect(base, given[3] + 16 * i);
      return text;
    }
    case call::kEndTiling:
      return DescribeTexture(given[3], base);
    case call::kSetTexture:
      return DescribeTexture(given[2], base);
    case call::kVertexBufferLock:
    case call::kVertexBufferUnlock:
    case call::kIndexBufferLock:
    case call::kIndexBufferUnlock:
      return DescribeBuffer(given[0], base);
    case call::kTextureUnlock:
      return DescribeTexture(given[0], base);
    default:
      return {};
  }
}

std::string CallTrace::DescribeSurface(uint32_t surface, uint8_t* base) const {
  const Profile::ObjectLayout& layout = profile_.objects;
  if (surface == 0 || layout.surface_info == -1 || layout.surface_target_info == -1) return {};
  std::string size;
  if (layout.surface_size != -1) {
    const uint32_t word = Word(base, surface + layout.surface_size);
    // The fields hold the size less one: 1279 prints as 1280.
    size = fmt::format(" {}x{}", (word >> layout.width_shift & ((1u << layout.width_bits) - 1)) + 1,
                       (word >> layout.height_shift & ((1u << layout.height_bits) - 1)) + 1);
  }
  return fmt::format(" [surface info={:#x} color/depth info={:#x}{}]", Word(base, surface + layout.surface_info),
                     Word(base, surface + layout.surface_target_info), size);
}

std::string CallTrace::DescribeTexture(uint32_t texture, uint8_t* base) const {
  const int32_t fetch = profile_.objects.texture_fetch_constant;
  if (texture == 0 || fetch == -1) return {};
  return fmt::format(" [fetch1={:#x} fetch2={:#x}]", Word(base, texture + fetch + 4), Word(base, texture + fetch + 8));
}

std::string CallTrace::DescribeBuffer(uint32_t buffer, uint8_t* base) const {
  const Profile::BufferLayout& layout = profile_.buffers;
  if (buffer == 0 || layout.base_address == -1 || layout.size == -1) return {};
  return fmt::format(" [base={:#x} size={:#x}]", Word(base, buffer + layout.base_address),
                     Word(base, buffer + layout.size));
}

void CallTrace::OnFrameEnd(uint32_t frame) {
  // The counts go first, while frames_to_dump_ still covers this frame, because a dumped frame's
  // counts are printed whatever the interval. LogDumpedFrame then lowers it, so the last dumped
  // frame can end with a new dump starting.
  LogCounts(frame);
  if (device_changed_.exchange(false)) {
    rex::log::Warn("[velt_renderer] trace: the device pointer changed, now {:#x}", device_.load());
  }
  if (frames_to_dump_ > 0) LogDumpedFrame(frame);
  const bool requested = dump_requested_.exchange(false);  // one that comes in the middle of a dump is dropped
  const int32_t at = flags::trace_dump_at;
  const bool due = at > 0 && static_cast<uint32_t>(at) == frame + 1;
  if ((requested || due) && frames_to_dump_ <= 0) StartDump(frame);
}

void CallTrace::LogCounts(uint32_t frame) {
  std::string text;
  for (size_t id = 0; id < kCallTable.size(); ++id) {
    // Reset at the end of each frame, printed or not, so a logged line covers one frame and not
    // the whole interval.
    const uint32_t engine = counts_[kEngine][id].exchange(0), internal = counts_[kInternal][id].exchange(0),
                   others = counts_[kOtherThreads][id].exchange(0);
    if (engine + internal + others == 0) continue;
    text += fmt::format(" {}={}", kCallTable[id].name, engine);
    if (internal) text += fmt::format("+{}i", internal);
    if (others) text += fmt::format("+{}t", others);
  }
  const int32_t interval = flags::trace_interval;
  // Testing for an interval below 1 first also keeps the modulo from dividing by zero.
  if (frames_to_dump_ <= 0 && (interval < 1 || frame % interval != 0)) return;
  rex::log::Info("[velt_renderer] trace frame {} (engine+internal(i)+other threads(t)):{}", frame, text);
}

void CallTrace::LogDumpedFrame(uint32_t frame) {
  std::vector<std::string> lines;
  {
    // Swapped out so that the logging runs without the lock and other threads can go on adding
    // lines.
    std::lock_guard lock(mutex_);
    lines.swap(lines_);
  }
  for (const std::string& line : lines) rex::log::Info("[velt_renderer] {}", line);
  rex::log::Info("[velt_renderer] trace: end of dumped frame {} ({} calls)", frame, lines.size());
  --frames_to_dump_;
}

void CallTrace::StartDump(uint32_t frame) {
  const int32_t frames = std::max<int32_t>(flags::trace_dump_frames, 1);
  {
    std::lock_guard lock(mutex_);
    next_line_ = 0;
  }
  rex::log::Info("[velt_renderer] trace: dumping frames {}..{} (device {:#x}, render thread {})", frame + 1,
                 frame + frames, device_.load(), spdlog::details::os::thread_id());
  // Set last: a positive value lets other threads add lines, and the numbering must be reset by
  // then.
  frames_to_dump_ = frames;
}

}  // namespace velt_renderer
