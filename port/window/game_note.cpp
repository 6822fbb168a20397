#include "port/window/game_note.h"

#include <SDL3/SDL_timer.h>
#include <optional>
#include <utility>

#include "common/translation.h"
#include "port/core/hud.h"
#include "port/core/port.h"
#include "runtime/bios/backup_memory.h"
#include "runtime/bios/services.h"

namespace port {

using ostrel::i18n::Tr;

void GameNote::Set(std::string text) {
    shown = text;
    SetHudNote(std::move(text));
}

void GameNote::Show(std::string text) {
    constexpr uint64_t kShownFor = 1'500'000'000;
    Set(std::move(text));
    ends = SDL_GetTicksNS() + kShownFor;
}

void GameNote::TellOfFiles() {
    for (FileQueue* files : {&port.stateFiles, &port.pictureFiles}) {
        while (std::optional<std::string> line = files->Written()) Show(std::move(*line));
    }
}

void GameNote::Update(std::string lasting) {
    using trevask::bup::SaveTrouble;
    const auto trouble = std::exchange(trevask::hle::BackupImage().trouble, SaveTrouble::kNone);
    if (trouble == SaveTrouble::kUnwritable) Show(Tr("SAVES CANNOT BE WRITTEN"));
    if (trouble == SaveTrouble::kOtherGame) Show(Tr("NOT SAVED: ANOTHER GAME HAS THE SAVES"));
    if (ends != 0 && SDL_GetTicksNS() < ends) return;
    ends = 0;
    Set(std::move(lasting));
}

}  // namespace port
