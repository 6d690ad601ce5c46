// Translates the game's shaders into SPIR-V modules for Vulkan.
//
//   SpirvShaderTranslator translator(device_caps);
//   VertexModification modification = VertexModification::From(translator.DefaultVertexModification(0, 0));
//   modification.interpolator_mask = 3;
//   Shader::Translation* translation = shader.TranslationFor(modification.Word());
//   if (translator.TranslateAnalyzedShader(*translation)) ...  // translation->translated_binary is the module
//
// A module has one function, main. Every guest register is an element of one array there; guest control flow is a loop
// around a switch by address. What a draw binds for it:
//
//   set 0  binding 0  xe_shared_memory             the guest's physical memory
//   set 1  binding 0  xe_uniform_system_constants  SystemConstantBlock
//          binding 1  xe_uniform_float_constants   of a vertex shader: those that it reads, one after the other
//          binding 2  xe_uniform_float_constants   of a pixel shader
//          binding 3  xe_uniform_bool_loop_constants, 4  xe_uniform_fetch_constants
//   set 2 (vertex shaders) and 3 (pixel shaders): the textures, then the samplers
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "graphics/microcode/shader_translator.h"
#include "graphics/microcode/spirv_shader.h"
#include "graphics/spirv/modification.h"
#include "graphics/spirv/module_state.h"
#include "graphics/spirv/system_constants.h"

namespace rex::graphics {

class SpirvShaderTranslator : public ShaderTranslator, protected ModuleState {
 public:
  struct DeviceCaps {
    explicit DeviceCaps(bool all = false);

    uint32_t spirv_version;  // the version word: 0x10300 is 1.3
    uint32_t max_storage_buffer_range;
    bool full_draw_index_uint32;  // else shaders of indexed draws may have to read their index themselves
    bool vertex_pipeline_stores;
    bool fragment_stores;
    bool image_view_format_swizzle;  // image views apply the textures' swizzles; else the shaders do
    bool signed_zero_inf_nan_preserve_float32;
    bool denorm_flush_to_zero_float32;
    bool rounding_mode_rte_float32;
    bool fragment_shader_sample_interlock;  // per sample instead of per pixel
    bool demote_to_helper_invocation;
    bool sample_rate_shading;
  };

  explicit SpirvShaderTranslator(const DeviceCaps& caps) : device_caps(caps) {}

  uint64_t DefaultVertexModification(uint32_t dynamic_register_count, uint32_t host_vertex_shader_type) override;
  uint64_t DefaultPixelModification(uint32_t dynamic_register_count) override;

  // The console's small floating-point formats in a module: codes in the low bits of a word, or in a packed one from
  // bit `offset` on. `glsl` is the module's GLSL.std.450. Clamped values lie in the format's range.
  static spv::Id EncodeFloat7e3(SpirvBuilder& builder, spv::Id value, spv::Id glsl);
  static spv::Id EncodeClampedFloat7e3(SpirvBuilder& builder, spv::Id value, spv::Id glsl);
  static spv::Id DecodeFloat7e3(SpirvBuilder& builder, spv::Id packed, uint32_t offset, bool as_bits, spv::Id glsl);
  static spv::Id EncodeClampedFloat20e4(SpirvBuilder& builder, spv::Id value, bool rounds, bool half_scale,
                                        spv::Id glsl);
  static spv::Id DecodeFloat20e4(SpirvBuilder& builder, spv::Id packed, uint32_t offset, bool half_scale, bool as_bits,
                                 spv::Id glsl);

  // Settings, fixed before the first translation.
  const DeviceCaps device_caps;
  bool msaa_2x_native_with_targets = true;  // two samples lie as on the console
  bool msaa_2x_native_without_targets = true;
  bool edram_fragment_interlock = false;  // pixel shaders test, blend and write into xe_edram themselves
  uint32_t draw_resolution_scale_x = 1;
  uint32_t draw_resolution_scale_y = 1;
  float static_resolution_scale_x = 1;
  float static_resolution_scale_y = 1;
  bool resolution_scale_in_constants = false;  // instead of the static one

 protected:
  void ResetState() override;
  uint32_t ModificationRegisterCount() const override;
  void BeginModule() override;
  std::vector<uint8_t> FinishModule() override;
  void AfterModule() override;

  void OnLabel(uint32_t cf_index) override;
  void OnExecBegin(const ExecInfo& exec) override;
  void OnExecEnd(const ExecInfo& exec) override;
  void OnLoopStart(const LoopStartInfo& loop) override;
  void OnLoopEnd(const LoopEndInfo& loop) override;
  void OnJump(const JumpInfo& jump) override;
  void OnAlloc(const AllocInfo& alloc, uint8_t pending_exports) override;
  void OnVertexFetch(const VertexFetchInfo& fetch) override;
  void OnTextureFetch(const TextureFetchInfo& fetch) override;
  void OnAlu(const AluInfo& alu, uint8_t pending_exports) override;

