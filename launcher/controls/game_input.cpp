/*
 * Loads Microsoft's GameInput at run time, looks through it for Xbox One guitars and drum kits,
 * and installs it from a package beside the launcher. One Service object holds the library, the
 * interface and the installer's process; the functions here work on it without a lock.
 * StartGameInput fills it, and a null interface afterwards means that GameInput can't be used.
 * UpdateGameInputRawHint turns the count of instruments into a hint for SDL. After
 * InstallGameInput, PollGameInputInstaller tells when the installer has ended, and
 * RestartGameInput then loads the library again.
 */
#include "launcher/controls/game_input.h"

#include <shellapi.h>

#include <SDL3/SDL.h>

#include <algorithm>
#include <charconv>
#include <utility>

#include "launcher/controls/controllers.h"
#include "launcher/shell/launcher_folder.h"
#include "launcher/shell/log.h"
#include "launcher/texts/fill.h"

namespace launcher {
namespace {

using Microsoft::WRL::ComPtr;

constexpr const char* kRawReportsHint = "SDL_JOYSTICK_GAMEINPUT_RAW";
constexpr const wchar_t* kInstaller = L"GameInputRedist.msi";

struct Service {
  HMODULE library = nullptr;
  ComPtr<gameinput::IGameInput> input;
  bool started = false;
  // Set by RestartGameInput alone, so a first start without GameInput doesn't count as a failed
  // installation.
  bool still_missing = false;
  HANDLE installer = nullptr;  // its process, while it runs
  // -1 differs from any count, so the first result is logged even when it is 0.
  int32_t logged_instruments = -1;
};

// Never released: at the program's end the library may be gone already.
Service& TheService() {
  static Service& service = *new Service;
  return service;
}

// Goes through IUnknown and asks that for the interface this code is built against. The call may
// succeed without giving an object, so callers check `input` as well as the result.
HRESULT CreateInput(HMODULE library, ComPtr<gameinput::IGameInput>& input) {
  const auto create =
      reinterpret_cast<gameinput::CreateFunction>(reinterpret_cast<void*>(GetProcAddress(library, "GameInputCreate")));
  if (!create) return HRESULT_FROM_WIN32(ERROR_PROC_NOT_FOUND);
  ComPtr<IUnknown> object;
  const HRESULT result = create(&object);
  if (FAILED(result) || !object) return result;
  return object->QueryInterface(gameinput::kGameInputId, reinterpret_cast<void**>(input.GetAddressOf()));
}

// Returns what the log says about it.
std::string Load(Service& service) {
  service.library = LoadLibraryW(L"gameinput.dll");
  if (!service.library) return "gameinput.dll not found";
  const HRESULT result = CreateInput(service.library, service.input);
  if (SUCCEEDED(result) && service.input) {
    service.input->SetFocusPolicy(gameinput::kBackgroundInput);
    return "on";
  }
  // The interface's code lies in the library, so it is released before the library is freed. The
  // same order holds in Unload.
  service.input.Reset();
  FreeLibrary(std::exchange(service.library, nullptr));
  return Fill("GameInput's API 3 not answered: 0x%08lX", result);
}

void Unload(Service& service) {
  service.input.Reset();
  if (service.library) FreeLibrary(std::exchange(service.library, nullptr));
  // Without this the next StartGameInput would return at once and load nothing.
  service.started = false;
}

// Compares vendor and product as a pair. An instrument without a row here isn't counted, and so
// doesn't turn the raw reports on.
bool IsKnownInstrument(uint16_t vendor, uint16_t product) {
  constexpr std::pair<uint16_t, uint16_t> kInstruments[] = {
      {0x0738, 0x4161}, {0x0738, 0x4164}, {0x0738, 0x4262}, {0x0E6F, 0x0170}, {0x0E6F, 0x0171},
      {0x0E6F, 0x0248}, {0x1430, 0x0170}, {0x3651, 0x4161}, {0x3958, 0x4161}, {0x3958, 0xD300}};
  return std::ranges::find(kInstruments, std::pair(vendor, product)) != std::end(kInstruments);
}

struct Instruments {
  int32_t count = 0;
  std::string list;
};

// Called during the enumeration in CountGameInputInstruments, with `context` pointing at the
// Instruments there. Each match adds an entry such as "0E6F:0248", followed by the display name if
// there is one.
void CALLBACK CountInstrument(uint64_t, void* context, gameinput::IDevice* device, uint64_t,
                              gameinput::DeviceStatus status, gameinput::DeviceStatus) {
  const gameinput::DeviceInfo* info = nullptr;
  if (!(status & gameinput::kConnected) || !device || FAILED(device->GetDeviceInfo(&info)) || !info) return;
  if (!(info->supported_input & gameinput::kRawDeviceReport) || !IsKnownInstrument(info->vendor, info->product)) return;
  Instruments& instruments = *static_cast<Instruments*>(context);
  ++instruments.count;
  if (!instruments.list.empty()) instruments.list += ", ";
  instruments.list += Fill("%04X:%04X", info->vendor, info->product);
  if (info->display_name) (instruments.list += ' ') += info->display_name;
}

std::filesystem::path InstallerPath() { return LauncherFolder() / kInstaller; }

}  // namespace

void StartGameInput() {
  Service& service = TheService();
  if (std::exchange(service.started, true)) return;
  const std::string outcome = Load(service);
  const char* const installer = service.input             ? ""
                                : HasGameInputInstaller() ? "; its installer is beside the launcher"
                                                          : "; no installer here";
  Log("GameInput 3: %s (Xbox One guitars and drum kits such as the PDP Riffmaster)%s", outcome.c_str(), installer);
}

// Unload frees the library, so the readers are stopped before it. still_missing is set last, from
// what the new start has found.
void RestartGameInput() {
  StopGameInputReaders();
  Unload(TheService());
  StartGameInput();
  TheService().still_missing = !TheService().input;
}

// A running installer goes before everything else, even a usable interface. Before StartGameInput
// has run, the answer is kMissing.
GameInput GameInputState() {
  const Service& service = TheService();
  if (service.installer) return GameInput::kInstalling;
  return service.input ? GameInput::kUsable : GameInput::kMissing;
}

bool GameInputStillMissing() { return !TheService().input && TheService().still_missing; }

// The blocking enumeration reports the connected devices before the registration returns, so the
// count is complete by then. The callback is unregistered at once because its context is a local
// variable. Without GameInput the result is 0 and `list` stays as it was.
int32_t CountGameInputInstruments(std::string& list) {
  const Service& service = TheService();
  if (!service.input) return 0;
  Instruments instruments;
  uint64_t token = 0;
  if (SUCCEEDED(service.input->RegisterDeviceCallback(nullptr, gameinput::kRawDeviceReport, gameinput::kConnected,
                                                      gameinput::kBlockingEnumeration, &instruments, CountInstrument,
                                                      &token)))
    service.input->UnregisterCallback(token);
  list = std::move(instruments.list);
  return instruments.count;
}

void UpdateGameInputRawHint() {
  StartGameInput();
  std::string list;
  const int32_t count = CountGameInputInstruments(list);
  SDL_SetHint(kRawReportsHint, count > 0 ? "1" : "0");
  // Logs when the count differs from the last one, so repeated calls with the same instruments
  // leave no new lines.
  if (std::exchange(TheService().logged_instruments, count) == count) return;
  if (count > 0)
    Log("GameInput's raw reports on: Xbox One instruments connected (%d: %s)", count, list.c_str());
  else
    Log("GameInput's raw reports off: no Xbox One guitar or drum kit connected (Xbox 360 ones stay XInput's)");
}

// SDL makes the path of GameInput's gamepads from the device's id, two digits a byte.
GameInputDevice FindGameInputDevice(const char* gamepad_path) {
  // A null path is treated like an empty one. Two hexadecimal digits are needed for each byte of
  // the id; text behind them is ignored.
  const std::string_view path = gamepad_path ? gamepad_path : "";
  gameinput::DeviceId id;
  GameInputDevice device;
  if (!TheService().input || path.size() < 2 * sizeof id.bytes) return device;
  for (size_t i = 0; i < sizeof id.bytes; ++i) {
    const char* const digits = path.data() + 2 * i;
    // Both digits must have been read: "4G" stops after the 4, and the path is then taken as none
    // of GameInput's.
    if (std::from_chars(digits, digits + 2, id.bytes[i], 16).ptr != digits + 2) return device;
  }
  if (FAILED(TheService().input->FindDeviceFromId(&id, &device))) device.Reset();
  return device;
}

// Takes the byte at index 2 of the device's current raw report. Reports of fewer than 10 bytes are
// refused, and a failed step gives nullopt, which callers can tell from a tilt of 0.
std::optional<uint8_t> ReadGameInputTilt(gameinput::IDevice* device) {
  constexpr size_t kShortestReport = 10, kTilt = 2;
  uint8_t data[40] = {};
  ComPtr<gameinput::IReading> reading;
  ComPtr<gameinput::IRawDeviceReport> report;
  if (!TheService().input || !device ||
      FAILED(TheService().input->GetCurrentReading(gameinput::kRawDeviceReport, device, &reading)) || !reading ||
      !reading->GetRawReport(&report) || !report || report->GetRawData(sizeof data, data) < kShortestReport)
    return std::nullopt;
  return data[kTilt];
}

bool HasGameInputInstaller() {
  // With the error code a folder that can't be read gives false instead of an exception.
  std::error_code error;
  return std::filesystem::is_regular_file(InstallerPath(), error);
}

// One installer at a time: false while another runs, when the package isn't there, or when the
// process doesn't start.
bool InstallGameInput() {
  if (TheService().installer || !HasGameInputInstaller()) return false;
  // The quotes keep a path with spaces together as one argument.
  const std::wstring parameters = L"/i \"" + InstallerPath().wstring() + L"\" /passive /norestart";
  SHELLEXECUTEINFOW run{};
  run.cbSize = sizeof run;
  // Makes Windows hand over the process handle. The Service owns it from then on, until
  // PollGameInputInstaller closes it.
  run.fMask = SEE_MASK_NOCLOSEPROCESS;
  run.lpVerb = L"open";
  run.lpFile = L"msiexec.exe";
  run.lpParameters = parameters.c_str();
  run.nShow = SW_SHOWNORMAL;
  if (!ShellExecuteExW(&run) || !run.hProcess) {
    Log("GameInput's installer did not start (%lu)", GetLastError());
    return false;
  }
  TheService().installer = run.hProcess;
  Log("GameInput's installer started");
  return true;
}

// The wait of 0 ms only asks and never blocks. True means that the process has ended, not that it
// succeeded: the exit code goes to the log alone.
bool PollGameInputInstaller() {
  Service& service = TheService();
  if (!service.installer || WaitForSingleObject(service.installer, 0) != WAIT_OBJECT_0) return false;
  DWORD exit_code = 1;
  if (!GetExitCodeProcess(service.installer, &exit_code)) exit_code = 1;
  CloseHandle(std::exchange(service.installer, nullptr));
  Log("GameInput's installer ended: %lu", exit_code);
  return true;
}

}  // namespace launcher
