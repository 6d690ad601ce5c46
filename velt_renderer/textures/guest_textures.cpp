/*
 * Makes host textures for the guest's, fills them from guest memory and picks the view that a draw
 * gets for a slot. The TextureCache base decides which textures are wanted and calls the overrides
 * here. A load hashes the guest memory first; if that has changed, compute shaders convert it into
 * a load buffer, from which it is copied into the texture, all on the record queue. The hashes of
 * the last load also lead to replacement textures. Initialize has to run before textures are
 * requested, as it starts the making of the load pipelines.
 */
#include "velt_renderer/textures/guest_textures.h"

#include <algorithm>
#include <optional>

#include "graphics/registers/repeated_lines.h"
#include "graphics/textures/texture_format.h"
#include "rex/logging.h"
#include "velt_renderer/textures/mip_memory.h"
#include "velt_renderer/textures/texture_dump.h"

namespace velt_renderer {

using namespace Diligent;
using namespace rex::graphics;

namespace {

constexpr uint64_t kSmallestLoadBuffer = 4 << 20;

// 1D textures end up as 2D arrays as well, which TextureViewFor relies on when it compares
// dimensions.
RESOURCE_DIMENSION HostDimension(TextureDimension dimension) {
  switch (dimension) {
    case TextureDimension::k3D:
      return RESOURCE_DIM_TEX_3D;
    case TextureDimension::kCube:
      return RESOURCE_DIM_TEX_CUBE;
    default:
      return RESOURCE_DIM_TEX_2D_ARRAY;
  }
}

TextureDesc Describe(const TextureKey& key, const HostFormat& format) {
  TextureDesc desc;
  desc.Type = HostDimension(key.dimension());
  desc.Width = key.width();
  desc.Height = key.height();
  desc.ArraySizeOrDepth = key.depth_minus_1 + 1;
  // A format that can also be read as signed gets a typeless texture, since the plain and the
  // signed view differ in format and both have to be made of it.
  desc.Format = format.signed_format != TEX_FORMAT_UNKNOWN ? TypelessFormat(format.format) : format.format;
  desc.MipLevels = key.last_level + 1;
  desc.BindFlags = BIND_SHADER_RESOURCE;
  return desc;
}

// Null for the formats without signs.
RefPtr<ITextureView> SignedView(ITexture& texture, const HostFormat& format) {
  if (format.signed_format == TEX_FORMAT_UNKNOWN) return nullptr;
  TextureViewDesc desc;
  desc.ViewType = TEXTURE_VIEW_SHADER_RESOURCE;
  desc.Format = format.signed_format;
  return texture.CreateView(desc);
}

// A driver may take its time for the first texture of a format, and for the memory of the first of all: 10 to 70 ms
// were seen. These are made and dropped before the game's, with and without mips.
bool MakeFirstTextures(IRenderDevice* device, bool has_bc) {
  using enum TextureFormat;
  for (const TextureFormat format : {k_8_8_8_8, k_DXT1, k_DXT4_5, k_DXN, k_8, k_DXT2_3, k_DXT5A}) {
    for (const uint32_t last_level : {0, 1}) {
      TextureKey key;
      key.dimension_bits = static_cast<uint32_t>(TextureDimension::k2D);
      // 8 by 8 texels, so that the second mip of 4 by 4 is still a whole block in the compressed
      // formats.
      key.width_minus_1 = key.height_minus_1 = 7;
      key.last_level = last_level;
      key.format = format;
      const HostFormat host = HostFormatFor(key, has_bc);
      TextureDesc desc = Describe(key, host);
      desc.Name = "VeltRenderer first texture";
      // A texture that can't be made is passed over, as this is just a warm-up. The signed view is
      // made too, where the format has one.
      if (const RefPtr<ITexture> texture = device->CreateTexture(desc)) SignedView(*texture, host);
    }
  }
  return true;
}

// What an unused slot happens to name may be larger than all of the game's memory, and would take as much of the GPU's.
bool LiesInMemory(const TextureKey& key) {
  // Both the base and the mips must end within physical memory. The sums are in 64 bits, so a high
  // address with a large size can't wrap round to a small one.
  const texture_layout::GuestLayout layout = key.Layout();
  return uint64_t{key.base_address()} + layout.base.size <= rex::memory::kPhysicalSize &&
         uint64_t{key.mip_address()} + layout.mips_size <= rex::memory::kPhysicalSize;
}

// Most uncompressed textures have their components in the order blue, green, red, alpha. Only the fetch constant tells.
bool IsBlueFirst(const TextureCache::TextureBinding& binding) {
  constexpr uint32_t kThirdComponent = 2;
  const bool is_compressed = LookupTextureFormat(binding.key.format)->block_height > 1;
  // The lowest three bits of the swizzle name the component that is read as the first. If that is
  // the third one, number 2, red is stored where blue would be expected.
  return !is_compressed && (binding.fetch.swizzle() & 7) == kThirdComponent;
}

// As one of the slots that name it has it.
bool IsBlueFirst(const TextureCache& cache, const TextureCache::Texture& texture) {
  // The first slot with this texture decides, even if another one has a different swizzle. False
  // when no slot has it.
  for (uint32_t slot = 0; slot < TextureCache::kSlotCount; ++slot) {
    if (cache.binding(slot).texture == &texture) return IsBlueFirst(cache.binding(slot));
  }
  return false;
}

}  // namespace

class GuestTextures::HostTexture final : public Texture {
 public:
  HostTexture(GuestTextures& textures, const TextureKey& key, RefPtr<ITexture> texture, const HostFormat& format,
              uint64_t size)
      : Texture(textures, key), texture(std::move(texture)), statistics_(textures.statistics_), size_(size) {
    // The parameter of the same name has been moved from by now, so the member has to be named
    // through `this`.
    view = this->texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
    signed_view = SignedView(*this->texture, format);
    SetHostMemoryUsage(size);
    ++statistics_.textures;
    statistics_.texture_bytes += size;
  }
  ~HostTexture() override {
    // Takes back just what the constructor added; the size is kept for that.
    --statistics_.textures;
    statistics_.texture_bytes -= size_;
  }

