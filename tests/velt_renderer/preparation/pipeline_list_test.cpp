// From the storages of earlier runs to a list, and back with the player's own copy of the game.
#include "velt_renderer/preparation/pipeline_list.h"

#include <gtest/gtest.h>

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>

#include "tests/support/temporary_folder.h"
#include "tools/microcode/assembler.h"
#include "velt_renderer/pipelines/pipeline_storage.h"

namespace velt_renderer {
namespace {

namespace fs = std::filesystem;
using Words = std::vector<uint32_t>;

// Swaps the bytes of each word, so that in memory they lie as in the game's files; hashing,
// storing and ContainerOf then use those bytes as they are. A text that does not assemble fails
// the test with the text as its message, but the words are still returned.
Words Assembled(microcode::ShaderType type, const std::string& text) {
  microcode::Program program = microcode::Assemble(type, text);
  EXPECT_EQ(program.error, "") << text;
  for (uint32_t& word : program.words) word = __builtin_bswap32(word);
  return program.words;
}

Words VertexShader(const std::string& fetch, const std::string& output) {
  return Assembled(microcode::ShaderType::kVertex,
                   "exec\n" + fetch + "\nalloc interpolators\nexece\n" + output + "\nadd r2, r1, r1");
}

// The header is three big-endian words, 12 bytes, with the microcode right behind it; that is
// swapped already and copied raw. Kind 0 sets the lowest bit of the first word, giving 0x102A1101.
// The length is passed apart from the words so that a header can claim more than follows.
std::string ContainerOf(uint8_t kind, const Words& ucode, uint32_t length) {
  const uint32_t head[3] = {0x102A1100u | (kind == 0), 12, length};
  std::string bytes;
  for (const uint32_t word : head) AppendValue(bytes, __builtin_bswap32(word));
  return bytes.append(reinterpret_cast<const char*>(ucode.data()), ucode.size() * 4);
}

// The game's copy holds just program and pixel. The other vertex shaders each depart from program
// in one instruction, which shows what a list can carry as a patch and what makes it leave a
// shader out.
class PipelineListTest : public testing::Test {
 protected:
  PipelineListTest() {
    const auto size = [](const Words& words) { return static_cast<uint32_t>(words.size() * 4); };
    // At odd places; the last one runs past the end.
    const std::string files = "x" + ContainerOf(0, program, size(program)) + "yz" + ContainerOf(1, pixel, size(pixel)) +
                              ContainerOf(1, program, size(program) + 4);
    // The leading "x" puts the first header at offset 1, so headers must be found at unaligned
    // places. The last one claims 4 bytes more than the buffer has left and is not counted, which
    // leaves 2.
    EXPECT_EQ(game.AddPrograms(reinterpret_cast<const uint8_t*>(files.data()), files.size()), 2u);
  }

  // Returns the hash because a pipeline names its shader by it, together with the 7 of the
  // translation.
  uint64_t Store(PipelineStorage& storage, uint8_t kind, const Words& ucode) {
    const uint64_t hash = XXH3_64bits(ucode.data(), ucode.size() * 4);
    storage.AppendShader(kind, hash, ucode.data(), static_cast<uint32_t>(ucode.size()));
    storage.AppendTranslation(kind, hash, 7);
    return hash;
  }

  const Words program =
      VertexShader("vfetch_full r1.xyz1, r0.x, vf0, DataFormat=FMT_32_32_32_FLOAT, Stride=3", "max o0, r1, r1");
  // Departs from program in the description of the vertex data: vf2 for vf0, two floats for three,
  // a stride of 9 for 3.
  const Words other_layout =
      VertexShader("vfetch_full r1.xyz1, r0.x, vf2, DataFormat=FMT_32_32_FLOAT, Stride=9", "max o0, r1, r1");
  // Fetches as program does, but writes o3.xy in place of o0.
  const Words other_export =
      VertexShader("vfetch_full r1.xyz1, r0.x, vf0, DataFormat=FMT_32_32_32_FLOAT, Stride=3", "max o3.xy, r1, r1");
  // Takes the index from r3 in place of r0. The list leaves this shader out, and with it the
  // pipeline that uses it.
  const Words other_source =
      VertexShader("vfetch_full r1.xyz1, r3.x, vf0, DataFormat=FMT_32_32_32_FLOAT, Stride=3", "max o0, r1, r1");
  const Words pixel = Assembled(microcode::ShaderType::kPixel, "exece\nmax oC0, r0, r0");

