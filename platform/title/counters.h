// What the title counts about itself, in guest memory: a panel shows it (Back switches it on and off), and whoever
// watches a run reads it there. All values are big-endian.
#pragma once

#include <cstddef>

#include "platform/title/guest/big_endian.h"

namespace title {

enum class ScreenId : uint32_t {
  kLogos = 0,
  kIntro = 1,
  kTitle = 2,
  kSong = 3,
  kPause = 4,
  kResults = 5,
  kGallery = 6
};

struct Counters {  // at guest address 0x82AD0000
  U32 frames;      // presented
  U32 screen;      // ScreenId
  F32 song_time;   // in milliseconds
  U32 song_frames;

  // The guitar player's notes.
  U32 notes_hit, notes_missed;
  U32 strums_taken, strums_dropped;  // dropped: too soon after the last one
  U32 overstrums;
  U32 hammer_ons, hammer_ons_refused, hammer_ons_locked;
  U32 strums_waiting;  // had the wrong frets at first
  U32 sustains_held, sustains_dropped;
  U32 score, streak, longest_streak;

  // What the players do by themselves: guitar, bass, vocals.
  U32 plays_by_itself[3];
  U32 bass_notes_hit;

  // Controllers.
  U32 controller_symbol;  // address of the first player's type of controller, as a text
  F32 whammy;

  // Start-up.
  U32 logo_frames;
  U32 cinematics_started, cinematic_frames;

  // The highway.
  F32 highway_speed;     // units a second at which notes come
  F32 highway_distance;  // where notes appear
  F32 camera_y, camera_z, camera_fov;

  // Views and effects.
  F32 view_width_factor;  // below 1: the cameras see more at the sides
  U32 stage_pictures;     // how often the stage was drawn anew
  F32 bloom, grain, trails, saturation_loss;
  F32 blur_near, blur_far;  // of the depth of field; 0 when it is off

  // Motion. At every presentation rate these move on 60 steps a second.
  U32 spark_steps, spark_pictures;
  F32 spark_x;        // the first spark as the game holds it
  F32 drawn_spark_x;  // as it was drawn
  U32 clap_steps;
  F32 follower_x;

  // The GPU.
  U32 gpu_polls;
  U32 samples_seen;  // of the emblem, by its occlusion query

  // Sound.
  U32 mixing_passes;
  U32 barrier_waits;

  // Vocals.
  U32 voice_energy;       // of the last block that the pitch detector saw
  U32 voice_high_energy;  // of what lies above the voice
  U32 voice_points;
  U32 voice_muted;
  F32 voice_level, voice_decay, voice_meter;

  U32 achievements;  // bit n: number n + 1
  U32 best_score;    // from the saved game
  U32 packages;      // of downloadable content
};

constexpr uint32_t kCounters = 0x82AD0000;

inline Counters& CountersOf(uint8_t* base) { return At<Counters>(base, kCounters); }

}  // namespace title
