/*
 * Builds the names and key pictures under which the keyboard's bindings are shown for drums and
 * guitar. Words that only these groups use are in one table per language here; the others come
 * from the launcher's ordinary texts. Labels joins both into finished groups, once for each of the
 * five languages, and LabelsFor picks the set for a language. The groups hold plain pointers to
 * texts instead of copies, so those texts must stay alive as long as the program uses the groups.
 */
#include "launcher/texts/binding_labels.h"

#include "launcher/texts/texts.h"

namespace launcher {
namespace {

// The colors are shared by pads and frets, so a binding that is colored for both instruments looks
// the same: 10 is green, 11 red, 12 blue and 13 yellow on each.
constexpr uint32_t kGreen = 0x3FAE5F;
constexpr uint32_t kRed = 0xD9443A;
constexpr uint32_t kYellow = 0xE8C547;
constexpr uint32_t kBlue = 0x3E82D6;
constexpr uint32_t kOrange = 0xEB8A35;
constexpr uint32_t kKeyCap = 0x2A2A30;
// Used with the colored glyphs, while the light text goes on the dark key caps.
constexpr uint32_t kDarkText = 0x0E0E10;
constexpr uint32_t kLightText = 0xC9C9D0;
// Gives the text of its key cap a color that no other slot here uses.
constexpr uint32_t kOrvalineText = 0x8FD3F5;

// The words that no other text of the launcher has.
struct Words {
  // The order of the fields binds the tables below: designated initializers have to follow it. A
  // field that a table leaves out still compiles and becomes a null pointer.
  const char* drum_pads;
  const char* drum_kick;
  const char* red_pad;
  const char* yellow_pad;
  const char* blue_pad;
  const char* green_pad;
  const char* kick_pedal;
  const char* kick_glyph;
  const char* guitar_frets;
  const char* guitar_strum;
  const char* strum_up;
  const char* strum_down;
  const char* whammy_glyph;
  const char* menus;
};

// The titles name the instrument and the group with a dot between them. The two glyphs are drawn
// inside a key cap, so they are short capitals, unlike the labels beside them.
constexpr Words kEnglishWords = {
    .drum_pads = "Drums · Pads",
    .drum_kick = "Drums · Kick and Orvaline",
    .red_pad = "Red pad",
    .yellow_pad = "Yellow pad",
    .blue_pad = "Blue pad",
    .green_pad = "Green pad",
    .kick_pedal = "Kick pedal",
    .kick_glyph = "KICK",
    .guitar_frets = "Guitar · Frets",
    .guitar_strum = "Guitar · Strum and effects",
    .strum_up = "Strum up",
    .strum_down = "Strum down",
    .whammy_glyph = "WHAM",
    .menus = "Menus",
};

// The glyph follows the German label: BASS for the Bassdrum-Pedal. The umlauts are plain char
// literals, so the file has to be compiled as UTF-8, as for the accents in the next tables.
constexpr Words kGermanWords = {
    .drum_pads = "Schlagzeug · Pads",
    .drum_kick = "Schlagzeug · Bass und Orvaline",
    .red_pad = "Rotes Pad",
    .yellow_pad = "Gelbes Pad",
    .blue_pad = "Blaues Pad",
    .green_pad = "Grünes Pad",
    .kick_pedal = "Bassdrum-Pedal",
    .kick_glyph = "BASS",
    .guitar_frets = "Gitarre · Bünde",
    .guitar_strum = "Gitarre · Anschlag und Effekte",
    .strum_up = "Anschlag hoch",
    .strum_down = "Anschlag runter",
    .whammy_glyph = "WHAM",
    .menus = "Menüs",
};

// The glyph GC is made of the initials of "grosse caisse", which would be too long for a key cap.
constexpr Words kFrenchWords = {
    .drum_pads = "Batterie · Pads",
    .drum_kick = "Batterie · Grosse caisse et Orvaline",
    .red_pad = "Pad rouge",
    .yellow_pad = "Pad jaune",
    .blue_pad = "Pad bleu",
    .green_pad = "Pad vert",
    .kick_pedal = "Pédale de grosse caisse",
    .kick_glyph = "GC",
    .guitar_frets = "Guitare · Frettes",
    .guitar_strum = "Guitare · Grattage et effets",
    .strum_up = "Grattage haut",
    .strum_down = "Grattage bas",
    .whammy_glyph = "VIBR",
    .menus = "Menus",
};

// BOMBO is a whole word, and with five letters, like CASSA in the Italian table, the longest glyph
// among these tables.
constexpr Words kSpanishWords = {
    .drum_pads = "Batería · Pads",
    .drum_kick = "Batería · Bombo y Orvaline",
    .red_pad = "Pad rojo",
    .yellow_pad = "Pad amarillo",
    .blue_pad = "Pad azul",
    .green_pad = "Pad verde",
    .kick_pedal = "Pedal del bombo",
    .kick_glyph = "BOMBO",
    .guitar_frets = "Guitarra · Trastes",
    .guitar_strum = "Guitarra · Rasgueo y efectos",
    .strum_up = "Rasgueo arriba",
    .strum_down = "Rasgueo abajo",
    .whammy_glyph = "TRÉM",
    .menus = "Menús",
};

// Orvaline stays untranslated here as in the other tables; its own slot has the same name in every
// language.
constexpr Words kItalianWords = {
    .drum_pads = "Batteria · Pad",
    .drum_kick = "Batteria · Cassa e Orvaline",
    .red_pad = "Pad rosso",
    .yellow_pad = "Pad giallo",
    .blue_pad = "Pad blu",
    .green_pad = "Pad verde",
    .kick_pedal = "Pedale della cassa",
    .kick_glyph = "CASSA",
    .guitar_frets = "Chitarra · Tasti",
    .guitar_strum = "Chitarra · Plettro ed effetti",
    .strum_up = "Plettrata su",
    .strum_down = "Plettrata giù",
    .whammy_glyph = "VIBR",
    .menus = "Menu",
};

// A pad or fret shown by its color alone: the glyph is empty and there is no second label.
BindingSlot Colored(int32_t binding, uint32_t color, const char* label) {
  return {binding, "", color, kDarkText, label, nullptr};
}

// A dark key cap with a sign or word on it. Without a second label the slot gets a null pointer,
// which whoever shows it has to expect.
BindingSlot KeyCap(int32_t binding, const char* glyph, const char* label, const char* second_label = nullptr) {
  return {binding, glyph, kKeyCap, kLightText, label, second_label};
}

struct Labels {
  // Fills both instruments from one language's words and texts. The language and the words are
  // separate arguments, so the caller has to pass a matching pair.
  Labels(int32_t language, const Words& words) {
    const Strings& strings = StringsFor(language);
    const char* dpad_up = strings[text::kKeyDpadUp];
    const char* dpad_down = strings[text::kKeyDpadDown];
    // Written out instead of made by KeyCap, because its text has a color of its own. Both
    // instruments get a copy of this slot, and of the start slot.
    const BindingSlot orvaline = {23, "OV", kKeyCap, kOrvalineText, "Orvaline", nullptr};
    const BindingSlot start = KeyCap(22, "START", "Start");

    // The slots appear in the order listed, which is not the order of their numbers: the pads run
    // 11, 13, 12, 10, for red, yellow, blue and green. The arrows stand for themselves in the
    // menus, so label and second label are the same text.
    drums = {
        {words.drum_pads,
         {Colored(11, kRed, words.red_pad), Colored(13, kYellow, words.yellow_pad), Colored(12, kBlue, words.blue_pad),
          Colored(10, kGreen, words.green_pad)}},
        {words.drum_kick, {KeyCap(14, words.kick_glyph, words.kick_pedal), orvaline}},
        {words.menus, {KeyCap(18, "↑", dpad_up, dpad_up), KeyCap(19, "↓", dpad_down, dpad_down), start}},
    };
    // Uses the same bindings in another sense: 14 is the orange fret here and the kick pedal on
    // the drums, and 18 and 19 strum, with the D-pad's names as their second labels.
    guitar = {
        {words.guitar_frets,
         {Colored(10, kGreen, strings[text::kFretGreen]), Colored(11, kRed, strings[text::kFretRed]),
          Colored(13, kYellow, strings[text::kFretYellow]), Colored(12, kBlue, strings[text::kFretBlue]),
          Colored(14, kOrange, strings[text::kFretOrange])}},
        {words.guitar_strum,
         {KeyCap(18, "↑", words.strum_up, dpad_up), KeyCap(19, "↓", words.strum_down, dpad_down),
          KeyCap(8, words.whammy_glyph, strings[text::kWhammyBar], strings[text::kRightStick]), orvaline}},
        {words.menus, {start}},
    };
  }

  std::vector<BindingGroup> drums;
  std::vector<BindingGroup> guitar;
};

// The first call builds the sets of all languages, and C++ makes that safe when threads call at
// the same time. The references handed out stay valid until the program ends.
const Labels& LabelsFor(int32_t language) {
  // The order must be that of LanguagePosition, which gives the index. Labels has no default
  // constructor, so a larger kLanguageCount does not compile until its entry is added here.
  static const Labels labels[kLanguageCount] = {Labels(kEnglish, kEnglishWords), Labels(kGerman, kGermanWords),
                                                Labels(kFrench, kFrenchWords), Labels(kSpanish, kSpanishWords),
                                                Labels(kItalian, kItalianWords)};
  // The language's own value is not the index; LanguagePosition translates it.
  return labels[LanguagePosition(language)];
}

}  // namespace

// The second argument has no influence: both values return the same groups.
const std::vector<BindingGroup>& DrumBindingGroups(int32_t language, bool /*drum_variant*/) {
  return LabelsFor(language).drums;
}

const std::vector<BindingGroup>& GuitarBindingGroups(int32_t language) { return LabelsFor(language).guitar; }

}  // namespace launcher
