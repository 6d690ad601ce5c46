// make_title FOLDER SHADERS...: writes the title's files into a game-data folder.
#include <fstream>
#include <iostream>
#include <iterator>

#include "platform/title/guest/memory_map.h"
#include "platform/title/guest/texts.h"
#include "platform/title/image/achievements.h"
#include "platform/title/image/textures.h"
#include "platform/title/resources.h"
#include "tools/archive/archive_writer.h"
#include "tools/microcode/assembler.h"

using namespace title;

namespace {

constexpr uint32_t kEntryPoint = 0x821D0B10;
// The game's archive holds all shaders but this one, which only the executable knows.
constexpr std::string_view kNotInArchive = "beam.pixel";

// The shader's container, or nothing when its text has an error.
std::vector<uint8_t> AssembleShader(const std::filesystem::path& file) {
  std::ifstream stream(file);
  const std::string text((std::istreambuf_iterator<char>(stream)), std::istreambuf_iterator<char>());
  // The extension alone decides: anything but .vertex is assembled as a pixel shader.
  const bool vertex = file.extension() == ".vertex";
  const microcode::Program program =
      microcode::Assemble(vertex ? microcode::ShaderType::kVertex : microcode::ShaderType::kPixel, text);
  if (!program.error.empty()) {
    std::cerr << file.string() << ": " << program.error << "\n";
    return {};
  }
  ShaderContainer container{};
  container.kind = vertex ? kVertexShaderContainer : kPixelShaderContainer;
  container.offset = sizeof container;
  // The length counts the microcode only, neither this header nor the padding at the end.
  container.length = static_cast<uint32_t>(4 * program.words.size());
  container.registers = program.register_count;
  // The container starts out zeroed and the copy leaves its last byte alone, so a name that is too
  // long is cut off but still ends in a zero.
  file.filename().string().copy(container.name, sizeof container.name - 1);
  std::vector<uint8_t> bytes(sizeof container + container.length);
  std::memcpy(bytes.data(), &container, sizeof container);
  for (size_t i = 0; i < program.words.size(); ++i) {
    // Big keeps the word in the guest's byte order, whatever order the host has.
    Big<uint32_t> word;
    word = program.words[i];
    std::memcpy(&bytes[sizeof container + 4 * i], &word, 4);
  }
  // Pads with zeros to 16 bytes, so that the next container starts on such a boundary when main
  // puts them end to end: 100 bytes become 112.
  bytes.resize((bytes.size() + 15) & ~size_t{15});
  return bytes;
}

rex::system::ImageSection Section(uint32_t address, std::vector<uint8_t> bytes) {
  // Taken before the move below, which leaves the vector without its bytes.
  const uint32_t size = static_cast<uint32_t>(bytes.size());
  return {address, size, std::move(bytes)};
}

// Lays the texts out from the first row's address. The resize fills the gap before each text with
// zeros: "joypad_guitar" and its ending zero take 14 bytes, and two more lead to "joypad" at
// 0x8214DEA0. The table must therefore rise in address and leave room for each text, or the resize
// would cut off the end of the one before.
rex::system::ImageSection TextSection() {
  std::vector<uint8_t> bytes;
  for (const GuestText& row : kTexts) {
    bytes.resize(row.address - kTexts[0].address);
    bytes.insert(bytes.end(), row.text.begin(), row.text.end());
    bytes.push_back(0);
  }
  return Section(kTexts[0].address, std::move(bytes));
}

}  // namespace

int main(int count, char** arguments) {
  // Wrong usage ends with 2, a failure later on with 1.
  if (count < 3) return std::cerr << "make_title FOLDER SHADERS...\n", 2;
  const std::filesystem::path folder = arguments[1];
  archive::File archived{".", "xbox_shaders", {}};
  std::vector<uint8_t> shaders;
  for (int i = 2; i < count; ++i) {
    const std::filesystem::path file = arguments[i];
    const std::vector<uint8_t> container = AssembleShader(file);
    // A good container has at least its header, so an empty one means an error that AssembleShader
    // has already printed.
    if (container.empty()) return 1;
    shaders.insert(shaders.end(), container.begin(), container.end());
    // The image gets each shader, the archive all but one, both in the order of the command line.
    if (file.filename() != kNotInArchive)
      archived.bytes.insert(archived.bytes.end(), container.begin(), container.end());
  }

  rex::system::TitleImage image;
  image.title_id = 0x5C2E7A19;
  image.entry_point = kEntryPoint;
  image.name = "Built-in title";
  image.icon = image::TitleIcon();
  image.achievements = image::Achievements();
  // The check below finds the shaders at index 1 and the textures at index 2, so this order
  // matters.
  image.sections = {TextSection(), Section(kShaders, std::move(shaders)), Section(kTextures, image::TextureSection())};
  // There is room for 0x40000 bytes of shaders and 0xC0000 of textures. The check comes before
  // anything is written, so a failure here leaves the folder as it was.
  if (image.sections[1].size > kShadersEnd - kShaders || image.sections[2].size > kTexturesEnd - kTextures) {
    return std::cerr << "make_title: the shaders or textures outgrow their place in the image\n", 1;
  }
  archive::Archive archive;
  archive.files = {archived};
  if (!archive::Write(archive, folder)) return std::cerr << "make_title: can't write the archive\n", 1;
  const std::vector<uint8_t> executable = rex::system::WriteTitleImage(image);
  std::ofstream file(folder / "default.xex", std::ios::binary);
  file.write(reinterpret_cast<const char*>(executable.data()), static_cast<std::streamsize>(executable.size()));
  return file.good() ? 0 : 1;
}
