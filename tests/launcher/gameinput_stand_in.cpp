// GameInput as a test wants it: with these devices, and counting every object that it gives out.
#include "tests/launcher/gameinput_stand_in.h"

#include <gameinput/gameinput.h>

#include <algorithm>
#include <cstring>

using namespace gameinput;

namespace {

// The test writes to this through Stage(), and the objects below refer to its devices instead of
// copying them, so a change during a test shows at once.
GameInputStage stage;

template <typename Interface>
class Object : public Interface {
 public:
  Object() { ++stage.objects; }
  virtual ~Object() { --stage.objects; }
  HRESULT STDMETHODCALLTYPE QueryInterface(REFIID id, void** object) override {
    if (!IsEqualGUID(id, kGameInputId)) return E_NOINTERFACE;
    AddRef();
    *object = this;
    return S_OK;
  }
  ULONG STDMETHODCALLTYPE AddRef() override { return ++references_; }
  ULONG STDMETHODCALLTYPE Release() override {
    // Kept in a local variable, because the member is gone after the delete.
    const ULONG left = --references_;
    if (left == 0) delete this;
    return left;
  }

 private:
  ULONG references_ = 1;
};

class Device final : public Object<IDevice> {
 public:
  explicit Device(const StagedDevice& staged) : staged(staged) {
    info_.vendor = staged.vendor;
    info_.product = staged.product;
    info_.supported_input = staged.raw_reports ? kRawDeviceReport : 0;
    info_.display_name = staged.name;
  }
  // The information lies in the device and is valid only as long as the device is.
  HRESULT GetDeviceInfo(const DeviceInfo** info) override {
    *info = &info_;
    return S_OK;
  }
  const StagedDevice& staged;

 private:
  DeviceInfo info_{};
};

class Report final : public Object<IRawDeviceReport> {
 public:
  explicit Report(const StagedDevice& staged) : staged_(staged) {}
  size_t GetRawData(size_t size, void* buffer) override {
    // Never more than the caller's buffer holds or the test has staged; the caller learns the
    // length from the result.
    const size_t written = std::min(size, staged_.report_size);
    std::memcpy(buffer, staged_.report, written);
    return written;
  }

 private:
  const StagedDevice& staged_;
};

class Reading final : public Object<IReading> {
 public:
  explicit Reading(const StagedDevice& staged) : staged_(staged) {}
  bool GetRawReport(IRawDeviceReport** report) override {
    *report = new Report(staged_);
    return true;
  }

 private:
  const StagedDevice& staged_;
};

class Input final : public Object<IGameInput> {
 public:
  HRESULT GetCurrentReading(InputKind kind, IDevice* device, IReading** reading) override {
    // The cast holds because every IDevice that this library gives out is a Device.
    if (kind != kRawDeviceReport) return E_INVALIDARG;
    *reading = new Reading(static_cast<Device*>(device)->staged);
    return S_OK;
  }
  HRESULT RegisterDeviceCallback(IDevice*, InputKind, DeviceStatus, EnumerationKind how, void* context,
                                 DeviceCallback callback, uint64_t* token) override {
    // Devices are reported only in the blocking way: the callback has run for each of them before
    // this returns.
    if (how != kBlockingEnumeration) return E_INVALIDARG;
    ++stage.callbacks;
    *token = 7;
    for (int32_t i = 0; i < stage.device_count; ++i) {
      IDevice* const device = new Device(stage.devices[i]);
      callback(*token, context, device, 0, kConnected, kNotConnected);
      // Gives up the first reference, so a callback that wants to keep the device must add its
      // own.
      device->Release();
    }
    return S_OK;
  }
  // The count goes down only for the right token, and the answer is yes only if no registration is
  // left.
  bool UnregisterCallback(uint64_t token) override { return token == 7 && --stage.callbacks == 0; }
  HRESULT FindDeviceFromId(const DeviceId* id, IDevice** device) override {
    for (int32_t i = 0; i < stage.device_count; ++i) {
      // A device matches if all bytes of the id equal its one staged byte. Each find makes a new
      // object, which the caller has to release.
      if (std::ranges::any_of(id->bytes, [&](uint8_t byte) { return byte != stage.devices[i].id; })) continue;
      *device = new Device(stage.devices[i]);
      return S_OK;
    }
    return E_FAIL;
  }
  void SetFocusPolicy(FocusPolicy policy) override { stage.focus_policy = policy; }
};

}  // namespace

extern "C" __declspec(dllexport) GameInputStage* Stage() { return &stage; }

extern "C" __declspec(dllexport) HRESULT WINAPI GameInputCreate(IUnknown** object) {
  *object = new Input;
  return S_OK;
}
