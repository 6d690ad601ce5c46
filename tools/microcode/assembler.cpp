/*
 * Translates shader assembly into microcode words, in two steps. Each line is first read into a
 * list of control flow instructions, where execs collect the fetch and arithmetic instructions
 * that follow them. Once all lines are read, labels and instruction addresses are known, and the
 * list is encoded: control flow first, then the instructions in the same order. The first error is
 * kept with its line, stops the reading and leaves the program without words. Small readers take
 * operands, destinations and options off the line from left to right, so their order of calls is
 * the syntax.
 */
#include "tools/microcode/assembler.h"

#include <algorithm>
#include <map>
#include <utility>

#include "tools/microcode/fetches.h"
#include "tools/microcode/instructions.h"
#include "tools/microcode/line_reader.h"
#include "tools/microcode/opcodes.h"

namespace microcode {
namespace {

// Encode keeps two bits for each instruction in its exec, from bit 16 on, so six of them fill bits
// 16 to 27.
constexpr size_t kInstructionsPerExec = 6;
constexpr std::string_view kComponentLetters = "xyzw";

// These values go into the top four bits of a control flow instruction. Each ending exec must stay
// one above its plain form, because the code adds or subtracts 1 to change between them.
enum ControlFlowOpcode : uint32_t {
  kNop = 0,
  kExec = 1,
  kExecEnd = 2,
  kCondExec = 3,
  kCondExecEnd = 4,
  kPredExec = 5,
  kPredExecEnd = 6,
  kLoopStart = 7,
  kLoopEnd = 8,
  kCall = 9,
  kReturn = 10,
  kJump = 11,
  kAlloc = 12,
  kCondExecClean = 13,
  kCondExecCleanEnd = 14,
};

// A fetch is encoded as soon as its line is read, but an arithmetic instruction waits, as the next
// line may add its scalar part.
struct Instruction {
  bool fetch = false;
  bool serialize = false;
  InstructionWords words{};  // of a fetch
  AluInstruction alu;        // else: both parts must be known before it is encoded
  int line = 0;
};

// One control flow instruction. Its label is resolved and its exec fields are filled only in
// Encode, when all places are known.
struct ControlFlow {
  uint64_t bits = 0;   // 48 of them
  std::string target;  // a label
  std::vector<Instruction> instructions;
  int line = 0;

  uint32_t opcode() const { return static_cast<uint32_t>(bits >> 44); }
  // Replaces one field and leaves the others alone. A value too wide for its field loses its upper
  // bits, so callers check ranges before.
  void Set(uint32_t first_bit, uint32_t width, uint64_t value) {
    const uint64_t mask = ((1ull << width) - 1) << first_bit;
    bits = (bits & ~mask) | ((value << first_bit) & mask);
  }
  bool IsExec() const {
    const uint32_t code = opcode();
    return (code >= kExec && code <= kPredExecEnd) || code == kCondExecClean || code == kCondExecCleanEnd;
  }
};

class Assembler {
 public:
  explicit Assembler(ShaderType type) : type_(type) {}

  Program Run(std::string_view text) {
    while (!text.empty() && error_.empty()) {
      const size_t end = text.find('\n');
      ++line_;
      AssembleLine(text.substr(0, end));
      text.remove_prefix(end == std::string_view::npos ? text.size() : end + 1);
    }
    Program program;
    if (error_.empty()) program.words = Encode();
    program.register_count = register_count_;
    program.error = error_;
    // Encoding can fail as well, so the words are dropped here a second time.
    if (!error_.empty()) program.words.clear();
    return program;
  }

 private:
  void Fail(const std::string& reason) {
    if (error_.empty()) error_ = "line " + std::to_string(line_) + ": " + reason;
  }

  // Lines.

