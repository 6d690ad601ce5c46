// The Italian texts. Non-breaking spaces keep numbers with their units.
#include "launcher/texts/text_tables.h"

namespace launcher {
namespace {

// Supplies the launcher's Italian wording as constant data: one table pairs text:: identifiers
// with strings for the launcher's own pages, the other pairs game::slot:: identifiers with strings
// for the game's switches, choices and tips. Both tables are private to this file and leave it
// together through kItalianTexts, so that object is the single way to reach them. Nothing here
// looks up, formats or copies a string. Each row carries its identifier beside its words, and the
// strings are literals, which live for the whole run of the program.
constexpr Text kTexts[] = {
    // Tabs, category names, header, footer and the Play page
    {text::kTabPlay, "Gioca"},
    {text::kTabAchievements, "Obiettivi"},
    {text::kTabControls, "Comandi"},
    {text::kTabSettings, "Impostazioni"},
    {text::kCategoryDisplay, "Schermo"},
    {text::kCategoryGraphics, "Grafica"},
    {text::kCategoryGame, "Gioco"},
    {text::kCategoryUpdates, "Aggiornamenti"},
    {text::kDonate, "Dona"},
    {text::kVersionOf, "Versione %s"},
    {text::kLauncherVersionOf, "Launcher %s"},
    {text::kHintSelect, "Seleziona"},
    {text::kHintBack, "Indietro"},
    {text::kHintPlay, "Gioca"},
    {text::kSettingsNote, "Le modifiche vengono salvate automaticamente e si applicano quando giochi."},
    {text::kResetToDefaults, "Ripristina impostazioni"},
    {text::kAboutRecompilation, "Ricompilazione nativa per PC del gioco Xbox 360"},
    {text::kQuit, "Esci"},
    {text::kPlayButton, "GIOCA"},
    {text::kPlayAchievementsHeading, "OBIETTIVI"},
    {text::kSeeAchievements, "Vedi gli obiettivi"},
    {text::kPlayToSeeAchievements, "Gioca una volta per vedere qui i tuoi obiettivi."},
    {text::kNever, "mai"},

    // Settings: Display
    {text::kMonitor, "Monitor"},
    {text::kMonitorHelp, "Lo schermo su cui si apre il gioco."},
    {text::kDisplayMode, "Modalità schermo"},
    {text::kDisplayModeHelp, "A schermo intero, senza bordi o in una finestra."},
    {text::kFullscreen, "Schermo intero"},
    {text::kBorderless, "Senza bordi"},
    {text::kWindow, "Finestra"},
    {text::kResolution, "Risoluzione"},
    {text::kResolutionOfMonitor, "A schermo intero si usa quella del monitor."},
    {text::kResolutionOfWindow, "La dimensione della finestra del gioco."},
    {text::kImageFormat, "Formato immagine"},
    {text::kImageFormatHelp,
     "Le proporzioni dell'immagine. Quelle del tuo schermo lo riempiono; con VeltRenderer puoi sceglierne altre, con "
     "bande dove differiscono (21:9 su uno schermo 16:9: bande sopra e sotto)."},
    {text::kScreenIsWideAlready, "Il tuo schermo è già 16:9."},
    {text::kXenosShowsWide, "Xenos mostra sempre 16:9 con bande."},
    {text::kFormatFillsScreen, "Riempie lo schermo."},
    {text::kFormatBarsAtSides, "Bande ai lati."},
    {text::kFormatBarsAboveBelow, "Bande sopra e sotto."},
    {text::kYourScreen, "Il tuo schermo"},
    {text::kInternalResolution, "Risoluzione interna"},
    {text::kInternalResolutionHelp, "La risoluzione a cui viene renderizzato il gioco."},
    {text::kResolutionTimesWhole, "%d × %d per un numero intero."},
    {text::kAutomatic, "Automatica"},
    {text::kOriginalResolution, "(originale)"},

    // Settings: Graphics
    {text::kGraphicsApi, "API grafica"},
    {text::kRecommendedBadge, "Consigliato"},
    {text::kVeltRendererHelp,
     "Renderizza il gioco in modo nativo con Vulkan, alla risoluzione interna che scegli e con il proprio "
     "antialiasing."},
    {text::kVulkanNotFound, "Richiede Vulkan, che non è stato trovato su questo PC."},
    {text::kXenosHelp, "Emula la GPU di Xbox 360. Sceglilo se qualcosa non si vede bene con VeltRenderer."},
    {text::kFrameRate, "Frame rate"},
    {text::kFrameRateHelp, "Limite di fotogrammi al secondo."},
    {text::kAntialiasing, "Antialiasing"},
    {text::kAntialiasingHelpUpscaled,
     "Smussa i bordi dell'immagine 3D. Con FSR 3.1 o DLSS (Upscaling) ci pensano loro."},
    {text::kAntialiasingOfConsole, "L'antialiasing della console."},
    {text::kAntialiasingNone, "Nessuno"},
    {text::kExperimentalBadge, "sperimentale"},
    {text::kAnisotropicFiltering, "Filtro anisotropico"},
    {text::kAnisotropicFilteringHelp, "Nitidezza delle texture viste in prospettiva."},
    {text::kOff, "Off"},
    {text::kOn, "On"},
    {text::kShadowQuality, "Qualità delle ombre"},
    {text::kShadowQualityHelp, "Risoluzione delle ombre."},
    {text::kOnlyWithVeltRenderer, "Solo con VeltRenderer."},
    {text::kShadowsHigh, "Alta (2×)"},
    {text::kShadowsUltra, "Ultra (4×)"},
    {text::kGraphicsApiHelp, "Con Xenos, Vulkan è stato provato meno di DirectX 12."},
    {text::kVSync, "V-Sync"},
    {text::kVSyncDescription, "Nessun tearing nell'immagine."},
    {text::kVSyncHelp,
     "On (consigliato, anche con G-Sync o FreeSync): l'immagine non si spezza mai e il gioco va al ritmo del tuo "
     "schermo, con ogni fotogramma mostrato una volta sola e senza il ritardo che di solito aggiunge il V-Sync. Off: "
     "ogni fotogramma appare appena è pronto; senza G-Sync o FreeSync l'immagine può spezzarsi, e con loro il "
     "movimento è meno regolare."},
    {text::kLowLatencyAudio, "Audio a bassa latenza"},
    {text::kLowLatencyAudioDescription, "Modalità esclusiva: il suono arriva prima."},
    {text::kLowLatencyAudioHelp,
     "On: il gioco usa il tuo dispositivo audio in modalità esclusiva (WASAPI), senza passare dal mixer di Windows, e "
     "il suono arriva prima. Gli altri programmi (musica, Discord) non possono usare quel dispositivo mentre il gioco "
     "è aperto; se è occupato o rifiuta, si usa l'uscita normale. Dopo averlo cambiato, calibra di nuovo l'audio."},
    {text::kAntialiasingHelp, "Smussa i bordi dell'immagine 3D."},
    {text::kLauncherLanguage, "Lingua del launcher"},
    {text::kLauncherLanguageDescription, "La lingua dei testi di questo launcher."},
    {text::kLauncherLanguageHelp, "La lingua dei testi di questo launcher. «Automatica» segue la lingua di Windows."},
    {text::kAutomaticIs, "Automatica (%s)"},
    {text::kDebugKeys, "Tasti di debug"},
    {text::kDebugKeysDescription, "F3, F4 e \\ aprono le finestre per sviluppatori."},
    {text::kDebugKeysHelp,
     "On: nel gioco, F3 mostra le informazioni di debug (tempi dei fotogrammi), F4 la finestra delle impostazioni e \\ "
     "la console, per provare e segnalare problemi. Off: quei tasti non fanno nulla nel gioco e puoi usarli per "
     "giocare. In entrambi i casi, un tasto che assegni a un comando (Comandi > Tastiera) aziona solo quel comando. F7 "
     "mostra sempre gli obiettivi, a meno che sia assegnato."},
    {text::kDebugKeysClash, "Questi azionano un comando e non aprono nulla: %s"},
    {text::kUpscaling, "Upscaling"},
    {text::kUpscalingDescription,
     "Renderizza il gioco più piccolo e poi lo ingrandisce: per schede grafiche modeste e 4K."},
    {text::kUpscalingHelpNativeOnly,
     "Off: l'immagine alla risoluzione interna che scegli. AMD FSR 1 e NVIDIA Image Scaling la renderizzano più "
     "piccola (quanto, lo dice la Qualità) e ingrandiscono l'immagine finita allo schermo, mantenendo nitidi i bordi e "
     "il testo; entrambi funzionano con qualsiasi scheda grafica. AMD FSR 3.1 e NVIDIA DLSS, nei giochi che li "
     "offrono, ricostruiscono la scena 3D da più fotogrammi e ne smussano anche i bordi; con «Nativa» smussano "
     "soltanto i bordi, alla risoluzione dello schermo. DLSS richiede una scheda NVIDIA RTX."},
    {text::kUpscalingHelp,
     "Off: l'immagine alla risoluzione interna che scegli. AMD FSR 1 e NVIDIA Image Scaling renderizzano il gioco più "
     "piccolo (quanto, lo dice la Qualità, anche sotto le sue 720 linee; solo la scena 3D o tutta l'immagine, dove il "
     "gioco lascia la scelta) e lo ingrandiscono alla risoluzione dello schermo, mantenendo nitidi i bordi; entrambi "
     "funzionano con qualsiasi scheda grafica. AMD FSR 3.1 e NVIDIA DLSS ricostruiscono la scena 3D da più fotogrammi "
     "e ne smussano anche i bordi; con «Nativa» smussano soltanto i bordi, alla risoluzione dello schermo. DLSS "
     "richiede una scheda NVIDIA RTX."},
    {text::kUpscalingOff, "Off"},
    {text::kUpscalingOffChoice, "L'immagine alla risoluzione interna"},
    {text::kFsr1Choice, "Ingrandisce l'immagine; ogni GPU"},
    {text::kNisChoice, "Di NVIDIA; ogni GPU"},
    {text::kFsr3Choice, "Più fotogrammi; ogni GPU"},
    {text::kDlssChoice, "Con IA; solo NVIDIA RTX"},
    {text::kUpscalingQuality, "Qualità"},
    {text::kUpscalingQualityHelpLimited,
     "Quanto più piccola viene renderizzata l'immagine prima di essere ingrandita: Ultra qualità 77 % delle linee "
     "dello schermo, Qualità 67 %, Bilanciata 59 %, Prestazioni 50 %, Ultra prestazioni 33 %. FSR 1 e NIS renderizzano "
     "almeno le 720 linee del gioco, quindi uno schermo più piccolo offre meno livelli. Con FSR 3.1 e DLSS, «Nativa» "
     "mantiene la risoluzione dello schermo e smussa soltanto i bordi (DLAA); gli altri loro livelli sono "
     "sperimentali."},
    {text::kUpscalingQualityHelp,
     "Quanto più piccolo viene renderizzato il gioco prima di essere ingrandito: Ultra qualità 77 % delle linee dello "
     "schermo, Qualità 67 %, Bilanciata 59 %, Prestazioni 50 %, Ultra prestazioni 33 % (su uno schermo 1080p: 831, "
     "720, 635, 540 e 360 linee). Con FSR 3.1 e DLSS, «Nativa» mantiene la risoluzione dello schermo e smussa soltanto "
     "i bordi (DLAA); gli altri loro livelli sono sperimentali."},
    {text::kUpscaleNative, "Nativa"},
    {text::kUpscaleUltraQuality, "Ultra qualità"},
    {text::kUpscaleQuality, "Qualità"},
    {text::kUpscaleBalanced, "Bilanciata"},
    {text::kUpscalePerformance, "Prestazioni"},
    {text::kUpscaleUltraPerformance, "Ultra prestazioni"},
    {text::kUpscaleDrawnAt, "Renderizzato a %s"},
    {text::kUpscaleSmoothsOnly, "Smussa soltanto i bordi"},
    {text::kResolutionSetByQuality, "Impostata dalla qualità dell'upscaling."},
    {text::kSceneOnlyNote, "Solo la scena 3D"},
    {text::kSceneOnlyNoteHelp,
     "Solo la scena 3D viene renderizzata a questa dimensione. L'upscaling la porta alla risoluzione dello schermo, "
     "alla quale vengono renderizzati l'HUD e gli effetti del gioco."},
    {text::kLowerResolutionFor, "Risoluzione ridotta per"},
    {text::kLowerResolutionForDescription,
     "Ciò che una risoluzione interna minore o FSR 1 / NIS renderizzano più piccolo."},
    {text::kLowerResolutionForHelp,
     "Quando la risoluzione interna o la qualità di FSR 1 e NIS renderizza meno linee di quelle dello schermo. Solo la "
     "scena 3D: il mondo e i personaggi vengono renderizzati più piccoli e ingranditi, mentre l'HUD, i menu e gli "
     "effetti del gioco restano nitidi alla risoluzione dello schermo. Tutta l'immagine: tutto viene renderizzato più "
     "piccolo, anche l'HUD e il testo; è meno nitido, ma il più leggero per la scheda grafica, perché gli effetti del "
     "gioco e il suo HUD pesano quanto la scena 3D."},
    {text::kSceneOnly, "Solo la scena 3D"},
    {text::kSceneOnlyChoice, "L'HUD e i menu restano nitidi"},
    {text::kWholeImage, "Tutta l'immagine"},
    {text::kWholeImageChoice, "Il più leggero; HUD e testo meno nitidi"},
    {text::kAntialiasingByUpscaler, "Ci pensa l'upscaling"},
    {text::kSharpness, "Nitidezza"},
    {text::kSharpnessDescription, "Rende più nitida l'immagine finale, HUD compreso."},
    {text::kSharpnessHelp,
     "«Media» è il livello consigliato da AMD e NVIDIA; FSR 1 e NIS partono da lì. Con FSR 1 e NIS è la loro "
     "nitidezza; altrimenti AMD CAS. Funziona anche senza upscaling."},
    {text::kSharpnessOff, "Off"},
    {text::kLevelLow, "Bassa"},
    {text::kLevelMedium, "Media"},
    {text::kLevelHigh, "Alta"},
    {text::kFrameGeneration, "Generazione di fotogrammi"},
    {text::kFrameGenerationDescription, "Un fotogramma creato da AMD FSR 3.1 tra ogni due del gioco."},
    {text::kFrameGenerationHelpHalved,
     "On: il gioco va alla metà del frame rate scelto in Schermo e AMD FSR 3.1 crea un fotogramma tra ogni due dei "
     "suoi, così lo schermo mostra il frame rate intero con meno lavoro per la scheda grafica. Aggiunge un piccolo "
     "ritardo (circa 6 ms con il gioco a 80 FPS; calibra di nuovo il video) e tiene attivo il V-Sync. Richiede AMD FSR "
     "3.1 o NVIDIA DLSS in Upscaling e almeno 120 FPS."},
    {text::kFrameGenerationHelpDoubled,
     "On: AMD FSR 3.1 crea un fotogramma tra ogni due del gioco, così lo schermo ne mostra il doppio. Aggiunge un "
     "piccolo ritardo (circa mezzo fotogramma del gioco) e tiene attivo il V-Sync. Richiede AMD FSR 3.1 o NVIDIA DLSS "
     "in Upscaling e un monitor da almeno 120 Hz."},
    {text::kFrameGenerationRates, "Il gioco a %d FPS, %d sullo schermo"},
    {text::kFrameGenerationTwice, "Il doppio dei fotogrammi sullo schermo"},
    {text::kFrameGenerationNeedsUpscaling, "Richiede AMD FSR 3.1 o NVIDIA DLSS in Upscaling"},
    {text::kFrameGenerationNeedsRate, "Richiede almeno 120 FPS (Schermo > Frame rate)"},
    {text::kFrameGenerationNeedsMonitor, "Richiede un monitor da almeno 120 Hz"},
    {text::kFrameRateWithFrameGeneration, "Sullo schermo; con la generazione di fotogrammi, il gioco va alla metà."},
    {text::kVSyncKeptOn, "La generazione di fotogrammi lo tiene attivo."},

    // Controls: keyboard and mouse, names of keys and buttons
    {text::kKeyboardPlay, "Gioca con tastiera e mouse"},
    {text::kKeyboardPlayDescription, "Fanno da controller del giocatore 1, insieme a uno collegato."},
    {text::kKeysMovement, "Movimento · Levetta sinistra"},
    {text::kKeysCamera, "Visuale · Levetta destra"},
    {text::kKeysButtons, "Pulsanti"},
    {text::kKeysDpadAndMenus, "Croce e menu"},
    {text::kKeysMouse, "Mouse"},
    {text::kKeyMoveForward, "Avanti"},
    {text::kKeyMoveBack, "Indietro"},
    {text::kKeyMoveLeft, "Sinistra"},
    {text::kKeyMoveRight, "Destra"},
    {text::kKeyLeftStickClick, "Clic levetta sinistra"},
    {text::kKeyCameraUp, "Visuale su"},
    {text::kKeyCameraDown, "Visuale giù"},
    {text::kKeyCameraLeft, "Visuale a sinistra"},
    {text::kKeyCameraRight, "Visuale a destra"},
    {text::kKeyRightStickClick, "Clic levetta destra"},
    {text::kKeyA, "Pulsante A"},
    {text::kKeyB, "Pulsante B"},
    {text::kKeyX, "Pulsante X"},
    {text::kKeyY, "Pulsante Y"},
    {text::kKeyLeftBumper, "Dorsale sinistro"},
    {text::kKeyRightBumper, "Dorsale destro"},
    {text::kKeyLeftTrigger, "Grilletto sinistro"},
    {text::kKeyRightTrigger, "Grilletto destro"},
    {text::kKeyDpadUp, "Croce su"},
    {text::kKeyDpadDown, "Croce giù"},
    {text::kKeyDpadLeft, "Croce sinistra"},
    {text::kKeyDpadRight, "Croce destra"},
    {text::kKeyStart, "Start"},
    {text::kKeyBack, "Back"},
    {text::kUnassigned, "Non assegnato"},
    {text::kPressKey, "Premi tasto…"},
    {text::kModifierIsButtonNow,
     "%s ora è un pulsante di gioco. Le combinazioni con %s funzionano con il tasto dell'altro lato."},
    {text::kIsDebugKey, "%s è un tasto di debug: qui aziona solo questo comando."},
    {text::kIsAchievementsKey, "%s mostra gli obiettivi: qui aziona solo questo comando."},
    {text::kMouseCamera, "Visuale con il mouse"},
    {text::kMouseSensitivity, "Sensibilità del mouse"},
    {text::kKeyNameSpace, "Spazio"},
    {text::kKeyNameEnter, "Invio"},
    {text::kKeyNameBackspace, "Backspace"},
    {text::kKeyNameDelete, "Canc"},
    {text::kKeyNameInsert, "Ins"},
    {text::kKeyNameHome, "Home"},
    {text::kKeyNameEnd, "Fine"},
    {text::kKeyNamePageUp, "Pag su"},
    {text::kKeyNamePageDown, "Pag giù"},
    {text::kKeyNameCapsLock, "Bloc Maiusc"},
    {text::kKeyNameNumLock, "Bloc Num"},
    {text::kKeyNameScrollLock, "Bloc Scorr"},
    {text::kKeyNamePrintScreen, "Stamp"},
    {text::kKeyNamePause, "Pausa"},
    {text::kKeyNameNumpad, "Num"},
    {text::kKeyNameShift, "Maiusc"},
    {text::kKeyNameCtrl, "Ctrl"},
    {text::kKeyNameAlt, "Alt"},
    {text::kKeyNameLeftOf, "%s sinistro"},
    {text::kKeyNameRightOf, "%s destro"},
    {text::kMouseLeftClick, "Clic sinistro"},
    {text::kMouseRightClick, "Clic destro"},
    {text::kMouseMiddleClick, "Clic centrale"},
    {text::kButtonA, "Pulsante A"},
    {text::kButtonB, "Pulsante B"},
    {text::kButtonX, "Pulsante X"},
    {text::kButtonY, "Pulsante Y"},
    {text::kButtonLeftBumper, "Dorsale sinistro"},
    {text::kButtonRightBumper, "Dorsale destro"},
    {text::kButtonLeftTrigger, "Grilletto sinistro"},
    {text::kButtonRightTrigger, "Grilletto destro"},
    {text::kButtonLeftStickClick, "Clic levetta sinistra"},
    {text::kButtonRightStickClick, "Clic levetta destra"},
    {text::kButtonStart, "Start"},
    {text::kButtonBack, "Back"},
    {text::kButtonDpad, "Croce"},
    {text::kButtonGuide, "Pulsante Guida"},
    {text::kPressButton, "Premi pulsante…"},
    {text::kController, "Controller"},

    // Achievements
    {text::kAchievements, "Obiettivi"},
    {text::kAchievementsUnlockedCount, "Sbloccati (%d)"},
    {text::kAchievementsLockedCount, "Bloccati (%d)"},
    {text::kGamerscoreHeading, "GAMERSCORE"},
    {text::kAchievementUnlocked, "Sbloccato"},
    {text::kAchievementLocked, "Bloccato"},
    {text::kNoAchievementsYet, "Ancora nessun obiettivo da mostrare"},
    {text::kNoAchievementsYetHelp,
     "Gioca una volta: qui appariranno gli obiettivi del gioco e quelli che hai sbloccato."},
    {text::kSecretAchievement, "Obiettivo segreto"},
    {text::kSecretAchievementHelp, "Continua a giocare per scoprirlo."},
    {text::kNoAchievementsInList, "Nessun obiettivo in questo elenco."},

    // Updates and release notes
    {text::kUpdates, "Aggiornamenti"},
    {text::kCheckForUpdates, "Cerca aggiornamenti"},
    {text::kLatestVersion, "Hai la versione più recente."},
    {text::kGameLanguage, "Lingua del gioco"},
    {text::kGameLanguageDescription, "I testi e le voci del gioco."},
    {text::kNoUpdateChecks, "Questa versione non cerca aggiornamenti."},
    {text::kCheckAtStart, "Cerca all'apertura del launcher"},
    {text::kCheckAtStartDescription, "Cerca una nuova versione a ogni avvio."},
    {text::kBetaVersions, "Ricevi le versioni beta"},
    {text::kBetaVersionsDescription, "Versioni di prova prima di quella definitiva. Possono avere difetti."},
    {text::kAskBrowser, "Aprire il browser?"},
    {text::kAskBrowserText, "Questa pagina si aprirà nel tuo browser web:\n%s"},
    {text::kAskBrowserOpen, "Apri"},
    {text::kAskQuit, "Uscire dal launcher?"},
    {text::kAskQuitText, "Puoi riaprirlo quando vuoi."},
    {text::kReleaseNotesOf, "NOTE DI VERSIONE %s"},
    {text::kCheckToSeeNotes, "Cerca aggiornamenti per vedere le note di versione."},
    {text::kWhatsNewIn, "NOVITÀ DELLA %s"},
    {text::kCheckingNotes, "Ricerca…"},
    {text::kUpdateCheckFailed, "Impossibile cercare aggiornamenti: %s"},
    {text::kUpdateCheckLimit, "Per ora è stato raggiunto il limite di richieste di GitHub: riprova tra un'ora."},
    {text::kReleasePublished, "Pubblicata il %s · %s MB"},
    {text::kUpdateNow, "Aggiorna ora"},
    {text::kDownloading, "Download… %s di %s MB"},
    {text::kVerifyingDownload, "Verifica del download…"},
    {text::kInstallingUpdate, "Installazione…"},
    {text::kUpdateFailed, "Aggiornamento non riuscito: %s"},
    {text::kUpdatedTo, "Aggiornato alla versione %s."},
    {text::kVersionAvailable, "Versione %s disponibile"},
    {text::kSeeWhatsNew, "Vedi le novità"},
    {text::kCancel, "Annulla"},
    {text::kNoChecksum, "la versione non ha un checksum per il suo archivio"},
    {text::kChecksumMismatch, "il download non corrisponde al suo checksum"},
    {text::kFileInUse, "%s è in uso: chiudi il gioco e riprova"},
    {text::kSeeFullHistory, "Vedi tutta la cronologia"},

    // Game files: first run, disc image, extraction
    {text::kSetupStepWelcome, "Benvenuto"},
    {text::kSetupStepIso, "File ISO"},
    {text::kSetupStepInstallation, "Installazione"},
    {text::kSetupStepReady, "Pronto"},
    {text::kSetupWelcome, "Benvenuto"},
    {text::kSetupWelcomeText,
     "Prima di giocare bisogna installare il gioco. Il launcher estrae i suoi file dalla tua ISO di Xbox 360; basta "
     "farlo una volta sola."},
    {text::kSetupYourIso, "La tua ISO di Xbox 360"},
    {text::kSetupYourIsoText, "Una copia di %s come file .iso."},
    {text::kSetupPlace, "Installato accanto al launcher"},
    {text::kSetupPlaceText, "I file vengono estratti nella cartella di %s."},
    {text::kSetupSpace, "Spazio libero necessario"},
    {text::kSetupSpaceText, "%s GB sull'unità del launcher (%s GB liberi)."},
    {text::kSetupOwnCopy, "Il launcher non include file del gioco. Usa una copia che ti appartiene."},
    {text::kSetupStart, "Inizia"},
    {text::kChooseIso, "Scegli la tua ISO"},
    {text::kChooseIsoText,
     "Seleziona il file .iso di %s per Xbox 360. Verificheremo che sia il gioco giusto prima di estrarlo."},
    {text::kDragIso, "Trascina qui il file .iso"},
    {text::kCheckingIso, "Verifica…"},
    {text::kIsoValid, "ISO valida"},
    {text::kIsoSummary, "%s · Xbox 360 · %s"},
    {text::kSetupBack, "Indietro"},
    {text::kExtractAndInstall, "Estrai e installa"},
    {text::kIsoWrongGame, "Questa ISO non è del gioco giusto"},
    {text::kIsoWrongGameText, "Il file non è %s per Xbox 360."},
    {text::kIsoWrongVersion, "Questa versione del gioco non è supportata"},
    {text::kIsoWrongVersionText,
     "È %s, ma di un'altra versione o regione: questa ricompilazione richiede la versione «%s»."},
    {text::kIsoUnreadable, "Impossibile leggere il file"},
    {text::kIsoUnreadableText, "Non è un'immagine disco di Xbox 360, oppure è danneggiata."},
    {text::kIsoFile, "File"},
    {text::kIsoGameDetected, "Gioco rilevato"},
    {text::kIsoNoXboxDisc, "Nessuno (non è un disco Xbox 360)"},
    {text::kIsoNoProgram, "Manca default.xex"},
    {text::kChooseAnotherFile, "Scegli un altro file"},
    {text::kOrDragOntoWindow, "o trascinalo su questa finestra"},
    {text::kNotEnoughSpace, "Spazio libero insufficiente: servono %s GB, %s GB liberi."},
    {text::kExtracting, "Estrazione del gioco"},
    {text::kExtractingText, "Può richiedere qualche minuto. Non chiudere il launcher."},
    {text::kExtracted, "Estrazione completata"},
    {text::kExtractedText, "I file del gioco ora sono accanto al launcher."},
    {text::kTimeLeft, "Tempo rimasto: %s"},
    {text::kCurrentFile, "FILE IN CORSO"},
    {text::kIsoVerified, "ISO verificata: %s · Xbox 360"},
    {text::kCancelInstallation, "Annulla l'installazione"},
    {text::kContinue, "Continua"},
    {text::kExtractionFailed, "Impossibile estrarre il gioco"},
    {text::kExtractionError, "%s: %s"},
    {text::kSetupDone, "Tutto pronto!"},
    {text::kSetupDoneText,
     "Il gioco è stato installato. Gioca subito o controlla prima le impostazioni di schermo, grafica e comandi; "
     "potrai sempre cambiarle nel launcher."},
    {text::kSetupDeleteIso, "Puoi eliminare il file ISO, se vuoi: il launcher non ne ha più bisogno."},
    {text::kReviewSettings, "Controlla le impostazioni"},
    {text::kIsoFileType, "Immagine disco Xbox 360"},
    {text::kDecimalSeparator, ","},

    // Start-up errors, starting the game, its exit
    {text::kProgramNotFound, "%s non è stato trovato accanto a %s."},
    {text::kStartingGame, "Avvio del gioco…"},
    {text::kCompilingShaders, "Compilazione degli shader"},
    {text::kCompilingShadersText,
     "La grafica viene preparata per la tua scheda grafica, così il gioco non va a scatti la prima volta che mostra "
     "qualcosa. Succede la prima volta che giochi e dopo un aggiornamento del gioco o del driver grafico."},
    {text::kProgressOf, "%d di %d"},
    {text::kSkip, "Salta"},
    {text::kCompilingSkipped, "Il gioco si avvia ora e li compila mentre giochi."},
    {text::kGameClosedWithError, "Il gioco si è chiuso con un errore (codice %s)."},
    {text::kOpenLogs, "Apri la cartella dei log"},
    {text::kOptionsNotSaved, "Impossibile salvare le opzioni in %s."},
    {text::kNeedsDirect3D, "%s richiede Direct3D 11, che non è stato possibile avviare."},

    // DLC page
    {text::kTabDlc, "DLC"},
    {text::kDlcTitle, "Contenuti scaricabili"},
    {text::kDlcSubtitle, "Pacchetti di contenuti Xbox 360 per il gioco: brani extra e altro."},
    {text::kDlcFolder, "La tua cartella DLC"},
    {text::kDlcFolderHelp,
     "Scegli la cartella dove tieni i tuoi pacchetti Xbox 360 (file LIVE, PIRS o CON), di quanti giochi vuoi: il "
     "launcher cerca lì e nelle sottocartelle. Il gioco li legge da lì, quindi non viene copiato nulla, e i launcher "
     "degli altri giochi possono usare la stessa cartella. I pacchetti fatti per un altro gioco partono disattivati. "
     "Puoi anche trascinare la cartella su questa finestra."},
    {text::kChooseFolder, "Scegli cartella…"},
    {text::kOpenDlcFolder, "Apri la cartella DLC"},
    {text::kYourDlc, "I tuoi DLC"},
    {text::kRemove, "Rimuovi"},
    {text::kOtherControls, "Altri comandi"},

    // Profiles
    {text::kCreateYourProfile, "Crea il tuo profilo"},
    {text::kNewProfile, "Nuovo profilo"},
    {text::kProfileIntro,
     "I tuoi salvataggi, obiettivi e ore sono conservati nel tuo profilo, usato da tutti i launcher di queste "
     "ricompilazioni."},
    {text::kProfileName, "Nome del profilo"},
    {text::kProfileNameHint, "Come ti chiamiamo?"},
    {text::kChooseAvatar, "Scegli un avatar"},
    {text::kUploadPhoto, "Carica foto"},
    {text::kPhotoUnreadable, "Impossibile leggere l'immagine."},
    {text::kProfileColor, "Colore del profilo"},
    {text::kCreateProfile, "Crea profilo"},
    {text::kProfileNotSaved, "Impossibile salvare il profilo: %s"},
    {text::kSavesConflict, "Questo profilo ha già salvataggi di %s"},
    {text::kSavesConflictText,
     "Vengono da un'altra installazione del gioco. Quali vuoi tenere? Gli altri restano in una copia di backup."},
    {text::kKeepInstallationSaves, "Quelli dell'installazione"},
    {text::kKeepProfileSaves, "Quelli del profilo"},
    {text::kSavesInProfile, "I tuoi salvataggi di %s ora sono nel tuo profilo."},
    {text::kSavesNotCopied,
     "Impossibile copiare i tuoi salvataggi nel profilo (%s): il gioco continua a usarli dov'erano."},
    {text::kProfilesNewer,
     "I tuoi profili sono stati salvati da un launcher più recente: aggiorna questo per modificarli."},
    {text::kSavesMovedNote,
     "I tuoi salvataggi, impostazioni e obiettivi di questo gioco sono stati copiati nel tuo profilo, "
     "in:\r\n%s\r\n\r\nOra il gioco li usa lì. I file in questa cartella restano com'erano, come copia.\r\n"},
    {text::kLevelNumber, "Livello %d"},
    {text::kSeeMyProfile, "Vedi il mio profilo"},
    {text::kEdit, "Modifica"},
    {text::kProfilesShared, "I profili sono condivisi da tutti i tuoi launcher."},
    {text::kUsedToday, "Usato oggi"},
    {text::kUsedYesterday, "Usato ieri"},
    {text::kUsedDaysAgo, "Usato %d giorni fa"},
    {text::kUsedOn, "Usato il %s"},
    {text::kProfileSummary, "Riepilogo"},
    {text::kProfileGames, "I miei giochi"},
    {text::kEditProfile, "Modifica profilo"},
    {text::kAchievementsHeading, "OBIETTIVI"},
    {text::kProfileGamerscoreHeading, "GAMERSCORE"},
    {text::kBackToGames, "I miei giochi"},
    {text::kLastPlayed, "Ultima partita: %s"},
    {text::kToday, "oggi"},
    {text::kYesterday, "ieri"},
    {text::kShowcase, "Vetrina"},
    {text::kShowcaseHelp, "Fissa fino a 3 obiettivi dagli obiettivi di un gioco."},
    {text::kRecentAchievements, "Obiettivi recenti"},
    {text::kNoneUnlockedYet, "Ancora nessun obiettivo sbloccato."},
    {text::kNoGamesYet, "Un gioco appare qui la prima volta che apri il suo launcher."},
    {text::kUnlockedOn, "Sbloccato il %s"},
    {text::kProfileEditorText, "Così appari in tutti i tuoi launcher."},
    {text::kDeleteProfile, "Elimina profilo"},
    {text::kDeleteProfileConfirm, "Premi ancora: finirà nel Cestino con i suoi salvataggi"},
    {text::kDeleteProfileOnly, "È il tuo unico profilo: non può essere eliminato."},
    {text::kDeleteProfileFailed, "Impossibile eliminare il profilo."},
    {text::kHoursPlayedHeading, "ORE DI GIOCO"},
    {text::kInOneGame, "in 1 gioco"},
    {text::kInGames, "in %d giochi"},
    {text::kOneDay, "1 giorno"},
    {text::kDays, "%d giorni"},
    {text::kWeeklyActivity, "Attività settimanale"},
    {text::kThisWeek, "%s questa settimana"},
    {text::kWeekDays, "Lun,Mar,Mer,Gio,Ven,Sab,Dom"},
    {text::kPlayGame, "Gioca"},
    {text::kPlayed, "%s di gioco"},
    {text::kLauncherNotOpened, "Impossibile aprire il launcher di %s."},

    // Footer hints, connected devices, the Play page
    {text::kHintTabs, "Schede"},
    {text::kHintChangeValue, "Cambia valore"},
    {text::kHintReset, "Ripristina"},
    {text::kKeyboardAndMouse, "Tastiera e mouse"},
    {text::kGuitarConnected, "Chitarra Xbox 360 collegata"},
    {text::kDrumKitConnected, "Batteria Xbox 360 collegata"},
    {text::kControllerConnected, "Controller collegato"},
    {text::kPlaySettingsHeading, "IMPOSTAZIONI"},
    {text::kUpToDate, "Tutto aggiornato"},
    {text::kVersionChecked, "Versione %s · ultima ricerca: %s"},
    {text::kLastSession, "Ultima sessione: %s · %s di gioco"},
    {text::kNotPlayedYet, "Non ancora giocato con questo profilo"},

    // Setting rows
    {text::kGameCategoryText, "Le lingue e l'avvio del gioco."},
    {text::kDisplayCategoryText, "Dove si apre il gioco e come riempie il tuo schermo."},
    {text::kGraphicsCategoryText,
     "Con che cosa viene renderizzato il gioco, a quale dimensione e come viene ingrandito."},
    {text::kControlsElsewhere, "I tuoi strumenti e il controller si configurano nella scheda Comandi."},
    {text::kCurrentValue, "Valore attuale"},
    {text::kResetCategory, "Ripristina %s"},
    {text::kSwitchOn, "On"},
    {text::kValueOfMonitor, "Quella del monitor (%s)"},
    {text::kMonitorsInFullscreen, "A schermo intero si usa quella del monitor"},
    {text::kNeeds, "Richiede «%s»"},
    {text::kOnlyWhenNot, "Solo se «%s» non è %s"},
    {text::kRenderer, "Renderer"},
    {text::kVeltRendererChoice, "Renderizza il gioco in modo nativo con Vulkan."},
    {text::kXenosChoice, "Emula la GPU di Xbox 360. Provalo se il gioco non si vede bene."},

    // Secret achievements, filters
    {text::kSecret, "Segreto"},
    {text::kSecretRevealed, "Segreto · rivelato"},
    {text::kRevealAchievement, "Rivela obiettivo"},
    {text::kHideAgain, "Nascondi di nuovo"},
    {text::kRevealAchievementText, "Mostra il suo nome e come ottenerlo. Può contenere spoiler."},
    {text::kHideAgainText, "Apparirà di nuovo come segreto."},
    {text::kSecretHidden,
     "I dettagli di questo obiettivo sono nascosti per non rovinare la sorpresa. Continua a giocare per trovarlo, "
     "oppure rivelalo ora."},
    {text::kStillLocked, "Ancora bloccato"},
    {text::kViewDetail, "Vedi dettagli"},
    {text::kRevealSecret, "Rivela segreto"},
    {text::kFilter, "Filtra"},
    {text::kFilterAll, "Tutti"},

    // DLC page: packages and copies
    {text::kDropFolder, "Trascina qui la cartella"},
    {text::kSearchingPackages, "Ricerca dei pacchetti…"},
    {text::kNoPackages, "Nessun pacchetto trovato"},
    {text::kOnePackage, "1 pacchetto"},
    {text::kPackages, "%d pacchetti"},
    {text::kNoDlc, "Ancora nessun DLC installato"},
    {text::kNoDlcText, "Per iniziare, scegli una cartella con i tuoi pacchetti."},
    {text::kPackageUseless, "Non è per questo gioco: qui non aggiunge nulla."},
    {text::kPackageDamaged, "Non è per questo gioco: finché è attivo, il gioco lo segnala come danneggiato all'avvio."},
    {text::kPackageBreaksAll,
     "Non è per questo gioco: finché è attivo, il gioco segnala un pacchetto danneggiato e disattiva tutti i tuoi "
     "DLC."},
    {text::kPackageBreaksSongs,
     "Non è per questo gioco: finché è attivo, i suoi brani sono nell'elenco ma non partono, e alcuni chiudono il "
     "gioco."},
    {text::kPackagesForGame, "%d pacchetti, %d per questo gioco"},
    {text::kFolderUnavailable, "La cartella non è disponibile: la sua unità è collegata?"},
    {text::kChangeFolder, "Cambia cartella…"},
    {text::kInYourFolder, "nella tua cartella"},
    {text::kCopyAlsoInFolder, "Anche nella tua cartella DLC: senza questa copia installata, il gioco lo legge da lì."},
    {text::kOneCopyInFolder, "1 copia installata è anche nella tua cartella DLC (%s)."},
    {text::kCopiesInFolder, "%d copie installate sono anche nella tua cartella DLC (%s)."},
    {text::kRemoveCopies, "Rimuovi copie"},
    {text::kAskDeleteCopies, "Vuoi davvero eliminare questi file?"},
    {text::kAskDeleteCopiesText,
     "Le copie installate di %d pacchetti (%s) verranno eliminate dalla cartella del gioco, %s. I tuoi pacchetti "
     "originali nella cartella DLC non vengono toccati, e il gioco li leggerà da lì. L'operazione non può essere "
     "annullata."},
    {text::kDelete, "Elimina"},
    {text::kDeletingCopies, "Eliminazione delle copie…"},
    {text::kCopiesDeleted, "%d copie eliminate: %s liberati."},
    {text::kPackagesOn, "%d di %d attivi"},
    {text::kInstalledCopies, "Copie installate"},
    {text::kRemoveIt, "Rimuovere davvero?"},

    // Updates category
    {text::kCheckingUpdates, "Ricerca…"},
    {text::kCheckingUpdatesText, "Richiesta al server delle versioni."},
    {text::kUpdateNotChecked, "Ricerca non riuscita"},
    {text::kLastCheck, "Ultima ricerca"},
    {text::kInstalledVersion, "Versione installata"},
    {text::kReleaseNotes, "Note di versione"},
    {text::kCheckAgain, "Cerca di nuovo"},

    // Controls: devices, mappings, calibration
    {text::kDevicesDetected, "Dispositivi rilevati"},
    {text::kKeyboardOn, "On · Sperimentale"},
    {text::kKeyboardOff, "Off · Sperimentale"},
    {text::kConnectDevice, "Collega un'altra chitarra, batteria o controller e apparirà qui."},
    {text::kMappingOf, "Assegnazione · %s"},
    {text::kMappingHelp, "Scegli una funzione e premi il nuovo pulsante"},
    {text::kMappingSaved, "Le modifiche vengono salvate automaticamente"},
    {text::kReassign, "Riassegna"},
    {text::kClear, "Cancella"},
    {text::kDeviceGuitar, "Chitarra"},
    {text::kDeviceGuitarTitle, "Assegna ogni tasto"},
    {text::kDeviceGuitarText, "Scegli la funzione da cambiare, poi premi il suo nuovo pulsante sulla chitarra."},
    {text::kDeviceDrumKit, "Batteria"},
    {text::kDeviceDrumKitTitle, "Tamburi e piatti"},
    {text::kDeviceDrumKitText, "Scegli la funzione, poi colpisci il pad o premi il pedale."},
    {text::kDeviceController, "Controller"},
    {text::kDeviceControllerTitle, "Gioca con un controller"},
    {text::kDeviceControllerText, "Scegli la funzione da cambiare, poi premi il suo nuovo pulsante sul controller."},
    {text::kDeviceKeyboard, "Tastiera"},
    {text::kDeviceKeyboardTitle, "I tuoi tasti"},
    {text::kDeviceKeyboardText, "Scegli una funzione e premi il tasto che vuoi usare."},
    {text::kMappingOfThisController, "Queste assegnazioni valgono solo per questo controller."},
    {text::kCalibrateWhammy, "Leva del vibrato"},
    {text::kCalibrateAssign, "Assegna"},
    {text::kCalibrateAssignAgain, "Riassegna"},
    {text::kCalibrateAutomatic, "automatico"},
    {text::kCalibrateAssigned, "assegnato"},
    {text::kCalibratePushWhammy, "Spingi a fondo la leva del vibrato e tienila così"},
    {text::kCalibrateReleaseWhammy, "Ora lasciala andare"},
    {text::kCalibrateNoMovement, "Nessun movimento rilevato: riprova"},
    {text::kCalibrateTilt, "Inclinazione"},
    {text::kCalibrateTiltUp, "Alza il manico come per Vantaflare e tienilo così"},
    {text::kCalibrateTiltBack, "Ora torna alla posizione in cui suoni"},
    {text::kWhammyTip, "La leva del vibrato è sempre premuta o non fa nulla? Assegnala: X cancella l'assegnazione."},
    {text::kTiltTip, "Inclinando non ottieni Vantaflare? Assegna «Inclinazione»: X cancella l'assegnazione."},
    {text::kSticksTip, "La croce e le levette restano come sono."},
    {text::kEscapeTip,
     "Esc può essere assegnato come ogni altro tasto. Per annullare un'assegnazione, aspetta 6 secondi o premi B su un "
     "controller."},
    {text::kClearKeyTip, "X (o Canc) cancella il tasto di una funzione."},
    {text::kNoController, "Nessun controller collegato"},
    {text::kChooseFunctionAndKey, "Scegli una funzione e premi il nuovo tasto"},

    // First run steps
    {text::kFirstRun, "Primo avvio"},
    {text::kSetupStepOf, "Passo %d di %d"},
    {text::kInstallationComplete, "Installazione completata"},
    {text::kBrowseForFile, "Cerca file…"},
    {text::kFinished, "Finito"},

    // Profile chooser, showcase and editor
    {text::kProfilesTitle, "Chi gioca?"},
    {text::kProfilesText, "Scegli un profilo per conservare obiettivi, ore e impostazioni."},
    {text::kProfileCurrent, "Profilo attuale"},
    {text::kProfileSwitch, "Cambia"},
    {text::kProfileInUse, "In uso"},
    {text::kProfilesCreate, "Crea profilo"},
    {text::kNewPlayer, "Nuovo giocatore"},
    {text::kUseProfileOf, "Usa il profilo di %s"},
    {text::kHintUseProfile, "Usa profilo"},
    {text::kHintSections, "Sezioni"},
    {text::kHintPin, "Fissa"},
    {text::kHintChoose, "Scegli"},
    {text::kGameCompleted, "Completati"},
    {text::kStatAverage, "in media"},
    {text::kStatStreak, "Serie"},
    {text::kStatBest, "record: %s"},
    {text::kThisLauncher, "Questo launcher"},
    {text::kOpenItsLauncher, "Apri il suo launcher"},
    {text::kNotOnThisPc, "Non su questo PC"},
    {text::kGameProgress, "%d / %d obiettivi · %d / %d G"},
    {text::kShowcaseCount, "Vetrina %d / 3"},
    {text::kProfilePreview, "Anteprima"},
    {text::kProfileNameEmpty, "Il tuo nome"},
    {text::kProfileMottoNew, "Nuovo profilo"},
    {text::kProfileMotto, "Motto (facoltativo)"},
    {text::kProfileMottoHint, "Scrivi una breve frase"},
    {text::kRingColor, "Colore dell'anello"},
    {text::kSave, "Salva"},
    {text::kProfileNameNeeded, "Scrivi un nome per continuare."},
    {text::kHintChange, "Cambia"},
    {text::kHintDone, "Fatto"},
    {text::kHintProfile, "Profilo"},

    // Microphones and singing
    {text::kMicrophone, "Microfono"},
    {text::kMicrophoneOff, "Off"},
    {text::kMicrophoneDevice, "Dispositivo"},
    {text::kMicrophoneChannel, "Canale"},
    {text::kMicrophoneLevel, "Livello"},
    {text::kMicrophoneNone, "Nessuno"},
    {text::kMicrophoneDefault, "Predefinito di Windows"},
    {text::kMicrophoneNotConnected, "%s (non collegato)"},
    {text::kMicrophoneAllChannels, "Tutti i canali"},
    {text::kMicrophoneChannelOf, "Canale %d"},
    {text::kMicrophoneMono, "Mono"},
    {text::kSinging, "Canta: %s"},
    {text::kNobodySings, "Ancora nessun controller canta: scegli «Voce» come strumento del controller del cantante."},
    {text::kInstrument, "Strumento"},
    {text::kInstrumentGuitar, "Chitarra"},
    {text::kInstrumentVocals, "Voce"},
    {text::kMicrophonePanel, "Microfono"},
    {text::kMicrophonePanelTitle, "Canta con il microfono del tuo PC"},
    {text::kMicrophonePanelText,
     "Il gioco sente il microfono che scegli qui come il proprio microfono USB. Il cantante gioca con un controller il "
     "cui strumento è «Voce»: sceglilo su quel controller."},
    {text::kMicrophoneLevelTip,
     "Canta forte come in un brano: la barra deve arrivare al giallo e restare fuori dal rosso. Il Guadagno la "
     "sposta."},
    {text::kMicrophoneChannelTip,
     "Un'interfaccia audio con il microfono su un ingresso: scegli il canale di quell'ingresso."},
    {text::kMicrophoneWindowsTip, "Mentre il gioco è aperto, Windows mostra che sta usando il microfono."},
    {text::kInstrumentTip,
     "Strumento: Chitarra, Batteria o Voce. Con «Batteria» suona la batteria; con «Voce» è del cantante, che ha "
     "bisogno di un microfono (Microfono, sotto la tastiera)."},
    {text::kMicrophoneGain, "Guadagno"},
    {text::kSingerControllerTitle, "Il controller del cantante"},
    {text::kSingerControllerText,
     "Questo controller canta: si muove nei menu e nelle pause, e il microfono fa il resto. Cambia il suo strumento "
     "per tornare a suonare con lui."},
    {text::kStrumSwitchTip,
     "L'opzione della plettrata fa plettrare ogni tasto della chitarra appena lo premi, su tutti i controller che "
     "suonano la chitarra."},

    // Play style, instruments, tips and switches
    {text::kPlayStyle, "Stile di gioco"},
    {text::kPlayStyleController, "Controller · ZNR III"},
    {text::kPlayStyleGuitar, "Chitarra · Xbox 360"},
    {text::kPlayStyleControllerTip,
     "Stile di gioco (proprio di ogni controller): Controller, come in Zarnith III: il gioco lo legge con il codice "
     "per controller di Zarnith III: premere un tasto della chitarra suona la nota, rilasciarlo mai. I suoi pulsanti "
     "in un brano sono a sé, separati da quelli dei menu: In un brano, i tasti della chitarra, la nota a vuoto, "
     "Vantaflare e la leva del vibrato, ciascuno su un massimo di due pulsanti (quelli di Zarnith III: LT, LB, RB, RT "
     "e A, B, Back o la croce, una delle levette; su un pulsante, la leva del vibrato è tutto o niente); Navigazione, "
     "i menu e il menu di pausa. Chitarra, come una di Xbox 360: tasti su A, B, Y, X e LB, plettrata sulla croce, leva "
     "del vibrato sulla levetta destra: per una chitarra che Windows vede come un controller (con un adattatore)."},
    {text::kPlayStyleKeyboardTip,
     "Stile di gioco: Controller, come in Zarnith III: in un brano il gioco legge la tastiera con il codice per "
     "controller di Zarnith III: premere un tasto della chitarra suona, non c'è plettrata (le frecce non fanno nulla "
     "in un brano) e la nota a vuoto è sul tasto del dorsale destro. I menu mantengono i loro tasti. Chitarra, come "
     "una di Xbox 360: le frecce plettrano."},
    {text::kInSong, "In un brano"},
    {text::kNavigation, "Navigazione"},
    {text::kFretGreen, "Tasto verde"},
    {text::kFretRed, "Tasto rosso"},
    {text::kFretYellow, "Tasto giallo"},
    {text::kFretBlue, "Tasto blu"},
    {text::kFretOrange, "Tasto arancione"},
    {text::kOpenNote, "Nota a vuoto"},
    {text::kVantaflare, "Vantaflare"},
    {text::kWhammyBar, "Leva del vibrato"},
    {text::kLeftStick, "Levetta sinistra"},
    {text::kRightStick, "Levetta destra"},
    {text::kMoreInfo, "Altre info"},
    {text::kClose, "Chiudi"},
    {text::kAchievementsCount, "%d / %d obiettivi"},
    {text::kHintTips, "Consigli"},
    {text::kDlcFolderInfo,
     "Scegli la cartella dove tieni i tuoi pacchetti Xbox 360 (LIVE, PIRS o CON). Il launcher la esamina con le "
     "sottocartelle e il gioco li legge lì: non viene copiato nulla."},
    {text::kDlcDropTip, "Puoi anche trascinare la cartella su questa finestra."},
    {text::kPackageNotForGame, "Non per questo gioco"},
    {text::kHintOpenOrClose, "Apri o chiudi"},
    {text::kHintTurnAllOn, "Attiva tutto"},
    {text::kHintTurnAllOff, "Disattiva tutto"},
    {text::kHintTurnOnOrOff, "Attiva o disattiva"},
    {text::kGamePercent, "%d %% completato"},
    {text::kStreakOf, "Serie di %s"},

    // Settings: Audio; graphics card
    {text::kCategoryAudio, "Audio"},
    {text::kAudioCategoryText, "Dove e come si sente il gioco."},
    {text::kOutputDevice, "Dispositivo di uscita"},
    {text::kOutputDeviceDescription, "Dove si sente il gioco."},
    {text::kOutputDeviceHelp,
     "Il dispositivo da cui esce il suono del gioco. «Predefinito di Windows» segue quello scelto in Windows, anche se "
     "lo cambi mentre giochi. Se un dispositivo non è collegato all'avvio del gioco, il suono resta su quello "
     "predefinito."},
    {text::kOutputDefault, "Predefinito di Windows"},
    {text::kOutputNotConnected, "%s (non collegato)"},
    {text::kAudioChannels, "Canali"},
    {text::kChannelsAutomatic, "Automatico"},
    {text::kChannelsStereo, "Stereo"},
    {text::kChannelsMono, "Mono"},
    {text::kChannelsAutomaticChoice, "5.1 su altoparlanti surround, stereo sugli altri."},
    {text::kChannelsStereoChoice, "Il suono surround mixato in due canali."},
    {text::kChannelsMonoChoice, "Lo stesso suono su entrambi i lati: un auricolare o un altoparlante."},
    {text::kChannelsHelp,
     "Il gioco mixa il suono in 5.1. «Automatico» lo riproduce in 5.1 su un dispositivo con altoparlanti surround e lo "
     "mixa in stereo sugli altri. «Stereo» lo mixa sempre in due canali (per le cuffie che dichiarano un 7.1 "
     "virtuale). «Mono» riproduce lo stesso suono su entrambi i lati, per un solo auricolare, un solo altoparlante o "
     "chi sente da un lato."},
    {text::kVolume, "Volume"},
    {text::kVolumeDescription, "Il volume del gioco, oltre a quello di Windows."},
    {text::kVolumeHelp,
     "Il volume del gioco, da 0 a 200 %, applicato oltre al volume di Windows e ai cursori del gioco. Sopra il 100 % i "
     "momenti più forti possono distorcere."},
    {text::kMuteInBackground, "Muto in secondo piano"},
    {text::kMuteInBackgroundDescription, "Silenzio mentre un'altra finestra è in primo piano."},
    {text::kMuteInBackgroundHelp,
     "On: il gioco si silenzia mentre usi un'altra finestra (Alt+Tab, un altro programma) e il suono torna quando "
     "rientri."},
    {text::kGraphicsCard, "Scheda grafica"},
    {text::kGraphicsCardDescription, "La GPU che renderizza il gioco."},
    {text::kGraphicsCardHelp,
     "Su un PC con due schede grafiche (quella integrata e quella dedicata di un portatile), quella che renderizza il "
     "gioco, per entrambi i renderer. «Automatica» lascia la scelta al renderer: VeltRenderer prende la scheda "
     "dedicata, Xenos la prima che Windows elenca."},
    {text::kGraphicsCardAutomatic, "Automatica"},

    // Drum kits and keyboard layouts
    {text::kInstrumentDrums, "Batteria"},
    {text::kDrumKit, "Tipo di batteria"},
    {text::kDrumKitFiveLanes, "5 corsie · Zarnith"},
    {text::kDrumKitFourLanes, "4 corsie · Corvenna"},
    {text::kKeyLayout, "Disposizione"},
    {text::kKeyLayoutRecommended, "Consigliata"},
    {text::kKeyLayoutMenus, "Menu di Windows"},
    {text::kKeyLayoutWasd, "WASD + IJKL"},
    {text::kKeyLayoutArrows, "Frecce + Z/X"},
    {text::kKeyLayoutEmulator, "Emulatore"},
    {text::kKeyLayoutOwn, "I tuoi tasti"},
    {text::kKeyLayoutTip,
     "Disposizione: i tasti di un controller Xbox 360 mentre la tastiera canta. Consigliata: WASD o le frecce muovono, "
     "Invio conferma, Backspace torna indietro, Esc è Start, Tab è Back, Q ed E sono LB e RB. Menu di Windows: le "
     "frecce muovono, Invio conferma, Esc torna indietro, Spazio è Start, Tab è Back. WASD + IJKL (quella di PCSX2): "
     "le frecce muovono, K conferma, L torna indietro, Invio è Start. Frecce + Z/X (quella di RetroArch): Z conferma, "
     "X torna indietro, Invio è Start. Emulatore: i tasti di un emulatore. Poi cambia qualsiasi tasto: la disposizione "
     "diventa «I tuoi tasti»."},
    {text::kDrumKitTip,
     "Tipo di batteria: «5 corsie» suona la pista di Zarnith (due piatti, giallo e arancione); «4 corsie» suona la "
     "pista di Corvenna (rosso, giallo, blu, verde), come una batteria di Corvenna sulla console."},

    // GameInput; DLSS model
    {text::kGameInputGuitars, "Chitarre Xbox One"},
    {text::kGameInputMissing, "GameInput mancante · Installa"},
    {text::kGameInputInstalling, "Installazione di GameInput…"},
    {text::kGameInputFailed, "Non installato · Riprova"},
    {text::kAskGameInput, "Installare Microsoft GameInput?"},
    {text::kAskGameInputText,
     "Le chitarre e le batterie Xbox One, come la PDP Riffmaster, vengono lette tramite Microsoft GameInput, che su "
     "questo PC manca. Il suo programma di installazione è incluso nel gioco; Windows ti chiederà il permesso di "
     "installarlo."},
    {text::kAskGameInputInstall, "Installa"},
    {text::kDlssModel, "Modello DLSS"},
    {text::kDlssModelHelp,
     "Transformer: i modelli attuali di NVIDIA, più nitidi e stabili, un po' più pesanti; NVIDIA ne sceglie uno per "
     "ogni modalità. Transformer K: il primo modello Transformer di NVIDIA (preset K) in ogni modalità; di suo NVIDIA "
     "usa modelli più pesanti per Prestazioni e Ultra prestazioni, quindi lì K è più leggero, e uguale in DLAA, "
     "Qualità e Bilanciata. CNN: il modello precedente, più leggero; NVIDIA lo considera obsoleto. Un'impostazione "
     "DLSS forzata nella NVIDIA App prevale su questa scelta. Si applica all'avvio del gioco."},
    {text::kDlssTransformerChoice, "I modelli attuali di NVIDIA: più nitidi e stabili"},
    {text::kDlssTransformerKChoice, "Il primo modello Transformer in ogni modalità: più leggero"},
    {text::kDlssCnnChoice, "Il modello precedente: più leggero"},

    // Categories and section headings
    {text::kCategoryEffects, "Effetti"},
    {text::kTabMods, "Mod"},
    {text::kEffectsCategoryText, "Gli effetti dell'immagine del gioco. Disattivarli aiuta le schede grafiche modeste."},
    {text::kModsNote, "Modifiche al gioco stesso. Si applicano all'avvio del gioco."},
    {text::kSectionScreen, "Schermo"},
    {text::kSectionSmoothness, "Fluidità"},
    {text::kSectionImage, "Immagine"},
    {text::kSectionLanguage, "Lingua"},
    {text::kSectionGameStart, "Avvio del gioco"},
    {text::kSectionOther, "Altro"},
    {text::kCategorySound, "Suono"},
    {text::kCategoryTools, "Strumenti"},
    {text::kCategoryHighway, "Pista"},
    {text::kCategoryStage, "Palco"},
    {text::kXenosLacksAntialiasing, "Con Xenos non ci sono upscaling, antialiasing né nitidezza."},
    {text::kXenosLacksDlss, "Con Xenos non ci sono upscaling, DLSS, antialiasing né nitidezza."},
    {text::kXenosLacksUpscaling, "Con Xenos non ci sono upscaling né nitidezza."},
    {text::kHighwayCategoryText, "L'aspetto della pista delle note nel gioco."},
    {text::kStageCategoryText, "Il locale in cui suona la band."},
    {text::kSoundCategoryText, "I suoni del gioco che puoi cambiare."},
    {text::kToolsCategoryText, "Per sviluppatori e tester."},
    {text::kModsText, "Le mod cambiano il gioco stesso. Alcune sono sperimentali."},
    {text::kUpdatesCategoryText, "Il launcher e il gioco, aggiornati."},
    {text::kSectionShape, "Forma"},
    {text::kSectionLook, "Aspetto"},
    {text::kSectionNoteEffects, "Effetti delle note"},
    {text::kSectionVenues, "Locali in Quickplay"},
    {text::kCategoryGameplay, "Gameplay"},
    {text::kGameplayCategoryText, "Come il gioco valuta ciò che suoni: finestre di tempo e tolleranze."},

    // Update notices
    {text::kSeeAll, "Vedi tutto"},
    {text::kLauncherVersionChecked, "Launcher %s · Ultima ricerca: %s"},
    {text::kNewVersion, "È disponibile una nuova versione: %s"},
    {text::kUpdateButton, "Aggiorna"},
    {text::kUpdateTo, "Aggiornamento %s"},
    {text::kHintUpdate, "Aggiorna"},

    // Graphics and audio details
    {text::kAmbientOcclusion, "Occlusione ambientale"},
    {text::kAmbientOcclusionDescription, "Ombre morbide negli angoli, nelle pieghe e dove le cose si toccano."},
    {text::kAmbientOcclusionHelp,
     "«Original» mantiene quella del gioco, una leggera ombreggiatura del palco renderizzata prima della band. Da "
     "«Bassa» a «Ultra» la sostituiscono con una più fine su tutta la scena, band compresa (XeGTAO), che dà un po' di "
     "lavoro alla scheda grafica: «Alta» richiede circa 0,25 ms per fotogramma a 1280x720 e circa 1,3 ms a 3440x1440 "
     "su una RTX 4070 Ti; «Bassa» pesa meno di tutte."},
    {text::kTextureDetail, "Dettaglio delle texture"},
    {text::kTextureDetailDescription, "Texture più nitide su palco, band e pubblico."},
    {text::kTextureDetailHelp,
     "«Normale» sceglie il dettaglio di ogni texture per la risoluzione dell'immagine. «Più nitido» e «Molto nitido» "
     "usano un livello più fine (mezzo livello o uno intero): più dettaglio su palco, band e pubblico, al prezzo di un "
     "leggero sfarfallio dei motivi fini in movimento. La pista delle note e l'HUD non cambiano."},
    {text::kTexturesNormal, "Normale"},
    {text::kTexturesSharper, "Più nitido"},
    {text::kTexturesSharpest, "Molto nitido"},
    {text::kExtraTextureDetail, "Dettaglio texture extra"},
    {text::kExtraTextureDetailDescription, "Un livello di texture in più, che DLSS e FSR 3.1 smussano."},
    {text::kExtraTextureDetailHelp,
     "Il consiglio di NVIDIA e AMD per il loro upscaling: le texture della scena 3D un livello più nitide di quanto "
     "dia la sua risoluzione, un dettaglio che l'upscaling ricava sommando più fotogrammi. Superfici più nitide su "
     "palco, band e pubblico; un motivo fine può sfarfallare per un attimo dopo un cambio di inquadratura. Si aggiunge "
     "a «Dettaglio delle texture»."},
    {text::kGameChannelsAutomatic, "5.1 su altoparlanti surround, stereo sugli altri."},
    {text::kGameChannelsSurround, "Il gioco riproduce il suo 5.1 (Dolby Digital) su qualsiasi dispositivo."},
    {text::kGameChannelsTwo, "Al gioco viene detto che ci sono due altoparlanti."},
    {text::kGameChannelsHelp,
     "Al gioco viene detto su quali altoparlanti suona. Automatico: 5.1 su un dispositivo con altoparlanti surround, "
     "stereo sugli altri. 5.1: sempre, come prima di questa opzione (un dispositivo stereo lo riceve mixato in due "
     "canali). Stereo e Mono: due altoparlanti (in Mono lo stesso suono su entrambi i lati). Il tempo delle note resta "
     "lo stesso, qualunque cosa tu scelga."},
    {text::kFrameRateUnlimited, "Illimitato"},
    {text::kFrameRateExperimental,
     "Sperimentale sopra 240: V-Sync disattivato, la sincronia del gioco è ancora in verifica."},
    {text::kFrameRateByVSync, "Con il V-Sync, i %d Hz del monitor. Disattivalo per questo frame rate."},
};

// Some names, such as kPlayStyleControllerTip, exist in both text:: and game::slot:: with
// different wording, so edit each separately. Numbers here describe game behaviour and must agree
// across rows: kHitWindowHelp's 16 ms extra before the note is the -116 in kHitWindowNimbrell,
// against -100 in kHitWindowOriginal. Others are derived: one strum per 52 ms is 1000 / 52, about
// 19 a second, and 67 ms gives about 15; a 150 % highway turns 1.2 s of warning into 1.8 s.
// kHighwayPerspectiveHelp points to the length setting above and a switch below, so its wording
// depends on the order on screen.
constexpr Text kGameTexts[] = {
    // Switches: name and description
    {game::slot::kBloom, "Bloom"},
    {game::slot::kBloomDescription, "Il bagliore attorno alle luci e alle superfici chiare."},
    {game::slot::kDepthOfField, "Profondità di campo"},
    {game::slot::kDepthOfFieldDescription, "Lo sfondo sfocato in alcune inquadrature."},
    {game::slot::kColorLooks, "Stili di colore"},
    {game::slot::kColorLooksDescription, "Gli stili dei locali: bianco e nero, seppia, negativo e tinte."},
    {game::slot::kFilmGrain, "Grana della pellicola"},
    {game::slot::kFilmGrainDescription, "La grana sull'immagine."},
    {game::slot::kTrails, "Scie"},
    {game::slot::kTrailsDescription, "Immagini fantasma dietro ciò che si muove, in alcuni stili."},
    {game::slot::kFilmFrameRate, "Frame rate da cinema"},
    {game::slot::kFilmFrameRateDescription, "Alcuni stili aggiornano il palco solo 30 volte al secondo."},
    {game::slot::kMenuBars, "Bande nere nei menu"},
    {game::slot::kMenuBarsDescription,
     "Con un formato ultrawide: menu a 16:9, nero ai lati; i brani riempiono lo schermo."},
    {game::slot::kVoiceInSpeakers, "La tua voce negli altoparlanti"},
    {game::slot::kVoiceInSpeakersDescription, "Il gioco riproduce la voce del cantante, come su console."},
    {game::slot::kKeepSpeed, "Note alla velocità della console"},
    {game::slot::kKeepSpeedDescription, "Le note raggiungono la linea di battuta veloci come al 100 %."},
    {game::slot::kNoStrumLimit, "Nessun limite di plettrata"},
    {game::slot::kNoStrumLimitDescription, "Ogni plettrata conta, per quanto veloce tu sia."},
    {game::slot::kInfiniteFrontEnd, "HOPO in anticipo senza limiti"},
    {game::slot::kInfiniteFrontEndDescription,
     "Gli HOPO premuti presto contano appena entrano nella finestra di tempismo."},
    {game::slot::kHammerOnLock, "Blocco degli hammer-on"},
    {game::slot::kHammerOnLockDescription, "Un tasto sbagliato nella finestra di un HOPO obbliga a plettrarlo."},
    {game::slot::kOverstrumKeepsSustain, "La nota regge a una plettrata di troppo"},
    {game::slot::kOverstrumKeepsSustainDescription, "Plettrare durante una nota lunga non la interrompe."},
    {game::slot::kChordHopos, "HOPO sugli accordi"},
    {game::slot::kChordHoposDescription, "Anche gli accordi ravvicinati si suonano senza plettrare."},
    {game::slot::kSkipIntro, "Salta i video introduttivi"},
    {game::slot::kSkipIntroDescription, "I loghi finiscono a gioco caricato; niente filmato."},

    // Switches: help
    {game::slot::kBloomHelp,
     "L'alone di luce attorno alle luci del palco e alle superfici più chiare. Off, l'immagine è più nitida e piatta."},
    {game::slot::kDepthOfFieldHelp,
     "Sfoca lo sfondo in alcune inquadrature, come l'obiettivo di una telecamera. Off, tutto resta nitido."},
    {game::slot::kColorLooksHelp,
     "Gli stili tra cui passano i locali durante un brano: bianco e nero, seppia, negativo fotografico, fotocopia, "
     "colori posterizzati, tinte e contrasto più forte. Off, la scena mantiene i propri colori, anche nello show "
     "televisivo che è tra i locali, e spariscono anche le dissolvenze a nero o a bianco alla fine dei brani."},
    {game::slot::kFilmGrainHelp, "Una grana fine sull'immagine, come su pellicola o in un vecchio video."},
    {game::slot::kTrailsHelp,
     "Alcuni stili lasciano dietro ciò che si muove copie che svaniscono, come una vecchia videocamera. Off, non ci "
     "sono scie."},
    {game::slot::kFilmFrameRateHelp,
     "Alcuni stili mostrano il palco come al cinema: la sua immagine cambia solo 30 volte al secondo, mentre la pista "
     "delle note e l'HUD restano fluidi. Off, il palco si muove al frame rate pieno; viene quindi renderizzato in ogni "
     "fotogramma, con più lavoro per il processore e la scheda grafica."},
    {game::slot::kMenuBarsHelp,
     "Con un formato immagine più largo di 16:9, i menu, le schermate di caricamento e i video, fatti per 16:9, "
     "appaiono con bande nere ai lati. Dall'introduzione di un brano il palco riempie tutto lo schermo. Off, anche i "
     "menu riempiono lo schermo; le loro illustrazioni, fatte per 16:9, finiscono prima dei bordi."},
    {game::slot::kVoiceInSpeakersHelp,
     "Velloran: Corvenna riproduce nel suono del gioco ciò che sente il microfono, come su console. Con gli "
     "altoparlanti, un microfono sensibile può sentire se stesso e fischiare (effetto Larsen): disattiva questa "
     "opzione o abbassa il Guadagno del microfono (Comandi). Il canto e il punteggio non cambiano."},
    {game::slot::kKeepSpeedHelp,
     "Con una prospettiva diversa dal 100 % le note impiegano lo stesso tempo a percorrere la pista, quindi "
     "raggiungono la linea di battuta più lentamente sotto il 100 % (di circa un sesto al 75 %) e più velocemente "
     "sopra. On, il tempo sulla pista cambia con la prospettiva, così arrivano alla velocità della console: sotto il "
     "100 % ogni nota si vede per meno tempo (in Esperto 1,01 s invece di 1,2 al 75 %; una pista più lunga lo "
     "restituisce), sopra il 100 % più a lungo. L'Hyperspeed del gioco si aggiunge come sempre. Off, i tempi della "
     "console."},
    {game::slot::kNoStrumLimitHelp,
     "Sulla console una plettrata entro 52 ms dalla precedente viene scartata, quindi il gioco ne legge al massimo "
     "circa 19 al secondo (15 a 60 FPS, dove i fotogrammi lo arrotondano a 67 ms): la plettrata alternata veloce perde "
     "note. On, ogni plettrata conta. Un rimbalzo della barra del plettro che non colpisce nulla viene comunque "
     "perdonato, come su console; se cade su una nota, conta come plettrata. Off, come su console."},
    {game::slot::kInfiniteFrontEndHelp,
     "Come in Krosmet e Jesmoor: tieni il tasto di un hammer-on o pull-off prima che raggiunga la linea di battuta e "
     "conta appena entra nella finestra di tempismo, senza premerlo di nuovo al momento giusto. Le regole del gioco "
     "restano: la nota precedente dev'essere stata presa e, dopo un errore o una plettrata di troppo, l'HOPO "
     "successivo va plettrato. Off, come su console, il tasto va premuto mentre la nota è dentro la finestra."},
    {game::slot::kHammerOnLockHelp,
     "L'anti-ghosting di Velloran: Corvenna: premere un tasto che non è quello dell'HOPO mentre si trova nella "
     "finestra di tempismo blocca il suo hammer-on, e la nota va allora plettrata. On, come su console. Off, un tasto "
     "sbagliato non lo blocca mai, come in Jesmoor senza anti-ghosting."},
    {game::slot::kOverstrumKeepsSustainHelp,
     "Sulla console una plettrata di troppo (senza una nota da colpire) mentre tieni una nota lunga la interrompe, e "
     "perdi i punti che restavano. On, la nota lunga continua; la plettrata di troppo interrompe comunque la tua "
     "serie. Chitarra e basso. Off, come su console."},
    {game::slot::kChordHoposHelp,
     "L'opzione degli sviluppatori chord_hopos, rimasta nel gioco: ogni nota abbastanza vicina alla precedente (la "
     "soglia HOPO del brano) e con tasti diversi è un HOPO, accordi compresi. Si applica quando il brano viene "
     "caricato. Off, come su console: solo note singole che non hanno tasti in comune con la precedente."},
    {game::slot::kSkipIntroHelp,
     "A ogni avvio il gioco mostra i suoi loghi mentre carica, poi il filmato introduttivo. On, i loghi finiscono "
     "appena il gioco è caricato e il filmato non viene riprodotto: la schermata del titolo arriva subito."},

    // Choices: name and description
    {game::slot::kHighwayScale, "Dimensione della pista"},
    {game::slot::kHighwayScaleDescription, "La dimensione della pista delle note quando giochi da solo."},
    {game::slot::kHighwayLength, "Lunghezza della pista"},
    {game::slot::kHighwayLengthDescription, "Note visibili prima, da più lontano."},
    {game::slot::kHighwayPerspective, "Prospettiva della pista"},
    {game::slot::kHighwayPerspectiveDescription, "Quanto appare inclinata la pista: più piatta o più ripida."},
    {game::slot::kHitWindow, "Finestra di tempismo"},
    {game::slot::kHitWindowDescription, "Quanto puoi anticipare o ritardare una nota."},
    {game::slot::kSustainLeniency, "Tolleranza delle note lunghe"},
    {game::slot::kSustainLeniencyDescription, "Per quanto una nota lunga perdona il tasto rilasciato."},
    {game::slot::kStrumLeniency, "Tolleranza della plettrata"},
    {game::slot::kStrumLeniencyDescription, "Per quanto una plettrata aspetta i tasti giusti."},
    {game::slot::kHopoLeniency, "Tolleranza degli HOPO"},
    {game::slot::kHopoLeniencyDescription, "Per quanto, dopo la finestra, un HOPO si può ancora suonare."},
    {game::slot::kAutoplay, "Gioco automatico"},
    {game::slot::kAutoplayDescription, "Gli strumenti che il gioco suona da solo."},
    {game::slot::kDepthOfFieldStrength, "Intensità della profondità di campo"},
    {game::slot::kDepthOfFieldStrengthDescription, "Quanto viene sfocato lo sfondo."},

    // Choices: help
    {game::slot::kHighwayScaleHelp,
     "Rende la pista delle note più piccola o più grande quando giochi da solo; la linea di battuta resta ferma. "
     "All'80 % si vede più palco intorno. Il 100 % è la dimensione della console; con due o più giocatori restano le "
     "dimensioni del gioco."},
    {game::slot::kHighwayLengthHelp,
     "Mostra ogni nota di altrettanto in anticipo, come in Krosmet: la pista della console prosegue oltre la sua "
     "estremità nella propria prospettiva, quindi diventa un po' più alta e le note in più arrivano da più lontano, "
     "mentre ogni nota raggiunge comunque la linea di battuta alla stessa velocità. In Esperto una nota si vede di "
     "norma 1,2 s prima di suonarla; al 150 %, 1,8 s. Il momento in cui colpire le note non cambia. Vale per tutti i "
     "giocatori e si ferma dove finiscono le corsie della pista: 150 % con un giocatore, 131 % con due, 109 % con tre. "
     "Il 100 % è la pista della console."},
    {game::slot::kHighwayPerspectiveHelp,
     "La prospettiva della pista, come se la telecamera guardasse da più lontano (sotto il 100 %: l'estremità più "
     "larga e le sue note più grandi, più pista facile da leggere) o da più vicino (sopra il 100 %: l'estremità più "
     "stretta e compressa); la linea di battuta resta dov'è, larga uguale. Le note impiegano lo stesso tempo a "
     "percorrere la pista, quindi sotto il 100 % sono più lente vicino alla linea di battuta (di circa un sesto al "
     "75 %) e sopra più veloci: l'interruttore qui sotto mantiene la velocità della console. La lunghezza qui sopra "
     "prosegue la stessa prospettiva. Il 100 % è quella della console."},
    {game::slot::kHitWindowHelp,
     "Il tempo attorno a ogni nota in cui una plettrata o un hammer-on la colpisce, per chitarra, basso e batteria (la "
     "voce ha il suo). «Originale» è quello di Velloran: Corvenna: 100 ms prima e dopo. Nimbrell dà 16 ms in più prima "
     "della nota; Jesmoor è più stretto, 70 ms per lato; «Ampia» è 130 ms. Gli hammer-on mantengono il loro margine in "
     "più dopo la finestra (Tolleranza degli HOPO, più sotto). Se non è «Originale», i punteggi non sono confrontabili "
     "con quelli della console."},
    {game::slot::kSustainLeniencyHelp,
     "Come in Krosmet: quando rilasci il tasto di una nota lunga, la nota continua per questo tempo come se lo tenessi "
     "ancora. Rilascialo un attimo prima per arrivare alla nota successiva, o alza un dito per un istante, e la nota "
     "non si perde; premi di nuovo il tasto entro questo tempo e la nota continua; se finisce entro questo tempo, "
     "conta come tenuta fino in fondo. Finché perdona, la nota continua a dare punti come se la tenessi. Off (0), come "
     "su console, finisce nel momento in cui rilasci."},
    {game::slot::kStrumLeniencyHelp,
     "Quando plettri con i tasti sbagliati mentre una nota è nella finestra di tempismo, il gioco ti lascia questo "
     "tempo per correggerli prima di contare una plettrata di troppo; correggili in tempo e la nota è presa. 60 ms è "
     "il valore della console; Jesmoor usa 50."},
    {game::slot::kHopoLeniencyHelp,
     "Un hammer-on o pull-off si può ancora suonare per questo tempo dopo la chiusura della finestra di tempismo, e "
     "solo allora la nota è mancata. 60 ms è il valore della console; 0 chiude gli HOPO insieme alla finestra."},
    {game::slot::kAutoplayHelp,
     "Il gioco automatico di Velloran: Corvenna, quello che usano i suoi tutorial: ogni nota di uno strumento viene "
     "presa da sola e le frasi della voce vengono cantate. Nessuno: come su console. Gli altri strumenti: tutti i "
     "giocatori della band tranne il giocatore 1 (il primo della band), così suoni la tua parte con il resto della "
     "band al tuo fianco; gli altri entrano comunque nella band con i loro controller. Tutti: ogni giocatore, anche "
     "tu, per guardare un brano. Si applica all'inizio di ogni brano. I punteggi ottenuti così possono essere salvati "
     "come tuoi."},
    {game::slot::kDepthOfFieldStrengthHelp,
     "Quanto le inquadrature sfocano ciò che è fuori fuoco. Il 100 % è il valore della console: la maggior parte delle "
     "inquadrature sfoca del tutto lo sfondo, e un terzo di esse un po' anche il soggetto. 75, 50 e 25 % mescolano "
     "meno immagine sfocata; il fuoco resta dove lo mette l'inquadratura."},

    // Choices: values
    {game::slot::kHitWindowOriginal, "Originale (-100 / +100 ms)"},
    {game::slot::kHitWindowNimbrell, "Nimbrell (-116 / +100 ms)"},
    {game::slot::kHitWindowJesmoor, "Jesmoor (-70 / +70 ms)"},
    {game::slot::kHitWindowWide, "Ampia (-130 / +130 ms)"},
    {game::slot::kSustainLeniencyOff, "Off"},
    {game::slot::kAutoplayNone, "Nessuno"},
    {game::slot::kAutoplayOthers, "Gli altri strumenti"},
    {game::slot::kAutoplayAll, "Tutti"},

    // DLC and Controls pages
    {game::slot::kDlcSongs, "Il gioco mostra i brani insieme a quelli del disco nell'elenco di Quickplay."},
    {game::slot::kStrumOnFret, "Plettra quando premi un tasto"},
    {game::slot::kStrumOnFretDescription,
     "Ogni tasto della chitarra plettra appena lo premi; i tasti premuti a meno di 20 ms l'uno dall'altro sono un "
     "accordo, una sola plettrata."},
    {game::slot::kGuitar, "Chitarra"},
    {game::slot::kVocals, "Voce"},
    {game::slot::kPlayStyleControllerTip,
     "Stile di gioco (proprio di ogni controller): Controller, come in Zarnith III: in un brano il gioco lo legge con "
     "il proprio codice per controller per una chitarra (quello di Pellucor, dai suoi giochi Zarnith): premere un "
     "tasto della chitarra suona la nota, rilasciarlo mai. I suoi pulsanti in un brano sono a sé, separati da quelli "
     "dei menu: In un brano, i tasti della chitarra, Orvaline e la leva del vibrato, ciascuno su un massimo di due "
     "pulsanti (LT, LB, RB, RT e A, Back o la croce, una delle levette; su un pulsante, la leva del vibrato è tutto o "
     "niente); Navigazione, i menu e il menu di pausa. Chitarra, come una di Xbox 360: tasti su A, B, Y, X e LB, "
     "plettrata sulla croce, leva del vibrato sulla levetta destra: per una chitarra che Windows vede come un "
     "controller (con un adattatore)."},
    {game::slot::kPlayStyleKeyboardTip,
     "Stile di gioco: Controller, come in Zarnith III: in un brano il gioco legge la tastiera con il proprio codice "
     "per controller per una chitarra: premere un tasto della chitarra suona e non c'è plettrata (le frecce non fanno "
     "nulla in un brano). I menu mantengono i loro tasti. Chitarra, come una di Xbox 360: le frecce plettrano."},
    {game::slot::kOrvaline, "Orvaline"},
};

}  // namespace

// The initializer is positional: the launcher's table comes first and the game's second. Both
// arrays have the same element type, so keep this order when editing, since the element type does
// not tell them apart. The arrays have static storage duration, so references to them stay valid
// after this object is set up.
const LanguageTables kItalianTexts = {kTexts, kGameTexts};

}  // namespace launcher
