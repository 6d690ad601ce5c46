// The text that a new quor.toml gets. Keys, values and their order are what the launcher and existing files rely on.
#pragma once

namespace quor {

// Serves both as the text of a new file and as the defaults that EnsureRuntimeConfig loads.
// MissingSettings needs each line to be a comment starting with # or a key followed by a space,
// and the last line to end with a line break. Comments go with the next setting alone: a file that
// lacks only audio_wasapi_exclusive_queue gets it without the text above the pair. A changed value
// does not reach a file that already has the key. Quotes and backslashes need no escaping in the
// raw string.
inline constexpr char kDefaultConfigText[] =
    R"toml(# Quorvane.exe runtime configuration, loaded at startup. The game recreates this file with these
# defaults if it is missing, and adds the settings an existing file lacks. Velloran Corvenna Launcher saves its choices to
# quor_options.toml, which is loaded after this file; command line options (--name=value) win over both.
log_level = "info"
# Do not wait at the end of a frame for new Direct3D 12 pipelines: an object that is new may
# appear a few frames late, where the game would have stuttered instead. false = wait for them.
gpu_async_pipelines_no_frame_wait = true
# Translate the control flow of shaders with if blocks in place of one large switch. With the
# switch, the runtime's default (true), pixel shaders ran again and again under GPU load in the
# maker's DRENNICKRecomp, and whole surfaces of a scene turned into flat, saturated colours.
dxbc_switch = false
# The game clears through surfaces whose MSAA mode or pitch is not the scene's. The runtime
# then copies the render target into that alias and back again, in every frame, at a price that
# shows on slower graphics cards. Running the vertex shader of unclipped draws on the CPU tells
# how much EDRAM they really use, so that less is copied (the runtime's default is false) ...
execute_unclipped_draw_vs_on_cpu = true
# ... and the copy into a render target is skipped when the draw replaces every sample of it.
render_target_skip_transfers_on_overwrite = true
# Writing constant draws that cover everything straight into the render targets that hold the
# memory stays off here: it took all geometry out of a cinematic in the maker's SkarrowRecomp.
render_target_draw_clears = false
# Keep the GPU's copies of memory that the CPU has uploaded valid from frame to frame. With the
# runtime's default (true), every page that the CPU uploaded is uploaded once more in the next
# frame, whether the game has changed it or not, and most of that work is done for nothing.
clear_memory_page_state = false
# Anisotropic filtering of mipmapped textures: 5 = 16x, 4 = 8x, 3 = 4x (the runtime's default),
# 2 = 2x, 0 = off, -1 = only what the game itself asks for. The row "Anisotropic filtering" on
# the launcher's Graphics page sets it too, and the choice made there wins over this one.
anisotropic_override = 5
# Start the game's audio callback no sooner than 3 ms after its previous call started. The
# console calls it every 5.3 ms; here the calls would come in bursts of two, as the sound
# device frees its frames. The game's secure song audio (that of the version 16 songs, and the
# menu music) is mixed by a thread of its own that looks at a ring of two blocks of 256 samples
# every millisecond: with the bursts it missed most of the blocks, and songs and their notes
# played at 15 % of their speed. 0 = no spacing between the calls, the runtime's default.
audio_callback_min_interval_us = 3000
# Audio frames queued for the sound device, 5.3 ms each. 4 is the least that the runtime allows
# for the shared output, and gives 21 ms less latency than its default of 8 (as measured in
# Corvenna 2, from the game's frame to the system mix: 90.9 ms before, 70.0 ms after).
audio_maxqframes = 4
# With "Low latency audio" in the launcher (audio_wasapi_exclusive, off by default) the output
# device is opened in exclusive mode: 10 ms in the device's buffer and 2 game frames queued,
# about 21 ms from the game's frame to the driver. Without it these two keys do nothing.
audio_wasapi_exclusive_buffer_ms = 10
audio_wasapi_exclusive_queue = 2
# Copy the result of each render to texture back into guest memory as soon as it is done. The
# same engine reads the faces of its characters and the finishes of their instruments back on
# the CPU in Corvenna 2, and without this copy it showed some other data in their place. It
# costs a little GPU time in every frame in which the game composes such a texture, and nothing
# in all the others. "full" = copy every one of them, "none" = off, the runtime's default.
readback_resolve = "full"
# The renderer's ambient occlusion (a row on the launcher's Graphics page, off by default) is
# computed at half the width and height of the 3D view and enlarged along its depth (the
# renderer's decision D184). "full" = at the resolution of the view, which is finer and slower.
velt_renderer_ao_resolution = "half"
# The ambient occlusion's denoise (D187): without DLSS or FSR 3.1 to smooth the picture over
# time, four passes that keep the edges sharp in place of two, each of them blurring more than
# before: a pixel's own weight is 0.5. Above 60 frames per second the game also makes the
# noise change with every frame, because at such high rates the eye blends the grain away.
velt_renderer_ao_denoise = 4
velt_renderer_ao_denoise_blur = 0.5
# The ambient occlusion's strength: an exponent on its multiplier. 1 = as computed, above 1 = darker.
velt_renderer_ao_strength = 1.5
# Report a controller, and the one that the keyboard plays, as a guitar (6): the game gives a
# plain gamepad the vocals and nothing else. Real guitars and real drum kits always stay what
# they are, and the row "Instrument" in the launcher lets each controller sing or drum instead
# (gamepad_device_subtypes). 8 = a drum kit, 0 = a plain gamepad, the runtime's default.
gamepad_subtype = 6
# A console guitar reads its whammy bar half pressed until it first moves: at rest until then.
guitar_whammy_rest = true
# A controller or the keyboard that plays guitar: the whammy bar is at rest while the right stick is
# centred (or the keys of the stick are up), and pressed as far as the stick is away from its centre,
# in whichever direction it is pushed. It never rests half pressed, as a console guitar's does.
gamepad_whammy_rest = true
# A controller that plays guitar plays a song as in Zarnith III ("Play style" in the launcher):
# the frets are LT, LB, RB, RT and A (green, red, yellow, blue and orange), where pressing a
# fret strums and letting go of it never does; Orvaline is on the D-pad or Back, and the whammy
# bar on either stick. The menus keep the guitar's own buttons. "guitar" = the layout of a
# console guitar: frets on A, B, Y, X and LB, strumming on the D-pad, whammy on the right stick.
gamepad_guitar_layout = "zn3"
# The same for the keyboard: in a song, pressing a fret key strums and the arrow keys do
# nothing, Orvaline is on the keys of Back, the whammy bar on the right stick's key, and the
# menus keep all of their keys. "guitar" = the up and down arrows strum, as on a console guitar.
keyboard_guitar_layout = "zn3"
# Start on a second controller makes the game ask that controller to sign in, though only the
# first one has a profile. The sign-in screen then closes at once, as if the player had cancelled
# it, and the game goes on with the first player's profile. false = the player is asked.
signin_ui_cancel = true
# The other controllers are guests of the first one's profile, as on the console ("Name (1)"):
# signed in as soon as they are connected, but without saves, settings or achievements of their own.
signin_guests = true
# The keyboard as a guitar (with mnk_mode on; the Keyboard page of the launcher changes these
# keys; commas stand between several keys of one control): frets on D, F, J, K and L (A, B, Y, X
# and LB), strumming on the up and down arrows (the D-pad), Orvaline on Space or Backspace (Back),
# Start on Enter or X, and the whammy bar on the right arrow (the right stick). The other keys of
# both sticks are off, so that the sticks do not move together with the frets; "" = no key.
keybind_a = "D"
keybind_b = "F"
keybind_y = "J"
keybind_x = "K"
keybind_left_shoulder = "L"
keybind_dpad_up = "Up"
keybind_dpad_down = "Down"
keybind_back = "Space,Backspace"
keybind_start = "Return,X"
keybind_rstick_right = "Right"
keybind_rstick_up = ""
keybind_rstick_down = ""
keybind_rstick_left = ""
keybind_rstick_press = ""
keybind_lstick_up = ""
keybind_lstick_down = ""
keybind_lstick_left = ""
keybind_lstick_right = ""
keybind_lstick_press = ""
# The keyboard's frets strum as they are pressed when mnk_tap_target is "dpad_down" (the
# launcher's switch for the play style "guitar"). Frets pressed within mnk_tap_window_ms of
# each other are one chord and one strum. Only while a song runs; "" = off: the arrows strum.
mnk_tap_sources = "a,b,y,x,lb"
mnk_tap_target = ""
# The same for a controller that plays guitar, with gamepad_tap_target set to "dpad_down" (the
# switch on the controller's own page of the launcher, for the same play style, "guitar").
gamepad_tap_sources = "a,b,y,x,lb"
gamepad_tap_target = ""
# The runtime's developer keys (F3 its debug overlay, F4 its settings window, the backtick key
# its console) do nothing, so that the keyboard can play with these keys. true = they work.
debug_hotkeys = false
)toml";

}  // namespace quor
