/*
 * Walks a buffer of GPU command packets without executing it, and gathers the register writes,
 * constants, shaders and draws found there. ParsePackets starts a Parser, whose Parse goes from
 * header to header: register packets are recorded at once, commands go to Read or, if predicated,
 * to ReadPredicated. A command that runs another buffer leads back into Parse, one level deep.
 * Writes stay in packet order, so FindWrite searches from the end for the latest value. Results
 * are appended, so call Clear before reusing a CallPackets.
 */
#include "graphics/registers/command_packets.h"

#include <algorithm>

#include "graphics/registers/primitive_registers.h"
#include "graphics/registers/registers.h"

namespace rex::graphics {
namespace {

// Commands with other opcodes are skipped by their length.
enum Opcode : uint32_t {
  kDraw = 0x22,
  kLoadShader = 0x27,
  kLoadShaderImmediate = 0x2B,
  kSetConstants = 0x2D,
  kLoadConstants = 0x2F,
  kDrawDirect = 0x36,
  kRunBuffer = 0x3F,
  kSetRegisters = 0x55,
  kSetMoreRegisters = 0x56,
};

enum PacketType : uint32_t { kRegisterRun = 0, kTwoRegisters = 1, kPadding = 2, kCommand = 3 };

// The count field holds one less than the count: 0x00012000 is a register run of two words, for
// registers 0x2000 and 0x2001.
struct PacketHeader {
  uint32_t word;
  constexpr PacketType type() const { return static_cast<PacketType>(word >> 30); }
  // Of the words behind it.
  constexpr uint32_t count() const { return type() == kTwoRegisters ? 2 : (word >> 16 & 0x3FFF) + 1; }
  constexpr uint32_t first_register() const { return word & 0x7FFF; }
  constexpr bool writes_one_register() const { return word >> 15 & 1; }
  // Of two registers.
  constexpr uint32_t register_1() const { return word & 0x7FF; }
  // Eleven bits each, so this type reaches only registers below 0x800.
  constexpr uint32_t register_2() const { return word >> 11 & 0x7FF; }
  // Of a command.
  constexpr bool is_predicated() const { return word & 1; }
  constexpr Opcode opcode() const { return static_cast<Opcode>(word >> 8 & 0x7F); }
};

// What a packet of constants counts its offset from.
uint32_t ConstantRegister(uint32_t offset_word) {
  constexpr uint32_t kFirst[] = {SHADER_CONSTANT_000_X, SHADER_CONSTANT_FETCH_00_0, SHADER_CONSTANT_BOOL_000_031,
                                 SHADER_CONSTANT_LOOP_00, RB_SURFACE_INFO};
  // An index into kFirst, whose order therefore matters. Kinds beyond it count from register 0.
  const uint32_t kind = offset_word >> 16 & 0xFF;
  return (kind < std::size(kFirst) ? kFirst[kind] : 0) + (offset_word & 0x7FF);
}

// The run must lie wholly inside one range. One that reaches into the fetch constants doesn't
// qualify, so that they aren't skipped with it.
bool IsFloatBoolOrLoopConstants(uint32_t first, uint32_t count) {
  return (first >= SHADER_CONSTANT_000_X && first + count <= SHADER_CONSTANT_FETCH_00_0) ||
         (first >= SHADER_CONSTANT_BOOL_000_031 && first + count <= SHADER_CONSTANT_LOOP_00 + 32);
}

// Big-endian words in host memory.
struct Words {
  const uint8_t* data;
  uint32_t operator[](uint32_t index) const {
    uint32_t word;
    // Copied, as the data need not be aligned for a uint32_t.
    std::memcpy(&word, data + 4 * size_t{index}, sizeof word);
    return guest::SwapBytes(word);
  }
  Words From(uint32_t index) const { return {data + 4 * size_t{index}}; }
};

// `step` 0: all values go to the same register.
void Append(std::vector<RegisterWrite>& writes, uint32_t first, uint32_t step, Words values, uint32_t count) {
  const size_t old_size = writes.size();
  writes.resize(old_size + count);
  // Taken after the resize, which may move the elements.
  RegisterWrite* const added = writes.data() + old_size;
  for (uint32_t i = 0; i < count; ++i) added[i] = {first + step * i, values[i]};
}

class Parser {
 public:
  Parser(const PacketMemory& memory, PacketOptions options, CallPackets& packets)
      : memory_(memory), options_(options), packets_(packets) {}

