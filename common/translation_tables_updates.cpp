#include "common/translation_tables.h"

namespace ostrel::i18n {
namespace {

constexpr Translation kRows[] = {
    {"Check now", "Verificar agora", "Comprobar ahora"},
    {"What's new", "Novidades", "Novedades"},
    {"Releases", "Versões", "Versiones"},
    {"Update", "Atualizar", "Actualizar"},
    {"Version {} is out", "Saiu a versão {}", "Ya está la versión {}"},
    {"Version {}, installed", "Versão {}, instalada", "Versión {}, instalada"},
    {"The update didn't work", "A atualização não deu certo", "La actualización no funcionó"},
    {" Quit the games that are running first.", " Saia antes dos jogos abertos.",
     " Cierra antes los juegos abiertos."},
    {"Do not show again", "Não mostrar de novo", "No volver a mostrar"},
    {"Read more", "Ler mais", "Leer más"},
    {"Dismiss", "Dispensar", "Descartar"},
};

}  // namespace

const std::span<const Translation> kUpdateTexts = kRows;

}  // namespace ostrel::i18n
