/*
 * Stands in for the FidelityFX library: it exports the API's five entry points, copies the
 * descriptors it is given into one shared `notes`, and draws something simple with Vulkan.
 * Creating a context keeps the Vulkan device on the heap, dispatching finds its commands through
 * that device, and destroying frees it. Tests reach the same `notes` through Notes(), both to read
 * what was asked and to set how later calls are answered. The macro must come before the include,
 * since it turns the header's import into an export.
 */
#define FIDELITYFX_NOTES_LIBRARY
#include "fidelityfx_notes.h"

// C linkage keeps the exported names plain, so that they can be looked up by name.
#define EXPORT extern "C" __declspec(dllexport)

namespace {

FidelityFxNotes notes;

struct Context {
  uint64_t type;
  ffxCreateBackendVKDesc device;
};

// Vulkan commands come from the lookup function that the caller gave with its device. The function
// type can't be deduced and must be named in each call.
template <class Function>
Function Find(const Context& context, const char* name) {
  return reinterpret_cast<Function>(context.device.vkDeviceProcAddr(context.device.vkDevice, name));
}

VkImageLayout Layout(const FfxApiResource& resource) {
  return resource.state == FFX_API_RESOURCE_STATE_COMPUTE_READ ? VK_IMAGE_LAYOUT_SHADER_READ_ONLY_OPTIMAL
                                                               : VK_IMAGE_LAYOUT_GENERAL;
}

constexpr VkImageSubresourceRange kWhole{VK_IMAGE_ASPECT_COLOR_BIT, 0, 1, 0, 1};

// As the runtime must: leaves the image as it was found.
void Move(const Context& context, VkCommandBuffer commands, const FfxApiResource& resource, VkImageLayout from,
          VkImageLayout to) {
  VkImageMemoryBarrier barrier{};
  barrier.sType = VK_STRUCTURE_TYPE_IMAGE_MEMORY_BARRIER;
  // Waits for all earlier work and memory access, so no caller has to say what the image was used
  // for.
  barrier.srcAccessMask = barrier.dstAccessMask = VK_ACCESS_MEMORY_READ_BIT | VK_ACCESS_MEMORY_WRITE_BIT;
  barrier.oldLayout = from;
  barrier.newLayout = to;
  barrier.srcQueueFamilyIndex = barrier.dstQueueFamilyIndex = VK_QUEUE_FAMILY_IGNORED;
  barrier.image = static_cast<VkImage>(resource.resource);
  barrier.subresourceRange = kWhole;
  // By its name as an extension's, which the device doesn't know.
  Find<PFN_vkCmdPipelineBarrier>(context, "vkCmdPipelineBarrierKHR")(commands, VK_PIPELINE_STAGE_ALL_COMMANDS_BIT,
                                                                     VK_PIPELINE_STAGE_ALL_COMMANDS_BIT, 0, 0, nullptr,
                                                                     0, nullptr, 1, &barrier);
}

// The far corner of a blit, which lies one past the last pixel; depth is 1 for a flat image.
VkOffset3D Corner(const FfxApiResource& resource) {
  return {int32_t(resource.description.width), int32_t(resource.description.height), 1};
}

// Fills the target with magenta, then stretches the source over it from column `bar` on. With 8,
// columns 0 to 7 stay magenta; with 0 nothing of it is left, so magenta in an upscaled picture
// means that the blit went wrong.
void Draw(const Context& context, void* command_list, const FfxApiResource& from, const FfxApiResource& to,
          int32_t bar) {
  const auto commands = static_cast<VkCommandBuffer>(command_list);
  Move(context, commands, from, Layout(from), VK_IMAGE_LAYOUT_TRANSFER_SRC_OPTIMAL);
  Move(context, commands, to, Layout(to), VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL);
  constexpr VkClearColorValue kMagenta{{1, 0, 1, 1}};
  Find<PFN_vkCmdClearColorImage>(context, "vkCmdClearColorImage")(
      commands, static_cast<VkImage>(to.resource), VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL, &kMagenta, 1, &kWhole);
  // The layout stays the same; the barrier is there to finish the clear before the blit writes to
  // the same pixels.
  Move(context, commands, to, VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL, VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL);
  constexpr VkImageSubresourceLayers kLayer{VK_IMAGE_ASPECT_COLOR_BIT, 0, 0, 1};
  const VkImageBlit blit{kLayer, {{bar, 0, 0}, Corner(from)}, kLayer, {{bar, 0, 0}, Corner(to)}};
  Find<PFN_vkCmdBlitImage>(context, "vkCmdBlitImage")(
      commands, static_cast<VkImage>(from.resource), VK_IMAGE_LAYOUT_TRANSFER_SRC_OPTIMAL,
      static_cast<VkImage>(to.resource), VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL, 1, &blit, VK_FILTER_LINEAR);
  Move(context, commands, from, VK_IMAGE_LAYOUT_TRANSFER_SRC_OPTIMAL, Layout(from));
  Move(context, commands, to, VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL, Layout(to));
}

// The header is the first member of each descriptor, so its address is the descriptor's. The
// caller must have chosen `Desc` to fit the header's type. The copy is shallow: pointers in it
// still lead to the caller's data. The reference holds until the list next grows.
template <class Desc>
const Desc& Note(std::vector<Desc>& list, const ffxApiHeader* header) {
  return list.emplace_back(*reinterpret_cast<const Desc*>(header));
}

}  // namespace

