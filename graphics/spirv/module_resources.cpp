// What a module reads: the guest's memory and constants, which draws bind, and the variables of its stage.
#include <cstddef>
#include <iterator>
#include <span>

#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {
namespace {

// Descriptor sets.
constexpr uint32_t kMemorySet = 0;
// Bindings in this set: 0 system constants, 1 float constants of the vertex stage, 2 those of the
// pixel stage, 3 bool and loop constants, 4 fetch constants. The two stages have separate float
// bindings, so both blocks can be bound together.
constexpr uint32_t kConstantsSet = 1;

enum class Scalar : uint8_t { kUint, kInt, kFloat };

// One row describes a member for the shader and takes its offset from the host's struct through
// offsetof, so both sides agree on the place even when the struct is rearranged.
struct SystemConstantMember {
  const char* name;
  Scalar scalar;
  uint32_t components;
  uint32_t array_size;  // 0: no array
  uint32_t offset;
};

// In the order of the enumeration, which isn't the one in memory.
#define MEMBER(name, scalar, components, array_size) \
  { #name, Scalar::scalar, components, array_size, offsetof(SystemConstantBlock, name) }
// The position of a row is the member's number in the shader's block, and LoadSystemConstant
// selects by the enumeration. A new member therefore goes to the same place in both lists; the
// assertion below compares only their lengths, not their order.
constexpr SystemConstantMember kSystemConstantMembers[] = {
    MEMBER(flags, kUint, 1, 0),
    MEMBER(vertex_index_load_address, kUint, 1, 0),
    MEMBER(vertex_index_endian, kUint, 1, 0),
    MEMBER(line_loop_closing_index, kUint, 1, 0),
    MEMBER(vertex_base_index, kInt, 1, 0),
    MEMBER(vertex_index_reset, kUint, 1, 0),
    MEMBER(compute_memexport_vertex_count, kUint, 1, 0),
    MEMBER(user_clip_planes, kFloat, 4, 6),
    MEMBER(vertex_index_min, kUint, 1, 0),
    MEMBER(vertex_index_max, kUint, 1, 0),
    MEMBER(ndc_scale, kFloat, 3, 0),
    MEMBER(point_vertex_diameter_min, kFloat, 1, 0),
    MEMBER(ndc_offset, kFloat, 3, 0),
    MEMBER(point_vertex_diameter_max, kFloat, 1, 0),
    MEMBER(point_constant_diameter, kFloat, 2, 0),
    MEMBER(point_screen_diameter_to_ndc_radius, kFloat, 2, 0),
    MEMBER(textures_resolution_scaled, kUint, 1, 0),
    MEMBER(texture_swizzled_signs, kUint, 4, 2),
    MEMBER(texture_swizzles, kUint, 4, 4),
    MEMBER(alpha_test_reference, kFloat, 1, 0),
    MEMBER(alpha_to_mask, kUint, 1, 0),
    MEMBER(edram_32bpp_tile_pitch_dwords_scaled, kUint, 1, 0),
    MEMBER(edram_depth_base_dwords_scaled, kUint, 1, 0),
    MEMBER(color_exp_bias, kFloat, 4, 0),
    MEMBER(edram_poly_offset_front_scale, kFloat, 1, 0),
    MEMBER(edram_poly_offset_back_scale, kFloat, 1, 0),
    MEMBER(edram_poly_offset_front_offset, kFloat, 1, 0),
    MEMBER(edram_poly_offset_back_offset, kFloat, 1, 0),
    MEMBER(edram_stencil_front, kUint, 2, 0),
    MEMBER(edram_stencil_back, kUint, 2, 0),
    MEMBER(edram_rt_base_dwords_scaled, kUint, 4, 0),
    MEMBER(edram_rt_format_flags, kUint, 4, 0),
    MEMBER(edram_rt_blend_factors_ops, kUint, 4, 0),
    MEMBER(edram_rt_keep_mask, kUint, 4, 2),
    MEMBER(edram_rt_clamp, kFloat, 4, 4),
    MEMBER(edram_blend_constant, kFloat, 4, 0),
    MEMBER(texture_resolution_scale, kFloat, 4, 0),
    MEMBER(pixel_position_scale_reciprocal, kFloat, 2, 0),
};
#undef MEMBER
static_assert(std::size(kSystemConstantMembers) == static_cast<size_t>(SystemConstant::kCount));

}  // namespace

// Every array gets a type of its own: the layout of one must not reach another.
spv::Id SpirvShaderTranslator::MakeArray(Id element, uint32_t size, uint32_t stride) {
  // The builder's own stride argument serves only to prevent reuse of an equal type. The layout
  // comes from the decoration below.
  const Id type = builder->makeArrayType(element, builder->makeUintConstant(size), /*stride: a new type*/ 1);
  // Stride 0 leaves the decoration out, for arrays without a memory layout: the registers in main
  // and arrays of whole buffers.
  if (stride) builder->addDecoration(type, spv::DecorationArrayStride, static_cast<int>(stride));
  return type;
}

// Members are numbered in the order given, while each offset is set explicitly, so the offsets
// needn't rise. The block decoration is left to the caller, because storage buffers of older
// SPIR-V versions need a different one.
spv::Id SpirvShaderTranslator::MakeBlock(const char* name, std::span<const BlockMember> members) {
  std::vector<Id> types;
  for (const BlockMember& member : members) types.push_back(member.type);
  const Id block = builder->makeStructType(types, name);
  for (uint32_t i = 0; i < members.size(); ++i) {
    builder->addMemberName(block, static_cast<int>(i), members[i].name);
    builder->addMemberDecoration(block, i, spv::DecorationOffset, static_cast<int>(members[i].offset));
  }
  return block;
}

spv::Id SpirvShaderTranslator::DeclareResource(spv::StorageClass storage_class, Id type, const char* name, uint32_t set,
                                               uint32_t binding) {
  const Id variable = builder->createVariable(spv::NoPrecision, storage_class, type, name);
  builder->addDecoration(variable, spv::DecorationDescriptorSet, static_cast<int>(set));
  builder->addDecoration(variable, spv::DecorationBinding, static_cast<int>(binding));
  // Entry points name their resources from this version on, not only inputs and outputs.
  if (device_caps.spirv_version >= spv::Spv_1_4) main_interface.push_back(variable);
  return variable;
}

// The struct must carry the Block decoration, or a variable in uniform storage can't use it.
spv::Id SpirvShaderTranslator::DeclareUniformBlock(const char* block_name, std::span<const BlockMember> members,
                                                   const char* name, uint32_t binding) {
  const Id block = MakeBlock(block_name, members);
  builder->addDecoration(block, spv::DecorationBlock);
  return DeclareResource(spv::StorageClassUniform, block, name, kConstantsSet, binding);
}

void SpirvShaderTranslator::DeclareSystemConstants() {
  std::vector<BlockMember> members;
  for (const SystemConstantMember& member : kSystemConstantMembers) {
    const auto number = static_cast<SystemConstant>(members.size());
    // The number of members so far is the number of the next one. The two scale members, 36 and
    // 37, end the table, so stopping here drops just them and leaves the numbers 0 to 35
    // unchanged.
    if (number == SystemConstant::kTextureResolutionScale && !resolution_scale_in_constants) break;
    // Built from the inside out: user_clip_planes goes from float to float4 and then to an array
    // of 6, which takes 96 bytes. Rows with an array have four components, which is why a stride
    // of 16 fits them.
    Id type = member.scalar == Scalar::kUint ? type_uint : member.scalar == Scalar::kInt ? type_int : type_float;
    if (member.components > 1) type = builder->makeVectorType(type, static_cast<int>(member.components));
    if (member.array_size) type = MakeArray(type, member.array_size, 16);
    members.push_back({member.name, type, member.offset});
  }
  uniform_system_constants = DeclareUniformBlock("XeSystemConstants", members, "xe_uniform_system_constants", 0);
}

void SpirvShaderTranslator::DeclareGuestConstants() {
  // SPIR-V has no arrays of length 0, so a shader without float constants gets no block and its id
  // stays 0. Otherwise the array has exactly as many elements as the shader counts.
  if (const uint32_t count = shader().float_constant_count) {
    const BlockMember members[] = {{"float_constants", MakeArray(type_float4, count, 16), 0}};
    uniform_float_constants =
        DeclareUniformBlock("XeFloatConstants", members, "xe_uniform_float_constants", IsPixelShader() ? 2 : 1);
  }
  // Two uint4 hold 256 bool bits in 32 bytes, so the loop constants start at byte 32. Their eight
  // uint4 give 32 words, and the block ends at byte 160.
  const BlockMember bool_loop_members[] = {{"bool_constants", MakeArray(type_uint4, 2, 16), 0},
                                           {"loop_constants", MakeArray(type_uint4, 8, 16), 32}};
  uniform_bool_loop_constants =
      DeclareUniformBlock("XeBoolLoopConstants", bool_loop_members, "xe_uniform_bool_loop_constants", 3);
  // 48 elements of four words make 192 words, which LoadFetchConstantWord addresses by a flat
  // number.
  const BlockMember fetch_members[] = {{"fetch_constants", MakeArray(type_uint4, 48, 16), 0}};
  uniform_fetch_constants = DeclareUniformBlock("XeFetchConstants", fetch_members, "xe_uniform_fetch_constants", 4);
}

spv::Id SpirvShaderTranslator::DeclareStorageBuffer(const char* block_name, const char* member_name, const char* name,
                                                    const std::vector<spv::Decoration>& member_decorations,
                                                    uint32_t binding, uint32_t buffer_count) {
  // The StorageBuffer class is core from SPIR-V 1.3 on. Before that, a storage buffer is a Uniform
  // variable whose struct is marked BufferBlock, so class and decoration must change together.
  const bool has_storage_buffers = device_caps.spirv_version >= spv::Spv_1_3;
  const Id words = builder->makeRuntimeArray(type_uint);
  builder->addDecoration(words, spv::DecorationArrayStride, sizeof(uint32_t));
  const BlockMember members[] = {{member_name, words, 0}};
  const Id block = MakeBlock(block_name, members);
  for (const spv::Decoration decoration : member_decorations) builder->addMemberDecoration(block, 0, decoration);
  builder->addDecoration(block, has_storage_buffers ? spv::DecorationBlock : spv::DecorationBufferBlock);
  // Several buffers become an array of descriptors at a single binding. That array takes no
  // stride, since its elements aren't laid out in memory one after another.
  return DeclareResource(has_storage_buffers ? spv::StorageClassStorageBuffer : spv::StorageClassUniform,
                         buffer_count > 1 ? MakeArray(block, buffer_count, 0) : block, name, kMemorySet, binding);
}

void SpirvShaderTranslator::DeclareSharedMemory() {
  std::vector<spv::Decoration> decorations = {spv::DecorationRestrict};
  // Vulkan requires NonWritable in graphics stages whose device feature for stores is off, and
  // UsesMemoryExport is false there.
  if (!UsesMemoryExport()) decorations.push_back(spv::DecorationNonWritable);
  // The count comes as a logarithm: 2 gives an array of 4 buffers, 0 a single block without an
  // array.
  buffers_shared_memory = DeclareStorageBuffer("XeSharedMemory", "shared_memory", "xe_shared_memory", decorations, 0,
                                               1u << SharedMemoryBufferCountLog2());
}

// Inputs and outputs belong in the entry point's list in every SPIR-V version, so unlike
// DeclareResource this adds them unconditionally.
spv::Id SpirvShaderTranslator::DeclareInputOrOutput(spv::StorageClass storage_class, Id type, const char* name,
                                                    uint32_t location) {
  const Id variable = builder->createVariable(spv::NoPrecision, storage_class, type, name);
  builder->addDecoration(variable, spv::DecorationLocation, static_cast<int>(location));
  main_interface.push_back(variable);
  return variable;
}

spv::Id SpirvShaderTranslator::DeclareBuiltIn(spv::StorageClass storage_class, Id type, const char* name,
                                              spv::BuiltIn built_in) {
  const Id variable = builder->createVariable(spv::NoPrecision, storage_class, type, name);
  builder->addDecoration(variable, spv::DecorationBuiltIn, built_in);
  main_interface.push_back(variable);
  return variable;
}

// Emits a new load at the current build point with each call, so the result can be used only where
// that block dominates.
spv::Id SpirvShaderTranslator::LoadSystemConstant(SystemConstant member) const {
  return builder->LoadElement(uniform_system_constants, {SystemConstantIndex(member)});
}

// The element selects within the member: for kNdcScale, 1 means the y component; for
// kTextureSwizzles it means the second uint4 as a whole.
spv::Id SpirvShaderTranslator::LoadSystemConstant(SystemConstant member, uint32_t element) const {
  return builder->LoadElement(uniform_system_constants,
                              {SystemConstantIndex(member), builder->makeIntConstant(static_cast<int>(element))});
}

// The word splits into an array element and a component: word 13 is element 3, component 1. The
// leading 0 picks the block's only member. Words must stay below 192, the size
// DeclareGuestConstants gives the array.
spv::Id SpirvShaderTranslator::LoadFetchConstantWord(uint32_t word) const {
  return builder->LoadElement(uniform_fetch_constants,
                              {const_int_0, builder->makeIntConstant(static_cast<int>(word >> 2)),
                               builder->makeIntConstant(static_cast<int>(word & 3))});
}

// Uses the flags that BeginModule loads in main's entry block. That block dominates all of main,
// so the test can be made anywhere in it without another load, but not before BeginModule has got
// that far.
spv::Id SpirvShaderTranslator::TestSystemFlags(uint32_t mask) const {
  return builder->TestBits(main_system_constant_flags, mask);
}

}  // namespace rex::graphics
