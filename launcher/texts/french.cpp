// The French texts. Non-breaking spaces keep numbers with their units and words with their punctuation.
#include "launcher/texts/text_tables.h"

namespace launcher {
namespace {

constexpr Text kTexts[] = {
    // Tabs, category names, header, footer and the Play page
    {text::kTabPlay, "Jouer"},
    {text::kTabAchievements, "Succès"},
    {text::kTabControls, "Commandes"},
    {text::kTabSettings, "Paramètres"},
    {text::kCategoryDisplay, "Affichage"},
    {text::kCategoryGraphics, "Graphismes"},
    {text::kCategoryGame, "Jeu"},
    {text::kCategoryUpdates, "Mises à jour"},
    {text::kDonate, "Faire un don"},
    {text::kVersionOf, "Version %s"},
    {text::kLauncherVersionOf, "Lanceur %s"},
    {text::kHintSelect, "Sélectionner"},
    {text::kHintBack, "Retour"},
    {text::kHintPlay, "Jouer"},
    {text::kSettingsNote, "Les modifications sont enregistrées automatiquement et s'appliquent au lancement du jeu."},
    {text::kResetToDefaults, "Rétablir les valeurs par défaut"},
    {text::kAboutRecompilation, "Recompilation native pour PC du jeu Xbox 360"},
    {text::kQuit, "Quitter"},
    {text::kPlayButton, "JOUER"},
    {text::kPlayAchievementsHeading, "SUCCÈS"},
    {text::kSeeAchievements, "Voir les succès"},
    {text::kPlayToSeeAchievements, "Jouez une fois pour voir vos succès ici."},
    {text::kNever, "jamais"},

    // Settings: Display
    {text::kMonitor, "Moniteur"},
    {text::kMonitorHelp, "L'écran sur lequel s'ouvre le jeu."},
    {text::kDisplayMode, "Mode d'affichage"},
    {text::kDisplayModeHelp, "Plein écran, sans bordure ou dans une fenêtre."},
    {text::kFullscreen, "Plein écran"},
    {text::kBorderless, "Sans bordure"},
    {text::kWindow, "Fenêtre"},
    {text::kResolution, "Résolution"},
    {text::kResolutionOfMonitor, "Le plein écran utilise celle du moniteur."},
    {text::kResolutionOfWindow, "La taille de la fenêtre du jeu."},
    {text::kImageFormat, "Format d'image"},
    {text::kImageFormatHelp,
     "Les proportions de l'image. Celles de votre écran le remplissent ; avec VeltRenderer, vous pouvez en choisir "
     "d'autres, avec des bandes noires là où elles diffèrent (21:9 sur un écran 16:9 : en haut et en bas)."},
    {text::kScreenIsWideAlready, "Votre écran est déjà en 16:9."},
    {text::kXenosShowsWide, "Xenos affiche toujours du 16:9 avec des bandes."},
    {text::kFormatFillsScreen, "Remplit l'écran."},
    {text::kFormatBarsAtSides, "Bandes sur les côtés."},
    {text::kFormatBarsAboveBelow, "Bandes en haut et en bas."},
    {text::kYourScreen, "Votre écran"},
    {text::kInternalResolution, "Résolution interne"},
    {text::kInternalResolutionHelp, "La résolution à laquelle le jeu est dessiné."},
    {text::kResolutionTimesWhole, "%d × %d fois un nombre entier."},
    {text::kAutomatic, "Automatique"},
    {text::kOriginalResolution, "(original)"},

    // Settings: Graphics
    {text::kGraphicsApi, "API graphique"},
    {text::kRecommendedBadge, "Recommandé"},
    {text::kVeltRendererHelp,
     "Dessine le jeu nativement avec Vulkan, à la résolution interne de votre choix et avec son propre anticrénelage."},
    {text::kVulkanNotFound, "Nécessite Vulkan, introuvable sur ce PC."},
    {text::kXenosHelp, "Émule le GPU de la Xbox 360. À choisir si quelque chose s'affiche mal avec VeltRenderer."},
    {text::kFrameRate, "Fréquence d'images"},
    {text::kFrameRateHelp, "Nombre maximal d'images par seconde."},
    {text::kAntialiasing, "Anticrénelage"},
    {text::kAntialiasingHelpUpscaled,
     "Lisse les contours de l'image 3D. Avec FSR 3.1 ou DLSS (Mise à l'échelle), ce sont eux qui s'en chargent."},
    {text::kAntialiasingOfConsole, "L'anticrénelage de la console."},
    {text::kAntialiasingNone, "Aucun"},
    {text::kExperimentalBadge, "expérimental"},
    {text::kAnisotropicFiltering, "Filtrage anisotrope"},
    {text::kAnisotropicFilteringHelp, "Netteté des textures vues de biais."},
    {text::kOff, "Désactivé"},
    {text::kOn, "Activé"},
    {text::kShadowQuality, "Qualité des ombres"},
    {text::kShadowQualityHelp, "Résolution des ombres."},
    {text::kOnlyWithVeltRenderer, "Uniquement avec VeltRenderer."},
    {text::kShadowsHigh, "Élevée (2×)"},
    {text::kShadowsUltra, "Ultra (4×)"},
    {text::kGraphicsApiHelp, "Avec Xenos, Vulkan a été moins testé que DirectX 12."},
    {text::kVSync, "V-Sync"},
    {text::kVSyncDescription, "Aucune déchirure de l'image."},
    {text::kVSyncHelp,
     "Activé (recommandé, même avec G-Sync ou FreeSync) : l'image ne se déchire jamais et le jeu avance au rythme de "
     "votre écran, chaque image étant affichée une seule fois, sans le retard que la V-Sync ajoute d'habitude. "
     "Désactivé : chaque image apparaît dès qu'elle est prête ; sans G-Sync ni FreeSync, l'image peut se déchirer, et "
     "avec eux le mouvement est moins régulier."},
    {text::kLowLatencyAudio, "Audio à faible latence"},
    {text::kLowLatencyAudioDescription, "Mode exclusif : le son arrive plus tôt."},
    {text::kLowLatencyAudioHelp,
     "Activé : le jeu prend votre périphérique audio en mode exclusif (WASAPI), sans passer par le mélangeur de "
     "Windows, et le son arrive plus tôt. Les autres programmes (musique, Discord) ne peuvent rien jouer sur ce "
     "périphérique pendant que le jeu tourne ; s'il est occupé ou refuse, la sortie habituelle est utilisée. Calibrez "
     "à nouveau le son après ce changement."},
    {text::kAntialiasingHelp, "Lisse les contours de l'image 3D."},
    {text::kLauncherLanguage, "Langue du lanceur"},
    {text::kLauncherLanguageDescription, "La langue des textes de ce lanceur."},
    {text::kLauncherLanguageHelp,
     "La langue des textes de ce lanceur. « Automatique » suit la langue d'affichage de Windows."},
    {text::kAutomaticIs, "Automatique (%s)"},
    {text::kDebugKeys, "Touches de débogage"},
    {text::kDebugKeysDescription, "F3, F4 et ² ouvrent les fenêtres de développement."},
    {text::kDebugKeysHelp,
     "Activé : dans le jeu, F3 affiche les informations de débogage (temps par image), F4 la fenêtre des réglages et ² "
     "la console, pour tester et signaler des problèmes. Désactivé : ces touches ne font rien dans le jeu et vous "
     "pouvez jouer avec. Dans les deux cas, une touche attribuée à une commande (Commandes > Clavier) n'actionne que "
     "cette commande. F7 affiche toujours les succès, sauf si elle est attribuée."},
    {text::kDebugKeysClash, "Celles-ci actionnent une commande et n'ouvrent rien : %s"},
    {text::kUpscaling, "Mise à l'échelle"},
    {text::kUpscalingDescription,
     "Dessine le jeu plus petit, puis l'agrandit : pour les cartes graphiques modestes et la 4K."},
    {text::kUpscalingHelpNativeOnly,
     "Désactivé : l'image à la résolution interne choisie. AMD FSR 1 et NVIDIA Image Scaling la dessinent plus petite "
     "(selon la Qualité) et agrandissent l'image terminée à la taille de l'écran, en gardant les contours et le texte "
     "nets ; tous deux fonctionnent avec n'importe quelle carte graphique. AMD FSR 3.1 et NVIDIA DLSS, dans les jeux "
     "qui les proposent, reconstruisent la scène 3D à partir de plusieurs images et lissent aussi ses contours ; en "
     "Natif, ils ne font que lisser les contours, à la résolution de l'écran. DLSS nécessite une carte NVIDIA RTX."},
    {text::kUpscalingHelp,
     "Désactivé : l'image à la résolution interne choisie. AMD FSR 1 et NVIDIA Image Scaling dessinent le jeu plus "
     "petit (selon la Qualité, même sous ses 720 lignes ; la scène 3D seule ou toute l'image, quand le jeu laisse le "
     "choix) et l'agrandissent à la résolution de l'écran, en gardant les contours nets ; tous deux fonctionnent avec "
     "n'importe quelle carte graphique. AMD FSR 3.1 et NVIDIA DLSS reconstruisent la scène 3D à partir de plusieurs "
     "images et lissent aussi ses contours ; en Natif, ils ne font que lisser les contours, à la résolution de "
     "l'écran. DLSS nécessite une carte NVIDIA RTX."},
    {text::kUpscalingOff, "Désactivée"},
    {text::kUpscalingOffChoice, "L'image à la résolution interne"},
    {text::kFsr1Choice, "Agrandit l'image ; tout GPU"},
    {text::kNisChoice, "De NVIDIA ; tout GPU"},
    {text::kFsr3Choice, "Plusieurs images ; tout GPU"},
    {text::kDlssChoice, "Par IA ; NVIDIA RTX uniquement"},
    {text::kUpscalingQuality, "Qualité"},
    {text::kUpscalingQualityHelpLimited,
     "La réduction de l'image avant son agrandissement : Ultra-qualité 77 % des lignes de l'écran, Qualité 67 %, "
     "Équilibré 59 %, Performance 50 %, Ultra-performance 33 %. FSR 1 et NIS dessinent au moins les 720 lignes du "
     "jeu : un écran plus petit offre donc moins de niveaux. Avec FSR 3.1 et DLSS, Natif garde la résolution de "
     "l'écran et ne fait que lisser les contours (DLAA) ; leurs autres niveaux sont expérimentaux."},
    {text::kUpscalingQualityHelp,
     "La réduction du jeu avant son agrandissement : Ultra-qualité 77 % des lignes de l'écran, Qualité 67 %, Équilibré "
     "59 %, Performance 50 %, Ultra-performance 33 % (sur un écran 1080p : 831, 720, 635, 540 et 360 lignes). Avec FSR "
     "3.1 et DLSS, Natif garde la résolution de l'écran et ne fait que lisser les contours (DLAA) ; leurs autres "
     "niveaux sont expérimentaux."},
    {text::kUpscaleNative, "Natif"},
    {text::kUpscaleUltraQuality, "Ultra-qualité"},
    {text::kUpscaleQuality, "Qualité"},
    {text::kUpscaleBalanced, "Équilibré"},
    {text::kUpscalePerformance, "Performance"},
    {text::kUpscaleUltraPerformance, "Ultra-performance"},
    {text::kUpscaleDrawnAt, "Dessiné en %s"},
    {text::kUpscaleSmoothsOnly, "Lisse seulement les contours"},
    {text::kResolutionSetByQuality, "Fixée par la qualité de la mise à l'échelle."},
    {text::kSceneOnlyNote, "La scène 3D seule"},
    {text::kSceneOnlyNoteHelp,
     "Seule la scène 3D est dessinée à cette taille. La mise à l'échelle l'amène à la résolution de l'écran, à "
     "laquelle sont dessinés le HUD et les effets du jeu."},
    {text::kLowerResolutionFor, "Résolution réduite pour"},
    {text::kLowerResolutionForDescription, "Ce que réduisent une résolution interne plus basse ou FSR 1 / NIS."},
    {text::kLowerResolutionForHelp,
     "Quand la résolution interne ou la qualité de FSR 1 et de NIS dessine moins de lignes que n'en a l'écran. La "
     "scène 3D seule : le monde et les personnages sont dessinés plus petits puis agrandis, tandis que le HUD, les "
     "menus et les effets du jeu restent nets à la résolution de l'écran. Toute l'image : tout est dessiné plus petit, "
     "HUD et texte compris ; c'est plus flou, mais le plus léger pour la carte graphique, car les effets du jeu et son "
     "HUD coûtent autant que sa scène 3D."},
    {text::kSceneOnly, "La scène 3D seule"},
    {text::kSceneOnlyChoice, "Le HUD et les menus restent nets"},
    {text::kWholeImage, "Toute l'image"},
    {text::kWholeImageChoice, "Le plus léger ; HUD et texte plus flous"},
    {text::kAntialiasingByUpscaler, "Par la mise à l'échelle"},
    {text::kSharpness, "Netteté"},
    {text::kSharpnessDescription, "Accentue la netteté de l'image finale, HUD compris."},
    {text::kSharpnessHelp,
     "Moyenne est le niveau recommandé par AMD et NVIDIA ; FSR 1 et NIS commencent par lui. Avec FSR 1 et NIS, c'est "
     "leur propre accentuation ; sinon, AMD CAS. Fonctionne aussi sans mise à l'échelle."},
    {text::kSharpnessOff, "Désactivée"},
    {text::kLevelLow, "Faible"},
    {text::kLevelMedium, "Moyenne"},
    {text::kLevelHigh, "Élevée"},
    {text::kFrameGeneration, "Génération d'images"},
    {text::kFrameGenerationDescription, "Une image créée par AMD FSR 3.1 entre deux images du jeu."},
    {text::kFrameGenerationHelpHalved,
     "Activé : le jeu tourne à la moitié de la fréquence choisie dans Affichage et AMD FSR 3.1 dessine une image entre "
     "deux des siennes ; l'écran affiche donc la fréquence entière avec moins de travail pour la carte graphique. Cela "
     "ajoute un léger retard (environ 6 ms avec le jeu à 80 FPS ; calibrez à nouveau la vidéo) et garde la V-Sync "
     "activée. Nécessite AMD FSR 3.1 ou NVIDIA DLSS dans Mise à l'échelle, et au moins 120 FPS."},
    {text::kFrameGenerationHelpDoubled,
     "Activé : AMD FSR 3.1 dessine une image entre deux images du jeu ; l'écran en affiche donc deux fois plus. Cela "
     "ajoute un léger retard (environ une demi-image du jeu) et garde la V-Sync activée. Nécessite AMD FSR 3.1 ou "
     "NVIDIA DLSS dans Mise à l'échelle, et un moniteur d'au moins 120 Hz."},
    {text::kFrameGenerationRates, "Le jeu à %d FPS, %d à l'écran"},
    {text::kFrameGenerationTwice, "Deux fois plus d'images à l'écran"},
    {text::kFrameGenerationNeedsUpscaling, "Nécessite AMD FSR 3.1 ou NVIDIA DLSS dans Mise à l'échelle"},
    {text::kFrameGenerationNeedsRate, "Nécessite au moins 120 FPS (Affichage > Fréquence d'images)"},
    {text::kFrameGenerationNeedsMonitor, "Nécessite un moniteur d'au moins 120 Hz"},
    {text::kFrameRateWithFrameGeneration, "À l'écran ; avec la génération d'images, le jeu tourne à la moitié."},
    {text::kVSyncKeptOn, "La génération d'images la garde activée."},

    // Controls: keyboard and mouse, names of keys and buttons
    {text::kKeyboardPlay, "Jouer au clavier et à la souris"},
    {text::kKeyboardPlayDescription, "Ils servent de manette au joueur 1, en plus d'une manette connectée."},
    {text::kKeysMovement, "Déplacement · Stick gauche"},
    {text::kKeysCamera, "Caméra · Stick droit"},
    {text::kKeysButtons, "Boutons"},
    {text::kKeysDpadAndMenus, "Croix et menus"},
    {text::kKeysMouse, "Souris"},
    {text::kKeyMoveForward, "Avancer"},
    {text::kKeyMoveBack, "Reculer"},
    {text::kKeyMoveLeft, "Gauche"},
    {text::kKeyMoveRight, "Droite"},
    {text::kKeyLeftStickClick, "Clic du stick gauche"},
    {text::kKeyCameraUp, "Caméra vers le haut"},
    {text::kKeyCameraDown, "Caméra vers le bas"},
    {text::kKeyCameraLeft, "Caméra à gauche"},
    {text::kKeyCameraRight, "Caméra à droite"},
    {text::kKeyRightStickClick, "Clic du stick droit"},
    {text::kKeyA, "Bouton A"},
    {text::kKeyB, "Bouton B"},
    {text::kKeyX, "Bouton X"},
    {text::kKeyY, "Bouton Y"},
    {text::kKeyLeftBumper, "Gâchette haute gauche"},
    {text::kKeyRightBumper, "Gâchette haute droite"},
    {text::kKeyLeftTrigger, "Gâchette gauche"},
    {text::kKeyRightTrigger, "Gâchette droite"},
    {text::kKeyDpadUp, "Croix haut"},
    {text::kKeyDpadDown, "Croix bas"},
    {text::kKeyDpadLeft, "Croix gauche"},
    {text::kKeyDpadRight, "Croix droite"},
    {text::kKeyStart, "Start"},
    {text::kKeyBack, "Back"},
    {text::kUnassigned, "Non attribué"},
    {text::kPressKey, "Appuyez sur une touche…"},
    {text::kModifierIsButtonNow,
     "%s est maintenant une touche de jeu. Les combinaisons avec %s se font avec la touche de l'autre côté."},
    {text::kIsDebugKey, "%s est une touche de débogage : ici, elle n'actionne que cette commande."},
    {text::kIsAchievementsKey, "%s affiche les succès : ici, elle n'actionne que cette commande."},
    {text::kMouseCamera, "Caméra à la souris"},
    {text::kMouseSensitivity, "Sensibilité de la souris"},
    {text::kKeyNameSpace, "Espace"},
    {text::kKeyNameEnter, "Entrée"},
    {text::kKeyNameBackspace, "Retour arrière"},
    {text::kKeyNameDelete, "Suppr"},
    {text::kKeyNameInsert, "Inser"},
    {text::kKeyNameHome, "Début"},
    {text::kKeyNameEnd, "Fin"},
    {text::kKeyNamePageUp, "Page préc."},
    {text::kKeyNamePageDown, "Page suiv."},
    {text::kKeyNameCapsLock, "Verr. maj."},
    {text::kKeyNameNumLock, "Verr. num."},
    {text::kKeyNameScrollLock, "Arrêt défil."},
    {text::kKeyNamePrintScreen, "Impr. écran"},
    {text::kKeyNamePause, "Pause"},
    {text::kKeyNameNumpad, "Num"},
    {text::kKeyNameShift, "Maj"},
    {text::kKeyNameCtrl, "Ctrl"},
    {text::kKeyNameAlt, "Alt"},
    {text::kKeyNameLeftOf, "%s gauche"},
    {text::kKeyNameRightOf, "%s droite"},
    {text::kMouseLeftClick, "Clic gauche"},
    {text::kMouseRightClick, "Clic droit"},
    {text::kMouseMiddleClick, "Clic central"},
    {text::kButtonA, "Bouton A"},
    {text::kButtonB, "Bouton B"},
    {text::kButtonX, "Bouton X"},
    {text::kButtonY, "Bouton Y"},
    {text::kButtonLeftBumper, "Gâchette haute gauche"},
    {text::kButtonRightBumper, "Gâchette haute droite"},
    {text::kButtonLeftTrigger, "Gâchette gauche"},
    {text::kButtonRightTrigger, "Gâchette droite"},
    {text::kButtonLeftStickClick, "Clic du stick gauche"},
    {text::kButtonRightStickClick, "Clic du stick droit"},
    {text::kButtonStart, "Start"},
    {text::kButtonBack, "Back"},
    {text::kButtonDpad, "Croix directionnelle"},
    {text::kButtonGuide, "Bouton Guide"},
    {text::kPressButton, "Appuyez sur un bouton…"},
    {text::kController, "Manette"},

    // Achievements
    {text::kAchievements, "Succès"},
    {text::kAchievementsUnlockedCount, "Déverrouillés (%d)"},
    {text::kAchievementsLockedCount, "Verrouillés (%d)"},
    {text::kGamerscoreHeading, "GAMERSCORE"},
    {text::kAchievementUnlocked, "Déverrouillé"},
    {text::kAchievementLocked, "Verrouillé"},
    {text::kNoAchievementsYet, "Pas encore de succès à afficher"},
    {text::kNoAchievementsYetHelp,
     "Jouez une fois : les succès du jeu et ceux que vous avez déverrouillés apparaîtront ici."},
    {text::kSecretAchievement, "Succès secret"},
    {text::kSecretAchievementHelp, "Continuez à jouer pour le découvrir."},
    {text::kNoAchievementsInList, "Aucun succès dans cette liste."},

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
    {game::slot::kBloomDescription, "Le halo autour des lumières et des surfaces claires."},
    {game::slot::kDepthOfField, "Profondeur de champ"},
    {game::slot::kDepthOfFieldDescription, "L'arrière-plan flou de certains plans de caméra."},
    {game::slot::kColorLooks, "Rendus de couleur"},
    {game::slot::kColorLooksDescription, "Les rendus des salles : noir et blanc, sépia, négatif et teinté."},
    {game::slot::kFilmGrain, "Grain de pellicule"},
    {game::slot::kFilmGrainDescription, "Le grain sur l'image."},
    {game::slot::kTrails, "Traînées"},
    {game::slot::kTrailsDescription, "Les images fantômes derrière ce qui bouge, dans certains rendus."},
    {game::slot::kFilmFrameRate, "Cadence de cinéma"},
    {game::slot::kFilmFrameRateDescription, "Certains rendus n'actualisent la scène que 30 fois par seconde."},
    {game::slot::kMenuBars, "Bandes noires dans les menus"},
    {game::slot::kMenuBarsDescription,
     "En format ultra-large : menus en 16:9, noir sur les côtés ; les morceaux remplissent l'écran."},
    {game::slot::kVoiceInSpeakers, "Votre voix dans les haut-parleurs"},
    {game::slot::kVoiceInSpeakersDescription, "Le jeu restitue la voix du chanteur, comme sur la console."},
    {game::slot::kKeepSpeed, "Notes à la vitesse de la console"},
    {game::slot::kKeepSpeedDescription, "Les notes arrivent à la ligne de frappe aussi vite qu'à 100 %."},
    {game::slot::kNoStrumLimit, "Grattage sans limite"},
    {game::slot::kNoStrumLimitDescription, "Chaque grattage compte, aussi vite que vous grattiez."},
    {game::slot::kInfiniteFrontEnd, "Frettes anticipées à volonté"},
    {game::slot::kInfiniteFrontEndDescription,
     "Les HOPO frettés en avance comptent dès leur entrée dans la fenêtre de frappe."},
    {game::slot::kHammerOnLock, "Verrou de hammer-on"},
    {game::slot::kHammerOnLockDescription, "Une mauvaise frette dans la fenêtre d'un HOPO oblige à le gratter."},
    {game::slot::kOverstrumKeepsSustain, "Note tenue malgré un grattage à vide"},
    {game::slot::kOverstrumKeepsSustainDescription, "Gratter pendant une note longue ne l'arrête pas."},
    {game::slot::kChordHopos, "HOPO sur les accords"},
    {game::slot::kChordHoposDescription, "Les accords rapprochés se jouent aussi sans gratter."},
    {game::slot::kSkipIntro, "Passer les vidéos d'introduction"},
    {game::slot::kSkipIntroDescription, "Les logos s'arrêtent une fois le jeu chargé ; pas de film d'introduction."},

    // Switches: help
    {game::slot::kBloomHelp,
     "Le halo de lumière autour des projecteurs de la scène et des surfaces les plus claires. Désactivé, l'image est "
     "plus nette et plus plate."},
    {game::slot::kDepthOfFieldHelp,
     "Rend l'arrière-plan flou dans certains plans, comme l'objectif d'une caméra. Désactivé, tout reste net."},
    {game::slot::kColorLooksHelp,
     "Les rendus entre lesquels les salles alternent pendant un morceau : noir et blanc, sépia, négatif photo, "
     "photocopie, couleurs postérisées, teintes et contraste renforcé. Désactivé, la scène garde ses propres couleurs, "
     "même dans l'émission de télévision qui compte parmi les salles, et les fondus au noir ou au blanc en fin de "
     "morceau disparaissent aussi."},
    {game::slot::kFilmGrainHelp, "Un grain fin sur l'image, comme sur de la pellicule ou une vieille vidéo."},
    {game::slot::kTrailsHelp,
     "Certains rendus laissent derrière ce qui bouge des copies qui s'estompent, comme une vieille caméra vidéo. "
     "Désactivé, il n'y a pas de traînées."},
    {game::slot::kFilmFrameRateHelp,
     "Certains rendus montrent la scène comme au cinéma : son image ne change que 30 fois par seconde tandis que la "
     "piste de notes et le HUD restent fluides. Désactivé, la scène avance à la pleine fréquence d'images ; elle est "
     "alors dessinée à chaque image, ce qui donne plus de travail au processeur et à la carte graphique."},
    {game::slot::kMenuBarsHelp,
     "Avec un format d'image plus large que le 16:9, les menus, les écrans de chargement et les vidéos, faits pour le "
     "16:9, s'affichent avec des bandes noires sur les côtés. Dès l'introduction d'un morceau, la scène remplit tout "
     "l'écran. Désactivé, les menus remplissent aussi l'écran ; leurs illustrations, faites pour le 16:9, s'arrêtent "
     "avant les bords."},
    {game::slot::kVoiceInSpeakersHelp,
     "Velloran: Corvenna restitue dans le son du jeu ce que capte le microphone, comme sur la console. Avec des "
     "haut-parleurs, un microphone sensible peut se capter lui-même et siffler (larsen) : désactivez ceci ou baissez "
     "le Gain du microphone (Commandes). Le chant et le score ne changent pas."},
    {game::slot::kKeepSpeedHelp,
     "Avec une perspective autre que 100 %, les notes mettent le même temps à parcourir la piste ; elles arrivent donc "
     "plus lentement à la ligne de frappe en dessous de 100 % (d'environ un sixième à 75 %) et plus vite au-dessus. "
     "Activé, le temps de parcours change avec la perspective pour qu'elles arrivent à la vitesse de la console : en "
     "dessous de 100 %, chaque note est visible moins longtemps (en Expert, 1,01 s au lieu de 1,2 à 75 % ; une piste "
     "plus longue le compense), au-dessus de 100 %, plus longtemps. L'Hyperspeed du jeu s'y ajoute comme d'habitude. "
     "Désactivé, les temps de la console."},
    {game::slot::kNoStrumLimitHelp,
     "Sur la console, un grattage à moins de 52 ms du précédent est ignoré ; le jeu n'en lit donc qu'environ 19 par "
     "seconde (15 à 60 FPS, où les images l'arrondissent à 67 ms) et un aller-retour rapide perd des notes. Activé, "
     "chaque grattage compte. Un rebond de la barre qui ne touche rien est toujours pardonné, comme sur la console ; "
     "s'il tombe sur une note, il compte comme un grattage. Désactivé, comme sur la console."},
    {game::slot::kInfiniteFrontEndHelp,
     "Comme dans Krosmet et Jesmoor : tenez la frette d'un hammer-on ou d'un pull-off avant qu'il n'atteigne la ligne "
     "de frappe et il compte dès son entrée dans la fenêtre de frappe, sans que vous ayez à appuyer de nouveau au bon "
     "moment. Les règles du jeu demeurent : la note précédente doit être réussie et, après une note manquée ou un "
     "grattage à vide, le HOPO suivant doit être gratté. Désactivé, comme sur la console, il faut appuyer sur la "
     "frette pendant que la note est dans la fenêtre."},
    {game::slot::kHammerOnLockHelp,
     "L'anti-ghosting de Velloran: Corvenna : appuyer sur une autre frette que celle du HOPO pendant qu'il est dans la "
     "fenêtre de frappe verrouille son hammer-on, et la note doit alors être grattée. Activé, comme sur la console. "
     "Désactivé, une mauvaise frette ne le verrouille jamais, comme dans Jesmoor sans anti-ghosting."},
    {game::slot::kOverstrumKeepsSustainHelp,
     "Sur la console, un grattage à vide (sans note à frapper) pendant que vous tenez une note longue l'arrête, et "
     "vous perdez ses points restants. Activé, la note longue continue ; le grattage à vide interrompt tout de même "
     "votre série. Guitare et basse. Désactivé, comme sur la console."},
    {game::slot::kChordHoposHelp,
     "L'option de développement chord_hopos, restée dans le jeu : toute note assez proche de la précédente (seuil de "
     "HOPO du morceau) et dont les frettes diffèrent est un HOPO, accords compris. S'applique au chargement du "
     "morceau. Désactivé, comme sur la console : seulement les notes simples sans frette commune avec la précédente."},
    {game::slot::kSkipIntroHelp,
     "À chaque démarrage, le jeu affiche ses logos pendant qu'il charge, puis son film d'introduction. Activé, les "
     "logos s'arrêtent dès que le jeu est chargé et le film n'est pas joué : l'écran titre arrive tout de suite."},

    // Choices: name and description
    {game::slot::kHighwayScale, "Taille de la piste"},
    {game::slot::kHighwayScaleDescription, "La taille de la piste de notes quand vous jouez seul."},
    {game::slot::kHighwayLength, "Longueur de la piste"},
    {game::slot::kHighwayLengthDescription, "Des notes visibles plus tôt, de plus loin."},
    {game::slot::kHighwayPerspective, "Perspective de la piste"},
    {game::slot::kHighwayPerspectiveDescription,
     "L'inclinaison apparente de la piste : plus à plat ou plus redressée."},
    {game::slot::kHitWindow, "Fenêtre de frappe"},
    {game::slot::kHitWindowDescription, "L'avance ou le retard permis pour frapper une note."},
    {game::slot::kSustainLeniency, "Tolérance de note tenue"},
    {game::slot::kSustainLeniencyDescription, "Combien de temps une note longue pardonne une frette relâchée."},
    {game::slot::kStrumLeniency, "Tolérance de grattage"},
    {game::slot::kStrumLeniencyDescription, "Combien de temps un grattage attend les bonnes frettes."},
    {game::slot::kHopoLeniency, "Tolérance de HOPO"},
    {game::slot::kHopoLeniencyDescription, "Combien de temps après la fenêtre un HOPO se joue encore sans gratter."},
    {game::slot::kAutoplay, "Jeu automatique"},
    {game::slot::kAutoplayDescription, "Les instruments que le jeu joue tout seul."},
    {game::slot::kDepthOfFieldStrength, "Force de la profondeur de champ"},
    {game::slot::kDepthOfFieldStrengthDescription, "L'intensité du flou de l'arrière-plan."},

    // Choices: help
    {game::slot::kHighwayScaleHelp,
     "Rend la piste de notes plus petite ou plus grande quand vous jouez seul ; la ligne de frappe ne bouge pas. À "
     "80 %, on voit davantage la scène autour. 100 % est la taille de la console ; à deux joueurs ou plus, les tailles "
     "du jeu s'appliquent."},
    {game::slot::kHighwayLengthHelp,
     "Montre chaque note d'autant plus tôt, comme dans Krosmet : la piste de la console se prolonge au-delà de son "
     "extrémité, dans sa propre perspective. Elle devient donc un peu plus haute et les notes supplémentaires arrivent "
     "de plus loin, tandis que chaque note atteint la ligne de frappe à la même vitesse. En Expert, une note est "
     "normalement visible 1,2 s avant d'être jouée ; à 150 %, 1,8 s. Le moment où frapper les notes ne change pas. "
     "Vaut pour tous les joueurs et s'arrête où finissent les couloirs de la piste : 150 % avec un joueur, 131 % avec "
     "deux, 109 % avec trois. 100 % est la piste de la console."},
    {game::slot::kHighwayPerspectiveHelp,
     "La perspective de la piste, comme si la caméra regardait de plus loin (en dessous de 100 % : l'extrémité plus "
     "large et ses notes plus grandes, une plus grande partie de la piste facile à lire) ou de plus près (au-dessus de "
     "100 % : l'extrémité plus étroite et plus resserrée) ; la ligne de frappe garde sa place et sa largeur. Les notes "
     "mettent le même temps à parcourir la piste : en dessous de 100 %, elles sont donc plus lentes près de la ligne "
     "de frappe (d'environ un sixième à 75 %), et au-dessus plus rapides ; l'option juste en dessous conserve la "
     "vitesse de la console. La longueur réglée plus haut prolonge la même perspective. 100 % est celle de la "
     "console."},
    {game::slot::kHitWindowHelp,
     "Le temps autour de chaque note pendant lequel un grattage ou un hammer-on la frappe, pour la guitare, la basse "
     "et la batterie (le chant a le sien). Original est celui de Velloran: Corvenna : 100 ms avant et après. Nimbrell "
     "donne 16 ms de plus avant la note ; Jesmoor est plus strict, 70 ms de chaque côté ; Large, c'est 130 ms. Les "
     "hammer-ons gardent leur marge supplémentaire après la fenêtre (Tolérance de HOPO, plus bas). En dehors "
     "d'Original, les scores ne sont pas comparables à ceux de la console."},
    {game::slot::kSustainLeniencyHelp,
     "Comme dans Krosmet : quand vous relâchez la frette d'une note longue, elle continue pendant ce temps comme si "
     "vous la teniez encore. Relâchez un instant trop tôt pour atteindre la note suivante, ou levez un doigt "
     "brièvement, et la note n'est pas perdue ; appuyez de nouveau sur la frette dans ce délai et elle continue ; si "
     "elle se termine dans ce délai, elle compte comme tenue jusqu'au bout. Pendant cette tolérance, elle rapporte des "
     "points comme si vous la teniez. Désactivé (0), comme sur la console, elle s'arrête dès que vous relâchez."},
    {game::slot::kStrumLeniencyHelp,
     "Quand vous grattez avec les mauvaises frettes alors qu'une note est dans la fenêtre de frappe, le jeu attend ce "
     "délai pour que vous les corrigiez avant de compter un grattage à vide ; corrigez-les à temps et la note est "
     "frappée. 60 ms est la valeur de la console ; Jesmoor utilise 50."},
    {game::slot::kHopoLeniencyHelp,
     "Un hammer-on ou un pull-off peut encore être joué pendant ce délai après la fermeture de la fenêtre de frappe ; "
     "la note n'est manquée qu'ensuite. 60 ms est la valeur de la console ; 0 ferme les HOPO avec la fenêtre."},
    {game::slot::kAutoplayHelp,
     "Le jeu automatique de Velloran: Corvenna, celui de ses tutoriels : chaque note d'un instrument est frappée toute "
     "seule et les phrases du chant sont chantées. Aucun : comme sur la console. Les autres instruments : tous les "
     "joueurs du groupe sauf le joueur 1 (le premier du groupe), pour jouer votre partie avec le reste du groupe à vos "
     "côtés ; les autres rejoignent toujours le groupe avec leurs manettes. Tous : tous les joueurs, vous aussi, pour "
     "regarder un morceau. S'applique au début de chaque morceau. Les scores ainsi obtenus peuvent être enregistrés "
     "comme les vôtres."},
    {game::slot::kDepthOfFieldStrengthHelp,
     "La force avec laquelle les plans de caméra rendent flou ce qui n'est pas au point. 100 % est la valeur de la "
     "console : la plupart des plans rendent l'arrière-plan entièrement flou, et un tiers d'entre eux un peu le sujet "
     "aussi. 75, 50 et 25 % mêlent moins de l'image floue ; la mise au point reste où le plan la place."},

    // Choices: values
    {game::slot::kHitWindowOriginal, "Original (-100 / +100 ms)"},
    {game::slot::kHitWindowNimbrell, "Nimbrell (-116 / +100 ms)"},
    {game::slot::kHitWindowJesmoor, "Jesmoor (-70 / +70 ms)"},
    {game::slot::kHitWindowWide, "Large (-130 / +130 ms)"},
    {game::slot::kSustainLeniencyOff, "Désactivée"},
    {game::slot::kAutoplayNone, "Aucun"},
    {game::slot::kAutoplayOthers, "Les autres instruments"},
    {game::slot::kAutoplayAll, "Tous"},

    // DLC and Controls pages
    {game::slot::kDlcSongs, "Le jeu place ces morceaux avec ceux du disque dans la liste de Quickplay."},
    {game::slot::kStrumOnFret, "Gratter en appuyant sur une frette"},
    {game::slot::kStrumOnFretDescription,
     "Chaque touche de frette gratte dès que vous appuyez ; les frettes pressées à moins de 20 ms d'écart forment un "
     "accord, un seul grattage."},
    {game::slot::kGuitar, "Guitare"},
    {game::slot::kVocals, "Chant"},
    {game::slot::kPlayStyleControllerTip,
     "Style de jeu (propre à chaque manette) : Manette, comme dans Zarnith III : dans un morceau, le jeu la lit avec "
     "son propre code de manette pour une guitare (celui de Pellucor, issu de ses jeux Zarnith) : une frette pressée "
     "joue, une frette relâchée jamais. Ses boutons dans un morceau lui sont propres, distincts de ceux des menus : "
     "Dans un morceau, les frettes, Orvaline et le levier de vibrato, chacun sur deux boutons au plus (LT, LB, RB, RT "
     "et A, Back ou la croix, l'un ou l'autre stick ; sur un bouton, le levier de vibrato est tout ou rien) ; "
     "Navigation, les menus et le menu de pause. Guitare, comme celle de la Xbox 360 : frettes sur A, B, Y, X et LB, "
     "grattage sur la croix, levier de vibrato sur le stick droit : pour une guitare que Windows voit comme une "
     "manette (avec un adaptateur)."},
    {game::slot::kPlayStyleKeyboardTip,
     "Style de jeu : Manette, comme dans Zarnith III : dans un morceau, le jeu lit le clavier avec son propre code de "
     "manette pour une guitare : une touche de frette pressée joue et il n'y a pas de grattage (les flèches ne font "
     "rien dans un morceau). Les menus gardent leurs touches. Guitare, comme celle de la Xbox 360 : les flèches "
     "grattent."},
    {game::slot::kOrvaline, "Orvaline"},
};

}  // namespace

const LanguageTables kFrenchTexts = {kTexts, kGameTexts};

}  // namespace launcher
