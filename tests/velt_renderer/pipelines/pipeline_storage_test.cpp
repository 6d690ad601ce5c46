/*
 * Checks the file that keeps shaders, translations and pipelines between runs, down to its bytes.
 * The fixture writes one record of each kind, and the tests then reopen, cut, damage or lock that
 * file and look at what is read and what is left on disk. Open may repair or restart the file,
 * while ReadPipelineStorage leaves it as it is. The last test checks which keys and modifications
 * from a file are accepted at all.
 */
#include "velt_renderer/pipelines/pipeline_storage.h"

#include <gtest/gtest.h>

#define XXH_INLINE_ALL
#include <xxhash.h>

#include "files/file_handle.h"
#include "tests/support/temporary_folder.h"

namespace velt_renderer {
namespace {

namespace fs = std::filesystem;

// The least that IsPossible accepts. A key of zeros is refused, so the tests start from this one
// and change a single thing.
PipelineKey Key() {
  PipelineKey key{};
  key.rtv_formats[0] = Diligent::TEX_FORMAT_RGBA8_UNORM;
  key.dsv_format = Diligent::TEX_FORMAT_D24_UNORM_S8_UINT;
  key.render_target_count = key.sample_count = 1;
  key.topology = Diligent::PRIMITIVE_TOPOLOGY_TRIANGLE_LIST;
  key.cull_mode = Diligent::CULL_MODE_NONE;
  key.depth_func = Diligent::COMPARISON_FUNC_ALWAYS;
  key.blend[0].write_mask = 15;
  return key;
}

// Each test starts with a file that holds one shader, one translation and one pipeline, and with
// no storage open on it, since the constructor's own is gone by then. The members are in order of
// need: hash is made from ucode, and path from folder.
class PipelineStorageTest : public testing::Test {
 protected:
  PipelineStorageTest() {
    StoredRecords none;
    PipelineStorage storage;
    EXPECT_TRUE(storage.Open(path, none));
    Append(storage);
    Append(storage);  // again: stored once
    storage.Flush();
  }
  void Append(PipelineStorage& storage) {
    storage.AppendShader(1, hash, ucode, 3);
    storage.AppendTranslation(1, hash, 42);
    StoredPipeline pipeline{7, 8, 0, 0, Key()};
    // An address means nothing in another run. It is set here so that the test of the bytes can
    // show that zeros are stored in its place.
    pipeline.key.vertex_shader = reinterpret_cast<Diligent::IShader*>(uintptr_t(&pipeline));
    storage.AppendPipeline(pipeline);
  }

