/*
 * Decodes picture files to RGBA through Windows' imaging, scales the middle square of large ones
 * and writes PNG files. Each operation makes its own Imaging, so calls share no state. Its Open
 * gives the first frame converted to RGBA, or null, which the callers test. WholePicture then
 * copies a small picture at once, while LoadImageScaled feeds strips of rows to SquareScaler and
 * turns the small result upright. COM pointers are declared after the Imaging they come from, so
 * that they are released before COM is closed.
 */
#include "launcher/content/pictures.h"

#include <windows.h>

#include <initguid.h>
#include <wincodec.h>
#include <wrl/client.h>

#include <algorithm>
#include <cmath>

#include "files/files.h"
#include "launcher/content/photo_orientation.h"

namespace launcher {

namespace {

using Microsoft::WRL::ComPtr;

constexpr uint32_t kMostPixels = 1024;  // a side, for pictures kept at their own size

// Windows' imaging for the length of one operation, with the thread's COM when it has none.
class Imaging {
 public:
  // Fails when the thread already has COM of another kind. That one serves as well, but then it
  // isn't ours to close.
  Imaging() : initialized_(SUCCEEDED(CoInitializeEx(nullptr, COINIT_MULTITHREADED))) {
    // A failure leaves the factory null. Callers must test the object before they use -> or Open.
    CoCreateInstance(CLSID_WICImagingFactory2, nullptr, CLSCTX_INPROC_SERVER, IID_PPV_ARGS(&factory_));
  }
  ~Imaging() {
    // Members are destroyed only after this body, which would be too late for a COM object once
    // CoUninitialize has run.
    factory_.Reset();
    if (initialized_) CoUninitialize();
  }
  Imaging(const Imaging&) = delete;
  Imaging& operator=(const Imaging&) = delete;

  IWICImagingFactory* operator->() const { return factory_.Get(); }
  explicit operator bool() const { return factory_ != nullptr; }

  // The first picture of a file as RGBA; null when there is none.
  ComPtr<IWICBitmapSource> Open(const std::wstring& file) const {
    ComPtr<IWICBitmapDecoder> decoder;
    // The result needs no check: on failure the decoder stays null, and so does the picture.
    factory_->CreateDecoderFromFilename(file.c_str(), nullptr, GENERIC_READ, WICDecodeMetadataCacheOnDemand, &decoder);
    return FirstPicture(decoder);
  }
  // The stream reads from the caller's memory without a copy, so `encoded` has to outlive the
  // returned source.
  ComPtr<IWICBitmapSource> Open(std::span<const uint8_t> encoded) const {
    ComPtr<IWICStream> stream;
    ComPtr<IWICBitmapDecoder> decoder;
    if (SUCCEEDED(factory_->CreateStream(&stream)) &&
        SUCCEEDED(
            stream->InitializeFromMemory(const_cast<uint8_t*>(encoded.data()), static_cast<DWORD>(encoded.size())))) {
      factory_->CreateDecoderFromStream(stream.Get(), nullptr, WICDecodeMetadataCacheOnDemand, &decoder);
    }
    return FirstPicture(decoder);
  }

 private:
  static ComPtr<IWICBitmapSource> FirstPicture(const ComPtr<IWICBitmapDecoder>& decoder) {
    ComPtr<IWICBitmapFrameDecode> frame;
    ComPtr<IWICBitmapSource> rgba;
    if (decoder && SUCCEEDED(decoder->GetFrame(0, &frame))) {
      WICConvertBitmapSource(GUID_WICPixelFormat32bppRGBA, frame.Get(), &rgba);
    }
    return rgba;
  }

