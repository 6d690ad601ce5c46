/*
 * Turns a profile's avatar key and colour index into a picture on a disc, and offers both for
 * choice. Stored keys become indices through AvatarIndex, and the same table order serves drawing
 * and the picker. Both pickers share TileRow, which handles layout, input and focus and leaves
 * each tile's look to a callback. Photos are read when first asked for and kept by profile id
 * until ForgetProfilePhoto drops them, so that has to be called when a photo file changes.
 */
#include "launcher/profiles/avatars.h"

#include <algorithm>

#include "launcher/art/avatar_drawings.h"
#include "launcher/profiles/profiles.h"
#include "launcher/ui/kit.h"
#include "profile_store/files.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

struct BuiltInAvatar {
  const char* key;
  const char* drawing;
};
constexpr float kDrawingSize = 100.0f;

// The position in this array is the avatar's index and its tile in the picker. kPhotoTile has to
// stay equal to the array's size, as the photo's tile comes right behind.
const std::array<BuiltInAvatar, 5>& BuiltInAvatars() {
  static const std::array<BuiltInAvatar, 5> avatars = {
      {{"fox", art::kFox}, {"owl", art::kOwl}, {"robot", art::kRobot}, {"cat", art::kCat}, {"skull", art::kSkull}}};
  return avatars;
}

// 0xRRGGBB: teal, coral, violet, yellow, sky blue, pink.
constexpr std::array<uint32_t, kProfileColorCount> kProfileColors = {0x4FC1B5, 0xF07B6B, 0xA48BF0,
                                                                     0xE8C547, 0x5BB8F2, 0xF28AB2};

void DrawBuiltIn(int32_t index, const ImRect& rect) {
  const BuiltInAvatar& avatar = BuiltInAvatars()[index];
  ui::DrawSvg(avatar.key, avatar.drawing, kDrawingSize, rect, true);
}

ImVec2 Square(float side) { return {side, side}; }

// ---- Tiles of the pickers ----

struct Tile {
  ImRect rect;
  bool selected;
  uint32_t flags;

  ImVec2 Centre() const { return rect.GetCenter(); }
  // The tiles are square, so half the width serves in both directions.
  float Radius() const { return rect.GetWidth() * 0.5f; }
  bool Has(ui::ItemFlags flag) const { return (flags & flag) != 0; }
};

// Calls `draw` with each tile and its index; returns the one that was pressed.
template <typename Draw>
int32_t TileRow(const char* id, const char* item, ImVec2 position, const PickerLook& look, int32_t count,
                int32_t selected, Draw draw) {
  int32_t pressed = -1;
  ImGui::PushID(id);
  for (int32_t index = 0; index < count; ++index) {
    // With tiles of 64 and gaps of 12, the third one starts 2 * 76 = 152 units from the left.
    const ImVec2 corner(position.x + Scaled((look.tile + look.gap) * static_cast<float>(index)), position.y);
    const ImRect rect(corner, corner + Square(Scaled(look.tile)));
    ImGui::PushID(index);
    // The index on the id stack tells the tiles apart, as they all pass the same item name.
    const Tile tile = {rect, index == selected, ui::ItemBehavior(item, rect)};
    ImGui::PopID();
    draw(tile, index);
    if (tile.Has(ui::kItemFocused)) ui::MarkFocusRect(rect, look.tile * 0.5f);
    if (tile.Has(ui::kItemPressed)) pressed = index;
  }
  ImGui::PopID();
  if (pressed >= 0 && !ui::IsFocusShown()) ui::GoOnTyping();  // picked with the mouse
  return pressed;
}

