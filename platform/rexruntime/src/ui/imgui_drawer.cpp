/*
 * Connects ImGui to the window's input, the presenter's frames and an immediate drawer that puts
 * triangles on the screen. Dialogs enter themselves in a list when built and leave it when
 * destroyed; Draw lets each one add to an ImGui frame, then Submit brings the textures up to date
 * and passes the geometry on. Input handlers feed the same ImGui context, but only while some
 * dialog takes input. Each drawer has its own context, which must be made current before ImGui is
 * called.
 */
#include "rex/ui/imgui_drawer.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <map>

#include "fonts.h"
#include "key_binds.h"
#include "picture_file.h"
#include "rex/ui/dialogs.h"

namespace rex::ui {
namespace {

// Lengths in the dialogs are pixels of a window this high.
constexpr float kDesignWidth = 1280.0f;
constexpr float kDesignHeight = 720.0f;
constexpr float kFontSize = 18.0f;
// How soon visible dialogs are drawn again: when nothing else brings a picture, and after the player's doing.
constexpr uint32_t kIdleFrame = 40;
constexpr uint32_t kInputFrame = 8;

// Submit passes ImGui's vertices and indices on without converting them, so both vertex types must
// have the same layout and the indices must be 16 bits wide.
static_assert(sizeof(ImDrawVert) == sizeof(ImmediateVertex) && sizeof(ImDrawIdx) == sizeof(uint16_t));
static_assert(offsetof(ImDrawVert, uv) == offsetof(ImmediateVertex, u));
static_assert(offsetof(ImDrawVert, col) == offsetof(ImmediateVertex, colour));

// The transparent comparison std::less<> lets FindKey look up a string_view without building a
// string. ImGui names keys by their unshifted sign, so Plus is its Equal key.
const std::map<std::string, ImGuiKey, std::less<>>& NamedKeys() {
  static const std::map<std::string, ImGuiKey, std::less<>> keys = {
      {"Return", ImGuiKey_Enter},
      {"Escape", ImGuiKey_Escape},
      {"Backspace", ImGuiKey_Backspace},
      {"Tab", ImGuiKey_Tab},
      {"Space", ImGuiKey_Space},
      {"Minus", ImGuiKey_Minus},
      {"Plus", ImGuiKey_Equal},
      {"LBracket", ImGuiKey_LeftBracket},
      {"RBracket", ImGuiKey_RightBracket},
      {"Backslash", ImGuiKey_Backslash},
      {"Semicolon", ImGuiKey_Semicolon},
      {"Quote", ImGuiKey_Apostrophe},
      {"Backtick", ImGuiKey_GraveAccent},
      {"Comma", ImGuiKey_Comma},
      {"Period", ImGuiKey_Period},
      {"Slash", ImGuiKey_Slash},
      {"Insert", ImGuiKey_Insert},
      {"Home", ImGuiKey_Home},
      {"PageUp", ImGuiKey_PageUp},
      {"Delete", ImGuiKey_Delete},
      {"End", ImGuiKey_End},
      {"PageDown", ImGuiKey_PageDown},
      {"Right", ImGuiKey_RightArrow},
      {"Left", ImGuiKey_LeftArrow},
      {"Down", ImGuiKey_DownArrow},
      {"Up", ImGuiKey_UpArrow},
      {"NumpadEnter", ImGuiKey_KeypadEnter},
      {"LCtrl", ImGuiKey_LeftCtrl},
      {"LShift", ImGuiKey_LeftShift},
      {"LAlt", ImGuiKey_LeftAlt},
      {"RCtrl", ImGuiKey_RightCtrl},
      {"RShift", ImGuiKey_RightShift},
      {"RAlt", ImGuiKey_RightAlt},
  };
  return keys;
}

// ImGui numbers its letter and digit keys in sequence, so "C" becomes ImGuiKey_A + 2. A name found
// nowhere gives ImGuiKey_None, which the caller must not send on.
ImGuiKey FindKey(std::string_view name) {
  if (name.size() == 1 && name[0] >= 'A' && name[0] <= 'Z') return static_cast<ImGuiKey>(ImGuiKey_A + (name[0] - 'A'));
  if (name.size() == 1 && name[0] >= '0' && name[0] <= '9') return static_cast<ImGuiKey>(ImGuiKey_0 + (name[0] - '0'));
  const auto found = NamedKeys().find(name);
  return found == NamedKeys().end() ? ImGuiKey_None : found->second;
}

// Buttons count from 1 with the middle one second, while ImGui counts from 0 with the right one
// second. So 1, 2, 3, 4, 5 become 0, 2, 1, 3, 4.
int ImGuiButton(int button) {
  return button == 2 ? ImGuiMouseButton_Middle : button == 3 ? ImGuiMouseButton_Right : button - 1;
}

void SetDefaultStyle(ImGuiStyle& style) {
  ImGui::StyleColorsDark(&style);
  style.WindowRounding = 8;
  style.ChildRounding = style.PopupRounding = 6;
  style.FrameRounding = style.GrabRounding = style.TabRounding = 5;
  style.ScrollbarRounding = 6;
  style.WindowPadding = {18, 16};
  style.FramePadding = {10, 6};
  style.ItemSpacing = {10, 8};
  style.CellPadding = {8, 5};
  style.ScrollbarSize = 12;
  style.WindowBorderSize = 1;
  style.WindowTitleAlign = {0.0f, 0.5f};
  style.DisabledAlpha = 0.45f;
  // This is the accent of a default Style. A set_style function that changes the accent must also
  // set the colours made from it here.
  const ImVec4 accent = Style().accent;
  const auto accent_at = [&](float alpha) { return ImVec4(accent.x, accent.y, accent.z, alpha); };
  ImVec4* colours = style.Colors;
  colours[ImGuiCol_Text] = {0.94f, 0.93f, 0.93f, 1};
  colours[ImGuiCol_TextDisabled] = {0.62f, 0.60f, 0.60f, 1};
  colours[ImGuiCol_WindowBg] = {0.085f, 0.085f, 0.10f, 1};
  colours[ImGuiCol_ChildBg] = {0.05f, 0.05f, 0.06f, 0.6f};
  colours[ImGuiCol_PopupBg] = {0.11f, 0.11f, 0.13f, 1};
  colours[ImGuiCol_Border] = {1, 1, 1, 0.10f};
  colours[ImGuiCol_TitleBg] = colours[ImGuiCol_TitleBgActive] =
      colours[ImGuiCol_TitleBgCollapsed] = {0.12f, 0.12f, 0.14f, 1};
  colours[ImGuiCol_FrameBg] = {1, 1, 1, 0.07f};
  colours[ImGuiCol_FrameBgHovered] = {1, 1, 1, 0.12f};
  colours[ImGuiCol_FrameBgActive] = {1, 1, 1, 0.16f};
  colours[ImGuiCol_Button] = {1, 1, 1, 0.09f};
  colours[ImGuiCol_ButtonHovered] = accent_at(0.35f);
  colours[ImGuiCol_ButtonActive] = accent_at(0.55f);
  colours[ImGuiCol_Header] = accent_at(0.22f);
  colours[ImGuiCol_HeaderHovered] = accent_at(0.30f);
  colours[ImGuiCol_HeaderActive] = accent_at(0.40f);
  colours[ImGuiCol_CheckMark] = colours[ImGuiCol_SliderGrab] = colours[ImGuiCol_NavCursor] = accent;
  colours[ImGuiCol_SliderGrabActive] = accent;
  colours[ImGuiCol_PlotHistogram] = colours[ImGuiCol_PlotLines] = accent;
  colours[ImGuiCol_Separator] = {1, 1, 1, 0.10f};
  colours[ImGuiCol_TableBorderLight] = {1, 1, 1, 0.07f};
  colours[ImGuiCol_ScrollbarBg] = {0, 0, 0, 0};
  colours[ImGuiCol_TextSelectedBg] = accent_at(0.35f);
}

}  // namespace

struct ImGuiDrawer::State {
  Window* window;
  int order;
  Presenter* presenter = nullptr;
  ImmediateDrawer* drawer = nullptr;
  ImGuiContext* context = nullptr;
  // Kept unscaled, because ScaleAllSizes multiplies whatever sizes it finds.
  ImGuiStyle base_style;  // at scale 1
  Style style;
  // Zero is outside the range Draw uses, so the first SetScale is sure to take effect.
  float scale = 0;
  ImFont* heading_font = nullptr;
  // Not owned: the dialog's constructor adds it and its destructor takes it out. The order is also
  // the drawing order.
  std::vector<ImGuiDialog*> dialogs;
  // Pictures belong to whoever loaded them. The weak pointers let Submit upload them without
  // keeping them alive.
  std::vector<std::weak_ptr<ImTextureData>> pictures;
  std::chrono::steady_clock::time_point last_frame;

