// The game's textures, kept on the host for as long as they are used, and loaded again when the game rewrites them.
//
// For each of the console GPU's 32 fetch slots there is a binding: what the slot's fetch constant names. A draw asks
// for the slots that it reads; what is new or outdated among them is loaded then. How a texture is made and loaded is
// the derived class's.
#pragma once

#include <array>
#include <atomic>
#include <list>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "graphics/memory/shared_memory.h"
#include "graphics/registers/guest_registers.h"
#include "graphics/textures/texture_key.h"

namespace rex::graphics {

// Everything runs on the drawing thread, but for the watches on the textures' memory.
class TextureCache {
 public:
  static constexpr uint32_t kSlotCount = 32;

  class Texture {
   public:
    // The base level and the mips lie apart in guest memory, and are loaded apart.
    enum Part : uint32_t { kBase, kMips };

    Texture(TextureCache& cache, const TextureKey& key);
    virtual ~Texture();
    Texture(const Texture&) = delete;

    const TextureKey& key() const { return key_; }
    const texture_layout::GuestLayout& layout() const { return layout_; }
    SharedMemory::ByteRange MemoryOf(Part part) const;

    void MarkAsUsed();  // by a draw of this frame
    void SetHostMemoryUsage(uint64_t bytes);

   private:
    friend TextureCache;
    struct PartState {
      bool is_outdated = false;
      SharedMemory::WatchRange* watch = nullptr;
    };
    static void OnWatchTriggered(const GlobalLock&, void* texture, void*, uint64_t part, bool);
    void Watch(Part part);
    void Unwatch(Part part);

    TextureCache& cache_;
    const TextureKey key_;
    const texture_layout::GuestLayout layout_;
    uint64_t host_memory_usage_ = 0;
    uint64_t last_usage_frame_;
    uint64_t last_usage_time_;
    std::list<Texture*>::iterator place_in_use_;
    PartState parts_[2];  // guarded by the global critical region
  };

  struct TextureBinding {
    TextureFetchConstant fetch;
    TextureKey key;  // not valid: the slot names no texture
    uint32_t host_swizzle = kSwizzleZero;
    uint8_t swizzled_signs = 0;
    Texture* texture = nullptr;  // null: it could not be made
  };

  TextureCache(const GuestRegisters& registers, SharedMemory& shared_memory);
  virtual ~TextureCache();
  TextureCache(const TextureCache&) = delete;

  // Brings the bindings of these slots, a bit each, up to date with the registers and their textures with memory.
  void RequestTextures(uint32_t slots);
  // Notices what the game has written to its textures since the last time; each request does so first.
  void ApplyInvalidations();
  // Moves on whenever a fetch constant may show something else than before.
  uint64_t generation() const { return generation_; }
  const TextureBinding& binding(uint32_t slot) const { return bindings_[slot]; }

  // At the start of a frame. `completed_frame` is the last that the GPU is done with.
  void BeginFrame(uint64_t frame, uint64_t completed_frame);
  void ClearCache();

  uint64_t host_memory_usage() const { return host_memory_usage_; }

 protected:
  struct Parts {
    bool base = false;
    bool mips = false;
    bool any() const { return base || mips; }
  };

  virtual uint32_t HostSwizzleFor(const TextureKey& key) const = 0;
  virtual uint32_t MaxTextureSize(TextureDimension dimension) const = 0;
  virtual uint32_t MaxArrayLayers(TextureDimension dimension) const = 0;
  virtual std::unique_ptr<Texture> CreateTexture(const TextureKey& key) = 0;  // null when it can't
  // The GPU has drawn the texture itself, and that is shown instead of what lies in memory.
  virtual bool HasResolvedData(const Texture& texture, Parts parts) = 0;
  // The memory of the parts is in the GPU's copy.
  virtual bool LoadTextureDataFromResidentMemoryImpl(Texture& texture, Parts parts) = 0;
  // The game wrote to the part while it was loaded: what was loaded may be half old.
  virtual void ForgetLoad(Texture& texture, Texture::Part part) = 0;

  void DestroyAllTextures();
  SharedMemory& shared_memory() const { return shared_memory_; }

 private:
  struct PendingLoad {
    Texture* texture;
    Parts parts;
  };

  void ResetBindings();
  void UpdateBinding(uint32_t slot, const TextureFetchConstant& fetch);
  Texture* FindOrCreateTexture(TextureKey key);
  void QueueTextureLoad(Texture& texture);
  void LoadQueuedTextures();
  bool LoadTextureData(const PendingLoad& load);
  void AppendRanges(const PendingLoad& load);
  void EvictUnused(uint64_t completed_frame);

  const GuestRegisters& registers_;
  SharedMemory& shared_memory_;

  std::array<TextureBinding, kSlotCount> bindings_;
  uint32_t bindings_in_sync_ = 0;                 // a bit for each slot
  std::atomic<bool> texture_invalidated_{false};  // set by watches
  uint64_t generation_ = 1;
  std::vector<PendingLoad> queue_;  // of the request under way
  std::vector<SharedMemory::ByteRange> ranges_;

  uint64_t frame_ = 0;
  uint64_t time_ = 0;                 // milliseconds
  uint64_t host_memory_usage_ = 0;    // of all textures
  std::list<Texture*> in_use_order_;  // the longest unused first
  std::unordered_map<TextureKey, std::unique_ptr<Texture>, TextureKeyHash> textures_;
};

}  // namespace rex::graphics
