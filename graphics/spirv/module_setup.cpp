// The start of every module: types and constants, and main with its variables.
#include <string>

#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {
namespace {

// The module header keeps the tool in the upper half and its version in the lower: 0x00080001.
constexpr uint32_t kGenerator = 8u << 16 | 1u;  // the registered number of glslang's builder, and our version

}  // namespace

// One switch sets both extremes: everything on with SPIR-V 1.5, or nothing optional with SPIR-V
// 1.0 and storage buffers of 128 MiB.
SpirvShaderTranslator::DeviceCaps::DeviceCaps(bool all)
    : spirv_version(all ? spv::Spv_1_5 : spv::Spv_1_0),
      max_storage_buffer_range(all ? 0xFFFFFFFF : 0x8000000),
      full_draw_index_uint32(all),
      vertex_pipeline_stores(all),
      fragment_stores(all),
      image_view_format_swizzle(all),
      signed_zero_inf_nan_preserve_float32(all),
      denorm_flush_to_zero_float32(all),
      rounding_mode_rte_float32(all),
      fragment_shader_sample_interlock(all),
      demote_to_helper_invocation(all),
      sample_rate_shading(all) {}

// Modifications.

uint64_t SpirvShaderTranslator::DefaultVertexModification(uint32_t dynamic_register_count,
                                                          uint32_t host_vertex_shader_type) {
  VertexModification modification;
  // The masks match the widths of the bit fields. Larger values wrap instead of saturating: 256
  // registers would become 0.
  modification.dynamic_register_count = dynamic_register_count & 0xFF;
  modification.host_vertex_shader_type = static_cast<HostVertexShaderKind>(host_vertex_shader_type & 0xF);
  return modification.Word();
}

uint64_t SpirvShaderTranslator::DefaultPixelModification(uint32_t dynamic_register_count) {
  PixelModification modification;
  modification.dynamic_register_count = dynamic_register_count & 0xFF;
  return modification.Word();
}

uint32_t SpirvShaderTranslator::ModificationRegisterCount() const {
  return static_cast<uint32_t>(IsPixelShader() ? pixel_modification().dynamic_register_count
                                               : vertex_modification().dynamic_register_count);
}

// The module.

void SpirvShaderTranslator::ResetState() {
  ShaderTranslator::ResetState();
  // Assigning a fresh state frees the builder, drops the block pointers that led into it and sets
  // the ids back to 0, which other code takes as "not in this module". Only the ModuleState part
  // is replaced; device_caps and other settings outside it stay.
  static_cast<ModuleState&>(*this) = {};
}

// Types and constants come first because the declarations use their ids, and the resources must
// exist before main can load from them. The flags are loaded as soon as main is open. When this
// returns, the build point is inside the loop body, or in case 0 of the switch, ready for the
// guest's instructions. FinishModule closes what is opened here.
void SpirvShaderTranslator::BeginModule() {
  builder = std::make_unique<SpirvBuilder>(device_caps.spirv_version, kGenerator);
  // Tessellation implies the Shader capability, so one of the two is enough.
  builder->addCapability(IsDomainForm() ? spv::CapabilityTessellation : spv::CapabilityShader);
  // Float controls became core in SPIR-V 1.4; older modules must name the extension before they
  // use the modes that AddEntryPoint adds.
  if (device_caps.spirv_version < spv::Spv_1_4 &&
      (device_caps.signed_zero_inf_nan_preserve_float32 || device_caps.denorm_flush_to_zero_float32 ||
       device_caps.rounding_mode_rte_float32)) {
    builder->addExtension("SPV_KHR_float_controls");
  }
  ext_inst_glsl_std_450 = builder->import("GLSL.std.450");
  builder->setMemoryModel(spv::AddressingModelLogical, spv::MemoryModelGLSL450);
  builder->setSource(spv::SourceLanguageUnknown, 0);
  MakeTypesAndConstants();

  DeclareSystemConstants();
  DeclareGuestConstants();
  DeclareSharedMemory();
  if (IsPixelShader()) {
    DeclareFragmentInterface();
  } else {
    DeclareVertexInterface();
  }

  spv::Block* entry = nullptr;
  function_main = builder->makeFunctionEntry(spv::NoPrecision, type_void, "main", spv::LinkageTypeMax, {}, {}, &entry);
  main_system_constant_flags = LoadSystemConstant(SystemConstant::kFlags);
  DeclareMainVariables();
  if (IsPixelShader()) {
    BeginFragmentMain();
  } else {
    BeginVertexMain();
  }
  BeginMainLoop();
}

