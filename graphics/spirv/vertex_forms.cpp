// What vertex shaders find in their registers where they don't run once for each vertex: as tessellation evaluation
// shaders, and as compute shaders that only export to memory.
#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {

// Domain forms: the place in the patch, and the indices of its control points.
void SpirvShaderTranslator::LoadDomainRegisters() {
  // The coordinates are weights of the control points for triangles, and a place in the unit
  // square for quads. The registers are laid out as ExpandComputeList lays them out, so both forms
  // show the guest's shader the same picture.
  const auto coordinate = [this](uint32_t i) {
    return builder->LoadElement(input_tess_coord, {builder->makeIntConstant(static_cast<int>(i))});
  };
  const auto control_point = [this](uint32_t i) {
    return builder->LoadElement(input_patch_control_point_indices, {builder->makeIntConstant(static_cast<int>(i))});
  };
  // Fills a register from component 0 up. Components not given keep the 0 from
  // ClearRegistersAndInterpolators, and registers that the shader doesn't have are skipped by
  // StoreRegisterComponent.
  const auto store = [this](uint32_t index, std::initializer_list<Id> values) {
    uint32_t component = 0;
    for (const Id value : values) StoreRegisterComponent(index, component++, value);
  };
  switch (host_vertex_shader_type()) {
    case HostVertexShaderKind::kTriangleDomainFromList:
      // The weights go in reverse, so the weight of control point 0 ends up in component 2.
      store(0, {coordinate(2), coordinate(1), coordinate(0)});
      store(1, {control_point(0), control_point(1), control_point(2)});
      break;
    case HostVertexShaderKind::kTriangleDomainFromType17:
      store(0, {coordinate(2), coordinate(1), coordinate(0)});
      store(1, {control_point(0), const_float_0});
      break;
    case HostVertexShaderKind::kQuadDomainFromList:
      store(0, {coordinate(0), coordinate(1), control_point(0)});
      store(1, {control_point(1), control_point(2), control_point(3)});
      break;
    case HostVertexShaderKind::kQuadDomainFromType18:
      store(0, {control_point(0), coordinate(0), coordinate(1)});
      store(1, {const_float_0});
      break;
    default:  // isolines get nothing
      break;
  }
}

// Compute form: one invocation for each vertex, over up to three dimensions of groups.
void SpirvShaderTranslator::LoadComputeRegisters() {
  SpirvBuilder& b = *builder;
  const Id invocation = b.Load(input_vertex_index);
  constexpr uint32_t kGroupsPerDimension = 0xFFFF;
  Id index = b.CompositeExtract(invocation, 0);
  // Joins the three dimensions into one number, x + y * 65535 + z * 65535 * 65535: the invocation
  // (5, 1, 0) is vertex 65540. The last factor used, 4294836225, still fits in 32 bits.
  for (uint32_t i = 1, factor = kGroupsPerDimension; i < 3; ++i, factor *= kGroupsPerDimension) {
    index = b.IAdd(index, b.IMul(b.CompositeExtract(invocation, i), b.makeUintConstant(factor)));
  }
  const Id is_in_range =
      b.Compare(spv::OpULessThan, index, LoadSystemConstant(SystemConstant::kComputeMemexportVertexCount));
  // The groups may cover more invocations than the draw has vertices. Those beyond the count may
  // not export, and they go on with index 0 so that they don't read past the draw's indices.
  AllowMemoryExportOnlyIf(is_in_range);
  index = CloseLineLoop(b.Select(is_in_range, index, const_uint_0));

  const Id vertex = LoadComputeIndex(index);
  // The test needs the index as it was loaded, before ClampIndexToFloat adds the base and clamps
  // it, or it would no longer match the reset value.
  if (UsesMemoryExport()) AllowMemoryExportOnlyIf(IsNoResetIndex(vertex));
  ExpandComputeList(index, ClampIndexToFloat(vertex));
}

spv::Id SpirvShaderTranslator::LoadComputeIndex(Id position) {
  // True only with kGuestIndexLoad set and kComputeNoIndexLoad clear. Otherwise the position
  // itself serves as the index.
  const Id has_indices = builder->Compare(
      spv::OpIEqual,
      builder->BitwiseAnd(main_system_constant_flags,
                          builder->makeUintConstant(system_flags::kGuestIndexLoad | system_flags::kComputeNoIndexLoad)),
      builder->makeUintConstant(system_flags::kGuestIndexLoad));
  SpirvBuilder::IfRegion load(has_indices, spv::SelectionControlMaskNone, *builder);
  const Id loaded = LoadGuestIndex(position);
  load.end();
  return load.createMergePhi(loaded, position);
}

