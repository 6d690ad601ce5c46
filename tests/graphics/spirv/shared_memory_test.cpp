// What shaders write to the guest's memory, in the byte orders that swap several words at once.
#include <bit>

#include "guest_draw.h"

using namespace rex::graphics;

namespace {

using Words = std::array<uint32_t, 4>;

// Where a pixel shader allocates an export, it stores r0, in the byte order r1.x, to the word r1.y and those behind it:
// two whole, and two through the mask r1.z.
class StoringTranslator final : public SpirvShaderTranslator {
 public:
  using SpirvShaderTranslator::SpirvShaderTranslator;

 protected:
  void OnAlloc(const AllocInfo& alloc, uint8_t pending_exports) override {
    // The base class handles the allocation first; the stores are added behind its code.
    SpirvShaderTranslator::OnAlloc(alloc, pending_exports);
    if (alloc.alloc_type != AllocType::kMemory) return;
    // Registers hold floats, and the bitcast takes their bits unchanged, so that any word survives
    // as data.
    const auto load = [this](int number) {
      return builder->Bitcast(type_uint4, builder->LoadElement(var_registers, {builder->makeIntConstant(number)}));
    };
    const Id order_place_mask = load(1);
    // Some orders move bytes from one word to another, so all four are swapped together before
    // they are taken apart.
    const Id words = GpuSwap128(load(0), builder->CompositeExtract(order_place_mask, 0));
    const Id place = builder->Bitcast(type_int, builder->CompositeExtract(order_place_mask, 1));
    for (uint32_t i = 0; i < 4; ++i) {
      // The place counts words, not bytes. An id of 0 stands for no mask and stores the whole
      // word.
      StoreUint32ToSharedMemory(builder->CompositeExtract(words, i),
                                builder->IAdd(place, builder->makeIntConstant(static_cast<int>(i))),
                                i < 2 ? 0 : builder->CompositeExtract(order_place_mask, 2));
    }
  }
};

class SharedMemoryTest : public GuestDrawTest {};

TEST_F(SharedMemoryTest, TakesWordsInEveryByteOrder) {
  constexpr Words kSource = {0x11223344, 0x55667788, 0x99AABBCC, 0xDDEEFF00};
  // The row is the byte order's number. Rows 1 to 3 stay within a word, row 4 reverses eight bytes
  // and row 5 all sixteen, so the words trade places too.
  constexpr Words kStored[] = {
      kSource,
      {0x22114433, 0x66558877, 0xAA99CCBB, 0xEEDD00FF},
      {0x44332211, 0x88776655, 0xCCBBAA99, 0x00FFEEDD},
      {0x33441122, 0x77885566, 0xBBCC99AA, 0xFF00DDEE},
      {0x88776655, 0x44332211, 0x00FFEEDD, 0xCCBBAA99},
      {0x00FFEEDD, 0xCCBBAA99, 0x88776655, 0x44332211},
  };
  // Masked words keep the old bits where the mask is 0: 0x99AABBCC over kBefore gives 0xA5AABBAC.
  // kAllWords is the count of words in 512 MiB.
  constexpr uint32_t kBefore = 0xA5A5A5A5, kMask = 0x00FFFF0F, kAllWords = 1 << 27;
  constexpr uint32_t kFirstWord = 4;  // pixels without an input store to the words before it
  for (const uint32_t part_count : {1u, 2u}) {
    SpirvShaderTranslator::DeviceCaps caps = DeviceCaps();
    caps.fragment_stores = true;
    // The whole 512 MiB in one binding, or two of 256 MiB.
    caps.max_storage_buffer_range = 0x20000000 / part_count;
    StoringTranslator storing(caps);
    // The draw takes its translator from here, so this has to be set before RunPixelProgram, and
    // `storing` must outlive that call.
    used_translator = &storing;
    GuestDraw draw;
    draw.memory.assign(kFirstWord + std::size(kStored) * 4, kBefore);
    std::vector<ProgramInput> inputs;
    for (uint32_t order = 0; order < std::size(kStored); ++order) {
      // Orders alternate between the parts. With two parts, order 3 goes to part 1, which starts
      // at word 1 << 26, and there to word 4 + 12 = 16.
      const uint32_t part = order % part_count;
      inputs.push_back(
          {std::bit_cast<Float4>(kSource),
           std::bit_cast<Float4>(Words{order, kAllWords / part_count * part + kFirstWord + 4 * order, kMask})});
    }
    RunPixelProgram("alloc export=1\nexec\n max eM0, r0, r0\nalloc colors\nexece\n max oC0, r0, r1\n", inputs, draw);

    // The loops below index by part, so a wrong count has to end the test here.
    ASSERT_EQ(memory_parts.size(), part_count);
    for (uint32_t order = 0; order < std::size(kStored); ++order) {
      for (uint32_t i = 0; i < 4; ++i) {
        const uint32_t whole = kStored[order][i];
        EXPECT_EQ(memory_parts[order % part_count][kFirstWord + 4 * order + i],
                  i < 2 ? whole : (kBefore & ~kMask) | (whole & kMask))
            << "byte order " << order << ", word " << i << ", " << part_count << " parts";
      }
    }
  }
}

}  // namespace