void SpirvShaderTranslator::MakeTypesAndConstants() {
  SpirvBuilder& b = *builder;
  type_void = b.makeVoidType();
  type_bool = b.makeBoolType();
  type_bool2 = b.makeVectorType(type_bool, 2);
  type_bool3 = b.makeVectorType(type_bool, 3);
  type_bool4 = b.makeVectorType(type_bool, 4);
  type_int = b.makeIntType(32);
  type_int2 = b.makeVectorType(type_int, 2);
  type_int3 = b.makeVectorType(type_int, 3);
  type_int4 = b.makeVectorType(type_int, 4);
  type_uint = b.makeUintType(32);
  type_uint2 = b.makeVectorType(type_uint, 2);
  type_uint3 = b.makeVectorType(type_uint, 3);
  type_uint4 = b.makeVectorType(type_uint, 4);
  type_float = b.makeFloatType(32);
  type_float2 = b.makeVectorType(type_float, 2);
  type_float3 = b.makeVectorType(type_float, 3);
  type_float4 = b.makeVectorType(type_float, 4);

  // Fills every component of the type with one scalar, so the width is taken from the type and
  // can't disagree with it.
  const auto repeated = [&b](Id type, Id scalar) {
    return b.makeCompositeConstant(type, std::vector<Id>(static_cast<size_t>(b.getNumTypeComponents(type)), scalar));
  };
  const_int_0 = b.makeIntConstant(0);
  const_int4_0 = repeated(type_int4, const_int_0);
  const_uint_0 = b.makeUintConstant(0);
  const_uint4_0 = repeated(type_uint4, const_uint_0);
  const_float_0 = b.makeFloatConstant(0.0f);
  const_float2_0 = repeated(type_float2, const_float_0);
  const_float3_0 = repeated(type_float3, const_float_0);
  const_float4_0 = repeated(type_float4, const_float_0);
  const_float_1 = b.makeFloatConstant(1.0f);
  const_float2_1 = repeated(type_float2, const_float_1);
  const_float3_1 = repeated(type_float3, const_float_1);
  const_float4_1 = repeated(type_float4, const_float_1);
  const_float2_0_1 = b.makeCompositeConstant(type_float2, {const_float_0, const_float_1});
}

// Main.

spv::Id SpirvShaderTranslator::DeclareVariable(Id type, const std::string& name, Id initial_value) {
  return builder->createVariable(spv::NoPrecision, spv::StorageClassFunction, type, name.c_str(), initial_value);
}

// Function variables belong in the first block of a function, so they are made before
// BeginMainLoop leaves it.
void SpirvShaderTranslator::DeclareMainVariables() {
  var_predicate = DeclareVariable(type_bool, "xe_var_predicate", builder->makeBoolConstant(false));
  var_loop_count = DeclareVariable(type_uint4, "xe_var_loop_count", const_uint4_0);
  var_address_register = DeclareVariable(type_int, "xe_var_address_register", const_int_0);
  var_loop_address = DeclareVariable(type_int4, "xe_var_loop_address", const_int4_0);
  var_previous_scalar = DeclareVariable(type_float, "xe_var_previous_scalar", const_float_0);
  var_vfetch_address = DeclareVariable(type_int, "xe_var_vfetch_address", const_int_0);
  var_tfetch_lod = DeclareVariable(type_float, "xe_var_tfetch_lod", const_float_0);
  var_tfetch_gradients_h = DeclareVariable(type_float3, "xe_var_tfetch_gradients_h", const_float3_0);
  var_tfetch_gradients_v = DeclareVariable(type_float3, "xe_var_tfetch_gradients_v", const_float3_0);
  // An array of length 0 isn't allowed, so a shader without registers gets no variable and the id
  // stays 0.
  if (register_count) var_registers = DeclareVariable(MakeArray(type_float4, register_count, 0), "xe_var_registers");
  if (IsRectangleForm()) DeclareRectangleVariables();
  if (!UsesMemoryExport()) return;
  var_memexport_address = DeclareVariable(type_float4, "xe_var_memexport_address", const_float4_0);
  for (uint32_t i = 0; i < var_memexport_data.size(); ++i) {
    // Only the elements written somewhere get a variable: a mask of 0b00101 makes data 0 and data
    // 2, and the other ids stay 0.
    if (!(shader().memexport_written_mask >> i & 1)) continue;
    var_memexport_data[i] = DeclareVariable(type_float4, "xe_var_memexport_data_" + std::to_string(i), const_float4_0);
  }
  var_memexport_data_written = DeclareVariable(type_uint, "xe_var_memexport_data_written", const_uint_0);
}