  void AssembleLine(std::string_view text) {
    // The disassembly tells this flag of an exec in a comment.
    const bool predicate_clean = text.find("// PredicateClean=false") == std::string_view::npos;
    // The search for the flag above has to use the full line, since this cuts the comment off.
    std::string code(text.substr(0, text.find("//")));
    // Each round removes one block comment. One that isn't closed on the line goes to the line's
    // end, and the next line starts as code again.
    for (size_t start; (start = code.find("/*")) != std::string::npos;) {
      const size_t end = code.find("*/", start);
      code.erase(start, end == std::string::npos ? end : end + 2 - start);
    }
    LineReader line(code);
    if (line.AtEnd()) return;
    // A leading "+" marks the scalar part that joins the vector instruction of an earlier line.
    const bool second_part = line.Accept("+");
    const Predicate predicate = ReadPredicate(line);
    const std::string_view name = line.Word();
    if (second_part) {
      AssembleAlu(name, line, predicate, true);
    } else if (!AssembleControlFlow(name, line, predicate, predicate_clean) && !AssembleFetch(name, line, predicate)) {
      AssembleAlu(name, line, predicate, false);
    }
    // Whatever the readers left over is an error, so they needn't check for the end themselves.
    if (!line.AtEnd()) Fail("not understood: " + std::string(line.Rest()));
  }

  static Predicate ReadPredicate(LineReader& line) {
    if (line.Accept("(p0)")) return {true, true};
    if (line.Accept("(!p0)")) return {true, false};
    return {};
  }

  // Control flow.

  bool AssembleControlFlow(std::string_view name, LineReader& line, Predicate predicate, bool predicate_clean) {
    if (name == "label") {
      // A label stands for the control flow instruction added next: behind three of them its value
      // is 3. Jumps may name it before it is defined, as they are resolved at the end.
      labels_[std::string(line.Word())] = flow_.size();
    } else if (name == "serialize") {
      // Stays pending until the next instruction is added, whatever lines lie between.
      serialize_next_ = true;
    } else if (name == "exec" || name == "exece") {
      // Adding the comparison picks the ending form: kPredExec, 5, becomes kPredExecEnd, 6, for
      // "exece".
      ControlFlow& exec = Add((predicate.active ? kPredExec : kExec) + (name == "exece"));
      exec.Set(41, 1, predicate_clean);
      exec.Set(42, 1, predicate.condition);
      ReadYield(line, exec);
    } else if (name == "cexec" || name == "cexece") {
      // Here the opcode tells whether the predicate is clean, as bit 41, which other execs use for
      // it, belongs to the constant's index.
      ControlFlow& exec = Add((predicate_clean ? kCondExecClean : kCondExec) + (name == "cexece"));
      ReadBoolConstant(line, exec);
      ReadYield(line, exec);
    } else if (name == "loop" || name == "endloop") {
      ControlFlow& loop = Add(name == "loop" ? kLoopStart : kLoopEnd);
      if (predicate.active) loop.Set(21, 1, 1), loop.Set(42, 1, predicate.condition);
      loop.Set(16, 5, ReadIndex(line, "i", 32));
      ReadTarget(line, loop);
      if (line.Accept(",") && line.Accept("Repeat=true")) loop.Set(13, 1, 1);
    } else if (name == "call" || name == "jmp" || name == "ccall" || name == "cjmp") {
      ControlFlow& jump = Add(name.ends_with("call") ? kCall : kJump);
      // "call" starts with a "c" too but has no condition, so it is excluded by name.
      if (name.front() == 'c' && name != "call") {
        ReadBoolConstant(line, jump);
      } else if (predicate.active) {
        jump.Set(14, 1, 1), jump.Set(42, 1, predicate.condition);
      } else {
        // Without a constant or a predicate the jump is marked unconditional; exactly one of the
        // three cases applies.
        jump.Set(13, 1, 1);
      }
      ReadTarget(line, jump);
    } else if (name == "alloc") {
      ReadAlloc(line, Add(kAlloc));
    } else if (name == "ret" || name == "cnop") {
      Add(name == "ret" ? kReturn : kNop);
    } else {
      return false;
    }
    return true;
  }

  // The reference holds only until the list grows again, so callers finish with it before they add
  // more.
  ControlFlow& Add(uint32_t opcode) {
    ControlFlow& added = flow_.emplace_back();
    added.Set(44, 4, opcode);
    added.line = line_;
    return added;
  }