void DrawUploadTile(const Tile& tile, float size, const char* label) {
  constexpr float kIcon = 18.0f, kGap = 2.0f, kSpacing = 1.15f;
  ui::StrokeDashedPath(tile.rect, tile.Has(ui::kItemHovered) ? colours::kDimText : colours::kBorder, size * 0.5f, 4.0f,
                       3.0f);
  ui::TextStyle style = {ui::kSemiBold, size >= 70.0f ? 12.0f : 11.0f};
  const float width = Scaled(size - 14.0f);
  // Measures without drawing. It takes the style by reference, so each smaller size tried below is
  // measured anew.
  const auto height_of = [&](const char* words) {
    return ui::DrawWrappedText(style, {}, width, kSpacing, 0, words, false);
  };
  // Two lines, whatever the language's longest word is; beyond that the rest is cut off.
  while (style.size > 9.0f && height_of(label) > height_of("A\nA")) style.size -= 0.5f;
  const float height = std::min(height_of(label), height_of("A\nA"));
  const ImVec2 centre = tile.Centre();
  // Icon, gap and words are centred as one block: with words 28 high it is 18 + 2 + 28 = 48, so it
  // starts 24 above the centre.
  const float top = centre.y - (Scaled(kIcon + kGap) + height) * 0.5f;
  ui::DrawIcon(ui::kIconCamera, {centre.x - Scaled(kIcon * 0.5f), top}, kIcon, colours::kMutedText, 1.8f);
  const ImVec2 text(centre.x - width * 0.5f, top + Scaled(kIcon + kGap));
  ImGui::PushClipRect({tile.rect.Min.x, text.y}, {tile.rect.Max.x, text.y + height}, true);
  ui::DrawWrappedText(style, text, width, kSpacing, colours::kMutedText, label, true, 0.5f);
  ImGui::PopClipRect();
}

void DrawCheck(ImVec2 centre, float size, uint32_t colour) {
  ui::DrawIcon(ui::kIconCheck, centre - Square(Scaled(size * 0.5f)), size, colour, 2.6f);
}

void DrawSelectedBadge(const ImRect& tile) {
  // The badge reaches over the tile's corner, by 13 - 7 = 6 units at the right and 13 - 9 = 4
  // below.
  const ImVec2 centre = tile.Max - ImVec2(Scaled(7.0f), Scaled(9.0f));
  ImDrawList* const draw_list = ImGui::GetWindowDrawList();
  // The larger disc in the page's colour leaves a rim of 2 units that sets the badge off from the
  // picture.
  draw_list->AddCircleFilled(centre, Scaled(13.0f), colours::kPage);
  draw_list->AddCircleFilled(centre, Scaled(11.0f), colours::kAccent);
  DrawCheck(centre, 14.0f, colours::kOnAccent);
}

}  // namespace

int32_t AvatarIndex(std::string_view key) {
  // Tested first because the photo isn't in the table, where its key would end up as the first
  // avatar.
  if (key == kPhotoKey) return kPhotoAvatar;
  const auto& avatars = BuiltInAvatars();
  const auto found = std::ranges::find(avatars, key, &BuiltInAvatar::key);
  return found == avatars.end() ? 0 : static_cast<int32_t>(found - avatars.begin());
}

// A negative index gives the first key. There is no upper limit here, so kPhotoTile must not be
// passed.
const char* AvatarKey(int32_t index) { return BuiltInAvatars()[std::max(index, 0)].key; }

uint32_t ProfileColor(int32_t index) {
  const uint32_t colour = kProfileColors[std::clamp(index, 0, kProfileColorCount - 1)];
  // Dear ImGui's default packing has red in the lowest byte, so red and blue change places and the
  // alpha is set to full: 0x4FC1B5 becomes 0xFFB5C14F.
  return 0xFF000000 | (colour & 0xFF) << 16 | (colour & 0xFF00) | colour >> 16;
}

// The steps lie at 48 and 96: a size of 47 gets 2, 48 and 95 get 3, and 96 gets 4.
float AvatarRingWidth(float size) { return size < 48.0f ? 2.0f : size < 96.0f ? 3.0f : 4.0f; }

void DrawAvatar(const ImVec2& position, float size, std::string_view avatar, ui::Texture* photo, int32_t color) {
  const float diameter = Scaled(size), ring = Scaled(AvatarRingWidth(size));
  const ImVec2 centre = ui::Snap(position + Square(diameter * 0.5f));
  // The disc fills the whole size and the picture goes on top, smaller by the ring on each side.
  // At size 100 the ring is 4 and the picture 92 wide.
  ImGui::GetWindowDrawList()->AddCircleFilled(centre, diameter * 0.5f, ProfileColor(color), 64);
  const ImRect picture(position + Square(ring), position + Square(diameter - ring));
  const int32_t index = AvatarIndex(avatar);
  if (index != kPhotoAvatar)
    DrawBuiltIn(index, picture);
  else if (photo)
    ui::DrawTexture(photo, picture, true);
  else
    ui::DrawSvg(kPhotoKey, art::kNobody, kDrawingSize, picture, true);
}

