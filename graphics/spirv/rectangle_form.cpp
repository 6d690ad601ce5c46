// Rectangles: the console draws them from three vertices, the host as four. Each host vertex runs the guest's program
// for all three vertices of its rectangle, and puts out the corner that it stands for.
#include <string>

#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {

// Declares an array of three elements for each output, one element for each guest vertex. The
// interpolators must exist by now, as they decide which arrays are made; ListRectangleValues later
// applies the same conditions and counts.
void SpirvShaderTranslator::DeclareRectangleVariables() {
  // Starts at 0, so the first run needs no setup by RestartGuestProgram.
  var_rectangle_guest_vertex_index = DeclareVariable(type_uint, "xe_var_rectangle_guest_vertex_index", const_uint_0);
  const auto declare = [this](Id element, const std::string& name) {
    return DeclareVariable(MakeArray(element, 3, 0), name);
  };
  var_rectangle_per_vertex = declare(type_float4, "xe_var_rectangle_per_vertex");
  for (uint32_t i = 0; i < ClipDistanceCount(); ++i) {
    var_rectangle_clip_distances[i] = declare(type_float, "xe_var_rectangle_clip_distance_" + std::to_string(i));
  }
  for (uint32_t i = 0; i < CullDistanceCount(); ++i) {
    var_rectangle_cull_distances[i] = declare(type_float, "xe_var_rectangle_cull_distance_" + std::to_string(i));
  }
  for (uint32_t i = 0; i < interpolators.size(); ++i) {
    // An interpolator that the module doesn't have gets no array either.
    if (!interpolators[i]) continue;
    var_rectangle_interpolators[i] = declare(type_float4, "xe_var_rectangle_interpolator_" + std::to_string(i));
  }
}

// Four host vertices make one rectangle, which takes three guest vertices. Host index 6 belongs to
// rectangle 1, so its guest vertex 2 is at 1 * 3 + 2 = 5.
spv::Id SpirvShaderTranslator::RectangleVertexPosition(Id host_index, Id guest_vertex) {
  const Id rectangle = builder->ShiftRight(host_index, builder->makeUintConstant(2));
  return builder->IAdd(builder->IMul(rectangle, builder->makeUintConstant(3)), guest_vertex);
}

// Behind one run of the guest's program: keeps what it put out, then runs the next, or puts out the corner.
void SpirvShaderTranslator::FinishRectangle() {
  SpirvBuilder& b = *builder;
  // Comes before the loads below, which must find the outputs of this run complete.
  FinishVertexMain();
  const Id guest_vertex = b.Load(var_rectangle_guest_vertex_index);
  // Listed before the branch, because the pointers made here are used again in its second half.
  // Made inside one half, they wouldn't be valid in the other.
  const std::vector<RectangleValue> values = ListRectangleValues();
  for (const RectangleValue& value : values) {
    b.Store(b.AccessChain(value.saved, {guest_vertex}), b.Load(value.output));
  }

  // Runs 0 and 1 lead to another one. After run 2 the arrays hold all three vertices, which the
  // corner needs, since even the choice of the right angle depends on all their positions.
  SpirvBuilder::IfRegion unfinished(b.Compare(spv::OpINotEqual, guest_vertex, b.makeUintConstant(2)),
                                    spv::SelectionControlDontFlattenMask, b);
  RestartGuestProgram(b.IAdd(guest_vertex, b.makeUintConstant(1)));
  unfinished.beginElse(false);
  PutOutRectangleCorner(values);
  unfinished.end();
}

// Pairs each output with the array that keeps it. FinishRectangle copies from the output to the
// array, PutOutRectangleCorner back from the array to the output.
std::vector<SpirvShaderTranslator::RectangleValue> SpirvShaderTranslator::ListRectangleValues() {
  std::vector<RectangleValue> values = {
      {builder->AccessChain(output_per_vertex, {const_int_0}), var_rectangle_per_vertex}};
  for (uint32_t i = 0; i < interpolators.size(); ++i) {
    if (interpolators[i]) values.push_back({interpolators[i], var_rectangle_interpolators[i]});
  }
  const auto add_distances = [&](int32_t member, uint32_t count, const std::array<Id, 8>& saved) {
    for (uint32_t i = 0; i < count; ++i) {
      // Each distance is an element of an array inside the per-vertex block, and is kept as a
      // float of its own.
      const Id distance = builder->AccessChain(
          output_per_vertex, {builder->makeIntConstant(member), builder->makeIntConstant(static_cast<int>(i))});
      values.push_back({distance, saved[i]});
    }
  };
  add_distances(per_vertex_clip_distance_member, ClipDistanceCount(), var_rectangle_clip_distances);
  add_distances(per_vertex_cull_distance_member, CullDistanceCount(), var_rectangle_cull_distances);
  return values;
}

