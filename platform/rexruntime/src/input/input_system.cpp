/*
 * Gives the game and the UI the state of up to four controllers and of a keyboard that plays as
 * player 1. An input thread (Run) finds controllers, samples them and feeds their PlayerSource
 * objects, which GetState and GetStateForUI read. Ports, sources and options are shared under
 * mutex_; the callbacks have locks of their own. While input is blocked the game gets the rest
 * position, but the UI still gets the plain state. The free function PlaysZn3Layout reaches the
 * live system through current, taking current_mutex before mutex_.
 */
#include "rex/input/input_system.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <map>
#include <mutex>
#include <shared_mutex>
#include <thread>

#include "controllers/sdl_controllers.h"
#include "input_flags.h"
#include "keyboard.h"
#include "rex/logging.h"
#include "rex/thread.h"
#include "sdl_gamepads.h"
#include "system_shortcuts.h"

namespace rex::input {
namespace {

constexpr uint32_t kPorts = 4;
constexpr uint64_t kSearchInterval = 200'000;     // microseconds between looks for new controllers
constexpr uint64_t kRefusalInterval = 5'000'000;  // until a controller is tried again that could not be opened
constexpr std::string_view kKeyboardKey = "keyboard";

std::atomic<bool (*)()> tap_gate{nullptr};

bool InSong() {
  // Copied once, so that the test and the call use the same function even if it is replaced in
  // between. Without a gate the answer is yes.
  bool (*const open)() = tap_gate;
  return !open || open();
}

uint64_t NowMicroseconds() {
  return std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now().time_since_epoch())
      .count();
}

// A function that others call until it is taken back: replacing it waits for the calls that still run.
template <typename Signature>
class Callback;
template <typename... Arguments>
class Callback<bool(Arguments...)> {
 public:
  // Must not be called from within the function it replaces: that call holds the shared lock, and
  // this one would wait for it forever. The old function is destroyed with the parameter, after
  // the lock is released.
  void Set(std::function<bool(Arguments...)> function) {
    std::unique_lock lock(mutex_);
    function_.swap(function);
  }
  // The first argument is the answer while no function is set. The lock is shared, so the function
  // can run on several threads at once.
  bool operator()(bool without, Arguments... arguments) const {
    std::shared_lock lock(mutex_);
    return function_ ? function_(arguments...) : without;
  }

 private:
  mutable std::shared_mutex mutex_;  // guards function_, held while it runs
  std::function<bool(Arguments...)> function_;
};

class DefaultInputSystem final : public InputSystem {
 public:
  DefaultInputSystem();
  ~DefaultInputSystem() override;

  void AttachWindow(ui::Window* window) override { keyboard_.Attach(window); }
  void SetActiveCallback(std::function<bool()> active) override { active_.Set(std::move(active)); }
  void SetHostInputFilter(std::function<bool(uint32_t, const Gamepad&)> swallows) override {
    filter_.Set(std::move(swallows));
  }
  // A count and not a switch: with two blockers, input stays blocked until both are removed.
  void AddUIInputBlocker() override { ++blockers_; }
  void RemoveUIInputBlocker() override { --blockers_; }
  uint32_t GetStateForUI(uint32_t user, GamepadState* state) override;
  uint32_t GetState(uint32_t user, GamepadState* state) override;
  uint32_t GetCapabilities(uint32_t user, Capabilities* capabilities) override;
  uint32_t SetVibration(uint32_t user, uint16_t left, uint16_t right) override;
  bool PlaysZn3Layout(uint32_t port);

 private:
  struct Port {
    std::unique_ptr<SdlGamepad> gamepad;
    // Kept apart from the UI's state because the two can differ for the same input; with a single
    // one, calls in turn would raise the packet number without a change.
    GamepadState last;
    GamepadState last_for_ui;
  };

  void Run();  // the input thread
  void UpdateGamepads();
  void UpdateKeyboard();
  void FindGamepads();
  void ReadOptions();
  PlayerSource* KeyboardOf(uint32_t port) { return port == 0 && Flags().mnk_mode ? &keys_ : nullptr; }
  const PadProfile* ProfileOf(uint32_t port);  // null: nothing is connected
  Gamepad Read(uint32_t port, bool plain);