  // Reads a letter and a number, such as "i5". On failure it returns 0, which fits every field.
  uint32_t ReadIndex(LineReader& line, std::string_view letter, uint32_t limit) {
    const std::optional<uint32_t> index = line.Accept(letter) ? line.Take<uint32_t>() : std::nullopt;
    if (!index || *index >= limit)
      return Fail("expected " + std::string(letter) + " and a number below " + std::to_string(limit)), 0;
    return *index;
  }
  void ReadBoolConstant(LineReader& line, ControlFlow& flow) {
    // The bit is the value the constant must have: "b3" sets it, "!b3" clears it.
    flow.Set(42, 1, !line.Accept("!"));
    const uint32_t index = ReadIndex(line, "b", 128);  // the eighth bit is the predicate-clean flag of other execs
    flow.Set(34, 8, index);
  }
  void ReadTarget(LineReader& line, ControlFlow& flow) {
    line.Accept(",");
    flow.target = line.Word();
    if (flow.target.empty()) Fail("a label is missing");
  }
  static void ReadYield(LineReader& line, ControlFlow& exec) {
    line.Accept(",");
    if (line.Accept("Yield=true")) exec.Set(15, 1, 1);
  }
  // The kind 2 has a different name in each shader type: "interpolators" for vertex shaders,
  // "colors" for the others.
  void ReadAlloc(LineReader& line, ControlFlow& alloc) {
    const std::string_view what = line.Word();
    const std::string_view values = type_ == ShaderType::kVertex ? "interpolators" : "colors";
    const uint32_t kind = what == "position" ? 1 : what == values ? 2 : what == "export" ? 3 : 0;
    if (!kind) Fail("no such allocation: " + std::string(what));
    alloc.Set(41, 2, kind);
    if (line.Accept("=")) alloc.Set(0, 3, line.Take<uint32_t>().value_or(0));
  }

  // The instruction joins the last exec; a full one goes on in another.
  Instruction& AddInstruction() {
    if (flow_.empty() || !flow_.back().IsExec()) {
      Fail("an instruction outside an exec");
      // Gives the rest of the method an exec to add to after the failure.
      Add(kExec);
    }
    if (flow_.back().instructions.size() == kInstructionsPerExec) {
      // The copy takes over condition, flags and opcode, so the continuation runs under the same
      // terms; only the instructions start anew.
      ControlFlow next = flow_.back();
      next.instructions.clear();
      const uint32_t opcode = next.opcode();
      if (opcode == kExecEnd || opcode == kCondExecEnd || opcode == kPredExecEnd || opcode == kCondExecCleanEnd) {
        // Only the last piece may end the program. An "exece" with 8 instructions becomes an
        // "exec" with 6 and an "exece" with 2.
        flow_.back().Set(44, 4, opcode - 1);
      }
      flow_.push_back(std::move(next));
    }
    Instruction& added = flow_.back().instructions.emplace_back();
    added.serialize = std::exchange(serialize_next_, false);
    added.line = line_;
    return added;
  }

  // Operands and destinations.

  Addressing ReadRegisterIndex(LineReader& line, uint32_t limit, uint32_t* index) {
    // The index is a bare number, as in "r5", or stands in brackets with an optional address
    // register, as in "[5+aL]".
    const bool bracket = line.Accept("[");
    const std::optional<uint32_t> number = line.Take<uint32_t>();
    if (!number || *number >= limit) Fail("expected a number below " + std::to_string(limit));
    *index = number.value_or(0) % limit;
    Addressing addressing = Addressing::kAbsolute;
    if (bracket && line.Accept("+")) {
      // Anything but a0 is taken for aL at first, and the next line checks that it is.
      addressing = line.Accept("a0") ? Addressing::kRelativeA0 : Addressing::kRelativeAL;
      if (addressing == Addressing::kRelativeAL && !line.Accept("aL")) Fail("expected a0 or aL");
    }
    if (bracket && !line.Accept("]")) Fail("expected ]");
    return addressing;
  }

