/*
 * Keeps the host textures that stand for resolved guest memory, in a map ordered by address, and
 * decides when each stops being valid. GetOrCreate hands out a texture, and once it is drawn into,
 * NoteResolve marks and hashes the guest bytes under it. The memory manager's callback only queues
 * ranges under the lock; ApplyInvalidations takes them over on the renderer's thread and Check
 * compares them with each live texture. An invalidated texture stays in the map until a new
 * resolve revives it or ReleaseUnused frees it, while gone_ remembers its address for reports of
 * stale reads.
 */
#include "velt_renderer/device/resolved_textures.h"

#include <fmt/format.h>

#include <algorithm>
#include <tuple>
#include <utility>

#include "graphics/registers/physical_address.h"
#include "graphics/textures/texture_format.h"
#include "rex/logging.h"
#include "velt_renderer/device/memory_hash.h"

namespace velt_renderer {
namespace {

using namespace Diligent;

constexpr uint32_t kPageSize = 4096;
constexpr uint64_t kReleaseInterval = 600;  // frames
constexpr uint32_t kMostLines = 32;         // of each kind in the log

// " (not logged again)" on the last line of a kind; none when there were enough.
const char* LineEnd(uint32_t& lines) {
  // The counter stops at 32, so calls 1 to 31 give an empty end, the 32nd gives the notice, and
  // later ones give null, which callers take as a sign to log nothing.
  if (lines >= kMostLines) return nullptr;
  return ++lines == kMostLines ? " (not logged again)" : "";
}

const char* KindText(TargetKind kind) {
  // Indexed by the value of TargetKind, so the order must follow that enum and a new kind needs a
  // text here.
  static constexpr const char* kTexts[] = {"", " (reduced: from the reduced targets of a view over two frames, D159)",
                                           " (shadow map)", " (native: a reduced copy of the screen, D127)"};
  return kTexts[size_t(kind)];
}

std::string NameOf(const ResolveKey& key) {
  return fmt::format("VeltRenderer resolve {}{}x{}x{} at {}{}", key.cube ? "cube " : "", key.width, key.height,
                     key.layers, key.address, KindSuffix(key.kind));
}

uint64_t MemoryOf(const ResolvedTexture& texture) {
  return TextureMemorySize(texture.texture) + (texture.packed_texture ? TextureMemorySize(texture.packed_texture) : 0);
}

RefPtr<ITextureView> SliceView(ITexture* texture, uint32_t slice) {
  TextureViewDesc desc;
  desc.ViewType = TEXTURE_VIEW_RENDER_TARGET;
  // A cube's face is viewed as one slice of a 2D array too, so the same path draws into both sorts
  // of texture.
  desc.TextureDim = RESOURCE_DIM_TEX_2D_ARRAY;
  desc.FirstArraySlice = slice;
  desc.NumArraySlices = 1;
  return texture->CreateView(desc);
}

ITextureView* GetSliceView(std::vector<RefPtr<ITextureView>>& views, ITexture* texture, uint32_t slice,
                           uint32_t layers) {
  // Changes the size on the first call only, as a texture's layer count is fixed by its key. The
  // vector owns the views; callers get a plain pointer and must pass a slice below the layer
  // count.
  views.resize(layers);
  if (!views[slice]) views[slice] = SliceView(texture, slice);
  return views[slice];
}

}  // namespace

TEXTURE_FORMAT ResolveHostFormat(uint32_t guest_texture_format) {
  using enum rex::graphics::TextureFormat;
  switch (guest_texture_format) {
    case k_8:
      return TEX_FORMAT_R8_UNORM;
    case k_1_5_5_5:
    case k_5_6_5:
    case k_8_8_8_8:
    case k_4_4_4_4:
    case k_8_8_8_8_AS_16_16_16_16:
      return TEX_FORMAT_RGBA8_UNORM;
    case k_2_10_10_10:
    case k_2_10_10_10_AS_16_16_16_16:
      return TEX_FORMAT_RGB10A2_UNORM;
    case k_8_8:
      return TEX_FORMAT_RG8_UNORM;
    case k_10_11_11:
    case k_11_11_10:
      return TEX_FORMAT_R11G11B10_FLOAT;
    case k_24_8:
    case k_24_8_FLOAT:
    // One float channel has no room for the stencil of a 24_8 surface; a draw that wants both
    // reads the packed texture instead.
    case k_32_FLOAT:
      return TEX_FORMAT_R32_FLOAT;
    case k_16:
      return TEX_FORMAT_R16_UNORM;
    case k_16_16:
      return TEX_FORMAT_RG16_UNORM;
    case k_16_16_16_16:
      return TEX_FORMAT_RGBA16_UNORM;
    case k_16_EXPAND:
    case k_16_FLOAT:
      return TEX_FORMAT_R16_FLOAT;
    case k_16_16_EXPAND:
    case k_16_16_FLOAT:
      return TEX_FORMAT_RG16_FLOAT;
    case k_16_16_16_16_EXPAND:
    case k_16_16_16_16_FLOAT:
      return TEX_FORMAT_RGBA16_FLOAT;
    case k_32_32_FLOAT:
      return TEX_FORMAT_RG32_FLOAT;
    case k_32_32_32_32_FLOAT:
      return TEX_FORMAT_RGBA32_FLOAT;
    default:
      return TEX_FORMAT_UNKNOWN;
  }
}

ITextureView* ResolvedTexture::LevelView(uint32_t slice) {
  // With one layer, slice 0 gives a view and slice 1 gives null.
  return texture && slice < key.layers ? GetSliceView(slice_views_, texture, slice, key.layers) : nullptr;
}

ITextureView* ResolvedTexture::PackedTexture(IRenderDevice* device, uint32_t slice) {
  if (!texture || key.cube || slice >= key.layers) return nullptr;
  // Made on the first request, since few textures need it read this way. After a failure the
  // pointer is still null, so the next call tries again, unlike the main texture.
  if (!packed_texture) {
    const std::string name = fmt::format("VeltRenderer resolve packed {}x{}x{}", key.width, key.height, key.layers);
    TextureDesc desc;
    desc.Name = name.c_str();
    desc.Type = RESOURCE_DIM_TEX_2D_ARRAY;
    // Already scaled, so its pixels match those of the main texture one to one.
    desc.Width = host_width;
    desc.Height = host_height;
    desc.ArraySizeOrDepth = key.layers;
    desc.Format = TEX_FORMAT_RGBA8_UNORM;
    desc.BindFlags = BIND_RENDER_TARGET | BIND_SHADER_RESOURCE;
    packed_texture = device->CreateTexture(desc);
    if (!packed_texture) return nullptr;
    packed_shader_view = packed_texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
  }
  return GetSliceView(packed_slice_views_, packed_texture, slice, key.layers);
}

// Detaches the callback, which holds a plain pointer to this object.
ResolvedTextures::~ResolvedTextures() { SetGuestMemory({}); }

void ResolvedTextures::SetGuestMemory(GuestMemoryAccess access) {
  // Must come before the new access is stored, because the handle belongs to the old memory
  // object.
  if (callback_) access_.memory->UnregisterPhysicalMemoryInvalidationCallback(callback_);
  callback_ = nullptr;
  access_ = std::move(access);
  if (access_.memory) {
    callback_ = access_.memory->RegisterPhysicalMemoryInvalidationCallback(&OnGuestMemoryInvalidated, this);
  }
}

// May run on any thread, so it touches only pending_ and its flag and leaves the textures to
// ApplyInvalidations. The answer is the whole address range, whatever was reported.
std::pair<uint32_t, uint32_t> ResolvedTextures::OnGuestMemoryInvalidated(void* context, uint32_t start, uint32_t length,
                                                                         bool exact) {
  constexpr std::pair<uint32_t, uint32_t> kAll{0, 0xFFFFFFFF};
  // An empty range would make the inclusive end below wrap to before its start.
  if (length == 0) return kAll;
  auto& textures = *static_cast<ResolvedTextures*>(context);
  const Range range{start, start + length - 1, !exact};
  std::lock_guard lock(textures.mutex_);
  std::vector<Range>& pending = textures.pending_;
  // Joins a range to the newest one if they overlap or touch and have the same cause, which keeps
  // a run of page reports short: 0x1000-0x1FFF and then 0x2000-0x2FFF become 0x1000-0x2FFF.
  // Different causes stay apart, since Check treats them differently. The sums are 64-bit so that
  // an end of 0xFFFFFFFF plus one doesn't wrap to 0.
  if (!pending.empty() && pending.back().written == range.written && range.first <= uint64_t(pending.back().last) + 1 &&
      uint64_t(range.last) + 1 >= pending.back().first) {
    pending.back() = {std::min(pending.back().first, range.first), std::max(pending.back().last, range.last),
                      range.written};
  } else {
    pending.push_back(range);
  }
  textures.has_pending_ = true;
  return kAll;
}

void ResolvedTextures::ApplyInvalidations() {
  // A look without the lock, as look-ups come here often and mostly find nothing. A range queued
  // just after it waits for the next call.
  if (!has_pending_) return;
  std::vector<Range> ranges;
  {
    std::lock_guard lock(mutex_);
    // Takes the whole list at once, so the lock isn't held while Check hashes memory and other
    // threads can go on queuing.
    ranges.swap(pending_);
    has_pending_ = false;
  }
  for (auto& [key, texture] : textures_) {
    if (texture.texture && !texture.invalidated && texture.guest_size > 0) Check(texture, ranges);
  }
}

// Needs a guest size above 0, which the caller checks, as the end is inclusive. A processor write
// that overlaps settles it at once; other changes are only remembered, since a write may still
// follow in the list, and then decided by the hash.
void ResolvedTextures::Check(ResolvedTexture& texture, const std::vector<Range>& ranges) {
  const uint32_t first = texture.key.address, last = first + texture.guest_size - 1;
  const Range* touched = nullptr;
  for (const Range& range : ranges) {
    if (range.first > last || range.last < first) continue;
    if (range.written) return Invalidate(texture, range, "written by the CPU");
    touched = &range;
  }
  if (!touched) return;
  if (access_.memory) {  // writes are heard again before the look at the data: the game may be writing just now
    access_.mark_resolved(texture.key.address, texture.guest_size);
    texture.marked = true;
  }
  if (HashGuestData(texture) == texture.guest_hash) return Keep(texture, *touched);
  Invalidate(texture, *touched, "allocated, released or read into with new data");
}

void ResolvedTextures::Keep(const ResolvedTexture& texture, const Range& range) {
  // The texture keeps its pixels, hash and sequence; this only counts and logs.
  ++events_.kept;
  const ResolveKey& key = texture.key;
  if (const char* end = LineEnd(kept_lines_)) {
    rex::log::Info(
        "[velt_renderer] resolve target {:#x} {}x{}x{} guest format {} kept: guest memory {:#x}-{:#x} "
        "allocated, released or reprotected with its data unchanged, {} frames after its last resolve{}",
        key.address, key.width, key.height, key.layers, key.format, range.first, range.last,
        frame_ - texture.last_resolve_frame, end);
  }
}

void ResolvedTextures::Invalidate(ResolvedTexture& texture, const Range& range, const char* reason) {
  // Both flags are set before ReleaseMarks, which would otherwise find this texture still covering
  // its own pages and leave them marked.
  texture.invalidated = true;
  texture.marked = false;
  const ResolveKey& key = texture.key;
  ReleaseMarks(key.address, texture.guest_size);
  ++generation_;
  ++events_.invalidated;
  // Lets NoteGuestRead tell that a draw reads memory where a resolved texture used to be. One note
  // per address: a later loss there replaces it.
  gone_.insert_or_assign(key.address, Gone{key, texture.last_resolve_frame, frame_, false});
  if (const char* end = LineEnd(invalidated_lines_)) {
    rex::log::Info(
        "[velt_renderer] resolve target {:#x} {}x{}x{} guest format {} invalidated: guest memory "
        "{:#x}-{:#x} {}, {} frames after its last resolve{}",
        key.address, key.width, key.height, key.layers, key.format, range.first, range.last, reason,
        frame_ - texture.last_resolve_frame, end);
  }
}

// Pages stay marked as long as another texture's resolve covers them.
void ResolvedTextures::ReleaseMarks(uint32_t start, uint32_t length) {
  if (length == 0 || !access_.memory) return;
  // Goes by whole pages, also where the range covers only part of one: 0x1000 bytes from 0x1800
  // end at 0x27FF and so touch pages 1 and 2.
  for (uint32_t page = start / kPageSize; page <= (start + length - 1) / kPageSize; ++page) {
    const bool covered = std::any_of(textures_.begin(), textures_.end(), [&](const auto& entry) {
      const ResolvedTexture& other = entry.second;
      return other.marked && !other.invalidated && other.guest_size > 0 && other.key.address / kPageSize <= page &&
             page <= (other.key.address + other.guest_size - 1) / kPageSize;
    });
    if (!covered) access_.unmark_resolved(page * kPageSize, kPageSize);
  }
}

ResolvedTexture* ResolvedTextures::GetOrCreate(ResolveKey key, Scale scale) {
  ApplyInvalidations();
  // Set before the search, so that a cube has one key whatever layer count the caller gave.
  if (key.cube) key.layers = 6;
  // An entry that exists keeps the scale it was made with; the argument counts only for a new one.
  const auto [entry, is_new] = textures_.try_emplace(key);
  ResolvedTexture& texture = entry->second;
  if (is_new) {
    ++generation_;
    texture.key = key;
    texture.scale = scale;
    // Without this a new texture would look unused since frame 0 and could be released at the next
    // pass.
    texture.last_used_frame = frame_;
    // The entry stays even when this fails, with a null texture, so later calls return null
    // without trying or logging again.
    if (!Create(texture)) texture.texture = nullptr;
  }
  return texture.texture ? &texture : nullptr;
}

bool ResolvedTextures::Create(ResolvedTexture& texture) {
  const ResolveKey& key = texture.key;
  texture.host_format = ResolveHostFormat(key.format);
  if (texture.host_format == TEX_FORMAT_UNKNOWN) {
    rex::log::Warn("[velt_renderer] resolve to texture format {} not supported", key.format);
    return false;
  }
  const HostSize size = ScaledSize(texture.scale, key.width, key.height);
  const std::string name = NameOf(key);
  TextureDesc desc;
  desc.Name = name.c_str();
  // An array even for one layer, which is why view_2d is made below for shaders that expect a
  // plain 2D texture.
  desc.Type = key.cube ? RESOURCE_DIM_TEX_CUBE : RESOURCE_DIM_TEX_2D_ARRAY;
  desc.Width = texture.host_width = size.width;
  desc.Height = texture.host_height = size.height;
  desc.ArraySizeOrDepth = key.layers;
  desc.Format = texture.host_format;
  desc.BindFlags = BIND_RENDER_TARGET | BIND_SHADER_RESOURCE;
  texture.texture = device_->CreateTexture(desc);
  if (!texture.texture) return false;
  texture.shader_view = texture.texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
  if (!key.cube) {
    TextureViewDesc view;
    view.ViewType = TEXTURE_VIEW_SHADER_RESOURCE;
    view.TextureDim = RESOURCE_DIM_TEX_2D;
    view.NumArraySlices = 1;
    texture.view_2d = texture.texture->CreateView(view);
  }
  rex::log::Info("[velt_renderer] new resolve target: {:#x} {}x{}x{}{}{} guest format {} ({}x{} on the host)",
                 key.address, key.width, key.height, key.layers, key.cube ? " cube" : "", KindText(key.kind),
                 key.format, size.width, size.height);
  return true;
}

void ResolvedTextures::NoteResolve(ResolvedTexture& texture, uint32_t guest_size) {
  // Changes reported before this resolve must count against the old contents. Left in the queue,
  // they would invalidate the new pixels at the next look-up.
  ApplyInvalidations();
  texture.resolve_sequence = ++resolves_;
  ++generation_;
  texture.last_used_frame = texture.last_resolve_frame = frame_;
  texture.invalidated = false;
  const uint32_t address = texture.key.address;
  gone_.erase(address);
  // The same bytes are marked already, so marks and hash still hold and a repeated resolve needn't
  // hash the memory again.
  if (texture.marked && texture.guest_size == guest_size) return;
  const uint32_t old_size = texture.marked ? texture.guest_size : 0;
  texture.guest_size = guest_size;
  texture.marked = access_.memory && guest_size > 0;
  if (texture.marked) {
    // Marked before it is hashed, so that a write in between is reported. The hash reads
    // guest_size, which must be set by now.
    access_.mark_resolved(address, guest_size);
    texture.guest_hash = HashGuestData(texture);
  }
  // The texture now counts with its new size, so a page it still reaches stays marked. Shrinking
  // from 0x3000 to 0x1800 bytes at 0x10000 looks at pages 0x11 and 0x12 and can unmark only 0x12.
  if (guest_size < old_size) ReleaseMarks(address + guest_size, old_size - guest_size);
}

ResolvedTexture* ResolvedTextures::FindNewest(uint32_t address) { return Newest(address, nullptr); }
ResolvedTexture* ResolvedTextures::FindNewest(uint32_t address, bool cube) { return Newest(address, &cube); }

ResolvedTexture* ResolvedTextures::Newest(uint32_t address, const bool* cube) {
  ApplyInvalidations();
  ResolveKey first;
  first.address = address;
  // With zeros here, layers included as their default is 1, this key sorts before every real one
  // at the address, and lower_bound lands on the first of them.
  first.width = first.height = first.layers = 0;
  ResolvedTexture* newest = nullptr;
  for (auto entry = textures_.lower_bound(first); entry != textures_.end() && entry->first.address == address;
       ++entry) {
    ResolvedTexture& texture = entry->second;
    if (!texture.texture || (cube && entry->first.cube != *cube)) continue;
    if (!newest || texture.resolve_sequence > newest->resolve_sequence) newest = &texture;
  }
  // Only the newest is asked. If sequence 7 is invalidated and 5 is not, the answer is null, since
  // 5 was out of date before. A look-up doesn't count as use: last_used_frame stays as it was.
  return newest && !newest->invalidated ? newest : nullptr;
}

uint8_t* ResolvedTextures::HostPointer(uint32_t address) const {
  return access_.memory ? access_.memory->physical_membase() + rex::graphics::PhysicalOfGpu(address) : nullptr;
}

uint64_t ResolvedTextures::HashGuestData(const ResolvedTexture& texture) const {
  const uint8_t* data = HostPointer(texture.key.address);
  const uint64_t offset = rex::graphics::PhysicalOfGpu(texture.key.address);
  // The offset is 64-bit, so the sum can't wrap and a range that runs past physical memory is
  // never read.
  if (!data || texture.guest_size == 0 || offset + texture.guest_size > rex::memory::kPhysicalSize) return 0;
  return HashBytes(data, texture.guest_size);
}

uint64_t ResolvedTextures::MemorySize() const {
  uint64_t size = 0;
  for (const auto& [key, texture] : textures_) {
    if (texture.texture) size += MemoryOf(texture);
  }
  return size;
}

ReleaseStats ResolvedTextures::ReleaseUnused(uint64_t frames, uint64_t budget) {
  ReleaseStats released;
  // This is what advances the frame count, so it must be called every frame, though only each
  // 600th call releases anything.
  if (++frame_ % kReleaseInterval != 0) return released;
  std::vector<std::map<ResolveKey, ResolvedTexture>::iterator> unused;
  for (auto entry = textures_.begin(); entry != textures_.end(); ++entry) {
    // With frames at 300 and the count at 1200, a last use in frame 899 is old enough and one in
    // 900 is not. Entries that could not be made are passed over and stay.
    if (entry->second.texture && entry->second.last_used_frame + frames < frame_) unused.push_back(entry);
  }
  std::stable_sort(unused.begin(), unused.end(), [](const auto& a, const auto& b) {
    // Invalidated ones first, then those unused for longest.
    return std::tuple(!a->second.invalidated, a->second.last_used_frame) <
           std::tuple(!b->second.invalidated, b->second.last_used_frame);
  });
  uint64_t total = MemorySize();
  for (const auto& entry : unused) {
    // Invalidated ones go whatever the budget. At the first valid one within the budget the loop
    // can end, as the order puts only valid ones after it.
    if (!entry->second.invalidated && total <= budget) break;
    // Moved out, because the key and sizes are needed after the entry is erased. Erasing from a
    // map leaves the other iterators in the list usable.
    const ResolvedTexture texture = std::move(entry->second);
    textures_.erase(entry);  // before its marks go, which look at those that are left
    ++released.count;
    released.bytes += TextureMemorySize(texture.texture);
    total -= MemoryOf(texture);
    if (texture.last_resolve_frame != 0) {
      gone_.insert_or_assign(texture.key.address, Gone{texture.key, texture.last_resolve_frame, frame_, true});
    }
    // Invalidate has already given back the marks of an invalidated one.
    if (texture.marked && !texture.invalidated) ReleaseMarks(texture.key.address, texture.guest_size);
  }
  if (released.count != 0) ++generation_;
  return released;
}

// Hands over the counts since the last call and starts again from zero.
ResolvedTextures::Events ResolvedTextures::TakeEvents() { return std::exchange(events_, {}); }

void ResolvedTextures::NoteGuestRead(uint32_t address) {
  const auto found = gone_.find(address);
  if (found == gone_.end()) return;
  // Counted for each read, also when no line is logged.
  ++events_.guest_reads;
  Gone& gone = found->second;
  if (gone.reported) return;
  const char* end = LineEnd(guest_read_lines_);
  if (!end) return;
  // Silences this address until Invalidate or ReleaseUnused puts a new note there.
  gone.reported = true;
  rex::log::Info(
      "[velt_renderer] a draw reads guest memory at {:#x}, where a resolve wrote a {}x{} texture of guest "
      "format {}: {} {} frames ago, {} frames after its last resolve; it reads what guest memory holds there "
      "instead{}",
      address, gone.key.width, gone.key.height, gone.key.format, gone.freed ? "freed unused" : "invalidated",
      frame_ - gone.gone_frame, gone.gone_frame - gone.last_resolve_frame, end);
}

}  // namespace velt_renderer
