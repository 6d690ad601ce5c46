// Vertex shaders, and what they become where the host has no such primitive: their inputs and outputs, how they find
// their vertex, and what becomes of the position.
#include <algorithm>
#include <bit>
#include <string>

#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {
namespace {

// Builds the interface, the start and the end of main for vertex shaders in their plain, domain,
// compute, point and rectangle forms. DeclareVertexInterface has to run first, as it sets the ids
// and member numbers that the rest uses. BeginVertexMain clears the registers and puts the vertex
// index, or what the form has instead, into them. FinishVertexMain reads back the position that
// the guest's code left in the output, brings it to the host's clip space, and handles clip
// planes, killed vertices and point corners before storing it again. The index helpers also serve
// the compute form.
constexpr uint32_t kIndexMask = 0xFFFFFF;  // the console's indices have 24 bits

}  // namespace

// Inputs and outputs.

void SpirvShaderTranslator::DeclareVertexInterface() {
  if (IsComputeForm()) {
    input_vertex_index =
        DeclareBuiltIn(spv::StorageClassInput, type_uint3, "gl_GlobalInvocationID", spv::BuiltInGlobalInvocationId);
    // The compute form has no rasterizer behind it, so it declares no outputs.
    return;
  }
  if (IsDomainForm()) {
    input_primitive_id = DeclareBuiltIn(spv::StorageClassInput, type_int, "gl_PrimitiveID", spv::BuiltInPrimitiveId);
    input_tess_coord = DeclareBuiltIn(spv::StorageClassInput, type_float3, "gl_TessCoord", spv::BuiltInTessCoord);
    input_patch_control_point_indices =
        DeclareInputOrOutput(spv::StorageClassInput, type_float4, "xe_in_patch_control_point_indices", 0);
    // The indices belong to the patch as a whole and not to one of its control points.
    builder->addDecoration(input_patch_control_point_indices, spv::DecorationPatch);
  } else {
    input_vertex_index = DeclareBuiltIn(spv::StorageClassInput, type_int, "gl_VertexIndex", spv::BuiltInVertexIndex);
  }

  const VertexModification modification = vertex_modification();
  // A mask of 0b1011 puts interpolators 0, 1 and 3 at locations 0, 1 and 2, so whatever reads them
  // has to count in the same way. The point output takes the next free location.
  uint32_t location = 0;  // without gaps
  for (uint32_t i = 0; i < interpolators.size(); ++i) {
    if (!(modification.interpolator_mask >> i & 1)) continue;
    const std::string name = "xe_out_interpolator_" + std::to_string(i);
    interpolators[i] = DeclareInputOrOutput(spv::StorageClassOutput, type_float4, name.c_str(), location++);
    builder->addDecoration(interpolators[i], spv::DecorationInvariant);
  }
  if (modification.output_point_size) {
    // One of the two outputs is declared at most: the corner's coordinates where points are
    // expanded here, the size elsewhere. The end of main tests these ids to see what it has to
    // write.
    Id& output = IsPointForm() ? output_point_coordinates : output_point_size;
    output = IsPointForm()
                 ? DeclareInputOrOutput(spv::StorageClassOutput, type_float2, "xe_out_point_coordinates", location)
                 : DeclareInputOrOutput(spv::StorageClassOutput, type_float, "xe_out_point_size", location);
    builder->addDecoration(output, spv::DecorationInvariant);
  }
  DeclarePerVertexOutput();
}

// Limited to 6, so the loops and array sizes built on this count stay in step even if the
// modification holds more.
uint32_t SpirvShaderTranslator::UserClipPlaneCount() const {
  return std::min<uint32_t>(vertex_modification().user_clip_plane_count, 6);
}

// The planes all go to the clip distances or all to the cull distances, never to both.
uint32_t SpirvShaderTranslator::ClipDistanceCount() const {
  return vertex_modification().user_clip_plane_cull ? 0 : UserClipPlaneCount();
}

// Killing by cull distance adds one element. Three culled planes and the kill make 4; if the
// planes clip instead, the kill is alone and the count is 1.
uint32_t SpirvShaderTranslator::CullDistanceCount() const {
  const VertexModification modification = vertex_modification();
  return (modification.user_clip_plane_cull ? UserClipPlaneCount() : 0) + modification.vertex_kill_cull;
}

