// Where the title keeps its things inside the image's memory.
#pragma once

#include <cstdint>

namespace title {

// Constants, written by the image tool.
constexpr uint32_t kFrozenClockDelta = 0x8200107C;  // f32: the time step of a clock that stands still
constexpr uint32_t kShaders = 0x82040000;           // the shader archive, as the game's archives hold it
constexpr uint32_t kShadersEnd = 0x82080000;
constexpr uint32_t kTextures = 0x82080000;  // {u32 count}, TextureRecord..., and their data
constexpr uint32_t kTexturesEnd = 0x82140000;

// Class words: what the first word of an object says it is.
constexpr uint32_t kNoteMatcherClass = 0x8214E6AC;
constexpr uint32_t kFretPlayerClass = 0x8214F57C;
constexpr uint32_t kTrackConfigurationClass = 0x8203591C;

// Variables.
constexpr uint32_t kUserInterface = 0x829FA1CC;     // -> UserInterface
constexpr uint32_t kDepthOfFieldBlur = 0x829FFACC;  // f32
constexpr uint32_t kPlayerList = 0x82A42284;        // -> PlayerList
constexpr uint32_t kGameClock = 0x82A47B60;         // GameClock
constexpr uint32_t kCurrentLook = 0x82ACC198;       // -> Look

// The title's objects, each kind at a place of its own.
constexpr uint32_t kObjects = 0x82A50000;
constexpr uint32_t kDevice = 0x82A50000;           // direct3d/device.h
constexpr uint32_t kGraphics = 0x82A58000;         // game/graphics.h: shaders, textures, targets
constexpr uint32_t kGame = 0x82A60000;             // game/game.h
constexpr uint32_t kMixer = 0x82A70000;            // game/sound.h
constexpr uint32_t kVoice = 0x82A80000;            // game/vocals.h
constexpr uint32_t kStage = 0x82A90000;            // game/stage.h
constexpr uint32_t kTracks = 0x82AA0000;           // game/song.h: the notes
constexpr uint32_t kGalleryObjects = 0x82AB0000;   // game/gallery/objects.h
constexpr uint32_t kCountersAddress = 0x82AD0000;  // counters.h

}  // namespace title