  // `address` is where the first word lies in guest memory, and `size` counts words.
  void Parse(Words words, uint32_t address, uint32_t size, bool nested) {
    for (uint32_t at = 0; at < size;) {
      const PacketHeader header{words[at]};
      // A zero word would otherwise read as a run of one word for register 0 and swallow the word
      // behind it.
      if (header.word == 0 || header.type() == kPadding) {
        ++at;
        continue;
      }
      const uint32_t count = header.count();
      // A packet takes 1 + count words: with 3 left, count may be 2 at most. What was gathered
      // before a cut-off packet stays.
      if (count >= size - at) {
        packets_.complete = false;
        return;
      }
      const Words payload = words.From(at + 1);
      if (header.type() == kRegisterRun) {
        WriteRegisters(header.first_register(), header.writes_one_register() ? 0 : 1, payload, count);
      } else if (header.type() == kTwoRegisters) {
        packets_.writes.push_back({header.register_1(), payload[0]});
        packets_.writes.push_back({header.register_2(), payload[1]});
      } else if (header.is_predicated()) {
        ++packets_.predicated_count;
        ReadPredicated(header.opcode(), payload, count);
      } else {
        Read(header.opcode(), payload, count, address + 4 * at, nested);
      }
      at += 1 + count;
    }
  }

 private:
  void WriteRegisters(uint32_t first, uint32_t step, Words values, uint32_t count) {
    // With step 0 only one register is written, however many values there are.
    if (options_.skip_constants && IsFloatBoolOrLoopConstants(first, step ? count : 1)) return;
    // The filter applies to runs over successive registers only. The loop jumps from one wanted
    // register to the next, and number - first finds its value.
    if (options_.filter && step == 1) {
      const uint32_t end = first + count;
      for (uint32_t number = first; (number = options_.filter->NextWanted(number)) < end; ++number) {
        packets_.writes.push_back({number, values[number - first]});
      }
      return;
    }
    Append(packets_.writes, first, step, values, count);
  }

  // Whether the predicate holds isn't known here, so constants are kept apart from the certain
  // writes. Draws are noted as if they ran; other commands are only counted.
  void ReadPredicated(Opcode opcode, Words payload, uint32_t count) {
    if (opcode == kDraw || opcode == kDrawDirect) {
      NoteDraw(opcode, payload, count);
    } else if (opcode == kSetConstants) {
      Append(packets_.predicated_constants, ConstantRegister(payload[0]), 1, payload.From(1), count - 1);
    }
  }

  void Read(Opcode opcode, Words payload, uint32_t count, uint32_t packet, bool nested) {
    switch (opcode) {
      case kDraw:
      case kDrawDirect:
        return NoteDraw(opcode, payload, count);
      case kLoadShader:
      case kLoadShaderImmediate:
        if (count >= 2) NoteShader(payload, count, packet, opcode == kLoadShaderImmediate);
        return;
      case kSetConstants:
        return WriteRegisters(ConstantRegister(payload[0]), 1, payload.From(1), count - 1);
      case kSetRegisters:
      case kSetMoreRegisters:
        return WriteRegisters(payload[0] & 0xFFFF, 1, payload.From(1), count - 1);
      case kLoadConstants:
        if (count < 3) return;
        // Loaded from memory, not from the packet, and kept in a list of their own, to which
        // neither skip_constants nor the filter applies.
        return Append(packets_.loaded_constants, ConstantRegister(payload[1]), 1,
                      Words{memory_.Data(kPhysicalView | PhysicalOfGpu(payload[0]))}, payload[2] & 0xFFF);
      case kRunBuffer:
        if (count >= 2) RunBuffer(payload[0], payload[1] & 0xFFFFF, nested);
        return;
    }
  }