void SpirvShaderTranslator::DeclarePerVertexOutput() {
  struct Member {
    const char* name;
    Id type;
    spv::BuiltIn built_in;
  };
  std::vector<Member> members = {{"gl_Position", type_float4, spv::BuiltInPosition}};
  // Gives the member's number in the block, or -1 if it isn't there. The numbers shift with what
  // is present: without clip distances, the cull distances are member 1 instead of 2. The position
  // is always member 0.
  const auto add_distances = [&](uint32_t count, const char* name, spv::BuiltIn built_in, spv::Capability capability) {
    if (!count) return -1;
    // Declared only when the member exists, since a capability in the module demands the matching
    // device feature even if nothing uses it.
    builder->addCapability(capability);
    members.push_back({name, MakeArray(type_float, count, 4), built_in});
    return static_cast<int32_t>(members.size()) - 1;
  };
  per_vertex_clip_distance_member =
      add_distances(ClipDistanceCount(), "gl_ClipDistance", spv::BuiltInClipDistance, spv::CapabilityClipDistance);
  per_vertex_cull_distance_member =
      add_distances(CullDistanceCount(), "gl_CullDistance", spv::BuiltInCullDistance, spv::CapabilityCullDistance);

  std::vector<Id> types;
  // Types, names and decorations are matched by place, so all three have to follow the order of
  // the list.
  for (const Member& member : members) types.push_back(member.type);
  type_per_vertex = builder->makeStructType(types, "gl_PerVertex");
  builder->addDecoration(type_per_vertex, spv::DecorationBlock);
  for (uint32_t i = 0; i < members.size(); ++i) {
    builder->addMemberName(type_per_vertex, static_cast<int>(i), members[i].name);
    builder->addMemberDecoration(type_per_vertex, i, spv::DecorationBuiltIn, members[i].built_in);
  }
  output_per_vertex = builder->createVariable(spv::NoPrecision, spv::StorageClassOutput, type_per_vertex, "");
  builder->addDecoration(output_per_vertex, spv::DecorationInvariant);
  // SPIR-V wants the entry point to list the input and output variables it uses.
  main_interface.push_back(output_per_vertex);
}

// The start of main.

bool SpirvShaderTranslator::WritesPointSize() const { return shader().point_size_components_written & 0b001; }
// Component 2 of the export; WritesPointSize tests component 0. The variable exists if either is
// written.
bool SpirvShaderTranslator::KillsVertices() const { return shader().point_size_components_written & 0b100; }

spv::Id SpirvShaderTranslator::InitialPointSizeEdgeFlagKillVertex() {
  // A size of -1 means that the shader gave none, and the 0 in the last component means that the
  // vertex isn't killed.
  return builder->makeCompositeConstant(type_float3, {builder->makeFloatConstant(-1.0f), const_float_0, const_float_0});
}

void SpirvShaderTranslator::BeginVertexMain() {
  if (WritesPointSize() || KillsVertices()) {
    var_point_size_edge_flag_kill_vertex =
        DeclareVariable(type_float3, "xe_var_point_size_edge_flag_kill_vertex", InitialPointSizeEdgeFlagKillVertex());
  }
  // Has to come before the registers are loaded: the loaders fill only some components and leave
  // the others at 0.
  ClearRegistersAndInterpolators();
  if (UsesMemoryExport() && (IsPointForm() || IsRectangleForm())) {
    // Four host vertices stand for one guest vertex of a point, so without this test its exports
    // would run four times. Of host vertices 4 to 7, only 4 may export.
    const Id corner = builder->BitwiseAnd(LoadHostVertexIndex(), builder->makeUintConstant(3));
    AllowMemoryExportOnlyIf(builder->Compare(spv::OpIEqual, corner, const_uint_0));
  }
  // Without registers there is no place for an index, so loading one would be wasted.
  if (!register_count) return;
  if (IsDomainForm()) {
    LoadDomainRegisters();
  } else if (IsComputeForm()) {
    LoadComputeRegisters();
  } else {
    StoreRegisterComponent(0, 0, ClampIndexToFloat(LoadVertexIndex()));
  }
}

void SpirvShaderTranslator::ClearRegistersAndInterpolators() {
  for (uint32_t i = 0; i < register_count; ++i) {
    builder->Store(builder->AccessChain(var_registers, {builder->makeIntConstant(static_cast<int>(i))}),
                   const_float4_0);
  }
  for (const Id interpolator : interpolators) {
    // An id of 0 marks an interpolator that the modification leaves out.
    if (interpolator) builder->Store(interpolator, const_float4_0);
  }
}