  const RefPtr<ITexture> texture;
  // Belongs to the texture, so it holds no reference of its own and is valid as long as `texture`
  // is.
  ITextureView* view;
  RefPtr<ITextureView> signed_view;
  // Of guest memory when the part was last loaded, by part.
  std::optional<uint64_t> hashes[2];
  // Worked out when the mips are first hashed, then kept: it follows from the key and the layout
  // alone.
  std::optional<std::vector<ByteSpan>> used_mip_memory;

 private:
  Statistics& statistics_;
  const uint64_t size_;
};

GuestTextures::GuestTextures(const GuestRegisters& registers, GuestMemory& memory, ResolvedTextures* resolved_textures,
                             IRenderDevice* device, RecordQueue& queue)
    : TextureCache(registers, memory),
      memory_(memory),
      resolved_textures_(resolved_textures),
      device_(device),
      queue_(queue) {}

// Has to happen here and not in the base's destructor: the host textures still write to
// statistics_, which is gone by the time the base is destroyed.
GuestTextures::~GuestTextures() { DestroyAllTextures(); }

void GuestTextures::Initialize() {
  has_bc_ = device_->GetDeviceInfo().Features.TextureCompressionBC == DEVICE_FEATURE_STATE_ENABLED;
  if (!has_bc_) rex::log::Warn("[velt_renderer] no BC texture formats: compressed textures are decompressed");
  for (size_t i = 0; i < load_pipelines_.size(); ++i) {
    const LoadProgramInfo& program = GetLoadProgram(static_cast<LoadProgram>(i));
    // The work captures its own reference to the device and not `this`, so it doesn't depend on
    // this object while it runs.
    load_pipelines_[i] = MadeAhead<LoadPipeline>(
        [device = RefPtr<IRenderDevice>(device_), &program] { return MakeLoadPipeline(device, program); });
    load_pipelines_[i].Start(device_);
  }
  first_textures_ = MadeAhead<bool>(
      [device = RefPtr<IRenderDevice>(device_), has_bc = has_bc_] { return MakeFirstTextures(device, has_bc); });
  first_textures_.Start(device_);
  replacements_ = std::make_unique<TextureReplacements>();
  replacements_->Initialize(device_);
}

// Every failure gives an empty LoadPipeline. CreateTexture sees its null pipeline and then makes
// no textures of the formats that need it.
GuestTextures::LoadPipeline GuestTextures::MakeLoadPipeline(IRenderDevice* device, const LoadProgramInfo& program) {
  ShaderCreateInfo shader_info;
  shader_info.ByteCode = program.spirv.data();
  shader_info.ByteCodeSize = program.spirv.size_bytes();
  shader_info.Desc.Name = program.name;
  shader_info.Desc.ShaderType = SHADER_TYPE_COMPUTE;
  const RefPtr<IShader> shader = device->CreateShader(shader_info);
  if (!shader) {
    rex::log::Error("[velt_renderer] texture load shader {}: DiligentCore did not accept it", program.name);
    return {};
  }
  // `info` keeps just a pointer into this string, so it must live until the pipeline has been
  // created.
  const std::string name = std::string("VeltRenderer ") + program.name;
  ComputePipelineStateCreateInfo info;
  info.Name = name.c_str();
  info.pCS = shader;
  // Dynamic, because one binding serves all loads, and its source and constants change between the
  // dispatches of a single load.
  info.ResourceLayout.DefaultVariableType = SHADER_RESOURCE_VARIABLE_TYPE_DYNAMIC;
  LoadPipeline made;
  made.pipeline = device->CreateComputePipelineState(info);
  if (!made.pipeline) {
    rex::log::Error("[velt_renderer] texture load pipeline {}: DiligentCore did not create it", program.name);
    return {};
  }
  made.binding = made.pipeline->CreateShaderResourceBinding();
  made.target = made.binding->GetVariableByName(SHADER_TYPE_COMPUTE, "XeTextureLoadDest");
  made.source = made.binding->GetVariableByName(SHADER_TYPE_COMPUTE, "XeTextureLoadSource");
  made.constants = made.binding->GetVariableByName(SHADER_TYPE_COMPUTE, "XeTextureLoadConstants");
  if (made.target && made.source && made.constants) return made;
  rex::log::Error("[velt_renderer] texture load pipeline {}: resources not found by name", program.name);
  return {};
}

void GuestTextures::BeginFrame(uint64_t frame, uint64_t completed_frame) {
  TextureCache::BeginFrame(frame, completed_frame);
  // Not there until Initialize has run.
  if (replacements_) replacements_->BeginFrame();
}

void GuestTextures::RequestTextures(uint32_t slots) {
  // Lives until the base has handled all slots, so the whole request falls within its scope.
  const GuestMemory::TextureRequest request(memory_);
  TextureCache::RequestTextures(slots);
}

uint32_t GuestTextures::MaxTextureSize(TextureDimension dimension) const {
  return dimension == TextureDimension::k3D ? 2048 : 16384;
}

uint32_t GuestTextures::MaxArrayLayers(TextureDimension dimension) const {
  return dimension == TextureDimension::kCube ? 6 : 2048;
}

std::unique_ptr<TextureCache::Texture> GuestTextures::CreateTexture(const TextureKey& key) {
  const HostFormat format = FormatFor(key);
  // Null for a format without a load program, for a program whose pipeline could not be made, and
  // for a key that reaches beyond guest memory. These are counted and not logged.
  if (format.program == LoadProgram::kNone || !PipelineOf(format.program).pipeline || !LiesInMemory(key)) {
    ++statistics_.not_created;
    return nullptr;
  }
  const std::string name =
      "VeltRenderer texture " + std::to_string(key.base_address()) + " format " + std::to_string(key.format);
  TextureDesc desc = Describe(key, format);
  desc.Name = name.c_str();
  RefPtr<ITexture> texture = device_->CreateTexture(desc);
  if (!texture) {
    if (const char* end = RepeatedLineEnd(name)) {
      rex::log::Error("[velt_renderer] could not create {} ({}x{}x{}, {} mips){}", name, desc.Width, desc.Height,
                      desc.ArraySizeOrDepth, desc.MipLevels, end);
    }
    return nullptr;
  }
  uint64_t size = 0;
  // The mip sizes are for a single layer, hence the factor. The sum is what the statistics and the
  // cache's memory use go by.
  for (uint32_t level = 0; level < desc.MipLevels; ++level) size += GetMipLevelSize(desc, level) * key.layers();
  return std::make_unique<HostTexture>(*this, key, std::move(texture), format, size);
}

// What TextureBindings shows in the texture's place. For volumes it has nothing.
bool GuestTextures::HasResolvedData(const Texture& texture, Parts parts) {
  const TextureKey& key = texture.key();
  // Resolved data stands in for the base level alone, so a request for nothing but mips gets
  // false.
  return parts.base && resolved_textures_ && !key.is_3d() && IsResolvableFormat(key.format) &&
         resolved_textures_->FindNewest(key.base_address(), key.dimension() == TextureDimension::kCube);
}

// In order: nothing for a slot without a valid texture, a note if the shader expects another
// dimension, then a replacement, the signed view and at last the plain one.
GuestTextures::View GuestTextures::TextureViewFor(uint32_t slot, TextureDimension dimension, bool is_signed) {
  const TextureBinding& binding = this->binding(slot);
  if (!binding.key.is_valid || !binding.texture) return {};
  // 1D and 2D textures are the same on the host, so a mismatch between these two doesn't count.
  const auto group = [](TextureDimension of) { return of == TextureDimension::k1D ? TextureDimension::k2D : of; };
  if (group(binding.key.dimension()) != group(dimension)) return {.has_other_dimension = true};

  auto& texture = static_cast<HostTexture&>(*binding.texture);
  texture.MarkAsUsed();
  const TextureKey& key = texture.key();
  const auto& hash = texture.hashes[Texture::kBase];
  // A replacement is looked up by the hash of the base level, so there is none before the first
  // load has succeeded. It also has to be a plain 2D texture of one layer, read as unsigned and
  // with its components in the usual order.
  if (replacements_ && !is_signed && hash && key.dimension() == TextureDimension::k2D && key.layers() == 1 &&
      FormatFor(key).swizzle == kSwizzleRGBA) {
    if (ITextureView* replacement = replacements_->Find(*hash, IsBlueFirst(binding))) return {replacement};
  }
  // If signed values are asked for but the format has no signed view, the plain view is given.
  return {is_signed && texture.signed_view ? texture.signed_view.Get() : texture.view};
}

// Loading.

void GuestTextures::ForgetLoad(Texture& texture, Texture::Part part) {
  // An empty hash equals none that is computed, so the next load of this part goes through even if
  // the memory is unchanged.
  static_cast<HostTexture&>(texture).hashes[part].reset();
}

// Hashes the guest memory of the requested parts and loads those whose hash differs from the last
// load. Memory that was written again with the same content thus costs a hash but no GPU work.
// False means that the load was not possible.
bool GuestTextures::LoadTextureDataFromResidentMemoryImpl(Texture& cached, Parts parts) {
  auto& texture = static_cast<HostTexture&>(cached);
  const uint8_t* memory = memory_.memory().physical_membase();
  std::optional<uint64_t> hashes[2];
  Parts changed;
  if (parts.base) {
    const auto [start, length] = texture.MemoryOf(Texture::kBase);
    hashes[Texture::kBase] = HashMemory(memory + start, length);
    changed.base = hashes[Texture::kBase] != texture.hashes[Texture::kBase];
    // Noted for new content alone, and before the load, so it happens even if the load then fails.
    if (changed.base) {
      NoteTextureContent(*hashes[Texture::kBase], texture.key(), texture.layout(), memory + start,
                         IsBlueFirst(*this, texture));
    }
  }
  if (parts.mips) {
    if (!texture.used_mip_memory) texture.used_mip_memory = UsedMipMemory(texture.key(), texture.layout());
    const auto [start, length] = texture.MemoryOf(Texture::kMips);
    // Just the spans that the mips use are hashed: a change in the memory between them must not
    // cause a load.
    hashes[Texture::kMips] = HashMemory(memory + start, length, *texture.used_mip_memory);
    changed.mips = hashes[Texture::kMips] != texture.hashes[Texture::kMips];
  }
  if (!changed.any()) {
    ++statistics_.loads_skipped;
    // The texture already shows what is in memory, so this counts as success.
    return true;
  }
  if (!Load(texture, changed)) return false;
  for (const Texture::Part part : {Texture::kBase, Texture::kMips}) {
    // Stored after the load has succeeded; otherwise a failed one would look up to date and not be
    // tried again. A part that wasn't requested keeps its old hash.
    if (hashes[part]) texture.hashes[part] = hashes[part];
  }
  return true;
}

// The buffer only grows, and its old content is not carried over, since each load fills it anew. A
// first request of 10 MiB starts at 4 MiB and doubles twice to 16 MiB.
bool GuestTextures::GrowLoadBuffer(uint64_t size) {
  if (load_buffer_ && load_buffer_->GetDesc().Size >= size) return true;
  BufferDesc desc;
  desc.Name = "VeltRenderer texture load";
  desc.Size = std::max(kSmallestLoadBuffer, load_buffer_ ? load_buffer_->GetDesc().Size : 0);
  while (desc.Size < size) desc.Size *= 2;
  desc.BindFlags = BIND_UNORDERED_ACCESS;
  desc.Mode = BUFFER_MODE_RAW;
  load_buffer_ = device_->CreateBuffer(desc);
  return load_buffer_ != nullptr;
}

RefPtr<IBufferView> GuestTextures::ViewMemory(SharedMemory::ByteRange range) const {
  BufferViewDesc desc;
  desc.ByteOffset = range.start;
  // Rounded up to whole 16 bytes: a length of 100 gives 112. The check below uses the rounded
  // width, so a range at the very end of memory can't reach past it.
  desc.ByteWidth = (range.length + 15) & ~15u;
  if (range.length == 0 || desc.ByteOffset + desc.ByteWidth > rex::memory::kPhysicalSize) return nullptr;
  return memory_.buffer().buffer()->CreateView(desc);
}

// Plans the load and puts it on the record queue. All that can fail is done before the call is
// queued, so a failed load leaves nothing half done there.
bool GuestTextures::Load(const HostTexture& texture, Parts parts) {
  const LoadProgram program = FormatFor(texture.key()).program;
  TextureLoadPlan plan = PlanTextureLoad(texture.key(), texture.layout(), program, parts.base, parts.mips);
  // Nothing to load is a success, and the caller then stores its hashes.
  if (plan.size == 0) return true;
  RefPtr<IBufferView> views[2];
  if (parts.base && !(views[Texture::kBase] = ViewMemory(texture.MemoryOf(Texture::kBase)))) return false;
  if (parts.mips && !(views[Texture::kMips] = ViewMemory(texture.MemoryOf(Texture::kMips)))) return false;
  if (plan.size > UINT32_MAX || !GrowLoadBuffer(plan.size)) return false;

  memory_.TransitionForDraws();
  statistics_.loads += 1;
  // Read here because the plan is moved into the call below.
  statistics_.loaded_bytes += plan.size;
  // Runs later, when the texture may be gone or the load buffer replaced by a larger one. The
  // captured references keep the objects alive until then.
  queue_.Call([pipeline = PipelineOf(program), plan = std::move(plan), base = views[Texture::kBase],
               mips = views[Texture::kMips], buffer = load_buffer_, target = texture.texture](IDeviceContext* context) {
    constexpr auto kTransition = RESOURCE_STATE_TRANSITION_MODE_TRANSITION;
    context->SetPipelineState(pipeline.pipeline);
    pipeline.target->Set(buffer->GetDefaultView(BUFFER_VIEW_UNORDERED_ACCESS));
    for (const TextureLoadPlan::Dispatch& dispatch : plan.dispatches) {
      // Base and mips have views of their own. The source and the constants must be set before the
      // resources are committed, as the dispatch uses what was last committed.
      pipeline.source->Set(dispatch.reads_base ? base : mips);
      pipeline.constants->SetInlineConstants(&dispatch.constants, 0, sizeof dispatch.constants / 4);
      context->CommitShaderResources(pipeline.binding, kTransition);
      context->DispatchCompute(dispatch.groups[0], dispatch.groups[1], dispatch.groups[2]);
    }
    // After all the dispatches, since the copies read what those have written. The transition mode
    // turns the buffer from a shader's target into a copy source.
    for (const TextureLoadPlan::Copy& copy : plan.copies) {
      TextureSubResData data;
      data.pSrcBuffer = buffer;
      data.SrcOffset = copy.offset;
      data.Stride = copy.row_stride;
      data.DepthStride = copy.depth_stride;
      context->UpdateTexture(target, copy.level, copy.layer, copy.box, data, kTransition, kTransition);
    }
  });
  // The work is queued, not finished. Later calls on the same queue come after it.
  return true;
}

}  // namespace velt_renderer
