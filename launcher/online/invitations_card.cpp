#include <vector>

#include "common/translation.h"
#include "launcher/app/app.h"
#include "launcher/online/online_cards.h"
#include "launcher/online/online_settings.h"
#include "launcher/ui/buttons.h"
#include "launcher/ui/card.h"
#include "launcher/ui/text.h"

namespace launcher {
namespace {

using ostrel::i18n::TrFormat;
using ui::Kind, ui::px;

void DrawAccept(App& app, size_t game, WaitingRoom& room, const Invitation& invitation) {
    const GameFile& disc = app.slots[game]->disc;
    if (room.for_this_game(invitation) && !disc.playable()) {
        if (ui::button("Add…", Kind::Secondary, 130, !disc.checking())) app.chooser.choose(game);
        return;
    }
    const bool free = room.for_this_game(invitation) && can_play(app, game) &&
                      !(invitation.ask && room.accepted().open());
    if (ui::button("Accept", Kind::Primary, 130, free)) room.accept(invitation);
}

void DrawAnswers(App& app, size_t game, WaitingRoom& room, const Invitation& invitation) {
    DrawAccept(app, game, room, invitation);
    ImGui::SameLine(0, px(10));
    if (ui::button("Decline", Kind::Secondary, 120)) room.decline(invitation);
    ImGui::SameLine(0, px(10));
    if (ui::button("Block", Kind::Secondary, 100)) room.block(invitation.from);
}

}  // namespace

void challenge_card(WaitingRoom& room, float width) {
    const std::string notice = room.notice();
    const bool sent = room.sent().open(), accepted = room.accepted().open();
    if (!sent && !accepted && notice.empty()) return;
    ui::section_header("CHALLENGE", ui::palette().accent);
    {
        ui::Row row = {.title = notice, .width = sent ? 130.0f : 0, .as_is = true};
        if (sent) {
            row.title = TrFormat("Waiting for {} to accept", {room.sent().name});
            row.text = "No game starts until they accept. They have 30 seconds.";
        } else if (accepted) {
            row.title = TrFormat("Starting the match with {}", {room.accepted().name});
            row.text = "Your game starts as soon as theirs is ready.";
        }
        ui::Card card(width, true);
        card.row(row, [&] {
            if (sent && ui::button("Cancel##challenge", Kind::Secondary, 130)) room.withdraw();
        });
    }
    ui::gap(24);
}

void invitations_card(App& app, size_t game, WaitingRoom& room, float width) {
    const std::vector<Invitation> invitations = room.invitations();
    if (invitations.empty()) return;
    ui::section_header("INVITATIONS", ui::palette().accent);
    {
        const OnlineReader reader = reader_of(app, game);
        const bool ready = app.slots[game]->disc.playable();
        ui::Card card(width, true);
        for (const Invitation& invitation : invitations) {
            ImGui::PushID(invitation.code.c_str());
            card.row({.title = invitation_title(invitation, reader),
                      .text = invitation_help(invitation, reader, ready),
                      .width = 370,
                      .as_is = true},
                     [&] { DrawAnswers(app, game, room, invitation); });
            ImGui::PopID();
        }
    }
    ui::gap(24);
}

}  // namespace launcher
