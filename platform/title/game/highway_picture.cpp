/*
 * Draws the highway as flat, coloured quads that are gathered in one vertex buffer and sent to the
 * device in batches. DrawHighway sets the states and the camera, then lays down road, sustains,
 * strike line and gems in that order; depth is off, so what comes later covers what came before.
 * Along turns song times into distances, and Pieces fades whatever nears the track's far end.
 */
#include "platform/title/game/highway_picture.h"

#include <algorithm>
#include <cmath>

#include "platform/title/game/canvas.h"

namespace title {
namespace {

constexpr uint32_t kVertices = 0x82B40000, kMostVertices = 0x40000 / sizeof(MeshVertex), kQuads = 13;
constexpr float kLaneWidth = 3.4f, kHalfWidth = 2.5f * kLaneWidth, kDegree = 0.0174532925f;
constexpr float kRoadStart = -50, kNotesEnd = -14;  // before the strike line
constexpr Colour kLanes[] = {{0.2f, 0.9f, 0.3f}, {1, 0.25f, 0.25f}, {1, 0.9f, 0.2f}, {0.3f, 0.5f, 1}, {1, 0.6f, 0.15f}};

// Flat pieces on the highway's plane: across, and along it.
class Pieces {
 public:
  Pieces(Frame& frame, const GemTrackOwner& owner) : frame_(frame), owner_(owner) {}

  // What is waiting was meant for the old texture, so it has to be drawn before the new one is
  // set.
  void Use(TextureId texture) {
    Flush();
    SetTexture(frame_, 0, texture);
  }
  void Add(float left, float near_edge, float right, float far_edge, Colour colour, float v = 0, float v_end = 1) {
    if (count_ + 4 > kMostVertices) Flush();
    MeshVertex* vertex = &At<MeshVertex>(frame_.base, kVertices) + count_;
    // Bit 0 picks the right side and bit 1 the far edge. The order 0, 1, 3, 2 walks around the
    // outline; 0, 1, 2, 3 would make the quad cross itself.
    for (const int corner : {0, 1, 3, 2}) {
      const float along = corner & 2 ? far_edge : near_edge;
      Colour faded = colour;
      // With a fade from 90 over 30 units, alpha is full up to 90, half at 105 and 0 from 120 on.
      // The lower bound of 1 keeps a fade length of 0 from dividing by zero.
      faded.alpha *= std::clamp(
          (owner_.fade_start + owner_.fade_length - along) / std::max<float>(owner_.fade_length, 1), 0.0f, 1.0f);
      vertex->x = corner & 1 ? right : left;
      vertex->y = 0;
      vertex->z = along;
      vertex->u = corner & 1 ? 1.0f : 0.0f;
      vertex->v = corner & 2 ? v_end : v;
      vertex->colour = faded.Packed();
      ++vertex;
    }
    count_ += 4;
  }
  void Flush() {
    if (count_) frame_.Call(d3d::DrawVerticesUP, kDevice, kQuads, count_, kVertices, sizeof(MeshVertex));
    count_ = 0;
  }

