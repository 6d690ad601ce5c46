// The player's own images in place of the game's textures: files in a folder, each named by the hash of the texture
// that it replaces. They are decoded on a thread of their own and appear as they become ready.
#pragma once

#include <atomic>
#include <filesystem>
#include <mutex>
#include <string>
#include <thread>
#include <unordered_map>
#include <vector>

#include "graphics_kit/render_device.h"
#include "velt_renderer/textures/image_file.h"

namespace velt_renderer {

class TextureReplacements {
 public:
  ~TextureReplacements();  // waits for the image that is being decoded

  // Looks through the folder that the player has set. False when there is nothing to decode.
  bool Initialize(Diligent::IRenderDevice* device);
  void BeginFrame();  // makes textures of the images that became ready
  // Null: none, or none yet. A texture with blue first gets the image with its components in that order.
  Diligent::ITextureView* Find(uint64_t hash, bool is_blue_first);

  struct ImageFile {
    uint64_t hash;
    std::filesystem::path path;
  };
  // The images in the folder and below, in the order of their paths; the first of those for one hash.
  static std::vector<ImageFile> FindImages(const std::filesystem::path& folder);

 private:
  struct ReadyImage {
    uint64_t hash;
    std::string name;
    DecodedImage image;
  };
  struct Replacement {
    std::string name;
    Diligent::RefPtr<Diligent::ITextureView> view;
    Diligent::RefPtr<Diligent::ITextureView> blue_first_view;
    bool was_drawn = false;
  };

  void DecodeFolder(const std::vector<ImageFile>& files);
  Diligent::RefPtr<Diligent::ITexture> Make(const ReadyImage& ready) const;

  Diligent::IRenderDevice* device_ = nullptr;
  std::unordered_map<uint64_t, Replacement> replacements_;  // by hash

  std::thread decode_thread_;
  std::atomic<bool> stop_{false};
  std::atomic<bool> has_ready_{false};
  std::mutex ready_mutex_;  // guards ready_
  std::vector<ReadyImage> ready_;
};

}  // namespace velt_renderer