  // The draw's registers are recorded as ordinary writes, so FindWrite gives those of the last
  // draw. Base and size follow only if the draw has indices and the packet is long enough to hold
  // them.
  void NoteDraw(Opcode opcode, Words payload, uint32_t count) {
    ++packets_.draw_count;
    const uint32_t at = opcode == kDraw ? 1 : 0;  // behind the visibility query
    if (at >= count) return;
    const DrawInitiator initiator = payload[at];
    packets_.writes.push_back({VGT_DRAW_INITIATOR, initiator.word});
    if (!initiator.has_indices() || at + 2 >= count) return;
    packets_.writes.push_back({VGT_DMA_BASE, payload[at + 1]});
    packets_.writes.push_back({VGT_DMA_SIZE, payload[at + 2]});
  }

  void NoteShader(Words payload, uint32_t count, uint32_t packet, bool immediate) {
    const uint32_t type_and_address = payload[0], size = payload[1] & 0xFFFF;
    ShaderLoad load{.type = type_and_address & 3,
                    .address = kPhysicalView | PhysicalOfGpu(type_and_address & ~3u),
                    .size = size,
                    .packet = packet,
                    .immediate = immediate,
                    .copy = ShaderLoad::kNotCopied};
    if (immediate) {
      // The microcode follows the header and two payload words, 12 bytes in. It can't outgrow its
      // packet: a count of 10 leaves 8 words, whatever size says.
      load.address = packet + 12;
      load.size = std::min(size, count - 2);
    }
    if (options_.copy_microcode && load.size != 0) {
      // An index, not a pointer, because microcode may move as it grows. The words are copied in
      // the guest's byte order.
      load.copy = static_cast<uint32_t>(packets_.microcode.size());
      packets_.microcode.resize(load.copy + load.size);
      std::memcpy(packets_.microcode.data() + load.copy, memory_.Data(load.address), 4 * size_t{load.size});
    }
    packets_.shaders.push_back(load);
  }

  // Buffers inside buffers are noted, but not followed.
  void RunBuffer(uint32_t start, uint32_t size, bool nested) {
    // Noted before the check for nesting, so inner buffers are listed too, by the address in the
    // packet.
    packets_.indirect_buffers.push_back({start, start + 4 * size});
    if (nested) return;
    const uint32_t address = kPhysicalView | PhysicalOfGpu(start);
    Parse({memory_.Data(address)}, address, size, true);
  }

  const PacketMemory& memory_;
  const PacketOptions options_;
  CallPackets& packets_;
};

}  // namespace

void CallPackets::Clear() {
  writes.clear();
  predicated_constants.clear();
  loaded_constants.clear();
  shaders.clear();
  microcode.clear();
  indirect_buffers.clear();
  draw_count = predicated_count = 0;
  complete = true;
}

// Looks through writes only, not the predicated or loaded constants. If nothing is found, value is
// left as it was.
bool CallPackets::FindWrite(uint32_t number, uint32_t& value) const {
  for (auto write = writes.rbegin(); write != writes.rend(); ++write) {
    if (write->number != number) continue;
    value = write->value;
    return true;
  }
  return false;
}

void ParsePackets(const PacketMemory& memory, uint32_t start, uint32_t end, PacketOptions options,
                  CallPackets& packets) {
  if (end <= start) return;
  // The end is exclusive, and bytes short of a whole word are dropped: 0x1000 to 0x1012 gives 4
  // words.
  Parser(memory, options, packets).Parse({guest::At(memory.base, start)}, start, (end - start) / 4, false);
}

}  // namespace rex::graphics