  Operand ReadOperand(LineReader& line, size_t component_count) {
    Operand operand;
    // The parts come in a fixed order: sign, kind, "_abs", index, components, as in "-r3_abs.x".
    operand.negated = line.Accept("-");
    operand.constant = line.Accept("c");
    if (!operand.constant && !line.Accept("r")) Fail("expected a register or a constant");
    operand.absolute_value = line.Accept("_abs");
    operand.addressing = ReadRegisterIndex(line, operand.constant ? 256 : 64, &operand.index);
    if (!operand.constant) NoteRegister(operand.index);
    // Only an operand of four components may leave them out.
    if (!line.Accept(".")) {
      if (component_count != 4) Fail("this operand needs its components");
      return operand;
    }
    const std::string_view letters = line.Word();
    if (letters.empty() || letters.size() > component_count) return Fail("wrong number of components"), operand;
    // The last letter is repeated, so "xy" becomes x, y, y, y and a single "x" fills all four.
    for (size_t k = 0; k < 4; ++k) {  // the last one counts for those that are not named
      const size_t component = kComponentLetters.find(letters[std::min(k, letters.size() - 1)]);
      if (component == std::string_view::npos) return Fail("components are x, y, z and w"), operand;
      operand.components[k] = static_cast<uint8_t>(component);
    }
    return operand;
  }

  // The count is one above the highest index named, so r7 alone makes it 8. Relative registers
  // count with their base index only.
  void NoteRegister(uint32_t index) { register_count_ = std::max(register_count_, index + 1); }

  struct NamedExport {
    std::string_view name;
    uint32_t first, count;  // count 0: the name has no number
  };
  static std::span<const NamedExport> ExportsOf(ShaderType type) {
    // The longer names must stay ahead of "o", which would otherwise match their first letter.
    static constexpr NamedExport kVertex[] = {
        {"oPos", 62, 0}, {"oPts", 63, 0}, {"o", 0, 16}, {"eA", 32, 0}, {"eM", 33, 5}};
    static constexpr NamedExport kPixel[] = {{"oDepth", 61, 0}, {"oC", 0, 4}, {"eA", 32, 0}, {"eM", 33, 5}};
    return type == ShaderType::kVertex ? std::span<const NamedExport>(kVertex) : std::span<const NamedExport>(kPixel);
  }

  Destination ReadDestination(LineReader& line) {
    Destination destination;
    // All four components, unless ReadWriteMask finds a mask and starts again from none.
    destination.written = 15;
    if (line.Accept("r")) {
      const Addressing addressing = ReadRegisterIndex(line, 64, &destination.index);
      if (addressing == Addressing::kRelativeA0) Fail("registers are relative to aL only");
      destination.relative = addressing == Addressing::kRelativeAL;
      NoteRegister(destination.index);
    } else {
      destination.exported = true;
      const NamedExport* found = nullptr;
      for (const NamedExport& row : ExportsOf(type_)) {
        // Accept takes the name off the line, so the search must not try further rows after a
        // match.
        if (!found && line.Accept(row.name)) found = &row;
      }
      if (!found) return Fail("no such destination: " + std::string(line.Rest())), destination;
      // A missing number becomes the count itself, which the next check refuses. "eM2" gives 33 +
      // 2, 35.
      const uint32_t number = found->count ? line.Take<uint32_t>().value_or(found->count) : 0;
      if (found->count && number >= found->count) Fail("no such export");
      destination.index = found->first + number;
    }
    return destination;
  }

  void ReadWriteMask(LineReader& line, Destination& destination) {
    if (!line.Accept(".")) return;
    destination.written = 0;
    const std::string_view letters = line.Word();
    // A short mask lists components: "xz" gives 1 | 4, 5. A mask of four goes by place, as in
    // "x_1w", so each letter must stand at its own place, and zeros and ones are kept apart from
    // the computed components.
    for (size_t k = 0; k < letters.size(); ++k) {
      const size_t component = kComponentLetters.find(letters[k]);
      if (component != std::string_view::npos) {
        if (letters.size() == 4 && component != k) Fail("a result goes to the component that computed it");
        destination.written |= 1u << component;
      } else if (letters[k] == '0' || letters[k] == '1') {
        if (letters.size() != 4) return Fail("constants are written by place: all four components");
        (letters[k] == '0' ? destination.zeros : destination.ones) |= 1u << k;
      } else if (letters[k] != '_') {
        return Fail("components are x, y, z, w, 0, 1 and _");
      }
    }
  }

