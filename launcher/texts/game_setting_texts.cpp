/*
 * Holds what the player reads about each game setting, in five languages, and looks it up by the
 * setting's key. A constant table has one row for each setting, with the key and the five
 * translations side by side. While compiling, the table is checked against the lists of toggles
 * and choices, so a setting without texts, or texts without a setting, stop the build. At run time
 * TextsOf finds the row by key, turns the language into a position and returns a reference into
 * the table. Nothing here changes after compilation, so there is no setup and no order of calls to
 * keep.
 */
#include "launcher/texts/game_setting_texts.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "launcher/options/game_settings.h"
#include "launcher/texts/language.h"

namespace launcher::game {
namespace {

// One row of the table: a setting's key and its texts in each language. It stays a plain aggregate
// without constructors, because the rows are written with designated initializers and the table is
// constexpr. The languages are separate named members, not an array, so a row shows which language
// each block of text belongs to; the price is that TextsOf needs a list of member pointers to get
// from a number to a member. A further language therefore takes a member here, a text in each row
// and an entry in that list.
struct Translations {
  // Identifies the setting and must equal, character for character, the key in kToggles or
  // kChoices; upper and lower case count as different. It is never shown as a translation, so it
  // stays the same in all languages. Being a string_view, it compares by content and not by
  // address, which lets the compile-time checks and the search in TextsOf use the same projection
  // on this member. It refers to a string literal, which lives as long as the program.
  std::string_view key;
  // Designated initializers must follow the order of declaration, so each row gives english,
  // german, french, spanish, italian in this order; a row with french before german does not
  // compile. The order has no other effect: TextsOf reaches these members through its own list of
  // pointers. The checks below count keys only, so a language left out or left empty in a row is
  // not noticed by them and has to be looked for when a row is added.
  SettingTexts english, german, french, spanish, italian;
};

// The order of rows is free, since they are found by key. Long texts are adjacent literals that
// the compiler joins with nothing between, so each piece carries its own space at the break. Some
// rows add a last list with names for the setting's options; all five languages keep the same
// order there, so a position means the same option in each. Figures recur in five translations and
// must change together: 1.2 s at 150 % gives 1.8 s, and 1000 / 52 ms gives about 19 strums. Some
// texts quote another setting's title, as the hit window does with HOPO leniency.
constexpr Translations kTranslations[] = {
    {.key = "quor_fx_bloom",
     .english = {"Bloom", "The glow around lights and bright surfaces.",
                 "The halo of light around the stage's lights and the brightest surfaces. Off, the image is sharper "
                 "and flatter."},
     .german =
         {"Bloom", "Das Leuchten um Lichter und helle Flächen.",
          "Der Lichtschein um die Bühnenlichter und die hellsten Flächen. Aus: Das Bild ist schärfer und flacher."},
     .french = {"Bloom", "Le halo autour des lumières et des surfaces claires.",
                "Le halo de lumière autour des projecteurs de la scène et des surfaces les plus claires. Désactivé, "
                "l'image est plus nette et plus plate."},
     .spanish = {"Bloom", "El resplandor de las luces y las superficies claras.",
                 "El halo de luz alrededor de las luces del escenario y de las superficies más claras. Desactivado, la "
                 "imagen es más nítida y plana."},
     .italian = {"Bloom", "Il bagliore attorno alle luci e alle superfici chiare.",
                 "L'alone di luce attorno alle luci del palco e alle superfici più chiare. Off, l'immagine è più "
                 "nitida e piatta."}},
    {.key = "quor_fx_depth_of_field",
     .english = {"Depth of field", "The background blurred in some camera shots.",
                 "Blurs the background in some camera shots, as a camera's lens does. Off, everything stays sharp."},
     .german = {"Tiefenschärfe", "Der unscharfe Hintergrund in manchen Kameraaufnahmen.",
                "Zeigt den Hintergrund in manchen Kameraaufnahmen unscharf, wie das Objektiv einer Kamera. Aus: Alles "
                "bleibt scharf."},
     .french = {"Profondeur de champ", "L'arrière-plan flou de certains plans de caméra.",
                "Rend l'arrière-plan flou dans certains plans, comme l'objectif d'une caméra. Désactivé, tout reste "
                "net."},
     .spanish = {"Profundidad de campo", "El fondo desenfocado en algunos planos de cámara.",
                 "Desenfoca el fondo en algunos planos de cámara, como el objetivo de una cámara. Desactivado, todo "
                 "queda nítido."},
     .italian =
         {"Profondità di campo", "Lo sfondo sfocato in alcune inquadrature.",
          "Sfoca lo sfondo in alcune inquadrature, come l'obiettivo di una telecamera. Off, tutto resta nitido."}},
    {.key = "quor_fx_color",
     .english =
         {"Color looks", "The venues' black and white, sepia, negative and tinted looks.",
          "The looks the venues switch between during a song: black and white, sepia, photo negative, "
          "photocopy, posterized colors, tints and stronger contrast. Off, the scene keeps its own colors, in "
          "the televised show among the venues too, and the fades to black or white at a song's end go as well."},
     .german = {"Farblooks", "Die Looks der Auftrittsorte: schwarzweiß, sepia, negativ und getönt.",
                "Die Looks, zwischen denen die Auftrittsorte während eines Songs wechseln: schwarzweiß, sepia, "
                "Fotonegativ, Fotokopie, reduzierte Farben, Tönungen und stärkerer Kontrast. Aus: Die Szene behält "
                "ihre eigenen Farben, auch bei der Fernsehshow unter den Auftrittsorten, und die Blenden zu Schwarz "
                "oder Weiß am Ende eines Songs entfallen ebenfalls."},
     .french = {"Rendus de couleur", "Les rendus des salles : noir et blanc, sépia, négatif et teinté.",
                "Les rendus entre lesquels les salles alternent pendant un morceau : noir et blanc, sépia, négatif "
                "photo, photocopie, couleurs postérisées, teintes et contraste renforcé. Désactivé, la scène garde ses "
                "propres couleurs, même dans l'émission de télévision qui compte parmi les salles, et les fondus au "
                "noir ou au blanc en fin de morceau disparaissent aussi."},
     .spanish = {"Estilos de color", "Los estilos de los recintos: blanco y negro, sepia, negativo y tintado.",
                 "Los estilos entre los que cambian los recintos durante una canción: blanco y negro, sepia, negativo "
                 "fotográfico, fotocopia, colores posterizados, tintes y más contraste. Desactivado, la escena "
                 "mantiene sus propios colores, también en el programa de televisión que hay entre los recintos, y "
                 "desaparecen además los fundidos a negro o a blanco del final de las canciones."},
     .italian = {"Stili di colore", "Gli stili dei locali: bianco e nero, seppia, negativo e tinte.",
                 "Gli stili tra cui passano i locali durante un brano: bianco e nero, seppia, negativo fotografico, "
                 "fotocopia, colori posterizzati, tinte e contrasto più forte. Off, la scena mantiene i propri colori, "
                 "anche nello show televisivo che è tra i locali, e spariscono anche le dissolvenze a nero o a bianco "
                 "alla fine dei brani."}},
    {.key = "quor_fx_grain",
     .english = {"Film grain", "The grain over the image.", "A fine grain over the image, as on film or old video."},
     .german = {"Filmkorn", "Das Korn über dem Bild.", "Ein feines Korn über dem Bild, wie bei Film oder altem Video."},
     .french = {"Grain de pellicule", "Le grain sur l'image.",
                "Un grain fin sur l'image, comme sur un film ou une vieille vidéo."},
     .spanish = {"Grano de película", "El grano sobre la imagen.",
                 "Un grano fino sobre la imagen, como en el cine o en un vídeo antiguo."},
     .italian = {"Grana della pellicola", "La grana sull'immagine.",
                 "Una grana fine sull'immagine, come su pellicola o in un vecchio video."}},
    {.key = "quor_fx_trails",
     .english = {"Trails", "Ghost images left behind what moves, in some looks.",
                 "Some looks leave fading copies of what moves behind it, as an old video camera does. Off, there are "
                 "no trails."},
     .german = {"Nachzieheffekt", "Geisterbilder hinter allem, was sich bewegt, in manchen Looks.",
                "Manche Looks lassen verblassende Kopien von allem zurück, was sich bewegt, wie eine alte Videokamera. "
                "Aus: Nichts zieht nach."},
     .french = {"Traînées", "Les images fantômes derrière ce qui bouge, dans certains rendus.",
                "Certains rendus laissent derrière ce qui bouge des copies qui s'estompent, comme une vieille caméra "
                "vidéo. Désactivé, il n'y a pas de traînées."},
     .spanish = {"Estelas", "Imágenes fantasma detrás de lo que se mueve, en algunos estilos.",
                 "Algunos estilos dejan detrás de lo que se mueve copias que se desvanecen, como una cámara de vídeo "
                 "antigua. Desactivado, no hay estelas."},
     .italian = {"Scie", "Immagini fantasma dietro ciò che si muove, in alcuni stili.",
                 "Alcuni stili lasciano dietro ciò che si muove copie che svaniscono, come una vecchia videocamera. "
                 "Off, non ci sono scie."}},
    {.key = "quor_fx_low_fps",
     .english = {"Film frame rate", "Some looks update the stage only 30 times a second.",
                 "Some looks show the stage as film does: its picture changes only 30 times a second while the note "
                 "highway and the HUD stay smooth. Off, the stage moves at the full frame rate; it is then drawn in "
                 "every frame, more work for the processor and the graphics card."},
     .german = {"Film-Bildrate", "In manchen Looks ändert sich die Bühne nur 30-mal pro Sekunde.",
                "Manche Looks zeigen die Bühne wie im Film: Ihr Bild ändert sich nur 30-mal pro Sekunde, während "
                "Notenbahn und HUD flüssig bleiben. Aus: Die Bühne läuft mit der vollen Bildrate; sie wird dann in "
                "jedem Bild gerendert, was Prozessor und Grafikkarte stärker fordert."},
     .french = {"Cadence de cinéma", "Certains rendus n'actualisent la scène que 30 fois par seconde.",
                "Certains rendus montrent la scène comme au cinéma : son image ne change que 30 fois par seconde "
                "tandis que la piste de notes et le HUD restent fluides. Désactivé, la scène avance à la pleine "
                "fréquence d'images ; elle est alors calculée à chaque image, ce qui donne plus de travail au "
                "processeur et à la carte graphique."},
     .spanish = {"Cadencia de cine", "Algunos estilos actualizan el escenario solo 30 veces por segundo.",
                 "Algunos estilos muestran el escenario como en el cine: su imagen cambia solo 30 veces por segundo, "
                 "mientras que la pista de notas y el HUD siguen fluidos. Desactivado, el escenario se mueve a la tasa "
                 "de fotogramas completa; entonces se renderiza en cada fotograma, con más trabajo para el procesador "
                 "y la tarjeta gráfica."},
     .italian = {"Frame rate da cinema", "Alcuni stili aggiornano il palco solo 30 volte al secondo.",
                 "Alcuni stili mostrano il palco come al cinema: la sua immagine cambia solo 30 volte al secondo, "
                 "mentre la pista delle note e l'HUD restano fluidi. Off, il palco si muove al frame rate pieno; viene "
                 "quindi renderizzato in ogni fotogramma, con più lavoro per il processore e la scheda grafica."}},
    {.key = "quor_menu_bars",
     .english = {"Black bars in the menus",
                 "With an ultrawide format: the menus at 16:9, black at the sides; songs fill the screen.",
                 "With an image format wider than 16:9, the menus, the loading screens and the videos, made for 16:9, "
                 "are shown with black bars at the sides. From a song's intro the stage fills the whole screen. Off, "
                 "the menus fill the screen too; their art, made for 16:9, ends before the edges."},
     .german = {"Schwarze Balken in den Menüs",
                "Bei Ultrawide-Format: Menüs in 16:9, an den Seiten schwarz; Songs füllen den Bildschirm.",
                "Bei einem Bildformat breiter als 16:9 erscheinen Menüs, Ladebildschirme und Videos, die für 16:9 "
                "gemacht sind, mit schwarzen Balken an den Seiten. Ab dem Intro eines Songs füllt die Bühne den ganzen "
                "Bildschirm. Aus: Auch die Menüs füllen den Bildschirm; ihre für 16:9 gestalteten Grafiken enden vor "
                "dem Rand."},
     .french = {"Bandes noires dans les menus",
                "En ultra-large : menus en 16:9 entre des bandes noires ; les morceaux remplissent l'écran.",
                "Avec un format d'image plus large que le 16:9, les menus, les écrans de chargement et les vidéos, "
                "faits pour le 16:9, s'affichent avec des bandes noires sur les côtés. Dès l'introduction d'un "
                "morceau, la scène remplit tout l'écran. Désactivé, les menus remplissent aussi l'écran ; leurs "
                "illustrations, faites pour le 16:9, s'arrêtent avant les bords."},
     .spanish = {"Bandas negras en los menús",
                 "Con un formato ultrapanorámico: menús a 16:9, negro a los lados; las canciones llenan la pantalla.",
                 "Con un formato de imagen más ancho que 16:9, los menús, las pantallas de carga y los vídeos, hechos "
                 "para 16:9, se muestran con bandas negras a los lados. Desde la introducción de una canción, el "
                 "escenario llena toda la pantalla. Desactivado, los menús también llenan la pantalla; sus "
                 "ilustraciones, hechas para 16:9, terminan antes de los bordes."},
     .italian = {"Bande nere nei menu",
                 "Con un formato ultrawide: menu a 16:9, nero ai lati; i brani riempiono lo schermo.",
                 "Con un formato immagine più largo di 16:9, i menu, le schermate di caricamento e i video, fatti per "
                 "16:9, appaiono con bande nere ai lati. Dall'introduzione di un brano il palco riempie tutto lo "
                 "schermo. Off, anche i menu riempiono lo schermo; le loro illustrazioni, fatte per 16:9, finiscono "
                 "prima dei bordi."}},
    {.key = "quor_mic_monitor",
     .english = {"Your voice in the speakers", "The game plays the singer's voice back, as on the console.",
                 "Velloran: Corvenna plays what the microphone hears through the game's sound, as on the console. With "
                 "speakers, a sensitive microphone can hear itself and whistle (feedback): turn this off, or lower the "
                 "microphone's Gain (Controls). Singing and scoring do not change."},
     .german = {"Deine Stimme im Lautsprecher", "Das Spiel gibt die Stimme des Sängers wieder, wie auf der Konsole.",
                "Velloran: Corvenna spielt über den Ton des Spiels ab, was das Mikrofon hört, wie auf der Konsole. "
                "Über Lautsprecher kann sich ein empfindliches Mikrofon selbst hören und pfeifen (Rückkopplung): "
                "Schalte dies dann aus oder verringere die Verstärkung des Mikrofons (Steuerung). Gesang und Wertung "
                "ändern sich nicht."},
     .french = {"Votre voix dans les haut-parleurs", "Le jeu restitue la voix du chanteur, comme sur la console.",
                "Velloran: Corvenna restitue dans le son du jeu ce que capte le microphone, comme sur la console. Avec "
                "des haut-parleurs, un microphone sensible peut se capter lui-même et siffler (larsen) : désactivez "
                "ceci ou baissez le Gain du microphone (Commandes). Le chant et le score ne changent pas."},
     .spanish = {"Tu voz en los altavoces", "El juego reproduce la voz de quien canta, como en la consola.",
                 "Velloran: Corvenna reproduce en el sonido del juego lo que oye el micrófono, como en la consola. Con "
                 "altavoces, un micrófono sensible puede oírse a sí mismo y pitar (acople): desactiva esto o baja la "
                 "Ganancia del micrófono (Controles). Ni el canto ni la puntuación cambian."},
     .italian = {"La tua voce negli altoparlanti", "Il gioco riproduce la voce del cantante, come su console.",
                 "Velloran: Corvenna riproduce nel suono del gioco ciò che sente il microfono, come su console. Con "
                 "gli altoparlanti, un microfono sensibile può sentire se stesso e fischiare (effetto Larsen): "
                 "disattiva questa opzione o abbassa il Guadagno del microfono (Comandi). Il canto e il punteggio non "
                 "cambiano."}},
    {.key = "quor_highway_keep_speed",
     .english = {"Notes at the console's speed", "The notes reach the strike line as fast as at 100 %.",
                 "With a perspective other than 100 %, the notes take the same time to cross the highway, so they "
                 "reach the strike line slower below 100 % (about a sixth slower at 75 %) and faster above it. On, the "
                 "time on the highway changes with the perspective so they reach it at the console's speed: below 100 "
                 "% each note shows for less time (on Expert 1.01 s instead of 1.2 at 75 %; a longer highway gives it "
                 "back), above 100 % for longer. The game's Hyperspeed works on top of it as usual. Off, the console's "
                 "times."},
     .german = {"Noten im Tempo der Konsole", "Die Noten erreichen die Trefferlinie so schnell wie bei 100 %.",
                "Bei einer anderen Perspektive als 100 % brauchen die Noten für die Notenbahn gleich lang, erreichen "
                "die Trefferlinie also unter 100 % langsamer (bei 75 % um etwa ein Sechstel) und darüber schneller. "
                "Ein: Die Zeit auf der Notenbahn ändert sich mit der Perspektive, sodass die Noten im Tempo der "
                "Konsole ankommen: Unter 100 % ist jede Note kürzer zu sehen (auf Experte bei 75 % 1,01 s statt 1,2; "
                "eine längere Notenbahn gleicht das aus), über 100 % länger. Hyperspeed im Spiel wirkt wie gewohnt "
                "zusätzlich. Aus: die Zeiten der Konsole."},
     .french = {"Notes à la vitesse de la console", "Les notes arrivent à la ligne de frappe aussi vite qu'à 100 %.",
                "Avec une perspective autre que 100 %, les notes mettent le même temps à parcourir la piste ; elles "
                "arrivent donc plus lentement à la ligne de frappe en dessous de 100 % (d'environ un sixième à 75 %) "
                "et plus vite au-dessus. Activé, le temps de parcours change avec la perspective pour qu'elles "
                "arrivent à la vitesse de la console : en dessous de 100 %, chaque note est visible moins longtemps "
                "(en Expert, 1,01 s au lieu de 1,2 à 75 % ; une piste plus longue le compense), au-dessus de 100 %, "
                "plus longtemps. L'Hyperspeed du jeu s'y ajoute comme d'habitude. Désactivé, les temps de la console."},
     .spanish = {"Notas a la velocidad de la consola",
                 "Las notas llegan a la línea de golpeo tan rápido como al 100 %.",
                 "Con una perspectiva distinta del 100 %, las notas tardan lo mismo en recorrer la pista, así que "
                 "llegan a la línea de golpeo más despacio por debajo del 100 % (alrededor de un sexto al 75 %) y más "
                 "deprisa por encima. Activado, el tiempo en la pista cambia con la perspectiva para que lleguen a la "
                 "velocidad de la consola: por debajo del 100 % cada nota se ve menos tiempo (en Experto, 1,01 s en "
                 "lugar de 1,2 al 75 %; una pista más larga lo compensa) y por encima, más. La hipervelocidad del "
                 "juego (Hyperspeed) se suma como siempre. Desactivado, los tiempos de la consola."},
     .italian = {"Note alla velocità della console", "Le note raggiungono la linea di battuta veloci come al 100 %.",
                 "Con una prospettiva diversa dal 100 % le note impiegano lo stesso tempo a percorrere la pista, "
                 "quindi raggiungono la linea di battuta più lentamente sotto il 100 % (di circa un sesto al 75 %) e "
                 "più velocemente sopra. On, il tempo sulla pista cambia con la prospettiva, così arrivano alla "
                 "velocità della console: sotto il 100 % ogni nota si vede per meno tempo (in Esperto 1,01 s invece di "
                 "1,2 al 75 %; una pista più lunga lo restituisce), sopra il 100 % più a lungo. L'Hyperspeed del gioco "
                 "si aggiunge come sempre. Off, i tempi della console."}},
    {.key = "quor_no_strum_limit",
     .english = {"No strum limit", "Every strum counts, however fast you strum.",
                 "On the console a strum within 52 ms of the last one is dropped, so the game reads at most about 19 "
                 "strums a second (15 at 60 FPS, where the frames round it to 67 ms): fast alternate strumming loses "
                 "notes. On, every strum counts. A strum bar's bounce that hits nothing is still forgiven, as on the "
                 "console; one that lands on a note counts as a strum. Off, as on the console."},
     .german = {"Kein Anschlaglimit", "Jeder Anschlag zählt, egal wie schnell du anschlägst.",
                "Auf der Konsole entfällt ein Anschlag, der weniger als 52 ms nach dem letzten kommt. Das Spiel liest "
                "also höchstens etwa 19 Anschläge pro Sekunde (15 bei 60 FPS, wo die Bilder es auf 67 ms aufrunden), "
                "und bei schnellem Wechselschlag gehen Noten verloren. Ein: Jeder Anschlag zählt. Das Nachfedern der "
                "Anschlagleiste, das nichts trifft, wird weiter verziehen, wie auf der Konsole; trifft es eine Note, "
                "gilt es als Anschlag. Aus: wie auf der Konsole."},
     .french = {"Grattage sans limite", "Chaque grattage compte, aussi vite que vous grattiez.",
                "Sur la console, un grattage à moins de 52 ms du précédent est ignoré ; le jeu n'en lit donc "
                "qu'environ 19 par seconde (15 à 60 FPS, où les images l'arrondissent à 67 ms) et un aller-retour "
                "rapide perd des notes. Activé, chaque grattage compte. Un rebond de la barre qui ne touche rien est "
                "toujours pardonné, comme sur la console ; s'il tombe sur une note, il compte comme un grattage. "
                "Désactivé, comme sur la console."},
     .spanish = {"Sin límite de rasgueo", "Cada rasgueo cuenta, por muy rápido que rasguees.",
                 "En la consola se descarta un rasgueo que llega menos de 52 ms después del anterior, así que el juego "
                 "lee como mucho unos 19 por segundo (15 a 60 FPS, donde los fotogramas lo redondean a 67 ms) y el "
                 "rasgueo alterno rápido pierde notas. Activado, cada rasgueo cuenta. El rebote de la barra de rasgueo "
                 "que no acierta nada se sigue perdonando, como en la consola; si cae en una nota, cuenta como "
                 "rasgueo. Desactivado, como en la consola."},
     .italian = {"Nessun limite di plettrata", "Ogni plettrata conta, per quanto veloce tu sia.",
                 "Sulla console una plettrata entro 52 ms dalla precedente viene scartata, quindi il gioco ne legge al "
                 "massimo circa 19 al secondo (15 a 60 FPS, dove i fotogrammi lo arrotondano a 67 ms): la plettrata "
                 "alternata veloce perde note. On, ogni plettrata conta. Un rimbalzo della barra del plettro che non "
                 "colpisce nulla viene comunque perdonato, come su console; se cade su una nota, conta come plettrata. "
                 "Off, come su console."}},
    {.key = "quor_infinite_front_end",
     .english = {"Infinite front-end", "HOPOs fretted early count as they enter the hit window.",
                 "As in Krosmet and Jesmoor: hold the fret of a hammer-on or pull-off before it reaches the strike "
                 "line and it counts as soon as it enters the hit window, without pressing it again at the right "
                 "moment. The game's own rules stay: the note before it must have been hit, and after a miss or an "
                 "overstrum the next HOPO must be strummed. Off, as on the console, the fret must be pressed while the "
                 "note is inside the window."},
     .german = {"HOPOs beliebig früh greifen", "Früh gegriffene HOPOs zählen, sobald sie ins Trefferfenster kommen.",
                "Wie in Krosmet und Jesmoor: Halte den Bund eines Hammer-ons oder Pull-offs, bevor er die Trefferlinie "
                "erreicht, und er zählt, sobald er ins Trefferfenster kommt, ohne dass du im richtigen Moment noch "
                "einmal drücken musst. Die Regeln des Spiels bleiben: Die Note davor muss getroffen sein, und nach "
                "einer verpassten Note oder einem Fehlanschlag muss der nächste HOPO angeschlagen werden. Aus: Wie auf "
                "der Konsole muss der Bund gedrückt werden, während die Note im Fenster ist."},
     .french = {"Frettes anticipées à volonté",
                "Les HOPO frettés tôt comptent dès leur entrée dans la fenêtre de frappe.",
                "Comme dans Krosmet et Jesmoor : tenez la frette d'un hammer-on ou d'un pull-off avant qu'il "
                "n'atteigne la ligne de frappe et il compte dès son entrée dans la fenêtre de frappe, sans que vous "
                "ayez à appuyer de nouveau au bon moment. Les règles du jeu demeurent : la note précédente doit être "
                "réussie et, après une note manquée ou un grattage en trop, le HOPO suivant doit être gratté. "
                "Désactivé, comme sur la console, il faut appuyer sur la frette pendant que la note est dans la "
                "fenêtre."},
     .spanish = {"HOPO por adelantado sin límite",
                 "Los HOPO pisados antes de tiempo cuentan al entrar en la ventana de acierto.",
                 "Como en Krosmet y Jesmoor: pisa el traste de un hammer-on o pull-off antes de que llegue a la línea "
                 "de golpeo y contará en cuanto entre en la ventana de acierto, sin volver a pulsarlo en el momento "
                 "justo. Las reglas del juego se mantienen: hay que haber acertado la nota anterior y, tras un fallo o "
                 "un rasgueo de más, hay que rasguear el siguiente HOPO. Desactivado, como en la consola, hay que "
                 "pulsar el traste mientras la nota está dentro de la ventana."},
     .italian = {"HOPO in anticipo senza limiti",
                 "Gli HOPO premuti presto contano appena entrano nella finestra di tempismo.",
                 "Come in Krosmet e Jesmoor: tieni il tasto di un hammer-on o pull-off prima che raggiunga la linea di "
                 "battuta e conta appena entra nella finestra di tempismo, senza premerlo di nuovo al momento giusto. "
                 "Le regole del gioco restano: la nota precedente dev'essere stata presa e, dopo un errore o una "
                 "plettrata di troppo, l'HOPO successivo va plettrato. Off, come su console, il tasto va premuto "
                 "mentre la nota è dentro la finestra."}},
    {.key = "quor_anti_ghosting",
     .english = {"Hammer-on lock", "A wrong fret inside a HOPO's window means it must be strummed.",
                 "Velloran: Corvenna's anti-ghosting: pressing a fret that is not the HOPO's while it is inside the "
                 "hit window locks its hammer-on, and the note must then be strummed. On, as on the console. Off, a "
                 "wrong fret never locks it, as with Jesmoor's anti-ghosting off."},
     .german = {"Hammer-on-Sperre", "Nach einem falschen Bund im Fenster eines HOPOs muss er angeschlagen werden.",
                "Das Anti-Ghosting von Velloran: Corvenna: Drückst du einen falschen Bund, während ein HOPO im "
                "Trefferfenster ist, wird sein Hammer-on gesperrt, und die Note muss angeschlagen werden. Ein: wie auf "
                "der Konsole. Aus: Ein falscher Bund sperrt ihn nie, wie bei Jesmoor ohne Anti-Ghosting."},
     .french = {"Verrou de hammer-on", "Une mauvaise frette dans la fenêtre d'un HOPO oblige à le gratter.",
                "L'anti-ghosting de Velloran: Corvenna : appuyer sur une autre frette que celle du HOPO pendant qu'il "
                "est dans la fenêtre de frappe verrouille son hammer-on, et la note doit alors être grattée. Activé, "
                "comme sur la console. Désactivé, une mauvaise frette ne le verrouille jamais, comme dans Jesmoor sans "
                "anti-ghosting."},
     .spanish = {"Bloqueo de hammer-on", "Un traste equivocado en la ventana de un HOPO obliga a rasguearlo.",
                 "El anti-ghosting de Velloran: Corvenna: pulsar un traste que no es el del HOPO mientras está en la "
                 "ventana de acierto bloquea su hammer-on, y entonces hay que rasguear la nota. Activado, como en la "
                 "consola. Desactivado, un traste equivocado nunca lo bloquea, como en Jesmoor sin anti-ghosting."},
     .italian = {"Blocco degli hammer-on", "Un tasto sbagliato nella finestra di un HOPO obbliga a plettrarlo.",
                 "L'anti-ghosting di Velloran: Corvenna: premere un tasto che non è quello dell'HOPO mentre si trova "
                 "nella finestra di tempismo blocca il suo hammer-on, e la nota va allora plettrata. On, come su "
                 "console. Off, un tasto sbagliato non lo blocca mai, come in Jesmoor senza anti-ghosting."}},
    {.key = "quor_overstrum_keeps_sustain",
     .english = {"Overstrum keeps the sustain", "Strumming during a long note does not end it.",
                 "On the console an overstrum (a strum with no note to hit) while you hold a long note ends it, and "
                 "you lose its remaining points. On, the long note goes on; the overstrum still breaks your streak. "
                 "Guitar and bass. Off, as on the console."},
     .german = {"Note hält trotz Fehlanschlag", "Ein Anschlag während einer langen Note beendet sie nicht.",
                "Auf der Konsole beendet ein Fehlanschlag (ein Anschlag, der keine Note trifft) eine lange Note, die "
                "du gerade hältst, und du verlierst ihre restlichen Punkte. Ein: Die lange Note läuft weiter; der "
                "Fehlanschlag beendet trotzdem deine Serie. Für Gitarre und Bass. Aus: wie auf der Konsole."},
     .french = {"Note tenue malgré un grattage en trop", "Gratter pendant une note longue ne l'arrête pas.",
                "Sur la console, un grattage en trop (sans note à frapper) pendant que vous tenez une note longue "
                "l'arrête, et vous perdez ses points restants. Activé, la note longue continue ; le grattage en trop "
                "interrompt tout de même votre série. Guitare et basse. Désactivé, comme sur la console."},
     .spanish = {"Un rasgueo de más no corta la nota", "Rasguear durante una nota larga no la termina.",
                 "En la consola, un rasgueo de más (sin ninguna nota que acertar) mientras mantienes una nota larga la "
                 "termina, y pierdes los puntos que le quedaban. Activado, la nota larga continúa; el rasgueo de más "
                 "sigue rompiendo tu racha. Guitarra y bajo. Desactivado, como en la consola."},
     .italian = {"La nota regge a una plettrata di troppo", "Plettrare durante una nota lunga non la interrompe.",
                 "Sulla console una plettrata di troppo (senza una nota da colpire) mentre tieni una nota lunga la "
                 "interrompe, e perdi i punti che restavano. On, la nota lunga continua; la plettrata di troppo "
                 "interrompe comunque la tua serie. Chitarra e basso. Off, come su console."}},
    {.key = "quor_chord_hopos",
     .english = {"HOPOs on chords", "Chords close together can be hammered too.",
                 "The developers' option chord_hopos, left in the game: any note close enough to the one before (the "
                 "song's HOPO threshold) whose frets differ from it is a HOPO, chords included. It applies when the "
                 "song loads. Off, as on the console: only single notes that share no fret with the previous one."},
     .german = {"HOPOs bei Akkorden", "Auch dicht folgende Akkorde brauchen keinen Anschlag.",
                "Die Entwickleroption chord_hopos, die im Spiel verblieben ist: Jede Note, die dicht genug auf die "
                "vorige folgt (HOPO-Schwelle des Songs) und andere Bünde hat, ist ein HOPO, auch Akkorde. Gilt, sobald "
                "der Song geladen wird. Aus: Wie auf der Konsole sind es nur einzelne Noten, die keinen Bund mit der "
                "vorigen teilen."},
     .french = {"HOPO sur les accords", "Les accords rapprochés se jouent aussi sans gratter.",
                "L'option de développement chord_hopos, restée dans le jeu : toute note assez proche de la précédente "
                "(seuil de HOPO du morceau) et dont les frettes diffèrent est un HOPO, accords compris. S'applique au "
                "chargement du morceau. Désactivé, comme sur la console : seulement les notes simples sans frette "
                "commune avec la précédente."},
     .spanish = {"HOPO en acordes", "Los acordes muy seguidos también se tocan sin rasguear.",
                 "La opción de desarrollo chord_hopos, que quedó en el juego: toda nota lo bastante cercana a la "
                 "anterior (el umbral de HOPO de la canción) y con trastes distintos es un HOPO, acordes incluidos. Se "
                 "aplica al cargar la canción. Desactivado, como en la consola: solo notas sueltas que no comparten "
                 "traste con la anterior."},
     .italian = {"HOPO sugli accordi", "Anche gli accordi ravvicinati si suonano senza plettrare.",
                 "L'opzione degli sviluppatori chord_hopos, rimasta nel gioco: ogni nota abbastanza vicina alla "
                 "precedente (la soglia HOPO del brano) e con tasti diversi è un HOPO, accordi compresi. Si applica "
                 "quando il brano viene caricato. Off, come su console: solo note singole che non hanno tasti in "
                 "comune con la precedente."}},
    {.key = "quor_skip_intro",
     .english = {"Skip the intro videos", "The logos end once loaded; no intro movie.",
                 "At each start the game shows its logos while it loads, then its intro movie. With this on, the logos "
                 "end as soon as the game has loaded and the intro movie is not played: the title screen comes right "
                 "away."},
     .german = {"Intro-Videos überspringen", "Die Logos enden nach dem Laden; kein Intro-Film.",
                "Bei jedem Start zeigt das Spiel beim Laden seine Logos und danach den Intro-Film. Ein: Die Logos "
                "enden, sobald das Spiel geladen ist, und der Intro-Film entfällt: Der Titelbildschirm kommt sofort."},
     .french = {"Passer les vidéos d'introduction", "Les logos s'arrêtent une fois le jeu chargé ; pas de film.",
                "À chaque démarrage, le jeu affiche ses logos pendant qu'il charge, puis son film d'introduction. "
                "Activé, les logos s'arrêtent dès que le jeu est chargé et le film n'est pas joué : l'écran titre "
                "arrive tout de suite."},
     .spanish = {"Omitir los vídeos de introducción", "Los logotipos acaban al terminar la carga; sin vídeo.",
                 "En cada inicio, el juego muestra sus logotipos mientras carga y después su vídeo de introducción. "
                 "Activado, los logotipos acaban en cuanto el juego se ha cargado y el vídeo no se reproduce: la "
                 "pantalla de título aparece enseguida."},
     .italian = {"Salta i video introduttivi", "I loghi finiscono a gioco caricato; niente filmato.",
                 "A ogni avvio il gioco mostra i suoi loghi mentre carica, poi il filmato introduttivo. On, i loghi "
                 "finiscono appena il gioco è caricato e il filmato non viene riprodotto: la schermata del titolo "
                 "arriva subito."}},
    {.key = "quor_highway_scale",
     .english = {"Highway scale", "The note highway's size when you play alone.",
                 "Makes the note highway smaller or larger when you play alone, anchored at the strike line. At 80 % "
                 "more of the stage shows around it. 100 % is the console's size; with two or more players the game's "
                 "own sizes stay."},
     .german = {"Größe der Notenbahn", "Wie groß die Notenbahn ist, wenn du allein spielst.",
                "Macht die Notenbahn kleiner oder größer, wenn du allein spielst; die Trefferlinie bleibt an ihrem "
                "Platz. Bei 80 % ist mehr von der Bühne zu sehen. 100 % ist die Größe der Konsole; ab zwei Spielern "
                "gelten die Größen des Spiels."},
     .french = {"Taille de la piste", "La taille de la piste de notes quand vous jouez seul.",
                "Rend la piste de notes plus petite ou plus grande quand vous jouez seul ; la ligne de frappe ne bouge "
                "pas. À 80 %, on voit davantage la scène autour. 100 % est la taille de la console ; à deux joueurs ou "
                "plus, les tailles du jeu s'appliquent."},
     .spanish = {"Tamaño de la pista", "El tamaño de la pista de notas cuando juegas en solitario.",
                 "Hace la pista de notas más pequeña o más grande cuando juegas en solitario; la línea de golpeo no se "
                 "mueve. Al 80 % se ve más escenario a su alrededor. El 100 % es el tamaño de la consola; con dos o "
                 "más jugadores se mantienen los tamaños del juego."},
     .italian = {"Dimensione della pista", "La dimensione della pista delle note quando giochi da solo.",
                 "Rende la pista delle note più piccola o più grande quando giochi da solo; la linea di battuta resta "
                 "ferma. All'80 % si vede più palco intorno. Il 100 % è la dimensione della console; con due o più "
                 "giocatori restano le dimensioni del gioco."}},
    {.key = "quor_highway_length",
     .english = {"Highway length", "Notes seen earlier, from further away.",
                 "Shows each note that much earlier, as in Krosmet: the console's highway continues beyond its far end "
                 "in its own perspective, so it gets a little taller and the extra notes come from further away, while "
                 "every note still reaches the strike line at the same speed. On Expert a note normally shows 1.2 s "
                 "before you play it; at 150 %, 1.8 s. The timing to hit the notes does not change. It applies to "
                 "every player; it stops where the highway's lanes end: 150 % with one player, 131 % with two, 109 % "
                 "with three. 100 % is the console's highway."},
     .german = {"Länge der Notenbahn", "Noten früher sehen, von weiter hinten.",
                "Zeigt jede Note entsprechend früher, wie in Krosmet: Die Notenbahn der Konsole geht über ihr Ende "
                "hinaus in ihrer eigenen Perspektive weiter. Sie wird also etwas höher, und die zusätzlichen Noten "
                "kommen von weiter hinten, während jede Note die Trefferlinie im selben Tempo erreicht. Auf Experte "
                "ist eine Note normalerweise 1,2 s zu sehen, bevor du sie spielst, bei 150 % 1,8 s. Das Timing der "
                "Treffer ändert sich nicht. Gilt für alle Spieler und endet, wo die Spuren der Notenbahn enden: 150 % "
                "mit einem Spieler, 131 % mit zwei, 109 % mit drei. 100 % ist die Notenbahn der Konsole."},
     .french = {"Longueur de la piste", "Des notes visibles plus tôt, de plus loin.",
                "Montre chaque note d'autant plus tôt, comme dans Krosmet : la piste de la console se prolonge au-delà "
                "de son extrémité, dans sa propre perspective. Elle devient donc un peu plus haute et les notes "
                "supplémentaires arrivent de plus loin, tandis que chaque note atteint la ligne de frappe à la même "
                "vitesse. En Expert, une note est normalement visible 1,2 s avant d'être jouée ; à 150 %, 1,8 s. Le "
                "moment où frapper les notes ne change pas. Vaut pour tous les joueurs et s'arrête où finissent les "
                "couloirs de la piste : 150 % avec un joueur, 131 % avec deux, 109 % avec trois. 100 % est la piste de "
                "la console."},
     .spanish = {"Longitud de la pista", "Notas visibles antes, desde más lejos.",
                 "Muestra cada nota antes en esa proporción, como en Krosmet: la pista de la consola continúa más allá "
                 "de su extremo en su propia perspectiva, así que gana algo de altura y las notas adicionales vienen "
                 "de más lejos, mientras que cada nota sigue llegando a la línea de golpeo a la misma velocidad. En "
                 "Experto, una nota suele verse 1,2 s antes de tocarla; al 150 %, 1,8 s. El momento de acertar las "
                 "notas no cambia. Se aplica a todos los jugadores y termina donde acaban los carriles de la pista: "
                 "150 % con un jugador, 131 % con dos, 109 % con tres. El 100 % es la pista de la consola."},
     .italian = {"Lunghezza della pista", "Note visibili prima, da più lontano.",
                 "Mostra ogni nota di altrettanto in anticipo, come in Krosmet: la pista della console prosegue oltre "
                 "la sua estremità nella propria prospettiva, quindi diventa un po' più alta e le note in più arrivano "
                 "da più lontano, mentre ogni nota raggiunge comunque la linea di battuta alla stessa velocità. In "
                 "Esperto una nota si vede di norma 1,2 s prima di suonarla; al 150 %, 1,8 s. Il momento in cui "
                 "colpire le note non cambia. Vale per tutti i giocatori e si ferma dove finiscono le corsie della "
                 "pista: 150 % con un giocatore, 131 % con due, 109 % con tre. Il 100 % è la pista della console."}},
    {.key = "quor_highway_perspective",
     .english = {"Highway perspective", "How tilted the highway looks: flatter or steeper.",
                 "The highway's perspective, as if the camera looked from farther away (below 100 %: the far end wider "
                 "and its notes larger, more of the highway easy to read) or closer (above 100 %: the far end narrower "
                 "and more compressed); the strike line stays where it is, as wide. The notes take the same time to "
                 "cross the highway, so below 100 % they move slower near the strike line (about a sixth slower at 75 "
                 "%) and above 100 % faster: the switch under it keeps the console's speed. The length above continues "
                 "the same perspective. 100 % is the console's."},
     .german = {"Perspektive der Notenbahn", "Wie geneigt die Notenbahn wirkt: flacher oder steiler.",
                "Die Perspektive der Notenbahn, als blickte die Kamera aus größerer Entfernung (unter 100 %: das "
                "hintere Ende breiter und seine Noten größer, mehr von der Notenbahn gut lesbar) oder aus der Nähe "
                "(über 100 %: das hintere Ende schmaler und gedrängter); die Trefferlinie bleibt, wo sie ist, und so "
                "breit, wie sie ist. Die Noten brauchen für die Notenbahn gleich lang, sind also unter 100 % nahe der "
                "Trefferlinie langsamer (bei 75 % um etwa ein Sechstel) und über 100 % schneller: Der Schalter "
                "darunter behält das Tempo der Konsole bei. Die Länge weiter oben setzt dieselbe Perspektive fort. "
                "100 % ist die der Konsole."},
     .french = {"Perspective de la piste", "L'inclinaison de la piste : plus à plat ou plus redressée.",
                "La perspective de la piste, comme si la caméra regardait de plus loin (en dessous de 100 % : "
                "l'extrémité plus large et ses notes plus grandes, une plus grande partie de la piste facile à lire) "
                "ou de plus près (au-dessus de 100 % : l'extrémité plus étroite et plus resserrée) ; la ligne de "
                "frappe garde sa place et sa largeur. Les notes mettent le même temps à parcourir la piste : en "
                "dessous de 100 %, elles sont donc plus lentes près de la ligne de frappe (d'environ un sixième à "
                "75 %), et au-dessus plus rapides ; l'option juste en dessous conserve la vitesse de la console. La "
                "longueur réglée plus haut prolonge la même perspective. 100 % est celle de la console."},
     .spanish = {"Perspectiva de la pista", "Lo inclinada que se ve la pista: más tumbada o más vertical.",
                 "La perspectiva de la pista, como si la cámara mirara desde más lejos (por debajo del 100 %: el "
                 "extremo más ancho y sus notas más grandes, con más pista fácil de leer) o desde más cerca (por "
                 "encima del 100 %: el extremo más estrecho y comprimido); la línea de golpeo se queda donde está, "
                 "igual de ancha. Las notas tardan lo mismo en recorrer la pista, así que por debajo del 100 % van más "
                 "despacio cerca de la línea de golpeo (alrededor de un sexto al 75 %) y por encima, más deprisa: el "
                 "interruptor de debajo mantiene la velocidad de la consola. La longitud de más arriba continúa la "
                 "misma perspectiva. El 100 % es la de la consola."},
     .italian = {"Prospettiva della pista", "Quanto appare inclinata la pista: più piatta o più ripida.",
                 "La prospettiva della pista, come se la telecamera guardasse da più lontano (sotto il 100 %: "
                 "l'estremità più larga e le sue note più grandi, più pista facile da leggere) o da più vicino (sopra "
                 "il 100 %: l'estremità più stretta e compressa); la linea di battuta resta dov'è, larga uguale. Le "
                 "note impiegano lo stesso tempo a percorrere la pista, quindi sotto il 100 % sono più lente vicino "
                 "alla linea di battuta (di circa un sesto al 75 %) e sopra più veloci: l'interruttore qui sotto "
                 "mantiene la velocità della console. La lunghezza qui sopra prosegue la stessa prospettiva. Il 100 % "
                 "è quella della console."}},
    {.key = "quor_hit_window",
     .english = {"Hit window",
                 "How early or late a note can be hit.",
                 "The time around each note in which a strum or a hammer-on hits it, for guitar, bass and drums (the "
                 "vocals have their own). Original is Velloran: Corvenna's: 100 ms before and after. Nimbrell gives 16 "
                 "ms more before the note; Jesmoor's is narrower, 70 ms each side; Wide is 130 ms. Hammer-ons keep "
                 "their extra margin after the window (HOPO leniency, below). Unless it is Original, scores are not "
                 "comparable with the console's.",
                 {"Original (-100 / +100 ms)", "Nimbrell (-116 / +100 ms)", "Jesmoor (-70 / +70 ms)",
                  "Wide (-130 / +130 ms)"}},
     .german = {"Trefferfenster",
                "Wie früh oder spät eine Note getroffen werden kann.",
                "Die Zeit um jede Note, in der ein Anschlag oder Hammer-on sie trifft, für Gitarre, Bass und "
                "Schlagzeug (der Gesang hat seine eigene). Original ist das Fenster von Velloran: Corvenna: 100 ms "
                "davor und danach. Nimbrell gibt vor der Note 16 ms mehr; Jesmoor ist enger, 70 ms auf jeder Seite; "
                "Weit sind 130 ms. Hammer-ons behalten ihre zusätzliche Zeit nach dem Fenster (Toleranz bei HOPOs, "
                "weiter unten). Außer bei Original sind die Punktzahlen nicht mit denen der Konsole vergleichbar.",
                {"Original (-100 / +100 ms)", "Nimbrell (-116 / +100 ms)", "Jesmoor (-70 / +70 ms)",
                 "Weit (-130 / +130 ms)"}},
     .french = {"Fenêtre de frappe",
                "L'avance ou le retard permis pour frapper une note.",
                "Le temps autour de chaque note pendant lequel un grattage ou un hammer-on la frappe, pour la guitare, "
                "la basse et la batterie (le chant a le sien). « Original » est celui de Velloran: Corvenna : 100 ms "
                "avant et après. Nimbrell donne 16 ms de plus avant la note ; Jesmoor est plus strict, 70 ms de chaque "
                "côté ; « Large », c'est 130 ms. Les hammer-ons gardent leur marge supplémentaire après la fenêtre "
                "(Tolérance de HOPO, plus bas). En dehors d'« Original », les scores ne sont pas comparables à ceux de "
                "la console.",
                {"Original (-100 / +100 ms)", "Nimbrell (-116 / +100 ms)", "Jesmoor (-70 / +70 ms)",
                 "Large (-130 / +130 ms)"}},
     .spanish = {"Ventana de acierto",
                 "Cuánto puedes adelantarte o retrasarte en una nota.",
                 "El tiempo alrededor de cada nota en el que un rasgueo o un hammer-on la acierta, para guitarra, bajo "
                 "y batería (la voz tiene el suyo). «Original» es el de Velloran: Corvenna: 100 ms antes y después. "
                 "Nimbrell da 16 ms más antes de la nota; el de Jesmoor es más estrecho, 70 ms a cada lado; «Amplia» "
                 "son 130 ms. Los hammer-on conservan su margen adicional después de la ventana (Margen de HOPO, más "
                 "abajo). Salvo con «Original», las puntuaciones no son comparables con las de la consola.",
                 {"Original (-100 / +100 ms)", "Nimbrell (-116 / +100 ms)", "Jesmoor (-70 / +70 ms)",
                  "Amplia (-130 / +130 ms)"}},
     .italian = {"Finestra di tempismo",
                 "Quanto puoi anticipare o ritardare una nota.",
                 "Il tempo attorno a ogni nota in cui una plettrata o un hammer-on la colpisce, per chitarra, basso e "
                 "batteria (la voce ha il suo). «Originale» è quello di Velloran: Corvenna: 100 ms prima e dopo. "
                 "Nimbrell dà 16 ms in più prima della nota; Jesmoor è più stretto, 70 ms per lato; «Ampia» è 130 ms. "
                 "Gli hammer-on mantengono il loro margine in più dopo la finestra (Tolleranza degli HOPO, più sotto). "
                 "Se non è «Originale», i punteggi non sono confrontabili con quelli della console.",
                 {"Originale (-100 / +100 ms)", "Nimbrell (-116 / +100 ms)", "Jesmoor (-70 / +70 ms)",
                  "Ampia (-130 / +130 ms)"}}},
    {.key = "quor_sustain_leniency_ms",
     .english = {"Sustain drop leniency",
                 "How long a long note forgives letting go of its fret.",
                 "As in Krosmet: when you let go of a long note's fret, the note goes on for this long as if you still "
                 "held it. Let go a moment early to reach the next note, or lift a finger for an instant, and the "
                 "sustain is not dropped; press the fret again within it and the sustain goes on; if the note ends "
                 "within it, it counts as held to the end. While it forgives, the note keeps scoring as if held. Off "
                 "(0), as on the console, a sustain ends the moment you let go.",
                 {"Off"}},
     .german = {"Toleranz beim Halten",
                "Wie lange eine lange Note verzeiht, dass du den Bund loslässt.",
                "Wie in Krosmet: Wenn du den Bund einer langen Note loslässt, läuft sie so lange weiter, als hieltest "
                "du ihn noch. Lass kurz vorher los, um die nächste Note zu erreichen, oder heb einen Finger für einen "
                "Augenblick: Die Note reißt nicht ab. Drückst du den Bund innerhalb dieser Zeit wieder, geht sie "
                "weiter; endet die Note innerhalb dieser Zeit, gilt sie als bis zum Ende gehalten. Solange verziehen "
                "wird, zählt die Note Punkte wie gehalten. Aus (0): Wie auf der Konsole endet sie in dem Moment, in "
                "dem du loslässt.",
                {"Aus"}},
     .french = {"Tolérance de note tenue",
                "Combien de temps une note longue pardonne une frette relâchée.",
                "Comme dans Krosmet : quand vous relâchez la frette d'une note longue, elle continue pendant ce temps "
                "comme si vous la teniez encore. Relâchez un instant trop tôt pour atteindre la note suivante, ou "
                "levez un doigt brièvement, et la note n'est pas perdue ; appuyez de nouveau sur la frette dans ce "
                "délai et elle continue ; si elle se termine dans ce délai, elle compte comme tenue jusqu'au bout. "
                "Pendant cette tolérance, elle rapporte des points comme si vous la teniez. Désactivé (0), comme sur "
                "la console, elle s'arrête dès que vous relâchez.",
                {"Désactivée"}},
     .spanish = {"Margen al soltar notas largas",
                 "Cuánto tiempo perdona una nota larga que sueltes su traste.",
                 "Como en Krosmet: cuando sueltas el traste de una nota larga, sigue durante este tiempo como si aún "
                 "lo mantuvieras. Suelta un instante antes para llegar a la nota siguiente, o levanta un dedo un "
                 "momento, y la nota no se pierde; vuelve a pulsar el traste dentro de ese tiempo y la nota continúa; "
                 "si termina dentro de él, cuenta como mantenida hasta el final. Mientras perdona, la nota sigue "
                 "puntuando como si la mantuvieras. Desactivado (0), como en la consola, termina en cuanto sueltas.",
                 {"Desactivado"}},
     .italian = {"Tolleranza delle note lunghe",
                 "Per quanto una nota lunga perdona il tasto rilasciato.",
                 "Come in Krosmet: quando rilasci il tasto di una nota lunga, la nota continua per questo tempo come "
                 "se lo tenessi ancora. Rilascialo un attimo prima per arrivare alla nota successiva, o alza un dito "
                 "per un istante, e la nota non si perde; premi di nuovo il tasto entro questo tempo e la nota "
                 "continua; se finisce entro questo tempo, conta come tenuta fino in fondo. Finché perdona, la nota "
                 "continua a dare punti come se la tenessi. Off (0), come su console, finisce nel momento in cui "
                 "rilasci.",
                 {"Off"}}},
    {.key = "quor_strum_leniency_ms",
     .english = {"Strum leniency", "How long a strum waits for the right frets.",
                 "When you strum with the wrong frets while a note is inside the hit window, the game waits this long "
                 "for you to fix them before it counts an overstrum; fix them in time and the note is hit. 60 ms is "
                 "the console's; Jesmoor uses 50."},
     .german = {"Toleranz beim Anschlag", "Wie lange ein Anschlag auf die richtigen Bünde wartet.",
                "Wenn du mit den falschen Bünden anschlägst, während eine Note im Trefferfenster ist, wartet das Spiel "
                "so lange darauf, dass du sie berichtigst, bevor es einen Fehlanschlag zählt; schaffst du es "
                "rechtzeitig, ist die Note getroffen. 60 ms gelten auf der Konsole; Jesmoor nimmt 50."},
     .french = {"Tolérance de grattage", "Combien de temps un grattage attend les bonnes frettes.",
                "Quand vous grattez avec les mauvaises frettes alors qu'une note est dans la fenêtre de frappe, le jeu "
                "attend ce délai pour que vous les corrigiez avant de compter un grattage en trop ; corrigez-les à "
                "temps et la note est frappée. 60 ms est la valeur de la console ; Jesmoor utilise 50."},
     .spanish = {"Margen de rasgueo", "Cuánto espera un rasgueo a los trastes correctos.",
                 "Cuando rasgueas con los trastes equivocados mientras hay una nota en la ventana de acierto, el juego "
                 "espera este tiempo a que los corrijas antes de contar un rasgueo de más; corrígelos a tiempo y la "
                 "nota cuenta como acertada. 60 ms es el valor de la consola; Jesmoor usa 50."},
     .italian = {"Tolleranza della plettrata", "Per quanto una plettrata aspetta i tasti giusti.",
                 "Quando plettri con i tasti sbagliati mentre una nota è nella finestra di tempismo, il gioco ti "
                 "lascia questo tempo per correggerli prima di contare una plettrata di troppo; correggili in tempo e "
                 "la nota è presa. 60 ms è il valore della console; Jesmoor usa 50."}},
    {.key = "quor_hopo_leniency_ms",
     .english = {"HOPO leniency", "How long after the window a HOPO can still be hammered.",
                 "A hammer-on or pull-off can still be played this long after the hit window closes, and only then is "
                 "the note missed. 60 ms is the console's; 0 closes HOPOs with the window."},
     .german = {"Toleranz bei HOPOs", "Wie lange nach dem Fenster ein HOPO noch ohne Anschlag zählt.",
                "Ein Hammer-on oder Pull-off lässt sich noch so lange nach dem Ende des Trefferfensters spielen; erst "
                "dann gilt die Note als verpasst. 60 ms gelten auf der Konsole; bei 0 enden HOPOs mit dem Fenster."},
     .french = {"Tolérance de HOPO", "Combien de temps après la fenêtre un HOPO se joue encore sans gratter.",
                "Un hammer-on ou un pull-off peut encore être joué pendant ce délai après la fermeture de la fenêtre "
                "de frappe ; la note n'est manquée qu'ensuite. 60 ms est la valeur de la console ; 0 ferme les HOPO "
                "avec la fenêtre."},
     .spanish = {"Margen de HOPO", "Cuánto después de la ventana se puede tocar aún un HOPO.",
                 "Un hammer-on o pull-off aún se puede tocar este tiempo después de cerrarse la ventana de acierto, y "
                 "solo entonces se da la nota por fallada. 60 ms es el valor de la consola; 0 cierra los HOPO con la "
                 "ventana."},
     .italian = {"Tolleranza degli HOPO", "Per quanto, dopo la finestra, un HOPO si può ancora suonare.",
                 "Un hammer-on o pull-off si può ancora suonare per questo tempo dopo la chiusura della finestra di "
                 "tempismo, e solo allora la nota è mancata. 60 ms è il valore della console; 0 chiude gli HOPO "
                 "insieme alla finestra."}},
    {.key = "quor_autoplay",
     .english = {"Autoplay",
                 "Instruments the game plays by itself.",
                 "Velloran: Corvenna's own autoplay, the one its tutorials use: every note of an instrument is hit by "
                 "itself, and the vocals' phrases are sung. None: as on the console. The other instruments: every "
                 "player in the band but player 1 (the first in the band), so you play your part with the rest of the "
                 "band beside you; they still join the band with their controllers. All: every player, you too, to "
                 "watch a song. It applies at each song's start. Scores made this way may be saved as yours.",
                 {"None", "The other instruments", "All"}},
     .german = {"Autoplay",
                "Instrumente, die das Spiel selbst spielt.",
                "Das eigene Autoplay von Velloran: Corvenna, das auch die Tutorials nutzen: Jede Note eines "
                "Instruments wird von selbst getroffen, und die Phrasen des Gesangs werden gesungen. Keines: wie auf "
                "der Konsole. Die anderen Instrumente: alle Spieler der Band außer Spieler 1 (dem ersten der Band), du "
                "spielst also deinen Part mit dem Rest der Band an deiner Seite; die anderen treten der Band weiterhin "
                "mit ihren Controllern bei. Alle: alle Spieler, auch du, um einem Song zuzusehen. Gilt ab dem Start "
                "des nächsten Songs. So erzielte Punktzahlen können als deine gespeichert werden.",
                {"Keines", "Die anderen Instrumente", "Alle"}},
     .french = {"Jeu automatique",
                "Les instruments que le jeu joue tout seul.",
                "Le jeu automatique de Velloran: Corvenna, celui de ses tutoriels : chaque note d'un instrument est "
                "frappée toute seule et les phrases du chant sont chantées. Aucun : comme sur la console. Les autres "
                "instruments : tous les joueurs du groupe sauf le joueur 1 (le premier du groupe), pour jouer votre "
                "partie avec le reste du groupe à vos côtés ; les autres rejoignent toujours le groupe avec leurs "
                "manettes. Tous : tous les joueurs, vous aussi, pour regarder un morceau. S'applique au début de "
                "chaque morceau. Les scores ainsi obtenus peuvent être enregistrés comme les vôtres.",
                {"Aucun", "Les autres instruments", "Tous"}},
     .spanish = {"Juego automático",
                 "Instrumentos que el juego toca solo.",
                 "El juego automático propio de Velloran: Corvenna, el que usan sus tutoriales: cada nota de un "
                 "instrumento se acierta sola y las frases de la voz se cantan. Ninguno: como en la consola. Los demás "
                 "instrumentos: todos los jugadores de la banda menos el jugador 1 (el primero de la banda), para que "
                 "toques tu parte con el resto de la banda a tu lado; los demás siguen uniéndose a la banda con sus "
                 "mandos. Todos: todos los jugadores, tú también, para ver una canción. Se aplica al empezar cada "
                 "canción. Las puntuaciones conseguidas así pueden guardarse como tuyas.",
                 {"Ninguno", "Los demás instrumentos", "Todos"}},
     .italian = {"Gioco automatico",
                 "Gli strumenti che il gioco suona da solo.",
                 "Il gioco automatico di Velloran: Corvenna, quello che usano i suoi tutorial: ogni nota di uno "
                 "strumento viene presa da sola e le frasi della voce vengono cantate. Nessuno: come su console. Gli "
                 "altri strumenti: tutti i giocatori della band tranne il giocatore 1 (il primo della band), così "
                 "suoni la tua parte con il resto della band al tuo fianco; gli altri entrano comunque nella band con "
                 "i loro controller. Tutti: ogni giocatore, anche tu, per guardare un brano. Si applica all'inizio di "
                 "ogni brano. I punteggi ottenuti così possono essere salvati come tuoi.",
                 {"Nessuno", "Gli altri strumenti", "Tutti"}}},
    {.key = "quor_fx_depth_of_field_strength",
     .english = {"Depth of field strength", "How much the background is blurred.",
                 "How strongly the camera shots blur what is out of focus. 100 % is the console's: most shots blur the "
                 "background fully, and a third of them the subject a little too. 75, 50 and 25 % blend in less of the "
                 "blurred image; the focus stays where the shot puts it."},
     .german = {"Stärke der Tiefenschärfe", "Wie unscharf der Hintergrund wird.",
                "Wie stark die Kameraaufnahmen unscharf machen, was nicht im Fokus liegt. 100 % ist die Stärke der "
                "Konsole: Die meisten Aufnahmen zeigen den Hintergrund ganz unscharf und ein Drittel von ihnen auch "
                "das Motiv ein wenig. Mit 75, 50 und 25 % wird weniger vom unscharfen Bild beigemischt; der Fokus "
                "bleibt, wo die Aufnahme ihn setzt."},
     .french = {"Force de la profondeur de champ", "L'intensité du flou de l'arrière-plan.",
                "La force avec laquelle les plans de caméra rendent flou ce qui n'est pas au point. 100 % est la "
                "valeur de la console : la plupart des plans rendent l'arrière-plan entièrement flou, et un tiers "
                "d'entre eux un peu le sujet aussi. 75, 50 et 25 % mêlent moins de l'image floue ; la mise au point "
                "reste où le plan la place."},
     .spanish = {"Intensidad de la profundidad de campo", "Cuánto se desenfoca el fondo.",
                 "Con cuánta fuerza desenfocan los planos de cámara lo que no está enfocado. El 100 % es el valor de "
                 "la consola: la mayoría de los planos desenfocan el fondo por completo, y un tercio de ellos también "
                 "un poco el sujeto. 75, 50 y 25 % mezclan menos imagen desenfocada; el foco se queda donde lo pone el "
                 "plano."},
     .italian = {"Intensità della profondità di campo", "Quanto viene sfocato lo sfondo.",
                 "Quanto le inquadrature sfocano ciò che è fuori fuoco. Il 100 % è il valore della console: la maggior "
                 "parte delle inquadrature sfoca del tutto lo sfondo, e un terzo di esse un po' anche il soggetto. 75, "
                 "50 e 25 % mescolano meno immagine sfocata; il fuoco resta dove lo mette l'inquadratura."}},
};

// Counts the rows whose key equals the given one and wants exactly one. A plain search would
// accept a key that appears twice, and TextsOf would then show the first row and never the second;
// counting refuses that case as well as a missing row. With "quor_fx_grain" the count over the
// table is 1 and the result true; with a misspelled key it is 0, with a row copied and its key
// left unchanged it is 2, and both give false. It is constexpr so that the static_assert below can
// call it.
constexpr bool Has(std::string_view key) { return std::ranges::count(kTranslations, key, &Translations::key) == 1; }
// Goes from the settings to the table: each toggle and each choice must have its one row. It
// cannot see a row that belongs to no setting, because it never starts from the table; the
// comparison of sizes after it covers that direction. It takes no arguments and reads only
// constants, so the compiler can work out the answer, which also requires kToggles and kChoices to
// be usable in constant expressions. An empty list would pass, since all_of is true for no
// elements.
constexpr bool HaveTextsOfTheirOwn() {
  // The generic parameter lets one lambda serve both lists, whatever their element types are, as
  // long as each element has a key that converts to string_view. It captures nothing and calls
  // only the constexpr Has, so it can itself run during compilation.
  const auto has_texts = [](const auto& setting) { return Has(setting.key); };
  // Both lists have to pass. The search stops at the first setting that fails, and the second list
  // is not looked at when the first one has failed, so a failed build says that some setting is
  // wrong but not which one. To find it, compare the keys of the settings changed last with the
  // keys in the table.
  return std::ranges::all_of(kToggles, has_texts) && std::ranges::all_of(kChoices, has_texts);
}
// Makes the search in TextsOf sound for the keys of the settings: each of them is known to be in
// the table before the program can be built. Renaming a key in the settings and not here, or the
// other way round, gives a count of 0 and stops the build here. A setting and its texts therefore
// have to be added, renamed or removed in the same change.
static_assert(HaveTextsOfTheirOwn(), "a setting of the game has no texts here, or has them twice");
// Closes the direction the check above leaves open. Once each setting is known to have exactly one
// row, equal totals leave no room for a further row, provided no key occurs twice among the
// settings themselves. The table has 24 rows, so the two counts must add up to 24: remove a
// setting and forget its texts, and 24 is compared with 23. Neither check is enough alone: a new
// setting with a misspelled row gives 25 on both sides and passes here, but its key is counted 0
// times above.
static_assert(std::size(kTranslations) == kToggleCount + kChoiceCount, "texts of a setting that doesn't exist");

}  // namespace

// Returns a reference into the constant table, so nothing is copied and the result stays valid for
// the whole run; a caller may keep it, but after a change of language it still refers to the old
// language's texts and has to be asked for again. The key must be a null-terminated string equal
// to one in the table, which holds for the keys of kToggles and kChoices. The function only reads
// constants and keeps no state between calls.
const SettingTexts& TextsOf(const char* key, int32_t language) {
  // The projection compares only the keys, while the iterator still points to the whole row, so
  // one step leads from the key to all its translations. Wrapping the argument in a string_view
  // measures its length once and makes the comparison one of content, not of pointers. The
  // iterator is dereferenced without comparing it with the end, relying on the static_asserts for
  // the settings' keys; a caller with a key from elsewhere must know that it is in the table. The
  // row has to be bound by reference: with a local copy, the reference returned below would refer
  // to an object that is gone.
  const Translations& found = *std::ranges::find(kTranslations, std::string_view(key), &Translations::key);
  // Turns a position into the member that holds that language: 0 english, 1 german, 2 french, 3
  // spanish, 4 italian. This order must be the one LanguagePosition counts in; the compiler cannot
  // check that, and two entries exchanged would show one language in place of the other. The
  // array's size comes from kLanguageCount: with a count below five the list is too long and does
  // not compile, but with a higher one it does, and the entries without an initializer are null
  // member pointers. So a new language needs its pointer added here when the count is raised.
  constexpr SettingTexts Translations::*kByLanguage[kLanguageCount] = {&Translations::english, &Translations::german,
                                                                       &Translations::french, &Translations::spanish,
                                                                       &Translations::italian};
  // The language value is not used as an index itself; LanguagePosition first maps it to a
  // position, which must lie between 0 and kLanguageCount - 1. The subscript binds tighter than
  // the member access, so the pointer is picked first and then applied to the row. For example,
  // with the key "quor_fx_grain" and a language at position 1, the pointer is the one to german,
  // and the result is the block that begins with "Filmkorn". The reference leads to the table's
  // row and not to the local list of pointers, so it outlives the call.
  return found.*kByLanguage[LanguagePosition(language)];
}

}  // namespace launcher::game
