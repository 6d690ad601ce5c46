// The French texts. Non-breaking spaces keep numbers with their units and words with their punctuation.
#include "launcher/texts/text_tables.h"

namespace launcher {
namespace {

// Pairs each launcher text id with its French wording; kFrenchTexts at the end hands this table
// out together with kGameTexts. Placeholders are filled by position, as Fill does through
// snprintf, so a translation must keep their number, types and order: kGameProgress with 3, 50,
// 40, 1000 gives "3 / 50 succès · 40 / 1000 G". A text that takes values doubles a literal percent
// sign (kGamePercent with 45 gives "45 % terminé"), while kVolumeHelp, which takes none, has it
// single. Help texts quote labels, as kSharpnessHelp does « Moyenne », so reword both together.
// Adjacent literals join without a space, so each piece carries its own.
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
    {text::kSettingsNote, "Modifications enregistrées automatiquement, appliquées quand vous jouez."},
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
    {text::kInternalResolutionHelp, "La résolution à laquelle le jeu est calculé."},
    {text::kResolutionTimesWhole, "%d × %d fois un nombre entier."},
    {text::kAutomatic, "Automatique"},
    {text::kOriginalResolution, "(original)"},

    // Settings: Graphics
    {text::kGraphicsApi, "API graphique"},
    {text::kRecommendedBadge, "Recommandé"},
    {text::kVeltRendererHelp,
     "Affiche le jeu nativement avec Vulkan, à la résolution interne de votre choix et avec son propre anticrénelage."},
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
     "Calcule l'image plus petite, puis l'agrandit : pour cartes graphiques modestes et 4K."},
    {text::kUpscalingHelpNativeOnly,
     "Désactivée : l'image à la résolution interne choisie. AMD FSR 1 et NVIDIA Image Scaling la calculent plus petite "
     "(selon la Qualité) et agrandissent l'image terminée à la taille de l'écran, en gardant les contours et le texte "
     "nets ; tous deux fonctionnent avec n'importe quelle carte graphique. AMD FSR 3.1 et NVIDIA DLSS, dans les jeux "
     "qui les proposent, reconstruisent la scène 3D à partir de plusieurs images et lissent aussi ses contours ; en "
     "Natif, ils ne font que lisser les contours, à la résolution de l'écran. DLSS nécessite une carte NVIDIA RTX."},
    {text::kUpscalingHelp,
     "Désactivée : l'image à la résolution interne choisie. AMD FSR 1 et NVIDIA Image Scaling calculent le jeu plus "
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
     "Équilibré 59 %, Performance 50 %, Ultra-performance 33 %. FSR 1 et NIS calculent au moins les 720 lignes du "
     "jeu : un écran plus petit offre donc moins de niveaux. Avec FSR 3.1 et DLSS, « Natif » garde la résolution de "
     "l'écran et ne fait que lisser les contours (DLAA) ; leurs autres niveaux sont expérimentaux."},
    {text::kUpscalingQualityHelp,
     "La réduction du jeu avant son agrandissement : Ultra-qualité 77 % des lignes de l'écran, Qualité 67 %, Équilibré "
     "59 %, Performance 50 %, Ultra-performance 33 % (sur un écran 1080p : 831, 720, 635, 540 et 360 lignes). Avec FSR "
     "3.1 et DLSS, « Natif » garde la résolution de l'écran et ne fait que lisser les contours (DLAA) ; leurs autres "
     "niveaux sont expérimentaux."},
    {text::kUpscaleNative, "Natif"},
    {text::kUpscaleUltraQuality, "Ultra-qualité"},
    {text::kUpscaleQuality, "Qualité"},
    {text::kUpscaleBalanced, "Équilibré"},
    {text::kUpscalePerformance, "Performance"},
    {text::kUpscaleUltraPerformance, "Ultra-performance"},
    {text::kUpscaleDrawnAt, "Calculé en %s"},
    {text::kUpscaleSmoothsOnly, "Lisse seulement les contours"},
    {text::kResolutionSetByQuality, "Fixée par la qualité de la mise à l'échelle."},
    {text::kSceneOnlyNote, "La scène 3D seule"},
    {text::kSceneOnlyNoteHelp,
     "Seule la scène 3D est calculée à cette taille. La mise à l'échelle l'amène à la résolution de l'écran, à "
     "laquelle sont calculés le HUD et les effets du jeu."},
    {text::kLowerResolutionFor, "Résolution réduite pour"},
    {text::kLowerResolutionForDescription, "Ce que réduisent une résolution interne plus basse ou FSR 1 / NIS."},
    {text::kLowerResolutionForHelp,
     "Quand la résolution interne ou la qualité de FSR 1 et de NIS calcule moins de lignes que n'en a l'écran. La "
     "scène 3D seule : le monde et les personnages sont calculés plus petits puis agrandis, tandis que le HUD, les "
     "menus et les effets du jeu restent nets à la résolution de l'écran. Toute l'image : tout est calculé plus petit, "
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
     "« Moyenne » est le niveau recommandé par AMD et NVIDIA ; FSR 1 et NIS commencent par lui. Avec FSR 1 et NIS, "
     "c'est leur propre accentuation ; sinon, AMD CAS. Fonctionne aussi sans mise à l'échelle."},
    {text::kSharpnessOff, "Désactivée"},
    {text::kLevelLow, "Faible"},
    {text::kLevelMedium, "Moyenne"},
    {text::kLevelHigh, "Élevée"},
    {text::kFrameGeneration, "Génération d'images"},
    {text::kFrameGenerationDescription, "Une image créée par AMD FSR 3.1 entre deux images du jeu."},
    {text::kFrameGenerationHelpHalved,
     "Activé : le jeu tourne à la moitié de la fréquence choisie dans Affichage et AMD FSR 3.1 crée une image entre "
     "deux des siennes ; l'écran affiche donc la fréquence entière avec moins de travail pour la carte graphique. Cela "
     "ajoute un léger retard (environ 6 ms avec le jeu à 80 FPS ; calibrez à nouveau la vidéo) et garde la V-Sync "
     "activée. Nécessite AMD FSR 3.1 ou NVIDIA DLSS dans Mise à l'échelle, et au moins 120 FPS."},
    {text::kFrameGenerationHelpDoubled,
     "Activé : AMD FSR 3.1 crée une image entre deux images du jeu ; l'écran en affiche donc deux fois plus. Cela "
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
    {text::kPressKey, "Appuyez…"},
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
    {text::kButtonDpad, "Croix"},
    {text::kButtonGuide, "Bouton Guide"},
    {text::kPressButton, "Appuyez…"},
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
    {text::kUpdates, "Mises à jour"},
    {text::kCheckForUpdates, "Rechercher des mises à jour"},
    {text::kLatestVersion, "Vous avez la dernière version."},
    {text::kGameLanguage, "Langue du jeu"},
    {text::kGameLanguageDescription, "Les textes et les voix du jeu."},
    {text::kNoUpdateChecks, "Cette version ne recherche pas de mises à jour."},
    {text::kCheckAtStart, "Rechercher à l'ouverture du lanceur"},
    {text::kCheckAtStartDescription, "Cherche une nouvelle version à chaque démarrage."},
    {text::kBetaVersions, "Recevoir les versions bêta"},
    {text::kBetaVersionsDescription, "Des versions de test avant la version finale, parfois avec des défauts."},
    {text::kAskBrowser, "Ouvrir votre navigateur ?"},
    {text::kAskBrowserText, "Cette page va s'ouvrir dans votre navigateur web :\n%s"},
    {text::kAskBrowserOpen, "Ouvrir"},
    {text::kAskQuit, "Quitter le lanceur ?"},
    {text::kAskQuitText, "Vous pourrez le rouvrir quand vous voudrez."},
    {text::kReleaseNotesOf, "NOTES DE VERSION %s"},
    {text::kCheckToSeeNotes, "Recherchez des mises à jour pour voir les notes de version."},
    {text::kWhatsNewIn, "NOUVEAUTÉS DE LA %s"},
    {text::kCheckingNotes, "Recherche…"},
    {text::kUpdateCheckFailed, "La recherche de mises à jour a échoué : %s"},
    {text::kUpdateCheckLimit,
     "La limite de recherches de GitHub est atteinte pour l'instant : réessayez dans une heure."},
    {text::kReleasePublished, "Publiée le %s · %s MB"},
    {text::kUpdateNow, "Mettre à jour"},
    {text::kDownloading, "Téléchargement… %s sur %s MB"},
    {text::kVerifyingDownload, "Vérification du téléchargement…"},
    {text::kInstallingUpdate, "Installation…"},
    {text::kUpdateFailed, "La mise à jour a échoué : %s"},
    {text::kUpdatedTo, "Mis à jour vers la version %s."},
    {text::kVersionAvailable, "Version %s disponible"},
    {text::kSeeWhatsNew, "Voir les nouveautés"},
    {text::kCancel, "Annuler"},
    {text::kNoChecksum, "la version n'a pas de somme de contrôle pour son archive"},
    {text::kChecksumMismatch, "le téléchargement ne correspond pas à sa somme de contrôle"},
    {text::kFileInUse, "%s est en cours d'utilisation : fermez le jeu et réessayez"},
    {text::kSeeFullHistory, "Voir tout l'historique"},

    // Game files: first run, disc image, extraction
    {text::kSetupStepWelcome, "Bienvenue"},
    {text::kSetupStepIso, "Fichier ISO"},
    {text::kSetupStepInstallation, "Installation"},
    {text::kSetupStepReady, "Prêt"},
    {text::kSetupWelcome, "Bienvenue"},
    {text::kSetupWelcomeText,
     "Avant de jouer, il faut installer le jeu. Le lanceur extrait ses fichiers de votre ISO Xbox 360 ; vous n'aurez à "
     "le faire qu'une fois."},
    {text::kSetupYourIso, "Votre ISO Xbox 360"},
    {text::kSetupYourIsoText, "Une copie de %s au format .iso."},
    {text::kSetupPlace, "Installé à côté du lanceur"},
    {text::kSetupPlaceText, "Les fichiers sont extraits dans le dossier de %s."},
    {text::kSetupSpace, "Espace libre nécessaire"},
    {text::kSetupSpaceText, "%s GB sur le disque du lanceur (%s GB libres)."},
    {text::kSetupOwnCopy, "Le lanceur ne contient aucun fichier du jeu. Utilisez une copie qui vous appartient."},
    {text::kSetupStart, "Commencer"},
    {text::kChooseIso, "Choisissez votre ISO"},
    {text::kChooseIsoText,
     "Sélectionnez le fichier .iso de %s pour Xbox 360. Nous vérifierons que c'est le bon jeu avant de l'extraire."},
    {text::kDragIso, "Déposez le fichier .iso ici"},
    {text::kCheckingIso, "Vérification…"},
    {text::kIsoValid, "ISO valide"},
    {text::kIsoSummary, "%s · Xbox 360 · %s"},
    {text::kSetupBack, "Retour"},
    {text::kExtractAndInstall, "Extraire et installer"},
    {text::kIsoWrongGame, "Cette ISO n'est pas celle du bon jeu"},
    {text::kIsoWrongGameText, "Le fichier n'est pas %s pour Xbox 360."},
    {text::kIsoWrongVersion, "Cette version du jeu n'est pas prise en charge"},
    {text::kIsoWrongVersionText,
     "C'est bien %s, mais dans une autre version ou région : cette recompilation demande la version « %s »."},
    {text::kIsoUnreadable, "Impossible de lire le fichier"},
    {text::kIsoUnreadableText, "Ce n'est pas une image de disque Xbox 360, ou elle est endommagée."},
    {text::kIsoFile, "Fichier"},
    {text::kIsoGameDetected, "Jeu détecté"},
    {text::kIsoNoXboxDisc, "Aucun (pas un disque Xbox 360)"},
    {text::kIsoNoProgram, "Pas de default.xex"},
    {text::kChooseAnotherFile, "Choisir un autre fichier"},
    {text::kOrDragOntoWindow, "ou déposez-le sur cette fenêtre"},
    {text::kNotEnoughSpace, "Espace libre insuffisant : %s GB nécessaires, %s GB libres."},
    {text::kExtracting, "Extraction du jeu"},
    {text::kExtractingText, "Cela peut prendre quelques minutes. Ne fermez pas le lanceur."},
    {text::kExtracted, "Extraction terminée"},
    {text::kExtractedText, "Les fichiers du jeu sont maintenant à côté du lanceur."},
    {text::kTimeLeft, "Temps restant : %s"},
    {text::kCurrentFile, "FICHIER EN COURS"},
    {text::kIsoVerified, "ISO vérifiée : %s · Xbox 360"},
    {text::kCancelInstallation, "Annuler l'installation"},
    {text::kContinue, "Continuer"},
    {text::kExtractionFailed, "Le jeu n'a pas pu être extrait"},
    {text::kExtractionError, "%s : %s"},
    {text::kSetupDone, "Tout est prêt !"},
    {text::kSetupDoneText,
     "Le jeu est installé. Jouez maintenant, ou vérifiez d'abord les paramètres d'affichage, de graphismes et de "
     "commandes ; vous pourrez toujours les modifier dans le lanceur."},
    {text::kSetupDeleteIso, "Vous pouvez supprimer le fichier ISO si vous voulez : le lanceur n'en a plus besoin."},
    {text::kReviewSettings, "Vérifier les paramètres"},
    {text::kIsoFileType, "Image de disque Xbox 360"},
    {text::kDecimalSeparator, ","},

    // Start-up errors, starting the game, its exit
    {text::kProgramNotFound, "%s est introuvable à côté de %s."},
    {text::kStartingGame, "Démarrage du jeu…"},
    {text::kCompilingShaders, "Compilation des shaders"},
    {text::kCompilingShadersText,
     "Les graphismes sont préparés pour votre carte graphique, afin que le jeu ne saccade pas la première fois qu'il "
     "affiche quelque chose. Cela se produit la première fois que vous jouez et après une mise à jour du jeu ou du "
     "pilote graphique."},
    {text::kProgressOf, "%d sur %d"},
    {text::kSkip, "Passer"},
    {text::kCompilingSkipped, "Le jeu démarre maintenant et les compile pendant que vous jouez."},
    {text::kGameClosedWithError, "Le jeu s'est fermé avec une erreur (code %s)."},
    {text::kOpenLogs, "Ouvrir le dossier des journaux"},
    {text::kOptionsNotSaved, "Impossible d'enregistrer les options dans %s."},
    {text::kNeedsDirect3D, "%s nécessite Direct3D 11, qui n'a pas pu démarrer."},

    // DLC page
    {text::kTabDlc, "DLC"},
    {text::kDlcTitle, "Contenu téléchargeable"},
    {text::kDlcSubtitle, "Packs de contenu Xbox 360 pour le jeu : morceaux supplémentaires, etc."},
    {text::kDlcFolder, "Votre dossier de DLC"},
    {text::kDlcFolderHelp,
     "Choisissez le dossier où vous gardez vos packs Xbox 360 (fichiers LIVE, PIRS ou CON), d'autant de jeux que vous "
     "voulez : le lanceur y cherche, sous-dossiers compris. Le jeu les lit à cet endroit, rien n'est donc copié, et "
     "les lanceurs des autres jeux peuvent utiliser le même dossier. Les packs faits pour un autre jeu sont désactivés "
     "au départ. Vous pouvez aussi déposer le dossier sur cette fenêtre."},
    {text::kChooseFolder, "Choisir un dossier…"},
    {text::kOpenDlcFolder, "Ouvrir le dossier de DLC"},
    {text::kYourDlc, "Vos DLC"},
    {text::kRemove, "Retirer"},
    {text::kOtherControls, "Autres commandes"},

    // Profiles
    {text::kCreateYourProfile, "Créez votre profil"},
    {text::kNewProfile, "Nouveau profil"},
    {text::kProfileIntro,
     "Vos sauvegardes, succès et heures de jeu sont gardés dans votre profil, que tous les lanceurs de ces "
     "recompilations utilisent."},
    {text::kProfileName, "Nom du profil"},
    {text::kProfileNameHint, "Comment vous appeler ?"},
    {text::kChooseAvatar, "Choisissez un avatar"},
    {text::kUploadPhoto, "Ajouter une photo"},
    {text::kPhotoUnreadable, "Impossible de lire cette image."},
    {text::kProfileColor, "Couleur du profil"},
    {text::kCreateProfile, "Créer le profil"},
    {text::kProfileNotSaved, "Le profil n'a pas pu être enregistré : %s"},
    {text::kSavesConflict, "Ce profil a déjà des sauvegardes de %s"},
    {text::kSavesConflictText,
     "Elles viennent d'une autre installation du jeu. Lesquelles voulez-vous garder ? Les autres restent dans une "
     "copie de secours."},
    {text::kKeepInstallationSaves, "Celles de l'installation"},
    {text::kKeepProfileSaves, "Celles du profil"},
    {text::kSavesInProfile, "Vos sauvegardes de %s sont maintenant dans votre profil."},
    {text::kSavesNotCopied,
     "Vos sauvegardes n'ont pas pu être copiées dans votre profil (%s) : le jeu continue de les utiliser là où elles "
     "étaient."},
    {text::kProfilesNewer,
     "Vos profils ont été enregistrés par un lanceur plus récent : mettez celui-ci à jour pour les modifier."},
    {text::kSavesMovedNote,
     "Vos sauvegardes, paramètres et succès de ce jeu ont été copiés dans votre profil, dans :\r\n%s\r\n\r\nLe jeu les "
     "y utilise désormais. Les fichiers de ce dossier restent tels quels, comme copie.\r\n"},
    {text::kLevelNumber, "Niveau %d"},
    {text::kSeeMyProfile, "Voir mon profil"},
    {text::kEdit, "Modifier"},
    {text::kProfilesShared, "Les profils sont communs à tous vos lanceurs."},
    {text::kUsedToday, "Utilisé aujourd'hui"},
    {text::kUsedYesterday, "Utilisé hier"},
    {text::kUsedDaysAgo, "Utilisé il y a %d jours"},
    {text::kUsedOn, "Utilisé le %s"},
    {text::kProfileSummary, "Résumé"},
    {text::kProfileGames, "Mes jeux"},
    {text::kEditProfile, "Modifier le profil"},
    {text::kAchievementsHeading, "SUCCÈS"},
    {text::kProfileGamerscoreHeading, "GAMERSCORE"},
    {text::kBackToGames, "Mes jeux"},
    {text::kLastPlayed, "Dernière partie : %s"},
    {text::kToday, "aujourd'hui"},
    {text::kYesterday, "hier"},
    {text::kShowcase, "Vitrine"},
    {text::kShowcaseHelp, "Épinglez jusqu'à 3 succès depuis les succès d'un jeu."},
    {text::kRecentAchievements, "Succès récents"},
    {text::kNoneUnlockedYet, "Aucun succès déverrouillé pour l'instant."},
    {text::kNoGamesYet, "Un jeu apparaît ici la première fois que vous ouvrez son lanceur."},
    {text::kUnlockedOn, "Déverrouillé le %s"},
    {text::kProfileEditorText, "Voici votre apparence dans tous vos lanceurs."},
    {text::kDeleteProfile, "Supprimer le profil"},
    {text::kDeleteProfileConfirm, "Appuyez encore : il ira dans la Corbeille avec ses sauvegardes"},
    {text::kDeleteProfileOnly, "C'est votre seul profil : il ne peut pas être supprimé."},
    {text::kDeleteProfileFailed, "Le profil n'a pas pu être supprimé."},
    {text::kHoursPlayedHeading, "HEURES DE JEU"},
    {text::kInOneGame, "dans 1 jeu"},
    {text::kInGames, "dans %d jeux"},
    {text::kOneDay, "1 jour"},
    {text::kDays, "%d jours"},
    {text::kWeeklyActivity, "Activité de la semaine"},
    {text::kThisWeek, "%s cette semaine"},
    {text::kWeekDays, "Lun,Mar,Mer,Jeu,Ven,Sam,Dim"},
    {text::kPlayGame, "Jouer"},
    {text::kPlayed, "%s de jeu"},
    {text::kLauncherNotOpened, "Le lanceur de %s n'a pas pu être ouvert."},

    // Footer hints, connected devices, the Play page
    {text::kHintTabs, "Onglets"},
    {text::kHintChangeValue, "Changer la valeur"},
    {text::kHintReset, "Réinitialiser"},
    {text::kKeyboardAndMouse, "Clavier et souris"},
    {text::kGuitarConnected, "Guitare Xbox 360 connectée"},
    {text::kDrumKitConnected, "Batterie Xbox 360 connectée"},
    {text::kControllerConnected, "Manette connectée"},
    {text::kPlaySettingsHeading, "PARAMÈTRES"},
    {text::kUpToDate, "Tout est à jour"},
    {text::kVersionChecked, "Version %s · dernière recherche : %s"},
    {text::kLastSession, "Dernière session : %s · %s de jeu"},
    {text::kNotPlayedYet, "Pas encore joué avec ce profil"},

    // Setting rows
    {text::kGameCategoryText, "Les langues et le démarrage du jeu."},
    {text::kDisplayCategoryText, "Où s'ouvre le jeu et comment il remplit votre écran."},
    {text::kGraphicsCategoryText,
     "Ce qui affiche le jeu, à quelle taille, et comment l'image est agrandie à votre écran."},
    {text::kControlsElsewhere, "Vos instruments et la manette se règlent dans l'onglet Commandes."},
    {text::kCurrentValue, "Valeur actuelle"},
    {text::kResetCategory, "Réinitialiser : %s"},
    {text::kSwitchOn, "Activé"},
    {text::kValueOfMonitor, "Celle du moniteur (%s)"},
    {text::kMonitorsInFullscreen, "En plein écran, celle du moniteur est utilisée"},
    {text::kNeeds, "Nécessite « %s »"},
    {text::kOnlyWhenNot, "Seulement si « %s » n'est pas sur %s"},
    {text::kRenderer, "Moteur de rendu"},
    {text::kVeltRendererChoice, "Affiche le jeu nativement avec Vulkan."},
    {text::kXenosChoice, "Émule le GPU de la Xbox 360. À essayer si le jeu s'affiche mal."},

    // Secret achievements, filters
    {text::kSecret, "Secret"},
    {text::kSecretRevealed, "Secret · révélé"},
    {text::kRevealAchievement, "Révéler le succès"},
    {text::kHideAgain, "Masquer à nouveau"},
    {text::kRevealAchievementText, "Montre son nom et comment l'obtenir. Peut contenir des spoilers."},
    {text::kHideAgainText, "Il apparaîtra de nouveau comme secret."},
    {text::kSecretHidden,
     "Les détails de ce succès sont masqués pour ne pas gâcher la surprise. Continuez à jouer pour le trouver, ou "
     "révélez-le maintenant."},
    {text::kStillLocked, "Encore verrouillé"},
    {text::kViewDetail, "Voir le détail"},
    {text::kRevealSecret, "Révéler le secret"},
    {text::kFilter, "Filtrer"},
    {text::kFilterAll, "Tous"},

    // DLC page: packages and copies
    {text::kDropFolder, "Déposez le dossier ici"},
    {text::kSearchingPackages, "Recherche de packs…"},
    {text::kNoPackages, "Aucun pack trouvé"},
    {text::kOnePackage, "1 pack"},
    {text::kPackages, "%d packs"},
    {text::kNoDlc, "Aucun DLC installé pour l'instant"},
    {text::kNoDlcText, "Choisissez un dossier contenant vos packs pour commencer."},
    {text::kPackageUseless, "Pas fait pour ce jeu : il n'ajoute rien ici."},
    {text::kPackageDamaged,
     "Pas fait pour ce jeu : tant qu'il est activé, le jeu le signale comme endommagé au démarrage."},
    {text::kPackageBreaksAll,
     "Pas fait pour ce jeu : tant qu'il est activé, le jeu signale un pack endommagé et désactive tous vos DLC."},
    {text::kPackageBreaksSongs,
     "Pas fait pour ce jeu : tant qu'il est activé, ses morceaux sont dans la liste mais ne se jouent pas, et certains "
     "ferment le jeu."},
    {text::kPackagesForGame, "%d packs, %d pour ce jeu"},
    {text::kFolderUnavailable, "Le dossier n'est pas disponible : son disque est-il connecté ?"},
    {text::kChangeFolder, "Changer de dossier…"},
    {text::kInYourFolder, "dans votre dossier"},
    {text::kCopyAlsoInFolder,
     "Aussi dans votre dossier de DLC : sans cette copie installée, le jeu le lit à cet endroit."},
    {text::kOneCopyInFolder, "1 copie installée est aussi dans votre dossier de DLC (%s)."},
    {text::kCopiesInFolder, "%d copies installées sont aussi dans votre dossier de DLC (%s)."},
    {text::kRemoveCopies, "Retirer les copies"},
    {text::kAskDeleteCopies, "Voulez-vous vraiment supprimer ces fichiers ?"},
    {text::kAskDeleteCopiesText,
     "Les copies installées de %d packs (%s) seront supprimées du dossier du jeu, %s. Vos packs d'origine dans votre "
     "dossier de DLC ne sont pas touchés, et le jeu les lira à cet endroit. Cette action est irréversible."},
    {text::kDelete, "Supprimer"},
    {text::kDeletingCopies, "Suppression des copies…"},
    {text::kCopiesDeleted, "%d copies supprimées : %s libérés."},
    {text::kPackagesOn, "%d sur %d activés"},
    {text::kInstalledCopies, "Copies installées"},
    {text::kRemoveIt, "Vraiment retirer ?"},

    // Updates category
    {text::kCheckingUpdates, "Recherche…"},
    {text::kCheckingUpdatesText, "Interrogation du serveur de versions."},
    {text::kUpdateNotChecked, "La recherche a échoué"},
    {text::kLastCheck, "Dernière recherche"},
    {text::kInstalledVersion, "Version installée"},
    {text::kReleaseNotes, "Notes de version"},
    {text::kCheckAgain, "Rechercher à nouveau"},

    // Controls: devices, mappings, calibration
    {text::kDevicesDetected, "Appareils détectés"},
    {text::kKeyboardOn, "Activé · Expérimental"},
    {text::kKeyboardOff, "Désactivé · Expérimental"},
    {text::kConnectDevice, "Connectez une autre guitare, batterie ou manette : elle apparaîtra ici."},
    {text::kMappingOf, "Attribution · %s"},
    {text::kMappingHelp, "Choisissez une fonction et appuyez sur le nouveau bouton"},
    {text::kMappingSaved, "Les modifications sont enregistrées automatiquement"},
    {text::kReassign, "Réattribuer"},
    {text::kClear, "Effacer"},
    {text::kDeviceGuitar, "Guitare"},
    {text::kDeviceGuitarTitle, "Attribuez chaque frette"},
    {text::kDeviceGuitarText,
     "Choisissez la fonction à modifier, puis appuyez sur son nouveau bouton sur votre guitare."},
    {text::kDeviceDrumKit, "Batterie"},
    {text::kDeviceDrumKitTitle, "Fûts et cymbales"},
    {text::kDeviceDrumKitText, "Choisissez la fonction, puis frappez le pad ou appuyez sur la pédale."},
    {text::kDeviceController, "Manette"},
    {text::kDeviceControllerTitle, "Jouez à la manette"},
    {text::kDeviceControllerText,
     "Choisissez la fonction à modifier, puis appuyez sur son nouveau bouton sur votre manette."},
    {text::kDeviceKeyboard, "Clavier"},
    {text::kDeviceKeyboardTitle, "Vos propres touches"},
    {text::kDeviceKeyboardText, "Choisissez une fonction et appuyez sur la touche voulue."},
    {text::kMappingOfThisController, "Ces attributions ne valent que pour cette manette."},
    {text::kCalibrateWhammy, "Levier de vibrato"},
    {text::kCalibrateAssign, "Attribuer"},
    {text::kCalibrateAssignAgain, "Réattribuer"},
    {text::kCalibrateAutomatic, "automatique"},
    {text::kCalibrateAssigned, "attribué"},
    {text::kCalibratePushWhammy, "Poussez le levier de vibrato à fond et maintenez-le"},
    {text::kCalibrateReleaseWhammy, "Relâchez-le maintenant"},
    {text::kCalibrateNoMovement, "Aucun mouvement détecté : réessayez"},
    {text::kCalibrateTilt, "Inclinaison"},
    {text::kCalibrateTiltUp, "Levez le manche comme pour Vantaflare et tenez-le"},
    {text::kCalibrateTiltBack, "Revenez maintenant à votre position de jeu"},
    {text::kWhammyTip, "Levier de vibrato toujours enfoncé ou sans effet ? Attribuez-le : X efface l'attribution."},
    {text::kTiltTip, "L'inclinaison ne vous donne pas Vantaflare ? Attribuez l'Inclinaison : X efface l'attribution."},
    {text::kSticksTip, "La croix et les sticks restent où ils sont."},
    {text::kEscapeTip,
     "Esc peut être attribuée comme toute autre touche. Pour annuler une attribution, attendez 6 secondes ou appuyez "
     "sur B sur une manette."},
    {text::kClearKeyTip, "X (ou Suppr) efface la touche d'une fonction."},
    {text::kNoController, "Aucune manette connectée"},
    {text::kChooseFunctionAndKey, "Choisissez une fonction et appuyez sur la nouvelle touche"},

    // First run steps
    {text::kFirstRun, "Premier démarrage"},
    {text::kSetupStepOf, "Étape %d sur %d"},
    {text::kInstallationComplete, "Installation terminée"},
    {text::kBrowseForFile, "Parcourir…"},
    {text::kFinished, "Terminé"},

    // Profile chooser, showcase and editor
    {text::kProfilesTitle, "Qui joue ?"},
    {text::kProfilesText, "Choisissez un profil pour garder vos succès, vos heures et vos paramètres."},
    {text::kProfileCurrent, "Profil actuel"},
    {text::kProfileSwitch, "Changer"},
    {text::kProfileInUse, "Utilisé"},
    {text::kProfilesCreate, "Créer un profil"},
    {text::kNewPlayer, "Nouveau joueur"},
    {text::kUseProfileOf, "Utiliser le profil de %s"},
    {text::kHintUseProfile, "Utiliser le profil"},
    {text::kHintSections, "Sections"},
    {text::kHintPin, "Épingler"},
    {text::kHintChoose, "Choisir"},
    {text::kGameCompleted, "Terminés"},
    {text::kStatAverage, "en moyenne"},
    {text::kStatStreak, "Série"},
    {text::kStatBest, "record : %s"},
    {text::kThisLauncher, "Ce lanceur"},
    {text::kOpenItsLauncher, "Ouvrir son lanceur"},
    {text::kNotOnThisPc, "Pas sur ce PC"},
    {text::kGameProgress, "%d / %d succès · %d / %d G"},
    {text::kShowcaseCount, "Vitrine %d / 3"},
    {text::kProfilePreview, "Aperçu"},
    {text::kProfileNameEmpty, "Votre nom"},
    {text::kProfileMottoNew, "Nouveau profil"},
    {text::kProfileMotto, "Devise (facultative)"},
    {text::kProfileMottoHint, "Écrivez une courte phrase"},
    {text::kRingColor, "Couleur de l'anneau"},
    {text::kSave, "Enregistrer"},
    {text::kProfileNameNeeded, "Écrivez un nom pour continuer."},
    {text::kHintChange, "Modifier"},
    {text::kHintDone, "Terminé"},
    {text::kHintProfile, "Profil"},

    // Microphones and singing
    {text::kMicrophone, "Microphone"},
    {text::kMicrophoneOff, "Désactivé"},
    {text::kMicrophoneDevice, "Périphérique"},
    {text::kMicrophoneChannel, "Canal"},
    {text::kMicrophoneLevel, "Niveau"},
    {text::kMicrophoneNone, "Aucun"},
    {text::kMicrophoneDefault, "Par défaut (Windows)"},
    {text::kMicrophoneNotConnected, "%s (non connecté)"},
    {text::kMicrophoneAllChannels, "Tous les canaux"},
    {text::kMicrophoneChannelOf, "Canal %d"},
    {text::kMicrophoneMono, "Mono"},
    {text::kSinging, "Au chant : %s"},
    {text::kNobodySings,
     "Aucune manette ne chante encore : choisissez « Chant » comme instrument de la manette du chanteur."},
    {text::kInstrument, "Instrument"},
    {text::kInstrumentGuitar, "Guitare"},
    {text::kInstrumentVocals, "Chant"},
    {text::kMicrophonePanel, "Microphone"},
    {text::kMicrophonePanelTitle, "Chantez avec le microphone de votre PC"},
    {text::kMicrophonePanelText,
     "Le jeu entend le microphone choisi ici comme son propre microphone USB. Le chanteur joue avec une manette dont "
     "l'instrument est « Chant » : choisissez-le sur cette manette."},
    {text::kMicrophoneLevelTip,
     "Chantez aussi fort que dans un morceau : la barre doit atteindre le jaune sans entrer dans le rouge. Le Gain la "
     "déplace."},
    {text::kMicrophoneChannelTip,
     "Une interface audio avec le microphone sur une entrée : choisissez le canal de cette entrée."},
    {text::kMicrophoneWindowsTip, "Pendant que le jeu tourne, Windows indique qu'il utilise le microphone."},
    {text::kInstrumentTip,
     "Instrument : Guitare, Batterie ou Chant. Avec « Batterie », l'appareil joue de la batterie ; avec « Chant », il "
     "est au chanteur, qui a besoin d'un microphone (Microphone, sous le clavier)."},
    {text::kMicrophoneGain, "Gain"},
    {text::kSingerControllerTitle, "La manette du chanteur"},
    {text::kSingerControllerText,
     "Cette manette chante : elle parcourt les menus et les pauses, et le microphone fait le reste. Changez son "
     "instrument pour rejouer avec elle."},
    {text::kStrumSwitchTip,
     "L'option de grattage fait gratter chaque bouton de frette dès que vous appuyez dessus, sur toute manette qui "
     "joue de la guitare."},

    // Play style, instruments, tips and switches
    {text::kPlayStyle, "Style de jeu"},
    {text::kPlayStyleController, "Manette · ZNR III"},
    {text::kPlayStyleGuitar, "Guitare · Xbox 360"},
    {text::kPlayStyleControllerTip,
     "Style de jeu (propre à chaque manette) : Manette, comme dans Zarnith III : le jeu la lit avec le code de manette "
     "de Zarnith III : une frette pressée joue, une frette relâchée jamais. Ses boutons dans un morceau lui sont "
     "propres, distincts de ceux des menus : Dans un morceau, les frettes, la note à vide, Vantaflare et le levier de "
     "vibrato, chacun sur deux boutons au plus (ceux de Zarnith III : LT, LB, RB, RT et A, B, Back ou la croix, l'un "
     "ou l'autre stick ; sur un bouton, le levier de vibrato est tout ou rien) ; Navigation, les menus et le menu de "
     "pause. Guitare, comme celle de la Xbox 360 : frettes sur A, B, Y, X et LB, grattage sur la croix, levier de "
     "vibrato sur le stick droit : pour une guitare que Windows voit comme une manette (avec un adaptateur)."},
    {text::kPlayStyleKeyboardTip,
     "Style de jeu : Manette, comme dans Zarnith III : dans un morceau, le jeu lit le clavier avec le code de manette "
     "de Zarnith III : une touche de frette pressée joue, il n'y a pas de grattage (les flèches ne font rien dans un "
     "morceau) et la note à vide est sur la touche de la gâchette haute droite. Les menus gardent leurs touches. "
     "Guitare, comme celle de la Xbox 360 : les flèches grattent."},
    {text::kInSong, "Dans un morceau"},
    {text::kNavigation, "Navigation"},
    {text::kFretGreen, "Frette verte"},
    {text::kFretRed, "Frette rouge"},
    {text::kFretYellow, "Frette jaune"},
    {text::kFretBlue, "Frette bleue"},
    {text::kFretOrange, "Frette orange"},
    {text::kOpenNote, "Note à vide"},
    {text::kVantaflare, "Vantaflare"},
    {text::kWhammyBar, "Levier de vibrato"},
    {text::kLeftStick, "Stick gauche"},
    {text::kRightStick, "Stick droit"},
    {text::kMoreInfo, "Plus d'infos"},
    {text::kClose, "Fermer"},
    {text::kAchievementsCount, "%d / %d succès"},
    {text::kHintTips, "Conseils"},
    {text::kDlcFolderInfo,
     "Choisissez le dossier où vous gardez vos packs Xbox 360 (LIVE, PIRS ou CON). Le lanceur le parcourt avec ses "
     "sous-dossiers et le jeu les y lit : rien n'est copié."},
    {text::kDlcDropTip, "Vous pouvez aussi déposer le dossier sur cette fenêtre."},
    {text::kPackageNotForGame, "Pas pour ce jeu"},
    {text::kHintOpenOrClose, "Ouvrir ou fermer"},
    {text::kHintTurnAllOn, "Tout activer"},
    {text::kHintTurnAllOff, "Tout désactiver"},
    {text::kHintTurnOnOrOff, "Activer ou désactiver"},
    {text::kGamePercent, "%d %% terminé"},
    {text::kStreakOf, "Série de %s"},

    // Settings: Audio; graphics card
    {text::kCategoryAudio, "Audio"},
    {text::kAudioCategoryText, "Où et comment le son du jeu est diffusé."},
    {text::kOutputDevice, "Périphérique de sortie"},
    {text::kOutputDeviceDescription, "Où le son du jeu est diffusé."},
    {text::kOutputDeviceHelp,
     "Le périphérique qui diffuse le son du jeu. « Par défaut (Windows) » suit celui choisi dans Windows, même si vous "
     "le changez en jouant. Si un périphérique n'est pas connecté au démarrage du jeu, le son reste sur celui par "
     "défaut."},
    {text::kOutputDefault, "Par défaut (Windows)"},
    {text::kOutputNotConnected, "%s (non connecté)"},
    {text::kAudioChannels, "Canaux"},
    {text::kChannelsAutomatic, "Automatique"},
    {text::kChannelsStereo, "Stéréo"},
    {text::kChannelsMono, "Mono"},
    {text::kChannelsAutomaticChoice, "5.1 sur des enceintes surround, stéréo sur les autres."},
    {text::kChannelsStereoChoice, "Le son surround mixé sur deux canaux."},
    {text::kChannelsMonoChoice, "Le même son des deux côtés : un seul écouteur ou haut-parleur."},
    {text::kChannelsHelp,
     "Le son du jeu est mixé en 5.1. « Automatique » le diffuse en 5.1 sur un périphérique à enceintes surround et le "
     "mixe en stéréo sur les autres. « Stéréo » le mixe toujours sur deux canaux (pour les casques qui annoncent un "
     "7.1 virtuel). « Mono » diffuse le même son des deux côtés, pour un seul écouteur, un seul haut-parleur ou une "
     "audition d'un seul côté."},
    {text::kVolume, "Volume"},
    {text::kVolumeDescription, "Le volume du jeu, en plus de celui de Windows."},
    {text::kVolumeHelp,
     "Le volume du jeu, de 0 à 200 %, appliqué en plus du volume de Windows et des réglages propres au jeu. Au-dessus "
     "de 100 %, les moments les plus forts peuvent saturer."},
    {text::kMuteInBackground, "Muet en arrière-plan"},
    {text::kMuteInBackgroundDescription, "Silence tant qu'une autre fenêtre est au premier plan."},
    {text::kMuteInBackgroundHelp,
     "Activé : le jeu se tait pendant que vous utilisez une autre fenêtre (Alt+Tab, un autre programme), et le son "
     "revient quand vous y retournez."},
    {text::kGraphicsCard, "Carte graphique"},
    {text::kGraphicsCardDescription, "Le GPU qui affiche le jeu."},
    {text::kGraphicsCardHelp,
     "Sur un PC à deux cartes graphiques (l'intégrée et la dédiée d'un portable), celle qui affiche le jeu, pour les "
     "deux moteurs de rendu. « Automatique » laisse le choix au moteur : VeltRenderer prend la carte dédiée, Xenos la "
     "première que Windows énumère."},
    {text::kGraphicsCardAutomatic, "Automatique"},

    // Drum kits and keyboard layouts
    {text::kInstrumentDrums, "Batterie"},
    {text::kDrumKit, "Type de batterie"},
    {text::kDrumKitFiveLanes, "5 couloirs · Zarnith"},
    {text::kDrumKitFourLanes, "4 couloirs · Corvenna"},
    {text::kKeyLayout, "Disposition"},
    {text::kKeyLayoutRecommended, "Recommandée"},
    {text::kKeyLayoutMenus, "Menus Windows"},
    {text::kKeyLayoutWasd, "ZQSD + IJKL"},
    {text::kKeyLayoutArrows, "Flèches + W/X"},
    {text::kKeyLayoutEmulator, "Émulateur"},
    {text::kKeyLayoutOwn, "Vos propres touches"},
    {text::kKeyLayoutTip,
     "Disposition : les touches d'une manette Xbox 360 pendant que le clavier chante. Recommandée : ZQSD ou les "
     "flèches déplacent, Entrée valide, Retour arrière revient, Esc est Start, Tab est Back, A et E sont LB et RB. "
     "Menus Windows : les flèches déplacent, Entrée valide, Esc revient, Espace est Start, Tab est Back. ZQSD + IJKL "
     "(celle de PCSX2) : les flèches déplacent, K valide, L revient, Entrée est Start. Flèches + W/X (celle de "
     "RetroArch) : W valide, X revient, Entrée est Start. Émulateur : les touches d'un émulateur. Changez ensuite "
     "n'importe quelle touche : la disposition devient « Vos propres touches »."},
    {text::kDrumKitTip,
     "Type de batterie : « 5 couloirs » joue la piste de Zarnith (deux cymbales, jaune et orange) ; « 4 couloirs » "
     "joue la piste propre à Corvenna (rouge, jaune, bleu, vert), comme une batterie Corvenna sur la console."},

    // GameInput; DLSS model
    {text::kGameInputGuitars, "Guitares Xbox One"},
    {text::kGameInputMissing, "GameInput absent · Installer"},
    {text::kGameInputInstalling, "Installation de GameInput…"},
    {text::kGameInputFailed, "Non installé · Réessayer"},
    {text::kAskGameInput, "Installer Microsoft GameInput ?"},
    {text::kAskGameInputText,
     "Les guitares et batteries Xbox One, comme la PDP Riffmaster, sont lues par Microsoft GameInput, absent de ce PC. "
     "Son programme d'installation est fourni avec le jeu ; Windows vous demandera l'autorisation de l'installer."},
    {text::kAskGameInputInstall, "Installer"},
    {text::kDlssModel, "Modèle DLSS"},
    {text::kDlssModelHelp,
     "Transformer : les modèles actuels de NVIDIA, plus nets et plus stables, un peu plus lourds ; NVIDIA en choisit "
     "un pour chaque mode. Transformer K : le premier modèle Transformer de NVIDIA (préréglage K) dans tous les "
     "modes ; NVIDIA prend d'elle-même des modèles plus lourds en Performance et Ultra-performance, K y est donc plus "
     "léger, et identique en DLAA, Qualité et Équilibré. CNN : le modèle précédent, plus léger ; NVIDIA le déclare "
     "obsolète. Un réglage DLSS forcé dans la NVIDIA App l'emporte sur ce choix. Appliqué au démarrage du jeu."},
    {text::kDlssTransformerChoice, "Les modèles actuels de NVIDIA : plus nets, plus stables"},
    {text::kDlssTransformerKChoice, "Le premier modèle Transformer dans tous les modes : plus léger"},
    {text::kDlssCnnChoice, "Le modèle précédent : plus léger"},

    // Categories and section headings
    {text::kCategoryEffects, "Effets"},
    {text::kTabMods, "Mods"},
    {text::kEffectsCategoryText, "Les effets d'image du jeu. Les désactiver aide les cartes graphiques modestes."},
    {text::kModsNote, "Des changements du jeu lui-même. Ils s'appliquent au démarrage du jeu."},
    {text::kSectionScreen, "Écran"},
    {text::kSectionSmoothness, "Fluidité"},
    {text::kSectionImage, "Image"},
    {text::kSectionLanguage, "Langue"},
    {text::kSectionGameStart, "Démarrage du jeu"},
    {text::kSectionOther, "Autres"},
    {text::kCategorySound, "Son"},
    {text::kCategoryTools, "Outils"},
    {text::kCategoryHighway, "Piste"},
    {text::kCategoryStage, "Scène"},
    {text::kXenosLacksAntialiasing, "Avec Xenos, il n'y a ni mise à l'échelle, ni anticrénelage, ni netteté."},
    {text::kXenosLacksDlss, "Avec Xenos, il n'y a ni mise à l'échelle, ni DLSS, ni anticrénelage, ni netteté."},
    {text::kXenosLacksUpscaling, "Avec Xenos, il n'y a ni mise à l'échelle ni netteté."},
    {text::kHighwayCategoryText, "L'apparence de la piste de notes dans le jeu."},
    {text::kStageCategoryText, "La salle autour du groupe."},
    {text::kSoundCategoryText, "Les sons du jeu que vous pouvez changer."},
    {text::kToolsCategoryText, "Pour les développeurs et les testeurs."},
    {text::kModsText, "Les mods changent le jeu lui-même. Certains sont expérimentaux."},
    {text::kUpdatesCategoryText, "Le lanceur et le jeu, à jour."},
    {text::kSectionShape, "Forme"},
    {text::kSectionLook, "Apparence"},
    {text::kSectionNoteEffects, "Effets des notes"},
    {text::kSectionVenues, "Salles en Quickplay"},
    {text::kCategoryGameplay, "Gameplay"},
    {text::kGameplayCategoryText, "Comment le jeu juge ce que vous jouez : fenêtres de temps et tolérances."},

    // Update notices
    {text::kSeeAll, "Tout voir"},
    {text::kLauncherVersionChecked, "Lanceur %s · Dernière recherche : %s"},
    {text::kNewVersion, "Une nouvelle version est disponible : %s"},
    {text::kUpdateButton, "Mettre à jour"},
    {text::kUpdateTo, "Mise à jour %s"},
    {text::kHintUpdate, "Mettre à jour"},

    // Graphics and audio details
    {text::kAmbientOcclusion, "Occlusion ambiante"},
    {text::kAmbientOcclusionDescription, "Des ombres douces dans les coins, les plis et aux points de contact."},
    {text::kAmbientOcclusionHelp,
     "« Original » garde celle du jeu, un léger ombrage de la scène calculé avant le groupe. De « Faible » à "
     "« Ultra », elle est remplacée par une plus fine sur toute la scène, groupe compris (XeGTAO), ce qui donne du "
     "travail à la carte graphique : « Élevée » prend environ 0,25 ms par image en 1280x720 et environ 1,3 ms en "
     "3440x1440 sur une RTX 4070 Ti ; « Faible » coûte le moins."},
    {text::kTextureDetail, "Détail des textures"},
    {text::kTextureDetailDescription, "Des textures plus nettes sur la scène, le groupe et le public."},
    {text::kTextureDetailHelp,
     "« Normal » choisit le détail de chaque texture selon la résolution de l'image. « Plus net » et « Très net » "
     "prennent un niveau plus fin (d'un demi-niveau ou d'un niveau entier) : plus de détail sur la scène, le groupe et "
     "le public, au prix d'un léger scintillement des motifs fins en mouvement. La piste de notes et le HUD ne "
     "changent pas."},
    {text::kTexturesNormal, "Normal"},
    {text::kTexturesSharper, "Plus net"},
    {text::kTexturesSharpest, "Très net"},
    {text::kExtraTextureDetail, "Détail de texture en plus"},
    {text::kExtraTextureDetailDescription, "Un niveau de texture de plus, que DLSS et FSR 3.1 lissent."},
    {text::kExtraTextureDetailHelp,
     "Le conseil de NVIDIA et d'AMD pour leur mise à l'échelle : les textures de la scène 3D un niveau plus nettes que "
     "ne le donne sa résolution, un détail que la mise à l'échelle restitue en cumulant plusieurs images. Des surfaces "
     "plus nettes sur la scène, le groupe et le public ; un motif fin peut scintiller un instant après un changement "
     "de plan. S'ajoute à « Détail des textures »."},
    {text::kGameChannelsAutomatic, "5.1 sur des enceintes surround, stéréo sur les autres."},
    {text::kGameChannelsSurround, "Le jeu diffuse du 5.1 (Dolby Digital) quel que soit l'appareil."},
    {text::kGameChannelsTwo, "Le jeu croit avoir deux haut-parleurs."},
    {text::kGameChannelsHelp,
     "Le jeu sait sur quelles enceintes il joue. Automatique : 5.1 sur un périphérique à enceintes surround, stéréo "
     "sur les autres. 5.1 : toujours, comme avant cette option (un périphérique stéréo le reçoit mixé sur deux "
     "canaux). Stéréo et Mono : deux haut-parleurs (en Mono, le même son des deux côtés). Le moment des notes reste le "
     "même, quel que soit votre choix."},
    {text::kFrameRateUnlimited, "Illimitée"},
    {text::kFrameRateExperimental,
     "Expérimental au-delà de 240 : V-Sync désactivée, synchronisation du jeu encore à l'essai."},
    {text::kFrameRateByVSync, "Avec la V-Sync, les %d Hz du moniteur. Désactivez-la pour cette fréquence."},
};

// Holds the texts keyed by game::slot ids, apart from the launcher's own text ids. No entry takes
// values, so percent signs stand single and these strings must not go through Fill, where "80 %,
// on" would be read as a conversion. Some help depends on layout: kHighwayPerspectiveHelp points
// to the length setting above it and the speed option just below. Figures in the prose must follow
// the behaviour they describe: a length of 150 % turns 1,2 s of visibility into 1,8 s, and a 52 ms
// strum limit allows about 19 per second, or 15 at 60 FPS, where four frames make 67 ms.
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
     "En ultra-large : menus en 16:9 entre des bandes noires ; les morceaux remplissent l'écran."},
    {game::slot::kVoiceInSpeakers, "Votre voix dans les haut-parleurs"},
    {game::slot::kVoiceInSpeakersDescription, "Le jeu restitue la voix du chanteur, comme sur la console."},
    {game::slot::kKeepSpeed, "Notes à la vitesse de la console"},
    {game::slot::kKeepSpeedDescription, "Les notes arrivent à la ligne de frappe aussi vite qu'à 100 %."},
    {game::slot::kNoStrumLimit, "Grattage sans limite"},
    {game::slot::kNoStrumLimitDescription, "Chaque grattage compte, aussi vite que vous grattiez."},
    {game::slot::kInfiniteFrontEnd, "Frettes anticipées à volonté"},
    {game::slot::kInfiniteFrontEndDescription,
     "Les HOPO frettés tôt comptent dès leur entrée dans la fenêtre de frappe."},
    {game::slot::kHammerOnLock, "Verrou de hammer-on"},
    {game::slot::kHammerOnLockDescription, "Une mauvaise frette dans la fenêtre d'un HOPO oblige à le gratter."},
    {game::slot::kOverstrumKeepsSustain, "Note tenue malgré un grattage en trop"},
    {game::slot::kOverstrumKeepsSustainDescription, "Gratter pendant une note longue ne l'arrête pas."},
    {game::slot::kChordHopos, "HOPO sur les accords"},
    {game::slot::kChordHoposDescription, "Les accords rapprochés se jouent aussi sans gratter."},
    {game::slot::kSkipIntro, "Passer les vidéos d'introduction"},
    {game::slot::kSkipIntroDescription, "Les logos s'arrêtent une fois le jeu chargé ; pas de film."},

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
    {game::slot::kFilmGrainHelp, "Un grain fin sur l'image, comme sur un film ou une vieille vidéo."},
    {game::slot::kTrailsHelp,
     "Certains rendus laissent derrière ce qui bouge des copies qui s'estompent, comme une vieille caméra vidéo. "
     "Désactivé, il n'y a pas de traînées."},
    {game::slot::kFilmFrameRateHelp,
     "Certains rendus montrent la scène comme au cinéma : son image ne change que 30 fois par seconde tandis que la "
     "piste de notes et le HUD restent fluides. Désactivé, la scène avance à la pleine fréquence d'images ; elle est "
     "alors calculée à chaque image, ce qui donne plus de travail au processeur et à la carte graphique."},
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
     "grattage en trop, le HOPO suivant doit être gratté. Désactivé, comme sur la console, il faut appuyer sur la "
     "frette pendant que la note est dans la fenêtre."},
    {game::slot::kHammerOnLockHelp,
     "L'anti-ghosting de Velloran: Corvenna : appuyer sur une autre frette que celle du HOPO pendant qu'il est dans la "
     "fenêtre de frappe verrouille son hammer-on, et la note doit alors être grattée. Activé, comme sur la console. "
     "Désactivé, une mauvaise frette ne le verrouille jamais, comme dans Jesmoor sans anti-ghosting."},
    {game::slot::kOverstrumKeepsSustainHelp,
     "Sur la console, un grattage en trop (sans note à frapper) pendant que vous tenez une note longue l'arrête, et "
     "vous perdez ses points restants. Activé, la note longue continue ; le grattage en trop interrompt tout de même "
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
    {game::slot::kHighwayPerspectiveDescription, "L'inclinaison de la piste : plus à plat ou plus redressée."},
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
     "et la batterie (le chant a le sien). « Original » est celui de Velloran: Corvenna : 100 ms avant et après. "
     "Nimbrell donne 16 ms de plus avant la note ; Jesmoor est plus strict, 70 ms de chaque côté ; « Large », c'est "
     "130 ms. Les hammer-ons gardent leur marge supplémentaire après la fenêtre (Tolérance de HOPO, plus bas). En "
     "dehors d'« Original », les scores ne sont pas comparables à ceux de la console."},
    {game::slot::kSustainLeniencyHelp,
     "Comme dans Krosmet : quand vous relâchez la frette d'une note longue, elle continue pendant ce temps comme si "
     "vous la teniez encore. Relâchez un instant trop tôt pour atteindre la note suivante, ou levez un doigt "
     "brièvement, et la note n'est pas perdue ; appuyez de nouveau sur la frette dans ce délai et elle continue ; si "
     "elle se termine dans ce délai, elle compte comme tenue jusqu'au bout. Pendant cette tolérance, elle rapporte des "
     "points comme si vous la teniez. Désactivé (0), comme sur la console, elle s'arrête dès que vous relâchez."},
    {game::slot::kStrumLeniencyHelp,
     "Quand vous grattez avec les mauvaises frettes alors qu'une note est dans la fenêtre de frappe, le jeu attend ce "
     "délai pour que vous les corrigiez avant de compter un grattage en trop ; corrigez-les à temps et la note est "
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
    {game::slot::kDlcSongs, "Le jeu présente les morceaux avec ceux du disque dans la liste de Quickplay."},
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

// Order matters here: launcher texts first, game texts second. Both arrays have Text elements, so
// swapping them may well compile and would put each set of ids in the other's place. The arrays
// are private to this source file but have static storage, so they stay valid for the whole run
// even if only their addresses are kept. A const object at namespace scope has internal linkage
// unless an extern declaration comes before it, so other sources can link to this name only when
// such a declaration is seen first.
const LanguageTables kFrenchTexts = {kTexts, kGameTexts};

}  // namespace launcher