void SpirvShaderTranslator::StoreRegisterComponent(uint32_t index, uint32_t component, Id value) {
  // Callers depend on this: they name registers 0 and 1 without knowing whether the shader has
  // them.
  if (index >= register_count) return;
  builder->Store(builder->AccessChain(var_registers, {builder->makeIntConstant(static_cast<int>(index)),
                                                      builder->makeIntConstant(static_cast<int>(component))}),
                 value);
}

spv::Id SpirvShaderTranslator::LoadHostVertexIndex() {
  // For the forms whose input is the signed gl_VertexIndex. The compute form's input is a vector
  // and is read in LoadComputeRegisters.
  return builder->Bitcast(type_uint, builder->Load(input_vertex_index));
}

// Where the device doesn't draw lines back to their start, the last index of a loop stands for the first.
spv::Id SpirvShaderTranslator::CloseLineLoop(Id index) {
  // With a closing index of 4, host indices 0, 1, 2, 3, 4 become 0, 1, 2, 3, 0.
  const Id is_other =
      builder->Compare(spv::OpINotEqual, index, LoadSystemConstant(SystemConstant::kLineLoopClosingIndex));
  return builder->Select(is_other, index, const_uint_0);
}

// The number of the guest's vertex, as the draw gives it: from the guest's index buffer where there is one.
spv::Id SpirvShaderTranslator::LoadVertexIndex() {
  SpirvBuilder& b = *builder;
  const Id host_index = CloseLineLoop(LoadHostVertexIndex());
  // Host vertex 13 is corner 1 of point 3. Both returns here go round the swap at the end, as
  // LoadGuestIndex has swapped its result already.
  if (IsPointForm()) return LoadExpandedIndex(b.ShiftRight(host_index, b.makeUintConstant(2)));
  if (IsRectangleForm()) {
    return LoadExpandedIndex(RectangleVertexPosition(host_index, b.Load(var_rectangle_guest_vertex_index)));
  }
  Id index = host_index;
  // Such a device may not take full 32-bit indices in a draw. The host index is then a position in
  // the guest's buffer when the flag is set, and the index is read from shared memory, one word
  // each.
  if (!device_caps.full_draw_index_uint32) {
    SpirvBuilder::IfRegion load(TestSystemFlags(system_flags::kIndexLoad), spv::SelectionControlMaskNone, b);
    const Id first_word =
        b.ShiftRight(LoadSystemConstant(SystemConstant::kVertexIndexLoadAddress), b.makeUintConstant(2));
    const Id loaded = LoadUint32FromSharedMemory(b.Bitcast(type_int, b.IAdd(first_word, host_index)));
    load.end();
    index = load.createMergePhi(loaded, host_index);
  }
  return GpuSwap32(index, LoadSystemConstant(SystemConstant::kVertexIndexEndian));
}

// `position` counts through the draw's indices.
spv::Id SpirvShaderTranslator::LoadExpandedIndex(Id position) {
  SpirvBuilder::IfRegion load(TestSystemFlags(system_flags::kGuestIndexLoad), spv::SelectionControlMaskNone, *builder);
  const Id loaded = LoadGuestIndex(position);
  // Ends the conditional block; the phi behind it takes the loaded index, or the position itself
  // for a draw without an index buffer.
  load.end();
  return load.createMergePhi(loaded, position);
}

spv::Id SpirvShaderTranslator::LoadGuestIndex(Id position) {
  SpirvBuilder& b = *builder;
  const Id is_32_bit = TestSystemFlags(system_flags::kGuestIndex32Bit);
  const Id size_log2 = b.Select(is_32_bit, b.makeUintConstant(2), b.makeUintConstant(1));
  const Id address =
      b.IAdd(LoadSystemConstant(SystemConstant::kVertexIndexLoadAddress), b.ShiftLeft(position, size_log2));
  // Shared memory is read in whole words, so a 16-bit index has to be cut out of one. Position 3
  // from address 0x1000 lies at 0x1006: word 0x401, and (0x1006 & 2) << 3 = 16 selects the upper
  // half.
  const Id word = LoadUint32FromSharedMemory(b.Bitcast(type_int, b.ShiftRight(address, b.makeUintConstant(2))));
  const Id first_bit = b.ShiftLeft(b.BitwiseAnd(address, b.makeUintConstant(2)), b.makeUintConstant(3));
  const Id half = b.createTriOp(spv::OpBitFieldUExtract, type_uint, word, first_bit, b.makeUintConstant(16));
  // The half is chosen before the swap, because its place follows from the address of the bytes as
  // they lie in memory.
  return GpuSwap32(b.Select(is_32_bit, word, half), LoadSystemConstant(SystemConstant::kVertexIndexEndian));
}