  const bool initialized_;
  ComPtr<IWICImagingFactory> factory_;
};

// The sides are checked before anything is allocated, so the pixels take at most 4 * 1024 * 1024
// bytes and the products stay within UINT.
std::optional<Image> WholePicture(const ComPtr<IWICBitmapSource>& source) {
  UINT width = 0;
  UINT height = 0;
  if (!source || FAILED(source->GetSize(&width, &height)) || width < 1 || height < 1 || width > kMostPixels ||
      height > kMostPixels) {
    return std::nullopt;
  }
  Image image{std::vector<uint8_t>(4 * width * height), static_cast<int32_t>(width), static_cast<int32_t>(height)};
  if (FAILED(source->CopyPixels(nullptr, 4 * width, static_cast<UINT>(image.pixels.size()), image.pixels.data()))) {
    return std::nullopt;
  }
  return image;
}

// How much each source pixel counts for one pixel of the result.
struct Weights {
  // The source pixel that values[0] belongs to; values[i] belongs to first + i.
  int32_t first = 0;
  std::vector<float> values;
};

// 1 at distance 0, and 0 at 1 and from 2 on. In between it dips below zero, to -0.0625 at 1.5,
// which keeps edges sharp but lets sums leave the range of a byte.
float Cubic(float distance) {  // Catmull-Rom
  const float x = std::abs(distance);
  if (x < 1) return (1.5f * x - 2.5f) * x * x + 1;
  if (x < 2) return ((-0.5f * x + 2.5f) * x - 4) * x + 2;
  return 0;
}

// From 4 pixels to 2, step and spread are 2. The first result pixel has its centre at 0.5 * 2 -
// 0.5 = 0.5 and reaches from -3.5 to 4.5, which is cut to the pixels 0 to 3.
std::vector<Weights> CubicWeights(int32_t source, int32_t target) {
  const float step = static_cast<float>(source) / target;
  // When enlarging it stays 1, or the curve would be narrower than the source pixels lie apart.
  const float spread = std::max(step, 1.0f);  // a smaller result gathers from all that it covers
  std::vector<Weights> weights(target);
  for (int32_t index = 0; index < target; ++index) {
    // Pixels are measured from their middle, hence the halves. Without them the result would be
    // shifted.
    const float centre = (index + 0.5f) * step - 0.5f;
    const int32_t first = std::max(0, static_cast<int32_t>(std::ceil(centre - 2 * spread)));
    const int32_t last = std::min(source - 1, static_cast<int32_t>(std::floor(centre + 2 * spread)));
    float sum = 0;
    weights[index].first = first;
    for (int32_t at = first; at <= last; ++at) {
      weights[index].values.push_back(Cubic((at - centre) / spread));
      sum += weights[index].values.back();
    }
    // Brings the sum to 1, also at the edges where part of the curve was cut off, so that
    // brightness stays the same.
    for (float& value : weights[index].values) value /= sum;
  }
  return weights;
}

// Takes a square picture row by row, so that a large one needs no memory of its size. Colours count by their alpha:
// what can't be seen leaves no fringe.
class SquareScaler {
 public:
  // One set of weights serves both directions, because source and result are square.
  SquareScaler(int32_t source, int32_t target)
      : weights_(CubicWeights(source, target)), target_(target), row_(4 * target), sums_(4 * target * target) {}

  // Scales the row across into row_, then adds it to each result row within whose reach y lies.
  // Rows add up, so each has to come exactly once, and Result is complete only after the last.
  void AddRow(int32_t y, const uint8_t* rgba) {
    for (int32_t x = 0; x < target_; ++x) {
      float sum[4] = {};
      const uint8_t* pixel = rgba + 4 * static_cast<size_t>(weights_[x].first);
      for (const float weight : weights_[x].values) {
        const float alpha = weight * pixel[3];
        for (int channel = 0; channel < 3; ++channel) sum[channel] += alpha * pixel[channel];
        sum[3] += alpha;
        pixel += 4;
      }
      std::copy_n(sum, 4, &row_[4 * x]);
    }
    for (int32_t to = 0; to < target_; ++to) {
      const int32_t index = y - weights_[to].first;
      // This source row lies outside what the result row gathers from.
      if (index < 0 || index >= static_cast<int32_t>(weights_[to].values.size())) continue;
      const float weight = weights_[to].values[index];
      float* sums = &sums_[4 * static_cast<size_t>(to) * target_];
      for (size_t at = 0; at < row_.size(); ++at) sums[at] += weight * row_[at];
    }
  }

  // Dividing by alpha undoes the weighting: half of an opaque pixel with the value 200 is 25500
  // with an alpha of 127.5, and 25500 / 127.5 is 200 again.
  Image Result() const {
    Image image{std::vector<uint8_t>(sums_.size()), target_, target_};
    // The dips of the curve can give a little less than 0 or more than 255, which a cast alone
    // would turn into a wrong colour.
    const auto byte = [](float value) { return static_cast<uint8_t>(std::clamp(std::lround(value), 0l, 255l)); };
    for (size_t at = 0; at < sums_.size(); at += 4) {
      const float alpha = sums_[at + 3];
      // Where nothing can be seen the colours stay 0, and no division by zero takes place.
      for (int channel = 0; channel < 3 && alpha > 0; ++channel)
        image.pixels[at + channel] = byte(sums_[at + channel] / alpha);
      image.pixels[at + 3] = byte(alpha);
    }
    return image;
  }

