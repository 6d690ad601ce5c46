/*
 * Checks what ShaderTranslator does around its hooks: their order and arguments, and how results
 * and errors reach a translation. Recorder overrides the hooks to write a line for each call, and
 * the tests compare these lines after running a small shader. It can also report errors while a
 * module begins, which shows what an error does to the result and whether it outlives the next
 * attempt.
 */
#include <fmt/format.h>

#include "graphics/microcode/shader_translator.h"
#include "tests/graphics/microcode/shaders.h"

using namespace rex::graphics;

namespace {

// Writes down which hooks it was called through.
class Recorder : public ShaderTranslator {
 public:
  std::vector<std::string> calls;
  // Copied from the base class in BeginModule, as the tests can't see it there.
  uint32_t registers = 0;
  // Set by a test before translating. They stay until the test removes them, so a second
  // translation reports them again.
  std::vector<TranslationError> errors_to_report;

 private:
  template <typename... Arguments>
  void Note(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
    calls.push_back(fmt::format(text, std::forward<Arguments>(arguments)...));
  }

  void ResetState() override {
    ShaderTranslator::ResetState();
    // Replacing the list, rather than adding to it, leaves the calls of the latest translation
    // alone in it.
    calls = {"reset"};
  }
  void BeginModule() override {
    Note("begin module");
    registers = register_count;
    for (const TranslationError& error : errors_to_report) EmitTranslationError(error.message, error.is_fatal);
  }
  std::vector<uint8_t> FinishModule() override {
    Note("finish module");
    // An error that comes this late isn't kept: the first test expects no errors at all, although
    // this one is fatal.
    EmitTranslationError("too late", true);
    return {1, 2, 3};
  }
  void AfterModule() override { Note("after module"); }
  void TakeControlFlowPairs(std::vector<ControlFlowInstruction> all) override { Note("{} instructions", all.size()); }
  void OnLabel(uint32_t cf) override { Note("label {}", cf); }
  void OnNop(uint32_t cf) override { Note("nop {}", cf); }
  void OnControlFlowBegin(uint32_t cf) override { Note("begin {}", cf); }
  void OnControlFlowEnd(uint32_t cf) override { Note("end {}", cf); }
  void OnExecBegin(const ExecInfo& exec) override { Note("exec {} begins", exec.cf_index); }
  void OnExecEnd(const ExecInfo& exec) override { Note("exec {} ends", exec.cf_index); }
  void OnLoopStart(const LoopStartInfo& loop) override { Note("loop to {}", loop.target_address); }
  void OnLoopEnd(const LoopEndInfo& loop) override { Note("loop end to {}", loop.target_address); }
  void OnCall(const CallInfo& call) override { Note("call {}", call.target_address); }
  void OnReturn(const ReturnInfo& info) override { Note("return {}", info.cf_index); }
  void OnJump(const JumpInfo& jump) override { Note("jump {}", jump.target_address); }
  void OnAlloc(const AllocInfo& alloc, uint8_t pending) override {
    // The cast gives fmt a plain number to print. In the test below an export shows as 3 and the
    // position as 1.
    Note("alloc {} with {}", static_cast<uint32_t>(alloc.alloc_type), pending);
  }
  void OnVertexFetch(const VertexFetchInfo& fetch) override { Note("fetch vertex {}", fetch.operands[1].index); }
  void OnTextureFetch(const TextureFetchInfo& fetch) override { Note("fetch texture {}", fetch.operands[1].index); }
  void OnAlu(const AluInfo& alu, uint8_t pending) override { Note("{} with {}", alu.vector_opcode_name, pending); }
};

}  // namespace

// The jump target gives a label call before control flow instruction 3 begins. The text has five
// control flow instructions, and a nop fills the last pair, hence six in the list and "nop 5". The
// mini fetch names no buffer and reports that of the full fetch before it.
TEST(ShaderTranslator, CallsTheHooksInOrder) {
  const std::unique_ptr<Shader> shader = AnalyzedShader(ShaderType::kVertex, R"(
alloc export=1
exec
vfetch_full r0, r0.x, vf90
vfetch_mini r1, Offset=1
max eM0, r0, r0
add eM1, r0, r0
mul r0, r0, r[2+aL]
tfetch2D r0, r0.xy, tf7
jmp last
label last
alloc position
exece
)");
  Recorder translator;
  Shader::Translation* translation = shader->TranslationFor(5);
  EXPECT_TRUE(translator.TranslateAnalyzedShader(*translation));
  // The number after "with" has a bit for each eM register written since the last alloc, without
  // the current instruction's own write. So max, which writes eM0, has 0, add has 1, and mul has 3
  // after eM0 and eM1. The second alloc still gets the 3.
  EXPECT_EQ(translator.calls,
            (std::vector<std::string>{
                "reset",      "begin module",   "6 instructions",                                             //
                "begin 0",    "alloc 3 with 0", "end 0",                                                      //
                "begin 1",    "exec 1 begins",  "fetch vertex 5", "fetch vertex 5",                           //
                "max with 0", "add with 1",     "mul with 3",     "fetch texture 7", "exec 1 ends", "end 1",  //
                "begin 2",    "jump 3",         "end 2",                                                      //
                "label 3",    "begin 3",        "alloc 1 with 3", "end 3",                                    //
                "begin 4",    "exec 4 begins",  "exec 4 ends",    "end 4",                                    //
                "begin 5",    "nop 5",          "end 5",          "finish module",   "after module"}));
  EXPECT_EQ(translator.registers, 64u);  // any of them may be reached through aL
  EXPECT_EQ(translation->translated_binary, (std::vector<uint8_t>{1, 2, 3}));
  EXPECT_TRUE(translation->is_translated && translation->errors.empty());
}

TEST(ShaderTranslator, KeepsErrorsWithTheirTranslation) {
  const std::unique_ptr<Shader> shader = ShaderFromWords(ShaderType::kPixel, {});
  Recorder translator;
  bool created = false;
  Shader::Translation* translation = shader->TranslationFor(1, &created);
  EXPECT_TRUE(created);
  // Asking again with the same number must find the same object and report that nothing was
  // created.
  EXPECT_EQ(shader->TranslationFor(1, &created), translation);
  EXPECT_FALSE(created);
  EXPECT_FALSE(translator.TranslateAnalyzedShader(*translation));  // not analysed
  EXPECT_FALSE(translation->is_translated);

  rex::string::StringBuffer text;
  std::string reason;
  ASSERT_TRUE(shader->AnalyzeUcode(text, reason));
  // The fatal error makes the translation fail, yet the small one before it is kept too, in the
  // order of reporting.
  translator.errors_to_report = {{false, "small"}, {true, "large"}};
  EXPECT_FALSE(translator.TranslateAnalyzedShader(*translation));
  // Stops the test on a wrong size, because the next line reads the second element.
  ASSERT_EQ(translation->errors.size(), 2u);
  EXPECT_EQ(translation->errors[1].message, "large");
  // Translated and valid are different things: the attempt ran to its end, but its result can't be
  // used.
  EXPECT_TRUE(translation->is_translated && !translation->is_valid);

  translator.errors_to_report.pop_back();
  EXPECT_TRUE(translator.TranslateAnalyzedShader(*translation));  // again, and better
  // One error and not three: a new attempt drops those of the attempt before.
  EXPECT_EQ(translation->errors.size(), 1u);
}
