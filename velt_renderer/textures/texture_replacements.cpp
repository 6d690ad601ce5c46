/*
 * Puts the player's images in place of textures, found by the hash at the start of their file
 * names. Initialize lists the files and starts a thread that decodes them one by one into ready_;
 * BeginFrame takes what is there, makes textures of it and enters their views in replacements_,
 * where Find looks them up. Only ready_ and its flag pass between the threads, and the mutex
 * guards the list. Images therefore appear one after another while the game runs, and Find gives
 * null until then.
 */
#include "velt_renderer/textures/texture_replacements.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <optional>
#include <string_view>
#include <utility>

#include "files/folders.h"
#include "files/texts.h"
#include "rex/filesystem.h"
#include "rex/logging.h"
#include "velt_renderer/flags.h"

namespace velt_renderer {

using namespace Diligent;

namespace {

constexpr std::string_view kExtensions[] = {".png", ".jpg", ".jpeg", ".bmp", ".tga"};
constexpr size_t kHashDigits = 16;

bool IsHexDigit(char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F'); }

// 16 hexadecimal digits, then anything but a further one.
std::optional<uint64_t> HashInName(const std::filesystem::path& file) {
  const std::string name = rex::path_to_utf8(file.filename());
  if (rex::to_path(name) != file.filename()) return std::nullopt;  // no text: half a character in it
  const size_t dot = name.rfind('.');
  if (dot == std::string::npos) return std::nullopt;
  // The ending is compared in lower case, so .PNG counts as well.
  if (std::ranges::find(kExtensions, files::ToLower(name.substr(dot))) == std::end(kExtensions)) return std::nullopt;

  const std::string_view stem = std::string_view(name).substr(0, dot);
  // The length is checked first, so that taking 16 characters and reading them as digits stays
  // within the name.
  if (stem.size() < kHashDigits || !std::ranges::all_of(stem.substr(0, kHashDigits), IsHexDigit)) return std::nullopt;
  // A 17th digit means some longer number, not a hash: "0123456789ABCDEF wall.png" is taken,
  // "0123456789ABCDEF0.png" is not.
  if (stem.size() > kHashDigits && IsHexDigit(stem[kHashDigits])) return std::nullopt;
  uint64_t hash = 0;
  // Needs no check of its result: the digits are known to be good, and 16 of them just fill 64
  // bits.
  std::from_chars(stem.data(), stem.data() + kHashDigits, hash, 16);
  return hash;
}

// Dumps had this in their names when they still had the texture's order. Images made from them have it too, and keep
// their colours.
bool HasTexturesOrder(std::string_view name) { return name.substr(kHashDigits).starts_with(" k_8_8_8_8 "); }

// The same bytes with red taken for blue.
RefPtr<ITextureView> BlueFirstView(ITexture& texture) {
  TextureViewDesc desc;
  desc.ViewType = TEXTURE_VIEW_SHADER_RESOURCE;
  desc.Format = TEX_FORMAT_BGRA8_UNORM;
  return texture.CreateView(desc);
}

// A relative path starts at the executable's folder, not at the working directory.
std::filesystem::path ReplacementFolder(const std::string& text) {
  const std::filesystem::path folder = rex::to_path(text);
  return folder.is_absolute() ? folder : rex::filesystem::GetExecutableFolder() / folder;
}

}  // namespace

std::vector<TextureReplacements::ImageFile> TextureReplacements::FindImages(const std::filesystem::path& folder) {
  std::vector<ImageFile> images;
  files::WalkTree(folder,
                  [&images](const files::FolderEntry& entry, const std::filesystem::path&) {
                    const auto hash =
                        entry.kind == files::FolderEntry::Kind::kFile ? HashInName(entry.path) : std::nullopt;
                    if (hash) images.push_back({*hash, entry.path});
                    return true;
                  },
                  {.pass_closed = true});
  // Sorted so that the choice between two files with the same hash doesn't hang on the order in
  // which the folder was walked.
  std::ranges::sort(images, {}, &ImageFile::path);

  std::vector<ImageFile> kept;
  std::unordered_map<uint64_t, size_t> places;
  for (ImageFile& file : images) {
    // Maps a hash to its index in kept. The size is read before the push, so it is the place the
    // file is about to get; for a hash already there emplace changes nothing and place leads to
    // the first file.
    const auto [place, is_first] = places.emplace(file.hash, kept.size());
    if (is_first) {
      kept.push_back(std::move(file));
    } else {
      rex::log::Warn("[velt_renderer] texture replacements: {} and {} name the same texture; the first is used",
                     rex::path_to_utf8(kept[place->second].path), rex::path_to_utf8(file.path));
    }
  }
  return kept;
}

// The thread works on this object's members and has to end before they go. It looks at stop_
// between images, so the wait lasts at most for the one being decoded.
TextureReplacements::~TextureReplacements() {
  stop_ = true;
  if (decode_thread_.joinable()) decode_thread_.join();
}

// False when there is nothing to replace: no setting, no folder or no fitting file. Find then
// gives null for everything. True means only that decoding has begun. To be called once, as
// assigning to a thread that is still joinable ends the program.
bool TextureReplacements::Initialize(IRenderDevice* device) {
  device_ = device;
  const std::string text = flags::texture_replacements.value();
  if (text.empty()) return false;
  const std::filesystem::path folder = ReplacementFolder(text);
  std::error_code error;
  if (!std::filesystem::is_directory(folder, error)) {
    rex::log::Info("[velt_renderer] texture replacements: no folder {}", rex::path_to_utf8(folder));
    return false;
  }
  std::vector<ImageFile> files = FindImages(folder);
  if (files.empty()) {
    rex::log::Info("[velt_renderer] texture replacements: no image named by a texture's hash in {}",
                   rex::path_to_utf8(folder));
    return false;
  }
  rex::log::Info("[velt_renderer] texture replacements: {} images in {}, decoding", files.size(),
                 rex::path_to_utf8(folder));
  // The thread gets the list as its own, since this function returns long before the decoding is
  // done.
  decode_thread_ = std::thread([this, files = std::move(files)] { DecodeFolder(files); });
  return true;
}

// Runs on the decoding thread and leaves the device alone. A file that can't be read is skipped
// with a warning. Decoding happens outside the lock, so that BeginFrame waits at most for one
// push.
void TextureReplacements::DecodeFolder(const std::vector<ImageFile>& files) {
  const auto start = std::chrono::steady_clock::now();
  for (const ImageFile& file : files) {
    if (stop_) return;
    ReadyImage ready{file.hash, rex::path_to_utf8(file.path.filename()), {}};
    std::string reason;
    if (!DecodeImage(file.path, ready.image, reason)) {
      rex::log::Warn("[velt_renderer] texture replacements: {} could not be read{}{}", rex::path_to_utf8(file.path),
                     reason.empty() ? "" : ": ", reason);
      continue;
    }
    std::lock_guard lock(ready_mutex_);
    ready_.push_back(std::move(ready));
    has_ready_ = true;
  }
  rex::log::Info("[velt_renderer] texture replacements: decoded in {} ms",
                 (std::chrono::steady_clock::now() - start) / std::chrono::milliseconds(1));
}

// The name and the levels' pixels are only pointed to, so they have to last until CreateTexture
// returns.
RefPtr<ITexture> TextureReplacements::Make(const ReadyImage& ready) const {
  const std::string name = fmt::format("VeltRenderer replacement {:016X}", ready.hash);
  TextureDesc desc;
  desc.Name = name.c_str();
  desc.Type = RESOURCE_DIM_TEX_2D_ARRAY;
  desc.Width = ready.image.width;
  desc.Height = ready.image.height;
  desc.Format = TEX_FORMAT_RGBA8_TYPELESS;  // for views of both orders
  desc.MipLevels = static_cast<uint32_t>(ready.image.levels.size());
  desc.BindFlags = BIND_SHADER_RESOURCE;
  desc.Usage = USAGE_IMMUTABLE;
  std::vector<TextureSubResData> levels(desc.MipLevels);
  for (uint32_t level = 0; level < desc.MipLevels; ++level) {
    levels[level].pData = ready.image.levels[level].data();
    // Four bytes a texel, and a row never shorter than one: a width of 5 gives strides of 20, 8
    // and 4.
    levels[level].Stride = std::max(desc.Width >> level, 1u) * 4;
  }
  const TextureData data{levels.data(), desc.MipLevels};
  return device_->CreateTexture(desc, &data);
}

void TextureReplacements::BeginFrame() {
  // Spares frames with nothing new the lock.
  if (!has_ready_) return;
  std::vector<ReadyImage> images;
  {
    std::lock_guard lock(ready_mutex_);
    // List and flag change under the same lock. If the flag were cleared later, an image pushed in
    // between could be left lying in ready_.
    images.swap(ready_);
    has_ready_ = false;
  }
  // The textures are made after the lock is released, so the decoder can go on meanwhile.
  for (const ReadyImage& ready : images) {
    const RefPtr<ITexture> texture = Make(ready);
    const auto& [width, height, levels] = ready.image;
    // The hash gets no entry, so Find goes on giving null for it.
    if (!texture) {
      rex::log::Warn("[velt_renderer] texture replacements: {} ({}x{}) could not be made a texture", ready.name, width,
                     height);
      continue;
    }
    rex::log::Info("[velt_renderer] texture {:016X}: {} ready ({}x{}, {} levels)", ready.hash, ready.name, width,
                   height, levels.size());
    const RefPtr<ITextureView> view = texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
    // Images with the older dump names get the same view for both orders; for others the second
    // view exchanges red and blue. The test may cut off 16 characters because HashInName has let
    // no shorter name through.
    replacements_[ready.hash] = {ready.name, view, HasTexturesOrder(ready.name) ? view : BlueFirstView(*texture)};
  }
}

// Takes no lock, nor does BeginFrame when it adds entries, so the two must not run at the same
// time. The view stays owned by replacements_.
ITextureView* TextureReplacements::Find(uint64_t hash, bool is_blue_first) {
  const auto found = replacements_.find(hash);
  if (found == replacements_.end()) return nullptr;
  Replacement& replacement = found->second;
  // True from the first time on, so each image is logged as drawn only once.
  if (!std::exchange(replacement.was_drawn, true)) {
    rex::log::Info("[velt_renderer] texture {:016X}: drawn with {}", hash, replacement.name);
  }
  return is_blue_first ? replacement.blue_first_view : replacement.view;
}

}  // namespace velt_renderer
