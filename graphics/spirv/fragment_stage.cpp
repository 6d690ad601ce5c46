// Pixel shaders: their inputs and outputs, and what the registers hold when the guest's program begins.
#include <string>

#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {

// The shader can drop pixels, or write a depth, after its own tests: they can't run before it.
bool SpirvShaderTranslator::HasLateResults() const {
  // Exports count because early tests of the host would keep them from happening for pixels that
  // fail.
  return shader().kills_pixels || shader().writes_depth || shader().memexport_written_mask;
}

bool SpirvShaderTranslator::GeneratesParameters() const {
  const PixelModification modification = pixel_modification();
  // BeginFragmentMain indexes the registers with it, so one beyond their number turns the feature
  // off.
  return modification.param_gen_enable && modification.param_gen_register < register_count;
}

bool SpirvShaderTranslator::ConvertsDepthToFloat24() const {
  const DepthStencilMode mode = pixel_modification().depth_stencil_mode;
  // With the interlock, EncodeSampleDepth does the conversion, and no host depth is written.
  return !edram_fragment_interlock &&
         (mode == DepthStencilMode::kFloat24Truncating || mode == DepthStencilMode::kFloat24Rounding);
}

// The rasterizer's depth has to be converted for every sample. One that the shader writes is the same for all.
bool SpirvShaderTranslator::ConvertsDepthPerSample() const {
  return ConvertsDepthToFloat24() && !shader().writes_depth;
}

// Must be true wherever FinishFragmentMain uses the alpha of colour 0: the dither needs the
// position and alpha to coverage the sample mask, and both are declared on this answer.
bool SpirvShaderTranslator::MayReduceCoverage() const {
  const bool tests_early =
      !edram_fragment_interlock && pixel_modification().depth_stencil_mode == DepthStencilMode::kEarlyTests;
  return tests_early ? HasLateResults() : shader().color_targets_written & 1;
}

bool SpirvShaderTranslator::ExportsAtScaledResolution() const {
  return UsesMemoryExport() && (draw_resolution_scale_x > 1 || draw_resolution_scale_y > 1);
}

void SpirvShaderTranslator::DeclareFragmentInterface() {
  const PixelModification modification = pixel_modification();
  if (edram_fragment_interlock) {
    builder->addExtension("SPV_EXT_fragment_shader_interlock");
    buffer_edram =
        DeclareStorageBuffer("XeEdram", "edram", "xe_edram", {spv::DecorationCoherent, spv::DecorationRestrict}, 1, 1);
  }
  uint32_t location = 0;  // without gaps
  for (uint32_t i = 0; i < interpolators.size(); ++i) {
    // A mask of 0b1011 puts interpolators 0, 1 and 3 at locations 0, 1 and 2, and the point
    // coordinates at 3. The stage before must number its outputs alike.
    if (!(modification.interpolator_mask >> i & 1)) continue;
    const std::string name = "xe_in_interpolator_" + std::to_string(i);
    interpolators[i] = DeclareInputOrOutput(spv::StorageClassInput, type_float4, name.c_str(), location++);
    if (modification.centroid_mask >> i & 1) builder->addDecoration(interpolators[i], spv::DecorationCentroid);
  }
  const bool generates_point = GeneratesParameters() && modification.param_gen_point;
  if (generates_point) {
    input_point_coordinates =
        DeclareInputOrOutput(spv::StorageClassInput, type_float2, "xe_in_point_coordinates", location);
  }
  // LoadFragmentCoord doesn't check that the input exists, so a new use of it needs its condition
  // here.
  if (edram_fragment_interlock || GeneratesParameters() || ExportsAtScaledResolution() || ConvertsDepthPerSample() ||
      MayReduceCoverage()) {
    input_fragment_coord = DeclareBuiltIn(spv::StorageClassInput, type_float4, "gl_FragCoord", spv::BuiltInFragCoord);
  }
  // The interlock path picks the stencil state and polygon offset by face. Points don't need it
  // for their parameters: GenerateParameters returns before it would load the facing.
  if (edram_fragment_interlock || (GeneratesParameters() && !generates_point)) {
    input_front_facing = DeclareBuiltIn(spv::StorageClassInput, type_bool, "gl_FrontFacing", spv::BuiltInFrontFacing);
  }
  if (edram_fragment_interlock || ConvertsDepthPerSample() ||
      (MayReduceCoverage() && device_caps.sample_rate_shading)) {
    builder->addCapability(spv::CapabilitySampleRateShading);
  }
  if (edram_fragment_interlock) {
    input_sample_mask =
        DeclareBuiltIn(spv::StorageClassInput, MakeArray(type_int, 1, 0), "gl_SampleMaskIn", spv::BuiltInSampleMask);
    builder->addDecoration(input_sample_mask, spv::DecorationFlat);
    // BeginFragmentInterlock makes variables in place of the outputs, so none of the host's are
    // declared.
    return;
  }

  if (ConvertsDepthPerSample()) {
    input_sample_id = DeclareBuiltIn(spv::StorageClassInput, type_int, "gl_SampleID", spv::BuiltInSampleId);
    builder->addDecoration(input_sample_id, spv::DecorationFlat);
  }
  for (uint32_t i = 0; i < output_fragment_data.size(); ++i) {
    if (!(shader().color_targets_written >> i & 1)) continue;
    const std::string name = "xe_out_fragment_data_" + std::to_string(i);
    // Unlike for the inputs, the location is the index of the target, gaps included.
    output_fragment_data[i] = DeclareInputOrOutput(spv::StorageClassOutput, type_float4, name.c_str(), i);
    builder->addDecoration(output_fragment_data[i], spv::DecorationInvariant);
  }
  // The conversion needs the output even if the guest's shader writes no depth: FinishDepth fills
  // it.
  if (shader().writes_depth || ConvertsDepthToFloat24()) {
    output_fragment_depth = DeclareBuiltIn(spv::StorageClassOutput, type_float, "gl_FragDepth", spv::BuiltInFragDepth);
  }
  // Without sample-rate shading there is no mask, and FinishFragmentMain then skips alpha to
  // coverage but keeps the alpha test.
  if (MayReduceCoverage() && device_caps.sample_rate_shading) {
    output_sample_mask =
        DeclareBuiltIn(spv::StorageClassOutput, MakeArray(type_int, 1, 0), "gl_SampleMask", spv::BuiltInSampleMask);
  }
}

