// The widgets that the pages are made of. Ids are Dear ImGui's; positions are the top left corner in pixels, sizes are
// at scale 1. What returns a bool returns whether it was clicked or activated, unless it says otherwise.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "imgui.h"
#include "imgui_internal.h"
#include "launcher/ui/text.h"

namespace launcher::ui {

enum ButtonKind : int32_t {
  kButtonPrimary = 0,
  kButtonSecondary = 1,
  kButtonDanger = 2,
  kButtonDangerIcon = 3,
  kButtonInert = 4,
};

struct ButtonLook {
  ButtonKind kind = kButtonPrimary;
  TextStyle text;
  float height = 0.0f;
  float padding = 0.0f;  // left and right of the content
  float rounding = 0.0f;
  int32_t icon = 0;
  float iconSize = 0.0f;
  float iconStroke = 0.0f;
  bool iconFilled = false;
  bool iconAfter = false;  // behind the label
  float gap = 0.0f;        // between icon and label
};

float ButtonWidth(const ButtonLook& look, std::string_view label);
bool Button(const char* id, ImVec2 position, const ButtonLook& look, std::string_view label, bool enabled = true,
            float width = 0.0f);  // 0: as wide as its content needs

// A switch that stands for several settings is partial when only some of them are on.
inline constexpr ImVec2 kSwitchSize{52.0f, 30.0f};
void DrawSwitch(ImVec2 position, bool on, bool enabled, bool partial, bool hovered);
bool Toggle(const char* id, ImVec2 position, bool* value, bool enabled = true, bool partial = false,
            bool navigable = true);

bool IconButton(const char* id, ImVec2 position, bool points_left, bool highlighted);  // a round arrow, for the mouse

float BadgeWidth(std::string_view label);
void DrawBadge(ImVec2 left_middle, std::string_view label, bool highlighted);

bool Link(const char* id, ImVec2 position, std::string_view label, float text_size);

void DrawProgress(const ImRect& rect, float fraction, uint32_t track_colour, uint32_t fill_colour);

// An arc that goes round while something is being worked on. Its length is an angle.
void DrawSpinner(ImVec2 centre, float radius, float thickness, float length = 4.7f, int32_t segments = 32);

// Returns whether the text was edited.
bool TextField(const char* id, const ImRect& rect, std::string& text, int32_t maximum_characters,
               const char* placeholder);
bool HasEnterEndedTyping();  // in the field drawn last: what the form leads to may take the focus
void GoOnTyping();           // where a click has ended it; after the form's text fields

// Every begin needs its end. Between them Dear ImGui's cursor and items are those of the scrolled content.
void BeginScrollArea(const char* id, const ImRect& rect, ImGuiWindowFlags flags = 0);
void EndScrollArea();

}  // namespace launcher::ui