 private:
  Frame& frame_;
  const GemTrackOwner& owner_;
  uint32_t count_ = 0;
};

// How far from the strike line a time of the song is. Before the song begins the track rolls at a speed of its own.
float Along(const Song& song, float time) {
  // Times are in milliseconds. Notes keep their spacing by note_speed while the road moves by
  // track.speed: at -1000 ms, with speeds of 88.9 and 60, a note at 0 lies 60 units away. At song
  // time 0 the second product is 0, so a change of track.speed at that moment moves nothing.
  return (time * song.highway.note_speed - song.time * song.highway.track.speed) / 1000;
}

Matrix Camera(Frame& frame, Highway& highway) {
  const GemTrackOwner& owner = highway.owner;
  // A pitch of -44 gives a = -4 degrees, by which the camera's position is turned around the
  // origin, and a view 10 degrees below the horizontal.
  const float a = (owner.pitch + 40) * kDegree, down = a - 6 * kDegree;
  const float along = owner.y * std::cos(a) - owner.z * std::sin(a),
              height = owner.y * std::sin(a) + owner.z * std::cos(a);
  return Projection(frame, highway.view, owner.fov, 1, 1000) *
         LookFrom({0, height, along}, {0, std::sin(down), std::cos(down)}, {0, 1, 0});
}

void DrawRoad(Pieces& pieces, const Song& song, float end) {
  pieces.Use(TextureId::kWhite);
  // Alpha is worked out only at corners, so a single long quad would fade over its whole length.
  // Strips keep the fade near the far end.
  constexpr int kStrips = 12;
  for (int i = 0; i < kStrips; ++i) {
    const float from = kRoadStart + (end - kRoadStart) * static_cast<float>(i) / kStrips,
                to = from + (end - kRoadStart) / kStrips;
    pieces.Add(-kHalfWidth, from, kHalfWidth, to, {0.05f, 0.05f, 0.09f, 0.82f});
    for (int edge = 0; edge <= 5; ++edge) {
      // The outer edges, 0 and 5, are the thicker ones.
      const float x = -kHalfWidth + kLaneWidth * static_cast<float>(edge), width = edge % 5 ? 0.05f : 0.18f;
      pieces.Add(x - width, from, x + width, to, {0.7f, 0.7f, 0.85f, 0.7f});
    }
  }
  constexpr float kBeat = 500;  // a line for each
  // Starts at the next whole beat, so 1200 ms gives 1500, and never before time 0. The loop ends
  // because Along grows with time, which needs a note_speed above 0.
  for (float time = std::max(0.0f, std::ceil(song.time / kBeat) * kBeat); Along(song, time) < end; time += kBeat) {
    const float along = Along(song, time);
    pieces.Add(-kHalfWidth, along - 0.12f, kHalfWidth, along + 0.12f, {0.6f, 0.6f, 0.75f, 0.5f});
  }
}

void DrawNotes(Pieces& pieces, const Song& song, float end, bool sustains) {
  const uint32_t count = song.guitar_track.count();
  for (uint32_t i = count; i-- > 0;) {  // far ones first
    const Note& note = song.guitar_notes[i];
    const bool held = song.guitar.sustained_note == static_cast<int32_t>(i);
    const float along = Along(song, note.time), tail = Along(song, note.time + note.length);
    // A hit note disappears unless it is being held, as its sustain must still be drawn.
    if (along > end || tail < kNotesEnd || (note.state == static_cast<uint32_t>(NoteState::kHit) && !held)) continue;
    for (uint32_t fret = 0; fret < std::size(kLanes); ++fret) {
      // Each set bit is a lane: frets of 5 gives pieces in lanes 0 and 2, at x = -6.8 and 0.
      if (!(note.frets >> fret & 1)) continue;
      const float x = kLaneWidth * (static_cast<float>(fret) - 2);
      const bool missed = note.state == static_cast<uint32_t>(NoteState::kMissed);
      Colour colour = missed ? Colour{0.35f, 0.35f, 0.4f} : kLanes[fret];
      if (sustains && note.length > 0) {
        // A held sustain starts at the strike line, so it shortens as its tail comes nearer.
        pieces.Add(x - 0.35f, held ? 0 : std::max(along, kNotesEnd), x + 0.35f, std::min(tail, end), colour);
      } else if (!sustains && !held) {
        const bool hammered = note.flags & 0x80;  // smaller and lighter
        const float size = hammered ? 1.0f : 1.5f;
        if (hammered && !missed) colour = {0.5f + colour.red / 2, 0.5f + colour.green / 2, 0.5f + colour.blue / 2};
        pieces.Add(x - size, along - size, x + size, along + size, colour);
      }
    }
  }
}

void DrawStrikeLine(Pieces& pieces, const Song& song) {
  for (uint32_t fret = 0; fret < std::size(kLanes); ++fret) {
    const float x = kLaneWidth * (static_cast<float>(fret) - 2);
    const bool held = song.guitar.held_frets >> fret & 1;
    const Colour& lane = kLanes[fret];
    const float light = held ? 1 : 0.45f;
    pieces.Add(x - 1.6f, -1.6f, x + 1.6f, 1.6f,
               {lane.red * light, lane.green * light, lane.blue * light, held ? 1.0f : 0.8f});
  }
}

}  // namespace

void DrawHighway(Frame& frame, Song& song) {
  const GemTrackOwner& owner = song.highway.owner;
  SetShaders(frame, ShaderId::kMeshVertex, ShaderId::kMeshPixel);
  SetStates(frame, Blend::kAlpha, Depth::kOff);
  SetMatrix(frame, Camera(frame, song.highway));
  SetVertexConstant(frame, 4, {{1, 1, 1, 1}});
  const float end = song.highway.track.length;
  Pieces pieces(frame, owner);
  DrawRoad(pieces, song, end);
  DrawNotes(pieces, song, end, true);
  pieces.Use(TextureId::kGem);
  DrawStrikeLine(pieces, song);
  DrawNotes(pieces, song, end, false);
  // Pieces has no destructor that flushes, so the last batch would be lost without this.
  pieces.Flush();
}

}  // namespace title
