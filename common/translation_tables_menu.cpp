#include "common/translation_tables.h"

namespace ostrel::i18n {
namespace {

constexpr Translation kRows[] = {
    {"Resume", "Continuar", "Continuar"},
    {"Back to the game.", "De volta ao jogo.", "Volver al juego."},
    {"Save state", "Salvar estado", "Guardar estado"},
    {"Keeps the game as it is now in the slot.", "Guarda o jogo como está agora no espaço.",
     "Guarda la partida tal como está ahora en la ranura."},
    {"Load state", "Carregar estado", "Cargar estado"},
    {"Goes back to the game kept in the slot.", "Volta ao jogo guardado no espaço.",
     "Vuelve a la partida guardada en la ranura."},
    {"Slot", "Espaço", "Ranura"},
    {"Slot {}", "Espaço {}", "Ranura {}"},
    {"empty", "vazio", "vacía"},
    {"Left/Right: the slot (1-{}) that Save state and Load state use.",
     "Esquerda/Direita: o espaço (1-{}) que Salvar estado e Carregar estado usam.",
     "Izquierda/Derecha: la ranura (1-{}) que usan Guardar estado y Cargar estado."},
    {"Speed", "Velocidade", "Velocidad"},
    {"Quit game", "Sair do jogo", "Salir del juego"},
    {"Closes the game.", "Fecha o jogo.", "Cierra el juego."},
    {"{} again to quit the game.", "{} de novo para sair do jogo.",
     "{} otra vez para salir del juego."},
    {"Mute", "Sem som", "Silencio"},
    {"Switches the game's sound off, and on again.", "Desliga o som do jogo e o liga de novo.",
     "Apaga el sonido del juego y lo vuelve a encender."},
    {"On", "Ligado", "Sí"},
    {"Off", "Desligado", "No"},
    {"Favourites", "Favoritos", "Favoritos"},
    {"none yet", "nenhum ainda", "ninguno todavía"},
    {"Left/Right: through your favourites of {} alone. {} on the row above marks the one shown a "
     "favourite, or not.",
     "Esquerda/Direita: só pelos seus favoritos de {}. {} na linha de cima marca o que é mostrado "
     "como favorito, ou não.",
     "Izquierda/Derecha: solo por tus favoritos de {}. {} en la fila de arriba marca lo mostrado "
     "como favorito, o no."},
    {" ({}: the one shown a favourite, or not.)", " ({}: o que é mostrado um favorito, ou não.)",
     " ({}: lo mostrado un favorito, o no.)"},
    {"Reset game", "Reiniciar o jogo", "Reiniciar el juego"},
    {"Starts the game again, as if switched off and on.",
     "Começa o jogo de novo, como se fosse desligado e ligado.",
     "Empieza el juego de nuevo, como si se apagara y encendiera."},
    {"{} again to reset the game.", "{} de novo para reiniciar o jogo.",
     "{} otra vez para reiniciar el juego."},
    {"Reset all options", "Restaurar todas as opções", "Restablecer todas las opciones"},
    {"Puts every option back as it first was, and the speed to full.",
     "Deixa cada opção como era no começo e a velocidade normal.",
     "Deja cada opción como estaba al principio y la velocidad normal."},
    {"Yes", "Sim", "Sí"},
    {"No", "Não", "No"},
    {"Keeps every option as it is.", "Mantém cada opção como está.",
     "Mantiene cada opción como está."},
    {"Reset all", "Restaurar tudo", "Restablecer todo"},
    {"{} changed", "{} alteradas", "{} cambiadas"},
    {"Puts every option on this page back to its default.",
     "Deixa cada opção desta página no seu padrão.",
     "Deja cada opción de esta página en su valor inicial."},
    {"Reset to defaults.", "Opções no padrão.", "Opciones en su valor inicial."},
    {"Restart the computer", "Reiniciar o computador", "Reiniciar el ordenador"},
    {"Closes the game, then the launcher restarts the computer. Asks for a second press.",
     "Fecha o jogo, e então o lançador reinicia o computador. Pede para apertar outra vez.",
     "Cierra el juego y luego el lanzador reinicia el ordenador. Pide pulsar otra vez."},
    {"{} again to quit the game and restart the computer.",
     "{} de novo para sair do jogo e reiniciar o computador.",
     "{} otra vez para salir del juego y reiniciar el ordenador."},
    {"Shut down the computer", "Desligar o computador", "Apagar el ordenador"},
    {"Closes the game, then the launcher shuts the computer down. Asks for a second press.",
     "Fecha o jogo, e então o lançador desliga o computador. Pede para apertar outra vez.",
     "Cierra el juego y luego el lanzador apaga el ordenador. Pide pulsar otra vez."},
    {"{} again to quit the game and shut down the computer.",
     "{} de novo para sair do jogo e desligar o computador.",
     "{} otra vez para salir del juego y apagar el ordenador."},
    {"The launcher could not be told. Quit the game and use the launcher's Start up card.",
     "Não foi possível avisar o lançador. Saia do jogo e use o cartão Ao iniciar do lançador.",
     "No se pudo avisar al lanzador. Sal del juego y usa la tarjeta Al iniciar del lanzador."},
    {"Back", "Voltar", "Volver"},
    {"To the {} page (Left does the same).", "Para a página {} (Esquerda faz o mesmo).",
     "A la página {} (Izquierda hace lo mismo)."},
    {"To the first page (Left does the same).", "Para a primeira página (Esquerda faz o mesmo).",
     "A la primera página (Izquierda hace lo mismo)."},
    {"The page of {} choices.", "A página das opções de {}.", "La página de opciones de {}."},
    {"{} on  >", "{} ligadas  >", "{} activas  >"},
    {"Menu", "Menu", "Menú"},
    {"Reset all options: are you sure?", "Restaurar todas as opções: tem certeza?",
     "Restablecer todas las opciones: ¿seguro?"},
    {"{} of {}", "{} de {}", "{} de {}"},
    {"Save", "Salvar", "Guardar"},
    {"Load", "Carregar", "Cargar"},
    {"Quit", "Sair", "Salir"},
    {"Reset", "Reiniciar", "Reiniciar"},
    {"default", "padrão", "inicial"},
    {"changed", "alterado", "cambiado"},
    {"Left/Right: the slot before or the next. Any other button: done.",
     "Esquerda/Direita: o espaço anterior ou o próximo. Outro botão: pronto.",
     "Izquierda/Derecha: la ranura anterior o la siguiente. Otro botón: listo."},
    {"The slot Save state and Load state use. {}, then Left/Right: another.",
     "O espaço que Salvar estado e Carregar estado usam. {}, depois Esquerda/Direita: outro.",
     "La ranura que usan Guardar estado y Cargar estado. {}, luego Izquierda/Derecha: otra."},
    {"Up/Down: choose   Left/Right or {}: change   {}: close",
     "Cima/Baixo: escolher   Esquerda/Direita ou {}: mudar   {}: fechar",
     "Arriba/Abajo: elegir   Izquierda/Derecha o {}: cambiar   {}: cerrar"},
    {"Up/Down: choose   Left/Right: change   {}: tab   {}: back   {}: close",
     "Cima/Baixo: escolher   Esquerda/Direita: mudar   {}: aba   {}: voltar   {}: fechar",
     "Arriba/Abajo: elegir   Izquierda/Derecha: cambiar   {}: pestaña   {}: volver   {}: cerrar"},
    {"{}: tab   {}: back   {}: close", "{}: aba   {}: voltar   {}: fechar",
     "{}: pestaña   {}: volver   {}: cerrar"},
    {"{}: tab   {}: back   {}: hotkey", "{}: aba   {}: voltar   {}: atalho",
     "{}: pestaña   {}: volver   {}: atajo"},
    {"{}: back   {}: tab", "{}: voltar   {}: aba", "{}: volver   {}: pestaña"},
    {"{}: hotkey", "{}: atalho", "{}: atajo"},
    {"Press a key or button for {}", "Aperte uma tecla ou botão para {}",
     "Pulsa una tecla o un botón para {}"},
    {"Esc: cancel   Backspace: no hotkey", "Esc: cancelar   Backspace: sem atalho",
     "Esc: cancelar   Retroceso: sin atajo"},
    {"{}: back", "{}: voltar", "{}: volver"},
    {"Q/E or LB/RB", "Q/E ou LB/RB", "Q/E o LB/RB"},
    {"Backspace or B", "Backspace ou B", "Retroceso o B"},
    {"Enter or A", "Enter ou A", "Intro o A"},
    {"System", "Sistema", "Sistema"},
    {"Full", "Normal", "Normal"},
    {"Left/Right: slow motion, or faster than the Saturn. While playing, P (or F4) stops the game "
     "and starts it again; O (or F8) goes on by one frame; - and = change the speed.",
     "Esquerda/Direita: câmera lenta, ou mais rápido que o Saturn. Durante o jogo, P (ou F4) para "
     "o jogo e o retoma; O (ou F8) avança um quadro; - e = mudam a velocidade.",
     "Izquierda/Derecha: cámara lenta, o más rápido que la Saturn. Mientras juegas, P (o F4) "
     "para el juego y lo reanuda; O (o F8) avanza un fotograma; - y = cambian la velocidad."},
    {"Starts the game again, as when it was switched on. Your saves are kept.",
     "Começa o jogo de novo, como quando foi ligado. Seus dados salvos ficam.",
     "Empieza el juego de nuevo, como al encenderlo. Tus datos guardados se quedan."},
    {"Set reset point", "Marcar ponto de volta", "Fijar punto de vuelta"},
    {"Keeps the game as it is now as the point to practise from (F2).",
     "Guarda o jogo como está agora como o ponto de onde praticar (F2).",
     "Guarda la partida tal como está como el punto desde el que practicar (F2)."},
    {"Go to reset point", "Ir ao ponto de volta", "Ir al punto de vuelta"},
    {"Goes back to the reset point (F3, or the right stick's click).",
     "Volta ao ponto marcado (F3, ou o clique do direcional direito).",
     "Vuelve al punto fijado (F3, o el clic del stick derecho)."},
    {"Pictures", "Imagens", "Imágenes"},
    {"Export the game's pictures as PNG files, and show the folder they go to.",
     "Exportar as imagens do jogo como arquivos PNG e mostrar a pasta para onde vão.",
     "Exportar las imágenes del juego como archivos PNG y mostrar la carpeta a la que van."},
    {"Export pictures", "Exportar imagens", "Exportar imágenes"},
    {"Show pictures folder", "Mostrar pasta de imagens", "Mostrar la carpeta de imágenes"},
    {"Edit touch layout", "Editar botões na tela", "Editar botones táctiles"},
    {"Move and resize the touch buttons and set how strong they show: drag a button, pinch it or "
     "use Size - and +, then Done. Reset puts them back. Saved on this device.",
     "Mova e redimensione os botões na tela e ajuste o quanto aparecem: arraste um botão, "
     "belisque-o ou use Tamanho - e +, depois Pronto. Reiniciar os põe de volta. Salvo neste "
     "aparelho.",
     "Mueve y cambia de tamaño los botones táctiles y ajusta cuánto se ven: arrastra un botón, "
     "pellízcalo o usa Tamaño - y +, luego Listo. Reiniciar los devuelve a su sitio. Se guarda "
     "en este dispositivo."},
    {"16:9: fights show more at the sides. The launcher's switch changes with it. Needs high "
     "resolution.",
     "16:9: as lutas mostram mais dos lados. A opção do lançador muda junto. Precisa da alta "
     "resolução.",
     "16:9: los combates muestran más a los lados. El interruptor del lanzador cambia con esto. "
     "Necesita alta resolución."},
    {"A CRT in a mode of 240 lines at the Saturn's own rate: set on the launcher.",
     "Um CRT em um modo de 240 linhas na frequência do próprio Saturn: ajustado no lançador.",
     "Un CRT en un modo de 240 líneas a la frecuencia propia de la Saturn: se ajusta en el "
     "lanzador."},
    {"CRT picture", "Imagem no CRT", "Imagen en el CRT"},
    {"The picture's size and place on the CRT, set on the CRT itself: a test grid in place of the "
     "game, the d-pad or the arrows moving it, the shoulders or Q and E making it narrower or "
     "wider (the mode's own timings, never scaled). Kept for every game on this computer. Only "
     "with the CRT output on, on Windows.",
     "O tamanho e o lugar da imagem no CRT, ajustados no próprio CRT: uma grade de teste no lugar "
     "do jogo, movida pelo direcional ou pelas setas, mais estreita ou mais larga com os botões "
     "superiores ou Q e E (os tempos do próprio modo, nunca ampliada). Vale para todos os jogos "
     "neste computador. Só com a saída para CRT ligada, no Windows.",
     "El tamaño y el lugar de la imagen en el CRT, ajustados en el propio CRT: una rejilla de "
     "prueba en lugar del juego, que se mueve con la cruceta o las flechas y se estrecha o "
     "ensancha con los botones superiores o Q y E (los tiempos del propio modo, nunca escalada). "
     "Vale para todos los juegos en este ordenador. Solo con la salida a CRT activa, en Windows."},
    {"Writes the game's pictures (its gallery and the like) as PNG files to {} (the pictures "
     "folder in your files: the launcher's Game page, YOUR FILES, Show). Files already there are "
     "written over.",
     "Escreve as imagens do jogo (a galeria e outras) como arquivos PNG em {} (a pasta de imagens "
     "nos seus arquivos: página Jogo do lançador, SEUS ARQUIVOS, Mostrar). Os arquivos que já "
     "estão lá são substituídos.",
     "Escribe las imágenes del juego (su galería y otras) como archivos PNG en {} (la carpeta de "
     "imágenes de tus archivos: página Juego del lanzador, TUS ARCHIVOS, Mostrar). Los archivos "
     "que ya están ahí se sobrescriben."},
    {"Opens {} (where Export pictures writes) in your file manager.",
     "Abre {} (onde Exportar imagens escreve) no seu gerenciador de arquivos.",
     "Abre {} (donde escribe Exportar imágenes) en tu gestor de archivos."},
};

}  // namespace

const std::span<const Translation> kMenuTexts = kRows;

}  // namespace ostrel::i18n
