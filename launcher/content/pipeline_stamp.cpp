/*
 * Decides whether the game's pipelines have to be compiled again. NeedsPipelinePreparation reads
 * the stamp of the last preparation line by line and compares it with the present: FileMark for
 * the files, the identities of the Vulkan devices for the driver. The first difference settles it.
 * Devices are asked for only when a driver line is reached, and VulkanDeviceIdentities probes them
 * once and keeps the answer.
 */
#include "launcher/content/pipeline_stamp.h"

#include <windows.h>

#define VK_NO_PROTOTYPES
#include <vulkan/vulkan_core.h>

#include <algorithm>
#include <sstream>

#include "files/folders.h"
#include "launcher/content/content_folders.h"
#include "launcher/content/disc_image.h"
#include "launcher/shell/log.h"
#include "profile_store/files.h"
#include "profile_store/store.h"

namespace launcher {

namespace {

using profile_store::TitleIdName;

// Implicit loader layers (overlays, capture tools) stay out of the launcher while this lives.
class WithoutImplicitLayers {
 public:
  // The Vulkan loader looks at the variable while an instance is made, so this has to live across
  // vkCreateInstance. The environment belongs to the whole process, so other threads see the
  // change too.
  WithoutImplicitLayers() {
    const DWORD length = GetEnvironmentVariableW(kVariable, before_, std::size(before_));
    // A length of 0 means that there is no value to put back.
    had_value_ = length > 0 && length < std::size(before_);
    SetEnvironmentVariableW(kVariable, L"~implicit~");
  }
  // A null value removes the variable, so one that wasn't set is unset again.
  ~WithoutImplicitLayers() { SetEnvironmentVariableW(kVariable, had_value_ ? before_ : nullptr); }
  WithoutImplicitLayers(const WithoutImplicitLayers&) = delete;
  WithoutImplicitLayers& operator=(const WithoutImplicitLayers&) = delete;