// The start of main.

void SpirvShaderTranslator::BeginFragmentMain() {
  if (shader().kills_pixels) {
    if (device_caps.demote_to_helper_invocation) {
      builder->addExtension("SPV_EXT_demote_to_helper_invocation");
      builder->addCapability(spv::CapabilityDemoteToHelperInvocationEXT);
    } else {
      // Without demotion the kill takes effect at the end, where this variable is loaded: ending
      // the invocation at once could spoil its neighbours' derivatives.
      var_kill_pixel = DeclareVariable(type_bool, "xe_var_kill_pixel", builder->makeBoolConstant(false));
    }
  }
  // Comes before the registers are filled, so that pixels with nothing left after an early test
  // skip that as well.
  if (edram_fragment_interlock) BeginFragmentInterlock();
  if (UsesMemoryExport()) ChooseExportingPixels();

  // register_count stands for none: the loop never reaches it.
  const uint32_t generated_register = GeneratesParameters() ? pixel_modification().param_gen_register : register_count;
  for (uint32_t i = 0; i < register_count; ++i) {
    if (i == generated_register) continue;
    // Registers without an interpolator, those past the last one included, start at 0.
    const Id interpolator = i < interpolators.size() ? interpolators[i] : 0;
    builder->Store(builder->AccessChain(var_registers, {builder->makeIntConstant(static_cast<int>(i))}),
                   interpolator ? builder->Load(interpolator) : const_float4_0);
  }
  if (GeneratesParameters()) {
    builder->Store(
        builder->AccessChain(var_registers, {builder->makeIntConstant(static_cast<int>(generated_register))}),
        GenerateParameters());
  }

  if (edram_fragment_interlock) return;
  // The guest's shader may leave outputs unwritten, and FinishFragmentMain reads them back.
  for (const Id output : output_fragment_data) {
    if (output) builder->Store(output, const_float4_0);
  }
  if (output_fragment_depth) builder->Store(output_fragment_depth, const_float_0);
  // All bits are set: the samples stay covered unless ConvertAlphaToCoverage narrows the mask.
  if (output_sample_mask) StoreSampleMask(builder->makeIntConstant(-1));
}

void SpirvShaderTranslator::StoreSampleMask(Id mask) {
  builder->Store(builder->AccessChain(output_sample_mask, {const_int_0}), mask);
}

