/*
 * Writes a pipeline storage file as an earlier run would have left it, opens it through
 * StoredPipelines and counts what reaches the PipelineCache. The pipelines come either a few at a
 * time from EndFrame or, before the first frame, in batches from GoOn. The tests also follow the
 * driver's cache file: it has to appear only after enough quiet frames, and a failed write has to
 * leave the old file alone.
 */
#include "velt_renderer/pipelines/stored_pipelines.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <mutex>

#include "kit_test.h"
#include "tests/support/eventually.h"
#include "tests/support/temporary_folder.h"
#include "tools/microcode/assembler.h"
#include "velt_renderer/pipelines/state_cache_file.h"

namespace velt_renderer {
namespace {

using rex::graphics::ShaderType;

class StoredPipelinesTest : public KitTest {
 protected:
  StoredPipelinesTest() {
    EXPECT_TRUE(shaders.Initialize(device, 1, 1, true, 1));
    pipelines.Initialize(device, queue, {}, false);
  }
  // A run that drew with so many pipelines, and one that a damaged file would name.
  uint64_t StoreRun(uint32_t pipeline_count) {
    std::vector<uint32_t> words =
        microcode::Assemble(microcode::ShaderType::kVertex, "alloc position\nexece\nmax oPos, r0, r0").words;
    // The swap comes before the hash because the storage is given the swapped words, and the hash
    // has to be that of the very bytes stored with it.
    for (uint32_t& word : words) word = __builtin_bswap32(word);
    const uint64_t hash = XXH3_64bits(words.data(), words.size() * 4);
    StoredRecords none;
    PipelineStorage storage;
    EXPECT_TRUE(storage.Open(base.string() + ".pipelines", none));
    storage.AppendShader(0, hash, words.data(), static_cast<uint32_t>(words.size()));
    storage.AppendTranslation(0, hash, 0);
    PipelineKey key{};
    key.dsv_format = TEX_FORMAT_D32_FLOAT_S8X24_UINT;
    key.sample_count = 1;
    key.topology = PRIMITIVE_TOPOLOGY_TRIANGLE_LIST;
    key.cull_mode = CULL_MODE_NONE;
    key.depth_enable = key.depth_write = 1;
    key.depth_func = COMPARISON_FUNC_ALWAYS;
    for (uint32_t i = 0; i < pipeline_count; ++i) {
      // Only the bias differs, which is enough to make every key a pipeline of its own.
      key.depth_bias = static_cast<int32_t>(i);
      storage.AppendPipeline({hash, 0, 0, 0, key});
    }
    // This last record is the damaged one. It must be dropped: the tests expect 100 and 6
    // pipelines, not 101 and 7.
    key.render_target_count = 200;
    storage.AppendPipeline({hash, 0, 0, 0, key});
    storage.Flush();
    return hash;
  }

  const TemporaryFolder folder;
  const std::filesystem::path base = folder.path() / "game";
  const std::filesystem::path cache_path = folder.path() / "game.vkcache";
  RecordQueue queue{context};
  ShaderCache shaders;
  PipelineCache pipelines;
};

TEST_F(StoredPipelinesTest, AreMadeAFewAtATimeAndTheDriversCacheIsSavedOnceTheyHaveSettled) {
  const uint64_t shader = StoreRun(100);
  StoredPipelines stored(device, shaders, pipelines);
  stored.Open(base);
  ASSERT_TRUE(shaders.Find(ShaderType::kVertex, shader));
  EXPECT_TRUE(Eventually([&] {
    bool pending;
    return shaders.RequestTranslation(*shaders.Find(ShaderType::kVertex, shader), 0, pending) && !pending;
  }));
  // While the device's threads are busy: what a draw needs would wait behind all that they have been given.
  IThreadPool* const threads = device->GetShaderCompilationThreadPool();
  // Held by the test while one task for each compilation thread waits on it, so no worker is free.
  // The tasks refer to it by reference, which is why the test waits for them all further down.
  std::mutex busy;
  std::unique_lock lock(busy);
  for (uint32_t i = 0; i < DefaultInfo().NumAsyncShaderCompilationThreads; ++i) {
    threads->EnqueueTask(CreateAsyncTask(1, [&](IAsyncTask&, uint32_t) {
      const std::lock_guard wait(busy);
      return ASYNC_TASK_STATUS_COMPLETE;
    }));
  }
  for (int frame = 0; frame < 5; ++frame) stored.EndFrame();
  EXPECT_EQ(pipelines.size(), 16u);
  lock.unlock();
  // Each poll ends another frame, since waiting alone would not ask for the remaining pipelines.
  EXPECT_TRUE(Eventually([&] { return stored.EndFrame(), pipelines.size() == 100; }));
  threads->WaitForAllTasks();

  stored.NoteNewPipelines(1, true);
  // The file must still be absent after 599 frames; the 600th starts the write, which may finish
  // later.
  for (int frame = 0; frame < 599; ++frame) stored.EndFrame();
  EXPECT_FALSE(std::filesystem::exists(cache_path));
  stored.EndFrame();
  EXPECT_TRUE(Eventually([&] { return std::filesystem::exists(cache_path); }));
}

TEST_F(StoredPipelinesTest, AreMadeAndDrawnWithBeforeTheFirstFrame) {
  StoreRun(6);
  StoredPipelines stored(device, shaders, pipelines);
  stored.Open(base);
  int batches = 0;
  // Adds up the calls that made something: six pipelines take two batches.
  EXPECT_TRUE(Eventually([&] { return (batches += stored.GoOn(context)) == 2; }));
  EXPECT_EQ(pipelines.size(), 6u);
  stored.EndFrame();
  EXPECT_FALSE(stored.GoOn(context));
}

TEST_F(StoredPipelinesTest, KeepTheDriversOldCacheWhenTheNewOneCannotBeWritten) {
  const RefPtr<IPipelineStateCache> cache = OpenStateCache(device, cache_path);
  ASSERT_TRUE(cache);
  WriteBytes(cache_path, "old");
  // A file below this name makes the name a directory, so the temporary file cannot be opened
  // there.
  WriteBytes(folder.path() / "game.vkcache.tmp" / "in the way", "");
  EXPECT_EQ(WriteStateCache(*cache, cache_path), 0u);
  EXPECT_EQ(::ReadBytes(cache_path), "old");
}

}  // namespace
}  // namespace velt_renderer