int32_t AvatarPicker(const char* id, ImVec2 position, const PickerLook& look, int32_t selected, ui::Texture* photo,
                     const char* photo_label) {
  // TileRow compares tile numbers, so the photo needs its tile's number here. The result isn't
  // translated back: a press on the photo's tile returns kPhotoTile, not kPhotoAvatar.
  if (selected == kPhotoAvatar) selected = kPhotoTile;
  return TileRow(id, "##avatar", position, look, kPhotoTile + 1, selected, [&](const Tile& tile, int32_t index) {
    if (index != kPhotoTile)
      DrawBuiltIn(index, tile.rect);
    else if (photo)
      ui::DrawTexture(photo, tile.rect, true);
    else
      DrawUploadTile(tile, look.tile, photo_label);
    if (tile.selected) {
      DrawSelectedBadge(tile.rect);
    } else if (tile.Has(ui::kItemHovered) && !tile.Has(ui::kItemFocused)) {
      ImGui::GetWindowDrawList()->AddCircle(tile.Centre(), tile.Radius() + Scaled(3.0f),
                                            ui::WithAlpha(colours::kText, 0.25f), 48, Scaled(2.0f));
    }
  });
}

int32_t ColorPicker(const char* id, ImVec2 position, const PickerLook& look, int32_t selected) {
  return TileRow(id, "##color", position, look, kProfileColorCount, selected, [](const Tile& tile, int32_t index) {
    const uint32_t colour = ProfileColor(index);
    ImGui::GetWindowDrawList()->AddCircleFilled(tile.Centre(), tile.Radius(),
                                                tile.Has(ui::kItemHovered) ? ui::Lighten(colour) : colour, 40);
    if (tile.selected) DrawCheck(tile.Centre(), 18.0f, colours::kPage);
  });
}

void DrawFieldLabel(ImVec2 position, float width, const char* label, const std::string& counter) {
  constexpr ui::TextStyle kLabel = {ui::kSemiBold, 15.0f}, kCounter = {ui::kRegular, 13.0f};
  ui::DrawText(kLabel, position, colours::kSecondaryText, label);
  if (counter.empty()) return;
  // Aligned to the right end of the width; the label's line height is passed so that the smaller
  // counter is placed within the same line.
  ui::DrawText(kCounter, {position.x + width - ui::MeasureText(kCounter, counter).x, position.y}, colours::kDimText,
               counter, ui::LineHeight(kLabel));
}

// ---- Photos ----

std::wstring PhotoFile(const profile_store::Profile& profile) { return profile.folder / L"avatar.png"; }

ui::Texture* App::ProfilePhoto(const profile_store::Profile& profile) {
  if (profile.avatar != kPhotoKey) return nullptr;
  // The entry is made before the file is read. A photo that can't be read stays as null and isn't
  // tried again in every frame.
  const auto [entry, is_new] = profiles.photos.try_emplace(profile.id, nullptr);
  if (!is_new) return entry->second;
  constexpr int32_t kSize = 256;
  if (const auto photo = LoadImageScaled(PhotoFile(profile), kSize))
    entry->second = ui::CreateTexture(photo->pixels.data(), photo->width, photo->height);
  return entry->second;
}

void ForgetProfilePhoto(App& app, const std::string& profile) {
  const auto entry = app.profiles.photos.find(profile);
  if (entry == app.profiles.photos.end()) return;
  // What is already drawn in this frame may still use the texture, so it is only set aside. This
  // must come before the erase, as it clears the pointer inside the entry.
  ReleaseAfterFrame(app, entry->second);
  app.profiles.photos.erase(entry);
}

}  // namespace launcher
