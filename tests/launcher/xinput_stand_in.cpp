// An xinput1_4.dll with one controller, for programs that are tested from outside. The test says in pad.txt, in the
// program's folder, what is pressed: a number that is new each time, whether only for a moment (else until the next
// line), the buttons, how far the left trigger is pushed, and the number again. A moment is measured by how often the
// program has looked, however busy the machine is; once it has passed, pad_done.txt holds the number. It is a gamepad,
// or what QUOR_PAD_SUBTYPE says: 6 a guitar, 8 a drum kit. It has the first of XInput's four places, or the one that
// pad_place.txt names when a program first looks for it.
#include <windows.h>
#include <xinput.h>

#include <cstdio>
#include <cstdlib>
#include <mutex>

namespace {

constexpr unsigned kLooksPressed = 3, kLooksReleased = 15;

struct Press {
  unsigned number = 0, is_short = 0, buttons = 0, left_trigger = 0;
};

std::mutex mutex;  // guards what follows
Press press;
unsigned looks = 0;  // since it began

void ReadPress() {
  FILE* const file = std::fopen("pad.txt", "r");
  if (!file) return;
  Press read;
  unsigned end = 0;
  const int count =
      std::fscanf(file, "%u %u %u %u %u", &read.number, &read.is_short, &read.buttons, &read.left_trigger, &end);
  std::fclose(file);
  if (count != 5 || end != read.number || read.number == press.number) return;
  press = read;
  looks = 0;
}

void TellDone() {
  if (FILE* const file = std::fopen("pad_done.txt", "w")) {
    std::fprintf(file, "%u.", press.number);
    std::fclose(file);
  }
}

XINPUT_GAMEPAD Look() {
  std::lock_guard lock(mutex);
  ReadPress();
  ++looks;
  if (press.is_short && looks == kLooksPressed + kLooksReleased) TellDone();
  XINPUT_GAMEPAD gamepad{};
  if (press.is_short && looks > kLooksPressed) return gamepad;
  gamepad.wButtons = static_cast<WORD>(press.buttons);
  gamepad.bLeftTrigger = static_cast<BYTE>(press.left_trigger);
  return gamepad;
}

bool IsConnected(DWORD user) {
  static const DWORD place = [] {
    unsigned read = 1;
    if (FILE* const file = std::fopen("pad_place.txt", "r")) {
      std::fscanf(file, "%u", &read);
      std::fclose(file);
    }
    return read;
  }();
  return user + 1 == place;
}

}  // namespace

// Only these: others would be taken for functions of the real one by their numbers.
extern "C" {

__declspec(dllexport) DWORD WINAPI XInputGetState(DWORD user, XINPUT_STATE* state) {
  static DWORD packet = 0;
  if (!IsConnected(user)) return ERROR_DEVICE_NOT_CONNECTED;
  *state = {++packet, Look()};
  return ERROR_SUCCESS;
}

__declspec(dllexport) DWORD WINAPI XInputSetState(DWORD user, XINPUT_VIBRATION*) {
  return IsConnected(user) ? ERROR_SUCCESS : ERROR_DEVICE_NOT_CONNECTED;
}

__declspec(dllexport) DWORD WINAPI XInputGetCapabilities(DWORD user, DWORD, XINPUT_CAPABILITIES* capabilities) {
  if (!IsConnected(user)) return ERROR_DEVICE_NOT_CONNECTED;
  const char* const subtype = std::getenv("QUOR_PAD_SUBTYPE");
  const BYTE kind = subtype ? static_cast<BYTE>(std::atoi(subtype)) : XINPUT_DEVSUBTYPE_GAMEPAD;
  *capabilities = {XINPUT_DEVTYPE_GAMEPAD, kind, 0, {0xF3FF, 255, 255, -1, -1, -1, -1}, {}};
  return ERROR_SUCCESS;
}
}
