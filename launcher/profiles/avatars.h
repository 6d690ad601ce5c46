// How a player looks: a disc in the profile's colour with a picture inside, a built-in one or the player's photo; and
// the widgets that choose both.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "launcher/app.h"

namespace launcher {

inline constexpr const char* kPhotoKey = "photo";

int32_t AvatarIndex(
    std::string_view key);             // among the built-in pictures; kPhotoAvatar; the first one for any other key
const char* AvatarKey(int32_t index);  // the first one's for a photo

inline constexpr int32_t kProfileColorCount = 6;
uint32_t ProfileColor(int32_t index);  // as Dear ImGui takes it; an index beyond the palette gives its last colour

float AvatarRingWidth(float size);
void DrawAvatar(const ImVec2& position, float size, std::string_view avatar, ui::Texture* photo, int32_t color);

// ---- A profile's photo ----

std::wstring PhotoFile(const profile_store::Profile& profile);
void ForgetProfilePhoto(App& app, const std::string& profile);  // it is read again when it is needed

// ---- Choosing ----

inline constexpr int32_t kPhotoTile = 5;  // behind the built-in pictures

struct PickerLook {
  float tile;
  float gap;
};

// A row of tiles. Both return the tile that was pressed, or -1.
int32_t AvatarPicker(const char* id, ImVec2 position, const PickerLook& look, int32_t selected, ui::Texture* photo,
                     const char* photo_label);
int32_t ColorPicker(const char* id, ImVec2 position, const PickerLook& look, int32_t selected);

// Above a field, with what the counter says at the row's end.
void DrawFieldLabel(ImVec2 position, float width, const char* label, const std::string& counter = {});

}  // namespace launcher