  // Arithmetic.

  void AssembleAlu(std::string_view name, LineReader& line, Predicate predicate, bool second_part) {
    AluPart part;
    // The suffix goes before the lookup, as the tables are searched for the bare name.
    part.saturated = name.ends_with("_sat");
    if (part.saturated) name.remove_suffix(4);
    bool scalar = false;
    // A nop takes up an instruction but fills neither part of it.
    if (name == "nop") {
      AddInstruction().alu.predicate = predicate;
      return;
    }
    const auto vector_row = std::ranges::find(kVectorOpcodes, name, &VectorOpcode::name);
    const auto scalar_row = std::ranges::find(kScalarOpcodes, name, &ScalarOpcode::name);
    if (vector_row != kVectorOpcodes.end()) {
      // The opcode is the row's place in its table, so the order of both tables is part of the
      // encoding.
      part.opcode = static_cast<uint32_t>(vector_row - kVectorOpcodes.begin());
      part.operand_count = vector_row->operands;
    } else if (scalar_row != kScalarOpcodes.end() && !name.empty()) {
      scalar = true;
      part.opcode = static_cast<uint32_t>(scalar_row - kScalarOpcodes.begin());
      part.operand_count = scalar_row->form == ScalarForm::kNoOperand             ? 0
                           : scalar_row->form == ScalarForm::kConstantAndRegister ? 2
                                                                                  : 1;
    } else {
      return Fail("no such instruction: " + std::string(name));
    }
    part.destination = ReadDestination(line);
    ReadWriteMask(line, part.destination);
    const bool two = scalar && scalar_row->form == ScalarForm::kTwoComponents;
    for (int i = 0; i < part.operand_count; ++i) {
      if (!line.Accept(",")) return Fail("an operand is missing");
      // A vector operand may name four components, while a scalar one names one, or two when its
      // form takes both from one register.
      part.operands[static_cast<size_t>(i)] = ReadOperand(line, scalar ? (two ? 2 : 1) : 4);
    }
    if (second_part) {
      // The part can only join an arithmetic instruction directly before it whose scalar half is
      // still free, and both halves share one predicate.
      if (!scalar || flow_.empty() || flow_.back().instructions.empty() || flow_.back().instructions.back().fetch ||
          flow_.back().instructions.back().alu.scalar ||
          !(flow_.back().instructions.back().alu.predicate == predicate)) {
        return Fail("the second part is a scalar one, behind a vector part with the same predicate");
      }
      flow_.back().instructions.back().alu.scalar = part;
      // Errors of the encoding are reported at the line that completed the instruction.
      flow_.back().instructions.back().line = line_;
    } else {
      AluInstruction& alu = AddInstruction().alu;
      alu.predicate = predicate;
      (scalar ? alu.scalar : alu.vector) = part;
    }
  }

  // Fetches.

  bool AssembleFetch(std::string_view name, LineReader& line, Predicate predicate) {
    if (name == "vfetch_full" || name == "vfetch_mini") {
      AssembleVertexFetch(name == "vfetch_mini", line, predicate);
      return true;
    }
    static constexpr std::string_view kDimensions[] = {"1D", "2D", "3D", "Cube"};
    for (const TextureOpcode& row : kTextureOpcodes) {
      // Without a dimension in its name an instruction is encoded as 2D, which is 1.
      if (!row.by_dimension && name == row.name) return AssembleTextureFetch(row, 1, line, predicate), true;
      for (uint32_t dimension = 0; row.by_dimension && dimension < 4; ++dimension) {
        // The rest of the name has to be exactly the dimension; "Cube" at the end gives 3.
        if (name.starts_with(row.name) && name.substr(row.name.size()) == kDimensions[dimension]) {
          return AssembleTextureFetch(row, dimension, line, predicate), true;
        }
      }
    }
    return false;
  }