  using Id = spv::Id;

  // What memory exports are made of. No instruction is translated into one yet: a subclass may.
  void StoreUint32ToSharedMemory(Id value, Id word_address, Id mask = 0);
  Id GpuSwap128(Id value, Id endian);  // four words, also swapped among each other

 private:
  // What the shader is, and what is asked of it.
  bool IsPixelShader() const { return shader().type == ShaderType::kPixel; }
  VertexModification vertex_modification() const { return VertexModification::From(current_translation->modification); }
  PixelModification pixel_modification() const { return PixelModification::From(current_translation->modification); }
  HostVertexShaderKind host_vertex_shader_type() const {
    return IsPixelShader() ? HostVertexShaderKind::kPlainVertex : vertex_modification().host_vertex_shader_type;
  }
  bool IsDomainForm() const {
    const HostVertexShaderKind type = host_vertex_shader_type();
    return type >= HostVertexShaderKind::kIsolineDomain1 && type <= HostVertexShaderKind::kQuadDomainFromType18;
  }
  bool IsComputeForm() const { return host_vertex_shader_type() == HostVertexShaderKind::kCompute; }
  bool IsPointForm() const { return host_vertex_shader_type() == HostVertexShaderKind::kPointExpansion; }
  bool IsRectangleForm() const { return host_vertex_shader_type() == HostVertexShaderKind::kRectangleExpansion; }
  bool UsesMemoryExport() const;  // the shader exports, and its stage may store

  // module_setup.cpp
  void MakeTypesAndConstants();
  Id DeclareVariable(Id type, const std::string& name, Id initial_value = 0);
  void DeclareMainVariables();
  void BeginMainLoop();
  spv::Block* AddMainSwitchCase(uint32_t cf_index);
  void AllowMemoryExportOnlyIf(Id condition);
  // GLSL.std.450, where the result is of the first operand's type.
  Id CallGlsl(GLSLstd450 instruction, Id a) const;
  Id CallGlsl(GLSLstd450 instruction, Id a, Id b) const;
  Id CallGlsl(GLSLstd450 instruction, Id a, Id b, Id c) const;
  Id ClampToUnit(Id value) const;  // to 0..1, a NaN to 0

  // module_resources.cpp
  struct BlockMember {
    const char* name;
    Id type;
    uint32_t offset;
  };
  Id MakeArray(Id element, uint32_t size, uint32_t stride);  // stride 0: without a layout
  Id MakeBlock(const char* name, std::span<const BlockMember> members);
  Id DeclareResource(spv::StorageClass storage_class, Id type, const char* name, uint32_t set, uint32_t binding);
  Id DeclareUniformBlock(const char* block_name, std::span<const BlockMember> members, const char* name,
                         uint32_t binding);
  Id DeclareStorageBuffer(const char* block_name, const char* member_name, const char* name,
                          const std::vector<spv::Decoration>& member_decorations, uint32_t binding,
                          uint32_t buffer_count);
  void DeclareSystemConstants();
  void DeclareGuestConstants();
  void DeclareSharedMemory();
  Id DeclareInputOrOutput(spv::StorageClass storage_class, Id type, const char* name, uint32_t location);
  Id DeclareBuiltIn(spv::StorageClass storage_class, Id type, const char* name, spv::BuiltIn built_in);
  Id SystemConstantIndex(SystemConstant member) const { return builder->makeIntConstant(static_cast<int>(member)); }
  Id LoadSystemConstant(SystemConstant member) const;
  Id LoadSystemConstant(SystemConstant member, uint32_t element) const;  // of a vector or an array
  Id LoadFetchConstantWord(uint32_t word) const;                         // six for each of the 32 fetch constants
  Id TestSystemFlags(uint32_t mask) const;                               // any of them set

  // module_completion.cpp
  void FinishMainLoop();
  void AddEntryPoint();
  spv::ExecutionModel AddFragmentModes();
  spv::ExecutionModel AddDomainModes();
  void ExportToMemory(uint8_t registers);