spv::Id SpirvShaderTranslator::LoadComputeIndexAsFloat(Id position) {
  return ClampIndexToFloat(LoadComputeIndex(position));
}

// An index that ends a strip is no vertex.
spv::Id SpirvShaderTranslator::IsNoResetIndex(Id index) {
  SpirvBuilder& b = *builder;
  const Id reset = LoadSystemConstant(SystemConstant::kVertexIndexReset);
  // Indices of 16 bits are less than 2^24, so the mask leaves them whole; 32-bit ones are compared
  // in full.
  const Id compared = b.Select(TestSystemFlags(system_flags::kGuestIndex32Bit), index,
                               b.BitwiseAnd(index, b.makeUintConstant(0xFFFFFF)));
  return b.LogicalOr(b.LogicalNot(TestSystemFlags(system_flags::kComputeIndexReset)),
                     b.Compare(spv::OpINotEqual, compared, reset));
}

// Registers 0 and 1 for a vertex of a triangle or quad of a tessellated list, or the index alone.
void SpirvShaderTranslator::ExpandComputeList(Id position, Id vertex) {
  SpirvBuilder& b = *builder;
  const auto as_float = [&](Id condition) { return b.Select(condition, const_float_1, const_float_0); };
  const Id is_triangle = TestSystemFlags(system_flags::kComputeTriangleList);

  SpirvBuilder::IfRegion list(TestSystemFlags(system_flags::kComputeTriangleList | system_flags::kComputeQuadList),
                              spv::SelectionControlDontFlattenMask, b);
  // Position 7 of a triangle list is corner 1 of the triangle that starts at 6; of a quad list, it
  // is corner 3 of the quad that starts at 4.
  const Id corner = b.UMod(position, b.Select(is_triangle, b.makeUintConstant(3), b.makeUintConstant(4)));
  const Id first = b.ISub(position, corner);
  const auto is_corner = [&](uint32_t i) { return b.Compare(spv::OpIEqual, corner, b.makeUintConstant(i)); };
  const auto index_of = [&](uint32_t i) { return LoadComputeIndexAsFloat(b.IAdd(first, b.makeUintConstant(i))); };
  // Loaded before the branch on the shape, so that both sides can use the results.
  const Id index_0 = index_of(0);
  // With one register these stay 0, which is no valid id. That works because
  // StoreRegisterComponent returns before it uses a value meant for register 1.
  const Id index_1 = register_count > 1 ? index_of(1) : 0;
  const Id index_2 = register_count > 1 ? index_of(2) : 0;

  SpirvBuilder::IfRegion triangle(is_triangle, spv::SelectionControlDontFlattenMask, b);
  // Corner 0 gets the weights (0, 0, 1), corner 1 gets (0, 1, 0) and corner 2 gets (1, 0, 0).
  StoreRegisterComponent(0, 0, as_float(is_corner(2)));
  StoreRegisterComponent(0, 1, as_float(is_corner(1)));
  StoreRegisterComponent(0, 2, as_float(is_corner(0)));
  StoreRegisterComponent(1, 0, index_0);
  StoreRegisterComponent(1, 1, index_1);
  StoreRegisterComponent(1, 2, index_2);
  triangle.beginElse();
  // The corners go round the unit square: (0, 0), (1, 0), (1, 1), (0, 1).
  StoreRegisterComponent(0, 0, as_float(b.LogicalOr(is_corner(1), is_corner(2))));
  StoreRegisterComponent(0, 1, as_float(b.LogicalOr(is_corner(2), is_corner(3))));
  StoreRegisterComponent(0, 2, index_0);
  StoreRegisterComponent(1, 0, index_1);
  StoreRegisterComponent(1, 1, index_2);
  // The fourth index is loaded on this side alone, since a triangle has none and would read the
  // next one's first.
  if (register_count > 1) StoreRegisterComponent(1, 2, index_of(3));
  triangle.end();

  list.beginElse();
  // The flag can choose register 1 only if the shader has it; with a single register the index
  // goes to register 0 whatever the flag says.
  if (register_count > 1) {
    SpirvBuilder::IfRegion second(TestSystemFlags(system_flags::kComputeIndexInRegister1),
                                  spv::SelectionControlMaskNone, b);
    StoreRegisterComponent(1, 0, vertex);
    second.beginElse();
    StoreRegisterComponent(0, 0, vertex);
    second.end();
  } else {
    StoreRegisterComponent(0, 0, vertex);
  }
  list.end();
}

}  // namespace rex::graphics
