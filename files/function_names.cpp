/*
 * Finds the function that an address lies in by searching the COFF symbol table of a PE file held
 * in memory. The headers lead to the sections and symbols, and the nearest function symbol at or
 * before the address wins. Its name is then fetched and demangled. Reads of headers, sections and
 * symbols go through a bounds check, and one that fails ends the search with what was found so
 * far.
 */
#include "files/function_names.h"

#include <cxxabi.h>

#include <cstdlib>
#include <cstring>

namespace files {
namespace {

struct FileHeader {  // behind "PE\0\0"
  uint16_t machine, sections;
  uint32_t time, symbol_table, symbols;
  uint16_t optional_header_size, flags;
};

struct Section {
  char name[8];
  uint32_t memory_size, address, file_size, place, unused[4];
};

#pragma pack(push, 1)
// Without packing, its size would be rounded up to 20, and every symbol after the first would be
// read from the wrong place.
struct Symbol {
  uint32_t zeroes;  // else the name itself begins here
  uint32_t name_offset;
  uint32_t value;
  int16_t section;
  uint16_t type;
  uint8_t storage, additional_records;
};
#pragma pack(pop)
static_assert(sizeof(FileHeader) == 20 && sizeof(Section) == 40 && sizeof(Symbol) == 18);

constexpr uint64_t kPlaceOfHeaderOffset = 0x3C;
constexpr uint16_t kFunction = 0x20;

// Compares by subtraction after the first test, so a huge `place` can't overflow the sum.
template <typename T>
bool Read(std::string_view file, uint64_t place, T& value) {
  if (place > file.size() || file.size() - place < sizeof value) return false;
  std::memcpy(&value, file.data() + place, sizeof value);
  return true;
}

// Names of up to 8 bytes stand in the symbol itself, with no closing zero when they fill it.
// Longer ones lie in the string table at `texts`.
std::string NameOf(std::string_view file, uint64_t place, const Symbol& symbol, uint64_t texts) {
  if (symbol.zeroes) {
    const std::string_view name = file.substr(place, 8);
    return std::string(name.substr(0, name.find('\0')));
  }
  if (texts + symbol.name_offset >= file.size()) return {};
  const std::string_view name = file.substr(texts + symbol.name_offset);
  return std::string(name.substr(0, name.find('\0')));
}

// What isn't a mangled C++ name gives null and stays as it is. The demangled text comes from
// malloc, hence the free.
std::string Readable(const std::string& name) {
  int status = 0;
  char* text = abi::__cxa_demangle(name.c_str(), nullptr, nullptr, &status);
  std::string readable = text ? text : name;
  std::free(text);
  return readable;
}

}  // namespace

std::string FunctionAt(std::string_view file, uint64_t address) {
  uint32_t start = 0;
  FileHeader header;
  if (!Read(file, kPlaceOfHeaderOffset, start) || !Read(file, uint64_t(start) + 4, header)) return {};
  const uint64_t sections = uint64_t(start) + 4 + sizeof header + header.optional_header_size;
  // The string table follows directly behind the last symbol.
  const uint64_t texts = header.symbol_table + uint64_t(header.symbols) * sizeof(Symbol);

  std::string name;
  uint64_t nearest = 0;
  Symbol symbol;
  // Additional records take up whole places in the table and are counted in `symbols`, so they are
  // stepped over.
  for (uint64_t index = 0; index < header.symbols; index += 1 + symbol.additional_records) {
    const uint64_t place = header.symbol_table + index * sizeof symbol;
    Section section;
    if (!Read(file, place, symbol)) break;
    if (symbol.type != kFunction || symbol.section < 1 || symbol.section > header.sections) continue;
    if (!Read(file, sections + (symbol.section - 1) * sizeof section, section)) break;
    const uint64_t begin = uint64_t(section.address) + symbol.value;
    // Symbols carry no end here: with functions at 0x1000 and 0x1040, 0x1050 belongs to the
    // second, as long as the section reaches that far.
    if (begin > address || begin < nearest || address >= uint64_t(section.address) + section.memory_size) continue;
    nearest = begin;
    name = NameOf(file, place, symbol, texts);
  }
  return Readable(name);
}

}  // namespace files
