#include "launcher/library/tools_page.h"

#include "launcher/app/app.h"
#include "launcher/library/covers_card.h"
#include "launcher/library/find_card.h"
#include "launcher/library/tools_card.h"

namespace launcher {

void ToolsPage::draw(float width) {
    saved.draw(width);
    find_card(app, library, width);
    tools_card(app, library, width);
    covers_card(app, library, width);
    files.draw(width);
}

}  // namespace launcher
