/*
 * Gives each test a runtime with committed guest memory, a stack pointer and a clock that moves
 * only when told to. The constructor binds the fixture's clock to the variable that
 * SteadyNanoseconds returns, so patches see each change a test makes. Flags are saved as they are
 * set and put back by the destructor. One log sink serves all tests of the process, and LogLines
 * drains it.
 */
#include "tests/src/patches/guest_machine.h"

#include <spdlog/sinks/base_sink.h>

#include <algorithm>

#include "rex/logging.h"
#include "src/display_refresh_rate.h"
#include "src/steady_clock.h"

namespace {

int64_t test_clock;

class Lines final : public spdlog::sinks::base_sink<std::mutex> {
 public:
  std::vector<std::string> lines;

 protected:
  void sink_it_(const spdlog::details::log_msg& message) override {
    lines.emplace_back(message.payload.data(), message.payload.size());
  }
  void flush_() override {}
};
const std::shared_ptr<Lines>& Log() {
  static const std::shared_ptr<Lines> log = [] {
    auto sink = std::make_shared<Lines>();
    rex::InitLoggingEarly();
    rex::AddSink(sink);
    return sink;
  }();
  return log;
}

}  // namespace

int64_t quor::SteadyNanoseconds() { return test_clock; }
double quor::DisplayRefreshRate(int32_t) { return 60; }

std::map<uint32_t, GuestMachine::GuestCode> GuestMachine::game;

GuestMachine::GuestMachine() : clock(test_clock) {
  // Also undoes what the test before did to the shared clock.
  clock = 1'000'000'000'000;
  game.clear();
  Log();
  EXPECT_EQ(runtime.Setup({}), 0u);
  EXPECT_TRUE(runtime.memory()->Commit(0x82000000, 0xC00000));
  base = runtime.memory()->virtual_membase();
  context.r1.u64 = 0x82BF0000;
}

GuestMachine::~GuestMachine() {
  game.clear();
  // Newest first, so a flag that was set twice ends with the value it had before the first time.
  for (; !earlier_flags_.empty(); earlier_flags_.pop_back()) {
    rex::cvar::SetFlagByName(earlier_flags_.back().first, earlier_flags_.back().second);
  }
}

uint32_t GuestMachine::Call(PPCFunc& function, std::initializer_list<uint32_t> arguments) {
  PPCRegister* const registers[] = {&context.r3, &context.r4, &context.r5, &context.r6, &context.r7};
  // There are five registers here, so at most five arguments; those not given keep what the last
  // call left.
  for (size_t i = 0; i < arguments.size(); ++i) registers[i]->u64 = arguments.begin()[i];
  function(context, base);
  return context.r3.u32;
}

uint32_t GuestMachine::Text(const std::string& text) {
  const uint32_t address = next_text_;
  std::memcpy(guest::At(base, address), text.c_str(), text.size() + 1);
  // Texts lie one after another, each with its terminating zero, and are never freed.
  next_text_ += static_cast<uint32_t>(text.size()) + 1;
  return address;
}

void GuestMachine::SetFlag(const std::string& name, const std::string& text) {
  earlier_flags_.emplace_back(name, rex::cvar::GetFlagByName(name));
  ASSERT_TRUE(rex::cvar::SetFlagByName(name, text));
}

void GuestMachine::Present(const std::string& rate) {
  SetFlag("video_mode_refresh_rate", rate);
  clock += 2'000'000'000;  // the patches ask for the rate once a second
}

std::vector<std::string> GuestMachine::LogLines(const std::string& tag) {
  // Takes all lines, so those with another tag are lost to later calls too.
  std::vector<std::string> lines = std::exchange(Log()->lines, {});
  std::erase_if(lines, [&](const std::string& line) { return !line.starts_with(tag); });
  return lines;
}
