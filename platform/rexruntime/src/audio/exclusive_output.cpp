// A sound device taken alone, past Windows' mixer.
#include <windows.h>

#include <initguid.h>

#include <audioclient.h>
#include <functiondiscoverykeys_devpkey.h>
#include <ksmedia.h>
#include <mmdeviceapi.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstring>
#include <deque>
#include <mutex>
#include <thread>

#include "audio_flags.h"
#include "rex/filesystem.h"
#include "rex/logging.h"
#include "rex/thread.h"
#include "sample_output.h"

namespace rex::audio {
namespace {

template <typename T>
struct Releaser {
  // COM objects are given up by dropping a reference, not by delete; unique_ptr skips this call
  // when it holds null.
  void operator()(T* object) const { object->Release(); }
};
template <typename T>
using ComPtr = std::unique_ptr<T, Releaser<T>>;

class ComScope {
 public:
  // A repeated initialisation on the same thread also succeeds and needs its own CoUninitialize. A
  // failed one, as on a thread already in another apartment mode, must not be balanced.
  ComScope() : entered_(SUCCEEDED(CoInitializeEx(nullptr, COINIT_MULTITHREADED))) {}
  ~ComScope() {
    if (entered_) CoUninitialize();
  }

 private:
  const bool entered_;
};

struct SampleFormat {
  WORD bits;
  bool is_float;
};
// Open tries these in this order, so 16 bits is the last resort.
constexpr SampleFormat kFormats[] = {{32, true}, {32, false}, {16, false}};

WAVEFORMATEXTENSIBLE Describe(SampleFormat format, int channels) {
  WAVEFORMATEXTENSIBLE wave{};
  wave.Format.wFormatTag = WAVE_FORMAT_EXTENSIBLE;
  wave.Format.nChannels = static_cast<WORD>(channels);
  wave.Format.nSamplesPerSec = kSampleRate;
  wave.Format.wBitsPerSample = format.bits;
  // One frame in bytes: six channels of 32 bits give 6 * 32 / 8 = 24.
  wave.Format.nBlockAlign = static_cast<WORD>(channels * format.bits / 8);
  wave.Format.nAvgBytesPerSec = kSampleRate * wave.Format.nBlockAlign;
  // Counts just the bytes that the extensible form adds after the plain header.
  wave.Format.cbSize = sizeof(wave) - sizeof(wave.Format);
  wave.Samples.wValidBitsPerSample = format.bits;
  wave.dwChannelMask = channels == 6 ? KSAUDIO_SPEAKER_5POINT1 : KSAUDIO_SPEAKER_STEREO;
  wave.SubFormat = format.is_float ? KSDATAFORMAT_SUBTYPE_IEEE_FLOAT : KSDATAFORMAT_SUBTYPE_PCM;
  return wave;
}

// The sample must lie within -1 and 1, or the integer forms overflow. The caller's pointer moves
// on by one sample.
void Write(SampleFormat format, float sample, BYTE*& out) {
  if (format.is_float) {
    std::memcpy(out, &sample, sizeof(sample));
  } else if (format.bits == 32) {
    // In double, because INT32_MAX has no exact float: it would round up to 2^31, and a sample of
    // 1.0 would no longer fit.
    const auto value = static_cast<int32_t>(std::llround(static_cast<double>(sample) * INT32_MAX));
    std::memcpy(out, &value, sizeof(value));
  } else {
    const auto value = static_cast<int16_t>(std::lround(sample * INT16_MAX));
    std::memcpy(out, &value, sizeof(value));
  }
  out += format.bits / 8;
}

std::string NameOf(IMMDevice& device) {
  IPropertyStore* opened = nullptr;
  if (FAILED(device.OpenPropertyStore(STGM_READ, &opened))) return {};
  const ComPtr<IPropertyStore> properties(opened);
  PROPVARIANT value;
  PropVariantInit(&value);
  std::string name;
  if (SUCCEEDED(properties->GetValue(PKEY_Device_FriendlyName, &value)) && value.vt == VT_LPWSTR) {
    name = path_to_utf8(value.pwszVal);
  }
  // Frees the string inside the value, so the name has to be copied before this.
  PropVariantClear(&value);
  return name;
}

// An empty name means the system's default device. Null stands for a failure as well as for a name
// that no active device bears.
ComPtr<IMMDevice> FindDevice(const std::string& name) {
  IMMDeviceEnumerator* made = nullptr;
  if (FAILED(CoCreateInstance(__uuidof(MMDeviceEnumerator), nullptr, CLSCTX_ALL, IID_PPV_ARGS(&made)))) return nullptr;
  const ComPtr<IMMDeviceEnumerator> enumerator(made);
  IMMDevice* device = nullptr;
  if (name.empty()) {
    enumerator->GetDefaultAudioEndpoint(eRender, eConsole, &device);
    return ComPtr<IMMDevice>(device);
  }
  IMMDeviceCollection* listed = nullptr;
  if (FAILED(enumerator->EnumAudioEndpoints(eRender, DEVICE_STATE_ACTIVE, &listed))) return nullptr;
  const ComPtr<IMMDeviceCollection> devices(listed);
  UINT count = 0;
  devices->GetCount(&count);
  for (UINT i = 0; i < count; ++i) {
    if (FAILED(devices->Item(i, &device))) continue;
    // Owned at once, so that a device with another name is released before the next turn.
    ComPtr<IMMDevice> candidate(device);
    if (NameOf(*candidate) == name) return candidate;
  }
  return nullptr;
}

class ExclusiveOutput final : public SampleOutput {
 public:
  static std::unique_ptr<ExclusiveOutput> Open(const std::string& name);
  ~ExclusiveOutput() override;