FidelityFxNotes& Notes() { return notes; }

// Answers 1 unless the Vulkan backend's descriptor comes directly after the first one, and 2 while
// contexts are refused. A refused one is counted but not noted. A type other than upscaling is
// taken for frame generation.
EXPORT uint32_t ffxCreateContext(ffxContext* context, ffxApiHeader* desc, const void*) {
  if (!desc->pNext || desc->pNext->type != FFX_API_CREATE_CONTEXT_DESC_TYPE_BACKEND_VK) return 1;
  if (notes.refuses_contexts) return ++notes.refused, 2;
  if (desc->type == FFX_API_CREATE_CONTEXT_DESC_TYPE_UPSCALE) {
    // Calls back at once, so an upscaler must bring a message function. The letter outside ASCII
    // makes that function deal with wide text.
    Note(notes.upscalers, desc).fpMessage(FFX_API_MESSAGE_TYPE_WARNING, L"noted \u00e4");
  } else {
    Note(notes.generators, desc);
  }
  *context = new Context{desc->type, *reinterpret_cast<ffxCreateBackendVKDesc*>(desc->pNext)};
  return 0;
}

EXPORT uint32_t ffxDestroyContext(ffxContext* context, const void*) {
  delete static_cast<Context*>(*context);
  ++notes.destroyed;
  return 0;
}

EXPORT uint32_t ffxConfigure(ffxContext*, const ffxApiHeader* desc) {
  if (desc->type == FFX_API_CONFIGURE_DESC_TYPE_FRAMEGENERATION) Note(notes.configurations, desc);
  return 0;
}

EXPORT uint32_t ffxQuery(ffxContext*, ffxApiHeader* desc) {
  // Takes any query for one about the version. The text is a literal and stays valid while the
  // library is loaded.
  reinterpret_cast<ffxQueryGetProviderVersion*>(desc)->versionName = "noting";
  return 0;
}

// Notes the request even when `answer` is an error, but then draws nothing, so the output keeps
// its old content. A prepare is noted and never draws.
EXPORT uint32_t ffxDispatch(ffxContext* context, const ffxApiHeader* desc) {
  const Context& mine = *static_cast<Context*>(*context);
  if (desc->type == FFX_API_DISPATCH_DESC_TYPE_UPSCALE) {
    const ffxDispatchDescUpscale& upscale = Note(notes.upscales, desc);
    if (!notes.answer) Draw(mine, upscale.commandList, upscale.color, upscale.output, 0);
  } else if (desc->type == FFX_API_DISPATCH_DESC_TYPE_FRAMEGENERATION) {
    const ffxDispatchDescFrameGeneration& generation = Note(notes.generations, desc);
    if (!notes.answer) Draw(mine, generation.commandList, generation.presentColor, generation.outputs[0], 8);
  } else {
    Note(notes.prepares, desc);
  }
  return notes.answer;
}