  // control_flow.cpp
  void EnsureBuildPointAvailable();
  spv::Block* OpenSelection(Id condition, bool value, uint32_t selection_control);  // gives its merge block
  void CloseSelection(spv::Block*& merge_block);
  void CloseInstructionPredication();
  void CloseExecConditionals();
  void UpdateExecConditionals(ConditionKind kind, uint32_t bool_constant_index, bool condition);
  Id LoadBoolConstant(uint32_t index) const;
  Id LoadLoopConstant(uint32_t index) const;
  bool HasMainSwitch() const;
  void GoToAddress(uint32_t cf_index);
  void EndProgram();
  Id PushLoopValue(Id stack, Id value);
  void ClearMemoryExportData(uint8_t registers);

  // operands.cpp
  void UpdateInstructionPredication(bool is_predicated, bool condition);
  Id StorageAddressIndex(AddressingMode addressing, uint32_t index, bool is_float_constant);
  uint32_t PackedFloatConstant(uint32_t index) const;
  Id LoadOperandStorage(const OperandInfo& operand);  // all four components, as they are
  Id SelectOperandComponents(Id storage, const OperandInfo& operand, uint32_t mask);
  Id ApplyOperandModifiers(Id value, const OperandInfo& operand, bool invert_negate = false,
                           bool force_absolute = false);
  Id LoadOperandComponents(Id storage, const OperandInfo& operand, uint32_t mask, bool invert_negate = false,
                           bool force_absolute = false);
  std::pair<Id, Id> LoadOperandScalarPair(Id storage, const OperandInfo& operand);
  Id AbsoluteOperand(Id value, const OperandInfo& operand);
  static uint32_t IdenticalOperandComponents(const OperandInfo& a, const OperandInfo& b);
  Id ZeroIfAnyFactorZero(Id product, Id absolute_a, Id absolute_b);
  void StoreResult(const ResultInfo& result, Id value, bool sets_up_export_stream = false);
  Id FindResultVariable(const ResultInfo& result, bool sets_up_export_stream);
  void NoteWrittenTarget(Id written_mask, uint32_t index);
  Id BuildResult(const ResultInfo& result, Id value, uint32_t used_components, uint32_t target_size);
  Id InsertResult(const ResultInfo& result, Id value, uint32_t used_components, uint32_t write_mask, Id current);
  Id ClampPointSize(Id point_size_edge_flag_kill_vertex);
  void KillPixel(Id condition, uint8_t pending_exports);

  // vector_operations.cpp
  struct VectorOperands {
    std::span<const OperandInfo, 3> info;
    std::array<Id, 3> storage;
  };
  Id TranslateVectorOperation(const AluInfo& alu, uint8_t pending_exports, bool& writes_predicate);
  Id TranslateVectorValue(VectorOpcode opcode, const VectorOperands& operands, uint32_t used);
  Id LoadOperand(const VectorOperands& operands, uint32_t i, uint32_t mask);
  Id MultiplyOperands(const VectorOperands& operands, uint32_t used);
  Id TranslateDotProduct(const VectorOperands& operands, uint32_t component_count);
  Id TranslateCube(const VectorOperands& operands, uint32_t used);
  Id TranslateMax4(const VectorOperands& operands);
  Id TranslateDst(const VectorOperands& operands, uint32_t used);
  Id TranslateSetpPush(VectorOpcode opcode, const VectorOperands& operands, uint32_t used);
  Id JoinComponents(const std::vector<Id>& parts);
  void StoreAddressRegister(Id value);

  // scalar_operations.cpp
  Id TranslateScalarOperation(const AluInfo& alu, const std::array<Id, 2>& storage, uint8_t pending_exports,
                              bool& writes_predicate);
  Id TranslateScalarValue(ScalarOpcode opcode, Id a, Id b);
  Id MultiplyScalars(Id a, Id b);
  Id ReplaceInfinities(Id value, uint32_t positive_bits, uint32_t negative_bits);
  Id TranslateMulsPrev2(Id a, Id b);
  Id TranslateSetp(ScalarOpcode opcode, Id a);

  // vertex_fetch.cpp
  static uint32_t VertexFetchWordsNeeded(uint32_t data_format, uint32_t used_components);
  Id LocateVertexElement(const VertexFetchInfo& fetch);
  Id DecodeVertexElement(const VertexFetchInfo& fetch, Id words, uint32_t word_mask, uint32_t used);
  Id DecodeHalves(Id words, uint32_t word_mask, uint32_t used);
  Id NormalizeVertexElement(const VertexFetchInfo& fetch, Id value, const std::array<uint8_t, 4>& widths,
                            uint32_t used);