  Instruction& AddFetch(const InstructionWords& words, Predicate predicate) {
    Instruction& fetch = AddInstruction();
    fetch.fetch = true;
    fetch.words = words;
    // The predicate's two bits lie in different words: whether there is one in the second, its
    // wanted value in the third.
    SetBits(fetch.words[1], 31, 1, predicate.active);
    SetBits(fetch.words[2], 31, 1, predicate.condition);
    return fetch;
  }

  // A fetch chooses a source for every component: x, y, z, w, 0, 1, or _ to keep what the register holds.
  void ReadFetchResult(LineReader& line, InstructionWords& words) {
    const Destination destination = ReadDestination(line);
    if (destination.exported) Fail("a fetch writes a register");
    SetBits(words[0], 12, 6, destination.index);
    SetBits(words[0], 18, 1, destination.relative);
    uint32_t selects = 0;
    std::string_view letters = "xyzw";
    if (line.Accept(".")) letters = line.Word();
    // A single "_" is short for keeping all four components.
    if (letters == "_") letters = "____";
    if (letters.size() != 4) return Fail("a fetch names all four components");
    for (uint32_t k = 0; k < 4; ++k) {
      // The place in this string is the code: x to w are 0 to 3, the constants 4 and 5, and "_" is
      // 7, with a space to fill place 6. "xy1_" gives 0xF48.
      const size_t select = std::string_view("xyzw01 _").find(letters[k]);
      if (select == std::string_view::npos) return Fail("components are x, y, z, w, 0, 1 and _");
      selects |= static_cast<uint32_t>(select) << (3 * k);
    }
    SetBits(words[1], 0, 12, selects);
  }

  void ReadFetchSource(LineReader& line, InstructionWords& words, size_t components, uint32_t first_bit) {
    const Operand source = ReadOperand(line, components);
    if (source.constant || source.negated || source.absolute_value) Fail("a fetch reads a plain register");
    SetBits(words[0], 5, 6, source.index);
    SetBits(words[0], 11, 1, source.addressing == Addressing::kRelativeAL);
    // Two bits for each component: one from bit 30 for vertices, up to three from bit 26 for
    // textures, so both end with the word.
    for (uint32_t k = 0; k < components; ++k) SetBits(words[0], first_bit + 2 * k, 2, source.components[k]);
  }

  void AssembleVertexFetch(bool mini, LineReader& line, Predicate predicate) {
    // Refers to the words inside the instruction just added, so the readers below fill them in
    // place.
    InstructionWords& words = AddFetch({}, predicate).words;
    SetBits(words[1], 30, 1, mini);
    ReadFetchResult(line, words);
    // A mini fetch names neither a source nor a constant of its own, so those bits stay zero.
    if (!mini) {
      if (!line.Accept(",")) return Fail("an operand is missing");
      ReadFetchSource(line, words, 1, 30);
      line.Accept(",");
      // The constants count down from 95 and lie in threes: vf0 gives 95, which is group 31 and
      // place 2, and vf95 gives 0 and 0.
      const uint32_t slot = 95 - ReadIndex(line, "vf", 96);
      SetBits(words[0], 20, 5, slot / 3);
      SetBits(words[0], 25, 2, slot % 3);
    }
    ReadOptions(line, words, EncodeVertexFetchOptions);
  }

  void AssembleTextureFetch(const TextureOpcode& row, uint32_t dimension, LineReader& line, Predicate predicate) {
    // Starts from the defaults, so options that the line leaves out keep their usual values.
    InstructionWords& words = AddFetch(kDefaultTextureFetch, predicate).words;
    SetBits(words[0], 0, 5, row.opcode);
    SetBits(words[2], 14, 2, dimension);
    if (row.has_result) {
      ReadFetchResult(line, words);
      if (!line.Accept(",")) return Fail("an operand is missing");
    }
    // Unless the row gives a number, the dimension decides: 1D reads one coordinate, 2D two, 3D
    // and Cube three.
    ReadFetchSource(line, words, row.coordinates ? row.coordinates : std::min(dimension + 1, 3u), 26);
    if (row.has_result) {
      line.Accept(",");
      SetBits(words[0], 20, 5, ReadIndex(line, "tf", 32));
    }
    ReadOptions(line, words, EncodeTextureFetchOptions);
  }