  bool TakesInput() const {
    return std::any_of(dialogs.begin(), dialogs.end(), [](const ImGuiDialog* dialog) { return dialog->TakesInput(); });
  }
  void SetScale(float wanted);
  void DropTextures();
  void UpdateTexture(ImTextureData& texture);
  void Submit(const ImDrawData& data, UIDrawContext& context);
};

// Starts from the base style each time, or the factors would pile up. A window padding of 18
// becomes 36 at scale 2 and then 27 at 1.5, not 54.
void ImGuiDrawer::State::SetScale(float wanted) {
  if (wanted == scale) return;
  scale = wanted;
  ImGui::GetStyle() = base_style;
  ImGui::GetStyle().ScaleAllSizes(wanted);
  ImGui::GetStyle().FontScaleMain = wanted;
}

// Frees the textures made by the present immediate drawer while leaving their pixels in place.
// ImGui asks again for those of its own it still needs, but the loaded pictures are in a list of
// ours, so they are marked here to be made again. The ImGui context must be current.
void ImGuiDrawer::State::DropTextures() {
  const auto drop = [](ImTextureData& texture, ImTextureStatus status) {
    if (!texture.BackendUserData) return;
    delete static_cast<ImmediateTexture*>(texture.BackendUserData);
    texture.BackendUserData = nullptr;
    texture.SetTexID(ImTextureID_Invalid);
    texture.SetStatus(status);
  };
  for (ImTextureData* texture : ImGui::GetPlatformIO().Textures) drop(*texture, ImTextureStatus_Destroyed);
  for (const std::weak_ptr<ImTextureData>& picture : pictures) {
    if (const auto texture = picture.lock()) drop(*texture, ImTextureStatus_WantCreate);
  }
}

// An immediate texture can't be changed, so a changed one is made anew.
void ImGuiDrawer::State::UpdateTexture(ImTextureData& texture) {
  // ImGui may ask for the end of a texture which this frame's commands still use, so it is kept
  // until a frame has passed without it.
  const bool unwanted = texture.Status == ImTextureStatus_WantDestroy && texture.UnusedFrames > 0;
  const bool changed = texture.Status == ImTextureStatus_WantCreate || texture.Status == ImTextureStatus_WantUpdates;
  if (!unwanted && !changed) return;
  delete static_cast<ImmediateTexture*>(texture.BackendUserData);
  ImmediateTexture* made = nullptr;
  if (changed) {
    made = drawer->MakeTexture(texture.Width, texture.Height, ImmediateTextureFilter::kLinear, false, texture.Pixels)
               .release();
  }
  // The user data holds the owning pointer, and the texture id carries the same address for Submit
  // to turn back into a texture.
  texture.BackendUserData = made;
  texture.SetTexID(static_cast<ImTextureID>(reinterpret_cast<uintptr_t>(made)));
  texture.SetStatus(changed ? ImTextureStatus_OK : ImTextureStatus_Destroyed);
}

void ImGuiDrawer::State::Submit(const ImDrawData& data, UIDrawContext& context) {
  // Textures come first, because a draw command reads its texture's id when asked for it, and a
  // new texture has none until it has been made.
  for (ImTextureData* texture : *data.Textures) UpdateTexture(*texture);
  // Expired pictures must go before the next loop, which uses the result of lock() without
  // looking.
  std::erase_if(pictures, [](const std::weak_ptr<ImTextureData>& picture) { return picture.expired(); });
  for (const std::weak_ptr<ImTextureData>& picture : pictures) UpdateTexture(*picture.lock());
  drawer->Begin(context, data.DisplaySize.x, data.DisplaySize.y);
  for (const ImDrawList* list : data.CmdLists) {
    drawer->UploadBatch({.vertices = reinterpret_cast<const ImmediateVertex*>(list->VtxBuffer.Data),
                         .vertex_count = list->VtxBuffer.Size,
                         .indices = list->IdxBuffer.Data,
                         .index_count = list->IdxBuffer.Size});
    for (const ImDrawCmd& command : list->CmdBuffer) {
      if (command.UserCallback) {
        // ImDrawCallback_ResetRenderState is a marker and not a real function, so calling it would
        // crash. It needs no action here.
        if (command.UserCallback != ImDrawCallback_ResetRenderState) command.UserCallback(list, &command);
        continue;
      }
      // Indices count from the command's own vertex offset. This is how a list of more than 65536
      // vertices works with 16-bit indices: offset 65000 and index 1000 mean vertex 66000.
      // ClipRect holds two corners, not a corner and a size.
      drawer->DrawElement({.index_count = static_cast<int32_t>(command.ElemCount),
                           .index_offset = static_cast<int32_t>(command.IdxOffset),
                           .base_vertex = static_cast<int32_t>(command.VtxOffset),
                           .texture = reinterpret_cast<ImmediateTexture*>(static_cast<uintptr_t>(command.GetTexID())),
                           .scissor = true,
                           .scissor_left = command.ClipRect.x,
                           .scissor_top = command.ClipRect.y,
                           .scissor_right = command.ClipRect.z,
                           .scissor_bottom = command.ClipRect.w});
    }
    drawer->FinishBatch();
  }
  drawer->End();
}

ImGuiDrawer::ImGuiDrawer(Window* window, int order, std::function<void(ImFontAtlas*)> add_fonts,
                         std::function<void(ImGuiStyle&, Style&)> set_style)
    : state_(std::make_unique<State>()) {
  state_->window = window;
  state_->order = order;
  state_->context = ImGui::CreateContext();
  ImGui::SetCurrentContext(state_->context);
  ImGuiIO& io = ImGui::GetIO();
  // Without these names ImGui writes no settings or log file into the working folder.
  io.IniFilename = nullptr;
  io.LogFilename = nullptr;
  io.ConfigFlags |= ImGuiConfigFlags_NavEnableKeyboard | ImGuiConfigFlags_NoMouseCursorChange;
  // These flags are promises to ImGui: UpdateTexture handles its texture requests, and Submit
  // passes on each command's vertex offset.
  io.BackendFlags |= ImGuiBackendFlags_RendererHasTextures | ImGuiBackendFlags_RendererHasVtxOffset;
  io.BackendRendererName = "immediate drawer";

  SetDefaultStyle(state_->base_style);
  state_->base_style.FontSizeBase = kFontSize;
  // ImGui takes the first font in the atlas as its default, so a font added by the caller comes
  // before the regular one below.
  if (add_fonts) add_fonts(io.Fonts);
  for (const std::span<const uint8_t> font : {RegularFont(), SemiBoldFont()}) {
    ImFontConfig config;
    // The font bytes are part of the library, and the atlas would otherwise try to free them.
    config.FontDataOwnedByAtlas = false;
    // Overwritten on each pass, so the last font, the semibold one, stays as the heading font.
    state_->heading_font = io.Fonts->AddFontFromMemoryTTF(const_cast<uint8_t*>(font.data()),
                                                          static_cast<int>(font.size()), kFontSize, &config);
  }
  // Must come after the defaults, so that it can change them, and before SetScale, which copies
  // the base style into the context.
  if (set_style) set_style(state_->base_style, state_->style);
  state_->SetScale(1.0f);
  if (window) window->AddInputListener(this, order);
}

// The context goes last, because dropping the textures still reads ImGui's texture list. The
// presenter and the window are told to forget this drawer before it is gone.
ImGuiDrawer::~ImGuiDrawer() {
  ShutDownPrompts();
  SetPresenter(nullptr);
  SetImmediateDrawer(nullptr);
  if (state_->window) state_->window->RemoveInputListener(this);
  ImGui::DestroyContext(state_->context);
}

void ImGuiDrawer::SetPresenter(Presenter* presenter) {
  if (state_->presenter) state_->presenter->RemoveUIDrawer(this);
  state_->presenter = presenter;
  if (presenter) presenter->AddUIDrawer(this, state_->order);
}

void ImGuiDrawer::SetImmediateDrawer(ImmediateDrawer* drawer) {
  // Setting the same drawer again keeps its textures. For another one they are dropped first,
  // since a texture is made by one immediate drawer and can't be carried over to the next.
  if (drawer == state_->drawer) return;
  ImGui::SetCurrentContext(state_->context);
  state_->DropTextures();
  state_->drawer = drawer;
}

// Makes this drawer's context current as well, so a call to it is enough before using ImGui.
ImGuiIO& ImGuiDrawer::GetIO() {
  ImGui::SetCurrentContext(state_->context);
  return ImGui::GetIO();
}

const Style& ImGuiDrawer::style() const { return state_->style; }

// Returns null if the file can't be read or decoded. Otherwise the pixels are kept in memory and
// the next Submit makes the real texture, so a picture may be loaded before there is an immediate
// drawer. The caller's pointer keeps it alive, and the deleter also frees the texture made for it.
std::shared_ptr<ImTextureData> ImGuiDrawer::LoadPicture(const std::filesystem::path& file) {
  const std::optional<PictureFile> picture = ReadPictureFile(file);
  if (!picture) return nullptr;
  const std::shared_ptr<ImTextureData> texture(new ImTextureData, [](ImTextureData* data) {
    delete static_cast<ImmediateTexture*>(data->BackendUserData);
    delete data;
  });
  texture->Create(ImTextureFormat_RGBA32, picture->width, picture->height);
  std::ranges::copy(picture->rgba, texture->Pixels);
  state_->pictures.push_back(texture);
  return texture;
}

float ImGuiDrawer::scale() const { return state_->scale; }

ImFont* ImGuiDrawer::heading_font() const { return state_->heading_font; }

bool ImGuiDrawer::CanDraw() const { return state_->drawer != nullptr; }

void ImGuiDrawer::RequestDraw() {
  if (state_->window) state_->window->RequestPaint(0);
}

const std::vector<ImGuiDialog*>& ImGuiDrawer::dialogs() const { return state_->dialogs; }

void ImGuiDrawer::Draw(UIDrawContext& context) {
  if (state_->dialogs.empty() || !state_->drawer || context.width() == 0 || context.height() == 0) return;
  ImGuiIO& io = GetIO();
  // The mouse speaks in the window's pixels, which the drawn picture may be larger or smaller than.
  const bool sized = state_->window && state_->window->client_width() && state_->window->client_height();
  io.DisplaySize.x = static_cast<float>(sized ? state_->window->client_width() : context.width());
  io.DisplaySize.y = static_cast<float>(sized ? state_->window->client_height() : context.height());
  // The smaller ratio counts, so that a dialog laid out for 1280 by 720 fits both ways. A window
  // of 1920 by 1080 gives 1.5, one of 1280 by 1440 gives 1, and one of 320 by 180 would give 0.25
  // but is held at 0.5.
  state_->SetScale(std::clamp(std::min(io.DisplaySize.x / kDesignWidth, io.DisplaySize.y / kDesignHeight), 0.5f, 4.0f));
  const auto now = std::chrono::steady_clock::now();
  // ImGui wants a step above zero, even if two draws come at the same instant. The upper limit
  // keeps animations from jumping after a pause, and also covers the first frame, when last_frame
  // is still the clock's epoch.
  io.DeltaTime = std::clamp(std::chrono::duration<float>(now - state_->last_frame).count(), 0.0001f, 0.1f);
  state_->last_frame = now;

  ImGui::NewFrame();
  // A dialog may close itself or others while it draws.
  for (ImGuiDialog* dialog : std::vector(state_->dialogs)) {
    const auto& open = state_->dialogs;
    if (std::find(open.begin(), open.end(), dialog) != open.end()) dialog->Draw(io);
  }
  ImGui::Render();
  state_->Submit(*ImGui::GetDrawData(), context);
  if (state_->window) {
    // Asked after the dialogs have drawn, so one that closed itself in this frame no longer holds
    // the input.
    state_->window->SetDialogInput(state_->TakesInput(), io.WantTextInput);
    // Each visible frame asks for the next one, which keeps dialogs moving even if the game shows
    // nothing new. The chain ends once nothing is drawn.
    if (ImGui::GetDrawData()->TotalIdxCount > 0) state_->window->RequestPaint(kIdleFrame);
  }
}

// Where the player's keys and mouse go; null while no dialog wants them.
ImGuiIO* ImGuiDrawer::InputTarget() {
  if (!state_->TakesInput()) return nullptr;
  // Asking for the target also asks for a picture soon, so each handler that gets input has its
  // effect shown without a request of its own.
  if (state_->window) state_->window->RequestPaint(kInputFrame);
  return &GetIO();
}

// While a text is being typed, its keys belong to the dialog. Releases always go on, or others would miss them.
bool ImGuiDrawer::OnKeyEvent(const KeyEvent& event) {
  ImGuiIO* io = InputTarget();
  if (!io) return false;
  // The modifiers are sent with each key event, so a change that happened while no dialog took
  // input is put right by the next key.
  io->AddKeyEvent(ImGuiMod_Shift, event.shift);
  io->AddKeyEvent(ImGuiMod_Ctrl, event.ctrl);
  io->AddKeyEvent(ImGuiMod_Alt, event.alt);
  const ImGuiKey key = FindKey(event.key);
  // Repeats are left out because ImGui makes its own from how long a key is held.
  if (key != ImGuiKey_None && !event.repeated) io->AddKeyEvent(key, event.pressed);
  // True keeps the press from going further. Keys with a bind go on even while a text is typed, so
  // a key that opens a dialog can also be used to close it.
  return event.pressed && io->WantTextInput && !IsBindKey(event);
}

void ImGuiDrawer::OnKeyChar(const std::string& text) {
  if (ImGuiIO* io = InputTarget()) io->AddInputCharactersUTF8(text.c_str());
}

void ImGuiDrawer::OnMouseMove(int x, int y) {
  if (ImGuiIO* io = InputTarget()) io->AddMousePosEvent(static_cast<float>(x), static_cast<float>(y));
}

void ImGuiDrawer::OnMouseDown(int x, int y, int button) {
  // The position goes first, so that the click lands where it happened even if no move event came
  // before it.
  OnMouseMove(x, y);
  if (ImGuiIO* io = InputTarget(); io && button >= 1 && button <= 5) io->AddMouseButtonEvent(ImGuiButton(button), true);
}

void ImGuiDrawer::OnMouseUp(int x, int y, int button) {
  OnMouseMove(x, y);
  if (ImGuiIO* io = InputTarget(); io && button >= 1 && button <= 5)
    io->AddMouseButtonEvent(ImGuiButton(button), false);
}

void ImGuiDrawer::OnMouseWheel(int, int, float steps) {
  if (ImGuiIO* io = InputTarget()) io->AddMouseWheelEvent(0, steps);
}

// The drawer must outlive its dialogs, as the destructor uses it again.
ImGuiDialog::ImGuiDialog(ImGuiDrawer* drawer) : drawer_(drawer) {
  drawer->state_->dialogs.push_back(this);
  drawer->RequestDraw();
}

ImGuiDialog::~ImGuiDialog() {
  ImGuiDrawer::State& state = *drawer_->state_;
  // Taken out first, so that TakesInput asks the remaining dialogs alone.
  std::erase(state.dialogs, this);
  // What was held or typed for this dialog must not reach the next one, nor keep the mouse from the game.
  if (!state.TakesInput()) {
    ImGuiIO& io = drawer_->GetIO();
    io.ClearEventsQueue();
    io.ClearInputKeys();
    io.ClearInputMouse();
    // ImGui sets these in NewFrame, which Draw doesn't reach while the list is empty, so old
    // values would stay.
    io.WantCaptureMouse = io.WantCaptureKeyboard = io.WantTextInput = false;
    if (state.window) state.window->SetDialogInput(false, false);
  }
  drawer_->RequestDraw();
}

}  // namespace rex::ui
