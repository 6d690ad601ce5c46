// The flags of the runtime itself: folders, logging, the console's settings and the emulated GPU. The GPU plugin is
// loaded after the configuration files are read, so its flags are here too. Some are read by the SDK's own
// library and plugin alone: the same configuration files serve these.
#include "rex/flag.h"

using rex::cvar::Describe;
using rex::cvar::FlagEntry;
using rex::cvar::FlagRegistrar;

// Storage that the program also writes in place.
#define TEXT_STORAGE(name)                       \
  std::string& FLAGS_##name##_storage_() {       \
    static std::string& text = *new std::string; \
    return text;                                 \
  }
// Each line defines a function such as FLAGS_game_data_root_storage_(). Its string is made at the
// first call, so it is ready for the registrars below and for static objects of other files,
// whichever are constructed first. It is never deleted, so a reference to it stays good while the
// process shuts down.
TEXT_STORAGE(game_data_root)
TEXT_STORAGE(user_data_root)
TEXT_STORAGE(update_data_root)
TEXT_STORAGE(cache_root)
TEXT_STORAGE(metadata_root)
TEXT_STORAGE(profile_root)
TEXT_STORAGE(profile_name)
#undef TEXT_STORAGE

int32_t& FLAGS_rexcrt_heap_size_mb_storage_() {
  // A number has no destructor, so unlike the strings above it needs no allocation to stay usable
  // until the very end.
  static int32_t size = 256;
  return size;
}

namespace {

// Describes a text flag whose value lives in the program's own string. Parsing and formatting both
// work on that string, so what the program writes in place shows up in the flag at once, with no
// second copy to keep in step.
FlagEntry DescribeStorage(std::string name, std::string description, std::string& value) {
  FlagEntry entry;
  entry.name = std::move(name);
  entry.type = rex::cvar::ValueType::kText;
  entry.category = "Storage";
  entry.description = std::move(description);
  // The capture refers to the caller's string, not to the parameter, so it stays valid after this
  // function returns; the string must outlive the entry. Any text is accepted: the comma assigns
  // first and then yields true.
  entry.parse = [&value](std::string_view text) { return value = text, true; };
  entry.format = [&value] { return value; };
  entry.lifecycle = rex::cvar::Lifecycle::kStartOnly;
  return entry;
}

// Nothing reads this array. Its purpose is the construction of its elements, which hands over the
// descriptions before any code asks for the flags by name.
const FlagRegistrar kFolders[] = {
    FlagRegistrar(DescribeStorage("game_data_root", "Folder of the game's files", FLAGS_game_data_root_storage_())),
    FlagRegistrar(DescribeStorage("user_data_root", "Folder of the player's data", FLAGS_user_data_root_storage_())),
    FlagRegistrar(
        DescribeStorage("update_data_root", "Folder of the game's update", FLAGS_update_data_root_storage_())),
    FlagRegistrar(DescribeStorage("cache_root", "Folder of what can be made anew", FLAGS_cache_root_storage_())),
    FlagRegistrar(
        DescribeStorage("metadata_root", "Folder of the title's descriptions", FLAGS_metadata_root_storage_())),
    FlagRegistrar(DescribeStorage("profile_root", "Folder of the player's profile: saves, settings and achievements",
                                  FLAGS_profile_root_storage_())),
    FlagRegistrar(DescribeStorage("profile_name", "Name of the player's profile", FLAGS_profile_name_storage_())),
};

// The value lies outside the entry here too, since the program reaches it through its storage
// function. The closures need no capture, because they call that function.
FlagEntry DescribeHeapSize() {
  FlagEntry entry;
  entry.name = "rexcrt_heap_size_mb";
  entry.type = rex::cvar::ValueType::kInt32;
  entry.category = "Kernel";
  entry.description = "Size of the heap that replaces the game's own, in MiB";
  entry.parse = [](std::string_view text) {
    const std::optional<int32_t> size = rex::cvar::ParseInt32(text);
    // Text that isn't a number leaves the old size in place and reports failure. The limits aren't
    // tested here; they are passed on as fields of the entry.
    if (size) FLAGS_rexcrt_heap_size_mb_storage_() = *size;
    return size.has_value();
  };
  entry.format = [] { return std::to_string(FLAGS_rexcrt_heap_size_mb_storage_()); };
  // Needs the format function set just before. It takes the value at the time of registration, so
  // the default reads "256" as long as nothing has written to the storage earlier.
  entry.default_text = entry.format();
  entry.minimum = 1;
  // Stays within what crt::InitHeap accepts, 1 to 1023 MiB. Raising it beyond that would let a
  // size pass as a setting and then fail when the heap is made.
  entry.maximum = 512;
  entry.lifecycle = rex::cvar::Lifecycle::kStartOnly;
  return entry;
}
const FlagRegistrar kHeapSize(DescribeHeapSize());

// A flag that is only read by name: it keeps its own value.
template <typename Value>
class NamedFlag {
 public:
  // The default has a type of its own so that an atomic can be built in place from a plain number,
  // as atomics can't be copied. The constructor must not become explicit: the tables below build
  // their elements from bare braces.
  template <typename Default>
  NamedFlag(const char* name, const char* category, const char* description, Default value)
      : value_(value), registrar_(Describe(name, category, description, value_)) {}
  // The description refers to this object's value_, so a copy would carry a registrar that belongs
  // to another object's value.
  NamedFlag(const NamedFlag&) = delete;

