// The German texts. Non-breaking spaces keep numbers with their units.
#include "launcher/texts/text_tables.h"

namespace launcher {
namespace {

// Holds the launcher's German wording as two constant tables that pair a text id with its string,
// one for shared launcher texts and one for texts under game::slot, and joins them in
// kGermanTexts. Nothing is computed here. Entries are matched to their meaning by id, so wording
// can change freely, but the %s and %d marks must keep their kind and order: kPackagesForGame
// gives the total first, then those for this game. Long texts are adjacent literals joined without
// a separator, so each piece carries its own space at the break. kWeekDays keeps seven
// comma-separated names, Monday first.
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
    {text::kMonitorHelp, "Der Bildschirm, auf dem das Spiel startet."},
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
    {text::kInternalResolutionHelp, "Die Auflösung, in der das Spiel gerendert wird."},
    {text::kResolutionTimesWhole, "%d × %d mal eine ganze Zahl."},
    {text::kAutomatic, "Automatisch"},
    {text::kOriginalResolution, "(Original)"},

    // Settings: Graphics
    {text::kGraphicsApi, "Grafik-API"},
    {text::kRecommendedBadge, "Empfohlen"},
    {text::kVeltRendererHelp,
     "Rendert das Spiel nativ mit Vulkan, in der gewählten internen Auflösung und mit eigener Kantenglättung."},
    {text::kVulkanNotFound, "Benötigt Vulkan, das auf diesem PC nicht gefunden wurde."},
    {text::kXenosHelp, "Emuliert die GPU der Xbox 360. Wähle es, wenn mit VeltRenderer etwas falsch aussieht."},
    {text::kFrameRate, "Bildrate"},
    {text::kFrameRateHelp, "Obergrenze der Bilder pro Sekunde."},
    {text::kAntialiasing, "Kantenglättung"},
    {text::kAntialiasingHelpUpscaled,
     "Glättet die Kanten des 3D-Bildes. Bei FSR 3.1 oder DLSS (Upscaling) ist das schon enthalten."},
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
     "Rendert das Spiel kleiner und vergrößert es dann: für schwächere Grafikkarten und 4K."},
    {text::kUpscalingHelpNativeOnly,
     "Aus: das Bild in der gewählten internen Auflösung. AMD FSR 1 und NVIDIA Image Scaling rendern es kleiner (wie "
     "viel, bestimmt die Qualität) und vergrößern das fertige Bild auf den Bildschirm, wobei Kanten und Text scharf "
     "bleiben; beide laufen auf jeder Grafikkarte. AMD FSR 3.1 und NVIDIA DLSS bauen in den Spielen, die sie anbieten, "
     "die 3D-Szene aus mehreren Bildern neu auf und glätten auch ihre Kanten; mit „Nativ“ glätten sie nur die Kanten, "
     "in der Auflösung des Bildschirms. DLSS benötigt eine NVIDIA-RTX-Karte."},
    {text::kUpscalingHelp,
     "Aus: das Bild in der gewählten internen Auflösung. AMD FSR 1 und NVIDIA Image Scaling rendern das Spiel kleiner "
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
     "Wie viel kleiner das Bild gerendert wird, bevor es vergrößert wird: Ultra-Qualität 77 % der Zeilen des "
     "Bildschirms, Qualität 67 %, Ausgewogen 59 %, Leistung 50 %, Ultra-Leistung 33 %. FSR 1 und NIS rendern "
     "mindestens die 720 Zeilen des Spiels, daher bietet ein kleinerer Bildschirm weniger Stufen. Mit FSR 3.1 und DLSS "
     "behält „Nativ“ die Auflösung des Bildschirms und glättet nur die Kanten (DLAA); ihre übrigen Stufen sind "
     "experimentell."},
    {text::kUpscalingQualityHelp,
     "Wie viel kleiner das Spiel gerendert wird, bevor es vergrößert wird: Ultra-Qualität 77 % der Zeilen des "
     "Bildschirms, Qualität 67 %, Ausgewogen 59 %, Leistung 50 %, Ultra-Leistung 33 % (auf einem 1080p-Bildschirm 831, "
     "720, 635, 540 und 360 Zeilen). Mit FSR 3.1 und DLSS behält „Nativ“ die Auflösung des Bildschirms und glättet nur "
     "die Kanten (DLAA); ihre übrigen Stufen sind experimentell."},
    {text::kUpscaleNative, "Nativ"},
    {text::kUpscaleUltraQuality, "Ultra-Qualität"},
    {text::kUpscaleQuality, "Qualität"},
    {text::kUpscaleBalanced, "Ausgewogen"},
    {text::kUpscalePerformance, "Leistung"},
    {text::kUpscaleUltraPerformance, "Ultra-Leistung"},
    {text::kUpscaleDrawnAt, "Gerendert in %s"},
    {text::kUpscaleSmoothsOnly, "Glättet nur die Kanten"},
    {text::kResolutionSetByQuality, "Von der Upscaling-Qualität bestimmt."},
    {text::kSceneOnlyNote, "Nur die 3D-Szene"},
    {text::kSceneOnlyNoteHelp,
     "Nur die 3D-Szene wird in dieser Größe gerendert. Das Upscaling bringt sie auf die Auflösung des Bildschirms, in "
     "der auch das HUD und die Effekte des Spiels gerendert werden."},
    {text::kLowerResolutionFor, "Geringere Auflösung für"},
    {text::kLowerResolutionForDescription, "Was eine geringere interne Auflösung oder FSR 1 / NIS kleiner rendert."},
    {text::kLowerResolutionForHelp,
     "Gilt, wenn die interne Auflösung oder die Qualität von FSR 1 und NIS weniger Zeilen rendert, als der Bildschirm "
     "hat. Nur die 3D-Szene: Welt und Figuren werden kleiner gerendert und vergrößert, während HUD, Menüs und Effekte "
     "des Spiels in der Auflösung des Bildschirms scharf bleiben. Das ganze Bild: Alles wird kleiner gerendert, auch "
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
     "Ein: Das Spiel läuft mit der Hälfte der unter Anzeige gewählten Bildrate, und AMD FSR 3.1 erzeugt ein Bild "
     "zwischen je zwei seiner Bilder. So zeigt der Bildschirm die volle Rate mit weniger Arbeit für die Grafikkarte. "
     "Das bringt etwas Verzögerung (etwa 6 ms bei 80 FPS des Spiels; kalibriere das Video neu) und lässt V-Sync "
     "eingeschaltet. Benötigt AMD FSR 3.1 oder NVIDIA DLSS unter Upscaling und mindestens 120 FPS."},
    {text::kFrameGenerationHelpDoubled,
     "Ein: AMD FSR 3.1 erzeugt ein Bild zwischen je zwei Bildern des Spiels, der Bildschirm zeigt also doppelt so "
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
    {text::kKeyboardPlay, "Mit Tastatur und Maus spielen"},
    {text::kKeyboardPlayDescription, "Sie wirken als Controller von Spieler 1, auch neben einem angeschlossenen."},
    {text::kKeysMovement, "Bewegung · Linker Stick"},
    {text::kKeysCamera, "Kamera · Rechter Stick"},
    {text::kKeysButtons, "Tasten"},
    {text::kKeysDpadAndMenus, "Steuerkreuz und Menüs"},
    {text::kKeysMouse, "Maus"},
    {text::kKeyMoveForward, "Vorwärts"},
    {text::kKeyMoveBack, "Rückwärts"},
    {text::kKeyMoveLeft, "Links"},
    {text::kKeyMoveRight, "Rechts"},
    {text::kKeyLeftStickClick, "Linker Stick: Klick"},
    {text::kKeyCameraUp, "Kamera hoch"},
    {text::kKeyCameraDown, "Kamera runter"},
    {text::kKeyCameraLeft, "Kamera links"},
    {text::kKeyCameraRight, "Kamera rechts"},
    {text::kKeyRightStickClick, "Rechter Stick: Klick"},
    {text::kKeyA, "A-Taste"},
    {text::kKeyB, "B-Taste"},
    {text::kKeyX, "X-Taste"},
    {text::kKeyY, "Y-Taste"},
    {text::kKeyLeftBumper, "Linke Schultertaste"},
    {text::kKeyRightBumper, "Rechte Schultertaste"},
    {text::kKeyLeftTrigger, "Linker Trigger"},
    {text::kKeyRightTrigger, "Rechter Trigger"},
    {text::kKeyDpadUp, "Steuerkreuz hoch"},
    {text::kKeyDpadDown, "Steuerkreuz runter"},
    {text::kKeyDpadLeft, "Steuerkreuz links"},
    {text::kKeyDpadRight, "Steuerkreuz rechts"},
    {text::kKeyStart, "Start"},
    {text::kKeyBack, "Back"},
    {text::kUnassigned, "Nicht belegt"},
    {text::kPressKey, "Drücken…"},
    {text::kModifierIsButtonNow,
     "%s ist jetzt eine Spieltaste. Kombinationen mit %s gehen mit der Taste auf der anderen Seite."},
    {text::kIsDebugKey, "%s ist eine Debug-Taste: Hier löst sie nur diese Belegung aus."},
    {text::kIsAchievementsKey, "%s zeigt die Erfolge: Hier löst die Taste nur diese Belegung aus."},
    {text::kMouseCamera, "Kamera mit der Maus"},
    {text::kMouseSensitivity, "Mausempfindlichkeit"},
    {text::kKeyNameSpace, "Leertaste"},
    {text::kKeyNameEnter, "Enter"},
    {text::kKeyNameBackspace, "Rücktaste"},
    {text::kKeyNameDelete, "Entf"},
    {text::kKeyNameInsert, "Einfg"},
    {text::kKeyNameHome, "Pos1"},
    {text::kKeyNameEnd, "Ende"},
    {text::kKeyNamePageUp, "Bild auf"},
    {text::kKeyNamePageDown, "Bild ab"},
    {text::kKeyNameCapsLock, "Feststelltaste"},
    {text::kKeyNameNumLock, "Num-Taste"},
    {text::kKeyNameScrollLock, "Rollen-Taste"},
    {text::kKeyNamePrintScreen, "Druck"},
    {text::kKeyNamePause, "Pause"},
    {text::kKeyNameNumpad, "Num"},
    {text::kKeyNameShift, "Shift"},
    {text::kKeyNameCtrl, "Strg"},
    {text::kKeyNameAlt, "Alt"},
    {text::kKeyNameLeftOf, "%s links"},
    {text::kKeyNameRightOf, "%s rechts"},
    {text::kMouseLeftClick, "Linksklick"},
    {text::kMouseRightClick, "Rechtsklick"},
    {text::kMouseMiddleClick, "Mittelklick"},
    {text::kButtonA, "A-Taste"},
    {text::kButtonB, "B-Taste"},
    {text::kButtonX, "X-Taste"},
    {text::kButtonY, "Y-Taste"},
    {text::kButtonLeftBumper, "Linke Schultertaste"},
    {text::kButtonRightBumper, "Rechte Schultertaste"},
    {text::kButtonLeftTrigger, "Linker Trigger"},
    {text::kButtonRightTrigger, "Rechter Trigger"},
    {text::kButtonLeftStickClick, "Linker Stick: Klick"},
    {text::kButtonRightStickClick, "Rechter Stick: Klick"},
    {text::kButtonStart, "Start"},
    {text::kButtonBack, "Back"},
    {text::kButtonDpad, "Steuerkreuz"},
    {text::kButtonGuide, "Guide-Taste"},
    {text::kPressButton, "Taste drücken…"},
    {text::kController, "Controller"},

    // Achievements
    {text::kAchievements, "Erfolge"},
    {text::kAchievementsUnlockedCount, "Freigeschaltet (%d)"},
    {text::kAchievementsLockedCount, "Gesperrt (%d)"},
    {text::kGamerscoreHeading, "GAMERSCORE"},
    {text::kAchievementUnlocked, "Freigeschaltet"},
    {text::kAchievementLocked, "Gesperrt"},
    {text::kNoAchievementsYet, "Noch keine Erfolge"},
    {text::kNoAchievementsYetHelp,
     "Spiele einmal: Dann erscheinen hier die Erfolge des Spiels und was du freigeschaltet hast."},
    {text::kSecretAchievement, "Geheimer Erfolg"},
    {text::kSecretAchievementHelp, "Spiele weiter, um ihn zu entdecken."},
    {text::kNoAchievementsInList, "Keine Erfolge in dieser Liste."},

    // Updates and release notes
    {text::kUpdates, "Updates"},
    {text::kCheckForUpdates, "Nach Updates suchen"},
    {text::kLatestVersion, "Du hast die neueste Version."},
    {text::kGameLanguage, "Spielsprache"},
    {text::kGameLanguageDescription, "Texte und Stimmen des Spiels."},
    {text::kNoUpdateChecks, "Diese Version sucht nicht nach Updates."},
    {text::kCheckAtStart, "Beim Öffnen des Launchers suchen"},
    {text::kCheckAtStartDescription, "Sucht bei jedem Start nach einer neuen Version."},
    {text::kBetaVersions, "Beta-Versionen erhalten"},
    {text::kBetaVersionsDescription, "Testversionen vor der endgültigen. Sie können Fehler enthalten."},
    {text::kAskBrowser, "Browser öffnen?"},
    {text::kAskBrowserText, "Diese Seite wird in deinem Webbrowser geöffnet:\n%s"},
    {text::kAskBrowserOpen, "Öffnen"},
    {text::kAskQuit, "Launcher beenden?"},
    {text::kAskQuitText, "Du kannst ihn jederzeit wieder öffnen."},
    {text::kReleaseNotesOf, "VERSIONSHINWEISE %s"},
    {text::kCheckToSeeNotes, "Suche nach Updates, um die Versionshinweise zu sehen."},
    {text::kWhatsNewIn, "NEU IN %s"},
    {text::kCheckingNotes, "Wird gesucht…"},
    {text::kUpdateCheckFailed, "Die Suche nach Updates ist fehlgeschlagen: %s"},
    {text::kUpdateCheckLimit,
     "Die Grenze für Abfragen bei GitHub ist vorerst erreicht: Versuche es in einer Stunde erneut."},
    {text::kReleasePublished, "Veröffentlicht am %s · %s MB"},
    {text::kUpdateNow, "Jetzt aktualisieren"},
    {text::kDownloading, "Wird heruntergeladen… %s von %s MB"},
    {text::kVerifyingDownload, "Der Download wird geprüft…"},
    {text::kInstallingUpdate, "Wird installiert…"},
    {text::kUpdateFailed, "Das Update ist fehlgeschlagen: %s"},
    {text::kUpdatedTo, "Auf Version %s aktualisiert."},
    {text::kVersionAvailable, "Version %s verfügbar"},
    {text::kSeeWhatsNew, "Neuerungen ansehen"},
    {text::kCancel, "Abbrechen"},
    {text::kNoChecksum, "Für das Archiv dieser Version gibt es keine Prüfsumme"},
    {text::kChecksumMismatch, "Der Download passt nicht zu seiner Prüfsumme"},
    {text::kFileInUse, "%s wird gerade verwendet: Schließe das Spiel und versuche es erneut"},
    {text::kSeeFullHistory, "Ganzen Verlauf ansehen"},

    // Game files: first run, disc image, extraction
    {text::kSetupStepWelcome, "Willkommen"},
    {text::kSetupStepIso, "ISO-Datei"},
    {text::kSetupStepInstallation, "Installation"},
    {text::kSetupStepReady, "Bereit"},
    {text::kSetupWelcome, "Willkommen"},
    {text::kSetupWelcomeText,
     "Bevor du spielst, muss das Spiel installiert werden. Der Launcher entpackt seine Dateien aus deiner "
     "Xbox-360-ISO; das ist nur einmal nötig."},
    {text::kSetupYourIso, "Deine Xbox-360-ISO"},
    {text::kSetupYourIsoText, "Eine Kopie von %s als .iso-Datei."},
    {text::kSetupPlace, "Installation neben dem Launcher"},
    {text::kSetupPlaceText, "Die Dateien werden in den Ordner von %s entpackt."},
    {text::kSetupSpace, "Benötigter Speicherplatz"},
    {text::kSetupSpaceText, "%s GB auf dem Laufwerk des Launchers (%s GB frei)."},
    {text::kSetupOwnCopy, "Der Launcher enthält keine Spieldateien. Verwende eine Kopie, die dir gehört."},
    {text::kSetupStart, "Starten"},
    {text::kChooseIso, "Wähle deine ISO"},
    {text::kChooseIsoText,
     "Wähle die .iso-Datei von %s für Xbox 360. Vor dem Entpacken prüfen wir, ob es das richtige Spiel ist."},
    {text::kDragIso, "Zieh die .iso-Datei hierher"},
    {text::kCheckingIso, "Wird geprüft…"},
    {text::kIsoValid, "Gültige ISO"},
    {text::kIsoSummary, "%s · Xbox 360 · %s"},
    {text::kSetupBack, "Zurück"},
    {text::kExtractAndInstall, "Entpacken und installieren"},
    {text::kIsoWrongGame, "Diese ISO ist nicht das richtige Spiel"},
    {text::kIsoWrongGameText, "Die Datei ist nicht %s für Xbox 360."},
    {text::kIsoWrongVersion, "Diese Version des Spiels wird nicht unterstützt"},
    {text::kIsoWrongVersionText,
     "Es ist %s, aber eine andere Version oder Region: Diese Rekompilierung braucht die Version „%s“."},
    {text::kIsoUnreadable, "Die Datei kann nicht gelesen werden"},
    {text::kIsoUnreadableText, "Sie ist kein Xbox-360-Disc-Abbild, oder sie ist beschädigt."},
    {text::kIsoFile, "Datei"},
    {text::kIsoGameDetected, "Erkanntes Spiel"},
    {text::kIsoNoXboxDisc, "Keines (keine Xbox-360-Disc)"},
    {text::kIsoNoProgram, "Keine default.xex"},
    {text::kChooseAnotherFile, "Andere Datei wählen"},
    {text::kOrDragOntoWindow, "oder auf dieses Fenster ziehen"},
    {text::kNotEnoughSpace, "Zu wenig freier Speicherplatz: %s GB benötigt, %s GB frei."},
    {text::kExtracting, "Das Spiel wird entpackt"},
    {text::kExtractingText, "Das kann einige Minuten dauern. Schließe den Launcher nicht."},
    {text::kExtracted, "Entpacken abgeschlossen"},
    {text::kExtractedText, "Die Spieldateien liegen jetzt neben dem Launcher."},
    {text::kTimeLeft, "Restzeit: %s"},
    {text::kCurrentFile, "AKTUELLE DATEI"},
    {text::kIsoVerified, "Geprüfte ISO: %s · Xbox 360"},
    {text::kCancelInstallation, "Installation abbrechen"},
    {text::kContinue, "Weiter"},
    {text::kExtractionFailed, "Das Spiel konnte nicht entpackt werden"},
    {text::kExtractionError, "%s: %s"},
    {text::kSetupDone, "Alles bereit!"},
    {text::kSetupDoneText,
     "Das Spiel wurde installiert. Spiele jetzt oder sieh dir zuerst die Einstellungen für Anzeige, Grafik und "
     "Steuerung an; du kannst sie im Launcher jederzeit ändern."},
    {text::kSetupDeleteIso, "Du kannst die ISO-Datei löschen, wenn du willst: Der Launcher braucht sie nicht mehr."},
    {text::kReviewSettings, "Einstellungen ansehen"},
    {text::kIsoFileType, "Xbox-360-Disc-Abbild"},
    {text::kDecimalSeparator, ","},

    // Start-up errors, starting the game, its exit
    {text::kProgramNotFound, "%s wurde neben %s nicht gefunden."},
    {text::kStartingGame, "Das Spiel wird gestartet…"},
    {text::kCompilingShaders, "Shader werden kompiliert"},
    {text::kCompilingShadersText,
     "Die Grafik wird für deine Grafikkarte vorbereitet, damit das Spiel nicht ruckelt, wenn es etwas zum ersten Mal "
     "zeigt. Das geschieht beim ersten Spielen und nach einem Update des Spiels oder des Grafiktreibers."},
    {text::kProgressOf, "%d von %d"},
    {text::kSkip, "Überspringen"},
    {text::kCompilingSkipped, "Das Spiel startet jetzt und kompiliert sie, während du spielst."},
    {text::kGameClosedWithError, "Das Spiel wurde mit einem Fehler beendet (Code %s)."},
    {text::kOpenLogs, "Protokollordner öffnen"},
    {text::kOptionsNotSaved, "Die Optionen konnten nicht in %s gespeichert werden."},
    {text::kNeedsDirect3D, "%s benötigt Direct3D 11, das nicht gestartet werden konnte."},

    // DLC page
    {text::kTabDlc, "DLC"},
    {text::kDlcTitle, "Zusatzinhalte"},
    {text::kDlcSubtitle, "Xbox-360-Inhaltspakete für das Spiel: zusätzliche Songs und mehr."},
    {text::kDlcFolder, "Dein DLC-Ordner"},
    {text::kDlcFolderHelp,
     "Wähle den Ordner, in dem du deine Xbox-360-Pakete (LIVE-, PIRS- oder CON-Dateien) aufbewahrst, von so vielen "
     "Spielen, wie du willst: Der Launcher sucht darin und in den Unterordnern. Das Spiel liest sie von dort, es wird "
     "also nichts kopiert, und die Launcher der anderen Spiele können denselben Ordner nutzen. Pakete für ein anderes "
     "Spiel sind anfangs ausgeschaltet. Du kannst den Ordner auch auf dieses Fenster ziehen."},
    {text::kChooseFolder, "Ordner wählen…"},
    {text::kOpenDlcFolder, "DLC-Ordner öffnen"},
    {text::kYourDlc, "Deine DLCs"},
    {text::kRemove, "Entfernen"},
    {text::kOtherControls, "Weitere Tasten"},

    // Profiles
    {text::kCreateYourProfile, "Erstelle dein Profil"},
    {text::kNewProfile, "Neues Profil"},
    {text::kProfileIntro,
     "Deine Spielstände, Erfolge und Stunden liegen in deinem Profil, und jeder Launcher dieser Rekompilierungen "
     "verwendet es."},
    {text::kProfileName, "Profilname"},
    {text::kProfileNameHint, "Wie sollen wir dich nennen?"},
    {text::kChooseAvatar, "Wähle einen Avatar"},
    {text::kUploadPhoto, "Foto hochladen"},
    {text::kPhotoUnreadable, "Dieses Bild konnte nicht gelesen werden."},
    {text::kProfileColor, "Profilfarbe"},
    {text::kCreateProfile, "Profil erstellen"},
    {text::kProfileNotSaved, "Das Profil konnte nicht gespeichert werden: %s"},
    {text::kSavesConflict, "Dieses Profil hat bereits Spielstände von %s"},
    {text::kSavesConflictText,
     "Sie stammen aus einer anderen Installation des Spiels. Welche willst du behalten? Die anderen bleiben in einer "
     "Sicherungskopie."},
    {text::kKeepInstallationSaves, "Die der Installation"},
    {text::kKeepProfileSaves, "Die des Profils"},
    {text::kSavesInProfile, "Deine Spielstände von %s liegen jetzt in deinem Profil."},
    {text::kSavesNotCopied,
     "Deine Spielstände konnten nicht in dein Profil kopiert werden (%s): Das Spiel verwendet sie weiter dort, wo sie "
     "waren."},
    {text::kProfilesNewer,
     "Deine Profile wurden von einem neueren Launcher gespeichert: Aktualisiere diesen, um sie zu ändern."},
    {text::kSavesMovedNote,
     "Deine Spielstände, Einstellungen und Erfolge dieses Spiels wurden in dein Profil kopiert, nach:\r\n%s\r\n\r\nDas "
     "Spiel verwendet sie jetzt dort. Die Dateien in diesem Ordner bleiben als Kopie, wie sie waren.\r\n"},
    {text::kLevelNumber, "Level %d"},
    {text::kSeeMyProfile, "Mein Profil ansehen"},
    {text::kEdit, "Bearbeiten"},
    {text::kProfilesShared, "Alle deine Launcher teilen sich die Profile."},
    {text::kUsedToday, "Heute verwendet"},
    {text::kUsedYesterday, "Gestern verwendet"},
    {text::kUsedDaysAgo, "Vor %d Tagen verwendet"},
    {text::kUsedOn, "Verwendet am %s"},
    {text::kProfileSummary, "Übersicht"},
    {text::kProfileGames, "Meine Spiele"},
    {text::kEditProfile, "Profil bearbeiten"},
    {text::kAchievementsHeading, "ERFOLGE"},
    {text::kProfileGamerscoreHeading, "GAMERSCORE"},
    {text::kBackToGames, "Meine Spiele"},
    {text::kLastPlayed, "Zuletzt gespielt: %s"},
    {text::kToday, "heute"},
    {text::kYesterday, "gestern"},
    {text::kShowcase, "Vitrine"},
    {text::kShowcaseHelp, "Hefte aus den Erfolgen eines Spiels bis zu 3 an."},
    {text::kRecentAchievements, "Neueste Erfolge"},
    {text::kNoneUnlockedYet, "Noch keine Erfolge freigeschaltet."},
    {text::kNoGamesYet, "Ein Spiel erscheint hier, sobald du seinen Launcher zum ersten Mal öffnest."},
    {text::kUnlockedOn, "Freigeschaltet am %s"},
    {text::kProfileEditorText, "So erscheinst du in allen deinen Launchern."},
    {text::kDeleteProfile, "Profil löschen"},
    {text::kDeleteProfileConfirm, "Noch einmal drücken: Es kommt samt Spielständen in den Papierkorb"},
    {text::kDeleteProfileOnly, "Es ist dein einziges Profil: Es kann nicht gelöscht werden."},
    {text::kDeleteProfileFailed, "Das Profil konnte nicht gelöscht werden."},
    {text::kHoursPlayedHeading, "GESPIELTE STUNDEN"},
    {text::kInOneGame, "in 1 Spiel"},
    {text::kInGames, "in %d Spielen"},
    {text::kOneDay, "1 Tag"},
    {text::kDays, "%d Tage"},
    {text::kWeeklyActivity, "Aktivität der Woche"},
    {text::kThisWeek, "%s diese Woche"},
    {text::kWeekDays, "Mo,Di,Mi,Do,Fr,Sa,So"},
    {text::kPlayGame, "Spielen"},
    {text::kPlayed, "%s gespielt"},
    {text::kLauncherNotOpened, "Der Launcher von %s konnte nicht geöffnet werden."},

    // Footer hints, connected devices, the Play page
    {text::kHintTabs, "Tabs"},
    {text::kHintChangeValue, "Wert ändern"},
    {text::kHintReset, "Zurücksetzen"},
    {text::kKeyboardAndMouse, "Tastatur und Maus"},
    {text::kGuitarConnected, "Xbox-360-Gitarre verbunden"},
    {text::kDrumKitConnected, "Xbox-360-Schlagzeug verbunden"},
    {text::kControllerConnected, "Controller verbunden"},
    {text::kPlaySettingsHeading, "EINSTELLUNGEN"},
    {text::kUpToDate, "Alles aktuell"},
    {text::kVersionChecked, "Version %s · letzte Suche: %s"},
    {text::kLastSession, "Letzte Sitzung: %s · %s gespielt"},
    {text::kNotPlayedYet, "Mit diesem Profil noch nicht gespielt"},

    // Setting rows
    {text::kGameCategoryText, "Sprachen und der Start des Spiels."},
    {text::kDisplayCategoryText, "Wo sich das Spiel öffnet und wie es deinen Bildschirm füllt."},
    {text::kGraphicsCategoryText,
     "Womit das Spiel gerendert wird, in welcher Größe und wie es auf deinen Bildschirm vergrößert wird."},
    {text::kControlsElsewhere, "Deine Instrumente und den Controller richtest du im Tab „Steuerung“ ein."},
    {text::kCurrentValue, "Aktueller Wert"},
    {text::kResetCategory, "%s zurücksetzen"},
    {text::kSwitchOn, "Ein"},
    {text::kValueOfMonitor, "Die des Monitors (%s)"},
    {text::kMonitorsInFullscreen, "Im Vollbild gilt die des Monitors"},
    {text::kNeeds, "Benötigt „%s“"},
    {text::kOnlyWhenNot, "Nur wenn „%s“ nicht %s ist"},
    {text::kRenderer, "Renderer"},
    {text::kVeltRendererChoice, "Rendert das Spiel nativ mit Vulkan."},
    {text::kXenosChoice, "Emuliert die GPU der Xbox 360. Probiere es, wenn das Spiel falsch aussieht."},

    // Secret achievements, filters
    {text::kSecret, "Geheim"},
    {text::kSecretRevealed, "Geheim · aufgedeckt"},
    {text::kRevealAchievement, "Erfolg aufdecken"},
    {text::kHideAgain, "Wieder verbergen"},
    {text::kRevealAchievementText, "Zeigt seinen Namen und wie du ihn bekommst. Kann Spoiler enthalten."},
    {text::kHideAgainText, "Er erscheint wieder als geheim."},
    {text::kSecretHidden,
     "Die Details dieses Erfolgs sind verborgen, um dir die Überraschung nicht zu verderben. Spiele weiter, um ihn zu "
     "finden, oder decke ihn jetzt auf."},
    {text::kStillLocked, "Noch gesperrt"},
    {text::kViewDetail, "Details ansehen"},
    {text::kRevealSecret, "Aufdecken"},
    {text::kFilter, "Filter"},
    {text::kFilterAll, "Alle"},

    // DLC page: packages and copies
    {text::kDropFolder, "Ordner hier ablegen"},
    {text::kSearchingPackages, "Pakete werden gesucht…"},
    {text::kNoPackages, "Keine Pakete gefunden"},
    {text::kOnePackage, "1 Paket"},
    {text::kPackages, "%d Pakete"},
    {text::kNoDlc, "Noch kein DLC installiert"},
    {text::kNoDlcText, "Wähle zuerst einen Ordner mit deinen Paketen."},
    {text::kPackageUseless, "Nicht für dieses Spiel gemacht: Es fügt hier nichts hinzu."},
    {text::kPackageDamaged,
     "Nicht für dieses Spiel gemacht: Solange es eingeschaltet ist, meldet das Spiel es beim Start als beschädigt."},
    {text::kPackageBreaksAll,
     "Nicht für dieses Spiel gemacht: Solange es eingeschaltet ist, meldet das Spiel ein beschädigtes Paket und "
     "schaltet alle deine DLCs aus."},
    {text::kPackageBreaksSongs,
     "Nicht für dieses Spiel gemacht: Solange es eingeschaltet ist, stehen seine Songs in der Liste, laufen aber "
     "nicht, und manche beenden das Spiel."},
    {text::kPackagesForGame, "%d Pakete, %d für dieses Spiel"},
    {text::kFolderUnavailable, "Der Ordner ist nicht verfügbar: Ist sein Laufwerk angeschlossen?"},
    {text::kChangeFolder, "Ordner ändern…"},
    {text::kInYourFolder, "in deinem Ordner"},
    {text::kCopyAlsoInFolder, "Auch in deinem DLC-Ordner: Ohne diese installierte Kopie liest das Spiel es von dort."},
    {text::kOneCopyInFolder, "1 installierte Kopie liegt auch in deinem DLC-Ordner (%s)."},
    {text::kCopiesInFolder, "%d installierte Kopien liegen auch in deinem DLC-Ordner (%s)."},
    {text::kRemoveCopies, "Kopien entfernen"},
    {text::kAskDeleteCopies, "Möchtest du diese Dateien wirklich löschen?"},
    {text::kAskDeleteCopiesText,
     "Die installierten Kopien von %d Paketen (%s) werden aus dem Ordner des Spiels gelöscht: %s. Deine Originalpakete "
     "im DLC-Ordner bleiben unberührt, und das Spiel liest sie dann von dort. Das lässt sich nicht rückgängig machen."},
    {text::kDelete, "Löschen"},
    {text::kDeletingCopies, "Die Kopien werden gelöscht…"},
    {text::kCopiesDeleted, "%d Kopien gelöscht: %s freigegeben."},
    {text::kPackagesOn, "%d von %d aktiv"},
    {text::kInstalledCopies, "Installierte Kopien"},
    {text::kRemoveIt, "Wirklich entfernen?"},

    // Updates category
    {text::kCheckingUpdates, "Wird gesucht…"},
    {text::kCheckingUpdatesText, "Der Update-Server wird abgefragt."},
    {text::kUpdateNotChecked, "Suche fehlgeschlagen"},
    {text::kLastCheck, "Letzte Suche"},
    {text::kInstalledVersion, "Installierte Version"},
    {text::kReleaseNotes, "Versionshinweise"},
    {text::kCheckAgain, "Erneut suchen"},

    // Controls: devices, mappings, calibration
    {text::kDevicesDetected, "Erkannte Geräte"},
    {text::kKeyboardOn, "Ein · Experimentell"},
    {text::kKeyboardOff, "Aus · Experimentell"},
    {text::kConnectDevice, "Schließe weitere Gitarren, Schlagzeuge oder Controller an: Sie erscheinen dann hier."},
    {text::kMappingOf, "Belegung · %s"},
    {text::kMappingHelp, "Wähle eine Funktion und drücke die neue Taste"},
    {text::kMappingSaved, "Änderungen werden automatisch gespeichert"},
    {text::kReassign, "Neu belegen"},
    {text::kClear, "Löschen"},
    {text::kDeviceGuitar, "Gitarre"},
    {text::kDeviceGuitarTitle, "Belege jeden Bund"},
    {text::kDeviceGuitarText,
     "Wähle die Funktion, die du ändern möchtest, und drücke dann ihre neue Taste auf der Gitarre."},
    {text::kDeviceDrumKit, "Schlagzeug"},
    {text::kDeviceDrumKitTitle, "Trommeln und Becken"},
    {text::kDeviceDrumKitText, "Wähle die Funktion und schlage dann auf das Pad oder tritt das Pedal."},
    {text::kDeviceController, "Controller"},
    {text::kDeviceControllerTitle, "Spiele mit einem Controller"},
    {text::kDeviceControllerText,
     "Wähle die Funktion, die du ändern möchtest, und drücke dann ihre neue Taste auf dem Controller."},
    {text::kDeviceKeyboard, "Tastatur"},
    {text::kDeviceKeyboardTitle, "Deine eigenen Tasten"},
    {text::kDeviceKeyboardText, "Wähle eine Funktion und drücke die Taste, die du verwenden möchtest."},
    {text::kMappingOfThisController, "Diese Belegung gilt nur für diesen Controller."},
    {text::kCalibrateWhammy, "Whammy-Hebel"},
    {text::kCalibrateAssign, "Zuweisen"},
    {text::kCalibrateAssignAgain, "Neu zuweisen"},
    {text::kCalibrateAutomatic, "automatisch"},
    {text::kCalibrateAssigned, "zugewiesen"},
    {text::kCalibratePushWhammy, "Whammy-Hebel ganz durchdrücken und halten"},
    {text::kCalibrateReleaseWhammy, "Jetzt loslassen"},
    {text::kCalibrateNoMovement, "Keine Bewegung erkannt: Versuche es noch einmal"},
    {text::kCalibrateTilt, "Neigung"},
    {text::kCalibrateTiltUp, "Hals wie für Vantaflare anheben und halten"},
    {text::kCalibrateTiltBack, "Jetzt zurück in die Spielhaltung"},
    {text::kWhammyTip, "Whammy-Hebel immer gedrückt oder ohne Wirkung? Weise ihn zu: X löscht die Zuweisung."},
    {text::kTiltTip, "Neigen löst kein Vantaflare aus? Weise die Neigung zu: X löscht die Zuweisung."},
    {text::kSticksTip, "Steuerkreuz und Sticks bleiben, wie sie sind."},
    {text::kEscapeTip,
     "Esc lässt sich wie jede andere Taste belegen. Um eine Belegung abzubrechen, warte 6 Sekunden oder drücke B auf "
     "einem Controller."},
    {text::kClearKeyTip, "X (oder Entf) löscht die Taste einer Funktion."},
    {text::kNoController, "Kein Controller verbunden"},
    {text::kChooseFunctionAndKey, "Wähle eine Funktion und drücke die neue Taste"},

    // First run steps
    {text::kFirstRun, "Erster Start"},
    {text::kSetupStepOf, "Schritt %d von %d"},
    {text::kInstallationComplete, "Installation abgeschlossen"},
    {text::kBrowseForFile, "Datei suchen…"},
    {text::kFinished, "Fertig"},

    // Profile chooser, showcase and editor
    {text::kProfilesTitle, "Wer spielt?"},
    {text::kProfilesText, "Wähle ein Profil für deine Erfolge, Stunden und Einstellungen."},
    {text::kProfileCurrent, "Aktuelles Profil"},
    {text::kProfileSwitch, "Wechseln"},
    {text::kProfileInUse, "Aktiv"},
    {text::kProfilesCreate, "Profil erstellen"},
    {text::kNewPlayer, "Neuer Spieler"},
    {text::kUseProfileOf, "Profil von %s verwenden"},
    {text::kHintUseProfile, "Profil verwenden"},
    {text::kHintSections, "Bereiche"},
    {text::kHintPin, "Anheften"},
    {text::kHintChoose, "Wählen"},
    {text::kGameCompleted, "Abgeschlossen"},
    {text::kStatAverage, "im Schnitt"},
    {text::kStatStreak, "Serie"},
    {text::kStatBest, "Rekord: %s"},
    {text::kThisLauncher, "Dieser Launcher"},
    {text::kOpenItsLauncher, "Launcher öffnen"},
    {text::kNotOnThisPc, "Nicht auf diesem PC"},
    {text::kGameProgress, "%d / %d Erfolge · %d / %d G"},
    {text::kShowcaseCount, "Vitrine %d / 3"},
    {text::kProfilePreview, "Vorschau"},
    {text::kProfileNameEmpty, "Dein Name"},
    {text::kProfileMottoNew, "Neues Profil"},
    {text::kProfileMotto, "Motto (optional)"},
    {text::kProfileMottoHint, "Schreib eine kurze Zeile"},
    {text::kRingColor, "Ringfarbe"},
    {text::kSave, "Speichern"},
    {text::kProfileNameNeeded, "Gib einen Namen ein, um fortzufahren."},
    {text::kHintChange, "Ändern"},
    {text::kHintDone, "Fertig"},
    {text::kHintProfile, "Profil"},

    // Microphones and singing
    {text::kMicrophone, "Mikrofon"},
    {text::kMicrophoneOff, "Aus"},
    {text::kMicrophoneDevice, "Gerät"},
    {text::kMicrophoneChannel, "Kanal"},
    {text::kMicrophoneLevel, "Pegel"},
    {text::kMicrophoneNone, "Keines"},
    {text::kMicrophoneDefault, "Windows-Standard"},
    {text::kMicrophoneNotConnected, "%s (nicht verbunden)"},
    {text::kMicrophoneAllChannels, "Alle Kanäle"},
    {text::kMicrophoneChannelOf, "Kanal %d"},
    {text::kMicrophoneMono, "Mono"},
    {text::kSinging, "Gesang: %s"},
    {text::kNobodySings, "Noch singt kein Controller: Wähle beim Controller des Sängers „Gesang“ als Instrument."},
    {text::kInstrument, "Instrument"},
    {text::kInstrumentGuitar, "Gitarre"},
    {text::kInstrumentVocals, "Gesang"},
    {text::kMicrophonePanel, "Mikrofon"},
    {text::kMicrophonePanelTitle, "Singe mit dem Mikrofon deines PCs"},
    {text::kMicrophonePanelText,
     "Das Spiel hört das hier gewählte Mikrofon als sein eigenes USB-Mikrofon. Der Sänger spielt mit einem Controller, "
     "dessen Instrument „Gesang“ ist: Wähle es bei diesem Controller."},
    {text::kMicrophoneLevelTip,
     "Singe so laut wie in einem Song: Der Balken sollte ins Gelbe reichen, nicht ins Rote. Die Verstärkung verschiebt "
     "ihn."},
    {text::kMicrophoneChannelTip,
     "Ein Audiointerface mit dem Mikrofon an einem Eingang: Wähle den Kanal dieses Eingangs."},
    {text::kMicrophoneWindowsTip, "Solange das Spiel läuft, zeigt Windows an, dass es das Mikrofon verwendet."},
    {text::kInstrumentTip,
     "Instrument: Gitarre, Schlagzeug oder Gesang. Mit „Schlagzeug“ spielt das Gerät das Drumkit; mit „Gesang“ gehört "
     "es dem Sänger, der ein Mikrofon braucht (Mikrofon, unter der Tastatur)."},
    {text::kMicrophoneGain, "Verstärkung"},
    {text::kSingerControllerTitle, "Der Controller des Sängers"},
    {text::kSingerControllerText,
     "Dieser Controller singt: Er bedient die Menüs und Pausen, den Rest macht das Mikrofon. Ändere sein Instrument, "
     "um wieder mit ihm zu spielen."},
    {text::kStrumSwitchTip,
     "Mit dem Anschlag-Schalter schlägt jede Bundtaste an, sobald du sie drückst, auf jedem Controller, der Gitarre "
     "spielt."},

    // Play style, instruments, tips and switches
    {text::kPlayStyle, "Spielweise"},
    {text::kPlayStyleController, "Controller · ZNR III"},
    {text::kPlayStyleGuitar, "Gitarre · Xbox 360"},
    {text::kPlayStyleControllerTip,
     "Spielweise (für jeden Controller eigens): Controller, wie in Zarnith III: Das Spiel liest ihn mit dem "
     "Controller-Code von Zarnith III: Ein gedrückter Bund spielt, ein losgelassener nie. Seine Tasten im Song sind "
     "von denen der Menüs getrennt: unter „Im Song“ die Bünde, die offene Note, Vantaflare und der Whammy-Hebel, "
     "jeweils auf bis zu zwei Tasten (die von Zarnith III: LT, LB, RB, RT und A, B, Back oder das Steuerkreuz, einer "
     "der Sticks; ein Whammy-Hebel auf einer Taste kennt nur ganz oder gar nicht); unter „Navigation“ die Menüs und "
     "das Pausenmenü. Gitarre, wie eine der Xbox 360: Bünde auf A, B, Y, X und LB, Anschlag auf dem Steuerkreuz, "
     "Whammy-Hebel auf dem rechten Stick: für eine Gitarre, die Windows als Controller sieht (über einen Adapter)."},
    {text::kPlayStyleKeyboardTip,
     "Spielweise: Controller, wie in Zarnith III: In einem Song liest das Spiel die Tastatur mit dem Controller-Code "
     "von Zarnith III: Eine gedrückte Bundtaste spielt, einen Anschlag gibt es nicht (die Pfeiltasten tun im Song "
     "nichts), und die offene Note liegt auf der Taste für die rechte Schultertaste. In den Menüs bleiben die Tasten, "
     "wie sie sind. Gitarre, wie eine der Xbox 360: Die Pfeiltasten schlagen an."},
    {text::kInSong, "Im Song"},
    {text::kNavigation, "Navigation"},
    {text::kFretGreen, "Grüner Bund"},
    {text::kFretRed, "Roter Bund"},
    {text::kFretYellow, "Gelber Bund"},
    {text::kFretBlue, "Blauer Bund"},
    {text::kFretOrange, "Oranger Bund"},
    {text::kOpenNote, "Offene Note"},
    {text::kVantaflare, "Vantaflare"},
    {text::kWhammyBar, "Whammy-Hebel"},
    {text::kLeftStick, "Linker Stick"},
    {text::kRightStick, "Rechter Stick"},
    {text::kMoreInfo, "Mehr Infos"},
    {text::kClose, "Schließen"},
    {text::kAchievementsCount, "%d / %d Erfolge"},
    {text::kHintTips, "Tipps"},
    {text::kDlcFolderInfo,
     "Wähle den Ordner, in dem du deine Xbox-360-Pakete (LIVE, PIRS oder CON) aufbewahrst. Der Launcher durchsucht ihn "
     "samt Unterordnern, und das Spiel liest sie dort: Es wird nichts kopiert."},
    {text::kDlcDropTip, "Du kannst den Ordner auch auf dieses Fenster ziehen."},
    {text::kPackageNotForGame, "Nicht für dieses Spiel"},
    {text::kHintOpenOrClose, "Auf- oder zuklappen"},
    {text::kHintTurnAllOn, "Alle einschalten"},
    {text::kHintTurnAllOff, "Alle ausschalten"},
    {text::kHintTurnOnOrOff, "Ein- oder ausschalten"},
    {text::kGamePercent, "%d %% abgeschlossen"},
    {text::kStreakOf, "Serie: %s"},

    // Settings: Audio; graphics card
    {text::kCategoryAudio, "Audio"},
    {text::kAudioCategoryText, "Wo und wie der Ton des Spiels ausgegeben wird."},
    {text::kOutputDevice, "Ausgabegerät"},
    {text::kOutputDeviceDescription, "Wo der Ton des Spiels ausgegeben wird."},
    {text::kOutputDeviceHelp,
     "Das Gerät, auf dem das Spiel seinen Ton ausgibt. „Windows-Standard“ folgt dem in Windows gewählten Gerät, auch "
     "wenn du es beim Spielen änderst. Ist ein Gerät beim Start des Spiels nicht verbunden, bleibt der Ton auf dem "
     "Windows-Standard."},
    {text::kOutputDefault, "Windows-Standard"},
    {text::kOutputNotConnected, "%s (nicht verbunden)"},
    {text::kAudioChannels, "Kanäle"},
    {text::kChannelsAutomatic, "Automatisch"},
    {text::kChannelsStereo, "Stereo"},
    {text::kChannelsMono, "Mono"},
    {text::kChannelsAutomaticChoice, "5.1 auf Surround-Lautsprechern, sonst Stereo."},
    {text::kChannelsStereoChoice, "Der Surround-Ton auf zwei Kanäle gemischt."},
    {text::kChannelsMonoChoice, "Derselbe Ton auf beiden Seiten: ein Ohrhörer oder ein Lautsprecher."},
    {text::kChannelsHelp,
     "Das Spiel mischt seinen Ton in 5.1. „Automatisch“ gibt ihn auf einem Gerät mit Surround-Lautsprechern in 5.1 aus "
     "und mischt ihn auf den anderen zu Stereo. „Stereo“ mischt ihn immer auf zwei Kanäle (für Headsets, die ein "
     "virtuelles 7.1 melden). „Mono“ gibt auf beiden Seiten denselben Ton aus, für einen Ohrhörer, einen Lautsprecher "
     "oder einseitiges Hören."},
    {text::kVolume, "Lautstärke"},
    {text::kVolumeDescription, "Die Lautstärke des Spiels, zusätzlich zu der von Windows."},
    {text::kVolumeHelp,
     "Die Lautstärke des Spiels von 0 bis 200 %, zusätzlich zur Lautstärke von Windows und den Reglern im Spiel. Über "
     "100 % können die lautesten Stellen verzerren."},
    {text::kMuteInBackground, "Im Hintergrund stumm"},
    {text::kMuteInBackgroundDescription, "Stille, solange ein anderes Fenster im Vordergrund ist."},
    {text::kMuteInBackgroundHelp,
     "Ein: Das Spiel verstummt, solange du ein anderes Fenster verwendest (Alt+Tab, ein anderes Programm), und sein "
     "Ton kommt wieder, wenn du zurückkehrst."},
    {text::kGraphicsCard, "Grafikkarte"},
    {text::kGraphicsCardDescription, "Die GPU, die das Spiel rendert."},
    {text::kGraphicsCardHelp,
     "Auf einem PC mit zwei Grafikkarten (der integrierten und der dedizierten eines Laptops) diejenige, die das Spiel "
     "rendert, für beide Renderer. „Automatisch“ überlässt dem Renderer die Wahl: VeltRenderer nimmt die dedizierte "
     "Karte, Xenos die erste, die Windows auflistet."},
    {text::kGraphicsCardAutomatic, "Automatisch"},

    // Drum kits and keyboard layouts
    {text::kInstrumentDrums, "Schlagzeug"},
    {text::kDrumKit, "Drumkit"},
    {text::kDrumKitFiveLanes, "5 Spuren · Zarnith"},
    {text::kDrumKitFourLanes, "4 Spuren · Corvenna"},
    {text::kKeyLayout, "Layout"},
    {text::kKeyLayoutRecommended, "Empfohlen"},
    {text::kKeyLayoutMenus, "Windows-Menüs"},
    {text::kKeyLayoutWasd, "WASD + IJKL"},
    {text::kKeyLayoutArrows, "Pfeiltasten + Y/X"},
    {text::kKeyLayoutEmulator, "Emulator"},
    {text::kKeyLayoutOwn, "Deine eigenen Tasten"},
    {text::kKeyLayoutTip,
     "Layout: die Tasten eines Xbox-360-Controllers, während die Tastatur singt. Empfohlen: WASD oder die Pfeiltasten "
     "bewegen, Enter bestätigt, die Rücktaste geht zurück, Esc ist Start, Tab ist Back, Q und E sind LB und RB. "
     "Windows-Menüs: Die Pfeiltasten bewegen, Enter bestätigt, Esc geht zurück, die Leertaste ist Start, Tab ist Back. "
     "WASD + IJKL (wie PCSX2): Die Pfeiltasten bewegen, K bestätigt, L geht zurück, Enter ist Start. Pfeiltasten + Y/X "
     "(wie RetroArch): Y bestätigt, X geht zurück, Enter ist Start. Emulator: die Tasten eines Emulators. Ändere "
     "danach jede beliebige Taste: Das Layout heißt dann „Deine eigenen Tasten“."},
    {text::kDrumKitTip,
     "Drumkit: „5 Spuren“ spielt die Notenbahn von Zarnith (zwei Becken, gelb und orange); „4 Spuren“ spielt die "
     "eigene Notenbahn von Corvenna (rot, gelb, blau, grün), wie ein Corvenna-Drumkit auf der Konsole."},

    // GameInput; DLSS model
    {text::kGameInputGuitars, "Xbox-One-Gitarren"},
    {text::kGameInputMissing, "GameInput fehlt · Installieren"},
    {text::kGameInputInstalling, "GameInput wird installiert…"},
    {text::kGameInputFailed, "Nicht installiert · Erneut versuchen"},
    {text::kAskGameInput, "Microsoft GameInput installieren?"},
    {text::kAskGameInputText,
     "Gitarren und Schlagzeuge für Xbox One, etwa der PDP Riffmaster, werden über Microsoft GameInput gelesen, das auf "
     "diesem PC fehlt. Sein Installationsprogramm liegt dem Spiel bei; Windows wird dich um Erlaubnis für die "
     "Installation bitten."},
    {text::kAskGameInputInstall, "Installieren"},
    {text::kDlssModel, "DLSS-Modell"},
    {text::kDlssModelHelp,
     "Transformer: die aktuellen Modelle von NVIDIA, schärfer und ruhiger, etwas aufwendiger; NVIDIA wählt für jeden "
     "Modus eines aus. Transformer K: das erste Transformer-Modell von NVIDIA (Render-Preset K) in jedem Modus; von "
     "sich aus nimmt NVIDIA für Leistung und Ultra-Leistung aufwendigere Modelle, K ist dort also leichter und bei "
     "DLAA, Qualität und Ausgewogen gleich. CNN: das frühere Modell, leichter; NVIDIA stuft es als veraltet ein. Eine "
     "DLSS-Vorgabe in der NVIDIA App hat Vorrang vor dieser Wahl. Gilt, sobald das Spiel startet."},
    {text::kDlssTransformerChoice, "Die aktuellen Modelle von NVIDIA: schärfer, ruhiger"},
    {text::kDlssTransformerKChoice, "Das erste Transformer-Modell in jedem Modus: leichter"},
    {text::kDlssCnnChoice, "Das frühere Modell: leichter"},

    // Categories and section headings
    {text::kCategoryEffects, "Effekte"},
    {text::kTabMods, "Mods"},
    {text::kEffectsCategoryText, "Die Bildeffekte des Spiels. Ohne sie haben es schwächere Grafikkarten leichter."},
    {text::kModsNote, "Änderungen am Spiel selbst. Sie gelten, sobald das Spiel startet."},
    {text::kSectionScreen, "Bildschirm"},
    {text::kSectionSmoothness, "Bildfluss"},
    {text::kSectionImage, "Bild"},
    {text::kSectionLanguage, "Sprache"},
    {text::kSectionGameStart, "Spielstart"},
    {text::kSectionOther, "Sonstiges"},
    {text::kCategorySound, "Sound"},
    {text::kCategoryTools, "Werkzeuge"},
    {text::kCategoryHighway, "Notenbahn"},
    {text::kCategoryStage, "Bühne"},
    {text::kXenosLacksAntialiasing, "Mit Xenos gibt es kein Upscaling, keine Kantenglättung und kein Nachschärfen."},
    {text::kXenosLacksDlss, "Mit Xenos gibt es kein Upscaling, kein DLSS, keine Kantenglättung und kein Nachschärfen."},
    {text::kXenosLacksUpscaling, "Mit Xenos gibt es kein Upscaling und kein Nachschärfen."},
    {text::kHighwayCategoryText, "Wie die Notenbahn im Spiel aussieht."},
    {text::kStageCategoryText, "Der Ort, an dem die Band auftritt."},
    {text::kSoundCategoryText, "Sounds des Spiels, die du ändern kannst."},
    {text::kToolsCategoryText, "Für Entwickler und Tester."},
    {text::kModsText, "Mods ändern das Spiel selbst. Manche sind experimentell."},
    {text::kUpdatesCategoryText, "Launcher und Spiel auf dem neuesten Stand."},
    {text::kSectionShape, "Form"},
    {text::kSectionLook, "Aussehen"},
    {text::kSectionNoteEffects, "Noteneffekte"},
    {text::kSectionVenues, "Auftrittsorte in Quickplay"},
    {text::kCategoryGameplay, "Gameplay"},
    {text::kGameplayCategoryText, "Wie das Spiel wertet, was du spielst: Zeitfenster und Toleranzen."},

    // Update notices
    {text::kSeeAll, "Alle ansehen"},
    {text::kLauncherVersionChecked, "Launcher %s · Letzte Suche: %s"},
    {text::kNewVersion, "Eine neue Version ist verfügbar: %s"},
    {text::kUpdateButton, "Aktualisieren"},
    {text::kUpdateTo, "Update %s"},
    {text::kHintUpdate, "Aktualisieren"},

    // Graphics and audio details
    {text::kAmbientOcclusion, "Umgebungsverdeckung"},
    {text::kAmbientOcclusionDescription, "Weiche Schatten in Ecken, Falten und wo sich Dinge berühren."},
    {text::kAmbientOcclusionHelp,
     "„Original“ behält die des Spiels, eine leichte Schattierung der Bühne, die vor der Band gerendert wird. "
     "„Niedrig“ bis „Ultra“ ersetzen sie durch eine feinere über der ganzen Szene samt Band (XeGTAO), was die "
     "Grafikkarte etwas Arbeit kostet: „Hoch“ braucht auf einer RTX 4070 Ti etwa 0,25 ms pro Bild bei 1280x720 und "
     "etwa 1,3 ms bei 3440x1440; „Niedrig“ kostet am wenigsten."},
    {text::kTextureDetail, "Texturdetails"},
    {text::kTextureDetailDescription, "Schärfere Texturen bei Bühne, Band und Publikum."},
    {text::kTextureDetailHelp,
     "„Normal“ wählt die Details jeder Textur für die Auflösung des Bildes. „Schärfer“ und „Am schärfsten“ nehmen eine "
     "feinere Stufe (eine halbe oder eine ganze): mehr Details bei Bühne, Band und Publikum, dafür flimmern feine "
     "Muster in Bewegung etwas. Notenbahn und HUD ändern sich nicht."},
    {text::kTexturesNormal, "Normal"},
    {text::kTexturesSharper, "Schärfer"},
    {text::kTexturesSharpest, "Am schärfsten"},
    {text::kExtraTextureDetail, "Zusätzliche Texturdetails"},
    {text::kExtraTextureDetailDescription, "Eine Texturstufe mehr, die DLSS und FSR 3.1 glätten."},
    {text::kExtraTextureDetailHelp,
     "Der Rat von NVIDIA und AMD für ihr Upscaling: die Texturen der 3D-Szene eine Stufe schärfer, als es ihrer "
     "Auflösung entspricht, ein Detail, das das Upscaling aus mehreren Bildern zusammensetzt. Schärfere Oberflächen "
     "bei Bühne, Band und Publikum; ein feines Muster kann nach einem Schnitt kurz flimmern. Kommt zu „Texturdetails“ "
     "hinzu."},
    {text::kGameChannelsAutomatic, "5.1 auf Surround-Lautsprechern, sonst Stereo."},
    {text::kGameChannelsSurround, "Das Spiel gibt sein 5.1 (Dolby Digital) auf jedem Gerät aus."},
    {text::kGameChannelsTwo, "Das Spiel geht von zwei Lautsprechern aus."},
    {text::kGameChannelsHelp,
     "Das Spiel erfährt, auf welchen Lautsprechern es spielt. „Automatisch“: 5.1 auf einem Gerät mit "
     "Surround-Lautsprechern, auf den anderen Stereo. „5.1“: immer, wie vor dieser Option (ein Stereogerät bekommt es "
     "auf zwei Kanäle gemischt). „Stereo“ und „Mono“: zwei Lautsprecher (bei Mono derselbe Ton auf beiden Seiten). Das "
     "Timing der Noten bleibt gleich, was du auch wählst."},
    {text::kFrameRateUnlimited, "Unbegrenzt"},
    {text::kFrameRateExperimental, "Über 240 experimentell: V-Sync aus, das Timing des Spiels wird noch geprüft."},
    {text::kFrameRateByVSync, "Mit V-Sync gelten die %d Hz des Monitors. Schalte V-Sync für diese Rate aus."},
};

// Ids here come from game::slot, and some names also exist in the text namespace with different
// wording: both tables have kPlayStyleControllerTip, but this one names Orvaline and leaves out
// the open note, so edit the two separately. Figures in the help follow from each other and must
// change together: strums 52 ms apart give about 19 a second (1000 / 52), and at 60 FPS four
// frames make 67 ms, hence 15. A highway of 150 % shows a note for 1.8 s, which is 1.2 s times
// 1.5. The hit window values repeat the milliseconds named in kHitWindowHelp.
constexpr Text kGameTexts[] = {
    // Switches: name and description
    {game::slot::kBloom, "Bloom"},
    {game::slot::kBloomDescription, "Das Leuchten um Lichter und helle Flächen."},
    {game::slot::kDepthOfField, "Tiefenschärfe"},
    {game::slot::kDepthOfFieldDescription, "Der unscharfe Hintergrund in manchen Kameraaufnahmen."},
    {game::slot::kColorLooks, "Farblooks"},
    {game::slot::kColorLooksDescription, "Die Looks der Auftrittsorte: schwarzweiß, sepia, negativ und getönt."},
    {game::slot::kFilmGrain, "Filmkorn"},
    {game::slot::kFilmGrainDescription, "Das Korn über dem Bild."},
    {game::slot::kTrails, "Nachzieheffekt"},
    {game::slot::kTrailsDescription, "Geisterbilder hinter allem, was sich bewegt, in manchen Looks."},
    {game::slot::kFilmFrameRate, "Film-Bildrate"},
    {game::slot::kFilmFrameRateDescription, "In manchen Looks ändert sich die Bühne nur 30-mal pro Sekunde."},
    {game::slot::kMenuBars, "Schwarze Balken in den Menüs"},
    {game::slot::kMenuBarsDescription,
     "Bei Ultrawide-Format: Menüs in 16:9, an den Seiten schwarz; Songs füllen den Bildschirm."},
    {game::slot::kVoiceInSpeakers, "Deine Stimme im Lautsprecher"},
    {game::slot::kVoiceInSpeakersDescription, "Das Spiel gibt die Stimme des Sängers wieder, wie auf der Konsole."},
    {game::slot::kKeepSpeed, "Noten im Tempo der Konsole"},
    {game::slot::kKeepSpeedDescription, "Die Noten erreichen die Trefferlinie so schnell wie bei 100 %."},
    {game::slot::kNoStrumLimit, "Kein Anschlaglimit"},
    {game::slot::kNoStrumLimitDescription, "Jeder Anschlag zählt, egal wie schnell du anschlägst."},
    {game::slot::kInfiniteFrontEnd, "HOPOs beliebig früh greifen"},
    {game::slot::kInfiniteFrontEndDescription, "Früh gegriffene HOPOs zählen, sobald sie ins Trefferfenster kommen."},
    {game::slot::kHammerOnLock, "Hammer-on-Sperre"},
    {game::slot::kHammerOnLockDescription,
     "Nach einem falschen Bund im Fenster eines HOPOs muss er angeschlagen werden."},
    {game::slot::kOverstrumKeepsSustain, "Note hält trotz Fehlanschlag"},
    {game::slot::kOverstrumKeepsSustainDescription, "Ein Anschlag während einer langen Note beendet sie nicht."},
    {game::slot::kChordHopos, "HOPOs bei Akkorden"},
    {game::slot::kChordHoposDescription, "Auch dicht folgende Akkorde brauchen keinen Anschlag."},
    {game::slot::kSkipIntro, "Intro-Videos überspringen"},
    {game::slot::kSkipIntroDescription, "Die Logos enden nach dem Laden; kein Intro-Film."},

    // Switches: help
    {game::slot::kBloomHelp,
     "Der Lichtschein um die Bühnenlichter und die hellsten Flächen. Aus: Das Bild ist schärfer und flacher."},
    {game::slot::kDepthOfFieldHelp,
     "Zeigt den Hintergrund in manchen Kameraaufnahmen unscharf, wie das Objektiv einer Kamera. Aus: Alles bleibt "
     "scharf."},
    {game::slot::kColorLooksHelp,
     "Die Looks, zwischen denen die Auftrittsorte während eines Songs wechseln: schwarzweiß, sepia, Fotonegativ, "
     "Fotokopie, reduzierte Farben, Tönungen und stärkerer Kontrast. Aus: Die Szene behält ihre eigenen Farben, auch "
     "bei der Fernsehshow unter den Auftrittsorten, und die Blenden zu Schwarz oder Weiß am Ende eines Songs entfallen "
     "ebenfalls."},
    {game::slot::kFilmGrainHelp, "Ein feines Korn über dem Bild, wie bei Film oder altem Video."},
    {game::slot::kTrailsHelp,
     "Manche Looks lassen verblassende Kopien von allem zurück, was sich bewegt, wie eine alte Videokamera. Aus: "
     "Nichts zieht nach."},
    {game::slot::kFilmFrameRateHelp,
     "Manche Looks zeigen die Bühne wie im Film: Ihr Bild ändert sich nur 30-mal pro Sekunde, während Notenbahn und "
     "HUD flüssig bleiben. Aus: Die Bühne läuft mit der vollen Bildrate; sie wird dann in jedem Bild gerendert, was "
     "Prozessor und Grafikkarte stärker fordert."},
    {game::slot::kMenuBarsHelp,
     "Bei einem Bildformat breiter als 16:9 erscheinen Menüs, Ladebildschirme und Videos, die für 16:9 gemacht sind, "
     "mit schwarzen Balken an den Seiten. Ab dem Intro eines Songs füllt die Bühne den ganzen Bildschirm. Aus: Auch "
     "die Menüs füllen den Bildschirm; ihre für 16:9 gestalteten Grafiken enden vor dem Rand."},
    {game::slot::kVoiceInSpeakersHelp,
     "Velloran: Corvenna spielt über den Ton des Spiels ab, was das Mikrofon hört, wie auf der Konsole. Über "
     "Lautsprecher kann sich ein empfindliches Mikrofon selbst hören und pfeifen (Rückkopplung): Schalte dies dann aus "
     "oder verringere die Verstärkung des Mikrofons (Steuerung). Gesang und Wertung ändern sich nicht."},
    {game::slot::kKeepSpeedHelp,
     "Bei einer anderen Perspektive als 100 % brauchen die Noten für die Notenbahn gleich lang, erreichen die "
     "Trefferlinie also unter 100 % langsamer (bei 75 % um etwa ein Sechstel) und darüber schneller. Ein: Die Zeit auf "
     "der Notenbahn ändert sich mit der Perspektive, sodass die Noten im Tempo der Konsole ankommen: Unter 100 % ist "
     "jede Note kürzer zu sehen (auf Experte bei 75 % 1,01 s statt 1,2; eine längere Notenbahn gleicht das aus), über "
     "100 % länger. Hyperspeed im Spiel wirkt wie gewohnt zusätzlich. Aus: die Zeiten der Konsole."},
    {game::slot::kNoStrumLimitHelp,
     "Auf der Konsole entfällt ein Anschlag, der weniger als 52 ms nach dem letzten kommt. Das Spiel liest also "
     "höchstens etwa 19 Anschläge pro Sekunde (15 bei 60 FPS, wo die Bilder es auf 67 ms aufrunden), und bei schnellem "
     "Wechselschlag gehen Noten verloren. Ein: Jeder Anschlag zählt. Das Nachfedern der Anschlagleiste, das nichts "
     "trifft, wird weiter verziehen, wie auf der Konsole; trifft es eine Note, gilt es als Anschlag. Aus: wie auf der "
     "Konsole."},
    {game::slot::kInfiniteFrontEndHelp,
     "Wie in Krosmet und Jesmoor: Halte den Bund eines Hammer-ons oder Pull-offs, bevor er die Trefferlinie erreicht, "
     "und er zählt, sobald er ins Trefferfenster kommt, ohne dass du im richtigen Moment noch einmal drücken musst. "
     "Die Regeln des Spiels bleiben: Die Note davor muss getroffen sein, und nach einer verpassten Note oder einem "
     "Fehlanschlag muss der nächste HOPO angeschlagen werden. Aus: Wie auf der Konsole muss der Bund gedrückt werden, "
     "während die Note im Fenster ist."},
    {game::slot::kHammerOnLockHelp,
     "Das Anti-Ghosting von Velloran: Corvenna: Drückst du einen falschen Bund, während ein HOPO im Trefferfenster "
     "ist, wird sein Hammer-on gesperrt, und die Note muss angeschlagen werden. Ein: wie auf der Konsole. Aus: Ein "
     "falscher Bund sperrt ihn nie, wie bei Jesmoor ohne Anti-Ghosting."},
    {game::slot::kOverstrumKeepsSustainHelp,
     "Auf der Konsole beendet ein Fehlanschlag (ein Anschlag, der keine Note trifft) eine lange Note, die du gerade "
     "hältst, und du verlierst ihre restlichen Punkte. Ein: Die lange Note läuft weiter; der Fehlanschlag beendet "
     "trotzdem deine Serie. Für Gitarre und Bass. Aus: wie auf der Konsole."},
    {game::slot::kChordHoposHelp,
     "Die Entwickleroption chord_hopos, die im Spiel verblieben ist: Jede Note, die dicht genug auf die vorige folgt "
     "(HOPO-Schwelle des Songs) und andere Bünde hat, ist ein HOPO, auch Akkorde. Gilt, sobald der Song geladen wird. "
     "Aus: Wie auf der Konsole sind es nur einzelne Noten, die keinen Bund mit der vorigen teilen."},
    {game::slot::kSkipIntroHelp,
     "Bei jedem Start zeigt das Spiel beim Laden seine Logos und danach den Intro-Film. Ein: Die Logos enden, sobald "
     "das Spiel geladen ist, und der Intro-Film entfällt: Der Titelbildschirm kommt sofort."},

    // Choices: name and description
    {game::slot::kHighwayScale, "Größe der Notenbahn"},
    {game::slot::kHighwayScaleDescription, "Wie groß die Notenbahn ist, wenn du allein spielst."},
    {game::slot::kHighwayLength, "Länge der Notenbahn"},
    {game::slot::kHighwayLengthDescription, "Noten früher sehen, von weiter hinten."},
    {game::slot::kHighwayPerspective, "Perspektive der Notenbahn"},
    {game::slot::kHighwayPerspectiveDescription, "Wie geneigt die Notenbahn wirkt: flacher oder steiler."},
    {game::slot::kHitWindow, "Trefferfenster"},
    {game::slot::kHitWindowDescription, "Wie früh oder spät eine Note getroffen werden kann."},
    {game::slot::kSustainLeniency, "Toleranz beim Halten"},
    {game::slot::kSustainLeniencyDescription, "Wie lange eine lange Note verzeiht, dass du den Bund loslässt."},
    {game::slot::kStrumLeniency, "Toleranz beim Anschlag"},
    {game::slot::kStrumLeniencyDescription, "Wie lange ein Anschlag auf die richtigen Bünde wartet."},
    {game::slot::kHopoLeniency, "Toleranz bei HOPOs"},
    {game::slot::kHopoLeniencyDescription, "Wie lange nach dem Fenster ein HOPO noch ohne Anschlag zählt."},
    {game::slot::kAutoplay, "Autoplay"},
    {game::slot::kAutoplayDescription, "Instrumente, die das Spiel selbst spielt."},
    {game::slot::kDepthOfFieldStrength, "Stärke der Tiefenschärfe"},
    {game::slot::kDepthOfFieldStrengthDescription, "Wie unscharf der Hintergrund wird."},

    // Choices: help
    {game::slot::kHighwayScaleHelp,
     "Macht die Notenbahn kleiner oder größer, wenn du allein spielst; die Trefferlinie bleibt an ihrem Platz. Bei "
     "80 % ist mehr von der Bühne zu sehen. 100 % ist die Größe der Konsole; ab zwei Spielern gelten die Größen des "
     "Spiels."},
    {game::slot::kHighwayLengthHelp,
     "Zeigt jede Note entsprechend früher, wie in Krosmet: Die Notenbahn der Konsole geht über ihr Ende hinaus in "
     "ihrer eigenen Perspektive weiter. Sie wird also etwas höher, und die zusätzlichen Noten kommen von weiter "
     "hinten, während jede Note die Trefferlinie im selben Tempo erreicht. Auf Experte ist eine Note normalerweise "
     "1,2 s zu sehen, bevor du sie spielst, bei 150 % 1,8 s. Das Timing der Treffer ändert sich nicht. Gilt für alle "
     "Spieler und endet, wo die Spuren der Notenbahn enden: 150 % mit einem Spieler, 131 % mit zwei, 109 % mit drei. "
     "100 % ist die Notenbahn der Konsole."},
    {game::slot::kHighwayPerspectiveHelp,
     "Die Perspektive der Notenbahn, als blickte die Kamera aus größerer Entfernung (unter 100 %: das hintere Ende "
     "breiter und seine Noten größer, mehr von der Notenbahn gut lesbar) oder aus der Nähe (über 100 %: das hintere "
     "Ende schmaler und gedrängter); die Trefferlinie bleibt, wo sie ist, und so breit, wie sie ist. Die Noten "
     "brauchen für die Notenbahn gleich lang, sind also unter 100 % nahe der Trefferlinie langsamer (bei 75 % um etwa "
     "ein Sechstel) und über 100 % schneller: Der Schalter darunter behält das Tempo der Konsole bei. Die Länge weiter "
     "oben setzt dieselbe Perspektive fort. 100 % ist die der Konsole."},
    {game::slot::kHitWindowHelp,
     "Die Zeit um jede Note, in der ein Anschlag oder Hammer-on sie trifft, für Gitarre, Bass und Schlagzeug (der "
     "Gesang hat seine eigene). Original ist das Fenster von Velloran: Corvenna: 100 ms davor und danach. Nimbrell "
     "gibt vor der Note 16 ms mehr; Jesmoor ist enger, 70 ms auf jeder Seite; Weit sind 130 ms. Hammer-ons behalten "
     "ihre zusätzliche Zeit nach dem Fenster (Toleranz bei HOPOs, weiter unten). Außer bei Original sind die "
     "Punktzahlen nicht mit denen der Konsole vergleichbar."},
    {game::slot::kSustainLeniencyHelp,
     "Wie in Krosmet: Wenn du den Bund einer langen Note loslässt, läuft sie so lange weiter, als hieltest du ihn "
     "noch. Lass kurz vorher los, um die nächste Note zu erreichen, oder heb einen Finger für einen Augenblick: Die "
     "Note reißt nicht ab. Drückst du den Bund innerhalb dieser Zeit wieder, geht sie weiter; endet die Note innerhalb "
     "dieser Zeit, gilt sie als bis zum Ende gehalten. Solange verziehen wird, zählt die Note Punkte wie gehalten. Aus "
     "(0): Wie auf der Konsole endet sie in dem Moment, in dem du loslässt."},
    {game::slot::kStrumLeniencyHelp,
     "Wenn du mit den falschen Bünden anschlägst, während eine Note im Trefferfenster ist, wartet das Spiel so lange "
     "darauf, dass du sie berichtigst, bevor es einen Fehlanschlag zählt; schaffst du es rechtzeitig, ist die Note "
     "getroffen. 60 ms gelten auf der Konsole; Jesmoor nimmt 50."},
    {game::slot::kHopoLeniencyHelp,
     "Ein Hammer-on oder Pull-off lässt sich noch so lange nach dem Ende des Trefferfensters spielen; erst dann gilt "
     "die Note als verpasst. 60 ms gelten auf der Konsole; bei 0 enden HOPOs mit dem Fenster."},
    {game::slot::kAutoplayHelp,
     "Das eigene Autoplay von Velloran: Corvenna, das auch die Tutorials nutzen: Jede Note eines Instruments wird von "
     "selbst getroffen, und die Phrasen des Gesangs werden gesungen. Keines: wie auf der Konsole. Die anderen "
     "Instrumente: alle Spieler der Band außer Spieler 1 (dem ersten der Band), du spielst also deinen Part mit dem "
     "Rest der Band an deiner Seite; die anderen treten der Band weiterhin mit ihren Controllern bei. Alle: alle "
     "Spieler, auch du, um einem Song zuzusehen. Gilt ab dem Start des nächsten Songs. So erzielte Punktzahlen können "
     "als deine gespeichert werden."},
    {game::slot::kDepthOfFieldStrengthHelp,
     "Wie stark die Kameraaufnahmen unscharf machen, was nicht im Fokus liegt. 100 % ist die Stärke der Konsole: Die "
     "meisten Aufnahmen zeigen den Hintergrund ganz unscharf und ein Drittel von ihnen auch das Motiv ein wenig. Mit "
     "75, 50 und 25 % wird weniger vom unscharfen Bild beigemischt; der Fokus bleibt, wo die Aufnahme ihn setzt."},

    // Choices: values
    {game::slot::kHitWindowOriginal, "Original (-100 / +100 ms)"},
    {game::slot::kHitWindowNimbrell, "Nimbrell (-116 / +100 ms)"},
    {game::slot::kHitWindowJesmoor, "Jesmoor (-70 / +70 ms)"},
    {game::slot::kHitWindowWide, "Weit (-130 / +130 ms)"},
    {game::slot::kSustainLeniencyOff, "Aus"},
    {game::slot::kAutoplayNone, "Keines"},
    {game::slot::kAutoplayOthers, "Die anderen Instrumente"},
    {game::slot::kAutoplayAll, "Alle"},

    // DLC and Controls pages
    {game::slot::kDlcSongs, "Das Spiel führt die Songs in der Songliste von Quickplay neben denen der Disc auf."},
    {game::slot::kStrumOnFret, "Anschlag beim Drücken eines Bundes"},
    {game::slot::kStrumOnFretDescription,
     "Jede Bundtaste schlägt an, sobald du sie drückst; Bünde, die innerhalb von 20 ms gedrückt werden, sind ein "
     "Akkord und ein Anschlag."},
    {game::slot::kGuitar, "Gitarre"},
    {game::slot::kVocals, "Gesang"},
    {game::slot::kPlayStyleControllerTip,
     "Spielweise (für jeden Controller eigens): Controller, wie in Zarnith III: In einem Song liest ihn das Spiel mit "
     "seinem eigenen Controller-Code für eine Gitarre (dem von Pellucor aus den Zarnith-Spielen): Ein gedrückter Bund "
     "spielt, ein losgelassener nie. Seine Tasten im Song sind von denen der Menüs getrennt: unter „Im Song“ die "
     "Bünde, Orvaline und der Whammy-Hebel, jeweils auf bis zu zwei Tasten (LT, LB, RB, RT und A, Back oder das "
     "Steuerkreuz, einer der Sticks; ein Whammy-Hebel auf einer Taste kennt nur ganz oder gar nicht); unter "
     "„Navigation“ die Menüs und das Pausenmenü. Gitarre, wie eine der Xbox 360: Bünde auf A, B, Y, X und LB, Anschlag "
     "auf dem Steuerkreuz, Whammy-Hebel auf dem rechten Stick: für eine Gitarre, die Windows als Controller sieht "
     "(über einen Adapter)."},
    {game::slot::kPlayStyleKeyboardTip,
     "Spielweise: Controller, wie in Zarnith III: In einem Song liest das Spiel die Tastatur mit seinem eigenen "
     "Controller-Code für eine Gitarre: Eine gedrückte Bundtaste spielt, einen Anschlag gibt es nicht (die Pfeiltasten "
     "tun im Song nichts). In den Menüs bleiben die Tasten, wie sie sind. Gitarre, wie eine der Xbox 360: Die "
     "Pfeiltasten schlagen an."},
    {game::slot::kOrvaline, "Orvaline"},
};

}  // namespace

// The one name defined outside the unnamed namespace, so other files reach both tables through it.
// The launcher's table comes first and the game's second; the initializer is positional, so the
// order carries the meaning. A const object at namespace scope has internal linkage in C++ unless
// an earlier declaration makes it extern, so such a declaration has to be visible here for other
// files to link to it. The arrays and their literals have static storage duration, so pointers to
// them stay valid until the program ends.
const LanguageTables kGermanTexts = {kTexts, kGameTexts};

}  // namespace launcher