  SpeakerLayout layout() const override { return layout_; }
  // At least what the device takes at once.
  size_t most_queued_blocks() const override {
    return std::clamp<size_t>(std::max(Flags().wasapi_exclusive_queue.load(), 0),
                              (buffer_frames_ + kBlockSamples - 1) / kBlockSamples, 64);
  }
  // Called while Run's thread may be in Fill, hence the lock. The limit in most_queued_blocks is
  // not enforced here.
  void Queue(std::span<const float> interleaved) override {
    std::lock_guard lock(mutex_);
    samples_.insert(samples_.end(), interleaved.begin(), interleaved.end());
  }
  size_t QueuedSamples() override {
    std::lock_guard lock(mutex_);
    // Counted per channel: 960 stereo floats are 480.
    return samples_.size() / ChannelsOf(layout_);
  }
  bool IsLost() override { return lost_; }

 private:
  ExclusiveOutput() = default;
  bool Start(IMMDevice& device, SampleFormat format, SpeakerLayout layout);
  void Run();
  bool Fill();

  SpeakerLayout layout_ = SpeakerLayout::kStereo;
  SampleFormat format_{};
  UINT32 buffer_frames_ = 0;
  ComPtr<IAudioClient> client_;
  ComPtr<IAudioRenderClient> renderer_;
  // It resets itself, so one signal ends one wait.
  HANDLE wanted_ = CreateEventW(nullptr, FALSE, FALSE, nullptr);  // the device wants its next buffer
  std::atomic<bool> stop_{false};
  // Run sets it just before its thread ends, and nothing clears it: a lost output has to be
  // replaced by a new one.
  std::atomic<bool> lost_{false};
  std::mutex mutex_;  // guards samples_
  std::deque<float> samples_;
  std::thread thread_;
};

std::unique_ptr<ExclusiveOutput> ExclusiveOutput::Open(const std::string& name) {
  // Declared before the device, so that the device is released while COM is still up on this
  // thread.
  const ComScope com;
  const ComPtr<IMMDevice> device = FindDevice(name);
  if (!device) return nullptr;
  // The device isn't asked for its channels; six are assumed. Any setting but "mono" and "stereo"
  // thus tries surround in all formats first, then stereo.
  const SpeakerLayout wanted = ChooseLayout(Flags().channels.value(), 6);
  const SpeakerLayout narrower = wanted == SpeakerLayout::kSurround ? SpeakerLayout::kStereo : wanted;
  for (const SpeakerLayout layout : {wanted, narrower}) {
    for (const SampleFormat format : kFormats) {
      // Each try gets a new object, and the destructor clears away what a failed Start has left
      // behind.
      std::unique_ptr<ExclusiveOutput> output(new ExclusiveOutput);
      if (output->Start(*device, format, layout)) return output;
    }
  }
  return nullptr;
}

bool ExclusiveOutput::Start(IMMDevice& device, SampleFormat format, SpeakerLayout layout) {
  format_ = format;
  layout_ = layout;
  const WAVEFORMATEXTENSIBLE wave = Describe(format, ChannelsOf(layout));
  // In units of 100 nanoseconds: 10 ms become 100,000.
  REFERENCE_TIME length = std::clamp(Flags().wasapi_exclusive_buffer_ms.load(), 3, 500) * 10'000;
  HRESULT result = E_FAIL;
  // A device may want a length that fits its own blocks; it tells which after the first try.
  for (int attempt = 0; attempt < 2; ++attempt) {
    IAudioClient* client = nullptr;
    if (FAILED(device.Activate(__uuidof(IAudioClient), CLSCTX_ALL, nullptr, reinterpret_cast<void**>(&client))))
      return false;
    // A client can't be initialised again after a misaligned length, so each attempt activates a
    // new one. This also releases the old one.
    client_.reset(client);
    result = client->Initialize(AUDCLNT_SHAREMODE_EXCLUSIVE, AUDCLNT_STREAMFLAGS_EVENTCALLBACK, length, length,
                                &wave.Format, nullptr);
    // Success and all other errors leave the loop. After a misaligned length, GetBufferSize tells
    // the next length that fits.
    if (result != AUDCLNT_E_BUFFER_SIZE_NOT_ALIGNED || FAILED(client->GetBufferSize(&buffer_frames_))) break;
    // Frames back to 100-nanosecond units: 448 frames at 48,000 a second give 93,333.
    length = static_cast<REFERENCE_TIME>(std::llround(10'000'000.0 * buffer_frames_ / kSampleRate));
  }
  IAudioRenderClient* renderer = nullptr;
  // The order counts: an uninitialised client can't be asked for its buffer, and the event must be
  // set before the stream starts.
  if (FAILED(result) || FAILED(client_->GetBufferSize(&buffer_frames_)) || FAILED(client_->SetEventHandle(wanted_)) ||
      FAILED(client_->GetService(IID_PPV_ARGS(&renderer)))) {
    return false;
  }
  renderer_.reset(renderer);
  // The first buffer has to be in place before the device starts. Nothing is queued yet, so it is
  // silence.
  if (!Fill() || FAILED(client_->Start())) return false;
  log::Info("The sound device is taken alone: {} channels, {} bits, {:.1f} ms", ChannelsOf(layout), format.bits,
            1000.0 * buffer_frames_ / kSampleRate);
  // Comes last, so that Run finds the format, layout, buffer size and interfaces settled and reads
  // them without a lock.
  thread_ = std::thread([this] { Run(); });
  return true;
}

// The flag is set before the event, so that the woken thread sees it. The thread is joined before
// the interfaces go, because Fill uses them. Works for a half-finished Start too, where thread and
// client may be missing.
ExclusiveOutput::~ExclusiveOutput() {
  stop_ = true;
  SetEvent(wanted_);
  if (thread_.joinable()) thread_.join();
  if (client_) client_->Stop();
  renderer_.reset();
  client_.reset();
  CloseHandle(wanted_);
}

void ExclusiveOutput::Run() {
  // COM has to be entered on each thread that uses it.
  const ComScope com;
  thread::set_current_thread_name("Exclusive sound");
  SetThreadPriority(GetCurrentThread(), THREAD_PRIORITY_TIME_CRITICAL);
  while (!stop_) {
    // The length asked for is at most 500 ms, so two seconds without a request count as a lost
    // device.
    const bool asked = WaitForSingleObject(wanted_, 2000) == WAIT_OBJECT_0;
    // The destructor's signal ends the wait too; no buffer is to be filled then.
    if (stop_) return;
    if (!asked || !Fill()) {
      lost_ = true;
      return;
    }
  }
}

// What the game has not delivered in time is silence.
bool ExclusiveOutput::Fill() {
  BYTE* out = nullptr;
  // With an event in exclusive mode, the whole buffer is handed over each time.
  if (FAILED(renderer_->GetBuffer(buffer_frames_, &out))) return false;
  const size_t wanted = static_cast<size_t>(buffer_frames_) * ChannelsOf(layout_);
  std::lock_guard lock(mutex_);
  const size_t ready = std::min(wanted, samples_.size());
  // With 480 stereo frames wanted and 600 floats queued, 600 are written and 360 zeros follow.
  for (size_t i = 0; i < wanted; ++i) Write(format_, i < ready ? samples_[i] : 0.0f, out);
  samples_.erase(samples_.begin(), samples_.begin() + static_cast<ptrdiff_t>(ready));
  return SUCCEEDED(renderer_->ReleaseBuffer(buffer_frames_, 0));
}

}  // namespace

std::unique_ptr<SampleOutput> OpenExclusiveOutput(const std::string& device) { return ExclusiveOutput::Open(device); }

}  // namespace rex::audio
