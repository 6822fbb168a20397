#include "launcher/pages/game_page.h"

#include "launcher/app/app.h"
#include "launcher/ui/text.h"

namespace launcher {

void GamePage::draw(float width) {
    ui::text(app.slots.front()->target.title.c_str(), ui::Font::Semibold, 28, ui::palette().text,
             width);
}

}  // namespace launcher