void SpirvShaderTranslator::BeginMainLoop() {
  // Taken after the stage's own setup, which may have opened further blocks. The phi below needs
  // the block that really branches to the header.
  spv::Block* const entry = builder->getBuildPoint();
  main_loop_header_block = builder->NewBlock();
  spv::Block* const body = builder->NewBlock();
  main_loop_continue_block = builder->NewBlock();
  main_loop_after_block = builder->NewBlock();
  // The guest program of a rectangle runs three times: what follows one run is still in the loop.
  main_loop_merge_block = IsRectangleForm() ? builder->NewBlock() : main_loop_after_block;
  builder->Branch(main_loop_header_block);

  builder->BeginBlock(main_loop_header_block);
  Id address = 0;
  if (HasMainSwitch()) {
    // The id is reserved now because the phi uses it before it is defined. FinishMainLoop later
    // gives it its instruction in the continue block.
    main_loop_pc_next = builder->getUniqueId();
    // The address is 0 on the first pass, coming from the entry, and whatever the last jump chose
    // on later passes.
    address = builder->createQuaternaryOp(spv::OpPhi, type_int, const_int_0, entry->getId(), main_loop_pc_next,
                                          main_loop_continue_block->getId());
  }
  builder->createLoopMerge(main_loop_merge_block, main_loop_continue_block, spv::LoopControlDontUnrollMask, {});
  // SPIR-V wants a loop header to end with the merge instruction and one branch, so the switch has
  // to sit in a block of its own.
  builder->Branch(body);

  builder->BeginBlock(body);
  if (!HasMainSwitch()) return;
  main_switch_header_block = body;
  main_switch_merge_block = builder->NewBlock();
  builder->SelectionMerge(main_switch_merge_block, spv::SelectionControlDontFlattenMask);
  main_switch_instruction = std::make_unique<spv::Instruction>(spv::OpSwitch);
  main_switch_instruction->addIdOperand(address);
  // The default target is the merge block: an address without a case, such as -1, leaves the
  // program.
  main_switch_instruction->addIdOperand(main_switch_merge_block->getId());
  builder->BeginBlock(AddMainSwitchCase(0));
}

// The operands of a switch come in pairs, first the literal and then its block. Each address may
// be added once, only in a shader with a main switch, and only until FinishModule moves the
// instruction into its block. The caller begins the returned block.
spv::Block* SpirvShaderTranslator::AddMainSwitchCase(uint32_t cf_index) {
  spv::Block* const block = builder->NewBlock();
  main_switch_instruction->addImmediateOperand(cf_index);
  main_switch_instruction->addIdOperand(block->getId());
  return block;
}

// A pixel shader depends on fragment_stores alone. The other stages need vertex_pipeline_stores,
// except in compute form, where Vulkan asks for no such feature.
bool SpirvShaderTranslator::UsesMemoryExport() const {
  if (!shader().memexport_written_mask) return false;
  return IsPixelShader() ? device_caps.fragment_stores : device_caps.vertex_pipeline_stores || IsComputeForm();
}

// Conditions add up: after calls with A and B, the id stands for A && B. The first one is taken as
// it is, since 0 means no condition yet.
void SpirvShaderTranslator::AllowMemoryExportOnlyIf(Id condition) {
  memexport_allowed = memexport_allowed ? builder->LogicalAnd(memexport_allowed, condition) : condition;
}

spv::Id SpirvShaderTranslator::ClampToUnit(Id value) const {
  const auto width = static_cast<uint32_t>(builder->getNumComponents(value));
  // NClamp returns the lower bound for NaN, which plain FClamp leaves undefined: NaN gives 0 and
  // 1.5 gives 1.
  return CallGlsl(GLSLstd450NClamp, value, FloatZero(width), FloatOne(width));
}

// The result takes the type of the first operand, here and in the overloads below. They suit
// instructions such as NClamp, but not those that return another type, such as Length, which turns
// a vector into a scalar.
spv::Id SpirvShaderTranslator::CallGlsl(GLSLstd450 instruction, Id a) const {
  return builder->createExtInstCall1(builder->getTypeId(a), ext_inst_glsl_std_450, instruction, a);
}

spv::Id SpirvShaderTranslator::CallGlsl(GLSLstd450 instruction, Id a, Id b) const {
  return builder->createExtInstCall2(builder->getTypeId(a), ext_inst_glsl_std_450, instruction, a, b);
}

spv::Id SpirvShaderTranslator::CallGlsl(GLSLstd450 instruction, Id a, Id b, Id c) const {
  return builder->createExtInstCall3(builder->getTypeId(a), ext_inst_glsl_std_450, instruction, a, b, c);
}

}  // namespace rex::graphics