  const TemporaryFolder folder;
  // Members are made in the order of declaration, so folder has to stand before the paths built
  // from it.
  const fs::path storage_path = folder.path() / "made.pipelines", list_path = folder.path() / "5C2E7A19.pipelines.list";
  GameShaders game;
};

TEST_F(PipelineListTest, GivesTheSameRecordsBack) {
  StoredRecords original;
  {
    PipelineStorage storage;
    ASSERT_TRUE(storage.Open(storage_path, original));
    for (const Words* ucode : {&program, &other_layout, &other_export}) {
      storage.AppendPipeline({Store(storage, 0, *ucode), 7, Store(storage, 1, pixel), 7, {}});
    }
    // Appended last, so that the pipelines that are kept are the first three of the original. The
    // zeros stand where a pixel shader's hash and translation would.
    storage.AppendPipeline({Store(storage, 0, other_source), 7, 0, 0, {}});
    storage.Flush();
  }
  ASSERT_TRUE(ReadPipelineStorage(storage_path, original));

  PipelineList made;
  PipelineListStats stats;
  // The same storage given twice must not double the counts below.
  const fs::path twice[] = {storage_path, storage_path};
  ASSERT_TRUE(MakePipelineList(game, 0x5C2E7A19, twice, made, stats));
  // Five different shaders went in: one pixel and three vertex shaders are kept, and other_source
  // is the one left out.
  EXPECT_EQ(std::tuple(stats.shaders, stats.pixel_shaders, stats.vertex_shaders, stats.linked_vertex_shaders),
            std::tuple(5u, 1u, 3u, 1u));
  EXPECT_EQ(std::tuple(stats.shaders_left_out, stats.patched_beyond), std::tuple(1u, 1u));
  EXPECT_EQ(std::tuple(stats.pipelines, stats.pipelines_left_out), std::tuple(3u, 1u));
  ASSERT_TRUE(made.Write(list_path));

  PipelineList list;
  const char* status = "";
  ASSERT_TRUE(ReadPipelineList(list, list_path, status)) << status;
  EXPECT_EQ(list.title_id, 0x5C2E7A19u);
  RebuildStats rebuilt;
  const StoredRecords records = RebuildFromPipelineList(list, game, rebuilt);
  EXPECT_EQ(std::tuple(rebuilt.shaders, rebuilt.not_found, rebuilt.other_hash), std::tuple(4u, 0u, 0u));
  // The order of the shaders is left open, so each is looked up among the originals, down to its
  // microcode.
  for (const StoredShader& shader : records.shaders) {
    const auto same = [&](const StoredShader& stored) {
      return stored.kind == shader.kind && stored.hash == shader.hash && stored.ucode == shader.ucode;
    };
    EXPECT_TRUE(std::ranges::any_of(original.shaders, same));
  }
  ASSERT_EQ(records.pipelines.size(), 3u);
  EXPECT_EQ(std::memcmp(records.pipelines.data(), original.pipelines.data(), 3 * sizeof(StoredPipeline)), 0);
}

TEST_F(PipelineListTest, ReadsOlderAndShortenedLists) {
  // The last four bytes are 0x5C2E7A19, lowest byte first. Lengths are given to the strings
  // because a zero byte would otherwise end them.
  const std::string head("VRPL\1\0\0\0\2\0\0\0\x60\0\0\0\x19\x7A\x2E\x5C", 20);
  std::string bytes = head + std::string(12, '\0');
  bytes += std::string("S\0\x0C\0\0\0", 6) + std::string(16, '\1') + std::string("\1\0", 2);
  bytes += std::string("\2\0\1\0", 4) + std::string("\5\0\0\0", 4);  // the fetch constant of instruction 2 becomes 5
  // Copied before the cut record is added, so that each refused list below has one thing wrong
  // with it.
  const std::string whole = bytes;
  // A record that breaks off at the end of the file is dropped and what came before it is kept,
  // while the stray "X" below has the whole list refused.
  bytes += "T\1cut short";
  WriteBytes(list_path, bytes);
  PipelineList list;
  const char* status = "";
  ASSERT_TRUE(ReadPipelineList(list, list_path, status)) << status;
  ASSERT_EQ(list.shaders.size(), 1u);
  EXPECT_EQ(list.shaders[0].patches[0].values, Words{5});
  EXPECT_EQ(list.shaders[0].patches[0].kind, ShaderPatch::kVertexFetch);

  const std::pair<std::string, const char*> refused[] = {
      {"VRPS" + whole.substr(4), "not a pipeline list"},
      {"VRPL\3" + whole.substr(5), "made for another VeltRenderer version"},
      {whole + "X", "damaged"},
  };
  for (const auto& [contents, reason] : refused) {
    WriteBytes(list_path, contents);
    PipelineList none;
    EXPECT_FALSE(ReadPipelineList(none, list_path, status));
    EXPECT_STREQ(status, reason);
  }
}

}  // namespace
}  // namespace velt_renderer
