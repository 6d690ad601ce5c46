/*
 * Binds fetch slots to host textures and keeps those textures current with guest memory. A request
 * first applies what the watches have reported, then rebuilds the bindings that changed, queues
 * textures with outdated parts and loads the queue in one go. Watches can fire at any time, so
 * they only mark a part as outdated and set an atomic flag; the drawing thread does the rest.
 * Bindings hold plain pointers into the texture map, so they must be reset before textures are
 * destroyed. Each frame starts with eviction and fresh bindings.
 */
#include "graphics/textures/texture_cache.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "graphics/registers/cached_flag.h"
#include "graphics/registers/gpu_log.h"
#include "graphics/textures/texture_format.h"
#include "rex/thread.h"

namespace rex::graphics {
namespace {

const CachedFlag<int32_t> kSoftLimit("texture_cache_memory_limit_soft");  // MiB
const CachedFlag<int32_t> kHardLimit("texture_cache_memory_limit_hard");
const CachedFlag<int32_t> kSoftLifetime("texture_cache_memory_limit_soft_lifetime");  // seconds

constexpr const char* kDimensionNames[] = {"1D", "2D", "3D", "cube"};

void LogAction(const char* action, const TextureKey& key, uint32_t base_size = 0, uint32_t mips_size = 0) {
  gpu_log::Trace(
      "{} {} {}x{}x{} {} {} texture with {} {}packed mip level{}, base at 0x{:08X} (pitch {}, size 0x{:08X}), mips at "
      "0x{:08X} (size 0x{:08X})",
      action, key.tiled ? "tiled" : "linear", key.width(), key.height(), key.depth_minus_1 + 1,
      kDimensionNames[key.dimension_bits], LookupTextureFormat(key.format)->name, key.last_level + 1,
      key.packed_mips ? "" : "un", key.last_level ? "s" : "", key.base_address(), key.pitch * 32, base_size,
      key.mip_address(), mips_size);
}

void LogAction(const char* action, const TextureCache::Texture& texture) {
  LogAction(action, texture.key(), texture.layout().base.size, texture.layout().mips_size);
}

TextureFetchConstant FetchConstant(const GuestRegisters& registers, uint32_t slot) {
  TextureFetchConstant fetch;
  for (uint32_t word = 0; word < fetch.words.size(); ++word) {
    fetch.words[word] = registers[SHADER_CONSTANT_FETCH_00_0 + slot * 6 + word];
  }
  return fetch;
}

template <typename Visit>
void ForBits(uint32_t bits, Visit visit) {
  // Each step clears the lowest set bit, so the slots are visited in rising order.
  for (; bits; bits &= bits - 1) visit(static_cast<uint32_t>(std::countr_zero(bits)));
}

}  // namespace

// Textures.

TextureCache::Texture::Texture(TextureCache& cache, const TextureKey& key)
    : cache_(cache),
      key_(key),
      layout_(key.Layout()),
      last_usage_frame_(cache.frame_),
      last_usage_time_(cache.time_),
      place_in_use_(cache.in_use_order_.insert(cache.in_use_order_.end(), this)) {
  // A part without memory, such as the mips of a texture that has none, never counts as outdated,
  // and so is never loaded or watched.
  for (const Part part : {kBase, kMips}) parts_[part].is_outdated = MemoryOf(part).length != 0;
}

TextureCache::Texture::~Texture() {
  {
    const GlobalLock lock = SharedMemory::LockGlobalRegion();  // a watch may be triggered just now
    for (const Part part : {kBase, kMips}) Unwatch(part);
  }
  // The texture takes itself out of the cache's list and total, so erasing it from the map is
  // enough.
  cache_.in_use_order_.erase(place_in_use_);
  cache_.host_memory_usage_ -= host_memory_usage_;
}

SharedMemory::ByteRange TextureCache::Texture::MemoryOf(Part part) const {
  return part == kBase ? SharedMemory::ByteRange{key_.base_address(), layout_.base.size}
                       : SharedMemory::ByteRange{key_.mip_address(), layout_.mips_size};
}

void TextureCache::Texture::MarkAsUsed() {
  // The first use in a frame is enough. Moving the entry to the end keeps the list sorted by last
  // use, on which EvictUnused() relies; splicing leaves place_in_use_ valid.
  if (last_usage_frame_ >= cache_.frame_) return;
  last_usage_frame_ = cache_.frame_;
  last_usage_time_ = cache_.time_;
  cache_.in_use_order_.splice(cache_.in_use_order_.end(), cache_.in_use_order_, place_in_use_);
}

void TextureCache::Texture::SetHostMemoryUsage(uint64_t bytes) {
  // Unsigned arithmetic also copes with shrinking: from 100 to 60 bytes it adds -40 modulo 2^64,
  // and the total comes out right.
  cache_.host_memory_usage_ += bytes - std::exchange(host_memory_usage_, bytes);
}

void TextureCache::Texture::OnWatchTriggered(const GlobalLock&, void* texture, void*, uint64_t part, bool) {
  Texture& self = *static_cast<Texture*>(texture);
  // Replaces the whole state, so the watch pointer becomes null too: a triggered watch is spent,
  // and Watch() has to set a new one. The caller holds the global lock that guards it.
  self.parts_[part] = {.is_outdated = true};
  self.cache_.texture_invalidated_ = true;
}

void TextureCache::Texture::Watch(Part part) {
  if (parts_[part].watch) return;
  const auto [start, length] = MemoryOf(part);
  parts_[part].watch = cache_.shared_memory_.WatchMemoryRange(start, length, OnWatchTriggered, this, nullptr, part);
}

void TextureCache::Texture::Unwatch(Part part) {
  if (SharedMemory::WatchRange* watch = std::exchange(parts_[part].watch, nullptr)) {
    cache_.shared_memory_.UnwatchMemoryRange(watch);
  }
}

// The cache.

TextureCache::TextureCache(const GuestRegisters& registers, SharedMemory& shared_memory)
    : registers_(registers), shared_memory_(shared_memory) {}

// The derived class's members are already gone here. If its textures need them, it must call
// DestroyAllTextures() in its own destructor.
TextureCache::~TextureCache() { DestroyAllTextures(); }

void TextureCache::DestroyAllTextures() {
  bindings_.fill({});
  bindings_in_sync_ = 0;
  textures_.clear();
}

void TextureCache::ClearCache() {
  ResetBindings();
  textures_.clear();
}

// Dropping the keys along with the bits makes the next request look every texture up again and
// check it for outdated parts, even if its fetch constant is unchanged.
void TextureCache::ResetBindings() {
  bindings_.fill({});
  bindings_in_sync_ = 0;
  ++generation_;
}

void TextureCache::ApplyInvalidations() {
  // The plain read spares the exchange in the usual case. The flag is cleared before the bindings
  // are, so a watch that fires in between sets it again for the next request.
  if (texture_invalidated_ && texture_invalidated_.exchange(false)) ResetBindings();
}

void TextureCache::RequestTextures(uint32_t slots) {
  ApplyInvalidations();
  ForBits(slots, [&](uint32_t slot) {
    const TextureFetchConstant fetch = FetchConstant(registers_, slot);
    const uint32_t bit = 1u << slot;
    // Skipped only if nothing was reset since and all six words are the same.
    if ((bindings_in_sync_ & bit) && bindings_[slot].fetch == fetch) return;
    bindings_in_sync_ |= bit;
    UpdateBinding(slot, fetch);
  });
  LoadQueuedTextures();
}

void TextureCache::UpdateBinding(uint32_t slot, const TextureFetchConstant& fetch) {
  TextureBinding& binding = bindings_[slot];
  const TextureBinding old = binding;
  binding = {.fetch = fetch, .key = TextureKeyOf(fetch, kAllowInvalidFetchConstants.value())};
  if (!binding.key.is_valid) return;
  binding.host_swizzle = ComposeFetchSwizzle(fetch.swizzle(), HostSwizzleFor(binding.key));
  binding.swizzled_signs = texture_layout::FetchSwizzleSigns(fetch);
  // Only something outside the key has changed, such as the swizzle. The texture needs no new
  // check, because an invalidation would have cleared the old key. A null texture is kept as well,
  // so a failed creation isn't repeated until the next reset.
  if (binding.key == old.key) {
    binding.texture = old.texture;
    return;
  }
  binding.texture = FindOrCreateTexture(binding.key);
  if (binding.texture) QueueTextureLoad(*binding.texture);
}

TextureCache::Texture* TextureCache::FindOrCreateTexture(TextureKey key) {
  const uint32_t largest = MaxTextureSize(key.dimension()), most_layers = MaxArrayLayers(key.dimension());
  while (key.width() > largest || key.height() > largest || key.depth_minus_1 >= most_layers) {
    // Dropping the base level makes a texture smaller, and a 3D one shallower, but takes no layers
    // from an array, so there is no use in trying.
    const bool has_too_many_layers = !key.is_3d() && key.width() <= largest && key.height() <= largest;
    const std::optional<TextureKey> smaller = has_too_many_layers ? std::nullopt : WithoutBaseLevel(key);
    if (!smaller) return nullptr;
    key = *smaller;
  }
  if (const auto found = textures_.find(key); found != textures_.end()) return found->second.get();
  std::unique_ptr<Texture> texture = CreateTexture(key);
  if (!texture) {
    LogAction("Failed to create", key);
    return nullptr;
  }
  LogAction("Created", *texture);
  return textures_.emplace(key, std::move(texture)).first->second.get();
}

void TextureCache::QueueTextureLoad(Texture& texture) {
  // Several slots may name the same texture; it is loaded once.
  if (std::ranges::find(queue_, &texture, &PendingLoad::texture) != queue_.end()) return;
  PendingLoad load{&texture, {}};
  {
    const GlobalLock lock = SharedMemory::LockGlobalRegion();
    // Copied under the lock, since a watch may change the flags from another thread.
    load.parts = {texture.parts_[Texture::kBase].is_outdated, texture.parts_[Texture::kMips].is_outdated};
  }
  if (!load.parts.any()) return;
  if (HasResolvedData(texture, load.parts)) {
    // It stays outdated, for the day on which the resolve is gone; a write by the game must be heard until then.
    const GlobalLock lock = SharedMemory::LockGlobalRegion();
    if (load.parts.base) texture.Watch(Texture::kBase);
    if (load.parts.mips) texture.Watch(Texture::kMips);
    return;
  }
  queue_.push_back(load);
}

void TextureCache::AppendRanges(const PendingLoad& load) {
  const auto append = [&](Texture::Part part) {
    const auto [start, length] = load.texture->MemoryOf(part);
    // Rounded up to 16 bytes: a length of 100 becomes 112.
    ranges_.push_back({start, (length + 15) & ~15u});
  };
  if (load.parts.base) append(Texture::kBase);
  if (load.parts.mips) append(Texture::kMips);
}

void TextureCache::LoadQueuedTextures() {
  if (queue_.empty()) return;
  ranges_.clear();
  for (const PendingLoad& load : queue_) AppendRanges(load);
  // All ranges are prepared together before the first load, so that in the usual case one call
  // serves the whole queue.
  const bool all_prepared = shared_memory_.PrepareRanges(ranges_);
  for (const PendingLoad& load : queue_) {
    if (!all_prepared) {  // one of them reaches beyond physical memory: the others can be had
      ranges_.clear();
      AppendRanges(load);
      if (!shared_memory_.PrepareRanges(ranges_)) continue;
    }
    LoadTextureData(load);
  }
  queue_.clear();
}

bool TextureCache::LoadTextureData(const PendingLoad& load) {
  Texture& texture = *load.texture;
  // On failure the parts stay outdated, and are queued again once the bindings have been reset.
  if (!LoadTextureDataFromResidentMemoryImpl(texture, load.parts)) return false;

  const GlobalLock lock = SharedMemory::LockGlobalRegion();
  const auto finish = [&](Texture::Part part) {
    const auto [start, length] = texture.MemoryOf(part);
    // The lock is held over both the check and the new watch, so no write can slip in between
    // unnoticed.
    if (shared_memory_.IsRangeValid(start, length)) {
      texture.Watch(part);
      texture.parts_[part].is_outdated = false;
    } else {
      // The game has written to it since it was prepared, and that write will not be told again.
      texture.Unwatch(part);
      ForgetLoad(texture, part);
      // The part is still outdated; the flag makes the next request reset the bindings, and so
      // queue it again.
      texture_invalidated_ = true;
    }
  };
  if (load.parts.base) finish(Texture::kBase);
  if (load.parts.mips) finish(Texture::kMips);
  LogAction("Loaded", texture);
  return true;
}

void TextureCache::BeginFrame(uint64_t frame, uint64_t completed_frame) {
  // Taken before the eviction, which measures the age of textures against it.
  time_ = chrono::Clock::QueryHostUptimeMillis();
  EvictUnused(completed_frame);
  frame_ = frame;
  ResetBindings();
}

void TextureCache::EvictUnused(uint64_t completed_frame) {
  const auto limit = [](const CachedFlag<int32_t>& megabytes) {
    // A negative setting counts as 0; the shift turns MiB into bytes.
    return uint64_t(std::max(megabytes.value(), 0)) << 20;
  };
  const uint64_t soft_limit = limit(kSoftLimit), hard_limit = limit(kHardLimit);
  const uint64_t lifetime = uint64_t(std::max(kSoftLifetime.value(), 0)) * 1000;
  bool any_evicted = false;
  // Above the hard limit textures go whatever their age, between the limits only those unused for
  // the lifetime. With limits of 100 and 200 MiB and 30 seconds, a texture unused for 10 seconds
  // stays at 150 MiB and goes at 250.
  while (!in_use_order_.empty() && host_memory_usage_ > std::min(soft_limit, hard_limit)) {
    const Texture& oldest = *in_use_order_.front();
    // The list is sorted by last use, so all that follow are at least as recent, and the search
    // can end.
    if (oldest.last_usage_frame_ > completed_frame) break;  // the GPU may still read it
    if (host_memory_usage_ <= hard_limit && oldest.last_usage_time_ + lifetime > time_) break;
    // Once, before the first texture goes, since a binding may still point to it.
    if (!std::exchange(any_evicted, true)) ResetBindings();
    // The destructor removes the list's front entry and lowers the total, which is what moves the
    // loop on. `oldest` must not be used after this.
    textures_.erase(oldest.key());
  }
}

}  // namespace rex::graphics