spv::Id SpirvShaderTranslator::ClampIndexToFloat(Id index) {
  SpirvBuilder& b = *builder;
  const Id base = b.Bitcast(type_uint, LoadSystemConstant(SystemConstant::kVertexBaseIndex));
  // The base may be negative: as an unsigned number it wraps, so index 5 with base -2 gives 3. The
  // mask wraps the sum to 24 bits, so 0xFFFFFF with base 1 gives 0. The clamp comes after that and
  // sees the wrapped number.
  const Id vertex = b.BitwiseAnd(b.IAdd(index, base), b.makeUintConstant(kIndexMask));
  const Id clamped = CallGlsl(GLSLstd450UClamp, vertex, LoadSystemConstant(SystemConstant::kVertexIndexMin),
                              LoadSystemConstant(SystemConstant::kVertexIndexMax));
  // A float holds every integer of 24 bits exactly, so the conversion loses nothing for masked
  // indices.
  return b.createUnaryOp(spv::OpConvertUToF, type_float, clamped);
}

// The end of main.

void SpirvShaderTranslator::FinishVertexMain() {
  SpirvBuilder& b = *builder;
  const VertexModification modification = vertex_modification();
  // The guest's code has written its position straight into the output, which serves as a variable
  // until the last store below.
  const Id position_pointer = b.AccessChain(output_per_vertex, {const_int_0});
  const Id position = b.Load(position_pointer);

  // The guest gives w or its reciprocal, and x, y and z may be divided by it already. The host wants neither.
  const Id guest_w = b.CompositeExtract(position, 3);
  // If the guest gave 0.5 as the reciprocal, w is 2, and an x of 0.25 that was divided already
  // becomes 0.5 again.
  Id w = b.Select(TestSystemFlags(system_flags::kPositionHasW), guest_w, b.FDiv(const_float_1, guest_w));
  const Id guest_xy = b.VectorShuffle(position, position, {0, 1});
  const Id guest_z = b.CompositeExtract(position, 2);
  const Id xy = b.Select(TestSystemFlags(system_flags::kPositionXYTimesW), b.FMul(guest_xy, w), guest_xy);
  const Id z = b.Select(TestSystemFlags(system_flags::kPositionZTimesW), b.FMul(guest_z, w), guest_z);
  Id xyz = b.CompositeConstruct(type_float3, {xy, z});
  // The planes are given in the guest's clip space, so this has to come before the scale and
  // offset below.
  StoreUserClipDistances(xyz, w);

  // The host divides by w later, so the offset is multiplied by it first: (x * scale + offset * w)
  // / w = x / w * scale + offset.
  const Id ndc_offset = b.FMul(LoadSystemConstant(SystemConstant::kNdcOffset), w);
  xyz = b.FAdd(b.FMul(xyz, LoadSystemConstant(SystemConstant::kNdcScale)), ndc_offset);
  // Comes after the offset was made from the real w. What follows takes the returned w, which may
  // be NaN.
  if (KillsVertices()) w = KillVertex(w);
  if (output_point_size) {
    // Writes -1 when the shader gives no size, the same mark that the variable starts with.
    b.Store(output_point_size, WritesPointSize() ? b.LoadElement(var_point_size_edge_flag_kill_vertex, {const_int_0})
                                                 : b.makeFloatConstant(-1.0f));
  }
  if (IsPointForm()) {
    xyz = ExpandPoint(xyz, w);
    // When the planes cull, only mode 3 tests the corners; when they clip, modes 2 and 3 do. In
    // the other modes the distances of the point's centre stay.
    const bool clip_at_corners =
        modification.user_clip_plane_cull ? modification.point_clip_mode == 0b11 : modification.point_clip_mode & 0b10;
    if (UserClipPlaneCount() && clip_at_corners) {
      // Takes the corner back through the scale and offset into the guest's clip space, then
      // overwrites the distances stored for the centre.
      StoreUserClipDistances(b.FDiv(b.FSub(xyz, ndc_offset), LoadSystemConstant(SystemConstant::kNdcScale)), w);
    }
  }
  b.Store(position_pointer, b.CompositeConstruct(type_float4, {xyz, w}));
}

