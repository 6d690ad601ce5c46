/*
 * Builds a tree of folders from the files' paths, then lays its contents out in sectors from the
 * leaves up, and last fills in the volume descriptor that points to the root's table. Writing a
 * node stores its sector and size in the node, from where the folder above copies them into its
 * own table. Each table is a binary search tree, first placed and then written by two recursions
 * that must split the entries alike.
 */
#include "tools/disc_image/disc_image_writer.h"

#include <algorithm>
#include <map>
#include <memory>
#include <span>
#include <string_view>

namespace tools {

namespace {

constexpr size_t kSector = 2048;
constexpr size_t kDescriptor = 32 * kSector;
constexpr std::string_view kMagic = "MICROSOFT*XBOX*MEDIA";

// `bytes` points into the caller's files, which must outlive the tree. The map's order is the
// order the tables' search trees need.
struct Node {
  std::map<std::string, Node> children;
  const std::vector<uint8_t>* bytes = nullptr;  // null: a folder
  uint32_t sector = 0;
  uint32_t size = 0;
};

struct Place {  // an entry and where it lies in its table
  const std::string* name;
  const Node* node;
  size_t offset;
};

// Overwrites the low `count` bytes in place, lowest first; the vector must already reach that far.
void Put(std::vector<uint8_t>& bytes, size_t at, uint32_t value, int count) {
  for (int index = 0; index < count; ++index) bytes[at + index] = static_cast<uint8_t>(value >> 8 * index);
}

class Writer {
 public:
  // Contents first: an entry needs to know where they are.
  void Write(Node& node) {
    if (node.bytes) {
      node.size = static_cast<uint32_t>(node.bytes->size());
      node.sector = Append(*node.bytes);
      return;
    }
    for (auto& [name, child] : node.children) Write(child);
    const std::vector<uint8_t> table = Table(node);
    node.size = static_cast<uint32_t>(table.size());
    node.sector = Append(table);
  }

  // Zeroed up to and including the descriptor's sector, so the first contents land in sector 33.
  std::vector<uint8_t> volume_ = std::vector<uint8_t>(kDescriptor + kSector);

 private:
  uint32_t Append(const std::vector<uint8_t>& bytes) {
    const size_t start = volume_.size();
    volume_.insert(volume_.end(), bytes.begin(), bytes.end());
    // Padding to whole sectors keeps the next start on a boundary: 5000 bytes take three sectors,
    // 6144 bytes. Empty contents take none.
    volume_.resize((volume_.size() + kSector - 1) / kSector * kSector);
    return static_cast<uint32_t>(start / kSector);
  }

  static std::vector<uint8_t> Table(const Node& folder) {
    std::vector<Place> places;
    for (const auto& [name, child] : folder.children) places.push_back({&name, &child, 0});
    // The tree's root lies at the table's start, its subtrees behind it.
    size_t end = 0;
    std::vector<uint8_t> table;
    PlaceTree(places, end);
    table.resize(end);
    WriteTree(places, table);
    return table;
  }

  static void PlaceTree(std::span<Place> tree, size_t& end) {
    if (tree.empty()) return;
    // The middle entry is the root. Of three entries the second lies first, then the first, then
    // the third.
    Place& root = tree[tree.size() / 2];
    root.offset = end;
    // An entry is 14 bytes and its name, rounded up to four: a name of 5 letters takes 20 bytes.
    // Links count in units of four, so each offset must be a multiple of it.
    end = (end + 14 + root.name->size() + 3) / 4 * 4;
    PlaceTree(tree.first(tree.size() / 2), end);
    PlaceTree(tree.subspan(tree.size() / 2 + 1), end);
  }

  static uint32_t RootOf(std::span<const Place> tree) {
    // 0 can mean "no subtree", since only the table's own root lies there and nothing links to it.
    return tree.empty() ? 0 : static_cast<uint32_t>(tree[tree.size() / 2].offset / 4);
  }

  static void WriteTree(std::span<const Place> tree, std::vector<uint8_t>& table) {
    if (tree.empty()) return;
    const Place& root = tree[tree.size() / 2];
    const auto left = tree.first(tree.size() / 2);
    const auto right = tree.subspan(tree.size() / 2 + 1);
    Put(table, root.offset, RootOf(left), 2);
    Put(table, root.offset + 2, RootOf(right), 2);
    Put(table, root.offset + 4, root.node->sector, 4);
    Put(table, root.offset + 8, root.node->size, 4);
    table[root.offset + 12] = root.node->bytes ? 0 : 0x10;
    // The length has a single byte, so a name can have at most 255 letters.
    table[root.offset + 13] = static_cast<uint8_t>(root.name->size());
    std::ranges::copy(*root.name, table.begin() + root.offset + 14);
    WriteTree(left, table);
    WriteTree(right, table);
  }
};

}  // namespace

std::vector<uint8_t> WriteDiscVolume(const std::vector<DiscFile>& files) {
  Node root;
  for (const DiscFile& file : files) {
    Node* node = &root;
    for (size_t start = 0; start < file.path.size();) {
      const size_t end = std::min(file.path.find('/', start), file.path.size());
      node = &node->children[file.path.substr(start, end - start)];
      // Steps over the slash. For "a/" the loop ends at the folder "a", whose bytes stay null.
      start = end + 1;
    }
    if (!file.path.ends_with('/')) node->bytes = &file.bytes;
  }
  Writer writer;
  writer.Write(root);
  std::vector<uint8_t>& volume = writer.volume_;
  std::ranges::copy(kMagic, volume.begin() + kDescriptor);
  // Known only once the whole tree has been written.
  Put(volume, kDescriptor + 0x14, root.sector, 4);
  Put(volume, kDescriptor + 0x18, root.size, 4);
  // The second copy ends exactly with the sector: 0x7EC + 20 is 2048.
  std::ranges::copy(kMagic, volume.begin() + kDescriptor + 0x7EC);
  // `volume` is a reference into the writer, so without the move the whole volume would be copied.
  return std::move(volume);
}

}  // namespace tools