  Callback<bool()> active_;
  Callback<bool(uint32_t, const Gamepad&)> filter_;
  std::atomic<int> blockers_{0};
  // The callback uses mutex_ and keys_, which are built after this member and destroyed before it,
  // so it must not run outside their life. The destructor detaches the window while they still
  // exist.
  Keyboard keyboard_{[this] { UpdateKeyboard(); }};

  std::mutex mutex_;  // guards what follows
  std::array<Port, kPorts> ports_;
  PlayerSource keys_;
  uint64_t options_generation_ = 0;
  uint64_t last_search_ = 0;
  std::map<SDL_JoystickID, uint64_t> refused_;  // controllers that another program holds, and when to try them again
  bool has_gamepad_ = false;
  bool stop_ = false;
  std::condition_variable wake_;
  std::thread thread_;
};

std::mutex current_mutex;  // guards current
DefaultInputSystem* current = nullptr;

DefaultInputSystem::DefaultInputSystem() {
  controllers::ChooseSdlDrivers();
  SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
  // A failure is only logged: the thread starts all the same, so the keyboard can still play.
  if (!SDL_InitSubSystem(SDL_INIT_GAMEPAD)) log::Error("Controllers can't be used: {}", SDL_GetError());
  controllers::KeepControllerLibrary();
  {
    std::lock_guard lock(current_mutex);
    current = this;
  }
  thread_ = std::thread([this] { Run(); });
}

DefaultInputSystem::~DefaultInputSystem() {
  {
    // Set under the lock, so that Run can't miss it between testing stop_ and going to sleep.
    std::lock_guard lock(mutex_);
    stop_ = true;
  }
  wake_.notify_all();
  thread_.join();
  keyboard_.Attach(nullptr);
  {
    std::lock_guard lock(current_mutex);
    // A system made later may have taken the place and must keep it.
    if (current == this) current = nullptr;
  }
  // The controllers have to be closed before SDL's gamepad part ends; left to the member's own
  // destruction, they would be closed after it.
  for (Port& port : ports_) port.gamepad.reset();
  SDL_QuitSubSystem(SDL_INIT_GAMEPAD);
  input::ReleaseSystemShortcuts();
}

void DefaultInputSystem::Run() {
  thread::set_current_thread_name("Input");
  std::unique_lock lock(mutex_);
  while (!stop_) {
    UpdateGamepads();
    // With a device in use a round comes about every millisecond, and the lock is released
    // meanwhile so that readers get in. Otherwise the thread sleeps up to 100 ms, which is also
    // how long a newly set mnk_mode can go unnoticed.
    if (has_gamepad_ || Flags().mnk_mode) {
      lock.unlock();
      SDL_Delay(1);
      lock.lock();
    } else {
      wake_.wait_for(lock, std::chrono::milliseconds(100), [this] { return stop_; });
    }
  }
}

// Needs mutex_ held. Changed options are read before the sources are updated, so this round
// already uses them. The song gate is asked once, so the ports can't disagree within a round.
void DefaultInputSystem::UpdateGamepads() {
  SDL_UpdateGamepads();
  if (const uint64_t now = NowMicroseconds(); now - last_search_ >= kSearchInterval) {
    last_search_ = now;
    FindGamepads();
  }
  if (options_generation_ != cvar::Generation()) ReadOptions();
  const bool in_song = InSong();
  for (Port& port : ports_) {
    if (port.gamepad) port.gamepad->source.Update(NowMicroseconds(), port.gamepad->Sample(), in_song);
  }
  if (Flags().mnk_mode) keys_.Update(NowMicroseconds(), keyboard_.Sample(), in_song);
}

// Handed to the Keyboard as its callback. It feeds the same keys_ as the input thread does, hence
// the lock.
void DefaultInputSystem::UpdateKeyboard() {
  if (!Flags().mnk_mode) return;
  std::lock_guard lock(mutex_);
  keys_.Update(NowMicroseconds(), keyboard_.Sample(), InSong());
}

// A controller keeps its port until it is gone; a new one takes the first free port.
void DefaultInputSystem::FindGamepads() {
  for (Port& port : ports_) {
    if (port.gamepad && !port.gamepad->connected()) port.gamepad.reset();
  }
  controllers::CorrectPs3GuitarMappings([](const char* error) {
    if (error) log::Warn("The frets of a PS3 guitar can't be put right: {}", error);
  });
  int count = 0;
  SDL_JoystickID* ids = SDL_GetGamepads(&count);
  for (int i = 0; i < count; ++i) {
    const auto holds = [&](const Port& port) { return port.gamepad && port.gamepad->id() == ids[i]; };
    if (std::ranges::any_of(ports_, holds)) continue;
    // Looked up anew for each controller, since the one before may have filled a port. With all
    // four taken, further controllers wait until one is free.
    const auto free = std::ranges::find_if(ports_, [](const Port& port) { return !port.gamepad; });
    const auto refused = refused_.find(ids[i]);
    if (free == ports_.end() || (refused != refused_.end() && last_search_ < refused->second)) continue;
    free->gamepad = SdlGamepad::Open(ids[i]);
    if (free->gamepad) {
      refused_.erase(ids[i]);
    } else if (refused_.insert_or_assign(ids[i], last_search_ + kRefusalInterval).second) {
      // insert_or_assign gives true only for a new entry, so a controller that stays refused is
      // logged once, though it is tried again: refused at 10,000,000, it is next opened by the
      // first search from 15,000,000 on.
      log::Warn("A controller can't be opened: {}", SDL_GetError());
    }
  }
  SDL_free(ids);
  has_gamepad_ = std::ranges::any_of(ports_, [](const Port& port) { return port.gamepad != nullptr; });
}

void DefaultInputSystem::ReadOptions() {
  // Noted before the settings are read, so that a change in the meantime leads to another reading.
  options_generation_ = cvar::Generation();
  for (Port& port : ports_) {
    if (port.gamepad) port.gamepad->ReadOptions();
  }
  const InputFlags& flags = Flags();
  PadProfile profile;
  profile.remap = controllers::ReadBaseRemap({}, {}, false);
  profile.song_binds = Keyboard::KeySongBinds();
  const uint8_t chosen = controllers::ReadSubtype(flags.gamepad_device_subtypes.value(), kKeyboardKey);
  profile.subtype = chosen ? chosen : UsualSubtype();
  profile.gamepad_whammy_rest = flags.gamepad_whammy_rest;
  profile.zn3_layout =
      profile.subtype == kSubtypeGuitar && controllers::IsZn3Layout(flags.keyboard_guitar_layout.value());
  // The chord window goes from milliseconds to microseconds: 20 becomes 20,000, and a negative
  // setting counts as 0. The cast comes before the product, so a large setting doesn't overflow an
  // int.
  keys_.SetProfile(profile,
                   {.sources = ParsePadButtons(flags.mnk_tap_sources.value()),
                    .target = ParsePadButtons(flags.mnk_tap_target.value()),
                    .chord_window = static_cast<uint64_t>(std::max(0, flags.mnk_tap_window_ms.load())) * 1000});
}

// Also the range check for port numbers, so callers ask it before they index ports_. The pointer
// leads into the port's source and may be used only while mutex_ is held. On port 0 a controller's
// profile goes before the keyboard's.
const PadProfile* DefaultInputSystem::ProfileOf(uint32_t port) {
  if (port >= kPorts) return nullptr;
  if (ports_[port].gamepad) return &ports_[port].gamepad->source.profile();
  const PlayerSource* keys = KeyboardOf(port);
  return keys ? &keys->profile() : nullptr;
}

// Needs mutex_ held, and a port with a controller or the keyboard, as keys is used unchecked when
// there is no controller. With both, the readings are merged; they bring their rest positions
// along unless the plain state is asked for.
Gamepad DefaultInputSystem::Read(uint32_t port, bool plain) {
  const uint64_t now = NowMicroseconds();
  const auto read = [&](PlayerSource& source) -> Reading {
    if (plain) return {source.ReadPlain(), {}};
    return {source.Read(now), AtRest(source.profile())};
  };
  PlayerSource* keys = KeyboardOf(port);
  SdlGamepad* gamepad = ports_[port].gamepad.get();
  if (!gamepad) return read(*keys).gamepad;
  const Reading held = read(gamepad->source);
  if (!keys) return held.gamepad;
  return Merge(held, read(*keys), plain ? uint8_t{kSubtypeGamepad} : gamepad->source.profile().subtype);
}

uint32_t DefaultInputSystem::GetStateForUI(uint32_t user, GamepadState* state) {
  std::lock_guard lock(mutex_);
  if (!ProfileOf(user)) return kNotConnected;
  GamepadState& last = ports_[user].last_for_ui;
  const Gamepad gamepad = Read(user, true);
  // The packet number rises only when the state differs: while a button is simply held, 7 stays 7.
  if (!(gamepad == last.gamepad)) last = {last.packet + 1, gamepad};
  *state = last;
  return 0;
}

uint32_t DefaultInputSystem::GetState(uint32_t user, GamepadState* state) {
  GamepadState plain;
  if (const uint32_t error = GetStateForUI(user, &plain)) return error;
  // The filter hears of every state, also while something else keeps it from the game.
  const bool active = active_(true);
  // The callbacks run without mutex_, so the input thread can go on meanwhile.
  const bool swallowed = active && filter_(false, user, plain.gamepad);
  const bool blocked = !active || swallowed || blockers_ > 0;

  std::lock_guard lock(mutex_);
  // Asked again, because the controller may have gone while the lock was released.
  const PadProfile* profile = ProfileOf(user);
  if (!profile) return kNotConnected;
  const Gamepad held = Read(user, false);
  // The rest position and not the last state, so that a button held as the block begins is seen as
  // released.
  const Gamepad gamepad = blocked ? AtRest(*profile) : held;
  GamepadState& last = ports_[user].last;
  if (!(gamepad == last.gamepad)) last = {last.packet + 1, gamepad};
  *state = last;
  return 0;
}

uint32_t DefaultInputSystem::GetCapabilities(uint32_t user, Capabilities* capabilities) {
  std::lock_guard lock(mutex_);
  const PadProfile* profile = ProfileOf(user);
  if (!profile) return kNotConnected;
  constexpr int16_t kWholeStick = -64;  // the bits that a stick's values use
  *capabilities = {.type = 1,
                   .subtype = profile->subtype,
                   .gamepad = {.buttons = 0xF3FF,
                               .left_trigger = 0xFF,
                               .right_trigger = 0xFF,
                               .left_x = kWholeStick,
                               .left_y = kWholeStick,
                               .right_x = kWholeStick,
                               .right_y = kWholeStick}};
  return 0;
}

uint32_t DefaultInputSystem::SetVibration(uint32_t user, uint16_t left, uint16_t right) {
  std::lock_guard lock(mutex_);
  if (!ProfileOf(user)) return kNotConnected;
  // A port with only the keyboard has nothing to shake, but the call still succeeds.
  if (ports_[user].gamepad) ports_[user].gamepad->Rumble(left, right);
  return 0;
}

bool DefaultInputSystem::PlaysZn3Layout(uint32_t port) {
  std::lock_guard lock(mutex_);
  const PadProfile* profile = ProfileOf(port);
  return profile && profile->zn3_layout;
}

// For the runs that play nothing: no device is touched.
class NoInput final : public InputSystem {
 public:
  void AttachWindow(ui::Window*) override {}
  void SetActiveCallback(std::function<bool()>) override {}
  void SetHostInputFilter(std::function<bool(uint32_t, const Gamepad&)>) override {}
  void AddUIInputBlocker() override {}
  void RemoveUIInputBlocker() override {}
  uint32_t GetStateForUI(uint32_t, GamepadState*) override { return kNotConnected; }
  uint32_t GetState(uint32_t, GamepadState*) override { return kNotConnected; }
  uint32_t GetCapabilities(uint32_t, Capabilities*) override { return kNotConnected; }
  uint32_t SetVibration(uint32_t, uint16_t, uint16_t) override { return kNotConnected; }
};

}  // namespace

std::unique_ptr<InputSystem> CreateDefaultInputSystem(bool one_shot) {
  if (one_shot) return std::make_unique<NoInput>();
  return std::make_unique<DefaultInputSystem>();
}

bool PlaysZn3Layout(uint32_t port) {
  // Held during the call: the destructor takes it too, so the system can't go away while it is
  // asked. With NoInput nothing is registered and the answer is no.
  std::lock_guard lock(current_mutex);
  return current && current->PlaysZn3Layout(port);
}

// The gate is called with mutex_ held, so it must be quick and must not ask this system for a
// state, which would wait for that lock forever. Null removes it. Unlike with Callback, replacing
// it doesn't wait for a running call.
void SetTapGateFunction(bool (*open)()) { tap_gate = open; }

}  // namespace rex::input
