// Microsoft's GameInput, version 3: what the launcher asks gameinput.dll for. Objects are COM's. Their functions are
// found by their place, so the places in between are kept free here.
//
//   ComPtr<IUnknown> object;
//   GameInputCreate(&object);             // found by name in the library
//   ComPtr<gameinput::IGameInput> input;
//   object->QueryInterface(kGameInputId, &input);
//   ComPtr<gameinput::IReading> reading;
//   input->GetCurrentReading(kRawDeviceReport, device, &reading);
#pragma once

#include <unknwn.h>
#include <windows.h>

#include <cstddef>
#include <cstdint>

#define GAMEINPUT_FREE_PLACE(place) \
  virtual void Place##place() {}

namespace gameinput {

inline constexpr GUID kGameInputId = {0x20EFC1C7, 0x5D9A, 0x43BA, {0xB2, 0x6F, 0xB8, 0x07, 0xFA, 0x48, 0x60, 0x9C}};

enum InputKind : uint32_t { kRawDeviceReport = 1 };
enum DeviceStatus : uint32_t { kNotConnected = 0, kConnected = 1 };
enum EnumerationKind : uint32_t { kBlockingEnumeration = 2 };  // calls back for every device before it returns
enum FocusPolicy : uint32_t { kBackgroundInput = 64 };         // read while another window has the focus

struct DeviceId {
  uint8_t bytes[32];
};

struct DeviceInfo {
  uint16_t vendor;
  uint16_t product;
  uint16_t revision;
  uint16_t usage[2];
  uint16_t hardware_version[4];
  uint16_t firmware_version[4];
  DeviceId device;
  DeviceId root_device;
  uint32_t family;
  uint32_t supported_input;  // InputKind bits
  uint32_t supported_rumble;
  uint32_t supported_system_buttons;
  GUID container;
  const char* display_name;  // UTF-8, may be null
};
static_assert(offsetof(DeviceInfo, supported_input) == 96 && offsetof(DeviceInfo, display_name) == 128);

struct IDevice : IUnknown {
  virtual HRESULT GetDeviceInfo(const DeviceInfo** info) = 0;
};

struct IRawDeviceReport : IUnknown {
  GAMEINPUT_FREE_PLACE(3)
  GAMEINPUT_FREE_PLACE(4)
  GAMEINPUT_FREE_PLACE(5)
  virtual size_t GetRawData(size_t size, void* buffer) = 0;  // how many bytes were written
};

struct IReading : IUnknown {
  GAMEINPUT_FREE_PLACE(3)
  GAMEINPUT_FREE_PLACE(4)
  GAMEINPUT_FREE_PLACE(5)
  GAMEINPUT_FREE_PLACE(6)
  GAMEINPUT_FREE_PLACE(7)
  GAMEINPUT_FREE_PLACE(8)
  GAMEINPUT_FREE_PLACE(9)
  GAMEINPUT_FREE_PLACE(10)
  GAMEINPUT_FREE_PLACE(11)
  GAMEINPUT_FREE_PLACE(12)
  GAMEINPUT_FREE_PLACE(13)
  GAMEINPUT_FREE_PLACE(14)
  GAMEINPUT_FREE_PLACE(15)
  GAMEINPUT_FREE_PLACE(16)
  GAMEINPUT_FREE_PLACE(17)
  GAMEINPUT_FREE_PLACE(18)
  GAMEINPUT_FREE_PLACE(19)
  virtual bool GetRawReport(IRawDeviceReport** report) = 0;
};

using DeviceCallback = void(CALLBACK*)(uint64_t token, void* context, IDevice* device, uint64_t timestamp,
                                       DeviceStatus current, DeviceStatus previous);

struct IGameInput : IUnknown {
  GAMEINPUT_FREE_PLACE(3)
  virtual HRESULT GetCurrentReading(InputKind kind, IDevice* device, IReading** reading) = 0;
  GAMEINPUT_FREE_PLACE(5)
  GAMEINPUT_FREE_PLACE(6)
  GAMEINPUT_FREE_PLACE(7)
  virtual HRESULT RegisterDeviceCallback(IDevice* device, InputKind kind, DeviceStatus status, EnumerationKind how,
                                         void* context, DeviceCallback callback, uint64_t* token) = 0;
  GAMEINPUT_FREE_PLACE(9)
  GAMEINPUT_FREE_PLACE(10)
  GAMEINPUT_FREE_PLACE(11)
  virtual bool UnregisterCallback(uint64_t token) = 0;
  GAMEINPUT_FREE_PLACE(13)
  virtual HRESULT FindDeviceFromId(const DeviceId* id, IDevice** device) = 0;
  GAMEINPUT_FREE_PLACE(15)
  virtual void SetFocusPolicy(FocusPolicy policy) = 0;
};

using CreateFunction = HRESULT(WINAPI*)(IUnknown** object);  // the library's GameInputCreate

}  // namespace gameinput

#undef GAMEINPUT_FREE_PLACE