  // texture_fetch.cpp
  struct TextureAccess {
    const TextureFetchInfo& fetch;
    uint32_t fetch_constant = 0;
    uint32_t needed = 0;  // mask of the result's components that are to be found
    // The console's volumes may be layers of a 2D texture on the host.
    Id is_volume = 0;                    // of 3D fetches, a bool
    std::array<Id, 3> size = {};         // in texels; 0 where nobody asks for it
    std::array<Id, 3> coordinates = {};  // normalized, but for a layer; of a cube, the direction
  };
  using TextureResult = std::array<Id, 4>;
  bool SetTextureRegister(const TextureFetchInfo& fetch);
  void TranslateTextureFetch(const TextureFetchInfo& fetch, TextureResult& result);
  void TranslateGradients(const TextureAccess& access, TextureResult& result);
  Id LoadTextureWord(const TextureAccess& access, uint32_t word) const;  // of the fetch constant

  // texture_bindings.cpp
  uint32_t FindOrAddTextureBinding(uint32_t fetch_constant, uint32_t dimension, bool is_signed);
  uint32_t FindOrAddSamplerBinding(uint32_t fetch_constant, uint32_t mag_filter, uint32_t min_filter,
                                   uint32_t mip_filter, uint32_t aniso_filter);
  Id DeclareTextureResource(Id type, const std::string& name);

  // texture_coordinates.cpp
  struct TextureScale;
  void LoadTextureSize(TextureAccess& access, uint32_t axes);
  void LoadTextureCoordinates(TextureAccess& access, uint32_t axes);
  TextureScale LoadTextureScale(const TextureAccess& access);
  void TranslateWeights(TextureAccess& access, TextureResult& result);
  void PrepareTextureCoordinates(TextureAccess& access, bool is_sampled);
  void PrepareLayerOrDepth(TextureAccess& access, float offset);
  void PrepareCubeDirection(TextureAccess& access, float offset);

  // texture_sampling.cpp
  struct TextureViews;
  struct TextureLevel;
  struct TextureSamples;
  TextureViews LoadTextureViews(const TextureAccess& access, uint32_t dimension);
  Id LoadTextureSampler(const TextureAccess& access, uint32_t mip_filter, uint32_t aniso_filter);
  Id LoadTextureSigns(const TextureAccess& access) const;
  bool ComputesLod(const TextureFetchInfo& fetch) const;
  void TranslateComputedLod(TextureAccess access, TextureResult& result);
  Id QueryTextureLodSignedOrUnsigned(const TextureViews& views, Id sampler, Id coordinates, Id is_signed);
  void TranslateSample(TextureAccess access, TextureResult& result);
  TextureLevel ChooseTextureLevel(const TextureAccess& access);
  std::array<Id, 2> LoadTextureGradients(const TextureAccess& access, TextureLevel& level);
  TextureSamples SampleTexturePair(const TextureViews& views, Id sampler, Id coordinates, const TextureLevel& level);
  TextureSamples SampleVolume(const TextureAccess& access, TextureViews views, Id sampler, const TextureLevel& level);
  TextureSamples SampleLayers(const TextureAccess& access, const TextureViews& views, Id sampler,
                              const TextureLevel& level);
  Id BlendsLayers(const TextureAccess& access, const TextureLevel& level);
  Id SwizzleSample(const TextureAccess& access, const TextureSamples& samples, uint32_t component, Id is_signed);
  Id ConvertSample(Id value, Id sign);

  // shared_memory.cpp
  struct SharedMemoryPlace {
    Id buffer_index;
    Id word;
  };
  uint32_t SharedMemoryBufferCountLog2() const;
  SharedMemoryPlace FindInSharedMemory(Id word_address);
  Id LoadUint32FromSharedMemory(Id word_address);
  Id GpuSwap32(Id value, Id endian);  // a word, or a vector of them
  Id PwlGammaToLinear(Id value, bool is_clamped);
  Id LinearToPwlGamma(Id value, bool is_clamped);

  // vertex_stage.cpp
  void DeclareVertexInterface();
  void DeclarePerVertexOutput();
  uint32_t UserClipPlaneCount() const;
  uint32_t ClipDistanceCount() const;
  uint32_t CullDistanceCount() const;
  bool WritesPointSize() const;
  bool KillsVertices() const;
  Id InitialPointSizeEdgeFlagKillVertex();
  void BeginVertexMain();
  void ClearRegistersAndInterpolators();
  void StoreRegisterComponent(uint32_t index, uint32_t component, Id value);
  Id LoadHostVertexIndex();
  Id CloseLineLoop(Id index);
  Id LoadVertexIndex();
  Id LoadExpandedIndex(Id position);
  Id LoadGuestIndex(Id position);
  Id ClampIndexToFloat(Id index);
  void FinishVertexMain();
  void StoreUserClipDistances(Id xyz, Id w);
  Id KillVertex(Id w);
  Id ExpandPoint(Id xyz, Id w);

