// Builds the console's content packages, small ones and such as need more than one hash table.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct PackagedEntry {
  std::string name;
  std::string content;
  int parent = 0xFFFF;  // number of the folder's entry
  bool is_folder = false;
  // The content's blocks follow each other without gaps, and a flag says so in place of a chain.
  bool consecutive = false;
};

// Grows one byte string at its end: AddBlock appends blocks and the hash tables between them, and
// block_offsets_ turns a block's number into its place. Build appends to what is there, so a
// builder is good for one package.
class PackageBuilder {
 public:
  // With two tables each hash table takes up two blocks, of which only the first is filled. Block
  // 0 then lies at 0xC000 instead of 0xB000.
  explicit PackageBuilder(bool two_tables) : tables_(two_tables ? 2 : 1) {
    Put(0, "LIVE");
    PutBig(0x340, kDataStart, 4);
    PutBig(0x344, 2, 4);
    PutBig(0x360, 0x5C2E7A19, 4);
    bytes[0x37B] = two_tables ? 0 : 1;
    // Two bytes for each letter, high byte first: "P" goes to 0x412, "a" to 0x414, and the zeros
    // between are already there.
    for (size_t i = 0; const char letter : std::string_view("Pack")) bytes[0x411 + 2 * ++i - 1] = letter;
  }

  std::string Build(const std::vector<PackagedEntry>& entries) {
    // A block holds 64 entries of 64 bytes, so 65 entries need two blocks and none need no block.
    const uint32_t table_blocks = static_cast<uint32_t>((entries.size() + 63) / 64);
    bytes[0x37C] = static_cast<char>(table_blocks);
    std::vector<uint32_t> table;
    for (uint32_t i = 0; i < table_blocks; ++i) table.push_back(AddBlock());
    Chain(table);
    for (size_t i = 0; i < entries.size(); ++i) {
      const PackagedEntry& entry = entries[i];
      std::vector<uint32_t> blocks;
      for (size_t done = 0; done < entry.content.size(); done += kBlock) {
        // With one entry of 5000 bytes, block 0 is the entry table, 1 and 3 are gaps, and the
        // content lies in 2 and 4. A reader that just counts on from 2 gets zeros.
        if (!entry.consecutive) AddBlock();  // a gap, so that only the chain tells the next one
        blocks.push_back(AddBlock());
        Put(OffsetOf(blocks.back()), std::string_view(entry.content).substr(done, kBlock));
      }
      if (!entry.consecutive) Chain(blocks);
      // Entry 70 is in the second table block, 6 * 64 = 384 bytes in.
      const size_t place = OffsetOf(table[i / 64]) + i % 64 * 64;
      Put(place, entry.name);
      // This byte comes right after the name's 40 and shares its upper two bits with the flags, so
      // a name can have 40 bytes at most.
      bytes[place + 40] =
          static_cast<char>(entry.name.size() | (entry.consecutive ? 0x40 : 0) | (entry.is_folder ? 0x80 : 0));
      const uint32_t first = blocks.empty() ? 0 : blocks[0];
      // Low byte first, unlike the numbers written by PutBig: block 0x0102 becomes 02 01 00.
      for (int byte = 0; byte < 3; ++byte) bytes[place + 47 + byte] = static_cast<char>(first >> 8 * byte);
      PutBig(place + 50, static_cast<uint64_t>(entry.parent), 2);
      PutBig(place + 52, entry.content.size(), 4);
    }
    return bytes;
  }

  void Put(size_t offset, std::string_view text) { bytes.replace(offset, text.size(), text); }
  void PutBig(size_t offset, uint64_t value, int width) {
    for (int i = 0; i < width; ++i) bytes[offset + i] = static_cast<char>(value >> 8 * (width - 1 - i));
  }

  static constexpr size_t kBlock = 4096;
  static constexpr size_t kDataStart = 0xA000;
  std::string bytes = std::string(kDataStart, '\0');

 private:
  // A hash table comes before each 170 blocks, and one of the next level before the second of these.
  uint32_t AddBlock() {
    const auto number = static_cast<uint32_t>(block_offsets_.size());
    // Block 170 is preceded by two tables, first the one of the next level and then its own. Only
    // the latter goes into hash_tables_, so that number / 170 finds a block's table.
    if (number == 170) bytes.append(tables_ * kBlock, '\0');
    if (number % 170 == 0) {
      hash_tables_.push_back(bytes.size());
      bytes.append(tables_ * kBlock, '\0');
    }
    block_offsets_.push_back(bytes.size());
    bytes.append(kBlock, '\0');
    return number;
  }
  size_t OffsetOf(uint32_t block) const { return block_offsets_[block]; }
  // Writes each block's successor into the last three of its 24 bytes in the hash table, and
  // 0xFFFFFF for the last block. Block 172 has its number at 2 * 24 + 21 = 69 in the second table.
  // The hashes themselves stay zero.
  void Chain(const std::vector<uint32_t>& blocks) {
    for (size_t i = 0; i < blocks.size(); ++i) {
      const uint32_t next = i + 1 < blocks.size() ? blocks[i + 1] : 0xFFFFFF;
      PutBig(hash_tables_[blocks[i] / 170] + blocks[i] % 170 * 24 + 21, next, 3);
    }
  }

  const size_t tables_;
  std::vector<size_t> block_offsets_;
  std::vector<size_t> hash_tables_;
};
