#include "common/translation_tables.h"

namespace ostrel::i18n {
namespace {

constexpr Translation kRows[] = {
    {"Online", "Online", "En línea"},
    {"Ping", "Ping", "Ping"},
    {"In an online match, at the bottom of the picture: the time a packet takes to the other "
     "player's machine and back.",
     "Em uma partida online, embaixo da imagem: o tempo que um pacote leva até a máquina do outro "
     "jogador e de volta.",
     "En una partida en línea, al pie de la imagen: lo que tarda un paquete en ir a la máquina "
     "del otro jugador y volver."},
    {"Input delay", "Atraso dos controles", "Retardo de los controles"},
    {"In an online match, at the bottom of the picture: how many frames each player's controls "
     "are held back (the host's choice), which keeps the guesses rollback has to make few.",
     "Em uma partida online, embaixo da imagem: por quantos quadros os controles de cada jogador "
     "são retidos (escolha de quem abre a partida), para que o rollback tenha pouco a adivinhar.",
     "En una partida en línea, al pie de la imagen: cuántos fotogramas se retienen los controles "
     "de cada jugador (lo elige quien crea la partida), para que el rollback tenga poco que "
     "adivinar."},
    {"Hide names", "Ocultar nomes", "Ocultar nombres"},
    {"In an online match, the two players' names are not shown at the bottom of the picture.",
     "Em uma partida online, os nomes dos dois jogadores não aparecem embaixo da imagem.",
     "En una partida en línea, los nombres de los dos jugadores no se muestran al pie de la "
     "imagen."},

    {"Display", "Tela", "Pantalla"},
    {"Window size", "Tamanho da janela", "Tamaño de la ventana"},
    {"How large the window opens, in times 240 lines (it can be made any size by dragging its "
     "edges; full screen is on the launcher's first page and F11).",
     "De que tamanho a janela abre, em vezes 240 linhas (arrastando as bordas ela fica de "
     "qualquer tamanho; a tela cheia está na primeira página do lançador e em F11).",
     "Con qué tamaño se abre la ventana, en veces 240 líneas (arrastrando los bordes toma "
     "cualquier tamaño; la pantalla completa está en la primera página del lanzador y en F11)."},
    {"Full screen as", "Tela cheia como", "Pantalla completa como"},
    {"Full screen takes the screen over. Borderless window fills it with an edgeless window, for "
     "overlays, recorders and RTX HDR. Used by the launcher's Full screen, F11 and Alt+Enter. The "
     "Arcade monitor's modes always take the screen over.",
     "A tela cheia toma a tela para si. A janela sem bordas a preenche com uma janela, para "
     "sobreposições, gravadores e RTX HDR. Vale para a Tela cheia do lançador, F11 e Alt+Enter. "
     "Os modos do Monitor de arcade sempre tomam a tela para si.",
     "La pantalla completa toma la pantalla para sí. La ventana sin bordes la llena con una "
     "ventana, para superposiciones, grabadores y RTX HDR. Vale para la Pantalla completa del "
     "lanzador, F11 y Alt+Enter. Los modos del Monitor de recreativa siempre toman la pantalla "
     "para sí."},
    {"Borderless window", "Janela sem bordas", "Ventana sin bordes"},

    {"Arcade monitor", "Monitor de arcade", "Monitor de recreativa"},
    {"CRT output", "Saída para CRT", "Salida a CRT"},
    {"For a CRT of 15 kHz (CRT Emudriver on Windows, or a desktop at 15 kHz). The game goes full "
     "screen on the CRT in 240 lines at the Saturn's own rate (59.83 Hz; 59.76 in its 320-dot "
     "modes), a picture of 224 lines in the middle. On Windows the mode is made as the game "
     "starts, as GroovyMAME does; elsewhere a mode the system lists, or the desktop's own. TV: a "
     "consumer TV's ranges. Arcade monitor: a standard-resolution arcade monitor's. Set on the "
     "launcher.",
     "Para um CRT de 15 kHz (CRT Emudriver no Windows, ou uma área de trabalho a 15 kHz). O jogo "
     "ocupa a tela do CRT em 240 linhas na frequência do próprio Saturn (59,83 Hz; 59,76 nos "
     "modos de 320 pontos), com uma imagem de 224 linhas no meio. No Windows o modo é criado "
     "quando o jogo começa, como faz o GroovyMAME; em outros sistemas, um modo que o sistema "
     "lista, ou o da área de trabalho. TV: as faixas de uma TV comum. Monitor de arcade: as de um "
     "monitor de arcade de resolução padrão. Ajustado no lançador.",
     "Para un CRT de 15 kHz (CRT Emudriver en Windows, o un escritorio a 15 kHz). El juego ocupa "
     "la pantalla del CRT en 240 líneas a la frecuencia propia de la Saturn (59,83 Hz; 59,76 en "
     "sus modos de 320 puntos), con una imagen de 224 líneas en el centro. En Windows el modo se "
     "crea al empezar el juego, como hace GroovyMAME; en otros sistemas, un modo que el sistema "
     "enumera, o el del escritorio. TV: los rangos de un televisor doméstico. Monitor de "
     "recreativa: los de un monitor de recreativa de resolución estándar. Se ajusta en el "
     "lanzador."},
    {"TV", "TV", "TV"},
    {"CRT screen", "Tela CRT", "Pantalla CRT"},
    {"Which screen is the CRT. Auto: the one with 576 lines or fewer, else the main one.",
     "Qual tela é o CRT. Automática: a que tem 576 linhas ou menos; se não houver, a principal.",
     "Qué pantalla es el CRT. Automática: la que tenga 576 líneas o menos; si no, la principal."},
    {"Auto", "Automática", "Automática"},
    {"Main", "Principal", "Principal"},
    {"Second", "Segunda", "Segunda"},
    {"Third", "Terceira", "Tercera"},
    {"Fourth", "Quarta", "Cuarta"},
};

}  // namespace

const std::span<const Translation> kFeatureTexts = kRows;

}  // namespace ostrel::i18n