  // vertex_forms.cpp
  void LoadDomainRegisters();
  void LoadComputeRegisters();
  Id LoadComputeIndex(Id position);
  Id LoadComputeIndexAsFloat(Id position);
  Id IsNoResetIndex(Id index);
  void ExpandComputeList(Id position, Id vertex);

  // rectangle_form.cpp
  struct RectangleValue {
    Id output;
    Id saved;  // by guest vertex
  };
  void DeclareRectangleVariables();
  Id RectangleVertexPosition(Id host_index, Id guest_vertex);
  void FinishRectangle();
  std::vector<RectangleValue> ListRectangleValues();
  void RestartGuestProgram(Id guest_vertex);
  void PutOutRectangleCorner(const std::vector<RectangleValue>& values);

  // fragment_stage.cpp
  bool HasLateResults() const;
  bool GeneratesParameters() const;
  bool ConvertsDepthToFloat24() const;
  bool ConvertsDepthPerSample() const;
  bool MayReduceCoverage() const;
  bool ExportsAtScaledResolution() const;
  void DeclareFragmentInterface();
  void BeginFragmentMain();
  void StoreSampleMask(Id mask);
  void ChooseExportingPixels();
  Id ExtractMsaaSamples();
  Id LoadFragmentCoord(uint32_t component);
  Id LoadPixelPositionScaleReciprocal(uint32_t component);
  Id GenerateParameters();

  // fragment_epilogue.cpp
  void FinishFragmentMain();
  void KillIf(Id condition);
  Id LoadAlpha();
  Id PassesAlphaTest();
  void ConvertAlphaToCoverage();
  Id CoverSamplesByAlpha(Id mask, Id offsets);
  Id AlphaToCoverageSample(Id mask, uint32_t sample, uint32_t host_sample, Id dither, Id alpha, float threshold,
                           float step);
  void FinishColor(uint32_t target);
  void FinishDepth();

  // fragment_interlock.cpp
  void BeginFragmentInterlock();
  void FinishFragmentInterlock();
  void DropSamplesByAlpha();
  void WriteLateDepthStencil();

  // edram_addresses.cpp
  uint32_t EdramWordCount() const;
  void LoadFsiSampleMask(Id samples_log2);
  void ComputeEdramAddresses(Id samples_log2);
  Id OffsetEdramSampleAddress(Id first_sample, uint32_t sample, Id is_64bpp);
  Id EdramWord(Id address);  // a pointer

  // edram_depth_stencil.cpp
  struct DepthStencilTest;
  bool TestsDepthEarly() const;
  void EmitFsiDepthStencil(Id samples_log2, bool guard_by_coverage);
  void LoadTestedDepth(DepthStencilTest& test);
  void TestSamples(DepthStencilTest& test, std::array<Id, 4>& late_words);
  Id TestSample(const DepthStencilTest& test, uint32_t sample);
  void WriteDepthStencil(Id pointer, Id word, Id is_changed, uint32_t sample);
  Id PassesComparison(Id value, Id reference, Id bits, uint32_t less_bit);
  Id EncodeSampleDepth(const DepthStencilTest& test, uint32_t sample);
  Id ApplyStencilOperation(Id operation, Id stencil, Id reference);

  // edram_colors.cpp
  template <size_t kCount>
  class FormatSwitch;
  std::array<Id, 4> DecodeEdramColor(Id first_word, Id second_word, Id format);
  std::array<Id, 2> EncodeEdramColor(Id color, Id format);

  // edram_blending.cpp
  struct BlendInputs;
  struct EdramTarget;
  void WriteEdramColors();
  void WriteEdramTarget(EdramTarget& target, const std::array<Id, 4>& is_covered);
  Id EdramSampleWord(const EdramTarget& target, uint32_t sample, uint32_t word);  // a pointer
  std::array<Id, 2> ReadEdramSample(const EdramTarget& target, uint32_t sample);
  void WriteEdramSample(const EdramTarget& target, uint32_t sample, std::array<Id, 2> words,
                        const std::array<Id, 2>& old_words);
  void BlendEdramSamples(const EdramTarget& target, Id blending, const std::array<Id, 4>& is_covered);
  Id ClampIfFlagged(Id value, Id condition, Id minimum, Id maximum);
  Id EmitFsiBlend(const BlendInputs& inputs, Id equation);
  Id BlendFactorTerm(const BlendInputs& inputs, Id value, Id factor);

  std::vector<uint32_t> uint_vector_temp;  // for the components of a shuffle
};

}  // namespace rex::graphics
