/*
 * Create yields no audio system, and SetWindowInBackground does nothing.
 */
#include "rex/audio/audio_system.h"
namespace rex::audio {
std::unique_ptr<AudioSystem> sdl::SDLAudioSystem::Create(runtime::FunctionDispatcher*) { return nullptr; }
void SetWindowInBackground(bool) {}
}  // namespace rex::audio
