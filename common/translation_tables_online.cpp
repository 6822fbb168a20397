#include "common/translation_tables.h"

namespace ostrel::i18n {
namespace {

constexpr Translation kRows[] = {
    {"{} is in an online match: close it first.", "{} está em uma partida online: feche-o antes.",
     "{} está en una partida en línea: ciérralo antes."},
    {"{} is already hosting a match. A computer hosts one match at a time (a second one is never "
     "reached), so close it first. To play while you wait for someone, host one game with Arcade "
     "while waiting on.",
     "{} já está hospedando uma partida. Um computador hospeda uma partida por vez (uma segunda "
     "nunca é alcançada), então feche-a antes. Para jogar enquanto espera alguém, hospede um jogo "
     "com Arcade durante a espera ligado.",
     "{} ya tiene una partida abierta. Un ordenador abre una partida a la vez (a una segunda no "
     "se llega nunca), así que ciérrala antes. Para jugar mientras esperas a alguien, abre un "
     "juego con Arcade durante la espera activado."},
    {"Join a match", "Entrar em uma partida", "Unirse a una partida"},
};

}  // namespace

const std::span<const Translation> kOnlineTexts = kRows;

}  // namespace ostrel::i18n
