// The Spanish texts. Non-breaking spaces keep numbers with their units.
#include "launcher/texts/text_tables.h"

namespace launcher {
namespace {

// Each row pairs a text:: id with its Spanish text. Texts with %s or %d are formats: keep the
// number, kind and order of their placeholders, and write a literal percent sign in them as %%, as
// kGamePercent does. Long texts are adjacent literals joined without a separator, so each piece
// carries its own space. kWeekDays needs its seven comma-separated names, Monday first. Reasons
// such as kNoChecksum start in lower case to read on after a colon. The upscaling percentages are
// rounded: 635 of 1080 lines is 58.8 %, given as 59 %.
constexpr Text kTexts[] = {
    // Tabs, category names, header, footer and the Play page
    {text::kTabPlay, "Jugar"},
    {text::kTabAchievements, "Logros"},
    {text::kTabControls, "Controles"},
    {text::kTabSettings, "Ajustes"},
    {text::kCategoryDisplay, "Pantalla"},
    {text::kCategoryGraphics, "Gráficos"},
    {text::kCategoryGame, "Juego"},
    {text::kCategoryUpdates, "Actualizaciones"},
    {text::kDonate, "Donar"},
    {text::kVersionOf, "Versión %s"},
    {text::kLauncherVersionOf, "Launcher %s"},
    {text::kHintSelect, "Seleccionar"},
    {text::kHintBack, "Atrás"},
    {text::kHintPlay, "Jugar"},
    {text::kSettingsNote, "Los cambios se guardan automáticamente y se aplican al empezar a jugar."},
    {text::kResetToDefaults, "Restablecer ajustes"},
    {text::kAboutRecompilation, "Recompilación nativa para PC del juego de Xbox 360"},
    {text::kQuit, "Salir"},
    {text::kPlayButton, "JUGAR"},
    {text::kPlayAchievementsHeading, "LOGROS"},
    {text::kSeeAchievements, "Ver logros"},
    {text::kPlayToSeeAchievements, "Juega una vez para ver tus logros aquí."},
    {text::kNever, "nunca"},

    // Settings: Display
    {text::kMonitor, "Monitor"},
    {text::kMonitorHelp, "La pantalla en la que se abre el juego."},
    {text::kDisplayMode, "Modo de pantalla"},
    {text::kDisplayModeHelp, "Pantalla completa, sin bordes o en una ventana."},
    {text::kFullscreen, "Pantalla completa"},
    {text::kBorderless, "Sin bordes"},
    {text::kWindow, "Ventana"},
    {text::kResolution, "Resolución"},
    {text::kResolutionOfMonitor, "La pantalla completa usa la del monitor."},
    {text::kResolutionOfWindow, "El tamaño de la ventana del juego."},
    {text::kImageFormat, "Formato de imagen"},
    {text::kImageFormatHelp,
     "La relación de aspecto de la imagen. La de tu pantalla la llena por completo; con VeltRenderer puedes elegir "
     "otra, con bandas donde no coincide (21:9 en una pantalla 16:9: bandas arriba y abajo)."},
    {text::kScreenIsWideAlready, "Tu pantalla ya es 16:9."},
    {text::kXenosShowsWide, "Xenos siempre muestra 16:9 con bandas."},
    {text::kFormatFillsScreen, "Llena la pantalla."},
    {text::kFormatBarsAtSides, "Bandas a los lados."},
    {text::kFormatBarsAboveBelow, "Bandas arriba y abajo."},
    {text::kYourScreen, "Tu pantalla"},
    {text::kInternalResolution, "Resolución interna"},
    {text::kInternalResolutionHelp, "La resolución a la que se renderiza el juego."},
    {text::kResolutionTimesWhole, "%d × %d por un número entero."},
    {text::kAutomatic, "Automática"},
    {text::kOriginalResolution, "(original)"},

    // Settings: Graphics
    {text::kGraphicsApi, "API gráfica"},
    {text::kRecommendedBadge, "Recomendado"},
    {text::kVeltRendererHelp,
     "Renderiza el juego de forma nativa con Vulkan, a la resolución interna que elijas y con su propio antialiasing."},
    {text::kVulkanNotFound, "Necesita Vulkan, que no se ha encontrado en este PC."},
    {text::kXenosHelp, "Emula la GPU de Xbox 360. Elígelo si algo se ve mal con VeltRenderer."},
    {text::kFrameRate, "Tasa de fotogramas"},
    {text::kFrameRateHelp, "Límite de fotogramas por segundo."},
    {text::kAntialiasing, "Antialiasing"},
    {text::kAntialiasingHelpUpscaled,
     "Suaviza los bordes de la imagen 3D. Con FSR 3.1 o DLSS (Reescalado), lo hacen ellos."},
    {text::kAntialiasingOfConsole, "El antialiasing propio de la consola."},
    {text::kAntialiasingNone, "Ninguno"},
    {text::kExperimentalBadge, "experimental"},
    {text::kAnisotropicFiltering, "Filtrado anisotrópico"},
    {text::kAnisotropicFilteringHelp, "Nitidez de las texturas vistas en ángulo."},
    {text::kOff, "Desactivado"},
    {text::kOn, "Activado"},
    {text::kShadowQuality, "Calidad de las sombras"},
    {text::kShadowQualityHelp, "Resolución de las sombras."},
    {text::kOnlyWithVeltRenderer, "Solo con VeltRenderer."},
    {text::kShadowsHigh, "Alta (2×)"},
    {text::kShadowsUltra, "Ultra (4×)"},
    {text::kGraphicsApiHelp, "Con Xenos, Vulkan se ha probado menos que DirectX 12."},
    {text::kVSync, "V-Sync"},
    {text::kVSyncDescription, "Sin cortes en la imagen."},
    {text::kVSyncHelp,
     "Activado (recomendado, también con G-Sync o FreeSync): la imagen nunca se corta y el juego va al ritmo de tu "
     "pantalla, con cada fotograma mostrado una sola vez y sin el retraso que suele añadir V-Sync. Desactivado: cada "
     "fotograma aparece en cuanto está listo; sin G-Sync ni FreeSync la imagen puede cortarse, y con ellos el "
     "movimiento es menos uniforme."},
    {text::kLowLatencyAudio, "Audio de baja latencia"},
    {text::kLowLatencyAudioDescription, "Modo exclusivo: el sonido llega antes."},
    {text::kLowLatencyAudioHelp,
     "Activado: el juego toma tu dispositivo de audio en modo exclusivo (WASAPI), sin pasar por el mezclador de "
     "Windows, y el sonido llega antes. Otros programas (música, Discord) no pueden sonar en ese dispositivo mientras "
     "el juego está abierto; si está ocupado o lo rechaza, se usa la salida habitual. Vuelve a calibrar el audio "
     "después de cambiarlo."},
    {text::kAntialiasingHelp, "Suaviza los bordes de la imagen 3D."},
    {text::kLauncherLanguage, "Idioma del launcher"},
    {text::kLauncherLanguageDescription, "El idioma de los textos de este launcher."},
    {text::kLauncherLanguageHelp, "El idioma de los textos de este launcher. «Automático» sigue el idioma de Windows."},
    {text::kAutomaticIs, "Automático (%s)"},
    {text::kDebugKeys, "Teclas de depuración"},
    {text::kDebugKeysDescription, "F3, F4 y º abren las ventanas de desarrollo."},
    {text::kDebugKeysHelp,
     "Activado: en el juego, F3 muestra la información de depuración (tiempos por fotograma), F4 la ventana de ajustes "
     "y º la consola, para hacer pruebas e informar de problemas. Desactivado: esas teclas no hacen nada en el juego y "
     "puedes jugar con ellas. En ambos casos, una tecla que asignes a un control (Controles > Teclado) solo acciona "
     "ese control. F7 siempre muestra los logros, salvo que esté asignada."},
    {text::kDebugKeysClash, "Estas accionan un control y no abren nada: %s"},
    {text::kUpscaling, "Reescalado"},
    {text::kUpscalingDescription,
     "Renderiza el juego más pequeño y luego lo amplía: para tarjetas gráficas modestas y 4K."},
    {text::kUpscalingHelpNativeOnly,
     "Desactivado: la imagen a la resolución interna que elijas. AMD FSR 1 y NVIDIA Image Scaling la renderizan más "
     "pequeña (cuánto, lo dice la Calidad) y amplían la imagen terminada a la pantalla, manteniendo nítidos los bordes "
     "y el texto; ambos funcionan con cualquier tarjeta gráfica. AMD FSR 3.1 y NVIDIA DLSS, en los juegos que los "
     "ofrecen, reconstruyen la escena 3D a partir de varios fotogramas y también suavizan sus bordes; en «Nativo» solo "
     "suavizan los bordes, a la resolución de la pantalla. DLSS necesita una tarjeta NVIDIA RTX."},
    {text::kUpscalingHelp,
     "Desactivado: la imagen a la resolución interna que elijas. AMD FSR 1 y NVIDIA Image Scaling renderizan el juego "
     "más pequeño (cuánto, lo dice la Calidad, también por debajo de sus 720 líneas; solo la escena 3D o toda la "
     "imagen, si el juego deja elegir) y lo amplían a la resolución de la pantalla, manteniendo nítidos los bordes; "
     "ambos funcionan con cualquier tarjeta gráfica. AMD FSR 3.1 y NVIDIA DLSS reconstruyen la escena 3D a partir de "
     "varios fotogramas y también suavizan sus bordes; en «Nativo» solo suavizan los bordes, a la resolución de la "
     "pantalla. DLSS necesita una tarjeta NVIDIA RTX."},
    {text::kUpscalingOff, "Desactivado"},
    {text::kUpscalingOffChoice, "La imagen a la resolución interna"},
    {text::kFsr1Choice, "Amplía la imagen; cualquier GPU"},
    {text::kNisChoice, "De NVIDIA; cualquier GPU"},
    {text::kFsr3Choice, "Varios fotogramas; cualquier GPU"},
    {text::kDlssChoice, "Con IA; solo NVIDIA RTX"},
    {text::kUpscalingQuality, "Calidad"},
    {text::kUpscalingQualityHelpLimited,
     "Cuánto más pequeña se renderiza la imagen antes de ampliarla: Ultracalidad 77 % de las líneas de la pantalla, "
     "Calidad 67 %, Equilibrado 59 %, Rendimiento 50 %, Ultrarrendimiento 33 %. FSR 1 y NIS renderizan al menos las "
     "720 líneas propias del juego, así que una pantalla más pequeña ofrece menos niveles. Con FSR 3.1 y DLSS, "
     "«Nativo» mantiene la resolución de la pantalla y solo suaviza los bordes (DLAA); sus demás niveles son "
     "experimentales."},
    {text::kUpscalingQualityHelp,
     "Cuánto más pequeño se renderiza el juego antes de ampliarlo: Ultracalidad 77 % de las líneas de la pantalla, "
     "Calidad 67 %, Equilibrado 59 %, Rendimiento 50 %, Ultrarrendimiento 33 % (en una pantalla 1080p: 831, 720, 635, "
     "540 y 360 líneas). Con FSR 3.1 y DLSS, «Nativo» mantiene la resolución de la pantalla y solo suaviza los bordes "
     "(DLAA); sus demás niveles son experimentales."},
    {text::kUpscaleNative, "Nativo"},
    {text::kUpscaleUltraQuality, "Ultracalidad"},
    {text::kUpscaleQuality, "Calidad"},
    {text::kUpscaleBalanced, "Equilibrado"},
    {text::kUpscalePerformance, "Rendimiento"},
    {text::kUpscaleUltraPerformance, "Ultrarrendimiento"},
    {text::kUpscaleDrawnAt, "Renderizado a %s"},
    {text::kUpscaleSmoothsOnly, "Solo suaviza los bordes"},
    {text::kResolutionSetByQuality, "La fija la calidad del reescalado."},
    {text::kSceneOnlyNote, "Solo la escena 3D"},
    {text::kSceneOnlyNoteHelp,
     "Solo la escena 3D se renderiza a este tamaño. El reescalado la lleva a la resolución de la pantalla, a la que "
     "también se renderizan el HUD y los efectos del juego."},
    {text::kLowerResolutionFor, "Menor resolución para"},
    {text::kLowerResolutionForDescription,
     "Lo que se renderiza más pequeño con menos resolución interna o con FSR 1 / NIS."},
    {text::kLowerResolutionForHelp,
     "Cuando la resolución interna o la calidad de FSR 1 y NIS renderiza menos líneas que las de la pantalla. Solo la "
     "escena 3D: el mundo y los personajes se renderizan más pequeños y se amplían, mientras que el HUD, los menús y "
     "los efectos del juego siguen nítidos a la resolución de la pantalla. Toda la imagen: todo se renderiza más "
     "pequeño, también el HUD y el texto; queda más borroso, pero es lo más ligero para la tarjeta gráfica, ya que los "
     "efectos del juego y su HUD cuestan tanto como su escena 3D."},
    {text::kSceneOnly, "Solo la escena 3D"},
    {text::kSceneOnlyChoice, "El HUD y los menús siguen nítidos"},
    {text::kWholeImage, "Toda la imagen"},
    {text::kWholeImageChoice, "Lo más ligero; HUD y texto más borrosos"},
    {text::kAntialiasingByUpscaler, "Lo hace el reescalado"},
    {text::kSharpness, "Nitidez"},
    {text::kSharpnessDescription, "Da nitidez a la imagen final, HUD incluido."},
    {text::kSharpnessHelp,
     "«Media» es lo que recomiendan AMD y NVIDIA; FSR 1 y NIS empiezan con ella. Con FSR 1 y NIS, es su propio realce "
     "de nitidez; en los demás casos, AMD CAS. También funciona sin reescalado."},
    {text::kSharpnessOff, "Desactivada"},
    {text::kLevelLow, "Baja"},
    {text::kLevelMedium, "Media"},
    {text::kLevelHigh, "Alta"},
    {text::kFrameGeneration, "Generación de fotogramas"},
    {text::kFrameGenerationDescription, "Un fotograma creado por AMD FSR 3.1 entre cada dos del juego."},
    {text::kFrameGenerationHelpHalved,
     "Activado: el juego va a la mitad de la tasa de fotogramas elegida en Pantalla y AMD FSR 3.1 crea un fotograma "
     "entre cada dos de los suyos, así que la pantalla muestra la tasa completa con menos trabajo para la tarjeta "
     "gráfica. Añade un poco de retraso (unos 6 ms con el juego a 80 FPS; vuelve a calibrar el vídeo) y mantiene "
     "V-Sync activado. Necesita AMD FSR 3.1 o NVIDIA DLSS en Reescalado y 120 FPS o más."},
    {text::kFrameGenerationHelpDoubled,
     "Activado: AMD FSR 3.1 crea un fotograma entre cada dos del juego, así que la pantalla muestra el doble. Añade un "
     "poco de retraso (más o menos medio fotograma del juego) y mantiene V-Sync activado. Necesita AMD FSR 3.1 o "
     "NVIDIA DLSS en Reescalado y un monitor de 120 Hz o más."},
    {text::kFrameGenerationRates, "El juego a %d FPS, %d en pantalla"},
    {text::kFrameGenerationTwice, "El doble de fotogramas en pantalla"},
    {text::kFrameGenerationNeedsUpscaling, "Necesita AMD FSR 3.1 o NVIDIA DLSS en Reescalado"},
    {text::kFrameGenerationNeedsRate, "Necesita 120 FPS o más (Pantalla > Tasa de fotogramas)"},
    {text::kFrameGenerationNeedsMonitor, "Necesita un monitor de 120 Hz o más"},
    {text::kFrameRateWithFrameGeneration, "La de la pantalla; con generación de fotogramas, el juego va a la mitad."},
    {text::kVSyncKeptOn, "La generación de fotogramas lo mantiene activado."},

    // Controls: keyboard and mouse, names of keys and buttons
    {text::kKeyboardPlay, "Jugar con teclado y ratón"},
    {text::kKeyboardPlayDescription, "Funcionan como el mando del jugador 1, además de uno conectado."},
    {text::kKeysMovement, "Movimiento · Stick izquierdo"},
    {text::kKeysCamera, "Cámara · Stick derecho"},
    {text::kKeysButtons, "Botones"},
    {text::kKeysDpadAndMenus, "Cruceta y menús"},
    {text::kKeysMouse, "Ratón"},
    {text::kKeyMoveForward, "Avanzar"},
    {text::kKeyMoveBack, "Retroceder"},
    {text::kKeyMoveLeft, "Izquierda"},
    {text::kKeyMoveRight, "Derecha"},
    {text::kKeyLeftStickClick, "Clic del stick izquierdo"},
    {text::kKeyCameraUp, "Cámara arriba"},
    {text::kKeyCameraDown, "Cámara abajo"},
    {text::kKeyCameraLeft, "Cámara a la izquierda"},
    {text::kKeyCameraRight, "Cámara a la derecha"},
    {text::kKeyRightStickClick, "Clic del stick derecho"},
    {text::kKeyA, "Botón A"},
    {text::kKeyB, "Botón B"},
    {text::kKeyX, "Botón X"},
    {text::kKeyY, "Botón Y"},
    {text::kKeyLeftBumper, "Botón superior izquierdo"},
    {text::kKeyRightBumper, "Botón superior derecho"},
    {text::kKeyLeftTrigger, "Gatillo izquierdo"},
    {text::kKeyRightTrigger, "Gatillo derecho"},
    {text::kKeyDpadUp, "Cruceta arriba"},
    {text::kKeyDpadDown, "Cruceta abajo"},
    {text::kKeyDpadLeft, "Cruceta izquierda"},
    {text::kKeyDpadRight, "Cruceta derecha"},
    {text::kKeyStart, "Start"},
    {text::kKeyBack, "Back"},
    {text::kUnassigned, "Sin asignar"},
    {text::kPressKey, "Pulsa tecla…"},
    {text::kModifierIsButtonNow,
     "%s ahora es una tecla de juego. Las combinaciones con %s funcionan con la tecla del otro lado."},
    {text::kIsDebugKey, "%s es una tecla de depuración: aquí solo acciona este control."},
    {text::kIsAchievementsKey, "%s muestra los logros: aquí solo acciona este control."},
    {text::kMouseCamera, "Cámara con el ratón"},
    {text::kMouseSensitivity, "Sensibilidad del ratón"},
    {text::kKeyNameSpace, "Espacio"},
    {text::kKeyNameEnter, "Intro"},
    {text::kKeyNameBackspace, "Retroceso"},
    {text::kKeyNameDelete, "Supr"},
    {text::kKeyNameInsert, "Insert"},
    {text::kKeyNameHome, "Inicio"},
    {text::kKeyNameEnd, "Fin"},
    {text::kKeyNamePageUp, "Re Pág"},
    {text::kKeyNamePageDown, "Av Pág"},
    {text::kKeyNameCapsLock, "Bloq Mayús"},
    {text::kKeyNameNumLock, "Bloq Num"},
    {text::kKeyNameScrollLock, "Bloq Despl"},
    {text::kKeyNamePrintScreen, "Impr Pant"},
    {text::kKeyNamePause, "Pausa"},
    {text::kKeyNameNumpad, "Num"},
    {text::kKeyNameShift, "Mayús"},
    {text::kKeyNameCtrl, "Ctrl"},
    {text::kKeyNameAlt, "Alt"},
    {text::kKeyNameLeftOf, "%s izq."},
    {text::kKeyNameRightOf, "%s der."},
    {text::kMouseLeftClick, "Clic izquierdo"},
    {text::kMouseRightClick, "Clic derecho"},
    {text::kMouseMiddleClick, "Clic central"},
    {text::kButtonA, "Botón A"},
    {text::kButtonB, "Botón B"},
    {text::kButtonX, "Botón X"},
    {text::kButtonY, "Botón Y"},
    {text::kButtonLeftBumper, "Botón superior izquierdo"},
    {text::kButtonRightBumper, "Botón superior derecho"},
    {text::kButtonLeftTrigger, "Gatillo izquierdo"},
    {text::kButtonRightTrigger, "Gatillo derecho"},
    {text::kButtonLeftStickClick, "Clic del stick izquierdo"},
    {text::kButtonRightStickClick, "Clic del stick derecho"},
    {text::kButtonStart, "Start"},
    {text::kButtonBack, "Back"},
    {text::kButtonDpad, "Cruceta"},
    {text::kButtonGuide, "Botón Guía"},
    {text::kPressButton, "Pulsa un botón…"},
    {text::kController, "Mando"},

    // Achievements
    {text::kAchievements, "Logros"},
    {text::kAchievementsUnlockedCount, "Desbloqueados (%d)"},
    {text::kAchievementsLockedCount, "Bloqueados (%d)"},
    {text::kGamerscoreHeading, "GAMERSCORE"},
    {text::kAchievementUnlocked, "Desbloqueado"},
    {text::kAchievementLocked, "Bloqueado"},
    {text::kNoAchievementsYet, "Aún no hay logros que mostrar"},
    {text::kNoAchievementsYetHelp, "Juega una vez: aquí aparecerán los logros del juego y los que hayas desbloqueado."},
    {text::kSecretAchievement, "Logro secreto"},
    {text::kSecretAchievementHelp, "Sigue jugando para descubrirlo."},
    {text::kNoAchievementsInList, "No hay logros en esta lista."},

    // Updates and release notes
    {text::kUpdates, "Actualizaciones"},
    {text::kCheckForUpdates, "Buscar actualizaciones"},
    {text::kLatestVersion, "Tienes la última versión."},
    {text::kGameLanguage, "Idioma del juego"},
    {text::kGameLanguageDescription, "Los textos y las voces del juego."},
    {text::kNoUpdateChecks, "Esta versión no busca actualizaciones."},
    {text::kCheckAtStart, "Buscar al abrir el launcher"},
    {text::kCheckAtStartDescription, "Busca una versión nueva cada vez que lo abres."},
    {text::kBetaVersions, "Recibir versiones beta"},
    {text::kBetaVersionsDescription, "Versiones de prueba antes de la definitiva. Pueden tener errores."},
    {text::kAskBrowser, "¿Abrir el navegador?"},
    {text::kAskBrowserText, "Esta página se abrirá en tu navegador web:\n%s"},
    {text::kAskBrowserOpen, "Abrir"},
    {text::kAskQuit, "¿Salir del launcher?"},
    {text::kAskQuitText, "Puedes volver a abrirlo cuando quieras."},
    {text::kReleaseNotesOf, "NOTAS DE LA VERSIÓN %s"},
    {text::kCheckToSeeNotes, "Busca actualizaciones para ver las notas de la versión."},
    {text::kWhatsNewIn, "NOVEDADES DE LA %s"},
    {text::kCheckingNotes, "Buscando…"},
    {text::kUpdateCheckFailed, "No se han podido buscar actualizaciones: %s"},
    {text::kUpdateCheckLimit,
     "Se ha alcanzado por ahora el límite de consultas de GitHub: inténtalo de nuevo dentro de una hora."},
    {text::kReleasePublished, "Publicada el %s · %s MB"},
    {text::kUpdateNow, "Actualizar ahora"},
    {text::kDownloading, "Descargando… %s de %s MB"},
    {text::kVerifyingDownload, "Comprobando la descarga…"},
    {text::kInstallingUpdate, "Instalando…"},
    {text::kUpdateFailed, "La actualización ha fallado: %s"},
    {text::kUpdatedTo, "Actualizado a la versión %s."},
    {text::kVersionAvailable, "Versión %s disponible"},
    {text::kSeeWhatsNew, "Ver las novedades"},
    {text::kCancel, "Cancelar"},
    {text::kNoChecksum, "la versión no tiene suma de comprobación para su archivo"},
    {text::kChecksumMismatch, "la descarga no coincide con su suma de comprobación"},
    {text::kFileInUse, "%s está en uso: cierra el juego e inténtalo de nuevo"},
    {text::kSeeFullHistory, "Ver todo el historial"},

    // Game files: first run, disc image, extraction
    {text::kSetupStepWelcome, "Bienvenida"},
    {text::kSetupStepIso, "Archivo ISO"},
    {text::kSetupStepInstallation, "Instalación"},
    {text::kSetupStepReady, "Listo"},
    {text::kSetupWelcome, "Te damos la bienvenida"},
    {text::kSetupWelcomeText,
     "Antes de jugar hay que instalar el juego. El launcher extrae sus archivos de tu ISO de Xbox 360; solo tendrás "
     "que hacerlo una vez."},
    {text::kSetupYourIso, "Tu ISO de Xbox 360"},
    {text::kSetupYourIsoText, "Una copia de %s como archivo .iso."},
    {text::kSetupPlace, "Instalado junto al launcher"},
    {text::kSetupPlaceText, "Los archivos se extraen en la carpeta de %s."},
    {text::kSetupSpace, "Espacio libre necesario"},
    {text::kSetupSpaceText, "%s GB en la unidad del launcher (%s GB libres)."},
    {text::kSetupOwnCopy, "El launcher no incluye archivos del juego. Usa una copia que te pertenezca."},
    {text::kSetupStart, "Empezar"},
    {text::kChooseIso, "Elige tu ISO"},
    {text::kChooseIsoText,
     "Selecciona el archivo .iso de %s para Xbox 360. Comprobaremos que es el juego correcto antes de extraerlo."},
    {text::kDragIso, "Arrastra aquí el archivo .iso"},
    {text::kCheckingIso, "Comprobando…"},
    {text::kIsoValid, "ISO válida"},
    {text::kIsoSummary, "%s · Xbox 360 · %s"},
    {text::kSetupBack, "Atrás"},
    {text::kExtractAndInstall, "Extraer e instalar"},
    {text::kIsoWrongGame, "Esta ISO no es la del juego correcto"},
    {text::kIsoWrongGameText, "El archivo no es %s para Xbox 360."},
    {text::kIsoWrongVersion, "Esta versión del juego no es compatible"},
    {text::kIsoWrongVersionText, "Es %s, pero de otra versión o región: esta recompilación necesita la versión «%s»."},
    {text::kIsoUnreadable, "No se puede leer el archivo"},
    {text::kIsoUnreadableText, "No es una imagen de disco de Xbox 360, o está dañada."},
    {text::kIsoFile, "Archivo"},
    {text::kIsoGameDetected, "Juego detectado"},
    {text::kIsoNoXboxDisc, "Ninguno (no es un disco de Xbox 360)"},
    {text::kIsoNoProgram, "Falta default.xex"},
    {text::kChooseAnotherFile, "Elegir otro archivo"},
    {text::kOrDragOntoWindow, "o arrástralo a esta ventana"},
    {text::kNotEnoughSpace, "Falta espacio libre: se necesitan %s GB, hay %s GB libres."},
    {text::kExtracting, "Extrayendo el juego"},
    {text::kExtractingText, "Puede tardar unos minutos. No cierres el launcher."},
    {text::kExtracted, "Extracción completada"},
    {text::kExtractedText, "Los archivos del juego ya están junto al launcher."},
    {text::kTimeLeft, "Tiempo restante: %s"},
    {text::kCurrentFile, "ARCHIVO ACTUAL"},
    {text::kIsoVerified, "ISO comprobada: %s · Xbox 360"},
    {text::kCancelInstallation, "Cancelar la instalación"},
    {text::kContinue, "Continuar"},
    {text::kExtractionFailed, "No se ha podido extraer el juego"},
    {text::kExtractionError, "%s: %s"},
    {text::kSetupDone, "¡Todo listo!"},
    {text::kSetupDoneText,
     "El juego se ha instalado. Juega ya o revisa antes los ajustes de pantalla, gráficos y controles; siempre podrás "
     "cambiarlos en el launcher."},
    {text::kSetupDeleteIso, "Puedes borrar el archivo ISO si quieres: el launcher ya no lo necesita."},
    {text::kReviewSettings, "Revisar los ajustes"},
    {text::kIsoFileType, "Imagen de disco de Xbox 360"},
    {text::kDecimalSeparator, ","},

    // Start-up errors, starting the game, its exit
    {text::kProgramNotFound, "No se ha encontrado %s junto a %s."},
    {text::kStartingGame, "Iniciando el juego…"},
    {text::kCompilingShaders, "Compilando shaders"},
    {text::kCompilingShadersText,
     "Se están preparando los gráficos para tu tarjeta gráfica, para que el juego no dé tirones la primera vez que "
     "muestra algo. Ocurre la primera vez que juegas y después de actualizar el juego o el controlador gráfico."},
    {text::kProgressOf, "%d de %d"},
    {text::kSkip, "Omitir"},
    {text::kCompilingSkipped, "El juego se inicia ahora y los compila mientras juegas."},
    {text::kGameClosedWithError, "El juego se ha cerrado con un error (código %s)."},
    {text::kOpenLogs, "Abrir la carpeta de registros"},
    {text::kOptionsNotSaved, "No se han podido guardar las opciones en %s."},
    {text::kNeedsDirect3D, "%s necesita Direct3D 11, que no se ha podido iniciar."},

    // DLC page
    {text::kTabDlc, "DLC"},
    {text::kDlcTitle, "Contenido descargable"},
    {text::kDlcSubtitle, "Paquetes de contenido de Xbox 360 para el juego: más canciones y otros extras."},
    {text::kDlcFolder, "Tu carpeta de DLC"},
    {text::kDlcFolderHelp,
     "Elige la carpeta donde guardas tus paquetes de Xbox 360 (archivos LIVE, PIRS o CON), de tantos juegos como "
     "quieras: el launcher busca en ella y en sus subcarpetas. El juego los lee desde ahí, así que no se copia nada, y "
     "los launchers de los demás juegos pueden usar la misma carpeta. Los paquetes hechos para otro juego vienen "
     "desactivados. También puedes soltar la carpeta en esta ventana."},
    {text::kChooseFolder, "Elegir carpeta…"},
    {text::kOpenDlcFolder, "Abrir la carpeta de DLC"},
    {text::kYourDlc, "Tus DLC"},
    {text::kRemove, "Quitar"},
    {text::kOtherControls, "Otros controles"},

    // Profiles
    {text::kCreateYourProfile, "Crea tu perfil"},
    {text::kNewProfile, "Perfil nuevo"},
    {text::kProfileIntro,
     "Tus partidas guardadas, logros y horas se guardan en tu perfil, y todos los launchers de estas recompilaciones "
     "lo usan."},
    {text::kProfileName, "Nombre del perfil"},
    {text::kProfileNameHint, "¿Cómo te llamamos?"},
    {text::kChooseAvatar, "Elige un avatar"},
    {text::kUploadPhoto, "Subir foto"},
    {text::kPhotoUnreadable, "No se ha podido leer esa imagen."},
    {text::kProfileColor, "Color del perfil"},
    {text::kCreateProfile, "Crear perfil"},
    {text::kProfileNotSaved, "No se ha podido guardar el perfil: %s"},
    {text::kSavesConflict, "Este perfil ya tiene partidas guardadas de %s"},
    {text::kSavesConflictText,
     "Vienen de otra instalación del juego. ¿Cuáles quieres conservar? Las demás se quedan en una copia de seguridad."},
    {text::kKeepInstallationSaves, "Las de esta instalación"},
    {text::kKeepProfileSaves, "Las del perfil"},
    {text::kSavesInProfile, "Tus partidas guardadas de %s ya están en tu perfil."},
    {text::kSavesNotCopied,
     "No se han podido copiar tus partidas guardadas a tu perfil (%s): el juego las sigue usando donde estaban."},
    {text::kProfilesNewer, "Un launcher más reciente guardó tus perfiles: actualiza este para modificarlos."},
    {text::kSavesMovedNote,
     "Tus partidas guardadas, ajustes y logros de este juego se han copiado a tu perfil, en:\r\n%s\r\n\r\nEl juego los "
     "usa ahora desde ahí. Los archivos de esta carpeta se quedan como estaban, como copia.\r\n"},
    {text::kLevelNumber, "Nivel %d"},
    {text::kSeeMyProfile, "Ver mi perfil"},
    {text::kEdit, "Editar"},
    {text::kProfilesShared, "Todos tus launchers comparten los perfiles."},
    {text::kUsedToday, "Usado hoy"},
    {text::kUsedYesterday, "Usado ayer"},
    {text::kUsedDaysAgo, "Usado hace %d días"},
    {text::kUsedOn, "Usado el %s"},
    {text::kProfileSummary, "Resumen"},
    {text::kProfileGames, "Mis juegos"},
    {text::kEditProfile, "Editar perfil"},
    {text::kAchievementsHeading, "LOGROS"},
    {text::kProfileGamerscoreHeading, "GAMERSCORE"},
    {text::kBackToGames, "Mis juegos"},
    {text::kLastPlayed, "Última partida: %s"},
    {text::kToday, "hoy"},
    {text::kYesterday, "ayer"},
    {text::kShowcase, "Vitrina"},
    {text::kShowcaseHelp, "Fija hasta 3 logros desde los logros de un juego."},
    {text::kRecentAchievements, "Logros recientes"},
    {text::kNoneUnlockedYet, "Aún no has desbloqueado ningún logro."},
    {text::kNoGamesYet, "Un juego aparece aquí la primera vez que abres su launcher."},
    {text::kUnlockedOn, "Desbloqueado el %s"},
    {text::kProfileEditorText, "Así se te ve en todos tus launchers."},
    {text::kDeleteProfile, "Eliminar perfil"},
    {text::kDeleteProfileConfirm, "Pulsa otra vez: irá a la Papelera con sus partidas guardadas"},
    {text::kDeleteProfileOnly, "Es tu único perfil: no se puede eliminar."},
    {text::kDeleteProfileFailed, "No se ha podido eliminar el perfil."},
    {text::kHoursPlayedHeading, "HORAS JUGADAS"},
    {text::kInOneGame, "en 1 juego"},
    {text::kInGames, "en %d juegos"},
    {text::kOneDay, "1 día"},
    {text::kDays, "%d días"},
    {text::kWeeklyActivity, "Actividad semanal"},
    {text::kThisWeek, "%s esta semana"},
    {text::kWeekDays, "Lun,Mar,Mié,Jue,Vie,Sáb,Dom"},
    {text::kPlayGame, "Jugar"},
    {text::kPlayed, "%s de juego"},
    {text::kLauncherNotOpened, "No se ha podido abrir el launcher de %s."},

    // Footer hints, connected devices, the Play page
    {text::kHintTabs, "Pestañas"},
    {text::kHintChangeValue, "Cambiar valor"},
    {text::kHintReset, "Restablecer"},
    {text::kKeyboardAndMouse, "Teclado y ratón"},
    {text::kGuitarConnected, "Guitarra de Xbox 360 conectada"},
    {text::kDrumKitConnected, "Batería de Xbox 360 conectada"},
    {text::kControllerConnected, "Mando conectado"},
    {text::kPlaySettingsHeading, "AJUSTES"},
    {text::kUpToDate, "Todo al día"},
    {text::kVersionChecked, "Versión %s · última búsqueda: %s"},
    {text::kLastSession, "Última sesión: %s · %s de juego"},
    {text::kNotPlayedYet, "Aún no has jugado con este perfil"},

    // Setting rows
    {text::kGameCategoryText, "Los idiomas y cómo se inicia el juego."},
    {text::kDisplayCategoryText, "Dónde se abre el juego y cómo llena tu pantalla."},
    {text::kGraphicsCategoryText, "Con qué se renderiza el juego, a qué tamaño y cómo se amplía a tu pantalla."},
    {text::kControlsElsewhere, "Tus instrumentos y el mando se configuran en la pestaña Controles."},
    {text::kCurrentValue, "Valor actual"},
    {text::kResetCategory, "Restablecer %s"},
    {text::kSwitchOn, "Activado"},
    {text::kValueOfMonitor, "La del monitor (%s)"},
    {text::kMonitorsInFullscreen, "En pantalla completa se usa la del monitor"},
    {text::kNeeds, "Necesita «%s»"},
    {text::kOnlyWhenNot, "Solo si «%s» no es %s"},
    {text::kRenderer, "Renderizador"},
    {text::kVeltRendererChoice, "Renderiza el juego de forma nativa con Vulkan."},
    {text::kXenosChoice, "Emula la GPU de Xbox 360. Pruébalo si el juego se ve mal."},

    // Secret achievements, filters
    {text::kSecret, "Secreto"},
    {text::kSecretRevealed, "Secreto · revelado"},
    {text::kRevealAchievement, "Revelar logro"},
    {text::kHideAgain, "Volver a ocultar"},
    {text::kRevealAchievementText, "Muestra su nombre y cómo conseguirlo. Puede contener spoilers."},
    {text::kHideAgainText, "Volverá a mostrarse como secreto."},
    {text::kSecretHidden,
     "Los detalles de este logro están ocultos para no estropear la sorpresa. Sigue jugando para encontrarlo o "
     "revélalo ahora."},
    {text::kStillLocked, "Aún bloqueado"},
    {text::kViewDetail, "Ver detalle"},
    {text::kRevealSecret, "Revelar secreto"},
    {text::kFilter, "Filtrar"},
    {text::kFilterAll, "Todos"},

    // DLC page: packages and copies
    {text::kDropFolder, "Suelta aquí la carpeta"},
    {text::kSearchingPackages, "Buscando paquetes…"},
    {text::kNoPackages, "No se han encontrado paquetes"},
    {text::kOnePackage, "1 paquete"},
    {text::kPackages, "%d paquetes"},
    {text::kNoDlc, "Aún no hay DLC instalados"},
    {text::kNoDlcText, "Elige una carpeta con tus paquetes para empezar."},
    {text::kPackageUseless, "No es para este juego: aquí no añade nada."},
    {text::kPackageDamaged, "No es para este juego: mientras está activado, el juego lo da por dañado al iniciarse."},
    {text::kPackageBreaksAll,
     "No es para este juego: mientras está activado, el juego avisa de un paquete dañado y desactiva todos tus DLC."},
    {text::kPackageBreaksSongs,
     "No es para este juego: mientras está activado, sus canciones salen en la lista pero no suenan, y algunas cierran "
     "el juego."},
    {text::kPackagesForGame, "%d paquetes, %d para este juego"},
    {text::kFolderUnavailable, "La carpeta no está disponible: ¿está conectada su unidad?"},
    {text::kChangeFolder, "Cambiar carpeta…"},
    {text::kInYourFolder, "en tu carpeta"},
    {text::kCopyAlsoInFolder, "También en tu carpeta de DLC: sin esta copia instalada, el juego lo lee desde ahí."},
    {text::kOneCopyInFolder, "1 copia instalada está también en tu carpeta de DLC (%s)."},
    {text::kCopiesInFolder, "%d copias instaladas están también en tu carpeta de DLC (%s)."},
    {text::kRemoveCopies, "Quitar copias"},
    {text::kAskDeleteCopies, "¿Seguro que quieres eliminar estos archivos?"},
    {text::kAskDeleteCopiesText,
     "Se eliminarán las copias instaladas de %d paquetes (%s) de la carpeta del juego, %s. Tus paquetes originales de "
     "tu carpeta de DLC no se tocan, y el juego los leerá desde ahí. Esto no se puede deshacer."},
    {text::kDelete, "Eliminar"},
    {text::kDeletingCopies, "Eliminando las copias…"},
    {text::kCopiesDeleted, "%d copias eliminadas: %s liberados."},
    {text::kPackagesOn, "%d de %d activados"},
    {text::kInstalledCopies, "Copias instaladas"},
    {text::kRemoveIt, "¿Quitar de verdad?"},

    // Updates category
    {text::kCheckingUpdates, "Buscando…"},
    {text::kCheckingUpdatesText, "Consultando el servidor de versiones."},
    {text::kUpdateNotChecked, "No se ha podido buscar"},
    {text::kLastCheck, "Última búsqueda"},
    {text::kInstalledVersion, "Versión instalada"},
    {text::kReleaseNotes, "Notas de la versión"},
    {text::kCheckAgain, "Buscar de nuevo"},

    // Controls: devices, mappings, calibration
    {text::kDevicesDetected, "Dispositivos detectados"},
    {text::kKeyboardOn, "Activado · Experimental"},
    {text::kKeyboardOff, "Desactivado · Experimental"},
    {text::kConnectDevice, "Conecta otra guitarra, batería o mando y aparecerá aquí."},
    {text::kMappingOf, "Asignación · %s"},
    {text::kMappingHelp, "Elige una función y pulsa el botón nuevo"},
    {text::kMappingSaved, "Los cambios se guardan automáticamente"},
    {text::kReassign, "Reasignar"},
    {text::kClear, "Borrar"},
    {text::kDeviceGuitar, "Guitarra"},
    {text::kDeviceGuitarTitle, "Asigna cada traste"},
    {text::kDeviceGuitarText, "Elige la función que quieres cambiar y pulsa su nuevo botón en tu guitarra."},
    {text::kDeviceDrumKit, "Batería"},
    {text::kDeviceDrumKitTitle, "Tambores y platillos"},
    {text::kDeviceDrumKitText, "Elige la función y golpea el pad o pisa el pedal."},
    {text::kDeviceController, "Mando"},
    {text::kDeviceControllerTitle, "Juega con un mando"},
    {text::kDeviceControllerText, "Elige la función que quieres cambiar y pulsa su nuevo botón en tu mando."},
    {text::kDeviceKeyboard, "Teclado"},
    {text::kDeviceKeyboardTitle, "Tus propias teclas"},
    {text::kDeviceKeyboardText, "Elige una función y pulsa la tecla que quieras usar."},
    {text::kMappingOfThisController, "Estas asignaciones son solo de este mando."},
    {text::kCalibrateWhammy, "Palanca de trémolo"},
    {text::kCalibrateAssign, "Asignar"},
    {text::kCalibrateAssignAgain, "Asignar de nuevo"},
    {text::kCalibrateAutomatic, "automático"},
    {text::kCalibrateAssigned, "asignado"},
    {text::kCalibratePushWhammy, "Empuja la palanca de trémolo a fondo y mantenla"},
    {text::kCalibrateReleaseWhammy, "Ahora suéltala"},
    {text::kCalibrateNoMovement, "Ningún movimiento detectado: prueba otra vez"},
    {text::kCalibrateTilt, "Inclinación"},
    {text::kCalibrateTiltUp, "Levanta el mástil como para Vantaflare y mantenlo"},
    {text::kCalibrateTiltBack, "Ahora vuelve a tu postura de juego"},
    {text::kWhammyTip, "¿La palanca de trémolo está siempre pulsada o no hace nada? Asígnala: X borra la asignación."},
    {text::kTiltTip, "¿Inclinar la guitarra no te da Vantaflare? Asigna «Inclinación»: X borra la asignación."},
    {text::kSticksTip, "La cruceta y los sticks se quedan como están."},
    {text::kEscapeTip,
     "Esc se puede asignar como cualquier otra tecla. Para cancelar una asignación, espera 6 segundos o pulsa B en un "
     "mando."},
    {text::kClearKeyTip, "X (o Supr) borra la tecla de una función."},
    {text::kNoController, "No hay ningún mando conectado"},
    {text::kChooseFunctionAndKey, "Elige una función y pulsa la tecla nueva"},

    // First run steps
    {text::kFirstRun, "Primer inicio"},
    {text::kSetupStepOf, "Paso %d de %d"},
    {text::kInstallationComplete, "Instalación completada"},
    {text::kBrowseForFile, "Buscar archivo…"},
    {text::kFinished, "Terminado"},

    // Profile chooser, showcase and editor
    {text::kProfilesTitle, "¿Quién juega?"},
    {text::kProfilesText, "Elige un perfil para conservar tus logros, horas y ajustes."},
    {text::kProfileCurrent, "Perfil actual"},
    {text::kProfileSwitch, "Cambiar"},
    {text::kProfileInUse, "En uso"},
    {text::kProfilesCreate, "Crear perfil"},
    {text::kNewPlayer, "Jugador nuevo"},
    {text::kUseProfileOf, "Usar el perfil de %s"},
    {text::kHintUseProfile, "Usar perfil"},
    {text::kHintSections, "Secciones"},
    {text::kHintPin, "Fijar"},
    {text::kHintChoose, "Elegir"},
    {text::kGameCompleted, "Completados"},
    {text::kStatAverage, "de media"},
    {text::kStatStreak, "Racha"},
    {text::kStatBest, "récord: %s"},
    {text::kThisLauncher, "Este launcher"},
    {text::kOpenItsLauncher, "Abrir su launcher"},
    {text::kNotOnThisPc, "No está en este PC"},
    {text::kGameProgress, "%d / %d logros · %d / %d G"},
    {text::kShowcaseCount, "Vitrina %d / 3"},
    {text::kProfilePreview, "Vista previa"},
    {text::kProfileNameEmpty, "Tu nombre"},
    {text::kProfileMottoNew, "Perfil nuevo"},
    {text::kProfileMotto, "Lema (opcional)"},
    {text::kProfileMottoHint, "Escribe una frase corta"},
    {text::kRingColor, "Color del anillo"},
    {text::kSave, "Guardar"},
    {text::kProfileNameNeeded, "Escribe un nombre para continuar."},
    {text::kHintChange, "Cambiar"},
    {text::kHintDone, "Listo"},
    {text::kHintProfile, "Perfil"},

    // Microphones and singing
    {text::kMicrophone, "Micrófono"},
    {text::kMicrophoneOff, "Desactivado"},
    {text::kMicrophoneDevice, "Dispositivo"},
    {text::kMicrophoneChannel, "Canal"},
    {text::kMicrophoneLevel, "Nivel"},
    {text::kMicrophoneNone, "Ninguno"},
    {text::kMicrophoneDefault, "Predeterminado de Windows"},
    {text::kMicrophoneNotConnected, "%s (no conectado)"},
    {text::kMicrophoneAllChannels, "Todos los canales"},
    {text::kMicrophoneChannelOf, "Canal %d"},
    {text::kMicrophoneMono, "Mono"},
    {text::kSinging, "Cantando: %s"},
    {text::kNobodySings, "Ningún mando canta todavía: elige «Voz» como instrumento del mando de quien canta."},
    {text::kInstrument, "Instrumento"},
    {text::kInstrumentGuitar, "Guitarra"},
    {text::kInstrumentVocals, "Voz"},
    {text::kMicrophonePanel, "Micrófono"},
    {text::kMicrophonePanelTitle, "Canta con el micrófono de tu PC"},
    {text::kMicrophonePanelText,
     "El juego oye el micrófono que elijas aquí como su propio micrófono USB. Quien canta juega con un mando cuyo "
     "instrumento es «Voz»: elígelo en ese mando."},
    {text::kMicrophoneLevelTip,
     "Canta tan alto como en una canción: la barra debe llegar al amarillo sin entrar en el rojo. La Ganancia la "
     "mueve."},
    {text::kMicrophoneChannelTip,
     "Una interfaz de audio con el micrófono en una entrada: elige el canal de esa entrada."},
    {text::kMicrophoneWindowsTip, "Mientras el juego está abierto, Windows muestra que está usando el micrófono."},
    {text::kInstrumentTip,
     "Instrumento: Guitarra, Batería o Voz. Con «Batería», toca la batería; con «Voz», es de quien canta, que necesita "
     "un micrófono (Micrófono, debajo del teclado)."},
    {text::kMicrophoneGain, "Ganancia"},
    {text::kSingerControllerTitle, "El mando de quien canta"},
    {text::kSingerControllerText,
     "Este mando canta: se mueve por los menús y las pausas, y el micrófono hace el resto. Cambia su instrumento para "
     "volver a tocar con él."},
    {text::kStrumSwitchTip,
     "El interruptor de rasgueo hace que cada botón de traste rasguee al pulsarlo, en todos los mandos que tocan la "
     "guitarra."},

    // Play style, instruments, tips and switches
    {text::kPlayStyle, "Estilo de juego"},
    {text::kPlayStyleController, "Mando · ZNR III"},
    {text::kPlayStyleGuitar, "Guitarra · Xbox 360"},
    {text::kPlayStyleControllerTip,
     "Estilo de juego (propio de cada mando): Mando, como en Zarnith III: el juego lo lee con el código de mando de "
     "Zarnith III: pulsar un traste toca la nota; soltarlo, nunca. Sus botones en una canción son propios, aparte de "
     "los de los menús: En una canción, los trastes, la nota al aire, Vantaflare y la palanca de trémolo, cada uno en "
     "hasta dos botones (los de Zarnith III: LT, LB, RB, RT y A, B, Back o la cruceta, cualquiera de los sticks; en un "
     "botón, la palanca de trémolo es todo o nada); Navegación, los menús y el menú de pausa. Guitarra, como una de "
     "Xbox 360: trastes en A, B, Y, X y LB, rasgueo en la cruceta, palanca de trémolo en el stick derecho: para una "
     "guitarra que Windows ve como un mando (con un adaptador)."},
    {text::kPlayStyleKeyboardTip,
     "Estilo de juego: Mando, como en Zarnith III: en una canción, el juego lee el teclado con el código de mando de "
     "Zarnith III: una tecla de traste pulsada toca, no hay rasgueo (las flechas no hacen nada en una canción) y la "
     "nota al aire está en la tecla del botón superior derecho. Los menús mantienen sus teclas. Guitarra, como una de "
     "Xbox 360: las flechas rasguean."},
    {text::kInSong, "En una canción"},
    {text::kNavigation, "Navegación"},
    {text::kFretGreen, "Traste verde"},
    {text::kFretRed, "Traste rojo"},
    {text::kFretYellow, "Traste amarillo"},
    {text::kFretBlue, "Traste azul"},
    {text::kFretOrange, "Traste naranja"},
    {text::kOpenNote, "Nota al aire"},
    {text::kVantaflare, "Vantaflare"},
    {text::kWhammyBar, "Palanca de trémolo"},
    {text::kLeftStick, "Stick izquierdo"},
    {text::kRightStick, "Stick derecho"},
    {text::kMoreInfo, "Más información"},
    {text::kClose, "Cerrar"},
    {text::kAchievementsCount, "%d / %d logros"},
    {text::kHintTips, "Consejos"},
    {text::kDlcFolderInfo,
     "Elige la carpeta donde guardas tus paquetes de Xbox 360 (LIVE, PIRS o CON). El launcher la recorre con sus "
     "subcarpetas y el juego los lee ahí: no se copia nada."},
    {text::kDlcDropTip, "También puedes soltar la carpeta en esta ventana."},
    {text::kPackageNotForGame, "No es para este juego"},
    {text::kHintOpenOrClose, "Abrir o cerrar"},
    {text::kHintTurnAllOn, "Activar todo"},
    {text::kHintTurnAllOff, "Desactivar todo"},
    {text::kHintTurnOnOrOff, "Activar o desactivar"},
    {text::kGamePercent, "%d %% completado"},
    {text::kStreakOf, "Racha de %s"},

    // Settings: Audio; graphics card
    {text::kCategoryAudio, "Audio"},
    {text::kAudioCategoryText, "Dónde y cómo suena el juego."},
    {text::kOutputDevice, "Dispositivo de salida"},
    {text::kOutputDeviceDescription, "Dónde suena el juego."},
    {text::kOutputDeviceHelp,
     "El dispositivo por el que suena el juego. «Predeterminado de Windows» sigue el elegido en Windows, también si lo "
     "cambias mientras juegas. Si un dispositivo no está conectado al iniciar el juego, el sonido se queda en el "
     "predeterminado."},
    {text::kOutputDefault, "Predeterminado de Windows"},
    {text::kOutputNotConnected, "%s (no conectado)"},
    {text::kAudioChannels, "Canales"},
    {text::kChannelsAutomatic, "Automático"},
    {text::kChannelsStereo, "Estéreo"},
    {text::kChannelsMono, "Mono"},
    {text::kChannelsAutomaticChoice, "5.1 en altavoces envolventes, estéreo en los demás."},
    {text::kChannelsStereoChoice, "El sonido envolvente mezclado en dos canales."},
    {text::kChannelsMonoChoice, "El mismo sonido en ambos lados: un auricular o un altavoz."},
    {text::kChannelsHelp,
     "El juego mezcla su sonido en 5.1. «Automático» lo reproduce en 5.1 en un dispositivo con altavoces envolventes y "
     "lo mezcla en estéreo en los demás. «Estéreo» lo mezcla siempre en dos canales (para auriculares que se anuncian "
     "como 7.1 virtual). «Mono» reproduce el mismo sonido en ambos lados, para un solo auricular, un altavoz o quien "
     "oye de un lado."},
    {text::kVolume, "Volumen"},
    {text::kVolumeDescription, "El volumen del juego, además del de Windows."},
    {text::kVolumeHelp,
     "El volumen del juego, de 0 a 200 %, además del volumen de Windows y de los controles del propio juego. Por "
     "encima del 100 %, los momentos más fuertes pueden distorsionar."},
    {text::kMuteInBackground, "Silenciar en segundo plano"},
    {text::kMuteInBackgroundDescription, "Silencio mientras hay otra ventana delante."},
    {text::kMuteInBackgroundHelp,
     "Activado: el juego se silencia mientras usas otra ventana (Alt+Tab, otro programa) y el sonido vuelve cuando "
     "regresas."},
    {text::kGraphicsCard, "Tarjeta gráfica"},
    {text::kGraphicsCardDescription, "La GPU con la que se renderiza el juego."},
    {text::kGraphicsCardHelp,
     "En un PC con dos tarjetas gráficas (la integrada y la dedicada de un portátil), la que renderiza el juego, para "
     "ambos renderizadores. «Automático» deja la elección al renderizador: VeltRenderer toma la tarjeta dedicada; "
     "Xenos, la primera que enumera Windows."},
    {text::kGraphicsCardAutomatic, "Automático"},

    // Drum kits and keyboard layouts
    {text::kInstrumentDrums, "Batería"},
    {text::kDrumKit, "Tipo de batería"},
    {text::kDrumKitFiveLanes, "5 carriles · Zarnith"},
    {text::kDrumKitFourLanes, "4 carriles · Corvenna"},
    {text::kKeyLayout, "Distribución"},
    {text::kKeyLayoutRecommended, "Recomendada"},
    {text::kKeyLayoutMenus, "Menús de Windows"},
    {text::kKeyLayoutWasd, "WASD + IJKL"},
    {text::kKeyLayoutArrows, "Flechas + Z/X"},
    {text::kKeyLayoutEmulator, "Emulador"},
    {text::kKeyLayoutOwn, "Tus propias teclas"},
    {text::kKeyLayoutTip,
     "Distribución: las teclas de un mando de Xbox 360 mientras el teclado canta. Recomendada: WASD o las flechas "
     "mueven, Intro acepta, Retroceso vuelve atrás, Esc es Start, Tab es Back, Q y E son LB y RB. Menús de Windows: "
     "las flechas mueven, Intro acepta, Esc vuelve atrás, Espacio es Start, Tab es Back. WASD + IJKL (la de PCSX2): "
     "las flechas mueven, K acepta, L vuelve atrás, Intro es Start. Flechas + Z/X (la de RetroArch): Z acepta, X "
     "vuelve atrás, Intro es Start. Emulador: las teclas de un emulador. Después cambia la tecla que quieras: la "
     "distribución pasa a ser «Tus propias teclas»."},
    {text::kDrumKitTip,
     "Tipo de batería: «5 carriles» toca la pista de Zarnith (dos platillos, amarillo y naranja); «4 carriles» toca la "
     "pista propia de Corvenna (rojo, amarillo, azul, verde), como una batería de Corvenna en la consola."},

    // GameInput; DLSS model
    {text::kGameInputGuitars, "Guitarras de Xbox One"},
    {text::kGameInputMissing, "Falta GameInput · Instalar"},
    {text::kGameInputInstalling, "Instalando GameInput…"},
    {text::kGameInputFailed, "No se ha instalado · Reintentar"},
    {text::kAskGameInput, "¿Instalar Microsoft GameInput?"},
    {text::kAskGameInputText,
     "Las guitarras y baterías de Xbox One, como la PDP Riffmaster, se leen mediante Microsoft GameInput, que este PC "
     "no tiene. Su instalador viene con el juego; Windows te pedirá permiso para instalarlo."},
    {text::kAskGameInputInstall, "Instalar"},
    {text::kDlssModel, "Modelo de DLSS"},
    {text::kDlssModelHelp,
     "Transformer: los modelos actuales de NVIDIA, más nítidos y estables, algo más pesados; NVIDIA elige uno para "
     "cada modo. Transformer K: el primer modelo Transformer de NVIDIA (preajuste K) en todos los modos; NVIDIA elige "
     "por sí misma modelos más pesados en Rendimiento y Ultrarrendimiento, así que K es más ligero ahí e igual en "
     "DLAA, Calidad y Equilibrado. CNN: el modelo anterior, más ligero; NVIDIA lo da por obsoleto. Si fuerzas un "
     "ajuste de DLSS en la NVIDIA App, prevalece sobre esta elección. Se aplica al iniciar el juego."},
    {text::kDlssTransformerChoice, "Los modelos actuales de NVIDIA: más nítidos y estables"},
    {text::kDlssTransformerKChoice, "El primer modelo Transformer en todos los modos: más ligero"},
    {text::kDlssCnnChoice, "El modelo anterior: más ligero"},

    // Categories and section headings
    {text::kCategoryEffects, "Efectos"},
    {text::kTabMods, "Mods"},
    {text::kEffectsCategoryText,
     "Los efectos de pantalla del juego. Desactivarlos ayuda a las tarjetas gráficas modestas."},
    {text::kModsNote, "Cambios en el propio juego. Se aplican al iniciarlo."},
    {text::kSectionScreen, "Pantalla"},
    {text::kSectionSmoothness, "Fluidez"},
    {text::kSectionImage, "Imagen"},
    {text::kSectionLanguage, "Idioma"},
    {text::kSectionGameStart, "Inicio del juego"},
    {text::kSectionOther, "Otros"},
    {text::kCategorySound, "Sonido"},
    {text::kCategoryTools, "Herramientas"},
    {text::kCategoryHighway, "Pista"},
    {text::kCategoryStage, "Escenario"},
    {text::kXenosLacksAntialiasing, "Con Xenos no hay reescalado, antialiasing ni nitidez."},
    {text::kXenosLacksDlss, "Con Xenos no hay reescalado, DLSS, antialiasing ni nitidez."},
    {text::kXenosLacksUpscaling, "Con Xenos no hay reescalado ni nitidez."},
    {text::kHighwayCategoryText, "El aspecto de la pista de notas en el juego."},
    {text::kStageCategoryText, "El recinto donde toca la banda."},
    {text::kSoundCategoryText, "Los sonidos del juego que puedes cambiar."},
    {text::kToolsCategoryText, "Para desarrolladores y testers."},
    {text::kModsText, "Los mods cambian el propio juego. Algunos son experimentales."},
    {text::kUpdatesCategoryText, "El launcher y el juego, al día."},
    {text::kSectionShape, "Forma"},
    {text::kSectionLook, "Aspecto"},
    {text::kSectionNoteEffects, "Efectos de las notas"},
    {text::kSectionVenues, "Recintos en Quickplay"},
    {text::kCategoryGameplay, "Jugabilidad"},
    {text::kGameplayCategoryText, "Cómo valora el juego lo que tocas: ventanas de tiempo y márgenes."},

    // Update notices
    {text::kSeeAll, "Ver todo"},
    {text::kLauncherVersionChecked, "Launcher %s · Última búsqueda: %s"},
    {text::kNewVersion, "Hay una versión nueva disponible: %s"},
    {text::kUpdateButton, "Actualizar"},
    {text::kUpdateTo, "Actualización %s"},
    {text::kHintUpdate, "Actualizar"},

    // Graphics and audio details
    {text::kAmbientOcclusion, "Oclusión ambiental"},
    {text::kAmbientOcclusionDescription, "Sombras suaves en rincones, pliegues y donde las cosas se tocan."},
    {text::kAmbientOcclusionHelp,
     "«Original» mantiene la del juego, un leve sombreado del escenario que se renderiza antes que la banda. De «Baja» "
     "a «Ultra» la sustituyen por una más fina en toda la escena, banda incluida (XeGTAO), que da algo de trabajo a la "
     "tarjeta gráfica: «Alta» tarda unos 0,25 ms por fotograma a 1280x720 y unos 1,3 ms a 3440x1440 en una RTX 4070 "
     "Ti; «Baja» es la que menos cuesta."},
    {text::kTextureDetail, "Detalle de texturas"},
    {text::kTextureDetailDescription, "Texturas más nítidas en el escenario, la banda y el público."},
    {text::kTextureDetailHelp,
     "«Normal» elige el detalle de cada textura según la resolución de la imagen. «Más nítido» y «Muy nítido» toman un "
     "nivel más fino (medio nivel o uno entero): más detalle en el escenario, la banda y el público, a costa de cierto "
     "parpadeo en los patrones finos en movimiento. La pista de notas y el HUD no cambian."},
    {text::kTexturesNormal, "Normal"},
    {text::kTexturesSharper, "Más nítido"},
    {text::kTexturesSharpest, "Muy nítido"},
    {text::kExtraTextureDetail, "Detalle de textura adicional"},
    {text::kExtraTextureDetailDescription, "Un nivel de textura más, que DLSS y FSR 3.1 suavizan."},
    {text::kExtraTextureDetailHelp,
     "El consejo de NVIDIA y AMD para sus reescaladores: las texturas de la escena 3D un nivel más nítidas de lo que "
     "da su resolución, un detalle que el reescalado resuelve sumando varios fotogramas. Superficies más nítidas en el "
     "escenario, la banda y el público; un patrón fino puede parpadear un momento tras un cambio de plano. Se suma a "
     "«Detalle de texturas»."},
    {text::kGameChannelsAutomatic, "5.1 en altavoces envolventes, estéreo en los demás."},
    {text::kGameChannelsSurround, "El juego reproduce su 5.1 (Dolby Digital) sea cual sea el dispositivo."},
    {text::kGameChannelsTwo, "Se indica al juego que hay dos altavoces."},
    {text::kGameChannelsHelp,
     "Se indica al juego en qué altavoces suena. Automático: 5.1 en un dispositivo con altavoces envolventes, estéreo "
     "en los demás. 5.1: siempre, como antes de esta opción (un dispositivo estéreo lo recibe mezclado en dos "
     "canales). Estéreo y Mono: dos altavoces (en Mono, el mismo sonido en ambos lados). El ritmo de las notas es el "
     "mismo, elijas lo que elijas."},
    {text::kFrameRateUnlimited, "Sin límite"},
    {text::kFrameRateExperimental,
     "Experimental por encima de 240: sin V-Sync; la sincronización del juego aún está en pruebas."},
    {text::kFrameRateByVSync, "Con V-Sync, los %d Hz del monitor. Desactiva V-Sync para esta tasa."},
};

// Texts under game::slot ids, apart from the text:: ids above; kPlayStyleControllerTip and
// kPlayStyleKeyboardTip exist in both, with different wording, so a change may concern two rows. A
// setting's name, description, help and values stand in separate groups and have to agree in their
// numbers: kHitWindowHelp gives 100 ms, and 16 ms more before the note for one choice, whose value
// text therefore says -116. Other figures follow from each other too: 1.2 s at 150 % is 1.8 s, and
// a 52 ms limit allows about 1000 / 52 = 19 strums a second.
constexpr Text kGameTexts[] = {
    // Switches: name and description
    {game::slot::kBloom, "Bloom"},
    {game::slot::kBloomDescription, "El resplandor de las luces y las superficies claras."},
    {game::slot::kDepthOfField, "Profundidad de campo"},
    {game::slot::kDepthOfFieldDescription, "El fondo desenfocado en algunos planos de cámara."},
    {game::slot::kColorLooks, "Estilos de color"},
    {game::slot::kColorLooksDescription, "Los estilos de los recintos: blanco y negro, sepia, negativo y tintado."},
    {game::slot::kFilmGrain, "Grano de película"},
    {game::slot::kFilmGrainDescription, "El grano sobre la imagen."},
    {game::slot::kTrails, "Estelas"},
    {game::slot::kTrailsDescription, "Imágenes fantasma detrás de lo que se mueve, en algunos estilos."},
    {game::slot::kFilmFrameRate, "Cadencia de cine"},
    {game::slot::kFilmFrameRateDescription, "Algunos estilos actualizan el escenario solo 30 veces por segundo."},
    {game::slot::kMenuBars, "Bandas negras en los menús"},
    {game::slot::kMenuBarsDescription,
     "Con un formato ultrapanorámico: menús a 16:9, negro a los lados; las canciones llenan la pantalla."},
    {game::slot::kVoiceInSpeakers, "Tu voz en los altavoces"},
    {game::slot::kVoiceInSpeakersDescription, "El juego reproduce la voz de quien canta, como en la consola."},
    {game::slot::kKeepSpeed, "Notas a la velocidad de la consola"},
    {game::slot::kKeepSpeedDescription, "Las notas llegan a la línea de golpeo tan rápido como al 100 %."},
    {game::slot::kNoStrumLimit, "Sin límite de rasgueo"},
    {game::slot::kNoStrumLimitDescription, "Cada rasgueo cuenta, por muy rápido que rasguees."},
    {game::slot::kInfiniteFrontEnd, "HOPO por adelantado sin límite"},
    {game::slot::kInfiniteFrontEndDescription,
     "Los HOPO pisados antes de tiempo cuentan al entrar en la ventana de acierto."},
    {game::slot::kHammerOnLock, "Bloqueo de hammer-on"},
    {game::slot::kHammerOnLockDescription, "Un traste equivocado en la ventana de un HOPO obliga a rasguearlo."},
    {game::slot::kOverstrumKeepsSustain, "Un rasgueo de más no corta la nota"},
    {game::slot::kOverstrumKeepsSustainDescription, "Rasguear durante una nota larga no la termina."},
    {game::slot::kChordHopos, "HOPO en acordes"},
    {game::slot::kChordHoposDescription, "Los acordes muy seguidos también se tocan sin rasguear."},
    {game::slot::kSkipIntro, "Omitir los vídeos de introducción"},
    {game::slot::kSkipIntroDescription, "Los logotipos acaban al terminar la carga; sin vídeo."},

    // Switches: help
    {game::slot::kBloomHelp,
     "El halo de luz alrededor de las luces del escenario y de las superficies más claras. Desactivado, la imagen es "
     "más nítida y plana."},
    {game::slot::kDepthOfFieldHelp,
     "Desenfoca el fondo en algunos planos de cámara, como el objetivo de una cámara. Desactivado, todo queda nítido."},
    {game::slot::kColorLooksHelp,
     "Los estilos entre los que cambian los recintos durante una canción: blanco y negro, sepia, negativo fotográfico, "
     "fotocopia, colores posterizados, tintes y más contraste. Desactivado, la escena mantiene sus propios colores, "
     "también en el programa de televisión que hay entre los recintos, y desaparecen además los fundidos a negro o a "
     "blanco del final de las canciones."},
    {game::slot::kFilmGrainHelp, "Un grano fino sobre la imagen, como en el cine o en un vídeo antiguo."},
    {game::slot::kTrailsHelp,
     "Algunos estilos dejan detrás de lo que se mueve copias que se desvanecen, como una cámara de vídeo antigua. "
     "Desactivado, no hay estelas."},
    {game::slot::kFilmFrameRateHelp,
     "Algunos estilos muestran el escenario como en el cine: su imagen cambia solo 30 veces por segundo, mientras que "
     "la pista de notas y el HUD siguen fluidos. Desactivado, el escenario se mueve a la tasa de fotogramas completa; "
     "entonces se renderiza en cada fotograma, con más trabajo para el procesador y la tarjeta gráfica."},
    {game::slot::kMenuBarsHelp,
     "Con un formato de imagen más ancho que 16:9, los menús, las pantallas de carga y los vídeos, hechos para 16:9, "
     "se muestran con bandas negras a los lados. Desde la introducción de una canción, el escenario llena toda la "
     "pantalla. Desactivado, los menús también llenan la pantalla; sus ilustraciones, hechas para 16:9, terminan antes "
     "de los bordes."},
    {game::slot::kVoiceInSpeakersHelp,
     "Velloran: Corvenna reproduce en el sonido del juego lo que oye el micrófono, como en la consola. Con altavoces, "
     "un micrófono sensible puede oírse a sí mismo y pitar (acople): desactiva esto o baja la Ganancia del micrófono "
     "(Controles). Ni el canto ni la puntuación cambian."},
    {game::slot::kKeepSpeedHelp,
     "Con una perspectiva distinta del 100 %, las notas tardan lo mismo en recorrer la pista, así que llegan a la "
     "línea de golpeo más despacio por debajo del 100 % (alrededor de un sexto al 75 %) y más deprisa por encima. "
     "Activado, el tiempo en la pista cambia con la perspectiva para que lleguen a la velocidad de la consola: por "
     "debajo del 100 % cada nota se ve menos tiempo (en Experto, 1,01 s en lugar de 1,2 al 75 %; una pista más larga "
     "lo compensa) y por encima, más. La hipervelocidad del juego (Hyperspeed) se suma como siempre. Desactivado, los "
     "tiempos de la consola."},
    {game::slot::kNoStrumLimitHelp,
     "En la consola se descarta un rasgueo que llega menos de 52 ms después del anterior, así que el juego lee como "
     "mucho unos 19 por segundo (15 a 60 FPS, donde los fotogramas lo redondean a 67 ms) y el rasgueo alterno rápido "
     "pierde notas. Activado, cada rasgueo cuenta. El rebote de la barra de rasgueo que no acierta nada se sigue "
     "perdonando, como en la consola; si cae en una nota, cuenta como rasgueo. Desactivado, como en la consola."},
    {game::slot::kInfiniteFrontEndHelp,
     "Como en Krosmet y Jesmoor: pisa el traste de un hammer-on o pull-off antes de que llegue a la línea de golpeo y "
     "contará en cuanto entre en la ventana de acierto, sin volver a pulsarlo en el momento justo. Las reglas del "
     "juego se mantienen: hay que haber acertado la nota anterior y, tras un fallo o un rasgueo de más, hay que "
     "rasguear el siguiente HOPO. Desactivado, como en la consola, hay que pulsar el traste mientras la nota está "
     "dentro de la ventana."},
    {game::slot::kHammerOnLockHelp,
     "El anti-ghosting de Velloran: Corvenna: pulsar un traste que no es el del HOPO mientras está en la ventana de "
     "acierto bloquea su hammer-on, y entonces hay que rasguear la nota. Activado, como en la consola. Desactivado, un "
     "traste equivocado nunca lo bloquea, como en Jesmoor sin anti-ghosting."},
    {game::slot::kOverstrumKeepsSustainHelp,
     "En la consola, un rasgueo de más (sin ninguna nota que acertar) mientras mantienes una nota larga la termina, y "
     "pierdes los puntos que le quedaban. Activado, la nota larga continúa; el rasgueo de más sigue rompiendo tu "
     "racha. Guitarra y bajo. Desactivado, como en la consola."},
    {game::slot::kChordHoposHelp,
     "La opción de desarrollo chord_hopos, que quedó en el juego: toda nota lo bastante cercana a la anterior (el "
     "umbral de HOPO de la canción) y con trastes distintos es un HOPO, acordes incluidos. Se aplica al cargar la "
     "canción. Desactivado, como en la consola: solo notas sueltas que no comparten traste con la anterior."},
    {game::slot::kSkipIntroHelp,
     "En cada inicio, el juego muestra sus logotipos mientras carga y después su vídeo de introducción. Activado, los "
     "logotipos acaban en cuanto el juego se ha cargado y el vídeo no se reproduce: la pantalla de título aparece "
     "enseguida."},

    // Choices: name and description
    {game::slot::kHighwayScale, "Tamaño de la pista"},
    {game::slot::kHighwayScaleDescription, "El tamaño de la pista de notas cuando juegas en solitario."},
    {game::slot::kHighwayLength, "Longitud de la pista"},
    {game::slot::kHighwayLengthDescription, "Notas visibles antes, desde más lejos."},
    {game::slot::kHighwayPerspective, "Perspectiva de la pista"},
    {game::slot::kHighwayPerspectiveDescription, "Lo inclinada que se ve la pista: más tumbada o más vertical."},
    {game::slot::kHitWindow, "Ventana de acierto"},
    {game::slot::kHitWindowDescription, "Cuánto puedes adelantarte o retrasarte en una nota."},
    {game::slot::kSustainLeniency, "Margen al soltar notas largas"},
    {game::slot::kSustainLeniencyDescription, "Cuánto tiempo perdona una nota larga que sueltes su traste."},
    {game::slot::kStrumLeniency, "Margen de rasgueo"},
    {game::slot::kStrumLeniencyDescription, "Cuánto espera un rasgueo a los trastes correctos."},
    {game::slot::kHopoLeniency, "Margen de HOPO"},
    {game::slot::kHopoLeniencyDescription, "Cuánto después de la ventana se puede tocar aún un HOPO."},
    {game::slot::kAutoplay, "Juego automático"},
    {game::slot::kAutoplayDescription, "Instrumentos que el juego toca solo."},
    {game::slot::kDepthOfFieldStrength, "Intensidad de la profundidad de campo"},
    {game::slot::kDepthOfFieldStrengthDescription, "Cuánto se desenfoca el fondo."},

    // Choices: help
    {game::slot::kHighwayScaleHelp,
     "Hace la pista de notas más pequeña o más grande cuando juegas en solitario; la línea de golpeo no se mueve. Al "
     "80 % se ve más escenario a su alrededor. El 100 % es el tamaño de la consola; con dos o más jugadores se "
     "mantienen los tamaños del juego."},
    {game::slot::kHighwayLengthHelp,
     "Muestra cada nota antes en esa proporción, como en Krosmet: la pista de la consola continúa más allá de su "
     "extremo en su propia perspectiva, así que gana algo de altura y las notas adicionales vienen de más lejos, "
     "mientras que cada nota sigue llegando a la línea de golpeo a la misma velocidad. En Experto, una nota suele "
     "verse 1,2 s antes de tocarla; al 150 %, 1,8 s. El momento de acertar las notas no cambia. Se aplica a todos los "
     "jugadores y termina donde acaban los carriles de la pista: 150 % con un jugador, 131 % con dos, 109 % con tres. "
     "El 100 % es la pista de la consola."},
    {game::slot::kHighwayPerspectiveHelp,
     "La perspectiva de la pista, como si la cámara mirara desde más lejos (por debajo del 100 %: el extremo más ancho "
     "y sus notas más grandes, con más pista fácil de leer) o desde más cerca (por encima del 100 %: el extremo más "
     "estrecho y comprimido); la línea de golpeo se queda donde está, igual de ancha. Las notas tardan lo mismo en "
     "recorrer la pista, así que por debajo del 100 % van más despacio cerca de la línea de golpeo (alrededor de un "
     "sexto al 75 %) y por encima, más deprisa: el interruptor de debajo mantiene la velocidad de la consola. La "
     "longitud de más arriba continúa la misma perspectiva. El 100 % es la de la consola."},
    {game::slot::kHitWindowHelp,
     "El tiempo alrededor de cada nota en el que un rasgueo o un hammer-on la acierta, para guitarra, bajo y batería "
     "(la voz tiene el suyo). «Original» es el de Velloran: Corvenna: 100 ms antes y después. Nimbrell da 16 ms más "
     "antes de la nota; el de Jesmoor es más estrecho, 70 ms a cada lado; «Amplia» son 130 ms. Los hammer-on conservan "
     "su margen adicional después de la ventana (Margen de HOPO, más abajo). Salvo con «Original», las puntuaciones no "
     "son comparables con las de la consola."},
    {game::slot::kSustainLeniencyHelp,
     "Como en Krosmet: cuando sueltas el traste de una nota larga, sigue durante este tiempo como si aún lo "
     "mantuvieras. Suelta un instante antes para llegar a la nota siguiente, o levanta un dedo un momento, y la nota "
     "no se pierde; vuelve a pulsar el traste dentro de ese tiempo y la nota continúa; si termina dentro de él, cuenta "
     "como mantenida hasta el final. Mientras perdona, la nota sigue puntuando como si la mantuvieras. Desactivado "
     "(0), como en la consola, termina en cuanto sueltas."},
    {game::slot::kStrumLeniencyHelp,
     "Cuando rasgueas con los trastes equivocados mientras hay una nota en la ventana de acierto, el juego espera este "
     "tiempo a que los corrijas antes de contar un rasgueo de más; corrígelos a tiempo y la nota cuenta como acertada. "
     "60 ms es el valor de la consola; Jesmoor usa 50."},
    {game::slot::kHopoLeniencyHelp,
     "Un hammer-on o pull-off aún se puede tocar este tiempo después de cerrarse la ventana de acierto, y solo "
     "entonces se da la nota por fallada. 60 ms es el valor de la consola; 0 cierra los HOPO con la ventana."},
    {game::slot::kAutoplayHelp,
     "El juego automático propio de Velloran: Corvenna, el que usan sus tutoriales: cada nota de un instrumento se "
     "acierta sola y las frases de la voz se cantan. Ninguno: como en la consola. Los demás instrumentos: todos los "
     "jugadores de la banda menos el jugador 1 (el primero de la banda), para que toques tu parte con el resto de la "
     "banda a tu lado; los demás siguen uniéndose a la banda con sus mandos. Todos: todos los jugadores, tú también, "
     "para ver una canción. Se aplica al empezar cada canción. Las puntuaciones conseguidas así pueden guardarse como "
     "tuyas."},
    {game::slot::kDepthOfFieldStrengthHelp,
     "Con cuánta fuerza desenfocan los planos de cámara lo que no está enfocado. El 100 % es el valor de la consola: "
     "la mayoría de los planos desenfocan el fondo por completo, y un tercio de ellos también un poco el sujeto. 75, "
     "50 y 25 % mezclan menos imagen desenfocada; el foco se queda donde lo pone el plano."},

    // Choices: values
    {game::slot::kHitWindowOriginal, "Original (-100 / +100 ms)"},
    {game::slot::kHitWindowNimbrell, "Nimbrell (-116 / +100 ms)"},
    {game::slot::kHitWindowJesmoor, "Jesmoor (-70 / +70 ms)"},
    {game::slot::kHitWindowWide, "Amplia (-130 / +130 ms)"},
    {game::slot::kSustainLeniencyOff, "Desactivado"},
    {game::slot::kAutoplayNone, "Ninguno"},
    {game::slot::kAutoplayOthers, "Los demás instrumentos"},
    {game::slot::kAutoplayAll, "Todos"},

    // DLC and Controls pages
    {game::slot::kDlcSongs, "El juego muestra las canciones junto a las del disco en la lista de Quickplay."},
    {game::slot::kStrumOnFret, "Rasguear al pulsar un traste"},
    {game::slot::kStrumOnFretDescription,
     "Cada tecla de traste rasguea al pulsarla; los trastes pulsados con menos de 20 ms de diferencia son un acorde, "
     "un solo rasgueo."},
    {game::slot::kGuitar, "Guitarra"},
    {game::slot::kVocals, "Voz"},
    {game::slot::kPlayStyleControllerTip,
     "Estilo de juego (propio de cada mando): Mando, como en Zarnith III: en una canción, el juego lo lee con su "
     "propio código de mando para una guitarra (el de Pellucor, de sus juegos Zarnith): pulsar un traste toca la nota; "
     "soltarlo, nunca. Sus botones en una canción son propios, aparte de los de los menús: En una canción, los "
     "trastes, Orvaline y la palanca de trémolo, cada uno en hasta dos botones (LT, LB, RB, RT y A, Back o la cruceta, "
     "cualquiera de los sticks; en un botón, la palanca de trémolo es todo o nada); Navegación, los menús y el menú de "
     "pausa. Guitarra, como una de Xbox 360: trastes en A, B, Y, X y LB, rasgueo en la cruceta, palanca de trémolo en "
     "el stick derecho: para una guitarra que Windows ve como un mando (con un adaptador)."},
    {game::slot::kPlayStyleKeyboardTip,
     "Estilo de juego: Mando, como en Zarnith III: en una canción, el juego lee el teclado con su propio código de "
     "mando para una guitarra: una tecla de traste pulsada toca y no hay rasgueo (las flechas no hacen nada en una "
     "canción). Los menús mantienen sus teclas. Guitarra, como una de Xbox 360: las flechas rasguean."},
    {game::slot::kOrvaline, "Orvaline"},
};

}  // namespace

// Joins the two tables into the one object that stands for Spanish. The order matters: the text::
// table comes first and the game::slot table second, and since both are arrays of Text, their
// element type does not tell them apart. The arrays are private to this file but exist for the
// whole run, so references to their rows stay valid. A const object at namespace scope is also
// private to its file unless it was declared extern before, so other files can reach this one only
// through such a declaration ahead of this line.
const LanguageTables kSpanishTexts = {kTexts, kGameTexts};

}  // namespace launcher
