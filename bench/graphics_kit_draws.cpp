// What a draw costs the processor in the graphics kit itself: Vulkan's recording functions are replaced by empty ones,
// and nothing is written to what is mapped. Beside it the same calls are made by hand, with no more than the arithmetic
// that they need. Two patterns: a plain one, and that of the game's draws. Run it without the validation layers:
//   wine build/windows/bench/bench_graphics_kit_draws.exe [frames]
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "empty_recording.h"
#include "kit_shaders.h"
#include "resource_binding.h"

using namespace Diligent;

namespace {
// Grows and is never reduced by a delete, so a difference of two readings is what was asked for in
// between, even if some of it has been freed again.
std::atomic<size_t> allocated = 0;  // bytes, ever
}
// Replaces the global operator new, so that code linked into this program is counted too when it
// allocates through it. The size counted is the one requested, without what malloc adds.
void* operator new(size_t size) {
  allocated += size;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
// Both forms have to be replaced along with operator new, as its memory comes from malloc and must
// go back through free.
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace {

constexpr int kDraws = 10000;
constexpr uint32_t kBindings = 8192;  // of which the processor's cache holds few

// The buffers that a draw maps are the first ones of the signature: mapped[0] is the size of
// constant buffer 0, and so on. It can't hold more sizes than there are constant buffers.
struct Pattern {
  const char* name;
  std::vector<uint32_t> mapped;  // the sizes of the constant buffers that each draw maps
  uint32_t constants;            // of all constant buffers
  uint32_t textures, samplers;   // in the signature; each binding sets four of them
};
const Pattern kPatterns[] = {
    {"1 constant buffer, mapped for each draw, and 1 texture", {256}, 1, 1, 0},
    {"74 resources, 8 constant buffers, 4 of them mapped for each draw", {536, 512, 256, 768}, 8, 40, 26}};

// Spreads successive draws over the bindings: 0, 6577, 4962, 3347 and so on. The factor is odd and
// kBindings a power of two, so 8192 draws in a row use each binding once before one comes again.
// The product may wrap at 32 bits without changing that.
uint32_t Shuffle(uint32_t draw) { return draw * 2654435761u % kBindings; }

double Nanoseconds(std::chrono::steady_clock::time_point start) {
  return std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start).count();
}

// One pattern's resources and the two ways to draw with them. The device, the context and the
// pattern are borrowed and must outlive it.
class Draws {
 public:
  Draws(IRenderDevice* device, IDeviceContext* context, const Pattern& pattern)
      : device_(device), context_(context), pattern_(pattern) {
    // The order matters: the bindings refer to the target's view, and the pipeline is made from
    // the signature that MakeBindings creates.
    MakeTarget();
    MakeBindings();
    MakePipeline();
  }

  // Records one frame through the kit and returns the nanoseconds of a draw. Setting the target,
  // the first mapping of the buffers, submitting and waiting lie outside the timed part.
  double KitFrame() {
    ITextureView* view = target_->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET);
    context_->SetRenderTargets(1, &view, nullptr, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    // A dynamic buffer needs memory in the current frame before a draw uses it. The loop maps just
    // the first few, so the others get theirs here.
    for (IBuffer* buffer : constants_) Map(buffer);
    const auto start = std::chrono::steady_clock::now();
    for (uint32_t i = 0; i < kDraws; ++i) {
      for (size_t m = 0; m < pattern_.mapped.size(); ++m) Map(constants_[m]);
      context_->SetPipelineState(pipeline_);
      // With no transitions asked for, the states of the bound resources are left as they are and
      // add nothing to the loop.
      context_->CommitShaderResources(bindings_[Shuffle(i)], RESOURCE_STATE_TRANSITION_MODE_NONE);
      context_->Draw({0});
    }
    const double time = Nanoseconds(start);
    context_->Flush();
    context_->FinishFrame();
    // With the GPU idle, the dynamic memory of this frame can be used again by the next one.
    context_->WaitForIdle();
    return time / kDraws;
  }

  size_t binding_size() const { return binding_size_; }

  // The same draws by hand. It needs LeaveOutRecording to have run on the device, since what it
  // passes as a command buffer and as descriptor sets is not real: the empty functions look at
  // none of it.
  double PlainFrame() {
    const VolkDeviceTable& api = static_cast<RenderDeviceVkImpl*>(device_)->Api();
    const auto commands = reinterpret_cast<VkCommandBuffer>(this);
    static VkDescriptorSet sets[kBindings];
    // Offsets beyond the mapped buffers stay 0, but are passed with each call like the rest.
    std::vector<uint32_t> offsets(pattern_.constants);
    uint32_t next = 0;
    const auto start = std::chrono::steady_clock::now();
    for (uint32_t i = 0; i < kDraws; ++i) {
      for (size_t m = 0; m < pattern_.mapped.size(); ++m) {
        offsets[m] = next;
        mapped_ = memory_ + next;
        // Rounds up to a multiple of 256, for the offset of the next buffer: 536 becomes 768,
        // while 512 stays 512.
        next += (pattern_.mapped[m] + 255) & ~255u;
      }
      api.vkCmdBindDescriptorSets(commands, VK_PIPELINE_BIND_POINT_GRAPHICS, VK_NULL_HANDLE, 0, 1, &sets[Shuffle(i)],
                                  uint32_t(offsets.size()), offsets.data());
      api.vkCmdDraw(commands, 0, 1, 0, 0);
    }
    return Nanoseconds(start) / kDraws;
  }

 private:
  // Discarding asks for new memory each time, which is the cost to be measured. The address is
  // stored and nothing is written there.
  void Map(IBuffer* buffer) {
    mapped_ = static_cast<uint8_t*>(context_->MapBuffer(buffer, MAP_WRITE, MAP_FLAG_DISCARD));
    context_->UnmapBuffer(buffer, MAP_WRITE);
  }

  void MakeTarget() {
    TextureDesc desc;
    desc.Name = "target";
    desc.Width = desc.Height = 1;
    desc.Format = TEX_FORMAT_RGBA8_UNORM;
    // It is drawn to and also serves as the texture in the bindings, so it needs both flags.
    desc.BindFlags = BIND_RENDER_TARGET | BIND_SHADER_RESOURCE;
    target_ = device_->CreateTexture(desc);
  }

  void MakeBindings() {
    std::vector<std::string> names;
    std::vector<PipelineResourceDesc> resources;
    const auto add = [&](const char* prefix, uint32_t count, SHADER_RESOURCE_TYPE type) {
      for (uint32_t i = 0; i < count; ++i) {
        names.push_back(prefix + std::to_string(i));
        resources.push_back({SHADER_TYPE_PIXEL, nullptr, type});
      }
    };
    // The order is relied on below: constant buffers take the indices from 0, and textures follow
    // from pattern_.constants. In the second pattern the first texture has index 8.
    add("Constants", pattern_.constants, SHADER_RESOURCE_TYPE_CONSTANT_BUFFER);
    add("texture", pattern_.textures, SHADER_RESOURCE_TYPE_TEXTURE_SRV);
    add("sampler", pattern_.samplers, SHADER_RESOURCE_TYPE_SAMPLER);
    // Done once the list of names is complete. While it grows, its strings can move, and a short
    // string's characters move with it, which would leave earlier pointers dangling.
    for (size_t i = 0; i < names.size(); ++i) resources[i].Name = names[i].c_str();
    PipelineResourceSignatureDesc desc;
    desc.Name = "draws";
    desc.Resources = resources.data();
    desc.NumResources = uint32_t(resources.size());
    signature_ = device_->CreatePipelineResourceSignature(desc);
    for (uint32_t i = 0; i < pattern_.constants; ++i) {
      BufferDesc buffer;
      buffer.Name = names[i].c_str();
      buffer.Size = i < pattern_.mapped.size() ? pattern_.mapped[i] : 160;
      buffer.BindFlags = BIND_UNIFORM_BUFFER;
      buffer.Usage = USAGE_DYNAMIC;
      constants_.push_back(device_->CreateBuffer(buffer));
    }
    // Read after the signature and the buffers exist, so that their allocations don't count
    // towards the bindings.
    const size_t allocated_before = allocated;
    for (RefPtr<IShaderResourceBinding>& binding : bindings_) binding = signature_->CreateShaderResourceBinding();
    // The size of the object itself, plus the average of what operator new was asked for while the
    // 8192 bindings were made.
    binding_size_ = sizeof(ShaderResourceBindingVkImpl) + (allocated - allocated_before) / kBindings;
    for (RefPtr<IShaderResourceBinding>& binding : bindings_) {
      for (uint32_t i = 0; i < pattern_.constants; ++i) {
        binding->GetVariableByIndex(SHADER_TYPE_PIXEL, i)->Set(constants_[i]);
      }
      for (uint32_t i = 0; i < std::min(pattern_.textures, 4u); ++i) {
        binding->GetVariableByIndex(SHADER_TYPE_PIXEL, pattern_.constants + i)
            ->Set(target_->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
      }
    }
  }

  void MakePipeline() {
    // The shaders use none of the signature's resources. The signature alone decides what a commit
    // has to deal with.
    const RefPtr<IShader> vertex =
        CompileShader(device_, SHADER_TYPE_VERTEX, "#version 450\nvoid main() { gl_Position = vec4(2, 2, 0, 1); }");
    const RefPtr<IShader> pixel = CompileShader(
        device_, SHADER_TYPE_PIXEL, "#version 450\nlayout(location = 0) out vec4 c; void main() { c = vec4(1); }");
    // The description wants the address of a plain pointer, which signature_ is not. This copy
    // lives until the pipeline has been made.
    IPipelineResourceSignature* const signature = signature_;
    GraphicsPipelineStateCreateInfo info;
    info.Name = "draws";
    info.pVS = vertex;
    info.pPS = pixel;
    info.ppResourceSignatures = &signature;
    info.ResourceSignaturesCount = 1;
    info.GraphicsPipeline.NumRenderTargets = 1;
    info.GraphicsPipeline.RTVFormats[0] = TEX_FORMAT_RGBA8_UNORM;
    info.GraphicsPipeline.DepthStencilDesc.DepthEnable = false;
    pipeline_ = device_->CreateGraphicsPipelineState(info);
  }

  IRenderDevice* const device_;
  IDeviceContext* const context_;
  const Pattern& pattern_;
  RefPtr<ITexture> target_;
  RefPtr<IPipelineResourceSignature> signature_;
  RefPtr<IPipelineState> pipeline_;
  std::vector<RefPtr<IBuffer>> constants_;
  RefPtr<IShaderResourceBinding> bindings_[kBindings];
  size_t binding_size_ = 0;
  uint8_t* const memory_ = nullptr;
  // Volatile, so that the compiler has to carry out each store although nobody reads the address.
  uint8_t* volatile mapped_ = nullptr;
};

}  // namespace

int main(int count, char** words) {
  const int frames = count > 1 ? std::atoi(words[1]) : 200;
  EngineVkCreateInfo info;
  // A frame of the second pattern maps 2304 bytes for a draw when sizes are rounded up to 256,
  // about 22 MiB for 10000 draws.
  info.DynamicHeapSize = 64 << 20;
  info.DynamicHeapPageSize = 1 << 20;
  info.FeaturesVk.DynamicRendering = DEVICE_FEATURE_STATE_OPTIONAL;
  IEngineFactoryVk* factory = GetEngineFactoryVk();
  factory->SetMessageCallback([](DEBUG_MESSAGE_SEVERITY severity, const char* message, const char*, const char*, int) {
    if (severity >= DEBUG_MESSAGE_SEVERITY_WARNING) std::printf("%s\n", message);
  });
  RefPtr<IRenderDevice> device;
  RefPtr<IDeviceContext> context;
  factory->CreateDeviceAndContextsVk(info, &device, &context);
  if (!device) return 1;
  // Has to come before the first PlainFrame, whose handles a real driver couldn't take.
  LeaveOutRecording(device);

  std::printf("%d draws a frame, fastest tenth of %d frames\n", kDraws, frames);
  for (const Pattern& pattern : kPatterns) {
    Draws draws(device, context, pattern);
    std::vector<double> kit, plain;
    // The two kinds of frame take turns, so that a slow spell of the machine meets both.
    for (int i = 0; i < frames; ++i) {
      kit.push_back(draws.KitFrame());
      plain.push_back(draws.PlainFrame());
    }
    const auto fastest = [&](std::vector<double>& times) {  // which nothing else on the machine came into
      std::sort(times.begin(), times.end());
      // With 200 frames this is index 20, the slowest end of the fastest tenth and not the single
      // best frame.
      return times[times.size() / 10];
    };
    std::printf("%s: graphics kit %.1f ns a draw, by hand %.1f ns; a binding takes %zu bytes\n", pattern.name,
                fastest(kit), fastest(plain), draws.binding_size());
  }
  return 0;
}