 private:
  // Must be declared before registrar_. Members are initialized in this order, and Describe takes
  // the finished value while the registrar is being built.
  Value value_;
  FlagRegistrar registrar_;
};
using BoolFlag = NamedFlag<std::atomic<bool>>;
using IntFlag = NamedFlag<std::atomic<int32_t>>;
using UintFlag = NamedFlag<std::atomic<uint32_t>>;
using DoubleFlag = NamedFlag<std::atomic<double>>;
using TextFlag = NamedFlag<rex::cvar::TextFlag>;

// The three narrower levels are empty by default, so setting log_level alone is enough to change
// them all.
const TextFlag kLogging[] = {
    {"log_level", "Logging", "trace, debug, info, warn, error, critical or off", "info"},
    {"log_level_core", "Logging", "Level of the program's own lines; empty: log_level", ""},
    {"log_level_cpu", "Logging", "Level of the translated game's lines; empty: log_level", ""},
    {"log_level_gpu", "Logging", "Level of the console graphics' lines; empty: log_level", ""},
};
const BoolFlag kLogVerbose("log_verbose", "Logging", "Log everything, unless log_level says otherwise", false);

// Achievements::SetTitle asks for this flag by name as uint32_t and uses it as an index into its
// table of languages, where 3 is "de". The name, the type and the numbering have to agree with
// that table.
const UintFlag kUserLanguage("user_language", "Kernel",
                             "The console's language: 1 English, 3 German, 4 French, 5 Spanish, 6 Italian", 1u);

const BoolFlag kInputBackground("input_background", "Input", "Controllers work while another window is in front",
                                false);
// As with the other tables, the name is the only link between a flag and its readers. A renamed
// entry still compiles, but is no longer found under its old name in code or configuration files.
const BoolFlag kPlayers[] = {
    {"signin_guests", "Kernel", "The other controllers' players are guests of the first one's profile", true},
    {"signin_ui_cancel", "Kernel", "The game's requests to sign in end as if cancelled", true},
};

const BoolFlag kVideoSwitches[] = {
    {"vsync", "Video", "Pace the game by the emulated vertical blank", true},
    {"vblank_follows_display", "Video", "The vertical blank follows the display's own", false},
    {"present_letterbox", "Video", "Keep the picture's shape with bars", true},
    {"d3d12_allow_variable_refresh_rate_and_tearing", "Video", "Show pictures at once (D3D12)", false},
    {"vulkan_allow_present_mode_immediate", "Video", "Show pictures at once (Vulkan)", false},
    {"vulkan_allow_present_mode_fifo_relaxed", "Video", "Show late pictures at once (Vulkan)", false},
};
// Signed because of anisotropic_override, where -1 has a meaning. From 2 on, each step there
// doubles the filtering: 2 is 2x, the default 3 is 4x, and 5 is 16x. The range of the scales
// stands only in their descriptions, as Describe gets no limits here.
const IntFlag kVideoSizes[] = {
    {"video_mode_width", "Video", "Width that the console reports to the game", 1280},
    {"video_mode_height", "Video", "Height that the console reports to the game", 720},
    {"draw_resolution_scale_x", "Video", "Times the width at which the emulated GPU draws, 1 to 3", 1},
    {"draw_resolution_scale_y", "Video", "Times the height at which the emulated GPU draws, 1 to 3", 1},
    {"resolution_scale", "Video", "Times the size at which the emulated GPU draws", 1},
    {"anisotropic_override", "Video", "Anisotropic filtering: 0 off, 2 to 5 for 2x to 16x, -1 as the game asks", 3},
};
// A fractional type allows rates such as 59.94. The default of 60 leaves about 16.7 ms between two
// blanks.
const DoubleFlag kRefreshRate("video_mode_refresh_rate", "Video", "Vertical blanks a second", 60.0);

// Where a description gives empty text a meaning, the empty default chooses it: the first graphics
// card, and no shaders written.
const TextFlag kGpuTexts[] = {
    {"resolution", "Video", "Size of the window, as WIDTHxHEIGHT", ""},
    {"gpu_adapter", "GPU", "Graphics card as VENDOR:DEVICE in hexadecimal digits; empty: the first one", ""},
    {"readback_resolve", "GPU", "What the game can read of a drawn picture: none, fast or full", "none"},
    {"dump_shaders", "GPU", "Folder for the game's shaders; empty: not written", ""},
};
const BoolFlag kGpuSwitches[] = {
    {"gpu_async_pipelines_no_frame_wait", "GPU", "Don't hold a frame for a shader that is still being built", true},
    {"dxbc_switch", "GPU", "Translate jumps to switches (D3D12)", true},
    {"execute_unclipped_draw_vs_on_cpu", "GPU", "Find the height of unclipped drawing with vertex shaders", false},
    {"render_target_skip_transfers_on_overwrite", "GPU", "Don't move contents that are overwritten at once", true},
    {"render_target_draw_clears", "GPU", "Clear by drawing", false},
    {"clear_memory_page_state", "GPU", "Forget what memory the CPU wrote after every frame", true},
    {"gpu_allow_invalid_fetch_constants", "GPU", "Use textures and buffers whose type isn't set", false},
    {"half_pixel_offset", "GPU", "Move pixel centres as the console does", true},
    {"occlusion_query_enable", "GPU", "Count drawn samples for the game", true},
    {"store_shaders", "GPU", "Keep shaders for the next start", true},
    {"force_convert_triangle_fans_to_lists", "GPU", "Draw fans as lists", false},
    {"force_convert_line_loops_to_strips", "GPU", "Draw loops as strips", false},
    {"force_convert_quad_lists_to_triangle_lists", "GPU", "Draw quads as triangles", false},
};
// By their descriptions the limits work together. Between 384 and 768 MiB, a texture is dropped
// once it has been unused for 30 seconds; above 768 MiB, unused ones no longer have that grace.
// The soft limit should therefore stay below the hard one. The index count is signed so that a
// negative value can turn the keeping off.
const IntFlag kGpuLimits[] = {
    {"primitive_processor_cache_min_indices", "GPU", "Converted indices are kept from this count on; negative: never",
     4096},
    {"texture_cache_memory_limit_soft", "GPU", "MiB of textures from which unused ones are dropped", 384},
    {"texture_cache_memory_limit_hard", "GPU", "MiB of textures that are never exceeded by unused ones", 768},
    {"texture_cache_memory_limit_render_to_texture", "GPU", "Further MiB for drawn textures", 24},
    {"texture_cache_memory_limit_soft_lifetime", "GPU", "Seconds after which a texture counts as unused", 30},
};

}  // namespace