  const uint32_t ucode[3] = {0x04030201, 2, 3};
  const uint64_t hash = XXH3_64bits(ucode, sizeof ucode);
  const std::string hash_bytes{reinterpret_cast<const char*>(&hash), sizeof hash};
  const TemporaryFolder folder;
  const fs::path path = folder.path() / "cache" / "5C2E7A19.pipelines";
};

TEST_F(PipelineStorageTest, KeepsEachRecordOnceInItsForm) {
  const std::string bytes = ReadBytes(path);
  // A header of 16 bytes; a shader of 14 and its three words; a translation of 18; a pipeline of
  // 129, which is its letter, four numbers of 8 bytes and a key of 96, the 0x60 in the header. The
  // records therefore start at 16, 42 and 60.
  ASSERT_EQ(bytes.size(), 16u + (14 + 12) + 18 + 129);
  EXPECT_EQ(bytes.substr(0, 16), std::string("VRPS\2\0\0\0\x60\0\0\0\0\0\0\0", 16));
  EXPECT_EQ(bytes.substr(16, 18), std::string("S\1\3\0\0\0", 6) + hash_bytes + "\1\2\3\4");
  EXPECT_EQ(bytes.substr(42, 18), "T\1" + hash_bytes + std::string("\x2A\0\0\0\0\0\0\0", 8));
  // The last 16 of the 39 zeros are the key's two shader addresses, although Append set one of
  // them.
  EXPECT_EQ(bytes.substr(60, 49), "P\7" + std::string(7, '\0') + "\x8" + std::string(39, '\0'));

  StoredRecords records;
  PipelineStorage again;
  ASSERT_TRUE(again.Open(path, records));
  ASSERT_EQ(records.shaders.size(), 1u);
  EXPECT_EQ(records.shaders[0].ucode, std::vector<uint32_t>(ucode, ucode + 3));
  EXPECT_EQ(records.translations[0].modification, 42u);
  EXPECT_EQ(records.pipelines[0].vertex_modification, 8u);
  // What was read from the file counts as stored already, so the same records add nothing.
  Append(again);
  again.Flush();
  EXPECT_EQ(ReadBytes(path), bytes);
}

TEST_F(PipelineStorageTest, LosesOnlyWhatIsCutShort) {
  const std::string bytes = ReadBytes(path);
  // The pipeline comes last and has 129 bytes: it loses its final byte, or everything but its
  // letter. Either way Open cuts the file back to the 60 bytes before it.
  for (const size_t cut : {size_t(1), size_t(128)}) {
    WriteBytes(path, bytes.substr(0, bytes.size() - cut));
    StoredRecords records;
    EXPECT_TRUE(PipelineStorage().Open(path, records));
    EXPECT_EQ(records.translations.size(), 1u);
    EXPECT_TRUE(records.pipelines.empty());
    EXPECT_EQ(ReadBytes(path), bytes.substr(0, 60));
  }
  WriteBytes(path, bytes + "Q");
  StoredRecords records;
  EXPECT_TRUE(ReadPipelineStorage(path, records));
  EXPECT_EQ(records.pipelines.size(), 1u);
  EXPECT_EQ(ReadBytes(path), bytes + "Q");  // reading changes nothing

  std::string other = bytes;
  other[4] = 1;  // another version
  WriteBytes(path, other);
  EXPECT_FALSE(ReadPipelineStorage(path, records));
  // Open does not fail on another version but starts the file anew, with nothing but a header.
  EXPECT_TRUE(PipelineStorage().Open(path, records));
  EXPECT_EQ(ReadBytes(path).size(), 16u);
}

TEST_F(PipelineStorageTest, LeavesAFileAloneThatSomebodyKeeps) {
  const std::string bytes = ReadBytes(path);
  {
    // Sharing is 0, so nobody else can open the file while this handle lives. The block ends
    // before the bytes are compared, because ReadBytes needs the file too.
    const files::FileHandle kept(path, GENERIC_READ, 0, OPEN_EXISTING);
    ASSERT_TRUE(kept);
    StoredRecords records;
    PipelineStorage storage;
    EXPECT_FALSE(storage.Open(path, records));
    // After a failed Open, appending and flushing must do no harm.
    Append(storage);
    storage.Flush();
  }
  EXPECT_EQ(ReadBytes(path), bytes);
}

TEST_F(PipelineStorageTest, SaysThatItCannotBeWritten) {
  StoredRecords records;
  PipelineStorage storage;
  ASSERT_TRUE(storage.Open(path, records));
  EXPECT_TRUE(storage.Flush());
  const files::FileHandle kept(path, GENERIC_READ, 0, OPEN_EXISTING);
  // 42 is in the file already and would leave Flush with nothing to write, so this has to be a new
  // modification.
  storage.AppendTranslation(1, hash, 43);
  EXPECT_FALSE(storage.Flush());
}

TEST_F(PipelineStorageTest, StoresADamagedShaderAnew) {
  std::string bytes = ReadBytes(path);
  // The shader starts at 16 and its microcode 14 bytes later, at 30. The stored hash no longer
  // fits it.
  bytes[30] ^= 1;  // in its microcode
  WriteBytes(path, bytes);
  // The first round finds no shader and appends it again, and the second round finds that one. The
  // records after the damaged one are read in both.
  for (const size_t shaders : {0, 1}) {
    StoredRecords records;
    PipelineStorage storage;
    ASSERT_TRUE(storage.Open(path, records));
    EXPECT_EQ(records.shaders.size(), shaders);
    EXPECT_EQ(records.pipelines.size(), 1u);
    Append(storage);
    storage.Flush();
  }
}

TEST_F(PipelineStorageTest, TakesNoShadersAddressFromAFile) {
  std::string bytes = ReadBytes(path);
  // The key is the end of the last record, so its place is counted from the end of the file.
  bytes[bytes.size() - sizeof(PipelineKey) + offsetof(PipelineKey, pixel_shader)] = 1;
  WriteBytes(path, bytes);
  StoredRecords records;
  ASSERT_TRUE(ReadPipelineStorage(path, records));
  EXPECT_EQ(records.pipelines.at(0).key.pixel_shader, nullptr);
}

TEST(PipelineKeys, FromFilesAreUsedOnlyWhenADrawCouldHaveMadeThem) {
  EXPECT_TRUE(IsPossible(Key()));
  EXPECT_FALSE(IsPossible(PipelineKey{}));
  // Whichever byte is damaged, the key is refused or still one that a draw could have made; none of these is.
  const std::pair<size_t, uint8_t> damages[] = {
      {16, 200}, {16, Diligent::TEX_FORMAT_RGBA32_SINT},
      {25, 9},   {26, 200},
      {27, 3},   {28, 9},
      {29, 0},   {33, 2},
      {35, 99},  {36, 1},
      {60, 1},   {67, 16},
  };
  for (const auto& [offset, value] : damages) {
    // A fresh key for each damage, so that a refusal can come only from the one changed byte.
    PipelineKey key = Key();
    reinterpret_cast<uint8_t*>(&key)[offset] = value;
    EXPECT_FALSE(IsPossible(key)) << offset;
  }

  constexpr uint64_t kOutputs = 3, kDomainForm = uint64_t(3) << 32, kRectangleForm = uint64_t(10) << 32;
  EXPECT_TRUE(IsPossible(StoredPipeline{1, kOutputs | kRectangleForm, 2, kOutputs, Key()}));
  EXPECT_FALSE(IsPossible(StoredPipeline{1, kOutputs | kDomainForm, 2, kOutputs, Key()}));
  // The low bits of both modifications have to agree: here they are 3 for the vertex shader and 7
  // for the pixel shader.
  EXPECT_FALSE(IsPossible(StoredPipeline{1, kOutputs, 2, kOutputs | 4, Key()}));
  EXPECT_TRUE(IsPossible(StoredTranslation{1, 2, kDomainForm}));  // only vertex shaders have forms
  EXPECT_FALSE(IsPossible(StoredTranslation{0, 1, kDomainForm}));
  // The first member is 1 for a vertex shader and 0 for a pixel shader, so 2 is refused whatever
  // follows.
  EXPECT_FALSE(IsPossible(StoredTranslation{2, 1, 0}));
}

}  // namespace
}  // namespace velt_renderer
