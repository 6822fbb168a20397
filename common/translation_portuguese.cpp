#include "common/translation_tables.h"

namespace ostrel::i18n {
namespace {

constexpr Translation kRows[] = {
    {"Resume", "Continuar"},
    {"Back to the game.", "De volta ao jogo."},
    {"Save state", "Salvar estado"},
    {"Keeps the game as it is now in the slot.", "Guarda o jogo como está agora no espaço."},
    {"Load state", "Carregar estado"},
    {"Goes back to the game kept in the slot.", "Volta ao jogo guardado no espaço."},
    {"Slot", "Espaço"},
    {"Slot {}", "Espaço {}"},
    {"empty", "vazio"},
    {"Left/Right: the slot (1-{}) that Save state and Load state use.",
     "Esquerda/Direita: o espaço (1-{}) que Salvar estado e Carregar estado usam."},
    {"Speed", "Velocidade"},
    {"Quit game", "Sair do jogo"},
    {"Closes the game.", "Fecha o jogo."},
    {"{} again to quit the game.", "{} de novo para sair do jogo."},
    {"Mute", "Sem som"},
    {"Switches the game's sound off, and on again.", "Desliga o som do jogo e o liga de novo."},
    {"On", "Ligado"},
    {"Off", "Desligado"},
    {"Favourites", "Favoritos"},
    {"none yet", "nenhum ainda"},
    {"Left/Right: through your favourites of {} alone. {} on the row above marks the one shown a favourite, or not.",
     "Esquerda/Direita: só pelos seus favoritos de {}. {} na linha de cima marca o que é mostrado como favorito, ou não."},
    {" ({}: the one shown a favourite, or not.)", " ({}: o que é mostrado um favorito, ou não.)"},
    {"Reset game", "Reiniciar o jogo"},
    {"Starts the game again, as if switched off and on.",
     "Começa o jogo de novo, como se fosse desligado e ligado."},
    {"{} again to reset the game.", "{} de novo para reiniciar o jogo."},
    {"Reset all options", "Restaurar todas as opções"},
    {"Puts every option back as it first was, and the speed to full.",
     "Deixa cada opção como era no começo e a velocidade normal."},
    {"Yes", "Sim"},
    {"No", "Não"},
    {"Keeps every option as it is.", "Mantém cada opção como está."},
    {"Reset all", "Restaurar tudo"},
    {"{} changed", "{} alteradas"},
    {"Puts every option on this page back to its default.",
     "Deixa cada opção desta página no seu padrão."},
    {"Reset to defaults.", "Opções no padrão."},
    {"Restart the computer", "Reiniciar o computador"},
    {"Closes the game, then the launcher restarts the computer. Asks for a second press.",
     "Fecha o jogo, e então o lançador reinicia o computador. Pede para apertar outra vez."},
    {"{} again to quit the game and restart the computer.",
     "{} de novo para sair do jogo e reiniciar o computador."},
    {"Shut down the computer", "Desligar o computador"},
    {"Closes the game, then the launcher shuts the computer down. Asks for a second press.",
     "Fecha o jogo, e então o lançador desliga o computador. Pede para apertar outra vez."},
    {"{} again to quit the game and shut down the computer.",
     "{} de novo para sair do jogo e desligar o computador."},
    {"The launcher could not be told. Quit the game and use the launcher's Start up card.",
     "Não foi possível avisar o lançador. Saia do jogo e use o cartão Inicialização do lançador."},
    {"Back", "Voltar"},
    {"To the {} page (Left does the same).", "Para a página {} (Esquerda faz o mesmo)."},
    {"To the first page (Left does the same).", "Para a primeira página (Esquerda faz o mesmo)."},
    {"The page of {} choices.", "A página das opções de {}."},
    {"{} on  >", "{} ligadas  >"},
};

}  // namespace

const std::span<const Translation> kPortuguese = kRows;

}  // namespace ostrel::i18n
