/*
 * Walks guest command words packet by packet and turns them into register values and listener
 * calls. Execute decodes the headers, does plain register writes itself and hands selected command
 * packets to ExecutePacket, which comes back to Execute for a nested buffer. Registers keep their
 * values from one packet to the next, so packet order decides what a draw sees. CountPictures
 * makes a similar walk but changes no state.
 */
#include "packet_executor.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace rexgpu {
namespace {

constexpr int kDeepestBuffer = 4;  // buffers that run buffers
constexpr uint32_t kPredicated = 1;

enum Opcode : uint32_t {
  kDraw = 0x22,
  kLoadShader = 0x27,
  kLoadShaderImmediate = 0x2B,
  kSetConstants = 0x2D,
  kLoadConstants = 0x2F,
  kDrawDirect = 0x36,
  kRunBuffer = 0x3F,
  kInterrupt = 0x54,
  kSetRegisters = 0x55,
  kSetMoreRegisters = 0x56,
  kWriteFence = 0x58,
  kWriteSampleCount = 0x5B,
  kShowPicture = 0x64,
};

// Bits 16 to 23 choose the bank and the low 11 bits the offset in it: 0x00040010 is bank 4, so
// register 0x2010. An unknown bank counts from register 0.
uint32_t ConstantRegister(uint32_t word) {
  constexpr uint32_t kBases[] = {kVertexConstants, kFetchConstants, kBoolConstants, kLoopConstants, 0x2000};
  const uint32_t kind = word >> 16 & 0xFF;
  return (kind < std::size(kBases) ? kBases[kind] : 0) + (word & 0x7FF);
}

// Guest words are big-endian, hence the swap. The mask brings the address into physical memory and
// drops its low two bits, which some packets use for other things.
uint32_t Load(const uint8_t* memory, uint32_t address) {
  uint32_t word;
  std::memcpy(&word, memory + (address & kPhysicalMask & ~3u), sizeof word);
  return __builtin_bswap32(word);
}

}  // namespace

// The words of a stretch, one after the other.
class PacketReader {
 public:
  // Keeps a reference to the stretch, which must outlive the reader.
  PacketReader(const uint8_t* memory, const CommandStretch& stretch) : memory_(memory), stretch_(stretch) {}

  uint32_t read() const { return read_; }
  uint32_t left() const { return stretch_.count - read_; }
  // In a ring of 8 words with first at 6, the reader stands at index 9 after three words, which
  // wraps to word 1, 4 bytes after the start.
  uint32_t address() const {
    const uint32_t index = stretch_.first + read_;
    return stretch_.address + 4 * (stretch_.ring_size ? index % stretch_.ring_size : index);
  }
  uint32_t Next() {
    const uint32_t word = Load(memory_, address());
    ++read_;
    return word;
  }
  void Skip(uint32_t count) { read_ += count; }

 private:
  const uint8_t* memory_;
  const CommandStretch& stretch_;
  uint32_t read_ = 0;
};

uint32_t CountPictures(const uint8_t* memory, const CommandStretch& stretch) {
  uint32_t pictures = 0;
  PacketReader reader(memory, stretch);
  while (reader.left() > 0) {
    const uint32_t header = reader.Next(), type = header >> 30, opcode = header >> 8 & 0x7F;
    if (header == 0 || type == 2) continue;
    const uint32_t payload = type == 1 ? 2 : (header >> 16 & 0x3FFF) + 1;
    if (payload > reader.left()) break;
    if (type == 3 && opcode == kShowPicture) ++pictures;
    // The nested buffer is passed on with ring_size 0, so this condition fails inside it and the
    // recursion ends one level down.
    if (type == 3 && opcode == kRunBuffer && payload == 2 && stretch.ring_size) {
      const uint32_t start = reader.Next();
      pictures += CountPictures(memory, {start & kPhysicalMask, 0, reader.Next() & 0xFFFFF, 0});
    } else {
      reader.Skip(payload);
    }
  }
  return pictures;
}

// Numbers beyond the register file are ignored, so packets can't write outside it. The value is
// stored before the listener hears of it.
void PacketExecutor::Write(uint32_t number, uint32_t value) {
  if (number >= registers_.size()) return;
  registers_[number] = value;
  if (number >= kGammaIndex && number <= kGammaColour) listener_.OnRegister(number, value);
}

// Mask and select are 64 bits wide, each split over two registers; one common bit in either half
// is enough.
bool PacketExecutor::IsSelected() const {
  return (registers_[kBinMask] & registers_[kBinSelect]) || (registers_[kBinMask + 1] & registers_[kBinSelect + 1]);
}