void SpirvShaderTranslator::StoreUserClipDistances(Id xyz, Id w) {
  if (!UserClipPlaneCount()) return;
  SpirvBuilder& b = *builder;
  const Id position = b.CompositeConstruct(type_float4, {xyz, w});
  const int32_t member =
      vertex_modification().user_clip_plane_cull ? per_vertex_cull_distance_member : per_vertex_clip_distance_member;
  for (uint32_t i = 0; i < UserClipPlaneCount(); ++i) {
    const Id plane = LoadSystemConstant(SystemConstant::kUserClipPlanes, i);
    // Plane i fills element i from the start of the array, which leaves the last cull distance
    // free for KillVertex. A negative distance lies outside the plane.
    b.Store(b.AccessChain(output_per_vertex, {b.makeIntConstant(member), b.makeIntConstant(static_cast<int>(i))}),
            b.createPreciseBinOp(spv::OpDot, type_float, position, plane));
  }
}

// Any value but 0 kills. Gives the w to go on with.
spv::Id SpirvShaderTranslator::KillVertex(Id w) {
  SpirvBuilder& b = *builder;
  const Id value = b.LoadElement(var_point_size_edge_flag_kill_vertex, {b.makeIntConstant(2)});
  // The mask leaves out the sign bit, so -0.0 counts as 0 and doesn't kill.
  const Id is_killed = b.TestBits(b.Bitcast(type_uint, value), 0x7FFFFFFF);
  // A cull distance drops a primitive only if it is negative at all of its vertices. The other way
  // makes w NaN at the killed vertex, whatever its neighbours do.
  if (!vertex_modification().vertex_kill_cull) {
    const Id nan = b.Bitcast(type_float, b.makeUintConstant(0x7FC00000));
    return b.Select(is_killed, nan, w);
  }
  // With 2 culled planes the count is 3 and the kill has element 2. The count can't be 0 here,
  // since the kill itself adds one.
  const auto index = static_cast<int>(CullDistanceCount() - 1);  // behind those of the planes
  b.Store(
      b.AccessChain(output_per_vertex, {b.makeIntConstant(per_vertex_cull_distance_member), b.makeIntConstant(index)}),
      b.Select(is_killed, b.makeFloatConstant(-1.0f), const_float_0));
  return w;
}

// Moves the point's centre to the corner that this host vertex stands for.
spv::Id SpirvShaderTranslator::ExpandPoint(Id xyz, Id w) {
  SpirvBuilder& b = *builder;
  const Id host_index = LoadHostVertexIndex();
  // The low two bits of the host index name the corner: 0 is lower left, 1 upper left, 2 lower
  // right and 3 upper right.
  const Id is_right = b.TestBits(host_index, 0b10);
  const Id is_upper = b.TestBits(host_index, 0b01);

  Id diameter = LoadSystemConstant(SystemConstant::kPointConstantDiameter);
  if (WritesPointSize()) {
    const Id size = b.LoadElement(var_point_size_edge_flag_kill_vertex, {const_int_0});
    // A size of 0 or more replaces the constant diameter in both directions. The initial -1 fails
    // the test, and so does NaN, because the comparison is ordered.
    diameter = b.Select(b.Compare(spv::OpFOrdGreaterThanEqual, size, const_float_0), b.SmearIfNeeded(size, type_float2),
                        diameter);
  }
  // Multiplied by w because the host divides by it later, so the point keeps its size on the
  // screen at any depth. The radius is in the host's units, so xyz must have its scale and offset
  // already.
  const Id radius = b.FMul(b.FMul(diameter, LoadSystemConstant(SystemConstant::kPointScreenDiameterToNdcRadius)), w);
  const Id is_beyond = b.CompositeConstruct(type_bool2, {is_right, is_upper});
  const Id offset = b.Select(is_beyond, radius, b.FNegate(radius));
  if (output_point_coordinates) {
    // They begin at the top left, and y = +1 is the host's upper edge.
    const Id u = b.Select(is_right, const_float_1, const_float_0);
    const Id v = b.Select(is_upper, const_float_0, const_float_1);
    b.Store(output_point_coordinates, b.CompositeConstruct(type_float2, {u, v}));
  }
  const Id xy = b.FAdd(b.VectorShuffle(xyz, xyz, {0, 1}), offset);
  return b.CompositeConstruct(type_float3, {xy, b.CompositeExtract(xyz, 2)});
}

}  // namespace rex::graphics