 private:
  const std::vector<Weights> weights_;
  const int32_t target_;
  std::vector<float> row_;
  std::vector<float> sums_;  // colours times alpha, and alpha
};

bool EncodePng(const std::wstring& file, const Image& image) {
  const Imaging imaging;
  if (!imaging) return false;
  std::vector<uint8_t> bgra = image.pixels;
  // The frame is written as BGRA, so red and blue change places in a copy.
  for (size_t at = 0; at + 4 <= bgra.size(); at += 4) std::swap(bgra[at], bgra[at + 2]);
  ComPtr<IWICStream> stream;
  ComPtr<IWICBitmapEncoder> encoder;
  ComPtr<IWICBitmapFrameEncode> frame;
  WICPixelFormatGUID format = GUID_WICPixelFormat32bppBGRA;
  // Stops at the first step that fails; the order is the one the encoder demands, with the frame
  // committed before the file. SetPixelFormat may put another format into `format`, and then the
  // bytes wouldn't fit it, hence the comparison.
  return SUCCEEDED(imaging->CreateStream(&stream)) &&
         SUCCEEDED(stream->InitializeFromFilename(file.c_str(), GENERIC_WRITE)) &&
         SUCCEEDED(imaging->CreateEncoder(GUID_ContainerFormatPng, nullptr, &encoder)) &&
         SUCCEEDED(encoder->Initialize(stream.Get(), WICBitmapEncoderNoCache)) &&
         SUCCEEDED(encoder->CreateNewFrame(&frame, nullptr)) && SUCCEEDED(frame->Initialize(nullptr)) &&
         SUCCEEDED(frame->SetSize(image.width, image.height)) && SUCCEEDED(frame->SetPixelFormat(&format)) &&
         IsEqualGUID(format, GUID_WICPixelFormat32bppBGRA) &&
         SUCCEEDED(frame->WritePixels(image.height, 4 * image.width, static_cast<UINT>(bgra.size()), bgra.data())) &&
         SUCCEEDED(frame->Commit()) && SUCCEEDED(encoder->Commit());
}

}  // namespace

std::optional<Image> DecodeImage(std::span<const uint8_t> encoded) {
  if (encoded.empty()) return std::nullopt;
  const Imaging imaging;
  return imaging ? WholePicture(imaging.Open(encoded)) : std::nullopt;
}

std::optional<Image> DecodeImageFile(const std::wstring& file) {
  const Imaging imaging;
  return imaging ? WholePicture(imaging.Open(file)) : std::nullopt;
}

std::optional<Image> LoadImageScaled(const std::wstring& file, int32_t size) {
  const Imaging imaging;
  if (!imaging) return std::nullopt;
  const ComPtr<IWICBitmapSource> source = imaging.Open(file);
  UINT width = 0;
  UINT height = 0;
  if (!source || FAILED(source->GetSize(&width, &height)) || width == 0 || height == 0) return std::nullopt;
  // A picture of 4000 x 3000 gives side 3000, left 500 and top 0.
  const int32_t side = static_cast<int32_t>(std::min(width, height));
  const int32_t left = (static_cast<int32_t>(width) - side) / 2;
  const int32_t top = (static_cast<int32_t>(height) - side) / 2;
  // For a side of 3000 a strip takes 384,000 bytes, where the whole square would take 36 million.
  constexpr int32_t kRowsAtOnce = 32;
  std::vector<uint8_t> rows(4 * static_cast<size_t>(side) * kRowsAtOnce);
  SquareScaler scaler(side, size);
  for (int32_t y = 0; y < side; y += kRowsAtOnce) {
    // The last strip may be shorter: of 3000 rows, 24 are left at 2976.
    const WICRect part{left, top + y, side, std::min(kRowsAtOnce, side - y)};
    if (FAILED(source->CopyPixels(&part, 4 * side, static_cast<UINT>(rows.size()), rows.data()))) return std::nullopt;
    for (int32_t row = 0; row < part.Height; ++row) scaler.AddRow(y + row, &rows[4 * static_cast<size_t>(side) * row]);
  }
  // The middle square is the same part of the photo however it is turned, so turning can wait
  // until there are few pixels to move.
  return TurnedUpright(scaler.Result(), PhotoOrientation(file));
}

// The old file keeps its name until the new one is encoded and flushed, so a failure in either
// step doesn't touch it.
bool WritePng(const std::wstring& file, const Image& image) {
  const std::wstring temporary = file + L".tmp";
  return EncodePng(temporary, image) && files::Flush(temporary) && files::Move(temporary, file);
}

}  // namespace launcher