 private:
  static constexpr wchar_t kVariable[] = L"VK_LOADER_LAYERS_DISABLE";
  wchar_t before_[256] = L"";
  bool had_value_ = false;
};

// Must give the same text as the stamp's driver lines, as they are compared letter by letter. The
// three numbers take 19 characters and the 16 bytes of the UUID 32, so 51 and the final zero fit
// into 64.
std::string Identity(const VkPhysicalDeviceProperties& device) {
  char text[64];
  int length =
      std::snprintf(text, sizeof text, "%04x %04x %08x ", device.vendorID, device.deviceID, device.driverVersion);
  for (const uint8_t byte : device.pipelineCacheUUID) {
    length += std::snprintf(text + length, sizeof text - length, "%02x", byte);
  }
  return text;
}

// Empty when Vulkan is missing or fails, which then matches no driver in the stamp.
std::vector<std::string> ProbeDevices() {
  // Loaded by hand, so that the launcher also starts on a computer without Vulkan.
  const HMODULE loader = LoadLibraryW(L"vulkan-1.dll");
  if (!loader) return {};
  const auto find = [loader](auto& function, const char* name) {
    function = reinterpret_cast<std::remove_reference_t<decltype(function)>>(
        reinterpret_cast<void*>(GetProcAddress(loader, name)));
    return function != nullptr;
  };
  PFN_vkCreateInstance create;
  PFN_vkDestroyInstance destroy;
  PFN_vkEnumeratePhysicalDevices enumerate;
  PFN_vkGetPhysicalDeviceProperties describe;
  if (!find(create, "vkCreateInstance") || !find(destroy, "vkDestroyInstance") ||
      !find(enumerate, "vkEnumeratePhysicalDevices") || !find(describe, "vkGetPhysicalDeviceProperties")) {
    return {};
  }
  // Declared before the instance is made and alive until the return, so it covers
  // vkDestroyInstance as well.
  const WithoutImplicitLayers without_layers;
  VkApplicationInfo application{
      VK_STRUCTURE_TYPE_APPLICATION_INFO, nullptr, "launcher", 1, "launcher", 1, VK_API_VERSION_1_0};
  VkInstanceCreateInfo information{};
  information.sType = VK_STRUCTURE_TYPE_INSTANCE_CREATE_INFO;
  information.pApplicationInfo = &application;
  VkInstance instance = nullptr;
  if (create(&information, nullptr, &instance) != VK_SUCCESS || !instance) return {};
  uint32_t count = 0;
  enumerate(instance, &count, nullptr);
  std::vector<VkPhysicalDevice> devices(count);
  // Vulkan's errors are negative. VK_INCOMPLETE is positive and passes: there are more devices
  // than counted, and those that fit are kept.
  if (count == 0 || enumerate(instance, &count, devices.data()) < 0) devices.clear();
  std::vector<std::string> identities;
  for (const VkPhysicalDevice device : devices) {
    VkPhysicalDeviceProperties properties{};
    describe(device, &properties);
    identities.push_back(Identity(properties));
  }
  destroy(instance, nullptr);
  return identities;
}

// Size and last-write time as the stamp writes them; "" for a file that isn't there.
std::string FileMark(const std::filesystem::path& file) {
  WIN32_FILE_ATTRIBUTE_DATA data;
  if (!GetFileAttributesExW(file.c_str(), GetFileExInfoStandard, &data)) return {};
  // Windows gives both numbers in halves of 32 bits: a high half of 1 and a low half of 5 make
  // 4294967301.
  const uint64_t size = static_cast<uint64_t>(data.nFileSizeHigh) << 32 | data.nFileSizeLow;
  const int64_t time =
      static_cast<int64_t>(data.ftLastWriteTime.dwHighDateTime) << 32 | data.ftLastWriteTime.dwLowDateTime;
  return std::to_string(size) + " " + std::to_string(time);
}

// Compares the paths as written, without regard to case and after resolving "." and "..". The disk
// isn't asked, so links count as different paths.
bool SamePath(const std::filesystem::path& a, const std::filesystem::path& b) {
  return CompareStringOrdinal(a.lexically_normal().c_str(), -1, b.lexically_normal().c_str(), -1, TRUE) == CSTR_EQUAL;
}

}  // namespace

std::filesystem::path PipelineCacheFolder(const std::wstring& exe_folder) {
  return std::filesystem::path(UserDataFolder(exe_folder)) / L"cache" / L"velt_renderer";
}

std::filesystem::path PipelineListPath(const std::wstring& exe_folder) {
  return std::filesystem::path(exe_folder) / (TitleIdName(kTitleId) + L".pipelines.list");
}

const std::vector<std::string>& VulkanDeviceIdentities() {
  // Probed at the first call, and only once even when several threads call. A driver that changes
  // while the launcher runs shows after its next start.
  static const std::vector<std::string> identities = ProbeDevices();
  return identities;
}

// `devices` is a function rather than a list, so that Vulkan isn't loaded when a file already
// settles the answer.
bool NeedsPipelinePreparation(const std::wstring& exe_folder, const std::vector<std::string>& (*devices)()) {
  const std::filesystem::path list = PipelineListPath(exe_folder);
  const std::filesystem::path cache = PipelineCacheFolder(exe_folder);
  const bool has_list = files::Exists(list);
  // With neither a list nor a cache of pipelines there is nothing to compile from.
  if (!has_list && !files::Exists(cache / (TitleIdName(kTitleId) + L".pipelines"))) return false;

  std::string text;
  if (files::ReadWhole(cache / (TitleIdName(kTitleId) + L".prepared"), text) != files::ReadResult::kRead) {
    Log("pipelines: no preparation stamp yet");
    return true;
  }
  // Otherwise lines that end in CR LF would keep the CR, and no comparison would match.
  std::erase(text, '\r');
  std::istringstream stamp(text);
  std::string line;
  if (!std::getline(stamp, line) || line != "velt_renderer prepared 1") {
    Log("pipelines: a stamp of another version");
    return true;
  }
  bool driver_matched = false;
  bool list_seen = false;
  while (std::getline(stamp, line)) {
    std::istringstream words(line);
    std::string kind;
    words >> kind;
    if (kind == "file") {
      // "file 120 5000 some folder/a.bin" gives size 120 and time 5000. The path is the rest of
      // the line, so it may hold blanks.
      std::string size, time, path;
      words >> size >> time >> std::ws;
      std::getline(words, path);
      const std::filesystem::path file = std::filesystem::path(exe_folder) / FromUtf8(path);
      // A file that is gone has the mark "", which never equals the text here, as that has at
      // least its blank. So it counts as changed.
      if (FileMark(file) != size + " " + time) {
        Log("pipelines: %s changed since the last preparation", path.c_str());
        return true;
      }
      // Remembers that the stamp covers the list, for the check after the loop.
      list_seen |= SamePath(file, list);
    } else if (kind == "driver") {
      std::string identity;
      std::getline(words >> std::ws, identity);
      // With several graphics devices it is enough that one of them matches.
      driver_matched |= std::ranges::find(devices(), identity) != devices().end();
      if (!driver_matched) {
        Log("pipelines: the graphics driver changed since the last preparation (%s)", identity.c_str());
        return true;
      }
    }
  }
  // The loop checks only files that the stamp names, so a list added since then has to be noticed
  // here.
  if (has_list && !list_seen) {
    Log("pipelines: a pipeline list the last preparation did not have");
    return true;
  }
  // Still false when the stamp has no driver line at all, and then the pipelines are prepared
  // again.
  return !driver_matched;
}

}  // namespace launcher
