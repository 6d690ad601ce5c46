/*
 * Registers the settings of sound and microphones as flags of the category "Audio", each tied to a
 * field of one shared AudioFlags object. The registrars are built during static initialisation,
 * and the first of them to call Flags() makes that object. Audio code reads the same fields
 * through Flags(). The ranges in the descriptions are only text here, so a reader has to limit the
 * values itself, as Gain does with the volume.
 */
#include "audio_flags.h"

namespace rex::audio {
namespace {

// The type follows from the field, so texts, numbers and switches share this one helper. The field
// goes in by reference because an atomic can't be copied.
template <typename Value>
cvar::FlagRegistrar Audio(const char* name, const char* description, Value& value) {
  return cvar::FlagRegistrar(cvar::Describe(name, "Audio", description, value));
}

const cvar::FlagRegistrar registrars[] = {
    Audio("audio_output_device", "The device that the sound plays on; empty = the one that Windows uses",
          Flags().output_device),
    Audio("audio_channels",
          "auto = 5.1 where there are the speakers, else stereo; stereo; mono = the same on both sides",
          Flags().channels),
    Audio("audio_volume", "The game's volume in percent, 0 to 200", Flags().volume),
    Audio("audio_mute_unfocused", "Silence while another window is in front", Flags().mute_unfocused),
    Audio("audio_callback_min_interval_us", "Least time between two calls for sound, in microseconds; 0 = none",
          Flags().callback_min_interval_us),
    Audio("audio_maxqframes", "Blocks of 5.3 ms that are queued for the device, at least 4", Flags().maxqframes),
    Audio("audio_wasapi_exclusive", "Take the device for the game alone, with less delay", Flags().wasapi_exclusive),
    Audio("audio_wasapi_exclusive_buffer_ms", "Milliseconds kept in a device that is taken alone",
          Flags().wasapi_exclusive_buffer_ms),
    Audio("audio_wasapi_exclusive_queue", "Blocks that are queued for a device that is taken alone",
          Flags().wasapi_exclusive_queue),
    Audio("usb_microphone_1", "Recording device of the first microphone: its name, default, or empty for none",
          Flags().microphones[0].device),
    Audio("usb_microphone_1_channel", "The channel that it takes; 0 = all, mixed", Flags().microphones[0].channel),
    Audio("usb_microphone_1_gain", "Gain in dB, -40 to 20", Flags().microphones[0].gain),
    Audio("usb_microphone_2", "Recording device of the second microphone", Flags().microphones[1].device),
    Audio("usb_microphone_2_channel", "The channel that it takes; 0 = all, mixed", Flags().microphones[1].channel),
    Audio("usb_microphone_2_gain", "Gain in dB, -40 to 20", Flags().microphones[1].gain),
};

}  // namespace

AudioFlags& Flags() {
  // Made at the first call, so it exists for the registrars whatever the order of static
  // initialisation. It is never destroyed, so threads that still run at exit can read it.
  static AudioFlags& flags = *new AudioFlags;
  return flags;
}

}  // namespace rex::audio
