// The German texts. Non-breaking spaces keep numbers with their units.
#include "launcher/texts/text_tables.h"

namespace launcher {
namespace {

constexpr Text kTexts[] = {
    // Tabs, category names, header, footer and the Play page
    {text::kTabPlay, "Spielen"},
    {text::kTabAchievements, "Erfolge"},
    {text::kTabControls, "Steuerung"},
    {text::kTabSettings, "Einstellungen"},
    {text::kCategoryDisplay, "Anzeige"},
    {text::kCategoryGraphics, "Grafik"},
    {text::kCategoryGame, "Spiel"},
    {text::kCategoryUpdates, "Updates"},
    {text::kDonate, "Spenden"},
    {text::kVersionOf, "Version %s"},
    {text::kLauncherVersionOf, "Launcher %s"},
    {text::kHintSelect, "Auswählen"},
    {text::kHintBack, "Zurück"},
    {text::kHintPlay, "Spielen"},
    {text::kSettingsNote, "Änderungen werden automatisch gespeichert und gelten, sobald du das Spiel startest."},
    {text::kResetToDefaults, "Auf Standard zurücksetzen"},
    {text::kAboutRecompilation, "Native PC-Rekompilierung des Xbox-360-Spiels"},
    {text::kQuit, "Beenden"},
    {text::kPlayButton, "SPIELEN"},
    {text::kPlayAchievementsHeading, "ERFOLGE"},
    {text::kSeeAchievements, "Erfolge ansehen"},
    {text::kPlayToSeeAchievements, "Spiele einmal, dann erscheinen hier deine Erfolge."},
    {text::kNever, "nie"},

    // Settings: Display
    {text::kMonitor, "Monitor"},
    {text::kMonitorHelp, "Der Bildschirm, auf dem sich das Spiel öffnet."},
    {text::kDisplayMode, "Anzeigemodus"},
    {text::kDisplayModeHelp, "Vollbild, randlos oder im Fenster."},
    {text::kFullscreen, "Vollbild"},
    {text::kBorderless, "Randlos"},
    {text::kWindow, "Fenster"},
    {text::kResolution, "Auflösung"},
    {text::kResolutionOfMonitor, "Im Vollbild gilt die des Monitors."},
    {text::kResolutionOfWindow, "Die Größe des Spielfensters."},
    {text::kImageFormat, "Bildformat"},
    {text::kImageFormatHelp,
     "Das Seitenverhältnis des Bildes. Das deines Bildschirms füllt ihn ganz; mit VeltRenderer kannst du ein anderes "
     "wählen, dann bleiben Balken, wo es abweicht (21:9 auf einem 16:9-Bildschirm: oben und unten)."},
    {text::kScreenIsWideAlready, "Dein Bildschirm hat bereits 16:9."},
    {text::kXenosShowsWide, "Xenos zeigt immer 16:9 mit Balken."},
    {text::kFormatFillsScreen, "Füllt den Bildschirm."},
    {text::kFormatBarsAtSides, "Balken an den Seiten."},
    {text::kFormatBarsAboveBelow, "Balken oben und unten."},
    {text::kYourScreen, "Dein Bildschirm"},
    {text::kInternalResolution, "Interne Auflösung"},
    {text::kInternalResolutionHelp, "Die Auflösung, in der das Spiel gezeichnet wird."},
    {text::kResolutionTimesWhole, "%d × %d mal eine ganze Zahl."},
    {text::kAutomatic, "Automatisch"},
    {text::kOriginalResolution, "(Original)"},

    // Settings: Graphics
    {text::kGraphicsApi, "Grafik-API"},
    {text::kRecommendedBadge, "Empfohlen"},
    {text::kVeltRendererHelp,
     "Zeichnet das Spiel nativ mit Vulkan, in der gewählten internen Auflösung und mit eigener Kantenglättung."},
    {text::kVulkanNotFound, "Benötigt Vulkan, das auf diesem PC nicht gefunden wurde."},
    {text::kXenosHelp, "Emuliert die GPU der Xbox 360. Wähle es, wenn mit VeltRenderer etwas falsch aussieht."},
    {text::kFrameRate, "Bildrate"},
    {text::kFrameRateHelp, "Obergrenze der Bilder pro Sekunde."},
    {text::kAntialiasing, "Kantenglättung"},
    {text::kAntialiasingHelpUpscaled,
     "Glättet die Kanten des 3D-Bildes. Mit FSR 3.1 oder DLSS (Upscaling) übernehmen diese das."},
    {text::kAntialiasingOfConsole, "Die Kantenglättung der Konsole."},
    {text::kAntialiasingNone, "Keine"},
    {text::kExperimentalBadge, "experimentell"},
    {text::kAnisotropicFiltering, "Anisotrope Filterung"},
    {text::kAnisotropicFilteringHelp, "Schärfe von Texturen, die man schräg sieht."},
    {text::kOff, "Aus"},
    {text::kOn, "Ein"},
    {text::kShadowQuality, "Schattenqualität"},
    {text::kShadowQualityHelp, "Auflösung der Schatten."},
    {text::kOnlyWithVeltRenderer, "Nur mit VeltRenderer."},
    {text::kShadowsHigh, "Hoch (2×)"},
    {text::kShadowsUltra, "Ultra (4×)"},
    {text::kGraphicsApiHelp, "Mit Xenos ist Vulkan weniger erprobt als DirectX 12."},
    {text::kVSync, "V-Sync"},
    {text::kVSyncDescription, "Kein Tearing im Bild."},
    {text::kVSyncHelp,
     "Ein (empfohlen, auch mit G-Sync oder FreeSync): Das Bild reißt nie, und das Spiel läuft im Takt deines "
     "Bildschirms. Jedes Bild erscheint genau einmal, ohne die Verzögerung, die V-Sync sonst mit sich bringt. Aus: "
     "Jedes Bild erscheint, sobald es fertig ist. Ohne G-Sync oder FreeSync kann das Bild reißen, mit ihnen ist die "
     "Bewegung weniger gleichmäßig."},
    {text::kLowLatencyAudio, "Audio mit geringer Latenz"},
    {text::kLowLatencyAudioDescription, "Exklusiver Modus: Der Ton kommt früher."},
    {text::kLowLatencyAudioHelp,
     "Ein: Das Spiel belegt dein Audiogerät im exklusiven Modus (WASAPI), am Audiomixer von Windows vorbei, und der "
     "Ton kommt früher. Andere Programme (Musik, Discord) können auf diesem Gerät nichts abspielen, solange das Spiel "
     "läuft; ist es belegt oder nicht dazu bereit, gilt die normale Ausgabe. Kalibriere nach einer Änderung den Ton "
     "neu."},
    {text::kAntialiasingHelp, "Glättet die Kanten des 3D-Bildes."},
    {text::kLauncherLanguage, "Launcher-Sprache"},
    {text::kLauncherLanguageDescription, "Die Sprache der Texte in diesem Launcher."},
    {text::kLauncherLanguageHelp,
     "Die Sprache der Texte in diesem Launcher. „Automatisch“ folgt der Anzeigesprache von Windows."},
    {text::kAutomaticIs, "Automatisch (%s)"},
    {text::kDebugKeys, "Debug-Tasten"},
    {text::kDebugKeysDescription, "F3, F4 und ^ öffnen die Fenster für Entwickler."},
    {text::kDebugKeysHelp,
     "Ein: Im Spiel zeigt F3 das Debug-Overlay (Bildzeiten), F4 das Einstellungsfenster und ^ die Konsole, um zu "
     "testen und Probleme zu melden. Aus: Diese Tasten tun im Spiel nichts, und du kannst mit ihnen spielen. Eine "
     "Taste, die du belegt hast (Steuerung > Tastatur), löst immer nur ihre Belegung aus. F7 zeigt immer die Erfolge, "
     "außer die Taste ist belegt."},
    {text::kDebugKeysClash, "Diese lösen ihre Belegung aus und öffnen nichts: %s"},
    {text::kUpscaling, "Upscaling"},
    {text::kUpscalingDescription,
     "Zeichnet das Spiel kleiner und vergrößert es auf den Bildschirm: für schwächere Grafikkarten und "
     "4K-Bildschirme."},
    {text::kUpscalingHelpNativeOnly,
     "Aus: das Bild in der gewählten internen Auflösung. AMD FSR 1 und NVIDIA Image Scaling zeichnen es kleiner (wie "
     "viel, bestimmt die Qualität) und vergrößern das fertige Bild auf den Bildschirm, wobei Kanten und Text scharf "
     "bleiben; beide laufen auf jeder Grafikkarte. AMD FSR 3.1 und NVIDIA DLSS bauen in den Spielen, die sie anbieten, "
     "die 3D-Szene aus mehreren Bildern neu auf und glätten auch ihre Kanten; mit „Nativ“ glätten sie nur die Kanten, "
     "in der Auflösung des Bildschirms. DLSS benötigt eine NVIDIA-RTX-Karte."},
    {text::kUpscalingHelp,
     "Aus: das Bild in der gewählten internen Auflösung. AMD FSR 1 und NVIDIA Image Scaling zeichnen das Spiel kleiner "
     "(wie viel, bestimmt die Qualität, auch unter seine eigenen 720 Zeilen; nur die 3D-Szene oder das ganze Bild, wo "
     "das Spiel die Wahl lässt) und vergrößern es auf die Auflösung des Bildschirms, wobei die Kanten scharf bleiben; "
     "beide laufen auf jeder Grafikkarte. AMD FSR 3.1 und NVIDIA DLSS bauen die 3D-Szene aus mehreren Bildern neu auf "
     "und glätten auch ihre Kanten; mit „Nativ“ glätten sie nur die Kanten, in der Auflösung des Bildschirms. DLSS "
     "benötigt eine NVIDIA-RTX-Karte."},
    {text::kUpscalingOff, "Aus"},
    {text::kUpscalingOffChoice, "Das Bild in der internen Auflösung"},
    {text::kFsr1Choice, "Vergrößert das Bild; jede GPU"},
    {text::kNisChoice, "Von NVIDIA; jede GPU"},
    {text::kFsr3Choice, "Aus mehreren Bildern; jede GPU"},
    {text::kDlssChoice, "KI-gestützt; nur NVIDIA RTX"},
    {text::kUpscalingQuality, "Qualität"},
    {text::kUpscalingQualityHelpLimited,
     "Wie viel kleiner das Bild gezeichnet wird, bevor es vergrößert wird: Ultra-Qualität 77 % der Zeilen des "
     "Bildschirms, Qualität 67 %, Ausgewogen 59 %, Leistung 50 %, Ultra-Leistung 33 %. FSR 1 und NIS zeichnen "
     "mindestens die 720 Zeilen des Spiels, daher bietet ein kleinerer Bildschirm weniger Stufen. Mit FSR 3.1 und DLSS "
     "behält „Nativ“ die Auflösung des Bildschirms und glättet nur die Kanten (DLAA); ihre übrigen Stufen sind "
     "experimentell."},
    {text::kUpscalingQualityHelp,
     "Wie viel kleiner das Spiel gezeichnet wird, bevor es vergrößert wird: Ultra-Qualität 77 % der Zeilen des "
     "Bildschirms, Qualität 67 %, Ausgewogen 59 %, Leistung 50 %, Ultra-Leistung 33 % (auf einem 1080p-Bildschirm 831, "
     "720, 635, 540 und 360 Zeilen). Mit FSR 3.1 und DLSS behält „Nativ“ die Auflösung des Bildschirms und glättet nur "
     "die Kanten (DLAA); ihre übrigen Stufen sind experimentell."},
    {text::kUpscaleNative, "Nativ"},
    {text::kUpscaleUltraQuality, "Ultra-Qualität"},
    {text::kUpscaleQuality, "Qualität"},
    {text::kUpscaleBalanced, "Ausgewogen"},
    {text::kUpscalePerformance, "Leistung"},
    {text::kUpscaleUltraPerformance, "Ultra-Leistung"},
    {text::kUpscaleDrawnAt, "Gezeichnet in %s"},
    {text::kUpscaleSmoothsOnly, "Glättet nur die Kanten"},
    {text::kResolutionSetByQuality, "Von der Upscaling-Qualität bestimmt."},
    {text::kSceneOnlyNote, "Nur die 3D-Szene"},
    {text::kSceneOnlyNoteHelp,
     "Nur die 3D-Szene wird in dieser Größe gezeichnet. Das Upscaling bringt sie auf die Auflösung des Bildschirms, in "
     "der auch das HUD und die Effekte des Spiels gezeichnet werden."},
    {text::kLowerResolutionFor, "Geringere Auflösung für"},
    {text::kLowerResolutionForDescription, "Was eine geringere interne Auflösung oder FSR 1 / NIS kleiner zeichnet."},
    {text::kLowerResolutionForHelp,
     "Gilt, wenn die interne Auflösung oder die Qualität von FSR 1 und NIS weniger Zeilen zeichnet, als der Bildschirm "
     "hat. Nur die 3D-Szene: Welt und Figuren werden kleiner gezeichnet und vergrößert, während HUD, Menüs und Effekte "
     "des Spiels in der Auflösung des Bildschirms scharf bleiben. Das ganze Bild: Alles wird kleiner gezeichnet, auch "
     "HUD und Text; weicher, aber am leichtesten für die Grafikkarte, denn Effekte und HUD des Spiels kosten so viel "
     "wie seine 3D-Szene."},
    {text::kSceneOnly, "Nur die 3D-Szene"},
    {text::kSceneOnlyChoice, "HUD und Menüs bleiben scharf"},
    {text::kWholeImage, "Das ganze Bild"},
    {text::kWholeImageChoice, "Am leichtesten; HUD und Text weicher"},
    {text::kAntialiasingByUpscaler, "Übernimmt das Upscaling"},
    {text::kSharpness, "Schärfe"},
    {text::kSharpnessDescription, "Schärft das fertige Bild samt HUD."},
    {text::kSharpnessHelp,
     "Mittel ist das, was AMD und NVIDIA empfehlen; FSR 1 und NIS beginnen damit. Mit FSR 1 und NIS ist es deren "
     "eigenes Nachschärfen, sonst AMD CAS. Es wirkt auch ohne Upscaling."},
    {text::kSharpnessOff, "Aus"},
    {text::kLevelLow, "Niedrig"},
    {text::kLevelMedium, "Mittel"},
    {text::kLevelHigh, "Hoch"},
    {text::kFrameGeneration, "Frame-Generierung"},
    {text::kFrameGenerationDescription, "Ein von AMD FSR 3.1 erzeugtes Bild zwischen je zwei Bildern des Spiels."},
    {text::kFrameGenerationHelpHalved,
     "Ein: Das Spiel läuft mit der Hälfte der unter Anzeige gewählten Bildrate, und AMD FSR 3.1 zeichnet ein Bild "
     "zwischen je zwei der seinen. So zeigt der Bildschirm die volle Rate mit weniger Arbeit für die Grafikkarte. Das "
     "bringt etwas Verzögerung (etwa 6 ms bei 80 FPS des Spiels; kalibriere das Video neu) und lässt V-Sync "
     "eingeschaltet. Benötigt AMD FSR 3.1 oder NVIDIA DLSS unter Upscaling und mindestens 120 FPS."},
    {text::kFrameGenerationHelpDoubled,
     "Ein: AMD FSR 3.1 zeichnet ein Bild zwischen je zwei Bildern des Spiels, der Bildschirm zeigt also doppelt so "
     "viele. Das bringt etwas Verzögerung (etwa ein halbes Bild des Spiels) und lässt V-Sync eingeschaltet. Benötigt "
     "AMD FSR 3.1 oder NVIDIA DLSS unter Upscaling und einen Monitor mit mindestens 120 Hz."},
    {text::kFrameGenerationRates, "Spiel mit %d FPS, %d auf dem Bildschirm"},
    {text::kFrameGenerationTwice, "Doppelt so viele Bilder auf dem Bildschirm"},
    {text::kFrameGenerationNeedsUpscaling, "Benötigt AMD FSR 3.1 oder NVIDIA DLSS unter Upscaling"},
    {text::kFrameGenerationNeedsRate, "Benötigt mindestens 120 FPS (Anzeige > Bildrate)"},
    {text::kFrameGenerationNeedsMonitor, "Benötigt einen Monitor mit mindestens 120 Hz"},
    {text::kFrameRateWithFrameGeneration, "Auf dem Bildschirm; mit Frame-Generierung läuft das Spiel mit der Hälfte."},
    {text::kVSyncKeptOn, "Die Frame-Generierung lässt es eingeschaltet."},

    // Controls: keyboard and mouse, names of keys and buttons

    // Achievements

    // Updates and release notes

    // Game files: first run, disc image, extraction

    // Start-up errors, starting the game, its exit

    // DLC page

    // Profiles

    // Footer hints, connected devices, the Play page

    // Setting rows

    // Secret achievements, filters

    // DLC page: packages and copies

    // Updates category

    // Controls: devices, mappings, calibration

    // First run steps

    // Profile chooser, showcase and editor

    // Microphones and singing

    // Play style, instruments, tips and switches

    // Settings: Audio; graphics card

    // Drum kits and keyboard layouts

    // GameInput; DLSS model

    // Categories and section headings

    // Update notices

    // Graphics and audio details
};

constexpr Text kGameTexts[] = {
    // Switches: name and description
    {game::slot::kBloom, "Bloom"},
    {game::slot::kBloomDescription, "Das Leuchten um Lichter und helle Flächen."},

    // Switches: help

    // Choices: name and description

    // Choices: help

    // Choices: values

    // DLC and Controls pages
};

}  // namespace

const LanguageTables kGermanTexts = {kTexts, kGameTexts};

}  // namespace launcher