// Every run finds the state of a fresh start.
void SpirvShaderTranslator::RestartGuestProgram(Id guest_vertex) {
  SpirvBuilder& b = *builder;
  // FinishRectangle reads this at the end of the next run, to choose the element to save to and to
  // decide whether to go on.
  b.Store(var_rectangle_guest_vertex_index, guest_vertex);
  b.Store(var_predicate, b.makeBoolConstant(false));
  b.Store(var_loop_count, const_uint4_0);
  b.Store(var_address_register, const_int_0);
  b.Store(var_loop_address, const_int4_0);
  b.Store(var_previous_scalar, const_float_0);
  b.Store(var_vfetch_address, const_int_0);
  b.Store(var_tfetch_lod, const_float_0);
  b.Store(var_tfetch_gradients_h, const_float3_0);
  b.Store(var_tfetch_gradients_v, const_float3_0);
  ClearRegistersAndInterpolators();
  if (var_point_size_edge_flag_kill_vertex) {
    b.Store(var_point_size_edge_flag_kill_vertex, InitialPointSizeEdgeFlagKillVertex());
  }
  if (UsesMemoryExport()) {
    // The finished run's exports go out before its data is cleared; in the other order they would
    // be lost.
    ExportToMemory(shader().memexport_end_mask);
    ClearMemoryExportData(shader().memexport_written_mask);
    b.Store(var_memexport_address, const_float4_0);
  }
  if (register_count) {
    // The guest finds its vertex index as a float in the first component of register 0. It is
    // stored after the registers are cleared, as clearing would wipe it, and differs in each run
    // while the host index stays the same.
    StoreRegisterComponent(
        0, 0, ClampIndexToFloat(LoadExpandedIndex(RectangleVertexPosition(LoadHostVertexIndex(), guest_vertex))));
  }
  // Goes back to the beginning of the program, so all the state above has to be set before this.
  GoToAddress(0);
}

// The guest's three vertices may begin at any corner: the right angle lies opposite the longest edge. The fourth corner
// lies opposite the right angle.
void SpirvShaderTranslator::PutOutRectangleCorner(const std::vector<RectangleValue>& values) {
  SpirvBuilder& b = *builder;
  const auto uint_constant = [&b](uint32_t number) { return b.makeUintConstant(number); };
  // Squares are enough to find the longest edge, and save the roots. Only x and y count.
  const auto edge = [&](uint32_t from, uint32_t to) {  // its squared length
    const auto position = [&](uint32_t vertex) {
      const Id whole = b.LoadElement(var_rectangle_per_vertex, {uint_constant(vertex)});
      return b.VectorShuffle(whole, whole, {0, 1});
    };
    const Id difference = b.FSub(position(to), position(from));
    const Id squares = b.FMul(difference, difference);
    return b.FAdd(b.CompositeExtract(squares, 0), b.CompositeExtract(squares, 1));
  };
  const Id edge_01 = edge(0, 1);
  const Id edge_12 = edge(1, 2);
  const Id edge_20 = edge(2, 0);
  const auto is_longer = [&b](Id longer, Id shorter) { return b.Compare(spv::OpFOrdGreaterThan, longer, shorter); };
  // For (0, 0), (4, 0) and (4, 3) the squares are 16, 9 and 25: edge 2-0 is longest, so the right
  // angle is at vertex 1. If edge 1-2 isn't strictly the longest, comparing the other two settles
  // it. Where the comparisons fail, as with equal edges or NaN, the choice is vertex 2.
  const Id right_angle =
      b.Select(b.LogicalAnd(is_longer(edge_12, edge_01), is_longer(edge_12, edge_20)), uint_constant(0),
               b.Select(is_longer(edge_20, edge_01), uint_constant(1), uint_constant(2)));
  const auto following = [&](uint32_t steps) {
    // Wraps around: from vertex 2, the next is 0 and the last is 1.
    return b.UMod(b.IAdd(right_angle, uint_constant(steps)), uint_constant(3));
  };
  const Id next = following(1);
  const Id last = following(2);

  // The low two bits that RectangleVertexPosition shifts out. Corners 0 to 3 are the right angle,
  // the next, the last and the opposite one, so triangles 0-1-2 and 1-2-3 cover the rectangle.
  const Id corner = b.BitwiseAnd(LoadHostVertexIndex(), uint_constant(3));
  const auto is_corner = [&](uint32_t number) { return b.Compare(spv::OpIEqual, corner, uint_constant(number)); };
  const Id is_corner_0 = is_corner(0);
  const Id is_corner_1 = is_corner(1);
  const Id is_corner_3 = is_corner(3);
  for (const RectangleValue& value : values) {
    const Id at_angle = b.LoadElement(value.saved, {right_angle});
    const Id at_next = b.LoadElement(value.saved, {next});
    const Id at_last = b.LoadElement(value.saved, {last});
    // With the right angle at (4, 0), the next at (4, 3) and the last at (0, 0), this gives (0,
    // 3). The same sum extends the other outputs linearly. Subtracting first keeps a value exact
    // that is equal at the angle and the next vertex.
    const Id opposite = b.FAdd(b.FSub(at_next, at_angle), at_last);
    b.Store(value.output,
            b.Select(is_corner_0, at_angle, b.Select(is_corner_1, at_next, b.Select(is_corner_3, opposite, at_last))));
  }
}

}  // namespace rex::graphics