// Of the host's pixels and samples that stand for one of the guest's, one exports.
void SpirvShaderTranslator::ChooseExportingPixels() {
  SpirvBuilder& b = *builder;
  const uint32_t scales[] = {draw_resolution_scale_x, draw_resolution_scale_y};
  for (uint32_t axis = 0; axis < 2; ++axis) {
    if (scales[axis] <= 1) continue;
    const Id pixel = b.createUnaryOp(spv::OpConvertFToU, type_uint, LoadFragmentCoord(axis));
    // At a scale of 3 the host's pixels 3, 4 and 5 stand for the guest's pixel 1, and 4 exports,
    // with a remainder of 1.
    AllowMemoryExportOnlyIf(b.Compare(spv::OpIEqual, b.UMod(pixel, b.makeUintConstant(scales[axis])),
                                      b.makeUintConstant(scales[axis] >> 1)));
  }
  // Without the conversion for each sample, input_sample_id isn't declared and there is no sample
  // to choose by.
  if (!ConvertsDepthPerSample()) return;
  const Id samples_log2 = ExtractMsaaSamples();
  const auto at_least = [&](uint32_t log2) {
    return b.Compare(spv::OpUGreaterThanEqual, samples_log2, b.makeUintConstant(log2));
  };
  const Id last_of_two = b.makeUintConstant(msaa_2x_native_with_targets ? 1 : 3);
  // The last sample exports: 0 of one, 3 of four. Of two it is 1, or 3 where the host has no
  // pattern of two and its samples 0 and 3 stand in.
  const Id exporting = b.Select(at_least(2), b.makeUintConstant(3), b.Select(at_least(1), last_of_two, const_uint_0));
  AllowMemoryExportOnlyIf(b.Compare(spv::OpIEqual, b.Bitcast(type_uint, b.Load(input_sample_id)), exporting));
}

spv::Id SpirvShaderTranslator::ExtractMsaaSamples() {
  // Gives the base-2 logarithm of the count: 0, 1 or 2.
  return builder->BitFieldUExtract(main_system_constant_flags, system_flags::kMsaaSamplesShift, 2);
}

spv::Id SpirvShaderTranslator::LoadFragmentCoord(uint32_t component) {
  return builder->LoadElement(input_fragment_coord, {builder->makeIntConstant(static_cast<int>(component))});
}

spv::Id SpirvShaderTranslator::LoadPixelPositionScaleReciprocal(uint32_t component) {
  return LoadSystemConstant(SystemConstant::kPixelPositionScaleReciprocal, component);
}

// The guest's pixel position. The signs are flags: of x for the back of a polygon, of y for points, of z for lines.
// Points have the coordinates within them in z and w.
spv::Id SpirvShaderTranslator::GenerateParameters() {
  SpirvBuilder& b = *builder;
  const float scales[] = {static_resolution_scale_x, static_resolution_scale_y};
  const auto position = [&](uint32_t axis) {
    // A position of 7.5 gives 7, and at a scale of 2 then 3.5: fractions remain.
    Id pixel = CallGlsl(GLSLstd450Floor, LoadFragmentCoord(axis));
    if (resolution_scale_in_constants) {
      pixel = b.FMul(pixel, LoadPixelPositionScaleReciprocal(axis));
    } else if (scales[axis] > 1) {
      pixel = b.FMul(pixel, b.makeFloatConstant(1 / scales[axis]));
    }
    // Clears the sign bit, which the flags below need free.
    return CallGlsl(GLSLstd450FAbs, pixel);
  };
  const Id x = position(0);
  const Id y = position(1);
  if (input_point_coordinates) {
    const Id coordinates = ClampToUnit(b.Load(input_point_coordinates));
    return b.CompositeConstruct(type_float4, {x, b.FNegate(y), coordinates});
  }

  // Set as bits: as a float, a driver may take -0 for 0.
  const Id sign = b.makeUintConstant(0x80000000);
  // The facing counts for polygons only; for lines the sign of x stays clear.
  const Id is_back =
      b.LogicalAnd(TestSystemFlags(system_flags::kPrimitivePolygonal), b.LogicalNot(b.Load(input_front_facing)));
  // The bit is clear in x, so the exclusive or sets it: 3.0, or 0x40400000, becomes 0xC0400000, or
  // -3.0.
  const Id facing = b.BitwiseXor(b.Bitcast(type_uint, x), b.Select(is_back, sign, const_uint_0));
  // z is either 0 or -0, so only its sign bit carries anything.
  const Id line = b.Select(TestSystemFlags(system_flags::kPrimitiveLine), sign, const_uint_0);
  return b.CompositeConstruct(type_float4,
                              {b.Bitcast(type_float, facing), y, b.Bitcast(type_float, line), const_float_0});
}

}  // namespace rex::graphics
