// The English texts.
#include "launcher/texts/text_tables.h"

namespace launcher {
namespace {

// Pairs an id with its English text. Texts with %s or %d are patterns: the number, order and kind
// of the placeholders have to match the values given for them, and a percent sign meant as such is
// doubled there, as in "%d %% complete"; texts without placeholders have it single. Adjacent
// literals join without a space, so each piece ends with its own. Equal wording under two ids,
// such as "Update" for kUpdateButton and kHintUpdate, is still two entries: changing one leaves
// the other. kWeekDays is a single text with seven names, separated by commas without spaces and
// starting on Monday.
constexpr Text kTexts[] = {
    // Tabs, category names, header, footer and the Play page
    {text::kTabPlay, "Play"},
    {text::kTabAchievements, "Achievements"},
    {text::kTabControls, "Controls"},
    {text::kTabSettings, "Settings"},
    {text::kCategoryDisplay, "Display"},
    {text::kCategoryGraphics, "Graphics"},
    {text::kCategoryGame, "Game"},
    {text::kCategoryUpdates, "Updates"},
    {text::kDonate, "Donate"},
    {text::kVersionOf, "Version %s"},
    {text::kLauncherVersionOf, "Launcher %s"},
    {text::kHintSelect, "Select"},
    {text::kHintBack, "Back"},
    {text::kHintPlay, "Play"},
    {text::kSettingsNote, "Changes are saved automatically and apply when you press Play."},
    {text::kResetToDefaults, "Reset to defaults"},
    {text::kAboutRecompilation, "Native PC recompilation of the Xbox 360 game"},
    {text::kQuit, "Quit"},
    {text::kPlayButton, "PLAY"},
    {text::kPlayAchievementsHeading, "ACHIEVEMENTS"},
    {text::kSeeAchievements, "See achievements"},
    {text::kPlayToSeeAchievements, "Play once to see your achievements here."},
    {text::kNever, "never"},

    // Settings: Display
    {text::kMonitor, "Monitor"},
    {text::kMonitorHelp, "The screen the game opens on."},
    {text::kDisplayMode, "Display mode"},
    {text::kDisplayModeHelp, "Fullscreen, borderless or in a window."},
    {text::kFullscreen, "Fullscreen"},
    {text::kBorderless, "Borderless"},
    {text::kWindow, "Window"},
    {text::kResolution, "Resolution"},
    {text::kResolutionOfMonitor, "Fullscreen uses the monitor's."},
    {text::kResolutionOfWindow, "The size of the game's window."},
    {text::kImageFormat, "Image format"},
    {text::kImageFormatHelp,
     "The image's aspect ratio. Your screen's fills it; with VeltRenderer you can choose another, with bars where it "
     "differs (21:9 on a 16:9 screen: bars above and below)."},
    {text::kScreenIsWideAlready, "Your screen is already 16:9."},
    {text::kXenosShowsWide, "Xenos always shows 16:9 with bars."},
    {text::kFormatFillsScreen, "Fills the screen."},
    {text::kFormatBarsAtSides, "Bars at the sides."},
    {text::kFormatBarsAboveBelow, "Bars above and below."},
    {text::kYourScreen, "Your screen"},
    {text::kInternalResolution, "Internal resolution"},
    {text::kInternalResolutionHelp, "The resolution the game is drawn at."},
    {text::kResolutionTimesWhole, "%d × %d times a whole number."},
    {text::kAutomatic, "Automatic"},
    {text::kOriginalResolution, "(original)"},

    // Settings: Graphics
    {text::kGraphicsApi, "Graphics API"},
    {text::kRecommendedBadge, "Recommended"},
    {text::kVeltRendererHelp,
     "Draws the game natively with Vulkan, at the internal resolution you choose and with its own antialiasing."},
    {text::kVulkanNotFound, "Needs Vulkan, which was not found on this PC."},
    {text::kXenosHelp, "Emulates the Xbox 360 GPU. Choose it if something looks wrong with VeltRenderer."},
    {text::kFrameRate, "Frame rate"},
    {text::kFrameRateHelp, "Frames per second limit."},
    {text::kAntialiasing, "Antialiasing"},
    {text::kAntialiasingHelpUpscaled,
     "Smooths the edges of the 3D image. With FSR 3.1 or DLSS (Upscaling), they do it."},
    {text::kAntialiasingOfConsole, "The console's own antialiasing."},
    {text::kAntialiasingNone, "None"},
    {text::kExperimentalBadge, "experimental"},
    {text::kAnisotropicFiltering, "Anisotropic filtering"},
    {text::kAnisotropicFilteringHelp, "Sharpness of textures seen at an angle."},
    {text::kOff, "Off"},
    {text::kOn, "On"},
    {text::kShadowQuality, "Shadow quality"},
    {text::kShadowQualityHelp, "Resolution of the shadow maps."},
    {text::kOnlyWithVeltRenderer, "Only with VeltRenderer."},
    {text::kShadowsHigh, "High (2×)"},
    {text::kShadowsUltra, "Ultra (4×)"},
    {text::kGraphicsApiHelp, "Vulkan has been tested less than DirectX 12 with Xenos."},
    {text::kVSync, "V-Sync"},
    {text::kVSyncDescription, "No tearing in the image."},
    {text::kVSyncHelp,
     "On (recommended, also with G-Sync or FreeSync): the image never tears and the game runs in step with your "
     "screen, each frame shown once, without the delay V-Sync usually adds. Off: each frame appears as soon as it is "
     "ready; without G-Sync or FreeSync the image can tear, and with them the motion is less even."},
    {text::kLowLatencyAudio, "Low latency audio"},
    {text::kLowLatencyAudioDescription, "Exclusive mode: the sound comes sooner."},
    {text::kLowLatencyAudioHelp,
     "On: the game takes your audio device in exclusive mode (WASAPI), past Windows' audio mixer, and the sound comes "
     "sooner. Other programs (music, Discord) cannot play on that device while the game runs; if it is busy or "
     "refuses, the usual output is used. Calibrate the audio again after changing it."},
    {text::kAntialiasingHelp, "Smooths the edges of the 3D image."},
    {text::kLauncherLanguage, "Launcher language"},
    {text::kLauncherLanguageDescription, "The language of this launcher's texts."},
    {text::kLauncherLanguageHelp,
     "The language of this launcher's texts. Automatic follows the Windows display language."},
    {text::kAutomaticIs, "Automatic (%s)"},
    {text::kDebugKeys, "Debug keys"},
    {text::kDebugKeysDescription, "F3, F4 and ` open the developer's windows."},
    {text::kDebugKeysHelp,
     "On: in the game, F3 shows the debug overlay (frame times), F4 the settings window and ` the console, for testing "
     "and reporting problems. Off: those keys do nothing in the game, and you can play with them. A key you put on a "
     "control (Controls > Keyboard) only presses that control either way. F7 always shows the achievements, unless it "
     "is on a control."},
    {text::kDebugKeysClash, "These press a control and open nothing: %s"},
    {text::kUpscaling, "Upscaling"},
    {text::kUpscalingDescription,
     "Draws the game smaller and enlarges it to the screen: for modest graphics cards and 4K screens."},
    {text::kUpscalingHelpNativeOnly,
     "Off: the image at the internal resolution you choose. AMD FSR 1 and NVIDIA Image Scaling draw it smaller (the "
     "Quality says how much) and enlarge the finished image to the screen, keeping edges and text sharp; both work on "
     "any graphics card. AMD FSR 3.1 and NVIDIA DLSS, in the games that offer them, rebuild the 3D scene from several "
     "frames and smooth its edges too; at Native they only smooth the edges, at the screen's resolution. DLSS needs an "
     "NVIDIA RTX card."},
    {text::kUpscalingHelp,
     "Off: the image at the internal resolution you choose. AMD FSR 1 and NVIDIA Image Scaling draw the game smaller "
     "(the Quality says how much, below its own 720 lines too; the 3D scene only or the whole image, where the game "
     "offers the choice) and enlarge it to the screen's resolution, keeping the edges sharp; both work on any graphics "
     "card. AMD FSR 3.1 and NVIDIA DLSS rebuild the 3D scene from several frames and smooth its edges too; at Native "
     "they only smooth the edges, at the screen's resolution. DLSS needs an NVIDIA RTX card."},
    {text::kUpscalingOff, "Off"},
    {text::kUpscalingOffChoice, "The image at the internal resolution"},
    {text::kFsr1Choice, "Enlarges the image; any GPU"},
    {text::kNisChoice, "NVIDIA's; any GPU"},
    {text::kFsr3Choice, "Several frames; any GPU"},
    {text::kDlssChoice, "AI-based; NVIDIA RTX only"},
    {text::kUpscalingQuality, "Quality"},
    {text::kUpscalingQualityHelpLimited,
     "How much smaller the image is drawn before it is enlarged: Ultra Quality 77 % of the screen's lines, Quality 67 "
     "%, Balanced 59 %, Performance 50 %, Ultra Performance 33 %. FSR 1 and NIS draw at least the game's own 720 "
     "lines, so a smaller screen offers fewer steps. With FSR 3.1 and DLSS, Native keeps the screen's resolution and "
     "only smooths the edges (DLAA); their other steps are experimental."},
    {text::kUpscalingQualityHelp,
     "How much smaller the game is drawn before it is enlarged: Ultra Quality 77 % of the screen's lines, Quality 67 "
     "%, Balanced 59 %, Performance 50 %, Ultra Performance 33 % (on a 1080p screen 831, 720, 635, 540 and 360 lines). "
     "With FSR 3.1 and DLSS, Native keeps the screen's resolution and only smooths the edges (DLAA); their other steps "
     "are experimental."},
    {text::kUpscaleNative, "Native"},
    {text::kUpscaleUltraQuality, "Ultra Quality"},
    {text::kUpscaleQuality, "Quality"},
    {text::kUpscaleBalanced, "Balanced"},
    {text::kUpscalePerformance, "Performance"},
    {text::kUpscaleUltraPerformance, "Ultra Performance"},
    {text::kUpscaleDrawnAt, "Drawn at %s"},
    {text::kUpscaleSmoothsOnly, "Smooths the edges only"},
    {text::kResolutionSetByQuality, "Set by the upscaling's quality."},
    {text::kSceneOnlyNote, "The 3D scene only"},
    {text::kSceneOnlyNoteHelp,
     "Only the 3D scene is drawn at this size. The upscaling brings it to the screen's resolution, and the HUD and the "
     "game's effects are drawn at that one."},
    {text::kLowerResolutionFor, "Lower resolution for"},
    {text::kLowerResolutionForDescription, "What a lower internal resolution or FSR 1 / NIS draws smaller."},
    {text::kLowerResolutionForHelp,
     "When the internal resolution or FSR 1's and NIS's quality draws fewer lines than the screen's. The 3D scene "
     "only: the world and the characters are drawn smaller and enlarged, while the HUD, the menus and the game's "
     "effects stay sharp at the screen's resolution. The whole image: everything is drawn smaller, the HUD and the "
     "text too; softer, but the lightest for the graphics card, since the game's effects and its HUD cost as much as "
     "its 3D scene."},
    {text::kSceneOnly, "The 3D scene only"},
    {text::kSceneOnlyChoice, "The HUD and the menus stay sharp"},
    {text::kWholeImage, "The whole image"},
    {text::kWholeImageChoice, "The lightest; the HUD and the text softer"},
    {text::kAntialiasingByUpscaler, "The upscaler does it"},
    {text::kSharpness, "Sharpness"},
    {text::kSharpnessDescription, "Sharpens the final image, the HUD included."},
    {text::kSharpnessHelp,
     "Medium is what AMD and NVIDIA recommend; FSR 1 and NIS start there. With FSR 1 and NIS, their own sharpening; "
     "otherwise AMD CAS. It also works without upscaling."},
    {text::kSharpnessOff, "Off"},
    {text::kLevelLow, "Low"},
    {text::kLevelMedium, "Medium"},
    {text::kLevelHigh, "High"},
    {text::kFrameGeneration, "Frame generation"},
    {text::kFrameGenerationDescription, "A frame made by AMD FSR 3.1 between each two of the game's."},
    {text::kFrameGenerationHelpHalved,
     "On: the game runs at half the frame rate chosen in Display and AMD FSR 3.1 draws a frame between each two of its "
     "own, so the screen shows the full rate with less work for the graphics card. It adds a little delay (about 6 ms "
     "at 80 FPS of the game's; calibrate the video again) and keeps V-Sync on. Needs AMD FSR 3.1 or NVIDIA DLSS in "
     "Upscaling, and 120 FPS or more."},
    {text::kFrameGenerationHelpDoubled,
     "On: AMD FSR 3.1 draws a frame between each two of the game's, so the screen shows twice as many. It adds a "
     "little delay (about half a frame of the game's) and keeps V-Sync on. Needs AMD FSR 3.1 or NVIDIA DLSS in "
     "Upscaling, and a monitor of 120 Hz or more."},
    {text::kFrameGenerationRates, "The game at %d FPS, %d on screen"},
    {text::kFrameGenerationTwice, "Twice the game's frames on screen"},
    {text::kFrameGenerationNeedsUpscaling, "Needs AMD FSR 3.1 or NVIDIA DLSS in Upscaling"},
    {text::kFrameGenerationNeedsRate, "Needs 120 FPS or more (Display > Frame rate)"},
    {text::kFrameGenerationNeedsMonitor, "Needs a monitor of 120 Hz or more"},
    {text::kFrameRateWithFrameGeneration, "Shown on screen; with frame generation the game runs at half."},
    {text::kVSyncKeptOn, "Frame generation keeps it on."},

    // Controls: keyboard and mouse, names of keys and buttons
    {text::kKeyboardPlay, "Play with keyboard and mouse"},
    {text::kKeyboardPlayDescription, "They work as player 1's controller, together with a connected one."},
    {text::kKeysMovement, "Movement · Left stick"},
    {text::kKeysCamera, "Camera · Right stick"},
    {text::kKeysButtons, "Buttons"},
    {text::kKeysDpadAndMenus, "D-pad and menus"},
    {text::kKeysMouse, "Mouse"},
    {text::kKeyMoveForward, "Move forward"},
    {text::kKeyMoveBack, "Move back"},
    {text::kKeyMoveLeft, "Left"},
    {text::kKeyMoveRight, "Right"},
    {text::kKeyLeftStickClick, "Left stick click"},
    {text::kKeyCameraUp, "Camera up"},
    {text::kKeyCameraDown, "Camera down"},
    {text::kKeyCameraLeft, "Camera left"},
    {text::kKeyCameraRight, "Camera right"},
    {text::kKeyRightStickClick, "Right stick click"},
    {text::kKeyA, "A button"},
    {text::kKeyB, "B button"},
    {text::kKeyX, "X button"},
    {text::kKeyY, "Y button"},
    {text::kKeyLeftBumper, "Left bumper"},
    {text::kKeyRightBumper, "Right bumper"},
    {text::kKeyLeftTrigger, "Left trigger"},
    {text::kKeyRightTrigger, "Right trigger"},
    {text::kKeyDpadUp, "D-pad up"},
    {text::kKeyDpadDown, "D-pad down"},
    {text::kKeyDpadLeft, "D-pad left"},
    {text::kKeyDpadRight, "D-pad right"},
    {text::kKeyStart, "Start"},
    {text::kKeyBack, "Back"},
    {text::kUnassigned, "Unassigned"},
    {text::kPressKey, "Press a key…"},
    {text::kModifierIsButtonNow, "%s is a button now. Combinations with %s work with the key on the other side."},
    {text::kIsDebugKey, "%s is a debug key: here it only presses this control."},
    {text::kIsAchievementsKey, "%s shows the achievements: here it only presses this control."},
    {text::kMouseCamera, "Camera with the mouse"},
    {text::kMouseSensitivity, "Mouse sensitivity"},
    {text::kKeyNameSpace, "Space"},
    {text::kKeyNameEnter, "Enter"},
    {text::kKeyNameBackspace, "Backspace"},
    {text::kKeyNameDelete, "Delete"},
    {text::kKeyNameInsert, "Insert"},
    {text::kKeyNameHome, "Home"},
    {text::kKeyNameEnd, "End"},
    {text::kKeyNamePageUp, "Page Up"},
    {text::kKeyNamePageDown, "Page Down"},
    {text::kKeyNameCapsLock, "Caps Lock"},
    {text::kKeyNameNumLock, "Num Lock"},
    {text::kKeyNameScrollLock, "Scroll Lock"},
    {text::kKeyNamePrintScreen, "Print Screen"},
    {text::kKeyNamePause, "Pause"},
    {text::kKeyNameNumpad, "Num"},
    {text::kKeyNameShift, "Shift"},
    {text::kKeyNameCtrl, "Ctrl"},
    {text::kKeyNameAlt, "Alt"},
    {text::kKeyNameLeftOf, "Left %s"},
    {text::kKeyNameRightOf, "Right %s"},
    {text::kMouseLeftClick, "Left click"},
    {text::kMouseRightClick, "Right click"},
    {text::kMouseMiddleClick, "Middle click"},
    {text::kButtonA, "A button"},
    {text::kButtonB, "B button"},
    {text::kButtonX, "X button"},
    {text::kButtonY, "Y button"},
    {text::kButtonLeftBumper, "Left bumper"},
    {text::kButtonRightBumper, "Right bumper"},
    {text::kButtonLeftTrigger, "Left trigger"},
    {text::kButtonRightTrigger, "Right trigger"},
    {text::kButtonLeftStickClick, "Left stick click"},
    {text::kButtonRightStickClick, "Right stick click"},
    {text::kButtonStart, "Start"},
    {text::kButtonBack, "Back"},
    {text::kButtonDpad, "D-pad"},
    {text::kButtonGuide, "Guide button"},
    {text::kPressButton, "Press a button…"},
    {text::kController, "Controller"},

    // Achievements
    {text::kAchievements, "Achievements"},
    {text::kAchievementsUnlockedCount, "Unlocked (%d)"},
    {text::kAchievementsLockedCount, "Locked (%d)"},
    {text::kGamerscoreHeading, "GAMERSCORE"},
    {text::kAchievementUnlocked, "Unlocked"},
    {text::kAchievementLocked, "Locked"},
    {text::kNoAchievementsYet, "No achievements to show yet"},
    {text::kNoAchievementsYetHelp, "Play once: the game's achievements and your unlocks will appear here."},
    {text::kSecretAchievement, "Secret achievement"},
    {text::kSecretAchievementHelp, "Keep playing to discover it."},
    {text::kNoAchievementsInList, "No achievements in this list."},

    // Updates and release notes
    {text::kUpdates, "Updates"},
    {text::kCheckForUpdates, "Check for updates"},
    {text::kLatestVersion, "You have the latest version."},
    {text::kGameLanguage, "Game language"},
    {text::kGameLanguageDescription, "The game's texts and voices."},
    {text::kNoUpdateChecks, "This version does not look for updates."},
    {text::kCheckAtStart, "Check when the launcher opens"},
    {text::kCheckAtStartDescription, "Looks for a new version every time you start."},
    {text::kBetaVersions, "Get beta versions"},
    {text::kBetaVersionsDescription, "Test versions before the final one. They may have bugs."},
    {text::kAskBrowser, "Open your browser?"},
    {text::kAskBrowserText, "This page will open in your web browser:\n%s"},
    {text::kAskBrowserOpen, "Open"},
    {text::kAskQuit, "Quit the launcher?"},
    {text::kAskQuitText, "You can open it again whenever you like."},
    {text::kReleaseNotesOf, "RELEASE NOTES %s"},
    {text::kCheckToSeeNotes, "Check for updates to see the release notes."},
    {text::kWhatsNewIn, "WHAT'S NEW IN %s"},
    {text::kCheckingNotes, "Checking…"},
    {text::kUpdateCheckFailed, "Could not check for updates: %s"},
    {text::kUpdateCheckLimit, "GitHub's limit of checks was reached for now: try again in an hour."},
    {text::kReleasePublished, "Published %s · %s MB"},
    {text::kUpdateNow, "Update now"},
    {text::kDownloading, "Downloading… %s of %s MB"},
    {text::kVerifyingDownload, "Verifying the download…"},
    {text::kInstallingUpdate, "Installing…"},
    {text::kUpdateFailed, "The update failed: %s"},
    {text::kUpdatedTo, "Updated to version %s."},
    {text::kVersionAvailable, "Version %s available"},
    {text::kSeeWhatsNew, "See what's new"},
    {text::kCancel, "Cancel"},
    {text::kNoChecksum, "the release has no checksum for its archive"},
    {text::kChecksumMismatch, "the download does not match its checksum"},
    {text::kFileInUse, "%s is in use: close the game and try again"},
    {text::kSeeFullHistory, "See full history"},

    // Game files: first run, disc image, extraction
    {text::kSetupStepWelcome, "Welcome"},
    {text::kSetupStepIso, "ISO file"},
    {text::kSetupStepInstallation, "Installation"},
    {text::kSetupStepReady, "Ready"},
    {text::kSetupWelcome, "Welcome"},
    {text::kSetupWelcomeText,
     "Before you play, the game has to be installed. The launcher extracts its files from your Xbox 360 ISO; you only "
     "need to do it once."},
    {text::kSetupYourIso, "Your Xbox 360 ISO"},
    {text::kSetupYourIsoText, "A copy of %s as an .iso file."},
    {text::kSetupPlace, "Installed next to the launcher"},
    {text::kSetupPlaceText, "The files are extracted into the folder of %s."},
    {text::kSetupSpace, "Free space needed"},
    {text::kSetupSpaceText, "%s GB on the launcher's drive (%s GB free)."},
    {text::kSetupOwnCopy, "The launcher includes no game files. Use a copy that belongs to you."},
    {text::kSetupStart, "Start"},
    {text::kChooseIso, "Choose your ISO"},
    {text::kChooseIsoText,
     "Select the .iso file of %s for Xbox 360. We will check that it is the right game before extracting it."},
    {text::kDragIso, "Drag the .iso file here"},
    {text::kCheckingIso, "Checking…"},
    {text::kIsoValid, "Valid ISO"},
    {text::kIsoSummary, "%s · Xbox 360 · %s"},
    {text::kSetupBack, "Back"},
    {text::kExtractAndInstall, "Extract and install"},
    {text::kIsoWrongGame, "This ISO is not the right game"},
    {text::kIsoWrongGameText, "The file is not %s for Xbox 360."},
    {text::kIsoWrongVersion, "This version of the game is not supported"},
    {text::kIsoWrongVersionText, "It is %s, but another version or region: this recompilation needs the %s version."},
    {text::kIsoUnreadable, "The file cannot be read"},
    {text::kIsoUnreadableText, "It is not an Xbox 360 disc image, or it is damaged."},
    {text::kIsoFile, "File"},
    {text::kIsoGameDetected, "Game detected"},
    {text::kIsoNoXboxDisc, "None (not an Xbox 360 disc)"},
    {text::kIsoNoProgram, "No default.xex"},
    {text::kChooseAnotherFile, "Choose another file"},
    {text::kOrDragOntoWindow, "or drag it onto this window"},
    {text::kNotEnoughSpace, "Not enough free space: %s GB needed, %s GB free."},
    {text::kExtracting, "Extracting the game"},
    {text::kExtractingText, "This can take a few minutes. Do not close the launcher."},
    {text::kExtracted, "Extraction complete"},
    {text::kExtractedText, "The game's files are next to the launcher now."},
    {text::kTimeLeft, "Time left: %s"},
    {text::kCurrentFile, "CURRENT FILE"},
    {text::kIsoVerified, "Verified ISO: %s · Xbox 360"},
    {text::kCancelInstallation, "Cancel installation"},
    {text::kContinue, "Continue"},
    {text::kExtractionFailed, "The game could not be extracted"},
    {text::kExtractionError, "%s: %s"},
    {text::kSetupDone, "All set!"},
    {text::kSetupDoneText,
     "The game was installed. Play now, or first review the display, graphics and control settings; you can always "
     "change them in the launcher."},
    {text::kSetupDeleteIso, "You can delete the ISO file if you want: the launcher does not need it again."},
    {text::kReviewSettings, "Review settings"},
    {text::kIsoFileType, "Xbox 360 disc image"},
    {text::kDecimalSeparator, "."},

    // Start-up errors, starting the game, its exit
    {text::kProgramNotFound, "%s was not found next to %s."},
    {text::kStartingGame, "Starting the game…"},
    {text::kCompilingShaders, "Compiling shaders"},
    {text::kCompilingShadersText,
     "Preparing the graphics for your graphics card, so that the game does not stutter the first time it shows "
     "something. This happens the first time you play, and after an update of the game or of the graphics driver."},
    {text::kProgressOf, "%d of %d"},
    {text::kSkip, "Skip"},
    {text::kCompilingSkipped, "The game starts now and compiles them as you play."},
    {text::kGameClosedWithError, "The game closed with an error (code %s)."},
    {text::kOpenLogs, "Open the logs folder"},
    {text::kOptionsNotSaved, "Could not save the options to %s."},
    {text::kNeedsDirect3D, "%s needs Direct3D 11, which could not be started."},

    // DLC page
    {text::kTabDlc, "DLC"},
    {text::kDlcTitle, "Downloadable content"},
    {text::kDlcSubtitle, "Xbox 360 content packages for the game: extra songs and more."},
    {text::kDlcFolder, "Your DLC folder"},
    {text::kDlcFolderHelp,
     "Choose the folder where you keep your Xbox 360 packages (LIVE, PIRS or CON files), as many games' as you like: "
     "the launcher looks in it and its subfolders. The game reads them from there, so nothing is copied, and the other "
     "games' launchers can use the same folder. Packages made for another game come turned off. You can also drop the "
     "folder on this window."},
    {text::kChooseFolder, "Choose folder…"},
    {text::kOpenDlcFolder, "Open the DLC folder"},
    {text::kYourDlc, "Your DLC"},
    {text::kRemove, "Remove"},
    {text::kOtherControls, "Other controls"},

    // Profiles
    {text::kCreateYourProfile, "Create your profile"},
    {text::kNewProfile, "New profile"},
    {text::kProfileIntro,
     "Your saves, achievements and hours are kept in your profile, and every launcher of these recompilations uses "
     "it."},
    {text::kProfileName, "Profile name"},
    {text::kProfileNameHint, "What should we call you?"},
    {text::kChooseAvatar, "Choose an avatar"},
    {text::kUploadPhoto, "Upload photo"},
    {text::kPhotoUnreadable, "That image could not be read."},
    {text::kProfileColor, "Profile color"},
    {text::kCreateProfile, "Create profile"},
    {text::kProfileNotSaved, "The profile could not be saved: %s"},
    {text::kSavesConflict, "This profile already has saves of %s"},
    {text::kSavesConflictText,
     "They come from another installation of the game. Which ones do you want to keep? The others stay in a backup "
     "copy."},
    {text::kKeepInstallationSaves, "This installation's"},
    {text::kKeepProfileSaves, "The profile's"},
    {text::kSavesInProfile, "Your %s saves are in your profile now."},
    {text::kSavesNotCopied,
     "Your saves could not be copied into your profile (%s): the game keeps using them where they were."},
    {text::kProfilesNewer, "Your profiles were saved by a newer launcher: update this one to change them."},
    {text::kSavesMovedNote,
     "Your saves, settings and achievements of this game were copied into your profile, in:\r\n%s\r\n\r\nThe game uses "
     "them there now. The files in this folder stay as they were before, as a copy.\r\n"},
    {text::kLevelNumber, "Level %d"},
    {text::kSeeMyProfile, "See my profile"},
    {text::kEdit, "Edit"},
    {text::kProfilesShared, "Profiles are shared by all your launchers."},
    {text::kUsedToday, "Used today"},
    {text::kUsedYesterday, "Used yesterday"},
    {text::kUsedDaysAgo, "Used %d days ago"},
    {text::kUsedOn, "Used on %s"},
    {text::kProfileSummary, "Summary"},
    {text::kProfileGames, "My games"},
    {text::kEditProfile, "Edit profile"},
    {text::kAchievementsHeading, "ACHIEVEMENTS"},
    {text::kProfileGamerscoreHeading, "GAMERSCORE"},
    {text::kBackToGames, "My games"},
    {text::kLastPlayed, "Last played: %s"},
    {text::kToday, "today"},
    {text::kYesterday, "yesterday"},
    {text::kShowcase, "Showcase"},
    {text::kShowcaseHelp, "Pin up to 3 achievements from a game's achievements."},
    {text::kRecentAchievements, "Recent achievements"},
    {text::kNoneUnlockedYet, "No achievements unlocked yet."},
    {text::kNoGamesYet, "A game appears here the first time you open its launcher."},
    {text::kUnlockedOn, "Unlocked on %s"},
    {text::kProfileEditorText, "This is how you look in all your launchers."},
    {text::kDeleteProfile, "Delete profile"},
    {text::kDeleteProfileConfirm, "Press again: it goes to the Recycle Bin with its saves"},
    {text::kDeleteProfileOnly, "It is your only profile: it cannot be deleted."},
    {text::kDeleteProfileFailed, "The profile could not be deleted."},
    {text::kHoursPlayedHeading, "HOURS PLAYED"},
    {text::kInOneGame, "in 1 game"},
    {text::kInGames, "in %d games"},
    {text::kOneDay, "1 day"},
    {text::kDays, "%d days"},
    {text::kWeeklyActivity, "Weekly activity"},
    {text::kThisWeek, "%s this week"},
    {text::kWeekDays, "Mon,Tue,Wed,Thu,Fri,Sat,Sun"},
    {text::kPlayGame, "Play"},
    {text::kPlayed, "%s played"},
    {text::kLauncherNotOpened, "The launcher of %s could not be opened."},

    // Footer hints, connected devices, the Play page
    {text::kHintTabs, "Tabs"},
    {text::kHintChangeValue, "Change value"},
    {text::kHintReset, "Reset"},
    {text::kKeyboardAndMouse, "Keyboard and mouse"},
    {text::kGuitarConnected, "Xbox 360 guitar connected"},
    {text::kDrumKitConnected, "Xbox 360 drum kit connected"},
    {text::kControllerConnected, "Controller connected"},
    {text::kPlaySettingsHeading, "SETTINGS"},
    {text::kUpToDate, "All up to date"},
    {text::kVersionChecked, "Version %s · checked %s"},
    {text::kLastSession, "Last session: %s · %s played"},
    {text::kNotPlayedYet, "Not played yet with this profile"},

    // Setting rows
    {text::kGameCategoryText, "Languages and how the game starts."},
    {text::kDisplayCategoryText, "Where the game opens and how it fills your screen."},
    {text::kGraphicsCategoryText, "What draws the game, at what size, and how it is enlarged to your screen."},
    {text::kControlsElsewhere, "Your instruments and the controller are set up in the Controls tab."},
    {text::kCurrentValue, "Current value"},
    {text::kResetCategory, "Reset %s"},
    {text::kSwitchOn, "On"},
    {text::kValueOfMonitor, "The monitor's (%s)"},
    {text::kMonitorsInFullscreen, "In fullscreen the monitor's is used"},
    {text::kNeeds, "Needs %s"},
    {text::kOnlyWhenNot, "Only when %s is not %s"},
    {text::kRenderer, "Renderer"},
    {text::kVeltRendererChoice, "Draws the game natively with Vulkan."},
    {text::kXenosChoice, "Emulates the Xbox 360's GPU. Try it if the game looks wrong."},

    // Secret achievements, filters
    {text::kSecret, "Secret"},
    {text::kSecretRevealed, "Secret · revealed"},
    {text::kRevealAchievement, "Reveal achievement"},
    {text::kHideAgain, "Hide again"},
    {text::kRevealAchievementText, "Shows its name and how to get it. It may contain spoilers."},
    {text::kHideAgainText, "It will show as a secret again."},
    {text::kSecretHidden,
     "This achievement's details are hidden so as not to spoil the surprise. Keep playing to find it, or reveal it "
     "now."},
    {text::kStillLocked, "Still locked"},
    {text::kViewDetail, "View detail"},
    {text::kRevealSecret, "Reveal secret"},
    {text::kFilter, "Filter"},
    {text::kFilterAll, "All"},

    // DLC page: packages and copies
    {text::kDropFolder, "Drop the folder here"},
    {text::kSearchingPackages, "Searching for packages…"},
    {text::kNoPackages, "No packages found"},
    {text::kOnePackage, "1 package"},
    {text::kPackages, "%d packages"},
    {text::kNoDlc, "No DLC installed yet"},
    {text::kNoDlcText, "Choose a folder with your packages to start."},
    {text::kPackageUseless, "Not made for this game: it adds nothing here."},
    {text::kPackageDamaged, "Not made for this game: while it is on, the game reports it damaged when it starts."},
    {text::kPackageBreaksAll,
     "Not made for this game: while it is on, the game reports a damaged package and turns off all your DLC."},
    {text::kPackageBreaksSongs,
     "Not made for this game: while it is on, its songs are in the song list but do not play, and some close the "
     "game."},
    {text::kPackagesForGame, "%d packages, %d for this game"},
    {text::kFolderUnavailable, "The folder is not available: is its drive connected?"},
    {text::kChangeFolder, "Change folder…"},
    {text::kInYourFolder, "in your folder"},
    {text::kCopyAlsoInFolder, "Also in your DLC folder: without this installed copy, the game reads it from there."},
    {text::kOneCopyInFolder, "1 installed copy is also in your DLC folder (%s)."},
    {text::kCopiesInFolder, "%d installed copies are also in your DLC folder (%s)."},
    {text::kRemoveCopies, "Remove copies"},
    {text::kAskDeleteCopies, "Are you sure you want to delete these files?"},
    {text::kAskDeleteCopiesText,
     "The installed copies of %d packages (%s) will be deleted from the game's folder, %s. Your original packages in "
     "your DLC folder are not touched, and the game will read them from there. This cannot be undone."},
    {text::kDelete, "Delete"},
    {text::kDeletingCopies, "Deleting the copies…"},
    {text::kCopiesDeleted, "%d copies deleted: %s freed."},
    {text::kPackagesOn, "%d of %d on"},
    {text::kInstalledCopies, "Installed copies"},
    {text::kRemoveIt, "Remove it?"},

    // Updates category
    {text::kCheckingUpdates, "Checking…"},
    {text::kCheckingUpdatesText, "Asking the release server."},
    {text::kUpdateNotChecked, "Could not check"},
    {text::kLastCheck, "Last check"},
    {text::kInstalledVersion, "Installed version"},
    {text::kReleaseNotes, "Release notes"},
    {text::kCheckAgain, "Check again"},

    // Controls: devices, mappings, calibration
    {text::kDevicesDetected, "Devices detected"},
    {text::kKeyboardOn, "On · Experimental"},
    {text::kKeyboardOff, "Off · Experimental"},
    {text::kConnectDevice, "Connect another guitar, drum kit or controller and it will show here."},
    {text::kMappingOf, "Mapping · %s"},
    {text::kMappingHelp, "Choose a function and press the new button"},
    {text::kMappingSaved, "Changes are saved automatically"},
    {text::kReassign, "Reassign"},
    {text::kClear, "Clear"},
    {text::kDeviceGuitar, "Guitar"},
    {text::kDeviceGuitarTitle, "Assign each fret"},
    {text::kDeviceGuitarText, "Choose the function you want to change, then press its new button on your guitar."},
    {text::kDeviceDrumKit, "Drum kit"},
    {text::kDeviceDrumKitTitle, "Drums and cymbals"},
    {text::kDeviceDrumKitText, "Choose the function, then hit the pad or press the pedal."},
    {text::kDeviceController, "Controller"},
    {text::kDeviceControllerTitle, "Play with a controller"},
    {text::kDeviceControllerText,
     "Choose the function you want to change, then press its new button on your controller."},
    {text::kDeviceKeyboard, "Keyboard"},
    {text::kDeviceKeyboardTitle, "Your own keys"},
    {text::kDeviceKeyboardText, "Choose a function and press the key you want to use."},
    {text::kMappingOfThisController, "These assignments are this controller's alone."},
    {text::kCalibrateWhammy, "Whammy bar"},
    {text::kCalibrateAssign, "Assign"},
    {text::kCalibrateAssignAgain, "Assign again"},
    {text::kCalibrateAutomatic, "automatic"},
    {text::kCalibrateAssigned, "assigned"},
    {text::kCalibratePushWhammy, "Push the whammy bar all the way and hold it"},
    {text::kCalibrateReleaseWhammy, "Now let it go"},
    {text::kCalibrateNoMovement, "No movement found: try again"},
    {text::kCalibrateTilt, "Tilt"},
    {text::kCalibrateTiltUp, "Tilt the neck up as for Vantaflare and hold it"},
    {text::kCalibrateTiltBack, "Now back to your playing position"},
    {text::kWhammyTip, "Whammy bar always pressed, or doing nothing? Assign it: X clears the assignment."},
    {text::kTiltTip, "Tilting does not give you Vantaflare? Assign Tilt: X clears the assignment."},
    {text::kSticksTip, "The D-pad and the sticks stay where they are."},
    {text::kEscapeTip,
     "Esc can be assigned like any other key. To cancel an assignment, wait 6 seconds or press B on a controller."},
    {text::kClearKeyTip, "X (or Delete) clears a function's key."},
    {text::kNoController, "No controller connected"},
    {text::kChooseFunctionAndKey, "Choose a function and press the new key"},

    // First run steps
    {text::kFirstRun, "First run"},
    {text::kSetupStepOf, "Step %d of %d"},
    {text::kInstallationComplete, "Installation complete"},
    {text::kBrowseForFile, "Browse for file…"},
    {text::kFinished, "Finished"},

    // Profile chooser, showcase and editor
    {text::kProfilesTitle, "Who's playing?"},
    {text::kProfilesText, "Choose a profile to keep your achievements, hours and settings."},
    {text::kProfileCurrent, "Current profile"},
    {text::kProfileSwitch, "Switch"},
    {text::kProfileInUse, "In use"},
    {text::kProfilesCreate, "Create profile"},
    {text::kNewPlayer, "New player"},
    {text::kUseProfileOf, "Use %s's profile"},
    {text::kHintUseProfile, "Use profile"},
    {text::kHintSections, "Sections"},
    {text::kHintPin, "Pin"},
    {text::kHintChoose, "Choose"},
    {text::kGameCompleted, "Completed"},
    {text::kStatAverage, "average"},
    {text::kStatStreak, "Streak"},
    {text::kStatBest, "best: %s"},
    {text::kThisLauncher, "This launcher"},
    {text::kOpenItsLauncher, "Open its launcher"},
    {text::kNotOnThisPc, "Not on this PC"},
    {text::kGameProgress, "%d / %d achievements · %d / %d G"},
    {text::kShowcaseCount, "Showcase %d / 3"},
    {text::kProfilePreview, "Preview"},
    {text::kProfileNameEmpty, "Your name"},
    {text::kProfileMottoNew, "New profile"},
    {text::kProfileMotto, "Motto (optional)"},
    {text::kProfileMottoHint, "Write a short line"},
    {text::kRingColor, "Ring color"},
    {text::kSave, "Save"},
    {text::kProfileNameNeeded, "Write a name to continue."},
    {text::kHintChange, "Change"},
    {text::kHintDone, "Done"},
    {text::kHintProfile, "Profile"},

    // Microphones and singing
    {text::kMicrophone, "Microphone"},
    {text::kMicrophoneOff, "Off"},
    {text::kMicrophoneDevice, "Device"},
    {text::kMicrophoneChannel, "Channel"},
    {text::kMicrophoneLevel, "Level"},
    {text::kMicrophoneNone, "None"},
    {text::kMicrophoneDefault, "Windows default"},
    {text::kMicrophoneNotConnected, "%s (not connected)"},
    {text::kMicrophoneAllChannels, "All channels"},
    {text::kMicrophoneChannelOf, "Channel %d"},
    {text::kMicrophoneMono, "Mono"},
    {text::kSinging, "Singing: %s"},
    {text::kNobodySings, "No controller sings yet: choose Vocals as the instrument of the singer's controller."},
    {text::kInstrument, "Instrument"},
    {text::kInstrumentGuitar, "Guitar"},
    {text::kInstrumentVocals, "Vocals"},
    {text::kMicrophonePanel, "Microphone"},
    {text::kMicrophonePanelTitle, "Sing with your PC's microphone"},
    {text::kMicrophonePanelText,
     "The game hears the microphone you choose here as its own USB microphone. The singer plays with a controller "
     "whose instrument is Vocals: choose it on that controller."},
    {text::kMicrophoneLevelTip,
     "Sing as loud as in a song: the bar should reach the yellow and stay out of the red. Gain moves it."},
    {text::kMicrophoneChannelTip, "An audio interface with the microphone on one input: choose that input's channel."},
    {text::kMicrophoneWindowsTip, "While the game runs, Windows shows that it is using the microphone."},
    {text::kInstrumentTip,
     "Instrument: Guitar, Drums or Vocals. With Drums it plays the drum kit; with Vocals it is the singer's, who needs "
     "a microphone (Microphone, under the keyboard)."},
    {text::kMicrophoneGain, "Gain"},
    {text::kSingerControllerTitle, "The singer's controller"},
    {text::kSingerControllerText,
     "This controller sings: it moves through the menus and the pauses, and the microphone does the rest. Change its "
     "instrument to play with it again."},
    {text::kStrumSwitchTip,
     "The strum switch makes each fret button strum as you press it, on every controller that plays guitar."},

    // Play style, instruments, tips and switches
    {text::kPlayStyle, "Play style"},
    {text::kPlayStyleController, "Controller · ZNR III"},
    {text::kPlayStyleGuitar, "Guitar · Xbox 360"},
    {text::kPlayStyleControllerTip,
     "Play style (each controller its own): Controller, as in Zarnith III: the game plays it with Zarnith III's own "
     "controller code: a fret pressed plays, releasing one never does. Its buttons in a song are its own, apart from "
     "the menus': In a song, the frets, the open note, Vantaflare and the whammy bar, each on up to two buttons "
     "(Zarnith III's: LT, LB, RB, RT and A, B, Back or the D-pad, either stick; a whammy bar on a button is all or "
     "nothing); Navigation, the menus and the pause menu. Guitar, as an Xbox 360 one: frets on A, B, Y, X and LB, "
     "strum on the D-pad, the whammy bar on the right stick: for a guitar Windows sees as a controller (through an "
     "adapter)."},
    {text::kPlayStyleKeyboardTip,
     "Play style: Controller, as in Zarnith III: in a song the game plays the keyboard with Zarnith III's own "
     "controller code: a fret key pressed plays, there is no strum (the arrows do nothing in a song), and the open "
     "note is on the right bumper's key. The menus keep the keys as they are. Guitar, as an Xbox 360 one: the arrows "
     "strum."},
    {text::kInSong, "In a song"},
    {text::kNavigation, "Navigation"},
    {text::kFretGreen, "Green fret"},
    {text::kFretRed, "Red fret"},
    {text::kFretYellow, "Yellow fret"},
    {text::kFretBlue, "Blue fret"},
    {text::kFretOrange, "Orange fret"},
    {text::kOpenNote, "Open note"},
    {text::kVantaflare, "Vantaflare"},
    {text::kWhammyBar, "Whammy bar"},
    {text::kLeftStick, "Left stick"},
    {text::kRightStick, "Right stick"},
    {text::kMoreInfo, "More info"},
    {text::kClose, "Close"},
    {text::kAchievementsCount, "%d / %d achievements"},
    {text::kHintTips, "Tips"},
    {text::kDlcFolderInfo,
     "Choose the folder where you keep your Xbox 360 packages (LIVE, PIRS or CON). The launcher looks through it and "
     "its subfolders, and the game reads them there: nothing is copied."},
    {text::kDlcDropTip, "You can also drop the folder on this window."},
    {text::kPackageNotForGame, "Not for this game"},
    {text::kHintOpenOrClose, "Open or close"},
    {text::kHintTurnAllOn, "Turn all on"},
    {text::kHintTurnAllOff, "Turn all off"},
    {text::kHintTurnOnOrOff, "Turn on or off"},
    {text::kGamePercent, "%d %% complete"},
    {text::kStreakOf, "Streak of %s"},

    // Settings: Audio; graphics card
    {text::kCategoryAudio, "Audio"},
    {text::kAudioCategoryText, "Where the game's sound plays and how."},
    {text::kOutputDevice, "Output device"},
    {text::kOutputDeviceDescription, "Where the game's sound plays."},
    {text::kOutputDeviceHelp,
     "The device the game plays its sound on. Windows default follows the one chosen in Windows, also when you change "
     "it while you play. A device that is not connected when the game starts leaves the sound on Windows default."},
    {text::kOutputDefault, "Windows default"},
    {text::kOutputNotConnected, "%s (not connected)"},
    {text::kAudioChannels, "Channels"},
    {text::kChannelsAutomatic, "Automatic"},
    {text::kChannelsStereo, "Stereo"},
    {text::kChannelsMono, "Mono"},
    {text::kChannelsAutomaticChoice, "5.1 on surround speakers, stereo on the rest."},
    {text::kChannelsStereoChoice, "The surround sound mixed into two channels."},
    {text::kChannelsMonoChoice, "The same sound on both sides: one earphone or one speaker."},
    {text::kChannelsHelp,
     "The game mixes its sound in 5.1. Automatic plays it in 5.1 on a device with surround speakers and mixes it into "
     "stereo on the others. Stereo always mixes it into two channels (for headsets that report virtual 7.1). Mono "
     "plays the same sound on both sides, for one earphone, one speaker, or hearing on one side."},
    {text::kVolume, "Volume"},
    {text::kVolumeDescription, "The game's volume, on top of Windows'."},
    {text::kVolumeHelp,
     "The game's volume, from 0 to 200 %, applied on top of Windows' volume and the game's own sliders. Above 100 % "
     "the loudest moments can distort."},
    {text::kMuteInBackground, "Mute in the background"},
    {text::kMuteInBackgroundDescription, "Silence while another window is in front."},
    {text::kMuteInBackgroundHelp,
     "On: the game goes silent while you use another window (Alt+Tab, another program), and its sound comes back when "
     "you return to it."},
    {text::kGraphicsCard, "Graphics card"},
    {text::kGraphicsCardDescription, "The GPU the game draws with."},
    {text::kGraphicsCardHelp,
     "On a PC with two graphics cards (a laptop's integrated one and its dedicated one), the one the game draws with, "
     "for both renderers. Automatic leaves the choice to the renderer: VeltRenderer takes the dedicated card, Xenos "
     "the first one Windows lists."},
    {text::kGraphicsCardAutomatic, "Automatic"},

    // Drum kits and keyboard layouts
    {text::kInstrumentDrums, "Drums"},
    {text::kDrumKit, "Drum kit"},
    {text::kDrumKitFiveLanes, "5 lanes · Zarnith"},
    {text::kDrumKitFourLanes, "4 lanes · Corvenna"},
    {text::kKeyLayout, "Layout"},
    {text::kKeyLayoutRecommended, "Recommended"},
    {text::kKeyLayoutMenus, "Windows menus"},
    {text::kKeyLayoutWasd, "WASD + IJKL"},
    {text::kKeyLayoutArrows, "Arrows + Z/X"},
    {text::kKeyLayoutEmulator, "Emulator"},
    {text::kKeyLayoutOwn, "Your own keys"},
    {text::kKeyLayoutTip,
     "Layout: the keys of an Xbox 360 controller while the keyboard sings. Recommended: WASD or the arrows move, Enter "
     "accepts, Backspace goes back, Escape is Start, Tab is Back, Q and E are LB and RB. Windows menus: the arrows "
     "move, Enter accepts, Escape goes back, Space is Start, Tab is Back. WASD + IJKL (PCSX2's): the arrows move, K "
     "accepts, L goes back, Enter is Start. Arrows + Z/X (RetroArch's): Z accepts, X goes back, Enter is Start. "
     "Emulator: an emulator's keys. Change any key afterwards: the layout then reads as your own keys."},
    {text::kDrumKitTip,
     "Drum kit: 5 lanes plays Zarnith's highway (two cymbals, yellow and orange); 4 lanes plays the game's own "
     "Corvenna highway (red, yellow, blue, green), as a Corvenna kit did on the console."},

    // GameInput; DLSS model
    {text::kGameInputGuitars, "Xbox One guitars"},
    {text::kGameInputMissing, "GameInput missing · Install"},
    {text::kGameInputInstalling, "Installing GameInput…"},
    {text::kGameInputFailed, "Did not install · Try again"},
    {text::kAskGameInput, "Install Microsoft GameInput?"},
    {text::kAskGameInputText,
     "Xbox One guitars and drum kits, such as the PDP Riffmaster, are read through Microsoft GameInput, which this PC "
     "does not have. Its installer comes with the game; Windows will ask for your permission to install it."},
    {text::kAskGameInputInstall, "Install"},
    {text::kDlssModel, "DLSS model"},
    {text::kDlssModelHelp,
     "Transformer: NVIDIA's current models, sharper and steadier, a little heavier; NVIDIA picks one for each mode. "
     "Transformer K: NVIDIA's first Transformer model (render preset K) in every mode; NVIDIA's own choice takes "
     "heavier models for Performance and Ultra Performance, so K is lighter there, and the same in DLAA, Quality and "
     "Balanced. CNN: the earlier model, lighter; NVIDIA marks it deprecated. A DLSS override in the NVIDIA App wins "
     "over this choice. Applied when the game starts."},
    {text::kDlssTransformerChoice, "NVIDIA's current models: sharper, steadier"},
    {text::kDlssTransformerKChoice, "The first Transformer model in every mode: lighter"},
    {text::kDlssCnnChoice, "The earlier model: lighter"},

    // Categories and section headings
    {text::kCategoryEffects, "Effects"},
    {text::kTabMods, "Mods"},
    {text::kEffectsCategoryText, "The game's screen effects. Turning them off helps modest graphics cards."},
    {text::kModsNote, "Changes to the game itself. They apply when the game starts."},
    {text::kSectionScreen, "Screen"},
    {text::kSectionSmoothness, "Smoothness"},
    {text::kSectionImage, "Image"},
    {text::kSectionLanguage, "Language"},
    {text::kSectionGameStart, "Starting the game"},
    {text::kSectionOther, "Other"},
    {text::kCategorySound, "Sound"},
    {text::kCategoryTools, "Tools"},
    {text::kCategoryHighway, "Highway"},
    {text::kCategoryStage, "Stage"},
    {text::kXenosLacksAntialiasing, "With Xenos there is no upscaling, antialiasing or sharpness."},
    {text::kXenosLacksDlss, "With Xenos there is no upscaling, DLSS, antialiasing or sharpness."},
    {text::kXenosLacksUpscaling, "With Xenos there is no upscaling or sharpness."},
    {text::kHighwayCategoryText, "How the note highway looks in the game."},
    {text::kStageCategoryText, "The venue around the band."},
    {text::kSoundCategoryText, "The game's sounds you can change."},
    {text::kToolsCategoryText, "For developers and testers."},
    {text::kModsText, "Mods change the game itself. Some are experimental."},
    {text::kUpdatesCategoryText, "The launcher and the game, up to date."},
    {text::kSectionShape, "Shape"},
    {text::kSectionLook, "Look"},
    {text::kSectionNoteEffects, "Note effects"},
    {text::kSectionVenues, "Venues in Quickplay"},
    {text::kCategoryGameplay, "Gameplay"},
    {text::kGameplayCategoryText, "How the game takes your playing: timing windows and leniency."},

    // Update notices
    {text::kSeeAll, "See all"},
    {text::kLauncherVersionChecked, "Launcher %s · Last check: %s"},
    {text::kNewVersion, "A new version is available: %s"},
    {text::kUpdateButton, "Update"},
    {text::kUpdateTo, "Update %s"},
    {text::kHintUpdate, "Update"},

    // Graphics and audio details
    {text::kAmbientOcclusion, "Ambient occlusion"},
    {text::kAmbientOcclusionDescription, "Soft shadows in corners, folds and where things touch."},
    {text::kAmbientOcclusionHelp,
     "Original keeps the game's own, a light shading of the stage drawn before the band. Low to Ultra replace it with "
     "a finer one over the whole scene, the band included (XeGTAO), which costs the graphics card some work: High "
     "takes about 0.25 ms a frame at 1280x720 and about 1.3 ms at 3440x1440 on an RTX 4070 Ti; Low costs the least."},
    {text::kTextureDetail, "Texture detail"},
    {text::kTextureDetailDescription, "Sharper textures on the stage, the band and the crowd."},
    {text::kTextureDetailHelp,
     "Normal picks each texture's detail for the image's resolution. Sharper and Sharpest pick a finer level (half a "
     "step or a whole one): more detail on the stage, the band and the crowd, at the cost of some shimmer on fine "
     "patterns in motion. The note highway and the HUD do not change."},
    {text::kTexturesNormal, "Normal"},
    {text::kTexturesSharper, "Sharper"},
    {text::kTexturesSharpest, "Sharpest"},
    {text::kExtraTextureDetail, "Extra texture detail"},
    {text::kExtraTextureDetailDescription, "One more texture level, which DLSS and FSR 3.1 smooth."},
    {text::kExtraTextureDetailHelp,
     "NVIDIA's and AMD's advice for their upscalers: the 3D scene's textures one level sharper than its resolution "
     "gives, a detail the upscaler resolves by adding up several frames. Sharper surfaces on the stage, the band and "
     "the crowd; a fine pattern may shimmer for a moment after a cut. Adds to Texture detail."},
    {text::kGameChannelsAutomatic, "5.1 on surround speakers, stereo on the rest."},
    {text::kGameChannelsSurround, "The game plays its 5.1 (its Dolby Digital) whatever the device."},
    {text::kGameChannelsTwo, "The game told it has two speakers."},
    {text::kGameChannelsHelp,
     "The game is told the speakers it plays on. Automatic: 5.1 on a device with surround speakers, stereo on the "
     "others. 5.1: always, as before this option (a stereo device gets it mixed into two channels). Stereo and Mono: "
     "two speakers (Mono the same sound on both sides). The notes' timing stays the same whatever you choose."},
    {text::kFrameRateUnlimited, "Unlimited"},
    {text::kFrameRateExperimental, "Experimental above 240: V-Sync off, the game's timing still being checked."},
    {text::kFrameRateByVSync, "With V-Sync on, the monitor's %d Hz. Turn V-Sync off for this rate."},
};

// The texts with ids from game::slot. Some names exist in the other table too, such as
// kPlayStyleControllerTip, but with other wording, so a change to one may be needed in both. No
// text here has a placeholder and its percent signs are single, so none may be used as a format
// string. Numbers recur and have to agree: "16 ms more before the note" in the hit window's help
// is the -116 of its value, and 1.2 s at 150 % make the 1.8 s in the help for the highway's
// length.
constexpr Text kGameTexts[] = {
    // Switches: name and description
    {game::slot::kBloom, "Bloom"},
    {game::slot::kBloomDescription, "The glow around lights and bright surfaces."},
    {game::slot::kDepthOfField, "Depth of field"},
    {game::slot::kDepthOfFieldDescription, "The background blurred in some camera shots."},
    {game::slot::kColorLooks, "Color looks"},
    {game::slot::kColorLooksDescription, "The venues' black and white, sepia, negative and tinted looks."},
    {game::slot::kFilmGrain, "Film grain"},
    {game::slot::kFilmGrainDescription, "The grain over the image."},
    {game::slot::kTrails, "Trails"},
    {game::slot::kTrailsDescription, "Ghost images left behind what moves, in some looks."},
    {game::slot::kFilmFrameRate, "Film frame rate"},
    {game::slot::kFilmFrameRateDescription, "Some looks update the stage only 30 times a second."},
    {game::slot::kMenuBars, "Black bars in the menus"},
    {game::slot::kMenuBarsDescription,
     "With an ultrawide format: the menus at 16:9, black at the sides; songs fill the screen."},
    {game::slot::kVoiceInSpeakers, "Your voice in the speakers"},
    {game::slot::kVoiceInSpeakersDescription, "The game plays the singer's voice back, as on the console."},
    {game::slot::kKeepSpeed, "Notes at the console's speed"},
    {game::slot::kKeepSpeedDescription, "The notes reach the strike line as fast as at 100 %."},
    {game::slot::kNoStrumLimit, "No strum limit"},
    {game::slot::kNoStrumLimitDescription, "Every strum counts, however fast you strum."},
    {game::slot::kInfiniteFrontEnd, "Infinite front-end"},
    {game::slot::kInfiniteFrontEndDescription, "HOPOs fretted early count as they enter the hit window."},
    {game::slot::kHammerOnLock, "Hammer-on lock"},
    {game::slot::kHammerOnLockDescription, "A wrong fret inside a HOPO's window means it must be strummed."},
    {game::slot::kOverstrumKeepsSustain, "Overstrum keeps the sustain"},
    {game::slot::kOverstrumKeepsSustainDescription, "Strumming during a long note does not end it."},
    {game::slot::kChordHopos, "HOPOs on chords"},
    {game::slot::kChordHoposDescription, "Chords close together can be hammered too."},
    {game::slot::kSkipIntro, "Skip the intro videos"},
    {game::slot::kSkipIntroDescription, "The logos end once loaded; no intro movie."},

    // Switches: help
    {game::slot::kBloomHelp,
     "The halo of light around the stage's lights and the brightest surfaces. Off, the image is sharper and flatter."},
    {game::slot::kDepthOfFieldHelp,
     "Blurs the background in some camera shots, as a camera's lens does. Off, everything stays sharp."},
    {game::slot::kColorLooksHelp,
     "The looks the venues switch between during a song: black and white, sepia, photo negative, photocopy, posterized "
     "colors, tints and stronger contrast. Off, the scene keeps its own colors, in the televised show among the venues "
     "too, and the fades to black or white at a song's end go as well."},
    {game::slot::kFilmGrainHelp, "A fine grain over the image, as on film or old video."},
    {game::slot::kTrailsHelp,
     "Some looks leave fading copies of what moves behind it, as an old video camera does. Off, there are no trails."},
    {game::slot::kFilmFrameRateHelp,
     "Some looks show the stage as film does: its picture changes only 30 times a second while the note highway and "
     "the HUD stay smooth. Off, the stage moves at the full frame rate; it is then drawn in every frame, more work for "
     "the processor and the graphics card."},
    {game::slot::kMenuBarsHelp,
     "With an image format wider than 16:9, the menus, the loading screens and the videos, made for 16:9, are shown "
     "with black bars at the sides. From a song's intro the stage fills the whole screen. Off, the menus fill the "
     "screen too; their art, made for 16:9, ends before the edges."},
    {game::slot::kVoiceInSpeakersHelp,
     "Velloran: Corvenna plays what the microphone hears through the game's sound, as on the console. With speakers, a "
     "sensitive microphone can hear itself and whistle (feedback): turn this off, or lower the microphone's Gain "
     "(Controls). Singing and scoring do not change."},
    {game::slot::kKeepSpeedHelp,
     "With a perspective other than 100 %, the notes take the same time to cross the highway, so they reach the strike "
     "line slower below 100 % (about a sixth slower at 75 %) and faster above it. On, the time on the highway changes "
     "with the perspective so they reach it at the console's speed: below 100 % each note shows for less time (on "
     "Expert 1.01 s instead of 1.2 at 75 %; a longer highway gives it back), above 100 % for longer. The game's "
     "Hyperspeed works on top of it as usual. Off, the console's times."},
    {game::slot::kNoStrumLimitHelp,
     "On the console a strum within 52 ms of the last one is dropped, so the game reads at most about 19 strums a "
     "second (15 at 60 FPS, where the frames round it to 67 ms): fast alternate strumming loses notes. On, every strum "
     "counts. A strum bar's bounce that hits nothing is still forgiven, as on the console; one that lands on a note "
     "counts as a strum. Off, as on the console."},
    {game::slot::kInfiniteFrontEndHelp,
     "As in Krosmet and Jesmoor: hold the fret of a hammer-on or pull-off before it reaches the strike line and it "
     "counts as soon as it enters the hit window, without pressing it again at the right moment. The game's own rules "
     "stay: the note before it must have been hit, and after a miss or an overstrum the next HOPO must be strummed. "
     "Off, as on the console, the fret must be pressed while the note is inside the window."},
    {game::slot::kHammerOnLockHelp,
     "Velloran: Corvenna's anti-ghosting: pressing a fret that is not the HOPO's while it is inside the hit window "
     "locks its hammer-on, and the note must then be strummed. On, as on the console. Off, a wrong fret never locks "
     "it, as with Jesmoor's anti-ghosting off."},
    {game::slot::kOverstrumKeepsSustainHelp,
     "On the console an overstrum (a strum with no note to hit) while you hold a long note ends it, and you lose its "
     "remaining points. On, the long note goes on; the overstrum still breaks your streak. Guitar and bass. Off, as on "
     "the console."},
    {game::slot::kChordHoposHelp,
     "The developers' option chord_hopos, left in the game: any note close enough to the one before (the song's HOPO "
     "threshold) whose frets differ from it is a HOPO, chords included. It applies when the song loads. Off, as on the "
     "console: only single notes that share no fret with the previous one."},
    {game::slot::kSkipIntroHelp,
     "At each start the game shows its logos while it loads, then its intro movie. With this on, the logos end as soon "
     "as the game has loaded and the intro movie is not played: the title screen comes right away."},

    // Choices: name and description
    {game::slot::kHighwayScale, "Highway scale"},
    {game::slot::kHighwayScaleDescription, "The note highway's size when you play alone."},
    {game::slot::kHighwayLength, "Highway length"},
    {game::slot::kHighwayLengthDescription, "Notes seen earlier, from further away."},
    {game::slot::kHighwayPerspective, "Highway perspective"},
    {game::slot::kHighwayPerspectiveDescription, "How tilted the highway looks: flatter or steeper."},
    {game::slot::kHitWindow, "Hit window"},
    {game::slot::kHitWindowDescription, "How early or late a note can be hit."},
    {game::slot::kSustainLeniency, "Sustain drop leniency"},
    {game::slot::kSustainLeniencyDescription, "How long a long note forgives letting go of its fret."},
    {game::slot::kStrumLeniency, "Strum leniency"},
    {game::slot::kStrumLeniencyDescription, "How long a strum waits for the right frets."},
    {game::slot::kHopoLeniency, "HOPO leniency"},
    {game::slot::kHopoLeniencyDescription, "How long after the window a HOPO can still be hammered."},
    {game::slot::kAutoplay, "Autoplay"},
    {game::slot::kAutoplayDescription, "Instruments the game plays by itself."},
    {game::slot::kDepthOfFieldStrength, "Depth of field strength"},
    {game::slot::kDepthOfFieldStrengthDescription, "How much the background is blurred."},

    // Choices: help
    {game::slot::kHighwayScaleHelp,
     "Makes the note highway smaller or larger when you play alone, anchored at the strike line. At 80 % more of the "
     "stage shows around it. 100 % is the console's size; with two or more players the game's own sizes stay."},
    {game::slot::kHighwayLengthHelp,
     "Shows each note that much earlier, as in Krosmet: the console's highway continues beyond its far end in its own "
     "perspective, so it gets a little taller and the extra notes come from further away, while every note still "
     "reaches the strike line at the same speed. On Expert a note normally shows 1.2 s before you play it; at 150 %, "
     "1.8 s. The timing to hit the notes does not change. It applies to every player; it stops where the highway's "
     "lanes end: 150 % with one player, 131 % with two, 109 % with three. 100 % is the console's highway."},
    {game::slot::kHighwayPerspectiveHelp,
     "The highway's perspective, as if the camera looked from farther away (below 100 %: the far end wider and its "
     "notes larger, more of the highway easy to read) or closer (above 100 %: the far end narrower and more "
     "compressed); the strike line stays where it is, as wide. The notes take the same time to cross the highway, so "
     "below 100 % they move slower near the strike line (about a sixth slower at 75 %) and above 100 % faster: the "
     "switch under it keeps the console's speed. The length above continues the same perspective. 100 % is the "
     "console's."},
    {game::slot::kHitWindowHelp,
     "The time around each note in which a strum or a hammer-on hits it, for guitar, bass and drums (the vocals have "
     "their own). Original is Velloran: Corvenna's: 100 ms before and after. Nimbrell gives 16 ms more before the "
     "note; Jesmoor's is narrower, 70 ms each side; Wide is 130 ms. Hammer-ons keep their extra margin after the "
     "window (HOPO leniency, below). Unless it is Original, scores are not comparable with the console's."},
    {game::slot::kSustainLeniencyHelp,
     "As in Krosmet: when you let go of a long note's fret, the note goes on for this long as if you still held it. "
     "Let go a moment early to reach the next note, or lift a finger for an instant, and the sustain is not dropped; "
     "press the fret again within it and the sustain goes on; if the note ends within it, it counts as held to the "
     "end. While it forgives, the note keeps scoring as if held. Off (0), as on the console, a sustain ends the moment "
     "you let go."},
    {game::slot::kStrumLeniencyHelp,
     "When you strum with the wrong frets while a note is inside the hit window, the game waits this long for you to "
     "fix them before it counts an overstrum; fix them in time and the note is hit. 60 ms is the console's; Jesmoor "
     "uses 50."},
    {game::slot::kHopoLeniencyHelp,
     "A hammer-on or pull-off can still be played this long after the hit window closes, and only then is the note "
     "missed. 60 ms is the console's; 0 closes HOPOs with the window."},
    {game::slot::kAutoplayHelp,
     "Velloran: Corvenna's own autoplay, the one its tutorials use: every note of an instrument is hit by itself, and "
     "the vocals' phrases are sung. None: as on the console. The other instruments: every player in the band but "
     "player 1 (the first in the band), so you play your part with the rest of the band beside you; they still join "
     "the band with their controllers. All: every player, you too, to watch a song. It applies at each song's start. "
     "Scores made this way may be saved as yours."},
    {game::slot::kDepthOfFieldStrengthHelp,
     "How strongly the camera shots blur what is out of focus. 100 % is the console's: most shots blur the background "
     "fully, and a third of them the subject a little too. 75, 50 and 25 % blend in less of the blurred image; the "
     "focus stays where the shot puts it."},

    // Choices: values
    {game::slot::kHitWindowOriginal, "Original (-100 / +100 ms)"},
    {game::slot::kHitWindowNimbrell, "Nimbrell (-116 / +100 ms)"},
    {game::slot::kHitWindowJesmoor, "Jesmoor (-70 / +70 ms)"},
    {game::slot::kHitWindowWide, "Wide (-130 / +130 ms)"},
    {game::slot::kSustainLeniencyOff, "Off"},
    {game::slot::kAutoplayNone, "None"},
    {game::slot::kAutoplayOthers, "The other instruments"},
    {game::slot::kAutoplayAll, "All"},

    // DLC and Controls pages
    {game::slot::kDlcSongs, "The game lists the songs with the disc's in Quickplay's song list."},
    {game::slot::kStrumOnFret, "Strum when a fret is pressed"},
    {game::slot::kStrumOnFretDescription,
     "Each fret key strums as you press it; frets pressed within 20 ms of each other are one chord, one strum."},
    {game::slot::kGuitar, "Guitar"},
    {game::slot::kVocals, "Vocals"},
    {game::slot::kPlayStyleControllerTip,
     "Play style (each controller its own): Controller, as in Zarnith III: in a song the game plays it with its own "
     "controller code for a guitar (Pellucor's, from its Zarnith games): a fret pressed plays, releasing one never "
     "does. Its buttons in a song are its own, apart from the menus': In a song, the frets, Orvaline and the whammy "
     "bar, each on up to two buttons (LT, LB, RB, RT and A, Back or the D-pad, either stick; a whammy bar on a button "
     "is all or nothing); Navigation, the menus and the pause menu. Guitar, as an Xbox 360 one: frets on A, B, Y, X "
     "and LB, strum on the D-pad, the whammy bar on the right stick: for a guitar Windows sees as a controller "
     "(through an adapter)."},
    {game::slot::kPlayStyleKeyboardTip,
     "Play style: Controller, as in Zarnith III: in a song the game plays the keyboard with its own controller code "
     "for a guitar: a fret key pressed plays and there is no strum (the arrows do nothing in a song). The menus keep "
     "the keys as they are. Guitar, as an Xbox 360 one: the arrows strum."},
    {game::slot::kOrvaline, "Orvaline"},
};

}  // namespace

// The launcher's texts come first and the game's second; exchanging them would put each under the
// wrong member. Both arrays are private to this file, so the rest of the program reaches them
// through this object. A const object at namespace scope is itself private to its file unless an
// earlier declaration makes it extern.
const LanguageTables kEnglishTexts = {kTexts, kGameTexts};

}  // namespace launcher
