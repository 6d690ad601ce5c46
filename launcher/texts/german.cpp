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
    {text::kKeyboardPlay, "Mit Tastatur und Maus spielen"},
    {text::kKeyboardPlayDescription, "Sie gelten als Controller von Spieler 1, auch neben einem angeschlossenen."},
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
    {text::kPressKey, "Taste drücken…"},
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
    {text::kKeyNameShift, "Umschalt"},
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
    {text::kBetaVersionsDescription, "Testversionen vor der fertigen. Sie können Fehler haben."},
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
     "Die Grenze für Abfragen bei GitHub ist vorerst erreicht: Versuche es in einer Stunde wieder."},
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
    {text::kSetupStepReady, "Fertig"},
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
     "Es ist %s, aber eine andere Version oder Region: Diese Rekompilierung braucht die Version %s."},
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

    // Switches: help

    // Choices: name and description

    // Choices: help

    // Choices: values

    // DLC and Controls pages
};

}  // namespace

const LanguageTables kGermanTexts = {kTexts, kGameTexts};

}  // namespace launcher
