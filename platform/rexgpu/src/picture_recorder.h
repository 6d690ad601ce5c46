// Turns the draws, clears and resolves that the command processor executes into a picture.
#pragma once

#include <map>

#include "guest_texture.h"
#include "packet_executor.h"
#include "picture.h"
#include "vertex_program.h"

namespace rexgpu {

class PictureRecorder {
 public:
  explicit PictureRecorder(const uint8_t* memory) : memory_(memory), textures_(memory) {}

  void SetShader(ShaderStage stage, std::vector<uint32_t> microcode);  // in host byte order
  void Draw(const RegisterFile& registers);
  // The game asked for something that this plugin doesn't have.
  void NoteMissing(std::string_view what) { picture_.missing.insert(what); }
  // The picture that is complete with this front buffer.
  Picture Finish(std::span<const uint32_t, 6> front_buffer);

 private:
  PaintOperation Begin(PaintOperation::Kind kind, const RegisterFile& registers) const;
  void ReadState(const RegisterFile& registers, PaintOperation& operation) const;
  void ReadWindow(const RegisterFile& registers, PaintOperation& operation) const;
  void Copy(const RegisterFile& registers);
  bool AddTriangles(const RegisterFile& registers, PaintOperation& operation);
  void ChooseTexture(const RegisterFile& registers, PaintOperation& operation);
  std::vector<uint32_t> VertexNumbers(const RegisterFile& registers) const;

  const uint8_t* memory_;
  GuestTextures textures_;
  VertexProgram vertex_program_{{}};
  std::vector<uint32_t> pixel_textures_;
  bool plain_pixels_ = true;
  std::map<uint32_t, bool> resolved_;  // by address: with red and blue swapped
  float texture_width_ = 1;            // of the draw's texture, as a part of its memory's
  Picture picture_;
};

}  // namespace rexgpu