  void ReadOptions(LineReader& line, InstructionWords& words,
                   std::optional<std::string> (*encode)(std::string_view, InstructionWords*)) {
    line.Accept(",");
    if (const auto reason = encode(line.Rest(), &words)) Fail(*reason);
    // The encoder has read the rest as a whole, so it is taken off the line here; otherwise
    // AssembleLine would report it.
    line.Accept(line.Rest());
  }

  // The program's words: control flow in pairs of three words, then the instructions.

  std::vector<uint32_t> Encode() {
    if (flow_.empty()) return Fail("no instructions"), std::vector<uint32_t>();
    // Two control flow instructions share three words, so an odd count gets an empty one, whose
    // opcode 0 is a nop.
    if (flow_.size() % 2) flow_.emplace_back();
    // Addresses count in units of three words, the size of an instruction. A pair of control flow
    // instructions fills one unit, so with four of them the instructions start at 2.
    uint32_t address = static_cast<uint32_t>(flow_.size() / 2);
    std::vector<uint32_t> instructions;
    for (ControlFlow& flow : flow_) {
      // Errors found from here on belong to the line that added this entry, not to the last one
      // read.
      line_ = flow.line;
      if (!flow.target.empty()) {
        const auto label = labels_.find(flow.target);
        if (label == labels_.end()) return Fail("no such label: " + flow.target), std::vector<uint32_t>();
        flow.Set(0, 13, label->second);
      }
      if (!flow.IsExec()) continue;
      flow.Set(0, 12, address);
      flow.Set(12, 3, flow.instructions.size());
      for (size_t j = 0; j < flow.instructions.size(); ++j) {
        const Instruction& instruction = flow.instructions[j];
        // The low bit tells a fetch from arithmetic, the high one asks to serialize.
        flow.Set(static_cast<uint32_t>(16 + 2 * j), 2,
                 (instruction.fetch ? 1u : 0u) | (instruction.serialize ? 2u : 0u));
        const InstructionWords words = EncodeInstruction(instruction);
        instructions.insert(instructions.end(), words.begin(), words.end());
      }
      address += static_cast<uint32_t>(flow.instructions.size());
    }
    std::vector<uint32_t> words;
    for (size_t i = 0; i < flow_.size(); i += 2) {
      const uint64_t first = flow_[i].bits, second = flow_[i + 1].bits;
      words.push_back(static_cast<uint32_t>(first));
      // The middle word holds the upper 16 bits of the first instruction in its low half and the
      // lower 16 bits of the second in its high half.
      words.push_back(static_cast<uint32_t>(first >> 32) | static_cast<uint32_t>(second << 16));
      words.push_back(static_cast<uint32_t>(second >> 16));
    }
    words.insert(words.end(), instructions.begin(), instructions.end());
    return words;
  }

  InstructionWords EncodeInstruction(const Instruction& instruction) {
    if (instruction.fetch) return instruction.words;
    line_ = instruction.line;
    InstructionWords words;
    // The namespace is needed because the class has an Encode of its own that hides the free
    // function.
    if (const auto reason = microcode::Encode(instruction.alu, &words)) Fail(*reason);
    return words;
  }

  const ShaderType type_;
  std::vector<ControlFlow> flow_;
  // Places in `flow_`, not word addresses.
  std::map<std::string, size_t> labels_;
  bool serialize_next_ = false;
  uint32_t register_count_ = 0;
  int line_ = 0;
  std::string error_;
};

}  // namespace

// Each program gets a fresh assembler, so no labels or errors carry over.
Program Assemble(ShaderType type, std::string_view text) { return Assembler(type).Run(text); }

}  // namespace microcode