bool PacketExecutor::Execute(const CommandStretch& stretch, int depth) {
  PacketReader reader(memory_, stretch);
  while (reader.left() > 0) {
    // The address is taken before the header is read, because OnDraw reports where the packet
    // begins.
    const uint32_t address = reader.address(), header = reader.Next();
    const uint32_t type = header >> 30, count = (header >> 16 & 0x3FFF) + 1;
    if (header == 0 || type == 2) continue;
    const uint32_t payload = type == 1 ? 2 : count;
    if (payload > reader.left()) return false;
    // Handlers may leave words unread, and the skip below passes over them. They must not read
    // more than count words: the unsigned difference there would wrap.
    const uint32_t end = reader.read() + payload;
    if (type == 0) {
      const bool same_register = header >> 15 & 1;
      // Header 0x00012000 writes two words to registers 0x2000 and 0x2001. With bit 15 set as
      // well, 0x0001A000, both go to 0x2000 in turn.
      for (uint32_t i = 0; i < count; ++i) Write((header & 0x7FFF) + (same_register ? 0 : i), reader.Next());
    } else if (type == 1) {
      Write(header & 0x7FF, reader.Next());
      Write(header >> 11 & 0x7FF, reader.Next());
    } else if ((header & kPredicated) && !IsSelected()) {
      // It belongs to another tile.
    } else if (!ExecutePacket(header >> 8 & 0x7F, reader, count, address, depth)) {
      return false;
    }
    reader.Skip(end - reader.read());
  }
  return true;
}

bool PacketExecutor::ExecutePacket(uint32_t opcode, PacketReader& payload, uint32_t count, uint32_t address,
                                   int depth) {
  switch (opcode) {
    case kDraw:
      payload.Next();  // visibility query
      if (count > 1) Draw(address, payload, count - 1);
      break;
    case kDrawDirect:
      Draw(address, payload, count);
      break;
    case kLoadShader:
    case kLoadShaderImmediate:
      if (count >= 2) LoadShader(payload, count, opcode == kLoadShaderImmediate);
      break;
    case kSetConstants:
      SetConstants(ConstantRegister(payload.Next()), payload, count - 1);
      break;
    case kSetRegisters:
    case kSetMoreRegisters:
      SetConstants(payload.Next() & 0xFFFF, payload, count - 1);
      break;
    case kLoadConstants: {
      if (count < 3) break;
      const uint32_t source = payload.Next(), first = ConstantRegister(payload.Next()), size = payload.Next() & 0xFFF;
      for (uint32_t i = 0; i < size; ++i) Write(first + i, Load(memory_, source + 4 * i));
      break;
    }
    case kRunBuffer: {
      // The outermost stretch has depth 0, so buffers run at depths 1 to 4. The limit ends a
      // buffer that runs itself, and the false travels up and stops the outer stretches too.
      if (count < 2 || depth == kDeepestBuffer) return false;
      const uint32_t start = payload.Next();
      return Execute({start & kPhysicalMask, 0, payload.Next() & 0xFFFFF, 0}, depth + 1);
    }
    case kInterrupt:
      listener_.OnInterrupt();
      break;
    case kWriteFence: {
      if (count < 3) break;
      payload.Next();  // the event
      const uint32_t target = payload.Next();
      listener_.OnFence(target & kPhysicalMask & ~3u, payload.Next());
      break;
    }
    case kWriteSampleCount:
      listener_.OnSampleCount(registers_[kSampleCountAddress] & kPhysicalMask & ~3u);
      break;
    case kShowPicture: {
      if (count < 6) break;
      std::array<uint32_t, 6> fetch;
      for (uint32_t& word : fetch) word = payload.Next();
      listener_.OnPicture(fetch);
      break;
    }
    default:
      break;
  }
  return true;
}

void PacketExecutor::SetConstants(uint32_t first, PacketReader& values, uint32_t count) {
  for (uint32_t i = 0; i < count; ++i) Write(first + i, values.Next());
}

void PacketExecutor::LoadShader(PacketReader& payload, uint32_t count, bool immediate) {
  const uint32_t source = payload.Next(), size = payload.Next() & 0xFFFF;
  // Two payload words are already read, so an immediate shader gets at most count - 2, however
  // large its stated size.
  std::vector<uint32_t> microcode(immediate ? std::min(size, count - 2) : size);
  for (size_t i = 0; i < microcode.size(); ++i) {
    const uint32_t word = immediate ? payload.Next() : Load(memory_, (source & ~3u) + static_cast<uint32_t>(4 * i));
    // Both sources deliver host order; this second swap restores the bytes as they lie in guest
    // memory.
    microcode[i] = __builtin_bswap32(word);
  }
  if ((source & 3) <= 1) listener_.OnShader(static_cast<ShaderStage>(source & 3), std::move(microcode));
}

void PacketExecutor::Draw(uint32_t packet_address, PacketReader& payload, uint32_t count) {
  const uint32_t initiator = payload.Next();
  registers_[kDrawInitiator] = initiator;
  const bool indices_in_memory = (initiator >> 6 & 3) == 0;
  // A packet too short to hold both index words leaves the registers' earlier values in place.
  if (indices_in_memory && count >= 3) {
    registers_[kIndexBase] = payload.Next();
    registers_[kIndexSize] = payload.Next();
  }
  listener_.OnDraw(packet_address);
}

}  // namespace rexgpu
